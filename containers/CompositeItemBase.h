#pragma once

#include <unordered_map>

#include "containers/CompositeItemVisualChild.h"
#include "containers/DockSource.h"
#include "containers/ICompositeItem.h"
#include "items/Control.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "platform/glazier/painter.h"

// The window that every container and command bar is built on. It is an item of the container above it, and
// the control of an element, too.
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
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override;  // null while it is in no container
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

    // The item that it is in its parent
    unsigned GetCommandID() const override { return 26493; }
    int IsItemVisible() const override;
    int DoesItemAcceptFocus() const override;
    int OnItemKillFocus() override;
    int OnItemNavigateIn(NavigateBy how) override;
    // Takes the keyboard on from an item that is hidden now, to what has come in its place.
    void GoOnBeside(HWND hidden);
    int IsMnemonicHandled(MSG* message) override;
    CMNUI_DOCK_POSITION GetDockPanelPosition() override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& info) const override;
    Framework::ImageList GetImageList() override { return WCmnUI_Control::GetImageList(); }
    void OnMnemonicFired() override {}  // the items inside have heard it
    Glazier::IMixinHost* GetMixinHost() override { return GetContainerMixins(); }
    int CreateItem(CWnd* parent) override;
    void DestroyItem() override;
    using CWnd::Create;
    using WCmnUI_UIItem_Wnd::CreateItem;

    // Its control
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

    // Moves a container with all that is in it. False: nothing has changed.
    static bool TransferItem(ICompositeItem* moving, ICompositeItem* destination, int position);
    // Puts one of its items before the one at `position`; answers where it is then, -1 when it is not here.
    int MoveItem(_ICmnUI_UIItem* item, int position);
    // Lets go of an item without destroying it; answers where it was, -1 when it was not here.
    int DetachItem(_ICmnUI_UIItem* item);
    int IndexOfItem(_ICmnUI_UIItem* item);  // in the current mode, -1: not there
    // Among all elements, for a new one before the item at `position`; -1: at the end.
    static int IndexOfElementAt(_ICmnUI_UIItemContainer& container, int position);
    static CSize ClampToLayoutProperties(const Framework::LayoutProperties& properties, CSize size);
    void SetHitTestTransparent(bool transparent) { hitTestTransparent = transparent; }

protected:
    // In a page that keeps the keyboard, Tab leads through bars and panels and on.
    bool AllowWrapAround(bool, unsigned key) override {
        return key != VK_TAB || GetFocusStyle() != Focus_Stays;
    }
    bool HandleKeyMessage(MSG* message) override;
    static unsigned GetInnerEdge(
        int side);  // WGlazier's edge towards what lies inside, of a bar docked there

    // Makes the window and then the item.
    virtual bool CreateItem(CWnd* parent, IVisual* parentVisual);

    // The control's wishes
    void EnableControl(int enable) override;
    void ShowControl(int show) override;
    void SetToolTip(Str text) override { SetToolTipText(text); }

    // Layout
    void InvalidateCachedLayout() override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    const Glazier::IMetrics& GetLayoutMetrics() const override;
    CSize FitScrollBars();
    virtual CRect GetContentEdge() { return {}; }  // that stays free around the items

    // WCmnUI_UIItemContainerWnd
    void InvalidateContainerLayout() override { InvalidateLayout(); }
    void UpdateOwnBindings() override;
    Framework::UI::IPlatformElement* GetContainerElement() override { return GetPlatformElement(); }

    void PaintGroupFrame(WGlazier& painter, const Framework::DCXCDC& dc, const CRect& rect,
                         const Glazier::StyleRecord& style, bool fill, bool withCaption);

    IElement* element = nullptr;  // both while an element has this window
    IVisual* parentLink = nullptr;
    int pendingInsertIndex = -1;  // of the next child

private:
    void SetLineSteps();  // a notch of the wheel is as long on every screen
    void WithoutElements(TmsUtils::function_view<void()> change);
    bool KeepsHeaderItems() const;
    bool EnterFirstOf(const std::vector<_ICmnUI_UIItem*>& items, NavigateBy how);
    bool HasItemThat(int (*holds)(const _ICmnUI_UIItem&)) const;

    struct HeightCache {
        int scale = 0;  // the density that the heights are for
        std::unordered_map<int, int> preferred, minimum;
    };
    HeightCache heights;
    bool itemsEnabled = true;
};
