/*
 * Keeps one entry per row number, creates it when the row is first needed and gives it up when the
 * row is hidden or the rows change. EnsureEntry picks the entry's class from the list and the
 * row's node. DeleteEntries may move a pressed entry out of the map into `formerPressedEntry`, and
 * a later EnsureEntry frees it once it is neither pressed nor busy.
 */
#include "xplatform/lists/NavigableList.h"

#include <utility>

#include "buttons/IFlyoutConductor.h"
#include "items/IUIItem.h"
#include "items/UIItemContainer.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/NavigableListCompositeEntry.h"
#include "xplatform/lists/NavigableListFlyoutOwner.h"

WNavigableList::~WNavigableList() = default;

void WNavigableList::StartPianoMode() {
    if (conductor.IsPianoMode(&container)) return;
    // Set only if this list began the mode, so that Clear does not end a mode that was already
    // running.
    pianoModeStarted = true;
    conductor.BeginPianoMode(&container);
}

WNavigableList::Entry* WNavigableList::GetEntry(Row row) const {
    const auto found = entries.find(row);
    return found == entries.end() ? nullptr : found->second.get();
}

void WNavigableList::EnsureEntry(Row row, _ICmnUI_UIItem& listItem) {
    if (formerPressedEntry && !formerPressedEntry->IsPressed() && !formerPressedEntry->IsBusy())
        formerPressedEntry.reset();
    // An existing entry is kept, even if the row's node has changed since. DeleteEntries must run
    // first to get a new one.
    auto* const list = GetEntry(row) ? nullptr : dynamic_cast<WListDataControl<WCmnUI_Control>*>(&listItem);
    if (!list) return;
    const WXmlNode node = list->GetItemNode(row);
    if (composite) {
        const auto target =
            TmsUtils::MakeDelegate<&WListDataControl<WCmnUI_Control>::FireNavigableItemEvent>(list);
        const bool isClassic = dynamic_cast<INavigableRows*>(&listItem) != nullptr;
        using ClassicEntry = WNavigableListCompositeEntry<Glazier::Button<Glazier::WHotTrackedLikeThing>>;
        using ElementEntry = WNavigableListCompositeEntry<Glazier::Button<Glazier::WCrossPlatformThing>>;
        if (isClassic)
            SetEntry(row, std::make_unique<ClassicEntry>(row, listItem, node, target));
        else
            SetEntry(row, std::make_unique<ElementEntry>(row, listItem, node, target));
        entries[row]->key = list->IndexToKey(row);
        return;
    }
    const TmsStringT<wchar_t> bar = node.Attribute(L"@flyoutBarRef").GetString();
    if (bar.IsEmpty())
        SetEntry(row, std::make_unique<WNavigableListEntry>(row, listItem));
    else
        SetEntry(row, std::make_unique<WNavigableListFlyoutOwner>(row, listItem, WCmnUI_Guid(bar)));
}

void WNavigableList::SetEntry(Row row, std::unique_ptr<Entry> entry) {
    // The new entry is in the map before the former one is destroyed at the end of the function.
    const auto former = std::exchange(entries[row], std::move(entry));
}

void WNavigableList::HideEntry(Row row) {
    Entry* const entry = GetEntry(row);
    if (!entry) return;
    entry->HideEntry();
    if (entry->IsBusy() || conductor.IsFlyoutOwner(entry)) return;
    // The extracted entry dies at the end of the scope, when the map no longer contains it.
    const auto removed = entries.extract(row);
}

// Works on a copy of the entries: closing a flyout may change the rows of the list, and with them the
// entries.
void WNavigableList::OnListKillFocus() {
    std::vector<TmsUtils::Weak<Entry>> all;
    for (const auto& [row, entry] : entries) all.push_back(TmsUtils::GetWeak(entry.get()));
    for (const auto& entry : all)
        if (Entry* const alive = entry.Lock()) alive->OnListKillFocus();
}

void WNavigableList::Clear() {
    formerPressedEntry.reset();
    for (auto& [row, entry] : std::exchange(entries, {})) entry->DestroyItem();
    if (!std::exchange(pianoModeStarted, false)) return;
    conductor.OnItemPressed(&container, nullptr);
    conductor.CloseAll(false);
}

void WNavigableList::DeleteEntries(
    const std::function<int(const TmsStringT<wchar_t>& key, Row row)>& findRow) {
    auto removed = std::exchange(entries, {});
    // The swap also hands back an entry held from an earlier change, which is then destroyed with
    // `removed`.
    for (auto& [row, entry] : removed)
        if (entry->IsPressed()) std::swap(formerPressedEntry, entry);
    if (!formerPressedEntry) return;
    // If the pressed row 5 is now row 7, the pending click reports 7. A second change starts from
    // 7.
    const int row = findRow(formerPressedEntry->key, formerPressedEntry->GetRow());
    if (row < 0)
        formerPressedEntry.reset();
    else
        formerPressedEntry->SetRow(static_cast<Row>(row));
}
