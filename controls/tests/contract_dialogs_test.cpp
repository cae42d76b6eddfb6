// Elements in dialogs, pop-ups and panels that open and close.

#include "controls/tests/contract_elements.h"

TEST_P(Contract, DialogsOpenAtTheirFirstField) {
    if (!(GetParam().traits & Types)) return;
    const auto type = [](const Options& options) {
        Stage user(GetParam(), options);
        options.isFirst ? user.Key(L'7') : user.Choose(false);  // over what stands there
        user.Leave();
        return user.TakeStory();
    };
    const Options first{.isFirst = true};
    const std::wstring story = type(first), expected = type({});
    if (story != expected)
        Fault(first, TmsPlatform::ToUtf8(story) + "in place of " + TmsPlatform::ToUtf8(expected));
}

// And pop-ups. Else Escape would not reach them any more.
TEST_P(Contract, DialogsKeepTheKeyboard) {
    for (const wchar_t* const place : {dialog, popUp}) {
        Stage user(GetParam(), {place});
        const auto isOpen = [&] {
            return user.uiMgr.IsFrameOpen(place, place == popUp ? nullptr : user.manager.GetDataContext());
        };
        user.Choose(true);
        if (GetParam().traits & Types) user.Key(VK_RETURN);
        if (GetFocus() == user.document && isOpen()) Fault(user, "after the mouse");
        for (int i = 0; i < 3; ++i)  // the first may belong to a list, or to what was typed
            user.Key(VK_ESCAPE);
        if (isOpen()) Fault(user, "Escape leaves it open");
    }
}

// One leaves them by a click elsewhere, or for another program. Escape alone takes back.
TEST_P(Contract, PopUpsKeepWhatIsTyped) {
    if (!(GetParam().traits & Types)) return;
    constexpr Hand click = [](Stage& user) { user.Click({950, 650}); };
    constexpr Hand switchAway = [](Stage& user) { user.display.SwitchAway(), user.Run(); };
    constexpr Hand escape = Keys<VK_ESCAPE, VK_ESCAPE>;  // the first may belong to a list
    const auto work = [](const wchar_t* place, Hand leave) {
        Stage user(GetParam(), {place, L"OnLostFocus"});
        user.Choose(false);
        leave(user);
        EXPECT_FALSE(user.uiMgr.IsFrameOpen(popUp, nullptr));
        return Told(user.TakeStory()).writes;
    };
    const std::vector<std::wstring> expected = work(panel, [](Stage& user) { user.Leave(); });
    for (const auto& [name, leave] : {std::pair("a click", click), {"another program", switchAway}})
        if (work(popUp, leave) != expected) Fault(Options{popUp}, name + std::string(" changes it"));
    if (!work(popUp, escape).empty()) Fault(Options{popUp}, "Escape writes it");
}

constexpr std::pair<const char*, Hand> waysToCallOff[] = {
    {"Escape", Keys<VK_ESCAPE, VK_ESCAPE>},  // the first may belong to a list
    {"Cancel",
     [](Stage& user) {
         user.Click(user.At({8, 8}, cancel));
     }},
    {"Alt+F4", [](Stage& user) { user.Key(VK_F4, {VK_MENU}); }},
    {"the cross", [](Stage& user) { user.Click(user.GetCross()); }},
};

TEST_P(Contract, CallingOffADialogDropsWhatIsTyped) {
    if (!(GetParam().traits & Types)) return;
    for (const wchar_t* const update : {L"OnLostFocus", L"OnCommit"})
        for (const auto& [name, callOff] : waysToCallOff) {
            Stage user(GetParam(), {.update = update});
            user.Choose(false);
            callOff(user);
            if (user.IsOpen()) Fault(user, name + std::string(" leaves it open"));
            if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
                Fault(user, name + (" wrote " + TmsPlatform::ToUtf8(story)));
        }
}

TEST_P(Contract, CallingOffADialogDropsWhatIsMarked) {
    if (!(GetParam().traits & (Opens | Parts)) || (GetParam().traits & Steps)) return;
    for (const auto& [name, callOff] : waysToCallOff) {
        Stage user(GetParam(), {dialog});
        user.source->SetRows(L"ab");  // a longer list would cover the Cancel button
        user.source->words = user.source->cells;
        user.source->UpdateListeners(L"Words");
        user.TabInto();
        Keys<VK_F4, VK_DOWN>(user);
        callOff(user);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, name + (" wrote " + TmsPlatform::ToUtf8(story)));
    }
}

TEST_P(Contract, ReturnEndsWhatIsOpenBeforeTheDialog) {
    if (!(GetParam().traits & Opens)) return;
    Stage user(GetParam(), {dialog});
    user.TabInto();
    user.Key(VK_F4);
    user.TakeStory();
    user.Key(VK_RETURN);
    if (user.TakeStory().find(L"shortcut") != std::wstring::npos) Fault(user, "pressed the button too");
    user.Click(user.At({8, 8}, L"before"));
    user.Key(VK_RETURN);
    if (user.TakeStory().find(L"shortcut") == std::wstring::npos) Fault(user, "no button was pressed later");
}

// Another tab, a panel that closes, the end of the program
TEST_P(Contract, ClosingAPanelKeepsWhatWasChosen) {
    if (!GetParam().keys || !GetParam().Writes() || (GetParam().traits & Picks)) return;
    if ((GetParam().traits & (Types | Opens)) == Opens) return;
    for (const wchar_t* const update : {L"Immediate", L"OnLostFocus"})
        for (const bool isAll : {false, true}) {
            Stage user(GetParam(), {.place = panel, .update = update});
            user.Choose(false);
            if (isAll)
                user.uiMgr.CloseAllFrames();
            else
                user.uiMgr.HideOrDestroyFrame(panel, user.manager.GetDataContext());
            user.Run();
            const std::wstring story = user.TakeStory();
            if (Told(story).writes.size() != 1) Fault(user, TmsPlatform::ToUtf8(story));
        }
}

// Each of the ways, and from each write and each event. The address checker sees what is used afterwards.
TEST_P(Contract, WindowsMayCloseFromInside) {
    const auto work = [&](const Options& options, int call, void (*close)(Stage&)) {
        for (const bool byMouse : {true, false}) {
            if (!byMouse && !GetParam().keys) continue;
            Stage user(GetParam(), options);
            int left = call;
            user.source->onTold = [&] {
                if (!--left) close(user);
            };
            user.Choose(byMouse);
            user.Key(VK_RETURN);
            user.Leave();
        }
    };
    constexpr void (*closeAll)(Stage&) = [](Stage& user) { user.uiMgr.CloseAllFrames(); };
    for (const auto close : {
             closeAll,
             +[](Stage& user) { user.uiMgr.HideOrDestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](Stage& user) { user.uiMgr.DestroyFrame(dialog, user.manager.GetDataContext()); },
             +[](Stage& user) { user.uiMgr.CloseDialog(dialog, 1, user.manager.GetDataContext()); },
         })
        work({dialog, L"OnLostFocus"}, 1, close);
    work({dialog, L"OnLostFocus"}, 2, closeAll);
    for (const Options& options : Tries({L"Immediate"})) work(options, 1, closeAll);
}
