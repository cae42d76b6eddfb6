#pragma once

#include "core/Modifiers.h"
#include "platform/glazier/mixins.h"

// Detects drags in a window. When the user presses the mouse button on something that can be dragged, the
// window calls ArmDrag. The drag begins when the mouse has then moved far enough. All points are in client
// coordinates of the window.
class WDragSourceMixin : public IMixin {
public:
    explicit WDragSourceMixin(CWnd* host) : dragHost(host) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    int MixinPreTranslateMessage(MSG* message) override;

    bool IsDragging() const { return dragging; }

protected:
    virtual bool AllowsDrag() { return true; }   // false: a press stays a click, however far the mouse moves
    virtual void OnDragStart(CPoint point) = 0;  // `point`: where the mouse button was pressed
    virtual void OnDragMove(CPoint point) = 0;   // also called when a modifier key changes
    virtual void OnDragDrop(CPoint point) = 0;
    virtual void OnDragCancel() = 0;

    // Captures the mouse and takes the focus; losing either cancels the drag. With `returnsFocus`, EndDrag
    // returns the focus, if possible to the window that had it before.
    void ArmDrag(CPoint point, bool returnsFocus = false);
    void EndDrag();  // calls neither OnDragDrop nor OnDragCancel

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
