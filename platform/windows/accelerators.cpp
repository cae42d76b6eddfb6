/*
 * Keeps tables of keyboard shortcuts and turns matching key messages into WM_COMMAND. A handle is
 * the address of a table owned by one process-wide map, and it is looked up there before use, so a
 * null or destroyed handle matches nothing. Modifiers are taken from GetKeyState, not from the
 * message.
 */
#include "platform/windows/input.h"
#include "platform/windows/messages.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <map>
#include <memory>
#include <vector>

struct HACCEL__ {
    std::vector<ACCEL> entries;
};

namespace {

std::map<HACCEL, std::unique_ptr<HACCEL__>>& Tables() {
    // Allocated once and not freed, so that the tables can still be used while static objects are
    // destroyed at exit.
    static auto& tables = *new std::map<HACCEL, std::unique_ptr<HACCEL__>>;
    return tables;
}

bool Matches(const ACCEL& entry, const MSG& message) {
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if (message.wParam != entry.key || isKey != ((entry.fVirt & FVIRTKEY) != 0)) return false;
    const BYTE held = static_cast<BYTE>((GetKeyState(VK_SHIFT) < 0 ? FSHIFT : 0) |
                                        (GetKeyState(VK_CONTROL) < 0 ? FCONTROL : 0) |
                                        (GetKeyState(VK_MENU) < 0 ? FALT : 0));
    // With FVIRTKEY the modifiers must agree exactly: an entry for Ctrl+S does not match
    // Ctrl+Shift+S, because FSHIFT is held as well.
    const BYTE asked = entry.fVirt & (FSHIFT | FCONTROL | FALT);
    // For a character only Alt is compared: the character itself already depends on Shift and Ctrl.
    return isKey ? held == asked : (held & FALT) == (asked & FALT);
}

}  // namespace

HACCEL CreateAcceleratorTableW(const ACCEL* entries, int count) {
    if (!entries || count <= 0) return nullptr;
    auto table = std::make_unique<HACCEL__>(HACCEL__{{entries, entries + count}});
    const HACCEL handle = table.get();
    Tables()[handle] = std::move(table);
    return handle;
}

BOOL DestroyAcceleratorTable(HACCEL table) { return Tables().erase(table) != 0; }

int TranslateAcceleratorW(HWND window, HACCEL table, MSG* message) {
    const auto found = Tables().find(table);
    if (found == Tables().end() || !message || !IsWindow(window)) return 0;
    switch (message->message) {
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
        case WM_CHAR:
        case WM_SYSCHAR:
            break;
        default:
            return 0;
    }
    for (const ACCEL& entry : found->second->entries)
        if (Matches(entry, *message)) {
            // Nothing of the table is touched once the message is sent, because a handler may
            // destroy the table. The 1 in the high word marks an accelerator.
            const WORD command = entry.cmd;
            SendMessageW(window, WM_COMMAND, MAKEWPARAM(command, 1), 0);
            return 1;
        }
    return 0;
}
