#include "items/UIItemCmdUpdate.h"

#include "core/IFrameWrkMgr.h"
#include "items/UIItem.h"
#include "uiconfig/GlobalItemProperties.h"

// A static_cast is faster than a dynamic_cast, and safe, because all items derive from WCmnUI_UIItem.
WCmnUI_UIItemCmdUpdate::WCmnUI_UIItemCmdUpdate(_ICmnUI_UIItem& item)
    : item(&item, static_cast<WCmnUI_UIItem&>(item).GetLifetimeToken()) {}

void WCmnUI_UIItemCmdUpdate::Enable(BOOL on) {
    m_bEnableChanged = TRUE;  // otherwise DoUpdate would enable the item whenever its command has a handler
    if (auto* living = GetItem()) living->EnableItem(on);
}
void WCmnUI_UIItemCmdUpdate::SetCheck(int check) {
    if (auto* living = GetItem()) living->CheckItem(check);
}
void WCmnUI_UIItemCmdUpdate::SetRadio(BOOL on) {
    auto* living = GetItem();
    if (!living) return;
    living->CheckItem(on != 0);
    living->SetItemRadio(on);
}
void WCmnUI_UIItemCmdUpdate::SetText(const wchar_t* text) {
    auto* living = GetItem();
    if (!living) return;
    TmsStringT<wchar_t> shown;
    living->GetCaptionText(shown);
    if (shown == text) return;
    const UserChangesOff notTheUser(living->GetGlobalProperties().GetFrameworkManager());
    living->SetCaptionText(text);
}
