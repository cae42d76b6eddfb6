#pragma once
// The window behind an element: turns messages into the element's events, and paint messages into its paint
// request. Any handler may destroy the element, so its records live on until the handler returns.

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

// The common parts of what a kind was given, and what keeps them alive. A kind without pointer and key events
// has no `events`.
struct Handlers {
    std::shared_ptr<const void> owner;
    const IPlatformElement::CommonRequestHandlers* requests = nullptr;
    const IPlatformElement::CommonEventHandlers* common = nullptr;
    const IPlatformElement::EventHandlers* events = nullptr;

    static const Handlers& None();  // all defaults
};

// Both records of a kind, copied once.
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

    bool CreateIn(PEHandle parent, DWORD style = 0);  // hidden unless the style says so
    // Ends the window while all of it still stands. Nobody is told or asked any more.
    void Close();
    bool IsClosed() const { return isClosed; }

    virtual void TakeFocus(int reason);
    void GiveFocusUp();  // raises nothing
    bool HasFocusInside() const;
    virtual void EndTyping(bool takes) {}  // what has not been reported yet
    virtual void SetFontSize(float pixels);
    void SetBackground(uint32_t argb);
    virtual SkColor GetBackground() const;  // the one set, else the scheme's
    void SetTooltipRects(const std::vector<CRect>& rects) { tooltipRects = rects; }
    HFONT Font() const;

    // Sees what goes to the element and to everything in it, before the containers around do.
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    // What the element uses of the keyboard beside what a control in it does.
    virtual int KeysUsed() const { return Ask(handlers.requests->wantsReturn) ? Keys_Return : 0; }
    virtual void OnKeyPassing(UINT key) {}  // on its way to the focused part

    // The canvas is as large as the client area; only `dirty` has to be painted. It is filled with the
    // background.
    virtual void PaintElement(SkCanvas& canvas, const CRect& dirty) {}
    virtual void OnPaintMessage();
    virtual void OnSized(CSize size);
    virtual bool OnKey(const KeyEvent& event);  // true: handled
    virtual bool OnWheel(const MouseEvent& event);
    virtual bool OnPressed(const MouseEvent& event, bool isSecond);  // within the double-click time
    virtual bool OnMoved(const MouseEvent& event);
    virtual bool OnReleased(const MouseEvent& event);
    virtual void OnPointerLeft() {}
    virtual void OnScrolled(ScrollbarOrientation orientation, int code, int position);
    virtual void OnTooltipDue(CPoint screen);
    virtual CPoint GetMenuPlace() const { return ClientRect().CenterPoint(); }  // asked for by a key
    virtual bool TakesFocusOnPress() const { return Ask(handlers.requests->acceptsFocus); }
    virtual bool RepeatsAreMarkedByZero() const { return false; }  // in the key events
    // A part of the element has got or lost the keyboard focus; `other` is at the other end.
    void OnFocusMoved(bool gained, HWND other);

    // Calls what is there. The element may be gone afterwards.
    template <class R, class... P, class... A>
    R Ask(const std::function<R(P...)>& function, A&&... arguments) const {
        if (!function || isClosed) return R();
        const auto keep = handlers.owner;
        return function(std::forward<A>(arguments)...);
    }
    // The same for events; answers whether the event was handled.
    template <class Event>
    bool Tell(const std::function<void(const Event&, EventResult&)>& function, const Event& event) const {
        EventResult result;
        Ask(function, event, result);
        return result.handled;
    }

    bool IsControlDown(uint32_t modifiers) const { return modifiers & static_cast<uint32_t>(control); }
    void FillBackground(SkCanvas& canvas, const CRect& rect) const;
    // The keyboard's place, once keys are used: one row, or all of an element that shows it by nothing else.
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
    void NotePointer();
    void OnTooltipTimer();

    uint32_t background = 0;  // 0: the scheme's
    HFONT font = nullptr;
    CFont ownFont;
    std::vector<CRect> tooltipRects;
    std::unique_ptr<DropTarget> dropTarget;
    bool hasPointer = false;
    bool holdsCapture = false;  // since a press; ends with the release of the last button
    bool givingFocusUp = false;
    bool isClosed = false;
    bool waitsForRest = false;        // the tooltip timer runs
    std::optional<CPoint> lastPoint;  // of the pointer inside
    LONG lastMove = 0;
    CSize lastSize;  // that was told
};

// The common face of the window.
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
    void EndTyping(bool takes) override { window.EndTyping(takes); }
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

// A kind over its window class.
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

// Makes the window too; null when there is none.
template <class Made, class... A>
std::unique_ptr<Made> Make(PEHandle parent, A&&... arguments) {
    auto made = std::make_unique<Made>(std::forward<A>(arguments)...);
    return made->CreateIn(parent) ? std::move(made) : nullptr;
}

}  // namespace Framework::UI::Elements
