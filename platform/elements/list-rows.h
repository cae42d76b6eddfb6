#pragma once
// The rows of a model in the order of a list: each group is followed by its items, unless it is collapsed.

#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

#include "platform/elements/item-model.h"
#include "platform/utils/string.h"

namespace Framework::UI::Elements {

class ListRows {
public:
    using Index = ITmsItemModel::Index;

    explicit ListRows(bool showsGroups) : showsGroups(showsGroups) {}

    void SetModel(std::shared_ptr<ITmsItemModel> newModel);  // `Reload` has to follow
    const std::shared_ptr<ITmsItemModel>& GetModel() const { return model; }
    void Reload();  // to be called after the model has changed, or a group was expanded or collapsed
    void Clear();   // to be called when the indices of the model become invalid

    bool HasGroups() const { return hasGroups; }
    int GetCount() const { return isFlat ? flatCount : static_cast<int>(rows.size()); }
    Index At(int row) const;
    int Find(const TmsItemIndex& index) const;  // -1: not shown
    bool IsGroup(int row) const { return !isFlat && rows[static_cast<size_t>(row)].isGroup; }
    // Returns the index of an item among all items, without the groups; -1 if `index` is null. Must not be
    // called for a group.
    int LeafOf(const Index& index) const;
    int FindLeaf(int leaf);

    bool IsCollapsed(const TmsItemIndex& group) const {
        return collapsedGroups.contains(group.GetInternalPointer());
    }
    // Returns whether the state has changed. The rows change only with the next Reload.
    bool SetCollapsed(const TmsItemIndex& group, bool collapse);

    TmsStringT<wchar_t> GetText(const Index& index, int column) const;
    bool GetFlag(const Index& index, ITmsItemModel::Role role) const;

private:
    struct Row {
        Index index;
        bool isGroup;
    };
    void AddRows(const Index& parent);

    std::shared_ptr<ITmsItemModel> model;
    const bool showsGroups;  // false: groups have no row, only their items do
    // Whether the model is a list without groups that creates its items only when they are needed. `rows` is
    // empty then, and `flatCount` is the number of rows.
    bool isFlat = false;
    int flatCount = 0;
    bool hasGroups = false;
    std::vector<Row> rows;
    // This map and `rowsByLeaf` are filled when they are first needed.
    mutable std::unordered_map<void*, int> rowsByItem;
    std::unordered_map<int, int> rowsByLeaf;
    std::set<void*> collapsedGroups;
};

}  // namespace Framework::UI::Elements
