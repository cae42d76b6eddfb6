#pragma once

#include "platform/glazier/mixins.h"

// Turns the mouse messages of its window into clicks, double clicks and long presses, each with the point of
// the press. A class of windows without double clicks gives one report for each click.
class WMouseClickMixin : public IMixin {
public:
    explicit WMouseClickMixin(CWnd* host) : clickHost(host) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    // The flags of Glazier::WMouseClickMixin; 1 Ctrl, 2 Alt, 4 Shift; 0x100 left, 0x200 right, 0x400 middle.
    virtual bool OnClick(CPoint point, unsigned flags) = 0;  // true: handled
    void CancelClick();                                      // what is still to be reported is not

private:
    void TakePress(UINT message, WPARAM keys, CPoint point);
    void OnPress(UINT message, WPARAM keys, CPoint point);
    void OnMove(CPoint point);
    bool OnRelease(CPoint point);
    void OnTimer(UINT_PTR timer, int& handled);
    bool IsNear(CPoint point) const;
    bool Report(unsigned kind) { return OnClick(pressPoint, pressFlags | kind); }

    // Nobody else on the window has timers of these numbers.
    UINT_PTR DoubleClickId() const { return reinterpret_cast<UINT_PTR>(this); }
    UINT_PTR LongPressId() const { return DoubleClickId() + 1; }

    CWnd* clickHost;
    bool doubleClickRuns = false, longPressRuns = false;  // the timers
    unsigned pressFlags = 0;
    CPoint pressPoint;
    bool isPressed = false;  // and the release is still to be told
};
