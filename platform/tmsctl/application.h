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

bool TmsIsThemeActive();
