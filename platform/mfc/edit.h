/*
 * Gives the messages of an edit control typed methods; the class adds no fields, so every getter
 * asks the control itself and the window must exist before a call.
 */
#pragma once
// The functions send messages to the control. comctl/edit.h declares most of these messages.

#include "platform/comctl/edit.h"
#include "platform/mfc/window.h"

class CEdit : public CWnd {
public:
    using CWnd::Create;
    virtual BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void GetSel(int& start, int& end) const;
    // SetSel(0, -1) selects the whole text.
    void SetSel(int start, int end, BOOL noScroll = FALSE);
    void ReplaceSel(const wchar_t* text, BOOL canUndo = FALSE);
    BOOL GetModify() const { return static_cast<BOOL>(SendMessage(EM_GETMODIFY)); }
    void SetModify(BOOL modified = TRUE) { SendMessage(EM_SETMODIFY, static_cast<WPARAM>(modified)); }
    void LimitText(int characters = 0) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(characters)); }
    BOOL SetReadOnly(BOOL readOnly = TRUE) {
        return static_cast<BOOL>(SendMessage(EM_SETREADONLY, static_cast<WPARAM>(readOnly)));
    }
    void SetMargins(UINT left, UINT right) {
        // Both margins share one value, the left one in the low 16 bits and the right one in the
        // high 16 bits, so neither can exceed 65535.
        SendMessage(EM_SETMARGINS, EC_LEFTMARGIN | EC_RIGHTMARGIN, MAKELPARAM(left, right));
    }
    DWORD GetMargins() const { return static_cast<DWORD>(SendMessage(EM_GETMARGINS)); }
    BOOL SetCueBanner(const wchar_t* text, BOOL whenFocused = FALSE);
    void Cut() { SendMessage(WM_CUT); }
    void Copy() { SendMessage(WM_COPY); }
    void Paste() { SendMessage(WM_PASTE); }
    void Clear() { SendMessage(WM_CLEAR); }
    BOOL Undo() { return static_cast<BOOL>(SendMessage(EM_UNDO)); }
    void EmptyUndoBuffer() { SendMessage(EM_EMPTYUNDOBUFFER); }
    BOOL CanUndo() const { return static_cast<BOOL>(SendMessage(EM_CANUNDO)); }
};
