#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

struct DisplaySurfaceOptions;

namespace TmsDisplay {

// The z-order of our windows. The program defines one order for all of them. Window managers have their own
// rules. A program can ask them to keep a window above another one, but not above several.
class WindowOrder {
public:
    using Id = uint64_t;
    // A request to the window manager.
    struct Step {
        enum Kind {
            PutAbove,   // above `other` now, but not kept there
            KeepAbove,  // above `other` from now on
            ShowAgain,  // after the window manager has hidden it
        } kind;
        Id window = 0, other = 0;
        bool operator==(const Step&) const = default;
    };

    // Adds a window that is not shown yet. If the window is a panel, the caller must also ask the window
    // manager to keep the panel above its owner. Arrange assumes that this has been done, and returns such a
    // request only when the panel must be kept above a different window.
    void Add(Id window, const DisplaySurfaceOptions& options);
    void Remove(Id window);
    void SetOwner(Id window, Id owner);
    void SetOrder(const std::vector<Id>& topToBottom);
    void Show(Id window, bool show);
    void SetMinimized(Id window, bool isMinimized);
    void SetHiddenByDesktop(Id window, bool isHiddenByDesktop);

    Id GetTop() const { return order.empty() ? 0 : order.front(); }
    bool HasPopup() const;  // whether a pop-up that takes input is visible
    // Returns what the window manager has to do after the changes since the last call. `isOnScreen` asks the
    // server, because a window may be hidden or shown before the window manager reports it.
    std::vector<Step> Arrange(const std::function<bool(Id)>& isOnScreen);

private:
    struct Window {
        enum Kind { Frame, Panel, Popup } kind = Frame;
        Id owner = 0;
        Id below = 0;  // the window that the window manager keeps below this one
        bool takesNoInput = false;
        bool isVisible = false, isMinimized = false, isHiddenByDesktop = false;
        bool isNew = false;  // shown since the last Arrange
    };
    Window* Find(Id window);
    void StackPanels(const std::function<bool(Id)>& isOnScreen, std::vector<Step>& steps);
    void KeepDialogsInFront(std::vector<Step>& steps);

    std::map<Id, Window> windows;
    std::vector<Id> order;  // topmost first
    bool hasChanged = false;
};

}  // namespace TmsDisplay
