#pragma once
// Ends a drop-down when something else is pressed. One is open at a time: a new one ends the former.
#include "platform/kernel/types.h"

#include <functional>

namespace TmsControls {

class DropDownWatch {
public:
    DropDownWatch() = default;
    ~DropDownWatch() { Stop(); }
    DropDownWatch(const DropDownWatch&) = delete;
    DropDownWatch& operator=(const DropDownWatch&) = delete;

    // `newEnd` closes the drop-down, which stops the watch.
    void Start(std::function<bool(HWND)> newIsOwn, std::function<void()> newEnd);
    void Stop();
    static bool IsOneOpen();  // which has the wheel too, wherever the pointer is

private:
    static LRESULT OnMouse(int code, WPARAM wParam, LPARAM lParam);

    std::function<bool(HWND)> isOwn;
    std::function<void()> end;
    HHOOK hook = nullptr;
};

}  // namespace TmsControls
