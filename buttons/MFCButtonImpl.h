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

    // For OK, Cancel, Close and Help, posts the command to the dialog. For other buttons, fires "onInvoke".
    void FireButton() override;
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
