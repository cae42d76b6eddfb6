#pragma once

#include <memory>

#include "items/UIItem_Wnd.h"
#include "platform/tmsctl/legacy-dialog.h"

// A resource dialog of the host application as an item, at its designed size. The application adds the item
// to the dialog's mixins, and creates the dialog's window.
class WCmnUI_UIItem_LegacyDialog : public WCmnUI_UIItem_Wnd, public IMixin {
public:
    WCmnUI_UIItem_LegacyDialog(WCmnUI_Dialog* dialog, bool resizeRoot)
        : dialog(dialog), resizeRoot(resizeRoot) {}

    // Null until the dialog is initialized.
    ILegacyDialogScaler* LegacyUIScaler() const { return scaler.get(); }
    void UpdateItem() override;
    void InvalidateLayoutMetrics() override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    void InitScaler();
    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    LRESULT MixinWindowProcPost(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    int MixinPreTranslateMessage(MSG* message) override;
    void ClosePopup();

    WCmnUI_Dialog* dialog;
    std::unique_ptr<ILegacyDialogScaler> scaler;
    bool resizeRoot;
    bool isUpdating = false;
};
