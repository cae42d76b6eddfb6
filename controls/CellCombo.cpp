#include "controls/CellCombo.h"

#include <utility>

#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/RadialCtlMgr.h"
#include "items/AbstractItemVisitor.h"
#include "items/CellSizes.h"
#include "items/UIItemContainer.h"
#include "platform/comctl/row-marks.h"
#include "platform/glazier/painter.h"
#include "platform/utils/exceptions.h"

using Framework::IImage;
using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_CellCombo>> cellCombo_factoryfactory(L"cellCombo");
const ElementRegistration<ElementFactory<WCmnUI_CellCombo>> comboBoxOrCellComboBox_factoryfactory(
    L"comboBoxOrCellComboBox");

constexpr int verticalArrowStyle = 4;
constexpr unsigned previewDelay = 90;  // milliseconds

}  // namespace

WCmnUI_CellCombo::WCmnUI_CellCombo(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      items(MakeDelegate<&WCmnUI_CellCombo::OnItemsChanged>(this)),
      currentItem(MakeDelegate<&WCmnUI_CellCombo::OnCurrentItemChanged>(this)),
      gridSize(MakeDelegate<&WCmnUI_CellCombo::UpdateDroppedSize>(this)),
      otherBtnText(MakeDelegate<&WCmnUI_CellCombo::OnOtherBtnTextChanged>(this)),
      showPreview(MakeDelegate<&WCmnUI_CellCombo::OnShowPreviewChanged>(this)),
      autoStretchItemWidth(MakeDelegate<&WCmnUI_CellCombo::UpdateDroppedSize>(this)),
      previewTimer(MakeDelegate<&WCmnUI_CellCombo::OnPreviewTimer>(this)) {
    // Otherwise a cell whose preview was just cancelled could not be previewed again.
    currentPreview.DisableOnlyWriteNewValues();
}
WCmnUI_CellCombo::~WCmnUI_CellCombo() = default;

BindingMap WCmnUI_CellCombo::GetBindingMap() {
    using Self = WCmnUI_CellCombo;
    static const BindingMapDestructor map{
        Prop(L"items", &Self::items),
        Prop(L"currentItem", &Self::currentItem),
        Prop(L"gridSize", &Self::gridSize, CSize(1, 8)),
        Prop(L"previewContentSize", &Self::previewContentSize, CSize(-1, -1)),
        Prop(L"cellSize", &Self::cellSize),
        Event<void()>(L"onInvokeOtherBtn", &Self::onInvokeOtherBtn),
        Event<void()>(L"onInvokeEyedropper", &Self::onInvokeEyedropper),
        Prop(L"otherBtnText", &Self::otherBtnText),
        Prop(L"showPreview", &Self::showPreview),
        Prop(L"autoSizeToDisplayFullBitmap", &Self::autoSizeToDisplayFullBitmap),
        Prop(L"currentPreview", &Self::currentPreview),
        Prop(L"autoStretchItemWidth", &Self::autoStretchItemWidth),
        Event<void()>(L"onApply", &Self::onApply),
        PassiveEvent<void()>(L"onCancelPreview", &Self::onCancelPreview),
    };
    return map;
}

int WCmnUI_CellCombo::CreateItem(CWnd* parent) try {
    gridSize.InitValue();
    cellSize.InitValue();
    OnItemCreated();
    autoSizeToDisplayFullBitmap.Update(false);
    if (!WCellComboBox::Create(WS_VISIBLE | WS_TABSTOP, CRect(), parent, GetCommandID())) return 0;

    DWORD look = CCBS_BASE;
    if (onInvokeOtherBtn.GetEventBind()->IsBound()) look |= CCBS_OTHERBUTTON;
    if (onInvokeEyedropper.GetEventBind()->IsBound()) look |= CCBS_EYEDROPPER;
    SetCornerArrowStyle(IsHorizontal() ? 0 : verticalArrowStyle);
    CMNUI_ITEM_APPEARANCE appearance;
    if (GetItemAppearance(appearance) && appearance.windowAppearance == 1) look |= CCBS_FLAT;
    SetStyle(look);
    window = this;
    return WCmnUI_UIItem_Wnd::CreateItem(parent);
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}

void WCmnUI_CellCombo::SetOrientation(CMNUI_DOCK_POSITION position) {
    const bool isVertical = position.side == CMNUI_DOCK_LEFT || position.side == CMNUI_DOCK_RIGHT;
    SetCornerArrowStyle(isVertical ? verticalArrowStyle : 0);
}
void WCmnUI_CellCombo::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) { visitor.VisitCellCombo(*this); }

// Items

const WCmnUI_ListItem* WCmnUI_CellCombo::ItemAt(int cell) const {
    return cell >= 0 && cell < items->GetCount() ? &items->GetAtIndex(cell) : nullptr;
}

void WCmnUI_CellCombo::OnItemsChanged() {
    const WCmnUI_List former = std::exchange(shownItems, items.GetValue());
    if (WDDGridPicker* const grid = GetDropDown()->GetGridPicker()) {
        TmsControls::RowMarks marks{.pressed = grid->pressedItem};
        marks.MapToNewRows(former, shownItems);
        grid->pressedItem = marks.pressed;
    }
    SetCellCount(static_cast<int>(items->GetCount()));
    UpdateDroppedSize();
    UpdateCellSize();
    currentItem.Update(true);
    HiliteCurrentSelection();  // the current item may have moved to another cell of the open grid
}

void WCmnUI_CellCombo::OnCurrentItemChanged() {
    const long long cell = ShowAmbiguousBinding() ? -1 : items->GetIndexOf(currentItem);
    SetCurSel(cell < 0 ? CCBCELL_NONE : static_cast<int>(cell));
    Invalidate();
}

// While the selected objects have different values, currentItem must also write the value that it already
// holds. Otherwise the user could not choose that value for all of them.
void WCmnUI_CellCombo::UpdateAvailableForShowAmbiguous() {
    if (ShowAmbiguousBinding())
        currentItem.DisableOnlyWriteNewValues();
    else
        currentItem.EnableOnlyWriteNewValues();
    currentItem.Update(true);
}

void WCmnUI_CellCombo::PaintSelection(CDC& dc, const CRect& rect) {
    const WCmnUI_ListItem none;
    const WCmnUI_ListItem& shown = ShowAmbiguousBinding() ? none : currentItem.GetValue();
    shown.Paint(&dc, rect, GetLayoutMetrics(), ::GetFocus() == m_hWnd, true, true, IImage::Effect());
}

void WCmnUI_CellCombo::PaintDisabledState(CDC& dc, const CRect& rect) {
    if (ShowAmbiguousBinding()) return;
    currentItem->Paint(&dc, rect, GetLayoutMetrics(), false, autoStretchItemWidth != 0, true,
                       IImage::Disabled);
}

void WCmnUI_CellCombo::PaintCell(CDC& dc, int cell, const CRect& rect, int state,
                                 Framework::Theme::ARGB color) {
    const WCmnUI_ListItem* const item = ItemAt(cell);
    if (!item) return dc.FillSolidRect(rect, color.ToColorRef());
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (item->HasBitmap() || item->GetString().IsEmpty()) {
        constexpr int hot = 1, selected = 2;
        item->Paint(&dc, rect, metrics, state == selected && ::GetFocus() == m_hWnd,
                    state == selected || autoStretchItemWidth, true,
                    static_cast<IImage::Effect>(state == hot ? 64 : 1));
        return;
    }
    dc.FillSolidRect(rect, color.ToColorRef());
    WGlazier painter(metrics);
    if (cell == GetHotCell()) {
        Glazier::ItemPaintState face(Glazier::Schemes().Style(Glazier::Style_SelectedButton));
        face.state = Glazier::State_Hot | Glazier::State_Focused;
        painter.DrawButton(&dc, rect, face);
    }
    Glazier::ItemPaintState label(Glazier::Schemes().Style(Glazier::Style_CellLabel));
    label.state = Glazier::State_Dropped;
    label.text = item->GetString();
    CRect place = rect;
    place.DeflateRect(metrics.ScaleH(2), 0);
    painter.DrawButton(&dc, place, label);
}

bool WCmnUI_CellCombo::GetCellTooltip(int cell, TmsStringT<wchar_t>& text) {
    const WCmnUI_ListItem* const item = ItemAt(cell);
    if (item) text = item->GetTooltipString();
    return item && !text.IsEmpty();
}
TmsStringT<wchar_t> WCmnUI_CellCombo::GetSelectionText() {
    return currentItem->HasBitmap() ? TmsStringT<wchar_t>() : currentItem->GetString();
}

// Sizes

void WCmnUI_CellCombo::UpdateDroppedSize() {
    const CSize grid = GetDroppedGridSize(GetCellCount(), gridSize);
    SetDroppedWidth(grid.cx);
    SetDroppedHeight(grid.cy);
    if (autoStretchItemWidth) UpdateCellSize();
}

void WCmnUI_CellCombo::UpdateCellSize() {
    if (!HasWindow()) return;
    CRect place;
    GetWindowRect(&place);
    const CellMeasures measures = MeasureCells(items, GetLayoutMetrics(),
                                               {.cellSize = cellSize,
                                                .gridSize = gridSize,
                                                .droppedColumns = GetDroppedWidth(),
                                                .comboSize = place.Size(),
                                                .stretchesCells = autoStretchItemWidth != 0});
    if (measures.cell != CSize()) SetLogicalCellSize(measures.cell.cx, measures.cell.cy);
    if (!autoSizeToDisplayFullBitmap || measures.picture == CSize()) return;
    const CSize needed = ControlRectFromCellRect(CRect(CPoint(), measures.picture)).Size();
    if (std::exchange(controlSize, needed) != needed) InvalidateParentLayout();
}

Framework::LayoutProperties WCmnUI_CellCombo::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const auto isFlat = [](CSize size) { return !size.cx || !size.cy; };
    const bool isShown = !isFlat(properties.minimum) || !isFlat(properties.preferred);
    if (!isShown || !autoSizeToDisplayFullBitmap || controlSize == CSize()) return properties;
    const CRect padding = GetPadding();
    properties.SetFixed(controlSize);
    properties.Inflate(
        {padding.left + padding.right + leftLabelSize.cx + rightLabelSize.cx, padding.top + padding.bottom});
    return properties;
}

void WCmnUI_CellCombo::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    WCmnUI_UIItem_Wnd::PerformLayoutInRect(rect, mover);
    UpdateCellSize();
}

void WCmnUI_CellCombo::InvalidateLayoutMetrics() {
    UpdateDroppedSize();
    UpdateCellSize();
    WCmnUI_UIItem_Wnd::InvalidateLayoutMetrics();
}

// Input

int WCmnUI_CellCombo::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    const WDDGridPicker* const grid = GetDropDown()->GetGridPicker();
    const int marked = grid ? grid->GetSelectedCell() : CCBCELL_NONE;
    if (key != VK_TAB || !ItemAt(marked) || marked == GetDropDown()->GetFormerCell()) return 0;
    SetCurSel(marked);  // Tab chooses the marked cell; the grid closes when the combo loses the focus
    OnCCBNSelEndOk();
    return 0;
}

void WCmnUI_CellCombo::OnCCBNSelEndOk() {
    HidePreview();
    const WCmnUI_ListItem* const chosen = ItemAt(GetCurSel());
    if (!chosen) return;
    const Alive alive(this);
    currentItem = WCmnUI_ListItem(*chosen);  // a copy, because writing it may change the list
    if (alive) onApply.Fire();
}

void WCmnUI_CellCombo::OnCCBNOtherButton() {
    HidePreview();
    onInvokeOtherBtn.Fire();
}
void WCmnUI_CellCombo::OnCCBNEyedropper() {
    HidePreview();
    onInvokeEyedropper.Fire();
}

void WCmnUI_CellCombo::OnCCBNCloseUp() {
    previewTimer.Stop();  // otherwise the timer would fire onCancelPreview a second time
    const Alive alive(this);
    onCancelPreview.Fire();
    // Another control that has just got the focus keeps it.
    if (!alive || ::GetFocus() != m_hWnd) return;
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    CWnd* const frame = manager ? manager->GetFrameWnd() : nullptr;
    if (frame && frame->GetSafeHwnd() == ::GetActiveWindow()) ThrowFocusToDocumentIfRequired();
}

void WCmnUI_CellCombo::OnCCBNDropDown() {
    WCellComboBox::OnCCBNDropDown();
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    IRadialCtlMgr* const radial = manager ? manager->GetRadialControlMgr() : nullptr;
    if (radial && GetDropDown()->GetSafeHwnd()) radial->SetFocusWindow(GetDropDown()->GetSafeHwnd());
}

void WCmnUI_CellCombo::OnCCBNSetFocus() {
    if (!DoesItemAcceptFocus()) return;
    if (_ICmnUI_UIItemContainer* const container = GetItemContainer())
        container->SetFocusItem(this, NavigateBy_NativeFocus);
}

// The preview

void WCmnUI_CellCombo::OnShowPreviewChanged() {
    if (showPreview) preview.CreateFor(*this);
}
void WCmnUI_CellCombo::HidePreview() {
    if (showPreview == 1 && preview.GetSafeHwnd()) preview.ShowWindow(SW_HIDE);
}

void WCmnUI_CellCombo::OnCCBNCellHot(int cell) {
    hoveredCell = cell;
    WDDGridPicker* const grid = GetDropDown()->GetGridPicker();
    if (grid) previewTimer.Start(previewDelay);
    if (cell < 0 || cell >= GetCellCount()) {
        if (preview.GetSafeHwnd()) preview.ShowWindow(SW_HIDE);
        return;
    }
    if (!grid) return;
    const WCmnUI_ListItem* const item = ItemAt(cell);
    if (!showPreview || !item || !item->IsPreviewAvail()) return;

    CRect dropDown, place = grid->GetCellRect(cell, 1);
    GetDropDown()->GetWindowRect(&dropDown);
    grid->ClientToScreen(&place);
    CSize size = item->GetPreviewRect().Size();
    const auto isTooSmall = [&] { return size.cx < 1 || size.cy < 1; };
    if (isTooSmall())
        size = DpiScale::ScaleSize(GetLayoutMetrics(), previewContentSize->cx, previewContentSize->cy);
    if (isTooSmall()) size = CSize(200, 100);
    preview.Show(*item, CPoint(dropDown.right + 2, place.top + 1), CPoint(dropDown.left - 2, place.top + 1),
                 size);
}

void WCmnUI_CellCombo::OnPreviewTimer() {
    previewTimer.Stop();
    // The list may have become shorter since the timer was started.
    if (const WCmnUI_ListItem* const item = ItemAt(hoveredCell))
        currentPreview.WriteState(WCmnUI_ListItem(*item));
    else if (hoveredCell < 0)  // the pointer has left the cells
        onCancelPreview.Fire();
}
