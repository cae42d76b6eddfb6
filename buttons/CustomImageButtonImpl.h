/*
 * Joins a windowless button item to its control, so that a click and a fired command both end in
 * Button().Invoke().
 */
#pragma once

#include "buttons/WindowlessButtonImpl.h"

// A button with the appearance "customImage". It ignores "sizeType", "depressable" and "clickAtPos".
class WCustomImageButtonImpl : public WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>,
                               public AbstractButtonImpl {
public:
    explicit WCustomImageButtonImpl(WButton& control)
        : WBaseWindowlessButtonImpl<WCmnUI_UIItem_Button>(control), AbstractButtonImpl(control) {}

    int CreateItem(_ICmnUI_UIItemContainer& container) override { return CreateBoundItem(container); }
    using WCmnUI_UIItem::CreateItem;

protected:
    // The arguments are ignored: what runs depends on the control alone.
    void FireCommand(unsigned short, unsigned short, HWND) override { Button().Invoke(); }
};
