#include "platform/display/x11/drops.h"

#include <SDL.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include "platform/display/x11/server.h"

// XESetWireToEvent replaces the function by which Xlib creates events of one type. It is declared here,
// because Xlib's header for it has names that collide with ours.
struct _xEvent;
using EventMaker = Bool (*)(Display*, XEvent*, _xEvent*);
extern "C" EventMaker XESetWireToEvent(Display* display, int type, EventMaker maker);

namespace TmsDisplay {
namespace {

constexpr const char* selectionName = "XdndSelection";
constexpr const char* messageNames[] = {"XdndEnter", "XdndPosition", "XdndLeave", "XdndDrop"};
constexpr long version = 5;

std::vector<Atom> messageTypes;
std::vector<XClientMessageEvent> messages;  // received, but not read by the program yet
EventMaker makeEvent = nullptr;

Bool InterceptMessage(Display* display, XEvent* event, _xEvent* wire) {
    if (!makeEvent(display, event, wire)) return False;
    const bool isDrag = std::find(messageTypes.begin(), messageTypes.end(), event->xclient.message_type) !=
                        messageTypes.end();
    if (isDrag) messages.push_back(event->xclient);
    return !isDrag;
}

constexpr struct {
    int effect;
    const char* action;
} actions[] = {{kCopy, "XdndActionCopy"}, {kMove, "XdndActionMove"}, {kLink, "XdndActionLink"}};

}  // namespace

int EffectOfAction(const std::string& action) {
    for (const auto& known : actions)
        if (action == known.action) return known.effect;
    return 0;
}
const char* ActionOfEffect(int effect) {
    for (const auto& known : actions)
        if (effect & known.effect) return known.action;
    return nullptr;
}
int ChooseEffect(int allowed, bool isCtrlDown, bool isShiftDown) {
    const int chosen = isCtrlDown && isShiftDown ? kLink : isCtrlDown ? kCopy : isShiftDown ? kMove : 0;
    return chosen & allowed ? chosen : allowed;
}

Drops::Drops(Selections& selections, std::function<void(DisplayEvent)> put)
    : selections(selections), put(std::move(put)) {
    selections.onEvent = [this](const XEvent& event) { OnEvent(event); };
}

void Drops::Watch(SDL_Window* window) {
    const ServerWindow shown = FindOnServer(window);
    if (!selections.GetDisplay() || !shown) return;
    if (!makeEvent) {
        for (const char* name : messageNames) messageTypes.push_back(selections.ToAtom(name));
        makeEvent = XESetWireToEvent(shown.display, ClientMessage, &InterceptMessage);
    }
    ours.insert(shown.id);
    XChangeProperty(shown.display, shown.id, selections.ToAtom("XdndAware"), XA_ATOM, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(&version), 1);
}

void Drops::Read() {
    for (const XClientMessageEvent& message : std::exchange(messages, {})) {
        const Atom type = message.message_type;
        const Id from = static_cast<Id>(message.data.l[0]);
        if (type == messageTypes[0]) {
            OnEnter(message.window, message.data.l);
        } else if (from != current.source || !current.source) {
            continue;  // the message belongs to a drag that has ended
        } else if (type == messageTypes[1]) {
            OnPosition(message.data.l);
        } else if (type == messageTypes[2]) {
            current = {};
            put({.type = DisplayEvent::DragLeave});
        } else {
            current.time = static_cast<Id>(message.data.l[2]);
            dropped.push_back(std::exchange(current, {}));
            put({.type = DisplayEvent::Dropped, .point = point});
        }
    }
}

void Drops::OnEnter(Id target, const long* message) {
    if (current.source) put({.type = DisplayEvent::DragLeave});
    current = {.source = static_cast<Id>(message[0]), .target = target};
    XSelectInput(selections.GetDisplay(), current.source, StructureNotifyMask);
    std::vector<Id> offered;
    if (message[1] & 1)  // more types than the message has room for
        offered = selections.ReadAtoms(current.source, "XdndTypeList");
    else
        for (int i = 2; i < 5; ++i)
            if (message[i]) offered.push_back(static_cast<Id>(message[i]));
    types = selections.GetNames(offered);
}

void Drops::OnPosition(const long* message) {
    point = CPoint(static_cast<short>(message[2] >> 16), static_cast<short>(message[2] & 0xFFFF));
    current.time = static_cast<Id>(message[3]);
    const std::vector<std::string> action = selections.GetNames({static_cast<Id>(message[4])});
    // Copying is always possible.
    const int effects = kCopy | (action.empty() ? 0 : EffectOfAction(action.front()));
    put({.type = DisplayEvent::DragOver, .point = point, .types = types, .effects = effects});
}

std::optional<std::string> Drops::GetData(const std::string& type) {
    if (!current.source && dropped.empty()) return std::nullopt;
    return selections.Get(selectionName, type, current.source ? current.time : dropped.back().time);
}

void Drops::Answer(int effect) {
    constexpr long wantsAllMoves = 2;
    if (current.source) SendAnswer(current, "XdndStatus", effect, {wantsAllMoves, 0, 0});
}
void Drops::Finish(int effect) {
    if (dropped.empty()) return;
    const Drag last = dropped.back();  // the newest drop, which ends first if several are being handled
    dropped.pop_back();
    if (!last.source) return;
    // The other program keeps what was moved until it is asked to delete it.
    if (effect == kMove) selections.Get(selectionName, "DELETE", last.time, kLongestSilence);
    SendAnswer(last, "XdndFinished", effect, {0});
}

void Drops::OnEvent(const XEvent& event) {
    if (event.type != DestroyNotify) return;
    const Id ended = event.xdestroywindow.window;  // perhaps the source of a drag
    for (Drag& drag : dropped)
        if (drag.source == ended) drag.source = 0;
    if (!current.source || current.source != ended) return;
    current = {};
    put({.type = DisplayEvent::DragLeave});
}

// Answers the source of the drag. If there is an effect, sets a flag in the first value of `content`, and
// adds the name of the effect as the last value.
void Drops::SendAnswer(const Drag& drag, const char* type, int effect, std::vector<long> content) {
    const char* const action = ActionOfEffect(effect);
    if (action) content[0] |= 1;
    content.push_back(action ? static_cast<long>(selections.ToAtom(action)) : 0);
    selections.Send(drag.source, type, drag.target, content);
}

}  // namespace TmsDisplay
