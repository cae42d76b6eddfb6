#include "platform/kernel/memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>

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

}  // namespace TmsKernel
