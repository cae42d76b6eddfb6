#include "platform/glazier/frame-data.h"

#include <algorithm>

namespace Glazier {

void FrameData::SetSize(CSize newSize, const IMetrics& metrics) {
    size = newSize;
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

}  // namespace Glazier
