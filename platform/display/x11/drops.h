#pragma once

#include <set>

#include "platform/display.h"
#include "platform/display/x11/selections.h"

struct SDL_Window;

namespace TmsDisplay {

// Drags of other programs over our windows. SDL answers them itself, wherever the pointer is, and tells of
// their end alone: their messages are taken out before it sees them.
class Drops {
public:
    using Id = Selections::Id;

    Drops(Selections& selections, std::function<void(DisplayEvent)> put);

    void Watch(SDL_Window* window);
    bool IsWatched(Id window) const { return ours.contains(window); }
    void Read();  // after SDL has read what came in
    std::optional<std::string> GetData(const std::string& type);
    void Answer(int effect);
    void Finish(int effect);
    void OnEvent(const _XEvent& event);

private:
    void OnEnter(Id target, const long* message);
    void OnPosition(const long* message);
    struct Drag {
        Id source = 0, target = 0, time = 0;
    };
    void Tell(const Drag& drag, const char* type, int effect, std::vector<long> content);

    Selections& selections;
    std::function<void(DisplayEvent)> put;
    std::set<Id> ours;
    Drag over;                  // our windows; without a source there is none
    std::vector<Drag> dropped;  // whose targets are at work: one may ask the person, who drags again
    std::vector<std::string> types;
    CPoint point;
};

int EffectOfAction(const std::string& action);  // 0: none that we know
const char* ActionOfEffect(int effect);

}  // namespace TmsDisplay
