#pragma once

#include "binding/ListItem.h"
#include "platform/mfc/window.h"

class WCmnUI_CellCombo;

// Shows the preview of one cell beside the open grid of a cell combo.
class WCmnUI_PreviewWindow : public CWnd {
public:
    ~WCmnUI_PreviewWindow() override { DestroyWindow(); }

    void CreateFor(WCmnUI_CellCombo& combo);  // creates the window anew, hidden
    // Shows the preview to the right of the point `right` or, if it does not fit on the screen there, to the
    // left of the point `left`. Both are in screen coordinates. `size` is the size of the picture. Hides the
    // window if the item has no preview.
    void Show(const WCmnUI_ListItem& newItem, POINT right, POINT left, SIZE size);

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnPaint();

    WCmnUI_CellCombo* owner = nullptr;
    WCmnUI_ListItem item;
};
