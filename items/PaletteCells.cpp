/*
 * Maps the swatches of a palette to grid cells and back, and finds cells and drop positions from
 * points. Swatches are read per container, then arranged into lines. From then on, a cell is
 * translated to a container and an index within it, and the node is looked up there. Reading new
 * items discards the arrangement, so the palette has no cells until it is arranged again. Points
 * also need the cell size and gap to be set. The helpers at the end serve the controls that show
 * palettes: pictures, selections, tooltips, docking and clicks.
 */
#include "items/PaletteCells.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "datasources/PaletteGridDS.h"
#include "frames/FrameWindow.h"
#include "items/Control.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/Orientation.h"
#include "items/UIItemContainer.h"
#include "platform/resources.h"

// Also drops the GUID lookup, whose places refer to the former containers. With both line values
// at 0, GetCount() is 0 and IsInside() rejects each cell until Arrange runs.
void PaletteCells::SetItems(const WXmlNode& items) {
    containers.clear();
    placesOfGuid.clear();
    for (const WXmlNode& container : items.GetNodes(L"container"))
        containers.push_back(container.GetNodes(L"itemData"));
    firstLines.clear();
    lineLength = lineCount = 0;
}

// Rounds the lines of each container up. With a line length of 8, containers of 10 and 3 swatches
// take 2 lines and 1 line, so `firstLines` is {0, 2} and `lineCount` is 3. An empty container
// takes no line and shares its first line with the next container.
void PaletteCells::Arrange(int newLineLength, bool runsAcross) {
    // At least 1, because the length is a divisor here and in GetCell.
    lineLength = std::max(newLineLength, 1);
    isHorizontal = runsAcross;
    lineCount = 0;
    firstLines.clear();
    for (const WXmlNodeList& swatches : containers) {
        firstLines.push_back(lineCount);
        lineCount += (static_cast<int>(swatches.Count()) + lineLength - 1) / lineLength;
    }
}

int PaletteCells::GetLongestContainer() const {
    size_t longest = 1;
    for (const WXmlNodeList& swatches : containers) longest = std::max(longest, swatches.Count());
    return static_cast<int>(longest);
}

// Rounds as Arrange does but leaves the layout alone, so a caller can try out a length first. Keep
// the two formulas the same.
int PaletteCells::CountLines(int length) const {
    int lines = 0;
    length = std::max(length, 1);
    for (const WXmlNodeList& swatches : containers)
        lines += (static_cast<int>(swatches.Count()) + length - 1) / length;
    return lines;
}

int PaletteCells::GetSwatchCount() const {
    size_t count = 0;
    for (const WXmlNodeList& swatches : containers) count += swatches.Count();
    return static_cast<int>(count);
}

WXmlNode PaletteCells::GetSwatch(int index) const {
    // Must precede the cast, which would turn a negative index into a huge one.
    if (index < 0) return {};
    auto remaining = static_cast<size_t>(index);
    for (const WXmlNodeList& swatches : containers) {
        if (remaining < swatches.Count()) return swatches[remaining];
        remaining -= swatches.Count();
    }
    return {};
}

// Adds the sizes of the containers before the first match. With containers of 10 and 3 swatches,
// the second swatch of the second container has index 11.
int PaletteCells::GetIndex(const Str& guid) const {
    const std::vector<Place>& places = PlacesOf(guid);
    if (places.empty()) return -1;
    int index = places.front().index;
    for (int before = 0; before < places.front().container; ++before)
        index += static_cast<int>(containers[static_cast<size_t>(before)].Count());
    return index;
}

// Builds the lookup at the first request after SetItems. Places are stored in document order, so
// the front one is the first match. The returned reference must not be kept across SetItems, which
// clears the map.
const std::vector<PaletteCells::Place>& PaletteCells::PlacesOf(const Str& guid) const {
    static const std::vector<Place> none;
    // Swatches without a GUID are collected under the empty key, but they are not the same swatch,
    // so they are never found.
    if (guid.IsEmpty()) return none;
    if (placesOfGuid.empty())
        for (int container = 0; container < static_cast<int>(containers.size()); ++container) {
            int index = 0;
            for (const WXmlNode& swatch : containers[static_cast<size_t>(container)])
                placesOfGuid[swatch.Attribute(L"@guid").GetString()].push_back({container, index++});
        }
    const auto found = placesOfGuid.find(guid);
    return found == placesOfGuid.end() ? none : found->second;
}

std::vector<PaletteCell> PaletteCells::Find(const Str& guid) const {
    std::vector<PaletteCell> cells;
    // Not arranged yet: GetCell would divide by zero and read the empty `firstLines`.
    if (!lineLength) return cells;
    for (const Place& place : PlacesOf(guid)) cells.push_back(GetCell(place));
    return cells;
}

// The inverse of GetCell. With horizontal lines of 8 and containers of 10 and 3 swatches, column 1
// of row 2 is index 1 of the second container. Column 3 of row 1 would be index 11 of the first,
// which ends at 9, so there is no swatch.
PaletteCells::Place PaletteCells::GetPlace(PaletteCell cell) const {
    if (!IsInside(cell)) return {};
    const int line = isHorizontal ? cell.row : cell.column, along = isHorizontal ? cell.column : cell.row;
    // Finds the last container that begins at or before the line. Where an empty container has the
    // same first line as its successor, this picks the successor, which has the swatches.
    const auto after = std::upper_bound(firstLines.begin(), firstLines.end(), line);
    const auto container = static_cast<size_t>(after - firstLines.begin()) - 1;
    const int index = (line - firstLines[container]) * lineLength + along;
    if (index >= static_cast<int>(containers[container].Count())) return {};
    return {static_cast<int>(container), index};
}

// Needs a valid place and a finished Arrange; neither is checked here.
PaletteCell PaletteCells::GetCell(Place place) const {
    const int line = firstLines[static_cast<size_t>(place.container)] + place.index / lineLength;
    const int along = place.index % lineLength;
    return isHorizontal ? PaletteCell{along, line} : PaletteCell{line, along};
}

WXmlNode PaletteCells::GetNode(PaletteCell cell) const {
    const Place place = GetPlace(cell);
    if (place.container < 0) return {};
    return containers[static_cast<size_t>(place.container)][static_cast<size_t>(place.index)];
}

int PaletteCells::GetContainerOf(PaletteCell cell) const { return GetPlace(cell).container; }

WXmlNodeList PaletteCells::GetRange(PaletteCell from, PaletteCell to) const {
    const Place first = GetPlace(from), last = GetPlace(to);
    WXmlNodeList range;
    if (first.container < 0 || first.container != last.container) return range;
    // The cells may come in either order, for example when a selection is extended backwards.
    const auto [low, high] = std::minmax(first.index, last.index);
    for (int index = low; index <= high; ++index)
        range.Add(containers[static_cast<size_t>(first.container)][static_cast<size_t>(index)]);
    return range;
}

// Geometry

PaletteCell PaletteCells::HitTest(CPoint point) const {
    if (!GetCount() || !HasSize() || point.x < 0 || point.y < 0) return {};
    const CSize pitch = GetPitch();
    // A gap belongs to the cell before it. With cells of 16 and gaps of 2, x = 19 gives column 0
    // and x = 20 column 1. In the gap before the first cell the difference is negative, but the
    // division truncates it to 0.
    return {static_cast<int>((point.x - gap.cx) / pitch.cx), static_cast<int>((point.y - gap.cy) / pitch.cy)};
}

CRect PaletteCells::GetRect(PaletteCell cell) const {
    const CSize pitch = GetPitch();
    return CRect(CPoint(gap.cx + cell.column * pitch.cx, gap.cy + cell.row * pitch.cy), cellSize);
}

// Drops

Framework::DropDataPtr PaletteCells::MakeDropData(CPoint point, const TmsClip::DataPtr& data,
                                                  PaletteCell& cell) const {
    if (!GetCount()) return std::make_shared<Framework::DropData>(data, WXmlNode(), L"right", 0);
    cell = HitTest(point);
    WXmlNode target = GetNode(cell);
    const bool isOnSwatch = target.IsValid();
    // Beside the swatches, the drop goes after the last one. If the last line is not full, its
    // last cell has no node, and the empty GUID below leads to null.
    if (!isOnSwatch) {
        cell = {GetColumns() - 1, GetRows() - 1};
        target = GetNode(cell);
    }
    if (target.Attribute(L"@guid").GetString().IsEmpty()) return nullptr;
    const CPoint corner = GetRect(cell).TopLeft();
    const CSize pitch = GetPitch();
    // Halves are measured on the pitch, so the gap after a cell counts to its far half. With a
    // pitch of 18, the right half begins 9 pixels from the corner.
    const bool isRight = !isOnSwatch || point.x - corner.x >= pitch.cx / 2;
    const bool isLower = !isOnSwatch || point.y - corner.y >= pitch.cy / 2;
    const wchar_t* const position = isHorizontal ? isRight ? L"right" : L"left"
                                    : isLower    ? L"bottom"
                                                 : L"top";
    return std::make_shared<Framework::DropData>(data, target, position, 0);
}

// The bar is 4 pixels thick and centered on the edge of the cell. It extends one pixel beyond the
// pitch at both ends.
CRect PaletteCells::GetDropMarker(const CRect& cellRect, const Str& position) const {
    const CSize pitch = GetPitch();
    const int x = position == L"right" ? cellRect.right : cellRect.left;
    const int y = position == L"bottom" ? cellRect.bottom : cellRect.top;
    return position == L"top" || position == L"bottom" ? CRect(x - 1, y - 2, x + pitch.cx + 1, y + 2)
                                                       : CRect(x - 2, y - 1, x + 2, y + pitch.cy + 1);
}

namespace PaletteHelpers {
namespace {

int GetDockOf(_ICmnUI_UIItem& item) {
    _ICmnUI_UIItemContainer* const container = item.GetItemContainer();
    _ICmnUI_UIItemContainerData* const data = container ? container->GetContainerData() : nullptr;
    return data ? data->GetDock() : DockPosition_NotRead;
}

}  // namespace

TmsStringT<wchar_t> GetImageName(const WXmlNode& swatch) {
    return swatch.Attribute(L"@image").GetString(swatch.Attribute(L"@guid").GetString());
}

TmsUtils::comlike_ptr<Framework::IImage> FindImage(const WCmnUI_Control& control,
                                                   const Framework::ImageList& images,
                                                   const WXmlNode& swatch) {
    const TmsStringT<wchar_t> name = GetImageName(swatch);
    if (name.IsEmpty()) return {};
    auto image = images ? images->GetItem(name) : nullptr;
    // A missing list and a missing picture are logged differently. A swatch without any name has
    // already returned silently.
    if (!image)
        control.LogFault(images ? L"\"imageList\" does not contain the swatch picture \"" + name + L"\""
                                : TmsStringT<wchar_t>(L"bind \"imageList\" to show swatches"));
    return image;
}

std::unordered_set<TmsStringT<wchar_t>> GetSelectedGuids(const WXmlNode& selection) {
    std::unordered_set<TmsStringT<wchar_t>> guids;
    // A plain search for descendants would miss a selection that is itself an "itemData".
    for (const WXmlNode& item : selection.GetNodes(L"descendant-or-self::itemData"))
        guids.insert(item.Attribute(L"@guid").GetString());
    // Otherwise each swatch without a GUID would count as selected as soon as one of them is.
    guids.erase(TmsStringT<wchar_t>());
    return guids;
}

WXmlNode CopySelection(const WXmlNode& selection, const WXmlNode& items) {
    // A deep copy, so that changes to it leave the bound selection untouched.
    const WXmlNode copy = selection.Clone(true);
    if (copy.IsValid() && copy.GetName() != L"itemData") return copy;
    const WXmlNode container = items.GetOwnerDocument().CreateNode(L"container");
    if (copy.IsValid()) container.Graft(copy);
    return container;
}

TmsStringT<wchar_t> DescribeSwatch(const WXmlNode& swatch, const Framework::ImageList& images,
                                   IDataContext* context) {
    TmsStringT<wchar_t> text = swatch.Attribute(L"@tooltip").GetString();
    TmsUtils::comlike_ptr<Framework::IImage> image;
    if (!text.IsEmpty()) {
        text = Framework::TextParser::CombineString(text.c_str(), nullptr, nullptr, nullptr, nullptr,
                                                    swatchTip, nullptr);
        if (images) image = images->GetItem(GetImageName(swatch));
    }
    auto* const source =
        context ? dynamic_cast<WPaletteGridDS*>(context->GetDataSource(L"WPaletteGridDS")) : nullptr;
    // Runs even for an invalid swatch or an empty text, so that the dialog does not keep showing
    // the previous swatch.
    if (source) source->BuildItem(XmlItem(swatch), image);
    return text;
}

bool IsVertical(const TmsStringT<wchar_t>& orientation, _ICmnUI_UIItem& item) {
    switch (OrientationFromString(orientation)) {
        case Orientation_Vertical:
            return true;
        case Orientation_Horizontal:
            return false;
        // Without a container, the dock is DockPosition_NotRead, and the palette is horizontal.
        default: {
            const int dock = GetDockOf(item);
            return dock == DockPosition_Left || dock == DockPosition_Right;
        }
    }
}

Glazier::FrameType GetFrameKind(_ICmnUI_UIItem& item) {
    constexpr auto none = static_cast<Glazier::FrameType>(13);
    _ICmnUI_UIItemContainer* container = item.GetItemContainer();
    // Climbs from nested containers to the nearest one with a parent element, since only that
    // leads to a frame.
    while (container && !container->GetParentElement()) {
        _ICmnUI_UIItem* const containerItem = container->AsUIItem();
        container = containerItem ? containerItem->GetItemContainer() : nullptr;
    }
    auto* const frame =
        container ? dynamic_cast<WFrameWindow*>(container->GetParentElement()->GetFrame()) : nullptr;
    return frame ? frame->GetChromeKind() : none;
}

int GetPreferredLength(_ICmnUI_UIItem& item, int pitch, int least) {
    _ICmnUI_UIItemContainer* const container = item.GetItemContainer();
    if (container && container->IsCommandBarContainer()) return Framework::LayoutProperties::endless;
    // With a pitch of 18 this is 8 * 18 + 1 = 145, unless `least` is larger.
    return std::max(preferredCells * pitch + 1, least);
}

bool FireClick(IEventBinding& event, const TmsClr::OnSwatchClickData& click) {
    const Framework::UpdateTypeEnum when = event.GetEventBind()->GetUpdateType();
    bool handled = false;
    // The address of the local is passed only if the event is delivered during this call. A
    // delayed delivery would write to it after the function has returned.
    event.FireAs<void(TmsClr::OnSwatchClickData, bool*)>(
        click, when == Framework::Immediate || when == Framework::SuperImmediate ? &handled : nullptr);
    return handled;
}

IPopupDialogOwner::LaunchDirection GetLaunchDirection(_ICmnUI_UIItem& item) {
    switch (GetDockOf(item)) {
        case DockPosition_Top:
            return IPopupDialogOwner::BelowAtRight;
        case DockPosition_Bottom:
            return IPopupDialogOwner::AboveAtRight;
        case DockPosition_Right:
            return IPopupDialogOwner::LeftAtBottom;
        // Covers the left dock and items without a container.
        default:
            return IPopupDialogOwner::RightAtBottom;
    }
}

}  // namespace PaletteHelpers
