#pragma once

#include "platform/glazier/images.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"

namespace Glazier {

// Bits of the `state` parameters and members.
enum PartState : unsigned {
    State_Normal = 0,
    State_Pressed = 1,  // or checked, or selected
    State_Hot = 2,
    State_Dropped = 4,  // or expanded
    State_Focused = 8,
    State_Disabled = 16,
};
enum TabSide : int { TabSide_Left = 0, TabSide_Top = 1, TabSide_Right = 2, TabSide_Bottom = 3 };

// The signs on buttons, see DrawGlyph.
enum GlyphPurpose : int {
    Glyph_Close = 3,
    Glyph_Left = 4,
    Glyph_Right = 5,
    Glyph_Up = 6,
    Glyph_Down = 7,
    Glyph_List = 8,
    Glyph_Add = 9,
    Glyph_Back = 13,
    Glyph_Forward = 14,
    Glyph_BackUpright = 15,
    Glyph_ForwardUpright = 16,
    Glyph_Minimize = 17,
    Glyph_Maximize = 18,
    Glyph_Restore = 19,
    Glyph_Help = 20,
    Glyph_Check = 21,
};

// What to paint for one part of a control, such as a cell, a row or a check box.
struct ItemPaintState {
    ItemPaintState() = default;
    explicit ItemPaintState(const StyleRecord& style) : style(&style) {}

    const StyleRecord* style = nullptr;  // null: the default style for this kind of part
    unsigned state = State_Normal;
    Framework::IImage* image = nullptr;  // null: no picture
    TmsStringT<wchar_t> text;
    unsigned textFormat = 0;  // 4: centered, otherwise `alignment` counts
    bool flag = true;
    int alignment = 4;  // as in DrawUIText
    bool pathEllipsis = false;
    bool linkLook = false;
    bool disabled = false;
};

// Paints shapes, texts, buttons and the parts of other controls. A color with alpha 0 paints nothing.
class WGlazier {
public:
    using ARGB = Framework::Theme::ARGB;
    using DC = Framework::DCXCDC;

    enum Edges : unsigned { Bottom = 1, Top = 2, Left = 4, Right = 8 };
    enum FaceKind : int {
        Face_Normal = 0,
        Face_Check = 1,
        Face_DropDown = 2,
        Face_ImageOnly = 4,
        Face_Other = 5
    };

    // The picture is `image`, or `icon` if that is null.
    struct Content {
        TmsUtils::comlike_ptr<Framework::IImage> image;
        TmsStringT<wchar_t> icon;
        TmsStringT<wchar_t> caption;
        unsigned state = State_Normal;
        int font = 1;
        int alignment = 48;
        int unused = 0;
        bool flag = false;
        // 2: an "&" in the caption underlines the next letter, and "&&" is shown as "&". Other values: every
        // "&" is shown.
        int layout = 3;
        bool opensSubmenu = false;  // menu rows only: an arrow at the end
    };
    struct Button {
        Content content;  // if `content.font` is vertical, the whole button is turned, except the picture
        ButtonColors colors;
        CRect rect;
        unsigned state = State_Normal;
        int face = Face_Normal;
        bool row = false;         // a list row: the focus changes its fill instead of drawing a ring
        bool arrowAside = false;  // the arrow points to the right: a flyout opens beside the face
        int arrowWidth = 0;       // of the drop-down arrow, in pixels; 0: the standard width
        int imageSize = 0;        // side of the picture in pixels; 0: the largest standard size that fits
        int textAlignment = 0;    // 2 left, 3 right, otherwise centered
        bool textBelowImage = false;
        bool wordWrap = false;
    };
    struct ButtonParts {
        CRect face, arrow;
    };

    explicit WGlazier(const IMetrics& metrics) : metrics(metrics) {}
    static WGlazier& GetInstance();
    const IMetrics& GetMetrics() const { return metrics; }
    ARGB GetDialogFontColor(int kind) const { return Schemes().GetDialogFontColor(kind); }

    // Shapes
    void FillSolidRect(const DC& dc, const CRect& rect, ARGB color);
    void FrameRectangle(const DC& dc, const CRect& rect, int width, ARGB color);  // inside the rectangle
    void DrawRectangleEx(const DC& dc, const CRect& rect, const CRect& borderWidths, ARGB border, ARGB fill,
                         ARGB secondFill, const CRect& radii);
    void DrawRoundedRectangle(const DC& dc, const CRect& rect, int topLeft, int topRight, int bottomLeft,
                              int bottomRight, ARGB color);
    void DrawEllipse(const DC& dc, const CRect& rect, int lineWidth, ARGB fill, ARGB line);
    void DrawLine(const DC& dc, const CRect& rect, int width, ARGB color, unsigned side);
    void DrawLine(const DC& dc, const CRect& line, ARGB color) { FillSolidRect(dc, line, color); }
    void DrawSeparator(const DC& dc, const CRect& rect, bool vertical, ARGB color);
    void DrawRectDropShadow(const DC& dc, const CRect& rect, int, ARGB color);

    // Bars and frames
    void DrawToolbarBackground(const DC& dc, const CRect& rect, unsigned edges);
    void DrawToolbarGripper(const DC& dc, const CRect& rect);
    void DrawMenuBorder(const DC& dc, const CRect& rect);
    void DrawResizeGripper(const DC& dc, const CRect& rect);
    void DrawGroupBox(const DC& dc, const CRect& rect, const StyleRecord& style, ARGB background,
                      const TmsStringT<wchar_t>& caption, bool disabled = false);
    void DrawDockerCaptionText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text, ARGB color,
                               int tabSide);
    void DrawDockerTabText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text, ARGB color,
                           int tabSide);

    // Texts and buttons
    //
    // Draws one line, which ends in an ellipsis if it is too long. `layout` has no effect. Values of
    // `alignment`:
    // - 4: at the side where reading begins
    // - 8: at the right
    // - 48: centered
    void DrawUIText(const DC& dc, const TmsStringT<wchar_t>& text, const CRect& rect, Font font, ARGB color,
                    int alignment, int layout, bool legible = false);
    void DrawLinkText(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& caption, bool hot,
                      bool pressed, bool disabled, bool centered, bool, bool centeredAgain);
    void DrawButton(const DC& dc, const Button& button);
    void DrawButton(const DC& dc, const CRect& rect, const ItemPaintState& item);
    void DrawButtonArrow(const DC& dc, const Button& button);
    ButtonParts GetButtonParts(const CRect& rect, const Button& button) const;
    void DrawPopupMenuItem(const DC& dc, const CRect& rect, const Content& content,
                           const TmsStringT<wchar_t>& accelerator, bool checkLook, bool radio);

    // Parts of controls
    void DrawComboBox(const DC& dc, const CRect& rect, const StyleRecord& style, unsigned state);
    void DrawEditFrame(const DC& dc, const CRect& rect, unsigned state);
    void DrawCheckbox(const DC& dc, const CRect& rect, unsigned state, bool checked, bool mixed);
    void DrawCheckbox(const DC& dc, const CRect& rect, const ItemPaintState& record, bool mixed);
    void DrawRadioButton(const DC& dc, const CRect& rect, unsigned state, bool checked);
    void DrawScrollBar(const DC& dc, const CRect& rect, bool vertical, const CRect& thumb,
                       unsigned thumbState, unsigned firstArrowState, unsigned secondArrowState);
    void DrawSliderTrack(const DC& dc, const CRect& rect, bool vertical, double part, unsigned state);
    void DrawSliderThumb(const DC& dc, const CRect& rect, bool vertical, unsigned state);
    void DrawSpinButton(const DC& dc, const CRect& rect, bool up, unsigned state);
    void DrawTreeExpandCollapse(const DC& dc, const CRect& rect, unsigned state);  // State_Dropped: expanded
    void DrawTreeExpandCollapse(const DC& dc, const CRect& rect, const ItemPaintState& record) {
        DrawTreeExpandCollapse(dc, rect, record.state);
    }
    // `glyph` 3 means expanded, any other value collapsed.
    void DrawExpander(const DC& dc, const CRect& rect, int glyph, unsigned state);
    void DrawGlyph(const DC& dc, const CRect& rect, int purpose, ARGB color);
    // Returns the rectangle of the collapse button; empty: there is none.
    CRect GetListGroupHeaderRects(const CRect& rect, const TmsStringT<wchar_t>& text, bool collapsible);
    // The title is the header's text; without a text only a separator is drawn.
    void DrawListGroupHeader(const DC& dc, const CRect& rect, const ItemPaintState& header,
                             const ItemPaintState& button, bool collapsible, bool collapsed);
    void DrawListHeaderCell(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text, unsigned state,
                            int alignment = 4);

    // Called by programs that use this library, never by the library itself. These functions convert the
    // style word of a split button to that of a bitmap button, and the latter to PartState bits.
    static unsigned BMBStyleFromSBSStyle(unsigned style);
    static unsigned GetStateFromBMBStyle(unsigned style);

private:
    const IMetrics& metrics;
};

// Converts PartState bits to a state of ButtonColors. In `state`, the bit State_Pressed stands for "checked"
// if `checkFace` is true, for "selected" if `row` is true, and otherwise for "pressed".
ButtonColors::State ColorsState(unsigned state, bool checkFace, bool row = false);

// Colors of a row in a list or tree.
struct RowColors {
    Framework::Theme::ARGB ground;  // alpha 0: the background of the list
    Framework::Theme::ARGB text;
    Framework::IImage::Effect icon;
};
// State_Pressed: the row is selected. State_Focused: its list has the focus.
RowColors GetRowColors(unsigned state);

}  // namespace Glazier
using Glazier::WGlazier;
