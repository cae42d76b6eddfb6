#pragma once

#include "items/DockPosition.h"
#include "items/Guid.h"
#include "items/ItemAppearance.h"
#include "items/LayoutItem.h"
#include "items/NavigableItem.h"
#include "platform/clipboard.h"
#include "platform/glazier/images.h"
#include "platform/glazier/mixins.h"
#include "platform/host/unknown.h"

class CDC;
class CWnd;
class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_AbstractItemVisitor;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_ItemBundle;
class _ICmnUI_UIItemContainer;
class CMNUI_ITEM_INIT_INFO;

enum CMNUI_ITEM_CATEGORY : int {
    CMNUI_ITEM_NONE = 0,
    CMNUI_ITEM_BUTTON = 2,
    CMNUI_ITEM_DROPDOWN = 3,      // drop-down, menu and flyout buttons
    CMNUI_ITEM_TIMED_FLYOUT = 4,  // tool and timed flyout buttons
    CMNUI_ITEM_WINDOWED = 6,      // windowed and cross-platform controls
    CMNUI_ITEM_STATUS_TEXT = 7,   // status texts and color swatches
    CMNUI_ITEM_SEPARATOR = 8,
    CMNUI_ITEM_INVISIBLE = 9,  // invisible buttons, group marks, spacers
};

// The interface of an item for programs: its identity and its texts. The getters of texts return 0 if the
// text is empty.
class ICmnUI_UIItem : public ICmnUI_Unknown {
public:
    virtual const WCmnUI_Guid& GetGUID() const = 0;
    virtual unsigned GetCommandID() const = 0;
    virtual int GetCaptionText(TmsStringT<wchar_t>& text) const = 0;
    virtual int GetLongPromptText(TmsStringT<wchar_t>& text) const = 0;
    virtual int GetToolTipText(TmsStringT<wchar_t>& text) const = 0;
    virtual int GetToolTipHeaderText(TmsStringT<wchar_t>& text) const = 0;
    virtual int GetToolTipGuid(TmsStringT<wchar_t>& text) const = 0;
    virtual int GetFirstShortCutKeyText(TmsStringT<wchar_t>& text) const = 0;
    virtual int SetCaptionText(const wchar_t* text) = 0;
    virtual int SetToolTipText(const wchar_t* text) = 0;
    virtual int ShowShortCutOnToolTipHeader() const { return 1; }
    virtual bool DoesItemSupportCustomization() const { return false; }
    virtual ICmnUI_FrameWrkMgr* GetFrameWorkMgr() const = 0;
    virtual CWnd* GetParentContainerWnd() const = 0;

    // Called by programs that use this library, never by the library itself.
    virtual int SetLongPromptText(const wchar_t* text) = 0;
};

// The interface through which a container uses its items.
class _ICmnUI_UIItem : public ICmnUI_UIItem, public INavigableItem, public Framework::WLayoutItem {
public:
    using NavigateBy = ::NavigateBy;

    virtual void AddItemStyle(unsigned style) = 0;
    virtual int SetLength(unsigned length) = 0;
    virtual CMNUI_DOCK_POSITION GetOrientation() = 0;
    virtual int IsSizeable() { return 0; }
    virtual unsigned GetMinItemLen() const = 0;
    // Returns the value for SetLength that gives the item this width.
    virtual unsigned GetLengthForWidth(int width) { return static_cast<unsigned>(width); }
    virtual int OnItemLButtonDblClk(unsigned, CPoint) { return 0; }
    virtual int OnItemRButtonDown(unsigned, CPoint) { return 0; }
    virtual int OnItemRButtonUp(unsigned, CPoint) { return 0; }
    virtual int OnItemRButtonDblClk(unsigned, CPoint) { return 0; }
    virtual int OnItemMouseMove(unsigned, CPoint) { return 0; }
    virtual int OnItemContextMenu(CWnd*, CPoint) { return 0; }
    virtual int OnItemMouseEnter() = 0;
    virtual int OnItemMouseLeave() = 0;
    virtual int OnItemSetCursor() { return 0; }
    virtual int OnItemKillFocus() = 0;
    virtual int IsMnemonicHandled(MSG* message) = 0;
    virtual int EnableItem(int enable) = 0;
    virtual int CheckItem(int) { return 0; }
    virtual int GetCheckState() const { return 0; }
    virtual int SetItemRadio(int) { return 0; }
    virtual void UpdateItem() {}
    virtual int IsMouseOverItem() const = 0;
    virtual int IsKeyboardFocusOnItem() const = 0;
    virtual int IsItemVisible() const = 0;
    virtual int WantReturn() const { return 0; }
    virtual const WCmnUI_GlobalItemProperties& GetGlobalProperties() const = 0;
    virtual void SetGlobalProperties(WCmnUI_GlobalItemProperties& properties) = 0;
    virtual IDataContext* GetDataContext() const = 0;
    virtual void SetCommandID(unsigned id) = 0;
    virtual Framework::ImageList GetImageList() = 0;
    virtual int GetIcon(TmsStringT<wchar_t>& icon) const = 0;
    virtual int SetIcon(const TmsStringT<wchar_t>& icon) = 0;
    virtual Framework::UI::IPlatformElement* GetPlatformElement() { return nullptr; }
    virtual _ICmnUI_UIItemContainer* GetItemContainer() = 0;
    virtual const _ICmnUI_UIItemContainer* GetItemContainer() const = 0;
    virtual int SetItemContainer(_ICmnUI_UIItemContainer* container) = 0;
    virtual void SetItemBundle(_ICmnUI_ItemBundle* bundle) = 0;
    virtual _ICmnUI_ItemBundle* GetItemBundle() const = 0;
    virtual Glazier::Font GetItemFont() = 0;
    virtual unsigned long GetItemTextColor() const = 0;
    virtual CMNUI_ITEM_CATEGORY GetItemCategory() const = 0;
    virtual unsigned GetItemIndex() const = 0;
    virtual bool SetForcedHidden(TmsStringT<wchar_t> reason, bool hide, bool relayout) = 0;
    virtual bool GetForcedHidden(TmsStringT<wchar_t> reason) const = 0;
    virtual bool IsExcluded() const = 0;
    virtual void SetExcluded(bool excluded) = 0;
    virtual int SetPlaceHolderParent(_ICmnUI_UIItem* parent) = 0;
    virtual CMNUI_DOCK_POSITION GetDockPanelPosition() = 0;
    virtual CRect GetMargins() { return CRect(); }
    virtual CRect GetSystemEdgeMargins() { return CRect(); }
    virtual unsigned GetDropDownArrowWidth() const { return 0; }
    virtual int IsCustomizeModeOn() = 0;
    virtual int IsUsingAutoBuddy() const { return 0; }
    virtual int ForceTooltipOn() const { return 0; }
    virtual int InitItem(CMNUI_ITEM_INIT_INFO* info) = 0;
    virtual void SetOrientation(CMNUI_DOCK_POSITION) {}
    virtual void UpdateItemRepresentation() = 0;
    virtual bool IsItemFrameworkHidden() const = 0;
    virtual int InvalidateItem(int erase) = 0;
    virtual int RedrawItem() = 0;
    virtual int SetTool(unsigned) { return 0; }
    virtual void Ok() {}
    virtual void Cancel() {}
    virtual int OnItemNavigateIn(NavigateBy how) = 0;
    virtual void OnMnemonicFired() {}
    virtual bool IgnoreContainerUpdate() const { return false; }
    virtual int CreateItem(_ICmnUI_UIItemContainer& container) = 0;
    virtual void DrawEx(const Framework::DCXCDC& dc) = 0;
    virtual int DrawSelectionRect(CDC* dc) = 0;
    virtual int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const = 0;
    virtual int ForceVerticalItemOrientation(int) { return 1; }
    virtual void SetButtonBasicStyle(unsigned long style) = 0;
    virtual unsigned long GetButtonBasicStyle() const = 0;
    virtual bool IsFlyoutBarOwner() { return false; }
    // Whether a navigation key may move the focus from this item to the given one. Null: no item follows.
    virtual bool AllowsFocusMoveTo(_ICmnUI_UIItem*) { return true; }
    virtual bool HasEnabledContent() { return false; }
    virtual bool IsContentHolder() { return false; }
    virtual bool CanJoinButtonGroup() { return false; }
    // Adds entries of the item's own to a native menu. False: the item has none, so the caller adds an
    // ordinary entry.
    virtual bool AddNativeMenuEntries(HMENU) { return false; }
    virtual void SetSubMenu(HMENU) {}
    virtual void OnItemTimer() {}
    virtual void OnCustomizeModeChanged() {}
    virtual Glazier::IMixinHost* GetMixinHost() { return nullptr; }
    virtual bool WantsKey(unsigned) { return false; }
    virtual unsigned long _GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                         CPoint point) = 0;
    virtual int DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) = 0;
    virtual void DragEnter(const WCmnUI_Guid& guid) = 0;
    virtual void OnItemPreview() {}
    virtual void OnItemCancelPreview() {}
    virtual void QueryPreventClose(bool&) {}
    virtual void QueryCanClose(bool&) {}
    virtual int CreateItem(CWnd*) { return 1; }
    virtual int IsHorizontal() const = 0;
    virtual DockPosition GetDefaultGridContainerCellDockPosition() const { return DockPosition_Left; }
    virtual void SetItemVisibility(int visible) = 0;

    _ICmnUI_UIItem* GetNavigableUIItem() override { return this; }

    // Called by programs that use this library, never by the library itself.
    virtual unsigned GetItemStyle() const = 0;
    virtual void SetItemStyle(unsigned style) = 0;
    virtual unsigned GetUpdateHint() const = 0;
    virtual void SetUpdateHint(unsigned hint) = 0;
    virtual void SetRestrictedLen(unsigned length) = 0;
    virtual unsigned GetRestrictedLen() const = 0;
    virtual void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) = 0;

protected:
    virtual void DrawUIItem(const Framework::DCXCDC&) {}
    virtual void FireCommand(unsigned short id, unsigned short code, HWND window) = 0;
};
