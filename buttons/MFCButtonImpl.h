#pragma once

#include "buttons/BaseWindowedItemImpl.h"
#include "buttons/ButtonImpl.h"
#include "frames/VisitableButton.h"

// A native push button.
class WMFCButtonImpl : public CButton,
                       public WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd>,
                       public AbstractButtonImpl,
                       public IVisitableButton {
public:
    explicit WMFCButtonImpl(WButton& control);

    // IVisitableButton
    void FireButton()
        override;  // the stock buttons of a dialog end it or ask for help, the others invoke their control
    CWnd* GetButtonWindow() override { return this; }

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int SetCaption(const TmsStringT<wchar_t>& text) override;
    void OnMnemonicFired() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    CRect GetPadding() override { return CRect(); }
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
};
