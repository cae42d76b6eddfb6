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

// Native elements and windows take drops in the same way here, so there is one drag for both.
DWORD DoDragDropCross(const TmsClip::MimeDataView& data, bool flag) { return DoDragDrop(data, flag); }

}  // namespace Framework
