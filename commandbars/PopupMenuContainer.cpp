#include "commandbars/PopupMenuContainer.h"

#include "commandbars/BarData.h"
#include "core/AppEventBroadcaster.h"
#include "frames/UserInterfaceMgr.h"
#include "items/ElementFactory.h"
#include "items/IUIItem.h"
#include "platform/tmsctl.h"

namespace {

ElementRegistration<ElementFactory<WPopupMenuContainer>> menu_factoryfactory(L"menu");

}  // namespace

void WPopupMenuContainer::GetWindowClassName(Str& name) { name = Str(L"Menu-") + GetGUID().GetString(); }

const AFX_MSGMAP* WPopupMenuContainer::GetMessageMap() const {
    static const AFX_MSGMAP map(WToolbarContainer::GetMessageMap(),
                                {
                                    On<WM_PRINT, &WPopupMenuContainer::OnPrint>(),
                                    On<WM_TAMSOTOOLTIP, &WPopupMenuContainer::OnToolTipQuery>(),
                                });
    return &map;
}

// Into a picture of the whole window.
LRESULT WPopupMenuContainer::OnPrint(WPARAM dc, LPARAM flags) {
    if (!(flags & PRF_CLIENT)) return 1;
    CRect window;
    GetWindowRect(&window);
    CPoint client;
    ClientToScreen(&client);
    POINT former{};
    const HDC target = reinterpret_cast<HDC>(dc);
    SetWindowOrgEx(target, window.left - client.x, window.top - client.y, &former);
    SendMessage(WM_PRINTCLIENT, dc, flags);
    SetWindowOrgEx(target, former.x, former.y, nullptr);
    return 1;
}

LRESULT WPopupMenuContainer::OnToolTipQuery(WPARAM request, LPARAM query) {
    _ICmnUI_UIItem* const item = GetToolTipItem(request, query);
    if (item && !item->ForceTooltipOn() && HasTextFace(*item)) return RefuseToolTip(query);
    return WToolbarContainer::OnToolTipQuery(request, query);
}

bool WPopupMenuContainer::AddToolTipStyle(unsigned& flags) {
    flags |= 4;
    return true;
}

bool WPopupMenuContainer::IsNavigationKey(unsigned key) {
    return key == VK_TAB || key == VK_UP || key == VK_DOWN;
}
bool WPopupMenuContainer::ContainerDoesKeyShowFlyout(unsigned key) {
    return key == VK_RETURN || key == VK_SPACE || key == VK_RIGHT;
}

bool WPopupMenuContainer::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    if (!WToolbarContainer::GetItemDrawInfo(kind, info)) return false;
    info.faceFlags |= ItemFace_MenuRow | ItemFace_Shortcut | ItemFace_Text;
    info.textOrientation = 1;
    info.line = 3;
    if (kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT) info.kind = 4;
    if (kind == CMNUI_ITEM_SEPARATOR) info.orientation = 2;
    return true;
}

void WPopupMenuContainer::GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) {
    WToolbarContainer::GetDefaultItemDrawInfo(info);
    info.faceFlags = ItemFace_PlainMarkup | ItemFace_OnMenu | ItemFace_Image | ItemFace_Text;
}

WPopupMenuContainer::Str WPopupMenuContainer::ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                                             IPopupDialogOwner& owner) {
    const Str dialog = OpenFlyoutBar(bar, context, owner, 3, 0, HidesDisabledItems());
    flyoutDialogGuid = dialog;
    return dialog;
}

// Escape is left to the window that shows the menu.
bool WPopupMenuContainer::HandleKeyMessage(MSG* message) {
    if (WToolbarContainer::HandleKeyMessage(message)) return true;
    if (message->message == WM_SYSKEYDOWN)
        if (const std::optional<bool> left = LeaveByMenuKey(*message)) return *left;
    if (!ContainerIsCustomizeModeOn() && message->message) HandleMnemonicKey(message);
    return message->wParam != VK_ESCAPE;
}

void WPopupMenuContainer::PaintBackground(const Framework::DCXCDC& dc) {
    CRect client;
    GetClientRect(&client);
    Glazier::WGlazier painter(GetMetrics());
    const CWnd* const window = GetTopLevelParent();
    if (window && window->GetStyle() & (WS_BORDER | WS_DLGFRAME))  // its frame is the menu's
        painter.FillSolidRect(dc, client, Glazier::SchemeColorAt(Glazier::Color_Base));
    else
        painter.DrawMenuBorder(dc, client);
    if (!gripperRect.IsRectEmpty()) painter.DrawToolbarGripper(dc, gripperRect);
}

Framework::LayoutProperties WPopupMenuContainer::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WToolbarContainer::CalculateLayoutProperties(dock);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    gripperRect.SetRectEmpty();
    Framework::Internal::IBarData* const data = GetBarData();
    if (data && data->GetType() == L"toolbar" && HasGripper()) {
        gripperRect = CRect(0, metrics.ScaleV(2), properties.preferred.cx, GetGripperRoom(false));
        properties.AddHeights(gripperRect.bottom, gripperRect.bottom, gripperRect.bottom);
    }
    const int inset = metrics.ScaleH(Glazier::LogicalDimensions::PopupMenuPadding);
    padding = CRect(inset, inset, inset, inset);
    properties.Inflate(CSize(2 * inset, 2 * inset));
    return properties;
}

void WPopupMenuContainer::ArrangeItems(CRect rect, Framework::IWindowMover& mover) {
    if (!gripperRect.IsRectEmpty()) rect.top = gripperRect.bottom;
    rect.DeflateRect(padding);
    menuLayoutMgr.LayoutWithFrameStateCleared(rect, &mover);
}

// Torn off: the bar goes where it was dropped, its menu away.
void WPopupMenuContainer::OnDragDrop(CPoint point) {
    if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
    WToolbarContainer::OnDragDrop(point);
    IAppEventBroadcaster::GetInstance().NotifyListeners(L"ToolbarListChanged");
}
