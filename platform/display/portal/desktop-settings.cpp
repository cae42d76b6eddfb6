// Reads the settings from org.freedesktop.portal.Settings, where each desktop has its own names for most of
// them. Asks logind whether the session is locked.
#include "platform/display/desktop-settings.h"

#include <poll.h>
#include <systemd/sd-bus.h>

#include <algorithm>
#include <charconv>
#include <map>
#include <memory>
#include <thread>
#include <utility>

namespace TmsDisplay {
namespace {

constexpr char kPortal[] = "org.freedesktop.portal.Desktop",
               kPortalPath[] = "/org/freedesktop/portal/desktop",
               kSettings[] = "org.freedesktop.portal.Settings";
// logind resolves "auto" to the session of the caller, so no session number is needed.
constexpr char kLogin[] = "org.freedesktop.login1", kSession[] = "/org/freedesktop/login1/session/auto";

struct CloseBus {
    void operator()(sd_bus* bus) const { sd_bus_flush_close_unref(bus); }
};
using Bus = std::unique_ptr<sd_bus, CloseBus>;

// Returns `otherwise` for an empty text, one that does not start with a number, or a number too
// large for int. A value outside the limits is replaced, not clamped: "50" with limits of 100 and
// 5000 gives `otherwise`. Text after the number is ignored.
int ToNumber(const std::string& text, int least, int most, int otherwise) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    return error == std::errc() && value >= least && value <= most ? value : otherwise;
}

// Returns the family in a font description like "Noto Sans,10,-1,..." or "Cantarell 11".
std::string FamilyOf(const std::string& font) {
    // A comma marks the longer form, in which the family comes first.
    if (const size_t comma = font.find(','); comma != font.npos) return font.substr(0, comma);
    const size_t blank = font.find_last_of(' ');
    // Cuts off the last word only if it consists of digits and dots: "Cantarell 11" becomes
    // "Cantarell", while "Noto Sans" stays whole.
    const bool endsWithSize =
        blank != font.npos && font.find_first_not_of("0123456789.", blank + 1) == font.npos;
    return endsWithSize ? font.substr(0, blank) : font;
}

// Keeps the latest settings of the desktop and reports them when they change. Everything,
// including the callbacks of sd-bus and `onChange`, runs on the thread that calls Run, so the
// members need no lock.
class DesktopWatcher {
public:
    explicit DesktopWatcher(std::function<void(const DesktopSettings&)> onChange)
        : onChange(std::move(onChange)) {}

    // Reports once before asking logind, so that a slow answer there does not delay the first
    // settings. The second report does nothing unless the session is locked. Returns when both
    // connections are gone, or at once if neither opened.
    void Run() {
        user = Open(sd_bus_open_user);
        system = Open(sd_bus_open_system);
        if (user) WatchPortal();
        ReportChanges();
        if (system) WatchSession();
        ReportChanges();
        while (user || system) {
            // Must come before the wait: signals that arrived during the calls above may already
            // be queued inside sd-bus, where poll would not see them.
            ProcessMessages(user);
            ProcessMessages(system);
            pollfd files[2];
            nfds_t count = 0;
            for (const Bus* bus : {&user, &system})
                if (*bus)
                    files[count++] = {sd_bus_get_fd(bus->get()),
                                      static_cast<short>(sd_bus_get_events(bus->get())), 0};
            // Waits without a limit until a bus has something to do. With both buses closed there
            // is nothing to wait for, and the loop ends.
            if (count) poll(files, count, -1);
        }
    }

private:
    static Bus Open(int (*open)(sd_bus**)) {
        sd_bus* bus = nullptr;
        return Bus(open(&bus) < 0 ? nullptr : bus);
    }
    static void ProcessMessages(Bus& bus) {
        // sd_bus_process handles one step at a time and returns 0 when nothing is left, so this
        // empties the queue.
        int more = 1;
        while (bus && more > 0) more = sd_bus_process(bus.get(), nullptr);
        if (more < 0) bus.reset();  // the bus has closed the connection
    }
    static DesktopWatcher& Self(void* data) { return *static_cast<DesktopWatcher*>(data); }

    // Subscribes before it reads the values. In the opposite order, a change between the two steps
    // would be lost. If the portal does not answer, `values` stays empty and ReportChanges uses
    // defaults.
    void WatchPortal() {
        sd_bus_match_signal(
            user.get(), nullptr, kPortal, kPortalPath, kSettings, "SettingChanged",
            [](sd_bus_message* message, void* self, sd_bus_error*) {
                const char *space = nullptr, *key = nullptr;
                // Reads the two names and leaves the message at the value, where ReadValue
                // continues.
                if (sd_bus_message_read(message, "ss", &space, &key) <= 0) return 0;
                Self(self).ReadValue(message, space, key);
                Self(self).ReportChanges();
                return 0;
            },
            this);
        sd_bus_message* answer = nullptr;
        constexpr uint64_t patience = 25'000'000;  // microseconds: the service may have to start first
        sd_bus_message* made = nullptr;
        if (sd_bus_message_new_method_call(user.get(), &made, kPortal, kPortalPath, kSettings, "ReadAll") < 0)
            return;
        // The 3 is the number of texts that follow and must change along with them.
        sd_bus_message_append(made, "as", 3, "org.freedesktop.appearance", "org.gnome.desktop.*",
                              "org.kde.kdeglobals.*");
        const bool isAnswered = sd_bus_call(user.get(), made, patience, nullptr, &answer) >= 0;
        sd_bus_message_unref(made);
        if (!isAnswered) return;
        ReadAll(answer);
        sd_bus_message_unref(answer);
    }

    // The answer is a dictionary of namespaces, each with a dictionary of keys and values. A
    // container can be left only after its content has been read, so each step must consume
    // exactly its part.
    void ReadAll(sd_bus_message* message) {
        if (sd_bus_message_enter_container(message, 'a', "{sa{sv}}") < 0) return;
        while (sd_bus_message_enter_container(message, 'e', "sa{sv}") > 0) {
            const char* space = "";
            sd_bus_message_read(message, "s", &space);
            sd_bus_message_enter_container(message, 'a', "{sv}");
            while (sd_bus_message_enter_container(message, 'e', "sv") > 0) {
                const char* key = "";
                sd_bus_message_read(message, "s", &key);
                ReadValue(message, space, key);
                sd_bus_message_exit_container(message);
            }
            sd_bus_message_exit_container(message);
            sd_bus_message_exit_container(message);
        }
    }

    // Stores texts, numbers and booleans. No setting that we use has another type.
    void ReadValue(sd_bus_message* message, const std::string& space, const std::string& key) {
        char type = 0;
        const char* content = nullptr;
        if (sd_bus_message_peek_type(message, &type, &content) <= 0 || type != 'v') return;
        const std::string kind = content;
        // Stored under names like "org.gnome.desktop.sound/event-sounds", as ReportChanges asks
        // for them. A new key of an unsupported type leaves an empty text, which Value passes
        // over.
        std::string& value = values[space + "/" + key];
        if (kind == "s") {
            const char* text = "";
            sd_bus_message_read(message, "v", "s", &text);
            value = text;
        } else if (kind == "i" || kind == "u" || kind == "b") {
            // sd-bus delivers all three types in 32 bits. A boolean thus becomes "0" or "1".
            int number = 0;
            sd_bus_message_read(message, "v", kind.c_str(), &number);
            value = std::to_string(number);
        } else {
            // The value must be skipped, not left unread: otherwise ReadAll could not leave this
            // entry and reach the next one.
            sd_bus_message_skip(message, "v");
        }
    }

    // The match covers all sessions, so signals of other sessions arrive, too. The handler
    // therefore ignores the content of the signal and asks for our own session again.
    void WatchSession() {
        const std::string changes =
            std::string("type='signal',sender='") + kLogin +
            "',path_namespace='/org/freedesktop/login1/session',member='PropertiesChanged'";
        sd_bus_add_match(
            system.get(), nullptr, changes.c_str(),
            [](sd_bus_message*, void* self, sd_bus_error*) {
                Self(self).ReadLocked();
                Self(self).ReportChanges();
                return 0;
            },
            this);
        ReadLocked();
    }
    // If the call fails, the last known state remains.
    void ReadLocked() {
        int isLocked = 0;
        if (sd_bus_get_property_trivial(system.get(), kLogin, kSession, "org.freedesktop.login1.Session",
                                        "LockedHint", nullptr, 'b', &isLocked) >= 0)
            hasLocked = isLocked;
    }

    // Returns the first text that is present and not empty, so the order of `names` decides when
    // two desktops have left settings.
    std::string Value(std::initializer_list<const char*> names) const {
        for (const char* name : names)
            if (const auto found = values.find(name); found != values.end() && !found->second.empty())
                return found->second;
        return {};
    }

    // Starts from the defaults of DesktopSettings, which remain wherever a number is missing or
    // out of range. A double-click time of "50" is below 100, for example, and leaves the default.
    void ReportChanges() {
        DesktopSettings now;
        now.isDark = Value({"org.freedesktop.appearance/color-scheme"}) == "1";
        now.fontFamily =
            FamilyOf(Value({"org.gnome.desktop.interface/font-name", "org.kde.kdeglobals.General/font"}));
        now.doubleClickTime = ToNumber(Value({"org.gnome.desktop.peripherals.mouse/double-click",
                                              "org.kde.kdeglobals.KDE/DoubleClickInterval"}),
                                       100, 5000, now.doubleClickTime);
        now.linesPerNotch =
            ToNumber(Value({"org.kde.kdeglobals.KDE/WheelScrollLines"}), 1, 100, now.linesPerNotch);
        // Counts a missing setting as switched on; only an explicit false, stored as "0", turns
        // the sounds off.
        now.hasEventSounds = Value({"org.gnome.desktop.sound/event-sounds"}) != "0";
        now.isLocked = hasLocked;
        // The first call always reports, even if nothing differs from the defaults, so the
        // receiver gets a starting point. Later calls report differences only.
        if (std::exchange(hasReported, true) && now == reported) return;
        reported = now;
        onChange(reported);
    }

    const std::function<void(const DesktopSettings&)> onChange;
    std::map<std::string, std::string> values;
    bool hasLocked = false, hasReported = false;
    DesktopSettings reported;
    Bus user, system;
};

}  // namespace
}  // namespace TmsDisplay

// Returns at once; `onChange` is called on the new thread, possibly for as long as the program
// runs. The thread holds the watcher, so the pointers given to sd-bus stay valid while messages
// are processed.
extern "C" void WatchDesktop(std::function<void(const TmsDisplay::DesktopSettings&)> onChange) {
    std::thread([watcher = std::make_shared<TmsDisplay::DesktopWatcher>(std::move(onChange))] {
        watcher->Run();
    }).detach();
}
