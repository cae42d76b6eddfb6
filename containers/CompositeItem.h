#pragma once

#include "binding/EventBinding.h"
#include "binding/TamsoBinding.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockPanelLayoutMgr.h"
#include "items/WithBindings.h"

// The element "container": a panel of items with an optional header, which can collapse, scroll, and show one
// of its children at a time.
class WCompositeItem : public WithBindings<WCompositeItem, WCompositeItemBase> {
public:
    explicit WCompositeItem(WCmnUI_GlobalItemProperties& properties);
    ~WCompositeItem() override;

    static BindingMap GetBindingMap();

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return &layoutMgr; }
    int GetFlyoutDelayTime() override { return static_cast<int>(flyoutDelayTime.GetValue()); }
    bool UpdateItems() override;
    bool GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) override;
    int GetFocusStyle() override;
    _ICmnUI_UIItem* SetFocusItem(_ICmnUI_UIItem* item, NavigateBy how) override;
    int GetBackgroundKind() override;
    bool IsLayoutContainer() override { return true; }
    bool DoesContainerSupportCustomization() override { return false; }
    int InvalidateItem(int erase) override;
    void InvalidateLayoutMetrics() override;
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    int GetWidthForSpecificHeight(int height, bool minimum) override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool AllowWrapAround(bool forward, unsigned key) override;
    bool IsInForm() override;
    bool ForwardMessageToParent(bool) override { return false; }

    void UpdateAvailableForCaption() override;

    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnLButtonUp(WPARAM wParam, LPARAM lParam);
    LRESULT OnLButtonDblClk(WPARAM wParam, LPARAM lParam);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    void OnHScroll(UINT code, UINT position, CScrollBar* bar);

private:
    using Guids = std::vector<Str>;

    // The header band (CompositeItemHeader.cpp)
    int GetHeaderStyle() const;
    bool IsCollapsible() const;
    CRect GetHeaderRect();
    CRect GetExpanderRect();
    Str GetHeaderCaption();
    int GetHeaderWidth();
    void PlaceHeaderItems(Framework::IWindowMover& mover);
    void PaintHeader(const Framework::DCXCDC& dc);
    void PaintExpander(const Framework::DCXCDC& dc);
    CRect GetHeaderTextRect();
    void SetExpanderHot(bool hot);
    bool IsManagedByParent() const;  // true: the accordion around this container opens and closes it

    int ScaleSize(int length, bool vertical) const;
    int GetLeastHeight() const;
    void Reveal(CRect rect);
    void OnScrolled();
    void OnScrollToChanged();
    void OnDisableNoScrollChanged();
    void OnHeaderCollapsedChanged() { SetCollapsed(headerCollapsed != 0); }

    // Which of the children are shown (CompositeItemAccordion.cpp)
    void OnCollapseModeChanged() { SetCollapseMode(); }
    void SetCollapseMode();
    Str RecordTarget();
    void ApplyTarget(bool fallback);
    void KeepOneShown();
    void BringIntoView(const Str& guid);
    Str ShowChild(const Str& guid, bool fallback);
    Str ShowFallbackChild();
    std::vector<_ICmnUI_UIItem*> GetCandidates();
    Guids GetCandidateGuids();
    static WCompositeItem* FindCollapsible(_ICmnUI_UIItem* item);

    ITamsoBinding<WCmnUI_Guid> scrollTo;
    ITamsoBinding<WCmnUI_Guid> preferredItem;
    ITamsoBinding<Str> collapseMode;
    ITamsoBinding<int> disableNoScroll;
    ITamsoBinding<Str> scrollToMode;
    ITamsoBinding<Str> focusStyleName;
    ITamsoBinding<int> headerCollapsed;
    ITamsoBinding<unsigned int> flyoutDelayTime;  // milliseconds
    ITamsoBinding<int> selectedLook;
    IEventBinding onSelect;
    Guids targetHistory;  // items that "scrollTo" asked for, the latest last
    // Recorded when "scrollTo" names an item: all other children that could be shown instead of this item.
    // They help to choose another child if the item disappears.
    Guids otherCandidates;
    Str lastTarget;
    bool expanderHot = false;
    bool expanderPressed = false;
    CRect headerItemRect;
    WCmnUI_DockPanelLayoutMgr layoutMgr;
};
