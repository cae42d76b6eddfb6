// Work for the user-interface thread, and the idle pass.

#include <chrono>

#include "core/AppEventBroadcaster.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "frames/ActivationPreventer.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/ILayoutItem.h"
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

bool isUpdating = false;  // of the whole process: an update may run a loop of its own

}  // namespace

bool WUserInterfaceMgr::InvokeOnUIThread(TmsUtils::Delegate<bool()> call) {
    if (GetCurrentThreadId() == uiThreadId) return call();
    // Once it runs it is awaited, whatever happens: it may refer to the caller's stack.
    auto started = std::make_shared<std::atomic<bool>>(false);
    auto task = std::make_shared<std::packaged_task<bool()>>([call, started] {
        *started = true;
        return call();
    });
    std::future<bool> result = task->get_future();
    {
        std::lock_guard guard(taskLock);
        boolTasks.push_back(task);
    }
    if (uiReady) TmsCtl::UIUpdate::MarkPending();
    while (result.wait_for(std::chrono::milliseconds(0)) != std::future_status::ready) {
        if (!shuttingDown) {
            // The end of the program wakes everybody.
            std::unique_lock guard(taskLock);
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

WUserInterfaceMgr::Task WUserInterfaceMgr::QueueUITask(TmsUtils::Delegate<void()> call) {
    return QueueUITask(std::function<void()>([call] { call(); }));
}

WUserInterfaceMgr::Task WUserInterfaceMgr::QueueUITask(std::function<void()> call) {
    auto task = std::make_shared<std::packaged_task<void()>>(std::move(call));
    {
        std::lock_guard guard(taskLock);
        voidTasks.push_back(task);
    }
    AppFramework().BindingEngineDispatch(TmsUtils::MakeDelegate<&WUserInterfaceMgr::DrainVoidTasks>(this));
    return task;
}

void WUserInterfaceMgr::DrainVoidTasks() {
    Drain(taskLock, voidTasks, [] {});
}

void WUserInterfaceMgr::ProcessPendingTasks() {
    // Each thread goes on at once: the next task may show a dialog.
    Drain(taskLock, boolTasks, [this] {
        std::lock_guard guard(taskLock);  // or a thread that is about to wait misses it
        shutDownSignal.notify_all();
    });
}

bool WUserInterfaceMgr::MarkShuttingDown() {
    const bool former = shuttingDown.exchange(true);
    std::lock_guard guard(taskLock);
    shutDownSignal.notify_all();
    return former;
}

bool WUserInterfaceMgr::PumpMessagesUntil(TmsUtils::Delegate<bool()> predicate) {
    while (!predicate()) {
        ProcessPendingTasks();
        MSG message;
        while (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                PostQuitMessage(static_cast<int>(message.wParam));
                break;
            }
            TranslateMessage(&message);
            DispatchMessageW(&message);
            if (predicate()) return true;
        }
    }
    return true;
}

bool WUserInterfaceMgr::RunMessageLoop(bool argument) { return AppFramework().RunMessageLoop(argument); }

void WUserInterfaceMgr::OnIdleUpdate() {
    if (!frameworkManager->IsStartupFinished() || isUpdating) return;
    isUpdating = true;
    struct Guard {
        ~Guard() { isUpdating = false; }
    };
    {
        const Guard guard;
        IPFrameActivationPreventer preventer(this);
        preventer.AddFrame(GetActiveWindow());
        preventer.Start();
        FlushClosedFrames();
        for (WFrameWindow* frame : std::vector(openFrames)) {
            if (std::find(openFrames.begin(), openFrames.end(), frame) == openFrames.end()) continue;
            if (LookupFrame(pendingDestroy, frame->IElement::GetId(), frame->GetDataContext())) continue;
            try {
                if (!frame->Update()) DestroyElement(frame);
            } catch (...) {  // the others are updated all the same
            }
        }
        FlushClosedFrames();  // what was closed while it was updated
        preventer.Stop();
    }
    ProcessPendingTasks();  // after the guard: one may show a dialog that another closes
    IAppEventBroadcaster& events = IAppEventBroadcaster::GetInstance();
    events.DispatchPendingEvents();
    events.NotifyListeners(L"AppIdle");
}

void WUserInterfaceMgr::RefreshFrameLayouts() {
    for (WFrameWindow* frame : std::vector(openFrames)) {
        if (LookupFrame(pendingDestroy, frame->IElement::GetId(), frame->GetDataContext()) ||
            !frame->GetVisual())
            continue;
        if (Framework::ILayoutItem* item = frame->GetVisual()->GetLayoutItem())
            item->InvalidateLayoutMetrics();
    }
}
