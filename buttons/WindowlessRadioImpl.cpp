/*
 * Turns clicks, pointer moves and keyboard navigation on an item into calls to its radio button
 * control. Such a call can destroy the item, so each of these handlers takes a weak reference
 * first and touches the item afterwards only if the reference still holds. The "activateOn"
 * binding decides whether a click or navigation activates the button.
 */
#include "buttons/WindowlessRadioImpl.h"

#include "items/AfterUse.h"

int WWindowlessRadioImpl::CreateItem(_ICmnUI_UIItemContainer& container) {
    RadioButton().SizeTypeBinding().Update(true);
    return CreateBoundItem(container);
}

void WWindowlessRadioImpl::OnClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    CancelTransientWindows();
    // Tested here as well as below, because cancelling the transient windows may already have
    // destroyed the item.
    if (self && RadioButton().ActivateOnBinding().GetValue() == L"click") RadioButton().Activate();
    if (self) ReturnFocusAfterUse(*this, Use::Chosen);
}

int WWindowlessRadioImpl::OnItemLButtonDblClk(unsigned, CPoint) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    RadioButton().FireDoubleClick();
    if (self) ThrowFocusToDocumentIfRequired();
    return 0;
}

int WWindowlessRadioImpl::OnItemMouseEnter() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    RadioButton().SetPreview();
    return self ? WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>::OnItemMouseEnter() : 0;
}

int WWindowlessRadioImpl::OnItemNavigateIn(NavigateBy) {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (RadioButton().ActivateOnBinding().GetValue() == L"navigate") RadioButton().Activate();
    // Focus follows activation, and is skipped if activation destroyed the item.
    return self ? OnItemSetFocus() : 0;
}

Framework::LayoutProperties WWindowlessRadioImpl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_Button::CalculateLayoutProperties(dock);
    if (HasNoSize(properties)) return properties;
    const TmsStringT<wchar_t>& sizeType = RadioButton().SizeTypeBinding();
    ApplySizeType(properties, GetLayoutMetrics(), sizeType);
    AddButtonMargins(properties, GetSystemEdgeMargins(), sizeType);
    return properties;
}
