#pragma once

#include "buttons/BaseWindowedItemImpl.h"

// Base of native check boxes and radio buttons, which have a mark beside the caption.
class WMFCMarkedButtonImpl : public CButton, public WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd> {
public:
    using WBaseWindowedItemImpl::WBaseWindowedItemImpl;

    int GetCheckState() const override { return GetCheck(); }
    int SetCaption(const TmsStringT<wchar_t>& text) override;
    void OnMnemonicFired() override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    virtual void OnClicked() = 0;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    void Choose();
};
