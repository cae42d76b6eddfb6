/*
 * Feeds one callback with pen, pinch and touch events. Pens and pinches come from a private X
 * connection, which Read drains; touches come through OnEvent, a filter that SDL runs on its own
 * connection. Watch enters a window in a map from server windows to surfaces and selects the
 * events for it, and ReadDevices selects them again when devices change. OnPen and OnTouch record
 * the server time of what they handle, and OnEvent stamps SDL's events with server times.
 * WasReported compares the two to recognize mouse events that repeat a pen or a finger.
 */
#include "platform/display/x11/tablets.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/extensions/XInput.h>
#include <X11/extensions/XInput2.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <set>
#include <span>

#include "platform/display/x11/server.h"

namespace TmsDisplay {
namespace {

// The default range of 0 to 1 keeps the divisions below valid for an axis that the device lacks.
struct Axis {
    int number = -1;  // index of this axis on the device; -1: the device has none
    double least = 0, most = 1;
    double resolution = 0;  // for angles: steps per radian; 0: one step per degree

    // Scales to 0 through 1: with a range of 0 to 1000, 250 gives 0.25 and 1200 gives 1. The range
    // must not be empty, which FindPen ensures.
    double GetPart(double value) const { return std::clamp((value - least) / (most - least), 0.0, 1.0); }
    // Counts both ends of the range as steps, hence the 1. With a range of 0 to 999 on 2000
    // pixels, 999 gives 1998, so the greatest value still lies on the desktop.
    double GetPlace(double value, int pixels) const { return (value - least) * pixels / (most + 1 - least); }
    // With 100 steps per radian, 157 is 1.57 radians, or about 90 degrees.
    double GetDegrees(double value) const { return resolution > 0 ? value / resolution * 180 / M_PI : value; }
};

struct Pen {
    Axis x, y, pressure, tiltX, tiltY;
    // The last measured pressure, from 0 to 1. It is kept apart from state.pressure, which OnPen
    // sets to 0 while button 1 is up.
    double rawPressure = 0;
    PenState state{.isInRange = false};
    XDevice* opened = nullptr;  // XInput 1 handle, as only XInput 1 reports when a pen comes into range
    // The server assigns these event types at run time, so OnRange has to compare with the stored
    // numbers.
    int enterEvent = 0, leaveEvent = 0;
    // Empty if the device could not be opened or does not report its range. Such a pen comes into
    // range with its first event in OnPen.
    std::vector<XEventClass> rangeEvents;
};

// Takes each character as unsigned, because std::tolower is undefined for negative values other
// than EOF.
std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// The mask has one bit per axis and may be too short for a high axis. An absent axis, -1, gives
// false, so callers need no check of their own.
bool Has(const XIValuatorState& values, int axis) {
    return axis >= 0 && axis / 8 < values.mask_len && XIMaskIsSet(values.mask, axis);
}
// The values are packed: only axes whose bit is set have an entry. If axes 0, 2 and 3 are set, the
// value of axis 3 is at index 2. Call this only if Has is true, or it reads the value of another
// axis or beyond the end.
double ValueOf(const XIValuatorState& values, int axis) {
    const double* value = values.values;
    for (int i = 0; i < axis; ++i) value += Has(values, i);
    return *value;
}

}  // namespace

struct Tablets::State {
    State(CPoint& pointer, std::function<void(DisplayEvent)> put) : pointer(pointer), put(std::move(put)) {}
    // Closes only the private connection. sdlDisplay belongs to SDL.
    ~State() {
        if (display) XCloseDisplay(display);
    }

    // Returns an empty text for atom 0, which the server would answer with an error.
    std::string NameOf(Atom atom) const {
        char* const name = atom ? XGetAtomName(display, atom) : nullptr;
        const std::string result = name ? name : "";
        if (name) XFree(name);
        return result;
    }

    // Leaves display null if there is no server or no XInput 2. The other methods take that as
    // having no connection.
    void Open() {
        display = XOpenDisplay(nullptr);
        if (!display) return;
        // The exit handler that Xlib uses by default ends the process when a connection breaks.
        // This one returns instead.
        XSetIOErrorExitHandler(
            display, [](Display*, void*) {}, nullptr);
        // XIQueryVersion reads the wanted version from these variables and overwrites them with
        // the one that the server supports.
        int event = 0, error = 0, major = 2, minor = 4;
        if (!XQueryExtension(display, "XInputExtension", &extension, &event, &error) ||
            XIQueryVersion(display, &major, &minor) != Success) {
            // Clears the pointer as well, so that the destructor does not close the connection
            // again.
            XCloseDisplay(std::exchange(display, nullptr));
            return;
        }
        // Touch pad gestures came with XInput 2.4, so 2.3 gives false here. ReadDevices uses the
        // result and must run later.
        supportsPinches = major > 2 || minor >= 4;
        desktop = CSize(DisplayWidth(display, DefaultScreen(display)),
                        DisplayHeight(display, DefaultScreen(display)));
        // Brings a ConfigureNotify when the size of the desktop changes. Read then updates
        // desktop, on which all pen positions depend.
        XSelectInput(display, DefaultRootWindow(display), StructureNotifyMask);
        Select(DefaultRootWindow(display), XIAllDevices, {XI_HierarchyChanged});
        // Reports presses in other programs, too.
        Select(DefaultRootWindow(display), XIAllMasterDevices, {XI_RawButtonPress});
        // No window is watched yet, so this only collects the devices. Watch selects their events
        // later.
        ReadDevices();
    }

    // A selection replaces the former one of this connection for the same window and device, so
    // all wanted events must be in one call. The two calls for the root window do not collide, as
    // they name different devices.
    void Select(Window window, int device, std::initializer_list<int> events) const {
        unsigned char bits[XIMaskLen(XI_LASTEVENT)] = {};
        for (const int event : events) XISetMask(bits, event);
        XIEventMask mask{device, sizeof(bits), bits};
        XISelectEvents(display, window, &mask, 1);
    }

    // By device id: the type and the name of the device, in lower case.
    std::map<int, std::string> ReadKinds() const {
        // Uses the XInput 1 list, because the XInput 2 description of a device does not contain
        // its type.
        std::map<int, std::string> kinds;
        int count = 0;
        XDeviceInfo* const all = XListInputDevices(display, &count);
        for (int i = 0; i < count; ++i)
            kinds[static_cast<int>(all[i].id)] =
                ToLower(NameOf(all[i].type) + " " + (all[i].name ? all[i].name : ""));
        if (all) XFreeDeviceList(all);
        return kinds;
    }

    // Returns the device's axes if it is a pen. Pressure alone does not prove that: touch pads and the
    // buttons of a tablet may report it, too.
    std::optional<Pen> FindPen(const XIDeviceInfo& device, const std::string& kind) const {
        // The text begins with the type, so this tests the type and not the name. "touch" also
        // matches longer types such as "touchpad", whereas the blank in "pad " demands the whole
        // word.
        for (const char* other : {"touch", "pad ", "cursor "})
            if (kind.starts_with(other)) return {};
        Pen pen;
        for (int i = 0; i < device.num_classes; ++i) {
            if (device.classes[i]->type != XIValuatorClass) continue;
            const auto& found = *reinterpret_cast<const XIValuatorClassInfo*>(device.classes[i]);
            const std::string label = NameOf(found.label);
            // Axes 0 and 1 are taken as x and y by their number, the others by their label. Axes
            // with other labels are ignored.
            Axis* const axis = found.number == 0         ? &pen.x
                               : found.number == 1       ? &pen.y
                               : label == "Abs Pressure" ? &pen.pressure
                               : label == "Abs Tilt X"   ? &pen.tiltX
                               : label == "Abs Tilt Y"   ? &pen.tiltY
                                                         : nullptr;
            // A device with relative x or y moves like a mouse and has no place on the desktop.
            if (found.number < 2 && found.mode != XIModeAbsolute) return {};
            // An axis with an empty range counts as absent. GetPart would divide by zero with it.
            if (axis && found.max > found.min)
                *axis = {found.number, found.min, found.max, static_cast<double>(found.resolution)};
        }
        if (pen.pressure.number < 0) return {};
        pen.state.device = device.deviceid;
        pen.state.isEraser = kind.find("eraser") != std::string::npos;
        return pen;
    }

    // The macros set the class to 0 if the device has no range events. Both classes are needed:
    // with only one of them, the pen would seem to enter or leave for good.
    void OpenForRangeEvents(int id, Pen& pen) const {
        pen.opened = XOpenDevice(display, static_cast<XID>(id));
        if (!pen.opened) return;
        XEventClass in = 0, out = 0;
        ProximityIn(pen.opened, pen.enterEvent, in);
        ProximityOut(pen.opened, pen.leaveEvent, out);
        if (in && out) pen.rangeEvents = {in, out};
    }

    // Brings pens in line with the connected devices: adds new ones, leaves known ones as they are
    // and removes those that are gone. Runs on opening and after each change of the device
    // hierarchy.
    void ReadDevices() {
        const std::map<int, std::string> kinds = ReadKinds();
        std::set<int> present;
        hasTouchPad = false;
        int count = 0;
        XIDeviceInfo* const all = XIQueryDevice(display, XIAllDevices, &count);
        for (const XIDeviceInfo& device : std::span(all, static_cast<size_t>(all ? count : 0))) {
            // Master devices merge the input of several slaves, but each pen needs its own id and
            // axes. A disabled device counts as gone.
            if (device.use != XISlavePointer || !device.enabled) continue;
            for (int i = 0; i < device.num_classes; ++i)
                hasTouchPad |= supportsPinches && device.classes[i]->type == XIGestureClass;
            const auto kind = kinds.find(device.deviceid);
            std::optional<Pen> pen = FindPen(device, kind == kinds.end() ? "" : kind->second);
            if (!pen) continue;
            present.insert(device.deviceid);
            // A known pen keeps its buttons, its last position and its open handle. Replacing the
            // entry would lose them.
            if (pens.contains(device.deviceid)) continue;
            OpenForRangeEvents(device.deviceid, *pen);
            pens[device.deviceid] = std::move(*pen);
        }
        if (all) XIFreeDeviceInfo(all);
        for (auto each = pens.begin(); each != pens.end();) {
            auto& [id, pen] = *each;
            if (present.contains(id)) {
                ++each;
                continue;
            }
            // Must come before the removal, so that the program learns that the pen has left and
            // its buttons are up.
            SetInRange(pen, false);
            if (pen.opened) XCloseDevice(display, pen.opened);
            each = pens.erase(each);
        }
        // Events are selected per window and device, so a new pen would be silent on windows that
        // are already watched.
        for (const auto& [window, surface] : windows) SelectEvents(window);
    }

    // Makes the server report mouse moves as core events, which ReadMotion expects. SDL has requested them as
    // XInput 2 events.
    void RequestPlainMoves(Window window) const {
        int count = 0;
        // Selections belong to a connection, so SDL's can be read and changed only through its
        // own.
        XIEventMask* const masks = XIGetSelectedEvents(sdlDisplay, window, &count);
        // Clears the bit only if the mask is long enough to contain it.
        for (XIEventMask& mask : std::span(masks, static_cast<size_t>(masks ? count : 0)))
            if (mask.mask_len > XI_Motion / 8) XIClearMask(mask.mask, XI_Motion);
        if (!masks) return;
        // Sends back the complete masks, so that SDL's other events remain selected.
        XISelectEvents(sdlDisplay, window, masks, count);
        XFlush(sdlDisplay);
        XFree(masks);
    }

    void SelectEvents(Window window) const {
        // Comes before the early return, because mouse moves are needed without any pen or touch
        // pad, too.
        RequestPlainMoves(window);
        if (pens.empty() && !hasTouchPad) return;
        XSync(sdlDisplay, False);  // otherwise the server may not know the window yet
        std::vector<XEventClass> rangeEvents;
        for (const auto& [id, pen] : pens) {
            Select(window, id, {XI_Motion, XI_ButtonPress, XI_ButtonRelease});
            rangeEvents.insert(rangeEvents.end(), pen.rangeEvents.begin(), pen.rangeEvents.end());
        }
        if (!rangeEvents.empty())
            XSelectExtensionEvent(display, window, rangeEvents.data(), static_cast<int>(rangeEvents.size()));
        if (hasTouchPad)
            Select(window, XIAllMasterDevices,
                   {XI_GesturePinchBegin, XI_GesturePinchUpdate, XI_GesturePinchEnd});
        // Sends the requests now. They would otherwise wait in Xlib's buffer until a later call
        // flushes it.
        XFlush(display);
    }

    // A pen that is out of range does not move the pointer, which may meanwhile follow the mouse.
    void ReportPen(const Pen& pen, uint64_t surface) {
        if (pen.state.isInRange)
            pointer = CPoint(static_cast<int>(pen.state.x), static_cast<int>(pen.state.y));
        put({.type = DisplayEvent::Pen, .surface = surface, .pen = pen.state});
    }
    // Reports only changes, so a repeated enter or leave has no effect. The buttons are cleared on
    // leaving, and the surface is 0 because the change is not tied to a window.
    void SetInRange(Pen& pen, bool isInRange) {
        if (pen.state.isInRange == isInRange) return;
        pen.state.isInRange = isInRange;
        if (!isInRange) pen.state.buttons = 0;
        ReportPen(pen, 0);
    }

    void OnPen(const XIDeviceEvent& event) {
        const auto found = pens.find(event.deviceid);
        if (found == pens.end()) return;
        Pen& pen = found->second;
        PenState& state = pen.state;
        // Set directly instead of with SetInRange, because the end of this method reports the pen
        // anyway.
        state.isInRange = true;
        // Reads the position from the axes of the pen, because the event's own coordinates lag behind by one
        // event.
        if (Has(event.valuators, pen.x.number))
            state.x = pen.x.GetPlace(ValueOf(event.valuators, pen.x.number), desktop.cx);
        if (Has(event.valuators, pen.y.number))
            state.y = pen.y.GetPlace(ValueOf(event.valuators, pen.y.number), desktop.cy);
        // An event may contain only some axes. The others keep their former values.
        if (Has(event.valuators, pen.pressure.number))
            pen.rawPressure = pen.pressure.GetPart(ValueOf(event.valuators, pen.pressure.number));
        if (Has(event.valuators, pen.tiltX.number))
            state.tiltX = pen.tiltX.GetDegrees(ValueOf(event.valuators, pen.tiltX.number));
        if (Has(event.valuators, pen.tiltY.number))
            state.tiltY = pen.tiltY.GetDegrees(ValueOf(event.valuators, pen.tiltY.number));
        // Buttons 1 to 3 become bits 0 to 2, so button 3 gives 4. Others give 0 and change
        // nothing. In the server's mask, button n is bit n, hence the shift by one further down:
        // buttons 1 and 3 are 1010 there and 101 here.
        const uint32_t button = event.detail >= 1 && event.detail <= 3 ? 1u << (event.detail - 1) : 0;
        if (event.evtype == XI_ButtonPress) state.buttons |= button;
        if (event.evtype == XI_ButtonRelease) state.buttons &= ~button;
        // Removes buttons that are no longer pressed: another program may have received their release.
        if (event.evtype == XI_Motion && event.buttons.mask_len > 0)
            state.buttons &= event.buttons.mask[0] >> 1;
        // Button 1 is the tip. If its press comes without a pressure value, the last measured one
        // is used.
        state.pressure = state.buttons & 1 ? pen.rawPressure : 0;
        RecordReportedTime(event.time);
        ReportPen(pen, SurfaceOf(event.event));
    }

    // Gives 0 for a window that is not watched, for example if its events were still queued at
    // Unwatch.
    uint64_t SurfaceOf(Window window) const {
        const auto found = windows.find(window);
        return found == windows.end() ? 0 : found->second;
    }

    // Keeps the last 1000 times, cut to 32 bits like SDL's timestamps. A mouse event that is
    // handled after its time was dropped is no longer recognized as a repetition.
    void RecordReportedTime(Time time) {
        constexpr size_t enough = 1'000;
        reportedTimes.push_back(static_cast<uint32_t>(time));
        if (reportedTimes.size() > enough) reportedTimes.pop_front();
    }

    // Reports a touch with its position on the screen. SDL would report the position relative to the window,
    // which may be moving.
    void OnTouch(const XIDeviceEvent& event) {
        // Leaves out touch pads, whose contacts are places on the pad and not on the screen.
        if (SDL_GetTouchDeviceType(event.sourceid) != SDL_TOUCH_DEVICE_DIRECT) return;
        // Comes before the check of the surface, so that a mouse event repeating this touch is
        // recognized even if the touch itself is dropped.
        RecordReportedTime(event.time);
        const uint64_t surface = SurfaceOf(event.event);
        if (!surface) return;  // the window was destroyed meanwhile
        const CPoint point(static_cast<int>(event.root_x), static_cast<int>(event.root_y));
        DisplayEvent& finger = fingers[event.detail];
        finger = {.type = DisplayEvent::Touch,
                  .surface = surface,
                  .point = point,
                  .finger = event.detail,
                  .phase = event.evtype == XI_TouchBegin ? PointerPhase::Begin
                           : event.evtype == XI_TouchEnd ? PointerPhase::End
                                                         : PointerPhase::Continue};
        // The map is sorted by touch id, so the lowest id that is still down moves the pointer.
        // With 5 and 6 down, 5 does; once it is lifted, 6 takes over.
        if (fingers.begin()->first == event.detail) pointer = point;
        put(finger);
        // Must come last, because finger refers to the entry in the map.
        if (event.evtype == XI_TouchEnd) fingers.erase(event.detail);
    }

    // Reports the fingers on a destroyed window as lifted, because the server reports nothing more of them.
    void LiftFingers(uint64_t surface) {
        std::erase_if(fingers, [&](const auto& known) {
            // The last event supplies the position and the id, so only the phase changes.
            DisplayEvent finger = known.second;
            if (finger.surface != surface) return false;
            finger.phase = PointerPhase::End;
            put(std::move(finger));
            return true;
        });
    }

    // SDL calls this function for its own events and for those of the X server. Reports touches. Also sets
    // the timestamp of mouse events to the server's time. WasReported needs this timestamp to recognize mouse
    // events that only repeat a pen or touch event.
    static int OnEvent(void* self, SDL_Event* event) {
        State& state = *static_cast<State*>(self);
        // SDL passes on the server's event before the events it makes from it, so state.time
        // already fits the latter. The comma makes the result 1, which keeps the event.
        if (event->type != SDL_SYSWMEVENT) return event->common.timestamp = state.time, 1;
        const XEvent& e = event->syswm.msg->msg.x11.event;
        if (e.type == MotionNotify)
            state.time = static_cast<uint32_t>(e.xmotion.time);
        else if (e.type == ButtonPress || e.type == ButtonRelease)
            state.time = static_cast<uint32_t>(e.xbutton.time);
        else if (e.type == EnterNotify || e.type == LeaveNotify)
            state.time = static_cast<uint32_t>(e.xcrossing.time);
        else if (e.type == GenericEvent && e.xcookie.data && e.xcookie.evtype >= XI_TouchBegin &&
                 e.xcookie.evtype <= XI_TouchEnd)
            state.OnTouch(*static_cast<const XIDeviceEvent*>(e.xcookie.data));
        else
            return 1;  // keeps the server's event in SDL's queue: key events are read from there
        event->common.timestamp = state.time;
        return e.type == MotionNotify || e.type == EnterNotify;  // keeps only events that ReadMotion reads
    }

    void OnPinch(const XIGesturePinchEvent& event) {
        const bool begins = event.evtype == XI_GesturePinchBegin;
        // The server's scale refers to the start of the pinch, the reported one to the previous
        // event: 1.2 and then 1.5 are reported as 1.2 and 1.25. A scale of 0 or less is stored as
        // 1, so that the next event does not divide by it.
        const double former = std::exchange(pinchScale, begins || event.scale <= 0 ? 1 : event.scale);
        put({.type = DisplayEvent::Pinch,
             .surface = SurfaceOf(event.event),
             .point = CPoint(static_cast<int>(event.root_x), static_cast<int>(event.root_y)),
             .phase = begins                               ? PointerPhase::Begin
                      : event.evtype == XI_GesturePinchEnd ? PointerPhase::End
                                                           : PointerPhase::Continue,
             .offsetX = event.delta_x,
             .offsetY = event.delta_y,
             .scale = begins ? 1 : pinchScale / former});
    }

    // Handles what has arrived and does not wait for more. Without a connection it does nothing.
    void Read() {
        while (display && XPending(display)) {
            XEvent event;
            XNextEvent(display, &event);
            // Only the root window is selected for these events, so the size is that of the
            // desktop.
            if (event.type == ConfigureNotify)
                desktop = CSize(event.xconfigure.width, event.xconfigure.height);
            // The range events of XInput 1 have types of their own and are not generic events.
            if (event.type != GenericEvent) {
                OnRange(event);
                continue;
            }
            // The data of a generic event has to be fetched, and freed after use at the end of the
            // loop.
            if (event.xcookie.extension != extension || !XGetEventData(display, &event.xcookie)) continue;
            const int kind = event.xcookie.evtype;
            if (kind == XI_HierarchyChanged)
                ReadDevices();
            else if (kind == XI_RawButtonPress)
                isPressedElsewhere = !IsOverOurs();
            else if (kind == XI_Motion || kind == XI_ButtonPress || kind == XI_ButtonRelease)
                OnPen(*static_cast<const XIDeviceEvent*>(event.xcookie.data));
            else if (kind >= XI_GesturePinchBegin && kind <= XI_GesturePinchEnd)
                OnPinch(*static_cast<const XIGesturePinchEvent*>(event.xcookie.data));
            XFreeEventData(display, &event.xcookie);
        }
    }

    // Descends from the root window to the innermost one under the pointer, because a window
    // manager may have put our windows into its frames. Fails if the pointer is on another X
    // screen or no child is left.
    bool IsOverOurs() const {
        Window above = DefaultRootWindow(display), child = None;
        for (;; above = child) {
            Window root = None;
            int x, y, insideX, insideY;
            unsigned mask;
            if (!XQueryPointer(display, above, &root, &child, &x, &y, &insideX, &insideY, &mask) || !child)
                return false;
            if (windows.contains(child)) return true;
        }
    }

    void OnRange(const XEvent& event) {
        // Xlib stores the events of an extension in the memory of an XEvent.
        const auto& near = reinterpret_cast<const XProximityNotifyEvent&>(event);
        for (auto& [id, pen] : pens) {
            const bool enters = event.type == pen.enterEvent, leaves = event.type == pen.leaveEvent;
            // Pens may share the same event types, so the device id decides.
            if (pen.rangeEvents.empty() || !(enters || leaves) || near.deviceid != static_cast<XID>(id))
                continue;
            // The event contains axes_count values starting with first_axis. The position is taken
            // only if both x and y are among them, and before SetInRange reports it.
            if (near.first_axis == 0 && near.axes_count >= 2) {
                pen.state.x = pen.x.GetPlace(near.axis_data[0], desktop.cx);
                pen.state.y = pen.y.GetPlace(near.axis_data[1], desktop.cy);
            }
            SetInRange(pen, enters);
        }
    }

    // Belongs to the creator of Tablets and must outlive this object.
    CPoint& pointer;
    const std::function<void(DisplayEvent)> put;
    Display* display = nullptr;
    // Null until the first Watch, which sets it before any events are selected for a window.
    Display* sdlDisplay = nullptr;  // SDL's connection
    // Identifies the generic events of XInput in Read.
    int extension = 0;
    CSize desktop;  // size of all monitors together
    bool supportsPinches = false, hasTouchPad = false, isPressedElsewhere = false;
    std::map<int, Pen> pens;
    std::map<Window, uint64_t> windows;
    // The scale of the previous pinch event, by which OnPinch divides.
    double pinchScale = 1;
    std::map<int, DisplayEvent> fingers;  // the last event of each finger
    std::deque<uint32_t> reportedTimes;   // the server's times of reported pen and finger events
    uint32_t time = 0;                    // of the last mouse event of the server
};

Tablets::Tablets(CPoint& pointer, std::function<void(DisplayEvent)> put)
    : state(std::make_unique<State>(pointer, std::move(put))) {
    state->Open();
    // SDL does not pass on the server's events by default, and OnEvent would never see a touch.
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_SetEventFilter(State::OnEvent, state.get());
}
Tablets::~Tablets() = default;

int Tablets::GetFile() const { return state->display ? ConnectionNumber(state->display) : -1; }
void Tablets::Read() { state->Read(); }
// Sees only presses that Read has already taken from the connection.
bool Tablets::TakePressElsewhere() { return std::exchange(state->isPressedElsewhere, false); }

bool Tablets::IsOverOurs() const { return !state->display || state->IsOverOurs(); }

void Tablets::Watch(SDL_Window* window, uint64_t surface) {
    const ServerWindow shown = FindOnServer(window);
    if (!state->display || !shown) return;
    // Watching the same window again replaces its surface.
    state->windows[shown.id] = surface;
    state->sdlDisplay = shown.display;
    state->SelectEvents(shown.id);
}

void Tablets::Unwatch(uint64_t surface) {
    // Fingers carry their surface themselves, so this does not depend on the map of windows.
    state->LiftFingers(surface);
    std::erase_if(state->windows, [&](const auto& known) { return known.second == surface; });
}

bool Tablets::WasReported(const SDL_Event& mouse) {
    const uint32_t time = mouse.common.timestamp;
    if (state->pens.empty()) return false;
    // The signed difference stays right when the server's 32-bit clock wraps around: 5 minus
    // 4294967290 gives 11, so 5 counts as later.
    if (state->reportedTimes.empty() || static_cast<int32_t>(state->reportedTimes.back() - time) < 0) {
        // If the mouse event comes from a pen, the pen's own event may not have arrived yet.
        XSync(state->display, False);
        // Read fetches pen events, and SDL_PumpEvents fetches touches, which run through OnEvent.
        Read();
        SDL_PumpEvents();
    }
    // Only an exactly equal time counts.
    return std::ranges::find(state->reportedTimes, time) != state->reportedTimes.end();
}

}  // namespace TmsDisplay
