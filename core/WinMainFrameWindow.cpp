/*
 * Puts tablet mode in front of the base frame window and decides what closing does. Messages go
 * through the mixin list first, which gets the base WindowProc as a callback to pass them on. The
 * message map adds WM_CLOSE and chains to the base map for the rest.
 */
#include "core/WinMainFrameWindow.h"

namespace Framework::UI {

WinMainFrameWindow::WinMainFrameWindow(IVisual& visual, WFrameWindow& frame, const RequestHandlers& requests,
                                       const EventHandlers& events, ICmnUI_FrameWrkMgr* manager)
    : WinFrameWindow(visual, frame, requests, events),
      tabletMode(std::make_shared<TabletModeMixin>(*this, manager)) {
    ownMixins.Add(tabletMode.get());
}

LRESULT WinMainFrameWindow::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return ownMixins.WindowProc(message, wParam, lParam,
                                [&] { return WinFrameWindow::WindowProc(message, wParam, lParam); });
}

BOOL WinMainFrameWindow::PreTranslateMessage(MSG* message) {
    return ownMixins.PreTranslateMessage(message) || WinFrameWindow::PreTranslateMessage(message);
}

const AFX_MSGMAP* WinMainFrameWindow::GetMessageMap() const {
    static const AFX_MSGMAP map(WinFrameWindow::GetMessageMap(),
                                {On<WM_CLOSE, &WinMainFrameWindow::OnClose>()});
    return &map;
}

void WinMainFrameWindow::OnClose() {
    // A missing mayClose counts as consent. If it returns false, nothing is posted and the message
    // loop goes on.
    if (!requests.mayClose || requests.mayClose()) PostQuitMessage(0);
}

}  // namespace Framework::UI
