#include "platform/kernel/memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>

namespace TmsKernel {

namespace {

constexpr int step = 8 * static_cast<int>(kLargePage);

// Where the heap ended when somebody last looked, and where the part begins that is followed.
std::atomic<uintptr_t> heapEnd = 0, followedFrom = 0;

uintptr_t EndOfHeap() { return reinterpret_cast<uintptr_t>(sbrk(0)); }

// What the heap writes to at each step spoils a large page, so that a large heap takes large steps. The next
// one ends with a large page when a small block makes it, which takes less than a small page.
void SetHeapEnd(uintptr_t end, int next) {
    constexpr int smallPage = 4096;
    heapEnd = end;
    mallopt(M_TOP_PAD, next - static_cast<int>(end % kLargePage) - smallPage);
}

void StartFollowing() {
    const uintptr_t end = EndOfHeap();
    followedFrom = (end + kLargePage - 1) / kLargePage * kLargePage;
    SetHeapEnd(end, step);
}

// Small pages, all at once: each that came at its first use would interrupt the program.
void TakePages(void* from, const void* to) {
    constexpr uintptr_t smallPage = 4096;
    const uintptr_t start = reinterpret_cast<uintptr_t>(from) / smallPage * smallPage;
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

void PrepareHeap() {
    mallopt(M_TOP_PAD, step);
    // What the heap has written to stays on small pages, so the new part begins with some of them before the
    // first large one.
    constexpr size_t before = size_t{512} << 10;
    const uintptr_t end = EndOfHeap();
    sbrk(static_cast<intptr_t>((-end - before) % kLargePage));
    auto* const block = static_cast<char*>(std::malloc(before - 64));
    if (!block) return;
    char* const start = block - reinterpret_cast<uintptr_t>(block) % kLargePage + kLargePage;
    char* const grown = static_cast<char*>(sbrk(0));
    if (grown > start && grown < start + 2 * step) {
        madvise(start, static_cast<size_t>(grown - start), MADV_HUGEPAGE);
        TakePages(block, start);
    }
    std::free(block);
    StartFollowing();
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
