#pragma once

#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

class CWnd;
class WDropDownWindowHelper;

// An item that does not start piano mode when it is pressed, if `CanBlockPianoMode` returns true.
// IFlyoutConductor explains this mode.
class WCanBlockPianoMode {
public:
    virtual ~WCanBlockPianoMode() = default;
    virtual bool CanBlockPianoMode() { return true; }
};

// Opens a drop-down window that the program creates, unless such a window is still open.
class WDropDownWindowLauncher : public WCanBlockPianoMode {
public:
    using WindowFactory = TmsUtils::Delegate<CWnd*()>;

    ~WDropDownWindowLauncher() override;

    bool CanBlockPianoMode() override { return true; }
    virtual void OnWindowClosed();  // called by the window when it closes

    // Opens the window below `launchRect`, or to the right of it if `below` is 0. If there is no room, it
    // opens on the opposite side. `launchRect` is in the owner's client coordinates; null stands for the
    // whole owner.
    BOOL Launch(CWnd* owner, const CRect* launchRect, int below);

    void SetWindowFactory(const WindowFactory& newFactory) { factory = newFactory; }
    WDropDownWindowHelper* GetLaunchedWindow() const { return window; }

private:
    WindowFactory factory;
    WDropDownWindowHelper* window = nullptr;  // not owned; null: no window is open
};
