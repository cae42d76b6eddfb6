#pragma once
#include "platform/tmsctl/plug-ins.h"

class WTamsoEdit : public CEdit, public WWndPlugInClient {
public:
    WTamsoEdit();

    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    int OnCreate(CREATESTRUCT* create);
};
