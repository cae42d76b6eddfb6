#include "platform/display/x11/selections.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/extensions/Xfixes.h>
#include <poll.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>

#include "platform/kernel/text.h"

namespace TmsDisplay {
namespace {

constexpr size_t partSize = 256 * 1024;

long long NowInMilliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

Display* Connect() {
    Display* const display = XOpenDisplay(nullptr);
    if (display)
        XSetIOErrorExitHandler(
            display, [](Display*, void*) {}, nullptr);
    return display;
}

Window MakeHiddenWindow(Display* display) {
    if (!display) return None;
    const Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), -10, -10, 1, 1, 0, 0, 0);
    XSelectInput(display, window, PropertyChangeMask);
    return window;
}

// Replaces characters outside Latin-1 by "?", because old programs do not support them.
std::string ToLatin1(const std::string& utf8) {
    std::string text;
    for (const wchar_t c : TmsKernel::FromUtf8(utf8)) text += c < 0x100 ? static_cast<char>(c) : '?';
    return text;
}
std::string FromLatin1(const std::string& old) {
    std::wstring text;
    for (const char c : old) text += static_cast<unsigned char>(c);
    return TmsKernel::ToUtf8(text);
}
constexpr const char* oldTextType = "STRING";

// Returns the content of a property and deletes it. If the data is sent in parts, the deletion requests the
// next one.
std::string TakeProperty(Display* display, Window window, Atom name, Atom& type) {
    std::string all;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* bytes = nullptr;
    XGetWindowProperty(display, window, name, 0, kLargestExchange / 4, True, AnyPropertyType, &type, &format,
                       &count, &rest, &bytes);
    const size_t unit = format == 32 ? sizeof(long) : static_cast<size_t>(format) / 8;
    if (bytes) all.assign(reinterpret_cast<const char*>(bytes), count * unit);
    if (bytes) XFree(bytes);
    return all;
}

std::vector<Atom> ToAtoms(const std::string& content) {
    std::vector<Atom> atoms(content.size() / sizeof(Atom));
    if (!atoms.empty()) std::memcpy(atoms.data(), content.data(), atoms.size() * sizeof(Atom));
    return atoms;
}

void PutProperty(Display* display, Window window, Atom name, Atom type, const std::vector<Atom>& values) {
    XChangeProperty(display, window, name, type, 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(values.data()), static_cast<int>(values.size()));
}

void PutBytes(Display* display, Window window, Atom name, Atom type, std::string_view bytes) {
    XChangeProperty(display, window, name, type, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<int>(bytes.size()));
}

// The object whose clipboard is saved when the program ends. Null: not created yet, or already destroyed.
Selections* running = nullptr;

}  // namespace

Selections::Selections(std::function<void()> onClipboardTaken)
    : display(Connect()), window(MakeHiddenWindow(display)), onClipboardTaken(std::move(onClipboardTaken)) {
    int firstError = 0;
    if (display && XFixesQueryExtension(display, &fixesEvent, &firstError))
        XFixesSelectSelectionInput(display, window, ToAtom("CLIPBOARD"),
                                   XFixesSetSelectionOwnerNotifyMask |
                                       XFixesSelectionWindowDestroyNotifyMask |
                                       XFixesSelectionClientCloseNotifyMask);
    static const bool isRegistered = std::atexit([] {
                                         if (running) running->SaveToClipboardManager();
                                     }) == 0;
    static_cast<void>(isRegistered);
    running = this;
}
Selections::~Selections() {
    running = nullptr;
    if (display) XCloseDisplay(display);
}

int Selections::GetFile() const { return display ? ConnectionNumber(display) : -1; }
Selections::Id Selections::ToAtom(const char* name) const { return XInternAtom(display, name, False); }

std::vector<std::string> Selections::GetNames(const std::vector<Id>& atoms) const {
    std::vector<std::string> names;
    std::vector<char*> found(atoms.size());
    if (!atoms.empty())
        XGetAtomNames(display, const_cast<Atom*>(atoms.data()), static_cast<int>(atoms.size()), found.data());
    for (char* const name : found) {
        if (!name) continue;
        names.emplace_back(name);
        XFree(name);
    }
    return names;
}

std::vector<Selections::Id> Selections::ReadAtoms(Id from, const char* property) const {
    Atom type = None;
    int format = 0;
    unsigned long count = 0, rest = 0;
    unsigned char* bytes = nullptr;
    constexpr long most = 1'000;
    XGetWindowProperty(display, from, ToAtom(property), 0, most, False, AnyPropertyType, &type, &format,
                       &count, &rest, &bytes);
    std::vector<Id> atoms;
    if (bytes && format == 32) atoms = ToAtoms({reinterpret_cast<const char*>(bytes), count * sizeof(Atom)});
    if (bytes) XFree(bytes);
    return atoms;
}

void Selections::Send(Id to, const char* type, Id from, const std::vector<long>& content, Id window) {
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window ? window : to;
    event.xclient.message_type = ToAtom(type);
    event.xclient.format = 32;
    event.xclient.data.l[0] = static_cast<long>(from);
    std::copy(content.begin(), content.end(), event.xclient.data.l + 1);
    XSendEvent(display, to, False, NoEventMask, &event);
    XFlush(display);
}

// Offering data of this program

Selections::Id Selections::OfferData(const char* selection, ExchangeData data) {
    if (!display) return 0;
    const Id since = AskTime(), name = ToAtom(selection);
    offers[name] = {std::make_shared<const ExchangeData>(std::move(data)), since};
    XSetSelectionOwner(display, name, window, since);
    XFlush(display);
    return since;
}

bool Selections::IsOurs(const char* selection) const {
    return display && XGetSelectionOwner(display, ToAtom(selection)) == window;
}
const Selections::Offer* Selections::FindOurs(const char* selection) const {
    const auto found = IsOurs(selection) ? offers.find(ToAtom(selection)) : offers.end();
    return found == offers.end() ? nullptr : &found->second;
}

void Selections::HandleEvents() {
    if (!display) return;
    while (XPending(display)) {
        XEvent event;
        XNextEvent(display, &event);
        Handle(event);
    }
    if (std::exchange(isTextUnread, false)) KeepText();
}

// Keeps a text that another program has copied, because that program may end before the text is pasted.
void Selections::KeepText() {
    const std::vector<std::string> types = GetTypes("CLIPBOARD");
    if (!FindType(types, kTextTypes[0])) return;
    std::optional<std::string> text = Get("CLIPBOARD", kTextTypes[0], 0, kLongestSilence);
    // If another program copies something while the text is being read, `isTextUnread` becomes true again.
    // The text is then out of date, and is not kept.
    if (!isTextUnread) copiedText = std::move(text);
}

void Selections::HandleEventsUntil(const std::function<bool()>& isDone) {
    const long long end = NowInMilliseconds() + kLongestExchange;
    for (HandleEvents(); !isDone() && NowInMilliseconds() < end; HandleEvents()) {
        pollfd ready{ConnectionNumber(display), POLLIN, 0};
        if (poll(&ready, 1, kLongestSilence) <= 0 || ready.revents & POLLHUP) return;
    }
}

void Selections::Handle(const XEvent& event) {
    if (event.type == fixesEvent + XFixesSelectionNotify) {
        const auto& change = reinterpret_cast<const XFixesSelectionNotifyEvent&>(event);
        if (change.subtype == XFixesSetSelectionOwnerNotify) {
            copiedText.reset();
            isTextUnread = change.owner != None && change.owner != window;
        }
        if (change.owner != window) onClipboardTaken();
        return;
    }
    switch (event.type) {
        case SelectionRequest:
            return Answer(event);
        case SelectionClear:  // another program owns the selection now, unless we have taken it back
            if (XGetSelectionOwner(display, event.xselectionclear.selection) != window)
                offers.erase(event.xselectionclear.selection);
            return;
        case PropertyNotify:
            if (event.xproperty.state == PropertyDelete)
                PutNextPart(event.xproperty.window, event.xproperty.atom);
            return;
        case DestroyNotify:
            std::erase_if(transfers, [&](const Transfer& t) { return t.to == event.xdestroywindow.window; });
            [[fallthrough]];
        default:
            if (onEvent) onEvent(event);
    }
}

void Selections::Answer(const XEvent& event) {
    const XSelectionRequestEvent& request = event.xselectionrequest;
    const Atom place = request.property ? request.property : request.target;  // old programs name no property
    const auto offer = offers.find(request.selection);
    const bool isDone =
        offer != offers.end() &&
        (request.target == ToAtom("MULTIPLE") ? PutSeveral(request.requestor, place, offer->second)
                                              : Put(request.requestor, place, request.target, offer->second));
    XEvent answer{};
    answer.xselection.type = SelectionNotify;
    answer.xselection.requestor = request.requestor;
    answer.xselection.selection = request.selection;
    answer.xselection.target = request.target;
    answer.xselection.property = isDone ? place : None;
    answer.xselection.time = request.time;
    XSendEvent(display, request.requestor, False, NoEventMask, &answer);
    XFlush(display);
}

bool Selections::Put(Id to, Id place, Id target, const Offer& offer) {
    if (target == ToAtom("TARGETS")) {
        std::vector<Atom> targets = {target, ToAtom("TIMESTAMP"), ToAtom("MULTIPLE")};
        for (const std::string& type : TypesToOffer(*offer.data)) targets.push_back(ToAtom(type.c_str()));
        if (FindData(*offer.data, kTextTypes[0])) targets.push_back(XA_STRING);
        PutProperty(display, to, place, XA_ATOM, targets);
        return true;
    }
    if (target == ToAtom("TIMESTAMP")) {
        PutProperty(display, to, place, XA_INTEGER, {offer.since});
        return true;
    }
    const std::vector<std::string> names = GetNames({target});
    const bool isOldText = target == XA_STRING;
    const std::string* const bytes =
        names.empty() ? nullptr : FindData(*offer.data, isOldText ? kTextTypes[0] : names.front());
    if (!bytes) return false;
    std::string sent = isOldText ? ToLatin1(*bytes) : *bytes;
    if (sent.size() <= partSize) {
        PutBytes(display, to, place, target, sent);
        return true;
    }
    XSelectInput(display, to, PropertyChangeMask | StructureNotifyMask);
    PutProperty(display, to, place, ToAtom("INCR"), {sent.size()});
    // A new transfer to the same property replaces the former one.
    std::erase_if(transfers, [&](const Transfer& t) { return t.to == to && t.place == place; });
    transfers.push_back({to, place, target, std::move(sent)});
    return true;
}

// Answers a request for several types. `place` holds pairs of a type and the property for its data. If a type
// is not available, None replaces the property in its pair.
bool Selections::PutSeveral(Id to, Id place, const Offer& offer) {
    Atom type = None;
    std::vector<Atom> pairs = ToAtoms(TakeProperty(display, to, place, type));
    constexpr size_t most = 200;
    if (pairs.size() > most) return false;
    for (size_t i = 0; i + 1 < pairs.size(); i += 2)
        if (!pairs[i + 1] || !Put(to, pairs[i + 1], pairs[i], offer)) pairs[i + 1] = None;
    PutProperty(display, to, place, type, pairs);
    return true;
}

void Selections::PutNextPart(Id to, Id place) {
    const auto transfer = std::find_if(transfers.begin(), transfers.end(),
                                       [&](const Transfer& t) { return t.to == to && t.place == place; });
    if (transfer == transfers.end()) return;
    const std::string_view part = std::string_view(transfer->bytes).substr(transfer->done, partSize);
    PutBytes(display, to, place, transfer->type, part);  // an empty part ends the transfer
    XFlush(display);
    transfer->done += part.size();
    if (part.empty()) transfers.erase(transfer);
}

// Asks the desktop's clipboard manager to take over the data, so that it outlives the program.
void Selections::SaveToClipboardManager() {
    if (!IsOurs("CLIPBOARD")) return;
    const Atom keeper = ToAtom("CLIPBOARD_MANAGER");
    if (XGetSelectionOwner(display, keeper) == None) return;
    XConvertSelection(display, keeper, ToAtom("SAVE_TARGETS"), ToAtom("SAVED"), window, AskTime());
    XEvent event;
    WaitFor([&](const XEvent& e) { return e.type == SelectionNotify && e.xselection.selection == keeper; },
            NowInMilliseconds() + kLongestSilence, event);
}

// Reading data of other programs

// Waits for an event until `end`. Handles other events meanwhile, because another program may be waiting for
// us.
bool Selections::WaitFor(const Wanted& isWanted, long long end, XEvent& event) {
    XFlush(display);
    for (pollfd ready{ConnectionNumber(display), POLLIN, 0};;) {
        while (XPending(display)) {
            XNextEvent(display, &event);
            if (isWanted(event)) return true;
            Handle(event);
        }
        const long long left = end - NowInMilliseconds();
        if (left <= 0 || poll(&ready, 1, static_cast<int>(left)) <= 0 || ready.revents & POLLHUP)
            return false;
    }
}

Selections::Id Selections::AskTime() {
    const Atom mark = ToAtom("TIME");
    XChangeProperty(display, window, mark, XA_INTEGER, 32, PropModeReplace, nullptr, 0);
    XEvent event;
    const auto isTimeMark = [&](const XEvent& e) {
        return e.type == PropertyNotify && e.xproperty.window == window && e.xproperty.atom == mark;
    };
    return WaitFor(isTimeMark, NowInMilliseconds() + kLongestSilence, event) ? event.xproperty.time
                                                                             : CurrentTime;
}

std::optional<std::string> Selections::RequestData(Id selection, Id type, Id time, int patience) {
    const Window owner = XGetSelectionOwner(display, selection);
    if (owner == None || (owner == silentOwner && NowInMilliseconds() < silentUntil)) return std::nullopt;

    // A separate window for each request, so that a late answer is not mistaken for the answer to the next
    // request.
    struct Mailbox {
        explicit Mailbox(Display* display) : display(display), window(MakeHiddenWindow(display)) {}
        ~Mailbox() { XDestroyWindow(display, window); }
        Display* display;
        Window window;
    } mailbox(display);
    const Atom place = ToAtom("PART");
    const long long end = NowInMilliseconds() + patience;
    const auto giveUp = [&]() -> std::optional<std::string> {
        if (type != ToAtom("TARGETS")) return std::nullopt;
        constexpr long long firstPause = 5'000, longestPause = 300'000;
        silentPause = owner == silentOwner ? std::min(2 * silentPause, longestPause) : firstPause;
        silentOwner = owner;
        silentUntil = NowInMilliseconds() + silentPause;
        return std::nullopt;
    };
    XConvertSelection(display, selection, type, place, mailbox.window, time);
    XEvent event;
    const auto isAnswer = [&](const XEvent& e) {
        return e.type == SelectionNotify && e.xselection.requestor == mailbox.window;
    };
    if (!WaitFor(isAnswer, end, event)) return giveUp();
    silentOwner = None;
    if (event.xselection.property == None) return std::nullopt;

    Atom given = None;
    std::string all = TakeProperty(display, mailbox.window, place, given);
    if (given != ToAtom("INCR")) return all;
    all.clear();
    const auto isPart = [&](const XEvent& e) {
        return e.type == PropertyNotify && e.xproperty.window == mailbox.window &&
               e.xproperty.state == PropertyNewValue;
    };
    for (;;) {
        if (NowInMilliseconds() > end || !WaitFor(isPart, end, event)) return giveUp();
        const std::string part = TakeProperty(display, mailbox.window, place, given);
        if (part.empty()) return all;
        if (part.size() > kLargestExchange - all.size()) return std::nullopt;
        all += part;
    }
}

// Whether the selection is the clipboard, its owner has ended, and its text was kept.
bool Selections::HasKeptText(const char* selection) const {
    const Id name = ToAtom(selection);
    return copiedText && name == ToAtom("CLIPBOARD") && XGetSelectionOwner(display, name) == None;
}

std::vector<std::string> Selections::GetTypes(const char* selection, Id time) {
    if (!display) return {};
    if (const Offer* const ours = FindOurs(selection)) return TypesToOffer(*ours->data);
    std::vector<Atom> atoms = ToAtoms(
        RequestData(ToAtom(selection), ToAtom("TARGETS"), time, kLongestSilence).value_or(std::string()));
    constexpr size_t most = 1'000;
    atoms.resize(std::min(atoms.size(), most));
    if (atoms.empty() && HasKeptText(selection)) return {kTextTypes[0]};
    std::vector<std::string> names = GetNames(atoms);
    if (std::ranges::count(names, oldTextType) && !FindType(names, kTextTypes[0]))
        names.push_back(kTextTypes[0]);
    return names;
}

std::optional<std::string> Selections::Get(const char* selection, const std::string& wanted, Id time,
                                           int patience) {
    if (!display) return std::nullopt;
    if (const Offer* const ours = FindOurs(selection)) {
        const std::string* const bytes = FindData(*ours->data, wanted);
        return bytes ? std::optional(*bytes) : std::nullopt;
    }
    if (IsTextType(wanted) && HasKeptText(selection)) return copiedText;
    // First asks the selection's owner for the types, with a short time limit. If the owner does not answer
    // in time, the data is not requested at all.
    const std::vector<std::string> offered = GetTypes(selection, time);
    std::string type = wanted;
    if (IsTextType(wanted)) {
        type = "UTF8_STRING";  // most programs support this type, even if they do not list it
        for (const char* const name : {kTextTypes[1], kTextTypes[0], "UTF8_STRING"})
            if (std::find(offered.begin(), offered.end(), name) != offered.end()) type = name;
    }
    std::optional<std::string> given = RequestData(ToAtom(selection), ToAtom(type.c_str()), time, patience);
    if (given || !IsTextType(wanted) || !std::ranges::count(offered, oldTextType)) return given;
    given = RequestData(ToAtom(selection), XA_STRING, time, patience);
    return given ? std::optional(FromLatin1(*given)) : std::nullopt;
}

}  // namespace TmsDisplay
