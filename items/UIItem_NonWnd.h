#pragma once

#include "items/UIItem.h"

// An item without a window, painted by its container.
class WCmnUI_UIItem_NonWnd : public WCmnUI_UIItem {
public:
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    CRect GetPadding() override;
};
