#pragma once
#include "platform/mfc.h"

class WDropDownWindowLauncher;

// A drop-down window made by the host. Its launcher hears once when it goes.
class WDropDownWindowHelper : public CWnd {
public:
    ~WDropDownWindowHelper() override;

    // Shows the window with its top left corner at a screen point.
    virtual bool CreateDropDown(CWnd* owner, CPoint point) = 0;

    // The launcher that made it, not owned. `windowClosed` is how it hears: the launcher's class stands above this library.
    void SetLauncher(WDropDownWindowLauncher* newLauncher, void (*windowClosed)(WDropDownWindowLauncher*)) {
        launcher = newLauncher;
        onWindowClosed = windowClosed;
    }
    WDropDownWindowLauncher* GetLauncher() const { return launcher; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void ReportClosed();

    WDropDownWindowLauncher* launcher = nullptr;
    void (*onWindowClosed)(WDropDownWindowLauncher*) = nullptr;
};

// Marks the host's own pop-up dialogs.
class WCmnUI_PopupDialog : public CDialog {};
