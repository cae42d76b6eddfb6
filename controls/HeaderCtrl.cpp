/*
 * Lets the native header compute its layout first, then replaces the height and moves the list's
 * area below the header.
 */
#include "controls/HeaderCtrl.h"

#include "platform/glazier/metrics.h"

const AFX_MSGMAP* WHeaderCtrl::GetMessageMap() const {
    static const AFX_MSGMAP map(CHeaderCtrl::GetMessageMap(), {On<HDM_LAYOUT, &WHeaderCtrl::OnLayout>()});
    return &map;
}

LRESULT WHeaderCtrl::OnLayout(WPARAM, LPARAM lParam) {
    const LRESULT result = Default();
    const HDLAYOUT* const layout = reinterpret_cast<const HDLAYOUT*>(lParam);
    // A computed height of 0 stays 0, so no strip appears.
    if (!layout || !layout->pwpos || !layout->prc || !layout->pwpos->cy) return result;
    layout->pwpos->cy = Glazier::Metrics(this).ScaleV(height);
    layout->prc->top = layout->pwpos->y + layout->pwpos->cy;
    return result;
}
