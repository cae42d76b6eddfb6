#pragma once

#include "binding/EventBinding.h"
#include "items/Control.h"
#include "items/UIItem.h"

// A control that is its own item.
template <class Item>
class WItemControl : public Item, public WCmnUI_Control {
public:
    explicit WItemControl(WCmnUI_GlobalItemProperties& properties) : WCmnUI_Control(properties) {}

    void UpdateItem() override { UpdateFromBindings(GetForceRefresh()); }
    void ShowItem(int show, Framework::IWindowMover& mover) override {
        if (!show || VisibleBinding()) Item::ShowItem(show, mover);
    }
    Framework::ImageList GetImageList() override { return WCmnUI_Control::GetImageList(); }

protected:
    void EnableControl(int enabled) override { this->EnableItem(enabled); }
    void ShowControl(int shown) override { this->SetItemVisibility(shown); }
    void SetToolTip(TmsStringT<wchar_t> text) override { this->SetToolTipText(text); }

    // Most of these controls are told of their first values before they stand in their container.
    int CreateBoundItem(_ICmnUI_UIItemContainer& container) {
        OnItemCreated();
        return WCmnUI_UIItem::CreateItem(container);
    }
};
