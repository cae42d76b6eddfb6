/*
 * Draws nine squares in a 3 x 3 grid and lets the user pick one of them as the anchor, numbered 0
 * to 8 row by row. Measure, GetSquares and DrawLines derive their geometry from the same
 * AnchorStyle and margins, and HitTest uses the squares that are painted, so clicks match the
 * picture. A click writes the anchor to the bound selectedAnchor, whose changes trigger a repaint.
 */
#include "xplatform/grids/AnchorsControl.h"

#include "items/AttributeNames.h"
#include "items/WrittenLater.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WAnchorsControl>> anchors_factoryfactory(L"anchors");
const AttributeNames ofAnchors(L"controlStyle", {L"small", L"big"});

constexpr int margins = 6;  // both sides together

// Sizes before scaling. Two distances and one square must add up to gridSize: 2 * 9 + 6 = 24 for
// small and 2 * 12 + 8 = 32 for big. The line positions lie within the outer squares, for small 2
// in 0 to 6 and 21 in 18 to 24.
struct AnchorStyle {
    int gridSize;
    int squareSize;
    int distance;  // between the centers of neighboring squares
    // The lines between the outer squares form a frame from the point (firstLine, firstLine) to (lastLine,
    // lastLine).
    int firstLine, lastLine;
};
// Any name other than "small" gets the big style.
const AnchorStyle& StyleOf(const TmsStringT<wchar_t>& name) {
    static constexpr AnchorStyle small{24, 6, 9, 2, 21}, big{32, 8, 12, 3, 28};
    return name == L"small" ? small : big;
}

}  // namespace

WAnchorsControl::WAnchorsControl(WCmnUI_GlobalItemProperties& properties)
    : ImageBasedControl(properties), selectedAnchor(MakeDelegate<&WAnchorsControl::Repaint>(this)) {}

BindingMap WAnchorsControl::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"selectedAnchor", &WAnchorsControl::selectedAnchor, none),
        Prop(L"controlStyle", &WAnchorsControl::controlStyle, L"big"),
    };
    return map;
}

int WAnchorsControl::CreateItem(_ICmnUI_UIItemContainer& container) {
    controlStyle.InitValue();  // the size of the control depends on it
    return ImageBasedControl::CreateItem(container);
}

void WAnchorsControl::UpdateAvailableForShowAmbiguous() {
    // While the binding is ambiguous, no square is shown as selected. A click on the anchor that
    // equals the current value must then still be written.
    AllowWritingSameValue(selectedAnchor, ShowAmbiguousBinding() != 0);
    Repaint();
}

// Layout and hit testing

CSize WAnchorsControl::Measure() const {
    // Grid and margins are scaled separately, as in GetSquares, so that rounding affects both
    // alike. Unscaled, small measures 24 + 6 = 30 and big 38.
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int size = StyleOf(controlStyle).gridSize;
    return {metrics.ScaleH(size) + metrics.ScaleH(margins), metrics.ScaleV(size) + metrics.ScaleV(margins)};
}

LayoutProperties WAnchorsControl::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    if (IsItemVisible()) properties.SetFixed(Measure());
    return properties;
}

// The column is anchor % 3 and the row anchor / 3. Unscaled, anchor 5 of the big style starts at 3
// + 2 * 12 = 27 and 3 + 12 = 15. Its sides are 8 - 1 = 7, as one line width is left for the
// outline.
std::array<SkRect, 9> WAnchorsControl::GetSquares() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const AnchorStyle& style = StyleOf(controlStyle);
    const int line = metrics.ScaleH(1);
    std::array<SkRect, 9> squares;
    for (int anchor = 0; anchor < 9; ++anchor) {
        const int left = metrics.ScaleH(margins) / 2 + metrics.ScaleH(anchor % 3 * style.distance);
        const int top = metrics.ScaleV(margins) / 2 + metrics.ScaleV(anchor / 3 * style.distance);
        squares[anchor] = SkRect::Make(SkIRect::MakeXYWH(left, top, metrics.ScaleH(style.squareSize) - line,
                                                         metrics.ScaleV(style.squareSize) - line));
    }
    return squares;
}

// Edges belong to the square. The gaps hit nothing: in the big style, unscaled, the first column
// covers 3 to 10 and the second starts at 15, so x = 12 gives `none`.
int WAnchorsControl::HitTest(CPoint point) const {
    const auto squares = GetSquares();
    const auto x = static_cast<float>(point.x), y = static_cast<float>(point.y);
    for (int anchor = 0; anchor < 9; ++anchor) {
        const SkRect& square = squares[anchor];
        if (x >= square.left() && x <= square.right() && y >= square.top() && y <= square.bottom())
            return anchor;
    }
    return none;
}

// Painting

void WAnchorsControl::DrawOverlay(SkCanvas* canvas) {
    const bool isEnabled = IsItemEnabled();
    const auto paintOf = [&](unsigned color) {
        SkPaint paint;
        paint.setColor(Glazier::SchemeColorAt(color).ToSkColor());
        paint.setStyle(SkPaint::kStroke_Style);
        paint.setStrokeWidth(static_cast<float>(GetLayoutMetrics().ScaleH(1)));
        return paint;
    };
    const SkPaint line = paintOf(isEnabled ? Glazier::Color_Text : Glazier::Color_DisabledText);
    const SkPaint hovered = paintOf(Glazier::Color_Highlight);
    SkPaint fill = line;
    fill.setStyle(SkPaint::kFill_Style);
    SkPaint ground;
    ground.setColor(ItemGetBackgroundColor().ToSkColor());
    // Covers the whole control first, which removes the former selection and highlight.
    canvas->drawRect(SkiaUtility::CRectToSkRect(CRect({}, Measure())), ground);

    const auto squares = GetSquares();
    // A disabled control shows neither the selection nor the highlight, only outlines in the
    // disabled color.
    const int selected = ShowAmbiguousBinding() ? none : selectedAnchor.GetValue();
    for (int anchor = 0; anchor < 9; ++anchor) {
        if (isEnabled && anchor == selected) canvas->drawRect(squares[anchor], fill);
        canvas->drawRect(squares[anchor], isEnabled && anchor == hoveredAnchor ? hovered : line);
    }
    DrawLines(canvas, squares, line);
}

// Connects neighboring squares at the edge. The square in the middle has no lines.
void WAnchorsControl::DrawLines(SkCanvas* canvas, const std::array<SkRect, 9>& squares,
                                const SkPaint& paint) const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const AnchorStyle& style = StyleOf(controlStyle);
    // Left squares of the horizontal pairs: 0-1 and 1-2 in the top row, 6-7 and 7-8 in the bottom
    // row. Unscaled in the small style, the line after square 1 runs from x = 17 to 21 at y = 3 +
    // 2 = 5.
    for (const int first : {0, 1, 6, 7}) {
        const int y =
            metrics.ScaleV(margins) / 2 + metrics.ScaleV(first < 3 ? style.firstLine : style.lastLine);
        const auto height = static_cast<float>(y);
        canvas->drawLine(squares[first].right(), height, squares[first + 1].left(), height, paint);
    }
    // Upper squares of the vertical pairs: 0-3 and 3-6 on the left, 2-5 and 5-8 on the right.
    for (const int first : {0, 3, 2, 5}) {
        const int x =
            metrics.ScaleH(margins) / 2 + metrics.ScaleH(first % 3 == 0 ? style.firstLine : style.lastLine);
        const auto place = static_cast<float>(x);
        canvas->drawLine(place, squares[first].bottom(), place, squares[first + 3].top(), paint);
    }
}

// The pointer

void WAnchorsControl::InitializeImageHandlers(IPlatformElement::EventHandlers& events) {
    events.onMouseMove = [this](const MouseEvent& event, EventResult&) {
        SetHoveredAnchor(HitTest({event.x, event.y}));
    };
    events.onMouseLeave = [this](const MouseEvent&, EventResult&) { SetHoveredAnchor(none); };
    events.onButtonDown = [this](const MouseEvent& event, EventResult&) {
        // Other buttons and clicks into a gap count as `none` and leave the selection alone.
        const int anchor = event.button == 1 ? HitTest({event.x, event.y}) : none;
        if (anchor == none) return;
        Repaint();
        // The write comes last, so this handler does not touch the control after the data source
        // has reacted.
        selectedAnchor.WriteAtOnce(anchor);
    };
    events.onButtonUp = [this](const MouseEvent&, EventResult&) { ThrowFocusToDocumentIfRequired(); };
}

void WAnchorsControl::SetHoveredAnchor(int anchor) {
    // Repaints only when the pointer reaches another square or leaves one, not for each move
    // within a square.
    if (std::exchange(hoveredAnchor, anchor) != anchor) Repaint();
}

}  // namespace Framework::UI::Experimental
