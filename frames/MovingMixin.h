#pragma once

#include "core/Modifiers.h"
#include "platform/glazier/mixins.h"

// Follows a window that the user drags by its caption. Keys that change the modifiers count as moves.
class WMovingMixin : public IMixin {
public:
    ~WMovingMixin() override;
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

    virtual void OnMoveStart(CPoint point) = 0;
    virtual void OnMove(CPoint point) = 0;
    virtual void OnMoveEnd(CPoint point) = 0;
    virtual void OnMoveCancel() = 0;

private:
    static LRESULT KeyboardHook(int code, WPARAM key, LPARAM flags);
    void Forget();

    static inline WMovingMixin* current = nullptr;  // there is one drag at a time
    static inline HHOOK hook = nullptr;

    bool isMoving = false;
    CPoint position;
    Framework::Modifier modifiers{};
};
