/*
 * Delays saving until the input has paused. An idle event starts the timer if there was new input;
 * a tick then either waits for the rest of the pause or saves and stops. `savedInputTime` links
 * the two, so that a program left alone does not save again and again.
 */
#include "core/QuietSaver.h"

#include "core/AppEventBroadcaster.h"
#include "core/FrameWrkMgr.h"
#include "core/GenericPrefs.h"
#include "platform/utils/preferences.h"
#include "platform/windows/input.h"
#include "platform/windows/last-input.h"

using TmsUtils::MakeDelegate;

namespace {

// In milliseconds.
constexpr int64_t requiredPause = 2000;

void SavePreferences(const CPrefManager& preferences) {
    if (TmsPref::GenericPrefs* const store = preferences.GetStore()) store->SaveAll();
}

}  // namespace

WQuietSaver::WQuietSaver(WCmnUI_FrameWrkMgr& manager)
    : manager(manager),
      timer(MakeDelegate<&WQuietSaver::OnTick>(this)),
      loadTimer(MakeDelegate<&WQuietSaver::RememberFirstArrangement>(this)) {
    IAppEventBroadcaster::GetInstance().AddListener(L"AppIdle", MakeDelegate<&WQuietSaver::OnIdle>(this));
}
WQuietSaver::~WQuietSaver() {
    // Otherwise the broadcaster would keep a delegate to a destroyed object.
    IAppEventBroadcaster::GetInstance().RemoveListener(L"AppIdle", MakeDelegate<&WQuietSaver::OnIdle>(this));
}

void WQuietSaver::OnIdle() {
    if (!timer.IsRunning() && TmsWindows::GetLastInputTime() != savedInputTime) timer.Start(requiredPause);
}

void WQuietSaver::RememberFirstArrangement() {
    loadTimer.Stop();
    manager.RememberFirstArrangement();
}

void WQuietSaver::OnTick() {
    const int64_t remaining = requiredPause - TmsWindows::GetTimeSinceInput();
    // If the last input was 500 ms ago, wait another 1500 ms.
    if (remaining > 0) return timer.Start(static_cast<unsigned>(remaining));
    if (GetCapture()) return timer.Start(requiredPause);  // a mouse button is held, or a menu is open
    timer.Stop();
    // Taken before the saving, so that input during it leads to another save.
    savedInputTime = TmsWindows::GetLastInputTime();
    manager.SaveInBackground();
    SavePreferences(CAppPrefManager::GetInstance());
    SavePreferences(CBoxPrefManager::GetInstance());
    SavePreferences(CLocalMachinePrefManager::GetInstance());
}
