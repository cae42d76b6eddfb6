/*
 * Paints a blurred dark rectangle into a bitmap and shows it on a subsurface of the top-level
 * window's surface. Draw creates the surface on first use and repaints only when the window's size
 * changes. Hide destroys the surface, and the next Draw creates a new one. Place and PutBehind do
 * nothing while there is no subsurface.
 */
#include "platform/display/wayland/shadow.h"

#include "include/core/SkBlurTypes.h"
#include "include/core/SkCanvas.h"
#include "include/core/SkMaskFilter.h"

namespace TmsDisplay {
namespace {

constexpr int kMargin = 16, kDrop = 3;  // in the compositor's points

SkBitmap PaintShadow(CSize window, int scale) {
    const int margin = kMargin * scale;
    SkBitmap picture;
    // At scale 2, a window of 200 by 100 pixels gets a margin of 32 on each side, so the picture
    // is 264 by 164.
    picture.allocN32Pixels(window.cx + 2 * margin, window.cy + 2 * margin);
    picture.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(picture);
    const SkRect place = SkRect::MakeXYWH(static_cast<float>(margin), static_cast<float>(margin),
                                          static_cast<float>(window.cx), static_cast<float>(window.cy));
    canvas.clipRect(place, SkClipOp::kDifference);  // no shadow in `place`: the window covers it
    SkPaint paint;
    paint.setColor(SkColorSetA(SK_ColorBLACK, 80));
    paint.setMaskFilter(SkMaskFilter::MakeBlur(kNormal_SkBlurStyle, static_cast<float>(5 * scale)));
    canvas.drawRect(place.makeOffset(0, static_cast<float>(kDrop * scale)), paint);
    return picture;
}

}  // namespace

void WaylandShadow::Draw(const WaylandDesktop& desktop, wl_surface* frame, CSize window) {
    // `size` outlives Hide, so without the test of `body` a window shown again at its old size
    // would get no shadow.
    if (body && size == window) return;
    if (!body) {
        body.reset(wl_compositor_create_surface(desktop.compositor));
        part.reset(wl_subcompositor_get_subsurface(desktop.subcompositor, body.get(), frame));
        // Lets the commit at the end of Draw take effect without waiting for a commit of the
        // frame.
        wl_subsurface_set_desync(part.get());
        // An empty input region makes the pointer hit whatever lies beneath. The compositor copies
        // the region, so it can be destroyed at once.
        wl_region* const nothing = wl_compositor_create_region(desktop.compositor);
        wl_surface_set_input_region(body.get(), nothing);
        wl_region_destroy(nothing);
    }
    size = window;
    const SkBitmap picture = PaintShadow(window, desktop.scale);
    pixels.Draw(desktop, picture, SkRegion(picture.bounds()), {.isTranslucent = true});
    pixels.Attach(body.get());
    wl_surface_set_buffer_scale(body.get(), desktop.scale);
    wl_surface_damage_buffer(body.get(), 0, 0, picture.width(), picture.height());
    wl_surface_commit(body.get());
}

void WaylandShadow::Hide() {
    // The subsurface gives `body` its role, so it goes first.
    part.reset();
    body.reset();
}

// At scale 2, an offset of 100 pixels becomes 50 points, minus the margin of 16: the picture
// starts at 34.
void WaylandShadow::Place(const WaylandDesktop& desktop, CSize offsetInFrame) {
    if (part)
        wl_subsurface_set_position(part.get(), offsetInFrame.cx / desktop.scale - kMargin,
                                   offsetInFrame.cy / desktop.scale - kMargin);
}

void WaylandShadow::PutBehind(wl_surface* window) {
    if (part) wl_subsurface_place_below(part.get(), window);
}

}  // namespace TmsDisplay
