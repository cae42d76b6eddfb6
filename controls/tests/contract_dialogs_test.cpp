// What happens to the focus, to typed text and to selected values when dialogs, pop-ups and panels open and
// close

#include "controls/tests/contract_elements.h"

// Compares two runs: one where the field comes first and gets the key without any click or Tab,
// and one with default options where Choose enters it. Equal logs show that the dialog had put the
// focus into the field by itself.
TEST_P(Contract, DialogsFocusTheirFirstField) {
    if (!(GetParam().traits & HasTextField)) return;
    const auto type = [](const Options& options) {
        ElementUser user(GetParam(), options);
        // Types 7 into the field. If this is the first field, the dialog must have focused it already.
        options.isFirst ? user.Key(L'7') : user.Choose(false);
        user.ClickNextField();
        return user.TakeLog();
    };
    const Options first{.isFirst = true};
    const std::wstring log = type(first), expected = type({});
    if (log != expected)
        AddFault(first, TmsPlatform::ToUtf8(log) + "in place of " + TmsPlatform::ToUtf8(expected));
}

// After a click in a dialog or pop-up, Escape must still reach it.
TEST_P(Contract, DialogsKeepTheFocus) {
    for (const wchar_t* const place : {dialog, popUp}) {
        ElementUser user(GetParam(), {place});
        const auto isOpen = [&] {
            // The pop-up is looked up without a data context, the dialog with that of the manager.
            // The wrong one could make an open frame look closed.
            return user.uiMgr.IsFrameOpen(place, place == popUp ? nullptr : user.manager.GetDataContext());
        };
        user.Choose(true);
        if (GetParam().traits & HasTextField) user.Key(VK_RETURN);
        // Return may already have closed the frame, and then the document may rightly have the
        // focus. It is a fault only while the frame is still open.
        if (GetFocus() == user.document && isOpen())
            AddFault(user, "the document has the focus after a click");
        for (int i = 0; i < 3; ++i)  // the element itself may use the first two Escapes
            user.Key(VK_ESCAPE);
        if (isOpen()) AddFault(user, "Escape left it open");
    }
}

// A click elsewhere or a switch to another program closes the pop-up and writes the text. Escape discards the
// text.
TEST_P(Contract, ClosingAPopUpWritesTheText) {
    if (!(GetParam().traits & HasTextField)) return;
    constexpr UserAction click = [](ElementUser& user) { user.Click({950, 650}); };
    constexpr UserAction switchAway = [](ElementUser& user) { user.display.SwitchAway(), user.Run(); };
    constexpr UserAction escape = PressKeys<VK_ESCAPE, VK_ESCAPE>;  // the first may only discard the text
    // Types into a fresh element, leaves it in the given way and returns just the writes. The
    // check for the closed pop-up also runs for the panel, where it holds trivially because no
    // pop-up was opened.
    const auto work = [](const wchar_t* place, UserAction leave) {
        ElementUser user(GetParam(), {place, L"OnLostFocus"});
        user.Choose(false);
        leave(user);
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(popUp, nullptr));
        return LogEntries(user.TakeLog()).writes;
    };
    // The reference is what the same element writes in a panel when the user moves on to the next
    // field. The pop-up must match it whichever way it is closed.
    const std::vector<std::wstring> expected = work(panel, [](ElementUser& user) { user.ClickNextField(); });
    for (const auto& [name, leave] : {std::pair("a click", click), {"another program", switchAway}})
        if (work(popUp, leave) != expected)
            AddFault(Options{popUp}, name + std::string(" wrote something else"));
    if (!work(popUp, escape).empty()) AddFault(Options{popUp}, "Escape wrote it");
}

// The names end up in the fault messages. The order matters, because CancelAndCloseDiscardTheText
// picks entries 1 and 2 by index, which are Cancel and Alt+F4.
constexpr std::pair<const char*, UserAction> waysToCancel[] = {
    {"Escape", PressKeys<VK_ESCAPE, VK_ESCAPE>},  // the first Escape may only close a list or discard text
    {"Cancel",
     [](ElementUser& user) {
         user.Click(user.At({8, 8}, cancelButton));
     }},
    {"Alt+F4", [](ElementUser& user) { user.Key(VK_F4, {VK_MENU}); }},
    {"the close button", [](ElementUser& user) { user.Click(user.GetCloseButton()); }},
};

TEST_P(Contract, CancellingADialogDiscardsTheText) {
    if (!(GetParam().traits & HasTextField)) return;
    // OnLostFocus is the harder case, since a click on Cancel takes the focus from the field
    // before the dialog closes. Even then the typed text must not be written.
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit"})
        for (const auto& [name, cancelDialog] : waysToCancel) {
            ElementUser user(GetParam(), {.update = update});
            user.Choose(false);
            cancelDialog(user);
            if (user.IsDialogOpen()) AddFault(user, name + std::string(" left the dialog open"));
            if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
                AddFault(user, name + (" wrote " + TmsPlatform::ToUtf8(log)));
        }
}

TEST_P(Contract, CancellingADialogDiscardsTheMarkedRow) {
    // Needs something that F4 can open, a list or a calendar. Elements with spin buttons beside
    // the drop-down are left out, as they have no rows to mark.
    if (!(GetParam().traits & (HasDropDown | HasDateParts)) || (GetParam().traits & HasSpinBesideDropDown))
        return;
    for (const auto& [name, cancelDialog] : waysToCancel) {
        ElementUser user(GetParam(), {dialog});
        user.source->SetRows(L"ab");  // a longer list would cover the Cancel button
        // Some combos read Words and others Cells or Rows, so the short list must reach Words as
        // well. Listeners are told afterwards, before the list is opened.
        user.source->words = user.source->cells;
        user.source->UpdateListeners(L"Words");
        user.TabInto();
        // F4 opens the list and Down marks a row without confirming it. Any write found after
        // cancelling therefore comes from the marked row.
        PressKeys<VK_F4, VK_DOWN>(user);
        cancelDialog(user);
        if (const std::wstring log = user.TakeLog(); !LogEntries(log).writes.empty())
            AddFault(user, name + (" wrote " + TmsPlatform::ToUtf8(log)));
    }
}

TEST_P(Contract, ReturnClosesTheDropDownAndPressesNoButton) {
    if (!(GetParam().traits & HasDropDown)) return;
    ElementUser user(GetParam(), {dialog});
    user.TabInto();
    user.Key(VK_F4);
    // Drops what was logged up to the opening, so that the search below sees only the effect of
    // Return.
    user.TakeLog();
    user.Key(VK_RETURN);
    if (user.TakeLog().find(L"shortcut") != std::wstring::npos)
        AddFault(user, "pressed the default button, too");
    // The counterpart to the check above: with the focus in the neighbouring field, Return must
    // press the default button. This also shows that a pressed button does leave "shortcut" in the
    // log, without which the first check could not fail.
    user.Click(user.At({8, 8}, L"before"));
    user.Key(VK_RETURN);
    if (user.TakeLog().find(L"shortcut") == std::wstring::npos)
        AddFault(user, "did not press the default button after the drop-down was closed");
}

// The value is written at the latest when the user closes the panel or the program.
TEST_P(Contract, ClosingAPanelWritesTheValue) {
    // Leaves out elements without keyboard input, those that write no value, and those that select
    // only on Return, because nothing here presses Return.
    if (!GetParam().keys || !GetParam().WritesValue() || (GetParam().traits & SelectsOnReturn)) return;
    // Skips drop-downs that have no text field. For example, comboBox has only HasDropDown and is
    // skipped, while comboBox.editable has both traits and stays in.
    if ((GetParam().traits & (HasTextField | HasDropDown)) == HasDropDown) return;
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus"})
        for (const bool isAll : {false, true}) {
            ElementUser user(GetParam(), {.place = panel, .update = update});
            user.Choose(false);
            if (isAll)
                user.uiMgr.CloseAllFrames();
            else
                user.uiMgr.HideOrDestroyFrame(panel, user.manager.GetDataContext());
            user.Run();
            const std::wstring log = user.TakeLog();
            // Exactly one write is right. None means that the value was lost on closing, and two
            // mean that it was written again although it had been written before.
            if (LogEntries(log).writes.size() != 1) AddFault(user, TmsPlatform::ToUtf8(log));
        }
}

// The program closes the window while it handles a written value or an event. The address sanitizer reports
// if the destroyed control is used afterwards.
TEST_P(Contract, WindowsMayCloseDuringAnEvent) {
    // Runs close from inside the report with the number given in call, counted from 1, once with
    // the mouse and once with the keys.
    const auto work = [&](const Options& options, int call, void (*close)(ElementUser&)) {
        for (const bool byMouse : {true, false}) {
            if (!byMouse && !GetParam().keys) continue;
            ElementUser user(GetParam(), options);
            int left = call;
            user.source->onReport = [&] {
                // The count drops before close runs, so reports caused by the closing itself find
                // it below zero and do not close again. With call 2, the first report leaves 1 and
                // the second reaches 0 and closes.
                if (!--left) close(user);
            };
            user.Choose(byMouse);
            // Input goes on after the window may have gone, to provoke late use of the destroyed
            // control.
            user.Key(VK_RETURN);
            user.ClickNextField();
        }
    };
    constexpr void (*closeAll)(ElementUser&) = [](ElementUser& user) { user.uiMgr.CloseAllFrames(); };
    // The unary plus turns each lambda into a plain function pointer. Without it the list would
    // mix types and the loop could not deduce one.
    for (const auto close : {
             closeAll,
             +[](ElementUser& user) { user.uiMgr.HideOrDestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](ElementUser& user) { user.uiMgr.DestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](ElementUser& user) { user.uiMgr.CloseDialog(dialog, 1, user.manager.GetDataContext()); },
         })
        work({dialog, L"OnLostFocus"}, 1, close);
    // The second report can come at a later stage of the input, such as Return or leaving the
    // field, when other code of the control is running.
    work({dialog, L"OnLostFocus"}, 2, closeAll);
    for (const Options& options : GetOptionsToTry({L"Immediate"})) work(options, 1, closeAll);
}

TEST(ContractOwnDialogs, ShowValuesThatTheProgramChanges) {
    ElementUser user({L"editBox", L"text='{Text}'"}, {ownDialog});
    // The dialog is already open at this point, so the new text has to arrive through the binding
    // and not through the creation of the field.
    user.source->Reload(true);
    user.Run();
    user.TabInto();
    EXPECT_EQ(CWnd::FromHandle(GetFocus())->GetWindowText(), L"News");
}

TEST(ContractOwnDialogs, CancelAndCloseDiscardTheText) {
    for (const auto& [name, cancelDialog] : {waysToCancel[1], waysToCancel[2]}) {
        ElementUser user({L"editBox", L"text='{Text*}'"}, {ownDialog, L"OnCommit"});
        user.TabInto();
        user.Type(L"7");
        cancelDialog(user);
        EXPECT_FALSE(user.IsDialogOpen()) << name;
        EXPECT_EQ(user.TakeLog(), L"") << name;
    }
}

TEST(ContractOwnDialogs, HiddenFieldsTakeNoText) {
    ElementUser user({L"editBox", L"text='{Text*}'"}, {.place = ownDialog, .more = L"visible='{Available}'"});
    // The field must be visible at first, or Tab could not reach it. It is then hidden while it
    // has the focus, and the typed key must not be written.
    user.SetAvailable(true);
    user.TabInto();
    user.SetAvailable(false);
    user.Type(L"7");
    EXPECT_EQ(user.TakeLog(), L"");
}

// Otherwise the text would belong to another object if the scroll bar selects one.
TEST(ContractDialogs, AScrollBarWritesTheTextFirst) {
    // Both elements are the same scroll bar and differ only in FillsPlace, which is why the
    // message below prints the traits.
    const Element plain{L"scrollbar", L"value='{Number*}'"},
        nested{plain.type, plain.attributes, {}, {}, FillsPlace};
    for (const auto& [element, place] :
         {std::pair(plain, ownDialog), {plain, dialog}, {nested, dialog}, {nested, page}}) {
        ElementUser user(element, {place});
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"7");
        ClickEnd(user);
        // The log must begin with this text, so position 0 is required. A missing entry gives npos
        // and fails, and so does a Number written before the text. The number itself is left open.
        EXPECT_EQ(user.TakeLog().find(L"Before=7 Number="), 0u)
            << TmsPlatform::ToUtf8(place) << element.traits;
    }
}

TEST(ContractOwnDialogs, HaveABackground) {
    ElementUser user({L"editBox", L""}, {ownDialog});
    const SkColor color = user.display.GetPixel(user.At({200, 8}, L"before"));
    // COLORREF keeps red in the lowest byte while SkColor keeps blue there, so the channels are
    // reassembled with RGB before comparing.
    EXPECT_EQ(RGB(SkColorGetR(color), SkColorGetG(color), SkColorGetB(color)), GetSysColor(COLOR_BTNFACE));
}

TEST(ContractOwnDialogs, TheProgramEnablesCommands) {
    ElementUser user({L"editBox", L""}, {ownDialog});
    auto& factory = dynamic_cast<_ICmnUI_UIItemFactory&>(*user.manager.GetInterface<ICmnUI_UIItemFactory>());
    const WCmnUI_Guid command =
        factory.CreateTemporaryCommandItem(user.manager.GetDataContext(), 40123, L"command");
    // The id 1000 links the three calls: the window is created with it, updated by it and looked
    // up by it. All three need the same parent, user.own, too.
    factory.CreateItemWindow(command, &user.own, {280, 200, 320, 224}, 1000, 0, 0, nullptr, 0);
    factory.UpdateDlgItems({1000}, &user.own, true, true, false);
    user.Run();
    EXPECT_TRUE(dynamic_cast<_ICmnUI_UIItem*>(factory.GetDlgUIItem(1000, &user.own))->IsItemEnabled());
}
