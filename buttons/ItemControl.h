#pragma once

#include "items/ClassicControl.h"
#include "items/UIItem.h"

// Base of controls without a native window. The control object itself is the item that its container places.
template <class Self, class Item>
class WItemControl : public ClassicControl<Self, WCmnUI_Control, Item> {
public:
    using ClassicControl<Self, WCmnUI_Control, Item>::ClassicControl;

protected:
    // Reads the bound icon and the enabled state before the item is added to its container. The next update
    // reads all other properties.
    int CreateBoundItem(_ICmnUI_UIItemContainer& container) {
        this->OnItemCreated();
        return WCmnUI_UIItem::CreateItem(container);
    }
};
