// Selection, mouse, keyboard and drops of the wrapping grid.

#include "controls/grids/WrappingGrid.h"
#include "items/AfterUse.h"
#include "items/PaletteCells.h"
#include "items/SelectedRows.h"
#include "platform/comctl/list-rules.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/resources.h"
#include "platform/tmsctl/tooltips.h"
#include "uiconfig/XmlContainer.h"

using Str = TmsStringT<wchar_t>;

// Messages

BOOL WrappingGrid::PreTranslateMessage(MSG* message) {
    // The mixins see each message first. What they handle ends here, so a Delete key that they
    // take never reaches the code below.
    if (mixins.PreTranslateMessage(message)) return TRUE;
    // Delete counts only if the key goes to the grid window itself, not to a child window, and if
    // something is bound to onDeleteItem. Otherwise CWnd treats it like any other key.
    const bool isDelete = message->message == WM_KEYDOWN && message->wParam == VK_DELETE &&
                          message->hwnd == m_hWnd && onDeleteItem.GetEventBind()->IsBound();
    if (!isDelete) return CWnd::PreTranslateMessage(message);
    const auto hasCell = [this](const WXmlNode& node) {
        return FindCell(node.Attribute(L"@guid").GetString()) != nullptr;
    };
    // The event fires only if DeselectHiddenCells, which gets the test for an existing cell,
    // returns true. The key is consumed either way.
    if (DeselectHiddenCells(selectedItems, hasCell)) onDeleteItem.Fire();
    return TRUE;
}

LRESULT WrappingGrid::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // The default handling goes in as a callback, so the mixins decide when CWnd gets the message.
    // The lambda refers to the parameters of this call and must not be kept after it.
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CWnd::WindowProc(message, wParam, lParam); });
}

const AFX_MSGMAP* WrappingGrid::GetMessageMap() const {
    using Self = WrappingGrid;
    // The map is static because the caller receives a pointer to it that must stay valid after the
    // return. It is built once, on the first call, and all grids share it.
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_PAINT, &Self::OnPaint>(),
                                    On<WM_NCPAINT, &Self::OnNcPaint>(),
                                    On<WM_NCCALCSIZE, &Self::OnNcCalcSize>(),
                                    On<WM_SIZE, &Self::OnSize>(),
                                    On<WM_SETFOCUS, &Self::OnFocusChanged>(),
                                    On<WM_KILLFOCUS, &Self::OnFocusChanged>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_RBUTTONDOWN, &Self::OnRButtonDown>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_CAPTURECHANGED, &Self::OnCaptureChanged>(),
                                    On<Glazier::WM_POINTERLEFT, &Self::OnPointerLeft>(),
                                });
    return &map;
}

// The selection is a copy of the selected entries. The last one is where a selection with Shift begins.

WXmlNode WrappingGrid::GetLastSelected() const {
    const WXmlNodeList chosen = GetSelected();
    return chosen.Count() ? chosen[chosen.Count() - 1] : WXmlNode();
}

// Accepts a container or a single itemData node, because the path includes the node itself.
// lastChosen is set before the updates, so code that runs during them finds the new guid. Each
// update may destroy the grid, so `alive` is checked before members are touched again.
void WrappingGrid::SetSelection(const WXmlNode& selection) {
    const Alive alive(this);
    const WXmlNodeList chosen = selection.GetNodes(L"descendant-or-self::itemData");
    lastChosen = chosen.Count() ? chosen[chosen.Count() - 1].Attribute(L"@guid").GetString() : Str();
    selectedItems = selection;
    if (alive) selectedItems.Update(true);
    if (alive) selectionAnchor.Update(true);
}

// An empty container replaces the selection, not an invalid node. It takes the same way through
// SetSelection, which also empties lastChosen.
void WrappingGrid::ClearSelection() { SetSelection(items->GetOwnerDocument().CreateNode(L"container")); }

static void MoveToSelectionEnd(XmlContainer& selection, const WXmlNode& item) {
    // The copy is made before the pruning, because `item` may be the very node that is removed.
    // Moving a in a selection a, b, c gives b, c, a, which makes a the last selected entry.
    const WXmlNode copy = item.Clone(true);
    selection.FindItem(item.Attribute(L"@guid").GetString()).GetNode().Prune();
    selection.GetNode().Graft(copy);
}

// Returns what is selected after a press on the cell. nullopt: the data does not contain the section of the
// cell any more.
std::optional<WXmlNode> WrappingGrid::SelectionAfterPress(const Cell& cell, bool control, bool shift) {
    // The anchor is the place of the last selected entry. If this entry has no cell now, the
    // anchor is a default Place, and a press with Shift then acts like a plain press.
    const WXmlNode last = GetLastSelected();
    const Cell* const lastCell = FindCell(last.Attribute(L"@guid").GetString());
    const Place anchor = lastCell ? lastCell->place : Place();
    XmlContainer selection(PaletteHelpers::CopySelection(selectedItems, items));

    if (control) {
        // In a split grid, a selection cannot mix section 0 with the others. With the anchor in
        // section 0, a press with Control in section 2 first empties the selection. Between
        // sections 1 and 2 nothing is dropped.
        const bool isInOtherPart =
            splittingEnabled && anchor.IsValid() && (anchor.section == 0) != (cell.place.section == 0);
        if (isInOtherPart) selection.RemoveAllChildren();
        // Control toggles the cell. A newly added cell goes to the end and so becomes the anchor
        // for the next press with Shift.
        if (const XmlItem chosen = selection.FindItem(cell.guid); chosen.IsValid())
            chosen.GetNode().Prune();
        else
            selection.GetNode().Graft(cell.node.Clone(true));
    } else if (shift && anchor.IsValid()) {
        // A range cannot cross sections, so such a press leaves the selection as it was.
        if (anchor.section != cell.place.section) return selection.GetNode();
        const WXmlNodeList sections = items->GetNodes(L"./container");
        if (static_cast<size_t>(anchor.section) >= sections.Count()) return std::nullopt;
        const WXmlNodeList entries = sections[static_cast<size_t>(anchor.section)].GetNodes(L"./itemData");
        // The range may run either way: an anchor at 5 and a press at 2 give 2 to 5.
        const auto [from, to] = std::minmax(anchor.item, cell.place.item);
        const WXmlNode former = last.Clone(true);
        selection.RemoveAllChildren();
        // Entries without a guid are skipped. The check against the count matters because the data
        // may have become shorter since the cells were laid out.
        for (auto i = static_cast<size_t>(from); i <= static_cast<size_t>(to) && i < entries.Count(); ++i)
            if (!entries[i].Attribute(L"@guid").GetString().IsEmpty())
                selection.GetNode().Graft(entries[i].Clone(true));
        // The anchor must stay last, or the next press with Shift would start elsewhere. With the
        // anchor at 2 and a press at 4, the order 2, 3, 4 becomes 3, 4, 2.
        MoveToSelectionEnd(selection, former);
    } else if (selection.FindItem(cell.guid).IsValid()) {
        // The other cells stay selected until the release, because a drag takes all selected cells.
        isClickPending = GetSelected().Count() > 1;
        // The pressed cell becomes the last one, and ReleasePress keeps just this one if the press
        // turns out to be a click.
        MoveToSelectionEnd(selection, cell.node);
    } else {
        selection.RemoveAllChildren();
        selection.GetNode().Graft(cell.node.Clone(true));
    }
    return selection.GetNode();
}

// The mouse

void WrappingGrid::BeginPress(CPoint point) {
    EndPress();
    isDragging = false;
    // The point is kept in the coordinates of the contents. Later points must pass through
    // ToContents before they are compared with it.
    pressPoint = ToContents(point);
    SetCapture();
    SetToolTip(Str());
}

void WrappingGrid::OnLButtonDown(UINT flags, CPoint point) {
    const Alive alive(this);
    BeginPress(point);
    const Cell* const hit = CellUnder(pressPoint);
    // OnLButtonDblClk compares this guid with the cell under the second press.
    pressedGuid = hit ? hit->guid : Str();
    if (!hit) return ClearSelection();

    const Cell cell = *hit;  // a copy: reporting the click may change the cells
    onLeftClick.WriteAtOnce(cell.node.Clone(true));
    if (!alive) return;
    // A cell without a guid or an image still reports its click, but it cannot be selected or
    // dragged.
    if (cell.guid.IsEmpty() || cell.image.IsEmpty()) return ClearSelection();
    if (!selectedItems->IsValid()) return;
    const auto selection = SelectionAfterPress(cell, flags & MK_CONTROL, flags & MK_SHIFT);
    if (!selection) return;
    // A handler of onLeftClick may have taken the capture away, for example with a message box.
    // Then the press is over and no drag may start. This is set before SetSelection, which may
    // destroy the grid.
    canStartDrag = GetCapture() == this;
    SetSelection(*selection);
}

void WrappingGrid::OnLButtonUp(UINT, CPoint point) {
    const Alive alive(this);
    const CPoint at = ToContents(point);
    // A release on another cell beyond the drag distance is not a click, so several selected cells
    // stay selected. This must come before ReleasePress, which reads the flag.
    if (Glazier::IsDrag(pressPoint, at) && CellUnder(at) != CellUnder(pressPoint)) isClickPending = false;
    ReleasePress();
    if (alive && GetFocus() == this) ReturnFocusAfterGridUse(*this, onDeleteItem);
}

void WrappingGrid::ReleasePress() {
    // Read before EndPress and before the capture is released, because OnCaptureChanged ends the
    // press too.
    const bool isClick = isClickPending && !isDragging;
    EndPress();
    const Alive alive(this);
    TmsReleaseCapture();
    // With a, b, c selected, a press on b has made the order a, c, b. The release takes b from the
    // end, reports it through onLeftClick once more and leaves only b selected.
    const WXmlNode last = alive && isClick ? GetLastSelected().Clone(true) : WXmlNode();
    if (!last.IsValid()) return;
    XmlContainer selection(PaletteHelpers::CopySelection(selectedItems, items));
    selection.RemoveAllChildren();
    selection.GetNode().Graft(last.Clone(true));
    onLeftClick.WriteAtOnce(last);
    if (alive) SetSelection(selection);
}

// Ends the press, because another window or program may get the release of the button.
void WrappingGrid::OnCaptureChanged(CWnd*) { EndPress(); }

// Windows sends this message in place of the second WM_LBUTTONDOWN, so the handler must also do
// the work of a press.
void WrappingGrid::OnLButtonDblClk(UINT flags, CPoint point) {
    const Cell* const hit = CellUnder(ToContents(point));
    if (!hit) return;
    if (hit->guid != pressedGuid) return OnLButtonDown(flags, point);  // another cell has moved here
    const Cell cell = *hit;  // a copy: writing the selection may change the cells
    const Alive alive(this);
    if (!cell.guid.IsEmpty() && !cell.image.IsEmpty() && selectedItems->IsValid()) {
        const bool isOnlySelected =
            GetSelected().Count() == 1 && GetLastSelected().Attribute(L"@guid").GetString() == cell.guid;
        if (TmsControls::SelectsAgain(isOnlySelected, flags & (MK_CONTROL | MK_SHIFT))) {
            OnLButtonDown(flags, point);
        } else {
            // The selection stays as it is, but the second press can still start a drag.
            BeginPress(point);
            canStartDrag = true;
        }
    }
    if (alive) onDoubleClick.WriteAtOnce(cell.node.Clone(true));
}
// A right press only reports the cell. It changes neither the selection nor a press of the left
// button.
void WrappingGrid::OnRButtonDown(UINT, CPoint point) {
    if (const Cell* const cell = CellUnder(ToContents(point)))
        onRightClick.WriteAtOnce(cell->node.Clone(true));
}

void WrappingGrid::OnMouseMove(UINT flags, CPoint point) {
    const CPoint at = ToContents(point);
    const Cell* const cell = CellUnder(at);
    UpdateToolTip(cell);
    // The button may have been released where the grid did not get the message. Without this, a
    // later move could start a drag with no button down.
    if (!(flags & MK_LBUTTON)) EndPress();
    if (!canStartDrag) {
        onMouseOver.WriteState(cell ? cell->node.Clone(true) : WXmlNode());
        return;
    }
    if (!Glazier::IsDrag(pressPoint, at) || !onBeginDrag.GetEventBind()->IsBound()) return;
    // Both flags are set before the event, because its handler may run the whole drag. One press
    // thus starts at most one drag, and ReleasePress does not take it for a click.
    isDragging = true;
    canStartDrag = false;
    const Alive alive(this);
    onBeginDrag.Fire();
    if (alive && GetFocus() == this) ReturnFocusAfterGridUse(*this, onDeleteItem);
}

LRESULT WrappingGrid::OnPointerLeft(WPARAM, LPARAM) {
    onMouseLeave.Fire();
    return 0;
}

// Sets the tooltip of the cell under the pointer. A visible tooltip with another text is hidden.
void WrappingGrid::UpdateToolTip(const Cell* cell) {
    const Str text =
        cell ? Framework::TextParser::ReplaceSlashes(cell->node.Attribute(L"@tooltip").GetString()) : Str();
    Str former;
    GetToolTipText(former);
    // Moves within one cell end here, so its visible tooltip is not hidden again and again.
    if (text == former) return;
    SetToolTip(text);
    if (WToolTipController::Instance().GetTipWindow()) WToolTipController::Instance().CancelToolTips();
}

// Drops

// Finds the target of a drop at `point`. This is the entry at `point` or, if the cell there is empty, the
// entry directly before this cell.
// In a split grid, a row below the top section may begin with an empty cell. For this empty cell, the target
// is the entry directly after it.
// If there is no entry in these places, the target is the top or bottom section if the grid is split.
// Returns nullopt if nothing can be dropped at `point`.
std::optional<WrappingGrid::DropPlace> WrappingGrid::FindDropPlace(CPoint point, const TmsClip::DataPtr& data,
                                                                   DWORD keyState) const {
    const auto place = [&](Position position, const WXmlNode& target, const wchar_t* text) {
        return DropPlace{position, std::make_shared<Framework::DropData>(data, target, text, keyState)};
    };
    Position position = HitTest(point);
    const Cell* cell = CellAt(position);
    const bool isOnCell = cell;
    const bool isRowStart = splittingEnabled && position.column == 0 && position.row >= 2;
    if (!cell && columns && position.column >= 0 && position.row >= 0) {
        // With five columns, an empty cell in column 2 of row 1 has the index 7 and leads to 6,
        // which is column 1 of row 1. At the start of row 2 in a split grid, 10 leads to 11. The
        // first cell of the grid gives column -1, so CellAt must accept such a position.
        const int index = position.row * columns + position.column + (isRowStart ? 1 : -1);
        position = {index % columns, index / columns};
        cell = CellAt(position);
    }
    if (!cell && splittingEnabled && topSection.PtInRect(point)) return place({}, {}, L"topSection");
    if (!cell && splittingEnabled && bottomSection.PtInRect(point)) return place({}, {}, L"bottomSection");
    if (!cell || cell->guid.IsEmpty()) return std::nullopt;

    const CSize pitch = Pitch();
    const CSize inside = point - CellRect(position).TopLeft();
    // Halves of the pitch decide on a cell: with a pitch of 20, offsets from 10 on are right or
    // lower. For an empty cell, the side is the one facing it: bottomRight of the entry before,
    // bottomLeft of the entry after.
    const bool isRight = isOnCell ? inside.cx >= pitch.cx / 2 : !isRowStart;
    const bool isLower = !isOnCell || inside.cy >= pitch.cy / 2;
    return place(position, cell->node,
                 isLower ? (isRight ? L"bottomRight" : L"bottomLeft") : (isRight ? L"topRight" : L"topLeft"));
}

DWORD WrappingGrid::OnDataEnter(CWnd* target, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    return OnDataOver(target, std::move(data), keyState, point);
}

DWORD WrappingGrid::OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    const auto place = FindDropPlace(ToContents(point), data, keyState);
    if (!place) {
        ClearDropMarker();
        return DROPEFFECT_NONE;
    }
    const Alive alive(this);
    onDragOver.SetAndUpdate(place->record);
    if (!alive) return DROPEFFECT_NONE;
    // The effect is read after the update, because the handlers share this record and can set it.
    // Without an effect, no marker is shown.
    if (place->record->effect)
        PlaceDropMarker(*place);
    else
        ClearDropMarker();
    return place->record->effect;
}

bool WrappingGrid::OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) {
    ClearDropMarker();
    const auto place = FindDropPlace(ToContents(point), data, 0);
    if (!place) return false;
    const Alive alive(this);
    onDrop.WriteAtOnce(place->record);
    if (!alive) return true;
    // After a drop, ReleasePress must only end the press. It must not report a click or reduce the
    // selection.
    isClickPending = false;
    ReleasePress();
    return true;
}

void WrappingGrid::OnDragLeave(CWnd*) {
    ClearDropMarker();
    onDragLeave.Fire();
}

void WrappingGrid::ClearDropMarker() {
    // Drag messages come often, so nothing is repainted if there is no marker.
    if (dropMarker.IsRectEmpty()) return;
    dropMarker = CRect();
    Repaint();
    UpdateWindow();
}

void WrappingGrid::PlaceDropMarker(const DropPlace& place) {
    const Str& text = place.record->position;
    isMarkerUnderCells = text == L"topSection" || text == L"bottomSection";
    if (isMarkerUnderCells) {
        dropMarker = text == L"topSection" ? topSection : bottomSection;
        dropMarker.DeflateRect(1, 1);
    } else {
        const CRect cell = CellRect(place.position);
        const int x = text == L"topRight" || text == L"bottomRight" ? cell.right : cell.left;
        // The bar is four pixels wide and centered on the edge of the cell: an edge at 40 gives 38
        // to 42. Only left or right matters here, not upper or lower.
        dropMarker = CRect(x - 2, cell.top - 1, x + 2, cell.top + 1 + Pitch().cy);
    }
    Repaint();
    UpdateWindow();
}
