/*
 * Gives dialogs built in code a themed frame, background and size. Window messages go to the
 * mixins first, with the handling of CDialog passed along as the next step. A derived class
 * creates its controls in OnInitDialog, using the scaling helpers, and reports the size of its
 * content; InitializeFrameSize later adds caption and borders to it.
 */
#include "platform/host/plain-dialog.h"

#include "platform/glazier/services.h"
#include "platform/glazier/theme.h"
#include "platform/windows/desktop.h"

#include <algorithm>

WPlainDialog::WPlainDialog(UINT templateId, CWnd* owner)
    : CDialog(templateId, owner),
      WFrameChromeMixin(static_cast<CWnd&>(*this), {}, Glazier::FrameType::Frame) {
    mixins.Add(static_cast<WFrameChromeMixin*>(this));
    DetachPersistentFrameData();
}

const AFX_MSGMAP* WPlainDialog::GetMessageMap() const {
    static const AFX_MSGMAP map(CDialog::GetMessageMap(), {On<WM_ERASEBKGND, &WPlainDialog::OnErase>()});
    return &map;
}

LRESULT WPlainDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CDialog::WindowProc(message, wParam, lParam); });
}

int WPlainDialog::Scaled(int units) const {
    // Needs an existing window, because the dpi is read from it. At 144 dpi, 12 units become 18
    // pixels.
    return MulDiv(units, static_cast<int>(GetDpiForWindow(m_hWnd)), 96);
}

int WPlainDialog::GetButtonWidth(const TmsStringT<wchar_t>& caption) const {
    constexpr int padding = 8;
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    return metrics.TextExtent(caption, Glazier::Font_Default).cx + 2 * metrics.ScaleH(padding);
}

CSize WPlainDialog::GetFrameSize() const {
    CRect frame;
    AdjustWindowRectUp(frame);
    return frame.Size();
}

void WPlainDialog::InitializeFrameSize(Glazier::IFrameData& data) {
    CRect place;
    GetWindowRect(&place);  // to find its monitor, whose work area limits the size
    // Width and height are limited separately, so a dialog that is too tall for the monitor keeps
    // its width.
    const CSize size = contentSize + GetFrameSize(), room = GetNearestMonitorWorkRect(place).Size();
    data.SetSize({std::min(size.cx, room.cx), std::min(size.cy, room.cy)}, GetFrameMetrics());
}

BOOL WPlainDialog::OnErase(CDC* dc) {
    CRect rect;
    GetClientRect(rect);
    dc->FillSolidRect(rect, Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef());
    return TRUE;
}
