/*
 * Turns a Windows keyboard message into a key event. The message number selects the event type,
 * and the key, modifier, repetition and count come from the two message parameters.
 */
#include "buttons/KeyEventByMsg.h"

#include "platform/windows/keys.h"
#include "platform/windows/messages.h"

using KeyEvent = Framework::UI::IPlatformElement::KeyEvent;

KeyEvent CreateKeyEventByMsg(const MSG* message) {
    constexpr LPARAM wasDown = 0x40000000;
    KeyEvent event;
    switch (message->message) {
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            event.type = 1;
            break;
        case WM_KEYUP:
        case WM_SYSKEYUP:
            event.type = 2;
            break;
        default:
            event.repeated = 1;
            return event;
    }
    event.key = static_cast<decltype(event.key)>(message->wParam);
    switch (message->wParam) {
        case VK_SHIFT:
            event.modifiers = 0x02000000;
            break;
        case VK_CONTROL:
            event.modifiers = 0x04000000;
            break;
        case VK_MENU:
            event.modifiers = 0x08000000;
            break;
        default:
            break;
    }
    // Bit 30 of lParam tells whether the key was down before this message, so it is set for
    // automatic repetition and for each key release.
    event.repeated = (message->lParam & wasDown) != 0;
    event.count = static_cast<int>(message->lParam & 0xFFFF);
    return event;
}
