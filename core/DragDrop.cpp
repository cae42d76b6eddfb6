#include "core/DragDrop.h"

#include "platform/ole/memory.h"

HGLOBAL RenderFutureToHGlobal(std::shared_future<std::vector<BYTE>> bytes) {
    if (!bytes.valid()) return nullptr;
    const std::vector<BYTE>& value = bytes.get();
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, value.size());
    if (!block) return nullptr;
    if (void* memory = GlobalLock(block)) {
        std::copy(value.begin(), value.end(), static_cast<BYTE*>(memory));
        GlobalUnlock(block);
    }
    return block;
}

namespace Framework {

DWORD DoDragDrop(const TmsClip::MimeDataView& data, bool) {
    COleDataSource* const source = TmsClip::MakeDataSource(data);
    const DROPEFFECT effect = source->DoDragDrop(DROPEFFECT_COPY);
    source->Release();
    return effect;
}

// Native elements and windows accept drops in the same way, so both functions run the same drag.
DWORD DoDragDropCross(const TmsClip::MimeDataView& data, bool flag) { return DoDragDrop(data, flag); }

}  // namespace Framework
