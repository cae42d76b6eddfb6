#pragma once

#include "items/ItemState.h"
#include "items/UIItem_NonWnd.h"

class IUserInterfaceMgr;
namespace Framework::Internal {
class IFlyoutConductor;
}

// A button without a window. A complete click posts its command, unless a derived class overrides `OnClick`
// or `FireCommand`.
class WCmnUI_UIItem_Button : public WCmnUI_UIItem_NonWnd {
public:
    enum ButtonState : unsigned { Normal = 1, Pressed = 2 };

    virtual unsigned GetButtonState() { return buttonState; }
    virtual void SetButtonState(unsigned state);
    virtual void SetClickPosition(const CPoint&) {}  // in units of 1/32 of the face's size
    virtual void OnClick();
    virtual const Glazier::ButtonColors& GetButtonScheme();

    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonUp(unsigned flags, CPoint point) override;
    int OnItemLButtonDblClk(unsigned flags, CPoint point) override {  // counts as a second click
        return OnItemLButtonDown(flags, point);
    }
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int OnItemMouseMove(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseEnter(unsigned flags, CPoint point) override;
    int OnItemPianoModeMouseLeave(unsigned flags) override;
    void OnMnemonicFired() override { Run(); }
    int EnableItem(int enable) override;
    int CheckItem(int state) override;
    int GetCheckState() const override { return checkState; }
    int SetItemRadio(int isRadio) override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;
    CMNUI_ITEM_CATEGORY GetItemCategory() const override { return CMNUI_ITEM_BUTTON; }
    bool CanJoinButtonGroup() override { return true; }
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // Whether the item shows only text and may grow: it is neither compact nor of fixed width.
    static bool IsStretchedText(const CMNUI_ITEM_APPEARANCE& appearance);

protected:
    void DrawUIItem(const Framework::DCXCDC& dc) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    virtual bool LooksPressed() { return GetButtonState() == Pressed; }
    CMNUI_DRAWINGMGR_BUTTONSTATE GetDrawState();
    IUserInterfaceMgr* GetUIMgr() const;  // null: the application has none
    Framework::Internal::IFlyoutConductor* GetFlyoutConductor() const;
    void CancelTransientWindows();  // tooltips and flyouts

private:
    void ReportClickPosition(CPoint point);
    void CompleteClick();
    void Run();

    unsigned buttonState = Normal;
    int checkState = 0;
    int radio = 0;
};
