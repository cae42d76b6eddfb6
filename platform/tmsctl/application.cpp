#include "platform/tmsctl/application.h"

#include "platform/tmsctl/tooltips.h"

namespace TmsCtl::UIUpdate {

void MarkPending() {
    TmsWindows::RecordActivity();
    TmsWindows::RequestIdlePass();
}

// Does nothing. A request for an idle pass is already cleared when its message leaves the queue, before the
// pass. Clearing requests here, after the pass, would lose those that were made during the pass.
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

void TMSCTL_OnSysColorChange() { WToolTipController::Instance().CancelToolTips(); }
void TMSCTL_OnSettingChange(WPARAM, LPARAM) { WToolTipController::Instance().CancelToolTips(); }

bool TmsIsThemeActive() { return false; }
