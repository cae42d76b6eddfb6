#include "frames/UIThreadTasks.h"

#include <chrono>

#include "binding/BindingEngine.h"
#include "core/AppFramework.h"
#include "platform/kernel/process.h"
#include "platform/tmsctl.h"

namespace {

template <class Task, class Done>
void Drain(std::mutex& lock, std::deque<std::weak_ptr<Task>>& queue, const Done& afterEach) {
    std::deque<std::weak_ptr<Task>> taken;
    {
        std::lock_guard guard(lock);
        taken.swap(queue);
    }
    for (const auto& waiting : taken) {
        const std::shared_ptr<Task> task = waiting.lock();
        if (!task) continue;
        (*task)();
        afterEach();
    }
}

}  // namespace

UIThreadTasks::UIThreadTasks() : uiThreadId(GetCurrentThreadId()) {}
UIThreadTasks::~UIThreadTasks() { WBindingEngine::OnObjectDestroyed(this); }

bool UIThreadTasks::Invoke(TmsUtils::Delegate<bool()> call) {
    if (GetCurrentThreadId() == uiThreadId) return call();
    // Once it runs it is awaited, whatever happens: it may refer to the caller's stack.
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
            // The end of the program wakes everybody.
            std::unique_lock guard(lock);
            shutDownSignal.wait_for(guard, std::chrono::seconds(10), [&] {
                return shuttingDown ||
                       result.wait_for(std::chrono::milliseconds(0)) == std::future_status::ready;
            });
            continue;
        }
        std::weak_ptr<std::packaged_task<bool()>> watched = task;
        task.reset();
        if (!watched.expired() || *started) result.wait();  // it is running right now
        return false;
    }
    return !shuttingDown && result.get();
}

UIThreadTasks::Task UIThreadTasks::Queue(std::function<void()> call) {
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(call));
    {
        std::lock_guard guard(lock);
        queued.push_back(task);
    }
    AppFramework().BindingEngineDispatch(TmsUtils::MakeDelegate<&UIThreadTasks::RunQueued>(this));
    return task;
}

void UIThreadTasks::RunQueued() {
    Drain(lock, queued, [] {});
}

void UIThreadTasks::RunInvoked() {
    // Each thread goes on at once: the next task may show a dialog.
    Drain(lock, invoked, [this] {
        std::lock_guard guard(lock);  // or a thread that is about to wait misses it
        shutDownSignal.notify_all();
    });
}

bool UIThreadTasks::MarkShuttingDown() {
    const bool former = shuttingDown.exchange(true);
    std::lock_guard guard(lock);
    shutDownSignal.notify_all();
    return former;
}
