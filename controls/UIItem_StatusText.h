#pragma once

#include "items/UIItem_NonWnd.h"

// A caption that its container paints.
class WCmnUI_UIItem_StatusText : public WCmnUI_UIItem_NonWnd {
public:
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_STATUS_TEXT; }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // Called by programs that use this library, never by the library itself. Measures the text without
    // wrapping it.
    int GetTextSize(CSize& size, const TmsStringT<wchar_t>& text);

protected:
    void DrawUIItem(const Framework::DCXCDC& dc) override;
};
