/*
 * Watches for the message that Windows sends when the interaction mode changes, and passes the new
 * mode to the workspace manager from a queued UI task, not from the message itself. The mixin owns
 * the token and the task holds it weakly, so a task that starts after the mixin is gone does
 * nothing.
 */
#include "core/TabletModeMixin.h"

#include <chrono>
#include <cwchar>
#include <thread>

#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/host.h"
#include "platform/utils/keyboard.h"

struct AsyncToken {
    IUserInterfaceMgr::Task task;
    IWorkspaceManager* workspaces = nullptr;
    CWnd* mainFrame = nullptr;
    bool isDone = false;

    void Run() {
        constexpr int attempts = 4;
        for (int i = 0; workspaces && i < attempts; ++i) {
            if (workspaces->SetInteractionMode(
                    static_cast<int>(CurrentUserInteractionMode(AfxSafeHwnd(mainFrame)))))
                break;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        workspaces = nullptr;
        mainFrame = nullptr;
        isDone = true;
    }
};

TabletModeMixin::~TabletModeMixin() {
    // A task that is just running keeps the token alive; the null pointer ends its loop.
    if (pending) pending->workspaces = nullptr;
}

LRESULT TabletModeMixin::MixinWindowProc(UINT message, WPARAM, LPARAM lParam, int&) {
    const auto* setting = reinterpret_cast<const wchar_t*>(lParam);
    if (message != WM_SETTINGCHANGE || !setting || !manager) return 0;
    if (wcscasecmp(setting, L"UserInteractionMode") != 0 && wcscasecmp(setting, L"ConvertibleSlateMode") != 0)
        return 0;
    auto* uiManager = manager->GetInterface<IUserInterfaceMgr>();
    // While a task is pending, further messages queue no other one.
    if (!uiManager || (pending && !pending->isDone) || !manager->HasFullWorkspaceManager()) return 0;

    pending = std::make_shared<AsyncToken>();
    pending->workspaces = manager->GetInterface<IWorkspaceManager>();
    pending->mainFrame = &mainFrame;
    pending->task = uiManager->QueueUITask([token = std::weak_ptr(pending)] {
        if (const auto alive = token.lock()) alive->Run();
    });
    return 0;
}
