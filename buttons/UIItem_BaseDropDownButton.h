#pragma once

#include "buttons/PianoFlyoutOwner.h"
#include "buttons/UIItem_Button.h"

// The base class of buttons that own a pop-up.
class WCmnUI_UIItem_BaseDropDownButton : public WPianoFlyoutOwner<WCmnUI_UIItem_Button> {
public:
    virtual int StartHoldTimer() { return 0; }
    virtual int StopHoldTimer() { return 0; }

    // IPopupDialogOwner
    Framework::PEHandle PopupGetOwnerWindow() override;
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    CRect PopupGetLaunchSiteRect() override;
    LaunchDirection PopupGetLaunchDirection() override;

    void ShowItem(int show, Framework::IWindowMover& mover) override;
    void DestroyItem() override;
    int EnableItem(int enable) override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    const Glazier::ButtonColors& GetButtonScheme() override;
    bool AllowsFocusMoveTo(_ICmnUI_UIItem*) override { return !IsPopupOpen(); }
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_DROPDOWN; }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

protected:
    // The arrow that the button shows in horizontal bars, instead of the one that its appearance asks for.
    enum ArrowOverride : int { NoOverride = -1, CornerOverride = 0, BesideOverride = 1 };

    bool IsFlyoutOwner();
    bool IsInPianoMode();
    bool IsInFlyout();
    bool IsPianoModeFocusWithoutHover();
    void ReportPress(INavigableItem* item);
    void CloseOwnPopup(bool now);
    void CloseByPress(unsigned flags, CPoint point);
    CPoint GetTopLeft() const { return GetLayoutRect().TopLeft(); }
    // `ShowFlyoutBar` and `ShowPopupDialog` store the name of what they have opened in `popupName`.
    bool ShowFlyoutBar(const WCmnUI_Guid& bar, IDataContext* context);
    void ShowPopupDialog(const WCmnUI_Guid& reference);

    int arrowOverride = NoOverride;
};
