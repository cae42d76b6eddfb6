/*
 * Draws pictures and icons on a Skia canvas and keeps them in lists by name. The short forms of
 * `Draw` fill a `DrawParams` for the virtual `Draw`, where `IconImage` and `BitmapImage` complete
 * a copy of it with `SanitizeDrawParams`, choose a place and hand their pixels to `DrawPixels`.
 * Effects and the color scheme are applied there by a color filter, so the stored pixels do not
 * depend on them. `ImageListBase` creates icons on first request and, if it has a maximum, drops
 * the least recently used pictures.
 */
#include "platform/glazier/images.h"

#include "include/core/SkColorFilter.h"
#include "include/core/SkImage.h"
#include "include/core/SkRRect.h"
#include "platform/drawing/dc.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/dc.h"
#include "platform/resources.h"

#include <algorithm>
#include <list>

namespace Framework {
namespace {

using Text = TmsStringT<wchar_t>;
constexpr std::wstring_view iconScheme = L"guid://";

struct Pixels {
    Pixels() = default;
    // An immutable bitmap lets `asImage` share the pixels instead of copying them, so nothing may
    // write to them afterwards. `SetBitmap` therefore passes in a copy.
    explicit Pixels(SkBitmap bitmap) {
        isSketch = LooksLikeSketch(bitmap);
        bitmap.setImmutable();
        image = bitmap.asImage();
    }

    // Whether the picture consists of dark strokes with little color. Only such pictures are made light in a
    // dark scheme.
    static bool LooksLikeSketch(const SkBitmap& bitmap) {
        // Pixels count by their alpha, so the hidden colors of transparent areas do not matter. An
        // opaque white pixel adds 65025 to the brightness; some 33000 of them would overflow an
        // int.
        long long brightness = 0, colorfulness = 0, weight = 0;
        for (int y = 0; y < bitmap.height(); ++y)
            for (int x = 0; x < bitmap.width(); ++x) {
                const SkColor c = bitmap.getColor(x, y);
                const int alpha = static_cast<int>(SkColorGetA(c)), r = static_cast<int>(SkColorGetR(c)),
                          g = static_cast<int>(SkColorGetG(c)), b = static_cast<int>(SkColorGetB(c));
                brightness += alpha * (r + g + b) / 3;
                colorfulness += alpha * (std::max({r, g, b}) - std::min({r, g, b}));
                weight += alpha;
            }
        const long long area = 255LL * bitmap.width() * bitmap.height();
        // Compares sums instead of dividing by `weight`, which is 0 for a transparent picture. At
        // 16 x 16 the area is 65280, so a weight of 58752 or more means a filled picture, not
        // strokes. Opaque blue (0, 0, 255) has a brightness of 85 but a colorfulness of 255 and is
        // no sketch; a gray of 64 can be one.
        return weight > 0 && weight < area * 9 / 10 && brightness < 110 * weight &&
               colorfulness < 60 * weight;
    }

    sk_sp<SkImage> image;
    bool isSketch = false;
};

// Works in two stages: recolors sketches for a selection or a dark scheme, then adds the disabled
// or the hot look, where disabled wins. `Picture` leaves only the disabled look. Null means that
// the colors stay as they are.
sk_sp<SkColorFilter> FilterFor(unsigned effect, bool isSketch) {
    const bool keepsColors = effect & IImage::Picture;
    sk_sp<SkColorFilter> filter;
    // `makeComposed` runs its argument first, so a disabled icon in a dark scheme is inverted
    // before it turns gray.
    const auto add = [&](const float(&matrix)[20]) {
        const auto next = SkColorFilters::Matrix(matrix);
        filter = filter ? next->makeComposed(filter) : next;
    };
    if (effect & IImage::Selected && isSketch && !keepsColors) {
        const auto color = Glazier::SchemeColorAt(Glazier::Color_Field);
        filter = SkColorFilters::Blend(color.ToSkColor(), SkBlendMode::kSrcIn);
    } else if (effect & (IImage::Icon | IImage::SelectedInactive | IImage::Selected) && isSketch &&
               !keepsColors && Glazier::Schemes().IsDark()) {
        // Inverts the brightness, but keeps the tint.
        constexpr float own = 1 / 3.f, others = -2 / 3.f;
        // Red becomes 1 + r/3 - 2g/3 - 2b/3, the others likewise. Black and white change places,
        // while the differences between channels stay: dark blue (0, 0, 0.5) becomes (0.67, 0.67,
        // 1.17), cut to 1, a light blue.
        add({own, others, others, 0, 1, others, own, others, 0, 1, others, others, own, 0, 1, 0, 0, 0, 1, 0});
    }
    if (effect & IImage::Disabled) {
        constexpr float r = 0.21f, g = 0.72f, b = 0.07f;
        constexpr float shown = 0.62f;  // opacity; gives strokes a contrast of about 3 : 1 to the background
        // The weights add up to 1, so white stays white and pure red becomes a gray of 0.21. The
        // last row scales the alpha, so soft edges stay soft.
        add({r, g, b, 0, 0, r, g, b, 0, 0, r, g, b, 0, 0, 0, 0, 0, shown, 0});
    } else if (effect & IImage::Hot && !keepsColors) {
        constexpr float rest = 0.88f, light = 0.12f;
        add({rest, 0, 0, 0, light, 0, rest, 0, 0, light, 0, 0, rest, 0, light, 0, 0, 0, 1, 0});
    }
    return filter;
}

// Returns the largest rectangle in `area` that has the picture's proportions. With `Natural`, the picture is
// not enlarged, except for the dpi. With `Fill`, returns the whole area.
CRect Place(const CRect& area, CSize natural, int placement, const Glazier::IMetrics& metrics) {
    if (placement == IImage::Fill || natural.cx <= 0 || natural.cy <= 0) return area;
    // The smaller factor makes both sides fit: 32 x 16 in 100 x 100 gets min(3.125, 6.25) and
    // becomes 100 x 50. With `Natural` and a scale of 1.5 it becomes 48 x 24.
    double factor = std::min(static_cast<double>(area.Width()) / natural.cx,
                             static_cast<double>(area.Height()) / natural.cy);
    if (placement == IImage::Natural) factor = std::min(factor, metrics.Scale());
    // Keeps at least one pixel, or a picture of 1000 x 1 in 100 x 100 would get a height of 0.
    return Glazier::Paint::Centered(area, std::max(static_cast<int>(natural.cx * factor + 0.5), 1),
                                    std::max(static_cast<int>(natural.cy * factor + 0.5), 1));
}

const Glazier::IMetrics& MetricsOf(const IImage::DrawParams& params) {
    return params.metrics ? *params.metrics : Glazier::MetricsPrimaryDisplay();
}

// Marks a hot picture whose colors must not change: draws a black line at its edge and a white one inside
// that, so that one of them is visible on every color.
void MarkEdge(SkCanvas& canvas, const CRect& place, int width) {
    CRect line = place;
    SkPaint paint;
    paint.setStyle(SkPaint::kStroke_Style);
    paint.setStrokeWidth(static_cast<float>(width));
    for (const SkColor color : {SK_ColorBLACK, SK_ColorWHITE}) {
        // Stops when opposite sides would touch. With a width of 1, a place of 4 x 4 gets only the
        // black line, as 2 x 2 is left for the white one.
        if (line.Width() <= 2 * width || line.Height() <= 2 * width) return;
        paint.setColor(color);
        // A stroke is centered on its path; the inset of half its width keeps it inside `line`.
        const float half = static_cast<float>(width) / 2;
        canvas.drawRect(SkiaUtility::CRectToSkRect(line).makeInset(half, half), paint);
        line.DeflateRect(width, width);
    }
}

void DrawPixels(const DCXCDC& dc, const IImage::DrawParams& params, const CRect& place,
                const Pixels& pixels) {
    SkCanvas* const canvas = dc.getSkCanvas();
    if (!canvas || !pixels.image || place.IsRectEmpty()) return;

    SkPaint paint;
    paint.setColorFilter(FilterFor(params.effect, pixels.isSketch));
    SkRect source = SkRect::Make(pixels.image->bounds());
    // Cuts the part to the picture. What remains is still stretched over the whole of `place`.
    if (params.source && !source.intersect(SkiaUtility::CRectToSkRect(*params.source))) return;
    const bool isExact = source.width() == static_cast<float>(place.Width()) &&
                         source.height() == static_cast<float>(place.Height());
    const bool shrinks = source.width() > static_cast<float>(place.Width());
    // At equal size the pixels are taken over unsmoothed, which keeps icons sharp. Otherwise the
    // widths alone decide: mipmaps average the pixels lost in shrinking, and the cubic filter
    // serves for the rest.
    const SkSamplingOptions sampling = isExact ? SkSamplingOptions()
                                       : shrinks
                                           ? SkSamplingOptions(SkFilterMode::kLinear, SkMipmapMode::kLinear)
                                           : SkSamplingOptions(SkCubicResampler::CatmullRom());
    canvas->save();
    const auto& radii = params.radii;
    if (radii[0] || radii[1] || radii[2] || radii[3]) {
        const auto corner = [](int radius) {
            return SkVector{static_cast<float>(radius), static_cast<float>(radius)};
        };
        // `SkRRect` counts corners clockwise from the top left, but `radii` has bottom left before
        // bottom right, hence 0, 1, 3, 2.
        const SkVector corners[4] = {corner(radii[0]), corner(radii[1]), corner(radii[3]), corner(radii[2])};
        SkRRect shape;
        shape.setRectRadii(SkiaUtility::CRectToSkRect(place), corners);
        canvas->clipRRect(shape, true);
    }
    // A given `imageRect` may reach beyond `bounds`. The radii follow `place`, so this clip can
    // cut rounded corners off.
    canvas->clipIRect(SkiaUtility::CRectToSkIRect(params.bounds));
    canvas->drawImageRect(pixels.image, source, SkiaUtility::CRectToSkRect(place), sampling, &paint,
                          SkCanvas::kFast_SrcRectConstraint);
    constexpr unsigned marked = IImage::Picture | IImage::Hot;
    // `FilterFor` does not lighten a picture with both bits, so the edge shows that it is hot.
    // Drawn before `restore`, it is clipped like the picture.
    if ((params.effect & marked) == marked) MarkEdge(*canvas, place, MetricsOf(params).ScaleH(1));
    canvas->restore();
}

// An icon of `Resources`, rendered for each size.
class IconImage final : public TmsUtils::refcount_helper<IconImage, IImage> {
public:
    explicit IconImage(const Text& id) : id(id) {}

    int GetWidth(const CRect* bounds) override {
        return bounds && !bounds->IsRectEmpty() ? std::min(bounds->Width(), bounds->Height())
                                                : standardSizes[0];
    }
    int GetHeight(const CRect* bounds) override { return GetWidth(bounds); }
    bool HasPicture() override { return GetPixels(standardSizes[0]).image != nullptr; }
    bool Load(const Text& text, int) override {
        id = text.BeginsWith(iconScheme) ? text.Mid(static_cast<int>(iconScheme.size())) : text;
        // The sizes drawn so far belong to the former id; `HasPicture` would otherwise find its
        // entry for 16 pixels.
        drawn.clear();
        return HasPicture();
    }
    bool ProcessMessage(unsigned, int, int) override { return false; }

    using IImage::Draw;
    void Draw(const DCXCDC& dc, const DrawParams& given) override {
        DrawParams params = given;
        if (!SanitizeDrawParams(dc, params, 7)) return;
        const int side = SizeFor(params);
        const Pixels& pixels = GetPixels(side);
        if (!pixels.image) return;
        const CSize natural(pixels.image->width(), pixels.image->height());
        // A picture that comes in the requested size is centered unscaled, even with `Fill`: in 40
        // x 24 it gets 24 x 24. Other sizes are scaled by `Place`.
        const bool isDrawing = natural == CSize(side, side);
        DrawPixels(dc, params,
                   isDrawing ? Glazier::Paint::Centered(params.imageRect, side, side)
                             : Place(params.imageRect, natural, params.placement, MetricsOf(params)),
                   pixels);
    }

private:
    static constexpr int standardSizes[] = {16, 24, 32, 48};

    // Icons look best in the sizes they are drawn for; the rest of the rectangle is their margin.
    static int SizeFor(const DrawParams& params) {
        const int room = std::min(params.imageRect.Width(), params.imageRect.Height());
        if (params.placement == Fill || params.placement == Largest) return room;
        const Glazier::IMetrics& metrics = MetricsOf(params);
        if (params.placement == Natural) return std::min(metrics.ScaleV(standardSizes[0]), room);
        // The sizes ascend, so the last that fits wins. At a scale of 1, a room of 40 gives 32; a
        // room of 12 fits none and is used whole.
        int size = room;
        for (const int standard : standardSizes)
            if (metrics.ScaleV(standard) <= room) size = metrics.ScaleV(standard);
        return size;
    }
    const Pixels& GetPixels(int size) {
        // The empty entry is made before the lookup, so a missing picture is not searched for at
        // each drawing. References stay valid when other sizes are added, but not after `Load`.
        const auto [entry, isNew] = drawn.try_emplace(size);
        if (isNew)
            if (auto picture = Resources::GetPicture(id, size)) entry->second = Pixels(std::move(*picture));
        return entry->second;
    }

    Text id;
    std::map<int, Pixels> drawn;  // by the length of a side, in pixels
};

// A picture from a file, or one that the program has drawn or set.
class BitmapImage final : public TmsUtils::refcount_helper<BitmapImage, IBitmap> {
public:
    ~BitmapImage() { CloseDC(dc.get()); }

    int GetWidth(const CRect*) override { return pixels.image ? pixels.image->width() : 0; }
    int GetHeight(const CRect*) override { return pixels.image ? pixels.image->height() : 0; }
    bool HasPicture() override { return pixels.image != nullptr; }
    bool Load(const Text& text, int size) override {
        const auto get = [&](int wanted) {
            return text.BeginsWith(iconScheme)
                       ? Resources::GetPicture(text.Mid(static_cast<int>(iconScheme.size())), wanted)
                       : Resources::LoadPicture(text, wanted);
        };
        auto picture = get(std::max(size, 0));
        // If no size is given and the picture is lower than 48 pixels, asks for a height of 48. So a vector
        // drawing stays sharp when it is drawn larger.
        constexpr int large = 48;
        if (size <= 0 && picture && picture->height() < large) picture = get(large);
        // On failure the former picture stays.
        if (!picture) return false;
        SetBitmap(*picture);
        return true;
    }
    bool ProcessMessage(unsigned, int, int) override { return false; }

    using IImage::Draw;
    void Draw(const DCXCDC& target, const DrawParams& given) override {
        DrawParams params = given;
        if (!pixels.image || !SanitizeDrawParams(target, params, 7)) return;
        const CSize natural(pixels.image->width(), pixels.image->height());
        DrawPixels(target, params, Place(params.imageRect, natural, params.placement, MetricsOf(params)),
                   pixels);
    }

    CDC* OpenDC(CSize size) override {
        // `canvas` and `former` hold the state of one DC, so a second cannot be opened. The DC
        // remains owned by this object; the caller ends it with `CloseDC` and must not delete it.
        if (size.cx <= 0 || size.cy <= 0 || dc) return nullptr;
        auto context = std::make_unique<CDC>();
        if (!context->CreateCompatibleDC(nullptr)) return nullptr;
        canvas = CreateCompatibleBitmap(context->GetSafeHdc(), size.cx, size.cy);
        former = context->SelectObject(static_cast<HGDIOBJ>(canvas));
        dc = std::move(context);
        return dc.get();
    }
    void CloseDC(CDC* closed) override {
        if (!closed || closed != dc.get()) return;
        // The order matters: the pixels are copied while the bitmap exists, and the former object
        // is selected again before the deletion, as GDI does not delete a bitmap that is selected
        // into a DC.
        if (const SkBitmap* drawn = TmsDrawing::GetBitmap(canvas)) SetBitmap(*drawn);
        dc->SelectObject(former);
        dc.reset();
        DeleteObject(std::exchange(canvas, nullptr));
    }
    void SetBitmap(const SkBitmap& source) override {
        SkBitmap copy;
        // The copy keeps the picture independent of later changes to `source`. If the allocation
        // or the reading fails, the picture becomes empty; the former one is not kept.
        pixels = copy.tryAllocPixels(source.info()) && source.readPixels(copy.pixmap())
                     ? Pixels(std::move(copy))
                     : Pixels();
    }
    void SetIconHandle(HICON icon) override {
        if (const SkBitmap* picture = TmsDrawing::GetIconBitmap(icon)) SetBitmap(*picture);
    }

private:
    Pixels pixels;
    std::unique_ptr<CDC> dc;  // exists from OpenDC to CloseDC
    HBITMAP canvas = nullptr;
    HGDIOBJ former = nullptr;
};

ImageListBase& SuiteIcons() {
    // Never deleted, so it can still be used while static objects are destroyed at exit. It has no
    // maximum.
    static auto* const icons = new ImageListBase;
    return *icons;
}

}  // namespace

// Variants of `Draw`

void IImage::Draw(const DCXCDC& dc, const CRect& rect, const Glazier::IMetrics& metrics, int placement,
                  Effect effect) {
    Draw(dc, DrawParams{.bounds = rect, .metrics = &metrics, .placement = placement, .effect = effect});
}
void IImage::Draw(const DCXCDC& dc, const CRect& rect, Effect effect) {
    Draw(dc, DrawParams{.bounds = rect, .effect = effect});
}
void IImage::Draw(const DCXCDC& dc, const CRect& bounds, const CRect& imageRect, Effect effect) {
    DrawParams params{.bounds = bounds, .imageRect = imageRect, .placement = Fill, .effect = effect};
    params.imageRectGiven = &params.imageRect;
    Draw(dc, params);
}
void IImage::Draw(const DCXCDC& dc, const CRect& rect, const int (&radii)[4], Effect effect) {
    DrawParams params{.bounds = rect, .placement = Fill, .effect = effect};
    std::ranges::copy(radii, params.radii);
    Draw(dc, params);
}
void IImage::DrawFrom(const DCXCDC& dc, const CRect& rect, const CRect& source, Effect effect) {
    Draw(dc, DrawParams{.bounds = rect, .placement = Fill, .effect = effect, .source = &source});
}

bool IImage::SanitizeDrawParams(const DCXCDC& dc, DrawParams& params, unsigned targets) {
    constexpr unsigned canvasTarget = 2;
    if (dc.IsEmpty() || params.bounds.IsRectEmpty() || (targets & canvasTarget && !dc.getSkCanvas()))
        return false;
    // `imageRectGiven` wins over `imageRect`, and `bounds` replaces an empty result. The pointer
    // then leads to the completed rectangle in `params`, so a second call changes nothing.
    if (params.imageRectGiven) params.imageRect = *params.imageRectGiven;
    if (params.imageRect.IsRectEmpty()) params.imageRect = params.bounds;
    params.imageRectGiven = &params.imageRect;
    return true;
}

// Lists

struct ImageListBase::Entries {
    // `byName` and `uses` hold the same names and must change together. `use` is the place of the
    // entry's name in `uses`; it stays valid when other names come, go or move.
    struct Entry {
        TmsUtils::comlike_ptr<IImage> image;
        std::list<Text>::iterator use;
    };
    std::map<Text, Entry> byName;  // in lower case
    std::list<Text> uses;          // names, the most recently used last
    size_t maximum = 0;
    HINSTANCE module = nullptr;

    // Removing the old entry first keeps a name from standing twice in `uses`. With a maximum of 2
    // and the order a, b, a `GetItem` of a gives b, a; adding c then drops b.
    void Add(const Text& name, IImage* image) {
        Remove(name);
        uses.push_back(name);
        byName[name] = {image, std::prev(uses.end())};
        while (maximum && byName.size() > maximum) Remove(Text(uses.front()));
    }
    void Remove(const Text& name) {
        const auto entry = byName.find(name);
        if (entry == byName.end()) return;
        uses.erase(entry->second.use);
        byName.erase(entry);
    }
};

ImageListBase::ImageListBase(size_t maximum) : entries(std::make_unique<Entries>()) {
    entries->maximum = maximum;
}
// Defined here because `unique_ptr` needs the full type `Entries` to delete it.
ImageListBase::~ImageListBase() = default;

TmsUtils::comlike_ptr<IImage> ImageListBase::GetItem(const Text& name) {
    Text key = name;
    key.MakeLower();
    if (const auto found = entries->byName.find(key); found != entries->byName.end()) {
        entries->uses.splice(entries->uses.end(), entries->uses, found->second.use);
        return found->second.image;
    }
    if (!key.BeginsWith(iconScheme)) return {};

    constexpr const wchar_t* blankTile = L"a4ff25fe-582c-4b96-a93b-cb74cfdf7361";
    // The prefix is compared in lower case, but the id keeps the spelling of `name`. Names with
    // `default_icon:` share one id, yet each gets its own entry.
    const Text id = key.BeginsWith(L"guid://default_icon:") ? Text(blankTile)
                                                            : name.Mid(static_cast<int>(iconScheme.size()));
    // Unknown ids are not entered, so they push out no other picture and are looked up again next
    // time.
    if (Resources::GetIcon(id).IsEmpty() && !Resources::GetPicture(id, 16)) return {};
    auto icon = TmsUtils::comlike_ptr<IImage>::Attach(new IconImage(id));
    entries->Add(key, icon);
    return icon;
}

void ImageListBase::SetItem(const Text& name, IImage* image) {
    Text key = name;
    key.MakeLower();
    if (image)
        entries->Add(key, image);
    else
        entries->Remove(key);
    // Fires after the change, so a listener that calls `GetItem` sees the new state. It gets the
    // name as given, not the lower-case key, even if there was nothing to remove.
    updated.Fire(name);
}

void ImageListBase::RemoveAll() {
    entries->byName.clear();
    entries->uses.clear();
}

void ImageListBase::SetInstance(HINSTANCE module) { entries->module = module; }

IBitmap* ImageListBase::CreateNewBitmap() { return new BitmapImage; }
IBitmap* ImageListBase::CreateNewIcon() { return new BitmapImage; }

IImage* IImageDelayedPtr::GetIImage() {
    // Keeps a picture once found, even if the list gets another under this name later. A failed
    // search is repeated at the next call, so the list must still exist then.
    if (!image && list && !name.IsEmpty()) image = list->GetItem(name);
    return image;
}

void DrawIcon(const DCXCDC& dc, const Text& icon, const CRect& rect, int placement, IImage::Effect effect,
              double fading) {
    SkCanvas* const canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty() || fading >= 1) return;
    const auto image = SuiteIcons().GetItem(icon.BeginsWith(iconScheme) ? icon : Text(iconScheme) + icon);
    if (!image) return;
    const IImage::DrawParams params{.bounds = rect, .placement = placement, .effect = effect};
    if (fading <= 0) return image->Draw(dc, params);
    // The layer is blended in as a whole by `restore`, on top of the opacity of the effect. A
    // fading of 0.25 gives 255 * 0.75 + 0.5 = 191.75, cut to 191.
    canvas->saveLayerAlpha(nullptr, static_cast<U8CPU>(255 * (1 - fading) + 0.5));
    image->Draw(dc, params);
    canvas->restore();
}

// Keeps only the handle, so the bitmap must exist until `Scale` has run.
ImageScaler::ImageScaler(HBITMAP bitmap, CSize sourceSize, CSize targetSize)
    : bitmap(bitmap), sourceSize(sourceSize), targetSize(targetSize) {}

std::unique_ptr<Gdiplus::Bitmap> ImageScaler::Scale() {
    const SkBitmap* const pixels = TmsDrawing::GetBitmap(bitmap);
    if (!pixels || targetSize.cx < 1 || targetSize.cy < 1) return nullptr;
    SkBitmap source;
    // Limits the part, taken from the top left, to the real bitmap. If 32 x 32 is asked of 24 x
    // 32, those 24 x 32 are stretched over the whole target.
    const SkIRect part = SkIRect::MakeWH(std::min<int>(sourceSize.cx, pixels->width()),
                                         std::min<int>(sourceSize.cy, pixels->height()));
    if (part.isEmpty() || !pixels->extractSubset(&source, part)) return nullptr;
    auto result = std::make_unique<Gdiplus::Bitmap>(targetSize.cx, targetSize.cy);
    Gdiplus::Graphics graphics(result.get());
    graphics.Clear(0);
    graphics.DrawImage(Gdiplus::Bitmap(source), 0, 0, static_cast<float>(targetSize.cx),
                       static_cast<float>(targetSize.cy));
    return result;
}

}  // namespace Framework
