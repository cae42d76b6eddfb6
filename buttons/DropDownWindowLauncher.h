#pragma once

#include "platform/mfc/values.h"
#include "platform/utils/delegate.h"

class CWnd;
class WDropDownWindowHelper;

// An item whose press may end piano mode instead of starting it.
class WCanBlockPianoMode {
public:
    virtual ~WCanBlockPianoMode() = default;
    virtual bool CanBlockPianoMode() { return true; }
};

// Opens one plain drop-down window at a time.
class WDropDownWindowLauncher : public WCanBlockPianoMode {
public:
    using WindowFactory = TmsUtils::Delegate<CWnd*()>;

    ~WDropDownWindowLauncher() override;

    bool CanBlockPianoMode() override { return true; }
    virtual void OnWindowClosed();  // from the window when it goes

    // The rectangle is in the owner's client coordinates; without one the whole owner is the launch site.
    BOOL Launch(CWnd* owner, const CRect* launchRect, int below);

    void SetWindowFactory(const WindowFactory& newFactory) { factory = newFactory; }
    WDropDownWindowHelper* GetLaunchedWindow() const { return window; }

private:
    WindowFactory factory;
    WDropDownWindowHelper* window = nullptr;  // owns itself
};
