// Columns, sizes, pictures and check boxes of the list box.

#include <algorithm>

#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/LogicalDrawingMgr.h"
#include "items/ColumnWidths.h"
#include "items/UIItemContainer.h"
#include "platform/drawing/tms2d.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/xml/copies.h"
#include "xplatform/lists/ListBox.h"

namespace Framework::UI::Experimental {
namespace {

using Str = TmsStringT<wchar_t>;

constexpr int checkBoxWidth = 20, textMargin = 4, fitPadding = 8;
constexpr size_t maxImageNames = 4096;

}  // namespace

// Columns

void WListBox::OnHeaderItemsChanged() {
    if (!element) return;
    headerNodes = headerItems->GetNodes(L"descendant-or-self::itemData");
    std::vector<Str> captions;
    model->columnAttributes.clear();
    for (const WXmlNode& node : headerNodes) {
        captions.push_back(GetItemNodeText(node));
        model->columnAttributes.push_back(node.Attribute(L"@xpath").GetString());
    }
    if (captions.empty()) captions.push_back({});
    columnCount = static_cast<int>(captions.size());
    columnAreaWidth = -1;
    element->SetColumns(captions);
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    items.Update(true);
    if (alive) hotTrackItem.Update(true);
    if (!alive || !element) return;
    multipleSelect.Update(true);
    element->SetHeaderVisible(headerNodes.Count() && headersVisible);
}

// The width of the widest text with its margins. If the rows are virtual, only the first ones are measured.
int WListBox::MeasureColumn(int column) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    int widest = 0;
    for (int row = 0; row < CountMeasuredRows(model->leafCount); ++row)
        widest =
            std::max<int>(widest, metrics.TextExtent(GetCellText(row, column), Glazier::Font_Default).cx);
    if (widest) widest += 2 * metrics.ScaleH(textMargin);
    return widest;
}

void WListBox::UpdateColumnWidths(bool rowsAreNew) {
    FitColumns(rowsAreNew);
    FitColumns(false);  // the new widths may have shown or hidden a scroll bar
}

void WListBox::FitColumns(bool rowsAreNew) {
    if (!element || !columnCount) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (viewMode.GetValue() == L"staticScrollable") {
        if (!rowsAreNew && columnAreaWidth >= 0) return;
        columnAreaWidth = 0;
        for (int i = 0; i < columnCount; ++i)
            element->SetColumnWidth(i,
                                    MeasureColumn(i) + (showCheckBoxes ? metrics.ScaleH(checkBoxWidth) : 0));
        return;
    }
    if (viewMode.GetValue() != L"report") return;

    const int width = element->GetElement()->GetRect().Width() - (columnCount > 1 ? 2 : 0);
    if (width == columnAreaWidth && !(rowsAreNew && HasGrowingColumn())) return;
    columnAreaWidth = width;
    if (columnCount == 1) return element->SetColumnWidth(0, width);

    const std::vector<int> widths = FitColumnWidths(headerNodes, width, metrics, [&](int column) {
        return MeasureColumn(column) + (column ? 0 : GetWidthBeforeText());
    });
    for (int i = 0; i < columnCount; ++i) element->SetColumnWidth(i, widths[static_cast<size_t>(i)]);
}

bool WListBox::HasGrowingColumn() const {
    return std::ranges::any_of(headerNodes, [](const WXmlNode& node) {
        return node.Attribute(L"@length").GetString().EndsWith(L"+");
    });
}

// The width of the check box and the picture before the first column's text.
int WListBox::GetWidthBeforeText() {
    int picture = 0;
    for (int row = 0; row < CountMeasuredRows(model->leafCount) && !picture; ++row)
        if (HasRowImage(row)) picture = GetIconExtent().cx;
    return picture + (model->hasCheckBoxes
                          ? std::max<int>(GetIconExtent().cy, GetLayoutMetrics().ScaleH(checkBoxWidth))
                          : 0);
}

Str WListBox::GetCellText(int row, int column) {
    if (UsesVirtualRows()) return GetVirtualText(row, column);
    const ListItem* item = model->ItemAtLeafIndex(row);
    return item ? model->ItemText(item->node, column) : Str();
}

// The model has no texts for virtual rows, so the text comes from the source's node. While a row is painted,
// this node is fetched only once.
Str WListBox::GetVirtualText(int row, int column) {
    const bool isCached = paintedRow.row == row;
    const WXmlNode node = isCached ? paintedRow.node : GetItemNode(static_cast<Row>(row));
    if (isCached && column + 1 >= columnCount) paintedRow = {};
    if (model->columnAttributes.empty()) return GetItemNodeText(node);
    const auto at = static_cast<size_t>(column);
    return at < model->columnAttributes.size()
               ? node.Attribute(model->columnAttributes[at].c_str()).GetString()
               : Str();
}

// Sizes

CSize WListBox::GetIconExtent() const {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int side = iconSize ? metrics.ScaleH(iconSize)
                              : metrics.TextHeight(Glazier::Font_Default) + std::max(metrics.ScaleH(4), 1);
    return {side, side};
}

void WListBox::ApplyIconSize(CSize size) {
    if (!element) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    if (isCustomDraw) size -= CSize(16, 1);
    if (fitCaptionMaxWidth >= 0 && fitCell.cx >= 1 && fitCell.cy >= 1)
        element->SetItemSpacing({metrics.ScaleH(fitCell.cx) + metrics.ScaleH(fitPadding),
                                 metrics.ScaleV(fitCell.cy) + metrics.ScaleV(fitPadding)});
    element->SetIconSize(size);
    appliedIconSize = size;
}

void WListBox::ApplyItemSpacing() {
    if (!element || (fitCaptionMaxWidth >= 0 && fitCell.cx >= 1 && fitCell.cy >= 1)) return;
    CSize spacing = DpiScale::ScaleSize(GetLayoutMetrics(), itemSpacing->cx, itemSpacing->cy);
    const int width = element->GetElement()->GetRect().right;
    if (useExcessWidth && spacing.cx > 0 && width > 0)
        if (const int cells = width / spacing.cx) spacing.cx += width % spacing.cx / cells;
    element->SetItemSpacing(spacing);
}

// Makes all cells as wide as the widest caption or "minWidth". `fitCaptionMaxWidth` is the upper limit; 0: no
// limit; negative: the cells keep their size.
void WListBox::UpdateFitSize() {
    if (fitCaptionMaxWidth < 0) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int limit = metrics.ScaleH(fitCaptionMaxWidth), iconHeight = metrics.ScaleV(iconSize);
    int widest = -1;
    for (const WXmlNode& node : items->GetNodes(L"./itemData")) {
        widest = std::max<int>(
            widest, metrics.TextExtent(node.Attribute(L"@text").GetString(), Glazier::Font_Default).cx);
        if (const auto least = node.Attribute(L"@minWidth"); least.Exists())
            widest = std::max(widest, metrics.ScaleH(least.GetInt()));
    }
    int width = widest + std::max(metrics.ScaleH(4), 1);
    if (limit > 0) width = std::min(width, limit);
    fitCell = {DpiScale::UnscaleHorizontal(metrics, width), DpiScale::UnscaleVertical(metrics, iconHeight)};
    fitTotal = {(fitCell.cx + fitPadding) * gridSize->cx, (fitCell.cy + fitPadding) * gridSize->cy};
    ApplyIconSize({width, iconHeight});
    InvalidateParentLayout();
}

// Pictures

void WListBox::UpdateAvailableForImageList() {
    ImageList list = ImageListBinding().GetValue();
    if (!list)
        if (ICmnUI_FrameWrkMgr* manager = GetFrameWorkMgr(); manager && manager->GetDrawingMgr())
            list = manager->GetDrawingMgr()->imageList;
    watchedImages.Watch(list);
    if (element) element->GetElement()->Invalidate(CRect(), false);
}

void WListBox::OnImageUpdated(const Str& name) {
    if (!element) return;
    const auto found = imageRows.find(name);
    if (found == imageRows.end()) {
        if (hasClearedImageRows) element->GetElement()->Invalidate(CRect(), false);
    } else if (found->second == severalRows) {
        element->GetElement()->Invalidate(CRect(), false);
    } else {
        element->InvalidateRow(found->second);
    }
}

TmsUtils::comlike_ptr<IImage> WListBox::FindImage(const Str& name, int row) {
    if (name.IsEmpty() || !watchedImages) return {};
    if (imageRows.size() >= maxImageNames) {
        imageRows.clear();
        hasClearedImageRows = true;
    }
    if (const auto [entry, isNew] = imageRows.try_emplace(name, row); !isNew && entry->second != row)
        entry->second = severalRows;
    return watchedImages->GetItem(name);  // if the picture is loaded later, OnImageUpdated repaints the row
}

// Keeps the picture in `paintedRow`, for the painting that follows.
bool WListBox::HasRowImage(int row) {
    paintedRow = {.row = row};
    if (UsesVirtualRows()) {
        const auto number = static_cast<Row>(row);
        const Str key = RecordPaintedRow(number);
        paintedRow.node = GetItemNode(number);
        paintedRow.image =
            FindImage(paintedRow.node.IsValid() ? paintedRow.node.Attribute(L"@icon").GetString() : key, row);
    } else if (const ListItem* item = model->ItemAtLeafIndex(row)) {
        const auto find = [&](const wchar_t* attribute) {
            paintedRow.image = FindImage(item->node.Attribute(attribute).GetString(), row);
            return static_cast<bool>(paintedRow.image);
        };
        const bool isFound =
            (isCustomDraw && find(L"@guid")) || (iconSize > 16 && find(L"@thumbnail")) || find(L"@icon");
        if (const Str name = isFound ? Str() : item->node.Attribute(L"@icon").GetString(); !name.IsEmpty())
            LogFault(L"\"icon\" of a row: \"imageList\" does not contain \"" + name + L"\"");
    }
    return static_cast<bool>(paintedRow.image);
}

CRect WListBox::PaintItemImage(SkCanvas* canvas, int row) {
    if (!element) return {};
    const CRect rect(CPoint(), appliedIconSize);  // the whole picture, even if only a part of it is visible
    if (paintedRow.row != row) HasRowImage(row);
    const auto image = std::exchange(paintedRow.image, {});
    if (!image) return rect;
    TmsItemIndex current;
    element->GetCurrentItem(current);
    IImage::Effect effect = IImage::Icon;
    if (current.IsValid() && NumberOf(current) == row) {
        if (element->GetElement()->HasFocus())
            effect = IImage::Selected;
        else if (!Theme::IsCurrentThemeDark())
            effect = IImage::SelectedInactive;
    }
    if (!IsItemEnabled()) effect = IImage::Icon | IImage::Disabled;
    image->Draw(DCXCDC(canvas), rect, GetLayoutMetrics(), IImage::Fill, effect);
    return rect;
}

// Check boxes

void WListBox::OnCheckedItemsChanged() {
    if (!element || !model->hasCheckBoxes || UsesVirtualRows()) return;
    {
        const UnwrittenChange::ByProgram guard(checkChange);
        for (int row = 0; row < model->leafCount; ++row)
            if (ListItem* item = model->ItemAtLeafIndex(row))
                model->SetCheck(*item, ItemCheckState::Unchecked);
        for (const WXmlNode& node : checkedItems->GetNodes(L"descendant-or-self::itemData"))
            if (ListItem* item = model->FindByGuid(node.Attribute(L"@guid").GetString()))
                model->SetCheck(*item, ItemCheckState::Checked);
    }
    element->Update();
}

void WListBox::WriteCheckedItems() {
    if (UsesVirtualRows()) return;
    WXmlNode checked;
    WXmlNodeList nodes;
    for (int row = 0; row < model->leafCount; ++row) {
        const ListItem* item = model->ItemAtLeafIndex(row);
        if (!item) continue;
        if (!checked.IsValid()) checked = item->node.GetOwnerDocument().CreateNode(L"container");
        if (item->check == ItemCheckState::Checked) nodes.Add(item->node);
    }
    TmsXml::AppendCopies(checked, nodes);
    checkedItems.WriteAtOnce(checked);
}

}  // namespace Framework::UI::Experimental
