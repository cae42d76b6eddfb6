/*
 * Registers window classes and answers queries about them. One registry holds each class under its
 * case-folded name and, while atoms last, also in a vector whose index gives the atom. FindClass
 * accepts either form, and both unregistering and GetClassInfoExW go through it. Queries that
 * start from a window read the class that the window itself refers to, without a lookup in the
 * registry.
 */
#include "platform/windows/classes.h"

#include "platform/kernel/text.h"

#include <algorithm>
#include <unordered_map>

namespace TmsWindows {
namespace {

// When all other atoms are used up, further classes get `lastAtom`, and can only be found by name.
constexpr ATOM firstAtom = 0xC000, lastAtom = 0xFFFF;

// Both containers share the same object. The entry at index i belongs to atom firstAtom + i, so
// entries must not move while later ones are in use.
struct Classes {
    std::unordered_map<std::wstring, std::shared_ptr<WindowClass>> byName;  // by name in folded case
    std::vector<std::shared_ptr<WindowClass>> byAtom;                       // null once unregistered
};
Classes& Registry() {
    static Classes& classes = *new Classes;
    return classes;
}

// Each thread has its own value. Success does not reset it, so it tells something only after a
// call that failed and sets it.
thread_local DWORD lastError = 0;

}  // namespace

// Every key of byName must pass through here, when it is inserted, searched or erased. Otherwise
// "Button" and "BUTTON" would count as two classes.
std::wstring Fold(std::wstring_view text) {
    std::wstring folded(text);
    for (wchar_t& c : folded) c = TmsKernel::FoldCase(c);
    return folded;
}

std::shared_ptr<WindowClass> FindClass(const wchar_t* name) {
    const Classes& classes = Registry();
    const auto value = reinterpret_cast<uintptr_t>(name);
    // A value up to 0xFFFF is an atom in place of a pointer and must not be read as text. A null
    // name also ends here and finds nothing, because it is below firstAtom.
    if (value <= lastAtom) {
        const size_t index = value - firstAtom;
        return value >= firstAtom && index < classes.byAtom.size() ? classes.byAtom[index] : nullptr;
    }
    const auto found = classes.byName.find(Fold(name));
    return found == classes.byName.end() ? nullptr : found->second;
}

}  // namespace TmsWindows

using namespace TmsWindows;

DWORD GetLastError() { return lastError; }
void SetLastError(DWORD error) { lastError = error; }

ATOM RegisterClassExW(const WNDCLASSEXW* from) {
    constexpr DWORD invalidParameter = 87;
    if (!from || from->cbSize != sizeof(WNDCLASSEXW) || !from->lpszClassName || !*from->lpszClassName ||
        !from->lpfnWndProc) {
        SetLastError(invalidParameter);
        return 0;
    }
    Classes& classes = Registry();
    // Searches and reserves the place in one step. A new entry holds a null pointer until it is
    // filled below, so there must be no return in between.
    auto [entry, isNew] = classes.byName.try_emplace(Fold(from->lpszClassName));
    if (!isNew) {
        SetLastError(ERROR_CLASS_ALREADY_EXISTS);
        return 0;
    }
    // The name keeps its original spelling, which GetClassName reports; only the key is folded. A
    // negative cbWndExtra counts as 0.
    entry->second = std::make_shared<WindowClass>(WindowClass{.name = from->lpszClassName,
                                                              .style = from->style,
                                                              .procedure = from->lpfnWndProc,
                                                              .windowExtra = std::max(from->cbWndExtra, 0),
                                                              .instance = from->hInstance,
                                                              .icon = from->hIcon,
                                                              .smallIcon = from->hIconSm,
                                                              .cursor = from->hCursor,
                                                              .background = from->hbrBackground});
    // The vector holds at most 0x3FFF classes, with atoms 0xC000 to 0xFFFE. The shared lastAtom
    // would be index 0x3FFF, which is always out of range in FindClass.
    if (classes.byAtom.size() == lastAtom - firstAtom) return lastAtom;
    classes.byAtom.push_back(entry->second);
    return static_cast<ATOM>(firstAtom + classes.byAtom.size() - 1);
}

BOOL UnregisterClassW(const wchar_t* name, HINSTANCE) {
    const std::shared_ptr<WindowClass> found = FindClass(name);
    if (!found) return FALSE;
    Classes& classes = Registry();
    // The slot is emptied, not removed, so that later atoms stay valid. Only empty slots at the
    // end are dropped, and their atoms are given out again: of 0xC000 to 0xC002, unregistering the
    // second and then the third leaves one slot, and the next class gets 0xC001.
    std::ranges::replace(classes.byAtom, found, nullptr);
    while (!classes.byAtom.empty() && !classes.byAtom.back()) classes.byAtom.pop_back();
    classes.byName.erase(Fold(found->name));
    return TRUE;
}

// The class name in the result points into the stored class and is not a copy, so it must not be
// used after that class is gone.
BOOL GetClassInfoExW(HINSTANCE, const wchar_t* name, WNDCLASSEXW* info) {
    const std::shared_ptr<WindowClass> found = FindClass(name);
    if (!found || !info) return FALSE;
    *info = {.style = found->style,
             .lpfnWndProc = found->procedure,
             .cbWndExtra = found->windowExtra,
             .hInstance = found->instance,
             .hIcon = found->icon,
             .hCursor = found->cursor,
             .hbrBackground = found->background,
             .lpszClassName = found->name.c_str(),
             .hIconSm = found->smallIcon};
    return TRUE;
}

std::wstring GetClassName(HWND window) {
    const Window* w = Find(window);
    return w ? w->windowClass->name : std::wstring();
}

int GetClassNameW(HWND window, wchar_t* buffer, int size) {
    const Window* w = Find(window);
    return w ? CopyText(w->windowClass->name, buffer, size) : 0;
}

// Keeps only the low 32 bits. That is enough for the style, but a 64-bit procedure address needs
// GetClassLongPtrW.
DWORD GetClassLongW(HWND window, int index) { return static_cast<DWORD>(GetClassLongPtrW(window, index)); }

// Returns 0 for an unknown window and for an unsupported index alike, so a caller cannot tell
// these from a style of 0.
LONG_PTR GetClassLongPtrW(HWND window, int index) {
    const Window* w = Find(window);
    if (!w) return 0;
    const WindowClass& c = *w->windowClass;
    switch (index) {
        case GCL_STYLE:
            return c.style;
        case GCLP_WNDPROC:
            return reinterpret_cast<LONG_PTR>(c.procedure);
        default:
            return 0;
    }
}
