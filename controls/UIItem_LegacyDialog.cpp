/*
 * Lets a resource dialog act as an item by watching the dialog's messages through the mixin
 * functions. WM_INITDIALOG creates the scaler, which InvalidateLayoutMetrics then keeps in step
 * with the metrics and which is handed to dialogs created inside. The layout size comes from the
 * design and not from the window, so it does not depend on the window's existence.
 */
#include "controls/UIItem_LegacyDialog.h"

#include "frames/MFCPopupDialogVisual.h"
#include "platform/windows/queue.h"

void WCmnUI_UIItem_LegacyDialog::UpdateItem() {
    if (!dialog || isUpdating) return;
    TmsWindows::RecordActivity();  // makes the next idle pass update the dialog again
    // SendMessage runs the dialog's handlers at once, and they may delete this item. The token
    // tells whether `isUpdating` still exists afterwards.
    const std::weak_ptr<const bool> life = GetLifetimeToken();
    isUpdating = true;
    dialog->SendMessage(WM_IDLEUPDATECMDUI, 0, 0);
    if (!life.expired()) isUpdating = false;
}

// Size

void WCmnUI_UIItem_LegacyDialog::InitScaler() {
    if (!dialog || !dialog->GetSafeHwnd()) return;
    auto newScaler = std::make_unique<WWin32ScalerMixin>(dialog->m_hWnd);
    newScaler->Init(true);
    // Stored only after Init, so a request for the scaler during Init still gets the former one.
    scaler = std::move(newScaler);
    InvalidateLayoutMetrics();
}

void WCmnUI_UIItem_LegacyDialog::InvalidateLayoutMetrics() {
    // InitScaler makes a scaler only when there is a dialog, so a scaler implies that `dialog` is
    // not null.
    if (scaler && dialog->GetSafeHwnd())
        scaler->ScaleRootWindow(Glazier::Metrics(dialog->m_hWnd), resizeRoot);
    Framework::WLayoutItem::InvalidateLayoutMetrics();
}

Framework::LayoutProperties WCmnUI_UIItem_LegacyDialog::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CSize units = dialog ? dialog->GetDesignSizeInDialogUnits() : CSize();
    Framework::LayoutProperties properties;
    // Fractions are cut off: 185 units at 1.75 pixels each are 323.75 and give 323. Without a
    // dialog the size is zero.
    properties.SetFixed(CSize(static_cast<int>(units.cx * metrics.DialogUnitX()),
                              static_cast<int>(units.cy * metrics.DialogUnitY())));
    return properties;
}

// Messages of the dialog

LRESULT WCmnUI_UIItem_LegacyDialog::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam,
                                                    int& handled) {
    handled = 0;
    if (message == WM_GETLEGACYSCALER) {
        *reinterpret_cast<ILegacyDialogScaler**>(lParam) = scaler.get();
        handled = 1;
    } else if (message == WM_CLOSE ||
               (message == WM_COMMAND && (wParam == IDOK || wParam == IDCANCEL || wParam == IDCLOSE))) {
        // `handled` stays 0, so closing the pop-up does not mark the message as handled.
        ClosePopup();
    }
    return 0;
}

// Closes the pop-up that contains the dialog, if there is one.
void WCmnUI_UIItem_LegacyDialog::ClosePopup() {
    if (!dialog || !dialog->GetSafeHwnd()) return;
    if (auto* popup =
            dynamic_cast<WMFCPopupDialogVisual*>(CWnd::FromHandle(GetAncestor(dialog->m_hWnd, GA_ROOT))))
        popup->Close(false);
}

LRESULT WCmnUI_UIItem_LegacyDialog::MixinWindowProcPost(UINT message, WPARAM, LPARAM, int& handled) {
    handled = 0;
    if (message == WM_INITDIALOG) InitScaler();
    return 0;
}

// Also scales each dialog that is created inside this one.
int WCmnUI_UIItem_LegacyDialog::MixinPreTranslateMessage(MSG* message) {
    if (message->message == WM_INITDIALOG && scaler && dialog->GetSafeHwnd() &&
        IsChild(dialog->m_hWnd, message->hwnd))
        scaler->AddChild(message->hwnd, true);
    return 0;
}
