#pragma once

#include "platform/glazier/timer.h"

class WCmnUI_FrameWrkMgr;

// Has the user's changes written soon after he has made them, once mouse, pen and keys rest: else a crash
// would take all since the start.
class WQuietSaver {
public:
    explicit WQuietSaver(WCmnUI_FrameWrkMgr& manager);
    ~WQuietSaver();
    WQuietSaver(const WQuietSaver&) = delete;
    WQuietSaver& operator=(const WQuietSaver&) = delete;

    void OnLoaded() { loaded.Start(100); }  // the first picture does not wait for it

private:
    void OnIdle();
    void OnTick();
    void RememberFirstArrangement();

    WCmnUI_FrameWrkMgr& manager;
    Glazier::WTimer timer;
    Glazier::WTimer loaded;
    int64_t seenInput = 0;
};
