#include "buttons/DropDownButtonHelper.h"

#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"

using Glazier::IMetrics;
using Glazier::WGlazier;

namespace {

// Bits of the style word of split buttons.
constexpr unsigned kPressed = 0x4;
constexpr unsigned kArrowPressed = 0x8;
constexpr int kSplitArrowWidth = 16;

WGlazier::Button MakePaintRecord(Glazier::StyleId style, unsigned state, const CRect& rect) {
    WGlazier::Button button;
    button.colors = Glazier::Schemes().Style(style).colors;
    button.state = WGlazier::GetStateFromBMBStyle(WGlazier::BMBStyleFromSBSStyle(state));
    button.rect = rect;
    return button;
}

}  // namespace

int WDropDownButtonHelper::DDBInitialize(const IMetrics&, const CRect& rect) {
    dropDownRect = rect;
    return 1;
}

void WDropDownButtonHelper::DDBReset() {
    stateFlags &= ~FacePressed;
    DDBInvalidate(dropDownRect);
}

void WDropDownButtonHelper::PressPart(unsigned part, const CRect& rect) {
    if (stateFlags & part) return;
    stateFlags |= part;
    DDBInvalidate(rect);
}

void WDropDownButtonHelper::ReleasePart(unsigned part, const CRect& rect) {
    stateFlags &= ~part;
    DDBInvalidate(rect);
}

int WDropDownButtonHelper::OnDDBLButtonDown(unsigned, CPoint point) {
    if (DDBHitTest(point) != OnFace) return 0;
    PressPart(FacePressed, dropDownRect);
    return 1;
}

int WDropDownButtonHelper::OnDDBLButtonUp(unsigned, CPoint point) {
    if (DDBHitTest(point) != OnFace && !(stateFlags & FacePressed)) return 0;
    ReleasePart(FacePressed, dropDownRect);
    return 1;
}

unsigned WDropDownButtonHelper::DDBHitTest(CPoint point) {
    return dropDownRect.PtInRect(point) ? OnFace : Outside;
}

void WDropDownButtonHelper::DrawFace(const Framework::DCXCDC& dc, const IMetrics& metrics, unsigned style) {
    WGlazier(metrics).DrawButton(dc, MakePaintRecord(Glazier::Style_ToolbarButton, style, dropDownRect));
}

void WDropDownButtonHelper::DrawArrow(const Framework::DCXCDC& dc, const IMetrics& metrics, unsigned style,
                                      const CRect& rect) {
    auto button = MakePaintRecord(Glazier::Style_DropDownArrow, style, rect);
    button.face = WGlazier::Face_DropDown;
    WGlazier(metrics).DrawButtonArrow(dc, button);
}

int WSimpleDropDownButtonHelper::OnDDBLButtonDown(unsigned flags, CPoint point) {
    if (!WDropDownButtonHelper::OnDDBLButtonDown(flags, point)) return 0;
    OnDDBDropDown();  // may destroy the button
    return 1;
}

void WSimpleDropDownButtonHelper::DDBDrawButton(const Framework::DCXCDC& dc, const IMetrics& metrics,
                                                unsigned style, CRect& rect) {
    DrawFace(dc, metrics, style);
    CRect arrow = rect;
    arrow.left = arrow.right - static_cast<int>(DDBGetDropDownBtnWidth(metrics));
    if ((stateFlags & ArrowPressed) || (style & kPressed)) style |= kArrowPressed;
    DrawArrow(dc, metrics, style, arrow);
}

unsigned WSimpleDropDownButtonHelper::DDBGetDropDownBtnWidth(const IMetrics& metrics) const {
    return static_cast<unsigned>(metrics.ScaleH(Glazier::LogicalDimensions::ButtonArrowWidth));
}

int WCommandDropDownButtonHelper::DDBInitialize(const IMetrics& metrics, const CRect& rect) {
    dropDownRect = arrowRect = rect;
    arrowRect.left = arrowRect.right - static_cast<int>(DDBGetDropDownBtnWidth(metrics));
    return 1;
}

void WCommandDropDownButtonHelper::DDBReset() {
    WDropDownButtonHelper::DDBReset();
    stateFlags &= ~ArrowPressed;
    DDBInvalidate(arrowRect);
}

int WCommandDropDownButtonHelper::OnDDBLButtonDown(unsigned, CPoint point) {
    switch (DDBHitTest(point)) {
        case OnFace:
            PressPart(FacePressed, dropDownRect);
            OnDDBCommand();
            return 1;
        case OnArrow:
            stateFlags |= ArrowPressed;
            DDBInvalidate(arrowRect);
            OnDDBDropDown();
            return 1;
        default:
            return 0;
    }
}

int WCommandDropDownButtonHelper::OnDDBLButtonUp(unsigned flags, CPoint point) {
    const int released = WDropDownButtonHelper::OnDDBLButtonUp(flags, point);
    if (DDBHitTest(point) != OnArrow && !(stateFlags & ArrowPressed)) return released;
    ReleasePart(ArrowPressed, arrowRect);
    return 1;
}

void WCommandDropDownButtonHelper::DDBDrawButton(const Framework::DCXCDC& dc, const IMetrics& metrics,
                                                 unsigned style, CRect& rect) {
    rect = dropDownRect;
    rect.right -= static_cast<int>(DDBGetDropDownBtnWidth(metrics));  // what is left for the caller's content
    DrawFace(dc, metrics, style);
    DrawArrow(dc, metrics, style, arrowRect);
}

unsigned WCommandDropDownButtonHelper::DDBHitTest(CPoint point) {
    return arrowRect.PtInRect(point) ? OnArrow : WDropDownButtonHelper::DDBHitTest(point);
}

unsigned WCommandDropDownButtonHelper::DDBGetDropDownBtnWidth(const IMetrics& metrics) const {
    return static_cast<unsigned>(metrics.ScaleH(kSplitArrowWidth));
}
