#pragma once

#include "buttons/UIItem_FlyoutButton.h"

// Replaces an item that is too wide for a vertical bar, and opens a flyout with that item.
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
