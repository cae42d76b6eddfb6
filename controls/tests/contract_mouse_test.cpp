// Clicks, drags and right clicks

#include "controls/tests/contract_elements.h"

// The source inserts a row while the mouse button is down. The click selects the row that was pressed, not
// the one that is under the pointer when the button is released.
TEST_P(Contract, AClickSelectsTheRowThatWasPressed) {
    const std::wstring_view attributes = GetParam().attributes;
    const bool opens = GetParam().traits & HasDropDown;
    const auto has = [&](const wchar_t* part) { return attributes.find(part) != attributes.npos; };
    const bool isGrid = !opens && (has(L"items='{Cells}'") || has(L"items='{Swatches}'"));
    if ((!isGrid && !opens && !has(L"items='{Rows}'")) || has(L"virtual") || !has(L"items=")) return;
    const auto work = [&](bool changesSource) {
        ElementUser user(GetParam(), {.place = panel});
        if (opens) OpenDropDown(user);
        const CRect rect = user.RectOf();
        if (changesSource) user.duringPress = [&] { user.source->AddFirstRow(), user.Run(); };
        opens ? user.Click({rect.left + 20, rect.bottom + 30}) : GetParam().mouse(user);
        user.duringPress = {};
        user.ClickNextField();
        return user.TakeLog();
    };
    const std::wstring undisturbed = work(false), disturbed = work(true);
    if (undisturbed != disturbed || undisturbed.empty())
        AddFault(Options{.place = panel},
                 TmsPlatform::ToUtf8(disturbed) + "in place of " + TmsPlatform::ToUtf8(undisturbed));
}

// If the pointer moves by a few pixels during a click, the click still has its usual effect, even on one of
// several selected rows. Only if the program handles `onBeginDrag`, the movement starts a drag instead.
// Elements with a text field or a thumb are left out: there, such a movement selects text or moves the thumb.
TEST_P(Contract, ASmallMovementDuringAClickIsNoDrag) {
    if (GetParam().traits & (HasTextField | HasThumb)) return;
    const auto has = [&](const wchar_t* what) {
        return std::wstring_view(GetParam().attributes).find(what) != std::wstring::npos;
    };
    const wchar_t* const several = has(L"{Selection*}") ? L"multipleSelect='1' multiSelect='1'" : L"";
    const auto work = [&](int slip, const wchar_t* more) {
        ElementUser user(GetParam(), {.place = panel, .more = more});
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
        user.ClickNextField();
        return user.TakeLog();
    };
    const std::wstring undisturbed = work(0, several), unsteady = work(-5, several);
    if (unsteady != undisturbed)
        AddFault(Options{panel},
                 TmsPlatform::ToUtf8(unsteady) + "in place of " + TmsPlatform::ToUtf8(undisturbed));
    if ((has(L"onClick=") || has(L"onInvoke=")) && work(-300, L"").find(L"event(") != std::wstring::npos)
        AddFault(Options{panel}, "moving the pointer away does not cancel the click");
    const bool isDragged = GetParam().traits & IsList || has(L"{Swatches}");
    const std::wstring drag = isDragged ? work(-5, L"onBeginDrag='{OnShortcut}'") : std::wstring();
    if (isDragged && drag.find(L"shortcut(") == std::wstring::npos)
        AddFault(Options{panel}, "starts no drag");
    if (has(L"onClick=") && drag.find(L"event(") != std::wstring::npos)
        AddFault(Options{panel}, "reports a click after a drag");
}

// A press on the element writes the text that was typed into another field. At that moment, the program shows
// a question, which receives the release of the mouse button. The element must not keep the mouse capture.
TEST_P(Contract, AQuestionReleasesTheMouse) {
    for (const wchar_t* const place : {panel, dialog}) {
        ElementUser user(GetParam(), {.place = place});
        user.Click(user.At({8, 8}, L"before"));
        user.Type(L"new");
        user.source->onReport = [&] {
            user.source->onReport = {};
            user.display.QueueStep([&] { user.display.ReleaseButton(), user.display.Key(VK_ESCAPE); });
            user.uiMgr.ShowDialog(L"question", user.manager.GetDataContext());
        };
        user.display.MovePointer(user.At({12, 10}));
        user.display.PressButton();
        user.Run();
        if (user.source->onReport) AddFault(user, "wrote no text");
        if (GetCapture()) AddFault(user, "the mouse is still captured");
    }
}

// The second click follows so soon that it is a double click.
TEST_P(Contract, TwoQuickClicksOnAnArrowWriteTwoSteps) {
    if (GetParam().mouse != ClickEnd) return;
    ElementUser user(GetParam(), {panel, L"OnLostFocus"});
    const double before = user.source->number;
    for (int i = 0; i < 2; ++i) ClickEnd(user);
    user.ClickNextField();
    if (std::abs(user.source->number - before) < 2)
        AddFault(user, "wrote " + TmsPlatform::ToUtf8(Describe(user.source->number)));
}

// While Alt is held, the user can drag the items of a toolbar. Clicks do not use the items then.
TEST_P(Contract, ADoubleClickWithAltChangesNothing) {
    if (GetParam().traits & (FillsPlace | HasTextField)) return;
    ElementUser user(GetParam(), {bar});
    user.display.PressKey(VK_MENU);
    for (int i = 0; i < 2; ++i) GetParam().mouse(user);
    user.display.ReleaseKey(VK_MENU);
    user.ClickNextField();
    if (const std::wstring log = user.TakeLog(); !log.empty()) AddFault(user, TmsPlatform::ToUtf8(log));
}

// Tested with and without a change of the source during the drag.
TEST_P(Contract, EscapeUndoesADrag) {
    if (!(GetParam().traits & HasThumb)) return;
    const bool isNumber = std::wstring_view(GetParam().attributes).find(L"{Number*}") != std::wstring::npos;
    const auto work = [&](const wchar_t* place, bool changesSource, bool drags) {
        ElementUser user(GetParam(), {.place = place, .more = isNumber ? L"trackingPos='{Second}'" : L""});
        if (drags && GetParam().traits & HasDropDown) OpenDropDown(user);
        const CRect rect = user.RectOf();
        const bool isMarker = GetParam().mouse == ClickMarker, isBelow = GetParam().traits & HasDropDown;
        const CPoint grip(rect.left + rect.Width() * (isMarker ? 70 : 45) / 100,
                          isBelow ? rect.bottom + 16 : rect.top + rect.Height() * (isMarker ? 70 : 50) / 100);
        if (drags) {
            user.display.MovePointer(grip);
            user.display.PressButton();
            user.display.MovePointer(grip + CSize(12, 0));
            user.Run();
            if (user.TakeLog().empty()) AddFault(user, "the drag changed nothing");
        }
        if (changesSource) user.source->Reload(true), user.Run();
        if (drags) {
            user.Key(VK_ESCAPE);
            user.display.MovePointer(grip + CSize(20, 0));
            user.display.ReleaseButton();
            user.Run();
            if (!user.IsDialogOpen()) AddFault(user, "Escape closed the dialog, too");
        }
        user.Click(user.At({8, 8}, L"after"));
        return std::pair(user.source->GetValues(), user.TakePicture());
    };
    for (const wchar_t* const place : {panel, dialog})
        for (const bool changesSource : {false, true}) {
            // Image sliders and markers are left out: there, Escape restores the value from before the drag,
            // even if the source has changed it since.
            if (changesSource && !isNumber) continue;
            const auto [expected, undisturbed] = work(place, changesSource, false);
            const auto [values, picture] = work(place, changesSource, true);
            if (values != expected)
                AddFault(Options{place}, TmsPlatform::ToUtf8(values + L" in place of " + expected));
            else if (isNumber && !LooksAlike(picture, undisturbed))
                AddFault(Options{place}, "shows another value");
        }
}

TEST_P(Contract, ARightClickMovesNoThumbAndSelectsNoRowOfACombo) {
    const bool opens = GetParam().traits & HasDropDown;
    if ((GetParam().traits & HasTextField) || !(opens || GetParam().traits & HasThumb)) return;
    ElementUser user(GetParam(), {panel});
    if (opens) OpenDropDown(user);
    user.button = 2;
    opens ? ClickInDropDown(user) : GetParam().mouse(user);
    if (const std::wstring log = user.TakeLog(); !log.empty())
        AddFault(user, "reported " + TmsPlatform::ToUtf8(log));
}

TEST_P(Contract, DraggingTheEdgeWithAltResizesAField) {
    if (!(GetParam().traits & (HasTextField | HasDropDown))) return;
    for (const int dpi : {96, 192}) {
        ElementUser user(GetParam(), {.place = bar, .more = L"leftLabelText='Label'"});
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
                AddFault(user, std::to_string(width) + " became " + std::to_string(user.RectOf().Width()) +
                                   " by " + std::to_string(step));
        }
        user.display.SetMonitors(former);
    }
}
