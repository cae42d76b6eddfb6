// Attributes that only report something, such as a click, a new name or the row under the pointer

#include "controls/tests/contract_elements.h"
#include "core/DragDrop.h"

static void PointAtRows(ElementUser& user) {
    for (const int y : {10, 30}) user.display.MovePointer(user.At({40, y})), user.Run(400);
}
static void PointIntoDropDown(ElementUser& user) {
    OpenDropDown(user);
    PointAtRow(user);
    user.Run(1500);
}
static void OpenAndCloseDropDown(ElementUser& user) {
    OpenDropDown(user);
    user.Key(VK_ESCAPE);
}
static void TurnWheel(ElementUser& user) {
    user.display.MovePointer(user.At({40, 30}));
    for (int i = 0; i < 2; ++i) user.display.TurnWheel(-1), user.Run();
}
static void TurnWheelWithAlt(ElementUser& user) {
    ClickSecondRow(user);
    user.display.PressKey(VK_MENU);
    TurnWheel(user);
    user.display.ReleaseKey(VK_MENU);
}
static void Rename(ElementUser& user) {
    EditSecondRow(user, L"z");
    user.Key(VK_RETURN);
}
static void ClickHeader(ElementUser& user) {
    for (const int x : {20, 120, 120}) user.Click(user.At({x, 8})), user.Run(1000);
}
static void ClickTwoCheckBoxes(ElementUser& user) {
    for (const int y : {10, 30}) user.Click(user.At({8, y})), user.Run(1000);
}
template <int x, int y>
void DoubleClick(ElementUser& user) {
    for (int i = 0; i < 2; ++i) user.Click(user.At({x, y}));
}
static void ClickRight(ElementUser& user) {
    user.button = 2;
    user.Click(user.At({8, 8}));
}
static void DragMarker(ElementUser& user) {
    user.display.MovePointer(user.At({11, 11}));
    user.display.PressButton();
    user.Run();
    for (const int x : {9, 7}) user.display.MovePointer(user.At({x, 11})), user.Run();
    user.display.ReleaseButton();
    user.Run();
}
static void DropData(ElementUser& user) {
    user.source->onReport = [&] {
        if (user.source->drop) user.source->drop->effect = DROPEFFECT_COPY;
    };
    user.display.MovePointer(user.At({40, 8}, L"before"));
    user.display.PressButton();
    user.Run();
    for (const int y : {5, 6}) user.display.QueueStep([&, y] { user.display.MovePointer(user.At({8, y})); });
    user.display.QueueStep([&] { user.display.ReleaseButton(); });
    Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false);
}
static void HoldEnd(ElementUser& user) {
    user.display.MovePointer(user.At({-8, 10}));
    user.display.PressButton();
    user.Run(1000);
    user.display.ReleaseButton();
    user.Run();
}
static void OnlyShow(ElementUser&) {}

#define ROWS L"items='{Rows}' minHeight='90' "
#define COLUMNS ROWS L"headerItems='{Columns}' headersVisible='0' "
#define CONTENT ROWS_OF_SOURCE L"navigableItemMode='composite' minHeight='40' iconSize='24' "
#define SWATCHES L"items='{Swatches}' imageList='{Images}' minRows='2' "
#define WHEEL \
    L"imageList='{Images}' image='a' radius='8' markers='{WheelMarkers}' selectedMarker='{Selection}' "
#define DROPS L"onDragEnter='{Drop*}' onDragOver='{Drop*}' onDrop='{Drop*}'"

const Element reports[] = {
    {L"button", L"caption='Go' clickAtPos='{Point*}' ", ClickInside},
    {L"cellCombo", L"items='{Cells}' gridSize='(4,2)' currentPreview='{Cell*}'", PointIntoDropDown},
    {L"comboBoxEx", L"items='{Rows}' dropped='{Whole*}'", OpenAndCloseDropDown},
    {L"editBox", L"wantVirtualKey='1' virtualKey='{Code*}'", ClickAndType},
    {L"spinner", L"value='{Number}' relativeIncrementMode='1' incrementedBy='{Second*}'", ClickEnd},
    {L"spinner.held", L"value='{Number}' relativeIncrementMode='1' trackingIncrement='{Second*}'", HoldEnd},

    {L"treeControl", ROWS L"currentHot='{Node*}'", PointAtRows},
    {L"treeControl.edited", ROWS L"editable='1' isEditing='{Whole*}' renameItem='{Text*}'", Rename},
    {L"treeControl.target", ROWS DROPS, DropData},
    {L"listBox", ROWS L"hotTrackItem='{Node*}'", PointAtRows},
    {L"listBox.edited", ROWS L"editors='{Editor}' isEditing='{Whole*}' subItem='{Available*}'", Rename},
    {L"listBox.checked", ROWS L"showCheckBoxes='1' checkedItems='{Node*}'", ClickTwoCheckBoxes},
    {L"listBox.sorted",
     ROWS L"headerItems='{Columns}' columnSelection='{Available*}' sortAscending='{Whole*}'", ClickHeader},
    {L"listBox.turned", ROWS L"mouseWheelRotation='{Whole*}'", TurnWheelWithAlt},
    {L"listBox.target", ROWS DROPS, DropData},
    {L"listBoxEx", COLUMNS L"hotTrackItem='{Node*}'", PointAtRows},
    {L"listBoxEx.edited", COLUMNS L"editors='{Editor}' isEditing='{Whole*}' subItem='{Available*}'", Rename},
    {L"listBoxEx.checked", COLUMNS L"showCheckBoxes='1' checkedItems='{Node*}'", ClickTwoCheckBoxes},
    {L"listBoxEx.target", COLUMNS DROPS, DropData},
    {L"contentListBox", CONTENT L"hotTrackInterval='50' hotTrackItem='{Node*}'", PointAtRows},
    {L"contentListBox.turned", CONTENT L"scroll='{Whole*}'", TurnWheel},
    {L"contentListBox.target", CONTENT L"dropPosition='{Size*}' " DROPS, DropData},
    {L"variableItemListBox", ROWS L"width='{Code*}' hotTrackItem='{Node*}'", PointAtRows},
    {L"variableItemListBox.edited", ROWS L"editor='{Editor}' isEditing='{Whole*}'", Rename},
    {L"variableItemListBox.turned", ROWS L"mouseWheelRotation='{Whole*}'", TurnWheelWithAlt},
    {L"variableItemListBox.target", ROWS DROPS, DropData},

    {L"wrappingGrid", SWATCHES L"onResize='{Size*}' onMouseOver='{Node*}'", PointAtRows},
    {L"wrappingGrid.clicked",
     SWATCHES L"selectedItems='{Selection}' onLeftClick='{Node*}' onDoubleClick='{Row*}'", DoubleClick<8, 8>},
    {L"wrappingGrid.right", SWATCHES L"onRightClick='{Node*}'", ClickRight},
    {L"wrappingGrid.target", SWATCHES L"onDragOver='{Drop*}' onDrop='{Drop*}'", DropData},
    {L"oldMarkers", WHEEL L"size='{Size*}' dblClickMarker='{Any*}'", DoubleClick<11, 11>, nullptr,
     FillsPlace},
    {L"oldMarkers.empty", WHEEL L"dblClickEmpty='{Any*}'", DoubleClick<13, 3>, nullptr, FillsPlace},
    {L"oldMarkers.dragged", WHEEL L"onDragWheelMarker='{Any*}' onSelectedMarkerMovedUpdate='{Whole*}'",
     DragMarker, nullptr, FillsPlace},
    {L"customControlHost", L"width='{Whole*}'", OnlyShow, nullptr, FillsPlace},
    {L"image", L"zoomPreset='{Tool*}'", TurnWheel, nullptr, FillsPlace},
};

// Otherwise a report would be lost, or be taken to be about the object that is selected next.
TEST(ContractReports, DoNotWaitUntilTheFocusLeaves) {
    for (const Element& element : reports) {
        std::wstring expected;
        for (const wchar_t* const update : {L"Immediate", L"TimeDelayed", L"OnCommit"}) {
            ElementUser user(element, {.place = panel, .update = update});
            element.mouse(user);
            const std::wstring log = user.TakeLog();
            if (expected.empty()) expected = log;
            // TimeDelayed may also write the initial value.
            EXPECT_TRUE(!log.empty() && log.ends_with(expected))
                << element.type << " " << update << ": " << log << "instead of " << expected;
        }
    }
}
