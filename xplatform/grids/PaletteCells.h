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

// A place in the grid.
struct PaletteCell {
    int column = -1, row = -1;  // -1, -1: none
    bool operator==(const PaletteCell&) const = default;
};

// The swatches of a palette in lines of one length. Each "container" begins a new line; what is left of its
// last one stays empty. All points and rectangles are those of the contents, in which every cell has a gap
// before it.
class PaletteCells {
public:
    using Str = TmsStringT<wchar_t>;

    void SetItems(const WXmlNode& items);  // reads them; `Arrange` has to follow
    void Arrange(int newLineLength, bool runsAcross);
    void SetGeometry(CSize newCellSize, CSize newGap) { cellSize = newCellSize, gap = newGap; }

    const std::vector<WXmlNodeList>& GetContainers() const { return containers; }
    int GetLongestContainer() const;   // at least 1
    int CountLines(int length) const;  // that lines of this length would need
    int GetSwatchCount() const;
    WXmlNode GetSwatch(int index) const;                   // in the order of the document
    int GetIndex(const Str& guid) const;                   // the first such swatch's; -1: none
    std::vector<PaletteCell> Find(const Str& guid) const;  // none for an empty one

    int GetColumns() const { return isHorizontal ? lineLength : lineCount; }
    int GetRows() const { return isHorizontal ? lineCount : lineLength; }
    int GetCount() const { return lineLength * lineCount; }
    bool IsInside(PaletteCell cell) const {
        return cell.column >= 0 && cell.row >= 0 && cell.column < GetColumns() && cell.row < GetRows();
    }
    WXmlNode GetNode(PaletteCell cell) const;  // invalid: an empty place
    // Those of the cell's own container from one of them to the other.
    WXmlNodeList GetRange(PaletteCell from, PaletteCell to) const;
    int GetContainerOf(PaletteCell cell) const;  // -1: an empty place

    CSize GetPitch() const { return {cellSize.cx + gap.cx, cellSize.cy + gap.cy}; }
    bool HasSize() const { return cellSize.cx > 0 && cellSize.cy > 0; }
    PaletteCell HitTest(CPoint point) const;  // may lie outside the grid
    CRect GetRect(PaletteCell cell) const;

    // What a drop at this point refers to: the swatch there and the side of it, behind all swatches the last
    // one. Null: nothing, also behind a last line that is not full.
    Framework::DropDataPtr MakeDropData(CPoint point, const TmsClip::DataPtr& data, PaletteCell& cell) const;
    // The bar that shows where a drop goes, for the rectangle of its cell.
    CRect GetDropMarker(const CRect& cellRect, const Str& position) const;

private:
    struct Place {
        int container = -1, index = -1;
    };
    Place GetPlace(PaletteCell cell) const;
    PaletteCell GetCell(Place place) const;
    const std::vector<Place>& PlacesOf(const Str& guid) const;

    std::vector<WXmlNodeList> containers;
    std::vector<int> firstLines;  // of the containers
    int lineLength = 0, lineCount = 0;
    bool isHorizontal = true;
    CSize cellSize, gap;
    mutable std::unordered_map<Str, std::vector<Place>> placesOfGuid;  // made when first asked for
};

namespace PaletteHelpers {

// The dialog that applications describe as the tooltip of a swatch.
inline constexpr const wchar_t* swatchTip = L"f3e6cdbb-6206-48ee-7e7a-a2b77ec439e2";

// The name of a swatch's picture.
TmsStringT<wchar_t> GetImageName(const WXmlNode& swatch);
// Null: the swatch has none, or one that the control's list of images lacks, which is logged.
TmsUtils::comlike_ptr<Framework::IImage> FindImage(const WCmnUI_Control& control,
                                                   const Framework::ImageList& images,
                                                   const WXmlNode& swatch);
// The selection: a node with "itemData" at any depth, or one itself.
std::unordered_set<TmsStringT<wchar_t>> GetSelectedGuids(const WXmlNode& selection);
// The same to be changed and set. A bare item, or nothing, gets the container that it lacks.
WXmlNode CopySelection(const WXmlNode& selection, const WXmlNode& items);
// The tooltip's text for the swatch under the pointer, which may be none. The rich tooltip hears of it too.
TmsStringT<wchar_t> DescribeSwatch(const WXmlNode& swatch, const Framework::ImageList& images,
                                   IDataContext* context);
// "vertical", "horizontal", else as the item's container lies.
bool IsVertical(const TmsStringT<wchar_t>& orientation, _ICmnUI_UIItem& item);
inline constexpr int preferredCells = 8;  // in a line
// Of the lines, which are as long as there is room. Only a bar gives its palette a row of its own.
int GetPreferredLength(_ICmnUI_UIItem& item, int pitch, int least);
// The kind of the frame in which the item's container lies, at any depth; 13 without one.
Glazier::FrameType GetFrameKind(_ICmnUI_UIItem& item);
// True: the source has handled the click. One that hears of it later cannot.
bool FireClick(IEventBinding& event, const TmsClr::OnSwatchClickData& click);
// Away from the edge at which the item's container lies.
IPopupDialogOwner::LaunchDirection GetLaunchDirection(_ICmnUI_UIItem& item);

// A copy of a control follows the same data.
template <class Control>
void CopyBoundAttributes(const WXmlNode& from, const WXmlNode& to) {
    Control::IterateBindings([&](const ControlBinding& entry) {
        const TmsStringT<wchar_t> name = TmsStringT<wchar_t>(L"@") + entry.GetName();
        to.Attribute(name.c_str()).SetString(from.Attribute(name.c_str()).GetString(), {});
    });
}

}  // namespace PaletteHelpers
