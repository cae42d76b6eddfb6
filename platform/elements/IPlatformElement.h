#pragma once
// The native widget behind a cross-platform control.

#include "platform/elements/records.h"
#include "platform/utils/string.h"

namespace Framework::UI {

class IPlatformElement {
public:
    // Buttons are a mask: 1 left, 2 middle, 4 right.
    struct MouseEvent {
        int pointerType = 0;
        uint32_t button = 0;
        uint32_t modifiers = 0;
        uint32_t buttonState = 0;
        int x = 0, y = 0;  // element coordinates
        int wheelX = 0, wheelY = 0;
    };
    enum class MouseTypeEvent : int { Down = 0, Up = 1, Move = 3, Leave = 4, DoubleClick = 5 };
    struct KeyEvent {
        KeyboardButton key = 0;
        uint32_t modifiers = 0;
        int type = 0;          // 1 down, 2 up, 0 other
        uint8_t repeated = 0;  // 1: repeat, 0: first press; in a document view the other way round
        TmsStringT<wchar_t> text;
        int count = 1;
    };
    struct TooltipEvent {
        CPoint point;  // on the screen
    };
    struct ScrollEvent {
        // 0 line up, 1 line down, 2 page up, 3 page down, 4 top, 5 bottom, 6 thumb track, 7 thumb position,
        // any other value: end of scrolling
        int action = 0;
        ScrollbarOrientation orientation = ScrollbarOrientation::Vertical;
        int position = 0;
    };
    struct DragEvent {
        int x = 0, y = 0;
        const TmsClip::MimeDataView* data = nullptr;  // valid during the call
        uint32_t buttonState = 0;
        uint32_t modifiers = 0;
    };
    struct DropEvent : DragEvent {};
    struct ContextMenuEvent {
        int x = 0, y = 0;
    };
    struct ImeEvent {
        TmsStringT<wchar_t> text;
        bool first = false;  // composition has begun
        // True for the end of a composition, as `first` is for its beginning. The accepted text, if any,
        // follows in further events.
        bool second = false;
    };
    // `FindPen(wParam)` of platform/windows/pens.h returns all data of the pen while the event is handled.
    struct PenEvent {
        uint64_t wParam = 0;
        int64_t lParam = 0;
    };
    struct PenProximityEvent {
        uint64_t wParam = 0;
        int64_t lParam = 0;
    };
    // The id and the data of each finger on the screen, in the order in which the fingers landed. Includes a
    // finger that is just being lifted.
    using TouchEvent = std::vector<std::pair<int, TouchData>>;

    struct CommonEventHandlers {
        std::function<void(TooltipEvent const&)> onTooltip;
        std::function<void()> onFocusGained = [] {};
        std::function<void()> onFocusLost = [] {};
    };
    struct CommonRequestHandlers {
        std::function<void()> unused0;
        std::function<void()> unused1;
        std::function<void(CRect&)> getMixinRect;
        std::function<void()> focusNextItem = [] {};
        std::function<void()> focusPreviousItem = [] {};
        std::function<bool()> isDocumentView = [] { return false; };
        std::function<bool()> wantsReturn = [] { return false; };
        std::function<bool()> acceptsFocus = [] { return false; };
    };
    struct EventHandlers {
        std::function<void(EventResult&)> onEvent0 = [](EventResult&) {};
        std::function<void(EventResult&)> onEvent1 = [](EventResult&) {};
        std::function<void(int, int, EventResult&)> onSize = [](int, int, EventResult&) {};
        std::function<void(KeyEvent const&, EventResult&)> onKey = [](KeyEvent const&, EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onMouseEnter = [](MouseEvent const&,
                                                                               EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onMouseMove = [](MouseEvent const&,
                                                                              EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onMouseLeave = [](MouseEvent const&,
                                                                               EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onButtonDown = [](MouseEvent const&,
                                                                               EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onButtonUp = [](MouseEvent const&,
                                                                             EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onDoubleClick = [](MouseEvent const&,
                                                                                EventResult&) {};
        std::function<void(MouseEvent const&, EventResult&)> onWheel = [](MouseEvent const&, EventResult&) {};
        std::function<void(TooltipEvent const&, EventResult&)> onTooltip = [](TooltipEvent const&,
                                                                              EventResult&) {};
        std::function<void(ScrollEvent const&, EventResult&)> onScroll = [](ScrollEvent const&,
                                                                            EventResult&) {};
        std::function<void(DragEvent const&, EventResult&)> onDragEnter = [](DragEvent const&, EventResult&) {
        };
        std::function<void(EventResult&)> onDragLeave = [](EventResult&) {};
        std::function<void(DragEvent const&, EventResult&)> onDragOver = [](DragEvent const&, EventResult&) {
        };
        std::function<void(DropEvent const&, EventResult&)> onDrop = [](DropEvent const&, EventResult&) {};
        std::function<void(ContextMenuEvent const&, EventResult&)> onContextMenu = [](ContextMenuEvent const&,
                                                                                      EventResult&) {};
        std::function<PenFakeMouse(PenEvent const&)> onPen = [](PenEvent const&) {
            return PenFakeMouse::Default;
        };
        std::function<void(PenProximityEvent const&)> onPenProximity = [](PenProximityEvent const&) {};
        std::function<void(ImeEvent const&, EventResult&)> onIme = [](ImeEvent const&, EventResult&) {};
        std::function<bool(TouchEvent const&)> onTouch = [](TouchEvent const&) { return false; };
        std::function<bool(bool)> onBool = [](bool) { return true; };
        std::function<bool(Gesture)> onGesture = [](Gesture) { return false; };
    };

    virtual ~IPlatformElement() = default;
    // Returns the window of the element. Child windows take it as their parent, pop-ups as their owner.
    virtual PEHandle GetHandle() const = 0;
    virtual PEHandle GetParentHandle() const = 0;
    virtual void SetParentHandle(PEHandle parent) = 0;
    virtual CRect GetRect() const = 0;            // own coordinates, origin (0, 0)
    virtual void SetRect(const CRect& rect) = 0;  // in the parent's client area
    virtual void SetFontSize(float size) = 0;
    virtual bool IsVisible() const = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual bool IsEnabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual void SetFocus(int reason) = 0;  // `reason` has no effect
    virtual void KillFocus() = 0;
    virtual bool HasFocus() const = 0;
    // Ends the typing in a date or number field. If `accepts` is true and the typed value is valid, reports
    // it, otherwise restores the former value.
    virtual void EndTyping(bool accepts) {}
    virtual void Invalidate(const CRect& rect, bool erase) = 0;  // an empty rectangle means all
    virtual void NotifyMetricsChanged() = 0;
    virtual void SetBackgroundColor(uint32_t argb) = 0;
    virtual void ProcessEvents(int flags) = 0;
    virtual CRect ClientToScreen(const CRect& rect) const = 0;
    virtual CRect ScreenToClient(const CRect& rect) const = 0;
    // Sets the areas that have tooltips. Empty: the whole element has tooltips.
    virtual void SetMixinRects(const std::vector<CRect>& rects) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual CRect GetMonitorWorkRect() const = 0;
};

}  // namespace Framework::UI
