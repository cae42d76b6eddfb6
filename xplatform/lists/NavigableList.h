#pragma once

#include <map>
#include <memory>

#include "xplatform/lists/NavigableListEntry.h"

class _ICmnUI_UIItemContainer;
namespace Framework::Internal {
class IFlyoutConductor;
}

// The rows of a list as items for the keyboard and mouse navigation of the container. Entries are created on
// demand.
class WNavigableList {
public:
    using Row = unsigned long long;
    using Entry = WNavigableListEntryBase;

    WNavigableList(_ICmnUI_UIItemContainer& container, Framework::Internal::IFlyoutConductor& conductor,
                   bool composite)
        : container(container), conductor(conductor), composite(composite) {}
    ~WNavigableList();
    WNavigableList(const WNavigableList&) = delete;
    WNavigableList& operator=(const WNavigableList&) = delete;

    bool IsComposite() const { return composite; }  // rows are painted from templates
    _ICmnUI_UIItemContainer& GetContainer() const { return container; }
    Framework::Internal::IFlyoutConductor& GetConductor() const { return conductor; }
    void StartPianoMode();  // call it once, after construction

    void EnsureEntry(Row row, _ICmnUI_UIItem& listItem);  // no effect if the item is no list
    void SetEntry(Row row, std::unique_ptr<Entry> entry);
    Entry* GetEntry(Row row) const;  // null: not created yet
    void HideEntry(Row row);         // the row is no longer visible: deletes the entry, unless it is busy
    void OnListKillFocus();          // closes the flyouts of all rows

    void Clear();  // the list is being destroyed: closes what its rows have opened
    // Deletes the entries because the rows have changed. A pressed one is kept until the release, with the
    // new number of its row, which `findRow` returns.
    void DeleteEntries(const std::function<int(const TmsStringT<wchar_t>& key, Row row)>& findRow);

private:
    std::map<Row, std::unique_ptr<Entry>> entries;
    std::unique_ptr<Entry> formerPressedEntry;  // the entry that was pressed when the rows changed
    _ICmnUI_UIItemContainer& container;
    Framework::Internal::IFlyoutConductor& conductor;
    const bool composite;
    bool pianoModeStarted = false;
};
