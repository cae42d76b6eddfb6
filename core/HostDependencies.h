#pragma once
// Functions that the host may provide to the framework. Each may be empty: test it before a call.

#include <functional>

#include "items/Guid.h"
#include "platform/ole/values.h"
#include "platform/utils/string.h"

class IDataContext;
namespace Framework::Internal {
class IBrowser;
}

namespace TmsFrmWk {

struct WelcomeScreenDependency {
    std::function<void()> unused;
    std::function<bool(const WCmnUI_Guid& view)> isWelcomeView;
    std::function<bool(IDataContext*)> mayShowWelcomeTab;
    std::function<void(IDataContext*)> onWelcomeViewClosed;
    std::function<void(IDataContext*, bool)> onRecentFilesChanged;
};

struct FrameworkObjectModelDependency {
    std::function<HRESULT(SAFEARRAY* arguments, TmsStringT<wchar_t>& text)> argumentsToText;
    std::function<void(IDispatch* external)> onBrowserDestroyed;
    std::function<void(Framework::Internal::IBrowser* browser, IDispatch*& external)> makeExternalObject;
};

void InjectDependency(WelcomeScreenDependency dependency);
void InjectDependency(FrameworkObjectModelDependency dependency);
WelcomeScreenDependency& WelcomeScreenDependencyStore();
FrameworkObjectModelDependency& ObjectModelDependency();

}  // namespace TmsFrmWk
