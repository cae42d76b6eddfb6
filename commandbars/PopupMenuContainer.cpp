/*
 * Shows a command bar as a popup menu that can be scrolled, driven by keys, and dragged off as a
 * toolbar. CreateItems makes only part of a very long menu, and CreateMissingItems adds the rest
 * from a timer or when a key or scrolling needs it. CalculateLayoutProperties sets the gripper and
 * the padding, from which ArrangeItems derives itemsRect, so measuring must precede arranging. The
 * scroll arrows are drawn and hit-tested within itemsRect. After the layout manager scrolls,
 * ArrangeAgain must place the items anew.
 */
#include "commandbars/PopupMenuContainer.h"

#include "commandbars/BarData.h"
#include "commandbars/BarDataMgr.h"
#include "core/AppEventBroadcaster.h"
#include "frames/UserInterfaceMgr.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/ItemIterator.h"
#include "items/Mnemonic.h"
#include "items/WindowMover.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/services.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/wheel.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

ElementRegistration<ElementFactory<WPopupMenuContainer>> menu_factoryfactory(L"menu");

constexpr int scrollArrowHeight = 16;      // in pixels at 96 dpi
constexpr unsigned scrollArrowDelay = 60;  // for each row, in milliseconds

// A menu with more items than `itemsAtOnce` opens with only its first and its longest items.
constexpr int itemsAtOnce = 400;  // more than a screen shows
constexpr size_t longestAtOnce = 8;

// Returns the length of the text that an item will show. The item need not exist yet.
int TextLength(_ICmnUI_ItemBundle& bundle) {
    // Items that do not apply count as empty, so they never rank among the longest.
    if (!bundle.IsApplicable()) return 0;
    WCmnUI_GlobalItemProperties& properties = bundle.GetPrimaryItemProperties();
    return properties.GetCaption().GetLength() + properties.GetShortcutText().GetLength();
}

}  // namespace

WPopupMenuContainer::WPopupMenuContainer(WCmnUI_GlobalItemProperties& properties)
    : WToolbarContainer(properties),
      menuLayoutMgr(*this),
      scrollTimer(TmsUtils::MakeDelegate<&WPopupMenuContainer::OnScrollTimer>(this)),
      missingItemsTimer(TmsUtils::MakeDelegate<&WPopupMenuContainer::OnMissingItemsTimer>(this)) {}

void WPopupMenuContainer::GetWindowClassName(Str& name) { name = Str(L"Menu-") + GetGUID().GetString(); }

const AFX_MSGMAP* WPopupMenuContainer::GetMessageMap() const {
    // Built once, at the first call, and then shared by all menus. Messages that are not listed go
    // on to the map of the toolbar.
    static const AFX_MSGMAP map(WToolbarContainer::GetMessageMap(),
                                {
                                    On<WM_PRINT, &WPopupMenuContainer::OnPrint>(),
                                    On<WM_TAMSOTOOLTIP, &WPopupMenuContainer::OnToolTipQuery>(),
                                    On<WM_MOUSEMOVE, &WPopupMenuContainer::OnMouseMove>(),
                                    On<WM_MOUSEWHEEL, &WPopupMenuContainer::OnMouseWheel>(),
                                });
    return &map;
}

// WM_PRINT draws the whole window, so the client area is painted at its place in the window.
LRESULT WPopupMenuContainer::OnPrint(WPARAM dc, LPARAM flags) {
    if (!(flags & PRF_CLIENT)) return 1;
    CRect window;
    GetWindowRect(&window);
    CPoint client;
    ClientToScreen(&client);
    POINT former{};
    const HDC target = reinterpret_cast<HDC>(dc);
    // If the window begins at x = 100 and its client area at x = 103, the origin becomes -3, so
    // client x = 0 is drawn 3 pixels from the left edge. The former origin is put back afterwards
    // because the device context belongs to the caller.
    SetWindowOrgEx(target, window.left - client.x, window.top - client.y, &former);
    SendMessage(WM_PRINTCLIENT, dc, flags);
    SetWindowOrgEx(target, former.x, former.y, nullptr);
    return 1;
}

LRESULT WPopupMenuContainer::OnToolTipQuery(WPARAM request, LPARAM query) {
    _ICmnUI_UIItem* const item = GetToolTipItem(request, query);
    if (item && !item->ForceTooltipOn() && HasTextFace(*item)) return RefuseToolTip(query);
    return WToolbarContainer::OnToolTipQuery(request, query);
}

bool WPopupMenuContainer::AddToolTipStyle(unsigned& flags) {
    flags |= 4;
    return true;
}

bool WPopupMenuContainer::IsNavigationKey(unsigned key) {
    return key == VK_TAB || key == VK_UP || key == VK_DOWN;
}
// The Right key is free to open a flyout, because this menu moves between its items with Up, Down
// and Tab.
bool WPopupMenuContainer::ContainerDoesKeyShowFlyout(unsigned key) {
    return key == VK_RETURN || key == VK_SPACE || key == VK_RIGHT;
}

bool WPopupMenuContainer::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    if (!WToolbarContainer::GetItemDrawInfo(kind, info)) return false;
    info.faceFlags |= ItemFace_MenuRow | ItemFace_Shortcut | ItemFace_Text;
    info.textOrientation = Text_Horizontal;
    info.line = 3;
    if (kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT) info.kind = Arrow_InFlyout;
    if (kind == CMNUI_ITEM_SEPARATOR) info.orientation = Row_Vertical;
    return true;
}

void WPopupMenuContainer::GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) {
    WToolbarContainer::GetDefaultItemDrawInfo(info);
    // Replaces the face flags set by the base class, whereas GetItemDrawInfo only adds to them.
    info.faceFlags = ItemFace_PlainMarkup | ItemFace_OnMenu | ItemFace_Image | ItemFace_Text;
}

WPopupMenuContainer::Str WPopupMenuContainer::ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context,
                                                             IPopupDialogOwner& owner) {
    // Passes on whether disabled items are hidden, so that a submenu follows the same rule as the
    // menu that opens it.
    const Str dialog = OpenFlyoutBar(bar, context, owner,
                                     {.opening = FlyoutBarOptions::ByMouse | FlyoutBarOptions::FromItem,
                                      .isFromHorizontalBar = false,
                                      .hidesDisabledItems = HidesDisabledItems()});
    flyoutDialogGuid = dialog;
    return dialog;
}

// Returns the items that a key can select, in menu order. Positions in this list differ from those
// in GetItems as soon as one item cannot take the focus, so the two must not be mixed.
std::vector<_ICmnUI_UIItem*> WPopupMenuContainer::GetChoices() {
    std::vector<_ICmnUI_UIItem*> items = GetItems();
    std::erase_if(items, [this](_ICmnUI_UIItem* item) { return !CanTakeFocus(*item); });
    return items;
}

// If no item has the focus, as in a menu that has just opened, the Up key selects the last one.
_ICmnUI_UIItem* WPopupMenuContainer::FocusPreviousItem(bool& endReached, unsigned key) {
    // Without a focused item, `endReached` keeps the value that the caller gave it.
    if (focusItem) return WToolbarContainer::FocusPreviousItem(endReached, key);
    const std::vector<_ICmnUI_UIItem*> items = GetChoices();
    return items.empty() ? nullptr : items.back();
}

// Returns false for Escape if the key does nothing in the menu itself. Then the window around the menu
// handles it.
bool WPopupMenuContainer::HandleKeyMessage(MSG* message) {
    // Missing items are created first, so that the key can select them too. If that destroys the
    // menu, the message counts as handled, and no member may be used any more.
    if (!CreateMissingItems() || WToolbarContainer::HandleKeyMessage(message)) return true;
    if (message->message == WM_SYSKEYDOWN)
        if (const std::optional<bool> left = ReturnFocusByMenuKey(*message)) return *left;
    // A mnemonic takes precedence: SelectByKey sees only the keys that HandleMnemonicKey has not
    // used.
    if (!ContainerIsCustomizeModeOn() && message->message && !HandleMnemonicKey(message))
        SelectByKey(*message);
    return message->wParam != VK_ESCAPE && AllowWrapAround(true, static_cast<unsigned>(message->wParam));
}

// Selects items with Home, End and the page keys, and by the first letter of captions that have no mnemonic.
void WPopupMenuContainer::SelectByKey(const MSG& message) {
    std::vector<_ICmnUI_UIItem*> items = GetChoices();
    if (message.message != WM_KEYDOWN || items.empty()) return;
    // A page is one less than the number in sight. With 10 in sight and index 3 focused, Page Down
    // goes to index 12, or to the last item if there are fewer, and Page Up stops at 0.
    const ptrdiff_t last = std::ssize(items) - 1, page = menuLayoutMgr.CountInSight() - 1;
    const auto focused = std::ranges::find(items, focusItem);
    // The value -1 means that no listed item has the focus. The search for a letter then begins at
    // index 0.
    const ptrdiff_t at = focused == items.end() ? -1 : focused - items.begin();
    const auto beginsWithLetter = [&](_ICmnUI_UIItem* item) {
        Str caption;
        item->GetCaptionText(caption);
        caption.Replace(L"&&", L"");  // "&&" shows an ampersand and marks no mnemonic
        // The added ampersand turns the first letter into a mnemonic for the comparison. Captions
        // with a mnemonic of their own are left out, as HandleMnemonicKey has already tried the
        // key.
        return caption.Find(L'&') < 0 && IsMnemonicOf(L"&" + caption, &message);
    };
    ptrdiff_t next = -1;
    if (message.wParam == VK_HOME) {
        next = 0;
    } else if (message.wParam == VK_END) {
        next = last;
    } else if (message.wParam == VK_PRIOR) {
        next = std::max<ptrdiff_t>(at - page, 0);
    } else if (message.wParam == VK_NEXT) {
        next = std::min(std::max<ptrdiff_t>(at, 0) + page, last);
    } else {
        // With five items and index 1 focused, the order becomes 2, 3, 4, 0, 1. The focused item
        // is tried last, so pressing a letter repeatedly goes round all its matches. The position
        // found refers to this rotated list, which the call of SetFocusItem below also uses.
        std::ranges::rotate(items, items.begin() + at + 1);  // the search begins after the focused item
        const auto found = std::ranges::find_if(items, beginsWithLetter);
        if (found != items.end()) next = found - items.begin();
    }
    if (next >= 0) SetFocusItem(items[static_cast<size_t>(next)], NavigateBy_Next);
}

void WPopupMenuContainer::PaintBackground(const Framework::DCXCDC& dc) {
    CRect client;
    GetClientRect(&client);
    Glazier::WGlazier painter(GetMetrics());
    const LONG style = GetWindowLongW(GetAncestor(m_hWnd, GA_ROOT), GWL_STYLE);
    if (style & (WS_BORDER | WS_DLGFRAME))  // the window has a border, so the menu needs none
        painter.FillSolidRect(dc, client, Glazier::SchemeColorAt(Glazier::Color_Base));
    else
        painter.DrawMenuBorder(dc, client);
    if (!gripperRect.IsRectEmpty()) painter.DrawToolbarGripper(dc, gripperRect);
    if (!menuLayoutMgr.IsCut()) return;
    const int size = GetMetrics().ScaleH(10);
    for (const bool below : {false, true})
        if (menuLayoutMgr.HasMore(below))
            painter.DrawGlyph(dc, Glazier::Paint::Centered(GetArrowRect(below), size, size),
                              below ? Glazier::Glyph_Down : Glazier::Glyph_Up,
                              Glazier::SchemeColorAt(Glazier::Color_Text));
}

Framework::LayoutProperties WPopupMenuContainer::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    const LookCache lookCache(*this);
    Framework::LayoutProperties properties = WToolbarContainer::CalculateLayoutProperties(dock);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // An empty rectangle tells PaintBackground and ArrangeItems that there is no gripper, so a
    // former one must be cleared before each measurement.
    gripperRect.SetRectEmpty();
    Framework::Internal::IBarData* const data = GetBarData();
    if (data && data->GetType() == L"toolbar" && HasGripper()) {
        gripperRect = CRect(0, metrics.ScaleV(2), properties.preferred.cx, GetGripperRoom(false));
        // Adds the bottom edge instead of the height of the rectangle, so that the gap above the
        // gripper is reserved as well.
        properties.AddHeights(gripperRect.bottom, gripperRect.bottom, gripperRect.bottom);
    }
    const int inset = metrics.ScaleH(Glazier::LogicalDimensions::PopupMenuPadding);
    padding = CRect(inset, inset, inset, inset);
    properties.Inflate(CSize(2 * inset, 2 * inset));

    // A menu that is higher than the screen can be scrolled, so its minimum height is small.
    CRect site;
    if (IPopupDialogOwner* const owner = GetPopupOwner()) site = owner->PopupGetLaunchSiteRect();
    const int screenHeight = Glazier::GetNearestMonitorWorkRect(site).Height();
    // On a work area 1040 pixels high, the minimum of a menu that is too high becomes 260.
    if (properties.preferred.cy + 2 * inset > screenHeight) properties.minimum.cy = screenHeight / 4;
    return properties;
}

void WPopupMenuContainer::ArrangeItems(CRect rect, Framework::IWindowMover& mover) {
    const LookCache lookCache(*this);
    if (!gripperRect.IsRectEmpty()) rect.top = gripperRect.bottom;
    rect.DeflateRect(padding);
    // Kept for GetArrowRect and the wheel handler, which need the area without gripper and
    // padding.
    itemsRect = rect;
    // Uses the same scaled height as GetArrowRect, so that the layout and the drawn arrows agree.
    menuLayoutMgr.SetArrowHeight(GetMetrics().ScaleV(scrollArrowHeight));
    menuLayoutMgr.LayoutWithFrameStateCleared(rect, &mover);
}

// Items

void WPopupMenuContainer::CreateItems(const Str& mode, Framework::IWindowMover& mover) {
    WCmnUI_ItemIterator walk(containerData, mode);
    if (walk.Count() <= itemsAtOnce) return WToolbarContainer::CreateItems(mode, mover);

    itemsCreated = false;
    std::vector<int> lengths;
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (walk.Next(&bundle)) {
        // The container is set before TextLength queries the bundle, and also for bundles whose
        // items are created later.
        bundle->SetContainer(this);
        lengths.push_back(TextLength(*bundle));
    }
    // Index 8 receives the ninth greatest length. Only longer texts count as long, so at most
    // eight items qualify, and fewer if lengths are equal: if the greatest are 30, 25 and seven
    // times 20, only two do.
    std::ranges::nth_element(lengths, lengths.begin() + longestAtOnce, std::greater());
    const int isLong = lengths[longestAtOnce];

    walk.Start();
    for (int i = 0; walk.Next(&bundle); ++i)
        if (i < itemsAtOnce || TextLength(*bundle) > isLong) PlaceNewItem(*bundle, mover);
    // Set although items are still missing. The running timer records that, and CreateMissingItems
    // checks the timer.
    itemsCreated = true;
    missingItemsTimer.Start(0);
}

// Creates the items that CreateItems left out, in menu order, until `atMost` has passed. Returns
// false only if the menu was destroyed meanwhile; the caller must then leave at once. The result
// true can also mean that the time ran out, in which case the timer is left running and a later
// call continues.
bool WPopupMenuContainer::CreateMissingItems(std::chrono::milliseconds atMost) {
    if (!GetSafeHwnd()) missingItemsTimer.Stop();
    if (!missingItemsTimer.IsRunning()) return true;
    const auto start = std::chrono::steady_clock::now();
    const Alive alive(this);
    Framework::WWindowMover mover;
    WCmnUI_ItemIterator walk(containerData, GetCurrentModeGuid());
    walk.Start();
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (walk.Next(&bundle)) {
        // Skips what CreateItems or an earlier call has loaded, which lets the work resume without
        // a stored position.
        if (bundle->IsLoaded()) continue;
        // Checked only between items, so a single slow item can exceed the limit.
        if (std::chrono::steady_clock::now() - start > atMost) return true;
        PlaceNewItem(*bundle, mover);
        if (!alive) return false;
    }
    // Stopped before the calls below, so that a nested call of this method returns at once.
    missingItemsTimer.Stop();
    UpdateItems();  // enables the new items, so that a key can select them at once
    if (!alive) return false;
    InvalidateContainerLayout();
    ArrangeAgain();
    return true;
}

// Scrolling

CRect WPopupMenuContainer::GetArrowRect(bool below) {
    // At 144 dpi, the arrow height of 16 becomes 24. If itemsRect reaches from 4 to 604, the upper
    // arrow covers 4 to 28 and the lower one 580 to 604.
    CRect arrow = itemsRect;
    const int height = GetMetrics().ScaleV(scrollArrowHeight);
    if (below)
        arrow.top = arrow.bottom - height;
    else
        arrow.bottom = arrow.top + height;
    return arrow;
}

// Returns the direction for Scroll: 1 over the lower arrow, -1 over the upper one, and 0 elsewhere
// or if the whole menu fits. The lower arrow wins if the two overlap in a very low menu.
int WPopupMenuContainer::GetArrowAt(CPoint point) {
    if (!menuLayoutMgr.IsCut()) return 0;
    return GetArrowRect(true).PtInRect(point) ? 1 : GetArrowRect(false).PtInRect(point) ? -1 : 0;
}

void WPopupMenuContainer::ArrangeAgain() {
    CRect client;
    GetClientRect(&client);
    Framework::WWindowMover mover;
    ArrangeItems(client, mover);
    Invalidate();
}

void WPopupMenuContainer::OnMouseMove(UINT flags, CPoint point) {
    // Starting the timer again at each move would put off the scrolling for as long as the pointer
    // moves over the arrow.
    if (GetArrowAt(point) && !scrollTimer.IsRunning()) scrollTimer.Start(scrollArrowDelay);
    WToolbarContainer::OnMouseMove(flags, point);
}

void WPopupMenuContainer::OnScrollTimer() {
    if (!CreateMissingItems()) return;
    // Asks for the present position, because a resting pointer sends no messages. The timer stops
    // once the pointer has left the arrow or Scroll reports that nothing moved.
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const int direction = GetArrowAt(point);
    if (direction && menuLayoutMgr.Scroll(direction))
        ArrangeAgain();
    else
        scrollTimer.Stop();
}

LRESULT WPopupMenuContainer::OnMouseWheel(WPARAM wParam, LPARAM lParam) {
    if (!menuLayoutMgr.IsCut()) return WToolbarContainer::OnMouseWheel(wParam, lParam);
    if (!CreateMissingItems()) return 1;
    const int rows = TmsWindows::CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(wParam),
                                                 TmsWindows::WheelLinesPerNotch());
    // Turning the wheel forward gives positive steps, but a positive value scrolls down, hence the
    // minus sign: 3 steps forward become Scroll(-3). At the end of the menu, the message still
    // counts as handled.
    if (!menuLayoutMgr.Scroll(-rows)) return 1;
    ArrangeAgain();
    // Scrolling has moved another item under the pointer. Selects that item as if the pointer had moved.
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    // No real position inside the menu equals this one, so the resting pointer counts as moved.
    lastMousePoint = {-1, -1};
    if (itemsRect.PtInRect(point)) OnMouseMove(0, point);
    return 1;
}

_ICmnUI_UIItem* WPopupMenuContainer::SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) {
    const Alive alive(this);
    _ICmnUI_UIItem* const former = WToolbarContainer::SetFocusItem(item, how);
    // Brings an item selected by a key into view. The base class may have destroyed the menu while
    // the focus moved, so `alive` must be tested before `focusItem` is read.
    if (alive && focusItem && menuLayoutMgr.Reveal(*focusItem)) ArrangeAgain();
    return former;
}

// Dragging this menu turns it into a toolbar. If the same toolbar already exists in this data context, drags
// the existing toolbar instead of creating a second one.
void WPopupMenuContainer::OnDragStart(CPoint point) {
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(GetFrameWrkMgr());
    WUserInterfaceMgr* const manager = GetUIManager();
    if (!bars || !manager) return;
    for (Framework::Internal::IBarInstance* live : bars->GetBarInstances(GetGUID())) {
        auto* const shown = dynamic_cast<Framework::IDockItem*>(live);
        // Passes over instances shown in a flyout, since they are menus and not toolbars, and over
        // those that belong to another data context.
        if (!shown || live->IsInFlyout() || live->GetDataContext() != GetDataContext()) continue;
        CRect place;
        // The drag begins at the toolbar's own corner, because the pointer is over this menu and
        // not over the toolbar.
        shown->GetScreenRect(place);
        return manager->BeginDockDrag(shown, place.TopLeft());
    }
    WToolbarContainer::OnDragStart(point);
}

// Docks or floats a toolbar that the user has dragged out of a menu, and closes the menu.
void WPopupMenuContainer::OnDragDrop(CPoint point) {
    if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
    WToolbarContainer::OnDragDrop(point);
    // Announced after the drop, so that listeners find the toolbar already in place.
    IAppEventBroadcaster::Announce(L"ToolbarListChanged");
}
