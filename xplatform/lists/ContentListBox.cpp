#include "xplatform/lists/ContentListBox.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "buttons/IFlyoutConductor.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "include/core/SkCanvas.h"
#include "items/UIItemContainer.h"
#include "platform/drawing.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "xplatform/lists/NavigableList.h"

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WContentListBox>> contentListBox_factoryfactory(L"contentListBox");

constexpr auto upAndDown = ScrollbarOrientation::Vertical;
constexpr unsigned dropRowState = 16;

int ClampToInt(long long value) { return static_cast<int>(std::clamp<long long>(value, INT_MIN, INT_MAX)); }

TmsStringT<wchar_t> EscapeMarkup(const TmsStringT<wchar_t>& text) {
    std::wstring escaped;
    for (const wchar_t character : std::wstring_view(text.c_str())) {
        if (character == L'&')
            escaped += L"&amp;";
        else if (character == L'<')
            escaped += L"&lt;";
        else if (character == L'>')
            escaped += L"&gt;";
        else
            escaped += character;
    }
    return escaped.c_str();
}

}  // namespace

BindingMap WContentListBox::GetBindingMap() {
    using C = WContentListBox;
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
        Event<void()>(L"onDragLeave", &C::onDragLeave),
        Prop(L"onDragOver", &C::onDragOver),
        Prop(L"onDrop", &C::onDrop),
        Prop(L"dropPosition", &C::dropPosition),
        Prop(L"useOverDropPosition", &C::useOverDropPosition, 1),
        Prop(L"shouldEditNextItem", &C::shouldEditNextItem, 1),
        Event<void()>(L"onItemActivate", &C::onItemActivate),
        Event<void(KeyEvent)>(L"onKey", &C::onKey),
        Event<void(unsigned, bool&)>(L"wantKey", &C::wantKey),
    };
    return map;
}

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
    navigableList.reset();  // its rows' parts listen at the mixin host
    mixinHost->DetachEventListeners(handlerKey, IPlatformElement::EventHandlers());
    if (followedImages) followedImages->GetImageUpdatedEvent().Unsubscribe(this);
}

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
    mixinHost->AttachEventListeners(handlerKey, handlers);
}

IUserInterfaceMgr* WContentListBox::GetUIMgr() const {
    return InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
}

// The item

int WContentListBox::CreateItem(_ICmnUI_UIItemContainer& container) {
    IPlatformContentListBoxControl::RequestHandlers requests;
    requests.paint = [this](SkCanvas* canvas) { Paint(canvas); };
    requests.getRowCount = [this] { return rowCount; };
    requests.getFocusRow = [this] { return GetFocusRow(); };
    requests.getRowHeight = [this] { return rowHeight; };
    requests.getContentWidth = [this] { return contentWidth; };
    requests.getIndentation = [this] { return GetIndentation(); };
    requests.isHorizontallyStretched = [this] { return horizontalStretch == 1; };
    IPlatformContentListBoxControl::EventHandlers events;
    events.element = mixinHost->RootEventHandlers();
    events.common = mixinHost->CommonEventHandlers();
    events.onScrollbarChanged = [](ScrollbarOrientation) {};

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().contentListBoxControl;
    element = create ? create(window, requests, events) : nullptr;
    if (!element) return 0;

    OnItemCreated();
    shouldEditNextItem.InitValue();
    minHeight.Update(false);
    autoHeight.Update(false);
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
    hotTimer.Stop();
    autoScrollTimer.Stop();
    navigateTask.reset();
    const Alive alive = Tracked();
    EndEdit();
    if (!alive) return;
    element.reset();
    if (navigableList) navigableList->Clear();
    paintedRows.clear();
    Base::DestroyItem();
}

int WContentListBox::OnItemSetFocus() {
    reportedHotRow = noRow;
    StartHotTimer();
    const Alive alive = Tracked();
    WNavigableListEntryBase* const first = navigableList ? navigableList->GetEntry(0) : nullptr;
    if (first) first->OnItemSetFocus();
    return alive ? Base::OnItemSetFocus() : 0;
}

int WContentListBox::OnItemKillFocus() {
    hotTimer.Stop();
    const Alive alive = Tracked();
    if (navigableList) navigableList->OnListKillFocus();
    return alive ? Base::OnItemKillFocus() : 0;
}

void WContentListBox::InvalidateLayoutMetrics() {
    Base::InvalidateLayoutMetrics();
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
        const int all = ClampToInt(static_cast<long long>(rowCount) * std::max(GetScaledIconSize(), 0));
        properties.preferred.cy = std::max(all, static_cast<int>(least.cy));
        properties.maximum.cy = std::max(all, LayoutProperties::endless);
    }
    properties.StretchHorizontally();
    properties.StretchVertically();
    const CRect padding = GetPadding();
    properties.Inflate(CSize(padding.left + padding.right, padding.top + padding.bottom));
    return properties;
}

void WContentListBox::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    Refresh();
}

// Sizes

int WContentListBox::GetScaledIconSize() const {
    return iconSize ? GetLayoutMetrics().ScaleV(iconSize) : rowHeight;
}

int WContentListBox::GetIndentation() const {
    return indentationWidth ? GetLayoutMetrics().ScaleV(indentationWidth) : defaultIndentation;
}

void WContentListBox::OnSizeRulesChanged() {
    InvalidateParentLayout();
    InvalidateItem(true);
}

void WContentListBox::OnIconSizeChanged() {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const float firstRow = element ? element->GetScrollRowOffset() : 0;  // stays the first one
    if (iconSize) {
        rowHeight = defaultIndentation = metrics.ScaleV(iconSize);
    } else {
        defaultIndentation = 1;
        rowHeight = metrics.TextHeight(Glazier::Font_Default) + metrics.ScaleV(4);
    }
    contentWidth = 0;
    if (autoHeight) InvalidateParentLayout();
    Refresh();
    if (element)
        element->SetScrollPos(upAndDown,
                              static_cast<int>(std::round(firstRow * static_cast<float>(rowHeight))));
}

// Rows

void WContentListBox::OnItemsChanged() try {
    ResetNavigableEntries();
    indexOfRow.clear();
    rows = WXmlNodeList();
    rowOrder.clear();
    hotRow = reportedHotRow = lastMouseRow = noRow;
    indentationWidth.Notify();
    indentationWidth.Update(true);
    const int count = static_cast<int>(std::min<Index>(GetItemCount(), INT_MAX));
    if (std::exchange(rowCount, count) != count && autoHeight) InvalidateParentLayout();
    contentWidth = 0;
    Refresh();
    currentSelection.Update(true);
    hotTrackItem.Update(true);
    multipleSelect.Update(true);
    scrollSpeed.Update(true);
    autoScrollSpeed.Update(true);
    horizontalStretch.Update(true);
    FollowEditedItem();
} catch (...) {  // a source that fails leaves the list as far as it came
    TmsPlatform::LogCaught();
}

void WContentListBox::ResetNavigableEntries() {
    paintedRows.clear();
    if (mixinHost->references) Base::ResetNavigableEntries();
}

WContentListBox::Index WContentListBox::RowToIndex(int row) {
    const auto known = indexOfRow.find(row);
    if (known != indexOfRow.end()) return known->second;
    const Index index = ShownRowToIndex(static_cast<Index>(row));
    return indexOfRow[row] = index;
}

int WContentListBox::IndexToRow(Index index) {
    const Index row = index == noRow ? noRow : IndexToShownRow(index);
    return row < static_cast<Index>(rowCount) ? static_cast<int>(row) : -1;
}

WContentListBox::Index WContentListBox::RowFromY(int y) {
    if (!element || rowHeight <= 0) return noRow;
    const int place = element->GetScrollPos(upAndDown) + y;
    const int row = place / rowHeight;
    return place >= 0 && row < rowCount ? RowToIndex(row) : noRow;
}

// Brings the place into view, and tells how far it had to move for that.
int WContentListBox::ScrollTo(const CRect& rect) {
    const int below = std::max<int>(rect.bottom - visibleRect.bottom, 0);
    const int above = std::max<int>(visibleRect.top - rect.top, 0);
    if (!below && !above) return 0;
    const int position = element->GetScrollPos(upAndDown);
    const int newPosition =
        std::clamp(position + below - above, element->GetScrollMin(upAndDown),
                   std::max(element->GetScrollMin(upAndDown), element->GetScrollMax(upAndDown)));
    element->SetScrollPos(upAndDown, newPosition);
    return newPosition - position;
}

// While something is dragged, the neighbours come into view too, and the list goes on by itself.
void WContentListBox::EnsureVisibleStep() {
    autoScrollTimer.Stop();
    const int row = ensureVisible;
    if (row == -1 || !element || visibleRect.IsRectEmpty()) return;  // the first paint comes back to it
    const bool isDragging = dropTarget.row != -1;
    CRect rect = GetRowRect(row);
    const int height = rect.Height();
    if (isDragging) rect.InflateRect(0, height);
    const int distance = ScrollTo(rect);
    const int rowsMoved = isDragging && height > 0 ? distance / height : 0;
    if (!rowsMoved || autoScrollSpeed <= 0) return;
    const Alive alive = Tracked();
    ensureVisible = row + rowsMoved;
    if (!alive) return;
    isAutoScrolling = true;
    autoScrollTimer.Start(static_cast<unsigned>(std::abs(rowsMoved) * 1000LL / autoScrollSpeed));
}

// Painting

// Anew for each paint: a source may change its node in place.
std::set<WContentListBox::Index> WContentListBox::ReadSelectedRows() {
    std::set<Index> found;
    ForEachSelectedRow([&](int index, bool) {
        if (index >= 0) found.insert(static_cast<Index>(index));
    });
    return found;
}

// The selected row, else the first one.
int WContentListBox::GetFocusRow() {
    if (pressedRow != noRow) return std::max(IndexToRow(pressedRow), 0);
    return selectedRows.empty() ? 0 : std::max(IndexToRow(*selectedRows.begin()), 0);
}

void WContentListBox::Paint(SkCanvas* canvas) {
    if (!canvas) return;
    const bool isFirst = visibleRect.IsRectEmpty();
    visibleRect = SkiaUtility::SkIRectToCRect(SkiaUtility::GetBaseLayerRect(canvas));
    if (visibleRect.Width() == 0 && visibleRect.Height() == 0) return;

    const DCXCDC dc(canvas);
    WGlazier painter(GetLayoutMetrics());
    const auto background =
        Glazier::SchemeColorAt(IsItemEnabled() ? Glazier::Color_Field : Glazier::Color_Base);
    painter.FillSolidRect(dc, visibleRect, background);

    // The rows that can be seen, and one more on each side.
    int first = 0, last = -1;
    if (rowCount > 0 && rowHeight > 0) {
        const int top = GetRowRect(0).top;
        first = std::clamp((visibleRect.top - top) / rowHeight - 1, 0, rowCount - 1);
        last = std::clamp((visibleRect.bottom - top) / rowHeight + 1, 0, rowCount - 1);
    }
    // Sources are asked meanwhile, and may do anything.
    const Alive alive = Tracked();
    std::set<Index> selected = ReadSelectedRows(), painted;
    if (!alive) return;
    if (selected != selectedRows) pressedRow = noRow;
    selectedRows = std::move(selected);
    Index index = first <= last ? RowToIndex(first) : noRow;
    for (int row = first; alive && element && row <= last; ++row) {
        const CRect rect = GetRowRect(row);
        if (canvas->quickReject(SkiaUtility::CRectToSkRect(rect))) {
            if (index != noRow && paintedRows.contains(index)) painted.insert(index);  // it still shows
        } else {
            const Tms2D::Region clip(rect);
            DcxSelectClipRgn(dc, &clip);
            if (index == noRow) {
                painter.FillSolidRect(dc, rect, background);
            } else if (PaintRow(dc, row, index, rect, row == last)) {
                painted.insert(index);
            }
            DcxResetClipping(dc);
        }
        if (alive && row < last) index = index == noRow ? RowToIndex(row + 1) : NextShownIndex(index);
    }
    if (!alive || !element) return;
    if (!IsItemEnabled()) {
        canvas->drawColor(SK_ColorGRAY, SkBlendMode::kSaturation);
        canvas->drawColor(SkColorSetA(background.ToSkColor(), 0x99), SkBlendMode::kSrcOver);
    }
    for (const Index former : std::exchange(paintedRows, painted))
        if (navigableList && !painted.contains(former)) navigableList->HideEntry(former);
    mixinHost->PublishListenerRects();
    if (isFirst) EnsureVisibleStep();
}

// False: there is nothing to paint it with.
bool WContentListBox::PaintRow(const DCXCDC& dc, int row, Index index, const CRect& rect, bool isLast) {
    if (!navigableList) return false;
    const Alive alive = Tracked();
    navigableList->EnsureEntry(index, *this);
    WNavigableListEntryBase* const entry = alive && navigableList ? navigableList->GetEntry(index) : nullptr;
    if (!entry) return false;
    if (dropTarget.row != -1) {
        PaintDropRow(dc, *entry, row, index, rect, isLast);
    } else {
        const bool isSelected = selectedRows.contains(index);
        const unsigned state =
            (isSelected ? Glazier::State_Pressed : 0u) |
            (isSelected && element->GetElement()->HasFocus() ? Glazier::State_Focused : 0u) |
            (index == hotRow ? Glazier::State_Hot : 0u);
        entry->PaintEntry(dc, GetLayoutMetrics(), rect, state ? std::optional(state) : std::nullopt, isLast);
    }
    const CRect content = entry->GetContentRect();
    const int needed = entry->GetContentExtent().cx + std::abs(content.left - rect.left) +
                       std::abs(content.right - rect.right);
    if (needed > contentWidth && needed > rect.Width()) {
        contentWidth = needed;
        Refresh();
    }
    return true;
}

void WContentListBox::PaintDropRow(const DCXCDC& dc, WNavigableListEntryBase& entry, int row, Index index,
                                   const CRect& rect, bool isLast) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const bool isTarget = dropTarget.row == row && dropTarget.position == DropTarget::None;
    const bool isChecked = GetItemNode(index).Attribute(L"container/@check").GetBool();
    entry.PaintEntry(dc, metrics, rect, isTarget || isChecked ? std::optional(dropRowState) : std::nullopt,
                     isLast);
    if (!isAutoScrolling) PaintDropMark(dc, row, rect);
}

// Between two rows both paint their half of the mark.
void WContentListBox::PaintDropMark(const DCXCDC& dc, int row, const CRect& rect) {
    const auto isAt = [&](DropTarget::Position position, int target) {
        return dropTarget.position == position && dropTarget.row == target;
    };
    using ARGB = Theme::ARGB;
    const ARGB color = Glazier::SchemeColorAt(Glazier::Color_Highlight);
    WGlazier painter(GetLayoutMetrics());
    if (isAt(DropTarget::OnRow, row)) {
        const CRect two(2, 2, 2, 2);
        painter.DrawRectangleEx(dc, CRect(rect.left + 1, rect.top, rect.right - 1, rect.bottom), two, color,
                                ARGB(), ARGB(), two);
        return;
    }
    const bool isAbove = isAt(DropTarget::Above, row) || isAt(DropTarget::Below, row - 1);
    const bool isBelow = isAt(DropTarget::Below, row) || isAt(DropTarget::Above, row + 1);
    if (!isAbove && !isBelow) return;
    const int left = rect.left + dropTarget.level * GetIndentation();
    const int top = isAbove ? rect.top : rect.bottom - 1;
    const int radius = rowHeight / 4;
    painter.FillSolidRect(dc, CRect(left, top, rect.right, top + 1), color);
    painter.DrawEllipse(dc, CRect(left - radius, top - radius / 2, left, top + radius / 2), 2, ARGB(), color);
}

// Mouse

void WContentListBox::FireNavigableItemEvent(Row row, ListData::Event event, ListData::Item item) {
    pressedRow = row;
    Base::FireNavigableItemEvent(row, event, std::move(item));
}

void WContentListBox::SelectRow(Index index) {
    pressedRow = noRow;
    WXmlNode node = rowDocument.CreateNode(L"itemData");
    node.Attribute(L"@guid").SetString(IndexToKey(index));
    node.Attribute(L"@index").SetInt(ClampToInt(static_cast<long long>(index)));
    const Alive alive = Tracked();
    currentSelection.Tracker().Suspend(false);
    currentSelection = node;
    if (!alive) return;
    currentSelection.OnLostFocus();  // choosing a row is a commit, whatever the source waits for
    if (!alive) return;
    currentSelection.Tracker().Suspend(true);
    InvalidateItem(false);
}

void WContentListBox::ActivateRow(Index index) {
    const Alive alive = Tracked();
    SelectRow(index);
    if (alive) onItemActivate.Fire();
}

void WContentListBox::OnButtonDown(const MouseEvent& event) {
    const Index index = RowFromY(event.y);
    if (index == noRow) return;
    const Alive alive = Tracked();
    ActivateRow(index);
    WNavigableListEntryBase* const entry = alive && navigableList ? navigableList->GetEntry(index) : nullptr;
    if (entry) entry->OnItemLButtonDown(0, CPoint());
}

void WContentListBox::OnMouseMove(const MouseEvent& event) {
    const Index index = RowFromY(event.y);
    if (lastMouseRow == noRow) lastMouseRow = index;
    const Alive alive = Tracked();
    if (lastMouseRow != index) {
        lastMouseRow = index;
        if (std::exchange(isTooltipShown, false)) HideTooltip();
        LeaveParts(event.pointerType);
        // The part that the pointer has come to takes it for gone, too: it hears of it once more, and so do
        // we.
        EventResult result;
        if (alive) mixinHost->RootEventHandlers().onMouseMove(event, result);
        return;
    }
    SetHotRow(index);
    if (alive) lastMousePoint = CPoint(event.x, event.y);
}

void WContentListBox::LeaveParts(int pointerType) {
    MouseEvent leave;
    leave.pointerType = pointerType;
    leave.x = lastMousePoint.x, leave.y = lastMousePoint.y;
    EventResult result;
    mixinHost->RootEventHandlers().onMouseLeave(leave, result);
}

void WContentListBox::SetHotRow(Index index) {
    if (index == hotRow) return;
    hotRow = index;
    StartHotTimer();
    const Alive alive = Tracked();
    if (index != noRow && navigableList) {
        if (navigableList->IsComposite()) navigableList->EnsureEntry(index, *this);
        WNavigableListEntryBase* const entry =
            alive && navigableList ? navigableList->GetEntry(index) : nullptr;
        if (entry) entry->OnItemPianoModeMouseEnter(0, CPoint());
    }
    if (alive) InvalidateItem(true);
}

void WContentListBox::OnWheel(const MouseEvent& event) {
    int turn = event.wheelY;
    if (scroll.GetBindType() == TwoWay) {
        const Alive alive = Tracked();
        scroll = turn;
        if (!alive) return;
        scroll.Notify();
        scroll.Update(false);
        if (!alive) return;
        turn = scroll;
    }
    if (!element || !element->HasScrollBar(upAndDown) || !turn) return;
    const int step = ClampToInt(static_cast<long long>(scrollSpeed) * GetScaledIconSize() * turn / 120);
    const long long position = static_cast<long long>(element->GetScrollPos(upAndDown)) - step;
    element->SetScrollPos(upAndDown,
                          static_cast<int>(std::clamp<long long>(position, element->GetScrollMin(upAndDown),
                                                                 element->GetScrollMax(upAndDown))));
    const Alive alive = Tracked();
    LeaveParts(event.pointerType);  // they have moved away below the pointer
    if (alive) SetHotRow(RowFromY(event.y));
}

// Reports where the pointer rests

void WContentListBox::StartHotTimer() {
    if (hotTrackItem.GetBindType() != OneTime && hotTrackInterval >= 0)
        hotTimer.Start(static_cast<unsigned>(hotTrackInterval));
}

void WContentListBox::OnHotTimer() {
    hotTimer.Stop();
    const Alive alive = Tracked();
    if (hotRow != noRow && hotRow != reportedHotRow) {
        reportedHotRow = hotRow;
        WriteHotItem(hotRow);
    }
    if (alive) StartHotTimer();
}

void WContentListBox::WriteHotItem(Index index) {
    WXmlNode node = GetItemNode(index).Clone(true);
    const Str key = !node.IsValid() && UsesVirtualRows() ? IndexToKey(index) : Str();
    if (!key.IsEmpty()) {
        node = rowDocument.CreateNode(L"itemData");
        node.Attribute(L"@guid").SetString(key);
    }
    hotTrackItem = node;
}

// Keys

void WContentListBox::OnKeyEvent(const KeyEvent& event) {
    constexpr int pressed = 1;
    StartHotTimer();
    if (onKey.GetEventBind()->IsBound()) return onKey.FireAs<void(KeyEvent)>(event);
    if (event.type == pressed) MoveBy(GetRowStep(event.key));
}

// Where the program leaves the keys to the list
int WContentListBox::GetRowStep(unsigned key) const {
    const int page = rowHeight > 0 ? std::max(visibleRect.Height() / rowHeight - 1, 1) : 1;
    switch (key) {
        case VK_UP:
            return -1;
        case VK_DOWN:
            return 1;
        case VK_PRIOR:
            return -page;
        case VK_NEXT:
            return page;
        case VK_HOME:
            return -rowCount;
        case VK_END:
            return rowCount;
        default:
            return 0;
    }
}

void WContentListBox::MoveBy(int step) {
    if (!step || !rowCount) return;
    const int former = selectedRows.empty() && pressedRow == noRow ? -1 : GetFocusRow();
    const int row = std::clamp(former + step, 0, rowCount - 1);
    const Alive alive = Tracked();
    SelectRow(RowToIndex(row));
    if (alive) ScrollTo(GetRowRect(row));
}

bool WContentListBox::WantsKey(unsigned key) {
    const bool isForRow = key == VK_F2 || key == VK_F4 || !IsLeftToShortcuts(key, false);
    const bool isAside = key == VK_LEFT || key == VK_RIGHT;  // it does not lead on to the next control
    bool answer = onKey.GetEventBind()->IsBound() ? isForRow : isAside || (GetRowStep(key) && rowCount);
    using Method = BindingHelpers::IInvokable<void(unsigned, bool&)>;
    // Now, whatever the bind says: the answer is needed.
    if (auto* const method = dynamic_cast<Method*>(wantKey.GetEventBind()->GetInvokable()))
        method->Invoke(key, answer);
    return answer;
}

// Tooltips

void WContentListBox::OnShowTooltip(int row, const ListData::Item& part, CPoint point, const CRect& rect) {
    if (!CMNUIIsToolTipsEnabled() || !element) return;
    const auto index = static_cast<Index>(row);
    const WXmlNode rowNode = GetItemNode(index);
    if (!rowNode.IsValid() || !element) return;
    const WXmlNode partNode = part.id.IsEmpty()
                                  ? WXmlNode()
                                  : rowNode.GetNode(WXPath::Format(L"container/itemData[@id='%s']", part.id));
    const CPoint screen = element->GetElement()->ClientToScreen(CRect(point, CSize())).TopLeft();
    try {
        isTooltipShown |= (partNode.IsValid() && ShowRowTooltip(partNode, index, screen, rect)) ||
                          ShowRowTooltip(rowNode, index, screen, rect);
    } catch (...) {  // not shown
        TmsPlatform::LogCaught();
    }
}

bool WContentListBox::ShowRowTooltip(const WXmlNode& node, Index index, CPoint screen, const CRect& rect) {
    if (const Str own = node.Attribute(L"@tooltip").GetString(); !own.IsEmpty()) {
        const TooltipParts parts = ParseTooltip(own);
        if (!parts.guid.IsEmpty()) {
            ShowTooltip(parts.guid, screen, rect);
            return true;
        }
        if (!parts.header.IsEmpty() || !parts.body.IsEmpty()) {
            ShowTooltip(parts.header, parts.body, screen, rect);
            return true;
        }
    }
    // A text that is cut off.
    const WNavigableListEntryBase* const entry = navigableList ? navigableList->GetEntry(index) : nullptr;
    const Str text = node.Attribute(L"@text").GetString();
    if (entry && !text.IsEmpty() && entry->GetContentExtent().cx > entry->GetContentRect().Width()) {
        ShowTooltip(Str(), Str::Format(L"<p style='white-space:pre'>%s</p>", EscapeMarkup(text)), screen,
                    rect);
        return true;
    }

    Str id = node.Attribute(L"@guid").GetString();
    const bool isChecked = node.Attribute(L"@check").GetBool();
    const Str resource = node.Attribute(isChecked ? L"@checkedResource" : L"@uncheckedResource").GetString();
    if (!resource.IsEmpty()) id = resource;
    if (id.IsEmpty()) return false;
    const Str header = Resources::GetTooltipHeader(id);
    Str body = Resources::GetTooltipBody(id);
    if (body.IsEmpty()) {
        body = Resources::GetCaption(id);
        if (body.BeginsWith(L"&")) body = body.Mid(1);
    }
    body += node.Attribute(L"@tooltipSuffix").GetString();
    if (header.IsEmpty() && body.IsEmpty()) return false;
    ShowTooltip(header, body, screen, rect);
    return true;
}

// Pictures

void WContentListBox::UpdateAvailableForImageList() {
    if (followedImages) followedImages->GetImageUpdatedEvent().Unsubscribe(this);
    followedImages = WCmnUI_Control::GetImageList();
    if (followedImages)
        followedImages->GetImageUpdatedEvent().Subscribe(this, [this](const Str&) { OnImageUpdated(); });
    ResetNavigableEntries();  // their parts show pictures of the former one
    InvalidateItem(false);
}

// Any row may show it.
void WContentListBox::OnImageUpdated() {
    if (element) element->GetElement()->Invalidate(CRect(), false);
}

}  // namespace Framework::UI::Experimental
