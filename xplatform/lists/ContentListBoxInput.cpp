// The mouse and keys, and the tooltips that the pointer brings up.

#include "items/KeysIfBound.h"
#include "items/SelectedRows.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/ContentListBox.h"
#include "xplatform/lists/NavigableList.h"

#include <algorithm>
#include <climits>

namespace Framework::UI::Experimental {
namespace {

// Makes row text fit to stand inside the markup of a tooltip, so that it appears as typed. One
// pass over the characters is enough, and an ampersand that this function has just written is not
// escaped again.
TmsStringT<wchar_t> EscapeMarkup(const TmsStringT<wchar_t>& text) {
    std::wstring escaped;
    for (const wchar_t character : std::wstring_view(text.c_str())) {
        if (character == L'&')
            escaped += L"&amp;";
        else if (character == L'<')
            escaped += L"&lt;";
        else if (character == L'>')
            escaped += L"&gt;";
        else
            escaped += character;
    }
    return escaped.c_str();
}

}  // namespace

// Mouse

void WContentListBox::FireNavigableItemEvent(Row row, ListData::Event event, ListData::Item item) {
    // The event carries the index of the item, but the focus is kept by the number among the shown
    // rows. In a tree the two may differ, so the index is converted here and passed on unchanged
    // to the base.
    SetFocusRow(IndexToRow(row));
    Base::FireNavigableItemEvent(row, event, std::move(item));
}

// The node names the row by key and by index. The cast turns noRow into -1, and an index above
// INT_MAX is stored as INT_MAX.
WXmlNode WContentListBox::MakeSelection(const Str& key, Index index) {
    const WXmlNode node = MakeKeyNode(key);
    node.Attribute(L"@index").SetInt(ClampToInt(static_cast<long long>(index)));
    return node;
}

// While an editor is open, its row must stay selected even if the source selects another one. The
// row is looked up by key, because its index may have changed since the editor opened.
void WContentListBox::OnCurrentSelectionChanged() {
    const int item = editorDialog.IsEmpty() ? -1 : KeyToRow(editedKey);
    const Alive alive = GetWeakThis();
    if (item >= 0)
        ::KeepEditedRowSelected(currentSelection, MakeSelection(editedKey, static_cast<Index>(item)));
    if (alive) InvalidateItem(true);
}

bool WContentListBox::SelectRow(Index index) {
    SetFocusRow(IndexToRow(index));
    // The row may have moved or gone since it was painted. The index written to the source is
    // therefore the one found here, not the one passed in.
    const Index presentIndex = FindPaintedRow(index);
    if (presentIndex == noRow) return false;
    const WXmlNode node = MakeSelection(IndexToKey(index), presentIndex);
    const Alive alive = GetWeakThis();
    currentSelection.Tracker().Suspend(false);
    // The write can run code of the source that destroys this control, so no member may be used
    // after it until `alive` has been tested.
    currentSelection.WriteAtOnce(node);
    if (!alive) return false;
    currentSelection.Tracker().Suspend(true);
    InvalidateItem(false);
    return true;
}

bool WContentListBox::ActivateRow(Index index) {
    const Alive alive = GetWeakThis();
    if (!SelectRow(index)) return false;
    // Fired after the selection is written, so that a handler already finds this row selected.
    onItemActivate.Fire();
    return static_cast<bool>(alive);
}

void WContentListBox::OnButtonDown(const MouseEvent& event) {
    const Index index = RowFromY(event.y);
    if (index == noRow) return;
    const Alive alive = GetWeakThis();
    ActivateRow(index);
    // Looked up only after the activation, which may have destroyed the control or changed the
    // entries.
    WNavigableListEntryBase* const entry = alive && navigableList ? navigableList->GetEntry(index) : nullptr;
    if (entry) entry->OnItemLButtonDown(0, CPoint());
}

void WContentListBox::OnMouseMove(const MouseEvent& event) {
    const Index index = RowFromY(event.y);
    // The first move only records its row. Otherwise it would count as a change of row and send a
    // leave event.
    if (lastMouseRow == noRow) lastMouseRow = index;
    const Alive alive = GetWeakThis();
    if (!event.buttonState) marks.pressed = -1;
    // `marks.pressed` is a number among the shown rows, while OnBeginDrag takes the index of an
    // item. Hence the two conversions below.
    const bool isDrag = Glazier::IsDrag(pressPoint, CPoint(event.x, event.y)) && AllowsDrag();
    // If the pointer has already left the pressed row, the drag begins here. Otherwise the pressed part of
    // the row, such as its caption, begins the drag.
    if (marks.pressed >= 0 && isDrag && IndexToRow(index) != marks.pressed)
        return OnBeginDrag(ClampToInt(static_cast<long long>(RowToIndex(marks.pressed))));
    if (lastMouseRow != index) {
        // Must be stored before the move is repeated below. When the repeated move arrives here,
        // it finds the same row and goes on to SetHotRow instead of repeating itself again.
        lastMouseRow = index;
        if (std::exchange(isTooltipShown, false)) HideTooltip();
        SendLeaveToParts(event.pointerType);
        // The leave event has reached all parts, even the one that is under the pointer now. Repeats the
        // move, so that this part and its row become hot.
        EventResult result;
        if (alive) mixinHost->RootEventHandlers().onMouseMove(event, result);
        return;
    }
    SetHotRow(index);
    // Not reached when the row changes, so the leave event sent then still carries the last point
    // in the old row.
    if (alive) lastMousePoint = CPoint(event.x, event.y);
}

void WContentListBox::SendLeaveToParts(int pointerType) {
    MouseEvent leave;
    leave.pointerType = pointerType;
    leave.x = lastMousePoint.x, leave.y = lastMousePoint.y;
    EventResult result;
    mixinHost->RootEventHandlers().onMouseLeave(leave, result);
}

void WContentListBox::SetHotRow(Index index) {
    if (index == hotRow) return;
    hotRow = index;
    StartHotTimer();
    const Alive alive = GetWeakThis();
    if (index != noRow && navigableList) {
        // In a composite list the entry may not exist yet, so it is created before the lookup.
        if (navigableList->IsComposite()) navigableList->EnsureEntry(index, *this);
        WNavigableListEntryBase* const entry =
            alive && navigableList ? navigableList->GetEntry(index) : nullptr;
        if (entry) entry->OnItemPianoModeMouseEnter(0, CPoint());
    }
    if (alive) InvalidateItem(true);
}

void WContentListBox::OnWheel(const MouseEvent& event) {
    int turn = event.wheelY;
    // With a two-way binding the source sees the turn first and may change it. The value read back
    // is used, and 0 means that the list does not scroll.
    if (scroll.GetBindType() == TwoWay) {
        const Alive alive = GetWeakThis();
        scroll.WriteAtOnce(turn);
        if (!alive) return;
        scroll.Notify();
        scroll.Update(false);
        if (!alive) return;
        turn = scroll;
    }
    if (!element || !element->HasScrollBar(vertical) || !turn) return;
    // Multiplies before dividing, so that small turns are not lost: with speed 3 and rows of 20
    // pixels, a turn of 120 gives 60 pixels and a turn of 40 gives 20. The wide type prevents an
    // overflow, and a positive turn lowers the scroll position.
    const int step = ClampToInt(static_cast<long long>(scrollSpeed) * GetScaledIconSize() * turn / 120);
    const long long position = static_cast<long long>(element->GetScrollPos(vertical)) - step;
    element->SetScrollPos(vertical,
                          static_cast<int>(std::clamp<long long>(position, element->GetScrollMin(vertical),
                                                                 element->GetScrollMax(vertical))));
    const Alive alive = GetWeakThis();
    SendLeaveToParts(event.pointerType);  // another row may be under the pointer now
    if (alive) SetHotRow(RowFromY(event.y));
}

// Reporting the row under the pointer as "hotTrackItem"

void WContentListBox::StartHotTimer() {
    // A negative interval switches the reports off, as does a one-time binding.
    if (hotTrackItem.GetBindType() != OneTime && hotTrackInterval >= 0)
        hotTimer.Start(static_cast<unsigned>(hotTrackInterval));
}

void WContentListBox::OnHotTimer() {
    hotTimer.Stop();
    const Alive alive = GetWeakThis();
    // Leaving the rows is not reported. `reportedHotRow` then keeps its value, so a return to the
    // same row is not reported again either.
    if (hotRow != noRow && hotRow != reportedHotRow) {
        reportedHotRow = hotRow;
        hotTrackItem.WriteState(CopyRowNode(GetItemNode(hotRow), hotRow));
    }
    if (alive) StartHotTimer();
}

// Keys

void WContentListBox::OnKeyEvent(const KeyEvent& event) {
    constexpr int pressed = 1;
    StartHotTimer();
    // A bound "onKey" receives key events of every type and replaces the built-in movement
    // completely.
    if (onKey.GetEventBind()->IsBound()) return onKey.FireAs<void(KeyEvent)>(event);
    if (event.type == pressed) MoveBy(GetRowStep(event.key));
}

// How many rows the key moves by. Used only if "onKey" is not bound.
int WContentListBox::GetRowStep(unsigned key) const {
    // A page is one row less than fits, so that one row of the old page stays in view: 200 pixels
    // with rows of 20 give 9. It is at least 1, so that the paging keys still move in a very low
    // list.
    const int page = rowHeight > 0 ? std::max(GetVisibleRect().Height() / rowHeight - 1, 1) : 1;
    switch (key) {
        case VK_UP:
            return -1;
        case VK_DOWN:
            return 1;
        case VK_PRIOR:
            return -page;
        case VK_NEXT:
            return page;
        case VK_HOME:
            // Deliberately too far from most rows; MoveBy limits the result to the first or last
            // row.
            return -rowCount;
        case VK_END:
            return rowCount;
        default:
            return 0;
    }
}

void WContentListBox::MoveBy(int step) {
    // Without rows the upper limit below would be -1, under the lower limit 0, which std::clamp
    // does not permit.
    if (!step || !rowCount) return;
    // Counts in shown rows, so items hidden in a tree are skipped. With 50 rows, a step of 9 from
    // row 48 gives 57, which is limited to 49.
    const int row = std::clamp(marks.Start(step < 0) + step, 0, rowCount - 1);
    const Alive alive = GetWeakThis();
    SelectRow(RowToIndex(row));
    if (alive) ScrollTo(GetRowRect(row));
}

bool WContentListBox::WantsKey(unsigned key) {
    const int forRows = KeysIfBound(onKey, Keys_OfRows | Keys_Insert | Keys_Delete | Keys_F2 | Keys_F4);
    // Arrows and paging keys are claimed only if there are rows to move through. The handler of
    // "wantKey" gets this answer by reference and may overrule it.
    bool answer = UsesKey(forRows | (rowCount ? Keys_Arrows | Keys_Paging : 0), key);
    using Method = BindingHelpers::IInvokable<void(unsigned, bool&)>;
    // Called directly, even if the event is bound with a delay, because the result is needed now.
    if (auto* const method = dynamic_cast<Method*>(wantKey.GetEventBind()->GetInvokable()))
        method->Invoke(key, answer);
    return answer;
}

// Tooltips

void WContentListBox::OnShowTooltip(int row, const ListData::Item& part, CPoint point, const CRect& rect) {
    if (!CMNUIIsToolTipsEnabled() || !element) return;
    const auto index = static_cast<Index>(row);
    const WXmlNode rowNode = GetItemNode(index);
    if (!rowNode.IsValid() || !element) return;
    const WXmlNode partNode = part.id.IsEmpty()
                                  ? WXmlNode()
                                  : rowNode.GetNode(WXPath::Format(L"container/itemData[@id='%s']", part.id));
    const CPoint screen = element->GetElement()->ClientToScreen(CRect(point, CSize())).TopLeft();
    try {
        // The tooltip of the part comes first; that of the whole row is tried only if the part has
        // none. The flag makes OnMouseMove hide the tooltip when the pointer reaches another row.
        isTooltipShown |= (partNode.IsValid() && ShowRowTooltip(partNode, index, screen, rect)) ||
                          ShowRowTooltip(rowNode, index, screen, rect);
    } catch (...) {  // the tooltip is not shown
        TmsPlatform::LogCaught();
    }
}

// Tries the node's own tooltip, then the text that is cut off, then the texts of a resource.
// Returns false if none of them yields anything, so that the caller can try another node.
bool WContentListBox::ShowRowTooltip(const WXmlNode& node, Index index, CPoint screen, const CRect& rect) {
    if (const Str own = node.Attribute(L"@tooltip").GetString(); !own.IsEmpty()) {
        const TooltipParts parts = ParseTooltip(own);
        if (!parts.guid.IsEmpty()) {
            ShowTooltip(parts.guid, screen, rect);
            return true;
        }
        if (!parts.header.IsEmpty() || !parts.body.IsEmpty()) {
            ShowTooltip(parts.header, parts.body, screen, rect);
            return true;
        }
    }
    // If the text is cut off, the tooltip shows all of it.
    const WNavigableListEntryBase* const entry = navigableList ? navigableList->GetEntry(index) : nullptr;
    const Str text = node.Attribute(L"@text").GetString();
    // Text that needs 240 pixels but has only 180 is shown in full. It is escaped, because the
    // tooltip takes markup.
    if (entry && !text.IsEmpty() && entry->GetContentExtent().cx > entry->GetContentRect().Width()) {
        ShowTooltip(Str(), Str::Format(L"<p style='white-space:pre'>%s</p>", EscapeMarkup(text)), screen,
                    rect);
        return true;
    }

    Str id = node.Attribute(L"@guid").GetString();
    const bool isChecked = node.Attribute(L"@check").GetBool();
    const Str resource = node.Attribute(isChecked ? L"@checkedResource" : L"@uncheckedResource").GetString();
    // The resource for the checked or unchecked state takes precedence over "guid", so a toggle
    // can explain each state differently.
    if (!resource.IsEmpty()) id = resource;
    if (id.IsEmpty()) return false;
    const Str header = Resources::GetTooltipHeader(id);
    Str body = Resources::GetTooltipBody(id);
    if (body.IsEmpty()) {
        body = Resources::GetCaption(id);
        // Removes the mark of the access key, but only at the start: "&Open" becomes "Open".
        if (body.BeginsWith(L"&")) body = body.Mid(1);
    }
    // Added before the test for empty texts, so a suffix alone is enough to show a tooltip.
    body += node.Attribute(L"@tooltipSuffix").GetString();
    if (header.IsEmpty() && body.IsEmpty()) return false;
    ShowTooltip(header, body, screen, rect);
    return true;
}

}  // namespace Framework::UI::Experimental
