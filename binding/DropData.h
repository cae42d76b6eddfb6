#pragma once

#include <memory>

#include "platform/clipboard.h"
#include "platform/xml.h"

namespace Framework {

// Describes a drag over a control, or a drop on it, to the data source, which sets `effect`.
struct DropData {
    DropData(TmsClip::DataPtr data, const WXmlNode& target, TmsStringT<wchar_t> position, uint32_t keyState)
        : data(std::move(data)), target(target), position(std::move(position)), keyState(keyState) {}

    TmsClip::DataPtr data;
    WXmlNode target;               // the item under the pointer
    TmsStringT<wchar_t> position;  // the part of `target`: "item", "left", "topSection", ...
    uint32_t keyState;             // MK_ flags
    uint32_t effect = 0;
};

// A pointer whose copies share one record. For the main thread only.
using DropDataPtr = std::shared_ptr<DropData>;

}  // namespace Framework
