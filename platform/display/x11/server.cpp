/*
 * Reads and changes SDL's windows on the X server and sends requests to the window manager on
 * their behalf. FindOnServer turns an SDL window into its display and id; the result converts to
 * false if there is none, which is tested before use. Changes go through SDL's connection, while
 * properties and the pointer are read through a second one, opened on first use. A question on the
 * second connection can overtake requests still buffered on the first, so changes must be flushed
 * or synced before their effect is awaited. Window managers answer late or not at all, hence the
 * polling with deadlines.
 */
#include "platform/display/x11/server.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/extensions/shape.h>

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace TmsDisplay {
namespace {

struct Closer {
    void operator()(Display* display) const { XCloseDisplay(display); }
};
using Connection = std::unique_ptr<Display, Closer>;

// Null if the connection fails, for example because the server has too many clients.
Display* OwnConnection() {
    // Initialized by the first call only, so a failure is kept too: if the connection cannot be
    // opened then, this returns null for the rest of the run.
    static Display* const display = [] {  // never closed
        Display* const opened = XOpenDisplay(nullptr);
        // Xlib calls this after the general I/O error handler has returned. Doing nothing here
        // lets the program go on without this connection, once GetConnection has replaced the
        // general handler that ends the program.
        if (opened)
            XSetIOErrorExitHandler(
                opened, [](Display*, void*) {}, nullptr);
        return opened;
    }();
    return display;
}

// Any connection will do: the atoms of a server are the same on all of them.
Atom ToAtom(const char* name, Display* display = OwnConnection()) {
    // False creates a missing atom, so a name that no program has used yet still gets a valid one.
    // The display must not be null: callers that rely on the default argument check
    // OwnConnection() first.
    return XInternAtom(display, name, False);
}

// Appends the content of the property to `all`.
void ReadProperty(Window window, Atom name, std::string& all) {
    Atom type = None;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* bytes = nullptr;
    // The length counts units of 4 bytes, so INT_MAX / 4 fetches the whole property in one call.
    // The type is not checked; callers interpret the bytes.
    XGetWindowProperty(OwnConnection(), window, name, 0, INT_MAX / 4, False, AnyPropertyType, &type, &format,
                       &count, &rest, &bytes);
    // Xlib delivers 32-bit items as longs, which take 8 bytes each on 64-bit Linux: two atoms give
    // 16 bytes. A missing property has format 0 and count 0, so nothing is appended.
    const size_t unit = format == 32 ? sizeof(long) : static_cast<size_t>(format) / 8;
    if (bytes) all.append(reinterpret_cast<const char*>(bytes), count * unit);
    if (bytes) XFree(bytes);
}

}  // namespace

void IgnoreServerErrors() {
    // The handler applies to all connections of the process. Failed requests then show only in the
    // return values of the calls that have one.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
}

ServerWindow FindOnServer(SDL_Window* window) {
    SDL_SysWMinfo info;
    // SDL compares this version with its own and fails if it is not filled in.
    SDL_VERSION(&info.version);
    if (!window || !SDL_GetWindowWMInfo(window, &info)) return {};
    return {info.info.x11.display, info.info.x11.window};
}

int GetConnection(SDL_Window* window, void (*onLost)()) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return -1;
    // Applies to the whole process, also to the connection of OwnConnection. Because it returns,
    // Xlib goes on to the exit handler that is set for the broken connection.
    XSetIOErrorHandler([](Display*) { return 0; });  // the default handler ends the program
    // Xlib takes a plain function and one pointer, so the lambda captures nothing and `onLost`
    // travels as that pointer.
    XSetIOErrorExitHandler(
        shown.display, [](Display*, void* lost) { reinterpret_cast<void (*)()>(lost)(); },
        reinterpret_cast<void*>(onLost));
    return ConnectionNumber(shown.display);
}

void ActivateForStartup(SDL_Window* window, const std::string& id) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XClientMessageEvent message{};
    message.type = ClientMessage;
    message.window = shown.id;
    // Sends the present content of `message.data`, which must be filled in first, to the root
    // window. `to` is the event mask that selects the receivers.
    const auto send = [&](const char* type, int format, long to) {
        message.message_type = XInternAtom(shown.display, type, False);
        message.format = format;
        XEvent event;
        event.xclient = message;
        XSendEvent(shown.display, DefaultRootWindow(shown.display), False, to, &event);
    };
    constexpr std::string_view mark = "_TIME";
    // An id such as "host_TIME12345" yields the time 12345. Searching from the end skips the same
    // mark in an earlier part of the id. Without a mark no activation is requested, but the start
    // is still reported as complete.
    if (const size_t time = id.rfind(mark); time != std::string::npos) {
        message.data.l[0] = 1;  // the request comes from a program, not from a task bar
        message.data.l[1] = std::atol(id.c_str() + time + mark.size());
        send("_NET_ACTIVE_WINDOW", 32, SubstructureRedirectMask | SubstructureNotifyMask);
    }
    const std::string end = "remove: ID=\"" + id + '"';
    constexpr size_t room = sizeof message.data.b;
    // A message holds 20 bytes, so the text is sent in pieces. The id "a_TIME5" makes a text of
    // exactly 20 characters: the first message carries these, and a second one, at 20, carries
    // only the NUL that tells the receiver where the text ends.
    for (size_t at = 0; at <= end.size(); at += room) {  // includes the terminating NUL
        // Clears the numbers of the activation request, or the previous piece, which share this
        // memory. The last piece is thus padded with zeros.
        message.data = {};
        std::memcpy(message.data.b, end.c_str() + at, std::min(room, end.size() + 1 - at));
        // The type of the first message differs so that receivers can tell where a new text
        // begins.
        send(at ? "_NET_STARTUP_INFO" : "_NET_STARTUP_INFO_BEGIN", 8, PropertyChangeMask);
    }
    XFlush(shown.display);
}

void RestoreStates(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    const uint32_t flags = SDL_GetWindowFlags(window);
    std::vector<Atom> states;
    const auto atom = [&](const char* name) { return ToAtom(name, shown.display); };
    // This assignment replaces the whole list, so it has to come before the push_back below.
    if (flags & SDL_WINDOW_SKIP_TASKBAR)
        states = {atom("_NET_WM_STATE_SKIP_TASKBAR"), atom("_NET_WM_STATE_SKIP_PAGER")};
    if (flags & SDL_WINDOW_ALWAYS_ON_TOP) states.push_back(atom("_NET_WM_STATE_ABOVE"));
    // Replaces the whole property: states that the flags above do not cover are dropped, and
    // without either flag the list becomes empty.
    XChangeProperty(shown.display, shown.id, atom("_NET_WM_STATE"), XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(states.data()), static_cast<int>(states.size()));
}

void SetTitle(SDL_Window* window, const std::string& title) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    const Atom type = ToAtom("UTF8_STRING", shown.display);
    // The length is given in bytes, not characters, as format 8 requires.
    for (const char* const name : {"WM_NAME", "_NET_WM_NAME", "_NET_WM_ICON_NAME"})
        XChangeProperty(shown.display, shown.id, ToAtom(name, shown.display), type, 8, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(title.data()), static_cast<int>(title.size()));
}

void FixSize(SDL_Window* window, CSize size) {
    const ServerWindow shown = FindOnServer(window);
    XSizeHints hints;
    long known = 0;
    // Starts from the present hints, so that the others survive when all are written back. If the
    // window has none, nothing is changed.
    if (!shown || !XGetWMNormalHints(shown.display, shown.id, &hints, &known)) return;
    hints.flags |= PMinSize | PMaxSize;
    hints.min_width = hints.max_width = size.cx;
    hints.min_height = hints.max_height = size.cy;
    XSetWMNormalHints(shown.display, shown.id, &hints);
}

void LetMouseThrough(SDL_Window* window) {
    // An empty list of rectangles makes the input region empty, so the mouse reaches whatever lies
    // below. What the window shows is not affected, because only ShapeInput is set.
    if (const ServerWindow shown = FindOnServer(window))
        XShapeCombineRectangles(shown.display, shown.id, ShapeInput, 0, 0, nullptr, 0, ShapeSet, Unsorted);
}

void SetBackgroundColor(SDL_Window* window, uint32_t color) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XSetWindowAttributes attributes{};
    attributes.background_pixel = color;
    attributes.bit_gravity = NorthWestGravity;  // keeps the old pixels when the window is resized
    // The mask must name each attribute that is set above; the server ignores the others. The call
    // does not repaint what the window already shows.
    XChangeWindowAttributes(shown.display, shown.id, CWBackPixel | CWBitGravity, &attributes);
}

void DestroyWithColorMap(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    XWindowAttributes attributes;
    // Has to be read before SDL destroys the window, because the server cannot answer afterwards.
    const bool isKnown = shown && XGetWindowAttributes(shown.display, shown.id, &attributes);
    SDL_DestroyWindow(window);
    // The default color map belongs to the screen and is shared with other programs, so only a
    // different one is freed.
    if (isKnown && attributes.colormap != DefaultColormapOfScreen(attributes.screen))
        XFreeColormap(shown.display, attributes.colormap);
}

void ReleaseFromOwner(SDL_Window* window) {
    if (const ServerWindow shown = FindOnServer(window))
        XDeleteProperty(shown.display, shown.id, XA_WM_TRANSIENT_FOR);
}

namespace {

std::optional<CPoint> AskPointer(unsigned& mask) {
    Display* const display = OwnConnection();
    if (!display) return std::nullopt;
    Window root, child;
    int x, y, insideX, insideY;
    // Fills `mask` with the held buttons and modifier keys. Fails if the pointer is on another
    // screen of the server. The position is relative to the root window.
    if (!XQueryPointer(display, DefaultRootWindow(display), &root, &child, &x, &y, &insideX, &insideY, &mask))
        return std::nullopt;
    return CPoint(x, y);
}

}  // namespace

std::optional<CPoint> AskPointerPosition() {
    unsigned mask = 0;
    return AskPointer(mask);
}

std::optional<CPoint> ReadMotion(const SDL_SysWMmsg& message) {
    const XEvent& event = message.msg.x11.event;
    if (event.type == MotionNotify) return CPoint(event.xmotion.x_root, event.xmotion.y_root);
    // Entering a window also tells where the pointer is, even if no motion event follows.
    if (event.type == EnterNotify) return CPoint(event.xcrossing.x_root, event.xcrossing.y_root);
    return std::nullopt;
}

std::optional<WindowState> ReadWindowState(const SDL_SysWMmsg& message) {
    const XPropertyEvent& event = message.msg.x11.event.xproperty;
    // All X events begin with the type, so it can be tested through this member before the event
    // is known to be a property change. The connection is tested before ToAtom needs it.
    if (event.type != PropertyNotify || event.state != PropertyNewValue || !OwnConnection() ||
        event.atom != ToAtom("WM_STATE"))
        return std::nullopt;
    std::string state;
    ReadProperty(event.window, event.atom, state);
    // If the property cannot be read, the window counts as shown. Otherwise the first number is
    // the state; what follows it is ignored.
    long value = NormalState;
    if (state.size() >= sizeof(value)) std::memcpy(&value, state.data(), sizeof(value));
    return WindowState{event.window, value == NormalState};
}

bool IsButtonHeld(int button) {
    unsigned mask = 0;
    // The masks of the buttons are successive bits: button 3 shifts Button1Mask by 2, which gives
    // Button3Mask. Buttons are numbered from 1, and the masks end at button 5. Without an answer
    // the button counts as released.
    return AskPointer(mask) && mask & (Button1Mask << (button - 1));
}

void SendReleaseToSdl(SDL_Window* window, int button) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XEvent event{};
    event.xbutton.type = ButtonRelease;
    event.xbutton.window = shown.id;
    event.xbutton.button = static_cast<unsigned>(button);
    // With an empty event mask the server delivers the event to the client that created the
    // window, which is SDL.
    XSendEvent(shown.display, shown.id, False, NoEventMask, &event);
    XFlush(shown.display);
}

namespace {

bool PropertyContains(Window window, const char* property, const char* name) {
    std::string names;
    ReadProperty(window, ToAtom(property), names);
    const Atom wanted = ToAtom(name);
    // ReadProperty stores each atom as a long, the same size as Atom, so the steps hit whole
    // entries. A missing property gives an empty text and thus false.
    for (size_t at = 0; at + sizeof(Atom) <= names.size(); at += sizeof(Atom))
        if (!std::memcmp(names.data() + at, &wanted, sizeof(wanted))) return true;
    return false;
}

bool HasState(SDL_Window* window, const char* name) {
    const ServerWindow shown = FindOnServer(window);
    return OwnConnection() && shown && PropertyContains(shown.id, "_NET_WM_STATE", name);
}

}  // namespace

bool IsMaximized(SDL_Window* window) {
    // A window that is maximized in one direction only does not count.
    return HasState(window, "_NET_WM_STATE_MAXIMIZED_HORZ") &&
           HasState(window, "_NET_WM_STATE_MAXIMIZED_VERT");
}

bool IsFullScreen(SDL_Window* window) { return HasState(window, "_NET_WM_STATE_FULLSCREEN"); }

namespace {

void SendToWindowManager(SDL_Window* window, const char* type, std::initializer_list<long> content) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XEvent event{};
    event.xclient = {.type = ClientMessage,
                     .window = shown.id,
                     .message_type = XInternAtom(shown.display, type, False),
                     .format = 32};
    // The message has room for five numbers; those not given stay 0. The caller must not pass
    // more.
    std::ranges::copy(content, event.xclient.data.l);
    // The window manager is the client that listens on the root window with these masks. The
    // message may stay in Xlib's buffer until the connection is flushed.
    XSendEvent(shown.display, DefaultRootWindow(shown.display), False,
               SubstructureRedirectMask | SubstructureNotifyMask, &event);
}

constexpr unsigned patience = 100;  // milliseconds that WaitUntil and AwaitPlace wait at most

bool WaitUntil(const auto& isSo) {
    // The condition is tested first and then every 5 ms, so a condition that already holds costs
    // no delay. It is tested once more after the last pause, before the time is checked.
    for (const uint64_t end = SDL_GetTicks64() + patience; !isSo(); SDL_Delay(5))
        if (SDL_GetTicks64() >= end) return false;
    return true;
}

void RemoveState(SDL_Window* window, const char* name, const char* second = nullptr) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    constexpr long remove = 0, fromProgram = 1;
    const auto atom = [&](const char* state) {
        // 0 in place of an atom tells the window manager that there is no second state.
        return state ? static_cast<long>(ToAtom(state, shown.display)) : 0;
    };
    // Asks the window manager instead of editing the property, because the window manager
    // maintains the states of a window that is shown.
    SendToWindowManager(window, "_NET_WM_STATE", {remove, atom(name), atom(second), fromProgram});
}

}  // namespace

void Unmaximize(SDL_Window* window) {
    RemoveState(window, "_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ");
    // Waits until SDL knows the new state, otherwise it would ignore a later request to maximize the window.
    WaitUntil([&] {
        // SDL updates its flags only while it handles events; without this call the loop would see
        // the old flag until the time is up.
        SDL_PumpEvents();
        return !(SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED);
    });
}

void RefuseFocus(SDL_Window* window, bool refuse) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XWMHints* const hints = XGetWMHints(shown.display, shown.id);
    if (!hints) return;
    // Changes the existing hints, so that the others, such as the icon, are kept. XGetWMHints
    // allocates them, hence the XFree.
    hints->input = !refuse;
    XSetWMHints(shown.display, shown.id, hints);
    XFree(hints);
    // If a window is shown while it refuses the focus, some window managers mark it as demanding attention.
    // Removes this mark when the window accepts the focus again.
    if (!refuse) RemoveState(window, "_NET_WM_STATE_DEMANDS_ATTENTION");
}

void Activate(SDL_Window* window) {
    constexpr long fromProgram = 1, now = 0;
    if (const ServerWindow shown = FindOnServer(window)) XRaiseWindow(shown.display, shown.id);
    SendToWindowManager(window, "_NET_ACTIVE_WINDOW", {fromProgram, now});
}

void PutAbove(SDL_Window* window, SDL_Window* below) {
    const ServerWindow shown = FindOnServer(window), other = FindOnServer(below);
    if (!shown || !other) return;
    XWindowChanges changes{.sibling = other.id, .stack_mode = Above};
    // Most window managers put each window into a frame of its own, so the two are no longer
    // siblings and the server would reject a direct request. XReconfigureWMWindow then passes the
    // request to the window manager.
    XReconfigureWMWindow(shown.display, shown.id, DefaultScreen(shown.display), CWSibling | CWStackMode,
                         &changes);
}

bool IsOnScreen(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    XWindowAttributes attributes;
    // IsViewable requires that all parents are mapped too, so a hidden frame counts as well. The
    // state covers window managers that keep a minimized window mapped.
    return OwnConnection() && shown && XGetWindowAttributes(OwnConnection(), shown.id, &attributes) &&
           attributes.map_state == IsViewable && !HasState(window, "_NET_WM_STATE_HIDDEN");
}

// First maps the window without SDL, which would wait without a limit until the window is mapped.
void Show(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    XWindowAttributes attributes;
    if (shown && XGetWindowAttributes(shown.display, shown.id, &attributes) &&
        attributes.map_state == IsUnmapped) {
        constexpr unsigned longest = 500;  // milliseconds
        XMapRaised(shown.display, shown.id);
        XEvent event;
        // The check also sends the buffered map request, and takes the event out of the queue when
        // it arrives. After the time limit SDL_ShowWindow is skipped, so SDL still regards the
        // window as hidden; Hide allows for this.
        for (const uint64_t end = SDL_GetTicks64() + longest;
             !XCheckTypedWindowEvent(shown.display, shown.id, MapNotify, &event); SDL_Delay(1))
            if (SDL_GetTicks64() >= end) return;
    }
    SDL_ShowWindow(window);
}
void Hide(SDL_Window* window) {
    // Read before SDL_HideWindow, which clears the flag.
    const bool isOnScreen = SDL_GetWindowFlags(window) & SDL_WINDOW_SHOWN;
    SDL_HideWindow(window);
    const ServerWindow shown = FindOnServer(window);
    // SDL does nothing for a window that it regards as hidden. After Show has given up, the window
    // may still be mapped later, so the request is withdrawn here.
    if (shown && !isOnScreen) XWithdrawWindow(shown.display, shown.id, DefaultScreen(shown.display));
}

void ReturnFromTaskBar(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return;
    XMapRaised(shown.display, shown.id);
    // IsOnScreen asks through the other connection, which does not send what is buffered on this
    // one.
    XFlush(shown.display);
    WaitUntil([&] { return IsOnScreen(window); });
}

// If the window manager lists minimizing as supported, returns true at once, because minimizing may take a
// while. Otherwise waits until the window is hidden: some window managers minimize without listing it.
// Returns false if the window stays visible, as in i3.
bool Minimize(SDL_Window* window) {
    SDL_MinimizeWindow(window);
    Display* const display = OwnConnection();
    // Without a connection nothing can be checked, so minimizing counts as successful.
    return !display ||
           PropertyContains(DefaultRootWindow(display), "_NET_SUPPORTED", "_NET_WM_ACTION_MINIMIZE") ||
           WaitUntil([&] { return !IsOnScreen(window); });
}

bool AwaitMaximized(SDL_Window* window) {
    return WaitUntil([&] { return IsMaximized(window); });
}

bool AwaitFocusLoss() {
    return WaitUntil([] {
        // SDL learns of the lost focus only from events, so they must be handled while waiting.
        SDL_PumpEvents();
        return !SDL_GetKeyboardFocus();
    });
}

std::optional<CRect> AskPlace(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    Display* const display = OwnConnection();
    Window root, child;
    int x, y;
    unsigned width, height, border, depth;
    if (!display || !shown ||
        !XGetGeometry(display, shown.id, &root, &x, &y, &width, &height, &border, &depth) ||
        !XTranslateCoordinates(display, shown.id, root, 0, 0, &x, &y, &child))
        return std::nullopt;
    return CRect(CPoint(x, y), CSize(static_cast<int>(width), static_cast<int>(height)));
}

std::optional<CRect> AwaitPlace(SDL_Window* window, const CRect& wanted) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return std::nullopt;
    // Makes the server process the pending changes of SDL's connection before AskPlace asks
    // through the other one. False keeps the events that have arrived.
    XSync(shown.display, False);
    for (const uint64_t end = SDL_GetTicks64() + patience;; SDL_Delay(5)) {
        const std::optional<CRect> place = AskPlace(window);
        // When the time is up, returns the place as it is, so the caller must compare it with the
        // wanted one. A failed query ends the wait at once.
        if (!place || place == wanted || SDL_GetTicks64() >= end) return place;
    }
}

bool HasWindowManager() {
    // Without a connection, assumes the usual case, as HasCompositor does.
    if (!OwnConnection()) return true;
    // A window manager creates a window and stores its id in the property below, both on the root window and
    // on the new window itself. If only the root window has the property, the window manager has ended.
    const auto readWindow = [](Window from) {
        std::string content;
        ReadProperty(from, ToAtom("_NET_SUPPORTING_WM_CHECK"), content);
        Window found = None;
        if (content.size() == sizeof(found)) std::memcpy(&found, content.data(), sizeof(found));
        return found;
    };
    const Window window = readWindow(DefaultRootWindow(OwnConnection()));
    // The id may belong to a window that is gone. Reading from it raises an X error, so
    // IgnoreServerErrors must have been called before; the property then reads as empty and the
    // comparison fails.
    return window != None && readWindow(window) == window;
}

bool HasCompositor() {
    Display* const display = OwnConnection();
    if (!display) return true;
    // For screen 0 this is "_NET_WM_CM_S0". A compositor owns this selection as long as it runs,
    // so an owner proves that there is one.
    const std::string name = "_NET_WM_CM_S" + std::to_string(DefaultScreen(display));
    return XGetSelectionOwner(display, ToAtom(name.c_str())) != None;
}

std::optional<int> AskDpi() {
    const Connection display(XOpenDisplay(nullptr));  // a new connection reads the current settings
    const char* const value = display ? XGetDefault(display.get(), "Xft", "dpi") : nullptr;
    // The text belongs to the connection, which closes on return, so it is converted to a number
    // here.
    return value ? std::optional(std::atoi(value)) : std::nullopt;
}

int GetBitsPerPixel() {
    Display* const display = OwnConnection();
    int count = 0, bits = 32;
    XPixmapFormatValues* const formats = display ? XListPixmapFormats(display, &count) : nullptr;
    // Depth is not the space a pixel takes: a depth of 24 usually comes with 32 bits per pixel. If
    // no format matches, 32 remains.
    for (int i = 0; i < count; ++i)
        if (formats[i].depth == DefaultDepth(display, DefaultScreen(display)))
            bits = formats[i].bits_per_pixel;
    if (formats) XFree(formats);
    return bits;
}

CRect AskWorkArea() {
    std::string areas;
    if (OwnConnection()) ReadProperty(DefaultRootWindow(OwnConnection()), ToAtom("_NET_WORKAREA"), areas);
    long area[4] = {};  // place and size of the work area on the first workspace
    // The property holds four numbers for each workspace. Fewer than four mean that it is missing
    // or incomplete.
    if (areas.size() < sizeof(area)) return {};
    std::memcpy(area, areas.data(), sizeof(area));
    const auto [x, y, width, height] = area;
    return CRect(CPoint(static_cast<int>(x), static_cast<int>(y)),
                 CSize(static_cast<int>(width), static_cast<int>(height)));
}

std::string ReadColorProfile(size_t monitor) {
    std::string profile;
    if (!OwnConnection()) return profile;
    // Monitor 0 has no suffix: it gives "_ICC_PROFILE", and monitor 1 gives "_ICC_PROFILE_1".
    const std::string name = "_ICC_PROFILE" + (monitor ? "_" + std::to_string(monitor) : std::string());
    ReadProperty(DefaultRootWindow(OwnConnection()), ToAtom(name.c_str()), profile);
    return profile;
}

std::string GetExportedName(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    if (!shown) return {};
    char name[32];
    // The id is written in hexadecimal: 0x2a00007 becomes "x11:2a00007". Even 16 digits fit into
    // the buffer.
    std::snprintf(name, sizeof(name), "x11:%lx", shown.id);
    return name;
}

}  // namespace TmsDisplay
