/*
 * Turns the window's mouse, wheel and touch messages into input for the page, and keeps the cursor
 * and tooltip that the page reports. A press goes to the page at once, but what it means is
 * learned later: the page's reports tell whether it began in text and when a click has been
 * handled. Until then, the state of the last press is kept here. Input methods, focus and drags
 * belong to other objects of the window, which are called in a fixed order around each press.
 */
#include "platform/pages/page-pointer.h"

#include "platform/glazier/tracking.h"
#include "platform/kernel/text.h"
#include "platform/pages/engine-page.h"
#include "platform/pages/page-menu.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/files.h"

#include <cmath>
#include <sstream>

namespace TmsBrowser {
namespace {

const wchar_t* CursorOf(std::string_view style) {
    static constexpr std::pair<std::string_view, const wchar_t*> names[] = {
        {"pointer", IDC_HAND},       {"text", IDC_IBEAM},         {"vertical-text", IDC_IBEAM},
        {"wait", IDC_WAIT},          {"crosshair", IDC_CROSS},    {"help", IDC_HELP},
        {"not-allowed", IDC_NO},     {"no-drop", IDC_NO},         {"move", IDC_SIZEALL},
        {"all-scroll", IDC_SIZEALL}, {"grab", IDC_HAND},          {"grabbing", IDC_HAND},
        {"ew-resize", IDC_SIZEWE},   {"e-resize", IDC_SIZEWE},    {"w-resize", IDC_SIZEWE},
        {"col-resize", IDC_SIZEWE},  {"ns-resize", IDC_SIZENS},   {"n-resize", IDC_SIZENS},
        {"s-resize", IDC_SIZENS},    {"row-resize", IDC_SIZENS},  {"nwse-resize", IDC_SIZENWSE},
        {"nw-resize", IDC_SIZENWSE}, {"se-resize", IDC_SIZENWSE}, {"nesw-resize", IDC_SIZENESW},
        {"ne-resize", IDC_SIZENESW}, {"sw-resize", IDC_SIZENESW}};
    const auto found = std::ranges::find(names, style, &std::pair<std::string_view, const wchar_t*>::first);
    // A style that is not in the table, for example "default", gets the arrow.
    return found == std::end(names) ? IDC_ARROW : found->second;
}

}  // namespace

std::optional<CPoint> PagePointer::GetPosition() const {
    CPoint point;
    GetCursorPos(&point);
    // This also excludes points where another window covers the page.
    if (::WindowFromPoint(point) != window.m_hWnd) return {};
    window.ScreenToClient(&point);
    return point;
}

void PagePointer::OnMouse(UINT message, WPARAM keys, CPoint point) {
    const CWnd::Alive alive(&window);
    const bool isPress =
        message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_MBUTTONDOWN;
    // Composed text that is still waiting must reach the page before the click, which may move the
    // caret.
    if (isPress) window.GetKeys().EndComposing();
    if (isPress && alive && ::GetFocus() != window.m_hWnd) window.SetFocus();
    // Ending the composition and setting the focus can run other code, so the window or its page
    // may be gone by now.
    if (!alive || !window.GetPage()) return;
    // Bit 1 is the left button and bit 4 the middle one; both together give 5.
    const unsigned held = (keys & MK_LBUTTON ? 1u : 0u) | (keys & MK_MBUTTON ? 4u : 0u);
    switch (message) {
        case WM_MOUSEMOVE: {
            // Windows drops the request once it has reported that the pointer left, so each move
            // renews it.
            TRACKMOUSEEVENT leave{.dwFlags = TME_LEAVE, .hwndTrack = window.m_hWnd};
            TrackMouseEvent(&leave);
            window.GetPageToChange().MovePointer(point, held, HeldModifiers());
            // A press with Shift extends the selection to the new point, as a Shift+click does. So
            // the text from the first press up to the pointer gets selected.
            if ((held & 1) && selectsText) window.GetPage()->PressButton(point, 1, true, PageShift);
            if (held & 1) window.GetDrags().OnMove(point);
            break;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // With the capture, moves and the release arrive here even if the pointer leaves the
            // window.
            window.SetCapture();
            // The page has not yet reported on this press, and the answer for the previous one
            // must not apply to it.
            selectsText = false;
            window.GetDrags().OnPress(point);
            presses = CountPresses(message == WM_LBUTTONDBLCLK, point);
            // A new series of clicks starts from zero, even if the page has never reported some
            // earlier ones.
            if (presses == 1) unhandledClicks = 0;
            // First brings the page's pointer to the place of the press, with no button held.
            window.GetPageToChange().MovePointer(point, 0, HeldModifiers());
            window.GetPage()->PressButton(point, 1, true, HeldModifiers());
            break;
        case WM_LBUTTONUP:
            window.GetDrags().OnRelease();
            if (CWnd::GetCapture() == &window) ReleaseCapture();
            window.GetPageToChange().PressButton(point, 1, false, HeldModifiers());
            // OnReleaseReported counts down again.
            ++unhandledClicks;
            window.MeasureResponseTime();
            break;
        case WM_MBUTTONDOWN:
        case WM_MBUTTONUP:
            window.GetPageToChange().PressButton(point, 3, message == WM_MBUTTONDOWN, HeldModifiers());
            break;
        default:
            break;
    }
}

void PagePointer::OnWheel(int turn, bool isAcross, CPoint screen) {
    if (!window.GetPage()) return;
    window.ScreenToClient(&screen);
    // At a zoom of 150, one notch gives -180 pixels: (0, -180), or (180, 0) if across. Fractions
    // are dropped.
    const int pixels = -turn * window.GetZoom() / 100;  // `turn` is 120 for each notch
    window.GetPageToChange().Scroll(screen, isAcross ? CSize(-pixels, 0) : CSize(0, pixels), HeldModifiers());
}

// Returns 1, 2 or 3 for a single, double or triple press. Windows only reports double clicks, and
// a third press arrives as an ordinary one. So it is recognized by its time and place.
int PagePointer::CountPresses(bool isDouble, CPoint point) {
    const LONG now = GetMessageTime();
    // `presses` still describes the previous press here, since the caller assigns the result
    // afterwards.
    const bool isThird = presses == 2 && now - lastPressTime <= static_cast<LONG>(GetDoubleClickTime()) &&
                         !Glazier::IsDrag(lastPressPoint, point);
    lastPressTime = now;
    lastPressPoint = point;
    return isDouble ? 2 : isThird ? 3 : 1;
}

// Some versions of the engine only know single clicks. When the page has handled them, a script does what a
// double or triple click does.
void PagePointer::OnReleaseReported() {
    if (unhandledClicks) --unhandledClicks;
    // Waits for the last click of the series. If both releases of a double click are sent before
    // the page reports, the count is 2; the first report lowers it to 1 and does nothing, and the
    // second one runs the script.
    if (unhandledClicks || presses < 2) return;
    window.GetPageToChange().Run((presses == 2 ? "return await tms.double(" : "return await tms.triple(") +
                                     window.FormatPagePoint(lastPressPoint) + ")",
                                 IEnginePage::World::Watcher, {});
}

// A finger that rests opens the menu, and then causes no click.
void PagePointer::OnTouch() {
    constexpr UINT longTouch = 600;  // milliseconds
    const CWnd::Alive alive(&window);
    for (const TouchPoint& touch : GetTouches()) {
        CPoint point = touch.point;
        window.ScreenToClient(&point);
        const bool begins = touch.phase == PointerPhase::Begin;
        const int phase = begins ? 0 : touch.phase == PointerPhase::Continue ? 1 : 2;
        if (begins) {
            // A new touch is passed on again, even if it has the same number as the finger that
            // opened the menu.
            menuFinger = -1;
            if (::GetFocus() != window.m_hWnd) window.SetFocus();
            if (!alive || !window.GetPage()) return;
            // Only a single finger can open the menu. A second one clears `resting`, so that
            // gestures with two fingers do not.
            resting = GetTouches().size() == 1 ? std::optional(touch) : std::nullopt;
            // The timer is not stopped when the finger moves or lifts. OnLongTouch then finds
            // `resting` empty and does nothing.
            if (resting) window.SetTimer(touchTimer, longTouch, nullptr);
        } else if (phase == 2 || !resting || Glazier::IsDrag(resting->point, touch.point)) {
            resting.reset();
        }
        // For the finger that opened the menu, OnLongTouch has already told the page that its
        // touch has ended.
        if (touch.finger != menuFinger) window.GetPageToChange().Touch(touch.finger, point, phase);
    }
}

void PagePointer::OnLongTouch() {
    // A window timer repeats until it is killed.
    window.KillTimer(touchTimer);
    if (!resting || !window.GetPage()) return;
    const TouchPoint touch = *std::exchange(resting, std::nullopt);
    CPoint point = touch.point;
    window.ScreenToClient(&point);
    menuFinger = touch.finger;
    // Must come before the touch ends in the next step, since the end of a touch is what makes the
    // page click.
    window.GetPageToChange().Run("return await tms.skipClick(" + window.FormatPagePoint(point) + ")",
                                 IEnginePage::World::Watcher, {});
    window.GetPage()->Touch(touch.finger, point, 2);
    ShowPageMenu(window, touch.point);
}

// Cursors and tooltips

void PagePointer::OnCursor(const std::string& style) {
    // The cursor is kept even if it is not shown now, so that ShowCursor can set it later.
    cursor = CursorOf(style);
    // The page may report its cursor after the pointer has moved to another window. That window's cursor must
    // stay.
    if (CWnd::GetCapture() == &window || GetPosition()) ShowCursor();
}

bool PagePointer::ShowCursor() const {
    if (!cursor.empty()) SetCursor(LoadCursorW(nullptr, cursor.c_str()));
    return !cursor.empty();
}

// `place` contains six numbers. The first two are the position of the pointer in the window, in pixels. The
// other four are the left, top, right and bottom side of the element with the tooltip, relative to the
// pointer and in CSS pixels.
void PagePointer::OnTip(const std::string& place, const std::string& text) {
    tip = TmsPlatform::FromUtf8(text).ToStdString();
    std::istringstream numbers(place);
    int x = 0, y = 0;
    numbers >> x >> y;
    // Each call reads the next number, so the four sides must be read in the order in which the
    // page sends them. With a zoom of 200 and x = 300, a left side of -12.5 becomes -25, and
    // `tipRect.left` is 275. A missing number counts as 0.
    const auto next = [&] {
        double side = 0;
        numbers >> side;
        return static_cast<int>(std::lround(side * window.GetZoom() / 100));
    };
    tipRect.left = x + next();
    tipRect.top = y + next();
    tipRect.right = x + next();
    tipRect.bottom = y + next();
}

// The tooltip is the title of the element under the pointer. Without a title, the windows around the page may
// show a tooltip of their own.
bool PagePointer::AnswerToolTipQuery(ToolTipRequest request, ToolTipQuery& query) const {
    if (tip.empty() || request == ToolTipRequest::CustomTip) return false;
    if (request == ToolTipRequest::MayShow) query.flags |= 1;
    if (request == ToolTipRequest::FindTool) query.id = 0;
    if (request == ToolTipRequest::Texts) {
        query.text = tip;
        query.rect = tipRect;
        // `tipRect` is relative to the window, and is converted only now, so it is right even if
        // the window has moved since the page's report.
        window.ClientToScreen(query.rect);
    }
    return true;
}

}  // namespace TmsBrowser
