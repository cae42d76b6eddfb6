/*
 * Shows the entries of a bound list in a native list view and keeps rows, selection, check marks
 * and view mode in step with the data source. Changed items lead to RebuildRows, at once or,
 * during UpdateFromBindings, at its end. Changes by the user arrive as notifications that merely
 * mark them as pending; the outermost MessageScope then has FlushChanges write them. A selection
 * from the source goes the opposite way, through ApplySelection. Bindings and events can end the
 * life of the control, so methods that trigger them create an Alive first and test it before they
 * use members again.
 */
#include "controls/ListBox.h"

#include <algorithm>

#include "buttons/IFlyoutConductor.h"
#include "frames/Popup.h"
#include "items/AttributeNames.h"
#include "items/OwnActions.h"
#include "items/UIItemContainer.h"
#include "platform/glazier/services.h"
#include "platform/utils/keyboard.h"
#include "platform/xml/copies.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WListBox>> listBox_factoryfactory(L"listBox");
const ElementRegistration<ElementFactory<WListBox>> listBoxOrcontentListBox_factoryfactory(
    L"listBoxOrcontentListBox");

constexpr UINT firstListMessage = 0x1000, lastListMessage = 0x10FF;
constexpr Glazier::Font ownerDrawnFont = 9;

}  // namespace

// Two positions matter: OnViewModeChanged falls back to the first entry, and the constructor
// starts with the entry at index 3, "report". A new entry therefore belongs after these, or the
// constructor's index must be changed with it.
const WListBox::ViewMode WListBox::viewModes[] = {
    {.name = L"", .view = LVS_ICON},  // for all names that are not in this table
    {.name = L"icon", .view = LVS_ICON},
    {.name = L"iconOwnerDraw", .view = LVS_ICON, .isOwnerDrawn = true},
    {.name = L"report"},
    {.name = L"droplist", .isDropList = true},
    {.name = L"droplistOwnerDraw", .isDropList = true, .isOwnerDrawn = true},
    {.name = L"ownerDraw", .isOwnerDrawn = true},
    {.name = L"linklist", .isLinkList = true},
    {.name = L"static", .isStatic = true, .hasNoScrollBars = true},
    {.name = L"staticScrollable", .isStatic = true},
    {.name = L"customDraw", .view = LVS_LIST, .isDropList = true, .hasCustomCells = true},
};
static const OwnActions listBox_ownActions{L"@isEditing"};
const AttributeNames WListBox::ofViewMode(L"viewMode", viewModes, &ViewMode::name);

WListBox::WListBox(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      headerItems(MakeDelegate<&WListBox::OnHeaderItemsChanged>(this)),
      editors(MakeDelegate<&WListBox::OnEditorsChanged>(this)),
      checkedItems(MakeDelegate<&WListBox::OnCheckedItemsChanged>(this)),
      groupState(MakeDelegate<&WListBox::OnGroupStateChanged>(this)),
      minHeight(MakeDelegate<&WListBox::OnSizeChanged>(this)),
      maxHeight(MakeDelegate<&WListBox::OnSizeChanged>(this)),
      autoHeight(MakeDelegate<&WListBox::OnSizeChanged>(this)),
      iconSize(MakeDelegate<&WListBox::OnIconSizeChanged>(this)),
      isEditing(MakeDelegate<&WListBox::OnIsEditingChanged>(this)),
      viewMode(MakeDelegate<&WListBox::OnViewModeChanged>(this)),
      cueText(MakeDelegate<&WListBox::OnCueTextChanged>(this)),
      itemSpacing(MakeDelegate<&WListBox::OnItemSpacingChanged>(this)),
      customSize(MakeDelegate<&WListBox::OnCustomSizeChanged>(this)),
      mode(&viewModes[3]),
      hotTimer(MakeDelegate<&WListBox::OnHotTimer>(this)),
      focusTimer(MakeDelegate<&WListBox::OnFocusSettled>(this)),
      editWait(MakeDelegate<&WListBox::OpenPendingEditor>(this)) {
    mixins.Add(&groupThings);
    // Usage tracking reports only selections that Activate writes. So tracking is enabled here, but is
    // suspended except when Activate writes.
    IBindingTracker& tracker = currentSelection.Tracker();
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"listBox");
    tracker.Suspend(true);
    mouseWheelRotation.DisableOnlyWriteNewValues();  // equal rotations must be written each time
}

WListBox::~WListBox() {
    EndLifetime();
    watchedImages.Watch({});
    // The navigable list must be deleted while `mixins` still exists: its destructor removes the parts of the
    // rows from `mixins`.
    navigableList.reset();
    // The window is destroyed in this body because the overrides of this class still receive its
    // last messages here. In the destructor of a base class, virtual calls would no longer reach
    // them. As navigableList is already null, handlers such as OnKillFocus skip it.
    DestroyWindow();
}

BindingMap WListBox::GetBindingMap() {
    using Self = WListBox;
    static const BindingMapDestructor map{
        Prop(L"headerItems", &Self::headerItems),
        Prop(L"editors", &Self::editors),
        Prop(L"hotTrackItem", &Self::hotTrackItem),
        Prop(L"hotTrackInterval", &Self::hotTrackInterval, 250),
        Prop(L"multipleSelect", &Self::multipleSelect),
        Prop(L"headersVisible", &Self::headersVisible, 1),
        Prop(L"minHeight", &Self::minHeight, 150),
        Prop(L"maxHeight", &Self::maxHeight, -1),
        Prop(L"autoHeight", &Self::autoHeight),
        Prop(L"iconSize", &Self::iconSize),
        Prop(L"viewMode", &Self::viewMode, L"report"),
        Prop(L"noFocusSelection", &Self::noFocusSelection),
        Prop(L"siblingNavigation", &Self::siblingNavigation),
        Prop(L"cueText", &Self::cueText),
        Prop(L"itemSpacing", &Self::itemSpacing, CSize(-1, -1)),
        Prop(L"customSize", &Self::customSize, CSize(-1, -1)),
        Prop(L"isEditing", &Self::isEditing),
        Prop(L"subItem", &Self::subItem, -1),
        Prop(L"showCheckBoxes", &Self::showCheckBoxes),
        Prop(L"checkedItems", &Self::checkedItems),
        Prop(L"collapsibleGroups", &Self::collapsibleGroups),
        Prop(L"useExcessWidth", &Self::useExcessWidth),
        Prop(L"mouseWheelRotation", &Self::mouseWheelRotation),
        Prop(L"columnSelection", &Self::columnSelection),
        Prop(L"sortAscending", &Self::sortAscending, 1),
        Prop(L"groupState", &Self::groupState),
        Prop(L"hideLabels", &Self::hideLabels),
        Prop(L"hideItemBackground", &Self::hideItemBackground),
        Prop(L"contextMenu", &Self::contextMenu),
        Prop(L"sorted", &Self::sorted),
        Prop(L"fitCaptionMaxWidth", &Self::fitCaptionMaxWidth, -1),
        Prop(L"gridSize", &Self::gridSize, CSize(-1, -1)),
        Prop(L"itemsTopLeftPadding", &Self::itemsTopLeftPadding),
        Prop(L"useHotSelectedItem", &Self::useHotSelectedItem, 1),
        Prop(L"oneClick", &Self::oneClick),
        Event<void()>(L"onBeginDrag", &Self::onBeginDrag),
        Prop(L"onDragEnter", &Self::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &Self::onDragLeave),
        Prop(L"onDragOver", &Self::onDragOver),
        Prop(L"onDrop", &Self::onDrop),
        Event<void()>(L"onItemActivate", &Self::onItemActivate),
        Event<void(WXmlNode)>(L"onItemFlyout", &Self::onItemFlyout),
        Event<void()>(L"onAddItem", &Self::onAddItem),
        Event<void()>(L"onDeleteItem", &Self::onDeleteItem),
        Event<void()>(L"onCopyItem", &Self::onCopyItem),
        Event<void()>(L"onItemClick", &Self::onItemClick),
    };
    return map;
}

// The control as an item of its container

int WListBox::CreateItem(CWnd* parent) {
    OnItemCreated();
    // These bindings are brought up to date before the window exists, because its styles depend on
    // some of them: multipleSelect decides about LVS_SINGLESEL and showCheckBoxes about
    // LVS_EX_CHECKBOXES. Bindings whose handlers need a window, such as items and viewMode, follow
    // after Create.
    for (auto* const size : {&customSize, &gridSize, &itemsTopLeftPadding}) size->InitValue();
    for (auto* const number : {&fitCaptionMaxWidth, &iconSize, &oneClick}) number->InitValue();
    for (auto* const number : {&multipleSelect, &headersVisible, &showCheckBoxes}) number->Update(false);
    ImageListBinding().Update(true);
    for (auto* const number :
         {&minHeight, &maxHeight, &subItem, &collapsibleGroups, &useExcessWidth, &hideLabels,
          &hideItemBackground, &hotTrackInterval, &sorted, &useHotSelectedItem})
        number->Update(false);

    // The list starts as a report without scroll bars. OnViewModeChanged later removes
    // LVS_NOSCROLL and sets the view of the mode. LVS_OWNERDATA cannot be switched on an existing
    // list, so UsesVirtualRows must already give its final answer here. LVS_SHAREIMAGELISTS keeps
    // the native list from destroying the image lists together with itself.
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SHOWSELALWAYS |
                        LVS_SHAREIMAGELISTS | LVS_AUTOARRANGE | LVS_NOSCROLL | LVS_NOCOLUMNHEADER |
                        (UsesVirtualRows() ? LVS_OWNERDATA : 0) | (multipleSelect ? 0 : LVS_SINGLESEL);
    if (!Create(style, CRect(), parent, GetCommandID())) return 0;
    ModifyStyleEx(0, WS_EX_CLIENTEDGE);
    SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_TWOCLICKACTIVATE | LVS_EX_INFOTIP |
                     (showCheckBoxes ? LVS_EX_CHECKBOXES : 0));
    window = this;
    UICUR_GetCursorPos(lastScreenPoint);
    AskList(LVM_SETHOTCURSOR, 0, reinterpret_cast<LPARAM>(LoadCursorW(nullptr, IDC_ARROW)));
    const int result = WCmnUI_UIItem_Wnd::CreateItem(parent);

    // The order counts: RebuildRows reads autoHeight, and check marks need rows to which they can
    // be applied.
    autoHeight.Update(false);
    items.Update(true);
    checkedItems.Update(true);
    const CRect place = GetLayoutRect();
    SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE);
    RestartHotTimer();
    // OnViewModeChanged returns early while there is no window, so the mode can take effect from
    // here on, not before.
    viewMode.Update(true);
    dropTarget.SetOwner(this);
    dropTarget.Register(this);
    header = std::make_unique<WHeaderCtrl>();
    header->SubclassWindow(reinterpret_cast<HWND>(AskList(LVM_GETHEADER)));
    SetGroupMetrics();
    return result;
}

// The timers stop first, so that none of them fires while the parts they work with are being
// removed. An edit in progress is ended before the navigable rows are cleared, and the drop target
// is revoked before the base class does its part.
void WListBox::DestroyItem() {
    hotTimer.Stop();
    focusTimer.Stop();
    editWait.Stop();
    if (!editorName.IsEmpty()) OnEndEdit(0, 0);
    if (navigableList) navigableList->Clear();
    dropTarget.Revoke();
    WCmnUI_UIItem_Wnd::DestroyItem();
}

int WListBox::OnItemSetFocus() {
    // If no row is selected, the first row is told about the focus, so that the keyboard has a
    // place to start. An empty list has no such entry and skips this.
    if (navigableList && HasWindow() && NextRow(-1, LVNI_SELECTED) < 0)
        if (auto* const first = EntryOf(0)) first->OnItemSetFocus();
    return WCmnUI_UIItem_Wnd::OnItemSetFocus();
}

// Offers the key to the first selected row of a navigable list. The result 0 means that the key
// was not used; it is also the answer if no entry belongs to a selected row, and for keys other
// than Return, Escape, Left and Right.
int WListBox::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    const int row = navigableList && HasWindow() ? NextRow(-1, LVNI_SELECTED) : -1;
    WNavigableListEntryBase* const entry = EntryOf(row);
    if (!entry) return 0;
    switch (key) {
        case VK_RETURN:
        case VK_ESCAPE:
            return entry->OnItemKeyDown(key, repeat, flags);
        case VK_LEFT:
        case VK_RIGHT:
            // In a flyout, a key that the row does not use is passed to the bar that opened the flyout.
            return entry->OnItemKeyDown(key, repeat, flags) ||
                   navigableList->GetConductor().PostToFlyout(&navigableList->GetContainer(), key,
                                                              MAKELPARAM(repeat, flags));
        default:
            return 0;
    }
}

// While isUpdating is true, OnItemsChanged merely sets needsRebuild. If the base class updates
// several bindings that affect the rows, the rows are thus rebuilt once, when the new values are
// complete. In a nested call wasUpdating is true, so the rebuild is left to the outer call.
void WListBox::UpdateFromBindings(bool force) {
    const Alive alive(this);
    const bool wasUpdating = std::exchange(isUpdating, true);
    ClassicControl::UpdateFromBindings(force);
    if (!alive) return;
    isUpdating = wasUpdating;
    if (!isUpdating && std::exchange(needsRebuild, false)) RebuildRows();
}

// Messages

// Exists while a message is handled. If the user has changed the selection or check marks, the destructor
// writes them to the data source after the outermost message. But it does not write the selection of a drop
// list, because merely pointing at a row of a drop list selects this row.
class WListBox::MessageScope {
public:
    explicit MessageScope(WListBox& list) : list(list), alive(&list) { ++list.messageDepth; }
    // The depth counts messages within messages. If a mouse message makes the list send itself
    // LVM_SETITEMSTATE, the depth goes 1, 2, 1, 0, and FlushChanges runs at the 0. The test of
    // alive must come first, because messageDepth is gone if the list was deleted while it handled
    // the message.
    ~MessageScope() {
        if (alive && --list.messageDepth == 0) list.FlushChanges();
    }

private:
    WListBox& list;
    Alive alive;
};

LRESULT WListBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const MessageScope scope(*this);
    // The messages of the native list bypass the mixins and go directly to CListCtrl. Other
    // messages are offered to the mixins, which get the native handling as a function that they
    // can call. The scope above covers both ways.
    if (message >= firstListMessage && message <= lastListMessage)
        return CListCtrl::WindowProc(message, wParam, lParam);
    return mixins.WindowProc(message, wParam, lParam,
                             [&] { return CListCtrl::WindowProc(message, wParam, lParam); });
}

const AFX_MSGMAP* WListBox::GetMessageMap() const {
    using Self = WListBox;
    // The map is built at the first call and then shared by all instances. The OnReflected entries
    // are for notifications that the native list sends to its parent and that are handed back to
    // the control.
    static const AFX_MSGMAP map(CListCtrl::GetMessageMap(),
                                {
                                    On<WM_PAINT, &Self::OnPaint>(),
                                    On<WM_ERASEBKGND, &Self::OnEraseBkgnd>(),
                                    On<WM_SIZE, &Self::OnSize>(),
                                    On<WM_SETFOCUS, &Self::OnSetFocus>(),
                                    On<WM_KILLFOCUS, &Self::OnKillFocus>(),
                                    On<WM_NCCALCSIZE, &Self::OnNcCalcSize>(),
                                    On<WM_WINDOWPOSCHANGING, &Self::OnWindowPosChanging>(),
                                    On<WM_WINDOWPOSCHANGED, &Self::OnWindowPosChanged>(),
                                    On<LVM_HITTEST, &Self::OnHitTest>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_MOUSELEAVE, &Self::OnMouseLeave>(),
                                    On<WM_SETCURSOR, &Self::OnSetCursor>(),
                                    On<WM_MOUSEWHEEL, &Self::OnMouseWheel>(),
                                    On<WM_CONTEXTMENU, &Self::OnContextMenu>(),
                                    On<WM_KEYDOWN, &Self::OnKeyDown>(),
                                    On<WM_CHAR, &Self::OnChar>(),
                                    On<BeginEdit, &Self::OnBeginEdit>(),
                                    On<EndEdit, &Self::OnEndEdit>(),
                                    On<EditSelectedRow, &Self::OnEditSelectedRow>(),
                                    OnCommandId<CopyCommand, &Self::OnCopyCommand>(),
                                    OnCommandId<EditCommand, &Self::OnEditCommand>(),
                                    OnCommandId<DeleteCommand, &Self::OnDeleteCommand>(),
                                    OnCommandId<AddCommand, &Self::OnAddCommand>(),
                                    OnReflected<WM_NOTIFY, LVN_GETDISPINFOW, &Self::OnGetDispInfo>(),
                                    OnReflected<WM_NOTIFY, LVN_ODCACHEHINT, &Self::OnCacheHint>(),
                                    OnReflected<WM_NOTIFY, LVN_ODFINDITEMW, &Self::OnFindItem>(),
                                    OnReflected<WM_NOTIFY, LVN_ITEMCHANGED, &Self::OnItemChanged>(),
                                    OnReflected<WM_NOTIFY, NM_CLICK, &Self::OnClick>(),
                                    OnReflected<WM_NOTIFY, NM_DBLCLK, &Self::OnDoubleClick>(),
                                    OnReflected<WM_NOTIFY, LVN_COLUMNCLICK, &Self::OnColumnClick>(),
                                    OnReflected<WM_NOTIFY, LVN_GROUPSTATECHANGED, &Self::OnGroupChanged>(),
                                    OnReflected<WM_NOTIFY, LVN_HOTTRACK, &Self::OnHotTrack>(),
                                    OnReflected<WM_NOTIFY, LVN_ENDSCROLL, &Self::OnEndScroll>(),
                                    OnReflected<WM_NOTIFY, LVN_KEYDOWN, &Self::OnListKeyDown>(),
                                    OnReflected<WM_NOTIFY, LVN_BEGINDRAG, &Self::OnBeginDrag>(),
                                });
    return &map;
}

void WListBox::OnSize(UINT type, int width, int height) {
    areGroupThingsStale = true;
    CListCtrl::OnSize(type, width, height);
}

void WListBox::OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes) {
    // The native list adds scroll bar styles again when its content overflows, so they are removed
    // at each calculation of the frame. This must come before the base call, which reserves room
    // for the scroll bars whose styles are set.
    if (mode->hasCustomCells) ModifyStyle(WS_VSCROLL, 0);
    if (mode->hasNoScrollBars) ModifyStyle(WS_VSCROLL | WS_HSCROLL, 0);
    if (mode->hasNoScrollBars) return;  // the client area is the whole window
    CListCtrl::OnNcCalcSize(calculates, sizes);
}

void WListBox::OnSetFocus(CWnd* former) {
    isHotLookSuppressed = true;
    // The row is repainted before the next statement forgets its index. Otherwise an owner-drawn
    // row would keep its hot look until something else repaints it.
    if (mode->isOwnerDrawn) RepaintRow(lastPaintedHotRow);
    lastWrittenHotRow = lastPaintedHotRow = -1;
    RestartHotTimer();
    const Alive alive(this);
    CListCtrl::OnSetFocus(former);
    if (!alive) return;
    Invalidate(FALSE);  // selected rows look different with the focus
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
}

void WListBox::OnKillFocus(CWnd* next) {
    hotTimer.Stop();
    const Alive alive(this);
    if (navigableList) {
        // Looks for the popup that contains the window receiving the focus. If a row of this very
        // list owns that popup, the focus has merely moved into the list's own flyout, and the
        // rows are not told of a loss. If next is null, the loop ends at once and they are told.
        CWnd* frame = next;
        while (frame && !dynamic_cast<IPopup*>(frame)) frame = frame->GetParent();
        auto* const popup = dynamic_cast<IPopup*>(frame);
        auto* const opener = popup ? dynamic_cast<WNavigableListEntryBase*>(popup->LockOwner()) : nullptr;
        if (!opener || opener->GetNavigableUIItem() != this) navigableList->OnListKillFocus();
    }
    if (!alive) return;
    CListCtrl::OnKillFocus(next);
    if (alive) Invalidate(FALSE);
}

// The view mode

void WListBox::OnViewModeChanged() {
    if (!HasWindow()) return;
    // Must be read before the styles change, because a new view arranges the rows differently and
    // the selected one may move out of sight.
    const bool wasSelectionVisible = GetSelectionPlace().isVisible;
    const auto found = std::ranges::find_if(
        viewModes, [&](const ViewMode& each) { return viewMode.GetValue() == each.name; });
    const ViewMode* const former = std::exchange(mode, found == std::end(viewModes) ? &viewModes[0] : found);

    // A drop list without custom cells stops showing its selection when it has no focus. So
    // "droplist" loses LVS_SHOWSELALWAYS, while "report" and "customDraw" have it. The other bits
    // from GetStyle are kept on purpose: ModifyStyle below removes every bit and then adds this
    // value, so a bit missing here would be lost.
    const DWORD style = (GetStyle() & ~(LVS_NOSCROLL | LVS_TYPEMASK | LVS_SHOWSELALWAYS)) | mode->view |
                        (mode->isDropList && !mode->hasCustomCells ? 0 : LVS_SHOWSELALWAYS);
    DWORD listStyle = (GetExtendedStyle() & ~(LVS_EX_BORDERSELECT | LVS_EX_HIDELABELS)) |
                      LVS_EX_TWOCLICKACTIVATE | (hideLabels ? LVS_EX_HIDELABELS : 0);
    if (mode->isStatic) listStyle &= ~LVS_EX_TWOCLICKACTIVATE;
    if (mode->hasCustomCells) listStyle |= LVS_EX_HIDELABELS | LVS_EX_INFOTIP;

    const Glazier::Font font = mode->isOwnerDrawn ? ownerDrawnFont : GetItemFont();
    SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(GetLayoutMetrics().FontHandle(font)), TRUE);
    ModifyStyle(~0u, style, SWP_FRAMECHANGED);
    ModifyStyleEx(WS_EX_CLIENTEDGE, 0, SWP_FRAMECHANGED);
    SetExtendedStyle(listStyle);
    lastColumnLayout = {-1, -1};
    UpdateColumnWidths();
    extraWidth = 0;
    if (mode->view == LVS_ICON || mode->hasCustomCells) itemSpacing.Update(true);
    OnIconSizeChanged();
    // Custom cells have no groups, so the groups are removed or made again.
    if (mode->hasCustomCells != former->hasCustomCells) OnItemsChanged();
    if (wasSelectionVisible) EnsureVisible(FirstSelectedRow(), FALSE);
    Invalidate();
}

// Rows

void WListBox::OnItemsChanged() {
    // Nothing is lost by returning: CreateItem updates the items again once there is a window.
    if (!HasWindow()) return;
    if (isUpdating)
        needsRebuild = true;
    else
        RebuildRows();
}

// Keeps the scroll position, but scrolls the first selected row into view in two cases: it was visible
// before, or another row is now the first selected one.
void WListBox::RebuildRows() {
    const Alive alive(this);
    // While isRebuilding is true, OnItemChanged ignores notifications and FlushChanges writes
    // nothing, so rows that vanish or lose their marks are not mistaken for a choice by the user.
    // If a rebuild starts within another one, the inner one returns before SetRedraw(TRUE) and
    // leaves drawing and column widths to the outer one.
    const bool wasRebuilding = std::exchange(isRebuilding, true);
    const CPoint place(GetScrollPos(SB_HORZ), GetScrollPos(SB_VERT));
    // Keeps the selected rows if the data source does not know them. Otherwise `currentSelection` selects its
    // rows again below.
    const bool keepsSelection =
        selectionChange.IsPending() || currentSelection.GetBindType() == Framework::OneTime;
    std::vector<int> chosen = keepsSelection ? GetSelectedRows() : std::vector<int>();
    const bool showsSelection = GetSelectionPlace().isVisible;
    SetRedraw(FALSE);
    FillRows(chosen);
    if (!alive) return;
    // Read now because ApplySelection below can move the focus. SelectRows needs the row that had
    // it right after the filling.
    const int focused = NextRow(-1, LVNI_FOCUSED);
    const CSize shift = place - CPoint(GetScrollPos(SB_HORZ), GetScrollPos(SB_VERT));
    if (isPainted && shift != CSize()) AskList(LVM_SCROLL, static_cast<WPARAM>(shift.cx), shift.cy);
    // ApplySelection sets this flag. If the update of currentSelection already leads to it, the
    // selection is not applied twice. If the update changes nothing, ApplySelection is called
    // explicitly, because the rows have been filled anew and must get their selection again.
    isSelectionApplied = false;
    DropRemovedSelection();
    if (alive) currentSelection.Update(false);
    if (alive && !isSelectionApplied) ApplySelection();
    // This must follow ApplySelection, which deselects all rows first. The other way round, the
    // value of the source would replace a choice that the user has made but that is not written
    // yet.
    if (alive && !chosen.empty()) SelectRows(chosen, focused);
    if (alive) checkedItems.Update(false);
    if (alive) OnCheckedItemsChanged();
    if (alive) hotTrackItem.Update(false);
    if (alive) RecordSelectedRowKeys();
    if (!alive) return;
    if (const int row = showsSelection ? FirstSelectedRow() : -1; row >= 0) EnsureVisible(row, FALSE);
    if (autoHeight) InvalidateParentLayout();
    isRebuilding = wasRebuilding;
    if (isRebuilding) return;
    SetRedraw(TRUE);
    const std::vector<int> formerWidths = std::exchange(contentWidths, MeasureGrowingColumns());
    if (contentWidths != formerWidths) lastColumnLayout = {-1, -1};
    UpdateColumnWidths();
    Invalidate();
    if (!editorName.IsEmpty()) FollowEditedRow();
}

void WListBox::FillRows(std::vector<int>& chosen) {
    // The marks and the former rows must be taken before anything is cleared. They are the basis
    // on which UpdateMarks and FindAgain translate old row indexes into new ones at the end of
    // this method.
    TmsControls::RowMarks marks = GetMarks();
    const FormerRows former = TakeFormerRows();
    areGroupThingsStale = true;
    lastWrittenHotRow = lastPaintedHotRow = lastToolTipRow = -1;
    if (fitCaptionMaxWidth >= 0) FitCellSize();
    shownEntries.clear();
    if (navigableList) ResetNavigableEntries();
    {
        // The lock covers the clearing alone. It is released before the native list is called
        // again, so a callback from the list cannot find it still held by this method.
        const std::scoped_lock lock(imageLock);
        imageRows.clear();
    }
    groups.clear();
    AskList(LVM_REMOVEALLGROUPS);
    if (UsesVirtualRows()) {
        AskList(LVM_ENABLEGROUPVIEW, FALSE);
        constexpr Row largest = 100'000'000;  // takes 200 MB: the native list needs 2 bytes per row
        // A source with 150 million entries shows the first 100 million. The limit also keeps the
        // value within the range of int for the cast. LVSICF_NOINVALIDATEALL avoids a repaint at
        // this point; RebuildRows invalidates the window when the rows are complete.
        SetItemCountEx(static_cast<int>(std::min(WListDataControl::GetItemCount(), largest)),
                       LVSICF_NOINVALIDATEALL);
    } else {
        FillItemRows();
    }
    UpdateMarks(marks, former);
    AskList(LVM_SETMARKS, 0, reinterpret_cast<LPARAM>(&marks));
    // A cell whose editor is about to open is known by its row index, so the index has to follow
    // the row. The same holds for the chosen rows: if row 2 is chosen and row 0 is removed, 2
    // becomes 1. A chosen row that no longer exists becomes -1 and is erased below.
    if (editWait.IsRunning()) pendingCell.row = FindAgain(former, pendingCell.row);
    for (int& row : chosen) row = FindAgain(former, row);
    std::erase(chosen, -1);
}

void WListBox::FillItemRows() {
    AskList(LVM_DELETEALLITEMS);
    // The native rows are already deleted, so an invalid list of items leaves the control empty
    // instead of showing outdated rows.
    if (!items->IsValid()) return;
    // Until the header exists, the columns are unknown, so "@*" accepts any attribute. Otherwise rows without
    // a "text" would be logged as empty.
    ReadRows(header ? columnAttributes : std::vector<Str>{L"@*"});
    const int count = static_cast<int>(rows.Count());
    // For a list that stores its rows, this message just reserves memory. The rows themselves are
    // inserted by the loop below.
    AskList(LVM_SETITEMCOUNT, rows.Count());
    LVITEMW row;
    row.mask = LVIF_TEXT | LVIF_NORECOMPUTE;
    // With this value the list stores no text but asks for it with LVN_GETDISPINFOW whenever it
    // needs it. OnGetDispInfo then reads it from the row's node through GetCellText.
    row.pszText = LPSTR_TEXTCALLBACKW;
    for (row.iItem = 0; row.iItem < count; ++row.iItem)
        AskList(LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&row));
    MakeGroups();
    if (sorted && groups.empty()) SortRows();
}

WListBox::Str WListBox::GetCellText(int row, int column) {
    // Virtual rows have no node from which a text could be read. A column outside columnAttributes
    // also gets an empty text, for example column 0 while no columns are known.
    if (UsesVirtualRows() || column < 0 || static_cast<size_t>(column) >= columnAttributes.size()) return {};
    const WXmlNode node = NodeOf(row);
    const Str& attribute = columnAttributes[static_cast<size_t>(column)];
    if (attribute == L"@text") return GetItemNodeText(node);
    return attribute.IsEmpty() ? Str() : node.Attribute(attribute.c_str()).GetString();
}

LRESULT WListBox::OnGetDispInfo(NMLVDISPINFOW* request) {
    LVITEMW& item = request->item;
    const bool asksForText = item.mask & LVIF_TEXT;
    // On return, mask tells the list which fields have been filled in. Clearing it first leaves
    // requests for anything but text unanswered, and the text bit is set again when there is a
    // text to deliver.
    item.mask = 0;
    if (!asksForText || !item.pszText || item.cchTextMax <= 0) return 0;
    const Str text = GetCellText(item.iItem, item.iSubItem);
    // One character is reserved for the terminating zero, which copy does not write. With
    // cchTextMax 5, the text "Tracks" becomes "Trac", length is 4, and the zero goes to index 4.
    const size_t length = text.AsView().copy(item.pszText, static_cast<size_t>(item.cchTextMax) - 1);
    item.pszText[length] = 0;
    item.mask = LVIF_TEXT;
    return 0;
}

LRESULT WListBox::OnCacheHint(NMLVCACHEHINT* hint) {
    if (HasCompositeRows()) return 0;
    const Alive alive(this);
    // Both ends of the range are included. The images are requested for their side effect, before
    // the rows are drawn, and the result is not used. As a request may end the life of the
    // control, alive is tested before each row.
    for (int row = hint->iFrom; alive && row <= hint->iTo; ++row) GetRowImage(row);
    return 0;
}

// Finds the next virtual row that begins with the typed text. After the last row, the search continues in the
// next sibling list or, if there is none, at the first row.
LRESULT WListBox::OnFindItem(NMLVFINDITEMW* search) {
    const UINT flags = search->lvfi.flags;
    // Any other kind of search gets -1, which tells the native list that no row was found.
    if (!(flags & LVFI_STRING) || !(flags & LVFI_SUBSTRING) || flags & LVFI_PARTIAL || !search->lvfi.psz)
        return -1;
    const Str text = search->lvfi.psz;
    const Row start = static_cast<Row>(std::max(search->iStart, 0));
    // A hit at or beyond RowCount() counts as no hit. The source can have more entries than the
    // list shows, because FillRows limits their number.
    const auto find = [&](Row first, Row last) {
        Row row = kNoRow;
        return SearchToIndex(text, row, first, last) && row < static_cast<Row>(RowCount())
                   ? static_cast<LRESULT>(row)
                   : -1;
    };
    if (const LRESULT row = find(start, kNoRow); row >= 0) return row;
    if (WListBox* const sibling = NextSibling(true)) {
        TypeInto(*sibling, text.c_str());
        return -1;
    }
    // With start 40, the first search went from row 40 to the end, and this one goes from row 0 up
    // to the start. With start 0 the first search has already covered the whole list, so it is not
    // repeated.
    return (flags & LVFI_WRAP) && start > 0 ? find(0, start) : -1;
}

// Selection

LRESULT WListBox::OnItemChanged(NMLISTVIEW* change) {
    if (HasCompositeRows()) return 1;  // composite rows report their events themselves
    areGroupThingsStale = true;
    // Leaves the bits that differ. From LVIS_FOCUSED (1) to LVIS_FOCUSED | LVIS_SELECTED (3) the
    // result is 2, so the selection has changed but not the focus. The branches below just set
    // marks and a timer, because the native list is still in the middle of its work; FlushChanges
    // does the writing later.
    const UINT changed = change->uOldState ^ change->uNewState;
    if (isRebuilding || !changed) return 1;
    needsRowKeys = true;
    if (changed & LVIS_SELECTED) {
        needsHotRow = true;
        isSelectedByHover = false;
        selectionChange.OnChanged();
    }
    if ((changed & LVIS_FOCUSED) && !mode->isDropList) {
        if (!oneClick) {
            isFocusNew = true;
            focusTimer.Start(GetDoubleClickTime());
        }
        if (mode->isOwnerDrawn) selectionChange.OnChanged();
    }
    // The native list keeps a check mark as the number of a state image. Checking a box changes
    // these bits from 0x1000 to 0x2000, so changed contains 0x3000 and the test succeeds.
    if (changed & LVIS_STATEIMAGEMASK) checkChange.OnChanged();
    return 1;
}

void WListBox::FlushChanges() {
    if (!m_hWnd || isRebuilding) return;
    if (std::exchange(needsHotRow, false))
        AskList(LVM_SETHOTITEM, static_cast<WPARAM>(NextRow(-1, LVNI_SELECTED)));
    const Alive alive(this);
    // The keys are recorded before anything is written, since a write can make the source change
    // the rows to which the selected indexes refer.
    if (needsRowKeys) RecordSelectedRowKeys();
    if (alive && !mode->isDropList) selectionChange.Write();
    if (alive) checkChange.Write();
}

// The result is false if the control did not survive the writing or if the base class reports
// false. Activate then stops and does not fire its event.
bool WListBox::WritePending() {
    const Alive alive(this);
    FlushChanges();
    return alive && ClassicControl::WritePending();
}

// Returns a copy of the selected row's node, or a container with copies if several rows are selected. Virtual
// rows have no nodes, so new ones with their keys are returned.
WXmlNode WListBox::MakeSelection() {
    const bool isVirtual = UsesVirtualRows();
    const int first = NextRow(-1, LVNI_SELECTED);
    // ApplySelection compares this key with that of the row selected by the source. If the source
    // reports back what is written here, the row is not taken for a new one and the list does not
    // scroll.
    firstSelected = GetRowKey(first);
    if (first < 0) return WXmlNode();
    if (AskList(LVM_GETSELECTEDCOUNT) == 1 && !isVirtual) return NodeOf(first).Clone(true);

    WXmlDoc document = isVirtual ? rowDocument : NodeOf(first).GetOwnerDocument();
    const WXmlNode container = document.CreateNode(L"container");
    WXmlNodeList nodes;
    for (int row = first; row >= 0; row = NextRow(row, LVNI_SELECTED)) {
        if (isVirtual)
            container.CreateChild(L"itemData")
                .Attribute(L"@guid")
                .SetString(IndexToKey(static_cast<Row>(row)));
        else
            nodes.Add(NodeOf(row));
    }
    TmsXml::AppendCopies(container, nodes);
    // One selected row can reach this point in a virtual list alone, because a real row was
    // returned above as a clone. Its node is detached, so that a single selection has no container
    // around it in either kind of list. Three selected rows give a container with three nodes.
    if (AskList(LVM_GETSELECTEDCOUNT) != 1) return container;
    const WXmlNode only = container.GetNode(L"itemData");
    only.Prune();
    return only;
}

TmsControls::RowMarks WListBox::GetMarks() const {
    TmsControls::RowMarks marks;
    AskList(LVM_GETMARKS, 0, reinterpret_cast<LPARAM>(&marks));
    return marks;
}

std::vector<int> WListBox::GetSelectedRows() const {
    std::vector<int> chosen;
    for (int row = NextRow(-1, LVNI_SELECTED); row >= 0; row = NextRow(row, LVNI_SELECTED))
        chosen.push_back(row);
    return chosen;
}

// Restores a selection that the user made before the rows were rebuilt. It has not been written to the data
// source yet.
void WListBox::SelectRows(const std::vector<int>& chosen, int focused) {
    SetRowState(-1, 0, LVIS_SELECTED);
    for (const int row : chosen) SetRowState(row, LVIS_SELECTED, LVIS_SELECTED);
    if (std::ranges::find(chosen, focused) != chosen.end()) SetRowState(focused, LVIS_FOCUSED, LVIS_FOCUSED);
    // OnItemChanged ignores the calls above during a rebuild, and ApplySelection may have dropped
    // the pending change. Without this line the user's choice would be visible but never written.
    selectionChange.OnChanged();
}

void WListBox::RecordSelectedRowKeys() {
    needsRowKeys = false;
    if (!HasRowKeys()) return;
    std::vector<int> chosen = GetSelectedRows();
    // The arrow keys go on from this place when no row has the focus, so its key is recorded like
    // those of the selected rows.
    chosen.push_back(GetMarks().placeWithoutCurrent);
    RecordRowKeys(chosen);
}

void WListBox::WriteCurrentSelection() {
    // Dropped before the assignment, so that a flush caused by the assignment does not write the
    // same selection again.
    selectionChange.Drop();
    if (!HasWindow() || HasCompositeRows()) return;
    currentSelection = MakeSelection();
}

// While the user is choosing in a drop list, the source must not change the selected row.
void WListBox::OnCurrentSelectionChanged() {
    const bool isChoosing = mode->isDropList && selectionChange.IsPending();
    // While needsRebuild is set, the rows are still the old ones and the selection could hit a
    // wrong index. RebuildRows applies it to the new rows anyway.
    if (HasWindow() && !needsRebuild && !isChoosing) ApplySelection();
}

// Row -1 stands for all rows. Bits outside mask keep their values: state 0 with mask LVIS_SELECTED
// deselects everything but leaves the focus where it is.
void WListBox::SetRowState(int row, unsigned state, unsigned mask) {
    LVITEMW item;
    item.state = state, item.stateMask = mask;
    SendMessage(LVM_SETITEMSTATE, static_cast<WPARAM>(row), reinterpret_cast<LPARAM>(&item));
}

// Selects the rows in currentSelection. Scrolls only if the first selected row is another one than before.
// When the user selects rows, the data source may report the same selection back. Therefore the focused row
// does not change if it is still selected. Nor does the row from which Shift+click extends the selection.
// An open editor goes to the selected row, because the source gives the next name to this row.
void WListBox::ApplySelection() {
    const Alive alive(this);
    // Counts like a message being handled. The messages sent by SetRowState are therefore nested,
    // and no half-finished state between deselecting and selecting is written to the source.
    const MessageScope scope(*this);
    const bool isEditedRowSelected =
        KeepEditedRowSelected(editorName.IsEmpty() ? -1 : FindAgain(editedKey, editedCell.row));
    if (!alive) return;
    DetectTextFieldFocus();
    const auto isSelected = [this](int row) { return IsRow(row) && (RowState(row) & LVIS_SELECTED); };
    // What is needed of the former state is collected from here on, because the SetRowState call
    // for all rows below erases selection and focus.
    const TmsControls::RowMarks marks = GetMarks();
    const int focused = marks.current, mark = marks.anchor;
    // When the focused row is removed, the arrow keys go on from the gap that it leaves.
    const bool hasNoFocusOrGap = focused < 0 && marks.placeWithoutCurrent == 0;
    const bool wasSelected = isSelected(focused);
    const UnwrittenChange::ByProgram guard(selectionChange);
    SetRowState(-1, 0, LVIS_SELECTED | LVIS_FOCUSED);
    int first = -1;
    const int count = RowCount();
    const bool isAmbiguous = mode->isDropList && ShowAmbiguousBinding();  // if so, no row is selected
    // If the callback gets row 7 and then row 3, first is 7, and row 3 is selected as well only
    // with multipleSelect. Indexes outside the shown rows are skipped.
    ForEachSelectedRow([&](int row, bool) {
        if (isAmbiguous || row < 0 || row >= count || (first >= 0 && !multipleSelect)) return;
        if (first < 0) first = row;
        SetRowState(row, LVIS_SELECTED, LVIS_SELECTED);
    });
    if (!alive) return;
    const Str name = GetRowKey(first);
    // Compares keys instead of indexes. If a row is inserted above, the selected one may move from
    // 4 to 5 but is still the same, so the list does not scroll.
    const bool isNew = !EqualsNoCase(std::exchange(firstSelected, name), name);
    // If row 5 had focus and selection and the source now selects row 2, the focus moves to 2. If
    // the user has moved just the focus to row 5 while row 2 stays selected, isNew and wasSelected
    // are false and the focus stays at 5.
    const bool movesFocus =
        !isSelected(focused) && (isNew || (first >= 0 && (wasSelected || hasNoFocusOrGap)));
    if (const int focus = movesFocus ? first : focused; focus >= 0)
        SetRowState(focus, LVIS_FOCUSED, LVIS_FOCUSED);
    if (!alive) return;
    if (isSelected(mark)) AskList(LVM_SETSELECTIONMARK, 0, mark);
    // The changes made above came from the source and must not be written back to it as a choice
    // by the user.
    selectionChange.Drop();
    isSelectionApplied = true;
    if (first >= 0 && isNew) EnsureVisible(first, FALSE);
    if (isEditedRowSelected || first < 0 || HasFocus()) return;
    // Both messages are posted, so they are handled after this method and a surrounding rebuild
    // have finished. They arrive in this order: the old edit ends before the selected row gets its
    // editor.
    PostMessage(EndEdit);
    PostMessage(EditSelectedRow);
}

// Activation and clicks

// The Return key calls Ok for all visible items of the container, but only the list with the focus activates
// its row.
void WListBox::Ok() {
    if (!HasWindow()) return;
    // Pointing at a row of a drop list selects it, which must not be enough for Return to activate
    // it. Unless IsClosedByReturn() holds, a pending selection that did not come from hovering is
    // required.
    const bool mayActivate =
        !mode->isDropList || IsClosedByReturn() || (selectionChange.IsPending() && !isSelectedByHover);
    if (HasFocus() && mayActivate && NextRow(-1, LVNI_SELECTED) >= 0) return Activate();
    if (HasFocus() || siblingNavigation) return;
    const Alive alive(this);
    // Reached by a list without the focus: it activates nothing but commits its selection. With
    // siblingNavigation it does not do even that.
    selectionChange.Write();
    if (alive) currentSelection.OnCommit();
}

void WListBox::Activate() {
    const Alive alive(this);
    currentSelection.Tracker().Suspend(false);
    // FlushChanges leaves out the selection of drop lists, so WritePending alone would not write
    // it. The event at the end is fired after all writing, so its handlers can read the new
    // selection from the source.
    if (mode->isDropList) selectionChange.Write();
    if (!alive || !WritePending()) return;
    currentSelection.Tracker().Suspend(true);
    onItemActivate.Fire();
}

LRESULT WListBox::OnDoubleClick(NMITEMACTIVATE* click) {
    const Alive alive(this);
    // The second click of a double click toggles the check box again.
    const bool hasToggled = ToggleCheckAt(click->ptAction, click->iItem, LVHT_ONITEM);
    if (!alive) return 0;
    if (hasToggled && !mode->isDropList) {
        onItemClick.Fire();
        return 0;
    }
    // A double click beside the rows has the index -1 and activates nothing. A list with
    // siblingNavigation must also have the focus.
    if (click->iItem >= 0 && (!siblingNavigation || HasFocus())) Activate();
    return 0;
}

LRESULT WListBox::OnClick(NMITEMACTIVATE* click) {
    const Alive alive(this);
    const CPoint point = click->ptAction;
    LVHITTESTINFO hit{.pt = point};
    // Sent as a message so that the control's own handler, OnHitTest, takes part in the answer.
    // The index and flags from this test are used below instead of those in the notification.
    SendMessage(LVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    const int row = hit.iItem;  // the result may be the index of a group
    const bool hasToggled = ToggleCheckAt(point, row, hit.flags);
    if (!alive) return 0;
    if (mode->isDropList) {
        if (row < 0 || IsSeparatorRow(row)) return 0;
        // Makes Activate write the clicked row to the data source, even if the row was selected before.
        selectionChange.OnChanged();
        Activate();
    } else {
        if (row >= 0) onItemClick.Fire();
        if (alive && !hasToggled) OpenEditorOnClick(*click);
    }
    if (!alive) return 0;
    // A navigable row gets the click last, after the activation or the click event, and only if
    // the control has survived these.
    if (WNavigableListEntryBase* const entry = EntryOf(row)) entry->OnItemLButtonDown(0, point);
    return 0;
}
