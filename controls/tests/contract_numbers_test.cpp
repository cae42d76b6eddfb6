// Number fields and sliders

#include "containers/DocumentTabSwitcher.h"
#include "controls/tests/contract_elements.h"

// After Return and after an arrow key, the whole text of the field is selected.
TEST_P(Contract, TheNextNumberReplacesTheOneBefore) {
    // Only elements bound to Number are tested, because the expected result is a number of that
    // source. A field for dates or text would not turn the typed digits into 800.
    const bool isNumber = std::wstring_view(GetParam().attributes).find(L"{Number*}") != std::wstring::npos;
    if (!isNumber || !(GetParam().traits & HasTextField)) return;
    for (const int key : {VK_RETURN, VK_UP}) {
        ElementUser user(GetParam(), {});
        user.TabInto();
        // The characters are cast to int because a braced list in a loop needs a single element
        // type, and the key codes are of type int. With Return, the 7 is accepted and the 8 must
        // replace it. If the text were not selected, the field would hold 78 and the last write
        // would be 7800.
        for (const int each : {static_cast<int>('7'), key, static_cast<int>('8')}) user.Key(each);
        user.ClickNextField();
        const std::wstring log = user.TakeLog();
        // The log holds numbers multiplied by 100, so 8 appears as 800. Only the last write
        // counts, since the 7 and the arrow step may be written before it. The check for an empty
        // list must come first, because back() needs at least one entry.
        if (LogEntries(log).writes.empty() || LogEntries(log).writes.back() != L"800")
            AddFault(user, TmsPlatform::ToUtf8(log));
    }
}

// The whole log is compared, so a second event or an additional write fails the test just as a
// missing one does.
TEST(ContractNumbers, TheEndOfTypingIsReportedOnce) {
    for (const wchar_t* const event : {L"trackingEnded", L"trackingCancelled"})
        for (const wchar_t* const place : {panel, dialog}) {
            // The string has a name so that the pointer from c_str() stays valid as long as the
            // spinner and its user exist. A temporary would be gone after the next statement.
            const std::wstring attributes = L"value='{Number*}' " + std::wstring(event) + L"='{OnEvent}'";
            const Element spinner{L"spinner", attributes.c_str()};
            ElementUser user(spinner, {place, L"OnLostFocus"});
            user.TabInto();
            user.Type(L"7");
            // The string_view makes this a comparison of characters. Two plain pointers would be
            // compared by address.
            const bool isEnded = event == std::wstring_view(L"trackingEnded");
            user.Key(isEnded ? VK_TAB : VK_ESCAPE);
            // After Tab, the value must be written before the event, so that a handler already
            // finds 7 in the source. After Escape, nothing is written and the event carries no
            // number.
            EXPECT_EQ(user.TakeLog(), isEnded ? L"Number=700 event(700) " : L"event() ") << event << place;
        }
}

// While the mouse button is held down on a spin arrow, the field writes `trackingPos`, for example to update
// a drawing.
TEST(ContractNumbers, EscapeUndoesTheStepsOfAHeldArrow) {
    const Element numbers[] = {{L"spinner", L"value='{Number*}' trackingPos='{Second}'"},
                               {L"stackedSpinCtrl", L"topValue='{Number*}' topTrackingPos='{Second}'"},
                               {L"popupSlider", L"value='{Number*}' trackingPos='{Second}'"},
                               {L"popupSliderEx", L"value='{Number*}' trackingPos='{Second}'"}};
    for (const Element& number : numbers) {
        ElementUser user(number, {panel, L"OnLostFocus"});
        user.display.MovePointer(user.At({-8, 6}));
        user.display.PressButton();
        // The button is held long enough for the arrow to repeat. Both numbers start at 40 and a
        // single step gives 41, so the next check passes only after at least two steps.
        user.Run(1500);
        EXPECT_GT(user.source->second, 41) << number.type;
        // Escape comes while the button is still down. The release that follows must not count as
        // the end of a successful input, so both numbers are checked after it.
        user.Key(VK_ESCAPE);
        user.display.ReleaseButton();
        user.Run();
        EXPECT_EQ(user.source->second, 40) << number.type;
        EXPECT_EQ(user.source->number, 40) << number.type;
    }
}

TEST(ContractNumbers, EscapeAlsoUndoesANumberTypedBeforeTheArrowWasPressed) {
    // Here the value and the tracking position are bound to the same number, so the steps of the
    // arrow overwrite the very number that Escape has to bring back. The right answer is 40 from
    // before the typing, not the 7 at which the steps began.
    const Element numbers[] = {{L"spinner", L"value='{Number*}' trackingPos='{Number*}'"},
                               {L"popupSlider", L"value='{Number*}' trackingPos='{Number*}'"},
                               {L"popupSliderEx", L"value='{Number*}' trackingPos='{Number*}'"}};
    for (const Element& number : numbers) {
        ElementUser user(number, {panel, L"TimeDelayed"});
        user.TabInto();
        user.Type(L"7");
        user.display.MovePointer(user.At({-8, 6}));
        user.display.PressButton();
        user.Run(1500);
        user.Key(VK_ESCAPE);
        user.display.ReleaseButton();
        // Leaving the field gives a value that is still pending its chance to be written. Without
        // this, a late write of the 7 would go unnoticed.
        user.ClickNextField();
        EXPECT_EQ(user.source->number, 40) << number.type;
    }
}

TEST(ContractNumbers, WithLockedProportionsTheLastTypedNumberCounts) {
    for (const wchar_t* const update : updateTypes) {
        const Element pair{L"stackedSpinCtrl",
                           L"topValue='{Number*}' bottomValue='{Second*}' onEnter='{OnEvent}'"};
        ElementUser user(pair, {panel, update});
        ContractDS& source = *user.source;
        // This plays a program that keeps Second at twice Number. It changes the source from
        // within the report of a write, while the control is still busy with its input.
        source.onReport = [&source] {
            // Taking the log also empties it, so the tests of the prefix see the newest entry and
            // not one from an earlier report.
            const std::wstring written = source.TakeLog();
            if (written.starts_with(L"Number=")) source.second = 2 * source.number;
            if (written.starts_with(L"Second=")) source.number = source.second / 2;
            // The members were assigned directly, so the other field learns of its new number only
            // through this call. An entry that begins with neither name changes no number, but
            // still updates the listeners of Number.
            source.UpdateListeners(written.starts_with(L"Number=") ? L"Second" : L"Number");
        };
        user.TabInto();
        user.Type(L"30");
        user.Key(VK_RETURN);
        EXPECT_EQ(source.number, 30) << TmsPlatform::ToUtf8(update);
        user.TabInto();
        user.Type(L"20");
        // The 20 makes the lower number 40, then 50 is typed over it. Return must keep the 50 and
        // set the upper number to 25. If the upper field wrote its 20 again, the pair would fall
        // back to 20 and 40.
        user.Key(VK_TAB);
        user.Type(L"50");
        // The window is remembered before Return, so that the text is read from the lower field
        // wherever the focus is afterwards.
        const HWND lower = GetFocus();
        user.Key(VK_RETURN);
        EXPECT_EQ(source.number, 25) << TmsPlatform::ToUtf8(update);
        EXPECT_EQ(CWnd::FromHandle(lower)->GetWindowText(), L"50") << TmsPlatform::ToUtf8(update);
        user.TabInto();
        user.Key(VK_TAB);
        user.Type(L"60");
        // Now the order is reversed: 60 in the lower field makes the upper number 30, then 20 is
        // typed there. A late write from the lower field would bring back the 30.
        user.Key(VK_TAB, {VK_SHIFT});
        user.Type(L"20");
        user.Key(VK_RETURN);
        EXPECT_EQ(source.number, 20) << TmsPlatform::ToUtf8(update);
    }
}

TEST(ContractNumbers, ARefusedTextIsReplacedByTheNumberThatWasWritten) {
    const Element numbers[] = {{L"spinner", L"value='{Number*}' writeValueOnKeystroke='1'"},
                               {L"stackedSpinCtrl", L"topValue='{Number*}' writeValueOnKeystroke='1'"}};
    for (const Element& number : numbers)
        for (const bool byTab : {false, true}) {
            ElementUser user(number, {panel, L"Immediate"});
            user.TabInto();
            // The 7 is written as soon as it is typed, but the text 7x is no number. When the
            // focus leaves, the source must keep 7 and the field must show it again.
            user.Type(L"7x");
            // The handle is taken while the field has the focus, because its text is checked after
            // the focus has moved on.
            const HWND field = GetFocus();
            byTab ? user.Key(VK_TAB) : user.ClickNextField();
            EXPECT_EQ(user.source->number, 7) << number.type;
            EXPECT_EQ(CWnd::FromHandle(field)->GetWindowText(), L"7") << number.type;
        }
}

TEST(ContractNumbers, TheWheelChangesTheNumberOfAPairUnderThePointer) {
    ElementUser user({L"stackedSpinCtrl", L"topValue='{Number*}' bottomValue='{Second}'"}, {.place = panel});
    user.TabInto();
    // The upper field keeps the focus in both rounds. Over the lower field, the wheel must write
    // nothing, so the second round still starts at 40 and one step gives 41, logged as 4100. The
    // first pair is spelled out because the type of the list is deduced from it.
    for (const auto& [place, answer] : {std::pair(CPoint(12, -8), L""), {{12, 8}, L"Number=4100 "}}) {
        user.display.MovePointer(user.At(place));
        user.display.TurnWheel(1);
        user.Run();
        EXPECT_EQ(user.TakeLog(), answer) << place.y;
    }
}

TEST(ContractSliders, TheWheelMovesASliderOnlyUnderThePointer) {
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"})
        for (const auto& [place, answer] : {std::pair(CPoint(20, 60), L""), {{20, 30}, L"Number=4100 "}}) {
            ElementUser user({type, L"value='{Number*}'"}, {.place = panel});
            user.TabInto();
            user.Key(VK_F4);
            user.display.MovePointer(user.At(place));
            user.display.TurnWheel(1);
            user.Run();
            EXPECT_EQ(user.TakeLog(), answer) << type << " " << place.y;
        }
}

TEST(ContractSliders, ADragReturnsTheFocusHoweverItEnds) {
    const Element slider{L"slider", L"value='{Number*}'"};
    // The three ends are a normal release, a cancellation by key and a loss of the mouse capture
    // without any button or key message.
    const UserAction ends[] = {
        [](ElementUser& user) { user.display.ReleaseButton(); },
        [](ElementUser& user) { user.display.Key(VK_ESCAPE); },
        [](ElementUser&) { ::ReleaseCapture(); }};  // happens when another window opens during the drag
    for (const UserAction& end : ends) {
        ElementUser user(slider, {panel});
        user.display.MovePointer(user.At({30, 10}));
        user.display.PressButton();
        user.Run();
        // Without this check, the last one would also pass if the press had left the focus in the
        // document all along.
        EXPECT_NE(GetFocus(), user.document);
        end(user);
        user.Run();
        // The loop variable is a reference into the array, so the difference of the addresses is
        // the index of the failing end.
        EXPECT_EQ(GetFocus(), user.document) << &end - ends;
    }
}

// A program may focus its document to show a preview there.
TEST(ContractSliders, ADraggedValueIsWrittenThoughTheFocusHasMoved) {
    const Element slider{L"slider", L"value='{Number*}' trackingPos='{Second}'"};
    ElementUser user(slider, {.place = panel, .update = L"OnCommit"});
    // The press already writes the tracking position, so this moves the focus while the button is
    // still down. The release must then write Number although the slider has lost the focus.
    user.source->onReport = [&] { SetFocus(user.document); };
    user.display.MovePointer(user.At({30, 10}));
    user.display.PressButton();
    user.Run();
    user.display.ReleaseButton();
    user.Run();
    EXPECT_EQ(user.TakeLog(), L"Second=1000 Number=1000 ");
}

// The value is not meant for the object or document that becomes active during the drag.
TEST(ContractSliders, AShortcutOrAnotherDocumentDuringADragFindsTheNewValue) {
    const UserAction openSlider = [](ElementUser& user) { user.TabInto(), user.Key(VK_F4); };
    // Each of these actions leaves a shortcut entry in the log. It marks the moment at which the
    // program would read the value, and the check below compares the position of the write with
    // it.
    const UserAction keys[] = {[](ElementUser& user) { user.Key('S', {VK_CONTROL}); },
                               [](ElementUser& user) {
                                   DocumentTabSwitcher& documents = DocumentTabSwitcher::Instance();
                                   // A second document must be known, or Ctrl+Tab would have
                                   // nothing to switch to.
                                   documents.NoteActivated(L"view+document", L"other");
                                   user.display.PressKey(VK_CONTROL);
                                   user.Run();
                                   documents.HandleKey({.message = WM_KEYDOWN, .wParam = VK_TAB});
                                   // The shortcut is reported by hand while Ctrl is still held, so
                                   // the value must have been written by the Tab key and not only
                                   // when the switch ends.
                                   user.source->OnShortcut();
                                   user.display.ReleaseKey(VK_CONTROL);
                                   user.Run();
                                   documents.HandleKey({.message = WM_KEYUP, .wParam = VK_CONTROL});
                                   // The switcher is a single shared instance that outlives this
                                   // user, so the entry is removed before the next round.
                                   documents.Remove(L"other");
                               },
                               [](ElementUser& user) {  // the program opens a document
                                   user.uiMgr.ShowView(L"view", user.manager.GetDataContext(), L"", 0,
                                                       nullptr, WFrameWindow::NoHolder());
                                   user.source->OnShortcut();
                               }};
    constexpr CPoint arrow(-8, 6), thumb(30, 10), openThumb(40, 40);
    const wchar_t *const number = L"value='{Number*}'", *const time = L"mode='time' curSel='{Date*}'";
    const struct {
        Element element;
        CPoint place;
        // Elements that need no preparation leave this out. The others must be opened first,
        // because their thumb is in the drop-down.
        UserAction open = nullptr;
    } held[] = {
        {{L"spinner", number}, arrow},
        {{L"stackedSpinCtrl", L"topValue='{Number*}'"}, arrow},
        {{L"popupSlider", number}, arrow},
        {{L"popupSlider", number}, openThumb, openSlider},
        {{L"popupSliderEx", number}, arrow},
        {{L"popupSliderEx", number}, openThumb, openSlider},
        {{L"slider", number}, thumb},
        {{L"scrollbar", number}, arrow},
        {{L"scrollbar", L"pageSize='50' value='{Number*}'"}, {100, 6}},  // the thumb
        {{L"dateTime", time}, arrow},
        {{L"dateTimeEx", time}, arrow},
        {{L"imageSlider", L"value='{Fraction*}'", nullptr, nullptr, FillsPlace}, {30, 40}},
        {{L"markers", L"markers='{Markers*}' multiSelect='1' selectedMarkers='{SelectedMarkers}'", nullptr,
          nullptr, FillsPlace},
         {112, 56}},
        {{L"oldMarkers",
          L"imageList='{Images}' image='a' radius='40' markers='{WheelMarkers}' "
          L"selectedMarker='{Selection*}'",
          nullptr, nullptr, FillsPlace},
         {24, 24}},
    };
    for (const auto& [element, place, open] : held)
        for (const wchar_t* const update : {L"Immediate", L"TimeDelayed", L"OnCommit"})
            for (const UserAction& key : keys) {
                ElementUser user(element, {.place = panel, .update = update, .shortcuts = L"^s"});
                if (open) open(user);
                user.display.MovePointer(user.At(place));
                user.display.PressButton();
                user.Run(500);
                // A few pixels of movement make the press a real drag before the action interrupts
                // it.
                user.display.MovePointer(user.At(place + CSize(3, 0)));
                user.Run();
                key(user);
                const std::wstring log = user.TakeLog();
                const size_t written = log.find(L'='), pressed = log.find(L"shortcut(");
                // For a log that begins with "Number=1000 shortcut(", the positions are 6 and 12,
                // so the write came first. Without a write, the position is npos, the largest
                // value, and the check fails. The second search finds writes that came after the
                // shortcut and would reach the wrong object or document.
                EXPECT_TRUE(written < pressed && log.find(L'=', pressed) == log.npos)
                    << element.type << place.x << update << &key - keys << TmsPlatform::ToUtf8(log);
                user.Run(500);
                // The button is still down, and the pointer now goes to the other side of the
                // starting point. A drag that was still alive would produce a different value
                // here, or at the latest when the focus leaves.
                user.display.MovePointer(user.At(place - CSize(9, 0)));
                user.Run();
                user.display.ReleaseButton();
                user.ClickNextField();
                EXPECT_EQ(user.TakeLog(), L"") << element.type << place.x << update << &key - keys;
            }
}

// With "TimeDelayed", the restored value is written only after Escape has discarded all other pending values.
TEST(ContractSliders, EscapeRestoresTheValueThatADragHasWritten) {
    constexpr CPoint thumb(40, 40), arrow(-8, 6);
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"})
        for (const auto& [place, isOpen] : {std::pair(thumb, true), {arrow, true}, {arrow, false}}) {
            const Element slider{type, L"value='{Number}' trackingPos='{Second*}'"};
            ElementUser user(slider, {.place = panel, .update = L"TimeDelayed"});
            user.TabInto();
            if (isOpen) user.Key(VK_F4);
            user.display.MovePointer(user.At(place));
            user.display.PressButton();
            user.Run(1500);
            // This proves that the delayed write has happened, so that there is something to
            // restore. It also empties the log, which leaves only the answer to Escape for the
            // last check.
            EXPECT_NE(user.TakeLog(), L"") << type << " " << place.x;
            user.Key(VK_ESCAPE);
            user.display.ReleaseButton();
            user.Run();
            // The restored value is 40, written exactly once and only to the tracking position.
            // Number was not changed and must not be written.
            EXPECT_EQ(user.TakeLog(), L"Second=4000 ") << type << " " << place.x << " " << isOpen;
        }
}

// With "OnLostFocus", the drag itself writes nothing.
TEST(ContractSliders, NothingIsWrittenAfterEscapeHasCancelledADrag) {
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"}) {
        const Element slider{type, L"value='{Number*}' trackingPos='{Second*}'"};
        ElementUser user(slider, {.place = panel, .update = L"OnLostFocus"});
        user.TabInto();
        user.Key(VK_F4);
        user.display.MovePointer(user.At({40, 40}));
        user.display.PressButton();
        user.Run();
        user.Key(VK_ESCAPE);
        user.display.ReleaseButton();
        // The loss of the focus is the moment at which this update type writes. As the log has not
        // been taken before, the check covers the whole drag as well as this moment.
        user.ClickNextField();
        EXPECT_EQ(user.TakeLog(), L"") << type;
    }
}

// With the update type "OnCommit", keys move the slider without writing each step.
TEST(ContractSliders, ReturnWritesAndEscapeDiscardsTheStepsOfAnOpenSlider) {
    for (const wchar_t* const type : {L"popupSlider", L"popupSliderEx"})
        for (const wchar_t* const place : {panel, dialog})
            for (const int key : {VK_RETURN, VK_ESCAPE}) {
                const Element slider{type, L"value='{Number*}'"};
                ElementUser user(slider, {.place = place, .update = L"OnCommit"});
                user.TabInto();
                // F4 opens the slider, Down moves it from 40 to 39, and the last key either
                // accepts or discards this step.
                for (const int step : {VK_F4, VK_DOWN, key}) user.Key(step);
                // In a dialog, the exact log also shows that Return was used by the slider and did
                // not press the default button, which would add a shortcut entry.
                EXPECT_EQ(user.TakeLog(), key == VK_RETURN ? L"Number=3900 " : L"") << type << place;
                user.ClickNextField();
                // The slider must not keep the step as pending: leaving it writes neither the
                // accepted value again nor the discarded one.
                EXPECT_EQ(user.TakeLog(), L"") << type << place;
            }
}

TEST(ContractPairs, AStepIsNotWrittenToTheNextObject) {
    const Element pair{L"stackedSpinCtrl",
                       L"topValue='{Number*}' bottomValue='{Second}' topEnable='{Available}'"};
    ElementUser user(pair, {panel, L"OnLostFocus"});
    user.SetAvailable(1);
    user.TabInto();
    user.Key(VK_UP);
    // The step to 41 is still pending when the field is disabled, as happens when the program
    // turns to an object without this number. The pending step must be dropped, not written when
    // the focus leaves.
    user.SetAvailable(0);
    user.ClickNextField();
    EXPECT_EQ(user.TakeLog(), L"");
}

TEST(ContractPairs, DifferentValuesOfTheOtherFieldAreKept) {
    const Element pair{
        L"stackedSpinCtrl",
        L"topValue='{Number}' bottomValue='{Second}' bottomShowAmbiguous='1' onEnter='{OnEvent}'"};
    ElementUser user(pair, {panel});
    user.TabInto();
    user.Type(L"7");
    user.Key(VK_RETURN);
    // There is no entry for Second. Return in the upper field must not write the lower one too, as
    // this would replace the different values by a single number.
    EXPECT_EQ(user.TakeLog(), L"Number=700 event(700) ");
}

TEST(ContractPairs, EscapeRestoresOnlyTheFocusedField) {
    const Element pair{L"stackedSpinCtrl", L"topValue='{Number*}' bottomValue='{Second}'"};
    for (const wchar_t* const place : {panel, dialog})
        for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit"}) {
            ElementUser user(pair, {place, update});
            // The 57 is finished by Tab, while the 3 is still being typed when Escape comes. Only
            // the 3 is discarded, so the log holds 5700 and no entry for Second.
            user.TabInto();
            user.Type(L"57");
            user.Key(VK_TAB);
            user.Type(L"3");
            user.Key(VK_ESCAPE);
            EXPECT_EQ(user.TakeLog(), L"Number=5700 ") << place << update;
        }
}
