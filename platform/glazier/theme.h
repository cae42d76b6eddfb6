#pragma once
// The colors of the current scheme, and the styles of buttons and tabs that use them.

#include <array>
#include <compare>
#include <cstdint>
#include <span>

#include "include/core/SkColor.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

namespace Framework::Theme {

struct ARGB {
    uint8_t alpha = 0, red = 0, green = 0, blue = 0;

    constexpr ARGB() = default;
    constexpr ARGB(uint8_t a, uint8_t r, uint8_t g, uint8_t b) : alpha(a), red(r), green(g), blue(b) {}
    // 0xAARRGGBB
    constexpr explicit ARGB(uint32_t v)
        : alpha(uint8_t(v >> 24)), red(uint8_t(v >> 16)), green(uint8_t(v >> 8)), blue(uint8_t(v)) {}
    static constexpr ARGB FromColorRef(COLORREF c) {
        return ARGB(255, GetRValue(c), GetGValue(c), GetBValue(c));
    }

    constexpr SkColor ToSkColor() const { return SkColorSetARGB(alpha, red, green, blue); }
    constexpr COLORREF ToColorRef() const { return RGB(red, green, blue); }
    auto operator<=>(const ARGB&) const = default;
};

bool IsCurrentThemeDark();

}  // namespace Framework::Theme

namespace Glazier {

inline constexpr UINT WM_COLORSCHEMECHANGED = 0xB001;  // sent to every window when the scheme has changed

// Indices of the scheme's color table.
enum SchemeColor : unsigned {
    Color_Base = 0,
    Color_Docker = 1,
    Color_ButtonFace = 2,
    Color_ButtonHot = 3,
    Color_ButtonPressed = 4,
    Color_Tooltip = 5,
    Color_Page = 6,
    Color_Shadowed = 7,
    Color_MenuBar = 8,
    Color_LightBorder = 9,
    Color_Gap = 10,
    Color_Line = 11,
    Color_FieldBorder = 12,
    Color_Highlighted = 13,
    Color_Link = 14,
    Color_Highlight = 15,
    Color_Cue = 16,
    Color_CheckedFace = 17,
    Color_DisabledText = 18,
    Color_Error = 19,
    Color_Warning = 20,
    Color_FocusRing = 21,
    Color_DropMarker = 22,
    Color_TabText = 23,
    Color_SwatchField = 24,
    Color_Text = 25,
    Color_Field = 26,
    Color_ScrollThumb = 27,
    Color_StripBorder = 28,
    Color_NewItemWash = 29,
    Color_InactiveCaption = 30,
    Color_SelectedTab = 31,
    Color_Count = 32,
};
using SchemeColors = std::array<Framework::Theme::ARGB, Color_Count>;

struct ButtonColors {
    enum State { Rest, Hot, Pressed, Checked, CheckedHot, Disabled, Focused, Default };
    enum Part { Fill, Border, Text, Glyph };

    std::array<Framework::Theme::ARGB, 32> entries;
    const Framework::Theme::ARGB& Get(State state, Part part) const { return entries[state * 4 + part]; }
    Framework::Theme::ARGB& Get(State state, Part part) { return entries[state * 4 + part]; }
};

enum StyleId : int {
    Style_Button = 0,
    Style_ToolbarButton = 1,
    Style_Item = 2,
    Style_DropDownArrow = 3,
    Style_CaptionButton = 4,
    Style_StripButton = 5,
    Style_GlyphButton = 6,
    Style_ComboFace = 7,
    Style_ComboContentButton = 8,
    Style_ListRow = 9,
    Style_EmptyListText = 10,
    Style_GroupHeader = 11,
    Style_GroupCollapseButton = 12,
    Style_RowSeparator = 13,
    Style_TreeButton = 14,
    Style_CheckBox = 15,
    Style_RowButton = 16,
    Style_RowColorButton = 17,
    Style_RowCaption = 18,
    Style_RowImage = 19,
    Style_Row = 20,
    Style_CellLabel = 21,
    Style_PrimeRow = 22,
    Style_GroupBox = 23,
    Style_SelectedButton = 39,
};
enum class ButtonLook { Raised, Flat, Row };
struct StyleRecord {
    StyleId id = Style_Button;
    ButtonLook look = ButtonLook::Flat;
    ButtonColors colors;
    int font = 1;
    int radius = 3;
    Framework::Theme::ARGB border;
    CRect edges{1, 1, 1, 1};  // thickness of each side, in pixels at 96 dpi
};

struct TabStateStyle {
    Framework::Theme::ARGB fill, border, caption, closeGlyph;
    int borderGeometry = 1;
};
struct TabStyle {
    Framework::Theme::ARGB frame, title, background;
    int innerMargins[2] = {3, 3};
    CRect pageEdge{1, 1, 1, 1};
    TabStateStyle states[4];  // normal, selected, hot, selected and hot
};
enum TabStyleKind : int { TabStyle_Standard = 0, TabStyle_ViewTab = 1, TabStyle_Document = 2 };

class ISchemeManager {
public:
    virtual ~ISchemeManager() = default;
    virtual const SchemeColors& GetColors() = 0;
    virtual TmsStringT<wchar_t> GetStyleSheet() = 0;  // for pages in browser controls
    virtual const StyleRecord& Style(int id) = 0;
    // Returns the 9 styles of a TabStyleKind: entry 0 is for the tabs of an inactive view host, entry 8 for
    // those of the active one. The others are not used.
    virtual std::span<const TabStyle> TabStyles(int kind) = 0;
    virtual bool IsDark() = 0;
    virtual void Select(bool dark) = 0;  // notifies all windows if the scheme changes
    virtual Framework::Theme::ARGB GetDialogFontColor(int kind) = 0;
};
ISchemeManager& Schemes();

inline Framework::Theme::ARGB SchemeColorAt(unsigned number) { return Schemes().GetColors()[number]; }

}  // namespace Glazier
