/*
 * Changes the cursor, drawing and width of a windowless push button; clicks and bindings work as
 * in the base template.
 */
#pragma once

#include "buttons/WindowlessButtonImpl.h"

// A button that looks like a link.
class WWindowlessLinkButtonImpl : public WWindowlessButtonImpl<WCmnUI_UIItem_Button> {
public:
    WWindowlessLinkButtonImpl(WButton& control, bool centered)
        : WWindowlessButtonImpl<WCmnUI_UIItem_Button>(control), centered(centered) {}

    int OnItemSetCursor() override;

protected:
    void DrawUIItem(const Framework::DCXCDC& dc) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    // Affects the drawing only, not the layout.
    bool centered;
};
