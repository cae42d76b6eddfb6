#pragma once

#include <memory>

#include "platform/clipboard.h"
#include "platform/xml.h"

namespace Framework {

// What a drop or a drag over a control tells the data source, and the effect that it answers.
struct DropData {
    DropData(TmsClip::DataPtr data, const WXmlNode& target, TmsStringT<wchar_t> position, uint32_t keyState)
        : data(std::move(data)), target(target), position(std::move(position)), keyState(keyState) {}

    TmsClip::DataPtr data;
    WXmlNode target;               // the item under the pointer
    TmsStringT<wchar_t> position;  // where on it: "item", "left", "topSection", ...
    uint32_t keyState;             // MK_ flags
    uint32_t effect = 0;
};

// Shares one record. User-interface thread only.
using DropDataPtr = std::shared_ptr<DropData>;

}  // namespace Framework
