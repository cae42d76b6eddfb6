#include "frames/SubFrame.h"

#include "binding/ActiveViewDataContextDS.h"
#include "binding/CreateBind.h"
#include "commandbars/ToolBarData.h"
#include "containers/ViewHost.h"
#include "containers/ViewHostDS.h"
#include "core/AppEventBroadcaster.h"
#include "frames/DockHostElement.h"
#include "frames/FrameVisual.h"
#include "frames/KeptContent.h"
#include "frames/MFCToolFrameVisual.h"
#include "frames/MainFrame.h"
#include "frames/SDIFrameDS.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"

WSubFrame::WSubFrame(WMainFrame& main, const WXmlNode& frameNode, IDataContext* context, FrameHolder holder)
    : WFrameWindow(&main, frameNode, context ? context : main.GetDataContext(), std::move(holder)),
      main(main) {
    if (IElement::GetId().IsEmpty()) SetId(WCmnUI_Guid::NewGuid().GetString());
    const Str category = Attribute(L"@category").GetString();
    const auto is = [&](const wchar_t* part) { return category.Contains(part); };
    if (is(L"document") || is(L"sdi"))
        windowKind = DocumentFrame;
    else if (is(L"docker") || is(L"toolbar"))
        windowKind = ToolWindow;
    if (windowKind == ToolWindow)
        chromeKind = is(L"docker")            ? Glazier::FrameType::Docker
                     : is(L"toolbar+palette") ? Glazier::FrameType::Palette
                                              : Glazier::FrameType::Toolbar;
    // The rest of this constructor is for frames that belong to a document in single-document mode. Only
    // these frames have a data context other than that of `parent`, the application frame.
    if (!IsSDIMode() || ResolveDataContext() == parent->GetDataContext()) return;
    WXmlDoc states;
    states.LoadFromString(L"<states/>");
    ownState.emplace(WXmlDoc(), states, WXPath(L"frame"));
    // The data context stores the id of the document's frame. Floating panels and toolbars use the same data
    // context, but do not store their ids there.
    SDIFrameDS* const source = IsToolWindow() ? nullptr : AddSDIFrameDS(ResolveDataContext());
    if (!source) return;
    IDataContext* own = ResolveDataContext();
    own->AddDataSource(ViewHostDS::CreateDataSourceInstance(own->GetDataSourceProvider()));
    source->SetFrameId(IElement::GetId());
}

WSubFrame::~WSubFrame() {
    main.RemoveFloatingFrame(this);
    WSubFrame::Hide();
    // The next document's frame has another id, so nothing would read this state again.
    if (windowKind == DocumentFrame) DeleteSavedState();
}

WXmlCompositeNode* WSubFrame::FindStateNode() {
    return ownState ? &*ownState : WFrameWindow::FindStateNode();
}

bool WSubFrame::Show() {
    const bool wasShown = visual;
    mayHavePanels = true;
    if (!wasShown) isEmpty = false;
    MarkSaved(false);
    const bool result = WFrameWindow::Show();
    auto* frame = result && IsToolWindow() ? dynamic_cast<IFrameVisual*>(visual) : nullptr;
    if (frame) frame->SetIncreaseOnly(false);
    // The user can drag the frame by the area that its panels or documents leave free: clicks there must
    // reach the frame.
    const auto& children = GetContent().GetChildren();
    if (auto* ground = dynamic_cast<WCompositeItemBase*>(GetContent().GetCompositeItem());
        ground && !children.empty() && dynamic_cast<WDockHostElement*>(children.front()))
        ground->SetHitTestTransparent(true);
    Attribute(L"@transient").SetString(L"true");
    if (result && !wasShown) main.RestorePanelsOf(*this);
    return result;
}

void WSubFrame::ClosePanels() {
    CWnd* const window = visual ? visual->GetWindow() : nullptr;
    if (!window || !window->m_hWnd) return;  // without a window there are no panels left
    if (std::exchange(mayHavePanels, false)) main.ClosePanelsOf(*this);
}

void WSubFrame::Hide() {
    ClosePanels();
    SetTitle(Str());
    WFrameWindow::Hide();
}

FloatingPanels WSubFrame::FindFloatingPanels() { return main.FindFloatingPanels(*this); }

void WSubFrame::DeleteFormerLayout(WKeptContent& kept) {
    const Busy deleting(this, Busy::Updating);  // closing the last panel must not delete the frame yet
    WFrameWindow::DeleteFormerLayout(kept);
    main.ClosePanelsOf(*this);
}

void WSubFrame::BuildNextLayout(WKeptContent& kept) {
    WFrameWindow::BuildNextLayout(kept);
    arrangement.reset();
    MarkSaved(false);
    main.RestorePanelsOf(*this, &kept);
}

WContainer* WSubFrame::FindMarkedContainer(WFrameWindow& frame) {
    WContainer* marked = nullptr;
    frame.GetContent().Walk([&](IElement* element) {
        if (!marked && element->Attribute(L"@contentNode").GetBool()) marked = AsContainer(element);
        return !marked;
    });
    return marked;
}

// Finds out whether the frame has any panels, bars or views, and whether any of them is shown. If a node is
// marked as "contentNode", only the elements inside it count: bars beside it belong to the frame.
WSubFrame::Content WSubFrame::FindContent(WFrameWindow& frame) {
    Content found;
    WContainer* root = FindMarkedContainer(frame);
    if (!root) root = &frame.GetContent();
    root->Walk([&](IElement* element) {
        if (element == root || dynamic_cast<WDockHostElement*>(element)) return true;
        found.exists = true;
        found.isShown = found.isShown || element->GetVisual();
        return !found.isShown;
    });
    return found;
}

bool WSubFrame::Update() {
    if (!WFrameWindow::Update()) return false;
    UpdateCaption();
    RecordFirstArrangement();
    if (!Attribute(L"@transient").GetBool()) return true;
    const Content found = FindContent(*this);
    if (!found.exists) {
        // New frames get new ids, so nothing would read this saved state again.
        ForAll(&IElement::DeleteSavedState);
        if (auto* const chrome = dynamic_cast<WFrameChromeMixin*>(visual)) chrome->DeleteSavedPlace();
        if (WUserInterfaceMgr* manager = GetUIManager()) manager->CloseElementLater(this);
    } else if (!found.isShown && !IsBusy()) {  // a busy frame may be about to show a panel
        Hide();
    } else {
        ShowUnlessEmpty();
    }
    return true;
}

// Hides the frame of a toolbar while the program hides all items of the toolbar.
void WSubFrame::ShowUnlessEmpty() {
    const auto* const item = dynamic_cast<_ICmnUI_UIItem*>(GetContent().GetCompositeItem());
    CWnd* const window = visual ? visual->GetWindow() : nullptr;
    if (!item || !window || !Attribute(L"@category").GetString().BeginsWith(L"toolbar")) return;
    const bool isNowEmpty = !item->IsItemVisible();
    if (std::exchange(isEmpty, isNowEmpty) != isNowEmpty)
        window->ShowWindow(isNowEmpty ? SW_HIDE : SW_SHOWNA);
}

// Records the first arrangement of a document's frame as soon as the frame is complete.
void WSubFrame::RecordFirstArrangement() {
    if (!arrangement && IsSDIFrame() && !IsBusy()) arrangement = main.DescribeArrangement(*this);
}

bool WSubFrame::UpdateArrangement(const Str& now, bool isNeeded) {
    return arrangement && (std::exchange(*arrangement, now) != now || isNeeded);
}

void WSubFrame::SaveUserState() {
    if (auto* const chrome = dynamic_cast<WFrameChromeMixin*>(visual)) chrome->SavePlace();
}

void WSubFrame::SetTitle(const Str& docTitle) {
    WFrameWindow::SetTitle(docTitle);
    main.SetTitle(docTitle);
}

bool WSubFrame::IsWelcomeFrame() {
    return EqualsNoCase(Attribute(L"@category").GetString(), L"host+view+welcome");
}

void WSubFrame::SetWidthUserSized(bool value) {
    if (IsToolWindow()) widthUserSized = value;
}
void WSubFrame::SetHeightUserSized(bool value) {
    if (IsToolWindow()) heightUserSized = value;
}

// Returns the host of the document that was active last in the frame. If documents are tiled there, the frame
// has several hosts.
static Framework::Internal::IViewHost* FindActiveDocumentHost(WFrameWindow& frame) {
    const WCmnUI_Guid active(frame.GetActiveViewId());
    for (Framework::Internal::IViewHost* host : frame.GetViewHosts(L"view+document"))
        if (host->FindViewContainer(active)) return host;
    return frame.FindViewHostFor(L"view+document");
}

void WSubFrame::OnSetFocus() {
    WFrameWindow::OnSetFocus();
    if (auto* host = FindActiveDocumentHost(*this))
        return host->ActivateCurrentView(true, WViewHost::Activated_ByProgram);
    // A panel with the focus activates its document, but the focus stays in the panel.
    WFrameWindow* const document = main.FindDocumentFrameOf(*this);
    if (document && document != GetUIManager()->FindActiveViewFrame())
        if (auto* host = document->FindViewHostFor(L"view+document"))
            host->ActivateCurrentView(false, WViewHost::Activated_ByProgram);
}

void WSubFrame::OnActivated() {
    auto* host = dynamic_cast<WViewHost*>(FindActiveDocumentHost(*this));
    WUserInterfaceMgr* manager = GetUIManager();
    if (!host || !manager || GetActiveViewId().IsEmpty()) return;
    const Str active = manager->GetActiveHostId(L"view+document");
    if (!EqualsNoCase(active, Str(host->GetGUID().GetString()))) return;
    // The focus may already be in the frame, for instance in its menu bar. It then stays there.
    if (!::IsChild(GetNativeHandle().GetWindow(), ::GetFocus()))
        host->ActivateView(WCmnUI_Guid(GetActiveViewId()), true, WViewHost::Activated_ByUser);
    // Everything that is bound to the active view has to be read again, although the view is still the same.
    if (auto* source = Framework::FindDataSource<ActiveViewDataContextDS>(ResolveDataContext()))
        source->AnnounceActiveView();
}

void WSubFrame::OnMoved() { IAppEventBroadcaster::Announce(L"SubFrameMoved"); }

IVisual* WSubFrame::CreateVisual() {
    captionBind.reset();
    auto* const window = new WMFCToolFrameVisual(this, main);
    window->UpdateFrameType(GetShownChromeKind());
    return window;
}

Glazier::FrameType WSubFrame::GetShownChromeKind() {
    WUserInterfaceMgr* const manager = GetUIManager();
    if (chromeKind != Glazier::FrameType::Docker || !manager) return chromeKind;
    std::vector<WXmlNode> hosts;
    GetContent().Walk([&](IElement* element) {
        const bool isHost = dynamic_cast<WViewHostElement*>(element);
        if (isHost) hosts.push_back(element->GetNode());
        return !isHost;
    });
    if (hosts.empty())  // the content has not been created yet
        for (const WXmlNode& host : node.GetNodes(L".//viewHost")) hosts.push_back(host);
    if (hosts.size() > 1) return chromeKind;
    // If the host has no attribute "titleBar", the attribute of its template counts.
    constexpr const wchar_t* titleBar = L"@titleBar";
    const WXmlNode own = hosts.empty() ? WXmlNode() : hosts.front();
    const WXmlNode model = manager->FindHostTemplate(L"viewHost[@category='view+docker']");
    const bool isOwn = own.IsValid() && own.Attribute(titleBar).Exists();
    const bool hasTitle = (isOwn || model.IsValid()) && (isOwn ? own : model).Attribute(titleBar).GetBool();
    return hasTitle ? Glazier::FrameType::ToolbarWithoutCaption : chromeKind;
}

// Binds the window's caption to that of the first bar, which may be added after the frame has opened.
void WSubFrame::BindBarCaption() {
    auto* const window = dynamic_cast<WMFCFrameVisual*>(visual);
    if (captionBind || !window || !Attribute(L"@category").GetString().BeginsWith(L"toolbar")) return;
    WCmnUI_ToolBarData* data = nullptr;
    Walk([&](IElement* element) {
        if (!data) data = element->GetBarData();
        return !data;
    });
    if (!data) return;
    captionBind = data->CreateCaptionBind();
    window->BindCaption(*captionBind);
}

// Shows or hides the frame's caption after panels were added or removed. The client area stays where it is.
void WSubFrame::UpdateCaption() {
    BindBarCaption();
    auto* const chrome =
        chromeKind == Glazier::FrameType::Docker ? dynamic_cast<WFrameChromeMixin*>(visual) : nullptr;
    const Glazier::FrameType kind = chrome ? GetShownChromeKind() : chromeKind;
    if (!chrome || chrome->GetFrameType() == kind) return;
    CWnd& window = *chrome->GetMixinHostCWnd();
    CRect rect;
    window.GetWindowRect(&rect);
    chrome->AdjustWindowRectDown(rect);
    chrome->UpdateFrameType(kind);
    chrome->AdjustWindowRectUp(rect);
    window.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                        SWP_NOZORDER | SWP_NOACTIVATE);
}
