#include "platform/kernel/memory.h"

#include <malloc.h>
#include <sched.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <memory>

namespace TmsKernel {

namespace {

constexpr int kSmallPage = 4096;
constexpr int step = 8 * static_cast<int>(kLargePage);

// Where the heap ended when somebody last looked, and where the part begins that is followed.
std::atomic<uintptr_t> heapEnd = 0, followedFrom = 0;

uintptr_t EndOfHeap() { return reinterpret_cast<uintptr_t>(sbrk(0)); }

// What the heap writes to at each step spoils a large page, so that a large heap takes large steps. The next
// one ends with a large page when a small block makes it, which takes less than a small page.
void SetHeapEnd(uintptr_t end, int next) {
    heapEnd = end;
    mallopt(M_TOP_PAD, next - static_cast<int>(end % kLargePage) - kSmallPage);
}

void StartFollowing() {
    const uintptr_t end = EndOfHeap();
    followedFrom = (end + kLargePage - 1) / kLargePage * kLargePage;
    SetHeapEnd(end, step);
}

// Small pages, all at once: each that came at its first use would interrupt the program.
void TakePages(void* from, const void* to) {
    const uintptr_t start = reinterpret_cast<uintptr_t>(from) / kSmallPage * kSmallPage;
    madvise(reinterpret_cast<void*>(start), reinterpret_cast<uintptr_t>(to) - start, MADV_POPULATE_WRITE);
}

// For the static objects, before the first of them.
[[gnu::constructor(101)]] void PrepareFirstObjects() {
    mallopt(M_MMAP_THRESHOLD, step);  // what is freed is used again instead of going back to the system
    mallopt(M_TRIM_THRESHOLD, 4 * step);
    constexpr size_t usual = size_t{256} << 10;
    auto* const block = static_cast<char*>(std::malloc(usual));
    if (block) TakePages(block, block + usual);
    std::free(block);
}

}  // namespace

// By setting no bit in a byte of each page. Asking the system for all at once would hold up the program,
// which asks it for other memory meanwhile.
[[gnu::no_sanitize_thread]] void BringMemory(void* start, size_t size) {
    auto* const bytes = static_cast<char*>(start);
    for (size_t i = 0; i < size; i += kSmallPage)
        std::atomic_ref(bytes[i]).fetch_or(0, std::memory_order_relaxed);
}

SideThread PrepareHeap() {
    mallopt(M_TOP_PAD, step);
    // What a start fills. On small pages: the large ones of a virtual machine are the first that its host
    // lends to others, and one takes milliseconds to come back.
    constexpr size_t size = 2 * kLargePage;
    const std::unique_ptr<void, decltype(&std::free)> block(std::malloc(size), &std::free);
    StartFollowing();
    const uintptr_t end = reinterpret_cast<uintptr_t>(block.get()) + size, grown = EndOfHeap(),
                    large = (end + kLargePage - 1) / kLargePage * kLargePage;
    if (!block || grown < end || grown > end + 2 * step) return SideThread({});  // not the system's heap
    if (large < grown) madvise(reinterpret_cast<void*>(large), grown - large, MADV_HUGEPAGE);
    return SideThread([start = block.get()] { BringMemory(start, size); });
}

void FollowHeap() {
    const uintptr_t end = EndOfHeap();
    if (end == heapEnd.load(std::memory_order_relaxed)) return;
    if (!followedFrom) {  // a program that was not prepared
        mallopt(M_TOP_PAD, step);
        return StartFollowing();
    }
    SetHeapEnd(end, 4 * step);
    if (end > followedFrom)
        madvise(reinterpret_cast<void*>(followedFrom.load()), end - followedFrom, MADV_HUGEPAGE);
}

}  // namespace TmsKernel
