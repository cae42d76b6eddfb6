// Translates events of the element into the window messages that the host application's view was written for.

#include "platform/utils/keyboard.h"
#include "xplatform/DocumentView.h"

namespace Framework::UI::Experimental {
namespace {

using Element = IPlatformElement;

// Bits of the element's button state, also compared with the single button of a press. They differ
// from the MK_ bits: 2 is Middle here but MK_RBUTTON in Windows, and 4 is Right here but MK_SHIFT
// there. A state must therefore go through KeyFlags before it is used in a message.
enum Button : uint32_t { Left = 1, Middle = 2, Right = 4 };

// Translates bit by bit. For example, buttons 5 (Left and Right) with Shift give MK_LBUTTON |
// MK_RBUTTON | MK_SHIFT, which is 7.
UINT KeyFlags(uint32_t buttons, uint32_t modifiers) {
    UINT flags = 0;
    if (buttons & Left) flags |= MK_LBUTTON;
    if (buttons & Right) flags |= MK_RBUTTON;
    if (buttons & Middle) flags |= MK_MBUTTON;
    if (modifiers & kShiftModifier) flags |= MK_SHIFT;
    if (modifiers & static_cast<uint32_t>(ControlModifier::DocumentView)) flags |= MK_CONTROL;
    return flags;
}
UINT KeyFlags(const Element::MouseEvent& event) { return KeyFlags(event.buttonState, event.modifiers); }

// The element's action is an index into the table, whose order is not that of the SB_ values:
// action 4 gives SB_TOP, which is 6. Entries must keep their places. Actions outside 0 to 7, such
// as -1 or 8, become SB_ENDSCROLL.
UINT ScrollCode(int action) {
    static constexpr UINT codes[] = {SB_LINEUP, SB_LINEDOWN, SB_PAGEUP,     SB_PAGEDOWN,
                                     SB_TOP,    SB_BOTTOM,   SB_THUMBTRACK, SB_THUMBPOSITION};
    return action >= 0 && action < static_cast<int>(std::size(codes)) ? codes[action]
                                                                      : static_cast<UINT>(SB_ENDSCROLL);
}

}  // namespace

// Fills the handler sets that CreatePlatformElementHandlers later assigns to an element's events,
// so this has to run first. The lambdas hold a bare `this` and look up the host's handlers when
// they are called. The host may thus set its handlers later, but the view must exist as long as
// the element can call it.
void WDocumentView::DefineEventHandlers() {
    eventHandlers.onEvent0 = [this](EventResult&) {
        if (messageHandlers.onElementEvent) messageHandlers.onElementEvent(nullptr);
    };
    eventHandlers.onEvent1 = [this](EventResult&) { messageHandlers.onElementNotice(); };
    eventHandlers.onKey = [this](const Element::KeyEvent& event, EventResult& result) {
        OnKey(event, result);
    };
    DefineMouseHandlers();
    commonEventHandlers.onTooltip = [this](const Element::TooltipEvent& event) { onTooltip(event); };
    eventHandlers.onTooltip = [this](const Element::TooltipEvent& event, EventResult&) { onTooltip(event); };
    eventHandlers.onScroll = [this](const Element::ScrollEvent& event, EventResult& result) {
        // Marked as handled before the orientation is known, so an event that is neither
        // horizontal nor vertical ends here without a message.
        result.SetHandled();
        const UINT code = ScrollCode(event.action), position = static_cast<UINT>(event.position);
        if (event.orientation == ScrollbarOrientation::Horizontal)
            messageHandlers.onHScroll(code, position, nullptr);
        else if (event.orientation == ScrollbarOrientation::Vertical)
            messageHandlers.onVScroll(code, position, nullptr);
    };
    DefineDragHandlers();
    eventHandlers.onPen = [this](const Element::PenEvent& event) {
        return onPen ? onPen(event) : PenFakeMouse::Default;
    };
    eventHandlers.onPenProximity = [this](const Element::PenProximityEvent& event) { onPenProximity(event); };
    eventHandlers.onIme = [this](const Element::ImeEvent& event, EventResult&) {
        // Each UTF-16 unit of the text becomes a message of its own with repeat count 1. The
        // notices for `first` and `second` follow only after the whole text has been delivered.
        for (const wchar_t character : event.text.AsView())
            messageHandlers.onImeChar(static_cast<UINT>(character), 1, 0);
        if (event.first) messageHandlers.onImeFirst();
        if (event.second) messageHandlers.onImeSecond();
    };
    eventHandlers.onTouch = [this](const Element::TouchEvent& touches) { return onTouch(touches); };
    eventHandlers.onBool = [this](bool value) { return onBoolEvent(value); };
    eventHandlers.onGesture = [this](Gesture gesture) { return onGesture(gesture); };
    // Has to come after onGesture is assigned above, otherwise the converter would be given an
    // empty handler.
    wheelPanConverter.SetGestureHandler(eventHandlers.onGesture);
    wheelPanConverter.SetClientToScreenDelegate([this](CPoint& point) { ClientToScreen(&point); });
}

void WDocumentView::DefineMouseHandlers() {
    using Mouse = Element::MouseEvent;
    eventHandlers.onMouseEnter = [this](const Mouse&, EventResult& result) {
        result.SetHandled();
        if (messageHandlers.onMouseEnter) messageHandlers.onMouseEnter(0, 0);
    };
    eventHandlers.onMouseMove = [this](const Mouse& event, EventResult& result) {
        result.SetHandled();
        // Like Windows with WM_SETCURSOR, this asks for the cursor before the move is delivered,
        // and not while the mouse is captured. During a drag with capture, the cursor therefore
        // stays as the host set it.
        if (messageHandlers.onSetCursor && !TmsIsMouseCaptured())
            messageHandlers.onSetCursor(nullptr, HTCLIENT, 0);
        messageHandlers.onMouseMove(KeyFlags(event), {event.x, event.y});
    };
    eventHandlers.onMouseLeave = [this](const Mouse&, EventResult& result) {
        result.SetHandled();
        if (messageHandlers.onMouseLeave) messageHandlers.onMouseLeave(0, 0);
    };
    eventHandlers.onButtonDown = [this](const Mouse& event, EventResult& result) {
        result.SetHandled();
        const CPoint point(event.x, event.y);
        if (event.button == Left)
            messageHandlers.onLButtonDown(KeyFlags(event), point);
        else if (event.button == Middle)
            messageHandlers.onMButtonDown(KeyFlags(event), point);
        else if (event.button == Right)
            messageHandlers.onRButtonDown(KeyFlags(event), point);
    };
    eventHandlers.onButtonUp = [this](const Mouse& event, EventResult& result) {
        result.SetHandled();
        const CPoint point(event.x, event.y);
        if (event.button == Left)
            messageHandlers.onLButtonUp(KeyFlags(event), point);
        else if (event.button == Middle)
            messageHandlers.onMButtonUp(KeyFlags(event), point);
        else if (event.button == Right)
            messageHandlers.onRButtonUp(KeyFlags(event), point);
    };
    eventHandlers.onDoubleClick = [this](const Mouse& event, EventResult& result) {
        result.SetHandled();
        const CPoint point(event.x, event.y);
        if (event.button == Left)
            messageHandlers.onLButtonDblClk(KeyFlags(event), point);
        else if (event.button == Right)
            messageHandlers.onRButtonDblClk(KeyFlags(event), point);
    };
    eventHandlers.onWheel = [this](const Mouse& event, EventResult& result) {
        // The filter sees the wheel event first, and DoPan runs only if the filter declines it. If
        // both decline, the event stays unhandled.
        if (wheelFilter(event) || wheelPanConverter.DoPan(event)) result.SetHandled();
    };
    eventHandlers.onContextMenu = [this](const Element::ContextMenuEvent& event, EventResult& result) {
        if (!messageHandlers.onContextMenu) return;
        // Set only after the check for a handler, so without one the event stays unhandled.
        result.SetHandled();
        // Packs the point as an LPARAM does, with y in the high word and x in the low word: (10,
        // 20) becomes 0x0014000A. The mask keeps the sign bits of a negative x out of y's half.
        messageHandlers.onContextMenu(
            nullptr, static_cast<uint32_t>(event.y) << 16 | (static_cast<uint32_t>(event.x) & 0xFFFF));
    };
}

void WDocumentView::DefineDragHandlers() {
    // Shared by enter and over. Without a handler or without data, `result.value` keeps what the
    // caller put there.
    const auto drag = [](const DragHandler& handler, const Element::DragEvent& event, EventResult& result) {
        if (handler && event.data)
            result.value = handler(event, *event.data, KeyFlags(event.buttonState, event.modifiers));
    };
    eventHandlers.onDragEnter = [this, drag](const Element::DragEvent& event, EventResult& result) {
        drag(onDragEnter, event, result);
    };
    eventHandlers.onDragOver = [this, drag](const Element::DragEvent& event, EventResult& result) {
        drag(onDragOver, event, result);
    };
    eventHandlers.onDragLeave = [this](EventResult&) { onDragLeave(); };
    eventHandlers.onDrop = [this](const Element::DropEvent& event, EventResult& result) {
        // Unlike the handlers for enter and over, onDrop receives the element's own button and
        // modifier bits, not MK_ flags.
        if (onDrop && event.data)
            result.value = onDrop(event, *event.data, event.buttonState, event.modifiers);
    };
}

// Turns a key event into the host's key messages. A view created with a handle leaves the event
// unhandled and sends nothing. Otherwise the event counts as handled, even if its type is neither
// Down nor Up.
void WDocumentView::OnKey(const Element::KeyEvent& event, EventResult& result) {
    if (createdWithHandle) return;
    result.SetHandled();
    enum Type { Down = 1, Up = 2 };
    constexpr UINT altFlag = 0x2000, repeatFlag = 0x4000, releaseFlags = 0xC000;
    const bool isAlt = IsDown(VK_MENU) && !IsDown(VK_CONTROL);  // Ctrl+Alt is AltGr, which types characters
    // Windows treats F10 as a system key even without Alt. F10 alone therefore goes to the onSys
    // handlers, but without altFlag.
    const bool isSystem = isAlt || event.key == VK_F10;
    const UINT count = static_cast<UINT>(event.count);
    if (event.type == Down) {
        const UINT flags = (isAlt ? altFlag : 0) | (event.repeated == 0 ? repeatFlag : 0);
        (isSystem ? messageHandlers.onSysKeyDown : messageHandlers.onKeyDown)(event.key, count, flags);
        // The character follows its key-down message, the order that TranslateMessage produces in
        // a Windows message loop. A key that yields no text sends only the key-down message.
        if (!event.text.IsEmpty())
            (isSystem ? messageHandlers.onSysChar : messageHandlers.onChar)(
                static_cast<UINT>(event.text.AsView()[0]), count, 0);
    } else if (event.type == Up) {
        (isSystem ? messageHandlers.onSysKeyUp : messageHandlers.onKeyUp)(event.key, count, releaseFlags);
    }
}

// Tells the host about a size only when it differs from lastSize. After 800 x 600, a second report
// of 800 x 600 merely repaints, while 800 x 601 reaches the host's onSize.
void WDocumentView::OnSize(int width, int height) {
    const CSize size(width, height);
    // The element reports an unchanged size when it has created a new bitmap, for instance because it was
    // hidden before. The new bitmap is still empty.
    if (size == lastSize) return Invalidate(0);
    ClampUpdateRegionToClientRect();
    messageHandlers.onSize(0, width, height);
    // Stored only after the host has been told, so a nested call made from within onSize still
    // compares with the former size.
    lastSize = size;
    if (platformView) Invalidate(0);  // the new area is not painted yet
}

// Connects a newly created element with this view. Requests are forwarded to requestHandlers at
// the time of each call, whereas the three handler sets at the end are assigned as they stand now
// and must already be filled.
void WDocumentView::CreatePlatformElementHandlers(IPlatformDocumentView::RequestHandlers& requests,
                                                  IPlatformDocumentView::EventHandlers& events) {
    lastSize = CSize();  // the host must get the size of the new element, even if it has not changed
    requests.request0 = [this] { return requestHandlers.request0(); };
    requests.request1 = [this] { return requestHandlers.request1(); };
    requests.getLayerSettings = [this] { return requestHandlers.getLayerSettings(); };
    requests.paint = [this](SkCanvas* canvas) { PaintContent(canvas); };
    requests.getZoomPanMatrix = [this](double time) { return requestHandlers.getZoomPanMatrix(time); };
    // From here on the numbers of the two interfaces differ by two: request6 calls request4, and
    // so on up to request11, which calls request9. Check both sides when adding or moving an
    // entry.
    requests.request6 = [this](CSize size) { return requestHandlers.request4(size); };
    requests.request7 = [this] { return requestHandlers.request5(); };
    requests.request8 = [this] { return requestHandlers.request6(); };
    requests.request9 = [this] { return requestHandlers.request7(); };
    requests.request10 = [this](SkCanvas* canvas) { return requestHandlers.request8(canvas); };
    requests.request11 = [this](std::function<void()> first, std::function<void()> second) {
        return requestHandlers.request9(std::move(first), std::move(second));
    };
    requests.common.isDocumentView = [this] { return requestHandlers.request10(); };

    events.onZoomPanFrame = [this] { OnZoomPanNotice(false); };
    events.onZoomPanEnded = [this] { OnZoomPanNotice(true); };
    events.onSize = [this](int width, int height) { OnSize(width, height); };
    events.element = eventHandlers;
    events.common = commonEventHandlers;
    events.messages = messageHandlers;
}

}  // namespace Framework::UI::Experimental
