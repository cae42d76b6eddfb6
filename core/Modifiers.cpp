/*
 * Asks for the state of six keys and buttons and combines those held into one mask.
 */
#include "core/Modifiers.h"

#include "platform/utils/keyboard.h"
#include "platform/windows/keys.h"

Framework::Modifier Framework::GetModifiers() {
    static constexpr struct {
        int key;
        Modifier modifier;
    } keys[] = {{VK_CONTROL, Modifier::Control},
                {VK_SHIFT, Modifier::Shift},
                {VK_MENU, Modifier::Alt},
                {VK_LBUTTON, Modifier::LeftButton},
                {VK_MBUTTON, Modifier::MiddleButton},
                {VK_RBUTTON, Modifier::RightButton}};
    Modifier held = Modifier::None;
    // Each value has its own bit: Control with the left button gives 1 | 0x100 = 0x101.
    for (const auto& [key, modifier] : keys)
        if (IsDown(key)) held = held | modifier;
    return held;
}
