// How a toolbar measures and arranges its items: one row that overflows, or rows that wrap while it floats.
#include "commandbars/ToolBarData.h"
#include "commandbars/ToolbarContainer.h"
#include "frames/FrameWindow.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/LayoutAxis.h"
#include "items/WindowMover.h"
#include "uiconfig/ItemProperties.h"

namespace {

constexpr wchar_t kInOneRow[] = L"@inOneRow";  // saved with a floating bar

using Str = TmsStringT<wchar_t>;

const Str overflow = L"overflow";
const Str redundant = L"redundant_spacer";
constexpr int gripperGap = 2;
constexpr int quickCustomizeMargin = 3;
constexpr int overflowMargin = 4;

bool IsSeparator(const _ICmnUI_UIItem& item) { return item.GetItemCategory() == CMNUI_ITEM_SEPARATOR; }
bool IsEndCap(const _ICmnUI_UIItem& item) { return item.GetGUID() == L"tmsfrmwk_separator_toolbar_endcap"; }

const Str& TypeOf(_ICmnUI_UIItem& item) {
    static const Str none;
    return item.GetItemBundle() ? item.GetItemBundle()->GetItemProperties().GetType() : none;
}

void Unhide(_ICmnUI_UIItem& item) {
    if (!item.IsItemFrameworkHidden()) return;
    item.SetForcedHidden(overflow, false, false);
    item.SetForcedHidden(redundant, false, false);
}

void Hide(_ICmnUI_UIItem& item, const Str& reason, Framework::IWindowMover* mover) {
    if (!mover) return;
    item.SetForcedHidden(reason, true, false);
    item.ShowItem(0, *mover);
}

// Returns the rectangle of an item in the row, centered across the row.
CRect PlaceInRow(const CoordinateSystem& flow, const LayoutAxis::BoundRect& row, int start, int length,
                 int breadth) {
    CRect place;
    auto edges = LayoutAxis::BindRect(flow.index, place);
    edges.startAlong = start;
    edges.endAlong = start + length;
    edges.startAcross = row.startAcross + flow.ySign * ((row.Across() - breadth + 1) / 2);
    edges.endAcross = edges.startAcross + flow.ySign * breadth;
    place.NormalizeRect();
    return place;
}

CRect Shrink(CRect rect, int margin, const Glazier::IMetrics& metrics) {
    rect.DeflateRect(metrics.ScaleH(margin), metrics.ScaleV(margin));
    return rect;
}

}  // namespace

const CoordinateSystem& WToolbarContainer::GetFlow() const {
    switch (WCompositeItemBase::GetDockPosition().side) {
        case CMNUI_DOCK_BOTTOM:
            return CoordinateSystem::Get(6);
        case CMNUI_DOCK_LEFT:
            return CoordinateSystem::Get(7);
        case CMNUI_DOCK_RIGHT:
            return CoordinateSystem::Get(1);
        default:
            return CoordinateSystem::Get(0);
    }
}

WToolbarContainer::Scheme WToolbarContainer::GetScheme() {
    Scheme scheme;
    if (category.GetValue() == L"toolbar+palette") {
        scheme.padding = CRect(0, 0, 0, 1);
        return scheme;
    }
    CMNUI_ITEM_APPEARANCE info;
    GetItemDrawInfo(CMNUI_ITEM_BUTTON, info);
    const int imageSize =
        info.imageSizeClass >= 1 && info.imageSizeClass <= 3 ? static_cast<int>(info.imageSizeClass) - 1 : 0;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    scheme.spacing = metrics.ToolbarSpacing(imageSize);
    scheme.glyph = metrics.IconSize(imageSize);  // as large as the images of the items
    scheme.glyph += scheme.glyph & 1;            // rounded up to an even number
    containerData->GetMargins(scheme.padding, metrics);
    return scheme;
}

bool WToolbarContainer::HasGripper() {
    Framework::Internal::IBarData* const data = GetBarData();
    return !locked.GetValue() && data && data->CanMove() && !IsInDialUpOrModelessDialog();
}

int WToolbarContainer::GetGripperRoom(bool horizontal) {
    if (!HasGripper()) return 0;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    return (horizontal ? metrics.ScaleH(gripperGap) : metrics.ScaleV(gripperGap)) +
           metrics.ToolbarGripperRoomNeeded(horizontal);
}

bool WToolbarContainer::IsNotLaidOut() {
    auto* const container = dynamic_cast<WContainer*>(element);
    return !containerData || hidden.GetValue() || (container && container->IsCollapsed()) ||
           (containerData->HasModes() && GetCurrentModeGuid().IsEmpty());
}

bool WToolbarContainer::HasOverflow() const {
    return std::any_of(overflowList.begin(), overflowList.end(),
                       [](const OverflowEntry& entry) { return entry.category != CMNUI_ITEM_SEPARATOR; });
}

// A bar stays visible even if all its items overflow, since it would never reappear otherwise. An empty bar
// stays visible while the bar floats or the user customizes the bars, because the user may then add items.
int WToolbarContainer::IsItemVisible() const {
    return WCompositeItemBase::IsItemVisible() ||
           ((HasOverflow() || mayBeFilled) && containerData && WCmnUI_UIItem_Wnd::IsItemVisible());
}

void WToolbarContainer::Measure(Framework::LayoutProperties& properties) {
    properties = {};
    // A bar may contain itself. The inner bar is only removed after the first layout, when the windows are
    // created. Until then, measuring it would never end.
    static std::vector<const WCmnUI_Guid*> outerBars;
    if (std::ranges::any_of(outerBars, [this](const WCmnUI_Guid* outer) { return *outer == GetGUID(); }))
        return;
    outerBars.push_back(&GetGUID());
    const struct PopGuard {
        ~PopGuard() { outerBars.pop_back(); }
    } popGuard;
    const LookCache lookCache(*this);
    if (IsNotLaidOut() || (element && !element->IsUserVisible())) return;
    measuredItems.clear();
    const Scheme scheme = GetScheme();
    if (IsInDialUpOrModelessDialog())
        MeasureFloating(properties, scheme);
    else
        MeasureRow(properties, scheme);

    const CoordinateSystem& flow = GetFlow();
    auto sizes = LayoutAxis::MakeOrientedAccessors(flow.index, properties);
    sizes.along.Add(GetGripperRoom(!flow.IsTransposed()));
    sizes.along.Add(scheme.padding.left + scheme.padding.right);
    sizes.across.Add(scheme.padding.top + scheme.padding.bottom);
}

void WToolbarContainer::SaveLayout(WXmlCompositeNode& node) {
    WCompositeItemBase::SaveLayout(node);
    if (IsInDialUpOrModelessDialog()) node.WriteableAttribute(kInOneRow).SetBool(isInOneRow, false);
}

void WToolbarContainer::MeasureFloating(Framework::LayoutProperties& properties, const Scheme& scheme) {
    hasRows = true;
    // A bar in one row stays in one row when its items change.
    if (WFrameWindow* const frame = GetFrameElement(); frame && isInOneRow) frame->SetWidthUserSized(true);
    rowsLayoutMgr.SetGaps(scheme.spacing);
    rowsLayoutMgr.Measure(properties);
    if (!supportsQuickCustomized.GetValue()) {
        if (!properties.preferred.cx) properties.SetFixed(CSize(scheme.glyph, scheme.glyph));
        return;
    }
    const auto lacks = [](CSize size) { return size.cx == 0 || size.cy == 0; };
    const bool isEmpty = lacks(properties.preferred) && lacks(properties.minimum);
    const CSize room(3 * scheme.spacing.cx + scheme.glyph, 3 * scheme.spacing.cy + scheme.glyph);
    properties.AddWidths(room.cx, isEmpty ? room.cx : 0, room.cx);
    properties.AddHeights(isEmpty ? scheme.glyph : 0, isEmpty ? scheme.glyph : 0, room.cy);
}

void WToolbarContainer::MeasureRow(Framework::LayoutProperties& properties, const Scheme& scheme) {
    if (std::exchange(hasRows, false)) rowsLayoutMgr.ResetRejectedSeparators();
    ForEachItem([&](_ICmnUI_UIItem& item) {
        measuredItems.push_back({&item, item.GetForcedHidden(overflow), item.GetForcedHidden(redundant)});
        Unhide(item);
    });

    const CoordinateSystem& flow = GetFlow();
    const int spacing = flow.IsTransposed() ? scheme.spacing.cy : scheme.spacing.cx;
    const CMNUI_DOCK_POSITION dock(
        static_cast<CMNUI_DOCK_POSITION_TYPE>(WCompositeItemBase::GetDockPosition().side));
    auto row = LayoutAxis::MakeOrientedAccessors(flow.index, properties);
    _ICmnUI_UIItem* separator = nullptr;  // only counts if another item follows
    bool hasItemBefore = false;
    int endRoom = scheme.glyph;  // kept for the buttons at the end, even if no item fits
    for (const MeasuredItem& measured : measuredItems) {
        _ICmnUI_UIItem& item = *measured.item;
        if (!item.IsItemVisible()) continue;
        if (IsEndCap(item)) {
            const int itemsLength = row.along.Preferred();
            row.along.Add(spacing);
            row.along.Add(item.GetLayoutProperties(dock));
            endRoom += row.along.Preferred() - itemsLength;
            separator = nullptr;
            hasItemBefore = false;
            continue;
        }
        if (IsSeparator(item)) {
            if (hasItemBefore && !separator) separator = &item;
            continue;
        }
        if (separator) {
            row.along.Add(spacing);
            row.along.Add(separator->GetLayoutProperties(dock));
        }
        if (hasItemBefore) row.along.Add(spacing);
        Framework::LayoutProperties own = item.GetLayoutProperties(dock);
        const auto size = LayoutAxis::MakeOrientedAccessors(flow.index, own);
        row.along.Add(own);
        row.across.AllAtLeast(size.across.Minimum());
        row.across.PreferredAtLeast(size.across.Preferred());
        separator = nullptr;
        hasItemBefore = true;
    }
    for (const MeasuredItem& measured : measuredItems) {
        if (measured.overflow) measured.item->SetForcedHidden(overflow, true, false);
        if (measured.redundant) measured.item->SetForcedHidden(redundant, true, false);
    }
    contentLength = row.along.Preferred();

    if (supportsQuickCustomized.GetValue()) {
        row.along.Add(3 * spacing + scheme.glyph);
        endRoom += 3 * spacing + scheme.glyph;
    }
    // Items may overflow, so the row may be shorter than its items.
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    row.along.SetMinimum(metrics.ScaleH(containerData->GetMinItemWidth()));
    row.across.AllAtLeast(metrics.ScaleV(containerData->GetMinItemHeight()));
    row.along.Stretch();
    row.along.AllAtLeast(endRoom);
    row.across.AllAtLeast(scheme.glyph);
}

int WToolbarContainer::GetHeightForWidth(int width, bool minimum) {
    if (!IsInDialUpOrModelessDialog() || IsNotLaidOut()) return 0;
    const Scheme scheme = GetScheme();
    const bool hasButton = supportsQuickCustomized.GetValue();
    const bool isNarrow = width < GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx;
    int available = width - scheme.padding.left - scheme.padding.right;
    if (hasButton && !isNarrow) available -= 3 * scheme.spacing.cx + scheme.glyph;
    int height = rowsLayoutMgr.GetHeightForWidth(available, minimum);
    if (hasButton)
        height = isNarrow ? height + 3 * scheme.spacing.cy + scheme.glyph : std::max(height, scheme.glyph);
    return height + scheme.padding.top + scheme.padding.bottom;
}

bool WToolbarContainer::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    const LookCache lookCache(*this);
    if (!mover || IsNotLaidOut()) return true;
    if (IsInDialUpOrModelessDialog()) return ArrangeFloating(rect, *mover);
    ArrangeRow(rect, *mover);
    return true;
}

void WToolbarContainer::PlaceGripper() {
    gripperRect.SetRectEmpty();
    if (HasGripper()) {
        const bool horizontal = !GetFlow().IsTransposed();
        GetClientRect(&gripperRect);
        auto edges = LayoutAxis::BindRect(GetFlow().index, gripperRect);
        edges.endAlong = edges.startAlong + GetGripperRoom(horizontal);
        edges.startAlong = edges.endAlong - GetLayoutMetrics().ToolbarGripperRoomNeeded(horizontal);
    }
    gripper.SetThingRect(gripperRect);
}

void WToolbarContainer::ArrangeRow(CRect rect, Framework::IWindowMover& mover) {
    PlaceGripper();
    const Framework::LayoutProperties measured = GetLayoutProperties(CMNUI_DOCK_NONE);
    ClearItemRects();
    SetOrientationOverride(0);
    if (measuredItems.empty()) {
        overflowButton.SetThingRect(CRect());
        SetItemRect(0, CRect(rect.TopLeft(), measured.minimum));
        return;
    }

    const CoordinateSystem& flow = GetFlow();
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const Scheme scheme = GetScheme();
    const int spacing = flow.IsTransposed() ? scheme.spacing.cy : scheme.spacing.cx;
    if (m_hWnd) SendMessage(WM_SETREDRAW, FALSE, 0);

    CRect content = rect;
    auto room = LayoutAxis::BindRect(flow.index, content);
    room.startAlong += GetGripperRoom(!flow.IsTransposed());
    room.startAlong += scheme.padding.left;
    room.startAcross += flow.ySign * scheme.padding.top;
    room.endAlong -= scheme.padding.right;
    room.endAcross -= flow.ySign * scheme.padding.bottom;
    if (supportsQuickCustomized.GetValue()) room.endAlong -= 3 * spacing + scheme.glyph;

    for (const MeasuredItem& entry : measuredItems) Unhide(*entry.item);
    const std::vector<OverflowEntry> former = std::exchange(overflowList, {});
    if (contentLength > room.Along()) {  // otherwise all items fit
        CRect trial = content;
        DistributeItems(trial, nullptr);
    }
    const bool showsOverflow = supportsOverflow.GetValue() && HasOverflow();
    if (showsOverflow) room.endAlong -= scheme.glyph;
    DistributeItems(content, &mover);

    const auto placeButton = [&](Glazier::WFontGlyphButton& button, bool show, int start, int margin) {
        const CRect place = PlaceInRow(flow, room, start, scheme.glyph, scheme.glyph);
        button.SetThingRect(show ? Shrink(place, margin, metrics) : CRect());
    };
    auto fullRow = LayoutAxis::BindRect(flow.index, rect);
    placeButton(quickCustomizeButton, supportsQuickCustomized.GetValue(), room.startAlong + 3 * spacing,
                quickCustomizeMargin);
    placeButton(overflowButton, showsOverflow, fullRow.endAlong - scheme.glyph, overflowMargin);

    fullRow.endAlong = room.startAlong;
    fullRow.endAcross = room.endAcross;
    rect.NormalizeRect();
    SetItemRect(0, rect);
    if (!m_hWnd) return;
    SendMessage(WM_SETREDRAW, TRUE, 0);
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    if (overflowList != former) UpdateOverflowPopup();
}

// Places items one after the other in a row. Without a mover, it only determines which items overflow.
class WToolbarContainer::RowFiller {
public:
    RowFiller(WToolbarContainer& bar, CRect& rect, Framework::IWindowMover* mover)
        : bar(bar),
          mover(mover),
          flow(bar.GetFlow()),
          dock(static_cast<CMNUI_DOCK_POSITION_TYPE>(bar.WCompositeItemBase::GetDockPosition().side)),
          room(LayoutAxis::BindRect(flow.index, rect)),
          excess(bar.contentLength - room.Along()),
          spare(std::max(-excess, 0)) {
        const Scheme scheme = bar.GetScheme();
        spacing = flow.IsTransposed() ? scheme.spacing.cy : scheme.spacing.cx;
        flexible = std::ranges::count_if(
            bar.measuredItems, [&](const MeasuredItem& measured) { return IsFlexible(*measured.item); });
    }

    void PutEndCap(_ICmnUI_UIItem& item) {
        room.startAlong += spacing;
        Place(item, LengthOf(item), room.Across());
    }
    // Holds a separator back until the next item is placed. If that item overflows, the separator stays
    // hidden.
    void HoldSeparator(_ICmnUI_UIItem& item) {
        if (!hasItemBefore || separator) return Hide(item, redundant, mover);
        separator = &item;
        separatorLength = LengthOf(item);  // measured before it is hidden
        // Does not use Hide(): its call of ShowItem would invalidate the layout, even if the separator is
        // shown again at once.
        if (mover) item.SetForcedHidden(redundant, true, false);
    }
    void PutItem(_ICmnUI_UIItem& item) {
        Framework::LayoutProperties own = item.GetLayoutProperties(dock);
        const auto size = LayoutAxis::MakeOrientedAccessors(flow.index, own);
        const int length = FitLength(item, size.along.Preferred(), size.along.Minimum());
        const int needed =
            length + (hasItemBefore ? spacing : 0) + (separator ? separatorLength + spacing : 0);
        if (bar.overflowList.empty() && needed <= room.endAlong - room.startAlong) {
            if (separator) {
                room.startAlong += spacing;
                if (mover) separator->SetForcedHidden(redundant, false, false);
                Place(*separator, separatorLength, room.Across());
            }
            if (hasItemBefore) room.startAlong += spacing;
            Place(item, length, size.across.Preferred());
        } else {
            Overflow(item);
        }
        separator = nullptr;
        hasItemBefore = true;
    }

private:
    int LengthOf(_ICmnUI_UIItem& item) const {
        Framework::LayoutProperties own = item.GetLayoutProperties(dock);
        return LayoutAxis::MakeOrientedAccessors(flow.index, own).along.Preferred();
    }
    bool IsFlexible(_ICmnUI_UIItem& item) const {
        if (TypeOf(item) != L"spacer" || !item.IsItemVisible()) return false;
        Framework::LayoutProperties own = item.GetLayoutProperties(dock);
        return LayoutAxis::MakeOrientedAccessors(flow.index, own).along.IsStretching();
    }
    // Returns the length of an item: shortened if there is too little room, or with its share of the spare
    // room if it is a flexible spacer.
    int FitLength(_ICmnUI_UIItem& item, int preferred, int minimum) {
        if (excess > 0) {
            const int less = std::min(spacing + excess, preferred - minimum);
            excess -= less;
            return preferred - less;
        }
        if (!flexible || !IsFlexible(item)) return preferred;
        const int share = spare / static_cast<int>(flexible--);
        spare -= share;
        return preferred + share;
    }
    void Place(_ICmnUI_UIItem& item, int length, int breadth) {
        if (mover) {
            item.LayoutInRect(PlaceInRow(flow, room, room.startAlong, length, breadth), *mover);
            item.ShowItem(1, *mover);
            item.InvalidateItem(0);
        }
        room.startAlong += length;
    }
    void Overflow(_ICmnUI_UIItem& item) {
        if (separator && !bar.overflowList.empty()) {
            bar.overflowList.push_back({separator->GetGUID().GetString(), CMNUI_ITEM_SEPARATOR});
            if (mover) separator->SetForcedHidden(redundant, false, false);
            Hide(*separator, overflow, mover);
        }
        if (const Str& type = TypeOf(item); type != L"placeHolder" && type != L"toolTray")
            bar.overflowList.push_back({item.GetGUID().GetString(), item.GetItemCategory()});
        Hide(item, overflow, mover);
    }

    WToolbarContainer& bar;
    Framework::IWindowMover* const mover;
    const CoordinateSystem& flow;
    const CMNUI_DOCK_POSITION dock;
    LayoutAxis::BoundRect room;  // what is left of the row
    // `excess`: by how much the items must still shrink. `spare`: by how much flexible spacers may still
    // grow.
    int excess, spare;
    int spacing = 0;
    ptrdiff_t flexible = 0;               // number of flexible spacers still without a share of `spare`
    _ICmnUI_UIItem* separator = nullptr;  // waits until the next item is placed
    int separatorLength = 0;
    bool hasItemBefore = false;
};

// Determines which items fit in `rect`, and reduces `rect` to the room that is left after them. Also places
// these items and hides the others, unless `mover` is null.
void WToolbarContainer::DistributeItems(CRect& rect, Framework::IWindowMover* mover) {
    overflowList.clear();
    RowFiller filler(*this, rect, mover);
    for (const MeasuredItem& measured : std::vector<MeasuredItem>(measuredItems)) {
        _ICmnUI_UIItem& item = *measured.item;
        if (TypeOf(item) == L"placeHolder" && !ContainerIsCustomizeModeOn()) continue;
        if (!item.IsItemVisible()) {
            if (mover) item.ShowItem(0, *mover);
        } else if (IsEndCap(item)) {
            return filler.PutEndCap(item);
        } else if (IsSeparator(item)) {
            filler.HoldSeparator(item);
        } else {
            filler.PutItem(item);
        }
    }
}

bool WToolbarContainer::ArrangeFloating(const CRect& rect, Framework::IWindowMover& mover) {
    gripperRect.SetRectEmpty();
    gripper.SetThingRect(gripperRect);
    overflowButton.SetThingRect(CRect());
    overflowList.clear();
    ForEachItem([](_ICmnUI_UIItem& item) { Unhide(item); });  // items that a docked row has hidden

    const Scheme scheme = GetScheme();
    const CSize room(3 * scheme.spacing.cx + scheme.glyph, 3 * scheme.spacing.cy + scheme.glyph);
    const bool hasButton = supportsQuickCustomized.GetValue();
    const bool isNarrow = rect.Width() < GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx;
    const int density = GetLayoutMetrics().DpiX();
    WFrameWindow* const frame = GetFrameElement();
    if (const auto left = frame && !arrangedDensity ? frame->ReadPlace() : std::nullopt; left) {
        // A bar that was saved in one row stays in one row, even at another density. The width of the frame
        // tells whether it was in one row.
        arrangedDensity = left->dpi;
        isInOneRow = rect.Width() > GetLayoutProperties(CMNUI_DOCK_NONE).preferred.cx * 9 / 10;
        // If items were added to the bar after it was saved, the saved width is too small for one row. So the
        // bar also counts as one row if the saved attribute "inOneRow" says so.
        const WXmlCompositeNode* const state = element->FindStateNode();
        if (state && state->ReadableAttribute(kInOneRow).GetBool()) {
            isInOneRow = true;
            arrangedDensity = 0;
        }
    }
    const bool isRescaled = std::exchange(arrangedDensity, density) != density && isInOneRow;
    isInOneRow = !isNarrow || isRescaled;
    CRect content = rect;
    if (hasButton && isNarrow)
        content.bottom -= room.cy;
    else if (hasButton)
        content.right -= room.cx;
    content.DeflateRect(scheme.padding);
    if (!rowsLayoutMgr.Arrange(content, &mover)) return false;

    CRect button;
    if (hasButton) {  // below the items if the bar is narrow, otherwise after them
        const CPoint at = isNarrow ? CPoint(rect.left + (rect.Width() - scheme.glyph + 1) / 2,
                                            rect.bottom - scheme.padding.bottom - scheme.glyph)
                                   : CPoint(rect.right - scheme.padding.right - scheme.glyph,
                                            rect.top + (rect.Height() - scheme.glyph + 1) / 2);
        button =
            Shrink(CRect(at, CSize(scheme.glyph, scheme.glyph)), quickCustomizeMargin, GetLayoutMetrics());
    }
    quickCustomizeButton.SetThingRect(button);
    if (frame) {
        frame->SetWidthUserSized(false);
        frame->SetHeightUserSized(!rowsLayoutMgr.HasVerticalStretchItem());
    }
    // Rescaled texts may need more room than the rescaled row has.
    if (isRescaled && isNarrow) InvalidateLayout();
    return true;
}
