#include "platform/windows/immortal.h"
#include "platform/windows/system.h"

#include "platform/display.h"
#include "platform/kernel/process.h"

#include <array>
#include <atomic>
#include <mutex>

namespace TmsWindows {
namespace {

// A handle is the number of a slot and, in its upper half, the use count of the slot. The count rises when a
// window is created in the slot and when it is destroyed, so it is odd while there is a window. Slots never
// move, because other threads check handles while the owner creates and destroys windows.
struct Slot {
    std::atomic<uint32_t> uses = 0;
    Window* window = nullptr;  // read by the owner thread only
};
constexpr size_t blockSize = 256, blockCount = 16384;
using Block = std::array<Slot, blockSize>;

struct Table {
    std::array<std::atomic<Block*>, blockCount> blocks = {};
    uint32_t used = 0;  // number of slots that have ever held a window
    std::vector<uint32_t> free;
};
constinit Immortal<Table> handleTable;
Table& Handles() { return *handleTable; }

Slot* SlotOf(uint32_t index) {
    if (index >= blockSize * blockCount) return nullptr;
    Block* block = Handles().blocks[index / blockSize].load(std::memory_order_acquire);
    return block ? &(*block)[index % blockSize] : nullptr;
}
uint32_t IndexOf(HWND handle) { return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(handle)); }
uint32_t UseOf(HWND handle) { return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(handle) >> 32); }

// Each thread is identified by the address of its own variable, because the thread is checked at every
// message, and asking for its id would take longer.
thread_local char threadMark;
std::atomic<const char*> ownerMark = nullptr;
std::atomic<DWORD> ownerId = 0;
std::atomic<uint32_t> windowCount = 0;

Window* MakeRoot(const wchar_t* className) {
    Window* root = NewWindow();
    auto windowClass = std::make_shared<WindowClass>();
    windowClass->name = className;
    windowClass->procedure = DefWindowProcW;
    root->windowClass = std::move(windowClass);
    root->procedure = DefWindowProcW;
    root->style = WS_VISIBLE | WS_CLIPCHILDREN;
    --windowCount;
    return root;
}

}  // namespace

Window* Find(HWND handle) {
    Slot* slot = SlotOf(IndexOf(handle));
    if (!slot || UseOf(handle) == 0 || slot->uses.load(std::memory_order_relaxed) != UseOf(handle))
        return nullptr;
    return slot->window;
}

Window* NewWindow() {
    Table& table = Handles();
    uint32_t index;
    if (!table.free.empty()) {
        index = table.free.back();
        table.free.pop_back();
    } else {
        index = table.used;
        if (index >= blockSize * blockCount) return nullptr;
        auto& block = table.blocks[index / blockSize];
        if (!block.load(std::memory_order_relaxed)) block.store(new Block, std::memory_order_release);
        ++table.used;
    }
    Slot& slot = *SlotOf(index);
    slot.window = new Window;
    const uint32_t use = slot.uses.load(std::memory_order_relaxed) + 1;
    slot.uses.store(use, std::memory_order_release);
    slot.window->handle = reinterpret_cast<HWND>(uintptr_t{use} << 32 | index);
    ++windowCount;
    return slot.window;
}

void FreeWindow(Window* window) {
    const uint32_t index = IndexOf(window->handle);
    Slot& slot = *SlotOf(index);
    const uint32_t use = slot.uses.load(std::memory_order_relaxed) + 1;
    slot.uses.store(use, std::memory_order_release);
    slot.window = nullptr;
    delete window;
    --windowCount;
    // The slot can get another window, unless its use count has reached the limit. The count must not start
    // again from 0, because handles of destroyed windows would become valid again.
    if (use < 0x7FFFFFFE) Handles().free.push_back(index);
}

Window& Desktop() {
    static Window& desktop = *MakeRoot(L"#32769");
    return desktop;
}
Window& MessageRoot() {
    static Window& root = *MakeRoot(L"Message");
    return root;
}

bool OnWindowThread() { return ownerMark.load(std::memory_order_relaxed) == &threadMark; }

bool ClaimWindowThread() {
    if (OnWindowThread()) return true;
    if (ownerMark.load() && windowCount.load() > 0) return false;
    IDisplay::Get();  // must be created by the thread that will serve it
    ownerMark.store(&threadMark);
    ownerId.store(GetCurrentThreadId());
    return true;
}

DWORD WindowThread() { return ownerId.load(std::memory_order_relaxed); }

}  // namespace TmsWindows

BOOL IsWindow(HWND window) {
    using namespace TmsWindows;
    Slot* slot = SlotOf(IndexOf(window));
    return slot && UseOf(window) != 0 && slot->uses.load(std::memory_order_acquire) == UseOf(window);
}
