#pragma once
// The application object and what concerns every classic control.

#include "platform/mfc/application.h"

namespace TmsCtl::UIUpdate {

// A refresh of the user interface is wanted: an idle pass follows soon, in whatever loop runs. Cheap, from
// any thread.
void MarkPending();
// The pass has been made. A mark that came while it ran causes another one.
void MarkUpdated();

}  // namespace TmsCtl::UIUpdate

class WTamsoWinApp : public CWinApp {
public:
    explicit WTamsoWinApp(const wchar_t* name = nullptr, const wchar_t* helpFile = nullptr);

    // The message on its way through the PreTranslateMessage operations, or null.
    static const MSG* GetCurrentMsgBeingPreTranslated();

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnIdle(LONG count) override;
};

// Composited parents are cheap here, so the style may stay: callers need not know.
void UTLRemoveCompositedStyle(CWnd* window);
void UTLRemoveCompositedStyle(HWND window);

// Drop the cached colours, fonts and metrics.
void TMSCTL_OnSysColorChange();
void TMSCTL_OnSettingChange(WPARAM wParam, LPARAM lParam);

// Visual styles: there are none, so every call fails and its caller paints by itself.
using HTHEME = HANDLE;
struct LOGFONTW;
bool TmsIsThemeActive();
HTHEME TmsOpenThemeData(HWND window, const wchar_t* classes);
HRESULT TmsCloseThemeData(HTHEME theme);
HRESULT TmsDrawThemeBackground(HTHEME theme, HDC dc, int part, int state, const RECT* rect, const RECT* clip);
HRESULT TmsDrawThemeTextEx(HTHEME theme, HDC dc, int part, int state, const wchar_t* text, int length,
                           DWORD format, RECT* rect, const void* options);
HRESULT TmsGetThemePartSize(HTHEME theme, HDC dc, int part, int state, const RECT* rect, int kind,
                            SIZE* size);
HRESULT TmsGetThemeSysFont(HTHEME theme, int font, LOGFONTW* result);
COLORREF TmsGetThemeSysColor(HTHEME theme, int colour);
