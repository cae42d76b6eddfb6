// The queue of raw events, and the handling of those that are not about mouse and keys.
#include "platform/windows/desktop-settings.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/last-input.h"

#include "platform/windows/desktop.h"
#include "platform/windows/display-link.h"
#include "platform/windows/immortal.h"
#include "platform/windows/input.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/reset.h"

#include <algorithm>
#include <array>

namespace TmsWindows {
namespace {

struct Entry {
    DisplayEvent event;
    // Identifies the entry. Its index may change whenever a handler is called, because the handler may
    // retrieve events, too.
    uint64_t number = 0;
};
constinit Immortal<std::vector<Entry>> entryStore;
constinit std::vector<Entry>& entries = *entryStore;
uint64_t latestNumber = 0;
// The numbers of queued events increase in steps of this size. The numbers in between are for the mouse
// events that replace an event of a pen or finger.
constexpr uint64_t numberStep = 8;
bool windowsChangedAtPointer = false;  // a window appeared, moved or vanished under a resting pointer
bool pointerAbsent = false;
std::array<bool, 256> pressed = {};  // as of now, not of the message being handled
PenState latestPen{.isInRange = false};
int64_t latestPenTime = 0;
std::vector<int> ignoredPresses;  // mouse buttons whose press was ignored
void (*clipboardObserver)() = nullptr;
DragObserver dragObserver = nullptr;

bool isClosing = false;  // a close request of the desktop is being handled
std::vector<HWND> waitingToClose;

int64_t lastInput = 0;

bool IsKeyEvent(const DisplayEvent& e) {
    return e.type == DisplayEvent::KeyDown || e.type == DisplayEvent::KeyUp || e.type == DisplayEvent::Text;
}
bool IsMouseEvent(const DisplayEvent& e) {
    return e.type == DisplayEvent::PointerMove || e.type == DisplayEvent::ButtonDown ||
           e.type == DisplayEvent::ButtonUp || e.type == DisplayEvent::Wheel;
}
// Events of pens and fingers are queued as they are. Mouse events are made from them when they are retrieved.
bool IsPenOrFinger(const DisplayEvent& e) {
    return e.type == DisplayEvent::Pen || e.type == DisplayEvent::Touch || e.type == DisplayEvent::Pinch;
}

void RecordState(const DisplayEvent& event) {
    if (IsMouseEvent(event)) pointerAbsent = false;
    // If the event names a window, the pointer has left that window, but may be in another one of ours.
    if (event.type == DisplayEvent::PointerLeave) pointerAbsent = !event.surface;
    if (event.type == DisplayEvent::KeyDown || event.type == DisplayEvent::KeyUp)
        pressed[static_cast<size_t>(event.key & 0xFF)] = event.type == DisplayEvent::KeyDown;
    constexpr int buttons[] = {0, VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};
    if ((event.type == DisplayEvent::ButtonDown || event.type == DisplayEvent::ButtonUp) && event.button <= 3)
        pressed[static_cast<size_t>(buttons[event.button])] = event.type == DisplayEvent::ButtonDown;
}

bool IsPressed(int key) {
    const auto isPressed = [](int each) { return pressed[static_cast<size_t>(each & 0xFF)]; };
    return isPressed(key) || IsEitherDown(key, isPressed);
}

// Whether to ignore the event: while the user draws with a pen, the hand rests on the screen, and may touch
// the mouse.
bool IsIgnoredBesidePen(const DisplayEvent& event) {
    constexpr int still = 2000;  // milliseconds; a pen that reports nothing for so long is not held
    const bool isHeld = latestPen.isInRange && Now() < latestPenTime + still;
    const bool isPressed = isHeld && latestPen.buttons;
    switch (event.type) {
        case DisplayEvent::Touch:  // if the first event of a finger is ignored, the others have no effect
            return event.phase == PointerPhase::Begin && isHeld;
        case DisplayEvent::PointerMove:
            return isPressed;
        case DisplayEvent::ButtonDown:
            if (isPressed) ignoredPresses.push_back(event.button);
            return isPressed;
        case DisplayEvent::ButtonUp:
            // Ignores the release of a button whose press was ignored. Also ignores the release of the left
            // mouse button while the pen is pressed, because EndOtherPress releases this button at the press
            // of the pen.
            return std::erase(ignoredPresses, event.button) || (isPressed && event.button == 1);
        default:
            return false;
    }
}

void QueueEvent(DisplayEvent&& event) {
    // Consecutive moves are merged.
    if (event.type == DisplayEvent::PointerMove && !entries.empty() &&
        entries.back().event.type == DisplayEvent::PointerMove)
        entries.pop_back();
    RecordState(event);
    entries.push_back({std::move(event), latestNumber += numberStep});
}

void RepeatPointerMove() {
    if (!std::exchange(windowsChangedAtPointer, false) || pointerAbsent) return;
    for (const Entry& entry : entries)
        if (entry.event.type == DisplayEvent::PointerMove) return;
    const POINT p = PointerPoint();
    if (MonitorFromPoint(p, MONITOR_DEFAULTTONULL))
        QueueEvent({.type = DisplayEvent::PointerMove, .point = p, .time = static_cast<uint64_t>(Now())});
}

void EndSession(bool canAsk) {
    SetCausedByUser(false);
    const std::vector<HWND> windows = TopLevelWindows();
    bool agreed = true;
    for (HWND window : windows)
        if (canAsk && agreed && IsWindow(window)) agreed = SendMessageW(window, WM_QUERYENDSESSION) != 0;
    for (HWND window : windows) SendMessageW(window, WM_ENDSESSION, agreed);
    if (agreed) PostQuitMessage(0);
}

// Applies what the desktop's window manager did to one of our windows.
void OnMoved(HWND window, const DisplayEvent& event) {
    const CRect& rect = event.rect;
    const std::optional<bool> isMaximized = event.isMaximized;
    RECT now;
    if (Window* const w = Find(window)) w->isSizeForced = event.isSizeForced;
    if (isMaximized && *isMaximized != !!IsZoomed(window)) {
        ShowWindow(window, *isMaximized ? SW_MAXIMIZE : SW_RESTORE);
        if (*isMaximized || rect.IsRectEmpty()) return;
    }
    if (!GetWindowRect(window, &now) || rect == now || IsIconic(window)) return;
    SetWindowPos(window, nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE);
    // WM_EXITSIZEMOVE lets the program save the new place. The message is not sent here while a window has
    // the capture: the user may still be dragging, and the end of the drag sends the message.
    if (event.isUnrequested && !GetCapture()) SendMessageW(window, WM_EXITSIZEMOVE);
}

// Guesses whether the user has activated the window with the mouse: by a click, or on some desktops by moving
// the pointer into the window. The click may not have been reported yet, so the mouse is assumed if the
// pointer is in the window. But if Alt or Super is pressed, the user has switched to the window by keys.
bool IsChosenByMouse(HWND window) {
    return !pointerAbsent && !IsDown(VK_MENU) && !IsDown(VK_LWIN) && !IsDown(VK_RWIN) &&
           GetAncestor(WindowFromPoint(PointerPoint()), GA_ROOT) == window;
}

// At the end of the session, desktops ask all windows to close at once. While the first window shows a
// question, the requests to the others wait. They are dropped if the first window stays open: then the user
// has cancelled. Requests to panels are not kept, because panels close with their frame.
void OnCloseRequest(HWND window) {
    FinishComposition();  // a closing dialog writes or discards the typed text
    // With Alt pressed, the request comes from Alt+F4. Otherwise the desktop may be closing all windows.
    SetCausedByUser(IsPressed(VK_MENU));
    if (!IsWindowEnabled(window)) {
        const Window* const w = isClosing ? Find(window) : nullptr;
        if (w && !IsToolWindow(*w)) waitingToClose.push_back(window);
        return;
    }
    const bool wasClosing = std::exchange(isClosing, true);
    SendMessageW(window, WM_SYSCOMMAND, SC_CLOSE);
    isClosing = wasClosing;
    if (wasClosing) return;  // an outer call is still running, and handles `waitingToClose`
    for (const HWND each : std::exchange(waitingToClose, {}))
        if (const Window* const w = IsWindow(window) ? nullptr : Find(each))
            QueueEvent({.type = DisplayEvent::CloseRequest, .surface = SurfaceId(*w)});
}

void SetHiddenByDesktop(HWND window, bool isAway, bool withPanels = false) {
    Window* const w = Find(window);
    if (!w) return;
    if (std::exchange(w->hiddenByDesktop, isAway) != isAway) ++arrangementVersion;
    if (std::exchange(w->hidesPanels, withPanels) && !withPanels && !w->Has(WS_MINIMIZE))
        ShowOwned(window, true);
}

void OnExposed(HWND window) {
    SetHiddenByDesktop(window, false);
    Window* w = Find(window);
    if (!w || !w->surface) return;
    w->surface->dirty.setRect(SkIRect::MakeWH(w->Width(), w->Height()));
    ShowPixels(*w);
}

void Handle(const DisplayEvent& event) {
    const HWND window = WindowOfSurface(event.surface);
    switch (event.type) {
        case DisplayEvent::PointerLeave:
            OnPointerLeft();
            break;
        case DisplayEvent::Activate:
            // An active window is visible, even if the desktop has not reported this yet.
            SetHiddenByDesktop(window, false);
            SetApplicationActive(true, window, IsChosenByMouse(window));
            break;
        case DisplayEvent::Deactivate:
            SetApplicationActive(false, nullptr);
            break;
        case DisplayEvent::PressElsewhere:
            ReactivateToClosePopups();
            break;
        case DisplayEvent::CloseRequest:
            OnCloseRequest(event.mayMeanDialog && !IsWindowEnabled(window) ? GetLastActivePopup(window)
                                                                           : window);
            break;
        case DisplayEvent::Moved:
            OnMoved(window, event);
            break;
        case DisplayEvent::Exposed:
            OnExposed(window);
            break;
        case DisplayEvent::Hidden:
            SetHiddenByDesktop(window, true, event.withPanels);
            break;
        case DisplayEvent::MonitorsChanged:
            SendMessageW(HWND_BROADCAST, WM_DISPLAYCHANGE, 32,
                         MAKELPARAM(static_cast<UINT>(GetSystemMetrics(SM_CXSCREEN)),
                                    static_cast<UINT>(GetSystemMetrics(SM_CYSCREEN))));
            break;
        case DisplayEvent::Composing:
            OnComposing(event);
            break;
        case DisplayEvent::KeyboardChanged:
            OnKeyboardChanged();
            break;
        case DisplayEvent::ClipboardChanged:
            if (clipboardObserver)
                TmsPlatform::CallProgram(L"An observer of the clipboard", clipboardObserver);
            break;
        case DisplayEvent::DragOver:
        case DisplayEvent::DragLeave:
        case DisplayEvent::Dropped:
            if (dragObserver) TmsPlatform::CallProgram(L"An observer of drags", [&] { dragObserver(event); });
            break;
        case DisplayEvent::Quit:
        case DisplayEvent::Lost:
            EndSession(event.type == DisplayEvent::Quit);
            break;
        default:
            break;
    }
}

size_t IndexOf(uint64_t number) {
    size_t i = 0;
    while (i < entries.size() && entries[i].number != number) ++i;
    return i;
}

void Remove(uint64_t number) {
    const size_t i = IndexOf(number);
    if (i < entries.size()) entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(i));
}

// Sends the event of a pen or finger to its window. The mouse events that are made from it replace it in the
// queue.
void SendPointerEvent(uint64_t number, const DisplayEvent& event) {
    Remove(number);
    MouseEvents made;
    if (event.type == DisplayEvent::Pinch)
        SendPinchEvent(event);
    else
        made = event.type == DisplayEvent::Pen ? SendPenEvent(event) : SendTouchEvent(event);
    auto place = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.number > number; });
    for (DisplayEvent& mouse : made) {
        RecordState(mouse);
        place = entries.insert(place, {std::move(mouse), ++number}) + 1;
    }
}

// Lets a slow program skip outdated mouse moves. To be called for a mouse move, the entry at index `i`. If
// the next entry is a move of a pen or finger, sends that first and returns true. If this creates a newer
// mouse move, removes the one at `i`.
bool MergeNextMove(size_t i) {
    if (i + 1 >= entries.size() || !IsPlainMove(entries[i + 1].event)) return false;
    const uint64_t number = entries[i].number;
    const Entry next = entries[i + 1];
    SendPointerEvent(next.number, next.event);
    const size_t former = IndexOf(number);
    if (former + 1 < entries.size() && entries[former + 1].event.type == DisplayEvent::PointerMove)
        Remove(number);
    return true;
}

// Whether an unfinished composition is accepted before this event is handled, because a control may then
// write, change or discard the typed text.
bool EndsComposition(const DisplayEvent& event) {
    if (event.type == DisplayEvent::Wheel) {
        const HWND focus = GetFocus(), turned = WindowFromPoint(event.point);
        return turned == focus || turned == GetParent(focus);  // may change the number in the field
    }
    const int key = event.key;
    const bool isModifier =
        (key >= VK_SHIFT && key <= VK_MENU) || (key >= VK_LSHIFT && key <= VK_RMENU) || key == VK_CAPITAL;
    // Keys that the input method itself uses are not reported.
    return event.type == DisplayEvent::ButtonDown || (event.type == DisplayEvent::KeyDown && !isModifier);
}

// Removes the first character of a text event, or the whole event if that is its only character. Each
// character becomes a separate message.
void RemoveCharacter(uint64_t number) {
    const size_t i = IndexOf(number);
    if (i < entries.size() && entries[i].event.text.size() > 1)
        entries[i].event.text.erase(0, 1);
    else
        Remove(number);
}

}  // namespace

std::wstring TakeComposedText(std::wstring text) {
    PollDisplay();
    const auto isComposing = [](const Entry& entry) { return entry.event.type == DisplayEvent::Composing; };
    auto next = entries.begin();
    while ((next = std::find_if(next, entries.end(), isComposing)) != entries.end()) {
        text = next->event.text;
        next = entries.erase(next);
        if (!text.empty()) continue;
        // The composition has ended. The final text follows, unless the user has cancelled the composition.
        if (next != entries.end() && next->event.type == DisplayEvent::Text) {
            text = next->event.text;
            entries.erase(next);
        }
        break;
    }
    return text;
}

void QueueMouseEvents(MouseEvents events) {
    for (DisplayEvent& event : events) QueueEvent(std::move(event));
}

void SetClipboardObserver(void (*observer)()) { clipboardObserver = observer; }
void SetDragObserver(DragObserver observer) { dragObserver = observer; }

void PollDisplay() {
    IDisplay& display = IDisplay::Get();
    for (DisplayEvent event; display.NextEvent(event);) {
        if (IsKeyEvent(event) || IsMouseEvent(event) || IsPenOrFinger(event)) lastInput = Now();
        if (event.type == DisplayEvent::Pen) {
            latestPen = *event.pen;
            latestPenTime = Now();
        }
        if (!IsIgnoredBesidePen(event)) QueueEvent(std::move(event));
    }
    PollDesktopSettings();
}

bool IsPointerAbsent() { return pointerAbsent; }

int64_t GetLastInputTime() { return lastInput; }
int64_t GetTimeSinceInput() { return Now() - lastInput; }

void DiscardActivationEvents(const Window& w) {
    PollDisplay();
    std::erase_if(entries, [surface = SurfaceId(w)](const Entry& entry) {
        return entry.event.type == DisplayEvent::Activate && entry.event.surface == surface;
    });
}

void OnWindowsChangedAt(const RECT& changed) {
    const POINT p = PointerPoint();
    if (PtInRect(&changed, p)) windowsChangedAtPointer = true;
}

Taken TakeInput(MSG* message, const Filter& filter, bool remove) {
    RepeatPointerMove();
    for (size_t i = 0; i < entries.size();) {
        const DisplayEvent event = entries[i].event;
        const uint64_t number = entries[i].number;
        const bool isKey = IsKeyEvent(event), isRaw = IsPenOrFinger(event);
        if (!isKey && !isRaw && !IsMouseEvent(event)) {
            // If the filter has left earlier input in the queue, this event stays there, too. Otherwise the
            // event would be handled before that input.
            if (i > 0 && !filter.TakesAll()) {
                ++i;
                continue;
            }
            Remove(number);
            Handle(event);
            return Taken::Swallowed;
        }
        const bool wanted = isKey ? filter.TakesAnyOf(WM_KEYFIRST, WM_KEYLAST)
                                  : filter.TakesAnyOf(WM_MOUSEFIRST, WM_MOUSELAST) ||
                                        filter.TakesAnyOf(WM_NCMOUSEMOVE, WM_NCMBUTTONDBLCLK);
        if (!wanted) {
            ++i;
            continue;
        }
        if (!isKey && event.surface) pointedSurface = event.surface;
        if (isRaw) {
            SendPointerEvent(number, event);
            return Taken::Swallowed;
        }
        if (event.type == DisplayEvent::PointerMove && MergeNextMove(i)) return Taken::Swallowed;
        if (!GetComposition().text.empty() && EndsComposition(event)) FinishComposition();
        int hitCode = HTNOWHERE;
        const bool hasTarget =
            isKey ? MakeKeyMessage(event, message) : MakeMouseMessage(event, message, &hitCode);
        if (i >= entries.size() || entries[i].number != number) {  // a handler has changed the queue
            i = 0;
            continue;
        }
        if (hasTarget && (!filter.TakesMessage(message->message) || !filter.TakesWindow(message->hwnd))) {
            ++i;
            continue;
        }
        if (hasTarget && !remove) return Taken::Message;
        event.type == DisplayEvent::Text ? RemoveCharacter(number) : Remove(number);
        SetCausedByUser(true);
        const bool accepted = isKey ? AcceptKey(event, message) : AcceptMouse(event, message, hitCode);
        return accepted ? Taken::Message : Taken::Swallowed;
    }
    return Taken::Nothing;
}

void ResetInput() {
    entries.clear();
    lastInput = 0;
    windowsChangedAtPointer = pointerAbsent = false;
    pressed = {};
    latestPen = {.isInRange = false};
    ignoredPresses.clear();
    waitingToClose.clear();
}

}  // namespace TmsWindows

using namespace TmsWindows;

SHORT GetAsyncKeyState(int key) {
    PollDisplay();
    return static_cast<SHORT>(IsPressed(key) ? 0x8000 : 0);
}

UINT SendInput(UINT count, INPUT* inputs, int size) {
    if (!inputs || size != static_cast<int>(sizeof(INPUT))) return 0;
    PollDisplay();  // earlier input of the user comes first
    const auto time = static_cast<uint64_t>(Now());
    for (UINT i = 0; i < count; ++i) {
        const KEYBDINPUT& key = inputs[i].ki;
        const bool up = key.dwFlags & KEYEVENTF_KEYUP;
        if (key.dwFlags & KEYEVENTF_UNICODE) {  // a character has no release
            if (!up)
                QueueEvent(
                    {.type = DisplayEvent::Text, .text = {static_cast<wchar_t>(key.wScan)}, .time = time});
            continue;
        }
        const wchar_t c = CharacterOfKey(key.wVk, IsPressed(VK_SHIFT));
        QueueEvent({.type = up ? DisplayEvent::KeyUp : DisplayEvent::KeyDown,
                    .key = key.wVk,
                    .scanCode = key.wScan,
                    .text = c && !up ? std::wstring{c} : std::wstring(),
                    .time = time});
    }
    return count;
}
