/*
 * Carries out what the strip of tabs asks for: reading where a click fell, showing a menu there,
 * or making the tabs match the pages. Each Do() works through tabWnd and does without the strip if
 * that is null. The menu behavior runs the click behavior first, because it needs the point stored
 * there.
 */
#include "frames/TabBehavior.h"

#include "frames/SheetTabWnd.h"
#include "platform/host.h"
#include "platform/mfc/application.h"

int WClickTabBehavior::Do() {
    if (!tabWnd) return 1;
    TABCLICKINFO click;
    tabWnd->GetMouseClickInfo(&click);
    flags = click.flags;
    point = click.point;
    tab = click.tab;
    data = click.data;
    return 1;
}

int WRPopupMenuBehavior::Do() {
    WClickTabBehavior::Do();
    CPoint screen = point;
    if (tabWnd) tabWnd->ClientToScreen(&screen);

    CMenu filled;
    FillMenu(&filled);
    // If FillMenu has made no menu, nothing is shown and the result is 0.
    if (!filled.GetSafeHmenu()) return 0;

    // The menu may have been made for a menu bar, so its items are copied into a pop-up menu.
    CMenu shown;
    shown.CreatePopupMenu();
    for (int i = 0; i < filled.GetMenuItemCount(); ++i) {
        const UINT id = filled.GetMenuItemID(i);
        if (id == 0) {
            shown.AppendMenu(MF_SEPARATOR);
            continue;
        }
        wchar_t text[160] = {};
        filled.GetMenuString(static_cast<UINT>(i), text, 160, MF_BYPOSITION);
        shown.AppendMenu(MF_STRING, id, text);
    }
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    TmsComponent::MenuMgr::TrackPopupMenu(&shown, TPM_RIGHTBUTTON, screen.x, screen.y,
                                          app ? app->GetMainWnd() : AfxGetMainWnd(), nullptr, true);
    return 1;
}

// Checks `tabWnd` after each call to the host, because the call may destroy the strip.
int WUpdateTabBehavior::Do() {
    if (!tabWnd) return 1;
    const int count = nOnGetTabCount(0);
    // With 5 tabs and 3 pages, the texts of tabs 0 to 2 are set and index 3 is deleted twice. With
    // 2 tabs, tab 2 is inserted.
    for (int i = 0; i < count; ++i) {
        Str text;
        OnGetTabText(i, &text, 0);
        if (!tabWnd) return 1;
        if (i < tabWnd->GetItemCount())
            tabWnd->SetItemText(i, text);
        else
            tabWnd->InsertItem(i, text);
    }
    while (tabWnd && tabWnd->GetItemCount() > std::max(count, 0)) tabWnd->DeleteItem(std::max(count, 0));
    const int current = nOnGetCurTab(0);
    if (tabWnd) tabWnd->SetCurSel(current);
    return 1;
}
