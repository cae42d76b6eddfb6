#include "platform/windows/desktop-settings.h"

#include "platform/drawing/text.h"
#include "platform/windows/display-link.h"
#include "platform/windows/queue.h"
#include "platform/windows/reset.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>

namespace TmsWindows {
namespace {

using TmsDisplay::DesktopSettings;

// Filled by the thread that listens to the desktop.
struct SettingsMail {
    std::mutex lock;
    std::condition_variable come;
    std::optional<DesktopSettings> settings;
    std::atomic<bool> isNew = false;

    void Put(const DesktopSettings& now) {
        {
            const std::lock_guard guard(lock);
            settings = now;
            isNew = true;
        }
        come.notify_all();
        WakeDisplay();
    }
};

SettingsMail& GetMail() {
    static SettingsMail& mail = *new SettingsMail;  // the thread ends with the process
    return mail;
}

DesktopSettings& Current() {
    static DesktopSettings& settings = *new DesktopSettings;
    return settings;
}

void (*schemeObserver)() = nullptr;

// A desktop that answers does so in a few milliseconds. It is worth waiting for: the first picture has the
// right colours then.
void BeginFollowing() {
    if (IDisplay::Get().IsHeadless()) return;
    SettingsMail& mail = GetMail();
    if (!TmsDisplay::WatchDesktopSettings([&mail](const DesktopSettings& now) { mail.Put(now); })) return;
    std::unique_lock guard(mail.lock);
    if (!mail.come.wait_for(guard, std::chrono::milliseconds(30), [&] { return mail.settings.has_value(); }))
        return;
    mail.isNew = false;
    Current() = *mail.settings;
    // Later on the windows have measured their texts.
    if (!Current().fontFamily.empty()) TmsDrawing::SetDefaultFontFamily(Current().fontFamily.c_str());
}

}  // namespace

const DesktopSettings& GetDesktopSettings() {
    static const bool follows = (BeginFollowing(), true);
    static_cast<void>(follows);
    return Current();
}

void ChangeDesktopSettings(const DesktopSettings& now) {
    const DesktopSettings former = std::exchange(Current(), now);
    const auto tell = [](UINT message, WPARAM wParam = 0) {
        for (HWND window : TopLevelWindows()) SendMessageW(window, message, wParam, 0);
    };
    if (former.isLocked != now.isLocked)
        tell(WM_WTSSESSION_CHANGE, now.isLocked ? WTS_SESSION_LOCK : WTS_SESSION_UNLOCK);
    if (former.fontFamily != now.fontFamily) tell(WM_FONTCHANGE);
    if (former.isDark != now.isDark) {
        if (schemeObserver) schemeObserver();
        tell(WM_SYSCOLORCHANGE);
        tell(WM_THEMECHANGED);
    }
    DesktopSettings sameSession = former;
    sameSession.isLocked = now.isLocked;
    if (sameSession != now) tell(WM_SETTINGCHANGE);
}

void SetSchemeObserver(void (*observer)()) { schemeObserver = observer; }

void PollDesktopSettings() {
    SettingsMail& mail = GetMail();
    if (!mail.isNew.exchange(false)) return;
    DesktopSettings now;
    {
        const std::lock_guard guard(mail.lock);
        now = *mail.settings;
    }
    if (now != Current()) ChangeDesktopSettings(now);
}

void ResetDesktopSettings() { Current() = {}; }

}  // namespace TmsWindows
