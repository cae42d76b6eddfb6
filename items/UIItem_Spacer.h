#pragma once

#include "items/UIItem_NonWnd.h"

// A separator, drawn as a line.
class WCmnUI_UIItem_Spacer : public WCmnUI_UIItem_NonWnd {
public:
    int GetCaptionText(TmsStringT<wchar_t>& text) const override;
    int ForceVerticalItemOrientation(int force) override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_SEPARATOR; }

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void DrawUIItem(const Framework::DCXCDC& dc) override;

private:
    bool FollowsHorizontalLayout() const;
    // Whether the items are arranged from top to bottom.
    bool IsVerticalArrangement(const CMNUI_ITEM_APPEARANCE& appearance) const;

    int forceVertical = 0;
};
