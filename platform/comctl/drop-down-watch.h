#pragma once
// Ends a drop-down when something else is pressed, or when its field moves. One is open at a time: a new one
// ends the former.
#include "platform/mfc/values.h"

#include <functional>

namespace TmsControls {

class DropDownWatch {
public:
    DropDownWatch() = default;
    ~DropDownWatch() { Stop(); }
    DropDownWatch(const DropDownWatch&) = delete;
    DropDownWatch& operator=(const DropDownWatch&) = delete;

    // `newEnd` closes the drop-down, which stops the watch. One that follows its field by itself names none.
    // `newLeave` closes it at a press elsewhere, if that does more.
    void Start(std::function<bool(HWND)> newIsOwn, std::function<void()> newEnd, HWND newField = nullptr,
               std::function<void()> newLeave = nullptr);
    void Stop();
    static bool IsOneOpen();  // which has the wheel too, wherever the pointer is

private:
    static LRESULT OnMouse(int code, WPARAM wParam, LPARAM lParam);
    static void OnArranged();
    CRect FieldRect() const;

    std::function<bool(HWND)> isOwn;
    std::function<void()> end, leave;
    HHOOK hook = nullptr;
    HWND field = nullptr;
    CRect place;  // of the field, when the drop-down opened
};

}  // namespace TmsControls
