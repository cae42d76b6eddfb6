#pragma once
// Memory on large pages. Every new small page interrupts the program, which costs most in virtual machines.

#include <cstddef>

namespace TmsKernel {

inline constexpr size_t kLargePage = size_t{2} << 20;

// Lets the heap grow in large steps. For the start of a program, which fills megabytes in a few milliseconds.
void PrepareHeap();

// Lays what the heap has grown by since the last call on large pages. For whoever builds something large of
// many small blocks, now and then on the way: nothing is reserved, and it costs nothing while nothing grew.
void FollowHeap();

}  // namespace TmsKernel
