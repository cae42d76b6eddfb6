/*
 * Follows the settings of the user's desktop and tells the windows about changes. A listening
 * thread leaves each report in a mailbox and wakes the display; PollDesktopSettings takes it out,
 * stores it as the current settings and sends the matching messages. The first call of
 * GetDesktopSettings starts this, with values remembered in the registry until a report arrives.
 * The mailbox has a lock, but the current settings have none, so the listening thread must not
 * touch them.
 */
#include "platform/windows/desktop-settings.h"

#include "platform/drawing/text.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/text.h"
#include "platform/windows/display-link.h"
#include "platform/windows/messages.h"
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
    std::condition_variable arrived;
    std::optional<DesktopSettings> settings;
    // Lets each poll see without taking the lock that nothing has come. Several reports between
    // two polls merge into the last one.
    std::atomic<bool> isNew = false;

    void Put(const DesktopSettings& now) {
        {
            const std::lock_guard guard(lock);
            settings = now;
            isNew = true;
        }
        // Two receivers may be waiting: BeginFollowing on the condition, and the input loop, which
        // WakeDisplay rouses so that it polls.
        arrived.notify_all();
        WakeDisplay();
    }
};

SettingsMail& GetMail() {
    static SettingsMail& mail = *new SettingsMail;  // the thread uses it until the process ends
    return mail;
}

DesktopSettings& Current() {
    static DesktopSettings& settings = *new DesktopSettings;
    return settings;
}

void (*schemeObserver)() = nullptr;

// Keeps the scheme and the font that the desktop reported last. The first windows need them, and a desktop
// that has just started takes seconds to answer.
constexpr wchar_t settingsKey[] = L"Software\\Tamso\\Desktop";

// Returns false if nothing has been remembered yet. If only a value is missing, the result is a
// light scheme or an empty font name.
bool Recall(DesktopSettings& settings) {
    HKEY key = nullptr;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, settingsKey, 0, KEY_READ, &key) != ERROR_SUCCESS) return false;
    DWORD isDark = 0, size = sizeof isDark;
    RegQueryValueExW(key, L"Dark", nullptr, nullptr, &isDark, &size);
    settings.isDark = isDark;
    wchar_t font[LF_FACESIZE * 2] = {};
    // Keeps one character out of reach of the query, so the zeroed buffer stays terminated even if
    // the stored text is not.
    size = sizeof font - sizeof *font;
    RegQueryValueExW(key, L"Font", nullptr, nullptr, font, &size);
    settings.fontFamily = TmsKernel::ToUtf8(font);
    RegCloseKey(key);
    return true;
}

void Remember(const DesktopSettings& settings) {
    HKEY key = nullptr;
    if (RegCreateKeyExW(HKEY_CURRENT_USER, settingsKey, 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, &key,
                        nullptr) != ERROR_SUCCESS)
        return;
    const DWORD isDark = settings.isDark;
    RegSetValueExW(key, L"Dark", 0, REG_DWORD, &isDark, sizeof isDark);
    const std::wstring font = TmsKernel::FromUtf8(settings.fontFamily);
    // The size is in bytes and includes the NUL: a name of 4 characters takes 5 * sizeof(wchar_t).
    RegSetValueExW(key, L"Font", 0, REG_SZ, font.c_str(),
                   static_cast<DWORD>((font.size() + 1) * sizeof(wchar_t)));
    RegCloseKey(key);
}

void BeginFollowing() {
    if (IDisplay::Get().IsHeadless()) return;
    DesktopSettings& settings = Current();
    const bool isKnown = Recall(settings);
    SettingsMail& mail = GetMail();
    const bool follows =
        TmsDisplay::WatchDesktopSettings([&mail](const DesktopSettings& now) { mail.Put(now); });
    // Waits for the first report only if nothing was remembered, and at most 30 ms, so a silent
    // desktop hardly delays the start. The lock is held through the whole block, which reads the
    // mail.
    if (std::unique_lock guard(mail.lock); follows && !isKnown &&
                                           mail.arrived.wait_for(guard, std::chrono::milliseconds(30),
                                                                 [&] { return mail.settings.has_value(); })) {
        // The report is applied right here, before windows depend on it, so the next poll need not
        // apply it again.
        mail.isNew = false;
        settings = *mail.settings;
        Remember(settings);
    }
    // A later change of the font takes effect only at the next start, because the windows will have measured
    // their texts with this font.
    if (!settings.fontFamily.empty()) TmsDrawing::SetDefaultFontFamily(settings.fontFamily.c_str());
}

}  // namespace

const DesktopSettings& GetDesktopSettings() {
    // The static makes this happen once. BeginFollowing uses Current() because calling this
    // function from there would enter the unfinished initialization again.
    static const bool follows = (BeginFollowing(), true);
    static_cast<void>(follows);
    return Current();
}

void ChangeDesktopSettings(const DesktopSettings& now) {
    // Stored before anything is sent, so that handlers which ask for the settings get the new
    // ones.
    const DesktopSettings former = std::exchange(Current(), now);
    const auto sendToAll = [](UINT message, WPARAM wParam = 0) {
        for (HWND window : TopLevelWindows()) SendMessageW(window, message, wParam, 0);
    };
    if (former.isLocked != now.isLocked)
        sendToAll(WM_WTSSESSION_CHANGE, now.isLocked ? WTS_SESSION_LOCK : WTS_SESSION_UNLOCK);
    if (former.fontFamily != now.fontFamily) sendToAll(WM_FONTCHANGE);
    if (former.isDark != now.isDark) {
        if (schemeObserver) schemeObserver();
        sendToAll(WM_SYSCOLORCHANGE);
        sendToAll(WM_THEMECHANGED);
    }
    // Compares everything except the lock state, so locking the session alone sends
    // WM_WTSSESSION_CHANGE but no WM_SETTINGCHANGE.
    DesktopSettings sameSession = former;
    sameSession.isLocked = now.isLocked;
    if (sameSession != now) sendToAll(WM_SETTINGCHANGE);
}

void SetSchemeObserver(void (*observer)()) { schemeObserver = observer; }

void PollDesktopSettings() {
    SettingsMail& mail = GetMail();
    // The flag is cleared before the mail is read. A report that arrives in between sets it again
    // and at worst causes one more poll that finds no difference.
    if (!mail.isNew.exchange(false)) return;
    DesktopSettings now;
    {
        const std::lock_guard guard(mail.lock);
        now = *mail.settings;
    }
    const DesktopSettings former = Current();
    if (now == former) return;
    // Only these two values are stored, so other changes do not write to the registry.
    if (now.isDark != former.isDark || now.fontFamily != former.fontFamily) Remember(now);
    ChangeDesktopSettings(now);
}

void ResetDesktopSettings() { Current() = {}; }

}  // namespace TmsWindows
