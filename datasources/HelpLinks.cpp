#include "datasources/HelpLinks.h"

#include "core/PrefObject.h"
#include "platform/bindery/provider.h"
#include "platform/resources.h"
#include "platform/utils/files.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"
#include "platform/windows/window.h"

using Str = TmsStringT<wchar_t>;

namespace {

DataSourceFactory<HelpLinksDS> helpLinksDSFactory(L"frame");

constexpr wchar_t version[] = L"2020";

// The addresses are set by the installation.
using Address = CReadOnlyPrefObject<Str, CLocalMachinePrefManager>;
const Address quickStartGuide(L"", L"QuickStartGuideURL", Str());
const Address videoTutorials(L"", L"VideoTutorialURL", Str());
const Address communitySite(L"", L"CommunityURL", Str());

Str GetLanguage() {
    Str language = IGLB_UILanguage::GetInst().GetLanguageText();
    if (language.IsEmpty()) language = L"EN";
    return language.MakeLower();
}

void Open(const Str& target, const Str& folder = {}) {
    if (!target.IsEmpty())
        TmsUtils::ShellUtils::ExecuteW(nullptr, L"open", target, nullptr,
                                       folder.IsEmpty() ? nullptr : folder.c_str(), SW_SHOWNORMAL);
}

Str FindContentManual() {
    // The registry key has the name of the product's folder, without its path.
    Str product = BOXIDGetUserProductDir();
    while (!product.IsEmpty() && TmsKernel::IsSeparator(product.GetAt(product.GetLength() - 1)))
        product = product.Left(product.GetLength() - 1);
    product = SystemIO::Path::GetFileName(product);
    Str path;
    WUTLRegistry(L"HKEY_LOCAL_MACHINE\\Software\\Tamso\\Media\\" + product + L"\\")
        .GetString(L"ContentManual", path);
    return path;
}

}  // namespace

void HelpLinks::OpenQuickStartGuide() {
    if (quickStartAddress.IsEmpty())
        quickStartAddress = Str::FormatTexts(quickStartGuide.Get(), {GetLanguage(), version});
    Open(quickStartAddress, INIGetHelpFileDir());
}

void HelpLinks::OpenVideoTutorials() {
    if (videoTutorialAddress.IsEmpty())
        videoTutorialAddress = Str::FormatTexts(videoTutorials.Get(), {version, GetLanguage()});
    Open(videoTutorialAddress);
}

void HelpLinks::OpenContentManual() { Open(FindContentManual(), INIGetHelpFileDir()); }
int HelpLinks::HasContentManual() { return !FindContentManual().IsEmpty(); }
void HelpLinks::OpenCommunitySite() { Open(communitySite.Get()); }
void HelpLinks::OpenTechnicalSupport() { UTLShowHelp(L"IDH_TECHSUPPORT"); }

int HelpLinks::IsCheckForUpdatesVisible() {
    if (TmsUtils::AppUtils::IsSandboxedApp()) return 0;
    return !(TmsUtl::IsMsgOptOutAtSetup() && TmsUtl::IsNetworkInstall());
}

void HelpLinksDS::FillDataSourceMap() {
    RegisterMethod<&HelpLinks::OpenQuickStartGuide>(L"InvokeGuideBook");
    RegisterMethod<&HelpLinks::OpenVideoTutorials>(L"InvokeVideoTutorials");
    RegisterMethod<&HelpLinks::OpenContentManual>(L"InvokeContentManual");
    RegisterIntProperty<&HelpLinks::HasContentManual>(L"IsContentManualAvail");
    RegisterMethod<&HelpLinks::OpenCommunitySite>(L"InvokeTamsoCom");
    RegisterMethod<&HelpLinks::OpenTechnicalSupport>(L"InvokeTechnicalSupport");
    RegisterIntProperty<&HelpLinks::IsCheckForUpdatesVisible>(L"IsVisibleCheckForUpdates");
}
