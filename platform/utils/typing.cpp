#include "platform/utils/typing.h"

#include <cwchar>
#include <utility>
#include <vector>

#include "platform/comctl/edit.h"
#include "platform/comctl/native-control.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

HWND GetTypedField() {
    const HWND focus = GetFocus();
    wchar_t kind[8] = {};
    return focus && GetClassNameW(focus, kind, 8) && wcscasecmp(kind, L"Edit") == 0 ? focus : nullptr;
}
bool HasTypedText() {
    const HWND field = GetTypedField();
    return field && SendMessageW(field, TmsControls::WM_ISEDITED, 0, 0);
}

struct RunningFinish {
    HWND field;
    std::vector<std::function<void()>> checks;
};
// The innermost running FinishTyping. Committing a text may open a dialog, in which FinishTyping can run
// again.
static RunningFinish* runningFinish = nullptr;

static void RemoveAndRestoreFocus(HWND field) {
    const HWND container = GetParent(field);
    DWORD first = 0, end = 0;
    SendMessageW(field, EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&end));
    SetFocus(nullptr);
    if (GetFocus()) return;  // a handler has set the focus to another window
    if (!IsWindow(field))
        return void(SetFocus(container));  // the commit has destroyed the field, as when an item is renamed
    SetFocus(field);
    SendMessageW(field, EM_SETSEL, first, end);  // restores the selection, which the commit may have changed
}

void WriteChoice() {
    // While another program is active, `focus` is the window that will get the focus when this program
    // becomes active again.
    HWND each = TmsWindows::GetFocusState().focus;
    while (each && !SendMessageW(each, WM_FINISHINPUT, 0, 0)) each = GetParent(each);
}

void FinishTypingForButton() { HasTypedText() ? FinishTyping() : WriteChoice(); }

void FinishTyping() {
    const HWND field = GetTypedField();
    if (!field) return WriteChoice();
    RunningFinish own{field, {}};
    RunningFinish* const outer = std::exchange(runningFinish, &own);
    RemoveAndRestoreFocus(field);
    runningFinish = outer;
    for (const auto& check : own.checks) check();
}

void AfterFinishTyping(HWND container, const std::function<void()>& check) {
    if (!runningFinish || !IsChild(container, runningFinish->field)) return check();
    runningFinish->checks.push_back(check);
}

bool IsFocusLossTemporary(HWND field) {
    return !GetActiveWindow() || !IsWindowEnabled(GetAncestor(field, GA_ROOT));
}

// If the focused field is disabled, it keeps the typed text. `keptFor` is the control with this field,
// `keptBecauseOf` the property that has disabled the field. One pair is enough, because only one field has
// the focus.
static const void *keptFor = nullptr, *keptBecauseOf = nullptr;

void KeepTypedText(const void* control, const void* cause) {
    TmsWindows::FinishComposition();  // may run code of the program
    keptFor = control, keptBecauseOf = cause;
    SendMessageW(GetFocus(), WM_KEEPTYPEDTEXT, 0, 0);
}
void DiscardKeptText(const void* control, const void* changedProperty) {
    if (keptFor == control && keptBecauseOf != changedProperty) keptFor = nullptr;
}
bool IsTextKept(HWND field) { return keptFor && SendMessageW(field, WM_ISTEXTKEPT, 0, 0) != 0; }
bool ClaimKeptText() { return std::exchange(keptFor, nullptr); }

int TypingResumption::count = 0;
