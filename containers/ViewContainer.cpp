#include "containers/ViewContainer.h"

#include "binding/ControlProp.h"
#include "containers/ViewHost.h"
#include "core/AppFramework.h"
#include "core/DpiScale.h"
#include "frames/FrameWindow.h"
#include "frames/View.h"
#include "items/ElementFactory.h"
#include "items/Exception.h"
#include "items/OwnActions.h"
#include "platform/utils/typing.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WViewContainer>> viewTemplate_factoryfactory(L"viewTemplate");

WViewContainer::WViewContainer(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      titleBarCaption(TmsUtils::MakeDelegate<&WViewContainer::OnTitleBarCaptionChanged>(this)),
      focusItemGuid(TmsUtils::MakeDelegate<&WViewContainer::OnFocusItemChanged>(this)) {}

WViewContainer::~WViewContainer() = default;

static const OwnActions viewTemplate_ownActions{L"@onClose", L"@onKillFocus", L"@onSetFocus", L"@viewHost"};

BindingMap WViewContainer::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"viewHost", &WViewContainer::viewHost),
        Prop(L"titleBarCaption", &WViewContainer::titleBarCaption),
        Prop(L"automationObject", &WViewContainer::automationObject),
        Prop(L"focusItem", &WViewContainer::focusItemGuid),
        Prop(L"docModified", &WViewContainer::docModified),
        Prop(L"docFilePath", &WViewContainer::docFilePath),
        Event<void()>(L"onClose", &WViewContainer::onClose),
        Event<void()>(L"onSetFocus", &WViewContainer::onSetFocus),
        Event<void()>(L"onKillFocus", &WViewContainer::onKillFocus),
        Event<void()>(L"onMinimize", &WViewContainer::onMinimize),
        Event<void(bool&)>(L"queryPreventClose", &WViewContainer::queryPreventClose),
        Event<void(bool&)>(L"queryCanClose", &WViewContainer::queryCanClose),
    };
    return map;
}

// The window

bool WViewContainer::CreateItem(CWnd* parent, IVisual* parentVisual) {
    view = dynamic_cast<WView*>(element);
    if (!WCompositeItem::CreateItem(parent, parentVisual)) return false;
    if (auto* container = dynamic_cast<WContainer*>(element))
        container->SetCollapsed(!view || view->IsInitiallyCollapsed());
    SetHost(dynamic_cast<WViewHost*>(GetParent()));
    return true;
}

void WViewContainer::GetWindowClassName(Str& name) {
    name = Str::Format(L"%s-%s", GetViewCategory(),
                       view ? view->GetNode().Attribute(L"@guid").GetString() : Str());
}

void WViewContainer::SetHost(WViewHost* newHost) {
    host = TmsUtils::GetWeak(newHost);
    if (viewHost.IsEstablished())
        viewHost.WriteState(newHost ? WCmnUI_Guid(newHost->GetGUID()) : WCmnUI_Guid());
}

void WViewContainer::FireIfBound(IEventBinding& event) {
    if (event.IsEstablished()) event.Fire();
}

bool WViewContainer::IsBound(const IEventBinding& event) {
    return event.IsEstablished() && event.GetEventBind()->IsBound();
}
bool WViewContainer::HasLifecycleHandlers() const { return IsBound(onClose) || IsBound(onKillFocus); }

// The view closes even if an event handler fails.
void WViewContainer::DestroyItem() {
    const Alive alive(this);
    isFocusInside = true;  // so that onKillFocus is fired in any case
    OnFocusLeft();
    if (alive) Guarded([this] { OnItemKillFocus(); });
    if (alive) FireIfBound(onClose);
    if (alive) WCompositeItem::DestroyItem();
}

// IViewContainer

Str WViewContainer::GetViewCategory() const { return view ? view->GetCategory() : Str(); }
Str WViewContainer::GetTemplateGuid() {
    return view ? view->GetNode().Attribute(L"@guid").GetString() : Str();
}
Str WViewContainer::GetCaption() { return view ? view->GetCaption() : Str(); }

IDispatch* WViewContainer::GetAutomationObject() {
    TmsUtils::comlike_ptr<IDispatch> object = automationObject.GetValue();
    return object.Detach();
}

void WViewContainer::Minimize() { FireIfBound(onMinimize); }
void WViewContainer::Close() {
    if (WViewHost* above = host.Lock()) above->CloseView(GetGUID(), true, true);
}
Framework::Internal::IViewHost* WViewContainer::GetViewHost() { return host.Lock(); }

std::optional<int> WViewContainer::GetIndexInHost() {
    WViewHost* const above = host.Lock();
    for (int i = 0; above && i < above->ViewCount(); ++i)
        if (above->GetViewContainerAt(i) == static_cast<IViewContainer*>(this)) return i;
    return {};
}

// IDockItem

void WViewContainer::GetCategory(Str& category) { category = GetViewCategory(); }

Framework::IDockSource* WViewContainer::GetDockSource() {
    auto* above =
        view && view->GetParent() ? dynamic_cast<WContainer*>(view->GetParent()->GetElement()) : nullptr;
    return above ? dynamic_cast<Framework::IDockSource*>(above->GetCompositeItem()) : nullptr;
}

bool WViewContainer::CanDockAt(DockPosition position) { return CanViewDockAt(GetViewCategory(), position); }

// In single-document mode, documents cannot float: each has a frame of its own already.
bool WViewContainer::CanViewDockAt(const Str& category, DockPosition position) {
    const bool isDocument = category == L"view+document";
    return position == DockPosition_Float ? !isDocument || !WCmnUI_AppFramework::IsSingleDocumentMode()
                                          : isDocument == (position == DockPosition_Fill);
}

bool WViewContainer::MatchesCategory(const Str& category) {
    if (category.IsEmpty()) return GetViewCategory() != L"view+document";
    return EqualsNoCase(category.BeginsWith(L"host+") ? category.Mid(5) : category, GetViewCategory());
}

bool WViewContainer::PrefersFill() { return GetViewCategory() != L"view+docker"; }

void WViewContainer::SetDockPosition(DockPosition position) {
    if (view) view->SetDock(position);
}

void WViewContainer::SetDockTarget(Framework::IDockTarget* target) {
    SetHost(dynamic_cast<WViewHost*>(target));
    InvalidateLayoutMetrics();
}

void WViewContainer::GetScreenRect(CRect& rect) {
    WCompositeItem::GetScreenRect(rect);
    WViewHost* const above = host.Lock();
    if (!rect.IsRectEmpty() || !above) return;
    const CPoint corner = rect.TopLeft();
    rect = above->GetPageRect();
    rect.OffsetRect(corner);
}

void WViewContainer::GetLayoutProperties(LayoutProperties& properties) {
    properties = GetLayoutProperties(CMNUI_DOCK_NONE);
}

// Layout and look

CRect WViewContainer::GetContentEdge() {
    WViewHost* const above = host.Lock();
    if (!above || above->GetCategory() != L"view+tab" || above->UsesExternalTabHost()) return {};
    const auto styles = above->GetTabStyles();
    return styles.empty() ? CRect() : ScaleEdgeThicknessByDpi(styles.front().pageEdge, GetMetrics());
}

// While the view is collapsed, for example behind another page, its items are ignored, because they may not
// have been created yet. Otherwise a host whose pages have never been shown would count as empty, and stay
// hidden.
int WViewContainer::IsItemVisible() const {
    return view && view->IsCollapsed() ? WCmnUI_UIItem_Wnd::IsItemVisible() : WCompositeItem::IsItemVisible();
}

LayoutProperties WViewContainer::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    const bool isCollapsed = view && view->IsCollapsed();
    if (isCollapsed && HasShownSize()) return shownSize;
    LayoutProperties result = WCompositeItem::CalculateLayoutProperties(dock);
    const CRect edge = GetContentEdge();
    result.Inflate({edge.left + edge.right, edge.top + edge.bottom});
    // A page fills its host, however little room its items need.
    if (!result.IsEmpty()) {
        result.StretchHorizontally();
        result.StretchVertically();
    }
    WViewHost* const above = host.Lock();
    if (!isCollapsed && above && above->GetCategory() == L"view+tab") {
        shownSize = result;
        shownDpi = GetLayoutMetrics().DpiX();
    }
    return result;
}

int WViewContainer::GetHeightForSpecificWidth(int width, bool minimum) {
    const CRect edge = GetContentEdge();
    return edge.top + edge.bottom +
           WCompositeItem::GetHeightForSpecificWidth(width - edge.left - edge.right, minimum);
}

void WViewContainer::ArrangeItems(CRect rect, Framework::IWindowMover& mover) {
    const CRect edge = GetContentEdge();
    rect.DeflateRect(edge.left, edge.top, edge.right, edge.bottom);
    WCompositeItem::ArrangeItems(rect, mover);
}

void WViewContainer::PaintBackground(const Framework::DCXCDC& dc) {
    WViewHost* const above = host.Lock();
    auto* hostElement = above ? dynamic_cast<WContainer*>(above->GetElement()) : nullptr;
    if (!hostElement) return;
    if (hostElement->GetRole() != WContainer::Role_TabbedPropertySheet)
        return WCompositeItem::PaintBackground(dc);
    Glazier::WGlazier painter(GetMetrics());
    CRect client;
    GetClientRect(&client);
    COLORREF around = 0, own = 0;
    (GetItemContainer() ? GetItemContainer() : static_cast<_ICmnUI_UIItemContainer*>(above))
        ->GetBackgroundColor(around);
    GetBackgroundColor(own);
    painter.FillSolidRect(dc, client, Framework::Theme::ARGB::FromColorRef(around));
    painter.DrawGroupBox(dc, client, Glazier::Schemes().Style(Glazier::Style_GroupBox),
                         Framework::Theme::ARGB::FromColorRef(own), {});
}

// Changed values

void WViewContainer::OnTitleBarCaptionChanged() {
    auto* frame = view ? dynamic_cast<WFrameWindow*>(view->GetFrame()) : nullptr;
    if (frame) frame->SetTitle(Str());
}

void WViewContainer::OnFocusItemChanged() {
    if (focusItemGuid->IsEmpty() || !view) return;
    if (IElement* found = view->FindElement(focusItemGuid->GetString(), false, false)) found->Focus();
}

void WViewContainer::UpdateAvailableForCaption() {
    const Str& caption = CaptionBinding().GetValue();
    // A source may announce the title that is already shown. The host is not repainted then, because this
    // would also repaint the large view in it.
    const bool isShown = caption != L"useCaption" && caption == GlobalItemProps().GetCaption();
    if (CWnd* above = GetSafeHwnd() && !isShown ? GetParent() : nullptr) above->Invalidate();
    if (caption != L"useCaption") GlobalItemProps().SetCaption(caption);
    if (view) view->LoadCaption();
}

void WViewContainer::UpdateAvailableForImageList() {
    if (view && view->ShowsInTaskbar()) view->RegisterTaskbarTab(true);
}

// Focus and closing

// While the focus is in this view, Alt and the access key of a label focus the labeled field. Toolbar buttons
// are ignored here, so that Alt and their letters can still open menus of the menu bar.
BOOL WViewContainer::PreTranslateMessage(MSG* message) {
    if (message->message == WM_SYSKEYDOWN && HandleMnemonicKey(message, true)) return TRUE;
    return WCompositeItem::PreTranslateMessage(message);
}

// Checks after each step whether the view still exists, because a handler of the program may have closed it.
int WViewContainer::OnItemSetFocus() {
    const Alive alive(this);
    isGettingFocus = true;
    FocusLastControl();
    if (!alive) return 1;
    WCompositeItem::OnItemSetFocus();
    if (!alive) return 1;
    isGettingFocus = false;
    OnFocusEntered();
    return 1;
}

// Returns the focus to the control in this view that had it last, unless the focus is already inside the
// view.
void WViewContainer::FocusLastControl() {
    const bool canFocus = m_hWnd && ::IsChild(m_hWnd, lastFocus) && ::IsWindowVisible(lastFocus);
    if (canFocus && !::IsChild(m_hWnd, ::GetFocus())) ::SetFocus(lastFocus);
}

// Fires onSetFocus when the focus enters the view, for example by a click on a control. But while
// OnItemSetFocus moves the focus, the event has to wait, because its handler may move the focus elsewhere.
// OnItemSetFocus fires the event afterwards.
bool WViewContainer::OnFocusArriving(MSG* message) {
    const Alive alive(this);
    const bool isTaken = WCompositeItem::OnFocusArriving(message);
    if (alive && message->hwnd != m_hWnd && !isGettingFocus) OnFocusEntered();
    return isTaken;
}

bool WViewContainer::OnFocusLeaving(MSG* message) {
    if (message->hwnd != m_hWnd) lastFocus = message->hwnd;
    return WCompositeItem::OnFocusLeaving(message);
}

// Fires onSetFocus if the focus was outside the view. Also makes the view the focus item of its host.
// Otherwise the host would not notify the view when the focus leaves.
void WViewContainer::OnFocusEntered() {
    const Alive alive(this);
    _ICmnUI_UIItemContainer* const above = GetItemContainer();
    isLosingFocus = false;
    if (above && above->GetFocusItem() != this) above->SetFocusItem(this, NavigateBy_Silent);
    if (alive && !std::exchange(isFocusInside, true)) FireIfBound(onSetFocus);
}

void WViewContainer::OnFocusLeft() {
    if (std::exchange(isFocusInside, false)) FireIfBound(onKillFocus);
}

int WViewContainer::OnItemKillFocus() {
    const Alive alive(this);
    isLosingFocus = true;
    AfterFinishTyping(m_hWnd, [self = TmsUtils::GetWeak(this)] {
        WViewContainer* const left = self.Lock();
        if (left && left->isLosingFocus) left->OnFocusLeft();
    });
    return alive ? WCompositeItem::OnItemKillFocus() : 1;
}

void WViewContainer::FireQuery(IEventBinding& event, bool& answer) {
    if (event.IsEstablished()) event.FireAs<void(bool&)>(answer);
}
void WViewContainer::QueryPreventClose(bool& prevent) { FireQuery(queryPreventClose, prevent); }
void WViewContainer::QueryCanClose(bool& canClose) {
    if (!IsBound(queryCanClose)) canClose = true;  // without a handler, nothing prevents closing
    FireQuery(queryCanClose, canClose);
}

unsigned long WViewContainer::_GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                             CPoint point) {
    WViewHost* const above = host.Lock();
    if (!above) return 0;
    if (window) window->MapWindowPoints(above, &point, 1);
    return above->_GetDropEffect(above, data, keyState, point);
}
int WViewContainer::DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) {
    WViewHost* const above = host.Lock();
    return above ? above->DragEnd(data, effect, point) : 0;
}
