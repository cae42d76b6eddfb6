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

// Drags items off, along and between bars while the user customises them: it runs the drag and changes the
// bars at its end. One for each framework manager.
class WDragMgr {
public:
    using Str = TmsStringT<wchar_t>;

    WDragMgr();
    virtual ~WDragMgr();
    WDragMgr(const WDragMgr&) = delete;
    WDragMgr& operator=(const WDragMgr&) = delete;

    // Customise mode is on, or Alt and the left mouse button are down.
    bool IsDragAllowed() const;
    void SetCustomizeMode(bool on) { customizeMode = on; }
    bool IsCustomizeMode() const { return customizeMode; }

    // A press on an item of a container, `point` on the screen. The drag begins unless the button is released
    // soon.
    void BeginToolbarDrag(_ICmnUI_UIItemContainer& container, _ICmnUI_UIItem& item, CPoint point,
                          ICmnUI_FrameWrkMgr* manager);
    // Out of the lists of commands. Throws when there is no picture to drag.
    void BeginItemDrag(const WCmnUI_Guid& item, ICmnUI_FrameWrkMgr* manager);
    void StopDragTimer();
    void SetDragTarget(_ICmnUI_UIItemContainer& container, const Str& modeGuid,
                       int index);  // where it was dropped
    // Who has moved or sized an item goes on working in the document, unless it was in a menu that is open.
    // It stays selected for who customises the rest, too.
    void LeaveBar(ICmnUI_FrameWrkMgr* manager);

    bool IsDragging() const { return dragging; }
    bool IsRemovable() const { return !notRemovable; }  // false: the source keeps its item
    const WCmnUI_Guid& GetItemGuid() const { return itemGuid; }
    bool IsDraggedItem(const _ICmnUI_UIItem* item) const { return item && item == sourceItem; }
    WCmnUI_GlobalItemProperties* GetItemProperties() const;  // null: there are none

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
    int sourceIndex = -1;                        // as the documents count
    const _ICmnUI_UIItem* sourceItem = nullptr;  // only ever compared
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

WDragMgr* DragMgrOf(ICmnUI_FrameWrkMgr* manager);  // null where there is none, and without a manager
