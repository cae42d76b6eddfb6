#pragma once

#include <map>
#include <memory>

#include "xplatform/lists/NavigableListEntry.h"

class _ICmnUI_UIItemContainer;
namespace Framework::Internal {
class IFlyoutConductor;
}

// The rows of one list as items that the container's keyboard and mouse move over. Entries are made when a
// row is asked for.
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
    void StartPianoMode();  // once, after the list was made

    void EnsureEntry(Row row, _ICmnUI_UIItem& listItem);  // nothing for items that are no list
    void SetEntry(Row row, std::unique_ptr<Entry> entry);
    Entry* GetEntry(Row row) const;  // null: nobody asked for it yet
    void HideEntry(Row row);         // out of sight: deleted, unless it has something open or pending
    void OnListKillFocus();          // closes the flyouts of all rows

    void Clear();  // the list goes: whatever its rows opened closes
    // The rows changed. The one that is being clicked hears of the release too, as what it is now.
    void DeleteEntries(const std::function<int(const TmsStringT<wchar_t>& key, Row row)>& findRow);

private:
    std::map<Row, std::unique_ptr<Entry>> entries;
    std::unique_ptr<Entry> pressedBefore;  // the rows changed
    _ICmnUI_UIItemContainer& container;
    Framework::Internal::IFlyoutConductor& conductor;
    const bool composite;
    bool pianoModeStarted = false;
};
