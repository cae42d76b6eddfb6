#include "platform/host/hand-over.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <filesystem>

#include "platform/display.h"
#include "platform/display/start.h"
#include "platform/host.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"
#include "platform/mfc/application.h"
#include "platform/utils/log.h"
#include "platform/windows/display-link.h"
#include "platform/windows/system.h"

// The sender writes each command to a separate file and announces it by a message to all programs. The
// receiver appends ".taken" to the file's name while it carries out the command, or ".refused" if it refuses
// the command. If neither happens in time, the sender removes the file, and `Give` returns false.
namespace {

using Str = TmsStringT<wchar_t>;
using std::chrono::milliseconds;

constexpr char takenMark[] = ".taken", refusedMark[] = ".refused";
constexpr DWORD step = 10;                      // milliseconds between two checks
constexpr milliseconds patienceWhileBusy(300);  // a busy process refuses commands that are older
constexpr std::chrono::minutes longestWait(1);
constexpr DWORD longestStart = 10'000;

UINT commandMessage = 0;  // number of the window message that announces a command

// A file manager may start the program once for each selected document. The first process holds this lock
// until it takes commands, and the others wait for it.
int startLock = -1;

void LockStart(const std::string& file) {
    if (startLock >= 0) return;
    startLock = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    for (DWORD waited = 0; startLock >= 0 && waited < longestStart; waited += step)
        if (flock(startLock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK)
            return;
        else
            Sleep(step);
}
void UnlockStart() {
    if (startLock >= 0) close(std::exchange(startLock, -1));
}

std::string MakeFileName(const Str& text) {
    std::string name = TmsPlatform::ToUtf8(text.AsView()) + "-" + std::to_string(getuid());
    for (char& c : name)
        if (c == '/') c = '_';
    return name;
}

milliseconds GetAge(const std::string& file) {
    std::error_code error;
    const auto written = std::filesystem::last_write_time(file, error);
    return error ? milliseconds(0)
                 : std::chrono::duration_cast<milliseconds>(decltype(written)::clock::now() - written);
}

// Whether this process cannot take a command now: a dialog is open, or the program is about to end.
bool IsBusy() {
    ITamsoCmn_App* const host = TmsComponent::GetAppInterface();
    CWnd* const frame = host ? host->GetMainWnd() : nullptr;
    return !AfxGetApp() || (host && (!frame || !frame->IsWindowEnabled()));
}

}  // namespace

HandOver::HandOver(const Str& application, const Str& desktop) {
    if (desktop.IsEmpty()) return;
    const std::wstring commands = TmsKernel::GetProfileRoot() + L"Commands/";
    if (!TmsKernel::CreateFolders(commands)) return;
    folder = TmsKernel::NativePath(commands);
    chmod(folder.c_str(), 0700);
    commandMessage = RegisterWindowMessageW(L"A command waits");
    name = MakeFileName(application + L"-" + desktop);
    LockStart(folder + "starting-" + name);
}
HandOver::~HandOver() { StopTaking(); }

Str HandOver::GetDesktop() {
    if (IDisplay::Get().IsHeadless()) return {};
    if (const char* const desktop = std::getenv("WAYLAND_DISPLAY"); desktop && *desktop)
        return TmsPlatform::FromUtf8(desktop);
    const char* const display = std::getenv("DISPLAY");
    const std::string desktop = display ? display : "";
    return TmsPlatform::FromUtf8(
        desktop.substr(0, desktop.find('.', desktop.rfind(':'))));  // without the screen number
}

// A process that takes commands keeps a file locked. The system releases the lock when the process ends.
bool HandOver::IsAnyoneTaking() const {
    if (name.empty()) return false;
    const int file = open((folder + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // On file systems without locks nothing is handed over.
    const bool isLocked = file >= 0 && flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (file >= 0) close(file);
    return isLocked;
}

bool HandOver::Give(const Str& command, unsigned patience) {
    if (!IsAnyoneTaking()) return false;
    const std::string file = folder + name + "." + std::to_string(getpid());
    const std::string taken = file + takenMark, refused = file + refusedMark;
    for (const std::string& old : {file, taken, refused})
        unlink(old.c_str());  // left by a dead process with the same id
    const std::string contents = TmsDisplay::GetStartupToken() + '\n' + TmsPlatform::ToUtf8(command.AsView());
    if (!TmsKernel::ReplaceFile(TmsKernel::FromUtf8(file), contents)) return false;
    PostMessageW(HWND_BROADCAST, commandMessage);
    for (DWORD waited = 0; access(file.c_str(), F_OK) == 0; waited += step) {
        if ((waited >= patience || !IsAnyoneTaking()) && unlink(file.c_str()) == 0) return false;
        Sleep(step);
    }
    for (DWORD waited = 0; access(taken.c_str(), F_OK) == 0; waited += step) {
        const bool hasDied = !IsAnyoneTaking();
        // If the process is still carrying out the command after `patience`, the command counts as accepted:
        // the process may be asking the user something.
        if ((hasDied || waited >= patience) && unlink(taken.c_str()) == 0) return !hasDied;
        Sleep(step);
    }
    return unlink(refused.c_str()) != 0;
}

void HandOver::StartTaking() {
    if (name.empty() || m_hWnd) return;
    takerLock = open((folder + name).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (takerLock < 0) return;
    flock(takerLock, LOCK_SH);
    CreateEx(0, AfxRegisterWndClass(0), L"", WS_POPUP, 0, 0, 0, 0, nullptr, nullptr);  // never shown
    UnlockStart();
    TakeCommands(0, 0);  // a command may have been announced before the window existed
}
void HandOver::StopTaking() {
    if (m_hWnd) DestroyWindow();
    if (takerLock >= 0) close(std::exchange(takerLock, -1));
}

const AFX_MSGMAP* HandOver::GetMessageMap() const {
    static const AFX_MSGMAP map(
        CWnd::GetMessageMap(),
        {OnRegistered<commandMessage, &HandOver::TakeCommands>(), On<WM_TIMER, &HandOver::OnTimer>()});
    return &map;
}

LRESULT HandOver::TakeCommands(WPARAM, LPARAM) {
    for (const TmsKernel::FolderEntry& entry : TmsKernel::ListFolder(TmsKernel::FromUtf8(folder), L"*")) {
        const std::string found = TmsPlatform::ToUtf8(entry.name);
        if (!found.starts_with(name + ".")) continue;
        const std::string file = folder + found;
        const milliseconds age = GetAge(file);
        // A file this old was left by a killed sender. Another process may have the sender's id by now, so
        // checking the id is not enough.
        if (age > longestWait) {
            unlink(file.c_str());
            continue;
        }
        const std::string sender = found.substr(name.size() + 1);
        if (sender.find_first_not_of("0123456789") != std::string::npos) continue;
        const bool isSenderAlive = kill(std::atoi(sender.c_str()), 0) == 0;
        if (!isSenderAlive) continue;
        if (!IsBusy())
            CarryOut(file);
        else if (age < patienceWhileBusy)
            SetTimer(1, patienceWhileBusy.count());
        else
            rename(file.c_str(), (file + refusedMark).c_str());
    }
    return 0;
}

void HandOver::OnTimer(UINT_PTR timer) {
    KillTimer(timer);
    TakeCommands(0, 0);
}

void HandOver::CarryOut(const std::string& file) {
    const std::string taken = file + takenMark;
    const auto contents = TmsKernel::ReadFile(TmsKernel::FromUtf8(file));
    if (!contents || rename(file.c_str(), taken.c_str()) != 0) return;
    const size_t end = contents->find('\n');
    const Str command = TmsPlatform::FromUtf8(contents->substr(end + 1));
    const auto refuse = [&] {
        if (rename(taken.c_str(), (file + refusedMark).c_str()) != 0)
            TmsPlatform::WriteToStandardError(
                L"Another instance passed on a command that could not be executed: " + command.ToStdString());
    };

    ITamsoCmn_App* const host = TmsComponent::GetAppInterface();
    CWnd* const frame = host ? host->GetMainWnd() : nullptr;
    if (frame && frame->IsIconic()) frame->ShowWindow(SW_RESTORE);
    // Brings the program's last active window to the front if it is visible, else the main window.
    const HWND last = TmsWindows::GetFocusState().window;
    if (const auto* const window = TmsWindows::Find(::IsWindowVisible(last) ? last : AfxSafeHwnd(frame)))
        IDisplay::Get().BringToFront(TmsWindows::SurfaceId(*window), contents->substr(0, end));
    try {
        AfxGetApp()->OnDDECommand(command.c_str()) ? void(unlink(taken.c_str())) : refuse();
    } catch (...) {
        refuse();
        throw;
    }
}
