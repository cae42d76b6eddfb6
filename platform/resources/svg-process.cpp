/*
 * Sends drawings to a helper process over a socket and receives the pixels directly into the
 * caller's bitmap. `DrawSvg` passes each drawing to the single `SvgProcess`, whose mutex lets one
 * request run at a time. `Draw` starts the process if necessary and sets the deadline, which
 * `Transfer` observes for every byte sent or received. After a failure, the channel is closed, the
 * bitmap is cleared and the file is remembered, so that the next drawing gets a new process and
 * the bad file is not tried again.
 */
#include "platform/resources/svg-process.h"

#include "platform/kernel/modules.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/text.h"

#include <errno.h>
#include <poll.h>
#include <pthread.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <mutex>
#include <set>
#include <utility>

namespace TmsResources {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;
using Milliseconds = std::chrono::milliseconds;

class SvgProcess {
public:
    // The object is never destroyed, because drawings and the fork handler may still need it while
    // the program exits.
    static SvgProcess& Get() {
        static SvgProcess& process = *new SvgProcess;
        return process;
    }

    const wchar_t* Draw(const std::string& source, const SkBitmap& picture) {
        const std::lock_guard lock(mutex);
        // The hash covers the contents only, so a failed file is also refused at other sizes, but
        // tried again once it is changed.
        const size_t file = std::hash<std::string>()(source);
        if (failedFiles.contains(file)) return failureReason;
        // A process that has ended since the last drawing is replaced, instead of counting as a
        // failure of this file.
        if (HasEnded()) Stop();
        if (channel < 0 && !isMissing) Start();
        if (channel < 0) return L"librsvg2-2 is not installed or does not start";

        const Clock::time_point start = Clock::now();
        const Milliseconds timeLimit = usualTime + extraTime;
        deadline = start + timeLimit;
        const uint32_t request[] = {
            static_cast<uint32_t>(picture.width()), static_cast<uint32_t>(picture.height()),
            static_cast<uint32_t>(timeLimit.count()), static_cast<uint32_t>(source.size())};
        const bool isDrawn = Send(request, sizeof request) && Send(source.data(), source.size()) &&
                             Receive(picture.getPixels(), picture.computeByteSize());
        const auto taken = std::chrono::ceil<Milliseconds>(Clock::now() - start);
        // Only time beyond the usual 250 ms is charged: a drawing of 900 ms reduces 5000 ms to
        // 4350 ms, one of 100 ms costs nothing.
        extraTime -= std::clamp(taken - usualTime, 0ms, extraTime);
        if (isDrawn) return L"";
        // Part of the response may still arrive. On the same channel, the next drawing would take
        // it for its own pixels.
        Stop();
        picture.eraseColor(SK_ColorTRANSPARENT);
        failedFiles.insert(file);
        return failureReason;
    }

private:
    static constexpr const wchar_t* failureReason = L"librsvg cannot draw it or takes too long";
    static constexpr Milliseconds usualTime = 250ms;

    // Makes forked processes close the channel: they must neither use it nor keep the drawing process alive
    // with it.
    SvgProcess() {
        pthread_atfork(nullptr, nullptr, [] { Get().Stop(); });
    }

    void Start() {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;
        channel = ends[0];
        deadline = Clock::now() + 5s;
        const bool isStarted =
            TmsKernel::Spawn({TmsKernel::ToUtf8(TmsKernel::GetLibraryFolder()) + "tmssvg"}, {}, ends[1]);
        // While this copy is open, the end of the process would not show as the end of the stream.
        close(ends[1]);
        char ready;
        // Waits for the first byte, because a program can be started and still end at once, for
        // example if a library is missing.
        isMissing = !isStarted || !Receive(&ready, 1);
        if (isMissing) Stop();
    }
    // Closes the channel. The drawing process ends when no other process has the channel open, or when the
    // time for its drawing is up.
    void Stop() {
        if (channel >= 0) close(std::exchange(channel, -1));
    }
    bool HasEnded() const {
        char next;
        // Peeking leaves the data in place. 0 means that the other end is closed; a living, silent
        // process gives -1.
        return channel >= 0 && recv(channel, &next, 1, MSG_PEEK | MSG_DONTWAIT) == 0;
    }

    bool Send(const void* bytes, size_t size) const {
        return Transfer(POLLOUT, size, [&](size_t transferred) {
            return send(channel, static_cast<const char*>(bytes) + transferred, size - transferred,
                        MSG_NOSIGNAL | MSG_DONTWAIT);
        });
    }
    bool Receive(void* bytes, size_t size) const {
        return Transfer(POLLIN, size, [&](size_t transferred) {
            return recv(channel, static_cast<char*>(bytes) + transferred, size - transferred, MSG_DONTWAIT);
        });
    }
    // Repeats the call until all bytes are transferred. False: the process has ended, or the time is up.
    template <class Call>
    bool Transfer(short event, size_t size, Call call) const {
        for (size_t transferred = 0; transferred < size;) {
            const ssize_t more = call(transferred);
            if (more > 0) {
                transferred += static_cast<size_t>(more);
                continue;
            }
            if (more == 0 || (errno != EAGAIN && errno != EINTR)) return false;
            // Rounds up, so that a remaining fraction of a millisecond does not become a busy loop
            // with a wait of 0.
            const auto remaining = std::chrono::ceil<Milliseconds>(deadline - Clock::now());
            if (remaining <= 0ms) return false;
            pollfd waiting{channel, event, 0};
            // The result does not matter: the next call shows whether data can be moved, and an
            // interrupted wait resumes with the time that is left.
            poll(&waiting, 1, static_cast<int>(remaining.count()));
        }
        return true;
    }

    std::mutex mutex;
    int channel = -1;  // -1: no process
    // Once true, it stays true, so a missing helper costs the waiting time only once.
    bool isMissing = false;
    std::set<size_t> failedFiles;  // hashes of files
    Milliseconds extraTime = 5s;   // left for all slow drawings together; each also gets `usualTime`
    Clock::time_point deadline;    // when to stop waiting for the drawing process
};

}  // namespace

const wchar_t* DrawSvg(const std::string& source, const SkBitmap& picture) {
    return SvgProcess::Get().Draw(source, picture);
}

}  // namespace TmsResources
