#pragma once
#include "platform/tmsctl/plug-ins.h"

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && GetModify(); }  // news must not replace it
    // Whether the user has made another text of the one that the program had shown.
    bool IsEdited() const { return GetModify() && GetWindowText() != shownText; }

protected:
    int OnCreate(CREATESTRUCT* create);

private:
    LRESULT OnSetText(WPARAM, LPARAM text);

    std::wstring shownText;
};
