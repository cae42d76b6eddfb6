#include "platform/display/wayland/clipboard.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <csignal>

#include "platform/display/text-types.h"
#include "platform/kernel/addresses.h"
#include "platform/kernel/text.h"

namespace TmsDisplay {
namespace {

constexpr const char* filesType = "text/uri-list";
constexpr int patience = 2'000;  // milliseconds for each part of what another program sends

// The type among those offered that serves for the wanted one, null for none.
const std::string* Matching(const std::vector<std::string>& types, const std::string& wanted) {
    const auto found = std::ranges::find_if(
        types, [&](const auto& type) { return type == wanted || (IsTextType(type) && IsTextType(wanted)); });
    return found == types.end() ? nullptr : &*found;
}

void WriteAll(int file, std::string_view bytes) {
    // The reader may have gone: that ends the writing, not the program.
    sigset_t broken, former;
    sigemptyset(&broken);
    sigaddset(&broken, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &broken, &former);
    fcntl(file, F_SETFL, O_NONBLOCK);
    for (pollfd ready{file, POLLOUT, 0}; !bytes.empty() && poll(&ready, 1, patience) > 0;) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0) break;
        bytes.remove_prefix(static_cast<size_t>(written));
    }
    constexpr timespec now{};
    while (sigtimedwait(&broken, nullptr, &now) > 0) {
    }
    pthread_sigmask(SIG_SETMASK, &former, nullptr);
}

}  // namespace

struct WaylandClipboard::Listeners {
    static WaylandClipboard& Self(void* data) { return *static_cast<WaylandClipboard*>(data); }

    static constexpr wl_data_offer_listener offer = {
        .offer = [](void* data, wl_data_offer*,
                    const char* type) { static_cast<Offer*>(data)->types.emplace_back(type); },
        .source_actions = [](void*, wl_data_offer*, uint32_t) {},
        .action = [](void*, wl_data_offer*, uint32_t) {}};

    static constexpr wl_data_source_listener source = {
        .target = [](void*, wl_data_source*, const char*) {},
        .send =
            [](void* data, wl_data_source*, const char* type, int32_t file) {
                WriteAll(file, Self(data).Get(type).value_or(std::string()));
                close(file);
            },
        .cancelled = [](void* data, wl_data_source*) { Self(data).source.reset(); },
        .dnd_drop_performed = [](void*, wl_data_source*) {},
        .dnd_finished = [](void*, wl_data_source*) {},
        .action = [](void*, wl_data_source*, uint32_t) {}};

    static constexpr wl_data_device_listener device = {
        .data_offer =
            [](void* data, wl_data_device*, wl_data_offer* handle) {
                auto& announced = Self(data).announced;
                announced = std::make_unique<Offer>(WaylandOwned<wl_data_offer>(handle));
                wl_data_offer_add_listener(handle, &offer, announced.get());
            },
        .enter =
            [](void* data, wl_data_device*, uint32_t serial, wl_surface* body, wl_fixed_t x, wl_fixed_t y,
               wl_data_offer* handle) {
                WaylandClipboard& self = Self(data);
                self.dragged = handle ? std::move(self.announced) : nullptr;
                if (!self.dragged || !body) return;
                self.dropBody = body;
                self.dropPoint = self.windows.ToDesktop(body, wl_fixed_to_double(x), wl_fixed_to_double(y));
                const std::string* type = Matching(self.dragged->types, filesType);
                if (!type) type = Matching(self.dragged->types, kTextTypes[0]);
                wl_data_offer_accept(handle, serial, type ? type->c_str() : nullptr);
                if (type && wl_data_offer_get_version(handle) >= WL_DATA_OFFER_SET_ACTIONS_SINCE_VERSION)
                    wl_data_offer_set_actions(handle, WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY,
                                              WL_DATA_DEVICE_MANAGER_DND_ACTION_COPY);
            },
        .leave = [](void* data, wl_data_device*) { Self(data).dragged.reset(); },
        .motion =
            [](void* data, wl_data_device*, uint32_t, wl_fixed_t x, wl_fixed_t y) {
                WaylandClipboard& self = Self(data);
                if (self.dragged)
                    self.dropPoint =
                        self.windows.ToDesktop(self.dropBody, wl_fixed_to_double(x), wl_fixed_to_double(y));
            },
        .drop = [](void* data, wl_data_device*) { Self(data).OnDrop(); },
        .selection =
            [](void* data, wl_data_device*, wl_data_offer* handle) {
                WaylandClipboard& self = Self(data);
                self.selection = handle ? std::move(self.announced) : nullptr;
                if (!self.source) self.windows.Put({.type = DisplayEvent::ClipboardChanged});
            }};
};

WaylandClipboard::WaylandClipboard(const WaylandDesktop& desktop, IWaylandWindows& windows)
    : desktop(desktop), windows(windows) {
    if (!desktop.exchange) return;
    device.reset(wl_data_device_manager_get_data_device(desktop.exchange, desktop.seat));
    wl_data_device_add_listener(device.get(), &Listeners::device, this);
}

std::vector<std::string> WaylandClipboard::GetTypes() const {
    if (!source) return selection ? selection->types : std::vector<std::string>();
    std::vector<std::string> types;
    for (const auto& [type, bytes] : own) types.push_back(type);
    return types;
}

std::optional<std::string> WaylandClipboard::Get(const std::string& wanted) const {
    if (!source) return selection ? Read(*selection, wanted) : std::nullopt;
    for (const auto& [type, bytes] : own)
        if (type == wanted || (IsTextType(type) && IsTextType(wanted))) return bytes;
    return std::nullopt;
}

void WaylandClipboard::Set(Data data) {
    own = std::move(data);
    if (!device) return;
    source.reset(wl_data_device_manager_create_data_source(desktop.exchange));
    wl_data_source_add_listener(source.get(), &Listeners::source, this);
    for (const char* type : kTextTypes) wl_data_source_offer(source.get(), type);
    wl_data_device_set_selection(device.get(), source.get(), desktop.serial);
}

std::optional<std::string> WaylandClipboard::Read(const Offer& offer, const std::string& wanted) const {
    const std::string* const type = Matching(offer.types, wanted);
    int ends[2];
    if (!type || pipe2(ends, O_CLOEXEC)) return std::nullopt;
    wl_data_offer_receive(offer.handle.get(), type->c_str(), ends[1]);
    close(ends[1]);
    wl_display_flush(desktop.display);
    std::string bytes;
    char part[4096];
    for (pollfd ready{ends[0], POLLIN, 0}; poll(&ready, 1, patience) > 0;) {
        const ssize_t size = read(ends[0], part, sizeof(part));
        if (size <= 0) break;
        bytes.append(part, static_cast<size_t>(size));
    }
    close(ends[0]);
    return bytes;
}

void WaylandClipboard::OnDrop() {
    const std::unique_ptr<Offer> offer = std::move(dragged);
    if (!offer) return;
    DisplayEvent dropped{
        .type = DisplayEvent::Dropped, .surface = windows.FindSurface(dropBody), .point = dropPoint};
    dropped.files = TmsKernel::FilesOfAddresses(Read(*offer, filesType).value_or(std::string()));
    if (dropped.files.empty())
        dropped.text = TmsKernel::FromUtf8(Read(*offer, kTextTypes[0]).value_or(std::string()));
    if (wl_data_offer_get_version(offer->handle.get()) >= WL_DATA_OFFER_FINISH_SINCE_VERSION)
        wl_data_offer_finish(offer->handle.get());
    windows.Put(std::move(dropped));
}

}  // namespace TmsDisplay
