#include "platform/drawing/tms2d.h"

#include "include/core/SkMaskFilter.h"
#include "include/core/SkPath.h"
#include "platform/drawing/objects.h"
#include "platform/mfc/dc.h"

using Framework::DCXCDC;
using TmsDrawing::ContextObject;

__DCXDC::~__DCXDC() {
    if (ownsDc) TmsDrawing::FreeDC(dc);
}

void __DCXDC::SetSkCanvas(SkCanvas* newCanvas) {
    if (ownsDc) TmsDrawing::FreeDC(dc);
    dc = nullptr;
    ownsDc = false;
    canvas = newCanvas;
    clipSaveCount = -1;
}

SkCanvas* __DCXDC::getSkCanvas() const { return canvas ? canvas : dc ? TmsDrawing::GetCanvas(dc) : nullptr; }

void __DCXDC::AttachHDC(HDC newDc) {
    SetSkCanvas(nullptr);
    dc = newDc;
}

HDC __DCXDC::GetHDC() {
    if (!dc && canvas) {
        dc = TmsDrawing::MakeCanvasDC(canvas);
        ownsDc = true;
    }
    return dc;
}

struct DcxAccess {
    static void ResetClip(__DCXDC& target) {
        if (target.canvas) {
            if (target.clipSaveCount >= 0) target.canvas->restoreToCount(target.clipSaveCount);
            target.clipSaveCount = -1;
        } else if (auto* context = TmsDrawing::Find<ContextObject>(target.dc); context && target.clipped) {
            context->state.clip = target.formerClip;
            context->applied = false;
        }
        target.clipped = false;
    }

    static void SetClip(__DCXDC& target, const SkRegion& region) {
        ResetClip(target);
        if (target.canvas) {
            target.clipSaveCount = target.canvas->save();
            SkPath path;
            region.getBoundaryPath(&path);
            target.canvas->clipPath(path);
        } else if (auto* context = TmsDrawing::Find<ContextObject>(target.dc)) {
            target.formerClip = context->state.clip;
            SkRegion clip(region);
            clip.translate(context->Offset().x(), context->Offset().y());
            if (target.formerClip) clip.op(*target.formerClip, SkRegion::kIntersect_Op);
            context->state.clip = clip;
            context->applied = false;
        }
        target.clipped = true;
    }
    static bool HasCanvas(const __DCXDC& target) { return target.canvas; }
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

__DCXDC* DcxCreateEmptyDCXDC() { return new __DCXDC; }
DCXCDC DcxAttachHDC(HDC dc) { return DCXCDC(dc); }

int DcxSaveDC(const DCXCDC& dc) {
    if (dc.IsEmpty()) return 0;
    const int level = SaveDC(dc.GetHDC());
    return DcxAccess::HasCanvas(*dc.Get()) ? dc.getSkCanvas()->save() : level;
}

void DcxRestoreDC(const DCXCDC& dc, int level) {
    if (dc.IsEmpty()) return;
    if (!DcxAccess::HasCanvas(*dc.Get())) {
        RestoreDC(dc.GetHDC(), level);
        return;
    }
    // Levels are those of the canvas; the state beside it was saved as often.
    SkCanvas& canvas = *dc.getSkCanvas();
    RestoreDC(dc.GetHDC(), level < 0 ? level : level - canvas.getSaveCount());
    canvas.restoreToCount(level < 0 ? canvas.getSaveCount() + level : level);
}

COLORREF DcxSetTextColor(const DCXCDC& dc, COLORREF color) { return SetTextColor(dc.GetHDC(), color); }
COLORREF DcxSetBkColor(const DCXCDC& dc, COLORREF color) { return SetBkColor(dc.GetHDC(), color); }
HDC DcxBorrowHDC(const DCXCDC& dc) { return dc.GetHDC(); }
void DcxReturnHDC(const DCXCDC&, HDC) {}

void DcxSelectClipRgn(const DCXCDC& dc, const Tms2D::Region* region) {
    if (dc.IsEmpty()) return;
    if (region) DcxAccess::SetClip(*dc.Get(), region->Get());
    else DcxAccess::ResetClip(*dc.Get());
}
void DcxResetClipping(const DCXCDC& dc) { DcxSelectClipRgn(dc, nullptr); }

void DcxInitialize() {}
void DcxShutdown() {}

MATRIX DcxGetLPtoDPMatrix(const Tms2D::MappingState* state) { return state ? state->logicalToDevice : MATRIX{}; }

namespace Tms2D {

Region::Region(const CRect& rect) { SetRect(rect); }

Region Region::FromPolygon(const CPoint* points, size_t count) {
    Region result;
    if (count < 3) return result;
    SkPath path;
    path.moveTo(SkiaUtility::CPointToSkPoint(points[0]));
    for (size_t i = 1; i < count; ++i) path.lineTo(SkiaUtility::CPointToSkPoint(points[i]));
    path.close();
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
bool Region::Intersects(const CRect& rect) const { return region.intersects(SkiaUtility::CRectToSkIRect(rect)); }
CRect Region::GetBoundingBox() const { return SkiaUtility::SkIRectToCRect(region.getBounds()); }

}  // namespace Tms2D

namespace SkiaUtility {

SkIRect GetBaseLayerRect(SkCanvas* canvas) {
    return canvas ? SkIRect::MakeSize(canvas->getBaseLayerSize()) : SkIRect::MakeEmpty();
}

void DrawWithShadow(SkCanvas* canvas, const SkPaint& paint, SkColor color, float sigma, SkVector offset,
                    const std::function<void(const SkPaint&)>& draw) {
    SkPaint shadow(paint);
    shadow.setColor(color);
    if (sigma > 0) shadow.setMaskFilter(SkMaskFilter::MakeBlur(kNormal_SkBlurStyle, sigma));
    canvas->save();
    canvas->translate(offset.x(), offset.y());
    draw(shadow);
    canvas->restore();
    draw(paint);
}

}  // namespace SkiaUtility

namespace TmsMath::Radians {

double VectorToAngle(const vector2d& v) { return v == vector2d{} ? 0 : std::atan2(v.y, v.x); }
vector2d AngleToVector(double angle, double length) { return {std::cos(angle) * length, std::sin(angle) * length}; }

}  // namespace TmsMath::Radians
