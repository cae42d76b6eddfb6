/*
 * Declares a container item that owns its layout manager, its mixin host and the hot-tracked area
 * of its bar as plain members. The getters lend out addresses of the first two, so no caller may
 * keep them longer than the item lives. The bar's rectangle comes in from outside through
 * SetBarRect, which passes it on to hotBar.
 */
#pragma once

#include "containers/CompositeItem.h"
#include "containers/SplitLayoutMgr.h"
#include "items/WithBindings.h"
#include "platform/glazier/things.h"

// The element "splitContainer": two panes and a bar that the user can move. If the element has a "guid", the
// position is kept from one start to the next.
class WSplitterItem : public WithBindings<WSplitterItem, WCompositeItem> {
public:
    explicit WSplitterItem(WCmnUI_GlobalItemProperties& properties);
    ~WSplitterItem() override;

    static BindingMap GetBindingMap();

    Framework::ILayoutMgr* GetItemLayoutMgr(int) override { return &splitMgr; }
    Glazier::IMixinHost* GetContainerMixins() override { return &mixinHost; }
    const AFX_MSGMAP* GetMessageMap() const override;

    std::vector<_ICmnUI_UIItem*> GetPanes() { return GetItems(); }
    void SetBarRect(const CRect& bar) { hotBar.SetThingRect(bar); }

protected:
    // Without the using-declaration below, this override would hide any other overloads of
    // CreateItem in the base class.
    bool CreateItem(CWnd* parent, IVisual* parentVisual) override;
    using WCompositeItem::CreateItem;
    void GetWindowClassName(Str& name) override { name = L"Splitter"; }
    void PaintBackground(const Framework::DCXCDC& dc) override;
    bool HandleKeyMessage(MSG* message) override;

private:
    bool IsPositionSaved() const;
    void ReadPosition();
    void SavePosition();
    LRESULT OnLButtonDown(WPARAM wParam, LPARAM lParam);
    LRESULT OnLButtonDblClk(WPARAM wParam, LPARAM lParam);
    void OnMouseMove(UINT flags, CPoint point);
    LRESULT OnLButtonUp(WPARAM wParam, LPARAM lParam);
    void OnCancelMode();
    void OnCaptureChanged(CWnd* window);
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    LRESULT OnScreenChanged(WPARAM, LPARAM);
    void OnGripperStyleChanged() { Invalidate(); }

    ITamsoBinding<Str> orientation;
    ITamsoBinding<int> drawer;
    ITamsoBinding<Str> splitterPos;
    ITamsoBinding<Str> gripperStyle;
    WSplitLayoutMgr splitMgr;
    Glazier::CWndMixinHost mixinHost;
    // Declared after mixinHost, so it is constructed later and destroyed earlier. Keep that order
    // if it is given that host.
    Glazier::WHotTrackedLikeThing hotBar;
};
