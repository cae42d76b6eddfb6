// Windows on an X11 desktop. The layer above draws their frames, so the window manager is asked for none.

#include <SDL.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <cstdio>
#include <deque>
#include <map>
#include <unordered_map>

#include "platform/display.h"
#include "platform/display/sounds.h"
#include "platform/display/start.h"
#include "platform/display/x11/drops.h"
#include "platform/display/x11/focus.h"
#include "platform/display/x11/monitors.h"
#include "platform/display/x11/order.h"
#include "platform/display/x11/outside-drag.h"
#include "platform/display/x11/placement.h"
#include "platform/display/x11/server.h"
#include "platform/display/x11/shape.h"
#include "platform/display/x11/tablets.h"
#include "platform/display/x11/typing.h"
#include "platform/kernel/text.h"
#include "platform/windows/keys.h"

using TmsKernel::FromUtf8;
using TmsKernel::ToUtf8;

namespace TmsDisplay {
namespace {

SDL_SystemCursor ToSystemCursor(const std::wstring& name) {
    static const std::map<std::wstring, SDL_SystemCursor> cursors = {
        {L"IDC_IBEAM", SDL_SYSTEM_CURSOR_IBEAM},
        {L"IDC_WAIT", SDL_SYSTEM_CURSOR_WAIT},
        {L"IDC_CROSS", SDL_SYSTEM_CURSOR_CROSSHAIR},
        {L"IDC_SIZENWSE", SDL_SYSTEM_CURSOR_SIZENWSE},
        {L"IDC_SIZENESW", SDL_SYSTEM_CURSOR_SIZENESW},
        {L"IDC_SIZEWE", SDL_SYSTEM_CURSOR_SIZEWE},
        {L"IDC_SIZENS", SDL_SYSTEM_CURSOR_SIZENS},
        {L"IDC_SIZEALL", SDL_SYSTEM_CURSOR_SIZEALL},
        {L"IDC_NO", SDL_SYSTEM_CURSOR_NO},
        {L"IDC_HAND", SDL_SYSTEM_CURSOR_HAND},
        {L"IDC_APPSTARTING", SDL_SYSTEM_CURSOR_WAITARROW}};
    const auto found = cursors.find(name);
    return found == cursors.end() ? SDL_SYSTEM_CURSOR_ARROW : found->second;
}

// Asks the server, because SDL's own answer does not change while a button is held.
CPoint ReadPointer() {
    if (const auto point = AskPointerPosition()) return *point;
    int x = 0, y = 0;
    SDL_GetGlobalMouseState(&x, &y);
    return {x, y};
}

bool isLost = false;
bool isReadingEvents = false;

void OnLost() {
    std::fputs("The connection to the X server was lost\n", stderr);
    // Unless events are being read, the connection was lost during a call to SDL or Xlib that may now wait
    // for the server for ever. So the program ends at once.
    if (!isReadingEvents) std::_Exit(1);
    isLost = true;
}

struct Surface {
    SDL_Window* window = nullptr;
    DisplaySurfaceOptions options;
    Placement placement;
    bool visible = false, wasShown = false;
    bool shaped = false;
    bool minimized = false;
    bool isMaximized = false;
    std::optional<uint32_t> background;
    WindowShape shape;
};

class Screen : public IDisplay {
public:
    ~Screen() override {
        for (auto& [id, surface] : surfaces) SDL_DestroyWindow(surface.window);
        for (auto& [name, cursor] : cursors) SDL_FreeCursor(cursor);
        if (ownCursor) SDL_FreeCursor(ownCursor);
        SDL_Quit();
        close(waker);
    }

    bool IsHeadless() const override { return false; }

    bool HasMultiTouch() const override {
        for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
            if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) return true;
        return false;
    }
    std::string GetColorProfile(size_t monitor) const override { return ReadColorProfile(monitor); }
    std::vector<DisplayMonitor> GetMonitors() const override { return monitors.Get(); }
    int GetSingleMonitorDpi() const override {
        return monitors.Get().size() == 1 ? monitors.Get().front().dpi : 0;
    }

    uint64_t GetTime() const override { return SDL_GetTicks64() + 1; }

    bool WaitForEvent(std::optional<uint64_t> milliseconds) override {
        const uint64_t end = GetTime() + milliseconds.value_or(0);
        for (;;) {
            Pump();
            if (isLost && events.empty()) Put({.type = DisplayEvent::Lost});
            uint64_t wakes = 0;
            if (!events.empty() || read(waker, &wakes, sizeof(wakes)) > 0) return true;
            const uint64_t now = GetTime();
            if (milliseconds && now >= end) return false;
            pollfd ready[] = {{waker, POLLIN, 0},
                              {connection, POLLIN, 0},
                              {monitors.GetFile(), POLLIN, 0},
                              {tablets.GetFile(), POLLIN, 0},
                              {selections.GetFile(), POLLIN, 0}};
            // No file descriptor reports what the user chooses in the window of an input method, or how the
            // pointer moves in a drag after our windows have lost the focus.
            const bool needsPolling = typing.IsComposing() || MustPollDrag();
            const uint64_t longest = needsPolling ? 30 : 60'000;
            poll(ready, std::size(ready),
                 milliseconds   ? static_cast<int>(std::min(end - now, longest))
                 : needsPolling ? static_cast<int>(longest)
                                : -1);
        }
    }
    void Wake() override {
        const uint64_t one = 1;
        static_cast<void>(!write(waker, &one, sizeof(one)));
    }

    bool PeekEvent(DisplayEvent& event) override {
        Pump();
        if (events.empty()) return false;
        event = events.front();
        return true;
    }
    bool NextEvent(DisplayEvent& event) override {
        if (!PeekEvent(event)) return false;
        events.pop_front();
        return true;
    }

    CPoint GetPointerPosition() const override { return pointer; }
    void ClipPointer(const CRect* rect) override {
        if (SDL_Window* const former = SDL_GetWindowFromID(std::exchange(clippedWindow, 0)))
            SDL_SetWindowMouseRect(former, nullptr);
        SDL_Window* const window = SDL_GetMouseFocus();
        if (!rect || !window) return;
        int x = 0, y = 0;
        SDL_GetWindowPosition(window, &x, &y);
        const SDL_Rect inside{rect->left - x, rect->top - y, rect->Width(), rect->Height()};
        SDL_SetWindowMouseRect(window, &inside);
        clippedWindow = SDL_GetWindowID(window);
    }

    uint64_t CreateSurface(const DisplaySurfaceOptions& options) override {
        Surface& surface = surfaces[++lastSurface];
        surface.options = options;
        order.Add(lastSurface, options);
        MakeWindow(lastSurface, surface);
        return lastSurface;
    }
    void DestroySurface(uint64_t id) override {
        Surface* const surface = Find(id);
        if (!surface) return;
        ids.erase(SDL_GetWindowID(surface->window));
        tablets.Unwatch(id);
        DestroyWithColorMap(surface->window);
        surfaces.erase(id);
        order.Remove(id);
    }
    void SetSurfaceRect(uint64_t id, const CRect& rect) override {
        Surface* const surface = Find(id);
        if (!surface) return;
        const CRect former = std::exchange(surface->options.rect, rect);
        if (surface->isMaximized && surface->visible && AwaitPlace(surface->window, rect) == rect) return;
        // Sets the size first, because some window managers do not move a window that is as wide as the
        // screen.
        if (former.Size() != rect.Size()) {
            if (HasFixedSize(surface->options)) FixSize(surface->window, rect.Size());
            SDL_SetWindowSize(surface->window, std::max(1, rect.Width()), std::max(1, rect.Height()));
            if (surface->shape.isOutline) ApplyShape(*surface);
        }
        if (former.TopLeft() != rect.TopLeft()) {
            SDL_SetWindowPosition(surface->window, rect.left, rect.top);
            movedWhileHeld = SDL_GetMouseState(nullptr, nullptr) ? id : 0;
        }
        if (former != rect) AdoptActualPlace(id, *surface);
    }
    void SetSurfaceMaximized(uint64_t id, bool isMaximized) override {
        Surface* const surface = Find(id);
        if (!surface || !surface->options.canSize) return;
        if (std::exchange(surface->isMaximized, isMaximized) == isMaximized) return;
        if (surface->visible) ApplyMaximized(*surface);
    }
    void ShowSurface(uint64_t id, bool show) override {
        Surface* const surface = Find(id);
        if (!surface) return;
        const bool wasVisible = std::exchange(surface->visible, show);
        order.Show(id, show);
        if (show) {
            const bool keepsFocus =
                keyboardFocus.MustNotTakeFocus(surface->options, std::exchange(surface->wasShown, true));
            SDL_Window* const focus = SDL_GetKeyboardFocus();
            if (keepsFocus) RefuseFocus(surface->window, true);
            if (!wasVisible && !surface->minimized) RestoreStates(surface->window);
            if (surface->isMaximized && !surface->minimized) ApplyMaximized(*surface);
            if (std::exchange(surface->minimized, false)) {
                order.SetMinimized(id, false);
                KeepAbove(*surface, surface->options.owner);
                ReturnFromTaskBar(surface->window);
            }
            Show(surface->window);
            if (const std::string start = surface->options.popup ? "" : TakeStartupToken(); !start.empty())
                ActivateForStartup(surface->window, start);
            if (keepsFocus) RefuseFocus(surface->window, false);
            CorrectPlace(id, *surface);
            if (keyboardFocus.TakeFocusWhenShown(id) && !keepsFocus) ActivateSurface(id);
            // Without a window manager, SDL gives the focus to each window that is shown.
            if (keepsFocus && focus && !HasWindowManager()) SDL_SetWindowInputFocus(focus);
        } else {
            Hide(surface->window);
        }
    }
    void SetSurfaceTitle(uint64_t id, const std::wstring& title) override {
        if (Surface* surface = Find(id)) {
            surface->options.title = title;
            SetTitle(surface->window, ToUtf8(title));
        }
    }
    void SetSurfaceIcon(uint64_t id, const SkBitmap& icon) override {
        Surface* const surface = Find(id);
        if (!surface || icon.drawsNothing()) return;
        if (programIcon.drawsNothing()) programIcon = icon;
        SetWindowIcon(surface->window, icon);
    }
    void SetSurfaceOwner(uint64_t id, uint64_t owner) override {
        if (Surface* surface = Find(id)) {
            surface->options.owner = owner;
            order.SetOwner(id, owner);
            KeepAbove(*surface, owner);
        }
    }
    void SetSurfaceOrder(const std::vector<uint64_t>& topToBottom) override {
        // Only a pop-up is raised here, if it is the new top window. Panels and dialogs are stacked later, by
        // Arrange().
        const uint64_t former = order.GetTop();
        order.SetOrder(topToBottom);
        if (const Surface* const surface = order.GetTop() == former ? nullptr : Find(order.GetTop());
            surface && surface->visible && surface->options.popup)
            SDL_RaiseWindow(surface->window);
    }
    void ActivateSurface(uint64_t id) override {
        const Surface* const surface = Find(id);
        keyboardFocus.FocusWhenShown(surface && !surface->visible ? id : 0);
        if (!surface || !surface->visible || SDL_GetKeyboardFocus() == surface->window) return;
        // While the user works in another program, the window only asks for attention. Otherwise what the
        // user types there would go to this window.
        if (keyboardFocus.MustStayElsewhere() && HasWindowManager()) {
            SDL_FlashWindow(surface->window, SDL_FLASH_UNTIL_FOCUSED);
            return;
        }
        Activate(surface->window);
        if (!HasWindowManager())
            SDL_SetWindowInputFocus(surface->window);  // Activate does not focus it without a window manager
    }
    void BringToFront(uint64_t id, const std::string& token) override {
        const Surface* const surface = Find(id);
        if (!surface || !surface->visible) return;
        if (SDL_GetWindowFlags(surface->window) & SDL_WINDOW_MINIMIZED) ReturnFromTaskBar(surface->window);
        keyboardFocus.AllowTakingFocus();
        ActivateSurface(id);
        if (!token.empty()) ActivateForStartup(surface->window, token);
    }
    void SetSurfaceOpacity(uint64_t id, uint8_t alpha, std::optional<uint32_t> colorKey) override {
        Surface* const surface = Find(id);
        if (!surface) return;
        surface->shape.colorKey = colorKey;
        // Without a compositor, only the outline of a translucent window is shown.
        surface->shape.isOutline = alpha < 255 && !HasCompositor();
        if (colorKey || surface->shape.isOutline) MakeShaped(id, *surface);
        if (surface->shaped) ApplyShape(*surface);
        SDL_SetWindowOpacity(surface->window, static_cast<float>(alpha) / 255);
    }
    void SetSurfaceShape(uint64_t id, const SkRegion* shape) override {
        Surface* const surface = Find(id);
        if (!surface) return;
        surface->shape.area = shape ? std::optional(*shape) : std::nullopt;
        if (shape) MakeShaped(id, *surface);
        if (surface->shaped) ApplyShape(*surface);
    }
    bool MinimizeSurface(uint64_t id) override {
        Surface* const surface = Find(id);
        if (!surface) return true;
        surface->minimized = true;
        order.SetMinimized(id, true);
        Arrange();
        if (surface->options.owner)
            ReleaseFromOwner(surface->window);  // otherwise minimizing may fail, or include the owner
        return Minimize(surface->window);
    }
    std::string ExportSurface(uint64_t id) override {
        const Surface* const surface = Find(id);
        return surface ? GetExportedName(surface->window) : std::string();
    }

    void PresentSurface(uint64_t id, const SkBitmap& pixels, const SkRegion& dirty) override {
        Surface* const surface = Find(id);
        if (!surface || pixels.drawsNothing()) return;
        SDL_Surface* const target = SDL_GetWindowSurface(surface->window);
        if (!target) return;
        SDL_Surface* const source = WrapPixels(pixels);
        SDL_SetSurfaceBlendMode(source, SDL_BLENDMODE_NONE);
        std::vector<SDL_Rect> changed;
        for (SkRegion::Iterator i(dirty); !i.done(); i.next()) {
            SDL_Rect from{i.rect().left(), i.rect().top(), i.rect().width(), i.rect().height()}, to = from;
            SDL_BlitSurface(source, &from, target, &to);
            if (to.w > 0 && to.h > 0) changed.push_back(to);
        }
        SDL_FreeSurface(source);
        if (surface->options.canSize) {
            constexpr int sampleInset = 3;  // skips the window's edge, which may have another color
            const uint32_t background =
                0xFFFFFF & pixels.getColor(std::max(0, pixels.width() - sampleInset),
                                           std::max(0, pixels.height() - sampleInset));
            if (std::exchange(surface->background, background) != background)
                SetBackgroundColor(surface->window, background);
        }
        if (!changed.empty())
            SDL_UpdateWindowSurfaceRects(surface->window, changed.data(), static_cast<int>(changed.size()));
        if (surface->shape.colorKey) {
            surface->shape.picture.allocPixels(pixels.info());
            pixels.readPixels(surface->shape.picture.pixmap());
            ApplyShape(*surface);
        }
    }

    void SetCursor(const std::wstring& name, const SkBitmap* picture, CPoint hotSpot) override {
        if (picture) {
            SDL_Surface* const pixels = WrapPixels(*picture);
            SDL_Cursor* const made = SDL_CreateColorCursor(pixels, hotSpot.x, hotSpot.y);
            SDL_FreeSurface(pixels);
            if (!made) return;
            SDL_SetCursor(made);
            if (ownCursor) SDL_FreeCursor(ownCursor);
            ownCursor = made;
        } else if (name.empty()) {
            SDL_ShowCursor(SDL_DISABLE);
            return;
        } else {
            SDL_Cursor*& cursor = cursors[ToSystemCursor(name)];
            if (!cursor) cursor = SDL_CreateSystemCursor(ToSystemCursor(name));
            SDL_SetCursor(cursor);
        }
        SDL_ShowCursor(SDL_ENABLE);
    }

    void SetTextInputArea(uint64_t id, const CRect* rect) override {
        const Surface* const surface = Find(id);
        if (!rect || !surface) {
            if (SDL_IsTextInputActive()) SDL_StopTextInput();
            typing.StopComposing();
            return;
        }
        if (!SDL_IsTextInputActive()) SDL_StartTextInput();
        const CPoint origin = surface->options.rect.TopLeft();
        const SDL_Rect area{rect->left - origin.x, rect->top - origin.y, rect->Width(), rect->Height()};
        SDL_SetTextInputRect(&area);
    }

    const KeyCharacters& GetKeyCharacters() const override { return typing.GetCharacters(); }

    std::vector<std::string> GetClipboardTypes() override { return selections.GetTypes("CLIPBOARD"); }
    std::optional<std::string> GetClipboardData(const std::string& mimeType) override {
        // A paste may ask for files first, then for other data. So the longest waiting time is divided
        // between both.
        const bool isForFiles = mimeType == kFilesType;
        return selections.Get("CLIPBOARD", mimeType, 0,
                              isForFiles ? kLongestSilence : kLongestExchange - kLongestSilence);
    }
    void SetClipboardData(ExchangeData data) override { selections.OfferData("CLIPBOARD", std::move(data)); }
    bool HasClipboard() const override { return selections.IsOurs("CLIPBOARD"); }
    std::optional<std::string> GetDragData(const std::string& type) override { return drops.GetData(type); }
    void AnswerDrag(int effect) override { drops.Answer(effect); }
    void FinishDrag(int effect) override { drops.Finish(effect); }
    std::unique_ptr<IOutsideDrag> StartOutsideDrag(ExchangeData data, int effects) override {
        if (!selections.GetDisplay()) return nullptr;
        const auto onAnswer = [this] { Put({.type = DisplayEvent::PointerMove, .point = pointer}); };
        return std::make_unique<OutsideDrag>(selections, drops, std::move(data), effects, onAnswer);
    }

    void Beep() override {
        if (!PlayDesktopSound("bell-window-system")) std::fputc('\a', stderr);
    }
    bool OpenTarget(const std::string& target) override { return SDL_OpenURL(target.c_str()) == 0; }

private:
    static SDL_Surface* WrapPixels(const SkBitmap& pixels) {
        return SDL_CreateRGBSurfaceWithFormatFrom(pixels.getPixels(), pixels.width(), pixels.height(), 32,
                                                  static_cast<int>(pixels.rowBytes()),
                                                  SDL_PIXELFORMAT_ARGB8888);
    }

    static void SetWindowIcon(SDL_Window* window, const SkBitmap& icon) {
        SDL_Surface* const picture = WrapPixels(icon);
        SDL_SetWindowIcon(window, picture);
        SDL_FreeSurface(picture);
    }

    Surface* Find(uint64_t id) {
        if (isLost) return nullptr;
        const auto found = surfaces.find(id);
        return found == surfaces.end() ? nullptr : &found->second;
    }

    // Whether the desktop must neither maximize nor tile the window.
    static bool HasFixedSize(const DisplaySurfaceOptions& options) {
        return !options.popup && (options.tool || !options.canSize);
    }

    void MakeWindow(uint64_t id, Surface& surface) {
        if (isLost) return;
        const auto& options = surface.options;
        uint32_t flags = SDL_WINDOW_HIDDEN | SDL_WINDOW_BORDERLESS;
        if (options.popup)
            flags |= options.noActivate ? SDL_WINDOW_TOOLTIP : SDL_WINDOW_POPUP_MENU;
        else if (options.tool)
            flags |= SDL_WINDOW_UTILITY | SDL_WINDOW_SKIP_TASKBAR;
        // When SDL resizes a window without this flag, it also raises the window, and some window managers
        // then give it the focus.
        if (!options.popup) flags |= SDL_WINDOW_RESIZABLE;
        if (options.topMost) flags |= SDL_WINDOW_ALWAYS_ON_TOP;
        const std::string title = ToUtf8(options.title);
        const int width = std::max(1, options.rect.Width()), height = std::max(1, options.rect.Height());
        if (surface.shaped) {
            surface.window = SDL_CreateShapedWindow(title.c_str(), 0, 0, static_cast<unsigned>(width),
                                                    static_cast<unsigned>(height), flags);
            if (surface.window) SDL_SetWindowPosition(surface.window, options.rect.left, options.rect.top);
        } else {
            surface.window =
                SDL_CreateWindow(title.c_str(), options.rect.left, options.rect.top, width, height, flags);
        }
        if (!surface.window) {
            std::fprintf(stderr, "A window could not be created: %s\n", SDL_GetError());
            return;
        }
        SetTitle(surface.window, title);
        if (HasFixedSize(options)) FixSize(surface.window, CSize(width, height));
        connection = GetConnection(surface.window, OnLost);
        WatchKeyboard(surface.window);
        ids[SDL_GetWindowID(surface.window)] = id;
        tablets.Watch(surface.window, id);
        drops.Watch(surface.window);
        if (options.inputTransparent) LetMouseThrough(surface.window);
        if (!options.popup && !programIcon.drawsNothing()) SetWindowIcon(surface.window, programIcon);
        KeepAbove(surface, options.owner);
    }

    // Tells the window manager whether the window is maximized. Otherwise it would keep the window large when
    // the program restores it.
    static void ApplyMaximized(const Surface& surface) {
        surface.isMaximized ? SDL_MaximizeWindow(surface.window) : Unmaximize(surface.window);
    }

    // Corrects the place of a window that was just shown. SDL may assume a wrong place if the window manager
    // has put a frame around the window. And i3 shifts a new panel by the size of such a frame, and may show
    // it on another monitor.
    void CorrectPlace(uint64_t id, Surface& surface) {
        SDL_PumpEvents();
        const std::optional<CRect> given = AskPlace(surface.window);
        if (surface.options.tool)
            MovePanelWithOwner(id, surface);
        else if (given)
            surface.placement.OnShown(surface.options.rect, *given, monitors.Get());
        const CPoint place = surface.options.rect.TopLeft();
        CPoint sdlPosition;
        SDL_GetWindowPosition(surface.window, &sdlPosition.x, &sdlPosition.y);
        const bool isElsewhere = given && given->TopLeft() != place;
        if (isElsewhere ? surface.options.tool && IsOnScreen(surface.window)
                        : sdlPosition != place && given == surface.options.rect)
            SDL_SetWindowPosition(surface.window, place.x, place.y);
    }

    void MovePanelWithOwner(uint64_t id, Surface& panel) {
        const Surface* const owner = Find(panel.options.owner);
        const std::optional<CRect> now = owner ? AskPlace(owner->window) : std::nullopt;
        const CRect place =
            now ? owner->placement.PlacePanelOnSameMonitor(panel.options.rect, *now) : panel.options.rect;
        if (place == panel.options.rect) return;
        panel.options.rect = place;
        Put({.type = DisplayEvent::Moved, .surface = id, .rect = place});
    }

    // If the window manager has refused the requested place, reports the window's actual place to the
    // program. SDL does not report the refusal.
    void AdoptActualPlace(uint64_t id, Surface& surface) {
        if (!surface.visible || surface.options.popup || SDL_GetMouseState(nullptr, nullptr)) return;
        const std::optional<CRect> place = AwaitPlace(surface.window, surface.options.rect);
        if (!place) return;
        std::optional<DisplayEvent> refused = surface.placement.OnAnswer(surface.options.rect, *place);
        if (!refused) return;
        surface.options.rect = *place;
        // Tells SDL the actual size, otherwise it would draw only within the size that it knows.
        SDL_SetWindowSize(surface.window, place->Width(), place->Height());
        SDL_SetWindowPosition(surface.window, place->left, place->top);
        refused->surface = id;
        Put(std::move(*refused));
    }

    void KeepAbove(const Surface& surface, uint64_t below) {
        const Surface* const other = Find(below);
        if (other && other->window && !surface.options.popup)
            SDL_SetWindowModalFor(surface.window, other->window);
    }

    void Arrange() {
        const auto isOnScreen = [this](uint64_t id) { return IsOnScreen(surfaces.at(id).window); };
        for (const WindowOrder::Step& step : order.Arrange(isOnScreen)) {
            const Surface& surface = surfaces.at(step.window);
            if (step.kind == WindowOrder::Step::PutAbove)
                PutAbove(surface.window, surfaces.at(step.other).window);
            else if (step.kind == WindowOrder::Step::KeepAbove)
                KeepAbove(surface, step.other);
            else
                ShowAgain(surface);
        }
    }

    static void ShowAgain(const Surface& panel) {
        RefuseFocus(panel.window, true);
        ReturnFromTaskBar(panel.window);
        RefuseFocus(panel.window, false);
    }

    // SDL can shape only windows that were created for that, so this one is created anew.
    void MakeShaped(uint64_t id, Surface& surface) {
        if (surface.shaped) return;
        surface.shaped = true;
        ids.erase(SDL_GetWindowID(surface.window));
        tablets.Unwatch(id);
        DestroyWithColorMap(surface.window);
        MakeWindow(id, surface);
        if (surface.visible) Show(surface.window);
        events.push_back({.type = DisplayEvent::Exposed, .surface = id});
    }

    void ApplyShape(const Surface& surface) {
        const SkBitmap mask = surface.shape.MakeMask(surface.options.rect.Size());
        SDL_Surface* const shape = WrapPixels(mask);
        SDL_WindowShapeMode mode{};
        mode.mode = ShapeModeBinarizeAlpha;
        mode.parameters.binarizationCutoff = 1;
        SDL_SetWindowShape(surface.window, shape, &mode);
        SDL_FreeSurface(shape);
    }

    void Put(DisplayEvent event) {
        event.time = GetTime();
        events.push_back(std::move(event));
    }

    uint64_t ToId(uint32_t windowId) const {
        const auto found = ids.find(windowId);
        return found == ids.end() ? 0 : found->second;
    }
    CPoint ToDesktop(uint32_t windowId, int x, int y) {
        if (movedWhileHeld) return ReadPointer();  // the event may be relative to the window's former place
        const Surface* const surface = Find(ToId(windowId));
        return surface ? surface->options.rect.TopLeft() + CSize(x, y) : CPoint(x, y);
    }

    // Without the focus SDL releases the mouse, and gets no events from outside our windows any more. So the
    // pointer is polled during a drag.
    bool MustPollDrag() const { return selections.isDragging && heldButton && !SDL_GetKeyboardFocus(); }
    void PollDrag() {
        const CPoint now = ReadPointer();
        if (std::exchange(pointer, now) != now) Put({.type = DisplayEvent::PointerMove, .point = now});
        if (IsButtonHeld(heldButton)) return;
        SendReleaseToSdl(SDL_GetWindowFromID(heldWindow), heldButton);
        releaseToIgnore = heldButton;
        Put({.type = DisplayEvent::ButtonUp, .point = now, .button = kButtons[std::exchange(heldButton, 0)]});
    }

    void Pump() {
        if (isLost) return;
        Arrange();
        SDL_Event event;
        isReadingEvents = true;
        typing.BeginReading();
        while (SDL_PollEvent(&event)) Translate(event);
        ReportPointerLeave();
        typing.EndReading();
        if (monitors.Read()) Put({.type = DisplayEvent::MonitorsChanged});
        tablets.Read();
        drops.Read();
        selections.HandleEvents();
        isReadingEvents = false;
        const auto focusEvent = keyboardFocus.DetermineEvent(
            {
                .isOurs = SDL_GetKeyboardFocus() != nullptr,
                .isPressedElsewhere = tablets.TakePressElsewhere(),
                .hasPopup = order.HasPopup(),
                .findPointer =
                    [this] { return tablets.IsOverOurs() ? std::nullopt : std::optional(ReadPointer()); },
            },
            events);
        if (focusEvent) Put({.type = *focusEvent});
        // A press outside our windows may take the focus away a moment later. Then the loss of the focus is
        // reported instead of the press.
        if (focusEvent == DisplayEvent::PressElsewhere && AwaitFocusLoss()) return Pump();
        if (MustPollDrag()) PollDrag();
        typing.ReleasePostponedKeys();
    }

    // Reports that the pointer has left a window, unless it has entered another one of ours. Call it after
    // each batch of events, because the pointer leaves a window before it enters the next one.
    void ReportPointerLeave() {
        const uint64_t left = std::exchange(leftByPointer, 0);
        if (!left || SDL_GetMouseFocus()) return;
        pointer = ReadPointer();
        Put({.type = DisplayEvent::PointerLeave, .surface = left, .point = pointer});
    }

    void Translate(const SDL_Event& event) {
        const bool isMouse = event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP;
        if (isMouse && tablets.WasReported(event)) return;
        typing.Read(event);
        switch (event.type) {
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP: {
                if (event.button.button > 3) break;
                if (std::exchange(releaseToIgnore, 0) == event.button.button &&
                    event.type == SDL_MOUSEBUTTONUP)
                    break;
                if (event.type == SDL_MOUSEBUTTONDOWN) movedWhileHeld = 0;
                heldWindow = event.button.windowID;
                heldButton = event.type == SDL_MOUSEBUTTONDOWN ? event.button.button : 0;
                pointer = ToDesktop(event.button.windowID, event.button.x, event.button.y);
                keyboardFocus.OnPress(pointer);
                Put({.type = event.type == SDL_MOUSEBUTTONDOWN ? DisplayEvent::ButtonDown
                                                               : DisplayEvent::ButtonUp,
                     .surface = ToId(event.button.windowID),
                     .point = pointer,
                     .button = kButtons[event.button.button]});
                if (Surface* const moved = heldButton ? nullptr : Find(movedWhileHeld))
                    AdoptActualPlace(movedWhileHeld, *moved);
                break;
            }
            case SDL_KEYDOWN:
                keyboardFocus.OnPress(ReadPointer());
                break;
            case SDL_MOUSEWHEEL:
                Put({.type = DisplayEvent::Wheel,
                     .surface = ToId(event.wheel.windowID),
                     .point = pointer,
                     .wheelX = static_cast<int>(event.wheel.preciseX * 120),
                     .wheelY = static_cast<int>(event.wheel.preciseY * 120)});
                break;
            case SDL_SYSWMEVENT:
                // Pointer moves are read from the server's events, because SDL reports none while a window
                // moves along with the pointer.
                if (const auto point = ReadMotion(*event.syswm.msg); point && !tablets.WasReported(event))
                    Put({.type = DisplayEvent::PointerMove, .point = pointer = *point});
                if (const auto state = ReadWindowState(*event.syswm.msg)) ReportVisibility(*state);
                break;
            case SDL_QUIT:
                Put({.type = DisplayEvent::Quit});
                break;
            case SDL_WINDOWEVENT:
                TranslateWindowEvent(event.window);
                break;
            default:
                break;
        }
    }

    void ReportVisibility(const WindowState& state) {
        for (const auto& [id, surface] : surfaces)
            if (surface.visible && FindOnServer(surface.window).id == state.window)
                Put({.type = state.isShown ? DisplayEvent::Exposed : DisplayEvent::Hidden,
                     .surface = id,
                     .withPanels = !state.isShown});
    }

    void TranslateWindowEvent(const SDL_WindowEvent& event) {
        const uint64_t id = ToId(event.windowID);
        Surface* const surface = Find(id);
        if (!surface) return;
        switch (event.event) {
            case SDL_WINDOWEVENT_EXPOSED:
                Put({.type = DisplayEvent::Exposed, .surface = id});
                break;
            case SDL_WINDOWEVENT_MINIMIZED:
                order.SetHiddenByDesktop(id, true);
                Put({.type = DisplayEvent::Hidden, .surface = id, .withPanels = true});
                break;
            case SDL_WINDOWEVENT_LEAVE:
                leftByPointer = id;
                break;
            case SDL_WINDOWEVENT_CLOSE:
                keyboardFocus.AllowTakingFocus();  // so that a dialog about unsaved changes gets the focus
                Put({.type = DisplayEvent::CloseRequest, .surface = id});
                break;
            case SDL_WINDOWEVENT_FOCUS_GAINED:
                keyboardFocus.OnGained(id, events, GetTime());
                break;
            case SDL_WINDOWEVENT_FOCUS_LOST:
                keyboardFocus.OnLost(id);
                break;
            case SDL_WINDOWEVENT_MAXIMIZED:
            case SDL_WINDOWEVENT_RESTORED:
                order.SetHiddenByDesktop(id, false);
                // This event also comes for a window that returns from the task bar, maximized or not.
                if (const bool isMaximized = IsMaximized(surface->window);
                    std::exchange(surface->isMaximized, isMaximized) != isMaximized)
                    Put({.type = DisplayEvent::Moved, .surface = id, .isMaximized = isMaximized});
                break;
            case SDL_WINDOWEVENT_MOVED:
            case SDL_WINDOWEVENT_SIZE_CHANGED: {
                CRect rect;
                int x = 0, y = 0, width = 0, height = 0;
                SDL_GetWindowPosition(surface->window, &x, &y);
                SDL_GetWindowSize(surface->window, &width, &height);
                rect = CRect(x, y, x + width, y + height);
                if (rect == surface->options.rect) break;
                if (!surface->isMaximized && monitors.IsFilledBy(rect) && !IsFullScreen(surface->window) &&
                    AwaitMaximized(surface->window)) {
                    // Reports the maximized state before the new size. Otherwise the program would later
                    // restore the window to that size.
                    surface->isMaximized = true;
                    Put({.type = DisplayEvent::Moved, .surface = id, .isMaximized = true});
                }
                surface->options.rect = rect;
                DisplayEvent moved = surface->placement.OnMoved(rect, IsFullScreen(surface->window));
                moved.surface = id;
                Put(std::move(moved));
                // Closes menus and lists, which do not move with the window.
                if (!heldButton && !surface->options.popup && order.HasPopup())
                    Put({.type = DisplayEvent::PressElsewhere});
                break;
            }
            default:
                break;
        }
    }

    std::map<uint64_t, Surface> surfaces;
    std::unordered_map<uint32_t, uint64_t> ids;
    uint64_t lastSurface = 0;
    WindowOrder order;
    SkBitmap programIcon;  // the first icon set for a window; new windows have it until they get their own
    std::deque<DisplayEvent> events;
    CPoint pointer = ReadPointer();
    static constexpr int kButtons[] = {0, 1, 3, 2};  // SDL's 2 is the middle button, ours is the right one
    int heldButton = 0;                              // the button pressed last, 0 after any release
    uint32_t heldWindow = 0;      // SDL's id of the window in which `heldButton` was pressed
    int releaseToIgnore = 0;      // button whose release PollDrag has reported; SDL will report it again
    uint64_t leftByPointer = 0;   // the window that the pointer has left since the last batch of events
    uint64_t movedWhileHeld = 0;  // a window that was moved while a mouse button was held
    KeyboardFocus keyboardFocus;
    Typing typing{[this](DisplayEvent event) { Put(std::move(event)); },
                  [this](uint32_t windowId) { return ToId(windowId); }};
    uint32_t clippedWindow = 0;
    int waker = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    int connection = -1;  // file descriptor of SDL's server connection; -1 before the first window
    Tablets tablets{pointer, [this](DisplayEvent event) { Put(std::move(event)); }};
    Monitors monitors;
    std::map<SDL_SystemCursor, SDL_Cursor*> cursors;
    SDL_Cursor* ownCursor = nullptr;
    Selections selections{[this] { Put({.type = DisplayEvent::ClipboardChanged}); }};
    Drops drops{selections, [this](DisplayEvent event) { Put(std::move(event)); }};
};

}  // namespace

}  // namespace TmsDisplay

extern "C" IDisplay* OpenDisplay() {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    // Uses X11 even if the environment names another video driver.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);
    SDL_SetMainReady();
    // Gives Xlib an empty table of accents, so that it does not combine them with letters. Our own code does
    // that, as on Wayland.
    const char* const accents = std::getenv("XCOMPOSEFILE");
    const std::optional<std::string> formerAccents = accents ? std::optional(accents) : std::nullopt;
    setenv("XCOMPOSEFILE", "/dev/null", true);
    const bool hasStarted = SDL_Init(SDL_INIT_VIDEO | SDL_INIT_EVENTS) == 0;
    formerAccents ? setenv("XCOMPOSEFILE", formerAccents->c_str(), true) : unsetenv("XCOMPOSEFILE");
    if (!hasStarted) return nullptr;
    TmsDisplay::IgnoreServerErrors();
    SDL_StopTextInput();  // until a text field has the focus
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    return new TmsDisplay::Screen;
}
