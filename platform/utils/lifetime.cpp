#include "platform/utils/lifetime.h"

namespace TmsUtils::Detail {

std::recursive_mutex& SingletonLock() {
    static auto& lock = *new std::recursive_mutex;
    return lock;
}

void AddSingleton(void (*release)()) {
    // The list is never deleted, because the destructors of static objects may still add singletons to it.
    static auto& releases = *new std::vector<void (*)()>;
    static const struct AtEnd {
        ~AtEnd() {
            while (!releases.empty()) {  // deleting a singleton may create another
                const auto latest = releases.back();
                releases.pop_back();
                latest();
            }
        }
    } atEnd;
    releases.push_back(release);
}

}  // namespace TmsUtils::Detail
