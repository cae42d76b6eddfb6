/*
 * Shows several views in one window, with a strip of tabs from which the user picks the page in
 * front. The views are children of the host's element, their pages come from the container data,
 * and both are matched by id. Clicks and keys lead through SelectPage to ActivatePage, which
 * changes the page, lays it out, moves the focus and informs the interface manager. activeId names
 * the page in front; while previousActiveId differs from it, the next layout moves the focus.
 * Handlers of the program can run in the middle of many methods and destroy the host, so these
 * check an Alive object before they touch members again.
 */
#include "containers/ViewHost.h"

#include <algorithm>
#include <optional>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/ControlProp.h"
#include "containers/DockHost.h"
#include "containers/DocumentTabSwitcher.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHostDS.h"
#include "core/HostDependencies.h"
#include "core/PrefObject.h"
#include "frames/FrameWindow.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/View.h"
#include "frames/ViewHostElement.h"
#include "frames/Visual.h"
#include "items/AfterUse.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemWindow.h"
#include "items/KnownGuids.h"
#include "items/WindowMover.h"
#include "platform/comctl/drag-watch.h"
#include "platform/resources.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"

using Framework::Internal::IViewContainer;
using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WViewHost>> viewHost_factoryfactory(L"viewHost");

namespace {

constexpr const wchar_t* documentCategory = L"view+document";

CAppPrefObject<bool> tabExpandCollapse(L"Workspace", L"Docker.TabExpandCollapse", true);
CSecretAppPrefObject<bool> useCollapseButton(L"Workspace", L"Docker.UseCollapseButton", true);

Str GuidOf(const _ICmnUI_UIItem& item) { return item.GetGUID().GetString(); }

// Skips a binding that is not established, so that CreateItem can list its bindings without a test
// for each.
template <class T>
void Init(ITamsoBinding<T>& binding) {
    if (binding.IsEstablished()) binding.InitValue();
}

// Removes the focus. The destructor returns it to the former window, unless another one has got the focus by
// then.
class WithoutFocus {
public:
    WithoutFocus() { SetFocus(nullptr); }
    ~WithoutFocus() {
        if (!GetFocus()) SetFocus(former);
    }
    // A copy would return the focus a second time when it is destroyed.
    WithoutFocus(const WithoutFocus&) = delete;
    WithoutFocus& operator=(const WithoutFocus&) = delete;

private:
    // Member initializers run before the body of the constructor, so this reads the focus before
    // SetFocus(nullptr) takes it away.
    const HWND former = GetFocus();
};

}  // namespace

WViewHost::WViewHost(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      WDragSourceMixin(this),
      tabString(TmsUtils::MakeDelegate<&WViewHost::OnTabStringChanged>(this)),
      hidden(TmsUtils::MakeDelegate<&WViewHost::OnHiddenChanged>(this)),
      system(&CoordinateSystem::Get(0)),
      mixinHost(this),
      collapseButton(
          &mixinHost, [this] { ToggleCollapsed(); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_Right,
          0.7),
      closeButton(
          &mixinHost, [this] { CloseAllViews(true); }, false, Glazier::Style_GlyphButton,
          Glazier::Glyph_Close, 0.7),
      tabStrip(&mixinHost, this) {
    onDragOver.DisableOnlyWriteNewValues();
    onDrop.DisableOnlyWriteNewValues();
    for (IEventBinding* event : {&onAddButton, &onWelcomeButton}) {
        event->Tracker().Enable(true);
        event->Tracker().SetActivityProperty(L"control", L"viewHost");
    }
    mixins.Add(static_cast<WDragSourceMixin*>(this));
    mixins.Add(&tabStrip);
    mixins.Add(&collapseButton);
    mixins.Add(&closeButton);
}

// The order matters. The manager drops its reference first. The window is destroyed here, while
// virtual calls still reach this class. The mixins are pointers to members and a base of this
// object, so the list is emptied before those are destroyed. `registry` is null if CreateItem did
// not get as far as registering the host.
WViewHost::~WViewHost() {
    if (registry) registry->RemoveViewHost(this);
    DestroyWindow();
    mixins.Clear();
    TearDownContainerData();
}

BindingMap WViewHost::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"views", &WViewHost::views),
        Prop(L"category", &WViewHost::category),
        Prop(L"tabHost", &WViewHost::tabHost),
        Prop(L"activePage", &WViewHost::activePage),
        Prop(L"titleBar", &WViewHost::titleBar),
        Prop(L"tabString", &WViewHost::tabString, 1),
        Prop(L"hidden", &WViewHost::hidden),
        Prop(L"onDragOver", &WViewHost::onDragOver),
        Prop(L"onDrop", &WViewHost::onDrop),
        Event<void(WCmnUI_Guid, CPoint)>(L"onAddButton", &WViewHost::onAddButton),
        Event<void(WCmnUI_Guid)>(L"onWelcomeButton", &WViewHost::onWelcomeButton),
        Prop(L"getTabHostHandle", &WViewHost::getTabHostHandle),
        Prop(L"tabHostHeight", &WViewHost::tabHostHeight),
        Prop(L"tabHostWidth", &WViewHost::tabHostWidth),
    };
    return map;
}

// Finds the template by category. A node without a category counts as a document host, so it looks
// up viewHost[@category='view+document']. Without a manager, the result is an empty node.
WXmlNode WViewHost::GetXmlTemplate(IDataContext* context, const WXmlNode& node) {
    auto* manager = UIMgrOf(context);
    return manager
               ? manager->FindHostTemplate(WXPath::Format(
                     L"viewHost[@category='%s']", node.Attribute(L"@category").GetString(documentCategory)))
               : WXmlNode();
}

// The window

bool WViewHost::CreateItem(CWnd* parent, IVisual* parentVisual) {
    // The bindings get their values before SetUpTabStrip and UpdateTabSide, which choose the look
    // of the tabs by the kind of host, and before the window exists.
    Init(category);
    Init(titleBar);
    Init(tabString);
    Init(hidden);
    Init(tabHost);
    Init(tabHostHeight);
    Init(tabHostWidth);
    Init(ImageListBinding());
    SetUpTabStrip();
    UpdateTabSide();
    if (!WCompositeItemBase::CreateItem(parent, parentVisual)) return false;

    // Registers the host only after its window has been created. The destructor undoes this
    // through the same pointer.
    registry = GetUIManager();
    if (registry) registry->AddViewHost(this);
    WViewHostElement* host = GetHostElement();
    if (!host) return true;
    previousActiveId = activeId = host->GetSelectedView();
    // SetCollapsedState also clears activeId, so a host that the user left collapsed starts
    // without an active page. That is why the test below returns for a collapsed host too, instead
    // of selecting its first child.
    if (host->IsUserCollapsed() && !collapsed) {
        SetCollapsedState(true);
    } else {
        collapsed = host->IsUserCollapsed();
    }
    if (!activeId.IsEmpty() || collapsed) return true;
    // Does not check IsShown, because the pages are shown after their host.
    for (IElement* child : host->GetChildren()) {
        if (!child->IsUserVisible() || !dynamic_cast<WContainer*>(child)) continue;
        activeId = child->GetId();
        // Stores the choice in the element as well, because SetCollapsedState and
        // RefreshForCategory read the selected view from there.
        host->SetSelectedView(activeId);
        break;
    }
    // If the two ids differed, the first layout would move the focus to the active panel.
    if (IsDockerHost()) previousActiveId = activeId;
    return true;
}

void WViewHost::SetUpTabStrip() {
    const bool isDocument = IsDocumentHost(), isTab = IsTabHost();
    tabStrip.SetDataContext(GetDataContext());
    tabStrip.SetImages(WCmnUI_Control::GetImageList());
    tabStrip.welcomeAllowed = tabStrip.newTabAsTab = isDocument;
    tabStrip.closableTabs = tabStrip.stripButtons = !isTab;
    // An established event is not enough for a New tab: a handler must be bound to it as well.
    // Pages of a tab host never get one.
    tabStrip.hasNewTab = !isTab && onAddButton.IsEstablished() && onAddButton.GetEventBind()->IsBound();
    tabStrip.SetMetrics();
    tabStrip.SetTooltips(Framework::Resources::GetString(kWelcomeText),
                         Framework::Resources::GetString(isDocument ? L"6cba0431-3374-4640-97d8-b4a952d229b3"
                                                                    : kQuickCustomizeText));
    closeButton.SetTooltip(Framework::Resources::GetString(kCloseItem));
    tabStrip.SetMinimumTabLength(isDocument ? 76 : isTab ? 60 : 0);
}

// A tab host that names a tabHost does not get the view tab style, but falls through to the other
// cases. The pages depend on this choice too: WViewContainer::GetContentEdge takes its margin from
// the first style returned here.
std::span<const Glazier::TabStyle> WViewHost::GetTabStyles() {
    const bool isPlainTabHost = IsTabHost() && tabHost.GetValue().IsEmpty();
    return Glazier::Schemes().TabStyles(isPlainTabHost     ? Glazier::TabStyle_ViewTab
                                        : IsDocumentHost() ? Glazier::TabStyle_Document
                                                           : Glazier::TabStyle_Standard);
}

bool WViewHost::UsesPlatformTabHost() const {
    return IsTabHost() && (tabHost.GetValue() == L"platform" || tabHost.GetValue() == L"platform+external");
}

WViewHostElement* WViewHost::GetHostElement() const { return dynamic_cast<WViewHostElement*>(element); }
WDockHost* WViewHost::GetDockHost() {
    return GetSafeHwnd() ? dynamic_cast<WDockHost*>(GetParent()) : nullptr;
}
void WViewHost::ShowControl(int show) {
    SetItemVisibility(show);
    if (show && GetSafeHwnd() && element) element->Show();
}

bool WViewHost::UsesCollapseButton() const { return useCollapseButton; }

// Panel hosts to the left of the documents have their tabs at the left, those above the documents at the top,
// and so on. Floating panel hosts have them at the right. All other hosts have them at the top.
int WViewHost::FindTabSide() const {
    if (!IsDockerHost()) return Glazier::TabSide_Top;
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    // A panel host without a frame is treated like one docked at the right. Positions without a
    // case of their own, such as floating, end there as well.
    switch (frame ? frame->GetDockPositionOf(element->GetId()) : DockPosition_Right) {
        case DockPosition_Top:
            return Glazier::TabSide_Top;
        case DockPosition_Bottom:
            return Glazier::TabSide_Bottom;
        case DockPosition_Left:
            return Glazier::TabSide_Left;
        default:
            return Glazier::TabSide_Right;
    }
}

void WViewHost::UpdateTabSide() {
    tabSide = FindTabSide();
    // The arguments of CoordinateSystem::Get for tabs at the left, top, right and bottom.
    static constexpr int records[] = {7, 0, 1, 6};
    // The side is used as an index, so the side constants must run left, top, right, bottom from
    // 0. Tabs at the right, for example, read entry 2 and pass 1. The table in ToggleViewMenu
    // relies on the same order.
    system = &CoordinateSystem::Get(records[tabSide]);
    tabStrip.SetSide(tabSide, *system);
}

void WViewHost::ApplyTabSide() {
    UpdateTabSide();
    InvalidateLayout();
}

// Pages

int WViewHost::ViewCount() {
    // Counts the pages in the current mode of the container data, not the children of the element.
    // The two can differ: CloseIfEmpty hides a host that has children but no page. Before the
    // container data exists, the count is 0.
    _ICmnUI_ModeData* list = containerData ? containerData->GetCurrentModeData() : nullptr;
    return list ? static_cast<int>(list->GetCount()) : 0;
}

// Accepts a negative index and returns null for it. So GetPage(IndexOfPage(id)) needs no test in
// between, and gives null if no page has this id.
_ICmnUI_UIItem* WViewHost::GetPage(int index) {
    _ICmnUI_ModeData* list = containerData && index >= 0 ? containerData->GetCurrentModeData() : nullptr;
    _ICmnUI_ItemBundle* bundle = nullptr;
    return list && list->GetBundleAt(index, &bundle) ? bundle->GetItem(ContainerIsHorizontal(), true)
                                                     : nullptr;
}

// Ignores case, because ids arrive as text from several sources. Returns -1 if there is no such
// page.
int WViewHost::IndexOfPage(const Str& id) {
    for (int i = 0; i < ViewCount(); ++i)
        if (const _ICmnUI_UIItem* page = GetPage(i); page && EqualsNoCase(GuidOf(*page), id)) return i;
    return -1;
}

// All pages have the same place, and hidden ones keep it, so only the active page counts.
_ICmnUI_UIItem* WViewHost::ItemFromPoint(CPoint point, bool) {
    _ICmnUI_UIItem* page = collapsed ? nullptr : GetPage(IndexOfPage(activeId));
    return page && page->IsItemVisible() && page->GetLayoutRect().PtInRect(point) ? page : nullptr;
}

bool WViewHost::CanHostItem(INavigableItem* item) {
    const _ICmnUI_UIItem* page = item ? item->GetNavigableUIItem() : nullptr;
    return WCompositeItemBase::CanHostItem(item) && (!page || EqualsNoCase(GuidOf(*page), activeId));
}

// In a dialog or a tab host, the focus moves on from the last control of a page to the controls outside this
// host, instead of returning to the page's first control.
bool WViewHost::AllowWrapAround(bool, unsigned key) {
    const bool isOfPage = IsTabHost() || GetFocusStyle() == Focus_Stays;
    auto* above = isOfPage ? dynamic_cast<_ICmnUI_UIItemContainer*>(GetParent()) : nullptr;
    // The focus may wrap around inside the host unless a container above it handles this key for
    // navigation. If a dialog moves the focus by Tab, for example, the answer for Tab is false,
    // and the focus can leave the page.
    return !above || !above->IsNavigationKey(key);
}

// If the tabs have the focus, the active page gets it next.
_ICmnUI_UIItem* WViewHost::FocusNextItem(bool& endReached, unsigned key) {
    _ICmnUI_UIItem* const page = GetFocus() == this ? GetPage(IndexOfPage(activeId)) : nullptr;
    return page && CanTakeFocus(*page) ? page : WCompositeItemBase::FocusNextItem(endReached, key);
}

IViewContainer* WViewHost::GetViewContainerAt(int index) {
    return dynamic_cast<WViewContainer*>(GetPage(index));
}
// Returns null for an unknown id: the index is then -1, GetPage returns null, and a dynamic_cast
// of null is null.
IViewContainer* WViewHost::FindViewContainer(const WCmnUI_Guid& id) {
    return GetViewContainerAt(IndexOfPage(id));
}

// Appends to `found` and keeps what is already in it, so a caller can collect the views of several
// hosts in one vector. Pages whose element is not a WView are left out.
void WViewHost::CollectViewElements(std::vector<WView*>& found) {
    for (int i = 0; element && i < ViewCount(); ++i) {
        const _ICmnUI_UIItem* page = GetPage(i);
        if (auto* view =
                page ? dynamic_cast<WView*>(element->FindElement(GuidOf(*page), false, false)) : nullptr)
            found.push_back(view);
    }
}

// Does nothing for an empty or unknown id. ActivatePage itself would not refuse an index that is
// too high, but take the last page.
void WViewHost::ActivateView(const WCmnUI_Guid& id, bool focus, int reason) {
    const int index = id.IsEmpty() ? -1 : IndexOfPage(id);
    if (index >= 0) ActivatePage(index, focus, reason);
}

// Brings a page to the front. First popups close and pending input is written, while the former
// view is still the active one. Then the ids change, the page is laid out and gets the focus, and
// at last the manager and the tab switcher are told. Without `focus`, the page changes but popups
// stay open and the focus is not moved to it.
void WViewHost::ActivatePage(int index, bool focus, int reason) {
    WUserInterfaceMgr* manager = GetUIManager();
    if (!manager) return;
    const IElement::Busy activating(element);
    const Alive alive(this);
    if (focus) {
        if (reason == Activated_ByUser) manager->FlyoutConductor().CloseAll(true);
        // The reason is cast to the criteria of the popups, so the values of both enumerations
        // have to match.
        WMFCPopupDialogVisual::CloseAll(static_cast<IPopupDialogOwner::CloseUpCriteria>(reason), m_hWnd);
        if (!alive) return;
    }
    // A control beside the views may hold input for the view that was active until now. It must write that
    // input before another view becomes active, so a drag of its value ends, and the focus is removed.
    std::optional<WithoutFocus> withoutFocus;
    const bool isActive = IsActiveHostOfCategory() && index == IndexOfPage(activeId);
    if (IsDocumentHost() && !isActive) {
        if (const HWND dragged = ::GetCapture(); dragged && !::IsChild(m_hWnd, dragged)) {
            TmsControls::DragWatch::EndDragOfValue();
            FinishTyping();
        }
        // Lives until the method returns. If the page does not take the focus, because `focus` is
        // false for example, the destructor gives it back to the control beside the views. If the
        // page has got it, the destructor leaves it there.
        if (alive && !ContainsFocus()) withoutFocus.emplace();
    }
    if (!alive) return;
    // Remembered before ToggleCollapsed changes it. A host that has just been expanded is not laid
    // out at once below, because its layout rectangle may still be that of the collapsed state.
    const bool wasCollapsed = collapsed;
    // An index past the end means the last page: with three pages, 5 becomes 2. With no pages the
    // index becomes -1, the page is null, and activeId is emptied below.
    _ICmnUI_UIItem* page = GetPage(std::min(index, ViewCount() - 1));
    WViewHostElement* host = GetHostElement();
    // Comes before the ids are set, because SetCollapsedState chooses an activeId of its own when
    // it expands the host.
    if (page && collapsed) ToggleCollapsed();
    previousActiveId = activeId;
    activeId = page ? GuidOf(*page) : Str();
    if (!focus) previousActiveId = activeId;  // so that the layout does not move the focus
    if (host) host->SetSelectedView(activeId);
    // Changing the data context and the layout can run code that destroys the page but not the
    // host, so `alive` alone would not show that the pointer is still valid.
    const auto shown = TmsUtils::GetWeak(page);
    UpdateActiveViewContext(page);
    if (!alive) return;
    if (shown && !wasCollapsed && GetSafeHwnd()) {
        Framework::WWindowMover mover;
        InvalidateCachedLayout();  // otherwise the page would be shown too late to get the focus
        LayoutInRect(GetLayoutRect(), mover);
    }
    if (!alive) return;
    if (focus && shown) SetFocusItem(page, NavigateBy_NativeFocus);
    // A view that has moved here from another frame may already have the focus, but that frame is still the
    // active window. Setting the focus again activates the frame of this host.
    if (alive && focus && ContainsFocus() && ::GetActiveWindow() != ::GetAncestor(m_hWnd, GA_ROOT))
        ::SetFocus(::GetFocus());
    if (!alive) return;
    if (ContainsFocus()) previousActiveId = activeId;  // if the ids differed, Arrange would move the focus
    // Activation without focus also takes the active look away from the tabs.
    SetActive(focus);
    manager->OnViewHostActivated(category, GetGUID().GetString(), activeId);
    if (!alive) return;
    DocumentTabSwitcher::Instance().NoteActivated(category, activeId);
    InvalidateLayout();
}

void WViewHost::SetActive(bool active) {
    if (tabStrip.IsHostActive() == active) return;
    tabStrip.SetHostActive(active);
    if (GetSafeHwnd()) Invalidate();
}

void WViewHost::UpdateActiveViewContext(_ICmnUI_UIItem* page) {
    auto* source =
        IsDocumentHost() ? Framework::FindDataSource<ActiveViewDataContextDS>(GetDataContext()) : nullptr;
    if (!source) return;
    IDataContext* context = page ? page->GetDataContext() : nullptr;
    // Only a context of the category sdiView is announced as that of the active view. Any other
    // page, or none, puts the default context back, so that the source does not keep the context
    // of the former view.
    const bool isView = context && context->HasCategory(L"sdiView");
    source->put_ActiveViewDataContext(isView ? context : source->GetDefaultDataContext());
}

void WViewHost::Deactivate() {
    SetActive(false);
    InvalidateLayout();
}

bool WViewHost::IsActiveHostOfCategory() {
    // The manager knows the one active host of each category. This is not the same as
    // tabStrip.IsHostActive(), which only controls how the tabs look.
    WUserInterfaceMgr* manager = GetUIManager();
    return manager && EqualsNoCase(manager->GetActiveHostId(category), GetGUID().GetString());
}

// Closing

bool WViewHost::CloseView(const WCmnUI_Guid& id, bool immediately, bool askView) {
    const Alive alive(this);
    // A copy, because the caller's id may belong to a page or a tab that goes away while handlers
    // run.
    const WCmnUI_Guid closed = id;
    // Writes a value that is still being typed before the view is asked, so that its handler
    // decides with current data. Without askView, the view is neither asked nor able to prevent
    // the closing.
    if (askView) FinishTyping();
    if (_ICmnUI_UIItem* page = askView && alive ? GetPage(IndexOfPage(closed)) : nullptr) {
        bool prevent = false;
        page->QueryPreventClose(prevent);
        if (prevent) return false;
    }
    // The program may have closed the view while it asked the user.
    auto* view =
        alive && element ? dynamic_cast<WView*>(element->FindElement(closed, false, false)) : nullptr;
    WUserInterfaceMgr* manager = view ? GetUIManager() : nullptr;
    // The result is false only if the view refused. A view that is unknown or already gone counts
    // as closed.
    if (!manager) return true;
    // Closing the last view may destroy this host and its data context. From here on only local
    // variables are used, and the context is held by a weak pointer.
    const auto own = TmsUtils::GetWeak(GetDataContext());
    if (immediately)
        manager->HideOrDestroyFrame(closed, view->ResolveDataContext());
    else
        manager->CloseDialog(closed, IUserInterfaceMgr::CloseAtOnce, view->ResolveDataContext());

    const TmsFrmWk::WelcomeScreenDependency& welcome = TmsFrmWk::WelcomeScreenDependencyStore();
    if (welcome.isWelcomeView && welcome.isWelcomeView(closed)) {
        if (welcome.onWelcomeViewClosed) welcome.onWelcomeViewClosed(own.Lock());
        manager->RefreshViewHosts(documentCategory);
    }
    return true;
}

// Stops at the first view that refuses, and leaves the views closed before it closed. If the
// second of three views refuses, the first is gone, the third has not been asked, and the result
// is false. If the host itself disappears meanwhile, the result is true.
bool WViewHost::CloseAllViews(bool askViews) {
    const Alive alive(this);
    // Collects the ids first, because each closed view shifts the indexes of the pages behind it.
    std::vector<WCmnUI_Guid> ids;
    for (int i = 0; i < ViewCount(); ++i)
        if (const _ICmnUI_UIItem* const page = GetPage(i)) ids.push_back(page->GetGUID());
    for (const WCmnUI_Guid& id : ids) {
        if (!CloseView(id, true, askViews)) return false;
        if (!alive) return true;
        // A busy view closes a little later. Until then it still has a page, but IsFrameOpen returns false.
        WUserInterfaceMgr* const manager = GetUIManager();
        if (GetPage(IndexOfPage(id)) && manager && manager->IsFrameOpen(id.GetString(), GetDataContext()))
            return false;  // the view has not closed after all
    }
    return true;
}

bool WViewHost::QueryCanCloseView(const WCmnUI_Guid& id) {
    if (!element || !dynamic_cast<WView*>(element->FindElement(id, false, false))) return false;
    // Stays false if there is no page to ask. A view without a handler for queryCanClose sets it
    // to true itself.
    bool canClose = false;
    if (_ICmnUI_UIItem* page = GetPage(IndexOfPage(id))) page->QueryCanClose(canClose);
    return canClose;
}

bool WViewHost::QueryCanClose() {
    for (int i = 0; i < ViewCount(); ++i) {
        bool canClose = false;
        if (_ICmnUI_UIItem* page = GetPage(i)) return page->QueryCanClose(canClose), canClose;
    }
    return false;
}

bool WViewHost::ContainsFocus() const {
    const HWND focus = ::GetFocus();
    // IsChild finds windows at any depth below the host, but not the host itself, so this is
    // compared separately.
    return m_hWnd && focus && (focus == m_hWnd || ::IsChild(m_hWnd, focus));
}

// If the closed page was active, activates the next page, or the last one if there is no next. The activated
// page gets the focus in a document host, and in any other host that had the focus.
void WViewHost::OnViewClosing(int index, const WCmnUI_Guid& id, bool hadFocus) {
    const WViewHostElement* host = GetHostElement();
    if (!host || !host->IsShown() || !GetSafeHwnd()) return;
    if (IsDocumentHost()) DocumentTabSwitcher::Instance().Remove(id);
    const auto count = static_cast<int>(host->GetChildren().size());
    // A negative index stands for the place after the last page. The count does not include the
    // closed page any more. With two children left, closing index 1 activates index 1, the page
    // that followed it; closing index 2 activates index 1, the new last page.
    if (index < 0) index = count;
    const Alive alive(this);
    if (EqualsNoCase(id, activeId) && !(count == 0 && index == 0))
        ActivatePage(index < count ? index : index - 1, hadFocus || IsDocumentHost(), Activated_ByUser);
    if (!alive || !activeId.IsEmpty()) return;
    WUserInterfaceMgr* const manager = GetUIManager();
    if (IsDocumentHost() && manager)
        manager->ActivateRecentDocument();
    else if (hadFocus)
        ReturnFocusToDocument();
}

// Gives the focus back to the document if this is a panel host. Called when the host was collapsed or its
// last page was closed.
void WViewHost::ReturnFocusToDocument() {
    if (IsDockerHost()) ReturnFocusAfterUse(GetFrameWrkMgr());
}

bool WViewHost::UpdateItems() {
    const Alive alive(this);
    const bool result = WCompositeItemBase::UpdateItems();
    // Runs after the update, because this may have changed which items are visible and so how many
    // pages there are.
    if (alive) CloseIfEmpty();
    return result;
}

void WViewHost::CloseIfEmpty() {
    WViewHostElement* host = GetHostElement();
    if (!host) return;
    // A host that still has children, but no page to show, is only hidden, so that it can appear
    // again with them. A host without children is closed and its node is removed.
    if (!host->GetChildren().empty()) {
        if (!ViewCount() && VisibleBinding().GetValue()) host->RequestHide();
        return;
    }
    auto* frame = dynamic_cast<WFrameWindow*>(host->GetFrame());
    WUserInterfaceMgr* manager = GetUIManager();
    const bool mayStay = frame && (frame->IsMainFrame() || (manager && manager->IsSDIMode()));
    // The main frame, or any frame in single-document mode, keeps its last document host even when
    // empty. The count includes this host, hence 1.
    if (IsDocumentHost() && mayStay && frame->GetViewHosts(documentCategory).size() <= 1) return;
    host->RequestClose();
    host->GetNode().Prune();
}

// The tabs

void WViewHost::RefreshForCategory(const Str& other) {
    if (other != category.GetValue()) return;
    InvalidateLayout();
    // An empty rectangle means that there is no strip to fill now. Otherwise the tabs are rebuilt
    // at once, after the strip has got its rectangle and before the active tab is set among them.
    if (stripRect.IsRectEmpty()) return;
    tabStrip.SetThingRect(stripRect);
    tabStrip.RebuildTabs(*this, !IsDocumentHost());
    if (const WViewHostElement* host = GetHostElement()) tabStrip.SetActiveTab(host->GetSelectedView());
}

void WViewHost::OnTabClicked(const Str& id) {
    // Only a click on the active tab of the active panel host collapses it or opens it again. In
    // an inactive host, the first click therefore just activates the page. A press that turned
    // into a drag, or left the tab, does not count. If the collapse button is switched off, the
    // tab does this whatever tabExpandCollapse says, because there is no button for it.
    const bool togglesCollapse = !IsDragging() && !hasMovedOffPart && IsDockerHost() &&
                                 (tabExpandCollapse || !useCollapseButton) && IsCollapseEnabled() &&
                                 EqualsNoCase(id, activeId) && IsActiveHostOfCategory();
    if (togglesCollapse) return ToggleCollapsed();
    const Alive alive(this);
    SelectPage(id);
    if (alive && !IsDocumentHost()) SetFocus();  // so that the arrow keys change the tab
}

void WViewHost::SelectPage(const Str& id) {
    const Alive alive(this);
    // An unknown id gives -1, which becomes 0, the first page. Unlike ActivatePage, this method
    // also writes the choice to the activePage binding, so it is meant for choices of the user.
    ActivatePage(std::max(0, IndexOfPage(id)), true, Activated_ByUser);
    if (alive && activePage.IsEstablished()) activePage.WriteState(GetPersistentPageId(id));
}

void WViewHost::ActivateTab(int position) {
    // Positions do not count the welcome tab. If there is one, position 0 is tab 1.
    const WTabStripTab* tab = tabStrip.GetTab(position + (tabStrip.HasWelcomeTab() ? 1 : 0));
    // Passes a copy of the id, because activating a page may rebuild the tabs and destroy the one
    // it came from.
    if (tab && IndexOfPage(tab->GetId()) >= 0) SelectPage(Str(tab->GetId()));  // the New tab has no page
}

void WViewHost::ActivateNeighbor(int step) {
    int count = 0, active = 0;
    for (; const WTabStripTab* const tab = tabStrip.GetTab(count); ++count)
        if (tab->GetId() == activeId) active = count;
    // Adding the count keeps the sum from becoming negative: from tab 0 of 3, a step of -1 gives
    // (0 - 1 + 3) % 3 = 2, the last tab. Callers check first that there is a tab, because a count
    // of 0 would divide by zero.
    ActivateTab((active + step + count) % count);
}

void WViewHost::OnNewTab() {
    if (!onAddButton.IsEstablished()) return;
    CRect button = tabStrip.GetPartRect(WTabStripMixin::NewTabId);
    ClientToScreen(&button);
    onAddButton.FireAs<void(WCmnUI_Guid, CPoint)>(WCmnUI_Guid(GetGUID()), button.TopLeft());
}

void WViewHost::OnWelcomeTab() {
    if (onWelcomeButton.IsEstablished()) onWelcomeButton.FireAs<void(WCmnUI_Guid)>(WCmnUI_Guid(GetGUID()));
}

void WViewHost::ToggleViewMenu(const WCmnUI_Guid& id) {
    ViewHostDS* source = ViewHostDS::Find(GetDataContext());
    if (!source) return;
    // Indexed by the side of the tabs: left, top, right, bottom. The menu opens away from the
    // strip, for example to the right of tabs at the left.
    static constexpr IPopupDialogOwner::LaunchDirection directions[] = {
        IPopupDialogOwner::RightAtTop, IPopupDialogOwner::BelowAtLeft, IPopupDialogOwner::LeftAtTop,
        IPopupDialogOwner::AboveAtLeft};
    CRect part = tabStrip.GetPartRect(id);
    ClientToScreen(&part);
    IVisual* frame = element && element->GetFrame() ? element->GetFrame()->GetVisual() : nullptr;
    source->ShowAddRemovePopup(id, GetGUID().GetString(),
                               frame ? frame->GetNativeHandle() : Framework::PEHandle(), part,
                               directions[tabSide]);
}

// Collapsing

void WViewHost::ToggleCollapsed() {
    // The dock host may run code that destroys this host, hence the check. The last test asks
    // whether the focused window is an ancestor of this host, which is the reverse of
    // ContainsFocus.
    const Alive alive(this);
    if (WDockHost* host = GetDockHost())
        host->SetViewHostCollapsed(this, *system, !collapsed);
    else
        SetCollapsedState(!collapsed);
    // The click that collapsed this host may have focused the floating frame around it. Then the focus goes
    // back to the document.
    if (alive && collapsed && ::IsChild(::GetFocus(), m_hWnd)) ReturnFocusToDocument();
}

void WViewHost::UpdateFrameSizing() {
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    if (!frame || frame->GetWindowKind() != WFrameWindow::ToolWindow) return;
    AnchorFrame();
    // Collapsing changes one dimension only: the width of a transposed host, or the height of any
    // other. The other dimension of the frame is left as it is.
    if (IsTransposed())
        frame->SetWidthUserSized(collapsed);
    else
        frame->SetHeightUserSized(collapsed);
}

void WViewHost::SetCollapsedState(bool collapse) {
    if (collapse == collapsed) return;
    collapsed = collapse;
    WViewHostElement* host = GetHostElement();
    if (host) host->SetUserCollapsed(collapse);
    // Collapsing adjusts the frame at once. Expanding only notes that this is still to be done.
    needsFrameSizing = !collapse;
    if (collapse) UpdateFrameSizing();

    // A collapsed host has no active page. The element still keeps its selected view, and
    // expanding takes activeId from there, or else from the first child.
    if (collapse || !activeId.IsEmpty()) {
        activeId = Str();
    } else if (host) {
        activeId = host->GetSelectedView();
        if (activeId.IsEmpty() && !host->GetChildren().empty()) {
            activeId = host->GetChildren().front()->GetId();
            host->SetSelectedView(activeId);
        }
    }
    previousActiveId = activeId;  // so that the layout does not move the focus
    if (WUserInterfaceMgr* manager = collapse ? nullptr : GetUIManager()) manager->ResetCollapseDockers();
    InvalidateLayout();
    if (collapse && ContainsFocus()) ReturnFocusToDocument();
}

// As an item

void WViewHost::ShowItem(int show, Framework::IWindowMover& mover) {
    // Hiding is passed on in any case. Showing is refused while an established visible binding is
    // false, so that a layout cannot bring back a host the program has hidden.
    if (!show || !VisibleBinding().IsEstablished() || VisibleBinding().GetValue())
        WCompositeItemBase::ShowItem(show, mover);
}

int WViewHost::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    MSG message;
    message.hwnd = GetSafeHwnd();
    message.message = WM_KEYDOWN;
    message.wParam = key;
    // Rebuilds the lParam of the key message: the repeat count in the low 16 bits, the flags in
    // the high ones. A repeat of 1 with flags 0x4B gives 0x004B0001. The mixins then treat the key
    // as if it came from the message loop.
    message.lParam = static_cast<LPARAM>(repeat | static_cast<unsigned long>(flags) << 16);
    return mixins.PreTranslateMessage(&message);
}

std::shared_ptr<Framework::DropData> WViewHost::MakeDropData(const TmsClip::DataPtr& data,
                                                             unsigned long flags) {
    return std::make_shared<Framework::DropData>(data, element ? element->GetNode() : WXmlNode(), Str(),
                                                 static_cast<uint32_t>(flags));
}

unsigned long WViewHost::_GetDropEffect(CWnd*, TmsClip::DataPtr data, unsigned long keyState, CPoint point) {
    // Over a tab the program is not asked, and nothing can be dropped there.
    if (tabStrip.TabIndexAt(point) >= 0 || !onDragOver.IsEstablished()) return DROPEFFECT_NONE;
    const auto record =
        std::make_shared<Framework::DropData>(data, WXmlNode(), Str(), static_cast<uint32_t>(keyState));
    // The handler receives the same shared record and writes its answer into it. This works only
    // because the value is written at once, before `effect` is read.
    onDragOver.WriteAtOnce(record);
    return record->effect;
}

int WViewHost::DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint) {
    if (!onDrop.IsEstablished()) return 0;
    const auto record = MakeDropData(data, 0);
    record->effect = static_cast<uint32_t>(effect);
    onDrop.WriteAtOnce(record);
    return 1;
}

// Messages

BOOL WViewHost::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN) {
        const WPARAM key = message->wParam;
        const bool isZoom = key == VK_ADD || key == VK_SUBTRACT || key == VK_OEM_PLUS || key == VK_OEM_MINUS;
        const bool withControl = IsDown(VK_CONTROL);
        // Ctrl with plus or minus ends here, before a control in a page can see it.
        if (isZoom && withControl) return TRUE;
        // Ctrl+PageUp and Ctrl+PageDown change the page from anywhere inside the host, but not in
        // document hosts. The test for tab 0 also guarantees ActivateNeighbor a count above zero.
        if (withControl && (key == VK_PRIOR || key == VK_NEXT) && !IsDocumentHost() && tabStrip.GetTab(0)) {
            const Alive alive(this);
            ActivateNeighbor(key == VK_PRIOR ? -1 : 1);
            _ICmnUI_UIItem* const page = alive ? GetPage(IndexOfPage(activeId)) : nullptr;
            // If the focus is on the page itself, moves it to the first control of the page.
            if (page && GetWindowOf(*page) == ::GetFocus()) page->OnItemNavigateIn(NavigateBy_Next);
            return TRUE;
        }
        // The codes of the left, up, right and down keys follow one another, so the range covers
        // exactly these four. They change the tab only while the host itself has the focus; inside
        // a page they belong to its controls.
        if (GetFocus() == this && key >= VK_LEFT && key <= VK_DOWN && tabStrip.GetTab(1)) {
            const Alive alive(this);
            ActivateNeighbor(key == VK_LEFT || key == VK_UP ? -1 : 1);
            // ActivatePage has moved the focus into the page. It returns to the tabs, so that the
            // next arrow key works as well.
            if (alive) SetFocus();
            return TRUE;
        }
        if (inPlaceActive && key == VK_RETURN && IsDocumentHost()) return TRUE;
    }
    // The focus can enter by a click into a page, without ActivatePage. Then the host becomes the
    // active one here, with the page it already shows. Focus changes within the active host skip
    // this.
    if (message->message == WM_SETFOCUS && !IsActiveHostOfCategory()) {
        const Alive alive(this);
        UpdateActiveViewContext(GetPage(IndexOfPage(activeId)));
        if (!alive) return FALSE;
        SetActive(true);
        if (WUserInterfaceMgr* manager = GetUIManager())
            manager->OnViewHostActivated(category, GetGUID().GetString(), activeId);
        DocumentTabSwitcher::Instance().NoteActivated(category, activeId);
        InvalidateLayout();
    }
    return WCompositeItemBase::PreTranslateMessage(message);
}

LRESULT WViewHost::OnLButtonDown(WPARAM, LPARAM lParam) {
    const CPoint point(lParam);
    const WTabStripTab* tab = tabStrip.GetTab(tabStrip.TabIndexAt(point));
    // Reset at each press, so that OnTabClicked judges only the movement since this one. Special
    // tabs stand for no view, so no drag begins on them.
    hasMovedOffPart = false;
    if (!tab || !tab->IsSpecial()) ArmDrag(point, true);
    return 0;
}

bool WViewHost::IsOnButton(CPoint point) {
    return collapseButton.GetThingRect().PtInRect(point) || closeButton.GetThingRect().PtInRect(point);
}

bool WViewHost::TakesFocusAt(CPoint point, bool isTyping) {
    CPoint inside = point;
    ScreenToClient(&inside);
    // The base class gets the original point, in screen coordinates. A click on the collapse or
    // close button leaves the focus where it is.
    return !IsOnButton(inside) && WCompositeItemBase::TakesFocusAt(point, isTyping);
}

LRESULT WViewHost::OnNcHitTest(CPoint point) {
    CPoint inside = point;
    ScreenToClient(&inside);
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    const bool isOnTitle = titleRect.PtInRect(inside) && !IsOnButton(inside);
    // The title of the only host in a floating frame moves the frame, not the host.
    const bool movesFrame =
        isOnTitle && frame && frame->IsSubFrame() && frame->GetViewHosts(Str()).size() == 1;
    // HTTRANSPARENT lets Windows offer the point to the window below, here the floating frame,
    // which can then be dragged. With two or more hosts in the frame, the title stays with its
    // host and drags only that.
    return movesFrame ? static_cast<LRESULT>(HTTRANSPARENT) : WCompositeItemBase::OnNcHitTest(point);
}

const AFX_MSGMAP* WViewHost::GetMessageMap() const {
    static const AFX_MSGMAP map(
        WCompositeItemBase::GetMessageMap(),
        {
            On<WM_LBUTTONDOWN, &WViewHost::OnLButtonDown>(),
            On<WM_LBUTTONDBLCLK, &WViewHost::OnLButtonDown>(),  // the second press may begin a drag
            On<WM_NCHITTEST, &WViewHost::OnNcHitTest>(),
        });
    return &map;
}
