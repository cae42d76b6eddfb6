#include "platform/kernel/memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

namespace TmsKernel {

void PrepareHeap() {
    constexpr int step = 8 * static_cast<int>(kLargePage);
    mallopt(M_MMAP_THRESHOLD, step);  // what is freed is used again instead of going back to the system
    mallopt(M_TRIM_THRESHOLD, 4 * step);
    mallopt(M_TOP_PAD, step);
    // What the heap has written to stays on small pages, so the new part begins with a block of its own
    // before the first large one.
    constexpr size_t gap = size_t{512} << 10;
    const auto end = reinterpret_cast<uintptr_t>(sbrk(0));
    sbrk(static_cast<intptr_t>((-end - gap) % kLargePage));
    static void* const unused = std::malloc(gap - 64);
    char* const start =
        static_cast<char*>(unused) - reinterpret_cast<uintptr_t>(unused) % kLargePage + kLargePage;
    char* const grown = static_cast<char*>(sbrk(0));
    if (grown > start && grown < start + 2 * step)
        madvise(start, static_cast<size_t>(grown - start), MADV_HUGEPAGE);
}

void ReserveHeap(size_t bytes) {
    constexpr size_t block = size_t{8} << 20;  // larger ones would not lie in the heap
    if (bytes < 2 * kLargePage || mallinfo2().keepcost >= bytes) return;
    mallopt(M_MMAP_THRESHOLD, 8 * static_cast<int>(kLargePage));
    mallopt(M_TRIM_THRESHOLD, static_cast<int>(std::min<size_t>(2 * bytes + 4 * 8 * kLargePage, INT32_MAX)));
    mallopt(M_TOP_PAD, static_cast<int>(std::min<size_t>(bytes, INT32_MAX)));
    const char* const end = static_cast<char*>(sbrk(0));
    std::vector<void*> taken;  // until the heap grows
    for (size_t room = 0; room <= bytes && sbrk(0) == end; room += block) taken.push_back(std::malloc(block));
    const auto grown = reinterpret_cast<uintptr_t>(sbrk(0));
    const uintptr_t start = (reinterpret_cast<uintptr_t>(end) + kLargePage - 1) / kLargePage * kLargePage;
    if (grown > start) madvise(reinterpret_cast<void*>(start), grown - start, MADV_HUGEPAGE);
    for (void* each : taken) std::free(each);
    mallopt(M_TOP_PAD, 8 * static_cast<int>(kLargePage));
}

}  // namespace TmsKernel
