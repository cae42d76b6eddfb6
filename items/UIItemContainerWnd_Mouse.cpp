// The pointer over an item container: presses, hovering, previews and tooltips of items that have no window.

#include "binding/IDataContext.h"
#include "buttons/IFlyoutConductor.h"
#include "containers/ItemContDS.h"
#include "core/IFrameWrkMgr.h"
#include "frames/CustomTooltip.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItem.h"
#include "items/UIItemContainerWnd.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

unsigned GetPreviewDelay() {
    DWORD delay = 0;
    return SystemParametersInfoW(SPI_GETMENUSHOWDELAY, 0, &delay, 0) ? delay : 500;
}

bool HasClientPoint(UINT message) { return message >= WM_MOUSEMOVE && message <= 0x209; }

}  // namespace

bool WCmnUI_UIItemContainerWnd::ForwardMessageToParent(bool post) {
    const MSG* message = GetCurrentMessage();
    CWnd* parent = GetSafeHwnd() ? GetParent() : nullptr;
    if (!message || !parent || !IsWindow(parent->GetSafeHwnd())) return false;
    LPARAM lParam = message->lParam;
    if (HasClientPoint(message->message)) {
        CPoint point(lParam);
        MapWindowPoints(parent, &point, 1);
        lParam = MAKELPARAM(point.x, point.y);
    }
    if (post)
        parent->PostMessage(message->message, message->wParam, lParam);
    else
        parent->SendMessage(message->message, message->wParam, lParam);
    return true;
}

// Buttons

LRESULT WCmnUI_UIItemContainerWnd::OnLButtonDown(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    _ICmnUI_UIItem* item = ItemFromPoint(CPoint(lParam), false);
    if (item && item->IsItemEnabled())
        return item->OnItemLButtonDown(static_cast<unsigned>(wParam), CPoint(lParam));
    return ForwardMessageToParent(true);
}

LRESULT WCmnUI_UIItemContainerWnd::OnLButtonDblClk(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    _ICmnUI_UIItem* item = ItemFromPoint(CPoint(lParam), false);
    if (!item) return ForwardMessageToParent(true);
    return item->IsItemEnabled() ? item->OnItemLButtonDblClk(static_cast<unsigned>(wParam), CPoint(lParam))
                                 : 0;
}

LRESULT WCmnUI_UIItemContainerWnd::OnLButtonUp(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    _ICmnUI_UIItem* item = GetMouseItem(CPoint(lParam));
    if (item && item->IsItemEnabled())
        return item->OnItemLButtonUp(static_cast<unsigned>(wParam), CPoint(lParam));
    if (capturedItem) ReleaseItemCapture();  // the item was disabled after the press
    return ForwardMessageToParent(true);
}

LRESULT WCmnUI_UIItemContainerWnd::OnRButtonDown(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    _ICmnUI_UIItem* item = ItemFromPoint(CPoint(lParam), false);
    if (item && item->IsItemEnabled())
        return item->OnItemRButtonDown(static_cast<unsigned>(wParam), CPoint(lParam));
    return ForwardMessageToParent(true);
}

LRESULT WCmnUI_UIItemContainerWnd::OnRButtonDblClk(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    _ICmnUI_UIItem* item = ItemFromPoint(CPoint(lParam), false);
    if (item && item->IsItemEnabled())
        return item->OnItemRButtonDblClk(static_cast<unsigned>(wParam), CPoint(lParam));
    return ForwardMessageToParent(true);
}

LRESULT WCmnUI_UIItemContainerWnd::OnRButtonUp(WPARAM wParam, LPARAM lParam) {
    previewTimer.Stop();
    const Alive alive(this);
    _ICmnUI_UIItem* item = GetMouseItem(CPoint(lParam));
    const bool isTaken =
        item && item->IsItemEnabled() && item->OnItemRButtonUp(static_cast<unsigned>(wParam), CPoint(lParam));
    if (!alive) return 0;
    // `Default` requests the context menu.
    return isTaken || HandlesRightButtonUp() ? Default() : ForwardMessageToParent(true);
}

LRESULT WCmnUI_UIItemContainerWnd::OnContextMenu(WPARAM wParam, LPARAM lParam) {
    CPoint point(lParam);
    ScreenToClient(&point);
    _ICmnUI_UIItem* item = GetMouseItem(point);
    if (item && item->IsItemEnabled())
        return item->OnItemContextMenu(FromHandle(reinterpret_cast<HWND>(wParam)), CPoint(lParam));
    return ForwardMessageToParent(true);
}

// Hovering

void WCmnUI_UIItemContainerWnd::EndHover(_ICmnUI_UIItem* item, unsigned flags) {
    if (!IsPianoMode()) {
        item->OnItemMouseLeave();
        return;
    }
    // In piano mode, the item that the pointer leaves would otherwise remove the focus from another item.
    if (focusItem && focusItem != item) return;
    item->OnItemPianoModeMouseLeave(flags);
}

void WCmnUI_UIItemContainerWnd::LeaveHotItem(unsigned flags) {
    if (_ICmnUI_UIItem* item = std::exchange(hotItem, nullptr)) EndHover(item, flags);
}

void WCmnUI_UIItemContainerWnd::CancelPreview() {
    previewTimer.Stop();
    if (_ICmnUI_UIItem* item = std::exchange(previewItem, nullptr)) item->OnItemCancelPreview();
}

bool WCmnUI_UIItemContainerWnd::EndHoverAndPreview() {
    const Alive alive(this);
    LeaveHotItem(0);
    if (alive) CancelPreview();
    return static_cast<bool>(alive);
}

void WCmnUI_UIItemContainerWnd::OnPreviewTimer() {
    previewTimer.Stop();
    if (previewItem) previewItem->OnItemPreview();
}

void WCmnUI_UIItemContainerWnd::OnMouseMove(UINT flags, CPoint point) {
    if (point == lastMousePoint) return;
    lastMousePoint = point;
    lastInputMouse = true;

    _ICmnUI_UIItem* item = GetMouseItem(point);
    // Each notification of an item may destroy items, or even the container.
    const Alive alive(this);
    const auto living = TmsUtils::GetWeak(dynamic_cast<WCmnUI_UIItem*>(item));
    const auto isDestroyed = [&] { return !alive || (item && !living); };
    const bool canHover = item && CanHostItem(item) && item->IsItemEnabled();
    if (mouseTracked) {
        const bool piano = IsPianoMode();
        if (item != hotItem) LeaveHotItem(flags);
        if (isDestroyed()) return;
        // A click, or being disabled for a while, ends the hover state of the item. The next mouse move
        // begins it again.
        if (canHover && (item != hotItem || (!piano && !item->IsMouseOverItem()))) {
            hotItem = item;
            if (piano)
                item->OnItemPianoModeMouseEnter(flags, point);
            else
                item->OnItemMouseEnter();
            if (isDestroyed()) return;
        } else if (!canHover) {
            hotItem = nullptr;
        }
        if (!item) {
            ForwardMessageToParent(true);
            return;
        }
        if (canHover && item != previewItem) {
            CancelPreview();
            if (isDestroyed()) return;
            previewItem = item;
            previewTimer.Start(GetPreviewDelay());
        }
    }
    if (item && item->IsItemEnabled())
        item->OnItemMouseMove(flags, point);
    else
        ForwardMessageToParent(true);
}

void WCmnUI_UIItemContainerWnd::OnCaptureChanged(CWnd* window) {
    CWndBase::OnCaptureChanged(window);
    if (capturedItem) ReleaseItemCapture();
    if (!mouseTracked) return;
    _ICmnUI_UIItem* item = std::exchange(hotItem, nullptr);
    const Alive alive(this);
    if (item && item->IsItemEnabled()) item->OnItemMouseLeave();
    if (alive) CancelPreview();
}

LRESULT WCmnUI_UIItemContainerWnd::OnPointerEntered(WPARAM, LPARAM) {
    mouseTracked = true;
    if (auto* conductor = GetFlyoutConductor()) conductor->OnPointerCrossedBar(this, true);
    return 1;
}

LRESULT WCmnUI_UIItemContainerWnd::OnPointerLeft(WPARAM, LPARAM) {
    mouseTracked = false;
    lastMousePoint = {-1, -1};
    if (!EndHoverAndPreview()) return 1;
    if (auto* conductor = GetFlyoutConductor()) conductor->OnPointerCrossedBar(this, false);
    return 1;
}

BOOL WCmnUI_UIItemContainerWnd::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    bool fromLeftEdge = false;
    if (resizing || IsOnResizeEdge(point, fromLeftEdge)) {
        Framework::SetCursor(IDC_SIZEWE, GetSafeHwnd());
        return TRUE;
    }
    _ICmnUI_UIItem* item = GetMouseItem(point);
    const Alive alive(this);
    return (item && item->OnItemSetCursor()) || !alive || CWndBase::OnSetCursor(window, hit, message);
}

// Tooltips

bool WCmnUI_UIItemContainerWnd::AddToolTipStyle(unsigned& flags) {
    flags |= 8;
    return true;
}

// Whether the item shows this text already, and has room for all of it.
static bool ShowsWholeText(_ICmnUI_UIItem& item, const Str& text) {
    CMNUI_ITEM_APPEARANCE face;
    item.GetItemAppearance(face);
    Str caption;
    item.GetCaptionText(caption);
    auto* const measured = dynamic_cast<Framework::ILayoutItem*>(&item);
    return (face.faceFlags & ItemFace_Text) && StripMenuText(caption) == text && measured &&
           measured->GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx <= item.GetLayoutRect().Width();
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::GetTooltipItem(int position) {
    _ICmnUI_ModeData* list = containerData ? containerData->GetCurrentModeData() : nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    return list && position >= 0 && list->GetBundleAt(position, &bundle)
               ? bundle->GetItem(ContainerIsHorizontal(), true)
               : nullptr;
}

LRESULT WCmnUI_UIItemContainerWnd::OnTooltipRequest(WPARAM wParam, LPARAM lParam) {
    auto* query = reinterpret_cast<ToolTipQuery*>(lParam);
    if (!query) return 0;
    query->window = this;
    switch (static_cast<ToolTipRequest>(wParam)) {
        case ToolTipRequest::MayShow:
            if (CMNUIIsToolTipsEnabled()) query->flags |= 1;
            return 1;

        case ToolTipRequest::FindTool: {
            CPoint point = query->point;
            ScreenToClient(&point);
            _ICmnUI_UIItem* item = ItemFromPoint(point, true);
            int position = item ? static_cast<int>(item->GetItemIndex()) : -1;
            if (item && item->GetItemCategory() == CMNUI_ITEM_DROPDOWN) {
                CMNUI_ITEM_APPEARANCE face;
                item->GetItemAppearance(face);
                // An item of a menu needs no tooltip, because its caption is visible.
                if (((face.faceFlags & ItemFace_Text) && face.kind == 4) ||
                    (face.faceFlags & ItemFace_PlainMarkup))
                    position = -1;
            }
            query->id = query->itemPosition = position;
            AdjustToolRecord(item, *query);
            return 1;
        }

        case ToolTipRequest::Texts: {
            query->text = query->header = query->guid = Str();
            _ICmnUI_UIItem* item = GetTooltipItem(query->itemPosition);
            if (!item) return 1;
            Str shortcut;
            item->GetFirstShortCutKeyText(shortcut);
            item->GetToolTipHeaderText(query->header);
            item->GetToolTipText(query->text);
            item->GetToolTipGuid(query->guid);
            if (query->header.IsEmpty() && shortcut.IsEmpty() && ShowsWholeText(*item, query->text))
                query->text = Str();
            if (!shortcut.IsEmpty()) {
                const bool isOnHeader = !query->header.IsEmpty() && item->ShowShortCutOnToolTipHeader();
                (isOnHeader ? query->header : query->text) += L" (" + shortcut + L")";
            }
            query->rect = item->GetLayoutRect();
            ClientToScreen(&query->rect);
            unsigned flags = query->flags;
            AddToolTipStyle(flags);
            query->flags = static_cast<int>(flags);
            return 1;
        }

        case ToolTipRequest::CustomTip: {
            Str guid;
            _ICmnUI_UIItem* item = GetTooltipItem(query->itemPosition);
            if (!item || !item->GetToolTipGuid(guid)) return 0;
            if (ItemContDS* source = ItemContDS::Find(GetDataContext())) source->SetCustomTooltip(guid);
            return reinterpret_cast<LRESULT>(Framework::CreateTooltip(item->GetDataContext(), guid));
        }
    }
    return 0;
}
