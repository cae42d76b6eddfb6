#pragma once

#include <memory>
#include <vector>

#include "items/IUIItem.h"
#include "items/ItemDrawingMgr.h"

class WItemHighlight;

// The event that is sent when an item is destroyed. Its parameter points to a CMNUI_ITEM_DESTROYED.
inline constexpr UINT CMNUI_EVENT_ITEM_DESTROYED = 2;
struct CMNUI_ITEM_DESTROYED {
    const wchar_t* guid;
    int reserved;
    ICmnUI_UIItem* item;
};

// The base of every live item: one object for each item placed in a container.
class WCmnUI_UIItem : public _ICmnUI_UIItem, public TmsUtils::LifetimeTracked {
public:
    WCmnUI_UIItem();
    ~WCmnUI_UIItem() override;
    WCmnUI_UIItem(const WCmnUI_UIItem&) = delete;
    WCmnUI_UIItem& operator=(const WCmnUI_UIItem&) = delete;

    // ICmnUI_UIItem
    const WCmnUI_Guid& GetGUID() const override;
    unsigned GetCommandID() const override;
    int GetCaptionText(TmsStringT<wchar_t>& text) const override;
    int GetLongPromptText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipHeaderText(TmsStringT<wchar_t>& text) const override;
    int GetToolTipGuid(TmsStringT<wchar_t>& text) const override;
    int GetFirstShortCutKeyText(TmsStringT<wchar_t>& text) const override;
    int SetCaptionText(const wchar_t* text) override;
    int SetLongPromptText(const wchar_t* text) override;
    int SetToolTipText(const wchar_t* text) override;
    bool DoesItemSupportCustomization() const override;  // false for generated items, which are not saved
    ICmnUI_FrameWrkMgr* GetFrameWorkMgr() const override;
    CWnd* GetParentContainerWnd() const override;
    const TmsStringT<wchar_t>& GetNewForVersion() const;

    // _ICmnUI_UIItem
    unsigned GetItemStyle() const override { return itemStyle; }
    void SetItemStyle(unsigned style) override { itemStyle = style; }
    void AddItemStyle(unsigned style) override { itemStyle |= style; }
    int SetLength(unsigned length) override;
    CMNUI_DOCK_POSITION GetOrientation() override;
    unsigned GetMinItemLen() const override;
    int OnItemMouseEnter() override;
    int OnItemMouseLeave() override;
    int OnItemKillFocus() override;
    int IsMnemonicHandled(MSG* message) override;
    int EnableItem(int enable) override;
    int IsMouseOverItem() const override { return mouseOver; }
    int IsKeyboardFocusOnItem() const override { return keyboardFocus; }
    int IsItemVisible() const override;
    const WCmnUI_GlobalItemProperties& GetGlobalProperties() const override { return *globalProperties; }
    void SetGlobalProperties(WCmnUI_GlobalItemProperties& properties) override;
    IDataContext* GetDataContext() const override;
    void SetCommandID(unsigned id) override;
    Framework::ImageList GetImageList() override { return {}; }
    int GetIcon(TmsStringT<wchar_t>& icon) const override;
    int SetIcon(const TmsStringT<wchar_t>& icon) override;
    _ICmnUI_UIItemContainer* GetItemContainer() override;
    const _ICmnUI_UIItemContainer* GetItemContainer() const override;
    int SetItemContainer(_ICmnUI_UIItemContainer* container) override;
    void SetItemBundle(_ICmnUI_ItemBundle* newBundle) override { bundle = newBundle; }
    _ICmnUI_ItemBundle* GetItemBundle() const override { return bundle; }
    Glazier::Font GetItemFont() override;
    unsigned long GetItemTextColor() const override;
    unsigned GetUpdateHint() const override { return updateHint; }
    void SetUpdateHint(unsigned hint) override { updateHint = hint; }
    unsigned GetItemIndex() const override;
    bool SetForcedHidden(TmsStringT<wchar_t> reason, bool hide, bool relayout) override;
    bool GetForcedHidden(TmsStringT<wchar_t> reason) const override;
    bool IsExcluded() const override;
    void SetExcluded(bool excluded) override;
    int SetPlaceHolderParent(_ICmnUI_UIItem* parent) override;
    _ICmnUI_UIItem* GetPlaceHolderParent() const { return placeHolderParent; }
    CMNUI_DOCK_POSITION GetDockPanelPosition() override;
    void SetRestrictedLen(unsigned length) override { restrictedLength = length; }
    unsigned GetRestrictedLen() const override { return restrictedLength; }
    int IsCustomizeModeOn() override;
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    void UpdateItemRepresentation() override;
    bool IsItemFrameworkHidden() const override;
    int InvalidateItem(int erase) override;
    int RedrawItem() override;
    int OnItemNavigateIn(NavigateBy how) override;
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using _ICmnUI_UIItem::CreateItem;
    void DrawEx(const Framework::DCXCDC& dc) override;
    int DrawSelectionRect(CDC* dc) override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    void SetButtonBasicStyle(unsigned long style) override;
    unsigned long GetButtonBasicStyle() const override;
    unsigned long _GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                 CPoint point) override;
    int DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) override;
    void DragEnter(const WCmnUI_Guid& guid) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;
    int IsHorizontal() const override;
    void SetItemVisibility(int visible) override;

    // INavigableItem
    void ShowItem(int show, Framework::IWindowMover& mover) override;
    void DestroyItem() override;
    int IsItemEnabled() const override { return enabled; }
    int DoesItemAcceptFocus() const override;
    int OnItemSetFocus() override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    int OnItemLButtonDown(unsigned, CPoint) override { return 0; }
    int OnItemLButtonUp(unsigned, CPoint) override { return 0; }
    int OnItemKeyDown(unsigned, unsigned, unsigned) override { return 0; }
    int DoesKeyShowFlyout(unsigned key) const override;
    int DoesKeyHideFlyout(unsigned key) const override;

    // Framework::ILayoutItem
    Framework::ILayoutItem* GetParentLayoutItem() override;
    std::vector<Framework::ILayoutItem*> GetChildrenLayoutItems() override { return {}; }
    void InvalidateCachedLayout() override;

    // Returns the focus to the document view, unless the item or its container keeps it.
    void ThrowFocusToDocumentIfRequired();
    // Places the window that highlights the item, if there is one.
    void PositionOverlay(unsigned flags, Framework::IWindowMover& mover);

    // Called by programs that use this library, never by the library itself.
    const wchar_t* GetComponentName() const;  // null when empty

protected:
    WCmnUI_GlobalItemProperties& GlobalProperties() const { return *globalProperties; }
    bool HasGlobalProperties() const { return globalProperties != nullptr; }
    bool IsForcedHidden() const { return !forcedHiddenReasons.empty(); }
    std::unique_ptr<_ICmnUI_ItemDrawingMgr> GetItemDrawingMgr() const;
    void FireCommand(unsigned short id, unsigned short code, HWND window) override;
    void InvalidateParentLayout();  // clears the cached layout of the item and its parents

    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    const Glazier::IMetrics& GetLayoutMetrics() const override;
    CRect GetPadding() override { return CRect(1, 1, 1, 1); }

private:
    friend struct CMNUI_DRAWINGMGR_ITEMSTATE;

    void OnCaptionChanged();
    void OnBitmapChanged();
    CSize MeasureFace();
    _ICmnUI_UIItemContainer* Container() const;
    DockPosition GetDefaultDockPosition();
    // Whether the item is vertical when it is measured without a dock side (CMNUI_DOCK_NONE).
    bool IsVerticalByDefault() const;
    // Reads an attribute of the element that places the item in its container.
    TmsStringT<wchar_t> GetPlacementText(const wchar_t* attribute) const;

    WCmnUI_GlobalItemProperties* globalProperties = nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    unsigned restrictedLength = 0xFFFFFFFF;
    int enabled = 0;
    int shown = 0;
    int visible = 1;
    int mouseOver = 0;
    int keyboardFocus = 0;
    unsigned itemStyle = 0;
    mutable unsigned basicStyle = 0xFFFFFFFF;  // not read yet
    unsigned updateHint = 0;
    _ICmnUI_UIItem* placeHolderParent = nullptr;
    // Can highlight the item as a new feature of the program. Despite the name, this object also hides the
    // item if the item's element in the toolbar or menu has excluded='true'.
    std::unique_ptr<WItemHighlight> highlight;
    CSize contentSize;  // of picture and caption; 0 x 0: not measured
    std::vector<TmsStringT<wchar_t>> forcedHiddenReasons;
};
