/*
 * Arranges a strip of page tabs, a drag handle and a horizontal scroll bar side by side in one
 * view. Dragging the handle turns the pointer's place into the share of the width that the tabs
 * get; SetOccupencyRatio limits and stores that share, and RecalcLayout places the children from
 * it. Create has to come first: before it there is no strip, and the setters for behaviors do
 * nothing. When the program is idle, UpdateTabs checks whether the number of tabs calls for a new
 * layout.
 */
#include "frames/TabView.h"

#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"

#include <algorithm>

namespace {

constexpr UINT scrollBarId = 0xEA00, dragWndId = 0xEA01, tabWndId = 0xEA02;

// Number of WDragWnd objects, and their common cursor, which is released with the last of them.
int handleCount = 0;
TmsStringT<wchar_t> handleCursor;

// The system metric is in pixels at the system's DPI. It is converted to logical units first and
// then scaled with the metrics of the window, whose DPI may differ.
int GetScrollBarHeight(const Glazier::IMetrics& metrics) {
    return metrics.ScaleV(Glazier::IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CYHSCROLL)));
}

}  // namespace

// The drag handle

WDragWnd::WDragWnd(WTabView& owner) : owner(owner) {
    if (handleCount++ == 0) handleCursor = L"88b7043c-35b2-119b-4f91-75e82b7b7ed6";
}

WDragWnd::~WDragWnd() {
    DestroyWindow();
    if (--handleCount == 0) handleCursor = {};
}

const AFX_MSGMAP* WDragWnd::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {
                                                           On<WM_LBUTTONDOWN, &WDragWnd::OnLButtonDown>(),
                                                           On<WM_LBUTTONUP, &WDragWnd::OnLButtonUp>(),
                                                           On<WM_CREATE, &WDragWnd::OnCreate>(),
                                                           On<WM_SETCURSOR, &WDragWnd::OnSetCursor>(),
                                                           On<WM_MOUSEMOVE, &WDragWnd::OnMouseMove>(),
                                                           On<WM_PAINT, &WDragWnd::OnPaint>(),
                                                       });
    return &map;
}

int WDragWnd::OnCreate(CREATESTRUCT* create) {
    const int result = CWnd::OnCreate(create);
    position.x = create->x;
    return result;
}

// The mouse capture is the only sign that a drag is running: the handlers for moving and releasing
// test it instead of a flag.
void WDragWnd::OnLButtonDown(UINT, CPoint) { SetCapture(); }

void WDragWnd::OnMouseMove(UINT flags, CPoint point) {
    if (GetCapture() != this || point.x == lastPoint.x) return CWnd::OnMouseMove(flags, point);
    FollowPointer(point);
}

void WDragWnd::OnLButtonUp(UINT flags, CPoint point) {
    if (GetCapture() != this) return CWnd::OnLButtonUp(flags, point);
    TmsReleaseCapture();
    if (point.x != lastPoint.x) FollowPointer(point);
    lastPoint = CPoint();
}

// Puts the handle's left edge under the pointer, as far as ClampRatio allows. With the handle at x
// = 240 in a view 1000 wide, a pointer at 10 inside the handle maps to 250, so the ratio is 0.25.
// lastPoint is stored before the mapping, because the mouse handlers compare it with points
// relative to the handle.
void WDragWnd::FollowPointer(CPoint point) {
    lastPoint = point;
    MapWindowPoints(&owner, &point, 1);
    position = point;
    CRect client;
    owner.GetClientRect(&client);
    if (client.Width() > 0) owner.SetOccupencyRatio(static_cast<double>(position.x) / client.Width());
}

BOOL WDragWnd::OnSetCursor(CWnd*, UINT, UINT) {
    Framework::SetCursor(handleCursor, m_hWnd);
    return TRUE;
}

void WDragWnd::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef());

    CPen pen(PS_SOLID, 1, Glazier::SchemeColorAt(Glazier::Color_StripBorder).ToColorRef());
    CPen* const former = dc.SelectObject(&pen);
    // LineTo leaves out the end point of a line, so the line to `left - 1` still paints the pixel
    // at the left edge.
    dc.MoveTo(client.right - 1, client.bottom);
    dc.LineTo(client.right - 1, client.top);
    dc.LineTo(client.left - 1, client.top);
    dc.SelectObject(former);

    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    client.DeflateRect(metrics.ScaleV(2), 0);
    Glazier::WGlazier(metrics).DrawToolbarGripper(&dc, client);
}

// The view

const CRuntimeClass WTabView::classWTabView = {"WTabView", sizeof(WTabView), 0xFFFF,
                                               []() -> CObject* { return new WTabView; }, &CWnd::classCWnd};

namespace {
const bool isRegistered = (AfxClassInit(WTabView::GetThisClass()), true);
}

// Destroying the window here, not in the base class, keeps WindowProc and `mixins` available for
// its last messages. Both are out of reach once this destructor has ended.
WTabView::~WTabView() {
    dragWnd.reset();
    scrollBar.reset();
    tabWnd.reset();
    DestroyWindow();
}

BOOL WTabView::Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect,
                      CWnd* parent, UINT id, void* context) {
    // Messages arrive while CWnd::Create is still running and pass through `mixins` in WindowProc,
    // so the list is filled first. The check keeps a second call from adding the colors again.
    if (mixins.IsEmpty()) mixins.Add(&colors);
    if (!CWnd::Create(className, title, style, rect, parent, id, context)) return FALSE;

    constexpr DWORD childStyle = WS_CHILD | WS_VISIBLE;
    tabWnd = std::make_unique<WSheetTabWnd>();
    tabWnd->SetShowFrameName(showTabNames);
    if (!tabWnd->Create(childStyle, CRect(), this, tabWndId)) return FALSE;
    scrollBar = std::make_unique<CScrollBar>();
    if (!scrollBar->Create(childStyle | SBS_HORZ, CRect(), this, scrollBarId)) return FALSE;
    dragWnd = std::make_unique<WDragWnd>(*this);
    if (!dragWnd->Create(AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), L"", childStyle, CRect(), this,
                         dragWndId))
        return FALSE;
    RecalcLayout();  // the size message came before the children were created
    return TRUE;
}

void WTabView::InitEventMap() {
    if (BeginEventMap()) Listen<&WTabView::UpdateTabs>(L"AppIdle", this);
}

const AFX_MSGMAP* WTabView::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {
                                                           On<WM_PAINT, &WTabView::OnPaint>(),
                                                           On<WM_SIZE, &WTabView::OnSize>(),
                                                           On<WM_HSCROLL, &WTabView::OnHScroll>(),
                                                           On<WM_VSCROLL, &WTabView::OnVScroll>(),
                                                       });
    return &map;
}

LRESULT WTabView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CWnd::WindowProc(message, wParam, lParam); });
}

BOOL WTabView::PreTranslateMessage(MSG* message) {
    return mixins.PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
}

void WTabView::SetUpdateTabBehavior(const std::shared_ptr<WUpdateTabBehavior>& behavior) {
    if (tabWnd) tabWnd->SetUpdateBehavior(behavior);
}

void WTabView::SetStatusButtonBehavior(const std::shared_ptr<WBehavior>& behavior) {
    if (tabWnd) tabWnd->SetStatusButtonBehavior(behavior);
}

void WTabView::SetInsertThingBehavior(const std::shared_ptr<WInsertBeforeBehavior>& before,
                                      const std::shared_ptr<WInsertAfterBehavior>& after) {
    if (tabWnd) tabWnd->SetInsertThingBehavior(before, after);
}

void WTabView::InvalidateScaling() {
    if (tabWnd) tabWnd->RecalcLayout();
}

int WTabView::GetTabControlHeight() const {
    if (tabWnd) return tabWnd->GetTabControlHeight();
    return Glazier::Metrics(this).ScaleV(
        Glazier::IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CYHSCROLL) + 2));
}

// `min` is the room that the tabs need at the left. `max` is not a position but the room to keep
// free at the right for the scroll bar: ClampRatio subtracts it from the width.
int WTabView::GetMinMaxDragWndSpace(int& min, int& max) {
    min = tabWnd ? tabWnd->GetScrollButWidth() : 0;
    max = GetSystemMetrics(SM_CXHSCROLL) + GetSystemMetrics(SM_CXHTHUMB) + GetSystemMetrics(SM_CYHSCROLL);
    return 1;
}

// `width` must be above 0, which SetOccupencyRatio and RecalcLayout check. With width 1000, min 60
// and max 50, the range is 0.06 to 0.95, so 0.98 becomes 0.95. With width 40, `high` is -0.25, and
// RecalcLayout raises the negative width of the tabs to 0.
double WTabView::ClampRatio(double ratio, int width) {
    int min = 0, max = 0;
    GetMinMaxDragWndSpace(min, max);
    const double low = std::max(0.0, static_cast<double>(min) / width);
    const double high = std::min(1.0, static_cast<double>(width - max) / width);
    // If the window is too narrow (low > high), returns `high`, so that the tabs lose room before the scroll
    // bar does.
    return std::min(std::max(low, ratio), high);
}

BOOL WTabView::SetOccupencyRatio(double ratio) {
    CRect client;
    GetClientRect(&client);
    if (client.IsRectEmpty()) return FALSE;
    ratio = ClampRatio(ratio, client.Width());
    // The limited value is compared and stored, so dragging on beyond a limit causes no further
    // layout.
    if (std::exchange(occupancyRatio, ratio) != ratio) RecalcLayout();
    return TRUE;
}

int WTabView::SetFlipperShowingThreshold(int count) {
    if (std::exchange(flipperThreshold, count) != count) RecalcLayout();
    return 1;
}

void WTabView::UpdateTabs() {
    const int count = tabWnd ? tabWnd->GetItemCount() : 0;
    const int last = std::exchange(lastTabCount, count);
    // Only crossing the threshold matters: with a threshold of 3, going from 3 to 4 tabs or back
    // starts a layout, but going from 4 to 5 does not.
    if ((last > flipperThreshold) != (count > flipperThreshold)) RecalcLayout();
}

void WTabView::RecalcLayout() {
    CRect client;
    GetClientRect(&client);
    if (client.Height() <= 1 || client.Width() <= 0) return;

    const int width = client.Width();
    // The limited ratio is not written back, so a window that was narrow for a while gets its
    // former division again when it is widened. Without a scroll bar, the tabs may use the whole
    // width.
    const double ratio = ScrollBarShown() ? ClampRatio(occupancyRatio, width) : 1;
    const int tabsWidth = TabsShown() ? std::max(static_cast<int>(width * ratio), 0) : 0;
    const int dragWidth = DragShown() ? std::max(Glazier::Metrics(dragWnd.get()).DpiX() * 10 / 96, 1) : 0;
    const int barHeight = GetScrollBarHeight(Glazier::Metrics(this));

    constexpr UINT flags = SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOOWNERZORDER;
    // The new places are collected and applied together, so the children do not move one after
    // another. Each DeferWindowPos may return another handle, which the next call must use.
    HDWP batch = BeginDeferWindowPos(3);
    if (ScrollBarShown()) {
        // With width 1000, ratio 0.25 and a handle 10 wide, the tabs take 0 to 250, the handle 250
        // to 260, and the scroll bar the remaining 740 pixels.
        const int x = tabsWidth + dragWidth;
        batch = DeferWindowPos(batch, scrollBar->m_hWnd, nullptr, client.left + x,
                               client.Height() - barHeight, std::max(width - x, 0), barHeight, flags);
    }
    if (TabsShown())
        batch = DeferWindowPos(batch, tabWnd->m_hWnd, nullptr, client.left, client.top, tabsWidth,
                               client.Height(), flags);
    if (DragShown())
        batch = DeferWindowPos(batch, dragWnd->m_hWnd, nullptr, client.left + tabsWidth, client.top,
                               dragWidth, client.Height(), flags);
    EndDeferWindowPos(batch);
}

void WTabView::ShowTabs() {
    if (!tabWnd) return;
    tabWnd->ShowTabs();
    tabsShown = true;
    RecalcLayout();
}

void WTabView::HideTabs() {
    if (!tabWnd) return;
    tabWnd->HideTabs();
    tabsShown = false;
    RecalcLayout();
}

void WTabView::ShowDrag() {
    if (!dragWnd) return;
    dragWnd->ShowWindow(SW_SHOWNORMAL);
    dragShown = true;
    RecalcLayout();
}

void WTabView::HideDrag() {
    if (!dragWnd) return;
    dragWnd->ShowWindow(SW_HIDE);
    dragShown = false;
    RecalcLayout();
}

void WTabView::ShowScrollBar() {
    if (!scrollBar) return;
    scrollBar->ShowWindow(SW_SHOW);
    RecalcLayout();
}

void WTabView::HideScrollBar() {
    if (!scrollBar) return;
    scrollBar->ShowWindow(SW_HIDE);
    RecalcLayout();
}

void WTabView::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    // The scroll bar fills only the bottom of its column, so this background is what shows above
    // it.
    dc.FillSolidRect(&client, Glazier::SchemeColorAt(Glazier::Color_Page).ToColorRef());
}

void WTabView::OnSize(UINT type, int width, int height) {
    if (type != SIZE_MINIMIZED && width >= 2 && height >= 2) RecalcLayout();
    CWnd::OnSize(type, width, height);
}

// Passes the message on as if the scroll bar were a child of the parent window, which can tell by
// the window handle which bar was moved. `bar` is null for a window's own standard scroll bars;
// those messages are not forwarded.
void WTabView::ForwardScroll(UINT message, UINT code, UINT position, CScrollBar* bar) {
    CWnd* const parent = GetParent();
    if (bar && parent)
        parent->SendMessage(message, MAKEWPARAM(code, position), reinterpret_cast<LPARAM>(bar->m_hWnd));
}
