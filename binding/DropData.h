#pragma once

#include <memory>

#include "platform/clipboard.h"
#include "platform/xml.h"

namespace Framework {

// Describes a drag over a control, or a drop on it, to the data source. During a drag, the data source sets
// `effect` to what a drop would do.
struct DropData {
    DropData(TmsClip::DataPtr data, const WXmlNode& target, TmsStringT<wchar_t> position, uint32_t keyState)
        : data(std::move(data)), target(target), position(std::move(position)), keyState(keyState) {}

    TmsClip::DataPtr data;
    WXmlNode target;               // the item to drop on; may be empty
    TmsStringT<wchar_t> position;  // part of the item or control: "item", "left", "topSection", ...
    uint32_t keyState;  // MK_ flags during a drag, though some controls pass 0; always 0 for a drop
    uint32_t effect = 0;
};

using DropDataPtr = std::shared_ptr<DropData>;

}  // namespace Framework
