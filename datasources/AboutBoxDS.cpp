/*
 * Supplies the About box with its texts, splash picture and commands. ShowAboutBoxDialog first
 * copies the caller's values into the fields and then opens the dialog, which reads them through
 * the names registered in FillDataSourceMap. The commands for the notices, the license and the
 * system information each open a further dialog, whose data context lives only as long as the
 * call.
 */
#include "datasources/AboutBoxDS.h"

#include "core/IFrameWrkMgr.h"
#include "datasources/DialogDataContext.h"
#include "datasources/LegalNoticeLicenseHtmlDS.h"
#include "datasources/SysInfoDS.h"
#include "platform/host.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/system.h"
#include "platform/mfc/application.h"
#include "platform/resources.h"
#include "platform/utils/keyboard.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t aboutDialog[] = L"5d13ff7a-78a6-6dbe-437c-4325cea9c43e";
// Links two properties: GetSplashImage stores the bitmap under this GUID, and
// GetSplashImageXmlItem names it as the icon. Both must use the same value, or the item finds no
// picture.
constexpr wchar_t splash[] = L"17fdb08a-4a08-4396-4b14-917216d66d12";

// Starts the information tool of the system, by its full path: the search path must not decide what runs.
bool StartSystemTool() {
    wchar_t folder[260];
    const UINT length = GetSystemDirectoryW(folder, 260);
    // Zero means failure, and a value of 260 or more is the size needed when the buffer is too
    // small. For C:\Windows\system32 the result is 19.
    if (length == 0 || length >= 260) return false;
    const CWnd* const owner = AfxGetMainWnd();
    const HINSTANCE started =
        ShellExecuteW(owner ? owner->GetSafeHwnd() : nullptr, L"open",
                      SystemIO::Path::Combine(folder, L"msinfo32.exe"), nullptr, nullptr, SW_HIDE);
    // The result is no real handle: ShellExecute reports success by a value above 32 and errors by
    // smaller ones, such as 2 for a missing file.
    return reinterpret_cast<intptr_t>(started) > 32;
}

}  // namespace

WAboutBoxDS::WAboutBoxDS() { document.LoadFromString(L"<AboutBoxDS/>"); }

void WAboutBoxDS::FillDataSourceMap() {
    RegisterStringProperty<&WAboutBoxDS::GetDlgTitle>(L"DlgTitle");
    RegisterStringProperty<&WAboutBoxDS::GetName>(L"Name");
    RegisterStringProperty<&WAboutBoxDS::GetVersion>(L"Version");
    RegisterStringProperty<&WAboutBoxDS::GetCopyright>(L"Copyright");
    RegisterIntProperty<&WAboutBoxDS::IsCopyrightAvailable>(L"IsCopyrightAvailable");
    RegisterStringProperty<&WAboutBoxDS::GetBuildInfo>(L"BuildInfo");
    RegisterIntProperty<&WAboutBoxDS::IsBuildInfoAvailable>(L"IsBuildInfoAvailable");
    RegisterProperty<&WAboutBoxDS::GetSplashImage>(L"SplashImage");
    RegisterXmlNodeProperty<&WAboutBoxDS::GetSplashImageXmlItem>(L"SplashImageXmlItem");
    RegisterIntProperty<&WAboutBoxDS::IsSplashImageAvailable>(L"IsSplashImageAvailable");
    RegisterIntProperty<&WAboutBoxDS::AreLegalNoticesAvailable>(L"AreLegalNoticesAvailable");
    RegisterIntProperty<&WAboutBoxDS::IsLicenseAvailable>(L"IsLicenseAvailable");
    RegisterMethod<&WAboutBoxDS::OnSystemInfo>(L"OnSystemInfo");
    RegisterMethod<&WAboutBoxDS::OnLegalNotices>(L"OnLegalNotices");
    RegisterMethod<&WAboutBoxDS::OnLicense>(L"OnLicense");
    RegisterMethod<&WAboutBoxDS::OnClose>(L"OnClose");
    RegisterMethod<&WAboutBoxDS::OnHelp>(L"OnHelp");
}

bool WAboutBoxDS::ShowAboutBoxDialog(const WAboutInfo& info) {
    if (!WBoxID::IsInitialized()) productIdentity.Read();
    // Nothing is put between the two parts, so a space has to come from the resource text.
    dlgTitle = Framework::Resources::GetString(L"a9946caf-2eb3-4fe2-84a4-6ab5f93ef0bf") + info.title;
    name = info.title;
    version = info.version;
    splashImage = info.splashImage;
    buildInfo = info.buildInfo;
    copyright = info.copyright.IsEmpty() ? BOXIDGetCopyrightInfo() : info.copyright;
    // The fields must be complete by now, since a modal dialog has already closed when this call
    // returns.
    return !Framework::ShowDialogOf(*this, aboutDialog).IsEmpty();
}

Framework::ImageList WAboutBoxDS::GetSplashImage() {
    const auto bitmap =
        TmsUtils::comlike_ptr<Framework::IBitmap>::Attach(Framework::ImageListBase::CreateNewBitmap());
    bitmap->Load(splashImage, 0);
    Framework::ImageList images(new Framework::ImageListBase);
    images->SetItem(splash, bitmap.get());
    return images;
}

WXmlNode WAboutBoxDS::GetSplashImageXmlItem() {
    const WXmlNode item = document.CreateNode(L"itemData");
    item.Attribute(L"@icon").SetString(splash);
    return item;
}

void WAboutBoxDS::OnSystemInfo() {
    // With Ctrl held down the system's tool replaces the built-in dialog; if it fails to start,
    // the built-in dialog opens after all.
    if (IsDown(VK_CONTROL) && StartSystemTool()) return;
    IDataContext* const parent = GetDataContext();
    if (!parent) return;
    DialogDataContext<WSysInfoDS> context(parent, L"WSysInfoDS");
    WSysInfoDS* const systemInfo = context.GetSource();
    if (!systemInfo) return;
    systemInfo->BuildCategories();
    systemInfo->ShowDialog();
}

void WAboutBoxDS::OnLegalNotices() {
    if (WBoxID::IsInitialized()) ShowHTMLPageDlg(L"48238f87-87be-4199-8808-4dd30935f7c2", legalNotices);
}
void WAboutBoxDS::OnLicense() {
    if (WBoxID::IsInitialized()) ShowHTMLPageDlg(L"f86c4a62-4991-4c2e-9474-27ac7217c152", license);
}

Str WAboutBoxDS::FindPage(const wchar_t* fileName) {
    Str path;
    // Keeps the first folder that has the file. With folders A, B and C and the file only in B,
    // the path goes from A to B and then stays. If no folder has it, the path in the last one
    // remains; without folders the result is empty.
    for (const Str& folder : INIGetLangDirs())
        if (path.IsEmpty() || !SystemIO::File::Exists(path)) path = SystemIO::Path::Combine(folder, fileName);
    return path;
}

void WAboutBoxDS::ShowHTMLPageDlg(WCmnUI_Guid pageTitle, const wchar_t* fileName) {
    const Str page = SystemIO::URL::FromFilePath(FindPage(fileName));
    ITamsoCmn_App* const app = TmsComponent::GetAppInterface();
    ICmnUI_FrameWrkMgr* const manager = app ? app->GetFrameworkManager() : nullptr;
    // The page opens in the context of the application's framework manager; the box's own context
    // serves only when there is no such manager.
    IDataContext* const parent = manager ? manager->GetDataContext() : GetDataContext();
    if (!parent) return;
    DialogDataContext<LegalNoticeLicenseHtmlDS> context(parent, L"LegalNoticeLicenseHtmlDS");
    if (LegalNoticeLicenseHtmlDS* const source = context.GetSource()) source->ShowDialog(pageTitle, page);
}

void WAboutBoxDS::OnClose() { Framework::CloseDialogOf(*this, aboutDialog, IUserInterfaceMgr::CloseWithOK); }
void WAboutBoxDS::OnHelp() { UTLShowHelp(L"IDDH_ABOUTBOX"); }
