#pragma once

#include <map>
#include <memory>

#include "xplatform/lists/NavigableListEntry.h"

class _ICmnUI_UIItemContainer;
namespace Framework::Internal {
class IFlyoutConductor;
}

// Makes the rows of a list available to the keyboard and mouse navigation of the list's container. For this,
// each row is represented by an entry, which is created on demand.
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
    void StartPianoMode();  // in this mode, flyouts open when the pointer slides onto their items

    void EnsureEntry(Row row, _ICmnUI_UIItem& listItem);  // creates the entry of the row, if there is none
    void SetEntry(Row row, std::unique_ptr<Entry> entry);
    Entry* GetEntry(Row row) const;  // null: not created yet, or deleted again
    // To be called when the row is no longer visible. Deletes the entry, unless it is busy or owns an open
    // flyout.
    void HideEntry(Row row);
    void OnListKillFocus();  // closes the flyouts of all rows

    void Clear();  // called when the list is destroyed; closes the flyouts of its rows
    // Deletes the entries because the rows have changed, but keeps a pressed entry, so that its click is
    // still reported. `findRow` returns the new number of the pressed row. If it returns -1, the row was
    // removed, and its entry is deleted, too.
    void DeleteEntries(const std::function<int(const TmsStringT<wchar_t>& key, Row row)>& findRow);

private:
    std::map<Row, std::unique_ptr<Entry>> entries;
    std::unique_ptr<Entry> formerPressedEntry;  // the entry that was pressed when the rows changed
    _ICmnUI_UIItemContainer& container;
    Framework::Internal::IFlyoutConductor& conductor;
    const bool composite;
    bool pianoModeStarted = false;
};
