/*
 * Gives a UI element a native child window and turns that window's messages into calls of the
 * element's handlers. WindowProc passes input, painting, focus and timer messages to separate
 * methods; for mouse buttons and moves, a virtual hook sees the event first and the handler gets
 * it only if the hook declines. A handler may destroy the window, so code that runs after such a
 * call tests an Alive guard before it uses members again. Two flags tie the mouse methods
 * together: hasPointer (between enter and leave) and holdsCapture (during a press). WindowElement,
 * at the end, exposes the same window through position, visibility and coordinate calls.
 */
#include "platform/elements/element-window.h"

#include "include/core/SkCanvas.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/dc.h"
#include "platform/elements/pixels.h"
#include "platform/elements/touch.h"
#include "platform/glazier/services.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/application.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/windows/pens.h"

namespace Framework::UI {

// A negative GetKeyState means that the key is down, as of the message being processed. The caller
// chooses the bit for Ctrl, so Shift+Ctrl gives kShiftModifier combined with whatever value
// `control` has.
uint32_t CurrentModifierWord(ControlModifier control) {
    uint32_t word = 0;
    if (GetKeyState(VK_SHIFT) < 0) word |= kShiftModifier;
    if (GetKeyState(VK_CONTROL) < 0) word |= static_cast<uint32_t>(control);
    if (GetKeyState(VK_MENU) < 0) word |= kAltModifier;
    return word;
}

namespace Elements {
namespace {

constexpr UINT_PTR kTooltipTimer = 0x7001;

// Gives each button one bit: left 1, middle 2, right 4, so left and right held together give 5.
// MakeMouseEvent and IsHeld number the buttons in the same way.
uint32_t ButtonState(WPARAM keys) {
    return (keys & MK_LBUTTON ? 1u : 0u) | (keys & MK_MBUTTON ? 2u : 0u) | (keys & MK_RBUTTON ? 4u : 0u);
}

// Takes a single button bit, not a combination: a value other than 1 or 2 is looked up as the
// right button.
bool IsHeld(uint32_t button) {
    return GetKeyState(button == 1 ? VK_LBUTTON : button == 2 ? VK_MBUTTON : VK_RBUTTON) < 0;
}

// Whether the function is set and is not the default handler.
template <class F>
bool IsSet(const F& function, const F& standard) {
    // Two std::function objects cannot be compared with each other, so the types of the callables
    // they hold are compared instead.
    return function && function.target_type() != standard.target_type();
}

// Follows the user's system setting for the menu delay. The 400 ms remain if the setting cannot be
// read.
UINT GetTooltipDelay() {
    UINT delay = 400;
    SystemParametersInfoW(SPI_GETMENUSHOWDELAY, 0, &delay, 0);
    return delay;
}

}  // namespace

// The handler set of a closed element. The code dereferences `common` and `requests` without a
// null test, so this set must supply objects for both, while `events` is tested before use. The
// objects are static, so the pointers stay valid however late a message arrives.
const Handlers& Handlers::None() {
    static const IPlatformElement::CommonRequestHandlers requests;
    static const IPlatformElement::CommonEventHandlers common;
    static const Handlers none{nullptr, &requests, &common, nullptr};
    return none;
}

// Calls the element's handlers when data is dragged over the element or dropped. They set the drop effect.
class ElementWindow::DropTarget : public TmsClip::DropTarget {
public:
    explicit DropTarget(ElementWindow& element) : element(element) {}

    // Compares against a default-constructed set. A handler for onDragLeave alone does not count,
    // so such an element gets no drop target.
    static bool HasDragHandlers(const IPlatformElement::EventHandlers& events) {
        static const IPlatformElement::EventHandlers standard;
        return IsSet(events.onDragEnter, standard.onDragEnter) ||
               IsSet(events.onDragOver, standard.onDragOver) || IsSet(events.onDrop, standard.onDrop);
    }

    DWORD OnDataEnter(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override {
        return Report(element.handlers.events->onDragEnter,
                      MakeEvent<IPlatformElement::DragEvent>(data, keys, point));
    }
    DWORD OnDataOver(CWnd*, TmsClip::DataPtr data, DWORD keys, CPoint point) override {
        return Report(element.handlers.events->onDragOver,
                      MakeEvent<IPlatformElement::DragEvent>(data, keys, point));
    }
    // The keys are passed as 0, so the event reports no held buttons; the modifiers are still read
    // from the keyboard. Any effect other than DROPEFFECT_NONE means that the drop was accepted.
    bool OnDataDrop(CWnd*, TmsClip::DataPtr data, DWORD, CPoint point) override {
        const auto event = MakeEvent<IPlatformElement::DropEvent>(data, 0, point);
        return Report(element.handlers.events->onDrop, event) != DROPEFFECT_NONE;
    }
    // Leaving has no drop effect to report, so the result is dropped.
    void OnDragLeave(CWnd*) override {
        EventResult result;
        element.CallHandler(element.handlers.events->onDragLeave, result);
    }

private:
    template <class Event>
    Event MakeEvent(const TmsClip::DataPtr& data, DWORD keys, CPoint point) const {
        Event event;
        event.x = point.x, event.y = point.y;
        event.data = data.GetView();
        event.buttonState = ButtonState(keys);
        event.modifiers = CurrentModifierWord(element.control);
        return event;
    }
    template <class Event>
    DWORD Report(const std::function<void(const Event&, EventResult&)>& function, const Event& event) {
        // Each call starts with a fresh result, so an effect set for one step of a drag does not
        // carry over to the next.
        EventResult result;
        element.CallHandler(function, event, result);
        return result.value;
    }

    // `handlers.events` is used through this reference without a null test. That holds because
    // CreateIn makes a target only when the events are set, and Close removes it together with the
    // handlers.
    ElementWindow& element;
};

// Copies the pointers, not the handler sets they point to. The sets must therefore stay valid
// until Close replaces them.
ElementWindow::ElementWindow(const Handlers& handlers, ControlModifier control)
    : handlers(handlers), control(control) {}

ElementWindow::~ElementWindow() { Close(); }

// A second call returns at once, including one made while the window is being destroyed. The
// handlers are replaced before DestroyWindow because destruction itself sends messages, such as
// WM_KILLFOCUS, which would otherwise reach the handlers of an element that is going away.
void ElementWindow::Close() {
    if (std::exchange(isClosed, true)) return;
    handlers = Handlers::None();
    dropTarget.reset();
    if (m_hWnd) DestroyWindow();
}

// The window starts with no size and has to be placed afterwards. Without a parent it is created
// as a message-only window, which is not shown until it gets a real parent. Returns false if the
// window cannot be created.
bool ElementWindow::CreateIn(PEHandle parent, DWORD style) {
    static const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
    const HWND parentWindow = parent.GetWindow();
    // Windows sends the double-click messages only to classes with CS_DBLCLKS. Without it the
    // second press would arrive as an ordinary one and onDoubleClick would not be called.
    if (!CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS, arrow), L"",
                  WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS | style, 0, 0, 0, 0,
                  parentWindow ? parentWindow : HWND_MESSAGE, nullptr))
        return false;
    // Registration needs the window handle, so it follows the creation.
    if (handlers.events && DropTarget::HasDragHandlers(*handlers.events)) {
        dropTarget = std::make_unique<DropTarget>(*this);
        dropTarget->Register(this);
    }
    return true;
}

CRect ElementWindow::ClientRect() const {
    CRect rect;
    GetClientRect(rect);
    return rect;
}

// A mouse or key method that returns true ends the handling here. In the switch, `return` ends it
// too, while `break` lets the default handling follow, provided that the window still exists.
LRESULT ElementWindow::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    if (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST && OnMouseMessage(message, wParam, lParam))
        return message == WM_MOUSEWHEEL;  // a dialog that forwards wheel turns expects 1 for a handled turn
    if (message >= WM_KEYFIRST && message <= WM_KEYLAST && OnKeyMessage(message, wParam, lParam)) return 0;
    switch (message) {
        case WM_PAINT:
            OnPaintMessage();
            return 0;
        case WM_ERASEBKGND:
            return 1;  // nothing to erase: painting covers the whole window
        case WM_PRINTCLIENT: {
            // The clip starts as the whole client area and is narrowed to what the caller's device
            // context can show, so only that part is painted.
            CRect rect = ClientRect(), clip = rect;
            GetClipBox(reinterpret_cast<HDC>(wParam), &clip);
            rect &= clip;
            if (rect.IsRectEmpty()) return 0;
            ScratchPixels pixels(rect);
            FillBackground(*pixels.GetCanvas(), rect);
            PaintElement(*pixels.GetCanvas(), rect);
            pixels.Show(reinterpret_cast<HDC>(wParam));
            return 0;
        }
        case WM_SIZE: {
            const CSize size(LOWORD(static_cast<uintptr_t>(lParam)), HIWORD(static_cast<uintptr_t>(lParam)));
            // The new size is stored before the call, so a handler that resizes the window again
            // is compared with the current size. A repeated size is not reported. An lParam of
            // 0x01F40320 means 800 x 500.
            if (std::exchange(lastSize, size) != size) OnSized(size);
            return 0;
        }
        case WM_MOUSELEAVE:
            OnMouseLeave();
            return 0;
        case WM_PENMESSAGE:
        case WM_PENPROXIMITY:
            if (const auto answer = OnPenMessage(message, wParam, lParam)) return *answer;
            break;
        case WM_TOUCH:
            return OnTouch();
        case WM_GESTURE:
            return handlers.events && SendGesture(handlers.events->onGesture, GetGesture());
        // Another window may take the capture in the middle of a press. Clearing the flag makes
        // the later EndPress do nothing, so it does not release a capture that belongs to someone
        // else.
        case WM_CAPTURECHANGED:
            holdsCapture = false;
            break;
        case WM_SETFOCUS:
            // wParam is the window on the other side of the move: the one that loses the focus
            // here, and the one that gains it for WM_KILLFOCUS.
            OnFocusMoved(true, reinterpret_cast<HWND>(wParam));
            return 0;
        case WM_KILLFOCUS:
            OnFocusMoved(false, reinterpret_cast<HWND>(wParam));
            return 0;
        case WM_GETDLGCODE:
            return KeysUsed();
        case WM_ENABLE:
            RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);  // the scroll bars too
            break;
        // If there is no handler or it declines, the default handling offers the message to the
        // parent window.
        case WM_CONTEXTMENU: {
            if (!handlers.events) break;
            CPoint place(lParam);
            if (place == CPoint(-1, -1)) {  // opened by a key
                // GetMenuPlace answers in client coordinates, but the event needs screen
                // coordinates like those a mouse click brings.
                place = GetMenuPlace();
                ClientToScreen(&place);
            }
            if (SendEvent(handlers.events->onContextMenu,
                          IPlatformElement::ContextMenuEvent{place.x, place.y}))
                return 0;
            break;
        }
        case WM_HSCROLL:
        case WM_VSCROLL: {
            if (lParam) break;  // from a scroll bar that is a window of its own
            const bool isVertical = message == WM_VSCROLL;
            SCROLLINFO info{.fMask = SIF_TRACKPOS};  // the message contains only 16 bits of the position
            ::GetScrollInfo(m_hWnd, isVertical ? SB_VERT : SB_HORZ, &info);
            OnScrolled(isVertical ? ScrollbarOrientation::Vertical : ScrollbarOrientation::Horizontal,
                       LOWORD(wParam), info.nTrackPos);
            return 0;
        }
        case WM_TIMER:
            // Timers with other ids belong to other code and go to the default handling.
            if (wParam != kTooltipTimer) break;
            OnTooltipTimer();
            return 0;
        case WM_TAMSOTOOLTIP:
            // Shows the tooltip only if the pointer is over a child window. Over the element itself, the
            // element's timer shows it.
            if (const auto& query = *reinterpret_cast<const ToolTipQuery*>(lParam);
                wParam == static_cast<WPARAM>(ToolTipRequest::MayShow) &&
                ::WindowFromPoint(query.point) != m_hWnd)
                OnTooltipDue(query.point);
            return 1;
        // The handler is only informed. The message still goes on to the default handling, which
        // runs the composition.
        case WM_IME_STARTCOMPOSITION:
        case WM_IME_ENDCOMPOSITION:
            if (handlers.events)
                SendEvent(handlers.events->onIme,
                          IPlatformElement::ImeEvent{.first = message == WM_IME_STARTCOMPOSITION,
                                                     .second = message == WM_IME_ENDCOMPOSITION});
            break;
        // These messages change colors or the visibility of focus marks, both of which are part of
        // the painted content.
        case WM_SYSCOLORCHANGE:
        case WM_THEMECHANGED:
        case WM_UPDATEUISTATE:
            Invalidate(FALSE);
            break;
        default:
            break;
    }
    return alive ? CWnd::WindowProc(message, wParam, lParam) : 0;
}

BOOL ElementWindow::PreTranslateMessage(MSG* message) {
    const bool isFocusMove = message->message == WM_SETFOCUS || message->message == WM_KILLFOCUS;
    if (isFocusMove && ::IsChild(m_hWnd, message->hwnd)) {
        OnFocusMoved(message->message == WM_SETFOCUS, reinterpret_cast<HWND>(message->wParam));
        return FALSE;
    }
    const bool isTyped = message->message == WM_CHAR;
    if ((message->message != WM_KEYDOWN && !isTyped) || !HasFocusInside())
        return CWnd::PreTranslateMessage(message);
    // The containers around the element may handle key presses, but not typed characters. So a character goes
    // straight to the focused window.
    if (isTyped) {
        DispatchMessageW(message);
        // TRUE tells the message loop that the message is done. Otherwise it would dispatch the
        // character a second time.
        return TRUE;
    }
    // OnKeyBeforeFocus may destroy the window, so `alive` has to be tested before HasFocusInside
    // uses the handle. In that case the key is dropped.
    const Alive alive(this);
    OnKeyBeforeFocus(static_cast<UINT>(message->wParam));
    // If the key has moved the focus elsewhere, for instance into a drop-down list, it must not do anything
    // else.
    return !alive || !HasFocusInside() || CWnd::PreTranslateMessage(message);
}

// Painting

void ElementWindow::OnPaintMessage() {
    // Keeps the handle so that EndPaint gets the same one as BeginPaint, even if m_hWnd changes
    // during painting.
    const HWND self = m_hWnd;
    PAINTSTRUCT paint;
    if (const HDC dc = BeginPaint(self, &paint)) {
        const CRect client = ClientRect(), dirty = client & paint.rcPaint;
        if (!dirty.IsRectEmpty()) {
            // Draws off screen and copies the finished picture in one step. Since WM_ERASEBKGND
            // erases nothing, the background has to be filled here before the element paints on
            // it.
            ScratchPixels pixels(dirty);
            SkCanvas& canvas = *pixels.GetCanvas();
            canvas.clipIRect(SkiaUtility::CRectToSkIRect(dirty));
            FillBackground(canvas, dirty);
            PaintElement(canvas, dirty);
            pixels.Show(dc);
        }
    }
    EndPaint(self, &paint);
}

void ElementWindow::FillBackground(SkCanvas& canvas, const CRect& rect) const {
    SkPaint paint;
    paint.setColor(GetBackground());
    // kSrc replaces the pixels instead of blending with what the scratch memory contained.
    paint.setBlendMode(SkBlendMode::kSrc);
    canvas.drawIRect(SkiaUtility::CRectToSkIRect(rect), paint);
}

// Marks the given row, or the whole window if there is none. Once MakeCanvasDC has been called,
// each way out must pass FreeDC.
void ElementWindow::MarkFocus(SkCanvas& canvas, const std::optional<CRect>& row) const {
    if (!TmsControls::ShowsFocus(m_hWnd)) return;
    const HDC dc = TmsDrawing::MakeCanvasDC(&canvas);
    if (row)
        TmsControls::PaintFocusRing(m_hWnd, dc, *row);
    else
        TmsControls::PaintFocusRing(m_hWnd, dc);
    TmsDrawing::FreeDC(dc);
}

// 0 means that no color is set, so the theme color is used. Any other value is made opaque:
// 0x00123456 becomes 0xFF123456. Black must therefore be given with an alpha, as 0xFF000000.
SkColor ElementWindow::GetBackground() const {
    return background ? background | 0xFF000000 : Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor();
}

void ElementWindow::SetBackground(uint32_t argb) {
    if (std::exchange(background, argb) != argb) Invalidate(FALSE);
}

// Creates a font only if the size differs from the default one. A negative height means character
// height. With a default of -12, 13.6 pixels round to -14 and ownFont is created; a later call
// with 12 matches the default, so `font` becomes null and Font() returns the theme font again.
void ElementWindow::SetFontSize(float pixels) {
    LOGFONTW record{};
    GetObjectW(Glazier::Metrics(m_hWnd).FontHandle(Glazier::Font_Default), sizeof record, &record);
    const LONG height = -static_cast<LONG>(std::lround(pixels));
    if (font && record.lfHeight == height) font = nullptr;
    if (record.lfHeight != height) {
        record.lfHeight = height;
        ownFont.DeleteObject();
        ownFont.CreateFontIndirect(&record);
        font = ownFont;
    }
    Invalidate(FALSE);
}

HFONT ElementWindow::Font() const {
    return font ? font : Glazier::Metrics(m_hWnd).FontHandle(Glazier::Font_Default);
}

void ElementWindow::OnSized(CSize size) {
    EventResult result;
    if (handlers.events)
        CallHandler(handlers.events->onSize, static_cast<int>(size.cx), static_cast<int>(size.cy), result);
}

// Focus

void ElementWindow::TakeFocus(int) { CWnd::SetFocus(); }

// Moves the focus to the parent without reporting a loss. SetFocus sends WM_KILLFOCUS before it
// returns, so the flag is set while OnFocusMoved runs. A focus handler elsewhere may destroy this
// window, hence the test before the flag is cleared.
void ElementWindow::GiveFocusUp() {
    if (!HasFocusInside()) return;
    const Alive alive(this);
    givingFocusUp = true;
    ::SetFocus(::GetAncestor(m_hWnd, GA_PARENT));
    if (alive) givingFocusUp = false;
}

bool ElementWindow::HasFocusInside() const {
    const HWND focus = ::GetFocus();
    return focus && (focus == m_hWnd || ::IsChild(m_hWnd, focus));
}

// The element and its child windows count as one place. A move from a child to the element itself
// reports nothing, while a null `other`, as when the focus comes from another application, counts
// as outside.
void ElementWindow::OnFocusMoved(bool gained, HWND other) {
    const bool isInside = other && (other == m_hWnd || ::IsChild(m_hWnd, other));
    if (isInside || givingFocusUp) return;
    Invalidate(FALSE);
    CallHandler(gained ? handlers.common->onFocusGained : handlers.common->onFocusLost);
}

// Pens and fingers

// nullopt: the default handling follows, which passes the message to the parent window.
std::optional<LRESULT> ElementWindow::OnPenMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!handlers.events) return {};
    if (message == WM_PENPROXIMITY) {
        const Alive alive(this);
        CallHandler(handlers.events->onPenProximity, IPlatformElement::PenProximityEvent{wParam, lParam});
        // Proximity is only reported, so the default handling still follows, unless the handler
        // has destroyed the window.
        return alive ? std::nullopt : std::optional<LRESULT>(0);
    }
    if (!handlers.events->onPen) return {};
    const Alive alive(this);
    const PenFakeMouse answer =
        CallHandler(handlers.events->onPen, IPlatformElement::PenEvent{wParam, lParam});
    // Default leaves the message to the default handling. Otherwise the answer is 1 for None and 0
    // for the rest, also for Default once the window is gone.
    if (answer == PenFakeMouse::Default && alive) return {};
    return answer == PenFakeMouse::None;
}

// Offers the touches to onTouch first. Only if it declines and a gesture handler other than the
// default one is set does the answer ask for gestures.
LRESULT ElementWindow::OnTouch() {
    static const IPlatformElement::EventHandlers standard;
    if (!handlers.events) return 0;
    IPlatformElement::TouchEvent touches;
    for (const TouchPoint& touch : GetTouches())
        touches.emplace_back(touch.finger, TouchData{touch.point, static_cast<int>(touch.phase)});
    const Alive alive(this);
    if (CallHandler(handlers.events->onTouch, touches)) return TOUCH_TAKEN;
    return alive && IsSet(handlers.events->onGesture, standard.onGesture) ? TOUCH_WANTSGESTURE : 0;
}

// Mouse

ElementWindow::MouseEvent ElementWindow::MakeMouseEvent(UINT message, WPARAM keys, CPoint point) const {
    MouseEvent event;
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
            event.button = 1;
            break;
        case WM_MBUTTONDOWN:
        case WM_MBUTTONUP:
        case WM_MBUTTONDBLCLK:
            event.button = 2;
            break;
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
        case WM_RBUTTONDBLCLK:
            event.button = 4;
            break;
        default:
            break;
    }
    event.pointerType = TmsWindows::GetLastPress().pointerType;
    event.modifiers = CurrentModifierWord(control);
    event.buttonState = ButtonState(keys);
    event.x = point.x, event.y = point.y;
    return event;
}

bool ElementWindow::OnMouseMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    CPoint point(lParam);
    const Alive alive(this);
    switch (message) {
        case WM_MOUSEMOVE:
            OnPointerMove(wParam, point);
            return true;
        case WM_LBUTTONDOWN:
        case WM_MBUTTONDOWN:
        case WM_RBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_MBUTTONDBLCLK:
        case WM_RBUTTONDBLCLK: {
            if (isTooltipPending) {  // a press cancels the pending tooltip
                KillTimer(kTooltipTimer);
                isTooltipPending = false;
            }
            // The focus moves before the press is reported, so the press handlers already find it
            // here. Each of these calls may run foreign code, which is why `alive` is tested
            // between them.
            const bool isFocusNew = TakesFocusOnPress() && alive && !HasFocusInside();
            if (isFocusNew) TakeFocus(0);
            if (!alive) return true;
            const MouseEvent event = MakeMouseEvent(message, wParam, point);
            // If a focus handler has shown a message box, the mouse button may have been released meanwhile.
            if (isFocusNew && !IsHeld(event.button)) return true;
            // With the capture, moves and the release arrive here even when the pointer is
            // outside. The flag is set only when the capture is taken here, so EndPress knows that
            // it has something to end.
            if (::GetCapture() != m_hWnd) {
                SetCapture();
                holdsCapture = true;
            }
            const bool isSecond =
                message == WM_LBUTTONDBLCLK || message == WM_MBUTTONDBLCLK || message == WM_RBUTTONDBLCLK;
            // The second press replaces onButtonDown. A double click thus gives onButtonDown,
            // onButtonUp, onDoubleClick, onButtonUp.
            if (!OnPressed(event, isSecond) && alive && handlers.events)
                SendEvent(isSecond ? handlers.events->onDoubleClick : handlers.events->onButtonDown, event);
            return true;
        }
        case WM_LBUTTONUP:
        case WM_MBUTTONUP:
        case WM_RBUTTONUP: {
            const MouseEvent event = MakeMouseEvent(message, wParam, point);
            if (!OnReleased(event) && alive && handlers.events) SendEvent(handlers.events->onButtonUp, event);
            // The press lasts until the last button is up. Releasing one of two held buttons keeps
            // the capture.
            if (alive && !event.buttonState) EndPress(point);
            // Returns false for the right button, so that the default handling sends WM_CONTEXTMENU.
            return !alive || message != WM_RBUTTONUP;
        }
        case WM_MOUSEWHEEL:
        case WM_MOUSEHWHEEL: {
            // Wheel messages carry screen coordinates, unlike the other mouse messages.
            ScreenToClient(&point);
            // The low word of wParam holds the keys and the high word the signed turn: 0xFF880008
            // means Ctrl is held and the wheel moved by -120.
            MouseEvent event = MakeMouseEvent(message, LOWORD(wParam), point);
            (message == WM_MOUSEWHEEL ? event.wheelY : event.wheelX) = GET_WHEEL_DELTA_WPARAM(wParam);
            return OnWheel(event) || !alive;
        }
        default:
            return false;
    }
}

void ElementWindow::OnPointerMove(WPARAM keys, CPoint point) {
    const MouseEvent event = MakeMouseEvent(WM_MOUSEMOVE, keys, point);
    if (!hasPointer) {
        // Set before the handler runs, so that a move message processed inside it does not report
        // a second enter.
        hasPointer = true;
        TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
        TrackMouseEvent(&request);
        const Alive alive(this);
        if (handlers.events) SendEvent(handlers.events->onMouseEnter, event);
        if (!alive) return;
    }
    // WM_MOUSEMOVE is also sent when windows change under a resting pointer.
    if (std::exchange(lastPoint, point) != point) RecordPointerMove();
    const Alive alive(this);
    if (!OnMoved(event) && alive && handlers.events) SendEvent(handlers.events->onMouseMove, event);
    if (alive && !event.buttonState) EndPress(point);  // the button may have been released in another window
}

// If the pointer leaves the element during a press, `onMouseLeave` is called only after the release.
void ElementWindow::OnMouseLeave() {
    // During a press the leave is put off. EndPress calls this method again if the pointer is
    // outside by then.
    if (!hasPointer || holdsCapture) return;
    hasPointer = false;
    lastPoint.reset();
    CPoint point;
    // WM_MOUSELEAVE contains no position, so the current one is read.
    GetCursorPos(&point);
    ScreenToClient(&point);
    const Alive alive(this);
    OnPointerLeft();
    if (alive && handlers.events)
        SendEvent(handlers.events->onMouseLeave, MakeMouseEvent(WM_MOUSELEAVE, 0, point));
}

// The flag must be cleared first, because OnMouseLeave returns early while it is set. If a drag
// ends at x = -5, the point is outside the client area and the postponed leave is reported now.
void ElementWindow::EndPress(CPoint point) {
    if (!holdsCapture) return;
    holdsCapture = false;
    const Alive alive(this);
    if (::GetCapture() == m_hWnd) ReleaseCapture();
    if (alive && !ClientRect().PtInRect(point)) OnMouseLeave();
}

// These defaults decline the event, so it goes to the element's handler. An override that returns
// true keeps it from the handler. OnWheel differs: it calls the handler itself, so an override
// replaces that call.
bool ElementWindow::OnPressed(const MouseEvent&, bool) { return false; }
bool ElementWindow::OnMoved(const MouseEvent&) { return false; }
bool ElementWindow::OnReleased(const MouseEvent&) { return false; }
bool ElementWindow::OnWheel(const MouseEvent& event) {
    return handlers.events && SendEvent(handlers.events->onWheel, event);
}

void ElementWindow::OnScrolled(ScrollbarOrientation orientation, int code, int position) {
    if (!handlers.events) return;
    // The index is the Windows code: SB_THUMBTRACK (5) gives 6 and SB_TOP (6) gives 4. Codes past
    // the table, such as SB_ENDSCROLL (8), give 8.
    constexpr int actions[] = {0, 1, 2, 3, 7, 6, 4, 5};  // `ScrollEvent::action` for each scroll-bar code
    const int action = code >= 0 && code < static_cast<int>(std::size(actions)) ? actions[code] : 8;
    SendEvent(handlers.events->onScroll, IPlatformElement::ScrollEvent{action, orientation, position});
}

// Tooltips. A tooltip is due when the pointer has rested for a while. While the timer runs, a move of the
// pointer only records the time, which is cheaper than starting the timer again. If the last move is too
// recent when the timer ends, the timer is started for the remaining time.

void ElementWindow::RecordPointerMove() {
    lastMove = GetMessageTime();
    if (isTooltipPending) return;
    // If the timer cannot be started, the flag stays false and the next move tries again.
    isTooltipPending = SetTimer(kTooltipTimer, GetTooltipDelay()) != 0;
}

// With a delay of 400 ms and a last move 300 ms after the start, the pointer has rested for 100 ms
// when the timer ends, so it is set again for 300 ms. Setting a timer with the same id replaces
// the old one.
void ElementWindow::OnTooltipTimer() {
    const auto rested = static_cast<UINT>(GetMessageTime() - lastMove), needed = GetTooltipDelay();
    if (hasPointer && rested < needed) {
        SetTimer(kTooltipTimer, needed - rested);
        return;
    }
    // A window timer repeats until it is killed.
    KillTimer(kTooltipTimer);
    isTooltipPending = false;
    if (!hasPointer || holdsCapture) return;
    CPoint screen;
    GetCursorPos(&screen);
    CPoint point = screen;
    ScreenToClient(&point);
    // Without any rectangles the whole element has a tooltip; otherwise only the listed parts do.
    const bool isTool = tooltipRects.empty() || std::ranges::any_of(tooltipRects, [&](const CRect& rect) {
                            return rect.PtInRect(point);
                        });
    if (isTool && ClientRect().PtInRect(point)) OnTooltipDue(screen);
}

// Tells the common handler first and then the element's own. Both get screen coordinates.
void ElementWindow::OnTooltipDue(CPoint screen) {
    const IPlatformElement::TooltipEvent event{screen};
    const Alive alive(this);
    CallHandler(handlers.common->onTooltip, event);
    if (alive && handlers.events) SendEvent(handlers.events->onTooltip, event);
}

// Keys

bool ElementWindow::OnKeyMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    constexpr LPARAM wasDown = 0x40000000;
    if (message == WM_CHAR) {  // text from an input method, without a key
        if (!handlers.events) return false;
        const auto character = static_cast<wchar_t>(wParam);
        return SendEvent(handlers.events->onIme,
                         IPlatformElement::ImeEvent{TmsStringT<wchar_t>(&character, 1)});
    }
    const bool isSystem = message == WM_SYSKEYDOWN || message == WM_SYSKEYUP;
    const bool isDown = message == WM_KEYDOWN || message == WM_SYSKEYDOWN;
    if (!isDown && message != WM_KEYUP && message != WM_SYSKEYUP) return false;

    KeyEvent event;
    event.key = static_cast<KeyboardButton>(wParam);
    event.modifiers = CurrentModifierWord(control);
    event.type = isDown ? 1 : 2;
    // Bit 30 is set if the key was already down, as it is for a repeat. RepeatsAreMarkedByZero
    // turns the meaning around: when it returns true, a held key gives false here.
    event.repeated = ((lParam & wasDown) != 0) != RepeatsAreMarkedByZero();
    event.count = LOWORD(static_cast<uintptr_t>(lParam));
    // The event of a key contains the typed character, so the character's own message is removed.
    MSG typed;
    const UINT character = isSystem ? WM_SYSCHAR : WM_CHAR;
    // The message loop translates a key press before dispatching it, so its character is already
    // in the queue. Left there, it would arrive as WM_CHAR and be reported a second time through
    // onIme.
    if (isDown && PeekMessageW(&typed, m_hWnd, character, character, PM_REMOVE | PM_NOYIELD)) {
        const auto text = static_cast<wchar_t>(typed.wParam);
        event.text = TmsStringT<wchar_t>(&text, 1);
    }
    const Alive alive(this);
    const bool isHandled = OnKey(event);
    if (!alive) return true;
    // A Tab that nobody handled moves to the next element, or to the previous one with Shift. It
    // then counts as handled. Alt+Tab is left out by the isSystem test.
    if (!isHandled && isDown && wParam == VK_TAB && !isSystem) {
        CallHandler(event.modifiers & kShiftModifier ? handlers.requests->focusPreviousItem
                                                     : handlers.requests->focusNextItem);
        return true;
    }
    return isHandled && !isSystem;  // menu keys and Alt+F4 must work wherever the focus is
}

bool ElementWindow::OnKey(const KeyEvent& event) {
    return handlers.events && SendEvent(handlers.events->onKey, event);
}

// WindowElement

PEHandle WindowElement::GetParentHandle() const { return PEHandle(::GetAncestor(window.m_hWnd, GA_PARENT)); }

// A null parent is ignored, and the window stays where it is.
void WindowElement::SetParentHandle(PEHandle parent) {
    if (parent.GetWindow() && parent != GetParentHandle()) ::SetParent(window.m_hWnd, parent.GetWindow());
}

// This is the client area, so left and top are 0. SetRect, in contrast, takes a position in the
// parent's coordinates.
CRect WindowElement::GetRect() const {
    CRect rect;
    window.GetClientRect(rect);
    return rect;
}

void WindowElement::SetRect(const CRect& rect) {
    window.SetWindowPos(nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                        SWP_NOZORDER | SWP_NOACTIVATE);
}

// Reads only the window's own style, so the answer is true even while a parent is hidden.
bool WindowElement::IsVisible() const { return (window.GetStyle() & WS_VISIBLE) != 0; }
void WindowElement::SetVisible(bool visible) { window.ShowWindow(visible ? SW_SHOWNA : SW_HIDE); }

// An empty rectangle stands for the whole element.
void WindowElement::Invalidate(const CRect& rect, bool erase) {
    if (window.m_hWnd)
        window.InvalidateRect(rect.IsRectEmpty() ? nullptr : static_cast<const RECT*>(rect), erase);
}

// Runs the waiting messages until the queue is empty or one of them destroys the element. The peek
// does not remove anything, so WM_QUIT stays in the queue for the outer loop, which needs it to
// end the program.
void WindowElement::ProcessEvents(int) {
    const CWnd::Alive alive(&window);
    MSG message;
    while (alive && PeekMessageW(&message, nullptr, 0, 0, PM_NOREMOVE) && message.message != WM_QUIT)
        AfxPumpMessage();
}

CRect WindowElement::ClientToScreen(const CRect& rect) const {
    CRect mapped = rect;
    window.ClientToScreen(static_cast<RECT*>(mapped));
    return mapped;
}

CRect WindowElement::ScreenToClient(const CRect& rect) const {
    CRect mapped = rect;
    window.ScreenToClient(static_cast<RECT*>(mapped));
    return mapped;
}

CRect WindowElement::GetMonitorWorkRect() const {
    CRect rect;
    window.GetWindowRect(rect);
    return GetNearestMonitorWorkRect(rect);
}

}  // namespace Elements
}  // namespace Framework::UI
