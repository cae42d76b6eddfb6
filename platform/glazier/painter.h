#pragma once

#include "platform/glazier/images.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"

namespace Glazier {

// Bits of every `state`.
enum PartState : unsigned {
    State_Normal = 0,
    State_Pressed = 1,  // or checked, or selected
    State_Hot = 2,
    State_Dropped = 4,  // or expanded
    State_Focused = 8,
    State_Disabled = 16,
};
enum TabSide : int { TabSide_Left = 0, TabSide_Top = 1, TabSide_Right = 2, TabSide_Bottom = 3 };

// The signs on glyph buttons.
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

// One part with the look of a style: a cell, a row, a mark.
struct ItemPaintState {
    ItemPaintState() = default;
    explicit ItemPaintState(const StyleRecord& style) : style(&style) {}

    const StyleRecord* style = nullptr;  // null: a standard item
    unsigned state = State_Normal;
    Framework::IImage* image = nullptr;  // or `text`
    TmsStringT<wchar_t> text;
    unsigned textFormat = 0;  // 4 centred
    bool flag = true;
    int alignment = 4;  // 4 left, 8 right, 48 centred; `textFormat` goes before it
    bool pathEllipsis = false;
    bool linkLook = false;
    bool disabled = false;
};

// Paints the parts that everything on screen is made of. Short-lived; a colour with alpha 0 paints nothing.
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

    // `image` or `icon` gives the picture; the last five are what every caller passes.
    struct Content {
        TmsUtils::comlike_ptr<Framework::IImage> image;
        TmsStringT<wchar_t> icon;
        TmsStringT<wchar_t> caption;
        unsigned state = State_Normal;
        int font = 1;
        int alignment = 48;
        int unused = 0;
        bool flag = false;
        int layout = 3;
        bool opensSubmenu = false;  // of a menu row: an arrow stands at its end
    };
    struct Button {
        Content content;  // with a turned font the whole face is turned
        ButtonColors colors;
        CRect rect;
        unsigned state = State_Normal;
        int face = Face_Normal;
        bool row = false;         // a list row: focus and selection are one look
        bool arrowAside = false;  // the arrow points to the right: a flyout opens beside the face
        bool checkMark = false;   // a check box instead of a face
        bool radio = false;
        int arrowWidth = 0;     // of the drop-down arrow, in pixels
        int imageSize = 0;      // side of the picture in pixels; 0: that of small icons
        int textAlignment = 0;  // 1 centre, 2 left, 3 right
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
    void FrameRectangle(const DC& dc, const CRect& rect, int width, ARGB color);  // inside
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

    // Texts and buttons. Captions are shown as they are, without menu marks. Alignment 4 where the text
    // begins to be read, 8 right, 48 centred; layout 3 one line, ending in an ellipsis.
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
    void DrawTreeExpandCollapse(const DC& dc, const CRect& rect, unsigned state);  // 4 expanded, 1 collapsed
    void DrawTreeExpandCollapse(const DC& dc, const CRect& rect, const ItemPaintState& record) {
        DrawTreeExpandCollapse(dc, rect, record.state);
    }
    void DrawExpander(const DC& dc, const CRect& rect, int glyph, unsigned state);  // 2 collapsed, 3 expanded
    void DrawGlyph(const DC& dc, const CRect& rect, int purpose, ARGB color);
    CRect GetListGroupHeaderRects(const CRect& rect, const TmsStringT<wchar_t>& text,
                                  bool collapsible);  // its button
    // The header's text is its title; without one it is a separator.
    void DrawListGroupHeader(const DC& dc, const CRect& rect, const ItemPaintState& header,
                             const ItemPaintState& button, bool collapsible, bool collapsed);
    void DrawListHeaderCell(const DC& dc, const CRect& rect, const TmsStringT<wchar_t>& text, unsigned state,
                            int alignment = 4);

    // For programs; the library itself never calls these.
    // From the style word of split buttons to that of bitmap buttons, and from there to state bits.
    static unsigned BMBStyleFromSBSStyle(unsigned style);
    static unsigned GetStateFromBMBStyle(unsigned style);

private:
    const IMetrics& metrics;
};

// The set's state for the bits of a face; `checkFace`: pressed means checked. Rows are such faces too.
ButtonColors::State ColorsState(unsigned state, bool checkFace, bool row = false);

// How a row of any list or tree looks: State_Pressed is selected, State_Focused its list has the keyboard.
struct RowColors {
    Framework::Theme::ARGB ground;  // alpha 0: the list's own
    Framework::Theme::ARGB text;
    Framework::IImage::Effect icon;
};
RowColors GetRowColors(unsigned state);

}  // namespace Glazier
using Glazier::WGlazier;
