#pragma once

#include <atomic>

#include "binding/BindCollection.h"
#include "binding/BindingEngine.h"
#include "platform/mfc/window.h"
#include "platform/utils/hooks.h"

// The engine's window. It is never shown; posted messages bring the calls back after the current one.
class WBindingEngineImpl : public CWnd, public TmsUtl::ShutdownHook {
public:
    WBindingEngineImpl();
    ~WBindingEngineImpl() override;

    bool Post(std::unique_ptr<WBindingEngine::IEventData> record);
    bool HasWindow();  // until the program ends; a lost one is made again
    void DeleteLater(std::unique_ptr<WBindCollection> binds);

protected:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    bool OnShutdown();
    LRESULT OnPostedEvent(WPARAM number, LPARAM);
    void PostDeletion();
    void DeleteEnded();

    std::atomic<bool> hasEnded = false;
    std::vector<std::unique_ptr<WBindCollection>> ended;
    std::vector<std::unique_ptr<WBindCollection>> leaving;  // with the deletion that is posted
};
