#include "core/HostDependencies.h"

#include "platform/utils/exceptions.h"

namespace TmsFrmWk {
namespace {

// Wraps a function of the host. If the function throws, the wrapper logs the exception with `name`, and
// returns `failure`, or R() if no `failure` is given.
template <class R, class... Args, class... Failure>
void Guard(const wchar_t* name, std::function<R(Args...)>& call, Failure... failure) {
    if (!call) return;
    call = [name, call = std::move(call), failure...](Args... arguments) -> R {
        if constexpr (std::is_void_v<R>) {
            TmsPlatform::CallProgram(name, [&] { call(std::forward<Args>(arguments)...); });
        } else {
            R answer(failure...);
            TmsPlatform::CallProgram(name, [&] { answer = call(std::forward<Args>(arguments)...); });
            return answer;
        }
    };
}

}  // namespace

WelcomeScreenDependency& WelcomeScreenDependencyStore() {
    static auto& store = *new WelcomeScreenDependency;
    return store;
}
FrameworkObjectModelDependency& ObjectModelDependency() {
    static auto& store = *new FrameworkObjectModelDependency;
    return store;
}

void InjectDependency(WelcomeScreenDependency dependency) {
    Guard(L"isWelcomeView", dependency.isWelcomeView);
    Guard(L"mayShowWelcomeTab", dependency.mayShowWelcomeTab);
    Guard(L"onWelcomeViewClosed", dependency.onWelcomeViewClosed);
    Guard(L"onRecentFilesChanged", dependency.onRecentFilesChanged);
    WelcomeScreenDependencyStore() = std::move(dependency);
}
void InjectDependency(FrameworkObjectModelDependency dependency) {
    Guard(L"argumentsToText", dependency.argumentsToText, E_FAIL);
    Guard(L"onBrowserDestroyed", dependency.onBrowserDestroyed);
    Guard(L"makeExternalObject", dependency.makeExternalObject);
    ObjectModelDependency() = std::move(dependency);
}

}  // namespace TmsFrmWk
