#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/elements.h"
#include "platform/xml.h"

class SkCanvas;

namespace Framework::UI {

// A tree of items of type T in the form that native lists need. T has the members `guid`, `parent`,
// `children` and `index`. An invalid index stands for the root.
template <class T>
class WXmTreeItemModelBase : public ITmsItemModel {
public:
    using Str = TmsStringT<wchar_t>;

    Index GetIndex(const std::vector<int>& path) override;
    Index GetItemIndex(void* item) override;
    Index GetChildIndex(int row, const Index& parent) override;
    Index GetParentIndex(const Index& index) override;
    Index GetRoot() override { return std::make_shared<TmsItemIndex>(); }
    TmsUtils::Any GetHeaderData(int, int) override { return {}; }
    int GetRowCount(const Index& parent) override;
    bool HasChildren(const Index& parent) override;
    std::deque<Index> GetChildIndices(const Index& parent) override;
    void BeginReset() override {
        if (resetBeginHandler) resetBeginHandler();
    }
    void EndReset() override {
        if (resetEndHandler) resetEndHandler();
    }
    void SetBeginResetHandler(std::function<void()> handler) override {
        resetBeginHandler = std::move(handler);
    }
    void SetEndResetHandler(std::function<void()> handler) override { resetEndHandler = std::move(handler); }

    T* ItemFromIndex(const TmsItemIndex& index) const {
        void* const item = index.IsValid() ? index.GetInternalPointer() : nullptr;
        return item ? static_cast<T*>(item) : root.get();
    }
    T* FindByGuid(const Str& guid) const;  // null: there is none

protected:
    T* ItemOf(const Index& index) const { return index ? ItemFromIndex(*index) : root.get(); }

    std::shared_ptr<T> root;
    // Of two items with the same GUID, contains the later one.
    mutable std::unordered_map<Str, T*> itemsByGuid;

private:
    void AddGuids(const T& parent) const;

    std::function<void()> resetBeginHandler;
    std::function<void()> resetEndHandler;
};

namespace Experimental {

struct ListItem {
    TmsStringT<wchar_t> guid;
    std::weak_ptr<ListItem> parent;
    std::vector<std::shared_ptr<ListItem>> children;  // no deque: even an empty one takes half a kilobyte
    std::shared_ptr<TmsItemIndex> index;
    WXmlNode node;
    TmsStringT<wchar_t> extraText;
    bool isGroup = false;  // its node has a "container", perhaps an empty one
    bool grayed = false;
    bool collapsed = false;
    bool hasHeader = false;
    int leafIndex = 0;  // its number among all rows that are no groups; groups have 0
    ItemCheckState check = ItemCheckState::Unchecked;
};

// The rows of a list as a model for its native element. An "itemData" node with a "container" is a group; all
// other rows (leaves) are numbered across the groups. Virtual rows (`isVirtual`) have no items until
// ItemAtLeafIndex creates them.
class WXmlListItemModel : public WXmTreeItemModelBase<ListItem> {
public:
    using CellPainter = std::function<CRect(SkCanvas*, int row)>;
    using TextOf = std::function<Str(const WXmlNode&)>;

    // Each function may be empty.
    WXmlListItemModel(CellPainter, TextOf textOf, std::function<int()> isVirtual,
                      std::function<int(int leaf)> rowFlag,
                      std::function<void(const WXmlNode&)> checkChanged);

    // Call it between BeginReset and EndReset, after setting `virtualRowCount`.
    void SetItems(WXmlNode items);
    std::function<Str(int leaf)> CopyGuids() const;  // the GUIDs stay valid when the rows are replaced
    ListItem* ItemAtLeafIndex(int leaf);             // null: there is none
    ListItem* FindByGuid(const Str& guid) const { return WXmTreeItemModelBase::FindByGuid(guid); }
    Str ItemText(WXmlNode node, int column) const;
    void SetCheckByGuid(const Str& guid, ItemCheckState state);
    void SetCheck(ListItem& item, ItemCheckState state);

    // ITmsItemModel
    Index GetChildIndex(int row, const Index& parent) override;
    int GetRowCount(const Index& parent) override;
    bool HasChildren(const Index& parent) override;  // true for a group without rows, too
    std::deque<Index> GetChildIndices(const Index& parent) override;
    TmsUtils::Any GetData(const Index& index, int column, int role) override;
    bool SetData(const Index& index, const TmsUtils::Any& value, int role) override;

    WXmlNode itemsNode;
    int leafCount = 0;
    int virtualRowCount = 0;
    std::vector<Str> columnAttributes;  // the attribute with the text of each column, such as "@text"
    std::function<Str(int row, int column)> virtualText;  // for virtual rows; may be empty

private:
    bool IsVirtual() const { return isVirtual && isVirtual() != 0; }
    bool IsVirtualRoot(const Index& index) const;
    void ReadChildren(const std::shared_ptr<ListItem>& parent, const WXmlNode& node);
    void AddNode(const std::shared_ptr<ListItem>& parent, const WXmlNode& node);
    std::shared_ptr<ListItem> MakeItem(const std::shared_ptr<ListItem>& parent, const WXmlNode& node,
                                       Str guid, int row);
    ListItem* MakeVirtualItem(int row);
    TmsUtils::Any GetVirtualData(int row, int column, int role) const;

    std::vector<ListItem*> itemsByLeafIndex;
    bool hasVirtualRows = false;  // result of IsVirtual at the last SetItems
    std::unordered_map<int, std::shared_ptr<ListItem>> virtualItems;
    TextOf textOf;
    std::function<int()> isVirtual;
    std::function<int(int)> rowFlag;  // whether a row has an image
    std::function<void(const WXmlNode&)> checkChanged;
};

}  // namespace Experimental
}  // namespace Framework::UI
