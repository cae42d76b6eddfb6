/*
 * Lays out child items in columns and rows whose sizes are numbers, "auto" or weighted shares of
 * the spare room. CreateItem reads the definitions; Measure, GetHeightForWidth and Arrange first
 * call PlaceChildren, which assigns cells and asks the children for their wishes. MeasureAxis then
 * finds the sizes along one axis, and Fit adapts them to the room. Columns come before rows,
 * because a child's height can depend on its width. The sizes from MeasureAxis include the spacing
 * behind each nonempty column or row, so one spacing is taken off the total for the last.
 */
#include "containers/GridContainer.h"

#include <algorithm>
#include <numeric>

#include "binding/ControlProp.h"
#include "core/DpiScale.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "items/IItemBundle.h"
#include "items/IUIItemContainerData.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

static ElementRegistration<ElementFactory<WGridContainer>> gridContainer_factoryfactory(L"gridContainer");
static const AttributeNames ofLayout(L"layout", {L"fit", L"fixed"});

static bool IsNumber(Str::View text) {
    return !text.empty() && text.find_first_not_of(L"0123456789") == Str::View::npos;
}
static std::vector<Str> SplitDefinitions(Str list) {
    // A space separates like a comma, so "100 auto" holds two definitions. None may stand inside a
    // share: "2 *" reads as the size 2 and a share of weight 1.
    list.Replace(L" ", L",");
    return TmsUtils::String::Split(list, L",", true, true);
}
static bool AreDefinitions(const Str& text) {
    return std::ranges::all_of(SplitDefinitions(text), [](const Str& part) {
        const bool isShare = part.EndsWith(L"*");
        const Str::View number = part.AsView().substr(0, part.AsView().size() - isShare);
        return part == L"auto" || (isShare && number.empty()) || IsNumber(number);
    });
}
static bool IsRowNumber(const Str& text) { return text == L"+" || IsNumber(text.AsView()); }
static bool IsColumnNumber(const Str& text) { return IsNumber(text.AsView()); }
static bool IsSpan(const Str& text) {
    return IsNumber(text.AsView()) && TmsUtils::String::IntFromString(text) > 0;
}
constexpr wchar_t definitionsForm[] =
    L"sizes, \"auto\" or shares of the remaining space, like \"100,auto,2*\"",
                  spanForm[] = L"a whole number, 1 or more";
static const AttributeForm ofColumns(L"colDefs", definitionsForm, AreDefinitions),
    ofRows(L"rowDefs", definitionsForm, AreDefinitions),
    ofRow(L"Grid.Row", L"the number of a row, starting at 0, or \"+\" for the next row", IsRowNumber),
    ofColumn(L"Grid.Column", L"the number of a column, starting at 0", IsColumnNumber),
    ofRowSpan(L"Grid.RowSpan", spanForm, IsSpan), ofColumnSpan(L"Grid.ColumnSpan", spanForm, IsSpan);

WGridContainer::WGridContainer(WCmnUI_GlobalItemProperties& properties) : WithBindings(properties) {}

BindingMap WGridContainer::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"colDefs", &WGridContainer::colDefs),
        Prop(L"rowDefs", &WGridContainer::rowDefs),
        Prop(L"layout", &WGridContainer::layoutKind, L"fit"),
    };
    return map;
}

bool WGridContainer::CreateItem(CWnd* parent, IVisual* parentVisual) {
    for (ITamsoBinding<Str>* binding : {&colDefs, &rowDefs, &layoutKind})
        if (binding->IsEstablished()) binding->InitValue();
    columns.Read(colDefs);
    rows.Read(rowDefs);
    return WCompositeItem::CreateItem(parent, parentVisual);
}

// Appends without clearing, so it expects empty entries. From "100,auto,2*" come an entry of size
// 100, an automatic one and one of weight 2. Definitions beyond MaxEntries are dropped.
void WGridContainer::Definitions::Read(const Str& text) {
    for (const Str& part : SplitDefinitions(text)) {
        if (entries.size() == MaxEntries) return;
        Entry entry{.isAuto = part == L"auto"};
        const int number = std::clamp(TmsUtils::String::IntFromString(part), 0, +LayoutProperties::endless);
        if (part.EndsWith(L"*"))
            entry.starWeight = std::max(1, number);
        else if (!entry.isAuto)
            entry.size = number;
        totalStarWeight += entry.starWeight;
        entries.push_back(entry);
    }
}

// Adds entries for cells outside the definitions and never removes any, so rebuilding the
// placements does not shrink the grid.
void WGridContainer::Definitions::Grow(int count) {
    if (static_cast<size_t>(count) > entries.size()) entries.resize(static_cast<size_t>(count));
}

// Children and their cells

void WGridContainer::BuildPlacements() {
    // Without Grid.Row a child stays in the current row, and without Grid.Column it goes behind
    // the previous child. Take four children: one without attributes, one with row "+", one with
    // column 3 and span 2, and one without attributes. Their cells (row, column) are (0,0), (1,0),
    // (1,3) and (1,5).
    placements.clear();
    int row = 0, nextColumn = 0;
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    // Reads the number of a row or column, limited so that calculating with it cannot overflow. A child
    // beyond the largest possible grid is left out anyway.
    const auto numberOf = [](const Str& text) {
        return std::clamp(TmsUtils::String::IntFromString(text), -1, +MaxEntries);
    };
    for (_ICmnUI_UIItem* item : items) {
        const WXmlNode node = item->GetItemBundle() ? item->GetItemBundle()->GetNode() : WXmlNode();
        const Str rowText = node.Attribute(L"@Grid.Row").GetString(),
                  columnText = node.Attribute(L"@Grid.Column").GetString();
        // A "+" on the first child does not advance, so a grid in which every row begins with "+"
        // has no empty row at the top.
        const int itemRow = rowText == L"+"     ? row + (item == items.front() ? 0 : 1)
                            : rowText.IsEmpty() ? row
                                                : numberOf(rowText);
        if (itemRow != row) nextColumn = 0;
        row = itemRow;
        Placement cell{.item = item};
        cell.row = row;
        cell.column = columnText.IsEmpty() ? nextColumn : numberOf(columnText);
        cell.columnSpan = std::clamp(node.Attribute(L"@Grid.ColumnSpan").GetInt(1), 1, MaxEntries);
        cell.rowSpan = std::clamp(node.Attribute(L"@Grid.RowSpan").GetInt(1), 1, MaxEntries);
        nextColumn = cell.column + cell.columnSpan;
        if (cell.row < 0 || cell.column < 0 || cell.row >= MaxEntries || cell.column >= MaxEntries) continue;
        cell.columnSpan = std::min(cell.columnSpan, MaxEntries - cell.column);
        cell.rowSpan = std::min(cell.rowSpan, MaxEntries - cell.row);
        columns.Grow(cell.column + cell.columnSpan);
        rows.Grow(cell.row + cell.rowSpan);
        placements.push_back(cell);
    }
}

bool WGridContainer::PlaceChildren() {
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    // Also compares the order: a new item may have the address of a deleted one.
    if (!std::ranges::equal(placements, items, {}, &Placement::item)) BuildPlacements();
    bool anyVisible = false;
    // Cells are kept while the list of children stays the same, but visibility, margins and
    // measurements are asked for on each call. Those of a hidden child may be out of date, so
    // `visible` must be tested before they are used.
    for (Placement& cell : placements) {
        cell.visible = cell.item->IsItemVisible();
        if (!cell.visible) continue;
        anyVisible = true;
        if (cell.item->GetItemCategory() == CMNUI_ITEM_SEPARATOR)
            cell.item->ForceVerticalItemOrientation(true);
        cell.dock = cell.item->GetDockPanelPosition();
        cell.margins = cell.item->GetMargins();
        cell.properties = cell.item->GetLayoutProperties(CMNUI_DOCK_NONE);
    }
    return anyVisible;
}

int WGridContainer::GetItemCell(_ICmnUI_UIItem* item) {
    // Row and column fit into one number because the column is below MaxEntries: row 2, column 3
    // gives 2 * MaxEntries + 3. The result is -1 for an item without a placement.
    const auto found =
        std::ranges::find_if(placements, [&](const Placement& cell) { return cell.item == item; });
    return found == placements.end() ? -1 : found->row * MaxEntries + found->column;
}

// Measuring

int WGridContainer::Spacing(bool ofRows) {
    if (containerData->GetInterItemSpacingOff()) return 0;
    const CSize spacing = GetLayoutMetrics().Spacing(Glazier::Spacing_Panel);
    return ofRows ? spacing.cy : spacing.cx;
}

CRect WGridContainer::GetContentMargins() {
    CRect margins;
    containerData->GetMargins(margins, GetLayoutMetrics());
    return margins;
}

int WGridContainer::Total(const Sizes& sizes) { return std::accumulate(sizes.begin(), sizes.end(), 0); }

int WGridContainer::ChildLength(const Placement& cell, bool ofRows, bool minimum, const Sizes* columnSizes,
                                int spacing) {
    // Each column size includes the spacing behind it, but the child covers only the gaps between
    // its columns, so the width starts at minus one spacing. Columns of 106 and 56 with a spacing
    // of 6 give 156, less the child's margins.
    if (ofRows && columnSizes && cell.properties.heightDependsOnWidth &&
        (cell.properties.stretchFlags & Framework::Stretch_Horizontal)) {
        int width = -spacing;
        for (int i = 0; i < cell.columnSpan; ++i)
            width += (*columnSizes)[static_cast<size_t>(cell.column + i)];
        width -= cell.margins.left + cell.margins.right;
        return Framework::HeightForWidth(*cell.item, std::max(0, width), minimum);
    }
    const LayoutProperties& own = cell.properties;
    const int least = ofRows ? own.minimum.cy : own.minimum.cx;
    const int preferred = ofRows ? own.preferred.cy : own.preferred.cx;
    // A child that wants unlimited room counts only with its minimum. Otherwise it would leave no room for
    // others.
    return minimum || preferred >= LayoutProperties::endless ? least : preferred;
}

// `columnSizes` must hold the finished column sizes when rows are measured, and is null for
// columns. Children in a single column or row come first, so that spanning ones add only what is
// still lacking. With the "fixed" layout, only "auto" entries grow with their children, and
// spanning children have no influence.
WGridContainer::Sizes WGridContainer::MeasureAxis(bool ofRows, bool minimum, const Sizes* columnSizes) {
    const std::vector<Entry>& entries = (ofRows ? rows : columns).entries;
    const bool isFixed = layoutKind.GetValue() == L"fixed";
    const int spacing = Spacing(ofRows), columnSpacing = Spacing(false);
    Sizes sizes;
    for (const Entry& entry : entries)
        sizes.push_back(ofRows ? DpiScale::ScaleVertical(GetLayoutMetrics(), entry.size)
                               : DpiScale::ScaleHorizontal(GetLayoutMetrics(), entry.size));
    for (const Placement& cell : placements) {
        if (!cell.visible || (ofRows ? cell.rowSpan : cell.columnSpan) != 1) continue;
        const auto index = static_cast<size_t>(ofRows ? cell.row : cell.column);
        if (isFixed && !entries[index].isAuto) continue;
        const int margins =
            ofRows ? cell.margins.top + cell.margins.bottom : cell.margins.left + cell.margins.right;
        sizes[index] =
            std::max(sizes[index], ChildLength(cell, ofRows, minimum, columnSizes, columnSpacing) + margins);
    }
    for (const Placement& cell : placements) {
        const int first = ofRows ? cell.row : cell.column, span = ofRows ? cell.rowSpan : cell.columnSpan;
        if (!cell.visible || span == 1 || isFixed) continue;
        // The spacing is not yet part of `sizes`, so the gaps inside the span are added here.
        // Sizes of 50 and 30 with a spacing of 6 give a room of 86; a child length of 100 then
        // leaves an excess of 14.
        int room = (span - 1) * spacing;
        for (int i = first; i < first + span; ++i) room += sizes[static_cast<size_t>(i)];
        const int excess = ChildLength(cell, ofRows, minimum, columnSizes, columnSpacing) - room;
        if (excess > 0) ShareExcess(sizes, entries, first, span, excess);
    }
    // Added only after all children are measured, as the room for spans counts the gaps itself. An
    // empty column or row stays at 0 and leaves no double gap.
    for (int& size : sizes)
        if (size > 0) size += spacing;
    return sizes;
}

// Adds `excess` pixels in total to the columns or rows that a child spans, so that the child fits. Only
// columns or rows with shares ("*") grow. If the child spans none of these, the "auto" ones grow. If there
// are none of these either, all grow.
void WGridContainer::ShareExcess(Sizes& sizes, const std::vector<Entry>& entries, int first, int span,
                                 int excess) const {
    std::vector<int> weights;
    const auto weigh = [&](auto weightOf) {
        weights.clear();
        for (int i = first; i < first + span; ++i)
            weights.push_back(weightOf(entries[static_cast<size_t>(i)]));
        return std::accumulate(weights.begin(), weights.end(), 0);
    };
    int total = weigh([](const Entry& entry) { return entry.starWeight; });
    if (!total) total = weigh([](const Entry& entry) { return entry.isAuto ? 1 : 0; });
    if (!total) total = weigh([](const Entry&) { return 1; });
    // The division leaves less than `total`, which the second loop hands out from the front. With
    // an excess of 14 and weights 1 and 2, `part` is 4 and the entries grow by 4 and 8; the
    // remaining 2 go one to each, which makes 5 and 9.
    const int part = excess / total;
    int left = excess;
    for (int i = 0; i < span; ++i) {
        sizes[static_cast<size_t>(first + i)] += weights[static_cast<size_t>(i)] * part;
        left -= weights[static_cast<size_t>(i)] * part;
    }
    for (int i = 0; i < span && left > 0; ++i) {
        const int more = std::min(left, weights[static_cast<size_t>(i)]);
        sizes[static_cast<size_t>(first + i)] += more;
        left -= more;
    }
}

void WGridContainer::DistributeToStars(Sizes& sizes, const Definitions& definitions, int extra) {
    if (extra <= 0 || definitions.totalStarWeight <= 0) return;
    int left = extra;
    for (size_t i = 0; i < sizes.size() && left > 0; ++i) {
        // The product is calculated in 64 bits, as weight times room could overflow an int. With
        // 100 pixels and weights 1 and 2 the shares are 33 and 66, and the loop below gives the
        // last pixel to the first, so that no gap remains.
        const auto share = static_cast<int>(static_cast<long long>(definitions.entries[i].starWeight) *
                                            extra / definitions.totalStarWeight);
        sizes[i] += share;
        left -= share;
    }
    for (size_t i = 0; i < sizes.size() && left > 0; ++i) {
        const int more = std::min(left, definitions.entries[i].starWeight);
        sizes[i] += more;
        left -= more;
    }
}

// Fits the sizes into the room. Spare room goes to the columns or rows with shares ("*"). Missing room is
// first taken from all columns or rows that are above their minimum.
void WGridContainer::Fit(Sizes& sizes, bool ofRows, int room, const Sizes* columnSizes) {
    // The spacing behind the last entry needs no room, so it is added back. Sizes of 106 and 56
    // with a spacing of 6 in a room of 200 leave 44.
    const int extra = room - Total(sizes) + Spacing(ofRows);
    if (extra >= 0) return DistributeToStars(sizes, ofRows ? rows : columns, extra);
    int missing = -extra;
    const auto takeFrom = [&](const Sizes& spare) {
        // Takes from each entry in proportion to what it can spare. `wanted` and `left` shrink
        // along the way, so rounding evens out and the last entry gives exactly the rest. With 7
        // missing and 10 and 20 to spare, the first gives 10 * 7 / 30 = 2 and the second 20 * 5 /
        // 20 = 5. Nothing to spare means `wanted` is 0, and the division is not reached.
        int left = Total(spare), wanted = std::min(missing, left);
        missing -= wanted;
        for (size_t i = 0; i < sizes.size() && wanted > 0; ++i) {
            if (!spare[i]) continue;
            const auto part = static_cast<int>(static_cast<long long>(spare[i]) * wanted / left);
            sizes[i] -= part;
            wanted -= part;
            left -= spare[i];
        }
    };
    Sizes spare = MeasureAxis(ofRows, true, columnSizes);
    std::ranges::transform(sizes, spare, spare.begin(),
                           [](int size, int least) { return std::max(0, size - least); });
    takeFrom(spare);
    // If the room is still too small, the columns or rows with shares ("*") are cut below their minimum, so
    // that the others stay visible.
    const std::vector<Entry>& entries = (ofRows ? rows : columns).entries;
    // Uses the sizes that the first cut has left, and `missing` holds what is still to be taken.
    // If the shares cannot cover it, the grid stays larger than the room.
    std::ranges::transform(sizes, entries, spare.begin(),
                           [](int size, const Entry& entry) { return entry.starWeight ? size : 0; });
    takeFrom(spare);
}

void WGridContainer::Measure(LayoutProperties& result) {
    result = {};
    result.maximum = {Framework::LayoutProperties::endless, Framework::LayoutProperties::endless};
    if (!containerData || !PlaceChildren()) return;
    const CRect margins = GetContentMargins();
    const int dx = Spacing(false), dy = Spacing(true);
    const auto measure = [&](bool minimum) {
        // Heights are measured at the widths of the same kind. The minimum height can therefore
        // exceed the preferred one, for example if text wraps into more lines at the minimum
        // width; the preferred size is raised to the minimum below.
        const Sizes widths = MeasureAxis(false, minimum, nullptr),
                    heights = MeasureAxis(true, minimum, &widths);
        return CSize(margins.left + margins.right + Total(widths) - dx,
                     margins.top + margins.bottom + Total(heights) - dy);
    };
    result.preferred = measure(false);
    result.minimum = measure(true);
    // A scrollable direction can shrink to the length of two arrow buttons, whatever the children
    // need. If it is the only one, the other direction gets extra room for the scroll bar.
    if (containerData->IsHorzScrollable()) {
        result.minimum.cx = 2 * GetSystemMetrics(SM_CXHSCROLL);
        result.minimum.cy += GetSystemMetrics(SM_CYHSCROLL);
    }
    if (containerData->IsVertScrollable()) {
        result.minimum.cy = 2 * GetSystemMetrics(SM_CYVSCROLL);
        result.minimum.cx += GetSystemMetrics(SM_CXVSCROLL);
    }
    result.preferred = {std::max(result.preferred.cx, result.minimum.cx),
                        std::max(result.preferred.cy, result.minimum.cy)};
    // A child counts only if it touches an "auto" or "*" column, whose width can follow the room
    // or the content.
    result.heightDependsOnWidth = std::ranges::any_of(placements, [&](const Placement& cell) {
        if (!cell.visible || !cell.properties.heightDependsOnWidth) return false;
        const auto first = columns.entries.begin() + cell.column;
        return std::any_of(first, first + cell.columnSpan,
                           [](const Entry& entry) { return entry.isAuto || entry.starWeight; });
    });
    result.stretchFlags = Framework::Stretch_Both;
}

int WGridContainer::GetHeightForWidth(int width, bool minimum) {
    if (!containerData || !PlaceChildren()) return 0;
    // Starts from the preferred widths even for a minimum height and fits them as Arrange does, so
    // that the rows are measured at the widths the children will really get.
    Sizes widths = MeasureAxis(false, false, nullptr);
    const CRect margins = GetContentMargins();
    Fit(widths, false, width - margins.left - margins.right, nullptr);
    return margins.top + margins.bottom + Total(MeasureAxis(true, minimum, &widths)) - Spacing(true);
}

bool WGridContainer::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    if (!containerData || !mover) return true;
    if (!PlaceChildren()) {
        for (const Placement& cell : placements) cell.item->ShowItem(false, *mover);
        return true;
    }
    const CRect margins = GetContentMargins();
    CRect content = rect;
    content.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
    // Scrolling moves the content without changing its size, so the fitting below does not depend
    // on the scroll positions.
    content.OffsetRect(-horizontalScroll.position, -verticalScroll.position);
    const int dx = Spacing(false), dy = Spacing(true);
    Sizes widths = MeasureAxis(false, false, nullptr);
    Fit(widths, false, content.Width(), nullptr);
    Sizes heights = MeasureAxis(true, false, &widths);
    Fit(heights, true, content.Height(), &widths);

    const auto startOf = [](const Sizes& sizes, int index) {
        return std::accumulate(sizes.begin(), sizes.begin() + index, 0);
    };
    for (const Placement& cell : placements) {
        if (cell.visible) {
            // The right and bottom edges are the start of the next cell less one spacing. With the
            // content at 10, widths of 106 and 56 and a spacing of 6, column 1 reaches from 116 to
            // 166.
            CRect room(content.left + startOf(widths, cell.column), content.top + startOf(heights, cell.row),
                       content.left + startOf(widths, cell.column + cell.columnSpan) - dx,
                       content.top + startOf(heights, cell.row + cell.rowSpan) - dy);
            room.DeflateRect(cell.margins.left, cell.margins.top, cell.margins.right, cell.margins.bottom);
            LayoutProperties measured = cell.properties;
            // The child was measured before its final width was known, so its height is asked for
            // again at the width of the room. Minimum and maximum are widened where needed to keep
            // the new preferred size between them.
            if (measured.heightDependsOnWidth &&
                (measured.stretchFlags & Framework::Stretch_Horizontal) == Framework::Stretch_Horizontal) {
                measured.preferred = {room.Width(),
                                      Framework::HeightForWidth(*cell.item, room.Width(), false)};
                measured.minimum = {std::min(measured.minimum.cx, measured.preferred.cx),
                                    std::min(measured.minimum.cy, measured.preferred.cy)};
                measured.maximum = {std::max(measured.maximum.cx, measured.preferred.cx),
                                    std::max(measured.maximum.cy, measured.preferred.cy)};
            }
            CSize size = ClampToLayoutProperties(measured, room.Size());
            // Limits the child to its room. Margins larger than the cell make the room negative,
            // which gives 0 here; std::clamp needs a `size` that is not negative itself.
            if (layoutKind.GetValue() != L"fixed")  // with "fixed", large children overlap others
                size = {std::clamp<LONG>(room.Width(), 0, size.cx),
                        std::clamp<LONG>(room.Height(), 0, size.cy)};
            cell.item->LayoutInRect(cell.dock.LayoutInRect(room, size), *mover);
        }
        cell.item->ShowItem(cell.visible, *mover);
    }
    return true;
}
