/*
 * Translates keys to Windows virtual keys, from SDL events in one overload and from XKB symbols in
 * the other. Both compute letters, digits, function keys and the number pad from runs of
 * consecutive codes, then search one shared table for the rest. The SDL overload applies Num Lock
 * itself and finally falls back to the position of the key. An XKB symbol already reflects Num
 * Lock and carries no position, so that overload ends with 0 instead.
 */
#include "platform/display/keys.h"

#include "platform/windows/keys.h"

namespace TmsDisplay {
namespace {

struct Key {
    int virtualKey;
    SDL_Keycode sdl;
    xkb_keysym_t xkb;
};
// Searched from the top by the SDL or the XKB column, where each value occurs once. Virtual keys
// may repeat: both Enter keys give VK_RETURN, and = and + both give VK_OEM_PLUS. Keys that the
// functions compute, such as F1 or the digits of the number pad, need no row.
constexpr Key keys[] = {
    {VK_BACK, SDLK_BACKSPACE, XKB_KEY_BackSpace},
    {VK_TAB, SDLK_TAB, XKB_KEY_Tab},
    {VK_RETURN, SDLK_RETURN, XKB_KEY_Return},
    {VK_ESCAPE, SDLK_ESCAPE, XKB_KEY_Escape},
    {VK_SPACE, SDLK_SPACE, XKB_KEY_space},
    {VK_PRIOR, SDLK_PAGEUP, XKB_KEY_Page_Up},
    {VK_NEXT, SDLK_PAGEDOWN, XKB_KEY_Page_Down},
    {VK_END, SDLK_END, XKB_KEY_End},
    {VK_HOME, SDLK_HOME, XKB_KEY_Home},
    {VK_LEFT, SDLK_LEFT, XKB_KEY_Left},
    {VK_UP, SDLK_UP, XKB_KEY_Up},
    {VK_RIGHT, SDLK_RIGHT, XKB_KEY_Right},
    {VK_DOWN, SDLK_DOWN, XKB_KEY_Down},
    {VK_INSERT, SDLK_INSERT, XKB_KEY_Insert},
    {VK_DELETE, SDLK_DELETE, XKB_KEY_Delete},
    {VK_LSHIFT, SDLK_LSHIFT, XKB_KEY_Shift_L},
    {VK_RSHIFT, SDLK_RSHIFT, XKB_KEY_Shift_R},
    {VK_LCONTROL, SDLK_LCTRL, XKB_KEY_Control_L},
    {VK_RCONTROL, SDLK_RCTRL, XKB_KEY_Control_R},
    {VK_LMENU, SDLK_LALT, XKB_KEY_Alt_L},
    {VK_RMENU, SDLK_RALT, XKB_KEY_Alt_R},
    {VK_LWIN, SDLK_LGUI, XKB_KEY_Super_L},
    {VK_RWIN, SDLK_RGUI, XKB_KEY_Super_R},
    {VK_APPS, SDLK_APPLICATION, XKB_KEY_Menu},
    {VK_CAPITAL, SDLK_CAPSLOCK, XKB_KEY_Caps_Lock},
    {VK_NUMLOCK, SDLK_NUMLOCKCLEAR, XKB_KEY_Num_Lock},
    {VK_SCROLL, SDLK_SCROLLLOCK, XKB_KEY_Scroll_Lock},
    {VK_PAUSE, SDLK_PAUSE, XKB_KEY_Pause},
    {VK_SNAPSHOT, SDLK_PRINTSCREEN, XKB_KEY_Print},
    {VK_MULTIPLY, SDLK_KP_MULTIPLY, XKB_KEY_KP_Multiply},
    {VK_ADD, SDLK_KP_PLUS, XKB_KEY_KP_Add},
    {VK_SUBTRACT, SDLK_KP_MINUS, XKB_KEY_KP_Subtract},
    {VK_DIVIDE, SDLK_KP_DIVIDE, XKB_KEY_KP_Divide},
    {VK_RETURN, SDLK_KP_ENTER, XKB_KEY_KP_Enter},
    {VK_OEM_1, SDLK_SEMICOLON, XKB_KEY_semicolon},
    {VK_OEM_PLUS, SDLK_EQUALS, XKB_KEY_equal},
    {VK_OEM_PLUS, SDLK_PLUS, XKB_KEY_plus},
    {VK_OEM_COMMA, SDLK_COMMA, XKB_KEY_comma},
    {VK_OEM_MINUS, SDLK_MINUS, XKB_KEY_minus},
    {VK_OEM_PERIOD, SDLK_PERIOD, XKB_KEY_period},
    {VK_OEM_2, SDLK_SLASH, XKB_KEY_slash},
    {VK_OEM_3, SDLK_BACKQUOTE, XKB_KEY_grave},
    {VK_OEM_4, SDLK_LEFTBRACKET, XKB_KEY_bracketleft},
    {VK_OEM_5, SDLK_BACKSLASH, XKB_KEY_backslash},
    {VK_OEM_6, SDLK_RIGHTBRACKET, XKB_KEY_bracketright},
    {VK_OEM_7, SDLK_QUOTE, XKB_KEY_apostrophe},
};

}  // namespace

int ToVirtualKey(const SDL_Keysym& key) {
    const SDL_Keycode code = key.sym;
    // The virtual keys of letters are the ASCII capitals: c is 2 after a, which gives 'A' + 2 =
    // 'C'.
    if (code >= SDLK_a && code <= SDLK_z) return 'A' + (code - SDLK_a);
    if (code >= SDLK_0 && code <= SDLK_9) return '0' + (code - SDLK_0);
    if (code >= SDLK_F1 && code <= SDLK_F12) return VK_F1 + (code - SDLK_F1);
    // SDL numbers F13 to F24 apart from F1 to F12, so they need a range of their own.
    if (code >= SDLK_F13 && code <= SDLK_F24) return VK_F13 + (code - SDLK_F13);
    const bool numbers = key.mod & KMOD_NUM;
    // In the order of SDLK_KP_1 to SDLK_KP_9. The 7 has index 6: VK_HOME without Num Lock,
    // VK_NUMPAD1 + 6 = VK_NUMPAD7 with it.
    constexpr int withoutNumLock[] = {VK_END,   VK_DOWN, VK_NEXT, VK_LEFT, VK_CLEAR,
                                      VK_RIGHT, VK_HOME, VK_UP,   VK_PRIOR};
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9)
        return numbers ? VK_NUMPAD1 + (code - SDLK_KP_1) : withoutNumLock[code - SDLK_KP_1];
    // SDL places the 0 after the 9, whereas VK_NUMPAD0 comes before VK_NUMPAD1, so the range above
    // cannot include it.
    if (code == SDLK_KP_0) return numbers ? VK_NUMPAD0 : VK_INSERT;
    if (code == SDLK_KP_PERIOD) return numbers ? VK_DECIMAL : VK_DELETE;
    for (const Key& known : keys)
        if (known.sdl == code) return known.virtualKey;

    // Some characters, such as Greek letters, have no virtual key. Then the position of the key decides, so
    // that Ctrl+C works in every layout.
    static const std::unordered_map<int, int> places = {{SDL_SCANCODE_0, '0'},
                                                        {SDL_SCANCODE_GRAVE, VK_OEM_3},
                                                        {SDL_SCANCODE_LEFTBRACKET, VK_OEM_4},
                                                        {SDL_SCANCODE_RIGHTBRACKET, VK_OEM_6},
                                                        {SDL_SCANCODE_BACKSLASH, VK_OEM_5},
                                                        {SDL_SCANCODE_SEMICOLON, VK_OEM_1},
                                                        {SDL_SCANCODE_APOSTROPHE, VK_OEM_7},
                                                        {SDL_SCANCODE_NONUSBACKSLASH, VK_OEM_102}};
    // From here on the character no longer matters. The first digit key of a French keyboard has
    // the symbol &, which is not in the table, so its position makes it '1'.
    const int place = key.scancode;
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z) return 'A' + (place - SDL_SCANCODE_A);
    // The scancode of 0 follows that of 9, so `places` holds it separately.
    if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9) return '1' + (place - SDL_SCANCODE_1);
    const auto found = places.find(place);
    return found == places.end() ? 0 : found->second;
}

// Expects the unshifted symbol: a capital letter matches nothing here and gives 0.
// Keyboard::SymbolOf provides such symbols.
int ToVirtualKey(xkb_keysym_t symbol) {
    if (symbol >= XKB_KEY_a && symbol <= XKB_KEY_z) return 'A' + static_cast<int>(symbol - XKB_KEY_a);
    if (symbol >= XKB_KEY_0 && symbol <= XKB_KEY_9) return '0' + static_cast<int>(symbol - XKB_KEY_0);
    if (symbol >= XKB_KEY_F1 && symbol <= XKB_KEY_F24) return VK_F1 + static_cast<int>(symbol - XKB_KEY_F1);
    // Unlike SDL, XKB starts this run with 0, so all ten digits fit one range.
    if (symbol >= XKB_KEY_KP_0 && symbol <= XKB_KEY_KP_9)
        return VK_NUMPAD0 + static_cast<int>(symbol - XKB_KEY_KP_0);
    // In the order of the XKB symbols from KP_Home to KP_Delete, which differs from that of the
    // digits. KP_End is 7 after KP_Home and gives VK_END.
    constexpr int withoutNumLock[] = {VK_HOME, VK_LEFT, VK_UP,    VK_RIGHT,  VK_DOWN,  VK_PRIOR,
                                      VK_NEXT, VK_END,  VK_CLEAR, VK_INSERT, VK_DELETE};
    if (symbol >= XKB_KEY_KP_Home && symbol <= XKB_KEY_KP_Delete)
        return withoutNumLock[symbol - XKB_KEY_KP_Home];
    // Some layouts have a separator instead of a decimal point on this key of the number pad.
    if (symbol == XKB_KEY_KP_Decimal || symbol == XKB_KEY_KP_Separator) return VK_DECIMAL;
    // The symbol that Tab gives while Shift is held.
    if (symbol == XKB_KEY_ISO_Left_Tab) return VK_TAB;
    if (symbol == XKB_KEY_ISO_Level3_Shift) return VK_RMENU;
    for (const Key& known : keys)
        if (known.xkb == symbol) return known.virtualKey;
    return 0;
}

}  // namespace TmsDisplay
