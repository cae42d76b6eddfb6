#pragma once

#include <future>
#include <vector>

#include "platform/clipboard.h"

namespace Framework {

// Both functions run a drag and return its drop effect. The only effect that they allow is a copy.
DWORD DoDragDrop(const TmsClip::MimeDataView& data, bool);
DWORD DoDragDropCross(const TmsClip::MimeDataView& data, bool);

}  // namespace Framework

// Waits for the bytes and returns a memory block with them. Null: the future has no state, or there is no
// memory. Called by programs that use this library, never by the library itself.
HGLOBAL RenderFutureToHGlobal(std::shared_future<std::vector<BYTE>> bytes);
