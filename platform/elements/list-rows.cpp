/*
 * Turns the tree of an item model into numbered rows and translates between rows, items and leaf
 * numbers. Reload picks one of two ways: a flat model is only counted and its indices are fetched
 * on request, while AddRows walks other models into a vector. Find and FindLeaf build their maps
 * from that vector on first use, so code that changes the rows has to empty both maps as well.
 */
#include "platform/elements/list-rows.h"

namespace Framework::UI::Elements {

void ListRows::SetModel(std::shared_ptr<ITmsItemModel> newModel) {
    model = std::move(newModel);
    Clear();
}

void ListRows::Clear() {
    rows.clear();
    rowsByItem.clear();
    rowsByLeaf.clear();
    // The keys are internal pointers of the model's items, so they go together with the indices.
    // Reload leaves this set alone, which keeps groups collapsed across it.
    collapsedGroups.clear();
    flatCount = 0;
    hasGroups = false;
}

void ListRows::Reload() {
    rows.clear();
    rowsByItem.clear();
    rowsByLeaf.clear();
    flatCount = 0;
    hasGroups = false;
    if (!model) return;
    const Index root = model->GetRoot(), first = model->GetChildIndex(0, root);
    // A valid first child without an internal pointer marks a flat model. Without a first child
    // the model is not flat and yields no rows.
    isFlat = first && first->IsValid() && !first->GetInternalPointer();
    if (isFlat)
        flatCount = model->GetRowCount(root);
    else
        AddRows(root);
}

// Works depth first: if G1 holds a and b, and G2 is collapsed over c, the rows are G1, a, b, G2. A
// group that gets no row itself still has its items added, unless it is collapsed.
void ListRows::AddRows(const Index& parent) {
    for (const Index& index : model->GetChildIndices(parent)) {
        if (!index || !index->IsValid()) continue;
        const bool isGroup = model->HasChildren(index);
        hasGroups |= isGroup;
        if (!isGroup || (showsGroups && GetFlag(index, ITmsItemModel::HasHeader))) {
            rows.push_back({index, isGroup});
        }
        if (isGroup && !IsCollapsed(*index)) AddRows(index);
    }
}

ListRows::Index ListRows::At(int row) const {
    if (row < 0 || row >= GetCount()) return {};
    return isFlat ? model->GetChildIndex(row, model->GetRoot()) : rows[static_cast<size_t>(row)].index;
}

int ListRows::Find(const TmsItemIndex& index) const {
    if (!index.IsValid()) return -1;
    if (isFlat) return index.GetRow() < flatCount ? index.GetRow() : -1;
    if (rowsByItem.empty()) {
        rowsByItem.reserve(rows.size());
        for (size_t row = 0; row < rows.size(); ++row)
            rowsByItem[rows[row].index->GetInternalPointer()] = static_cast<int>(row);
    }
    const auto found = rowsByItem.find(index.GetInternalPointer());
    return found == rowsByItem.end() ? -1 : found->second;
}

int ListRows::LeafOf(const Index& index) const {
    if (!index) return -1;
    if (isFlat) return index->GetRow();
    const TmsUtils::Any leaf = model->GetData(index, 0, ITmsItemModel::LeafIndex);
    const int* const number = leaf.TryGet<int>();
    return number ? *number : -1;
}

// Items in collapsed groups have no row and give -1. If G1 holds leaves 0 and 1 and G2 holds leaf
// 2, and both groups have rows, leaf 2 is at row 4, or at row 2 once G1 is collapsed.
int ListRows::FindLeaf(int leaf) {
    if (isFlat) return leaf < flatCount ? leaf : -1;
    if (rowsByLeaf.empty())
        for (int row = 0; row < GetCount(); ++row)
            if (!IsGroup(row)) rowsByLeaf.emplace(LeafOf(At(row)), row);
    const auto found = rowsByLeaf.find(leaf);
    return found == rowsByLeaf.end() ? -1 : found->second;
}

bool ListRows::SetCollapsed(const TmsItemIndex& group, bool collapse) {
    if (!group.IsValid() || collapse == IsCollapsed(group)) return false;
    if (collapse)
        collapsedGroups.insert(group.GetInternalPointer());
    else
        collapsedGroups.erase(group.GetInternalPointer());
    return true;
}

TmsStringT<wchar_t> ListRows::GetText(const Index& index, int column) const {
    const TmsUtils::Any data = model->GetData(index, column, ITmsItemModel::Text);
    const auto* const text = data.TryGet<TmsStringT<wchar_t>>();
    return text ? *text : TmsStringT<wchar_t>();
}

bool ListRows::GetFlag(const Index& index, ITmsItemModel::Role role) const {
    const TmsUtils::Any data = model->GetData(index, 0, role);
    // A value of another type counts as false, so a group whose HasHeader is not a bool gets no
    // row.
    const bool* const flag = data.TryGet<bool>();
    return flag && *flag;
}

}  // namespace Framework::UI::Elements
