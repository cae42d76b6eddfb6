// Makes messages and characters from key events.
#include "platform/windows/focus.h"
#include "platform/windows/immortal.h"
#include "platform/windows/input-internal.h"
#include "platform/windows/input.h"
#include "platform/windows/reset.h"
#include "platform/windows/typed-text.h"

#include <array>
#include <cwctype>
#include <string_view>

namespace TmsWindows {
namespace {

// Messages look up the general keys, such as VK_SHIFT, while the left and right keys have entries
// of their own. AcceptKey keeps both up to date.
std::array<BYTE, 256> state = {};  // as of the message being handled: 0x80 down, 1 toggled

// What a key typed when it was last pressed, as the display has reported it. TranslateMessage needs this
// text, but gets only the message. CharacterOfKey is less exact: it knows only the Shift key.
struct TypedText {
    // Stays until the next press of the same key, so HasTyped can still answer after the release.
    std::wstring text;
    // Modifiers() at the time of the press. TextOf uses the text only while they are unchanged.
    WPARAM modifiers = 0;
    bool known = false;
};
constinit Immortal<std::array<TypedText, 256>> typedStore;
constinit std::array<TypedText, 256>& typed = *typedStore;

// Messages carry the general key, so the sides are merged here. For example, VK_RMENU becomes
// VK_MENU.
constexpr int generic(int key) {
    switch (key) {
        case VK_LSHIFT:
        case VK_RSHIFT:
            return VK_SHIFT;
        case VK_LCONTROL:
        case VK_RCONTROL:
            return VK_CONTROL;
        case VK_LMENU:
        case VK_RMENU:
            return VK_MENU;
        default:
            return key;
    }
}

// Whether messages of the key, for instance an arrow key, have the flag of extended keys.
constexpr bool IsExtended(int key) {
    return (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_INSERT || key == VK_DELETE ||
           key == VK_RCONTROL || key == VK_RMENU || key == VK_DIVIDE || key == VK_APPS;
}

WPARAM Modifiers() { return (MouseKeys() & (MK_SHIFT | MK_CONTROL)) | (IsDown(VK_MENU) ? MK_ALT : 0); }

constinit unsigned keyboardNumber = 0;  // 0: the display has not reported a layout yet

// Until the display has reported a layout, the American table stands in and the display is not
// asked.
const KeyCharacters& Characters() {
    return keyboardNumber ? IDisplay::Get().GetKeyCharacters() : KeyCharacters::American();
}

// Returns the control character that a press of the key types, such as 1 for Ctrl+A. 0: none.
wchar_t ControlCharacter(int key) {
    // Ctrl+Backspace types 0x7F, but with Alt held as well it falls through to the plain 8 of the
    // next line.
    if (key == VK_BACK && IsDown(VK_CONTROL) && !IsDown(VK_MENU)) return 0x7F;
    if (key == VK_BACK || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE)
        return static_cast<wchar_t>(key);
    // Ctrl+C gives 'C' - 'A' + 1 = 3. Ctrl with Alt is excluded because many layouts use this
    // pair, as AltGr, to type ordinary characters.
    if (key >= 'A' && key <= 'Z' && IsDown(VK_CONTROL) && !IsDown(VK_MENU))
        return static_cast<wchar_t>(key - 'A' + 1);
    return 0;
}

// Tries three sources in order: control characters, the text the display reported for the last
// press, and the layout table.
std::wstring TextOf(int key, bool systemKey) {
    if (const wchar_t control = ControlCharacter(key)) return {control};
    const TypedText& last = typed[static_cast<size_t>(key & 0xFF)];
    // Different modifiers mean that the text belongs to another state of the keyboard, for
    // instance after SetKeyboardState. A system key without text goes on to the table, so that
    // Alt+F can still produce a WM_SYSCHAR for its mnemonic.
    if (last.known && last.modifiers == Modifiers() && !(systemKey && last.text.empty())) return last.text;
    // Without this line, Ctrl+1 would type "1" from the table, which knows nothing of Ctrl.
    if (IsDown(VK_CONTROL) && !IsDown(VK_MENU)) return {};
    const bool letter = key >= 'A' && key <= 'Z', capitals = state[VK_CAPITAL] & 1;
    // Caps Lock reverses Shift, but for letters only: with both on, the A key is looked up
    // unshifted, while the 1 key stays shifted.
    const wchar_t c = CharacterOfKey(key, IsDown(VK_SHIFT) != (letter && capitals));
    return c ? std::wstring{c} : std::wstring();
}

}  // namespace

wchar_t CharacterOfKey(int key, bool shifted) {
    return Characters().typed[static_cast<size_t>(key & 0xFF)][shifted];
}

wchar_t LatinCharacterOfKey(int key, bool shifted) {
    return Characters().latin[static_cast<size_t>(key & 0xFF)][shifted];
}

wchar_t NonAsciiCharacterOfKey(int key, bool shifted) {
    return Characters().nonAscii[static_cast<size_t>(key & 0xFF)][shifted];
}

wchar_t ToLatinCharacter(wchar_t typed) {
    const KeyCharacters& characters = Characters();
    // In the tables 0 means no character, so a search for 0 would match the first key that types
    // nothing. The first key that matches decides, even if its Latin character is 0.
    for (size_t key = 0; typed && key < characters.typed.size(); ++key)
        for (const size_t level : {0, 1})
            if (characters.typed[key][level] == typed) return characters.latin[key][level];
    return 0;
}

bool HasTyped(int key) { return !typed[static_cast<size_t>(key & 0xFF)].text.empty(); }

unsigned GetKeyboardNumber() { return keyboardNumber; }

void OnKeyboardChanged() {
    // The number rises before the broadcast, so that windows handling the message already see the
    // new number.
    ++keyboardNumber;
    SendMessageW(HWND_BROADCAST, WM_INPUTLANGCHANGE);
}

bool IsDown(int key) { return state[static_cast<size_t>(key & 0xFF)] & 0x80; }

int menuKeyAlone = 0;
static unsigned presses = 0;
static bool wasKeyPressedLast = false;

unsigned CountPresses() { return presses; }
bool WasKeyPressedLast() { return wasKeyPressedLast; }

void SetDown(int key, bool down) {
    // A press of any other key ends the state of a menu key pressed alone. Repeats of the same
    // key, and its left or right variant, keep it.
    if (down && generic(key) != menuKeyAlone) menuKeyAlone = 0;
    // Adds 1 for a press and 0 for a release. Repeats count too, so compare values for a change
    // rather than for a number of keystrokes.
    presses += down;
    // The codes up to VK_XBUTTON2 are those of the mouse buttons.
    if (down) wasKeyPressedLast = key > VK_XBUTTON2;
    BYTE& s = state[static_cast<size_t>(key & 0xFF)];
    const bool isToggle = key == VK_CAPITAL || key == VK_NUMLOCK || key == VK_SCROLL;
    // Only the change from up to down toggles; a held key that repeats does not. From 0, Caps Lock
    // goes to 0x81 when pressed, 1 when released, 0x80 when pressed again, then 0.
    if (isToggle && down && !(s & 0x80)) s ^= 1;
    s = static_cast<BYTE>((s & 1) | (down ? 0x80 : 0));
}

WPARAM MouseKeys() {
    constexpr std::pair<int, WPARAM> keys[] = {{VK_LBUTTON, MK_LBUTTON},
                                               {VK_RBUTTON, MK_RBUTTON},
                                               {VK_MBUTTON, MK_MBUTTON},
                                               {VK_SHIFT, MK_SHIFT},
                                               {VK_CONTROL, MK_CONTROL}};
    WPARAM flags = 0;
    for (const auto& [key, flag] : keys)
        if (IsDown(key)) flags |= flag;
    return flags;
}

// Makes a message even if none of our windows has the focus: code that waits for the release of a key needs
// that message in its loop.
bool MakeKeyMessage(const DisplayEvent& event, MSG* message) {
    // Only reads the key state. AcceptKey changes it later, so everything here sees the keyboard
    // as it was before the event.
    const HWND focus = GetFocus();
    *message = {.hwnd = focus ? focus : GetActiveWindow(),
                .time = static_cast<DWORD>(event.time),
                .pt = PointerPoint()};
    if (event.type == DisplayEvent::Text) {
        message->message = WM_CHAR;
        message->wParam = static_cast<WPARAM>(event.text.empty() ? 0 : event.text.front());
        message->lParam = 1;
        return !event.text.empty();
    }
    const int key = generic(event.key);
    const bool down = event.type == DisplayEvent::KeyDown, wasDown = IsDown(key);
    // When Alt itself is pressed it is not down in the state yet, hence the second test.
    const bool alt = IsDown(VK_MENU) || key == VK_MENU;
    // Alt together with Ctrl makes ordinary key messages, so that AltGr characters arrive as
    // WM_CHAR.
    const bool system = !focus || key == VK_F10 || (alt && !IsDown(VK_CONTROL));
    message->message = down ? (system ? WM_SYSKEYDOWN : WM_KEYDOWN) : (system ? WM_SYSKEYUP : WM_KEYUP);
    message->wParam = static_cast<WPARAM>(key);
    const int scan =
        event.scanCode ? event.scanCode : static_cast<int>(MapVirtualKeyW(message->wParam, MAPVK_VK_TO_VSC));
    // Uses event.key, since the general key no longer tells right Ctrl from left. With scan code
    // 0x4B and no Alt, a first press of the left arrow gives 0x014B0001, and its release
    // 0xC14B0001.
    const uint32_t word = 1u | static_cast<uint32_t>(scan & 0xFF) << 16 |
                          (IsExtended(event.key) ? 1u << 24 : 0) | (system && alt ? 1u << 29 : 0) |
                          (wasDown || event.repeat ? 1u << 30 : 0) | (down ? 0 : 1u << 31);
    message->lParam = static_cast<LPARAM>(word);
    return true;
}

// Updates the key state before deciding whether the message is delivered, so that a rejected
// release does not leave its key down.
bool AcceptKey(const DisplayEvent& event, MSG* message) {
    const auto reachable = [&] { return !message->hwnd || IsWindow(message->hwnd); };
    if (event.type == DisplayEvent::Text) return reachable() && !IsMeantForCoveredWindow(event);
    const bool down = event.type == DisplayEvent::KeyDown;
    SetDown(event.key, down);
    // Must follow the update of the single key: VK_SHIFT has to stay down if left Shift is
    // released while right Shift is held.
    if (const int key = generic(event.key); key != event.key) SetDown(key, IsEitherDown(key, IsDown));
    // Stored under the general key of the message, because that is the index TextOf uses.
    // Modifiers() already includes this press.
    if (down) typed[message->wParam & 0xFF] = {event.text, Modifiers(), true};
    // Only presses are held back for a covered window; releases pass. The window is checked again
    // at the end because a hook may have destroyed it.
    return reachable() && !(down && IsMeantForCoveredWindow(event)) && !CallKeyboardHooks(*message) &&
           reachable();
}

void ResetKeyboard() {
    state = {};
    menuKeyAlone = 0;
    typed = {};
    // 0 must stay 0, or Characters would ask the display for a layout that it has not reported.
    if (keyboardNumber) ++keyboardNumber;
}

}  // namespace TmsWindows

using namespace TmsWindows;

SHORT GetKeyState(int key) {
    const BYTE s = state[static_cast<size_t>(key & 0xFF)];
    // 0xFF80 makes the result negative while the key is down, so both a test for < 0 and one for
    // 0x8000 work. Down and toggled gives 0xFF81.
    return static_cast<SHORT>((s & 0x80 ? 0xFF80 : 0) | (s & 1));
}

BOOL SetKeyboardState(const BYTE* from) {
    if (!from) return FALSE;
    // Leaves the recorded texts alone. TextOf notices changed modifiers and then uses the layout
    // table.
    std::copy_n(from, state.size(), state.begin());
    return TRUE;
}

BOOL TranslateMessage(const MSG* message) {
    const bool system = message->message == WM_SYSKEYDOWN;
    if (system || message->message == WM_KEYDOWN) {
        // One key may type several characters. They are posted, not sent, so they arrive after the
        // current message has been handled.
        for (wchar_t c : TextOf(static_cast<int>(message->wParam), system))
            PostMessageW(message->hwnd, system ? WM_SYSCHAR : WM_CHAR, static_cast<WPARAM>(c),
                         message->lParam);
    }
    return message->message >= WM_KEYDOWN && message->message <= WM_SYSKEYUP;
}

UINT MapVirtualKeyW(UINT code, UINT kind) {
    if (kind == MAPVK_VK_TO_CHAR) {
        const wchar_t c = CharacterOfKey(static_cast<int>(code), false);
        // The unshifted character in upper case: a key that types "a" gives 'A'. No character
        // stays 0.
        return static_cast<UINT>(std::towupper(static_cast<wint_t>(c)));
    }
    // Rows of keys, with the scan code of the first key. The codes of the others follow in order.
    constexpr std::pair<UINT, std::string_view> rows[] = {
        {0x02, "1234567890"}, {0x10, "QWERTYUIOP"}, {0x1E, "ASDFGHJKL"}, {0x2C, "ZXCVBNM"}};
    constexpr std::pair<UINT, UINT> others[] = {
        {VK_ESCAPE, 0x01},  {VK_BACK, 0x0E},   {VK_TAB, 0x0F},       {VK_RETURN, 0x1C},
        {VK_CONTROL, 0x1D}, {VK_SHIFT, 0x2A},  {VK_MENU, 0x38},      {VK_SPACE, 0x39},
        {VK_F1, 0x3B},      {VK_F2, 0x3C},     {VK_F3, 0x3D},        {VK_F4, 0x3E},
        {VK_F5, 0x3F},      {VK_F6, 0x40},     {VK_F7, 0x41},        {VK_F8, 0x42},
        {VK_F9, 0x43},      {VK_F10, 0x44},    {VK_HOME, 0x47},      {VK_UP, 0x48},
        {VK_PRIOR, 0x49},   {VK_LEFT, 0x4B},   {VK_RIGHT, 0x4D},     {VK_END, 0x4F},
        {VK_DOWN, 0x50},    {VK_NEXT, 0x51},   {VK_INSERT, 0x52},    {VK_DELETE, 0x53},
        {VK_F11, 0x57},     {VK_F12, 0x58},    {VK_OEM_MINUS, 0x0C}, {VK_OEM_PLUS, 0x0D},
        {VK_OEM_4, 0x1A},   {VK_OEM_6, 0x1B},  {VK_OEM_1, 0x27},     {VK_OEM_7, 0x28},
        {VK_OEM_3, 0x29},   {VK_OEM_5, 0x2B},  {VK_OEM_COMMA, 0x33}, {VK_OEM_PERIOD, 0x34},
        {VK_OEM_2, 0x35},   {VK_OEM_102, 0x56}};
    // Any other kind is treated as MAPVK_VSC_TO_VK.
    const bool toScan = kind == MAPVK_VK_TO_VSC;
    for (const auto& [first, keys] : rows)
        for (UINT i = 0; i < keys.size(); ++i) {
            // The virtual keys of digits and capital letters equal their ASCII codes. 'E' is at
            // index 2 of the row from 0x10, so it maps to 0x12, and 0x12 maps back to 'E'.
            const auto key = static_cast<UINT>(keys[i]);
            if (code == (toScan ? key : first + i)) return toScan ? first + i : key;
        }
    for (const auto& [key, scan] : others)
        if (code == (toScan ? key : scan)) return toScan ? scan : key;
    return 0;
}

SHORT VkKeyScanW(wchar_t character) {
    for (int key = VK_SPACE; key < VK_ATTN; ++key) {
        // Skips the numeric keypad. Otherwise "+" would be found there first, as VK_ADD is less
        // than VK_OEM_PLUS.
        if (key >= VK_NUMPAD0 && key <= VK_DIVIDE) continue;
        // Unshifted comes first, so Shift is reported only if the key needs it. If Shift+A types
        // "A", the result is 0x141.
        for (const bool shifted : {false, true})
            if (character && CharacterOfKey(key, shifted) == character)
                return static_cast<SHORT>(key | (shifted ? 0x100 : 0));
    }
    return -1;
}
