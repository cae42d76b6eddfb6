#pragma once
// Parts of windows' behaviour, shared by windows of every kind.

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

// Sees a window's messages before and after its own handling.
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

// The mixins of one window, in order, not owned. Whatever a message destroys, nothing dead is touched.
class MixinList : public TmsUtils::LifetimeTracked {
public:
    ~MixinList() { EndLifetime(); }
    void Add(IMixin* mixin) { mixins.push_back(mixin); }
    void Remove(IMixin* mixin);
    void Clear();
    bool IsEmpty() const { return mixins.empty(); }

    // Runs the mixins around `ownHandling`. An answer of the window's own is kept unless a mixin replaces it.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam,
                       TmsUtils::function_view<LRESULT()> ownHandling);
    bool PreTranslateMessage(MSG* message);
    // For a mixin with children of its own, which are asked before it. Handled also when the list has gone
    // meanwhile.
    LRESULT Offer(UINT message, WPARAM wParam, LPARAM lParam, int& handled);

private:
    template <class F>
    bool ForEach(F&& visit);  // until it answers true

    std::vector<IMixin*> mixins;  // null: removed while a message runs
    int depth = 0;
};

namespace Glazier {
using ::IMixin;

// Where windowless parts live: a window, or an element without one. Listeners are copies, under a key of
// their own.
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
    virtual void InvalidateThing(const CRect& area);  // in the coordinates of the things

    int references = 1;
    int index = -1;
};

// What a host on a window answers: its things hear everything through the window's mixin list.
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

// A set of things of one kind, itself a mixin. One that is removed while a message runs is skipped and goes
// afterwards.
template <class Key, class Thing, class Compare, class... Arguments>
class DynamicMixins : public IMixin, public TmsUtils::LifetimeTracked {
public:
    explicit DynamicMixins(Arguments... arguments)
        : make([=] { return std::make_unique<Thing>(arguments...); }) {}

    Thing& Get(const Key& key) {  // made when there is none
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
    std::vector<std::unique_ptr<Thing>> removed;  // until the last message is through
    int depth = 0;
};

// A mixin for windows inside classic dialogs, which scale what they hold but leave such windows' contents
// alone.
class WLegacyPanelHelper : public IMixin {
public:
    explicit WLegacyPanelHelper(CWnd* window) : window(window) {}
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    virtual void OnScalingChanging() {}
    virtual void OnScalingChanged() {}

protected:
    CWnd* window;

private:
    int dpi = 0;  // seen last, 0: none yet
};

// Gives the child controls of its window the colours of the surface that they lie on.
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
    // What a window answers to one of the WM_CTLCOLOR messages; without an answer the plain background.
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
    // Without a drag: a release there is a click as well.
    virtual bool IsOnPressed(CPoint /*pressed*/, CPoint /*released*/) { return false; }

protected:
    ~IMouseClickOwner() = default;
};

// Turns presses and releases of an element into clicks, double clicks, long presses and the start of a drag.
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

// Base class part of windows that scroll their contents. Lengths are pixels.
class WScrollMixin : public IMixin {
public:
    explicit WScrollMixin(CWnd& window) : scrollWindow(window) {}

    void ScrollSetVirtualSize(CSize size);  // 0: no scrolling on that axis
    void ScrollSetLineSize(CSize size) { lineSize = {std::max(size.cx, 1), std::max(size.cy, 1)}; }
    void ScrollSetSnapping(CSize size) { snapping = size; }  // positions are multiples of it
    void ScrollSetMargins(const CRect& newMargins);          // room for buttons inside the client area
    // Wheel and calls scroll without bars too. Until this is called, the window has the bars of its style.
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
    CSize ScrollGetViewSize() const;  // the client area less the margins
    CSize ScrollGetLineSize() const { return lineSize; }
    CRect ScrollGetMargins() const { return margins; }
    void ScrollMarkStale() { isStale = true; }  // the next size message finds the ranges anew

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    LRESULT MixinWindowProcPost(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    virtual void OnScrollChanged() {}  // the position or a range

private:
    CSize ScrollGetPageSize() const;  // a view less a line, so that the eye finds its place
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
    std::optional<DWORD> firstStyle;  // before bars that are not needed went
    bool isStale = false;
    bool isUpdating = false;
    int wheelRest = 0;  // of a notch
};
