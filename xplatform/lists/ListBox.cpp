/*
 * Runs a list on top of a platform list element, with rows that come from the XML in `items` or
 * are virtual and known only by number. CreateItem builds the element and its model;
 * OnItemsChanged resets the model for new rows and carries selection, marks and an open editor
 * over to them. The program's selection reaches the element through ApplySelection, under a guard
 * on `selectionChange`, and the user's selection goes through WriteSelection into
 * `currentSelection`. Bindings and events may destroy the control, so weak references are checked
 * after them.
 */
#include "xplatform/lists/ListBox.h"

#include <algorithm>

#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/utils/text.h"
#include "platform/xml/copies.h"
#include "uiconfig/GlobalItemProperties.h"

namespace Framework::UI::Experimental {
namespace {

using Str = TmsStringT<wchar_t>;
using TmsUtils::GetWeak;
using TmsUtils::MakeDelegate;

const ElementRegistration<ElementFactory<WListBox>> listBoxEx_factoryfactory(L"listBoxEx");

// These modes lead to view class 1 in OnViewModeChanged. Any other name, even one with different
// spelling, leads to class 2.
bool IsRowView(const Str& viewMode) {
    for (const wchar_t* mode : {L"report", L"droplist", L"droplistOwnerDraw", L"ownerDraw", L"linklist",
                                L"static", L"staticScrollable", L"customDraw"})
        if (viewMode == mode) return true;
    return false;
}

// The axis includes the node itself, so this works for a single row node as well as for a
// container of rows. MakeSelection produces both forms.
WXmlNodeList RowsIn(const WXmlNode& node) { return node.GetNodes(L"descendant-or-self::itemData"); }

}  // namespace

BindingMap WListBox::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"headerItems", &WListBox::headerItems),
        Prop(L"editors", &WListBox::editors),
        Prop(L"hotTrackItem", &WListBox::hotTrackItem),
        Prop(L"hotTrackInterval", &WListBox::hotTrackInterval, 250),
        Prop(L"multipleSelect", &WListBox::multipleSelect),
        Prop(L"headersVisible", &WListBox::headersVisible, 1),
        Prop(L"minHeight", &WListBox::minHeight, 150),
        Prop(L"maxHeight", &WListBox::maxHeight, -1),
        Prop(L"autoHeight", &WListBox::autoHeight),
        Prop(L"iconSize", &WListBox::iconSize),
        Prop(L"viewMode", &WListBox::viewMode, L"report"),
        Prop(L"noFocusSelection", &WListBox::noFocusSelection),
        Prop(L"siblingNavigation", &WListBox::siblingNavigation),
        Prop(L"cueText", &WListBox::cueText),
        Prop(L"itemSpacing", &WListBox::itemSpacing, CSize(-1, -1)),
        Prop(L"customSize", &WListBox::customSize, CSize(-1, -1)),
        Prop(L"isEditing", &WListBox::isEditing),
        Prop(L"subItem", &WListBox::subItem, -1),
        Prop(L"showCheckBoxes", &WListBox::showCheckBoxes),
        Prop(L"checkedItems", &WListBox::checkedItems),
        Prop(L"collapsibleGroups", &WListBox::collapsibleGroups),
        Prop(L"useExcessWidth", &WListBox::useExcessWidth),
        Prop(L"mouseWheelRotation", &WListBox::mouseWheelRotation),
        Prop(L"groupState", &WListBox::groupState),
        Prop(L"hideLabels", &WListBox::hideLabels),
        Prop(L"hideItemBackground", &WListBox::hideItemBackground),
        Prop(L"contextMenu", &WListBox::contextMenu),
        Prop(L"sorted", &WListBox::sorted),
        Prop(L"fitCaptionMaxWidth", &WListBox::fitCaptionMaxWidth, -1),
        Prop(L"gridSize", &WListBox::gridSize, CSize(-1, -1)),
        Prop(L"itemsTopLeftPadding", &WListBox::itemsTopLeftPadding),
        Prop(L"useHotSelectedItem", &WListBox::useHotSelectedItem, 1),
        Prop(L"useNativeSelection", &WListBox::useNativeSelection, 1),
        Event<void()>(L"onBeginDrag", &WListBox::onBeginDrag),
        Prop(L"onDragEnter", &WListBox::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &WListBox::onDragLeave),
        Prop(L"onDragOver", &WListBox::onDragOver),
        Prop(L"onDrop", &WListBox::onDrop),
        Event<void()>(L"onItemActivate", &WListBox::onItemActivate),
        Event<void(WXmlNode)>(L"onItemFlyout", &WListBox::onItemFlyout),
        Event<void()>(L"onAddItem", &WListBox::onAddItem),
        Event<void()>(L"onDeleteItem", &WListBox::onDeleteItem),
        Event<void()>(L"onCopyItem", &WListBox::onCopyItem),
        Event<void()>(L"onItemClick", &WListBox::onItemClick),
    };
    return map;
}

// Creation and destruction

WListBox::WListBox(WCmnUI_GlobalItemProperties& properties)
    : Base(properties),
      mixinHost(std::make_unique<CrossplatformWindowLessItemMixinHost>(*this)),
      clickMixin(std::make_unique<Glazier::WMouseClickMixin>(*this)),
      handlerKey(TmsUtils::Guid::Generate().ToString()) {
    // Usage tracking must report a selected row only when the user activates the row. So tracking is enabled
    // here, but stays suspended except in `Activate`.
    IBindingTracker& tracker = currentSelection.Tracker();
    // The order matters: the tracker is first enabled and described, and then suspended until
    // Activate lifts this for a single write.
    tracker.Enable(true);
    tracker.SetActivityProperty(L"control", L"listBoxEx");
    tracker.Suspend(true);
    hotTimer.Subscribe(MakeDelegate<&WListBox::OnHotTimer>(this));
    typingTimer.Subscribe(MakeDelegate<&WListBox::OnTypingPaused>(this));
    FillEventHandlers();
    mixinHost->AttachEventListeners(handlerKey, ownHandlers);
}

// The listeners are removed in the body of the destructor, while `mixinHost` and `ownHandlers`
// still exist. The key must be the one that they were attached with.
WListBox::~WListBox() { mixinHost->DetachEventListeners(handlerKey, ownHandlers); }

void WListBox::FillEventHandlers() {
    using Event = const IPlatformElement::MouseEvent&;
    using Type = IPlatformElement::MouseTypeEvent;
    const auto forwardAs = [this](Type type) {
        // The type is captured by value, because the handler is called long after forwardAs has
        // returned.
        return [this, type](Event event, EventResult& result) {
            clickMixin->MouseMixinHandle(event, result, type);
        };
    };
    ownHandlers.onKey = [this](const auto& event, EventResult& result) { OnKey(event, result); };
    ownHandlers.onMouseMove = forwardAs(Type::Move);
    ownHandlers.onMouseLeave = [this](Event event, EventResult& result) {
        // Forgetting the row lets OnHotTimer report it again when the mouse comes back to the same
        // row.
        lastHotRow = {};
        hotTimer.Stop();
        clickMixin->MouseMixinHandle(event, result, Type::Leave);
    };
    ownHandlers.onButtonDown = forwardAs(Type::Down);
    ownHandlers.onButtonUp = forwardAs(Type::Up);
    ownHandlers.onDoubleClick = forwardAs(Type::DoubleClick);
    ownHandlers.onDragEnter = [this](const auto& event, EventResult& result) {
        OnDragData(onDragEnter, event, result, false);
    };
    ownHandlers.onDragOver = [this](const auto& event, EventResult& result) {
        OnDragData(onDragOver, event, result, false);
    };
    ownHandlers.onDrop = [this](const auto& event, EventResult& result) {
        // The handler of the drop must find the current selection and check marks in the bindings,
        // so they are written first. If that destroys the control, WritePending returns false and
        // the drop is not passed on.
        if (WritePending()) OnDragData(onDrop, event, result, true);
    };
    ownHandlers.onDragLeave = [this](EventResult&) { onDragLeave.Fire(); };
}

int WListBox::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();

    IPlatformListBoxControl::RequestHandlers requests;
    IPlatformListBoxControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests.common);
    requests.paintItemImage = [this](SkCanvas* canvas, int row) { return PaintItemImage(canvas, row); };
    events.element = mixinHost->RootEventHandlers();
    events.element.onContextMenu = [this](const auto& event, EventResult& result) {
        OnContextMenu(event, result);
    };
    events.element.onIme = [this](const auto& event, EventResult& result) {
        result.SetHandled();
        SearchByTyping(event.text);
    };
    // The row is not taken from the event. OnHotTimer asks for the hot row when the interval has
    // passed, so rows that the mouse merely crosses are not reported. A negative interval counts
    // as 0.
    events.onHotItemChanged = [this](const auto&) { hotTimer.Start(std::max<int>(hotTrackInterval, 0)); };
    events.onItemClicked = [this](const auto& row, int column, CPoint point, auto click) {
        OnItemClicked(row, column, point, click);
    };
    events.onItemActivated = [this](const auto& row, int) { OnItemActivated(row); };
    events.onItemTooltip = [this](const auto& row, int column, CPoint screen) {
        OnItemTooltip(row, column, screen);
    };
    events.onClicked = [this] { return isDropList ? void() : onItemClick.Fire(); };
    events.onSelectionChanged = [this] {
        selectionChange.OnChanged();
        selectionChange.Write();
    };
    events.onScrolled = [this] { MoveEditor(); };
    events.onGroupToggled = [this] {
        UpdateColumnWidths(false);
        if (autoHeight) InvalidateParentLayout();
    };

    customSize.InitValue();
    fitCaptionMaxWidth.InitValue();
    gridSize.InitValue();
    iconSize.InitValue();
    itemSpacing.InitValue();
    itemsTopLeftPadding.InitValue();
    useNativeSelection.InitValue();
    headersVisible.Update(true);
    showCheckBoxes.Update(true);
    ImageListBinding().Update(true);
    minHeight.Update(true);
    maxHeight.Update(true);
    subItem.Update(true);
    collapsibleGroups.Update(true);
    useExcessWidth.Update(true);
    hideLabels.Update(true);
    hideItemBackground.Update(true);
    hotTrackInterval.Update(true);
    sorted.Update(true);
    useHotSelectedItem.Update(true);
    // OnViewModeChanged determines `viewClass`, which is an argument of `create` below, so the
    // mode must be known before the element exists.
    viewMode.Update(true);

    const auto create = GetPlatformElementCreators().listBoxControl;
    if (!create) return 0;
    PEHandle window;
    container.GetPlatformWindow(window);
    element = create(window, viewClass, !UsesVirtualRows(), requests, events);
    if (!element) return 0;

    model = std::make_shared<WXmlListItemModel>(
        nullptr, [](const WXmlNode& node) { return GetItemNodeText(node); },
        [this] { return int(UsesVirtualRows()); }, [this](int row) { return int(HasRowImage(row)); },
        [this](const WXmlNode&) {
            checkChange.OnChanged();
            checkChange.Write();
        });
    model->virtualText = [this](int row, int column) { return GetVirtualText(row, column); };
    element->SetModel(model);
    // These values act on the element or on its rows, so they are applied after the model has been
    // set.
    autoHeight.Update(true);
    checkedItems.Update(true);
    iconSize.Update(true);
    multipleSelect.Update(true);
    element->SetUseNativeSelection(useNativeSelection != 0);
    // Check boxes and collapsible groups exist only in view class 1. Virtual rows get no check
    // boxes, because they have no nodes in the model that could hold the state.
    if (viewClass == 1) {
        model->hasCheckBoxes = showCheckBoxes && !UsesVirtualRows();
        element->SetCollapsibleGroups(collapsibleGroups != 0, model);
    }
    return Base::CreateItem(container);
}

void WListBox::DestroyItem() {
    // The timers stop and the editor closes while the element still exists, since their code works
    // with it.
    hotTimer.Stop();
    editWait.Stop();
    CloseEditor();
    element.reset();
    columnAreaWidth = -1;
    Base::DestroyItem();
}

IUserInterfaceMgr* WListBox::GetUIMgr() const {
    const _ICmnUI_UIItemContainer* container = GetItemContainer();
    ICmnUI_FrameWrkMgr* manager =
        container ? const_cast<_ICmnUI_UIItemContainer*>(container)->GetFrameWrkMgr() : nullptr;
    return InterfaceOf<IUserInterfaceMgr>(manager);
}

// Rows

// The number of a row, not counting groups. The row must not be a group. -1: the index is invalid.
int WListBox::NumberOf(const TmsItemIndex& index) const {
    if (!index.IsValid()) return -1;
    // Virtual rows have no items in the model and no groups, so the row of the index already is
    // the number.
    if (UsesVirtualRows()) return index.GetRow();
    const ListItem* item = model->ItemFromIndex(index);
    return item ? item->leafIndex : -1;
}

WXmlNode WListBox::NodeOf(const TmsItemIndex& index) {
    if (!index.IsValid() || !model) return {};
    if (UsesVirtualRows()) return GetPaintedNode(static_cast<Row>(index.GetRow()));
    const ListItem* item = model->ItemFromIndex(index);
    return item ? item->node : WXmlNode();
}

TmsItemIndex WListBox::IndexOfNumber(long long row) const {
    // The range is checked before the conversion to int, so a large number cannot turn into the
    // number of an existing row. An invalid index stands for "no such row".
    if (!model || row < 0 || row >= model->leafCount) return {};
    const auto number = static_cast<int>(row);
    if (UsesVirtualRows()) {
        const auto index = model->GetChildIndex(number, model->GetRoot());
        return index ? *index : TmsItemIndex();
    }
    const ListItem* item = model->ItemAtLeafIndex(number);
    return item && item->index ? *item->index : TmsItemIndex();
}

TmsItemIndex WListBox::IndexOfGuid(const Str& guid) const {
    if (guid.IsEmpty()) return {};
    if (UsesVirtualRows()) return IndexOfNumber(KeyToRow(guid));
    const ListItem* item = model ? model->FindByGuid(guid) : nullptr;
    return item && item->index ? *item->index : TmsItemIndex();
}

WListBox::Str WListBox::GetRowKey(int row) {
    if (UsesVirtualRows()) return Base::GetRowKey(row);
    const ListItem* const item = model ? model->ItemAtLeafIndex(row) : nullptr;
    return item ? item->guid : Str();
}

int WListBox::FindRowByKey(const Str& name) {
    if (UsesVirtualRows()) return Base::FindRowByKey(name);
    const ListItem* const item = model && !name.IsEmpty() ? model->FindByGuid(name) : nullptr;
    // Groups have GUIDs as well, but they are not counted as rows, so the GUID of a group gives
    // -1.
    return item && !item->isGroup ? item->leafIndex : -1;
}

WListBox::FormerRows WListBox::TakeFormerRows() {
    if (UsesVirtualRows()) return Base::TakeFormerRows();
    // The GUIDs are copied, because the next reset of the model replaces the rows that they belong
    // to.
    return {model->CopyGuids(), 0, model->leafCount};
}

WXmlNode WListBox::GetItemNode(Row row) {
    if (UsesVirtualRows()) return Base::GetItemNode(row);
    const ListItem* item = model && row < static_cast<Row>(model->leafCount)
                               ? model->ItemAtLeafIndex(static_cast<int>(row))
                               : nullptr;
    return item ? item->node : WXmlNode();
}

// Searches only with the source's delegate "virtualSearchToIndex". The base class would also search the rows
// itself.
bool WListBox::SearchToIndex(const Str& text, Row& row, Row first, Row last) {
    using Search = TmsUtils::Delegate<Row(const Str&, Row, Row)>;
    if (const auto* search = virtualSearchToIndex->TryGet<Search>(); search && *search)
        row = (*search)(text, first, last);
    // Without a delegate, `row` keeps the value that the caller has put in. The caller must
    // therefore pass kNoRow in it to get false for "not found".
    return row != kNoRow;
}

void WListBox::OnItemsChanged() {
    if (!element || !columnCount) return;
    const bool isVirtual = UsesVirtualRows();
    constexpr Row limit = 0x7FFFFFFF;
    // The model counts in int. A source with 3000000000 rows is cut to 2147483647, so the number
    // cannot become negative.
    model->virtualRowCount = isVirtual ? static_cast<int>(std::min(GetItemCount(), limit)) : 0;
    // These values belong to row numbers, and after the change the same number may stand for
    // another row.
    imageRows.clear();
    paintedRow = {};
    lastHotRow = {};
    UpdateFitSize();
    const WXmlNode& root = items.GetValue();
    // Marks and selected rows are read before the reset, as numbers of the former rows. Together
    // with the former keys, they allow each row to be found again at its new place.
    TmsControls::RowMarks marks = element->GetMarks();
    const std::vector<int> chosen = GetSelectedNumbers();
    const bool isMarked = !chosen.empty() || marks != TmsControls::RowMarks();
    // Copying the keys of a long list costs time, so it is skipped for XML rows if there is
    // neither a selection nor a mark to restore.
    const FormerRows former = isMarked || isVirtual ? TakeFormerRows() : FormerRows();
    model->BeginReset();
    model->SetItems(root);
    if (!isVirtual && !model->leafCount && !root.DoesNodeExist(L"itemData") &&
        root.DoesNodeExist(L"container/itemData"))
        LogFault(L"no rows are shown; \"items\" must be the <container> that directly contains them");
    if (!isVirtual) CheckRows(model->columnAttributes);
    const bool hasGroups = !isVirtual && ApplyGroupStates();
    model->EndReset();
    if (!isVirtual) element->SetHasGroups(hasGroups);
    if (autoHeight) InvalidateParentLayout();
    {
        // Within this block the program selects rows, not the user, so the changes must not be
        // written back to the binding. The guard ends before the bindings are updated below.
        const UnwrittenChange::ByProgram guard(selectionChange);
        for (const int row : chosen) element->SelectItem(IndexOfNumber(FindAgain(former, row)));
        UpdateMarks(marks, former);
        element->SetMarks(marks);
        RecordSelectedRowKeys();
    }
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    // Applies the check marks and the selection to the new rows, even if these values have not changed.
    checkedItems.Update(false);
    if (alive) OnCheckedItemsChanged();
    if (alive) DropRemovedSelection();
    if (alive) currentSelection.Update(false);
    // The value of a OneTime binding is not applied to new rows again. Then only the rows that
    // were found again above stay selected.
    if (alive && currentSelection.GetBindType() != OneTime) OnCurrentSelectionChanged();
    if (alive && element) UpdateColumnWidths(true);
    if (alive && element) FollowEditedRow();
}

// Expands or collapses each group as its node in "items" says. False: there are no groups.
bool WListBox::ApplyGroupStates() {
    bool hasGroups = false;
    // A lambda cannot call itself by name, so it gets itself as an argument. It goes down into
    // groups within groups and skips plain rows; the empty index below gives the root.
    const auto visit = [&](auto& self, const ListItem& parent) -> void {
        for (const auto& item : parent.children) {
            if (!item->isGroup) continue;
            hasGroups = true;
            if (item->collapsed)
                element->CollapseGroup(*item->index);
            else
                element->ExpandGroup(*item->index);
            self(self, *item);
        }
    };
    if (const ListItem* root = model->ItemFromIndex({})) visit(visit, *root);
    return hasGroups;
}

// Selection

void WListBox::OnCurrentSelectionChanged() {
    if (!element) return;
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    // The edited row is looked up anew, because its number may have changed since the editor was
    // opened. -1 says that no editor is open.
    const bool isEditedRowSelected =
        KeepEditedRowSelected(editorDialog.IsEmpty() ? -1 : NumberOf(Find(editedCell.row)));
    if (!alive || !element) return;
    ApplySelection();
    // An open editor goes to the selected row, because the source gives the next name to this row.
    if (isEditedRowSelected || GetSelectedRows().empty() || element->GetElement()->HasFocus()) return;
    CloseEditor();
    if (alive) EditSelectedRow();
}

void WListBox::ApplySelection() {
    const UnwrittenChange::ByProgram guard(selectionChange);
    std::vector<TmsItemIndex> newSelection;
    // A node whose GUID is not among the rows is skipped. The selection may thus be smaller than
    // the value of the binding, or empty.
    for (const WXmlNode& node : RowsIn(currentSelection.GetValue()))
        if (const TmsItemIndex row = IndexOfGuid(node.Attribute(L"@guid").GetString()); row.IsValid())
            newSelection.push_back(row);
    // If the source returns the selection that this list has just written, the list must not scroll, nor
    // select another row with the same GUID.
    const auto namesOf = [&](const std::vector<TmsItemIndex>& rows) {
        std::vector<Str> names;
        for (const TmsItemIndex& row : rows) names.push_back(GetRowKey(NumberOf(row)));
        // Sorting makes the comparison independent of the order. Rows A and B that come back from
        // the source as B and A count as the same selection.
        std::ranges::sort(names);
        return names;
    };
    if (namesOf(newSelection) == namesOf(GetSelectedRows())) return;
    element->ClearSelection();
    for (const TmsItemIndex& row : newSelection) element->SelectItem(row);
    RecordSelectedRowKeys();
    // With several rows, the list scrolls to the last one in the order of the binding's value.
    if (!newSelection.empty()) element->EnsureVisible(newSelection.back());
}

std::vector<TmsItemIndex> WListBox::GetSelectedRows() const {
    std::vector<TmsItemIndex> rows;
    element->GetSelectedItems(rows, 0);
    return rows;
}

void WListBox::WriteSelection() {
    // The pending change is dropped first, because this call settles it, even if it returns early
    // on the next line.
    selectionChange.Drop();
    if (!element || (navigableList && IsComposite())) return;
    const std::vector<TmsItemIndex> rows = GetSelectedRows();
    RecordSelectedRowKeys();
    currentSelection.SetValue(MakeSelection(rows));
}

bool WListBox::WritePending() {
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    selectionChange.Write();
    if (alive) checkChange.Write();
    // False tells the caller that the control may be gone and that it must not go on using
    // members. Activate and the drop handler depend on this.
    return alive && Base::WritePending();
}

std::vector<int> WListBox::GetSelectedNumbers() const {
    std::vector<int> numbers;
    for (const TmsItemIndex& row : GetSelectedRows()) numbers.push_back(NumberOf(row));
    return numbers;
}

void WListBox::RecordSelectedRowKeys() {
    if (!UsesVirtualRows() || !HasRowKeys()) return;
    std::vector<int> chosen = GetSelectedNumbers();
    // The marks can name a row that is not selected. Its key is recorded too, so that this place
    // can also be found again after the rows have changed.
    chosen.push_back(element->GetMarks().placeWithoutCurrent);
    RecordRowKeys(chosen);
}

// Returns a copy of a single row's node, or a container with copies of several nodes. For virtual rows, the
// nodes have only the keys.
WXmlNode WListBox::MakeSelection(const std::vector<TmsItemIndex>& rows) {
    if (rows.empty()) return {};
    const bool isVirtual = UsesVirtualRows();
    const auto keyNode = [this](const TmsItemIndex& row) {
        return MakeKeyNode(IndexToKey(static_cast<Row>(row.GetRow())));
    };
    if (rows.size() == 1) return isVirtual ? keyNode(rows[0]) : NodeOf(rows[0]).Clone(true);
    // The container is created in the document that the rows belong to. The key nodes of virtual
    // rows belong to no such document, so `rowDocument` is used for them.
    const WXmlNode container =
        (isVirtual ? rowDocument : NodeOf(rows[0]).GetOwnerDocument()).CreateNode(L"container");
    WXmlNodeList nodes;
    // Key nodes have just been made and can be moved into the container. Nodes of real rows must
    // stay in `items`, so they are collected here and copied by AppendCopies.
    for (const TmsItemIndex& row : rows)
        if (isVirtual)
            container.Graft(keyNode(row));
        else
            nodes.Add(NodeOf(row));
    TmsXml::AppendCopies(container, nodes);
    return container;
}

// The Return key calls Ok for each visible control of the container. Only the list with the focus activates
// its row.
void WListBox::Ok() {
    if (element && element->IsActiveList())
        Activate();
    else
        currentSelection.OnCommit();
}

void WListBox::Activate() {
    if (!element) return;
    if (GetSelectedRows().empty()) return;
    const auto alive = GetWeak<WCmnUI_UIItem>(this);
    // Tracking is on only while the selection is written. Simply moving through the rows writes
    // the selection as well, but must not count as use.
    currentSelection.Tracker().Suspend(false);
    // In a drop list, the chosen row is written even if it was already selected. The user may be changing
    // several objects, and the selected row may be the value of only one of them.
    if (isDropList) WriteSelection();
    // After a failed write the members must not be touched, so the tracker is left alone and the
    // event does not fire. Otherwise the event comes last, when its handler can already read the
    // new selection.
    if (!alive || !WritePending()) return;
    currentSelection.Tracker().Suspend(true);
    onItemActivate.Fire();
}

void WListBox::OnHotTimer() {
    hotTimer.Stop();
    if (!element) return;
    TmsItemIndex hot;
    element->GetHotItem(hot);
    // A row is reported once while the mouse stays on it. OnItemsChanged and leaving the list
    // clear `lastHotRow`, after which the same row is reported again.
    if (!hot.IsValid() || hot == lastHotRow) return;
    lastHotRow = hot;
    hotTrackItem.WriteState(CopyRowNode(NodeOf(hot), static_cast<Row>(hot.GetRow())));
}

// Layout

LayoutProperties WListBox::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    if (!IsItemVisible()) return {};
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CSize custom = customSize;
    // A part of `customSize` that is -1 is not set. With the defaults this gives 100 by 150 units
    // before scaling, the height being `minHeight`. A `fitCaptionMaxWidth` of 0 or more replaces
    // both parts by the fitted size.
    const CSize units = fitCaptionMaxWidth >= 0 ? fitTotal
                                                : CSize(custom.cx == -1 ? 100 : custom.cx,
                                                        custom.cy == -1 ? minHeight : custom.cy);
    LayoutProperties properties;
    properties.preferred = properties.minimum = DpiScale::ScaleSize(metrics, units.cx, units.cy);
    properties.maximum = CSize(LayoutProperties::endless, LayoutProperties::endless);
    properties.StretchHorizontally();
    properties.StretchVertically();
    if (autoHeight && custom.cy == -1 && element && model) {
        CSize needed = properties.maximum;
        element->MeasureRows(needed, properties.preferred, model->leafCount);
        measuredSize = needed;
        // The measured height can raise the preferred height, but not lower it, so a list with few
        // rows keeps at least `minHeight`.
        properties.preferred.cy = std::max(properties.preferred.cy, needed.cy);
        properties.maximum.cy = std::max(properties.maximum.cy, needed.cy);
    }
    if (maxHeight >= 0) {
        const int limit = DpiScale::ScaleVertical(metrics, maxHeight);
        // The limit goes before `minHeight` and the measured rows. Example without scaling: a
        // minimum of 150, rows of 400 and a `maxHeight` of 300 give a preferred height of 300.
        // With a `maxHeight` of 100, the minimum is 100 too.
        for (CSize* size : {&properties.preferred, &properties.minimum, &properties.maximum})
            size->cy = std::min<int>(size->cy, limit);
    }
    const CRect padding = GetPadding();
    // The padding is added after the limit, so `maxHeight` applies to the element without its
    // padding.
    properties.Inflate({padding.left + padding.right, padding.top + padding.bottom});
    ApplyScheme();
    return properties;
}

void WListBox::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    if (!element) return;
    // The spacing depends on the width that the list has just received, so it is computed again
    // after each layout.
    if (useExcessWidth) ApplyItemSpacing();
    UpdateColumnWidths(false);
    element->Update();
    if (autoHeight && measuredSize.cy) {
        // The new column widths may require a scroll bar.
        CSize needed;
        element->MeasureRows(needed, measuredSize, model->leafCount);
        // The new size is stored before the comparison. Another layout is requested only if the
        // size has changed, so the layouts come to an end as soon as two measurements agree.
        if (std::exchange(measuredSize, needed) != needed) InvalidateParentLayout();
    }
}

void WListBox::InvalidateLayoutMetrics() {
    Base::InvalidateLayoutMetrics();
    if (!element) return;
    // Sizes in pixels are no longer valid after a change of the metrics. Resetting the width keeps
    // the former value from being taken for the current one, and the calls below compute the rest
    // again.
    columnAreaWidth = -1;
    UpdateFitSize();
    OnIconSizeChanged();
    ApplyItemSpacing();
    UpdateColumnWidths(true);
}

void WListBox::OnSizeChanged() {
    InvalidateParentLayout();
    InvalidateItem(1);
}

void WListBox::OnViewModeChanged() {
    const Str& mode = viewMode;
    // The class is chosen once, because the element is created with it. A later change of the mode
    // can still switch the drop list flags, but not the class: a list created as "report" stays in
    // class 1.
    if (!viewClass) viewClass = IsRowView(mode) ? 1 : 2;
    isCustomDraw = mode == L"customDraw";
    isDropList = isCustomDraw || mode == L"droplist" || mode == L"droplistOwnerDraw";
    if (!element) return;
    iconSize.Update(true);
    itemSpacing.Update(true);
}

void WListBox::ApplyScheme() {
    if (!element) return;
    const Glazier::SchemeColors& colors = Glazier::Schemes().GetColors();
    std::vector<uint32_t> table;
    // The element's table begins at Color_Field, so its entries are shifted against those of the
    // scheme by the value of this constant.
    for (size_t i = Glazier::Color_Field; i < colors.size(); ++i) table.push_back(colors[i].ToSkColor());
    element->SetScheme(table);
}

void WListBox::OnColorSchemeChanged() {
    Base::OnColorSchemeChanged();
    ApplyScheme();
}

}  // namespace Framework::UI::Experimental
