/*
 * Shows a scrolling list of rows in one platform control and turns mouse, key and drag events into
 * hot, pressed, focused and dropped rows. The control asks for sizes and painting through request
 * callbacks, while its events go to mixinHost, which passes them to this class. Two numberings run
 * side by side: a row is a position as shown, an index names an item, and RowToIndex and
 * IndexToRow convert between them. A change of the items clears the caches, carries the marks over
 * and only then updates the dependent bindings. Event handlers may destroy the list, so methods
 * that run them check a weak pointer before they touch members again.
 */
#include "xplatform/lists/ContentListBox.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "include/core/SkCanvas.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"
#include "xplatform/lists/NavigableList.h"

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WContentListBox>> contentListBox_factoryfactory(L"contentListBox");

}  // namespace

BindingMap WContentListBox::GetBindingMap() {
    using C = WContentListBox;
    // Built once and shared by all lists. EnsureVisibleStep takes the default -1 of
    // "ensureVisible" as no row.
    static const BindingMapDestructor map{
        Prop(L"editors", &C::editors),
        Prop(L"hotTrackItem", &C::hotTrackItem),
        Prop(L"hotTrackInterval", &C::hotTrackInterval, -1),
        Prop(L"multipleSelect", &C::multipleSelect),
        Prop(L"headersVisible", &C::headersVisible, 1),
        Prop(L"minHeight", &C::minHeight, 150),
        Prop(L"autoHeight", &C::autoHeight),
        Prop(L"iconSize", &C::iconSize),
        Prop(L"viewMode", &C::viewMode, L"report"),
        Prop(L"isEditing", &C::isEditing),
        Prop(L"itemToEdit", &C::itemToEdit, -1),
        Prop(L"ensureVisible", &C::ensureVisible, -1),
        Prop(L"scroll", &C::scroll),
        Prop(L"scrollSpeed", &C::scrollSpeed, 1),
        Prop(L"autoScrollSpeed", &C::autoScrollSpeed, 20),
        Prop(L"indentationWidth", &C::indentationWidth),
        Prop(L"horizontalStretch", &C::horizontalStretch),
        Event<void()>(L"onBeginDrag", &C::onBeginDrag),
        Prop(L"onDragEnter", &C::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &C::onDragLeave),
        Prop(L"onDragOver", &C::onDragOver),
        Prop(L"onDrop", &C::onDrop),
        Prop(L"dropPosition", &C::dropPosition),
        Prop(L"useOverDropPosition", &C::useOverDropPosition, 1),
        Prop(L"shouldEditNextItem", &C::shouldEditNextItem, 1),
        Event<void()>(L"onItemActivate", &C::onItemActivate),
        Event<void(KeyEvent)>(L"onKey", &C::onKey),
        PassiveEvent<void(unsigned, bool&)>(L"wantKey", &C::wantKey),
    };
    return map;
}

// Each delegate names the method that applies a changed property. Several of these can run before
// CreateItem, when there is no element yet, and therefore test for it.
WContentListBox::WContentListBox(WCmnUI_GlobalItemProperties& properties)
    : Base(properties),
      editors(TmsUtils::MakeDelegate<&WContentListBox::OnEditorsChanged>(this)),
      minHeight(TmsUtils::MakeDelegate<&WContentListBox::OnSizeRulesChanged>(this)),
      autoHeight(TmsUtils::MakeDelegate<&WContentListBox::OnSizeRulesChanged>(this)),
      iconSize(TmsUtils::MakeDelegate<&WContentListBox::OnIconSizeChanged>(this)),
      viewMode(TmsUtils::MakeDelegate<&WContentListBox::OnViewModeChanged>(this)),
      isEditing(TmsUtils::MakeDelegate<&WContentListBox::OnIsEditingChanged>(this)),
      itemToEdit(TmsUtils::MakeDelegate<&WContentListBox::OnItemToEditChanged>(this)),
      ensureVisible(TmsUtils::MakeDelegate<&WContentListBox::EnsureVisibleStep>(this)),
      mixinHost(std::make_unique<CrossplatformWindowLessItemMixinHost>(*this)),
      handlerKey(WCmnUI_Guid::NewGuid().GetString()) {
    hotTimer.Subscribe(TmsUtils::MakeDelegate<&WContentListBox::OnHotTimer>(this));
    autoScrollTimer.Subscribe(TmsUtils::MakeDelegate<&WContentListBox::EnsureVisibleStep>(this));
    currentSelection.Tracker().Enable(true);
    currentSelection.Tracker().SetActivityProperty(L"control", L"contentListBox");
    currentSelection.Tracker().Suspend(true);
    FillEventHandlers();
    scroll.DisableOnlyWriteNewValues();
    dropPosition.DisableOnlyWriteNewValues();
    onDragOver.DisableOnlyWriteNewValues();
    onDrop.DisableOnlyWriteNewValues();
    mixinHost->index = 3;
}

WContentListBox::~WContentListBox() {
    EndLifetime();
    navigableList.reset();  // must be destroyed before mixinHost, where the parts of its rows are registered
    mixinHost->DetachEventListeners(handlerKey, IPlatformElement::EventHandlers());
}

// Runs in the constructor, long before there is a window. The handlers become active when
// CreateItem hands the root handlers of mixinHost to the platform control.
void WContentListBox::FillEventHandlers() {
    IPlatformElement::EventHandlers handlers;
    handlers.onSize = [this](int, int, EventResult&) { Refresh(); };
    handlers.onKey = [this](const KeyEvent& event, EventResult&) { OnKeyEvent(event); };
    handlers.onMouseMove = [this](const MouseEvent& event, EventResult&) { OnMouseMove(event); };
    handlers.onMouseLeave = [this](const MouseEvent&, EventResult&) { SetHotRow(noRow); };
    handlers.onButtonDown = [this](const MouseEvent& event, EventResult&) { OnButtonDown(event); };
    handlers.onWheel = [this](const MouseEvent& event, EventResult&) { OnWheel(event); };
    handlers.onDragEnter = [this](const DragEvent& event, EventResult& result) {
        OnDragEnterEvent(event, result);
    };
    handlers.onDragLeave = [this](EventResult& result) { OnDragLeaveEvent(result); };
    handlers.onDragOver = [this](const DragEvent& event, EventResult& result) {
        OnDragOverEvent(event, result);
    };
    handlers.onDrop = [this](const IPlatformElement::DropEvent& event, EventResult& result) {
        OnDropEvent(event, result);
    };
    // The destructor detaches this set by the same key, so the key must not change during the life
    // of the list.
    mixinHost->AttachEventListeners(handlerKey, handlers);
}

IUserInterfaceMgr* WContentListBox::GetUIMgr() const {
    return InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
}

// The control as an item of its container

int WContentListBox::CreateItem(_ICmnUI_UIItemContainer& container) {
    // The control calls these whenever it needs a value, so a changed rowHeight or rowCount need
    // not be copied to it.
    IPlatformContentListBoxControl::RequestHandlers requests;
    requests.paint = [this](SkCanvas* canvas) { Paint(canvas); };
    requests.getRowCount = [this] { return rowCount; };
    // A current row of -1 means none, and the control is then told row 0.
    requests.getFocusRow = [this] { return std::max(marks.current, 0); };
    requests.getRowHeight = [this] { return rowHeight; };
    requests.getContentWidth = [this] { return contentWidth; };
    requests.getIndentation = [this] { return GetIndentation(); };
    requests.isHorizontallyStretched = [this] { return horizontalStretch == 1; };
    IPlatformContentListBoxControl::EventHandlers events;
    events.element = mixinHost->RootEventHandlers();
    // The initializer copies the root handler before the assignment replaces it. Without the copy,
    // the new handler would call itself.
    events.element.onButtonDown = [this, callListeners = events.element.onButtonDown](const MouseEvent& event,
                                                                                      EventResult& result) {
        // RowFromY returns an index, which has to be turned back into a row. A press below the
        // last row, or with a button other than 1, leaves -1.
        marks.pressed = event.button == 1 ? IndexToRow(RowFromY(event.y)) : -1;
        pressPoint = CPoint(event.x, event.y);
        callListeners(event, result);  // a part of the row may handle the press
    };
    events.common = mixinHost->CommonEventHandlers();
    // Scrolling moves the rows, so the open editor has to follow its row.
    events.onScrollbarChanged = [this](ScrollbarOrientation) { MoveEditor(); };

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().contentListBoxControl;
    // Without a creator or a control, the creation ends here with 0, before any binding is
    // updated.
    element = create ? create(window, requests, events) : nullptr;
    if (!element) return 0;

    OnItemCreated();
    shouldEditNextItem.InitValue();
    minHeight.Update(false);
    autoHeight.Update(false);
    // From here on the updates may call change handlers that scroll or refresh, which is why the
    // element is created first.
    items.Update(true);
    iconSize.InitValue();
    multipleSelect.Update(false);
    headersVisible.Update(false);
    hotTrackInterval.Update(false);
    viewMode.Update(true);
    StartHotTimer();
    return Base::CreateItem(container);
}

void WContentListBox::DestroyItem() {
    // Timers and the pending navigation stop first, so that none of them runs while the list is
    // being taken apart.
    hotTimer.Stop();
    autoScrollTimer.Stop();
    navigateTask.reset();
    const Alive alive = GetWeakThis();
    // Ending the edit may run handlers that destroy the list. In that case nothing below may be
    // touched.
    EndEdit();
    if (!alive) return;
    element.reset();
    // Makes EnsureVisibleStep wait for the first Paint again if the item is created anew.
    isPainted = false;
    if (navigableList) navigableList->Clear();
    paintedRows.clear();
    Base::DestroyItem();
}

int WContentListBox::OnItemSetFocus() {
    reportedHotRow = noRow;
    StartHotTimer();
    const Alive alive = GetWeakThis();
    WNavigableListEntryBase* const first = navigableList ? navigableList->GetEntry(0) : nullptr;
    // The entry is told before the base class. If its handlers destroy the list, the result is 0
    // and the base class is not called.
    if (first) first->OnItemSetFocus();
    return alive ? Base::OnItemSetFocus() : 0;
}

int WContentListBox::OnItemKillFocus() {
    hotTimer.Stop();
    const Alive alive = GetWeakThis();
    if (navigableList) navigableList->OnListKillFocus();
    return alive ? Base::OnItemKillFocus() : 0;
}

void WContentListBox::InvalidateLayoutMetrics() {
    Base::InvalidateLayoutMetrics();
    // The height of a row is scaled by the metrics, so it has to be computed again.
    if (element) OnIconSizeChanged();
}

LayoutProperties WContentListBox::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    LayoutProperties properties;
    if (!IsItemVisible()) return properties;
    iconSize.Update(false);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CSize least(metrics.ScaleH(100), metrics.ScaleV(minHeight));
    properties.minimum = properties.preferred = least;
    properties.maximum = CSize(LayoutProperties::endless, LayoutProperties::endless);
    if (autoHeight) {
        // The product is formed in 64 bits, because 200,000,000 rows of 20 pixels make
        // 4,000,000,000, more than an int holds. A negative icon size counts as 0.
        const int all = ClampToInt(static_cast<long long>(rowCount) * std::max(GetScaledIconSize(), 0));
        properties.preferred.cy = std::max(all, static_cast<int>(least.cy));
        // Keeps the maximum from falling below the preferred height when the rows need more than
        // `endless`.
        properties.maximum.cy = std::max(all, LayoutProperties::endless);
    }
    properties.StretchHorizontally();
    properties.StretchVertically();
    const CRect padding = GetPadding();
    // The padding is added last, on top of the sizes computed for the rows.
    properties.Inflate(CSize(padding.left + padding.right, padding.top + padding.bottom));
    return properties;
}

void WContentListBox::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    Refresh();
}

// Sizes

int WContentListBox::GetScaledIconSize() const {
    // Without an icon size, the height that OnIconSizeChanged has derived from the font applies.
    return iconSize ? GetLayoutMetrics().ScaleV(iconSize) : rowHeight;
}

int WContentListBox::GetIndentation() const {
    return indentationWidth ? GetLayoutMetrics().ScaleV(indentationWidth) : defaultIndentation;
}

void WContentListBox::OnSizeRulesChanged() {
    InvalidateParentLayout();
    InvalidateItem(true);
}

// The scroll offset is counted in rows and read before rowHeight changes. An offset of 2.5 rows is
// pixel 50 at a height of 20 and becomes pixel 75 at a height of 30.
void WContentListBox::OnIconSizeChanged() {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    // The row at the top stays there when the height of the rows changes.
    const float firstRow = element ? element->GetScrollRowOffset() : 0;
    if (iconSize) {
        rowHeight = defaultIndentation = metrics.ScaleV(iconSize);
    } else {
        defaultIndentation = 1;
        rowHeight = metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4);
    }
    // The known width belongs to the former row size.
    contentWidth = 0;
    if (autoHeight) InvalidateParentLayout();
    Refresh();
    if (element)
        element->SetScrollPos(vertical,
                              static_cast<int>(std::round(firstRow * static_cast<float>(rowHeight))));
}

// Rows

void WContentListBox::OnItemsChanged() {
    // Taken before anything is cleared, since UpdateMarks needs the former rows to carry the marks
    // over to the new ones.
    const FormerRows former = TakeFormerRows();
    ResetNavigableEntries();
    // The cached indexes belong to the former items. RowToIndex fills the cache again on demand.
    indexOfRow.clear();
    rows = WXmlNodeList();
    rowOrder.clear();
    hotRow = reportedHotRow = lastMouseRow = noRow;
    indentationWidth.Notify();
    indentationWidth.Update(true);
    // Rows are counted in int, so a larger number of items is cut off at INT_MAX.
    const int count = static_cast<int>(std::min<Index>(GetItemCount(), INT_MAX));
    // Stores the new count and compares it with the old one. The layout depends on the count only
    // with "autoHeight".
    if (std::exchange(rowCount, count) != count && autoHeight) InvalidateParentLayout();
    contentWidth = 0;
    UpdateMarks(marks, former);
    SetFocusRow(marks.current);
    Refresh();
    // These bindings come after the count and the marks, so that their handlers already see the
    // new rows.
    currentSelection.Update(true);
    hotTrackItem.Update(true);
    multipleSelect.Update(true);
    scrollSpeed.Update(true);
    autoScrollSpeed.Update(true);
    horizontalStretch.Update(true);
    FollowEditedItem();
}

void WContentListBox::ResetNavigableEntries() {
    paintedRows.clear();
    if (mixinHost->references) Base::ResetNavigableEntries();
}

// Remembers each answer until OnItemsChanged clears the cache. A change to the order of the rows
// must clear it too, or old indexes would be returned.
WContentListBox::Index WContentListBox::RowToIndex(int row) {
    const auto cached = indexOfRow.find(row);
    if (cached != indexOfRow.end()) return cached->second;
    const Index index = ShownRowToIndex(static_cast<Index>(row));
    return indexOfRow[row] = index;
}

int WContentListBox::IndexToRow(Index index) {
    const Index row = index == noRow ? noRow : IndexToShownRow(index);
    // A result at or beyond rowCount counts as not shown: with 10 rows, row 12 becomes -1.
    return row < static_cast<Index>(rowCount) ? static_cast<int>(row) : -1;
}

WContentListBox::Str WContentListBox::GetRowKey(int row) {
    // The range is checked first, so callers may pass -1 and get an empty key.
    return row >= 0 && row < rowCount ? IndexToKey(RowToIndex(row)) : Str();
}

int WContentListBox::FindRowByKey(const Str& name) {
    const int item = name.IsEmpty() ? -1 : KeyToRow(name),
              row = item < 0 ? -1 : IndexToRow(static_cast<Index>(item));
    // Reads the key back, so a row counts as found only if it really carries this name. For row -1
    // the key is empty, and an empty name therefore also gives -1.
    return GetRowKey(row) == name ? row : -1;
}

// Sets the row from which the arrow keys continue.
void WContentListBox::SetFocusRow(int row) {
    marks.SetCurrent(row);
    // Besides the place of the focus, the selected items are recorded. They are kept as indexes
    // and are converted here, because RecordRowKeys takes rows.
    std::vector<int> chosen{marks.placeWithoutCurrent};
    for (const Index index : selectedRows) chosen.push_back(IndexToRow(index));
    RecordRowKeys(chosen);
}

WContentListBox::Index WContentListBox::RowFromY(int y) {
    if (!element || rowHeight <= 0) return noRow;
    // Adds the scroll position to get a place in the whole list. Scrolled by 95 with y = 10 and
    // rows of 20 pixels, the place is 105, which is row 5.
    const int place = element->GetScrollPos(vertical) + y;
    const int row = place / rowHeight;
    // The test of `place` is needed because integer division rounds towards zero: -5 / 20 is 0 and
    // would hit the first row.
    return place >= 0 && row < rowCount ? RowToIndex(row) : noRow;
}

// Scrolls vertically to show a rectangle. Returns by how many pixels the scroll position has changed,
// negative towards the first row.
int WContentListBox::ScrollTo(const CRect& rect) {
    const CRect visibleRect = GetVisibleRect();
    // Pixels that stick out at the bottom scroll forward, those at the top scroll back. A
    // rectangle from 190 to 210 in a view from 0 to 200 gives below = 10 and above = 0.
    const int below = std::max<int>(rect.bottom - visibleRect.bottom, 0);
    const int above = std::max<int>(visibleRect.top - rect.top, 0);
    if (!below && !above) return 0;
    const int position = element->GetScrollPos(vertical);
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp does
    // not allow. The clamped position may move less than asked, so the difference is returned.
    const int newPosition =
        std::clamp(position + below - above, element->GetScrollMin(vertical),
                   std::max(element->GetScrollMin(vertical), element->GetScrollMax(vertical)));
    element->SetScrollPos(vertical, newPosition);
    return newPosition - position;
}

// Scrolls the row "ensureVisible" into view. During a drag, a timer then continues with the next rows, so
// that the user can reach rows outside the view.
void WContentListBox::EnsureVisibleStep() {
    // A direct call, made when "ensureVisible" changes, thus replaces a step that is still
    // waiting.
    autoScrollTimer.Stop();
    const int row = ensureVisible;
    if (row == -1 || !element || !isPainted) return;  // the first Paint calls this again
    const bool isDragging = dropTarget.row != -1;
    CRect rect = GetRowRect(row);
    const int height = rect.Height();
    // Adds one row above and one below, so that a row at the edge still scrolls. With rows of 20
    // pixels, a row that ends at the lower edge moves the view by 20, and rowsMoved is 1.
    if (isDragging) rect.InflateRect(0, height);
    const int distance = ScrollTo(rect);
    const int rowsMoved = isDragging && height > 0 ? distance / height : 0;
    // Ends the chain at either end of the list, where ScrollTo can no longer move. It also keeps a
    // speed of 0 out of the division below.
    if (!rowsMoved || autoScrollSpeed <= 0) return;
    const Alive alive = GetWeakThis();
    // Writing the state may run handlers that destroy the list, hence the check before the timer
    // is started.
    ensureVisible.WriteState(row + rowsMoved);
    if (!alive) return;
    isAutoScrolling = true;
    // The wait grows with the distance, which keeps the pace even: at a speed of 20, one row gives
    // 1000 / 20 = 50 and two rows give 100.
    autoScrollTimer.Start(static_cast<unsigned>(std::abs(rowsMoved) * 1000LL / autoScrollSpeed));
}

// Pictures

void WContentListBox::UpdateAvailableForImageList() {
    watchedImages.Watch(WCmnUI_Control::GetImageList());
    ResetNavigableEntries();  // the entries may still show pictures of the previous image list
    InvalidateItem(false);
}

void WContentListBox::OnImageUpdated() {
    // Asks only for repainting. Rows, sizes and entries stay as they are.
    if (element) element->GetElement()->Invalidate(CRect(), false);
}

}  // namespace Framework::UI::Experimental
