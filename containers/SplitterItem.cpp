/*
 * Connects the split layout with the window: it reads the attributes, paints the bar, and turns
 * mouse and keyboard messages into calls of the layout manager. CreateItem passes on the
 * orientation first and the stored position once the base class has created the item. A press on
 * the bar starts a drag, moves go to Drag, and the release makes a new layout and saves the
 * position. Escape, a cancelled mode or a lost capture ends the drag without a change.
 */
#include "containers/SplitterItem.h"

#include <algorithm>

#include "binding/ControlProp.h"
#include "core/DocumentLog.h"
#include "core/DpiScale.h"
#include "frames/Container.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "platform/glazier/services.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WSplitterItem>> splitContainer_factoryfactory(L"splitContainer");

static constexpr int gripperLength = 30;  // length of the row of dots on the bar, in pixels at 96 dpi

// The layout manager only keeps the reference to this object, which is still under construction
// here.
WSplitterItem::WSplitterItem(WCmnUI_GlobalItemProperties& properties)
    : WithBindings(properties),
      gripperStyle(TmsUtils::MakeDelegate<&WSplitterItem::OnGripperStyleChanged>(this)),
      splitMgr(*this),
      mixinHost(this),
      hotBar(&mixinHost) {
    mixins.Add(&hotBar);
}

WSplitterItem::~WSplitterItem() {
    // Done here and not left to the base class, because in a base destructor virtual calls such as
    // GetMessageMap no longer reach this class.
    DestroyWindow();
    TearDownContainerData();
    // `mixins` holds the address of the member `hotBar`, so it is emptied while that member still
    // exists.
    mixins.Clear();
}

namespace {
const AttributeNames ofSplitters(L"orientation", {L"top", L"bottom", L"left", L"right"}),
    ofGripper(L"gripperStyle", {L"dots", L"separator", L"none"});
}

BindingMap WSplitterItem::GetBindingMap() {
    // Built at the first call and then shared by all splitters. It names members, not objects.
    static const BindingMapDestructor map{
        Prop(L"orientation", &WSplitterItem::orientation, L"top"),
        Prop(L"drawer", &WSplitterItem::drawer),
        Prop(L"splitterPos", &WSplitterItem::splitterPos),
        Prop(L"gripperStyle", &WSplitterItem::gripperStyle, L"dots"),
    };
    return map;
}

bool WSplitterItem::CreateItem(CWnd* parent, IVisual* parentVisual) {
    // The values must be there before SetOrientation reads them below. Bindings that are not
    // established are skipped.
    for (ITamsoBinding<Str>* binding : {&orientation, &splitterPos, &gripperStyle})
        if (binding->IsEstablished()) binding->InitValue();
    if (drawer.IsEstablished()) drawer.InitValue();
    splitMgr.SetOrientation(DockPositionFromString(orientation, DockPosition_Top), drawer != 0);
    if (!WCompositeItem::CreateItem(parent, parentVisual)) return false;
    // Converting the position to pixels needs the metrics of the item, so this follows its
    // creation.
    ReadPosition();
    return true;
}

// The position

bool WSplitterItem::IsPositionSaved() const {
    // Needs an element that is a container and has a persistent id, under which its state can be
    // found again.
    auto* const container = dynamic_cast<WContainer*>(element);
    return container && container->HasPersistentId();
}

void WSplitterItem::ReadPosition() {
    // A position from the saved state takes precedence over the attribute, which serves as the
    // initial value.
    const WXmlCompositeNode* const state = IsPositionSaved() ? element->FindStateNode() : nullptr;
    Str text = state ? state->ReadableAttribute(L"@splitterPos").GetString() : Str();
    if (text.IsEmpty()) text = splitterPos;
    // Only reports the unsuitable text; the conversion below still takes place.
    if (text.AsView().find_first_not_of(L"-0123456789") != Str::View::npos)
        LogFault(L"\"splitterPos\": " + Framework::DescribeUnfit(L"a whole number", text));
    // Without any text the requested position stays 0, and the near pane gets its preferred size.
    if (!text.IsEmpty()) splitMgr.SetStoredPosition(TmsUtils::String::IntFromString(text));
}

void WSplitterItem::SavePosition() {
    if (!IsPositionSaved()) return LogFault(L"its position is not saved, because \"guid\" is missing");
    if (WXmlCompositeNode* const state = element->FindStateNode())
        state->WriteableAttribute(L"@splitterPos")
            .SetInt(DpiScale::UnscaleVertical(GetMetrics(), splitMgr.GetPosition()));
}

// Painting

void WSplitterItem::PaintBackground(const Framework::DCXCDC& dc) {
    WCompositeItem::PaintBackground(dc);
    const CRect& bar = splitMgr.GetBar();
    // Empty unless both panes are visible.
    if (bar.IsRectEmpty()) return;
    Glazier::WGlazier painter(GetMetrics());
    if (gripperStyle.GetValue() == L"dots") {
        // Dots invite the user to drag, so a fixed bar has none. The separator style is painted in
        // either case.
        if (!splitMgr.CanMove()) return;
        CRect dots = bar;
        // Centers the dots: on a bar 400 pixels high at 96 dpi, 185 are cut off at each end and 30
        // remain. A bar shorter than the dots is used whole.
        const int length = GetMetrics().ScaleH(gripperLength);
        if (splitMgr.IsSideBySide())
            dots.DeflateRect(0, std::max((bar.Height() - length) / 2, 0));
        else
            dots.DeflateRect(std::max((bar.Width() - length) / 2, 0), 0);
        return painter.DrawToolbarGripper(dc, dots);
    }
    if (gripperStyle.GetValue() != L"separator") return;
    COLORREF color = 0;
    GetBackgroundColor(color);
    painter.FillSolidRect(dc, bar, Framework::Theme::ARGB::FromColorRef(color));
    painter.DrawSeparator(
        dc, bar, splitMgr.IsSideBySide(),
        Glazier::SchemeColorAt(hotBar.ThingIsHot() ? Glazier::Color_Cue : Glazier::Color_Gap));
}

// The mouse

LRESULT WSplitterItem::OnLButtonDown(WPARAM wParam, LPARAM lParam) {
    // A press that starts a drag is not passed to the base class.
    return splitMgr.BeginDrag(CPoint(lParam)) ? 0 : WCompositeItem::OnLButtonDown(wParam, lParam);
}

// The second press of a double click starts a drag, too.
LRESULT WSplitterItem::OnLButtonDblClk(WPARAM wParam, LPARAM lParam) {
    return splitMgr.BeginDrag(CPoint(lParam)) ? 0 : WCompositeItem::OnLButtonDblClk(wParam, lParam);
}

void WSplitterItem::OnMouseMove(UINT flags, CPoint point) {
    if (splitMgr.IsDragging()) splitMgr.Drag(point);
    // Asks again, because Drag cancels the drag when the capture is lost.
    if (splitMgr.IsDragging() || (splitMgr.CanMove() && splitMgr.GetBar().PtInRect(point)))
        Framework::SetCursor(splitMgr.IsSideBySide() ? IDC_SIZEWE : IDC_SIZENS, GetSafeHwnd());
    WCompositeItem::OnMouseMove(flags, point);
}

LRESULT WSplitterItem::OnLButtonUp(WPARAM wParam, LPARAM lParam) {
    if (!splitMgr.IsDragging()) return WCompositeItem::OnLButtonUp(wParam, lParam);
    // Without a change there is nothing to lay out or to save.
    if (!splitMgr.EndDrag()) return 0;
    if (IsWindowVisible() && !IsIconic()) InvalidateLayout();
    // EndDrag has already stored the new position, which is read here.
    SavePosition();
    return 0;
}

void WSplitterItem::OnCancelMode() {
    splitMgr.CancelDrag();
    WCompositeItem::OnCancelMode();
}

// Cancels the drag. Without the mouse capture, the release of the button may go to another window, and the
// drag feedback could stay on the screen.
void WSplitterItem::OnCaptureChanged(CWnd* window) {
    splitMgr.CancelDrag();
    WCompositeItem::OnCaptureChanged(window);
}

bool WSplitterItem::HandleKeyMessage(MSG* message) {
    if (!splitMgr.IsDragging() || message->wParam != VK_ESCAPE)
        return WCompositeItem::HandleKeyMessage(message);
    splitMgr.CancelDrag();
    // The pointer may be at rest, and then no mouse move would replace the sizing cursor.
    Framework::SetCursor(IDC_ARROW, GetSafeHwnd());
    return true;
}

BOOL WSplitterItem::OnSetCursor(CWnd* window, UINT hit, UINT message) {
    // Reports the message as handled over the splitter's own client area, so that default
    // processing does not replace the cursor set by OnMouseMove. Child windows keep their own
    // cursors.
    return (hit == HTCLIENT && window == this) || WCompositeItem::OnSetCursor(window, hit, message);
}

LRESULT WSplitterItem::OnScreenChanged(WPARAM, LPARAM) {
    // The next layout compares the densities and rescales the positions if needed.
    InvalidateLayout();
    return Default();
}

const AFX_MSGMAP* WSplitterItem::GetMessageMap() const {
    using Self = WSplitterItem;
    // Linked to the map of the base class, which handles the messages that are not listed here.
    static const AFX_MSGMAP map(WCompositeItem::GetMessageMap(),
                                {
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_CANCELMODE, &Self::OnCancelMode>(),
                                    On<WM_CAPTURECHANGED, &Self::OnCaptureChanged>(),
                                    On<WM_SETCURSOR, &Self::OnSetCursor>(),
                                    On<WM_DISPLAYCHANGE, &Self::OnScreenChanged>(),
                                    On<WM_SETTINGCHANGE, &Self::OnScreenChanged>(),
                                });
    return &map;
}
