#pragma once

#include <set>

#include "platform/display.h"
#include "platform/display/x11/selections.h"

struct SDL_Window;

namespace TmsDisplay {

// Drags of other programs over our windows. Their messages are intercepted, because SDL would accept files
// and texts wherever the pointer is, and report only the drop.
class Drops {
public:
    using Id = Selections::Id;

    Drops(Selections& selections, std::function<void(DisplayEvent)> put);

    void Watch(SDL_Window* window);
    bool IsWatched(Id window) const { return ours.contains(window); }
    void Read();  // call it after SDL has read its events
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
    void SendAnswer(const Drag& drag, const char* type, int effect, std::vector<long> content);

    Selections& selections;
    std::function<void(DisplayEvent)> put;
    std::set<Id> ours;
    Drag current;  // the drag that is over our windows; source 0: none
    // Drops that are still being handled. There may be several: a handler may show a dialog, and the user
    // drags again meanwhile.
    std::vector<Drag> dropped;
    std::vector<std::string> types;
    CPoint point;
};

// The effects of a drop.
constexpr int kCopy = 1, kMove = 2, kLink = 4;

int EffectOfAction(const std::string& action);  // 0: unknown action
const char* ActionOfEffect(int effect);
// Returns the effect that the user has chosen by keys: Ctrl copies, Shift moves, both create a link. Returns
// all allowed effects if the user has chosen none of them.
int ChooseEffect(int allowed, bool isCtrlDown, bool isShiftDown);

}  // namespace TmsDisplay
