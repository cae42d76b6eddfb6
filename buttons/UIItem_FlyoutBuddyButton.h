#pragma once

#include "buttons/UIItem_FlyoutButton.h"

// Stands in a vertical bar for an item that needs more room, and opens a flyout that holds it.
class WCmnUI_UIItem_FlyoutBuddyButton : public WCmnUI_UIItem_FlyoutButton {
public:
    void ShowFlyout() override;

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    unsigned GetCommandID() const override;
    int GetIcon(TmsStringT<wchar_t>& icon) const override;
    int EnableItem(int enable) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

private:
    WCmnUI_GlobalItemProperties& GetBuddyItem() const;
};
