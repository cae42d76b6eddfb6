// What the processes of one desktop share: the numbers of messages that are registered by name, and broadcast
// messages. Processes are on the same desktop if they have the same profile folder.
#include "platform/windows/queue-internal.h"

#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/kernel/text.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <cstring>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace TmsWindows {
namespace {

class Descriptor {
public:
    explicit Descriptor(int fd) : fd(fd) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() {
        if (fd >= 0) close(fd);
    }
    operator int() const { return fd; }

private:
    int fd;
};

// The folder is accessible to the user only: nobody else can read the names or send to the sockets.
std::string Folder() {
    const std::wstring folder = TmsKernel::GetProfileRoot() + L"desktop";
    TmsKernel::CreateFolders(folder);
    const std::string path = TmsKernel::NativePath(folder);
    chmod(path.c_str(), 0700);
    return path;
}

// Names of messages. A file lists all registered names, one in each line. The first name belongs to the
// message number `firstNumber`, the second to the next number, and so on. Names are only ever added, under a
// lock that the system releases when a process dies. An incomplete last line is removed before the next name
// is added.

constexpr UINT firstNumber = 0xC000, lastNumber = 0xFFFF;

std::string ReadAll(int file) {
    std::string text;
    char buffer[4096];
    lseek(file, 0, SEEK_SET);
    for (ssize_t n; (n = read(file, buffer, sizeof(buffer))) > 0;)
        text.append(buffer, static_cast<size_t>(n));
    return text;
}

std::string Escaped(std::wstring_view name) {
    std::string line;
    for (char c : TmsKernel::ToUtf8(name)) {
        if (c == '\n' || c == '\\') line += '\\';
        line += c == '\n' ? 'n' : c;
    }
    return line + '\n';
}

UINT NumberOf(const std::string& line) {
    const Descriptor file(open((Folder() + "/messages").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (file < 0 || flock(file, LOCK_EX) != 0) return 0;
    std::string known = ReadAll(file);
    const size_t length = known.size();
    known.resize(known.rfind('\n') + 1);
    UINT number = firstNumber;
    for (size_t at = 0; at < known.size(); ++number) {
        const size_t next = known.find('\n', at) + 1;
        if (known.compare(at, next - at, line) == 0) return number;
        at = next;
    }
    const auto end = static_cast<off_t>(known.size());
    if (number > lastNumber || (known.size() < length && ftruncate(file, end) != 0)) return 0;
    return pwrite(file, line.data(), line.size(), end) == static_cast<ssize_t>(line.size()) ? number : 0;
}

// Broadcast messages. Each process with top-level windows listens on a socket that is named by its process
// id. A crashed process leaves its socket behind. The next process that notices this deletes the socket.

struct Datagram {
    uint32_t message;
    uint64_t wParam, lParam;
};

// Socket addresses have room for about a hundred characters. Paths of profile folders may be longer. So the
// address names the folder by its open descriptor.
bool MakeAddress(int folder, const char* name, sockaddr_un& address) {
    address = {.sun_family = AF_UNIX, .sun_path = {}};
    const std::string path = "/proc/self/fd/" + std::to_string(folder) + "/" + name;
    if (path.size() >= sizeof(address.sun_path)) return false;
    std::memcpy(address.sun_path, path.c_str(), path.size() + 1);
    return true;
}

std::string SocketName(pid_t process) { return "process-" + std::to_string(process); }

std::vector<std::string> OtherSockets(const std::string& folder) {
    std::vector<std::string> names;
    DIR* const entries = opendir(folder.c_str());
    if (!entries) return names;
    const std::string own = SocketName(getpid());
    while (const dirent* entry = readdir(entries))
        if (std::string_view(entry->d_name).starts_with("process-") && entry->d_name != own)
            names.emplace_back(entry->d_name);
    closedir(entries);
    return names;
}

void RemoveDeadSockets(const std::string& folder, int directory) {
    for (const std::string& name : OtherSockets(folder)) {
        const Descriptor socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
        sockaddr_un address;
        if (MakeAddress(directory, name.c_str(), address) &&
            connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) != 0 &&
            errno == ECONNREFUSED)
            unlinkat(directory, name.c_str(), 0);
    }
}

void Listen(int socket) {
    Datagram d;
    for (;;) {
        const ssize_t size = recv(socket, &d, sizeof(d), 0);
        if (size < 0 && errno != EINTR) return;
        if (size == sizeof(d))
            PostFromAnyThread(HWND_BROADCAST, d.message, d.wParam, static_cast<LPARAM>(d.lParam));
    }
}

// Deletes the socket file when the process ends normally.
struct Listener {
    std::string path;
    pid_t process = 0;
    ~Listener() {
        if (process == getpid()) unlink(path.c_str());
    }
};

bool Send(int socket, int folder, const char* name, const Datagram& d) {
    sockaddr_un address;
    if (!MakeAddress(folder, name, address)) return true;
    constexpr timespec pause{0, 1'000'000};
    for (int attempt = 0; attempt < 200; ++attempt) {  // a full queue empties soon, unless its process hangs
        const auto* to = reinterpret_cast<const sockaddr*>(&address);
        if (sendto(socket, &d, sizeof(d), MSG_DONTWAIT | MSG_NOSIGNAL, to, sizeof(address)) >= 0) return true;
        if (errno != EAGAIN && errno != EINTR) return errno != ECONNREFUSED;
        nanosleep(&pause, nullptr);
    }
    return true;
}

}  // namespace

// Collects the messages of other processes until a thread is started to read them. -1: not open, or the
// thread has been started.
static int unreadSocket = -1;

void OpenBroadcastSocket() {
    static Listener listener;
    if (listener.process == getpid()) return;
    const std::string folder = Folder();
    const Descriptor directory(open(folder.c_str(), O_DIRECTORY | O_RDONLY | O_CLOEXEC));
    const int socket = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const std::string name = SocketName(getpid());
    unlinkat(directory, name.c_str(), 0);  // left by a dead process with the same id
    sockaddr_un address;
    if (directory < 0 || socket < 0 || !MakeAddress(directory, name.c_str(), address) ||
        bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof(address)) != 0) {
        OutputDebugStringW(L"Messages from other processes cannot be received\n");
        if (socket >= 0) close(socket);
        listener.process = getpid();
        return;
    }
    RemoveDeadSockets(folder, directory);
    listener.path = folder + "/" + name;
    listener.process = getpid();
    unreadSocket = socket;
}

void StartBroadcastThread() {
    if (unreadSocket >= 0) std::thread(Listen, std::exchange(unreadSocket, -1)).detach();
}

void PostToOtherProcesses(UINT message, WPARAM wParam, LPARAM lParam) {
    const std::string folder = Folder();
    const Descriptor directory(open(folder.c_str(), O_DIRECTORY | O_RDONLY | O_CLOEXEC));
    const Descriptor socket(::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0));
    const Datagram d{message, wParam, static_cast<uint64_t>(lParam)};
    for (const std::string& name : OtherSockets(folder))
        if (!Send(socket, directory, name.c_str(), d)) unlinkat(directory, name.c_str(), 0);
}

}  // namespace TmsWindows

UINT RegisterWindowMessageW(const wchar_t* name) {
    if (!name || !*name) return 0;
    static std::mutex lock;
    static auto& known = *new std::unordered_map<std::string, UINT>;
    const std::string line = TmsWindows::Escaped(name);
    const std::lock_guard guard(lock);
    UINT& number = known[line];
    if (!number) number = TmsWindows::NumberOf(line);
    // If the folder cannot be written, the number is valid in this process only.
    static UINT ownNumber = TmsWindows::lastNumber;
    if (!number) number = ownNumber--;
    return number;
}
