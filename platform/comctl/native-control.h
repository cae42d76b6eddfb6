#pragma once
// The common part of the native controls: one object per window, from before its first message until its last
// has been handled to the end. Handlers may destroy the window in any call out; the object then stays until
// they have returned, and calls on the dead window do nothing.

#include "platform/mfc/values.h"
#include "platform/windows/input.h"
#include "platform/windows/painting.h"
#include "platform/windows/window.h"

#include <memory>
#include <string>

namespace TmsControls {

// Sent by the classes that stand over a control.
inline constexpr UINT WM_SETAPPEARANCE = 0x17F0;  // wParam an Appearance
inline constexpr UINT WM_PAINTDECORATION =
    0x17F2;  // wParam the context; from an edit to itself, over its text
inline constexpr UINT WM_SETDROPHEIGHTS =
    0x17F3;  // to a combo: least and greatest height of its list, 0 by itself
inline constexpr UINT WM_USEREDITED = 0x17F4;  // from an edit to itself, after each change by the user
inline constexpr UINT WM_RESPELL =
    0x17F5;  // to an edit: what was typed, as its owner writes it; the typing can still be undone
inline constexpr UINT WM_ISEDITED =
    0x17F6;  // to an edit: whether the user has made another text of the one that the program had shown
enum class Appearance { Plain, Field, FlatField, StackedField };  // Plain has no frame

void TellParent(HWND window, int code);  // WM_COMMAND

class NativeControl {
public:
    NativeControl() = default;
    virtual ~NativeControl() = default;
    NativeControl(const NativeControl&) = delete;
    NativeControl& operator=(const NativeControl&) = delete;

    template <class T>
    static void Register(const wchar_t* name, UINT classStyle) {
        RegisterClass(name, classStyle, [](HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
            return Dispatch(window, message, wParam, lParam,
                            []() -> std::unique_ptr<NativeControl> { return std::make_unique<T>(); });
        });
    }

    HWND Window() const { return window; }

protected:
    // Whatever a control does not handle goes on to the base, which ends at the default procedure.
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    virtual void Paint(HDC dc) = 0;
    // The frame is painted with the client area, which then is the whole window, whatever border the style
    // names. So round corners can show what lies behind.
    virtual bool PaintsFrame() const { return false; }
    virtual void OnPointerChanged() { Invalidate(); }  // it entered or left
    virtual void OnFontChanged() { Invalidate(); }
    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam) {
        return DefWindowProcW(window, message, wParam, lParam);
    }

    void Invalidate() { InvalidateRect(window, nullptr, FALSE); }
    void Invalidate(const RECT& rect) { InvalidateRect(window, &rect, FALSE); }
    void NotifyCommand(int code) const { TellParent(window, code); }
    DWORD Style() const { return static_cast<DWORD>(GetWindowLongPtrW(window, GWL_STYLE)); }
    bool HasStyle(DWORD bits) const { return (Style() & bits) != 0; }
    CRect ClientRect() const;
    std::wstring Text() const;
    HFONT Font() const;
    int Scaled(int length) const;  // from 96 dots per inch
    bool IsEnabled() const { return IsWindowEnabled(window); }
    bool IsFocused() const { return GetFocus() == window; }
    bool ShowsFocus() const;  // the ring shows only after keyboard use
    // How far a WM_MOUSEWHEEL turns, in whole steps. Fine wheels send parts of a notch: what is left over
    // counts the next time.
    int TurnWheel(WPARAM wParam, int stepsPerNotch);
    static int LinesPerNotch();

    HWND window = nullptr;
    HFONT font = nullptr;
    bool isHot = false;

private:
    using Maker = std::unique_ptr<NativeControl> (*)();
    static void RegisterClass(const wchar_t* name, UINT classStyle, WNDPROC procedure);
    static LRESULT Dispatch(HWND window, UINT message, WPARAM wParam, LPARAM lParam, Maker make);
    void TrackPointer();

    int wheelRest = 0;
    int depth = 0;  // of messages being handled
    bool isGone = false;
};

inline bool IsDown(int key) { return GetKeyState(key) < 0; }

}  // namespace TmsControls
