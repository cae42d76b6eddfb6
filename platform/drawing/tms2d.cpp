/*
 * Gives drawing code one handle for either a device context or a Skia canvas, and adds regions,
 * shadows and angle helpers. DCXCDC wraps a __DCXDC, and the functions for clipping and saving
 * pass it to DcxAccess. On a canvas, a clip is a level of the canvas's own save stack, while on a
 * device context it replaces the clip in the context's state. A canvas gets a device context only
 * when GetHDC first needs one, and the __DCXDC then owns it.
 */
#include "platform/drawing/tms2d.h"

#include "include/core/SkBlurTypes.h"
#include "include/core/SkMaskFilter.h"
#include "include/core/SkPath.h"
#include "platform/drawing/objects.h"
#include "platform/mfc/dc.h"

using Framework::DCXCDC;

// An attached device context belongs to the caller. Only one made by GetHDC is freed.
__DCXDC::~__DCXDC() {
    if (ownsDc) TmsDrawing::FreeDC(dc);
}

// The clip and the saved levels are forgotten, not restored, because their counts refer to the
// former target.
void __DCXDC::SetSkCanvas(SkCanvas* newCanvas) {
    if (ownsDc) TmsDrawing::FreeDC(dc);
    dc = nullptr;
    ownsDc = false;
    canvas = newCanvas;
    clip = {};
    levels.clear();
}

SkCanvas* __DCXDC::getSkCanvas() const { return canvas ? canvas : dc ? TmsDrawing::GetCanvas(dc) : nullptr; }

void __DCXDC::AttachHDC(HDC newDc) {
    // Must come first: it frees an owned device context and sets `dc` to null.
    SetSkCanvas(nullptr);
    dc = newDc;
}

// The device context made for a canvas is kept, so later calls return the same one. The result is
// null if there is neither a canvas nor a device context.
HDC __DCXDC::GetHDC() {
    if (!dc && canvas) {
        dc = TmsDrawing::MakeCanvasDC(canvas);
        ownsDc = true;
    }
    return dc;
}

struct DcxAccess {
    // Takes back the last SetClip, if there is one, and returns to the state from before it.
    static void ResetClip(__DCXDC& target) {
        const __DCXDC::Clip former = std::exchange(target.clip, {});
        if (!former.isSet) return;
        if (target.canvas)
            target.canvas->restoreToCount(former.saveCount);
        else
            SetDeviceClip(target, former.deviceClip);
    }

    static void SetClip(__DCXDC& target, const SkRegion& region) {
        // A new clip replaces the previous one instead of being intersected with it.
        ResetClip(target);
        target.clip.isSet = true;
        if (target.canvas) {
            // save() returns the count before saving, which is just what restoreToCount needs to
            // undo it.
            target.clip.saveCount = target.canvas->save();
            TmsDrawing::ClipRegion(*target.canvas, region);
        } else if (const auto* context = TmsDrawing::FindContext(target.dc)) {
            target.clip.deviceClip = context->state.clip;
            SkRegion clip(region);
            // Moves the region by the context's offset, to the coordinates of the clip in its
            // state. Intersecting it with the clip already there ensures that drawing area is
            // never gained.
            clip.translate(context->Offset().x(), context->Offset().y());
            if (context->state.clip) clip.op(*context->state.clip, SkRegion::kIntersect_Op);
            SetDeviceClip(target, clip);
        }
    }

    // Saves the canvas and the device context together, so that Restore can keep them in step.
    // Levels count from 1.
    static int Save(__DCXDC& target) {
        const int canvas = target.canvas ? target.canvas->save() : 0;
        target.levels.push_back({canvas, SaveDC(target.GetHDC()), target.clip});
        return static_cast<int>(target.levels.size());
    }

    static void Restore(__DCXDC& target, int level) {
        const int count = static_cast<int>(target.levels.size());
        // Negative levels count back from the latest: with three saved levels, -1 and 3 both give
        // index 2. Level 0 and levels out of range are ignored.
        const int wanted = level < 0 ? count + level : level - 1;
        if (wanted < 0 || wanted >= count) return;
        // A copy, because the next line removes this level and all later ones.
        const __DCXDC::Level former = target.levels[static_cast<size_t>(wanted)];
        target.levels.resize(static_cast<size_t>(wanted));
        if (target.canvas) target.canvas->restoreToCount(former.canvas);
        RestoreDC(target.GetHDC(), former.device);
        target.clip = former.clip;
    }

private:
    static void SetDeviceClip(__DCXDC& target, const std::optional<SkRegion>& clip) {
        auto* const context = TmsDrawing::FindContext(target.dc);
        if (!context) return;
        context->state.clip = clip;
        // The canvas was prepared with the former clip, so this must be reset with each change.
        context->isCanvasPrepared = false;
    }
};

namespace Framework {

DCXCDC::DCXCDC(CDC* dc) : DCXCDC(dc ? dc->GetSafeHdc() : nullptr) {}

DCXCDC::DCXCDC(HDC dc) {
    if (!dc) return;
    target = std::make_shared<__DCXDC>();
    target->AttachHDC(dc);
}

DCXCDC::DCXCDC(SkCanvas* canvas) {
    if (!canvas) return;
    target = std::make_shared<__DCXDC>();
    target->SetSkCanvas(canvas);
}

}  // namespace Framework

// The caller owns the new object.
__DCXDC* DcxCreateEmptyDCXDC() { return new __DCXDC; }
DCXCDC DcxAttachHDC(HDC dc) { return DCXCDC(dc); }

int DcxSaveDC(const DCXCDC& dc) { return dc.IsEmpty() ? 0 : DcxAccess::Save(*dc.Get()); }
void DcxRestoreDC(const DCXCDC& dc, int level) {
    if (!dc.IsEmpty()) DcxAccess::Restore(*dc.Get(), level);
}

COLORREF DcxSetTextColor(const DCXCDC& dc, COLORREF color) { return SetTextColor(dc.GetHDC(), color); }
COLORREF DcxSetBkColor(const DCXCDC& dc, COLORREF color) { return SetBkColor(dc.GetHDC(), color); }
HDC DcxBorrowHDC(const DCXCDC& dc) { return dc.GetHDC(); }
void DcxReturnHDC(const DCXCDC&, HDC) {}

void DcxSelectClipRgn(const DCXCDC& dc, const Tms2D::Region* region) {
    if (dc.IsEmpty()) return;
    if (region)
        DcxAccess::SetClip(*dc.Get(), region->Get());
    else
        DcxAccess::ResetClip(*dc.Get());
}
void DcxResetClipping(const DCXCDC& dc) { DcxSelectClipRgn(dc, nullptr); }

void DcxInitialize() {}
void DcxShutdown() {}

MATRIX DcxGetLPtoDPMatrix(const Tms2D::MappingState* state) {
    return state ? state->logicalToDevice : MATRIX{};
}

namespace Tms2D {

Region::Region(const CRect& rect) { SetRect(rect); }

Region Region::FromPolygon(const CPoint* points, size_t count) {
    Region result;
    // Fewer than three points enclose no area, so the region stays empty.
    if (count < 3) return result;
    SkPath path;
    path.moveTo(SkiaUtility::CPointToSkPoint(points[0]));
    for (size_t i = 1; i < count; ++i) path.lineTo(SkiaUtility::CPointToSkPoint(points[i]));
    path.close();
    // setPath limits the result to a region. The rounded-out bounds of the path are large enough
    // to cut nothing off.
    result.region.setPath(path, SkRegion(path.getBounds().roundOut()));
    return result;
}

void Region::SetRect(const CRect& rect) { region.setRect(SkiaUtility::CRectToSkIRect(rect)); }
void Region::Union(const CRect& rect) {
    if (!rect.IsRectEmpty()) region.op(SkiaUtility::CRectToSkIRect(rect), SkRegion::kUnion_Op);
}
void Region::Union(const Region& other) { region.op(other.region, SkRegion::kUnion_Op); }
void Region::SubtractRect(const CRect& rect) {
    if (!rect.IsRectEmpty()) region.op(SkiaUtility::CRectToSkIRect(rect), SkRegion::kDifference_Op);
}
void Region::Offset(int dx, int dy) { region.translate(dx, dy); }
bool Region::Contains(CPoint point) const { return region.contains(point.x, point.y); }
bool Region::Intersects(const CRect& rect) const {
    return region.intersects(SkiaUtility::CRectToSkIRect(rect));
}
CRect Region::GetBoundingBox() const { return SkiaUtility::SkIRectToCRect(region.getBounds()); }

}  // namespace Tms2D

namespace SkiaUtility {

SkIRect GetBaseLayerRect(SkCanvas* canvas) {
    return canvas ? SkIRect::MakeSize(canvas->getBaseLayerSize()) : SkIRect::MakeEmpty();
}

// Calls `draw` twice, first for the shadow and then for the shape above it. `draw` must use the
// paint it receives, or the shadow would look like the shape.
void DrawWithShadow(SkCanvas* canvas, const SkPaint& paint, SkColor color, float sigma, SkVector offset,
                    const std::function<void(const SkPaint&)>& draw) {
    SkPaint shadow(paint);
    shadow.setColor(color);
    if (sigma > 0) shadow.setMaskFilter(SkMaskFilter::MakeBlur(kNormal_SkBlurStyle, sigma));
    canvas->save();
    canvas->translate(offset.x(), offset.y());
    draw(shadow);
    // Removes the offset before the shape itself is drawn.
    canvas->restore();
    draw(paint);
}

}  // namespace SkiaUtility

namespace TmsMath::Radians {

// A zero vector has no direction and gives 0. Other results lie between -π and π.
double VectorToAngle(const vector2d& v) { return v == vector2d{} ? 0 : std::atan2(v.y, v.x); }
vector2d AngleToVector(double angle, double length) {
    return {std::cos(angle) * length, std::sin(angle) * length};
}

}  // namespace TmsMath::Radians
