#include "platform/utils/typing.h"

#include <cwchar>

#include "platform/comctl/edit.h"
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/system.h"

static HWND GetTypedField() {
    const HWND focus = GetFocus();
    wchar_t kind[8] = {};
    return focus && GetClassNameW(focus, kind, 8) && wcscasecmp(kind, L"Edit") == 0 ? focus : nullptr;
}

void FinishTyping() {
    const HWND field = GetTypedField();
    if (!field) {
        // While another program is active: where one comes back to
        HWND each = TmsWindows::GetKeyboardPlace().focus;
        while (each && !SendMessageW(each, WM_FINISHINPUT, 0, 0)) each = GetParent(each);
        return;
    }
    const HWND around = GetParent(field);
    DWORD first = 0, end = 0;
    SendMessageW(field, EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&end));
    SetFocus(nullptr);
    if (GetFocus()) return;                               // somebody has taken it
    if (!IsWindow(field)) return void(SetFocus(around));  // names are typed in fields that go
    SetFocus(field);
    SendMessageW(field, EM_SETSEL, first, end);  // its text may be written in another way now
}

bool IsInterrupted(HWND field) { return !GetActiveWindow() || !IsWindowEnabled(GetAncestor(field, GA_ROOT)); }

void HoldTyping() { SendMessageW(GetFocus(), WM_HOLDTYPING, 0, 0); }
bool IsTypingHeld(HWND field) { return SendMessageW(field, WM_ISTYPINGHELD, 0, 0) != 0; }
