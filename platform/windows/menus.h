#pragma once

#include "platform/windows/menu.h"

#include <string>
#include <string_view>
#include <vector>

// Colors of GetSysColor that only menus use
inline constexpr int COLOR_3DLIGHT = 22;  // separators
inline constexpr int COLOR_MENUHILIGHT = 29;

namespace TmsWindows {

struct MenuEntry {
    UINT type = 0, state = 0, id = 0;
    HMENU subMenu = nullptr;
    std::wstring text;
    HBITMAP bitmap = nullptr, checked = nullptr, unchecked = nullptr;
    uint64_t data = 0;
};
struct Menu {
    std::vector<MenuEntry> entries;
};
Menu* FindMenu(HMENU handle);  // null: there is no such menu

// The letter after the "&" in a caption, with its case folded. 0: there is none.
wchar_t GetMnemonic(std::wstring_view caption);

}  // namespace TmsWindows
