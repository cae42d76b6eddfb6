/*
 * Loads the web engine's library on a background thread when a page first asks for it, then gives
 * the engine to the pages that waited. Open queues a page's callback, and the loading thread
 * leaves only `open` and `isLoaded` behind before it posts WM_ENGINELOADED. OnLoaded then creates
 * the engine in the listener window's thread and answers the queue. From then on, the engine asks
 * for attention through WM_ENGINEWORK, which leads to HandleEvents.
 */
#include "platform/pages/engine-link.h"

#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/pages.h"
#include "platform/utils/hooks.h"
#include "platform/utils/internet-permission.h"
#include "platform/utils/string.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <future>
#include <thread>

namespace TmsBrowser {
namespace {

constexpr const char* engineFile = "libtmswebkit.so";
constexpr UINT WM_ENGINELOADED = WM_USER + 1, WM_ENGINEWORK = WM_USER + 2;

// Whether processes can run in a sandbox. Some containers don't allow it, and in containers of Docker the
// engine does not even try.
bool CanSandboxProcesses() {
    if (access("/.dockerenv", F_OK) == 0) return false;
    // Tries out a real sandbox: `true` runs in new namespaces with a read-only root, so exit code
    // 0 shows that they could be created.
    const char* arguments[] = {"bwrap", "--unshare-all", "--die-with-parent", "--ro-bind", "/", "/",
                               "true",  nullptr};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const bool isRun =
        posix_spawnp(&process, arguments[0], &files, nullptr, const_cast<char**>(arguments), environ) == 0;
    posix_spawn_file_actions_destroy(&files);
    int status = 1;
    // A missing bwrap, a nonzero exit code and death by a signal all count as no sandbox.
    return isRun && waitpid(process, &status, 0) == process && status == 0;
}

}  // namespace

void UsePlainPages(bool plain) { EngineLink::Get().SetPlain(plain); }

EngineLink& EngineLink::Get() {
    static EngineLink& link = *new EngineLink;
    return link;
}

bool EngineLink::IsMissing() {
    const std::wstring file = TmsKernel::GetLibraryFolder() + TmsPlatform::FromUtf8(engineFile).ToStdString();
    // A missing file is final: Open then answers null at once and starts no thread.
    if (state == State::Unknown && !TmsKernel::GetFileInfo(file)) {
        OutputDebugStringW(L"Web pages run no scripts, because the library was built without WPE WebKit\n");
        state = State::Missing;
    }
    return isPlain || state == State::Missing;
}

// Creates the window that receives the engine's messages, unless it exists. It may have been destroyed
// together with all other windows.
void EngineLink::Listen() {
    if (listener.m_hWnd) return;
    listener.CreateEx(0, AfxRegisterWndClass(0), L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
    listenerWindow = listener.m_hWnd;
    // Messages to a destroyed window are lost, so this posts a replacement. If nothing has been
    // loaded yet, OnLoaded ignores it.
    listener.PostMessage(engine ? WM_ENGINEWORK : WM_ENGINELOADED);
}

void EngineLink::Open(CWnd& page, OnOpened onOpened) {
    Listen();
    if (state == State::Ready || state == State::Missing) return onOpened(engine);
    waiting.push_back({page.m_hWnd, std::move(onOpened)});
    // Only the first call gets past this line and starts the thread; later ones just wait in the
    // queue.
    if (std::exchange(state, State::Loading) == State::Loading) return;
    std::thread([this] {
        // Runs beside the loading of the library, so that the two delays overlap.
        std::future<bool> usesSandbox = std::async(std::launch::async, CanSandboxProcesses);
        const auto prepare =
            reinterpret_cast<PrepareEngineFunction>(TmsKernel::LoadPart(engineFile, "PrepareEngine"));
        open = prepare ? prepare(usesSandbox.get()) : nullptr;
        // Must follow the write to `open`, because OnLoaded reads `open` once it sees this flag.
        isLoaded = true;
        PostMessageW(listenerWindow, WM_ENGINELOADED);
    }).detach();
}

void EngineLink::OnLoaded() {
    // The thread and Listen may both post the message; only the first to find the flag set
    // continues.
    if (!isLoaded.exchange(false)) return;
    engine = open ? open([this] { PostMessageW(listenerWindow, WM_ENGINEWORK); }) : nullptr;
    state = engine ? State::Ready : State::Missing;
    if (engine) {
        TmsUtl::SetInternetPermissionListener([this](bool isAllowed) { engine->AllowInternet(isAllowed); });
        static const TmsUtl::ShutdownHook atEnd({engine, [](void* ended) {
                                                     static_cast<IEngine*>(ended)->EndSpareProcess();
                                                     return true;
                                                 }});
    }
    if (!engine)
        OutputDebugStringW(L"Web pages run no scripts, because WPE WebKit is not completely installed\n");
    // The queue is emptied before the calls, so a callback may call Open again without changing
    // the list in use.
    for (const Waiting& page : std::exchange(waiting, {}))
        if (IsWindow(page.page)) page.onOpened(engine);
    if (engine) engine->HandleEvents();
}

LRESULT EngineLink::Listener::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    EngineLink& link = Get();
    switch (message) {
        case WM_ENGINELOADED:
            link.OnLoaded();
            return 0;
        case WM_ENGINEWORK:
            link.engine->HandleEvents();
            return 0;
        default:
            return CWnd::WindowProc(message, wParam, lParam);
    }
}

}  // namespace TmsBrowser
