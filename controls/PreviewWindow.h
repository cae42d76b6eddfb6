#pragma once

#include "binding/ListItem.h"
#include "platform/mfc/window.h"

class WCmnUI_CellCombo;

// Shows the preview of one cell beside the open grid of a cell combo.
class WCmnUI_PreviewWindow : public CWnd {
public:
    ~WCmnUI_PreviewWindow() override { DestroyWindow(); }

    void CreateFor(WCmnUI_CellCombo& combo);  // anew, and hidden
    // At the right of the grid, or at its left where the screen ends. `size` is that of the picture.
    void Show(const WCmnUI_ListItem& newItem, POINT right, POINT left, SIZE size);

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnPaint();

    WCmnUI_CellCombo* owner = nullptr;
    WCmnUI_ListItem item;
};
