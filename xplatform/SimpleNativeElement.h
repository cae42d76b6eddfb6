/*
 * A minimal element that stores two handles and a visibility flag, for code that expects an
 * IPlatformElement. No method sets `handle` or `visible`, so whoever creates the object has to
 * fill these public fields. SetParentHandle only records the value and does not move the window.
 */
#pragma once

#include "platform/elements/IPlatformElement.h"

namespace Framework::UI {

// Wraps the handle of a native window that is managed elsewhere. Most functions do nothing.
class SimpleNativeElement : public IPlatformElement {
public:
    PEHandle GetHandle() const override { return handle; }
    PEHandle GetParentHandle() const override { return parent; }
    void SetParentHandle(PEHandle newParent) override { parent = newParent; }
    CRect GetRect() const override { return {}; }
    void SetRect(const CRect&) override {}
    void SetFontSize(float) override {}
    bool IsVisible() const override { return visible; }
    // Ignored: IsVisible goes on reporting the `visible` field.
    void SetVisible(bool) override {}
    bool IsEnabled() const override { return true; }
    void SetEnabled(bool) override {}
    void SetFocus(int) override {}
    void KillFocus() override {}
    bool HasFocus() const override { return false; }
    void Invalidate(const CRect&, bool) override {}
    void NotifyMetricsChanged() override {}
    void SetBackgroundColor(uint32_t) override {}
    void ProcessEvents(int) override {}
    // Nothing is converted here or in ScreenToClient, so the result is in the coordinates of the
    // input.
    CRect ClientToScreen(const CRect& rect) const override { return rect; }
    CRect ScreenToClient(const CRect& rect) const override { return rect; }
    CRect GetMonitorWorkRect() const override { return {}; }
    void SetMixinRects(const std::vector<CRect>&) override {}

    PEHandle handle;
    PEHandle parent;
    bool visible = false;
};

}  // namespace Framework::UI
