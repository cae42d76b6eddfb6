/*
 * Reads the keyboard map and the current layout from the X server, and turns the raw X events in
 * SDL's messages into key codes, modifiers and layout numbers. WatchKeyboard must succeed before
 * ReadKeyboardEvent can recognise a change of layout, because it stores the event number that both
 * share in `firstKeyboardEvent`. It also installs KeepModifiers, which adjusts SDL's modifier
 * state at each key press.
 */
#include "platform/display/x11/keymap.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/XKBlib.h>
#include <xkbcommon/xkbcommon-x11.h>

#include <memory>

#include "platform/display/x11/server.h"

namespace TmsDisplay {
namespace {

int firstKeyboardEvent = 0;  // number of the server's first keyboard event, 0: not watched yet

struct Disconnect {
    void operator()(xcb_connection_t* connection) const { xcb_disconnect(connection); }
};

// Corrects the modifiers before each key press. SDL misses a Ctrl key that an input method withholds, and
// would take the next Ctrl+A for a plain letter.
int KeepModifiers(void*, SDL_Event* event) {
    // SDL ignores the result of an event watch, so returning 1 does not affect the event.
    if (event->type != SDL_SYSWMEVENT || event->syswm.msg->msg.x11.event.type != KeyPress) return 1;
    const unsigned held = event->syswm.msg->msg.x11.event.xkey.state;
    int modifiers = SDL_GetModState();
    // The server's mask does not tell left from right. So a held modifier that SDL does not know
    // is set as the left key, while a known right key stays: with Ctrl held, 0 becomes KMOD_LCTRL,
    // but KMOD_RCTRL is kept.
    for (const auto& [mask, either, left] : {std::tuple(ShiftMask, KMOD_SHIFT, KMOD_LSHIFT),
                                             {ControlMask, KMOD_CTRL, KMOD_LCTRL},
                                             {Mod1Mask, KMOD_ALT, KMOD_LALT}}) {
        if (!(held & mask))
            modifiers &= ~either;
        else if (!(modifiers & either))
            modifiers |= left;
    }
    SDL_SetModState(static_cast<SDL_Keymod>(modifiers));
    return 1;
}

}  // namespace

ServerKeymap ReadKeymap(xkb_context* context) {
    const std::unique_ptr<xcb_connection_t, Disconnect> server(xcb_connect(nullptr, nullptr));
    // xcb_connect does not return null on failure. The connection must be asked for its error, and
    // even a failed one must be disconnected.
    if (xcb_connection_has_error(server.get()) ||
        !xkb_x11_setup_xkb_extension(server.get(), XKB_X11_MIN_MAJOR_XKB_VERSION,
                                     XKB_X11_MIN_MINOR_XKB_VERSION, XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS,
                                     nullptr, nullptr, nullptr, nullptr))
        return {};
    const int32_t keyboard = xkb_x11_get_core_keyboard_device_id(server.get());
    if (keyboard < 0) return {};
    ServerKeymap keymap{
        xkb_x11_keymap_new_from_device(context, server.get(), keyboard, XKB_KEYMAP_COMPILE_NO_FLAGS)};
    xkb_state* const state =
        keymap.map ? xkb_x11_state_new_from_device(keymap.map, server.get(), keyboard) : nullptr;
    // Without a state, the map is still returned, with layout 0. xkb_state_unref accepts null.
    if (state) keymap.layout = xkb_state_serialize_layout(state, XKB_STATE_LAYOUT_EFFECTIVE);
    xkb_state_unref(state);
    return keymap;
}

void WatchKeyboard(SDL_Window* window) {
    Display* const display = FindOnServer(window).display;
    if (firstKeyboardEvent || !display) return;
    if (!XkbQueryExtension(display, nullptr, &firstKeyboardEvent, nullptr, nullptr, nullptr)) return;
    // Selects only changes of the layout group. Changes of modifiers alone send no such event.
    XkbSelectEventDetails(display, XkbUseCoreKbd, XkbStateNotify, XkbGroupStateMask, XkbGroupStateMask);
    SDL_AddEventWatch(&KeepModifiers, nullptr);
}

std::optional<KeyboardEvent> ReadKeyboardEvent(const SDL_SysWMmsg& message) {
    const XEvent& event = message.msg.x11.event;
    // The low eight bits are the modifiers; the mouse buttons and the layout lie above them. For
    // example, state 0x2004 gives modifiers 4 (Ctrl) and layout 1.
    if (event.type == KeyPress || event.type == KeyRelease)
        return KeyboardEvent{.code = event.type == KeyPress ? event.xkey.keycode : 0,
                             .released = event.type == KeyRelease ? event.xkey.keycode : 0,
                             .modifiers = event.xkey.state & 0xFF,
                             .layout = static_cast<uint32_t>(XkbGroupForCoreState(event.xkey.state))};
    const auto& change = reinterpret_cast<const XkbEvent&>(event);
    // All XKB events share one event number, so `xkb_type` must be compared too. While the number
    // is still 0, no event matches, because X events are numbered from 2.
    if (event.type != firstKeyboardEvent || change.any.xkb_type != XkbStateNotify) return std::nullopt;
    return KeyboardEvent{.modifiers = change.state.mods, .layout = static_cast<uint32_t>(change.state.group)};
}

bool IsShortcutOfDesktop(const SDL_SysWMmsg& message) {
    const XEvent& event = message.msg.x11.event;
    return event.type == FocusOut && event.xfocus.mode == NotifyGrab;
}

}  // namespace TmsDisplay
