#include "buttons/ButtonFlyoutPair.h"

#include "binding/ControlProp.h"
#include "buttons/DropDownDialog.h"
#include "items/AfterUse.h"
#include "items/ElementFactory.h"
#include "items/UIItemContainer.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

const ElementRegistration<ElementFactory<WButtonFlyoutPair>> buttonFlyoutPair_factoryfactory(
    L"buttonFlyoutPair");

}  // namespace

WButtonFlyoutPair::WButtonFlyoutPair(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      dropDownRef(TmsUtils::MakeDelegate<&WButtonFlyoutPair::OnDropDownChanged>(this)),
      dropDownTemplate(TmsUtils::MakeDelegate<&WButtonFlyoutPair::OnDropDownChanged>(this)) {
    arrowOverride = BesideOverride;
}

BindingMap WButtonFlyoutPair::GetBindingMap() {
    static const BindingMapDestructor map{
        Event<void()>(L"onInvoke", &WButtonFlyoutPair::onInvoke),
        Prop(L"dropDownRef", &WButtonFlyoutPair::dropDownRef),
        Prop(L"dropDownTemplate", &WButtonFlyoutPair::dropDownTemplate),
    };
    return map;
}

bool WButtonFlyoutPair::CanBlockPianoMode() { return !GlobalItemProps().HasFlyoutBarRef(); }

int WButtonFlyoutPair::CreateItem(_ICmnUI_UIItemContainer& container) {
    dropDownRef.Update(true);
    dropDownTemplate.Update(true);
    return CreateBoundItem(container);
}

void WButtonFlyoutPair::OnDropDownChanged() {
    if (dropDownRef->IsEmpty()) return;
    popupRef = dropDownRef->GetString();
    const TmsStringT<wchar_t> newName =
        PrepareDropDownDialog(GlobalItemProps(), dropDownRef, dropDownTemplate);
    if (newName != dialogName) CloseOwnPopup(false);
    dialogName = newName;
}

int WButtonFlyoutPair::OnDDBDropDown() {
    if (GlobalItemProps().HasFlyoutBarRef())
        return !GlobalItemProps().GetFlyoutBarRef().IsEmpty() && OpenFlyoutBar();

    if (popupRef.IsEmpty()) {
        const CRect site = GetLayoutRect();
        return Launch(GetParentContainerWnd(), &site, !IsInFlyout());
    }
    if (IUserInterfaceMgr* const uiMgr = GetUIMgr()) {
        IDataContext* const context = PopupGetDataContext();
        if (!uiMgr->IsFrameOpen(dialogName, context)) {
            ShowPopupDialog(popupRef);
            return 0;
        }
        const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
        uiMgr->HideOrDestroyFrame(dialogName, context);
        if (self) ReturnFocusAfterUse(*this, Use::Changed);
    }
    return 0;
}

void WButtonFlyoutPair::OnClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WCmnUI_UIItem_Button::OnClick();
    if (self) onInvoke.Fire();
}
