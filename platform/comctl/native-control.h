#pragma once
// The base of the native controls: one object per window, created before its first message. Any call to other
// code may destroy the window. The object is then deleted when the last of its Handle calls has returned;
// until then calls on the destroyed window do nothing.

#include "platform/mfc/values.h"
#include "platform/windows/input.h"
#include "platform/windows/painting.h"
#include "platform/windows/window.h"

#include <memory>
#include <string>

namespace TmsControls {

// Messages that the native controls add to the standard ones.
inline constexpr UINT WM_SETAPPEARANCE = 0x17F0;  // wParam: an Appearance
// An edit box sends this to itself after it has painted its text, so that a subclass can paint something on
// top. wParam: the HDC.
inline constexpr UINT WM_PAINTDECORATION = 0x17F2;
// Sent to a combo box to control how its list opens.
// wParam: the free height below the box that is enough for a long list. If less is free there, and more is
// free above the box, the list opens above the box. Values below the height of five rows count as this
// height.
// lParam: the maximum height of the list; 0: no maximum.
inline constexpr UINT WM_SETDROPHEIGHTS = 0x17F3;
// An edit box sends this to itself before EN_CHANGE, with one exception: if the box was disabled while the
// user was typing, and now restores the typed text, it sends only EN_CHANGE.
inline constexpr UINT WM_USEREDITED = 0x17F4;
// Sent to an edit box to correct or complete what the user has just typed. lParam: the whole new text. A
// single undo takes back both this change and the typing.
inline constexpr UINT WM_CORRECTTYPING = 0x17F5;
// Asks an edit box whether the user has changed the text that the program had shown.
inline constexpr UINT WM_ISEDITED = 0x17F6;
// Tells an edit box that the typed text was written and that the program would show it as another text, such
// as "12 mm" for "12". lParam: the other text.
inline constexpr UINT WM_SETWRITTENTEXT = 0x17F7;
enum class Appearance { Plain, Field, FlatField, StackedField };  // Plain has no frame

void NotifyParent(HWND window, int code);  // sends WM_COMMAND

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
    // Overrides pass messages that they do not handle to the base class.
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    virtual void Paint(HDC dc) = 0;
    // True: the client area covers the whole window, whatever border its style has, and Paint draws the
    // frame. Controls with round corners need this, so that the parent can show through there.
    virtual bool PaintsFrame() const { return false; }
    virtual void OnPointerChanged() { Invalidate(); }  // the pointer entered or left
    virtual void OnFontChanged() { Invalidate(); }
    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam) {
        return DefWindowProcW(window, message, wParam, lParam);
    }

    void Invalidate() { InvalidateRect(window, nullptr, FALSE); }
    void Invalidate(const RECT& rect) { InvalidateRect(window, &rect, FALSE); }
    void NotifyCommand(int code) const { NotifyParent(window, code); }
    DWORD Style() const { return static_cast<DWORD>(GetWindowLongPtrW(window, GWL_STYLE)); }
    bool HasStyle(DWORD bits) const { return (Style() & bits) != 0; }
    CRect ClientRect() const;
    std::wstring Text() const;
    HFONT Font() const;
    int Scaled(int length) const;  // from pixels at 96 dpi
    bool IsEnabled() const { return IsWindowEnabled(window); }
    bool IsFocused() const { return GetFocus() == window; }
    bool ShowsFocus() const;  // has the focus, and focus rings are on
    // Converts a WM_MOUSEWHEEL into whole steps. Fine wheels send parts of a notch: the remainder is kept for
    // the next message.
    int CountWheelSteps(WPARAM wParam, int stepsPerNotch);
    static int LinesPerNotch();

    HWND window = nullptr;
    HFONT font = nullptr;
    bool isHot = false;

private:
    using CreateFunction = std::unique_ptr<NativeControl> (*)();
    static void RegisterClass(const wchar_t* name, UINT classStyle, WNDPROC procedure);
    static LRESULT Dispatch(HWND window, UINT message, WPARAM wParam, LPARAM lParam, CreateFunction make);
    void TrackPointer();

    int wheelRemainder = 0;
    int depth = 0;  // number of messages being handled, one inside the other
    bool isDestroyed = false;
};

inline bool IsDown(int key) { return GetKeyState(key) < 0; }

}  // namespace TmsControls
