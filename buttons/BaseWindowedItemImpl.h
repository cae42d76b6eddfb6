#pragma once

#include "buttons/ControlImpl.h"
#include "items/Control.h"
#include "items/UIItemContainer.h"
#include "items/UIItem_Wnd.h"
#include "platform/mfc/buttons.h"
#include "platform/utils/string.h"

// Base of native push buttons, check boxes and radio buttons.
template <class T>
class WBaseWindowedItemImpl : public T, public IControlImpl {
public:
    explicit WBaseWindowedItemImpl(WCmnUI_Control& control) : IControlImpl(control) {}

    void UpdateItem() override { GetControl().UpdateFromBindings(GetControl().GetForceRefresh()); }
    int ForceTooltipOn() const override { return GetControl().ForceToolTipOnBinding(); }
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override {
        return T::GetItemAppearance(appearance);
    }
    void ShowItem(int show, Framework::IWindowMover& mover) override {
        if (!show || GetControl().VisibleBinding()) T::ShowItem(show, mover);
    }
    // Returns no tooltip if the caption is fully visible and the tooltip is not longer than the caption.
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;
    void OnMnemonicFired() override { TakeFocus(); }

    // IControlImpl
    void EnableControl(bool enable) override { this->EnableItem(enable); }
    void ShowControl(bool show) override { this->SetItemVisibility(show); }
    int SetCaption(const TmsStringT<wchar_t>& text) override { return this->SetCaptionText(text); }
    void SetToolTip(const TmsStringT<wchar_t>& text) override { this->SetToolTipText(text); }
    Framework::ILayoutItem* GetLayoutItem() override { return this; }

protected:
    void TakeFocus() {
        if (this->DoesItemAcceptFocus() && this->GetItemContainer())
            this->GetItemContainer()->SetFocusItem(this, NavigateBy_NativeFocus);
    }
    int CreateButton(CButton& button, DWORD style, CWnd* parent);
};

extern template class WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd>;
