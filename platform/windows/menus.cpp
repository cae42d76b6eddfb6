// The data of native menus. Tracking is in menu-tracking.cpp.
#include "platform/windows/menus.h"

#include "platform/kernel/text.h"
#include "platform/windows/classes.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

#include <algorithm>
#include <unordered_map>

namespace TmsWindows {
namespace {

std::unordered_map<HMENU, std::unique_ptr<Menu>>& Menus() {
    static auto& menus = *new std::unordered_map<HMENU, std::unique_ptr<Menu>>;
    return menus;
}
uintptr_t lastMenu = 0x10000;

struct Place {
    Menu* menu = nullptr;
    size_t index = 0;
    MenuEntry& Entry() const { return menu->entries[index]; }
    explicit operator bool() const { return menu; }
};

// Finds an entry of the menu by its position, or by its id. An id is also searched for in the sub-menus.
Place FindEntry(HMENU handle, UINT item, bool byPosition) {
    Menu* menu = FindMenu(handle);
    if (!menu) return {};
    if (byPosition) return item < menu->entries.size() ? Place{menu, item} : Place{};
    for (size_t i = 0; i < menu->entries.size(); ++i) {
        const MenuEntry& entry = menu->entries[i];
        if (!entry.subMenu && entry.id == item && !(entry.type & MFT_SEPARATOR)) return {menu, i};
        if (const Place found = entry.subMenu ? FindEntry(entry.subMenu, item, false) : Place{}) return found;
    }
    return {};
}

HMENU Make() {
    const auto handle = reinterpret_cast<HMENU>(++lastMenu);
    Menus()[handle] = std::make_unique<Menu>();
    return handle;
}

constexpr UINT typeFlags =
    MF_BITMAP | MF_MENUBARBREAK | MF_MENUBREAK | MF_OWNERDRAW | MF_SEPARATOR | MFT_RADIOCHECK;
constexpr UINT stateFlags = MF_GRAYED | MF_DISABLED | MF_CHECKED | MF_HILITE;

MenuEntry MakeEntry(UINT flags, UINT_PTR idOrSubMenu, const wchar_t* text) {
    MenuEntry entry{.type = flags & typeFlags, .state = flags & stateFlags};
    if (flags & MF_POPUP)
        entry.subMenu = reinterpret_cast<HMENU>(idOrSubMenu);
    else
        entry.id = static_cast<UINT>(idOrSubMenu);
    if (flags & MF_BITMAP)
        entry.bitmap = reinterpret_cast<HBITMAP>(const_cast<wchar_t*>(text));
    else if (flags & MF_OWNERDRAW)
        entry.data = reinterpret_cast<uintptr_t>(text);
    else if (text && !(flags & MF_SEPARATOR))
        entry.text = text;
    return entry;
}

BOOL Insert(HMENU handle, UINT item, bool byPosition, MenuEntry entry) {
    Menu* menu = FindMenu(handle);
    if (!menu) return FALSE;
    const Place place = FindEntry(handle, item, byPosition);
    if (place) menu = place.menu;
    const size_t index = place ? place.index : menu->entries.size();
    menu->entries.insert(menu->entries.begin() + static_cast<std::ptrdiff_t>(index), std::move(entry));
    return TRUE;
}

UINT ChangeState(HMENU menu, UINT item, UINT flags, UINT mask) {
    const Place place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place) return static_cast<UINT>(-1);
    const UINT old = place.Entry().state & mask;
    place.Entry().state = (place.Entry().state & ~mask) | (flags & mask);
    return old;
}

void Apply(MenuEntry& entry, const MENUITEMINFOW& info) {
    if (info.fMask & (MIIM_TYPE | MIIM_FTYPE)) entry.type = info.fType;
    if (info.fMask & MIIM_STATE) entry.state = info.fState;
    if (info.fMask & MIIM_ID) entry.id = info.wID;
    if (info.fMask & MIIM_SUBMENU) entry.subMenu = info.hSubMenu;
    if (info.fMask & MIIM_DATA) entry.data = info.dwItemData;
    if (info.fMask & MIIM_CHECKMARKS) {
        entry.checked = info.hbmpChecked;
        entry.unchecked = info.hbmpUnchecked;
    }
    if (info.fMask & MIIM_TYPE && info.fType & MFT_BITMAP)
        entry.bitmap = reinterpret_cast<HBITMAP>(info.dwTypeData);
    else if (info.fMask & MIIM_STRING || (info.fMask & MIIM_TYPE && !(info.fType & MFT_SEPARATOR)))
        entry.text = info.dwTypeData ? info.dwTypeData : L"";
    if (info.fMask & MIIM_BITMAP) entry.bitmap = info.hbmpItem;
}

}  // namespace

wchar_t GetMnemonic(std::wstring_view caption) {
    for (size_t i = 0; i + 1 < caption.size(); ++i) {
        if (caption[i] != L'&') continue;
        if (caption[++i] != L'&') return TmsKernel::FoldCase(caption[i]);
    }
    return 0;
}

Menu* FindMenu(HMENU handle) {
    const auto found = Menus().find(handle);
    return found == Menus().end() ? nullptr : found->second.get();
}

}  // namespace TmsWindows

using namespace TmsWindows;

HMENU CreateMenu() { return Make(); }
HMENU CreatePopupMenu() { return Make(); }
BOOL IsMenu(HMENU menu) { return FindMenu(menu) != nullptr; }

BOOL DestroyMenu(HMENU menu) {
    // Removed first, otherwise a menu that contains itself would recurse without end.
    auto node = Menus().extract(menu);
    if (!node) return FALSE;
    for (const MenuEntry& entry : node.mapped()->entries) DestroyMenu(entry.subMenu);
    return TRUE;
}

BOOL AppendMenuW(HMENU menu, UINT flags, UINT_PTR idOrSubMenu, const wchar_t* text) {
    return InsertMenuW(menu, static_cast<UINT>(-1), flags | MF_BYPOSITION, idOrSubMenu, text);
}

BOOL InsertMenuW(HMENU menu, UINT position, UINT flags, UINT_PTR idOrSubMenu, const wchar_t* text) {
    return Insert(menu, position, flags & MF_BYPOSITION,
                  MakeEntry(flags & ~MF_BYPOSITION, idOrSubMenu, text));
}

BOOL RemoveMenu(HMENU menu, UINT position, UINT flags) {
    const Place place = FindEntry(menu, position, flags & MF_BYPOSITION);
    if (!place) return FALSE;
    place.menu->entries.erase(place.menu->entries.begin() + static_cast<std::ptrdiff_t>(place.index));
    return TRUE;
}

BOOL DeleteMenu(HMENU menu, UINT position, UINT flags) {
    const Place place = FindEntry(menu, position, flags & MF_BYPOSITION);
    const HMENU subMenu = place ? place.Entry().subMenu : nullptr;
    if (!RemoveMenu(menu, position, flags)) return FALSE;
    DestroyMenu(subMenu);
    return TRUE;
}

int GetMenuItemCount(HMENU menu) {
    const Menu* m = FindMenu(menu);
    return m ? static_cast<int>(m->entries.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position) {
    const Place place = FindEntry(menu, static_cast<UINT>(position), true);
    if (!place || place.Entry().subMenu) return static_cast<UINT>(-1);
    return place.Entry().type & MFT_SEPARATOR ? 0 : place.Entry().id;
}

HMENU GetSubMenu(HMENU menu, int position) {
    const Place place = FindEntry(menu, static_cast<UINT>(position), true);
    return place ? place.Entry().subMenu : nullptr;
}

UINT GetMenuState(HMENU menu, UINT item, UINT flags) {
    const Place place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (!place) return static_cast<UINT>(-1);
    const MenuEntry& entry = place.Entry();
    const UINT state = entry.type | entry.state;
    if (!entry.subMenu) return state;
    return (state & 0xFF) | MF_POPUP |
           static_cast<UINT>(std::max(GetMenuItemCount(entry.subMenu), 0) & 0xFF) << 8;
}

int GetMenuStringW(HMENU menu, UINT item, wchar_t* buffer, int size, UINT flags) {
    const Place place = FindEntry(menu, item, flags & MF_BYPOSITION);
    if (buffer && size > 0) *buffer = 0;
    if (!place) return 0;
    const std::wstring& text = place.Entry().text;
    return buffer ? CopyText(text, buffer, size) : static_cast<int>(text.size());
}

BOOL GetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFOW* info) {
    const Place place = FindEntry(menu, item, byPosition);
    if (!place || !info || info->cbSize != sizeof(MENUITEMINFOW)) return FALSE;
    const MenuEntry& entry = place.Entry();
    if (info->fMask & (MIIM_TYPE | MIIM_FTYPE)) info->fType = entry.type | (entry.bitmap ? MFT_BITMAP : 0);
    if (info->fMask & MIIM_STATE) info->fState = entry.state;
    if (info->fMask & MIIM_ID) info->wID = entry.id;
    if (info->fMask & MIIM_SUBMENU) info->hSubMenu = entry.subMenu;
    if (info->fMask & MIIM_DATA) info->dwItemData = entry.data;
    if (info->fMask & MIIM_CHECKMARKS) {
        info->hbmpChecked = entry.checked;
        info->hbmpUnchecked = entry.unchecked;
    }
    if (info->fMask & MIIM_BITMAP) info->hbmpItem = entry.bitmap;
    if (info->fMask & MIIM_TYPE && entry.bitmap && entry.text.empty()) {
        info->dwTypeData = reinterpret_cast<wchar_t*>(entry.bitmap);
    } else if (info->fMask & (MIIM_TYPE | MIIM_STRING)) {
        if (info->dwTypeData) CopyText(entry.text, info->dwTypeData, static_cast<int>(info->cch));
        info->cch = static_cast<UINT>(entry.text.size());
    }
    return TRUE;
}

BOOL SetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFOW* info) {
    const Place place = FindEntry(menu, item, byPosition);
    if (!place || !info || info->cbSize != sizeof(MENUITEMINFOW)) return FALSE;
    const HMENU old = place.Entry().subMenu;
    Apply(place.Entry(), *info);
    if (old && old != place.Entry().subMenu) DestroyMenu(old);
    return TRUE;
}

BOOL EnableMenuItem(HMENU menu, UINT item, UINT flags) {
    return static_cast<BOOL>(ChangeState(menu, item, flags, MF_GRAYED | MF_DISABLED));
}
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags) { return ChangeState(menu, item, flags, MF_CHECKED); }

HMENU GetMenu(HWND window) {
    const Window* w = Find(window);
    return w && w->extras ? w->extras->menu : nullptr;
}

BOOL SetMenu(HWND window, HMENU menu) {
    Window* w = Find(window);
    if (!w || w->Has(WS_CHILD)) return FALSE;
    w->Extras().menu = menu;
    return TRUE;
}

HMENU GetSystemMenu(HWND window, BOOL revert) {
    Window* w = Find(window);
    if (!w || !w->Has(WS_SYSMENU)) return nullptr;
    HMENU& menu = w->Extras().systemMenu;
    if (revert) {
        DestroyMenu(std::exchange(menu, nullptr));
        return nullptr;
    }
    if (IsMenu(menu)) return menu;
    menu = CreatePopupMenu();
    const struct {
        WPARAM command;
        const wchar_t* text;
        HBITMAP bitmap;
    } entries[] = {{SC_RESTORE, L"&Restore", HBMMENU_POPUP_RESTORE},
                   {SC_MOVE, L"&Move", nullptr},
                   {SC_SIZE, L"&Size", nullptr},
                   {SC_MINIMIZE, L"Mi&nimize", HBMMENU_POPUP_MINIMIZE},
                   {SC_MAXIMIZE, L"Ma&ximize", HBMMENU_POPUP_MAXIMIZE},
                   {0, nullptr, nullptr},
                   {SC_CLOSE, L"&Close\tAlt+F4", HBMMENU_POPUP_CLOSE}};
    for (const auto& [command, text, bitmap] : entries) {
        AppendMenuW(menu, text ? MF_STRING : MF_SEPARATOR, command, text);
        const MENUITEMINFOW info{.fMask = MIIM_BITMAP, .hbmpItem = bitmap};
        if (bitmap) SetMenuItemInfoW(menu, static_cast<UINT>(command), FALSE, &info);
    }
    return menu;
}
