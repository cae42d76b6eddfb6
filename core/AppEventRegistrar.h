#pragma once

#include <mutex>
#include <vector>

class IAppEventListener;

// Knows all active objects of the type IAppEventListener. Registers new ones right before the next event,
// because their constructors have to finish first.
class WAppEventRegistrar {
public:
    static WAppEventRegistrar& GetInstance();

    void AddEventListener(IAppEventListener* listener);
    void RemoveEventListener(IAppEventListener* listener);
    void FlushDelayInitList();

    // Called by programs that use this library, never by the library itself.
    void RegisterAppEvents();
    // Has no lasting effect: before the next event is sent, all listeners are registered again.
    void UnregisterAppEvents();

private:
    std::recursive_mutex lock;
    std::vector<IAppEventListener*> listeners;  // in the order in which they were added
    std::vector<IAppEventListener*> delayInit;  // listeners that are not registered yet
    bool registered = false;
};
