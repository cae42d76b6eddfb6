/*
 * Converts the relative hot spot of a cell into client coordinates, and from it derives where on
 * the screen the cell's editor goes.
 */
#include "items/EditorPlace.h"

#include <algorithm>
#include <cmath>

#include "platform/glazier/services.h"

CRect GetHotSpot(const WXmlNode& editor, const CRect& cell) {
    const auto at = [&](const wchar_t* attribute, int start, int length) {
        const double part = editor.Attribute(attribute).GetDouble() * length;
        // The attributes are fractions of the cell: 0.25 in a cell that starts at 100 and is 200
        // wide gives 150. The clamp keeps huge values within the range of int.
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
    // Only moves the editor up: with a client bottom of 300 and an editor bottom of 340, the
    // offset is -40. If there is room, it is 0.
    rect.OffsetRect(0, std::min<int>(client.bottom - rect.bottom, 0));
    rect = toScreen(rect);
    AdjustRectForMultiScreens(rect, false);
    return {rect, hasSize};
}
