/*
 * Wraps a native menu handle and forwards calls to the Windows menu functions. A menu comes in
 * through Attach, which both create functions also use, and leaves through Detach or DestroyMenu.
 * The entries live in the native menu alone, so several objects can show the same one, and
 * submenus are reached through FromHandle.
 */
#pragma once
// Native menus.

#include "platform/mfc/object.h"
#include "platform/windows/menu.h"

class CWnd;

// Owns its native menu, unless FromHandle has returned the object: such an object is temporary, valid until
// the next idle time.
class CMenu : public CObject {
public:
    CMenu() = default;
    // Call Detach first if the native menu must outlive this object.
    ~CMenu() override { DestroyMenu(); }

    static CMenu* FromHandle(HMENU menu);  // null if `menu` is null
    BOOL Attach(HMENU menu);
    HMENU Detach();
    HMENU GetSafeHmenu() const { return m_hMenu; }
    operator HMENU() const { return m_hMenu; }

    BOOL CreateMenu() { return Attach(::CreateMenu()); }
    BOOL CreatePopupMenu() { return Attach(::CreatePopupMenu()); }
    BOOL DestroyMenu();

    int GetMenuItemCount() const { return ::GetMenuItemCount(m_hMenu); }
    UINT GetMenuItemID(int position) const { return ::GetMenuItemID(m_hMenu, position); }
    // `flags` decides whether `item` is a command id (MF_BYCOMMAND, the default) or a position
    // (MF_BYPOSITION). A missing item gives 0xFFFFFFFF.
    UINT GetMenuState(UINT item, UINT flags) const { return ::GetMenuState(m_hMenu, item, flags); }
    int GetMenuString(UINT item, std::wstring& text, UINT flags) const;
    int GetMenuString(UINT item, wchar_t* text, int size, UINT flags) const {
        return ::GetMenuStringW(m_hMenu, item, text, size, flags);
    }
    CMenu* GetSubMenu(int position) const { return FromHandle(::GetSubMenu(m_hMenu, position)); }

    // With MF_POPUP, `idOrSubMenu` is the HMENU of a submenu, which this menu then owns. Detach it
    // from its CMenu, or it would be destroyed twice.
    BOOL AppendMenu(UINT flags, UINT_PTR idOrSubMenu = 0, const wchar_t* text = nullptr) {
        return ::AppendMenuW(m_hMenu, flags, idOrSubMenu, text);
    }
    BOOL InsertMenu(UINT position, UINT flags, UINT_PTR idOrSubMenu = 0, const wchar_t* text = nullptr) {
        return ::InsertMenuW(m_hMenu, position, flags, idOrSubMenu, text);
    }
    // Also destroys a submenu that the entry opens, whereas RemoveMenu leaves that submenu alive
    // for its handle's owner.
    BOOL DeleteMenu(UINT position, UINT flags) { return ::DeleteMenu(m_hMenu, position, flags); }
    BOOL RemoveMenu(UINT position, UINT flags) { return ::RemoveMenu(m_hMenu, position, flags); }
    UINT EnableMenuItem(UINT item, UINT flags) {
        return static_cast<UINT>(::EnableMenuItem(m_hMenu, item, flags));
    }
    UINT CheckMenuItem(UINT item, UINT flags) { return ::CheckMenuItem(m_hMenu, item, flags); }
    BOOL GetMenuItemInfo(UINT item, MENUITEMINFOW* info, BOOL byPosition = FALSE) const {
        return ::GetMenuItemInfoW(m_hMenu, item, byPosition, info);
    }
    BOOL SetMenuItemInfo(UINT item, const MENUITEMINFOW* info, BOOL byPosition = FALSE) {
        return ::SetMenuItemInfoW(m_hMenu, item, byPosition, info);
    }
    BOOL TrackPopupMenu(UINT flags, int x, int y, CWnd* window, const RECT* = nullptr);

    HMENU m_hMenu = nullptr;
};
