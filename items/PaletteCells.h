#pragma once

#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "binding/ControlBinding.h"
#include "binding/DropData.h"
#include "binding/EventBinding.h"
#include "buttons/PopupDialogOwner.h"
#include "platform/elements.h"
#include "platform/glazier/frame-chrome.h"
#include "platform/xml.h"

class IDataContext;
class WCmnUI_Control;
class _ICmnUI_UIItem;

// The position of a cell in the grid.
struct PaletteCell {
    int column = -1, row = -1;  // -1, -1: none
    bool operator==(const PaletteCell&) const = default;
};

// Compares the GUIDs, because the data source may have replaced the nodes.
inline bool IsSameSwatch(const WXmlNode& a, const WXmlNode& b) {
    return a.Attribute(L"@guid").GetString() == b.Attribute(L"@guid").GetString();
}

// Lays out the swatches of a palette in lines (rows or columns) of equal length. Each element "container" of
// the palette begins a new line, so the last line of a container may end with empty cells. Points, and the
// rectangles that GetRect returns, are in content coordinates.
class PaletteCells {
public:
    using Str = TmsStringT<wchar_t>;

    void SetItems(const WXmlNode& items);  // reads the swatches; call Arrange afterwards
    void Arrange(int newLineLength, bool runsAcross);
    void SetGeometry(CSize newCellSize, CSize newGap) { cellSize = newCellSize, gap = newGap; }

    const std::vector<WXmlNodeList>& GetContainers() const { return containers; }
    int GetLongestContainer() const;   // swatches in the longest container, at least 1
    int CountLines(int length) const;  // how many lines there would be with this length
    int GetSwatchCount() const;
    WXmlNode GetSwatch(int index) const;                   // in the order of the document
    int GetIndex(const Str& guid) const;                   // of the first swatch with this GUID; -1: none
    std::vector<PaletteCell> Find(const Str& guid) const;  // cells with this GUID; none for an empty GUID

    int GetColumns() const { return isHorizontal ? lineLength : lineCount; }
    int GetRows() const { return isHorizontal ? lineCount : lineLength; }
    int GetCount() const { return lineLength * lineCount; }
    bool IsInside(PaletteCell cell) const {
        return cell.column >= 0 && cell.row >= 0 && cell.column < GetColumns() && cell.row < GetRows();
    }
    WXmlNode GetNode(PaletteCell cell) const;  // invalid: no swatch there
    // The swatches from one cell to the other. Empty unless both cells have swatches of the same container.
    WXmlNodeList GetRange(PaletteCell from, PaletteCell to) const;
    int GetContainerOf(PaletteCell cell) const;  // -1: no swatch there

    CSize GetPitch() const { return {cellSize.cx + gap.cx, cellSize.cy + gap.cy}; }
    bool HasSize() const { return cellSize.cx > 0 && cellSize.cy > 0; }
    PaletteCell HitTest(CPoint point) const;  // the cell may lie outside the grid
    CRect GetRect(PaletteCell cell) const;

    // Returns a description of the drop for the data source, and sets `cell` to the cell beside which the
    // data are dropped. This is the cell at `point`, or the last cell of the palette if the cell at `point`
    // has no swatch. Returns null if the last cell has no swatch either, or if the swatch has no GUID.
    // If the palette has no cells, the description names no swatch, and `cell` is not changed.
    Framework::DropDataPtr MakeDropData(CPoint point, const TmsClip::DataPtr& data, PaletteCell& cell) const;
    // The bar that marks the place of a drop at a cell. `position` comes from the drop data.
    CRect GetDropMarker(const CRect& cellRect, const Str& position) const;

private:
    struct Place {
        int container = -1, index = -1;
    };
    Place GetPlace(PaletteCell cell) const;
    PaletteCell GetCell(Place place) const;
    const std::vector<Place>& PlacesOf(const Str& guid) const;

    std::vector<WXmlNodeList> containers;
    std::vector<int> firstLines;  // the first line of each container
    int lineLength = 0, lineCount = 0;
    bool isHorizontal = true;
    CSize cellSize, gap;
    mutable std::unordered_map<Str, std::vector<Place>> placesOfGuid;  // filled on demand
};

namespace PaletteHelpers {

// The GUID of the dialog that is shown as the tooltip of a swatch.
inline constexpr const wchar_t* swatchTip = L"f3e6cdbb-6206-48ee-7e7a-a2b77ec439e2";

TmsStringT<wchar_t> GetImageName(const WXmlNode& swatch);
// Null: there is no picture for the swatch. `control` is only needed to log this.
TmsUtils::comlike_ptr<Framework::IImage> FindImage(const WCmnUI_Control& control,
                                                   const Framework::ImageList& images,
                                                   const WXmlNode& swatch);
// The GUIDs of all "itemData" nodes in the selection, which may be such a node itself.
std::unordered_set<TmsStringT<wchar_t>> GetSelectedGuids(const WXmlNode& selection);
// Returns a copy of the selection, for adding or removing swatches. The copy of a single "itemData" is in a
// new container, and the copy of an invalid selection is an empty container.
WXmlNode CopySelection(const WXmlNode& selection, const WXmlNode& items);
// Returns the tooltip text of a swatch, and updates WPaletteGridDS, which fills the tooltip's dialog. Pass an
// invalid `swatch` if the pointer is on none.
TmsStringT<wchar_t> DescribeSwatch(const WXmlNode& swatch, const Framework::ImageList& images,
                                   IDataContext* context);
// If `orientation` is neither "vertical" nor "horizontal", returns whether the item's container is docked at
// the left or right.
bool IsVertical(const TmsStringT<wchar_t>& orientation, _ICmnUI_UIItem& item);
inline constexpr int preferredCells = 8;  // in a line
// The preferred length of a line in pixels: unlimited in a command bar, where the palette may fill the rest
// of the row, otherwise enough for `preferredCells` and not below `least`.
int GetPreferredLength(_ICmnUI_UIItem& item, int pitch, int least);
// The kind of the frame that contains the item; 13: there is none.
Glazier::FrameType GetFrameKind(_ICmnUI_UIItem& item);
// True: the source has handled the click. Always false if the event is bound with a delay.
bool FireClick(IEventBinding& event, const TmsClr::OnSwatchClickData& click);
// Pop-ups open away from the edge at which the item's container is docked.
IPopupDialogOwner::LaunchDirection GetLaunchDirection(_ICmnUI_UIItem& item);

// Copies the attributes of all bindings, so that a copy of the control shows the same data.
template <class Control>
void CopyBoundAttributes(const WXmlNode& from, const WXmlNode& to) {
    Control::IterateBindings([&](const ControlBinding& entry) {
        const TmsStringT<wchar_t> name = TmsStringT<wchar_t>(L"@") + entry.GetName();
        to.Attribute(name.c_str()).SetString(from.Attribute(name.c_str()).GetString(), {});
    });
}

}  // namespace PaletteHelpers
