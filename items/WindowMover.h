#pragma once

#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

namespace Framework {

namespace UI {
class IPlatformElement;
}

// Moves, shows and hides windows and elements, mostly during a layout pass.
class IWindowMover {
public:
    virtual ~IWindowMover() = default;
    virtual void SetWindowPos(HWND window, CRect rect) = 0;
    virtual void SetWindowPosToBack(HWND window, CRect rect, unsigned flags) = 0;
    virtual void ShowWindow(HWND window, bool show) = 0;
    virtual void SetPosition(UI::IPlatformElement& element, CRect rect) = 0;
    virtual void Show(UI::IPlatformElement& element, bool show) = 0;

    // Called by programs that use this library, never by the library itself.
    virtual void SetWindowPosToFront(HWND window, CRect rect, unsigned flags) = 0;
};

// Carries out each request immediately.
class WWindowMover : public IWindowMover {
public:
    void SetWindowPos(HWND window, CRect rect) override;
    void SetWindowPosToBack(HWND window, CRect rect, unsigned flags) override;
    void ShowWindow(HWND window, bool show) override;
    void SetPosition(UI::IPlatformElement& element, CRect rect) override;
    void Show(UI::IPlatformElement& element, bool show) override;
    void SetWindowPosToFront(HWND window, CRect rect, unsigned flags) override;
};

}  // namespace Framework
