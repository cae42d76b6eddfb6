#pragma once

#include "buttons/DropDownButtonHelper.h"
#include "buttons/UIItem_BaseDropDownButton.h"

// The face fires the item's command, the arrow part opens the pop-up.
class WCmnUI_UIItem_CommandDropDownButton : public WCommandDropDownButtonHelper,
                                            public WCmnUI_UIItem_BaseDropDownButton {
public:
    void DDBInvalidate(const CRect&) override { InvalidateItem(true); }
    unsigned DDBHitTest(CPoint point) override;
    virtual bool IsDropDownPressed() { return stateFlags & ArrowPressed; }
    virtual bool CanPressWhileOwner() { return false; }
    // Whether a finger or pen opens the pop-up by a press anywhere on the button.
    virtual bool UsesTouchFlyoutZone() { return false; }

    void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) override;
    void CloseUpPopup(unsigned flags, CPoint point) override;
    void PopupOnDestroy() override { DDBReset(); }  // the mouse may have been released over the pop-up

    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonUp(unsigned flags, CPoint point) override;
    int OnItemMouseMove(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    int OnItemSetFocus() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    unsigned GetDropDownArrowWidth() const override { return DDBGetDropDownBtnWidth(GetLayoutMetrics()); }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    bool OpenFlyoutBar();  // the bar named in the item's definition
    // Whether the pop-up also opens when the button is held down, or when the pointer is dragged off the
    // button towards the place of the pop-up.
    virtual bool OpensWhenHeld() { return false; }

    void DrawUIItem(const Framework::DCXCDC& dc) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;

private:
    bool IsDraggedTowardsPopup();
};
