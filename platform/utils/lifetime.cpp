#include "platform/utils/lifetime.h"

namespace TmsUtils::Detail {

std::recursive_mutex& SingletonLock() {
    static auto& lock = *new std::recursive_mutex;
    return lock;
}

void AddSingleton(void (*release)()) {
    struct Made {
        std::vector<void (*)()> releases;
        ~Made() {
            while (!releases.empty()) {  // one that goes may make another
                const auto latest = releases.back();
                releases.pop_back();
                latest();
            }
        }
    };
    static Made made;
    made.releases.push_back(release);
}

}  // namespace TmsUtils::Detail
