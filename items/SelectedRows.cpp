#include "items/SelectedRows.h"

#include <algorithm>

#include "binding/DestructionGuard.h"
#include "platform/utils/typing.h"

static bool Contains(const WXmlNode& selection, const WXmlNode& row) {
    const TmsStringT<wchar_t> guid = row.Attribute(L"@guid").GetString();
    return std::ranges::any_of(
        selection.GetNodes(L"descendant-or-self::itemData"),
        [&](const WXmlNode& each) { return EqualsNoCase(each.Attribute(L"@guid").GetString(), guid); });
}

bool KeepEditedRowSelected(ITamsoBinding<WXmlNode>& selection, const WXmlNode& row) {
    if (!selection.IsWritable() || Contains(selection, row)) return true;
    // With "SuperImmediate", the source may refuse the row below by selecting another one. The list then
    // calls this function again, during the write.
    if (selection.IsWriting() || !HasTypedText()) return false;
    const Framework::DestructionGuard isAlive(&selection);
    selection.WriteAtOnce(row);
    // Reads what the source has made of it, without notifying the list. Otherwise the two would contradict
    // each other without end if the source insists on another row.
    return isAlive && selection.InitValue() && Contains(selection, row);
}

// Rows without a GUID cannot be found, and count as shown.
static auto IsHiddenFrom(const HasRow& hasRow) {
    return [&hasRow](const WXmlNode& row) {
        return !row.Attribute(L"@guid").GetString().IsEmpty() && !hasRow(row);
    };
}

bool DeselectHiddenRows(ITamsoBinding<WXmlNode>& selection, const WXmlNode& shown, const HasRow& hasRow) {
    const WXmlNodeList selected = selection->GetNodes(L"descendant-or-self::itemData");
    if (!selection.IsWritable() || std::ranges::none_of(selected, IsHiddenFrom(hasRow))) return true;
    if (!shown.IsValid()) return false;
    const Framework::DestructionGuard isAlive(&selection);
    selection.WriteAtOnce(shown);
    return static_cast<bool>(isAlive);
}

bool DeselectHiddenCells(ITamsoBinding<WXmlNode>& selection, const HasRow& hasCell) {
    WXmlNode shown;
    for (const WXmlNode& cell : selection->GetNodes(L"descendant-or-self::itemData")) {
        if (IsHiddenFrom(hasCell)(cell)) continue;
        if (!shown.IsValid()) shown = cell.GetOwnerDocument().CreateNode(L"container");
        shown.Graft(cell.Clone(true));
    }
    return DeselectHiddenRows(selection, shown, hasCell);
}

void DropRemovedSelection(ITamsoBinding<WXmlNode>& selection, const HasRow& hasRow) {
    if (!selection.IsWritePending() || !selection.IsReadPending()) return;
    const WXmlNodeList selected = selection->GetNodes(L"descendant-or-self::itemData");
    if (selected.Count() && std::ranges::all_of(selected, IsHiddenFrom(hasRow))) selection.Cancel();
}

void ResetEditingWithoutRow(ITamsoBinding<int>& isEditing, const WXmlNode& selection) {
    if (!selection.DoesNodeExist(L"descendant-or-self::itemData")) isEditing.WriteState(0);
}
