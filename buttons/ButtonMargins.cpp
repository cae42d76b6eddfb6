#include "buttons/ButtonMargins.h"

#include "items/ControlSize.h"

using Framework::LayoutProperties;

namespace {

constexpr int kCaptionPadding = 32;  // this and the next: in pixels at 96 dpi
constexpr int kLeastWidth = 75;

}  // namespace

bool HasFixedSize(const TmsStringT<wchar_t>& sizeType) {
    return sizeType != L"normal" && sizeType != L"comboSize";
}

void AddButtonMargins(LayoutProperties& properties, const CRect& margins,
                      const TmsStringT<wchar_t>& sizeType) {
    const int width = margins.left + margins.right;
    properties.AddWidths(width, width, width);
    if (!HasFixedSize(sizeType)) return;
    const int height = margins.top + margins.bottom;
    properties.AddHeights(height, height, height);
}

void ApplySizeType(LayoutProperties& properties, const Glazier::IMetrics& metrics,
                   const TmsStringT<wchar_t>& sizeType) {
    if (HasFixedSize(sizeType))
        properties.SetFixed(metrics.ControlSize(ControlSize::FromName(sizeType), properties));
}

void FitCaption(LayoutProperties& properties, const Glazier::IMetrics& metrics,
                const TmsStringT<wchar_t>& caption, Glazier::Font font) {
    const int width = std::max(metrics.TextExtent(caption, font).cx + metrics.ScaleH(kCaptionPadding),
                               metrics.ScaleH(kLeastWidth));
    properties.WidthAtLeast(width);
    GrowWithoutLimit(properties);
}

bool HasNoSize(const LayoutProperties& properties) {
    const auto isEmpty = [](CSize size) { return !size.cx || !size.cy; };
    return isEmpty(properties.preferred) && isEmpty(properties.minimum);
}

void GrowWithoutLimit(LayoutProperties& properties) { properties.StretchHorizontally(); }
