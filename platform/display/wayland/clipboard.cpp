/*
 * Exchanges clipboard content and dragged data with other programs through the Wayland data
 * device. For incoming data, the compositor announces an offer and its types, and a later `enter`
 * or `selection` event decides whether it becomes `dragged` or `selection`; the content is read
 * through a pipe only when it is wanted. For outgoing data, Set keeps the content in `own` and
 * registers a source, whose `send` event writes it to the reader's pipe. Drags from other programs
 * become display events, which are answered with AnswerDrag and, after the drop, FinishDrag. The
 * program's own drags are passed on to WaylandDrag.
 */
#include "platform/display/wayland/clipboard.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <system_error>
#include <thread>

namespace TmsDisplay {

// Takes over `file` and closes it however the writing ends. The thread has its own copy of the
// bytes, so the clipboard may change meanwhile.
void WriteInBackground(int file, std::string bytes) {
    // On a separate thread, because the reader may be slow, or never read everything.
    auto write = [file, bytes = std::move(bytes)] {
        sigset_t all;
        sigfillset(&all);  // otherwise a closed pipe would end the program by SIGPIPE
        pthread_sigmask(SIG_BLOCK, &all, nullptr);
        // Clears O_NONBLOCK, which the reader may have set. Otherwise a full pipe would make the
        // write fail and cut the content short.
        fcntl(file, F_SETFL, 0);
        for (std::string_view rest = bytes; !rest.empty();) {
            // A pipe may accept only a part of the bytes, so the loop continues with the rest. An
            // error, for instance because the reader has closed its end, gives up the remainder.
            const ssize_t written = ::write(file, rest.data(), rest.size());
            if (written < 0) break;
            rest.remove_prefix(static_cast<size_t>(written));
        }
        // The reader recognizes the end of the content by this.
        close(file);
    };
    try {
        std::thread(std::move(write)).detach();
    } catch (const std::system_error&) {  // no thread can be started
        // The lambda holds only a copy of the number, so `file` is still valid here. The reader
        // gets empty content instead of waiting.
        close(file);
    }
}

namespace {

// Reads until the pipe is closed, or only the first `start` bytes. `patience`: how many milliseconds to wait
// for each part; with `start`, at most 5 times as long for all parts. nullopt: reading failed or took too
// long, or there were more than kLargestExchange bytes.
std::optional<std::string> ReadAll(int file, int patience, std::optional<size_t> start = {}) {
    using namespace std::chrono;
    // With a patience of 20 and a `start`, all parts together may take 100 milliseconds.
    const auto end = steady_clock::now() + milliseconds(start ? 5 * patience : kLongestExchange);
    const auto isReady = [&] {
        const auto rest = duration_cast<milliseconds>(end - steady_clock::now()).count();
        pollfd ready{file, POLLIN, 0};
        // Waits for one part, but not beyond the end of the total time. A timeout and an error
        // both end the loop. A closed pipe counts as ready, and the read then returns 0.
        return rest > 0 && poll(&ready, 1, std::min(patience, static_cast<int>(rest))) > 0;
    };
    std::string bytes;
    std::vector<char> part(64 * 1024);
    while (isReady()) {
        const ssize_t size = read(file, part.data(), part.size());
        // The writer has closed the pipe, so the content is complete. It may be shorter than
        // `start`.
        if (size == 0) return bytes;
        if (size < 0) break;
        bytes.append(part.data(), static_cast<size_t>(size));
        if (start && bytes.size() >= *start) return bytes.substr(0, *start);
        if (bytes.size() > kLargestExchange) break;
    }
    // Incomplete content is discarded rather than returned as if it were whole.
    return std::nullopt;
}

}  // namespace

// The callbacks for libwayland, which keeps pointers to these tables, so they are static. For the
// source and the device, `data` is the clipboard; for an offer it is the Offer itself.
struct WaylandClipboard::Listeners {
    static WaylandClipboard& Self(void* data) { return *static_cast<WaylandClipboard*>(data); }

    static constexpr wl_data_offer_listener offer = {
        .offer = [](void* data, wl_data_offer*,
                    const char* type) { static_cast<Offer*>(data)->types.emplace_back(type); },
        .source_actions = [](void* data, wl_data_offer*,
                             uint32_t actions) { static_cast<Offer*>(data)->allowed = actions; },
        .action = [](void* data, wl_data_offer*,
                     uint32_t action) { static_cast<Offer*>(data)->chosen = action; }};

    static constexpr wl_data_source_listener source = {
        .target = [](void*, wl_data_source*, const char*) {},
        .send = [](void* data, wl_data_source*, const char* type,
                   int32_t file) { WriteInBackground(file, Self(data).Get(type).value_or(std::string())); },
        .cancelled =
            [](void* data, wl_data_source*) {
                // Our content is no longer the clipboard's. Without a source, GetTypes and Get
                // answer from `selection` again.
                Self(data).source.reset();
                Self(data).own.clear();
            },
        .dnd_drop_performed = [](void*, wl_data_source*) {},
        .dnd_finished = [](void*, wl_data_source*) {},
        .action = [](void*, wl_data_source*, uint32_t) {}};

    static constexpr wl_data_device_listener device = {
        .data_offer =
            [](void* data, wl_data_device*, wl_data_offer* handle) {
                auto& announced = Self(data).announced;
                // The listener keeps the address of the Offer. It stays the same when the pointer
                // is later moved to `dragged` or `selection`. An earlier offer that was not moved
                // is destroyed here.
                announced = std::make_unique<Offer>(WaylandOwned<wl_data_offer>(handle));
                wl_data_offer_add_listener(handle, &offer, announced.get());
            },
        .enter =
            [](void* data, wl_data_device*, uint32_t serial, wl_surface* body, wl_fixed_t x, wl_fixed_t y,
               wl_data_offer* handle) {
                WaylandClipboard& self = Self(data);
                // The offer was announced just before this event. Without a handle there is
                // nothing to drop.
                self.dragged = handle ? std::move(self.announced) : nullptr;
                // Remembered for the events that follow, so that they go to the same receiver as
                // this one.
                self.isOwnDrag = self.ownDrag && self.ownDrag->IsRunning();
                if (self.isOwnDrag)
                    return self.ownDrag->Enter(serial, body, wl_fixed_to_double(x), wl_fixed_to_double(y),
                                               handle);
                self.dragBody = body;
                self.dragSerial = serial;
                self.isDropped = false;
                self.OnDragOver(wl_fixed_to_double(x), wl_fixed_to_double(y));
            },
        .leave =
            [](void* data, wl_data_device*) {
                WaylandClipboard& self = Self(data);
                // A `leave` may follow the drop, but the offer is still needed until FinishDrag,
                // because the program reads the data only now.
                if (self.isDropped) return;
                if (self.isOwnDrag)
                    self.ownDrag->Leave();
                else if (self.dragged)
                    self.windows.Put({.type = DisplayEvent::DragLeave});
                self.dragged.reset();
            },
        .motion =
            [](void* data, wl_data_device*, uint32_t, wl_fixed_t x, wl_fixed_t y) {
                WaylandClipboard& self = Self(data);
                if (self.isOwnDrag)
                    self.ownDrag->MoveInside(wl_fixed_to_double(x), wl_fixed_to_double(y));
                else
                    self.OnDragOver(wl_fixed_to_double(x), wl_fixed_to_double(y));
            },
        .drop =
            [](void* data, wl_data_device*) {
                WaylandClipboard& self = Self(data);
                if (self.isOwnDrag || !self.dragged) return;
                // From here on the offer belongs to the drop: AnswerDrag does nothing, and
                // FinishDrag releases the offer.
                self.isDropped = true;
                // A drop event has no position of its own, so the last one from OnDragOver is
                // used.
                self.windows.Put({.type = DisplayEvent::Dropped, .point = self.dragPoint});
            },
        .selection =
            [](void* data, wl_data_device*, wl_data_offer* handle) {
                WaylandClipboard& self = Self(data);
                // The former offer lives until the end of this function, because its types are
                // compared with the new ones. No handle means that the clipboard is empty.
                const std::unique_ptr<Offer> former =
                    std::exchange(self.selection, handle ? std::move(self.announced) : nullptr);
                // While we own the clipboard, the announcement is about our own content. The order
                // of the conditions also avoids reading it back through a pipe.
                if (!self.source && self.HasSelectionChanged(former.get()))
                    self.windows.Put({.type = DisplayEvent::ClipboardChanged});
            }};
};

WaylandClipboard::WaylandClipboard(const WaylandDesktop& desktop, IWaylandWindows& windows)
    : desktop(desktop), windows(windows) {
    // Without a data device manager `device` stays null: no events arrive, Set offers nothing to
    // others and StartDrag returns null.
    if (!desktop.exchange) return;
    device.reset(wl_data_device_manager_get_data_device(desktop.exchange, desktop.seat));
    wl_data_device_add_listener(device.get(), &Listeners::device, this);
}

std::vector<std::string> WaylandClipboard::GetTypes() const {
    if (source) return TypesToOffer(own);
    return selection ? selection->types : std::vector<std::string>();
}

std::optional<std::string> WaylandClipboard::Get(const std::string& wanted) const {
    // Our own content is taken from memory. Through a pipe, our own `send` would have to answer
    // while this call waits.
    if (!source) return selection ? Read(*selection, wanted) : std::nullopt;
    const std::string* const bytes = FindData(own, wanted);
    return bytes ? std::optional(*bytes) : std::nullopt;
}

// Compositors announce the clipboard again whenever we get the focus, even if it is unchanged. So the start
// of its content is compared with what was read at the previous announcement. Content that cannot be read
// quickly counts as changed. Of several formats for a text or a picture, only the first is read.
bool WaylandClipboard::HasSelectionChanged(const Offer* former) {
    // If one of the two is missing, the clipboard was filled or emptied; if both are, nothing has
    // changed.
    if (!former || !selection) return former || selection;
    // Cleared first, so that an early return leaves no hash behind. The next announcement then has
    // nothing to match and counts as changed.
    const std::optional<size_t> before = std::exchange(contentHash, std::nullopt);
    if (former->types != selection->types) return true;
    // The contents of these types are not compared. The first three usually repeat the text of "text/plain".
    // For the last two, each reading returns a new reference to the same files.
    constexpr std::string_view otherNames[] = {"TEXT", "STRING", "COMPOUND_TEXT",
                                               "application/vnd.portal.filetransfer",
                                               "application/vnd.portal.files"};
    constexpr int patience = 20;
    constexpr size_t length = 64 * 1024;
    std::string content;
    bool hasPlainText = false, hasPicture = false;
    for (const std::string& type : selection->types) {
        // `exchange` returns false for the first text or picture type, which is therefore read,
        // and true for those after it. Of "text/plain", "UTF8_STRING", "image/png" and
        // "image/bmp", only the first and the third are read.
        const bool isKnown = IsTextType(type) ? std::exchange(hasPlainText, true)
                             : type.starts_with("image/")
                                 ? std::exchange(hasPicture, true)
                                 : std::ranges::find(otherNames, type) != std::end(otherNames);
        if (isKnown) continue;
        const std::optional<std::string> start = Read(*selection, type, patience, length);
        if (!start) return true;
        // The separator keeps "ab" and "c" distinct from "a" and "bc". It also makes `content`
        // non-empty as soon as one type was read, even if that type had no bytes.
        content += *start + '\0';
    }
    // No type could be compared, so the content may be new.
    if (content.empty()) return true;
    contentHash = std::hash<std::string>()(content);
    return contentHash != before;
}

void WaylandClipboard::Set(ExchangeData data) {
    // The hash belongs to another program's content, which is being replaced.
    contentHash.reset();
    // Stored before the source is registered, because `send` answers from `own`.
    own = std::move(data);
    if (!device) return;
    source.reset(wl_data_device_manager_create_data_source(desktop.exchange));
    wl_data_source_add_listener(source.get(), &Listeners::source, this);
    for (const std::string& type : TypesToOffer(own)) wl_data_source_offer(source.get(), type.c_str());
    // The types must be offered before this. The serial is that of an input event, by which the
    // compositor decides whether the program may set the clipboard.
    wl_data_device_set_selection(device.get(), source.get(), desktop.serial);
}

std::optional<std::string> WaylandClipboard::Read(const Offer& offer, const std::string& wanted) const {
    // A paste may ask for files first, then for other data, so the longest wait is divided between both.
    // Files get the shorter part, because they are also read during a drag, which must not stall.
    return Read(offer, wanted, wanted == kFilesType ? kLongestSilence : kLongestExchange - kLongestSilence);
}

std::optional<std::string> WaylandClipboard::Read(const Offer& offer, const std::string& wanted, int patience,
                                                  std::optional<size_t> start) const {
    const std::string* const type = FindType(offer.types, wanted);
    int ends[2];
    // The type is checked first, so no pipe is opened for data that is not offered.
    if (!type || pipe2(ends, O_CLOEXEC)) return std::nullopt;
    wl_data_offer_receive(offer.handle.get(), type->c_str(), ends[1]);
    // libwayland has duplicated the descriptor for the request. If ours stayed open, the read
    // would not see the end of the pipe after the other program closes its end.
    close(ends[1]);
    // The request may still be in the buffer. Unless it is sent now, the wait below would run out
    // without an answer.
    wl_display_flush(desktop.display);
    std::optional<std::string> bytes = ReadAll(ends[0], patience, start);
    close(ends[0]);
    return bytes;
}

void WaylandClipboard::OnDragOver(double x, double y) {
    // `dragBody` is null after its surface was destroyed. Movements are then ignored until the
    // pointer enters another one.
    if (!dragged || !dragBody) return;
    dragPoint = windows.ToDesktop(dragBody, x, y);
    windows.Put({.type = DisplayEvent::DragOver,
                 .surface = windows.FindSurface(dragBody),
                 .point = dragPoint,
                 .types = dragged->types,
                 .effects = static_cast<int>(dragged->allowed & everyAction)});
}

// Also works after the drop, until FinishDrag releases the offer.
std::optional<std::string> WaylandClipboard::GetDragged(const std::string& type) const {
    return dragged ? Read(*dragged, type) : std::nullopt;
}

void WaylandClipboard::AnswerDrag(int effect) {
    // After the drop the answer is settled, and FinishDrag reports the result.
    if (!dragged || isDropped) return;
    // The effects use the same bits as the Wayland actions, so no conversion is needed: copy is 1,
    // move is 2.
    const uint32_t action = static_cast<uint32_t>(effect) & everyAction;
    const bool isAccepted = action && !dragged->types.empty();
    wl_data_offer* const offer = dragged->handle.get();
    // Naming any type accepts the drag, and null refuses it. The first type is enough, as
    // GetDragged can still read others.
    wl_data_offer_accept(offer, dragSerial, isAccepted ? dragged->types.front().c_str() : nullptr);
    // `action & (~action + 1)` keeps the lowest bit: 3, copy or move, gives 1, copy; 2 stays 2.
    if (wl_data_offer_get_version(offer) >= WL_DATA_OFFER_SET_ACTIONS_SINCE_VERSION)
        wl_data_offer_set_actions(offer, action, action & (~action + 1));  // prefers copying to moving
}

// Does nothing to a drag that was not dropped. After a drop, the offer is destroyed at the end of
// this function, so the data must be read before. `finish` is sent only with a chosen action,
// because the protocol treats it as an error otherwise.
void WaylandClipboard::FinishDrag(int effect) {
    const std::unique_ptr<Offer> offer = isDropped ? std::move(dragged) : nullptr;
    isDropped = false;
    // Reports success. Without this the other program learns that the drop was refused.
    if (offer && effect && offer->chosen &&
        wl_data_offer_get_version(offer->handle.get()) >= WL_DATA_OFFER_FINISH_SINCE_VERSION)
        wl_data_offer_finish(offer->handle.get());
}

void WaylandClipboard::OnSurfaceDestroying(wl_surface* body) {
    // Must be called before the surface is gone, because later motion events would still use the
    // pointer.
    if (dragBody == body) dragBody = nullptr;
    if (ownDrag) ownDrag->OnSurfaceDestroying(body);
}

std::unique_ptr<IOutsideDrag> WaylandClipboard::StartDrag(WaylandSeat& seat, ExchangeData data, int effects) {
    if (!device) return nullptr;
    struct Handle : IOutsideDrag {
        explicit Handle(std::shared_ptr<WaylandDrag> drag) : drag(std::move(drag)) {}
        std::optional<int> Move(CPoint point) override { return drag->Move(point); }
        int Drop() override { return drag->Drop(); }
        std::shared_ptr<WaylandDrag> drag;
    };
    // Shared by the handle and the clipboard: the compositor's events still reach the drag after
    // the caller has released its handle, and the handle stays valid when a later drag replaces
    // `ownDrag`.
    ownDrag = std::make_shared<WaylandDrag>(desktop, windows, seat, device.get(), std::move(data), effects);
    return std::make_unique<Handle>(ownDrag);
}

}  // namespace TmsDisplay
