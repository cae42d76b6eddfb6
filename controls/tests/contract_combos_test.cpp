// Fields with a drop-down list.

#include "controls/tests/contract_elements.h"

TEST_P(Contract, KeysAndPressesOpenAndCloseACombo) {
    if (!(GetParam().traits & Opens)) return;
    const std::tuple<const wchar_t*, const char*, Hand, const wchar_t*> closing[] = {
        {dialog, ", F4", Keys<VK_F4>, L"it"},
        {dialog, ", Alt+Up", [](Stage& user) { user.Key(VK_UP, {VK_MENU}); }, L"it"},
        {dialog, ", a press", Open, L"it"},
        {dialog, ", Return", Keys<VK_RETURN>, L"it"},
        {dialog, ", Tab", Keys<VK_TAB>, L"after"},
        {panel, ", Tab", Keys<VK_TAB>, L"after"},
    };
    const std::tuple<const char*, Hand, bool> opening[] = {
        {"Alt+Down", [](Stage& user) { user.Key(VK_DOWN, {VK_MENU}); }, false},
        {"F4", Keys<VK_F4>, false},
        {"without a value F4", Keys<VK_F4>, true},
        {"F4, Down", Keys<VK_F4, VK_DOWN>, false},
        {"a press", Open, false},
    };
    for (const auto& [opener, open, isEmpty] : opening)
        for (const auto& [place, closer, close, next] : closing) {
            if (close == Open && GetParam().type == std::wstring_view(L"cellComboEx"))
                continue;  // stays open
            Stage user(GetParam(), {.place = place});
            if (isEmpty) user.Empty();
            user.TabInto();
            const int closed = CountWindows();
            open(user);
            if (CountWindows() == closed) Fault(user, opener + std::string(" opens nothing"));
            close(user);
            if (CountWindows() != closed) Fault(user, opener + std::string(closer) + " leaves it open");
            CRect focus;
            GetWindowRect(GetFocus(), &focus);
            if (!user.RectOf(next).PtInRect(focus.CenterPoint()))
                Fault(user, opener + std::string(closer) + " leads elsewhere");
        }
}

// Also what a key has marked in the open list, by all that ends it but Escape. Lists that are pop-ups drop it
// at a click elsewhere.
TEST_P(Contract, WhatOneTakesInAComboIsToldOnce) {
    if (!(GetParam().traits & Opens)) return;
    constexpr std::wstring_view natives[] = {L"comboBox", L"comboBox.editable", L"cellCombo"};
    const bool types = (GetParam().traits & (Types | Steps)) == Types,
               isNative = std::ranges::count(natives, GetParam().type);
    constexpr Hand mark = Keys<VK_F4, VK_DOWN, VK_DOWN>;
    const struct {
        const char* name;
        Hand take;
        bool applies = true;
    } ways[] = {
        {"Tab", [](Stage& user) { mark(user), user.Key(VK_TAB); }},
        {"F4", [](Stage& user) { mark(user), user.Key(VK_F4); }},
        {"Alt+Up", [](Stage& user) { mark(user), user.Key(VK_UP, {VK_MENU}); }},
        {"a click",
         [](Stage& user) {
             mark(user), user.Click(user.At({8, 8}, L"before"));
         },
         isNative},
        {"typed", [](Stage& user) { user.Type(L"b"), user.Key(VK_RETURN); }, types},
        {"typed under it", [](Stage& user) { user.Key(VK_F4), user.Type(L"b"), user.Key(VK_RETURN); }, types},
    };
    for (const auto& way : ways)
        for (const wchar_t* const place : {dialog, panel, bar})
            for (const wchar_t* const more : {L"", L"showAmbiguous='1'"}) {
                if (!way.applies) continue;
                Stage user(GetParam(), {.place = place, .update = L"OnLostFocus", .more = more});
                user.TabInto();
                way.take(user);
                const std::wstring taken = user.TakeStory();
                user.Leave();
                const std::wstring story = taken + L"| " + user.TakeStory();
                if (Told(taken).events.size() > 1 || Told(story).writes.size() != 1)
                    Fault(user,
                          way.name + std::string(*more ? ", several: " : ": ") + TmsPlatform::ToUtf8(story));
            }
}

TEST_P(Contract, ReturnTakesThePointedRow) {
    if (!TakesPointedRow(GetParam())) return;
    for (const wchar_t* const more : {L"", L"showAmbiguous='1'"})
        for (const bool byMouse : {true, false}) {
            Stage user(GetParam(), {.more = more});
            user.TabInto();
            byMouse ? Open(user) : user.Key(VK_F4);
            PointAtRow(user);
            user.Key(VK_RETURN);
            const std::wstring story = user.TakeStory();
            if (Told(story).writes.size() != 1) Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        }
}

// The next ones replace it.
TEST_P(Contract, LettersFindARowOfACombo) {
    const std::wstring_view type = GetParam().type;
    if (!type.starts_with(L"comboBox") || type == L"comboBox.editable") return;
    Stage user(GetParam(), {});
    user.TabInto();
    for (const int letter : {'A', 'C'}) {
        user.Key(letter);
        user.Key(VK_RETURN);
        user.Run(1100);  // a new word
    }
    user.Leave();
    const std::wstring story = user.TakeStory();
    if (story.find(L"=Cedar") == story.npos && story.find(L"=cherry") == story.npos)
        Fault(user, TmsPlatform::ToUtf8(story));
}

// Every row moves down under an open list.
TEST_P(Contract, ANewRowChangesNoChoice) {
    if (GetParam().type != std::wstring_view(L"comboBox") &&
        GetParam().type != std::wstring_view(L"cellCombo"))
        return;
    for (const int key : {VK_ESCAPE, VK_RETURN, VK_F4}) {
        Stage user(GetParam(), {});
        user.TabInto();
        const std::vector<SkColor> before = user.TakePicture();
        user.Key(VK_F4);
        for (WCmnUI_List* const list : {&user.source->words, &user.source->cells}) {
            WCmnUI_List longer;
            longer.AddItem(L"new");
            for (const WCmnUI_ListItem& item : *list) longer.AddItem(item);
            *list = longer;
        }
        user.source->UpdateListeners(L"Words,Cells"), user.Run();
        user.Key(key);
        if (const std::wstring story = user.TakeStory(); !Told(story).writes.empty())
            Fault(user, "wrote " + TmsPlatform::ToUtf8(story));
        if (!LooksAlike(before, user.TakePicture())) Fault(user, "shows another one");
    }
}

static std::wstring TextInFocus() {
    std::wstring text(100, 0);
    text.resize(static_cast<size_t>(GetWindowTextW(GetFocus(), text.data(), 100)));
    return text;
}

// Also the first choice, in an empty field
TEST_P(Contract, ALetterReplacesAChoice) {
    if ((GetParam().traits & (Types | Opens | Steps)) != (Types | Opens)) return;
    Stage user(GetParam(), {});
    user.Empty();
    OpenAndClick(user);
    if (TextInFocus().empty()) Fault(user, "nothing was chosen");
    user.Key('X');
    if (const std::wstring text = TextInFocus(); text != L"x") Fault(user, TmsPlatform::ToUtf8(text));
    user.TabInto();
    for (const int key : {int(VK_DOWN), int('Y')}) user.Key(key);
    if (const std::wstring text = TextInFocus(); text != L"y")
        Fault(user, "under an open list: " + TmsPlatform::ToUtf8(text));
}

TEST_P(Contract, ACompletedWordIsUndoneAsAWhole) {
    if (!(GetParam().traits & Types) ||
        !std::wstring_view(GetParam().attributes).starts_with(L"items='{Rows}'"))
        return;
    Stage user(GetParam(), {});
    user.TabInto();
    std::wstring texts;
    for (const int key : {'B', 'I'}) user.Key(key), texts += TextInFocus() + L" ";
    user.Key('Z', {VK_CONTROL});
    texts += TextInFocus();
    if (texts != L"Birch Birch Ash") Fault(user, TmsPlatform::ToUtf8(texts));
}

TEST_P(Contract, APressMayGoOnToAnEntry) {
    if (GetParam().mouse != OpenAndClick) return;
    for (const wchar_t* const place : {panel, dialog, bar}) {
        std::wstring stories[2];
        for (const bool drags : {false, true}) {
            Stage user(GetParam(), {.place = place});
            const CRect rect = user.RectOf();
            if (drags) {
                user.display.MovePointer(user.At({-10, 10}));
                user.display.PressButton();
                user.Run();
                user.display.MovePointer({rect.left + 20, rect.bottom + 30});
                user.Run();
                user.display.ReleaseButton();
                user.Run();
            } else {
                user.Choose(true);
            }
            stories[drags] = user.TakeStory();
        }
        if (stories[0] != stories[1])
            Fault(Options{place}, TmsPlatform::ToUtf8(stories[1] + L"in place of " + stories[0]));
    }
}

// As when frames are arranged, the scale changes or a field above it comes. Sliders follow.
TEST(ContractCombos, AListClosesWhenItsFieldMoves) {
    for (const Element& element : elements) {
        const std::wstring_view type = element.type;
        if (type != L"comboBox" && type != L"cellCombo" && type != L"dateTime" && type != L"dateTimeEx")
            continue;
        Stage user(element, {.place = panel});
        user.TabInto();
        const int closed = CountWindows();
        Open(user);
        EXPECT_GT(CountWindows(), closed) << element.type;
        SetWindowPos(GetAncestor(GetFocus(), GA_ROOT), nullptr, 300, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        user.Run();
        EXPECT_EQ(CountWindows(), closed) << element.type;
    }
}

// Also for those of pages and bars that go
TEST_P(Contract, AListGoesWithItsCombo) {
    if (!(GetParam().traits & Opens)) return;
    for (const wchar_t* const more : {L"enable='{Awake}'", L"visible='{Awake}'"}) {
        std::vector<SkColor> pictures[2];
        for (const bool opens : {false, true}) {
            Stage user(GetParam(), {panel, L"Immediate", more});
            user.SetAwake(1);
            const int closed = CountWindows();
            if (opens) Open(user);
            user.SetAwake(0);
            if (CountWindows() != closed) Fault(user, TmsPlatform::ToUtf8(more) + " leaves it open");
            user.SetAwake(1);
            user.Leave();
            pictures[opens] = user.TakePicture();
        }
        if (!LooksAlike(pictures[0], pictures[1]))
            Fault(Options{panel}, TmsPlatform::ToUtf8(more) + " looks different");
    }
}

// A program may show the marked cell at once.
TEST(ContractCombos, APreviewedCellCanBeChosen) {
    const Element combo{L"cellCombo",
                        L"items='{Cells}' gridSize='(4,2)' currentItem='{Cell*}' "
                        L"currentPreview='{Cell}' onApply='{OnTold}'"};
    for (const int key : {VK_RETURN, VK_TAB, VK_F4}) {
        Stage user(combo, {panel});
        user.TabInto();
        Keys<VK_F4, VK_RIGHT>(user);
        user.Run(100);
        EXPECT_EQ(Told(user.TakeStory()).writes.size(), 1u) << "the preview";
        user.Key(key);
        EXPECT_EQ(Told(user.TakeStory()).events.size(), 1u) << key;
    }
}

// Closing the program is no Cancel.
TEST(ContractCombos, TheCloseButtonOfTheMainFrameTakesTheMarkedRow) {
    for (const std::wstring_view type : {L"comboBox", L"cellCombo"}) {
        Stage user(*std::ranges::find(elements, type, &Element::type), {panel});
        user.Choose(false);
        user.display.MovePointer(user.GetCross());
        user.display.PressButton();
        user.Run();
        EXPECT_EQ(Told(user.TakeStory()).writes.size(), 1u) << TmsPlatform::ToUtf8(type);
    }
}

TEST(ContractRows, TabPassesTheButtonBelowTheCells) {
    const Element combo{L"cellComboEx",
                        L"items='{Cells}' gridSize='(4,2)' cellSize='(24,16)' currentItem='{Cell*}' "
                        L"otherBtnText='More' onInvokeOtherBtn='{OnTold}'"};
    Stage user(combo, {});
    user.TabInto();
    for (const int key : {VK_F4, VK_TAB, VK_TAB}) user.Key(key);
    EXPECT_EQ(user.TakeStory(), L"");
    CRect focus;
    GetWindowRect(GetFocus(), &focus);
    EXPECT_TRUE(user.RectOf(L"after").PtInRect(focus.CenterPoint()));
}
