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
    // Whether a finger or pen opens the pop-up by a press anywhere on the button. The preference
    // "TouchOrientedToolFlyouts" can turn this off.
    virtual bool UsesTouchFlyoutZone() { return false; }

    void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) override;
    void CloseUpPopup(unsigned flags, CPoint point) override;
    // Releases the button: if the mouse was released over the pop-up, the button still looks pressed.
    void PopupOnDestroy() override { DDBReset(); }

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
    // Whether the pop-up also opens when the user presses the button and drags the pointer to the side on
    // which the pop-up opens.
    virtual bool OpensWhenDraggedOff() { return false; }

    void DrawUIItem(const Framework::DCXCDC& dc) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;

private:
    bool IsDraggedTowardsPopup();
};
