/*
 * Builds a light and a dark color scheme, derives button and tab styles from their color tables,
 * and hands out whichever scheme is in force. Lookups go through one manager, which decides on
 * each call: an explicit selection wins, otherwise the desktop setting counts. Both schemes are
 * computed completely when the manager is constructed and stay constant, so a switch changes only
 * the selection and then notifies the windows. The system colors and the desktop observer are
 * connected here too, so they follow the same choice.
 */
#include "platform/glazier/theme.h"
#include "platform/glazier/reset.h"

#include "platform/drawing/dc.h"
#include "platform/drawing/gdi.h"
#include "platform/windows/desktop-settings.h"
#include "platform/windows/menus.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <optional>
#include <vector>

namespace Glazier {
namespace {

using Framework::Theme::ARGB;

// Values up to 0xFFFFFF become opaque, and larger ones keep the alpha they bring: 0xEBEDF0 turns
// into 0xFFEBEDF0, while 0x66FFD45E stays translucent. A fully transparent color can therefore not
// be written in these tables.
constexpr SchemeColors Colors(std::array<uint32_t, Color_Count> values) {
    SchemeColors colors;
    for (size_t i = 0; i < colors.size(); ++i)
        colors[i] = ARGB(values[i] > 0xFFFFFF ? values[i] : values[i] | 0xFF000000);
    return colors;
}
constexpr SchemeColors lightColors = Colors({
    0xEBEDF0, 0xDEE1E5, 0xFDFDFE, 0xCDDFF4, 0x9FBDDE, 0xFAFBFC,   0xF6F7F9, 0xE0E3E7,  // 0 to 7
    0xEBEDF0, 0xC3C8CE, 0xC9CDD3, 0xD6DADF, 0x757C85, 0xBDD0E6,   0x1B5FA8, 0x2F74C0,  // 8 to 15
    0x59616B, 0xBDD0E6, 0x6E757E, 0xB92F26, 0x8A5200, 0x2F74C0,   0x2468B5, 0x40464E,  // 16 to 23
    0xFFFFFF, 0x1F2328, 0xFFFFFF, 0x757C85, 0xB3B9C1, 0x66FFD45E, 0x636B75, 0xFFFFFF,  // 24 to 31
});
constexpr SchemeColors darkColors = Colors({
    0x303337, 0x3A3E43, 0x40454B, 0x4A5159, 0x3F6389, 0x41464C,   0x34373C, 0x292C2F,  // 0 to 7
    0x303337, 0x4C5158, 0x17191B, 0x44494F, 0x868D96, 0x3B4D62,   0x93C3F5, 0x4D8DD1,  // 8 to 15
    0xBAC0C8, 0x395B7F, 0x858C95, 0xF4988F, 0xE5B567, 0x6BA9EA,   0x6BA9EA, 0xC3C8CE,  // 16 to 23
    0x1B1D1F, 0xF0F2F4, 0x1E2022, 0x868D96, 0x565C64, 0x59D9A441, 0xA4ABB4, 0x1E2022,  // 24 to 31
});

// MakeStyle skips this value, so the entry keeps the default ARGB, whose alpha is 0.
constexpr int none = -1;
// One row for each ButtonColors::State: fill, border, text and glyph, as indices of the scheme's colors.
using LookTable = std::array<std::array<int, 4>, 8>;
// Rows must follow the order of ButtonColors::State and columns that of ButtonColors::Part,
// because MakeStyle finds the entries by position. The fourth row is Checked: fill 17, border 15,
// text and glyph 25.
constexpr LookTable raisedLook = {{{2, 12, 25, 23},
                                   {3, 15, 25, 25},
                                   {4, 15, 25, 25},
                                   {17, 15, 25, 25},
                                   {4, 15, 25, 25},
                                   {0, 9, 18, 18},
                                   {2, 21, 25, 25},
                                   {2, 15, 25, 25}}};
constexpr LookTable flatLook = {{{none, none, 25, 23},
                                 {3, none, 25, 25},
                                 {4, none, 25, 25},
                                 {17, 15, 25, 25},
                                 {4, 15, 25, 25},
                                 {none, none, 18, 18},
                                 {none, 21, 25, 25},
                                 {none, none, 25, 25}}};
constexpr LookTable rowLook = {{{none, none, 25, 23},
                                {13, none, 25, 25},
                                {15, none, 26, 26},
                                {9, none, 25, 25},
                                {9, none, 25, 25},
                                {none, none, 18, 18},
                                {15, none, 26, 26},
                                {none, none, 25, 23}}};

using State = ButtonColors::State;
using Part = ButtonColors::Part;

void CopyState(ButtonColors& colors, State from, std::initializer_list<State> to) {
    for (const State state : to)
        for (const Part part : {Part::Fill, Part::Border, Part::Text, Part::Glyph})
            colors.Get(state, part) = colors.Get(from, part);
}

// Ids without a case, including the unnamed 24 to 38, get the flat look.
ButtonLook LookOf(int id) {
    switch (id) {
        case Style_Button:
        case Style_ComboFace:
        case Style_TreeButton:
        case Style_CheckBox:
        case Style_SelectedButton:
            return ButtonLook::Raised;
        case Style_ListRow:
        case Style_Row:
        case Style_PrimeRow:
            return ButtonLook::Row;
        default:
            return ButtonLook::Flat;
    }
}

// The table of the look comes first and the switch second, because the overrides copy or replace
// colors that the table has set.
StyleRecord MakeStyle(int id, const SchemeColors& scheme) {
    StyleRecord style{
        .id = static_cast<StyleId>(id), .look = LookOf(id), .border = scheme[Color_LightBorder]};
    const LookTable& look = style.look == ButtonLook::Raised ? raisedLook
                            : style.look == ButtonLook::Row  ? rowLook
                                                             : flatLook;
    // `entries` uses the same layout as ButtonColors::Get, state * 4 + part. For example, i = 13
    // is row 3, column 1: the border of Checked, color 15 in the raised look.
    for (size_t i = 0; i < style.colors.entries.size(); ++i)
        if (const int color = look[i / 4][i % 4]; color != none)
            style.colors.entries[i] = scheme[static_cast<size_t>(color)];

    ButtonColors& colors = style.colors;
    switch (id) {
        case Style_ComboFace:  // text fields and combo boxes
            // Checked, CheckedHot and Disabled are left out and keep the fills of the raised look.
            for (const State state :
                 {State::Rest, State::Hot, State::Pressed, State::Focused, State::Default})
                colors.Get(state, Part::Fill) = scheme[Color_Field];
            colors.Get(State::Hot, Part::Border) = scheme[Color_TabText];  // not blue, which marks the focus
            break;
        case Style_EmptyListText:
            colors.Get(State::Rest, Part::Text) = scheme[Color_Cue];
            break;
        case Style_CellLabel:
            CopyState(colors, State::Rest, {State::Hot, State::Pressed, State::Checked, State::CheckedHot});
            break;
        case Style_RowCaption:  // captions in rows do not look hot or pressed
            CopyState(colors, State::Rest, {State::Hot, State::Pressed});
            break;
        case Style_PrimeRow:
            style.font = 4;
            break;
        case Style_SelectedButton:
            // The button looks checked and hot even at rest. Pressed needs no copy, since its row
            // in raisedLook equals that of CheckedHot.
            CopyState(colors, State::CheckedHot, {State::Rest, State::Hot, State::Focused});
            break;
        default:
            break;
    }
    return style;
}

TabStyle MakeTabStyle(int kind, bool isActive, const SchemeColors& scheme) {
    // Whether a state is selected is deduced from its fill. This works only while no selected tab
    // is filled with Color_Line or Color_Highlighted.
    const auto state = [&](int fill, int closeGlyph) {
        const bool isSelected = fill != Color_Line && fill != Color_Highlighted;
        return TabStateStyle{.fill = scheme[static_cast<size_t>(fill)],
                             .border = scheme[isSelected ? Color_Highlight : Color_StripBorder],
                             .caption = scheme[isSelected ? Color_Text : Color_TabText],
                             .closeGlyph = scheme[static_cast<size_t>(closeGlyph)]};
    };
    const int selected = kind == TabStyle_Standard ? Color_Docker : Color_Field;
    return {.frame = scheme[isActive ? Color_Highlight : Color_StripBorder],
            .title = scheme[Color_Docker],
            .background = scheme[Color_Base],
            .states = {state(Color_Line, Color_TabText), state(selected, Color_Cue),
                       state(Color_Highlighted, Color_Text), state(selected, Color_Text)}};
}

// Colors and styles of one scheme. Both schemes exist until the end of the program, so pointers to styles
// stay valid.
struct Scheme {
    Scheme(const SchemeColors& colors, std::array<uint32_t, 3> dialogFonts) : colors(colors) {
        // SchemeManager::Style uses the id as an index, so every id from 0 to 39 needs a record,
        // even those without an enumerator.
        for (int id = 0; id <= Style_SelectedButton; ++id) styles.push_back(MakeStyle(id, colors));
        for (int kind = 0; kind < static_cast<int>(std::size(tabs)); ++kind)
            for (int entry = 0; entry <= activeTabEntry; ++entry)
                tabs[kind].push_back(MakeTabStyle(kind, entry == activeTabEntry, colors));
        for (size_t i = 0; i < dialogFonts.size(); ++i)
            dialogFontColors[i] = ARGB(0xFF000000 | dialogFonts[i]);
    }

    static constexpr int activeTabEntry = 8;
    SchemeColors colors;
    std::vector<StyleRecord> styles;
    std::vector<TabStyle> tabs[3];
    std::array<ARGB, 3> dialogFontColors;
};

// The handles are listed before anything is sent, since a handler may create or destroy windows.
// For the same reason IsWindow is asked again just before each message. Repainting a frame comes
// last, when its windows have had the chance to take over the new colors.
void NotifyWindows() {
    const WNDENUMPROC collect = [](HWND window, LPARAM list) -> BOOL {
        reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    std::vector<HWND> frames;
    EnumWindows(collect, reinterpret_cast<LPARAM>(&frames));
    for (const HWND frame : frames) {
        std::vector<HWND> windows{frame};
        EnumChildWindows(frame, collect, reinterpret_cast<LPARAM>(&windows));
        for (const HWND window : windows)
            if (IsWindow(window)) SendMessageW(window, WM_COLORSCHEMECHANGED);
        RedrawWindow(frame, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    }
}

class SchemeManager : public ISchemeManager {
public:
    const SchemeColors& GetColors() override { return Current().colors; }
    TmsStringT<wchar_t> GetStyleSheet() override {
        // CSS expects red in the highest of the three bytes, as in SkColor but not in COLORREF.
        // The mask drops alpha, so the light scheme's link color prints as #1B5FA8.
        const auto rgb = [&](size_t color) { return Current().colors[color].ToSkColor() & 0xFFFFFF; };
        return TmsStringT<wchar_t>::Format(
            L"body { background: #%06X; color: #%06X; font: 12px sans-serif; }\na { color: #%06X; }\n",
            rgb(Color_Field), rgb(Color_Text), rgb(Color_Link));
    }
    // Ids outside 0 to 39 get the record of Style_Button. After a switch, a reference obtained
    // earlier stays valid but still shows the colors of its own scheme.
    const StyleRecord& Style(int id) override {
        const auto& styles = Current().styles;
        return styles[id >= 0 && static_cast<size_t>(id) < styles.size() ? static_cast<size_t>(id) : 0];
    }
    std::span<const TabStyle> TabStyles(int kind) override { return Current().tabs[std::clamp(kind, 0, 2)]; }
    bool IsDark() override { return isDarkSelected.value_or(TmsWindows::GetDesktopSettings().isDark); }
    // The old state is read before the selection is stored, and the windows are notified after it,
    // so that their handlers get the new colors. Selecting what the desktop already shows sends
    // nothing, but from then on desktop changes are ignored until Reset().
    void Select(bool dark) override {
        const bool wasDark = IsDark();
        isDarkSelected = dark;
        if (dark != wasDark) NotifyWindows();
    }
    void OnDesktopChanged() const {
        if (!isDarkSelected) NotifyWindows();
    }
    void Reset() { isDarkSelected.reset(); }
    // A kind outside 0 to 2 falls back to 1, which has the same value as Color_Text.
    ARGB GetDialogFontColor(int kind) override {
        return Current().dialogFontColors[kind >= 0 && kind < 3 ? static_cast<size_t>(kind) : 1];
    }

private:
    const Scheme& Current() { return IsDark() ? dark : light; }

    // The three dialog font colors repeat Color_Link, Color_Text and Color_Cue of the table beside
    // them, so a change there has to be made here as well.
    const Scheme light{lightColors, {0x1B5FA8, 0x1F2328, 0x59616B}};
    const Scheme dark{darkColors, {0x93C3F5, 0xF0F2F4, 0xBAC0C8}};
    std::optional<bool> isDarkSelected;  // nullopt: follows the desktop
};

// Indices without a case get Color_Base. Alpha is lost, since a COLORREF carries none.
COLORREF SystemColor(int index) {
    const auto number = [&] {
        switch (index) {
            case COLOR_WINDOW:
            case COLOR_HIGHLIGHTTEXT:
                return Color_Field;
            case COLOR_BTNSHADOW:
            case COLOR_WINDOWFRAME:
                return Color_FieldBorder;
            case COLOR_HOTLIGHT:
                return Color_Link;
            case COLOR_3DLIGHT:
                return Color_Line;
            case COLOR_MENUHILIGHT:
                return Color_Highlighted;
            case COLOR_HIGHLIGHT:
                return Color_Highlight;
            case COLOR_GRAYTEXT:
                return Color_DisabledText;
            case COLOR_INFOBK:
                return Color_Tooltip;
            case COLOR_MENUTEXT:
            case COLOR_WINDOWTEXT:
            case COLOR_BTNTEXT:
            case COLOR_INFOTEXT:
                return Color_Text;
            default:
                return Color_Base;
        }
    };
    return SchemeColorAt(number()).ToColorRef();
}
// The variable exists for its initializer, which registers the function during static
// initialization. SystemColor can run that early, because Manager() creates the manager on demand.
const bool systemColorsInstalled = (TmsDrawing::SetSysColors(SystemColor), true);

}  // namespace

// The manager is never deleted, so styles remain readable while static objects are destroyed. The
// observer is registered once, and only after `manager` has been set, because its callback uses
// that pointer.
static SchemeManager& Manager() {
    static SchemeManager* const manager = new SchemeManager;
    static const bool isObserving =
        (TmsWindows::SetSchemeObserver([] { manager->OnDesktopChanged(); }), true);
    static_cast<void>(isObserving);
    return *manager;
}
ISchemeManager& Schemes() { return Manager(); }
void ResetScheme() { Manager().Reset(); }

}  // namespace Glazier

bool Framework::Theme::IsCurrentThemeDark() { return Glazier::Schemes().IsDark(); }
