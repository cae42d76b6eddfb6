#pragma once

#include <mutex>
#include <vector>

class IAppEventListener;

// Every listener of application events. New ones are hooked up just before the next event.
class WAppEventRegistrar {
public:
    static WAppEventRegistrar& GetInstance();

    void AddEventListener(IAppEventListener* listener);
    void RemoveEventListener(IAppEventListener* listener);
    void FlushDelayInitList();

    // For programs; the library itself never calls these.
    void RegisterAppEvents();
    void UnregisterAppEvents();  // they come back with the next flush

private:
    std::recursive_mutex lock;
    std::vector<IAppEventListener*> listeners;  // in the order in which they were added
    std::vector<IAppEventListener*> delayInit;  // those of them that are not hooked up
    bool registered = false;
};
