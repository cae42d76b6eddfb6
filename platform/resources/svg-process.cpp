#include "platform/resources/svg-process.h"

#include "platform/kernel/modules.h"
#include "platform/kernel/text.h"

#include <errno.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <mutex>

namespace TmsResources {
namespace {

class SvgProcess {
public:
    const wchar_t* Draw(const std::string& source, const SkBitmap& picture) {
        const std::lock_guard lock(mutex);
        if (!process && !isMissing) Start();
        const uint32_t order[] = {static_cast<uint32_t>(picture.width()),
                                  static_cast<uint32_t>(picture.height()),
                                  static_cast<uint32_t>(source.size())};
        if (process && Pass(send, order, sizeof order) && Pass(send, source.data(), source.size()) &&
            Pass(recv, picture.getPixels(), picture.computeByteSize()))
            return L"";
        if (process) Stop();
        return isMissing ? L"librsvg2-2 is not installed" : L"librsvg cannot draw the file";
    }

private:
    void Start() {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;
        channel = ends[0];
        constexpr timeval longest{5, 0};
        setsockopt(channel, SOL_SOCKET, SO_RCVTIMEO, &longest, sizeof longest);
        std::string file = TmsKernel::ToUtf8(TmsKernel::GetLibraryFolder()) + "tmssvg";
        char* const arguments[] = {file.data(), nullptr};
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        posix_spawn_file_actions_adddup2(&files, ends[1], STDIN_FILENO);
        posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
        if (posix_spawn(&process, file.c_str(), &files, nullptr, arguments, environ) != 0) {
            process = 0;
            isMissing = true;
            close(channel);
        }
        posix_spawn_file_actions_destroy(&files);
        close(ends[1]);
    }
    void Stop() {
        constexpr int cannotLoad = 127;  // the loader's answer where a library is missing
        int status = 0;
        close(channel);
        kill(process, SIGKILL);
        waitpid(process, &status, 0);
        process = 0;
        isMissing = WIFEXITED(status) && WEXITSTATUS(status) == cannotLoad;
    }
    // Sends or receives all of the bytes, which signals may divide.
    template <class Function>
    bool Pass(Function function, const void* bytes, size_t size) const {
        for (char* next = static_cast<char*>(const_cast<void*>(bytes)); size > 0;) {
            const ssize_t passed = TEMP_FAILURE_RETRY(function(channel, next, size, MSG_NOSIGNAL));
            if (passed <= 0) return false;
            next += passed;
            size -= static_cast<size_t>(passed);
        }
        return true;
    }

    std::mutex mutex;
    pid_t process = 0;
    int channel = -1;
    bool isMissing = false;
};

}  // namespace

const wchar_t* DrawSvg(const std::string& source, const SkBitmap& picture) {
    static SvgProcess& process = *new SvgProcess;
    return process.Draw(source, picture);
}

}  // namespace TmsResources
