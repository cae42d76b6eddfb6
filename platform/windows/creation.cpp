// Creating and destroying windows, and changing their parent.
#include "platform/windows/classes.h"
#include "platform/windows/desktop.h"
#include "platform/windows/immortal.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/messages.h"
#include "platform/windows/painting-internal.h"
#include "platform/windows/system.h"

namespace TmsWindows {
namespace {

WindowCreatedObserver createdObserver = nullptr;
constinit Immortal<std::vector<WindowDestroyedObserver>> destroyedObservers;

constexpr DWORD errorNoClass = 1407, errorChildWithoutParent = 1406, errorInvalidWindow = 1400,
                errorOtherThread = 1408;

HWND Refuse(DWORD error) {
    SetLastError(error);
    return nullptr;
}

// Replaces CW_USEDEFAULT: top-level windows get three quarters of the width and height of the work area, and
// are cascaded.
void ChooseDefaults(CREATESTRUCTW& create, bool topLevel) {
    // Only x and cx are tested: if x is CW_USEDEFAULT, the y that was passed is ignored as well,
    // and likewise cy with cx.
    const bool placed = create.x != CW_USEDEFAULT, sized = create.cx != CW_USEDEFAULT;
    if (placed && sized) return;
    MONITORINFO info;
    if (topLevel) GetMonitorInfoW(MonitorFromPoint({0, 0}, MONITOR_DEFAULTTOPRIMARY), &info);
    static int cascade = 0;
    // The offsets run 0, 26, 52 up to 182 and then start at 0 again. Only top-level windows
    // without a given place advance the counter.
    const int step = topLevel && !placed ? 26 * (cascade++ % 8) : 0;
    if (!placed) {
        create.x = info.rcWork.left + step;
        create.y = info.rcWork.top + step;
    }
    if (!sized) {
        create.cx = (info.rcWork.right - info.rcWork.left) * 3 / 4;
        create.cy = (info.rcWork.bottom - info.rcWork.top) * 3 / 4;
    }
}

// Destroys a window without sending WM_DESTROY: DestroyWindow has sent that before, and a window that was
// refused at WM_NCCREATE does not get it.
void DestroyNow(HWND window) {
    Window* w = Find(window);
    if (!w) return;
    w->destroying = true;
    // Children go first, each with its own subtree. The window is looked up again after each one,
    // because a handler of WM_NCDESTROY may have destroyed it and left `w` dangling.
    while (w && w->top) {
        DestroyNow(w->top->handle);
        w = Find(window);
    }
    if (!w) return;
    // The last message that the window gets here. It is still registered and linked at this point,
    // so its handler can use the handle.
    SendMessageW(window, WM_NCDESTROY);
    if (!(w = Find(window))) return;
    while (w->top) DestroyNow(w->top->handle);  // children that handlers have created meanwhile

    // If the parent is being destroyed, too, the area under this window is not invalidated here, but together
    // with the area of the parent.
    const Picture before(*w, w->parent->destroying ? SWP_NOREDRAW : 0);
    // Remembered now because the record is freed before the menus are destroyed.
    const HMENU menus[] = {w->extras ? w->extras->menu : nullptr,
                           w->extras ? w->extras->systemMenu : nullptr};
    KillTimers(*w);
    StopLeaveTracking(window);
    DestroyCaretOf(window);
    if (GetFocus() == window) MoveFocus(nullptr);  // handlers may have focused the window meanwhile
    if (GetCapture() == window) ReleaseCapture();
    if (IsTopLevel(*w)) RemoveFromDisplay(window);
    // Owned windows that still exist lose their owner, so that no `owner` pointer refers to the
    // freed record.
    for (Window* n = Desktop().top; n; n = n->below)
        if (n->owner == w) n->owner = nullptr;
    // The visible state and the screen area are read before the style bit is cleared and the
    // window is unlinked.
    if (IsShown(*w)) OnWindowsChangedAt(ScreenRect(*w));
    w->style &= ~WS_VISIBLE;
    before.Update(*w);
    Unlink(*w);
    FreeWindow(w);
    for (HMENU menu : menus) DestroyMenu(menu);
    // Runs over a copy, so an observer may register another one without disturbing the loop. The
    // handle already belongs to no window and serves only as a key.
    for (WindowDestroyedObserver observer : std::vector(*destroyedObservers)) observer(window);
}

// Sends WM_DESTROY from the top down, while the whole tree still exists. `destroySent` makes sure
// that a window gets it once, even if a handler destroys a child on its own.
void SendDestroy(HWND window) {
    Window* w = Find(window);
    if (!w || w->destroySent) return;
    w->destroying = w->destroySent = true;
    SendMessageW(window, WM_DESTROY);
    if ((w = Find(window)))
        for (HWND child : Children(*w)) SendDestroy(child);
}

}  // namespace

void SetWindowCreatedObserver(WindowCreatedObserver observer) { createdObserver = observer; }
void AddWindowDestroyedObserver(WindowDestroyedObserver observer) { destroyedObservers->push_back(observer); }

}  // namespace TmsWindows

using namespace TmsWindows;

// Checks all arguments before it allocates anything, then links the window into the tree and sends
// WM_NCCREATE, WM_CREATE, the size and the move. Each of these messages can destroy the window, so
// the record is looked up again by handle before it is used further, and null is returned if it is
// gone.
HWND CreateWindowExW(DWORD exStyle, const wchar_t* className, const wchar_t* text, DWORD style, int x, int y,
                     int width, int height, HWND parentHandle, HMENU menuOrId, HINSTANCE instance,
                     void* parameter) {
    if (!ClaimWindowThread()) return Refuse(errorOtherThread);
    const std::shared_ptr<WindowClass> windowClass = FindClass(className);
    if (!windowClass) return Refuse(errorNoClass);
    const bool isChild = style & WS_CHILD, messageOnly = parentHandle == HWND_MESSAGE;
    Window* parent = messageOnly ? &MessageRoot() : Find(parentHandle);
    if (!parent && parentHandle) return Refuse(errorInvalidWindow);
    if (isChild && !parent) return Refuse(errorChildWithoutParent);

    CREATESTRUCTW create{.lpCreateParams = parameter,
                         .hInstance = instance,
                         .hMenu = menuOrId,
                         .hwndParent = parentHandle,
                         .cy = height,
                         .cx = width,
                         .y = y,
                         .x = x,
                         .style = static_cast<LONG>(style),
                         .lpszName = text,
                         .lpszClass = windowClass->name.c_str(),
                         .dwExStyle = exStyle};
    ChooseDefaults(create, !isChild && !messageOnly);

    Window* w = NewWindow();
    if (!w) return nullptr;
    // The handle stays usable as a key after messages have been sent; the pointer may not.
    const HWND window = w->handle;
    w->windowClass = windowClass;
    w->procedure = windowClass->procedure;
    w->instance = instance;
    w->style = style & ~(WS_VISIBLE | WS_MINIMIZE | WS_MAXIMIZE);  // these are set by ShowWindow below
    w->exStyle = exStyle;
    // A negative size counts as 0: x = 10 with cx = -5 gives left = right = 10.
    w->rect = w->normal = {create.x, create.y, create.x + std::max(create.cx, 0),
                           create.y + std::max(create.cy, 0)};
    // Provisional: until WM_NCCREATE has been answered, the client area is the whole window.
    // CalculateClient then sets the real one.
    w->client = {0, 0, w->Width(), w->Height()};
    if (text) w->text = text;
    if (windowClass->windowExtra)
        w->Extras().extraBytes.resize(static_cast<size_t>(windowClass->windowExtra));
    if (isChild || messageOnly) {
        // The same argument is an identifier for children and a menu for top-level windows.
        w->id = reinterpret_cast<LONG_PTR>(menuOrId);
        Link(*w, *parent, parent->bottom);  // a new child is the last one in the tab order
    } else {
        // The owner is the top-level window around the given parent, so a dialog opened from a
        // button is owned by the button's main window. A parent that has no parent itself does not
        // become an owner.
        if (parent && parent->parent) w->owner = &TopLevel(*parent);
        if (menuOrId) w->Extras().menu = menuOrId;
        Link(*w, Desktop(), nullptr);
        OnTopLevelCreated(*w);
        PlaceOnTop(*w);
        OpenBroadcastSocket();
    }

    // Called before the first message, so the observer knows the window by the time its procedure
    // runs.
    if (createdObserver) createdObserver(window, create);
    if (!SendMessageW(window, WM_NCCREATE, 0, reinterpret_cast<LPARAM>(&create))) {
        DestroyNow(window);
        return nullptr;
    }
    if (!(w = Find(window))) return nullptr;
    CalculateClient(window, w->rect, nullptr);
    const bool failed = SendMessageW(window, WM_CREATE, 0, reinterpret_cast<LPARAM>(&create)) == -1;
    // Unlike a refusal at WM_NCCREATE, this takes the full way, and the window gets WM_DESTROY.
    // The lookup below then fails and null is returned.
    if (failed) DestroyWindow(window);
    if (!(w = Find(window))) return nullptr;
    SendSize(window);
    SendMove(window);
    // Tests the `style` argument, because these bits were left out of `w->style`. If both are
    // given, maximizing wins over minimizing.
    if (style & (WS_VISIBLE | WS_MINIMIZE | WS_MAXIMIZE) && IsWindow(window))
        ShowWindow(window, style & WS_MAXIMIZE   ? SW_MAXIMIZE
                           : style & WS_MINIMIZE ? SW_SHOWMINIMIZED
                                                 : SW_SHOW);
    return IsWindow(window) ? window : nullptr;
}

// Refuses calls from another thread, windows without a parent, and windows whose destruction has
// already begun. The last makes it harmless for a handler to destroy the same window again.
BOOL DestroyWindow(HWND window) {
    Window* w = OnWindowThread() ? Find(window) : nullptr;
    if (!w || !w->parent || w->destroying) return FALSE;
    w->destroying = true;
    // Owned windows are destroyed first, while their owner still exists. Each handle is looked up
    // again, since destroying one window may take others with it.
    for (HWND other : TopLevelWindows()) {
        const Window* n = Find(other);
        if (n && n->owner && n->owner->handle == window) DestroyWindow(other);
    }
    // Takes capture and focus away while the children still exist: handlers that commit or cancel something
    // may need the children.
    if ((w = Find(window))) ReleaseCaptureWithin(*w);
    if ((w = Find(window))) GetActiveWindow() == window ? ActivateSuccessor(window) : MoveFocusOutOf(*w);
    // Two passes. For a parent P with a child C, the order is WM_DESTROY to P, then to C, then
    // WM_NCDESTROY to C, then to P.
    SendDestroy(window);
    DestroyNow(window);
    return TRUE;
}

HWND SetParent(HWND window, HWND parentHandle) {
    Window* w = Find(window);
    Window* parent = parentHandle == HWND_MESSAGE ? &MessageRoot()
                     : parentHandle               ? Find(parentHandle)
                                                  : &Desktop();
    // Refusing a new parent at or below the window itself keeps the tree free of cycles.
    if (!w || !w->parent || !parent || IsSameOrBelow(parent, w)) return nullptr;
    // Both are read before the move, which changes the parent and may change the focus.
    const HWND old = w->parent->handle, focus = GetFocus();
    if (parent == w->parent) return old;

    const bool wasTopLevel = IsTopLevel(*w);
    {
        // Records the state before the window leaves its old place, so that Update can compare it
        // with the new place.
        Picture before(*w, SWP_NOCOPYBITS);
        Unlink(*w);
        Link(*w, *parent, nullptr);
        // Ownership belongs to top-level windows; one that moves under another parent gives it up.
        if (wasTopLevel) w->owner = nullptr;
        if (IsTopLevel(*w)) PlaceOnTop(*w);
        before.Update(*w);
        if (IsShown(*w)) OnWindowsChangedAt(ScreenRect(*w));
    }
    if (wasTopLevel) {
        // As a child, the window no longer has a surface or a display window of its own.
        w->surface.reset();
        RemoveFromDisplay(window);
    }
    if (IsTopLevel(*w)) UpdateOnDisplay(*w);
    // The active window has become a child, so activation passes to the top-level window around
    // it. Activating may move the focus, hence it is put back.
    if (GetActiveWindow() == window && !IsTopLevel(*w)) {
        ActivateTopLevel(TopLevel(*w).handle, false);
        SetFocus(focus);
    }
    return old;
}
