#include "uiconfig/AppUIConfig.h"

#include "core/IFrameWrkMgr.h"
#include "platform/host.h"
#include "platform/kernel.h"
#include "platform/resources.h"
#include "platform/xml/load-error.h"

using Str = TmsStringT<wchar_t>;

bool WAppUIConfig::Load() {
    wchar_t prefix[260] = {};
    const DWORD length = GetEnvironmentVariableW(L"TMSFRMWK_UICONFIG_PREFIX", prefix, std::size(prefix));
    const Str inserted = length < std::size(prefix) ? Str(prefix, length) : Str();
    const Str folder = SystemIO::Path::Combine(INIGetAppDir(), L"UIConfig");
    appliedFragments.clear();
    const Str path = SystemIO::Path::Append(folder, frameworkManager->GetConfigFilePrefix() + inserted + L"UI.xml");
    Str reason;
    if (!doc.Load(path)) {
        reason = TmsXml::DescribeLoadError(path);
    } else if (!ValidateApplicationInfo()) {
        reason = Str::Format(L"needs <applicationInfo name=\"%s\" framework=\"%s\" version=\"%s\"/>", frameworkManager->GetAppName(),
                             frameworkManager->GetFrameWrkName(), frameworkManager->GetFrameWrkVersion());
    } else {
        return true;
    }
    TmsComponent::MessageMgr::ShowError(Framework::Resources::GetString(L"479e50d2-e470-40e3-a344-cbf6ea6b4b15") + L"\n" +
                                        TmsPlatform::FromUtf8(TmsKernel::NativePath(path.AsView())) + L": " + reason);
    return false;
}

bool WAppUIConfig::ValidateApplicationInfo() {
    const WXmlNode info = doc.GetRootNode().GetNode(L"//applicationInfo");
    return info.IsValid() && info.Attribute(L"@name").GetString() == frameworkManager->GetAppName() &&
           info.Attribute(L"@framework").GetString() == frameworkManager->GetFrameWrkName() &&
           info.Attribute(L"@version").GetString() == frameworkManager->GetFrameWrkVersion();
}
