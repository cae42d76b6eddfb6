/*
 * Shows the entries of a list as a grid of cells on a platform list box and writes the picked one
 * to `currentItem`. RebuildRows turns the list into XML rows and a set of pictures for the
 * element's model, and ApplyCurrentItem then selects the row to show. A click goes directly to
 * Pick, while a key only marks an item in `markedItem` until Return picks it or the focus leaves.
 * The methods that need the element return early without one, so CreateItem applies sizes and rows
 * again once it exists.
 */
#include "xplatform/lists/GridPicker.h"

#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/glazier/painter.h"
#include "platform/windows/desktop.h"
#include "platform/windows/focus.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WGridPicker>> gridPickerEx_factoryfactory(L"gridPickerEx");

constexpr int cellMargin = 6;  // around the picture, both sides together

// An entry with neither picture nor text still takes up a cell, which can serve as a gap in the
// grid. PaintCell leaves it blank, and Pick refuses it.
bool CanBePicked(const WCmnUI_ListItem& item) { return item.HasBitmap() || !item.GetString().IsEmpty(); }

}  // namespace

WGridPicker::WGridPicker(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&WGridPicker::RebuildRows>(this)),
      currentItem(MakeDelegate<&WGridPicker::ApplyCurrentItem>(this)),
      cellSize(MakeDelegate<&WGridPicker::ApplyCellSize>(this)),
      gridSize(MakeDelegate<&WGridPicker::UpdateLayout>(this)),
      mixinHost(std::make_unique<CrossplatformWindowLessItemMixinHost>(*this)) {
    // Writes a picked item even if it is the current one: when several objects are selected in the document,
    // the current item may be the value of only some of them.
    currentItem.DisableOnlyWriteNewValues();
}

WGridPicker::~WGridPicker() = default;

BindingMap WGridPicker::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"items", &WGridPicker::items),
        Prop(L"currentItem", &WGridPicker::currentItem),
        Prop(L"cellSize", &WGridPicker::cellSize, CSize(16, 16)),
        Prop(L"gridSize", &WGridPicker::gridSize, CSize(1, 8)),
        Event<void()>(L"onItemSelected", &WGridPicker::onItemSelected),
    };
    return map;
}

int WGridPicker::CreateItem(_ICmnUI_UIItemContainer& container) {
    items.InitValue();
    currentItem.InitValue();
    cellSize.InitValue();
    gridSize.InitValue();
    OnItemCreated();

    IPlatformListBoxControl::RequestHandlers requests;
    IPlatformListBoxControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests.common);
    requests.paintItemImage = [this](SkCanvas* canvas, int row) { return PaintCell(canvas, row); };
    events.element = mixinHost->RootEventHandlers();
    events.onItemClicked = [this](const TmsItemIndex& index, int, CPoint, auto) { Pick(index.GetRow()); };
    events.onSelectionChanged = [this] {
        // Only a key marks an item. A click is reported by onItemClicked as well and picks at
        // once, so a mark from earlier keys is dropped.
        if (!TmsWindows::WasKeyPressedLast()) return markedItem.reset();
        TmsItemIndex marked;
        element->GetCurrentItem(marked);
        // The element may still report a row of a list that has become shorter, so the row is
        // checked against the current list.
        if (marked.IsValid() && marked.GetRow() < items->GetCount())
            markedItem = items->GetAtIndex(marked.GetRow());
    };

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().listBoxControl;
    constexpr int iconGrid = 2;
    element = create ? create(window, iconGrid, true, requests, events) : nullptr;
    if (!element) return 0;
    element->SetSpacingIsDistance(false);
    element->SetUseNativeSelection(true);
    model = std::make_shared<WXmlListItemModel>(
        requests.paintItemImage, nullptr, nullptr, [](int) { return 1; }, nullptr);
    element->SetModel(model);
    // The bindings were initialized while there was no element, so sizes and rows are passed on
    // here. The model must be set first, because RebuildRows fills it.
    ApplyCellSize();
    RebuildRows();
    return Base::CreateItem(container);
}

void WGridPicker::DestroyItem() {
    element.reset();
    markedItem.reset();
    // A new element has to scroll to the current row. ApplyCurrentItem does this only if the row differs from
    // `currentRow`, so `currentRow` is reset here.
    currentRow = -1;
    Base::DestroyItem();
}

// Rows

void WGridPicker::RebuildRows() {
    const WCmnUI_List& list = items.GetValue();
    auto* const pictures = new ImageListBase;
    images = ImageList(pictures);
    const WXmlNode container = WXmlDoc().CreateNode(L"container");
    for (long long row = 0; row < list.GetCount(); ++row) {
        const WCmnUI_ListItem& item = list.GetAtIndex(row);
        // The GUID links a row to its picture: the node names it as its icon, and the image list
        // stores the picture under it. It is new for each rebuild, so it cannot be used to find a
        // former row again.
        const Str guid = WCmnUI_Guid::NewGuid().GetString();
        const WXmlNode node = container.CreateChild(L"itemData");
        node.Attribute(L"@guid").SetString(guid);
        node.Attribute(L"@icon").SetString(guid);
        node.Attribute(L"@text").SetString(item.GetString());
        node.Attribute(L"@hasBitmap").SetBool(item.HasBitmap());
        pictures->SetItem(guid, item.GetImage());
    }
    // The copy is renewed even without an element, so it matches `images` at all times. The former
    // list is needed below to translate the marks.
    const WCmnUI_List former = std::exchange(shownItems, list);
    if (!element) return;
    // The marks hold row numbers of the former list. They are read before the reset, mapped to the
    // places of the same items in the new list, and set again afterwards.
    TmsControls::RowMarks marks = element->GetMarks();
    marks.MapToNewRows(former, list);
    model->BeginReset();
    model->SetItems(container);
    model->EndReset();
    element->SetMarks(marks);
    ApplyCurrentItem();
    UpdateLayout();
}

void WGridPicker::ApplyCurrentItem() {
    if (!element) return;
    const WCmnUI_List& list = items.GetValue();
    const long long place = list.GetIndexOf(currentItem.GetValue());
    // An item that is not in the list gets the number of rows, so in a list of 8 items
    // `currentRow` becomes 8, one past the last row. No row is then selected unless one is marked.
    const int formerRow = std::exchange(currentRow, static_cast<int>(place < 0 ? list.GetCount() : place));
    const int marked = markedItem ? static_cast<int>(list.GetIndexOf(*markedItem)) : -1;
    // A marked item goes before the current one, so that a refresh does not throw back a user who
    // is moving through the cells by keys. If the marked item has left the list, its row is -1 and
    // the current item is shown again.
    if (const ListItem* const row = model->ItemAtLeafIndex(marked < 0 ? currentRow : marked)) {
        element->SelectItem(*row->index);
        // Scrolling depends on a change of the current row. Otherwise each refresh or layout would
        // undo the user's scrolling.
        if (currentRow != formerRow) element->EnsureVisible(*row->index);
    } else {
        element->ClearSelection();
    }
    element->Update();
}

void WGridPicker::Pick(int row) {
    markedItem.reset();
    const WCmnUI_List& list = items.GetValue();
    if (row < 0 || row >= list.GetCount()) return;
    // This is a copy, because writing the item may make the program replace the list that it comes
    // from.
    const WCmnUI_ListItem picked = list.GetAtIndex(row);
    // The click has already moved the element's native selection to the empty cell, so the
    // selection is put back.
    if (!CanBePicked(picked)) return ApplyCurrentItem();
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    // The program's reaction to the write, or to the event below, may destroy the control. The
    // value is written first, so a handler of the event already finds the new item.
    currentItem.WriteAtOnce(picked);
    if (!alive) return;
    ApplyCurrentItem();
    onItemSelected.Fire();
    if (alive) ReturnFocusFromBar();
}

int WGridPicker::OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) {
    if (key != VK_RETURN || !element || !element->IsActiveList())
        return Base::OnItemKeyDown(key, repeat, flags);
    TmsItemIndex current;
    element->GetCurrentItem(current);
    if (!current.IsValid() || !markedItem) return 0;  // no key has marked an item
    Pick(current.GetRow());
    return 1;
}

// A cell that was reached by a key, but not picked, loses its mark.
void WGridPicker::OnFocusOut() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    Base::OnFocusOut();
    auto* const uiMgr = alive ? InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr()) : nullptr;
    if (!uiMgr) return;
    // Where the focus goes is not settled yet at this moment, so the decision is left to a task
    // that runs later.
    unmarkTask = uiMgr->QueueUITask(std::function<void()>([this] {
        if (element && element->IsActiveList()) return;  // the focus has returned
        markedItem.reset();
        ApplyCurrentItem();
    }));
}

// Size and looks

CSize WGridPicker::GetCellExtent() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return {metrics.ScaleH(cellSize->cx), metrics.ScaleV(cellSize->cy)};
}

void WGridPicker::ApplyCellSize() {
    if (!element) return;
    const CSize size = GetCellExtent();
    element->SetIconSize(size);
    element->SetItemSpacing(size);
    UpdateLayout();
}

void WGridPicker::InvalidateLayoutMetrics() {
    Base::InvalidateLayoutMetrics();
    ApplyCellSize();
}

void WGridPicker::UpdateLayout() {
    // An empty `measuredSize` means that no layout has taken place yet. The first layout measures
    // anyway, so no other one is requested.
    if (element && measuredSize != CSize() && measuredSize != Measure()) InvalidateParentLayout();
}

CSize WGridPicker::Measure() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int columns = gridSize->cx, rows = gridSize->cy;
    // Example without scaling: the default of 1 column and 8 rows with cells of 16 by 16 gives a
    // width of 22 + 6 = 28 and a height of 8 * 22 + 8 + 6 = 190. The extra pixel per column or row
    // is added only if there is more than one. A ninth item adds the scroll bar's width.
    CSize size(columns * metrics.ScaleH(cellSize->cx + cellMargin) + (columns > 1 ? columns : 0) + 6,
               rows * metrics.ScaleV(cellSize->cy + cellMargin) + (rows > 1 ? rows : 0) + 6);
    // The element shows its scroll bar only after the layout, so the bar's width is added here.
    if (items->GetCount() > static_cast<long long>(columns) * rows) size.cx += GetSystemMetrics(SM_CXVSCROLL);
    return size;
}

LayoutProperties WGridPicker::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    if (!IsItemVisible()) return {};
    ApplyScheme();
    Base::CalculateLayoutProperties(dock);  // finds the sizes of the labels
    measuredSize = Measure();
    LayoutProperties properties;
    const CRect padding = GetPadding();
    properties.SetFixed(
        {measuredSize.cx + leftLabelSize.cx + rightLabelSize.cx + padding.left + padding.right,
         measuredSize.cy + padding.top + padding.bottom});
    return properties;
}

void WGridPicker::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    if (!element) return;
    element->GetElement()->Invalidate(CRect(), true);
    ApplyCurrentItem();
}

void WGridPicker::ApplyScheme() {
    if (!element) return;
    const Glazier::SchemeColors& colors = Glazier::Schemes().GetColors();
    std::vector<uint32_t> own;
    // The table starts with Color_Field, so the element's entry 0 is that color and not the first
    // one of the scheme.
    for (size_t i = Glazier::Color_Field; i < std::size(colors); ++i) own.push_back(colors[i].ToSkColor());
    element->SetScheme(own);
}

void WGridPicker::OnColorSchemeChanged() {
    ApplyScheme();
    Base::OnColorSchemeChanged();
}

CRect WGridPicker::PaintCell(SkCanvas* canvas, int row) const {
    const CRect rect(CPoint(), GetCellExtent());  // the whole cell; the canvas may hold only a part
    const WCmnUI_List& list = items.GetValue();
    if (row < 0 || row >= list.GetCount()) return rect;
    const WCmnUI_ListItem& item = list.GetAtIndex(row);
    const DCXCDC dc(canvas);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (item.HasBitmap()) {
        const int effect = IImage::Picture | (IsItemEnabled() ? 0 : static_cast<int>(IImage::Disabled));
        item.GetImage()->Draw(dc, rect, metrics, IImage::Fit, static_cast<IImage::Effect>(effect));
    } else if (!item.GetString().IsEmpty()) {
        // A text cell is drawn as a button, and the look of the current one depends on
        // `currentRow`, not on the element's selection. A cell that is only marked by a key
        // therefore keeps the normal look.
        const bool isCurrent = row == currentRow;
        Glazier::ItemPaintState face(
            Glazier::Schemes().Style(isCurrent ? Glazier::Style_SelectedButton : Glazier::Style_Button));
        face.text = item.GetString();
        face.textFormat = 4;
        if (isCurrent) face.state = Glazier::State_Hot | Glazier::State_Focused;
        face.disabled = !IsItemEnabled();
        WGlazier glazier(metrics);
        glazier.FillSolidRect(dc, rect, Glazier::SchemeColorAt(Glazier::Color_Field));
        glazier.DrawButton(dc, rect, face);
    }
    return rect;
}

}  // namespace Framework::UI::Experimental
