#pragma once

#include "buttons/UIItem_Button.h"

// Takes room in a bar and nothing else: no face, no tooltip, no focus, no click.
class WCmnUI_UIItem_InvisibleButton : public WCmnUI_UIItem_Button {
public:
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;
    int IsItemEnabled() const override { return 0; }
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_INVISIBLE; }
    bool CanJoinButtonGroup() override { return false; }
    void OnClick() override {}
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    void DrawUIItem(const Framework::DCXCDC&) override {}
};
