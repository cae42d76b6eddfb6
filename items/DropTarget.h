#pragma once

#include "platform/clipboard.h"

class _ICmnUI_UIItem;

// The drop target of an item container. Accepts items that the user drags to customize a bar, and data that
// is dropped on the items.
class WCmnUIDropTarget : public TmsClip::DropTarget {
public:
    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

private:
    _ICmnUI_UIItem* hoveredItem = nullptr;  // never dereferenced
};
