#pragma once
// Combo boxes whose edit is an object, and whose list is as high as its rows.

#include "platform/tmsctl/edit.h"

inline constexpr UINT WM_TAMSOCOMBO_ACCEPT = 0x464;  // an open list closes on its highlighted row
inline constexpr UINT WM_TAMSOCOMBO_CANCEL = 0x465;  // an open list closes, the former selection returns

// The edit of an editable combo, which is its parent.
class WTamsoComboEdit : public CEdit {
public:
    const AFX_MSGMAP* GetMessageMap() const override;
};

class WTamsoComboBox : public CComboBox, public WWndPlugInClient {
public:
    WTamsoComboBox();

    const AFX_MSGMAP* GetMessageMap() const override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // The object for the edit of an editable combo, or null for none. The caller's item owns and deletes it.
    virtual WTamsoComboEdit* ConstructComboEdit();

    WTamsoComboEdit* comboEdit = nullptr;  // set when the window is created; not owned

private:
    void AttachComboEdit();
};

// Each hook answers non-zero when it has handled the notification of its name.
class WAutoSizeCombo : public WTamsoComboBox {
public:
    virtual int GetMaxDropHeight();
    virtual int GetMinDropHeight();
    virtual int OnDropDown();
    virtual int OnEditCaretMoved();
    virtual int OnCloseUp();
    virtual int OnDblClk();
    virtual int OnEditChange();
    virtual int OnEditUpdate();
    virtual int OnErrSpace();
    virtual int OnSelEndCancel();
    virtual int OnSelEndOk();
    virtual int OnKillFocus();
    virtual int OnSelChange();
    virtual int OnSetFocus();

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void FitDropHeight();
};
