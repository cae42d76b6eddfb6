#pragma once

#include <map>
#include <set>

#include "platform/display/keyboard.h"
#include "platform/display/wayland/pixels.h"
#include "platform/display/wayland/tablets.h"

namespace TmsDisplay {

// The user's mouse, touch screen and keyboard, and the cursor.
class WaylandSeat {
public:
    WaylandSeat(WaylandDesktop& desktop, IWaylandWindows& windows);

    // Call it after each batch of events. Only then is it clear whether the pointer or the focus has left the
    // program, or has only moved to another of its windows.
    void ReportLostInput();
    std::optional<uint64_t> GetNextRepeat() const {
        return repeated ? std::optional(repeatAt) : std::nullopt;
    }
    void Repeat(uint64_t now);

    CPoint GetPointer() const { return pointer; }
    wl_surface* GetSurfaceUnderPointer() const { return under; }
    void SetPointer(CPoint point) { pointer = point; }  // called when a pen or a drag has moved it
    // The surface on which a button, finger or pen is held down. Null: nothing is held down, or the
    // compositor runs a drag.
    wl_surface* GetPressedSurface() const;
    const KeyCharacters& GetKeyCharacters() const { return keys.GetCharacters(); }
    wl_surface* GetKeyboardFocus() const { return focus; }
    bool HasTouch() const { return touch != nullptr; }
    // Reports all buttons, fingers and pens as released, because the compositor does not report the end of a
    // press that it has taken over.
    void ReleaseAllPresses();
    // Call it when the compositor begins or ends a drag. During a drag, the compositor reports that the
    // pointer has left our windows. The mouse button must still count as held.
    void KeepPressed(bool keeps) { keepsPressed = keeps; }
    void CorrectAssumedPosition(CSize by) { pointer += by; }
    void OnSurfaceDestroying(wl_surface* body);

    void ClipPointer(const CRect* rect);
    void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot);
    void SetTextInputArea(const CRect* rect);  // in desktop coordinates; null: no text is being entered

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
    void SendTextArea(bool isNew);
    void OnComposed(uint32_t request);
    void ShowCursor();
    // Returns the hot spot in the compositor's points. nullopt: there is no picture, so the cursor is hidden.
    std::optional<CPoint> DrawCursor(wl_surface* body);
    const wl_cursor_image* FindCursor();

    WaylandDesktop& desktop;
    IWaylandWindows& windows;

    WaylandOwned<wl_pointer> mouse;
    wl_surface* under = nullptr;  // the surface under the pointer
    CPoint pointer{-1, -1};
    std::set<int> buttons;
    WaylandOwned<zwp_confined_pointer_v1> clip;
    bool hasLeft = false, isOutside = true, keepsPressed = false;
    double wheelX = 0, wheelY = 0;  // notches that are not reported yet
    double smoothX = 0, smoothY = 0;

    WaylandOwned<zwp_pointer_gesture_pinch_v1> pinch;
    double pinched = 1;  // scale since the gesture began

    struct Finger {
        wl_surface* body = nullptr;  // the surface that the finger was put down on
        CPoint point;
    };
    WaylandOwned<wl_touch> touch;
    std::map<int32_t, Finger> fingers;
    WaylandTablets tablets{desktop, windows, [this](wl_surface* body) { return DrawCursor(body); }};

    WaylandOwned<wl_keyboard> keyboard;
    Keyboard keys;
    wl_surface* focus = nullptr;
    bool lostFocus = false;
    std::map<uint32_t, int> held;    // virtual keys by key code
    std::vector<int> keysToRelease;  // the keys held when the focus was lost
    bool altGraph = false;           // the right Alt key counts as Ctrl+Alt until it is released
    std::optional<DisplayEvent> repeated;
    uint32_t repeatedCode = 0;
    uint64_t repeatAt = 0, repeatDelay = 500, repeatInterval = 33;

    WaylandOwned<zwp_text_input_v3> textInput;
    std::optional<CRect> textArea;
    bool acceptsText = false;  // the focused window may use an input method
    struct Composed {
        std::wstring final, open;  // text that is final, and text that may still change
        int caret = 0;
    };
    Composed composed;         // since the last `done` event
    bool isComposing = false;  // the focused window shows unfinished text of an input method
    // Number of requests so far, and the request that enabled text input. Answers to earlier requests belong
    // to another text field.
    uint32_t textRequests = 0, enabledBy = 0;

    WaylandOwned<wl_cursor_theme> theme;
    WaylandOwned<wl_surface> cursorBody;
    std::wstring cursorName = L"IDC_ARROW";
    WaylandPixels cursorPicture;
    bool hasCursorPicture = false;
    CPoint hotSpot;
    uint32_t enterSerial = 0;
};

}  // namespace TmsDisplay
