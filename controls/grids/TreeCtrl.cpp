/*
 * Shows the elements of a bound XML document as the rows of a native tree and writes what the user
 * does with them back to bound properties. Changes of the document lead to SyncItems, which walks
 * the elements, matches them to rows by GUID through `records`, and inserts, moves or deletes
 * native items until both agree. Selection, renaming and check marks run in both directions, so
 * flags such as `isSyncing` and `isLabelEdited` and the text `lastCheckedItems` keep an answer of
 * the source from being taken for a new action. Writing to a property can destroy the control,
 * hence the many tests of an `Alive` object after such calls.
 */
#include "controls/grids/TreeCtrl.h"

#include <unordered_set>

#include "frames/IUserInterfaceMgr.h"
#include "items/AttributeNames.h"
#include "items/SelectedRows.h"
#include "platform/comctl/row-marks.h"
#include "platform/xml/element-view.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_TreeCtrl>> treeControl_factoryfactory(L"treeControl");
const AttributeNames ofTrees(L"appearance of treeControl", {L"triangles", L"boxes"});

// State images of items without children, of expanded and of collapsed items. With check boxes, images 1 to 3
// are unchecked, checked and mixed boxes instead, and 4 to 6 the same boxes while they are pressed.
enum TriangleImage { LeafImage = 1, OpenImage = 2, ClosedImage = 3 };

// The index of the state image lies in bits 12 to 15 of an item's state: image 2 is stored as
// 0x2000.
constexpr int stateShift = 12;

}  // namespace

// The handlers named here return at once while there is no window, so properties may change before
// CreateItem. CreateItem then reads the ones it needs in a fixed order.
WCmnUI_TreeCtrl::WCmnUI_TreeCtrl(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      templates(MakeDelegate<&WCmnUI_TreeCtrl::SyncItems>(this)),
      items(MakeDelegate<&WCmnUI_TreeCtrl::SyncItems>(this)),
      currentSelection(MakeDelegate<&WCmnUI_TreeCtrl::OnCurrentSelectionChanged>(this)),
      changedCheckedItems(MakeDelegate<&WCmnUI_TreeCtrl::OnChangedCheckedItems>(this)),
      appearance(MakeDelegate<&WCmnUI_TreeCtrl::OnStateImagesChanged>(this)),
      isEditing(MakeDelegate<&WCmnUI_TreeCtrl::OnIsEditingChanged>(this)),
      showCheckBoxes(MakeDelegate<&WCmnUI_TreeCtrl::OnStateImagesChanged>(this)) {
    // Writes a typed name even if it equals the last one: the user may give the same name to two items in
    // succession.
    renameItem.DisableOnlyWriteNewValues();
}

// The window is destroyed here and not left to a base class, because messages sent during its
// destruction still need the members and the message map of this class.
WCmnUI_TreeCtrl::~WCmnUI_TreeCtrl() {
    EndLifetime();
    DestroyWindow();
}

// The map is built on the first call and then shared by all trees. Properties without a handler in
// the constructor, such as `editable`, are looked up when they are needed.
BindingMap WCmnUI_TreeCtrl::GetBindingMap() {
    using Self = WCmnUI_TreeCtrl;
    static const BindingMapDestructor map{
        Prop(L"templates", &Self::templates),
        Prop(L"items", &Self::items),
        Prop(L"currentHot", &Self::currentHot),
        Prop(L"currentSelection", &Self::currentSelection),
        Prop(L"itemMenu", &Self::itemMenu),
        Prop(L"editable", &Self::editable),
        Prop(L"isEditing", &Self::isEditing),
        Prop(L"renameItem", &Self::renameItem),
        Prop(L"appearance", &Self::appearance, L"triangles"),
        Event<void()>(L"onItemActivate", &Self::onItemActivate),
        Event<void()>(L"onDeleteItem", &Self::onDeleteItem),
        Event<void()>(L"onBeginDrag", &Self::onBeginDrag),
        Prop(L"onDragEnter", &Self::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &Self::onDragLeave),
        Prop(L"onDragOver", &Self::onDragOver),
        Prop(L"onDrop", &Self::onDrop),
        Prop(L"showCheckBoxes", &Self::showCheckBoxes),
        Prop(L"changedCheckedItems", &Self::changedCheckedItems),
    };
    return map;
}

// Messages without an entry here go on to the map of CTreeCtrl. The reflected entries are
// notifications that the tree sends to its parent and that come back to the tree itself.
const AFX_MSGMAP* WCmnUI_TreeCtrl::GetMessageMap() const {
    using Self = WCmnUI_TreeCtrl;
    static const AFX_MSGMAP map(CTreeCtrl::GetMessageMap(),
                                {
                                    On<WM_SIZE, &Self::OnSize>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_LBUTTONUP, &Self::OnLButtonUp>(),
                                    On<WM_LBUTTONDBLCLK, &Self::OnLButtonDblClk>(),
                                    On<WM_CAPTURECHANGED, &Self::OnCaptureChanged>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<WM_MOUSELEAVE, &Self::OnMouseLeave>(),
                                    On<WM_KEYDOWN, &Self::OnKeyDown>(),
                                    On<WM_KEYUP, &Self::OnKeyUp>(),
                                    On<WM_KILLFOCUS, &Self::OnKillFocus>(),
                                    On<WM_CONTEXTMENU, &Self::OnContextMenu>(),
                                    OnReflected<WM_NOTIFY, TVN_SELCHANGEDW, &Self::OnSelChanged>(),
                                    OnReflected<WM_NOTIFY, TVN_ITEMEXPANDINGW, &Self::OnItemExpanding>(),
                                    OnReflected<WM_NOTIFY, TVN_BEGINLABELEDITW, &Self::OnBeginLabelEdit>(),
                                    OnReflected<WM_NOTIFY, TVN_ENDLABELEDITW, &Self::OnEndLabelEdit>(),
                                    OnReflected<WM_NOTIFY, NM_DBLCLK, &Self::OnDoubleClick>(),
                                    OnReflected<WM_NOTIFY, NM_CLICK, &Self::OnClick>(),
                                    OnReflected<WM_NOTIFY, NM_RCLICK, &Self::OnItemMenu>(),
                                    OnReflected<WM_NOTIFY, NM_CUSTOMDRAW, &Self::OnCustomDraw>(),
                                    OnReflected<WM_NOTIFY, TVN_BEGINDRAGW, &Self::OnBeginDrag>(),
                                });
    return &map;
}

// The control as an item of its container

int WCmnUI_TreeCtrl::CreateItem(CWnd* parent) {
    // Properties that determine the look of items are read before the items.
    appearance.Update(true);
    showCheckBoxes.Update(true);
    ImageListBinding().Update(true);
    templates.Update(true);
    const DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TVS_HASBUTTONS | TVS_LINESATROOT |
                        TVS_EDITLABELS | TVS_SHOWSELALWAYS | TVS_FULLROWSELECT | TVS_NOHSCROLL;
    if (!CreateEx(WS_EX_NOPARENTNOTIFY, style, GetLayoutRect(), parent, GetCommandID())) return 0;
    window = this;
    if (!WCmnUI_UIItem_Wnd::CreateItem(parent)) return 0;
    dropTarget.SetOwner(this);
    dropTarget.Register(this);

    EnableBinding().Update(true);
    VisibleBinding().Update(true);
    // The rows can be read only now, since SyncItems does nothing without a window. The selection
    // follows last, because it is looked up among the records that this call creates.
    items.Update(true);
    // A sync builds the image lists only if `hasIcons` has changed. Without this call, a tree
    // whose rows have no icons would get no state images.
    BuildImageLists();
    currentSelection.Update(true);
    return 1;
}

// The native items point to their records through lParam, so the records are cleared after the
// base class has finished with the window. `foundCount` is reset with them, because
// DeleteMissingItems compares it with the number of records.
void WCmnUI_TreeCtrl::DestroyItem() {
    dropTarget.Revoke();
    WCmnUI_UIItem_Wnd::DestroyItem();
    records.clear();
    foundCount = 0;
}

// The Return key calls Ok for all visible controls of a panel. Only the focused tree activates its selected
// item.
void WCmnUI_TreeCtrl::Ok() {
    if (!HasWindow()) return;
    // FALSE keeps the typed text. While a name is being edited, Return therefore accepts the name
    // and does not also activate the item.
    if (isLabelEdited)
        EndEditLabelNow(FALSE);
    else if (::GetFocus() == m_hWnd)
        ActivateItem(GetSelectedItem());
}

// Discards a name that is being typed. Otherwise it would be written when the focus leaves.
void WCmnUI_TreeCtrl::Cancel() {
    if (isLabelEdited) EndEditLabelNow(TRUE);
}

// The sizes of the image lists are scaled with the layout metrics, so new metrics need new lists.
void WCmnUI_TreeCtrl::InvalidateLayoutMetrics() {
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    if (HasWindow()) BuildImageLists();
}

// A size counts as empty if one of its sides is zero, for example 0 by 20. If both the minimum and
// the preferred size are empty, the result of the base class is returned as it is, so the tree
// does not claim room then.
Framework::LayoutProperties WCmnUI_TreeCtrl::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const auto isEmpty = [](CSize size) { return !size.cx || !size.cy; };
    if (isEmpty(properties.minimum) && isEmpty(properties.preferred)) return properties;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    properties.WidthAtLeast(metrics.ScaleH(150));
    properties.HeightAtLeast(metrics.ScaleV(75));
    properties.MaximumWidthAtLeast(Framework::LayoutProperties::endless);
    properties.MaximumHeightAtLeast(Framework::LayoutProperties::endless);
    properties.stretchFlags = Framework::Stretch_Both;
    return properties;
}

// The native image lists stay empty: they only make the tree leave room for what the control paints.
void WCmnUI_TreeCtrl::BuildImageLists() {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // Takes the old list away from the tree before deleting it, so that the tree does not keep the
    // handle of a deleted list. With a side of 0 the tree stays without a list of this kind and
    // leaves no room for it.
    const auto build = [&](CImageList& list, int kind, int side, UINT flags) {
        SetImageList(nullptr, kind);
        list.DeleteImageList();
        if (!side) return;
        list.Create(metrics.ScaleH(side), metrics.ScaleV(side), flags, 0, 1);
        SetImageList(&list, kind);
    };
    build(normalImages, TVSIL_NORMAL, hasIcons ? 16 : 0, ILC_COLOR32);
    if (HasTriangles()) build(stateImages, TVSIL_STATE, 15, ILC_COLOR24 | ILC_MASK);
    // The triangles replace the buttons of the native tree, so no room is needed for those.
    HasTriangleStateImages() ? ModifyStyle(TVS_LINESATROOT, 0) : ModifyStyle(0, TVS_LINESATROOT);
}

// `images` is the list that the last sync used. A new sync is needed if the list was exchanged, or
// if some icon was not found, because ApplyAttributes has cleared the icon name of such a row. In
// other cases painting again is enough.
void WCmnUI_TreeCtrl::UpdateAvailableForImageList() {
    latePictures.Watch();
    if (lacksIcons || images != WCmnUI_Control::GetImageList())
        SyncItems();
    else if (HasWindow())
        Invalidate(FALSE);
}

// Resets the state images, then reads the check marks again from the document, which contains all changes of
// the user.
void WCmnUI_TreeCtrl::OnStateImagesChanged() {
    if (!HasWindow()) return;
    // Image 1 is valid in both meanings: a row without children or an unchecked box. If the old
    // images stayed, image 3 of a collapsed row would be read as a mixed check mark once check
    // boxes are shown.
    for (const auto& [guid, record] : records) SetStateImage(record.item, 1);
    BuildImageLists();
    SyncItems();
}

// Elements of the document

TVITEMW WCmnUI_TreeCtrl::Read(HTREEITEM item) const {
    // The result is all zero if `item` is null or the tree cannot supply it. Callers use this: a
    // null `hItem` means that the item is gone, and a zero state means that it is not selected.
    TVITEMW result;
    result.mask = TVIF_STATE | TVIF_PARAM | TVIF_CHILDREN;
    result.hItem = item;
    result.stateMask = ~0u;
    return item && AskTree(TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&result)) ? result : TVITEMW();
}

WCmnUI_TreeCtrl::ItemRecord* WCmnUI_TreeCtrl::Find(const WXmlNode& node) {
    return node.IsValid() ? Find(node.Attribute(L"@guid").GetString()) : nullptr;
}
WCmnUI_TreeCtrl::ItemRecord* WCmnUI_TreeCtrl::Find(const Str& guid) {
    const auto found = records.find(guid);
    return found == records.end() ? nullptr : &found->second;
}

// Gives an empty node if the item has no record, so callers have to expect one.
WXmlNode WCmnUI_TreeCtrl::NodeOf(HTREEITEM item) const {
    const ItemRecord* const record = RecordOf(item);
    return record ? record->node : WXmlNode();
}

// Compares with the label in the record, which saves a message for a row that has not changed.
// Therefore the text of a row must be changed through this method, or the record and the tree
// would disagree.
void WCmnUI_TreeCtrl::SetLabel(ItemRecord& record, const Str& label) {
    if (record.label == label) return;
    record.label = label;
    TVITEMW change;
    change.mask = TVIF_TEXT;
    change.hItem = record.item;
    change.pszText = const_cast<wchar_t*>(label.c_str());
    AskTree(TVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&change));
}

// The mask limits the change to the image bits, so selection, expansion and bold type stay. Index
// 3 becomes the state 0x3000.
void WCmnUI_TreeCtrl::SetStateImage(HTREEITEM item, int index) {
    TVITEMW change;
    change.mask = TVIF_STATE;
    change.hItem = item;
    change.state = static_cast<UINT>(index) << stateShift;
    change.stateMask = TVIS_STATEIMAGEMASK;
    AskTree(TVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&change));
}

// Makes the tree items match the elements of the document, without reporting selection changes. The selected
// element stays selected, unless it was removed.
void WCmnUI_TreeCtrl::SyncItems() {
    if (!HasWindow()) return;
    // A call that arrives during a sync only leaves a note, and the loop of the running sync then
    // makes another pass. Nested passes would disturb `syncNumber` and `foundCount`.
    if (isSyncing) {
        needsSync = true;
        return;
    }
    const Alive alive(this);
    isSyncing = true;
    const HTREEITEM formerItem = GetSelectedItem();
    const ItemRecord* const selected = RecordOf(formerItem);
    // The GUID is copied because the sync may erase the record that `selected` points to. For the
    // same reason `hadSelection` is determined before the loop.
    const Str selectedGuid = selected ? selected->guid : Str();
    const int formerGap = static_cast<int>(AskTree(TVM_GETGAP));
    const std::vector<HTREEITEM> formerLines = selected || formerGap ? GetLines() : std::vector<HTREEITEM>();
    const bool hadSelection = selected, hadIcons = hasIcons;
    // The sync may set other check marks, so the next value of `changedCheckedItems` has to be
    // applied even if it equals the last one.
    lastCheckedItems = Str();
    SetRedraw(FALSE);
    do {
        needsSync = false;
        images = GetImageList();
        // With a new number, the existing records count as missing until MarkAsFound stamps them.
        // If this is pass 7, a record that still has 6 after the walk belongs to a removed element
        // and is deleted.
        ++syncNumber;
        foundCount = 0;
        // If the document is invalid, no record is stamped, so DeleteMissingItems empties the
        // tree.
        if (items->IsValid()) {
            hasIcons = lacksIcons = false;
            HTREEITEM previous = nullptr;
            SyncChildren(items, TVI_ROOT, previous);
        }
        DeleteMissingItems();
    } while (needsSync);
    const auto found = records.find(selectedGuid);
    // There are three cases. Without a former selection, the row that the source has selected is
    // taken. A former selection that still exists is kept, even if its row has moved. If its row
    // was removed, nothing is selected.
    const ItemRecord* const again = !hadSelection            ? Find(currentSelection)
                                    : found != records.end() ? &found->second
                                                             : nullptr;
    SelectItem(again ? again->item : nullptr);
    if (!again) RestoreGap(formerLines, formerItem, formerGap);
    // Scrolls only for an edited row or a newly found selection. Otherwise each update of the data
    // would pull the view back to the selected row while the user looks at other rows.
    if (again && (isLabelEdited || !hadSelection)) EnsureVisible(again->item);
    // Triangles and the marks of parents depend on the children, so they are set after the last
    // pass. Going through the parents is skipped if no row was added, moved or deleted and no mark
    // was changed.
    if (HasTriangleStateImages()) UpdateTriangles();
    if (std::exchange(needsParentChecks, false) && showCheckBoxes) UpdateParentChecks(nullptr);
    if (hasIcons != hadIcons) BuildImageLists();
    SetRedraw(TRUE);
    Invalidate();
    // This is reset before the writes below, because the source may answer them with new data,
    // which then needs a sync of its own.
    isSyncing = false;

    // Makes up for the write that OnEndLabelEdit postponed. From here on the source may react by
    // destroying the control.
    if (std::exchange(endsEditAfterSync, false)) isEditing.WriteState(0);
    if (alive) DropRemovedSelection(currentSelection, [this](const WXmlNode& row) { return Find(row); });
    if (!alive || !m_hWnd) return;
    hotButton = {};
    // The commands of an open menu read `currentHot` to find out to which row the menu belongs.
    auto* const uiMgr = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
    if (openMenu.IsEmpty() || !uiMgr || !uiMgr->IsFrameOpen(openMenu, nullptr)) TrackPointer(CursorPoint());
}

std::vector<HTREEITEM> WCmnUI_TreeCtrl::GetLines() const {
    std::vector<HTREEITEM> lines;
    AskTree(TVM_GETLINES, 0, reinterpret_cast<LPARAM>(&lines));
    return lines;
}

// Translates the position of the gap from the former lines to the present ones. The callback gives
// the new line of each former line, or -1 if its row is gone. If B is removed from the lines A, B,
// C, then A maps to 0, B to -1 and C to 1. `gone`, the formerly selected item, may be null and
// then has no line.
void WCmnUI_TreeCtrl::RestoreGap(const std::vector<HTREEITEM>& formerLines, HTREEITEM gone, int formerGap) {
    const std::vector<HTREEITEM> lines = GetLines();
    const auto placeOf = [](const std::vector<HTREEITEM>& all, HTREEITEM item) {
        const auto found = std::ranges::find(all, item);
        return found == all.end() ? -1 : static_cast<int>(found - all.begin());
    };
    TmsControls::RowMarks marks{.current = placeOf(formerLines, gone), .placeWithoutCurrent = formerGap};
    marks.MapToNewRows(0, static_cast<int>(formerLines.size()), [&](int line) {
        const HTREEITEM item = formerLines[static_cast<size_t>(line)];
        return item != gone && Read(item).hItem ? placeOf(lines, item) : -1;
    });
    AskTree(TVM_SETGAP, static_cast<WPARAM>(marks.placeWithoutCurrent));
}

// A container gets no row of its own: its children continue the list of the same parent. That is
// why `previous` is passed by reference. Row A, a container with B and C, and row D become the
// siblings A, B, C, D.
void WCmnUI_TreeCtrl::SyncChildren(const WXmlNode& node, HTREEITEM parent, HTREEITEM& previous) {
    static const WXPath all(L"*");
    for (const WXmlNode& child : node.GetNodes(all)) {
        ItemRecord* const next = RecordOf(NextOf(parent, previous));  // usually the record of `child`
        if (const Entry entry(child, next); entry.isContainer)
            SyncChildren(child, parent, previous);
        else
            SyncItem(child, entry, next, parent, previous);
    }
}

// Reads what a sync needs from an element in one go. `likely` is only a guess, whose strings serve
// as the expected values; SyncItem compares the GUIDs afterwards. For a container the other
// members are not read, so test `isContainer` first.
WCmnUI_TreeCtrl::Entry::Entry(const WXmlNode& element, const ItemRecord* likely) {
    static const ItemRecord none;
    const ItemRecord& known = likely ? *likely : none;
    TmsXml::ViewElement(element, [&](const TmsXml::ElementView& view) {
        isContainer = view.HasName("container");
        if (isContainer) return;
        guid = view.GetString("guid", known.guid);
        text = view.GetString("text", known.label);
        icon = view.GetString("icon", known.icon);
        isBold = view.GetBool("bold");
        hasCheck = view.Has("check");
        isChecked = hasCheck && view.GetBool("check");
        hasElements = view.HasElements();
    });
}

// A null `previous` stands for the place before the first child. TVI_ROOT is not a real item, so
// the first top-level row is asked for with a null item.
HTREEITEM WCmnUI_TreeCtrl::NextOf(HTREEITEM parent, HTREEITEM previous) const {
    if (previous) return Next(previous, TVGN_NEXT);
    return Next(parent == TVI_ROOT ? nullptr : parent, TVGN_CHILD);
}

void WCmnUI_TreeCtrl::SyncItem(const WXmlNode& element, const Entry& entry, ItemRecord* next,
                               HTREEITEM parent, HTREEITEM& previous) {
    if (entry.guid.IsEmpty()) LogFault(L"every row needs a \"guid\"; of those without it, only one is shown");
    // The row is already in place, is known elsewhere and gets moved, or is new. If the tree has
    // A, B, C and the document A, C, B, then B is found where C is expected, so C is moved behind
    // A. After that B is in place, and one move was enough.
    ItemRecord* record = next;
    const bool isInPlace = record && record->guid == entry.guid;
    if (!isInPlace) record = Find(entry.guid);
    if (record && !isInPlace) {
        TVINSERTSTRUCTW place;
        place.hParent = parent;
        place.hInsertAfter = previous ? previous : TVI_FIRST;
        place.item.hItem = record->item;
        if (!AskTree(TVM_MOVEITEM, 0, reinterpret_cast<LPARAM>(&place)))
            return;  // skips an element inside another one with the same GUID
        needsParentChecks = true;
    }
    if (record)
        SetLabel(*record, entry.text);
    else
        record = &InsertItem(entry.guid, entry.text, parent, previous);
    ApplyAttributes(*record, element, entry);
    previous = record->item;
    // Stays null unless the recursion places at least one row. An element that contains nothing
    // but empty containers thus counts as a row without children.
    HTREEITEM below = nullptr;
    if (entry.hasElements) SyncChildren(element, previous, below);
    // The former value is kept so that a row is expanded only when it gets its first children. A
    // row that the user has collapsed later stays collapsed in the next syncs.
    const bool wasBranch = std::exchange(record->isBranch, below != nullptr);
    // A top-level item that had no children is expanded when it gets some, unless its attribute `expand` is
    // false.
    if (below && !wasBranch && parent == TVI_ROOT && element.Attribute(L"@expand").GetBool(true))
        Expand(previous, TVE_EXPAND);
    // A row with children takes its mark from them in UpdateParentChecks, so its own attribute
    // `check` is not applied here.
    if (!showCheckBoxes || below) return;
    // An item that has lost all its children cannot stay mixed.
    const bool isMixed = GetCheckState(previous) == Mixed;
    // Without the attribute `check`, a row keeps its mark. A mixed row is the exception:
    // `isChecked` is false then, so it becomes unchecked.
    if (entry.hasCheck || isMixed) ApplyCheck(previous, entry.isChecked);
}

WCmnUI_TreeCtrl::ItemRecord& WCmnUI_TreeCtrl::InsertItem(const Str& guid, const Str& text, HTREEITEM parent,
                                                         HTREEITEM previous) {
    needsParentChecks = true;
    // The record is made before the item, so the item can point to it from the beginning. The tree
    // keeps this address, so `records` must not move its entries when it grows.
    ItemRecord& record = records[guid];
    record.guid = guid;
    record.label = text;
    TVINSERTSTRUCTW request;
    request.hParent = parent;
    request.hInsertAfter = previous ? previous : TVI_FIRST;
    request.item.mask = TVIF_TEXT | TVIF_STATE | TVIF_PARAM;
    request.item.pszText = const_cast<wchar_t*>(text.c_str());
    // Starts with image 1, a row without children or an unchecked box. The right image follows
    // when the children and attributes are known.
    request.item.state = 1u << stateShift;
    request.item.stateMask = TVIS_STATEIMAGEMASK;
    request.item.lParam = reinterpret_cast<LPARAM>(&record);
    record.item =
        reinterpret_cast<HTREEITEM>(AskTree(TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&request)));
    return record;
}

void WCmnUI_TreeCtrl::ApplyAttributes(ItemRecord& record, const WXmlNode& element, const Entry& entry) {
    if (record.node != element) record.node = element;
    MarkAsFound(record);
    // The tree gets a message only if the bold type has changed. A new record goes through the
    // same comparison.
    if (std::exchange(record.isBold, entry.isBold) != entry.isBold) {
        TVITEMW change;
        change.mask = TVIF_STATE;
        change.hItem = record.item;
        change.state = entry.isBold ? TVIS_BOLD : 0;
        change.stateMask = TVIS_BOLD;
        AskTree(TVM_SETITEMW, 0, reinterpret_cast<LPARAM>(&change));
    }
    record.icon = entry.icon;
    if (record.icon.IsEmpty()) return;
    // One icon that is found is enough to make the tree leave room for icons in its rows.
    if (images && images->GetItem(record.icon)) {
        hasIcons = true;
        return;
    }
    LogFault(L"\"icon\" of a row: " + (images ? L"\"imageList\" does not contain \"" + record.icon + L"\""
                                              : Str(L"bind \"imageList\" to show icons")));
    // Without a name, the row is treated as one that has no icon. `lacksIcons` remembers that
    // another image list may help, and UpdateAvailableForImageList then syncs again.
    record.icon = Str();
    lacksIcons = true;
}

// A box that is just being pressed keeps its look if its state is right: image 4 also counts as
// unchecked. Otherwise `state + 1` gives the image of the released box.
void WCmnUI_TreeCtrl::ApplyCheck(HTREEITEM item, bool isChecked) {
    const CheckState state = isChecked ? Checked : Unchecked;
    if (GetCheckState(item) == state) return;
    SetStateImage(item, state + 1);
    needsParentChecks = true;
}

// Erases the records of the whole branch while its items still exist, because the way to the
// children and to the records leads through the items.
void WCmnUI_TreeCtrl::EraseRecords(HTREEITEM item) {
    for (HTREEITEM child = Next(item, TVGN_CHILD); child; child = Next(child, TVGN_NEXT)) EraseRecords(child);
    const ItemRecord* const record = RecordOf(item);
    if (!record) return;
    // Keeps `foundCount` equal to the number of stamped records, even if a row found in this pass
    // is deleted with its parent.
    if (record->lastSync == syncNumber) --foundCount;
    if (item == checkTarget) checkTarget = nullptr;
    // Erases with a copy of the GUID, because the original is part of the entry that is being
    // destroyed.
    records.erase(Str(record->guid));
}

void WCmnUI_TreeCtrl::DeleteItemTree(HTREEITEM item) {
    needsParentChecks = true;
    EraseRecords(item);
    AskTree(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(item));
}

// Counts a record once in a pass, even if two elements have the same GUID. Otherwise `foundCount`
// could reach the number of records although a row is missing.
void WCmnUI_TreeCtrl::MarkAsFound(ItemRecord& record) {
    if (std::exchange(record.lastSync, syncNumber) != syncNumber) ++foundCount;
}

void WCmnUI_TreeCtrl::DeleteMissingItems() {
    if (foundCount == records.size()) return;
    // The items are collected first, because DeleteItemTree erases entries of `records`, which
    // must not happen while the loop goes through them.
    std::vector<HTREEITEM> gone;
    for (const auto& [guid, record] : records)
        if (record.lastSync != syncNumber) gone.push_back(record.item);
    for (const HTREEITEM item : gone)
        if (Read(item).hItem) DeleteItemTree(item);  // otherwise it was deleted with its parent
}

// Sets the triangles from the real state of the tree, since a row is inserted with image 1 before
// its children arrive. Rows that already have the right image get no message.
void WCmnUI_TreeCtrl::UpdateTriangles() {
    for (const auto& [guid, record] : records) {
        const TVITEMW now = Read(record.item);
        const int image = !now.cChildren ? LeafImage : now.state & TVIS_EXPANDED ? OpenImage : ClosedImage;
        if (static_cast<int>((now.state & TVIS_STATEIMAGEMASK) >> stateShift) != image)
            SetStateImage(record.item, image);
    }
}

// Selection and activation

LRESULT WCmnUI_TreeCtrl::OnSelChanged(NMTREEVIEWW*) {
    // Selecting an item in SyncItems also leads here, but is not noted as a change, because it is
    // not an action of the user.
    if (!isSyncing) selectionChange.OnChanged();
    selectionChange.Write();
    return 0;
}

void WCmnUI_TreeCtrl::OnCurrentSelectionChanged() {
    if (!HasWindow()) return;
    const Alive alive(this);
    const bool isEditedItemSelected =
        !isLabelEdited || KeepEditedRowSelected(currentSelection, NodeOf(GetSelectedItem()));
    if (!alive) return;
    const ItemRecord* const record = Find(currentSelection);
    const HTREEITEM item = record ? record->item : nullptr;
    // This also ends the circle when the source repeats a selection that came from this tree.
    if (GetSelectedItem() == item) return;
    // Selects the item without writing the selection to the source. If this tree does not contain the element
    // that the source has selected, `item` is null, and writing this would clear the selection of the source.
    const UnwrittenChange::ByProgram guard(selectionChange);
    SelectItem(item);
    if (alive && m_hWnd && item) EnsureVisible(item);
    // The source gives the next name to the selected item, so this item is edited now.
    if (!alive || !m_hWnd || !item || isEditedItemSelected) return;
    // TRUE discards the text typed so far, so OnEndLabelEdit gets no name and writes only the end
    // of editing. That write may destroy the control, hence the next test.
    EndEditLabelNow(TRUE);
    if (alive && m_hWnd) EditLabel(item);
}

bool WCmnUI_TreeCtrl::ActivateItem(HTREEITEM item) {
    // A null item has no state in the result of Read, so it counts as not selected and is not
    // activated.
    if (!(Read(item).state & TVIS_SELECTED) || NodeOf(item).Attribute(L"@disableItemActivate").GetBool())
        return false;
    onItemActivate.Fire();
    return true;
}

// A result other than zero tells the tree to leave out its own reaction to a double click,
// expanding or collapsing the item. If the item cannot be activated, that reaction remains.
LRESULT WCmnUI_TreeCtrl::OnDoubleClick(NMHDR*) { return ActivateItem(Next(nullptr, TVGN_PRESSED)); }

// The notification comes before the change, so the image follows the announced action and not the
// present state. The result 0 permits the change.
LRESULT WCmnUI_TreeCtrl::OnItemExpanding(NMTREEVIEWW* change) {
    if (HasTriangleStateImages())
        SetStateImage(change->itemNew.hItem, change->action == TVE_EXPAND ? OpenImage : ClosedImage);
    return 0;
}

// Renaming. The tree keeps the old name until the source has the new one.

LRESULT WCmnUI_TreeCtrl::OnBeginLabelEdit(NMTVDISPINFOW* request) {
    const Alive alive(this);
    // A result of 1 forbids the edit. Each write or query here may change the document, so the
    // record is fetched after them.
    if (!WritePending()) return 1;
    editable.Update(false);
    if (!alive || !m_hWnd || !editable) return 1;
    ItemRecord* const record = RecordOf(request->item.hItem);
    if (!record) return 1;  // the source has removed the item
    SetLabel(*record, record->node.Attribute(L"@text").GetString());  // the full text, not shortened
    // Set before the write, so that OnIsEditingChanged sees a running edit and does not start
    // another one if the source answers at once.
    isLabelEdited = true;
    isEditing.WriteState(1);
    return 0;
}

LRESULT WCmnUI_TreeCtrl::OnEndLabelEdit(NMTVDISPINFOW* result) {
    isLabelEdited = false;
    // The sync itself may end the edit, for example by deleting the row. The name is dropped then,
    // and the write waits until the tree matches the document again.
    if (isSyncing) {
        endsEditAfterSync = true;
        return 0;
    }
    // A null text means that the edit was cancelled, while an empty text is still a name. The text
    // is copied because the write below may destroy the edit control.
    const std::optional<Str> name =
        result->item.pszText ? std::optional(Str(result->item.pszText)) : std::nullopt;
    const Alive alive(this);
    isEditing.WriteState(0);
    if (alive && name) renameItem.WriteAtOnce(*name);
    return 0;
}

// Whether the focus is in another tree where a name is being edited, or in a second copy of this tree, which
// has the same GUID. In both cases this tree must not take the focus. Otherwise, trees with the same data
// source would take the focus from each other without end.
bool WCmnUI_TreeCtrl::IsEditedElsewhere() const {
    // During an edit the focus is in the edit control, a child of the tree, so the search goes up
    // through the parents. The first tree on this way decides.
    for (CWnd* window = GetFocus(); window; window = window->GetParent())
        if (const auto* const tree = dynamic_cast<WCmnUI_TreeCtrl*>(window))
            return tree != this && (tree->isLabelEdited || tree->GetGUID() == GetGUID());
    return false;
}

void WCmnUI_TreeCtrl::OnIsEditingChanged() {
    if (!HasWindow()) return;
    if (!isEditing) {
        EndEditLabelNow(FALSE);
        return;
    }
    const ItemRecord* const record = Find(currentSelection);
    if (isLabelEdited || IsEditedElsewhere()) return;
    if (!record) return ResetEditingWithoutRow(isEditing, currentSelection);
    // The handle is copied because taking the focus can set off writes and a sync that erases the
    // record.
    const HTREEITEM item = record->item;
    const Alive alive(this);
    SetFocus();
    // If the edit is refused, for instance by OnBeginLabelEdit, the source is told, so that it
    // does not wait for the end of an edit that has not begun.
    if (alive && m_hWnd && !EditLabel(item) && alive) isEditing.WriteState(0);
}

// Check marks

WCmnUI_TreeCtrl::CheckState WCmnUI_TreeCtrl::GetCheckState(HTREEITEM item) const {
    // A pressed box has the state that it had before the press. An item that no longer exists
    // reads as image 0 and thus counts as mixed.
    switch ((Read(item).state & TVIS_STATEIMAGEMASK) >> stateShift) {
        case 1:
        case 4:
            return Unchecked;
        case 2:
        case 5:
            return Checked;
        default:
            return Mixed;
    }
}

void WCmnUI_TreeCtrl::ToggleCheck(HTREEITEM item) {
    lastCheckedItems = Str();
    std::vector<HTREEITEM> changed;
    // A mixed item becomes checked, not unchecked. The children take the same state first. Then
    // the parents are updated from the bottom up, because each one depends on the level below. The
    // source hears of the changes after all marks are set.
    SetCheckBelow(item, GetCheckState(item) == Checked ? Unchecked : Checked, changed);
    for (HTREEITEM above = Next(item, TVGN_PARENT); above; above = Next(above, TVGN_PARENT))
        UpdateParentCheck(above, changed);
    ReportChecks(changed);
}

void WCmnUI_TreeCtrl::SetCheckBelow(HTREEITEM item, CheckState state, std::vector<HTREEITEM>& changed) {
    SetStateImage(item, state + 1);
    changed.push_back(item);
    for (HTREEITEM child = Next(item, TVGN_CHILD); child; child = Next(child, TVGN_NEXT))
        SetCheckBelow(child, state, changed);
}

// A mixed child sets both flags. One checked and one unchecked child give image 3, mixed; only
// checked children give 2, only unchecked ones 1. Without children the item keeps its own mark.
// The loop stops as soon as both flags are set, because the result is then certain.
void WCmnUI_TreeCtrl::UpdateParentCheck(HTREEITEM parent, std::vector<HTREEITEM>& changed) {
    bool anyChecked = false, anyUnchecked = false;
    for (HTREEITEM child = Next(parent, TVGN_CHILD); child && !(anyChecked && anyUnchecked);
         child = Next(child, TVGN_NEXT)) {
        const CheckState state = GetCheckState(child);
        anyChecked |= state != Unchecked;
        anyUnchecked |= state != Checked;
    }
    if (!anyChecked && !anyUnchecked) return;
    SetStateImage(parent, 1 + (!anyChecked ? Unchecked : anyUnchecked ? Mixed : Checked));
    changed.push_back(parent);
}

// The check mark of a parent shows the state of its children.
void WCmnUI_TreeCtrl::UpdateParentChecks(HTREEITEM parent) {
    // The children come first, so that a parent sees their final marks. The null parent stands for
    // the top level and has no mark itself.
    for (HTREEITEM child = Next(parent, TVGN_CHILD); child; child = Next(child, TVGN_NEXT))
        UpdateParentChecks(child);
    std::vector<HTREEITEM> changed;  // not reported to the source: the user has not made these changes
    if (parent) UpdateParentCheck(parent, changed);
}

// Writes each changed item separately and at once, so that the source notices all of them.
void WCmnUI_TreeCtrl::ReportChecks(const std::vector<HTREEITEM>& changed) {
    const Alive alive(this);
    for (const HTREEITEM item : changed) {
        const WXmlNode node = NodeOf(item);
        if (!node.IsValid()) continue;  // the source has removed the element meanwhile
        // The attribute knows two values, so a mixed item is written as checked.
        // OnChangedCheckedItems takes this into account when the source sends the value back.
        node.Attribute(L"@check").SetBool(GetCheckState(item) != Unchecked);
        if (changedCheckedItems.IsWritable()) changedCheckedItems.WriteAtOnce(node.Clone(true));
        // The write may have destroyed the control or its window. Rows that were removed in the
        // meantime are skipped by the test above.
        if (!alive || !m_hWnd) return;
    }
}

// Ignores a value that was just applied. This function writes check marks to the source, which may then send
// the same value again, and so on without end.
void WCmnUI_TreeCtrl::OnChangedCheckedItems() {
    if (!HasWindow() || !changedCheckedItems->IsValid()) return;
    const Str answer = changedCheckedItems->GetXml();
    if (std::exchange(lastCheckedItems, answer) == answer) return;

    // `outdated` collects the items whose marks have to be derived again, and `known` keeps an
    // item from being collected twice.
    std::vector<HTREEITEM> changed, outdated;
    std::unordered_set<HTREEITEM> known;
    for (const WXmlNode& node : changedCheckedItems->GetNodes(L".//itemData")) {
        const ItemRecord* const record = Find(node);
        if (!record) continue;
        const CheckState former = GetCheckState(record->item),
                         now = node.Attribute(L"@check").GetBool() ? Checked : Unchecked;
        SetStateImage(record->item, now + 1);
        changed.push_back(record->item);
        if (former == now) continue;
        // The source only knows checked and unchecked, so a mixed item takes its state from its children.
        const bool showsChildren = former == Mixed && Next(record->item, TVGN_CHILD);
        // Example: a mixed item with children comes back as checked. It gets the checked box for
        // the moment and is collected itself, so the loop below makes it mixed again if its
        // children differ.
        const HTREEITEM above = showsChildren ? record->item : Next(record->item, TVGN_PARENT);
        if (above && known.insert(above).second) outdated.push_back(above);
    }
    // Runs after all received marks are set, because a parent updated earlier could still see old
    // marks of its other children.
    for (const HTREEITEM first : outdated)
        for (HTREEITEM above = first; above; above = Next(above, TVGN_PARENT))
            UpdateParentCheck(above, changed);
    ReportChecks(changed);
}

bool WCmnUI_TreeCtrl::BeginCheckCapture(HTREEITEM item, UINT hit) {
    // The space bar and the mouse share `checkTarget`, so a click does not begin a press while the
    // space bar is down. OnKeyDown has the opposite test.
    if (isSpaceDown || !item || !(hit & TVHT_ONITEMSTATEICON)) return false;
    // With the capture, the tree gets the release of the button even if the pointer has left the
    // window.
    SetCapture();
    press = Press::Check;
    checkTarget = item;
    CRect row;
    if (GetItemRect(item, &row, FALSE)) checkTop = row.top;
    return true;
}

// Keys

void WCmnUI_TreeCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    if (key == VK_DELETE) {
        const auto hasRow = [this](const WXmlNode& row) { return Find(row); };
        // The event has no argument that names a row, so a waiting selection is written before it
        // is fired.
        if (WritePending() && DeselectHiddenRows(currentSelection, NodeOf(GetSelectedItem()), hasRow))
            onDeleteItem.Fire();
        return;
    }
    if (key == VK_F2 && GetSelectedItem()) {
        EditLabel(GetSelectedItem());
        return;
    }
    // The test of `isSpaceDown` also ignores the repeated messages of a key that is held down.
    if (key == VK_SPACE && showCheckBoxes && !isSpaceDown && press != Press::Check) {
        checkTarget = GetSelectedItem();
        if (!checkTarget) return;
        isSpaceDown = true;
        const Alive alive(this);
        // Shows the pressed box of the same state: an unchecked box gets image 4, a checked one 5,
        // a mixed one 6. The state changes when the key is released.
        SetStateImage(checkTarget, GetCheckState(checkTarget) + 4);
        ReportChecks({checkTarget});
        if (!alive || !m_hWnd) return;
    }
    CTreeCtrl::OnKeyDown(key, repeat, flags);
}

void WCmnUI_TreeCtrl::OnKeyUp(UINT key, UINT repeat, UINT flags) {
    const Alive alive(this);
    // The row may have been removed while the key was down; EraseRecords then sets `checkTarget`
    // to null. Otherwise an unchecked box goes from image 4 to 2, checked and released.
    if (key == VK_SPACE && std::exchange(isSpaceDown, false) && Read(checkTarget).hItem)
        ToggleCheck(checkTarget);
    if (alive && m_hWnd) CTreeCtrl::OnKeyUp(key, repeat, flags);
}

// The press ends without a toggle: a checked box goes back from image 5 to 2.
void WCmnUI_TreeCtrl::OnKillFocus(CWnd* next) {
    // If the space bar is down, another window will get its release, so the check box must not stay pressed.
    if (std::exchange(isSpaceDown, false) && Read(checkTarget).hItem)
        SetStateImage(checkTarget, GetCheckState(checkTarget) + 1);
    CTreeCtrl::OnKillFocus(next);
}
