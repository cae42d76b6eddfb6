/*
 * Fills one table of item creators on the first call and returns the same table each time.
 */
#include "core/UIItemCreators.h"

#include "buttons/UIItem_FlyoutBuddyButton.h"
#include "buttons/UIItem_MacroButton.h"
#include "buttons/UIItem_MenuButton.h"
#include "items/UIItem_Spacer.h"

namespace Framework::UI::Experimental {
namespace {

template <class Item>
ICmnUI_UIItem* Make() {
    return new Item;
}

}  // namespace

UIItemCreators& GetUIItemCreators() {
    // Callers get a reference to this shared table, so assigning to a member changes it for all
    // later callers.
    static UIItemCreators creators = [] {
        UIItemCreators table;
        table.commandButton = Make<WCmnUI_UIItem_Button>;
        table.menuButton = Make<WCmnUI_UIItem_MenuButton>;
        table.flyoutBuddyButton = Make<WCmnUI_UIItem_FlyoutBuddyButton>;
        table.macroButton = Make<WCmnUI_UIItem_MacroButton>;
        table.spacer = Make<WCmnUI_UIItem_Spacer>;
        return table;
    }();
    return creators;
}

}  // namespace Framework::UI::Experimental
