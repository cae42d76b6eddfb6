/*
 * Implements a window that is at once a container of items, an item in another container and a
 * control bound to a UI element. Create ties it to its element and then makes the window; until
 * then element and parentLink are null, so methods that can run earlier test them. The items sit
 * as bundles in the current mode of containerData, while the element tree holds the matching
 * children, so moving or detaching an item has to change both. Such changes end in
 * InvalidateLayout where sizes are affected; the layout then measures through the layout manager
 * and places everything in PerformLayoutInRect. Where a call can run code that destroys the
 * window, an Alive guard is tested before members are used again.
 */
#include "containers/CompositeItemBase.h"

#include <algorithm>

#include "buttons/ControlImpl.h"
#include "containers/DockItem.h"
#include "containers/ViewContainer.h"
#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/Visual.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/ItemWindow.h"
#include "items/LayoutMgr.h"
#include "items/TmpContainerData.h"
#include "items/WindowMover.h"
#include "platform/tmsctl/application.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

// Switches the cache in GetHeightForSpecificWidth. When it is off, each call asks the layout
// manager again.
CBoxPrefObject<bool> cacheHeights(L"Framework", L"CacheCompositeItemHeightForWidth", true);

// Creates empty container data, which Create fills in from the element.
_ICmnUI_UIItemContainerData* MakeEmptyData(WCmnUI_GlobalItemProperties& properties) {
    std::unique_ptr<WTmpContainerData> data(WTmpContainerData::Create(properties.GetFrameworkManager(),
                                                                      properties.GetItemDataContext(),
                                                                      L"<?xml version='1.0'?><container/>"));
    // On success the caller takes over the data. If loading fails, the unique_ptr frees it and the
    // result is null, so code that uses containerData has to allow for null.
    return data && data->Load() ? data.release() : nullptr;
}

// CWnd::FromHandle can return a temporary MFC object, so the result is for immediate use and must
// not be stored. It is null for a null visual and for a null handle.
CWnd* GetNativeWindow(IVisual* visual) {
    if (!visual) return nullptr;
    if (CWnd* window = visual->GetWindow()) return window;
    return CWnd::FromHandle(visual->GetNativeHandle().GetWindow());
}

// Moves the buttons of a dialog to the end of the list, so that keys reach them last.
void PutCommandsLast(std::vector<_ICmnUI_UIItem*>& items) {
    // The partition is stable, so both groups keep their order: field A, command area B, field C
    // becomes A, C, B. Items that are no containers, or have no data, count as fields.
    std::ranges::stable_partition(items, [](_ICmnUI_UIItem* item) {
        auto* const container = dynamic_cast<_ICmnUI_UIItemContainer*>(item);
        _ICmnUI_UIItemContainerData* const data = container ? container->GetContainerData() : nullptr;
        return !data || !data->IsCommandArea();
    });
}

}  // namespace

// The data is made here because Create only fills existing data from the element and never makes
// any itself.
WCompositeItemBase::WCompositeItemBase(WCmnUI_GlobalItemProperties& properties)
    : WCmnUI_UIItemContainerWnd(properties.GetFrameworkManager(), MakeEmptyData(properties)),
      WCmnUI_Control(properties) {
    OwnContainerData();
}

// Destroys the items here, not in the base class, because they call functions that this class overrides.
WCompositeItemBase::~WCompositeItemBase() {
    // DestroyWindow sends its messages synchronously, so the window has to go first: handlers that
    // run meanwhile still find the container data in place.
    DestroyWindow();
    TearDownContainerData();
}

// The window

bool WCompositeItemBase::CreateItem(CWnd* parent, IVisual*) {
    window = this;
    // The rectangle is empty because PerformLayoutInRect sets the real one later. The item part is
    // created second and is skipped if there is no window.
    if (!CreateContainerWindow(parent, CRect()) || !WCmnUI_UIItem_Wnd::CreateItem(parent)) return false;
    // This needs the window: from now on GetMetrics answers for the window itself and no longer
    // for its parent.
    SetLineSteps();
    InvalidateLayout();
    return true;
}

// The handle decides what is left to do. With a window, only the item part is created; without
// one, the virtual overload creates both, so that a derived class can take part.
int WCompositeItemBase::CreateItem(CWnd* parent) {
    return GetSafeHwnd() ? WCmnUI_UIItem_Wnd::CreateItem(parent) : CreateItem(parent, nullptr);
}

bool WCompositeItemBase::Create(IVisual* visual, _ICmnUI_ItemBundle* bundle, IElement* newElement,
                                bool returnFocus) {
    SetItemBundle(bundle);
    // This has to be set before CreateItem, because GetParentVisual and GetParentElement find the
    // parent through the element.
    element = newElement;
    parentLink = visual;
    if (WContainer* container = AsContainer(element)) {
        container->SetCompositeItem(this);
        if (containerData) containerData->LoadFromElement(*container);
    }
    returnFocusToDocument = returnFocus;

    // A container around this one provides the parent window. Only without one does the window of
    // the parent element's visual serve instead. The bundle must not be null here.
    _ICmnUI_UIItemContainer* above = bundle->GetContainer();
    CWnd* parent = above ? above->GetContainerWnd() : GetNativeWindow(GetParentVisual());
    if (!CreateItem(parent, GetParentVisual())) return false;
    // The bindings only report later changes, so a hidden or disabled state is applied here.
    if (!VisibleBinding().GetValue()) ShowControl(false);
    // The second condition covers an item that is added to a container which is already disabled:
    // EnableControl of that container ran before this item existed.
    if (!EnableBinding().GetValue() || (above && !above->AreItemsEnabled())) EnableControl(false);
    if (const Str caption = element ? element->GetCaption() : Str(); !caption.IsEmpty())
        SetCaptionText(caption);
    return true;
}

// Destroys the items of a bar here, while the window of the bar still exists. In other containers, the items
// belong to child elements, which destroy them.
void WCompositeItemBase::DestroyItem() {
    if (IsCommandBarContainer()) {
        CancelPreview();  // a menu can close under a resting pointer, for example when a key closes it
        DestroyModeItems(Str());
    }
    WCmnUI_UIItem_Wnd::DestroyItem();
}

// Also works before the window exists, so that sizes can be measured early: it then uses the
// window of the parent visual, and the primary display if there is none.
const Glazier::IMetrics& WCompositeItemBase::GetMetrics() {
    if (GetSafeHwnd()) return Glazier::Metrics(this);
    const CWnd* above = GetNativeWindow(GetParentVisual());
    return above ? Glazier::Metrics(above) : Glazier::MetricsPrimaryDisplay();
}
const Glazier::IMetrics& WCompositeItemBase::GetLayoutMetrics() const {
    return const_cast<WCompositeItemBase*>(this)->GetMetrics();
}

ICmnUI_FrameWrkMgr* WCompositeItemBase::GetFrameWrkMgr() { return GetFrameWorkMgr(); }

// Parent and children

IElement* WCompositeItemBase::GetParentElement() {
    return element && element->GetParent() ? element->GetParent()->GetElement() : nullptr;
}
IVisual* WCompositeItemBase::GetParentVisual() {
    return element && element->GetParent() ? element->GetParent()->GetVisual() : nullptr;
}
bool WCompositeItemBase::IsTouchbar() { return element && element->GetNode().GetName() == L"touchbar"; }
// Goes by the tag name of the element's node, as IsTouchbar does, so both are false until Create
// has set the element.
bool WCompositeItemBase::IsMenu() {
    if (!element) return false;
    const Str name = element->GetNode().GetName();
    return name == L"menubar" || name == L"menu";
}

// Follows the window hierarchy, not the element tree. The handle is tested first because
// CWnd::GetParent requires a window. A parent window of another class gives null.
Framework::Internal::IAbstractDockItem* WCompositeItemBase::GetParentComposite() {
    return GetSafeHwnd() ? dynamic_cast<WCompositeItemBase*>(GetParent()) : nullptr;
}

// The result 0 is ambiguous: it stands for the first place, but also for a missing parent and for
// an item that the parent does not find, where IndexOfItem returns -1.
int WCompositeItemBase::IndexInParent() {
    auto* above = dynamic_cast<WCompositeItemBase*>(GetParentComposite());
    return above ? std::max(0, above->IndexOfItem(this)) : 0;
}

void WCompositeItemBase::InsertChild(_ICmnUI_ItemBundle* bundle, int position) {
    // A pending index overrides the position for one insertion only, since the exchange resets it
    // to -1. With a pending index of 2 and position 5, the bundle goes to 2, and the next one goes
    // to its own position again.
    if (_ICmnUI_ModeData* list = containerData ? containerData->GetCurrentModeData() : nullptr)
        list->InsertBundle(bundle,
                           pendingInsertIndex >= 0 ? std::exchange(pendingInsertIndex, -1) : position);
    InvalidateLayout();
    bundle->SetContainer(this);
}

void WCompositeItemBase::RemoveChild(_ICmnUI_ItemBundle* bundle) {
    RemoveGeneratedItems(*bundle);
    _ICmnUI_ModeData* holder = containerData ? containerData->GetCurrentModeData() : nullptr;
    // The current mode may have changed since the bundle was inserted, so the other modes are
    // searched when the current one lacks it. If none has it, holder remains the current mode.
    if (containerData && (!holder || holder->IndexOfBundle(bundle) < 0))
        for (_ICmnUI_ModeData* mode : containerData->GetModes(false))
            if (mode->IndexOfBundle(bundle) >= 0) holder = mode;
    if (holder) holder->RemoveBundle(bundle);
    InvalidateLayout();
}

// Hides the child elements during the change, and shows them again afterwards. Otherwise they would go on
// using items that the change has destroyed.
void WCompositeItemBase::ChangeWithHiddenElements(TmsUtils::function_view<void()> change) {
    WContainer* container = IsCommandBarContainer() ? nullptr : AsContainer(element);
    // If the input cannot be committed, the change is dropped altogether and the elements stay as
    // they are.
    if (!CommitInput()) return;
    // Guards both following steps: hiding the children, and the change itself. Either may end the
    // life of this window, and then neither the change nor ShowChildren may run.
    const Alive alive(this);
    if (container) container->HideChildren();
    if (alive) change();
    if (alive && container) container->ShowChildren();
}

void WCompositeItemBase::ResetContainerData(_ICmnUI_UIItemContainerData* data) {
    // The base class has to be named here. An unqualified call would come back to this override
    // and never end.
    ChangeWithHiddenElements([&] { WCmnUI_UIItemContainerWnd::ResetContainerData(data); });
}
void WCompositeItemBase::RecreateItems() {
    ChangeWithHiddenElements([this] { WCmnUI_UIItemContainerWnd::RecreateItems(); });
}

// Rebuilds the order of the list from the order of the elements. Take a list A, x, B, y, where x
// and y have no element, and the new element order B, A: B is added with y behind it, then A with
// x, which gives B, y, A, x. A bundle whose element is missing from `elements` is treated like x
// and stays behind its predecessor.
void WCompositeItemBase::ReorderChildren(const std::vector<IElement*>& elements) {
    _ICmnUI_ModeData* const list = containerData ? containerData->GetCurrentModeData() : nullptr;
    if (!list) return;
    std::vector<_ICmnUI_ItemBundle*> bundles, order;
    for (IElement* child : elements)
        if (auto* bundle = dynamic_cast<_ICmnUI_ItemBundle*>(child->GetVisual())) bundles.push_back(bundle);
    // Items without an element were inserted by a placeholder. They stay behind the same item, because the
    // placeholder searches for them only behind itself.
    const auto appendInserted = [&](int position) {
        // Collects the run of bundles from `position` on, and stops at the first one that belongs
        // to a given element or at the end of the list.
        for (_ICmnUI_ItemBundle* next = nullptr;
             list->GetBundleAt(position, &next) && !std::ranges::count(bundles, next); ++position)
            order.push_back(next);
    };
    // Items in front of the first element's item have no predecessor to follow, so they stay in
    // front.
    appendInserted(0);
    for (_ICmnUI_ItemBundle* const bundle : bundles) {
        order.push_back(bundle);
        appendInserted(list->IndexOfBundle(bundle) + 1);
    }
    if (bundles.empty()) return;
    bool isInOrder = true;
    // Each bundle must already be at its new index for the order to count as unchanged. This
    // spares a reordering and a new layout when nothing moved.
    for (size_t i = 0; i < order.size(); ++i)
        isInOrder = isInOrder && list->IndexOfBundle(order[i]) == static_cast<int>(i);
    if (isInOrder) return;
    list->Reorder(order);
    InvalidateLayout();
}

// Does nothing without a window, because Create then chooses the parent, and nothing if the parent
// window is the same already.
void WCompositeItemBase::SetParentVisual(IVisual* visual) {
    CWnd* above = GetNativeWindow(visual);
    if (GetSafeHwnd() && above && above != GetParent()) SetParent(above);
}

// The container as an item of its parent container

int WCompositeItemBase::IsItemVisible() const {
    if (!containerData || !WCmnUI_UIItem_Wnd::IsItemVisible()) return false;
    // A header shows even if there are no items. Without one, the container is visible only as
    // long as at least one item is, so an empty one disappears from the layout.
    if (containerData->GetHeaderStyle() != WContainer::Header_None) return true;
    return HasItemThat([](const _ICmnUI_UIItem& item) { return item.IsItemVisible(); });
}

int WCompositeItemBase::DoesItemAcceptFocus() const {
    // The null test has to come first, because KeepsHeaderItems uses containerData without a test
    // of its own. A collapsed container refuses the focus unless its header items stay usable.
    if (!containerData || (containerData->IsCollapsed() && !KeepsHeaderItems()) || !IsItemVisible())
        return false;
    return HasItemThat([](const _ICmnUI_UIItem& item) { return item.DoesItemAcceptFocus(); });
}

// Whether the items in the header stay visible and usable while the container is collapsed.
bool WCompositeItemBase::KeepsHeaderItems() const {
    return containerData->GetHeaderStyle() == WContainer::Header_LineCollapsible;
}

bool WCompositeItemBase::HasItemThat(int (*holds)(const _ICmnUI_UIItem&)) const {
    auto& self = const_cast<WCompositeItemBase&>(*this);  // the iteration creates missing items
    // Stops at the first match. The test is a plain function pointer, so the lambdas that are
    // passed in cannot capture anything.
    WCmnUI_ItemIterator walk(containerData, self.GetCurrentModeGuid());
    walk.Start();
    for (_ICmnUI_UIItem* item = nullptr; walk.NextItem(&item, self.ContainerIsHorizontal());)
        if (holds(*item)) return true;
    return false;
}

int WCompositeItemBase::OnItemKillFocus() {
    KillItemFocus();
    return true;
}

int WCompositeItemBase::OnItemNavigateIn(NavigateBy how) {
    if (how != NavigateBy_Next && how != NavigateBy_Previous) return WCmnUI_UIItem_Wnd::OnItemNavigateIn(how);
    // Only Tab enters from the far end. An arrow key that moves to the previous item still enters
    // at the first item, hence also the direction that is passed on below.
    const bool backwards = how == NavigateBy_Previous && IsNavigationKey(VK_TAB);
    std::vector<_ICmnUI_UIItem*> items = GetItems();
    // Reversing comes before PutCommandsLast, so that buttons are last in both directions. Fields
    // F1 and F2 with command area C are first reversed to C, F2, F1 and then become F2, F1, C.
    if (backwards) std::ranges::reverse(items);
    if (!GetItemContainer()) PutCommandsLast(items);  // in a dialog, the fields come before the buttons
    return FocusFirstOf(items, backwards ? NavigateBy_Previous : NavigateBy_Next) ||
           WCmnUI_UIItem_Wnd::OnItemNavigateIn(how);
}

// Returns true once an item was chosen, even if giving it the focus has destroyed this window.
// That is why only ShowFocusRects depends on the guard.
bool WCompositeItemBase::FocusFirstOf(const std::vector<_ICmnUI_UIItem*>& items, NavigateBy how) {
    const auto found =
        std::ranges::find_if(items, [this](_ICmnUI_UIItem* item) { return CanTakeFocus(*item); });
    if (found == items.end()) return false;
    const Alive alive(this);
    SetFocusItem(*found, how);
    if (alive) ShowFocusRects();
    return true;
}

// Finds the item whose window is `hidden` or contains it, since the focus may be in a child window
// of the item. Without a match, the focus stays where it is.
void WCompositeItemBase::FocusNeighborOf(HWND hidden) {
    std::vector<_ICmnUI_UIItem*> items = GetItems();
    const auto at = std::ranges::find_if(items, [hidden](_ICmnUI_UIItem* item) {
        const HWND window = GetWindowOf(*item);
        return window && (window == hidden || ::IsChild(window, hidden));
    });
    if (at == items.end()) return;
    // Tries the items after the control first, then those before it, each time the nearest first.
    std::reverse(items.begin(), at);
    // For items A to E with C hidden, the reversal gives B, A, C, D, E and the rotation C, D, E,
    // B, A. C itself is still first in the list, and is passed over because FocusFirstOf takes
    // only items that pass CanTakeFocus.
    std::rotate(items.begin(), at, items.end());
    PutCommandsLast(items);
    FocusFirstOf(items, NavigateBy_Next);
}

int WCompositeItemBase::IsMnemonicHandled(MSG* message) { return HandleMnemonicKey(message); }

CMNUI_DOCK_POSITION WCompositeItemBase::GetDockPanelPosition() {
    const auto own = CMNUI_DOCK_POSITION::FromDockPosition(
        static_cast<DockPosition>(containerData ? containerData->GetDock() : DockPosition_NotRead));
    // The dock position in the container data takes precedence. The answer of the item base class
    // is used only if that data yields no side.
    return own.side == CMNUI_DOCK_NONE ? WCmnUI_UIItem_Wnd::GetDockPanelPosition() : own;
}

int WCompositeItemBase::GetItemAppearance(CMNUI_ITEM_APPEARANCE& info) const {
    return const_cast<WCompositeItemBase*>(this)->GetItemDrawInfo(6, info);
}

// A dialog keeps the focus after one of its items was used, because it handles keys, above all Escape.
int WCompositeItemBase::GetFocusStyle() {
    // A nested container passes on the answer of the container around it, so its own role counts
    // only when it is the outermost one.
    if (GetItemContainer()) return GetItemContainer()->GetFocusStyle();
    WContainer* const container = AsContainer(element);
    return container && container->GetRole() == WContainer::Role_DialogRoot ? Focus_Stays : Focus_Returns;
}

bool WCompositeItemBase::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    WCmnUI_UIItemContainerWnd::GetItemDrawInfo(kind, info);
    // The base class fills in the info first, and the flag is added to what it has set. Since
    // GetFocusStyle asks the outer containers, the flag also reaches containers nested in a
    // dialog.
    if (GetFocusStyle() == Focus_Stays) info.faceFlags |= ItemFace_KeepFocus;
    return true;
}

void WCompositeItemBase::GetGuid(Str& guid) { guid = GetGUID().GetString(); }
void WCompositeItemBase::GetScreenRect(CRect& rect) { GetWindowRect(&rect); }

// Updating, enabling, showing, docking and collapsing the container

void WCompositeItemBase::UpdateOwnBindings() {
    const Alive alive(this);
    // Evaluating the bindings can destroy this window, so element is read only if it is still
    // alive. Afterwards the collapsed state is copied from the data to the element, so that both
    // agree.
    UpdateFromBindings(false);
    WContainer* container = alive ? AsContainer(element) : nullptr;
    if (container && containerData) container->SetCollapsed(containerData->IsCollapsed());
}

bool WCompositeItemBase::UpdateItems() { return WCmnUI_UIItemContainerWnd::UpdateItems(); }

// A disabled window takes no input for its items, so these must look disabled, too.
void WCompositeItemBase::EnableControl(int enable) {
    const Alive alive(this);
    EnableItem(enable);
    // Stores the new state and compares it with the old one in a single step; if they are equal,
    // the items need no refresh. The guard comes first so that a destroyed object is not written
    // to. AreItemsEnabled returns the new state before the loop below refreshes the items.
    if (!alive || std::exchange(itemsEnabled, enable != 0) == (enable != 0)) return;
    if (GetSafeHwnd()) Invalidate(FALSE);  // repaints the container's caption
    ForEachItem([](_ICmnUI_UIItem& item) {
        auto* const impl = dynamic_cast<IControlImpl*>(&item);
        // An item either refers to a separate control through IControlImpl or is a control itself,
        // as nested containers of this class are. Items that are neither are skipped.
        auto* const control = impl ? &impl->GetControl() : dynamic_cast<WCmnUI_Control*>(&item);
        if (control) control->RefreshEnabled();
    });
}

void WCompositeItemBase::ShowControl(int show) {
    // Runs even without a window, whereas the steps below need one.
    SetItemVisibility(show);
    if (!GetSafeHwnd()) return;
    if (show && element) element->Show();
    Framework::WWindowMover mover;
    ShowItem(show, mover);
    InvalidateLayout();
}

void WCompositeItemBase::SetDock(DockPosition position) {
    if (containerData) containerData->SetDock(position);
    InvalidateLayout();
}

void WCompositeItemBase::SetCollapsed(bool collapse) {
    if (!containerData || containerData->IsCollapsed() == collapse) return;
    containerData->SetCollapsed(collapse);
    // Header items are left alone if they stay usable while collapsed. Expanding selects the items
    // by the same test and passes the same key, so that it reaches those that collapsing has
    // hidden.
    for (_ICmnUI_UIItem* item : GetItems())
        if (!KeepsHeaderItems() || item->GetDockPanelPosition().side != CMNUI_DOCK_HEADER)
            item->SetForcedHidden(L"collapsed", collapse, true);
    InvalidateLayout();
}

// Layout

Framework::ILayoutItem* WCompositeItemBase::GetParentLayoutItem() {
    if (_ICmnUI_UIItemContainer* above = GetItemContainer()) return above->AsLayoutItem();
    IVisual* visual = GetParentVisual();
    Framework::ILayoutItem* item = visual ? visual->GetLayoutItem() : nullptr;
    // The parent visual can lead back to this very container. Returning it would make the
    // container its own parent, and a walk up the parents would never end.
    return item == static_cast<Framework::ILayoutItem*>(this) ? nullptr : item;
}

std::vector<Framework::ILayoutItem*> WCompositeItemBase::GetChildrenLayoutItems() {
    std::vector<Framework::ILayoutItem*> items;
    // Children of the element come first, in element order. Their items can turn up again in
    // GetItems, so the loop further down adds only what is not in the list yet.
    if (WContainer* container = AsContainer(element))
        for (IElement* child : container->GetChildren())
            if (Framework::ILayoutItem* item =
                    child->GetVisual() ? child->GetVisual()->GetLayoutItem() : nullptr)
                items.push_back(item);
    // Adds the items without elements: those of a bar, and generated ones.
    for (Framework::ILayoutItem* const item : GetItems())
        if (std::ranges::find(items, item) == items.end()) items.push_back(item);
    return items;
}

void WCompositeItemBase::InvalidateLayoutMetrics() {
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    // The steps are stored already scaled, so they have to be computed anew when the metrics
    // change.
    SetLineSteps();
}

void WCompositeItemBase::SetLineSteps() {
    constexpr int line = 30;
    horizontalScroll.lineStep = DpiScale::ScaleHorizontal(GetMetrics(), line);
    verticalScroll.lineStep = DpiScale::ScaleVertical(GetMetrics(), line);
}

int WCompositeItemBase::GetHeightForSpecificWidth(int width, bool minimum) {
    Framework::ILayoutMgr* manager = GetLayoutMgrForDock();
    // FitScrollBars takes a height of 0 as unknown and falls back to the preferred height.
    if (!manager) return 0;
    if (!cacheHeights) return manager->GetHeightForWidth(width, minimum);

    // The scale is a fixed-point number with 20 fractional bits: 96 DPI gives 1048576, and 144 DPI
    // gives 1572864. The value is widened first so that the shift cannot overflow an int. The
    // lower limit of 1 keeps it apart from 0, which marks an empty cache.
    const int scale = std::max(1, static_cast<int>((static_cast<long long>(GetMetrics().DpiY()) << 20) / 96));
    // Heights measured at another scale are useless, so a change of scale drops both maps.
    if (heights.scale != scale) heights = {.scale = scale, .preferred = {}, .minimum = {}};
    auto& cached = minimum ? heights.minimum : heights.preferred;
    if (const auto found = cached.find(width); found != cached.end()) return found->second;
    // If measuring clears the cache through InvalidateCachedLayout, the scale is 0 by the time the
    // height is stored. The next call then finds a different scale and drops that entry instead of
    // reusing it.
    const int height = manager->GetHeightForWidth(width, minimum);
    (minimum ? heights.minimum : heights.preferred)[width] = height;
    return height;
}

int WCompositeItemBase::GetWidthForSpecificHeight(int height, bool minimum) {
    Framework::ILayoutMgr* manager = GetLayoutMgrForDock();
    return manager ? manager->GetWidthForHeight(height, minimum) : 0;
}

void WCompositeItemBase::InvalidateCachedLayout() {
    // The cached heights come from the manager's measurements, so both have to be discarded
    // together. Otherwise GetHeightForSpecificWidth would go on returning heights of the old
    // content.
    if (Framework::ILayoutMgr* manager = GetLayoutMgrForDock()) manager->ResetMeasure();
    WCmnUI_UIItem_Wnd::InvalidateCachedLayout();
    if (heights.scale) heights = {};
}

unsigned WCompositeItemBase::GetInnerEdge(int side) {
    switch (side) {
        case DockPosition_Top:
            return WGlazier::Bottom;
        case DockPosition_Bottom:
            return WGlazier::Top;
        case DockPosition_Left:
            return WGlazier::Right;
        case DockPosition_Right:
            return WGlazier::Left;
        default:
            return 0;
    }
}

LayoutProperties WCompositeItemBase::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    if (Framework::ILayoutMgr* manager = GetLayoutMgrForDock()) manager->Measure(properties);
    return properties;
}

// Shows or hides the scroll bars, and returns the size of the content. Ignores which scroll bars are visible
// at present: they could keep each other visible, and the layout might never end.
CSize WCompositeItemBase::FitScrollBars() {
    CRect client;
    GetClientRect(&client);
    // The caller must have checked containerData and the window, as PerformLayoutInRect does.
    const bool isVertical = containerData->IsVertScrollable(),
               isHorizontal = containerData->IsHorzScrollable(), isCollapsed = containerData->IsCollapsed();
    if (!isVertical && !isHorizontal) return client.Size();

    // The base version measures only the content. Overrides would also apply the minimum and maximum size of
    // the container, but content that scrolls may be larger than the container.
    const CSize preferred = WCompositeItemBase::CalculateLayoutProperties(CMNUI_DOCK_NONE).preferred;
    const CRect edge = GetContentEdge();
    const CSize around(edge.left + edge.right, edge.top + edge.bottom);
    // Takes a size including the edge and enlarges it to what the content needs in the directions
    // that can scroll. For 200 x 100 with an edge of 5 on each side, 190 x 90 remain; if the
    // content needs 300 x 150, the result is 310 x 160. Endless sizes are ignored, as they name no
    // extent to scroll to. A collapsed container never needs more than it has.
    const auto getContentSize = [&](CSize size) {
        if (isCollapsed) return size;
        size -= around;
        if (isHorizontal && preferred.cx < LayoutProperties::endless)
            size.cx = std::max(size.cx, preferred.cx);
        if (isVertical) {
            // The width was enlarged just before, so the height is measured for the width that the
            // items really get, not for the visible part.
            const int height = WCompositeItemBase::GetHeightForSpecificWidth(size.cx, false);
            const LONG needed = height ? height : preferred.cy;
            if (needed < LayoutProperties::endless) size.cy = std::max(size.cy, needed);
        }
        return size + around;
    };
    // During a scroll update, the bars stay as they are and only the extent of the content is
    // computed.
    if (!inScrollUpdate) {
        CRect window;
        GetWindowRect(&window);
        const bool keepsBars = containerData->GetDisableNoScroll() && !isCollapsed;
        bool hasVertical = isVertical && keepsBars, hasHorizontal = isHorizontal && keepsBars;
        // With bars 17 pixels wide, a window of 200 x 100 and content of 190 x 150, the first pass
        // finds only the vertical bar necessary. This leaves a width of 183, so the second pass
        // adds the horizontal one. Two passes are enough, because bars are only ever added and
        // there are two of them.
        for (int pass = 0; pass < 2; ++pass) {  // one scroll bar takes room, so the other may be needed
            const CSize shown = window.Size() - CSize(hasVertical ? GetSystemMetrics(SM_CXVSCROLL) : 0,
                                                      hasHorizontal ? GetSystemMetrics(SM_CYHSCROLL) : 0);
            const CSize content = getContentSize(shown);
            hasVertical |= content.cy > shown.cy;
            hasHorizontal |= content.cx > shown.cx;
        }
        if (isVertical) ShowScrollBar(SB_VERT, hasVertical);
        if (isHorizontal) ShowScrollBar(SB_HORZ, hasHorizontal);
        // Showing or hiding a bar changes the client area, so it has to be read again.
        GetClientRect(&client);
    }
    const CSize content = getContentSize(client.Size());
    SetContentExtent(content.cx, content.cy);
    return content;
}

void WCompositeItemBase::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    if (!containerData || !GetSafeHwnd()) return;
    if (dockFlags.side == CMNUI_DOCK_FLOAT) {
        _ICmnUI_ModeData* mode = containerData->GetCurrentModeData();
        // The length limits a floating container along its layout direction: the right edge if it
        // is horizontal, otherwise the bottom edge. With left at 10, right at 500 and a length of
        // 300, right becomes 310. The fallback is large enough to leave ordinary sizes alone.
        const int length = mode ? mode->GetFloatWidth() : 32767;
        if (IsHorizontalLayout())
            rect.right = std::min<LONG>(rect.right, rect.left + length);
        else
            rect.bottom = std::min<LONG>(rect.bottom, rect.top + length);
    }
    // Must come before FitScrollBars, which reads the window's rectangle to decide on the scroll
    // bars.
    mover.SetWindowPos(GetSafeHwnd(), rect);
    mover.ShowWindow(GetSafeHwnd(), true);

    // The items are arranged in the whole content area, starting at the origin, and this area can
    // be larger than the window.
    ArrangeItems(CRect(CPoint(), FitScrollBars()), mover);
    // Repaints only this window: child windows that have moved paint themselves, the others look as before.
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_NOCHILDREN);
}

CSize WCompositeItemBase::ClampToLayoutProperties(const LayoutProperties& properties, CSize size) {
    const auto clamp = [](int minimum, int preferred, int maximum, int value) {
        // The minimum is applied last and wins over the other limits, even if it exceeds the
        // maximum. With a minimum of 50, a preferred size of 200 and a maximum of 300, 500 becomes
        // 200, 120 stays, and 20 becomes 50.
        return std::max(minimum, std::min({value, maximum, preferred}));
    };
    return {clamp(properties.minimum.cx, properties.preferred.cx, properties.maximum.cx, size.cx),
            clamp(properties.minimum.cy, properties.preferred.cy, properties.maximum.cy, size.cy)};
}

void WCompositeItemBase::PaintGroupFrame(WGlazier& painter, const Framework::DCXCDC& dc, const CRect& rect,
                                         const Glazier::StyleRecord& style, bool fill, bool withCaption) {
    COLORREF color = 0;
    GetBackgroundColor(color);
    const auto background = Framework::Theme::ARGB::FromColorRef(color);
    if (fill) {
        CRect clip;
        // Fills the whole clip box rather than only `rect`, so that the area around the frame gets
        // the background, too.
        GetClipBox(dc.GetHDC(), &clip);
        painter.FillSolidRect(dc, clip, background);
    }
    Str caption;
    if (withCaption) GetCaptionText(caption);
    painter.DrawGroupBox(dc, rect, style, background, caption, !IsItemEnabled());
}

// Moving items, keys, and saving

int WCompositeItemBase::IndexOfItem(_ICmnUI_UIItem* item) {
    _ICmnUI_ModeData* list = containerData && item ? containerData->GetCurrentModeData() : nullptr;
    return list && item->GetItemBundle() ? list->IndexOfBundle(item->GetItemBundle()) : -1;
}

// Items and child elements are numbered separately. If the first of three child elements has no
// item, position 0 belongs to the second one and the result is 1. An item inserted by a
// placeholder matches no child and gives -1, as does a position past the end.
int WCompositeItemBase::IndexOfElementAt(_ICmnUI_UIItemContainer& container, int position) {
    _ICmnUI_UIItemContainerData* data = container.GetContainerData();
    _ICmnUI_ModeData* list = data && position >= 0 ? data->GetCurrentModeData() : nullptr;
    const WContainer* own = AsContainer(container.GetElement());
    _ICmnUI_ItemBundle* bundle = nullptr;
    if (!own || !list || !list->GetBundleAt(position, &bundle)) return -1;
    const auto found = std::ranges::find_if(own->GetChildren(), [&](IElement* child) {
        return dynamic_cast<_ICmnUI_ItemBundle*>(child->GetVisual()) == bundle;
    });
    return found == own->GetChildren().end() ? -1 : own->IndexOfChild(*found);
}

bool WCompositeItemBase::TransferItem(ICompositeItem* moving, ICompositeItem* destination, int position) {
    _ICmnUI_UIItemContainer* container = moving ? moving->AsItemContainer() : nullptr;
    _ICmnUI_UIItemContainer* target = destination ? destination->AsItemContainer() : nullptr;
    _ICmnUI_UIItem* item = container ? container->AsUIItem() : nullptr;
    _ICmnUI_ItemBundle* bundle = item ? item->GetItemBundle() : nullptr;
    _ICmnUI_ModeData* list =
        target && target->GetContainerData() ? target->GetContainerData()->GetCurrentModeData() : nullptr;
    WContainer* movingElement = container ? AsContainer(container->GetElement()) : nullptr;
    WContainer* targetElement = target ? AsContainer(target->GetElement()) : nullptr;
    // Everything is looked up before the first change, so a refusal here leaves both containers as
    // they were.
    if (!bundle || !list || !movingElement || !targetElement) return false;
    // Committing the input can run code that destroys one of the elements, so both are watched and
    // tested again before the move begins.
    const auto living = TmsUtils::GetWeak(movingElement), place = TmsUtils::GetWeak(targetElement);
    if (auto* window = dynamic_cast<WCmnUI_UIItemContainerWnd*>(container)) window->CommitInput();
    if (!living || !place) return false;

    // Without this, the former container would still arrange the item, and finally delete it.
    if (auto* former = dynamic_cast<WCompositeItemBase*>(item->GetItemContainer())) former->DetachItem(item);
    // The element index has to be found before the bundle enters the list. Afterwards `position`
    // would denote the moved bundle itself and no longer the item it is placed before.
    targetElement->InsertChild(movingElement, IndexOfElementAt(*target, position));
    list->InsertBundle(bundle, position);
    // This must come before bundle->SetContainer. Otherwise the item would count as already moved, and its
    // window would stay in the former container.
    item->SetItemContainer(target);
    bundle->SetContainer(target);
    movingElement->SetParent(targetElement);
    if (CWnd* window = container->GetContainerWnd();
        window->GetSafeHwnd() && !(window->GetExStyle() & WS_EX_COMPOSITED))
        UTLRemoveCompositedStyle(window);
    return true;
}

int WCompositeItemBase::MoveItem(_ICmnUI_UIItem* item, int position) {
    const int former = IndexOfItem(item);
    if (former < 0) return -1;
    // Removing the item shifts those behind it down by one. To move A before D in A, B, C, D, the
    // position 3 becomes 2, which gives B, C, A, D. The caller gets this corrected index.
    if (former < position) --position;
    _ICmnUI_ModeData* list = containerData->GetCurrentModeData();
    // The item must survive its removal, because its bundle is inserted again below.
    list->RemoveAt(former, false);
    const auto* child = dynamic_cast<WCompositeItemBase*>(item);
    if (WContainer* own = AsContainer(element); own && child && child->element) {
        // The element moves while its bundle is out of the list, so that IndexOfElementAt compares
        // two lists which both lack it.
        own->RemoveChild(child->element);
        own->InsertChild(child->element, IndexOfElementAt(*this, position));
    }
    list->InsertBundle(item->GetItemBundle(), position);
    return position;
}

int WCompositeItemBase::DetachItem(_ICmnUI_UIItem* item) {
    const int index = IndexOfItem(item);
    // IndexOfItem also returns -1 without container data or a current mode, so a valid index means
    // that both exist for the calls below.
    if (index < 0) return -1;
    // To this container the item is as good as destroyed, although the item itself lives on and
    // can be inserted elsewhere.
    OnItemDestroyed(item);
    containerData->GetCurrentModeData()->RemoveAt(index, false);
    const auto* child = dynamic_cast<WCompositeItemBase*>(item);
    WContainer* container = AsContainer(element);
    if (child && child->element && container) container->RemoveChild(child->element);
    InvalidateLayout();
    if (GetSafeHwnd()) Invalidate();
    return index;
}

bool WCompositeItemBase::AllowWrapAround(bool, unsigned key) {
    if (key != VK_TAB) return true;
    // The search starts at the parent and follows the window hierarchy, so a view at any level
    // above prevents Tab from wrapping around.
    const CWnd* above = GetParent();
    while (above && !dynamic_cast<const WViewContainer*>(above)) above = above->GetParent();
    return !above && GetFocusStyle() != Focus_Stays;
}

bool WCompositeItemBase::HandleKeyMessage(MSG* message) {
    const bool isReturn = message->wParam == VK_RETURN;
    // This has to be asked before the base class handles the key, since that may move the focus to
    // another item or destroy this window.
    const bool itemUsesReturn = isReturn && DoesItemUseReturn();
    const Alive alive(this);
    const bool result = WCmnUI_UIItemContainerWnd::HandleKeyMessage(message);
    if (!alive || !isReturn || itemUsesReturn) return result;
    // A panel presses its default button. For other containers, FireDefaultButton returns false, so that the
    // key reaches the panel or dialog around them.
    return parentLink && !parentLink->ReturnKeyThrowsFocus() ? parentLink->FireDefaultButton() : result;
}

bool WCompositeItemBase::ReleaseDockItem(Framework::IDockItem* item) {
    // Index 0 is a successful removal as well, so the result is compared with 0 rather than used
    // as a truth value.
    return item && DetachItem(item->AsUIItem()) >= 0;
}

void WCompositeItemBase::SaveLayout(WXmlCompositeNode& node) {
    WContainer* container = AsContainer(element);
    if (!container) return;
    // The layout is saved if either the stored node or the element's own node asks for it.
    if (!node.ReadableAttribute(L"@saveLayout").GetBool() &&
        !container->GetNode().Attribute(L"@saveLayout").GetBool())
        return;
    // Creates the node again if another frame with the same layout has deleted it.
    if (!node.CreateReadWriteNode(true)) return;
    const WXmlNode layout = node.GetReadWriteNode().EnsureDescendantExists(L"layout");
    // Removes the old attributes and child nodes before writing, so that children which were
    // closed or moved away leave no entries behind.
    layout.DeleteNodes(L"@*|node()");
    // Each child writes its own node, and this container adds the side at which the child is
    // docked. Children that save nothing return an invalid node and get no entry.
    for (IElement* child : container->GetChildren())
        if (const WXmlNode saved = child->Save(layout); saved.IsValid())
            saved.Attribute(L"@dock").SetString(
                DockPositionToString(static_cast<DockPosition>(child->GetDock())));
}
