/*
 * Scales a dialog to the dpi of its window from recorded sizes. Init and AddChild record the
 * layout in units of 96 dpi, and ScaleRootWindow multiplies these records by the new scale. As it
 * does not start from the current rectangles, rounding errors do not add up over several changes.
 */
#include "platform/tmsctl/legacy-dialog.h"

#include <cmath>

void WWin32ScalerMixin::Init(bool withChildren) {
    designs.clear();
    CRect rect;
    GetClientRect(root, &rect);
    rootSize = rect.Size();
    if (withChildren) RecordDesignOfChildren(root);
}

void WWin32ScalerMixin::AddChild(HWND window, bool withChildren) {
    RecordDesign(window);
    if (withChildren) RecordDesignOfChildren(window);
}

void WWin32ScalerMixin::RecordDesignOfChildren(HWND window) {
    if (GetPropW(window, L"TamsoLegacyScalerOptOutChildren")) return;
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        AddChild(child, true);
}

// Records the rectangle that the window would have at 96 dpi. A window that is added after ScaleRootWindow is
// expected to be scaled already, so its rectangle is divided by `scale`.
void WWin32ScalerMixin::RecordDesign(HWND window) {
    CRect rect;
    GetWindowRect(window, &rect);
    // SetWindowPos expects the position of a child in client coordinates of its parent, not of the
    // screen.
    MapWindowPoints(nullptr, GetAncestor(window, GA_PARENT), reinterpret_cast<POINT*>(&rect), 2);
    // At a scale of 1.5, a left edge at 150 is recorded as 100.
    designs.push_back(
        {window, rect.left / scale, rect.top / scale, rect.Width() / scale, rect.Height() / scale});
}

void WWin32ScalerMixin::ScaleRootWindow(const Glazier::IMetrics& metrics, bool resizeRoot) {
    scale = metrics.DpiX() / 96.0;
    const auto scaled = [this](double length) { return static_cast<int>(std::lround(length * scale)); };
    if (resizeRoot) {
        CRect window, client;
        GetWindowRect(root, &window);
        GetClientRect(root, &client);
        // rootSize is a client size, so the current width of the frame is added: 300 at 144 dpi
        // becomes 450 plus the frame.
        SetWindowPos(root, nullptr, 0, 0, scaled(rootSize.cx) + window.Width() - client.Width(),
                     scaled(rootSize.cy) + window.Height() - client.Height(),
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    for (const Design& design : designs) {
        SetWindowPos(design.window, nullptr, scaled(design.x), scaled(design.y), scaled(design.width),
                     scaled(design.height), SWP_NOZORDER | SWP_NOACTIVATE);
        metrics.ApplyFonts(design.window);
    }
}
