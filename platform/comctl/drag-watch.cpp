/*
 * Keeps a keyboard hook on the thread while a drag runs, so Escape arrives in OnKey before the
 * focused window gets it. Start stores both callbacks and publishes the object in `watched`. OnKey
 * and EndDragOfValue each take one callback out, stop the watch and then call it.
 */
#include "platform/comctl/drag-watch.h"

#include "platform/kernel/process.h"
#include "platform/windows/keys.h"
#include "platform/windows/queue.h"

#include <utility>

namespace TmsControls {
namespace {

DragWatch* watched = nullptr;  // only one drag at a time, as there is only one mouse

}  // namespace

void DragWatch::Start(std::function<void()> newCancelDrag, std::function<void()> newEndDrag) {
    if (watched) watched->Stop();
    cancelDrag = std::move(newCancelDrag);
    endDrag = std::move(newEndDrag);
    watched = this;
    hook = SetWindowsHookExW(WH_KEYBOARD, &OnKey, nullptr, GetCurrentThreadId());
}

void DragWatch::Stop() {
    if (hook) UnhookWindowsHookEx(std::exchange(hook, nullptr));
    if (watched == this) watched = nullptr;
}

void DragWatch::EndDragOfValue() {
    if (!watched || !watched->endDrag) return;
    // Moved to a local, so the function stays alive if it destroys the watch or starts another
    // drag.
    const auto call = std::move(watched->endDrag);
    watched->Stop();
    call();
}

LRESULT DragWatch::OnKey(int code, WPARAM key, LPARAM flags) {
    constexpr LPARAM isReleased = 1 << 31;
    if (!watched || !watched->cancelDrag || key != VK_ESCAPE || flags & isReleased)
        return CallNextHookEx(nullptr, code, key, flags);
    const auto call = std::move(watched->cancelDrag);
    watched->Stop();
    call();
    return 1;
}

}  // namespace TmsControls
