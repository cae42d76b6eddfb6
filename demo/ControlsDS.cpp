/*
 * Supplies the sample values behind a gallery of controls and reacts when a control writes a value
 * back. OnStartUp fills the fields directly, mostly from one table of colors, and announces them
 * in a single call at its end. FillDataSourceMap ties the fields to property names; a property
 * whose change affects other data gets its own setter instead of the generated one. XML that a
 * control shows is changed by replacing its root with an altered copy and then notifying the
 * listeners. The list with virtual rows stores no rows: GetRow builds each on demand from its
 * index and the set `hiddenRows`.
 */
#include "demo/ControlsDS.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "binding/IDataContext.h"
#include "controls/grids/Markers.h"
#include "demo/ForeignControl.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/provider.h"
#include "platform/kernel/text.h"
#include "platform/mfc/date-time.h"
#include "platform/xml/attributes.h"
#include "xplatform/grids/Marker.h"

static DataSourceFactory<ControlsDS> controlsDSFactory(L"frame");

namespace {

using Str = TmsStringT<wchar_t>;

// The name serves as guid of the rows and as name of the images, so the XML literals in OnStartUp
// that mention red, yellow, blue or teal depend on it. The order matters too: the first entry
// becomes the current row, and the one at index 2, yellow, the preselected one.
constexpr struct {
    const wchar_t* name;
    const wchar_t* text;
    SkColor color;
} paints[] = {
    {L"red", L"Red", 0xFFD9534F},     {L"orange", L"Orange", 0xFFF0A03C}, {L"yellow", L"Yellow", 0xFFF6D55C},
    {L"green", L"Green", 0xFF7CB95B}, {L"teal", L"Teal", 0xFF3DAEA0},     {L"sky", L"Sky", 0xFF8FC7F0},
    {L"blue", L"Blue", 0xFF3B78C2},   {L"violet", L"Violet", 0xFF8A64B8},
};

// Each call loads a document of its own, so the results of two calls are separate trees.
WXmlNode Parse(const Str& xml) {
    WXmlDoc document;
    document.LoadFromString(xml);
    return document.GetRootNode();
}

// The names and texts of attributes. `Add` sets them one by one, since an apostrophe in a text would break
// XML that is formatted as a string.
using Attributes = std::initializer_list<std::pair<const wchar_t*, Str>>;
// Returns the result of SetAttributes, which GetRow uses as the parent for further elements.
WXmlNode Add(const WXmlNode& parent, const wchar_t* name, Attributes attributes) {
    return TmsXml::SetAttributes(parent.CreateChild(name), attributes);
}

// Moves each channel halfway to 255, rounding down. The red 0xD9534F has the parts 217, 83 and 79,
// which become 236, 169 and 167, so the pale red is 0xECA9A7. The result is opaque, whatever alpha
// the argument has.
SkColor Lighten(SkColor color) {
    const auto half = [](unsigned part) { return (part + 255) / 2; };
    return SkColorSetRGB(half(SkColorGetR(color)), half(SkColorGetG(color)), half(SkColorGetB(color)));
}

// Draws a square image by asking `colorAt` for the color of each pixel, then stores it under
// `name`. The callback is only used during this call, so lambdas may capture local variables by
// reference.
template <class Color>
void AddImage(const Framework::ImageList& images, const Str& name, int size, Color colorAt) {
    SkBitmap pixels;
    pixels.allocN32Pixels(size, size);
    // SkColor isn't premultiplied, but the pixels of an N32 bitmap are by default. Without the
    // conversion, half-transparent pixels such as those at the edge of the wheel would look too
    // bright.
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) *pixels.getAddr32(x, y) = SkPreMultiplyColor(colorAt(x, y));
    const auto bitmap =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    bitmap->SetBitmap(pixels);
    images->SetItem(name, bitmap.get());
}

}  // namespace

// Prepares the gallery of controls. The constructor doesn't do this, because the drawing program creates this
// data source too.
void ControlsDS::OnStartUp() {
    Documents::Get().OpenNoDrawings();
    // Focuses the list of pages as soon as the window is open.
    IUserInterfaceMgr* const windows = GetDataContext()->GetUIMgr();
    focusing = windows->QueueUITask(std::function<void()>(
        [windows] { windows->FocusItem(L"page-buttons", L"Framework_MainFrame-layout"); }));
    // These lists are appended to below, so without clearing them a second start would add every
    // item twice and number the cells from 8 instead of 0.
    for (WCmnUI_List* const list : {&words, &cells, &chosenCells}) list->RemoveAll();
    rows = Parse(L"<items/>");
    // The first container receives the full colors and the second one the pale colors. XPath
    // counts from 1, hence container[1] and container[2] below.
    swatches = Parse(L"<items><container/><container/></items>");
    for (const auto& paint : paints) {
        AddImage(images, paint.name, 16, [&](int, int) { return paint.color; });
        // The colored square covers the pixels 2 to 13 in both directions, which leaves a
        // transparent border two pixels wide in the image of 16 by 16.
        AddImage(images, Str(L"icon ") + paint.name, 16, [&](int x, int y) {
            const bool isInside = std::min(x, y) >= 2 && std::max(x, y) < 14;
            return isInside ? paint.color : SK_ColorTRANSPARENT;
        });
        // The plain list and the first group of swatches get equal elements with the same guid.
        // The mask in `@code` removes the alpha, so 0xFFD9534F is written as #D9534F.
        for (const WXmlNode& list : {rows, swatches.GetNode(L"container[1]")})
            Add(list, L"itemData",
                {{L"@guid", paint.name},
                 {L"@text", paint.text},
                 {L"@icon", Str(L"icon ") + paint.name},
                 {L"@image", paint.name},
                 {L"@code", Str::Format(L"#%06X", paint.color & 0xFFFFFF)}});
        AddImage(images, Str(L"pale ") + paint.name, 16, [&](int, int) { return Lighten(paint.color); });
        Add(swatches.GetNode(L"container[2]"), L"itemData",
            {{L"@guid", Str(L"pale ") + paint.name},
             {L"@text", Str(L"Pale ") + paint.text},
             {L"@icon", Str(L"icon ") + paint.name},
             {L"@image", Str(L"pale ") + paint.name}});
        words.AddItem(paint.text);
        WCmnUI_ListItem item;
        // The count before the item is added equals its index, so the data runs from 0 for red to
        // 7 for violet.
        item.SetItemData(static_cast<unsigned long long>(cells.GetCount()));
        CDC* const dc = item.BeginPaint({24, 16}, true);
        // The parts are passed one by one because SkColor keeps red in the higher byte and blue in
        // the lowest, while a COLORREF has them the other way round.
        dc->FillSolidRect(CRect(0, 0, 24, 16),
                          RGB(SkColorGetR(paint.color), SkColorGetG(paint.color), SkColorGetB(paint.color)));
        item.EndPaint(dc);
        cells.AddItem(item);
    }
    // A color wheel, paler towards the center
    AddImage(images, L"wheel", 160, [](int x, int y) {
        // The center lies between the pixels 79 and 80, so the offsets run from -0.99375 to
        // 0.99375 and a radius of 1 means 80 pixels.
        const float dx = (x - 79.5f) / 80, dy = (y - 79.5f) / 80, radius = std::hypot(dx, dy);
        // The angle in degrees is the hue. atan2 gives -180 to 180, so 360 is added before fmod
        // brings it into the range from 0 up to 360: straight up is -90 and becomes 270. As y
        // grows downwards, the hues run clockwise, starting with red at the right. The radius is
        // the saturation, capped at 1 for the corners.
        const float hsv[] = {std::fmod(std::atan2(dy, dx) * 57.29578f + 360, 360.0f), std::min(radius, 1.0f),
                             1};
        // The alpha falls from full to none across one pixel: it is 1 at 79.5 pixels from the
        // center, 0.5 at 80 and 0 at 80.5.
        const float covered = std::clamp((1 - radius) * 80 + 0.5f, 0.0f, 1.0f);  // smooths the edge
        return SkHSVToColor(static_cast<U8CPU>(covered * 255), hsv);
    });
    // The hue depends on x alone, which gives vertical stripes. The last column has 159 * 2.25 =
    // 357.75, so the hue stays below 360.
    AddImage(images, L"hues", 160, [](int x, int) {
        const float hsv[] = {static_cast<float>(x) * 2.25f, 0.6f, 0.95f};
        return SkHSVToColor(hsv);
    });
    columns = Parse(
        L"<header><itemData text='Name' xpath='@text' length='90'/><itemData text='Code' xpath='@code' "
        L"length='70'/></header>");
    // A copy, so that editing and sorting leave the rows of the other lists as they are.
    editedRows = rows.Clone(true);
    editedRow = Parse(L"<container/>");
    editors = Parse(
        L"<editors><editorData editor='cell-name' doesKillFocusCommit='1'/><editorData editor='cell-code' "
        L"doesKillFocusCommit='1'/></editors>");
    tree = Parse(
        LR"(<items>
        <itemData guid='warm' text='Warm'>
            <itemData guid='red' text='Red' icon='icon red'/><itemData guid='yellow' text='Yellow' icon='icon yellow'/>
        </itemData>
        <itemData guid='cold' text='Cold'>
            <itemData guid='blue' text='Blue' icon='icon blue'/><itemData guid='teal' text='Teal' icon='icon teal'/>
        </itemData></items>)");
    // The places are fractions of the wheel's width and height, with the center at 0.5, 0.5.
    // SetWheelDrag writes them in the same form and finds a marker by its guid.
    wheelMarkers = Parse(
        L"<items><itemData guid='a' x='0.5' y='0.1' image='red'/><itemData guid='b' x='0.7' y='0.6' "
        L"image='blue'/></items>");
    chosenSwatch = Parse(L"<container><itemData guid='yellow'/></container>");
    contentChosen = Parse(L"<itemData guid='2'/>");
    entries = Parse(
        LR"(<items>
        <itemData text='dynamicButton'/>
        <itemData text='dynamicMenu'><container><itemData text='Red'/><itemData text='Blue'/></container></itemData>
        </items>)");
    noRows = Parse(L"<items/>");
    // Parses anew for each field, so that the selections don't share one element.
    for (WXmlNode* const chosen : {&selection, &branch, &swatch, &wheelMarker, &contentSelection})
        *chosen = Parse(L"<container/>");
    // The fields are assigned directly here, bypassing SetRow, so `paint` has to be set to the
    // matching name below: both stand for red.
    row = rows.GetNode(L"itemData");
    chosen = rows.GetNodes(L"itemData")[2];
    paint = paints[0].name;
    word = words.GetAtIndex(0);
    cell = cells.GetAtIndex(0);
    chosenCells.AddItem(cells.GetAtIndex(2));
    date = ATL::COleDateTime(2024, 2, 29, 12, 30, 0);
    // Places three markers at x = 0.2, 0.5 and 0.8, the middle one at a different height. The ids
    // 1 to 3 must differ, because a selection refers to a marker by its id, as `chosenMarkers`
    // does with the second one.
    Framework::MarkerList list(3);
    for (size_t i = 0; i < list.size(); ++i) {
        list[i].id.bytes[0] = static_cast<uint8_t>(i + 1);
        list[i].x = 0.2 + 0.3 * static_cast<double>(i);
        list[i].y = i == 1 ? 0.3 : 0.7;
    }
    markers = list;
    selectedMarkers = Framework::MarkerSelection();
    chosenMarkers = Framework::MarkerSelection{list[1].id};
    noMarkers = Framework::MarkerList();
    // None of the assignments above notifies anyone, so a field that is newly filled here must
    // also be named in this list. Calling this last means that listeners find all values in place.
    UpdateListeners(
        L"Images,Rows,Columns,EditedRows,EditedRow,Editors,Tree,Swatches,WheelMarkers,Entries,Words,Cells,"
        L"Markers,NoRows,NoMarkers,Selection,Row,Paint,Branch,Swatch,WheelMarker,ContentSelection,Word,Cell,"
        L"Date,SelectedMarkers,Chosen,ChosenSwatch,ContentChosen,ChosenCells,ChosenMarkers");
}

// Publish also records the name under which Set later notifies the listeners, so it must have run
// for a field before Set is used on it. RegisterProperty is for values that controls can only
// read.
void ControlsDS::FillDataSourceMap() {
    Publish<&ControlsDS::images>(L"Images");
    Publish<&ControlsDS::rows>(L"Rows");
    Publish<&ControlsDS::columns>(L"Columns");
    Publish<&ControlsDS::tree>(L"Tree");
    Publish<&ControlsDS::swatches>(L"Swatches");
    Publish<&ControlsDS::wheelMarkers>(L"WheelMarkers");
    RegisterProperty<&ControlsDS::Get<&ControlsDS::noRows>>(L"NoRows");
    Publish<&ControlsDS::selection>(L"Selection");
    Publish<&ControlsDS::chosen>(L"Chosen");
    Publish<&ControlsDS::chosenSwatch>(L"ChosenSwatch");
    Publish<&ControlsDS::chosenMarkers>(L"ChosenMarkers");
    Publish<&ControlsDS::chosenCells>(L"ChosenCells");
    Publish<&ControlsDS::text>(L"Text");
    Publish<&ControlsDS::page>(L"Page");
    RegisterReadWriteProperty<&ControlsDS::Get<&ControlsDS::row>, &ControlsDS::SetRow>(L"Row");
    Publish<&ControlsDS::editedRows>(L"EditedRows");
    Publish<&ControlsDS::editedRow>(L"EditedRow");
    Publish<&ControlsDS::editors>(L"Editors");
    RegisterReadWriteProperty<&ControlsDS::Get<&ControlsDS::sortColumn>, &ControlsDS::SetSortColumn>(
        L"SortColumn");
    RegisterReadWriteProperty<&ControlsDS::Get<&ControlsDS::sortAscending>, &ControlsDS::SetSortAscending>(
        L"SortAscending");
    RegisterStringProperty<&ControlsDS::GetName, &ControlsDS::SetName>(L"Name");
    RegisterStringProperty<&ControlsDS::GetCode, &ControlsDS::SetCode>(L"Code");
    RegisterStringProperty<&ControlsDS::GetPaint>(L"Paint");
    Publish<&ControlsDS::branch>(L"Branch");
    RegisterStringProperty<&ControlsDS::GetBranchName, &ControlsDS::SetBranchName>(L"BranchName");
    Publish<&ControlsDS::swatch>(L"Swatch");
    Publish<&ControlsDS::wheelMarker>(L"WheelMarker");
    RegisterReadWriteProperty<&ControlsDS::Get<&ControlsDS::wheelDrag>, &ControlsDS::SetWheelDrag>(
        L"WheelDrag");
    Publish<&ControlsDS::contentSelection>(L"ContentSelection");
    Publish<&ControlsDS::contentChosen>(L"ContentChosen");
    Publish<&ControlsDS::words>(L"Words");
    Publish<&ControlsDS::word>(L"Word");
    Publish<&ControlsDS::cells>(L"Cells");
    Publish<&ControlsDS::selectedCells>(L"SelectedCells");
    Publish<&ControlsDS::cell>(L"Cell");
    Publish<&ControlsDS::date>(L"Date");
    Publish<&ControlsDS::markers>(L"Markers");
    Publish<&ControlsDS::selectedMarkers>(L"SelectedMarkers");
    Publish<&ControlsDS::value>(L"Value");
    Publish<&ControlsDS::height>(L"Height");
    Publish<&ControlsDS::fraction>(L"Fraction");
    Publish<&ControlsDS::anchor>(L"Anchor");
    Publish<&ControlsDS::rowCommand>(L"RowCommand");
    Publish<&ControlsDS::entries>(L"Entries");
    RegisterProperty<&ControlsDS::Get<&ControlsDS::noCell>>(L"NoCell");
    RegisterProperty<&ControlsDS::Get<&ControlsDS::noCells>>(L"NoCells");
    RegisterProperty<&ControlsDS::Get<&ControlsDS::noMarkers>>(L"NoMarkers");
    Publish<&ControlsDS::noText>(L"NoText");
    // OnReset relies on this line: it calls Set for this field, which looks up the name recorded
    // here.
    Publish<&ControlsDS::isChecked>(L"Checked");
    RegisterMethod<&ControlsDS::OnStartUp>(L"OnStartUp");
    RegisterMethod<&ControlsDS::OnReset>(L"OnReset");
    RegisterReadWriteProperty<&ControlsDS::GetIcon, &ControlsDS::SetIcon>(L"Icon");
    RegisterProperty<&ControlsDS::GetForeignControl>(L"ForeignControl");
    RegisterProperty<&ControlsDS::GetRowCount>(L"RowCount");
    RegisterProperty<&ControlsDS::GetNoRowCount>(L"NoRowCount");
    RegisterProperty<&ControlsDS::GetRowDelegate>(L"RowDelegate");
    RegisterProperty<&ControlsDS::GetRowEvent>(L"RowEvent");
}

// Renames the selected row of the tree. `branch` is the element "itemData" of this row, or an element that
// contains it.
void ControlsDS::SetBranchName(Str name) {
    const Str guid = branch.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString();
    tree = tree.Clone(true);  // controls only notice a new node, not changes in the old one
    // The search must run on the new copy, or the change would land in the old tree. It uses the
    // descendant axis because the colors are nested: red, for example, is inside warm.
    const WXmlNode renamed = tree.GetNode(WXPath::Format(L"descendant::itemData[@guid='%s']", guid));
    if (!renamed.IsValid()) return;
    renamed.Attribute(L"@text").SetString(name);
    UpdateListeners(L"Tree");
}

// Moves the selected marker of the color wheel to where the user drags it, but not out of the wheel.
void ControlsDS::SetWheelDrag(const TmsUtils::Any& newDrag) {
    wheelDrag = newDrag;
    const Markers::Vector place = std::get<0>(newDrag.Get<Markers::Drag>());
    // Turns an offset from the center, where the rim is at length 1, into a fraction of the wheel.
    // Longer offsets are scaled back to the rim: (3, 4) has the length 5, so the divisor is 10 and
    // the marker lands at 0.8, 0.9. Inside the wheel the divisor is 2, so (0, -0.8) gives 0.5,
    // 0.1.
    const double shrink = 2 * std::max(place.Length(), 1.0);
    // If several markers are selected, the last one in the selection is moved.
    const Str guid = wheelMarker.GetNode(L"itemData[last()]").Attribute(L"@guid").GetString();
    wheelMarkers = wheelMarkers.Clone(true);  // controls only notice a new node, not changes in the old one
    const WXmlNode moved = wheelMarkers.GetNode(WXPath::Format(L"itemData[@guid='%s']", guid));
    if (!moved.IsValid()) return;
    moved.Attribute(L"@x").SetDouble(0.5 + place.x / shrink);
    moved.Attribute(L"@y").SetDouble(0.5 + place.y / shrink);
    UpdateListeners(L"WheelMarkers");
}

// Looks the row up by guid instead of using `editedRow` itself, which can belong to an older copy:
// SetCell and SortRows replace the whole tree each time.
WXmlNode ControlsDS::FindEditedRow() const {
    const Str guid = editedRow.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString();
    return editedRows.GetNode(WXPath::Format(L"itemData[@guid='%s']", guid));
}

void ControlsDS::SetCell(const wchar_t* attribute, const Str& text) {
    editedRows = editedRows.Clone(true);  // controls only notice a new node, not changes in the old one
    // Must follow the cloning, because FindEditedRow searches the current `editedRows`.
    const WXmlNode edited = FindEditedRow();
    if (edited.IsValid()) edited.Attribute(attribute).SetString(text);
    UpdateListeners(L"EditedRows");
}

void ControlsDS::SetSortColumn(int column) {
    sortColumn = column;
    UpdateListeners(L"SortColumn");
    SortRows();
}

void ControlsDS::SetSortAscending(int isAscending) {
    sortAscending = isAscending;
    UpdateListeners(L"SortAscending");
    SortRows();
}

// Rebuilds the list in sorted order under a new root, which is what makes the controls notice it.
// Column 0 sorts by name and column 1 by code. Codes have a fixed length, so comparing them as
// text also orders them by number: ascending, blue with #3B78C2 comes first and yellow with
// #F6D55C last.
void ControlsDS::SortRows() {
    const wchar_t* const attribute = sortColumn ? L"@code" : L"@text";
    const WXmlNodeList all = editedRows.GetNodes(L"itemData");
    std::vector<WXmlNode> sorted(all.begin(), all.end());
    // Descending order swaps the comparison instead of reversing the result, so rows with equal
    // texts keep their relative order in both directions.
    std::ranges::stable_sort(sorted, [&](const WXmlNode& a, const WXmlNode& b) {
        const int order =
            a.Attribute(attribute).GetString().CompareNoCase(b.Attribute(attribute).GetString().AsView());
        return sortAscending ? order < 0 : order > 0;
    });
    editedRows = Parse(L"<items/>");
    for (const WXmlNode& each : sorted) editedRows.Graft(each);
    UpdateListeners(L"EditedRows");
}

// `paint` is derived from the row, so both are changed and announced together.
void ControlsDS::SetRow(const WXmlNode& chosen) {
    row = chosen;
    paint = row.Attribute(L"@guid").GetString();
    UpdateListeners(L"Row");
    UpdateListeners(L"Paint");
}
void ControlsDS::SetIcon(const TmsUtils::Any& request) {
    icon = ID_CString{request.Get<ID_CString>().identifier,
                      L"guid://demo-tool-" + request.Get<ID_CString>().identifier};
}
Framework::PEHandle ControlsDS::MakeForeignControl(Framework::PEHandle& parent) {
    return Framework::PEHandle(CreateForeignControl(parent.GetWindow()));
}
// Hands out a delegate rather than a finished control, because the parent window is only known
// when the delegate is called.
TmsUtils::Any ControlsDS::GetForeignControl() {
    return TmsUtils::MakeDelegate<&ControlsDS::MakeForeignControl>(this);
}

// Builds the row from its index alone, repeating the eight colors: index 0 is "Red 1" and index 9
// is "Orange 10", as 9 % 8 = 1. The row consists of an icon at the left, a caption and a check
// button at the right.
WXmlNode ControlsDS::GetRow(Row index) {
    const auto& paint = paints[index % std::size(paints)];
    const WXmlNode row = Parse(L"<itemData/>");
    row.Attribute(L"@index").SetInt(static_cast<int>(index));
    const WXmlNode parts = Add(row, L"container", {{L"@type", L"listItemComposite"}, {L"@borders", L"1"}});
    Add(parts, L"itemData",
        {{L"@type", L"listItemImage"},
         {L"@id", L"i"},
         {L"@dock", L"left"},
         {L"@icon", Str(L"icon ") + paint.name}});
    Add(parts, L"itemData",
        {{L"@type", L"caption"},
         {L"@id", L"c"},
         {L"@text", Str::Format(L"%s %d", paint.text, static_cast<int>(index) + 1)}});
    // The id must stay the same as the one OnRowEvent compares with, or presses on this button
    // would be ignored.
    Add(parts, L"itemData",
        {{L"@type", L"checkButton"},
         {L"@id", L"k"},
         {L"@dock", L"right"},
         {L"@check", hiddenRows.contains(index) ? L"0" : L"1"},
         {L"@checkedResource", L"guid://demo-row-shown"},
         {L"@uncheckedResource", L"guid://demo-row-hidden"}});
    return row;
}

void ControlsDS::OnRowEvent(Row index, Framework::ListData::Event event, Framework::ListData::Item part) {
    if (part.id != L"k" || event != Framework::ListData::Event::Pressed) return;
    // erase returns 0 if the row was not hidden, and only then is it inserted, so each press
    // toggles the state.
    if (!hiddenRows.erase(index)) hiddenRows.insert(index);
    // The row's button reads `hiddenRows` only when GetRow builds it, so the list is told to
    // refresh. Listeners are notified even if the text is the same as after the last press.
    rowCommand = L"invalidate";
    UpdateListeners(L"RowCommand");
}
