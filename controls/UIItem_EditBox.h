#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/edit.h"

// An edit window as an item. Its notifications go to the functions OnChange to OnVScroll first. If one
// returns other than 0, the parent does not get the notification.
class WCmnUI_UIItem_EditBox : public WTamsoEdit, public WCmnUI_UIItem_Wnd {
public:
    using WCmnUI_UIItem::CreateItem;
    int CreateItem(CWnd* parent) override;  // call it when the window exists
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
