#pragma once

#include <utility>
#include <vector>

#include "platform/host/unknown.h"
#include "platform/kernel/types.h"

class ICmnUI_FrameWrkMgr;

// Notifies the host by plain callback functions.
class _ICmnUI_EventMgr : public ICmnUI_Unknown {
public:
    using Callback = void (*)(UINT event, LPARAM parameter, LPARAM context);

    // Returns 0 if the callback is already registered with this context.
    virtual int AddListener(Callback callback, LPARAM context) = 0;
    // If `context` is 0, removes the first listener with this callback.
    virtual int RemoveListener(Callback callback, LPARAM context) = 0;
    virtual void FireEvent(UINT event, LPARAM parameter) = 0;
};

class WCmnUI_EventMgr : public _ICmnUI_EventMgr {
public:
    int AddListener(Callback callback, LPARAM context) override;
    int RemoveListener(Callback callback, LPARAM context) override;
    void FireEvent(UINT event, LPARAM parameter) override;

private:
    std::vector<std::pair<Callback, LPARAM>> listeners;  // in the order of their registration
};
