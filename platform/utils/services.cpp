/*
 * Tells a program about its surroundings: the language of its texts, its folders, its product, and
 * whether the internet may be used and can be reached. The language is settled on first use from
 * the program's choice, the registry or the desktop, and then kept, so Choose has to be called
 * before that. The folders for texts add the names that belong to this language to a root such as
 * INIGetAppDir. Objects held by static references are never deleted, so they stay usable while
 * other statics are destroyed.
 */
#include "platform/utils/services.h"

#include "platform/utils/internet-permission.h"

#include <net/route.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sstream>

#include "platform/display.h"
#include "platform/display/sounds.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/registry.h"
#include "platform/utils/files.h"
#include "platform/utils/languages.h"
#include "platform/utils/log.h"
#include "platform/utils/text.h"
#include "platform/windows/desktop-settings.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The root has to end with a separator already. The result does too, so calls can be nested.
Str AddFolder(const Str& root, const wchar_t* folder) { return root + folder + L'\\'; }
Str ProfileRoot() { return Str(TmsKernel::GetProfileRoot()); }

constexpr wchar_t kProduct[] = L"Tamso";

constexpr wchar_t kEnglish[] = L"EN";

Str LanguageFolder(const Str& root, const Str& name) {
    return AddFolder(AddFolder(root, L"Languages"), name.c_str());
}

class UILanguage : public IGLB_UILanguage {
public:
    void RegisterModule(HINSTANCE) override {}
    HINSTANCE LoadLocalizedModule(const wchar_t* fileName, void*) override { return LoadLibraryW(fileName); }
    void ReleaseModule(HINSTANCE module) override {
        if (module) FreeLibrary(module);
    }
    // A choice that comes too late is still stored, but without effect, because Find reads it only
    // once.
    void Choose(const Str& language) override {
        if (isFixed)
            TmsPlatform::LogOnce((L"The language \"" + language +
                                  L"\" was chosen too late for some texts; choose it in main, before you "
                                  L"create the DataboundApp")
                                     .ToStdString());
        chosen = language;
    }
    Str GetLanguageText() override { return Get().key; }
    // A language that FindLanguage does not know gets the entry of English, whose key differs. Its
    // name is then its own key, while GetLangID returns the number of English.
    Str GetLanguageName() override {
        return Get().key == Get().language->key ? Str(Get().language->name) : Get().key;
    }
    unsigned GetLangID() override { return Get().language->id; }

    // The names of the folders with texts: "DE_AT" if a country is given, then "DE".
    const std::vector<Str>& GetFolderNames() { return Get().folders; }

private:
    struct Choice {
        // Splits a name at the first "_" or "-". For "de-AT", country is 2, key becomes "DE", and
        // folders become "DE_AT" and "DE". For "_AT", country is 0 and the key is empty, so only
        // "EN" is left.
        explicit Choice(Str name) {
            name.Replace(L"-", L"_");
            const int country = name.Find(L'_');
            key = (country < 0 ? name : name.Left(country)).MakeUpper();
            const bool isName = !key.IsEmpty() && std::ranges::all_of(key.AsView(), [](wchar_t letter) {
                return letter >= L'A' && letter <= L'Z';
            });
            // An empty key, or one with anything but the letters A to Z, counts as English.
            if (!isName) key = kEnglish;
            language = &TmsUtl::FindLanguage(key);
            folders = {key};
            if (country > 0) folders.insert(folders.begin(), key + name.Mid(country).MakeUpper());
        }
        bool HasTexts() const {
            return std::ranges::any_of(folders, [root = INIGetAppDir()](const Str& name) {
                return SystemIO::File::Exists(LanguageFolder(root, name));
            });
        }
        Str key;                           // in capitals; may be a language that FindLanguage does not know
        const TmsUtl::Language* language;  // English if the key is unknown
        std::vector<Str> folders;
    };

    // The first call runs Find, once even if several threads arrive together. Find must therefore
    // not call anything that comes back here, such as INIGetLangRelAppDir, while the static is
    // still being initialized.
    const Choice& Get() {
        static const Choice& choice = *new Choice(Find());
        return choice;
    }
    Choice Find() {
        // Set before chosen is read, so that a call of Choose from here on is reported.
        isFixed = true;
        if (!chosen.IsEmpty()) return Choice(chosen);
        Str installed;
        TmsUtl::WUTLRegistry(L"HKEY_LOCAL_MACHINE\\" + WBoxID::GetProductRegistryKey())
            .GetString(L"Language", installed);
        if (!installed.IsEmpty()) return Choice(installed);
        for (const std::wstring& wanted : TmsUtl::GetDesktopLanguages()) {
            const Choice choice(wanted);
            // English is accepted without a look at its folder. An invalid name such as "12" also
            // gets the key "EN", but isEnglish is false, so it is passed over. With "fr" and
            // "de_AT" wanted and only Languages\DE present, "de_AT" is taken.
            const bool isEnglish = EqualsNoCase(Str(wanted).Left(2), kEnglish);
            if (isEnglish || (choice.key != kEnglish && choice.HasTexts())) return choice;
        }
        return Choice(kEnglish);
    }

    Str chosen;
    std::atomic<bool> isFixed = false;
};

UILanguage& GetLanguage() {
    static UILanguage& language = *new UILanguage;  // never deleted: texts are read until the very end
    return language;
}

// Number of living WBoxID objects. They share productRead, which falls back to false when the last
// of them is destroyed.
int productUsers = 0;
bool productRead = false;
std::atomic<bool> internetAllowed = false;

}  // namespace

IGLB_UILanguage& IGLB_UILanguage::GetInst() { return GetLanguage(); }

Str INIGetAppDir() {
    const char* const moved = std::getenv("TMS_APP_DIR");
    return moved && *moved  // TMS_APP_DIR may be relative, but file addresses need the full path
               ? SystemIO::Path::AddBackslash(
                     TmsPlatform::FromUtf8(std::filesystem::absolute(moved).string()))
               : Str(TmsKernel::GetProgramFolder());
}
Str INIGetSkinDir() { return AddFolder(INIGetAppDir(), L"Skin"); }
// Uses the key alone: for "de_AT" this is Languages\DE, while INIGetLangDirs also lists
// Languages\DE_AT.
Str INIGetLangRelAppDir() { return LanguageFolder(INIGetAppDir(), GetLanguage().GetLanguageText()); }
Str INIGetLangRelDir() { return INIGetLangRelAppDir(); }
std::vector<Str> INIGetLangDirs(const Str& root) {
    std::vector<Str> folders;
    for (const Str& name : GetLanguage().GetFolderNames()) folders.push_back(LanguageFolder(root, name));
    if (GetLanguage().GetLanguageText() != kEnglish) folders.push_back(LanguageFolder(root, kEnglish));
    return folders;
}
Str INIGetHelpFileDir() { return AddFolder(INIGetAppDir(), L"Help"); }
// The folder of the programs, even if TMS_APP_DIR moves the other files of the application.
Str INIGetProgramsDir() { return Str(TmsKernel::GetProgramFolder()); }
Str INIGetConnectDir() { return AddFolder(INIGetAppDir(), L"Connect"); }
Str INIGetAddonsDir() { return AddFolder(INIGetAppDir(), L"Addons"); }
Str GetUserProfileWorkspaceDir() { return AddFolder(ProfileRoot(), L"Workspaces"); }
Str GetUserProfileConfigDir() { return AddFolder(ProfileRoot(), L"Config"); }
Str BOXIDGetUserProductDir() { return ProfileRoot(); }

Str INIGetApplicationPath(const Str& text) {
    if (text.IsEmpty()) return text;
    const int colon = text.Find(L':');
    // A scheme has at least two characters before its colon, so "C:" is not taken for one. It has
    // no separator there either, so "a/b:c" is a path.
    const bool hasScheme =
        colon > 1 && text.AsView().substr(0, static_cast<size_t>(colon)).find_first_of(L"\\/") == Str::npos;
    if (hasScheme) return text;
    // Resolves "..", but never beyond the application's folder.
    std::vector<Str> steps;
    for (const Str& step : TmsUtils::String::Split(Str(text).Replace(L"/", L"\\"), L"\\", false, true)) {
        // A ".." with no step left to remove is dropped: "Skin/../../a.png" removes "Skin",
        // ignores the second "..", and ends as a.png in the application's folder.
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
    // Writes no final zero when the name fills the buffer, so one is set afterwards. A size of 4
    // gives "Tam", and the result is still 1.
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
static std::function<void(bool)>& PermissionListener() {
    static auto& listener = *new std::function<void(bool)>;
    return listener;
}
void SetInternetPermissionListener(std::function<void(bool)> listener) {
    PermissionListener() = std::move(listener);
}
void SetUserAllowedToUseInternet(bool allowed) {
    // Stored first, so that a listener that asks IsUserAllowedToUseInternet gets the new value. It
    // is called even if the value stays the same.
    internetAllowed = allowed;
    if (PermissionListener()) PermissionListener()(allowed);
}
bool HasRoute(const std::string& ipv4, const std::string& ipv6) {
    if (ipv4.find("\t00000000\t") != std::string::npos) return true;
    // A default route has a destination of 32 zeros and the prefix length 00. In such a line,
    // eight fields are skipped, counted from the destination, and the ninth holds the flags in
    // hexadecimal.
    constexpr std::string_view toAnywhere = "00000000000000000000000000000000 00 ";
    std::istringstream lines(ipv6);
    for (std::string line; std::getline(lines, line);) {
        unsigned flags = RTF_REJECT;
        // Even without a network, there may be a default route with the flag RTF_REJECT.
        if (line.starts_with(toAnywhere) &&
            std::sscanf(line.c_str(), "%*s %*s %*s %*s %*s %*s %*s %*s %x", &flags) == 1 &&
            !(flags & RTF_REJECT))
            return true;
    }
    return false;
}
bool IsConnectedToInternet() {  // only looks at the routes, without contacting another machine
    // A file that cannot be read counts as one without routes.
    return HasRoute(TmsKernel::ReadFile(L"/proc/net/route").value_or(""),
                    TmsKernel::ReadFile(L"/proc/net/ipv6_route").value_or(""));
}
bool IsDotNetInstalled() {
    const HMODULE interop = LoadLibraryW(L"TmsInterop.dll");
    if (interop) FreeLibrary(interop);
    return interop;
}
void CMNUIPlaySound(const wchar_t* sound) {
    const bool isKnown = std::wstring_view(sound) == L"MenuCommand";  // the only sound that is requested
    if (isKnown && TmsWindows::GetDesktopSettings().hasEventSounds && !IDisplay::Get().IsHeadless())
        TmsDisplay::PlayDesktopSound("menu-click");
}

// Splits the path at the first backslash into the hive and the key below it; without a backslash,
// the hive itself is opened. If the hive is unknown or the key does not open, IsOpen returns
// false.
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
    // Ends the text at its first zero, as size may include the final one: "DE" stored with its
    // zero gives three characters in value, but a text of length 2.
    text = value.c_str();
    return true;
}

}  // namespace TmsUtl

namespace Framework::Tracking {

// Calls the listener directly and returns after it. Without a listener, the activity is dropped.
// The trackers are ignored.
void TrackingSystem::Send(std::span<const TrackerId>, const Activity& activity) {
    if (listener) listener(activity);
}
Str TrackingSystem::GetActivityTransformDataFile() {
    return GetUserProfileConfigDir() + L"ActivityTransform.xml";
}
Str TrackingSystem::GetActivityTransformDataUrl(const Str&, const Str&, const Str&) { return {}; }
void TrackingSystem::UpdateActivityTransforms() {}

}  // namespace Framework::Tracking
