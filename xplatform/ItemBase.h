#pragma once

#include "core/AppEventListener.h"
#include "items/UIItem_Wnd_NoWnd.h"
#include "xplatform/PlatformElementHolder.h"

namespace Framework::UI::Experimental {

// Base of the cross-platform controls: an item with a native element, which the derived control creates and
// owns.
class WItemBase : public WCmnUI_UIItem_Wnd_NoWnd, public AppEventListener, public IPlatformElementHolder {
public:
    using Str = TmsStringT<wchar_t>;

    // _ICmnUI_UIItem
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;
    int InitItem(CMNUI_ITEM_INIT_INFO* info) override;
    int SetItemContainer(_ICmnUI_UIItemContainer* container) override;
    int EnableItem(int enable) override;
    int InvalidateItem(int erase) override;
    int OnItemKillFocus() override;
    int OnItemNavigateIn(NavigateBy how) override;

    // INavigableItem
    void ShowItem(int show, IWindowMover& mover) override;
    void DestroyItem() override;
    int OnItemSetFocus() override;

    void InitEventMap() override;

    // IPlatformElementHolder
    IPlatformElement* GetHostPlatformElement() override { return GetPlatformElement(); }
    const Glazier::IMetrics& GetHostMetrics() const override { return GetLayoutMetrics(); }

    virtual void OnFocusIn();  // the element got the focus, for example by a click
    virtual void OnFocusOut();

protected:
    void EndNativeTyping(bool accepts);  // lets the element report typed text, or discard it
    // To be called after the user has moved a slider or chosen a cell. If the control is on a bar, this
    // usually returns the focus to the document.
    void ReturnFocusFromBar();
    void UpdateWindowSize(CRect rect, IWindowMover& mover) override;
    void FixupFonts() override;

    virtual Theme::ARGB ItemGetBackgroundColor() const;
    // `point` is in screen coordinates, `rect` in those of the element. Empty `rect`: the whole element.
    virtual void ShowEncodedTooltip(const Str& text, const CPoint& point, const CRect& rect);
    virtual void ShowTooltip(const Str& guid, const CPoint& point, const CRect& rect);
    virtual void ShowTooltip(const Str& header, const Str& body, const CPoint& point, const CRect& rect);
    virtual void ShowTooltip(const CPoint& point, const CRect& rect);
    virtual void HideTooltip();
    virtual Str GetItemToolTipHeader() const;
    virtual Str GetItemToolTipBody() const;
    virtual void InitializeCommonHandlers(IPlatformElement::CommonEventHandlers& events,
                                          IPlatformElement::CommonRequestHandlers& requests);
    virtual void OnColorSchemeChanged();

    struct TooltipParts {
        Str header, body, guid;
    };
    TooltipParts ParseTooltip(const Str& text);

private:
    void FocusNeighbor(bool forward);
    Str GetShortcut() const;  // empty: none, or not shown in tooltips
};

}  // namespace Framework::UI::Experimental
