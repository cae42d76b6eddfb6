#include "frames/MFCInPlaceFrameVisual.h"

#include "commandbars/BarDataMgr.h"
#include "core/IFrameWrkMgr.h"
#include "frames/InPlaceFrame.h"

namespace {

constexpr UINT noItem = static_cast<UINT>(-1);
constexpr UINT firstSystemCommand = 0xF000;

}  // namespace

WMFCInPlaceFrameVisual::WMFCInPlaceFrameVisual(WInPlaceFrame* frame)
    : WMFCMainFrameVisual(frame), inPlaceFrame(frame) {}

void WMFCInPlaceFrameVisual::SizeToContent() {
    if (inPlaceFrame->IsInPlaceActive()) SetChildPlacement(inPlaceFrame->GetPositionRect());
    WMFCMainFrameVisual::SizeToContent();
}

BOOL WMFCInPlaceFrameVisual::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    WCmnUI_BarDataMgr* bars = frame->GetInternalFrameworkManager()->GetBarDataMgr();
    if (bars && bars->OnNativeMenuCmdMsg(id, code, extra, handlerInfo)) return TRUE;
    return WMFCMainFrameVisual::OnCmdMsg(id, code, extra, handlerInfo);
}

const AFX_MSGMAP* WMFCInPlaceFrameVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(WMFCMainFrameVisual::GetMessageMap(),
                                {On<WM_INITMENUPOPUP, &WMFCInPlaceFrameVisual::OnInitMenuPopup>()});
    return &map;
}

void WMFCInPlaceFrameVisual::OnInitMenuPopup(CMenu* menu, UINT, BOOL isSystemMenu) {
    WCmnUI_BarDataMgr* bars = frame->GetInternalFrameworkManager()->GetBarDataMgr();
    if (isSystemMenu || !bars || !menu) return;
    CCmdUI state;
    state.m_pMenu = menu;
    state.m_nIndexMax = menu->GetMenuItemCount();
    for (state.m_nIndex = 0; state.m_nIndex < state.m_nIndexMax; ++state.m_nIndex) {
        state.m_nID = menu->GetMenuItemID(static_cast<int>(state.m_nIndex));
        if (state.m_nID == 0) continue;
        if (state.m_nID == noItem) {
            state.m_pSubMenu = menu->GetSubMenu(static_cast<int>(state.m_nIndex));
            state.m_nID = state.m_pSubMenu ? state.m_pSubMenu->GetMenuItemID(0) : 0;
            if (state.m_nID == 0 || state.m_nID == noItem) continue;
            bars->OnNativeMenuCmdMsg(state.m_nID, CN_UPDATE_COMMAND_UI, &state, nullptr);
        } else {
            state.m_pSubMenu = nullptr;
            if (!bars->OnNativeMenuCmdMsg(state.m_nID, CN_UPDATE_COMMAND_UI, &state, nullptr))
                state.Enable(state.m_nID < firstSystemCommand);
        }
        // The update may have removed items. Continues with the item that followed them.
        const UINT count = menu->GetMenuItemCount();
        if (count < state.m_nIndexMax) {
            const UINT removed = state.m_nIndexMax - count;
            state.m_nIndex = state.m_nIndex + 1 > removed ? state.m_nIndex - removed : noItem;
        }
        state.m_nIndexMax = count;
    }
}
