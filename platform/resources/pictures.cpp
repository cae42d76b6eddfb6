// Icons, cursors and bitmaps.

#include "include/codec/SkAndroidCodec.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/drawing/skia-version.h"
#include "platform/kernel/files.h"
#include "platform/kernel/process.h"
#include "platform/resources/drawings.h"
#include "platform/resources/lists.h"
#include "platform/utils/log.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Decodes a large picture at a reduced size, which is at least twice the size shown, so that the picture can
// be smoothed.
std::optional<SkBitmap> DecodeSampled(std::unique_ptr<SkCodec> codec, SkImageInfo info, int size) {
    // The caller makes sure that the shorter side is at least four times `size`, so the factor is
    // at least 2. For a picture of 400 x 400 pixels and size 16, the factor is 400 / 32 = 12,
    // which leaves about 33 pixels.
    const int factor = std::min(info.width(), info.height()) / (2 * size);
    const auto sampler = SkAndroidCodec::MakeFromCodec(std::move(codec));
    if (!sampler) return std::nullopt;
    SkAndroidCodec::AndroidOptions options;
    options.fSampleSize = factor;
    // The codec rounds in its own way, so it is asked for the reduced size. Memory of another size
    // would not fit what it writes.
    info = info.makeDimensions(sampler->getSampledDimensions(factor));
    SkBitmap picture;
    if (!picture.tryAllocPixels(info) ||
        sampler->getAndroidPixels(info, picture.getPixels(), picture.rowBytes(), &options) !=
            SkCodec::kSuccess)
        return std::nullopt;
    return picture;
}

// Decodes PNG, BMP or ICO. The result may be larger than `size`, because only the caller knows the
// exact size to show. With size 0, the picture keeps its own size.
std::optional<SkBitmap> Decode(const std::string& bytes, int size) {
    auto codec = TmsDrawing::OpenPicture(SkData::MakeWithCopy(bytes.data(), bytes.size()));
    if (!codec) return std::nullopt;
    SkImageInfo info = codec->getInfo().makeColorType(kN32_SkColorType).makeAlphaType(kPremul_SkAlphaType);
    const bool isIcon = codec->getEncodedFormat() == SkEncodedImageFormat::kICO;
    // Skia may crash when it chooses one of the pictures in an icon file, if each of them has more pixels
    // than a `float` can count exactly.
    constexpr int64_t maxCountedPixels = 1 << 24;
    // An icon file can hold several pictures, and the codec picks one from the scale. For pictures
    // of 2 x 2 and 1 x 1 pixels and size 1, the scale 1 / 2 selects the smaller one.
    if (isIcon && size > 0 && size < info.height() &&
        int64_t{info.width()} * info.height() < maxCountedPixels)  // `SkISize::area` may overflow
        info = info.makeDimensions(
            codec->getScaledDimensions(static_cast<float>(size) / static_cast<float>(info.height())));
    // Refuses large pictures even if only few pixels are wanted, because some files are always decoded as a
    // whole.
    if (!TmsResources::IsPictureSize(info.width(), info.height())) return std::nullopt;
    // 400 pixels at size 16 give 25, so the picture is sampled; 60 pixels give 3, so it is decoded
    // in full.
    if (!isIcon && size > 0 && std::min(info.width(), info.height()) / size >= 4)
        return DecodeSampled(std::move(codec), info, size);
    SkBitmap picture;
    if (!picture.tryAllocPixels(info) || codec->getPixels(picture.pixmap()) != SkCodec::kSuccess)
        return std::nullopt;
    return picture;
}

// Chooses the decoder by the contents, not by the name, which only appears in the log. Only the
// branch for drawings receives `hotSpot`; for other pictures it keeps the caller's value.
std::optional<SkBitmap> Decode(const Str& name, const std::string& bytes, int size, SkIPoint* hotSpot) {
    const size_t start = bytes.find_first_not_of("\xEF\xBB\xBF \t\r\n");
    const bool isDrawing = start != std::string::npos && bytes[start] == '<';
    auto picture = isDrawing ? TmsResources::RenderDrawing(bytes, size, hotSpot, name) : Decode(bytes, size);
    if (!picture)
        TmsPlatform::LogOnce(
            (name +
             L": the picture cannot be shown; it must be SVG, PNG, BMP or ICO, undamaged and not too large")
                .ToStdString());
    return picture;
}

std::optional<SkBitmap> Load(const Str& path, int size, SkIPoint* hotSpot = nullptr) {
    const auto bytes = TmsKernel::ReadFile(path.AsView());
    return bytes ? Decode(path, *bytes, size, hotSpot) : std::nullopt;
}

// A picture already in memory is used even if its file has been deleted since. Otherwise the file
// is read at each call.
std::optional<SkBitmap> Find(const Str& id, int size, SkIPoint* hotSpot = nullptr) {
    const auto entry = TmsResources::FindIcon(id);
    if (!entry) return std::nullopt;
    return entry->picture ? Decode(id, *entry->picture, size, hotSpot)
                          : Load(entry->icon.path, size, hotSpot);
}

}  // namespace

namespace Framework {

std::optional<SkBitmap> Resources::LoadPicture(const Str& path, int size) { return Load(path, size); }
std::optional<SkBitmap> Resources::GetPicture(const Str& id, int size) { return Find(id, size); }

}  // namespace Framework

HANDLE LoadImageW(HINSTANCE, const wchar_t* name, UINT type, int width, int height, UINT flags) {
    // Values below 0x10000 are numbers in place of a pointer and must not be read as text. 27974
    // becomes the identifier "27974".
    const auto number = reinterpret_cast<uintptr_t>(name);
    const Str id = number < 0x10000 ? Str::Format(L"%u", static_cast<unsigned>(number)) : Str(name);
    constexpr int iconSize = 32;
    // Without a width and height, a bitmap gets 0, its own size, and an icon 32. Otherwise the
    // larger of the two counts, so 16 x 24 is decoded for 24.
    const int size = std::max({width, height, type == IMAGE_BITMAP ? 0 : width || height ? 1 : iconSize});
    SkIPoint hotSpot = {0, 0};
    const auto picture = flags & LR_LOADFROMFILE ? Load(id, size, &hotSpot) : Find(id, size, &hotSpot);
    if (!picture) return nullptr;
    SkBitmap shown = *picture;
    // Scales only if both sides are given; with one side, the decoded size remains.
    if (width > 0 && height > 0 && shown.dimensions() != SkISize{width, height}) {
        if (!TmsResources::IsPictureSize(width, height)) return nullptr;
        // `shown` still shares its pixels with `picture`, so it needs memory of its own before the
        // scaled pixels are written.
        shown = SkBitmap();
        if (!shown.tryAllocN32Pixels(width, height)) return nullptr;
        picture->pixmap().scalePixels(shown.pixmap(), SkSamplingOptions(SkCubicResampler::CatmullRom()));
    }
    // The kind of handle depends on `type`: the caller releases a bitmap with `DeleteObject`, and
    // an icon or cursor with `DestroyIcon`.
    if (type == IMAGE_BITMAP) return TmsDrawing::MakeBitmap(shown);
    return TmsDrawing::MakeIcon(shown, hotSpot);
}
HBITMAP LoadBitmapW(HINSTANCE module, const wchar_t* name) {
    return static_cast<HBITMAP>(LoadImageW(module, name, IMAGE_BITMAP, 0, 0, 0));
}
HICON LoadIconW(HINSTANCE module, const wchar_t* name) {
    return static_cast<HICON>(LoadImageW(module, name, IMAGE_ICON, 0, 0, 0));
}
