#pragma once

#include "items/ClassicControl.h"
#include "items/UIItem.h"

// A control without a window, which is its own item.
template <class Self, class Item>
class WItemControl : public ClassicControl<Self, WCmnUI_Control, Item> {
public:
    using ClassicControl<Self, WCmnUI_Control, Item>::ClassicControl;

protected:
    // Most of these controls are told of their first values before they stand in their container.
    int CreateBoundItem(_ICmnUI_UIItemContainer& container) {
        this->OnItemCreated();
        return WCmnUI_UIItem::CreateItem(container);
    }
};
