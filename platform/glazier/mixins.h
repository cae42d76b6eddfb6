#pragma once
// Behavior that windows can include, such as scrolling.

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/clicks.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"
#include "platform/glazier/timer.h"
#include "platform/mfc/window.h"
#include "platform/utils/lifetime.h"

namespace Framework::UI {
class IFrameChromeMixin;
}

// Handles messages of a window, before or after the window's own handling.
class IMixin {
public:
    virtual LRESULT MixinWindowProc(UINT, WPARAM, LPARAM, int& handled) {
        handled = 0;
        return 0;
    }
    virtual LRESULT MixinWindowProcPost(UINT, WPARAM, LPARAM, int& handled) {
        handled = 0;
        return 0;
    }
    virtual int MixinPreTranslateMessage(MSG*) { return 0; }
    virtual Framework::UI::IFrameChromeMixin* AsFrameChromeMixin() { return nullptr; }

    bool IsMixinDisabled() const { return disabled; }
    void SetMixinDisabled(bool disable) { disabled = disable; }

protected:
    virtual ~IMixin() = default;

private:
    bool disabled = false;
};

// The mixins of one window, in order, not owned. A message may destroy mixins, the window and this list.
class MixinList : public TmsUtils::LifetimeTracked {
public:
    ~MixinList() { EndLifetime(); }
    void Add(IMixin* mixin) { mixins.push_back(mixin); }
    void Remove(IMixin* mixin);
    void Clear();
    bool IsEmpty() const { return mixins.empty(); }

    // Offers the message to each mixin's MixinWindowProc until one handles it. If none does, calls
    // `ownHandling` and then MixinWindowProcPost, where a mixin may replace the result.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam,
                       TmsUtils::function_view<LRESULT()> ownHandling);
    bool PreTranslateMessage(MSG* message);
    // Does only the first part of WindowProc: offers the message to MixinWindowProc of each mixin until one
    // handles it. `handled` is also set if the message has destroyed this list.
    LRESULT Offer(UINT message, WPARAM wParam, LPARAM lParam, int& handled);

private:
    template <class F>
    bool ForEach(F&& visit);  // until `visit` returns true

    std::vector<IMixin*> mixins;  // null: removed while a message runs
    int depth = 0;
};

namespace Glazier {
using ::IMixin;

// A window or an element that contains parts without windows of their own. If the host is an element, the
// parts attach listeners for the element's events. Each listener is attached with a key. The host must copy
// the listener, and keep the copy until the listener is detached with the same key.
class IMixinHost {
public:
    using EventListeners = Framework::UI::IPlatformElement::EventHandlers;
    using CommonListeners = Framework::UI::IPlatformElement::CommonEventHandlers;
    using RequestListeners = Framework::UI::IPlatformElement::CommonRequestHandlers;
    using Key = TmsStringT<wchar_t>;

    virtual ~IMixinHost() = default;
    virtual Framework::UI::IPlatformElement* GetMixinHostElement() = 0;
    virtual CWnd* GetMixinHostCWnd() = 0;
    virtual const IMetrics& MixinHostMetrics() = 0;
    virtual const EventListeners& RootEventHandlers() = 0;
    virtual const CommonListeners& CommonEventHandlers() = 0;
    virtual void AttachEventListeners(const Key& key, const CommonListeners& handlers) = 0;
    virtual void AttachEventListeners(const Key& key, const EventListeners& handlers) = 0;
    virtual void DetachEventListeners(const Key& key, const CommonListeners& handlers) = 0;
    virtual void DetachEventListeners(const Key& key, const EventListeners& handlers) = 0;
    virtual void AttachRequestListeners(const Key& key, const RequestListeners& handlers) = 0;
    virtual void DetachRequestListeners(const Key& key) = 0;
    virtual void PublishListenerRects() = 0;
    virtual void InvalidateThing(const CRect& area);  // in the same coordinates as the parts' rectangles

    int references = 1;
    int index = -1;
};

// Base of hosts for parts on a window, such as the buttons in a caption. These parts handle the window's
// messages, and need no listeners for events. So the functions that attach and detach listeners do nothing.
class WindowMixinHost : public IMixinHost {
public:
    Framework::UI::IPlatformElement* GetMixinHostElement() override { return nullptr; }
    const EventListeners& RootEventHandlers() override;
    const CommonListeners& CommonEventHandlers() override;
    void AttachEventListeners(const Key&, const CommonListeners&) override {}
    void AttachEventListeners(const Key&, const EventListeners&) override {}
    void DetachEventListeners(const Key&, const CommonListeners&) override {}
    void DetachEventListeners(const Key&, const EventListeners&) override {}
    void AttachRequestListeners(const Key&, const RequestListeners&) override {}
    void DetachRequestListeners(const Key&) override {}
    void PublishListenerRects() override {}
};

class CWndMixinHost : public WindowMixinHost, public TmsUtils::LifetimeTracked {
public:
    explicit CWndMixinHost(CWnd* window) : window(window) {}
    ~CWndMixinHost() override { EndLifetime(); }

    CWnd* GetMixinHostCWnd() override { return window; }
    const IMetrics& MixinHostMetrics() override { return Metrics(window); }

private:
    CWnd* window;
};

// Owns parts of one kind, each with a key, and passes messages on to them. A part that is removed while a
// message is handled gets no more messages and is deleted afterwards.
template <class Key, class Thing, class Compare, class... Arguments>
class DynamicMixins : public IMixin, public TmsUtils::LifetimeTracked {
public:
    explicit DynamicMixins(Arguments... arguments)
        : make([=] { return std::make_unique<Thing>(arguments...); }) {}

    Thing& Get(const Key& key) {  // creates it if necessary
        auto& thing = things[key];
        if (!thing) thing = make();
        return *thing;
    }
    Thing* Find(const Key& key) const {
        const auto found = things.find(key);
        return found == things.end() ? nullptr : found->second.get();
    }
    void Remove(const Key& key) {
        const auto found = things.find(key);
        if (found == things.end()) return;
        removed.push_back(std::move(found->second));
        things.erase(found);
        if (!depth) removed.clear();
    }
    void Clear() {
        while (!things.empty()) Remove(things.begin()->first);
    }
    bool IsEmpty() const { return things.empty(); }
    size_t GetCount() const { return things.size(); }

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override {
        std::vector<Key> keys;
        for (const auto& entry : things) keys.push_back(entry.first);
        const auto alive = TmsUtils::GetWeak(this);
        LRESULT result = 0;
        ++depth;
        for (const Key& key : keys) {
            Thing* const thing = Find(key);
            if (!thing || static_cast<IMixin*>(thing)->IsMixinDisabled()) continue;
            result = thing->MixinWindowProc(message, wParam, lParam, handled);
            if (!alive) return result;
            if (handled) break;
        }
        if (--depth == 0) removed.clear();
        return handled ? result : 0;
    }

private:
    std::function<std::unique_ptr<Thing>()> make;
    std::map<Key, std::unique_ptr<Thing>, Compare> things;
    std::vector<std::unique_ptr<Thing>> removed;  // deleted when the current message is handled
    int depth = 0;
};

// Detects a new dpi, for windows whose parents do not report it.
class WLegacyPanelHelper : public IMixin {
public:
    explicit WLegacyPanelHelper(CWnd* window) : window(window) {}
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    virtual void OnScalingChanging() {}
    virtual void OnScalingChanged() {}

protected:
    CWnd* window;

private:
    int dpi = 0;  // the dpi when last checked; 0: not checked yet
};

// Sets the colors of a window's child controls. Edit fields and lists get the scheme's field color, other
// controls the color of the surface behind them.
class WControlColorsMixin : public IMixin {
public:
    enum Type : int { Standard = 0, Page = 1, Shadowed = 2, Tooltip = 3, Source = 4 };

    explicit WControlColorsMixin(int type = Standard) : type(type) {}
    void SetType(int newType, CWnd* newSource = nullptr) {
        type = newType;
        source = newSource;
    }
    int GetType() const { return type; }
    COLORREF GetTextColor() const;
    COLORREF GetBackgroundColor() const;
    // Returns the background color with which the window answers a WM_CTLCOLOR message, or the scheme's base
    // color if the window returns no solid brush.
    static COLORREF GetWindowCtlColor(CWnd* window, UINT message);
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

private:
    int type;
    CWnd* source = nullptr;
};

class IMouseClickOwner {
public:
    virtual bool OnMouseClick(CPoint, unsigned) { return false; }
    virtual void OnMouseDragStart(CPoint) {}
    virtual bool TakesMouseDrag() { return true; }
    // Whether both points are on the same part, for instance in the same cell. If so, the press and the
    // release count as a click, even if they are far apart. Otherwise they count as a click only if they are
    // close together. If the movement has begun a drag, no click follows in either case.
    virtual bool IsOnPressed(CPoint /*pressed*/, CPoint /*released*/) { return false; }

protected:
    ~IMouseClickOwner() = default;
};

// Turns the mouse events of an element into clicks, double clicks, long presses and the start of a drag.
class WMouseClickMixin {
public:
    using enum Clicks::Kind;

    explicit WMouseClickMixin(IMouseClickOwner& owner);
    ~WMouseClickMixin();
    WMouseClickMixin(const WMouseClickMixin&) = delete;
    WMouseClickMixin& operator=(const WMouseClickMixin&) = delete;

    void MouseMixinHandle(const Framework::UI::IPlatformElement::MouseEvent& event,
                          Framework::UI::EventResult& result,
                          Framework::UI::IPlatformElement::MouseTypeEvent type);

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace Glazier
using Glazier::IMixinHost;
using Glazier::WControlColorsMixin;

// Scrolls the contents of a window. Lengths are in pixels.
class WScrollMixin : public IMixin {
public:
    explicit WScrollMixin(CWnd& window) : scrollWindow(window) {}

    void ScrollSetVirtualSize(CSize size);  // 0: no scrolling on that axis
    void ScrollSetLineSize(CSize size) { lineSize = {std::max(size.cx, 1), std::max(size.cy, 1)}; }
    void ScrollSetSnapping(CSize size) { snapping = size; }  // positions are multiples of it
    void ScrollSetMargins(const CRect& newMargins);          // edges of the client area that do not scroll
    // If `use` is false, the window has no scroll bars, but the wheel and the functions below still scroll.
    // Before the first call, the window has the scroll bars of its style.
    void ScrollSetUseScrollbars(bool use);
    void ScrollEnsureVisible(const CRect& rect);  // in the contents' coordinates
    void ScrollTo(CPoint newPosition);
    void ScrollLineLeft() { ScrollBy(-lineSize.cx, 0); }
    void ScrollLineRight() { ScrollBy(lineSize.cx, 0); }
    void ScrollLineUp() { ScrollBy(0, -lineSize.cy); }
    void ScrollLineDown() { ScrollBy(0, lineSize.cy); }
    void ScrollPageLeft() { ScrollBy(-ScrollGetPageSize().cx, 0); }
    void ScrollPageRight() { ScrollBy(ScrollGetPageSize().cx, 0); }
    void ScrollPageUp() { ScrollBy(0, -ScrollGetPageSize().cy); }
    void ScrollPageDown() { ScrollBy(0, ScrollGetPageSize().cy); }
    bool ScrollIsAtRight() const { return position.x + ScrollGetViewSize().cx >= virtualSize.cx; }
    bool ScrollIsAtBottom() const { return position.y + ScrollGetViewSize().cy >= virtualSize.cy; }
    CPoint ScrollGetPosition() const { return position; }
    CSize ScrollGetViewSize() const;  // the client area without the margins
    CSize ScrollGetLineSize() const { return lineSize; }
    CRect ScrollGetMargins() const { return margins; }
    // After this, ScrollSetVirtualSize updates the bars even if the size is the same.
    void ScrollMarkStale() { isStale = true; }

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    LRESULT MixinWindowProcPost(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    virtual void OnScrollChanged() {}  // the position or a scroll range may have changed

private:
    CSize ScrollGetPageSize() const;  // the view less one line, which stays visible for orientation
    void ScrollBy(int dx, int dy) { ScrollTo(CPoint(position.x + dx, position.y + dy)); }
    void ScrollUpdate();
    void ScrollShowBar(int bar, int length, int view, int at);
    bool ScrollHasBar(int bar) const;
    void OnScrollMessage(int bar, int action);

    CWnd& scrollWindow;
    CSize virtualSize;
    CSize lineSize{16, 16};
    CSize snapping;
    CRect margins;
    CPoint position;
    std::optional<bool> useScrollbars;
    std::optional<DWORD> firstStyle;  // the window's style before unused bars were hidden
    bool isStale = false;
    bool isUpdating = false;
    int wheelRest = 0;  // part of a line, kept for the next turn of the wheel
};
