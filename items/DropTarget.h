#pragma once

#include "platform/clip-browser/clip.h"
#include "platform/utils.h"

class WCmnUI_UIItemContainerWnd;
class WDragMgr;
class _ICmnUI_UIItem;

// Takes dragged items, and other data, for an item container.
class WCmnUIDropTarget : public TmsClip::DropTarget {
public:
    explicit WCmnUIDropTarget(WCmnUI_UIItemContainerWnd& container) : container(container) {}

    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

private:
    WDragMgr* GetDragMgr() const;
    DWORD GetItemEffect(_ICmnUI_UIItem* item, DWORD keyState) const;
    void EnterItem(_ICmnUI_UIItem* item);

    WCmnUI_UIItemContainerWnd& container;
    _ICmnUI_UIItem* hovered = nullptr;  // compared only
};
