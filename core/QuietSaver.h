#pragma once

#include "platform/glazier/timer.h"

class WCmnUI_FrameWrkMgr;

// Saves the workspace and the preferences as soon as there has been no input for two seconds. Otherwise a
// crash would lose the user's changes to them.
class WQuietSaver {
public:
    explicit WQuietSaver(WCmnUI_FrameWrkMgr& manager);
    ~WQuietSaver();
    WQuietSaver(const WQuietSaver&) = delete;
    WQuietSaver& operator=(const WQuietSaver&) = delete;

    // Calls RememberFirstArrangement a moment later, so that it does not delay the first painting.
    void OnLoaded() { loadTimer.Start(100); }

private:
    void OnIdle();
    void OnTick();
    void RememberFirstArrangement();

    WCmnUI_FrameWrkMgr& manager;
    Glazier::WTimer timer;
    Glazier::WTimer loadTimer;
    int64_t savedInputTime = 0;  // time of the last input before the last save
};
