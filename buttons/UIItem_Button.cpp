/*
 * Turns mouse, keyboard and mnemonic input into a click on a windowless button, and keeps the
 * pressed, checked and radio states that drawing reads. A press sets the pressed state and,
 * outside piano mode, captures the mouse; moves switch that state as the pointer leaves and
 * returns; the release runs the click only if the state is still pressed. In piano mode the enter
 * and leave handlers take over the work of the capture. Running a click can destroy the button, so
 * code that goes on afterwards tests a weak reference first.
 */
#include "buttons/UIItem_Button.h"

#include "buttons/ButtonMargins.h"
#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/AbstractItemVisitor.h"
#include "items/AfterUse.h"
#include "items/UIItemCmdUpdate.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/painter.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;

IUserInterfaceMgr* WCmnUI_UIItem_Button::GetUIMgr() const {
    return InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
}

Framework::Internal::IFlyoutConductor* WCmnUI_UIItem_Button::GetFlyoutConductor() const {
    return Framework::Internal::GetFlyoutConductor(GetFrameWorkMgr());
}

void WCmnUI_UIItem_Button::SetButtonState(unsigned state) {
    // Moves with the mouse captured arrive here again and again, so an unchanged state must not
    // cause a repaint.
    if (state == buttonState) return;
    buttonState = state;
    InvalidateItem(false);
}

const Glazier::ButtonColors& WCmnUI_UIItem_Button::GetButtonScheme() {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    // Without a container there is no appearance to ask for, so the plain button style applies.
    return Glazier::Schemes()
        .Style(container ? container->GetButtonAppearance() : Glazier::Style_Button)
        .colors;
}

int WCmnUI_UIItem_Button::OnItemLButtonDown(unsigned, CPoint point) {
    if (!IsItemEnabled()) return 0;
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (auto* const conductor = container ? GetFlyoutConductor() : nullptr) {
        conductor->OnItemPressed(container, this);
        // In piano mode the pointer slides across the bar, so no item captures the mouse.
        if (!conductor->IsPianoMode(container)) container->SetItemCapture(this);
    }
    SetButtonState(Pressed);
    ReportClickPosition(point);
    return 1;
}

void WCmnUI_UIItem_Button::ReportClickPosition(CPoint point) {
    if (IsCustomizeModeOn()) return;
    Glazier::WGlazier::Button button;
    button.content.caption = GlobalProperties().GetCaption();
    button.colors = GetButtonScheme();
    button.rect = GetLayoutRect();
    const CRect face = Glazier::WGlazier(GetLayoutMetrics()).GetButtonParts(GetLayoutRect(), button).face;
    // PtInRect leaves out the right and lower edges and fails for an empty rectangle, so the
    // divisions below never see zero and each result lies between 0 and 31. With a face 64 wide
    // that starts at x = 100, a click at 116 gives 16 * 32 / 64 = 8.
    if (!face.PtInRect(point)) return;
    SetClickPosition(
        CPoint((point.x - face.left) * 32 / face.Width(), (point.y - face.top) * 32 / face.Height()));
}

int WCmnUI_UIItem_Button::OnItemLButtonUp(unsigned, CPoint) {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (container && container->GetCapturedItem() == this) {
        // The capture goes first, since the click below may destroy this button.
        container->ReleaseItemCapture();
        if (GetButtonState() != Pressed) ThrowFocusToDocumentIfRequired();  // released beside the button
        CompleteClick();
        return 1;
    }
    // Piano mode takes no capture, so the release arrives here; the result is 0 even if the click
    // ran.
    auto* const conductor = GetFlyoutConductor();
    if (conductor && conductor->IsPianoMode(container)) CompleteClick();
    return 0;
}

// The state tells whether the pointer was still on the button: leaving it has set Normal, and then
// nothing runs.
void WCmnUI_UIItem_Button::CompleteClick() {
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (GetButtonState() == Pressed) Run();
    if (self) SetButtonState(Normal);
}

// While the user customizes, a click only selects the item.
void WCmnUI_UIItem_Button::Run() {
    if (!IsCustomizeModeOn()) OnClick();
}

int WCmnUI_UIItem_Button::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (key != VK_RETURN && key != VK_SPACE) return 0;
    // A button that its own click destroyed reports even the Return key as handled, so that the
    // key goes no further.
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    Run();
    return key == VK_SPACE || !self;  // false: after this button, its container may handle the Return key
}

int WCmnUI_UIItem_Button::OnItemMouseMove(unsigned, CPoint point) {
    _ICmnUI_UIItemContainer* const container = GetItemContainer();
    if (!container || container->GetCapturedItem() != this) return 0;
    SetButtonState(GetLayoutRect().PtInRect(point) ? Pressed : Normal);
    return 1;
}

int WCmnUI_UIItem_Button::OnItemPianoModeMouseEnter(unsigned flags, CPoint point) {
    if (IsItemEnabled() && (flags & MK_LBUTTON)) SetButtonState(Pressed);
    return WCmnUI_UIItem_NonWnd::OnItemPianoModeMouseEnter(flags, point);
}

int WCmnUI_UIItem_Button::OnItemPianoModeMouseLeave(unsigned) {
    // Read before the reset below, which would erase the answer.
    const bool wasPressed = GetButtonState() == Pressed;
    SetButtonState(Normal);
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer()) {
        container->KillItemFocus();
        if (wasPressed) ThrowFocusToDocumentIfRequired();
    }
    return OnItemMouseLeave();
}

void WCmnUI_UIItem_Button::CancelTransientWindows() {
    TmsPlatform::Guarded([this] {  // even if this fails, the click is handled
        WToolTipController::Instance().CancelToolTips();
        if (auto* const conductor = GetFlyoutConductor()) conductor->CloseAll(false);
    });
}

// Works in a fixed order: transient windows close, the focus goes back, and the command is fired
// last. The appearance is read before the focus moves, because afterwards the button may be gone.
void WCmnUI_UIItem_Button::OnClick() {
    CancelTransientWindows();
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    if (appearance.faceFlags & ItemFace_PlainMarkup) TmsUtl::CMNUIPlaySound(L"MenuCommand");
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    ReturnFocusAfterUse(*this, Use::Chosen);
    if (!self) return;  // a text field that loses the focus writes its text, which may destroy this button
    if (!(appearance.faceFlags & ItemFace_KeepFocus)) OnItemKillFocus();
    FireCommand(static_cast<unsigned short>(GetCommandID()), CN_FROMITEM, nullptr);
}

int WCmnUI_UIItem_Button::EnableItem(int enable) {
    const int changed = WCmnUI_UIItem_NonWnd::EnableItem(enable);
    // A button that is disabled in the middle of a press gives up the capture and its pressed
    // state, so the later release completes no click.
    if (changed && !enable) {
        _ICmnUI_UIItemContainer* const container = GetItemContainer();
        if (container && container->GetCapturedItem() == this) container->ReleaseItemCapture();
        SetButtonState(Normal);
    }
    return changed;
}

int WCmnUI_UIItem_Button::CheckItem(int state) {
    if (state != checkState) {
        checkState = state;
        InvalidateItem(false);
    }
    return 1;
}

int WCmnUI_UIItem_Button::SetItemRadio(int isRadio) {
    if (isRadio != radio) {
        radio = isRadio;
        InvalidateItem(false);
    }
    return 1;
}

int WCmnUI_UIItem_Button::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WCmnUI_UIItem_NonWnd::GetItemAppearance(appearance);
    appearance.ownScheme = false;
    return result;
}

bool WCmnUI_UIItem_Button::IsStretchedText(const CMNUI_ITEM_APPEARANCE& appearance) {
    // With both text and image, the masked value holds both flags and differs from ItemFace_Text,
    // so such a button does not stretch.
    return (appearance.faceFlags & (ItemFace_Text | ItemFace_Image)) == ItemFace_Text &&
           !(appearance.faceFlags & (ItemFace_Compact | ItemFace_FixedWidth));
}

void WCmnUI_UIItem_Button::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitButton(*this); }

CMNUI_DRAWINGMGR_BUTTONSTATE WCmnUI_UIItem_Button::GetDrawState() {
    CMNUI_DRAWINGMGR_BUTTONSTATE state(*this);
    state.pressed = LooksPressed();
    // Pressed wins over checked, so a checked button is not drawn as checked while it looks
    // pressed. Check states other than 1 count as unchecked here.
    state.checked = GetCheckState() == 1 && !state.pressed;
    state.radio = radio;
    return state;
}

void WCmnUI_UIItem_Button::DrawUIItem(const Framework::DCXCDC& dc) {
    auto state = GetDrawState();
    GetItemDrawingMgr()->Draw(dc, GetButtonScheme(), state);
}

LayoutProperties WCmnUI_UIItem_Button::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_NonWnd::CalculateLayoutProperties(dock);
    if (HasNoSize(properties)) return properties;
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    if (IsStretchedText(appearance)) properties.StretchHorizontally();
    return properties;
}
