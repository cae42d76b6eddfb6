#include "platform/elements/list-rows.h"

namespace Framework::UI::Elements {

void ListRows::SetModel(std::shared_ptr<ITmsItemModel> newModel) {
    model = std::move(newModel);
    Clear();
}

void ListRows::Clear() {
    rows.clear();
    places.clear();
    leafPlaces.clear();
    closed.clear();
    flatCount = 0;
    hasGroups = false;
}

void ListRows::Reload() {
    rows.clear();
    places.clear();
    leafPlaces.clear();
    flatCount = 0;
    hasGroups = false;
    if (!model) return;
    const Index root = model->GetRoot(), first = model->GetChildIndex(0, root);
    isFlat = first && first->IsValid() && !first->GetInternalPointer();
    if (isFlat)
        flatCount = model->GetRowCount(root);
    else
        Add(root);
}

void ListRows::Add(const Index& parent) {
    for (const Index& index : model->GetChildIndices(parent)) {
        if (!index || !index->IsValid()) continue;
        const bool isGroup = model->HasChildren(index);
        hasGroups |= isGroup;
        if (!isGroup || (showsGroups && GetFlag(index, ITmsItemModel::HasHeader))) {
            rows.push_back({index, isGroup});
        }
        if (isGroup && !IsClosed(*index)) Add(index);
    }
}

ListRows::Index ListRows::At(int row) const {
    if (row < 0 || row >= GetCount()) return {};
    return isFlat ? model->GetChildIndex(row, model->GetRoot()) : rows[static_cast<size_t>(row)].index;
}

int ListRows::Find(const TmsItemIndex& index) const {
    if (!index.IsValid()) return -1;
    if (isFlat) return index.GetRow() < flatCount ? index.GetRow() : -1;
    if (places.empty()) {
        places.reserve(rows.size());
        for (size_t row = 0; row < rows.size(); ++row)
            places[rows[row].index->GetInternalPointer()] = static_cast<int>(row);
    }
    const auto found = places.find(index.GetInternalPointer());
    return found == places.end() ? -1 : found->second;
}

int ListRows::LeafOf(const Index& index) const {
    if (!index) return -1;
    if (isFlat) return index->GetRow();
    const TmsUtils::Any leaf = model->GetData(index, 0, ITmsItemModel::LeafIndex);
    const int* const number = leaf.TryGet<int>();
    return number ? *number : -1;
}

int ListRows::FindLeaf(int leaf) {
    if (isFlat) return leaf < flatCount ? leaf : -1;
    if (leafPlaces.empty())
        for (int row = 0; row < GetCount(); ++row)
            if (!IsGroup(row)) leafPlaces.emplace(LeafOf(At(row)), row);
    const auto found = leafPlaces.find(leaf);
    return found == leafPlaces.end() ? -1 : found->second;
}

bool ListRows::SetClosed(const TmsItemIndex& group, bool close) {
    if (!group.IsValid() || close == IsClosed(group)) return false;
    if (close)
        closed.insert(group.GetInternalPointer());
    else
        closed.erase(group.GetInternalPointer());
    return true;
}

TmsStringT<wchar_t> ListRows::GetText(const Index& index, int column) const {
    const TmsUtils::Any data = model->GetData(index, column, ITmsItemModel::Text);
    const auto* const text = data.TryGet<TmsStringT<wchar_t>>();
    return text ? *text : TmsStringT<wchar_t>();
}

bool ListRows::GetFlag(const Index& index, ITmsItemModel::Role role) const {
    const TmsUtils::Any data = model->GetData(index, 0, role);
    const bool* const flag = data.TryGet<bool>();
    return flag && *flag;
}

}  // namespace Framework::UI::Elements
