// Parents, children and owners of windows, and the data of a window.
#include "platform/kernel/process.h"
#include "platform/windows/classes.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

#include <algorithm>
#include <cstring>

namespace TmsWindows {

// Keeps the windows in a tree and answers questions about it. Siblings form a list from front to
// back, joined by `above` and `below`, with its ends in the parent's `top` and `bottom`; Link and
// Unlink maintain it. Climbing stops at the window whose parent has no parent itself, so a root
// yields itself. The public functions look handles up with Find and get null, zero or FALSE for
// unknown ones. Enumerations run over copied handles, and style changes look the window up again,
// because the code they call may destroy windows.
Window& TopLevel(Window& w) {
    Window* n = &w;
    while (n->parent && n->parent->parent) n = n->parent;
    return *n;
}

// Climbs from `w` until it meets `ancestor` or runs out of parents. Null for either argument gives
// false.
bool IsSameOrBelow(const Window* w, const Window* ancestor) {
    while (w && w != ancestor) w = w->parent;
    return w && ancestor;
}

// The climb reaches null only if each window on the way, the root included, has WS_VISIBLE. A
// window with the style inside a hidden parent is therefore not shown.
bool IsShown(const Window& w) {
    const Window* n = &w;
    while (n && n->Has(WS_VISIBLE)) n = n->parent;
    return !n;
}

// Rises with each link, unlink and style change made here. Whoever keeps a result derived from the
// tree can compare numbers to see whether it is out of date.
uint64_t arrangementVersion = 1;

// Puts `w` directly behind `above`, or in front of all siblings if `above` is null. `above` must
// be a child of `parent`, and `w` must not be linked, since its former neighbours are not updated.
// With children A and B, linking C with `above` = A gives A, C, B.
void Link(Window& w, Window& parent, Window* above) {
    ++arrangementVersion;
    w.parent = &parent;
    w.above = above;
    // Must be read before the next statement overwrites the same pointer with `w`.
    w.below = above ? above->below : parent.top;
    (above ? above->below : parent.top) = &w;
    (w.below ? w.below->above : parent.bottom) = &w;
}

// Closes the gap between the neighbours, or moves the end of the parent's list if there is no
// neighbour on that side. `parent` stays set, so the window still knows where it was.
void Unlink(Window& w) {
    ++arrangementVersion;
    (w.above ? w.above->below : w.parent->top) = w.below;
    (w.below ? w.below->above : w.parent->bottom) = w.above;
    w.above = w.below = nullptr;
}

// Lists direct children from front to back. As these are handles and not pointers, the caller may
// destroy windows while going through them.
std::vector<HWND> Children(const Window& w) {
    std::vector<HWND> children;
    for (const Window* child = w.top; child; child = child->below) children.push_back(child->handle);
    return children;
}
std::vector<HWND> TopLevelWindows() { return Children(Desktop()); }

// `size` counts the terminating zero, and the result does not: "Hello" with size 4 gives "Hel" and
// 3. With size 1 only the zero is written.
int CopyText(std::wstring_view text, wchar_t* buffer, int size) {
    if (!buffer || size <= 0) return 0;
    const size_t length = std::min(text.size(), static_cast<size_t>(size) - 1);
    std::copy_n(text.data(), length, buffer);
    buffer[length] = 0;
    return static_cast<int>(length);
}

namespace {

HWND HandleOf(const Window* w) { return w ? w->handle : nullptr; }

// Alternates between climbing to the top-level window and stepping to its owner. The loop ends
// only because owners form no cycle, which is why SetOwner refuses one.
const Window* RootOwner(const Window* w) {
    for (;;) {
        const Window& top = TopLevel(const_cast<Window&>(*w));
        if (!top.owner) return &top;
        w = top.owner;
    }
}

// A callback may destroy windows that are still on the list, so each handle is checked just before
// its turn. An empty list counts as success.
BOOL Enumerate(const std::vector<HWND>& windows, WNDENUMPROC function, LPARAM parameter) {
    for (HWND window : windows)
        if (IsWindow(window) && !function(window, parameter)) return FALSE;
    return TRUE;
}

// Each child comes directly before its own descendants, and siblings go from front to back.
void Collect(const Window& w, std::vector<HWND>& all) {
    for (const Window* child = w.top; child; child = child->below) {
        all.push_back(child->handle);
        Collect(*child, all);
    }
}

}  // namespace
}  // namespace TmsWindows

using namespace TmsWindows;

HWND GetParent(HWND window) {
    const Window* w = Find(window);
    if (!w || !w->parent) return nullptr;
    // Top-level and message-only windows report their owner, which may be null, and not the root
    // they hang on.
    return IsTopLevel(*w) || w->parent == &MessageRoot() ? HandleOf(w->owner) : w->parent->handle;
}

HWND GetAncestor(HWND window, UINT which) {
    Window* w = Find(window);
    if (!w || !w->parent) return nullptr;
    // Unlike GetParent, this gives the real parent in the tree, so a top-level window yields the
    // desktop and not its owner.
    if (which == GA_PARENT) return w->parent->handle;
    if (which == GA_ROOT) return TopLevel(*w).handle;
    return which == GA_ROOTOWNER ? RootOwner(w)->handle : nullptr;
}

HWND GetWindow(HWND window, UINT which) {
    const Window* w = Find(window);
    if (!w) return nullptr;
    switch (which) {
        case GW_HWNDFIRST:
            return w->parent ? HandleOf(w->parent->top) : nullptr;
        case GW_HWNDLAST:
            return w->parent ? HandleOf(w->parent->bottom) : nullptr;
        // "Next" means further to the back.
        case GW_HWNDNEXT:
            return HandleOf(w->below);
        case GW_HWNDPREV:
            return HandleOf(w->above);
        case GW_OWNER:
            return HandleOf(w->owner);
        case GW_CHILD:
            return HandleOf(w->top);
        default:
            return nullptr;
    }
}

HWND GetTopWindow(HWND parent) {
    const Window* w = parent ? Find(parent) : &Desktop();
    return w ? HandleOf(w->top) : nullptr;
}

HWND GetDesktopWindow() { return Desktop().handle; }

// Any depth counts, but a window is not its own child. Owned windows do not count, since only
// parents are followed.
BOOL IsChild(HWND parent, HWND window) {
    const Window *p = Find(parent), *w = Find(window);
    return p && w && p != w && IsSameOrBelow(w->parent, p);
}

// Searches direct children only. If several share the id, the one in front wins.
HWND GetDlgItem(HWND parent, int id) {
    const Window* w = Find(parent);
    if (!w) return nullptr;
    const Window* child = w->top;
    while (child && static_cast<int>(child->id) != id) child = child->below;
    return HandleOf(child);
}

int GetDlgCtrlID(HWND window) {
    const Window* w = Find(window);
    return w ? static_cast<int>(w->id) : 0;
}

BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC function, LPARAM parameter) {
    // All windows belong to one thread, so there is nothing to list for any other.
    if (!function || thread != WindowThread()) return FALSE;
    return Enumerate(TopLevelWindows(), function, parameter);
}

BOOL EnumWindows(WNDENUMPROC function, LPARAM parameter) {
    return function && Enumerate(TopLevelWindows(), function, parameter);
}

BOOL EnumChildWindows(HWND parent, WNDENUMPROC function, LPARAM parameter) {
    const Window* w = parent ? Find(parent) : &Desktop();
    if (!w || !function) return FALSE;
    std::vector<HWND> all;
    // The list is complete before the first callback, so windows created during the enumeration
    // are not visited.
    Collect(*w, all);
    return Enumerate(all, function, parameter);
}

HWND FindWindowW(const wchar_t* className, const wchar_t* text) {
    const std::shared_ptr<WindowClass> wanted = className ? FindClass(className) : nullptr;
    // An unknown class must end the search here, because below a null `wanted` means any class.
    if (className && !wanted) return nullptr;
    for (const Window* w = Desktop().top; w; w = w->below)
        if ((!wanted || w->windowClass == wanted) && (!text || w->text == text)) return w->handle;
    return nullptr;
}

DWORD GetWindowThreadProcessId(HWND window, DWORD* process) {
    if (!IsWindow(window)) return 0;
    if (process) *process = GetCurrentProcessId();
    return WindowThread();
}

LONG_PTR GetWindowLongPtrW(HWND window, int index) {
    const Window* w = Find(window);
    if (!w) return 0;
    switch (index) {
        case GWL_STYLE:
            return static_cast<LONG>(w->style);
        case GWL_EXSTYLE:
            return static_cast<LONG>(w->exStyle);
        case GWLP_WNDPROC:
            return reinterpret_cast<LONG_PTR>(w->procedure);
        case GWLP_HINSTANCE:
            return reinterpret_cast<LONG_PTR>(w->instance);
        // Gives the owner for a top-level window, as GetParent does.
        case GWLP_HWNDPARENT:
            return reinterpret_cast<LONG_PTR>(GetParent(window));
        case GWLP_ID:
            return w->id;
        case GWLP_USERDATA:
            return w->userData;
        default:
            break;
    }
    LONG_PTR value = 0;
    // The whole value must fit: with 12 extra bytes and values of 8, index 4 is the last valid
    // one. The sign is tested first, because a negative index would turn into a huge unsigned
    // number in the sum.
    if (index >= 0 && w->extras && index + sizeof(value) <= w->extras->extraBytes.size())
        std::memcpy(&value, &w->extras->extraBytes[static_cast<size_t>(index)], sizeof(value));
    return value;
}

namespace {

// WS_VISIBLE may be changed here too, without any of the messages that ShowWindow sends.
void SetStyle(HWND window, int index, DWORD style) {
    STYLESTRUCT change{static_cast<DWORD>(GetWindowLongPtrW(window, index)), style};
    SendMessageW(window, WM_STYLECHANGING, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&change));
    // The handler of WM_STYLECHANGING may have destroyed the window. It may also have altered
    // `styleNew`, which is why the style is taken from `change` and not from the parameter.
    Window* w = Find(window);
    if (!w) return;
    (index == GWL_STYLE ? w->style : w->exStyle) = change.styleNew;
    ++arrangementVersion;
    if (IsTopLevel(*w)) UpdateOnDisplay(*w);
    SendMessageW(window, WM_STYLECHANGED, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&change));
}

void SetOwner(Window& w, Window* owner) {
    if (!IsTopLevel(w)) return;
    // Follows the owners upwards from the new one. If A owns B, making B the owner of A reaches A
    // in the second step, and nothing changes.
    for (const Window* n = owner; n; n = TopLevel(const_cast<Window&>(*n)).owner)
        if (&TopLevel(const_cast<Window&>(*n)) == &w) return;  // a window cannot own its owner
    // A child given as owner is replaced by its top-level window; null removes the owner.
    w.owner = owner ? &TopLevel(*owner) : nullptr;
}

}  // namespace

LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value) {
    Window* w = Find(window);
    if (!w) return 0;
    // Read first, because the change may send messages whose handlers alter or destroy the window.
    // A result of 0 may be an old value as well as a failure.
    const LONG_PTR old = GetWindowLongPtrW(window, index);
    switch (index) {
        case GWL_STYLE:
        case GWL_EXSTYLE:
            SetStyle(window, index, static_cast<DWORD>(value));
            break;
        case GWLP_WNDPROC:
            if (value) w->procedure = reinterpret_cast<WNDPROC>(value);
            break;
        case GWLP_HINSTANCE:
            w->instance = reinterpret_cast<HINSTANCE>(value);
            break;
        case GWLP_HWNDPARENT:
            // Changes only the owner; the window keeps its place in the tree. An unknown handle
            // counts as null.
            SetOwner(*w, Find(reinterpret_cast<HWND>(value)));
            break;
        case GWLP_ID:
            w->id = value;
            break;
        case GWLP_USERDATA:
            w->userData = value;
            break;
        default:
            if (index >= 0 && w->extras && index + sizeof(value) <= w->extras->extraBytes.size())
                std::memcpy(&w->extras->extraBytes[static_cast<size_t>(index)], &value, sizeof(value));
    }
    return old;
}

// Narrows the value to LONG, so pointers need the functions for LONG_PTR.
LONG GetWindowLongW(HWND window, int index) { return static_cast<LONG>(GetWindowLongPtrW(window, index)); }
LONG SetWindowLongW(HWND window, int index, LONG value) {
    return static_cast<LONG>(SetWindowLongPtrW(window, index, value));
}

// The text travels as a message, so a window procedure can handle it in its own way. Null is sent
// as an empty text.
BOOL SetWindowTextW(HWND window, const wchar_t* text) {
    return IsWindow(window) &&
           SendMessageW(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text ? text : L"")) != 0;
}

int GetWindowTextW(HWND window, wchar_t* buffer, int size) {
    if (!buffer || size <= 0) return 0;
    // Leaves a valid empty text in the buffer if no handler fills it.
    buffer[0] = 0;
    return static_cast<int>(
        SendMessageW(window, WM_GETTEXT, static_cast<WPARAM>(size), reinterpret_cast<LPARAM>(buffer)));
}

int GetWindowTextLengthW(HWND window) { return static_cast<int>(SendMessageW(window, WM_GETTEXTLENGTH)); }

BOOL SetPropW(HWND window, const wchar_t* name, HANDLE value) {
    Window* w = Find(window);
    if (!w || !name) return FALSE;
    // Names are stored in folded form, so reading and removing must fold them too.
    w->Extras().properties[Fold(name)] = value;
    return TRUE;
}

// Null means that there is no such property, or that null was stored.
HANDLE GetPropW(HWND window, const wchar_t* name) {
    const Window* w = Find(window);
    if (!w || !w->extras || !name || w->extras->properties.empty()) return nullptr;
    const auto found = w->extras->properties.find(Fold(name));
    return found == w->extras->properties.end() ? nullptr : found->second;
}

HANDLE RemovePropW(HWND window, const wchar_t* name) {
    const HANDLE value = GetPropW(window, name);
    // A value that is not null proves that the window and its extras exist, so neither is checked
    // again.
    if (value) Find(window)->extras->properties.erase(Fold(name));
    return value;
}
