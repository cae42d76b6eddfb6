#pragma once
#include "platform/tmsctl/plug-ins.h"

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;
    bool IsBeingTyped() const { return ::GetFocus() == m_hWnd && GetModify(); }  // news must not replace it

protected:
    int OnCreate(CREATESTRUCT* create);
};
