/*
 * Finds an item's window: a windowed item is asked for its control, any other for its native
 * element.
 */
#include "items/ItemWindow.h"

#include "items/UIItem_Wnd.h"
#include "platform/elements.h"

HWND GetWindowOf(_ICmnUI_UIItem& item) {
    if (auto* const windowed = dynamic_cast<WCmnUI_UIItem_Wnd*>(&item))
        return AfxSafeHwnd(windowed->GetItemWindow());
    auto* const element = item.GetPlatformElement();
    return element ? element->GetHandle().GetWindow() : nullptr;
}
