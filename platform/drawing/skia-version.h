#pragma once
// The sources use the function names that Skia has from milestone 116 on. For milestones 103 to 115, this
// header defines the missing ones.

#include "include/codec/SkCodec.h"
#include "include/core/SkData.h"
#include "include/core/SkImage.h"
#include "include/core/SkMilestone.h"
#include "include/core/SkSurface.h"
#include "include/core/SkTypeface.h"

#if SK_MILESTONE >= 116
#include "include/codec/SkBmpDecoder.h"
#include "include/codec/SkIcoDecoder.h"
#include "include/codec/SkPngDecoder.h"
#else

namespace SkImages {

inline sk_sp<SkImage> RasterFromBitmap(const SkBitmap& bitmap) { return SkImage::MakeFromBitmap(bitmap); }

inline sk_sp<SkImage> RasterFromPixmap(const SkPixmap& pixels, SkImage::RasterReleaseProc release,
                                       SkImage::ReleaseContext context) {
    return SkImage::MakeFromRaster(pixels, release, context);
}

}  // namespace SkImages

namespace SkSurfaces {

inline sk_sp<SkSurface> Raster(const SkImageInfo& info) { return SkSurface::MakeRaster(info); }

inline sk_sp<SkSurface> WrapPixels(const SkImageInfo& info, void* pixels, size_t rowBytes) {
    return SkSurface::MakeRasterDirect(info, pixels, rowBytes);
}

inline sk_sp<SkSurface> WrapPixels(const SkImageInfo& info, void* pixels, size_t rowBytes,
                                   void (*release)(void* pixels, void* context), void* context) {
    return SkSurface::MakeRasterDirectReleaseProc(info, pixels, rowBytes, release, context);
}

}  // namespace SkSurfaces

#endif

namespace TmsDrawing {

// A typeface for systems without any font; never null.
inline sk_sp<SkTypeface> MakeEmptyTypeface() {
#if SK_MILESTONE < 116
    return SkTypeface::MakeDefault();
#else
    return SkTypeface::MakeEmpty();
#endif
}

// Reads PNG, BMP and icon files. Null: the file is damaged or has an unsupported format. Names the decoders,
// because newer versions of Skia do not register all of them by themselves.
inline std::unique_ptr<SkCodec> OpenPicture(sk_sp<SkData> file) {
#if SK_MILESTONE < 116
    return SkCodec::MakeFromData(std::move(file));
#else
    constexpr SkCodecs::Decoder formats[] = {SkPngDecoder::Decoder(), SkBmpDecoder::Decoder(),
                                             SkIcoDecoder::Decoder()};
    return SkCodec::MakeFromData(std::move(file), formats);
#endif
}

}  // namespace TmsDrawing
