/*
 * Gives a native combo box a typed interface. The inline methods pack their arguments into WPARAM
 * and LPARAM and cast the answer back, so error codes of the control reach the caller as plain
 * numbers. The object itself stores neither rows nor texts; the control holds them.
 */
#pragma once
// Each function except Create sends a message to the control. The codes are in comctl/combo-box.h.

#include "platform/comctl/combo-box.h"
#include "platform/mfc/window.h"

class CComboBox : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetCount() const { return static_cast<int>(SendMessage(CB_GETCOUNT)); }
    int GetCurSel() const { return static_cast<int>(SendMessage(CB_GETCURSEL)); }
    // The cast keeps the sign: row -1 arrives as a WPARAM with all bits set, which removes the
    // selection.
    int SetCurSel(int row) { return static_cast<int>(SendMessage(CB_SETCURSEL, static_cast<WPARAM>(row))); }
    int AddString(const wchar_t* text) { return static_cast<int>(SendMessage(CB_ADDSTRING, 0, Text(text))); }
    int InsertString(int row, const wchar_t* text) {
        return static_cast<int>(SendMessage(CB_INSERTSTRING, static_cast<WPARAM>(row), Text(text)));
    }
    int DeleteString(UINT row) { return static_cast<int>(SendMessage(CB_DELETESTRING, row)); }
    void ResetContent() { SendMessage(CB_RESETCONTENT); }
    int FindStringExact(int after, const wchar_t* text) const {
        return static_cast<int>(SendMessage(CB_FINDSTRINGEXACT, static_cast<WPARAM>(after), Text(text)));
    }
    int GetLBTextLen(int row) const {
        return static_cast<int>(SendMessage(CB_GETLBTEXTLEN, static_cast<WPARAM>(row)));
    }
    std::wstring GetLBText(int row) const;
    // CB_ERR arrives here as a value with all bits set, so it looks the same as stored data of -1.
    DWORD_PTR GetItemData(int row) const {
        return static_cast<DWORD_PTR>(SendMessage(CB_GETITEMDATA, static_cast<WPARAM>(row)));
    }
    int SetItemData(int row, DWORD_PTR data) {
        return static_cast<int>(
            SendMessage(CB_SETITEMDATA, static_cast<WPARAM>(row), static_cast<LPARAM>(data)));
    }
    BOOL LimitText(int characters) {
        return static_cast<BOOL>(SendMessage(CB_LIMITTEXT, static_cast<WPARAM>(characters)));
    }
    void ShowDropDown(BOOL show = TRUE) { SendMessage(CB_SHOWDROPDOWN, static_cast<WPARAM>(show)); }
    BOOL GetDroppedState() const { return static_cast<BOOL>(SendMessage(CB_GETDROPPEDSTATE)); }
    BOOL SetCueBanner(const wchar_t* text) {
        return static_cast<BOOL>(SendMessage(CB_SETCUEBANNER, 0, Text(text)));
    }

private:
    // Passes the bare pointer without a copy, so the text must live at least until SendMessage
    // returns.
    static LPARAM Text(const wchar_t* text) { return reinterpret_cast<LPARAM>(text); }
};
