/*
 * Translates the state of a button or menu row into the structures that the Glazier painter takes.
 * Measure and Draw both tidy the face flags with CleanUpFace, and both give a picture button
 * without a picture its caption instead. Measure does this on copies, whereas Draw changes the
 * state it is given. DrawCommandDropDown is made of two runs of Draw, one for the button and one
 * for its arrow part. DrawItemText stands apart: it writes the caption straight to the device
 * context with GDI calls.
 */
#include "items/ItemDrawingMgr.h"

#include "core/LogicalDrawingMgr.h"
#include "include/core/SkPath.h"
#include "platform/drawing/text.h"
#include "platform/glazier/faces.h"
#include "platform/glazier/painter.h"
#include "platform/resources.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::DCXCDC;
using Glazier::WGlazier;
using Str = TmsStringT<wchar_t>;

namespace {

// Removes contradictory flags: menu rows need text, and only menu rows show shortcuts.
void CleanUpFace(CMNUI_ITEM_APPEARANCE& appearance) {
    uint32_t& flags = appearance.faceFlags;
    // This test comes first because the next line trusts the menu row flag. A row with a picture,
    // a shortcut and no text loses both flags and becomes a plain picture button; if its arrow was
    // Arrow_InFlyout, it becomes Arrow_Corner.
    if (!(flags & ItemFace_Text)) flags &= ~ItemFace_MenuRow;
    if (flags & ItemFace_MenuRow) return;
    flags &= ~ItemFace_Shortcut;
    const bool showsImageOnly = (flags & (ItemFace_Text | ItemFace_Image)) == ItemFace_Image;
    if (appearance.kind == Arrow_InFlyout && showsImageOnly) appearance.kind = Arrow_Corner;
}

bool HasTextBelow(const CMNUI_ITEM_APPEARANCE& appearance) {
    constexpr uint32_t needed = ItemFace_Text | ItemFace_Image | ItemFace_TextBelow;
    return (appearance.faceFlags & (needed | ItemFace_MenuRow)) == needed;
}

Str GetShownCaption(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    return state.appearance.faceFlags & ItemFace_LiteralCaption ? state.caption
                                                                : StripMenuText(state.caption);
}

// Menu rows underline their mnemonics, all other items only with `ItemFace_PlainMarkup`. Literal captions
// have no mnemonic.
bool ShowsMnemonic(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    const uint32_t flags = state.appearance.faceFlags;
    return flags & (ItemFace_PlainMarkup | ItemFace_MenuRow) && !(flags & ItemFace_LiteralCaption);
}

Str GetShortcutText(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    if (!(state.appearance.faceFlags & ItemFace_Shortcut) || !state.frameworkManager) return {};
    // A shortcut in the properties wins over one in the caption. Without it, "Copy\tCtrl+C" gives
    // tab = 4 and the text from position 5, "Ctrl+C"; a caption without a tab gives an empty text.
    if (state.properties)
        if (const Str& text = state.properties->GetShortcutText(); !text.IsEmpty()) return text;
    const int tab = state.caption.Find(L'\t');
    return tab < 0 ? Str() : state.caption.Mid(tab + 1);
}

TmsUtils::comlike_ptr<Framework::IImage> FindImage(const CMNUI_DRAWINGMGR_ITEMSTATE& state,
                                                   const WLogicalDrawingMgr* drawingMgr) {
    // The item's own image list wins over the default one. Callers need only test for null: it
    // stands alike for a missing list, an empty icon name, an icon that is not found and an image
    // without a picture.
    const Framework::ImageList list =
        state.imageList || !drawingMgr ? state.imageList : drawingMgr->imageList;
    if (!list || state.icon.IsEmpty()) return {};
    auto image = list->GetItem(state.icon);
    return image && image->HasPicture() ? image : nullptr;
}

// Shows the caption of a button that should show only a picture, but whose picture does not exist.
void ReplaceMissingPicture(CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    uint32_t& flags = state.appearance.faceFlags;
    if (flags & ItemFace_Text || state.appearance.kind == Arrow_Only || !state.properties) return;
    if (const Str caption = state.properties->GetCaption(); !caption.IsEmpty()) state.caption = caption;
    // Leaves the flags alone if there is no caption at all. Measure tells by ItemFace_Text whether
    // the replacement took place.
    if (state.caption.IsEmpty()) return;
    flags = (flags & ~ItemFace_Image) | ItemFace_Text;
    if (state.appearance.kind == Arrow_Corner)
        state.appearance.kind = Arrow_Beside;  // a corner arrow looks like a comma after text
}

unsigned GetStateBits(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    unsigned bits = Glazier::State_Normal;
    if (!state.enabled) bits |= Glazier::State_Disabled;
    if (state.pressed || state.checked) bits |= Glazier::State_Pressed;
    if (state.hot) bits |= Glazier::State_Hot;
    if (state.focused) bits |= Glazier::State_Focused;
    return bits;
}

int GetFaceKind(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    const bool hasContent = state.appearance.faceFlags & ItemFace_Image || !state.caption.IsEmpty();
    // A drop-down face wins over a checked one, so a checked button with Arrow_Beside does not get
    // Face_Check. Arrow_Only counts only if there is neither a picture nor a caption.
    if (state.appearance.kind == Arrow_Beside || (state.appearance.kind == Arrow_Only && !hasContent))
        return WGlazier::Face_DropDown;
    return state.checked ? WGlazier::Face_Check : WGlazier::Face_Normal;
}

// Returns the font of a button. The painter also arranges the picture and the arrow in the direction of this
// font, even if there is no text.
Glazier::Font GetFaceFont(const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    switch (state.appearance.textOrientation) {
        case Text_Upwards:
            return Glazier::Font_Upwards;
        case Text_Downwards:
            return Glazier::Font_Downwards;
        default:
            return state.font;
    }
}

// Draws a small triangle in the lower right corner of a button that opens a pop-up.
void DrawCornerArrow(const DCXCDC& dc, const CRect& rect, const Glazier::IMetrics& metrics,
                     Framework::Theme::ARGB color) {
    SkCanvas* canvas = dc.getSkCanvas();
    if (!canvas) return;
    // With metrics that leave numbers unchanged, a rectangle ending at 100, 50 gives the corners
    // (98, 44), (98, 48) and (94, 48), so the right angle points to the corner of the button.
    const auto right = static_cast<float>(rect.right - metrics.ScaleH(2));
    const auto bottom = static_cast<float>(rect.bottom - metrics.ScaleV(2));
    const auto size = static_cast<float>(metrics.ScaleH(4));
    SkPaint paint;
    paint.setColor(color.ToSkColor());
    paint.setAntiAlias(true);
    canvas->drawPath(
        SkPath().moveTo(right, bottom - size).lineTo(right, bottom).lineTo(right - size, bottom).close(),
        paint);
}

}  // namespace

void WCmnUI_ItemDrawingMgr::Measure(CSize& size, const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    if ((state.appearance.faceFlags & (ItemFace_Text | ItemFace_Image)) == ItemFace_Image &&
        !FindImage(state, drawingMgr)) {
        CMNUI_DRAWINGMGR_ITEMSTATE shown = state;
        ReplaceMissingPicture(shown);
        // Goes only one level deep: the replacement has set ItemFace_Text and removed
        // ItemFace_Image, so the test above fails the second time. Without a caption, the button
        // is measured like one with a picture.
        if (shown.appearance.faceFlags & ItemFace_Text) return Measure(size, shown);
    }
    CMNUI_ITEM_APPEARANCE appearance = state.appearance;
    CleanUpFace(appearance);
    const uint32_t flags = appearance.faceFlags;
    Glazier::FaceContent face{.font = state.font, .iconSize = metrics.IconSize(appearance.IconSizeIndex())};
    if (appearance.kind == Arrow_Beside) face.arrowWidth = static_cast<int>(state.dropDownArrowWidth);
    if (flags & ItemFace_Text && appearance.kind != Arrow_Only) {
        face.hasText = true;
        face.hasPicture = flags & ItemFace_Image;
        face.caption = GetShownCaption(state);
        if (flags & ItemFace_MenuRow) face.accelerator = GetShortcutText(state);
        face.textBelowImage = HasTextBelow(appearance);
        face.onMenuBar = flags & ItemFace_Compact;
    }
    size = face.hasText && flags & ItemFace_MenuRow ? MeasurePopupMenuItem(metrics, face)
                                                    : MeasureButton(metrics, face);
}

void WCmnUI_ItemDrawingMgr::Draw(const DCXCDC& dc, const Glazier::ButtonColors& colors,
                                 CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    // A reference into the caller's state, so the changes made by ReplaceMissingPicture and
    // CleanUpFace show up in it at once. They also outlast the call: a state that is drawn again
    // starts with the altered flags and kind.
    uint32_t& flags = state.appearance.faceFlags;
    WGlazier::Content content;
    if (flags & ItemFace_Image) {
        content.image = FindImage(state, drawingMgr);
        if (!content.image) ReplaceMissingPicture(state);
    }
    // Must precede CleanUpFace, which looks at this flag to decide whether the button shows only
    // an image.
    if (!content.image) flags &= ~ItemFace_Image;
    CleanUpFace(state.appearance);
    if (flags & ItemFace_Text) {
        content.layout = ShowsMnemonic(state) ? 2 : 3;
        // The caption has to match the layout: 2 goes with a text that still has its mnemonic, 3
        // with one that is shown without any.
        content.caption =
            content.layout == 2 ? StripMenuText(state.caption, MenuText_Shortcut) : GetShownCaption(state);
    }
    content.state = GetStateBits(state);

    WGlazier painter(metrics);
    if (flags & ItemFace_MenuRow) {
        content.font = state.font;
        content.opensSubmenu = state.appearance.kind == Arrow_InFlyout;
        painter.DrawPopupMenuItem(dc, state.rect, content, GetShortcutText(state), state.checked,
                                  state.radio || state.menuRowFlag);
        return;
    }
    content.font = GetFaceFont(state);
    WGlazier::Button button{.content = content, .colors = colors, .rect = state.rect, .state = content.state};
    button.face = GetFaceKind(state);
    button.arrowWidth =
        state.appearance.kind == Arrow_Beside ? static_cast<int>(state.dropDownArrowWidth) : 0;
    // The picture never exceeds the button: an extent of 24 in a rectangle of 30 by 20 gives 20.
    button.imageSize = std::min(
        {metrics.ButtonExtent(state.appearance.IconSizeIndex()), state.rect.Width(), state.rect.Height()});
    button.textAlignment = static_cast<int>(state.appearance.textAlignment);
    button.textBelowImage = HasTextBelow(state.appearance);
    button.wordWrap = state.wordWrap;
    painter.DrawButton(dc, button);
    // A button with text keeps Arrow_InFlyout and gets the same triangle. It is drawn after the
    // button, which could otherwise cover it.
    if (state.appearance.kind != Arrow_Corner && state.appearance.kind != Arrow_InFlyout) return;
    const auto look = Glazier::ColorsState(button.state, button.face == WGlazier::Face_Check);
    DrawCornerArrow(dc, state.rect, metrics, colors.Get(look, Glazier::ButtonColors::Glyph));
}

void WCmnUI_ItemDrawingMgr::DrawCommandDropDown(const DCXCDC& dc, const Glazier::ButtonColors& colors,
                                                CMNUI_DRAWINGMGR_COMMANDDROPDOWNSTATE& state) {
    Draw(dc, colors, state);
    if (!state.dropDown) return;
    CMNUI_DRAWINGMGR_BUTTONSTATE& arrow = *state.dropDown;
    // Without the picture flag, an arrow part of the kind Arrow_Only that has no caption gets the
    // drop-down face; without the menu row flag, Draw takes the button path. The flags are cleared
    // in the caller's structure, not in a copy.
    arrow.appearance.faceFlags &= ~(ItemFace_Text | ItemFace_Image | ItemFace_MenuRow);
    Draw(dc, colors, arrow);
}

void WCmnUI_ItemDrawingMgr::DrawItemText(const DCXCDC& dc, const CMNUI_DRAWINGMGR_ITEMSTATE& state) {
    const HDC target = dc.GetHDC();
    if (!target) return;
    // On bars at the left or right side, only the font tells that the text is turned: `textOrientation` stays
    // horizontal.
    const bool isDownwards =
        state.appearance.textOrientation == Text_Downwards || state.font == Glazier::Font_Downwards;
    const bool isHorizontal = !isDownwards && state.appearance.textOrientation == Text_Horizontal &&
                              state.font != Glazier::Font_Upwards;
    const bool isLiteral = state.appearance.faceFlags & ItemFace_LiteralCaption;
    // DT_NOPREFIX is bit 11 and so lies within the tab width. It must not be combined with these
    // flags, and the literal branch below does not add it.
    constexpr UINT tabStops = DT_TABSTOP | DT_EXPANDTABS | 10 << 8;  // bits 8 to 15: the width of a tab

    UINT format = DT_VCENTER | (isLiteral ? tabStops : DT_END_ELLIPSIS);
    if (state.appearance.textAlignment == Text_Centered) format |= DT_CENTER;
    if (state.appearance.textAlignment == Text_AtRight) format |= DT_RIGHT;
    if (state.appearance.textAlignment == Text_AtReadingSide) format |= DT_READINGSIDE;
    format |= state.wordWrap ? DT_WORDBREAK | DT_BREAKWORDS : DT_SINGLELINE;

    Str text = state.caption;
    if (isLiteral) {
        text = ToMenuText(text);
    } else if (state.appearance.faceFlags & ItemFace_PlainMarkup && isHorizontal) {
        text = StripMenuText(text, MenuText_Shortcut);
    } else {
        text = StripMenuText(text);
        format |= DT_NOPREFIX;  // the mnemonics are removed: any "&" left is an ordinary character
    }

    // Everything selected or set below is undone by RestoreDC. A return in between would leave the
    // caller's device context changed.
    const int level = SaveDC(target);
    SelectObject(target, metrics.FontHandle(state.font));
    SetBkMode(target, TRANSPARENT);
    SetTextColor(target, state.enabled || state.hot
                             ? state.textColor
                             : Glazier::SchemeColorAt(Glazier::Color_DisabledText).ToColorRef());
    if (isHorizontal) {
        CRect rect = state.rect;
        DrawTextW(target, text.c_str(), text.GetLength(), &rect, format);
    } else {
        // ExtTextOutW gives "&" no special meaning, so a literal caption is used as it came, not
        // in the form made for DrawTextW.
        const Str shown = isLiteral ? state.caption : text;
        const CSize extent = metrics.TextExtent(shown, state.font);
        const CRect& rect = state.rect;
        const CPoint start = isDownwards ? CPoint(rect.right, rect.top + (rect.Height() - extent.cx) / 2)
                                         : CPoint(rect.left + (rect.Width() - extent.cy) / 2, rect.bottom);
        ExtTextOutW(target, start.x, start.y, 0, nullptr, shown.c_str(), static_cast<UINT>(shown.GetLength()),
                    nullptr);
    }
    RestoreDC(target, level);
}
