// Fields that open in a row to edit it

#include <span>

#include "controls/tests/contract_elements.h"
#include "platform/utils/typing.h"

// The order matters, because some tests take only the first two or three entries. Others choose by
// text: `editors=` finds the four entries of `listBox` and `listBoxEx`, but not
// `variableItemListBox`, which has `editor=`, nor `treeControl`.
const Element editableLists[] = {
    {L"listBox", L"items='{Rows}' minHeight='90' editors='{Editor}'"},
    {L"listBoxEx",
     L"items='{Rows}' headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}'"},
    {L"variableItemListBox", L"items='{Rows}' minHeight='90' editor='{Editor}'"},
    {L"treeControl", L"items='{Rows}' editable='1' renameItem='{Text}'"},
    {L"listBox.source", ROWS_OF_SOURCE L"minHeight='90' editors='{Editor}'"},
    {L"listBoxEx.source",
     ROWS_OF_SOURCE L"headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}'"},
};

static int GetFieldTop() {  // of the focused field
    CRect field;
    // The result is in screen coordinates, so two results can be compared only if the window has
    // not moved in between.
    GetWindowRect(GetFocus(), &field);
    return field.top;
}

// The source moves the edited row to another position when the text is written. Tab continues with the row
// that was below it before.
TEST(ContractRows, TabEditsTheNextRowAlsoWhenTheSourceSorts) {
    for (const Element& list : editableLists) {
        // Only lists with `editors` are tested here, which leaves out `variableItemListBox` and
        // `treeControl`.
        if (std::wstring_view(list.attributes).find(L"editors=") == std::wstring_view::npos) continue;
        ElementUser user(list, {.place = panel, .more = L"currentSelection='{Selection*}'"});
        user.source->SetRows(L"abcde");
        user.Run();
        EditSecondRow(user, L"z");
        const int top = GetFieldTop();
        user.source->onReport = [&] {
            if (user.source->text != L"z") return;
            user.source->onReport = {};
            // The rows a, b, c, d, e become a, c, d, e, b. The edited row `b` goes to the end, and
            // `c`, which was below it, is now the second row. That is why the next field must open
            // at the same height as the last one. A list that counted positions would go on with
            // `d`.
            user.source->SetRows(L"acdeb");
        };
        user.Key(VK_TAB);
        EXPECT_EQ(GetFieldTop(), top) << list.type << ": not at the position of the second row";
        user.Type(L"y");
        user.Key(VK_RETURN);
        // The order of the entries is part of the test. `z` must be written while `b` is selected,
        // and `c` must be selected before `y` is written, or a text would go to the wrong row.
        EXPECT_EQ(user.TakeLog(), L"Selection=b Text=z Selection=c Text=y ") << list.type;
    }
}

// The program adds a row, selects it and opens its editor at the same time.
TEST(ContractRows, ANewRowCanBeEditedAtOnce) {
    for (const Element& list : editableLists) {
        ElementUser user(list,
                         {.place = panel, .more = L"currentSelection='{Selection}' isEditing='{Whole}'"});
        ClickSecondRow(user);
        user.source->AddFirstRow();
        // The new row is the first `itemData` in the rows, so `GetNode` finds it. This only works
        // after `AddFirstRow`.
        user.source->selection = user.source->rows.GetNode(L"itemData").Clone(true);
        user.source->whole = 1;
        // Both names are in one call, so the list hears of the new selection together with the
        // request to edit.
        user.source->UpdateListeners(L"Selection,Whole");
        user.Run();
        user.Type(L"z");
        user.Key(VK_RETURN);
        // `New` is the selected row and `z` the typed text. If the editor had opened for the
        // second row, which was selected before, the text could still be `z`, so the selection is
        // compared too.
        EXPECT_EQ(Describe(user.source->selection) + user.source->text.ToStdString(), L"Newz") << list.type;
    }
}

// Only the third row can be edited.
TEST(ContractRows, F2OpensTheEditorOfTheSelectedRow) {
    for (const Element& list : editableLists) {
        if (std::wstring_view(list.type) == L"treeControl") continue;
        for (const wchar_t* const update : {L"Immediate", L"OnCommit"}) {
            ElementUser user(list,
                             {.place = panel, .update = update, .more = L"currentSelection='{Selection*}'"});
            user.source->SetRows(L"abc");
            // The source decides about the editor when it hears of a selection. With `OnCommit`,
            // the list must therefore write the selection before it looks for an editor on F2,
            // otherwise it would use the answer for the row that was selected before.
            user.source->onReport = [&] {
                const bool hasEditor = Describe(user.source->selection) == L"c";
                user.source->editor = Parse(hasEditor ? L"<editorData editor='editor'/>" : L"<editorData/>");
                user.source->UpdateListeners(L"Editor");
            };
            ClickSecondRow(user);
            // The click selects `b`. Down goes to `c`, which has an editor, and Up goes back to
            // `b`, which has none. The second step shows that the editor data of `c` is not used
            // again.
            for (const int key : {VK_DOWN, VK_UP}) {
                user.Key(key);
                user.Key(VK_F2);
                EXPECT_EQ(GetTypedField() != nullptr, key == VK_DOWN) << list.type << " " << update;
                // The field must be closed, because otherwise it would get the next arrow key
                // instead of the list.
                if (key == VK_DOWN) user.Key(VK_ESCAPE);
            }
        }
    }
}

// The program first asks for an editor while no row is selected. This must not keep it from opening one
// later.
TEST(ContractRows, AfterEditingNoRowARowCanBeEdited) {
    for (const Element& list : editableLists) {
        ElementUser user(list,
                         {.place = panel, .more = L"currentSelection='{Selection}' isEditing='{Whole}'"});
        // Both passes use the same list, as the second one depends on the request that failed in
        // the first. `whole` is already 1 then, and setting it again must still count as a new
        // request.
        for (const bool isSelected : {false, true}) {
            if (isSelected) ClickSecondRow(user), user.Run(1000);
            user.source->whole = 1;
            user.source->UpdateListeners(L"Whole");
            user.Run();
            EXPECT_EQ(GetTypedField() != nullptr, isSelected) << list.type;
        }
    }
}

// Tested with the pointer over another row and over the field.
TEST(ContractRows, TheWheelMovesAFieldWithItsRow) {
    for (const Element& list : editableLists)
        for (const bool isOnField : {false, true}) {
            ElementUser user(list, {.place = panel});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            ClickSecondRow(user);
            // Eight steps down from the second row lead to the tenth, `j`. The list has to scroll
            // to show it, and there are enough rows below it for the wheel to scroll further.
            for (int i = 0; i < 8; ++i) user.Key(VK_DOWN);
            user.Run(1000);
            user.Key(VK_F2);
            const int top = GetFieldTop();
            // `top` is a screen coordinate and `At` returns one too, so they can be combined. The
            // point lies 5 pixels below the upper edge of the field.
            user.display.MovePointer(isOnField ? CPoint(user.At({40, 0}).x, top + 5) : user.At({40, 30}));
            user.display.TurnWheel(-1);
            user.Run();
            // The wheel scrolls towards the end of the list, so the row moves up and its field
            // must follow. The limit of 5 pixels rules out small shifts that are no scrolling.
            EXPECT_LT(GetFieldTop(), top - 5) << list.type << isOnField;

            const int before = GetFieldTop();
            // The window is moved down from 100 to 140, so the field must be 40 pixels lower.
            // `SWP_NOSIZE` makes the two zeros for width and height have no effect.
            SetWindowPos(GetAncestor(user.document, GA_ROOT), nullptr, 100, 140, 0, 0,
                         SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
            user.Run();
            EXPECT_EQ(GetFieldTop(), before + 40) << list.type << isOnField;
        }
}

// A click on the selected row opens its field only after a delay, and other input cancels this: a second
// press may be a double click or start a drag, and a key is meant for the list.
TEST(ContractRows, AClickOpensNoFieldIfOtherInputFollows) {
    for (const Element& list : editableLists)
        for (const bool isKey : {false, true}) {
            ElementUser user(list, {.place = panel});
            ClickSecondRow(user);
            // Without this pause, the next click would make a double click with the first one.
            user.Run(1000);
            ClickSecondRow(user);
            // This must follow the click at once, before the delay has passed. The button is only
            // pressed and stays down during the wait, as at the start of a drag.
            isKey ? user.display.Key(VK_UP) : user.display.PressButton();
            user.Run(1000);
            EXPECT_FALSE(GetTypedField()) << list.type << isKey;
            // The button is released only after the check, so that it is not still down when the
            // next user starts.
            if (!isKey) user.display.ReleaseButton();
        }
}

TEST(ContractRows, AClickWithCtrlOnlyChangesTheSelection) {
    for (const Element& list : editableLists) {
        ElementUser user(list, {.place = panel});
        ClickSecondRow(user);
        user.Run(1000);
        user.display.PressKey(VK_CONTROL);
        ClickSecondRow(user);
        user.display.ReleaseKey(VK_CONTROL);
        // The row was already selected when it was clicked again, so a plain click would open its
        // field after a delay. The wait is longer than that delay.
        user.Run(1000);
        EXPECT_FALSE(GetTypedField()) << list.type;
    }
}

// The program disables the list while the user edits a row. This closes the editor.
TEST(ContractRows, AListThatWasDisabledGetsTheFocusBack) {
    for (const Element& list : editableLists) {
        ElementUser user(list, {.place = panel, .more = L"enable='{Whole}'"});
        EditSecondRow(user, L"Sun");
        // The list is first disabled, which closes the editor, and then enabled again. A disabled
        // window cannot have the focus, so the list can only have it back after the second step.
        for (const int isEnabled : {0, 1}) {
            user.source->whole = isEnabled;
            user.source->UpdateListeners(L"Whole");
            user.Run();
        }
        CRect focus;
        GetWindowRect(GetFocus(), &focus);
        // The focus may be in the list itself or in a window inside it. The middle of the focused
        // window lies in the list in both cases.
        EXPECT_TRUE(user.RectOf().PtInRect(focus.CenterPoint())) << list.type;
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
    }
}

TEST(ContractRows, AFieldScrolledOutOfSightDoesNotCoverTheHeader) {
    const Element lists[] = {
        {L"listBox", L"items='{Rows}' headerItems='{Columns}' minHeight='120' editors='{Editor}'"},
        {L"listBoxEx", L"items='{Rows}' headerItems='{Columns}' minHeight='120' editors='{Editor}'"},
    };
    for (const Element& list : lists)
        for (const int row : {1, 2, 3}) {
            ElementUser user(list, {.place = panel, .more = L"headersVisible='1'"});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            user.Click(user.At({40, 60}));
            user.Key(VK_HOME);
            // Home goes to the first row, so the loop selects the second, third or fourth one.
            // Each of them ends up at another height near the header after the same turn of the
            // wheel.
            for (int i = 0; i < row; ++i) user.Key(VK_DOWN);
            user.Run(1000);
            user.Key(VK_F2);
            // This ends the whole test if it fails, because the checks below take the focused
            // window for the editor and would mean nothing without one.
            ASSERT_TRUE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
            user.display.MovePointer(user.At({40, 110}));
            user.display.TurnWheel(-1);
            user.Run();
            // The editor has a top-level window of its own, which can lie over the header. The
            // focus stays in it while the list scrolls, so it can be found this way.
            const HWND field = GetAncestor(GetFocus(), GA_ROOT);
            // These heights are inside the header. The test looks at the topmost window at each of
            // them, so a field that reaches only a few pixels into the header is noticed too.
            for (int y = 3; y < 20; ++y)
                EXPECT_NE(GetAncestor(WindowFromPoint(user.At({40, y})), GA_ROOT), field)
                    << list.type << " " << row << " at " << y;
            user.display.TurnWheel(-1);
            user.Run();
            CRect remaining;  // the window of an editor that is scrolled out of sight keeps one pixel
            GetWindowRect(field, &remaining);
            EXPECT_EQ(remaining.Size(), CSize(1, 1)) << list.type << " " << row;
        }
}

// The source collapses the group of the selected row before or while the row is renamed.
TEST(ContractRows, AnEditedRowIsShownAlsoInACollapsedGroup) {
    // These are `listBox` and `listBoxEx`, the first two entries of the table.
    for (const Element& list : std::span(editableLists).first(2))
        for (const bool isEditing : {false, true}) {
            ElementUser user(list, {.place = panel, .more = L"currentSelection='{Selection}'"});
            ClickSecondRow(user);
            if (isEditing) user.Key(VK_F2);
            // The new rows contain `b` again, the row that was selected by the click, but now
            // inside a collapsed group. The list must recognize it by its `guid`, as it has
            // another parent and another position.
            user.source->rows = Parse(
                L"<items><itemData guid='g' text='Trees' collapsed='1'><container><itemData guid='b' "
                L"text='Birch'/></container></itemData></items>");
            user.source->UpdateListeners(L"Rows");
            user.Run();
            if (!isEditing) user.Key(VK_F2);
            CRect field;
            GetWindowRect(GetTypedField(), &field);
            // A field whose row is out of sight shrinks to one pixel, so a height of more than 10
            // shows that the group was opened for it.
            EXPECT_GT(field.Height(), 10) << list.type << isEditing;
        }
}

TEST(ContractRows, TypingScrollsBackToTheEditedRow) {
    // One step moves the row just out of view or to its edge, and 20 steps take it far away. The
    // way back must be right in both cases.
    for (const Element& list : editableLists)
        for (const int rows : {-1, -20}) {
            ElementUser user(list, {.place = panel});
            user.source->SetRows(L"abcdefghijklmnopqrstuvwxyz");
            user.Run();
            EditSecondRow(user, L"Su");
            CRect before, after;
            GetWindowRect(GetFocus(), &before);
            user.display.MovePointer(user.At({40, 60}));
            user.display.TurnWheel(rows);
            user.Run();
            user.display.Type(L"n");
            user.Run();
            GetWindowRect(GetFocus(), &after);
            // A field that is scrolled out of sight shrinks to one pixel, so the old size shows
            // that it is fully visible again.
            EXPECT_EQ(after.Size(), before.Size()) << list.type << rows;
            EXPECT_TRUE(user.RectOf().PtInRect(after.CenterPoint())) << list.type << rows;
            // The row was the second one, about 20 pixels below the top. If the list scrolls back
            // just far enough, the row is at the top edge and its field at most about 20 pixels
            // higher than before.
            EXPECT_LT(before.top - after.top, 25) << list.type << rows << ": scrolled further than necessary";
            user.Key(VK_RETURN);
            EXPECT_EQ(user.TakeLog(), L"Text=Sun ") << list.type << rows;
        }
}

// The list is in a scrollable container that shows only a part of it. The editor must still get its full
// size.
TEST(ContractRows, AnEditorHasTheSizeThatItsDocumentGivesIt) {
    for (const Element& list : editableLists) {
        if (std::wstring_view(list.attributes).find(L"editors=") == std::wstring_view::npos) continue;
        ElementUser user(list, {.place = panel, .scrolls = true});
        // The window is only 160 high, so an editor of 120 below the second row does not fit into
        // the visible part of the list.
        SetWindowPos(GetAncestor(user.document, GA_ROOT), nullptr, 100, 100, 900, 160, SWP_NOZORDER);
        user.source->editor = Parse(
            L"<editorData editor='editor' position='below' cx='150' cy='120' hotSpotRight='1' "
            L"hotSpotBottom='1'/>");
        user.source->UpdateListeners(L"Editor");
        user.Run();
        ClickSecondRow(user);
        user.Run(1000);
        user.Key(VK_F2);
        CRect rect;
        // The rectangle is that of the editor's own top-level window and not of the focused field
        // inside it.
        GetWindowRect(GetAncestor(GetFocus(), GA_ROOT), &rect);
        EXPECT_EQ(rect.Size(), CSize(150, 120)) << list.type;
    }
}

TEST(ContractRows, TypingANameContinuesAfterAnInterruption) {
    const Element tree{L"treeControl", L"items='{Rows}' editable='1' renameItem='{Text}'"};
    for (const bool isQuestion : {false, true}) {
        ElementUser user(tree, {.place = panel});
        EditSecondRow(user, L"Su");
        if (isQuestion) {
            // The key is queued first, because `ShowDialog` does not return until the question is
            // closed.
            user.display.QueueStep([&] { user.display.Key(VK_ESCAPE); });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        } else {
            user.display.SwitchAway(), user.Run();
            user.display.SwitchBack();
        }
        user.Run();
        user.display.Type(L"n");
        user.Key(VK_RETURN);
        EXPECT_EQ(user.TakeLog(), L"Text=Sun ") << isQuestion;
    }

    ElementUser user(tree, {.place = panel});
    EditSecondRow(user, L"Sun");
    // The window must be found before the switch, because `GetActiveWindow` returns nothing once
    // the thread has no active window.
    const HWND frame = GetActiveWindow();
    user.display.SwitchAway(), user.Run();
    SendMessageW(frame, WM_CLOSE, 0, 0);
    // Closing the window from outside must write the text as Return does, and not discard it as
    // Escape would.
    EXPECT_EQ(user.TakeLog(), L"Text=Sun ") << "closed from outside";
}

// The source inserts a row above the edited one. If it also removes the edited row, the text is discarded.
TEST(ContractRows, ATypedNameStaysWithItsRow) {
    for (const Element& list : editableLists)
        for (const bool isRemoved : {false, true}) {
            ElementUser user(list, {.place = panel});
            EditSecondRow(user, L"Su");
            const int top = GetFieldTop();
            // The row is removed before the update that `AddFirstRow` causes, so the list learns
            // of both changes together.
            if (isRemoved) user.source->rows.GetNode(L"itemData[@guid='b']").Prune();
            user.source->AddFirstRow();
            user.Run();
            if (!isRemoved) {
                // The new row pushes the edited one down, and the field must go with it. A field
                // that stayed where it was would lie over row `a`.
                EXPECT_GT(GetFieldTop(), top + 5) << list.type << " stays where another row is now";
                user.display.Type(L"n");
                user.Key(VK_RETURN);
            }
            EXPECT_EQ(user.TakeLog(), isRemoved ? L"" : L"Text=Sun ") << list.type;
            EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
        }
}

// The program adds a row and selects it while another row is renamed. If the user has pressed a shortcut for
// this, the new row is renamed next.
TEST(ContractRows, ATypedNameStaysWithItsRowWhenAnotherIsSelected) {
    for (const Element& list : editableLists)
        for (const bool byShortcut : {false, true}) {
            ElementUser user(list, {.place = panel,
                                    .more = L"currentSelection='{Selection}' isEditing='{Whole}'",
                                    .shortcuts = L"^s"});
            ContractDS& source = *user.source;
            // `whole` starts at 0, so that setting it to 1 in `addRow` is a change that asks for
            // an editor.
            source.whole = 0;
            source.UpdateListeners(L"Whole");
            EditSecondRow(user, L"Su");
            const auto addRow = [&] {
                source.AddFirstRow();
                // A node with nothing but the `guid` is enough to select a row, as lists find the
                // row by it.
                source.selection = Parse(L"<itemData guid='n'/>");
                source.whole = 1;
                source.UpdateListeners(L"Selection,Whole");
            };
            user.TakeLog();
            std::wstring names;
            source.onReport = [&] {
                const std::wstring report = user.TakeLog();
                if (report.starts_with(L"shortcut")) addRow();
                // The selection is recorded at the moment when a text is written, because the
                // program would use it to decide which row gets the name. At the end of the test
                // it would be too late to see this.
                if (report.starts_with(L"Text="))
                    names += source.selection.Attribute(L"@guid").GetString().ToStdString() + report;
            };
            byShortcut ? user.Key('S', {VK_CONTROL}) : addRow();
            user.Run();
            user.display.Type(L"n");
            user.Key(VK_RETURN);
            // With the shortcut, `Su` is written for `b` before the new row is added, and the `n`
            // typed later goes to row `n`. Without it, the request to edit the new row does not
            // interrupt the user, so `n` completes `Sun` for `b`.
            EXPECT_EQ(names, byShortcut ? L"bText=Su nText=n " : L"bText=Sun ") << list.type;
        }
}

TEST(ContractRows, F2EditsTheFirstOfSeveralSelectedRows) {
    for (const Element& list : editableLists) {
        // This also takes `listBoxEx` and the two entries with a source, whose types begin the
        // same way.
        if (!std::wstring_view(list.type).starts_with(L"listBox")) continue;
        ElementUser user(list,
                         {.place = panel, .more = L"multipleSelect='1' currentSelection='{Selection*}'"});
        user.source->SetRows(L"abcd");
        user.TabInto();
        user.Key(VK_HOME);
        user.Key(VK_F2);
        const int top = GetFieldTop();
        user.Key(VK_ESCAPE);
        // Shift extends the selection from `a` to `a` and `b`, and `b` is now the row that was
        // reached last. F2 must still open the field at the height that was measured for `a`.
        user.Key(VK_DOWN, {VK_SHIFT});
        user.Key(VK_F2);
        EXPECT_EQ(GetFieldTop(), top) << list.type;
        EXPECT_EQ(Describe(user.source->selection), L"ab") << list.type;
    }
}

// Two rows are selected, and the source hides the first one, but leaves it selected.
TEST(ContractRows, AHiddenRowGetsNoTypedName) {
    for (const Element& list : editableLists) {
        if (list.type == std::wstring_view(L"treeControl")) continue;
        ElementUser user(list,
                         {.place = panel, .more = L"multipleSelect='1' currentSelection='{Selection*}'"});
        user.source->SetRows(L"abcd");
        user.Run();
        ClickSecondRow(user);
        user.Key(VK_DOWN, {VK_SHIFT});
        // `b` and `c` are selected, and now `b` is missing from the rows. The selection in the
        // source is not touched here, so it still names `b`.
        user.source->SetRows(L"acd");
        user.Run();
        user.Key(VK_F2);
        // Only `c` may be left when F2 opens its field. If `b` remained selected, the program
        // would give the typed name to a row that the user cannot see.
        EXPECT_EQ(Describe(user.source->selection), L"c") << list.type;
    }
}

// The program removes the row that is being renamed, and selects another one.
TEST(ContractRows, ARemovedRowIsNotSelectedAgain) {
    for (const Element& list : editableLists) {
        ElementUser user(list, {.place = panel, .more = L"currentSelection='{Selection*}'"});
        EditSecondRow(user, L"Su");
        user.source->selection = Parse(L"<itemData guid='c'/>");
        // The selection is sent before the rows change, so the list hears of `c` while the editor
        // of `b` is still open. When the row disappears afterwards, closing its editor must not
        // write `b` as the selection again.
        user.source->UpdateListeners(L"Selection");
        user.source->SetRows(L"acd");
        user.Run();
        EXPECT_EQ(user.source->selection.Attribute(L"@guid").GetString(), L"c") << list.type;
    }
}

TEST(ContractRows, AClickIntoAFieldEndsTheEditorAndFocusesTheField) {
    for (const Element& list : editableLists)
        for (const wchar_t* const place : {panel, dialog})
            for (const bool isInDocument : {false, true}) {
                ElementUser user(list, {.place = place});
                CRect document, focus;
                GetWindowRect(user.document, &document);
                const CPoint field =
                    isInDocument ? document.TopLeft() + CSize(8, 8) : user.At({8, 8}, L"after");
                EditSecondRow(user, L"Sun");
                user.Click(field);
                GetWindowRect(GetFocus(), &focus);
                // It is not enough that the editor has closed. The list gets the focus back when
                // an editor closes, and this must not take it away from the field that was
                // clicked.
                EXPECT_TRUE(focus.PtInRect(field)) << list.type << " " << place << isInDocument;
            }
}

// The program clears the selection while a row is renamed, and does so again when the list selects the row.
TEST(ContractRows, ASourceCanRefuseToSelectTheEditedRow) {
    for (const Element& list : editableLists)
        for (const wchar_t* const update : updateTypes) {
            ElementUser user(list,
                             {.place = panel, .update = update, .more = L"currentSelection='{Selection*}'"});
            EditSecondRow(user, L"Su");
            ContractDS& source = *user.source;
            // Each report, including the one with which the list selects its row again, is
            // answered by clearing the selection. The two sides must come to rest with nothing
            // selected and not keep overruling each other.
            source.onReport = [&source] { source.ClearSelection(); };
            source.ClearSelection();
            user.Run();
            EXPECT_EQ(Describe(source.selection), L"") << list.type << " " << update;
        }
}

TEST(ContractRows, ReturnWritesTheTextAndClosesTheEditor) {
    // The first three entries are `listBox`, `listBoxEx` and `variableItemListBox`. `treeControl`
    // is left out, as it has no editor that the source could choose.
    for (const Element& list : std::span(editableLists).first(3)) {
        ElementUser user(list, {.place = panel});
        user.source->editor = Parse(L"<editorData editor='editor'/>");
        user.source->UpdateListeners(L"Editor");
        EditSecondRow(user, L"Sun");
        // `name` is the field inside the editor. Without a `position`, the editor has to fit into
        // its row, which is about 20 pixels high, so borders or margins could leave too little for
        // the text.
        EXPECT_GE(user.RectOf(L"name").Height(), 18)
            << list.type << ": the editor is too low to show its text";
        user.Key(VK_RETURN);
        EXPECT_EQ(user.TakeLog(), L"Text=Sun ") << list.type;
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(L"editor", nullptr)) << list.type;
        CRect focus;
        GetWindowRect(GetFocus(), &focus);
        EXPECT_TRUE(user.RectOf().PtInRect(focus.CenterPoint())) << list.type << " does not have the focus";

        // An editor with a `position` opens below its hot spot, the part of the cell in which a click opens
        // it. This editor has no hot spot, so it covers the cell.
        user.source->editor = Parse(L"<editorData editor='editor' position='below'/>");
        user.source->UpdateListeners(L"Editor");
        EditSecondRow(user, L"Sun");
        EXPECT_TRUE(user.RectOf().PtInRect(user.RectOf(L"name").CenterPoint())) << list.type;
    }
}

TEST(ContractRows, ShortcutsRunAfterTheTextOfACellIsWritten) {
    for (const Element& list : std::span(editableLists).first(3))
        for (const wchar_t* const editor : {L"editor", L"name"}) {  // a dialog and a single item
            ElementUser user(list, {.place = panel, .shortcuts = L"^s"});
            user.source->editor = Parse(Str::Format(L"<editorData editor='%s'/>", editor).c_str());
            user.source->UpdateListeners(L"Editor");
            EditSecondRow(user, L"Sun");
            user.Key('S', {VK_CONTROL});
            // The shortcut logs the text that it finds in the source. `shortcut(Sun)` after
            // `Text=Sun` therefore shows that the typed text was there before the shortcut ran.
            EXPECT_EQ(user.TakeLog(), L"Text=Sun shortcut(Sun) ") << list.type;
        }
}

// The editor is a button. Delete must not run the program's shortcut, although the button does not use this
// key. A click on the button must not close the editor.
TEST(ContractRows, TheEditorOfACellKeepsKeysAndStaysOpenAfterAClick) {
    for (const Element& list : std::span(editableLists).first(3)) {
        ElementUser user(list, {.place = panel, .shortcuts = L"VK_DELETE"});
        user.source->editor = Parse(L"<editorData editor='shortcut'/>");
        user.source->UpdateListeners(L"Editor");
        // The text is empty because a button takes none. The call is only used to open the editor.
        EditSecondRow(user, L"");
        user.Key(VK_DELETE);
        EXPECT_EQ(user.TakeLog(), L"") << list.type;
        user.Click(user.RectOf(L"shortcut").CenterPoint());
        EXPECT_NE(user.TakeLog(), L"") << list.type;
        // An editor that is a single item is opened in a frame with its name and `_dialog`, so
        // this is not the `editor` frame of the other tests.
        EXPECT_TRUE(user.uiMgr.IsFrameOpen(L"shortcut_dialog", nullptr)) << list.type;
    }
}

// Tab writes the text, and the program shows a question at that moment. The next cell is edited only after
// the answer.
TEST(ContractRows, AQuestionAboutACellIsAnsweredBeforeTheNextOneIsEdited) {
    const Element lists[] = {
        {L"listBox", L"items='{Rows}' minHeight='90' editors='{Editor}' currentSelection='{Row}'"},
        {L"listBoxEx",
         L"items='{Rows}' headerItems='{Columns}' headersVisible='0' minHeight='90' editors='{Editor}' "
         L"currentSelection='{Row}'"},
        {L"contentListBox",
         L"navigableItemMode='composite' items='{Rows}' virtualSize='{RowCount}' "
         L"virtualIndexToItem='{RowDelegate}' minHeight='90' iconSize='24' editors='{Editor}' "
         L"itemToEdit='{Whole}'"},
    };
    for (const Element& list : lists) {
        ElementUser user(list, {.place = panel});
        EditSecondRow(user, L"Sun");
        // contentListBox does not open its editor on F2, but when the program sets `itemToEdit`, which is
        // bound to `whole` here.
        if (!user.uiMgr.IsFrameOpen(L"editor", nullptr)) {
            user.source->whole = 1;
            user.source->UpdateListeners(L"Whole");
            user.Run();
            user.Type(L"Sun");
        }
        // The result is stored outside the handler, since it can only be found while the question
        // is open, and the question is closed again before `Key` returns.
        bool hasKeys = false;
        user.source->onReport = [&] {
            user.source->onReport = {};
            // This step is queued before the question is shown, as `ShowDialog` returns only after
            // the answer. It looks for the question first and then closes it with Escape.
            user.display.QueueStep([&] {
                WDialog* const question = user.uiMgr.GetDialog(L"question", user.manager.GetDataContext());
                // If the editor of the next cell had opened already, it would be the active window
                // and get the keys that are meant for the question.
                hasKeys = question && question->GetVisual()->GetWindow() == CWnd::GetActiveWindow();
                user.display.Key(VK_ESCAPE);
            });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        };
        user.Key(VK_TAB);
        EXPECT_TRUE(hasKeys) << list.type;
        EXPECT_TRUE(user.uiMgr.IsFrameOpen(L"editor", nullptr))
            << list.type << " does not edit the next cell";
        if (std::wstring_view(list.attributes).find(L"currentSelection") == std::wstring_view::npos) continue;
        // `row` may be the `itemData` itself or a node around it, and this path finds the row in
        // both cases. `b` was edited first, so Tab must have led to `c`.
        EXPECT_EQ(user.source->row.GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString(),
                  L"c")
            << list.type << " edits the wrong row";
    }
}
