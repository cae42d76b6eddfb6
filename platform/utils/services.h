#pragma once
// The language of the user interface, folders, downloads, and other small services.

#include <functional>
#include <map>
#include <span>
#include <vector>

#include "platform/kernel/types.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

// The language of the user interface: the one that the program has chosen, else that of the installation,
// else the first language of the desktop in which the program has texts, else English.
class IGLB_UILanguage {
public:
    static IGLB_UILanguage& GetInst();

    // `language`: such as "de" or "de_AT". Call it before the first text is read: the language does not
    // change while the program runs.
    virtual void Choose(const TmsStringT<wchar_t>& language) = 0;

    virtual void RegisterModule(HINSTANCE module) = 0;
    virtual HINSTANCE LoadLocalizedModule(const wchar_t* fileName, void* extension) = 0;  // null: not found
    virtual void ReleaseModule(HINSTANCE module) = 0;
    virtual TmsStringT<wchar_t> GetLanguageText() = 0;  // such as "DE"
    virtual TmsStringT<wchar_t> GetLanguageName() = 0;  // in the language itself, such as "Deutsch"
    virtual unsigned GetLangID() = 0;                   // such as 0x0409 for English

protected:
    ~IGLB_UILanguage() = default;
};

// Folders; all end with a separator. The environment variable TMS_APP_DIR moves the folders of the
// application, except INIGetProgramsDir. TMS_PROFILE_DIR moves the folders of the user.
TmsStringT<wchar_t> INIGetAppDir();
TmsStringT<wchar_t> INIGetSkinDir();
TmsStringT<wchar_t> INIGetLangRelAppDir();
TmsStringT<wchar_t> INIGetLangRelDir();  // same as INIGetLangRelAppDir; for programs that use this library
// The folders to search for texts, best first. For "de_AT": Languages/DE_AT, Languages/DE, Languages/EN.
std::vector<TmsStringT<wchar_t>> INIGetLangDirs(const TmsStringT<wchar_t>& root = INIGetAppDir());
TmsStringT<wchar_t> INIGetHelpFileDir();
TmsStringT<wchar_t> INIGetProgramsDir();
TmsStringT<wchar_t> INIGetConnectDir();
TmsStringT<wchar_t> INIGetAddonsDir();
TmsStringT<wchar_t> GetUserProfileWorkspaceDir();
// The folder for configuration files. A program's own files belong there, too. TmsKernel::CreateFolders makes
// the folder, and TmsKernel::NativePath gives the path in the form that other libraries open.
TmsStringT<wchar_t> GetUserProfileConfigDir();
TmsStringT<wchar_t> BOXIDGetUserProductDir();
// Converts a path relative to the application's folder to a file address. Returns addresses and empty texts
// unchanged.
TmsStringT<wchar_t> INIGetApplicationPath(const TmsStringT<wchar_t>& text);
inline bool INIIsDiscoveryFile(const TmsStringT<wchar_t>&) { return false; }

// The product that this installation belongs to.
class WBoxID {
public:
    WBoxID();
    ~WBoxID();
    void Read();
    static bool IsInitialized();
    static TmsStringT<wchar_t> GetProductRegistryKey();
};
int BOXIDGetBoxName(wchar_t* buffer, int size);
TmsStringT<wchar_t> BOXIDGetCopyrightInfo();

// Programs set AppStartup, the library only reads it. The positions of frames are saved under `registryKey`.
namespace ApplicationInfo {
struct AppStartupInfo {
    bool startsHidden = false;
    bool runsEmbedded = false;
    HWND messageBoxOwner = nullptr;
};
AppStartupInfo& AppStartup();
struct AppSettings {
    TmsStringT<wchar_t> registryKey;
};
AppSettings& Settings();
}  // namespace ApplicationInfo

namespace TmsWeb::DownloadManager {
// Downloads a file from an https address, if the user allows the internet. Waits for the download, so call it
// on a background thread. An existing file is replaced when the new one is complete.
void GetFile(const TmsStringT<wchar_t>& url, const TmsStringT<wchar_t>& path);
}  // namespace TmsWeb::DownloadManager

namespace TmsUtl {
bool IsUserAllowedToUseInternet();
void SetUserAllowedToUseInternet(bool allowed);
bool IsConnectedToInternet();
inline bool IsMsgOptOutAtSetup() { return false; }
inline bool IsNetworkInstall() { return false; }
bool IsDotNetInstalled();
void CMNUIPlaySound(const wchar_t* sound);

// Read access to a key of the registry.
class WUTLRegistry {
public:
    explicit WUTLRegistry(const TmsStringT<wchar_t>& path);
    ~WUTLRegistry();
    WUTLRegistry(const WUTLRegistry&) = delete;
    WUTLRegistry& operator=(const WUTLRegistry&) = delete;

    bool IsOpen() const { return key != nullptr; }
    bool GetSubKeyName(unsigned index, TmsStringT<wchar_t>& name) const;
    bool GetValueName(unsigned index, TmsStringT<wchar_t>& name) const;
    bool GetString(const TmsStringT<wchar_t>& name, TmsStringT<wchar_t>& text) const;

private:
    HKEY key = nullptr;
};
}  // namespace TmsUtl
using TmsUtl::WUTLRegistry;

// Reports about the use of bound controls. They are never sent, only passed to the listener of a test.
namespace Framework::Tracking {
using TrackerId = int;
struct Activity {
    TmsStringT<wchar_t> name;
    std::map<TmsStringT<wchar_t>, TmsStringT<wchar_t>> properties;
};
class TrackingSystem {
public:
    void Send(std::span<const TrackerId> trackers, const Activity& activity);
    void SetListener(std::function<void(const Activity&)> newListener) { listener = std::move(newListener); }

    static TmsStringT<wchar_t> GetActivityTransformDataFile();
    static TmsStringT<wchar_t> GetActivityTransformDataUrl(const TmsStringT<wchar_t>& version,
                                                           const TmsStringT<wchar_t>& language,
                                                           const TmsStringT<wchar_t>& number);
    static void UpdateActivityTransforms();

private:
    std::function<void(const Activity&)> listener;
};
}  // namespace Framework::Tracking
