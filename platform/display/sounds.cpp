/*
 * Plays desktop sounds through libcanberra, which is loaded at the first request, so the program
 * also runs where it is not installed.
 */
#include "platform/display/sounds.h"

#include <dlfcn.h>

#include <cstdint>

namespace TmsDisplay {
namespace {

// Uses libcanberra if it is installed.
struct SoundPlayer {
    // A step that fails leaves `play` null, and PlayDesktopSound then returns false.
    SoundPlayer() {
        void* const library = dlopen("libcanberra.so.0", RTLD_NOW);
        if (!library) return;
        const auto create = reinterpret_cast<int (*)(void**)>(dlsym(library, "ca_context_create"));
        if (create && create(&context) == 0)
            play = reinterpret_cast<int (*)(void*, uint32_t, ...)>(dlsym(library, "ca_context_play"));
    }
    void* context = nullptr;
    int (*play)(void*, uint32_t, ...) = nullptr;
};

}  // namespace

bool PlayDesktopSound(const char* name) {
    // Never destroyed, so a sound can still be requested while other static objects are destroyed
    // at exit.
    static const SoundPlayer& player = *new SoundPlayer;
    constexpr uint32_t anyNumber = 0;
    return player.play && player.play(player.context, anyNumber, "event.id", name, nullptr) == 0;
}

}  // namespace TmsDisplay
