#pragma once

#include "platform/mfc.h"

// Paints an update rectangle off screen and copies it to the window in one step.
struct MemoryDC {
    bool doubleBuffer = true;
    CDC* target = nullptr;
    CDC* current = nullptr;  // the one to draw into
    CRect rect;
    CBitmap* formerBitmap = nullptr;
    CBitmap bitmap;
    CDC memory;

    void Begin();
    void End();
};
