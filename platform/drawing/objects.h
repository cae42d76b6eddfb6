#pragma once
// The objects behind the handles of gdi.h.

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "include/core/SkFont.h"
#include "include/core/SkImage.h"
#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/drawing/text.h"

namespace TmsDrawing {

struct Object {
    enum Type { Pen = 1, Brush = 2, Context = 3, Font = 6, Bitmap = 7, Region = 8, Icon = 9 };

    explicit Object(Type type) : type(type) {}
    virtual ~Object() = default;

    Type type;
    // How many device contexts, including states saved by SaveDC, have selected this object. Ignored for
    // stock objects.
    int uses = 0;
    bool isDeletedOnRelease = false;  // DeleteObject was called while the object was in use
    bool stock = false;
};

// Handles are never reused.
void* AddObject(std::unique_ptr<Object> object);
Object* FindObject(const void* handle);
void RemoveObject(const void* handle);
void Acquire(const void* handle);
void Release(const void* handle);
template <class T>
T* Find(const void* handle) {
    Object* object = FindObject(handle);
    return object && object->type == T::kType ? static_cast<T*>(object) : nullptr;
}
void* MakeStockBitmap();  // a single pixel; DeleteObject has no effect on it

struct PenObject : Object {
    static constexpr Type kType = Pen;
    PenObject() : Object(kType) {}
    int style = PS_SOLID;
    int width = 1;
    COLORREF color = 0;
};
struct BrushObject : Object {
    static constexpr Type kType = Brush;
    BrushObject() : Object(kType) {}
    UINT style = BS_SOLID;
    COLORREF color = 0;
    SkBitmap pattern;
    bool monochrome = false;  // drawn in the text and background color of the context
};
class FontFace;
struct FontObject : Object {
    static constexpr Type kType = Font;
    FontObject() : Object(kType) {}
    LOGFONTW record;
    std::shared_ptr<FontFace> face;
    int angle = 0;  // in degrees, counterclockwise
};
struct BitmapObject : Object {
    static constexpr Type kType = Bitmap;
    BitmapObject() : Object(kType) {}
    SkBitmap pixels;
    bool bottomUp = false;  // only for DIB sections: the first row in memory is the lowest one
    bool section = false;
    bool monochrome = false;

    SkBitmap GetTopDown() const;
};
struct RegionObject : Object {
    static constexpr Type kType = Region;
    RegionObject() : Object(kType) {}
    SkRegion region;
};
struct IconObject : Object {
    static constexpr Type kType = Icon;
    IconObject() : Object(kType) {}
    SkBitmap pixels;
    SkIPoint hotSpot = {0, 0};
    sk_sp<SkImage> image;  // `pixels` as an image; null until the icon is drawn
};

// The surface, bitmap or canvas that a device context draws on. Contexts on the same surface share one
// Target, whose `canvas` has the clip and origin of `current`, the context that drew last.
struct Target {
    SkCanvas* canvas = nullptr;
    std::unique_ptr<SkCanvas> ownCanvas;
    sk_sp<SkSurface> surface;
    SkBitmap bitmap;
    int flipHeight = 0;  // not 0: the height of a bitmap whose rows are stored bottom up
    int saveCount = 0;
    const void* current = nullptr;
    bool isCallersCanvas = false;  // `canvas` was passed to MakeCanvasDC

    bool GetPixels(SkPixmap& pixels) const;
    SkIPoint GetCallerTranslation() const;  // the translation of the canvas passed to MakeCanvasDC, or 0, 0
};

struct ContextState {
    HPEN pen;
    HBRUSH brush;
    HFONT font;
    HBITMAP bitmap = nullptr;  // only in a memory context
    COLORREF textColor = 0;
    COLORREF bkColor = 0xFFFFFF;
    int bkMode = OPAQUE;
    int rop = R2_COPYPEN;
    UINT textAlign = 0;
    POINT windowOrg, viewportOrg, brushOrg, position;
    std::optional<SkRegion> clip;  // device coordinates; nullopt: no clip
};

struct ContextObject : Object {
    static constexpr Type kType = Context;
    ContextObject();
    ~ContextObject() override;

    ContextState state;
    std::vector<ContextState> saved;
    std::shared_ptr<Target> target;
    SkIPoint origin = {0, 0};
    SkRegion baseClip;
    bool measuringOnly = false;
    bool memory = false;
    bool isCanvasPrepared = false;  // clip and origin have not changed since PrepareCanvas
    SkIRect drawnArea = SkIRect::MakeEmpty();
    std::thread::id thread;  // the only thread that may use the context; unset: all threads may
    std::wstring device;     // the monitor whose properties are read; empty: the primary one
    std::function<void(const SkRegion&)> onRelease;

    SkIPoint Offset() const {  // the offset from logical to device coordinates
        return {state.viewportOrg.x - state.windowOrg.x, state.viewportOrg.y - state.windowOrg.y};
    }
    // Returns the offset from logical coordinates to those of the target.
    SkIPoint GetTargetOffset() const { return origin + Offset(); }
    SkRegion BaseClip() const;
    SkRegion EffectiveClip() const;  // in the target's coordinates
    SkCanvas* PrepareCanvas();
};

ContextObject* FindContext(HDC dc);  // null: no context, or one that only another thread may use

// Sets the clip and origin of a device context's canvas for one drawing call, which then uses logical
// coordinates. Converts to false if the context cannot draw, for instance without a selected bitmap.
class Drawing {
public:
    explicit Drawing(HDC dc);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    explicit operator bool() const { return canvas; }
    SkCanvas* operator->() const { return canvas; }
    SkCanvas* GetCanvas() const { return canvas; }
    ContextObject& GetContext() const { return *context; }
    ContextState& State() const { return context->state; }
    // Marks an area as changed. FreeDC passes the changed region to the context's `onRelease` callback.
    void AddDrawnArea(const SkIRect& logical);

private:
    ContextObject* context;
    SkCanvas* canvas = nullptr;
};

inline SkIRect ToSk(const RECT& r) { return SkIRect::MakeLTRB(r.left, r.top, r.right, r.bottom); }
inline RECT FromSk(const SkIRect& r) { return {r.left(), r.top(), r.right(), r.bottom()}; }
constexpr SkColor Opaque(COLORREF c) { return SkColorSetRGB(GetRValue(c), GetGValue(c), GetBValue(c)); }
// Sets `paint` so that it fills with the brush. False: the brush draws nothing.
bool MakeBrushPaint(const ContextState& state, HBRUSH brush, SkPaint& paint);
void ClipRegion(SkCanvas& canvas, const SkRegion& region);
void ApplyRop(const ContextState& state, SkPaint& paint);
SkPath MakePolygon(const POINT* points, int count);

const FontObject& FindFont(HFONT font);
std::shared_ptr<FontFace> MakeFace(const LOGFONTW& record);

}  // namespace TmsDrawing

int Complexity(const SkRegion& region);  // returns NULLREGION, SIMPLEREGION or COMPLEXREGION
