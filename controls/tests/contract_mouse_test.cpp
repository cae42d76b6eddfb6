// Presses, drags and right clicks.

#include "controls/tests/contract_elements.h"

// Where it was pressed, not what has come under the pointer since
TEST_P(Contract, APressMeansItsRow) {
    const std::wstring_view attributes = GetParam().attributes;
    const bool opens = GetParam().traits & Opens;
    const auto has = [&](const wchar_t* part) { return attributes.find(part) != attributes.npos; };
    const bool isGrid = !opens && (has(L"items='{Cells}'") || has(L"items='{Swatches}'"));
    if ((!isGrid && !has(L"items='{Rows}'")) || has(L"virtual")) return;
    const auto work = [&](bool hasNewerSourceText) {
        Stage user(GetParam(), {.place = panel});
        if (opens) Open(user);
        const CRect rect = user.RectOf();
        if (hasNewerSourceText) user.duringPress = [&] { user.source->AddFirstRow(), user.Run(); };
        opens ? user.Click({rect.left + 20, rect.bottom + 30}) : GetParam().mouse(user);
        user.duringPress = {};
        user.Leave();
        return user.TakeStory();
    };
    const std::wstring calm = work(false), disturbed = work(true);
    if (calm != disturbed || calm.empty())
        Fault(Options{.place = panel},
              TmsPlatform::ToUtf8(disturbed) + "in place of " + TmsPlatform::ToUtf8(calm));
}

// Unless somebody takes the drag. Of several that are chosen, it leaves one.
TEST_P(Contract, WhatSlipsAsItIsPressedIsAClick) {
    if (GetParam().traits & (Types | Drags)) return;
    const auto has = [&](const wchar_t* what) {
        return std::wstring_view(GetParam().attributes).find(what) != std::wstring::npos;
    };
    const wchar_t* const several = has(L"{Selection*}") ? L"multipleSelect='1' multiSelect='1'" : L"";
    const auto work = [&](int slip, const wchar_t* more) {
        Stage user(GetParam(), {.place = panel, .more = more});
        for (const WXmlNode& row : user.source->rows.GetNodes(L"itemData"))
            if (*more) user.source->selection.Graft(row.Clone(true));
        user.source->UpdateListeners(L"Selection"), user.Run();
        user.duringPress = [&] {
            CPoint point;
            GetCursorPos(&point);
            user.display.MovePointer(point + CSize(slip, 0));
            user.Run();
        };
        GetParam().mouse(user);
        user.duringPress = {};
        user.Leave();
        return user.TakeStory();
    };
    const std::wstring calm = work(0, several), unsteady = work(-5, several);
    if (unsteady != calm)
        Fault(Options{panel}, TmsPlatform::ToUtf8(unsteady) + "in place of " + TmsPlatform::ToUtf8(calm));
    if ((has(L"onClick=") || has(L"onInvoke=")) && work(-300, L"").find(L"told(") != std::wstring::npos)
        Fault(Options{panel}, "cannot be called off");
    const bool isDragged = GetParam().traits & Lists || has(L"{Swatches}");
    const std::wstring drag = isDragged ? work(-5, L"onBeginDrag='{OnShortcut}'") : std::wstring();
    if (isDragged && drag.find(L"shortcut(") == std::wstring::npos) Fault(Options{panel}, "begins no drag");
    if (has(L"onClick=") && drag.find(L"told(") != std::wstring::npos)
        Fault(Options{panel}, "takes a drag for a click, too");
}

// The field that one leaves may ask something. The question has got the release, and the next click is free.
TEST_P(Contract, APressIsOverAfterAQuestion) {
    for (const wchar_t* const place : {panel, dialog}) {
        Stage user(GetParam(), {.place = place});
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        user.source->onTold = [&] {
            user.source->onTold = {};
            user.display.QueueStep([&] { user.display.ReleaseButton(), user.display.Key(VK_ESCAPE); });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        };
        user.display.MovePointer(user.At({12, 10}));
        user.display.PressButton();
        user.Run();
        if (user.source->onTold) Fault(user, "nothing was asked");
        if (GetCapture()) Fault(user, "still has the pointer");
    }
}

// Also when the source has news by then
TEST_P(Contract, EscapeTakesBackADrag) {
    if (!(GetParam().traits & Drags)) return;
    const bool isNumber = std::wstring_view(GetParam().attributes).find(L"{Number*}") != std::wstring::npos;
    const auto work = [&](const wchar_t* place, bool hasNewerSourceText, bool drags) {
        Stage user(GetParam(), {.place = place, .more = isNumber ? L"trackingPos='{Second}'" : L""});
        if (drags && GetParam().traits & Opens) Open(user);
        const CRect rect = user.RectOf();
        const bool isMarker = GetParam().mouse == ClickMarker, isBelow = GetParam().traits & Opens;
        const CPoint grip(rect.left + rect.Width() * (isMarker ? 70 : 45) / 100,
                          isBelow ? rect.bottom + 16 : rect.top + rect.Height() * (isMarker ? 70 : 50) / 100);
        if (drags) {
            user.display.MovePointer(grip);
            user.display.PressButton();
            user.display.MovePointer(grip + CSize(12, 0));
            user.Run();
            if (user.TakeStory().empty()) Fault(user, "moves nothing");
        }
        if (hasNewerSourceText) user.source->BringNews(true), user.Run();
        if (drags) {
            user.Key(VK_ESCAPE);
            user.display.MovePointer(grip + CSize(20, 0));
            user.display.ReleaseButton();
            user.Run();
            if (!user.IsOpen()) Fault(user, "Escape closes the dialog too");
        }
        user.Click(user.At({8, 8}, L"after"));
        return std::pair(user.source->GetValues(), user.TakePicture());
    };
    for (const wchar_t* const place : {panel, dialog})
        for (const bool hasNewerSourceText : {false, true}) {
            if (hasNewerSourceText && !isNumber) continue;  // it has been written over
            const auto [expected, calm] = work(place, hasNewerSourceText, false);
            const auto [values, picture] = work(place, hasNewerSourceText, true);
            if (values != expected)
                Fault(Options{place}, TmsPlatform::ToUtf8(values + L" in place of " + expected));
            else if (isNumber && !LooksAlike(picture, calm))
                Fault(Options{place}, "shows another value");
        }
}

TEST_P(Contract, ARightClickMovesNoThumbAndTakesNoRowOfACombo) {
    const bool opens = GetParam().traits & Opens;
    if ((GetParam().traits & Types) || !(opens || GetParam().traits & Drags)) return;
    Stage user(GetParam(), {panel});
    if (opens) Open(user);
    user.button = 2;
    opens ? ClickBelow(user) : GetParam().mouse(user);
    if (const std::wstring story = user.TakeStory(); !story.empty())
        Fault(user, "told " + TmsPlatform::ToUtf8(story));
}

TEST_P(Contract, AltAtTheEdgeMakesAFieldLongerOrShorter) {
    if (!(GetParam().traits & (Types | Opens))) return;
    for (const int dpi : {96, 192}) {
        Stage user(GetParam(), {.place = bar, .more = L"leftLabelText='Label'"});
        const std::vector<DisplayMonitor> former = user.display.GetMonitors();
        std::vector<DisplayMonitor> monitors = former;
        for (DisplayMonitor& monitor : monitors) monitor.dpi = dpi;
        user.display.SetMonitors(monitors);
        user.Run();
        for (const int step : {60, -40}) {
            const CPoint edge = user.At({-2, 12});
            const int width = user.RectOf().Width();
            user.display.PressKey(VK_MENU);
            user.display.MovePointer(edge);
            user.display.PressButton();
            user.display.QueueStep([&] {
                user.display.MovePointer(edge + CSize(step, 0));
                user.display.ReleaseButton();
            });
            user.Run();
            user.display.ReleaseKey(VK_MENU);
            user.Run();
            if (std::abs(user.RectOf().Width() - width - step) > 3)
                Fault(user, std::to_string(width) + " became " + std::to_string(user.RectOf().Width()) +
                                " by " + std::to_string(step));
        }
        user.display.SetMonitors(former);
    }
}
