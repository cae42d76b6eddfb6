#pragma once

#include "core/Modifiers.h"
#include "platform/glazier/mixins.h"

// Reports how the user drags a window by its caption. Pressing or releasing a modifier key counts as a move,
// because it may change the drop target.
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
    void StopTracking();

    static inline WMovingMixin* current = nullptr;  // the dragged window, of which there is at most one
    static inline HHOOK hook = nullptr;

    bool isMoving = false;
    CPoint position;
    Framework::Modifier modifiers{};
};
