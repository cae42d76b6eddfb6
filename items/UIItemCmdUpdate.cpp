#include "items/UIItemCmdUpdate.h"

#include "core/IFrameWrkMgr.h"
#include "items/IUIItem.h"

void WCmnUI_UIItemCmdUpdate::Enable(BOOL on) {
    m_bEnableChanged = TRUE;  // else the command counts as one without a handler
    item->EnableItem(on);
}
void WCmnUI_UIItemCmdUpdate::SetCheck(int check) { item->CheckItem(check); }
void WCmnUI_UIItemCmdUpdate::SetRadio(BOOL on) {
    item->CheckItem(on != 0);
    item->SetItemRadio(on);
}
void WCmnUI_UIItemCmdUpdate::SetText(const wchar_t* text) {
    const UserChangesOff notTheUser(item->GetFrameWorkMgr());
    item->SetCaptionText(text);
}
