#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/slider.h"

// An item that is a slider.
class WCmnUI_UIItem_SliderCtrl : public WCmnUISliderCtrl, public WCmnUI_UIItem_Wnd {
public:
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int OnItemNavigateIn(NavigateBy how) override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    void FillBackground(CDC& dc, const CRect& rect) override;  // in the background color of the container
    void OnThumbUp() override;                                 // may return the focus to the document

protected:
    WCmnUISliderBuddyEdit* GetEdit() const { return dynamic_cast<WCmnUISliderBuddyEdit*>(GetBuddy()); }
};
