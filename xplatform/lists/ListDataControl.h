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
    Activated = 0,  // the row, through one of its parts; comes first, with an empty item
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

// What all bound lists share: where their rows and their selection come from. Rows are nodes of a document,
// or, as soon as "virtualSize" holds a value, come one at a time from delegates of the source. `Base` is
// WCmnUI_Control or WCmnUI_LabeledControl.
//
// A list with rows from a document fills `rows`, and `rowOrder` with the place in `rows` of each row shown.
template <class Base>
class WListDataControl : public Base {
public:
    using Str = TmsStringT<wchar_t>;
    // Never uint64_t or size_t: delegates with those are of another type here, and count as unbound.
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
    // The first row between the two whose text begins so. The caller sets `row` to kNoRow before.
    virtual bool SearchToIndex(const Str& text, Row& row, Row first, Row last);
    virtual void OnVirtualCommand();

    Row GetItemCount() const;
    bool UsesVirtualRows() const { return !virtualSize->IsEmpty(); }
    // A source's rows have moved already when it tells of them. Until they are read, a row is the one that
    // was seen there.
    Str IndexToKey(Row row) const;
    Str SeeRow(Row row);             // which is painted; answers its key
    Row FindSeenRow(Row row) const;  // where its source has it now; kNoRow: it has gone
    static Str GetItemNodeText(WXmlNode node);

    // Of a tree only some items are shown.
    Row ShownRowToIndex(Row shownRow) const;
    Row IndexToShownRow(Row index) const;
    Row NextShownIndex(Row index) const;

    // With virtual rows a selected key that is no row is reported as -1, else it is left out.
    void ForEachSelectedRow(std::function<void(int row, bool)> callback);
    // The row in which the text stands earliest; `completion` is the row's text up to the end of the match.
    bool FindBestMatch(const Str& text, Row& row, Str& completion);
    virtual void FireNavigableItemEvent(Row row, Framework::ListData::Event event,
                                        Framework::ListData::Item item);

protected:
    // Of the document, for lists that fill `rows`. Columns are the attributes that they show.
    void ReadRows(const std::vector<Str>& columns = {});
    void CheckRows(const std::vector<Str>& columns) const;  // for the log
    int KeyToRow(const Str& key) const;                     // of a source's rows; -1: none

    // What rows were called before they changed, as far as it is known.
    struct FormerRows {
        std::function<Str(int row)> nameOf;
        int first = 0, last = 0;
    };
    virtual FormerRows TakeFormerRows();  // before the new ones are read
    // A source's rows have moved already when it tells of them. The chosen ones are named as long as they
    // stand.
    void NameRows(const std::vector<int>& chosen);
    bool HasNamedRows() const { return !virtualIndexToKey->IsEmpty() || !treeShownRowToIndex->IsEmpty(); }
    virtual Str NameOf(int row);  // its GUID or key
    virtual int FindNamed(const Str& name);
    int FindAgain(const Str& name, int formerRow);
    int FindAgain(const FormerRows& former, int row) {
        return row < 0 ? -1 : FindAgain(former.nameOf(row), row);
    }
    void Follow(TmsControls::RowMarks& marks, const FormerRows& former) {
        marks.Follow(former.first, former.last, [&](int row) { return FindAgain(former, row); });
    }
    // Of a source's rows, which come one by one, only the first tell how wide a column is.
    int CountMeasuredRows(int count) const { return UsesVirtualRows() ? std::min(count, 1000) : count; }

    ITamsoBinding<WXmlNode> items;
    ITamsoBinding<WXmlNode> currentSelection;
    ITamsoBinding<Str> virtualCommand;
    ITamsoBinding<TmsUtils::Any> virtualIndexToItem;
    ITamsoBinding<TmsUtils::Any> virtualSearchToIndex;
    std::vector<int> rowOrder;
    WXmlNodeList rows;
    WXmlDoc rowDocument;                            // where a list makes nodes of its own
    std::unique_ptr<WNavigableList> navigableList;  // null: the mode was "off" when the item was made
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
    // What a function of the source answers; `failure`: it throws.
    template <class F>
    auto AskSource(const wchar_t* attribute, std::invoke_result_t<F> failure, F&& ask) const;
    Row MapRow(const wchar_t* attribute, const TmsUtils::Any& mapping, Row row, Row unmapped) const;
    Str AskForKey(Row row) const;
    // Where its row stands now, -1: it has gone. Others may have the same key.
    int FindKey(const Str& key, Row formerRow) const;
    bool IsRow(Row row) const;  // always true for composite lists: their source decides
    bool AreRowsOld() const { return items.IsReadPending() || virtualCommand.IsReadPending(); }
    const std::unordered_map<Str, int>& GetRowsByGuid();

    std::optional<std::unordered_map<Str, int>>
        rowsByGuid;  // the first of each, in lower case; until ReadRows
    std::map<int, Str> namedRows;
    std::unordered_map<Row, Str> seenKeys;
    bool hadVirtualRows = false;  // their source may go
};

extern template class WListDataControl<WCmnUI_Control>;
extern template class WListDataControl<WCmnUI_LabeledControl>;
