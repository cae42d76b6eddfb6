#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/combo.h"
#include "platform/utils/delegate.h"

// Creates the window of a combo anew after "editable" has changed, because an existing window cannot get or
// lose its text field. Calls `showValues` for the new window. A combo that had the focus gets it back.
void RecreateWindow(WCmnUI_UIItem_Wnd& combo, TmsUtils::function_view<void()> showValues);

// A combo box window as an item. Each of its notifications first calls a function such as OnDropDown. The
// parent only gets the notification if that function returns 0.
class WCmnUI_UIItem_ComboBox : public WAutoSizeCombo, public WCmnUI_UIItem_Wnd {
public:
    ~WCmnUI_UIItem_ComboBox() override { DeleteEdit(); }

    int CreateItem(CWnd* parent) override;  // call Create first: this does not create the window
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;      // closes an open list and takes the chosen row
    void Cancel() override;  // closes an open list without a choice
    int WantReturn() const override { return isDropped; }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    BOOL DestroyWindow() override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    WTamsoComboEdit* ConstructComboEdit() override;
    int OnDropDown() override;
    int OnCloseUp() override;
    int OnSelEndCancel() override;
    int OnSelEndOk() override;

private:
    void DeleteEdit();
    int CallHook(int code);

    bool isAccepting = false;  // Ok is running, and must not be called again by the window's notification
    bool isCancelling = false;
    bool isDropped = false;
};

// The field of an editable combo.
class WCmnUI_UIItem_ComboEdit : public WTamsoComboEdit {
public:
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnLButtonUp(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeatCount, UINT flags);
    void NotifyCaretMoved();
};
