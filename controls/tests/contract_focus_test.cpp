// Which element has the focus, and how that is shown.

#include "controls/tests/contract_elements.h"
#include "platform/glazier/theme.h"

TEST_P(Contract, TheDocumentGetsTheFocusBack) {
    if (GetParam().traits & FillsPlace) return;
    ElementUser user(GetParam(), {bar});
    user.Choose(true);
    if (GetParam().traits & HasTextField) user.Key(VK_RETURN);
    if (!(GetParam().traits & IsList) && GetFocus() != user.document) AddFault(user, "after the mouse");
    if (!GetParam().keys) return;
    user.Choose(false);
    user.Key(VK_ESCAPE);
    user.Key(VK_ESCAPE);
    if (GetFocus() != user.document) AddFault(user, "after Escape");
}

// Also when its list was open: that closes meanwhile.
TEST_P(Contract, SwitchingBackRestoresTheFocus) {
    if (!(GetParam().traits & HasTextField)) return;
    ElementUser user(GetParam(), {bar});
    user.TabInto();
    user.Key(VK_DOWN, {VK_MENU});
    user.display.SwitchAway(), user.Run();
    user.display.SwitchBack(), user.Run();
    if (GetFocus() == user.document) AddFault(user, "the drawing has it");
}

// As when the width of a shape takes its creation back, and makes it again.
TEST_P(Contract, TheDocumentHasTheFocusWhileAControlIsDisabled) {
    if (!GetParam().keys) return;
    for (const wchar_t* const place : {panel, bar}) {
        ElementUser user(GetParam(), {place, L"Immediate", L"enable='{Available}'"});
        user.SetAvailable(1);
        user.TabInto();
        const HWND focus = GetFocus();
        user.SetAvailable(0);
        if (IsWindowEnabled(focus)) continue;  // of a bar or panel, where keys lead on from a button
        if (GetFocus() != user.document) AddFault(user, "the document has not");
        user.SetAvailable(1);
        if (GetFocus() != focus) AddFault(user, "they do not come back");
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
            if (LooksAlike(focused, plain)) AddFault(user, "nothing shows it");
            if (LooksAlike(focused, hot)) AddFault(user, "it looks as under the pointer");
        }
}
