#pragma once

#include <future>
#include <vector>

#include "platform/clipboard.h"

namespace Framework {

// Both functions run a drag that offers a copy, and return the drop effect.
DWORD DoDragDrop(const TmsClip::MimeDataView& data, bool);
DWORD DoDragDropCross(const TmsClip::MimeDataView& data, bool);

}  // namespace Framework

// Only for programs: the library itself never calls this function.

// Waits for the bytes and returns a memory block with them. Null: the future has no state, or there is no
// memory.
HGLOBAL RenderFutureToHGlobal(std::shared_future<std::vector<BYTE>> bytes);
