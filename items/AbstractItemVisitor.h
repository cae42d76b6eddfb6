#pragma once

#include "core/Forward.h"

// One operation for each kind of item; hosts implement it.
class WCmnUI_AbstractItemVisitor {
public:
    virtual void VisitStackedSpin(WCmnUI_UIItem_StackedSpinCtrl& item) = 0;
    virtual void VisitSpin(WCmnUI_UIItem_SpinCtrl& item) = 0;
    virtual void VisitSlider(WCmnUI_UIItem_SliderCtrl& item) = 0;
    virtual void VisitPopupSlider(WCmnUI_UIItem_PopupSliderSpinCtrl& item) = 0;
    virtual void VisitEditBox(WCmnUI_UIItem_EditBox& item) = 0;
    virtual void VisitComboBox(WCmnUI_UIItem_ComboBox& item) = 0;
    virtual void VisitCellCombo(WCmnUI_CellCombo& item) = 0;
    virtual void VisitToolsPlaceholder(WCmnUI_UIItem_ToolsPlaceholder& item) = 0;
    virtual void VisitPlaceholder(WCmnUI_UIItem_PlaceHolder& item) = 0;
    virtual void VisitSpacer(WCmnUI_UIItem_Spacer& item) = 0;
    virtual void VisitNonWnd(WCmnUI_UIItem_NonWnd& item) = 0;
    virtual void VisitColorSwatch(WCmnUI_UIItem_ColorSwatch& item) = 0;
    virtual void VisitStatusText(WCmnUI_UIItem_StatusText& item) = 0;
    virtual void VisitWnd(WCmnUI_UIItem_Wnd& item) = 0;
    virtual void VisitDynamicButton(WCmnUI_UIItem_Button& item) = 0;
    virtual void VisitMenuButton(WCmnUI_UIItem_MenuButton& item) = 0;
    virtual void VisitMacroButton(WCmnUI_UIItem_MacroButton& item) = 0;
    virtual void VisitFlyoutBuddyButton(WCmnUI_UIItem_FlyoutBuddyButton& item) = 0;
    virtual void VisitTimedFlyoutButton(WCmnUI_UIItem_TimedFlyoutButton& item) = 0;
    virtual void VisitFlyoutButton(WCmnUI_UIItem_FlyoutButton& item) = 0;
    virtual void VisitDropDownDlgBtn(WCmnUI_DropDownDlgBtn& item) = 0;
    virtual void VisitCommandDropDownButton(WCmnUI_UIItem_CommandDropDownButton& item) = 0;
    virtual void VisitSimpleDropDownButton(WCmnUI_UIItem_SimpleDropDownButton& item) = 0;
    virtual void VisitInvisibleButton(WCmnUI_UIItem_InvisibleButton& item) = 0;
    virtual void VisitBaseDropDownButton(WCmnUI_UIItem_BaseDropDownButton& item) = 0;
    virtual void VisitButton(WCmnUI_UIItem_Button& item) = 0;
    virtual void VisitItem(WCmnUI_UIItem& item) = 0;

protected:
    ~WCmnUI_AbstractItemVisitor() = default;
};
