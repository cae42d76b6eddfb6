#pragma once
// Lets keys end a drag, whichever window has the focus. Escape cancels the drag, and has no other effect
// then. Keys that may select another object or document first end the drag of a value, because the value is
// meant for the former object.
#include "platform/kernel/types.h"

#include <functional>

namespace TmsControls {

class DragWatch {
public:
    DragWatch() = default;
    ~DragWatch() { Stop(); }
    DragWatch(const DragWatch&) = delete;
    DragWatch& operator=(const DragWatch&) = delete;

    // When the user presses Escape, the watch stops and then calls `newCancelDrag`, which undoes the drag.
    // Null: Escape is not watched. `newEndDrag` writes the value, as when the mouse button is released. Null:
    // the drag changes no value of an object, and goes on whatever is selected.
    void Start(std::function<void()> newCancelDrag, std::function<void()> newEndDrag = nullptr);
    void Stop();
    // Call it before a key selects another object or document.
    static void EndDragOfValue();

private:
    static LRESULT OnKey(int code, WPARAM key, LPARAM flags);

    std::function<void()> cancelDrag, endDrag;
    HHOOK hook = nullptr;
};

}  // namespace TmsControls
