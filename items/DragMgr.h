#pragma once

#include <memory>

#include "items/Guid.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/timer.h"
#include "platform/mfc/values.h"
#include "platform/ole/data.h"

class ICmnUI_FrameWrkMgr;
class WCmnUIDropSource;
class WCmnUI_BarDataMgr;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;

// Lets the user customize bars by dragging items: within a bar, to another one, or off it. Runs the drag and
// changes the bars when it ends. Owned by the framework manager.
class WDragMgr {
public:
    using Str = TmsStringT<wchar_t>;

    WDragMgr();
    virtual ~WDragMgr();
    WDragMgr(const WDragMgr&) = delete;
    WDragMgr& operator=(const WDragMgr&) = delete;

    // Whether customize mode is on, or Alt and the left mouse button are down.
    bool IsDragAllowed() const;
    void SetCustomizeMode(bool on) { customizeMode = on; }
    bool IsCustomizeMode() const { return customizeMode; }

    // To be called for a press on an item; `point` is on the screen. Begins a drag after a short delay
    // if the button is still down, and customize mode is on or Alt is down.
    void BeginToolbarDrag(_ICmnUI_UIItemContainer& container, _ICmnUI_UIItem& item, CPoint point,
                          ICmnUI_FrameWrkMgr* manager);
    // Drags an item from a list of commands. Throws if the item does not exist or cannot be created, or if
    // there is no picture to drag.
    void BeginItemDrag(const WCmnUI_Guid& item, ICmnUI_FrameWrkMgr* manager);
    void StopDragTimer();
    // Sets the place where the item was dropped.
    void SetDragTarget(_ICmnUI_UIItemContainer& container, const Str& modeGuid, int index);
    // To be called after an item was moved or resized. Returns the focus to the document, except from dialogs
    // and open menus. The item stays selected only in customize mode.
    void ReturnFocusFromBar(ICmnUI_FrameWrkMgr* manager);

    bool IsDragging() const { return dragging; }
    bool IsRemovable() const { return !notRemovable; }  // false: a drag only copies the item
    const WCmnUI_Guid& GetItemGuid() const { return itemGuid; }
    bool IsDraggedItem(const _ICmnUI_UIItem* item) const { return item && item == sourceItem; }
    WCmnUI_GlobalItemProperties* GetItemProperties() const;  // null: the item has no definition

protected:
    virtual void OnTimer();

private:
    friend class DragMgrTest;

    void Reset();
    void RunDrag();
    void FinishDrag(DROPEFFECT effect);
    bool IsSameMode() const { return sourceBar == targetBar && sourceMode == targetMode; }
    bool IsDroppedOnItself() const;
    WCmnUI_BarDataMgr* GetBars() const;
    Str GetGuidToInsert() const;
    bool InsertAtTarget();
    void MoveToTarget();
    void RemoveFromSource(int index);
    void MakeFloatingBar();

    Str sourceBar;
    Str sourceMode;
    WCmnUI_Guid itemGuid;
    CRect itemRect;                              // on the screen
    int sourceIndex = -1;                        // the item's index among the bar's items in the document
    const _ICmnUI_UIItem* sourceItem = nullptr;  // never dereferenced
    bool notRemovable = false;
    Str targetBar;
    Str targetMode;
    int targetIndex = -1;
    ICmnUI_FrameWrkMgr* frameworkManager = nullptr;
    Glazier::WTimer timer;
    bool dragPending = false;
    bool customizeMode = false;
    bool dragging = false;
    std::unique_ptr<WCmnUIDropSource> dropSource;
};

WDragMgr* DragMgrOf(ICmnUI_FrameWrkMgr* manager);  // null: no manager, or one without a drag manager
