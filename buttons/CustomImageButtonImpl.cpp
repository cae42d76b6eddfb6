/*
 * Invokes the button after the base class has handled the click, unless that has destroyed the
 * item.
 */
#include "buttons/CustomImageButtonImpl.h"

void WCustomImageButtonImpl::OnClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WCmnUI_UIItem_Button::OnClick();
    if (self) Button().Invoke();
}
