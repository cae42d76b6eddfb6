#pragma once

#include "platform/utils/string.h"

namespace Framework::UI {

// The keyboard as the message being handled saw it.
class IKeyContext {
public:
    virtual bool HasLayoutChanged() = 0;                  // since last asked; true at the first call
    virtual unsigned short GetState(int virtualKey) = 0;  // 0x8000: down
    virtual wchar_t GetChar(int code, bool shift) = 0;    // 0: none
    virtual TmsStringT<wchar_t> GetName(int code) = 0;  // of letters and digits, as stored documents have it
    // What shortcuts and mnemonics may mean by the key as well, because the keyboard cannot type it; 0: none.
    virtual wchar_t GetLatinChar(int code, bool shift) = 0;

protected:
    ~IKeyContext() = default;
};

}  // namespace Framework::UI

Framework::UI::IKeyContext& GetKeyContext();
inline bool IsDown(int key) { return GetKeyContext().GetState(key) & 0x8000; }

// Whose is a key? A control names the keys that it uses now: its window answers WM_GETDLGCODE with them,
// above the flags for dialogs. All others are the program's: its shortcuts come first, and the control gets
// what nobody takes.
enum KeySet : int {
    Keys_Arrows = 1 << 16,
    Keys_Paging = 1 << 17,  // Home, End and the page keys
    Keys_Space = 1 << 18,
    Keys_Letters = 1 << 19,  // whatever types a character, also a blank
    Keys_SelectAll = 1 << 20,
    Keys_Copy = 1 << 21,
    Keys_Paste = 1 << 22,
    Keys_Insert = 1 << 23,
    Keys_Delete = 1 << 24,
    Keys_F2 = 1 << 25,
    Keys_F4 = 1 << 26,
    Keys_Return = 1 << 27,
    Keys_Escape = 1 << 28,
    Keys_Text = 1 << 29,  // all that edit a text, beside the arrows
    Keys_All = 1 << 30,   // but Tab, Return and Escape, which lead on
    Keys_OfRows = Keys_Arrows | Keys_Paging | Keys_Letters,
};
// Who names none, such as a program's own window, uses what its flags say, and all with DLGC_WANTALLKEYS.
bool UsesKey(int keys, unsigned key);
// The window with the keyboard, or a control around it, up to the one that asks.
bool IsKeyUsedInside(struct HWND__* asking, unsigned key);
// F4, Alt+Down and Alt+Up: what opens a list, a calendar or a slider, and closes it again.
bool TogglesList(uintptr_t key);
// Whether it is Return that ends an open list: it takes the row that is lit, also by the pointer. Everything
// else takes only one that a key has marked.
bool TakesLitRow();

enum UserInteractionMode_t : int { UserInteractionMode_Mouse = 0, UserInteractionMode_Touch = 1 };
UserInteractionMode_t CurrentUserInteractionMode(struct HWND__* window);
