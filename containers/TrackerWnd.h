#pragma once

#include <memory>

#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/window.h"
#include "platform/utils/string.h"

// Shows where a dragged item or a resized edge will be. It takes neither focus nor mouse input.
class WTrackerWnd {
public:
    // A way to draw the tracker, such as a translucent window.
    class Impl {
    public:
        virtual ~Impl() = default;
        virtual bool Create(CWnd* parent) = 0;
        virtual void Move(const CRect& rect) = 0;  // in client coordinates of WTrackerWnd::parent
        virtual void Destroy() = 0;
    };

    // `resizeFeedback`: an edge is dragged, not an item.
    explicit WTrackerWnd(CWnd* parent, bool resizeFeedback = false);
    ~WTrackerWnd();
    WTrackerWnd(const WTrackerWnd&) = delete;
    WTrackerWnd& operator=(const WTrackerWnd&) = delete;

    bool CreateTrackerImpl();  // deletes the former `impl`
    void Move(const CRect& rect);

    CWnd* const parent;
    const bool resizeFeedback;
    TmsStringT<wchar_t> caption;
    Glazier::Font font = Glazier::Font_Default;  // font of the caption; some fonts draw vertical text
    COLORREF color = Glazier::SchemeColorAt(Glazier::Color_Highlight).ToColorRef();
    bool isOutline = false;  // true: `color` is only used for the border

private:
    class TrackerWindowImpl;
    class TrackerResizeFeedback;
    class TrackerXorImpl;

    std::unique_ptr<Impl> impl;
};
