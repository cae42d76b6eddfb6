// The window class "BUTTON".
#include "platform/comctl/basic.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/kernel/text.h"
#include "platform/windows/desktop.h"
#include "platform/windows/queue.h"

namespace TmsControls {
namespace {

// A press and a click are separate steps. Mouse, space bar and BM_SETSTATE change `isPressed`,
// which affects only the look and the answer to BM_GETSTATE. `Click` changes the check state and
// notifies the parent. It runs when a press ends on the button, for BM_CLICK, and when an arrow
// key brings the focus here.
class Button : public NativeControl {
protected:
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Paint(HDC dc) override;

private:
    DWORD Type() const { return Style() & BS_TYPEMASK; }
    int DialogCode() const;
    void SetPressed(bool on);
    void Click();
    void CheckInGroup();
    bool IsReachedByArrow(HWND from) const;

    // BM_SETCHECK stores its wParam as it comes. `Paint` shows values other than BST_CHECKED and
    // BST_INDETERMINATE as unchecked.
    int check = BST_UNCHECKED;
    bool isPressed = false;
    bool isHeldByMouse = false;  // the press was on this button, wherever the pointer is now
};

const struct ButtonRegistration {
    ButtonRegistration() { NativeControl::Register<Button>(WC_BUTTONW, CS_DBLCLKS); }
} buttonRegistration;

LRESULT Button::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case BM_GETCHECK:
            return check;
        case BM_SETCHECK:
            if (check == static_cast<int>(wParam)) return 0;
            check = static_cast<int>(wParam);
            Invalidate();
            return 0;
        case BM_GETSTATE:
            // The check state takes the two lowest bits, so the flags can be combined with it: a
            // checked button that is pressed and focused returns 1 | 4 | 8 = 13.
            return check | (isPressed ? BST_PUSHED : 0) | (IsFocused() ? BST_FOCUS : 0);
        case BM_SETSTATE:
            SetPressed(wParam != 0);
            return 0;
        case BM_SETSTYLE:
            // Replaces only the four type bits. The other style bits stay, and other bits in
            // wParam are ignored.
            SetWindowLongPtrW(window, GWL_STYLE,
                              static_cast<LONG_PTR>((Style() & ~BS_TYPEMASK) | (wParam & BS_TYPEMASK)));
            Invalidate();
            return 0;
        case BM_CLICK:
            if (IsEnabled()) Click();
            return 0;
        case WM_GETDLGCODE:
            return DialogCode();
        case WM_LBUTTONDOWN:
        // With CS_DBLCLKS the second of two quick presses arrives as a double click. It has to
        // start a press too, or fast clicking would lose every other click.
        case WM_LBUTTONDBLCLK:
            if (GetFocus() != window && !(GetWindowLongPtrW(window, GWL_EXSTYLE) & WS_EX_NOACTIVATE))
                SetFocus(window);
            SetCapture(window);
            isHeldByMouse = true;
            SetPressed(true);
            return 0;
        case WM_MOUSEMOVE:
            // The capture keeps mouse moves coming when the pointer is outside. The button then
            // looks released, and pressed again once the pointer returns.
            if (isHeldByMouse) SetPressed(ClientRect().PtInRect(CPoint(lParam)));
            return NativeControl::Handle(message, wParam, lParam);
        case WM_LBUTTONUP: {
            if (!isHeldByMouse) return 0;
            // Must be read before `ReleaseCapture`, which sends WM_CAPTURECHANGED at once and so
            // clears `isPressed`. The click follows after that, when its handler can use the mouse
            // capture itself.
            const bool isClick = isPressed;
            ReleaseCapture();
            if (isClick) Click();
            return 0;
        }
        // Every mouse press ends here, also when another window takes the capture. In that case no
        // click follows.
        case WM_CAPTURECHANGED:
            isHeldByMouse = false;
            SetPressed(false);
            return 0;
        case WM_KEYDOWN:
            // Space starts a press unless the mouse already holds one. Escape abandons a press of
            // either kind; for the mouse, releasing the capture resets the state through
            // WM_CAPTURECHANGED.
            if (wParam == VK_SPACE && !isHeldByMouse)
                SetPressed(true);
            else if (wParam != VK_ESCAPE || !isPressed)
                return Default(message, wParam, lParam);
            else if (isHeldByMouse)
                ReleaseCapture();
            else
                SetPressed(false);
            return 0;
        case WM_KEYUP:
            // After Escape or a loss of focus `isPressed` is false, so letting go of the space bar
            // does not click.
            if (wParam != VK_SPACE || !isPressed || isHeldByMouse) return Default(message, wParam, lParam);
            SetPressed(false);
            Click();
            return 0;
        case WM_SETFOCUS: {
            const LRESULT result = NativeControl::Handle(message, wParam, lParam);
            if (IsReachedByArrow(reinterpret_cast<HWND>(wParam))) Click();
            return result;
        }
        case WM_KILLFOCUS:
            // Releasing the capture ends a mouse press. `SetPressed` is still needed for the space
            // bar, whose WM_KEYUP will go to another window.
            if (isHeldByMouse) ReleaseCapture();
            SetPressed(false);
            return NativeControl::Handle(message, wParam, lParam);
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

// Tells a dialog how Return, the arrow keys and mnemonics work on this button.
int Button::DialogCode() const {
    switch (Type()) {
        case BS_PUSHBUTTON:
            return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
        case BS_DEFPUSHBUTTON:
            return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
        case BS_RADIOBUTTON:
        case BS_AUTORADIOBUTTON:
            return DLGC_BUTTON | DLGC_RADIOBUTTON;
        default:
            return DLGC_BUTTON;
    }
}

void Button::SetPressed(bool on) {
    if (isPressed == on) return;
    isPressed = on;
    Invalidate();
}

void Button::Click() {
    const DWORD type = Type();
    if (type == BS_AUTOCHECKBOX) check = check == BST_UNCHECKED ? BST_CHECKED : BST_UNCHECKED;
    // Goes from unchecked to checked to indeterminate and back: 0, 1, 2, then (2 + 1) % 3 = 0.
    if (type == BS_AUTO3STATE) check = (check + 1) % 3;
    if (type == BS_AUTORADIOBUTTON) CheckInGroup();
    Invalidate();
    // Comes after the state change, so a handler that sends BM_GETCHECK gets the new state.
    NotifyCommand(BN_CLICKED);
}

// Checks this button and clears the other radio buttons of its group. A group begins at a control with
// WS_GROUP and ends before the next control with WS_GROUP.
void Button::CheckInGroup() {
    HWND sibling = window;
    while (!(GetWindowLongPtrW(sibling, GWL_STYLE) & WS_GROUP) && GetWindow(sibling, GW_HWNDPREV))
        sibling = GetWindow(sibling, GW_HWNDPREV);
    // The test is at the end because the first control usually has WS_GROUP itself and would stop
    // the loop at once. With A (WS_GROUP), B, C and D (WS_GROUP), a click on C goes back to A,
    // clears A and B, and ends at D.
    do {
        // The type bits have another meaning in other window classes, so the class name is
        // compared as well.
        if (sibling != window &&
            (GetWindowLongPtrW(sibling, GWL_STYLE) & BS_TYPEMASK) == BS_AUTORADIOBUTTON &&
            TmsKernel::CompareNoCase(GetClassName(sibling), WC_BUTTONW) == 0)
            SendMessageW(sibling, BM_SETCHECK, BST_UNCHECKED);
        sibling = GetWindow(sibling, GW_HWNDNEXT);
    } while (sibling && !(GetWindowLongPtrW(sibling, GWL_STYLE) & WS_GROUP));
    check = BST_CHECKED;
}

// Whether an arrow key has moved the focus here from another radio button. An arrow key also selects the
// button; Tab does not.
bool Button::IsReachedByArrow(HWND from) const {
    const auto isRadio = [](HWND other) {
        return (SendMessageW(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON) != 0;
    };
    // `from` is null if the focus did not come from a window of this thread.
    if (!isRadio(window) || !from || GetParent(from) != GetParent(window) || !isRadio(from)) return false;
    for (const int key : {VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN})
        if (GetKeyState(key) < 0) return true;
    return false;
}

void Button::Paint(HDC dc) {
    const LookState state{
        .hot = isHot, .pressed = isPressed, .focused = ShowsFocus(), .disabled = !IsEnabled()};
    const DWORD type = Type();
    PaintBehind(window, dc);
    if (type <= BS_DEFPUSHBUTTON) {
        CRect face = ClientRect();
        face.DeflateRect(Scaled(1), 0);  // lines up both sides with text fields
        PaintPushButton(window, dc, face, Text(), Font(), state, type == BS_DEFPUSHBUTTON);
    } else {
        const Mark mark = check == BST_CHECKED         ? Mark::Set
                          : check == BST_INDETERMINATE ? Mark::Mixed
                                                       : Mark::None;
        PaintCheckBox(window, dc, ClientRect(), Text(), Font(), state, mark,
                      type == BS_RADIOBUTTON || type == BS_AUTORADIOBUTTON);
    }
}

}  // namespace
}  // namespace TmsControls
