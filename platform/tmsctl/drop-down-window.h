#pragma once
#include "platform/mfc/window.h"

class WDropDownWindowLauncher;

// A drop-down window that the program creates. Its launcher is notified once, when the window is destroyed.
class WDropDownWindowHelper : public CWnd {
public:
    ~WDropDownWindowHelper() override;

    // Shows the window with its top left corner at a screen point.
    virtual bool CreateDropDown(CWnd* owner, CPoint point) = 0;

    // The launcher must outlive the window, or be removed by passing null.
    template <class Launcher>
    void SetLauncher(Launcher* newLauncher) {
        launcher = newLauncher;
        reportClosed = [](WDropDownWindowLauncher* l) { static_cast<Launcher*>(l)->OnWindowClosed(); };
    }
    WDropDownWindowLauncher* GetLauncher() const { return launcher; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    WDropDownWindowLauncher* launcher = nullptr;
    // Calls OnWindowClosed of the launcher, whose class is unknown here.
    void (*reportClosed)(WDropDownWindowLauncher*) = nullptr;
};

// The program derives its pop-up dialogs from this class. A dialog that was opened from a flyout then counts
// as part of the flyout.
class WCmnUI_PopupDialog : public CDialog {};
