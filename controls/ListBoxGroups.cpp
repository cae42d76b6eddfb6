// Row groups, check boxes, and sorting the rows by text
#include <algorithm>
#include <numeric>

#include "controls/ListBox.h"
#include "platform/windows/desktop.h"
#include "platform/xml/copies.h"

namespace {

// The number of a row's state image is kept in bits 12 to 15 of its state. Image 1 is the empty
// box (1 << 12 = 0x1000), image 2 the ticked one (2 << 12 = 0x2000).
constexpr UINT uncheckedState = 0x1000, checkedState = 0x2000;

// Lower case, because the hash map in OnCheckedItemsChanged compares keys exactly and the same
// GUID may be spelled in either case.
TmsStringT<wchar_t> GuidKey(const WXmlNode& node) {
    TmsStringT<wchar_t> guid = node.Attribute(L"@guid").GetString();
    guid.MakeLower();
    return guid;
}

}  // namespace

// Groups. The bound document gets the GUID of each row's group, as "parentRef" of the row.

void WListBox::MakeGroups() {
    WXmlNodeList nodes;
    // In list view, or without rows, `nodes` stays empty. Then the next call turns grouping off
    // and the function ends before it assigns rows.
    if (mode->view != LVS_LIST && rows.Count())
        items->GetNodes(L"descendant-or-self::itemData[./container]", nodes);
    AskList(LVM_ENABLEGROUPVIEW, nodes.Count() != 0);
    for (size_t i = 0; i < nodes.Count(); ++i) {
        const WXmlNode& node = nodes[i];
        const Str text = GetItemNodeText(node);
        LVGROUP group;
        group.mask = LVGF_HEADER | LVGF_GROUPID;
        group.pszHeader = const_cast<wchar_t*>(text.c_str());
        group.cchHeader = static_cast<int>(text.GetLength());
        group.iGroupId = static_cast<int>(i);
        if (collapsibleGroups) {
            group.mask |= LVGF_STATE;
            group.state = LVGS_COLLAPSIBLE | (node.Attribute(L"@collapsed").GetBool() ? LVGS_COLLAPSED : 0);
        }
        // Must come after the collapse state, because it replaces that state: a group without a
        // header has no button and cannot be collapsed by click.
        if (node.Attribute(L"@noHeader").GetBool()) {
            group.mask = (group.mask & ~LVGF_HEADER) | LVGF_STATE;
            group.state = LVGS_NOHEADER;
        }
        const auto index = static_cast<int>(AskList(LVM_INSERTGROUP, i, reinterpret_cast<LPARAM>(&group)));
        // Leaves the group number on the node, where the loop over the rows below reads it back.
        node.Attribute(L"@listBox-groupid").SetInt(index);
        // Entry i must describe the group with the id i, since the code below and the click
        // handlers use the id as an index. So `groups` has to be empty when this function starts.
        groups.push_back({.node = node});
    }
    if (groups.empty()) return;

    // Consecutive rows mostly share a parent, so the group is looked up only when the parent
    // changes. The comparison uses the direct parent, before the step up from "container".
    WXmlNode lastParent;
    Str groupGuid;
    LVITEMW item;
    item.mask = LVIF_GROUPID;
    for (item.iItem = 0; item.iItem < static_cast<int>(rows.Count()); ++item.iItem) {
        const WXmlNode& node = rows[static_cast<size_t>(item.iItem)];
        WXmlNode parent = node.GetParent();
        if (parent != lastParent) {
            lastParent = parent;
            // The number and the GUID are on the itemData node that owns the container, one level
            // above it.
            if (parent.GetName() == L"container") parent = parent.GetParent();
            item.iGroupId = parent.Attribute(L"@listBox-groupid").GetInt();
            groupGuid = parent.Attribute(L"@guid").GetString();
        }
        // As size_t, a negative id becomes a huge number, so one comparison checks both ends. With
        // three groups, 0 to 2 are kept, while -1 and 3 give 0.
        const size_t group =
            static_cast<size_t>(item.iGroupId) < groups.size() ? static_cast<size_t>(item.iGroupId) : 0;
        // Rows are added in ascending order. ShowCell depends on this, because it finds the group
        // of a row by binary search.
        groups[group].rows.push_back(item.iItem);
        AskList(LVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&item));
        node.Attribute(L"@parentRef").SetString(groupGuid);
    }
}

void WListBox::SetGroupMetrics() {
    LVGROUPMETRICS metrics;
    metrics.mask = LVGMF_BORDERSIZE;
    metrics.Top = static_cast<UINT>(GetLayoutMetrics().ScaleV(23));
    AskList(LVM_SETGROUPMETRICS, 0, reinterpret_cast<LPARAM>(&metrics));
    // The new border height moves the headers, so the parts over the buttons have to be placed
    // again.
    areGroupThingsStale = true;
}

CRect WListBox::GetCollapseButton(int group) const {
    // For this message, `top` is an input that says which rectangle is wanted. The list then
    // overwrites it with the result.
    RECT rect{.top = LVGGR_HEADER};
    if (!AskList(LVM_GETGROUPRECT, static_cast<WPARAM>(group), reinterpret_cast<LPARAM>(&rect))) return {};
    return WGlazier(GetLayoutMetrics()).GetListGroupHeaderRects(rect, {}, true);
}

// Places an invisible part over each collapse button. It notices when the pointer is over the button.
void WListBox::UpdateGroupThings() {
    // This runs on mouse moves, so it asks the list for rectangles only after something has marked
    // them as stale.
    if (!std::exchange(areGroupThingsStale, false)) return;
    const int count = collapsibleGroups ? static_cast<int>(groups.size()) : 0;
    for (int group = 0; group < count; ++group) {
        Glazier::WHotTrackedLikeThing& thing = groupThings.Get(group);
        const CRect rect = GetCollapseButton(group);
        if (thing.GetThingRect() != rect) thing.ThingSetRect(rect, false, false);
    }
    // Removes parts of groups that are gone, or all if groups are not collapsible (count is 0).
    // The walk ends at the first number without a part, so the numbers must have no gaps.
    for (int group = count; groupThings.Find(group); ++group) groupThings.Remove(group);
}

LRESULT WListBox::OnHitTest(WPARAM wParam, LPARAM lParam) {
    constexpr WPARAM extended = static_cast<WPARAM>(-1);
    const LRESULT result = AskList(LVM_HITTEST, wParam, lParam);
    auto& hit = *reinterpret_cast<LVHITTESTINFO*>(lParam);
    if (!(hit.flags & LVHT_EX_GROUP_HEADER)) return result;
    // The list fills in iGroup only for a hit test with -1. A plain test that meets a group header
    // is therefore repeated once in this form, and the second call doesn't recurse again.
    if (wParam != extended) return OnHitTest(extended, lParam);
    if (!collapsibleGroups) return result;
    CRect button = GetCollapseButton(hit.iGroup);
    button.InflateRect(0, 0, 1, 1);  // includes the right and bottom edge
    // Drops the list's own opinion about the button first, so that only the rectangle from
    // GetCollapseButton counts.
    hit.flags &= ~LVHT_EX_GROUP_COLLAPSE;
    if (button.PtInRect(hit.pt)) hit.flags |= LVHT_EX_GROUP_COLLAPSE;
    return result;
}

int WListBox::CollapseButtonAt(CPoint point) const {
    LVHITTESTINFO hit{.pt = point};
    const_cast<WListBox*>(this)->OnHitTest(static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(&hit));
    return hit.flags & LVHT_EX_GROUP_COLLAPSE ? hit.iGroup : -1;
}

// A press on a collapse button is kept from the native list and only remembered. OnLButtonUp does
// the toggling.
void WListBox::OnLButtonDown(UINT flags, CPoint point) {
    DetectTextFieldFocus();
    pressedGroup = CollapseButtonAt(point);
    if (pressedGroup < 0) CListCtrl::OnLButtonDown(flags, point);
}

// Windows sends this message instead of the second press of two quick clicks. Without it, the
// second click on a button would not toggle the group.
void WListBox::OnLButtonDblClk(UINT flags, CPoint point) {
    pressedGroup = CollapseButtonAt(point);
    if (pressedGroup < 0) CListCtrl::OnLButtonDblClk(flags, point);
}

void WListBox::OnLButtonUp(UINT flags, CPoint point) {
    const int index = std::exchange(pressedGroup, -1);
    if (index < 0) return CListCtrl::OnLButtonUp(flags, point);  // the native list got the press, too
    // As with a normal button, releasing the mouse elsewhere cancels the click.
    if (CollapseButtonAt(point) != index) return;
    LVGROUP group;
    group.mask = LVGF_STATE;
    group.stateMask = LVGS_COLLAPSED | LVGS_COLLAPSIBLE;
    const auto number = static_cast<WPARAM>(index);
    if (AskList(LVM_GETGROUPINFO, number, reinterpret_cast<LPARAM>(&group)) < 0) return;
    if (!(group.state & LVGS_COLLAPSIBLE)) return;
    // Flips only the collapsed bit: 8 (collapsible) becomes 9, and 9 becomes 8. stateMask covers
    // both bits, so the collapsible bit must be sent back set.
    group.state ^= LVGS_COLLAPSED;
    AskList(LVM_SETGROUPINFO, number, reinterpret_cast<LPARAM>(&group));
}

LRESULT WListBox::OnGroupChanged(NMLVGROUP*) {
    areGroupThingsStale = true;
    // While the list is being rebuilt, groups change without the user, and writing then would
    // replace the stored state with a half-built one.
    if (collapsibleGroups && !isRebuilding) WriteGroupState();
    return 0;
}

void WListBox::WriteGroupState() {
    WXmlNode state;
    // A node can only be created through the document of a row. Without rows, an empty node is
    // written.
    if (RowCount() && rows.Count()) {
        state = rows[0].GetOwnerDocument().CreateNode(L"state");
        for (size_t i = 0; i < groups.size(); ++i) {
            const WXmlNode container = state.CreateChild(L"container");
            container.Attribute(L"@collapsed").SetBool(AskList(LVM_GETGROUPSTATE, i, LVGS_COLLAPSED) != 0);
            container.Attribute(L"@guid").SetString(groups[i].node.Attribute(L"@guid").GetString());
        }
    }
    groupState.WriteState(state);
}

// Check boxes

// The check box is a square at the left end of a row, or in the top left corner of a cell.
CRect WListBox::GetCheckBox(const CRect& bounds) const {
    if (!showCheckBoxes) return {};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // In report view the square is as high as the row: bounds 20 high give a box of 20 by 20. In
    // other views, a cell can be much higher than its text, so the text height decides.
    const int side =
        IsReport() ? bounds.Height() : metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4);
    return {bounds.TopLeft() + CPoint(extraWidth / 2, 0), CSize(side, side)};
}

void WListBox::OnCheckedItemsChanged() {
    if (!HasWindow() || UsesVirtualRows() || !(GetExtendedStyle() & LVS_EX_CHECKBOXES)) return;
    // Marks the changes below as made by the program, not by the user.
    const UnwrittenChange::ByProgram guard(checkChange);
    // Clears all rows first, so that rows missing from the new list lose their check mark.
    SetRowState(-1, uncheckedState, LVIS_STATEIMAGEMASK);
    const WXmlNodeList checked =
        checkedItems->IsValid() ? checkedItems->GetNodes(L"descendant-or-self::itemData") : WXmlNodeList();
    std::unordered_map<Str, int, StringHash> rowsByGuid;  // the first row of each GUID
    if (checked.Count())
        for (int row = 0; row < RowCount(); ++row) rowsByGuid.try_emplace(GuidKey(NodeOf(row)), row);
    // A GUID without a row is skipped. If several rows share a GUID, only the first gets the check
    // mark.
    for (const WXmlNode& node : checked)
        if (const auto found = rowsByGuid.find(GuidKey(node)); found != rowsByGuid.end())
            SetRowState(found->second, checkedState, LVIS_STATEIMAGEMASK);
}

void WListBox::WriteCheckedItems() {
    if (UsesVirtualRows()) return;
    WXmlNode result;
    WXmlNodeList checked;
    const int count = RowCount();
    for (int row = 0; row < count; ++row)
        if ((RowState(row) & LVIS_STATEIMAGEMASK) != uncheckedState) checked.Add(NodeOf(row));
    // Rows without any check mark give an empty container, whereas a list without rows gives no
    // node at all.
    if (count) result = NodeOf(0).GetOwnerDocument().CreateNode(L"container");
    TmsXml::AppendCopies(result, checked);
    checkedItems.WriteAtOnce(result);
}

// Toggles the check box if the click is in it, or anywhere in a row of a drop list. False: nothing toggled.
bool WListBox::ToggleCheckAt(CPoint point, int row, unsigned hit) {
    CRect bounds;
    // On the state icon, the native list toggles the box itself. Toggling here as well would undo
    // that.
    const bool isHandledByList = (hit & LVHT_NOWHERE) || hit == LVHT_ONITEMSTATEICON;
    if (!showCheckBoxes || isHandledByList || !RowRect(row, bounds) || IsSeparatorRow(row)) return false;
    if (!mode->isDropList && !GetCheckBox(bounds).PtInRect(point)) return false;
    const bool isChecked = (RowState(row) & LVIS_STATEIMAGEMASK) != uncheckedState;
    SetRowState(row, isChecked ? uncheckedState : checkedState, LVIS_STATEIMAGEMASK);
    return true;
}

// Order

void WListBox::SortRows() {
    // Each text is read once up front, not at every comparison. The index is the row's position in
    // `rows`, which is also what rowOrder contains.
    std::vector<Str> texts;
    texts.reserve(rows.Count());
    for (const WXmlNode& node : rows) texts.push_back(GetItemNodeText(node));
    // Rows with equal texts keep their order: for the texts b, a, b, the order 0, 1, 2 becomes 1,
    // 0, 2.
    std::ranges::stable_sort(rowOrder, [&](int a, int b) {
        return texts[static_cast<size_t>(a)].AsView() < texts[static_cast<size_t>(b)].AsView();
    });
}
