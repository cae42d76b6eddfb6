#pragma once

#include "containers/CompositeItem.h"
#include "containers/DockItem.h"
#include "containers/IViewContainer.h"
#include "items/WithBindings.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/metrics.h"
#include "platform/mfc/window.h"
#include "platform/utils/lifetime.h"

class WView;
class WViewHost;

// The window of one view: a container for its items, and a page of a view host.
class WViewContainer : public WithBindings<WViewContainer, WCompositeItem>,
                       public Framework::IDockItem,
                       public Framework::Internal::IViewContainer {
public:
    using WCompositeItem::Str;

    explicit WViewContainer(WCmnUI_GlobalItemProperties& properties);
    ~WViewContainer() override;

    static BindingMap GetBindingMap();

    // IViewContainer
    Framework::Internal::IAbstractDockItem* GetAbstractDockItem() override { return this; }
    const Framework::Internal::IAbstractDockItem* GetAbstractDockItem() const override { return this; }
    Str GetTemplateGuid() override;
    Str GetCaption() override;
    Str GetTitleBarCaption() override { return titleBarCaption.GetValue(); }
    IDispatch* GetAutomationObject() override;
    void Minimize() override;
    void Close() override;
    Framework::Internal::IViewHost* GetViewHost() override;
    std::optional<int> GetIndexInHost() override;
    Framework::IDockItem* AsDockItem() override { return this; }

    // IDockItem
    void GetCategory(Str& category) override;
    Framework::IDockSource* GetDockSource() override;
    void GetGuid(Str& guid) override { WCompositeItem::GetGuid(guid); }
    bool CanDockAt(DockPosition position) override;
    static bool CanViewDockAt(const Str& category, DockPosition position);
    bool MatchesCategory(const Str& category) override;
    bool PrefersFill() override;
    _ICmnUI_UIItem* AsUIItem() override { return this; }
    void SetDockPosition(DockPosition position) override;
    void SetDockTarget(Framework::IDockTarget* target) override;
    void GetScreenRect(CRect& rect) override;
    void GetLayoutProperties(Framework::LayoutProperties& properties) override;
    bool SharesFillSpace() override { return false; }
    const Glazier::IMetrics& GetLayoutMetrics() const override { return WCompositeItem::GetLayoutMetrics(); }
    using WCompositeItem::GetLayoutProperties;

    // The control as an item of its container
    int IsItemVisible() const override;
    // Also updates hidden pages, because their tabs are visible.
    void UpdateItem() override { UpdateFromBindings(false); }
    int OnItemSetFocus() override;
    int OnItemKillFocus() override;
    void DestroyItem() override;
    unsigned long _GetDropEffect(CWnd* window, TmsClip::DataPtr data, unsigned long keyState,
                                 CPoint point) override;
    int DragEnd(TmsClip::DataPtr data, unsigned long effect, CPoint point) override;
    void QueryPreventClose(bool& prevent) override;
    void QueryCanClose(bool& canClose) override;

    WView* GetViewElement() const { return view; }
    void SetHost(WViewHost* newHost);
    // Whether the program handles the view's "onClose" or "onKillFocus", or the "onShow" of a panel.
    virtual bool HasLifecycleHandlers() const;
    Str GetViewCategory() const;
    bool HasShownSize() const { return shownDpi == GetLayoutMetrics().DpiX(); }

protected:
    static bool IsBound(const IEventBinding& event);
    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItem::CreateItem;
    void GetWindowClassName(Str& name) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    CRect GetContentEdge() override;  // margin around the items; only pages of tab hosts have one
    void ArrangeItems(CRect rect, Framework::IWindowMover& mover) override;
    void PaintBackground(const Framework::DCXCDC& dc) override;
    void UpdateAvailableForCaption() override;
    void UpdateAvailableForImageList() override;
    bool FlyoutKeepsItemFocus() override { return false; }
    BOOL PreTranslateMessage(MSG* message) override;
    bool OnFocusArriving(MSG* message) override;
    bool OnFocusLeaving(MSG* message) override;

private:
    void FocusLastControl();
    void OnFocusEntered();
    void OnFocusLeft();
    void OnTitleBarCaptionChanged();
    void OnFocusItemChanged();
    void FireIfBound(IEventBinding& event);
    void FireQuery(IEventBinding& event, bool& answer);

    ITamsoBinding<WCmnUI_Guid> viewHost;
    ITamsoBinding<Str> titleBarCaption;
    ITamsoBinding<TmsUtils::comlike_ptr<IDispatch>> automationObject;
    ITamsoBinding<WCmnUI_Guid> focusItemGuid;
    ITamsoBinding<int> docModified;
    ITamsoBinding<Str> docFilePath;
    IEventBinding onClose;
    IEventBinding onSetFocus;
    IEventBinding onKillFocus;
    IEventBinding onMinimize;
    IEventBinding queryPreventClose;
    IEventBinding queryCanClose;
    TmsUtils::Weak<WViewHost> host;  // a new workspace may keep this page, but destroy its former host
    WView* view = nullptr;
    bool isFocusInside = false;
    bool isGettingFocus = false;
    // Set when the focus leaves the view, reset when the focus returns. FinishTyping takes the focus away
    // only for a moment. So the view checks this flag after FinishTyping, and fires onKillFocus only if the
    // focus has not returned.
    bool isLosingFocus = false;
    HWND lastFocus = nullptr;  // the window in this view that had the focus last
    // The size of a page in a tab host, measured with its items, and the dpi at which it was measured. The
    // page keeps this size while another one is in front.
    Framework::LayoutProperties shownSize;
    int shownDpi = 0;
};
