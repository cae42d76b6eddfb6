#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/edit.h"

// An edit window as an item. Each of its notifications first calls one of the functions from OnChange to
// OnVScroll. The parent only gets the notification if that function returns 0.
class WCmnUI_UIItem_EditBox : public WTamsoEdit, public WCmnUI_UIItem_Wnd {
public:
    using WCmnUI_UIItem::CreateItem;
    int CreateItem(CWnd* parent) override;  // call Create first: this does not create the window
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
