#pragma once

#include "buttons/DropDownWindowLauncher.h"
#include "buttons/UIItem_FlyoutButton.h"
#include "buttons/WindowlessButtonImpl.h"

// A button that opens a flyout bar or a pop-up dialog when it is pressed.
class WWindowlessFlyoutButtonImpl : public WWindowlessButtonImpl<WCmnUI_UIItem_FlyoutButton>,
                                    public WCanBlockPianoMode {
public:
    using WWindowlessButtonImpl<WCmnUI_UIItem_FlyoutButton>::WWindowlessButtonImpl;

    void OnClick() override;
    void ShowFlyout() override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemSetFocus() override;
    void PopupOnDestroy() override;
    bool CanBlockPianoMode() override { return HasPopupDialog(); }

protected:
    // Evaluates "flyoutBarRef", which may be bound to a data source.
    WCmnUI_Guid GetFlyoutBar() override { return Button().FlyoutBarRefBinding(); }

private:
    bool HasPopupDialog() const;
};
