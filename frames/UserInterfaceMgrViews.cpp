// Panels, toolbars, views and view hosts.

#include <algorithm>

#include "binding/IDataContext.h"
#include "containers/DockItem.h"
#include "containers/DocumentTabSwitcher.h"
#include "containers/ICompositeItem.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "core/DocumentCheck.h"
#include "core/DocumentLog.h"
#include "core/DpiScale.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/HostDependencies.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/ActivationPreventer.h"
#include "frames/Docker.h"
#include "frames/MFCFrameVisual.h"
#include "frames/MainFrame.h"
#include "frames/SDIFrameDS.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"
#include "frames/Visual.h"
#include "frames/Win7Taskbar.h"
#include "items/Control.h"
#include "items/IUIItem.h"
#include "platform/host.h"
#include "platform/kernel/log.h"
#include "platform/windows/visibility.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::IViewContainer;
using Framework::Internal::IViewHost;

// Null-tolerant first step from a host to its window. `IdOf` and `ElementOf` build on it, so
// callers may pass the result of a failed host lookup straight in.
ICompositeItem* WindowOf(IViewHost* host) {
    return host && host->GetAbstractDockItem() ? host->GetAbstractDockItem()->AsCompositeItem() : nullptr;
}
// Gives an empty id for a null host or one without a window. That is why `FindViewHostById` has to
// reject an empty search id.
Str IdOf(IViewHost* host) {
    Str id;
    if (ICompositeItem* window = WindowOf(host)) window->GetGuid(id);
    return id;
}
// Goes from the host through its window to the layout element that contains the views. Null if a
// link is absent or the element is not a `WContainer`.
WContainer* ElementOf(IViewHost* host) {
    ICompositeItem* window = WindowOf(host);
    return window ? dynamic_cast<WContainer*>(window->AsItemContainer()->GetElement()) : nullptr;
}

// Returns the native window of the frame around the host, or null when the chain from host to
// element to frame breaks off. Callers pass the result on without checking it.
HWND FrameOf(IViewHost* host) {
    WContainer* const element = ElementOf(host);
    auto* const frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    return frame ? frame->GetNativeHandle().GetWindow() : nullptr;
}

// Whether the desktop hides the frame, but not the main frame. For instance, the frame may be minimized or on
// another workspace.
bool IsOnlyThisFrameHidden(HWND frame, WUserInterfaceMgr& manager) {
    // The main frame serves as the reference: if the desktop hides both, the whole program is out
    // of view, and switching to another document would not help.
    return TmsWindows::IsHiddenByDesktop(frame) &&
           !TmsWindows::IsHiddenByDesktop(manager.GetMainFrameHandle().GetWindow());
}

// Whether the program hides a container around a panel or bar. For instance, a container may only be shown
// while a document is open.
bool IsPlaceHidden(IElement& element) {
    // Starts at the parent, so the visibility of the element itself does not count, only that of
    // the containers around it.
    for (IElement* above = element.GetParent()->GetElement(); above;
         above = above->GetParent()->GetElement()) {
        auto* const container = dynamic_cast<WContainer*>(above);
        auto* const control =
            container ? dynamic_cast<WCmnUI_Control*>(container->GetCompositeItem()) : nullptr;
        if (control && !control->VisibleBinding().GetValue()) return true;
        // The frame is its own `GetFrame()`. The test comes after the visibility check, so a
        // hidden frame counts too, but nothing above it does.
        if (above == above->GetFrame()) break;
    }
    return false;
}

// Returns the default rectangle for a panel or view that opens in a floating frame.
CRect FloatingPlace(WMainFrame& main, CPoint corner) {
    // Scales with the metrics of the main frame's window, because the floating frame has no window
    // yet at this point.
    return {corner, DpiScale::ScaleSize(Glazier::Metrics(main.GetNativeHandle().GetWindow()), 200, 400)};
}

// Logs that no frame has a place for an element. Returns an empty id, which the caller returns as well.
Str LogNoHost(const wchar_t* element, const Str& guid, const Str& category) {
    Framework::LogDocumentFault(
        Str(element) + L" " + guid,
        L"cannot be shown, because no viewHost in an open frame has the category \"" + category + L"\"");
    return {};
}

// Does nothing without an application object or with an empty text, so callers can pass an
// optional name attribute unchecked.
void ReportActivity(const Str& text) {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    if (app && !text.IsEmpty()) app->ReportActivity(text);
}

}  // namespace

// Offsets each new floating frame from the previous one so that they do not cover each other
// exactly. The counter gives 100, 200, 300, 400, 500; the next step would be 600, which reaches
// the limit and becomes 50. From then on it repeats 50, 150, 250, 350, 450. The values are scaled
// to the main frame's metrics separately for each axis.
CPoint WUserInterfaceMgr::NextCascadePosition() {
    static int counter = 0;
    counter += 100;
    if (counter >= 501) counter = 50;
    const Glazier::IMetrics& metrics = Glazier::Metrics(GetMainFrameHandle().GetWindow());
    return {metrics.ScaleH(counter), metrics.ScaleV(counter)};
}

// Returns the open frame to which the data context belongs. Null: there is none, or the program is not in
// single-document mode.
WFrameWindow* WUserInterfaceMgr::FindSingleDocumentFrame(IDataContext* context) const {
    const SDIFrameDS* source = IsSDIMode() ? FindSDIFrameDS(context) : nullptr;
    if (!source) return nullptr;
    const auto& open = GetOpenFrames();
    // Searches backwards, so if several open frames share the id, the one that was added to the
    // list last wins. Ids are compared without regard to case.
    const auto found = std::find_if(open.rbegin(), open.rend(), [&](WFrameWindow* frame) {
        return EqualsNoCase(frame->IElement::GetId(), source->GetFrameId());
    });
    return found == open.rend() ? nullptr : *found;
}

// Returns the data context that a panel or toolbar uses when it opens:
// - Outside single-document mode: `context`.
// - In single-document mode, if the panel or toolbar is floating: the data context of the application frame.
// - In single-document mode, if the panel is docked: the data context of the frame to which `context`
// belongs. If `context` belongs to the application frame, the active document's frame is used instead.
IDataContext* WUserInterfaceMgr::FindOwningContext(IDataContext* context, bool floating) {
    // `main` is also null in single-document mode while there is no main frame; the caller's
    // context is then kept.
    WFrameWindow* main = IsSDIMode() ? GetMainFrame() : nullptr;
    if (!main) return context;
    if (floating) return main->GetDataContext();
    WFrameWindow* frame = FindSingleDocumentFrame(context);
    // If no frame is found, either for `context` or for the active document, the last line falls
    // back to `context` itself.
    if (frame == main) frame = FindActiveViewFrame();
    return frame ? frame->GetDataContext() : context;
}

// Shows the panel `guid` and activates it in its host. An element that exists but is closed is
// reused, unless its place is hidden or an alias redirects the category; otherwise a new one is
// created in a docked host or a floating frame. Returns the id, or an empty string if the panel
// could not be created, shown or activated in a host.
Str WUserInterfaceMgr::ShowDocker(const WCmnUI_Guid& guid, IDataContext* context, bool floating,
                                  const CPoint* position) {
    const Str id = guid.GetString(), category = L"view+docker";
    FlushClosedFrames();
    // Must precede the lookups below: panels are found by id and context together, so the search
    // has to use the same context with which the panel would be created.
    context = FindOwningContext(context, floating);
    const auto alias = viewAliases.find(category);
    IElement* element = FindFrame(id, context);
    WFrameWindow* const frame = FindSingleDocumentFrame(context);
    // In single-document mode, the container of a docked panel may be hidden in the application frame, for
    // instance while no document is open. The panel then opens in a floating frame.
    const bool isInMainFrame = frame && frame->IsMainFrame();
    // Only the main frame is examined. A panel in a hidden container of that frame would count as
    // open although the user cannot see it.
    const bool isInHiddenPlace = element && isInMainFrame && IsPlaceHidden(*element);
    if (!isInHiddenPlace && IsFrameOpen(id, context)) return id;
    // The element is discarded rather than shown again, because its parent is fixed: a new one is
    // needed to get into a floating frame or into the host that the alias names now.
    if (element && (isInHiddenPlace || alias != viewAliases.end())) {
        DestroyElement(element);
        element = nullptr;
    }
    const bool isNew = !element;
    if (isNew) {
        auto* main = dynamic_cast<WMainFrame*>(GetMainFrame());
        IViewHost* host = nullptr;
        floating = floating || isInHiddenPlace;
        if (!floating) {
            host = frame ? frame->FindViewHostFor(category) : GetViewHost(category);
            // In the main frame, a docked panel switches to floating in two cases: its host lies
            // in a hidden container, or there is no host and no alias that could still supply a
            // container.
            floating = isInMainFrame && (host ? IsPlaceHidden(*ElementOf(host)) : alias == viewAliases.end());
        }
        if (floating && main) {
            const CRect rect = FloatingPlace(*main, position ? *position : NextCascadePosition());
            WContainer* content = main->CreateFloatingFrame(category, rect, IsSDIMode() ? context : nullptr,
                                                            -1, WFrameWindow::NoHolder());
            auto* own = content ? dynamic_cast<WFrameWindow*>(content->GetFrame()) : nullptr;
            // The new frame is created for this category, so the host is looked up in that frame
            // and not in the main frame, which may have one of its own.
            host = own ? own->FindViewHostFor(category) : nullptr;
        }
        WContainer* above = ElementOf(host);
        // Second use of an alias: `GetViewHost` reads its value as the id of a view host, whereas
        // here it is the id of an element in the main frame.
        if (!above && alias != viewAliases.end() && main)
            above = dynamic_cast<WContainer*>(main->FindElement(alias->second, false, false));
        // The cast also rejects null, so both a missing container and one that cannot hold views
        // end up in the log.
        if (!dynamic_cast<WViewHostElement*>(above)) return LogNoHost(L"dockerData", id, category);
        element = CreateElement<WDocker>(above, L"dockers/dockerData[@guid='%s']", guid, context);
        if (!element) return {};
        above->InsertChild(element, -1);
    }
    element->CancelRequests();
    elements.Keep(element);
    // Only a panel created by this call is destroyed when it cannot be shown. One that existed
    // before stays for a later attempt.
    if (!element->Show()) {
        // If a floating frame was opened for the panel, the frame closes itself once the panel is destroyed.
        if (isNew) DestroyElement(element);
        return {};
    }
    ReportActivity(element->Attribute(L"@nonLocalizableName").GetString());
    // The host is derived again from the panel's parent, because a reused element skipped the host
    // search above and `host` was only local to that branch.
    auto* above = dynamic_cast<WContainer*>(element->GetParent()->GetElement());
    IViewHost* host = above && above->IsShown() && above->GetCompositeItem()
                          ? above->GetCompositeItem()->AsViewHost()
                          : nullptr;
    if (!host) return {};
    // The window that is active now is registered before `Start`, and `Stop` follows the
    // activation directly, so the preventer covers just this one call. The other activations in
    // this class use the same order.
    IPFrameActivationPreventer preventer(this);
    preventer.AddFrame(GetActiveWindow());
    preventer.Start();
    host->ActivateView(guid, true, IViewHost::Activated_ByUser);
    preventer.Stop();
    return id;
}

// Creates a view from a template and shows it in the host `hostId`, or in one chosen by the
// template's category. `mode` 0 activates the view; each value other than 1 marks it as initially
// collapsed; 1 also prevents a new frame in single-document mode. Unlike `ShowDocker`, it does not
// look for an existing view. Returns the id of the view, empty on failure.
Str WUserInterfaceMgr::ShowView(const WCmnUI_Guid& viewTemplate, IDataContext* context, const Str& hostId,
                                int mode, const CRect* position, WFrameWindow::FrameHolder holder) {
    FlushClosedFrames();
    IViewHost* host = hostId.IsEmpty() ? nullptr : FindViewHostById(hostId);
    Str name = hostId;
    if (hostId.IsEmpty()) {
        WCmnUI_FrameWorkMgrPriv* priv = PrivOf(frameworkManager);
        if (!priv) return {};
        const WXmlNode node = priv->GetAppUIConfig().GetDoc().GetRootNode().GetNode(
            WXPath::Format(L"views/viewTemplate[@guid='%s']", viewTemplate.GetString()));
        // A template without a category counts as a document, so the name becomes "view+document".
        name = L"view+" + node.Attribute(L"@category").GetString(L"document");
        // Outside single-document mode, a floating frame is opened only if the caller gives a
        // position. Otherwise the view joins the host that the alias or the main frame provides.
        if (!position && !IsSDIMode()) {
            host = GetViewHost(name);
        } else {
            auto* main = dynamic_cast<WMainFrame*>(GetMainFrame());
            if (!main) return {};
            WFrameWindow* frame = FindSingleDocumentFrame(context);
            // Outside single-document mode `frame` is null here, so a frame is created for the
            // given position. In single-document mode an open frame of the same context is reused;
            // with `mode` 1 and no such frame, `GetViewHost` decides below.
            if (!frame && !(IsSDIMode() && mode == 1)) {
                const CRect rect = position ? *position : FloatingPlace(*main, NextCascadePosition());
                WContainer* content = main->CreateFloatingFrame(name, rect, IsSDIMode() ? context : nullptr,
                                                                -1, std::move(holder));
                frame = content ? dynamic_cast<WFrameWindow*>(content->GetFrame()) : nullptr;
            }
            // Has to follow `CreateFloatingFrame`, which still gets the original category. After
            // it, "view+welcome" becomes "view+document", so the host lookup finds the area for
            // documents.
            if (IsSDIMode()) name.Replace(L"welcome", L"document");
            host = frame ? frame->FindViewHostFor(name) : GetViewHost(name);
        }
    }
    WContainer* above = ElementOf(host);
    if (!above) return LogNoHost(L"viewTemplate", viewTemplate.GetString(), name);
    auto* view = CreateElement<WView>(above, L"views/viewTemplate[@guid='%s']", viewTemplate, context);
    if (!view) return {};
    const auto& isWelcome = TmsFrmWk::WelcomeScreenDependencyStore().isWelcomeView;
    // The welcome view takes the template's guid as its id, which makes it possible to find it by
    // a known id, and goes in front of the other views. `isWelcome` may be unset, hence the first
    // test.
    if (isWelcome && isWelcome(viewTemplate)) {
        view->SetId(viewTemplate.GetString());
        above->InsertChild(view, 0);
        RefreshViewHosts(L"view+document");
    } else {
        above->InsertChild(view, -1);
    }
    // Set before `Show`, so that the state is already known when the view is first displayed.
    view->SetInitiallyCollapsed(mode != 1);
    if (!view->Show()) {
        DestroyElement(view);
        return {};
    }
    // Activating the view may close it again. The weak reference detects this, and the id is
    // copied beforehand because `view` must not be touched afterwards.
    const auto alive = TmsUtils::GetWeak<IElement>(view);
    const Str id = view->GetId();
    if (mode == 0) host->ActivateView(WCmnUI_Guid(id), true, IViewHost::Activated_ByUser);
    if (!alive) return {};
    if (TmsKernel::IsLogWanted())
        Framework::CheckShownView(frameworkManager, viewTemplate.GetString(), view->ResolveDataContext());
    return id;
}

Str WUserInterfaceMgr::ShowToolbar(const WCmnUI_Guid& bar, const WCmnUI_Guid& reference,
                                   IDataContext* context, const CPoint* position) {
    // Opens the bar `reference`, in the place that `bar` defines. If `reference` is empty, opens `bar`
    // itself.
    const Str id = reference.IsEmpty() ? bar.GetString() : reference.GetString();
    // Closed frames are removed first, so that the searches below do not find a bar that is only
    // waiting for its removal.
    FlushClosedFrames();
    const WXmlNode data =
        FindDefinition(WXPath::Format(L"commandBars/commandBarData[@guid='%s']", bar.GetString()));
    // The first child of the definition carries the place: its attributes give the side and the
    // category of the host. It also serves below as the test of whether the definition exists.
    const WXmlNode first = data.GetNode(L"*[1]");
    WFrameWindow* owner = FindSingleDocumentFrame(context);
    // In single-document mode, the bar `id` may be in the active document's frame, although `context` belongs
    // to the application frame.
    WFrameWindow* const active = owner && owner->IsMainFrame() ? FindActiveViewFrame() : nullptr;
    if (active && FindFrame(id, active->GetDataContext())) {
        owner = active;
        context = active->GetDataContext();
    }
    // If the definition names no side, the bar goes to the top of a document's own frame, but
    // floats if the owner is the main frame or there is none.
    const DockPosition side =
        DockPositionFromString(first.Attribute(L"@defaultDock").GetString(),
                               owner && !owner->IsMainFrame() ? DockPosition_Top : DockPosition_Float);
    // Floating bars belong to the application frame's context. The context is changed before
    // `FindFrame`, or an existing floating bar would not be found.
    if (side == DockPosition_Float) context = FindOwningContext(context, true);
    IElement* existing = FindFrame(id, context);
    // A floating bar that sits in a hidden container is dropped, so that the code below builds it
    // again in a new floating frame.
    if (existing && side == DockPosition_Float && IsSDIMode() && IsPlaceHidden(*existing)) {
        DestroyElement(existing);
        existing = nullptr;
    }
    if (IsFrameOpen(id, context)) return id;
    // The bar exists but is closed. Showing it again keeps the element; if that fails, it is
    // destroyed and the code goes on to create a new one.
    if (existing) {
        existing->CancelRequests();
        elements.Keep(existing);
        if (existing->Show()) return existing->GetId();
        DestroyFrame(id, context);
    }
    if (!first.IsValid())
        Framework::LogDocumentFault(Str(), L"there is no toolbar \"" + Str(bar.GetString()) + L"\"");
    auto* main = dynamic_cast<WMainFrame*>(GetMainFrame());
    if (!first.IsValid() || !main) return {};
    // A small node that merely refers to the bar by `id`. The place comes from the definition of
    // `bar`, the content from `reference` if one was given.
    const WXmlNode node = first.GetOwnerDocument().CreateNode(L"toolbar");
    node.Attribute(L"@guidRef").SetString(id);

    const Str category = first.Attribute(L"@category").GetString(L"toolbar");
    WContainer* above = nullptr;
    if (side != DockPosition_Float) {
        auto* host = (owner ? owner : main)->FindDockHostForSide(category, side);
        ICompositeItem* window =
            host && host->GetAbstractDockItem() ? host->GetAbstractDockItem()->AsCompositeItem() : nullptr;
        above = window ? dynamic_cast<WContainer*>(window->AsItemContainer()->GetElement()) : nullptr;
        node.Attribute(L"@dock").SetString(DockPositionToString(side));
    } else {
        // The size is empty here, whereas panels and views get a default size from
        // `FloatingPlace`.
        const CRect rect(position ? *position : NextCascadePosition(), CSize());
        above = main->CreateFloatingFrame(L"toolbar", rect, IsSDIMode() ? context : nullptr, -1,
                                          WFrameWindow::NoHolder());
        node.Attribute(L"@dock").SetString(L"fill");
    }
    IElement* element = above ? above->CreateChildElement(node) : nullptr;
    if (!element) return {};
    // Bars at the top or left are inserted before the existing ones, all others are appended.
    above->InsertChild(element, side == DockPosition_Top || side == DockPosition_Left ? 0 : -1);
    if (!element->Show()) {
        DestroyElement(element);
        return {};
    }
    if (auto* frame = dynamic_cast<WFrameWindow*>(above->GetFrame())) frame->SetTitle(Str());
    // The id is searched for below the container, because the element made from the "toolbar" node
    // need not be the one that carries the id. An empty result tells the caller that no such bar
    // appeared.
    IElement* shown = above->FindElement(id, false, false);
    if (!shown) return {};
    const Str name = data.Attribute(L"@nonLocalizableName").GetString();
    // Bars marked as created by the user are reported under one fixed text, so their own names do
    // not get into the report.
    if (data.Attribute(L"@userCreated").GetBool())
        ReportActivity(L"ShowToolbar_CustomToolbar");
    else if (!name.IsEmpty())
        ReportActivity(L"ShowToolbar_" + name);
    return shown->GetId();
}

// View hosts

void WUserInterfaceMgr::AddViewHost(IViewHost* host) {
    // The list holds plain pointers that other methods dereference, so a host has to be removed
    // with `RemoveViewHost` before it is destroyed.
    viewHosts.push_back(host);
    UpdateListeners(L"EnableCombineWindows,NumDocViews");
}
void WUserInterfaceMgr::RemoveViewHost(IViewHost* host) {
    // Removes every entry equal to `host`; an unknown host leaves the list as it is. The listeners
    // are updated in either case.
    std::erase(viewHosts, host);
    UpdateListeners(L"EnableCombineWindows,NumDocViews");
}

// Returns a reference into the map, or to a static empty string. Copy the result if the map may
// change while it is in use, as `OnViewHostActivated` does.
const Str& WUserInterfaceMgr::GetActiveHostId(const Str& category) const {
    static const Str none;
    const auto found = activeHostByCategory.find(category);
    return found == activeHostByCategory.end() ? none : found->second;
}

void WUserInterfaceMgr::OnViewHostActivated(const Str& category, const Str& hostId, const Str& viewId) {
    // A copy, because the entry is overwritten below while the old id is still needed for the
    // comparison at the end.
    const Str previous = GetActiveHostId(category);
    // At most one host per category is active: the former one is deactivated before the new one is
    // recorded. If the same host is activated again, this is skipped.
    if (!previous.IsEmpty() && !EqualsNoCase(previous, hostId))
        if (IViewHost* host = FindViewHostById(previous)) host->Deactivate();
    activeHostByCategory[category] = hostId;
    elements.ForEachOpenFrame([&](WFrameWindow* frame) { frame->SetActiveView(viewId); });
    Win7Taskbar::GetInstance().SetTabActiveEx(WCmnUI_Guid(viewId));
    // Everything below concerns documents only. Panels and other categories change neither the
    // active document nor the window commands.
    if (category != L"view+document") return;
    activeDocumentViewId = viewId;
    if (IsSDIMode() && !EqualsNoCase(previous, hostId)) NotifyWindowListeners(L"*");
    // The document may have moved here from another frame. This can enable or disable tiling and combining.
    UpdateListeners(L"CanCloseWindow,CanCloseAllWindows,EnableTileWindows,EnableCombineWindows");
}

void WUserInterfaceMgr::ActivateViewHostOf(const Str& category) {
    IViewHost* host = FindViewHostById(GetActiveHostId(category));
    // Without a usable host, the keyboard focus goes back to the last control of the main frame,
    // but only for documents. For other categories nothing happens.
    if (!host || !host->ViewCount() || IsOnlyThisFrameHidden(FrameOf(host), *this)) {
        WFrameWindow* const frame = category == L"view+document" ? GetMainFrame() : nullptr;
        auto* const visual = frame ? dynamic_cast<WMFCFrameVisual*>(frame->GetVisual()) : nullptr;
        if (visual) visual->FocusLastControl();
        return;
    }
    IPFrameActivationPreventer preventer(this);
    preventer.AddFrame(GetActiveWindow());
    preventer.Start();
    host->ActivateCurrentView(true, IViewHost::Activated_ByProgram);
    preventer.Stop();
}

void WUserInterfaceMgr::ActivateView(const WCmnUI_Guid& view, IDataContext* context) {
    // Activates the view in each host that contains it; a null `context` matches every host.
    // `ForEachLiving` is used because activation may change the list during the walk.
    TmsUtils::ForEachLiving(viewHosts, [&](IViewHost* host) {
        if (!host->FindViewContainer(view) || (context && !host->HasDataContext(context))) return;
        // A minimized frame is restored first, since activating a view inside it would not make
        // the view visible.
        if (const HWND frame = FrameOf(host); ::IsIconic(frame)) ::ShowWindow(frame, SW_RESTORE);
        host->ActivateView(view, true, IViewHost::Activated_ByUser);
    });
    UpdateListeners(L"EnableTileWindows,NumDocViews");
}

void WUserInterfaceMgr::ActivateRecentDocument() {
    // Walks the visiting order from its end, so the most recent document comes first. The method
    // returns with the activation, so neither loop continues over lists that it may have changed.
    const std::vector<Str>& visited = DocumentTabSwitcher::Instance().GetOrder();
    for (auto id = visited.rbegin(); id != visited.rend(); ++id)
        for (IViewHost* host : viewHosts)
            if (host->GetCategory() == L"view+document" && host->FindViewContainer(WCmnUI_Guid(*id)) &&
                !TmsWindows::IsHiddenByDesktop(FrameOf(host)))
                return host->ActivateView(WCmnUI_Guid(*id), true, IViewHost::Activated_ByUser);
}

// If the desktop hides the frame of the active document, but not the main frame, activates the last used
// document that is visible. Tries this only once while the same frame stays active and hidden.
void WUserInterfaceMgr::ActivateVisibleDocument() {
    static HWND lastHidden = nullptr;
    const HWND frame = FrameOf(FindViewHostById(GetActiveHostId(L"view+document")));
    const bool isHidden = IsOnlyThisFrameHidden(frame, *this);
    // Remembers the hidden frame across calls. If frame A becomes hidden, the first call stores A
    // and activates another document; later calls find A stored and do nothing. Once the active
    // frame is visible, null is stored, so hiding A again triggers a new attempt.
    const HWND former = std::exchange(lastHidden, isHidden ? frame : nullptr);
    if (isHidden && frame != former) ActivateRecentDocument();
}

// The result is the id of the frame around the active document, not that of a view. Without an
// active document it is the main frame's id, so `FindActiveViewFrame` then looks for the main
// frame.
Str WUserInterfaceMgr::GetActiveDocumentViewId() {
    WContainer* element = ElementOf(FindViewHostById(GetActiveHostId(L"view+document")));
    IElement* frame = element ? element->GetFrame() : nullptr;
    return frame ? frame->GetId() : Str(MainFrameId);
}

WFrameWindow* WUserInterfaceMgr::FindActiveViewFrame() {
    return elements.FindOpenFrame(GetActiveDocumentViewId());
}

CWnd* WUserInterfaceMgr::FindDocumentFrameWnd() {
    // Outside single-document mode, an active main window takes precedence over a document in a
    // floating frame. The result is null then, as it is if the document lies in the main frame.
    const bool isInMain = !IsSDIMode() && GetActiveWindow() == GetMainFrameHandle().GetWindow();
    WFrameWindow* const frame = isInMain ? nullptr : FindActiveViewFrame();
    const HWND window = frame && !frame->IsMainFrame() ? frame->GetNativeHandle().GetWindow() : nullptr;
    // Returns null if the desktop hides the document's frame but not the main frame. A dialog above the
    // hidden frame would make the desktop show or focus this frame.
    return IsOnlyThisFrameHidden(window, *this) ? nullptr : CWnd::FromHandlePermanent(window);
}

IDataContext* WUserInterfaceMgr::GetActiveViewDataContext() {
    WFrameWindow* frame = FindActiveViewFrame();
    return frame ? frame->GetDataContext() : nullptr;
}

// An empty `hostId` removes the alias, so that `GetViewHost` searches the main frame again.
void WUserInterfaceMgr::SetViewAlias(const Str& hostName, const Str& hostId) {
    if (hostId.IsEmpty())
        viewAliases.erase(hostName);
    else
        viewAliases[hostName] = hostId;
}

IViewHost* WUserInterfaceMgr::GetViewHost(const Str& hostName) {
    // An alias is binding: if its host does not exist, the result is null and the main frame is
    // not searched.
    if (const auto alias = viewAliases.find(hostName); alias != viewAliases.end())
        return FindViewHostById(alias->second);
    WFrameWindow* main = GetMainFrame();
    return main ? main->FindViewHostFor(hostName) : nullptr;
}

IViewHost* WUserInterfaceMgr::FindViewHostById(const Str& id) {
    // Hosts without a window have an empty id in `IdOf`, so an empty search id would match the
    // first of them.
    if (id.IsEmpty()) return nullptr;
    const auto found = std::find_if(viewHosts.begin(), viewHosts.end(),
                                    [&](IViewHost* host) { return EqualsNoCase(IdOf(host), id); });
    return found == viewHosts.end() ? nullptr : *found;
}

IViewContainer* WUserInterfaceMgr::FindViewInHost(const Str& hostId, const WCmnUI_Guid& viewId) {
    IViewHost* host = FindViewHostById(hostId);
    return host ? host->FindViewContainer(viewId) : nullptr;
}

IViewContainer* WUserInterfaceMgr::FindViewContainer(const WCmnUI_Guid& viewId) {
    for (IViewHost* host : viewHosts)
        if (IViewContainer* found = host->FindViewContainer(viewId)) return found;
    return nullptr;
}

void WUserInterfaceMgr::RefreshViewHosts(const Str& category) {
    TmsUtils::ForEachLiving(viewHosts, [&](IViewHost* host) { host->RefreshForCategory(category); });
}

Framework::UI::IPlatformElement* WUserInterfaceMgr::GetViewHostPlatformElement(const Str& hostId) {
    IViewHost* host = FindViewHostById(hostId);
    _ICmnUI_UIItem* item = host ? host->AsDockItem()->AsUIItem() : nullptr;
    return item ? item->GetPlatformElement() : nullptr;
}

WXmlNode WUserInterfaceMgr::FindHostTemplate(const WXPath& path) {
    WFrameWindow* main = GetMainFrame();
    return main ? main->GetNode().GetNode(L"./templates").GetNode(path) : WXmlNode();
}

// Returns whether the program may end. Also returns false while an earlier call is still asking the user.
bool WUserInterfaceMgr::QueryClose(bool sessionEnds) {
    if (isQueryingClose) return false;
    // Resets the flag on every way out, including an exception. Otherwise all later attempts to
    // end the program would be refused.
    const struct Guard {
        explicit Guard(bool& flag) : flag(flag) { flag = true; }
        ~Guard() { flag = false; }
        bool& flag;
    } guard(isQueryingClose);
    // Without a `closeQuery` the program may end. With one, the answer starts as false and changes
    // only if the call returns, so a failed query keeps the program open.
    bool mayClose = !closeQuery;
    if (closeQuery) TmsPlatform::CallProgram(L"closeQuery", [&] { mayClose = closeQuery(sessionEnds); });
    return mayClose;
}

bool WUserInterfaceMgr::QueryCloseViewHostsOfFrame(IElement* frame, bool askViews) {
    // Collected into a separate list, because closing views can remove hosts from `viewHosts`.
    std::vector<IViewHost*> hosts;
    for (IViewHost* host : viewHosts)
        if (WContainer* element = ElementOf(host); element && element->GetFrame() == frame)
            hosts.push_back(host);
    // In a frame with an area for documents, closes only the documents. Panels beside them close with the
    // frame, whose layout remembers them.
    const auto panels = std::stable_partition(
        hosts.begin(), hosts.end(), [](IViewHost* host) { return host->GetCategory() == L"view+document"; });
    // Document hosts now stand in front. With two of them and one panel host, only the two remain;
    // with three panel hosts and no document, all three are kept.
    if (panels != hosts.begin()) hosts.erase(panels, hosts.end());
    bool mayClose = true;
    // After the first refusal, the remaining hosts are not asked any more. Views that were closed
    // before it stay closed.
    TmsUtils::ForEachLiving(hosts,
                            [&](IViewHost* host) { mayClose = mayClose && host->CloseAllViews(askViews); });
    return mayClose;
}

// Panels for controls of other components

bool WUserInterfaceMgr::BuildDockerLayout(const WCmnUI_Guid& docker, const Str& hostedType,
                                          const Str& assembly) {
    WCmnUI_FrameWorkMgrPriv* priv = PrivOf(frameworkManager);
    auto* factory = InterfaceOf<_ICmnUI_UIItemFactory>(frameworkManager);
    if (!priv || !factory) return false;
    // Combines the application's configuration, which is read-only here, with the user's, which
    // can be changed. `RemoveDockerLayout` builds the same pair.
    WXmlCompositeNode node(priv->GetAppUIConfig().GetDoc(), priv->GetUserUIConfig().GetDoc(),
                           WView::FormatDockerDataXPath(docker.GetString()));
    // A panel that the application itself defines cannot be replaced. One already in the user's
    // configuration counts as success and stays unchanged, so the call can be repeated.
    if (node.GetReadOnlyNode().IsValid()) return false;
    if (node.GetReadWriteNode().IsValid()) return true;
    // Creates the item before the panel's node: if CreateHostedItem throws, no panel without an item is left.
    Str item;
    // Reuses an item that already exists for this type and assembly, and creates one only if the
    // search finds none.
    if (!frameworkManager->GetDataContext()->GetGIPMgr()->FindHostedControlItem(hostedType, assembly, item))
        item = factory->CreateHostedItem(hostedType, assembly).GetString();
    if (!node.CreateReadWriteNode()) return false;
    const WXmlNode user = node.GetReadWriteNode();
    user.Attribute(L"@userCaption").SetString(hostedType);
    const WXmlNode child = user.CreateChild(L"container").CreateChild(L"item");
    child.Attribute(L"@dock").SetString(L"fill");
    child.Attribute(L"@guidRef").SetString(item);
    return true;
}

bool WUserInterfaceMgr::RemoveDockerLayout(const WCmnUI_Guid& docker) {
    WCmnUI_FrameWorkMgrPriv* priv = PrivOf(frameworkManager);
    auto* factory = InterfaceOf<_ICmnUI_UIItemFactory>(frameworkManager);
    if (!priv || !factory) return false;
    const WXmlCompositeNode node(priv->GetAppUIConfig().GetDoc(), priv->GetUserUIConfig().GetDoc(),
                                 WView::FormatDockerDataXPath(docker.GetString()));
    if (node.GetReadOnlyNode().IsValid()) return false;
    // Closes the panel while its definition still exists; the node is pruned only at the end.
    DestroyFrame(docker.GetString(), nullptr);
    const WXmlNode user = node.GetReadWriteNode();
    // No user node means that there is nothing left to remove, which counts as success.
    if (!user.IsValid()) return true;
    // The item's id is stored only in the panel's node, so it has to be read before `Prune`.
    const Str item = user.GetNode(L"container/item").Attribute(L"@guidRef").GetString();
    factory->RemoveHostedItem(WCmnUI_Guid(item));
    user.Prune();
    return true;
}
