// The window class "msctls_progress32".
#include "platform/comctl/basic.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/windows/queue.h"

#include <algorithm>

namespace TmsControls {
namespace {

constexpr UINT_PTR marqueeTimer = 1;
constexpr UINT marqueeInterval = 30;
constexpr int marqueeSteps = 50;  // steps of the moving block from one end to the other

class ProgressBar : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    void SetPosition(int newPosition);
    void SetMarquee(bool on, UINT interval);

    int low = 0, high = 100, position = 0;
    int state = PBST_NORMAL;
    bool isMarquee = false;
    int marqueeStep = 0;
};

const struct ProgressRegistration {
    ProgressRegistration() { NativeControl::Register<ProgressBar>(PROGRESS_CLASSW, 0); }
} progressRegistration;

LRESULT ProgressBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_CREATE:
            if (HasStyle(PBS_MARQUEE)) SetMarquee(true, 0);
            return 0;
        case WM_GETDLGCODE:
            return 0;
        case PBM_SETRANGE: {
            const auto former = MAKELPARAM(static_cast<unsigned>(low), static_cast<unsigned>(high));
            low = LOWORD(static_cast<uintptr_t>(lParam));
            high = std::max<int>(HIWORD(static_cast<uintptr_t>(lParam)), low);
            SetPosition(position);
            Invalidate();
            return former;
        }
        case PBM_SETPOS: {
            const int former = position;
            SetPosition(static_cast<int>(wParam));
            return former;
        }
        case PBM_GETPOS:
            return position;
        case PBM_SETMARQUEE:
            SetMarquee(wParam != 0, static_cast<UINT>(lParam));
            return TRUE;
        case PBM_SETSTATE: {
            const int former = state;
            state = static_cast<int>(wParam);
            if (former != state) Invalidate();
            return former;
        }
        case WM_TIMER:
            if (wParam != marqueeTimer || state != PBST_NORMAL) return 0;
            marqueeStep = (marqueeStep + 1) % marqueeSteps;
            Invalidate();
            return 0;
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

void ProgressBar::SetPosition(int newPosition) {
    newPosition = std::clamp(newPosition, low, high);
    if (newPosition == position) return;
    position = newPosition;
    if (!isMarquee) Invalidate();
}

void ProgressBar::SetMarquee(bool on, UINT interval) {
    isMarquee = on;
    if (on)
        SetTimer(window, marqueeTimer, interval ? interval : marqueeInterval, nullptr);
    else
        KillTimer(window, marqueeTimer);
    Invalidate();
}

void ProgressBar::Paint(HDC dc) {
    PaintBehind(window, dc);
    if (!isMarquee) {
        const double part = high > low ? static_cast<double>(position - low) / (high - low) : 0.0;
        return PaintProgress(window, dc, ClientRect(), 0.0, part, state);
    }
    // The moving block is a quarter as long as the bar. It enters at one end and leaves at the other.
    constexpr double length = 0.25;
    const double start = marqueeStep * (1.0 + length) / marqueeSteps - length;
    PaintProgress(window, dc, ClientRect(), std::max(start, 0.0), std::min(start + length, 1.0), state);
}

}  // namespace
}  // namespace TmsControls
