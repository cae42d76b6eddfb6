// How rows of lists and cells of grids are selected, and what happens when the source changes them

#include "controls/tests/contract_elements.h"
#include "core/DragDrop.h"

// Drives list and grid elements with simulated mouse and keyboard input and checks what they write
// or report back. The tests named Contract take their element as a parameter and return early if
// it lacks the needed trait, while the ContractRows tests loop over the tables of elements below
// or define their own. In most tests a fresh ElementUser clicks or types, the source may change
// its rows, and the log or the source's selection shows the result. Where only the last action
// counts, the log is taken and discarded just before it, so that earlier entries cannot satisfy or
// spoil the check.
TEST_P(Contract, ArrowKeysStayInAList) {
    if (!(GetParam().traits & IsList)) return;
    ElementUser user(GetParam(), {panel});
    ClickSecondRow(user);
    // The click has put the focus into the list, so the window is read here and compared once
    // after all six keys.
    const HWND list = GetFocus();
    for (const int key : {VK_LEFT, VK_RIGHT, VK_DOWN, VK_DOWN, VK_DOWN, VK_DOWN}) user.Key(key);
    if (GetFocus() != list) AddFault(user, "the list lost the focus");
}

TEST_P(Contract, DeleteIsReportedOnceForTheSelectedRow) {
    const bool leavesItToProgram = GetParam().type == std::wstring_view(L"contentListBox");
    if (!(GetParam().traits & IsList) || !GetParam().keys || leavesItToProgram) return;
    ForEachCombination(
        updateTypes,
        [&](ElementUser& user, bool byMouse) {
            user.Choose(byMouse);
            user.TakeLog();
            // Down is pressed after the log was emptied, so the write of the new selection and the
            // report of Delete land in the same log and their order can be checked.
            if (!byMouse) user.Key(VK_DOWN);
            user.Key(VK_DELETE);
            const std::wstring log = user.TakeLog();
            const LogEntries entries(log);
            // Exactly one event is required. After keys, the selection must also have been written
            // before that event, or the program would delete the previously selected row. The size
            // is tested first, so back() is not evaluated when there was no event.
            if (entries.events.size() != 1 || (!byMouse && !entries.before.back()))
                AddFault(user, (byMouse ? "mouse: " : "keys: ") + TmsPlatform::ToUtf8(log));
        },
        L"onDeleteItem='{OnEvent}'");
}

TEST_P(Contract, ARightClickSelectsItsRow) {
    if (!(GetParam().traits & IsList)) return;
    // The index is the button: 0 for left, 1 for right. An entry stays empty if the click wrote
    // nothing, so an element that writes for neither button passes, and one that reacts to just
    // one of them fails.
    std::wstring chosen[2];
    for (const bool isRight : {false, true}) {
        ElementUser user(GetParam(), {panel});
        user.button = isRight ? 2 : 1;
        ClickSecondRow(user);
        const std::wstring log = user.TakeLog();
        const LogEntries entries(log);
        if (!entries.writes.empty()) chosen[isRight] = entries.writes.back();
    }
    if (chosen[0] != chosen[1])
        AddFault(Options{panel}, "selected \"" + TmsPlatform::ToUtf8(chosen[1]) + "\"");
}

TEST_P(Contract, ReturnInAnotherFieldActivatesNoRow) {
    if (!(GetParam().traits & IsList)) return;
    ElementUser user(GetParam(), {.place = panel});
    ClickSecondRow(user);
    user.ClickNextField();
    // Leaving the list may itself write something. That is dropped here, so whatever is logged
    // afterwards comes from Return.
    user.TakeLog();
    user.Key(VK_RETURN);
    if (const std::wstring log = user.TakeLog(); !log.empty())
        AddFault(user, "reported " + TmsPlatform::ToUtf8(log));
}

TEST_P(Contract, ReturnActivatesARowOnce) {
    if (!(GetParam().traits & IsList)) return;
    for (const wchar_t* const place : {dialog, panel, page}) {
        ElementUser user(GetParam(), {.place = place});
        ClickSecondRow(user);
        user.TakeLog();
        user.Key(VK_RETURN);
        // More than one event is a fault, but none is accepted, because not every list has to
        // report an activation in every place.
        if (const std::wstring log = user.TakeLog(); LogEntries(log).events.size() > 1)
            AddFault(user, "reported " + TmsPlatform::ToUtf8(log));
    }
}

// The tests read these strings as well as passing them on. "multipleSelect" in the attributes
// enables the cases with Shift, "virtual" means that rows are identified by number, and the
// beginning of the type name decides which tests apply. One test also takes rowLists[1] by its
// position, so changing an entry or the order can change what is tested.
const Element rowLists[] = {
    {L"listBox", L"items='{Rows}' multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"listBox.source", ROWS_OF_SOURCE L"multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' headersVisible='0' multipleSelect='1' minHeight='90' "
     L"currentSelection='{Selection*}'"},
    {L"listBoxEx.source", ROWS_OF_SOURCE L"headerItems='{Columns}' headersVisible='0' multipleSelect='1' "
                                         L"minHeight='90' currentSelection='{Selection*}'"},
    {L"contentListBox", ROWS_OF_SOURCE L"navigableItemMode='composite' minHeight='90' iconSize='24' "
                                       L"currentSelection='{Selection*}'"},
    {L"variableItemListBox",
     L"items='{Rows}' multipleSelect='1' minHeight='90' currentSelection='{Selection*}'"},
    {L"treeControl", L"items='{Rows}' currentSelection='{Selection*}'"},
};

// Grids with a single column, so that their cells can be tested like rows
const Element cellGrids[] = {
    {L"gridPicker",
     L"items='{Cells}' gridSize='(1,8)' cellSize='(60,20)' selectedItems='{ChosenCells*}' "
     L"onDeleteKey='{OnEvent}'"},
    {L"gridPicker.scrollable",
     L"items='{Cells}' gridSize='(1,3)' cellSize='(60,20)' isScrollable='1' "
     L"selectedItems='{ChosenCells*}' onDeleteKey='{OnEvent}'"},
    {L"gridPickerEx", L"items='{Cells}' gridSize='(1,8)' cellSize='(60,14)' currentItem='{Cell*}'", nullptr,
     nullptr, SelectsOnReturn},
    {L"paletteGridEx",
     L"items='{Swatches}' imageList='{Images}' cellSize='(60,20)' maxRows='8' "
     L"selectedItems='{Selection*}' onDeleteKey='{OnEvent}'"},
};

// Returns copies, rows first and then grids. A range-based for loop keeps the returned vector
// alive until it ends, so references to its elements stay valid in the loop body.
static std::vector<Element> GetListsAndGrids() {
    std::vector<Element> all(std::begin(rowLists), std::end(rowLists));
    all.insert(all.end(), std::begin(cellGrids), std::end(cellGrids));
    return all;
}

// Empties the log and returns the last value written, cut off at the first '#'. A value "b#7"
// gives "b", and one without '#' is returned whole, since substr accepts npos as a length. Without
// any write the result is "nothing", which matches none of the expected rows.
static std::wstring TakeLastChoice(ElementUser& user) {
    const LogEntries entries(user.TakeLog());
    return entries.writes.empty() ? L"nothing"
                                  : entries.writes.back().substr(0, entries.writes.back().find(L'#'));
}

// The source replaces the rows. The next arrow key starts at the selected row, wherever it is now. If the row
// was removed, the key starts at the gap that it left.
TEST(ContractRows, SelectionAndKeysFollowTheirRow) {
    // Each character of a string is one row, and `row` counts from 0. In the case "abcdef", 4, 2,
    // the user goes to e and extends the selection up to c. The new rows "abf" lack c, d and e, so
    // the gap lies between b and f: Down must select f, and Up must select b.
    const struct {
        const wchar_t* before;
        int row, extended;  // the selected row, and the number of rows above it that are selected with Shift
        const wchar_t *after, *down, *up;    // the new rows, and the row that each arrow key selects
        const wchar_t* meanwhile = nullptr;  // rows that are shown for a moment before `after`
    } cases[] = {
        {L"abcdef", 2, 0, L"xabcdef", L"d", L"b"},            // a new first row
        {L"abcdef", 2, 0, L"fedcba", L"b", L"d"},             // another order
        {L"abcdef", 2, 0, L"abdef", L"d", L"b"},              // the selected row was removed
        {L"abcdef", 2, 0, L"xabdef", L"d", L"b"},             // selected row removed, new first row added
        {L"abcdef", 4, 2, L"abf", L"f", L"b"},                // three selected rows were removed
        {L"abcdef", 0, 0, L"bcdef", L"b", L"b"},              // the selected first row was removed
        {L"abcdef", 5, 0, L"abcde", L"e", L"e"},              // the selected last row was removed
        {L"abcdef", 2, 0, L"xyz", L"x", L"x"},                // all rows are new
        {L"abcdef", 2, 0, L"xyabdef", L"d", L"b", L"abdef"},  // selected row removed, then two rows added
    };
    for (const Element& list : GetListsAndGrids())
        for (const auto& [before, row, extended, after, down, up, meanwhile] : cases) {
            const bool isMultiple =
                std::wstring_view(list.attributes).find(L"multipleSelect") != std::wstring_view::npos;
            if (extended && !isMultiple) continue;
            // With Shift and Up, the user ends on the topmost selected row, which is `row -
            // extended`. For 4 and 2 that is index 2, the row c. Whether this row survives decides
            // which variants below make sense.
            const bool isGone =
                std::wstring_view(after).find(before[row - extended]) == std::wstring_view::npos;
            for (const int key : {VK_DOWN, VK_UP})
                for (const bool withShift : {false, true})
                    for (const bool isCleared : {false, true}) {  // whether the source clears the selection
                        // The expected value is a single row. If the selected row still exists,
                        // Shift would extend the selection to two rows, so that variant is run
                        // just for removed rows, where nothing is left to extend from.
                        if ((isCleared || withShift) && !isGone) continue;
                        if (withShift && !isMultiple) continue;
                        ElementUser user(list, {.place = panel});
                        user.source->SetRows(before);
                        user.Run();
                        ClickSecondRow(user);
                        // The click selects index 1. Index 0 therefore needs one Up, and a higher
                        // index needs one Down less than its value: index 4 takes three, from b to
                        // e.
                        if (!row) user.Key(VK_UP);
                        for (int i = 1; i < row; ++i) user.Key(VK_DOWN);
                        for (int i = 0; i < extended; ++i) user.Key(VK_UP, {VK_SHIFT});
                        // These elements write their choice on Return, not on the arrow key. It is
                        // pressed here so that the starting row is really chosen, and again after
                        // the arrow key so that there is a write to compare.
                        if (list.traits & SelectsOnReturn) user.Key(VK_RETURN);
                        // Run lets the list take in the intermediate rows as an update of their
                        // own. In the last case c disappears first, and then x and y push the gap
                        // from index 2 to index 4. A list that remembered the plain index 2 would
                        // continue near a instead of between b and d.
                        if (meanwhile) user.source->SetRows(meanwhile), user.Run();
                        user.source->SetRows(after);
                        // Clearing comes before the next Run, so the list meets the new rows and
                        // the missing selection together and must still know where its row was.
                        if (isCleared) user.source->ClearSelection();
                        user.Run();
                        user.TakeLog();
                        withShift ? user.Key(key, {VK_SHIFT}) : user.Key(key);
                        if (list.traits & SelectsOnReturn) user.Key(VK_RETURN);
                        EXPECT_EQ(TakeLastChoice(user), key == VK_DOWN ? down : up)
                            << list.type << " " << before << " " << row << " " << after
                            << (withShift ? " with Shift" : "") << (isCleared ? ", cleared" : "");
                    }
        }
}

TEST(ContractRows, KeysContinueFromTheRowsThatTheSourceSelected) {
    for (const Element& list : rowLists) {
        if (std::wstring_view(list.attributes).find(L"multipleSelect") == std::wstring_view::npos) continue;
        ElementUser user(list, {.place = panel});
        user.source->SetRows(L"abcd");
        user.Run();
        ClickSecondRow(user);
        // Extends the selection from b to the last row, so the keyboard position is now d while
        // the selection began at b.
        user.Key(VK_END, {VK_SHIFT});
        EXPECT_EQ(Describe(user.source->selection), L"bcd") << list.type;
        // The source reduces the selection to b on its own. Down must then give c; a list that
        // still went by its own last position, d, would have nowhere to go.
        user.source->selection = Parse(L"<container><itemData guid='b'/></container>");
        user.source->UpdateListeners(L"Selection");
        user.Run();
        user.Key(VK_DOWN);
        EXPECT_EQ(Describe(user.source->selection), L"c") << list.type;
        // No old row is left, so there is no row to extend from. Shift and End must take
        // everything from the first row to the last.
        user.source->SetRows(L"wxyz");
        user.Run();
        user.Key(VK_END, {VK_SHIFT});
        EXPECT_EQ(Describe(user.source->selection), L"wxyz") << list.type;
        // The keyboard position is already on the last row. Down cannot move it, but without Shift
        // it must still reduce the selection of four rows to that one.
        user.Key(VK_DOWN);
        EXPECT_EQ(Describe(user.source->selection), L"z") << list.type << " is at its end";
    }
}

// The press that starts the drag follows the click soon, but this is no double click.
TEST(ContractRows, ARowThatWasJustClickedCanBeDragged) {
    for (const Element& list : rowLists) {
        if (list.type == std::wstring_view(L"contentListBox")) continue;
        // The two handlers leave different traces in the log: "shortcut(" for a drag that starts
        // and "event(" for an activation. That is how a drag is told apart from a double click.
        ElementUser user(list,
                         {.place = panel, .more = L"onBeginDrag='{OnShortcut}' onItemActivate='{OnEvent}'"});
        ClickSecondRow(user);
        user.TakeLog();
        user.display.PressButton();
        user.Run();
        // Moves in two steps and runs after each, so the list handles the movement while the
        // button is still down.
        for (const int y : {36, 50}) user.display.MovePointer(user.At({40, y})), user.Run();
        user.display.ReleaseButton();
        user.Run();
        const std::wstring log = user.TakeLog();
        EXPECT_NE(log.find(L"shortcut("), std::wstring::npos) << list.type << " " << log;
        EXPECT_EQ(log.find(L"event("), std::wstring::npos) << list.type << " " << log;
    }
}

TEST(ContractRows, ADoubleClickSelectsOnce) {
    for (const Element& list : rowLists) {
        ElementUser user(list, {.place = panel});
        for (int i = 0; i < 2; ++i) ClickSecondRow(user);
        const std::wstring log = user.TakeLog();
        // The second click hits a row that is already selected, so it must not write the selection
        // again.
        EXPECT_EQ(LogEntries(log).writes.size(), 1u) << list.type << " " << log;
    }
}

// The first click makes the source insert a row, so the second click hits another row.
TEST(ContractRows, TwoQuickClicksOnDifferentRowsAreNoDoubleClick) {
    // The last grid binds its double click to a value instead of a handler. A double click then
    // shows up as "Row=" in the log, which is why both traces are searched for below.
    const Element lists[] = {
        {L"listBox", L"items='{Rows}' currentSelection='{Selection*}' onItemActivate='{OnShortcut}'"},
        {L"paletteGridEx",
         L"items='{Swatches}' imageList='{Images}' cellSize='(60,20)' maxRows='8' "
         L"selectedItems='{Selection*}' onDoubleClick='{OnShortcut}'"},
        {L"wrappingGrid",
         L"items='{Swatches}' imageList='{Images}' cellSize='(60,20)' minRows='8' "
         L"selectedItems='{Selection*}' onDoubleClick='{Row}'"},
    };
    for (const Element& list : lists)
        for (const bool moves : {false, true}) {
            ElementUser user(list, {.place = panel});
            user.source->SetRows(L"abcd");
            user.Run();
            user.Click(user.At({40, 10}));
            // The new row moves the others down, so the same point now belongs to a different row
            // than at the first click.
            if (moves) user.source->AddFirstRow(), user.Run();
            user.TakeLog();
            user.Click(user.At({40, 10}));
            const std::wstring log = user.TakeLog();
            const bool isDouble =
                log.find(L"shortcut(") != std::wstring::npos || log.find(L"Row=") != std::wstring::npos;
            // Without the insertion, the two clicks must count as a double click. This also proves
            // that they follow each other quickly enough, so the opposite result with the
            // insertion is due to the changed row and not to a slow test.
            EXPECT_NE(isDouble, moves) << list.type << " " << log;
        }
}

// Several rows are selected, and the source inserts a row while the mouse button is down on one of them.
TEST(ContractRows, AClickOnOneOfSeveralSelectedRowsSelectsIt) {
    for (const Element& list : GetListsAndGrids()) {
        ElementUser user(list, {.place = panel});
        user.source->SetRows(L"abcd");
        user.Run();
        ClickSecondRow(user);
        user.Key(VK_DOWN, {VK_SHIFT});
        // Lets enough time pass that the next click on this row is not taken for the second half
        // of a double click.
        user.Run(1000);
        // This runs between press and release. The press hits b in the second place, but by the
        // time of the release a has moved there. The click must still select b, the row on which
        // it began.
        user.duringPress = [&] { user.source->AddFirstRow(), user.Run(); };
        ClickSecondRow(user);
        EXPECT_EQ(TakeLastChoice(user), L"b") << list.type;
    }
}

// The source inserts a row, but the list still shows the old rows when the user clicks or presses a key.
TEST(ContractRows, InputBeforeTheRepaintMeansTheRowsOnTheScreen) {
    for (const Element& list : GetListsAndGrids())
        for (const bool byMouse : {true, false}) {
            ElementUser user(list, {.place = panel});
            for (const wchar_t* const rows : {L"xabcd", L"abcd"}) user.source->SetRows(rows), user.Run();
            ClickSecondRow(user);
            // The click below has to change the selection in order to be logged. Moving up to a
            // first makes the click on b such a change.
            if (byMouse) user.Key(VK_UP);
            user.Run(1000);
            user.TakeLog();
            // There is deliberately no Run after this, so the list has had no chance to show the
            // new row. The click must mean b, which the user sees in the second place. Down must
            // go from b to c; adding 1 to the old index of b would end on b again, because b has
            // moved to index 2.
            user.source->AddFirstRow();
            byMouse ? ClickSecondRow(user) : user.Key(VK_DOWN);
            if (list.traits & SelectsOnReturn) user.Key(VK_RETURN);
            EXPECT_EQ(TakeLastChoice(user), byMouse ? L"b" : L"c") << list.type << byMouse;
        }
}

// Drags something over the second of these rows, and then takes the steps. The last one must end the drag.
// Returns the GUID of the row that has received the drop.
static Str DropAfter(const Element& list, const wchar_t* rows, std::initializer_list<UserAction> steps) {
    // Both bindings go to the same object of the source, so after the drop it holds the target of
    // the last report.
    ElementUser user(list, {.place = panel, .more = L"onDragOver='{Drop*}' onDrop='{Drop*}'"});
    user.source->SetRows(rows);
    // Accepts the drag at each report. In OLE, a target that offers no effect receives no drop.
    user.source->onReport = [&] { user.source->drop->effect = DROPEFFECT_COPY; };
    user.display.MovePointer(user.At({40, 8}, L"before"));
    user.display.PressButton();
    user.Run();
    // The drag below does not return before it has ended, so every movement has to be queued
    // beforehand. `y` is captured by value because the loop is over when the step runs; `user` may
    // be captured by reference because it outlives the drag.
    for (const int y : {31, 30})
        user.display.QueueStep([&, y] { user.display.MovePointer(user.At({40, y})); });
    for (const UserAction step : steps) user.display.QueueStep([&, step] { step(user); });
    Framework::DoDragDropCross(TmsClip::MimeDataView({{L"Own format", {1}}}), false);
    return user.source->drop->target.Attribute(L"@guid").GetString();
}

// If the list asks the source for each row, the GUID is the present number of the row.
static bool HasNumberedRows(const Element& list) { return std::wcsstr(list.attributes, L"virtual"); }

// The source inserts a row, and the user drops something before the list shows it.
TEST(ContractRows, ADropBeforeTheRepaintMeansTheRowOnTheScreen) {
    // Insertion and release share one step, so the list cannot repaint between them.
    for (const Element& list : rowLists) {
        const Str target =
            DropAfter(list, L"abcd",
                      {[](ElementUser& user) { user.source->AddFirstRow(), user.display.ReleaseButton(); }});
        // The numbers count from 0. On the screen b was row 1, and the insertion made it row 2, so
        // a list with numbered rows must translate the place of the drop into the present number.
        EXPECT_EQ(target, HasNumberedRows(list) ? L"2" : L"b") << list.type;
    }
}

TEST(ContractRows, TheWheelScrollsToHiddenRowsDuringADrag) {
    for (const Element& list : rowLists) {
        if (!std::wstring_view(list.type).starts_with(L"listBox")) continue;
        const Str target = DropAfter(list, L"abcdefghijklmnopqrstuvwxyz",
                                     {[](ElementUser& user) { user.display.TurnWheel(-1); },
                                      [](ElementUser& user) { user.display.ReleaseButton(); }});
        // The pointer stays where it was over the second row, so another target can only come from
        // the rows having scrolled beneath it. The exact row is left open, as it depends on how
        // far one turn of the wheel scrolls.
        EXPECT_NE(target, HasNumberedRows(list) ? L"1" : L"b") << list.type;
    }
}

// Only the second row has a menu.
TEST(ContractRows, ARightClickOpensTheMenuOfItsRow) {
    for (const Element& list : rowLists)
        for (const wchar_t* const update : {L"Immediate", L"OnCommit"}) {
            const bool isTree = list.type == std::wstring_view(L"treeControl");
            if (!isTree && !std::wstring_view(list.type).starts_with(L"listBox")) continue;
            ElementUser user(list, {.place = panel,
                                    .update = update,
                                    .more = isTree ? L"itemMenu='{Tool}'" : L"contextMenu='{Menu}'"});
            user.source->SetRows(L"abc");
            // Plays a program that chooses the menu after it has learned the selection. A right
            // click must therefore report its row first and then open the menu that the source
            // supplies in reply. The tree takes its menu from the tool, and the lists take theirs
            // from the menu.
            user.source->onReport = [&] {
                const bool hasMenu = Describe(user.source->selection) == L"b";
                user.source->tool = hasMenu ? L"bar" : L"";
                user.source->menu = WCmnUI_Guid(user.source->tool);
                user.source->UpdateListeners(L"Menu,Tool");
            };
            ClickSecondRow(user);
            // Leaves the second row again, so the source has withdrawn the menu before the right
            // click and has to supply it anew.
            user.Key(VK_UP);
            const int windows = CountWindows();
            user.button = 2;
            for (const int y : {30, 50}) {
                user.Click(user.At({40, y}));
                // The comparison turns into 1 or 0: one additional window over the second row, and
                // none over the third.
                EXPECT_EQ(CountWindows() - windows, y == 30) << list.type << " " << update << y;
                // Closes an open menu, so that the next count starts from the same number of
                // windows. The pause keeps the two right clicks apart.
                user.Key(VK_ESCAPE);
                user.Run(1000);
            }
        }
}

// The handler of the button reads `currentHot` to find out which row the button belongs to.
TEST(ContractRows, AButtonInAScrolledTreeBelongsToTheRowUnderThePointer) {
    const Element tree{
        L"treeControl",
        L"items='{Rows}' templates='{Node}' currentHot='{Row}' currentSelection='{Selection}'"};
    ElementUser user(tree, {.place = panel});
    user.source->SetRows(L"abcdefghijklmnop");
    // Gives each row the template that is defined next, so every row shows a button of its own.
    for (const WXmlNode& row : user.source->rows.GetNodes(L"itemData"))
        row.Attribute(L"@template").SetString(L"design");
    user.source->node = Parse(
        L"<templates><design name='design'><container><itemData type='button' onInvoke='*Bind("
        L"DataSource=ContractDS;Path=OnEvent)'/></container></design></templates>");
    user.source->UpdateListeners(L"Node,Rows");
    user.Run();
    user.display.MovePointer(user.At({-26, 30}));
    user.Run();
    // The rows move while the pointer stands still. The list must find the row under the pointer
    // again, although no movement of the mouse tells it to.
    user.display.TurnWheel(-1);
    user.Run();
    user.Click(user.At({-26, 30}));
    EXPECT_NE(user.TakeLog().find(L"event("), std::wstring::npos);
    // Selects the row that is now in the second place. It serves as the reference: it must not be
    // b, or nothing has scrolled, and it must equal the row that was written to `currentHot`.
    ClickSecondRow(user);
    EXPECT_NE(Describe(user.source->selection), L"b") << "not scrolled";
    EXPECT_EQ(Describe(user.source->row), Describe(user.source->selection));
}

// The source appends rows, or replaces all rows by equal ones. The same rows must stay visible.
TEST(ContractRows, SourceChangesDoNotScroll) {
    std::wstring letters;
    // Sixty different characters give sixty rows that can be told apart, and none of them occurs
    // among the digits that are appended later.
    for (wchar_t letter = L'\u4E00'; letters.size() < 60; ++letter) letters += letter;
    for (const Element& list : rowLists)
        for (const bool isChosen : {false, true}) {
            // Returns the row that is in the second place after scrolling and a change of the
            // source. Two calls with the same result mean that the same rows stayed visible.
            const auto work = [&](std::wstring_view after) {
                ElementUser user(list, {.place = panel});
                user.source->SetRows(letters);
                user.Run();
                // The selected row is then scrolled out of sight, so an update that brings the
                // selection back into view is noticed.
                if (isChosen) ClickSecondRow(user);
                user.display.MovePointer(user.At({40, 30}));
                user.display.TurnWheel(-3);
                user.Run(1000);
                user.source->SetRows(after);
                user.Run();
                ClickSecondRow(user);
                return Describe(user.source->selection);
            };
            // Even this run sets the rows anew, with equal ones. The check that follows makes sure
            // that the wheel has scrolled at all; otherwise the comparison would hold for a list
            // that always shows its top.
            const std::wstring undisturbed = work(letters);
            EXPECT_NE(undisturbed, letters.substr(1, 1)) << list.type;
            EXPECT_EQ(undisturbed, work(letters + L"0123456789")) << list.type << isChosen;
        }

    const Element grids[] = {
        {L"gridPicker", L"items='{Cells}' gridSize='(4,2)' isScrollable='1' selectedItems='{ChosenCells*}'"},
        {L"gridPickerEx", L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}'"},
        {L"wrappingGrid",
         L"items='{Swatches}' imageList='{Images}' scrollable='1' selectedItems='{Selection*}'"},
        {L"paletteGridEx",
         L"items='{Swatches}' imageList='{Images}' wrap='1' maxRows='2' columnsCount='4' "
         L"selectedItems='{Selection*}'"},
    };
    for (const Element& grid : grids) {
        const auto work = [&](int more) {
            ElementUser user(grid, {.place = panel});
            // Appends the same number of cells and swatches, since some of these grids show the
            // one and some the other. Each new item is numbered with the count of cells so far, so
            // the numbers go on rising across calls. The first cell serves as the pattern, so the
            // source must have at least one.
            const auto grow = [&](int count) {
                // The new swatches are added to a copy that replaces the original at the end, so
                // the grid receives a complete new set instead of seeing its present one change.
                const WXmlNode swatches = user.source->swatches.Clone(true);
                for (int i = 0; i < count; ++i) {
                    const int number = static_cast<int>(user.source->cells.GetCount());
                    WCmnUI_ListItem cell = user.source->cells.GetAtIndex(0);
                    cell.SetItemData(static_cast<unsigned>(number));
                    user.source->cells.AddItem(cell);
                    const WXmlNode swatch = swatches.GetNode(L"container").CreateChild(L"itemData");
                    for (const wchar_t* const name : {L"@guid", L"@text"})
                        swatch.Attribute(name).SetString(Str::Format(L"%d ", number));
                    for (const wchar_t* const name : {L"@image", L"@icon"})
                        swatch.Attribute(name).SetString(L"a");
                }
                user.source->swatches = swatches;
                user.source->UpdateListeners(L"Cells,Swatches");
                user.Run();
            };
            grow(100);
            user.display.MovePointer(user.At({30, 12}));
            user.display.TurnWheel(-3);
            user.Run(1000);
            // With 0 nothing is added, but the source still announces a change. The undisturbed
            // run thus differs from the others in the number of cells alone.
            grow(more);
            user.TakeLog();
            ClickCell(user);
            return user.TakeLog();
        };
        const std::wstring undisturbed = work(0);
        // If the click hit no cell, all logs would be empty and the comparisons below would prove
        // nothing.
        EXPECT_FALSE(undisturbed.empty()) << grid.type;
        EXPECT_EQ(undisturbed, work(1)) << grid.type;
        // In a grid of four columns, one more cell may still fit into the last line, whereas nine
        // add at least two lines.
        EXPECT_EQ(undisturbed, work(9)) << grid.type;
    }
}

// A list of check boxes usually does not bind its selection. The source replaces the rows after each change.
TEST(ContractRows, KeysGoOnWithoutABoundSelection) {
    for (const wchar_t* const type : {L"listBox", L"listBoxEx"}) {
        ElementUser user({type,
                          L"items='{Rows}' headerItems='{Columns}' headersVisible='0' minHeight='90' "
                          L"showCheckBoxes='1' checkedItems='{Node}'"},
                         {.place = panel});
        ClickSecondRow(user);
        user.Key(VK_SPACE);
        // Birch moves from index 1 to 2. Down must go on to Cedar at index 3, and Space adds it to
        // the checked rows. A list that kept index 1 would reach Birch again and uncheck it.
        user.source->AddFirstRow();
        user.Run();
        user.Key(VK_DOWN);
        user.Key(VK_SPACE);
        EXPECT_EQ(user.TakeLog(), L"Node=Birch Node=BirchCedar ") << type;
    }
}

// The user collapses the group of the selected row, and expands it again.
TEST(ContractRows, KeysContinueFromTheSelectedRowOfAnExpandedGroup) {
    // Each type comes with the point in the header of the group where a click collapses or expands
    // it.
    const std::pair<const wchar_t*, CPoint> lists[] = {{L"listBox", {-12, 12}}, {L"listBoxEx", {10, 10}}};
    for (const auto& [type, header] : lists) {
        ElementUser user({type,
                          L"items='{Rows}' headerItems='{Columns}' headersVisible='0' collapsibleGroups='1' "
                          L"minHeight='120' currentSelection='{Selection}'"},
                         {.place = panel});
        user.source->rows = Parse(
            L"<items><itemData guid='g' text='Group'><container><itemData guid='a'/><itemData guid='b'/>"
            L"<itemData guid='c'/></container></itemData></items>");
        user.source->UpdateListeners(L"Rows");
        user.TabInto();
        for (const int key : {VK_HOME, VK_DOWN}) user.Key(key);
        // The first click collapses the group and the second expands it. The pause keeps them from
        // becoming a double click. Row b was selected before, so Down must give c.
        for (int i = 0; i < 2; ++i) user.Click(user.At(header)), user.Run(1000);
        user.Key(VK_DOWN);
        EXPECT_EQ(Describe(user.source->selection), L"c") << type;
    }
}

// The source removes the current row, or collapses its group. Space must not check another row, or one that
// the user does not see.
TEST(ContractRows, SpaceChecksNoRowInPlaceOfAHiddenOne) {
    // The placeholder takes an additional attribute of the first group. It is left empty at first,
    // and later collapses the group that contains Ash.
    const wchar_t* const groups =
        L"<items><itemData guid='f' text='First'%s><container><itemData guid='a' text='Ash'/></container>"
        L"</itemData><itemData guid='s' text='Second'><container><itemData guid='b' "
        L"text='Birch'/></container>"
        L"</itemData></items>";
    for (const wchar_t* const type : {L"listBox", L"listBoxEx"})
        for (const bool hasGroups : {false, true}) {
            ElementUser user({type,
                              L"items='{Rows}' headerItems='{Columns}' headersVisible='0' "
                              L"showCheckBoxes='1' collapsibleGroups='1' minHeight='90' "
                              L"checkedItems='{Node}'"},
                             {.place = panel});
            const auto show = [&](const WXmlNode& rows) {
                user.source->rows = rows;
                user.source->UpdateListeners(L"Rows");
                user.Run();
            };
            if (hasGroups) show(Parse(Str::Format(groups, L"").c_str()));
            user.Click(user.At({60, 50}));
            user.Key(VK_HOME);
            user.Key(VK_SPACE);
            EXPECT_EQ(user.TakeLog(), L"Node=Ash ") << type;
            // Hides Ash, the current row, either by collapsing its group or by removing it. Birch
            // stays visible in both cases, and Space must not check it as a replacement.
            if (hasGroups)
                show(Parse(Str::Format(groups, L" collapsed='1'").c_str()));
            else
                user.source->SetRows(L"bcd"), user.Run();
            user.Key(VK_SPACE);
            EXPECT_EQ(user.TakeLog(), L"") << type << hasGroups;
        }
}

// The source filters its rows, but leaves the hidden ones selected.
TEST(ContractRows, DeleteDeletesNoHiddenRow) {
    for (const Element& list : GetListsAndGrids()) {
        const std::wstring_view type = list.type;
        if (type == L"contentListBox" || type == L"gridPickerEx") continue;
        ElementUser user(list, {.place = panel, .more = L"onDeleteItem='{OnEvent}'"});
        // Shows the given rows and returns what Delete alone causes, because anything that the
        // list writes while it takes in the rows is dropped first.
        const auto deleteOf = [&](std::wstring_view shown) {
            user.source->SetRows(shown);
            user.Run();
            user.TakeLog();
            user.Key(VK_DELETE);
            return user.TakeLog();
        };
        ClickSecondRow(user);
        EXPECT_EQ(deleteOf(L"acd"), L"") << list.type;
        if (type == L"treeControl" || type.starts_with(L"gridPicker") || type == L"paletteGridEx") continue;
        // Selects a, c and d, and then c is hidden. Delete must first write the reduced selection
        // and then report just a and d, so the program cannot delete c by mistake.
        user.Key('A', {VK_CONTROL});
        EXPECT_EQ(deleteOf(L"ad"), L"Selection=ad event(ad) ") << list.type;
    }
}

TEST(ContractRows, AMenuConcernsNoHiddenRow) {
    for (const Element& list : rowLists) {
        if (!std::wstring_view(list.type).starts_with(L"listBox")) continue;
        ElementUser user(list, {.place = panel, .more = L"contextMenu='{Menu}'"});
        user.source->menu = WCmnUI_Guid(L"bar");
        user.source->UpdateListeners(L"Menu");
        ClickSecondRow(user);
        user.Key('A', {VK_CONTROL});
        user.source->SetRows(L"ad");
        user.Run();
        const int windows = CountWindows();
        user.button = 2;
        // The click hits a, which is still selected, so the selection of several rows is kept. It
        // must shrink to the visible rows a and d, though, before the menu applies to it.
        user.Click(user.At({40, 10}));
        EXPECT_EQ(CountWindows(), windows + 1) << list.type;
        EXPECT_EQ(Describe(user.source->selection), L"ad") << list.type;
    }
}

// The selected row is not in the list. The source has named another row that shows the selection.
TEST(ContractRows, DeleteDeletesNoProxyOfTheSelectedRow) {
    ElementUser user(rowLists[1], {.place = panel, .more = L"onDeleteItem='{OnEvent}'"});
    user.TabInto();
    // Row b merely stands in for the selected one. Delete is still reported, but with empty
    // parentheses, so the program is not told to delete b.
    user.source->selection = Parse(L"<itemData guid='hidden' guidOfProxy='b'/>");
    user.source->UpdateListeners(L"Selection");
    user.Run();
    user.Key(VK_DELETE);
    EXPECT_EQ(user.TakeLog(), L"event() ");
}

// With the update type "OnLostFocus", the selection waits to be written. Meanwhile, the program removes the
// row and selects another one.
TEST(ContractRows, LeavingTheListSelectsNoRemovedRow) {
    for (const Element& list : rowLists) {
        ElementUser user(list, {.place = panel, .update = L"OnLostFocus"});
        user.TabInto();
        // Selects b, which is not written yet because the focus is still in the list.
        for (const int key : {VK_HOME, VK_DOWN}) user.Key(key);
        user.source->SetRows(L"acd");
        user.source->selection = Parse(L"<itemData guid='c'/>");
        user.source->UpdateListeners(L"Selection");
        user.Run();
        // Now the waiting selection would be written. As b is gone and the source has chosen c in
        // the meantime, c must remain.
        user.ClickNextField();
        EXPECT_EQ(Describe(user.source->selection), L"c") << list.type;
    }
}

TEST(ContractRows, AGridShowsThatNoCellIsSelected) {
    for (const Element& grid : cellGrids) {
        ElementUser user(grid, {.place = panel});
        // The focus moves to the next field before each picture, so that a focus mark in the grid
        // cannot make the pictures differ. Both pictures are taken in this same way.
        const auto clear = [&] {
            user.source->ClearSelection();
            user.ClickNextField();
            return user.TakePicture();
        };
        const std::vector<SkColor> empty = clear();
        ClickSecondRow(user);
        EXPECT_TRUE(LooksAlike(clear(), empty)) << grid.type;
    }
}

TEST(ContractRows, DraggingTheHeaderOfAGroupDragsNoRow) {
    constexpr CPoint header(30, 10), row(30, 40);
    for (const wchar_t* const type : {L"listBox", L"listBoxEx"}) {
        ElementUser user({type, L"items='{Rows}' minHeight='90' onBeginDrag='{OnEvent}'"}, {.place = panel});
        user.source->rows = Parse(
            L"<items><itemData text='Trees'><container><itemData text='Ash'/><itemData text='Elm'/>"
            L"</container></itemData></items>");
        user.source->UpdateListeners(L"Rows");
        user.Run();
        // The row comes first and must report a drag. This shows that the movement is long enough
        // to start one, so the silence over the header has to do with the header itself.
        for (const CPoint place : {row, header}) {
            user.display.MovePointer(user.At(place));
            user.display.PressButton();
            user.display.MovePointer(user.At(place + CSize(30, 0)));
            user.display.ReleaseButton();
            user.Run();
            EXPECT_EQ(user.TakeLog(), place == row ? L"event() " : L"") << type;
        }
    }
}

TEST(ContractRows, ColumnsKeepTheWidthThatTheyWereDraggedTo) {
    for (const wchar_t* const type : {L"listBox", L"listBoxEx"}) {
        const Element list{type,
                           L"items='{Rows}' headerItems='{Columns}' viewMode='report' minHeight='90' "
                           L"onBeginDrag='{OnEvent}'"};
        std::vector<SkColor> pictures[2];
        // The pointer takes the same path in both runs, and the button is pressed in the second
        // one alone. Any difference between the pictures therefore comes from dragging.
        for (const bool drags : {false, true}) {
            ElementUser user(list, {.place = panel});
            user.source->columns = Parse(
                L"<header><itemData text='Name' xpath='@text' length='90'/>"
                L"<itemData text='Picture' xpath='@image' length='50'/></header>");
            user.source->UpdateListeners(L"Columns");
            user.Run();
            // The first column is 90 wide, so this point lies at its right edge. Dragging from 91
            // to 121 widens it by 30.
            user.display.MovePointer(user.At({91, 10}));
            if (drags) user.display.PressButton();
            user.display.MovePointer(user.At({121, 10}));
            if (drags) user.display.ReleaseButton();
            user.ClickNextField();
            EXPECT_EQ(user.TakeLog(), L"") << type << ": dragging a column drags no row";
            // New rows arrive after the drag. If they reset the columns to the widths given by the
            // source, both pictures would look alike and the check at the end would fail.
            user.source->rows = Parse(L"<items><itemData guid='a' text='Ash' image='a'/></items>");
            user.source->UpdateListeners(L"Rows");
            user.Run();
            pictures[drags] = user.TakePicture();
        }
        EXPECT_FALSE(LooksAlike(pictures[0], pictures[1])) << type;
    }
}
