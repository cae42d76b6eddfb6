#pragma once

#include "commandbars/BarInstance.h"
#include "commandbars/TBCPopupDialogOwner.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockItem.h"
#include "containers/DragSourceMixin.h"
#include "items/FixedWidthLayoutMgr.h"
#include "items/ItemIterator.h"
#include "items/WithBindings.h"
#include "platform/glazier/things.h"

class IPopup;
struct FlyoutBarOptions;
class WCmnUI_ToolBarData;
class WFrameWindow;
class WUserInterfaceMgr;

// The element "toolbar": the window of a command bar. Docked, it is one row, and items that do not fit move
// to a pop-up. Floating, it may have several rows.
class WToolbarContainer : public WithBindings<WToolbarContainer, WCompositeItemBase>,
                          public WDragSourceMixin,
                          public Framework::ILayoutMgr,
                          public Framework::IDockItem,
                          public Framework::Internal::IBarInstance {
public:
    using WCompositeItemBase::Str;

    explicit WToolbarContainer(WCmnUI_GlobalItemProperties& properties);
    ~WToolbarContainer() override;

    static BindingMap GetBindingMap();

    // As a container

    // The last parameter tells whether the Return key may move the focus to the document. In a bar, the
    // Return key may always do this, so the parameter is ignored.
    bool Create(IVisual* visual, _ICmnUI_ItemBundle* bundle, IElement* newElement, bool) override {
        return WCompositeItemBase::Create(visual, bundle, newElement, true);
    }
    int InsertItem(const Str& mode, const WCmnUI_Guid& item, const WXmlNode& node, int position, int hint,
                   bool byNode) override;
    int RemoveItem(const Str& mode, int position, int hint) override;
    void OnItemDestroyed(_ICmnUI_UIItem* item) override;
    void OnItemRemoved(const Str& mode, int position, int hint) override;
    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return this; }
    int GetContainerKind() override { return Toolbar; }
    ICmnUI_FrameWrkMgr* GetFrameWrkMgr() override;  // also valid before Create
    bool UpdateItems() override;
    int IsItemVisible() const override;
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    void KillItemFocus() override;
    bool IsInFlyout() override;
    Str ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context, IPopupDialogOwner& owner) override;
    int GetButtonAppearance() override;
    // Returns the frame's visual if the frame is a flyout or directly contains the bar, otherwise null.
    IVisual* GetParentVisual() override;
    bool HandlesRightButtonUp() override { return true; }
    bool GetCreatedFlag() override { return createdFlag; }
    bool ContainerIsCustomizeModeOn() override;
    bool IsCommandBarContainer() override { return true; }
    bool HidesDisabledItems() override;
    void HideDisabledItems() override;
    // True in a floating frame of panels or toolbars, and in a dialog with the attribute "modeless" or
    // "dialUp", but without "popUp". False for a bar at the left or right edge of such a window: this bar is
    // laid out vertically, like a docked one.
    bool IsInDialUpOrModelessDialog() override;
    bool IsTouchOrPenPress(CPoint point) override;
    void InvalidateLayout() override { WCompositeItemBase::InvalidateLayout(); }
    const AFX_MSGMAP* GetMessageMap() const override;
    Framework::Internal::IBarInstance* AsBarInstance() override { return this; }

    // ILayoutMgr
    void Measure(Framework::LayoutProperties& properties) override;
    void SaveLayout(WXmlCompositeNode& node) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override { rowsLayoutMgr.ResetMeasure(); }
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    // IBarInstance
    Framework::Internal::IBarData* GetBarData() override;
    void GetGuid(Str& guid) override { WCompositeItemBase::GetGuid(guid); }
    const Str& GetCurrentModeGuid() override { return WCompositeItemBase::GetCurrentModeGuid(); }
    int InsertItem(const WXmlNode& node, const Str& mode, const WCmnUI_Guid& item, int position, int value,
                   int hint) override;
    bool IsVisible() override;
    void GetClientRect(RECT* rect) const override { CWnd::GetClientRect(rect); }
    void DropBarData() override;
    void RecreateBarData() override;
    bool IsFloating() override { return IsInDialUpOrModelessDialog(); }
    void UpdateFrameChrome() override;
    void InvalidateItemLayouts() override;
    const Glazier::IMetrics& GetMetrics() override {
        return cachedMetrics ? *cachedMetrics : WCompositeItemBase::GetMetrics();
    }
    _ICmnUI_UIItemContainer* GetItemContainer() override { return WCompositeItemBase::GetItemContainer(); }
    using WCompositeItemBase::GetItemContainer;
    _ICmnUI_UIItemContainer* AsItemContainer() override { return this; }
    IDataContext* GetDataContext() const override { return WCompositeItemBase::GetDataContext(); }
    void MoveTo(POINT point) override;
    _ICmnUI_UIItem* GetFocusItem() override { return WCompositeItemBase::GetFocusItem(); }

    // IDockItem
    void GetCategory(Str& out) override { out = category.GetValue(); }
    Framework::IDockSource* GetDockSource() override;
    bool CanDockAt(DockPosition position) override { return position != DockPosition_Fill; }
    bool MatchesCategory(const Str& other) override;
    bool PrefersFill() override { return false; }
    _ICmnUI_UIItem* AsUIItem() override { return this; }
    void SetDockPosition(DockPosition position) override;
    void SetDockTarget(Framework::IDockTarget*) override { InvalidateLayoutMetrics(); }
    void GetScreenRect(CRect& rect) override { WCompositeItemBase::GetScreenRect(rect); }
    void GetLayoutProperties(Framework::LayoutProperties& properties) override;
    using WCompositeItemBase::GetLayoutProperties;
    bool SharesFillSpace() override { return false; }
    int GetGripperRoom(bool horizontal);  // length of the gripper and its gap along the row; 0: no gripper
    const Glazier::IMetrics& GetLayoutMetrics() const override {
        return WCompositeItemBase::GetLayoutMetrics();
    }

    WFrameWindow* GetFrameElement();

protected:
    // Arranges the items in rows that wrap, with gaps that the bar sets.
    class RowsLayoutMgr : public WCmnUI_FixedWidthLayoutMgr {
    public:
        RowsLayoutMgr(_ICmnUI_UIItemContainer& container, CSize gaps)
            : WCmnUI_FixedWidthLayoutMgr(container) {
            SetGaps(gaps);
        }
        void SetGaps(CSize gaps) {
            itemGap = gaps.cx;
            rowGap = gaps.cy;
        }
    };

    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItemBase::CreateItem;
    void GetWindowClassName(Str& name) override;
    void GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool HandleKeyMessage(MSG* message) override;
    bool TakesFocusAt(CPoint point, bool isTyping) override;
    Glazier::IMixinHost* GetContainerMixins() override { return &mixinHost; }

    void OnDragStart(CPoint point) override;
    void OnDragMove(CPoint point) override;
    void OnDragDrop(CPoint point) override;
    void OnDragCancel() override;

    LRESULT OnToolTipQuery(WPARAM request, LPARAM query);
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnMouseMove(UINT flags, CPoint point);
    IPopupDialogOwner* GetPopupOwner();  // owner of the pop-up dialog around the bar; null: none

    // Shows a bar as a flyout of this one. Returns the GUID of the flyout's dialog, or an empty text if the
    // flyout did not open.
    Str OpenFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context, IPopupDialogOwner& owner,
                      const FlyoutBarOptions& options);
    // Returns the item at the pointer, if the tooltip controller asks for that, else null.
    _ICmnUI_UIItem* GetToolTipItem(WPARAM request, LPARAM query);
    static LRESULT RefuseToolTip(LPARAM query);
    static bool HasTextFace(_ICmnUI_UIItem& item);
    // If the message is a press of Alt or F10, closes open menus, gives the focus back and returns true.
    // False: a repeat of the held key. nullopt: any other message.
    std::optional<bool> ReturnFocusByMenuKey(const MSG& message);
    // Calls `call` with each item of the current mode. In a vertical bar, a button may stand in for an item
    // that is too wide.
    template <class F>
    void ForEachItem(F&& call) {
        if (!containerData) return;
        WCmnUI_ItemIterator items(containerData, GetCurrentModeGuid());
        items.Start();
        const int horizontal = IsHorizontalLayout();
        for (_ICmnUI_UIItem* item = nullptr; items.NextItem(&item, horizontal);) call(*item);
    }

    WCmnUI_ToolBarData* GetToolBarData();
    bool HasGripper();

    WCmnUI_Guid flyoutDialogGuid;  // the dialog of the flyout that an item has opened last
    CRect gripperRect;             // empty: no gripper

    // Keeps the bar's density and the look of its items, so that they are determined only once while the bar
    // is updated, measured, arranged or painted.
    class LookCache {
    public:
        explicit LookCache(WToolbarContainer& bar) : bar(bar), alive(&bar), isOutermost(!bar.cachedMetrics) {
            if (isOutermost) bar.cachedMetrics = &bar.GetMetrics();
        }
        ~LookCache() {
            if (!isOutermost || !alive) return;
            bar.cachedMetrics = nullptr;
            bar.cachedLooks.clear();
        }
        LookCache(const LookCache&) = delete;
        LookCache& operator=(const LookCache&) = delete;

    private:
        WToolbarContainer& bar;
        const Alive alive;
        bool isOutermost;
    };

private:
    // Shows the toolbar's name as a tooltip.
    class Gripper : public Glazier::WHotTrackedLikeThing {
    public:
        using WHotTrackedLikeThing::WHotTrackedLikeThing;
        Str text;

    protected:
        bool ThingWantTip() override { return !text.IsEmpty(); }
        void ThingGetTipInfo(Glazier::ThingTipInfo& info) override { info.text = text; }
    };

    struct MeasuredItem {
        _ICmnUI_UIItem* item;
        bool overflow;  // whether the item was hidden by overflow before measuring
        bool redundant;
    };
    struct OverflowEntry {
        Str guid;
        CMNUI_ITEM_CATEGORY category;
        bool operator==(const OverflowEntry&) const = default;
    };
    // Gaps between the items, margins, and the size of the buttons at the end of the bar. Palettes have no
    // gaps and no such buttons.
    struct Scheme {
        CSize spacing;
        int glyph = 0;  // width and height of the buttons at the end of the bar
        CRect padding;
    };

    void FindItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info);

    void MakeBarData();
    void AddEndCaps();
    void ApplyCurrentMode();
    void OnLayoutPropertyChanged() { InvalidateLayout(); }
    void SetSideOf(DockPosition position);
    const CoordinateSystem& GetFlow() const;
    DockPosition GetBarSide();
    Scheme GetScheme();
    // Follows flyouts and pop-ups back to the bar from which the first one was opened. Returns this bar if no
    // other bar has opened it.
    WToolbarContainer& GetLaunchingBar();

    bool IsNotLaidOut();
    void MeasureFloating(Framework::LayoutProperties& properties, const Scheme& scheme);
    void MeasureRow(Framework::LayoutProperties& properties, const Scheme& scheme);
    bool ArrangeFloating(const CRect& rect, Framework::IWindowMover& mover);
    void ArrangeRow(CRect rect, Framework::IWindowMover& mover);
    void PlaceGripper();
    class RowFiller;
    void DistributeItems(CRect& rect, Framework::IWindowMover* mover);
    bool HasOverflow() const;

    void OnPaint();
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnNcHitTest(CPoint) { return HTCLIENT; }
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    LRESULT OnContextMenu(WPARAM wParam, LPARAM lParam);
    void OnQuickCustomize();
    void OnShowOverflow();
    void ProvideOverflowItems();
    // Called when other items overflow than before. If the pop-up with these items is open, it would
    // otherwise go on showing entries that the data no longer contain.
    void UpdateOverflowPopup();
    IPopup* FindOwnPopup(const wchar_t* dialog);
    void OpenAt(const CRect& clientRect, WBasePopupDialogOwner& owner, const wchar_t* dialog);

    ITamsoBinding<WCmnUI_Guid> currentMode;
    ITamsoBinding<int> customizable;
    ITamsoBinding<int> supportsQuickCustomized;
    ITamsoBinding<int> supportsOverflow;
    ITamsoBinding<int> locked;
    ITamsoBinding<int> hidden;
    ITamsoBinding<Str> category;
    ITamsoBinding<Str> buttonTheme;
    RowsLayoutMgr rowsLayoutMgr;  // used while the bar floats
    WTBContextPopupDialogOwner contextOwner;
    WTBOverflowPopupDialogOwner overflowOwner;
    WTBCQuickCustPopupDialogOwner quickCustomizeOwner;
    std::vector<std::pair<int, CMNUI_ITEM_APPEARANCE>> cachedLooks;  // by kind of item
    const Glazier::IMetrics* cachedMetrics = nullptr;
    std::vector<MeasuredItem> measuredItems;
    std::vector<OverflowEntry> overflowList;
    Str droppedMode;          // the current mode, saved by DropBarData for RecreateBarData
    int contentLength = 0;    // measured length of all items and the gaps between them
    bool hasRows = false;     // last measured as a floating bar, which may have several rows
    bool isInOneRow = false;  // whether a floating bar has only one row
    int arrangedDensity = 0;
    bool createdFlag = false;  // the bar was created while customizing
    bool mayBeFilled = false;  // the user may add items: the bar is shown even if it is empty
    Glazier::CWndMixinHost mixinHost;
    Gripper gripper;
    Glazier::WFontGlyphButton quickCustomizeButton;
    Glazier::WFontGlyphButton overflowButton;
};
