#pragma once
// Parts of windows' behaviour, shared by windows of every kind.

#include <memory>
#include <vector>

#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/metrics.h"
#include "platform/glazier/timer.h"
#include "platform/mfc.h"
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
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam, TmsUtils::function_view<LRESULT()> ownHandling);
    bool PreTranslateMessage(MSG* message);

private:
    std::vector<IMixin*> mixins;  // null: removed while a message runs
    int depth = 0;
};

namespace Glazier {
using ::IMixin;

// Where windowless parts live: a window, or an element without one. Listeners are copies, under a key of their own.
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

// A mixin for windows inside classic dialogs.
class WLegacyPanelHelper : public IMixin {
public:
    explicit WLegacyPanelHelper(CWnd* window) : window(window) {}
    virtual void OnScalingChanging() {}
    virtual void OnScalingChanged() {}

protected:
    CWnd* window;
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
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

private:
    int type;
    CWnd* source = nullptr;
};
COLORREF GetWindowCtlColor(CWnd* window, UINT message);

class IMouseClickOwner {
public:
    virtual bool OnMouseClick(CPoint, unsigned) { return false; }
    virtual void OnMouseDragStart(CPoint) {}

protected:
    ~IMouseClickOwner() = default;
};

// Turns presses and releases of an element into clicks, double clicks, long presses and the start of a drag.
class WMouseClickMixin {
public:
    enum Flags : unsigned { Click = 0x1000, FinalClick = 0x2000, DoubleClick = 0x4000, LongPress = 0x8000 };

    explicit WMouseClickMixin(IMouseClickOwner& owner);
    ~WMouseClickMixin();
    WMouseClickMixin(const WMouseClickMixin&) = delete;
    WMouseClickMixin& operator=(const WMouseClickMixin&) = delete;

    void MouseMixinHandle(const Framework::UI::IPlatformElement::MouseEvent& event, Framework::UI::EventResult& result,
                          Framework::UI::IPlatformElement::MouseTypeEvent type);

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace Glazier
using Glazier::IMixinHost;
using Glazier::WControlColorsMixin;

// Base class part of windows that scroll their contents.
class WScrollMixin : public IMixin {
public:
    explicit WScrollMixin(CWnd& window) : scrollWindow(window) {}

    void ScrollSetVirtualSize(CSize size);  // 0: no scrolling on that axis
    void ScrollSetLineSize(CSize size) { lineSize = size; }
    void ScrollSetSnapping(CSize size) { snapping = size; }
    void ScrollSetMargins(const CRect& newMargins);
    void ScrollSetUseScrollbars(bool use);
    void ScrollEnsureVisible(const CRect& rect);  // in the contents' coordinates
    void ScrollTo(CPoint position);
    void ScrollLineLeft() { ScrollBy(-lineSize.cx, 0); }
    void ScrollLineRight() { ScrollBy(lineSize.cx, 0); }
    void ScrollLineUp() { ScrollBy(0, -lineSize.cy); }
    void ScrollLineDown() { ScrollBy(0, lineSize.cy); }
    void ScrollPageLeft() { ScrollBy(-ScrollGetViewSize().cx, 0); }
    void ScrollPageRight() { ScrollBy(ScrollGetViewSize().cx, 0); }
    void ScrollPageUp() { ScrollBy(0, -ScrollGetViewSize().cy); }
    void ScrollPageDown() { ScrollBy(0, ScrollGetViewSize().cy); }
    bool ScrollIsAtRight() const;
    bool ScrollIsAtBottom() const;
    CPoint ScrollGetPosition() const { return position; }
    CSize ScrollGetViewSize() const;
    CSize ScrollGetLineSize() const { return lineSize; }
    CRect ScrollGetMargins() const { return margins; }
    void ScrollMarkStale() { stale = true; }

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    LRESULT MixinWindowProcPost(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

protected:
    virtual void OnScrollChanged() {}

private:
    void ScrollBy(int dx, int dy) { ScrollTo(CPoint(position.x + dx, position.y + dy)); }
    void UpdateBars();

    CWnd& scrollWindow;
    CSize virtualSize;
    CSize lineSize{16, 16};
    CSize snapping;
    CRect margins;
    CPoint position;
    bool useScrollbars = true;
    bool stale = false;
};
