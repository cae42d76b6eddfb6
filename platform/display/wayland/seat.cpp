/*
 * Turns what a Wayland seat reports about its mouse, pinches, fingers, keys and input method into
 * DisplayEvent values and hands them to windows.Put. The static callbacks in Listeners recover the
 * WaylandSeat from their data pointer, note serials and state, and mostly pass on to the On...
 * methods. OnCapabilities creates and drops the devices as the seat gains and loses them. Loss of
 * the pointer or of the keyboard focus is only noted in the callbacks; ReportLostInput later
 * reports it if it still holds. Key repeats likewise need calls of Repeat with the current time.
 * Positions are kept in desktop coordinates, and divided by the desktop scale where a request
 * wants surface coordinates.
 */
#include "platform/display/wayland/seat.h"

#include <linux/input-event-codes.h>
#include <sys/mman.h>
#include <unistd.h>

#include "platform/display/scan-codes.h"
#include "platform/kernel/text.h"
#include "platform/windows/keys.h"

namespace TmsDisplay {
namespace {

constexpr uint32_t firstCode = 8;  // where the key codes of keyboard maps begin

// Returns the names that a cursor has in themes: the standard name first, then those that old themes use.
std::vector<const char*> CursorsOf(const std::wstring& name) {
    // Built on the first call and then shared.
    static const std::map<std::wstring, std::vector<const char*>> cursors = {
        {L"IDC_IBEAM", {"text", "xterm"}},
        {L"IDC_WAIT", {"wait", "watch"}},
        {L"IDC_CROSS", {"crosshair", "cross"}},
        {L"IDC_SIZENWSE", {"nwse-resize", "size_fdiag", "bottom_right_corner"}},
        {L"IDC_SIZENESW", {"nesw-resize", "size_bdiag", "bottom_left_corner"}},
        {L"IDC_SIZEWE", {"ew-resize", "sb_h_double_arrow", "right_side"}},
        {L"IDC_SIZENS", {"ns-resize", "sb_v_double_arrow", "bottom_side"}},
        {L"IDC_SIZEALL", {"all-scroll", "fleur", "grabbing"}},
        {L"IDC_NO", {"not-allowed", "crossed_circle", "dnd-none"}},
        {L"IDC_HAND", {"pointer", "hand2", "hand1"}},
        {L"IDC_APPSTARTING", {"progress", "left_ptr_watch", "watch"}}};
    const auto found = cursors.find(name);
    // IDC_ARROW is not in the map on purpose: like every unknown name it gets the names of the
    // plain arrow.
    return found == cursors.end() ? std::vector<const char*>{"default", "left_ptr"} : found->second;
}

}  // namespace

// The tables are static because libwayland keeps the pointer to a listener instead of copying it.
// Events of no interest still need an empty function, since libwayland aborts the program when an
// event arrives whose entry is null.
struct WaylandSeat::Listeners {
    // The data pointer is the `this` that was given when the listener was added, so the seat
    // object must not move or die while its proxies can still deliver events.
    static WaylandSeat& Self(void* data) { return *static_cast<WaylandSeat*>(data); }

    static constexpr wl_seat_listener seat = {
        .capabilities = [](void* data, wl_seat*, uint32_t which) { Self(data).OnCapabilities(which); },
        .name = [](void*, wl_seat*, const char*) {}};

    static constexpr wl_pointer_listener mouse = {
        .enter =
            [](void* data, wl_pointer*, uint32_t serial, wl_surface* body, wl_fixed_t x, wl_fixed_t y) {
                if (!body) return;  // the window was destroyed meanwhile
                WaylandSeat& self = Self(data);
                // wl_pointer_set_cursor wants the serial of the latest enter event, so this is
                // stored before ShowCursor runs. The same goes for `under`, without which
                // ShowCursor leaves the mouse cursor alone. The cursor has to be set after each
                // enter, as its image is undefined until then.
                self.enterSerial = serial;
                self.under = body;
                self.ShowCursor();
                self.OnMove(body, wl_fixed_to_double(x), wl_fixed_to_double(y));
                // isOutside is set when ReportLostInput has reported a leave. A direct change from
                // one window to another therefore does not count as entering.
                if (std::exchange(self.isOutside, false)) self.windows.OnEntered(body);
            },
        .leave =
            [](void* data, wl_pointer*, uint32_t, wl_surface*) {
                // Nothing is reported yet, because an enter event for another window of this
                // program may follow at once.
                Self(data).under = nullptr;
                Self(data).hasLeft = true;
            },
        .motion =
            [](void* data, wl_pointer*, uint32_t, wl_fixed_t x, wl_fixed_t y) {
                // A motion event does not name its surface, so the one from the enter event is
                // used. OnMove ignores the motion if there is none.
                Self(data).OnMove(Self(data).under, wl_fixed_to_double(x), wl_fixed_to_double(y));
            },
        .button =
            [](void* data, wl_pointer*, uint32_t serial, uint32_t, uint32_t button, uint32_t isDown) {
                Self(data).desktop.serial = serial;
                // Kept apart from `serial`, which releases and keys overwrite as well.
                if (isDown) Self(data).desktop.pressSerial = serial;
                const int number = button == BTN_LEFT     ? 1
                                   : button == BTN_RIGHT  ? 2
                                   : button == BTN_MIDDLE ? 3
                                                          : 0;
                // Other buttons, such as side buttons, have the number 0 and are dropped, though
                // their serial has been stored.
                if (number) Self(data).OnButton(number, isDown);
            },
        .axis =
            [](void* data, wl_pointer*, uint32_t, uint32_t axis, wl_fixed_t value) {
                constexpr double notch = 10;  // many compositors report this for a notch of a wheel
                // The distances add up until the frame event calls OnWheel. A value of 15 counts
                // as 1.5 notches.
                const bool isVertical = axis == WL_POINTER_AXIS_VERTICAL_SCROLL;
                (isVertical ? Self(data).smoothY : Self(data).smoothX) += wl_fixed_to_double(value) / notch;
            },
        .frame = [](void* data, wl_pointer*) { Self(data).OnWheel(); },
        .axis_source = [](void*, wl_pointer*, uint32_t) {},
        .axis_stop = [](void*, wl_pointer*, uint32_t, uint32_t) {},
        .axis_discrete =
            [](void* data, wl_pointer*, uint32_t axis, int32_t notches) {
                (axis == WL_POINTER_AXIS_VERTICAL_SCROLL ? Self(data).wheelY : Self(data).wheelX) += notches;
            },
        .axis_value120 = [](void*, wl_pointer*, uint32_t, int32_t) {}};

    // Begin and end pass a scale of 1, which also resets the scale that OnPinch remembers, so that
    // one gesture does not affect the next.
    static constexpr zwp_pointer_gesture_pinch_v1_listener pinch = {
        .begin = [](void* data, zwp_pointer_gesture_pinch_v1*, uint32_t, uint32_t, wl_surface*,
                    uint32_t) { Self(data).OnPinch(PointerPhase::Begin, 0, 0, 1); },
        .update =
            [](void* data, zwp_pointer_gesture_pinch_v1*, uint32_t, wl_fixed_t x, wl_fixed_t y,
               wl_fixed_t scale, wl_fixed_t) {
                // The offsets are steps since the last update, but the scale is relative to the
                // start of the gesture. OnPinch turns it into a step too.
                Self(data).OnPinch(PointerPhase::Continue, wl_fixed_to_double(x), wl_fixed_to_double(y),
                                   wl_fixed_to_double(scale));
            },
        .end = [](void* data, zwp_pointer_gesture_pinch_v1*, uint32_t, uint32_t,
                  int32_t) { Self(data).OnPinch(PointerPhase::End, 0, 0, 1); }};

    static constexpr wl_touch_listener touch = {
        .down =
            [](void* data, wl_touch*, uint32_t serial, uint32_t, wl_surface* body, int32_t id, wl_fixed_t x,
               wl_fixed_t y) {
                WaylandSeat& self = Self(data);
                if (!body) return;
                self.desktop.serial = self.desktop.pressSerial = serial;
                // The surface is stored with the finger because later motion events do not name it
                // and stay relative to the surface that was touched first. The point is stored
                // because the up event has no position.
                self.fingers[id] = {
                    body, self.windows.ToDesktop(body, wl_fixed_to_double(x), wl_fixed_to_double(y))};
                self.OnFinger(id, PointerPhase::Begin);
            },
        .up = [](void* data, wl_touch*, uint32_t, uint32_t,
                 int32_t id) { Self(data).OnFinger(id, PointerPhase::End); },
        .motion =
            [](void* data, wl_touch*, uint32_t, int32_t id, wl_fixed_t x, wl_fixed_t y) {
                WaylandSeat& self = Self(data);
                const auto finger = self.fingers.find(id);
                // The finger may have been ended here already, by ReleaseAllPresses or
                // OnSurfaceDestroying, while it still touches the screen.
                if (finger == self.fingers.end()) return;
                finger->second.point =
                    self.windows.ToDesktop(finger->second.body, wl_fixed_to_double(x), wl_fixed_to_double(y));
                self.OnFinger(id, PointerPhase::Continue);
            },
        .frame = [](void*, wl_touch*) {},
        .cancel =
            [](void* data, wl_touch*) {
                // OnFinger erases a finger that ends, so the loop terminates, and begin() must be
                // asked for anew each time.
                while (!Self(data).fingers.empty())
                    Self(data).OnFinger(Self(data).fingers.begin()->first, PointerPhase::End);
            },
        .shape = [](void*, wl_touch*, int32_t, wl_fixed_t, wl_fixed_t) {},
        .orientation = [](void*, wl_touch*, int32_t, wl_fixed_t) {}};

    static constexpr wl_keyboard_listener keyboard = {
        .keymap =
            [](void* data, wl_keyboard*, uint32_t format, int32_t file, uint32_t size) {
                WaylandSeat& self = Self(data);
                // The mapping has to be private: compositors may hand out a descriptor that cannot
                // be mapped as shared.
                void* const text = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
                if (text != MAP_FAILED && format == WL_KEYBOARD_KEYMAP_FORMAT_XKB_V1 &&
                    self.keys.SetMap(
                        xkb_keymap_new_from_string(self.keys.GetContext(), static_cast<char*>(text),
                                                   XKB_KEYMAP_FORMAT_TEXT_V1, XKB_KEYMAP_COMPILE_NO_FLAGS)))
                    self.windows.Put({.type = DisplayEvent::KeyboardChanged});
                // The map has been compiled by now, so the text is no longer needed. The
                // descriptor belongs to the receiver and is closed even if the mapping failed or
                // the format is unknown.
                if (text != MAP_FAILED) munmap(text, size);
                close(file);
            },
        .enter =
            [](void* data, wl_keyboard*, uint32_t, wl_surface* body, wl_array*) {
                if (!body) return;
                // Keys that are already down, which the unnamed array lists, are not entered in
                // `held`. OnKey therefore ignores their release.
                Self(data).focus = body;
                Self(data).windows.Put(
                    {.type = DisplayEvent::Activate, .surface = Self(data).windows.FindSurface(body)});
            },
        .leave =
            [](void* data, wl_keyboard*, uint32_t, wl_surface*) {
                WaylandSeat& self = Self(data);
                self.focus = nullptr;
                self.lostFocus = true;
                // Without this, Repeat would go on sending the key after the focus is gone.
                self.repeated.reset();
                for (const auto& [code, key] : std::exchange(self.held, {}))
                    self.keysToRelease.push_back(key);
                // The left Ctrl that OnKey adds for AltGr has no entry in `held`, so it is
                // released separately.
                if (std::exchange(self.altGraph, false)) self.keysToRelease.push_back(VK_LCONTROL);
            },
        .key =
            [](void* data, wl_keyboard*, uint32_t serial, uint32_t, uint32_t code, uint32_t isDown) {
                Self(data).desktop.serial = serial;
                // The event has the code of the Linux input system, keyboard maps count from 8:
                // the A key arrives as 30 and is looked up as 38.
                Self(data).OnKey(code + firstCode, isDown);
            },
        .modifiers =
            [](void* data, wl_keyboard*, uint32_t, uint32_t down, uint32_t latched, uint32_t locked,
               uint32_t layout) {
                if (Self(data).keys.SetState(down, latched, locked, layout))
                    Self(data).windows.Put({.type = DisplayEvent::KeyboardChanged});
            },
        .repeat_info =
            [](void* data, wl_keyboard*, int32_t rate, int32_t delay) {
                // From repeats per second to milliseconds: a rate of 25 gives 40. The lower limit
                // of 1 matters for rates above 1000, which would otherwise give 0, and 0 turns
                // repeating off in OnKey.
                Self(data).repeatInterval = rate > 0 ? static_cast<uint64_t>(std::max(1, 1000 / rate)) : 0;
                Self(data).repeatDelay = static_cast<uint64_t>(delay);
            }};

    // The protocol sends a change in pieces: the preedit and commit strings are gathered in
    // `composed`, and the done event makes OnComposed apply them together.
    static constexpr zwp_text_input_v3_listener text = {
        .enter =
            [](void* data, zwp_text_input_v3*, wl_surface*) {
                Self(data).acceptsText = true;
                // An area that was set before text input became available has not been sent yet.
                // It goes out as new, because text input must be enabled again after each enter.
                if (Self(data).focus && Self(data).textArea) Self(data).SendTextArea(true);
            },
        .leave = [](void* data, zwp_text_input_v3*, wl_surface*) { Self(data).acceptsText = false; },
        .preedit_string =
            [](void* data, zwp_text_input_v3*, const char* text, int32_t caret, int32_t) {
                const std::string_view all = text ? text : "";
                // A hidden caret is assumed to be at the end.
                const size_t before = caret < 0 ? all.size() : static_cast<size_t>(caret);
                Self(data).composed.open = TmsKernel::FromUtf8(all);
                // The protocol counts the caret in bytes of UTF-8, the event in characters of the
                // wide string. In "éa", the byte offset 2 lies after "é", so converting the part
                // before it gives 1.
                Self(data).composed.caret =
                    static_cast<int>(TmsKernel::FromUtf8(all.substr(0, before)).size());
            },
        .commit_string =
            [](void* data, zwp_text_input_v3*, const char* text) {
                Self(data).composed.final = text ? TmsKernel::FromUtf8(text) : std::wstring();
            },
        .delete_surrounding_text = [](void*, zwp_text_input_v3*, uint32_t, uint32_t) {},
        .done = [](void* data, zwp_text_input_v3*, uint32_t request) { Self(data).OnComposed(request); }};
};

WaylandSeat::WaylandSeat(WaylandDesktop& desktop, IWaylandWindows& windows)
    : desktop(desktop), windows(windows) {
    // The devices are not created here but in OnCapabilities, once the seat has announced what it
    // has.
    wl_seat_add_listener(desktop.seat, &Listeners::seat, this);
    if (!desktop.textInput) return;
    // Created here, because some compositors send no event to a text input that is created after a window has
    // got the focus.
    textInput.reset(zwp_text_input_manager_v3_get_text_input(desktop.textInput, desktop.seat));
    zwp_text_input_v3_add_listener(textInput.get(), &Listeners::text, this);
}

// The seat sends its full set of capabilities each time, so a device may be new, gone or
// unchanged.
void WaylandSeat::OnCapabilities(uint32_t capabilities) {
    // The buttons, fingers and keys of a removed device count as released, because the compositor need not
    // report their release.
    const auto loses = [&](uint32_t which, const auto& device) { return device && !(capabilities & which); };
    // These calls must come before `have` destroys the devices. Fingers end at once, while held
    // buttons and keys are left to ReportLostInput, as after a real leave event.
    if (loses(WL_SEAT_CAPABILITY_POINTER, mouse)) Listeners::mouse.leave(this, mouse.get(), 0, under);
    if (loses(WL_SEAT_CAPABILITY_TOUCH, touch)) Listeners::touch.cancel(this, touch.get());
    if (loses(WL_SEAT_CAPABILITY_KEYBOARD, keyboard))
        Listeners::keyboard.leave(this, keyboard.get(), 0, focus);
    // Brings one device in line with the capabilities. An existing device is kept, because a
    // second proxy with the same listener would deliver each event twice.
    const auto have = [&](uint32_t which, auto& device, auto get, const auto& listener, auto listen) {
        if (!(capabilities & which)) return device.reset();
        if (device) return;
        device.reset(get(desktop.seat));
        listen(device.get(), &listener, this);
    };
    have(WL_SEAT_CAPABILITY_POINTER, mouse, wl_seat_get_pointer, Listeners::mouse, wl_pointer_add_listener);
    // The pinch gesture is made from the mouse, so it goes when the mouse goes and is made anew
    // for the next one.
    if (!mouse || !desktop.gestures) {
        pinch.reset();
    } else if (!pinch) {
        pinch.reset(zwp_pointer_gestures_v1_get_pinch_gesture(desktop.gestures, mouse.get()));
        zwp_pointer_gesture_pinch_v1_add_listener(pinch.get(), &Listeners::pinch, this);
    }
    have(WL_SEAT_CAPABILITY_TOUCH, touch, wl_seat_get_touch, Listeners::touch, wl_touch_add_listener);
    have(WL_SEAT_CAPABILITY_KEYBOARD, keyboard, wl_seat_get_keyboard, Listeners::keyboard,
         wl_keyboard_add_listener);
}

// Meant to run after events have been handled, not between a leave and the enter that belongs to
// it: if `under` or `focus` is set again by then, no PointerLeave or Deactivate is sent.
void WaylandSeat::ReportLostInput() {
    // The flag is cleared even if the tests after it fail, so a leave that is passed over here is
    // not reported by a later call.
    if (std::exchange(hasLeft, false) && !under && !keepsPressed) {
        isOutside = true;
        // The program sees the buttons go up before the pointer leaves, so none stays pressed for
        // it.
        ReleaseMouse();
        windows.Put({.type = DisplayEvent::PointerLeave, .point = pointer});
    }
    // The keys below are released in any case, also if another window has got the focus meanwhile
    // and no Deactivate is sent.
    if (std::exchange(lostFocus, false) && !focus) windows.Put({.type = DisplayEvent::Deactivate});
    // The compositor does not report the release of these keys. It is reported here, after the loss of the
    // focus: otherwise Alt would open the menu bar.
    for (const int key : std::exchange(keysToRelease, {}))
        windows.Put({.type = DisplayEvent::KeyUp, .key = key});
}

// The mouse comes before fingers, and fingers before tablets; of several fingers, the one with the
// lowest id counts. The result can be null while a button is held, namely after a leave event that
// has not been reported yet.
wl_surface* WaylandSeat::GetPressedSurface() const {
    if (!buttons.empty()) return under;
    return fingers.empty() ? tablets.GetPressedSurface() : fingers.begin()->second.body;
}

// Forgets the buttons as well, so that OnButton drops the real release if the compositor still
// sends it.
void WaylandSeat::ReleaseMouse() {
    for (const int button : std::exchange(buttons, {}))
        windows.Put({.type = DisplayEvent::ButtonUp, .point = pointer, .button = button});
}

// Fingers that still touch the screen are forgotten, and their later motion and up events find no
// entry and do nothing.
void WaylandSeat::ReleaseAllPresses() {
    ReleaseMouse();
    while (!fingers.empty()) OnFinger(fingers.begin()->first, PointerPhase::End);
    tablets.ReleaseAllPresses();
}

void WaylandSeat::ClipPointer(const CRect* rect) {
    // The old constraint must go first: the compositor treats a second one for the same surface
    // and pointer as a protocol error. It is also lifted if no new one can be made.
    clip.reset();
    if (!rect || !desktop.constraints || !mouse || !under) return;
    const CPoint origin = windows.ToDesktop(under, 0, 0);
    const int scale = desktop.scale;
    wl_region* const region = wl_compositor_create_region(desktop.compositor);
    // From desktop pixels to surface coordinates: with an origin of 100 and a scale of 2, a left
    // edge of 300 becomes 100 and a width of 400 becomes 200.
    wl_region_add(region, (rect->left - origin.x) / scale, (rect->top - origin.y) / scale,
                  rect->Width() / scale, rect->Height() / scale);
    clip.reset(zwp_pointer_constraints_v1_confine_pointer(desktop.constraints, under, mouse.get(), region,
                                                          ZWP_POINTER_CONSTRAINTS_V1_LIFETIME_PERSISTENT));
    // The compositor has taken a copy of the region with the request, so it can go at once.
    wl_region_destroy(region);
}

// Must run while the surface still exists. It ends the presses on it and clears the pointers to
// it, which later events would otherwise use.
void WaylandSeat::OnSurfaceDestroying(wl_surface* body) {
    if (under == body) {
        ReleaseMouse();
        under = nullptr;
    }
    // Loops over a copy, because OnFinger erases from `fingers`.
    for (const auto& [id, finger] : std::map(fingers))
        if (finger.body == body) OnFinger(id, PointerPhase::End);
    tablets.OnSurfaceDestroying(body);
    if (focus == body) {
        // Deactivate follows from ReportLostInput, unless another window gets the focus first.
        focus = nullptr;
        lostFocus = true;
    }
}

void WaylandSeat::OnMove(wl_surface* body, double x, double y) {
    if (!body) return;
    // Remembered for the events that come without a position: buttons, wheel and pinches.
    pointer = windows.ToDesktop(body, x, y);
    windows.Put({.type = DisplayEvent::PointerMove, .surface = windows.FindSurface(body), .point = pointer});
}

void WaylandSeat::OnButton(int button, bool isDown) {
    // The set itself tells whether the state changes: insert fails for a button that is already
    // down, erase returns 0 for one that is not.
    if (isDown ? !buttons.insert(button).second : !buttons.erase(button)) return;  // already in this state
    windows.Put({.type = isDown ? DisplayEvent::ButtonDown : DisplayEvent::ButtonUp,
                 .surface = windows.FindSurface(under),
                 .point = pointer,
                 .button = button});
}

void WaylandSeat::OnFinger(int32_t id, PointerPhase phase) {
    const auto finger = fingers.find(id);
    if (finger == fingers.end()) return;
    // Copied, because the entry may be erased before the event is sent.
    const auto [body, point] = finger->second;
    // A single finger also moves the pointer position. The size is tested before the erasure, so
    // the last finger to be lifted counts too.
    if (fingers.size() == 1) pointer = point;
    if (phase == PointerPhase::End) fingers.erase(finger);
    windows.Put({.type = DisplayEvent::Touch,
                 .surface = windows.FindSurface(body),
                 .point = point,
                 .finger = id,
                 .phase = phase});
}

void WaylandSeat::OnPinch(PointerPhase phase, double x, double y, double scale) {
    // The event carries the change since the last update: after 1.2, a scale of 1.5 is sent as 1.5
    // / 1.2 = 1.25. Zero or less is replaced by 1, because the value is the divisor next time.
    const double former = std::exchange(pinched, scale > 0 ? scale : 1);
    windows.Put({.type = DisplayEvent::Pinch,
                 .surface = windows.FindSurface(under),
                 .point = pointer,
                 .phase = phase,
                 .offsetX = x * desktop.scale,
                 .offsetY = y * desktop.scale,
                 .scale = phase == PointerPhase::Continue ? pinched / former : 1});
}

// A wheel reports notches as well as a smooth distance, a touch pad only the distance.
void WaylandSeat::OnWheel() {
    // Notches take precedence for each axis. Adding both would count one turn of a wheel twice.
    const double x = wheelX ? wheelX : smoothX, y = wheelY ? wheelY : smoothY;
    wheelX = wheelY = smoothX = smoothY = 0;
    if (!x && !y) return;
    // A notch is 120 units, as in Windows. Wayland counts downwards as positive and Windows
    // upwards, hence the minus: 1.5 notches down become -180.
    windows.Put({.type = DisplayEvent::Wheel,
                 .surface = windows.FindSurface(under),
                 .point = pointer,
                 .wheelX = static_cast<int>(x * 120),
                 .wheelY = static_cast<int>(-y * 120)});
}

void WaylandSeat::OnKey(uint32_t code, bool isDown) {
    if (!keys.HasMap()) return;
    if (!isDown) {
        const auto key = held.find(code);
        // Pressed before the window got the focus, or already released by the keyboard's leave
        // event.
        if (key == held.end()) return;
        // The key as it was when pressed. Looking it up again could give another one if the layout
        // has changed since, and the first would stay down.
        const int virtualKey = key->second;
        held.erase(key);
        // Releasing another key does not stop the repetition.
        if (repeated && repeatedCode == code) repeated.reset();
        windows.Put({.type = DisplayEvent::KeyUp, .key = virtualKey});
        if (virtualKey == VK_RMENU && std::exchange(altGraph, false))
            windows.Put({.type = DisplayEvent::KeyUp, .key = VK_LCONTROL});
        return;
    }
    DisplayEvent down{.type = DisplayEvent::KeyDown,
                      .surface = windows.FindSurface(focus),
                      .key = keys.KeyOf(code),
                      .scanCode = ToScanCode(code),
                      .text = keys.TextOf(code)};
    // Entered before the search below, so that the pressed key itself counts as held there. A
    // later press of the same code replaces the entry.
    held[code] = down.key;
    // The predicate tells which virtual keys are physically down. The modifiers found are sent as
    // pressed just before the key and released right after it, so they apply to this key alone.
    const std::vector<int> latched = keys.FindLatchedModifiers([this](int key) {
        return std::ranges::any_of(held, [key](const auto& each) { return each.second == key; });
    });
    // Windows reports AltGr as left Ctrl followed by right Alt, so the Ctrl goes out first.
    // altGraph makes sure that this happens once per press.
    if (keys.IsAltGraph(code) && !std::exchange(altGraph, true))
        windows.Put({.type = DisplayEvent::KeyDown, .surface = down.surface, .key = VK_LCONTROL});
    for (const int key : latched)
        windows.Put({.type = DisplayEvent::KeyDown, .surface = down.surface, .key = key});
    windows.Put(down);
    for (const int key : latched) windows.Put({.type = DisplayEvent::KeyUp, .key = key});
    // A key that does not repeat leaves an earlier repetition running.
    if (!repeatInterval || !keys.Repeats(code)) return;
    // Moved only now, after its last use above. The copy keeps the surface and text of the first
    // press for all repeats.
    repeated = std::move(down);
    repeated->repeat = true;
    repeatedCode = code;
    repeatAt = windows.Now() + repeatDelay;
}

void WaylandSeat::Repeat(uint64_t now) {
    if (!repeated || now < repeatAt) return;
    windows.Put(*repeated);
    // Counted from now, not from the time that was due: with an interval of 40 ms, a call that
    // comes 200 ms late sends one repeat instead of catching up on five.
    repeatAt = now + repeatInterval;  // a slow program gets fewer repeats
}

// --- Input methods -----------------------------------------------------------------------------------------

void WaylandSeat::SetTextInputArea(const CRect* rect) {
    // The area is remembered even without focus or text input; the enter event of the text input
    // sends it later.
    const std::optional<CRect> area = rect ? std::optional(*rect) : std::nullopt;
    if (area == textArea) return;
    // If text input is enabled already, it is not enabled again: that would end a composition.
    const bool isNew = !std::exchange(textArea, area);
    if (acceptsText && focus) SendTextArea(isNew);
}

// The caller makes sure that there is a focus. The requests take effect together with the commit
// at the end.
void WaylandSeat::SendTextArea(bool isNew) {
    if (textArea) {
        const CPoint origin = windows.ToDesktop(focus, 0, 0);
        const int scale = desktop.scale;
        if (isNew) {
            zwp_text_input_v3_enable(textInput.get());
            // The number that the commit below will have: after 4 commits, this is 5. OnComposed
            // uses it to recognize answers to an earlier state.
            enabledBy = textRequests + 1;
            isComposing = false;
        }
        zwp_text_input_v3_set_cursor_rectangle(textInput.get(), (textArea->left - origin.x) / scale,
                                               (textArea->top - origin.y) / scale, textArea->Width() / scale,
                                               textArea->Height() / scale);
    } else {
        zwp_text_input_v3_disable(textInput.get());
    }
    zwp_text_input_v3_commit(textInput.get());
    // Must count every commit, because the done event reports the number of commits that the
    // compositor has seen.
    ++textRequests;
}

void WaylandSeat::OnComposed(uint32_t request) {
    // Taken and cleared even if it is dropped below, since each done event replaces the former
    // state: a string that was not sent again counts as empty.
    const Composed now = std::exchange(composed, {});
    // An answer from before the latest enabling belongs to the former text area.
    if (!textArea || request < enabledBy) return;
    const uint64_t surface = windows.FindSurface(focus);
    const bool wasComposing = std::exchange(isComposing, !now.open.empty());
    // An empty composition removes the old open text before the final text is inserted. If the
    // open text merely changes, this is left out, as the event at the end replaces it.
    if (wasComposing && (!isComposing || !now.final.empty()))
        windows.Put({.type = DisplayEvent::Composing, .surface = surface});
    if (!now.final.empty()) windows.Put({.type = DisplayEvent::Text, .surface = surface, .text = now.final});
    // Comes after the final text, because one done event can finish a piece and begin the next.
    if (isComposing)
        windows.Put(
            {.type = DisplayEvent::Composing, .surface = surface, .text = now.open, .caret = now.caret});
}

// --- The cursor --------------------------------------------------------------------------------------------

void WaylandSeat::SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint spot) {
    cursorName = name;
    hotSpot = spot;
    // Decides in DrawCursor between the picture and the theme. The hot spot given here counts only
    // for a picture, because theme images bring their own.
    hasCursorPicture = picture;
    if (picture) cursorPicture.Draw(desktop, *picture, SkRegion(picture->bounds()), {.isTranslucent = true});
    ShowCursor();
}

void WaylandSeat::ShowCursor() {
    tablets.ShowCursor();
    if (!mouse || !under) return;
    if (!cursorBody) cursorBody.reset(wl_compositor_create_surface(desktop.compositor));
    // Without an image, a null surface is set, which hides the cursor.
    const std::optional<CPoint> spot = DrawCursor(cursorBody.get());
    wl_pointer_set_cursor(mouse.get(), enterSerial, spot ? cursorBody.get() : nullptr, spot ? spot->x : 0,
                          spot ? spot->y : 0);
}

// Puts the current cursor on the surface and returns its hot spot in surface coordinates, or
// nothing if there is no image to show.
std::optional<CPoint> WaylandSeat::DrawCursor(wl_surface* body) {
    CPoint spot = hotSpot;
    int scale = desktop.scale;
    if (hasCursorPicture) {
        cursorPicture.Attach(body);
    } else if (const wl_cursor_image* const image = FindCursor()) {
        spot = CPoint(static_cast<int>(image->hotspot_x), static_cast<int>(image->hotspot_y));
        const auto divisor = static_cast<uint32_t>(scale);
        // An image 25 pixels wide at a scale of 2 is sent with a scale of 1 and so appears larger;
        // the compositor would reject the odd size as a protocol error.
        if (image->width % divisor || image->height % divisor) scale = 1;  // the scale must divide the size
        // The buffer belongs to the theme and must not be destroyed here.
        wl_surface_attach(body, wl_cursor_image_get_buffer(const_cast<wl_cursor_image*>(image)), 0, 0);
    } else {
        return std::nullopt;
    }
    wl_surface_set_buffer_scale(body, scale);
    // Covers the whole buffer whatever its size.
    wl_surface_damage_buffer(body, 0, 0, INT32_MAX, INT32_MAX);
    wl_surface_commit(body);
    // The hot spot is in pixels of the buffer: 10 at a scale of 2 becomes 5.
    return CPoint(spot.x / scale, spot.y / scale);
}

const wl_cursor_image* WaylandSeat::FindCursor() {
    // An empty name means no cursor, and the callers then hide it.
    if (cursorName.empty()) return nullptr;
    if (!theme) {
        const char* const size = std::getenv("XCURSOR_SIZE");
        // Text that is not a number gives 0 and is raised to 8. A size of 24 at a scale of 2 loads
        // images of 48 pixels.
        const int points = size ? std::clamp(std::atoi(size), 8, 256) : 24;
        theme.reset(
            wl_cursor_theme_load(std::getenv("XCURSOR_THEME"), points * desktop.scale, desktop.memory));
    }
    // Tries all names of the wanted cursor before those of the arrow: for IDC_IBEAM "text",
    // "xterm", "default" and "left_ptr". Of an animated cursor, the first image is used. If the
    // theme could not be loaded, nothing is found.
    for (const std::wstring& name : {cursorName, std::wstring(L"IDC_ARROW")})
        for (const char* const cursor : CursorsOf(name))
            if (const wl_cursor* const found =
                    theme ? wl_cursor_theme_get_cursor(theme.get(), cursor) : nullptr)
                return found->images[0];
    return nullptr;
}

}  // namespace TmsDisplay
