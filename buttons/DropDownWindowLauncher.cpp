/*
 * Gets a window from the factory, creates it and places it beside the launch rectangle. Launcher
 * and window refer to each other: OnWindowClosed clears the launcher's pointer, and a launcher
 * that is destroyed first detaches itself from the window.
 */
#include "buttons/DropDownWindowLauncher.h"

#include "platform/glazier/services.h"
#include "platform/tmsctl/drop-down-window.h"
#include "platform/windows/desktop.h"

WDropDownWindowLauncher::~WDropDownWindowLauncher() {
    if (window) window->SetLauncher<WDropDownWindowLauncher>(nullptr);
}

void WDropDownWindowLauncher::OnWindowClosed() { window = nullptr; }

BOOL WDropDownWindowLauncher::Launch(CWnd* owner, const CRect* launchRect, int below) {
    if (window) return TRUE;
    if (!factory) return FALSE;
    CWnd* const offered = factory();
    auto* const newWindow = dynamic_cast<WDropDownWindowHelper*>(offered);
    if (!newWindow) {  // the factory returned null or another kind of window
        delete offered;
        return FALSE;
    }

    CRect site;
    if (launchRect) {
        site = *launchRect;
        owner->ClientToScreen(&site);
    } else {
        owner->GetWindowRect(&site);
    }
    // Until this call succeeds, the window has to be deleted here; afterwards only a pointer to it
    // is kept.
    if (!newWindow->CreateDropDown(owner, CPoint(site.left, site.bottom))) {
        delete newWindow;
        return FALSE;
    }
    window = newWindow;
    window->SetLauncher(this);

    CRect rect;
    window->GetWindowRect(&rect);
    rect.MoveToXY(below ? site.left : site.right, below ? site.bottom : site.top);
    CRect overlap;
    // Fitting the window to the screen may push it over the button. Say the button spans y = 700
    // to 730 and the window is 200 high: it starts at 730, and if it is shifted up to 568, it
    // overlaps the button and moves to 500.
    if (Glazier::AdjustRectForMultiScreens(rect, false) && overlap.IntersectRect(&rect, &site)) {
        if (below)
            rect.MoveToY(site.top - rect.Height());
        else
            rect.MoveToX(site.left - rect.Width());
    }
    window->SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                         SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW | SWP_NOOWNERZORDER);
    return TRUE;
}
