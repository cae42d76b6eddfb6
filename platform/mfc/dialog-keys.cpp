/*
 * Gives a dialog its keyboard control. AfxIsDialogMessage asks the control that a key is meant for
 * whether it wants the key; if not, Tab, arrows, Return, Escape and mnemonic letters become focus
 * changes, clicks and WM_COMMAND messages. Messages for the dialog that remain are translated and
 * dispatched. The searches for tab stops, the default button and mnemonics share one walk over the
 * usable controls, so their z-order decides which one comes first.
 */
#include "platform/mfc/dialog-keys.h"

#include "platform/comctl/basic.h"
#include "platform/comctl/edit.h"
#include "platform/kernel/text.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/windows/input.h"
#include "platform/windows/menus.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <vector>

namespace {

DWORD StyleOf(HWND window) { return static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE)); }
// Unlike IsWindowVisible, ignores hidden parents: a dialog chooses its first control before it is shown.
bool CanBeUsed(HWND window) { return (StyleOf(window) & (WS_VISIBLE | WS_DISABLED)) == WS_VISIBLE; }

int DialogCode(HWND window, WPARAM key = 0, MSG* message = nullptr) {
    return static_cast<int>(SendMessageW(window, WM_GETDLGCODE, key, reinterpret_cast<LPARAM>(message)));
}

// Visits a container before its contents, and skips a hidden or disabled one together with them.
// The walk cannot be stopped early, so callers that search ignore the rest once they have a
// result.
template <class F>
void ForEachControl(HWND parent, F&& use) {
    for (HWND child = GetTopWindow(parent); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!CanBeUsed(child)) continue;
        use(child);
        if (static_cast<DWORD>(GetWindowLongW(child, GWL_EXSTYLE)) & WS_EX_CONTROLPARENT)
            ForEachControl(child, use);
    }
}

// `focus` may be null. Its control is included even if it is no tab stop, so that Tab continues from there.
std::vector<HWND> TabStops(HWND dialog, HWND focus) {
    std::vector<HWND> stops;
    ForEachControl(dialog, [&](HWND control) {
        // The IsChild test covers a control such as a combo box whose inner edit field has the
        // focus: the walk does not enter it without WS_EX_CONTROLPARENT.
        if (StyleOf(control) & WS_TABSTOP || control == focus || (focus && IsChild(control, focus)))
            stops.push_back(control);
    });
    // A control with tab stops inside is no tab stop itself.
    std::erase_if(stops, [&](HWND stop) {
        return std::ranges::any_of(stops, [stop](HWND other) { return other && IsChild(stop, other); });
    });
    return stops;
}

void FocusControl(HWND control) {
    SetFocus(control);
    // A control may pass the focus on while it receives it, so the text is selected only if the
    // focus stayed there.
    if (GetFocus() == control && (DialogCode(control) & DLGC_HASSETSEL))
        SendMessageW(control, EM_SETSEL, 0, -1);
}

void MoveByTab(HWND dialog, HWND focus, bool back) {
    const std::vector<HWND> stops = TabStops(dialog, focus);
    if (stops.empty()) return;
    const auto at =
        std::ranges::find_if(stops, [focus](HWND stop) { return stop == focus || IsChild(stop, focus); });
    const size_t count = stops.size();
    size_t next = back ? count - 1 : 0;
    // Adding count - 1 steps back without a negative index: with 4 stops, going back from 0 gives
    // (0 + 3) % 4 = 3. If the focus is in none of the stops, Tab starts at the first and Shift+Tab
    // at the last.
    if (at != stops.end()) next = (static_cast<size_t>(at - stops.begin()) + (back ? count - 1 : 1)) % count;
    FocusControl(stops[next]);
}

// Moves the focus to the next or previous control of the group. If that is an automatic radio button, also
// selects it.
void MoveInGroup(HWND focus, bool back) {
    std::vector<HWND> group;
    bool found = false;
    for (HWND control = GetTopWindow(GetParent(focus)); control; control = GetWindow(control, GW_HWNDNEXT)) {
        // WS_GROUP marks the first control of a group. For A (group), B, C (group), D, E (group)
        // and the focus on D, the list restarts at C and ends before E, leaving C and D. `found`
        // is set after this test, so a focused control that starts a group does not end it.
        if (StyleOf(control) & WS_GROUP) {
            if (found) break;
            group.clear();
        }
        found |= control == focus;
        if (control == focus || (CanBeUsed(control) && !(DialogCode(control) & DLGC_STATIC)))
            group.push_back(control);
    }
    if (!found || group.size() < 2) return;
    const size_t at = static_cast<size_t>(std::ranges::find(group, focus) - group.begin());
    const HWND next = group[(at + (back ? group.size() - 1 : 1)) % group.size()];
    FocusControl(next);
    if ((DialogCode(next) & DLGC_RADIOBUTTON) && (StyleOf(next) & BS_TYPEMASK) == BS_AUTORADIOBUTTON)
        SendMessageW(next, BM_CLICK);
}

void SendCommand(HWND dialog, int id, HWND control) {
    // Null is allowed: Escape sends IDCANCEL even if the dialog has no such button. If the button
    // exists but is disabled, nothing is sent.
    if (control && !IsWindowEnabled(control)) return;
    SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(static_cast<UINT>(id), BN_CLICKED),
                 reinterpret_cast<LPARAM>(control));
}

void PressReturn(HWND dialog, HWND focus) {
    WriteChoice();
    if (!IsWindow(dialog)) return;
    // A push button with the focus wins over the default button. If there is neither, IDOK is
    // sent.
    HWND button = DialogCode(focus) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON) ? focus : nullptr;
    if (!button)
        ForEachControl(dialog, [&](HWND control) {
            if (!button && (DialogCode(control) & DLGC_DEFPUSHBUTTON)) button = control;
        });
    if (button)
        SendCommand(dialog, GetDlgCtrlID(button), button);
    else
        SendCommand(dialog, IDOK, GetDlgItem(dialog, IDOK));
}

wchar_t MnemonicOf(HWND control) {
    std::vector<wchar_t> text(static_cast<size_t>(GetWindowTextLengthW(control)) + 1);
    const size_t length =
        static_cast<size_t>(GetWindowTextW(control, text.data(), static_cast<int>(text.size())));
    return TmsWindows::GetMnemonic({text.data(), length});
}

// A matching static control is only a label, and the next tab stop after it becomes the target,
// which gets the focus but no click. Controls that take text are not compared, because their text
// is content, not a caption. `isLatin` limits the second attempt to one.
bool PressMnemonic(HWND dialog, wchar_t letter, bool isLatin = false) {
    const wchar_t wanted = TmsKernel::FoldCase(letter);
    if (!wanted || TmsKernel::IsBlank(wanted)) return false;
    HWND label = nullptr, target = nullptr;
    ForEachControl(dialog, [&](HWND control) {
        if (target) return;
        const int code = DialogCode(control);
        if (label) {
            if (StyleOf(control) & WS_TABSTOP) target = control;  // the control that the label describes
        } else if (!(code & (DLGC_HASSETSEL | DLGC_WANTCHARS)) && MnemonicOf(control) == wanted) {
            (code & DLGC_STATIC ? label : target) = control;
        }
    });
    if (!target) return !isLatin && PressMnemonic(dialog, TmsWindows::ToLatinCharacter(letter), true);
    FocusControl(target);
    if (!label &&
        (DialogCode(target) & (DLGC_BUTTON | DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON | DLGC_RADIOBUTTON)))
        SendMessageW(target, BM_CLICK);
    return true;
}

// First asks each container that the dialog hosts, because only the container knows the letters of its items.
bool HandleMnemonic(HWND dialog, MSG* message) {
    for (HWND child = GetTopWindow(dialog); child; child = GetWindow(child, GW_HWNDNEXT))
        if (CanBeUsed(child) && SendMessageW(child, WM_PRESSMNEMONIC, 0, reinterpret_cast<LPARAM>(message)))
            return true;
    const int key = static_cast<int>(message->wParam);
    // WM_SYSKEYDOWN carries a virtual key, not a character, so the letter has to be worked out
    // first.
    return PressMnemonic(dialog, GetKeyContext().GetChar(key, IsDown(VK_SHIFT)));
}

bool HandleKey(HWND dialog, MSG* message) {
    const HWND focus = message->hwnd;
    const int key = static_cast<int>(message->wParam);
    const int code = DialogCode(focus, message->wParam, message);
    if (code & DLGC_WANTALLKEYS || UsesKey(code, message->wParam)) return false;
    switch (key) {
        case VK_TAB:
            MoveByTab(dialog, focus, GetKeyState(VK_SHIFT) & 0x8000);
            return true;
        case VK_LEFT:
        case VK_UP:
        case VK_RIGHT:
        case VK_DOWN:
            MoveInGroup(focus, key == VK_LEFT || key == VK_UP);
            return true;
        case VK_ESCAPE:
            return SendCommand(dialog, IDCANCEL, GetDlgItem(dialog, IDCANCEL)), true;
        case VK_RETURN:
            return PressReturn(dialog, focus), true;
        default:
            return false;
    }
}

}  // namespace

// False means that the message is not for this dialog and the caller still has to dispatch it.
// After true it must not, because the message has been used or dispatched here.
bool AfxIsDialogMessage(HWND dialog, MSG* message) {
    // The field in which a date was typed no longer exists after it has accepted the text on Return. The key
    // is then for the control that has the focus now.
    if (message->message == WM_KEYDOWN && !IsWindow(message->hwnd)) message->hwnd = GetFocus();
    if (message->hwnd != dialog && !IsChild(dialog, message->hwnd)) return false;
    const wchar_t letter = static_cast<wchar_t>(message->wParam);
    switch (message->message) {
        case WM_KEYDOWN:
            if (HandleKey(dialog, message)) return true;
            break;
        case WM_CHAR:
            if (DialogCode(message->hwnd, message->wParam, message) & (DLGC_WANTCHARS | DLGC_WANTALLKEYS))
                break;
            if (letter == VK_TAB || PressMnemonic(dialog, letter)) return true;
            break;
        // Not WM_SYSCHAR, because a control may use the message of the key, and remove that of the letter.
        case WM_SYSKEYDOWN:
            if (HandleMnemonic(dialog, message)) return true;
            break;
        default:
            break;
    }
    // A letter key that was not used becomes a WM_CHAR here, which arrives later as a message of
    // its own and is then tested as a mnemonic. Keys used above return earlier and so produce no
    // character.
    TranslateMessage(message);
    DispatchMessageW(message);
    return true;
}

void AfxFocusFirst(HWND dialog) {
    const std::vector<HWND> stops = TabStops(dialog, nullptr);
    const HWND first = stops.empty() ? GetTopWindow(dialog) : stops.front();
    // A control of the dialog that already has the focus keeps it.
    if (first && !IsChild(dialog, GetFocus())) FocusControl(first);
}
