// Attributes that only report something, such as a click, a new name or the row under the pointer

#include "controls/tests/contract_elements.h"
#include "core/DragDrop.h"

static void PointAtRows(ElementUser& user) {
    // Rows are 20 pixels high, so these are the middles of the first and the second row. The pause
    // after each move gives the list time to report the row before the pointer leaves it.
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
    // Alt stays down during both turns of the wheel and is released afterwards, so that it does
    // not change the input that follows.
    user.display.PressKey(VK_MENU);
    TurnWheel(user);
    user.display.ReleaseKey(VK_MENU);
}
static void ZoomByKeys(ElementUser& user) {
    ClickSecondRow(user);
    for (const int key : {VK_ADD, VK_SUBTRACT}) user.Key(key, {VK_CONTROL});
}
static void Rename(ElementUser& user) {
    EditSecondRow(user, L"z");
    user.Key(VK_RETURN);
}
static void ClickHeader(ElementUser& user) {
    // The header at 20 is clicked once and the one at 120 twice, so the list reports a change of
    // the column as well as a second click on the same one. The pauses of a second keep the last
    // two from being a double click.
    for (const int x : {20, 120, 120}) user.Click(user.At({x, 8})), user.Run(1000);
}
static void ClickTwoCheckBoxes(ElementUser& user) {
    for (const int y : {10, 30}) user.Click(user.At({8, y})), user.Run(1000);
}
template <int x, int y>
void DoubleClick(ElementUser& user) {
    // There is no pause between the clicks, unlike in the functions above, because they must count
    // as one double click.
    for (int i = 0; i < 2; ++i) user.Click(user.At({x, y}));
}
static void ClickRight(ElementUser& user) {
    // The button stays set in `user`, so later clicks of the same user are made with it too.
    user.button = 2;
    user.Click(user.At({8, 8}));
}
static void DragMarker(ElementUser& user) {
    user.display.MovePointer(user.At({11, 11}));
    user.display.PressButton();
    user.Run();
    // The marker is moved in two small steps, from 11 to 9 and then to 7, with the button held
    // down. Each step is processed before the next, so there can be reports during the movement
    // and not only at its end.
    for (const int x : {9, 7}) user.display.MovePointer(user.At({x, 11})), user.Run();
    user.display.ReleaseButton();
    user.Run();
}
// The source must set the drop effect, otherwise nothing is dropped.
static void DragDataOver(ElementUser& user) {
    user.display.MovePointer(user.At({40, 8}, L"before"));
    user.display.PressButton();
    user.Run();
    // The steps are queued before the drag starts, because the pointer must move and the button
    // must be released while `DoDragDropCross` is running. `y` is captured by value since each
    // step runs after its pass of the loop has ended.
    for (const int y : {5, 6}) user.display.QueueStep([&, y] { user.display.MovePointer(user.At({8, y})); });
    user.display.QueueStep([&] { user.display.ReleaseButton(); });
    Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false);
}
static void DropData(ElementUser& user) {
    // The handler stays in place after this function returns. It tests `drop` first, because
    // reports that have nothing to do with a drop come here too.
    user.source->onReport = [&] {
        if (user.source->drop) user.source->drop->effect = DROPEFFECT_COPY;
    };
    DragDataOver(user);
}
static void HoldEnd(ElementUser& user) {
    user.display.MovePointer(user.At({-8, 10}));
    user.display.PressButton();
    // The button is held for a second so that the spinner repeats its step and reports the
    // increment while it is still being tracked.
    user.Run(1000);
    user.display.ReleaseButton();
    user.Run();
}
static void OnlyShow(ElementUser&) {}

// These macros are joined with the literals that follow them into one string. Each one that can
// stand before other attributes ends with a space, which keeps the attributes apart. `DROPS` has
// none and so comes last in an entry.
#define ROWS L"items='{Rows}' minHeight='90' "
#define COLUMNS ROWS L"headerItems='{Columns}' headersVisible='0' "
#define CONTENT ROWS_OF_SOURCE L"navigableItemMode='composite' minHeight='40' iconSize='24' "
#define SWATCHES L"items='{Swatches}' imageList='{Images}' minRows='2' "
#define WHEEL \
    L"imageList='{Images}' image='a' radius='8' markers='{WheelMarkers}' selectedMarker='{Selection}' "
#define DROPS L"onDragEnter='{Drop*}' onDragOver='{Drop*}' onDrop='{Drop*}'"

// An entry has a type, attributes that include at least one report, and the input that causes it.
// The part after a dot tells several entries for the same element apart in the messages.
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
    {L"listBox.edited", ROWS L"editors='{Editor}' isEditing='{Available*}' subItem='{Whole*}'", Rename},
    {L"listBox.checked", ROWS L"showCheckBoxes='1' checkedItems='{Node*}'", ClickTwoCheckBoxes},
    {L"listBox.sorted",
     ROWS L"headerItems='{Columns}' columnSelection='{Available*}' sortAscending='{Whole*}'", ClickHeader},
    {L"listBox.turned", ROWS L"mouseWheelRotation='{Whole*}'", TurnWheelWithAlt},
    {L"listBox.target", ROWS DROPS, DropData},
    {L"listBoxEx", COLUMNS L"hotTrackItem='{Node*}'", PointAtRows},
    {L"listBoxEx.edited", COLUMNS L"editors='{Editor}' isEditing='{Available*}' subItem='{Whole*}'", Rename},
    {L"listBoxEx.checked", COLUMNS L"showCheckBoxes='1' checkedItems='{Node*}'", ClickTwoCheckBoxes},
    {L"listBoxEx.target", COLUMNS DROPS, DropData},
    {L"contentListBox", CONTENT L"hotTrackInterval='50' hotTrackItem='{Node*}'", PointAtRows},
    {L"contentListBox.turned", CONTENT L"scroll='{Whole*}'", TurnWheel},
    {L"contentListBox.target", CONTENT L"dropPosition='{Size*}' " DROPS, DropData},
    {L"variableItemListBox", ROWS L"width='{Code*}' hotTrackItem='{Node*}'", PointAtRows},
    {L"variableItemListBox.edited", ROWS L"editor='{Editor}' isEditing='{Whole*}'", Rename},
    {L"variableItemListBox.turned", ROWS L"mouseWheelRotation='{Whole*}'", TurnWheelWithAlt},
    {L"variableItemListBox.zoomed", ROWS L"mouseWheelRotation='{Whole*}'", ZoomByKeys},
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
        // `Immediate` must come first, because its log becomes the standard for the other two.
        for (const wchar_t* const update : {L"Immediate", L"TimeDelayed", L"OnCommit"}) {
            ElementUser user(element, {.place = panel, .update = update});
            element.mouse(user);
            // The log is taken while the element still has the focus. A report that waits for the
            // focus to leave is therefore missing here.
            const std::wstring log = user.TakeLog();
            // If the first log is empty, `expected` stays empty and every text would end with it.
            // The check for an empty log below makes such a case fail all the same. As an example,
            // a log `Whole=0 Whole=1 ` passes if `Whole=1 ` is expected, but `Whole=1 Whole=0 `
            // does not.
            if (expected.empty()) expected = log;
            // TimeDelayed may also write the initial value.
            EXPECT_TRUE(!log.empty() && log.ends_with(expected))
                << element.type << " " << update << ": " << log << "instead of " << expected;
        }
    }
}

#define KEY_EVENTS \
    L"onAddItem='{OnEvent}' onDeleteItem='{OnEvent}' onCopyItem='{OnEvent}' onPasteItem='{OnEvent}' "
#define LIST_EVENTS \
    KEY_EVENTS L"onItemActivate='{OnEvent}' onBeginDrag='{OnEvent}' " L"onDragEnter='{Drop}' onDragOver='{Drop}' onDrop='{Drop}' "
#define BOX                                                                                      \
    L"currentSelection='{Selection*}' contextMenu='bar' editors='{Editor}' isEditing='{Whole}' " \
    L"onItemClick='{OnEvent}' showCheckBoxes='1' checkedItems='{Node}' " LIST_EVENTS
#define CELLS L"items='{Cells}' cellSize='(60,20)' "
#define SWATCH_EVENTS                                                                           \
    L"items='{Swatches}' imageList='{Images}' cellSize='(60,20)' selectedItems='{Selection*}' " \
    L"onBeginDrag='{OnEvent}' "

// Each entry binds its choice to `Selection`, `ChosenCells` or `Cell`. `ReadSelectionAtEvents`
// knows these three names, so an entry that uses another one needs a change there as well.
const Element rowsWithEvents[] = {
    {L"listBox", ROWS BOX},
    {L"listBox.source", ROWS_OF_SOURCE L"minHeight='90' " BOX},
    {L"listBoxEx", COLUMNS BOX},
    {L"contentListBox", ROWS_OF_SOURCE L"navigableItemMode='composite' minHeight='110' iconSize='24' "
                                       L"currentSelection='{Selection*}' " LIST_EVENTS},
    {L"variableItemListBox", ROWS L"currentSelection='{Selection*}' editor='{Editor}' isEditing='{Whole}' "
                                  L"showItemClose='1' " LIST_EVENTS},
    {L"treeControl",
     ROWS L"currentSelection='{Selection*}' itemMenu='bar' editable='1' isEditing='{Whole}' "
          L"renameItem='{Text}' showCheckBoxes='1' changedCheckedItems='{Node}' " LIST_EVENTS},
    {L"gridPicker", CELLS L"gridSize='(1,8)' selectedItems='{ChosenCells*}' onDoubleClick='{OnEvent}' "
                          L"onDrag='{OnEvent}' onDeleteKey='{OnEvent}'"},
    {L"gridPickerEx", CELLS L"gridSize='(1,8)' currentItem='{Cell*}' onItemSelected='{OnEvent}'"},
    {L"wrappingGrid", SWATCH_EVENTS L"minRows='4' onDoubleClick='{Row}' onRightClick='{Row}' "
                                    L"onDeleteItem='{OnEvent}' onDragOver='{Drop}' onDrop='{Drop}'"},
    {L"paletteGridEx", SWATCH_EVENTS L"maxRows='8' onClick='{OnEvent}' onDoubleClick='{OnEvent}' "
                                     L"onDeleteKey='{OnEvent}' onDrop='{OnEvent}'"},
};

// The middle of a row. In a `wrappingGrid`, the cells are beside each other.
static CPoint GetRow(ElementUser& user, int row) {
    const bool isWide = user.element.type == std::wstring_view(L"wrappingGrid");
    // The cells of a `wrappingGrid` are 60 wide and start 61 apart, so row 1 has its middle at 30
    // + 61 = 91. In the other elements, row 1 is at 10 + 20 = 30 from the top. The type is
    // compared as a whole, so an entry with a suffix after a dot would count as a list.
    return user.At(isWide ? CPoint(30 + 61 * row, 10) : CPoint(50, 10 + 20 * row));
}
static void DragRow(ElementUser& user, int row) {
    const CPoint start = GetRow(user, row);
    user.display.MovePointer(start);
    user.display.PressButton();
    user.Run();
    // The pointer goes left by 10 and then by 20 pixels from the middle. In a grid cell that is 60
    // wide this stays inside the cell, for example at 81 and 71 in the cell around 91, so the drag
    // belongs to one row from start to end.
    for (const int distance : {10, 20}) user.display.MovePointer(start - CSize(distance, 0)), user.Run();
    user.display.ReleaseButton();
    user.Run();
}
template <int... keys>
void PressWithControl(ElementUser& user) {
    (user.Key(keys, {VK_CONTROL}), ...);
}

// When an action starts, row 2 is selected, as `ReadSelectionAtEvents` clicks row 1 and presses
// Down. Actions on row 1 therefore concern a row that is not selected yet, while the keys concern
// the selected one. The names only serve the messages.
const struct {
    const char* name;
    UserAction act;
} rowActions[] = {
    {"drag", [](ElementUser& user) { DragRow(user, 2); }},
    {"drag of another row", [](ElementUser& user) { DragRow(user, 1); }},
    {"double click",
     [](ElementUser& user) {
         for (int i = 0; i < 2; ++i) user.Click(GetRow(user, 1));
     }},
    {"click on the close button",
     [](ElementUser& user) {
         user.Click(user.At({-8, 30}));
     }},
    {"right click",
     [](ElementUser& user) {
         user.button = 2;
         user.Click(GetRow(user, 1));
         const bool hasMenu =
             std::wstring_view(user.element.attributes).find(L"='bar'") != std::wstring::npos;
         // A context menu is no report of the data source. This entry stands for it, so that the
         // selection that the menu would work with can be compared too.
         if (hasMenu) user.source->AddToLog(L"menu ");
     }},
    {"drop", DragDataOver},
    {"Return", PressKeys<VK_RETURN>},
    {"Space", PressKeys<VK_SPACE>},
    {"Delete", PressKeys<VK_DELETE>},
    {"Insert", PressKeys<VK_INSERT>},
    {"F2", PressKeys<VK_F2>},
    {"Ctrl+C", PressWithControl<'C'>},
    {"Ctrl+V", PressWithControl<'V'>},
};

// The user selects a row and then does something with it or with another one. Returns each report of the
// element, and what was selected in the data source at this moment.
static std::wstring ReadSelectionAtEvents(const Element& element, const wchar_t* update, UserAction act) {
    ElementUser user(element, {.place = panel, .update = update});
    user.source->SetRows(L"abc");
    user.Run();
    user.Click(GetRow(user, 1));
    // The click selects `b` and this key selects `c`. With the slower update types the source may
    // not know about `c` yet, and this is the state in which the action must start.
    user.Key(VK_DOWN);
    user.Run(1000);
    // Reports about the selecting itself are dropped, as only those of the action are compared.
    user.TakeLog();
    std::wstring selections;
    user.source->onReport = [&] {
        ContractDS& source = *user.source;
        if (source.drop) source.drop->effect = DROPEFFECT_COPY;
        const std::wstring report = user.TakeLog();
        // While the left button is down, the data is only being dragged over the rows. How many
        // such reports arrive does not matter, so just the final drop is recorded.
        if (report.starts_with(L"Drop=") && GetKeyState(VK_LBUTTON) < 0) return;
        // The choice itself is written at different times depending on the update type. Recording
        // it would make the results differ although each event finds the right row.
        for (const wchar_t* const choice : {L"Selection=", L"ChosenCells=", L"Cell="})
            if (report.starts_with(choice)) return;
        // The report is followed by what the source holds right now and not at the end of the
        // action. A selection that arrives after its event thus gives another string than one that
        // arrives before it.
        selections += report + L"(" + Describe(source.selection) + Describe(source.chosenCells) +
                      Describe(source.cell) + L") ";
    };
    act(user);
    // The handler refers to `selections`, which is destroyed before `user`. It must be gone by
    // then, since an element may still report something while it is closed.
    user.source->onReport = {};
    return selections;
}

// Otherwise the program would delete, rename, drag or open the row that was selected before.
TEST(ContractReports, EventsOfARowFindItSelected) {
    for (const Element& element : rowsWithEvents)
        for (const auto& [name, act] : rowActions) {
            // What an element does with an action is not judged here. An action that it ignores
            // gives an empty string, and this must then be so for the other update types too.
            const std::wstring expected = ReadSelectionAtEvents(element, L"Immediate", act);
            for (const wchar_t* const update : {L"TimeDelayed", L"OnCommit", L"OnLostFocus"})
                EXPECT_EQ(ReadSelectionAtEvents(element, update, act), expected)
                    << element.type << ", " << update << ": " << name;
        }
}
