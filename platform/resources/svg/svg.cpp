// Draws SVG files for the program that started it. It reads width, height, length and text, and answers with
// the pixels; a drawing that librsvg refuses ends it.
#include <librsvg/rsvg.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <cstdint>
#include <cstdio>
#include <string>

int main() {
    std::signal(SIGINT, SIG_IGN);  // the program decides what Ctrl+C ends

#ifndef __SANITIZE_ADDRESS__  // the sanitizer reserves more than that
    constexpr rlimit memory{2'000'000'000, 2'000'000'000};
    setrlimit(RLIMIT_DATA, &memory);
#endif
    for (uint32_t order[3]; std::fread(order, sizeof order, 1, stdin) == 1;) {
        const auto [width, height, length] = order;
        std::string text(length, '\0');
        if (std::fread(text.data(), 1, length, stdin) != length) break;
        // Without an address of its own the drawing cannot load other files.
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
    }
    _exit(0);  // without a search for leaks in the caches of other libraries
}
