#include "platform/kernel/side-thread.h"

#include <sched.h>

namespace TmsKernel {

SideThread::SideThread(std::function<void()> newWork) : work(std::move(newWork)) {
    if (!work) return;
    // Keeps the new thread off the processor that runs this thread, if there are other processors. The system
    // might make the new thread wait for that processor, even while another one is idle.
    cpu_set_t others;
    sched_getaffinity(0, sizeof others, &others);
    CPU_CLR(sched_getcpu(), &others);
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (CPU_COUNT(&others)) pthread_attr_setaffinity_np(&attributes, sizeof others, &others);
    const auto run = [](void* self) -> void* {
        static_cast<const SideThread*>(self)->work();
        return nullptr;
    };
    isRunning = pthread_create(&thread, &attributes, run, this) == 0;
    pthread_attr_destroy(&attributes);
}

SideThread::~SideThread() {
    if (isRunning) pthread_join(thread, nullptr);
}

}  // namespace TmsKernel
