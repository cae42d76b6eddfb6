// Icons, cursors and bitmaps. Drawings are sharp at every size.

#include "include/codec/SkCodec.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkData.h"
#include "include/core/SkImage.h"
#include "include/core/SkPaint.h"
#include "include/core/SkPath.h"
#include "include/utils/SkParsePath.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/kernel/files.h"
#include "platform/kernel/text.h"
#include "platform/resources/lists.h"
#include "platform/xml.h"

using Str = TmsStringT<wchar_t>;

namespace {

SkColor ReadColor(const Str& text) {
    return text.BeginsWith(L"#") ? 0xFF000000 | TmsKernel::ReadUnsignedLong(text.c_str() + 1, nullptr, 16) : SK_ColorTRANSPARENT;
}

// The part of SVG that icons use: paths with a plain fill and a plain stroke.
std::optional<SkBitmap> RenderDrawing(const std::string& source, int size) {
    WXmlDoc doc;
    if (!doc.LoadFromString(TmsPlatform::FromUtf8(source))) return std::nullopt;
    const WXmlNode root = doc.GetRootNode();
    const Str viewBox = root.Attribute(L"@viewBox").GetString(L"0 0 16 16");
    const double width = TmsKernel::ReadDouble(viewBox.c_str() + std::max(0, viewBox.Find(L' ', viewBox.Find(L' ') + 1)));

    SkBitmap picture;
    picture.allocN32Pixels(size, size);
    picture.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(picture);
    const auto scale = static_cast<SkScalar>(size / (width > 0 ? width : 16));
    canvas.scale(scale, scale);
    for (const WXmlNode& node : root.GetNodes(L"*[local-name()='path']")) {
        SkPath path;
        if (!SkParsePath::FromSVGString(TmsPlatform::ToUtf8(node.Attribute(L"@d").GetString().AsView()).c_str(), &path)) continue;
        SkPaint paint;
        paint.setAntiAlias(true);
        const SkColor fill = ReadColor(node.Attribute(L"@fill").GetString(L"#000000"));
        if (fill) {
            paint.setColor(fill);
            canvas.drawPath(path, paint);
        }
        const SkColor stroke = ReadColor(node.Attribute(L"@stroke").GetString());
        if (stroke) {
            paint.setColor(stroke);
            paint.setStyle(SkPaint::kStroke_Style);
            paint.setStrokeWidth(static_cast<SkScalar>(node.Attribute(L"@stroke-width").GetDouble(1)));
            canvas.drawPath(path, paint);
        }
    }
    return picture;
}

std::optional<SkBitmap> Decode(const std::string& bytes, int size) {
    if (bytes.find("<svg") < 1024) return RenderDrawing(bytes, size);
    auto codec = SkCodec::MakeFromData(SkData::MakeWithCopy(bytes.data(), bytes.size()));
    if (!codec) return std::nullopt;
    SkBitmap picture;
    const SkImageInfo info = codec->getInfo().makeColorType(kN32_SkColorType).makeAlphaType(kPremul_SkAlphaType);
    if (!picture.tryAllocPixels(info) || codec->getPixels(picture.pixmap()) != SkCodec::kSuccess) return std::nullopt;
    return picture;
}

}  // namespace

namespace Framework {

std::optional<SkBitmap> Resources::LoadPicture(const Str& path, int size) {
    const auto bytes = TmsKernel::ReadFile(path.AsView());
    return bytes ? Decode(*bytes, size) : std::nullopt;
}

std::optional<SkBitmap> Resources::GetPicture(const Str& id, int size) {
    const auto entry = TmsResources::FindIcon(id);
    if (!entry) return std::nullopt;
    return entry->picture ? Decode(*entry->picture, size) : LoadPicture(entry->icon.path, size);
}

}  // namespace Framework

HANDLE LoadImageW(HINSTANCE, const wchar_t* name, UINT type, int width, int height, UINT flags) {
    const auto number = reinterpret_cast<uintptr_t>(name);
    const Str id = number < 0x10000 ? Str::Format(L"%u", static_cast<unsigned>(number)) : Str(name);
    const int size = std::max({width, height, 0});
    const auto picture = flags & LR_LOADFROMFILE ? Framework::Resources::LoadPicture(id, size ? size : 32)
                                                 : Framework::Resources::GetPicture(id, size ? size : 32);
    if (!picture) return nullptr;
    SkBitmap shown = *picture;
    if (width > 0 && height > 0 && (shown.width() != width || shown.height() != height)) {
        shown = SkBitmap();
        shown.allocN32Pixels(width, height);
        picture->pixmap().scalePixels(shown.pixmap(), SkSamplingOptions(SkCubicResampler::CatmullRom()));
    }
    return type == IMAGE_BITMAP ? static_cast<HANDLE>(TmsDrawing::MakeBitmap(shown)) : static_cast<HANDLE>(TmsDrawing::MakeIcon(shown));
}
HBITMAP LoadBitmapW(HINSTANCE module, const wchar_t* name) {
    return static_cast<HBITMAP>(LoadImageW(module, name, IMAGE_BITMAP, 0, 0, 0));
}
HICON LoadIconW(HINSTANCE module, const wchar_t* name) {
    return static_cast<HICON>(LoadImageW(module, name, IMAGE_ICON, 0, 0, 0));
}
