#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/slider.h"

// An item that is a spin edit with a slider in a pop-up.
class WCmnUI_UIItem_PopupSliderSpinCtrl : public WCmnUIPopUpSliderSpinnerCtrl, public WCmnUI_UIItem_Wnd {
public:
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;
    void Cancel() override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
    void OnSliderEnded(bool accepts) override { accepts ? Ok() : Cancel(); }
    void OnSpinUp(UINT flags) override;  // may return the focus to the document
};
