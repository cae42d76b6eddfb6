// Items, their places and scrolling. Painting, input, editors and dragging are in files of their own.
#include "controls/grids/VariableItemListBox.h"

#include <algorithm>

#include "frames/UserInterfaceMgr.h"
#include "items/OwnActions.h"
#include "items/SelectedRows.h"
#include "platform/resources.h"
#include "platform/windows/scroll-target.h"

using Framework::IImage;
using TmsUtils::MakeDelegate;
using VariableList = WVariableItemListBox;

namespace {

const ElementRegistration<ElementFactory<WVariableItemListBox>> variableItemListBox_factoryfactory(
    L"variableItemListBox");

// Unscaled, for one side; ItemMargins scales it and counts it twice.
constexpr int itemMargin = 2;
// Stands in for a picture that reports a width or height of 0, so that its item still reserves
// room for it.
constexpr CSize unknownImageSize(100, 100);
constexpr int leastListWidth = 100;
// A mark in `imageRows`. Indices are never negative, so it can't be mistaken for an item.
constexpr int shownBySeveralItems = -1;
// Value of `hotIndex` after the item under the pointer was replaced or removed. Neither an index nor -1, so
// that SetHotItem reports the change in any case.
constexpr int formerItem = -2;

TmsStringT<wchar_t> ItemGuid(const WXmlNode& node) {
    // Lower case makes the comparison of GUIDs independent of their spelling. Both the map in
    // FindItemByGuid and the keys looked up there come through this function or from a row that it
    // filled.
    return node.Attribute(L"@guid").GetString().MakeLower();
}

}  // namespace

WVariableItemListBox::WVariableItemListBox(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&VariableList::RebuildItems>(this)),
      currentSelection(MakeDelegate<&VariableList::ApplyCurrentSelection>(this)),
      minHeight(MakeDelegate<&VariableList::OnLookChanged>(this)),
      autoHeight(MakeDelegate<&VariableList::OnLookChanged>(this)),
      cueText(MakeDelegate<&VariableList::OnCueTextChanged>(this)),
      isEditing(MakeDelegate<&VariableList::OnIsEditingChanged>(this)),
      showItemClose(MakeDelegate<&VariableList::OnLookChanged>(this)),
      showAddRows(MakeDelegate<&VariableList::OnLookChanged>(this)),
      addRowsAlwaysOnTop(MakeDelegate<&VariableList::OnAddRowsChanged>(this)),
      addRowsLabel(MakeDelegate<&VariableList::OnAddRowsChanged>(this)),
      addRowsLabelColor(MakeDelegate<&VariableList::OnAddRowsLabelColorChanged>(this)),
      draggedItem(MakeDelegate<&VariableList::OnDraggedItemChanged>(this)),
      autoScrollTimer(MakeDelegate<&VariableList::OnAutoScrollTimer>(this)),
      hoverTimer(MakeDelegate<&VariableList::OnHoverTimer>(this)) {
    mouseWheelRotation.DisableOnlyWriteNewValues();  // also writes a rotation that equals the last one
    draggedItem.DisableOnlyReadNewValues();
}

WVariableItemListBox::~WVariableItemListBox() {
    EndLifetime();
    // Lets go of the pictures while `imageLock` and `imageRows` still exist. OnImageUpdated uses
    // both from any thread, and as members declared after `watchedImages` they are destroyed
    // before it.
    watchedImages.Watch({});
    DestroyWindow();
}

static const OwnActions variableItemListBox_ownActions{L"@width"};

BindingMap WVariableItemListBox::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"editor", &VariableList::editor),
        Prop(L"items", &VariableList::items),
        Prop(L"currentSelection", &VariableList::currentSelection),
        Prop(L"hotTrackItem", &VariableList::hotTrackItem),
        Prop(L"multipleSelect", &VariableList::multipleSelect),
        Prop(L"minHeight", &VariableList::minHeight, 150),
        Prop(L"mouseWheelRotation", &VariableList::mouseWheelRotation),
        Prop(L"autoHeight", &VariableList::autoHeight),
        Prop(L"cueText", &VariableList::cueText),
        Prop(L"isEditing", &VariableList::isEditing),
        Prop(L"width", &VariableList::width, 100),
        Prop(L"showItemClose", &VariableList::showItemClose),
        Prop(L"showAddRows", &VariableList::showAddRows),
        Prop(L"addRowsAlwaysOnTop", &VariableList::addRowsAlwaysOnTop),
        Prop(L"addRowsLabel", &VariableList::addRowsLabel),
        Prop(L"addRowsLabelColor", &VariableList::addRowsLabelColor),
        Event<void()>(L"onItemActivate", &VariableList::onItemActivate),
        Event<void()>(L"onAddItem", &VariableList::onAddItem),
        Event<void()>(L"onDeleteItem", &VariableList::onDeleteItem),
        Event<void()>(L"onCopyItem", &VariableList::onCopyItem),
        Event<void()>(L"onPasteItem", &VariableList::onPasteItem),
        Event<void()>(L"onCutItem", &VariableList::onCutItem),
        Event<void()>(L"onBeginDrag", &VariableList::onBeginDrag),
        Prop(L"onDragEnter", &VariableList::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &VariableList::onDragLeave),
        Prop(L"onDragOver", &VariableList::onDragOver),
        Prop(L"onDrop", &VariableList::onDrop),
        Prop(L"draggedItem", &VariableList::draggedItem),
    };
    return map;
}

const AFX_MSGMAP* WVariableItemListBox::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_PAINT, &VariableList::OnPaint>(),
                                    On<WM_WINDOWPOSCHANGED, &VariableList::OnWindowPosChanged>(),
                                    On<WM_NCCALCSIZE, &VariableList::OnNcCalcSize>(),
                                    On<WM_ERASEBKGND, &VariableList::OnEraseBkgnd>(),
                                    On<WM_ENABLE, &VariableList::OnEnable>(),
                                    On<WM_SETFOCUS, &VariableList::OnSetFocus>(),
                                    On<WM_KILLFOCUS, &VariableList::OnKillFocus>(),
                                    On<WM_MOUSEMOVE, &VariableList::OnMouseMove>(),
                                    On<WM_MOUSELEAVE, &VariableList::OnMouseLeave>(),
                                    On<WM_LBUTTONDOWN, &VariableList::OnLButtonDown>(),
                                    On<WM_RBUTTONDOWN, &VariableList::OnRButtonDown>(),
                                    On<WM_LBUTTONDBLCLK, &VariableList::OnLButtonDblClk>(),
                                    On<WM_LBUTTONUP, &VariableList::OnLButtonUp>(),
                                    On<WM_CAPTURECHANGED, &VariableList::OnCaptureChanged>(),
                                    On<WM_MOUSEWHEEL, &VariableList::OnMouseWheel>(),
                                    On<WM_VSCROLL, &VariableList::OnVScroll>(),
                                    On<BeginEditMessage, &VariableList::BeginEdit>(),
                                    On<EndEditMessage, &VariableList::EndEdit>(),
                                    On<RedrawItemsMessage, &VariableList::RedrawItems>(),
                                    OnCommandId<DeleteCommand, &VariableList::OnDeleteCommand>(),
                                    OnCommandId<AddCommand, &VariableList::OnAddCommand>(),
                                    OnCommandId<EditCommand, &VariableList::OnEditCommand>(),
                                    OnCommandId<CopyCommand, &VariableList::OnCopyCommand>(),
                                    OnCommandId<PasteCommand, &VariableList::OnPasteCommand>(),
                                    OnCommandId<SelectAllCommand, &VariableList::SelectAll>(),
                                    OnCommandId<LargerCommand, &VariableList::OnLargerCommand>(),
                                    OnCommandId<SmallerCommand, &VariableList::OnSmallerCommand>(),
                                    OnCommandId<EnterCommand, &VariableList::OnEnterCommand>(),
                                });
    return &map;
}

// The control as an item of its container

int WVariableItemListBox::CreateItem(CWnd* parent) {
    // The order matters: first the properties that influence style and size, then the window, then
    // font and width, and the items last, because RebuildItems returns at once while there is no
    // window.
    OnItemCreated();
    multipleSelect.Update(true);
    ImageListBinding().Update(true);
    for (auto* const number : {&minHeight, &autoHeight, &showItemClose, &showAddRows}) number->Update(true);
    // Kept apart from the binding, so that a later change of autoHeight doesn't alter the scroll
    // bar. It must be set before CreateEx, which already sends WM_NCCALCSIZE, and OnNcCalcSize
    // reads it.
    hasAutoHeight = autoHeight;
    if (!CreateEx(0, nullptr, L"", WS_CHILD | WS_VISIBLE | WS_TABSTOP, CRect(), parent, GetCommandID()))
        return 0;
    window = this;
    OnFontChanged();
    // The window has no size yet, so the source first gets the minimum width of the layout.
    // OnWindowPosChanged replaces it with the width that is left between the margins.
    width.WriteState(static_cast<unsigned>(GetLayoutProperties(CMNUI_DOCK_BOTTOM).minimum.cx));
    // Updated a second time because the source may choose its pictures by the width written just
    // before.
    ImageListBinding().Update(true);
    const int result = WCmnUI_UIItem_Wnd::CreateItem(parent);

    items.Update(true);
    const CRect place = GetLayoutRect();
    // The window was created with an empty rectangle. This call gives it its place, and the new
    // client size makes OnWindowPosChanged lay out the items for the real width.
    SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE);
    addRowsLabel.Update(true);
    dropTarget.SetOwner(this);
    dropTarget.Register(this);
    return result;
}

void WVariableItemListBox::DestroyItem() {
    // Timers, editor and drop target are given up first, while the window they work with is still
    // there; the base class comes last.
    StopDragTimers();
    CloseEditor();
    dropTarget.Revoke();
    WCmnUI_UIItem_Wnd::DestroyItem();
}

void WVariableItemListBox::InvalidateLayoutMetrics() {
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
    if (!HasWindow()) return;
    // The wrapped texts hold measurements for the former font, so they must be renewed before
    // Relayout asks them for heights.
    OnFontChanged();
    Relayout();
}

Framework::LayoutProperties WVariableItemListBox::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const auto hasArea = [](CSize size) { return size.cx && size.cy; };
    // An item without any area keeps its empty sizes. The lower limits below would otherwise give
    // it room.
    if (!hasArea(properties.minimum) && !hasArea(properties.preferred)) return properties;

    const int least = ScaleY(minHeight);
    for (CSize* const size : {&properties.minimum, &properties.preferred}) {
        size->cx = std::max<int>(size->cx, ScaleX(leastListWidth));
        size->cy = std::max<int>(size->cy, least);
    }
    // The height then follows the content and overrides minHeight, even downwards: items of 80 in
    // total and a row for adding items of 20 give a client height of 101, although minHeight may
    // be 150. An empty list keeps minHeight.
    if (autoHeight && HasWindow() && !rows.empty()) {
        CRect rect(0, 0, 0, ContentHeight() + 1 + addRowsSize.cy);
        CalcWindowRect(&rect, adjustOutside);
        const CRect padding = GetPadding();
        properties.minimum.cy = properties.preferred.cy = rect.Height() + padding.top + padding.bottom;
    }
    properties.maximum = {Framework::LayoutProperties::endless,
                          std::max<int>(properties.preferred.cy, Framework::LayoutProperties::endless)};
    properties.stretchFlags = Framework::Stretch_Both;
    return properties;
}

void WVariableItemListBox::InvalidateAutoHeight() {
    // Without autoHeight the content has no influence on the size, so the parent needn't lay out
    // again.
    if (autoHeight) InvalidateParentLayout();
}

void WVariableItemListBox::OnLookChanged() {
    InvalidateParentLayout();
    // Needed besides the layout of the parent: if that leaves the client size as it is,
    // OnWindowPosChanged returns without laying out the items.
    Relayout();
}

// Items

void WVariableItemListBox::RebuildItems() {
    if (!HasWindow()) return;
    // Tells UpdateAvailableForImageList that its update of `items` has led here, and so to a new
    // layout.
    isRebuilt = true;
    // Must be taken before `rows` is emptied, because it is computed from the former places.
    anchor = GetVisibleAnchor();
    const Row formerHot = IsItem(hotIndex) ? RowAt(hotIndex) : Row();
    const std::vector<Row> formerRows = std::exchange(rows, {});
    // An empty map is filled again at the next search, so the searches below find indices of the
    // new rows.
    rowsByGuid.clear();
    {
        const std::scoped_lock lock(imageLock);
        imageRows.clear();
    }
    // Texts that remain in the list are not measured again.
    auto former = std::exchange(texts, {});
    const HFONT font = GetLayoutMetrics().FontHandle(Glazier::Font_Default);
    if (items->IsValid())
        for (const WXmlNode& node : items->GetNodes(L"descendant-or-self::itemData[not(./container)]")) {
            // An item without a text attribute gets the caption that belongs to its GUID. An
            // attribute that exists but is empty counts as a text and stays empty.
            const WXmlValueAccessor text = node.Attribute(L"@text");
            const Str guid = node.Attribute(L"@guid").GetString();
            Row row{.node = node,
                    .text = text.Exists() ? text.GetString() : Framework::Resources::GetCaption(guid),
                    .image = node.Attribute(L"@image").GetString().MakeLower(),
                    .guid = ItemGuid(node)};
            if (auto known = former.extract(row.text)) texts.insert(std::move(known));
            // Rows with equal texts share one entry. The pointer stays valid while further texts
            // are added, because an unordered_map doesn't move its elements when it grows.
            row.wrapped = &texts.try_emplace(row.text, font, row.text.AsView()).first->second;
            rows.push_back(std::move(row));
        }
    // Tries the same index first, because several items may have the same GUID.
    const auto find = [&](int index) {
        // Maps a former index to the new one, or to -1 if the item is gone. If a, b, c become b,
        // c, index 1 now holds c, so the search by GUID finds b at 0. An item without a GUID is
        // only recognized if the row at its former index has none either.
        const Str& guid = formerRows[static_cast<size_t>(index)].guid;
        return IsItem(index) && RowAt(index).guid == guid ? index
               : guid.IsEmpty()                           ? -1
                                                          : FindItemByGuid(guid);
    };
    const int formerCount = static_cast<int>(formerRows.size());
    marks.MapToNewRows(0, formerCount, find);
    // While the dragged item is over the list, it is the current item and may have changed its place.
    if (draggedIndex >= 0) draggedIndex = isDropTargetActive ? marks.current : find(draggedIndex);
    if (!IsItem(marks.current) && !openEditor.IsEmpty())  // cancels the editor of a removed item
        if (WUserInterfaceMgr* const uiMgr = UIMgrOf(GetFrameWorkMgr())) uiMgr->CancelPopupByName(openEditor);
    // Removed items become -1 and are then erased. The others keep their order, which matters
    // because a selected current item has to be the last one.
    for (int& index : selection) index = find(index);
    std::erase(selection, -1);
    selectionSet = {selection.begin(), selection.end()};
    // The anchor item stays where it is in the window. If it was removed, a neighboring item takes its place
    // in the window.
    TmsControls::RowMarks seen{.current = anchor.index < formerCount ? anchor.index : -1};
    seen.MapToNewRows(0, formerCount, find);
    // The index is capped at the last item: if 4 items are left, a place of 7 becomes 3. In an
    // empty list the anchor is no item, and UpdateScrollBar then starts at position 0.
    anchor = seen.placeWithoutCurrent || seen.current >= 0
                 ? Anchor{std::min(seen.placeWithoutCurrent, Count() - 1), anchor.top}
                 : Anchor{0, 0};
    const bool isSameHot =
        IsItem(hotIndex) && RowAt(hotIndex).guid == formerHot.guid && RowAt(hotIndex).text == formerHot.text;
    // `formerItem` is not an index: it means that the item under the pointer was replaced or removed.
    // Relayout then sets the new index.
    if (hotIndex >= 0 && !isSameHot) hotIndex = formerItem;

    // Relayout and the bindings can run code that deletes this control. That is why each step from
    // here on asks `alive` before it touches a member.
    const Alive alive(this);
    Relayout();
    if (alive)
        DropRemovedSelection(currentSelection,
                             [this](const WXmlNode& row) { return FindItemByGuid(row) >= 0; });
    if (alive) currentSelection.Update(true);
    if (alive) hotTrackItem.Update(true);
    if (alive) multipleSelect.Update(true);
    if (alive) InvalidateAutoHeight();
}

// Returns the first item with the same GUID, or -1. A node without a GUID finds the first item without one.
int WVariableItemListBox::FindItemByGuid(const WXmlNode& node) {
    return node.IsValid() ? FindItemByGuid(ItemGuid(node)) : -1;
}
int WVariableItemListBox::FindItemByGuid(const Str& guid) {
    // Filled at the first search after RebuildItems has cleared it. try_emplace doesn't overwrite,
    // so of several items with one GUID the first wins. Code that reorders `rows` must clear the
    // map, or it returns former indices.
    if (rowsByGuid.empty())
        for (int i = 0; i < Count(); ++i) rowsByGuid.try_emplace(RowAt(i).guid, i);
    const auto found = rowsByGuid.find(guid);
    return found == rowsByGuid.end() ? -1 : found->second;
}

// Measuring

void WVariableItemListBox::OnFontChanged() {
    const HFONT font = GetLayoutMetrics().FontHandle(Glazier::Font_Default);
    // Assigns to the existing entries, because the rows point to them. The places of the items
    // stay as they were until the caller runs Relayout.
    for (auto& [text, wrapped] : texts) wrapped = TmsDrawing::WrappedText(font, text.AsView());
    MeasureAddRowsRow();
}

// Scales one side and then doubles it, so that both sides get the same whole number of pixels.
CSize WVariableItemListBox::ItemMargins() const { return {2 * ScaleX(itemMargin), 2 * ScaleY(itemMargin)}; }

CSize WVariableItemListBox::GetImageArea(IImage* image) const {
    // Without a picture not even a margin is reserved, and the text gets the whole width. At a
    // scale of 1, a picture of 48 x 32 takes 52 x 36.
    if (!image) return {};
    CSize size(image->GetWidth(nullptr), image->GetHeight(nullptr));
    if (!size.cx || !size.cy) size = unknownImageSize;
    return CSize(ScaleX(size.cx), ScaleY(size.cy)) + ItemMargins();
}

int WVariableItemListBox::MeasureItem(int index, CSize margins) {
    // The text wraps in the width beside the picture, and the higher of the two decides. With a
    // layout width of 200, a picture area of 52 x 36 and margins of 4, the text has 144 to wrap
    // in; if it becomes 40 high, the item is 44 high. Reads `layoutSize`, so LayoutItems must have
    // set that first.
    const CSize image = GetImageArea(GetItemImage(index));
    const int text = RowAt(index).wrapped->GetHeight(layoutSize.cx - image.cx - margins.cx);
    return std::max<int>(image.cy, text + margins.cy);
}

// Layout of the items

CSize WVariableItemListBox::ClientSize() const {
    CRect client;
    GetClientRect(&client);
    return client.Size();
}

CRect WVariableItemListBox::GetItemRect(int index) const {
    // Returns an empty rectangle for an index out of range, which callers rely on: HitTest passes
    // Count() if the point is below the last item, and GetVisibleAnchor passes -1 if there is no
    // current item.
    if (!IsItem(index)) return {};
    const int position = ScrollPosition();
    return {0, RowAt(index).top - position, ClientSize().cx, RowAt(index).bottom - position};
}

int WVariableItemListBox::FirstBottomFrom(int y) const {
    // A binary search, possible because the bottoms ascend from item to item. With bottoms at 20,
    // 50 and 90, y = 50 gives 1, y = 51 gives 2 and y = 91 gives 3, which is Count() and no item.
    return static_cast<int>(std::ranges::lower_bound(rows, y, {}, &Row::bottom) - rows.begin());
}

int WVariableItemListBox::HitTest(CPoint point) const {
    // The bottom of an item is the top of the next one and no longer belongs to it, hence the 1:
    // with bottoms at 20 and 50, content position 20 searches for 21 and finds item 1.
    const int index = FirstBottomFrom(point.y + ScrollPosition() + 1);
    return GetItemRect(index).PtInRect(point) ? index : -1;
}

void WVariableItemListBox::LayoutItems() {
    // Stored first because MeasureItem wraps the texts to this width. OnWindowPosChanged also
    // compares with it to see whether a new layout is needed.
    layoutSize = ClientSize();
    const CSize margins = ItemMargins();
    int y = 0;
    for (int i = 0; i < Count(); ++i) {
        const int height = MeasureItem(i, margins);
        Row& row = rows[static_cast<size_t>(i)];
        row.top = y;
        row.bottom = y += height;
    }
}

// The current item if it is visible, else the first visible one.
WVariableItemListBox::Anchor WVariableItemListBox::GetVisibleAnchor() const {
    const CRect current = GetItemRect(marks.current);
    // Compares with the size at the last layout instead of the present one, because the places of
    // the rows come from that layout.
    if (current.top < layoutSize.cy && current.bottom > 0) return GetAnchor(marks.current);
    return GetAnchor(FirstBottomFrom(ScrollPosition() + 1));
}

void WVariableItemListBox::Relayout() {
    if (!HasWindow()) return;
    // Must precede LayoutItems, which overwrites the places it reads. An anchor that RebuildItems
    // has already chosen is kept.
    if (!IsItem(anchor.index)) anchor = GetVisibleAnchor();
    LayoutItems();
    const Alive alive(this);
    // May show or hide the scroll bar, which changes the client width and can lead back here
    // through OnWindowPosChanged. The anchor is cleared only afterwards, so that such an inner
    // layout keeps the same item in place.
    UpdateScrollBar();
    if (!alive) return;
    anchor = {};
    if (!openEditor.IsEmpty()) launchSiteMoved.Fire();
    if (!alive) return;
    Invalidate(FALSE);
    // Another item may now lie under a pointer that hasn't moved. This also replaces `formerItem`
    // by a real index or -1.
    UpdateHot(mousePoint);
}

void WVariableItemListBox::OnWindowPosChanged(WINDOWPOS* place) {
    const Alive alive(this);
    CWnd::OnWindowPosChanged(place);
    if (!alive || !HasWindow()) return;
    const CSize size = ClientSize();
    // The window was only moved, or nothing changed for the items: an open editor has to follow,
    // but no text wraps differently.
    if (size == layoutSize) {
        if (!openEditor.IsEmpty()) launchSiteMoved.Fire();
        return;
    }
    // Must be determined before Relayout, which sets `layoutSize` to the new size.
    const bool isNewWidth = size.cx != layoutSize.cx;
    MeasureAddRowsRow();
    Relayout();
    if (alive && scrollsWhenSized) EnsureVisible(marks.current);
    if (!alive || !isNewWidth) return;
    const int usable = ClientSize().cx - ItemMargins().cx;  // the scroll bar may have appeared or disappeared
    if (usable <= 0) return;
    InvalidateAutoHeight();
    // Writes and updates only for a width that is really new. A client width of 200 with margins
    // of 4 is reported as 196.
    if (width.GetValue() == static_cast<unsigned>(usable)) return;
    width.WriteState(static_cast<unsigned>(usable));
    if (alive) ImageListBinding().Update(false);  // the source may have other pictures for this width
}

void WVariableItemListBox::OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes) {
    // Takes the style away before the base class computes the client area, so that no room is set
    // aside for a bar that this list doesn't use. Without further flags ModifyStyle doesn't call
    // SetWindowPos, so this causes no new calculation of the frame.
    ModifyStyle(hasAutoHeight ? WS_VSCROLL : WS_HSCROLL, 0);
    CWnd::OnNcCalcSize(calculates, sizes);
}

// Scrolling

void WVariableItemListBox::UpdateScrollBar() {
    const int bottom = ContentHeight();
    // The row for adding items takes its height from the page. With a content of 300, a client
    // height of 120 and such a row of 20, the page is 100 and the range 0 to 299, so the system
    // allows positions up to 200.
    const int page = std::max<int>(ClientSize().cy - addRowsSize.cy, 0);
    SCROLLINFO info{.fMask = SIF_RANGE | SIF_PAGE | SIF_POS, .nMax = std::max(bottom - 1, 0)};
    if (IsItem(anchor.index)) {
        // Puts the anchor back where it was in the window: if its new top is 240 and it stood at
        // 30, the position is 210. The system still lowers this to the greatest position that
        // range and page allow. Content shorter than the page starts at 0.
        info.nPos = RowAt(anchor.index).top - anchor.top;
        if (info.nPos < 0 || bottom < page) info.nPos = 0;
        info.nMax = std::max(info.nMax, info.nPos);
    }
    info.nPage = static_cast<UINT>(page);
    SetScrollInfo(SB_VERT, &info, TRUE);
}

void WVariableItemListBox::ScrollTo(int position) {
    // Taken before the position changes, since the pixels to be repainted below are those of the
    // former place.
    const CRect formerAddRow = GetAddRowsRect();
    const int former = ScrollPosition();
    SetScrollPos(SB_VERT, position, TRUE);
    // The system limits the position to the range, so the distance is computed from what was
    // really set. A request for 300 from position 0 with a limit of 200 moves the content up by
    // 200.
    const int shift = former - ScrollPosition();
    if (!shift) return;
    ScrollWindowEx(0, shift, nullptr, nullptr, nullptr, nullptr, SW_INVALIDATE);
    if (addRowsAlwaysOnTop && IsAddRowsShown()) {  // this row doesn't scroll, so it must be repainted
        // ScrollWindowEx has moved the picture of the fixed row along with the items. Both this
        // displaced copy and the row's own place need painting.
        const CRect moved = formerAddRow + CPoint(0, shift);
        InvalidateRect(&moved, FALSE);
        RepaintAddRowsRow();
    }
    const Alive alive(this);
    UpdateHot(mousePoint);
    if (alive && !openEditor.IsEmpty()) launchSiteMoved.Fire();
}

void WVariableItemListBox::EnsureVisible(int index) {
    if (!HasWindow() || !IsItem(index)) return;
    const int room = ClientSize().cy - addRowsSize.cy;
    // Without room for items nothing can be scrolled into view yet. OnWindowPosChanged calls this
    // method again for the current item once the size changes.
    scrollsWhenSized = room <= 0;
    if (scrollsWhenSized || ContentHeight() <= room) return;
    const CRect rect = GetItemRect(index);
    // An item above the window, or one too high for it, is aligned at the top, so that its
    // beginning shows. With a room of 100, an item from 30 to 150 scrolls by 30, while one from 80
    // to 120 is aligned at the bottom and scrolls by 20.
    if (rect.top < 0 || (rect.bottom > room && rect.Height() > room))
        ScrollTo(ScrollPosition() + rect.top);
    else if (rect.bottom > room)
        ScrollTo(ScrollPosition() + rect.bottom - room);
}

std::pair<int, int> WVariableItemListBox::GetPage() const {
    const int top = ScrollPosition(), last = Count() - 1;
    // The item that the lower edge cuts off, or the last one. For items 40 high, a client height
    // of 100 and position 0 it is item 2, which ends at 120; the result is then 0 and 1, the
    // latter being the last item that fits. Expects a list that isn't empty.
    const int cut = std::min(FirstBottomFrom(top + ClientSize().cy + 1), last);
    int first = FirstBottomFrom(top);
    if (first > last) first = 0;
    // An item higher than the window is a page of its own.
    return {first, std::min(std::max(first + 1, cut - 1), last)};
}

int WVariableItemListBox::GetPageHeight() const {
    if (rows.empty()) return 0;
    const auto [first, next] = GetPage();
    const int height = RowAt(next).top - RowAt(first).top;
    // At the end of the list both items can be the same, which gives a height of 0; the lower
    // limit of 1 keeps a page step from standing still. The upper limit keeps it from skipping
    // content when items are higher than the window.
    return std::clamp<int>(height, 1, std::max<int>(ClientSize().cy, 1));
}

// A fifth of the average item height: 10 items with a content of 501 give 500 / 50 = 10.
int WVariableItemListBox::GetLineHeight() const { return (ContentHeight() - 1) / (5 * Count()); }

void WVariableItemListBox::OnVScroll(UINT code, UINT place, CScrollBar* bar) {
    const Alive alive(this);
    CWnd::OnVScroll(code, place, bar);
    // GetLineHeight divides by the number of items, so an empty list must not get any further.
    if (!alive || rows.empty()) return;
    SCROLLINFO info;
    GetScrollInfo(SB_VERT, &info);
    ScrollTo(code == SB_TOP ? info.nMin
                            : GetScrollTarget(m_hWnd, SB_VERT, static_cast<int>(code), info.nPos,
                                              GetLineHeight(), GetPageHeight()));
}

// Pictures

TmsUtils::comlike_ptr<IImage> WVariableItemListBox::GetItemImage(int index) {
    const Str& key = RowAt(index).image;
    if (key.IsEmpty() || !watchedImages) return {};
    {
        const std::scoped_lock lock(imageLock);
        // Entered before the picture is requested, so that OnImageUpdated finds the item if the
        // picture arrives later. The lock is released before GetItem, so a notification from
        // within that call wouldn't wait for a lock its own thread holds.
        const auto [entry, isNew] = imageRows.try_emplace(key, index);
        if (!isNew && entry->second != index) entry->second = shownBySeveralItems;
    }
    return watchedImages->GetItem(key);
}

void WVariableItemListBox::UpdateAvailableForImageList() {
    watchedImages.Watch(WCmnUI_Control::GetImageList());
    if (!HasWindow()) return;
    // Updating `items` may or may not run RebuildItems. Only if it didn't is a layout needed here,
    // because the new pictures can have other sizes.
    isRebuilt = false;
    const Alive alive(this);
    items.Update(false);
    if (!alive || isRebuilt) return;
    Relayout();
    if (alive) InvalidateAutoHeight();
}

void WVariableItemListBox::OnImageUpdated(const Str& key) {
    // Only looks up the item and posts a message, as this can run on any thread; measuring and
    // painting are left to the thread of the window. The key is put in lower case like the image
    // names in the rows.
    const std::scoped_lock lock(imageLock);
    const auto found = imageRows.find(Str(key).MakeLower());
    if (found == imageRows.end() || !m_hWnd) return;
    const bool isSeveral = found->second == shownBySeveralItems;
    // For a picture in several items the message covers the whole list; RedrawItems cuts INT_MAX
    // down to the last index.
    PostMessage(RedrawItemsMessage, isSeveral ? 0 : static_cast<WPARAM>(found->second),
                isSeveral ? INT_MAX : found->second);
}

// Repaints items after a picture was loaded. If their height has changed, lays out all items again.
LRESULT WVariableItemListBox::RedrawItems(WPARAM firstIndex, LPARAM lastIndex) {
    const int first = static_cast<int>(firstIndex);
    // The list may have become shorter since the message was posted. The limit keeps the loop
    // within the rows, and if the first index is already past the end, nothing happens.
    const int last = static_cast<int>(std::min<LPARAM>(lastIndex, Count() - 1));
    const CSize margins = ItemMargins();
    for (int i = first; i <= last; ++i) {
        // One item with another height shifts all those below it. Relayout then repaints the whole
        // list, so the remaining items needn't be checked.
        if (MeasureItem(i, margins) != RowAt(i).bottom - RowAt(i).top) {
            const Alive alive(this);
            Relayout();
            if (alive) InvalidateAutoHeight();
            return 0;
        }
        RepaintItem(i);
    }
    return 0;
}
