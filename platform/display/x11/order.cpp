#include "platform/display/x11/order.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "platform/display.h"

namespace TmsDisplay {

void WindowOrder::Add(Id window, const DisplaySurfaceOptions& options) {
    windows[window] = {.kind = options.popup  ? Window::Popup
                               : options.tool ? Window::Panel
                                              : Window::Frame,
                       .owner = options.owner,
                       .below = options.owner,
                       .takesNoInput = options.takesNoInput};
}
void WindowOrder::Remove(Id window) {
    windows.erase(window);
    hasChanged = true;
}

WindowOrder::Window* WindowOrder::Find(Id window) {
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : &found->second;
}

void WindowOrder::SetOwner(Id window, Id owner) {
    Window* const w = Find(window);
    if (!w) return;
    w->owner = owner;
    if (Find(owner)) w->below = owner;
    hasChanged = true;
}
void WindowOrder::SetOrder(const std::vector<Id>& topToBottom) {
    order = topToBottom;
    hasChanged = true;
}
void WindowOrder::Show(Id window, bool show) {
    Window* const w = Find(window);
    if (!w) return;
    w->isVisible = w->isNew = show;
    hasChanged = true;
}
void WindowOrder::SetMinimized(Id window, bool isMinimized) {
    Window* const w = Find(window);
    if (!w) return;
    w->isMinimized = isMinimized;
    if (!isMinimized && Find(w->owner)) w->below = w->owner;
    hasChanged = true;
}
void WindowOrder::SetHiddenByDesktop(Id window, bool isHiddenByDesktop) {
    Window* const w = Find(window);
    if (w && std::exchange(w->isHiddenByDesktop, isHiddenByDesktop) != isHiddenByDesktop) hasChanged = true;
}

bool WindowOrder::HasPopup() const {
    return std::ranges::any_of(windows | std::views::values, [](const Window& window) {
        return window.isVisible && window.kind == Window::Popup && !window.takesNoInput;
    });
}

std::vector<WindowOrder::Step> WindowOrder::Arrange(const std::function<bool(Id)>& isOnScreen) {
    std::vector<Step> steps;
    if (!std::exchange(hasChanged, false)) return steps;
    StackPanels(isOnScreen, steps);
    KeepDialogsInFront(steps);
    return steps;
}

// Determines above which window the window manager must keep each panel. Usually, this is the owner of the
// panel. But the owner may also own other frames, such as torn-off documents. When the user clicks such a
// frame, the window manager raises it, even in front of panels that are only kept above the owner. So if such
// frames are visible behind the panel in `order`, the panel is kept above the topmost of them.
void WindowOrder::StackPanels(const std::function<bool(Id)>& isOnScreen, std::vector<Step>& steps) {
    Id last = 0;
    for (auto each = order.rbegin(); each != order.rend(); ++each) {
        Window* const panel = Find(*each);
        if (!panel || !panel->isVisible || panel->kind != Window::Panel) continue;
        Id below = panel->owner;
        bool isAnyFrameHidden = false;
        for (auto next = order.end(); next != each.base();) {
            const Window* const drawing = Find(*--next);
            if (!drawing || !drawing->isVisible || drawing->kind != Window::Frame ||
                drawing->owner != panel->owner)
                continue;
            isAnyFrameHidden = isAnyFrameHidden || drawing->isHiddenByDesktop;
            if (!drawing->isMinimized && !drawing->isHiddenByDesktop) below = *next;
        }
        const Window* const other = Find(below);
        if (!other || (isAnyFrameHidden && !isOnScreen(below))) continue;
        const bool isOther = std::exchange(panel->below, below) != below;
        // KeepAbove is not enough: icewm does not raise the panel when KeepAbove is requested, and xfwm4
        // shows a restored window in front of the panels that should be above it. So PutAbove is requested,
        // too.
        if (isOther || other->isNew) {
            steps.push_back({Step::PutAbove, *each, last ? last : below});
            last = *each;
        }
        if (isOther) steps.push_back({Step::KeepAbove, *each, below});
        // Shows the panel again if the window manager has hidden it together with a frame.
        if (isAnyFrameHidden && !isOnScreen(*each)) steps.push_back({Step::ShowAgain, *each});
    }
}

// Window managers show a new panel in front of everything, even of the dialog that has opened it. Such
// dialogs are put in front again.
void WindowOrder::KeepDialogsInFront(std::vector<Step>& steps) {
    Id panel = 0;
    for (const Id id : order | std::views::reverse) {
        Window* const window = Find(id);
        if (!window || !window->isVisible || window->kind == Window::Popup) continue;
        const bool isPanel = window->kind == Window::Panel;
        if (std::exchange(window->isNew, false) && isPanel)
            panel = id;
        else if (panel && !isPanel && window->owner)
            steps.push_back({Step::PutAbove, id, panel});
    }
}

}  // namespace TmsDisplay
