#pragma once
// What lies below the windows: monitors, a clock, raw input, and the pixels of top-level windows. Two
// implementations: real windows, and a desktop in memory whose clock moves only when told. Nothing above can
// tell which one runs.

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
    CRect workArea;  // without the desktop's own bars
    int dpi = 96;
    bool primary = false;
    std::wstring name;
    int bitsPerPixel = 32;
    int rate = 60;  // pictures a second
};

// One event as it came in. Nothing is sent while it is put in; the message loop reads it like a person's.
struct DisplayEvent {
    enum Type {
        PointerMove,
        ButtonDown,
        ButtonUp,
        Wheel,
        PointerLeave,  // it left all our windows
        KeyDown,
        KeyUp,
        Text,            // without a key, from an input method
        Composing,       // its text that is not final yet, or empty: that is over
        Activate,        // the window system made this window the active one
        Deactivate,      // another application has taken over
        PressElsewhere,  // beside our windows, which keep the keyboard all the same
        CloseRequest,
        Moved,  // by the window system
        Exposed,
        PutAway,  // by the window system, until it is exposed: minimised, or on another workspace
        MonitorsChanged,
        ClipboardChanged,  // by another program
        KeyboardChanged,   // its keys type other characters
        Quit,              // the session ends, or somebody asks the program to
        Lost,  // the desktop has gone: nobody sees or answers anything. Comes at every wait from then on.
        // Another program's drag over our windows. The first and the last are answered.
        DragOver,  // `types` and `effects` say what it offers
        DragLeave,
        Dropped,
        // Nothing else is told of these: mouse events are made from them above.
        Pen,    // `pen` has changed, which also tells the place
        Touch,  // one finger on the screen: `finger` and `phase`
        Pinch,  // two fingers on a touch pad: `phase`, and `offsetX`, `offsetY` and `scale` since the last
                // one
    };

    Type type = PointerMove;
    uint64_t surface = 0;        // the window concerned, 0: none
    CPoint point;                // on the desktop
    int button = 0;              // 1 left, 2 right, 3 middle
    int wheelX = 0, wheelY = 0;  // 120 a notch, positive away from the person and to the right
    int key = 0;                 // virtual key
    int scanCode = 0;
    bool repeat = false;
    std::wstring text;                // that the key typed, or that came without one
    int caret = 0;                    // in a text that is being composed
    std::vector<std::string> types;   // of what is dragged
    int effects = 0;                  // that its source allows: 1 copy, 2 move, 4 link
    CRect rect;                       // of a moved window; empty: its own again, after it was maximised
    bool isByPerson = false;          // who had the desktop move it
    bool isSizeGiven = false;         // the desktop has refused another one
    std::optional<bool> isMaximized;  // the person had the desktop change that
    bool withPanels = false;          // it was put away, and not just covered
    bool coversDialogs = false;  // a close request for the window or the dialog in front, which the desktop
                                 // does not tell apart
    int pointerType = 0;         // 0 mouse, 1 touch, 2 pen
    std::optional<PenState> pen;
    int finger = 0;
    PointerPhase phase = PointerPhase::Begin;
    double offsetX = 0, offsetY = 0, scale = 1;
    uint64_t time = 0;  // filled in by the display, milliseconds
};

struct DisplaySurfaceOptions {
    uint64_t owner = 0;
    CRect rect;            // on the desktop, frame included: frames are ours
    bool popup = false;    // a menu, drop-down or tip
    bool tool = false;     // not in the task bar
    bool canSize = false;  // by the person
    bool topMost = false;
    bool noActivate = false;
    bool inputTransparent = false;
    bool onlyShows = false;  // nobody can use it: a tip, or a picture of what is dragged
    std::wstring title;
};

class IDisplay {
public:
    virtual ~IDisplay() = default;

    // The display that the process uses: the headless one when TMS_HEADLESS is set, a test program runs, or
    // there is no screen (which is then said on standard error); else real windows.
    static IDisplay& Get();
    static void Set(std::unique_ptr<IDisplay> display);

    virtual bool IsHeadless() const = 0;
    virtual bool IsAttended() const { return true; }  // somebody sees what is shown, and will answer
    virtual std::vector<DisplayMonitor> GetMonitors() const = 0;
    virtual int GetOnlyDpi() const { return 0; }          // of the one monitor; 0: ask for all of them
    virtual bool HasMultiTouch() const { return false; }  // a screen that feels several fingers
    // An ICC file's content, or empty.
    virtual std::string GetColorProfile(size_t monitor) const { return {}; }

    virtual uint64_t GetTime() const = 0;  // milliseconds, never goes back
    // Until something is there to read, `Wake` was called, or the time is over. False: time is over.
    virtual bool WaitForEvent(std::optional<uint64_t> milliseconds) = 0;
    virtual void Wake() = 0;  // from any thread; holds for the next wait when nobody waits
    virtual bool PeekEvent(DisplayEvent& event) = 0;  // stays in the queue
    virtual bool NextEvent(DisplayEvent& event) = 0;
    virtual CPoint GetPointerPosition() const = 0;
    virtual void ClipPointer(const CRect* rect) = 0;  // null: free

    // Top-level windows. Ids start at 1 and are not used again; calls on gone ones do nothing.
    virtual uint64_t CreateSurface(const DisplaySurfaceOptions& options) = 0;
    virtual void DestroySurface(uint64_t surface) = 0;
    virtual void SetSurfaceRect(uint64_t surface, const CRect& rect) = 0;
    // Where the desktop's own window manager keeps that beside the place.
    virtual void SetSurfaceMaximized(uint64_t surface, bool isMaximized) {}
    virtual void ShowSurface(uint64_t surface, bool show) = 0;
    virtual void SetSurfaceTitle(uint64_t surface, const std::wstring& title) = 0;
    virtual void SetSurfaceIcon(uint64_t surface, const SkBitmap& icon) = 0;
    virtual void SetSurfaceOwner(uint64_t surface, uint64_t owner) = 0;
    // Nobody knows how the two stand to each other: each is at its place in a book of ours only.
    virtual bool AreApart(uint64_t surface, uint64_t other) const { return false; }
    // All visible surfaces from the top to the bottom.
    virtual void SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) = 0;
    virtual void ActivateSurface(uint64_t surface) = 0;
    // The same, out of the task bar too, because another program was asked for it: `permission` is what the
    // desktop gave that one (XDG_ACTIVATION_TOKEN, DESKTOP_STARTUP_ID), or empty.
    virtual void BringToFront(uint64_t surface, const std::string& permission) { ActivateSurface(surface); }
    virtual void SetSurfaceOpacity(uint64_t surface, uint8_t alpha,
                                   std::optional<uint32_t> colorKey) = 0;       // key: 0xRRGGBB
    virtual void SetSurfaceShape(uint64_t surface, const SkRegion* shape) = 0;  // null: the whole rectangle
    virtual bool MinimizeSurface(uint64_t surface) = 0;  // false: the desktop leaves it where it is
    // The name under which other programs know it, to put a dialog above it; empty: they don't.
    virtual std::string ExportSurface(uint64_t surface) { return {}; }
    // Where the desktop alone may place windows, it takes over from here: the window follows the pointer
    // until the button is released. `edge`: WMSZ_..., 0 moves the whole. False: the program moves it itself.
    virtual bool DragSurface(uint64_t surface, int edge) { return false; }
    // Shows new pixels: `pixels` is the whole window, `dirty` what changed in it.
    virtual void PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) = 0;

    // By the names that windows use: "IDC_ARROW", "IDC_HAND", ...; or a picture with its hot spot.
    virtual void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot) = 0;
    // Where the person writes, on the desktop. Null: nowhere, and no input method gets the keys.
    virtual void SetTextInputArea(uint64_t surface, const CRect* rect) = 0;
    virtual const KeyCharacters& GetKeyCharacters() const { return KeyCharacters::American(); }

    // The clipboard of the desktop. What another program has put there is read when asked for.
    virtual std::vector<std::string> GetClipboardTypes() = 0;
    virtual std::optional<std::string> GetClipboardData(const std::string& mimeType) = 0;
    virtual void SetClipboardData(ExchangeData data) = 0;
    virtual bool HasClipboard() const = 0;  // what is there comes from this program

    // Another program's drag: its data as long as it is over our windows or has just been dropped, and what a
    // drop would do, or has done.
    virtual std::optional<std::string> GetDragData(const std::string& mimeType) = 0;
    virtual void AnswerDrag(int effect) = 0;
    virtual void FinishDrag(int effect) = 0;
    // Null: this desktop lets no drag out.
    virtual std::unique_ptr<IOutsideDrag> StartOutsideDrag(ExchangeData data, int effects) { return nullptr; }

    virtual void Beep() = 0;
    // An address or a document, by the desktop's program for it.
    virtual bool OpenTarget(const std::string& target) = 0;
};

// A desktop in memory, for tests and for running without a screen.
class HeadlessDisplay : public IDisplay {
public:
    explicit HeadlessDisplay(std::vector<DisplayMonitor> monitors = {});
    ~HeadlessDisplay() override;

    // The one in use; makes it when another kind, or none, is in use.
    static HeadlessDisplay& Get();

    // Input, put in raw. The pointer begins outside the desktop.
    void MovePointer(CPoint point);
    void PressButton(int button = 1);
    void ReleaseButton(int button = 1);
    void Click(CPoint point, int button = 1);
    void DoubleClick(CPoint point, int button = 1);
    void TurnWheel(int notches, bool horizontal = false);
    void PressKey(int key);  // a letter or digit types itself, as the modifiers held say
    void ReleaseKey(int key);
    void Key(int key, std::initializer_list<int> modifiers = {});  // press and release, the modifiers around
    void Type(const std::wstring& text);
    void MovePen(const PenState& pen);
    void Touch(int finger, CPoint point);  // puts it down, or moves it
    void LiftFinger(int finger);
    void Pinch(double scale, CSize offset = {});  // a whole one, on a touch pad
    void Compose(const std::wstring& text,
                 int caret);  // as an input method does; only where text is asked for
    void PutEvent(DisplayEvent event);
    // What another program does: it fills the clipboard, and drags. The drags are served at once, and give
    // what our window there would do with them, or has done.
    void CopyElsewhere(ExchangeData data);
    int DragOver(CPoint point, ExchangeData data, int effects = 1);
    int DropThere();
    void DragAway();
    // One beside our windows takes drags with this effect, 0: none. It got what is in `GetTaken`.
    void TakeOutside(int effect);
    const ExchangeData& GetTaken() const;
    void SwitchAway();  // another application takes over ...
    void SwitchBack();  // ... and gives back

    // Serves the queue and the idle work until both are done, and moves the clock from one due timer to the
    // next until the time is over.
    void Run(uint64_t milliseconds = 0);
    // The next step, done by a loop that would sleep: so modal dialogs, menus and drags are worked from
    // inside.
    void Then(std::function<void()> step);
    void AdvanceTime(uint64_t milliseconds);  // serves nothing

    // Stands for a loop that waits for an answer. When it sleeps and nothing is left that could wake it,
    // `answer` is to end it; the innermost loop comes first.
    class Question {
    public:
        explicit Question(std::function<void()> answer);
        ~Question();
        Question(const Question&) = delete;
        Question& operator=(const Question&) = delete;
    };
    // How long such a loop sleeps, in real time: other threads may wake it.
    static void SetPatience(std::chrono::milliseconds patience);

    // Stands for work that other processes do for this one. Before the clock moves on, or the next step is
    // done, what it brings is waited for in real time.
    class Errand {
    public:
        Errand();
        ~Errand();
        Errand(const Errand&) = delete;
        Errand& operator=(const Errand&) = delete;
    };

    // What is shown is kept as pictures from the first look on, or from this call: without it, a first look
    // in the midst of painting sees what is painted so far.
    static void KeepPictures();
    SkBitmap GetDesktop() const;                                        // everything, composed
    SkBitmap GetPicture(uint64_t surface) const;                        // one window
    bool SavePng(const std::string& path, uint64_t surface = 0) const;  // 0: the desktop
    SkColor GetPixel(CPoint point) const;
    const std::vector<std::string>& GetOpenedTargets() const;
    std::wstring GetCursorName() const;
    std::optional<CRect> GetTextInputArea() const;
    void SetMonitors(std::vector<DisplayMonitor> monitors);
    void SetKeyCharacters(const KeyCharacters& characters);  // another keyboard; American at first
    // Back to the beginning: no input, no steps, no surfaces' leftovers; the clock moves on past the
    // double-click time.
    void Reset();

    // The message loop joins in here.
    struct LoopHooks {
        std::function<void()> serve;                         // messages and idle work until both are done
        std::function<std::optional<uint64_t>()> nextTimer;  // when the next timer is due
        std::function<void()> reset;
        std::function<void()> present;  // all surfaces that are shown, whole
    };
    static void SetLoopHooks(LoopHooks hooks);

    bool IsHeadless() const override { return true; }
    bool IsAttended() const override;
    std::vector<DisplayMonitor> GetMonitors() const override;
    int GetOnlyDpi() const override;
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
    bool AwaitErrands();  // true: something has come

    struct State;
    std::unique_ptr<State> state;
};
