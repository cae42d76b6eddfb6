#pragma once

#include <atomic>
#include <future>

#include "uiconfig/AddonUIConfig.h"

class _ICmnUI_FrameWrkMgr;

// Applies the style sheets of add-ons to the documents of all workspaces, in the background.
class IExtensionXsltApplier {
public:
    virtual ~IExtensionXsltApplier() = default;
    virtual void Start() = 0;
    virtual void Cancel() = 0;
    virtual void Wait() = 0;  // waits for two minutes at most

    // Called by programs that use this library, never by the library itself.
    virtual bool IsPending() = 0;
};

class WCmnUI_ExtensionXsltApplier : public IExtensionXsltApplier {
public:
    explicit WCmnUI_ExtensionXsltApplier(_ICmnUI_FrameWrkMgr* manager) : manager(manager) {}

    void Start() override;
    void Cancel() override { cancelled = true; }
    void Wait() override;
    bool IsPending() override;

private:
    void Run(const WAddonUIConfig::Fragments& app, const WAddonUIConfig::Fragments& user);

    std::atomic<bool> cancelled = false;
    _ICmnUI_FrameWrkMgr* manager;
    std::future<void> task;  // last: its destructor waits for the task before other members are destroyed
};
