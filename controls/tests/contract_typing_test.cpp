// These tests check when a field writes the typed text to the data source, and for which object.

#include "controls/tests/contract_elements.h"
#include "platform/windows/display-link.h"

// The field shows several objects with different values. Typing the value that the first object already has
// must change the others.
TEST_P(Contract, TextForSeveralObjectsIsWrittenEvenIfTheFirstHasIt) {
    // The masked comparison holds only if HasTextField is set and HasDateParts is not. For all
    // other elements the test returns here and passes without checking anything.
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    const std::wstring_view attributes = GetParam().attributes;
    const auto has = [&](const wchar_t* path) { return attributes.find(path) != attributes.npos; };
    // Picks the text that the first object already holds, by the binding path in the attributes.
    // The first match wins, so an element bound to {Number*} types 40, and one with none of the
    // three paths types Old.
    const wchar_t* const held = has(L"{Number*}") ? L"40"
                                : has(L"{Word*}") ? L"pear"
                                : has(L"{Row*}")  ? L"Ash"
                                                  : L"Old";
    ElementUser user(GetParam(), {panel, L"OnLostFocus", L"showAmbiguous='1' topShowAmbiguous='1'"});
    // Taken before the field gets the focus, while it shows that the objects differ. The later
    // picture is also taken without the focus, so a caret or a selection cannot cause a
    // difference.
    const std::vector<SkColor> empty = user.TakePicture();
    user.TabInto();
    user.display.Type(held);
    user.ClickNextField();
    if (LogEntries(user.TakeLog()).writes.empty()) AddFault(user, "wrote nothing");
    // The source still reports differing objects after the write, so the field must return to its
    // first look and not keep the typed value on show.
    if (!LooksAlike(user.TakePicture(), empty))
        AddFault(user, "shows one value, though the objects still differ");
}

TEST_P(Contract, TextThatIsErasedAgainIsNotWritten) {
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    // Both orders matter. In the first, the field is erased back to a text that the source no
    // longer has; in the second, the text already equals the former one when the new value
    // arrives.
    for (const bool isEarly : {true, false}) {  // the source changes before the digit is erased, or after
        ElementUser user(GetParam(), {.update = L"OnLostFocus"});
        user.TabInto();
        // End puts the caret behind the text, so the 9 is appended and one Backspace restores
        // exactly the former text. Without End, the 9 could replace a selected text. The cast
        // gives both list elements the type int, which the deduction of the list needs.
        for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
        // The comma operator puts both calls under the condition; with a semicolon between them,
        // Run would be called in both rounds.
        if (isEarly) user.source->Reload(true), user.Run();
        user.Key(VK_BACK);
        if (!isEarly) user.source->Reload(true), user.Run();
        // Tab leaves the field, which is the moment when OnLostFocus would write.
        user.Key(VK_TAB);
        if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
            AddFault(user, "overwrote the new value of the source: " + TmsPlatform::ToUtf8(log));
    }
    {
        // Here the objects differ and the field starts without a common text, so no End is needed:
        // the 7 is the whole text and Backspace leaves it empty.
        ElementUser several(GetParam(), {.more = L"showAmbiguous='1'"});
        several.TabInto();
        several.Key('7');
        // Drops whatever typing the 7 has written. Only writes that follow the erasing count as
        // faults.
        several.TakeLog();
        for (const int key : {VK_BACK, VK_TAB}) several.Key(key);
        if (const std::wstring log = several.TakeLog(); !LogEntries(log).writes.empty())
            AddFault(several, "overwrote different values with an empty text: " + TmsPlatform::ToUtf8(log));
    }
    // With Immediate, the text with the 9 can reach the source during typing. TakeLog below
    // removes that write, so the last check sees only what leaving the field adds.
    ElementUser user(GetParam(), {.update = L"Immediate"});
    user.TabInto();
    for (const int key : {VK_END, static_cast<int>('9')}) user.Key(key);
    // Fields for numbers write nothing until the user has finished typing.
    if (LogEntries(user.TakeLog()).writes.empty()) return;
    // The source changes after the field has written. Leaving the field must not send the old
    // typed text a second time.
    user.source->Reload(true), user.Run();
    user.Key(VK_TAB);
    if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
        AddFault(user, "wrote again and overwrote the new value of the source: " + TmsPlatform::ToUtf8(log));
}

// Types 7, adds a 9 and erases the 9, and presses Return after each change. The third Return must write the
// first text again, because the source now contains the text with the 9.
TEST_P(Contract, EachReturnWritesTheNewText) {
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit", L"TimeDelayed"}) {
        ElementUser user(GetParam(), {.place = panel, .update = update});
        std::wstring log;
        // The texts at the three Returns are 7, 79 and 7. A field that compares only with the text
        // it had at the start, or with its first write, would skip the third one.
        for (const int key : {int{'7'}, int{'9'}, VK_BACK}) {
            user.TabInto();
            // End is left out for the 7, which is to replace the old text. Before the 9 and before
            // Backspace it removes a selection, so that only the last character changes.
            if (key != '7') user.Key(VK_END);
            user.Key(key);
            user.Key(VK_RETURN);
            log += user.TakeLog() + L"| ";
        }
        const LogEntries entries(log);
        // The middle write is not compared; it only has to exist. Three writes with equal ends
        // mean that each Return wrote and that the last one restored the first text.
        if (entries.writes.size() != 3 || entries.writes.front() != entries.writes.back())
            AddFault(user, "did not write the first text again: " + TmsPlatform::ToUtf8(log));
    }
}

// After Escape, and after a shortcut that shows the next object, the whole text is selected if the focus
// stays in the field.
TEST_P(Contract, TheNextKeyReplacesTheText) {
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    constexpr UserAction escape = [](ElementUser& user) { user.Key('7'), user.Key(VK_ESCAPE); };
    constexpr UserAction showNext = [](ElementUser& user) {
        // The shortcut may write the 7. Reload then brings in the next object, and TakeLog drops
        // what was written so far, so that the log holds only the effect of the 8 typed later.
        user.Key('7'), user.Key('S', {VK_CONTROL});
        user.source->Reload(true), user.Run();
        user.TakeLog();
    };
    const bool isLong = GetParam().type == std::wstring_view(L"editBox.lines");
    std::wstring expected;
    // Runs one action in a fresh field, types 8, leaves the field and returns the log. If the
    // action did not leave the text selected, the 8 would be added to it and the log would differ
    // from the one without an action.
    const auto typeAfter = [&](UserAction before) {
        ElementUser user(GetParam(), {.place = page, .update = L"OnLostFocus", .shortcuts = L"^s"});
        user.TabInto();
        before(user);
        // The action has moved the focus from the field to the document, so the rule does not
        // apply. Returning expected makes the comparison in the loop succeed.
        if (GetFocus() == user.document) return expected;
        user.Key('8');
        user.ClickNextField();
        return user.TakeLog();
    };
    // This must run before the loop, because the lambda reads expected by reference and the loop
    // compares with it. Here the 8 replaces the text right after the field was entered by Tab.
    expected = typeAfter([](ElementUser&) {});
    for (const UserAction before : {escape, showNext}) {
        if (isLong && before == showNext)
            continue;  // a multi-line field keeps its caret and does not select its new text
        if (const std::wstring log = typeAfter(before); log != expected)
            AddFault(Options{page}, TmsPlatform::ToUtf8(log + L"in place of " + expected));
    }
}

// The click may select another object, so the text must be written before.
TEST_P(Contract, TextIsWrittenBeforeAClickElsewhere) {
    ForEachCombination({L"Immediate"}, [&](ElementUser& user, bool byMouse) {
        // Only a click is of interest here, so the combinations without the mouse end at once.
        if (!byMouse) return;
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        GetParam().mouse(user);
        user.ClickNextField();
        const std::wstring log = user.TakeLog();
        // Checks only the start of the log, because the click may itself write something for the
        // tested element. That must come after the text of the other field.
        if (!log.starts_with(L"Before=new ")) AddFault(user, TmsPlatform::ToUtf8(log));
    });
}

// The user types into a field, may do one more thing, and then clicks another field. The text is written
// once, unless it was discarded before: by undo, by Escape, by selecting a row, or because the field shows
// another object or none.
TEST_P(Contract, TextIsWrittenOnceToItsObject) {
    // Unlike most tests here, this one includes fields with date parts. The gestures that do not
    // suit them are switched off in the table through hasText and isText.
    if (!(GetParam().traits & HasTextField)) return;
    // What the field writes. Both: the typed text and, after undo, the former text.
    enum Expected { Typed, Nothing, Row, Both };
    // The values are equal, so comparing them cannot reveal the new object. A reload alone, or
    // disabling alone, keeps the typed text; only a reload while the field is disabled must
    // discard it, as the table expects.
    constexpr UserAction showAnother = [](ElementUser& user) {  // shows another object with the same values
        user.SetAvailable(0);
        user.source->Reload(false), user.Run();
        user.SetAvailable(1);
    };
    // In the second round ambiguous is already 1, so the value does not change, yet the typed text
    // must still be discarded.
    constexpr UserAction showSeveral = [](ElementUser& user) {
        user.SetAvailable(0);
        user.source->ambiguous = 1;
        user.source->UpdateListeners(L"Ambiguous"), user.Run();
        user.SetAvailable(1);
    };
    // The field stays disabled, so the click on the next field that follows must not write the
    // text either.
    constexpr UserAction deleteObject = [](ElementUser& user) {
        user.source->Reload(true);
        user.SetAvailable(0);
    };
    // The click lands 30 below the lower edge of the field, where the opened list shows its rows.
    constexpr UserAction chooseRow = [](ElementUser& user) {
        OpenDropDown(user);
        const CRect rect = user.RectOf();
        user.Click({rect.left + 20, rect.bottom + 30});
    };
    constexpr UserAction lookAtRows = [](ElementUser& user) {
        OpenDropDown(user), user.Click(user.At({8, 8}, L"before"));
    };
    // Leaving the field writes the 7. Undo then brings back the former text, which is written when
    // the field is left again: two writes, hence Both.
    constexpr UserAction undoLater = [](ElementUser& user) {
        user.ClickNextField();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    // Return in the field itself ends what can be undone, so Ctrl+Z changes nothing and the single
    // write remains. Compare the next action, where Return is pressed in another field and undo
    // still works.
    constexpr UserAction undoAfterReturn = [](ElementUser& user) {
        user.Key(VK_RETURN);
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr UserAction undoAfterReturnElsewhere = [](ElementUser& user) {
        user.Click(user.At({8, 8}, L"before"));
        user.Key(VK_RETURN);
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr UserAction undoAfterOtherField = [](ElementUser& user) {
        // Set before the first click, so that it already applies when the tested field writes its
        // text and when the other field writes the x.
        user.source->notifiesAll = true;
        user.Click(user.At({8, 8}, L"before"));
        const std::wstring log = user.TakeLog();
        user.Type(L"x");
        user.Key(VK_TAB);
        // Puts back the log from before the x was typed. This removes the write of the other
        // field, which would otherwise be counted with those of the tested field.
        user.source->log = log;
        user.Key('Z', {VK_CONTROL});
    };
    // Before the user presses Ctrl+Z, the field changes to another object with the same text.
    constexpr UserAction undoForAnother = [](ElementUser& user) {
        user.ClickNextField();
        user.source->Reload(false), user.Run();
        user.TabInto();
        user.Key('Z', {VK_CONTROL});
    };
    constexpr UserAction visitAnotherProgram = [](ElementUser& user) {
        user.display.SwitchAway(), user.Run(1000);
        user.display.SwitchBack(), user.Run(1000);
    };
    // The loop below compares update with delayed as a pointer and not as text, so a gesture that
    // needs the wait must use this variable in its list.
    constexpr const wchar_t *atOnce = L"Immediate", *later = L"OnLostFocus", *delayed = L"TimeDelayed";
    const bool isCombo = std::wstring_view(GetParam().type).starts_with(L"comboBox");
    const bool hasText = !(GetParam().traits & HasDateParts);
    const bool opens = GetParam().traits & (HasDropDown | HasDateParts);
    const bool isText = isCombo || std::wstring_view(GetParam().type).starts_with(L"editBox");
    // A gesture without further entries applies to every element that reaches this point and runs
    // with OnLostFocus only. The row "nothing else" must stay first, because its write becomes the
    // reference for the others.
    const struct {
        const char* name;
        UserAction then;
        Expected expected;
        bool applies = true;
        std::vector<const wchar_t*> updates = {L"OnLostFocus"};
    } gestures[] = {
        {"nothing else", [](ElementUser&) {}, Typed},
        {"the source changes", [](ElementUser& user) { user.source->Reload(false), user.Run(); }, Typed},
        {"disabled for a moment", [](ElementUser& user) { user.SetAvailable(0), user.SetAvailable(1); },
         Typed},
        {"another object", showAnother, Nothing, true, {atOnce, later, delayed}},
        {"several objects", showSeveral, Nothing, true, {atOnce, later, delayed}},
        {"no object", deleteObject, Nothing, true, {atOnce, later, delayed}},
        {"a row", chooseRow, Row, isCombo, {later, L"OnCommit"}},
        {"undone for the next object", undoForAnother, Typed, hasText},
        {"undone later", undoLater, Both, isText},
        {"undone after Return", undoAfterReturn, Typed, hasText, {later, L"OnCommit"}},
        {"undone after another field", undoAfterOtherField, Both, isText},
        {"undone after Return in another field", undoAfterReturnElsewhere, Both, isText},
        {"another program", visitAnotherProgram, Typed, true, {later, atOnce, delayed}},
        {"the drop-down opened and closed", lookAtRows, Typed, opens, {later, atOnce, delayed}},
        {"Escape after the text was written", PressKeys<VK_ESCAPE>, Typed, isText, {atOnce, delayed}},
        {"Escape", PressKeys<VK_ESCAPE>, Nothing},
        {"Escape in the list", PressKeys<VK_F4, VK_DOWN, VK_ESCAPE>, Nothing, isCombo},
        {"undone", [](ElementUser& user) { user.Key('Z', {VK_CONTROL}); }, Nothing, hasText},
        {"undone and redone",
         [](ElementUser& user) { user.Key('Z', {VK_CONTROL}), user.Key('Y', {VK_CONTROL}); }, Typed, hasText},
        {"erased, then undone",
         [](ElementUser& user) {
             // A single undo must bring back the 7, not the text from before it, so the result is
             // the same as without the gesture.
             user.Key('A', {VK_CONTROL}), user.Key(VK_DELETE), user.Key('Z', {VK_CONTROL});
         },
         Typed, hasText},
    };
    // In the second round the field starts with several differing objects, so there is no single
    // former text that undo could write back.
    for (const bool isEmpty : {false, true}) {
        // Taken from the first write of the round instead of being spelled out, because each
        // element may log the 7 in its own form. It is declared inside the outer loop, so each
        // round gets its own reference.
        std::wstring typed;
        for (const auto& [name, then, expected, applies, updates] : gestures)
            for (const wchar_t* const update : updates) {
                if (!applies) continue;
                ElementUser user(GetParam(),
                                 {panel, update, L"enable='{Available}' showAmbiguous='{Ambiguous}'"});
                user.source->ambiguous = isEmpty;
                user.source->UpdateListeners(L"Ambiguous");
                // The enable attribute is bound to Available, so the field must be switched on
                // before Tab can reach it.
                user.SetAvailable(1);
                user.TabInto();
                user.display.Type(L"7"), user.Run();
                // Waits until the delayed text has been written, so that the gesture meets a field
                // whose text is already in the source.
                if (update == delayed) user.Run(1000);
                // With Immediate or TimeDelayed the 7 was written rightly before the gesture. That
                // write is dropped, so that only one after the text was discarded counts as a
                // fault.
                if (expected == Nothing && update != later) user.TakeLog();
                then(user);
                user.ClickNextField();
                const std::vector<std::wstring> writes = LogEntries(user.TakeLog()).writes;
                if (typed.empty() && !writes.empty()) typed = writes.back();
                // Both means two writes, the 7 and then the former text, but only one if several
                // objects are shown. Row means one write that is not the typed text, so a field
                // that writes the 7 before the chosen row fails.
                const bool isRight = expected == Nothing ? writes.empty()
                                     : expected == Typed ? writes == std::vector{typed}
                                     : expected == Both  ? writes.size() == (isEmpty ? 1 : 2)
                                                         : writes.size() == 1 && writes[0] != typed;
                if (isRight) continue;
                std::wstring all;
                for (const std::wstring& each : writes) all += each + L" ";
                AddFault(user, name + (isEmpty ? ", several objects" : std::string()) + ": " +
                                   TmsPlatform::ToUtf8(all));
            }
    }
}

// The user switches to another program, answers a question of the program, or the program disables the field
// for a moment.
TEST_P(Contract, TypingContinuesAfterAnInterruption) {
    if (!(GetParam().traits & HasTextField)) return;
    constexpr std::pair<const char*, UserAction> interruptions[] = {
        {"nothing", [](ElementUser&) {}},
        {"another program",
         [](ElementUser& user) {
             user.display.SwitchAway(), user.Run();
             user.display.SwitchBack(), user.Run();
         }},
        {"a question",
         [](ElementUser& user) {
             // The Escape is queued before the dialog opens, so that it is ready to answer the
             // question while ShowDialog is still running.
             user.display.QueueStep([&] { user.display.Key(VK_ESCAPE); });
             user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
             user.Run();
         }},
        {"disabled",
         [](ElementUser& user) {
             user.SetAvailable(0);
             user.SetAvailable(1);
         }},
    };
    const bool isCompleted = std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'");
    const bool isDate = GetParam().traits & HasDateParts;
    // The text is cut where it is easily damaged. If an interruption turned "1." into "1", the 5
    // would make 15 instead of 1.5; in a list that completes the text, the r must follow the typed
    // Bi and not the completed row.
    const wchar_t* const first = isCompleted ? L"Bi" : isDate ? L"5" : L"1.";
    const wchar_t* const second = isCompleted ? L"r" : isDate ? L"20" : L"5";
    for (const wchar_t* const place : {panel, dialog}) {
        std::wstring expected;
        for (const auto& [name, interrupt] : interruptions) {
            ElementUser user(GetParam(), {place, L"OnLostFocus", L"enable='{Available}'"});
            user.SetAvailable(1);
            user.TabInto();
            user.display.Type(first);
            user.Run();
            interrupt(user);
            // Selects the day. If typing the month has selected the day already, the field ignores this key.
            if (isDate) user.Key(VK_RIGHT);
            user.display.Type(second);
            user.ClickNextField();
            const std::wstring log = user.TakeLog();
            const LogEntries entries(log);
            // Only the last write counts, because an interruption such as a switch to another
            // program may write the unfinished text first.
            const std::wstring last = entries.writes.empty() ? L"" : entries.writes.back();
            // The bindings refer to the array elements themselves, so the address identifies the
            // first entry, "nothing". It must stay first, since it sets the text that the others
            // have to match in this place.
            if (&interrupt == &interruptions[0].second) expected = last;
            if (last != expected)
                AddFault(user, std::string(name) + ": " + TmsPlatform::ToUtf8(last) + " in place of " +
                                   TmsPlatform::ToUtf8(expected));
        }
    }
}

// An input method is still composing the last character when something else happens.
TEST_P(Contract, AnUnfinishedCharacterBelongsToTheText) {
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    constexpr std::pair<const char*, UserAction> events[] = {
        {"the next field", [](ElementUser& user) { user.ClickNextField(); }},
        {"OK",
         [](ElementUser& user) {
             user.Click(user.At({8, 8}, L"shortcut"));
         }},
        {"Cancel",
         [](ElementUser& user) {
             user.Click(user.At({8, 8}, cancelButton));
         }},
        {"cancelled by the program",
         [](ElementUser&) { PostMessageW(GetActiveWindow(), WM_COMMAND, IDCANCEL); }},
        {"closed by the desktop",
         [](ElementUser& user) {
             // The request is addressed to the surface of the active window, so that window has to
             // exist when the event is made.
             const uint64_t surface = TmsWindows::SurfaceId(*TmsWindows::Find(GetActiveWindow()));
             user.display.PutEvent({.type = DisplayEvent::CloseRequest, .surface = surface});
         }},
        {"Return", PressKeys<VK_RETURN>},
        {"Up", PressKeys<VK_UP>},
        {"Ctrl+A", [](ElementUser& user) { user.Key('A', {VK_CONTROL}); }},
        {"the wheel",
         [](ElementUser& user) {
             // The pointer is moved over the field first, so that the wheel is turned there.
             user.display.MovePointer(user.At({12, 10}));
             user.display.TurnWheel(1);
         }},
        {"disabled for a moment", [](ElementUser& user) { user.SetAvailable(0), user.SetAvailable(1); }},
    };
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus"})
        for (const auto& [name, happen] : events) {
            // Runs the same event twice, once with the 2 still being composed and once with it
            // typed normally. Both logs must be equal, so the table needs no expected texts, even
            // for Cancel, which may discard the text.
            const auto type = [&](bool composes) {
                ElementUser user(GetParam(), {.update = update, .more = L"enable='{Available}'"});
                user.SetAvailable(1);
                user.TabInto();
                user.Type(L"1");
                composes ? user.display.Compose(L"2", 1) : user.display.Type(L"2");
                user.Run();
                happen(user);
                user.Run();
                // Some of the events can close the dialog, and then there is no next field to
                // click.
                if (user.IsDialogOpen()) user.ClickNextField();
                return user.TakeLog();
            };
            const std::wstring log = type(true), expected = type(false);
            if (log != expected)
                AddFault(Options{dialog, update},
                         name + (": " + TmsPlatform::ToUtf8(log + L"in place of " + expected)));
        }
}

// The user has typed 12, which was written, and puts a 3 before it. Then the program disables the field for a
// moment.
TEST_P(Contract, TextThatIsTypedLaterSurvivesAnInterruption) {
    if ((GetParam().traits & (HasTextField | HasDateParts)) != HasTextField) return;
    constexpr std::pair<const char*, UserAction> waysToWrite[] = {
        {"another field", [](ElementUser& user) { user.ClickNextField(), user.TabInto(); }},
        {"Return", PressKeys<VK_RETURN>},
        {"another program",
         [](ElementUser& user) {
             user.display.SwitchAway(), user.Run();
             user.display.SwitchBack(), user.Run();
         }},
    };
    // The unit and the decimal places can make the shown text differ from the typed 12. A field
    // that formats its text again after the interruption would risk losing the 3.
    const Options options{page, L"OnLostFocus",
                          L"enable='{Available}' displayUnit='1' showUnit='1' numDecimalPlaces='2'"};
    for (const auto& [name, write] : waysToWrite) {
        const auto type = [&](bool isInterrupted) {
            ElementUser user(GetParam(), options);
            user.SetAvailable(1);
            user.TabInto();
            user.Type(L"12");
            write(user);
            // Home also removes a selection. Without it, the 3 could replace the 12 instead of
            // standing before it.
            user.Key(VK_HOME);
            user.Key('3');
            // The only difference between the two runs. The writes of both must match, including
            // the one of the 12.
            if (isInterrupted) user.SetAvailable(0), user.SetAvailable(1);
            user.ClickNextField();
            return LogEntries(user.TakeLog()).writes;
        };
        if (type(true) != type(false)) AddFault(options, name + std::string(": the 3 is lost"));
    }
}

// The limit and the completion apply only to what the user types.
TEST(ContractTyping, AnInterruptionChangesNoText) {
    // Old becomes Ol, which is still longer than the limit of 1 and must not be cut to O. In the
    // list, A is completed to a row such as Ash and Delete removes the completed part; enabling
    // the field must not complete the A again.
    constexpr struct {
        Element element;
        int keys[2];
        const wchar_t* log;
    } cases[] = {
        {{L"editBox", L"text='{Text*}' maxNumChars='1'"}, {VK_END, VK_BACK}, L"Text=Ol "},
        {{L"comboBoxExEx", L"items='{Rows}' editable='1' currentItem='{Row*}'"}, {'A', VK_DELETE}, L"Row=A "},
    };
    for (const auto& [element, keys, log] : cases) {
        ElementUser user(element, {panel, L"OnLostFocus", L"enable='{Available}'"});
        user.SetAvailable(1);
        user.TabInto();
        for (const int key : keys) user.Key(key);
        user.SetAvailable(0), user.SetAvailable(1);
        user.ClickNextField();
        EXPECT_EQ(user.TakeLog(), log);
    }
}

// A field that is hidden must write its text at once, even if the field is also disabled: when the field is
// shown again, it may belong to another object.
TEST_P(Contract, TextIsWrittenWhenItsFieldIsHiddenOrDisabled) {
    if (!(GetParam().traits & HasTextField)) return;
    std::wstring expected;
    // The empty string comes first because that run leaves the field by a click and sets the
    // expected log. The other two hide the field instead, the last one disabling it at the same
    // time.
    for (const wchar_t* const more :
         {L"", L"visible='{Available}'", L"enable='{Available}' visible='{Available}'"}) {
        ElementUser user(GetParam(), {panel, L"OnLostFocus", more});
        user.SetAvailable(1);
        user.TabInto();
        user.display.Type(L"7");
        *more ? user.SetAvailable(0) : user.ClickNextField();
        // Taken before anything else is clicked, so in the hidden cases the write must come from
        // SetAvailable(0) itself. A field that is only disabled may keep its text until later.
        const std::wstring log = user.TakeLog();
        if (!*more) expected = log;
        if (log != expected)
            AddFault(user, TmsPlatform::ToUtf8(more + (L" " + log) + L"in place of " + expected));
        // Shows the field again. The text was already written, so a second write now could reach
        // another object.
        user.SetAvailable(1);
        if (const std::wstring later = user.TakeLog(); !later.empty())
            AddFault(user, TmsPlatform::ToUtf8(L"wrote later: " + later));
    }
}
