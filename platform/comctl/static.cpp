// The window class "STATIC".
#include "platform/comctl/basic.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/drawing/text.h"

namespace TmsControls {
namespace {

// Draws a text control and lets the pointer through to the window beneath. A static object
// registers the class at start-up, so windows can be created by its name. Messages that Handle
// does not answer go on to NativeControl, and Paint turns the style bits into DrawTextW flags.
class StaticText : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_NCHITTEST) return HTTRANSPARENT;
        if (message == WM_GETDLGCODE) return DLGC_STATIC;
        return NativeControl::Handle(message, wParam, lParam);
    }
    void Paint(HDC dc) override;
};

const struct StaticRegistration {
    StaticRegistration() { NativeControl::Register<StaticText>(WC_STATICW, 0); }
} staticRegistration;

void StaticText::Paint(HDC dc) {
    PaintBehind(window, dc);
    const DWORD type = Style() & SS_TYPEMASK;
    // DT_VCENTER has an effect only together with DT_SINGLELINE, so SS_CENTERIMAGE makes the text
    // one line even if its type would wrap.
    const bool isOneLine = HasStyle(SS_CENTERIMAGE) || type == SS_LEFTNOWORDWRAP;
    UINT format = isOneLine ? DT_SINGLELINE | DT_END_ELLIPSIS : DT_WORDBREAK;
    format |= DT_READINGSIDE;
    if (HasStyle(SS_CENTERIMAGE)) format |= DT_VCENTER;
    if (HasStyle(SS_NOPREFIX)) format |= DT_NOPREFIX;
    if (type == SS_CENTER) format |= DT_CENTER;
    if (type == SS_RIGHT) format |= DT_RIGHT;

    const std::wstring text = Text();
    CRect rect = ClientRect();
    // Restoring this state also takes the font out of `dc` again.
    const int saved = SaveDC(dc);
    SelectObject(dc, Font());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, FaceTextColor({.disabled = !IsEnabled()}));
    DrawTextW(dc, text.c_str(), static_cast<int>(text.size()), &rect, format);
    RestoreDC(dc, saved);
}

}  // namespace
}  // namespace TmsControls
