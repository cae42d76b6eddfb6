#include "buttons/UIItem_TimedFlyoutButton.h"

#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "items/AbstractItemVisitor.h"
#include "items/Exception.h"
#include "items/ReadableCCmdUI.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/queue.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

int AssignText(Str& out, const Str& text) {
    out = text;
    return !text.IsEmpty();
}

// Asks the host for the state of a command.
WCmnUI_ReadableCCmdUI GetCommandState(ICmnUI_FrameWrkMgr& manager, unsigned commandId,
                                      bool disableIfNoHandler) {
    WCmnUI_ReadableCCmdUI update;
    update.m_nID = commandId;
    update.DoUpdate(manager.GetFrameWnd(), disableIfNoHandler);
    return update;
}

}  // namespace

int WCmnUI_UIItem_TimedFlyoutButton::OnDDBDropDown() {
    OnItemTimer();
    return 0;
}

int WCmnUI_UIItem_TimedFlyoutButton::StartHoldTimer() {
    if (GetItemContainer()) GetItemContainer()->StartItemTimer(this);
    return 1;
}
int WCmnUI_UIItem_TimedFlyoutButton::StopHoldTimer() {
    if (GetItemContainer()) GetItemContainer()->StopItemTimer();
    return 1;
}

WCmnUI_GlobalItemProperties& WCmnUI_UIItem_TimedFlyoutButton::CurrentItem() const {
    return currentItem ? *currentItem : const_cast<WCmnUI_GlobalItemProperties&>(GetGlobalProperties());
}

unsigned WCmnUI_UIItem_TimedFlyoutButton::GetCommandID() const { return CurrentItem().GetCommandId(); }
int WCmnUI_UIItem_TimedFlyoutButton::GetCaptionText(Str& text) const {
    return AssignText(text, CurrentItem().GetCaption());
}
int WCmnUI_UIItem_TimedFlyoutButton::GetFirstShortCutKeyText(Str& text) const {
    return AssignText(text, CurrentItem().GetShortcutText());
}
int WCmnUI_UIItem_TimedFlyoutButton::GetLongPromptText(Str& text) const {
    return AssignText(text, CurrentItem().GetPlainToolTip());
}
int WCmnUI_UIItem_TimedFlyoutButton::GetIcon(Str& icon) const {
    icon = CurrentItem().GetIcon();
    return 1;
}

// Returns the text below the header of the tooltip:
// - Usually, the header is the name of the chosen tool, and the text below is the description of this tool.
// - If `showFlyout` is 0, the header is the name of the button, and the text below is the name of the chosen
// tool.
// - With the attribute "avoidChangingTooltipText", the text below is the button's own text, if it has one.
int WCmnUI_UIItem_TimedFlyoutButton::GetToolTipText(Str& text) const {
    auto* const self = const_cast<WCmnUI_UIItem_TimedFlyoutButton*>(this);
    if (self->AvoidChangingTooltipText() && WCmnUI_UIItem::GetToolTipText(text)) return 1;
    return AssignText(text, showFlyout ? CurrentItem().GetToolTipBody() : CurrentItem().GetToolTipHeader());
}

int WCmnUI_UIItem_TimedFlyoutButton::GetToolTipHeaderText(Str& text) const {
    auto* const self = const_cast<WCmnUI_UIItem_TimedFlyoutButton*>(this);
    if ((!showFlyout || self->AvoidChangingTooltipText()) && WCmnUI_UIItem::GetToolTipHeaderText(text))
        return 1;
    return AssignText(text, CurrentItem().GetToolTipHeader());
}

int WCmnUI_UIItem_TimedFlyoutButton::GetToolTipGuid(Str& text) const {
    auto* const self = const_cast<WCmnUI_UIItem_TimedFlyoutButton*>(this);
    if ((!showFlyout || self->AvoidChangingTooltipText()) && WCmnUI_UIItem::GetToolTipGuid(text)) return 1;
    return AssignText(text, CurrentItem().GetToolTipGuid());
}

bool WCmnUI_UIItem_TimedFlyoutButton::FindInFlyoutBar(
    TmsUtils::function_view<bool(_ICmnUI_ItemBundle&)> visit) {
    return FindInBar(FindBar(GetFrameWorkMgr(), GlobalProperties().GetFlyoutBarRef(), GetDataContext()),
                     visit);
}

void WCmnUI_UIItem_TimedFlyoutButton::ShowAsCurrent(WCmnUI_GlobalItemProperties& item) {
    currentItem = &item;
    InvalidateItem(false);
    DDBReset();
}

int WCmnUI_UIItem_TimedFlyoutButton::SetTool(unsigned commandId) {
    if (currentItem && currentItem->GetCommandId() == commandId) return 1;
    try {
        _ICmnUI_GlobalItemPropMgr* const items = GetDataContext()->GetGIPMgr();
        Str guid;
        if (items->GetGuidFromCommandID(commandId, guid)) ShowAsCurrent(items->GetItemProperties(guid));
    } catch (const WCmnUI_ExceptionItemNotInBaseline&) {
    }
    return 1;
}

void WCmnUI_UIItem_TimedFlyoutButton::SetCurrentItem(const WCmnUI_Guid& guid) {
    const bool isInBar = FindInFlyoutBar(
        [&](_ICmnUI_ItemBundle& bundle) { return bundle.GetPrimaryItemProperties().GetGuid() == guid; });
    if (!isInBar) {
        CheckItem(0);
        return;
    }
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (GetDataContext()->GetGIPMgr()->FindItemProperties(guid, properties, true)) ShowAsCurrent(*properties);
}

int WCmnUI_UIItem_TimedFlyoutButton::InitItem(CMNUI_ITEM_INIT_INFO* info) {
    const int result = WCmnUI_UIItem_CommandDropDownButton::InitItem(info);
    if (!GetItemContainer()) return result;
    FindInFlyoutBar([this](_ICmnUI_ItemBundle& first) {
        SetCurrentItem(first.GetPrimaryItemProperties().GetGuid());
        return true;
    });
    if (!currentItem) SetTool(GlobalProperties().GetCommandId());
    return 1;
}

void WCmnUI_UIItem_TimedFlyoutButton::UpdateItem() {
    TmsWindows::RecordActivity();  // makes the next idle pass ask again which tool is active
    TmsPlatform::Guarded([this] {  // if this fails, the button keeps its tool
        ICmnUI_FrameWrkMgr& manager = *GetFrameWorkMgr();
        if (currentItem && currentItem != &GlobalProperties() &&
            GetCommandState(manager, GetCommandID(), false).check == 1)
            return;
        FindInFlyoutBar([&](_ICmnUI_ItemBundle& bundle) {
            const unsigned commandId = bundle.GetPrimaryItemProperties().GetCommandId();
            if (GetCommandState(manager, commandId, false).check != 1) return false;
            SetTool(commandId);
            CheckItem(1);
            return true;
        });
    });
}

int WCmnUI_UIItem_TimedFlyoutButton::EnableItem(int enable) {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    // Once the program has started, the button is disabled only if all tools of its bar are.
    if (!enable && manager && manager->IsStartupFinished()) {
        enable = FindInFlyoutBar([&](_ICmnUI_ItemBundle& bundle) {
            const unsigned commandId = bundle.GetPrimaryItemProperties().GetCommandId();
            if (!GetCommandState(*manager, commandId, true).enabled) return false;
            SetTool(commandId);
            return true;
        });
    }
    return WCmnUI_UIItem_CommandDropDownButton::EnableItem(enable);
}

int WCmnUI_UIItem_TimedFlyoutButton::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_CommandDropDownButton::GetItemAppearance(appearance);
    if (!showFlyout || singleTool) appearance.kind = Arrow_None;
    return result;
}

bool WCmnUI_UIItem_TimedFlyoutButton::CanOpenFlyout() {
    return (showFlyout && !singleTool) || IsCustomizeModeOn();
}

void WCmnUI_UIItem_TimedFlyoutButton::OnItemTimer() {
    if (CanOpenFlyout()) OpenFlyoutBar();
}

int WCmnUI_UIItem_TimedFlyoutButton::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    return CanOpenFlyout() ? WCmnUI_UIItem_CommandDropDownButton::OnItemKeyDown(key, repeat, flags)
                           : WCmnUI_UIItem_Button::OnItemKeyDown(key, repeat, flags);
}

void WCmnUI_UIItem_TimedFlyoutButton::DragEnter(const WCmnUI_Guid& guid) {
    if (CWnd* const window = GetParentContainerWnd()) window->SetFocus();
    if (guid != GetGUID()) OnDDBDropDown();
}

void WCmnUI_UIItem_TimedFlyoutButton::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitTimedFlyoutButton(*this);
}

void WCmnUI_UIItem_TimedFlyoutButton::OnClick() {
    if (GetCheckState() != 1) CheckItem(1);
    WCmnUI_UIItem_CommandDropDownButton::OnClick();
}

void WCmnUI_UIItem_TimedFlyoutButton::DrawUIItem(const Framework::DCXCDC& dc) {
    auto state = GetDrawState();
    if (currentItem) {
        state.properties = currentItem;
        state.icon = currentItem->GetIcon();
    }
    // Unlike the base class, draws button and arrow in one piece.
    GetItemDrawingMgr()->Draw(dc, GetButtonScheme(), state);
}

// Corrects the size that the base class calculates: it measures the button's own texts, but the button shows
// the chosen item.
Framework::LayoutProperties WCmnUI_UIItem_TimedFlyoutButton::CalculateLayoutProperties(
    CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_CommandDropDownButton::CalculateLayoutProperties(dock);
    if (!currentItem || properties.preferred == CSize()) return properties;
    CMNUI_DRAWINGMGR_ITEMSTATE state(*this);
    CSize own, shown;
    GetItemDrawingMgr()->Measure(own, state);
    state.properties = currentItem;
    GetItemDrawingMgr()->Measure(shown, state);
    CSize change = shown - own;
    if (change == CSize()) return properties;
    if (properties.preferred.cy > properties.preferred.cx)
        std::swap(change.cx, change.cy);  // the button is vertical
    for (CSize* const size : {&properties.preferred, &properties.minimum, &properties.maximum})
        *size += change;
    return properties;
}
