#pragma once

#include <atomic>

#include "binding/BindCollection.h"
#include "binding/BindingEngine.h"
#include "platform/mfc/window.h"
#include "platform/utils/hooks.h"

// The hidden window of the engine. Each posted call is a message to this window, and runs when the message
// loop dispatches it.
class WBindingEngineImpl : public CWnd, public TmsUtl::ShutdownHook {
public:
    WBindingEngineImpl();
    ~WBindingEngineImpl() override;

    bool Post(std::unique_ptr<WBindingEngine::IEventData> record);
    // Returns whether the window exists. Creates it if necessary, but only on the main thread, before the
    // program ends, and not if the module "UnitTestMarker.dll" is loaded.
    bool EnsureWindow();
    void DeleteLater(std::unique_ptr<WBindCollection> binds);

protected:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    bool OnShutdown();
    LRESULT OnPostedEvent(WPARAM number, LPARAM);
    void PostDeletion();
    void DeletePostedBinds();

    std::atomic<bool> isShutDown = false;
    // Binds passed to `DeleteLater` while the deletion of `postedBinds` is pending.
    std::vector<std::unique_ptr<WBindCollection>> queuedBinds;
    std::vector<std::unique_ptr<WBindCollection>> postedBinds;  // deleted by DeletePostedBinds
};
