/*
 * Computes which pixels of a window are visible, as a mask of opaque white on transparent.
 * MakeMask starts with the area or the full window, removes what has the key color in the picture,
 * and may reduce the rest to its outline.
 */
#include "platform/display/x11/shape.h"

#include <algorithm>
#include <vector>

namespace TmsDisplay {
namespace {

// Returns the region that does not have the key color.
SkRegion FindPainted(const SkBitmap& picture, uint32_t colorKey) {
    // Pixels match only if they are opaque: key 0x00FF00 is compared as 0xFF00FF00.
    const uint32_t key = 0xFF000000 | colorKey;
    SkRegion painted;
    const auto readRow = [&](int y) {
        std::vector<SkIRect> runs;
        // With K for the key color, the row K P P K gives one run from 1 to 3, its end excluded.
        for (int x = 0, start = 0; x < picture.width(); start = ++x) {
            while (x < picture.width() && *picture.getAddr32(x, y) != key) ++x;
            if (x > start) runs.push_back(SkIRect::MakeLTRB(start, y, x, y + 1));
        }
        return runs;
    };
    // Rectangles that cover the painted pixels of one or more rows. They grow downwards as long as the next
    // row is painted at the same places.
    std::vector<SkIRect> same;
    // The extra empty row after the last one differs from any painted row, so the remaining
    // rectangles are added, too.
    for (int y = 0; y <= picture.height(); ++y) {
        std::vector<SkIRect> row = y < picture.height() ? readRow(y) : std::vector<SkIRect>();
        const bool isSameAsAbove = std::ranges::equal(row, same, [](const SkIRect& a, const SkIRect& b) {
            return a.left() == b.left() && a.right() == b.right();
        });
        if (isSameAsAbove) {
            for (SkIRect& rect : same) rect.fBottom = y + 1;
            continue;
        }
        for (const SkIRect& rect : same) painted.op(rect, SkRegion::kUnion_Op);
        same = std::move(row);
    }
    return painted;
}

SkRegion OutlineOf(const SkRegion& area) {
    constexpr int thickness = 4;
    SkRegion inside = area;
    // A pixel is inside if the pixels 4 away in all four directions also belong to the area. Parts
    // at most 8 wide or high thus remain whole.
    for (const auto& [x, y] : {std::pair{thickness, 0}, {-thickness, 0}, {0, thickness}, {0, -thickness}}) {
        SkRegion moved = area;
        moved.translate(x, y);
        inside.op(moved, SkRegion::kIntersect_Op);
    }
    SkRegion outline = area;
    outline.op(inside, SkRegion::kDifference_Op);
    return outline;
}

}  // namespace

SkBitmap WindowShape::MakeMask(CSize window) const {
    // At least one pixel, so that the bitmap is never empty.
    const int width = std::max(1, window.cx), height = std::max(1, window.cy);
    SkRegion shown = area.value_or(SkRegion(SkIRect::MakeWH(width, height)));
    if (colorKey) shown.op(FindPainted(picture, *colorKey), SkRegion::kIntersect_Op);
    if (isOutline) shown = OutlineOf(shown);
    SkBitmap mask;
    mask.allocN32Pixels(width, height);
    mask.eraseColor(SK_ColorTRANSPARENT);
    for (SkRegion::Iterator i(shown); !i.done(); i.next()) mask.erase(SK_ColorWHITE, i.rect());
    return mask;
}

}  // namespace TmsDisplay
