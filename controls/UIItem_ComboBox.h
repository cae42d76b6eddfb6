#pragma once

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/combo.h"

// Whether a combo has a field is decided when its window is made, so that another one takes its place. False:
// there is none.
bool RemakeWindow(WCmnUI_UIItem_Wnd& combo);

// A combo box window as an item. What the window tells its parent comes to its hooks first.
class WCmnUI_UIItem_ComboBox : public WAutoSizeCombo, public WCmnUI_UIItem_Wnd {
public:
    ~WCmnUI_UIItem_ComboBox() override { DeleteEdit(); }

    int CreateItem(CWnd* parent) override;  // the window exists by then
    using WCmnUI_UIItem::CreateItem;
    void Ok() override;      // an open list closes on its highlighted row ...
    void Cancel() override;  // ... or without a choice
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

    bool isAccepting = false;  // the window may ask for the same while it is told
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
    void TellCaretMoved();
};
