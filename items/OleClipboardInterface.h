#pragma once

#include "platform/clipboard.h"

namespace Framework::Internal {

// The program's way to the system clipboard.
class OleClipboardInterface : public TmsClip::IClipboard {
public:
    Notifications GetNotifications() override { return {}; }
    TmsClip::DataPtr GetData() override;
    bool IsOwner() override;
    void OnNotification1() override {}
    void OnNotification2() override {}
    HRESULT Clear() override;
    void Flush() override;
};

}  // namespace Framework::Internal
