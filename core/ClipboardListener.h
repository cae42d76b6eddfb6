#pragma once

#include "platform/mfc/window.h"
#include "platform/utils/delegate.h"

// Calls a function whenever the clipboard changes, as long as this object exists.
class WClipboardListener : public CWnd {
public:
    explicit WClipboardListener(TmsUtils::Delegate<void()> callback);
    ~WClipboardListener() override;

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    LRESULT OnClipboardUpdate();

    TmsUtils::Delegate<void()> callback;
};
