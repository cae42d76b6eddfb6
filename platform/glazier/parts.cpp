// Parts of controls: fields, marks, bars, headers.

#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"

#include <algorithm>

namespace Glazier {
namespace {

using Framework::Theme::ARGB;
using State = ButtonColors::State;
using Part = ButtonColors::Part;

// Fills only the area `part` of a bar whose ends are round.
void FillPart(SkCanvas& canvas, const CRect& bar, const CRect& part, ARGB color) {
    if (part.IsRectEmpty()) return;
    // The whole bar is drawn through a clip, because a smaller bar with round ends of its own
    // would not match the curve of the track. The edge where the part stops is therefore straight.
    // The clip has to be undone by restore, or it would cut off whatever is drawn next on this
    // canvas.
    canvas.save();
    canvas.clipIRect(SkiaUtility::CRectToSkIRect(part));
    Paint::Fill(canvas, bar, color, std::min(bar.Width(), bar.Height()) / 2);
    canvas.restore();
}

}  // namespace

void WGlazier::DrawComboBox(const DC& dc, const CRect& rect, const StyleRecord& style, unsigned state) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    // The face comes first, since it would cover the arrow. Both take their colors from the same
    // state, so they change together when the box is hot, pressed or disabled.
    DrawButton(dc, Button{.colors = style.colors, .rect = rect, .state = state});
    const CRect button = EditControlProps::ButtonRectFromControlRect(rect, metrics);
    const int size = metrics.ScaleH(8);
    DrawGlyph(dc, Paint::Centered(button, size, size), Glyph_Down,
              style.colors.Get(ColorsState(state, false), Part::Glyph));
}

void WGlazier::DrawEditFrame(const DC& dc, const CRect& rect, unsigned state) {
    // The mask 5 is State_Pressed | State_Dropped. An edit field borrows the colors of a combo box
    // but has neither look: state 7 becomes 2, so that hot remains.
    DrawButton(dc,
               Button{.colors = Schemes().Style(Style_ComboFace).colors, .rect = rect, .state = state & ~5u});
}

void WGlazier::DrawCheckbox(const DC& dc, const CRect& rect, unsigned state, bool checked, bool mixed) {
    const ButtonColors& colors = Schemes().Style(Style_CheckBox).colors;
    const bool isSet = checked || mixed;
    const int side = std::min({metrics.ScaleH(14), rect.Width(), rect.Height()});
    const CRect box = Paint::Centered(rect, side, side);
    // The lowest bit has two meanings. Coming in, it says that the mouse button is down; with
    // Face_Check it says that the box is set. An empty box that is being pressed therefore keeps
    // `state` and Face_Normal. State 3 thus shows an empty box as hot and pressed, but a set box
    // as hot and checked, and pressing a set box does not change its look.
    const unsigned face = (state & ~1u) | (isSet ? State_Pressed : 0u);
    DrawButton(dc, Button{.colors = colors,
                          .rect = box,
                          .state = state & State_Pressed && !isSet ? state : face,
                          .face = isSet ? Face_Check : Face_Normal});
    if (!isSet) return;
    const ARGB mark = colors.Get(ColorsState(face, true), Part::Glyph);
    // With a side of 14 and no scaling, the check mark gets 14 - 4 = 10 pixels. The bar of the
    // mixed state is 14 - 8 = 6 wide and 2 high, and it takes precedence over the check mark if
    // both flags are set.
    const int size = side - 2 * metrics.ScaleH(2);
    if (!mixed) return DrawGlyph(dc, Paint::Centered(box, size, size), Glyph_Check, mark);
    FillSolidRect(dc, Paint::Centered(box, side - 2 * metrics.ScaleH(4), metrics.ScaleV(2)), mark);
}

void WGlazier::DrawCheckbox(const DC& dc, const CRect& rect, const ItemPaintState& record, bool mixed) {
    // In a record, State_Pressed means "checked", so it is taken out of the state and passed as
    // `checked`. Left in, it would make an empty box with `mixed` false look pressed. Either
    // `disabled` or State_Disabled disables the box.
    DrawCheckbox(dc, rect, (record.state & ~1u) | (record.disabled ? State_Disabled : 0u),
                 record.state & State_Pressed, mixed);
}

void WGlazier::DrawRadioButton(const DC& dc, const CRect& rect, unsigned state, bool checked) {
    const ButtonColors& colors = Schemes().Style(Style_CheckBox).colors;
    const int side = std::min({metrics.ScaleH(14), rect.Width(), rect.Height()}), line = metrics.ScaleH(1);
    const CRect ring = Paint::Centered(rect, side, side);
    const unsigned face = (state & ~1u) | (checked ? State_Pressed : 0u);
    // As in DrawCheckbox, the lowest bit is read as "checked" for a set button and as "pressed"
    // for an empty one.
    const State look = checked ? ColorsState(face, true) : ColorsState(state, false);
    DrawEllipse(dc, ring, line, colors.Get(look, Part::Fill), colors.Get(look, Part::Border));
    if (state & State_Focused) {
        // The focus ring lies one line further in, so that the border stays visible around it.
        CRect inside = ring;
        inside.DeflateRect(line, line);
        DrawEllipse(dc, inside, line, {}, colors.Get(State::Focused, Part::Border));
    }
    if (!checked) return;
    // A side of 14 leaves a dot of 6 pixels. Its line width of 0 makes DrawEllipse skip the
    // outline.
    const int dot = side - 2 * metrics.ScaleH(4);
    DrawEllipse(dc, Paint::Centered(ring, dot, dot), 0, colors.Get(look, Part::Glyph), {});
}

void WGlazier::DrawScrollBar(const DC& dc, const CRect& rect, bool vertical, const CRect& thumb,
                             unsigned thumbState, unsigned firstArrowState, unsigned secondArrowState) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    Paint::Fill(*canvas, rect, SchemeColorAt(Color_Base));

    const int thickness = vertical ? rect.Width() : rect.Height();
    const ButtonColors& colors = Schemes().Style(Style_GlyphButton).colors;
    const auto arrow = [&](const CRect& place, int glyph, unsigned state) {
        const State look = ColorsState(state, false);
        Paint::Fill(*canvas, place, colors.Get(look, Part::Fill));
        const int size = std::min(metrics.ScaleH(8), thickness);
        DrawGlyph(dc, Paint::Centered(place, size, size), glyph, colors.Get(look, Part::Glyph));
    };
    // The arrow fields are square, but each takes at most half of the bar, so that they do not
    // overlap in a short one: a bar 17 thick and 20 long gets two fields of 10.
    const int length = std::min(thickness, (vertical ? rect.Height() : rect.Width()) / 2);
    if (vertical) {
        arrow({rect.left, rect.top, rect.right, rect.top + length}, Glyph_Up, firstArrowState);
        arrow({rect.left, rect.bottom - length, rect.right, rect.bottom}, Glyph_Down, secondArrowState);
    } else {
        arrow({rect.left, rect.top, rect.left + length, rect.bottom}, Glyph_Left, firstArrowState);
        arrow({rect.right - length, rect.top, rect.right, rect.bottom}, Glyph_Right, secondArrowState);
    }

    // An empty thumb means that there is nothing to scroll to; the ground and both arrows are
    // painted already.
    if (thumb.IsRectEmpty()) return;
    CRect grip = thumb;
    // For a thumb as thick as the bar, a thickness of 17 gives a rim of 5 and a grip of 7. A
    // thickness of 16 gives a rim of 4 and a grip of 8, since the odd pixel goes to the grip. A
    // bar thinner than 7 gets no rim.
    const int rim = std::max((thickness - metrics.ScaleH(7)) / 2,
                             0);  // equal on both sides, so that the grip is centered
    grip.DeflateRect(vertical ? rim : 0, vertical ? 0 : rim);
    const SchemeColor color = thumbState & State_Disabled                ? Color_StripBorder
                              : thumbState & (State_Hot | State_Pressed) ? Color_Cue
                                                                         : Color_ScrollThumb;
    Paint::Fill(*canvas, grip, SchemeColorAt(color), std::min(grip.Width(), grip.Height()) / 2);
}

void WGlazier::DrawSliderTrack(const DC& dc, const CRect& rect, bool vertical, double part, unsigned state) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    const int thickness = metrics.ScaleH(4);
    const CRect track = vertical ? Paint::Centered(rect, thickness, rect.Height())
                                 : Paint::Centered(rect, rect.Width(), thickness);
    const bool isDisabled = state & State_Disabled;
    Paint::Fill(*canvas, track, SchemeColorAt(isDisabled ? Color_Line : Color_LightBorder), thickness / 2);
    CRect done = track;
    // Must precede the conversion to pixels, so that the filled part cannot extend past the track.
    part = std::clamp(part, 0.0, 1.0);
    // A vertical slider fills from the bottom up, a horizontal one from the left. Adding 0.5
    // rounds to the nearest pixel: a quarter of 50 is 12.5 and becomes 13. At 0 the part is empty
    // and FillPart draws nothing.
    if (vertical)
        done.top = done.bottom - static_cast<int>(track.Height() * part + 0.5);
    else
        done.right = done.left + static_cast<int>(track.Width() * part + 0.5);
    FillPart(*canvas, track, done, SchemeColorAt(isDisabled ? Color_StripBorder : Color_Highlight));
}

// The direction has no effect, because the knob is a circle. It is centered in `rect`, so the
// caller moves it by moving the rectangle.
void WGlazier::DrawSliderThumb(const DC& dc, const CRect& rect, bool, unsigned state) {
    const ButtonColors& colors = Schemes().Style(Style_Button).colors;
    const State look = ColorsState(state, false);
    const int side = std::min({metrics.ScaleH(14), rect.Width(), rect.Height()}), line = metrics.ScaleH(1);
    const CRect knob = Paint::Centered(rect, side, side);
    DrawEllipse(dc, knob, line, colors.Get(look, Part::Fill), colors.Get(look, Part::Border));
    if (!(state & State_Focused)) return;
    CRect inside = knob;
    inside.DeflateRect(line, line);
    DrawEllipse(dc, inside, line, {}, colors.Get(State::Focused, Part::Border));
}

void WGlazier::DrawSpinButton(const DC& dc, const CRect& rect, bool up, unsigned state) {
    const ButtonColors& colors = Schemes().Style(Style_DropDownArrow).colors;
    const State look = ColorsState(state, false);
    FillSolidRect(dc, rect, colors.Get(look, Part::Fill));
    // The sign shrinks with the button, as the two halves of a spin control can be lower than 8
    // pixels.
    const int size = std::min({metrics.ScaleH(8), rect.Width(), rect.Height()});
    DrawGlyph(dc, Paint::Centered(rect, size, size), up ? Glyph_Up : Glyph_Down,
              colors.Get(look, Part::Glyph));
}

void WGlazier::DrawTreeExpandCollapse(const DC& dc, const CRect& rect, unsigned state) {
    const int size = std::min({metrics.ScaleH(8), rect.Width(), rect.Height()});
    // The order matters if several bits are set: disabled goes before focused, and focused before
    // hot.
    const SchemeColor color = state & State_Disabled  ? Color_DisabledText
                              : state & State_Focused ? Color_Field  // legible on the highlighted row
                              : state & State_Hot     ? Color_Text
                                                      : Color_TabText;
    DrawGlyph(dc, Paint::Centered(rect, size, size), state & State_Dropped ? Glyph_Down : Glyph_Right,
              SchemeColorAt(color));
}

void WGlazier::DrawExpander(const DC& dc, const CRect& rect, int glyph, unsigned state) {
    constexpr int expanded = 3;
    // Clears State_Dropped first, so that `glyph` alone decides. State 6 with a glyph other than 3
    // becomes 2, hot and collapsed.
    DrawTreeExpandCollapse(dc, rect, (state & ~4u) | (glyph == expanded ? State_Dropped : 0u));
}

CRect WGlazier::GetListGroupHeaderRects(const CRect& rect, const TmsStringT<wchar_t>&, bool collapsible) {
    if (!collapsible || rect.IsRectEmpty()) return {};
    // The button is a square at the right end, centered in height. Unscaled, the rectangle 0, 0,
    // 200, 25 gives a side of 19 and the result 179, 3, 198, 22. The text has no influence.
    const int side = std::min<int>(metrics.ScaleV(19), rect.Height()), right = rect.right - metrics.ScaleH(2);
    const int top = rect.top + (rect.Height() - side) / 2;
    return {right - side, top, right, top + side};
}

void WGlazier::DrawListGroupHeader(const DC& dc, const CRect& rect, const ItemPaintState& header,
                                   const ItemPaintState& button, bool collapsible, bool collapsed) {
    // Without a text this stays the whole rectangle, so the separator runs across the full width.
    CRect line = rect;
    if (!header.text.IsEmpty()) {
        const StyleRecord& style = header.style ? *header.style : Schemes().Style(Style_GroupHeader);
        const State look = ColorsState(header.state, false);
        FillSolidRect(dc, rect, style.colors.Get(look, Part::Fill));
        CRect text = rect;
        text.left += metrics.ScaleH(6);
        const CRect place = GetListGroupHeaderRects(rect, header.text, collapsible);
        // Text and separator end at the same place, before the button if there is one.
        line.right = (place.IsRectEmpty() ? rect.right : place.left) - metrics.ScaleH(6);
        // Limits the rectangle to the width of the text. Otherwise a text that is read from the right would
        // be drawn at the right end, over the line.
        text.right = std::min<int>(line.right, text.left + metrics.TextExtent(header.text, Font_Bold).cx);
        DrawUIText(dc, header.text, text, Font_Bold, style.colors.Get(look, Part::Text), 4, 3);
        // Unscaled, with `line.right` at 173, a text from 6 to 66 puts the line from 74 to 173. If
        // the text takes all the room, the limit makes the width 0 and the separator is left out.
        line.left = std::min<int>(text.right + metrics.ScaleH(8), line.right);
        if (!place.IsRectEmpty()) {
            const ButtonColors& colors =
                (button.style ? *button.style : Schemes().Style(Style_GroupCollapseButton)).colors;
            DrawButton(dc, Button{.colors = colors, .rect = place, .state = button.state});
            // Passes on only hot and disabled. State_Focused would select the color meant for a
            // highlighted row, and the expanded look has to come from `collapsed`.
            DrawTreeExpandCollapse(
                dc, place, (button.state & (State_Hot | State_Disabled)) | (collapsed ? 0u : State_Dropped));
        }
    }
    if (line.Width() > 0) DrawSeparator(dc, line, false, SchemeColorAt(Color_Line));
}

void WGlazier::DrawListHeaderCell(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text,
                                  unsigned state, int alignment) {
    // A pressed cell is usually hot as well, so pressed is tested first.
    const SchemeColor ground = state & State_Pressed ? Color_ButtonPressed
                               : state & State_Hot   ? Color_ButtonHot
                                                     : Color_Base;
    FillSolidRect(dc, rect, SchemeColorAt(ground));
    DrawLine(dc, rect, metrics.ScaleV(1), SchemeColorAt(Color_StripBorder), Bottom);
    CRect edge = rect;
    // Shortens the divider between columns at the top and bottom: unscaled, in a cell 24 high it
    // runs from 5 to 19. The line along the bottom is drawn from `rect` and keeps its full length,
    // so that neighboring cells join.
    edge.DeflateRect(0, metrics.ScaleV(5));
    DrawLine(dc, edge, metrics.ScaleH(1), SchemeColorAt(Color_StripBorder), Right);
    CRect place = rect;
    place.DeflateRect(metrics.ScaleH(4), 0);  // the same margin as in the rows below
    DrawUIText(dc, text, place, Font_Default,
               SchemeColorAt(state & State_Disabled ? Color_DisabledText : Color_Text), alignment, 3);
}

}  // namespace Glazier
