#include "platform/utils/typing.h"

#include <cwchar>
#include <utility>
#include <vector>

#include "platform/comctl/edit.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

HWND GetTypedField() {
    const HWND focus = GetFocus();
    wchar_t kind[8] = {};
    return focus && GetClassNameW(focus, kind, 8) && wcscasecmp(kind, L"Edit") == 0 ? focus : nullptr;
}

struct Handover {
    HWND field;
    std::vector<std::function<void()>> looks;
};
static Handover* handover = nullptr;  // the innermost: committing a text may open a dialog with fields

static void LeaveAndReturn(HWND field) {
    const HWND around = GetParent(field);
    DWORD first = 0, end = 0;
    SendMessageW(field, EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&end));
    SetFocus(nullptr);
    if (GetFocus()) return;                               // a handler has set it to another window
    if (!IsWindow(field)) return void(SetFocus(around));  // the field is gone, as after renaming
    SetFocus(field);
    SendMessageW(field, EM_SETSEL, first, end);  // committing may have changed the text
}

void FinishTyping() {
    const HWND field = GetTypedField();
    if (!field) {
        // If another program is active: the window that gets the focus when this one is active again.
        HWND each = TmsWindows::GetFocusState().focus;
        while (each && !SendMessageW(each, WM_FINISHINPUT, 0, 0)) each = GetParent(each);
        return;
    }
    Handover own{field, {}};
    Handover* const outer = std::exchange(handover, &own);
    LeaveAndReturn(field);
    handover = outer;
    for (const auto& look : own.looks) look();
}

void AfterFinishTyping(HWND around, const std::function<void()>& look) {
    if (!handover || !IsChild(around, handover->field)) return look();
    handover->looks.push_back(look);
}

bool IsInterrupted(HWND field) { return !GetActiveWindow() || !IsWindowEnabled(GetAncestor(field, GA_ROOT)); }

static const void *heldFor = nullptr, *heldSince = nullptr;  // one for all: only one field has the focus

void KeepTypedText(const void* control, const void* cause) {
    heldFor = control, heldSince = cause;
    SendMessageW(GetFocus(), WM_HOLDTYPING, 0, 0);
}
void DropHeldTyping(const void* control, const void* news) {
    if (heldFor == control && heldSince != news) heldFor = nullptr;
}
bool IsTypingHeld(HWND field) { return heldFor && SendMessageW(field, WM_ISTYPINGHELD, 0, 0) != 0; }
bool ClaimKeptText() { return std::exchange(heldFor, nullptr); }

int TypingResumption::count = 0;
