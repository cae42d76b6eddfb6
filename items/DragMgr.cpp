/*
 * Runs the dragging of command items, from the mouse press to the change in the bar data.
 * `BeginToolbarDrag` or `BeginItemDrag` records the item and starts a timer; `OnTimer` checks the
 * keys again and enters the OLE drag loop, unless `StopDragTimer` has ended the wait.
 * `SetDragTarget` records where a drop would go, and after the loop `FinishDrag` turns the
 * resulting effect into an insertion, a move, a removal or a new floating bar. Source and target
 * indexes leave out temporary items, and `Reset` clears them when the drag is over.
 */
#include "items/DragMgr.h"

#include "binding/IDataContext.h"
#include "buttons/IFlyoutConductor.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ToolBarData.h"
#include "containers/DockItem.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "core/LogicalDrawingMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/AfterUse.h"
#include "items/DropSource.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainerWnd.h"
#include "platform/glazier/images.h"
#include "platform/mfc/application.h"
#include "platform/ole/memory.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Framework::Internal::IBarInstance;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr unsigned kPressDelay = 500;
constexpr wchar_t kAnyCommandIcon[] = L"guid://a4ff25fe-582c-4b96-a93b-cb74cfdf7361";

bool IsDownNow(int key) { return (GetAsyncKeyState(key) & 0x8000) != 0; }

// Converts an index in a live bar to the index in the document, which does not contain temporary items.
int ToDocumentIndex(_ICmnUI_ModeData* mode, int index) {
    // -1 stands for "no known place"; `RemoveFromSource` does nothing for it.
    if (!mode || index < 0) return -1;
    int count = 0;
    _ICmnUI_ItemBundle* bundle = nullptr;
    // Counts the lasting items before `index`: if the second of the first three is temporary, 3
    // becomes 2.
    for (unsigned i = 0; i < static_cast<unsigned>(index) && mode->GetBundleAt(i, &bundle); ++i)
        count += !bundle->IsTemporary();
    return count;
}

_ICmnUI_ModeData* CurrentModeOf(_ICmnUI_UIItemContainer& container) {
    _ICmnUI_UIItemContainerData* const data = container.GetContainerData();
    return data ? data->GetModeData(container.GetCurrentModeGuid()) : nullptr;
}

}  // namespace

WDragMgr::WDragMgr()
    : timer(TmsUtils::MakeDelegate<&WDragMgr::OnTimer>(this)),
      dropSource(std::make_unique<WCmnUIDropSource>()) {}
WDragMgr::~WDragMgr() = default;

bool WDragMgr::IsDragAllowed() const {
    return customizeMode || (IsDownNow(VK_MENU) && IsDownNow(VK_LBUTTON));
}

// Leaves `frameworkManager` as it is, because `OnTimer` and `StopDragTimer` still need it
// afterwards to return the focus.
void WDragMgr::Reset() {
    sourceBar = sourceMode = targetBar = targetMode = Str();
    itemGuid.Clear();
    sourceItem = nullptr;
    itemRect = CRect();
    sourceIndex = targetIndex = -1;
    notRemovable = false;
    dropSource->EndDrag();
}

// Starting

void WDragMgr::BeginToolbarDrag(_ICmnUI_UIItemContainer& container, _ICmnUI_UIItem& item, CPoint point,
                                ICmnUI_FrameWrkMgr* manager) try {
    frameworkManager = manager;
    _ICmnUI_ItemBundle* const bundle = item.GetItemBundle();
    CWnd* const window = container.GetContainerWnd();
    // Temporary items cannot be dragged: they have no index in the document.
    if (!bundle || bundle->IsTemporary() || !AfxSafeHwnd(window)) return;
    auto* const bar = dynamic_cast<IBarInstance*>(&container);
    if (auto* const dockItem = bar ? dynamic_cast<Framework::IDockItem*>(&container) : nullptr) {
        Str category;
        dockItem->GetCategory(category);
        if (category != L"toolbar") return;
    }

    Reset();
    // Kept in screen coordinates, because `IsDroppedOnItself` compares it with the cursor
    // position.
    itemRect = item.GetLayoutRect();
    container.ClientToScreen(&itemRect);
    sourceItem = &item;
    // Asks the bundle, because on vertical bars `item` may be only a button that replaces the real item.
    itemGuid = bundle->GetPrimaryItemProperties().GetGuid();
    dropSource->PrepareDrag(window, itemRect, point, point - itemRect.TopLeft(), false);
    notRemovable = container.IsLayoutContainer();
    // For a container that is not a bar, `sourceBar` stays empty, and `RemoveFromSource` then
    // removes nothing.
    if (bar) {
        bar->GetGuid(sourceBar);
        sourceMode = container.GetCurrentModeGuid();
        _ICmnUI_ModeData* const mode = CurrentModeOf(container);
        sourceIndex = mode ? ToDocumentIndex(mode, mode->IndexOfBundle(bundle)) : -1;
    }
    timer.Start(kPressDelay);
    dragPending = true;
} catch (...) {
    TmsPlatform::LogCaught();
    Reset();
}

// Drags an item that comes from no bar, so a drop can only add it somewhere. Unlike
// `BeginToolbarDrag`, passes exceptions on to the caller.
void WDragMgr::BeginItemDrag(const WCmnUI_Guid& item, ICmnUI_FrameWrkMgr* manager) try {
    frameworkManager = manager;
    Reset();
    itemGuid = item;
    const Str icon = manager->GetDataContext()->GetGIPMgr()->GetItemProperties(item).GetIcon();

    const Framework::ImageList images =
        manager->GetDrawingMgr() ? manager->GetDrawingMgr()->imageList : Framework::ImageList();
    TmsUtils::comlike_ptr<Framework::IImage> image;
    // Tries the item's own image first, then its icon, then the general one. The first that has a
    // picture wins.
    for (const Str& name : {Str(L"guid://") + item.GetString(), icon, Str(kAnyCommandIcon)}) {
        if (!images || name.IsEmpty()) continue;
        image = images->GetItem(name);
        if (image && image->HasPicture()) break;
        // Drops an image without a picture, so that the check after the loop also notices when the
        // last candidate fails.
        image = {};
    }
    if (!image) throw Str(L"No image associated with this guid");
    dropSource->SetDragImage(*image, true);
    notRemovable = true;
    timer.Start(0);
    dragPending = true;
} catch (...) {
    Reset();
    throw;
}

// Searches the program's data context, because that of the item's document is destroyed if the document
// closes during the drag.
WCmnUI_GlobalItemProperties* WDragMgr::GetItemProperties() const {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    frameworkManager->GetDataContext()->GetGIPMgr()->FindItemProperties(itemGuid, properties, true);
    return properties;
}

void WDragMgr::StopDragTimer() {
    // `OnTimer` clears `dragPending` before the drag starts, so a call during the drag cannot
    // reset the state that `FinishDrag` needs.
    if (!dragPending) return;
    timer.Stop();
    dragPending = false;
    Reset();
    // In customize mode, the press may have opened a menu, which needs the focus.
    if (!customizeMode) ReturnFocusFromBar(frameworkManager);
}

void WDragMgr::ReturnFocusFromBar(ICmnUI_FrameWrkMgr* manager) {
    if (!customizeMode) WCmnUI_UIItemContainerWnd::ClearCustomizeSelection();
    // The cast gives null if no window has the focus or if it is not a container; the manager then
    // decides where the focus goes.
    auto* const place = dynamic_cast<_ICmnUI_UIItemContainer*>(CWnd::GetFocus());
    place ? ReturnFocusAfterUse(*place, Use::Changed) : ReturnFocusAfterUse(manager);
}

void WDragMgr::SetDragTarget(_ICmnUI_UIItemContainer& container, const Str& modeGuid, int index) {
    // Cleared first: over a container that is not a bar it stays empty, and `InsertAtTarget`
    // refuses the drop.
    targetBar = Str();
    if (auto* const bar = dynamic_cast<IBarInstance*>(&container)) bar->GetGuid(targetBar);
    targetMode = modeGuid;
    _ICmnUI_UIItemContainerData* const data = container.GetContainerData();
    targetIndex = ToDocumentIndex(data ? data->GetModeData(modeGuid) : nullptr, index);
}

// Dragging

void WDragMgr::OnTimer() {
    // Stopped first, because the drag runs its own message loop, in which a running timer could
    // fire again.
    timer.Stop();
    dragPending = false;
    // Asked again here, because the keys may have been released during the delay.
    const bool isAllowed = IsDragAllowed();
    if (!isAllowed)
        if (auto* const conductor = Framework::Internal::GetFlyoutConductor(frameworkManager))
            conductor->CloseAll(true);
    // In customize mode `IsDragAllowed` does not look at the mouse button, so it is tested
    // separately.
    if (isAllowed && IsDownNow(VK_LBUTTON)) {
        dragging = true;
        TmsPlatform::Guarded([this] { RunDrag(); });
        dragging = false;
    }
    Reset();
    ReturnFocusFromBar(frameworkManager);
    if (CWinApp* const application = AfxGetApp()) application->OnIdle(0);  // commands show their new states
}

void WDragMgr::RunDrag() {
    // The data has no content: its format tells that an item is dragged, and the drag manager knows which.
    constexpr DWORD effects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_ITEM_REFUSED;
    // Reference counted, hence `Release` instead of `delete`: other holders of the data object may
    // still refer to it after the drag.
    auto* const data = new COleDataSource;
    data->CacheGlobalData(TmsClip::formats::Drovak().Number(), GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, 4));
    const DROPEFFECT effect = data->DoDragDrop(effects, &itemRect, dropSource.get());
    data->Release();
    // A cancelled drag also ends with `DROPEFFECT_NONE`. Without this check, `FinishDrag` could
    // take it for a drop outside the bars and remove the item.
    if (!dropSource->WasCancelled() && !IsDownNow(VK_ESCAPE)) FinishDrag(effect);
}

// `DROPEFFECT_NONE` means that no target took the item; the drop source then tells whether to make
// a bar or remove the item. Other effects, such as `DROPEFFECT_ITEM_REFUSED`, change nothing.
void WDragMgr::FinishDrag(DROPEFFECT effect) {
    if (effect == DROPEFFECT_COPY) {
        if (!IsDroppedOnItself()) InsertAtTarget();
    } else if (effect == DROPEFFECT_MOVE) {
        MoveToTarget();
    } else if (effect == DROPEFFECT_NONE) {
        if (dropSource->WantsNewBar())
            MakeFloatingBar();
        else if (dropSource->WantsRemove())
            RemoveFromSource(sourceIndex);
    }
}

// Changing the bars

WDragMgr* DragMgrOf(ICmnUI_FrameWrkMgr* manager) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
    return priv ? &priv->DragMgr() : nullptr;
}

WCmnUI_BarDataMgr* WDragMgr::GetBars() const { return BarDataMgrOf(frameworkManager); }

// True if the pointer is still within the item's original rectangle and the target is the mode it
// came from.
bool WDragMgr::IsDroppedOnItself() const {
    CPoint cursor;
    return !sourceBar.IsEmpty() && IsSameMode() && GetCursorPos(&cursor) && itemRect.PtInRect(cursor);
}

Str WDragMgr::GetGuidToInsert() const {
    auto* const factory = frameworkManager->GetInterface<_ICmnUI_UIItemFactory>();
    return (factory ? factory->ResolveItemGuid(itemGuid) : itemGuid).GetString();
}

// Returns true only if the item was inserted; `MoveToTarget` relies on this before it removes the
// old one.
bool WDragMgr::InsertAtTarget() {
    WCmnUI_BarDataMgr* const bars = GetBars();
    if (!bars || targetBar.IsEmpty() || itemGuid.IsEmpty()) return false;
    Framework::Internal::IBarData* const bar = bars->GetBarData(targetBar);
    _ICmnUI_ModeData* const mode = bar ? bar->GetModeData(targetMode) : nullptr;
    // A `targetIndex` of -1 arrives at `InsertItem` as the largest unsigned value.
    if (!mode || mode->InsertItem(GetGuidToInsert(), static_cast<unsigned>(targetIndex), false) < 0)
        return false;
    bars->RebuildBarInstances(targetBar);
    return true;
}

// Inserts the item at the target before removing it from its old place, so that it is not lost if the
// insertion fails.
void WDragMgr::MoveToTarget() {
    // Indexes name the gap before an item. For an item at 2, the gaps 2 and 3 both leave it where
    // it is.
    if (IsSameMode() && (targetIndex == sourceIndex || targetIndex == sourceIndex + 1)) return;
    if (IsDroppedOnItself() || !InsertAtTarget()) return;
    // An insertion at or before the old place pushes the old item back by one: moving from 4 to 1
    // leaves it at 5, while moving from 1 to 4 leaves it at 1.
    const bool isSourceShifted = IsSameMode() && targetIndex >= 0 && targetIndex <= sourceIndex;
    RemoveFromSource(sourceIndex + isSourceShifted);
}

void WDragMgr::RemoveFromSource(int index) {
    WCmnUI_BarDataMgr* const bars = GetBars();
    if (bars && !notRemovable && index >= 0 && !sourceBar.IsEmpty() && !itemGuid.IsEmpty())
        bars->RemoveBarItem(sourceBar, sourceMode, static_cast<unsigned>(index), true);
}

void WDragMgr::MakeFloatingBar() {
    WCmnUI_BarDataMgr* const bars = GetBars();
    if (!bars || itemGuid.IsEmpty()) return;
    // Closes menus that were opened during the drag: they would stay open once the new floating bar has the
    // focus.
    if (auto* const conductor = Framework::Internal::GetFlyoutConductor(frameworkManager))
        conductor->CloseAll(true);
    IDataContext* const context = frameworkManager->GetDataContext();
    const WCmnUI_Guid guid = WCmnUI_Guid::NewGuid();
    if (!bars->CreateBar(guid, context, WCmnUI_BarDataMgr::Toolbar, bars->GetNewBarName(), WXmlNode()))
        return;
    Framework::Internal::IBarData* const bar = bars->GetBarData(guid);
    _ICmnUI_ModeData* const mode = bar ? bar->GetCurrentModeData() : nullptr;
    if (!mode) return;
    bar->SetState(Framework::Internal::IBarData::UserBar);  // so that the user can delete it
    if (auto* const data = dynamic_cast<_ICmnUI_UIItemContainerData*>(bar)) data->SetDock(DockPosition_Float);
    // Appends the item to the new bar. The source bar keeps its own, because this path does not
    // call `RemoveFromSource`.
    mode->InsertItem(GetGuidToInsert(), mode->GetCount(), false);
    CPoint cursor;
    GetCursorPos(&cursor);
    // Shown last, when the bar already has its state, dock position and item. It appears at the
    // pointer.
    if (auto* const uiMgr = frameworkManager->GetInterface<IUserInterfaceMgr>())
        uiMgr->ShowToolbar(guid, guid, context, &cursor);
}
