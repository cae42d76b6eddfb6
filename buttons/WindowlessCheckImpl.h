/*
 * Ties a check button control to an item without a window: a click toggles the control, and the
 * control sets the visible state through SetCheck.
 */
#pragma once

#include "buttons/CheckButton.h"
#include "buttons/WindowlessButtonImpl.h"

// Uses the base template, because WWindowlessButtonImpl takes a WButton and would call its Invoke.
class WWindowlessCheckImpl : public WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>,
                             public AbstractCheckButtonImpl {
public:
    explicit WWindowlessCheckImpl(WCheckButton& control)
        : WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>(control), AbstractCheckButtonImpl(control) {}

    void SetCheck(bool check) override { CheckItem(check); }
    void SetIndeterminate() override {}  // this button cannot show a third state

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;

protected:
    void FireCommand(unsigned short, unsigned short, HWND) override { CheckButton().Toggle(); }
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
};
