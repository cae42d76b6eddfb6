#pragma once

#include "binding/DropData.h"
#include "binding/EventBinding.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockItem.h"
#include "containers/DragSourceMixin.h"
#include "containers/IViewHost.h"
#include "containers/TabStripMixin.h"
#include "frames/Element.h"
#include "items/LayoutMgr.h"
#include "items/WithBindings.h"

class WDockHost;
class WTrackerWnd;
class WViewContainer;
class WViewHostElement;

// Holds views or dockers as pages and shows one of them, with a tab for each. The category of the host is
// "view+document", "view+docker", "view+tab" or one of the application's, and decides which pages the host
// accepts.
class WViewHost : public WithBindings<WViewHost, WCompositeItemBase>,
                  public Framework::ILayoutMgr,
                  public Framework::IDockTarget,
                  public Framework::IDockItem,
                  public Framework::Internal::IViewHost,
                  public WDragSourceMixin,
                  public ITabStripOwner {
public:
    using WCompositeItemBase::Str;
    explicit WViewHost(WCmnUI_GlobalItemProperties& properties);
    ~WViewHost() override;

    static BindingMap GetBindingMap();
    static WXmlNode GetXmlTemplate(IDataContext* context, const WXmlNode& node);

    // IViewHost
    Framework::Internal::IAbstractDockItem* GetAbstractDockItem() override { return this; }
    const Framework::Internal::IAbstractDockItem* GetAbstractDockItem() const override { return this; }
    Str GetCategory() override { return category.GetValue(); }
    int ViewCount() override;
    void ActivateCurrentView(bool focus, int reason) override { ActivateView(activeId, focus, reason); }
    void ActivateView(const WCmnUI_Guid& id, bool focus, int reason) override;
    void Deactivate() override;
    bool CloseView(const WCmnUI_Guid& id, bool immediately, bool askView) override;
    bool CloseAllViews(bool askViews) override;
    bool QueryCanCloseView(const WCmnUI_Guid& id) override;
    bool QueryCanClose() override;
    void ToggleViewMenu(const WCmnUI_Guid& id) override;
    bool AttachView(int index, Framework::IDockItem* item) override;
    void CollectViewElements(std::vector<WView*>& views) override;
    void RefreshForCategory(const Str& category) override;
    Framework::Internal::IViewContainer* GetViewContainerAt(int index) override;
    Framework::Internal::IViewContainer* FindViewContainer(const WCmnUI_Guid& id) override;
    void ToggleCollapsed() override;
    bool IsCollapsed() override { return collapsed; }
    bool IsHidden() override { return hidden != 0; }
    Framework::IDockItem* AsDockItem() override { return this; }
    bool HasDataContext(IDataContext* context) override { return GetDataContext() == context; }
    using WCompositeItemBase::QueryCanClose;

    // IDockItem
    void GetCategory(Str& dockCategory) override { dockCategory = L"host+" + category.GetValue(); }
    Framework::IDockSource* GetDockSource() override;
    void GetGuid(Str& guid) override { WCompositeItemBase::GetGuid(guid); }
    bool CanDockAt(DockPosition position) override;
    bool MatchesCategory(const Str& other) override;
    bool PrefersFill() override { return category.GetValue() != L"view+docker"; }
    _ICmnUI_UIItem* AsUIItem() override { return this; }
    void SetDockPosition(DockPosition position) override;
    void SetDockTarget(Framework::IDockTarget*) override { InvalidateLayoutMetrics(); }
    void GetScreenRect(CRect& rect) override;
    void GetLayoutProperties(Framework::LayoutProperties& properties) override;
    bool SharesFillSpace() override;
    const Glazier::IMetrics& GetLayoutMetrics() const override {
        return WCompositeItemBase::GetLayoutMetrics();
    }
    using WCompositeItemBase::GetLayoutProperties;

    // IDockTarget
    void DragEnter(const DropZone& zone, Framework::IDockItem* item) override;
    bool DragOver(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    void DragLeave(const DropZone& zone, Framework::IDockItem* item) override;
    bool AcceptsModifiers(Framework::Modifier modifiers) override;
    bool Drop(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    using WCompositeItemBase::DragEnter;

    // IDockSource
    bool ReleaseDockItem(Framework::IDockItem* item) override;

    // ILayoutMgr
    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    // ITabStripOwner
    std::span<const Glazier::TabStyle> GetTabStyles() override;
    int GetTabHeight() override { return IsLargeTabs() ? 28 : 20; }
    bool IsHostActive() override { return tabStrip.IsHostActive(); }
    bool IsLargeTabs() override { return false; }
    void OnTabClicked(const Str& id) override;
    void OnTabClose(const Str& id) override { CloseView(id, false, true); }
    void OnNewTab() override;
    void OnWelcomeTab() override;

    // Overrides of WCompositeItemBase
    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return this; }
    bool UpdateItems() override;
    void OnItemDestroyed(_ICmnUI_UIItem* item) override;
    Framework::Internal::IViewHost* AsViewHost() override { return this; }
    std::vector<DropZone> CollectDropZones(Framework::IDockItem* item) override;
    void ShowItem(int show, Framework::IWindowMover& mover) override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    unsigned long _GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                 CPoint point) override;
    int DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) override;
    Glazier::IMixinHost* GetContainerMixins() override { return &mixinHost; }
    BOOL PreTranslateMessage(MSG* message) override;
    _ICmnUI_UIItem* ItemFromPoint(CPoint point, bool anyItem) override;
    bool CanHostItem(INavigableItem* item) override;  // false for pages that are not active
    bool AllowWrapAround(bool forward, unsigned key) override;
    _ICmnUI_UIItem* FocusNextItem(bool& endReached, unsigned key) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    // Called by the element of a view that closes. `index`: where its page was, or -1 if it had none.
    void OnViewClosing(int index, const WCmnUI_Guid& id, bool hadFocus);
    bool ContainsFocus() const;      // true also if the host's own window has the focus
    void ActivateTab(int position);  // index among all tabs but the welcome tab
    void ActivateNeighbor(int step);
    const CRect& GetPageRect() const { return pageRect; }
    const Str& GetActiveId() const { return activeId; }
    void SetInPlaceActive(bool active) { inPlaceActive = active; }
    bool IsInPlaceActive() const { return inPlaceActive; }
    bool UsesPlatformTabHost() const;  // true: this host does not draw the tabs itself
    bool UsesExternalTabHost() const {
        return UsesPlatformTabHost() && tabHost.GetValue() == L"platform+external";
    }
    const CoordinateSystem& GetHostCoordinateSystem() const { return *system; }
    int GetCollapsedThickness();            // thickness of the tab strip
    void SetCollapsedState(bool collapse);  // changes only this host, unlike ToggleCollapsed
    // Docked panels have their tabs on the side away from the documents.
    void UpdateTabSide();

protected:
    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItemBase::CreateItem;
    void GetWindowClassName(Str& name) override { name = L"ViewHost"; }
    void PaintBackground(const Framework::DCXCDC& dc) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    void UpdateAvailableForImageList() override { tabStrip.SetImages(WCmnUI_Control::GetImageList()); }
    void ShowControl(int show) override;

    bool AllowsDrag() override { return !IsTabHost(); }
    void OnDragStart(CPoint point) override;
    void OnDragMove(CPoint point) override;
    void OnDragDrop(CPoint point) override;
    void OnDragCancel() override;

private:
    // Ignores the second press of a double click: the first one may have moved the next button under the
    // pointer.
    struct CloseButton : Glazier::WFontGlyphButton {
        using WFontGlyphButton::WFontGlyphButton;
        bool OnMouseDoubleClick(int, CPoint, unsigned) override { return true; }
    };

    bool IsDocumentHost() const { return category.GetValue() == L"view+document"; }
    bool IsDockerHost() const { return category.GetValue() == L"view+docker"; }
    bool IsTabHost() const { return category.GetValue() == L"view+tab"; }
    bool ShowsTabStrip() const { return tabString != 0 && !UsesPlatformTabHost(); }
    bool IsTransposed() const { return system->IsTransposed(); }
    WViewHostElement* GetHostElement() const;
    _ICmnUI_UIItem* GetPage(int index);
    int IndexOfPage(const Str& id);
    void SelectPage(const Str& id);   // for the user, so `activePage` is written
    int IndexOfPageFromTab(int tab);  // page of this tab, or of the next tab that has one
    WDockHost* GetDockHost();
    bool IsActiveHostOfCategory();

    void ActivatePage(int index, bool focus, int reason);
    void UpdateActiveViewContext(_ICmnUI_UIItem* page);
    void SetActive(bool active);
    void ApplyTabSide();
    int FindTabSide() const;
    void UpdateFrameSizing();
    void AnchorFrame();
    void CloseIfEmpty();
    void SetUpTabStrip();
    bool AttachPage(int index, Framework::IDockItem* item);
    bool MovePage(int index, Framework::IDockItem* item);
    void EndDragFeedback();
    void ShowInsertion(int index);

    CSize GetRoomAround();
    CRect GetBorder();
    void CalculateChrome(const CRect& client);
    void LayoutInPlace(CRect rect, Framework::IWindowMover& mover);
    void PlacePage(_ICmnUI_UIItem* page, const CRect& area, Framework::IWindowMover& mover);
    void MarkPageShown(_ICmnUI_UIItem* page, bool shownPage);
    const WTabStripTab* FindTabNamed(const Str& id);
    Str GetPersistentPageId(const Str& id);
    bool IsCollapseEnabled();
    bool UsesCollapseButton() const;
    void PlaceButtons(const CRect& client);
    void PaintInsertionMarker(const Framework::DCXCDC& dc);
    std::shared_ptr<Framework::DropData> MakeDropData(const TmsClip::DataPtr& data, unsigned long flags);
    void OnTabStringChanged() { ApplyTabSide(); }
    void OnHiddenChanged() { InvalidateLayout(); }

    bool IsOnButton(CPoint point);
    bool TakesFocusAt(CPoint point, bool isTyping) override;
    void ReturnFocusToDocument();
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnNcHitTest(CPoint point);

    ITamsoBinding<WXmlNode> views;
    ITamsoBinding<Str> category;
    ITamsoBinding<Str> tabHost;
    ITamsoBinding<Str> activePage;
    ITamsoBinding<int> titleBar;
    ITamsoBinding<int> tabString;
    ITamsoBinding<int> hidden;
    ITamsoBinding<Framework::DropDataPtr> onDragOver;
    ITamsoBinding<Framework::DropDataPtr> onDrop;
    IEventBinding onAddButton;
    IEventBinding onWelcomeButton;
    ITamsoBinding<TmsUtils::Any> getTabHostHandle;
    ITamsoBinding<int> tabHostHeight;
    ITamsoBinding<int> tabHostWidth;

    WUserInterfaceMgr* registry = nullptr;  // the manager that lists this host
    const CoordinateSystem* system;
    int tabSide = Glazier::TabSide_Top;
    // If this differs from `activeId`, the next layout moves the focus to the active page.
    Str previousActiveId;
    Str activeId;  // empty if no page is active, as in a collapsed host
    int insertionIndex = -1;
    int draggedTab = -1;
    std::unique_ptr<WTrackerWnd> dragTracker;
    std::unique_ptr<WTrackerWnd> dockTracker;
    CRect dragRect;     // of the dragged tab or host, relative to the pressed point
    CRect pressedPart;  // tab, title or strip; a release on it is a click
    // The pointer has left `pressedPart` since the press, so a release on it does not collapse the panel.
    bool hasMovedOffPart = false;
    bool inPlaceActive = false;
    bool collapsed = false;
    // Set when this host is expanded, reset by the next Arrange. Until then, a floating frame around the host
    // is fitted to its content; afterwards, the frame keeps its size.
    bool needsFrameSizing = false;

    CRect titleRect;  // this and the following rectangles: in client coordinates
    CRect captionRect;
    CRect bandRect;   // the tab strip and the buttons beside it
    CRect stripRect;  // the tab strip alone
    CRect pageRect;

    Glazier::CWndMixinHost mixinHost;
    Glazier::WFontGlyphButton collapseButton;
    CloseButton closeButton;
    WTabStripMixin tabStrip;
};
