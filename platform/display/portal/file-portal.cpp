// Shows the desktop's file dialog through org.freedesktop.portal.FileChooser.
#include "platform/display/file-portal.h"

#include <systemd/sd-bus.h>

#include <chrono>

#include "platform/kernel/addresses.h"
#include "platform/kernel/text.h"

using TmsKernel::ToUtf8;

namespace TmsDisplay {
namespace {

constexpr char kService[] = "org.freedesktop.portal.Desktop";

struct Release {
    void operator()(sd_bus* bus) const { sd_bus_close_unref(bus); }  // without a flush, which could block
    void operator()(sd_bus_message* message) const { sd_bus_message_unref(message); }
};

// One file dialog. Open sends the request, then the caller repeats GetAnswer until it returns
// something other than Waiting. The callbacks run inside GetAnswer, on the thread of the caller,
// so the members need no lock.
class FilePortal final : public IFilePortal {
public:
    bool Open(const FileDialogOptions& options, const std::string& parentWindow) {
        sd_bus* opened = nullptr;
        if (sd_bus_open_user(&opened) < 0) return false;
        bus.reset(opened);
        // Listens for the end of the service, too: otherwise the program would wait for ever.
        const std::string ends =
            "type='signal',sender='org.freedesktop.DBus',member='NameOwnerChanged',arg0='" +
            std::string(kService) + "'";
        // Both matches are queued before the request, so the response cannot come before somebody
        // listens. The asynchronous calls do not wait for the bus. This connection makes a single
        // request, so OnResponse need not compare the path of the request.
        return sd_bus_match_signal_async(opened, nullptr, kService, nullptr, "org.freedesktop.portal.Request",
                                         "Response", &OnResponse, nullptr, this) >= 0 &&
               sd_bus_add_match_async(opened, nullptr, ends.c_str(), &OnOwnerChanged, nullptr, this) >= 0 &&
               SendRequest(options, parentWindow);
    }

    // Handles the messages that have arrived and returns without waiting for more. The loop stops
    // at the first final answer, so a service that ends afterwards cannot change it. A broken
    // connection counts as Missing.
    Answer GetAnswer() override {
        int more = 1;
        while (answer == Waiting && more > 0) more = sd_bus_process(bus.get(), nullptr);
        if (more < 0) answer = Missing;
        return answer;
    }
    std::wstring GetPath() const override { return path; }

private:
    // The message holds the parent window, the title and a dictionary of options. The containers
    // must be closed in the reverse order of opening.
    bool SendRequest(const FileDialogOptions& options, const std::string& parentWindow) {
        sd_bus_message* made = nullptr;
        if (sd_bus_message_new_method_call(bus.get(), &made, kService, "/org/freedesktop/portal/desktop",
                                           "org.freedesktop.portal.FileChooser",
                                           options.open ? "OpenFile" : "SaveFile") < 0)
            return false;
        const std::unique_ptr<sd_bus_message, Release> message(made);
        const std::string folder = ToUtf8(options.folder), name = ToUtf8(options.name);
        // These calls need no checks: after an error the last one fails, too.
        sd_bus_message_append(made, "ss", parentWindow.c_str(), ToUtf8(options.title).c_str());
        sd_bus_message_open_container(made, 'a', "{sv}");
        sd_bus_message_append(made, "{sv}", "modal", "b", 1);
        sd_bus_message_open_container(made, 'e', "sv");
        sd_bus_message_append(made, "s", "current_folder");
        sd_bus_message_open_container(made, 'v', "ay");
        // Sends the folder as bytes, with the final zero that the portal expects, hence the size +
        // 1.
        sd_bus_message_append_array(made, 'y', folder.c_str(), folder.size() + 1);
        sd_bus_message_close_container(made);
        sd_bus_message_close_container(made);
        // Only a dialog for saving suggests a file name.
        if (!options.open) sd_bus_message_append(made, "{sv}", "current_name", "s", name.c_str());
        if (!options.kinds.empty()) AppendKinds(made, options.kinds);
        sd_bus_message_close_container(made);
        constexpr uint64_t patience = 5'000'000;  // microseconds: the service may have to start first
        // If no reply comes in time, sd-bus calls OnRequestAnswered with an error, which leads to
        // Missing.
        return sd_bus_call_async(bus.get(), nullptr, made, &OnRequestAnswered, this, patience) >= 0;
    }

    // Adds the entry "filters": a list of kinds, each with its title and a list of patterns. Every
    // pattern is paired with a number, where 0 stands for a file name pattern.
    static void AppendKinds(sd_bus_message* message, const std::vector<FileKind>& kinds) {
        constexpr uint32_t isPattern = 0;
        sd_bus_message_open_container(message, 'e', "sv");
        sd_bus_message_append(message, "s", "filters");
        sd_bus_message_open_container(message, 'v', "a(sa(us))");
        sd_bus_message_open_container(message, 'a', "(sa(us))");
        for (const FileKind& kind : kinds) {
            sd_bus_message_open_container(message, 'r', "sa(us)");
            sd_bus_message_append(message, "s", ToUtf8(kind.title.AsView()).c_str());
            sd_bus_message_open_container(message, 'a', "(us)");
            for (const auto& pattern : kind.patterns)  // "*.*" includes names without a dot
                sd_bus_message_append(message, "(us)", isPattern,
                                      pattern == L"*.*" ? "*" : ToUtf8(InAnyCase(pattern)).c_str());
            // Closes the patterns and the kind; the three calls after the loop close the list, the
            // variant and the dictionary entry.
            sd_bus_message_close_container(message);
            sd_bus_message_close_container(message);
        }
        sd_bus_message_close_container(message);
        sd_bus_message_close_container(message);
        sd_bus_message_close_container(message);
    }

    // "*.txt" becomes "*.[tT][xX][tT]".
    static std::wstring InAnyCase(const TmsStringT<wchar_t>& pattern) {
        const TmsStringT<wchar_t> small = TmsStringT<wchar_t>(pattern).MakeLower(),
                                  capital = TmsStringT<wchar_t>(pattern).MakeUpper();
        std::wstring result;
        // The portal distinguishes capital and small letters in patterns, so each letter becomes a
        // set of both. Characters without case, such as * and the dot, are equal in both copies
        // and stay as they are. The index relies on both copies having the same length.
        for (size_t i = 0; i < small.AsView().size(); ++i)
            result += small[i] == capital[i] ? std::wstring{small[i]}
                                             : std::wstring{L'[', small[i], capital[i], L']'};
        return result;
    }

    static FilePortal& Self(void* data) { return *static_cast<FilePortal*>(data); }

    // This reply only says whether the portal accepted the request; the choice of the user comes
    // later, in OnResponse. The time noted here is the start of the second that OnResponse allows.
    static int OnRequestAnswered(sd_bus_message* reply, void* self, sd_bus_error*) {
        if (sd_bus_message_is_method_error(reply, nullptr)) Self(self).answer = Missing;
        Self(self).requestTime = std::chrono::steady_clock::now();
        return 0;
    }
    static int OnOwnerChanged(sd_bus_message* message, void* self, sd_bus_error*) {
        const char *name = nullptr, *former = nullptr, *now = nullptr;
        // The signal also comes when the service starts; then the new owner is not empty. Only an
        // empty one means that the service has ended.
        if (sd_bus_message_read(message, "sss", &name, &former, &now) > 0 && !*now)
            Self(self).answer = Missing;
        return 0;
    }
    static int OnResponse(sd_bus_message* message, void* data, sd_bus_error*) {
        FilePortal& self = Self(data);
        constexpr uint32_t isChosen = 0, hasEnded = 2;
        // A message that cannot be read keeps this 1 and counts as cancelled.
        uint32_t response = 1;
        sd_bus_message_read(message, "u", &response);
        if (response == isChosen) self.path = ReadPath(message);
        // A dialog that ends within a second, without an answer from the user, was probably never shown.
        const bool wasShown = response != hasEnded ||
                              std::chrono::steady_clock::now() - self.requestTime > std::chrono::seconds(1);
        // The path decides, not the code: a response of 0 without a usable path counts as
        // Cancelled. A response of 2 after 0.3 seconds gives Missing, the same after 5 seconds
        // gives Cancelled.
        self.answer = !self.path.empty() ? Chosen : wasShown ? Cancelled : Missing;
        return 0;
    }

    // Expects the response code to have been read already. Returns the first file of "uris", or an
    // empty path if there is none.
    static std::wstring ReadPath(sd_bus_message* message) {
        if (sd_bus_message_enter_container(message, 'a', "{sv}") < 0) return {};
        while (sd_bus_message_enter_container(message, 'e', "sv") > 0) {
            const char *key = nullptr, *uri = nullptr;
            sd_bus_message_read(message, "s", &key);
            if (key && std::string_view(key) == "uris") {
                sd_bus_message_enter_container(message, 'v', "as");
                sd_bus_message_enter_container(message, 'a', "s");
                // Leaves the containers open, which is harmless because nothing reads the message
                // afterwards.
                return sd_bus_message_read(message, "s", &uri) > 0 ? TmsKernel::PathFromFileAddress(uri)
                                                                   : std::wstring();
            }
            // Other entries must be skipped completely, or the loop could not leave them to reach
            // "uris".
            sd_bus_message_skip(message, "v");
            sd_bus_message_exit_container(message);
        }
        return {};
    }

    Answer answer = Waiting;
    std::wstring path;
    // Has a value from the start, so OnResponse can compute a duration even before the reply has
    // set it.
    std::chrono::steady_clock::time_point requestTime = std::chrono::steady_clock::now();
    std::unique_ptr<sd_bus, Release> bus;
};

}  // namespace
}  // namespace TmsDisplay

// Passes ownership to the caller. Returns null if the bus cannot be reached or the request cannot
// be queued; a portal that turns out to be absent later shows up as Missing in GetAnswer.
extern "C" TmsDisplay::IFilePortal* OpenPortal(const TmsDisplay::FileDialogOptions& options,
                                               const std::string& parentWindow) {
    auto portal = std::make_unique<TmsDisplay::FilePortal>();
    return portal->Open(options, parentWindow) ? portal.release() : nullptr;
}
