#pragma once

#include "core/Modifiers.h"
#include "platform/glazier/mixins.h"

// Turns a press on a draggable spot and the moves after it into a drag. The host arms it in its own handling
// of the press; all points are client coordinates of the host.
class WDragSourceMixin : public IMixin {
public:
    explicit WDragSourceMixin(CWnd* host) : dragHost(host) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    int MixinPreTranslateMessage(MSG* message) override;

    bool IsDragging() const { return dragging; }

protected:
    virtual bool TakesDrag() { return true; }    // if not, a press stays a click wherever it goes
    virtual void OnDragStart(CPoint point) = 0;  // where the button went down
    virtual void OnDragMove(CPoint point) = 0;   // also when a modifier key changes
    virtual void OnDragDrop(CPoint point) = 0;
    virtual void OnDragCancel() = 0;

    // Takes the mouse and the keyboard, which ends the drag when they go. Afterwards the keyboard can go back
    // to whoever had it.
    void ArmDrag(CPoint point, bool givesFocusBack = false);
    void EndDrag();  // back to idle, without a word to the host

private:
    void Cancel();

    static constexpr LONG None = static_cast<LONG>(0x80000000);

    CPoint pressPoint{None, None};
    CPoint lastPoint;
    bool armed = false;
    bool dragging = false;
    CWnd* dragHost;
    HWND formerFocus = nullptr;
    Framework::Modifier modifiers = Framework::Modifier::None;
};
