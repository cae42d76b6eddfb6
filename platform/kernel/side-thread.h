#pragma once

#include <pthread.h>

#include <functional>

namespace TmsKernel {

// Runs `work` on another thread, to prepare what the program will need soon. If no thread can be created,
// nothing is prepared: the program must be able to do the work when it needs the result.
class SideThread {
public:
    explicit SideThread(std::function<void()> work);
    ~SideThread();  // waits for the thread
    SideThread(const SideThread&) = delete;
    SideThread& operator=(const SideThread&) = delete;

private:
    const std::function<void()> work;
    pthread_t thread{};
    bool isRunning = false;
};

}  // namespace TmsKernel
