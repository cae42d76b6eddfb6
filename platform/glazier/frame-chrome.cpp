#include "platform/glazier/frame-chrome.h"

#include "platform/display.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/frame-data.h"
#include "platform/glazier/frame-place.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/desktop.h"
#include "platform/windows/visibility.h"

#include <utility>

using Glazier::FrameType;
using Glazier::IMetrics;

namespace Glazier {
namespace {

HWND oleContainer = nullptr, oleFrame = nullptr;

struct Insets {
    int left, top, right, bottom;
};
constexpr Insets InsetsOf(FrameType type) {
    switch (type) {
        case FrameType::InPlace:
            return {0, 0, 0, 0};
        case FrameType::Docker:
        case FrameType::Toolbar:
        case FrameType::Palette:
            return {4, 22, 4, 4};
        case FrameType::Popup:
        case FrameType::Tooltip:
            return {1, 1, 1, 1};
        case FrameType::PopupWithClose:
            return {1, 21, 1, 1};
        case FrameType::ResizablePopup:
        case FrameType::ToolbarWithoutCaption:
            return {4, 4, 4, 4};
        default:
            return {4, 27, 4, 4};
    }
}

// Whether the rectangle is completely inside the work area of its screen.
bool IsFullyVisible(const CRect& rect) {
    CRect fitted = rect;
    AdjustSizeableFrameForMultiScreens(fitted);
    return fitted == rect;
}

// How much of a window is on the screens.
enum class Visibility { None, Caption, Full };
Visibility VisibilityOf(const CRect& rect) {
    const CRect topEdge(rect.left, rect.top, rect.right, rect.top + 1);
    return IsFullyVisible(rect)                               ? Visibility::Full
           : MonitorFromRect(&topEdge, MONITOR_DEFAULTTONULL) ? Visibility::Caption
                                                              : Visibility::None;
}

bool IsPlaceSaved(FrameType type) {
    switch (type) {
        case FrameType::Application:
        case FrameType::Frame:
        case FrameType::Docker:
        case FrameType::Toolbar:
        case FrameType::ToolbarWithoutCaption:
        case FrameType::Palette:
        // A pop-up always opens at its control. Only its size is taken from the saved place.
        case FrameType::ResizablePopup:
            return true;
        default:
            return false;
    }
}

}  // namespace

CRect FrameChrome::GetInsets(const IMetrics& metrics, FrameType type) {
    const Insets insets = InsetsOf(type);
    return {metrics.ScaleH(insets.left), metrics.ScaleV(insets.top), metrics.ScaleH(insets.right),
            metrics.ScaleV(insets.bottom)};
}
void FrameChrome::AdjustWindowRectUp(const IMetrics& metrics, FrameType type, CRect& rect, bool) {
    rect.InflateRect(GetInsets(metrics, type));
}
void FrameChrome::AdjustWindowRectDown(const IMetrics& metrics, FrameType type, CRect& rect, bool) {
    rect.DeflateRect(GetInsets(metrics, type));
}
void FrameChrome::AdjustChildPos(CRect& rect, FrameType type) {
    const CRect insets =
        GetInsets(MetricsPrimaryDisplay(), type == FrameType::InPlace ? FrameType::Frame : type);
    rect.OffsetRect(insets.left, insets.top);
}

void OLE::RegisterHostWindow(CWnd* containerFrame, CWnd* ownFrame) {
    oleContainer = AfxSafeHwnd(containerFrame);
    oleFrame = AfxSafeHwnd(ownFrame);
}

}  // namespace Glazier

// All coordinates in the caption are relative to the window's corner.
struct WFrameChromeMixin::Chrome {
    struct SystemButton {
        int hit;
        WPARAM command;
        int glyph;
        CRect rect;
        bool isEnabled;
    };

    Chrome(WFrameChromeMixin& mixin, CWnd& window, const TmsStringT<wchar_t>& id, FrameType type,
           std::shared_ptr<Glazier::IFramePlace> place)
        : mixin(mixin), window(window), id(id), type(type), place(std::move(place)) {}

    HWND Handle() const { return window.GetSafeHwnd(); }
    const IMetrics& Metrics() const;
    bool IsMaximized() const { return isSuperMaximized || window.IsZoomed(); }
    CRect Insets() const;
    CRect Client() const;  // relative to the window
    CPoint Origin() const;

    void Attach(bool keepPlace);
    void Detach();
    void SavePlace();
    void KeepPlaceForLater(const CRect& wanted, const Glazier::RememberedPlace& restorePlace);
    void OnMoved() {
        wasMoved = true;
        placeToRestore.reset();
    }
    bool HasPlace() const;
    CRect FindCenteringArea() const;
    void MoveToMonitor();
    void SetFirstPlace();
    void AdaptToScreens();
    void MoveIntoView(int formerDpi);
    bool IsDesktopRearranging() const;
    void OnMoveEnd();
    CRect MoveToPresentScreen(CRect own) const;
    bool IsFullScreen() const;
    CRect GetRestoredRect() const;
    void SetRestoredRect(const CRect& rect);
    bool SetSuperMaximized(bool maximize);
    void RedrawFrame() const {
        window.RedrawWindow(nullptr, nullptr, RDW_FRAME | RDW_INVALIDATE | RDW_NOCHILDREN);
    }

    CRect Caption() const;
    std::vector<SystemButton> Buttons() const;
    void ArrangeFrameButtons();
    int HitTest(CPoint screen) const;
    void Paint();
    void PaintCaption(const Framework::DCXCDC& dc, Glazier::WGlazier& painter);
    void PaintGripper(const Framework::DCXCDC& dc, Glazier::WGlazier& painter, const CRect& whole);

    bool OfferToFrameButtons(UINT message, WPARAM wParam, CPoint screen, LRESULT& result);
    LRESULT OnToolTipQuery(WPARAM request, LPARAM query, int& handled);
    LRESULT OnFrameMouse(UINT message, WPARAM hit, LPARAM point, int& handled);
    void SetHot(int hit);
    void OnPointerLeft();

    static std::map<HWND, Chrome*>& All() {
        static auto* const all = new std::map<HWND, Chrome*>;
        return *all;
    }

    WFrameChromeMixin& mixin;
    CWnd& window;
    TmsStringT<wchar_t> id;
    FrameType type;
    std::shared_ptr<Glazier::IFramePlace> place;  // null: the place is not saved
    std::unique_ptr<Glazier::IPrivateFrameData> data;
    Glazier::PersistentFrameData* persistent = nullptr;  // `data` while attached, otherwise null
    // A copy of the initial rectangle in `persistent`, which the application requested for the frame. Detach
    // makes this copy, so that SavePlace can still store the rectangle afterwards.
    CRect initialRect;
    std::vector<Glazier::WHotTrackedLikeThing*> frameButtons;

    int dpi = 0;            // for which the content was laid out; 0: not placed yet
    bool wasMoved = false;  // by the user or the program, not by the layout
    // The place to which the window returns when the screens have room for it again; nullopt: none.
    std::optional<Glazier::RememberedPlace> placeToRestore;
    // The window's rectangle when neither minimized nor maximized, as last stored by AdaptToScreens.
    CRect lastRect;
    Glazier::Visibility visibility = Glazier::Visibility::None;  // of `lastRect`
    uint64_t roomLostTime = 0;  // when a change of screens last hid a part of the window
    bool isMoving = false;
    bool isScaling = false;
    bool isSuperMaximized = false;
    WINDOWPLACEMENT formerPlacement;
    int hot = 0, pressed = 0;  // hit codes of system buttons
    Glazier::HeldPress press;
};

// The window's scale, position and size

const IMetrics& WFrameChromeMixin::Chrome::Metrics() const {
    if (Handle()) return Glazier::Metrics(Handle());
    const double scale = data ? data->GetScale() : 0;
    return scale > 0 ? Glazier::MetricsForDpi(static_cast<int>(96 * scale + 0.5))
                     : Glazier::MetricsPrimaryDisplay();
}

CRect WFrameChromeMixin::Chrome::Insets() const {
    if (isSuperMaximized) return {};
    CRect insets = Glazier::FrameChrome::GetInsets(Metrics(), type);
    // A maximized window has no sizing border, and its content reaches the screen's edges.
    if (Handle() && window.IsZoomed()) insets = {0, insets.top - insets.bottom, 0, 0};
    return insets;
}

CPoint WFrameChromeMixin::Chrome::Origin() const {
    CRect rect;
    window.GetWindowRect(&rect);
    return rect.TopLeft();
}

CRect WFrameChromeMixin::Chrome::Client() const {
    CRect client;
    window.GetClientRect(&client);
    window.ClientToScreen(&client);
    return client - Origin();
}

void WFrameChromeMixin::Chrome::Attach(bool keepPlace) {
    if (persistent) return;
    auto record = std::make_unique<Glazier::PersistentFrameData>(std::move(data), id,
                                                                 place ? place->Read() : std::nullopt);
    persistent = record.get();
    data = std::move(record);
    if (!Handle() || !dpi) return;
    if (!keepPlace && persistent->HasPlace()) {
        CRect rect(data->GetPosition(), data->GetSize());
        placeToRestore.reset();
        if (persistent->GetRemembered()) KeepPlaceForLater(rect, *persistent->GetRemembered());
        AdjustSizeableFrameForMultiScreens(rect);
        window.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                            SWP_NOZORDER | SWP_NOACTIVATE);
        return;
    }
    CRect rect;
    window.GetWindowRect(&rect);
    data->SetPosition(rect.TopLeft());
    data->SetSize(rect.Size(), Metrics());
}

void WFrameChromeMixin::Chrome::Detach() {
    if (!persistent) return;
    SavePlace();
    initialRect = persistent->GetInitialRect();
    auto record = persistent->TakeRecord();
    persistent = nullptr;
    data = std::move(record);
}

void WFrameChromeMixin::Chrome::SavePlace() {
    const CRect initial = persistent ? persistent->GetInitialRect() : initialRect;
    // A place that was saved before is always updated: the frame may have grown with its content, even if it
    // was never moved.
    const bool hasOwnPlace = wasMoved || type == FrameType::Application || !initial.IsRectEmpty() ||
                             (persistent && persistent->GetRemembered());
    if (!place || !Handle() || !dpi || !Glazier::IsPlaceSaved(type) || !hasOwnPlace) return;
    WINDOWPLACEMENT placement = formerPlacement;
    if (!isSuperMaximized) window.GetWindowPlacement(&placement);
    const CRect now = IsFullScreen() ? MoveToPresentScreen(lastRect) : CRect(placement.rcNormalPosition);
    place->Write(
        {.rect = placeToRestore ? placeToRestore->rect : now,
         .dpi = placeToRestore ? placeToRestore->dpi : dpi,
         .maximized = placement.showCmd == SW_SHOWMAXIMIZED || placement.flags & WPF_RESTORETOMAXIMIZED,
         .initial = initial});
}

// If `wanted` is not completely visible on the present screens, stores `restorePlace`, to which the window
// returns when there is room. A place that is stored already is kept.
void WFrameChromeMixin::Chrome::KeepPlaceForLater(const CRect& wanted,
                                                  const Glazier::RememberedPlace& restorePlace) {
    if (!Glazier::IsFullyVisible(wanted) && !placeToRestore) placeToRestore = restorePlace;
}

bool WFrameChromeMixin::Chrome::HasPlace() const {
    return persistent ? persistent->HasPlace() : data->GetPosition() != CPoint();
}

// Returns the rectangle in whose middle a window opens if its position is not known.
CRect WFrameChromeMixin::Chrome::FindCenteringArea() const {
    HWND owner = GetWindow(Handle(), GW_OWNER);
    const bool isEmbedded = Glazier::oleFrame && IsWindow(Glazier::oleContainer);
    if (isEmbedded && (!owner || owner == Glazier::oleFrame || IsChild(owner, Glazier::oleFrame)))
        owner = Glazier::oleContainer;
    CRect area = GetNearestMonitorWorkRect(CRect(data->GetPosition(), data->GetSize()));
    if (owner && IsWindowVisible(owner) && !IsIconic(owner)) GetWindowRect(owner, &area);
    return area;
}

// Moves a new window to its monitor before it has content, since the content is measured for that monitor's
// dpi.
void WFrameChromeMixin::Chrome::MoveToMonitor() {
    CRect rect;
    window.GetWindowRect(&rect);
    if (rect != CRect() || window.GetStyle() & WS_CHILD) return;  // already placed, or placed by its parent
    const CPoint place = HasPlace() ? data->GetPosition() : FindCenteringArea().CenterPoint();
    window.SetWindowPos(nullptr, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// Gives the window its first place. Called when its content can be measured, before it is shown.
void WFrameChromeMixin::Chrome::SetFirstPlace() {
    if (dpi || type == FrameType::InPlace || window.GetStyle() & WS_CHILD) return;
    dpi = Metrics().DpiX();
    if (const auto& remembered = persistent ? persistent->GetRemembered() : std::nullopt)
        KeepPlaceForLater(CRect(data->GetPosition(), data->GetSize()), *remembered);
    mixin.InitializeFrameSize(*data);
    if (!Handle()) return;

    CRect rect(data->GetPosition(), data->GetSize());
    if (!HasPlace()) rect = Glazier::Paint::Centered(FindCenteringArea(), rect.Width(), rect.Height());
    AdjustRectForMultiScreens(rect, false);
    data->SetPosition(rect.TopLeft());
    window.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                        SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    dpi = Metrics().DpiX();
}

// The window's rectangle when it is neither minimized nor maximized.
CRect WFrameChromeMixin::Chrome::GetRestoredRect() const {
    WINDOWPLACEMENT placement;
    window.GetWindowPlacement(&placement);
    return CRect(placement.rcNormalPosition);
}

// Whether the desktop has made the window fill the screen. Later the desktop itself moves the window back to
// its former place.
bool WFrameChromeMixin::Chrome::IsFullScreen() const {
    CRect rect;
    window.GetWindowRect(&rect);
    MONITORINFO info;
    GetMonitorInfoW(MonitorFromRect(&rect, MONITOR_DEFAULTTONEAREST), &info);
    return !window.IsZoomed() && TmsWindows::IsSizeForced(Handle()) && rect == CRect(info.rcMonitor);
}

void WFrameChromeMixin::Chrome::SetRestoredRect(const CRect& rect) {
    WINDOWPLACEMENT placement;
    window.GetWindowPlacement(&placement);
    placement.rcNormalPosition = rect;
    placement.showCmd = window.IsWindowVisible() ? SW_SHOWNA : SW_HIDE;
    window.SetWindowPlacement(&placement);
}

// Called when the window has moved or the screens have changed: keeps it visible and adapts it to a new dpi.
void WFrameChromeMixin::Chrome::AdaptToScreens() {
    if (!dpi || !Handle() || isMoving || isScaling || window.IsIconic()) return;
    const int former = std::exchange(dpi, Metrics().DpiX());
    const bool isPlacedByOthers = isSuperMaximized || window.GetStyle() & WS_CHILD;
    const auto isAlive = [this, handle = Handle()] {  // handlers may close the window
        const auto found = All().find(handle);
        return found != All().end() && found->second == this;
    };
    isScaling = true;
    if (!isPlacedByOthers) MoveIntoView(former);
    if (!isPlacedByOthers && isAlive() && window.IsZoomed())
        if (const CRect own = GetRestoredRect(), here = MoveToPresentScreen(own); here != own)
            SetRestoredRect(here);
    if (isAlive() && dpi != former) mixin.OnScaleChanged(dpi / 96.0);
    if (!isAlive()) return;
    isScaling = false;
    if (isPlacedByOthers || IsFullScreen()) return;
    lastRect = GetRestoredRect();
    visibility = Glazier::VisibilityOf(lastRect);
}

// Moves the window into view if its screen was removed or is smaller now, and back when there is room again.
// Also adapts its size to a new dpi.
void WFrameChromeMixin::Chrome::MoveIntoView(int formerDpi) {
    const CRect now = GetRestoredRect();
    if (GetNearestMonitorWorkRect(now).IsRectEmpty()) return;  // for a moment there may be no screen at all
    // Checks `lastRect` instead of `now`, because the desktop may already have moved the window.
    const bool hasLostRoom = Glazier::VisibilityOf(lastRect) < visibility;
    const bool wasFullyVisible =
        (now == lastRect ? visibility : Glazier::VisibilityOf(now)) == Glazier::Visibility::Full;
    if (hasLostRoom) {
        roomLostTime = IDisplay::Get().GetTime();
        if (!placeToRestore)
            placeToRestore = {
                .rect = lastRect, .dpi = formerDpi, .maximized = window.IsZoomed() != FALSE, .initial = {}};
    }
    const Glazier::RememberedPlace from =
        placeToRestore.value_or(Glazier::RememberedPlace{.rect = now, .dpi = formerDpi, .initial = {}});
    CRect rect = from.RectNow();
    const bool hasRoom = Glazier::IsFullyVisible(rect);
    if (hasRoom && placeToRestore)
        placeToRestore.reset();  // not needed any more: the window now returns to this place
    else if (dpi == formerDpi)
        rect = now;
    else if (!hasRoom)
        placeToRestore = from;
    // Moves the window completely into view, unless the user has placed it partly outside. If the window's
    // screen was just removed or made smaller, the window is moved in any case, because the desktop may have
    // left only a corner of it visible.
    if (hasLostRoom || wasFullyVisible || IsDesktopRearranging()) AdjustSizeableFrameForMultiScreens(rect);
    if (rect == now) return;

    data->SetPosition(rect.TopLeft());
    data->SetSize(rect.Size(), Metrics());
    if (window.IsZoomed()) {
        SetRestoredRect(rect);
        if (from.maximized) TmsWindows::MaximizeOnRestoreMonitor(Handle());
    } else {
        window.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                            SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
    }
}

// `own` is the rectangle that a maximized or full-screen window gets when it is restored. Returns this
// rectangle, shifted to the screen where the window is now: the desktop may have moved the window there from
// another screen, and restoring must not move it back.
CRect WFrameChromeMixin::Chrome::MoveToPresentScreen(CRect own) const {
    CRect now;
    window.GetWindowRect(&now);
    const CRect screen = GetNearestMonitorWorkRect(now), former = GetNearestMonitorWorkRect(own);
    if (screen == former) return own;
    own += screen.TopLeft() - former.TopLeft();
    AdjustSizeableFrameForMultiScreens(own);
    return own;
}

// Whether the desktop may still be rearranging windows after a change of screens. This is assumed for two
// seconds after the change has hidden a part of this window, unless the user has moved or resized the window
// since.
bool WFrameChromeMixin::Chrome::IsDesktopRearranging() const {
    constexpr uint64_t rearranging = 2000;  // milliseconds
    return roomLostTime && IDisplay::Get().GetTime() <= roomLostTime + rearranging;
}

// Called when the user or the desktop has moved or resized the window.
void WFrameChromeMixin::Chrome::OnMoveEnd() {
    const bool wasInMoveLoop = std::exchange(isMoving, false);
    if (wasInMoveLoop) roomLostTime = 0;
    if (!IsDesktopRearranging()) OnMoved();
    if (!dpi) dpi = Metrics().DpiX();  // the window was placed without SetFirstPlace
    AdaptToScreens();
}

bool WFrameChromeMixin::Chrome::SetSuperMaximized(bool maximize) {
    if (maximize == isSuperMaximized || !Handle()) return false;
    constexpr UINT flags = SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED;
    if (maximize) {
        window.GetWindowPlacement(&formerPlacement);
        isSuperMaximized = true;
        MONITORINFO info;
        GetMonitorInfoW(MonitorFromWindow(Handle(), MONITOR_DEFAULTTONEAREST), &info);
        const CRect screen(info.rcMonitor);
        window.SetWindowPos(nullptr, screen.left, screen.top, screen.Width(), screen.Height(), flags);
        return true;
    }
    isSuperMaximized = false;
    window.SetWindowPlacement(&formerPlacement);
    window.SetWindowPos(nullptr, 0, 0, 0, 0, flags | SWP_NOMOVE | SWP_NOSIZE);
    return true;
}

// Caption

CRect WFrameChromeMixin::Chrome::Caption() const {
    const CRect insets = Insets();
    if (insets.top <= insets.bottom) return {};
    // The caption begins directly below the border line. Dragging its upper edge sizes a resizable window.
    const int line = IsMaximized() ? 0 : Metrics().ScaleV(1);
    CRect whole;
    window.GetWindowRect(&whole);
    return {insets.left, line, whole.Width() - line, insets.top};
}

std::vector<WFrameChromeMixin::Chrome::SystemButton> WFrameChromeMixin::Chrome::Buttons() const {
    CRect caption = Caption();
    const DWORD style = window.GetStyle();
    if (caption.IsRectEmpty() || !(style & WS_SYSMENU || type == FrameType::PopupWithClose)) return {};

    // A low caption has only a square close button. Others have wide buttons, which are easier to hit.
    const bool isTool = caption.Height() <= Metrics().ScaleV(22);
    const int width = isTool ? caption.Height() : Metrics().ScaleH(34);
    std::vector<SystemButton> buttons;
    const auto add = [&](int hit, WPARAM command, int glyph) {
        const HMENU menu = GetSystemMenu(Handle(), FALSE);
        const UINT state = menu ? GetMenuState(menu, static_cast<UINT>(command), MF_BYCOMMAND) : 0;
        const bool isGrayed = state != static_cast<UINT>(-1) && state & (MF_GRAYED | MF_DISABLED);
        buttons.push_back({hit,
                           command,
                           glyph,
                           {caption.right - width, caption.top, caption.right, caption.bottom},
                           !isGrayed});
        caption.right -= width;
    };
    add(HTCLOSE, SC_CLOSE, Glazier::Glyph_Close);
    if (isTool) return buttons;
    if (style & WS_MAXIMIZEBOX) {
        const bool isZoomed = window.IsZoomed();
        add(HTMAXBUTTON, isZoomed ? SC_RESTORE : SC_MAXIMIZE,
            isZoomed ? Glazier::Glyph_Restore : Glazier::Glyph_Maximize);
    }
    if (style & WS_MINIMIZEBOX) add(HTMINBUTTON, SC_MINIMIZE, Glazier::Glyph_Minimize);
    return buttons;
}

void WFrameChromeMixin::Chrome::ArrangeFrameButtons() {
    CRect caption = Caption();
    if (const auto buttons = Buttons(); !buttons.empty()) caption.right = buttons.back().rect.left;
    for (Glazier::WHotTrackedLikeThing* button : frameButtons) {
        const int side = caption.Height();
        button->ThingSetRect({caption.right - side, caption.top, caption.right, caption.bottom}, false,
                             false);
        caption.right -= side;
    }
}

int WFrameChromeMixin::Chrome::HitTest(CPoint screen) const {
    const CPoint p = screen - CSize(Origin());
    const CRect client = Client();
    if (client.PtInRect(p)) return HTCLIENT;
    CRect whole;
    window.GetWindowRect(&whole);
    whole.MoveToXY(0, 0);
    if (!whole.PtInRect(p)) return HTNOWHERE;

    const bool canSize =
        !IsMaximized() && (window.GetStyle() & WS_THICKFRAME || type == FrameType::ResizablePopup);
    if (canSize) {
        // The window can be sized at its borders and at the top of the caption. Corners extend a little along
        // the sides.
        const int rim = Metrics().ScaleV(4), corner = Metrics().ScaleH(16);
        const bool onLeft = p.x < client.left, onRight = p.x >= client.right, onTop = p.y < rim,
                   onBottom = p.y >= client.bottom;
        if (onLeft || onRight || onTop || onBottom) {
            const bool nearLeft = p.x < corner, nearRight = p.x >= whole.right - corner;
            const bool nearTop = p.y < corner, nearBottom = p.y >= whole.bottom - corner;
            if (nearTop) {
                if (nearLeft) return HTTOPLEFT;
                if (nearRight && (onTop || p.x >= whole.right - rim)) return HTTOPRIGHT;
            }
            if (nearBottom && nearLeft) return HTBOTTOMLEFT;
            if (nearBottom && nearRight) return HTBOTTOMRIGHT;
            if (onTop) return HTTOP;
            if (onBottom) return HTBOTTOM;
            if (p.y >= client.top) return onLeft ? HTLEFT : HTRIGHT;
            if (p.x < rim) return HTLEFT;
            if (p.x >= whole.right - rim) return HTRIGHT;
        }
    }
    for (const SystemButton& button : Buttons())
        if (button.rect.PtInRect(p)) return button.hit;
    for (const Glazier::WHotTrackedLikeThing* button : frameButtons)
        if (button->GetThingRect().PtInRect(p)) return HTBORDER;
    return Caption().PtInRect(p) ? HTCAPTION : HTBORDER;
}

void WFrameChromeMixin::Chrome::Paint() {
    const CRect client = Client();
    CRect whole;
    window.GetWindowRect(&whole);
    whole.MoveToXY(0, 0);
    if (client == whole) return;
    const HDC target = GetWindowDC(Handle());
    if (!target) return;
    ExcludeClipRect(target, client.left, client.top, client.right, client.bottom);

    const Framework::DCXCDC dc(target);
    const IMetrics& metrics = Metrics();
    Glazier::WGlazier painter(metrics);
    const bool isTip = type == FrameType::Tooltip;
    painter.FillSolidRect(dc, whole,
                          Glazier::SchemeColorAt(isTip ? Glazier::Color_Tooltip : Glazier::Color_Base));
    PaintGripper(dc, painter, whole);
    PaintCaption(dc, painter);
    if (!IsMaximized())
        painter.FrameRectangle(dc, whole, metrics.ScaleH(1),
                               Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
    ReleaseDC(Handle(), target);
}

// Draws the size grip of a resizable window if there is room between its client area and its right or bottom
// border.
void WFrameChromeMixin::Chrome::PaintGripper(const Framework::DCXCDC& dc, Glazier::WGlazier& painter,
                                             const CRect& whole) {
    CRect inner = whole;
    inner.DeflateRect(Insets());
    const CRect client = Client();
    if (!(window.GetStyle() & WS_THICKFRAME) || IsMaximized() ||
        (inner.right <= client.right && inner.bottom <= client.bottom))
        return;
    painter.DrawResizeGripper(dc, inner);
}

void WFrameChromeMixin::Chrome::PaintCaption(const Framework::DCXCDC& dc, Glazier::WGlazier& painter) {
    CRect caption = Caption();
    if (caption.IsRectEmpty()) return;
    const IMetrics& metrics = Metrics();
    const Glazier::ButtonColors& colors = Glazier::Schemes().Style(Glazier::Style_CaptionButton).colors;
    for (const SystemButton& button : Buttons()) {
        const unsigned state = !button.isEnabled       ? Glazier::State_Disabled
                               : hot != button.hit     ? Glazier::State_Normal
                               : pressed == button.hit ? Glazier::State_Pressed
                                                       : Glazier::State_Hot;
        const auto look = Glazier::ColorsState(state, false);
        painter.FillSolidRect(dc, button.rect, colors.Get(look, Glazier::ButtonColors::Fill));
        const int size = metrics.ScaleH(10);
        painter.DrawGlyph(dc, Glazier::Paint::Centered(button.rect, size, size), button.glyph,
                          colors.Get(look, Glazier::ButtonColors::Glyph));
        caption.right = button.rect.left;
    }
    ArrangeFrameButtons();
    for (Glazier::WHotTrackedLikeThing* button : frameButtons) {
        button->PaintThing(dc, {});
        caption.right = button->GetThingRect().left;
    }

    caption.left += metrics.ScaleH(6);
    if (const HICON icon = type == FrameType::Application ? window.GetIcon(FALSE) : nullptr) {
        const int size = metrics.ScaleH(16);
        DrawIconEx(dc.GetHDC(), caption.left, caption.top + (caption.Height() - size) / 2, icon, size, size,
                   0, nullptr, DI_NORMAL);
        caption.left += size + metrics.ScaleH(6);
    }
    caption.right -= metrics.ScaleH(4);
    // The title stays at the left, even if it is read from the right.
    caption.right = std::min<int>(
        caption.right, caption.left + metrics.TextExtent(window.GetWindowText(), Glazier::Font_Default).cx);
    const bool isActive = TmsWindows::IsCaptionActive(Handle());
    painter.DrawUIText(
        dc, window.GetWindowText(), caption, Glazier::Font_Default,
        Glazier::SchemeColorAt(isActive ? Glazier::Color_Text : Glazier::Color_InactiveCaption), 4, 3);
}

// The mouse in the frame

bool WFrameChromeMixin::Chrome::OfferToFrameButtons(UINT message, WPARAM wParam, CPoint screen,
                                                    LRESULT& result) {
    const CPoint p = screen - CSize(Origin());
    const HWND handle = Handle();
    int handled = 0;
    for (Glazier::WHotTrackedLikeThing* button : std::vector(frameButtons)) {
        result = static_cast<IMixin*>(button)->MixinWindowProc(
            message, wParam, MAKELPARAM(static_cast<UINT>(p.x), static_cast<UINT>(p.y)), handled);
        if (handled || !IsWindow(handle)) return true;
    }
    return false;
}

LRESULT WFrameChromeMixin::Chrome::OnToolTipQuery(WPARAM request, LPARAM lParam, int& handled) {
    auto* const query = reinterpret_cast<ToolTipQuery*>(lParam);
    for (Glazier::WHotTrackedLikeThing* button : std::vector(frameButtons)) {
        const LRESULT result =
            static_cast<IMixin*>(button)->MixinWindowProc(WM_TAMSOTOOLTIP, request, lParam, handled);
        if (!handled) continue;
        // The button's rectangle is relative to the corner of the window. But the button has converted it to
        // screen coordinates as if it were relative to the corner of the client area. So the distance between
        // the two corners is subtracted.
        if (request == static_cast<WPARAM>(ToolTipRequest::Texts)) query->rect -= Client().TopLeft();
        return result;
    }
    return 0;
}

void WFrameChromeMixin::Chrome::SetHot(int hit) {
    if (hit == hot) return;
    hot = hit;
    if (!press.IsHeld()) pressed = 0;
    RedrawFrame();
}

void WFrameChromeMixin::Chrome::OnPointerLeft() {
    SetHot(0);
    LRESULT unused;
    OfferToFrameButtons(Glazier::WM_POINTERLEFT, 0, {}, unused);
}

LRESULT WFrameChromeMixin::Chrome::OnFrameMouse(UINT message, WPARAM wParam, LPARAM point, int& handled) {
    const int hit = static_cast<int>(wParam);
    const bool isButton = hit == HTCLOSE || hit == HTMAXBUTTON || hit == HTMINBUTTON;
    const UINT inside = message - WM_NCMOUSEMOVE + WM_MOUSEMOVE;
    if (message == WM_NCMOUSEMOVE) {
        Glazier::NotifyWhenPointerLeavesFrame(Handle(), [](HWND left) {
            if (const auto chrome = All().find(left); chrome != All().end()) chrome->second->OnPointerLeft();
        });
        SetHot(isButton ? hit : 0);
    }
    LRESULT result = 0;
    if (!frameButtons.empty() && OfferToFrameButtons(inside, 0, CPoint(point), result)) {
        handled = 1;
        return 0;
    }
    switch (message) {
        case WM_NCLBUTTONDOWN:
        case WM_NCLBUTTONDBLCLK:
            if (!isButton) return 0;
            handled = 1;
            hot = pressed = hit;
            press = Glazier::HeldPress::Begin();
            RedrawFrame();
            return 0;
        case WM_NCLBUTTONUP:
            if (!isButton || std::exchange(pressed, 0) != hit) return 0;
            handled = 1;
            RedrawFrame();
            for (const SystemButton& button : Buttons())
                if (button.hit == hit && button.isEnabled) {
                    window.SendMessage(WM_SYSCOMMAND, button.command, point);  // may destroy the window
                    return 0;
                }
            return 0;
        default:
            return 0;
    }
}

// The mixin

WFrameChromeMixin::WFrameChromeMixin(CWnd& window, const TmsStringT<wchar_t>& frameId, FrameType type,
                                     std::shared_ptr<Glazier::IFramePlace> place)
    : chrome(std::make_unique<Chrome>(
          *this, window, frameId, type,
          place ? std::move(place) : std::make_shared<Glazier::PlaceInPreferences>(frameId))) {
    chrome->data = std::make_unique<Glazier::FrameData>();
    chrome->data->name = frameId;
    if (Glazier::IsPlaceSaved(type)) chrome->Attach(true);
}

WFrameChromeMixin::~WFrameChromeMixin() {
    std::erase_if(Chrome::All(), [&](const auto& entry) { return entry.second == chrome.get(); });
}

void WFrameChromeMixin::InitializeFrame() {
    Glazier::IPrivateFrameData& data = *chrome->data;
    const bool hasPlace = chrome->persistent && chrome->persistent->HasPlace();
    if (chrome->type == FrameType::Application && !hasPlace) {
        const CRect area = GetNearestMonitorWorkRect(CPoint());
        CSize size = data.GetSize();
        if (size.cx <= 0 || size.cy <= 0) size = {area.Width() * 3 / 4, area.Height() * 3 / 4};
        const CRect rect = Glazier::Paint::Centered(area, size.cx, size.cy);
        data.SetPosition(rect.TopLeft());
        data.SetSize(rect.Size(), Glazier::MetricsPrimaryDisplay());
    }
    SetInitialGeometry(data);
}

Glazier::IPrivateFrameData& WFrameChromeMixin::FrameData() { return *chrome->data; }
void WFrameChromeMixin::AttachPersistentFrameData(bool keepPlace) { chrome->Attach(keepPlace); }
void WFrameChromeMixin::DetachPersistentFrameData() { chrome->Detach(); }
void WFrameChromeMixin::SavePlace() { chrome->SavePlace(); }
void WFrameChromeMixin::DeleteSavedPlace() {
    // In single-document mode, `Delete` does not remove the saved place of a document's frame, because the
    // next document will use it. So the latest position has to be saved first.
    chrome->SavePlace();
    if (const auto place = std::exchange(chrome->place, nullptr)) place->Delete();
}

void WFrameChromeMixin::SetGeometry(CPoint position, CSize size) {
    chrome->data->SetPosition(position);
    chrome->data->SetSize(size, GetFrameMetrics());
    chrome->OnMoved();
    if (chrome->Handle())
        chrome->window.SetWindowPos(nullptr, position.x, position.y, size.cx, size.cy,
                                    SWP_NOZORDER | SWP_NOACTIVATE);
}

const IMetrics& WFrameChromeMixin::GetFrameMetrics() const { return chrome->Metrics(); }
FrameType WFrameChromeMixin::GetFrameType() const { return chrome->type; }
CWnd* WFrameChromeMixin::GetMixinHostCWnd() { return &chrome->window; }

void WFrameChromeMixin::UpdateFrameType(FrameType type) {
    if (type == chrome->type) return;
    chrome->type = type;
    if (chrome->Handle())
        chrome->window.SetWindowPos(
            nullptr, 0, 0, 0, 0, SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOMOVE | SWP_NOSIZE | SWP_FRAMECHANGED);
}

void WFrameChromeMixin::AddFrameButton(Glazier::WHotTrackedLikeThing* button) {
    chrome->frameButtons.push_back(button);
    if (chrome->Handle()) chrome->RedrawFrame();
}

bool WFrameChromeMixin::SetSuperMaximized(bool maximize) { return chrome->SetSuperMaximized(maximize); }
void WFrameChromeMixin::AdjustWindowRectUp(CRect& rect) const { rect.InflateRect(chrome->Insets()); }
void WFrameChromeMixin::AdjustWindowRectDown(CRect& rect) const { rect.DeflateRect(chrome->Insets()); }

void WFrameChromeMixin::InvalidateThing(const CRect& area) {
    if (chrome->Handle() && !area.IsRectEmpty()) chrome->RedrawFrame();
}

LRESULT WFrameChromeMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    if (message >= WM_NCMOUSEMOVE && message <= WM_NCMBUTTONDBLCLK)
        return chrome->OnFrameMouse(message, wParam, lParam, handled);
    switch (message) {
        case WM_NCCREATE:
            Chrome::All()[chrome->Handle()] = chrome.get();
            return 0;
        case WM_CREATE:
            // Moves only dialogs and frames with a saved place. Others begin on the primary monitor, for
            // which their size was calculated.
            if (dynamic_cast<CDialog*>(&chrome->window) ||
                (chrome->persistent && chrome->persistent->GetRemembered()))
                chrome->MoveToMonitor();
            return 0;
        case WM_NCHITTEST: {
            const int hit = chrome->HitTest(CPoint(lParam));
            handled = hit != HTCLIENT;  // inside the client area, the window's own hit test decides
            return hit;
        }
        case WM_NCPAINT:
            handled = 1;
            chrome->Paint();
            return 0;
        case WM_ENTERSIZEMOVE:
            chrome->isMoving = true;
            return 0;
        case WM_EXITSIZEMOVE:
            chrome->OnMoveEnd();
            return 0;
        case WM_TAMSOTOOLTIP:
            return chrome->OnToolTipQuery(wParam, lParam, handled);
        case WM_DESTROY:
            chrome->SavePlace();
            return 0;
        default:
            return 0;
    }
}

LRESULT WFrameChromeMixin::MixinWindowProcPost(UINT message, WPARAM, LPARAM lParam, int&) {
    switch (message) {
        case WM_NCCALCSIZE: {
            // The default handling has subtracted the borders of the window's style from the window's
            // rectangle. This code adds those borders again, and subtracts the chrome's borders instead. What
            // other mixins have subtracted stays subtracted.
            CRect styleFrame;
            AdjustWindowRectEx(&styleFrame, chrome->window.GetStyle(), FALSE, chrome->window.GetExStyle());
            RECT& rect = *reinterpret_cast<RECT*>(lParam);
            CRect client(rect);
            client.InflateRect(-styleFrame.left, -styleFrame.top, styleFrame.right, styleFrame.bottom);
            client.DeflateRect(chrome->Insets());
            client.right = std::max(client.left, client.right);
            client.bottom = std::max(client.top, client.bottom);
            rect = client;
            return 0;
        }
        case WM_CREATE:
            // Dialogs get their content later, and are placed at WM_INITDIALOG.
            if (Glazier::IsPlaceSaved(chrome->type) && !dynamic_cast<CDialog*>(&chrome->window))
                chrome->SetFirstPlace();
            return 0;
        case WM_INITDIALOG:
            chrome->SetFirstPlace();
            return 0;
        case WM_NCACTIVATE:
            if (chrome->Handle()) chrome->RedrawFrame();
            return 0;
        case WM_DISPLAYCHANGE:
        case WM_WINDOWPOSCHANGED:
            chrome->AdaptToScreens();
            return 0;
        default:
            return 0;
    }
}
