#include "frames/MFCToolFrameVisual.h"

#include "containers/ICompositeItem.h"
#include "containers/IViewHost.h"
#include "frames/DockHostElement.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"
#include "items/AfterUse.h"

WMFCToolFrameVisual::WMFCToolFrameVisual(WFrameWindow* frame, WMainFrame& main)
    : WMFCFrameVisual(frame), main(main) {
    ownMixins.Add(static_cast<WMovingMixin*>(this));
}

// Ends the drag if the frame closes while it is dragged.
WMFCToolFrameVisual::~WMFCToolFrameVisual() {
    if (dockItem) frame->GetUIManager()->CancelDockDrag();
}

BOOL WMFCToolFrameVisual::PreCreateWindow(CREATESTRUCTW& create) {
    // In single-document mode the frame of a document has no owner, so that it stays visible when the
    // application frame is minimized.
    if (frame->IsSDIFrame()) return WMFCFrameVisual::PreCreateWindow(create);
    create.dwExStyle &= ~WS_EX_APPWINDOW;
    // A panel's caption has no buttons to minimize or maximize it, and a double click on the caption must not
    // do so either.
    if (frame->IsToolWindow()) create.style &= ~(WS_MAXIMIZEBOX | WS_MINIMIZEBOX);
    // A document's panel stays in front of its document, and is minimized with it.
    WFrameWindow* const document = main.FindDocumentFrameOf(*frame);
    create.hwndParent = (document ? *document : main).GetNativeHandle().GetWindow();
    return WMFCFrameVisual::PreCreateWindow(create);
}

LRESULT WMFCToolFrameVisual::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    const LRESULT result = ownMixins.WindowProc(
        message, wParam, lParam, [&] { return WMFCFrameVisual::WindowProc(message, wParam, lParam); });
    // Returns the focus to the document after a panel or toolbar was moved or resized, or its title was
    // pressed.
    const bool isPress = message >= WM_NCLBUTTONDOWN && message <= WM_NCMBUTTONDBLCLK;
    if ((isPress || message == WM_EXITSIZEMOVE) && alive && frame->IsToolWindow() && ::GetFocus() == m_hWnd)
        ReturnFocusAfterUse(GetManager());
    return result;
}

BOOL WMFCToolFrameVisual::PreTranslateMessage(MSG* message) {
    return ownMixins.PreTranslateMessage(message) || WMFCFrameVisual::PreTranslateMessage(message);
}

const AFX_MSGMAP* WMFCToolFrameVisual::GetMessageMap() const {
    static const AFX_MSGMAP map(WMFCFrameVisual::GetMessageMap(),
                                {On<WM_NCHITTEST, &WMFCToolFrameVisual::OnNcHitTest>(),
                                 On<WM_NCACTIVATE, &WMFCToolFrameVisual::OnNcActivate>()});
    return &map;
}

// Restores the z-order: documents below panels, panels below dialogs. A panel that is moved to the front
// takes its document with it.
void WMFCToolFrameVisual::RestoreZOrder() {
    for (WFrameWindow* placed : {frame, main.FindDocumentFrameOf(*frame)}) {
        WFrameWindow* above = placed ? main.GetLowestFrameAbove(placed) : nullptr;
        if (!above) continue;
        ::SetWindowPos(placed->GetNativeHandle().GetWindow(), above->GetNativeHandle().GetWindow(), 0, 0, 0,
                       0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE);
    }
}

void WMFCToolFrameVisual::OnFrameActivated(UINT state) {
    if (state == WA_INACTIVE) return;
    const Alive alive(this);
    RestoreZOrder();
    frame->OnActivated();
    if (!alive || state != WA_CLICKACTIVE || frame->IsUpdating()) return;
    // Updates the frame before the click that activated it is handled: the clicked control must already show
    // the document that has just become active.
    const IElement::Busy updating(frame, IElement::Busy::Updating);
    frame->GetContent().Update();
}

void WMFCToolFrameVisual::OnWindowPosChanged(const WINDOWPOS* position) {
    if (!(position->flags & SWP_NOZORDER))
        RestoreZOrder();  // otherwise maximizing a document would put it in front of the panels
    if (!(position->flags & SWP_NOMOVE)) frame->OnMoved();
}

// Dragging

Framework::IDockItem* WMFCToolFrameVisual::FindContentDockItem() {
    Framework::IDockItem* found = nullptr;
    bool isFound = false;
    frame->GetContent().Walk([&](IElement* element) {
        auto* container = dynamic_cast<WContainer*>(element);
        if (isFound || !container) return false;
        auto* host = dynamic_cast<WDockHostElement*>(container);
        if (host && host->GetChildren().size() > 1) {
            found = nullptr;
            isFound = true;
            return false;
        }
        if (ICompositeItem* window = container->GetCompositeItem())
            if (auto* item = dynamic_cast<Framework::IDockItem*>(window)) found = item;
        isFound = dynamic_cast<WViewHostElement*>(container) != nullptr;
        return !isFound;
    });
    return found;
}

void WMFCToolFrameVisual::OnMoveStart(CPoint point) {
    frame->SuspendLayout();
    dockItem = FindContentDockItem();
    WUserInterfaceMgr* uiManager = frame->GetUIManager();
    if (!uiManager) dockItem = nullptr;
    if (dockItem) uiManager->BeginDockDrag(this, point);
}

void WMFCToolFrameVisual::OnMove(CPoint point) {
    if (dockItem) frame->GetUIManager()->DockDragOver(point);
}

void WMFCToolFrameVisual::OnMoveEnd(CPoint point) {
    const Alive alive(this);
    WFrameWindow* const moved = frame;
    WUserInterfaceMgr* const uiManager = moved->GetUIManager();
    const bool isDocked = dockItem && uiManager->DropDockDrag(point);
    if (alive) dockItem = nullptr;
    moved->ResumeLayout();
    // Returns the focus to the document before the empty frame closes. Otherwise the window behind the frame
    // would get the focus.
    if (isDocked) ReturnFocusAfterUse(moved->GetFrameworkManager());
}

void WMFCToolFrameVisual::OnMoveCancel() {
    if (std::exchange(dockItem, nullptr)) frame->GetUIManager()->CancelDockDrag();
    frame->ResumeLayout();
}

// While a panel is active, the frame of its document also looks active. If the panel belongs to no document,
// the frame of the active document looks active, too.
BOOL WMFCToolFrameVisual::OnNcActivate(BOOL active) {
    const Alive alive(this);
    const BOOL result = WMFCFrameVisual::OnNcActivate(active);
    WUserInterfaceMgr* uiManager = alive && frame->IsToolWindow() ? frame->GetUIManager() : nullptr;
    if (!uiManager) return result;
    WFrameWindow* document = main.FindDocumentFrameOf(*frame);
    if (!document) document = uiManager->FindActiveViewFrame();
    if (document && document != frame)
        ::SendMessageW(document->GetNativeHandle().GetWindow(), WM_NCACTIVATE, active, 0);
    return result;
}

// The user can also drag a frame by the area that its panels or documents leave free.
LRESULT WMFCToolFrameVisual::OnNcHitTest(CPoint) {
    const WContainer* container = &frame->GetContent();
    while (container &&
           (container == &frame->GetContent() || dynamic_cast<const WDockHostElement*>(container))) {
        const auto& children = container->GetChildren();
        container = children.empty() ? nullptr : dynamic_cast<const WContainer*>(children.front());
    }
    return dynamic_cast<const WViewHostElement*>(container) ? HTCAPTION : Default();
}
