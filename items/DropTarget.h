#pragma once

#include "platform/clipboard.h"

class _ICmnUI_UIItem;

// Takes items that are dragged in customise mode, and data for the items, on behalf of an item container's
// window.
class WCmnUIDropTarget : public TmsClip::DropTarget {
public:
    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

private:
    _ICmnUI_UIItem* hoveredItem = nullptr;  // only ever compared
};
