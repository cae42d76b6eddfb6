#pragma once

#include "platform/glazier/clicks.h"
#include "platform/glazier/mixins.h"

// Turns the mouse messages of its window into clicks, double clicks and long presses, each with the point of
// the press. If the window's class has no CS_DBLCLKS, each click is reported as a FinalClick at once, because
// no double click can follow.
class WMouseClickMixin : public IMixin {
public:
    explicit WMouseClickMixin(CWnd* host)
        : clickHost(host), clicks(TmsUtils::MakeDelegate<&WMouseClickMixin::OnClick>(this)) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    // `flags`: a Glazier::Clicks::Kind, plus 1 for Ctrl, 2 for Alt, 4 for Shift, 0x100 for the left, 0x200
    // for the right and 0x400 for the middle button.
    virtual bool OnClick(CPoint point, unsigned flags) = 0;  // true: handled
    virtual bool IsOnPressed(CPoint pressed, CPoint released) = 0;
    void CancelClick() { clicks.Cancel(), clicks.IgnoreRelease(); }  // drops a click that is not reported yet

private:
    CWnd* clickHost;
    Glazier::Clicks clicks;
};
