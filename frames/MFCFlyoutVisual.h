#pragma once

#include "frames/MFCPopupDialogVisual.h"

class WCmnUI_ToolBarData;

// A bar that opens as a flyout or menu. The flyout conductor closes it on clicks elsewhere.
class WMFCFlyoutVisual : public WMFCPopupDialogVisual {
public:
    WMFCFlyoutVisual(WDialog* dialog, IPopupDialogOwner* owner, WCmnUI_ToolBarData* barData);

    using WMFCPopupDialogVisual::Create;
    bool Create() override;
    void Close(bool now) override;
    void ActivateWithoutStealing();  // focuses the flyout while the frames keep looking active

    bool InstallMouseHook() override { return true; }
    void RemoveMouseHook() override {}
    void OnAfterShow() override;

protected:
    void OnCancel() override;
    void OnInterrupted() override;

private:
    const bool hidesDisabledItems;
};
