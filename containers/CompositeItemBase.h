#pragma once

#include <unordered_map>

#include "containers/CompositeItemVisualChild.h"
#include "containers/DockSource.h"
#include "containers/ICompositeItem.h"
#include "items/Control.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "platform/glazier/painter.h"

// Base of the windows of containers and command bars. As a WCmnUI_Control, such a window holds the bindable
// properties of its element in the UI document. As an item, it can be placed in another container.
class WCompositeItemBase : public WCmnUI_UIItemContainerWnd,
                           public WCmnUI_UIItem_Wnd,
                           public WCmnUI_Control,
                           public ICompositeItemVisualChild,
                           public ICompositeItem,
                           public Framework::IDockSource {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WCompositeItemBase(WCmnUI_GlobalItemProperties& properties);
    ~WCompositeItemBase() override;

    // _ICmnUI_UIItemContainer
    bool UpdateItems() override;
    bool AreItemsEnabled() const override { return itemsEnabled; }
    _ICmnUI_UIItemContainerData* GetContainerData() override { return containerData; }
    Framework::WLayoutItem* AsLayoutItem() override { return this; }
    const Glazier::IMetrics& GetMetrics() override;
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override;  // null until Create
    IDataContext* GetDataContext() const override { return WCmnUI_UIItem_Wnd::GetDataContext(); }
    bool IsTouchbar() override;
    bool IsMenu() override;
    _ICmnUI_UIItem* AsUIItem() override { return this; }
    ICompositeItem* AsCompositeItem() override { return this; }
    IElement* GetElement() override { return element; }
    IElement* GetParentElement() override;
    IVisual* GetParentVisual() override;
    void GetPlatformWindow(Framework::PEHandle& window) override {
        WCmnUI_UIItemContainerWnd::GetPlatformWindow(window);
    }
    int GetFocusStyle() override;
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    void ResetContainerData(_ICmnUI_UIItemContainerData* data) override;
    void RecreateItems() override;

    // As an item of the container around it
    unsigned GetCommandID() const override { return 26493; }
    int IsItemVisible() const override;
    int DoesItemAcceptFocus() const override;
    int OnItemKillFocus() override;
    int OnItemNavigateIn(NavigateBy how) override;
    // Moves the focus away from an item that was hidden or disabled: to the nearest item after it, else
    // before it. The buttons of a dialog are tried last.
    void FocusNeighborOf(HWND hidden);
    bool FocusFirstItem() { return FocusFirstOf(GetItems(), NavigateBy_Next); }  // false: none accepts it
    int IsMnemonicHandled(MSG* message) override;
    CMNUI_DOCK_POSITION GetDockPanelPosition() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& info) const override;
    Framework::ImageList GetImageList() override { return WCmnUI_Control::GetImageList(); }
    void OnMnemonicFired() override {}  // the container's items handle mnemonics
    Glazier::IMixinHost* GetMixinHost() override { return GetContainerMixins(); }
    int CreateItem(CWnd* parent) override;
    void DestroyItem() override;
    using CWnd::Create;
    using WCmnUI_UIItem_Wnd::CreateItem;

    // As a control
    _ICmnUI_UIItem* GetUIItem() override { return this; }

    // ICompositeItemVisualChild
    bool Create(IVisual* visual, _ICmnUI_ItemBundle* bundle, IElement* element,
                bool returnFocusToDocument) override;
    void InsertChild(_ICmnUI_ItemBundle* bundle, int position) override;
    void RemoveChild(_ICmnUI_ItemBundle* bundle) override;

    // ICompositeItem
    Framework::Internal::IBarInstance* AsBarInstance() override { return nullptr; }
    Framework::Internal::IViewHost* AsViewHost() override { return nullptr; }
    Framework::Internal::IDockHost* AsDockHost() override { return nullptr; }
    void GetGuid(Str& guid) override;
    void GetScreenRect(CRect& rect) override;
    Framework::Internal::IAbstractDockItem* GetParentComposite() override;
    int IndexInParent() override;
    void SetPendingInsertIndex(int index) override { pendingInsertIndex = index; }
    void ReorderChildren(const std::vector<IElement*>& elements) override;
    std::vector<DropZone> CollectDropZones(Framework::IDockItem*) override { return {}; }
    void SaveLayout(WXmlCompositeNode& node) override;
    void SetDock(DockPosition position) override;
    void SetCollapsed(bool collapsed) override;
    void SetParentVisual(IVisual* visual) override;
    void InvalidateLayout() override { WCmnUI_UIItem_Wnd::InvalidateLayout(); }
    _ICmnUI_UIItemContainer* AsItemContainer() override { return this; }

    // IDockSource
    bool ReleaseDockItem(Framework::IDockItem* item) override;

    // Layout
    Framework::ILayoutItem* GetParentLayoutItem() override;
    std::vector<Framework::ILayoutItem*> GetChildrenLayoutItems() override;
    void InvalidateLayoutMetrics() override;
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    int GetWidthForSpecificHeight(int height, bool minimum) override;

    // Moves a container, with all its items, before the item at `position` in another container.
    static bool TransferItem(ICompositeItem* moving, ICompositeItem* destination, int position);
    // Moves an item of this container before the one at `position`. Returns the new index; -1: not an item of
    // this container.
    int MoveItem(_ICmnUI_UIItem* item, int position);
    // Removes an item without destroying it. Returns its former index; -1: not an item of this container.
    int DetachItem(_ICmnUI_UIItem* item);
    int IndexOfItem(_ICmnUI_UIItem* item);  // -1: not an item of the container's current mode
    // Returns the index of the child element whose item is at `position`; -1: there is none. The index may
    // differ from `position`, since hidden elements have no item.
    static int IndexOfElementAt(_ICmnUI_UIItemContainer& container, int position);
    static CSize ClampToLayoutProperties(const Framework::LayoutProperties& properties, CSize size);
    void SetHitTestTransparent(bool transparent) { hitTestTransparent = transparent; }

protected:
    // Whether the focus moves from the last item back to the first. In views, and where items keep the focus
    // after use (Focus_Stays), for example in dialogs, Tab moves the focus out of the container instead.
    bool AllowWrapAround(bool forward, unsigned key) override;
    bool HandleKeyMessage(MSG* message) override;
    // Returns the inner edge of a bar that is docked at `side`: WGlazier::Bottom for a bar at the top, for
    // example. 0: the bar is not docked at a side.
    static unsigned GetInnerEdge(int side);

    virtual bool CreateItem(CWnd* parent, IVisual* parentVisual);

    // WCmnUI_Control
    void EnableControl(int enable) override;
    void ShowControl(int show) override;
    void SetToolTip(Str text) override { SetToolTipText(text); }

    // Layout
    void InvalidateCachedLayout() override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    const Glazier::IMetrics& GetLayoutMetrics() const override;
    CSize FitScrollBars();
    virtual CRect GetContentEdge() { return {}; }  // margin around the items

    // WCmnUI_UIItemContainerWnd
    void InvalidateContainerLayout() override { InvalidateLayout(); }
    void UpdateOwnBindings() override;
    Framework::UI::IPlatformElement* GetContainerElement() override { return GetPlatformElement(); }

    void PaintGroupFrame(WGlazier& painter, const Framework::DCXCDC& dc, const CRect& rect,
                         const Glazier::StyleRecord& style, bool fill, bool withCaption);

    IElement* element = nullptr;  // null until Create, like parentLink
    IVisual* parentLink = nullptr;
    int pendingInsertIndex = -1;  // index for the next child that is inserted; -1: not set

private:
    void SetLineSteps();  // scales the steps, so that the wheel scrolls equally far on every screen
    void ChangeWithHiddenElements(TmsUtils::function_view<void()> change);
    bool KeepsHeaderItems() const;
    bool FocusFirstOf(const std::vector<_ICmnUI_UIItem*>& items, NavigateBy how);
    bool HasItemThat(int (*holds)(const _ICmnUI_UIItem&)) const;

    struct HeightCache {
        int scale = 0;  // the heights below are valid for this scale of the screen
        std::unordered_map<int, int> preferred, minimum;
    };
    HeightCache heights;
    bool itemsEnabled = true;
};
