#include "platform/host/hand-over.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>

#include "platform/display.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/windows.h"
#include "platform/windows/display-link.h"
#include "platform/windows/system.h"

// A command waits in a file of its own, and a message to all programs tells of it. Whoever removes the file
// has the command: the program that takes it, or the one that lost its patience.
namespace {

using Str = TmsStringT<wchar_t>;

constexpr char refusedMark[] = ".refused";
constexpr DWORD step = 10;  // milliseconds

UINT commandWaits = 0;  // the number of the message

std::string MakeFileName(const Str& text) {
    std::string name = TmsPlatform::ToUtf8(text.AsView()) + "-" + std::to_string(getuid());
    for (char& c : name)
        if (c == '/') c = '_';
    return name;
}

// What the desktop gives a program that a person starts, so that its window may come to the front.
std::string GetPermission() {
    for (const char* const variable : {"XDG_ACTIVATION_TOKEN", "DESKTOP_STARTUP_ID"})
        if (const char* const permission = std::getenv(variable); permission && *permission)
            return permission;
    return {};
}

}  // namespace

HandOver::HandOver(const Str& application, const Str& desktop) {
    if (desktop.IsEmpty()) return;
    const std::wstring commands = TmsKernel::GetProfileRoot() + L"Commands/";
    if (!TmsKernel::CreateFolders(commands)) return;
    folder = TmsKernel::NativePath(commands);
    chmod(folder.c_str(), 0700);
    commandWaits = RegisterWindowMessageW(L"A command waits");
    name = MakeFileName(application + L"-" + desktop);
}
HandOver::~HandOver() { StopTaking(); }

Str HandOver::GetDesktop() {
    if (IDisplay::Get().IsHeadless()) return {};
    for (const char* const variable : {"WAYLAND_DISPLAY", "DISPLAY"})
        if (const char* const desktop = std::getenv(variable); desktop && *desktop)
            return TmsPlatform::FromUtf8(desktop);
    return {};
}

// The system takes the lock back when a program dies.
bool HandOver::IsAnyoneTaking() const {
    const int file = open((folder + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    const bool isLocked = file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0;
    if (file >= 0) close(file);
    return isLocked;
}

bool HandOver::Give(const Str& command, unsigned patience) {
    if (name.empty() || !IsAnyoneTaking()) return false;
    const std::string file = folder + name + "." + std::to_string(getpid()), refused = file + refusedMark;
    unlink(refused.c_str());  // of a dead process that had this number before
    const std::string contents = GetPermission() + '\n' + TmsPlatform::ToUtf8(command.AsView());
    if (!TmsKernel::ReplaceFile(TmsKernel::FromUtf8(file), contents)) return false;
    PostMessageW(HWND_BROADCAST, commandWaits);
    for (DWORD waited = 0; access(file.c_str(), F_OK) == 0; waited += step) {
        if ((waited >= patience || !IsAnyoneTaking()) && unlink(file.c_str()) == 0) return false;
        Sleep(step);
    }
    return unlink(refused.c_str()) != 0;
}

void HandOver::StartTaking() {
    if (name.empty() || m_hWnd) return;
    taking = open((folder + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (taking < 0) return;
    flock(taking, LOCK_SH);
    CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP, 0, 0, 0, 0, nullptr, nullptr);  // never shown
    OnCommandWaits(0, 0);  // somebody may have been quicker than this window
}
void HandOver::StopTaking() {
    if (m_hWnd) DestroyWindow();
    if (taking >= 0) close(std::exchange(taking, -1));
}

const AFX_MSGMAP* HandOver::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {OnRegistered<commandWaits, &HandOver::OnCommandWaits>()});
    return &map;
}

LRESULT HandOver::OnCommandWaits(WPARAM, LPARAM) {
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(TmsKernel::FromUtf8(folder), L"*")) {
        const std::string found = TmsPlatform::ToUtf8(entry.name);
        if (!found.starts_with(name + ".")) continue;
        const std::string giver = found.substr(name.size() + 1);
        if (giver.find_first_not_of("0123456789") != std::string::npos) continue;
        const bool isStillThere = kill(std::atoi(giver.c_str()), 0) == 0;
        if (isStillThere) Take(folder + found);
    }
    return 0;
}

void HandOver::Take(const std::string& file) {
    ITamsoCmn_App* const host = TmsComponent::GetAppInterface();
    CWnd* const frame = host ? host->GetMainWnd() : nullptr;
    CWinApp* const application = AfxGetApp();
    // A dialog waits for its answer, or the program is about to end.
    const bool isBusy = !application || (host && (!frame || !frame->IsWindowEnabled()));
    if (isBusy) {
        rename(file.c_str(), (file + refusedMark).c_str());
        return;
    }
    const auto contents = TmsKernel::ReadFile(TmsKernel::FromUtf8(file));
    if (!contents || unlink(file.c_str()) != 0) return;
    const size_t end = contents->find('\n');
    if (frame && frame->IsIconic()) frame->ShowWindow(SW_RESTORE);
    // The desktop decides, and tells when it has done so.
    if (const auto* const window = frame ? TmsWindows::Find(frame->m_hWnd) : nullptr)
        IDisplay::Get().BringToFront(TmsWindows::SurfaceId(*window), contents->substr(0, end));
    application->OnDDECommand(TmsPlatform::FromUtf8(contents->substr(end + 1)).c_str());
}
