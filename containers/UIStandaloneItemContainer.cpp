/*
 * Puts a single configured item, such as a command or a control, into a child window that can
 * stand in an ordinary dialog. Create wraps the item's GUID in a small XML document, builds
 * container data from it, opens the window and runs the first update. UpdateItems refreshes the
 * item, fits it into the client area and decides whether the Tab key stops here; UpdateAll repeats
 * this for the registered windows that qualify. The remaining handlers pass focus, keys and size
 * changes to the item. Calls into an item can destroy the window, so Alive guards are checked
 * before members are used again.
 */
#include "containers/UIStandaloneItemContainer.h"

#include "core/IFrameWrkMgr.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/TmpContainerData.h"
#include "items/UnwrittenChange.h"
#include "items/WindowMover.h"
#include "platform/glazier/painter.h"
#include "platform/mfc/dialog-keys.h"
#include "platform/utils/keyboard.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

// WWin32ScalerMixin does not scale the children of a window with this property.
constexpr const wchar_t* optOutProperty = L"TamsoLegacyScalerOptOutChildren";

// Holds handles rather than pointers, so that UpdateAll can find out whether a container still
// exists. Create adds a handle and OnDestroy removes it.
std::vector<HWND> standaloneContainers;

// The GUID goes unescaped into an XML attribute in single quotes. A quote would end the attribute,
// and < or & would make the document malformed.
bool IsPlainText(const Str& guid) { return guid.AsView().find_first_of(L"'<&") == std::wstring_view::npos; }

}  // namespace

// Returns null if the GUID does not fit into the XML, if the window cannot be created, or if the
// container was destroyed during its first update. If `context` is null, the context of the
// framework manager is used.
WCmnUI_UIStandaloneItemContainer* WCmnUI_UIStandaloneItemContainer::Create(
    const WCmnUI_Guid& item, CWnd* parent, const CRect& rect, unsigned controlId, unsigned drawOptionB,
    unsigned drawOptionC, IDataContext* context, int border, ICmnUI_FrameWrkMgr* frameworkManager) {
    if (!IsPlainText(item)) return nullptr;
    const Str text = Str::Format(
        L"<?xml version='1.0'?><doc encoding='UTF-8'><dialog><container><item "
        L"guidRef='%s'/></container></dialog></doc>",
        item.GetString());
    IDataContext* itemContext = context ? context : frameworkManager->GetDataContext();
    auto* window = new WCmnUI_UIStandaloneItemContainer(
        frameworkManager, WTmpContainerData::Create(frameworkManager, itemContext, text));
    // These fields must be set before the window is created: CreateContainerWindow reads
    // `controlId`, and messages sent during creation may already need `border`.
    window->context = itemContext;
    window->controlId = controlId;
    window->drawOptionB = drawOptionB;
    window->drawOptionC = drawOptionC;
    window->border = border;
    const Alive alive(window);
    if (window->CreateContainerWindow(parent, rect)) {
        // Registered before the update, because the update may destroy the window. OnDestroy then
        // finds the handle and removes it; adding it afterwards would leave a dead handle in the
        // list.
        standaloneContainers.push_back(window->GetSafeHwnd());
        window->UpdateItems();
        return alive ? window : nullptr;
    }
    // A failed creation may already have deleted the object, and a second delete would corrupt the
    // heap.
    if (alive) delete window;
    return nullptr;
}

WCmnUI_UIStandaloneItemContainer::WCmnUI_UIStandaloneItemContainer(ICmnUI_FrameWrkMgr* frameworkManager,
                                                                   _ICmnUI_UIItemContainerData* data)
    : WCmnUI_UIItemContainerWnd(frameworkManager, data), WLegacyPanelHelper(this) {
    OwnContainerData();
    mixins.Add(static_cast<Glazier::WLegacyPanelHelper*>(this));
}

void WCmnUI_UIStandaloneItemContainer::UpdateAll() {
    // Iterates over a copy, since an update can create or destroy containers and so change the
    // list.
    for (const HWND window : std::vector(standaloneContainers)) {
        // A handle in the copy may have become stale meanwhile. The lookup then yields null, or
        // the cast does if the handle now belongs to a window of another class.
        auto* const container =
            dynamic_cast<WCmnUI_UIStandaloneItemContainer*>(CWnd::FromHandlePermanent(window));
        if (container && container->IsWindowVisible() && !container->HostsCommand()) container->UpdateItems();
    }
}

// An item whose global properties have an empty type counts as a command, and UpdateAll leaves its
// container out. Without an item the result is false, so UpdateAll does try such a container
// again.
bool WCmnUI_UIStandaloneItemContainer::HostsCommand() {
    _ICmnUI_UIItem* const item = GetHostedItem();
    return item && const_cast<WCmnUI_GlobalItemProperties&>(item->GetGlobalProperties()).GetType().IsEmpty();
}

// The document that Create writes names one item, so the first is the one hosted. Callers must
// expect null, because the container may have no item.
_ICmnUI_UIItem* WCmnUI_UIStandaloneItemContainer::GetHostedItem() {
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    return items.empty() ? nullptr : items.front();
}

bool WCmnUI_UIStandaloneItemContainer::CreateContainerWindow(CWnd* parent, const CRect& rect) {
    // Set before CreateEx, so that the color source is known when the first messages arrive.
    colors.SetType(Glazier::WControlColorsMixin::Source, parent);
    // Without an ID from the caller, the window takes the command ID of its item. An ID other than
    // 0 is kept.
    _ICmnUI_UIItem* item = controlId ? nullptr : GetHostedItem();
    if (item) controlId = item->GetCommandID();
    if (!CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), nullptr,
                  WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP, rect, parent, controlId))
        return false;
    // The value 1 merely marks the property as present, since a null handle could not be told from
    // a missing property.
    SetPropW(GetSafeHwnd(), optOutProperty, reinterpret_cast<HANDLE>(static_cast<intptr_t>(1)));
    // A dialog hands its font to the controls of its template. This window is created separately
    // and therefore asks for the font itself.
    if (parent) SendMessage(WM_SETFONT, static_cast<WPARAM>(parent->SendMessage(WM_GETFONT)), TRUE);
    return true;
}

const Glazier::IMetrics& WCmnUI_UIStandaloneItemContainer::GetMetrics() {
    return WCmnUI_UIItemContainerWnd::GetMetrics();
}

bool WCmnUI_UIStandaloneItemContainer::GetItemDrawInfo(int kind, CMNUI_ITEM_APPEARANCE& info) {
    // `drawOptionC` acts as a switch: any value but 0 adds ItemFace_KeepFocus.
    info.faceFlags = drawOptionC ? ItemFace_ImageOnly | ItemFace_KeepFocus : ItemFace_ImageOnly;
    info.textOrientation = Text_Horizontal;
    info.imageSizeClass = Image_Small;
    if (kind == CMNUI_ITEM_DROPDOWN || kind == CMNUI_ITEM_TIMED_FLYOUT) info.kind = Arrow_Corner;
    info.orientation = kind == CMNUI_ITEM_SEPARATOR ? Row_Vertical : Row_AsContainer;
    // The option is unsigned but compared as a signed number. So 1 gives a line of 3, while 0 and
    // 0xFFFFFFFF, which becomes -1, give none.
    info.line = static_cast<int>(drawOptionB) > 0 ? 3 : 0;
    info.windowAppearance = 2;
    return true;
}

// Layout

int WCmnUI_UIStandaloneItemContainer::GetInset() { return border ? GetMetrics().ScaleH(1) : 0; }

void WCmnUI_UIStandaloneItemContainer::Measure(LayoutProperties& properties) {
    _ICmnUI_UIItem* item = GetHostedItem();
    properties = item ? item->GetLayoutProperties(CMNUI_DOCK_NONE) : LayoutProperties();
    // Adds the inset for both sides: with an inset of 1, an item of 80 x 20 needs 82 x 22. Arrange
    // takes the same inset off again, so the two must stay in step.
    if (item) properties.Inflate({2 * GetInset(), 2 * GetInset()});
}

bool WCmnUI_UIStandaloneItemContainer::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    _ICmnUI_UIItem* item = GetHostedItem();
    // False tells the caller that nothing was arranged, either for lack of an item or of a mover.
    if (!item || !mover) return false;
    CRect place = item->GetLayoutProperties(CMNUI_DOCK_NONE).LayoutInRect(rect);
    place.DeflateRect(GetInset(), GetInset());
    item->LayoutInRect(place, *mover);
    item->ShowItem(item->IsItemVisible(), *mover);
    return true;
}

bool WCmnUI_UIStandaloneItemContainer::UpdateItems() {
    // An update may run a message loop, for instance because a property asks the user a question when it is
    // read.
    if (std::exchange(isUpdating, true)) return true;
    const Alive alive(this);
    const bool result = WCmnUI_UIItemContainerWnd::UpdateItems();
    // The object is gone, so not even `isUpdating` may be reset. While it exists, the flag makes a
    // nested call return true without doing any work.
    if (!alive) return false;
    isUpdating = false;
    CRect client;
    // Arranges after the update, because the update can change the item's size or visibility.
    GetClientRect(&client);
    Framework::WWindowMover mover;
    const bool isArranged = Arrange(client, &mover);
    // Otherwise the Tab key would stop at an item that is disabled or never takes the focus.
    _ICmnUI_UIItem* const item = GetHostedItem();
    const bool isTabStop = item && CanTakeFocus(*item);
    // ModifyStyle removes the first style and then adds the second, so passing WS_TABSTOP twice
    // leaves it set, and passing 0 clears it.
    ModifyStyle(WS_TABSTOP, isTabStop ? WS_TABSTOP : 0);
    return isArranged && result;
}

void WCmnUI_UIStandaloneItemContainer::OnScalingChanged() {
    // Drops the item's measurements without arranging it. The new ones take effect when the item
    // is measured again.
    if (_ICmnUI_UIItem* item = GetHostedItem()) item->InvalidateLayoutMetrics();
}

void WCmnUI_UIStandaloneItemContainer::PaintBackground(const Framework::DCXCDC& dc) {
    CWnd* parent = GetParent();
    // Asks the parent for its dialog background, so that the container blends in even if the
    // dialog uses a color of its own. The scheme color serves a window without a parent.
    const auto color = parent ? Framework::Theme::ARGB::FromColorRef(
                                    Glazier::WControlColorsMixin::GetWindowCtlColor(parent, WM_CTLCOLORDLG))
                              : Glazier::SchemeColorAt(Glazier::Color_Base);
    CRect client;
    GetClientRect(&client);
    Glazier::WGlazier painter(GetMetrics());
    painter.FillSolidRect(dc, client, color);
    // Drawn after the fill, which would otherwise cover it. Any `border` other than 0 gives the
    // same thin frame, and GetInset keeps the item off it.
    if (border) painter.FrameRectangle(dc, client, 1, Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
}

// Keyboard

bool WCmnUI_UIStandaloneItemContainer::IsNavigationKey(unsigned key) {
    if (key == VK_TAB) return true;
    // Arrow keys along the layout move between items. Those across it are left to the item: in a
    // horizontal layout, Up and Down are not navigation keys.
    return IsHorizontalLayout() ? key == VK_LEFT || key == VK_RIGHT : key == VK_UP || key == VK_DOWN;
}

bool WCmnUI_UIStandaloneItemContainer::HandleKeyMessage(MSG* message) {
    const Alive alive(this);
    if (message->message == WM_SYSKEYDOWN && HandleMnemonicKey(message)) {
        // The mnemonic may have destroyed the window, hence the check. If it has not, the focus
        // goes to the item's own window, if there is one.
        if (CWnd* const child = alive ? GetWindow(GW_CHILD) : nullptr) child->SetFocus();
        return true;
    }
    const auto key = static_cast<unsigned>(message->wParam);
    // Return has a test of its own, because its effect on the dialog depends on whether the item
    // itself uses it.
    const bool isForItem = key == VK_RETURN ? DoesItemUseReturn() : IsUsedByItem(key);
    if (message->message == WM_KEYDOWN && (isForItem || key == VK_RETURN || key == VK_ESCAPE)) {
        // With Return or Escape, the item writes or discards its input. Unless it uses the key itself, the
        // dialog handles the key next.
        const bool isUsed = WCmnUI_UIItemContainerWnd::HandleKeyMessage(message);
        // True ends the handling of the key. Return goes on to the dialog even if the base class
        // has acted on it, unless the item uses Return itself. Escape stops here once the base
        // class has used it. If the window was destroyed, true keeps the caller from going on with
        // it.
        return !alive || (isUsed && (isForItem || key == VK_ESCAPE));
    }
    // Other keys go to the focused item if it is enabled. The low word of lParam is the repeat
    // count and the high word holds the key flags: 0x001E0001 splits into 1 and 0x001E.
    return focusItem && focusItem->IsItemEnabled() &&
           focusItem->OnItemKeyDown(key, LOWORD(message->lParam), HIWORD(message->lParam));
}

BOOL WCmnUI_UIStandaloneItemContainer::PreTranslateMessage(MSG* message) {
    // Keys pressed with Alt go straight to HandleKeyMessage, which tries mnemonics first, and
    // bypass the translation in the base class.
    if (message->message == WM_SYSKEYDOWN) return HandleKeyMessage(message);
    return WCmnUI_UIItemContainerWnd::PreTranslateMessage(message);
}

// Messages

LRESULT WCmnUI_UIStandaloneItemContainer::OnPressMnemonic(WPARAM, LPARAM message) {
    // `message` carries a pointer to an MSG, which the sender must keep valid until this call
    // returns.
    return HandleMnemonicKey(reinterpret_cast<MSG*>(message));
}

LRESULT WCmnUI_UIStandaloneItemContainer::OnDiscardInput(WPARAM, LPARAM) {
    // A weak reference, because dropping the pending input may delete the item. Cancel is then
    // left out.
    const auto item = TmsUtils::GetWeak(GetHostedItem());
    if (auto* const control = dynamic_cast<IPendingChanges*>(item.Lock())) control->DropPending();
    if (item) item.Lock()->Cancel();
    return 1;
}

void WCmnUI_UIStandaloneItemContainer::OnSetFocus(CWnd* former) {
    // Tells the item how the focus arrived, judged by the keys held down now: Shift+Tab means
    // backwards, Tab alone forwards, and anything else, such as a click, native focus.
    SetFocusItem(nullptr, !IsDown(VK_TAB)    ? NavigateBy_NativeFocus
                          : IsDown(VK_SHIFT) ? NavigateBy_Previous
                                             : NavigateBy_Next);
    WCmnUI_UIItemContainerWnd::OnSetFocus(former);
}

void WCmnUI_UIStandaloneItemContainer::OnKillFocus(CWnd* next) {
    // The item has just got the focus from this window if `next` is inside.
    if (!next || !IsChild(next)) KillItemFocus();
    WCmnUI_UIItemContainerWnd::OnKillFocus(next);
}

void WCmnUI_UIStandaloneItemContainer::OnWindowPosChanged(WINDOWPOS* position) {
    WCmnUI_UIItemContainerWnd::OnWindowPosChanged(position);
    // Acts only if the size has changed, since `cx` and `cy` need not be valid with SWP_NOSIZE.
    // With an inset of 1, a window of 200 x 24 gives its child 198 x 22 at (1, 1).
    CWnd* child = position->flags & SWP_NOSIZE ? nullptr : GetWindow(GW_CHILD);
    const int inset = GetInset();
    if (child)
        child->SetWindowPos(nullptr, inset, inset, position->cx - 2 * inset, position->cy - 2 * inset,
                            SWP_NOZORDER | SWP_NOREDRAW | SWP_NOACTIVATE);
}

void WCmnUI_UIStandaloneItemContainer::OnDestroy() {
    WCmnUI_UIItemContainerWnd::OnDestroy();
    // The handle is still valid during WM_DESTROY. This is the last good moment to take it off the
    // list and to remove the property, which Windows expects before a window is gone.
    std::erase(standaloneContainers, GetSafeHwnd());
    RemovePropW(GetSafeHwnd(), optOutProperty);
}

const AFX_MSGMAP* WCmnUI_UIStandaloneItemContainer::GetMessageMap() const {
    using Self = WCmnUI_UIStandaloneItemContainer;
    // Messages without an entry here go on to the map of the base class. The handlers that replace
    // one of its entries call the base method themselves.
    static const AFX_MSGMAP map(WCmnUI_UIItemContainerWnd::GetMessageMap(),
                                {
                                    On<WM_SETFOCUS, &Self::OnSetFocus>(),
                                    On<WM_PRESSMNEMONIC, &Self::OnPressMnemonic>(),
                                    On<WM_DISCARDINPUT, &Self::OnDiscardInput>(),
                                    On<WM_KILLFOCUS, &Self::OnKillFocus>(),
                                    On<WM_WINDOWPOSCHANGED, &Self::OnWindowPosChanged>(),
                                    On<WM_DESTROY, &Self::OnDestroy>(),
                                });
    return &map;
}
