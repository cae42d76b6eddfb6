#include "frames/UIThreadTasks.h"

#include <algorithm>
#include <chrono>

#include "binding/BindingEngine.h"
#include "core/AppFramework.h"
#include "platform/kernel/process.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/exceptions.h"

namespace {

// Limits the messages that are posted for queued tasks. Otherwise a thread that queues tasks without pause
// would keep the program from painting. Further tasks run when the program is idle.
constexpr int maxPosted = 100;

// Runs the tasks without the lock, because a task may show a dialog, whose message loop then runs the others.
// Runs at most as many tasks as were queued at first: otherwise tasks that queue further ones could keep the
// program busy forever.
template <class Task, class Done>
void Drain(std::mutex& lock, std::deque<std::weak_ptr<Task>>& queue, const Done& afterEach) {
    std::unique_lock guard(lock);
    for (size_t left = queue.size(); left > 0 && !queue.empty(); --left) {
        const std::shared_ptr<Task> task = queue.front().lock();
        queue.pop_front();
        if (!task) continue;
        guard.unlock();
        (*task)();
        afterEach();
        guard.lock();
    }
}

}  // namespace

UIThreadTasks::UIThreadTasks() : uiThreadId(GetCurrentThreadId()) {}
UIThreadTasks::~UIThreadTasks() {
    MarkShuttingDown();
    WBindingEngine::OnObjectDestroyed(this);
}

bool UIThreadTasks::Invoke(TmsUtils::Delegate<bool()> call) {
    if (GetCurrentThreadId() == uiThreadId) return call();
    // Once the call has begun, waits for its end even at shutdown, because the call may refer to the caller's
    // stack.
    auto started = std::make_shared<std::atomic<bool>>(false);
    auto task = std::make_shared<std::packaged_task<bool()>>([call, started] {
        *started = true;
        return call();
    });
    std::future<bool> result = task->get_future();
    {
        std::lock_guard guard(lock);
        invoked.push_back(task);
    }
    if (isReady) TmsCtl::UIUpdate::MarkPending();
    while (result.wait_for(std::chrono::milliseconds(0)) != std::future_status::ready) {
        if (!shuttingDown) {
            // RunInvoked wakes the waiting threads after each task, and MarkShuttingDown wakes them when the
            // program ends.
            std::unique_lock guard(lock);
            wakeSignal.wait_for(guard, std::chrono::seconds(10), [&] {
                return shuttingDown ||
                       result.wait_for(std::chrono::milliseconds(0)) == std::future_status::ready;
            });
            continue;
        }
        std::weak_ptr<std::packaged_task<bool()>> watched = task;
        task.reset();
        // If `watched` has not expired, RunInvoked has taken the task from the queue to run the call. This
        // thread must then wait until the call has ended, because the call may use this thread's stack.
        if (!watched.expired() || *started) result.wait();
        return false;
    }
    return !shuttingDown && result.get();
}

UIThreadTasks::Task UIThreadTasks::Queue(std::function<void()> call) {
    auto task = std::make_shared<std::packaged_task<void()>>([this, call = std::move(call)] {
        if (shuttingDown) throw std::future_error(std::future_errc::broken_promise);
        try {
            call();
        } catch (...) {  // logged here, since hardly any caller asks for the result
            TmsPlatform::LogFailed(L"A queued task");
            throw;
        }
    });
    int runs = 0;
    {
        std::lock_guard guard(lock);
        queued.push_back(task);
        runs = posted = std::min(posted + 1, maxPosted + 1);
    }
    if (shuttingDown)
        RunQueued();
    else if (runs <= maxPosted)
        AppFramework().BindingEngineDispatch(TmsUtils::MakeDelegate<&UIThreadTasks::RunQueued>(this));
    return task;
}

void UIThreadTasks::RunQueued() {
    Drain(lock, queued, [] {});
}

void UIThreadTasks::RunInvoked() {
    std::unique_lock guard(lock);
    const bool waits = std::exchange(posted, 0) > maxPosted;
    guard.unlock();
    if (waits) RunQueued();
    // Wakes the waiting threads after each task. Otherwise they might go on waiting while the next task shows
    // a dialog.
    Drain(lock, invoked, [this] {
        // Without the lock, a thread that is about to wait would miss the signal.
        std::lock_guard guard(lock);
        wakeSignal.notify_all();
    });
}

bool UIThreadTasks::MarkShuttingDown() {
    const bool former = shuttingDown.exchange(true);
    RunQueued();  // during shutdown, queued tasks fail at once, so that no thread waits for them forever
    std::lock_guard guard(lock);
    wakeSignal.notify_all();
    return former;
}
