#include "platform/utils/services.h"

#include <atomic>
#include <cstdlib>

#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/registry.h"
#include "platform/utils/files.h"
#include "platform/utils/languages.h"
#include "platform/utils/text.h"

using Str = TmsStringT<wchar_t>;

namespace {

Str AddFolder(const Str& root, const wchar_t* folder) { return root + folder + L'\\'; }
Str ProfileRoot() { return Str(TmsKernel::GetProfileRoot()); }

constexpr wchar_t kProduct[] = L"Tamso";

class UILanguage : public IGLB_UILanguage {
public:
    void RegisterModule(HINSTANCE) override {}
    HINSTANCE LoadLocalizedModule(const wchar_t* fileName, void*) override { return LoadLibraryW(fileName); }
    void ReleaseModule(HINSTANCE module) override {
        if (module) FreeLibrary(module);
    }
    Str GetLanguageText() override { return Get().key; }
    Str GetLanguageName() override { return Get().name; }
    unsigned GetLangID() override { return Get().id; }

private:
    // The one that the installation was made with; it stays while the program runs.
    static const TmsUtl::Language& Get() {
        static const TmsUtl::Language& language = [&]() -> const TmsUtl::Language& {
            Str key;
            TmsUtl::WUTLRegistry(L"HKEY_LOCAL_MACHINE\\" + WBoxID::GetProductRegistryKey())
                .GetString(L"Language", key);
            return TmsUtl::FindLanguage(key.c_str());
        }();
        return language;
    }
};

int productUsers = 0;
bool productRead = false;
std::atomic<bool> internetAllowed = false;

}  // namespace

IGLB_UILanguage& IGLB_UILanguage::GetInst() {
    static UILanguage language;
    return language;
}
unsigned TmsCharacter::GetLanguageID() { return IGLB_UILanguage::GetInst().GetLangID(); }

Str INIGetAppDir() {
    const char* const moved = std::getenv("TMS_APP_DIR");
    return moved && *moved ? SystemIO::Path::AddBackslash(TmsPlatform::FromUtf8(moved))
                           : Str(TmsKernel::GetProgramFolder());
}
Str INIGetSkinDir() { return AddFolder(INIGetAppDir(), L"Skin"); }
Str INIGetLangRelAppDir() {
    return AddFolder(AddFolder(INIGetAppDir(), L"Languages"),
                     IGLB_UILanguage::GetInst().GetLanguageText().c_str());
}
Str INIGetLangRelDir() { return INIGetLangRelAppDir(); }
Str INIGetHelpFileDir() { return AddFolder(INIGetAppDir(), L"Help"); }
// Stays with the programs, also where the application's other files were moved.
Str INIGetProgramsDir() { return Str(TmsKernel::GetProgramFolder()); }
Str INIGetConnectDir() { return AddFolder(INIGetAppDir(), L"Connect"); }
Str INIGetAddonsDir() { return AddFolder(INIGetAppDir(), L"Addons"); }
Str GetUserProfileWorkspaceDir() { return AddFolder(ProfileRoot(), L"Workspaces"); }
Str GetUserProfileConfigDir() { return AddFolder(ProfileRoot(), L"Config"); }
Str BOXIDGetUserProductDir() { return ProfileRoot(); }

Str INIGetApplicationPath(const Str& text) {
    if (text.IsEmpty()) return text;
    const int colon = text.Find(L':');
    const bool hasScheme =
        colon > 1 && text.AsView().substr(0, static_cast<size_t>(colon)).find_first_of(L"\\/") == Str::npos;
    if (hasScheme) return text;
    // Steps upwards would leave the folder.
    std::vector<Str> steps;
    for (const Str& step : TmsUtils::String::Split(Str(text).Replace(L"/", L"\\"), L"\\", false, true)) {
        if (step == L"..") {
            if (!steps.empty()) steps.pop_back();
        } else if (step != L".") {
            steps.push_back(step);
        }
    }
    Str path = INIGetAppDir();
    for (size_t i = 0; i < steps.size(); ++i) path += (i ? L"\\" : L"") + steps[i];
    return SystemIO::URL::FromFilePath(path);
}

WBoxID::WBoxID() { ++productUsers; }
WBoxID::~WBoxID() {
    if (--productUsers == 0) productRead = false;
}
void WBoxID::Read() { productRead = true; }
bool WBoxID::IsInitialized() { return productRead; }
Str WBoxID::GetProductRegistryKey() { return Str(L"Software\\Tamso\\") + kProduct; }

int BOXIDGetBoxName(wchar_t* buffer, int size) {
    if (!buffer || size <= 0) return 0;
    std::wcsncpy(buffer, kProduct, static_cast<size_t>(size));
    buffer[size - 1] = 0;
    return 1;
}
Str BOXIDGetCopyrightInfo() { return L"© Tamso"; }

namespace ApplicationInfo {
AppStartupInfo& AppStartup() {
    static auto& info = *new AppStartupInfo;
    return info;
}
AppSettings& Settings() {
    static auto& settings = *new AppSettings;
    return settings;
}
}  // namespace ApplicationInfo

namespace TmsUtl {

bool IsUserAllowedToUseInternet() { return internetAllowed; }
void SetUserAllowedToUseInternet(bool allowed) { internetAllowed = allowed; }
bool IsConnectedToInternet() {
    // A route of any kind beyond this machine; asks nobody outside.
    const auto routes = TmsKernel::ReadFile(L"/proc/net/route");
    return routes && routes->find("\t00000000\t") != std::string::npos;
}
bool IsDotNetInstalled() {
    const HMODULE interop = LoadLibraryW(L"TmsInterop.dll");
    if (interop) FreeLibrary(interop);
    return interop;
}
void CMNUIPlaySound(const wchar_t*) {}

WUTLRegistry::WUTLRegistry(const Str& path) {
    const int end = path.Find(L'\\');
    const HKEY hive = TmsKernel::RegistryHive((end < 0 ? path : path.Left(end)).AsView());
    if (hive &&
        RegOpenKeyExW(hive, end < 0 ? L"" : path.c_str() + end + 1, 0, KEY_READ, &key) != ERROR_SUCCESS)
        key = nullptr;
}
WUTLRegistry::~WUTLRegistry() {
    if (key) RegCloseKey(key);
}

bool WUTLRegistry::GetSubKeyName(unsigned index, Str& name) const {
    wchar_t buffer[520];
    DWORD length = std::size(buffer);
    if (RegEnumKeyExW(key, index, buffer, &length, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
        return false;
    name = buffer;
    return true;
}
bool WUTLRegistry::GetValueName(unsigned index, Str& name) const {
    wchar_t buffer[520];
    DWORD length = std::size(buffer);
    if (RegEnumValueW(key, index, buffer, &length, nullptr, nullptr, nullptr, nullptr) != ERROR_SUCCESS)
        return false;
    name = buffer;
    return true;
}
bool WUTLRegistry::GetString(const Str& name, Str& text) const {
    DWORD type = 0, size = 0;
    if (RegQueryValueExW(key, name.c_str(), nullptr, &type, nullptr, &size) != ERROR_SUCCESS ||
        type != REG_SZ)
        return false;
    std::wstring value(size / sizeof(wchar_t), 0);
    if (RegQueryValueExW(key, name.c_str(), nullptr, &type, value.data(), &size) != ERROR_SUCCESS)
        return false;
    text = value.c_str();
    return true;
}

}  // namespace TmsUtl

namespace Framework::Tracking {

void TrackingSystem::Send(std::span<const TrackerId>, const Activity& activity) {
    if (listener) listener(activity);
}
Str TrackingSystem::GetActivityTransformDataFile() {
    return GetUserProfileConfigDir() + L"ActivityTransform.xml";
}
Str TrackingSystem::GetActivityTransformDataUrl(const Str&, const Str&, const Str&) { return {}; }
void TrackingSystem::UpdateActivityTransforms() {}

}  // namespace Framework::Tracking
