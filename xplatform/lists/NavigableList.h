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

    void EnsureEntry(Row row, _ICmnUI_UIItem& listItem);  // creates the entry of the row, if there is none
    void SetEntry(Row row, std::unique_ptr<Entry> entry);
    Entry* GetEntry(Row row) const;  // null: not created yet, or deleted again
    // To be called when the row is no longer visible. Deletes the entry, unless it is busy or owns an open
    // flyout.
    void HideEntry(Row row);
    void OnListKillFocus();  // closes the flyouts of all rows

    void Clear();  // called when the list is destroyed; closes the flyouts of its rows
    // Deletes the entries because the rows have changed. A pressed entry is kept, so that its click is still
    // reported, unless `findRow` returns -1 because its row was removed.
    void DeleteEntries(const std::function<int(const TmsStringT<wchar_t>& key, Row row)>& findRow);

private:
    std::map<Row, std::unique_ptr<Entry>> entries;
    std::unique_ptr<Entry> formerPressedEntry;  // the entry that was pressed when the rows changed
    _ICmnUI_UIItemContainer& container;
    Framework::Internal::IFlyoutConductor& conductor;
    const bool composite;
    bool pianoModeStarted = false;
};
