#pragma once

#include <memory>

#include "items/Guid.h"
#include "platform/glazier.h"

class ICmnUI_FrameWrkMgr;
class WCmnUIDropSource;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;

// Drags items between bars while the user customises them, and edits the bars afterwards. What is dragged, and from where,
// stays here; the data of the drag only say that there is an item.
class WDragMgr {
public:
    using Str = TmsStringT<wchar_t>;

    static constexpr DWORD Refused = 0x08000000;  // an item is over a window that does not take it

    WDragMgr();
    virtual ~WDragMgr();
    WDragMgr(const WDragMgr&) = delete;
    WDragMgr& operator=(const WDragMgr&) = delete;

    virtual void OnTimer();

    void BeginToolbarDrag(_ICmnUI_UIItemContainer& container, _ICmnUI_UIItem& item, CPoint screenPoint,
                          ICmnUI_FrameWrkMgr* manager);
    void BeginItemDrag(const WCmnUI_Guid& item, ICmnUI_FrameWrkMgr* manager);  // from the lists of commands
    void SetDragTarget(_ICmnUI_UIItemContainer& container, const Str& mode, int index);
    void StopDragTimer();

    void SetCustomizeMode(bool on) { customizeMode = on; }
    bool IsCustomizeMode() const { return customizeMode; }
    bool IsDragAllowed() const;  // in customise mode, or with Alt and the left button held
    bool IsDragging() const { return dragging; }
    const Str& GetItemGuid() const { return itemGuid; }
    WCmnUI_GlobalItemProperties* GetItemProperties() const { return itemProperties; }
    bool IsNotRemovable() const { return notRemovable; }  // the source keeps the item: only copies

private:
    void Reset();
    void RunDrag();
    void InsertAtTarget();
    void RemoveFromSource();
    void MoveToTarget();
    void MakeFloatingBar();

    Str sourceBar;
    Str sourceMode;
    int sourceIndex = -1;
    Str targetBar;
    Str targetMode;
    int targetIndex = -1;
    Str itemGuid;
    WCmnUI_GlobalItemProperties* itemProperties = nullptr;
    CRect itemRect;  // on the screen
    bool notRemovable = false;
    ICmnUI_FrameWrkMgr* frameworkManager = nullptr;
    Glazier::WTimer timer;
    bool pending = false;
    bool customizeMode = false;
    bool dragging = false;
    std::unique_ptr<WCmnUIDropSource> dropSource;
};
