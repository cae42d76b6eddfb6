// The native controls on the headless display: what the user does, and which notifications the parent gets.
#include "platform/comctl/basic.h"
#include "platform/comctl/combo-box.h"
#include "platform/comctl/edit.h"
#include "platform/comctl/image-list.h"
#include "platform/display.h"
#include "platform/drawing/gdi.h"
#include "platform/kernel/shell.h"
#include "platform/windows/input.h"
#include "platform/windows/painting.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "tests/support/user.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

using Codes = std::vector<int>;

// Drives native controls with synthetic pointer and key input and compares the codes that reach
// their parent with the expected order. SetUp creates the parent at (100, 100) and a button,
// `other`, to move the focus to. A test adds its control with Make, acts on it, and takes the
// codes recorded so far, which empties the list for its next step. The window procedure is a
// static function, so the codes and the optional handler it uses are static as well and are reset
// before each test. ComboTest builds on this with a filled combo box.
class ControlsTest : public UserTest {
protected:
    void SetUp() override {
        display.Reset();
        const WNDCLASSEXW parentClass{.lpfnWndProc = ParentProc, .lpszClassName = L"ControlsTestParent"};
        RegisterClassExW(&parentClass);
        // Both are static and outlive a test. A handler may refer to local variables of the test
        // that set it, so it must be gone before new windows can send codes.
        codes.clear();
        onCode = nullptr;
        parent = CreateWindowExW(0, L"ControlsTestParent", L"", WS_POPUP | WS_VISIBLE, 100, 100, 400, 300,
                                 nullptr, nullptr, nullptr, nullptr);
        SetForegroundWindow(parent);
        // Clicks at (340, 210) in the tests hit this button, which covers 300 to 380 across and
        // 200 to 224 down.
        other = Make(L"BUTTON", L"Other", WS_TABSTOP, {300, 200, 380, 224});
    }
    void TearDown() override {
        // This destroys the child controls too, so tests need not do it. A test that replaces the
        // parent must store the new one in `parent`.
        DestroyWindow(parent);
        display.Reset();
    }

    // The rectangle is relative to the parent and excludes its right and bottom edges: {10, 10,
    // 200, 34} gives a control of 190 by 24 pixels. The identifier is the same for each control,
    // so handlers can tell them apart only by their window handle.
    HWND Make(const wchar_t* name, const wchar_t* text, DWORD style, CRect rect) {
        return CreateWindowExW(0, name, text, WS_CHILD | WS_VISIBLE | style, rect.left, rect.top,
                               rect.Width(), rect.Height(), parent, reinterpret_cast<HMENU>(uintptr_t{7}),
                               nullptr, nullptr);
    }
    // The queued messages are handled before this returns, so the codes of the click can be
    // checked at once. Button 2 opens the context menu of an edit box.
    void Click(int x, int y, int button = 1) {  // relative to the parent
        display.Click({100 + x, 100 + y}, button);
        display.Run();
    }
    // Returns at most 199 characters, as the last place is for the terminating null. Longer texts
    // must be checked by their length.
    static std::wstring TextOf(HWND window) {
        wchar_t text[200] = {};
        GetWindowTextW(window, text, 200);
        return text;
    }
    static Codes TakeCodes() { return std::exchange(codes, {}); }

    // Records the code before it calls the handler. If the handler causes further codes, they are
    // therefore listed behind the one that caused them. WM_COMMAND without a window handle comes
    // from a menu or an accelerator and is not recorded.
    static LRESULT ParentProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_COMMAND && lParam) {
            // HIWORD is unsigned. The cast restores negative codes: 0xFFFF becomes -1, the value
            // of CBN_ERRSPACE.
            const int code = static_cast<int16_t>(HIWORD(wParam));
            codes.push_back(code);
            if (onCode) onCode(code, reinterpret_cast<HWND>(lParam));
            return 0;
        }
        // Scroll bars report by messages of their own, with the request in the low word. Both
        // kinds of codes share one list, so their order is kept.
        if (message == WM_HSCROLL || message == WM_VSCROLL) {
            codes.push_back(LOWORD(wParam));
            if (onCode) onCode(LOWORD(wParam), reinterpret_cast<HWND>(lParam));
            return 0;
        }
        return DefWindowProcW(window, message, wParam, lParam);
    }

    HWND parent = nullptr, other = nullptr;
    static inline Codes codes;
    // Runs while the control is still sending its notification, so it sees the state of the
    // control at this moment and may even change or destroy it.
    static inline std::function<void(int code, HWND control)> onCode;
};

TEST_F(ControlsTest, EditReportsOnlyChangesByTheUser) {
    const HWND edit = Make(L"EDIT", L"", ES_AUTOHSCROLL | WS_BORDER, {10, 10, 200, 34});
    SetWindowTextW(edit, L"by program");
    // Setting the text by program reports neither EN_UPDATE nor EN_CHANGE.
    EXPECT_EQ(TakeCodes(), Codes());

    Click(100, 20);
    EXPECT_EQ(TakeCodes(), Codes({EN_SETFOCUS}));
    // Selects everything, so the first typed letter replaces the old text. Three letters then give
    // three pairs of codes.
    Key('A', {VK_CONTROL});
    Type(L"one");
    EXPECT_EQ(TakeCodes(), Codes({EN_UPDATE, EN_CHANGE, EN_UPDATE, EN_CHANGE, EN_UPDATE, EN_CHANGE}));
    EXPECT_EQ(TextOf(edit), L"one");
    EXPECT_TRUE(SendMessageW(edit, EM_GETMODIFY));

    // The three letters and the replaced selection are undone together: one Ctrl+Z brings back the
    // whole former text, not "on".
    Key('Z', {VK_CONTROL});
    EXPECT_EQ(TextOf(edit), L"by program");
    SendMessageW(edit, EM_SETREADONLY, TRUE);
    Type(L"x");
    EXPECT_EQ(TextOf(edit), L"by program");

    // Drops the codes of undoing, so that the next list holds only those of the click.
    TakeCodes();
    Click(340, 210);
    // The focus moves when the mouse button goes down, the click is reported when it goes up.
    // Hence this order.
    EXPECT_EQ(TakeCodes(), Codes({EN_KILLFOCUS, BN_CLICKED}));
}

TEST_F(ControlsTest, EditSelectsWordsAndUsesTheClipboard) {
    const HWND edit = Make(L"EDIT", L"first second", ES_AUTOHSCROLL, {0, 0, 200, 24});
    SetFocus(edit);
    // A double click at the right edge of a word's last letter selects this word.
    for (const auto& [end, selected] : {std::pair(5, MAKELPARAM(0, 5)), {12, MAKELPARAM(6, 12)}}) {
        // Position 5 is the left edge of the blank behind "first", and 12 is the end of the text.
        // One pixel further left is still inside the last letter of the word.
        const LRESULT place = SendMessageW(edit, EM_POSFROMCHAR, static_cast<WPARAM>(end));
        display.DoubleClick({100 + GET_X_LPARAM(place) - 1, 100 + GET_Y_LPARAM(place) + 4});
        display.Run(600);
        EXPECT_EQ(SendMessageW(edit, EM_GETSEL), selected);
    }
    // Queued before the right click, because the menu runs its own message loop and Click returns
    // only after it has closed.
    display.QueueStep([&] { display.Key('T'); });  // chooses "Cut" in the menu
    Click(20, 10, 2);
    // The last double click left "second" selected, so Cut leaves "first ". Home and Shift+Insert
    // put the word in front of it.
    Key(VK_HOME);
    Key(VK_INSERT, {VK_SHIFT});
    EXPECT_EQ(TextOf(edit), L"secondfirst ");

    const HWND password = Make(L"EDIT", L"secret", ES_PASSWORD, {0, 40, 200, 64});
    SetFocus(password);
    SendMessageW(password, EM_SETSEL, 0, -1);
    // Copying from a password box must leave the clipboard alone. It still holds "second", which
    // then replaces the selected "secret".
    Key('C', {VK_CONTROL});
    Key('V', {VK_CONTROL});
    EXPECT_EQ(TextOf(password), L"second");

    SetFocus(edit);
    // The caret is still behind the pasted "second", so this word is deleted and not "first".
    Key(VK_BACK, {VK_CONTROL});
    EXPECT_EQ(TextOf(edit), L"first ") << "deletes a word";
    Key('A', {VK_CONTROL});
    Key(VK_BACK, {VK_CONTROL});
    EXPECT_EQ(TextOf(edit), L"") << "deletes the selection";
    // Brings back "first " and moves the caret in front of it, where the next text is pasted.
    Key('Z', {VK_CONTROL});
    Key(VK_HOME);
    const HWND lines = Make(L"EDIT", L"\r\none\r\ntwo", ES_MULTILINE, {0, 80, 200, 160});
    SendMessageW(lines, EM_SETSEL, 0, -1);
    SendMessageW(lines, WM_COPY, 0, 0);
    Key('V', {VK_CONTROL});
    EXPECT_EQ(TextOf(edit), L"onefirst ") << "the first line that is not empty";

    SetWindowTextW(lines, std::wstring(100000, L'1').c_str());  // more than can be pasted into `edit`
    SendMessageW(lines, EM_SETSEL, 0, -1);
    SendMessageW(lines, WM_COPY, 0, 0);
    Key('V', {VK_CONTROL});
    // The test demands only that the text does not grow by all 100000 characters. It does not fix
    // the exact limit.
    EXPECT_LT(GetWindowTextLengthW(edit), 40000);
}

TEST_F(ControlsTest, EditShowsTheCompositionOfAnInputMethod) {
    const HWND edit = Make(L"EDIT", L"one two", ES_AUTOHSCROLL, {0, 0, 200, 24});
    const auto compose = [this](const std::wstring& text, int caret) {
        display.Compose(text, caret);
        display.Run();
    };
    compose(L"x", 1);
    EXPECT_FALSE(display.GetTextInputArea()) << "no edit box has the focus";
    SetFocus(edit);
    // Selects "two", with the caret behind it. The composition is drawn from position 4 on with
    // its caret behind "ni", so this caret is further left, while the text itself still contains
    // "two".
    SendMessageW(edit, EM_SETSEL, 4, 7);
    TakeCodes();
    POINT before, after;
    GetCaretPos(&before);
    compose(L"nihao", 2);
    GetCaretPos(&after);
    EXPECT_LT(after.x, before.x) << "replaces the selected word";
    EXPECT_EQ(TextOf(edit), L"one two");
    EXPECT_EQ(TakeCodes(), Codes()) << "the composition is not final";

    // An input method finishes in two steps: the composition becomes empty, then the final
    // characters arrive like typed ones.
    compose(L"", 0);
    Type(L"你好");
    EXPECT_EQ(TextOf(edit), L"one 你好");
    Key('Z', {VK_CONTROL});
    Key('Z', {VK_CONTROL});
    EXPECT_EQ(TextOf(edit), L"one two");

    // An empty composition with no characters after it is a cancellation. The selected "two" must
    // then still be in the text.
    compose(L"ni", 2);
    compose(L"", 0);
    EXPECT_EQ(TextOf(edit), L"one two") << "the composition was cancelled";

    compose(L"ni", 2);
    TakeCodes();
    // The program may replace the text during a composition. Neither the text nor the codes show
    // the unfinished part, and the final character lands at the new caret position, 5.
    SetWindowTextW(edit, L"news ");
    SendMessageW(edit, EM_SETSEL, 5, 5);
    EXPECT_EQ(TextOf(edit), L"news ");
    EXPECT_EQ(TakeCodes(), Codes()) << "the composition continues";
    compose(L"", 0);
    Type(L"你");
    EXPECT_EQ(TextOf(edit), L"news 你");
    SetWindowTextW(edit, L"one two");

    // When the user moves the caret or the focus, the composition becomes part of the text.
    SendMessageW(edit, EM_SETSEL, 7, 7);
    compose(L"한", 1);
    // Home first makes the character part of the text at position 7 and then moves the caret to 0.
    // The next composition therefore begins in front of "one".
    Key(VK_HOME);
    EXPECT_EQ(TextOf(edit), L"one two한");
    compose(L"글", 1);
    // A new size must not end or lose the composition. It becomes text only by the click on the
    // other button.
    SetWindowPos(edit, nullptr, 0, 0, 190, 24, SWP_NOMOVE | SWP_NOZORDER);
    Click(340, 210);
    EXPECT_EQ(TextOf(edit), L"글one two한");
    EXPECT_FALSE(display.GetTextInputArea());

    // Passwords and menus disable input methods.
    SetFocus(Make(L"EDIT", L"", ES_PASSWORD, {0, 40, 200, 64}));
    EXPECT_FALSE(display.GetTextInputArea());
    // These steps run while the context menu is open. Escape closes it, and the edit box, which
    // got the focus by the right click, accepts input methods again.
    display.QueueStep([&] {
        EXPECT_FALSE(display.GetTextInputArea());
        display.Key(VK_ESCAPE);
    });
    Click(20, 10, 2);
    EXPECT_TRUE(display.GetTextInputArea());
    // Takes the input context from the children of the parent, so the edit box loses it although
    // it keeps the focus.
    ImmAssociateContextEx(parent, nullptr, IACE_CHILDREN);
    EXPECT_FALSE(display.GetTextInputArea());

    // The dialog is created hidden and its edit box gets the focus before it is shown. Showing it
    // must be enough to enable the input method. It is owned by the parent and no child of it, so
    // the call above does not concern it.
    const HWND dialog = CreateWindowExW(0, L"ControlsTestParent", L"", WS_POPUP, 500, 100, 200, 100, parent,
                                        nullptr, nullptr, nullptr);
    SetFocus(CreateWindowExW(0, L"EDIT", L"", WS_CHILD | WS_VISIBLE, 0, 0, 200, 24, dialog, nullptr, nullptr,
                             nullptr));
    ShowWindow(dialog, SW_SHOW);
    EXPECT_TRUE(display.GetTextInputArea()) << "even for the first key";
}

TEST_F(ControlsTest, CompositionIsShownInAPopupForOtherWindows) {
    SetFocus(parent);
    CreateCaret(parent, nullptr, 1, 16);
    // The caret is at (150, 150) on the screen and one pixel wide. The pixel tested below lies
    // just beside it, so a blinking caret cannot change it, but the filled squares of the
    // composition cover it.
    SetCaretPos(50, 50);
    display.Run();
    const SkColor before = display.GetPixel({151, 152});
    display.Compose(L"\u25A0\u25A0", 2);
    display.Run();
    EXPECT_NE(display.GetPixel({151, 152}), before);
    display.Compose(L"", 0);
    display.Run();
    EXPECT_EQ(display.GetPixel({151, 152}), before);
}

TEST_F(ControlsTest, EditSupportsTextFromTheRight) {
    const HWND edit = Make(L"EDIT", L"\u05D0\u05D1\u05D2 \u05D3", ES_AUTOHSCROLL, {0, 0, 200, 24});
    // The low word is the beginning of the selection. It is the caret position only while nothing
    // is selected.
    const auto caret = [&] { return SendMessageW(edit, EM_GETSEL) & 0xFFFF; };
    const auto placeOf = [&](size_t position) {
        return GET_X_LPARAM(SendMessageW(edit, EM_POSFROMCHAR, position));
    };
    // Positions count in reading order, so in Hebrew a higher position is further left.
    EXPECT_GT(placeOf(0), placeOf(1));
    EXPECT_NEAR(placeOf(0), 200, 10) << "the text begins at the right";
    Click(placeOf(1), 12);
    EXPECT_EQ(caret(), 1);
    // Left goes forward in this text, from 1 to 2. Shift+Right goes back to 1 and so selects the
    // second letter, which Delete removes.
    Key(VK_LEFT);
    EXPECT_EQ(caret(), 2);
    Key(VK_RIGHT, {VK_SHIFT});
    Key(VK_DELETE);
    EXPECT_EQ(TextOf(edit), L"\u05D0\u05D2 \u05D3");
    Click(199, 12);  // before the first letter: Hebrew begins at the right
    Type(L"\u05EA");
    EXPECT_EQ(TextOf(edit), L"\u05EA\u05D0\u05D2 \u05D3");
    // Two pixels left of position 1 is inside the second letter. The word reaches from 0 to the
    // blank at 3.
    display.DoubleClick({100 + placeOf(1) - 2, 112});
    display.Run();
    EXPECT_EQ(SendMessageW(edit, EM_GETSEL), MAKELPARAM(0, 3));

    // A hundred letters are wider than the box. Both directions must behave alike, only mirrored:
    // Hebrew begins at the right edge, 200, digits at the left edge, 0.
    for (const auto& [letter, beginning] : {std::pair(L'\u05D0', 200), {L'1', 0}}) {
        SetWindowTextW(edit, std::wstring(100, letter).c_str());
        EXPECT_NEAR(placeOf(0), beginning, 10) << "the beginning is visible";
        SetFocus(edit);
        Key(VK_END);
        EXPECT_GT(std::abs(placeOf(0) - beginning), 100);
        SetFocus(other);
        EXPECT_NEAR(placeOf(0), beginning, 10) << "the beginning is visible again without the focus";
        SetFocus(edit);
        SendMessageW(edit, EM_SETSEL, 0, -1);
        SendMessageW(edit, EM_SCROLLCARET, 0, 0);
        EXPECT_NEAR(placeOf(0), beginning, 10) << "the beginning is visible if all text is selected";
    }
    // The first letter decides the direction, so this mixed text begins at the left.
    SetWindowTextW(edit, L"a\u05D0");
    EXPECT_NEAR(placeOf(0), 0, 10);
}

TEST_F(ControlsTest, MultiLineEditMovesByShownLines) {
    const HWND edit =
        Make(L"EDIT", L"one two three four\r\nlast", ES_MULTILINE | ES_AUTOVSCROLL, {0, 0, 70, 120});
    SetFocus(edit);
    // Wrapped lines count as lines of their own. The text has two paragraphs, so more than 2
    // proves that it was wrapped.
    EXPECT_GT(SendMessageW(edit, EM_GETLINECOUNT), 2);
    Key(VK_DOWN);
    const LRESULT second = SendMessageW(edit, EM_GETSEL);
    // The first paragraph is 18 characters long. A position between 2 and 18 is in its second
    // shown line, not in "last".
    EXPECT_GT(LOWORD(static_cast<uintptr_t>(second)), 2);
    EXPECT_LT(LOWORD(static_cast<uintptr_t>(second)), 18);
    Key(VK_END, {VK_CONTROL});
    Key(VK_RETURN);
    Type(L"x");
    EXPECT_EQ(TextOf(edit), L"one two three four\r\nlast\r\nx");
    // The first Backspace deletes "x", the second deletes "\\r\\n" as a unit.
    Key(VK_BACK);
    Key(VK_BACK);
    EXPECT_EQ(TextOf(edit), L"one two three four\r\nlast");

    SetWindowTextW(edit, std::wstring(200, L'x').c_str());
    for (const int key : {VK_END, VK_HOME}) {
        Key(key, {VK_CONTROL});
        // The place of the first character tells how far the text is scrolled. It is compared at
        // the end and at the beginning of the text.
        const LRESULT beginning = SendMessageW(edit, EM_POSFROMCHAR, 0);
        SendMessageW(edit, EM_SETSEL, 0, -1);
        SendMessageW(edit, EM_SCROLLCARET);
        EXPECT_EQ(SendMessageW(edit, EM_POSFROMCHAR, 0), beginning) << "selecting all text does not scroll";
    }
}

TEST_F(ControlsTest, CaretReachesTheEndOfLinesWrappedWithoutBlanks) {
    const HWND edit = Make(L"EDIT", std::wstring(30, L'\u4E2D').c_str(), ES_MULTILINE, {0, 0, 100, 120});
    SetFocus(edit);
    const auto caret = [&] { return SendMessageW(edit, EM_GETSEL) & 0xFFFF; };
    Key(VK_END);
    // This position is both the end of the first line and the beginning of the second.
    // EM_POSFROMCHAR gives the place in the second line, but after End the caret stands in the
    // first, so Home leads back to 0.
    const LRESULT end = caret();
    EXPECT_GT(end, 2);
    EXPECT_GT(GET_Y_LPARAM(SendMessageW(edit, EM_POSFROMCHAR, static_cast<WPARAM>(end))), 0);
    Key(VK_HOME);
    EXPECT_EQ(caret(), 0);
    Click(99, 4);
    EXPECT_EQ(caret(), end);
    // All letters are equally wide. If 7 fit into a line, End gives 7, Down goes to the end of the
    // second line, 14, and Home back to 7.
    Key(VK_DOWN);
    EXPECT_EQ(caret(), 2 * end);
    Key(VK_HOME);
    EXPECT_EQ(caret(), end);
}

TEST_F(ControlsTest, BlanksBehindAFullLineMoveNeitherItsLettersNorTheCaretOutOfTheBox) {
    for (const wchar_t* const letter : {L"x", L"\u05D0"}) {
        const HWND edit = Make(L"EDIT", L"", ES_MULTILINE, {0, 0, 100, 120});
        SetFocus(edit);
        while (SendMessageW(edit, EM_GETLINECOUNT) < 2) Type(letter);
        // The last letter caused the wrap. Without it the line is as full as it can be, and the
        // blanks typed next no longer fit.
        Key(VK_BACK);
        const LRESULT beginning = SendMessageW(edit, EM_POSFROMCHAR, 0);
        Type(L"    ");
        EXPECT_EQ(SendMessageW(edit, EM_POSFROMCHAR, 0), beginning) << letter;
        POINT caret;
        GetCaretPos(&caret);
        EXPECT_TRUE(caret.x >= 0 && caret.x <= 100) << letter << caret.x;
    }
}

TEST_F(ControlsTest, BackspaceDeletesTheLastTypedCharacter) {
    const HWND edit = Make(L"EDIT", L"", ES_MULTILINE, {0, 0, 100, 120});
    SetFocus(edit);
    // Only the vowel sign at the end of the Thai and the Hindi text is deleted, not the whole
    // syllable. An emoji with its skin tone, and a line break, go as a whole.
    const struct {
        const wchar_t *before, *after;
    } cases[] = {{L"\u0E19\u0E49\u0E33", L"\u0E19\u0E49"},
                 {L"\u0939\u093F", L"\u0939"},
                 {L"x\U0001F44D\U0001F3FD", L"x"},
                 {L"x\r\n", L"x"}};
    for (const auto& [before, after] : cases) {
        SetWindowTextW(edit, before);
        Key(VK_END, {VK_CONTROL});
        Key(VK_BACK);
        EXPECT_EQ(TextOf(edit), after);
    }
}

TEST_F(ControlsTest, ButtonsChangeTheirStateBeforeTheyReport) {
    const HWND check = Make(L"BUTTON", L"Check", BS_AUTO3STATE, {0, 0, 100, 24});
    std::vector<LRESULT> states;
    // Asks for the state from inside the notification. Three clicks, by pointer, message and key,
    // must already show checked (1), indeterminate (2) and unchecked (0).
    onCode = [&](int, HWND control) { states.push_back(SendMessageW(control, BM_GETCHECK)); };
    Click(10, 10);
    SendMessageW(check, BM_CLICK);
    Key(VK_SPACE);
    EXPECT_EQ(states, std::vector<LRESULT>({1, 2, 0}));

    // A press that is released outside the button is no click.
    display.MovePointer({110, 110});
    display.PressButton();
    display.MovePointer({300, 300});
    display.ReleaseButton();
    display.Run();
    // A click would have changed the state from 0 to 1.
    EXPECT_EQ(SendMessageW(check, BM_GETCHECK), 0);
}

TEST_F(ControlsTest, ArrowKeysSelectRadioButtonsButTabDoesNot) {
    const HWND first = Make(L"BUTTON", L"First", BS_RADIOBUTTON, {0, 0, 100, 24});
    const HWND second = Make(L"BUTTON", L"Second", BS_RADIOBUTTON, {0, 30, 100, 54});
    const auto moveFocusByKey = [&](HWND from, int key, HWND to) {
        SetFocus(from);
        display.PressKey(key);
        display.Run();
        SetFocus(to);  // dialogs move the focus before the key is released
        display.ReleaseKey(key);
        display.Run();
        return TakeCodes();
    };
    // The arrow key was pressed in one radio button and released in another, which counts as
    // choosing the second. Tab does not, nor does an arrow key that was pressed in a push button.
    EXPECT_EQ(moveFocusByKey(first, VK_DOWN, second), Codes({BN_CLICKED}));
    EXPECT_EQ(moveFocusByKey(first, VK_TAB, second), Codes());
    EXPECT_EQ(moveFocusByKey(other, VK_DOWN, first), Codes());
}

class ComboTest : public ControlsTest {
protected:
    // The order of the rows depends on the style: with CBS_SORT it is alpha, beta, gamma, without
    // it beta, alpha, gamma. Row numbers in the tests rely on this.
    HWND MakeCombo(DWORD style) {
        const HWND combo = Make(L"COMBOBOX", L"", style | WS_BORDER | WS_VSCROLL, {10, 10, 160, 34});
        for (const wchar_t* text : {L"beta", L"alpha", L"gamma"})
            SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text));
        return combo;
    }
    // The list is a window of its own and its place is in screen coordinates, so tests click it
    // through `display` and not with Click.
    static CRect ListRect(HWND combo) {
        COMBOBOXINFO info;
        GetComboBoxInfo(combo, &info);
        CRect rect;
        GetWindowRect(info.hwndList, &rect);
        return rect;
    }
};

TEST_F(ComboTest, ChoiceAndCancelAreReportedOnceInOrder) {
    const HWND combo = MakeCombo(CBS_DROPDOWNLIST | CBS_SORT);
    // A start of -1 searches from the first row, and upper and lower case are the same. Sorted,
    // "alpha" is row 0.
    EXPECT_EQ(
        SendMessageW(combo, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), reinterpret_cast<LPARAM>(L"ALPHA")),
        0);
    SendMessageW(combo, CB_SETCURSEL, 2);
    EXPECT_EQ(TakeCodes(), Codes());

    Click(50, 20);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SETFOCUS, CBN_DROPDOWN}));
    const CRect list = ListRect(combo);
    display.Click({list.left + 20, list.top + 5});
    display.Run();
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    EXPECT_EQ(TextOf(combo), L"alpha");

    Key(VK_F4);
    Key(VK_DOWN);
    EXPECT_TRUE(SendMessageW(combo, CB_GETDROPPEDSTATE));
    // Escape drops the row marked by Down. Row 0 stays chosen and CBN_SELCHANGE is not sent.
    Key(VK_ESCAPE);
    EXPECT_EQ(TakeCodes(), Codes({CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP}));
    EXPECT_EQ(SendMessageW(combo, CB_GETCURSEL), 0);

    // With the list closed, an arrow key chooses the next row at once, so there is no CBN_CLOSEUP.
    Key(VK_DOWN);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDOK, CBN_SELCHANGE}));

    // A click elsewhere closes the list, and still reaches the window that was clicked.
    Key(VK_F4);
    TakeCodes();
    Click(340, 210);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDCANCEL, CBN_CLOSEUP, CBN_KILLFOCUS, BN_CLICKED}));

    SetFocus(combo);
    Key(VK_F4);
    // Here a key has marked another row first. Clicking elsewhere now accepts it, while in the
    // step before, with no row marked anew, it cancelled.
    Key(VK_DOWN);
    TakeCodes();
    Click(340, 210);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE, CBN_KILLFOCUS, BN_CLICKED}));

    // A Cancel button has WS_EX_NOACTIVATE. A click on it closes the list without choosing the marked row.
    SetWindowLongPtrW(other, GWL_EXSTYLE, WS_EX_NOACTIVATE);
    SetFocus(combo);
    Key(VK_F4);
    Key(VK_UP);
    TakeCodes();
    Click(340, 210);
    // CBN_KILLFOCUS is missing because this button does not take the focus.
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDCANCEL, CBN_CLOSEUP, BN_CLICKED}));
}

TEST_F(ComboTest, HandlersMayCloseTheList) {
    const HWND combo = MakeCombo(CBS_DROPDOWNLIST);
    // The handler asks for the same ending that is just being reported. The combo must not report
    // it a second time.
    onCode = [](int code, HWND control) {
        if (code == CBN_SELENDOK) SendMessageW(control, WM_TAMSOCOMBO_ACCEPT);
        if (code == CBN_SELENDCANCEL) SendMessageW(control, WM_TAMSOCOMBO_CANCEL);
    };
    SetFocus(combo);
    Key(VK_F4);
    Key(VK_DOWN);
    TakeCodes();
    SendMessageW(combo, WM_TAMSOCOMBO_ACCEPT);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    // The list is closed already, so there is nothing to accept or report.
    SendMessageW(combo, WM_TAMSOCOMBO_ACCEPT);
    EXPECT_EQ(TakeCodes(), Codes());

    onCode = [](int code, HWND control) {
        // The combo is destroyed while it waits for its own notification to return.
        if (code == CBN_SELENDOK) DestroyWindow(control);
    };
    Key(VK_F4);
    Key(VK_RETURN);
    EXPECT_FALSE(IsWindow(combo));
}

TEST_F(ComboTest, MovesToAnotherFrameWithItsList) {
    const HWND combo = MakeCombo(CBS_DROPDOWNLIST), former = parent;
    // Opens the list once under the former parent. It must still work after that parent has been
    // destroyed.
    Click(50, 20);
    Key(VK_ESCAPE);
    parent = CreateWindowExW(0, L"ControlsTestParent", L"", WS_POPUP | WS_VISIBLE, 100, 100, 400, 300,
                             nullptr, nullptr, nullptr, nullptr);
    SetParent(combo, parent);
    DestroyWindow(former);
    Click(50, 20);
    const CRect list = ListRect(combo);
    display.Click({list.left + 20, list.top + 5});
    display.Run();
    EXPECT_EQ(TextOf(combo), L"beta");
}

TEST_F(ComboTest, EditAndListShareTheFocus) {
    const HWND combo = MakeCombo(CBS_DROPDOWN | CBS_AUTOHSCROLL);
    SetFocus(combo);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SETFOCUS}));
    SendMessageW(combo, CB_SETCURSEL, 1);
    // The high word, 0xFFFF, is the end and means the end of the text. Row 1 is "alpha", so the
    // selection is 0 to 5 and the next letter replaces it all.
    SendMessageW(combo, CB_SETEDITSEL, 0, 0xFFFF0000);
    EXPECT_EQ(SendMessageW(combo, CB_GETEDITSEL), MAKELPARAM(0, 5));
    Type(L"b");
    EXPECT_EQ(TakeCodes(), Codes({CBN_EDITUPDATE, CBN_EDITCHANGE}));
    // Edited text belongs to no row until one is chosen again.
    EXPECT_EQ(SendMessageW(combo, CB_GETCURSEL), CB_ERR);
    EXPECT_EQ(TextOf(combo), L"b");

    Key(VK_DOWN, {VK_MENU});
    // The list opened at the row that begins with the typed "b", so Return takes "beta".
    Key(VK_RETURN);
    EXPECT_EQ(TakeCodes(), Codes({CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    EXPECT_EQ(TextOf(combo), L"beta");

    // Text that was typed while the list is open stays when the combo loses the focus.
    Key(VK_F4);
    Type(L"own");
    TakeCodes();
    SetFocus(other);
    EXPECT_EQ(TakeCodes(), Codes({CBN_SELENDCANCEL, CBN_CLOSEUP, CBN_KILLFOCUS}));
    EXPECT_EQ(TextOf(combo), L"own");

    SetFocus(combo);
    Key(VK_F4);
    Type(L"ALPHA");
    Click(340, 210);
    EXPECT_EQ(TextOf(combo), L"ALPHA") << "the typed text is not replaced by that of the row";
}

TEST_F(ControlsTest, ScrollBarLeavesItsPositionToItsParent) {
    const HWND bar = Make(L"SCROLLBAR", L"", SBS_VERT, {0, 0, 17, 200});
    SCROLLINFO info{.fMask = SIF_ALL, .nMax = 99, .nPage = 20};
    SetScrollInfo(bar, SB_CTL, &info, TRUE);
    SetScrollPos(bar, SB_CTL, 500, TRUE);
    // The highest position is nMax - nPage + 1 = 99 - 20 + 1 = 80, so 500 becomes 80.
    EXPECT_EQ(GetScrollPos(bar, SB_CTL), 80);
    SetScrollPos(bar, SB_CTL, 0, TRUE);

    Click(8, 195);
    EXPECT_EQ(TakeCodes(), Codes({SB_LINEDOWN, SB_ENDSCROLL}));
    // The bar only asks for a line down. This parent does not set a position, so it stays 0.
    EXPECT_EQ(GetScrollPos(bar, SB_CTL), 0);

    std::vector<int> tracked;
    onCode = [&](int code, HWND control) {
        info = {.fMask = SIF_ALL};
        GetScrollInfo(control, SB_CTL, &info);
        // While the thumb is dragged, its place is in nTrackPos and nPos keeps the old position.
        if (code == SB_THUMBTRACK) tracked.push_back(info.nTrackPos);
        EXPECT_EQ(info.nPos, 0);
    };
    display.MovePointer({108, 120});
    display.PressButton();
    display.Run();
    // Far below the bar's range for the thumb, so the tracked position stops at 80.
    display.MovePointer({108, 300});
    display.Run();
    display.ReleaseButton();
    display.Run();
    EXPECT_EQ(TakeCodes(), Codes({SB_THUMBTRACK, SB_THUMBPOSITION, SB_ENDSCROLL}));
    EXPECT_EQ(tracked, std::vector<int>({80}));

    onCode = nullptr;
    display.MovePointer({108, 110});
    EnableScrollBar(bar, SB_CTL, ESB_DISABLE_BOTH);
    display.PressButton();
    display.ReleaseButton();
    display.Run();
    EXPECT_EQ(TakeCodes(), Codes());
}

TEST_F(ControlsTest, AScrollBarWithNothingToScrollLooksDisabled) {
    const HWND bar = Make(L"SCROLLBAR", L"", SBS_HORZ, {10, 10, 100, 26});
    display.Run();
    // A new scroll bar has an empty range. Its picture must not change when both arrows are then
    // disabled.
    const SkBitmap shown = display.GetDesktop();
    EnableScrollBar(bar, SB_CTL, ESB_DISABLE_BOTH);
    display.Run();
    const SkBitmap disabled = display.GetDesktop();
    EXPECT_EQ(memcmp(shown.getPixels(), disabled.getPixels(), disabled.computeByteSize()), 0);
}

TEST_F(ControlsTest, ResizedControlIsRepaintedCompletely) {
    const HWND bar = Make(L"SCROLLBAR", L"", SBS_HORZ, {10, 10, 100, 26});
    display.Run();
    MoveWindow(bar, 10, 10, 160, 40, TRUE);
    display.Run();
    const SkBitmap shown = display.GetDesktop();
    // Paints the whole bar once more. If resizing had left old pixels, the two pictures would
    // differ.
    RedrawWindow(bar, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    display.Run();
    const SkBitmap whole = display.GetDesktop();
    EXPECT_EQ(memcmp(shown.getPixels(), whole.getPixels(), whole.computeByteSize()), 0);
}

TEST_F(ControlsTest, ProgressKeepsItsPositionInTheRange) {
    const HWND bar = Make(L"msctls_progress32", L"", PBS_SMOOTH, {0, 0, 100, 20});
    SendMessageW(bar, PBM_SETPOS, 90);
    // The low word is the minimum, the high word the maximum. The position 90 no longer fits and
    // becomes 50. Later 0 becomes 10.
    SendMessageW(bar, PBM_SETRANGE, 0, MAKELPARAM(10, 50));
    EXPECT_EQ(SendMessageW(bar, PBM_GETPOS), 50);
    SendMessageW(bar, PBM_SETPOS, 0);
    EXPECT_EQ(SendMessageW(bar, PBM_GETPOS), 10);
}

TEST(ImageList, AddsMaskedImagesAndIgnoresInvalidHandles) {
    const DWORD pixels[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFFFF0000};  // red, green, blue, red
    const HBITMAP strip = CreateBitmap(4, 1, 1, 32, pixels);
    // Images are two pixels wide, so the strip gives two: red and green, then blue and red. Red is
    // the mask colour.
    const HIMAGELIST list = ImageList_Create(2, 1, ILC_COLOR32 | ILC_MASK, 0, 1);
    EXPECT_EQ(ImageList_AddMasked(list, strip, RGB(255, 0, 0)), 0);
    EXPECT_EQ(ImageList_GetImageCount(list), 2);

    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP target = CreateCompatibleBitmap(dc, 2, 1);
    const HGDIOBJ former = SelectObject(dc, target);
    PatBlt(dc, 0, 0, 2, 1, WHITENESS);
    EXPECT_TRUE(ImageList_Draw(list, 1, dc, 0, 0, ILD_TRANSPARENT));
    EXPECT_EQ(GetPixel(dc, 0, 0), RGB(0, 0, 255));
    // The second pixel of image 1 is red and thus transparent, so the white background stays.
    EXPECT_EQ(GetPixel(dc, 1, 0), RGB(255, 255, 255));
    // A bitmap cannot be deleted while it is selected into a device context.
    SelectObject(dc, former);
    DeleteObject(target);
    DeleteDC(dc);
    DeleteObject(strip);

    EXPECT_EQ(ImageList_Create(0, 16, 0, 0, 1), nullptr);
    EXPECT_TRUE(ImageList_Destroy(list));
    // A destroyed list is recognised by its handle, so using it again fails and does not crash.
    EXPECT_FALSE(ImageList_Destroy(list));
    EXPECT_FALSE(ImageList_Draw(list, 0, nullptr, 0, 0, 0));
}

}  // namespace
