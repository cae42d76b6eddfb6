#pragma once
// Combo boxes whose edit is an object, and whose list is as high as its rows.

#include "platform/mfc/combo-box.h"
#include "platform/mfc/edit.h"
#include "platform/tmsctl/plug-ins.h"

// The edit of an editable combo, which is its parent.
class WTamsoComboEdit : public CEdit {};

// The native combo handles WM_TAMSOCOMBO_ACCEPT and WM_TAMSOCOMBO_CANCEL.
class WTamsoComboBox : public CComboBox, public WWndPlugInClient {
public:
    WTamsoComboBox();

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Makes the object for the edit of an editable combo; null: none. The class that overrides this owns the
    // object and deletes it.
    virtual WTamsoComboEdit* ConstructComboEdit() { return nullptr; }

    WTamsoComboEdit* comboEdit = nullptr;  // set when the window is created; not owned
};

// The functions with names of notifications are hooks; non-zero means handled. The code that receives the
// notifications must call them: OnChildNotify only tells the list its height limits.
class WAutoSizeCombo : public WTamsoComboBox {
public:
    virtual int GetMaxDropHeight();
    virtual int GetMinDropHeight();  // with less room below, the list opens above when there is more
    virtual int OnDropDown() { return 0; }
    virtual int OnEditCaretMoved() { return 0; }
    virtual int OnCloseUp() { return 0; }
    virtual int OnDblClk() { return 0; }
    virtual int OnEditChange() { return 0; }
    virtual int OnEditUpdate() { return 0; }
    virtual int OnErrSpace() { return 0; }
    virtual int OnSelEndCancel() { return 0; }
    virtual int OnSelEndOk() { return 0; }
    virtual int OnKillFocus() { return 0; }
    virtual int OnSelChange() { return 0; }
    virtual int OnSetFocus() { return 0; }

    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
