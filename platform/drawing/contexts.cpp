// Device contexts: where they draw, what is selected, origins and clips.

#include "include/core/SkPath.h"
#include "platform/display.h"
#include "platform/drawing/color-profile.h"
#include "platform/drawing/objects.h"

#include <sys/utsname.h>

#include <cstdio>

namespace TmsDrawing {

ContextObject::ContextObject() : Object(kType) {
    state.pen = static_cast<HPEN>(GetStockObject(BLACK_PEN));
    state.brush = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
    state.font = static_cast<HFONT>(GetStockObject(SYSTEM_FONT));
}

// Adds the current state to the saved ones, so that one loop releases the references of all of
// them. SaveDC has acquired a separate set for each level.
ContextObject::~ContextObject() {
    saved.push_back(state);
    for (const auto& held : saved) {
        Release(held.pen);
        Release(held.brush);
        Release(held.font);
        Release(held.bitmap);
    }
    // The target can outlive this context, because other contexts share it. A pointer left behind
    // could equal the address of a later context, and PrepareCanvas would take the canvas as
    // prepared for that one.
    if (target && target->current == this) target->current = nullptr;
}

// For a caller's canvas, the clip is read anew on each call, because the caller can change it at
// any time. It is converted from device to local coordinates: with a translation by (10, 20), the
// device clip (0, 0, 100, 100) becomes (-10, -20, 90, 80). A matrix without an inverse gives an
// empty region.
SkRegion ContextObject::BaseClip() const {
    if (!target || !target->isCallersCanvas) return baseClip;
    SkMatrix toLocal;
    if (!target->canvas->getTotalMatrix().invert(&toLocal)) return {};
    return SkRegion(toLocal.mapRect(SkRect::Make(target->canvas->getDeviceClipBounds())).round());
}

// The selected clip is stored relative to `origin`. With the origin (100, 30), a clip of (0, 0,
// 50, 50) becomes (100, 30, 150, 80) on the target, and is then cut to the base clip.
SkRegion ContextObject::EffectiveClip() const {
    if (!state.clip) return BaseClip();
    SkRegion clip(*state.clip);
    clip.translate(origin.x(), origin.y());
    clip.op(BaseClip(), SkRegion::kIntersect_Op);
    return clip;
}

SkCanvas* ContextObject::PrepareCanvas() {
    if (!target || !target->canvas) return nullptr;
    // Both conditions are needed: `current` changes when another context uses the same target, and
    // the flag is reset when the clip or an origin of this context changes.
    if (target->current == this && isCanvasPrepared) return target->canvas;

    SkCanvas& canvas = *target->canvas;
    // Removes the clip and matrix of the previous preparation and opens a new level for the next
    // ones. Without this, clips could only shrink and translations would add up.
    canvas.restoreToCount(target->saveCount);
    canvas.save();
    SkRegion clip = EffectiveClip();
    // clipRegion ignores the matrix of the canvas, so the rectangles of a bottom-up bitmap are
    // mirrored here. With a height of 100, the rows 10 to 30 become 70 to 90.
    if (target->flipHeight) {
        SkRegion flipped;
        for (SkRegion::Iterator i(clip); !i.done(); i.next()) {
            const SkIRect& r = i.rect();
            flipped.op(SkIRect::MakeLTRB(r.left(), target->flipHeight - r.bottom(), r.right(),
                                         target->flipHeight - r.top()),
                       SkRegion::kUnion_Op);
        }
        clip = flipped;
    }
    canvas.clipRegion(clip);
    // Mirrors the drawing in the same way: with a height of 100, y = 10 lands at 90. The offset is
    // applied after this call, so it counts in unmirrored coordinates.
    if (target->flipHeight) {
        canvas.translate(0, static_cast<SkScalar>(target->flipHeight));
        canvas.scale(1, -1);
    }
    canvas.translate(static_cast<SkScalar>(GetTargetOffset().x()),
                     static_cast<SkScalar>(GetTargetOffset().y()));
    target->current = this;
    isCanvasPrepared = true;
    return &canvas;
}

// Returns null for a context that MakeDC has made on another thread. A default thread id means
// that the context is not bound to a thread, as with memory contexts.
ContextObject* FindContext(HDC dc) {
    auto* const context = Find<ContextObject>(dc);
    const bool isOurs =
        context && (context->thread == std::thread::id() || context->thread == std::this_thread::get_id());
    return isOurs ? context : nullptr;
}

Drawing::Drawing(HDC dc) : context(FindContext(dc)) {
    // `canvas` stays null here, so nothing can be drawn.
    if (!context || context->measuringOnly || !context->target) return;
    if (!context->target->isCallersCanvas) {
        canvas = context->PrepareCanvas();
        return;
    }
    canvas = context->target->canvas;
    // The caller's matrix and clip have to survive, so clip and offset are applied on top of them
    // for the lifetime of this object, and the destructor restores the canvas. Other targets stay
    // prepared for the next drawing.
    canvas->save();
    // The clip has to come before the translation, because the stored clip already includes the
    // offset of the logical coordinates.
    if (context->state.clip) ClipRegion(*canvas, *context->state.clip);
    const SkIPoint offset = context->Offset();
    canvas->translate(static_cast<SkScalar>(offset.x()), static_cast<SkScalar>(offset.y()));
}

Drawing::~Drawing() {
    if (canvas && context->target && context->target->isCallersCanvas) canvas->restore();
}

// Converts the rectangle to target coordinates and cuts it to the bounds of the base clip. A
// rectangle outside adds nothing. The context must have been found, because it is not checked
// here.
void Drawing::AddDrawnArea(const SkIRect& logical) {
    SkIRect rect = logical.makeOffset(context->GetTargetOffset());
    if (rect.intersect(context->baseClip.getBounds())) context->drawnArea.join(rect);
}

bool Target::GetPixels(SkPixmap& pixels) const {
    if (surface) return surface->peekPixels(&pixels);
    if (!bitmap.drawsNothing()) return bitmap.peekPixels(&pixels);
    return canvas && canvas->peekPixels(&pixels);
}

// Returns the translation alone, rounded to whole pixels: 10.6 becomes 11. Scaling is not taken
// into account.
SkIPoint Target::GetCallerTranslation() const {
    if (!isCallersCanvas) return {0, 0};
    const SkMatrix matrix = canvas->getTotalMatrix();
    return {SkScalarRoundToInt(matrix.getTranslateX()), SkScalarRoundToInt(matrix.getTranslateY())};
}

void ClipRegion(SkCanvas& canvas, const SkRegion& region) {
    // clipIRect and clipPath follow the matrix of the canvas, unlike clipRegion. The region is
    // therefore taken in the caller's local coordinates. An empty region gives an empty path,
    // which clips everything away.
    if (region.isRect()) return canvas.clipIRect(region.getBounds());
    SkPath path;
    region.getBoundaryPath(&path);
    canvas.clipPath(path);
}

HDC MakeDC(SurfacePart part) {
    auto context = std::make_unique<ContextObject>();
    // All contexts on the same surface share one target, because a surface has only one canvas.
    static auto* const targets = new std::map<SkSurface*, std::weak_ptr<Target>>;
    // The map holds weak pointers, so a target lives as long as its contexts. Dropping the expired
    // entries keeps the map from growing with each new surface.
    std::erase_if(*targets, [](const auto& entry) { return entry.second.expired(); });
    auto& known = (*targets)[part.surface.get()];
    context->target = known.lock();
    if (!context->target) {
        context->target = std::make_shared<Target>();
        context->target->surface = part.surface;
        context->target->canvas = part.surface->getCanvas();
        // The level to which PrepareCanvas and FreeDC return, so whatever was saved on the canvas
        // before is kept.
        context->target->saveCount = context->target->canvas->getSaveCount();
        known = context->target;
    }
    context->origin = part.origin;
    context->baseClip = part.clip;
    context->thread = std::this_thread::get_id();
    context->onRelease = std::move(part.onRelease);
    return static_cast<HDC>(AddObject(std::move(context)));
}

void FreeDC(HDC dc) {
    auto* context = FindContext(dc);
    if (!context) return;
    // Takes this context's clip and matrix off the shared canvas, unless another context has
    // prepared it since.
    if (context->target && context->target->current == context && !context->target->isCallersCanvas)
        context->target->canvas->restoreToCount(context->target->saveCount);
    // The callback and the area are moved out first, because RemoveObject ends the use of the
    // context. The callback runs last, when the handle is no longer registered.
    const auto onRelease = std::move(context->onRelease);
    SkRegion drawnArea = std::move(context->baseClip);
    // `drawnArea` of the context is one rectangle around all drawing. The intersection reduces it
    // to the parts that belong to the base clip.
    drawnArea.op(context->drawnArea, SkRegion::kIntersect_Op);
    RemoveObject(dc);
    if (onRelease) onRelease(drawnArea);
}

SkCanvas* GetCanvas(HDC dc) {
    auto* context = FindContext(dc);
    if (!context || !context->target) return nullptr;
    // A caller's canvas is returned as it is, without the clip and origins of this context.
    if (context->target->isCallersCanvas) return context->target->canvas;
    // Adds the whole clip to the drawn area, because the caller may draw anywhere in it.
    if (!context->drawnArea.contains(context->baseClip.getBounds()))
        context->drawnArea.join(context->EffectiveClip().getBounds());
    return context->PrepareCanvas();
}

// The context does not own the canvas, which must exist as long as the context is used. The target
// is not shared with other contexts, even for the same canvas.
HDC MakeCanvasDC(SkCanvas* canvas) {
    if (!canvas) return nullptr;
    auto context = std::make_unique<ContextObject>();
    context->target = std::make_shared<Target>();
    context->target->canvas = canvas;
    context->target->isCallersCanvas = true;
    return static_cast<HDC>(AddObject(std::move(context)));
}

namespace {

// Makes the context draw on its selected bitmap. Without one, it draws on nothing.
void UseBitmap(ContextObject& context) {
    // The preparation belonged to the former canvas. If no bitmap is selected, the target stays
    // empty and the base clip is a single pixel.
    context.isCanvasPrepared = false;
    context.target.reset();
    context.baseClip = SkRegion(SkIRect::MakeWH(1, 1));
    const auto* object = Find<BitmapObject>(context.state.bitmap);
    if (!object) return;
    auto target = std::make_shared<Target>();
    // The canvas draws directly into the pixels of the bitmap. The target owns this canvas, and
    // its plain pointer `canvas` refers to it.
    target->ownCanvas = std::make_unique<SkCanvas>(object->pixels);
    target->canvas = target->ownCanvas.get();
    target->saveCount = target->canvas->getSaveCount();
    target->bitmap = object->pixels;
    target->flipHeight = object->bottomUp ? object->pixels.height() : 0;
    context.target = std::move(target);
    context.baseClip = SkRegion(object->pixels.bounds());
}

HDC MakeMemoryDC(bool measuringOnly, std::wstring device = {}) {
    auto context = std::make_unique<ContextObject>();
    // Marks the context as one that DeleteDC may remove.
    context->memory = true;
    context->measuringOnly = measuringOnly;
    context->device = std::move(device);
    context->baseClip = SkRegion(SkIRect::MakeWH(1, 1));
    return static_cast<HDC>(AddObject(std::move(context)));
}

// Finds a monitor by its own name, or by the name of its adapter in the list of display devices.
const DisplayMonitor* FindDevice(const std::vector<DisplayMonitor>& monitors, const std::wstring& name) {
    // Adapter names count from 1, so the first monitor also answers to the name ending in
    // DISPLAY1. The result points into `monitors` and is valid no longer than that vector.
    for (size_t i = 0; i < monitors.size(); ++i)
        if (monitors[i].name == name || name == L"\\\\.\\DISPLAY" + std::to_wstring(i + 1))
            return &monitors[i];
    return nullptr;
}

// Returns the monitor that the context was created for, or the primary one if it was created for none. Null:
// there is no such monitor.
const DisplayMonitor* MonitorOf(const ContextObject& context, const std::vector<DisplayMonitor>& monitors) {
    // If the named monitor has been unplugged, the result is null and not the primary monitor.
    if (!context.device.empty()) return FindDevice(monitors, context.device);
    const auto primary = std::ranges::find_if(monitors, &DisplayMonitor::primary);
    return primary == monitors.end() ? nullptr : &*primary;
}

// Returns the version of the kernel, which most display drivers are part of.
int GetDriverVersion() {
    utsname system;
    int major = 0, minor = 0;
    // A release such as "6.8.0-45" gives 6 and 8, and the result 0x608. Without two numbers at the
    // start, the result is 0.
    if (uname(&system) != 0 || std::sscanf(system.release, "%d.%d", &major, &minor) != 2) return 0;
    return (major & 0xF) << 8 | (minor & 0xFF);
}

template <class Handle>
HGDIOBJ Exchange(Handle& selected, HGDIOBJ handle) {
    // Acquires before it releases. If the same object is selected again, its last reference could
    // otherwise be gone for a moment, and the object with it.
    Acquire(handle);
    const HGDIOBJ former = selected;
    selected = static_cast<Handle>(handle);
    // This also deletes the former object if DeleteObject was called for it and nothing else uses it.
    Release(former);
    return former;
}

}  // namespace
}  // namespace TmsDrawing

using namespace TmsDrawing;

// The argument is ignored. Until a bitmap is selected, the context has no target.
HDC CreateCompatibleDC(HDC) { return MakeMemoryDC(false); }

HDC CreateDCW(const wchar_t* driver, const wchar_t* device, const wchar_t*, const void*) {
    // The device name takes precedence over the driver name. The context keeps the name and not
    // the monitor, because the list is fetched anew for each query.
    const std::wstring name = device ? device : driver ? driver : L"";
    if (name == L"DISPLAY") return MakeMemoryDC(true);
    return FindDevice(IDisplay::Get().GetMonitors(), name) ? MakeMemoryDC(true, name) : nullptr;
}

BOOL DeleteDC(HDC dc) {
    const auto* context = FindContext(dc);
    // Contexts on a surface are refused here. They need FreeDC, which reports the drawn area to
    // their callback.
    if (!context || !context->memory) return FALSE;
    RemoveObject(dc);
    return TRUE;
}

int SaveDC(HDC dc) {
    auto* context = FindContext(dc);
    if (!context) return 0;
    // The copy gets its own references, so an object stays alive while a saved state uses it, even
    // if another one is selected meanwhile. The returned level counts from 1, and 0 means failure.
    const ContextState& state = context->saved.emplace_back(context->state);
    for (const void* held :
         {HGDIOBJ(state.pen), HGDIOBJ(state.brush), HGDIOBJ(state.font), HGDIOBJ(state.bitmap)})
        Acquire(held);
    return static_cast<int>(context->saved.size());
}

BOOL RestoreDC(HDC dc, int level) {
    auto* context = FindContext(dc);
    if (!context) return FALSE;
    const int count = static_cast<int>(context->saved.size());
    // Turns the level into an index. With three saved states, -1 gives 2, the latest one, and 1
    // gives 0, the oldest. Level 0 gives -1 and fails.
    const int wanted = level < 0 ? count + level : level - 1;
    if (wanted < 0 || wanted >= count) return FALSE;
    const HBITMAP formerBitmap = context->state.bitmap;
    const std::optional<SkRegion> formerClip = context->state.clip;
    const SkIPoint formerOffset = context->Offset();
    // Goes back one state at a time, so that the references of every skipped state are released
    // too. Those of the restored state pass from the list to the context without another Acquire.
    while (static_cast<int>(context->saved.size()) > wanted) {
        const ContextState former = std::exchange(context->state, std::move(context->saved.back()));
        context->saved.pop_back();
        for (const void* held :
             {HGDIOBJ(former.pen), HGDIOBJ(former.brush), HGDIOBJ(former.font), HGDIOBJ(former.bitmap)})
            Release(held);
    }
    // UseBitmap makes a new target and canvas, so it is called only if another bitmap is selected
    // now.
    if (context->state.bitmap != formerBitmap) UseBitmap(*context);
    if (context->state.clip != formerClip || context->Offset() != formerOffset)
        context->isCanvasPrepared = false;
    return TRUE;
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ handle) {
    auto* context = FindContext(dc);
    const Object* object = FindObject(handle);
    if (!context || !object) return nullptr;
    switch (object->type) {
        case Object::Pen:
            return Exchange(context->state.pen, handle);
        case Object::Brush:
            return Exchange(context->state.brush, handle);
        case Object::Font:
            return Exchange(context->state.font, handle);
        case Object::Region:
            // Returns the complexity of the clip in place of a handle. SelectClipRgn copies the
            // region, so no reference to it is kept.
            return reinterpret_cast<HGDIOBJ>(
                static_cast<intptr_t>(SelectClipRgn(dc, static_cast<HRGN>(handle))));
        case Object::Bitmap: {
            if (!context->memory || context->measuringOnly) return nullptr;
            // A stand-in that is returned if no bitmap was selected before. The caller can select it to
            // release its own bitmap.
            static const HGDIOBJ nothing = MakeStockBitmap();
            const HGDIOBJ former = Exchange(context->state.bitmap, handle);
            // Has to follow the exchange, because it reads the bitmap from the state.
            UseBitmap(*context);
            return former ? former : nothing;
        }
        default:
            return nullptr;
    }
}

int GetDeviceCaps(HDC dc, int index) {
    const auto* context = FindContext(dc);
    if (!context) return 0;
    const auto monitors = IDisplay::Get().GetMonitors();
    const DisplayMonitor* const found = MonitorOf(*context, monitors);
    // If the monitor is gone or there is no primary one, the answers come from a screen of 1920 by
    // 1080 with default values for the rest.
    const DisplayMonitor monitor = found ? *found : DisplayMonitor{CRect(0, 0, 1920, 1080), {}};
    switch (index) {
        case HORZRES:
            return monitor.bounds.Width();
        case VERTRES:
            return monitor.bounds.Height();
        case BITSPIXEL:
            return monitor.bitsPerPixel;
        case PLANES:
            return 1;
        case LOGPIXELSX:
        case LOGPIXELSY:
            return monitor.dpi;
        case DRIVERVERSION:
            return GetDriverVersion();
        default:
            return 0;
    }
}

BOOL GetICMProfileW(HDC dc, DWORD* size, wchar_t* name) {
    const auto* context = FindContext(dc);
    const auto monitors = IDisplay::Get().GetMonitors();
    const DisplayMonitor* const found = context ? MonitorOf(*context, monitors) : nullptr;
    if (!size || !found) return FALSE;
    // The color profile is requested by index, which is the distance of the found monitor from the
    // start of the list.
    const std::wstring profile =
        ReadProfileName(IDisplay::Get().GetColorProfile(static_cast<size_t>(found - monitors.data())));
    if (profile.empty()) return FALSE;
    // Stores the needed size, including the terminating null, even if the call then fails. For a
    // name of 4 characters, `*size` becomes 5; a room of 4 fails, and 5 is enough.
    const DWORD room = std::exchange(*size, static_cast<DWORD>(profile.size() + 1));
    if (!name || room <= profile.size()) return FALSE;
    // `copy` returns the number of characters written, which is the position of the terminating
    // null.
    name[profile.copy(name, profile.size())] = 0;
    return TRUE;
}

namespace {

// Returns the former value. The canvas needs no new preparation, because the fields set this way
// affect neither its clip nor its matrix.
template <class T>
T Set(HDC dc, T ContextState::*field, T value, T failure = T()) {
    auto* context = FindContext(dc);
    return context ? std::exchange(context->state.*field, value) : failure;
}
template <class T>
T Get(HDC dc, T ContextState::*field, T failure = T()) {
    const auto* context = FindContext(dc);
    return context ? context->state.*field : failure;
}
// Origins are part of the matrix, so the canvas has to be prepared again. A relative move of the
// origin (10, 5) by (3, -5) gives (13, 0) and returns (10, 5) in `former`, which may be null.
BOOL MoveOrigin(HDC dc, POINT ContextState::*field, int x, int y, bool relative, POINT* former) {
    auto* context = FindContext(dc);
    if (!context) return FALSE;
    POINT& origin = context->state.*field;
    if (former) *former = origin;
    origin = relative ? POINT{origin.x + x, origin.y + y} : POINT{x, y};
    context->isCanvasPrepared = false;
    return TRUE;
}
BOOL GetOrigin(HDC dc, POINT ContextState::*field, POINT* origin) {
    const auto* context = FindContext(dc);
    if (context && origin) *origin = context->state.*field;
    return context && origin;
}

}  // namespace

COLORREF SetTextColor(HDC dc, COLORREF color) {
    // Failure needs a value of its own here, because 0 is the color black.
    return Set(dc, &ContextState::textColor, color, CLR_INVALID);
}
COLORREF GetTextColor(HDC dc) { return Get(dc, &ContextState::textColor, CLR_INVALID); }
COLORREF SetBkColor(HDC dc, COLORREF color) { return Set(dc, &ContextState::bkColor, color, CLR_INVALID); }
COLORREF GetBkColor(HDC dc) { return Get(dc, &ContextState::bkColor, CLR_INVALID); }
// Returns 0 if there is no such context.
int SetBkMode(HDC dc, int mode) { return Set(dc, &ContextState::bkMode, mode); }
int GetBkMode(HDC dc) { return Get(dc, &ContextState::bkMode); }
int SetROP2(HDC dc, int mode) { return Set(dc, &ContextState::rop, mode); }
UINT SetTextAlign(HDC dc, UINT flags) { return Set(dc, &ContextState::textAlign, flags); }

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* former) {
    return MoveOrigin(dc, &ContextState::windowOrg, x, y, false, former);
}
BOOL GetWindowOrgEx(HDC dc, POINT* origin) { return GetOrigin(dc, &ContextState::windowOrg, origin); }
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* former) {
    return MoveOrigin(dc, &ContextState::viewportOrg, x, y, false, former);
}
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* former) {
    return MoveOrigin(dc, &ContextState::viewportOrg, dx, dy, true, former);
}
BOOL GetViewportOrgEx(HDC dc, POINT* origin) { return GetOrigin(dc, &ContextState::viewportOrg, origin); }

BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* former) {
    auto* context = FindContext(dc);
    if (!context) return FALSE;
    if (former) *former = context->state.brushOrg;
    // The prepared canvas remains valid, because PrepareCanvas does not use the brush origin.
    context->state.brushOrg = {x, y};
    return TRUE;
}

int GetClipBox(HDC dc, RECT* rect) {
    const auto* context = FindContext(dc);
    if (!context || !rect) return ERRORREGION;
    // The clip is in target coordinates and is moved back by the offset for the caller: (100, 30,
    // 150, 80) with an offset of (100, 30) becomes (0, 0, 50, 50). An empty clip gives a rectangle
    // of zeros, without the offset.
    const SkRegion clip = context->EffectiveClip();
    *rect = clip.isEmpty() ? RECT{} : FromSk(clip.getBounds().makeOffset(-context->GetTargetOffset()));
    return Complexity(clip);
}

BOOL RectVisible(HDC dc, const RECT* rect) {
    const auto* context = FindContext(dc);
    if (!context || !rect) return FALSE;
    // Tests against the region itself and not its bounds, so a rectangle that lies in a hole of
    // the clip is not visible.
    return context->EffectiveClip().intersects(ToSk(*rect).makeOffset(context->GetTargetOffset()));
}

int SelectClipRgn(HDC dc, HRGN region) {
    auto* context = FindContext(dc);
    const SkRegion* const found = GetRegion(region);
    // A null region removes the selected clip, but a handle that is not a region is an error and
    // leaves the clip unchanged.
    if (!context || (region && !found)) return ERRORREGION;
    if (found)
        context->state.clip = *found;
    else
        context->state.clip.reset();
    context->isCanvasPrepared = false;
    return Complexity(context->EffectiveClip());
}

static int ChangeClip(HDC dc, const SkIRect& logical, SkRegion::Op op) {
    auto* context = FindContext(dc);
    if (!context) return ERRORREGION;
    // Without a selected clip, the change starts from the whole base clip, moved back by `origin`
    // because the stored clip is relative to it. EffectiveClip adds the origin again.
    if (!context->state.clip) {
        context->state.clip = context->BaseClip();
        context->state.clip->translate(-context->origin.x(), -context->origin.y());
    }
    // The offset converts the logical rectangle to the coordinates of the stored clip. Later
    // changes of the origins therefore do not move the clip.
    context->state.clip->op(logical.makeOffset(context->Offset()), op);
    context->isCanvasPrepared = false;
    return Complexity(context->EffectiveClip());
}
// Can only make the clip smaller, like IntersectClipRect. To enlarge it again, select another
// region or restore a saved state.
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom) {
    return ChangeClip(dc, SkIRect::MakeLTRB(left, top, right, bottom), SkRegion::kDifference_Op);
}
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom) {
    return ChangeClip(dc, SkIRect::MakeLTRB(left, top, right, bottom), SkRegion::kIntersect_Op);
}
