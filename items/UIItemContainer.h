#pragma once

#include <vector>

#include "items/DockPosition.h"
#include "items/Guid.h"
#include "items/ItemAppearance.h"
#include "items/NavigableItem.h"
#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"

class CWnd;
class ICmnUI_FrameWrkMgr;
class ICompositeItem;
class IDataContext;
class IElement;
class IPopupDialogOwner;
class IVisual;
class WXmlNode;
class _ICmnUI_ItemBundle;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;
class _ICmnUI_UIItemContainerData;
class _ICmnUI_UIItemFactory;
namespace Framework {
class ILayoutMgr;
class WLayoutItem;
}  // namespace Framework

// The side of its parent to which a container is docked, and how it is centered there.
struct CMNUI_DOCK_FLAGS {
    unsigned side = CMNUI_DOCK_TOP;
    unsigned alignment = 0;  // 1: centered horizontally, 256: centered vertically

    bool operator==(const CMNUI_DOCK_FLAGS&) const = default;
};

struct CMNUI_SCROLL_RECORD {
    int position = 0;
    int extent = 0;
    int lineStep = 30;
    int page = 0;
    // The highest `position` at which empty space may be visible below the content. Such a position is needed
    // to show one of the last items at the top. 0: no empty space is allowed.
    int pinned = 0;
};

// The interface of an item container for its items.
class _ICmnUI_UIItemContainer {
public:
    enum Kind : int { Standalone = 0, Toolbar = 1, Menu = 2, Docker = 8 };
    enum GroupPosition : int { First = 0, Middle = 1, Last = 2, Alone = 3 };

    virtual ~_ICmnUI_UIItemContainer() = default;

    // Items. `position` is an index among the items of `mode`. The functions that insert an item return -1 if
    // they fail.
    virtual int InsertItem(const TmsStringT<wchar_t>& mode, const WCmnUI_Guid& item, const WXmlNode& node,
                           int position, int hint, bool byNode) = 0;
    // Inserts an item without adding it to the document.
    virtual int InsertGeneratedItem(const TmsStringT<wchar_t>& mode, const WCmnUI_Guid& item,
                                    IDataContext* context, int position) = 0;
    virtual int RemoveItem(const TmsStringT<wchar_t>& mode, int position, int hint) = 0;
    virtual void OnItemDestroyed(_ICmnUI_UIItem* item) = 0;
    virtual void DestroyItems() = 0;
    virtual void NotifyCustomizeChanged() = 0;
    virtual _ICmnUI_UIItemContainerData* GetContainerData() = 0;
    virtual _ICmnUI_ItemBundle* FindItem(const WCmnUI_Guid& guid) = 0;
    virtual _ICmnUI_UIItem* ItemFromPoint(CPoint point, bool anyItem) = 0;

    // Layout.

    // The argument tells where the container is. 2: docked at the left or right; 4: floating; 1: anywhere
    // else.
    virtual Framework::ILayoutMgr* GetItemLayoutMgr(int) { return nullptr; }
    virtual CMNUI_SCROLL_RECORD* GetScrollRecord(bool vertical) = 0;
    virtual bool ContainerIsHorizontal() const = 0;
    virtual bool IsHorizontalLayout() const = 0;
    virtual bool SetOrientationOverride(int value) = 0;  // 0 none, 1 horizontal, 2 vertical
    virtual int GetOrientationOverride() const = 0;
    virtual Framework::WLayoutItem* AsLayoutItem() = 0;
    virtual const Glazier::IMetrics& GetMetrics() = 0;
    virtual int GetItemCell(_ICmnUI_UIItem*) { return -1; }
    virtual unsigned GetColumnCount() { return 0; }  // 0: no fixed number
    virtual unsigned GetValueA() = 0;
    virtual unsigned GetValueB() = 0;
    virtual void SetValueA(unsigned value) = 0;
    virtual void SetValueB(unsigned value) = 0;
    virtual void ClearItemRects() = 0;
    virtual bool GetItemRect(unsigned index, CRect& rect) = 0;
    virtual bool SetItemRect(unsigned index, const CRect& rect) = 0;
    virtual void ContainerSetDockPosition(DockPosition position) = 0;
    virtual CMNUI_DOCK_FLAGS GetDockPosition() const = 0;
    virtual void SetDockPositionFlags(const CMNUI_DOCK_FLAGS& flags) = 0;

    // State and look of the items.
    virtual bool UpdateItems() = 0;
    virtual bool AreItemsEnabled() const { return true; }  // false: disables all items
    virtual _ICmnUI_UIItemFactory* GetItemFactory() = 0;
    virtual int GetContainerKind() = 0;
    virtual bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) = 0;
    virtual unsigned long ContainerGetItemTextColor() = 0;
    // What happens to the focus after the user has used an item.
    enum FocusStyle : int { Focus_Returns = 0, Focus_LeavesOnCommit = 1, Focus_Stays = 2 };
    virtual int GetFocusStyle() { return Focus_Returns; }

    // Mouse capture, commands, focus.
    virtual CWnd* SetItemCapture(_ICmnUI_UIItem* item) = 0;
    virtual bool ReleaseItemCapture() = 0;
    virtual _ICmnUI_UIItem* GetCapturedItem() = 0;
    virtual bool PostCommand(unsigned short id, unsigned short code, HWND control) = 0;
    virtual bool IsNavigationKey(unsigned key) = 0;
    virtual _ICmnUI_UIItem* FocusNextItem(bool& endReached, unsigned key) = 0;
    virtual _ICmnUI_UIItem* FocusPreviousItem(bool& endReached, unsigned key) = 0;
    // Gives the focus to `item`, or to the first item that can take the focus if `item` is null. Returns the
    // item that had the focus before; null: none. When the former item loses the focus, it may commit its
    // text. If this destroys the new item or the container, the result is null, too.
    virtual _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) = 0;
    virtual _ICmnUI_UIItem* GetFocusItem() = 0;
    virtual void GetFocusItemGuid(WCmnUI_Guid& guid) = 0;
    virtual void KillItemFocus() = 0;
    virtual bool IsInFlyout() { return false; }
    virtual TmsStringT<wchar_t> ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                               IPopupDialogOwner& owner) = 0;
    virtual bool ContainerDoesKeyShowFlyout(unsigned key) = 0;
    virtual bool ContainerDoesKeyHideFlyout(unsigned key) = 0;
    virtual bool StartItemTimer(_ICmnUI_UIItem* item) = 0;
    virtual void StopItemTimer() = 0;
    virtual int GetFlyoutDelayTime() { return 0; }

    // The window, its modes and its place in the tree.
    virtual CWnd* GetContainerWnd() = 0;
    virtual bool SetCurrentMode(const TmsStringT<wchar_t>& mode) = 0;
    virtual const TmsStringT<wchar_t>& GetCurrentModeGuid() = 0;
    virtual void ResetContainerData(_ICmnUI_UIItemContainerData* data) = 0;
    virtual void RecreateItems() = 0;
    virtual Glazier::Font ContainerGetItemFont() = 0;
    virtual ICmnUI_FrameWrkMgr* GetFrameWrkMgr() = 0;
    virtual IDataContext* GetDataContext() const = 0;
    virtual int GetButtonAppearance() = 0;
    virtual GroupPosition GetGroupPosition(_ICmnUI_UIItem& item, bool anyKind) = 0;
    virtual bool IsTouchbar() { return false; }
    virtual bool IsMenu() { return false; }
    virtual _ICmnUI_UIItem* AsUIItem() { return nullptr; }
    virtual ICompositeItem* AsCompositeItem() { return nullptr; }
    virtual IElement* GetElement() { return nullptr; }
    virtual IElement* GetParentElement() { return nullptr; }
    virtual IVisual* GetParentVisual() { return nullptr; }
    virtual void GetBackgroundColor(COLORREF& color) = 0;
    virtual int GetBackgroundKind() = 0;

    virtual void InvalidateRect(const RECT* rect, BOOL erase = TRUE) = 0;
    virtual void GetClientRect(RECT* rect) const = 0;
    virtual void ClientToScreen(RECT* rect) const = 0;
    virtual void Invalidate(BOOL erase = TRUE) = 0;
    virtual void ScreenToClient(POINT* point) const = 0;

    virtual bool HandlesRightButtonUp() { return false; }
    virtual bool GetCreatedFlag() { return false; }
    virtual bool ContainerIsCustomizeModeOn() { return false; }
    virtual bool IsLayoutContainer() { return false; }  // true: a panel whose items the user cannot customize
    virtual bool IsCommandBarContainer() { return false; }
    virtual bool HidesDisabledItems() { return false; }
    virtual void HideDisabledItems() {}
    virtual bool IsInDialUpOrModelessDialog() { return false; }
    virtual bool IsTouchOrPenPress(CPoint) { return false; }
    virtual void OnItemInserted(const TmsStringT<wchar_t>&, const WCmnUI_Guid&, int, int) {}
    virtual void OnItemRemoved(const TmsStringT<wchar_t>&, int, int) {}
    virtual void GetPlatformWindow(Framework::PEHandle& window) = 0;
    virtual void SetContentExtent(int width, int height) = 0;
    virtual Framework::ILayoutMgr* GetLayoutMgrForDock() = 0;
    virtual bool CanHostItem(INavigableItem* item) = 0;
};
