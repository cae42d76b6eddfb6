#pragma once

#include "platform/utils/string.h"

namespace Framework::UI {

// The state of the keyboard when the present message was sent.
class IKeyContext {
public:
    // Whether the keyboard layout has changed since the last call; true at the first call.
    virtual bool HasLayoutChanged() = 0;
    virtual unsigned short GetState(int virtualKey) = 0;  // 0x8000: down
    virtual wchar_t GetChar(int code, bool shift) = 0;    // 0: none
    virtual TmsStringT<wchar_t> GetName(int code) = 0;    // such as "a" or "1", for shortcuts in UI documents
    // Shortcuts and mnemonics accept this character besides the one that the key types, such as the Latin
    // letter of a Greek key. 0: none.
    virtual wchar_t GetLatinChar(int code, bool shift) = 0;

protected:
    ~IKeyContext() = default;
};

}  // namespace Framework::UI

Framework::UI::IKeyContext& GetKeyContext();
inline bool IsDown(int key) { return GetKeyContext().GetState(key) & 0x8000; }
// Whether Ctrl is held without Alt. Both together are AltGr, which types characters.
bool IsControlDown();

// Tells which keys a control uses at the moment: its window returns them for WM_GETDLGCODE, in the bits above
// the flags for dialogs. All other keys go to the shortcuts of the program first, and to the control only if
// no shortcut takes them.
enum KeySet : int {
    Keys_Arrows = 1 << 16,
    Keys_Paging = 1 << 17,  // Home, End and the page keys
    Keys_Space = 1 << 18,
    Keys_Letters = 1 << 19,  // all keys that type a character, including blanks
    Keys_SelectAll = 1 << 20,
    Keys_Copy = 1 << 21,
    Keys_Paste = 1 << 22,
    Keys_Insert = 1 << 23,
    Keys_Delete = 1 << 24,
    Keys_F2 = 1 << 25,
    Keys_F4 = 1 << 26,
    Keys_Return = 1 << 27,
    Keys_Escape = 1 << 28,
    Keys_Text = 1 << 29,  // all keys for editing text, also F2 and F4, but not the arrows
    Keys_All = 1 << 30,   // except Tab, Return and Escape
    Keys_OfRows = Keys_Arrows | Keys_Paging | Keys_Letters,
};
// Returns whether a window uses the key. `keys`: the flags that the window returns for WM_GETDLGCODE,
// normally flags of KeySet. If `keys` contains no flag of KeySet, standard flags such as DLGC_WANTALLKEYS
// count instead. For the Tab key, KeySet has no flag, so DLGC_WANTTAB always counts. Returns false while the
// user is typing a shortcut that consists of several keys in sequence. Also returns false for Ctrl+Z and
// Ctrl+Y if the focused text field has nothing to undo or redo.
bool UsesKey(int keys, unsigned key);
// Whether a window inside `container` uses the key: the focused window, or a control that contains the
// focused window.
bool IsKeyUsedInside(struct HWND__* container, unsigned key);
// Whether the key opens and closes lists, calendars and sliders: F4, Alt+Down or Alt+Up.
bool TogglesList(uintptr_t key);
// While a list closes: whether the Return key closes it. If so, the highlighted row is chosen, even if only
// the pointer has highlighted it.
bool IsClosedByReturn();

enum UserInteractionMode_t : int { UserInteractionMode_Mouse = 0, UserInteractionMode_Touch = 1 };
UserInteractionMode_t CurrentUserInteractionMode(struct HWND__* window);
