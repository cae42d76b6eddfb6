#pragma once
#include "platform/comctl/native-control.h"
#include "platform/tmsctl/plug-ins.h"

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;
    // Whether the user has made another text of the one that the program had shown.
    bool IsEdited() const { return SendMessage(TmsControls::WM_ISEDITED) != 0; }
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && IsEdited(); }  // news must not replace it
    void ReplaceText(const TmsStringT<wchar_t>& text);  // and what is typed next replaces that

protected:
    int OnCreate(CREATESTRUCT* create);
};
