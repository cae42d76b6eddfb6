/*
 * Keeps the face of a button in step with a bound group value. A changed value, an icon event, a
 * click or a switch of the customize mode leads to OnGroupValueChanged, which searches the flyout
 * bar for the tool with that identity and makes it the current item. Clicks and double-clicks are
 * passed on to the current item through its properties, so the tool needs no control of its own.
 * Before a tool has been selected, the button's own properties serve as the current item.
 */
#include "buttons/ToolFlyoutButton.h"

#include "binding/ControlProp.h"
#include "buttons/RadioButton.h"
#include "items/BoundTexts.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ToolFlyoutButton>> toolFlyout_factoryfactory(L"toolFlyout");

// Items marked this way are left out of the search for tools and out of the count in
// UpdateSingleToolState.
bool IsExcludedFromGroup(_ICmnUI_ItemBundle& bundle) {
    return bundle.GetNode().Attribute(L"@excluded").GetBool();
}

}  // namespace

WCmnUI_ToolFlyoutButton::WCmnUI_ToolFlyoutButton(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      currentActiveOfGroup(TmsUtils::MakeDelegate<&WCmnUI_ToolFlyoutButton::OnGroupValueChanged>(this)),
      showFlyoutBinding(TmsUtils::MakeDelegate<&WCmnUI_ToolFlyoutButton::OnShowFlyoutChanged>(this)) {}

BindingMap WCmnUI_ToolFlyoutButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"currentActiveOfGroup", &WCmnUI_ToolFlyoutButton::currentActiveOfGroup),
        Prop(L"showFlyout", &WCmnUI_ToolFlyoutButton::showFlyoutBinding, 1),
        Prop(L"arrowStyle", &WCmnUI_ToolFlyoutButton::arrowStyle),
        Prop(L"sendRedundantSelection", &WCmnUI_ToolFlyoutButton::sendRedundantSelection),
        Prop(L"avoidChangingTooltipText", &WCmnUI_ToolFlyoutButton::avoidChangingTooltipText),
    };
    return map;
}

void WCmnUI_ToolFlyoutButton::InitEventMap() {
    if (BeginEventMap()) Listen<&WCmnUI_ToolFlyoutButton::OnGroupValueChanged>(L"OnIconChange", this);
}

int WCmnUI_ToolFlyoutButton::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    arrowStyle.Update(true);
    sendRedundantSelection.Update(false);
    if (sendRedundantSelection) currentActiveOfGroup.DisableOnlyWriteNewValues();
    avoidChangingTooltipText.Update(false);
    // An override that is already set wins. Otherwise "corner" gives CornerOverride, "down" gives
    // BesideOverride, and another style leaves NoOverride. This is settled before the base class
    // creates the item.
    if (arrowOverride == NoOverride) {
        if (arrowStyle.GetValue() == L"corner")
            arrowOverride = CornerOverride;
        else if (arrowStyle.GetValue() == L"down")
            arrowOverride = BesideOverride;
    }
    return WCmnUI_UIItem::CreateItem(container);
}

int WCmnUI_ToolFlyoutButton::InitItem(CMNUI_ITEM_INIT_INFO* info) {
    WCmnUI_UIItem_Button::InitItem(info);
    currentItem = &GlobalProperties();
    return 1;
}

void WCmnUI_ToolFlyoutButton::OnCustomizeModeChanged() {
    if (!HasCurrentItem()) return;
    OnGroupValueChanged();
    UpdateSingleToolState();
}

// Passes the radio tools of the flyout bar to `visit` until it returns true, skipping excluded
// items and items of other types.
bool WCmnUI_ToolFlyoutButton::FindMember(TmsUtils::function_view<bool(WCmnUI_GlobalItemProperties&)> visit) {
    return FindInFlyoutBar([&](_ICmnUI_ItemBundle& bundle) {
        if (IsExcludedFromGroup(bundle)) return false;
        WCmnUI_GlobalItemProperties& member = bundle.GetPrimaryItemProperties();
        return member.GetType() == L"groupedRadioButton" && visit(member);
    });
}

// Picks the tool to show: the one whose identity is `value`, else the tool shown now if it is
// still in the bar, else the first tool, else the button itself. With tools A, B and C, B on the
// face and the value "X", nothing matches, so B stays but is unchecked.
void WCmnUI_ToolFlyoutButton::SelectByGroupValue(const Str& value) {
    WCmnUI_GlobalItemProperties* first = nullptr;
    WCmnUI_GlobalItemProperties* chosen = nullptr;
    bool isShownToolInBar = false;
    FindMember([&](WCmnUI_GlobalItemProperties& member) {
        if (!first) first = &member;
        if (WGroupedRadioButtonFactory::GetIdentity(member) == value)
            chosen = &member;
        else if (member.GetGuid() == CurrentItem().GetGuid())
            isShownToolInBar = true;
        return chosen != nullptr;
    });
    // Must come before the fallback below, which fills `chosen` even when no tool matches the
    // value.
    CheckItem(chosen != nullptr);
    if (!chosen) chosen = isShownToolInBar ? &CurrentItem() : first ? first : &GlobalProperties();
    ReadBoundTexts(*chosen);  // otherwise the tool's bound texts are only read when its bar opens
    ShowAsCurrent(*chosen);
}

void WCmnUI_ToolFlyoutButton::OnGroupValueChanged() {
    SelectByGroupValue(currentActiveOfGroup);
    InvalidateParentLayout();  // the new caption may have another width
}

// Sets singleTool only if the bar's sole item is a tool of this group. One tool next to one
// ordinary button gives items = 2 and tools = 1, hence false.
void WCmnUI_ToolFlyoutButton::UpdateSingleToolState() {
    int items = 0, tools = 0;
    FindInFlyoutBar([&](_ICmnUI_ItemBundle& bundle) {
        if (IsExcludedFromGroup(bundle)) return false;
        ++items;
        WCmnUI_GlobalItemProperties& item = bundle.GetPrimaryItemProperties();
        if (item.GetType() == L"groupedRadioButton" && AreInSameGroup(item, GlobalItemProps())) ++tools;
        // Keeps the search going, because the count needs every item.
        return false;
    });
    singleTool = items == 1 && tools == 1;
    InvalidateItem(false);
}

void WCmnUI_ToolFlyoutButton::OnShowFlyoutChanged() {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    // A command bar that neither floats nor is in a dialog offers the flyout even if "showFlyout" is 0.
    const bool isInDockedBar =
        container && container->IsCommandBarContainer() && !container->IsInDialUpOrModelessDialog();
    // The || yields 0 or 1, so different nonzero values of the binding compare equal to the stored
    // state and cause no repaint.
    const int shows = showFlyoutBinding || isInDockedBar;
    if (shows == showFlyout) return;
    showFlyout = shows;
    InvalidateItem(false);
}

void WCmnUI_ToolFlyoutButton::OnClick() {
    if (!HasCurrentItem()) return;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // The choice is written through the factory, and reactions to it may destroy this button,
    // hence the tests of `self` below.
    CurrentItem().ControlFactory().InvokeControl(CurrentItem());
    if (self) WCmnUI_UIItem_Button::OnClick();
    if (self) OnGroupValueChanged();
}

int WCmnUI_ToolFlyoutButton::OnItemLButtonDblClk(unsigned, CPoint) {
    if (!HasCurrentItem()) return 0;
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // The tool's control may not exist while its bar is closed, so the handler is taken from the
    // item's bind. An unbound event gives null and is skipped.
    if (auto* const event = dynamic_cast<Framework::IEventBind*>(CurrentItem().GetBind(L"onDoubleClick"))) {
        using Invokable = Framework::BindingHelpers::IInvokable<void()>;
        if (auto* const method = dynamic_cast<Invokable*>(event->GetInvokable()))
            TmsPlatform::CallProgram(L"onDoubleClick", [&] { method->Invoke(); });
    }
    if (!self) return 0;
    ThrowFocusToDocumentIfRequired();
    return 0;
}
