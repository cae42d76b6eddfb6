/*
 * Keeps an item of the UI framework and its native element in step. Font, background, enabled
 * state, visibility, position and parent window are passed on to the element that
 * GetPlatformElement returns, and most methods tolerate that there is none. Focus travels both
 * ways: the container's calls reach the element, and the element's focus events reach the
 * container, with IsKeyboardFocusOnItem used to skip changes that have already happened. Tooltip
 * requests from the element are resolved to a guid or to a header and body, and shown by a
 * temporary PlatformTooltipHelper.
 */
#include "xplatform/ItemBase.h"

#include "items/AfterUse.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"
#include "uiconfig/GlobalItemProperties.h"
#include "xplatform/PlatformTooltipHelper.h"

namespace Framework::UI::Experimental {
namespace {

using Str = TmsStringT<wchar_t>;

constexpr unsigned anyStop = 9;

// "Copy" and "Ctrl+C" give "Copy (Ctrl+C)". Without a shortcut the text stays as it is, with no
// empty parentheses.
Str WithShortcut(const Str& text, const Str& shortcut) {
    return shortcut.IsEmpty() ? text : Str::Format(L"%s (%s)", text, shortcut);
}

}  // namespace

// The derived control must have created its element before this runs. Without one, the result is 0
// and the base class is not called.
int WItemBase::CreateItem(_ICmnUI_UIItemContainer& container) {
    IPlatformElement* element = GetPlatformElement();
    if (!element) return 0;
    WCmnUI_UIItem::CreateItem(container);
    element->SetBackgroundColor(ItemGetBackgroundColor().ToSkColor());
    FixupFonts();
    EnableItem(element->IsEnabled());
    return 1;
}

// The lambdas hold a bare `this`, so the element must not call them once the item is gone. The
// empty rectangle given to ShowTooltip stands for the whole element.
void WItemBase::InitializeCommonHandlers(IPlatformElement::CommonEventHandlers& events,
                                         IPlatformElement::CommonRequestHandlers& requests) {
    events.onTooltip = [this](const IPlatformElement::TooltipEvent& event) {
        ShowTooltip(event.point, CRect());
    };
    events.onFocusGained = [this] { OnFocusIn(); };
    events.onFocusLost = [this] { OnFocusOut(); };
    requests.focusNextItem = [this] { FocusNeighbor(true); };
    requests.focusPreviousItem = [this] { FocusNeighbor(false); };
    requests.wantsReturn = [this] { return WantReturn() != 0; };
    requests.acceptsFocus = [this] { return DoesItemAcceptFocus() != 0; };
}

// Focus

// Moves the focus to the next or previous item of the container. At its end, the focus wraps around if the
// container allows that, otherwise it continues in the enclosing container.
void WItemBase::FocusNeighbor(bool forward) {
    // Starts as true so that the loop is entered. Afterwards it holds the container's answer, and
    // the search moves outwards only if the end was reached.
    bool endReached = true;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    for (_ICmnUI_UIItemContainer* container = GetItemContainer(); container && endReached;) {
        _ICmnUI_UIItem* next = forward ? container->FocusNextItem(endReached, anyStop)
                                       : container->FocusPreviousItem(endReached, anyStop);
        // In the editor of a list row, Tab in the last control writes the typed text. The data source may
        // then destroy this item.
        if (!alive) return;
        if (next) {
            container->SetFocusItem(next, forward ? NavigateBy_Next : NavigateBy_Previous);
            return;
        }
        // A container that is not an item itself has no enclosing container to ask. The search
        // then ends and no new focus item is set.
        _ICmnUI_UIItem* containerItem = container->AsUIItem();
        container = containerItem ? containerItem->GetItemContainer() : nullptr;
    }
}

// The element may have got the focus by a click, which the container does not know about yet. If
// the item already has the keyboard focus, the container is not told again.
void WItemBase::OnFocusIn() {
    if (_ICmnUI_UIItemContainer* container = GetItemContainer(); container && !IsKeyboardFocusOnItem())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
}
void WItemBase::OnFocusOut() {
    if (_ICmnUI_UIItemContainer* container = GetItemContainer(); container && IsKeyboardFocusOnItem())
        container->KillItemFocus();
}

void WItemBase::ReturnFocusFromBar() { ReturnFocusAfterUse(*this, Use::Moved); }

// The base class updates its state first, then the element takes the native focus. An item that
// already has the focus returns 0 and leaves the element alone.
int WItemBase::OnItemSetFocus() {
    if (IsKeyboardFocusOnItem()) return 0;
    const int result = WCmnUI_UIItem::OnItemSetFocus();
    if (IPlatformElement* element = GetPlatformElement()) element->SetFocus(0);
    return result;
}

// Calls the base class directly and so skips the check in OnItemSetFocus: the element is told the
// direction even if the item already has the focus. The values 0 and 1 of `how` become 1 and 2 for
// the element, and others become 0, the value that OnItemSetFocus passes.
int WItemBase::OnItemNavigateIn(NavigateBy how) {
    const int result = WCmnUI_UIItem::OnItemSetFocus();
    const int navigation = static_cast<int>(how);
    if (IPlatformElement* element = GetPlatformElement())
        element->SetFocus(navigation == 0 ? 1 : navigation == 1 ? 2 : 0);
    return result;
}

void WItemBase::EndNativeTyping(bool accepts) {
    if (IPlatformElement* const element = GetPlatformElement()) element->EndTyping(accepts);
}

// Writing the typed text can make the data source destroy this item. After KillFocus, members may
// be used only if `alive` still holds, and the result is kept in a local variable for that reason.
int WItemBase::OnItemKillFocus() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const int result = WCmnUI_UIItem::OnItemKillFocus();
    if (IPlatformElement* element = GetPlatformElement()) element->KillFocus();  // writes typed text
    if (alive) OnFocusOut();
    return result;
}

// Calls only this class's OnItemKillFocus, which writes text that is being typed. Overrides would also write
// other pending changes, and a data source could react by closing a window that is already being closed.
void WItemBase::DestroyItem() {
    if (IsKeyboardFocusOnItem()) WItemBase::OnItemKillFocus();
    WCmnUI_UIItem_Wnd_NoWnd::DestroyItem();
}

// Place

int WItemBase::InitItem(CMNUI_ITEM_INIT_INFO* info) {
    WCmnUI_UIItem::InitItem(info);
    _ICmnUI_UIItemContainer* container = GetItemContainer();
    IPlatformElement* element = GetPlatformElement();
    if (container && element) {
        PEHandle window;
        container->GetPlatformWindow(window);
        element->SetParentHandle(window);
    }
    return 1;
}

int WItemBase::SetItemContainer(_ICmnUI_UIItemContainer* container) {
    _ICmnUI_UIItemContainer* former = GetItemContainer();
    IPlatformElement* element = GetPlatformElement();
    if (container != former && element && former) {
        PEHandle window;
        former->GetPlatformWindow(window);
        element->SetParentHandle(window);
    }
    if (container) FixupFonts();
    return WCmnUI_UIItem::SetItemContainer(container);
}

// The element holds a finished size, not the item's font, so this has to run again when the font
// or the metrics change.
void WItemBase::FixupFonts() {
    if (IPlatformElement* element = GetPlatformElement())
        element->SetFontSize(GetLayoutMetrics().FontSize(GetItemFont()));
}

void WItemBase::UpdateWindowSize(CRect rect, IWindowMover& mover) {
    if (IPlatformElement* element = GetPlatformElement()) mover.SetPosition(*element, rect);
}

// The base class records the wish first, then the element follows if its visibility differs. An
// item that the framework keeps hidden stops before the element is shown.
void WItemBase::ShowItem(int show, IWindowMover& mover) {
    WCmnUI_UIItem::ShowItem(show, mover);
    IPlatformElement* element = GetPlatformElement();
    if (!element || element->IsVisible() == (show != 0)) return;
    if (show) {
        if (IsItemFrameworkHidden()) return;
        // Laid out before it is shown, so that the element does not appear at an outdated place.
        LayoutInRect(GetLayoutRect(), mover);
    }
    mover.Show(*element, show != 0);
}

int WItemBase::EnableItem(int enable) {
    const int changed = WCmnUI_UIItem::EnableItem(enable);
    IPlatformElement* element = GetPlatformElement();
    // Does not rely on `changed`, because a new element does not have the item's state yet.
    if (element && element->IsEnabled() != (enable != 0)) element->SetEnabled(enable != 0);
    return changed;
}

// The container repaints the item's rectangle only if there are labels and the rectangle is not
// empty. The element is invalidated in either case.
int WItemBase::InvalidateItem(int erase) {
    const CRect rect = GetLayoutRect();
    _ICmnUI_UIItemContainer* container = GetItemContainer();
    if (container && !rect.IsRectEmpty() && HasAnyLabels()) container->InvalidateRect(&rect, erase);
    if (IPlatformElement* element = GetPlatformElement()) element->Invalidate(CRect(), erase != 0);
    return 1;
}

// Colors

Theme::ARGB WItemBase::ItemGetBackgroundColor() const {
    // The scheme's base color applies unless the container replaces it. The const_cast is needed
    // because the container's GetBackgroundColor is not a const method.
    COLORREF color = Glazier::SchemeColorAt(Glazier::Color_Base).ToColorRef();
    if (const _ICmnUI_UIItemContainer* container = GetItemContainer())
        const_cast<_ICmnUI_UIItemContainer*>(container)->GetBackgroundColor(color);
    return Theme::ARGB::FromColorRef(color);
}

void WItemBase::InitEventMap() {
    if (BeginEventMap()) Listen<&WItemBase::OnColorSchemeChanged>(L"OnColorSchemeChanged", this);
}

// The element keeps the color it was given in CreateItem, so a new scheme requires setting it
// again before the repaint.
void WItemBase::OnColorSchemeChanged() {
    IPlatformElement* const element = GetPlatformElement();
    if (!element) return;
    element->SetBackgroundColor(ItemGetBackgroundColor().ToSkColor());
    element->Invalidate(CRect(), true);
}

// Tooltips

Str WItemBase::GetShortcut() const {
    Str shortcut;
    return ShowShortCutOnToolTipHeader() && GetFirstShortCutKeyText(shortcut) ? shortcut : Str();
}

Str WItemBase::GetItemToolTipHeader() const {
    Str header;
    return GetToolTipHeaderText(header) ? WithShortcut(header, GetShortcut()) : header;
}

// The shortcut appears once, in the header if there is one and otherwise in the body. With the
// header "Bold" and Ctrl+B, the header becomes "Bold (Ctrl+B)" and the body stays unchanged.
// Without a header, a body "Makes text bold" becomes "Makes text bold (Ctrl+B)".
Str WItemBase::GetItemToolTipBody() const {
    Str body, header;
    if (!GetToolTipText(body) || GetToolTipHeaderText(header)) return body;
    return WithShortcut(body, GetShortcut());
}

// A guid takes precedence: header and body are then not even asked for.
void WItemBase::ShowTooltip(const CPoint& point, const CRect& rect) {
    Str guid;
    if (GetToolTipGuid(guid))
        ShowTooltip(guid, point, rect);
    else
        ShowTooltip(GetItemToolTipHeader(), GetItemToolTipBody(), point, rect);
}

void WItemBase::ShowTooltip(const Str& header, const Str& body, const CPoint& point, const CRect& rect) {
    if (CMNUIIsToolTipsEnabled() && !(header.IsEmpty() && body.IsEmpty()))
        PlatformTooltipHelper(GetPlatformElement()).Show(header, body, point, rect);
}

void WItemBase::ShowTooltip(const Str& guid, const CPoint& point, const CRect& rect) {
    if (CMNUIIsToolTipsEnabled() && !guid.IsEmpty())
        PlatformTooltipHelper(GetPlatformElement())
            .ShowRich(WCmnUI_Guid(guid), GetDataContext(), point, rect);
}

// `text` carries header, body and guid in one string. As with the item's own tooltip, a guid wins
// over the other two parts.
void WItemBase::ShowEncodedTooltip(const Str& text, const CPoint& point, const CRect& rect) {
    const TooltipParts parts = ParseTooltip(text);
    if (parts.guid.IsEmpty())
        ShowTooltip(parts.header, parts.body, point, rect);
    else
        ShowTooltip(parts.guid, point, rect);
}

WItemBase::TooltipParts WItemBase::ParseTooltip(const Str& text) {
    TooltipParts parts;
    TextParser::GetTipHeaderText(text, parts.header);
    TextParser::GetTipText(text, parts.body);
    TextParser::GetTipGuid(text, parts.guid);
    return parts;
}

void WItemBase::HideTooltip() { PlatformTooltipHelper(GetPlatformElement()).Hide(); }

}  // namespace Framework::UI::Experimental
