#include "items/UIItemCmdUpdate.h"

#include "core/IFrameWrkMgr.h"
#include "items/UIItem.h"

static std::weak_ptr<const bool> TokenOf(_ICmnUI_UIItem& item) {
    static const auto always = std::make_shared<const bool>(true);
    const auto* tracked = dynamic_cast<const WCmnUI_UIItem*>(&item);
    return tracked ? tracked->GetLifetimeToken() : always;
}

WCmnUI_UIItemCmdUpdate::WCmnUI_UIItemCmdUpdate(_ICmnUI_UIItem& item) : item(&item, TokenOf(item)) {}

void WCmnUI_UIItemCmdUpdate::Enable(BOOL on) {
    m_bEnableChanged = TRUE;  // else the command counts as one without a handler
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
    const UserChangesOff notTheUser(living->GetFrameWorkMgr());
    living->SetCaptionText(text);
}
