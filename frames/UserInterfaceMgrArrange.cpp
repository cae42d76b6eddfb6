// The arrangement of windows, the properties of "UIMgr", and in-place activation in another program.

#include <algorithm>
#include <cmath>

#include "commandbars/BarDataMgr.h"
#include "containers/IViewContainer.h"
#include "containers/ViewHost.h"
#include "core/FrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/FrameVisual.h"
#include "frames/InPlaceFrame.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/KnownGuids.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/glazier/services.h"
#include "platform/ole/embedding.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::IDockHost;
using Framework::Internal::IViewHost;

// The category under which this code looks up documents. Hosts are compared with the whole string,
// except in GetNumDocViews, which only looks for "document" in the category.
constexpr const wchar_t* documents = L"view+document";
// These four GUIDs are the values of the string properties ActiveStatusBarSize and
// ActiveStatusBarPosition. Getters return them and setters compare with them, so both directions
// must use the same constants.
constexpr const wchar_t* singleLine = L"a0a1a1e8-0431-4717-af14-e7e447254bff";
constexpr const wchar_t* twoLines = L"681700db-5a4e-4781-bfa9-ded9a2ff6cf6";
constexpr const wchar_t* atBottom = L"4f84f590-c928-43db-a9f4-01b1a82db493";
constexpr const wchar_t* atTop = L"51de0ea7-b9bb-4cad-b8ff-49ca89cde253";

// Section and name together form the key that InitDataListeners listens to, for instance
// "Framework/StatusBarVisible". If a name changes here, it must change there too, or the listener
// stays silent.
CAppPrefObject<int> statusBarVisible(L"Framework", L"StatusBarVisible", 1);
CAppPrefObject<int> statusBarOnSingleLine(L"Framework", L"StatusBarOnSingleLine", 1);
CAppPrefObject<int> statusBarOnBottom(L"Framework", L"StatusBarOnBottom", 1);
CAppPrefObject<PEDisplayType> displayType(L"DebugComponent", L"DocumentDisplaySettings_DisplayType",
                                          PEDisplayType::Default);

// Without a frame the rectangle stays empty (all zeros), so callers need no null check of their
// own.
CRect ScreenRectOf(WFrameWindow* frame) {
    CRect rect;
    if (frame) GetWindowRect(frame->GetNativeHandle().GetWindow(), &rect);
    return rect;
}

CRect ScreenRectOf(IDockHost* host) {
    CRect rect;
    if (host && host->GetAbstractDockItem()) host->GetAbstractDockItem()->GetScreenRect(rect);
    return rect;
}

}  // namespace

// Moving documents within a frame activates them. If another frame contains the active document, it becomes
// active again afterwards.
void WUserInterfaceMgr::ArrangeDocuments(const std::function<void(WFrameWindow*)>& arrange) {
    // This must be a copy: moving documents changes the member while `arrange` runs, and the
    // comparison below needs the value from before. If the active document is still the same
    // afterwards, nothing is activated again.
    const Str active = activeDocumentViewId;
    elements.ForEachOpenFrame(arrange);
    if (activeDocumentViewId != active) ActivateView(WCmnUI_Guid(active), nullptr);
}

void WUserInterfaceMgr::TileAll(bool horizontal) {
    ArrangeDocuments([&](WFrameWindow* frame) { frame->Tile(documents, horizontal); });
}

void WUserInterfaceMgr::OnCombineWindows() {
    ArrangeDocuments([](WFrameWindow* frame) { frame->CombineViewHosts(documents); });
}

void WUserInterfaceMgr::OnDockWindow() {
    if (WFrameWindow* main = GetMainFrame()) main->DockTopmostFloatingDocument(documents);
}

// Computes the place of the window number `index` in a cascade. The places lie on a diagonal, one
// step apart to the right and down, and start again at the top left when no further place fits.
// With `shrink` the window takes three quarters of the area in each direction; otherwise it starts
// with the full area and is cut off at the right and bottom edges.
CRect WUserInterfaceMgr::GetCascadeRect(int index, bool shrink) {
    WFrameWindow* main = GetMainFrame();
    const std::vector<IDockHost*> hosts = main ? main->GetDockHosts(documents) : std::vector<IDockHost*>();
    // In single-document mode the frames of documents can use the whole screen.
    const CRect area = IsSDIMode() ? GetNearestMonitorWorkRect(ScreenRectOf(main))
                                   : ScreenRectOf(hosts.empty() ? nullptr : hosts.front());
    // An index of -1 asks for the next free place. Places count from 0, so if three open frames
    // hold documents, the new window gets index 3, the fourth place.
    if (index == -1)
        index = static_cast<int>(std::ranges::count_if(
            GetOpenFrames(), [](WFrameWindow* frame) { return !frame->GetViewHosts(documents).empty(); }));
    const Glazier::IMetrics& metrics = Glazier::Metrics(GetMainFrameHandle().GetWindow());
    constexpr auto type = Glazier::FrameType::Frame;
    CRect work = area, offset = area;
    Glazier::FrameChrome::AdjustWindowRectDown(metrics, type, work, false);
    Glazier::FrameChrome::AdjustChildPos(offset, type);
    // The step is the distance by which AdjustChildPos moves the top edge down. It is at least 1
    // because it is a divisor below.
    const int step = std::max(offset.top - area.top, 1);
    // At least one place, even if the area is smaller than a step. A zero would make the remainder
    // below a division by zero.
    const auto places = [](int length, int size) { return std::max(length / size, 1); };
    // Without `shrink` each step makes the window smaller, as its far edges are cut off. Dividing
    // by twice the step keeps more than half of it: a width of 1000 and a step of 30 give 16
    // columns, so the largest offset is 15 * 30 = 450 and 550 remain.
    int columns = places(work.Width(), 2 * step), rows = places(work.Height(), 2 * step);
    CRect result = work;
    // Here only the free quarter is divided into steps, so the window keeps its size in every
    // place. An area of 1000 x 800 gives a window of 750 x 600 and leaves 250 x 200 free. With a
    // step of 30 that makes 8 columns and 6 rows.
    if (shrink) {
        result.bottom = result.top + static_cast<int>(std::lround(0.75 * work.Height()));
        result.right = result.left + static_cast<int>(std::lround(0.75 * work.Width()));
        columns = places(work.Width() - result.Width(), step);
        rows = places(work.Height() - result.Height(), step);
    }
    // The smaller count limits the diagonal, so that it leaves the area in neither direction. With
    // 8 columns and 6 rows, index 7 becomes place 1, which is 30 to the right and 30 down for a
    // step of 30.
    const int n = index % std::min(rows, columns);
    result.OffsetRect(n * step, n * step);
    result.right = std::min(result.right, work.right);
    result.bottom = std::min(result.bottom, work.bottom);
    return result;
}

// Stacks the windows, the last one on top.
static void PutInOrder(const std::vector<HWND>& frames) {
    // SetWindowPos puts its first window directly behind its second. Going from the end, three
    // windows A, B, C give "B behind C", then "A behind B". The last window itself is not moved,
    // and a list of none or one leaves the loop at once.
    for (size_t i = frames.size(); i-- > 1;)
        ::SetWindowPos(frames[i - 1], frames[i], 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

// The cascade for single-document mode, where each document has a frame of its own. It moves the
// existing frames and creates none.
void WUserInterfaceMgr::CascadeDocumentFrames() {
    std::vector<HWND> frames;
    elements.ForEachOpenFrame([&](WFrameWindow* frame) {
        auto* const visual = dynamic_cast<IFrameVisual*>(frame->GetVisual());
        // Skipped frames are not added to `frames`, whose size serves as the index of the next
        // place. They therefore leave no gap in the cascade.
        if (!visual || frame->GetWindowKind() != WFrameWindow::DocumentFrame) return;
        const HWND window = frame->GetNativeHandle().GetWindow();
        // A minimized or maximized window must return to its normal state before it gets a new
        // geometry. SendMessageW returns only after the window has handled the command, so the
        // lines below already work on the restored window.
        if (IsIconic(window) || IsZoomed(window)) SendMessageW(window, WM_SYSCOMMAND, SC_RESTORE, 0);
        CRect rect = GetCascadeRect(static_cast<int>(frames.size()), true);
        // GetCascadeRect has passed its area through AdjustWindowRectDown. The frame's own visual
        // makes the opposite adjustment before position and size are set.
        visual->AdjustWindowRectUp(rect);
        visual->SetGeometry(rect.TopLeft(), rect.Size());
        frames.push_back(window);
    });
    PutInOrder(frames);
}

// With several documents in one frame, each document view is floated into a frame of its own, and
// the new frames are cascaded. Single-document mode takes the other path, since its frames only
// need to be moved.
void WUserInterfaceMgr::OnCascadeWindows() {
    if (IsSDIMode()) return CascadeDocumentFrames();
    WFrameWindow* main = GetMainFrame();
    // GetCascadeRect takes its area from the first of these dock hosts. Without one the area would
    // be empty, so nothing is floated.
    if (!main || main->GetDockHosts(documents).empty()) return;
    // The hosts are collected before the first view is moved. Floating creates frames, and going
    // through the open frames at the same time would meet the views again that have just been
    // floated.
    std::vector<IViewHost*> hosts;
    for (WFrameWindow* frame : GetOpenFrames())
        for (IViewHost* host : frame->GetViewHosts(documents)) hosts.push_back(host);
    int index = 0;
    std::vector<HWND> frames;
    TmsUtils::ForEachLiving(hosts, [&](IViewHost* host) {
        const auto alive = TmsUtils::GetWeak(host);
        // The number of views is read once and counted down, so the loop ends even if a view
        // cannot be floated and stays in the host. The weak reference is checked before each round
        // because the host may disappear when it loses a view.
        for (int left = host->ViewCount(); alive && left > 0; --left) {
            // Floating a view removes it from its host, so the next view is then the first one.
            auto* view = host->GetViewContainerAt(0);
            if (!view) break;
            // The index advances for each view, even if FloatItem then returns no frame. In that
            // case its place in the cascade stays empty.
            const CRect rect = GetCascadeRect(index++, true);
            if (auto* frame = main->FloatItem(view->AsDockItem(), rect.TopLeft(), rect.TopLeft(), &rect))
                frames.push_back(frame->GetNativeHandle().GetWindow());
        }
    });
    PutInOrder(frames);  // other frames came to the front when the views were moved
}

// A kind that is none of the three counts as not hidden.
bool WUserInterfaceMgr::IsHidden(int kind) {
    return kind == HideKind_Toolbars  ? hideToolbars
           : kind == HideKind_Dockers ? hideDockers
                                      : kind == HideKind_FloatingFrames && hideFloatingFrames;
}

void WUserInterfaceMgr::SetHidden(int kind, bool hide) {
    // Besides unknown kinds this stops calls that change nothing, so that frames are not stashed
    // twice and listeners hear only of real changes. The range test relies on toolbars being the
    // lowest kind and floating frames the highest. Any other kind within the range ends up in the
    // last branch, the one for dockers.
    if (kind < HideKind_Toolbars || kind > HideKind_FloatingFrames || IsHidden(kind) == hide) return;
    if (kind == HideKind_FloatingFrames) {
        // If the main frame is missing or is no IMainFrame, nothing is stashed or restored, but
        // the flag still changes and is reported.
        if (auto* main = dynamic_cast<IMainFrame*>(GetMainFrame())) {
            if (hide)
                main->StashFloatingFrames();
            else
                main->RestoreStashedFrames();
        }
        hideFloatingFrames = hide;
        UpdateListeners(L"HideFloatingFrames");
    } else if (kind == HideKind_Toolbars) {
        hideToolbars = hide;
        UpdateListeners(L"HideToolbars");
    } else {
        hideDockers = hide;
        UpdateListeners(L"HideDockers");
        // GetShowHideDockerText chooses its text by hideDockers, so the text has to be read again
        // as well.
        UpdateListeners(L"ShowHideDockerText");
    }
}

void WUserInterfaceMgr::SetDocumentDisplayType(PEDisplayType type) { displayType.Set(type); }
PEDisplayType WUserInterfaceMgr::GetDocumentDisplayType() { return displayType.Get(); }

HMENU WUserInterfaceMgr::GetMainMenuBar() {
    WCmnUI_BarDataMgr* bars = BarDataMgrOf(frameworkManager);
    // The menu is built at the first request and kept, so later callers get the same handle. If
    // there is no bar manager yet, the result is null and the next call tries again.
    if (!mainMenuBar && bars) mainMenuBar = bars->BuildNativeMenu(WCmnUI_Guid(kMenuBar), false);
    return mainMenuBar;
}

// The data source

void WUserInterfaceMgr::FillDataSourceMap() {
    using M = WUserInterfaceMgr;
    // The names are the ones used to address the properties of "UIMgr". They must match the
    // strings passed to UpdateListeners in this class, or a change is announced under a name that
    // nobody has bound.
    RegisterIntProperty<&M::GetHideToolbars, &M::SetHideToolbars>(L"HideToolbars");
    RegisterIntProperty<&M::GetHideDockers, &M::SetHideDockers>(L"HideDockers");
    RegisterIntProperty<&M::GetHideFloatingFrames, &M::SetHideFloatingFrames>(L"HideFloatingFrames");
    RegisterStringProperty<&M::GetActiveStatusBarSize, &M::SetActiveStatusBarSize>(L"ActiveStatusBarSize");
    RegisterStringProperty<&M::GetActiveStatusBarPosition, &M::SetActiveStatusBarPosition>(
        L"ActiveStatusBarPosition");
    RegisterMethod<&M::OnTileVertically>(L"OnTileVertically");
    RegisterMethod<&M::OnTileHorizontally>(L"OnTileHorizontally");
    RegisterMethod<&M::OnCombineWindows>(L"OnCombineWindows");
    RegisterMethod<&M::OnDockWindow>(L"OnDockWindow");
    RegisterMethod<&M::OnCascadeWindows>(L"OnCascadeWindows");
    // Registered with a getter alone: these values are derived from the open frames and cannot be
    // set through the data source.
    RegisterIntProperty<&M::GetEnableTileWindows>(L"EnableTileWindows");
    RegisterIntProperty<&M::GetEnableCombineWindows>(L"EnableCombineWindows");
    RegisterIntProperty<&M::GetEnableDockWindow>(L"EnableDockWindow");
    RegisterMethod<&M::CloseWindow>(L"CloseWindow");
    RegisterIntProperty<&M::GetCanCloseWindow>(L"CanCloseWindow");
    RegisterMethod<&M::CloseAllWindows>(L"CloseAllWindows");
    RegisterIntProperty<&M::GetCanCloseAllWindows>(L"CanCloseAllWindows");
    RegisterIntProperty<&M::GetCollapseDockers, &M::SetCollapseDockers>(L"CollapseDockers");
    RegisterIntProperty<&M::GetNumDockers>(L"NumDockers");
    RegisterIntProperty<&M::GetNumDocViews>(L"NumDocViews");
    RegisterIntProperty<&M::GetMaximizeWorkArea, &M::SetMaximizeWorkArea>(L"MaximizeWorkArea");
    RegisterIntProperty<&M::GetInSDIMode>(L"InSDIMode");
    RegisterXmlNodeProperty<&M::GetMainFramePanel>(L"MainFramePanel");
    RegisterMethod<&M::OnShowHideDocker>(L"OnShowHideDocker");
    RegisterMethod<&M::OnShowHideStatusBar>(L"OnShowHideStatusBar");
    RegisterStringProperty<&M::GetShowHideDockerText>(L"ShowHideDockerText");
    RegisterStringProperty<&M::GetShowHideStatusBarText>(L"ShowHideStatusBarText");
}

void WUserInterfaceMgr::InitDataListeners() {
    // The status bar follows the preferences, not the setters below. Those only write the
    // preference, and the change comes back through these listeners, so a change made elsewhere
    // takes the same path.
    AddDataListener(L"AppPrefMgr", L"Framework/StatusBarOnSingleLine",
                    TmsUtils::MakeDelegate<&WUserInterfaceMgr::OnStatusBarSizeChanged>(this));
    AddDataListener(L"AppPrefMgr", L"Framework/StatusBarOnBottom",
                    TmsUtils::MakeDelegate<&WUserInterfaceMgr::OnStatusBarPositionChanged>(this));
    AddDataListener(L"AppPrefMgr", L"Framework/StatusBarVisible",
                    TmsUtils::MakeDelegate<&WUserInterfaceMgr::OnStatusBarVisibleChanged>(this));
}

Str WUserInterfaceMgr::GetActiveStatusBarSize() {
    return statusBarOnSingleLine.Get() ? singleLine : twoLines;
}
// Any string other than the GUID for a single line, including an empty one, selects two lines.
// SetActiveStatusBarPosition works the same way: whatever is not `atBottom` means the top.
void WUserInterfaceMgr::SetActiveStatusBarSize(const Str& size) {
    statusBarOnSingleLine.Set(size == singleLine);
}
Str WUserInterfaceMgr::GetActiveStatusBarPosition() { return statusBarOnBottom.Get() ? atBottom : atTop; }
void WUserInterfaceMgr::SetActiveStatusBarPosition(const Str& position) {
    statusBarOnBottom.Set(position == atBottom);
}

// Only flips the preference. The reaction follows in OnStatusBarVisibleChanged, which
// InitDataListeners has registered for this key.
void WUserInterfaceMgr::OnShowHideStatusBar() { statusBarVisible.Set(!statusBarVisible.Get()); }
Str WUserInterfaceMgr::GetShowHideDockerText() {
    return Framework::Resources::GetString(hideDockers ? L"8dec13df-8add-4a89-b94e-81a4e64c798e"
                                                       : L"7bb762fe-0bcf-449f-8144-65d649caa961");
}
Str WUserInterfaceMgr::GetShowHideStatusBarText() {
    return Framework::Resources::GetString(statusBarVisible.Get() ? L"9104557d-e94a-46f5-b9f2-6f0c0b8c250b"
                                                                  : L"2323075b-c5df-42e5-9634-584abb2d2dd3");
}

// Each frame is asked by itself, because TileAll also arranges the documents within one frame at a
// time. One frame with several views is enough.
int WUserInterfaceMgr::GetEnableTileWindows() {
    return std::ranges::any_of(GetOpenFrames(),
                               [](WFrameWindow* frame) { return frame->HasSeveralViews(documents); });
}
int WUserInterfaceMgr::GetEnableCombineWindows() {
    return std::ranges::any_of(GetOpenFrames(),
                               [](WFrameWindow* frame) { return frame->HasSeveralViewHosts(documents); });
}
int WUserInterfaceMgr::GetEnableDockWindow() {
    WFrameWindow* main = GetMainFrame();
    return main && main->HasFloatingDocumentFrames();
}

// Searches by the id of the active view, so the result is null if no host contains that view.
// CloseWindow and GetCanCloseWindow share this search and therefore refer to the same document.
IViewHost* WUserInterfaceMgr::FindHostOfActiveDocument() {
    const auto found = std::find_if(viewHosts.begin(), viewHosts.end(), [&](IViewHost* host) {
        return host->FindViewContainer(WCmnUI_Guid(activeDocumentViewId));
    });
    return found == viewHosts.end() ? nullptr : *found;
}
void WUserInterfaceMgr::CloseWindow() {
    if (IViewHost* host = FindHostOfActiveDocument())
        host->CloseView(WCmnUI_Guid(activeDocumentViewId), false, true);
}
int WUserInterfaceMgr::GetCanCloseWindow() {
    IViewHost* host = FindHostOfActiveDocument();
    return host && host->QueryCanCloseView(WCmnUI_Guid(activeDocumentViewId));
}

void WUserInterfaceMgr::CloseAllWindows() {
    bool mayClose = true;
    TmsUtils::ForEachLiving(viewHosts, [&](IViewHost* host) {
        // Once a host refuses, `mayClose` stays false and the remaining hosts are no longer asked.
        // What was closed before remains closed: if the second of three hosts refuses, the first
        // is already empty and the third is untouched. Hosts of other categories are passed over
        // without affecting the result.
        mayClose = mayClose && (host->GetCategory() != documents || host->CloseAllViews(true));
    });
    FlushClosedFrames();
    OnIdleUpdate();
    // The handle marks that the follow-up is already queued, so several calls in a row lead to a
    // single task.
    if (!pendingCloseAll)
        pendingCloseAll = QueueUITask(TmsUtils::MakeDelegate<&WUserInterfaceMgr::AfterCloseAllWindows>(this));
}
void WUserInterfaceMgr::AfterCloseAllWindows() {
    OnIdleUpdate();
    // Creates the area for documents again if it was closed because it was empty.
    if (WFrameWindow* main = GetMainFrame()) {
        main->FindDockHostForSide(documents, DockPosition_Left);
        main->FindViewHostFor(documents);
    }
    // Cleared last, so that a CloseAllWindows call made during the work above does not queue a
    // second task.
    pendingCloseAll.reset();
}
// One host of documents that can close is enough to enable the command, although CloseAllWindows
// may later stop at another host that refuses.
int WUserInterfaceMgr::GetCanCloseAllWindows() {
    return std::any_of(viewHosts.begin(), viewHosts.end(), [](IViewHost* host) {
        return host->GetCategory() == documents && host->QueryCanClose();
    });
}
int WUserInterfaceMgr::GetNumDocViews() {
    int count = 0;
    for (IViewHost* host : viewHosts)
        if (host->GetCategory().Contains(L"document")) count += host->ViewCount();
    return count;
}

// Applies one state to the dockers of all open frames: 0 expands them, any other value collapses
// them.
void WUserInterfaceMgr::SetCollapseDockers(int collapse) {
    if (collapse == collapseDockers) return;
    collapseDockers = collapse;
    elements.ForEachOpenFrame([&](WFrameWindow* frame) {
        TmsUtils::ForEachLiving(frame->GetViewHosts(L"view+docker"), [&](IViewHost* host) {
            // Hosts are switched by a toggle, so one that already has the wanted state must be
            // left out, or it would flip to the opposite.
            if (host->IsCollapsed() != (collapse != 0)) host->ToggleCollapsed();
        });
    });
    UpdateListeners(L"CollapseDockers");
}
// The reverse of SetCollapseDockers: derives the value from the hosts and changes none of them.
// One expanded docker is enough for 0.
void WUserInterfaceMgr::ReadCollapseDockers() {
    std::vector<IViewHost*> hosts;
    for (WFrameWindow* frame : GetOpenFrames())
        std::ranges::copy(frame->GetViewHosts(L"view+docker"), std::back_inserter(hosts));
    // all_of is true for an empty list, so without the first test a window with no dockers would
    // count as collapsed.
    collapseDockers = !hosts.empty() && std::ranges::all_of(hosts, &IViewHost::IsCollapsed);
    UpdateListeners(L"CollapseDockers");
}
void WUserInterfaceMgr::ResetCollapseDockers() {
    // std::exchange sets the value to 0 and returns the old one. Listeners are told only if it was
    // not already 0, and the dockers themselves are not touched.
    if (!std::exchange(collapseDockers, 0)) return;
    UpdateListeners(L"CollapseDockers");
}

int WUserInterfaceMgr::GetMaximizeWorkArea() { return isWorkAreaMaximized; }
void WUserInterfaceMgr::SetMaximizeWorkArea(int maximize) {
    WFrameWindow* main = GetMainFrame();
    auto* chrome = main ? dynamic_cast<WFrameChromeMixin*>(main->IElement::GetVisual()) : nullptr;
    // The flag and the listeners change only after the frame's chrome has accepted the new state.
    // If it returns false, the property keeps its old value.
    if (!chrome || !chrome->SetSuperMaximized(maximize != 0)) return;
    isWorkAreaMaximized = maximize != 0;
    if (Framework::ILayoutItem* item = main->IElement::GetVisual()->GetLayoutItem()) item->InvalidateLayout();
    UpdateListeners(L"MaximizeWorkArea");
}

// Inside another program's window

bool WUserInterfaceMgr::IsInPlaceActive() const {
    const WFrameWindow* main = GetMainFrame();
    return main && main->IsInPlaceActive();
}

// Asks the site of the container program for its windows and hands them to the main frame. It
// returns false, with nothing activated, if there is no main frame or site or if the site fails to
// answer.
bool WUserInterfaceMgr::InPlaceActivate(IOleInPlaceSite* site, IInPlaceCallback* callback) {
    WFrameWindow* main = GetMainFrame();
    HWND siteWindow = nullptr;
    if (!main || !site || FAILED(site->GetWindow(&siteWindow))) return false;
    IOleInPlaceFrame* frame = nullptr;
    IOleInPlaceUIWindow* document = nullptr;
    CRect position, clip;
    OLEINPLACEFRAMEINFO info;
    if (FAILED(site->GetWindowContext(&frame, &document, &position, &clip, &info))) return false;
    HWND frameWindow = nullptr, documentWindow = nullptr;
    // GetWindowContext returns these interfaces with a reference that the caller owns. Only their
    // window handles are needed, so each is released as soon as its handle has been read.
    if (frame) {
        frame->GetWindow(&frameWindow);
        frame->Release();
    }
    if (document) {
        document->GetWindow(&documentWindow);
        document->Release();
    }
    // Under the rules of OLE the container returns no document window if its document window is
    // the frame window itself. The frame window then takes that place.
    main->InPlaceActivateFrame(CWnd::FromHandle(frameWindow), CWnd::FromHandle(siteWindow),
                               CWnd::FromHandle(documentWindow ? documentWindow : frameWindow), callback);
    return true;
}

void WUserInterfaceMgr::InPlaceDeactivate() {
    if (WInPlaceFrame* frame = GetInPlaceFrame()) frame->InPlaceDeactivateFrame();
}

void WUserInterfaceMgr::SetInPlaceUIActive(bool active) {
    WInPlaceFrame* frame = GetInPlaceFrame();
    if (!frame) return;
    // The order is mirrored: when activated, the frame is shown before the floating frames come
    // back; when deactivated, the floating frames are hidden before it. They are thus not on
    // screen without their frame.
    if (active) frame->ShowFrameWindow(true);
    SetHidden(HideKind_FloatingFrames, !active);
    if (!active) frame->ShowFrameWindow(false);
}

CRect WUserInterfaceMgr::OffsetByInPlaceBorder(const CRect& rect) {
    WInPlaceFrame* frame = GetInPlaceFrame();
    // Without an in-place frame the widths are all zero, and the rectangle comes back unchanged.
    const CRect widths = frame ? frame->GetBorderWidths() : CRect();
    return {rect.left + widths.left, rect.top + widths.top, rect.right + widths.right,
            rect.bottom + widths.bottom};
}

void WUserInterfaceMgr::SetInPlacePosRect(const CRect& rect) {
    WInPlaceFrame* frame = GetInPlaceFrame();
    // A new position counts only while the frame is active in place; at any other time the call is
    // ignored.
    if (frame && frame->IsInPlaceActive()) frame->MoveTo(rect);
}

void WUserInterfaceMgr::SetInPlaceBorderSpace(const CRect& rect) {
    WInPlaceFrame* frame = GetInPlaceFrame();
    if (!frame) return;
    frame->SetBorderSpace(rect);
    Framework::ILayoutItem* item =
        frame->IElement::GetVisual() ? frame->IElement::GetVisual()->GetLayoutItem() : nullptr;
    // The new border space takes effect when the frame is laid out again, so its layout is
    // invalidated after the value has been stored.
    if (item) item->InvalidateLayout();
}
