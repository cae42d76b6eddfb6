#pragma once
// The layer below the windows: monitors, a clock, raw input, and the pixels of top-level windows. There is
// one implementation for X11, one for Wayland, and one in memory, for tests and for running without a screen.

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "include/core/SkRegion.h"
#include "platform/display/exchange.h"
#include "platform/display/key-characters.h"
#include "platform/display/pen.h"
#include "platform/kernel/types.h"
#include "platform/mfc/values.h"

struct DisplayMonitor {
    CRect bounds;    // on the desktop, in pixels
    CRect workArea;  // without the panels and task bars of the desktop
    int dpi = 96;
    bool primary = false;
    std::wstring name;
    int bitsPerPixel = 32;
    int rate = 60;  // refresh rate in Hz
};

// An event from the user, the desktop or a test. It waits in a queue until the message loop reads it.
struct DisplayEvent {
    enum Type {
        PointerMove,
        ButtonDown,
        ButtonUp,
        Wheel,
        PointerLeave,  // the pointer has left `surface`, or all our windows if that is 0
        KeyDown,
        KeyUp,
        Text,        // characters without a key press, as from an input method
        Composing,   // text that an input method is composing; empty: the composition has ended
        Activate,    // the desktop made this window the active one
        Deactivate,  // all our windows are inactive now
        // Pop-ups must close: the user has pressed a mouse button outside our windows, or the desktop has
        // moved one of our windows.
        PressElsewhere,
        CloseRequest,
        Moved,  // moved, resized, maximized or restored by the desktop
        Exposed,
        Hidden,  // hidden by the desktop, for instance minimized
        MonitorsChanged,
        ClipboardChanged,  // by another program
        KeyboardChanged,   // the keyboard layout has changed
        Quit,              // a signal asks the program to end
        // The connection to the desktop is lost. WaitForEvent keeps reporting this.
        Lost,
        // Another program drags data over our windows. AnswerDrag responds to DragOver, FinishDrag to
        // Dropped.
        DragOver,  // `types` and `effects`: what the other program offers
        DragLeave,
        Dropped,
        // A pen or finger causes no mouse events here: the layer above makes them from Pen and Touch.
        Pen,    // `pen` has the new state, position included
        Touch,  // one finger on the screen: `finger` and `phase`
        // Two fingers on a touch pad. `offsetX`, `offsetY` and `scale` are relative to the previous event.
        Pinch,
    };

    Type type = PointerMove;
    uint64_t surface = 0;        // the window concerned; 0: none, or unknown
    CPoint point;                // on the desktop
    int button = 0;              // 1 left, 2 right, 3 middle
    int wheelX = 0, wheelY = 0;  // 120 per notch, positive away from the user and to the right
    int key = 0;                 // virtual key
    int scanCode = 0;
    bool repeat = false;
    std::wstring text;               // typed by the key, or by an input method
    int caret = 0;                   // position in a text that is being composed
    std::vector<std::string> types;  // MIME types of the dragged data
    int effects = 0;                 // allowed by the source of the drag: 1 copy, 2 move, 4 link
    // The new place of the window; empty if the event only reports `isMaximized`.
    CRect rect;
    bool isUnrequested = false;       // X11 only: moved by the user or the desktop, not by the program
    bool isSizeForced = false;        // the desktop lets the window have no other size
    std::optional<bool> isMaximized;  // set if the user has maximized or restored the window on the desktop
    // For the event Hidden: the desktop has hidden the window's panels, too. Always false on Wayland. There,
    // the event may just mean that other windows cover this one, and its panels may still be visible.
    bool withPanels = false;
    // The close request may be meant for the dialog in front of the window: the desktop does not distinguish
    // the two.
    bool mayMeanDialog = false;
    int pointerType = 0;  // 0 mouse, 1 touch, 2 pen
    std::optional<PenState> pen;
    int finger = 0;
    PointerPhase phase = PointerPhase::Begin;
    double offsetX = 0, offsetY = 0, scale = 1;
    uint64_t time = 0;  // filled in by the display, milliseconds
};

struct DisplaySurfaceOptions {
    uint64_t owner = 0;
    CRect rect;            // on the desktop, including the frame, which we draw ourselves
    bool popup = false;    // a menu, drop-down list or tooltip
    bool tool = false;     // a panel, which is not in the task bar
    bool canSize = false;  // the user can resize it
    bool topMost = false;
    bool noActivate = false;
    bool inputTransparent = false;
    bool takesNoInput = false;  // for instance a tooltip or the image of a drag
    std::wstring title;
};

class IDisplay {
public:
    virtual ~IDisplay() = default;

    // Returns the display of the process, which the first call opens: a HeadlessDisplay if TMS_HEADLESS or
    // TMS_SCRIPT is set, otherwise real windows. If there is no desktop, the program ends with a message on
    // standard error.
    static IDisplay& Get();
    static void Set(std::unique_ptr<IDisplay> display);

    virtual bool IsHeadless() const = 0;
    virtual bool IsAttended() const { return true; }  // false: there is no user to answer a dialog
    virtual std::vector<DisplayMonitor> GetMonitors() const = 0;
    virtual int GetSingleMonitorDpi() const { return 0; }  // 0: there may be several monitors
    virtual bool HasMultiTouch() const { return false; }   // touch screens only, not touch pads
    // Returns the ICC profile of the monitor; empty: none is known.
    virtual std::string GetColorProfile(size_t monitor) const { return {}; }

    virtual uint64_t GetTime() const = 0;  // milliseconds, never goes back
    // Waits for an event or a call of `Wake`. Without `milliseconds` there is no time limit. False: the time
    // has passed.
    virtual bool WaitForEvent(std::optional<uint64_t> milliseconds) = 0;
    virtual void Wake() = 0;  // thread-safe; if no wait is running, it ends the next one
    virtual bool PeekEvent(DisplayEvent& event) = 0;  // leaves the event in the queue
    virtual bool NextEvent(DisplayEvent& event) = 0;
    virtual CPoint GetPointerPosition() const = 0;
    virtual void ClipPointer(const CRect* rect) = 0;  // null: removes the limits

    // Surfaces are top-level windows. Ids start at 1 and are never reused. Calls for a destroyed surface do
    // nothing.
    virtual uint64_t CreateSurface(const DisplaySurfaceOptions& options) = 0;
    virtual void DestroySurface(uint64_t surface) = 0;
    virtual void SetSurfaceRect(uint64_t surface, const CRect& rect) = 0;
    // Tells the display that the window was maximized or restored. X11 window managers keep this state
    // separately from the window's position and size.
    virtual void SetSurfaceMaximized(uint64_t surface, bool isMaximized) {}
    virtual void ShowSurface(uint64_t surface, bool show) = 0;
    virtual void SetSurfaceTitle(uint64_t surface, const std::wstring& title) = 0;
    virtual void SetSurfaceIcon(uint64_t surface, const SkBitmap& icon) = 0;
    virtual void SetSurfaceOwner(uint64_t surface, uint64_t owner) = 0;
    // Whether the display cannot tell how two windows lie relative to each other. This happens on Wayland,
    // where the positions of frames are only guesses.
    virtual bool IsRelativePositionUnknown(uint64_t surface, uint64_t other) const { return false; }
    // All visible surfaces from the top to the bottom.
    virtual void SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) = 0;
    virtual void ActivateSurface(uint64_t surface) = 0;
    // Called when the user starts the program again while it is running: asks the desktop to activate this
    // window, even if it is minimized. `token`: what the desktop gave to the new process
    // (XDG_ACTIVATION_TOKEN, DESKTOP_STARTUP_ID), or empty.
    virtual void BringToFront(uint64_t surface, const std::string& token) { ActivateSurface(surface); }
    virtual void SetSurfaceOpacity(uint64_t surface, uint8_t alpha,
                                   std::optional<uint32_t> colorKey) = 0;       // key: 0xRRGGBB
    virtual void SetSurfaceShape(uint64_t surface, const SkRegion* shape) = 0;  // null: the whole rectangle
    virtual bool MinimizeSurface(uint64_t surface) = 0;  // false: the desktop does not minimize it
    // Returns a name by which another program can place its dialog above this window. Empty: not possible.
    virtual std::string ExportSurface(uint64_t surface) { return {}; }
    // For desktops on which programs cannot place their windows: lets the desktop move or resize the window
    // with the mouse until the button is released. `edge`: WMSZ_..., 0 moves the window. False: the program
    // has to do it.
    virtual bool DragSurface(uint64_t surface, int edge) { return false; }
    // Shows new pixels: `pixels` is the whole window, `dirty` what changed in it.
    virtual void PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) = 0;

    // `name`: "IDC_ARROW", "IDC_HAND", ...; empty hides the cursor. `picture` replaces the named cursor.
    virtual void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot) = 0;
    // Tells input methods where the caret is, in desktop coordinates. Null: no text is being entered, and
    // input methods get no keys.
    virtual void SetTextInputArea(uint64_t surface, const CRect* rect) = 0;
    virtual const KeyCharacters& GetKeyCharacters() const { return KeyCharacters::American(); }

    // The desktop's clipboard. The data of another program is read on demand.
    virtual std::vector<std::string> GetClipboardTypes() = 0;
    virtual std::optional<std::string> GetClipboardData(const std::string& mimeType) = 0;
    virtual void SetClipboardData(ExchangeData data) = 0;
    virtual bool HasClipboard() const = 0;  // the clipboard's content comes from this program

    // Another program's drag. Its data can be read while it is over our windows, and from the drop until
    // FinishDrag. AnswerDrag reports the effect that a drop would have, FinishDrag the one that it had.
    virtual std::optional<std::string> GetDragData(const std::string& mimeType) = 0;
    virtual void AnswerDrag(int effect) = 0;
    virtual void FinishDrag(int effect) = 0;
    // Starts a drag that other programs can receive. Null: not possible on this desktop.
    virtual std::unique_ptr<IOutsideDrag> StartOutsideDrag(ExchangeData data, int effects) { return nullptr; }

    virtual void Beep() = 0;
    // Opens an address or a document with the program that the desktop has for it.
    virtual bool OpenTarget(const std::string& target) = 0;
};

// A desktop in memory, for tests and for running without a screen.
class HeadlessDisplay : public IDisplay {
public:
    explicit HeadlessDisplay(std::vector<DisplayMonitor> monitors = {});
    ~HeadlessDisplay() override;

    // Returns the HeadlessDisplay in use. If there is none, creates one, which replaces any other display.
    static HeadlessDisplay& Get();

    // Simulated input. The pointer starts outside the desktop.
    void MovePointer(CPoint point);
    void PressButton(int button = 1);
    void ReleaseButton(int button = 1);
    void Click(CPoint point, int button = 1);
    void DoubleClick(CPoint point, int button = 1);
    void TurnWheel(int notches, bool horizontal = false);
    void PressKey(int key);  // types its character, too, unless Ctrl or Alt is held
    void ReleaseKey(int key);
    void Key(int key, std::initializer_list<int> modifiers = {});  // presses it while the modifiers are held
    void Type(const std::wstring& text);
    void MovePen(const PenState& pen);
    void Touch(int finger, CPoint point);  // puts the finger down, or moves it
    void LiftFinger(int finger);
    void Pinch(double scale, CSize offset = {});  // the whole gesture, on a touch pad
    // Simulates an input method. Does nothing unless a text input area is set.
    void Compose(const std::wstring& text, int caret);
    void PutEvent(DisplayEvent event);
    // Simulate another program that copies or drags data. The drag functions run the message loop. DragOver
    // returns the effect that a drop on our window would have. DropThere drops the data, and returns the
    // effect of this drop.
    void CopyInOtherProgram(ExchangeData data);
    int DragOver(CPoint point, ExchangeData data, int effects = 1);
    int DropThere();
    void DragAway();
    // Simulates another program beside our windows that accepts our drags with this effect. 0: there is no
    // such program. `GetDroppedData` returns the data that was dropped on it.
    void SetOutsideDropEffect(int effect);
    const ExchangeData& GetDroppedData() const;
    void SwitchAway();  // another program becomes active
    void SwitchBack();  // our topmost window becomes active again

    // Runs the message loop until no messages and no idle work are left, then advances the clock from timer
    // to timer until the time has passed.
    void Run(uint64_t milliseconds = 0);
    // Queues a step, which runs when a message loop would sleep. A test needs steps to use modal dialogs,
    // menus and drags: it is blocked until their loops end.
    void QueueStep(std::function<void()> step);
    void AdvanceTime(uint64_t milliseconds);  // without running the message loop

    // Marks a modal loop as long as the object lives. If the loop sleeps and nothing wakes it, `answer` is
    // called to end it. Of nested loops, the innermost one is ended first.
    class ModalLoop {
    public:
        explicit ModalLoop(std::function<void()> answer);
        ~ModalLoop();
        ModalLoop(const ModalLoop&) = delete;
        ModalLoop& operator=(const ModalLoop&) = delete;
    };
    // Sets how long a ModalLoop may sleep before its `answer` is called. This is real time, not the simulated
    // time of the display.
    static void SetModalLoopTimeout(std::chrono::milliseconds patience);

    // Marks work that other processes do for this one. As long as such an object lives, the display waits in
    // real time for results before it advances its simulated clock or runs the next queued step (see
    // QueueStep).
    class PendingExternalWork {
    public:
        PendingExternalWork();
        ~PendingExternalWork();
        PendingExternalWork(const PendingExternalWork&) = delete;
        PendingExternalWork& operator=(const PendingExternalWork&) = delete;
    };

    // Starts to store the pixels of the windows. GetDesktop, GetPicture, SavePng and GetPixel call this
    // themselves, but too late if a window is just being painted: then the first picture is incomplete.
    static void StartRecordingPictures();
    SkBitmap GetDesktop() const;                                        // all windows
    SkBitmap GetPicture(uint64_t surface) const;                        // one window
    bool SavePng(const std::string& path, uint64_t surface = 0) const;  // 0: the desktop
    SkColor GetPixel(CPoint point) const;
    const std::vector<std::string>& GetOpenedTargets() const;
    std::wstring GetCursorName() const;
    std::optional<CRect> GetTextInputArea() const;
    void SetMonitors(std::vector<DisplayMonitor> monitors);
    void SetKeyCharacters(const KeyCharacters& characters);  // American by default
    // Prepares the next test: destroys all windows and discards input, steps and clipboard. The monitors
    // stay, and the clock is advanced past the double-click time.
    void Reset();

    // Functions of the message loop, which belongs to the layer above.
    struct LoopHooks {
        std::function<void()> runUntilIdle;                  // runs messages and idle work until none is left
        std::function<std::optional<uint64_t>()> nextTimer;  // when the next timer is due
        std::function<void()> reset;
        std::function<void()> present;  // passes the pixels of all visible windows to PresentSurface
    };
    static void SetLoopHooks(LoopHooks hooks);

    bool IsHeadless() const override { return true; }
    bool IsAttended() const override;
    std::vector<DisplayMonitor> GetMonitors() const override;
    int GetSingleMonitorDpi() const override;
    uint64_t GetTime() const override;
    bool WaitForEvent(std::optional<uint64_t> milliseconds) override;
    void Wake() override;
    bool PeekEvent(DisplayEvent& event) override;
    bool NextEvent(DisplayEvent& event) override;
    CPoint GetPointerPosition() const override;
    void ClipPointer(const CRect* rect) override;
    uint64_t CreateSurface(const DisplaySurfaceOptions& options) override;
    void DestroySurface(uint64_t surface) override;
    void SetSurfaceRect(uint64_t surface, const CRect& rect) override;
    void ShowSurface(uint64_t surface, bool show) override;
    void SetSurfaceTitle(uint64_t surface, const std::wstring& title) override;
    void SetSurfaceIcon(uint64_t surface, const SkBitmap& icon) override;
    void SetSurfaceOwner(uint64_t surface, uint64_t owner) override;
    void SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) override;
    void ActivateSurface(uint64_t surface) override;
    void SetSurfaceOpacity(uint64_t surface, uint8_t alpha, std::optional<uint32_t> colorKey) override;
    void SetSurfaceShape(uint64_t surface, const SkRegion* shape) override;
    bool MinimizeSurface(uint64_t surface) override;
    void PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) override;
    void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot) override;
    void SetTextInputArea(uint64_t surface, const CRect* rect) override;
    const KeyCharacters& GetKeyCharacters() const override;
    std::vector<std::string> GetClipboardTypes() override;
    std::optional<std::string> GetClipboardData(const std::string& mimeType) override;
    void SetClipboardData(ExchangeData data) override;
    bool HasClipboard() const override;
    std::optional<std::string> GetDragData(const std::string& mimeType) override;
    void AnswerDrag(int effect) override;
    void FinishDrag(int effect) override;
    std::unique_ptr<IOutsideDrag> StartOutsideDrag(ExchangeData data, int effects) override;
    void Beep() override {}
    bool OpenTarget(const std::string& target) override;

private:
    // If there is PendingExternalWork, waits for a call of `Wake`. False: there is no such work, or no call
    // came in time.
    bool WaitForExternalWork();

    struct State;
    std::unique_ptr<State> state;
};
