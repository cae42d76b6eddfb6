#pragma once
// Reference counts that avoid the slower atomic increments while the process has only one thread.

#include <sys/single_threaded.h>

#include <atomic>

namespace TmsKernel {

inline bool HasOneThread() { return __libc_single_threaded; }

inline void AddReference(std::atomic<unsigned>& count) {
    if (HasOneThread()) {
        count.store(count.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed);
    } else {
        count.fetch_add(1, std::memory_order_relaxed);
    }
}

// Returns whether it was the last reference.
inline bool DropReference(std::atomic<unsigned>& count) {
    if (!HasOneThread()) return count.fetch_sub(1, std::memory_order_acq_rel) == 1;
    const unsigned rest = count.load(std::memory_order_relaxed) - 1;
    count.store(rest, std::memory_order_relaxed);
    return rest == 0;
}

}  // namespace TmsKernel
