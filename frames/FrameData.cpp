/*
 * Stores a frame's size together with its DPI scale, copies frame data from other implementations,
 * and installs, during static initialization, the function that makes named frame data.
 */
#include "frames/FrameData.h"

#include <algorithm>

namespace Glazier {

void FrameData::SetSize(CSize newSize, const IMetrics& metrics) {
    size = newSize;
    // The scale counts ten-thousandths of 96 DPI: 144 DPI gives 144 * 10000 / 96 = 15000.
    dpiScale = std::max(metrics.DpiX() * 10000 / 96, 1);
}

void FrameData::CopyFrom(const IFrameData& other) {
    position = other.GetPosition();
    size = other.GetSize();
    maximized = other.IsMaximized();
    if (const auto* full = dynamic_cast<const IPrivateFrameData*>(&other)) {
        dpiScale = full->GetDpiScale();
        scale = full->GetScale();
        value3 = full->GetValue3();
    }
}

namespace {

// Frames are only made afterwards.
[[maybe_unused]] const bool installed = [] {
    SetFrameDataMaker([](const TmsStringT<wchar_t>& name) -> std::unique_ptr<IPrivateFrameData> {
        auto data = std::make_unique<FrameData>();
        data->name = name;
        return data;
    });
    return true;
}();

}  // namespace

}  // namespace Glazier
