#pragma once
// The drawing context DCXCDC, regions, matrices, and conversions to Skia's types.

#include <cmath>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "include/core/SkCanvas.h"
#include "include/core/SkPaint.h"
#include "include/core/SkRect.h"
#include "include/core/SkRegion.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

class CDC;

// What a DCXCDC draws on: a device context or a canvas. Deleting this object neither flushes nor deletes the
// canvas.
class __DCXDC {
public:
    __DCXDC() = default;
    ~__DCXDC();
    __DCXDC(const __DCXDC&) = delete;
    __DCXDC& operator=(const __DCXDC&) = delete;

    void SetSkCanvas(SkCanvas* newCanvas);
    SkCanvas* getSkCanvas() const;  // the canvas that was set, or the one that the device context draws on
    void AttachHDC(HDC newDc);
    HDC GetHDC();  // if the target is a canvas, returns a context that draws on it

private:
    friend struct DcxAccess;
    HDC dc = nullptr;
    bool ownsDc = false;  // GetHDC has created `dc` for the canvas
    SkCanvas* canvas = nullptr;

    // What DcxResetClipping needs to restore the clip from before DcxSelectClipRgn.
    struct Clip {
        bool isSet = false;
        int saveCount = 0;                   // only for a canvas: restoreToCount(saveCount) removes the clip
        std::optional<SkRegion> deviceClip;  // the former clip of a device context; nullopt: it had none
    };
    struct Level {
        int canvas = 0, device = 0;
        Clip clip;
    };
    Clip clip;
    std::vector<Level> levels;
};

namespace Tms2D {
class Region;
class MappingState;
}  // namespace Tms2D

namespace Framework {

// Copies draw on the same target.
class DCXCDC {
public:
    DCXCDC() = default;
    DCXCDC(CDC* dc);
    DCXCDC(HDC dc);
    explicit DCXCDC(SkCanvas* canvas);
    explicit DCXCDC(std::shared_ptr<__DCXDC> shared) : target(std::move(shared)) {}

    bool IsEmpty() const { return !target; }
    __DCXDC* Get() const { return target.get(); }
    SkCanvas* getSkCanvas() const { return target ? target->getSkCanvas() : nullptr; }
    HDC GetHDC() const { return target ? target->GetHDC() : nullptr; }

private:
    std::shared_ptr<__DCXDC> target;
};

}  // namespace Framework

__DCXDC* DcxCreateEmptyDCXDC();  // the caller deletes it
Framework::DCXCDC DcxAttachHDC(HDC dc);
int DcxSaveDC(const Framework::DCXCDC& dc);                 // returns the level; the first one is 1
void DcxRestoreDC(const Framework::DCXCDC& dc, int level);  // -1: the last saved level
COLORREF DcxSetTextColor(const Framework::DCXCDC& dc, COLORREF color);
COLORREF DcxSetBkColor(const Framework::DCXCDC& dc, COLORREF color);
HDC DcxBorrowHDC(const Framework::DCXCDC& dc);
void DcxReturnHDC(const Framework::DCXCDC& dc, HDC borrowed);
// Restricts drawing to a region, in addition to clips that were set by other functions. Each call replaces
// the region of the previous call; null removes it.
void DcxSelectClipRgn(const Framework::DCXCDC& dc, const Tms2D::Region* region);
void DcxResetClipping(const Framework::DCXCDC& dc);
void DcxInitialize();
void DcxShutdown();

// x' = a x + c y + tx, y' = b x + d y + ty.
struct MATRIX {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
    bool operator==(const MATRIX&) const = default;
};

namespace Tms2D {

// An area of any shape, not only a rectangle.
class Region {
public:
    Region() = default;
    explicit Region(const CRect& rect);
    static Region FromPolygon(const CPoint* points, size_t count);

    void SetRect(const CRect& rect);
    void Union(const CRect& rect);  // an empty rectangle adds nothing
    void Union(const Region& other);
    void SubtractRect(const CRect& rect);
    void Offset(int dx, int dy);
    bool Contains(CPoint point) const;
    bool Intersects(const CRect& rect) const;
    CRect GetBoundingBox() const;  // (0, 0, 0, 0) when empty
    bool IsEmpty() const { return region.isEmpty(); }
    void Clear() { region.setEmpty(); }
    const SkRegion& Get() const { return region; }

private:
    SkRegion region;
};

// How a view maps its document to pixels.
class MappingState {
public:
    MATRIX logicalToDevice;
};

}  // namespace Tms2D

MATRIX DcxGetLPtoDPMatrix(const Tms2D::MappingState* state);

namespace SkiaUtility {

SkIRect GetBaseLayerRect(SkCanvas* canvas);  // empty if `canvas` is null
inline CRect SkIRectToCRect(const SkIRect& r) { return CRect(r.left(), r.top(), r.right(), r.bottom()); }
inline SkIRect CRectToSkIRect(const CRect& r) { return SkIRect::MakeLTRB(r.left, r.top, r.right, r.bottom); }
inline SkRect CRectToSkRect(const CRect& r) { return SkRect::Make(CRectToSkIRect(r)); }
inline SkPoint CPointToSkPoint(CPoint p) {
    return SkPoint::Make(static_cast<float>(p.x), static_cast<float>(p.y));
}
constexpr SkColor FromColorRef(COLORREF c) { return SkColorSetRGB(GetRValue(c), GetGValue(c), GetBValue(c)); }
// Calls `draw` twice: for the shadow, which is blurred by `sigma`, then for the shape itself.
void DrawWithShadow(SkCanvas* canvas, const SkPaint& paint, SkColor color, float sigma, SkVector offset,
                    const std::function<void(const SkPaint&)>& draw);

}  // namespace SkiaUtility

namespace TmsMath {

inline constexpr MATRIX IdentityMatrix{};
inline CPoint GetRectCenter(const CRect& r) { return CPoint((r.left + r.right) / 2, (r.top + r.bottom) / 2); }

template <class T, int>
struct vector2dT {
    T x = 0, y = 0;

    vector2dT operator-(const vector2dT& o) const { return {x - o.x, y - o.y}; }
    vector2dT operator+(const vector2dT& o) const { return {x + o.x, y + o.y}; }
    T Dot(const vector2dT& o) const { return x * o.x + y * o.y; }
    T Length() const { return std::sqrt(Dot(*this)); }
    bool operator==(const vector2dT&) const = default;
};
using vector2d = vector2dT<double, 0>;

namespace Radians {
double VectorToAngle(const vector2d& v);  // 0 for the null vector
vector2d AngleToVector(double angle, double length = 1);
}  // namespace Radians

}  // namespace TmsMath
