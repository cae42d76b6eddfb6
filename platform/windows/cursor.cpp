/*
 * Keeps the current cursor and its show count for the whole process and tells the display when
 * what is shown may have changed. Handles of named cursors are places in a list of names, so a
 * handle can be turned back into its name without asking the display. SetCursor and ShowCursor
 * change the state, and SendCursor turns it into a name, a picture or no cursor. The other
 * functions pass requests on to the display or read the desktop settings.
 */
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/utils/files.h"
#include "platform/windows/desktop-settings.h"
#include "platform/windows/display-link.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/reset.h"

#include <deque>

namespace TmsWindows {
namespace {

// Handles of named cursors begin here. They must differ from the handles of icons, which are larger:
// SetCursor accepts both.
constexpr uintptr_t firstNamed = 0x100;
// A deque leaves its strings in place when it grows, so pointers from GetCursorName stay valid. It
// is not destroyed at exit.
std::deque<std::wstring>& Names() {
    static auto& names = *new std::deque<std::wstring>;
    return names;
}

HCURSOR current = nullptr;
bool isSent = false;  // false: the display may still show its initial arrow, not `current`
int showCount = 0;

void SendCursor() {
    IDisplay& display = IDisplay::Get();
    const HCURSOR shown = showCount < 0 ? nullptr : current;
    const wchar_t* name = GetCursorName(shown);
    ICONINFO info;
    const SkBitmap* picture = name || !shown ? nullptr : TmsDrawing::GetIconBitmap(shown);
    // Covers named cursors, hidden ones and handles without a picture; the latter two send an
    // empty name.
    if (!picture) return display.SetCursor(name ? name : L"", nullptr, {});
    GetIconInfo(shown, &info);
    // GetIconInfo hands over two bitmaps that the caller must delete; only the hot spot is needed.
    DeleteObject(info.hbmColor);
    DeleteObject(info.hbmMask);
    display.SetCursor(L"", picture, CPoint(static_cast<int>(info.xHotspot), static_cast<int>(info.yHotspot)));
}

}  // namespace

void ResetCursor() {
    current = nullptr;
    isSent = false;
    showCount = 0;
}

}  // namespace TmsWindows

using namespace TmsWindows;

// The same name gives the same handle each time: the third new name has index 2 and gets 0x102.
HCURSOR LoadCursorW(HINSTANCE, const wchar_t* name) {
    if (!name || !*name) return nullptr;
    auto& names = Names();
    const auto found = std::ranges::find(names, name);
    const auto index = static_cast<uintptr_t>(found - names.begin());
    if (found == names.end()) names.emplace_back(name);
    return reinterpret_cast<HCURSOR>(firstNamed + index);
}

const wchar_t* GetCursorName(HCURSOR cursor) {
    // A handle below 0x100, such as null, wraps round to a huge index and so fails the range test.
    const auto index = reinterpret_cast<uintptr_t>(cursor) - firstNamed;
    return index < Names().size() ? Names()[index].c_str() : nullptr;
}

HCURSOR SetCursor(HCURSOR cursor) {
    const HCURSOR former = std::exchange(current, cursor);
    // An unchanged cursor is still sent if nothing has been sent yet, such as null in the first
    // call.
    if (former != cursor || !std::exchange(isSent, true)) SendCursor();
    return former;
}
HCURSOR GetCursor() { return current; }

int ShowCursor(BOOL show) {
    showCount += show ? 1 : -1;
    // Only crossing between 0 and -1 changes what is visible; going from -1 to -2 sends nothing.
    if (showCount == (show ? 0 : -1)) SendCursor();
    return showCount;
}

BOOL GetCursorPos(POINT* point) {
    if (!point) return FALSE;
    *point = PointerPoint();
    return TRUE;
}

BOOL ClipCursor(const RECT* rect) {
    const CRect area = rect ? CRect(*rect) : CRect();
    IDisplay::Get().ClipPointer(rect ? &area : nullptr);
    return TRUE;
}

UINT GetDoubleClickTime() { return static_cast<UINT>(GetDesktopSettings().doubleClickTime); }

BOOL MessageBeep(UINT) {
    if (GetDesktopSettings().hasEventSounds) IDisplay::Get().Beep();
    return TRUE;
}
