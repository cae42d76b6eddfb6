// Which control has the focus, and whether this is visible

#include "controls/tests/contract_elements.h"
#include "platform/glazier/theme.h"

TEST_P(Contract, TheDocumentGetsTheFocusBack) {
    if (GetParam().traits & FillsPlace) return;
    ElementUser user(GetParam(), {bar});
    user.Choose(true);
    if (GetParam().traits & HasTextField) user.Key(VK_RETURN);
    if (!(GetParam().traits & IsList) && GetFocus() != user.document)
        AddFault(user, "the document has no focus after a click");
    if (!GetParam().keys) return;
    user.Choose(false);
    user.Key(VK_ESCAPE);
    user.Key(VK_ESCAPE);
    if (GetFocus() != user.document) AddFault(user, "the document has no focus after Escape");
}

// The user switches to another program while the field has the focus. Its drop-down is open, if it has one.
TEST_P(Contract, SwitchingBackRestoresTheFocus) {
    if (!(GetParam().traits & HasTextField)) return;
    ElementUser user(GetParam(), {bar});
    user.TabInto();
    user.Key(VK_DOWN, {VK_MENU});
    user.display.SwitchAway(), user.Run();
    user.display.SwitchBack(), user.Run();
    if (GetFocus() == user.document) AddFault(user, "the document has the focus");
}

// The user turns the wheel over the focused control, then leaves it. Escape discards the change first.
TEST_P(Contract, SwitchingProgramsChangesNothing) {
    if (!GetParam().keys) return;
    for (const bool cancels : {false, true}) {
        std::wstring logs[2];
        for (const bool switches : {false, true}) {
            ElementUser user(GetParam(), {panel, L"OnLostFocus"});
            user.TabInto();
            if (switches) {
                user.display.SwitchAway(), user.Run();
                user.display.SwitchBack(), user.Run();
                user.TakeLog();  // some controls fire an event when another program becomes active
            }
            user.display.MovePointer(user.At({12, 10}));
            user.display.TurnWheel(1), user.Run();
            if (cancels) user.Key(VK_ESCAPE);
            SetFocus(user.document), user.Run();
            logs[switches] = user.TakeLog();
        }
        if (logs[0] != logs[1])
            AddFault(Options{panel}, TmsPlatform::ToUtf8(logs[1] + L"instead of " + logs[0]));
    }
}

// A program may disable a control for a moment while it handles a new value.
TEST_P(Contract, TheDocumentHasTheFocusWhileAControlIsDisabled) {
    if (!GetParam().keys) return;
    for (const wchar_t* const place : {panel, bar}) {
        ElementUser user(GetParam(), {place, L"Immediate", L"enable='{Available}'"});
        user.SetAvailable(1);
        user.TabInto();
        const HWND focus = GetFocus();
        user.SetAvailable(0);
        if (IsWindowEnabled(focus))
            continue;  // a button has no window of its own: the toolbar or panel has the focus
        if (GetFocus() != user.document) AddFault(user, "the document has no focus");
        user.SetAvailable(1);
        if (GetFocus() != focus) AddFault(user, "the control does not get the focus back");
    }
}

TEST_P(Contract, FocusIsVisible) {
    if (!GetParam().keys) return;
    for (const wchar_t* const place : {dialog, panel, bar})
        for (const bool dark : {false, true}) {
            Glazier::Schemes().Select(dark);
            ElementUser user(GetParam(), {place});
            user.Click(user.At({8, 8}, L"before"));
            const auto plain = user.TakePicture();
            user.display.MovePointer(user.RectOf().CenterPoint());
            user.Run(100);
            const auto hot = user.TakePicture();
            user.TabInto();
            const auto focused = user.TakePicture();
            Glazier::Schemes().Select(false);
            if (LooksAlike(focused, plain)) AddFault(user, "looks as without the focus");
            if (LooksAlike(focused, hot)) AddFault(user, "looks as under the pointer");
        }
}
