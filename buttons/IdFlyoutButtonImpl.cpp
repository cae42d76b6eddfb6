#include "buttons/IdFlyoutButtonImpl.h"

#include "buttons/IdentifierButton.h"

WIdFlyoutButtonImpl::WIdFlyoutButtonImpl(IdentifierButton& control)
    : WWindowlessFlyoutButtonImpl(control), identifierButton(control) {}

void WIdFlyoutButtonImpl::SetClickPosition(const CPoint&) { identifierButton.ActivateIdentifier(); }

void WIdFlyoutButtonImpl::OnClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    identifierButton.ActivateIdentifier();
    if (self) WWindowlessFlyoutButtonImpl::OnClick();
}

int WIdFlyoutButtonImpl::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WWindowlessFlyoutButtonImpl::GetItemAppearance(appearance);
    appearance.kind = Arrow_None;
    return result;
}
