/*
 * Runs the window that hosts the items of a container. The items come from the container data:
 * each bundle in the current mode is loaded and shown by CreateItems, placed by a layout manager
 * in ArrangeItems, and drawn by PaintItems. UpdateItems asks the command target for the state of
 * each item, while notifications of child controls go the other way, through HandleMessage to the
 * same target. Calls into items and handlers may destroy items or the whole container. Therefore
 * OnItemDestroyed clears the stored item pointers, and many functions check an Alive object before
 * they touch a member again.
 */
#include "items/UIItemContainerWnd.h"

#include <algorithm>

#include "buttons/UIItem_PlaceHolder.h"
#include "commandbars/BarDataMgr.h"
#include "containers/ItemContDS.h"
#include "containers/ScrollHandler.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "core/UIUpdate.h"
#include "frames/Element.h"
#include "frames/UserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/DropTarget.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemHighlight.h"
#include "items/ItemIterator.h"
#include "items/LayoutMgr.h"
#include "items/Orientation.h"
#include "items/UIItemCmdUpdate.h"
#include "items/WindowMover.h"
#include "platform/comctl/native-control.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/wheel.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr UINT_PTR itemTimer = 913;
// HandleScroll posts this to its own window, with 1 for the vertical and 0 for the horizontal bar,
// so that the bar is refreshed after the current scroll message has been handled.
constexpr UINT refreshScrollBar = WM_USER + 1;

bool IsScrolling(const CWnd& window) { return window.GetStyle() & (WS_HSCROLL | WS_VSCROLL); }

WCmnUI_GlobalItemProperties& PropertiesOf(_ICmnUI_UIItem& item) {
    return const_cast<WCmnUI_GlobalItemProperties&>(item.GetGlobalProperties());
}

}  // namespace

const Glazier::IMetrics& WCmnUI_UIItemContainerWnd::StandaloneLayoutItem::GetLayoutMetrics() const {
    return Glazier::MetricsPrimaryDisplay();
}

WCmnUI_UIItemContainerWnd::WCmnUI_UIItemContainerWnd(ICmnUI_FrameWrkMgr* manager,
                                                     _ICmnUI_UIItemContainerData* data)
    : frameworkManager(manager),
      itemFactory(InterfaceOf<_ICmnUI_UIItemFactory>(manager)),
      containerData(data),
      previewTimer(TmsUtils::MakeDelegate<&WCmnUI_UIItemContainerWnd::OnPreviewTimer>(this)) {
    mixins.Add(&colors);
    const int orientation = data ? data->GetOrientation() : Orientation_Default;
    // An orientation other than vertical or horizontal gives 0, and IsHorizontalLayout then
    // follows the side to which the container is docked.
    orientationOverride = orientation == Orientation_Vertical     ? 2
                          : orientation == Orientation_Horizontal ? 1
                                                                  : 0;
}

WCmnUI_UIItemContainerWnd::~WCmnUI_UIItemContainerWnd() {
    // The window goes first, because OnDestroy still needs the hot item and the container data.
    // Derived parts of the object no longer exist here, so virtual calls end in this class.
    DestroyWindow();
    TearDownContainerData();
}

// Without this call the container uses the data but does not delete it: TearDownContainerData
// compares the owner with this same converted pointer.
void WCmnUI_UIItemContainerWnd::OwnContainerData() {
    if (containerData) containerData->SetOwner(static_cast<_ICmnUI_UIItemContainer*>(this));
}

void WCmnUI_UIItemContainerWnd::TearDownContainerData() {
    if (!containerData) return;
    // An empty guid makes the iterator walk through the bundles of all modes, not just those of
    // the current one. This must happen while `containerData` is still set, because
    // DestroyModeItems uses it.
    DestroyModeItems(Str());
    // Clears the member before the delete, so that code called while the data is being destroyed
    // finds null instead of a half-destroyed object.
    _ICmnUI_UIItemContainerData* old = std::exchange(containerData, nullptr);
    if (old->GetOwner() == static_cast<_ICmnUI_UIItemContainer*>(this)) delete old;
}

// Services

WUserInterfaceMgr* WCmnUI_UIItemContainerWnd::GetUIManager() { return UIMgrOf(GetFrameWrkMgr()); }

Framework::Internal::IFlyoutConductor* WCmnUI_UIItemContainerWnd::GetFlyoutConductor() {
    WUserInterfaceMgr* manager = GetUIManager();
    return manager ? &manager->FlyoutConductor() : nullptr;
}

bool WCmnUI_UIItemContainerWnd::IsPianoMode() {
    auto* conductor = GetFlyoutConductor();
    return conductor && conductor->IsPianoMode(this);
}

void WCmnUI_UIItemContainerWnd::ActivateDocument() { ReturnFocusAfterUse(*this, Use::Escaped); }

IDataContext* WCmnUI_UIItemContainerWnd::GetDataContext() const {
    return frameworkManager ? frameworkManager->GetDataContext() : nullptr;
}

// CWnd::GetOwner returns the parent if no owner has been set. The result is null while there is no
// window, so callers have to check it.
CWnd* WCmnUI_UIItemContainerWnd::GetCommandTarget() { return GetSafeHwnd() ? GetOwner() : nullptr; }

const Glazier::IMetrics& WCmnUI_UIItemContainerWnd::GetMetrics() {
    // Before the window exists, the sizes are those of the primary display. Sizes computed then
    // may not fit once the window is on a display with another resolution.
    return GetSafeHwnd() ? Glazier::Metrics(this) : Glazier::MetricsPrimaryDisplay();
}

void WCmnUI_UIItemContainerWnd::GetPlatformWindow(Framework::PEHandle& window) {
    window = Framework::PEHandle(GetSafeHwnd());
}

// Items

std::vector<_ICmnUI_UIItem*> WCmnUI_UIItemContainerWnd::GetItems() {
    // The result is a snapshot that does not keep the items alive. Do not run code that may
    // destroy items while using it.
    std::vector<_ICmnUI_UIItem*> items;
    if (!containerData) return items;
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_UIItem* item = nullptr;
    while (walk.NextItem(&item, ContainerIsHorizontal())) items.push_back(item);
    return items;
}

int WCmnUI_UIItemContainerWnd::InsertItem(const Str& mode, const WCmnUI_Guid& item, const WXmlNode& node,
                                          int position, int hint, bool byNode) {
    _ICmnUI_ModeData* list = containerData ? containerData->GetModeData(mode) : nullptr;
    if (!list) return -1;
    return FinishInsert(
        mode, item, byNode ? list->InsertItemNode(node, position) : list->InsertItem(item, position, false),
        hint);
}

int WCmnUI_UIItemContainerWnd::InsertGeneratedItem(const Str& mode, const WCmnUI_Guid& item,
                                                   IDataContext* context, int position) {
    _ICmnUI_ModeData* list = containerData ? containerData->GetModeData(mode) : nullptr;
    return list ? FinishInsert(mode, item, list->InsertTemporaryItem(item, context, position), 0) : -1;
}

// The common second half of both insert functions: the list already contains the new bundle at
// `index`, or `index` is negative if that failed.
int WCmnUI_UIItemContainerWnd::FinishInsert(const Str& mode, const WCmnUI_Guid& item, int index, int hint) {
    if (index < 0) return -1;
    // Without a window only the list changes. The item itself is then created with all the others,
    // when OnCreate calls CreateItems.
    if (GetSafeHwnd()) {
        _ICmnUI_ModeData* list = containerData->GetModeData(mode);
        _ICmnUI_ItemBundle* bundle = nullptr;
        if (!list->GetBundleAt(index, &bundle)) return -1;
        CMNUI_ITEM_INIT_INFO info;
        bundle->SetContainer(this);
        if (!bundle->Load(&info)) {
            // A bundle that cannot even be loaded is removed wherever it comes from, in contrast
            // to one whose item cannot be created.
            list->RemoveAt(index, true);
            return -1;
        }
        if (!bundle->CreateItem(this)) {
            // If the item cannot be created, it is removed from the list, unless it comes from a document.
            if (bundle->IsTemporary()) list->RemoveAt(index, true);
            return -1;
        }
        Invalidate();
    }
    // Comes last, so that overrides are only told about items that were inserted successfully.
    // They get the real index, not the requested position.
    OnItemInserted(mode, item, index, hint);
    return index;
}

void WCmnUI_UIItemContainerWnd::RemoveGeneratedItems(_ICmnUI_ItemBundle& bundle) {
    if (auto* const placeholder = dynamic_cast<WCmnUI_UIItem_PlaceHolder*>(bundle.GetItem(1, false)))
        placeholder->RemoveGeneratedItems();
}

int WCmnUI_UIItemContainerWnd::RemoveItem(const Str& mode, int position, int hint) {
    _ICmnUI_ModeData* list = containerData ? containerData->GetModeData(mode) : nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    // Must precede RemoveAt, after which the bundle and its placeholder item can no longer be
    // asked which items they have generated.
    if (list && list->GetBundleAt(position, &bundle)) RemoveGeneratedItems(*bundle);
    const int result = list ? list->RemoveAt(position, true) : 0;
    if (!result) return 0;
    if (GetSafeHwnd()) Invalidate();
    OnItemRemoved(mode, position, hint);
    return result;
}

// Each member that stores a pointer to an item must be cleared here, or it would point to a
// destroyed object. A new member of this kind needs its own line.
void WCmnUI_UIItemContainerWnd::OnItemDestroyed(_ICmnUI_UIItem* item) {
    if (focusItem == item) focusItem = nullptr;
    if (lastFocusItem == item) lastFocusItem = nullptr;
    if (hotItem == item) hotItem = nullptr;
    if (previewItem == item) previewItem = nullptr;
    if (timerItem == item) timerItem = nullptr;
    if (capturedItem == item) {
        // Cleared before the capture is released, because Windows reports the loss with
        // WM_CAPTURECHANGED during that call.
        capturedItem = nullptr;
        if (GetCapture() == this) TmsReleaseCapture();
    }
    DeselectItem(item);
    InvalidateContainerLayout();
}

void WCmnUI_UIItemContainerWnd::DestroyItems() { DestroyModeItems(GetCurrentModeGuid()); }

void WCmnUI_UIItemContainerWnd::NotifyCustomizeChanged() {
    WItemHighlight::OnItemsCustomized();
    if (ItemContDS* source = ItemContDS::Find(GetDataContext())) source->OnCustomized();
    InvalidateContainerLayout();
}

// Searches the current mode only; an item of another mode gives null.
_ICmnUI_ItemBundle* WCmnUI_UIItemContainerWnd::FindItem(const WCmnUI_Guid& guid) {
    _ICmnUI_ModeData* list = containerData ? containerData->GetCurrentModeData() : nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    const int index = list ? list->IndexOfGuid(guid) : -1;
    return index >= 0 && list->GetBundleAt(index, &bundle) ? bundle : nullptr;
}

_ICmnUI_UIItem* WCmnUI_UIItemContainerWnd::ItemFromPoint(CPoint point, bool) {
    if (!containerData) return nullptr;
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_UIItem* item = nullptr;
    // The first match wins where items overlap. PtInRect excludes the right and bottom edges, so
    // of two items at 0 to 20 and 20 to 40, only the second contains the position 20. Hidden items
    // are skipped, so that an item in the same place can be found.
    while (walk.NextItem(&item, ContainerIsHorizontal()))
        if (item->GetLayoutRect().PtInRect(point) && item->IsItemVisible()) return item;
    return nullptr;
}

void WCmnUI_UIItemContainerWnd::CreateItems(const Str& mode, Framework::IWindowMover& mover) {
    // While this is false, nothing is painted, and SetCurrentMode does not take the current mode
    // for one that is already shown.
    itemsCreated = false;
    if (!containerData) return;
    WCmnUI_ItemIterator walk(containerData, mode);
    walk.Start();
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (walk.Next(&bundle)) PlaceNewItem(*bundle, mover);
    itemsCreated = true;
}

void WCmnUI_UIItemContainerWnd::PlaceNewItem(_ICmnUI_ItemBundle& bundle, Framework::IWindowMover& mover) {
    CMNUI_ITEM_INIT_INFO info;
    bundle.SetContainer(this);
    // A bundle that fails to load is not shown, but stays in the list, and the remaining ones are
    // still created.
    if (bundle.Load(&info)) bundle.ShowItem(&mover);
}

void WCmnUI_UIItemContainerWnd::DestroyModeItems(const Str& mode) {
    if (containerData) {
        // Tells the bundles whether the window, and with it the child windows of the items, has
        // already been destroyed.
        const bool isWindowGone = !GetSafeHwnd();
        WCmnUI_ItemIterator walk(containerData, mode);
        walk.Start();
        _ICmnUI_ItemBundle* bundle = nullptr;
        Str modeGuid;
        while (walk.Next(&bundle, &modeGuid)) {
            bundle->DestroyItems(isWindowGone);
            // Temporary bundles are not part of a document, so nothing would remove them later.
            // They must leave the list of their own mode, which need not be the current one.
            if (bundle->IsTemporary()) containerData->GetModeData(modeGuid)->RemoveBundle(bundle);
        }
    }
    itemsCreated = false;
    hotItem = nullptr;
    previewItem = nullptr;
}

// Modes

const Str& WCmnUI_UIItemContainerWnd::GetCurrentModeGuid() {
    // The function returns a reference, so the empty guid must outlive the call.
    static const Str none;
    return containerData ? containerData->GetCurrentModeGuid() : none;
}

void WCmnUI_UIItemContainerWnd::LeaveMode(const Str& oldMode, const Str&, Framework::IWindowMover& mover,
                                          bool keepItems) {
    const Alive alive(this);  // hiding a field commits its text, which may destroy the container
    if (!keepItems && containerData) {
        WCmnUI_ItemIterator walk(containerData, oldMode);
        walk.Start();
        _ICmnUI_ItemBundle* bundle = nullptr;
        while (alive && walk.Next(&bundle)) bundle->HideItem(&mover);
    }
    if (alive) EndHoverAndPreview();
}

void WCmnUI_UIItemContainerWnd::EnterMode(const Str& mode, Framework::IWindowMover& mover) {
    if (CWnd* parent = GetParent()) parent->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE);
    // Suppresses painting while the items appear one by one. Changes made meanwhile are not shown
    // by themselves, hence the RedrawWindow after redrawing has been switched on again.
    SetRedraw(FALSE);
    CreateItems(mode, mover);
    // Follows CreateItems, so that the new items have their state before the layout is measured
    // and the window is painted.
    UpdateItems();
    InvalidateContainerLayout();
    SetRedraw(TRUE);

    ICmnUI_FrameWrkMgr* manager = GetFrameWrkMgr();
    // In these two cases RDW_UPDATENOW is left out: the window is only marked for painting, so
    // that the items are not first shown in places they are about to leave.
    const bool isLaidOutSoon =
        dockFlags.side == CMNUI_DOCK_FLOAT || (manager && manager->IsWorkspaceChanging());
    RedrawWindow(nullptr, nullptr,
                 RDW_INVALIDATE | RDW_ALLCHILDREN | RDW_FRAME | (isLaidOutSoon ? 0 : RDW_UPDATENOW));
}

bool WCmnUI_UIItemContainerWnd::SetCurrentMode(const Str& mode) {
    if (!containerData) return false;
    // `mode` may refer to a string inside the container data, and the calls below can change or
    // delete that data.
    const Str newMode = mode;
    // The same mode is only ignored if its items exist. RecreateItems relies on this: it destroys
    // the items and then asks for the mode that was current.
    if (itemsCreated && EqualsNoCase(GetCurrentModeGuid(), newMode)) return false;

    // The focused item is about to be hidden, but would still receive keys. Removing the focus also commits
    // the text that the user was typing.
    const Alive alive(this);
    KillItemFocus();
    // The result is also true if the switch was cut short because the container or its data has
    // gone, so callers must not conclude that the new mode is shown.
    if (!alive || !containerData) return true;
    // Read only now, because committing the text may itself have led to another mode.
    const Str oldMode = GetCurrentModeGuid();
    const UserChangesOff notByTheUser(GetFrameWrkMgr());
    Framework::WWindowMover mover;
    LeaveMode(oldMode, newMode, mover, false);
    if (!alive || !containerData) return true;
    // Set between hiding the old items and creating the new ones, because UpdateItems and painting
    // walk through the mode that is current in the data. Without a window this is the whole
    // switch, and OnCreate later creates the items.
    containerData->SetCurrentModeGuid(newMode);
    if (GetSafeHwnd()) EnterMode(newMode, mover);
    return true;
}

// Commits what the user is typing in a child control. Returns false if this has destroyed the
// container; the caller must then return without touching a member.
bool WCmnUI_UIItemContainerWnd::CommitInput() {
    const Alive alive(this);
    if (GetSafeHwnd() && ::IsChild(m_hWnd, ::GetFocus())) FinishTyping();
    return bool(alive);
}

void WCmnUI_UIItemContainerWnd::ResetContainerData(_ICmnUI_UIItemContainerData* data) {
    if (!CommitInput()) return;
    // If the same object is passed again, it must not be torn down, since this could delete it.
    // RecreateItems then destroys the old items.
    if (data != containerData) TearDownContainerData();
    // Does not claim ownership: whoever wants the container to delete the data must also call
    // OwnContainerData.
    containerData = data;
    RecreateItems();
    NotifyCustomizeChanged();
}

void WCmnUI_UIItemContainerWnd::RecreateItems() {
    if (!CommitInput() || !containerData) return;
    // A copy, because Load replaces the current guid with that of the first mode, and
    // SetCurrentMode below is to return to the former one.
    const Str mode = containerData->GetCurrentModeGuid();
    // Must precede Load, which deletes the modes and could leave no way to reach the existing
    // items.
    DestroyModeItems(mode);
    containerData->Load();
    SetCurrentMode(mode);
    if (GetSafeHwnd()) Invalidate();
}

// Orientation and layout

bool WCmnUI_UIItemContainerWnd::ContainerIsHorizontal() const {
    // Floating counts as horizontal; left, right and fill do not.
    return dockFlags.side == CMNUI_DOCK_FLOAT || dockFlags.side == CMNUI_DOCK_TOP ||
           dockFlags.side == CMNUI_DOCK_BOTTOM;
}
bool WCmnUI_UIItemContainerWnd::IsHorizontalLayout() const {
    // The override changes only this answer, not ContainerIsHorizontal. A container docked at the
    // top with the override 2 is horizontal itself, but lays out its items vertically.
    return orientationOverride ? orientationOverride == 1 : ContainerIsHorizontal();
}
bool WCmnUI_UIItemContainerWnd::SetOrientationOverride(int value) {
    orientationOverride = value;
    return true;
}

bool WCmnUI_UIItemContainerWnd::GetItemRect(unsigned index, CRect& rect) {
    if (index >= itemRects.size()) return false;
    rect = itemRects[index];
    return true;
}
// Stores the rectangle of a row of items. `itemRects` always has an empty rectangle after the last row.
bool WCmnUI_UIItemContainerWnd::SetItemRect(unsigned index, const CRect& rect) {
    // Storing the row 3 in an empty vector makes it 5 long, so that the row 4 is the empty
    // rectangle that marks the end. The vector never shrinks here.
    if (itemRects.size() < index + 2) itemRects.resize(index + 2);
    itemRects[index] = rect;
    return true;
}

void WCmnUI_UIItemContainerWnd::ContainerSetDockPosition(DockPosition position) {
    switch (position) {
        case DockPosition_Top:
            return SetDockPositionFlags({CMNUI_DOCK_TOP});
        case DockPosition_Bottom:
            return SetDockPositionFlags({CMNUI_DOCK_BOTTOM});
        case DockPosition_Left:
            return SetDockPositionFlags({CMNUI_DOCK_LEFT});
        case DockPosition_Right:
            return SetDockPositionFlags({CMNUI_DOCK_RIGHT});
        case DockPosition_Fill:
            return SetDockPositionFlags({CMNUI_DOCK_FILL});
        case DockPosition_Float:
            return SetDockPositionFlags({CMNUI_DOCK_FLOAT});
        default:
            return;
    }
}

void WCmnUI_UIItemContainerWnd::SetDockPositionFlags(const CMNUI_DOCK_FLAGS& flags) {
    if (flags.side == dockFlags.side) return;
    // Return at once if this fails: the commit may have destroyed the container.
    if (!CommitInput()) return;
    dockFlags = flags;
    if (!containerData) return;
    WCmnUI_ItemIterator walk(containerData, Str());
    walk.Start();
    _ICmnUI_ItemBundle* bundle = nullptr;
    Str mode;
    // Bundles of all modes are told the new side, because hidden ones may be shown later without
    // another change of the side. The second argument says whether the bundle is in the current
    // mode.
    while (walk.Next(&bundle, &mode))
        bundle->OnOrientationChanged(flags.side, EqualsNoCase(mode, GetCurrentModeGuid()));
}

Framework::ILayoutMgr* WCmnUI_UIItemContainerWnd::GetLayoutMgrForDock() {
    if (dockFlags.side == CMNUI_DOCK_FLOAT) return GetItemLayoutMgr(4);
    return GetItemLayoutMgr(dockFlags.side == CMNUI_DOCK_LEFT || dockFlags.side == CMNUI_DOCK_RIGHT ? 2 : 1);
}

void WCmnUI_UIItemContainerWnd::InvalidateContainerLayout() {
    // Either object may be missing, and the other one is still told. Anything that changes the
    // size or number of items has to come through here to be laid out again.
    if (Framework::ILayoutMgr* manager = GetLayoutMgrForDock()) manager->ResetMeasure();
    if (Framework::WLayoutItem* item = AsLayoutItem()) item->InvalidateLayout();
}

void WCmnUI_UIItemContainerWnd::ArrangeItems(CRect rect, Framework::IWindowMover& mover) {
    Framework::UI::IPlatformElement* element = GetContainerElement();
    if (element) element->SetMixinRects({});
    if (Framework::ILayoutMgr* manager = GetLayoutMgrForDock()) {
        // Moving and resizing controls can trigger their change notifications, which must not
        // count as input of the user.
        const UserChangesOff notByTheUser(GetFrameWrkMgr());
        manager->Arrange(rect, &mover);
    }
    if (!element) return;

    std::vector<CRect> tools;
    for (_ICmnUI_UIItem* item : GetItems()) {
        Str text;
        // Items with a platform element of their own are left out, as are those that cannot be
        // seen. Only the others need an area reported on their behalf.
        if (item->GetPlatformElement() || !item->IsItemVisible() || item->GetLayoutRect().IsRectEmpty())
            continue;
        if (item->GetToolTipText(text) || item->GetToolTipHeaderText(text) || item->GetToolTipGuid(text))
            tools.push_back(item->GetLayoutRect());
    }
    // Done after the arrangement, because the rectangles are the new places of the items.
    element->SetMixinRects(tools);
}

// State and look of the items

bool WCmnUI_UIItemContainerWnd::UpdateItems() {
    const Alive alive(this);
    // Updating the bindings may destroy the container, so no member is read afterwards until
    // `alive` has been checked.
    TmsPlatform::Guarded([this] { UpdateOwnBindings(); });
    CWnd* target = alive ? GetCommandTarget() : nullptr;
    if (!target || !containerData) return true;

    // Collects the areas that items invalidate, and invalidates them in the window at the end, even after an
    // exception.
    struct Changes {
        explicit Changes(WCmnUI_UIItemContainerWnd& container)
            : container(container), alive(&container), isOutermost(!container.changedRects) {
            // A handler may start another pass while this one runs. Only the outermost pass
            // creates the list and empties it, so an inner pass adds to the same list.
            if (isOutermost) container.changedRects.emplace();
        }
        ~Changes() {
            if (!alive || !isOutermost) return;
            // Ends the collecting before anything is invalidated, so that later calls of
            // InvalidateRect reach the window directly again.
            const auto changed = std::exchange(container.changedRects, {});
            if (!container.GetSafeHwnd()) return;
            // Names the base class on purpose: the function of this class is the one that
            // collects.
            for (const CRect& rect : *changed) container.CWnd::InvalidateRect(&rect);
        }
        WCmnUI_UIItemContainerWnd& container;
        const Alive alive;
        const bool isOutermost;
    };
    const Changes changes(*this);
    // Updating an item may remove others, which the iterator allows, or destroy the container.
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    const auto count = static_cast<unsigned>(walk.Count());  // also starts the iteration
    _ICmnUI_UIItem* item = nullptr;
    for (unsigned index = 0; walk.NextItem(&item, ContainerIsHorizontal()); ++index) {
        // If updating an item fails, the others are still updated, and this one is tried again in the next
        // pass.
        TmsPlatform::Guarded([&] { UpdateItem(*item, target, index, count); });
        if (!alive) return true;
    }
    // A handler may have disabled the item while the mouse button was down on it. Without this,
    // the container would go on receiving all mouse input for an item that can no longer be used.
    if (capturedItem && !capturedItem->IsItemEnabled()) ReleaseItemCapture();
    return true;
}

// During an update pass, only collects the rectangles. Joins neighboring ones, because often many items
// change at once.
void WCmnUI_UIItemContainerWnd::InvalidateRect(const RECT* rect, BOOL erase) {
    // A null rectangle means the whole client area, so there is nothing to collect or join.
    if (!changedRects || !rect) return CWnd::InvalidateRect(rect, erase);
    const CRect area(*rect);
    if (area.IsRectEmpty()) return;
    // The product is computed as long long, so that large rectangles do not overflow an int.
    const auto size = [](const CRect& r) { return static_cast<long long>(r.Width()) * r.Height(); };
    if (!changedRects->empty()) {
        CRect& last = changedRects->back();
        CRect both;
        both.UnionRect(last, area);
        // Joins two areas if their union is at most twice as large as both together. Two adjacent
        // 20 x 20 buttons have a union of 800, below 2 * 800 = 1600, and are joined. With a gap of
        // 80 between them the union is 120 * 20 = 2400, and they stay separate. Only the last area
        // is compared, since items next to each other usually follow each other in the pass.
        if (size(both) <= 2 * (size(last) + size(area))) {
            last = both;
            return;
        }
    }
    changedRects->push_back(area);
}

void WCmnUI_UIItemContainerWnd::UpdateItem(_ICmnUI_UIItem& item, CWnd* target, unsigned index,
                                           unsigned count) {
    WCmnUI_GlobalItemProperties& properties = PropertiesOf(item);
    const CMNUI_ITEM_CATEGORY category = item.GetItemCategory();
    if (category == CMNUI_ITEM_SEPARATOR || category == CMNUI_ITEM_INVISIBLE) {
        // Such items do not ask a command for their state; they are updated only if their
        // properties name a type.
        if (!properties.GetType().IsEmpty()) item.UpdateItem();
        return;
    }
    // Created before the item is called, because it holds a weak reference: GetItem returns null
    // if one of the calls below destroys the item.
    WCmnUI_UIItemCmdUpdate update(item);
    item.UpdateItemRepresentation();
    if (!update.GetItem() || item.IgnoreContainerUpdate()) return;
    // Items with a type or a dynamic category find their state themselves, so the command target
    // is not asked.
    if (!properties.GetType().IsEmpty() || !properties.DynamicCategory().IsEmpty()) return item.UpdateItem();

    if (!AreItemsEnabled()) {
        item.EnableItem(0);
        return;
    }
    if (!dynamic_cast<_ICmnUI_UIItemContainer*>(&item)) Framework::MarkCommandContainer(m_hWnd);
    update.m_nID = item.GetCommandID();
    update.m_nIndex = index;
    update.m_nIndexMax = count;
    // Sends CN_UPDATE_COMMAND_UI to the target. If the handler has not called Enable, DoUpdate
    // then asks whether the command has a handler, and TRUE makes it disable the item if there is
    // none. If the target is itself such a container, its OnCmdMsg passes both requests on.
    update.DoUpdate(target, TRUE);
    if (!update.GetItem()) return;  // the handler has destroyed the item
    // Overrules the handler: during customization, the owner of a flyout bar must stay usable, or
    // the items in its bar could not be reached.
    if (item.IsFlyoutBarOwner() && ContainerIsCustomizeModeOn()) item.EnableItem(1);
    if (item.IsItemEnabled()) item.UpdateItem();
}

void WCmnUI_UIItemContainerWnd::GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) {
    info.faceFlags = ItemFace_ImageOnly;
    info.textOrientation = Text_Horizontal;
    info.imageSizeClass = Image_Small;
    info.kind = Arrow_None;
    info.orientation = Row_Horizontal;
    info.line = 16;
    info.windowAppearance = 1;
}

bool WCmnUI_UIItemContainerWnd::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    // Sets the defaults first, so the container data only has to override what it specifies. An
    // unset item face thus leaves images only.
    GetDefaultItemDrawInfo(info);
    if (!containerData) return true;
    switch (containerData->GetItemFace()) {
        case CMNUI_ITEMFACE_IMAGEONLY:
            info.faceFlags = ItemFace_ImageOnly;
            break;
        case CMNUI_ITEMFACE_TEXTONLY:
            info.faceFlags = ItemFace_TextOnly;
            break;
        case CMNUI_ITEMFACE_TEXTBELOWIMAGE:
            info.faceFlags = ItemFace_TextBelowImage;
            break;
        case CMNUI_ITEMFACE_TEXTRIGHTOFIMAGE:
            info.faceFlags = ItemFace_TextRightOfImage;
            break;
        default:
            break;
    }
    static constexpr uint32_t alignments[] = {0, 0, Text_AtLeft, Text_Centered, Text_AtRight};
    const int justification = containerData->GetTextJustification();
    // The number is used as the index: 3 gives Text_Centered. The first two entries only fill the
    // places of 0 and 1, which the condition excludes.
    if (justification >= 2 && justification <= 4) info.textAlignment = alignments[justification];
    if (kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT) info.kind = Arrow_Corner;
    constexpr int raised = 2;
    if (containerData->GetItemBorder() == raised) info.windowAppearance = 2;
    return true;
}

unsigned long WCmnUI_UIItemContainerWnd::ContainerGetItemTextColor() { return colors.GetTextColor(); }

Glazier::Font WCmnUI_UIItemContainerWnd::ContainerGetItemFont() {
    // Follows the real side of docking, not the orientation override: text runs upwards at the
    // left and downwards at the right.
    if (dockFlags.side == CMNUI_DOCK_LEFT) return Glazier::Font_Upwards;
    return dockFlags.side == CMNUI_DOCK_RIGHT ? Glazier::Font_Downwards : Glazier::Font_Default;
}

int WCmnUI_UIItemContainerWnd::GetButtonAppearance() { return Glazier::Style_ToolbarButton; }

bool WCmnUI_UIItemContainerWnd::JoinsGroup(_ICmnUI_UIItem& first, _ICmnUI_UIItem& second, bool anyKind) {
    // Tells whether two items are drawn as parts of one button group. `anyKind` only lifts the
    // condition that both items allow it; place, container and look are still compared.
    if (!anyKind && !(first.CanJoinButtonGroup() && second.CanJoinButtonGroup())) return false;
    if (first.GetDockPanelPosition().side != second.GetDockPanelPosition().side) return false;
    _ICmnUI_UIItemContainer* container = first.GetItemContainer();
    if (!container || container != second.GetItemContainer() || !container->ContainerIsHorizontal())
        return false;
    CMNUI_ITEM_APPEARANCE a, b;
    first.GetItemAppearance(a);
    second.GetItemAppearance(b);
    if (a.windowAppearance != b.windowAppearance ||
        (a.faceFlags & ItemFace_BasicStyleMask) != ItemFace_ImageOnly)
        return false;
    // GetGroupPosition first passes the same item twice, to ask whether it can be in a group at
    // all. The test of the cells would then fail, as a cell does not follow itself.
    if (&first == &second) return true;
    const int cell = container->GetItemCell(&first), nextCell = container->GetItemCell(&second);
    // Without cells, the order in the list is enough. Otherwise the cells must follow each other:
    // 2 and 3 join, while 2 and 4, or an item without a cell and one with a cell, do not.
    return (cell < 0 && nextCell < 0) || (cell >= 0 && nextCell == cell + 1);
}

_ICmnUI_UIItemContainer::GroupPosition WCmnUI_UIItemContainerWnd::GetGroupPosition(_ICmnUI_UIItem& item,
                                                                                   bool anyKind) {
    if (!JoinsGroup(item, item, anyKind)) return Alone;
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    const auto found = std::ranges::find(items, &item);
    if (found == items.end()) return Alone;
    const bool joinsPrevious = found != items.begin() && JoinsGroup(**std::prev(found), item, anyKind);
    const bool joinsNext = std::next(found) != items.end() && JoinsGroup(item, **std::next(found), anyKind);
    // If three items in a row all join, they get First, Middle and Last. An item that joins
    // neither neighbor is Alone, even if it could be in a group.
    if (joinsPrevious) return joinsNext ? Middle : Last;
    return joinsNext ? First : Alone;
}

int WCmnUI_UIItemContainerWnd::GetBackgroundKind() {
    const int kind = containerData ? containerData->GetBackgroundColour() : Background_NotRead;
    if (kind != Background_NotRead && kind != Background_Transparent && kind != Background_GroupBox)
        return kind;
    // Transparent and unset backgrounds take the kind of the container above, which may in turn
    // ask the one above it. Without such a container the answer is Background_ToolBar.
    _ICmnUI_UIItemContainer* above = AsUIItem() ? AsUIItem()->GetItemContainer() : nullptr;
    const int kindAbove = above ? above->GetBackgroundKind() : Background_ToolBar;
    if (kind != Background_GroupBox) return kindAbove;
    // A group box has to stand out from what surrounds it. Inside a transparent panel on a page,
    // the kind above is Background_Page, so the box gets Background_Dialog; on a toolbar it gets
    // Background_Shadowed.
    return kindAbove == Background_Page || kindAbove == Background_List ? Background_Dialog
                                                                        : Background_Shadowed;
}

void WCmnUI_UIItemContainerWnd::GetBackgroundColor(COLORREF& color) {
    const unsigned number = [kind = GetBackgroundKind()]() -> unsigned {
        switch (kind) {
            case Background_MenuBar:
                return Glazier::Color_MenuBar;
            case Background_DockHost:
                return Glazier::Color_Line;
            case Background_Docker:
                return Glazier::Color_Docker;
            case Background_Page:
            case Background_OptionsPage:
                return Glazier::Color_Page;
            case Background_List:
                return Glazier::Color_Field;
            case Background_Highlighted:
                return Glazier::Color_Highlighted;
            case Background_Shadowed:
                return Glazier::Color_Shadowed;
            case Background_Tooltip:
                return Glazier::Color_Tooltip;
            default:
                return Glazier::Color_Base;
        }
    }();
    color = Glazier::SchemeColorAt(number).ToColorRef();
}

// Capture, commands, timer

// Captures only while the mouse button is down: an item that was pressed by a key would never release the
// capture.
CWnd* WCmnUI_UIItemContainerWnd::SetItemCapture(_ICmnUI_UIItem* item) {
    if (!IsDown(VK_LBUTTON)) return nullptr;
    capturedItem = item;
    return SetCapture();
}

bool WCmnUI_UIItemContainerWnd::ReleaseItemCapture() {
    // If another window has the capture by now, only the item is forgotten; releasing would take
    // the capture from that window.
    if (!GetSafeHwnd() || GetCapture() != this) {
        capturedItem = nullptr;
        return false;
    }
    if (std::exchange(capturedItem, nullptr)) TmsReleaseCapture();
    return true;
}

// Posts the command instead of sending it, so that it runs after the item has finished handling
// the current mouse or key message. A handler that destroys the item then does not pull it away
// from under its own code.
bool WCmnUI_UIItemContainerWnd::PostCommand(unsigned short id, unsigned short code, HWND control) {
    CWnd* target = GetCommandTarget();
    (target ? target : this)
        ->PostMessage(WM_COMMAND, MAKEWPARAM(id, code), reinterpret_cast<LPARAM>(control));
    return true;
}

Str WCmnUI_UIItemContainerWnd::ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                              IPopupDialogOwner& owner) {
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(GetFrameWrkMgr());
    constexpr unsigned byMouse = FlyoutBarOptions::ByMouse | FlyoutBarOptions::FromItem;
    const FlyoutBarOptions options{.opening = lastInputMouse ? byMouse : FlyoutBarOptions::ByKey};
    return bars ? bars->PrepareFlyoutBar(bar, context, &owner, options) : Str();
}

bool WCmnUI_UIItemContainerWnd::StartItemTimer(_ICmnUI_UIItem* item) {
    if (!item || !GetSafeHwnd()) return false;
    // All items share one timer. Starting it for another item restarts the interval of 250
    // milliseconds, and the former item is no longer notified.
    const UINT_PTR id = SetTimer(itemTimer, 250);
    if (!id) return false;
    itemTimerId = id;
    timerItem = item;
    return true;
}

void WCmnUI_UIItemContainerWnd::StopItemTimer() {
    if (std::exchange(itemTimerId, 0) && GetSafeHwnd()) KillTimer(itemTimer);
}

void WCmnUI_UIItemContainerWnd::OnTimer(UINT_PTR id) {
    if (id != itemTimer) {
        Default();
        return;
    }
    // A window timer repeats, so it is stopped at the first message: an item is notified once for
    // each start.
    StopItemTimer();
    // Cleared before the item is called, because OnItemTimer may start the timer again, which sets
    // this member anew.
    _ICmnUI_UIItem* const item = std::exchange(timerItem, nullptr);
    if (item && item->IsItemEnabled()) item->OnItemTimer();
}

// The window

void WCmnUI_UIItemContainerWnd::GetWindowClassName(Str& name) { name = L"ItemContainer"; }

bool WCmnUI_UIItemContainerWnd::CreateContainerWindow(CWnd* parent, const CRect& rect) {
    const bool isInContainer = dynamic_cast<_ICmnUI_UIItemContainer*>(parent) != nullptr;
    switch (containerData ? containerData->GetBackgroundColour() : Background_NotRead) {
        case Background_Transparent:
            // A transparent container inside another one takes its colors from a source instead of
            // using the standard colors. The type is chosen before the window is created, so that
            // it already applies to the first messages.
            if (isInContainer)
                colors.SetType(Glazier::WControlColorsMixin::Source, this);
            else
                colors.SetType(Glazier::WControlColorsMixin::Standard);
            break;
        case Background_ToolBar:
        case Background_Docker:
        case Background_Dialog:
            colors.SetType(Glazier::WControlColorsMixin::Standard);
            break;
        case Background_Page:
        case Background_List:
        case Background_OptionsPage:
            colors.SetType(Glazier::WControlColorsMixin::Page);
            break;
        case Background_Shadowed:
            colors.SetType(Glazier::WControlColorsMixin::Shadowed);
            break;
        case Background_Tooltip:
            colors.SetType(Glazier::WControlColorsMixin::Tooltip);
            break;
        default:
            break;
    }

    Str className;
    GetWindowClassName(className);
    WNDCLASSEXW windowClass;
    // Registers the class when the first window with this name is created. A derived class that
    // returns another name gets its own window class.
    if (!GetClassInfoExW(nullptr, className, &windowClass)) {
        windowClass = {};
        // Without this style, Windows would not send the double-click messages that the message
        // map handles. No background brush is set, because PaintItems draws the background.
        windowClass.style = CS_DBLCLKS;
        windowClass.lpfnWndProc = DefWindowProcW;
        windowClass.hCursor = LoadCursorW(nullptr, IDC_ARROW);
        windowClass.lpszClassName = className;
        RegisterClassExW(&windowClass);
    }
    // WS_EX_COMPOSITED has the window and its children painted together in a buffer, which avoids
    // flicker. WS_EX_CONTROLPARENT lets the Tab key reach the controls inside the container.
    if (!CreateEx(WS_EX_COMPOSITED | WS_EX_CONTROLPARENT, className, nullptr,
                  WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, rect, parent, 1))
        return false;
    SendMessage(WM_SETFONT,
                reinterpret_cast<WPARAM>(Glazier::Metrics(parent).FontHandle(Glazier::Font_Default)), TRUE);
    return true;
}

int WCmnUI_UIItemContainerWnd::OnCreate(CREATESTRUCT* create) {
    if (CWndBase::OnCreate(create) == -1) return -1;
    if (DoesContainerSupportCustomization()) {
        dropTarget = std::make_unique<WCmnUIDropTarget>();
        dropTarget->Register(this);
    }
    Framework::WWindowMover mover;
    // Also creates the items that were inserted before there was a window, when FinishInsert only
    // changed the list.
    CreateItems(GetCurrentModeGuid(), mover);
    return 0;
}

void WCmnUI_UIItemContainerWnd::OnDestroy() {
    // Revoked while the window handle is still valid, since the registration belongs to the
    // window.
    if (dropTarget) dropTarget->Revoke();
    dropTarget.reset();
    StopItemTimer();
    // After the window has gone, no message will report that the pointer has left it, so the hover
    // state and the command prompt have to be ended here.
    if (mouseTracked) {
        auto* manager = InternalMgrOf(GetFrameWrkMgr());
        if (manager && hotItem && hotItem->IsItemEnabled()) manager->ShowCommandPrompt(0);
        LeaveHotItem(0);
        mouseTracked = false;
    }
    CancelPreview();
    ClearCustomizeSelection(this);
    CWndBase::OnDestroy();
}

void WCmnUI_UIItemContainerWnd::OnPaint() {
    // Created even if nothing is drawn: its constructor calls BeginPaint, which validates the
    // window. Without it, Windows would send WM_PAINT again and again.
    CPaintDC paint(this);
    CRect clip;
    if (!itemsCreated || paint.GetClipBox(&clip) == NULLREGION || clip.IsRectEmpty()) return;
    PaintItems(Framework::DCXCDC(&paint), clip);
}

LRESULT WCmnUI_UIItemContainerWnd::OnPrintClient(WPARAM wParam, LPARAM) {
    const auto target = reinterpret_cast<HDC>(wParam);
    CRect clip;
    GetClipBox(target, &clip);
    if (itemsCreated) PaintItems(Framework::DCXCDC(target), clip);
    return 0;
}

void WCmnUI_UIItemContainerWnd::PaintItems(const Framework::DCXCDC& dc, const CRect& clip) {
    PaintBackground(dc);
    if (!containerData) return;
    int level = DcxSaveDC(dc);
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_UIItem* item = nullptr;
    // The places of enabled items without a control. Items that are drawn later must not paint there.
    // Overlaps are rare, and looking for them is cheaper than clipping each item.
    std::vector<CRect> painted;
    CRect paintedBounds;
    while (walk.NextItem(&item, ContainerIsHorizontal())) {
        const CRect rect = item->GetLayoutRect();
        CRect common;
        if (!common.IntersectRect(rect, clip) || !item->IsItemVisible()) continue;
        // Tests against the bounds of all earlier places first, so that the list is only searched
        // where an overlap is possible.
        if (common.IntersectRect(rect, paintedBounds))
            std::erase_if(painted, [&](const CRect& earlier) {
                if (!common.IntersectRect(rect, earlier)) return false;
                // If an enabled item at 0 to 50 is followed by one at 40 to 90, the second paints
                // from 50 on only. The exclusion stays in force for the items after it, which is
                // why the earlier place can leave the list.
                ExcludeClipRect(dc.GetHDC(), earlier.left, earlier.top, earlier.right, earlier.bottom);
                return true;
            });
        // An item that throws while drawing does not prevent the others from being drawn.
        const bool isDrawn = TmsPlatform::CallProgram(
            [&] { return L"The drawing of " + TmsPlatform::DescribeType(typeid(*item)); },
            [&] { item->DrawEx(dc); });
        if (!isDrawn) {  // an item that has thrown may have left a clip region
            DcxRestoreDC(dc, level);
            level = DcxSaveDC(dc);
        }
        // The place of a disabled item is not protected, so that an item drawn later may cover it.
        // An item with a control needs no protection either, because WS_CLIPCHILDREN keeps the
        // painting out of child windows.
        if (!item->IsItemEnabled() || item->GetItemCategory() == CMNUI_ITEM_WINDOWED) continue;
        painted.push_back(rect);
        paintedBounds.UnionRect(paintedBounds, rect);
    }
    DcxRestoreDC(dc, level);
    // Drawn after the clip region has been restored, so that the places excluded above do not cut
    // holes into the selection.
    DrawSelection(dc);
}

// Reports the background as erased without drawing, because PaintItems draws it together with the
// items. Erasing here as well would flicker.
BOOL WCmnUI_UIItemContainerWnd::OnEraseBkgnd(CDC*) { return TRUE; }

void WCmnUI_UIItemContainerWnd::OnNcPaint() {
    // The scroll bars are the only part outside the client area that Windows has to draw, so
    // without them nothing is done.
    if (IsScrolling(*this)) Default();
}

LRESULT WCmnUI_UIItemContainerWnd::OnNcHitTest(CPoint point) {
    // HTTRANSPARENT makes Windows offer the mouse input to the window below that belongs to the
    // same thread, as if this one were not there.
    return hitTestTransparent ? static_cast<LRESULT>(HTTRANSPARENT) : CWndBase::OnNcHitTest(point);
}

BOOL WCmnUI_UIItemContainerWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) {
    if (CWndBase::OnCmdMsg(id, code, extra, handlerInfo)) return TRUE;
    // Commands are not passed on here, but in HandleMessage. Only two kinds of requests are passed on to the
    // target: updates of a command's state, and queries whether a command has a handler.
    if (code != CN_UPDATE_COMMAND_UI && !handlerInfo) return FALSE;
    CWnd* target = GetCommandTarget();
    return target && target->OnCmdMsg(id, code, extra, handlerInfo);
}

LRESULT WCmnUI_UIItemContainerWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam, [&] { return HandleMessage(message, wParam, lParam); });
}

LRESULT WCmnUI_UIItemContainerWnd::HandleMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // The messages listed are those that controls and menus send to their parent. This container
    // is often not the one that knows the answer, so what it does not handle goes to the command
    // target, whose result is returned to the sender.
    switch (message) {
        case WM_COMMAND:
        case WM_DRAWITEM:
        case WM_MEASUREITEM:
        case WM_DELETEITEM:
        case WM_VKEYTOITEM:
        case WM_CHARTOITEM:
        case WM_COMPAREITEM:
        case WM_NOTIFY:
        case WM_INITMENUPOPUP:
            break;
        default:
            return CWndBase::WindowProc(message, wParam, lParam);
    }
    const Alive alive(this);
    LRESULT result = 0;
    if (OnWndMsg(message, wParam, lParam, &result) || !alive) return result;
    // During customization, clicks select items instead of using them, so commands that get here
    // are dropped.
    if (message == WM_COMMAND && ContainerIsCustomizeModeOn() && DoesContainerSupportCustomization())
        return 0;
    CWnd* target = GetCommandTarget();
    return target ? target->SendMessage(message, wParam, lParam) : 0;
}

const AFX_MSGMAP* WCmnUI_UIItemContainerWnd::GetMessageMap() const {
    using Self = WCmnUI_UIItemContainerWnd;
    // Built once, at the first call. A handler of this class is only reached through its entry
    // here; other messages are looked up in the base class's map.
    static const AFX_MSGMAP map(CWndBase::GetMessageMap(),
                                {
                                    On<WM_CREATE, &Self::OnCreate>(),
                                    On<WM_DESTROY, &Self::OnDestroy>(),
                                    On<WM_PAINT, &Self::OnPaint>(),
                                    On<WM_PRINTCLIENT, &Self::OnPrintClient>(),
                                    On<WM_ERASEBKGND, &Self::OnEraseBkgnd>(),
                                    On<WM_NCPAINT, &Self::OnNcPaint>(),
                                    On<WM_NCHITTEST, &Self::OnNcHitTest>(),
                                    On<WM_TIMER, &Self::OnTimer>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_RBUTTONDOWN, &Self::OnRButtonDown>(),
                                    On<WM_RBUTTONUP, &Self::OnRButtonUp>(),
                                    On<WM_RBUTTONDBLCLK, &Self::OnRButtonDblClk>(),
                                    On<WM_CONTEXTMENU, &Self::OnContextMenu>(),
                                    On<WM_CAPTURECHANGED, &Self::OnCaptureChanged>(),
                                    On<Glazier::WM_POINTERENTERED, &Self::OnPointerEntered>(),
                                    On<Glazier::WM_POINTERLEFT, &Self::OnPointerLeft>(),
                                    On<WM_TAMSOTOOLTIP, &Self::OnTooltipRequest>(),
                                    On<WM_SETCURSOR, &Self::OnSetCursor>(),
                                    On<WM_MOUSEWHEEL, &Self::OnMouseWheel>(),
                                    On<WM_VSCROLL, &Self::OnVScroll>(),
                                    On<WM_HSCROLL, &Self::OnHScroll>(),
                                    On<refreshScrollBar, &Self::OnRefreshScrollBar>(),
                                    On<WM_FINISHINPUT, &Self::OnFinishInput>(),
                                });
    return &map;
}

// Scrolling

void WCmnUI_UIItemContainerWnd::SetContentExtent(int width, int height) {
    if (!containerData || !GetSafeHwnd()) return;
    const bool isVertical = containerData->IsVertScrollable(),
               isHorizontal = containerData->IsHorzScrollable();
    if (!isVertical && !isHorizontal) return;
    CRect client;
    // Records the size of the content that the layout has found, and corrects the scroll position
    // to match it.
    GetClientRect(&client);
    const auto apply = [](CMNUI_SCROLL_RECORD& record, int page, int extent) {
        const int last = std::max(0, extent - page);
        // With a page of 200 and content of 500, the last normal position is 300. At 250 a pinned
        // position is no longer needed and is cleared. At 400 the position stays if `pinned` is at
        // least 400, and otherwise returns to 300.
        if (record.position <= last)
            record.pinned = 0;
        else if (record.position > record.pinned || last == 0 || record.position >= extent)
            record.position = last;  // the content has shrunk, or the window grown
        record.page = page;
        // A pinned position of 400 with a page of 200 makes the extent 600 instead of 500. Without
        // this, the scroll bar and the limits in HandleScroll would not allow the position.
        record.extent = std::max(extent, record.position + page);
    };
    if (isVertical) {
        apply(verticalScroll, client.Height(), height);
        RefreshScrollBar(true);
    }
    if (isHorizontal) {
        apply(horizontalScroll, client.Width(), width);
        RefreshScrollBar(false);
    }
}

void WCmnUI_UIItemContainerWnd::HandleScroll(CMNUI_SCROLL_RECORD& record, int code, int thumbPosition) {
    // The address of the record tells which bar is meant, so callers must pass one of the two
    // members, not a copy.
    const WPARAM bar = &record == &verticalScroll;
    const int last = std::max(0, record.extent - record.page);
    int position = record.position;
    switch (code) {
        case SB_LINEUP:
            position -= record.lineStep;
            break;
        case SB_LINEDOWN:
            position += record.lineStep;
            break;
        case SB_PAGEUP:
            position -= record.page;
            break;
        case SB_PAGEDOWN:
            position += record.page;
            break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            position = thumbPosition;
            PostMessage(refreshScrollBar, bar);
            break;
        case SB_ENDSCROLL:
            // From now on RefreshScrollBar sets the range and page again. The new layout then runs
            // with the final position, also in a remote session.
            inScrollUpdate = false;
            PostMessage(refreshScrollBar, bar);
            return InvalidateContainerLayout();
        default:
            return;
    }
    // While the user scrolls, RefreshScrollBar only sets the position, so that the thumb does not
    // change its size under the pointer.
    inScrollUpdate = true;
    // With an extent of 500 and a page of 200, a line down from 290 gives 320, which is limited to
    // 300.
    position = std::clamp(position, 0, last);
    if (position == record.position) return;
    record.position = position;
    InvalidateContainerLayout();
    Framework::WLayoutItem* item = AsLayoutItem();
    // In a remote session, the items only move with the next layout pass.
    if (!item || GetSystemMetrics(SM_REMOTESESSION)) return;
    Framework::WWindowMover mover;
    // Lays the items out at once in the unchanged rectangle, so that they follow the thumb instead
    // of waiting for the next layout pass. UpdateWindow then paints without delay.
    item->LayoutInRect(item->GetLayoutRect(), mover);
    Invalidate();
    UpdateWindow();
}

// Does nothing without a scroll bar: the layout decides whether there is one.
void WCmnUI_UIItemContainerWnd::RefreshScrollBar(bool vertical) {
    if (!GetSafeHwnd() || !(GetStyle() & (vertical ? WS_VSCROLL : WS_HSCROLL))) return;
    const CMNUI_SCROLL_RECORD& record = vertical ? verticalScroll : horizontalScroll;
    const bool staysDisabled = containerData && containerData->GetDisableNoScroll();
    SCROLLINFO info;
    info.fMask = inScrollUpdate ? SIF_POS : SIF_RANGE | SIF_PAGE | SIF_POS;
    if (staysDisabled) info.fMask |= SIF_DISABLENOSCROLL;
    info.nMin = 0;
    info.nMax = record.extent;
    // Windows counts the range from 0 to nMax inclusively. If extent and page are both 200, there
    // are 201 positions, so a page of 201 covers them all. Together with SIF_DISABLENOSCROLL, the
    // bar is then shown disabled instead of being hidden.
    info.nPage = record.page + (staysDisabled && record.extent == record.page ? 1 : 0);
    info.nPos = record.position;
    SetScrollInfo(vertical ? SB_VERT : SB_HORZ, &info);
}

void WCmnUI_UIItemContainerWnd::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
    // A scroll bar control may handle its own scrolling. For the window's own bars `bar` is null,
    // the cast gives null as well, and the container scrolls itself.
    if (auto* handler = dynamic_cast<IScrollHandler*>(bar)) return handler->OnScroll(code, position);
    HandleScroll(verticalScroll, static_cast<int>(code), static_cast<int>(position));
}
void WCmnUI_UIItemContainerWnd::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
    if (auto* handler = dynamic_cast<IScrollHandler*>(bar)) return handler->OnScroll(code, position);
    HandleScroll(horizontalScroll, static_cast<int>(code), static_cast<int>(position));
}
LRESULT WCmnUI_UIItemContainerWnd::OnRefreshScrollBar(WPARAM wParam, LPARAM) {
    RefreshScrollBar(wParam == 1);
    return 0;
}

LRESULT WCmnUI_UIItemContainerWnd::OnMouseWheel(WPARAM wParam, LPARAM) {
    // A container that cannot scroll vertically passes the message on to its parent.
    if (!containerData || !containerData->IsVertScrollable() || verticalScroll.extent <= verticalScroll.page)
        return Default();
    const Alive alive(this);
    // Keeps what is left of an incomplete step in `wheelRemainder`, so that small movements of a
    // fine wheel add up. A positive number means up; two steps down with the initial line step of
    // 30 move the content by 60.
    const int steps = TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam));
    for (int i = 0; alive && i < std::abs(steps); ++i)
        SendMessage(WM_VSCROLL, steps < 0 ? SB_LINEDOWN : SB_LINEUP);
    // A wheel has no end of its own to report. Without this message `inScrollUpdate` would stay
    // set, and the range and page of the bar would no longer be refreshed.
    if (alive && steps) SendMessage(WM_VSCROLL, SB_ENDSCROLL);
    return 1;
}
