// A desktop in memory, for tests and for running programs without a screen.

#include <atomic>
#include <chrono>
#include <cmath>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <map>
#include <mutex>

#include "include/core/SkCanvas.h"
#include "include/core/SkImage.h"
#include "include/core/SkPath.h"
#include "platform/display.h"
#include "platform/drawing/pixels.h"
#include "platform/windows/keys.h"

namespace {

// In milliseconds. `Reset` moves the clock on by twice this time, so that a click after it cannot
// pair with one before it.
constexpr uint64_t kDoubleClickTime = 500;
constexpr SkColor kDesktopColor = SkColorSetRGB(0x5B, 0x6B, 0x7A);

// The object is never deleted, so code that runs while the program exits can still use it. All
// displays share it.
HeadlessDisplay::LoopHooks& Hooks() {
    static auto& hooks = *new HeadlessDisplay::LoopHooks;  // static objects set them before main begins
    return hooks;
}

// Real time, unlike the simulated clock in `State`: how long `WaitForEvent` waits for `Wake`
// before it gives up on input.
std::chrono::milliseconds modalLoopTimeout = std::chrono::seconds(5);
std::vector<std::function<void()>> modalLoops;  // the function that ends each loop, the innermost last
// The number of living `PendingExternalWork` objects. No lock guards it, so create and destroy
// them on the thread that runs the display.
int pendingWorkCount = 0;
bool recordsPictures = false;  // set when a picture is first requested: most programs need none
constexpr auto longestExternalWork = std::chrono::seconds(20);

// `options.rect` is in desktop coordinates; `shape` and `pixels` start at the surface's own top
// left corner. The size of `pixels` follows the last presented picture, not the rectangle, so the
// two can differ for a while.
struct Surface {
    DisplaySurfaceOptions options;
    bool visible = false;
    uint8_t alpha = 255;
    std::optional<uint32_t> colorKey;
    std::optional<SkRegion> shape;
    SkBitmap pixels, memory;  // `pixels` is a part of `memory`, which never shrinks

    // Each dimension grows on its own: with a memory of 800x600, a request for 400x700 allocates
    // 800x700 and shows its top left 400x700. Old content is not carried over, so the caller must
    // fill all pixels afterwards.
    void SetSize(const SkISize& size) {
        if (size.width() > memory.width() || size.height() > memory.height())
            memory = TmsDrawing::MakePixels(std::max(size.width(), memory.width()),
                                            std::max(size.height(), memory.height()));
        memory.extractSubset(&pixels, SkIRect::MakeSize(size));
    }

    // Returns the pixels, transparent where they have the key color.
    SkBitmap GetShown() const {
        // Without a key color, the result shares its memory with the surface. With one, the loop
        // below writes into the picture and therefore needs a copy.
        if (!colorKey) return pixels;
        SkBitmap shown;
        shown.allocPixels(pixels.info());
        pixels.readPixels(shown.pixmap());
        // The pixels are premultiplied, so the key must be too. It is made opaque: key 0xFF00FF
        // matches the pixel of opaque magenta, but not that of half transparent magenta.
        const SkPMColor key = SkPreMultiplyColor(0xFF000000 | *colorKey);
        for (int y = 0; y < shown.height(); ++y)
            for (int x = 0; x < shown.width(); ++x)
                if (SkPMColor* pixel = shown.getAddr32(x, y); *pixel == key) *pixel = 0;
        return shown;
    }
};

}  // namespace

// The whole state of the simulated desktop. Input functions put events into `events`, and the
// program's loop takes them out through `WaitForEvent` and `NextEvent`. Apart from `woken`,
// nothing here is locked, so only the thread that runs the display may use it.
struct HeadlessDisplay::State {
    std::vector<DisplayMonitor> monitors;
    // Simulated milliseconds. The clock stands still except in `Run`, `AdvanceTime`, `Reset` and
    // the timed waits of `WaitForEvent`, so results do not depend on the speed of the machine.
    uint64_t time = 1'000;
    std::optional<uint64_t> runEnd;  // `Run` advances the clock up to this time
    std::deque<DisplayEvent> events;
    // Run by `WaitForEvent`, one at a time, when no events are left.
    std::deque<std::function<void()>> steps;
    CPoint pointer{-1, -1};
    std::optional<CRect> pointerClip;
    std::map<int, bool> keys;
    std::map<int, CPoint> fingers;  // where fingers touch the screen
    std::map<uint64_t, Surface> surfaces;
    // May name surfaces that do not exist, because `SetSurfaceOrder` stores its list unchecked.
    // Look up each id before use.
    std::vector<uint64_t> order;  // z-order of the surfaces, the topmost first
    uint64_t lastSurface = 0;
    std::wstring cursor = L"IDC_ARROW";
    ExchangeData clipboard;
    bool hasClipboard = false;  // the clipboard's content comes from this program
    ExchangeData dragged, droppedOutside;
    int dragAnswer = 0, outsideEffect = 0;
    std::vector<std::string> opened;
    std::optional<CRect> textInputArea;
    KeyCharacters keyCharacters = KeyCharacters::American();

    std::mutex mutex;
    std::condition_variable condition;
    // Stays set until a wait takes it, so a `Wake` that comes before the wait is not lost. Guarded
    // by `mutex`.
    bool woken = false;

    Surface* Find(uint64_t surface) {
        const auto found = surfaces.find(surface);
        return found == surfaces.end() ? nullptr : &found->second;
    }
    // Returns the topmost visible surface that accepts input, 0 if there is none. Only the
    // rectangle counts, not the shape or the key color. A surface missing from `order` is not
    // found.
    uint64_t SurfaceAt(CPoint point) const {
        for (const uint64_t id : order) {
            const auto found = surfaces.find(id);
            if (found == surfaces.end() || !found->second.visible || found->second.options.inputTransparent)
                continue;
            if (found->second.options.rect.PtInRect(point)) return id;
        }
        return 0;
    }
};

HeadlessDisplay::HeadlessDisplay(std::vector<DisplayMonitor> monitors) : state(std::make_unique<State>()) {
    state->monitors = std::move(monitors);
    if (state->monitors.empty())
        state->monitors = {{CRect(0, 0, 1920, 1080), CRect(0, 0, 1920, 1080), 96, true, L"DISPLAY1"}};
}
HeadlessDisplay::~HeadlessDisplay() = default;

void HeadlessDisplay::SetLoopHooks(LoopHooks hooks) { Hooks() = std::move(hooks); }

// Stamps the event with the simulated time. Events put without advancing the clock in between have
// equal times. Nothing is delivered here: the program sees the event when its loop next runs.
void HeadlessDisplay::PutEvent(DisplayEvent event) {
    event.time = state->time;
    state->events.push_back(std::move(event));
}

void HeadlessDisplay::MovePointer(CPoint point) {
    if (state->pointerClip) {
        const CRect& clip = *state->pointerClip;
        // The right and bottom edges lie outside the rectangle, hence the - 1. With a clip of (10,
        // 10, 20, 20), the point (50, 5) becomes (19, 10).
        point = CPoint(std::max(clip.left, std::min(point.x, clip.right - 1)),
                       std::max(clip.top, std::min(point.y, clip.bottom - 1)));
    }
    state->pointer = point;
    // The surface is chosen now, not at delivery. Surfaces that move while the event is queued do
    // not change its target.
    PutEvent({.type = DisplayEvent::PointerMove, .surface = state->SurfaceAt(point), .point = point});
}

void HeadlessDisplay::PressButton(int button) {
    PutEvent({.type = DisplayEvent::ButtonDown,
              .surface = state->SurfaceAt(state->pointer),
              .point = state->pointer,
              .button = button});
}
void HeadlessDisplay::ReleaseButton(int button) {
    PutEvent({.type = DisplayEvent::ButtonUp,
              .surface = state->SurfaceAt(state->pointer),
              .point = state->pointer,
              .button = button});
}
void HeadlessDisplay::Click(CPoint point, int button) {
    MovePointer(point);
    PressButton(button);
    ReleaseButton(button);
}
// The clock does not advance between the two clicks, so both presses have the same time and place.
void HeadlessDisplay::DoubleClick(CPoint point, int button) {
    Click(point, button);
    PressButton(button);
    ReleaseButton(button);
}
// One notch counts 120 units, as in Windows: -2 notches give -240.
void HeadlessDisplay::TurnWheel(int notches, bool horizontal) {
    PutEvent({.type = DisplayEvent::Wheel,
              .surface = state->SurfaceAt(state->pointer),
              .point = state->pointer,
              .wheelX = horizontal ? notches * 120 : 0,
              .wheelY = horizontal ? 0 : notches * 120});
}

// Modifiers count only if they were pressed before. With Shift held, 'A' yields the text "A",
// otherwise "a" on the American layout. With Ctrl or Alt held, or if the key has no character, the
// text stays empty.
void HeadlessDisplay::PressKey(int key) {
    const auto isHeld = [&](int modifier) { return state->keys[modifier]; };
    std::wstring text;
    if (!isHeld(VK_CONTROL) && !isHeld(VK_MENU))
        if (const wchar_t typed = state->keyCharacters.typed[key & 0xFF][isHeld(VK_SHIFT)]) text = {typed};
    // The old state tells whether the key was already down: a second press without `ReleaseKey` is
    // a repeat.
    const bool repeat = std::exchange(state->keys[key], true);
    PutEvent({.type = DisplayEvent::KeyDown, .key = key, .repeat = repeat, .text = text});
}
void HeadlessDisplay::ReleaseKey(int key) {
    state->keys[key] = false;
    PutEvent({.type = DisplayEvent::KeyUp, .key = key});
}
// For 'S' with Ctrl and Shift, the order is Ctrl, Shift, S down, then S, Shift, Ctrl up. The
// modifiers are thus still held when the key itself goes down and up.
void HeadlessDisplay::Key(int key, std::initializer_list<int> modifiers) {
    for (const int modifier : modifiers) PressKey(modifier);
    PressKey(key);
    ReleaseKey(key);
    for (auto modifier = std::rbegin(modifiers); modifier != std::rend(modifiers); ++modifier)
        ReleaseKey(*modifier);
}

// Sends characters without key events, so it also works for those that the keyboard layout lacks,
// and held modifiers have no influence.
void HeadlessDisplay::Type(const std::wstring& text) {
    for (const wchar_t letter : text) PutEvent({.type = DisplayEvent::Text, .text = std::wstring(1, letter)});
}

void HeadlessDisplay::MovePen(const PenState& pen) {
    // Rounds down rather than toward zero: -0.5 becomes -1, so a pen just left of the origin does
    // not hit pixel 0.
    state->pointer = CPoint(static_cast<int>(std::floor(pen.x)), static_cast<int>(std::floor(pen.y)));
    PutEvent({.type = DisplayEvent::Pen, .surface = state->SurfaceAt(state->pointer), .pen = pen});
}
void HeadlessDisplay::Touch(int finger, CPoint point) {
    const bool isNew = !state->fingers.contains(finger);
    // One finger leads the pointer: the one with the lowest number among those already down. With
    // fingers 1 and 2 down, moving 2 leaves the pointer where it is.
    if (state->fingers.empty() || state->fingers.begin()->first == finger) state->pointer = point;
    state->fingers[finger] = point;
    PutEvent({.type = DisplayEvent::Touch,
              .surface = state->SurfaceAt(point),
              .point = point,
              .finger = finger,
              .phase = isNew ? PointerPhase::Begin : PointerPhase::Continue});
}
void HeadlessDisplay::LiftFinger(int finger) {
    const auto lifted = state->fingers.find(finger);
    if (lifted == state->fingers.end()) return;
    PutEvent({.type = DisplayEvent::Touch,
              .surface = state->SurfaceAt(lifted->second),
              .point = lifted->second,
              .finger = finger,
              .phase = PointerPhase::End});
    // Erased only now, because the event above still reads the finger's last position through
    // `lifted`.
    state->fingers.erase(lifted);
}
// Puts three events. The last one repeats the scale and offset of the second. `PutEvent` takes a
// copy, so `step` can be changed and used again.
void HeadlessDisplay::Pinch(double scale, CSize offset) {
    DisplayEvent step{
        .type = DisplayEvent::Pinch, .surface = state->SurfaceAt(state->pointer), .point = state->pointer};
    PutEvent(step);
    step.phase = PointerPhase::Continue;
    step.scale = scale;
    step.offsetX = offset.cx;
    step.offsetY = offset.cy;
    PutEvent(step);
    step.phase = PointerPhase::End;
    PutEvent(step);
}

// Has no effect unless the program has set an area for text input.
void HeadlessDisplay::Compose(const std::wstring& text, int caret) {
    if (state->textInputArea) PutEvent({.type = DisplayEvent::Composing, .text = text, .caret = caret});
}

void HeadlessDisplay::SwitchAway() { PutEvent({.type = DisplayEvent::Deactivate}); }
void HeadlessDisplay::SwitchBack() {
    PutEvent({.type = DisplayEvent::Activate, .surface = state->order.empty() ? 0 : state->order.front()});
}

// Lets the program work through `milliseconds` of simulated time, jumping from timer to timer.
// From 1000, with a span of 500 and timers at 1200 and 1700, the clock goes to 1200, then to 1500,
// and the second timer stays pending.
void HeadlessDisplay::Run(uint64_t milliseconds) {
    const uint64_t end = state->time + milliseconds;
    // Calls can be nested, when an event handler calls `Run` itself. The outer end is put back at
    // the bottom.
    const auto outerEnd = std::exchange(state->runEnd, end);
    for (;;) {
        if (Hooks().runUntilIdle) Hooks().runUntilIdle();
        // The finished work may have left something to do, so the program runs again before the
        // clock moves.
        if (WaitForExternalWork()) continue;
        const auto next = Hooks().nextTimer ? Hooks().nextTimer() : std::nullopt;
        if (!next || *next > end) break;
        // An overdue timer must not turn the clock back.
        state->time = std::max(state->time, *next);
    }
    // Code called above may have moved the clock past `end` already; then it stays there.
    if (state->time < end) {
        state->time = end;
        if (Hooks().runUntilIdle) Hooks().runUntilIdle();
    }
    state->runEnd = outerEnd;
}

void HeadlessDisplay::QueueStep(std::function<void()> step) { state->steps.push_back(std::move(step)); }
// Runs nothing by itself: timers that become due wait for the program's next turn.
void HeadlessDisplay::AdvanceTime(uint64_t milliseconds) { state->time += milliseconds; }

// The hook comes first, while the surfaces still exist; events that it causes are then thrown away
// with the rest. `lastSurface` is kept, so an old id never comes to mean a new surface. The
// monitors stay too.
void HeadlessDisplay::Reset() {
    if (Hooks().reset) Hooks().reset();
    state->events.clear();
    state->steps.clear();
    state->surfaces.clear();
    state->order.clear();
    state->keys.clear();
    state->fingers.clear();
    state->clipboard.clear();
    state->hasClipboard = false;
    state->dragged.clear();
    state->droppedOutside.clear();
    state->outsideEffect = 0;
    state->opened.clear();
    state->textInputArea.reset();
    state->keyCharacters = KeyCharacters::American();
    state->pointer = {-1, -1};
    state->pointerClip.reset();
    state->cursor = L"IDC_ARROW";
    state->runEnd.reset();
    state->time += 2 * kDoubleClickTime;
    // Other threads may call `Wake` at this moment.
    const std::lock_guard lock(state->mutex);
    state->woken = false;
}

// Until the first request, `PresentSurface` drops its pictures, so the hook must present them
// again. The flag is set before the hook runs, or those pictures would be dropped as well.
void HeadlessDisplay::StartRecordingPictures() {
    if (!std::exchange(recordsPictures, true) && Hooks().present) Hooks().present();
}

SkBitmap HeadlessDisplay::GetDesktop() const {
    StartRecordingPictures();
    CRect all;
    for (const auto& monitor : state->monitors) all.UnionRect(all, monitor.bounds);
    SkBitmap desktop;
    desktop.allocN32Pixels(all.Width(), all.Height());
    SkCanvas canvas(desktop);
    canvas.clear(kDesktopColor);
    // Monitors may have negative coordinates. If the leftmost begins at x = -1280, that column
    // becomes column 0 of the picture.
    canvas.translate(static_cast<SkScalar>(-all.left), static_cast<SkScalar>(-all.top));
    // From the bottom to the top, so that upper surfaces cover lower ones.
    for (auto id = state->order.rbegin(); id != state->order.rend(); ++id) {
        const Surface* surface = state->Find(*id);
        if (!surface || !surface->visible || surface->pixels.drawsNothing()) continue;
        canvas.save();
        canvas.translate(static_cast<SkScalar>(surface->options.rect.left),
                         static_cast<SkScalar>(surface->options.rect.top));
        if (surface->shape) {
            SkPath shape;
            surface->shape->getBoundaryPath(&shape);
            canvas.clipPath(shape);
        }
        SkPaint paint;
        paint.setAlpha(surface->alpha);
        canvas.drawImage(surface->GetShown().asImage(), 0, 0, SkSamplingOptions(), &paint);
        canvas.restore();
    }
    return desktop;
}

// Returns the surface's own picture, without opacity, key color or shape; empty if the surface is
// unknown. The bitmap shares the surface's memory, so later presents can change it: copy it to
// compare two states.
SkBitmap HeadlessDisplay::GetPicture(uint64_t surface) const {
    StartRecordingPictures();
    const Surface* found = state->Find(surface);
    return found ? found->pixels : SkBitmap();
}

// Surface 0 stands for the whole desktop. Returns false if the file cannot be opened or written.
bool HeadlessDisplay::SavePng(const std::string& path, uint64_t surface) const {
    const SkBitmap picture = surface ? GetPicture(surface) : GetDesktop();
    SkFILEWStream file(path.c_str());
    return file.isValid() && TmsDrawing::WritePng(file, picture);
}

// Reads the pixel straight from the topmost surface where possible, because composing the desktop
// for one pixel is slow.
SkColor HeadlessDisplay::GetPixel(CPoint point) const {
    StartRecordingPictures();
    for (const uint64_t id : state->order) {
        const Surface* surface = state->Find(id);
        if (!surface || !surface->visible || !surface->options.rect.PtInRect(point)) continue;
        const int x = point.x - surface->options.rect.left, y = point.y - surface->options.rect.top;
        const bool opaque = surface->alpha == 255 && !surface->colorKey && !surface->shape;
        // What lies below may shine through here, so only the composed desktop has the answer.
        if (!opaque) break;
        // Where the picture is smaller than the rectangle, the search goes on with the surface
        // below.
        if (x < surface->pixels.width() && y < surface->pixels.height())
            return surface->pixels.getColor(x, y);
    }
    CRect all;
    for (const auto& monitor : state->monitors) all.UnionRect(all, monitor.bounds);
    return all.PtInRect(point) ? GetDesktop().getColor(point.x - all.left, point.y - all.top)
                               : SK_ColorTRANSPARENT;
}

const std::vector<std::string>& HeadlessDisplay::GetOpenedTargets() const { return state->opened; }
void HeadlessDisplay::SetKeyCharacters(const KeyCharacters& characters) {
    state->keyCharacters = characters;
    PutEvent({.type = DisplayEvent::KeyboardChanged});
}
const KeyCharacters& HeadlessDisplay::GetKeyCharacters() const { return state->keyCharacters; }
std::wstring HeadlessDisplay::GetCursorName() const { return state->cursor; }
std::optional<CRect> HeadlessDisplay::GetTextInputArea() const { return state->textInputArea; }
void HeadlessDisplay::SetMonitors(std::vector<DisplayMonitor> monitors) {
    state->monitors = std::move(monitors);
    PutEvent({.type = DisplayEvent::MonitorsChanged});
}

// Objects must be destroyed in the reverse order of their creation, because the destructor removes
// the last entry, whichever it is.
HeadlessDisplay::ModalLoop::ModalLoop(std::function<void()> answer) {
    modalLoops.push_back(std::move(answer));
}
HeadlessDisplay::ModalLoop::~ModalLoop() { modalLoops.pop_back(); }
HeadlessDisplay::PendingExternalWork::PendingExternalWork() { ++pendingWorkCount; }
HeadlessDisplay::PendingExternalWork::~PendingExternalWork() { --pendingWorkCount; }
// Blocks in real time while external work is pending. True: `Wake` was called, and the wake is
// used up. False: there is no such work, or it took longer than `longestExternalWork`.
bool HeadlessDisplay::WaitForExternalWork() {
    if (!pendingWorkCount) return false;
    std::unique_lock lock(state->mutex);
    return state->condition.wait_for(lock, longestExternalWork, [&] { return state->woken; }) &&
           std::exchange(state->woken, false);
}
void HeadlessDisplay::SetModalLoopTimeout(std::chrono::milliseconds patience) { modalLoopTimeout = patience; }
bool HeadlessDisplay::IsAttended() const { return !state->steps.empty() || !state->events.empty(); }

std::vector<DisplayMonitor> HeadlessDisplay::GetMonitors() const { return state->monitors; }
int HeadlessDisplay::GetSingleMonitorDpi() const {
    return state->monitors.size() == 1 ? state->monitors.front().dpi : 0;
}
uint64_t HeadlessDisplay::GetTime() const { return state->time; }

// Tries the sources of progress in turn: events and wakes, external work, queued steps, simulated
// time, a wake in real time, and last the end of the innermost modal loop. True means that the
// caller should look for work again, false that the time has passed.
bool HeadlessDisplay::WaitForEvent(std::optional<uint64_t> milliseconds) {
    const auto takeWake = [&] { return std::exchange(state->woken, false); };
    {
        // The lock ends with this block, since the waits below lock the same mutex again.
        const std::lock_guard lock(state->mutex);
        if (!state->events.empty() || takeWake()) return true;
    }
    // A mere poll must not run steps or move the clock.
    if (milliseconds == 0) return false;
    if (WaitForExternalWork()) return true;
    if (!state->steps.empty()) {
        // Taken out of the queue before the call, because a step may itself wait for events and
        // would otherwise be started again.
        const auto step = std::move(state->steps.front());
        state->steps.pop_front();
        step();
        return true;
    }
    // Only a wait that fits into the current `Run` is simulated. At 1000 with an end of 1500, a
    // wait of 200 moves the clock to 1200 and returns at once; one of 600 goes on to the real wait
    // below.
    if (milliseconds && state->runEnd && state->time + *milliseconds <= *state->runEnd) {
        state->time += *milliseconds;
        return false;
    }
    {
        std::unique_lock lock(state->mutex);
        if (state->condition.wait_for(lock, modalLoopTimeout, [&] { return state->woken; }))
            return takeWake();
    }
    if (!modalLoops.empty()) {
        // A copy, because the call may end the loop, whose `ModalLoop` then removes the original
        // while it runs.
        const auto answer = modalLoops.back();
        answer();
        return true;
    }
    // Nothing can make progress any more. Ending with a message is better than hanging forever.
    // `abort` need not flush the streams, hence the explicit flush.
    std::fputs("The program waits for input without a screen, but there is no more input for it\n", stderr);
    std::fflush(nullptr);
    std::abort();
}

// May be called from other threads. Setting the flag under the lock keeps the wake from slipping
// in between a waiter's check and its sleep.
void HeadlessDisplay::Wake() {
    {
        const std::lock_guard lock(state->mutex);
        state->woken = true;
    }
    state->condition.notify_all();
}

bool HeadlessDisplay::PeekEvent(DisplayEvent& event) {
    if (state->events.empty()) return false;
    event = state->events.front();
    return true;
}
bool HeadlessDisplay::NextEvent(DisplayEvent& event) {
    if (state->events.empty()) return false;
    event = std::move(state->events.front());
    state->events.pop_front();
    return true;
}

CPoint HeadlessDisplay::GetPointerPosition() const { return state->pointer; }
void HeadlessDisplay::ClipPointer(const CRect* rect) {
    state->pointerClip = rect ? std::optional(*rect) : std::nullopt;
    // Moving the pointer to its own position applies the new clip and reports the move to the
    // program.
    if (rect && !rect->PtInRect(state->pointer)) MovePointer(state->pointer);
}

// Ids begin at 1, which leaves 0 for "no surface". The new surface is hidden, and it is neither
// drawn nor hit until `SetSurfaceOrder` lists it.
uint64_t HeadlessDisplay::CreateSurface(const DisplaySurfaceOptions& options) {
    state->surfaces[++state->lastSurface].options = options;
    return state->lastSurface;
}
void HeadlessDisplay::DestroySurface(uint64_t surface) {
    state->surfaces.erase(surface);
    std::erase(state->order, surface);
}
void HeadlessDisplay::SetSurfaceRect(uint64_t surface, const CRect& rect) {
    if (Surface* found = state->Find(surface)) found->options.rect = rect;
}
void HeadlessDisplay::ShowSurface(uint64_t surface, bool show) {
    if (Surface* found = state->Find(surface)) found->visible = show;
}
void HeadlessDisplay::SetSurfaceTitle(uint64_t surface, const std::wstring& title) {
    if (Surface* found = state->Find(surface)) found->options.title = title;
}
void HeadlessDisplay::SetSurfaceIcon(uint64_t, const SkBitmap&) {}
void HeadlessDisplay::SetSurfaceOwner(uint64_t surface, uint64_t owner) {
    if (Surface* found = state->Find(surface)) found->options.owner = owner;
}
void HeadlessDisplay::SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) {
    state->order = topToBottom;
}
// Puts no event; `SwitchBack` is what reports an activation.
void HeadlessDisplay::ActivateSurface(uint64_t) {}
void HeadlessDisplay::SetSurfaceOpacity(uint64_t surface, uint8_t alpha, std::optional<uint32_t> colorKey) {
    if (Surface* found = state->Find(surface)) {
        found->alpha = alpha;
        found->colorKey = colorKey;
    }
}
void HeadlessDisplay::SetSurfaceShape(uint64_t surface, const SkRegion* shape) {
    if (Surface* found = state->Find(surface)) found->shape = shape ? std::optional(*shape) : std::nullopt;
}
bool HeadlessDisplay::MinimizeSurface(uint64_t surface) {
    ShowSurface(surface, false);
    return true;
}

void HeadlessDisplay::PresentSurface(uint64_t surface, const SkBitmap& pixels, const SkRegion& dirty) {
    Surface* const found = state->Find(surface);
    if (!found || !recordsPictures || pixels.drawsNothing()) return;
    // After a change of size, the old pixels are of no use, so the whole picture is copied,
    // whatever `dirty` says.
    if (found->pixels.dimensions() != pixels.dimensions()) {
        found->SetSize(pixels.dimensions());
        pixels.readPixels(found->pixels.pixmap());
        return;
    }
    for (SkRegion::Iterator i(dirty); !i.done(); i.next()) {
        SkIRect part = i.rect();
        // Keeps the copy inside the picture: of a dirty part (90, 40, 120, 60) in a picture of
        // 100x50, (90, 40, 100, 50) remains.
        if (!part.intersect(SkIRect::MakeSize(pixels.dimensions()))) continue;
        SkPixmap target;
        if (found->pixels.pixmap().extractSubset(&target, part))
            pixels.readPixels(target, part.left(), part.top());
    }
}

void HeadlessDisplay::SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint) {
    state->cursor = picture ? L"picture" : name;
}
void HeadlessDisplay::SetTextInputArea(uint64_t surface, const CRect* rect) {
    state->textInputArea = rect && state->Find(surface) ? std::optional(*rect) : std::nullopt;
}

std::vector<std::string> HeadlessDisplay::GetClipboardTypes() {
    return TmsDisplay::TypesToOffer(state->clipboard);
}
std::optional<std::string> HeadlessDisplay::GetClipboardData(const std::string& mimeType) {
    const std::string* const data = TmsDisplay::FindData(state->clipboard, mimeType);
    return data ? std::optional(*data) : std::nullopt;
}
// Puts no event, unlike `CopyInOtherProgram`, which plays the part of another program.
void HeadlessDisplay::SetClipboardData(ExchangeData data) {
    state->clipboard = std::move(data);
    state->hasClipboard = true;
}
bool HeadlessDisplay::HasClipboard() const { return state->hasClipboard; }
void HeadlessDisplay::CopyInOtherProgram(ExchangeData data) {
    state->clipboard = std::move(data);
    state->hasClipboard = false;
    PutEvent({.type = DisplayEvent::ClipboardChanged});
}

// Runs the program before it returns, so that its handler can call `AnswerDrag`. The answer is
// cleared first; 0 therefore means that the program did not accept the data.
int HeadlessDisplay::DragOver(CPoint point, ExchangeData data, int effects) {
    state->pointer = point;
    state->dragged = std::move(data);
    state->dragAnswer = 0;
    PutEvent({.type = DisplayEvent::DragOver,
              .point = point,
              .types = TmsDisplay::TypesToOffer(state->dragged),
              .effects = effects});
    Run();
    return state->dragAnswer;
}
// Uses the point and data of the last `DragOver`, so call that first.
int HeadlessDisplay::DropThere() {
    state->dragAnswer = 0;
    PutEvent({.type = DisplayEvent::Dropped, .point = state->pointer});
    Run();
    return state->dragAnswer;
}
void HeadlessDisplay::DragAway() {
    PutEvent({.type = DisplayEvent::DragLeave});
    Run();
}
std::optional<std::string> HeadlessDisplay::GetDragData(const std::string& mimeType) {
    const std::string* const data = TmsDisplay::FindData(state->dragged, mimeType);
    return data ? std::optional(*data) : std::nullopt;
}
void HeadlessDisplay::AnswerDrag(int effect) { state->dragAnswer = effect; }
// Read the data before this call: afterwards `GetDragData` finds nothing.
void HeadlessDisplay::FinishDrag(int effect) {
    state->dragAnswer = effect;
    state->dragged.clear();
}

void HeadlessDisplay::SetOutsideDropEffect(int effect) { state->outsideEffect = effect; }
const ExchangeData& HeadlessDisplay::GetDroppedData() const { return state->droppedOutside; }
std::unique_ptr<IOutsideDrag> HeadlessDisplay::StartOutsideDrag(ExchangeData data, int effects) {
    struct Drag : IOutsideDrag {
        // Keeps a reference to the display's state, so the drag must not outlive the display.
        Drag(State& state, ExchangeData data, int effects)
            : state(state), data(std::move(data)), effects(effects) {}
        std::optional<int> Move(CPoint point) override {
            if (!state.outsideEffect || state.SurfaceAt(point)) return std::nullopt;
            // Only effects that both sides allow remain: if the other program wants 2 (move) and
            // `effects` is 1 (copy), the result is 0.
            return state.outsideEffect & effects;
        }
        int Drop() override {
            state.droppedOutside = data;
            return state.outsideEffect & effects;
        }
        State& state;
        ExchangeData data;
        int effects;
    };
    return std::make_unique<Drag>(*state, std::move(data), effects);
}

// Opens nothing, but records the target for `GetOpenedTargets`.
bool HeadlessDisplay::OpenTarget(const std::string& target) {
    state->opened.push_back(target);
    return true;
}
