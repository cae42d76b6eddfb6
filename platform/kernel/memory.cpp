#include "platform/kernel/memory.h"

#include <asm/mman.h>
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
    const auto end = reinterpret_cast<uintptr_t>(sbrk(0));
    const size_t rest = -end % kLargePage;
    char* const start = static_cast<char*>(sbrk(static_cast<intptr_t>(rest))) + rest;
    void* volatile block = std::malloc(kLargePage);  // more than is left, so that the heap grows
    std::free(block);
    char* const grown = static_cast<char*>(sbrk(0));
    if (grown < start + step) return;  // another allocator
    madvise(start, static_cast<size_t>(grown - start), MADV_HUGEPAGE);
    madvise(start, 2 * kLargePage, MADV_COLLAPSE);  // the block's ends lie there, on small pages
}

}  // namespace TmsKernel
