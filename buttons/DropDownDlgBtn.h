#pragma once

#include "buttons/DropDownWindowLauncher.h"
#include "buttons/ItemControl.h"
#include "buttons/UIItem_SimpleDropDownButton.h"

// A button that opens a dialog; a second press closes the dialog. "dropDownRef" names the dialog, or an item
// for which a dialog is made. If it is empty, the button opens a window that the program creates.
class WCmnUI_DropDownDlgBtn : public WItemControl<WCmnUI_DropDownDlgBtn, WCmnUI_UIItem_SimpleDropDownButton>,
                              public WDropDownWindowLauncher {
public:
    explicit WCmnUI_DropDownDlgBtn(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    int OnDDBDropDown() override;
    bool IsPopupOpen() override;
    void PopupOnOk() override { OnPopupEnded(); }
    void PopupOnCancel() override { OnPopupEnded(); }
    void PopupOnDestroy() override { popupName = {}; }
    void OnWindowClosed() override;
    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonUp(unsigned flags, CPoint point) override;
    int OnItemMouseMove(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    int OnItemSetFocus() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForIcon() override;

private:
    void OnDropDownChanged();
    void OnCheckChanged() { CheckItem(check != 0); }
    void OnPopupEnded();

    ITamsoBinding<WCmnUI_Guid> dropDownRef;
    ITamsoBinding<WCmnUI_Guid> dropDownTemplate;
    ITamsoBinding<TmsStringT<wchar_t>> arrowStyle;
    ITamsoBinding<TmsStringT<wchar_t>> sizeType;
    ITamsoBinding<int> check;
    TmsStringT<wchar_t> dropDownId;  // the text of "dropDownRef"
    TmsStringT<wchar_t> dialogId;    // id of the dialog, which other buttons may open, too
};
