#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

struct DisplaySurfaceOptions;

namespace TmsDisplay {

// How our windows lie over each other. The program has one row for all; a window manager has rules of its
// own, and keeps a window above a single other one.
class WindowOrder {
public:
    using Id = uint64_t;
    // What the window manager has to be told.
    struct Step {
        enum Kind {
            PutAbove,   // `other`, now
            KeepAbove,  // `other`, from now on
            BringBack,  // onto the screen
        } kind;
        Id window = 0, other = 0;
        bool operator==(const Step&) const = default;
    };

    // All begin hidden, and lie above their owner.
    void Add(Id window, const DisplaySurfaceOptions& options);
    void Remove(Id window);
    void SetOwner(Id window, Id owner);
    void SetOrder(const std::vector<Id>& topToBottom);
    void Show(Id window, bool show);
    void SetMinimized(Id window, bool isMinimized);  // by the program
    void SetPutAway(Id window, bool isPutAway);      // by the window manager

    Id GetTop() const { return order.empty() ? 0 : order.front(); }
    bool HasPopup() const;  // on the screen, to be used
    // Whatever has changed since the last call. `isSeen` asks the window manager, which may not have told
    // yet.
    std::vector<Step> Arrange(const std::function<bool(Id)>& isSeen);

private:
    struct Window {
        enum Kind { Frame, Panel, Popup } kind = Frame;
        Id owner = 0;
        Id below = 0;  // the one above which the window manager keeps it
        bool onlyShows = false;
        bool isVisible = false, isMinimized = false, isPutAway = false;
        bool isNew = false;  // on the screen, since the last call
    };
    Window* Find(Id window);
    void StackPanels(const std::function<bool(Id)>& isSeen, std::vector<Step>& steps);
    void KeepDialogsInFront(std::vector<Step>& steps);

    std::map<Id, Window> windows;
    std::vector<Id> order;  // from the top
    bool hasChanged = false;
};

}  // namespace TmsDisplay
