// Customize mode in an item container: selecting items, dragging them, showing where they would go, and
// changing their lengths.

#include <algorithm>

#include "core/EventMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/CustMarker.h"
#include "items/DragMgr.h"
#include "items/DropSource.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutAxis.h"
#include "items/UIItemContainerWnd.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/services.h"
#include "platform/mfc/application.h"
#include "platform/ole/data.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

// In client pixels. The tests include both ends, so an item from 100 to 160 reacts at 100 to 103
// and at 157 to 160.
constexpr int resizeEdge = 3;

// Both pointers are set together and emptied together, and neither owns what it points to. Whoever
// removes the bundle or the container must empty the selection first, or the next lookup would
// follow a dangling pointer.
struct Selection {
    _ICmnUI_ItemBundle* bundle = nullptr;
    WCmnUI_UIItemContainerWnd* container = nullptr;
};
Selection selection;

// Stops a top-level window from painting while the user drags the resize frame of an item over it. Otherwise
// parts of the resize frame would remain on the screen.
class PaintingPause {
public:
    explicit PaintingPause(CWnd* frame) { frame->LockWindowUpdate(); }
    // Windows allows only one such lock at a time. A copy of this object would release it early,
    // so copying is disabled.
    ~PaintingPause() { CWnd::UnlockWindowUpdate(); }
    PaintingPause(const PaintingPause&) = delete;
    PaintingPause& operator=(const PaintingPause&) = delete;
};

// Looks the item up afresh on each call, for the current orientation of the container, instead of
// keeping a pointer to it. The result may be null even after a successful selection, so callers
// check it.
_ICmnUI_UIItem* GetSelectedItem() {
    return selection.bundle && selection.container
               ? selection.bundle->GetItem(selection.container->ContainerIsHorizontal(), false)
               : nullptr;
}

}  // namespace

// Selection

void WCmnUI_UIItemContainerWnd::DeselectItem(_ICmnUI_UIItem* item) {
    // Only forgets the selection. Unlike ClearCustomizeSelection, it neither repaints the
    // container nor removes the insertion marker.
    if (selection.bundle && selection.bundle == item->GetItemBundle()) selection = {};
}

void WCmnUI_UIItemContainerWnd::ClearCustomizeSelection(WCmnUI_UIItemContainerWnd* onlyIn) {
    if (!selection.container || (onlyIn && selection.container != onlyIn)) return;
    // Kept because the selection is emptied next, while this window must still repaint to lose its
    // selection rectangle.
    WCmnUI_UIItemContainerWnd* old = selection.container;
    selection = {};
    WCmnUI_CustMarker::Delete();
    if (old->GetSafeHwnd()) old->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE);
}

void WCmnUI_UIItemContainerWnd::DrawSelection(const Framework::DCXCDC& dc) {
    if (selection.container != this || !ContainerIsCustomizeModeOn()) return;
    _ICmnUI_UIItem* item = GetSelectedItem();
    if (item && item->IsItemVisible()) item->DrawSelectionRect(AfxBorrowedDC(dc.GetHDC()));
}

bool WCmnUI_UIItemContainerWnd::SelectCustomizeItem(_ICmnUI_ItemBundle* bundle) {
    // Selecting the same bundle again succeeds without a repaint or a second event. This also
    // makes a null bundle succeed while nothing is selected; otherwise null is refused and the
    // present selection stays.
    if (bundle == selection.bundle) return true;
    if (!bundle || bundle->IsTemporary()) return false;
    // The former selection may be in another window, which has to repaint as well.
    ClearCustomizeSelection();
    selection = {bundle, this};
    if (GetSafeHwnd()) RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);

    auto* events = InterfaceOf<_ICmnUI_EventMgr>(GetFrameWrkMgr());
    if (!events) return true;
    _ICmnUI_UIItem* item = GetSelectedItem();
    // This record lives on the stack, so a receiver of the event may use its address only until
    // FireEvent returns.
    const struct {
        const wchar_t* guid;
        ICmnUI_UIItem* item;
    } record{item ? item->GetGUID().GetString() : L"", item};
    events->FireEvent(1, reinterpret_cast<LPARAM>(&record));
    return true;
}

bool WCmnUI_UIItemContainerWnd::SelectCustomizeItemAtPoint(CPoint point) {
    _ICmnUI_UIItem* item = ItemFromPoint(point, false);
    if (!item) return false;
    SetFocus();
    return SelectCustomizeItem(item->GetItemBundle());
}

// Returns true if the press is used up here, and false if the item should still receive it. A
// press on a resize edge starts resizing; one elsewhere on the item starts a drag and selects the
// item.
bool WCmnUI_UIItemContainerWnd::HandleCustomizePress(_ICmnUI_UIItem& item, CPoint point) {
    bool fromLeftEdge = false;
    if (!IsOnResizeEdge(point, fromLeftEdge)) {
        if (IsLayoutContainer()) return false;
        CPoint onScreen = point;
        ClientToScreen(&onScreen);
        if (WDragMgr* drag = DragMgrOf(GetFrameWrkMgr()))
            drag->BeginToolbarDrag(*this, item, onScreen, GetFrameWrkMgr());
        SelectCustomizeItemAtPoint(point);
        // Without Alt, a button that opens a bar receives the press, so that the items of that bar can be
        // customized, too.
        const bool withAlt = IsDown(VK_MENU);
        return withAlt || !item.GetItemBundle()->GetPrimaryItemProperties().HasFlyoutBarRef();
    }
    // Tracking finds its item through the selection, so without one there is nothing to resize.
    // The press is used up all the same.
    if (!SelectCustomizeItemAtPoint(point)) return true;
    // Carries out pending repaints before the first frame is drawn. A window that painted over the
    // XOR frame later would make the second drawing leave traces instead of removing it.
    MSG message;
    while (PeekMessageW(&message, nullptr, WM_PAINT, WM_PAINT, PM_REMOVE)) DispatchMessageW(&message);
    Framework::SetCursor(IDC_SIZEWE, GetSafeHwnd());
    // Converted to screen coordinates, because the frame is drawn on the desktop and the loop
    // compares it with the mouse position in MSG::pt, which is also relative to the screen.
    resizeRect = item.GetLayoutRect();
    ClientToScreen(&resizeRect);
    resizing = true;
    ResizeItemTrack(fromLeftEdge);
    return true;
}

// Resizing an item by dragging its edge

bool WCmnUI_UIItemContainerWnd::IsOnResizeEdge(CPoint point, bool& fromLeftEdge) {
    if (!IsDown(VK_MENU) || IsLayoutContainer()) return false;
    _ICmnUI_UIItem* item = ItemFromPoint(point, false);
    if (!item || !item->IsSizeable()) return false;
    const CRect rect = item->GetLayoutRect();
    // The left edge wins where the two zones meet: in an item from 100 to 106, a press at 103 lies
    // in both and counts as left. Only x is compared, since ItemFromPoint has already matched the
    // item.
    fromLeftEdge = point.x >= rect.left && point.x <= rect.left + resizeEdge;
    return fromLeftEdge || (point.x >= rect.right - resizeEdge && point.x <= rect.right);
}

// XOR: drawing the frame a second time removes it.
void WCmnUI_UIItemContainerWnd::DrawResizeFrame() {
    CWnd* const desktop = GetDesktopWindow();
    // Without DCX_LOCKWINDOWUPDATE, nothing would be drawn over the window that PaintingPause has
    // locked.
    CDC* const screen = desktop->GetDCEx(nullptr, DCX_LOCKWINDOWUPDATE);
    if (!screen) return;
    CRect frame = resizeRect;
    // Three nested one-pixel rectangles make a thick frame. A rectangle 4 pixels wide gets only
    // two, because it is empty after the second deflation.
    for (int i = 0; i < 3 && !frame.IsRectEmpty(); ++i) {
        screen->DrawFocusRect(&frame);
        frame.DeflateRect(1, 1);
    }
    desktop->ReleaseDC(screen);
}

// Returns whether to apply the new length.
bool WCmnUI_UIItemContainerWnd::RunResizeLoop(bool fromLeftEdge) {
    const Alive alive(this);
    MSG message;
    // Dispatched messages can destroy the container or take the capture away. Either one ends the
    // loop without applying a length.
    while (alive && GetCapture() == this) {
        if (!GetMessageW(&message, nullptr, 0, 0)) {
            // Posts WM_QUIT again, since this loop has taken it from the queue and the outer
            // message loop needs it to end.
            AfxPostQuitMessage(static_cast<int>(message.wParam));
            return false;
        }
        switch (message.message) {
            case WM_MOUSEMOVE: {
                _ICmnUI_UIItem* item = GetSelectedItem();
                if (!item) return false;
                const int minimum = static_cast<int>(item->GetMinItemLen());
                // Erases the frame at its old position, so this must come before resizeRect
                // changes.
                DrawResizeFrame();
                // The opposite edge stays fixed and the minimum length limits the moving one. With
                // a minimum of 30 and a frame from 100 to 180, dragging the left edge to 170 stops
                // at 150, and dragging the right edge to 110 stops at 130.
                if (fromLeftEdge)
                    resizeRect.left = std::min<LONG>(message.pt.x, resizeRect.right - minimum);
                else
                    resizeRect.right = std::max<LONG>(message.pt.x, resizeRect.left + minimum);
                DrawResizeFrame();
                break;
            }
            case WM_KEYDOWN:
            case WM_SYSKEYDOWN:
                if (message.wParam == VK_ESCAPE) return false;
                break;
            // Keys are swallowed, so that typing during the drag does not reach any window.
            case WM_KEYUP:
            case WM_CHAR:
            case WM_SYSKEYUP:
                break;
            // Pressing either button during the drag cancels it, while releasing either one
            // applies the length.
            case WM_LBUTTONDOWN:
            case WM_RBUTTONDOWN:
                return false;
            case WM_LBUTTONUP:
            case WM_RBUTTONUP:
                return true;
            default:
                DispatchMessageW(&message);
        }
    }
    return false;
}

void WCmnUI_UIItemContainerWnd::ResizeItemTrack(bool fromLeftEdge) {
    // SetCapture is called only if no window has the capture yet, and its success is checked,
    // because the loop runs only as long as this window holds it.
    if (GetCapture() || (SetCapture(), GetCapture() != this)) {
        resizing = false;
        return;
    }
    const Alive alive(this);
    bool isCommitted = false;
    {
        // The block ends the pause before the new length is applied, so the window can paint the
        // result. Both drawings of the frame must stay inside it.
        const PaintingPause pause(GetTopLevelParent());
        DrawResizeFrame();
        isCommitted = RunResizeLoop(fromLeftEdge);
        // After destruction no member may be touched, not even to erase the frame. The pause still
        // ends here through its destructor.
        if (!alive) return;
        DrawResizeFrame();
    }
    EndItemResize();
    WDragMgr* const drag = DragMgrOf(GetFrameWrkMgr());
    // A cancelled drag gives null here and skips the change of length. The item is looked up
    // again, since it may have gone during the loop.
    if (_ICmnUI_UIItem* const item = isCommitted ? GetSelectedItem() : nullptr) {
        // SetLength saves the length only in customize mode, or while the user drags with Alt. The mouse
        // button is released by now, so the mode is switched on for the call.
        const bool former = drag && drag->IsCustomizeMode();
        if (drag) drag->SetCustomizeMode(true);
        item->SetLength(item->GetLengthForWidth(resizeRect.Width()));
        if (drag) drag->SetCustomizeMode(former);
        InvalidateContainerLayout();
        Invalidate();
    }
    if (drag) drag->ReturnFocusFromBar(GetFrameWrkMgr());
}

void WCmnUI_UIItemContainerWnd::EndItemResize() {
    resizing = false;
    if (_ICmnUI_UIItem* item = GetSelectedItem()) item->InvalidateItem(1);
    // The loop may have ended because another window took the capture, which must then keep it.
    if (GetCapture() == this) TmsReleaseCapture();
}

// Drops

bool WCmnUI_UIItemContainerWnd::ShowInsertionMarker(CPoint point) {
    // If the flyouts of the items open to the right, the items are one below the other. IsHorizontalLayout()
    // cannot be used to find this out, because it is also true for menus.
    const CoordinateSystem& system = CoordinateSystem::Get(ContainerDoesKeyShowFlyout(VK_RIGHT) ? 7 : 0);
    const bool isTransposed = system.IsTransposed();
    // From here on, one set of calculations serves both directions. The point (40, 12) gives along
    // 40 and across 12 in a row, but along 12 and across 40 in a column.
    const int along = isTransposed ? point.y : point.x, across = isTransposed ? point.x : point.y;
    CRect client;
    GetClientRect(&client);

    _ICmnUI_UIItem* target = nullptr;
    bool after = false, isHit = false;
    // Signed distance from the middle of the nearest item so far. The start value exceeds real
    // distances, so the first item in the row replaces it.
    int best = 32767;
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (!item->IsItemVisible() || !item->GetItemBundle() || item->GetItemBundle()->IsTemporary())
            continue;
        CRect cell = item->GetLayoutRect(), row = client;
        // Probing 2 pixels inside the cell still finds its row if the cell begins slightly before
        // it. Without a match, the whole client area serves as the row.
        const CPoint corner(cell.left + 2, cell.top + 2);
        const auto stored =
            std::ranges::find_if(itemRects, [&](const CRect& rect) { return rect.PtInRect(corner); });
        if (stored != itemRects.end()) row = *stored;
        const auto cellEdges = DockSideAccessors::ForSide(system, cell),
                   rowEdges = DockSideAccessors::ForSide(system, row);
        // Stretches the cell across its whole row, so that a point above or below a small item
        // still counts as beside it.
        cellEdges.startAcross = rowEdges.startAcross;
        cellEdges.endAcross = rowEdges.endAcross;

        const bool isInRow = across >= cellEdges.startAcross && across <= cellEdges.endAcross;
        // Negative before the middle of the item, else zero or positive. For a cell from 100 to
        // 140, a point at 125 gives 5 and inserts after it; one at 110 gives -10 and inserts
        // before it.
        const int offset = along - cellEdges.Along() / 2 - cellEdges.startAlong;
        if (isInRow && along >= cellEdges.startAlong && along <= cellEdges.endAlong) {
            target = item;
            after = offset >= 0;
            isHit = true;
            break;
        }
        if (isInRow && std::abs(offset) < std::abs(best)) {
            best = offset;
            target = item;
        }
    }
    // In a gap, the side follows from the sign. With items at 0 to 20 and 60 to 80, a point at 30
    // has offsets 20 and -40, so the marker goes after the first item.
    if (!isHit) after = target && best > 0;
    if (target && selection.container == this && target->GetItemBundle() == selection.bundle) {
        WCmnUI_CustMarker::Delete();
        return false;  // a drop here would not move the selected item
    }

    CRect row = client, bar = target ? target->GetLayoutRect() : CRect();
    const auto atHeight = std::ranges::find_if(
        itemRects, [&](const CRect& r) { return point.y >= r.top && point.y <= r.bottom; });
    if (atHeight != itemRects.end()) row = *atHeight;
    // The accessors write through to the rectangles, so the assignments below reshape `bar`
    // itself. An item ending at 140 gets a marker from 139 to 141 that extends 2 pixels beyond the
    // row at both ends.
    const auto edges = DockSideAccessors::ForSide(system, bar),
               rowEdges = DockSideAccessors::ForSide(system, row);
    const LONG at = after ? edges.endAlong : edges.startAlong;
    edges.startAlong = at - 1;
    edges.endAlong = at + 1;
    edges.startAcross = rowEdges.startAcross - 2;
    edges.endAcross = rowEdges.endAcross + 2;
    ClientToScreen(&bar);

    WCmnUI_CustMarker& marker = WCmnUI_CustMarker::Ensure(*this);
    _ICmnUI_ModeData* list = containerData ? containerData->GetCurrentModeData() : nullptr;
    // HandleDrop reads this index later. Inserting after the item at index 2 gives 3; without a
    // target item or mode data it is -1.
    marker.insertIndex = target && list ? list->IndexOfBundle(target->GetItemBundle()) + after : -1;
    marker.ShowAt(bar);
    return true;
}

unsigned long WCmnUI_UIItemContainerWnd::HandleDrop(TmsClip::DataPtr data, unsigned long effect,
                                                    CPoint point) {
    const Alive alive(this);
    unsigned long result = effect;
    if (data.Has(TmsClip::formats::Drovak())) {
        if (effect != DROPEFFECT_COPY && effect != DROPEFFECT_MOVE && effect != DROPEFFECT_ITEM_REFUSED)
            return 0;
        // The position comes from the last marker shown, not from `point`, so it must be read
        // before the marker is deleted below.
        const WCmnUI_CustMarker* marker = WCmnUI_CustMarker::Get();
        WDragMgr* drag = DragMgrOf(GetFrameWrkMgr());
        if (effect != DROPEFFECT_ITEM_REFUSED && marker && drag)
            drag->SetDragTarget(*this, GetCurrentModeGuid(), marker->insertIndex);
        SetFocus();
    } else {
        // Other data go to the item under the pointer, or else to the container in its role as an
        // item. What DragEnd returns becomes the result, or 0 if there is no receiver.
        _ICmnUI_UIItem* item = ItemFromPoint(point, true);
        if (!item) item = AsUIItem();
        result = item ? static_cast<unsigned long>(item->DragEnd(data, effect, point)) : 0;
    }
    WCmnUI_CustMarker::Delete();
    // The drop may have destroyed the container. Deleting the marker does not need this object,
    // but the notification does.
    if (alive) NotifyCustomizeChanged();
    return result;
}
