#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "binding/ControlProp.h"
#include "items/Control.h"
#include "items/LabeledControl.h"
#include "platform/comctl/row-marks.h"
#include "platform/utils/any.h"
#include "platform/xml.h"

class WNavigableList;

namespace Framework::ListData {

// What the parts of a composite row report to the list's source.
enum class Event : int {
    Activated = 0,  // reported just before Pressed, ButtonPressed or DoubleClicked, with an empty Item
    Pressed = 1,
    ButtonPressed = 2,
    RightClicked = 3,
    DoubleClicked = 4,
};

struct Item {
    TmsStringT<wchar_t> type;
    TmsStringT<wchar_t> id;
};

}  // namespace Framework::ListData

// Base of list boxes and of combos with a list. Manages their rows and their selection. `Base` is
// WCmnUI_Control or WCmnUI_LabeledControl.
// Normally the rows are the nodes in "items", which are stored in `rows`. `rowOrder` contains their indices
// in the order in which the list shows them.
// If "virtualSize" has a value, the rows are virtual: the list gets each row from the data source when the
// row is needed.
template <class Base>
class WListDataControl : public Base {
public:
    using Str = TmsStringT<wchar_t>;
    // Delegates of the data source are ignored unless they use exactly this type for row numbers. On some
    // platforms, uint64_t and size_t are other types.
    using Row = unsigned long long;
    static constexpr Row kNoRow = ~Row(0);

    explicit WListDataControl(WCmnUI_GlobalItemProperties& properties) requires(
        std::is_same_v<Base, WCmnUI_Control>);
    WListDataControl(WCmnUI_GlobalItemProperties& properties,
                     ILabeledControlItem& labelItem) requires(std::is_same_v<Base, WCmnUI_LabeledControl>);
    ~WListDataControl() override;

    void UpdateFromBindings(bool force) override;
    void OnItemCreated() override;
    static BindingMap GetBindingMap();
    static void IterateBindings(IBindingOwner::Visit visit);

    virtual WXmlNode GetItemNode(Row row);
    virtual bool IsComposite();  // rows are painted from templates
    virtual void OnItemsChanged() {}
    virtual void OnCurrentSelectionChanged() {}
    virtual void ResetNavigableEntries();
    // Finds the first row from `first` to `last` whose text begins with `text`. The caller sets `row` to
    // kNoRow before.
    virtual bool SearchToIndex(const Str& text, Row& row, Row first, Row last);
    virtual void OnVirtualCommand();

    Row GetItemCount() const;
    bool UsesVirtualRows() const { return !virtualSize->IsEmpty(); }
    // Returns the key of a row. For a painted row, this is the key of the row that the user sees, even if the
    // source has already announced new rows.
    Str IndexToKey(Row row) const;
    Str RecordPaintedRow(Row row);  // records the key of a row that is painted, and returns it
    // The data source may have changed its rows since the last paint. Returns the new number of the row that
    // the user still sees at number `row`. kNoRow: the data source no longer has this row.
    Row FindPaintedRow(Row row) const;
    // The node of the row that the user sees at number `row`.
    WXmlNode GetPaintedNode(Row row) {
        if (UsesVirtualRows()) row = FindPaintedRow(row);
        return row == kNoRow ? WXmlNode() : GetItemNode(row);
    }
    static Str GetItemNodeText(WXmlNode node);

    // In a tree, some rows are hidden. These functions convert between the position of a row among the shown
    // rows and its index among all rows.
    Row ShownRowToIndex(Row shownRow) const;
    Row IndexToShownRow(Row index) const;
    Row NextShownIndex(Row index) const;

    // Calls `callback` for each selected row, always with false as its second argument. The selection may
    // name rows that the list does not contain. Such rows are skipped, but if the list uses virtual rows,
    // `callback` may get -1 for them.
    void ForEachSelectedRow(std::function<void(int row, bool)> callback);
    // Finds a row that contains `text`. Prefers the row in which `text` is nearest to the beginning of the
    // row's text. The caller sets `row` to kNoRow before. `completion`: the row's text up to the end of the
    // match.
    bool FindBestMatch(const Str& text, Row& row, Str& completion);
    virtual void FireNavigableItemEvent(Row row, Framework::ListData::Event event,
                                        Framework::ListData::Item item);

protected:
    // Fills `rows` from "items". `columns`: the attributes that the list shows, passed to CheckRows.
    void ReadRows(const std::vector<Str>& columns = {});
    void CheckRows(const std::vector<Str>& columns) const;  // logs a fault if the first row shows nothing
    int KeyToRow(const Str& key) const;                     // for virtual rows; -1: none
    // Returns the virtual row that shows a selected row; -1: none. If the list does not contain the selected
    // row itself, this is the row that the source has named as its proxy.
    int FindVirtualRow(const WXmlNode& selected) const;

    // The GUIDs or keys of the rows before a change, as far as the list knows them.
    struct FormerRows {
        std::function<Str(int row)> getKey;
        int first = 0, last = 0;
    };
    virtual FormerRows TakeFormerRows();  // call it before the new rows are read
    // Records the keys of the chosen rows now, because the source no longer knows them once it announces new
    // rows.
    void RecordRowKeys(const std::vector<int>& chosen);
    bool HasRowKeys() const { return !virtualIndexToKey->IsEmpty() || !treeShownRowToIndex->IsEmpty(); }
    virtual Str GetRowKey(int row);  // the key of a virtual row, or the GUID of a row in "items"
    // Virtual rows have no nodes in "items". In the properties, nodes with their keys represent them.
    WXmlNode MakeKeyNode(const Str& key);
    // Copies the node of a row. If a virtual row has no node, returns one with its key. Invalid: there is no
    // such row.
    WXmlNode CopyRowNode(const WXmlNode& node, Row row);
    virtual int FindRowByKey(const Str& name);
    int FindAgain(const Str& name, int formerRow);
    int FindAgain(const FormerRows& former, int row) {
        return row < 0 ? -1 : FindAgain(former.getKey(row), row);
    }
    void UpdateMarks(TmsControls::RowMarks& marks, const FormerRows& former) {
        marks.MapToNewRows(former.first, former.last, [&](int row) { return FindAgain(former, row); });
    }
    // See the functions of the same names in SelectedRows.h.
    bool KeepEditedRowSelected(int row);  // -1: no row is edited
    bool DeselectHiddenRows(const WXmlNode& shown);
    void DropRemovedSelection();
    // Virtual rows are fetched one by one, so only the first ones are measured for the width of a column.
    int CountMeasuredRows(int count) const { return UsesVirtualRows() ? std::min(count, 1000) : count; }

    ITamsoBinding<WXmlNode> items;
    ITamsoBinding<WXmlNode> currentSelection;
    ITamsoBinding<Str> virtualCommand;
    ITamsoBinding<TmsUtils::Any> virtualIndexToItem;
    ITamsoBinding<TmsUtils::Any> virtualSearchToIndex;
    std::vector<int> rowOrder;
    WXmlNodeList rows;
    WXmlDoc rowDocument;                            // for nodes that the list creates
    std::unique_ptr<WNavigableList> navigableList;  // null, for instance, if "navigableItemMode" is "off"
    ITamsoBinding<TmsUtils::Any> virtualSize;
    ITamsoBinding<TmsUtils::Any> virtualKeyToIndex;
    ITamsoBinding<TmsUtils::Any> virtualIndexToKey;
    ITamsoBinding<Str> navigableItemMode;
    ITamsoBinding<TmsUtils::Any> navigableItemEvent;
    ITamsoBinding<TmsUtils::Any> treeShownRowToIndex;
    ITamsoBinding<TmsUtils::Any> treeIndexToShownRow;
    ITamsoBinding<TmsUtils::Any> treeIndexToNextShownIndex;

private:
    void Initialize();
    void LogWrongDelegates() const;
    // Calls a function of the source. Returns `failure` if it throws.
    template <class F>
    auto CallSource(const wchar_t* attribute, std::invoke_result_t<F> failure, F&& call) const;
    Row MapRow(const wchar_t* attribute, const TmsUtils::Any& mapping, Row row, Row unmapped) const;
    Str FetchKey(Row row) const;
    // The present row of a key; -1: none. Tries `formerRow` first, because several rows may have the same
    // key.
    int FindKey(const Str& key, Row formerRow) const;
    // Returns whether `row` is less than GetItemCount. In a composite list, always returns true: the list may
    // show a tree, where `row` also counts the hidden rows, but GetItemCount does not.
    bool IsRow(Row row) const;
    bool ContainsRow(const WXmlNode& row);
    bool AreRowsOutdated() const { return items.IsReadPending() || virtualCommand.IsReadPending(); }
    const std::unordered_map<Str, int>& GetRowsByGuid();

    std::optional<std::unordered_map<Str, int>> rowsByGuid;  // the first row with each GUID (in lower case)
    std::map<int, Str> recordedKeys;
    std::unordered_map<Row, Str> paintedKeys;
    bool hadVirtualRows = false;  // to notice when the source no longer provides rows
};

extern template class WListDataControl<WCmnUI_Control>;
extern template class WListDataControl<WCmnUI_LabeledControl>;
