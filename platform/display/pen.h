#pragma once

#include <cstdint>

// What a pen tells of itself.
struct PenState {
    int device = 0;               // each pen, and each end of it, has a number of its own
    double x = 0, y = 0;          // on the desktop in pixels, as finely as the device tells
    double pressure = 0;          // 0 to 1; a pen that feels none has 1 while it touches
    double tiltX = 0, tiltY = 0;  // degrees from upright, to the right and towards the person
    uint32_t buttons = 0;         // 1 the tip, 2 and 4 the buttons on its side
    bool isEraser = false;
    bool isInRange = true;  // false: lifted out of reach, or the device has gone
};

enum class PointerPhase { Begin, Continue, End };  // of a finger or a gesture
