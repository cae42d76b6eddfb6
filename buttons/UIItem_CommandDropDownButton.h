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
    // The whole face opens the pop-up for a finger or a pen.
    virtual bool UsesTouchFlyoutZone() { return false; }

    void DropDownPopup(unsigned flags, CPoint point, bool fromKeyboard) override;
    void CloseUpPopup(unsigned flags, CPoint point) override;
    void PopupOnDestroy() override { DDBReset(); }  // the press may have ended in it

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
    bool OpenFlyoutBar();  // that the item's definition names
    // Held for a while, or pulled to where it opens.
    virtual bool OpensWhenHeld() { return false; }

    void DrawUIItem(const Framework::DCXCDC& dc) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;

private:
    bool IsPulledOpen();
};
