#pragma once

#include <functional>
#include <memory>

#include "platform/display.h"

struct SDL_Window;
union SDL_Event;

namespace TmsDisplay {

// Pens, fingers, and gestures on touch pads. SDL knows a pen as a mouse and leaves out the gestures: for
// these there is a connection of its own.
class Tablets {
public:
    // `pointer` follows the pens and the first finger.
    Tablets(CPoint& pointer, std::function<void(DisplayEvent)> put);
    ~Tablets();

    int GetFile() const;  // where events come in; -1: there is none
    void Read();
    bool TakePressElsewhere();  // beside all windows that are watched, since the last call
    bool IsOverOurs() const;    // the pointer
    void Watch(SDL_Window* window, uint64_t surface);
    void Forget(uint64_t surface);
    // Whether this event of the mouse was made from a pen or a finger, which has been told already.
    bool HasTold(const SDL_Event& mouse);

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace TmsDisplay
