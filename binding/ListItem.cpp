/*
 * Measures, paints and compares one entry of a list, which can have a text, an image and a preview
 * image. An image is loaded by SetIcon or drawn by the program between BeginPaint and EndPaint.
 * Paint calls paintItem for an entry that has neither text nor image, so that the program can draw
 * the image when it is first needed. The preview has its own bitmap and saved state, but shares
 * imageIdentity with the image.
 */
#include "binding/ListItem.h"

#include "core/DpiScale.h"
#include "platform/glazier/painter.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"

using Framework::DCXCDC;
using Framework::IImage;
using Framework::Theme::ARGB;
using Glazier::IMetrics;

namespace {

constexpr int kTextMargin = 6;
constexpr int kImageGap = 4;
// Applies only to entries with a text; one with just an image may be lower.
constexpr int kMinRowHeight = 18;
constexpr int kDefaultImageWidth = 16;

// Restores the device context, even after an exception.
class SavedContext {
public:
    explicit SavedContext(const DCXCDC& dc) : dc(dc) { DcxSaveDC(dc); }
    // -1 restores the state saved last, so nested objects have to end in reverse order, as scopes
    // do.
    ~SavedContext() { DcxRestoreDC(dc, -1); }
    SavedContext(const SavedContext&) = delete;
    SavedContext& operator=(const SavedContext&) = delete;

private:
    // A reference, so the device context has to outlive this object.
    const DCXCDC& dc;
};

// Draws the image at the left, vertically centered.
void DrawListItemImage(const DCXCDC& dc, IImage& image, CRect& rect, const IMetrics& metrics,
                       IImage::Effect effect) {
    const int height = image.GetHeight(&rect), width = image.GetWidth(&rect);
    CRect natural(0, 0, width, height);
    // An image that reports no size gets the whole rectangle.
    if (natural.IsRectEmpty()) natural = rect;
    // A 16x16 image in (0,0,100,20) has 4 to spare and ends up in (0,2,16,18). An image larger
    // than the rectangle is limited to it. The caller's rectangle is changed.
    const int spare = rect.Height() - natural.Height();
    if (spare > 0) {
        rect.top += spare / 2;
        rect.bottom = rect.top + natural.Height();
    }
    rect.right =
        rect.left + std::min<int>(rect.Width(), std::min<int>(natural.right, rect.Width()) + natural.left);
    image.Draw(dc, rect, metrics, IImage::Fill, effect);
}

CDC* OpenBitmap(TmsUtils::comlike_ptr<IImage>& image, CSize size, int& savedState) {
    try {
        // Lets go of the former image first, so a failure does not leave the old picture in place.
        image = nullptr;
        Framework::IBitmap* const bitmap = Framework::ImageListBase::CreateNewBitmap();
        image = TmsUtils::comlike_ptr<IImage>::Attach(bitmap);
        CDC* const dc = bitmap->OpenDC(size);
        if (!dc) return nullptr;
        // CloseBitmap goes back to this state, which undoes the font below and whatever the
        // program selects while painting.
        savedState = SaveDC(dc->GetSafeHdc());
        SelectObject(dc->GetSafeHdc(), WindowMetrics::GetFont(Glazier::Font_Default));
        const CRect all(0, 0, size.cx, size.cy);
        // With ETO_OPAQUE and no text, this fills the whole bitmap with the background color.
        ExtTextOutW(dc->GetSafeHdc(), 0, 0, ETO_OPAQUE, &all, L"", 0, nullptr);
        return dc;
    } catch (...) {
        TmsPlatform::LogCaught();
        return nullptr;
    }
}
void CloseBitmap(IImage* image, CDC* dc, int savedState) {
    // BeginPaint returns null if it failed, and passing that on to EndPaint is allowed.
    if (!dc) return;
    RestoreDC(dc->GetSafeHdc(), savedState);
    // The cast requires that the image is still an IBitmap, as OpenBitmap and SetIcon create it.
    if (auto* const bitmap = static_cast<Framework::IBitmap*>(image)) bitmap->CloseDC(dc);
}

}  // namespace

void WCmnUI_ListItem::SetString(TmsStringT<wchar_t> newText) {
    text = std::move(newText);
    drawFrame = false;
}

void WCmnUI_ListItem::SetIcon(const TmsStringT<wchar_t>& name, std::optional<IImage::Effect> effect) {
    Framework::IBitmap* const icon = Framework::ImageListBase::CreateNewIcon();
    image = TmsUtils::comlike_ptr<IImage>::Attach(icon);
    icon->Load(name, static_cast<int>(size.cx));
    // If set, this replaces the effect that is passed to Paint.
    iconEffect = effect;
}

// The result is in unscaled units, so the text extent is converted back from the DPI of the
// metrics. A 16x16 image with a text of 40x13 gives 16 + 4 + 40 + 6 = 66 by 18, the minimum
// height. An entry without image and text has the size set for it.
CRect WCmnUI_ListItem::GetRect(const IMetrics& metrics, const CRect* bounds) const {
    if (!image && text.IsEmpty()) return CRect(0, 0, size.cx, size.cy);
    CRect rect;
    if (image) rect = CRect(0, 0, image->GetWidth(bounds), image->GetHeight(bounds));
    if (text.IsEmpty()) return rect;
    const CSize extent = metrics.TextExtent(text, Glazier::Font_Default);
    const int width = DpiScale::Unscale(extent.cx, metrics.DpiX()),
              height = DpiScale::Unscale(extent.cy, metrics.DpiY());
    rect.right += (image ? kImageGap : 0) + width + kTextMargin;
    rect.bottom = std::max<LONG>({rect.bottom, kMinRowHeight, height});
    return rect;
}

// Unlike GetRect, leaves the text extent in device pixels and applies no minimum height. A 16x16
// image with a text of 40x13 gives 16 + 4 + 40 + 4 = 64 by 16.
CRect WCmnUI_ListItem::GetRect_Deprecated_DoNotCall(const CRect* bounds) const {
    if (!image && text.IsEmpty()) return CRect(0, 0, size.cx, size.cy);
    CRect rect;
    if (image)
        rect =
            CRect(0, 0, image->GetWidth(bounds) + (text.IsEmpty() ? 0 : kImageGap), image->GetHeight(bounds));
    if (text.IsEmpty()) return rect;
    CDC dc;
    if (!dc.CreateCompatibleDC(nullptr)) return rect;
    const HGDIOBJ former = SelectObject(dc.GetSafeHdc(), WindowMetrics::GetFont(Glazier::Font_Default));
    SIZE extent;
    GetTextExtentPoint32W(dc.GetSafeHdc(), text, text.GetLength(), &extent);
    // The font must not stay selected when the device context is destroyed at the end of the
    // method.
    SelectObject(dc.GetSafeHdc(), former);
    rect.right += extent.cx + kImageGap;
    rect.bottom = std::max<LONG>(rect.bottom, extent.cy);
    return rect;
}

CRect WCmnUI_ListItem::GetPreviewRect() const {
    return previewImage ? CRect(0, 0, previewImage->GetWidth(nullptr), previewImage->GetHeight(nullptr))
                        : CRect(0, 0, 50, 13);
}

// Const, although it replaces the image, because Paint is const and paintItem gets the item from
// there. There is one saved state per image, so a second BeginPaint has to wait for EndPaint.
CDC* WCmnUI_ListItem::BeginPaint(CSize paintSize, bool stretch) const {
    canStretch = stretch;
    // An effect chosen for an icon must not be applied to the picture drawn now.
    iconEffect.reset();
    return OpenBitmap(image, paintSize, savedPaintState);
}
void WCmnUI_ListItem::EndPaint(CDC* dc) const {
    // operator== compares this identity, so a repainted item differs from copies made before.
    imageIdentity.Generate();
    CloseBitmap(image, dc, savedPaintState);
}
CDC* WCmnUI_ListItem::BeginPaintPreview(CSize paintSize) const {
    return OpenBitmap(previewImage, paintSize, savedPreviewState);
}
void WCmnUI_ListItem::EndPaintPreview(CDC* dc) const {
    imageIdentity.Generate();
    CloseBitmap(previewImage, dc, savedPreviewState);
}

void WCmnUI_ListItem::Paint(DCXCDC dc, const CRect& rect, const IMetrics& metrics, bool highlighted,
                            bool inset, bool enabled, IImage::Effect effect) const {
    // A disabled entry without an image shows neither its text nor a picture from paintItem, only
    // the background.
    if (!enabled && !image) return PaintDisabled(dc, rect, metrics);
    try {
        const SavedContext saved(dc);
        const bool isGray = !enabled || effect & IImage::Disabled;
        const ARGB textColor =
            Glazier::SchemeColorAt(isGray ? Glazier::Color_DisabledText : Glazier::Color_Text);
        const ARGB fieldColor = Glazier::SchemeColorAt(isGray ? Glazier::Color_Base : Glazier::Color_Field);
        DcxSetTextColor(dc, textColor.ToColorRef());
        DcxSetBkColor(dc, fieldColor.ToColorRef());
        if (drawBackground) {
            const HDC borrowed = DcxBorrowHDC(dc);
            // Fills with the background color set above.
            ExtTextOutW(borrowed, 0, 0, ETO_OPAQUE, &rect, L"", 0, nullptr);
            DcxReturnHDC(dc, borrowed);
        }
        if (!image && text.IsEmpty() && paintItem) paintItem(*this);  // may create `image`

        // Determined after paintItem, since BeginPaint resets iconEffect. The Disabled flag is
        // added even to an icon's own effect.
        const IImage::Effect imageEffect =
            iconEffect.value_or(effect) | (isGray ? IImage::Disabled : IImage::Plain);
        WGlazier glazier(metrics);
        CRect remaining = rect;
        const bool hasText = !text.IsEmpty();
        if (image) {
            // With a text, the image is set off by 2 on both sides. In a rectangle from 0 to 100,
            // an image of width 16 covers 2 to 18 and the text starts at 20, or at 22 with a drop
            // shadow.
            if (hasText) remaining.left += 2;
            CRect imageRect = remaining;
            if (hasText) {
                int width = image->GetWidth(nullptr);
                if (width <= 0) width = DpiScale::ScaleHorizontal(metrics, kDefaultImageWidth);
                imageRect.right = imageRect.left + width;
                remaining.left += 2 + width;
            }
            if (!hasText && canStretch) {
                image->Draw(dc, imageRect, metrics, IImage::Fill, imageEffect);
            } else {
                // A copy, because DrawListItemImage shrinks its rectangle, while the shadow below
                // needs the full one.
                CRect placed = imageRect;
                DrawListItemImage(dc, *image, placed, metrics, imageEffect);
            }
            if (drawDropShadow) {
                remaining.left += 2;
                glazier.DrawRectDropShadow(dc, imageRect, 1, Glazier::SchemeColorAt(11));
            }
        }
        if (hasText) {
            ARGB fill = highlighted ? Glazier::SchemeColorAt(15) : fieldColor;
            // Makes the fill opaque, whatever alpha the scheme color has.
            fill.alpha = 255;
            // Leaves a border of 1 around the text area unfilled.
            if (inset) remaining.DeflateRect(1, 1);
            glazier.FillSolidRect(dc, remaining, fill);
            glazier.DrawDockerCaptionText(dc, remaining, text, textColor, Glazier::TabSide_Right);
        }
    } catch (...) {  // an entry that cannot paint itself leaves a gap
        TmsPlatform::LogCaught();
    }
}

void WCmnUI_ListItem::PaintDisabled(DCXCDC dc, const CRect& rect, const IMetrics& metrics) const {
    const SavedContext saved(dc);
    if (drawBackground)
        WGlazier(metrics).FillSolidRect(dc, rect, Glazier::SchemeColorAt(Glazier::Color_Base));
}

void WCmnUI_ListItem::PaintPreview(DCXCDC dc, const CRect& rect, const IMetrics& metrics) const {
    if (!previewImage) return;
    TmsPlatform::Guarded([&] {
        CRect placed = rect;
        DrawListItemImage(dc, *previewImage, placed, metrics, IImage::Plain);
    });
}

bool WCmnUI_ListItem::operator==(const WCmnUI_ListItem& other) const {
    // Images are compared by pointer, not by content. The data string, iconEffect and canStretch
    // are left out, so items that differ only in these are equal.
    return text == other.text && tooltip == other.tooltip && data == other.data &&
           paintItem == other.paintItem && size == other.size && imageIdentity == other.imageIdentity &&
           itemData == other.itemData && image.get() == other.image.get() &&
           previewImage.get() == other.previewImage.get() && drawBackground == other.drawBackground &&
           drawDropShadow == other.drawDropShadow;
}
