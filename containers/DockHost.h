#pragma once

#include <array>
#include <map>
#include <memory>
#include <span>

#include "binding/DropData.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockTarget.h"
#include "containers/DragSourceMixin.h"
#include "containers/IDockHost.h"
#include "items/LayoutAxis.h"
#include "items/LayoutMgr.h"
#include "items/WithBindings.h"

class WTrackerWnd;
class WViewHost;

// The layout of a dock host as last measured: its children, lined up in a row, and the gaps between them.
// Lengths are in pixels, along the host's axis.
struct DockHostLayout {
    enum ResizeKind : int { Resize_None = 0, Resize_Leading = 1, Resize_Trailing = 2, Resize_Both = 3 };
    struct Gap {
        _ICmnUI_UIItem* leading = nullptr;   // null: start of the row
        _ICmnUI_UIItem* trailing = nullptr;  // null: end of the row
        // How an item that is dropped into this gap will be docked: Left, Right or Fill. If the host docks
        // its items at the top and bottom, MapDockPosition converts Left to Top and Right to Bottom.
        DockPosition position = DockPosition_NotRead;
        int thickness = 0;
        CRect rect;  // in the client area; set by the last arrange
        int resizeKind = Resize_None;
    };
    struct Track {
        int weight = 0;
        int preferred = 0;
        int minimum = 0;
        bool fixed = false;
        DockPosition position = DockPosition_NotRead;
    };
    struct Child {
        _ICmnUI_UIItem* item = nullptr;  // null: a placeholder for the remaining room
        DockPosition position = DockPosition_NotRead;
        size_t track = 0;
        Framework::LayoutProperties properties;
        Framework::LayoutProperties measured;  // `properties` before the height was fitted to the width
        int leadingMargin = 0;
        int trailingMargin = 0;
    };
    static constexpr size_t MaxTracks = 256;  // further children share the last track

    std::vector<Gap> gaps;
    std::vector<Track> tracks;
    std::vector<Child> children;
    int totalWeight = 0;
};

// Describes the gap between two neighbors, depending on the sides to which they are docked. At the start and
// end of the row, DockPosition_NotRead stands for the missing neighbor.
struct DockHostGapRule {
    enum class Reach { Nowhere, HalfNeighbor, DraggedThickness };
    // A dock position that an item can get in this gap. While the item is dragged, a marker shows its new
    // place. `leading` and `trailing`: how much of each neighbor the marker covers.
    struct Place {
        DockPosition position = DockPosition_NotRead;
        Reach leading = Reach::Nowhere;
        Reach trailing = Reach::Nowhere;
    };
    std::array<Place, 3> places;  // unused ones at the end
    DockHostLayout::ResizeKind resizeKind = DockHostLayout::Resize_None;
    int leadingMargin = 0;  // as a multiple of GetGapLength()
    int trailingMargin = 0;

    static const DockHostGapRule& Between(DockPosition previous, DockPosition next);
    std::span<const Place> GetPlaces() const;
};

// Lines up its children along one axis, with gaps that can be dragged to resize them. Items of the accepted
// categories can be docked into it. Hosts can be nested, usually with alternating orientations.
class WDockHost : public WithBindings<WDockHost, WCompositeItemBase>,
                  public Framework::Internal::IDockHost,
                  public Framework::ILayoutMgr,
                  public Framework::IDockTarget,
                  public WDragSourceMixin {
public:
    using WCompositeItemBase::Str;

    explicit WDockHost(WCmnUI_GlobalItemProperties& properties);
    ~WDockHost() override;

    static BindingMap GetBindingMap();
    static WXmlNode GetXmlTemplate(IDataContext* context, const WXmlNode& node);

    // IDockHost
    Framework::Internal::IAbstractDockItem* GetAbstractDockItem() override { return this; }
    const Framework::Internal::IAbstractDockItem* GetAbstractDockItem() const override { return this; }
    Orientation GetHostOrientation() override;
    CSize GetChildSize(const Str& guid) override;
    CSize GetStoredChildSize(const Str& guid) override;
    void SetChildSize(const Str& guid, CSize pixels, bool relayout) override;
    void SetStoredChildSize(const Str& guid, CSize size, bool relayout) override;
    bool DockItem(int index, const Str& dock, Framework::IDockItem* item, int size) override;
    IDockHost* DockBeside(int index, bool before, Framework::IDockItem* item) override;
    IDockHost* WrapInNewDockHost() override;
    IDockHost* DockAtEdge(bool before, Framework::IDockItem* item) override;
    IDockHost* GetDocumentParentHost() override;
    Framework::Internal::IAbstractDockItem* GetChildAt(int index) override;
    std::vector<Framework::Internal::IAbstractDockItem*> GetChildren() override;
    bool IsDockable() override { return dockable; }

    // ILayoutMgr
    void Measure(Framework::LayoutProperties& properties) override;
    int GetHeightForWidth(int width, bool minimum) override;
    int GetWidthForHeight(int, bool) override { return 0; }
    void ResetMeasure() override {}
    bool Arrange(CRect& rect, Framework::IWindowMover* mover) override;

    // IDockTarget
    void DragEnter(const DropZone& zone, Framework::IDockItem* item) override;
    bool DragOver(const DropZone&, Framework::IDockItem*, CPoint, CPoint) override { return true; }
    void DragLeave(const DropZone& zone, Framework::IDockItem* item) override;
    bool AcceptsModifiers(Framework::Modifier modifiers) override;
    bool Drop(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) override;
    using WCompositeItemBase::DragEnter;

    // The container
    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return this; }
    bool UpdateItems() override;
    void OnItemDestroyed(_ICmnUI_UIItem* item) override;
    void InvalidateCachedLayout() override;
    Framework::Internal::IDockHost* AsDockHost() override { return this; }
    std::vector<DropZone> CollectDropZones(Framework::IDockItem* item) override;
    int IsItemVisible() const override;
    unsigned long _GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                 CPoint point) override;
    int DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    Str GetCategories() const { return categories.GetValue(); }
    bool AcceptsCategory(Str category) const;
    bool IsToolbarRow() const { return categories.GetValue() == L"toolbar"; }
    // Returns the last view host of this category among the children. If there is none, creates one in a
    // suitable gap. Null: no gap is suitable, or the category stands for panels and this host is not
    // horizontal.
    WViewHost* FindViewHostFor(const Str& category);
    const CoordinateSystem& GetHostCoordinateSystem() const { return *axis; }

    // Collapses or expands a view host, and all view hosts that share their width or height with it. Null
    // stands for all view hosts.
    void SetViewHostCollapsed(WViewHost* viewHost, const CoordinateSystem& system, bool collapse);
    bool CanCollapse(WViewHost* viewHost, const CoordinateSystem& system);
    // Whether the host uses the room that it gets on this axis. False if the host shows only command bars and
    // panels that are collapsed on this axis, or if it is empty and hidden.
    bool UsesRoom(bool vertical);

protected:
    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItemBase::CreateItem;
    void GetWindowClassName(Str& name) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;

    void OnDragStart(CPoint point) override;
    void OnDragMove(CPoint point) override;
    void OnDragDrop(CPoint point) override;
    void OnDragCancel() override;

private:
    struct Resize {
        DockHostLayout::Gap gap;
        CSize leadingSize;  // leadingSize, trailingSize: sizes of the neighbors when the drag began
        CSize trailingSize;
        CSize leadingStored;  // stored sizes, restored when the drag is cancelled
        CSize trailingStored;
        CPoint start;
        bool isActive = false;
        int change = 0;  // by how many pixels the drag has changed the length of a neighbor
    };
    enum ZoneCode : unsigned {
        Zone_Index = 0x07FFFFFF,
        Zone_BesideChild = 0x08000000,
        Zone_Leading = 0x10000000,
        Zone_HostEdge = 0x20000000,
        Zone_EmptyHost = 0x40000000,
        Zone_ShowsOwnRect = 0x80000000,  // the marker for the item's new place stays inside the zone
    };

    // The length that a child occupies, including its gap, in pixels at 96 dpi.
    struct OccupiedLength {
        // Expected: the child is not open yet, but the length of the host already includes it.
        enum State { Hidden, Open, Collapsed, Expected } state = Hidden;
        int length = 0;
    };
    using OccupiedLengths = std::map<Str, OccupiedLength, LessNoCase>;

    bool IsTransposed() const { return axis->IsTransposed(); }
    bool IsCategoryRoot();
    WDockHost* GetParentHost();
    int Along(CSize size) const { return IsTransposed() ? size.cy : size.cx; }
    int Across(CSize size) const { return IsTransposed() ? size.cx : size.cy; }
    CSize OnAxis(int along) const { return IsTransposed() ? CSize(0, along) : CSize(along, 0); }
    // Converts the dock position of a gap. If this host docks its items at the top and bottom, Left becomes
    // Top, and Right becomes Bottom.
    DockPosition MapDockPosition(DockPosition position);
    CSize ToUnits(CSize pixels);
    CSize ToPixels(CSize units);
    CSize ToEnoughUnits(CSize pixels);
    CSize GetOwnSizeInParent();
    void RememberSize(const Str& guid, const Str& dock, Framework::IDockItem* item, int size);
    _ICmnUI_UIItem* GetItemAt(int index);
    int IndexOfGuid(const Str& guid);

    Str CreateViewHostNode(int index, const Str& category, const Str& dock);
    static Str CreateDockHostNode(ICompositeItem* parent, int index, Orientation orientation, const Str& dock,
                                  const Str& categories);
    bool MoveFromSource(int index, const Str& dock, Framework::IDockItem* item, int size);
    void RemoveIfRedundant();
    void ExpandMixedColumn();
    bool HasCollapsed();
    void MergeWithOnlyChild(ICompositeItem* child);
    void MoveChildToParent(WDockHost& child);

    Framework::LayoutProperties LoadChildSize(_ICmnUI_UIItem* child, Framework::LayoutProperties properties);
    void StoreShownSizes();
    void ResizeInParent();
    void StoreShownLengths();
    OccupiedLength MeasureOccupiedLength(_ICmnUI_UIItem& child, int pixels);
    void RecordOccupiedLength(_ICmnUI_UIItem& child, int length);
    void NormalizeToolbarRow();
    void ChooseStretched();
    DockPosition GetShownPosition(_ICmnUI_UIItem* child);  // DockPosition_NotRead for null
    bool MeasureDocked();
    void FitToWidth(int width);
    int GetGapLength();
    void AddGaps(_ICmnUI_UIItem* leading, _ICmnUI_UIItem* trailing);
    void AddFillPlaceholder();
    std::vector<int> DivideLength(int length);
    void CutToFit(std::vector<int>& lengths, int missing) const;
    void PlaceGaps();

    const DockHostLayout::Gap* GapAt(CPoint point) const;
    void ExpandNeighbor(_ICmnUI_UIItem* neighbor);
    void StoreLength(const _ICmnUI_UIItem& child, int along);
    void EndResize();
    void AddGapZones(Framework::IDockItem& item, std::vector<DropZone>& zones);
    void AddBesideZones(Framework::IDockItem& item, const Str& category, std::vector<DropZone>& zones);
    void AddEdgeZones(std::vector<DropZone>& zones);
    void AddFreeSpaceZone(std::vector<DropZone>& zones);
    void AddEmptyHostZones(std::vector<DropZone>& zones);
    CRect GetFeedbackRect(const DropZone& zone, Framework::IDockItem& item);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnNcHitTest(CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    bool TakesOutsideData();

    ITamsoBinding<Str> orientation;
    ITamsoBinding<Str> categories;
    ITamsoBinding<Framework::DropDataPtr> onDragOver;
    ITamsoBinding<Framework::DropDataPtr> onDrop;
    std::unique_ptr<WTrackerWnd> resizeTracker;
    std::unique_ptr<WTrackerWnd> dropTracker;
    // by GUID, in pixels at 96 dpi; 0: width or height not stored
    std::map<Str, CSize, LessNoCase> childSizes;
    OccupiedLengths occupiedLengths;  // by GUID; empty until the first arrange
    Resize resize;
    int fillSlack = 0;  // length that the "fill" children can give up
    bool dockable = true;
    const CoordinateSystem* axis;
    DockHostLayout layout;
    _ICmnUI_UIItem* stretched = nullptr;  // the child that takes the remaining room if no "fill" child can
    bool isMeasured = false;              // `layout` is up to date
};
