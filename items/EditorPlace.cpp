#include "items/EditorPlace.h"

#include <algorithm>
#include <cmath>

#include "binding/DestructionGuard.h"
#include "platform/glazier/services.h"
#include "platform/utils/typing.h"

CRect GetHotSpot(const WXmlNode& editor, const CRect& cell) {
    const auto at = [&](const wchar_t* attribute, int start, int length) {
        const double part = editor.Attribute(attribute).GetDouble() * length;
        return start + static_cast<int>(std::round(std::clamp(part, -1e6, 1e6)));
    };
    return {at(L"@hotSpotLeft", cell.left, cell.Width()), at(L"@hotSpotTop", cell.top, cell.Height()),
            at(L"@hotSpotRight", cell.left, cell.Width()), at(L"@hotSpotBottom", cell.top, cell.Height())};
}

EditorPlace PlaceBelowHotSpot(const WXmlNode& editor, const CRect& cell, HWND list) {
    const auto toScreen = [&](CRect rect) {
        MapWindowPoints(list, nullptr, reinterpret_cast<POINT*>(&rect), 2);
        return rect;
    };
    const CRect hotSpot = GetHotSpot(editor, cell);
    if (hotSpot.IsRectEmpty()) return {toScreen(cell)};

    const auto width = editor.Attribute(L"@cx"), height = editor.Attribute(L"@cy");
    const bool hasSize = width.Exists() && height.Exists();
    const CSize size = hasSize ? CSize(width.GetInt(), height.GetInt()) : CSize();
    const int middle = hotSpot.left + hotSpot.Width() / 2;
    CRect rect(middle - size.cx / 2, hotSpot.bottom, middle + size.cx / 2, hotSpot.bottom + size.cy), client;
    GetClientRect(list, &client);
    rect.OffsetRect(0, std::min<int>(client.bottom - rect.bottom, 0));
    rect = toScreen(rect);
    AdjustRectForMultiScreens(rect, false);
    return {rect, hasSize};
}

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
