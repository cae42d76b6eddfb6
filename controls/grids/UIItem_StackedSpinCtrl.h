#pragma once

#include "controls/grids/UIItem_SpinBase.h"
#include "items/UIItem_Wnd.h"
#include "platform/glazier/mixins.h"

// An item with two spin edits, one above the other, which share a line of their borders. They exist from
// CreateItem to DestroyItem.
class WCmnUI_UIItem_StackedSpinCtrl : public CWnd, public WCmnUI_UIItem_Wnd {
public:
    static constexpr int TopSpin = 1, BottomSpin = 2;  // IDs of the spin edits, and values of `child` below

    WCmnUI_UIItem_StackedSpinCtrl();
    ~WCmnUI_UIItem_StackedSpinCtrl() override;

    WCmnUI_UIItem_SpinBase* GetSpin(int child) const { return child == TopSpin ? topSpin : bottomSpin; }

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    int EnableItem(int enable) override;
    int DoesItemAcceptFocus() const override;
    void Ok() override;
    void Cancel() override;
    int OnItemSetFocus() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    virtual int EnableTopSpin(bool enable);
    virtual int EnableBottomSpin(bool enable);
    virtual WCmnUI_UIItem_SpinBase* CreateSpin(int child);  // creates the object, but not yet its window
    virtual void DeleteSpin(WCmnUI_UIItem_SpinBase* spin);
    virtual void InitializeSpins() {}

    // Notifications of the spin edits
    virtual void OnSpinTracking(int child);
    virtual void OnSpinNotification2(int child);
    virtual void OnSpinValueChanged(int child);
    virtual void OnSpinNotification5(int child);
    virtual void OnSpinKeystroke(int child);
    virtual void OnSpinNotification100(int) {}
    virtual void OnSpinNotification200(int) {}

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    CWnd* GetLabeledPart(CMNUI_UIITEM_LABEL_POSITION position) override;
    int GetDefaultToolbarControlLength(const Glazier::IMetrics& metrics) const override;
    int GetControlHeight(const Glazier::IMetrics& metrics) const override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;

    DWORD spinStyle;  // of both spin edits

private:
    void CreateSpinWindow(int child);
    void FocusSpin(int child);
    void FireSpinCommand(int child, unsigned short code);
    LRESULT OnTooltipRequest(WPARAM request, LPARAM lParam);
    LRESULT OnSetFont(WPARAM font, LPARAM redraw);

    WCmnUI_UIItem_SpinBase* topSpin = nullptr;
    WCmnUI_UIItem_SpinBase* bottomSpin = nullptr;
    WControlColorsMixin colors;
    MixinList mixins;
};
