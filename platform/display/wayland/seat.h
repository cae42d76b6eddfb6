#pragma once

#include <map>
#include <set>

#include "platform/display/keyboard.h"
#include "platform/display/wayland/pixels.h"
#include "platform/display/wayland/tablets.h"

namespace TmsDisplay {

// Mouse, touch screen and keyboard of the person, and the cursor.
class WaylandSeat {
public:
    WaylandSeat(WaylandDesktop& desktop, IWaylandWindows& windows);

    // After each batch of messages: leaving one window for another of ours is no leaving.
    void Settle();
    std::optional<uint64_t> GetNextRepeat() const {
        return repeated ? std::optional(repeatAt) : std::nullopt;
    }
    void Repeat(uint64_t now);

    CPoint GetPointer() const { return pointer; }
    wl_surface* GetPointed() const { return under; }
    void SetPointer(CPoint point) { pointer = point; }  // by a pen
    // What a button, a finger or a pen was pressed on that is still held.
    wl_surface* GetPressed() const;
    const KeyCharacters& GetKeyCharacters() const { return keys.GetCharacters(); }
    wl_surface* GetKeyboardFocus() const { return focus; }
    bool HasTouch() const { return touch != nullptr; }
    void LetGo();  // the compositor has taken all that presses away from us in the middle of it
    // A drag has gone to the compositor, which is silent about the button until it ends.
    void KeepPressed(bool keeps) { keepsPressed = keeps; }
    void MoveBook(CSize by) { pointer += by; }
    void Forget(wl_surface* body);  // it is about to go

    void ClipPointer(const CRect* rect);
    void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot);
    void SetTextInputArea(const CRect* rect);  // on the desktop; null: nobody types

private:
    struct Listeners;

    void OnCapabilities(uint32_t capabilities);
    void OnMove(wl_surface* body, double x, double y);
    void OnButton(int button, bool isDown);
    void ReleaseMouse();
    void OnFinger(int32_t id, PointerPhase phase);
    void OnPinch(PointerPhase phase, double x, double y, double scale);
    void OnWheel();
    void OnKey(uint32_t code, bool isDown);
    void TellTextArea(bool isNew);
    void OnComposed(uint32_t request);
    void ShowCursor();
    std::optional<CPoint> DrawCursor(wl_surface* body);  // its hot spot in the compositor's points
    const wl_cursor_image* FindCursor();

    WaylandDesktop& desktop;
    IWaylandWindows& windows;

    WaylandOwned<wl_pointer> mouse;
    wl_surface* under = nullptr;  // the pointer
    CPoint pointer{-1, -1};
    std::set<int> buttons;
    WaylandOwned<zwp_confined_pointer_v1> clip;
    bool hasLeft = false, isOutside = true, keepsPressed = false;
    double wheelX = 0, wheelY = 0;  // notches since the last frame of events
    double smoothX = 0, smoothY = 0;

    WaylandOwned<zwp_pointer_gesture_pinch_v1> pinch;
    double pinched = 1;  // so far

    struct Finger {
        wl_surface* body = nullptr;  // that it was put down on
        CPoint point;
    };
    WaylandOwned<wl_touch> touch;
    std::map<int32_t, Finger> fingers;
    WaylandTablets tablets{desktop, windows, [this](wl_surface* body) { return DrawCursor(body); }};

    WaylandOwned<wl_keyboard> keyboard;
    Keyboard keys;
    wl_surface* focus = nullptr;
    bool lostFocus = false;
    std::map<uint32_t, int> held;  // keys by their code
    std::vector<int> leftKeys;     // held when the focus went
    bool altGraph = false;         // the right Alt key counts as Ctrl+Alt until it is released
    std::optional<DisplayEvent> repeated;
    uint32_t repeatedCode = 0;
    uint64_t repeatAt = 0, repeatDelay = 500, repeatInterval = 33;

    WaylandOwned<zwp_text_input_v3> textInput;
    std::optional<CRect> textArea;
    bool takesText = false;  // the window with the keyboard may ask for an input method
    struct Composed {
        std::wstring final, open;  // the second may still change
        int caret = 0;
    };
    Composed composed;                         // since the last batch
    bool isComposing = false;                  // an open text is shown
    uint32_t textRequests = 0, enabledBy = 0;  // answers to earlier ones were meant for another field

    WaylandOwned<wl_cursor_theme> theme;
    WaylandOwned<wl_surface> cursorBody;
    std::wstring cursorName = L"IDC_ARROW";
    WaylandPixels cursorPicture;
    bool hasCursorPicture = false;
    CPoint hotSpot;
    uint32_t enterSerial = 0;
};

}  // namespace TmsDisplay
