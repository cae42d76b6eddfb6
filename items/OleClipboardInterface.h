#pragma once

#include "platform/clipboard.h"

namespace Framework::Internal {

// Access to the system clipboard.
class OleClipboardInterface : public TmsClip::IClipboard {
public:
    TmsClip::DataPtr GetData() override;
    bool IsOwner() override;
    HRESULT Clear() override;
    void Flush() override;
};

}  // namespace Framework::Internal
