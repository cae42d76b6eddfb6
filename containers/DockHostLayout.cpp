// The layout of a dock host: the lengths of its children, and the gaps between them.

#include <algorithm>

#include "containers/DockHost.h"
#include "containers/DockItem.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewHost.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/DockHostElement.h"
#include "frames/ViewHostElement.h"
#include "items/IItemBundle.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutItem.h"
#include "platform/windows/desktop.h"
#include "uiconfig/UserUIConfig.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr int gapUnits = 5;

enum Place { None, Leading, Fill, Trailing };  // indexes of `rules` in DockHostGapRule::Between
Place PlaceOf(DockPosition position) {
    switch (position) {
        case DockPosition_NotRead:
            return None;
        case DockPosition_Top:
        case DockPosition_Left:
            return Leading;
        case DockPosition_Fill:
            return Fill;
        default:
            return Trailing;
    }
}

}  // namespace

const DockHostGapRule& DockHostGapRule::Between(DockPosition previous, DockPosition next) {
    using enum DockHostLayout::ResizeKind;
    constexpr DockPosition left = DockPosition_Left, right = DockPosition_Right, fill = DockPosition_Fill;
    constexpr Reach none = Reach::Nowhere, half = Reach::HalfNeighbor, item = Reach::DraggedThickness;
    static constexpr DockHostGapRule afterNothing[] = {
        {.places = {{{right}, {left}, {fill}}}},
        {.places = {{{left, none, item}}}, .resizeKind = Resize_Trailing, .trailingMargin = 1},
        {.places = {{{left, none, item}, {fill, none, half}}}, .resizeKind = Resize_Trailing},
        {.places = {{{right, none, item}, {left, none, item}, {fill, none, item}}},
         .resizeKind = Resize_Trailing,
         .leadingMargin = 1}};
    static constexpr DockHostGapRule afterLeading[] = {
        {.places = {{{left, item}, {right, item}, {fill, item}}}},
        {.places = {{{left}}}, .resizeKind = Resize_Leading, .trailingMargin = 1},
        {.places = {{{left, none, item}, {fill, none, half}}}, .resizeKind = Resize_Leading},
        {.places = {{{left}, {right}, {fill, half, half}}},
         .resizeKind = Resize_Trailing,
         .leadingMargin = 1}};
    static constexpr DockHostGapRule afterFill[] = {
        {.places = {{{right, item}, {fill, half}}}},
        {},
        {.places = {{{fill, half, half}}}, .resizeKind = Resize_Both, .leadingMargin = 1},
        {.places = {{{right, item}, {fill, half}}}, .resizeKind = Resize_Trailing, .leadingMargin = 1}};
    static constexpr DockHostGapRule afterTrailing[] = {
        {.places = {{{right, item}}}},
        {},
        {},
        {.places = {{{right}}}, .resizeKind = Resize_Trailing, .leadingMargin = 1}};
    static constexpr const DockHostGapRule* rules[] = {afterNothing, afterLeading, afterFill, afterTrailing};
    return rules[PlaceOf(previous)][PlaceOf(next)];
}

std::span<const DockHostGapRule::Place> DockHostGapRule::GetPlaces() const {
    return {places.begin(), std::ranges::find(places, DockPosition_NotRead, &Place::position)};
}

// Whether an item uses the room that it gets on this axis. A collapsed panel uses room only along its tabs.
// For a host, see WDockHost::UsesRoom.
static bool UsesRoom(_ICmnUI_UIItem& item, bool vertical) {
    if (auto* host = dynamic_cast<WDockHost*>(&item)) return host->UsesRoom(vertical);
    auto* views = dynamic_cast<WViewHost*>(&item);
    return !views || !views->IsCollapsed() || views->GetHostCoordinateSystem().IsTransposed() == vertical;
}

// Whether an item can be made smaller on this axis. False for bars, for panels that are collapsed on this
// axis, and for hosts that show only such bars and panels.
static bool CanShrink(_ICmnUI_UIItem& item, bool vertical) {
    auto* window = dynamic_cast<WCompositeItemBase*>(&item);
    return !(window && window->AsBarInstance()) && UsesRoom(item, vertical);
}

bool WDockHost::UsesRoom(bool vertical) {
    bool isEmpty = true;
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (!item->IsItemVisible()) continue;
        isEmpty = false;
        if (CanShrink(*item, vertical)) return true;
    }
    return isEmpty && IsItemVisible();
}

// Whether the user has no saved layout, so that the sizes come from the application's document. Only then is
// a size that is too small reported as a fault of the document.
static bool IsShippedLayout(ICmnUI_FrameWrkMgr* manager) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
    return priv && !priv->GetUserUIConfig().GetDoc().GetRootNode().DoesNodeExist(L"states/state//layout");
}

// Converts screen pixels to pixels at 96 dpi. Rounds up if the size would otherwise be smaller than `pixels`
// after converting it back.
CSize WDockHost::ToEnoughUnits(CSize pixels) {
    const CSize truncated = ToUnits(pixels), back = ToPixels(truncated);
    return {truncated.cx + (back.cx < pixels.cx), truncated.cy + (back.cy < pixels.cy)};
}

// Replaces the preferred size of an open child by its stored size, within the limits of the child. If no size
// is stored yet, the preferred size stays, and is stored unless the child is a bar.
LayoutProperties WDockHost::LoadChildSize(_ICmnUI_UIItem* child, LayoutProperties properties) {
    if (!child) return properties;
    const Str guid = child->GetGUID().GetString();
    const CSize natural = ToEnoughUnits(properties.preferred);
    const bool isOfDocument = !childSizes.contains(guid);
    CSize units = GetStoredChildSize(guid);
    const bool isNew = units == CSize();
    // A bar without a stored size grows with its items. For other children, the first preferred size is
    // stored.
    if (auto* window = dynamic_cast<WCompositeItemBase*>(child); isNew && window && window->AsBarInstance())
        return properties;
    for (const bool vertical : {false, true}) {
        if (!::UsesRoom(*child, vertical)) continue;  // a collapsed child keeps its stored length for later
        const auto length = vertical ? &CSize::cy : &CSize::cx;
        if (isNew || (!(units.*length) && vertical == IsTransposed())) units.*length = natural.*length;
        // If the child needs more than the stored length for a while, the stored length does not change.
        const LONG wanted = ToPixels(units).*length, minimum = properties.minimum.*length;
        if (!wanted) continue;
        LONG& preferred = properties.preferred.*length;
        preferred = std::clamp(wanted, minimum, std::max<LONG>(properties.maximum.*length, minimum));
        constexpr LONG rounding = 2;
        if (isOfDocument && !isNew && preferred > wanted + rounding && vertical == IsTransposed() &&
            IsShippedLayout(GetFrameWorkMgr())) {
            auto* const views = dynamic_cast<WViewHost*>(child);
            const bool isPanel = views && !vertical && views->GetCategory() == L"view+docker";
            Framework::LogDocumentFault(
                L"\"dockHost.size\" of " + guid,
                Str::Format(isPanel ? L"%d pixels are too few; panels are at least %d wide"
                                    : L"%d pixels are too few; the content needs %d",
                            wanted, preferred));
        }
    }
    if (units != CSize()) childSizes[guid] = units;
    return properties;
}

// Stores the current sizes of the open children, except for the two beside the gap that is being dragged.
void WDockHost::StoreShownSizes() {
    for (_ICmnUI_UIItem* item : GetItems())
        if (item != resize.gap.leading && item != resize.gap.trailing && item->IsItemVisible() &&
            ::UsesRoom(*item, IsTransposed()))
            SetChildSize(item->GetGUID().GetString(), item->GetLayoutRect().Size(), false);
}

// When one of several panel columns in this host closes, collapses or is moved away, the host becomes
// narrower by the width of that column. So the documents get the room, not the other columns. When a column
// opens, the host becomes wider again, even after a restart.
void WDockHost::ResizeInParent() {
    const auto* const own = dynamic_cast<WContainer*>(element);
    WDockHost* const above = GetParentHost();
    const bool hasLengthInParent = own && above && above->IsTransposed() == IsTransposed() &&
                                   PlaceOf(GetDockPanelPosition().GetDockPosition()) != Fill;
    if (!hasLengthInParent || occupiedLengths.empty()) return;

    const Str id = GetGUID().GetString();
    CSize size = above->GetStoredChildSize(id);
    LONG& length = IsTransposed() ? size.cy : size.cx;
    OccupiedLengths now;
    for (const IElement* each : own->GetChildren()) now[each->GetId()];
    for (DockHostLayout::Child& child : layout.children)
        if (child.item && child.item->IsItemVisible())
            now[child.item->GetGUID().GetString()] = MeasureOccupiedLength(
                *child.item, LayoutAxis::Axis(child.measured, IsTransposed()).Preferred());
    const auto isNew = [&](const auto& entry) { return !occupiedLengths.contains(entry.first); };
    const auto isRemoved = [&](const auto& entry) { return !now.contains(entry.first); };
    const auto getNext = [&](const auto& entry) {
        return isRemoved(entry) ? OccupiedLength() : now.at(entry.first);
    };
    if (std::ranges::any_of(occupiedLengths, [&](const auto& entry) {
            return entry.second.state == OccupiedLength::Open && getNext(entry).state != OccupiedLength::Open;
        }))
        StoreShownLengths();

    const bool isReplaced =
        std::ranges::any_of(now, isNew) && std::ranges::any_of(occupiedLengths, isRemoved);
    if (isReplaced) std::erase_if(occupiedLengths, isRemoved);
    for (const auto& entry : now)
        occupiedLengths.try_emplace(
            entry.first,
            OccupiedLength{.state = isReplaced ? OccupiedLength::Expected : OccupiedLength::Hidden});
    const LONG former = length;
    bool isAnyShown = false;
    for (auto& entry : occupiedLengths) {
        OccupiedLength& occupied = entry.second;
        const OccupiedLength next = getNext(entry);
        isAnyShown |= next.state != OccupiedLength::Hidden;
        if (next.state == occupied.state ||
            (occupied.state == OccupiedLength::Expected && next.state == OccupiedLength::Hidden))
            continue;
        if (occupied.state != OccupiedLength::Expected) length += next.length - occupied.length;
        occupied = next;
    }
    std::erase_if(occupiedLengths, isRemoved);
    if (!former || length == former) return;
    if (length <= 0) length = isAnyShown ? former : 0;  // 0: the next child that opens determines the length
    above->SetStoredChildSize(id, size, false);
}

// Stores the lengths of the open children, so that a child that closes will reopen with the same length, and
// the others keep theirs.
void WDockHost::StoreShownLengths() {
    for (auto& [guid, occupied] : occupiedLengths) {
        CSize size = GetStoredChildSize(guid);
        LONG& length = IsTransposed() ? size.cy : size.cx;
        if (occupied.state != OccupiedLength::Open || !length) continue;
        const LONG shown = occupied.length - gapUnits;
        // A stored length that is 1 more than the shown length differs only by rounding, and stays. Otherwise
        // the child would shrink by 1 each time its length is stored.
        if (length != shown + 1) length = shown;
        occupied.length = length + gapUnits;
        SetStoredChildSize(guid, size, false);
    }
}

WDockHost::OccupiedLength WDockHost::MeasureOccupiedLength(_ICmnUI_UIItem& child, int pixels) {
    return {.state = ::UsesRoom(child, IsTransposed()) ? OccupiedLength::Open : OccupiedLength::Collapsed,
            .length = Along(ToEnoughUnits(OnAxis(pixels))) + gapUnits};
}

// Whether the element is closed. A host counts as closed if everything in it is.
static bool IsClosed(const IElement& element) {
    const bool isHost =
        dynamic_cast<const WDockHostElement*>(&element) || dynamic_cast<const WViewHostElement*>(&element);
    if (!isHost) return !element.IsUserVisible();
    return std::ranges::all_of(static_cast<const WContainer&>(element).GetChildren(),
                               [](const IElement* child) { return IsClosed(*child); });
}

void WDockHost::RecordOccupiedLength(_ICmnUI_UIItem& child, int length) {
    if (const WContainer* const own = occupiedLengths.empty() ? AsContainer(element) : nullptr)
        for (const IElement* each : own->GetChildren())
            occupiedLengths[each->GetId()].state =
                IsClosed(*each) ? OccupiedLength::Hidden : OccupiedLength::Expected;
    occupiedLengths[child.GetGUID().GetString()] = MeasureOccupiedLength(child, length);
}

void WDockHost::NormalizeToolbarRow() {
    const bool isVertical = IsTransposed();
    for (_ICmnUI_UIItem* item : GetItems()) {
        auto* bar = dynamic_cast<WCompositeItemBase*>(item);
        if (!bar || !bar->AsBarInstance() || !bar->GetElement()) continue;
        auto dock = static_cast<DockPosition>(bar->GetElement()->GetDock());
        const DockPosition former = dock;
        if (dock == DockPosition_Fill) dock = DockPosition_Top;
        if (isVertical && dock == DockPosition_Top) dock = DockPosition_Left;
        if (isVertical && dock == DockPosition_Bottom) dock = DockPosition_Right;
        if (!isVertical && dock == DockPosition_Left) dock = DockPosition_Top;
        if (!isVertical && dock == DockPosition_Right) dock = DockPosition_Bottom;
        if (dock == former) continue;
        bar->GetElement()->SetDock(dock);
        bar->SetDock(dock);
        bar->ContainerSetDockPosition(dock);
    }
    const auto* own = dynamic_cast<WContainer*>(element);
    if (!own) return;
    const auto& children = own->GetChildren();
    const auto last = std::find_if(children.rbegin(), children.rend(),
                                   [](const IElement* child) { return child->GetVisual(); });
    // The last bar is as long as its items, so its stored length is dropped.
    if (last != children.rend()) childSizes.erase((*last)->GetId());
}

// Returns the dock position that the layout uses for a child. Usually, this is the child's own dock position.
// But if one of the children is stretched over the remaining room, this child counts as "fill", the children
// before it count as "left", and those after it as "right".
DockPosition WDockHost::GetShownPosition(_ICmnUI_UIItem* child) {
    if (!child) return DockPosition_NotRead;
    if (!stretched) return child->GetDockPanelPosition().GetDockPosition();
    if (child == stretched) return DockPosition_Fill;
    return IndexOfItem(child) < IndexOfItem(stretched) ? DockPosition_Left : DockPosition_Right;
}

// If no "fill" child can take the remaining length, sets `stretched` to another child that can. The layout
// then treats this child like a "fill" child, but its dock position does not change. In a row of toolbars, no
// child is stretched.
void WDockHost::ChooseStretched() {
    stretched = nullptr;
    if (IsToolbarRow()) return;
    _ICmnUI_UIItem* lastLeading = nullptr;
    _ICmnUI_UIItem* firstTrailing = nullptr;
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (!item->IsItemVisible() || !dynamic_cast<WCompositeItemBase*>(item)) continue;
        LayoutProperties measured = LoadChildSize(item, item->GetLayoutProperties(CMNUI_DOCK_NONE));
        if (LayoutAxis::Axis(measured, IsTransposed()).IsFixed() || !::UsesRoom(*item, IsTransposed()))
            continue;
        switch (PlaceOf(item->GetDockPanelPosition().GetDockPosition())) {
            case Fill:
                return;
            case Leading:
                lastLeading = item;
                break;
            case Trailing:
                if (!firstTrailing) firstTrailing = item;
                break;
            default:
                break;
        }
    }
    stretched = lastLeading ? lastLeading : firstTrailing;
}

// Scales the gap, so that the user can grab it on any screen.
int WDockHost::GetGapLength() { return DpiAxisScalers(*axis, GetMetrics()).ToPixelsAlong(gapUnits); }

void WDockHost::AddGaps(_ICmnUI_UIItem* leading, _ICmnUI_UIItem* trailing) {
    const DockHostGapRule& rule =
        DockHostGapRule::Between(GetShownPosition(leading), GetShownPosition(trailing));
    for (const DockHostGapRule::Place& place : rule.GetPlaces())
        layout.gaps.push_back({.leading = leading,
                               .trailing = trailing,
                               .position = place.position,
                               .thickness = (rule.leadingMargin + rule.trailingMargin) * GetGapLength(),
                               .rect = {},
                               .resizeKind = IsToolbarRow() ? DockHostLayout::Resize_Both : rule.resizeKind});
}

// Adds a placeholder that fills the remaining room, without a gap before it.
void WDockHost::AddFillPlaceholder() {
    if (!layout.children.empty()) layout.children.back().trailingMargin = 0;
    if (layout.tracks.size() < DockHostLayout::MaxTracks) {
        layout.tracks.push_back({.weight = 1, .position = DockPosition_Fill});
        ++layout.totalWeight;
    }
    DockHostLayout::Child placeholder{
        .position = DockPosition_Fill, .track = layout.tracks.size() - 1, .properties = {}};
    placeholder.properties.maximum = {Framework::LayoutProperties::endless,
                                      Framework::LayoutProperties::endless};
    placeholder.properties.stretchFlags = Framework::Stretch_Both;
    layout.children.push_back(placeholder);
}

bool WDockHost::MeasureDocked() {
    const bool isRow = IsToolbarRow();
    const int gap = GetGapLength();
    if (isRow) NormalizeToolbarRow();
    ChooseStretched();
    layout = {};
    bool hasFill = false;
    _ICmnUI_UIItem* previous = nullptr;
    const std::vector<_ICmnUI_UIItem*> items = GetItems();
    for (_ICmnUI_UIItem* item : items) {
        if (!item->IsItemVisible()) {
            if (auto* const closed = dynamic_cast<WDockHost*>(item)) closed->ResizeInParent();
            continue;
        }
        LayoutProperties measured = LoadChildSize(item, item->GetLayoutProperties(CMNUI_DOCK_NONE));
        const LayoutAxis::Axis along(measured, IsTransposed());
        const DockPosition dock = GetShownPosition(item);
        if (!hasFill && !isRow && (dock == DockPosition_Bottom || dock == DockPosition_Right)) {
            AddFillPlaceholder();
            hasFill = true;
        }
        hasFill |= dock == DockPosition_Fill;
        AddGaps(previous, item);

        const DockHostGapRule& rule = DockHostGapRule::Between(GetShownPosition(previous), dock);
        if (layout.tracks.size() < DockHostLayout::MaxTracks) {
            auto* dockItem = dynamic_cast<Framework::IDockItem*>(item);
            const bool shares = dock == DockPosition_Fill && (!dockItem || dockItem->SharesFillSpace());
            const int weight = shares ? std::max(1, along.Preferred()) : 0;
            layout.tracks.push_back({.weight = weight,
                                     .preferred = along.Preferred(),
                                     .minimum = along.Minimum(),
                                     .fixed = along.IsFixed(),
                                     .position = dock});
            layout.totalWeight += weight;
        }
        layout.children.push_back({.item = item,
                                   .position = dock,
                                   .track = layout.tracks.size() - 1,
                                   .properties = measured,
                                   .measured = measured,
                                   .leadingMargin = previous || isRow ? rule.leadingMargin * gap : 0,
                                   .trailingMargin = rule.trailingMargin * gap});
        previous = item;
    }
    if (!hasFill && !isRow) AddFillPlaceholder();
    AddGaps(previous, nullptr);

    const auto* own = dynamic_cast<WContainer*>(element);
    std::erase_if(childSizes, [&](const auto& entry) {
        const auto isEntry = [&](const Str& guid) { return EqualsNoCase(guid, entry.first); };
        return std::ranges::none_of(
                   items, [&](const _ICmnUI_UIItem* item) { return isEntry(item->GetGUID().GetString()); }) &&
               (!own || std::ranges::none_of(own->GetChildren(),
                                             [&](const IElement* child) { return isEntry(child->GetId()); }));
    });
    isMeasured = true;
    if (!isRow) ResizeInParent();
    return !layout.tracks.empty();
}

void WDockHost::InvalidateCachedLayout() {
    isMeasured = false;
    WCompositeItemBase::InvalidateCachedLayout();
}

// Called when the item is destroyed, and also when it moves to another host.
void WDockHost::OnItemDestroyed(_ICmnUI_UIItem* item) {
    layout = {};
    stretched = nullptr;
    isMeasured = false;
    if (resize.isActive && (resize.gap.leading == item || resize.gap.trailing == item)) {
        resize = {};
        resizeTracker.reset();
    }
    WCompositeItemBase::OnItemDestroyed(item);
}

void WDockHost::Measure(LayoutProperties& result) {
    result = {};
    const bool isRow = IsToolbarRow();
    if (!MeasureDocked()) {
        result.maximum = {Framework::LayoutProperties::endless, Framework::LayoutProperties::endless};
        result.stretchFlags = Framework::Stretch_Both;
        return;
    }
    LayoutAxis::Axis along(result, IsTransposed()), across(result, !IsTransposed());
    for (const DockHostLayout::Child& child : layout.children) {
        LayoutProperties measured = child.properties;
        const LayoutAxis::Axis childAcross(measured, !IsTransposed());
        across.AllAtLeast(childAcross.Minimum());
        across.PreferredAtLeast(childAcross.Preferred());
        along.Add(measured);
        along.Add(child.leadingMargin + child.trailingMargin);
        result.heightDependsOnWidth |= !isRow && measured.heightDependsOnWidth;
    }
    if (isRow) return;
    result.stretchFlags = Framework::Stretch_Both;
    result.MaximumWidthAtLeast(Framework::LayoutProperties::endless);
    result.MaximumHeightAtLeast(Framework::LayoutProperties::endless);
}

// Children below each other get at least the height that they need in this width.
void WDockHost::FitToWidth(int width) {
    if (!isMeasured) MeasureDocked();
    if (!IsTransposed() || IsToolbarRow()) return;
    for (DockHostLayout::Child& child : layout.children) {
        if (!child.item || !child.measured.heightDependsOnWidth) continue;
        const int needed = Framework::MeasureForWidth(*child.item, width).minimum.cy;
        child.properties = child.measured;
        child.properties.HeightAtLeast(needed);
    }
}

int WDockHost::GetHeightForWidth(int width, bool minimum) {
    FitToWidth(width);
    const std::vector<int> lengths = IsTransposed() ? std::vector<int>() : DivideLength(width);
    int height = 0;
    for (const DockHostLayout::Child& child : layout.children) {
        const int margins = child.leadingMargin + child.trailingMargin;
        const LayoutProperties measured =
            child.item && !IsTransposed()
                ? Framework::MeasureForWidth(*child.item, lengths[child.track] - margins)
                : child.properties;
        const int own = minimum ? measured.minimum.cy : measured.preferred.cy;
        height = IsTransposed() ? height + own + margins : std::max(height, own);
    }
    return height;
}

// If not even the minimum lengths fit, shortens the children in proportion to their lengths. Bars and
// collapsed panels keep theirs.
void WDockHost::CutToFit(std::vector<int>& lengths, int missing) const {
    std::vector<int*> shrinkable;
    long long total = 0;
    for (const DockHostLayout::Child& child : layout.children) {
        if (!child.item || !CanShrink(*child.item, IsTransposed())) continue;
        shrinkable.push_back(&lengths[child.track]);
        total += lengths[child.track];
    }
    for (int* const length : shrinkable) {
        if (total <= 0) return;
        const int cut =
            std::min(*length, static_cast<int>(static_cast<long long>(*length) * missing / total));
        total -= *length;
        *length -= cut;
        missing -= cut;
    }
}

std::vector<int> WDockHost::DivideLength(int length) {
    std::vector<int> lengths, minimums;
    for (const DockHostLayout::Track& track : layout.tracks) {
        lengths.push_back(track.preferred);
        minimums.push_back(track.minimum);
    }
    for (const DockHostLayout::Child& child : layout.children) {
        LayoutProperties measured = child.properties;
        const LayoutAxis::Axis along(measured, IsTransposed());
        const int margins = layout.tracks[child.track].fixed ? 0 : child.leadingMargin + child.trailingMargin;
        lengths[child.track] = std::max(lengths[child.track], along.Preferred() + margins);
        minimums[child.track] = std::max(minimums[child.track], along.Minimum() + margins);
    }

    int left = length;
    for (const int each : lengths) left -= each;
    const auto grow = [&](size_t track, int share) {
        share = std::max(share, minimums[track] - lengths[track]);
        lengths[track] += share;
        left -= share;
    };
    if (layout.totalWeight > 0) {
        const long long start = left;
        for (size_t i = 0; i < lengths.size() && left; ++i)
            if (const int weight = layout.tracks[i].weight)
                grow(i, static_cast<int>(weight * start / layout.totalWeight));
        for (size_t i = 0; i < lengths.size() && left; ++i)
            if (const int weight = layout.tracks[i].weight) grow(i, std::min(weight, left));
    }
    for (size_t i = lengths.size(); i-- > 0 && left < 0;) grow(i, left);
    if (left < 0 && !IsToolbarRow()) CutToFit(lengths, -left);

    fillSlack = 0;
    for (size_t i = 0; i < lengths.size(); ++i)
        if (layout.tracks[i].position == DockPosition_Fill)
            fillSlack += lengths[i] - layout.tracks[i].minimum;
    for (const DockHostLayout::Child& child : layout.children)
        if (layout.tracks[child.track].position == DockPosition_Fill)
            fillSlack -= child.leadingMargin + child.trailingMargin;
    return lengths;
}

bool WDockHost::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    if (!mover) return true;
    FitToWidth(rect.Width());
    const int length = Along(rect.Size());
    // `length` may be less than the stored length of this host, for example in a small window. `fullLengths`
    // are the lengths that the children would get if this host had at least its stored length.
    const std::vector<int> fullLengths = DivideLength(std::max(length, Along(GetOwnSizeInParent())));
    const std::vector<int> lengths = DivideLength(length);
    std::vector<int> starts(lengths.size() + 1, 0);
    for (size_t i = 0; i < lengths.size(); ++i) starts[i + 1] = starts[i] + lengths[i];

    const bool isRow = IsToolbarRow();
    for (const DockHostLayout::Child& child : std::vector(layout.children)) {
        if (!child.item) continue;
        CRect cell = rect;
        const auto edges = DockSideAccessors::ForSide(*axis, cell);
        const int origin = edges.startAlong;
        // A child of fixed length has margins only in a row of toolbars.
        const bool hasMargins = isRow || !layout.tracks[child.track].fixed;
        edges.startAlong = origin + starts[child.track] + (hasMargins ? child.leadingMargin : 0);
        edges.endAlong = std::max<LONG>(
            edges.startAlong, origin + starts[child.track + 1] - (hasMargins ? child.trailingMargin : 0));
        LayoutProperties measured = child.properties;
        if (isRow) {
            const Place place = PlaceOf(child.position);
            measured.stretchFlags = Framework::Stretch_Both;
            if (place == Leading)
                measured.stretchFlags &=
                    ~(IsTransposed() ? Framework::Stretch_Bottom : Framework::Stretch_Right);
            if (place == Trailing)
                measured.stretchFlags &= ~(IsTransposed() ? Framework::Stretch_Top : Framework::Stretch_Left);
            // All bars get the full thickness of the row, so that their items are in one line.
            LayoutAxis::Axis(measured, !IsTransposed()).MaximumAtLeast(LayoutProperties::endless);
            child.item->LayoutInRect(measured.LayoutInRect(cell), *mover);
        } else {
            CSize size = ClampToLayoutProperties(measured, cell.Size());
            size = {std::min(size.cx, cell.Width()), std::min(size.cy, cell.Height())};
            const CMNUI_DOCK_POSITION position = child.item == stretched
                                                     ? CMNUI_DOCK_POSITION(CMNUI_DOCK_FILL)
                                                     : child.item->GetDockPanelPosition();
            child.item->LayoutInRect(position.LayoutInRect(cell, size), *mover);
        }
        child.item->ShowItem(true, *mover);
        if (!isRow)
            RecordOccupiedLength(*child.item, Along(child.item->GetLayoutRect().Size()) +
                                                  fullLengths[child.track] - lengths[child.track]);
    }
    for (_ICmnUI_UIItem* item : GetItems())
        if (!item->IsItemVisible()) item->ShowItem(false, *mover);
    PlaceGaps();
    return true;
}

void WDockHost::PlaceGaps() {
    const int inset = IsToolbarRow() ? DpiAxisScalers(*axis, GetMetrics()).ToPixelsAcross(2) : 0;
    for (DockHostLayout::Gap& gap : layout.gaps) {
        if (!gap.leading && !gap.trailing) continue;
        gap.rect = gap.leading ? gap.leading->GetLayoutRect() : gap.trailing->GetLayoutRect();
        const auto edges = DockSideAccessors::ForSide(*axis, gap.rect);
        if (!gap.leading) {
            edges.endAlong = edges.startAlong;
        } else {
            edges.startAlong = edges.endAlong;
            if (gap.trailing) {
                CRect next = gap.trailing->GetLayoutRect();
                edges.endAlong = DockSideAccessors::ForSide(*axis, next).startAlong;
            }
        }
        edges.startAcross += inset;
        edges.endAcross -= inset;
        if (!gap.rect.IsRectEmpty()) InvalidateRect(&gap.rect);
    }
}

void WDockHost::PaintBackground(const Framework::DCXCDC& dc) {
    Glazier::WGlazier painter(GetMetrics());
    CRect client;
    GetClientRect(&client);
    const auto gapColor = Glazier::SchemeColorAt(Glazier::Color_Gap);
    if (IsToolbarRow()) {
        painter.DrawToolbarBackground(
            dc, client, GetInnerEdge(containerData ? containerData->GetDock() : DockPosition_NotRead));
    } else {
        painter.FillSolidRect(dc, client, gapColor);
    }
    for (const DockHostLayout::Gap& gap : layout.gaps) {
        if (gap.rect.IsRectEmpty()) continue;
        CRect inner = gap.rect;
        painter.FillSolidRect(dc, inner, Glazier::SchemeColorAt(Glazier::Color_Field));
        inner.DeflateRect(GetMetrics().ScaleH(2), GetMetrics().ScaleV(2));
        if (inner.left < inner.right && inner.top < inner.bottom) painter.FillSolidRect(dc, inner, gapColor);
    }
}
