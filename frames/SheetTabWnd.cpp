/*
 * Runs a strip of page tabs, with buttons to the left of them for adding pages and stepping
 * through them. RecalcLayout places the buttons and sets `geometry.origin`, where the tabs begin;
 * ResetTabCtrl lays out the tabs in logical coordinates, and `scrollOffset` shifts them for
 * painting and hit testing. Clicks, hovering drags and page buttons meet in DoMouseClick, which
 * selects a tab and then calls a behavior of the host. Such calls may destroy the strip, so
 * methods that go on afterwards check a CWnd::Alive first. UpdateUI refreshes the caption and the
 * buttons when the application is idle.
 */
#include "frames/SheetTabWnd.h"

#include <algorithm>

#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "items/AfterUse.h"
#include "platform/ole/memory.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

namespace {

using Str = TmsStringT<wchar_t>;

constexpr const wchar_t* addIcon = L"guid://af8d6483-ff71-4c14-a72f-adc7beb0737e";
constexpr const wchar_t* ofText = L"4e7f7f87-2567-47e7-b816-a406f5c10340";

COLORREF Color(unsigned number) { return Glazier::SchemeColorAt(number).ToColorRef(); }

// Weighs the channels by how bright they look. The weights add up to 1, so the result lies between
// 0 and 255.
double Luminance(COLORREF c) { return 0.3 * GetRValue(c) + 0.59 * GetGValue(c) + 0.11 * GetBValue(c); }

COLORREF SelectedTextColor() {
    const double text = Luminance(Color(Glazier::Color_Text)),
                 face = Luminance(Color(Glazier::Color_SelectedTab));
    // Text and face are too similar if both lie on the same side of 128. For example, 20 on 90
    // switches to Color_Field, while 20 on 230 keeps Color_Text. A value of exactly 128 belongs to
    // both sides.
    const bool isAlike = (text <= 128 && face <= 128) || (text >= 128 && face >= 128);
    return Color(isAlike ? Glazier::Color_Field : Glazier::Color_Text);
}

void FocusDocument() { ReturnFocusAfterUse(AppFramework().GetFrameworkManager()); }

}  // namespace

// Drops

DWORD CTabOleDropTarget::OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    // Null for a window of another class. OnDataOver then refuses the data.
    tabWnd = dynamic_cast<WSheetTabWnd*>(window);
    enterPoint = point;
    return OnDataOver(window, std::move(data), keyState, point);
}

DWORD CTabOleDropTarget::OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keyState, CPoint point) {
    if (!tabWnd) return DROPEFFECT_NONE;
    const int tab = tabWnd->HitTest(point);
    const bool isPage = data.Has(TmsClip::formats::ObjectsPageTab());
    if (isPage && !tabWnd->dragsPage) return DROPEFFECT_NONE;  // a page of another document
    // Restarts the timer only when the pointer gets to another tab, so that resting on one tab
    // lets it run out. A dragged page starts no timer, because selecting another tab would change
    // which page is moved.
    if (tab != hoverTab && !isPage) {
        StopHoverTimer();
        hoverTimer = tabWnd->SetTimer(WSheetTabWnd::HoverTimer, GetDoubleClickTime());
        hoverTab = tab;
        hoverPoint = point;
    }
    if (tab == WSheetTabWnd::HitTabNone) return DROPEFFECT_NONE;
    return keyState & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
}

bool CTabOleDropTarget::OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) {
    // Reset clears `tabWnd`, so the strip is remembered first.
    WSheetTabWnd* const strip = tabWnd;
    // Only the horizontal distance from the point of entry counts: from x = 100, a drop at 110 is
    // ignored and one at 111 is a drag.
    const bool isDrag = std::abs(point.x - enterPoint.x) > 10;  // short movements are no drag
    Reset();
    if (strip && isDrag && data.Has(TmsClip::formats::ObjectsPageTab())) {
        const std::shared_ptr<WUpdateTabBehavior> pages = strip->GetUpdateTabBeh();
        // The dragged page is the selected one, since the click that began the drag has selected
        // it. The target may be HitTabNone if the drop is beside the tabs.
        const int from = strip->GetCurSel(), to = strip->HitTest(point);
        const UINT mode = (effect & DROPEFFECT_MOVE ? 1u : 0u) | (effect & DROPEFFECT_COPY ? 8u : 0u);
        const CWnd::Alive alive(strip);
        if (pages) pages->DoPageTabMoveOrCopy(from, to, mode);
        // The drop target is a member of the strip and is gone with it, so not even the base class
        // may be called then.
        if (!alive) return true;
    }
    return TmsClip::DropTarget::OnDataDrop(window, std::move(data), effect, point);
}

void CTabOleDropTarget::OnDragLeave(CWnd* window) {
    Reset();
    TmsClip::DropTarget::OnDragLeave(window);
}

void CTabOleDropTarget::StopHoverTimer() {
    // Needs `tabWnd` to kill the timer, which is why Reset calls this before clearing the pointer.
    if (hoverTimer && tabWnd) tabWnd->KillTimer(hoverTimer);
    hoverTimer = 0;
}

void CTabOleDropTarget::Reset() {
    StopHoverTimer();
    tabWnd = nullptr;
    hoverTab = -1;
    enterPoint = hoverPoint = CPoint();
}

// The strip

const CRuntimeClass WSheetTabWnd::classWSheetTabWnd = {"WSheetTabWnd", sizeof(WSheetTabWnd), 0xFFFF, nullptr,
                                                       &CWnd::classCWnd};

WSheetTabWnd::WSheetTabWnd()
    : addBefore(
          &mixinHost, [this] { OnAddBefore(); }, false, Glazier::Style_StripButton, addIcon),
      rewind(
          &mixinHost, [this] { OnRewindTabScroll(); }, false, Glazier::Style_StripButton,
          L"guid://3a7707e7-af42-4f56-b607-d52e407216a1"),
      previous(
          &mixinHost, [this] { OnPreviousTabScroll(); }, true, Glazier::Style_StripButton,
          L"guid://cacb4793-d990-498b-b611-374404661dca"),
      status(
          &mixinHost, [this] { OnXOfNTabScrollAsync(); }, false, Glazier::Style_StripButton, Str()),
      next(
          &mixinHost, [this] { OnNextTabScroll(); }, true, Glazier::Style_StripButton,
          L"guid://dd56648b-cbfe-46b3-8ffa-192161db2d15"),
      fastForward(
          &mixinHost, [this] { OnFastForwardTabScroll(); }, false, Glazier::Style_StripButton,
          L"guid://7d480fb4-aa57-4b8b-b2d0-ed28c7bac20a"),
      addAfter(
          &mixinHost, [this] { OnAddAfter(); }, false, Glazier::Style_StripButton, addIcon) {
    // Lets the buttons see the messages of the strip, which WindowProc and PreTranslateMessage
    // pass to `mixins` first.
    for (Button* button : {&addBefore, &rewind, &previous, &next, &fastForward, &addAfter, &status})
        mixins.Add(button);
}

WSheetTabWnd::~WSheetTabWnd() {
    WBindingEngine::OnObjectDestroyed(this);
    for (const std::weak_ptr<WTabBehavior>& known : behaviors)
        if (const auto behavior = known.lock(); behavior && behavior->tabWnd == this)
            behavior->tabWnd = nullptr;
    dropTarget.StopHoverTimer();
    dropTarget.Revoke();
    DestroyWindow();
    // The tabs are freed last, because messages that arrive while the window is being destroyed
    // may still read them.
    for (int i = 0; i < tabCount; ++i) delete tabs[i];
}

BOOL WSheetTabWnd::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    // Without CS_DBLCLKS, the strip would never receive double clicks.
    return CWnd::Create(AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), L"",
                        style | WS_CLIPCHILDREN, rect, parent, id);
}

void WSheetTabWnd::InitEventMap() {
    if (BeginEventMap()) Listen<&WSheetTabWnd::UpdateUI>(L"AppIdle", this);
}

const AFX_MSGMAP* WSheetTabWnd::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_CREATE, &WSheetTabWnd::OnCreate>(),
                                    On<WM_PAINT, &WSheetTabWnd::OnPaint>(),
                                    On<WM_LBUTTONDOWN, &WSheetTabWnd::OnLButtonDown>(),
                                    On<WM_ERASEBKGND, &WSheetTabWnd::OnEraseBkgnd>(),
                                    On<WM_RBUTTONUP, &WSheetTabWnd::OnRButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &WSheetTabWnd::OnLButtonDblClk>(),
                                    On<WM_TIMER, &WSheetTabWnd::OnTimer>(),
                                    On<WM_SIZE, &WSheetTabWnd::OnSize>(),
                                    On<WM_MOUSEMOVE, &WSheetTabWnd::OnMouseMove>(),
                                    On<WM_MOUSELEAVE, &WSheetTabWnd::OnMouseLeave>(),
                                    On<Glazier::WM_COLORSCHEMECHANGED, &WSheetTabWnd::OnThemeChanged>(),
                                });
    return &map;
}

LRESULT WSheetTabWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CWnd::WindowProc(message, wParam, lParam); });
}

BOOL WSheetTabWnd::PreTranslateMessage(MSG* message) {
    return mixins.PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
}

int WSheetTabWnd::OnCreate(CREATESTRUCT* create) {
    if (CWnd::OnCreate(create) == -1) return -1;
    // `layout` is the order from left to right, used for placing and painting. CreateStatButton
    // appends the status button, so it has to be called between the two groups.
    layout = {&addBefore, &rewind, &previous};
    CreateStatButton();
    layout.insert(layout.end(), {&next, &fastForward, &addAfter});
    // There are no tabs yet. UpdateUI enables these buttons once there is a page to go to.
    for (Button* button : {&rewind, &previous, &next, &fastForward}) button->ThingEnable(false);
    RecalcLayout();
    dropTarget.Register(this);
    return 0;
}

void WSheetTabWnd::CreateStatButton() {
    layout.push_back(&status);
    statusWrapper.SetDisabled(false);
}

// Tabs

int WSheetTabWnd::InsertItem(int index, const Str& text) {
    // An invalid index, such as -1 or the number of tabs, appends the tab. The result is 1 for
    // success, not the new index.
    if (!bIsValidTabIndex(index)) index = tabCount;
    auto* const tab = new WItemInfo;
    tab->text = text;
    tabs.InsertAt(index, tab);
    ++tabCount;
    ResetTabCtrl(index);
    Invalidate();
    return 1;
}

BOOL WSheetTabWnd::DeleteItem(int index) {
    if (!bIsValidTabIndex(index)) return FALSE;
    delete tabs[index];
    tabs.RemoveAt(index);
    --tabCount;
    if (selection == index) selection = -1;
    if (hotTab >= tabCount) hotTab = -1;
    // Works for the last tab, too: its index then equals `tabCount`, so no tab is measured again,
    // but the scroll position is brought back into range.
    ResetTabCtrl(index);
    Invalidate();
    return TRUE;
}

int WSheetTabWnd::DeleteAllItems() {
    for (int i = 0; i < tabCount; ++i) delete tabs[i];
    tabs.RemoveAll();
    tabCount = 0;
    selection = hotTab = -1;
    SetTabScrollValues(0);
    Invalidate();
    return 1;
}

BOOL WSheetTabWnd::GetItemText(int index, Str* text) const {
    *text = bIsValidTabIndex(index) ? tabs[index]->text : Str();
    return bIsValidTabIndex(index);
}

BOOL WSheetTabWnd::SetItemText(int index, const Str& text) {
    if (!bIsValidTabIndex(index)) return FALSE;
    if (tabs[index]->text == text) return TRUE;
    tabs[index]->text = text;
    ResetTabCtrl(index);
    Invalidate();
    return TRUE;
}

DWORD WSheetTabWnd::GetItemData(int index) const {
    // An invalid index gives the same value as data with all bits set, so callers cannot tell
    // these apart.
    return bIsValidTabIndex(index) ? tabs[index]->data : 0xFFFFFFFF;
}

DWORD WSheetTabWnd::SetItemData(int index, DWORD data) {
    if (!bIsValidTabIndex(index)) return 0xFFFFFFFF;
    tabs[index]->data = data;
    return static_cast<DWORD>(index);
}

BOOL WSheetTabWnd::GetItemRect(int index, RECT* rect) const {
    *rect = CRect();
    if (!bIsValidTabIndex(index)) return FALSE;
    // Turns logical into client coordinates: with an origin of 120 and a scroll offset of 30, a
    // tab at 50 appears at 140.
    const int shift = geometry.origin - scrollOffset;
    *rect = CRect(tabs[index]->left + shift, 0, tabs[index]->right + shift, geometry.tabHeight);
    return TRUE;
}

void WSheetTabWnd::ResetTabCtrl(int from) {
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    // Tabs before `from` keep their places, as a position depends only on the tabs to its left.
    int x = from > 0 ? tabs[from - 1]->right : 0;
    for (int i = from; i < tabCount; ++i) {
        WItemInfo& tab = *tabs[i];
        // Neighbours overlap by `slant + 1`. With a slant of 5, a text margin of 4 and texts 40
        // and 30 wide, the first tab reaches from 0 to 57 and the second from 51 to 98.
        tab.left = i == 0 ? 0 : x - geometry.slant - 1;
        const int textWidth = metrics.TextExtent(tab.text, Glazier::Font_Default).cx;
        x = tab.right = tab.left - 1 + textWidth + 2 * (textMargin + geometry.slant);
    }
    SetTabScrollValues(0);  // updates `scrollOffset`: the first visible tab may have moved or been deleted
}

void WSheetTabWnd::GetTabPolygonPoints(int index, POINT* points, int count) const {
    const WItemInfo& tab = *tabs[index];
    // The long side is at the top, so the tab hangs from the upper edge of the strip. Coordinates
    // are logical; callers shift them or set the view first.
    const POINT corners[] = {{tab.left, 0},
                             {tab.left + geometry.slant, geometry.tabHeight},
                             {tab.right - geometry.slant, geometry.tabHeight},
                             {tab.right, 0}};
    std::copy_n(corners, std::clamp(count, 0, 4), points);
}

bool WSheetTabWnd::bGetTabRegion(int index, Tms2D::Region* region) const {
    if (!bIsValidTabIndex(index)) return false;
    POINT points[4];
    GetTabPolygonPoints(index, points, 4);
    const CPoint corners[] = {points[0], points[1], points[2], points[3]};
    *region = Tms2D::Region::FromPolygon(corners, 4);
    return true;
}

int WSheetTabWnd::HitTest(const CPoint& point) const {
    // Tabs that are scrolled behind the buttons cannot be hit.
    if (!showTabNames || point.x < geometry.origin) return HitTabNone;
    const auto hits = [&](int index) {
        Tms2D::Region region;
        if (!bGetTabRegion(index, &region)) return false;
        OffsetRgnToView(&region);
        return region.Contains(point);
    };
    if (hits(selection)) return selection;  // tabs overlap, and the selected one is on top

    CRect client;
    GetClientRect(&client);
    int width = 0;
    // Begins one tab early, because the slanted end of the tab before the first visible one still
    // reaches `slant + 1` pixels into view.
    for (int i = std::max(firstVisible - 1, 0); i < tabCount; ++i) {
        if (hits(i)) return i;
        if (width > client.Width()) break;
        width += tabs[i]->right - tabs[i]->left;
    }
    return HitTabNone;
}

void WSheetTabWnd::InvalidateTab(int index) {
    CRect rect;
    if (!GetItemRect(index, &rect)) return;
    // The outline is drawn on the column at `right`, which a rectangle excludes.
    ++rect.right;
    InvalidateRect(&rect);
}

int WSheetTabWnd::SetCurSel(int index) {
    if (index == selection) return index;
    // An invalid index returns -1 and leaves the selection as it was, whereas -1 itself clears the
    // selection.
    if (index != -1 && !bIsValidTabIndex(index)) return -1;
    InvalidateTab(selection);
    if (index != -1) {
        InvalidateTab(index);
        bSetTabIntoView(index);
    }
    return selection = index;
}

// Scrolling

int WSheetTabWnd::SetTabScrollValues(int delta) {
    // With 5 tabs and the fourth in front (3), a delta of 4 stops at 4 and a delta of -9 at 0. The
    // inner maximum keeps the upper limit from falling below 0 when there are no tabs, which
    // std::clamp does not allow.
    firstVisible = std::clamp(firstVisible + delta, 0, std::max(tabCount - 1, 0));
    scrollOffset = firstVisible < tabCount ? tabs[firstVisible]->left : 0;
    return firstVisible;
}

void WSheetTabWnd::ScrollTab(int delta) {
    if (delta == 0) return;
    const int former = scrollOffset;
    SetTabScrollValues(delta);
    if (scrollOffset == former) return;
    CRect area;
    GetClientRect(&area);
    area.left = geometry.origin;
    --area.right;
    // Moves the pixels that are already painted and invalidates only what is uncovered. An offset
    // that grows from 0 to 60 shifts them 60 to the left. The area begins at the origin, so the
    // buttons stay in place.
    ScrollWindow(former - scrollOffset, 0, &area, &area);
}

BOOL WSheetTabWnd::bSetTabIntoView(int index) {
    // FALSE does not mean failure only: it is also the result after looking to the right of the
    // first visible tab.
    if (!bIsValidTabIndex(index)) return FALSE;
    if (index == firstVisible) return TRUE;
    if (index < firstVisible) {
        ScrollTab(index - firstVisible);
        return TRUE;
    }
    CRect client;
    GetClientRect(&client);
    // The right edge of the window in logical coordinates: a client width of 500, an offset of 60
    // and an origin of 120 give 440.
    const int edge = client.right + scrollOffset - geometry.origin;
    int steps = 0;
    // First estimate: one step for each tab up to `index` that ends beyond the edge.
    for (int i = firstVisible + 1; i <= index; ++i) steps += tabs[i]->right > edge;

    // Shows a part of the next tab, too, if there is room.
    const WItemInfo& tab = *tabs[index];
    const int width = tab.right - tab.left;
    // For a tab 80 wide that fits, fewer than 8 pixels left beside it cause one step. For one that
    // is cut off, more than 60 hidden pixels add a step. The last tab has no next one to show.
    if (client.Width() - geometry.origin > 2 * width && index != tabCount - 1) {
        if (steps == 0)
            steps += edge - tab.right < static_cast<int>(0.1 * width);
        else
            steps += tab.right - edge > static_cast<int>(0.75 * width);
    }
    // Scrolls on, tab by tab, until the whole tab at `index` is visible. If this tab is too wide for the
    // window, stops when it is the first visible tab.
    const int most = index - firstVisible, room = client.Width() - geometry.origin;
    while (steps < most && tab.right - tabs[firstVisible + steps]->left > room) ++steps;
    // The extra step above can exceed `most`. Without the limit, the tab at `index` would itself
    // scroll behind the buttons.
    ScrollTab(std::min(steps, most));
    return FALSE;
}

void WSheetTabWnd::LogicalToDevice(POINT* points, int count) const {
    for (int i = 0; i < count; ++i) points[i].x += geometry.origin - scrollOffset;
}

void WSheetTabWnd::DeviceToLogicalRect(RECT* rect) const {
    rect->left -= geometry.origin - scrollOffset;
    rect->right -= geometry.origin - scrollOffset;
}

// Lets the drawing methods use logical coordinates directly. Returns the former x, which the
// caller has to restore.
int WSheetTabWnd::nSetTabView(CDC* dc, int x) const { return dc->SetViewportOrg(geometry.origin - x, 0).x; }

// Layout

int WSheetTabWnd::RecalcLayout() {
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    // The strip is as high as a horizontal scroll bar. The system's value is converted to logical
    // pixels and then scaled for this window.
    geometry.height =
        metrics.ScaleV(Glazier::IMetrics::SystemDpiPixelsToLogical(GetSystemMetrics(SM_CYHSCROLL)));
    geometry.tabHeight = geometry.height - std::max(metrics.DpiY() / 96, 1);
    // At 96 DPI, a height of 17 gives tabs 16 high, a slant of 5 and buttons 16 wide. With a
    // status width of 60, the buttons end at 6 * 16 + 60 = 156 and the tabs begin at 156 + 8 =
    // 164.
    geometry.slant = geometry.tabHeight / 3;
    geometry.buttonSize = geometry.height - 1;
    geometry.statusWidth =
        static_cast<int>(metrics.TextExtent(statusCaption, Glazier::Font_Default).cx * 1.2);

    int x = 0;
    for (Button* button : layout) {
        const int width = button == &status ? geometry.statusWidth : geometry.buttonSize;
        // The top row stays free for the border line that PaintContent draws.
        button->SetThingRect(CRect(x, 1, x + width, geometry.height));
        x += width;
    }
    const int origin = x + (geometry.height - 1) / 2;
    if (std::exchange(geometry.origin, origin) != origin) Invalidate();  // all tabs move
    return 1;
}

void WSheetTabWnd::OnSize(UINT type, int width, int height) {
    CWnd::OnSize(type, width, height);
    // Has to come before ResetTabCtrl, which computes the tabs from the slant that is set here.
    RecalcLayout();
    ResetTabCtrl(0);
    if (selection == -1) return;
    // Going back to the first tab before showing the selected one makes use of new room: the strip
    // then scrolls no further than the selection needs.
    bSetTabIntoView(0);
    bSetTabIntoView(selection);
}

void WSheetTabWnd::UpdateUI() {
    if (!IsWindowVisible()) return;
    const Str caption =
        Str::Format(L"%d %s %d", selection + 1, Framework::Resources::GetString(ofText).c_str(), tabCount);
    const bool isNew = caption != statusCaption;
    if (isNew) {
        statusCaption = caption;
        statusWrapper.SetCaption(caption);
    }

    // Each call to the host may destroy the strip.
    const CWnd::Alive alive(this);
    // The copies keep the behaviors alive during the calls, even if the host replaces them in the
    // strip meanwhile.
    const std::shared_ptr<WUpdateTabBehavior> pages = updateBehavior;
    const std::shared_ptr<WInsertBeforeBehavior> before = insertBefore;
    const std::shared_ptr<WInsertAfterBehavior> after = insertAfter;
    if (pages) pages->Do();
    // `alive` is tested first, because `selection` must not be read once the strip is gone.
    const bool canAddBefore = alive && before && before->CanInsertPage(selection);
    const bool canAddAfter = alive && after && after->CanInsertPage();
    if (!alive) return;

    const auto enable = [](Button& button, bool on) {
        if (button.ThingIsEnabled() != on) button.ThingEnable(on);
    };
    // Computed after the calls to the host, which may have changed the tabs. With tabs but no
    // selection (-1), there is a next page but no former one.
    const bool hasFormer = selection > 0, hasNext = tabCount > 0 && selection != tabCount - 1;
    enable(addBefore, canAddBefore);
    enable(rewind, hasFormer);
    enable(previous, hasFormer);
    enable(next, hasNext);
    enable(fastForward, hasNext);
    enable(addAfter, canAddAfter);
    // The width of the status button follows the caption, so a new caption moves the buttons after
    // it and the tabs.
    if (isNew) RecalcLayout();
}

// Behaviors

// Records the behavior, so that the strip's destructor can clear the behavior's pointer to the strip. The
// host may keep the behavior longer than the strip.
void WSheetTabWnd::AttachBehavior(const std::shared_ptr<WTabBehavior>& behavior) {
    // A behavior that is already attached is not recorded twice, so callers may attach it before
    // each use.
    if (!behavior || behavior->tabWnd == this) return;
    behavior->tabWnd = this;
    std::erase_if(behaviors, [](const std::weak_ptr<WTabBehavior>& known) { return known.expired(); });
    behaviors.push_back(behavior);
}

void WSheetTabWnd::SetUpdateBehavior(const std::shared_ptr<WUpdateTabBehavior>& behavior) {
    AttachBehavior(behavior);
    updateBehavior = behavior;
}

void WSheetTabWnd::SetInsertThingBehavior(const std::shared_ptr<WInsertBeforeBehavior>& before,
                                          const std::shared_ptr<WInsertAfterBehavior>& after) {
    insertBefore = before;
    insertAfter = after;
}

bool WSheetTabWnd::DoMouseClick(int tab, UINT flags, int doubleClick, const CPoint& point,
                                std::shared_ptr<WClickTabBehavior> behavior) {
    // Filled before the selection changes and the behavior runs, and reset afterwards, so it is
    // valid only during the click. Without a tab, the data is 0xFFFFFFFF.
    clickInfo = {flags, point, doubleClick, tab, GetItemData(tab)};
    if (tab != -1) SetCurSel(tab);

    const CWnd::Alive alive(this);
    if (behavior && tab != -1) {
        AttachBehavior(behavior);
        behavior->Do();
    } else if (CWnd* const parent = GetParent()) {
        parent->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), 1), reinterpret_cast<LPARAM>(m_hWnd));
    }
    if (!alive) return false;
    ResetClickInfo(&clickInfo);
    // False tells the caller to touch the strip no more: the object or its window is gone.
    return m_hWnd != nullptr;
}

void WSheetTabWnd::OnLButtonDown(UINT flags, CPoint point) {
    if (!showTabNames || point.x < geometry.origin) return CWnd::OnLButtonDown(flags, point);
    const CWnd::Alive alive(this);
    const int tab = HitTest(point);
    Str text;
    // Read before the click is handled, as the host may rename or delete the tab in response.
    GetItemText(tab, &text);
    if (updateBehavior && !DoMouseClick(tab, flags, 0, point, updateBehavior->GetLClickBehavior())) return;
    if (tab == HitTabNone) return CWnd::OnLButtonDown(flags, point);

    const auto data = TmsUtils::comlike_ptr<COleDataSource>::Attach(new COleDataSource);
    data->CacheGlobalData(TmsClip::formats::ObjectsPageTab().Number(), TmsOle::BlockFromText(text.AsView()));
    CWnd::OnLButtonDown(flags, point);
    // Set only while DoDragDrop runs, which returns after the drop. By this flag, OnDataOver tells
    // its own page from one of another strip.
    dragsPage = true;
    // A slow click also begins a drag, so OnDataDrop ignores short movements.
    data->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE);
    if (alive) dragsPage = false;
}

void WSheetTabWnd::OnLButtonDblClk(UINT flags, CPoint point) {
    if (updateBehavior &&
        !DoMouseClick(HitTest(point), flags, 1, point, updateBehavior->GetLDblClickBehavior()))
        return;
    CWnd::OnLButtonDblClk(flags, point);
}

void WSheetTabWnd::OnRButtonUp(UINT flags, CPoint point) {
    // Nothing follows the call in this branch, so its result is not needed.
    if (showTabNames && updateBehavior)
        DoMouseClick(HitTest(point), flags, 0, point, updateBehavior->GetRPopupMenuBehavior());
    else
        CWnd::OnRButtonUp(flags, point);
}

void WSheetTabWnd::OnTimer(UINT_PTR id) {
    if (id != HoverTimer) return CWnd::OnTimer(id);
    const int tab = dropTarget.GetHoverTab();
    const std::shared_ptr<WUpdateTabBehavior> pages = updateBehavior;
    if (!dropTarget.GetTabWnd() || tab == -1 || !pages) return;
    // Resting on a tab acts like a left click on it, which lets the user drop data on a page that
    // was not selected.
    if (!DoMouseClick(tab, 0, 0, dropTarget.GetHoverPoint(), pages->GetLClickBehavior())) return;
    CWnd::OnTimer(id);
    const CWnd::Alive alive(this);
    pages->Do();
    // Otherwise the timer would go on and repeat the click. The hovered tab stays recorded, so
    // resting on it longer starts no new timer.
    if (alive) dropTarget.StopHoverTimer();
}

void WSheetTabWnd::SetHotTab(int tab) {
    // Redraws only on a change, as this is called for each mouse movement.
    if (std::exchange(hotTab, tab) != tab)
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_UPDATENOW);
}

void WSheetTabWnd::OnMouseMove(UINT flags, CPoint point) {
    if (!isTrackingLeave) {
        TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
        isTrackingLeave = TrackMouseEvent(&request);
    }
    SetHotTab(HitTest(point));
    CWnd::OnMouseMove(flags, point);
}

void WSheetTabWnd::OnMouseLeave() {
    isTrackingLeave = false;
    SetHotTab(-1);
}

LRESULT WSheetTabWnd::OnThemeChanged(WPARAM, LPARAM) {
    Invalidate();  // the buttons read their new colors when they paint
    return 1;
}

// Buttons

void WSheetTabWnd::ShowPage(int tab) {
    const CWnd::Alive alive(this);
    // Gives up the focus before the page changes. This may run code of the host, hence the check
    // before the next step.
    FocusDocument();
    if (alive && updateBehavior) DoMouseClick(tab, 0, 0, CPoint(), updateBehavior->GetLClickBehavior());
}

void WSheetTabWnd::OnAddBefore() {
    // The copy keeps the behavior alive while the focus moves, as `insertBefore` may be replaced
    // meanwhile.
    const std::shared_ptr<WInsertBeforeBehavior> behavior = insertBefore;
    if (!behavior) return;
    const CWnd::Alive alive(this);
    FocusDocument();
    // Pages are counted from 1 here, as in the caption: selection 2 is passed as 3, and no
    // selection as 0.
    if (alive) behavior->DoInsertPage(selection + 1);
}

void WSheetTabWnd::OnAddAfter() {
    const std::shared_ptr<WInsertAfterBehavior> behavior = insertAfter;
    if (!behavior) return;
    const CWnd::Alive alive(this);
    FocusDocument();
    if (alive) behavior->DoInsertPage(selection + 1);
}

void WSheetTabWnd::OnXOfNTabScrollAsync() {
    AppFramework().BindingEngineDispatch(TmsUtils::MakeDelegate<&WSheetTabWnd::OnXOfNTabScroll>(this));
}

void WSheetTabWnd::OnXOfNTabScroll() {
    if (const std::shared_ptr<WBehavior> behavior = statusWrapper.GetBehavior()) behavior->Do();
    // Uses no member of the strip, so it needs no check whether the behavior has destroyed the
    // strip.
    FocusDocument();
}

// Painting

void WSheetTabWnd::OnPaint() {
    CPaintDC screen(this);
    CRect clip;
    screen.GetClipBox(&clip);
    // Nothing is visible or invalid, and a bitmap without an area would be of no use.
    if (clip.IsRectEmpty()) return;

    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&screen, clip.Width(), clip.Height());
    CDC memory;
    memory.CreateCompatibleDC(&screen);
    CBitmap* const former = memory.SelectObject(&bitmap);
    // Maps client coordinates to the bitmap, which covers only the clip box: if this begins at x =
    // 200, drawing at 210 lands in column 10. The viewport origin that nSetTabView sets is added
    // to this.
    memory.SetWindowOrg(clip.TopLeft());
    memory.BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &screen, clip.left, clip.top, SRCCOPY);
    PaintContent(memory);
    screen.BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &memory, clip.left, clip.top, SRCCOPY);
    // GDI wants the former bitmap back in the device context before the objects are deleted.
    memory.SelectObject(former);
}

void WSheetTabWnd::PaintContent(CDC& dc) {
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, Color(Glazier::Color_Base));
    dc.FillSolidRect(client.left, client.top, client.Width(), 1, Color(Glazier::Color_StripBorder));

    if (showTabNames) {
        CPen pen(PS_SOLID, 1, Color(Glazier::Color_StripBorder));
        CPen* const formerPen = dc.SelectObject(&pen);
        const int formerX = nSetTabView(&dc, scrollOffset);
        int width = 0;
        for (int i = std::max(firstVisible - 1, 0); i < tabCount; ++i) {
            // Tested before the tab's own width is added, so that the tab at the right edge is
            // still drawn although it is cut off.
            const bool isLast = width > client.Width();
            width += tabs[i]->right - tabs[i]->left;
            if (i == selection) continue;
            DrawTab(&dc, i, Color(i == hotTab ? Glazier::Color_Highlighted : Glazier::Color_Line));
            if (isLast) break;
        }
        // Drawn after the others, so that it covers the slanted ends of its neighbours. HitTest
        // asks for the selected tab first for the same reason.
        if (bIsValidTabIndex(selection)) DrawTab(&dc, selection, Color(Glazier::Color_SelectedTab));
        // What follows is in client coordinates again, so the view must be reset before the
        // buttons are painted.
        dc.SetViewportOrg(formerX, 0);
        dc.SelectObject(formerPen);
    }

    // Covers the tabs that are scrolled behind the buttons.
    dc.FillSolidRect(client.left, client.top + 1, geometry.origin, client.Height() - 1,
                     Color(Glazier::Color_Base));
    const Framework::DCXCDC canvas(&dc);
    for (Button* button : layout) button->PaintThing(canvas);
}

// Expects the view and the border pen that PaintContent has set. The outline comes last, so that
// neither face nor text covers it.
void WSheetTabWnd::DrawTab(CDC* dc, int index, COLORREF face) {
    POINT points[4];
    GetTabPolygonPoints(index, points, 4);
    CRgn shape;
    shape.CreatePolygonRgn(points, 4, WINDING);
    CBrush brush(face);
    dc->FillRgn(&shape, &brush);
    DrawTabText(dc, index);
    DrawTabOutline(dc, index);
}

void WSheetTabWnd::DrawTabText(CDC* dc, int index) {
    const WItemInfo& tab = *tabs[index];
    // Leaves out both slanted ends, so that a long text ends in an ellipsis before it crosses the
    // outline.
    CRect rect(tab.left + geometry.slant, 0, tab.right - geometry.slant, geometry.tabHeight);
    const HGDIOBJ formerFont =
        dc->SelectObject(static_cast<HGDIOBJ>(Glazier::Metrics(this).FontHandle(Glazier::Font_Default)));
    const int formerMode = dc->SetBkMode(TRANSPARENT);
    const COLORREF formerColor =
        dc->SetTextColor(index == selection ? SelectedTextColor() : Color(Glazier::Color_TabText));
    // DT_NOPREFIX shows an "&" in a page name as it is, instead of underlining the next character.
    dc->DrawText(tab.text.AsView(), &rect,
                 DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc->SetTextColor(formerColor);
    dc->SetBkMode(formerMode);
    dc->SelectObject(formerFont);
}

void WSheetTabWnd::DrawTabOutline(CDC* dc, int index) {
    POINT points[4];
    GetTabPolygonPoints(index, points, 4);
    dc->MoveTo(points[0]);
    for (int i = 1; i < 4; ++i) dc->LineTo(points[i]);
    if (index != selection) dc->LineTo(points[0]);  // the selected tab is open towards its page
}
