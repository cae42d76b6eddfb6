#include "core/HostDependencies.h"

namespace TmsFrmWk {

WelcomeScreenDependency& WelcomeScreenDependencyStore() {
    static auto& store = *new WelcomeScreenDependency;
    return store;
}
FrameworkObjectModelDependency& ObjectModelDependency() {
    static auto& store = *new FrameworkObjectModelDependency;
    return store;
}

void InjectDependency(WelcomeScreenDependency dependency) {
    WelcomeScreenDependencyStore() = std::move(dependency);
}
void InjectDependency(FrameworkObjectModelDependency dependency) {
    ObjectModelDependency() = std::move(dependency);
}

}  // namespace TmsFrmWk
