/*
 * Builds the tree of items that a native list shows from "itemData" nodes, and answers requests
 * for indices, text, check state and items by GUID. SetItems either reads all nodes at once or,
 * for virtual rows, only stores their number; MakeVirtualItem then makes single items on demand.
 * An index carries a raw pointer to its item, but GetChildIndex gives virtual rows a null pointer,
 * and they are told apart by row number. Parents or `virtualItems` own the items while the lookup
 * tables hold raw pointers, so SetItems empties the tables before it replaces the root.
 */
#include "xplatform/lists/XmlListItemModel.h"

#include <algorithm>

#include "items/Guid.h"
#include "platform/xml/element-view.h"

namespace Framework::UI {

template <class T>
ITmsItemModel::Index WXmTreeItemModelBase<T>::GetIndex(const std::vector<int>& path) {
    Index index = GetRoot();
    for (const int row : path) {
        index = GetChildIndex(row, index);
        // An invalid index also stands for the root, so without this stop the next number would be
        // looked up among the top rows. With three top rows, the path {9, 0} gives an invalid
        // index and not the first top row.
        if (!index->IsValid()) break;
    }
    return index;
}

// The root item has no stored index, so null and the root both give a new invalid index.
template <class T>
ITmsItemModel::Index WXmTreeItemModelBase<T>::GetItemIndex(void* item) {
    const T* const modelItem = static_cast<const T*>(item);
    return modelItem && modelItem->index ? modelItem->index : GetRoot();
}

// Returns the index stored in the child. A row out of range gives an invalid index rather than
// null, so GetIndex can dereference the result.
template <class T>
ITmsItemModel::Index WXmTreeItemModelBase<T>::GetChildIndex(int row, const Index& parent) {
    const T* const item = ItemOf(parent);
    return item && row >= 0 && static_cast<size_t>(row) < item->children.size()
               ? item->children[static_cast<size_t>(row)]->index
               : GetRoot();
}

template <class T>
ITmsItemModel::Index WXmTreeItemModelBase<T>::GetParentIndex(const Index& index) {
    const T* const item = ItemOf(index);
    // A top row gets an invalid index because its parent is the root. The root has no parent and
    // gives the same result.
    return GetItemIndex(item ? item->parent.lock().get() : nullptr);
}

template <class T>
int WXmTreeItemModelBase<T>::GetRowCount(const Index& parent) {
    const T* const item = ItemOf(parent);
    return item ? static_cast<int>(item->children.size()) : 0;
}

template <class T>
bool WXmTreeItemModelBase<T>::HasChildren(const Index& parent) {
    return GetRowCount(parent) > 0;
}

template <class T>
std::deque<ITmsItemModel::Index> WXmTreeItemModelBase<T>::GetChildIndices(const Index& parent) {
    std::deque<Index> indices;
    if (const T* const item = ItemOf(parent))
        for (const auto& child : item->children) indices.push_back(child->index);
    return indices;
}

template <class T>
T* WXmTreeItemModelBase<T>::FindByGuid(const Str& guid) const {
    // The table is filled by the first lookup after SetItems has emptied it. With virtual rows the
    // root has no children, so only rows that MakeVirtualItem has already made are found.
    if (itemsByGuid.empty() && root) AddGuids(*root);
    const auto found = itemsByGuid.find(guid);
    return found == itemsByGuid.end() ? nullptr : found->second;
}

template <class T>
void WXmTreeItemModelBase<T>::AddGuids(const T& parent) const {
    itemsByGuid.reserve(itemsByGuid.size() + parent.children.size());
    for (const auto& child : parent.children) {
        itemsByGuid[child->guid] = child.get();
        AddGuids(*child);
    }
}

// The methods are defined in this source file, so the template must be instantiated here for its
// users to link. Another item type needs its own line.
template class WXmTreeItemModelBase<Experimental::ListItem>;

namespace Experimental {

WXmlListItemModel::WXmlListItemModel(CellPainter, TextOf textOf, std::function<int()> isVirtual,
                                     std::function<int(int)> rowFlag,
                                     std::function<void(const WXmlNode&)> checkChanged)
    : textOf(std::move(textOf)),
      isVirtual(std::move(isVirtual)),
      rowFlag(std::move(rowFlag)),
      checkChanged(std::move(checkChanged)) {}

void WXmlListItemModel::SetItems(WXmlNode items) {
    itemsByGuid.clear();
    itemsByLeafIndex.clear();
    virtualItems.clear();
    root = std::make_shared<ListItem>();  // first deletes the old rows, to free their memory for the new ones
    leafCount = 0;
    // Asked once and kept, so that the index methods treat the rows alike until the next SetItems,
    // even if the function's answer changes in between.
    hasVirtualRows = IsVirtual();
    if (hasVirtualRows) {
        leafCount = std::max(virtualRowCount, 0);
        // `items` is not used for virtual rows. MakeVirtualItem adds its nodes to this container
        // instead.
        itemsNode = WXmlDoc().CreateNode(L"Container");
        root->node = itemsNode;
        return;
    }
    // The root's GUID stays empty, and AddNode recognizes top rows by that.
    itemsNode = root->node = items;
    if (items.IsValid()) ReadChildren(root, items);
}

// Copies all GUIDs into one text. Keeping the strings of the old rows instead would fragment the memory that
// the new rows are to reuse.
std::function<TmsStringT<wchar_t>(int)> WXmlListItemModel::CopyGuids() const {
    std::wstring text;
    // Text number i lies between ends[i] and ends[i + 1], hence the leading 0. The GUIDs "ab" and
    // "cde" give "abcde" and {0, 2, 5}; leaf 1 is then the 3 characters from place 2.
    std::vector<size_t> ends{0};
    ends.reserve(itemsByLeafIndex.size() + 1);
    for (const ListItem* const item : itemsByLeafIndex)
        ends.push_back(text.append(item->guid.AsView()).size());
    return [text = std::move(text), ends = std::move(ends)](int leaf) {
        const auto place = static_cast<size_t>(leaf);
        if (place + 1 >= ends.size()) return Str();  // virtual rows: their GUIDs were not copied
        return Str(std::wstring_view(text).substr(ends[place], ends[place + 1] - ends[place]));
    };
}

void WXmlListItemModel::ReadChildren(const std::shared_ptr<ListItem>& parent, const WXmlNode& node) {
    // The `self` part lets a single "itemData" node be passed as the whole list.
    const WXmlNodeList rows = node.GetNodes(L"itemData | self::itemData");
    for (size_t i = 0; i < rows.Count(); ++i) AddNode(parent, rows[i]);
}

void WXmlListItemModel::AddNode(const std::shared_ptr<ListItem>& parent, const WXmlNode& node) {
    // The number of children before the item is added is its row, so the item must be made before
    // the push_back.
    const std::shared_ptr<ListItem> item =
        MakeItem(parent, node, Str(), static_cast<int>(parent->children.size()));
    parent->children.push_back(item);
    bool hasElements = false;
    TmsXml::ViewElement(node, [&](const TmsXml::ElementView& view) {
        item->guid = view.GetString("guid");
        item->grayed = view.GetBool("greyed");
        item->collapsed = view.GetBool("collapsed");
        item->hasHeader = !view.GetBool("noHeader");
        hasElements = view.HasElements();
    });
    // The new GUID is also written to the node, so that node and item agree and reading the same
    // node again finds it.
    if (item->guid.IsEmpty()) {
        item->guid = WCmnUI_Guid::NewGuid().GetString();
        node.Attribute(L"@guid").SetString(item->guid);
    }
    const WXmlNode rows = hasElements ? node.GetNode(L"container") : WXmlNode();
    item->isGroup = rows.IsValid();
    // The rows of a group are read before its next sibling, so leaves are numbered from top to
    // bottom: for A, a group with B and C, then D, the numbers are 0, 1, 2 and 3. The group itself
    // takes no number.
    if (item->isGroup) return ReadChildren(item, rows);
    if (!parent->guid.IsEmpty()) node.Attribute(L"@parentRef").SetString(parent->guid);
    // The count and the vector grow together, which makes the leaf index the item's place in the
    // vector.
    item->leafIndex = leafCount++;
    itemsByLeafIndex.push_back(item.get());
}

std::shared_ptr<ListItem> WXmlListItemModel::MakeItem(const std::shared_ptr<ListItem>& parent,
                                                      const WXmlNode& node, Str guid, int row) {
    const auto item = std::make_shared<ListItem>();
    // The index points to the item without owning it, so it must not be used once SetItems has
    // deleted the item. The link to the parent is weak, as the parent owns its children.
    item->index = CreateIndex(row, parent->index, item.get());
    item->parent = parent;
    item->guid = std::move(guid);
    item->node = node;
    return item;
}

// Virtual rows

bool WXmlListItemModel::IsVirtualRoot(const Index& index) const {
    return hasVirtualRows && !(index && index->IsValid());
}

// Creates the item of a virtual row when it is first needed. The item is not added to the children of the
// root, because their vector would then need an entry for every row.
ListItem* WXmlListItemModel::MakeVirtualItem(int row) {
    // A row that is asked for again gets the same item, so its GUID and check state last until the
    // next SetItems.
    auto& item = virtualItems[row];
    if (item) return item.get();
    const Str guid = WCmnUI_Guid::NewGuid().GetString();
    const WXmlNode node = itemsNode.CreateChild(L"itemData");
    node.Attribute(L"@guid").SetString(guid);
    item = MakeItem(root, node, guid, row);
    item->leafIndex = row;
    itemsByGuid[item->guid] = item.get();
    return item.get();
}

ListItem* WXmlListItemModel::ItemAtLeafIndex(int leaf) {
    if (leaf < 0 || leaf >= leafCount) return nullptr;
    return hasVirtualRows ? MakeVirtualItem(leaf) : itemsByLeafIndex[static_cast<size_t>(leaf)];
}

ITmsItemModel::Index WXmlListItemModel::GetChildIndex(int row, const Index& parent) {
    if (!hasVirtualRows) return WXmTreeItemModelBase::GetChildIndex(row, parent);
    // The null pointer lets the list obtain an index for each row without an item being made.
    // Virtual rows have no children, so any parent but the root gives an invalid index.
    return IsVirtualRoot(parent) && row >= 0 && row < leafCount ? CreateIndex(row, parent, nullptr)
                                                                : GetRoot();
}

int WXmlListItemModel::GetRowCount(const Index& parent) {
    if (!hasVirtualRows) return WXmTreeItemModelBase::GetRowCount(parent);
    return IsVirtualRoot(parent) ? leafCount : 0;
}

bool WXmlListItemModel::HasChildren(const Index& parent) {
    const ListItem* const item = hasVirtualRows ? nullptr : ItemOf(parent);
    return (item && item->isGroup) || GetRowCount(parent) > 0;
}

std::deque<ITmsItemModel::Index> WXmlListItemModel::GetChildIndices(const Index& parent) {
    if (!hasVirtualRows) return WXmTreeItemModelBase::GetChildIndices(parent);
    if (!IsVirtualRoot(parent)) return {};
    std::deque<Index> indices;
    for (int row = 0; row < leafCount; ++row) indices.push_back(GetChildIndex(row, parent));
    return indices;
}

// Requests of the native element

TmsStringT<wchar_t> WXmlListItemModel::ItemText(WXmlNode node, int column) const {
    if (IsVirtual()) return {};
    // Without column attributes `textOf` supplies the text, whatever the column is.
    if (columnAttributes.empty()) return textOf ? textOf(node) : Str();
    const bool isColumn = column >= 0 && static_cast<size_t>(column) < columnAttributes.size();
    return isColumn ? node.Attribute(columnAttributes[static_cast<size_t>(column)].c_str()).GetString()
                    : Str();
}

TmsUtils::Any WXmlListItemModel::GetVirtualData(int row, int column, int role) const {
    switch (role) {
        case HasHeader:
        case Grayed:
            return false;
        case ExtraText:
            return Str();
        case CheckState:
            return ItemCheckState::Unchecked;
        case HasImage:
            return rowFlag && rowFlag(row) != 0;
        case Text:
            return virtualText ? virtualText(row, column) : Str();
        case LeafIndex:
            return row;
        default:
            return {};
    }
}

TmsUtils::Any WXmlListItemModel::GetData(const Index& index, int column, int role) {
    // Past this test a virtual row's index is known to be non-null and valid.
    if (hasVirtualRows && !IsVirtualRoot(index)) return GetVirtualData(index->GetRow(), column, role);
    // ItemOf turns an invalid index into the root, which must not be reported as a row.
    const ListItem* const item = index && index->IsValid() ? ItemOf(index) : nullptr;
    if (!item) return {};
    switch (role) {
        case HasHeader:
            return item->hasHeader;
        case ExtraText:
            return item->extraText;
        case CheckState:
            return item->check;
        case HasImage:
            return rowFlag && rowFlag(item->leafIndex) != 0;
        case Text:
            return ItemText(item->node, column);
        case Grayed:
            return item->grayed;
        case LeafIndex:
            return item->leafIndex;
        default:
            return {};
    }
}

bool WXmlListItemModel::SetData(const Index& index, const TmsUtils::Any& value, int role) {
    const auto* const state = role == CheckState ? value.TryGet<ItemCheckState>() : nullptr;
    if (!state) return false;
    if (const ListItem* const item = ItemOf(index)) SetCheckByGuid(item->guid, *state);
    return true;
}

void WXmlListItemModel::SetCheckByGuid(const Str& guid, ItemCheckState state) {
    if (ListItem* const item = FindByGuid(guid)) SetCheck(*item, state);
}

void WXmlListItemModel::SetCheck(ListItem& item, ItemCheckState state) {
    // Item and node are both updated before the call, so `checkChanged` already sees the new
    // state. The node only stores whether the state differs from Unchecked.
    item.check = state;
    const WXmlNode node = item.node;  // copied, because `checkChanged` may delete `item`
    node.Attribute(L"@check").SetBool(state != ItemCheckState::Unchecked);
    if (checkChanged) checkChanged(node);
}

}  // namespace Experimental
}  // namespace Framework::UI
