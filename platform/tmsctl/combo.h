#pragma once
// Combo boxes in which derived classes can extend the edit field and limit the height of the list.

#include "platform/mfc/combo-box.h"
#include "platform/mfc/edit.h"
#include "platform/tmsctl/plug-ins.h"

// The edit field of an editable combo. The combo is its parent.
class WTamsoComboEdit : public CEdit {};

// A native combo. The messages WM_TAMSOCOMBO_ACCEPT and WM_TAMSOCOMBO_CANCEL close its list.
class WTamsoComboBox : public CComboBox, public WWndPlugInClient {
public:
    WTamsoComboBox();

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // Returns the object for the edit of an editable combo, or null if none is needed. The derived class owns
    // the object and deletes it.
    virtual WTamsoComboEdit* ConstructComboEdit() { return nullptr; }

    WTamsoComboEdit* comboEdit = nullptr;  // set when the window is created; not owned
};

// The functions from OnDropDown to OnSetFocus are hooks for notifications; non-zero means handled. This class
// does not call them: a derived class must do so when it gets the notifications.
class WAutoSizeCombo : public WTamsoComboBox {
public:
    virtual int GetMaxDropHeight();
    // Matters only if the list does not fit below the combo. Returns how much room below the combo is still
    // enough to open the list there, shortened and with a scroll bar. If there is less room, or not enough
    // for five rows, the list opens on the side that has more room.
    virtual int GetMinDropHeight();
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
