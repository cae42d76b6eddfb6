/*
 * Passes the host's window-style calls on to one platform view and keeps its own record of the
 * area still to be painted. Invalidating adds to two regions, updateRegion and nextUpdate.
 * Painting covers the bounding box of the first, then replaces it with the second, which by then
 * holds what the host invalidated while it painted. Liquid zoom runs through the same platform
 * view: the host's view is told before and after it, and the data source, if there is one, gets
 * the resulting status.
 */
#include "xplatform/DocumentView.h"

#include <algorithm>

#include "binding/ActiveViewDataContextDS.h"
#include "core/PlatformCreators.h"
#include "platform/host.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "xplatform/DocumentViewDS.h"

ILiquidZoomPanView* ILiquidZoomPanView::Of(ITamsoCmn_View* view) {
    void* found = nullptr;
    return view && view->QueryViewInterface(kLiquidZoomPanViewId, &found)
               ? static_cast<ILiquidZoomPanView*>(found)
               : nullptr;
}

namespace Framework::UI::Experimental {
namespace {

CRect ClampTo(const CRect& rect, const CRect& into) {
    return {std::max(rect.left, into.left), std::max(rect.top, into.top), std::min(rect.right, into.right),
            std::min(rect.bottom, into.bottom)};
}

}  // namespace

WDocumentView::WDocumentView() {
    DefineEventHandlers();
    TmsUtils::Singleton<ElementsThatCapture>::GetInstance().Register(this);
}

WDocumentView::~WDocumentView() { TmsUtils::Singleton<ElementsThatCapture>::GetInstance().UnRegister(this); }

// The element

bool WDocumentView::CreatePlatformElement(const IPlatformElement& parent, ITamsoCmn_View* newView) {
    constexpr int liquidInterval = 7;
    // Must be set first: GetLiquidZoomPanView below and GetDocumentViewDS in ReplacePlatformView
    // both start from this pointer.
    view = newView;
    if (GetLiquidZoomPanView()) wheelPanConverter.SetPanUpdateInterval(liquidInterval);
    IPlatformDocumentView::RequestHandlers requests;
    IPlatformDocumentView::EventHandlers events;
    CreatePlatformElementHandlers(requests, events);
    // If no creator is registered, the present platform view is moved out and swapped straight
    // back in. It is thus kept, and the result tells whether there was one.
    const auto& create = GetPlatformElementCreators().documentView;
    return create ? ReplacePlatformView(create(parent, requests, events))
                  : ReplacePlatformView(std::move(platformView));
}

// Leaves `view` as it is. If the other overload has not run, that is null, so there is neither a
// data source nor liquid zoom.
bool WDocumentView::CreatePlatformElement(PEHandle parent) {
    createdWithHandle = true;
    IPlatformDocumentView::RequestHandlers requests;
    IPlatformDocumentView::EventHandlers events;
    CreatePlatformElementHandlers(requests, events);
    const auto& create = GetPlatformElementCreators().documentViewInHandle;
    return create ? ReplacePlatformView(create(parent, requests, events))
                  : ReplacePlatformView(std::move(platformView));
}

bool WDocumentView::ReplacePlatformView(std::unique_ptr<IPlatformDocumentView> created) {
    // After the swap, `created` holds the former view, which is destroyed only when this call is
    // over. By then the new one is already in place.
    platformView.swap(created);
    if (WDocumentViewDS* source = platformView ? GetDocumentViewDS() : nullptr)
        source->SetDisplayType(static_cast<int>(platformView->GetDisplayType()));
    // With this id, the frame can pass the wheel to the view under the pointer, even if another window has
    // the focus.
    if (platformView)
        SetWindowLongPtrW(platformView->GetViewHandle().GetWindow(), GWLP_ID, AFX_IDW_PANE_FIRST);
    Invalidate(1);
    return platformView != nullptr;
}

void WDocumentView::DestroyPlatformElement() {
    // Empties the member before the former view is destroyed. A call that comes back in during the
    // destruction finds null and does nothing, instead of using a half-destroyed object.
    const std::unique_ptr<IPlatformDocumentView> former = std::move(platformView);
}

bool WDocumentView::IsWindowVisible() const {
    const IPlatformElement* element = GetPlatformElement();
    return element && element->IsVisible();
}
bool WDocumentView::SetPaintHelperLPtoDPMatrix(const MATRIX& matrix) {
    return platformView && platformView->SetPaintHelperLPtoDPMatrix(matrix);
}
void WDocumentView::RepaintFromCanvas(CRect* rect) {
    if (platformView) platformView->RepaintFromCanvas(rect);
}

// The functions of CWnd

__DCXDC* WDocumentView::GetDCXDC() {
    // The caller gets an object even if there is no canvas, and has to hand it to ReleaseDCXDC in
    // either case.
    __DCXDC* dc = DcxCreateEmptyDCXDC();
    if (SkCanvas* canvas = platformView ? platformView->GetCanvas() : nullptr) dc->SetSkCanvas(canvas);
    return dc;
}
void WDocumentView::ReleaseDCXDC(__DCXDC* dc) {
    // The canvas is read from `dc`, so it has to be given back before `dc` is deleted.
    if (dc && platformView) platformView->ReleaseCanvas(dc->getSkCanvas());
    delete dc;
}
void WDocumentView::SetCapture() {
    if (HasMouseCapture()) return;
    TmsReleaseCapture();
    if (platformView) platformView->SetCapture();
}
void WDocumentView::ReleaseMouseCapture() {
    if (platformView) platformView->ReleaseMouseCapture();
}
void WDocumentView::SetFocus() {
    if (IPlatformElement* element = GetPlatformElement()) element->SetFocus(0);
}
IPlatformScrollbar* WDocumentView::GetScrollbar(ScrollbarOrientation orientation) {
    return platformView ? platformView->GetScrollbar(orientation) : nullptr;
}
void WDocumentView::ScrollWindow(int dx, int dy, const RECT* scroll, const RECT* clip) {
    if (!platformView) return;
    platformView->ScrollWindow(dx, dy, scroll, clip);
    // Invalidates the area that scrolling has uncovered. Areas still to be painted have moved with the
    // content, so their new places are invalidated, too.
    const CPoint distance(dx, dy);
    // Null for `scroll` or `clip` stands for the whole client area. `area` is what moves, `limit`
    // is where changes may show.
    const CRect client = platformView->GetClientRect(), area = scroll ? client & CRect(*scroll) : client,
                limit = clip ? client & CRect(*clip) : client;
    // Example: in a client area 100 high, dy = -10 moves the content up. The moved area covers
    // -10..90, so subtracting it from 0..100 leaves the strip 90..100 to be painted.
    Tms2D::Region outdated(area & limit);
    outdated.SubtractRect(area + distance);
    // With the same dy, a pending part at 50..60 is added again at 40..50. Its old place stays
    // pending as well, because nothing is taken out of updateRegion here.
    for (SkRegion::Iterator each(updateRegion.Get()); !each.done(); each.next())
        outdated.Union(((SkiaUtility::SkIRectToCRect(each.rect()) & area) + distance) & limit);
    // InvalidateRect changes updateRegion, so it may be called only now that the loop over that
    // region has ended.
    for (SkRegion::Iterator each(outdated.Get()); !each.done(); each.next()) {
        const CRect rect = SkiaUtility::SkIRectToCRect(each.rect());
        InvalidateRect(&rect, 0);
    }
}
void WDocumentView::AutopanProcessEvents(int flags) {
    if (IPlatformElement* element = GetPlatformElement()) element->ProcessEvents(flags);
}
void WDocumentView::GetWindowRect(RECT* rect) const {
    if (rect) *rect = platformView ? platformView->GetWindowRect() : CRect();
}
void WDocumentView::GetClientRect(RECT* rect) const {
    if (rect) *rect = platformView ? platformView->GetClientRect() : CRect();
}
void WDocumentView::ScreenToClient(POINT* point) const {
    // The element converts rectangles, so the point travels as one without width or height, and
    // its top left corner is the answer. Without an element, the point keeps its value.
    const IPlatformElement* element = GetPlatformElement();
    if (point && element)
        *point = element->ScreenToClient({point->x, point->y, point->x, point->y}).TopLeft();
}
void WDocumentView::ClientToScreen(RECT* rect) const {
    const IPlatformElement* element = GetPlatformElement();
    if (rect && element) *rect = element->ClientToScreen(CRect(*rect));
}
void WDocumentView::ClientToScreen(POINT* point) const {
    const IPlatformElement* element = GetPlatformElement();
    if (point && element)
        *point = element->ClientToScreen({point->x, point->y, point->x, point->y}).TopLeft();
}
void WDocumentView::GetMousePosition(CPoint& point) const {
    if (platformView) platformView->GetMousePosition(point);
}

// The area still to be painted

CRect WDocumentView::ClampRectToClientRect(const CRect& rect) const {
    if (rect.IsRectEmpty()) return rect;
    return platformView ? ClampTo(rect, platformView->GetClientRect()) : CRect();
}

void WDocumentView::ClampUpdateRegionToClientRect() {
    // The view may have shrunk since the area was recorded. If the bounding box sticks out, the
    // region becomes the clamped box and loses its gaps: parts at 0..10 and 90..120 in a client
    // width of 100 turn into 0..100. That may paint more than needed, but never less.
    const CRect bounds = updateRegion.GetBoundingBox();
    if (const CRect clamped = ClampRectToClientRect(bounds); clamped != bounds) updateRegion.SetRect(clamped);
}

void WDocumentView::Invalidate(int erase) {
    IPlatformElement* element = GetPlatformElement();
    if (!element) return;
    element->Invalidate(CRect(), erase != 0);
    // Replacing is enough here, since the client rectangle covers whatever was pending inside the
    // view. `platformView` cannot be null, as `element` came from it.
    updateRegion.SetRect(platformView->GetClientRect());
    nextUpdate.SetRect(platformView->GetClientRect());
}

void WDocumentView::InvalidateRect(const RECT* rect, int erase) {
    const CRect clamped = ClampRectToClientRect(rect ? CRect(*rect) : CRect());
    if (IPlatformElement* element = GetPlatformElement()) element->Invalidate(clamped, erase != 0);
    // Null adds the whole client area to the regions, while a rectangle adds only its part inside
    // the view.
    const CRect outdated = rect ? clamped : platformView ? platformView->GetClientRect() : CRect();
    updateRegion.Union(outdated);
    nextUpdate.Union(outdated);
}

void WDocumentView::ValidateRect(const RECT* rect) {
    // Both regions have to give up the area. If it stayed in nextUpdate, the end of the next paint
    // could bring it back into updateRegion.
    for (Tms2D::Region* const region : {&updateRegion, &nextUpdate})
        rect ? region->SubtractRect(CRect(*rect)) : region->Clear();
}

void WDocumentView::UpdateWindow() {
    ClampUpdateRegionToClientRect();
    const CRect pending = updateRegion.GetBoundingBox();
    if (platformView && !pending.IsRectEmpty()) platformView->UpdateNow(pending);
}

int WDocumentView::GetUpdateRect(RECT* rect, int) {
    if (!rect) return 0;
    ClampUpdateRegionToClientRect();
    *rect = updateRegion.GetBoundingBox();
    // Tells only that `rect` was filled in. The rectangle may still be empty, so callers have to
    // look at it.
    return 1;
}

void WDocumentView::InvalidateRgn(Tms2D::Region* region, int erase) {
    // Only the bounding box counts, so gaps in the region are invalidated, too. `region` must not
    // be null.
    const CRect bounds = region->GetBoundingBox();
    InvalidateRect(&bounds, erase);
}

int WDocumentView::GetUpdateRgn(Tms2D::Region& region, int) {
    ClampUpdateRegionToClientRect();
    region = updateRegion;
    return 0;
}

void WDocumentView::PaintContent(SkCanvas* canvas) {
    if (!canvas || !platformView) return;
    const CRect base = SkiaUtility::SkIRectToCRect(SkiaUtility::GetBaseLayerRect(canvas));
    // Returning here or below leaves updateRegion untouched, so the area remains pending for a
    // later paint.
    if (base.Width() == 0 && base.Height() == 0) return;
    ClampUpdateRegionToClientRect();
    const CRect pending = updateRegion.GetBoundingBox();
    if (pending.IsRectEmpty()) return;
    const DCXCDC dc(canvas);
    canvas->save();
    canvas->clipRect(SkiaUtility::CRectToSkRect(pending));
    // Has to be cleared right before onPaint, so that it gathers only what is invalidated from now
    // on. If 0..50 is painted and the host invalidates 20..30 meanwhile, 20..30 is what remains
    // pending afterwards.
    nextUpdate.Clear();
    TmsPlatform::CallProgram(L"onPaint of a view", [&] { onPaint(dc); });
    canvas->restore();
    updateRegion = nextUpdate;  // what the host has invalidated while it painted
}

// Zooms that follow the fingers

WDocumentViewDS* WDocumentView::GetDocumentViewDS() const {
    return view ? FindDataSource<WDocumentViewDS>(view->GetDataContext()) : nullptr;
}

double WDocumentView::StartLiquidZoomPan(MATRIX matrix) {
    WDocumentViewDS* source = GetDocumentViewDS();
    // Without a data source, liquid zoom counts as allowed.
    if (source && !source->enableLiquidZoomPan) return 0;
    if (ILiquidZoomPanView* liquid = GetLiquidZoomPanView()) liquid->OnZoomPanStarting();
    const double value = platformView ? platformView->StartLiquidZoomPan(matrix) : 0;
    // Whether the zoom runs is judged by the platform view's matrix, not by `value`. The host's
    // view may therefore get OnZoomPanStarting without OnZoomPanStarted.
    const bool hasStarted = IsLiquidZoomPanUnderway();
    if (ILiquidZoomPanView* liquid = hasStarted ? GetLiquidZoomPanView() : nullptr)
        liquid->OnZoomPanStarted();
    if (source) source->SetLiquidZoomPanStatus(hasStarted ? L"started" : L"not-started");
    return hasStarted ? value : 0;
}

void WDocumentView::EndLiquidZoomPan() {
    WDocumentViewDS* source = GetDocumentViewDS();
    if (source && !source->enableLiquidZoomPan) return;
    // Read before the zoom ends, so that both notices below carry the same matrix. If no zoom is
    // underway, they get the identity matrix.
    const std::optional<MATRIX> underway =
        platformView ? platformView->GetLiquidZoomPanMatrix() : std::nullopt;
    const MATRIX matrix = underway.value_or(TmsMath::IdentityMatrix);
    if (ILiquidZoomPanView* liquid = GetLiquidZoomPanView()) liquid->OnZoomPanEnding(matrix);
    if (platformView) platformView->EndLiquidZoomPan();
    if (ILiquidZoomPanView* liquid = GetLiquidZoomPanView()) liquid->OnZoomPanEnded(matrix);
    if (source) source->SetLiquidZoomPanStatus(L"stopped");
}

void WDocumentView::OnZoomPanNotice(bool ended) {
    ILiquidZoomPanView* liquid = IsLiquidZoomPanUnderway() ? GetLiquidZoomPanView() : nullptr;
    if (!ended) {
        if (liquid) liquid->OnUnderwayNotice0();
        return;
    }
    if (liquid) liquid->OnUnderwayNotice1();
    WDocumentViewDS* source = GetDocumentViewDS();
    // Asks again whether a zoom is underway, because the notice above may have changed that. An
    // end through EndLiquidZoomPan has already set "stopped", so only a zoom that is gone while
    // its status still says "started" is reported as cancelled.
    if (source && source->liquidZoomPanStatus == L"started" && !IsLiquidZoomPanUnderway())
        source->SetLiquidZoomPanStatus(L"error-cancelled");
}

}  // namespace Framework::UI::Experimental
