#pragma once

#include "controls/grids/UIItem_SpinBase.h"
#include "items/UIItem_Wnd.h"

// An item that is a spin edit.
class WCmnUI_UIItem_SpinCtrl : public WCmnUI_UIItem_SpinBase, public WCmnUI_UIItem_Wnd {
public:
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;
    void Cancel() override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
};
