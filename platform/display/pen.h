#pragma once

#include <cstdint>

// The state of a pen, as far as the device reports it.
struct PenState {
    int device = 0;               // number of the pen; its eraser has another one
    double x = 0, y = 0;          // on the desktop in pixels, with fractions
    double pressure = 0;          // 0 to 1; a pen without a sensor has 1 while it touches
    double tiltX = 0, tiltY = 0;  // degrees from upright, to the right and towards the user
    uint32_t buttons = 0;         // 1 the tip, 2 and 4 the buttons on its side
    bool isEraser = false;
    bool isInRange = true;  // false: lifted out of reach, or disconnected
};

enum class PointerPhase { Begin, Continue, End };  // of a finger or a gesture
