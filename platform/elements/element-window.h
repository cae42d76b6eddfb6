#pragma once
// The window behind an element: passes input to the element's event handlers and lets the derived class
// paint. Any handler may destroy the element, so the handlers are kept alive until the call returns.

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "include/core/SkCanvas.h"
#include "platform/clipboard.h"
#include "platform/elements/kinds.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

namespace Framework::UI::Elements {

// The handlers that all kinds of elements have in common. `owner` keeps them alive. `events` is null for
// kinds without handlers for pointer and keys.
struct Handlers {
    std::shared_ptr<const void> owner;
    const IPlatformElement::CommonRequestHandlers* requests = nullptr;
    const IPlatformElement::CommonEventHandlers* common = nullptr;
    const IPlatformElement::EventHandlers* events = nullptr;

    static const Handlers& None();  // the default handlers
};

// The request and event handlers that an element was created with.
template <class Kind>
struct Records {
    typename Kind::RequestHandlers requests;
    typename Kind::EventHandlers events;
};
template <class Kind>
std::shared_ptr<const Records<Kind>> Copy(const typename Kind::RequestHandlers& requests,
                                          const typename Kind::EventHandlers& events) {
    return std::make_shared<const Records<Kind>>(Records<Kind>{requests, events});
}

class ElementWindow : public CWnd {
public:
    using KeyEvent = IPlatformElement::KeyEvent;
    using MouseEvent = IPlatformElement::MouseEvent;

    explicit ElementWindow(const Handlers& handlers, ControlModifier control = ControlModifier::Other);
    ~ElementWindow() override;

    bool CreateIn(PEHandle parent, DWORD style = 0);  // hidden unless `style` contains WS_VISIBLE
    // Destroys the window without calling the handlers that the element was created with. Call this before
    // the object is deleted: the destructor calls Close, too, but by then the derived class no longer
    // receives the window's last messages.
    void Close();
    bool IsClosed() const { return isClosed; }

    virtual void TakeFocus(int reason);
    void GiveFocusUp();  // to the parent window, without calling onFocusLost
    bool HasFocusInside() const;
    // See IPlatformElement::EndTyping.
    virtual void EndTyping(bool accepts) {}
    virtual void SetFontSize(float pixels);
    void SetBackground(uint32_t argb);
    virtual SkColor GetBackground() const;  // by default, the color from SetBackground or the scheme's
    void SetTooltipRects(const std::vector<CRect>& rects) { tooltipRects = rects; }
    HFONT Font() const;

    // Gets the messages to this window and to its children, before the containers around it do.
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    // Returns the keys that the element uses (see KeySet), without those that only a focused child window
    // uses.
    virtual int KeysUsed() const { return CallHandler(handlers.requests->wantsReturn) ? Keys_Return : 0; }
    virtual void OnKeyBeforeFocus(UINT key) {}  // called before this window or its focused child gets the key

    // The canvas uses client coordinates but has only the pixels of `dirty`, which are already filled with
    // the background.
    virtual void PaintElement(SkCanvas& canvas, const CRect& dirty) {}
    virtual void OnPaintMessage();
    virtual void OnSized(CSize size);
    virtual bool OnKey(const KeyEvent& event);  // true: handled
    virtual bool OnWheel(const MouseEvent& event);
    virtual bool OnPressed(const MouseEvent& event, bool isSecond);  // isSecond: a double-click
    virtual bool OnMoved(const MouseEvent& event);
    virtual bool OnReleased(const MouseEvent& event);
    virtual void OnPointerLeft() {}
    virtual void OnScrolled(ScrollbarOrientation orientation, int code, int position);
    virtual void OnTooltipDue(CPoint screen);
    // Where a context menu opens if the user requests it by a key.
    virtual CPoint GetMenuPlace() const { return ClientRect().CenterPoint(); }
    virtual bool TakesFocusOnPress() const { return CallHandler(handlers.requests->acceptsFocus); }
    virtual bool RepeatsAreMarkedByZero() const { return false; }  // true: KeyEvent::repeated is inverted
    // Called when this window or a child gains or loses the focus. `other` is the window that had the focus
    // before or gets it now.
    void OnFocusMoved(bool gained, HWND other);

    // Calls the function, unless it is empty or the element is closed. The call may destroy the element.
    template <class R, class... P, class... A>
    R CallHandler(const std::function<R(P...)>& function, A&&... arguments) const {
        if (!function || isClosed) return R();
        const auto keepsAlive = handlers.owner;
        return function(std::forward<A>(arguments)...);
    }
    // Calls the handler of an event. Returns whether the handler has marked the event as handled.
    template <class Event>
    bool SendEvent(const std::function<void(const Event&, EventResult&)>& function,
                   const Event& event) const {
        EventResult result;
        CallHandler(function, event, result);
        return result.handled;
    }

    bool IsControlDown(uint32_t modifiers) const { return modifiers & static_cast<uint32_t>(control); }
    void FillBackground(SkCanvas& canvas, const CRect& rect) const;
    // Paints the focus ring around `row`, or around the whole element. Does nothing unless the element has
    // the focus and focus rings are shown.
    void MarkFocus(SkCanvas& canvas, const std::optional<CRect>& row = {}) const;
    CRect ClientRect() const;
    MouseEvent MakeMouseEvent(UINT message, WPARAM keys, CPoint point) const;

    Handlers handlers;
    const ControlModifier control;

private:
    class DropTarget;

    std::optional<LRESULT> OnPenMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT OnTouch();
    bool OnMouseMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnPointerMove(WPARAM keys, CPoint point);
    void OnMouseLeave();
    void EndPress(CPoint point);
    bool OnKeyMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void RecordPointerMove();
    void OnTooltipTimer();

    uint32_t background = 0;  // 0: the color of the scheme
    HFONT font = nullptr;
    CFont ownFont;
    std::vector<CRect> tooltipRects;
    std::unique_ptr<DropTarget> dropTarget;
    bool hasPointer = false;
    bool holdsCapture = false;  // a pressed button has captured the mouse
    bool givingFocusUp = false;
    bool isClosed = false;
    bool isTooltipPending = false;    // the tooltip timer runs
    std::optional<CPoint> lastPoint;  // nullopt: the pointer is elsewhere
    LONG lastMove = 0;
    CSize lastSize;  // the size that OnSized was last called with
};

// Implements IPlatformElement for an ElementWindow.
class WindowElement : public IPlatformElement {
public:
    explicit WindowElement(ElementWindow& window) : window(window) {}

    PEHandle GetHandle() const override { return PEHandle(window.m_hWnd); }
    PEHandle GetParentHandle() const override;
    void SetParentHandle(PEHandle parent) override;
    CRect GetRect() const override;
    void SetRect(const CRect& rect) override;
    void SetFontSize(float size) override { window.SetFontSize(size); }
    bool IsVisible() const override;
    void SetVisible(bool visible) override;
    bool IsEnabled() const override { return window.IsWindowEnabled(); }
    void SetEnabled(bool enabled) override { window.EnableWindow(enabled); }
    void SetFocus(int reason) override { window.TakeFocus(reason); }
    void KillFocus() override { window.GiveFocusUp(); }
    bool HasFocus() const override { return window.HasFocusInside(); }
    void EndTyping(bool accepts) override { window.EndTyping(accepts); }
    void Invalidate(const CRect& rect, bool erase) override;
    void NotifyMetricsChanged() override { window.Invalidate(FALSE); }
    void SetBackgroundColor(uint32_t argb) override { window.SetBackground(argb); }
    void ProcessEvents(int flags) override;
    CRect ClientToScreen(const CRect& rect) const override;
    CRect ScreenToClient(const CRect& rect) const override;
    CRect GetMonitorWorkRect() const override;
    void SetMixinRects(const std::vector<CRect>& rects) override { window.SetTooltipRects(rects); }

private:
    ElementWindow& window;
};

// Owns the window of an element and its IPlatformElement.
template <class Kind, class Window>
class WindowedKind : public Kind {
public:
    template <class... A>
    explicit WindowedKind(A&&... arguments) : window(std::forward<A>(arguments)...) {}
    ~WindowedKind() override { window.Close(); }

    IPlatformElement* GetElement() override { return &element; }

protected:
    Window window;
    WindowElement element{window};
};

// Creates a control and its window. Null: the window could not be created.
template <class Control, class... A>
std::unique_ptr<Control> Make(PEHandle parent, A&&... arguments) {
    auto created = std::make_unique<Control>(std::forward<A>(arguments)...);
    return created->CreateIn(parent) ? std::move(created) : nullptr;
}

}  // namespace Framework::UI::Elements
