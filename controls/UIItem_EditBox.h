#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/edit.h"

// An edit window as an item. What the window tells its parent comes to these operations first; an answer
// other than 0 spares the parent.
class WCmnUI_UIItem_EditBox : public WTamsoEdit, public WCmnUI_UIItem_Wnd {
public:
    using WCmnUI_UIItem::CreateItem;
    int CreateItem(CWnd* parent) override;  // the window exists by then
    void DestroyItem() override;
    int OnItemSetFocus() override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    virtual int OnChange() { return 0; }
    virtual int OnErrSpace() { return 0; }
    virtual int OnHScroll() { return 0; }
    virtual int OnKillFocus() { return 0; }
    virtual int OnMaxText() { return 0; }
    virtual int OnSetFocus() { return 0; }
    virtual int OnUpdate() { return 0; }
    virtual int OnVScroll() { return 0; }

    void SelectAll() { SetSel(0, -1); }
};
