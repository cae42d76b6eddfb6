#pragma once
// Memory at its first use. Every new page interrupts the program, which costs most in virtual machines: there
// are as few as possible, or they come before they are needed.

#include <cstddef>

#include "platform/kernel/side-thread.h"

namespace TmsKernel {

inline constexpr size_t kLargePage = size_t{2} << 20;

// Has memory come on a side thread. A virtual machine's host may have lent it to others: each page then takes
// 10 µs.
void BringMemory(void* start, size_t size);

// Lets the heap grow in large steps. For the start of a program, which fills megabytes in a few milliseconds.
// Its memory comes meanwhile.
[[nodiscard]] SideThread PrepareHeap();

// Lays what the heap has grown by since the last call on large pages. For whoever builds something large of
// many small blocks, now and then on the way: nothing is reserved, and it costs nothing while nothing grew.
void FollowHeap();

}  // namespace TmsKernel
