/*
 * Tracks presses on the face and the arrow of a drop-down button. A press sets a bit in stateFlags
 * and asks the derived class for a repaint through DDBInvalidate; a release or DDBReset clears the
 * bit. DDBInitialize has to run first, because the hit tests use the rectangles it stores. The
 * simple helper opens the pop-up for a press anywhere on the button, while the command helper
 * tells the face from the arrow.
 */
#include "buttons/DropDownButtonHelper.h"

#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"

using Glazier::IMetrics;

namespace {

constexpr int kSplitArrowWidth = 16;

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
    // A release outside the button still counts while the face is pressed. Otherwise a button
    // would stay pressed after the mouse was dragged off it.
    if (DDBHitTest(point) != OnFace && !(stateFlags & FacePressed)) return 0;
    ReleasePart(FacePressed, dropDownRect);
    return 1;
}

unsigned WDropDownButtonHelper::DDBHitTest(CPoint point) {
    return dropDownRect.PtInRect(point) ? OnFace : Outside;
}

int WSimpleDropDownButtonHelper::OnDDBLButtonDown(unsigned flags, CPoint point) {
    if (!WDropDownButtonHelper::OnDDBLButtonDown(flags, point)) return 0;
    OnDDBDropDown();  // may destroy the button
    return 1;
}

unsigned WSimpleDropDownButtonHelper::DDBGetDropDownBtnWidth(const IMetrics& metrics) const {
    return static_cast<unsigned>(metrics.ScaleH(Glazier::LogicalDimensions::ButtonArrowWidth));
}

int WCommandDropDownButtonHelper::DDBInitialize(const IMetrics& metrics, const CRect& rect) {
    dropDownRect = arrowRect = rect;
    // With a rect from x = 100 to 180 and a scaled arrow width of 16, arrowRect runs from 164 to
    // 180, while dropDownRect keeps the full width and so contains the arrow.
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
            // The flag and the repaint come before OnDDBDropDown, because opening the pop-up may
            // destroy the button. Nothing after that call may use a member.
            stateFlags |= ArrowPressed;
            DDBInvalidate(arrowRect);
            OnDDBDropDown();
            return 1;
        default:
            return 0;
    }
}

int WCommandDropDownButtonHelper::OnDDBLButtonUp(unsigned flags, CPoint point) {
    // DDBHitTest is virtual, so over the arrow the base class sees OnArrow and releases the face
    // only if it was pressed. Both parts are checked, since the user may press one and let go over
    // the other.
    const int released = WDropDownButtonHelper::OnDDBLButtonUp(flags, point);
    if (DDBHitTest(point) != OnArrow && !(stateFlags & ArrowPressed)) return released;
    ReleasePart(ArrowPressed, arrowRect);
    return 1;
}

unsigned WCommandDropDownButtonHelper::DDBHitTest(CPoint point) {
    // The arrow is tested first because dropDownRect contains it; in the other order, its points
    // would count as the face.
    return arrowRect.PtInRect(point) ? OnArrow : WDropDownButtonHelper::DDBHitTest(point);
}

unsigned WCommandDropDownButtonHelper::DDBGetDropDownBtnWidth(const IMetrics& metrics) const {
    return static_cast<unsigned>(metrics.ScaleH(kSplitArrowWidth));
}
