// A process that draws SVG files for the program that has started it. They communicate over a socket, which
// is the standard input of this process. This process sends a byte when it is ready. Each request consists of
// the width, the height, the time limit in milliseconds, the length of the file, and the file. The response
// is the pixels. The process ends if librsvg cannot draw a file or exceeds the time limit.
#include <librsvg/rsvg.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <csignal>
#include <cstdint>
#include <cstdio>
#include <string>

namespace {

// Ends this drawing process after the given time, even if the program that started it has already ended. 0:
// no limit.
void SetTimeLimit(uint32_t milliseconds) {
    const itimerval limit{{}, {milliseconds / 1000, milliseconds % 1000 * 1000}};
    setitimer(ITIMER_REAL, &limit, nullptr);
}

}  // namespace

int main() {
    // Makes sure that the signal of the timer ends this process. The program that started this process may
    // have blocked or ignored the signal, and such settings are inherited.
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    std::signal(SIGALRM, SIG_DFL);
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
    // Limits the memory, but not in builds with sanitizers, which reserve more than this.
    constexpr rlimit memory{2'000'000'000, 2'000'000'000};
    setrlimit(RLIMIT_DATA, &memory);
#endif
    prctl(PR_SET_DUMPABLE, 0);  // no core dumps: the program would wait until a dump is written

    send(STDIN_FILENO, "", 1, MSG_NOSIGNAL);
    for (uint32_t request[4]; std::fread(request, sizeof request, 1, stdin) == 1;) {
        const auto [width, height, milliseconds, length] = request;
        SetTimeLimit(milliseconds);
        std::string text(length, '\0');
        if (std::fread(text.data(), 1, length, stdin) != length) break;
        // Sets no base URL, so that the drawing cannot load other files.
        RsvgHandle* const drawing =
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), length, nullptr);
        if (!drawing) break;
        rsvg_handle_set_dpi(drawing, 96);
        cairo_surface_t* const pixels = cairo_image_surface_create(
            CAIRO_FORMAT_ARGB32, static_cast<int>(width), static_cast<int>(height));
        cairo_t* const canvas = cairo_create(pixels);
        const RsvgRectangle place{0, 0, static_cast<double>(width), static_cast<double>(height)};
        if (!rsvg_handle_render_document(drawing, canvas, &place, nullptr)) break;
        cairo_surface_flush(pixels);
        send(STDIN_FILENO, cairo_image_surface_get_data(pixels), size_t{4} * width * height, MSG_NOSIGNAL);
        cairo_destroy(canvas);
        cairo_surface_destroy(pixels);
        g_object_unref(drawing);
        SetTimeLimit(0);
    }
    _exit(0);  // skips the leak check of sanitizers, which would report caches of other libraries
}
