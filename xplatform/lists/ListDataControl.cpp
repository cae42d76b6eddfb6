#include "xplatform/lists/ListDataControl.h"

#include <algorithm>
#include <cwchar>
#include <limits>
#include <numeric>

#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "items/AttributeNames.h"
#include "items/IUIItem.h"
#include "items/OwnActions.h"
#include "items/SelectedRows.h"
#include "items/UIItemContainer.h"
#include "platform/kernel/log.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "xplatform/lists/NavigableList.h"

using TmsUtils::MakeDelegate;

namespace {

const AttributeNames ofItemMode(L"navigableItemMode", {L"off", L"on", L"composite"});

// Returns the delegate in the value, or an empty one if the value has another type.
template <class Signature>
TmsUtils::Delegate<Signature> ListDelegate(const TmsUtils::Any& value) {
    const auto* const held = value.TryGet<TmsUtils::Delegate<Signature>>();
    return held ? *held : TmsUtils::Delegate<Signature>();
}

template <class Signature>
bool HoldsListDelegate(const TmsUtils::Any& value) {
    return value.IsEmpty() || value.TryGet<TmsUtils::Delegate<Signature>>();
}

TmsStringT<wchar_t> ToLower(TmsStringT<wchar_t> text) {
    text.MakeLower();
    return text;
}

}  // namespace

template <class Base>
WListDataControl<Base>::WListDataControl(WCmnUI_GlobalItemProperties& properties) requires(
    std::is_same_v<Base, WCmnUI_Control>)
    : Base(properties),
      items(MakeDelegate<&WListDataControl::OnItemsChanged>(this)),
      currentSelection(MakeDelegate<&WListDataControl::OnCurrentSelectionChanged>(this)),
      virtualCommand(MakeDelegate<&WListDataControl::OnVirtualCommand>(this)) {
    Initialize();
}

template <class Base>
WListDataControl<Base>::WListDataControl(
    WCmnUI_GlobalItemProperties& properties,
    ILabeledControlItem& labelItem) requires(std::is_same_v<Base, WCmnUI_LabeledControl>)
    : Base(properties, labelItem),
      items(MakeDelegate<&WListDataControl::OnItemsChanged>(this)),
      currentSelection(MakeDelegate<&WListDataControl::OnCurrentSelectionChanged>(this)),
      virtualCommand(MakeDelegate<&WListDataControl::OnVirtualCommand>(this)) {
    Initialize();
}

template <class Base>
void WListDataControl<Base>::Initialize() {
    virtualCommand.DisableOnlyReadNewValues();  // the same command may be given twice
    rowDocument.LoadFromString(L"<WListDataControl/>");
}

template <class Base>
WListDataControl<Base>::~WListDataControl() = default;

static const OwnActions listData_ownActions{L"@virtualCommand"};

template <class Base>
BindingMap WListDataControl<Base>::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"items", &WListDataControl::items),
        Prop(L"virtualSize", &WListDataControl::virtualSize),
        Prop(L"virtualKeyToIndex", &WListDataControl::virtualKeyToIndex),
        Prop(L"virtualSearchToIndex", &WListDataControl::virtualSearchToIndex),
        Prop(L"virtualIndexToKey", &WListDataControl::virtualIndexToKey),
        Prop(L"virtualIndexToItem", &WListDataControl::virtualIndexToItem),
        Prop(L"virtualCommand", &WListDataControl::virtualCommand),
        Prop(L"currentSelection", &WListDataControl::currentSelection),
        Prop(L"navigableItemMode", &WListDataControl::navigableItemMode, L"off"),
        Prop(L"navigableItemEvent", &WListDataControl::navigableItemEvent),
        Prop(L"treeShownRowToIndex", &WListDataControl::treeShownRowToIndex),
        Prop(L"treeIndexToShownRow", &WListDataControl::treeIndexToShownRow),
        Prop(L"treeIndexToNextShownIndex", &WListDataControl::treeIndexToNextShownIndex),
    };
    return map;
}

template <class Base>
void WListDataControl<Base>::IterateBindings(IBindingOwner::Visit visit) {
    Base::IterateBindings(visit);
    for (const auto& entry : GetBindingMap()) visit(*entry);
}

template <class Base>
void WListDataControl<Base>::UpdateFromBindings(bool force) {
    Base::UpdateFromBindings(force);
    this->UpdateMap(GetBindingMap(), force);
    // If the source no longer provides virtual rows, the rows in "items" are used.
    if (std::exchange(hadVirtualRows, UsesVirtualRows()) && !hadVirtualRows) OnItemsChanged();
}

template <class Base>
void WListDataControl<Base>::OnItemCreated() {
    Base::OnItemCreated();
    for (auto* const delegate :
         {&virtualSize, &virtualKeyToIndex, &virtualSearchToIndex, &virtualIndexToKey, &virtualIndexToItem,
          &treeShownRowToIndex, &treeIndexToShownRow, &treeIndexToNextShownIndex, &navigableItemEvent})
        delegate->Update(true);
    LogWrongDelegates();
    navigableItemMode.Update(true);
    if (navigableItemMode.GetValue() == L"off") return;

    _ICmnUI_UIItem* const item = this->GetUIItem();
    auto* const conductor = Framework::Internal::GetFlyoutConductor(item->GetFrameWorkMgr());
    _ICmnUI_UIItemContainer* const container = item->GetItemContainer();
    if (!conductor || !container) return;
    navigableList = std::make_unique<WNavigableList>(*container, *conductor, IsComposite());
    navigableList->StartPianoMode();
}

template <class Base>
void WListDataControl<Base>::LogWrongDelegates() const {
    using Event = void(Row, Framework::ListData::Event, Framework::ListData::Item);
    const std::pair<const wchar_t*, bool> delegates[] = {
        {L"virtualSize", HoldsListDelegate<Row()>(virtualSize.GetValue())},
        {L"virtualKeyToIndex", HoldsListDelegate<Row(const Str&)>(virtualKeyToIndex.GetValue())},
        {L"virtualSearchToIndex",
         HoldsListDelegate<Row(const Str&, Row, Row)>(virtualSearchToIndex.GetValue())},
        {L"virtualIndexToKey", HoldsListDelegate<Str(Row)>(virtualIndexToKey.GetValue())},
        {L"virtualIndexToItem", HoldsListDelegate<WXmlNode(Row)>(virtualIndexToItem.GetValue())},
        {L"treeShownRowToIndex", HoldsListDelegate<Row(Row)>(treeShownRowToIndex.GetValue())},
        {L"treeIndexToShownRow", HoldsListDelegate<Row(Row)>(treeIndexToShownRow.GetValue())},
        {L"treeIndexToNextShownIndex", HoldsListDelegate<Row(Row)>(treeIndexToNextShownIndex.GetValue())},
        {L"navigableItemEvent", HoldsListDelegate<Event>(navigableItemEvent.GetValue())},
    };
    for (const auto& [property, hasRightType] : delegates)
        if (!hasRightType)
            this->LogFault(Str(L"\"") + property +
                           L"\": the Delegate has the wrong type; docs/elements.md names the right one");
}

// Rows

template <class Base>
void WListDataControl<Base>::ReadRows(const std::vector<Str>& columns) {
    rows = WXmlNodeList();
    rowsByGuid.reset();
    if (items->IsValid()) items->GetNodes(L"descendant-or-self::itemData[not(./container)]", rows);
    rowOrder.resize(rows.Count());
    std::iota(rowOrder.begin(), rowOrder.end(), 0);
    CheckRows(columns);
}

// Logs a fault if the first row shows nothing, for example because it has a "caption" instead of a "text".
template <class Base>
void WListDataControl<Base>::CheckRows(const std::vector<Str>& columns) const {
    if (!TmsKernel::IsLogWanted()) return;
    const WXmlNode first = items->GetNode(L"descendant-or-self::itemData[not(./container)]");
    const auto shows = [&](const Str& column) {
        return !column.IsEmpty() && first.DoesNodeExist(column.c_str());
    };
    if (first.IsValid() && GetItemNodeText(first).IsEmpty() && !first.DoesNodeExist(L"@text|@icon|*") &&
        std::ranges::none_of(columns, shows))
        this->LogFault(L"the rows are empty, because \"text\" is missing: " + first.GetXml());
}

template <class Base>
template <class F>
auto WListDataControl<Base>::CallSource(const wchar_t* attribute, std::invoke_result_t<F> failure,
                                        F&& call) const {
    const auto name = [&] {
        return Str::Format(L"\"%s\" of %s", attribute, this->GlobalItemProps().GetGuid().GetString())
            .ToStdString();
    };
    TmsPlatform::CallProgram(name, [&] { failure = call(); });
    return failure;
}

template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::GetItemCount() const {
    const auto count = ListDelegate<Row()>(virtualSize.GetValue());
    return count ? CallSource(L"virtualSize", 0, count) : rows.Count();
}

template <class Base>
bool WListDataControl<Base>::IsRow(Row row) const {
    return (navigableList && navigableList->IsComposite()) || row < GetItemCount();
}

template <class Base>
WXmlNode WListDataControl<Base>::GetItemNode(Row row) {
    if (!IsRow(row)) return {};
    if (UsesVirtualRows()) {
        const auto getItem = ListDelegate<WXmlNode(Row)>(virtualIndexToItem.GetValue());
        return getItem ? CallSource(L"virtualIndexToItem", {}, [&] { return getItem(row); }) : WXmlNode();
    }
    const size_t place = row < rowOrder.size() ? static_cast<size_t>(rowOrder[row]) : rows.Count();
    return place < rows.Count() ? rows[place] : WXmlNode();
}

template <class Base>
typename WListDataControl<Base>::Str WListDataControl<Base>::IndexToKey(Row row) const {
    const auto painted = AreRowsOutdated() ? paintedKeys.find(row) : paintedKeys.end();
    return painted == paintedKeys.end() ? FetchKey(row) : painted->second;
}

template <class Base>
typename WListDataControl<Base>::Str WListDataControl<Base>::RecordPaintedRow(Row row) {
    constexpr size_t limit = 1000;  // more rows than fit on a screen
    const Str key = FetchKey(row);
    if (paintedKeys.size() >= limit)  // forgets rows that were scrolled far away
        std::erase_if(paintedKeys, [&](const auto& painted) {
            return std::max(painted.first, row) - std::min(painted.first, row) > limit / 4;
        });
    if (!virtualIndexToKey->IsEmpty()) paintedKeys[row] = key;
    return key;
}

template <class Base>
typename WListDataControl<Base>::Str WListDataControl<Base>::FetchKey(Row row) const {
    if (!IsRow(row)) return {};
    const auto getKey = ListDelegate<Str(Row)>(virtualIndexToKey.GetValue());
    return getKey ? CallSource(L"virtualIndexToKey", {}, [&] { return getKey(row); })
                  : Str::Format(L"%I64u", row);
}

template <class Base>
int WListDataControl<Base>::KeyToRow(const Str& key) const {
    const auto getRow = ListDelegate<Row(const Str&)>(virtualKeyToIndex.GetValue());
    const Row row = getRow ? CallSource(L"virtualKeyToIndex", kNoRow, [&] { return getRow(key); })
                           : static_cast<Row>(std::wcstoll(key.c_str(), nullptr, 10));
    return row <= static_cast<Row>(std::numeric_limits<int>::max()) ? static_cast<int>(row) : -1;
}

template <class Base>
int WListDataControl<Base>::FindVirtualRow(const WXmlNode& selected) const {
    const int row = KeyToRow(selected.Attribute(L"@guid").GetString());
    const Str proxy = row < 0 ? selected.Attribute(L"@guidOfProxy").GetString() : Str();
    return proxy.IsEmpty() ? row : KeyToRow(proxy);
}

template <class Base>
int WListDataControl<Base>::FindKey(const Str& key, Row formerRow) const {
    const bool isShown = formerRow != kNoRow && IndexToShownRow(formerRow) < GetItemCount();
    if (isShown && FetchKey(formerRow) == key) return static_cast<int>(formerRow);
    const int row = key.IsEmpty() ? -1 : KeyToRow(key);
    return row >= 0 && FetchKey(static_cast<Row>(row)) == key ? row : -1;
}

template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::FindPaintedRow(Row row) const {
    if (!AreRowsOutdated()) return row;
    const int presentRow = FindKey(IndexToKey(row), row);
    return presentRow < 0 ? kNoRow : static_cast<Row>(presentRow);
}

// Rows that have changed

template <class Base>
typename WListDataControl<Base>::Str WListDataControl<Base>::GetRowKey(int row) {
    const auto number = static_cast<Row>(row);
    if (row < 0) return {};
    if (!UsesVirtualRows()) return GetItemNode(number).Attribute(L"@guid").GetString();
    return number < GetItemCount() ? IndexToKey(number) : Str();
}

template <class Base>
int WListDataControl<Base>::FindRowByKey(const Str& name) {
    if (name.IsEmpty()) return -1;
    if (UsesVirtualRows()) return FindKey(name, kNoRow);
    const auto& numbersByGuid = GetRowsByGuid();
    const auto found = numbersByGuid.find(ToLower(name));
    return found == numbersByGuid.end() ? -1 : found->second;
}

// Finds the row with this key after the rows have changed; -1: none. Tries the former row first, because
// several rows may have the same key.
template <class Base>
int WListDataControl<Base>::FindAgain(const Str& name, int formerRow) {
    const bool isNamed = !name.IsEmpty() || static_cast<size_t>(formerRow) < rows.Count();
    return isNamed && formerRow >= 0 && GetRowKey(formerRow) == name ? formerRow : FindRowByKey(name);
}

// Records the keys of the chosen rows and of their neighbors. The arrow keys continue from the neighbors if
// the chosen rows are removed.
template <class Base>
void WListDataControl<Base>::RecordRowKeys(const std::vector<int>& chosen) {
    recordedKeys.clear();
    if (!HasRowKeys()) return;
    for (const int row : chosen)
        for (int each = row - 1; row >= 0 && each <= row + 1; ++each)
            if (each >= 0 && !recordedKeys.contains(each)) recordedKeys[each] = GetRowKey(each);
}

template <class Base>
typename WListDataControl<Base>::FormerRows WListDataControl<Base>::TakeFormerRows() {
    if (!UsesVirtualRows()) {
        const int count = static_cast<int>(rows.Count());
        rowsByGuid.reset();
        return {[nodes = std::exchange(rows, {}), order = std::exchange(rowOrder, {})](int row) {
                    const auto place = static_cast<size_t>(row);
                    return place < order.size()
                               ? nodes[static_cast<size_t>(order[place])].Attribute(L"@guid").GetString()
                               : Str();
                },
                0, count};
    }
    if (!HasRowKeys()) {  // rows without keys are identified by their numbers
        constexpr Row limit = std::numeric_limits<int>::max();
        return {[this](int row) { return GetRowKey(row); }, 0,
                static_cast<int>(std::min(GetItemCount(), limit))};
    }
    paintedKeys.clear();
    auto names = std::exchange(recordedKeys, {});
    const int first = names.empty() ? 0 : names.begin()->first;
    const int last = names.empty() ? 0 : names.rbegin()->first + 1;
    return {[names = std::move(names)](int row) {
                const auto name = names.find(row);
                return name == names.end() ? Str() : name->second;
            },
            first, last};
}

template <class Base>
bool WListDataControl<Base>::KeepEditedRowSelected(int row) {
    if (row < 0) return true;
    return ::KeepEditedRowSelected(currentSelection, UsesVirtualRows()
                                                         ? MakeKeyNode(GetRowKey(row))
                                                         : GetItemNode(static_cast<Row>(row)).Clone(true));
}

// Only the source selects composite rows.
template <class Base>
bool WListDataControl<Base>::DeselectHiddenRows(const WXmlNode& shown) {
    const bool isComposite = navigableList && navigableList->IsComposite();
    return ::DeselectHiddenRows(currentSelection, isComposite ? WXmlNode() : shown,
                                [this](const WXmlNode& row) { return ContainsRow(row); });
}

template <class Base>
void WListDataControl<Base>::DropRemovedSelection() {
    ::DropRemovedSelection(currentSelection, [this](const WXmlNode& row) { return ContainsRow(row); });
}

template <class Base>
bool WListDataControl<Base>::ContainsRow(const WXmlNode& row) {
    return (UsesVirtualRows() ? FindVirtualRow(row) : FindRowByKey(row.Attribute(L"@guid").GetString())) >= 0;
}

template <class Base>
WXmlNode WListDataControl<Base>::MakeKeyNode(const Str& key) {
    const WXmlNode node = rowDocument.CreateNode(L"itemData");
    node.Attribute(L"@guid").SetString(key);
    return node;
}

template <class Base>
WXmlNode WListDataControl<Base>::CopyRowNode(const WXmlNode& node, Row row) {
    if (node.IsValid() || !UsesVirtualRows()) return node.Clone(true);
    const Str key = IndexToKey(row);
    return key.IsEmpty() ? WXmlNode() : MakeKeyNode(key);
}

template <class Base>
typename WListDataControl<Base>::Str WListDataControl<Base>::GetItemNodeText(WXmlNode node) {
    if (!node.IsValid()) return {};
    Str text;
    if (const WXmlValueAccessor own = node.Attribute(L"@text"); own.Exists()) {
        text = own.GetString();
    } else {
        const Str guid = node.Attribute(L"@guid").GetString();
        if (guid.IsEmpty()) return {};
        text = Framework::Resources::GetCaption(guid);
        if (!text.IsEmpty()) text = StripMenuText(text);
    }
    const int level = std::clamp(node.Attribute(L"@indentLevel").GetInt(), 0, 1000);
    return level ? Str(std::wstring(2 * (static_cast<size_t>(level) + 1), L' ')) + text : text;
}

template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::MapRow(const wchar_t* attribute,
                                                                    const TmsUtils::Any& mapping, Row row,
                                                                    Row unmapped) const {
    const auto map = ListDelegate<Row(Row)>(mapping);
    return map ? CallSource(attribute, unmapped, [&] { return map(row); }) : unmapped;
}
template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::ShownRowToIndex(Row shownRow) const {
    return MapRow(L"treeShownRowToIndex", treeShownRowToIndex.GetValue(), shownRow, shownRow);
}
template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::IndexToShownRow(Row index) const {
    return MapRow(L"treeIndexToShownRow", treeIndexToShownRow.GetValue(), index, index);
}
template <class Base>
typename WListDataControl<Base>::Row WListDataControl<Base>::NextShownIndex(Row index) const {
    return MapRow(L"treeIndexToNextShownIndex", treeIndexToNextShownIndex.GetValue(), index, index + 1);
}

// Finding rows

template <class Base>
bool WListDataControl<Base>::SearchToIndex(const Str& text, Row& row, Row first, Row last) {
    if (const auto search = ListDelegate<Row(const Str&, Row, Row)>(virtualSearchToIndex.GetValue())) {
        row = CallSource(L"virtualSearchToIndex", kNoRow, [&] { return search(text, first, last); });
        return row != kNoRow;
    }
    const Row count = GetItemCount();
    if (!count) return row != kNoRow;
    first = std::min(first, count - 1);
    last = std::clamp(last, first, count - 1);
    for (Row candidate = first; candidate <= last; ++candidate) {
        if (GetItemNodeText(GetItemNode(candidate)).Left(text.GetLength()).CompareNoCase(text.AsView()))
            continue;
        row = candidate;
        break;
    }
    return row != kNoRow;
}

template <class Base>
bool WListDataControl<Base>::FindBestMatch(const Str& text, Row& row, Str& completion) {
    completion = Str();
    const Str needle = ToLower(text);
    const Row count = GetItemCount();
    int bestPlace = -1;
    Str bestText;
    for (Row candidate = 0; candidate < count; ++candidate) {
        const Str rowText = GetItemNodeText(GetItemNode(candidate));
        const int place = ToLower(rowText).Find(needle.AsView());
        if (place < 0) continue;
        const bool isBetter = bestPlace < 0 || place < bestPlace ||
                              (place == bestPlace && rowText.CompareNoCase(bestText.AsView()) < 0);
        if (!isBetter) continue;
        bestPlace = place;
        bestText = rowText;
        row = candidate;
        completion = rowText.Left(place + text.GetLength());
    }
    return row != kNoRow;
}

template <class Base>
const std::unordered_map<TmsStringT<wchar_t>, int>& WListDataControl<Base>::GetRowsByGuid() {
    if (rowsByGuid) return *rowsByGuid;
    rowsByGuid.emplace().reserve(rows.Count());
    for (int row = 0; row < static_cast<int>(rows.Count()); ++row)
        rowsByGuid->emplace(ToLower(GetItemNode(static_cast<Row>(row)).Attribute(L"@guid").GetString()), row);
    return *rowsByGuid;
}

template <class Base>
void WListDataControl<Base>::ForEachSelectedRow(std::function<void(int, bool)> callback) {
    const WXmlNodeList selected = currentSelection->GetNodes(L"descendant-or-self::itemData");
    if (!selected.Count()) return;
    std::vector<int> found;  // collected first, since the callback may change rows and selection
    found.reserve(selected.Count());
    if (UsesVirtualRows()) {
        for (const WXmlNode& node : selected) found.push_back(FindVirtualRow(node));
    } else {
        const auto& numbersByGuid = GetRowsByGuid();
        for (const WXmlNode& node : selected) {
            const auto row = numbersByGuid.find(ToLower(node.Attribute(L"@guid").GetString()));
            if (row != numbersByGuid.end()) found.push_back(row->second);
        }
    }
    for (const int row : found) callback(row, false);
}

// Row entries and commands

template <class Base>
bool WListDataControl<Base>::IsComposite() {
    return navigableItemMode.GetValue() == L"composite";
}

template <class Base>
void WListDataControl<Base>::ResetNavigableEntries() {
    if (!navigableList) return;
    navigableList->GetConductor().OnItemPressed(&navigableList->GetContainer(), nullptr);
    navigableList->DeleteEntries([this](const Str& key, Row row) { return FindKey(key, row); });
}

template <class Base>
void WListDataControl<Base>::OnVirtualCommand() {
    const Str command = virtualCommand.GetValue();
    virtualCommand.WriteState(Str());  // cleared first, because executing the command may set the next one
    if (command == L"reset") return OnItemsChanged();
    if (command != L"invalidate") return;
    if (navigableList && navigableList->IsComposite()) ResetNavigableEntries();
    this->GetUIItem()->InvalidateItem(0);
}

template <class Base>
void WListDataControl<Base>::FireNavigableItemEvent(Row row, Framework::ListData::Event event,
                                                    Framework::ListData::Item item) {
    row = FindPaintedRow(row);
    if (row == kNoRow || !IsRow(row)) return;
    const auto fire = ListDelegate<void(Row, Framework::ListData::Event, Framework::ListData::Item)>(
        navigableItemEvent.GetValue());
    if (fire) TmsPlatform::CallProgram(L"\"navigableItemEvent\"", [&] { fire(row, event, std::move(item)); });
}

template class WListDataControl<WCmnUI_Control>;
template class WListDataControl<WCmnUI_LabeledControl>;
