#pragma once

#include "platform/glazier/clicks.h"
#include "platform/glazier/mixins.h"

// Turns the mouse messages of its window into clicks, double clicks and long presses, each with the point of
// the press. A class of windows without double clicks gives one report for each click.
class WMouseClickMixin : public IMixin {
public:
    explicit WMouseClickMixin(CWnd* host)
        : clickHost(host), clicks(TmsUtils::MakeDelegate<&WMouseClickMixin::OnClick>(this)) {}

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    // A kind of Glazier::Clicks; 1 Ctrl, 2 Alt, 4 Shift; 0x100 left, 0x200 right, 0x400 middle.
    virtual bool OnClick(CPoint point, unsigned flags) = 0;  // true: handled
    virtual bool IsOnPressed(CPoint pressed, CPoint released) = 0;
    void CancelClick() { clicks.Cancel(), clicks.ForgetPress(); }  // what is still to be reported is not

private:
    CWnd* clickHost;
    Glazier::Clicks clicks;
};
