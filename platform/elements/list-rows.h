#pragma once
// The rows of a model as a list shows them: groups first, then what lies in them unless they are closed.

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
    void Reload();  // after the model or an open group has changed
    void Clear();   // the kept indices have become invalid

    bool HasGroups() const { return hasGroups; }
    int GetCount() const { return isFlat ? flatCount : static_cast<int>(rows.size()); }
    Index At(int row) const;
    int Find(const TmsItemIndex& index) const;  // -1: not shown
    bool IsGroup(int row) const { return !isFlat && rows[static_cast<size_t>(row)].isGroup; }
    int LeafOf(const Index& index) const;  // its number among all that are no groups
    int FindLeaf(int leaf);

    bool IsClosed(const TmsItemIndex& group) const { return closed.contains(group.GetInternalPointer()); }
    // False: it was so. The rows change with the next reload.
    bool SetClosed(const TmsItemIndex& group, bool close);

    TmsStringT<wchar_t> GetText(const Index& index, int column) const;
    bool GetFlag(const Index& index, ITmsItemModel::Role role) const;

private:
    struct Row {
        Index index;
        bool isGroup;
    };
    void Add(const Index& parent);

    std::shared_ptr<ITmsItemModel> model;
    const bool showsGroups;  // else only what lies in them
    // The rows have no items of their own. They are asked for one by one, so that a large model costs
    // nothing.
    bool isFlat = false;
    int flatCount = 0;
    bool hasGroups = false;
    std::vector<Row> rows;
    // Made when first asked for.
    mutable std::unordered_map<void*, int> places;
    std::unordered_map<int, int> leafPlaces;
    std::set<void*> closed;
};

}  // namespace Framework::UI::Elements
