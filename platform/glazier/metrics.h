#pragma once

#include <cstddef>

#include "platform/glazier/layout-properties.h"
#include "platform/kernel/side-thread.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

class CWnd;

namespace Glazier {

using Font = int;  // a font number; unknown ones count as 1
enum FontNumber : int {
    Font_MenuBar = 0,
    Font_Default = 1,
    Font_Bold = 4,
    Font_Cue = 5,
    Font_Instruction = 7,
    Font_Ruler = 9,
    Font_Upwards = 12,
    Font_Downwards = 13,
    Font_VerticalRuler = 14,
};
enum SpacingKind : int { Spacing_Panel = 0 };

// In pixels at 96 dpi; the caller scales.
struct LogicalDimensions {
    static constexpr int TopLevelPadding = 4;
    static constexpr int DialogPadding = 12;
    static constexpr int ToolbarPadding = 2;
    static constexpr int GroupBoxPadding = 8;
    static constexpr int PopupMenuPadding = 3;
    static constexpr int ButtonArrowWidth = 12;
};

// Lengths and fonts for one dpi. There is one object for each dpi, which is never deleted.
class IMetrics {
public:
    virtual ~IMetrics() = default;
    virtual int DpiX() const = 0;
    virtual int DpiY() const = 0;
    virtual double Scale() const = 0;
    virtual double ScaleX() const = 0;
    virtual double ScaleY() const = 0;

    virtual HFONT FontHandle(Font font) const = 0;
    virtual float FontSize(Font font) const = 0;
    virtual void ApplyFonts(HWND window) const = 0;
    virtual int TextHeight(Font font) const = 0;  // of a line
    virtual int TextDescent(Font font) const = 0;
    // `widthLimit` 0: breaks lines only at line feeds.
    virtual CSize TextExtent(const TmsStringT<wchar_t>& text, Font font, int widthLimit = 0) const = 0;

    virtual int IconSize(int sizeClass) const = 0;
    virtual CSize ControlSize(int sizeClass, const Framework::LayoutProperties& measured) const = 0;
    virtual CSize Spacing(int kind) const = 0;
    virtual CSize ToolbarSpacing(int imageSize) const = 0;
    virtual int ButtonExtent(int imageSize) const = 0;
    virtual int ToolbarGripperRoomNeeded(bool horizontal) const = 0;
    virtual double DialogUnitX() const = 0;
    virtual double DialogUnitY() const = 0;

    // v * DPI / 96, rounded down, at least 1; 0 and -1 stay as they are.
    int ScaleH(int v) const { return ScaleLength(v, DpiX()); }
    int ScaleV(int v) const { return ScaleLength(v, DpiY()); }
    static constexpr int ScaleLength(int v, int dpi) {
        if (v == 0 || v == -1) return v;
        const int scaled = static_cast<int>(static_cast<long long>(v) * dpi / 96);
        return scaled > 1 ? scaled : 1;
    }
    static int SystemDpiPixelsToLogical(int pixels);
};
const IMetrics& Metrics(HWND window);  // null: the primary display
const IMetrics& Metrics(const CWnd* window);
inline const IMetrics& Metrics(std::nullptr_t) { return Metrics(HWND()); }
const IMetrics& MetricsPrimaryDisplay();
const IMetrics& MetricsOneToOne();
const IMetrics& MetricsForDpi(int dpi);

// Loads the font of the user interface and draws its letters for the first time. This runs on another thread,
// so that it does not delay the program's start.
[[nodiscard]] TmsKernel::SideThread PrepareText();

namespace EditControlProps {
int GetStandardButtonWidth(const IMetrics& metrics);
CRect ButtonRectFromControlRect(const CRect& rect, const IMetrics& metrics);
inline CRect ButtonRectFromControlRect(const CRect& rect) {
    return ButtonRectFromControlRect(rect, MetricsPrimaryDisplay());
}
}  // namespace EditControlProps

}  // namespace Glazier

namespace WindowMetrics {
HFONT GetFont(Glazier::Font font);  // for the dpi of the primary display
}
