/*
 * Drags data from our windows to other programs with the XDND protocol. Move finds the window
 * below the pointer, announces the drag to it with Enter, and sends positions; OnEvent receives
 * the answers and keeps the accepted effect. Drop waits for the last answer, hands over the data
 * and waits for the final effect. While the object lives, it replaces the listener of `selections`
 * and passes each event on to the former one.
 */
#include "platform/display/x11/outside-drag.h"

#include <SDL.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

namespace TmsDisplay {
namespace {

constexpr long ownVersion = 5;

std::vector<Atom> ToAtoms(const Selections& selections, const std::vector<std::string>& names) {
    std::vector<Atom> atoms;
    for (const std::string& name : names) atoms.push_back(selections.ToAtom(name.c_str()));
    return atoms;
}

}  // namespace

OutsideDrag::OutsideDrag(Selections& selections, const Drops& drops, ExchangeData data, int effects,
                         std::function<void()> onAnswer)
    : selections(selections),
      drops(drops),
      onAnswer(std::move(onAnswer)),
      formerListener(selections.onEvent),
      since(selections.OfferData("XdndSelection", data)),
      types(ToAtoms(selections, TypesToOffer(data))),
      effects(effects) {
    // Format 32 means an array of `long` in Xlib, even where that has 64 bits, so the atoms can be
    // passed as they are. The property holds all types, because XdndEnter has room for only three.
    XChangeProperty(selections.GetDisplay(), selections.GetWindow(), selections.ToAtom("XdndTypeList"),
                    XA_ATOM, 32, PropModeReplace, reinterpret_cast<const unsigned char*>(types.data()),
                    static_cast<int>(types.size()));
    selections.isDragging = true;
    // Captures the mouse: otherwise SDL may report points outside the window as points on its edge.
    SDL_CaptureMouse(SDL_TRUE);
    // The listener captures `this`, so the destructor must put the former one back.
    selections.onEvent = [this](const XEvent& event) {
        OnEvent(event);
        formerListener(event);
    };
}

// The data stays available: the program that received it may still be reading.
OutsideDrag::~OutsideDrag() {
    // Sends XdndLeave only if a target is left. After a completed Drop there is none.
    Leave();
    selections.onEvent = formerListener;
    selections.isDragging = false;
    SDL_CaptureMouse(SDL_FALSE);
}

// Descends from the root window through the child below the point, until a window is ours or
// accepts drops. Returns 0 if the innermost window is reached first.
Selections::Id OutsideDrag::FindWindow(CPoint point) const {
    Display* const display = selections.GetDisplay();
    const Window root = DefaultRootWindow(display);
    for (Window window = root;;) {
        int x = 0, y = 0;
        Window child = None;
        if (!XTranslateCoordinates(display, root, window, point.x, point.y, &x, &y, &child) || !child)
            return 0;
        if (drops.IsWatched(child) || !selections.ReadAtoms(child, "XdndAware").empty()) return child;
        window = child;
    }
}

// Returns nullopt over our own windows. Elsewhere it returns the effect last answered, which may
// belong to an earlier position; OnEvent calls `onAnswer` when a later answer changes it.
std::optional<int> OutsideDrag::Move(CPoint point) {
    const Id window = FindWindow(point);
    const bool isOurs = drops.IsWatched(window);
    if (const Id other = isOurs ? 0 : window; other != target) {
        Leave();
        if (other) Enter(other);
    }
    if (isOurs) return std::nullopt;
    place = point;
    hasMoved = true;
    // Only one position is under way at a time. If the pointer moves three times before the
    // answer, only the last place is sent afterwards.
    if (target && !awaitsAnswer) SendPosition();
    return effect;
}

void OutsideDrag::Enter(Id window) {
    target = receiver = window;
    // Some windows have a proxy, another window that answers for them. A valid proxy names itself as its own
    // proxy; otherwise the entry is a leftover of a closed window.
    const std::vector<Id> proxy = selections.ReadAtoms(window, "XdndProxy");
    if (!proxy.empty() && selections.ReadAtoms(proxy.front(), "XdndProxy") == proxy) receiver = proxy.front();
    const std::vector<Id> aware = selections.ReadAtoms(receiver, "XdndAware");
    // The lower version applies: a window that names 4 gets 4, and one that names 6 gets 5.
    const long sharedVersion =
        aware.empty() ? ownVersion : std::min(ownVersion, static_cast<long>(aware.front()));
    constexpr size_t fitting = 3;
    // The top byte holds the version, and the lowest bit says that there are more than three
    // types. Version 5 with four types gives 0x05000001.
    std::vector<long> content = {sharedVersion << 24 | (types.size() > fitting)};
    for (size_t i = 0; i < std::min(types.size(), fitting); ++i)
        content.push_back(static_cast<long>(types[i]));
    SendToTarget("XdndEnter", content);
}

void OutsideDrag::Leave() {
    if (target) SendToTarget("XdndLeave", {});
    target = 0;
    effect = 0;
    // The old target's answer is no longer awaited, and OnEvent ignores it if it still comes.
    // Otherwise the next window would get no position.
    awaitsAnswer = false;
}

void OutsideDrag::SendPosition() {
    awaitsAnswer = true;
    hasMoved = false;
    const SDL_Keymod keys = SDL_GetModState();
    const char* const name = ActionOfEffect(ChooseEffect(effects, keys & KMOD_CTRL, keys & KMOD_SHIFT));
    const long action = name ? static_cast<long>(selections.ToAtom(name)) : 0;
    // x is in the upper 16 bits and y in the lower: (300, 200) gives 0x012C00C8. The mask keeps
    // the sign bits of a negative y out of x.
    SendToTarget("XdndPosition", {0, static_cast<long>(place.x) << 16 | (place.y & 0xFFFF),
                                  static_cast<long>(since), action});
}

int OutsideDrag::Drop() {
    SDL_CaptureMouse(SDL_FALSE);  // the other program may want to show a dialog
    // If the pointer has moved since the last position was sent, OnEvent sends the new one and
    // `awaitsAnswer` is true again. So this waits for the answer to the final place.
    if (target) selections.HandleEventsUntil([this] { return !awaitsAnswer; });
    if (!target || !effect) {
        Leave();
        return 0;
    }
    finalEffect.reset();  // the answer to an earlier drag may have arrived late
    SendToTarget("XdndDrop", {0, static_cast<long>(since)});
    selections.HandleEventsUntil([this] { return finalEffect.has_value(); });
    // Keeps the destructor from sending XdndLeave after the drop.
    target = 0;
    return finalEffect.value_or(0);
}

void OutsideDrag::OnEvent(const XEvent& event) {
    // The first value names the window that answers. Late answers from a former target are dropped
    // here.
    if (event.type != ClientMessage || !target || static_cast<Id>(event.xclient.data.l[0]) != target) return;
    const long* const content = event.xclient.data.l;
    const auto effectOf = [&](long named) {
        const std::vector<std::string> names =
            named ? selections.GetNames({static_cast<Id>(named)}) : std::vector<std::string>();
        return names.empty() ? 0 : EffectOfAction(names.front());
    };
    if (event.xclient.message_type == selections.ToAtom("XdndStatus")) {
        awaitsAnswer = false;
        // The lowest bit says whether the target accepts the drop. If not, the action it names is
        // ignored.
        const int newEffect = content[1] & 1 ? effectOf(content[4]) : 0;
        if (hasMoved) SendPosition();
        // The new effect is stored before the call, so `onAnswer` already finds it in place.
        if (std::exchange(effect, newEffect) != newEffect) onAnswer();
    } else if (event.xclient.message_type == selections.ToAtom("XdndFinished")) {
        // A failed drop stores 0 rather than nothing, which ends the wait in Drop.
        finalEffect = content[1] & 1 ? effectOf(content[2]) : 0;
    }
}

void OutsideDrag::SendToTarget(const char* type, std::vector<long> content) const {
    // `receiver` may be a proxy, so `target`, the window below the pointer, is passed as well.
    selections.Send(receiver, type, selections.GetWindow(), content, target);
}

}  // namespace TmsDisplay
