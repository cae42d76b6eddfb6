// Fields with a drop-down

#include "controls/tests/contract_elements.h"

// Drives each element that has a drop-down with simulated keys and mouse, and checks how its list
// opens, closes, selects a row and reacts when the source, window or availability changes. A test
// builds an ElementUser, acts through it, and then judges the number of windows, the focus, the
// picture or the log. TakeLog returns what was logged since the previous call, so the places where
// it is called decide which step a write or event is charged to. The parameterised tests return
// early for elements whose traits or type do not fit. Tests that compare pictures or logs first
// make a plain run, stored at index 0, and then the run with the disturbance, at index 1.
TEST_P(Contract, KeysAndClicksOpenAndCloseADropDown) {
    if (!(GetParam().traits & HasDropDown)) return;
    // The last member names the field that must have the focus afterwards: the element itself, or
    // the following field after Tab. Tab is tried in both places, the other ways only in the
    // dialog.
    const std::tuple<const wchar_t*, const char*, UserAction, const wchar_t*> closing[] = {
        {dialog, ", F4", PressKeys<VK_F4>, L"it"},
        {dialog, ", Alt+Up", [](ElementUser& user) { user.Key(VK_UP, {VK_MENU}); }, L"it"},
        {dialog, ", a press", OpenDropDown, L"it"},
        {dialog, ", Return", PressKeys<VK_RETURN>, L"it"},
        {dialog, ", Tab", PressKeys<VK_TAB>, L"after"},
        {panel, ", Tab", PressKeys<VK_TAB>, L"after"},
    };
    // The last member tells whether the values are cleared before opening. Five openers and six
    // ways of closing give 30 runs for an element, or 25 for `cellComboEx`, which skips the second
    // press.
    const std::tuple<const char*, UserAction, bool> opening[] = {
        {"Alt+Down", [](ElementUser& user) { user.Key(VK_DOWN, {VK_MENU}); }, false},
        {"F4", PressKeys<VK_F4>, false},
        {"without a value F4", PressKeys<VK_F4>, true},
        {"F4, Down", PressKeys<VK_F4, VK_DOWN>, false},
        {"a press", OpenDropDown, false},
    };
    for (const auto& [opener, open, isEmpty] : opening)
        for (const auto& [place, closer, close, next] : closing) {
            if (close == OpenDropDown && GetParam().type == std::wstring_view(L"cellComboEx"))
                continue;  // a second press does not close the drop-down of this element
            ElementUser user(GetParam(), {.place = place});
            if (isEmpty) user.ClearValues();
            user.TabInto();
            // The baseline is taken per run, after the focus has arrived, so that only windows
            // opened by the next step make a difference.
            const int closed = CountWindows();
            open(user);
            if (CountWindows() == closed) AddFault(user, opener + std::string(" opened nothing"));
            close(user);
            // The count must return to exactly the baseline. A lower count fails too, not only a
            // list that stays open.
            if (CountWindows() != closed)
                AddFault(user, opener + std::string(closer) + " left the drop-down open");
            CRect focus;
            GetWindowRect(GetFocus(), &focus);
            // The focus may be in a child window that is smaller than the element, so the test
            // asks whether its centre lies within the expected field instead of comparing windows.
            if (!user.RectOf(next).PtInRect(focus.CenterPoint()))
                AddFault(user, opener + std::string(closer) + " moved the focus elsewhere");
        }
}

TEST_P(Contract, ReturnAndEscapeCloseAnOpenListInsteadOfTheDialog) {
    if (!(GetParam().traits & HasDropDown)) return;
    for (const wchar_t* const place : {dialog, ownDialog})
        for (const int key : {VK_RETURN, VK_ESCAPE}) {
            ElementUser user(GetParam(), {place});
            const int closed = CountWindows();
            OpenDropDown(user);
            // A second press leaves the drop-down of this element open, but focuses the combo.
            if (GetParam().type == std::wstring_view(L"cellComboEx")) OpenDropDown(user);
            user.Key(key);
            // Only a higher count means an open list. A dialog that has wrongly closed is reported
            // by the next check.
            if (CountWindows() > closed) AddFault(user, "left the list open");
            if (!user.IsDialogOpen()) AddFault(user, "closed the dialog");
            // A "shortcut" entry shows that the key also reached a button of the dialog, although
            // it should have been used up by closing the list.
            if (user.TakeLog().find(L"shortcut") != std::wstring::npos) AddFault(user, "pressed a button");
        }
}

// The row that was marked by keys is selected when Tab, F4 or Alt+Up closes the list. In some combos, a click
// elsewhere selects it, too.
TEST_P(Contract, ASelectionInAComboIsWrittenOnce) {
    if (!(GetParam().traits & HasDropDown)) return;
    constexpr std::wstring_view natives[] = {L"comboBox", L"comboBox.editable", L"cellCombo"};
    // Typing is tested only where the text field has no spin control beside the drop-down. Both
    // bits are masked, so an element with both traits gives a value other than HasTextField and is
    // left out.
    const bool types = (GetParam().traits & (HasTextField | HasSpinBesideDropDown)) == HasTextField,
               isNative = std::ranges::count(natives, GetParam().type);
    // Opens the list and moves down twice without confirming. This must stay constexpr: the
    // lambdas below capture nothing, so that they convert to UserAction, and can use only a
    // constant from this scope.
    constexpr UserAction mark = PressKeys<VK_F4, VK_DOWN, VK_DOWN>;
    // Each way includes its own opening or typing, and starts with the focus in the element.
    // Entries without a third member apply to all elements with a drop-down.
    const struct {
        const char* name;
        UserAction take;
        bool applies = true;
    } ways[] = {
        {"Tab", [](ElementUser& user) { mark(user), user.Key(VK_TAB); }},
        {"F4", [](ElementUser& user) { mark(user), user.Key(VK_F4); }},
        {"Alt+Up", [](ElementUser& user) { mark(user), user.Key(VK_UP, {VK_MENU}); }},
        {"a click",
         [](ElementUser& user) {
             mark(user), user.Click(user.At({8, 8}, L"before"));
         },
         isNative},
        {"typed", [](ElementUser& user) { user.Type(L"b"), user.Key(VK_RETURN); }, types},
        {"typed while the list is open",
         [](ElementUser& user) { user.Key(VK_F4), user.Type(L"b"), user.Key(VK_RETURN); }, types},
    };
    for (const auto& way : ways)
        for (const wchar_t* const place : {dialog, panel, bar})
            for (const wchar_t* const more : {L"", L"showAmbiguous='1'"}) {
                if (!way.applies) continue;
                ElementUser user(GetParam(), {.place = place, .update = L"OnLostFocus", .more = more});
                user.TabInto();
                way.take(user);
                // With OnLostFocus the value may be written only when the user leaves. The log is
                // therefore taken before and after leaving, and the two parts are joined with a
                // bar.
                const std::wstring taken = user.TakeLog();
                user.ClickNextField();
                const std::wstring log = taken + L"| " + user.TakeLog();
                // Events are counted only before leaving, where there may be none or one. Writes
                // are counted in both parts and must add up to exactly one: one event, then a
                // write after the bar passes, but a write on each side of the bar fails.
                if (LogEntries(taken).events.size() > 1 || LogEntries(log).writes.size() != 1)
                    AddFault(user, way.name + std::string(*more ? ", several objects: " : ": ") +
                                       TmsPlatform::ToUtf8(log));
            }
}

TEST_P(Contract, ReturnSelectsTheHoveredRow) {
    if (!SelectsHoveredRow(GetParam())) return;
    for (const wchar_t* const more : {L"", L"showAmbiguous='1'"})
        for (const bool byMouse : {true, false}) {
            ElementUser user(GetParam(), {.more = more});
            user.TabInto();
            // The row under the pointer must count no matter whether the list was opened by a
            // press or by a key.
            byMouse ? OpenDropDown(user) : user.Key(VK_F4);
            PointAtRow(user);
            user.Key(VK_RETURN);
            const std::wstring log = user.TakeLog();
            if (LogEntries(log).writes.size() != 1) AddFault(user, "wrote " + TmsPlatform::ToUtf8(log));
        }
}

// A letter that is typed after a pause starts a new search.
TEST_P(Contract, LettersSelectARowOfACombo) {
    const std::wstring_view type = GetParam().type;
    if (!type.starts_with(L"comboBox") || type == L"comboBox.editable") return;
    ElementUser user(GetParam(), {});
    user.TabInto();
    // Return confirms the first letter before the second is typed. If the search continued, the
    // combo would look for "ac" and not for a row with "c".
    for (const int letter : {'A', 'C'}) {
        user.Key(letter);
        user.Key(VK_RETURN);
        user.Run(1100);  // otherwise the next letter would continue the word
    }
    user.ClickNextField();
    const std::wstring log = user.TakeLog();
    // The combos have different lists, so either word beginning with C is accepted. The entry for
    // the first letter is also in this log and is not checked.
    if (log.find(L"=Cedar") == log.npos && log.find(L"=cherry") == log.npos)
        AddFault(user, TmsPlatform::ToUtf8(log));
}

// The source adds a row before the selected one is written.
TEST(ContractCombos, ASelectedRowStaysVisibleUntilItIsWritten) {
    const Element combo{L"comboBox", L"items='{Words}' currentItem='{Word*}'"};
    // With OnCommit the row chosen by the letter stays unwritten, because the test never presses
    // Return. The update must not make the combo fall back to the value in the source.
    ElementUser user(combo, {.update = L"OnCommit"});
    user.TabInto();
    user.Key('A');
    const std::vector<SkColor> before = user.TakePicture();
    user.source->words.AddItem(L"new");
    user.source->UpdateListeners(L"Words"), user.Run();
    EXPECT_TRUE(LooksAlike(before, user.TakePicture()));
}

// A click in another field closes the list and takes the focus from the combo.
TEST_P(Contract, TypedTextIsCommittedOnceIfTheListIsOpen) {
    if (!(GetParam().traits & HasTextField) || !std::wstring_view(GetParam().type).starts_with(L"combo"))
        return;
    for (const wchar_t* const place : {dialog, panel}) {
        ElementUser user(GetParam(), {place});
        user.source->SetRows(L"ab");
        user.TabInto();
        // This text is still uncommitted when F4 opens the list. Closing the list and losing the
        // focus could then each commit it.
        user.Key('X');
        user.Key(VK_F4);
        user.Click(user.At({8, 8}, L"before"));
        const std::wstring log = user.TakeLog();
        // No event at all is accepted here; only a second one is a fault.
        if (LogEntries(log).events.size() > 1) AddFault(user, TmsPlatform::ToUtf8(log));
    }
}

// The source inserts a row at the top while the list is open.
TEST_P(Contract, ANewRowKeepsTheSelection) {
    if (GetParam().type != std::wstring_view(L"comboBox") &&
        GetParam().type != std::wstring_view(L"cellCombo"))
        return;
    // No row is marked after opening, so none of these keys may write a value, not even Return.
    for (const int key : {VK_ESCAPE, VK_RETURN, VK_F4}) {
        ElementUser user(GetParam(), {});
        user.TabInto();
        const std::vector<SkColor> before = user.TakePicture();
        user.Key(VK_F4);
        // The two combo types take their rows from different lists, so both are extended. AddItem
        // appends, which is why a new list is started with the added row and the old rows are
        // copied behind it.
        for (WCmnUI_List* const list : {&user.source->words, &user.source->cells}) {
            WCmnUI_List longer;
            longer.AddItem(L"new");
            for (const WCmnUI_ListItem& item : *list) longer.AddItem(item);
            *list = longer;
        }
        user.source->UpdateListeners(L"Words,Cells"), user.Run();
        user.Key(key);
        if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
            AddFault(user, "wrote " + TmsPlatform::ToUtf8(log));
        // A combo that remembers the index of its row would fail here: after the insertion, index
        // 1 holds the row that was at index 0.
        if (!LooksAlike(before, user.TakePicture())) AddFault(user, "shows another value");
    }
}

// The source changes while the list is open, and a second press closes the list without a choice.
TEST_P(Contract, AClosedListKeepsTheNewValue) {
    if (!(GetParam().traits & HasDropDown)) return;
    std::vector<SkColor> pictures[2];
    // The run without opening supplies the expected picture of the reloaded value.
    for (const bool opens : {false, true}) {
        ElementUser user(GetParam(), {.place = panel});
        if (opens) OpenDropDown(user);
        user.source->Reload(true), user.Run();
        if (opens) OpenDropDown(user);
        // Takes the focus away in both runs, so that a focus mark cannot make the pictures differ.
        user.Click(user.At({8, 8}, L"before"));
        pictures[opens] = user.TakePicture();
    }
    if (!LooksAlike(pictures[0], pictures[1])) AddFault(Options{panel}, "shows the former value");
}

// Reads the window text of the focused control. GetWindowTextW copies at most 99 characters plus
// the terminating null and returns the length without it, so resizing cuts off the unused rest.
// Without a focused window or text, the length is 0 and the result is empty.
static std::wstring GetFocusedText() {
    std::wstring text(100, 0);
    text.resize(static_cast<size_t>(GetWindowTextW(GetFocus(), text.data(), 100)));
    return text;
}

// After the user has selected a row by a click or an arrow key, the whole text of the field is selected.
TEST_P(Contract, ALetterReplacesTheSelectedText) {
    if ((GetParam().traits & (HasTextField | HasDropDown | HasSpinBesideDropDown)) !=
        (HasTextField | HasDropDown))
        return;
    ElementUser user(GetParam(), {});
    // With an empty field at the start, any text found after the click must come from the selected
    // row.
    user.ClearValues();
    OpenAndClick(user);
    if (GetFocusedText().empty()) AddFault(user, "no row was selected");
    // The key is pressed without Shift and types a small letter. Only "x" proves that the row's
    // text was replaced; a caret at the end of "Birch" would give "Birchx".
    user.Key('X');
    if (const std::wstring text = GetFocusedText(); text != L"x") AddFault(user, TmsPlatform::ToUtf8(text));
    user.TabInto();
    // The casts give both codes the same type, which the braced list needs. Down selects a row,
    // and the letter must then replace its text as it did after the click.
    for (const int key : {int(VK_DOWN), int('Y')}) user.Key(key);
    if (const std::wstring text = GetFocusedText(); text != L"y")
        AddFault(user, "after Down: " + TmsPlatform::ToUtf8(text));
}

TEST_P(Contract, ACompletedWordIsUndoneAsAWhole) {
    if (!(GetParam().traits & HasTextField) ||
        !std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'"))
        return;
    ElementUser user(GetParam(), {});
    user.TabInto();
    std::wstring texts;
    // "B" is completed to "Birch", and "I" continues the word with the same completion. A single
    // Ctrl+Z must then bring back "Ash", the text before typing, and not stop at a state between
    // the two letters.
    for (const int key : {'B', 'I'}) user.Key(key), texts += GetFocusedText() + L" ";
    user.Key('Z', {VK_CONTROL});
    texts += GetFocusedText();
    if (texts != L"Birch Birch Ash") AddFault(user, TmsPlatform::ToUtf8(texts));
}

TEST_P(Contract, DraggingFromTheArrowSelectsARow) {
    // Applies only to elements in which the mouse selects by opening the list and clicking a row,
    // as the comparison run does.
    if (GetParam().mouse != OpenAndClick) return;
    for (const wchar_t* const place : {panel, dialog, bar}) {
        std::wstring logs[2];
        for (const bool drags : {false, true}) {
            ElementUser user(GetParam(), {.place = place});
            const CRect rect = user.RectOf();
            if (drags) {
                user.display.MovePointer(user.At({-10, 10}));
                user.display.PressButton();
                // Lets the program handle the press, so that the list is open before the pointer
                // moves on.
                user.Run();
                // The target is 30 pixels below the field, over the open list. It must be the row
                // that Choose clicks, because the whole logs are compared.
                user.display.MovePointer({rect.left + 20, rect.bottom + 30});
                user.Run();
                user.display.ReleaseButton();
                user.Run();
            } else {
                user.Choose(true);
            }
            logs[drags] = user.TakeLog();
        }
        if (logs[0] != logs[1])
            AddFault(Options{place}, TmsPlatform::ToUtf8(logs[1] + L"in place of " + logs[0]));
    }
}

// A field moves when its window is moved or the layout changes. The open list must not stay behind.
TEST(ContractCombos, AListClosesWhenItsFieldMoves) {
    for (const Element& element : elements) {
        const std::wstring_view type = element.type;
        if (type != L"comboBox" && type != L"cellCombo" && type != L"dateTime" && type != L"dateTimeEx")
            continue;
        ElementUser user(element, {.place = panel});
        user.TabInto();
        const int closed = CountWindows();
        OpenDropDown(user);
        EXPECT_GT(CountWindows(), closed) << element.type;
        // The top-level window is found through the focus, so the focus must still be in the
        // field's window while the list is open. SWP_NOSIZE makes the call ignore the two zeros
        // for the size.
        SetWindowPos(GetAncestor(GetFocus(), GA_ROOT), nullptr, 300, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        user.Run();
        EXPECT_EQ(CountWindows(), closed) << element.type;
    }
}

// The list closes when its field is disabled or hidden.
TEST_P(Contract, AListClosesWithItsCombo) {
    if (!(GetParam().traits & HasDropDown)) return;
    for (const wchar_t* const more : {L"enable='{Available}'", L"visible='{Available}'"}) {
        std::vector<SkColor> pictures[2];
        for (const bool opens : {false, true}) {
            ElementUser user(GetParam(), {panel, L"Immediate", more});
            // The element is bound to a value that starts as unavailable, so it must be enabled or
            // shown before its list can open.
            user.SetAvailable(1);
            const int closed = CountWindows();
            if (opens) OpenDropDown(user);
            user.SetAvailable(0);
            if (CountWindows() != closed) AddFault(user, TmsPlatform::ToUtf8(more) + " left the list open");
            user.SetAvailable(1);
            // Moves the focus away in both runs, so that the pictures differ only if opening the
            // list has left a trace.
            user.ClickNextField();
            pictures[opens] = user.TakePicture();
        }
        if (!LooksAlike(pictures[0], pictures[1]))
            AddFault(Options{panel}, TmsPlatform::ToUtf8(more) + " looks different");
    }
}

// The combo writes the marked cell to `currentPreview` even before the user selects it. Selecting it must
// still fire `onApply`.
TEST(ContractCombos, APreviewedCellCanBeSelected) {
    // Preview and selection are bound to the same value. When the user confirms the cell, the
    // value is already there, and a combo that fires only on a change would stay silent.
    const Element combo{L"cellCombo",
                        L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' "
                        L"currentPreview='{Cell}' onApply='{OnEvent}'"};
    for (const int key : {VK_RETURN, VK_TAB, VK_F4}) {
        ElementUser user(combo, {panel});
        user.TabInto();
        PressKeys<VK_F4, VK_RIGHT>(user);
        user.Run(100);
        // Taking the log here also removes the entries of the preview, so the next check counts
        // only what the key causes.
        EXPECT_EQ(LogEntries(user.TakeLog()).writes.size(), 1u) << "the preview";
        user.Key(key);
        EXPECT_EQ(LogEntries(user.TakeLog()).events.size(), 1u) << key;
    }
}

TEST(ContractCombos, ClosingTheProgramSelectsTheMarkedRow) {
    for (const std::wstring_view type : {L"comboBox", L"cellCombo"}) {
        // The result of the search is used without a check, so both types must be present in
        // `elements`.
        ElementUser user(*std::ranges::find(elements, type, &Element::type), {panel});
        user.Choose(false);
        user.display.MovePointer(user.GetCloseButton());
        // The button is not released. The marked row must already be written when the press on the
        // close button takes effect.
        user.display.PressButton();
        user.Run();
        EXPECT_EQ(LogEntries(user.TakeLog()).writes.size(), 1u) << TmsPlatform::ToUtf8(type);
    }
}

TEST(ContractCombos, TabSkipsTheButtonBelowTheCells) {
    const Element combo{L"cellComboEx",
                        L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' "
                        L"otherBtnText='More' onInvokeOtherBtn='{OnEvent}'"};
    ElementUser user(combo, {});
    user.TabInto();
    for (const int key : {VK_F4, VK_TAB, VK_TAB}) user.Key(key);
    // The button reports through `OnEvent`, so an empty log shows that it was not pressed and that
    // no cell was written either.
    EXPECT_EQ(user.TakeLog(), L"");
    CRect focus;
    GetWindowRect(GetFocus(), &focus);
    EXPECT_TRUE(user.RectOf(L"after").PtInRect(focus.CenterPoint()));
}
