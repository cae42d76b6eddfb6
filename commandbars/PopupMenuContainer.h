#pragma once

#include <chrono>

#include "commandbars/ToolbarContainer.h"
#include "items/PopupMenu_ItemLayoutMgr.h"

// The element "menu": a bar as one column. A toolbar that is shown as a menu can be torn off by its gripper.
class WPopupMenuContainer : public WToolbarContainer {
public:
    explicit WPopupMenuContainer(WCmnUI_GlobalItemProperties& properties);

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return &menuLayoutMgr; }
    int GetContainerKind() override { return Menu; }
    bool IsNavigationKey(unsigned key) override;
    bool ContainerDoesKeyShowFlyout(unsigned key) override;
    bool ContainerDoesKeyHideFlyout(unsigned key) override { return key == VK_ESCAPE || key == VK_LEFT; }
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    Str ShowItemDialog(const WCmnUI_Guid& bar, IDataContext* context, IPopupDialogOwner& owner) override;
    int GetFlyoutDelayTime() override { return 400; }
    Framework::IDockSource* GetDockSource() override { return nullptr; }
    _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) override;
    _ICmnUI_UIItem* FocusPreviousItem(bool& endReached, unsigned key) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    void GetWindowClassName(Str& name) override;
    void GetDefaultItemDrawInfo(CMNUI_ITEM_APPEARANCE& info) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool HandleKeyMessage(MSG* message) override;
    bool AddToolTipStyle(unsigned& flags) override;
    void ArrangeItems(CRect rect, Framework::IWindowMover& mover) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void CreateItems(const Str& mode, Framework::IWindowMover& mover) override;
    void OnDragStart(CPoint point) override;
    void OnDragDrop(CPoint point) override;

private:
    LRESULT OnPrint(WPARAM dc, LPARAM flags);
    LRESULT OnToolTipQuery(WPARAM request, LPARAM query);
    std::vector<_ICmnUI_UIItem*> GetChoices();  // items that keys can select
    void SelectByKey(const MSG& message);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam);

    // Returns the rectangle of a scroll arrow. A menu that is higher than the screen is scrolled with the
    // wheel, or by resting the pointer on an arrow.
    CRect GetArrowRect(bool below);
    int GetArrowAt(CPoint point);  // -1: on the upper arrow, 1: on the lower one, 0: neither
    void OnScrollTimer();
    void ArrangeAgain();

    // Creates the missing items of a long menu, for at most the given time. A long menu opens with only its
    // first and its widest items. The others are created later in short steps, or at once when a key or
    // scrolling needs them. False: the menu was destroyed meanwhile.
    bool CreateMissingItems(std::chrono::milliseconds atMost = std::chrono::hours(1));
    // Creates items for only about 4 ms at a time, so that the menu can respond to the user in between.
    void OnMissingItemsTimer() { CreateMissingItems(std::chrono::milliseconds(4)); }

    WCmnUI_PopupMenu_ItemLayoutMgr menuLayoutMgr;
    CRect padding;    // set when the menu is measured
    CRect itemsRect;  // including the scroll arrows
    Glazier::WTimer scrollTimer;
    Glazier::WTimer missingItemsTimer;  // runs while items are missing
};
