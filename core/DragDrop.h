#pragma once

#include <future>
#include <vector>

#include "platform/clipboard.h"

namespace Framework {

// Both run a drag that offers a copy, and answer its drop effect.
DWORD DoDragDrop(const TmsClip::MimeDataView& data, bool);
DWORD DoDragDropCross(const TmsClip::MimeDataView& data, bool);

}  // namespace Framework

// For programs; the library itself never calls these.

// A memory block with the bytes, as soon as they are there. Null for a future without a state.
HGLOBAL RenderFutureToHGlobal(std::shared_future<std::vector<BYTE>> bytes);
