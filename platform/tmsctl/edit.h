#pragma once
#include "platform/tmsctl/plug-ins.h"

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;
    // Whether the user has made another text of the one that the program had shown.
    bool IsEdited() const { return GetModify() && GetWindowText() != shownText; }
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && IsEdited(); }  // news must not replace it

protected:
    int OnCreate(CREATESTRUCT* create);

private:
    LRESULT OnSetText(WPARAM, LPARAM text);
    LRESULT OnSetModify(WPARAM isModified, LPARAM);

    std::wstring shownText;  // or taken over since
};
