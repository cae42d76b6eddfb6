#pragma once

#include <pthread.h>

#include <functional>

namespace TmsKernel {

// Does at the same time what the program will need soon. It may come to nothing: who needs it does it then.
class SideThread {
public:
    explicit SideThread(std::function<void()> work);
    ~SideThread();  // waits for it
    SideThread(const SideThread&) = delete;
    SideThread& operator=(const SideThread&) = delete;

private:
    const std::function<void()> work;
    pthread_t thread{};
    bool isRunning = false;
};

}  // namespace TmsKernel
