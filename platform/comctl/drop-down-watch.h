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

    // `newIsOwn` returns whether a window belongs to the drop-down.
    // `newClose` is called when another drop-down opens, when `newField` moves, and when the user clicks a
    // button that cancels a dialog.
    // `newCloseByClick` is called when the user clicks anywhere else outside the drop-down; null: `newClose`
    // is called.
    // `newClose` and `newCloseByClick` must close the drop-down and call Stop.
    void Start(std::function<bool(HWND)> newIsOwn, std::function<void()> newClose, HWND newField = nullptr,
               std::function<void()> newCloseByClick = nullptr);
    void Stop();
    static bool IsAnyOpen();

private:
    static LRESULT OnMouse(int code, WPARAM wParam, LPARAM lParam);
    static void OnWindowsMoved();
    CRect FieldRect() const;

    std::function<bool(HWND)> isOwn;
    std::function<void()> close, closeByClick;
    HHOOK hook = nullptr;
    HWND field = nullptr;
    CRect formerFieldRect;  // place of the field when the drop-down opened
};

}  // namespace TmsControls
