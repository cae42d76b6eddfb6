#pragma once
// The application object, idle passes, and changes of the system's settings.

#include "platform/mfc/application.h"

namespace TmsCtl::UIUpdate {

// Requests an idle pass of the message loop, which updates the user interface. Cheap, and allowed from any
// thread.
void MarkPending();
// To be called after an idle pass. A request that was made during the pass leads to another pass.
void MarkUpdated();

}  // namespace TmsCtl::UIUpdate

class WTamsoWinApp : public CWinApp {
public:
    explicit WTamsoWinApp(const wchar_t* name = nullptr, const wchar_t* helpFile = nullptr);

    // The message that is being offered to PreTranslateMessage, or null. A focus message or WM_INITDIALOG is
    // also returned while a window handles it.
    static const MSG* GetCurrentMsgBeingPreTranslated();

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnIdle(LONG count) override;
};

// Does nothing: windows with the composited style cost little here, so they can keep it.
void UTLRemoveCompositedStyle(CWnd* window);
void UTLRemoveCompositedStyle(HWND window);

// To be called when colors or settings have changed. Closes an open tooltip, because it still has the old
// look.
void TMSCTL_OnSysColorChange();
void TMSCTL_OnSettingChange(WPARAM wParam, LPARAM lParam);

bool TmsIsThemeActive();
