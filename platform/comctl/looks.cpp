#include "platform/comctl/looks.h"

#include "platform/drawing/dc.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace TmsControls {
namespace {

using Framework::Theme::ARGB;
using namespace Glazier;

unsigned StateOf(const LookState& state) {
    return state.pressed * 1u | state.hot * 2u | state.dropped * 4u | state.focused * 8u |
           state.disabled * 16u;
}

// Returns a shared device context for measuring texts in this font.
HDC Ruler(HFONT font) {
    static const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font);
    return dc;
}

class SavedDC {
public:
    explicit SavedDC(HDC dc) : dc(dc), level(SaveDC(dc)) {}
    ~SavedDC() { RestoreDC(dc, level); }

private:
    HDC dc;
    int level;
};

}  // namespace

COLORREF SchemeColorRef(int index) { return SchemeColorAt(static_cast<unsigned>(index)).ToColorRef(); }
HFONT SchemeFont(HWND window, int font) { return Metrics(window).FontHandle(font); }
HFONT DefaultFont(HWND window) { return SchemeFont(window, Font_Default); }
int ScaledLength(HWND window, int length) { return Metrics(window).ScaleH(length); }

bool ShowsFocus(HWND window) {
    return GetFocus() == window && !(SendMessageW(window, WM_QUERYUISTATE) & UISF_HIDEFOCUS);
}

void PaintFocusRing(HWND window, HDC dc) {
    if (!ShowsFocus(window)) return;
    CRect rect;
    GetClientRect(window, &rect);
    WGlazier(Metrics(window))
        .FrameRectangle(dc, rect, ScaledLength(window, 1), SchemeColorAt(Color_FocusRing));
}

void PaintFocusRing(HWND window, HDC dc, const CRect& row) {
    SkCanvas* const canvas = ShowsFocus(window) ? TmsDrawing::GetCanvas(dc) : nullptr;
    if (!canvas) return;
    // The row may already have the color of the focus ring, for instance because it is selected.
    // Paint::Legible checks the color at the left edge of the row, and returns another color for the ring
    // if the contrast is too low.
    const CRect ground(row.left, row.top, row.left + 1, row.bottom);
    WGlazier(Metrics(window))
        .FrameRectangle(dc, row, ScaledLength(window, 1),
                        Paint::Legible(*canvas, ground, SchemeColorAt(Color_FocusRing)));
}

int LineHeight(HFONT font) {
    SIZE size;
    GetTextExtentPoint32W(Ruler(font), L"X", 1, &size);
    return std::max<int>(size.cy, 1);
}

int TextWidth(HFONT font, std::wstring_view text) {
    SIZE size;
    GetTextExtentPoint32W(Ruler(font), text.data(), static_cast<int>(text.size()), &size);
    return size.cx;
}

void Fill(HDC dc, const CRect& rect, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    FillRect(dc, rect, brush);
    DeleteObject(brush);
}

void PaintBehind(HWND child, HDC dc) {
    const HWND parent = GetAncestor(child, GA_PARENT);
    if (!parent || parent == GetDesktopWindow()) return;
    const SavedDC saved(dc);
    CRect rect;
    GetClientRect(child, &rect);
    IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    POINT corner{0, 0};
    MapWindowPoints(child, parent, &corner, 1);
    OffsetViewportOrgEx(dc, -corner.x, -corner.y, nullptr);
    const bool hasGround = SendMessageW(parent, WM_ERASEBKGND, reinterpret_cast<WPARAM>(dc), 0) != 0;
    if (!hasGround) PaintBehind(parent, dc);
    SendMessageW(parent, WM_PRINTCLIENT, reinterpret_cast<WPARAM>(dc), PRF_CLIENT | PRF_ERASEBKGND);
}

void PaintText(HDC dc, const CRect& rect, std::wstring_view text, HFONT font, COLORREF color,
               UINT alignment) {
    if (rect.IsRectEmpty() || text.empty()) return;
    const SavedDC saved(dc);
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, color);
    CRect place = rect;
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &place,
              alignment | DT_READINGSIDE | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void PaintCue(HWND window, HDC dc, const CRect& rect, std::wstring_view text) {
    PaintText(dc, rect, text, SchemeFont(window, Font_Cue), SchemeColorRef(Color_Cue));
}

// Fields

FieldColors AskFieldColors(HWND window, HDC dc) {
    const SavedDC saved(dc);
    FieldColors colors{.text = SchemeColorRef(IsWindowEnabled(window) ? Color_Text : Color_DisabledText)};
    SetTextColor(dc, colors.text);
    const LRESULT brush = SendMessageW(GetParent(window), WM_CTLCOLOREDIT, reinterpret_cast<WPARAM>(dc),
                                       reinterpret_cast<LPARAM>(window));
    const bool hasClearStyle = (GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_TRANSPARENT) != 0;
    colors.isTransparent =
        hasClearStyle || (brush && reinterpret_cast<HGDIOBJ>(brush) == GetStockObject(NULL_BRUSH));
    if (IsWindowEnabled(window)) colors.text = GetTextColor(dc);
    return colors;
}

// Whether a repaint may reach the round corners, where the parent shows through. Otherwise, for instance
// after typing, the parent need not paint.
bool TouchesCorners(HWND window, HDC dc, CRect rect) {
    CRect clip;
    GetClipBox(dc, &clip);
    const int radius = ScaledLength(window, 3);
    rect.DeflateRect(radius, radius);
    return CRect(rect | clip) != rect;
}

// Returns the corner radii of a stacked field. Stacked fields share a border: only the two ends of the stack
// are round.
CRect CornersInStack(HWND window) {
    CRect place, stack;
    GetWindowRect(window, &place);
    GetClientRect(GetParent(window), &stack);
    MapWindowPoints(nullptr, GetParent(window), reinterpret_cast<POINT*>(&place), 2);
    const int radius = ScaledLength(window, 3);
    const int above = place.top <= stack.top ? radius : 0, below = place.bottom >= stack.bottom ? radius : 0;
    return {above, above, below, below};
}

void PaintField(HWND window, HDC dc, const CRect& rect, Appearance appearance, const LookState& state,
                bool isTransparent) {
    WGlazier glazier(Metrics(window));
    const bool isRound = appearance != Appearance::Plain;
    if (isTransparent || (isRound && TouchesCorners(window, dc, rect))) PaintBehind(window, dc);
    if (isTransparent) return;
    if (appearance == Appearance::Field) return glazier.DrawEditFrame(dc, rect, StateOf(state));

    const ARGB fill = SchemeColorAt(state.disabled ? Color_Base : Color_Field);
    if (appearance == Appearance::Plain) return glazier.FillSolidRect(dc, rect, fill);

    // Flat fields: the border stands out only under the pointer or with the focus.
    const ARGB border = SchemeColorAt(state.disabled  ? Color_LightBorder
                                      : state.focused ? Color_FocusRing
                                      : state.hot     ? Color_TabText
                                                      : Color_FieldBorder);
    const int width = ScaledLength(window, state.focused && !state.disabled ? 2 : 1),
              radius = ScaledLength(window, 3);
    const CRect corners = appearance == Appearance::StackedField ? CornersInStack(window)
                                                                 : CRect(radius, radius, radius, radius);
    glazier.DrawRectangleEx(dc, rect, {width, width, width, width}, border, fill, fill, corners);
}

SelectionColors GetSelectionColors() {
    return {SchemeColorRef(Color_Field), SchemeColorRef(Color_Highlight)};
}

// Combo boxes

CRect ComboButtonRect(HWND window, const CRect& face) {
    return EditControlProps::ButtonRectFromControlRect(face, Metrics(window));
}

void PaintCombo(HWND window, HDC dc, const CRect& rect, const LookState& state) {
    PaintBehind(window, dc);
    WGlazier(Metrics(window)).DrawComboBox(dc, rect, Schemes().Style(Style_ComboFace), StateOf(state));
}

COLORREF FaceTextColor(const LookState& state) {
    return SchemeColorRef(state.disabled ? Color_DisabledText : Color_Text);
}

int RowPadding(HWND window) { return ScaledLength(window, 5); }

COLORREF FieldColor() { return SchemeColorRef(Color_Field); }

void PaintRow(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font,
              bool isHighlighted) {
    const RowColors colors = GetRowColors(isHighlighted ? State_Pressed | State_Focused : State_Normal);
    if (isHighlighted) Fill(dc, rect, colors.ground.ToColorRef());
    CRect place = rect;
    place.DeflateRect(RowPadding(window), 0);
    PaintText(dc, place, text, font, colors.text.ToColorRef());
}

// Tooltips

void PaintTipBackground(HWND window, HDC dc, const CRect& rect) {
    WGlazier glazier(Metrics(window));
    glazier.FillSolidRect(dc, rect, SchemeColorAt(Color_Tooltip));
    glazier.FrameRectangle(dc, rect, ScaledLength(window, 1), SchemeColorAt(Color_FieldBorder));
}

void PaintTipIcon(HDC dc, const CRect& rect, int icon) {
    const struct {
        SchemeColor color;
        const wchar_t* sign;
    } looks[] = {{Color_Link, L"i"}, {Color_Warning, L"!"}, {Color_Error, L"\u00D7"}};
    const auto& [color, sign] = looks[std::clamp(icon, 1, 3) - 1];
    const ARGB fill = SchemeColorAt(color);
    WGlazier::GetInstance().DrawEllipse(dc, rect, 0, fill, fill);
    const SavedDC saved(dc);
    SelectObject(dc, MetricsForDpi(rect.Width() * 96 / 16).FontHandle(Font_Bold));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, SchemeColorRef(Color_Tooltip));
    CRect place = rect;
    DrawTextW(dc, sign, 1, &place, DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_NOPREFIX);
}

// Buttons

void PaintPushButton(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font,
                     const LookState& state, bool isDefault) {
    const ButtonColors& colors = Schemes().Style(Style_Button).colors;
    const bool isResting = !state.hot && !state.pressed && !state.focused && !state.disabled;
    const ButtonColors::State look =
        isDefault && isResting ? ButtonColors::Default : ColorsState(StateOf(state), false);
    WGlazier::Button button{.colors = colors, .rect = rect, .state = StateOf(state)};
    if (isDefault && isResting)  // a default button at rest has colors of its own
        for (int part = ButtonColors::Fill; part <= ButtonColors::Glyph; ++part)
            button.colors.Get(ButtonColors::Rest, static_cast<ButtonColors::Part>(part)) =
                colors.Get(ButtonColors::Default, static_cast<ButtonColors::Part>(part));
    WGlazier(Metrics(window)).DrawButton(dc, button);

    const SavedDC saved(dc);
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, colors.Get(look, ButtonColors::Text).ToColorRef());
    CRect place = rect;
    place.DeflateRect(ScaledLength(window, 4), 0);
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &place,
              DT_SINGLELINE | DT_VCENTER | DT_CENTER | DT_END_ELLIPSIS);
}

void PaintCheckBox(HWND window, HDC dc, const CRect& rect, std::wstring_view text, HFONT font,
                   const LookState& state, Mark mark, bool isRadio) {
    WGlazier glazier(Metrics(window));
    const CRect glyph = Paint::MarkRect(rect, Metrics(window));
    const unsigned markState = StateOf(state) & ~static_cast<unsigned>(State_Focused);
    if (isRadio)
        glazier.DrawRadioButton(dc, glyph, markState, mark != Mark::None);
    else
        glazier.DrawCheckbox(dc, glyph, markState, mark == Mark::Set, mark == Mark::Mixed);
    if (SkCanvas* const canvas = state.focused ? TmsDrawing::GetCanvas(dc) : nullptr)
        Paint::MarkFocus(*canvas, glyph, isRadio, mark != Mark::None, Metrics(window));

    const SavedDC saved(dc);
    SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, FaceTextColor(state));
    CRect place = rect;
    place.left += ScaledLength(window, Paint::markTextOffset);
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &place,
              DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
}

// Progress and scroll bars

void PaintProgress(HWND window, HDC dc, const CRect& rect, double from, double to, int state) {
    WGlazier glazier(Metrics(window));
    const int height = std::min<int>(rect.Height(), ScaledLength(window, 8)), radius = height / 2;
    const CRect track({rect.left, rect.top + (rect.Height() - height) / 2}, CSize(rect.Width(), height));
    const auto bar = [&](const CRect& place, SchemeColor color) {
        glazier.DrawRoundedRectangle(dc, place, radius, radius, radius, radius, SchemeColorAt(color));
    };
    const bool isDisabled = !IsWindowEnabled(window);  // a disabled bar has the colors of a disabled slider
    bar(track, isDisabled ? Color_Line : Color_LightBorder);
    CRect done = track;
    done.left = track.left + static_cast<int>(track.Width() * from + 0.5);
    done.right = track.left + static_cast<int>(track.Width() * to + 0.5);
    if (done.IsRectEmpty()) return;
    // A filled part that is shorter than the height of the bar is drawn as a full circle and clipped, so that
    // its curve matches the round end of the track.
    const SavedDC saved(dc);
    IntersectClipRect(dc, done.left, done.top, done.right, done.bottom);
    if (done.Width() < height)
        done = from > 0.0 ? CRect(done.right - height, done.top, done.right, done.bottom)
                          : CRect(done.left, done.top, done.left + height, done.bottom);
    bar(done, isDisabled   ? Color_StripBorder
              : state == 2 ? Color_Error
              : state == 3 ? Color_Warning
                           : Color_Highlight);
}

void PaintScrollBar(HWND window, HDC dc, const CRect& rect, const ScrollBarLook& look) {
    const bool isOff = !IsWindowEnabled(window);
    const auto state = [&](ScrollBarLook::Part part, bool disabled) {
        return StateOf(
            {.hot = look.hot == part, .pressed = look.pressed == part, .disabled = disabled || isOff});
    };
    WGlazier(Metrics(window))
        .DrawScrollBar(dc, rect, look.isVertical, look.thumb, state(ScrollBarLook::Thumb, false),
                       state(ScrollBarLook::First, look.firstDisabled),
                       state(ScrollBarLook::Last, look.lastDisabled));
}

void PaintSpinArrow(HWND window, HDC dc, const CRect& rect, Direction direction, const LookState& state) {
    WGlazier glazier(Metrics(window));
    CRect face;  // the field without its border and focus ring
    GetClientRect(window, &face);
    const int frame = 2 * ScaledLength(window, 1);
    face.DeflateRect(frame, frame);
    face &= rect;
    if (direction == Direction::Up || direction == Direction::Down)
        return glazier.DrawSpinButton(dc, face, direction == Direction::Up, StateOf(state));
    const ButtonColors& colors = Schemes().Style(Style_DropDownArrow).colors;
    const ButtonColors::State look = ColorsState(StateOf(state), false);
    glazier.FillSolidRect(dc, face, colors.Get(look, ButtonColors::Fill));
    const int size = std::min<int>(ScaledLength(window, 8), face.Width());
    const CRect glyph({face.left + (face.Width() - size) / 2, face.top + (face.Height() - size) / 2},
                      CSize(size, size));
    glazier.DrawGlyph(dc, glyph, direction == Direction::Left ? Glyph_Left : Glyph_Right,
                      colors.Get(look, ButtonColors::Glyph));
}

}  // namespace TmsControls
