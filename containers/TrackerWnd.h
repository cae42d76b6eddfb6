#pragma once

#include <memory>

#include "platform/glazier/metrics.h"
#include "platform/glazier/theme.h"
#include "platform/mfc/window.h"
#include "platform/utils/string.h"

// Shows where something that is dragged or resized will go. It floats over everything and takes neither focus
// nor mouse.
class WTrackerWnd {
public:
    // One way to show it.
    class Impl {
    public:
        virtual ~Impl() = default;
        virtual bool Create(CWnd* parent) = 0;
        virtual void Move(const CRect& rect) = 0;  // in client coordinates of the parent
        virtual void Destroy() = 0;
    };

    // Without resize feedback: a translucent window on the area itself.
    explicit WTrackerWnd(CWnd* parent, bool resizeFeedback = false);
    ~WTrackerWnd();
    WTrackerWnd(const WTrackerWnd&) = delete;
    WTrackerWnd& operator=(const WTrackerWnd&) = delete;

    bool CreateTrackerImpl();  // anew, in place of the former one
    void Move(const CRect& rect);

    CWnd* const parent;
    const bool resizeFeedback;
    TmsStringT<wchar_t> caption;
    Glazier::Font font = Glazier::Font_Default;  // of the caption, which may be turned
    COLORREF colour = Glazier::SchemeColorAt(Glazier::Color_Highlight).ToColorRef();
    bool isOutline = false;  // for what is under the pointer: it must not hide where it would go

private:
    class TrackerWindowImpl;
    class TrackerResizeFeedback;
    class TrackerXorImpl;

    std::unique_ptr<Impl> impl;
};
