// Paints buttons, menu rows and cells, and measures buttons and menu rows.

#include "platform/glazier/faces.h"

#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"
#include "platform/resources.h"

#include <algorithm>

namespace Glazier {
namespace {

using Framework::IImage;
using Framework::Theme::ARGB;
using State = ButtonColors::State;
using Part = ButtonColors::Part;

// Lengths in pixels at 96 dpi, for measuring and painting.
constexpr int textPadding = 6;                  // before a text and behind it
constexpr int pictureGap = 4;                   // on each side of a picture, and once more before the text
constexpr int menuBarRoom = 9, menuBarCut = 4;  // buttons on menu bars are wider and lower than others
constexpr int rowRoom = 40, rowCut = 2;         // menu rows are wider than buttons, but not as high
constexpr int rowArrowRoom = 16, acceleratorGap = 8;
// Painting a row takes, besides picture and texts, pictureGap + textPadding before the caption and
// acceleratorGap + rowArrowRoom behind it: 4 + 6 + 8 + 16 = 34. MeasurePopupMenuItem grants
// pictureGap + 2 * textPadding + rowRoom = 56. What both sides share is cancelled here, which
// leaves 24 <= 46.
static_assert(acceleratorGap + rowArrowRoom <= rowRoom + textPadding, "a row must hold all it shows");

// Returns the largest standard picture size that fits into `room` with a margin. If none fits, returns the
// smallest one, or `room` if that is less.
int PictureSize(const IMetrics& metrics, int room) {
    // At 96 dpi, a room of 40 takes a picture of 32, a room of 39 one of 24, a room of 31 one of
    // 16, and a room of 12 one of 12.
    for (const int size : {32, 24})
        if (metrics.ScaleV(size) + metrics.ScaleV(8) <= room) return metrics.ScaleV(size);
    return std::min(metrics.ScaleV(16), room);
}

// While this object exists, the canvas is turned by `angle`. So a button with vertical text can be laid out
// like one with horizontal text. The button's picture must stay upright: it is drawn afterwards, in the
// rectangle that OnScreen returns for the unturned canvas.
class RotatedCanvas {
public:
    // For a turned canvas, the area begins at 0, 0 and has width and height exchanged. At 90
    // degrees its origin is the bottom left corner of `rect` and its x axis runs up; at 270
    // degrees the origin is the top right corner and x runs down.
    RotatedCanvas(SkCanvas& canvas, const CRect& rect, int angle)
        : canvas(canvas),
          outer(rect),
          angle(angle),
          area(angle ? CRect(0, 0, rect.Height(), rect.Width()) : rect) {
        canvas.save();
        if (angle == 90) {
            canvas.translate(static_cast<float>(rect.left), static_cast<float>(rect.bottom));
            canvas.rotate(-90);
        } else if (angle == 270) {
            canvas.translate(static_cast<float>(rect.right), static_cast<float>(rect.top));
            canvas.rotate(90);
        }
    }
    ~RotatedCanvas() { canvas.restore(); }
    RotatedCanvas(const RotatedCanvas&) = delete;
    RotatedCanvas& operator=(const RotatedCanvas&) = delete;

    const CRect& Area() const { return area; }
    // Applies the same turn to a rectangle as the constructor does to the canvas, so the two must
    // be changed together. With `outer` at 10, 20, 40, 120 and 90 degrees, the rectangle 5, 7, 21,
    // 23 becomes 17, 99, 33, 115, which is still 16 by 16.
    CRect OnScreen(const CRect& r) const {
        switch (angle) {
            case 90:
                return {outer.left + r.top, outer.bottom - r.right, outer.left + r.bottom,
                        outer.bottom - r.left};
            case 270:
                return {outer.right - r.bottom, outer.top + r.left, outer.right - r.top, outer.top + r.right};
            default:
                return r;
        }
    }

private:
    SkCanvas& canvas;
    CRect outer;
    int angle;
    CRect area;
};

IImage::Effect EffectOf(unsigned state, bool isOnHighlight) {
    if (state & State_Disabled) return IImage::Icon | IImage::Disabled;
    return isOnHighlight ? IImage::Icon | IImage::Selected : IImage::Icon;
}

// If `content.layout` is 2, the caption has "&" before the letter to underline. Removes the marks and returns
// the letter's index; -1: none.
int TakeMnemonic(WGlazier::Content& content) {
    // In "A&&B&C", the search skips the pair at 1 and stops at 4 with `shown` = 1. The visible
    // text is "A&BC" and the result is 3, the index of "C". A caption that has pairs but no single
    // mark is still stripped and gives -1.
    int mark = content.layout == 2 ? content.caption.Find(L'&') : -1;
    if (mark < 0) return -1;
    int shown = 0;  // number of "&" shown before the underlined letter, each written as "&&"
    for (; mark >= 0 && content.caption.Mid(mark + 1, 1) == L"&"; ++shown)
        mark = content.caption.Find(L'&', mark + 2);
    content.caption = StripMenuText(content.caption, MenuText_Mnemonics);
    return mark < 0 ? -1 : mark - shown;
}

int ArrowWidth(const WGlazier::Button& button, const IMetrics& metrics) {
    return button.arrowWidth ? button.arrowWidth : metrics.ScaleH(LogicalDimensions::ButtonArrowWidth);
}

void DrawPicture(const WGlazier::DC& dc, const WGlazier::Content& content, const CRect& rect,
                 const IMetrics& metrics, IImage::Effect effect) {
    // An image takes precedence over an icon if the content has both.
    if (content.image)
        content.image->Draw(dc, rect, metrics, IImage::Fit, effect);
    else
        Framework::DrawIcon(dc, content.icon, rect, IImage::Fit, effect);
}

}  // namespace

// The first state that matches wins: disabled, then pressed or dropped, then hot, then focused. A
// pressed and hot button is Pressed, but with a check face or as a row it is CheckedHot. Focus is
// hidden by the states before it, except in a pressed row, so DrawSurface tests the focus bit
// itself.
ButtonColors::State ColorsState(unsigned state, bool checkFace, bool row) {
    if (state & State_Disabled) return State::Disabled;
    if (state & (State_Pressed | State_Dropped)) {
        if (row && state & State_Focused) return State::Focused;
        if (!checkFace && !row) return State::Pressed;
        return state & State_Hot ? State::CheckedHot : State::Checked;
    }
    if (state & State_Hot) return State::Hot;
    return state & State_Focused ? State::Focused : State::Rest;
}

RowColors GetRowColors(unsigned state) {
    const bool isSelected = state & State_Pressed, isDisabled = state & State_Disabled;
    // Focus shows only in a row that is selected and enabled.
    if (!isSelected || isDisabled) state &= ~static_cast<unsigned>(State_Focused);
    const ButtonColors& colors = Schemes().Style(Style_Row).colors;
    // The look leaves out the disabled state, so a selected row that is disabled keeps the ground
    // of a selection while its text and icon are disabled.
    const State look = ColorsState(state & ~static_cast<unsigned>(State_Disabled), false, true);
    return {.ground = colors.Get(look, Part::Fill),
            .text = colors.Get(isDisabled ? State::Disabled : look, Part::Text),
            .icon = IImage::Icon | (isDisabled               ? IImage::Disabled
                                    : look == State::Focused ? IImage::Selected
                                    : isSelected             ? IImage::SelectedInactive
                                                             : IImage::Plain)};
}

namespace {

class FacePainter {
public:
    // The order of the fields matters, because they are initialized in the order of their
    // declaration: `content` is a copy of the button's content, TakeMnemonic then strips its
    // marks, and `look` needs `state`. A turned font is replaced by the default one, because
    // RotatedCanvas already turns the canvas and the text would otherwise be turned twice.
    FacePainter(WGlazier& glazier, const WGlazier::DC& dc, SkCanvas& canvas, const WGlazier::Button& button)
        : glazier(glazier),
          metrics(glazier.GetMetrics()),
          dc(dc),
          canvas(canvas),
          button(button),
          content(button.content),
          mnemonic(TakeMnemonic(content)),
          state(button.state | content.state),
          look(ColorsState(state, button.face == WGlazier::Face_Check, button.row)),
          hasPicture(content.image || !content.icon.IsEmpty()),
          font(Paint::AngleOf(content.font) ? static_cast<Font>(Font_Default) : content.font) {}

    void Draw() {
        CRect picture;
        {
            // The inner block ends the turn before the picture is drawn. DrawArrow has to come
            // before DrawContent, because it takes the arrow's part away from `room`.
            const RotatedCanvas rotated(canvas, button.rect, Paint::AngleOf(content.font));
            CRect room = rotated.Area();
            DrawSurface(room);
            if (button.face == WGlazier::Face_DropDown) DrawArrow(room);
            picture = rotated.OnScreen(DrawContent(room));
        }
        // An empty rectangle means that there is no picture.
        if (!picture.IsRectEmpty())
            DrawPicture(dc, content, picture, metrics, EffectOf(state, button.row && look == State::Focused));
    }

private:
    ARGB Color(Part part) const { return button.colors.Get(look, part); }

    void DrawSurface(const CRect& room) {
        const int line = metrics.ScaleH(1), radius = metrics.ScaleH(button.row ? 0 : 3);
        const ARGB fill = Color(Part::Fill);
        glazier.DrawRectangleEx(dc, room, {line, line, line, line}, Color(Part::Border), fill, fill,
                                {radius, radius, radius, radius});
        // A focused face has a ring, even while hot, pressed or checked. The ring is as wide as two borders.
        const ARGB ring = button.colors.Get(State::Focused, Part::Border);
        // A transparent border color for the focused state means that this style has no ring.
        if (!(state & State_Focused) || !ring.alpha) return;
        Paint::Border(canvas, room, 2 * line, ring, radius);
        const bool isChosen = look == State::Checked || look == State::CheckedHot;
        // An arrow painted alone, as by DrawButtonArrow, has neither picture nor caption and gets
        // no gap.
        if (!isChosen || (!hasPicture && content.caption.IsEmpty())) return;
        // The ring and a checked face are both blue, so a gap separates them.
        CRect inside = room;
        inside.DeflateRect(2 * line, 2 * line);
        Paint::Border(canvas, inside, line, SchemeColorAt(Color_Field), std::max(radius - 2 * line, 0));
    }

    // Draws the arrow at the end of `room` and removes its part from `room`. Without content, the arrow gets
    // the whole face.
    void DrawArrow(CRect& room) {
        CRect arrow = room;
        // One assignment sets the end of the content and the start of the arrow, so they meet: a
        // room from 0 to 100 with an arrow 16 wide is divided at 84.
        if (hasPicture || !content.caption.IsEmpty())
            arrow.left = room.right = room.right - ArrowWidth(button, metrics);
        const int size = metrics.ScaleH(8);
        glazier.DrawGlyph(dc, Paint::Centered(arrow, size, size),
                          button.arrowAside ? Glyph_Right : Glyph_Down, Color(Part::Glyph));
    }

    // Draws the text and returns the rectangle for the picture.
    CRect DrawContent(const CRect& room) {
        const int size =
            button.imageSize ? button.imageSize : PictureSize(metrics, std::min(room.Height(), room.Width()));
        if (content.caption.IsEmpty()) return hasPicture ? Paint::Centered(room, size, size) : CRect();
        // Text below needs the picture, one line and 4 pixels at 96 dpi: 32 + 15 + 4 = 51. In a
        // lower face the text moves beside the picture, even if the button asks for text below.
        const bool fitsBelow = room.Height() >= size + metrics.TextHeight(font) + metrics.ScaleV(4);
        return hasPicture && button.textBelowImage && fitsBelow ? DrawTextBelow(room, size)
                                                                : DrawTextBeside(room, size);
    }

    CRect DrawTextBelow(const CRect& room, int size) {
        const int gap = metrics.ScaleV(2), textHeight = metrics.TextHeight(font);
        // Picture, gap and text are centered as one block. In a room 60 high, with a picture of
        // 32, a gap of 2 and a text of 15, the picture goes from 5 to 37 and the text from 39 to
        // 54.
        const int top = room.top + (room.Height() - size - textHeight - gap) / 2;
        CRect text(room.left, top + size + gap, room.right, top + size + gap + textHeight);
        text.DeflateRect(metrics.ScaleH(2), 0);
        Paint::Text(canvas, text, content.caption.AsView(), metrics.FontHandle(font), Color(Part::Text), 48,
                    0, mnemonic);
        return {room.left + (room.Width() - size) / 2, top, room.left + (room.Width() + size) / 2,
                top + size};
    }

    // The returned picture is in the coordinates of `room`, which may be turned; Draw converts it.
    // Example at 96 dpi: in a room of 100 by 24 with a picture of 16 and a centered text of 40,
    // `lead` is 24 + 4 = 28 and `spare` is 100 - 28 - 40 - 12 = 20, so `start` is 10.
    CRect DrawTextBeside(const CRect& room, int size) {
        const int textWidth = metrics.TextExtent(content.caption, font).cx,
                  padding = metrics.ScaleH(textPadding);
        // The picture's box is never wider than the face is high. A gap follows the box.
        const int lead = hasPicture ? std::min<int>(room.Height(), size + 2 * metrics.ScaleH(pictureGap)) +
                                          metrics.ScaleH(pictureGap)
                                    : 0;
        // If the text is too long, nothing is spare and the content begins at the left edge,
        // whatever the alignment is.
        const int spare = std::max(room.Width() - lead - textWidth - 2 * padding, 0);
        const int start = room.left + (button.textAlignment == 2   ? 0
                                       : button.textAlignment == 3 ? spare
                                                                   : spare / 2);
        int textStart = start + padding;
        CRect picture;
        if (hasPicture) {  // equal room before the picture and behind the text
            // In the example, `side` is (28 + 12 - 16 - 8) / 2 = 8. The picture goes from 18 to 34
            // and the text from 42 to 82, which leaves 8 before the end of the block at 90.
            const int gap = metrics.ScaleH(8), side = (lead + 2 * padding - size - gap) / 2;
            picture = Paint::Centered({start + side, room.top, start + side + size, room.bottom}, size, size);
            textStart = start + side + size + gap;
        }
        if (button.wordWrap && textWidth > room.Width() - lead - 2 * padding) {
            DrawWrappedText({textStart, room.top, room.right - padding, room.bottom});
        } else {
            // The rectangle is just as wide as the text, so its position is fixed by `textStart`.
            // A long text may use the padding behind it up to the border, and Paint::Text shortens
            // it there.
            const int end = std::min<int>(textStart + textWidth, room.right - metrics.ScaleH(1));
            Paint::Text(canvas, {textStart, room.top, end, room.bottom}, content.caption.AsView(),
                        metrics.FontHandle(font), Color(Part::Text), 4, 0, mnemonic);
        }
        return picture;
    }

    // Several lines are drawn with GDI, because Paint::Text draws one line. SaveDC and RestoreDC
    // keep the font, the color and the background mode from leaking into later drawing. No letter
    // is underlined here.
    void DrawWrappedText(CRect text) {
        const HDC target = dc.GetHDC();
        const int level = SaveDC(target);
        SelectObject(target, metrics.FontHandle(font));
        SetBkMode(target, TRANSPARENT);
        SetTextColor(target, Color(Part::Text).ToColorRef());
        CRect wrapped = text;
        constexpr UINT format = DT_WORDBREAK | DT_NOPREFIX | DT_CENTER | DT_END_ELLIPSIS;
        // This call measures without drawing and changes its rectangle, hence the copy. DT_VCENTER
        // works for single lines only, so the height is needed to center the lines: 30 in a room
        // of 40 moves the top down by 5. Text higher than the room starts at the top.
        const int height = DrawTextW(target, content.caption.c_str(), -1, &wrapped, format | DT_CALCRECT);
        text.top += std::max((text.Height() - height) / 2, 0);
        DrawTextW(target, content.caption.c_str(), -1, &text, format);
        RestoreDC(target, level);
    }

    WGlazier& glazier;
    const IMetrics& metrics;
    const WGlazier::DC& dc;
    SkCanvas& canvas;
    const WGlazier::Button& button;
    // A copy, because TakeMnemonic changes the caption and the caller's button must keep its
    // marks.
    WGlazier::Content content;
    int mnemonic;  // index of the letter to underline, -1: none
    unsigned state;
    State look;
    bool hasPicture;
    Font font;
};

}  // namespace

// `iconSize` is also the height of a face without text below, and it is added unscaled like
// `arrowWidth`, so both must already be in device pixels. Without text, the face is a square plus
// the arrow.
CSize MeasureButton(const IMetrics& metrics, const FaceContent& face) {
    const int icon = face.iconSize;
    if (!face.hasText) return {icon + face.arrowWidth, icon};
    const int text = metrics.TextExtent(face.caption, face.font).cx + metrics.ScaleH(2 * textPadding);
    if (face.textBelowImage)
        return {std::max(text, icon) + face.arrowWidth, icon + metrics.TextHeight(face.font)};
    CSize size(text + face.arrowWidth, icon);
    if (face.onMenuBar) size += CSize(metrics.ScaleH(menuBarRoom), -metrics.ScaleV(menuBarCut));
    // With an icon size of 24, this adds 28, the same `lead` that DrawTextBeside takes from a face
    // 24 high. A text of 40 then needs 40 + 12 + 28 = 80.
    if (face.hasPicture) size.cx += icon + metrics.ScaleH(pictureGap);
    return size;
}

CSize MeasurePopupMenuItem(const IMetrics& metrics, const FaceContent& row) {
    FaceContent face = row;
    face.hasText = face.hasPicture = true;  // menu rows always have a column for pictures
    face.onMenuBar = false;
    // At 96 dpi, an icon size of 24 and a caption of 60 give 100 by 24 as a button and 140 by 22
    // as a row. An accelerator 30 wide makes the row 170 wide.
    CSize size = MeasureButton(metrics, face) + CSize(metrics.ScaleH(rowRoom), -metrics.ScaleV(rowCut));
    if (!row.accelerator.IsEmpty()) size.cx += metrics.TextExtent(row.accelerator, row.font).cx;
    return size;
}

unsigned WGlazier::BMBStyleFromSBSStyle(unsigned style) {
    // Either bit gives the one pressed bit that GetStateFromBMBStyle reads as State_Pressed. All
    // other bits are dropped.
    constexpr unsigned pressed = 0x4, arrowPressed = 0x8;
    return style & (pressed | arrowPressed) ? 0x2 : 0;
}

unsigned WGlazier::GetStateFromBMBStyle(unsigned style) {
    constexpr unsigned pressed = 0x2, hot = 0x40;
    return (style & pressed ? State_Pressed : 0u) | (style & hot ? State_Hot : 0u);
}

void WGlazier::DrawButton(const DC& dc, const Button& button) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (canvas && !button.rect.IsRectEmpty()) FacePainter(*this, dc, *canvas, button).Draw();
}

void WGlazier::DrawButton(const DC& dc, const CRect& rect, const ItemPaintState& item) {
    // An item without a style of its own looks like Style_Item. The face is painted first and
    // without content; image and text then follow on top of it, both in the whole of `rect`.
    const StyleRecord& style = item.style ? *item.style : Schemes().Style(Style_Item);
    const unsigned state = item.state | (item.disabled ? State_Disabled : 0u);
    DrawButton(
        dc,
        Button{.colors = style.colors, .rect = rect, .state = state, .row = style.look == ButtonLook::Row});

    // Must match the look that FacePainter finds for the same state, or the text would not suit
    // its ground.
    const State look = ColorsState(state, false, style.look == ButtonLook::Row);
    const bool isOnHighlight = style.look == ButtonLook::Row && look == State::Focused;
    if (item.image) item.image->Draw(dc, rect, metrics, IImage::Fit, EffectOf(state, isOnHighlight));
    if (item.text.IsEmpty()) return;

    const int alignment = item.textFormat == 4 ? 48 : item.alignment;
    // On the highlight, a link is drawn as ordinary text in the style's color for that look.
    if (item.linkLook && !isOnHighlight)
        return DrawLinkText(dc, rect, item.text, state & State_Hot, false, state & State_Disabled,
                            alignment == 48, false, alignment == 48);
    const HFONT font = metrics.FontHandle(style.font);
    const ARGB color = style.colors.Get(look, Part::Text);
    // A path that fits takes the usual way. A longer one goes to GDI, whose DT_PATH_ELLIPSIS puts
    // the ellipsis in the middle and keeps as much as possible of what follows the last backslash.
    if (!item.pathEllipsis || TmsDrawing::MeasureText(font, item.text.AsView()) <= rect.Width())
        return DrawUIText(dc, item.text, rect, style.font, color, alignment, 3);
    const HDC target = dc.GetHDC();
    const int level = SaveDC(target);
    SelectObject(target, font);
    SetBkMode(target, TRANSPARENT);
    SetTextColor(target, color.ToColorRef());
    CRect place = rect;
    DrawTextW(target, item.text.c_str(), -1, &place,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_PATH_ELLIPSIS);
    RestoreDC(target, level);
}

void WGlazier::DrawButtonArrow(const DC& dc, const Button& button) {
    Button arrow = button;
    // Without content, DrawArrow gives the arrow the whole rectangle. The font is put back because
    // it determines the angle by which the face, and so the arrow, is turned.
    arrow.content = {};
    arrow.content.font = button.content.font;
    arrow.face = Face_DropDown;
    DrawButton(dc, arrow);
}

WGlazier::ButtonParts WGlazier::GetButtonParts(const CRect& rect, const Button& button) const {
    ButtonParts parts{.face = rect};
    if (button.face != Face_DropDown) return parts;
    parts.arrow = rect;
    const bool hasContent =
        button.content.image || !button.content.icon.IsEmpty() || !button.content.caption.IsEmpty();
    // `face` keeps the whole rectangle, so the arrow's part overlaps its end. With an arrow 16
    // wide, a button from 0 to 100 has its arrow from 84; one from 0 to 10 is all arrow, as the
    // limit keeps it inside. Without content, the arrow is the whole button too.
    if (hasContent) parts.arrow.left = std::max<int>(rect.right - ArrowWidth(button, metrics), rect.left);
    return parts;
}

void WGlazier::DrawPopupMenuItem(const DC& dc, const CRect& rect, const Content& marked,
                                 const TmsStringT<wchar_t>& accelerator, bool checkLook, bool radio) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas || rect.IsRectEmpty()) return;
    Content content = marked;
    const int mnemonic = TakeMnemonic(content);

    const bool isDisabled = content.state & State_Disabled, isHot = content.state & State_Hot && !isDisabled;
    const bool isChecked = checkLook && content.state & State_Pressed;
    // State_Pressed has two meanings: with `checkLook` the row is checked, without it the row is
    // open and highlighted like a hot one.
    const bool isOpen = content.state & State_Dropped || (!checkLook && content.state & State_Pressed);
    const int radius = metrics.ScaleH(3);
    if (isHot || isOpen) Paint::Fill(*canvas, rect, SchemeColorAt(Color_Highlighted), radius);

    // The column for pictures is wider than the row is high, by `rowCut`.
    CRect column = rect;
    // Measuring took `rowCut` from the icon size to get the height, so adding it again gives a
    // column as wide as the icon size: a row 22 high has a column of 24.
    column.right = std::min<int>(rect.left + rect.Height() + metrics.ScaleV(rowCut), rect.right);
    const int size = PictureSize(metrics, rect.Height());
    const CRect picture = Paint::Centered(column, size, size);
    const ARGB textColor = SchemeColorAt(isDisabled ? Color_DisabledText : Color_Text);
    if (content.image || !content.icon.IsEmpty()) {
        // A picture takes the place of the check mark or dot, so a frame around it shows that the
        // row is checked. A picture of 16 gets a frame of 20 by 20 at 96 dpi.
        if (isChecked) {
            CRect frame = picture;
            frame.InflateRect(metrics.ScaleH(2), metrics.ScaleV(2));
            Paint::Fill(*canvas, frame, SchemeColorAt(Color_CheckedFace), radius);
            Paint::Border(*canvas, frame, metrics.ScaleH(1), SchemeColorAt(Color_Highlight), radius);
        }
        DrawPicture(dc, content, picture, metrics, EffectOf(content.state, false));
    } else if (isChecked && radio) {
        const int dot = metrics.ScaleH(6);
        // A radius of half the width turns the square into a round dot.
        Paint::Fill(*canvas, Paint::Centered(column, dot, dot), textColor, dot / 2);
    } else if (isChecked) {
        DrawGlyph(dc, Paint::Centered(column, metrics.ScaleH(12), metrics.ScaleH(12)), Glyph_Check,
                  textColor);
    }

    CRect text = rect;
    text.left = column.right + metrics.ScaleH(pictureGap + textPadding);
    // The room for the arrow is kept free in rows without a submenu too, so the accelerators of
    // all rows end at the same place.
    text.right -= metrics.ScaleH(rowArrowRoom);
    const int arrow = metrics.ScaleH(8);
    if (content.opensSubmenu)
        DrawGlyph(dc,
                  Paint::Centered({text.right, rect.top, rect.right - metrics.ScaleH(2), rect.bottom}, arrow,
                                  arrow),
                  Glyph_Right, textColor);
    // A caption that reads from the right starts at the right end of the text area, and the
    // accelerator then goes to the left end.
    const int side = Paint::ReadingSide(content.caption.AsView());
    if (!accelerator.IsEmpty()) {  // caption and accelerator are at opposite ends of the row
        const ARGB color = SchemeColorAt(isDisabled ? Color_DisabledText : Color_Cue);
        Paint::Text(*canvas, text, accelerator.AsView(), metrics.FontHandle(Font_Default), color,
                    side == 8 ? 4 : 8);
        // The caption loses the accelerator's width and a gap on the side where the accelerator
        // stands. In a row 170 wide and 22 high, the text area goes from 34 to 154; an accelerator
        // of 30 takes 38, so a caption from the left has to end at 116.
        const int taken = metrics.TextExtent(accelerator, Font_Default).cx + metrics.ScaleH(acceleratorGap);
        if (side == 8)
            text.left += taken;
        else
            text.right -= taken;
    }
    Paint::Text(*canvas, text, content.caption.AsView(), metrics.FontHandle(content.font), textColor, side, 0,
                mnemonic);
}

}  // namespace Glazier
