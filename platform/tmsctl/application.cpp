#include "platform/tmsctl/application.h"

#include "platform/tmsctl/tooltips.h"

namespace TmsCtl::UIUpdate {

void MarkPending() {
    TmsWindows::NoteActivity();
    TmsWindows::RequestIdlePass();
}

// Nothing is kept that would have to be taken back: the request ends where it leaves the queue, whatever loop
// takes it out. Cleared here it would swallow the marks that other threads make during the pass.
void MarkUpdated() {}

}  // namespace TmsCtl::UIUpdate

WTamsoWinApp::WTamsoWinApp(const wchar_t* name, const wchar_t* helpFile) : CWinApp(name, helpFile) {}

const MSG* WTamsoWinApp::GetCurrentMsgBeingPreTranslated() {
    return AfxGetThreadState()->m_pMsgPreTranslated;
}

BOOL WTamsoWinApp::PreTranslateMessage(MSG* message) {
    WToolTipController::Instance().OnMessage(*message);
    return CWinApp::PreTranslateMessage(message);
}

BOOL WTamsoWinApp::OnIdle(LONG count) {
    const BOOL hasMore = CWinApp::OnIdle(count);
    TmsCtl::UIUpdate::MarkUpdated();
    return hasMore;
}

void UTLRemoveCompositedStyle(CWnd*) {}
void UTLRemoveCompositedStyle(HWND) {}

// Colours, fonts and metrics are read from the scheme at every use, so there is nothing to drop but what
// shows them.
void TMSCTL_OnSysColorChange() { WToolTipController::Instance().CancelToolTips(); }
void TMSCTL_OnSettingChange(WPARAM, LPARAM) { WToolTipController::Instance().CancelToolTips(); }

bool TmsIsThemeActive() { return false; }
