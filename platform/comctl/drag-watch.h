#pragma once
// While something is dragged, Escape takes that back, wherever the keyboard is. It does nothing else then.
#include "platform/kernel/types.h"

#include <functional>

namespace TmsControls {

class DragWatch {
public:
    DragWatch() = default;
    ~DragWatch() { Stop(); }
    DragWatch(const DragWatch&) = delete;
    DragWatch& operator=(const DragWatch&) = delete;

    void Start(std::function<void()> newTakeBack);  // which comes after the watch has ended
    void Stop();

private:
    static LRESULT OnKey(int code, WPARAM key, LPARAM flags);

    std::function<void()> takeBack;
    HHOOK hook = nullptr;
};

}  // namespace TmsControls
