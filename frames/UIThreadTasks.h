#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>

#include "platform/utils/delegate.h"

// Work that any thread hands to the user-interface thread, which is the thread that creates this object.
class UIThreadTasks {
public:
    using Task = std::shared_ptr<std::packaged_task<void()>>;

    UIThreadTasks();
    ~UIThreadTasks();

    // Waits for the result of the call. At shutdown, returns false, except on the user-interface thread.
    bool Invoke(TmsUtils::Delegate<bool()> call);
    // The caller keeps the returned pointer until the task has run; without it the task is dropped. If the
    // program ends first, the task's future reports a broken promise.
    Task Queue(std::function<void()> call);
    void RunInvoked();  // called in each idle pass, and while PumpMessagesUntil waits
    // MarkReady and MarkShuttingDown return whether they were called before.
    bool MarkReady() { return isReady.exchange(true); }
    bool MarkShuttingDown();

private:
    void RunQueued();

    unsigned long uiThreadId;
    std::mutex lock;  // protects both queues and `posted`
    std::deque<std::weak_ptr<std::packaged_task<bool()>>> invoked;
    std::deque<std::weak_ptr<std::packaged_task<void()>>> queued;
    int posted = 0;  // tasks queued since RunInvoked last ran, counted up to maxPosted + 1
    std::condition_variable_any wakeSignal;
    std::atomic<bool> isReady = false;
    std::atomic<bool> shuttingDown = false;
};
