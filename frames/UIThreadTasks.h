#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>

#include "platform/utils/delegate.h"

// Work that any thread hands to the user-interface thread, which is the one that makes this object.
class UIThreadTasks {
public:
    using Task = std::shared_ptr<std::packaged_task<void()>>;

    UIThreadTasks();
    ~UIThreadTasks();

    bool Invoke(TmsUtils::Delegate<bool()> call);  // waits; false: the program ends
    // Whoever wants the task to run keeps the pointer. At the end of the program its promise is broken.
    Task Queue(std::function<void()> call);
    void RunInvoked();  // when the program is idle
    bool MarkReady() { return isReady.exchange(true); }
    bool MarkShuttingDown();  // both answer the former value

private:
    void RunQueued();

    unsigned long uiThreadId;
    std::mutex lock;  // of both queues
    std::deque<std::weak_ptr<std::packaged_task<bool()>>> invoked;
    std::deque<std::weak_ptr<std::packaged_task<void()>>> queued;
    int posted = 0;  // messages for queued tasks, since the program was idle
    std::condition_variable_any shutDownSignal;
    std::atomic<bool> isReady = false;
    std::atomic<bool> shuttingDown = false;
};
