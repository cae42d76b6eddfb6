/*
 * Joins a radio button control to a windowless item. The control reads and sets the check mark
 * through the item, and the item passes clicks, navigation and preview events on to the control.
 */
#pragma once

#include "buttons/RadioButton.h"
#include "buttons/WindowlessButtonImpl.h"

// A radio button without a window. When the pointer moves onto the button, the program can preview what a
// click would choose.
class WWindowlessRadioImpl : public WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>,
                             public AbstractRadioButtonImpl {
public:
    explicit WWindowlessRadioImpl(WRadioButton& control)
        : WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>(control), AbstractRadioButtonImpl(control) {}

    // A state other than 1 counts as unchecked.
    bool IsChecked() override { return GetCheckState() == 1; }
    void SetCheck(bool check) override { CheckItem(check); }
    void Uncheck() override { CheckItem(0); }

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    // Does not call the base class's OnClick, so a click chooses the button through Activate, not
    // through FireCommand.
    void OnClick() override;
    int OnItemLButtonDblClk(unsigned flags, CPoint point) override;
    int OnItemMouseEnter() override;
    void OnItemPreview() override { RadioButton().FirePreview(); }
    void OnItemCancelPreview() override { RadioButton().CancelPreview(); }
    // Ends the preview just as OnItemCancelPreview does.
    void Cancel() override { RadioButton().CancelPreview(); }
    int OnItemNavigateIn(NavigateBy how) override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
};
