#pragma once

#include "buttons/DropDownButtonHelper.h"
#include "buttons/UIItem_BaseDropDownButton.h"

// A press anywhere on the button opens the pop-up. The button looks pressed while the pop-up is open or about
// to open.
class WCmnUI_UIItem_SimpleDropDownButton : public WSimpleDropDownButtonHelper,
                                           public WCmnUI_UIItem_BaseDropDownButton {
public:
    void DDBInvalidate(const CRect&) override { InvalidateItem(true); }
    int OnDDBDropDown() override;

    void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) override;
    void CloseUpPopup(unsigned flags, CPoint point) override;

    unsigned GetButtonState() override;
    void SetButtonState(unsigned) override { InvalidateItem(false); }
    void OnClick() override {}
    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonUp(unsigned flags, CPoint point) override;
    int OnItemSetFocus() override;
    int OnItemKillFocus() override;
    void OnMnemonicFired() override;
    // While the pop-up is open, keys may move the focus only to another button of this class.
    bool AllowsFocusMoveTo(_ICmnUI_UIItem* next) override {
        return !IsPopupOpen() || dynamic_cast<WCmnUI_UIItem_SimpleDropDownButton*>(next);
    }
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    unsigned GetDropDownArrowWidth() const override { return DDBGetDropDownBtnWidth(GetLayoutMetrics()); }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
};
