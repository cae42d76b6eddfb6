/*
 * Turns lengths and font numbers given for 96 dpi into pixels and GDI fonts for another dpi.
 * MetricsForDpi hands out one cached DpiMetrics for each dpi; the lookup functions around it only
 * choose the dpi. A font number passes through ToSupported and ShapeOf, and its scaled shape
 * becomes a LOGFONTW whose handle is kept on first use. The cache and its fonts are filled without
 * a lock, so calls that use them must not overlap on different threads. The thread of PrepareText
 * makes a font of its own and touches neither.
 */
#include "platform/glazier/metrics.h"

#include "platform/drawing/gdi.h"
#include "platform/drawing/skia-version.h"
#include "platform/drawing/text.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/window.h"
#include "platform/windows/desktop.h"

#include <array>
#include <map>
#include <memory>

namespace Glazier {
namespace {

struct FontShape {
    int size, line;  // size of the letters and height of a line, in pixels at 96 dpi
    int weight = 400;
    bool oblique = false;
    int angle = 0;  // anticlockwise, in degrees
};
constexpr int fontCount = Font_VerticalRuler + 1;

// Unknown numbers, negative ones included, become Font_Default, so the result is a valid index
// into DpiMetrics::fonts. A new font must be listed here, otherwise its case in ShapeOf is not
// reached. If its number is above Font_VerticalRuler, fontCount must grow, too.
Font ToSupported(Font font) {
    switch (font) {
        case Font_MenuBar:
        case Font_Bold:
        case Font_Cue:
        case Font_Instruction:
        case Font_Ruler:
        case Font_Upwards:
        case Font_Downwards:
        case Font_VerticalRuler:
            return font;
        default:
            return Font_Default;
    }
}
constexpr FontShape ShapeOf(Font font) {
    switch (font) {
        case Font_Bold:
            return {12, 16, 700};
        case Font_Cue:
            return {12, 16, 400, true};
        case Font_Instruction:
            return {17, 23};
        case Font_Upwards:
        case Font_VerticalRuler:
            return {12, 16, 400, false, 90};
        case Font_Downwards:
            return {12, 16, 400, false, 270};
        default:
            return {12, 16};
    }
}

// A class outside 0 to 2 gets the first size: with {24, 32, 40}, class 1 gives 32, but 3 or -1
// gives 24.
constexpr int Pick(const std::array<int, 3>& sizes, int sizeClass) {
    return sizes[sizeClass >= 0 && sizeClass < 3 ? static_cast<size_t>(sizeClass) : 0];
}

class DpiMetrics : public IMetrics {
public:
    explicit DpiMetrics(int dpi) : dpi(dpi) {}

    int DpiX() const override { return dpi; }
    int DpiY() const override { return dpi; }
    double Scale() const override { return dpi / 96.0; }
    double ScaleX() const override { return Scale(); }
    double ScaleY() const override { return Scale(); }

    // The handle stays in `fonts` and is handed out again, so callers must not delete it. If
    // CreateFontIndirectW fails, the slot stays null and the next call tries again.
    HFONT FontHandle(Font font) const override {
        HFONT& handle = fonts[static_cast<size_t>(ToSupported(font))];
        if (!handle) {
            const LOGFONTW record = DescribeFont(font);
            handle = CreateFontIndirectW(&record);
        }
        return handle;
    }
    // A negative height asks GDI for the size of the letters, a positive one would mean the whole
    // cell. At 120 dpi Font_Default gets -15, in a line of 20 pixels.
    LOGFONTW DescribeFont(Font font) const {
        const FontShape shape = ShapeOf(ToSupported(font));
        LOGFONTW record;
        // Rounded down like the line height, otherwise the letters could be too tall for the line.
        record.lfHeight = -ScaleV(shape.size);
        record.lfWeight = shape.weight;
        record.lfItalic = shape.oblique;
        // GDI counts in tenths of a degree, so 90 becomes 900.
        record.lfEscapement = record.lfOrientation = shape.angle * 10;
        return record;
    }
    float FontSize(Font font) const override {
        return static_cast<float>(ScaleV(ShapeOf(ToSupported(font)).size));
    }
    // A window does not own the font it gets with WM_SETFONT, so the font must outlive it. The
    // cached one does.
    void ApplyFonts(HWND window) const override {
        SendMessageW(window, WM_SETFONT, reinterpret_cast<WPARAM>(FontHandle(Font_Default)), TRUE);
    }
    int TextHeight(Font font) const override { return ScaleV(ShapeOf(ToSupported(font)).line); }
    int TextDescent(Font font) const override { return TmsDrawing::GetFontMetrics(FontHandle(font)).descent; }

    CSize TextExtent(const TmsStringT<wchar_t>& text, Font font, int widthLimit) const override {
        if (widthLimit <= 0) return LinesExtent(text.AsView(), font);
        // Wrapped texts are painted with DrawText, so they are measured with it, too.
        static const HDC ruler = CreateCompatibleDC(nullptr);
        // The DC is shared by all calls and may still hold the font of the previous one.
        SelectObject(ruler, FontHandle(font));
        RECT rect;
        // DrawTextW overwrites `rect`, so each measurement starts again from the full limit.
        const auto measure = [&](UINT format) {
            rect = {0, 0, widthLimit, 0};
            return DrawTextW(ruler, text.c_str(), text.GetLength(), &rect,
                             DT_CALCRECT | DT_NOPREFIX | format);
        };
        // Wraps only texts that are too wide. For others DrawText would return `widthLimit` as the width.
        int height = measure(0);
        if (rect.right > widthLimit) height = measure(DT_WORDBREAK | DT_BREAKWORDS);
        // DrawText counts in the font's real line height, which may differ from TextHeight. So the
        // height is turned into a number of lines and back: at 96 dpi, with a real line height of
        // 15, 45 / 15 * 16 = 48.
        const int line = TmsDrawing::GetFontMetrics(FontHandle(font)).GetHeight();
        return {rect.right, line > 0 ? height / line * TextHeight(font) : height};
    }

    int IconSize(int sizeClass) const override { return ScaleH(Pick({24, 32, 40}, sizeClass)); }
    CSize ControlSize(int sizeClass, const Framework::LayoutProperties& measured) const override {
        switch (sizeClass) {
            case 2:
                return {ScaleH(20), ScaleV(20)};
            case 3:
                return {ScaleH(16), ScaleV(16)};
            default:
                // The measured width is not scaled, so it must already be in pixels for this dpi.
                return {measured.preferred.cx, ScaleV(24)};
        }
    }
    CSize Spacing(int) const override { return {ScaleH(4), ScaleV(4)}; }
    CSize ToolbarSpacing(int imageSize) const override {
        const int spacing = Pick({2, 3, 4}, imageSize);
        return {ScaleH(spacing), ScaleV(spacing)};
    }
    int ButtonExtent(int imageSize) const override { return ScaleH(Pick({16, 24, 32}, imageSize)); }
    int ToolbarGripperRoomNeeded(bool horizontal) const override {
        return horizontal ? ScaleH(6) : ScaleV(6);
    }
    double DialogUnitX() const override { return 1.5 * Scale(); }
    double DialogUnitY() const override { return 1.625 * Scale(); }

private:
    // Each pass cuts off one line, and the pass that finds no line feed is the last. So an empty
    // text still has the height of one line, and a text that ends with a line feed counts an empty
    // line after it.
    CSize LinesExtent(std::wstring_view text, Font font) const {
        CSize extent;
        for (size_t end = 0; end != text.npos;) {
            end = text.find(L'\n');
            std::wstring_view line = text.substr(0, end);
            if (line.ends_with(L'\r')) line.remove_suffix(1);
            extent.cx = std::max<int>(extent.cx, TmsDrawing::MeasureText(FontHandle(font), line));
            extent.cy += TextHeight(font);
            if (end != text.npos) text.remove_prefix(end + 1);
        }
        return extent;
    }

    int dpi;
    mutable std::array<HFONT, fontCount> fonts{};  // created on first use, never deleted
};

int PrimaryDpi() {
    const UINT dpi = GetDpiForMonitor(MonitorFromPoint({0, 0}, MONITOR_DEFAULTTOPRIMARY));
    return dpi ? static_cast<int>(dpi) : 96;
}

}  // namespace

// A dpi below 1 shares the entry of 1.
const IMetrics& MetricsForDpi(int dpi) {
    static auto* const cache = new std::map<int, std::unique_ptr<DpiMetrics>>;
    auto& metrics = (*cache)[std::max(dpi, 1)];
    if (!metrics) metrics = std::make_unique<DpiMetrics>(std::max(dpi, 1));
    return *metrics;
}

// GetDpiForWindow returns 0 for an invalid handle, so such a window is treated like a null one.
const IMetrics& Metrics(HWND window) {
    const UINT dpi = window ? GetDpiForWindow(window) : 0;
    return dpi ? MetricsForDpi(static_cast<int>(dpi)) : MetricsPrimaryDisplay();
}
const IMetrics& Metrics(const CWnd* window) { return Metrics(AfxSafeHwnd(window)); }
const IMetrics& MetricsPrimaryDisplay() { return MetricsForDpi(PrimaryDpi()); }
const IMetrics& MetricsOneToOne() { return MetricsForDpi(96); }

TmsKernel::SideThread PrepareText() {
    // GetColors also loads the desktop's settings, which may name the font. This must happen before the new
    // thread creates the font.
    const SkColor color = Schemes().GetColors()[Color_Text].ToSkColor();
    // The captures are computed on the calling thread, and the temporary DpiMetrics bypasses the
    // cache. So the new thread works only on copies.
    return TmsKernel::SideThread([color, record = DpiMetrics(PrimaryDpi()).DescribeFont(Font_Default)] {
        const HFONT font = CreateFontIndirectW(&record);
        const sk_sp<SkSurface> paper = SkSurfaces::Raster(SkImageInfo::MakeN32Premul(1, 1));
        TmsDrawing::DrawTextRun(paper->getCanvas(), font,
                                L"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", 0, 50,
                                color);
        DeleteObject(font);
    });
}

// Reverses ScaleLength for the primary display. Both round down, so a round trip can lose a pixel:
// at 120 dpi, 5 becomes 6, and 6 becomes 4. Negative numbers other than -1 become 1.
int IMetrics::SystemDpiPixelsToLogical(int pixels) {
    if (pixels == 0 || pixels == -1) return pixels;
    return std::max(static_cast<int>(static_cast<long long>(pixels) * 96 / PrimaryDpi()), 1);
}

int EditControlProps::GetStandardButtonWidth(const IMetrics& metrics) { return metrics.ScaleH(20); }

// At 96 dpi, a control from 0 to 100 has its inside from 1 to 99, and the button takes 79 to 99.
// If the control is too narrow, the button fills the inside but does not pass its left edge.
CRect EditControlProps::ButtonRectFromControlRect(const CRect& rect, const IMetrics& metrics) {
    CRect button = rect;
    button.DeflateRect(metrics.ScaleH(1), metrics.ScaleV(1));
    button.left = std::max(button.right - GetStandardButtonWidth(metrics), button.left);
    return button;
}

}  // namespace Glazier

HFONT WindowMetrics::GetFont(Glazier::Font font) { return Glazier::MetricsPrimaryDisplay().FontHandle(font); }
