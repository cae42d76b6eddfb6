/*
 * Answers questions about bars, items, commands and open menus by searching the live user
 * interface anew on each call; only the framework manager is kept. Static facts, such as captions
 * and flyout references, come from the item properties or the bar data. Live items are looked for
 * in bar instances, then in a dialog, then in the main frame, and the methods for windows and
 * rectangles build on that search. The search for menu rows starts from the pointer instead of a
 * GUID.
 */
#include "items/UIDriver.h"

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ToolBarData.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Dialog.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"
#include "items/IItemBundle.h"
#include "items/ItemIterator.h"
#include "items/ReadableCCmdUI.h"
#include "items/UIItemContainerWnd.h"
#include "items/UIItem_Wnd.h"
#include "platform/glazier/services.h"
#include "platform/mfc/application.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace Framework {

CWnd* GetWindowAtPoint(CWnd* parent, const CPoint& screenPoint, bool includeDisabled,
                       bool includeTransparent) {
    if (!parent) parent = CWnd::GetDesktopWindow();
    const UINT skipped = CWP_SKIPINVISIBLE | (includeDisabled ? 0 : CWP_SKIPDISABLED) |
                         (includeTransparent ? 0 : CWP_SKIPTRANSPARENT);
    // `ChildWindowFromPoint` expects client coordinates of the parent. The recursion passes on the
    // screen point, because each level has to convert it for its own window.
    CPoint point = screenPoint;
    parent->ScreenToClient(&point);
    CWnd* const child = parent->ChildWindowFromPoint(point, skipped);
    // Windows returns the parent itself if the point is in none of its children, and null if it is
    // outside the parent. Without the comparison, the function would call itself with the same
    // window without end.
    if (!child || child->m_hWnd == parent->m_hWnd) return child;
    CWnd* const deeper = GetWindowAtPoint(child, screenPoint, includeDisabled, includeTransparent);
    // The search in the child gives null if the point is outside its client area, for instance on
    // its border. The child is then the deepest window.
    return deeper ? deeper : child;
}

namespace Internal {

namespace {

WCmnUI_GlobalItemProperties* FindProperties(IDataContext* context, const WCmnUI_Guid& item) {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    return context && context->GetGIPMgr()->FindItemProperties(item, properties, true) ? properties : nullptr;
}

WCmnUI_ToolBarData* FindBar(_ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar) {
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(manager);
    return bars ? bars->FindBarData(bar, manager->GetDataContext()) : nullptr;
}

// Returns the element of the bar if the active window is a flyout that contains the bar, else null.
IElement* FindInActiveFlyout(const WCmnUI_Guid& bar) {
    auto* const visual = dynamic_cast<IVisual*>(CWnd::GetActiveWindow());
    auto* const flyout = visual ? dynamic_cast<WDialog*>(visual->GetElement()) : nullptr;
    if (!flyout || !flyout->IsFlyout()) return nullptr;
    IElement* found = nullptr;
    // Once an element is found, the others are not examined, so the first match is kept.
    flyout->Walk([&](IElement* element) {
        WCmnUI_ToolBarData* const data = found ? nullptr : element->GetBarData();
        if (data && data->GetGuid() == bar) found = element;
        return !found;
    });
    return found;
}

_ICmnUI_UIItem* GetItemOf(IElement* element) {
    auto* const bundle = element ? dynamic_cast<_ICmnUI_ItemBundle*>(element->GetVisual()) : nullptr;
    return bundle ? bundle->GetItem(1, true) : nullptr;
}

_ICmnUI_UIItem* FindItemOnToolbar(_ICmnUI_FrameWrkMgr* manager, const WCmnUI_Guid& bar,
                                  const WCmnUI_Guid& item) {
    // Rejects unknown bars before `manager` is used to ask for their instances.
    if (!FindBar(manager, bar)) return nullptr;
    const WCmnUI_BarDataMgr::Instances instances = manager->GetBarDataMgr()->GetBarInstances(bar);
    std::vector<_ICmnUI_UIItemContainer*> containers;
    for (IBarInstance* const instance : instances) containers.push_back(instance->AsItemContainer());
    // The active flyout is searched only if the bar has no instance at all, not if its instances
    // lack the item.
    if (instances.empty())
        if (IElement* const flyoutBar = FindInActiveFlyout(bar); flyoutBar && flyoutBar->GetVisual())
            containers.push_back(dynamic_cast<_ICmnUI_UIItemContainer*>(flyoutBar->GetVisual()->GetWindow()));
    // A container is null if the cast above failed. The first container that has the item decides
    // the result, even if its bundle returns no item.
    for (_ICmnUI_UIItemContainer* const container : containers)
        if (_ICmnUI_ItemBundle* const bundle = container ? container->FindItem(item) : nullptr)
            return bundle->GetItem(1, false);
    return nullptr;
}

// Returns the menu or other item container under the pointer, and sets `rect` to the rectangle of row `index`
// in this container. Hidden rows, which have no height, are not counted.
WCmnUI_UIItemContainerWnd* FindActiveMenuRow(int index, CRect& rect) {
    CPoint cursor;
    if (index < 0 || !UICUR_GetCursorPos(cursor)) return nullptr;
    auto* const container =
        dynamic_cast<WCmnUI_UIItemContainerWnd*>(GetWindowAtPoint(nullptr, cursor, false, false));
    if (!container) return nullptr;
    // The height is tested first, so that hidden rows do not lower `index`. With `index` 1 and
    // heights 20, 0 and 20, the first row lowers it to 0, the second is skipped and the third is
    // returned.
    for (unsigned row = 0; container->GetItemRect(row, rect); ++row)
        if (rect.Height() != 0 && index-- == 0) return container;
    return nullptr;
}

}  // namespace

WUIDriver::WUIDriver() : WUIDriver(AppFramework().GetFrameworkManager()) {}
WUIDriver::WUIDriver(ICmnUI_FrameWrkMgr* manager) : frameworkManager(InternalMgrOf(manager)) {}

// Bars

int WUIDriver::GetNumItemsOnBar(const WCmnUI_Guid& bar) {
    return Guarded([&] {
        WCmnUI_ToolBarData* const data = FindBar(frameworkManager, bar);
        // Counts for the current mode of the bar. `GetItem` iterates in the same mode, so its
        // indexes fit this count.
        return data ? WCmnUI_ItemIterator(data, data->GetCurrentMode()).Count() : 0;
    });
}

bool WUIDriver::GetItem(const WCmnUI_Guid& bar, int index, Str& itemGuid, bool& hasFlyout) {
    // Cleared first, so that the caller does not see old values if the bar or the index does not
    // exist.
    itemGuid = Str();
    hasFlyout = false;
    return Guarded([&] {
        WCmnUI_ToolBarData* const data = FindBar(frameworkManager, bar);
        if (!data) return false;
        WCmnUI_ItemIterator items(data, data->GetCurrentMode());
        items.Start();
        _ICmnUI_ItemBundle* bundle = nullptr;
        if (!items.GetAt(index, &bundle)) return false;
        WCmnUI_GlobalItemProperties& properties = bundle->GetPrimaryItemProperties();
        hasFlyout = properties.HasFlyoutBarRef();
        itemGuid = properties.GetGuid().GetString();
        return true;
    });
}

bool WUIDriver::ShowBar(const WCmnUI_Guid& bar, bool) {
    return Guarded([&] {
        WUserInterfaceMgr* const uiMgr = UIMgrOf(frameworkManager);
        // An empty result of `ShowToolbar` counts as failure. The unnamed parameter has no effect.
        return uiMgr && !uiMgr->ShowToolbar(bar, bar, frameworkManager->GetDataContext(), nullptr).IsEmpty();
    });
}

bool WUIDriver::GetSubBar(const WCmnUI_Guid& item, Str& bar) {
    bar = Str();
    return Guarded([&] {
        WCmnUI_GlobalItemProperties* const properties =
            frameworkManager ? FindProperties(frameworkManager->GetDataContext(), item) : nullptr;
        if (!properties || !properties->HasFlyoutBarRef()) return false;
        bar = properties->GetFlyoutBarRef();
        return true;
    });
}

// Live items

_ICmnUI_UIItem* WUIDriver::GetItemInstance(const WCmnUI_Guid& bar, const WCmnUI_Guid& item) {
    return Guarded([&]() -> _ICmnUI_UIItem* {
        if (!frameworkManager) return nullptr;
        // If a given bar does not lead to the item, the search goes on below, because `bar` may
        // also be the GUID of a dialog. Bars other than the given one are not searched.
        if (!bar.IsEmpty()) {
            if (_ICmnUI_UIItem* const found = FindItemOnToolbar(frameworkManager, bar, item)) return found;
        } else if (WCmnUI_BarDataMgr* const bars = frameworkManager->GetBarDataMgr()) {
            for (const Str& guid : bars->GetAllBarGuids())
                if (_ICmnUI_UIItem* const found = FindItemOnToolbar(frameworkManager, guid, item))
                    return found;
        }
        WUserInterfaceMgr* const uiMgr = UIMgrOf(frameworkManager);
        if (!uiMgr) return nullptr;
        if (WDialog* const dialog = uiMgr->GetDialog(bar, frameworkManager->GetDataContext()))
            if (_ICmnUI_UIItem* const found = GetItemOf(dialog->FindElement(item, true, false))) return found;
        WFrameWindow* const mainFrame = uiMgr->GetMainFrame();
        if (!mainFrame) return nullptr;
        _ICmnUI_UIItem* const shown = GetItemOf(mainFrame->FindElement(item, true, false));
        // Only the second search includes hidden items.
        return shown ? shown : GetItemOf(mainFrame->FindElement(item, false, false));
    });
}

HWND WUIDriver::GetItemInstanceHwnd(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, IDataContext*& context) {
    return Guarded([&]() -> HWND {
        // With an item, returns the window of this item. With an empty `item`, returns the window
        // of the bar or frame `bar`.
        if (!item.IsEmpty()) {
            _ICmnUI_UIItem* const instance = GetItemInstance(bar, item);
            if (!instance) return nullptr;
            // Set before the window is known: an item without a window of its own gives null, but
            // still its data context. If no item is found, `context` keeps its value.
            context = instance->GetDataContext();
            const auto* const windowed = dynamic_cast<WCmnUI_UIItem_Wnd*>(instance);
            return windowed ? AfxSafeHwnd(windowed->GetItemWindow()) : nullptr;
        }
        WUserInterfaceMgr* const uiMgr = UIMgrOf(frameworkManager);
        if (!uiMgr) return nullptr;
        // An open frame with this GUID rules out the flyout, but not the instances of a bar, which
        // still come before the frame.
        const bool isFrameOpen = uiMgr->IsFrameOpen(bar, frameworkManager->GetDataContext());
        if (FindBar(frameworkManager, bar)) {
            if (IElement* const flyoutBar = isFrameOpen ? nullptr : FindInActiveFlyout(bar)) {
                context = flyoutBar->GetFrame()->ResolveDataContext();
                // `FindInActiveFlyout` has found the bar in the active window, so this is the
                // window of the whole flyout, not of the bar alone.
                return AfxSafeHwnd(CWnd::GetActiveWindow());
            }
            const WCmnUI_BarDataMgr::Instances instances =
                frameworkManager->GetBarDataMgr()->GetBarInstances(bar);
            if (!instances.empty()) {
                IBarInstance* const first = *instances.begin();
                context = first->GetDataContext();
                return AfxSafeHwnd(first->AsItemContainer()->GetContainerWnd());
            }
        }
        // Also reached by a bar that has data but neither an instance nor a place in the active
        // flyout.
        if (!isFrameOpen) return nullptr;
        if (IElement* const frame = uiMgr->FindFrame(bar, frameworkManager->GetDataContext()))
            context = frame->ResolveDataContext();
        return uiMgr->GetFrameHandle(bar, frameworkManager->GetDataContext()).GetWindow();
    });
}

bool WUIDriver::GetItemScreenRect(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, CRect& rect) {
    rect = CRect();
    return Guarded([&] {
        _ICmnUI_UIItem* const instance = GetItemInstance(bar, item);
        const _ICmnUI_UIItemContainer* const container = instance ? instance->GetItemContainer() : nullptr;
        if (!container || !instance->IsItemVisible()) return false;
        // The layout rectangle is relative to the container, and callers expect screen
        // coordinates. An item that is visible but has no area counts as not found.
        rect = instance->GetLayoutRect();
        container->ClientToScreen(&rect);
        return !rect.IsRectEmpty();
    });
}

// Commands

void WUIDriver::GetCaptionText(const WCmnUI_Guid& item, Str& text) {
    Guarded([&] {
        WCmnUI_GlobalItemProperties* const properties =
            frameworkManager ? FindProperties(frameworkManager->GetDataContext(), item) : nullptr;
        // Unlike the functions above, this one does not clear its output: `text` keeps its value
        // if the item is unknown.
        if (properties) text = properties->GetCaption();
        return true;
    });
}

bool WUIDriver::IsEnabled(const WCmnUI_Guid& item) {
    return frameworkManager && IsEnabled(item, frameworkManager->GetDataContext());
}

bool WUIDriver::IsEnabled(const WCmnUI_Guid& item, IDataContext* context) {
    return Guarded([&] {
        WCmnUI_GlobalItemProperties* const properties = FindProperties(context, item);
        if (!properties) return false;
        // Items with a type are controls, and their factory decides. Items without one are plain
        // commands, whose state comes from the update handlers of the frame window.
        if (!properties->GetType().IsEmpty())
            return properties->ControlFactory().WouldControlBeEnabled(*properties);
        CWnd* const frame = frameworkManager ? frameworkManager->GetFrameWnd() : nullptr;
        if (!frame) return false;
        WCmnUI_ReadableCCmdUI command;
        command.m_nID = properties->GetCommandId();
        command.m_nIndexMax = 1;
        // `TRUE` makes MFC disable a command that has no handler, unless an update handler has
        // already called `Enable`. The result is stored in `command` and changes no visible item.
        command.DoUpdate(frame, TRUE);
        return command.enabled != 0;
    });
}

bool WUIDriver::Invoke(const WCmnUI_Guid& item) {
    return Guarded([&] {
        // This also checks the framework manager, which is used without a test below.
        if (!IsEnabled(item)) return false;
        WCmnUI_GlobalItemProperties* const properties =
            FindProperties(frameworkManager->GetDataContext(), item);
        // A plain command may be enabled, but only controls can be invoked here.
        if (!properties || properties->GetType().IsEmpty()) return false;
        const bool answer = properties->ControlFactory().InvokeControl(*properties);
        // Runs the first idle step at once, whatever the answer, so that the idle updates of the
        // application need not wait for its message loop.
        if (CWinApp* const application = AfxGetApp()) application->OnIdle(0);
        return answer;
    });
}

// Open menus

bool WUIDriver::GetActiveMenuItemScreenRect(int index, CRect& rect) {
    return Guarded([&] {
        // The search overwrites its rectangle even if it fails. With a local one, `rect` changes
        // only on success.
        CRect row;
        const WCmnUI_UIItemContainerWnd* const menu = FindActiveMenuRow(index, row);
        if (!menu) return false;
        menu->ClientToScreen(&row);
        rect = row;
        return true;
    });
}

bool WUIDriver::GetActiveMenuItemGuid(int index, Str& guid) {
    return Guarded([&] {
        CRect row;
        WCmnUI_UIItemContainerWnd* const menu = FindActiveMenuRow(index, row);
        // The container finds items by point, so the centre of the row stands for the row. The
        // point stays in client coordinates, unlike the rectangle in the function above.
        const _ICmnUI_UIItem* const item = menu ? menu->ItemFromPoint(row.CenterPoint(), false) : nullptr;
        if (item) guid = item->GetGUID().GetString();
        return item != nullptr;
    });
}

}  // namespace Internal
}  // namespace Framework
