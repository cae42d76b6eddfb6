#pragma once
// Lets Escape cancel a drag, whichever window has the focus. Escape has no other effect then.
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
    void Start(std::function<void()> newCancelDrag);
    void Stop();

private:
    static LRESULT OnKey(int code, WPARAM key, LPARAM flags);

    std::function<void()> cancelDrag;
    HHOOK hook = nullptr;
};

}  // namespace TmsControls
