/*
 * Runs a frame window from loading its saved placement to showing, updating, titling and hiding
 * it, and arranges the docked views inside. Initialize() reads the state, Show() creates the
 * visual, OnVisualShown() brings up the content and fires onShow, and Hide() takes visual and
 * content down again. Methods that call out mark the frame with a Busy object, so that
 * ElementRegister delays closing it until they have returned. The active view id feeds the title
 * and is restored after views were moved. A change of workspace goes through ReadNextLayout(),
 * DeleteFormerLayout() and BuildNextLayout(), which share one WKeptContent.
 */
#include "frames/FrameWindow.h"

#include <algorithm>
#include <span>

#include "binding/BindingTracker.h"
#include "binding/CreateBind.h"
#include "binding/EventBind.h"
#include "binding/ReadBind.h"
#include "containers/DockHost.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWrkMgr.h"
#include "core/PrefObject.h"
#include "frames/DockHostElement.h"
#include "frames/FrameVisual.h"
#include "frames/KeptContent.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/View.h"
#include "frames/ViewHostElement.h"
#include "items/KnownGuids.h"
#include "items/WindowMover.h"
#include "platform/mfc/handling.h"
#include "platform/resources.h"
#include "platform/tmsctl/application.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::IDockHost;
using Framework::Internal::IViewHost;

constexpr const wchar_t* placeName = L"@place";

// Upper limits for the number of columns or rows that Tile() makes. Tile() raises values below 1
// to 1, because it divides by the resulting count.
CAppPrefObject<int> tileLimitHorz(L"Framework", L"TileLimitHorz", 3);
CAppPrefObject<int> tileLimitVert(L"Framework", L"TileLimitVert", 3);

// Returns null for an element that is not a container, so callers can pass the result straight to
// a dynamic_cast.
ICompositeItem* WindowOf(IElement* element) {
    auto* container = AsContainer(element);
    return container ? container->GetCompositeItem() : nullptr;
}

// Returns the caption of the panel that was used last, or else of the first selected panel.
Str FindPanelCaption(WFrameWindow& frame) {
    const Str& active = frame.GetActiveViewId();
    IElement* panel = active.IsEmpty() ? nullptr : frame.FindElement(active, false, true);
    // Once a panel is known, the visitor returns false, which ends the walk. If the active panel
    // was found above, the walk therefore ends at its first element.
    frame.Walk([&](IElement* element) {
        auto* const host = panel ? nullptr : dynamic_cast<WViewHostElement*>(element);
        if (host && !host->GetSelectedView().IsEmpty())
            panel = host->FindElement(host->GetSelectedView(), false, false);
        return !panel;
    });
    return panel ? StripMenuText(panel->GetCaption()) : Str();
}

// Finds the layout's dock host for documents. If the program hides a container around it, its window may not
// exist yet, and is created. The same applies to hosts that accept not only documents, but these hosts are
// not returned.
WDockHost* FindDocumentArea(WContainer& layout) {
    const Str documents = L"host+view+document";
    if (!layout.FindDocumentDockHost())
        layout.Walk([&](IElement* element) {
            if (!dynamic_cast<WDockHostElement*>(element)) return true;
            const Str accepted = element->Attribute(L"@categories").GetString();
            if (!element->GetVisual() && accepted.Contains(documents.c_str())) element->Show();
            return accepted != documents;
        });
    // Asks again instead of keeping the first answer, because the walk may just have created the
    // window of this host.
    return dynamic_cast<WDockHost*>(layout.FindDocumentDockHost());
}

}  // namespace

// Any of these four child elements can be the root of the content, so a frame may consist of just
// a toolbar or a menu.
WXmlNode WFrameWindow::ContentNode(const WXmlNode& node) {
    return node.GetNode(L"*[self::container or self::toolbar or self::menu or self::touchbar]");
}

WFrameWindow::WFrameWindow(IParent* parent, const WXmlNode& frameNode, IDataContext* context,
                           FrameHolder holder)
    : IElement(parent, frameNode, context), content(this, ContentNode(frameNode)), holder(std::move(holder)) {
    SetId(Attribute(L"@guid").GetString());
    userVisible = Attribute(L"@userVisibility").GetBool(true);
    if (const Str text = Attribute(L"@visible").GetString(); !text.IsEmpty())
        visibleBind = Framework::TryCreateDataBind<int>(ResolveDataContext(), text);
}

WFrameWindow::~WFrameWindow() {
    // Must come before ClearChildren(), since hiding works on the content's children and may fire
    // onHide. The call names its class because parts of derived classes are already destroyed
    // here.
    WFrameWindow::Hide();
    initialized = false;
    content.ClearChildren();
}

bool WFrameWindow::Initialize() {
    // A repeated call saves the current state and hides the frame first, so that LoadPlacement()
    // below reads what the user last had and the content starts from a hidden frame.
    if (initialized) SaveAndHide();
    initialized = true;
    Register();
    LoadPlacement();
    return content.Initialize();
}

void WFrameWindow::SaveAndHide() {
    // Saves first, while the visual still exists; Hide() destroys it.
    SaveUserState();
    Hide();
    initialized = false;
}

void WFrameWindow::LoadPlacement() {
    WXmlCompositeNode* state = FindStateNode();
    if (!state || !state->Validate()) return;
    const WXmlNode placement = state->GetNode(L"placement");
    maximized = placement.Attribute(L"@maximized").GetBool();
    const CRect rect = placement.Attribute(L"@rectInitial").GetRect();
    // A stored rectangle wins: the factory size is read only if the rectangle is zero. The
    // maximized flag is taken over in both cases.
    if (!IsRectZero(rect)) {
        initialRect = rect;
        return;
    }
    const CSize size = placement.Attribute(L"@factorySize").GetSize();
    // Both sides must be at least 1. A stored size of 0 x 300, for instance, leaves the present
    // factory size as it is.
    if (size.cx >= 1 && size.cy >= 1) factorySize = size;
}

std::optional<Glazier::RememberedPlace> WFrameWindow::ReadPlace() {
    WXmlCompositeNode* const state = FindStateNode();
    // A missing state node is treated like an empty attribute: FromText() gets an empty text and
    // decides what that means.
    return Glazier::RememberedPlace::FromText(
        state ? state->GetNode(L"placement").Attribute(placeName).GetString() : Str());
}

void WFrameWindow::WritePlace(const Glazier::RememberedPlace& place) {
    WXmlCompositeNode* const state = FindStateNode();
    // Without a state node, or if no writable node can be made for it, the place is silently not
    // saved.
    if (!state || !state->CreateReadWriteNode(true)) return;
    state->GetReadWriteNode()
        .EnsureDescendantExists(L"placement")
        .Attribute(placeName)
        .SetString(place.ToText());
}

bool WFrameWindow::Show() {
    if (visual) return true;
    // Code that runs while the frame opens may ask to close it. The mark makes such a request wait
    // until this method has returned.
    const Busy opening(this);
    if (!MarkShown()) return false;
    // The frame joins the open frames before its visual exists. Each later failure must therefore
    // go through Hide(), which takes it off the list again.
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->AddOpenFrame(this);
    visual = CreateVisual();
    if (visual) userVisible = true;
    if (visual && visual->Create()) {
        SetTitle(Str());
        return true;
    }
    Hide();
    return false;
}

void WFrameWindow::OnVisualShown() {
    // The order matters to the onShow handler: it runs last and so finds the content shown and
    // updated.
    content.Show();
    Update();
    FireEvent(L"onShow", true);
}

void WFrameWindow::Hide() {
    const Busy hiding(this, Busy::Closing);
    // Stands before the check of the visual, so that a frame whose visual could not be created
    // also leaves the list of open frames.
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->RemoveOpenFrame(this);
    if (!visual) return;
    MarkHidden();
    content.Hide();
    // Checks the visual again, since hiding the content may have run code that hid this frame
    // already. The member is cleared before Destroy(), so a nested Hide() finds no visual and does
    // not destroy it twice.
    if (visual) std::exchange(visual, nullptr)->Destroy();
    FireEvent(L"onHide", false);
}

bool WFrameWindow::Update() {
    // If a modal loop has to end first, the requests stay unconsumed for a later update, and this
    // pass updates neither the content nor the visual.
    if (HasRequests() && EndModalLoop()) return true;
    const bool stays = ConsumeRequests();
    const Busy updating(this, Busy::Updating);
    content.Update();
    if (visual) visual->Update();
    return stays;
}

bool WFrameWindow::PostponeClosing(UINT message, WPARAM wParam) {
    // False tells the caller to go on closing now. True means that the frame is at work and that
    // the message will be sent again once the work is done.
    if (!IsAtWork(true)) return false;
    // One message is enough: further attempts while one is waiting are swallowed, so the frame
    // does not get a series of close messages afterwards.
    if (std::exchange(isClosingPostponed, true)) return true;
    SendAfterWork(message, wParam);
    // Wakes the message loop. Otherwise a frame that is closed during its update might stay open until the
    // user moves the mouse.
    TmsCtl::UIUpdate::MarkPending();
    return true;
}

void WFrameWindow::SendAfterWork(UINT message, WPARAM wParam) {
    // Holds only a weak pointer, because the frame may be deleted before the callback runs. In
    // that case the message is dropped.
    AfxCallAfterMessage([self = TmsUtils::GetWeak<IElement>(this), message, wParam] {
        auto* const living = static_cast<WFrameWindow*>(self.Lock());
        if (!living) return;
        // In an inner message loop, this does not count the outer message. Otherwise a menu would stay open
        // while one of its commands asks a question.
        if (living->IsAtWork(true)) return living->SendAfterWork(message, wParam);
        // Cleared before sending, not after: the message may lead to PostponeClosing() again,
        // which must then be able to schedule a new attempt. The frame may also be gone when
        // SendMessageW() returns.
        living->isClosingPostponed = false;
        ::SendMessageW(living->GetNativeHandle().GetWindow(), message, wParam, 0);
    });
}

IElement* WFrameWindow::FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) {
    // The frame itself comes before its content, so if both have the same id, the frame is found,
    // provided that it meets the two conditions.
    if (IElement* self = IElement::FindElement(id, mustBeVisible, mustHaveVisual)) return self;
    return content.FindElement(id, mustBeVisible, mustHaveVisual);
}

bool WFrameWindow::Walk(Visitor visitor) {
    // False is returned only if the visitor refuses the frame itself. A stop inside the content is
    // not reported: the result of content.Walk() is dropped and the method returns true.
    if (!visitor(this)) return false;
    content.Walk(visitor);
    return true;
}

WXmlNode WFrameWindow::Save(const WXmlNode& parentNode) {
    // A hidden frame without children leaves no node behind; the caller gets an empty one.
    if (!visual && content.GetChildren().empty()) return {};
    const WXmlNode saved = parentNode.CreateChild(node.GetName());
    saved.Attribute(L"@guid").SetString(IElement::GetId());
    saved.CopyAttributeFrom(node, L"@category");
    // A hidden frame is also saved as visible if one of its children is to be shown at the next
    // start, since the child could not appear without its frame.
    saved.Attribute(L"@userVisibility").SetBool(visual || content.HasChildShownAtNextStart());
    content.Save(saved);
    return saved;
}

void WFrameWindow::InvalidateContentLayout(CSize) { content.InvalidateLayout(); }

Framework::PEHandle WFrameWindow::GetNativeHandle() {
    return visual ? visual->GetNativeHandle() : Framework::PEHandle();
}

void WFrameWindow::ConstrainSizingRect(unsigned edge, RECT* rect) {
    // The cast yields null for a hidden frame and for a visual of another kind. The rectangle then
    // stays unchanged.
    if (auto* frame = dynamic_cast<IFrameVisual*>(visual)) frame->ConstrainSizingRect(edge, rect);
}

void WFrameWindow::InflateFrame(const CRect& insets) {
    auto* frame = dynamic_cast<IFrameVisual*>(visual);
    if (frame && IsResizable()) frame->InflateSavedRect(insets);
}

// Titles

void WFrameWindow::SetTitle(const Str& docTitle) {
    // The title is the first of these that is not empty: the frame's own caption, the panel
    // caption for a tool window, the application name for the main frame, and finally the first
    // caption found in the content.
    Str title = GetCaption();
    if (title.IsEmpty() && IsToolWindow()) title = FindPanelCaption(*this);
    if (title.IsEmpty() && IsMainFrame()) title = GetInternalFrameworkManager()->GetAppName();
    if (title.IsEmpty()) {
        Walk([&](IElement* element) {
            if (title.IsEmpty()) title = StripMenuText(element->GetCaption());
            return title.IsEmpty();
        });
    }
    Str document = docTitle;
    // Looks for a document title itself only if the caller gave none and the frame has a caption
    // of its own. Otherwise the title found above may already come from the content. The title bar
    // caption of the view's window is preferred to the caption of the element.
    if (!GetCaption().IsEmpty() && document.IsEmpty() && !activeViewId.IsEmpty()) {
        if (IElement* element = FindElement(activeViewId, false, false)) {
            if (auto* view = dynamic_cast<WViewContainer*>(WindowOf(element)))
                document = StripMenuText(view->GetTitleBarCaption());
            if (document.IsEmpty()) document = StripMenuText(element->GetCaption());
        }
    }
    // A format from the resources has priority. Without one, the caption "Editor" and the document
    // "a.txt" give "Editor - a.txt", and a frame without a caption shows just "a.txt".
    if (!document.IsEmpty()) {
        const Str reference = Attribute(L"@docTitleRef").GetString();
        const Str format = reference.IsEmpty() ? Str() : Framework::Resources::GetCaption(reference);
        if (!format.IsEmpty())
            title = Str::FormatMessage(format, document);
        else
            title =
                GetCaption().IsEmpty() ? document : Str::FormatMessage(L"%1 - %2", GetCaption(), document);
    }
    if (visual) visual->SetWindowCaption(title);
}

void WFrameWindow::SetActiveView(const Str& viewId) {
    auto* view = dynamic_cast<WView*>(FindElement(viewId, false, false));
    // In a tool window each view can become the active one, in other frames only a document view.
    // This keeps the title on the document while the user works in a panel.
    if (view && (IsToolWindow() || view->GetCategory() == L"view+document")) {
        activeViewId = viewId;
    } else {
        // The former view stays active as long as it still has a visual. Only when it is gone are
        // the id and, through SetTitle(), its part of the title cleared.
        if (!activeViewId.IsEmpty() && FindElement(activeViewId, false, true)) return;
        activeViewId = Str();
    }
    SetTitle(Str());
}

// Events

WFrameWindow::EventResult WFrameWindow::FireEvent(FrameEvent event, bool track) {
    const wchar_t* const name = event.name;
    // The handler is the attribute named after the event: for onShow it is @onShow. A missing
    // attribute and an expression that calls nothing both give NoHandler.
    const Str handler = node.Attribute(Str(L"@") + name).GetString();
    if (handler.IsEmpty()) return NoHandler;
    BindingTracker tracker;
    if (track) {
        tracker.Enable(true);
        tracker.SetActivityProperty(L"control", node.GetName());
        tracker.SetActivityProperty(L"eventName", name);
    }
    // The handler may close this very frame. The mark delays that until the handler has returned,
    // since the code below still uses the frame's node.
    const Busy notifying(this);
    try {
        const bool isCalled =
            Framework::InvokeBindExpression(ResolveDataContext(), handler, tracker, node, name);
        return isCalled ? Handled : NoHandler;
    } catch (...) {  // otherwise a failing handler could interrupt the opening or closing of the frame
        Framework::LogDocumentFault(Framework::DescribeAttribute(node, name));
        return HandlerFailed;
    }
}

void WFrameWindow::OnEnable(int enabled) {
    const Str handler = Attribute(L"@onEnable").GetString();
    // Only a bind expression is accepted here; another kind of text is ignored without a message.
    if (!handler.BeginsWith(L"*Bind(")) return;
    // The delegate supplies an event bind with the signature void(int). It has to match the
    // IInvokable type in the cast below; otherwise the cast gives null and the handler is not
    // called.
    const std::unique_ptr<Framework::IEventBind> bind(Framework::CreateEventBind(
        ResolveDataContext(), handler,
        TmsUtils::Delegate<Framework::IEventBind*()>(nullptr, [](void*) -> Framework::IEventBind* {
            return new Framework::WEventBind<void(int)>(Framework::Immediate);
        })));
    if (!bind) return;
    const Busy notifying(this);
    bind->Connect();
    if (auto* handlerFunction =
            dynamic_cast<Framework::BindingHelpers::IInvokable<void(int)>*>(bind->GetInvokable()))
        TmsPlatform::CallProgram(L"onEnable", [&] { handlerFunction->Invoke(enabled); });
}

void WFrameWindow::OnHelp() {
    // The built-in help appears if the handler is missing or fails, but only in a frame that
    // contains the help item. The topic falls back to the frame's id if @helpID is absent.
    if (FireEvent(L"onHelp", true) == Handled || !FindElement(kHelpItem, false, false)) return;
    HelpUtils::ShowHelp(15, Attribute(L"@helpID").GetString(IElement::GetId()));
}

void WFrameWindow::BroadcastFontChange(const Str& text) {
    IAppEventBroadcaster::Announce(L"OnFontChange", text);
}

void WFrameWindow::Close() { CloseWith(L"onClose"); }

// Derived code can close with an event other than onClose. The handler runs after OnClosing(), and
// its result is ignored, so it cannot veto the closing.
void WFrameWindow::CloseWith(FrameEvent event) {
    const Busy closing(this);
    OnClosing();
    FireEvent(event, true);
}

void WFrameWindow::OnWindowDestroying() {
    const Busy ending(this);
    // Hides just the content. The visual is still set afterwards, so a later Hide() does the rest,
    // including onHide.
    content.Hide();
}

// Docking

WFrameWindow* WFrameWindow::FindMainFrame() {
    WUserInterfaceMgr* manager = GetUIManager();
    return manager ? manager->GetMainFrame() : nullptr;
}

// This and the next three methods hand an item that may float on to the main frame. The class of
// the main frame has to override all four: for the main frame itself, these versions would call
// themselves without end.
void WFrameWindow::DragEnter(const DropZone& zone, Framework::IDockItem* item) {
    if (WFrameWindow* main = FindMainFrame(); main && item->CanDockAt(DockPosition_Float))
        main->DragEnter(zone, item);
}
bool WFrameWindow::DragOver(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) {
    WFrameWindow* main = FindMainFrame();
    return main && item->CanDockAt(DockPosition_Float) && main->DragOver(zone, item, start, current);
}
void WFrameWindow::DragLeave(const DropZone& zone, Framework::IDockItem* item) {
    if (WFrameWindow* main = FindMainFrame(); main && item->CanDockAt(DockPosition_Float))
        main->DragLeave(zone, item);
}
bool WFrameWindow::Drop(const DropZone& zone, Framework::IDockItem* item, CPoint start, CPoint current) {
    WFrameWindow* main = FindMainFrame();
    return main && item->CanDockAt(DockPosition_Float) && main->Drop(zone, item, start, current);
}

IElement::DropZones WFrameWindow::CollectDockTargets(Framework::IDockItem* dragged) {
    // A frame that is hidden or whose layout is suspended offers no targets, not even those of its
    // content.
    if (layoutSuspended || !visual) return {};
    DropZones zones = content.CollectDockTargets(dragged);
    // Frames of a special kind are targets as a whole, too. Their zone goes last, after the zones
    // of the content that it encloses.
    if (windowKind != Ordinary && visual->GetWindow()) {
        DropZone own;
        visual->GetWindow()->GetWindowRect(&own.rect);
        own.target = this;
        zones.push_back(own);
    }
    return zones;
}

std::vector<IDockHost*> WFrameWindow::GetDockHosts(const Str& category) {
    std::vector<IDockHost*> hosts;
    content.Walk([&](IElement* element) {
        auto* host = dynamic_cast<WDockHost*>(WindowOf(element));
        if (host && host->AcceptsCategory(category)) hosts.push_back(host);
        return true;
    });
    return hosts;
}

std::vector<IViewHost*> WFrameWindow::GetViewHosts(const Str& category) {
    std::vector<IViewHost*> hosts;
    content.Walk([&](IElement* element) {
        ICompositeItem* window = WindowOf(element);
        IViewHost* host = window ? window->AsViewHost() : nullptr;
        // Compares by substring: a search for "view" also finds a host whose category is
        // "view+document".
        if (host && host->GetCategory().Contains(category.AsView())) hosts.push_back(host);
        return true;
    });
    return hosts;
}

IViewHost* WFrameWindow::FindViewHostFor(const Str& category) {
    std::vector<IDockHost*> hosts = GetDockHosts(category);
    // The program may hide the area for documents until the first document is open. In single-document mode,
    // this area is not in the application frame but in the documents' own frames.
    if (hosts.empty() && category == L"view+document" && IsMainFrame() != IsSDIMode()) {
        // Called for its side effect: it shows hidden hosts, so the second search can find hosts
        // that had no window before. The result is not needed.
        FindDocumentArea(content);
        hosts = GetDockHosts(category);
    }
    for (IDockHost* host : hosts)
        if (WViewHost* found = static_cast<WDockHost*>(host)->FindViewHostFor(category)) return found;
    // The last resort: no existing dock host has a suitable view host, so the first one is wrapped
    // in a new dock host, which is asked instead.
    auto* wrapper = hosts.empty() ? nullptr : dynamic_cast<WDockHost*>(hosts.front()->WrapInNewDockHost());
    return wrapper ? wrapper->FindViewHostFor(category) : nullptr;
}

int WFrameWindow::GetDockPositionOf(const Str& id) {
    constexpr int notFound = DockPosition_Right;
    IDockHost* inner = content.FindDocumentDockHost();
    // Climbs from the document area outwards. At each level, the child that contains the element
    // tells on which side of the documents it lies. The climb ends at the first parent that is not
    // a dock host, and an element not found counts as docked on the right.
    for (auto* host = dynamic_cast<WDockHost*>(inner); host;
         host = dynamic_cast<WDockHost*>(host->GetParent())) {
        auto* element = dynamic_cast<WContainer*>(host->GetElement());
        if (!element) break;
        for (IElement* child : element->GetChildren())
            if (!EqualsNoCase(child->GetId(), element->GetId()) && child->FindElement(id, false, false))
                return child->GetDock();
    }
    return notFound;
}

IDockHost* WFrameWindow::FindDockHostForSide(const Str& category, int side) {
    // Children of a horizontal host lie side by side, so left and right need such a host, while
    // the other sides need a vertical one. If no host fits, the first is wrapped in a new one;
    // without hosts the result is null.
    const Orientation wanted = side == DockPosition_Left || side == DockPosition_Right
                                   ? Orientation_Horizontal
                                   : Orientation_Vertical;
    const std::vector<IDockHost*> hosts = GetDockHosts(category);
    for (IDockHost* host : hosts)
        if (host->GetHostOrientation() == wanted) return host;
    return hosts.empty() ? nullptr : hosts.front()->WrapInNewDockHost();
}

CRect WFrameWindow::AdjustRectToAnchors(const CRect& oldRect, const CRect& newRect) {
    // Takes the size from the new rectangle but keeps the anchored edge of the old one. An anchor
    // not handled below leaves the old extent in that direction.
    CRect result = oldRect;
    const auto [horizontal, vertical] = GetGrowthAnchors();
    const int wider = newRect.Width() - oldRect.Width();
    if (horizontal == Anchor_Left)
        result.right = result.left + newRect.Width();
    else if (horizontal == Anchor_Right)
        result.left = result.right - newRect.Width();
    else if (horizontal == Anchor_Center) {
        // Splits the growth so that no pixel is lost when it is odd. From 100..200 to a width of
        // 105, the left edge moves by 2 and the right edge by 3: 98..203.
        result.left -= wider / 2;
        result.right += wider - wider / 2;
    }
    if (vertical == Anchor_Top)
        result.bottom = result.top + newRect.Height();
    else if (vertical == Anchor_Bottom)
        result.top = result.bottom - newRect.Height();
    return result;
}

// Arranging views

IViewHost* WFrameWindow::CombineViewHosts(const Str& category) {
    const Str active = activeViewId;
    const std::vector<IViewHost*> hosts = GetViewHosts(category);
    if (hosts.empty()) return nullptr;
    // Attaching views runs code that may destroy hosts, even this one. The weak pointer makes the
    // loop skip the remaining hosts then, and the method returns null.
    const auto first = TmsUtils::GetWeak(hosts[0]);
    TmsUtils::ForEachLiving(std::span(hosts).subspan(1), [&](IViewHost* host) {
        if (first) first.Lock()->AttachView(-1, host->AsDockItem());
    });
    if (hosts.size() > 1) ReactivateView(active);
    return first.Lock();
}

// Restores the active view after other views were moved, because moving a view activates it. The active view
// may float in another frame.
void WFrameWindow::ReactivateView(const Str& viewId) {
    if (WUserInterfaceMgr* const manager = GetUIManager())
        TmsUtils::ForEachLiving(manager->GetViewHosts(), [&](IViewHost* host) {
            host->ActivateView(WCmnUI_Guid(viewId), true, IViewHost::Activated_ByProgram);
        });
    SetActiveView(viewId);
}

void WFrameWindow::Tile(const Str& category, bool horizontal) {
    // Gathers all views in one host first and then deals them out again, so the result does not
    // depend on the former arrangement. The active id is read before that, because moving views
    // changes it.
    const Str active = activeViewId;
    auto* host = dynamic_cast<WViewHost*>(CombineViewHosts(category));
    auto* around = host ? dynamic_cast<WDockHost*>(host->GetParent()) : nullptr;
    const int count = around ? host->ViewCount() : 0;
    if (count == 0) return;

    const int limit = std::max(horizontal ? tileLimitHorz.Get() : tileLimitVert.Get(), 1);
    const int columns = std::min(limit, count);
    int remainder = count % columns;
    // Rounds up, so the first columns take the extra views. With a limit of 3, 8 views give a
    // remainder of 2 and columns of 3, 3 and 2; 7 views give 3, 2 and 2.
    int perColumn = count / columns + (remainder > 0);
    const bool isSideBySide = around->GetHostOrientation() == Orientation_Horizontal;
    // The surrounding dock host runs in the wrong direction, so the view host is docked anew. Its
    // parent may be a different one afterwards and must be read again.
    if (isSideBySide != horizontal && count > 1) {
        around->DockBeside(0, true, host);
        around = dynamic_cast<WDockHost*>(host->GetParent());
        if (!around) return;
    }
    around->SetStoredChildSize(host->GetGUID().GetString(), CSize(), false);
    const int first = perColumn;  // this many views stay in the first host
    const auto viewAt = [&](int index) {
        auto* view = host->GetViewContainerAt(index);
        return view ? view->AsDockItem() : nullptr;
    };
    for (int column = 1; column < columns; ++column) {
        // The last extra view belongs to the previous column, so from this column on each gets one
        // view fewer. A remainder of 0 from the start never lowers the count.
        if (remainder == 1) --perColumn;
        if (remainder > 0) --remainder;
        // The index stays the same for each move: a view that leaves the host lets the next one
        // slide into its place.
        Framework::IDockItem* view = viewAt(first);
        if (!view || !around->DockItem(-1, L"fill", view, 0)) break;
        auto* window = dynamic_cast<WViewContainer*>(view);
        IViewHost* next = window ? window->GetViewHost() : nullptr;
        // Docking the first view gave it a host of its own; the column is filled up there. The
        // loop also ends if the views run out or one cannot be attached.
        while (next && next->ViewCount() < perColumn) {
            Framework::IDockItem* more = viewAt(first);
            if (!more || !next->AttachView(-1, more)) break;
        }
    }
    if (columns > 1) ReactivateView(active);
}

bool WFrameWindow::HasSeveralViews(const Str& category) {
    int count = 0;
    for (IViewHost* host : GetViewHosts(category))
        if ((count += host->ViewCount()) > 1) return true;
    return false;
}

bool WFrameWindow::HasSeveralViewHosts(const Str& category) { return GetViewHosts(category).size() >= 2; }

// A change of workspace

WContainer* WFrameWindow::FindLayout() {
    // A frame with the id "main" looks for an element "main-layout". If there is none, the whole
    // content counts as the layout, but only if it has @saveLayout. Null means that a change of
    // workspace leaves the content alone.
    if (IElement* const named = FindElement(IElement::GetId() + L"-layout", false, false))
        return AsContainer(named);
    return content.Attribute(L"@saveLayout").GetBool() ? &content : nullptr;
}

std::unique_ptr<WKeptContent> WFrameWindow::ReadNextLayout(const WorkspaceComparison* comparison) {
    DropStateNode();
    WContainer* const layout = FindLayout();
    if (layout) layout->ReadNextLayout();
    // The result is never null: without a layout or a comparison it is an empty object, so the
    // next two steps can take a reference to it.
    return layout && comparison ? std::make_unique<WKeptContent>(*layout, FindFloatingPanels(), *comparison)
                                : std::make_unique<WKeptContent>();
}

FloatingPanels WFrameWindow::FindFloatingPanels() { return {}; }

void WFrameWindow::DeleteFormerLayout(WKeptContent& kept) {
    const Busy deleting(this, Busy::Updating);  // closing the last panel must not delete the frame yet
    if (WContainer* const layout = FindLayout()) layout->DeleteFormerLayout(kept);
}

void WFrameWindow::BuildNextLayout(WKeptContent& kept) {
    WContainer* const layout = FindLayout();
    if (!layout) return;
    layout->BuildNextLayout(kept);
    // Shown before the documents return, so that the new hosts have their windows when a place for
    // the documents is searched.
    layout->Show();
    if (ICompositeItem* const documents = kept.GetDocumentHost()) {
        // Keeps the open documents even if the next layout has no place for them.
        auto* host = FindDocumentArea(*layout);
        if (!host) {
            const std::vector<IDockHost*> accepting = GetDockHosts(L"view+document");
            host = accepting.empty() ? nullptr : dynamic_cast<WDockHost*>(accepting.front());
        }
        // Falls back step by step: the host meant for documents alone, then the first one that
        // also accepts them, and finally the layout's own container.
        auto* target = host ? static_cast<WCompositeItemBase*>(host)
                            : dynamic_cast<WCompositeItemBase*>(layout->GetCompositeItem());
        if (target) WCompositeItemBase::TransferItem(documents, target, -1);
    }
    ReturnOtherViews(kept);
    // Documents and views have been added since the layout was shown, so it is arranged once more
    // within its present rectangle. A layout without a visual has nothing to arrange.
    Framework::ILayoutItem* item = layout->GetVisual() ? layout->GetVisual()->GetLayoutItem() : nullptr;
    if (!item) return;
    Framework::WWindowMover mover;
    item->LayoutInRect(item->GetLayoutRect(), mover);
}

// Puts the views back into their hosts. If a host no longer exists, another one of the same category gets its
// views.
void WFrameWindow::ReturnOtherViews(const WKeptContent& kept) {
    for (const auto& [element, formerHost] : kept.GetOtherViews()) {
        // The view may have been destroyed since it was kept, in which case there is nothing to
        // put back.
        auto* const view = static_cast<WView*>(element.Lock());
        if (!view) continue;
        ICompositeItem* const place = WindowOf(FindElement(formerHost, false, true));
        IViewHost* host = place ? place->AsViewHost() : nullptr;
        if (!host) host = FindViewHostFor(view->GetCategory());
        auto* const item = dynamic_cast<Framework::IDockItem*>(view->GetCompositeItem());
        // A view that finds no host is deleted; it would otherwise live on without a place in a
        // frame.
        if (!host || !item || !host->AttachView(-1, item)) delete view;
    }
    // Attaching activated the views one after another, so the view that was active before the
    // change is restored at the end.
    if (!kept.GetOtherViews().empty()) ReactivateView(kept.GetActiveView());
}
