/*
 * Lays out, paints and scrolls a panel of child items. Size limits, scroll styles and borders come
 * from `containerData`, which may be null, and the rest of the behaviour from bound attributes. A
 * changed binding calls its delegate, which updates `containerData` or the children. In the other
 * direction, scrolling and collapsing are written back to `scrollTo` and `headerCollapsed`. Sizing
 * and scrolling rely on the base class and add the header, the limits and the write-back. Calls
 * that may run other handlers can destroy the container, so an `Alive` guard is made before them
 * and tested before members are used again.
 */
#include "containers/CompositeItem.h"

#include <algorithm>

#include "binding/ControlProp.h"
#include "core/DpiScale.h"
#include "frames/Container.h"
#include "frames/MFCDialogVisual.h"
#include "frames/MFCFrameVisual.h"
#include "frames/Visual.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutAxis.h"
#include "items/WindowMover.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WCompositeItem>> container_factoryfactory(L"container");
static ElementRegistration<ElementFactory<WCompositeItem>> plain_factoryfactory(L"");
// `autohide` is a lasting rule, which `UpdateItems` enforces again through `KeepOneShown`.
// `SetCollapseMode` acts on `none`, `collapsed` and `uncollapsed` once, when the value changes,
// and does nothing for `ignore`.
static const AttributeNames ofCollapseMode(L"collapseMode",
                                           {L"ignore", L"none", L"autohide", L"collapsed", L"uncollapsed"}),
    ofScrollToMode(L"scrollToMode", {L"top", L"auto", L"none"});

namespace {

// The values of `GetItemBorder` that `PaintBackground` treats specially. With any other value, the
// role of the container and the header style alone decide what is drawn.
enum ItemBorder { Border_Toolbar = 3, Border_Control = 4 };

}  // namespace

// The delegates hold `this`, so the object must stay at its address. Bindings that get no delegate
// here, such as `scrollToMode` and `preferredItem`, are read at the moment of use, so a change to
// them has no effect until the next scroll or choice of a child.
WCompositeItem::WCompositeItem(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      scrollTo(TmsUtils::MakeDelegate<&WCompositeItem::OnScrollToChanged>(this)),
      collapseMode(TmsUtils::MakeDelegate<&WCompositeItem::OnCollapseModeChanged>(this)),
      disableNoScroll(TmsUtils::MakeDelegate<&WCompositeItem::OnDisableNoScrollChanged>(this)),
      headerCollapsed(TmsUtils::MakeDelegate<&WCompositeItem::OnHeaderCollapsedChanged>(this)),
      selectedLook(TmsUtils::MakeDelegate<&WCompositeItem::InvalidateLayoutMetrics>(this)),
      layoutMgr(*this) {}

WCompositeItem::~WCompositeItem() {
    // The window goes first, while the overrides and the message map of this class still apply. In
    // the base destructor, virtual calls would no longer reach them.
    DestroyWindow();
    // Destroys the items here, not in the base class, because they call functions that this class overrides.
    TearDownContainerData();
}

BindingMap WCompositeItem::GetBindingMap() {
    // Built once, on the first call, and shared by all containers. It can be shared because it
    // holds pointers to members and not the values of one object.
    static const BindingMapDestructor map{
        Prop(L"preferredItem", &WCompositeItem::preferredItem),
        Prop(L"scrollTo", &WCompositeItem::scrollTo),
        Prop(L"scrollToMode", &WCompositeItem::scrollToMode, L"top"),
        Prop(L"collapseMode", &WCompositeItem::collapseMode, L"ignore"),
        Prop(L"focusStyle", &WCompositeItem::focusStyleName, L"notRead"),
        Prop(L"disableNoScroll", &WCompositeItem::disableNoScroll),
        Prop(L"headerCollapsed", &WCompositeItem::headerCollapsed),
        Prop(L"flyoutDelayTime", &WCompositeItem::flyoutDelayTime),
        Prop(L"selectedLook", &WCompositeItem::selectedLook),
        Event<void(unsigned int)>(L"onSelect", &WCompositeItem::onSelect),
    };
    return map;
}

BOOL WCompositeItem::PreCreateWindow(CREATESTRUCT& create) {
    // Windows needs the scroll bar styles when it creates the window, so they are added before the
    // base class sees `create`. Without `containerData` there are no scroll bars.
    if (containerData && containerData->IsVertScrollable()) create.style |= WS_VSCROLL;
    if (containerData && containerData->IsHorzScrollable()) create.style |= WS_HSCROLL;
    return WCompositeItemBase::PreCreateWindow(create);
}

bool WCompositeItem::UpdateItems() {
    // Updating the items evaluates bindings, which can end in the destruction of this container.
    // `result` is a local, so it can still be returned afterwards.
    const Alive alive(this);
    const bool result = WCompositeItemBase::UpdateItems();
    if (!alive) return result;
    const int collapsed = containerData && containerData->IsCollapsed();
    // Writes only when the bound value differs from the real state, so an update that changes
    // nothing does not trigger the binding. The write can itself destroy the container, hence the
    // second test of `alive` below.
    if (headerCollapsed.IsEstablished() && headerCollapsed != collapsed)
        headerCollapsed.WriteState(collapsed);
    if (alive) KeepOneShown();
    return result;
}

// Look

int WCompositeItem::GetFocusStyle() {
    // The attribute overrides the base class only for these two names. Any other value, including
    // `notRead`, leaves the choice to the base class.
    if (focusStyleName.GetValue() == L"noThrow") return Focus_Stays;
    if (focusStyleName.GetValue() == L"throwOnCommit") return Focus_LeavesOnCommit;
    return WCompositeItemBase::GetFocusStyle();
}

bool WCompositeItem::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    WCompositeItemBase::GetItemDrawInfo(kind, info);
    if (parentLink && parentLink->AreMnemonicsShown()) info.faceFlags |= ItemFace_PlainMarkup;
    info.faceFlags |= 0x400u;
    return true;
}

int WCompositeItem::GetBackgroundKind() {
    return selectedLook != 0 ? Background_Highlighted : WCompositeItemBase::GetBackgroundKind();
}

int WCompositeItem::InvalidateItem(int erase) {
    const int result = WCompositeItemBase::InvalidateItem(erase);
    // The header is painted by this window in `PaintBackground`, so its rectangle must be
    // invalidated here as well. Without a window there is nothing to invalidate.
    if (GetSafeHwnd() && GetHeaderStyle() != WContainer::Header_None) {
        const CRect header = GetHeaderRect();
        InvalidateRect(&header, erase);
    }
    return result;
}

void WCompositeItem::InvalidateLayoutMetrics() {
    if (Framework::UI::IPlatformElement* native = GetPlatformElement()) {
        COLORREF color = 0;
        GetBackgroundColor(color);
        // A COLORREF keeps red in its lowest byte, whereas the native element takes red in bits 16
        // to 23 and an opaque alpha on top. For example, 0x00332211 becomes 0xFF112233.
        native->SetBackgroundColor(0xFF000000u | GetRValue(color) << 16 | GetGValue(color) << 8 |
                                   GetBValue(color));
    }
    if (HasGlobalProperties()) InvalidateItem(true);
    if (GetSafeHwnd()) Invalidate();
    WCompositeItemBase::InvalidateLayoutMetrics();
}

// Paints from back to front: first the background or group frame, then the border lines, and the
// header last, so that nothing drawn here covers it.
void WCompositeItem::PaintBackground(const Framework::DCXCDC& dc) {
    Glazier::WGlazier painter(GetLayoutMetrics());
    CRect client;
    GetClientRect(&client);
    const int border = containerData ? containerData->GetItemBorder() : 0;
    if (border == Border_Toolbar) {
        painter.DrawToolbarBackground(dc, client, GetInnerEdge(containerData->GetDock()));
    } else {
        auto* container = dynamic_cast<WContainer*>(element);
        const int role = container ? container->GetRole() : WContainer::Role_LayoutOnly;
        const bool isGroupBox = role == WContainer::Role_GroupBox;
        if (isGroupBox || role == WContainer::Role_TabbedPropertySheet ||
            role == WContainer::Role_SpecialExternalTabStrip) {
            // The group frame encloses all content, even what is scrolled out of view.
            CRect frame = client;
            // The frame is moved by the scroll position and then stretched to the full extent.
            // With a client height of 200, a position of 50 and an extent of 400, it runs from -50
            // to 350, so its bottom edge appears only when the user scrolls down. Content smaller
            // than the window still gets a frame that reaches the client edge.
            frame.left -= horizontalScroll.position;
            frame.top -= verticalScroll.position;
            frame.right = std::max<LONG>(frame.right, frame.left + horizontalScroll.extent);
            frame.bottom = std::max<LONG>(frame.bottom, frame.top + verticalScroll.extent);
            PaintGroupFrame(painter, dc, frame, Glazier::Schemes().Style(Glazier::Style_GroupBox), true,
                            isGroupBox);
        } else {
            COLORREF color = 0;
            GetBackgroundColor(color);
            painter.FillSolidRect(dc, client, Framework::Theme::ARGB::FromColorRef(color));
        }
        if (role == WContainer::Role_ListBoxFrame)
            painter.FrameRectangle(dc, client, 1, Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
    }
    if (border == Border_Control)
        painter.FrameRectangle(dc, client, 1, Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
    if (GetHeaderStyle() == WContainer::Header_LightBorder)
        painter.FrameRectangle(dc, client, 1, Glazier::SchemeColorAt(Glazier::Color_LightBorder));
    PaintHeader(dc);
}

// Size

int WCompositeItem::ScaleSize(int length, bool vertical) const {
    // The cap comes before the scaling, so that a huge length is not multiplied.
    length = std::min(length, +LayoutProperties::endless);  // a huge number in a document means "no limit"
    return vertical ? DpiScale::ScaleVertical(GetLayoutMetrics(), length)
                    : DpiScale::ScaleHorizontal(GetLayoutMetrics(), length);
}

// The minimum height that the document asks for. A collapsed container needs none beyond its header.
int WCompositeItem::GetLeastHeight() const {
    return containerData && !containerData->IsCollapsed() ? ScaleSize(containerData->GetMinItemHeight(), true)
                                                          : 0;
}

LayoutProperties WCompositeItem::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    LayoutProperties result = WCompositeItemBase::CalculateLayoutProperties(dock);
    if (!containerData) return result;
    // The caption does not count for the minimum width, since it can be cut off.
    LayoutAxis::Axis(result, false).PreferredAtLeast(GetHeaderWidth());
    // The base class measured the content, which a collapsed container does not show. The header
    // height replaces those heights, and the two flags are cleared because there is no content
    // left whose wrapping could link width and height.
    if (containerData->IsCollapsed()) {
        result.preferred.cy = result.minimum.cy = result.maximum.cy = GetHeaderRect().Height();
        result.heightDependsOnWidth = result.widthDependsOnHeight = false;
    }
    const int minWidth = ScaleSize(containerData->GetMinItemWidth(), false), minHeight = GetLeastHeight();
    const int maxWidth = ScaleSize(containerData->GetMaxItemWidth(), false),
              maxHeight = ScaleSize(containerData->GetMaxItemHeight(), true);
    if (minWidth > 0) result.WidthAtLeast(minWidth);
    if (minHeight > 0) result.HeightAtLeast(minHeight);
    // Applies an upper limit in scaled units. Zero or less means no limit, and a limit below the
    // lower bound is ignored, so the minimum wins. With a lower bound of 120, a limit of 200 cuts
    // a preferred 260 to 200 and sets the maximum to 200, while a limit of 100 changes nothing.
    const auto limit = [](LONG& minimum, LONG& preferred, LONG& maximum, int length, int lowest) {
        if (length <= 0 || length < lowest) return;
        preferred = std::min<LONG>(preferred, length);
        minimum = std::min<LONG>(minimum, length);
        maximum = length;
    };
    // Must follow the `WidthAtLeast` and `HeightAtLeast` calls, because it also cuts minimum and
    // preferred sizes that the content has pushed above the limit.
    limit(result.minimum.cx, result.preferred.cx, result.maximum.cx, maxWidth, minWidth);
    limit(result.minimum.cy, result.preferred.cy, result.maximum.cy, maxHeight, minHeight);
    return result;
}

int WCompositeItem::GetHeightForSpecificWidth(int width, bool minimum) {
    const int minWidth = containerData ? ScaleSize(containerData->GetMinItemWidth(), false) : 0;
    // The width is raised to the minimum before the base class measures, since content wraps
    // differently at another width. Asked for width 150 with a minimum of 200, this returns the
    // height for 200, and never less than `GetLeastHeight`.
    return std::max(GetLeastHeight(),
                    WCompositeItemBase::GetHeightForSpecificWidth(std::max(width, minWidth), minimum));
}

int WCompositeItem::GetWidthForSpecificHeight(int height, bool minimum) {
    const int minWidth = containerData ? ScaleSize(containerData->GetMinItemWidth(), false) : 0;
    // Mirrors `GetHeightForSpecificWidth`: the height is raised first, then the resulting width is
    // kept at or above the minimum.
    return std::max(
        minWidth, WCompositeItemBase::GetWidthForSpecificHeight(std::max(height, GetLeastHeight()), minimum));
}

void WCompositeItem::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    WCompositeItemBase::PerformLayoutInRect(rect, mover);
    PlaceHeaderItems(mover);
}

// Keyboard

_ICmnUI_UIItem* WCompositeItem::SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) {
    IVisual* visual = item && item->GetItemBundle() ? item->GetItemBundle()->GetVisual() : nullptr;
    // The parent hears of the element before the base class moves the focus, so the notice goes
    // out even if the focus then stays where it was. A null item, or one without a bundle or
    // visual, sends no notice.
    if (visual && parentLink) parentLink->OnElementFocused(visual->GetElement());
    const Alive alive(this);
    _ICmnUI_UIItem* former = WCompositeItemBase::SetFocusItem(item, how);
    const bool isByKey = how == NavigateBy_Next || how == NavigateBy_Previous;
    // Scrolls only after a keyboard move, and only if the base class really gave the focus to
    // `item`. Nested containers are left out, so the view does not jump to the rectangle of a
    // whole panel.
    if (alive && isByKey && item && focusItem == item && !dynamic_cast<_ICmnUI_UIItemContainer*>(item)) {
        CRect rect = item->GetLayoutRect();
        ClientToScreen(&rect);
        Reveal(rect);
    }
    return former;
}

// Scrolls this container and those around it so that `rect`, in screen coordinates, becomes visible.
void WCompositeItem::Reveal(CRect rect) {
    const Alive alive(this);
    CRect client;
    GetClientRect(&client);
    ClientToScreen(&client);
    // Returns how far the content really moved, so that `rect` can follow it. If `rect` spans 320
    // to 350 and the view 100 to 300, `before` is 220 and `after` is 50, so the content scrolls by
    // 50 and `rect` ends at 270 to 300. Taking the smaller of the two keeps the start of an item
    // that is larger than the view visible. A negative `before` scrolls back.
    const auto scroll = [&](CMNUI_SCROLL_RECORD& record, UINT message, int before, int after) {
        const int old = record.position,
                  distance = before < 0 ? before : std::min(before, std::max(0, after));
        if (!distance) return 0;
        // Goes through the window message rather than setting the position, so that `OnVScroll` or
        // `OnHScroll` runs and `scrollTo` is updated as after a scroll by the user.
        SendMessage(message, MAKEWPARAM(SB_THUMBPOSITION, std::max(0, old + distance)));
        if (!alive) return 0;
        SendMessage(message, SB_ENDSCROLL);
        return alive ? old - record.position : 0;
    };
    if (containerData && containerData->IsVertScrollable())
        rect.OffsetRect(
            0, scroll(verticalScroll, WM_VSCROLL, rect.top - client.top, rect.bottom - client.bottom));
    if (alive && containerData && containerData->IsHorzScrollable())
        rect.OffsetRect(
            scroll(horizontalScroll, WM_HSCROLL, rect.left - client.left, rect.right - client.right), 0);
    if (!alive) return;
    // Windows of other kinds may lie between two containers and are skipped. `rect` already
    // includes the scrolling done here, so the outer container works with the item's new place.
    CWnd* above = GetParent();
    while (above && !dynamic_cast<WCompositeItem*>(above)) above = above->GetParent();
    if (above) static_cast<WCompositeItem*>(above)->Reveal(rect);
}

bool WCompositeItem::AllowWrapAround(bool forward, unsigned key) {
    CWnd* above = GetParent();
    // A container around this one that uses the same key must get the focus next, so wrapping here
    // would trap the user. Otherwise an enclosing dialog may handle the end of the loop itself,
    // and wrapping is allowed only if it does not.
    if (auto* container = dynamic_cast<_ICmnUI_UIItemContainer*>(above);
        container && container->IsNavigationKey(key))
        return false;
    auto* dialog = dynamic_cast<WMFCDialogVisual*>(above);
    return !dialog || !dialog->OnNavigateLoop(forward);
}

bool WCompositeItem::IsInForm() {
    CWnd* const above = GetParent();
    // Nested containers pass the question outwards. Only the outermost one is compared with the
    // form of the frame, so all containers inside a form give the same answer.
    if (auto* const container = dynamic_cast<WCompositeItem*>(above)) return container->IsInForm();
    auto* const frame = dynamic_cast<WMFCFrameVisual*>(above);
    return frame && frame->FindForm() == this;
}

// Scrolling and the mouse

void WCompositeItem::OnScrollToChanged() {
    // An emptied binding leaves the current child and scroll position alone.
    if (scrollTo->IsEmpty()) return;
    RecordTarget();
    ApplyTarget(true);
}

void WCompositeItem::OnDisableNoScrollChanged() {
    const bool disable = disableNoScroll != 0;
    // Stops when nothing changes, which avoids a needless layout.
    if (!containerData || containerData->GetDisableNoScroll() == disable) return;
    containerData->SetDisableNoScroll(disable);
    InvalidateLayout();
}

// If "scrollTo" is bound both ways, sets it to the topmost item whose upper edge is not scrolled out of view.
void WCompositeItem::OnScrolled() {
    if (!scrollTo.IsEstablished() || !scrollTo.IsWritable()) return;
    _ICmnUI_UIItem* first = nullptr;
    // Layout rectangles are relative to the visible area, so a negative top means scrolled out. Of
    // items with tops -30, 10 and 90, the one at 10 is chosen. Of items at the same height, the
    // first in the list wins.
    for (_ICmnUI_UIItem* item : GetItems()) {
        const int top = item->GetLayoutRect().top;
        if (top < 0 || !item->IsItemVisible() || (first && first->GetLayoutRect().top <= top)) continue;
        if (const_cast<WCmnUI_GlobalItemProperties&>(item->GetGlobalProperties()).GetType() != L"placeHolder")
            first = item;
    }
    const Str guid = first ? Str(first->GetGUID().GetString()) : Str();
    // `lastTarget` is set before the write, so that `RecordTarget` takes this value as known and
    // does not add an item the user merely scrolled to to `targetHistory`. If no item qualifies,
    // an empty GUID is written.
    if (!EqualsNoCase(guid, lastTarget)) lastTarget = guid;
    scrollTo.WriteState(WCmnUI_Guid(guid));
}

void WCompositeItem::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
    // The base class scrolls and may run handlers that destroy the container, so `OnScrolled` runs
    // only if it still exists.
    const Alive alive(this);
    WCompositeItemBase::OnVScroll(code, position, bar);
    if (alive && !bar) OnScrolled();  // `bar` is null for the container's own scroll bar
}
void WCompositeItem::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
    const Alive alive(this);
    WCompositeItemBase::OnHScroll(code, position, bar);
    if (alive && !bar) OnScrolled();
}

const AFX_MSGMAP* WCompositeItem::GetMessageMap() const {
    using Self = WCompositeItem;
    // Built once for the class. Messages without an entry here go on to the map of the base class.
    static const AFX_MSGMAP map(WCompositeItemBase::GetMessageMap(),
                                {
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_MOUSELEAVE, &Self::OnMouseLeave>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_VSCROLL, &Self::OnVScroll>(),
                                    On<WM_HSCROLL, &Self::OnHScroll>(),
                                });
    return &map;
}
