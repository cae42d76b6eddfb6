#pragma once

#include <functional>
#include <memory>

#include "platform/display.h"

struct SDL_Window;
union SDL_Event;

namespace TmsDisplay {

// Pens, and gestures on touch pads: SDL leaves them out, and knows a pen as a mouse. So this has a connection
// of its own, which hears of the pens alone.
class Tablets {
public:
    explicit Tablets(std::function<void(DisplayEvent)> put);
    ~Tablets();

    int GetFile() const;  // where events come in; -1: there is none
    void Read();
    void Watch(SDL_Window* window, uint64_t surface);
    void Forget(uint64_t surface);
    // Whether this event of the mouse was made from a pen or a finger, which has been told already.
    bool HasTold(const SDL_Event& mouse);

private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace TmsDisplay
