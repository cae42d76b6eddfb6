#pragma once
// Closes a drop-down when the user clicks elsewhere or when its field moves. Only one drop-down is open at a
// time: opening another one closes the former.
#include "platform/mfc/values.h"

#include <functional>

namespace TmsControls {

class DropDownWatch {
public:
    DropDownWatch() = default;
    ~DropDownWatch() { Stop(); }
    DropDownWatch(const DropDownWatch&) = delete;
    DropDownWatch& operator=(const DropDownWatch&) = delete;

    // `newIsOwn` tells whether a window belongs to the drop-down. `newEnd` closes the drop-down and must lead
    // to Stop. Without `newField` the drop-down stays open when its field moves. `newLeave` is called instead
    // of `newEnd` after a click elsewhere, unless that cancels a dialog.
    void Start(std::function<bool(HWND)> newIsOwn, std::function<void()> newEnd, HWND newField = nullptr,
               std::function<void()> newLeave = nullptr);
    void Stop();
    static bool IsOneOpen();  // an open drop-down gets the wheel, wherever the pointer is

private:
    static LRESULT OnMouse(int code, WPARAM wParam, LPARAM lParam);
    static void OnArranged();
    CRect FieldRect() const;

    std::function<bool(HWND)> isOwn;
    std::function<void()> end, leave;
    HHOOK hook = nullptr;
    HWND field = nullptr;
    CRect place;  // of the field when the drop-down opened
};

}  // namespace TmsControls
