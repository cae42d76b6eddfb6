#pragma once

#include <functional>
#include <memory>

#include "platform/display.h"

struct SDL_Window;
union SDL_Event;

namespace TmsDisplay {

// Pens, fingers, and gestures on touch pads. SDL treats a pen as a mouse and ignores gestures, so both are
// read on a separate server connection.
class Tablets {
public:
    // `pointer` is moved by the pens and the first finger.
    Tablets(CPoint& pointer, std::function<void(DisplayEvent)> put);
    ~Tablets();

    int GetFile() const;  // file descriptor to poll; -1: there is no connection
    void Read();
    // Whether a button was pressed since the last call, and the last press was outside all watched windows.
    bool TakePressElsewhere();
    bool IsOverOurs() const;  // whether the pointer is over a watched window; true without a connection
    void Watch(SDL_Window* window, uint64_t surface);
    void Unwatch(uint64_t surface);
    // Whether this mouse event repeats a pen or finger event that was already reported. The server sends
    // both. Always false if no pen is connected.
    bool WasReported(const SDL_Event& mouse);

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace TmsDisplay
