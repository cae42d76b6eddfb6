#include "items/OleClipboardInterface.h"

namespace Framework::Internal {

TmsClip::DataPtr OleClipboardInterface::GetData() {
    auto data = std::make_shared<COleDataObject>();
    data->AttachClipboard();  // if this fails, the returned object has no formats
    return TmsClip::DataPtr(std::move(data));
}

bool OleClipboardInterface::IsOwner() { return COleDataSource::GetClipboardOwner() != nullptr; }
HRESULT OleClipboardInterface::Clear() { return OleSetClipboard(nullptr); }
void OleClipboardInterface::Flush() {
    if (IsOwner()) OleFlushClipboard();
}

}  // namespace Framework::Internal
