/*
 * Declares an interface for double dispatch over item classes: the item picks the method, and the
 * visitor supplies what happens there. Each method receives a modifiable reference to the item and
 * returns nothing, so results have to be kept in the visitor. All methods are pure, so a concrete
 * visitor must define every one of them, and a method added here breaks each visitor until it
 * follows suit.
 */
#pragma once

// Declarations are enough for the references below. A visitor that uses an item's members must
// include the header of that class.
class WCmnUI_CellCombo;
class WCmnUI_DropDownDlgBtn;
class WCmnUI_UIItem;
class WCmnUI_UIItem_BaseDropDownButton;
class WCmnUI_UIItem_Button;
class WCmnUI_UIItem_ColorSwatch;
class WCmnUI_UIItem_ComboBox;
class WCmnUI_UIItem_CommandDropDownButton;
class WCmnUI_UIItem_EditBox;
class WCmnUI_UIItem_FlyoutBuddyButton;
class WCmnUI_UIItem_FlyoutButton;
class WCmnUI_UIItem_InvisibleButton;
class WCmnUI_UIItem_MacroButton;
class WCmnUI_UIItem_MenuButton;
class WCmnUI_UIItem_NonWnd;
class WCmnUI_UIItem_PlaceHolder;
class WCmnUI_UIItem_PopupSliderSpinCtrl;
class WCmnUI_UIItem_SimpleDropDownButton;
class WCmnUI_UIItem_SliderCtrl;
class WCmnUI_UIItem_Spacer;
class WCmnUI_UIItem_SpinCtrl;
class WCmnUI_UIItem_StackedSpinCtrl;
class WCmnUI_UIItem_StatusText;
class WCmnUI_UIItem_TimedFlyoutButton;
class WCmnUI_UIItem_ToolsPlaceholder;
class WCmnUI_UIItem_Wnd;

// Lets programs handle items by their class: `AcceptVisitor` of an item calls the function for the item's
// class or for a base of it.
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
    // Takes the same type as VisitButton, so the parameter does not tell the two cases apart; only
    // the method that was called does.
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
    // Protected and not virtual, so deleting a visitor through this interface does not compile.
    // Whoever creates a visitor destroys it by its own type, for example as a local variable.
    ~WCmnUI_AbstractItemVisitor() = default;
};
