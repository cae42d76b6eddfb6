#pragma once

#include "buttons/UIItem_SimpleDropDownButton.h"
#include "platform/mfc/menu.h"

class _ICmnUI_ModeData;
struct GeneratedEntryText;

// Shows a native menu as a flyout bar with an item for each entry. An entry with a submenu becomes a button
// of this class, too.
class WCmnUI_UIItem_MenuButton : public WCmnUI_UIItem_SimpleDropDownButton {
public:
    int OnDDBDropDown() override;
    virtual CMenu* GetMenu();  // null: none was set

    void SetSubMenu(HMENU newMenu) override { menu = newMenu; }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

private:
    int ShowMenuAsFlyout();
    void AddEntry(_ICmnUI_ModeData& mode, int position, const GeneratedEntryText& text);

    HMENU menu = nullptr;  // not owned
};
