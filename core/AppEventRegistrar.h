#pragma once

#include <mutex>
#include <vector>

class IAppEventListener;

// Keeps all listeners of application events. New ones are registered right before the next event, when their
// constructors are done.
class WAppEventRegistrar {
public:
    static WAppEventRegistrar& GetInstance();

    void AddEventListener(IAppEventListener* listener);
    void RemoveEventListener(IAppEventListener* listener);
    void FlushDelayInitList();

    // For programs; the library itself never calls these.
    void RegisterAppEvents();
    void UnregisterAppEvents();  // until the next FlushDelayInitList

private:
    std::recursive_mutex lock;
    std::vector<IAppEventListener*> listeners;  // in the order in which they were added
    std::vector<IAppEventListener*> delayInit;  // listeners that are not registered yet
    bool registered = false;
};
