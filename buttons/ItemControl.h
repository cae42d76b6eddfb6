#pragma once

#include "items/ClassicControl.h"
#include "items/UIItem.h"

// A control without a window, which is its own item.
template <class Self, class Item>
class WItemControl : public ClassicControl<Self, WCmnUI_Control, Item> {
public:
    using ClassicControl<Self, WCmnUI_Control, Item>::ClassicControl;

protected:
    // Passes the bound values to the control before the item is added to its container, as most controls
    // without a window need it.
    int CreateBoundItem(_ICmnUI_UIItemContainer& container) {
        this->OnItemCreated();
        return WCmnUI_UIItem::CreateItem(container);
    }
};
