/*
 * Lets the application's main frame work as a child window inside another program's window, and
 * turns it back into a top-level window afterwards. Activation restyles and reparents the frame
 * and moves the document's view host out of it into the site; deactivation reverses this from the
 * saved style and parent. In between, MoveTo follows the position that the containing program
 * wants. Changed border widths are only recorded at first, and the next Update reports them
 * through the callback.
 */
#include "frames/InPlaceFrame.h"

#include "containers/ViewHost.h"
#include "core/FrameWrkMgr.h"
#include "frames/MFCInPlaceFrameVisual.h"
#include "platform/windows/desktop.h"

namespace {

constexpr UINT resizeBarId = 0xE803;
constexpr const wchar_t* documentViews = L"view+document";

}  // namespace

WInPlaceFrame::WInPlaceFrame(WApplication* application, IParent* parent, const WXmlNode& node)
    : WMainFrame(application, parent, node), resizeBar(*this) {}

CWnd* WInPlaceFrame::GetFrameWindow() { return visual ? visual->GetWindow() : nullptr; }

WViewHost* WInPlaceFrame::FindDocumentViewHost() {
    // Only the first matching host counts. An empty list and a first host of another class both
    // give null, so callers need a single test.
    const auto hosts = GetViewHosts(documentViews);
    return hosts.empty() ? nullptr : dynamic_cast<WViewHost*>(hosts.front());
}

IVisual* WInPlaceFrame::CreateVisual() {
    auto* made = new WMFCInPlaceFrameVisual(this);
    if (auto* manager = FrameWrkMgrOf(GetFrameworkManager())) manager->SetFrameWnd(made);
    return made;
}

void WInPlaceFrame::InPlaceActivateFrame(CWnd* containerFrame, CWnd* site, CWnd*,
                                         IInPlaceCallback* newCallback) {
    CWnd* window = GetFrameWindow();
    WViewHost* host = FindDocumentViewHost();
    // Tested before anything is changed, so a call that cannot succeed leaves an activation at
    // another site as it is.
    if (!window || !host || !site) return;
    InPlaceDeactivateFrame();  // the frame may already be active at another site
    inPlaceActive = true;
    chromeKind = Glazier::FrameType::InPlace;
    if (auto* chrome = dynamic_cast<WFrameChromeMixin*>(visual)) chrome->UpdateFrameType(chromeKind);
    Glazier::OLE::RegisterHostWindow(containerFrame, window);
    // Read after the deactivation above and before ModifyStyle, so it is the style outside any
    // site. InPlaceDeactivateFrame writes it back as a whole.
    savedStyle = window->GetStyle();
    // Windows expects WS_CHILD to be set and WS_POPUP to be cleared before SetParent gives a
    // window a new parent.
    window->ModifyStyle(WS_POPUP, WS_CHILD | WS_CLIPSIBLINGS);
    window->SetParent(containerFrame);
    ::SetWindowPos(window->m_hWnd, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_SHOWWINDOW);
    visual->Update();
    callback = newCallback;
    resizeBar.Create(site, WS_CHILD | WS_VISIBLE, resizeBarId);

    // The parent has to be read, and the rectangles measured, before host->SetParent(site) below
    // takes the host out of the frame.
    previousParent = host->CWnd::GetParent();
    CRect frameRect, hostRect;
    window->GetWindowRect(&frameRect);
    host->CWnd::GetClientRect(&hostRect);
    if (previousParent) previousParent->ClientToScreen(&hostRect);
    // Each value is the host's edge minus the frame's edge, so right and bottom are negative when
    // the host lies inside. A frame of (0, 0, 800, 600) and a host of (10, 60, 790, 580) give (10,
    // 60, -10, -20). The member is set directly, so bordersChanged stays as it was.
    borderWidths = CRect(hostRect.left - frameRect.left, hostRect.top - frameRect.top,
                         hostRect.right - frameRect.right, hostRect.bottom - frameRect.bottom);
    host->SetParent(site);
    host->SetInPlaceActive(true);
    host->WCompositeItemBase::InvalidateLayout();
}

void WInPlaceFrame::InPlaceDeactivateFrame() {
    // Clearing the flag first makes a repeated or nested call return here. InPlaceActivateFrame
    // relies on this when it calls without asking whether the frame is active.
    if (!std::exchange(inPlaceActive, false)) return;
    if (WViewHost* host = FindDocumentViewHost()) {
        host->SetInPlaceActive(false);
        host->WCompositeItemBase::InvalidateLayout();
        if (previousParent) host->SetParent(previousParent);
    }
    resizeBar.DestroyWindow();
    if (CWnd* window = GetFrameWindow()) {
        ::SetWindowLongPtrW(window->m_hWnd, GWL_STYLE, static_cast<LONG_PTR>(savedStyle));
        window->SetParent(nullptr);
        chromeKind = Glazier::FrameType::Application;
        if (auto* chrome = dynamic_cast<WFrameChromeMixin*>(visual)) chrome->UpdateFrameType(chromeKind);
        visual->Update();
    }
    Glazier::OLE::RegisterHostWindow(nullptr, nullptr);
    // From here on, Update returns right after the work of the base class.
    callback = nullptr;
    previousParent = nullptr;
}

bool WInPlaceFrame::Update() {
    const bool stays = WMainFrame::Update();
    CWnd* window = GetFrameWindow();
    if (!window || !callback) return stays;
    // The flag is cleared before the call, so widths that change during OnBordersChanged are
    // reported by the next Update. Several changes between two updates lead to one call.
    if (std::exchange(bordersChanged, false)) callback->OnBordersChanged();
    // Keeps the frame below the containing program's own windows.
    if (window->GetNextWindow())
        ::SetWindowPos(window->m_hWnd, HWND_BOTTOM, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);
    return stays;
}

void WInPlaceFrame::ShowFrameWindow(bool show) {
    if (CWnd* window = GetFrameWindow())
        window->SetWindowPos(nullptr, 0, 0, 0, 0,
                             SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE |
                                 (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
}

void WInPlaceFrame::MoveTo(const CRect& rect) {
    positionRect = rect;
    CRect outer = rect;
    // Makes room for the handles outside the document: with a handle size of 4, (100, 100, 300,
    // 200) becomes (96, 96, 304, 204). positionRect keeps the rectangle without handles.
    outer.InflateRect(resizeBar.GetHandleSize(), resizeBar.GetHandleSize());
    if (WViewHost* host = FindDocumentViewHost()) {
        host->WCompositeItemBase::InvalidateLayout();
        // Puts the resize bar right behind the document in the z-order.
        if (resizeBar.GetSafeHwnd())
            resizeBar.SetWindowPos(host, outer.left, outer.top, outer.Width(), outer.Height(),
                                   SWP_NOACTIVATE);
    }
    if (CWnd* window = GetFrameWindow())
        window->SetWindowPos(nullptr, outer.left, outer.top, outer.Width(), outer.Height(),
                             SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOCOPYBITS);
    if (visual) visual->Update();
}

void WInPlaceFrame::SetBorderWidths(const CRect& widths) {
    // Equal widths must not set the flag, or Update would report a change that did not happen.
    if (widths == borderWidths) return;
    borderWidths = widths;
    bordersChanged = true;
}
