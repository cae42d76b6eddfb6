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

private:
    void OnIdle();
    void OnTick();

    WCmnUI_FrameWrkMgr& manager;
    Glazier::WTimer timer;
    int64_t seenInput = 0;
};
