#pragma once
// Keyboard, mouse, focus, capture, cursors, carets and accelerators.
#include <string>
#include "platform/kernel/types.h"
#include "platform/windows/keys.h"

// Focus and capture. On success, SetFocus and SetCapture return the window that had the focus or the capture
// before.
HWND SetFocus(HWND window);
HWND GetFocus();
HWND SetCapture(HWND window);
BOOL ReleaseCapture();
HWND GetCapture();

// Returns the state of a key at the time of the message being handled. 0x8000: down, 1: toggled.
SHORT GetKeyState(int virtualKey);
SHORT GetAsyncKeyState(int virtualKey);    // the state now
BOOL SetKeyboardState(const BYTE* state);  // 256 bytes, 0x80 down
inline constexpr UINT MAPVK_VK_TO_VSC = 0;
inline constexpr UINT MAPVK_VSC_TO_VK = 1;
inline constexpr UINT MAPVK_VK_TO_CHAR = 2;
UINT MapVirtualKeyW(UINT code, UINT kind);
SHORT VkKeyScanW(wchar_t character);  // low byte: key, high byte 1: with Shift; -1: no key types it

namespace TmsWindows {
// CharacterOfKey returns the character that the key types in the user's keyboard layout, 0: none.
// WM_INPUTLANGCHANGE reports a change of the layout. Shortcuts and mnemonics may also refer to the key by
// LatinCharacterOfKey, for instance to a Greek key by its Latin letter. NonAsciiCharacterOfKey returns a
// character beyond ASCII that the key types in another layout of the user, 0: none. Shortcuts that were
// assigned in that layout refer to the key by this character.
wchar_t CharacterOfKey(int virtualKey, bool shifted);
wchar_t LatinCharacterOfKey(int virtualKey, bool shifted);
wchar_t NonAsciiCharacterOfKey(int virtualKey, bool shifted);
// Finds the key that types the character `typed`, and returns the Latin character of this key (see
// LatinCharacterOfKey). For example, a Greek alpha becomes "a". Returns 0 if there is no such key or Latin
// character.
wchar_t ToLatinCharacter(wchar_t typed);
unsigned GetKeyboardNumber();  // rises when the keyboard layout changes
}  // namespace TmsWindows

inline constexpr DWORD INPUT_KEYBOARD = 1;
inline constexpr DWORD KEYEVENTF_KEYUP = 2;
inline constexpr DWORD KEYEVENTF_UNICODE = 4;
struct KEYBDINPUT {
    WORD wVk = 0, wScan = 0;  // with KEYEVENTF_UNICODE, wScan is the character
    DWORD dwFlags = 0, time = 0;
    ULONGLONG dwExtraInfo = 0;
};
struct INPUT {
    DWORD type = INPUT_KEYBOARD;
    KEYBDINPUT ki;
};
UINT SendInput(UINT count, INPUT* inputs, int size);  // returns `count`; 0: a wrong argument

// Mouse
BOOL GetCursorPos(POINT* point);
namespace TmsWindows {
struct PointerPress {
    int pointerType = 0;  // 0 mouse, 1 touch, 2 pen
    POINT point;          // in screen coordinates
    unsigned number = 0;  // rises with each press
};
const PointerPress& GetLastPress();  // of any button
unsigned CountPresses();             // rises with each press of a button or key
}  // namespace TmsWindows
BOOL ClipCursor(const RECT* rect);  // null: the mouse may move anywhere
UINT GetDoubleClickTime();
inline constexpr DWORD TME_LEAVE = 0x00000002;
inline constexpr DWORD TME_QUERY = 0x40000000;
inline constexpr DWORD TME_CANCEL = 0x80000000;
struct TRACKMOUSEEVENT {
    DWORD cbSize = sizeof(TRACKMOUSEEVENT);
    DWORD dwFlags = 0;
    HWND hwndTrack = nullptr;
    DWORD dwHoverTime = 0;
};
BOOL TrackMouseEvent(TRACKMOUSEEVENT* request);  // at most one WM_MOUSELEAVE per request
BOOL MessageBeep(UINT type);

// Cursors are loaded by name: "IDC_ARROW", "IDC_HAND", ..., or any other that the display knows. The same
// name returns the same handle.
inline constexpr const wchar_t* IDC_ARROW = L"IDC_ARROW";
inline constexpr const wchar_t* IDC_IBEAM = L"IDC_IBEAM";
inline constexpr const wchar_t* IDC_WAIT = L"IDC_WAIT";
inline constexpr const wchar_t* IDC_CROSS = L"IDC_CROSS";
inline constexpr const wchar_t* IDC_HAND = L"IDC_HAND";
inline constexpr const wchar_t* IDC_NO = L"IDC_NO";
inline constexpr const wchar_t* IDC_HELP = L"IDC_HELP";
inline constexpr const wchar_t* IDC_SIZEALL = L"IDC_SIZEALL";
inline constexpr const wchar_t* IDC_SIZEWE = L"IDC_SIZEWE";
inline constexpr const wchar_t* IDC_SIZENS = L"IDC_SIZENS";
inline constexpr const wchar_t* IDC_SIZENWSE = L"IDC_SIZENWSE";
inline constexpr const wchar_t* IDC_SIZENESW = L"IDC_SIZENESW";
HCURSOR LoadCursorW(HINSTANCE module, const wchar_t* name);
HCURSOR SetCursor(HCURSOR cursor);  // null hides the cursor; returns the former one
HCURSOR GetCursor();
int ShowCursor(BOOL show);
const wchar_t* GetCursorName(HCURSOR cursor);

// The caret. There is only one: creating it in a window removes it from any other.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL DestroyCaret();
BOOL ShowCaret(HWND window);
BOOL SetCaretPos(int x, int y);
BOOL GetCaretPos(POINT* point);
UINT GetCaretBlinkTime();

// Input methods are on while a window has a caret. They are off for a caret created with
// CaretFor::NoInputMethod, in windows for which ImmAssociateContextEx has turned them off, and while an
// InputMethodPause exists.
namespace TmsWindows {
enum class CaretFor { Text, NoInputMethod };  // NoInputMethod: for passwords, and text that cannot be changed
BOOL CreateCaret(HWND window, int width, int height, CaretFor what);

struct Composition {
    std::wstring text;  // not final yet; empty: nothing is being composed
    size_t caret = 0;
};
const Composition& GetComposition();
void FinishComposition();  // sends the characters composed so far to their window

class InputMethodPause {
public:
    InputMethodPause();
    ~InputMethodPause();
    InputMethodPause(const InputMethodPause&) = delete;
};
}  // namespace TmsWindows

// Accelerators
inline constexpr BYTE FVIRTKEY = 0x01;
inline constexpr BYTE FSHIFT = 0x04;
inline constexpr BYTE FCONTROL = 0x08;
inline constexpr BYTE FALT = 0x10;
struct ACCEL {
    BYTE fVirt = 0;
    WORD key = 0;  // with FVIRTKEY a virtual key, otherwise a character
    WORD cmd = 0;
};
struct MSG;
HACCEL CreateAcceleratorTableW(const ACCEL* entries, int count);
BOOL DestroyAcceleratorTable(HACCEL table);
int TranslateAcceleratorW(HWND window, HACCEL table, MSG* message);
