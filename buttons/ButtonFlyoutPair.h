#pragma once

#include "buttons/DropDownWindowLauncher.h"
#include "buttons/ItemControl.h"
#include "buttons/UIItem_CommandDropDownButton.h"
#include "uiconfig/GlobalItemProperties.h"

// A button with an arrow beside it. The button fires "onInvoke", the arrow opens a flyout bar, a dialog or a
// drop-down window.
class WButtonFlyoutPair : public WItemControl<WButtonFlyoutPair, WCmnUI_UIItem_CommandDropDownButton>,
                          public WDropDownWindowLauncher {
public:
    explicit WButtonFlyoutPair(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int OnDDBDropDown() override;
    void PopupOnDestroy() override {
        WCmnUI_UIItem_CommandDropDownButton::PopupOnDestroy();
        // Forgets the closed dialog. If another button opens it next, this button must not close it.
        if (!GlobalItemProps().HasFlyoutBarRef()) popupName = {};
    }
    bool CanPressWhileOwner() override { return true; }
    bool CanBlockPianoMode() override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    void OnClick() override;

private:
    void OnDropDownChanged();

    IEventBinding onInvoke;
    ITamsoBinding<WCmnUI_Guid> dropDownRef;
    ITamsoBinding<WCmnUI_Guid> dropDownTemplate;
    TmsStringT<wchar_t> popupRef;
    TmsStringT<wchar_t> dialogName;  // id of the dialog that `popupRef` opens
};
