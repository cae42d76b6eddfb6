/*
 * Changes one desktop setting at a time in a running program and checks which events the framework
 * sends and whether the new value takes effect. The listener appends a word for each event to a
 * text, and the test compares that text after each change.
 */
#include "platform/windows/desktop-settings.h"

#include "core/AppEventListener.h"
#include "core/AppFramework.h"
#include "platform/glazier/theme.h"
#include "platform/utils/files.h"
#include "platform/utils/services.h"
#include "platform/windows/input.h"
#include "tests/support/program.h"

namespace {

struct SettingsListener : AppEventListener {
    SettingsListener() { ActivateAppEventListeners(); }
    ~SettingsListener() override { DeactivateAppEventListeners(); }
    void InitEventMap() override {
        if (!BeginEventMap()) return;
        Listen<&SettingsListener::OnTheme>(L"OnThemeChange", this);
        Listen<&SettingsListener::OnSettings>(L"SystemSettingsChange", this);
        Listen<&SettingsListener::OnSession>(L"OnWindowsTerminalServerSesssionChange", this);
    }
    void OnTheme(unsigned long long, long long) { events += "theme "; }
    void OnSettings() { events += "settings "; }
    void OnSession() { events += "session "; }
    std::string events;
};

}  // namespace

TEST(DesktopSettings, ChangesAreAppliedAndAnnounced) {
    Program program(std::string(programInfo) + R"(<frame><container guid="main"/></frame>)");
    program.Run([] {
        SettingsListener listener;
        const auto change = [&](auto member, auto value) {
            TmsDisplay::DesktopSettings settings = TmsWindows::GetDesktopSettings();
            settings.*member = value;
            TmsWindows::ChangeDesktopSettings(settings);
            // The events have arrived when ChangeDesktopSettings returns. Taking the text also
            // empties it, so that the next change is checked on its own.
            return std::exchange(listener.events, {});
        };
        using Settings = TmsDisplay::DesktopSettings;
        EXPECT_EQ(change(&Settings::isLocked, true), "session ");
        EXPECT_EQ(change(&Settings::doubleClickTime, 300), "settings ");
        EXPECT_EQ(GetDoubleClickTime(), 300u);
        EXPECT_EQ(change(&Settings::isDark, true), "theme settings ");
        EXPECT_TRUE(Glazier::Schemes().IsDark());
        Glazier::Schemes().Select(false);
        // The desktop is dark already, so it has to turn light first for the next line to be a
        // real change. The light scheme selected before must survive it.
        change(&Settings::isDark, false);
        change(&Settings::isDark, true);
        EXPECT_FALSE(Glazier::Schemes().IsDark()) << "the choice of the program overrides the desktop";
    });
}
