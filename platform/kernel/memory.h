#pragma once
// Memory at its first use. Every new page interrupts the program, which costs most in virtual machines: there
// are as few as possible, or they come before they are needed.

#include <pthread.h>

#include <cstddef>

namespace TmsKernel {

inline constexpr size_t kLargePage = size_t{2} << 20;

// Has memory come while the program does other things. A virtual machine's host may have lent it to others:
// each page then takes 10 µs.
class ComingMemory {
public:
    ComingMemory(void* start, size_t size);
    ~ComingMemory();  // waits for it: the memory may go now
    ComingMemory(const ComingMemory&) = delete;
    ComingMemory& operator=(const ComingMemory&) = delete;

private:
    void Bring() const;

    char* const start;
    const size_t size;
    pthread_t thread{};
    bool isComing = false;
};

// Lets the heap grow in large steps. For the start of a program, which fills megabytes in a few milliseconds.
[[nodiscard]] ComingMemory PrepareHeap();

// Lays what the heap has grown by since the last call on large pages. For whoever builds something large of
// many small blocks, now and then on the way: nothing is reserved, and it costs nothing while nothing grew.
void FollowHeap();

}  // namespace TmsKernel
