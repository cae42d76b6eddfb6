/*
 * Runs an application from its start data to its exit code, and holds the one framework object
 * with the preference stores. RunDataboundApp checks the data, creates the application object and
 * then a Run, which opens the preferences, builds and shows the frame, runs the message loop and
 * closes everything. The preferences come first, because their data source is added to the data
 * context before the frame is created. If the frame cannot be built or shown, the reason is
 * printed and the caller gets an exit code instead of an exception.
 */
#include "core/AppFramework.h"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <future>

#include "binding/IDataContext.h"
#include "core/AppEventBroadcaster.h"
#include "core/AppFrameWrkMgr.h"
#include "core/Application.h"
#include "core/DataboundAppHost.h"
#include "core/DocumentCheck.h"
#include "core/ExtensionXsltApplier.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/Module.h"
#include "core/RegistryIoPolicy.h"
#include "core/WinApplication.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/glazier/metrics.h"
#include "platform/host.h"
#include "platform/kernel/log.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/registry-store.h"
#include "platform/kernel/text.h"
#include "platform/resources.h"
#include "platform/tmsctl/slider.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/hooks.h"
#include "platform/utils/log.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;
using ExtensionManager = std::shared_ptr<TmsComponent::IExtensionManager>;

constexpr const wchar_t* frameworkVersion = L"22";
constexpr int keyAndCommandManagers = 0x452;

bool isSingleDocumentMode = false;

const TmsUtl::StartupHook startupHook({nullptr, [](void*) {
                                           AppFramework();
                                           return true;
                                       }});

// Returns an empty pointer if add-ons may not be loaded, if there is no application interface, or
// if it does not know the service. So each caller has to test the result.
ExtensionManager FindExtensionManager() {
    ITamsoCmn_App* app =
        TmsUtils::AppUtils::CanLoadBinariesOutsideInstallFolder() ? TmsComponent::GetAppInterface() : nullptr;
    TmsUtils::Any service;
    return app && app->QueryService(kExtensionServiceId, service) ? service.Get<ExtensionManager>()
                                                                  : ExtensionManager();
}

// Warns of add-ons that could not be loaded.
void ReportExtensionErrors(TmsComponent::IExtensionManager& extensions) {
    std::vector<Str> names;
    Str message;
    bool hasErrors = false;
    extensions.QueryErrors(
        [&](std::span<const TmsComponent::IExtensionManager::ErrorSource> sources, const Str& text) {
            hasErrors = !sources.empty();
            // Sources without a name are left out here, but still count as errors. With the
            // sources "A" and "", the message has one line, for "A". If no source has a name, it
            // gets a single line without one.
            for (const auto& source : sources)
                if (const Str name = source.name.value_or(Str()); !name.IsEmpty()) names.push_back(name);
            message = text;
        });
    extensions.AcknowledgeErrors();
    if (!hasErrors) return;
    const Str line = Framework::Resources::GetString(L"44eadabd-cd74-475e-b26e-b06f2e5b563c");
    Str text;
    if (names.empty()) text = Str::FormatMessage(line) + L"\n";
    for (const Str& name : names) text += Str::FormatMessage(line, name) + L"\n";
    text +=
        Str::FormatMessage(Framework::Resources::GetString(L"a64fcb5d-efeb-4e33-a7e0-4c3feb3dbd5e"), message);
    TmsComponent::MessageMgr::ShowError(text);
}

// Passes the extension manager through the untyped pointer of a UI thread callback. It does not
// own the manager, so the caller has to keep it alive until the callback has run.
struct ErrorReport {
    TmsComponent::IExtensionManager* extensions;
    static bool Run(void* self) {
        ReportExtensionErrors(*static_cast<ErrorReport*>(self)->extensions);
        return true;
    }
};

// Would download a data file for the TrackingSystem, in the background. But GetActivityTransformDataUrl
// returns no address, so nothing is downloaded.
std::future<void> StartTrackingDownload(IUserInterfaceMgr& uiManager) {
    using Framework::Tracking::TrackingSystem;
    // A deferred future instead of an empty one. Waiting for it with a time limit returns at once
    // with the status `deferred`, so Close does not take it for a timeout.
    if (!TmsUtl::IsUserAllowedToUseInternet()) return std::async(std::launch::deferred, [] {});
    // The language is read before the new thread starts. `uiManager` is only a reference, so the
    // task has to end before the manager is destroyed, and Close waits for that.
    return std::async(
        std::launch::async, [&uiManager, language = IGLB_UILanguage::GetInst().GetLanguageName()] {
            try {
                TmsWeb::DownloadManager::GetFile(TrackingSystem::GetActivityTransformDataUrl(
                                                     Str(frameworkVersion) + L".1", language, L"0"),
                                                 TrackingSystem::GetActivityTransformDataFile());
                // The download runs in the background, but its result is put to use on the UI
                // thread.
                uiManager.InvokeOnUIThread({nullptr, [](void*) {
                                                TrackingSystem::UpdateActivityTransforms();
                                                return true;
                                            }});
            } catch (...) {  // the next start tries again
                TmsPlatform::LogCaught();
            }
        });
}

// Prints why the program cannot start. Returns the exit code.
int GiveUpStart(const Str& reason) {
    TmsPlatform::WriteToStandardError(L"The program cannot start: " + reason.ToStdString());
    return EXIT_FAILURE;
}

// Replaces the null policy from the constructor of the framework. From then on, the store works
// with the registry below `root`.
void SetRegistryRoot(TmsPref::GenericPrefs& store, const Str& root) {
    store.SetMainPolicy(std::make_unique<TmsPref::RegistryIoPolicy>(root));
}

// Warns if the profile folder cannot be written: better at the start than after the user has changed many
// settings.
void WarnIfProfileIsReadOnly() {
    namespace fs = std::filesystem;
    const fs::path profile = TmsKernel::NativePath(TmsKernel::GetProfileRoot());
    // The profile folder may not exist yet, so the nearest existing folder above it decides. If
    // only /data/me exists, /data/me/App/Profile is judged by /data/me. The loop ends at the root
    // of the file system at the latest.
    fs::path folder = profile;
    std::error_code error;
    while (folder.has_relative_path() && !fs::exists(folder, error)) folder = folder.parent_path();
    if (fs::is_directory(folder, error) && access(folder.c_str(), W_OK) == 0) return;
    TmsComponent::MessageMgr::ShowWarning(
        Str::FormatTexts(Framework::Resources::GetString(L"tmsfrmwk_nothing_saved"),
                         {TmsPlatform::FromUtf8(profile.parent_path().string())}));
}

// One run of the application: opens its preferences, starts it, runs its message loop and closes it.
class Run {
public:
    Run(const DATABOUNDAPP_INITDATA& data, WApplication& application)
        : data(data), application(application) {}
    ~Run();

    void OpenPreferences(TmsPref::GenericPrefs& app, TmsPref::GenericPrefs& box,
                         TmsPref::GenericPrefs& machine);
    int Start();

private:
    Str GetAppKey() const;
    void MakeManager();
    void BuildFrame();  // throws if the frame cannot be created
    void ShowFrame();   // throws if the frame stays hidden
    void FinishStart();
    // `hasRun` is false if the message loop did not run. Then `onIdle` is not called. Needs
    // `frame`, so BuildFrame must have succeeded.
    void Close(bool hasRun);
    // Reads `closeQuery` at each call, because the program may still set it after the start.
    bool MayClose(bool sessionEnds) const { return !data.closeQuery || data.closeQuery(sessionEnds); }

    // Can be used only after MakeManager, because it goes through `manager`.
    WUserInterfaceMgr& UIMgr() const { return *manager->GetFrameWorkMgrPriv()->GetUIMgr(); }

    // A reference and not a copy, so that changes of the program after the start are seen. The
    // data has to outlive this object.
    const DATABOUNDAPP_INITDATA& data;
    WApplication& application;
    WBoxID boxId;
    std::unique_ptr<WAppFrameWrkMgr> manager;
    WMainFrame* frame = nullptr;
    std::future<void> tracking;
};

// Uses the application name if the host has no application info or gives an empty key.
Str Run::GetAppKey() const {
    Str key;
    if (IDataboundAppInfo* const info = data.host->GetAppInfo()) info->GetAppKey(key);
    return key.IsEmpty() ? data.applicationName : key;
}

// Each store gets its registry root before its manager is initialized, so that the manager does
// not start on the null policy. With the product P and the key K, the application's store is
// HKEY_CURRENT_USER\P\K\Application Preferences. The path of the box preferences has no
// application key, so the applications of a product share them.
void Run::OpenPreferences(TmsPref::GenericPrefs& app, TmsPref::GenericPrefs& box,
                          TmsPref::GenericPrefs& machine) {
    boxId.Read();
    const Str product = WBoxID::GetProductRegistryKey();
    ApplicationInfo::Settings().registryKey = GetAppKey();  // frame positions are saved under this key
    SetRegistryRoot(app,
                    Str::Format(L"HKEY_CURRENT_USER\\%s\\%s\\Application Preferences", product, GetAppKey()));
    CAppPrefManager::GetInstance().OnInitInstance(app);
    SetRegistryRoot(box, Str::Format(L"HKEY_CURRENT_USER\\%s\\Box Preferences", product));
    CBoxPrefManager::GetInstance().OnInitInstance(box);
    SetRegistryRoot(machine, Str::Format(L"HKEY_LOCAL_MACHINE\\%s", product));
    CLocalMachinePrefManager::GetInstance().OnInitInstance(machine);
}

void Run::MakeManager() {
    CMNUI_FRMWK_INITDATA init;
    init.workspaceManager = data.workspaceManager;
    init.configDir = GetUserProfileWorkspaceDir();
    init.appName = data.applicationName;
    // BuildFrame names the file with this prefix if <frame> is missing: the key "Shop" gives
    // "ShopUI.xml".
    init.configFilePrefix = GetAppKey();
    init.frameworkName = data.applicationName;
    init.frameworkVersion = frameworkVersion;
    manager = std::make_unique<WAppFrameWrkMgr>(nullptr);
    manager->InitializeFrmWk(init);
    manager->SetAvailableFeatures(static_cast<CMNUI_FRAMEWRK_TYPE>(keyAndCommandManagers));
    manager->InitXmlUI(0);
    if (TmsKernel::IsLogWanted()) Framework::CheckDefinitions(*manager);
}

void Run::BuildFrame() {
    // The delegate points to this object, so the frames must be closed before it is destroyed.
    // Close does that.
    UIMgr().SetCloseQuery(TmsUtils::MakeDelegate<&Run::MayClose>(this));
    // Added before the frame is created, so that bindings in the frame can find the preferences.
    // Close takes it out again.
    manager->GetDataContext()->AddDataSource(CAppPrefManager::GetInstance().GetDataSource());
    DisableProcessWindowsGhosting();
    const WXmlNode node =
        manager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"/uiConfig/frame");
    // Throws a text, which Start turns into the printed reason.
    if (!node.IsValid()) throw manager->GetConfigFilePrefix() + L"UI.xml has no <frame>";
    frame = UIMgr().CreateMainFrame(node, manager->GetDataContext(), &application,
                                    ApplicationInfo::AppStartup().runsEmbedded);
    if (!frame) throw Str(L"the main frame could not be created");
}

void Run::ShowFrame() {
    tracking = StartTrackingDownload(UIMgr());
    // These two steps come before the frame is loaded. The later ones, PostStartA and PostStartB,
    // wait in FinishStart until the frame is shown.
    if (const ExtensionManager extensions = FindExtensionManager()) {
        extensions->StartA();
        extensions->StartB();
        IAppEventBroadcaster::Announce(L"ExtMgrStarted");
    }
    manager->Load(frame);
    if (!frame->IsShown()) throw Str(L"the main frame could not be shown");
}

void Run::FinishStart() {
    IAppEventBroadcaster::Announce(L"OnAppStartupFinished");
    if (IStartupNotice* const notice = data.host->GetStartupNotice()) notice->Done();
    application.GetPlatformApplication()->AttachHost();
    if (TmsUtils::AppUtils::CanLoadBinariesOutsideInstallFolder()) {
        if (IExtensionXsltApplier* applier = manager->GetExtensionXsltApplier()) {
            // Ends a run that may still be going on and waits for it before the new one starts, so
            // that the two do not overlap.
            applier->Cancel();
            applier->Wait();
            applier->Start();
        }
        if (const ExtensionManager extensions = FindExtensionManager()) {
            extensions->PostStartA();
            // The callback is stored in the extension manager. With a shared pointer to the
            // manager, it would keep its own owner alive forever, so it has a weak one.
            extensions->SetErrorCallback([uiManager = &UIMgr(), weak = std::weak_ptr(extensions)] {
                const ExtensionManager alive = weak.lock();
                // Holds the manager until the report is done. If the manager is gone already,
                // nothing is shown.
                ErrorReport report{alive.get()};
                if (alive) uiManager->InvokeOnUIThread({&report, &ErrorReport::Run});
            });
            extensions->PostStartB();
        }
    }
    UIMgr().MarkUIReady();
    // Updates all commands before the first painting, so that they need not be painted twice.
    TmsPlatform::CallProgram(L"The first update", [this] { frame->Update(); });
    if (TmsKernel::IsLogWanted()) Framework::CheckApplicationDocument(*manager);
    WarnIfProfileIsReadOnly();
}

// Returns EXIT_FAILURE if the frame cannot be built or shown, -1 if the startup event of the frame
// fails, and otherwise the result of the message loop.
int Run::Start() {
    try {
        MakeManager();
        BuildFrame();
    } catch (...) {
        // Does not call Close, because Close uses `frame`, which may still be null. The destructor
        // cleans up what exists.
        return GiveUpStart(TmsPlatform::DescribeException());
    }
    try {
        ShowFrame();
        FinishStart();
    } catch (...) {
        // The reason is printed before Close, so it is not lost if closing fails as well.
        const int exitCode = GiveUpStart(TmsPlatform::DescribeException());
        Close(false);
        return exitCode;
    }
    const bool runs = manager->IsOnStartupEventSuccessful() != 0;
    if (!runs) GiveUpStart(L"\"onStartUp\" of <frame> failed");
    const int exitCode = runs ? application.GetPlatformApplication()->Run() : -1;
    Close(runs);
    return exitCode;
}

// The order matters: the extensions stop while the frames still exist, the layout is saved before
// the frames are closed, and the manager is shut down after the background task has ended.
void Run::Close(bool hasRun) {
    constexpr auto allFeatures = static_cast<CMNUI_FRAMEWRK_TYPE>(-1);
    if (const ExtensionManager extensions = FindExtensionManager())
        TmsPlatform::CallProgram(L"The extension manager", [&] { extensions->Stop(); });
    manager->PreShutDown(allFeatures);
    // Saves the current layout before the frames are closed.
    frame->ForAll(&IElement::SaveUserState);
    UIMgr().CloseAllFrames();
    if (hasRun && data.onIdle) TmsPlatform::CallProgram(L"onIdle", [this] { data.onIdle(0); });
    UIMgr().MarkShuttingDown();
    // The task refers to the UI manager, so it has to end first. After a minute, the process exits
    // instead: the destructor of a future from std::async would wait without a limit. std::exit
    // does not run the destructor of this object, so the user's configuration is saved here.
    if (tracking.valid() && tracking.wait_for(std::chrono::minutes(1)) == std::future_status::timeout) {
        manager->GetFrameWorkMgrPriv()->GetUserUIConfig().Save();
        std::exit(-1);
    }
    WTimer::GlobalTimerShutdownTime();
    manager->GetDataContext()->RemoveDataSource(CAppPrefManager::GetInstance().GetDataSource());
    manager->ShutDown(allFeatures);
}

Run::~Run() {
    CPrefManager* const preferences[] = {&CAppPrefManager::GetInstance(), &CBoxPrefManager::GetInstance()};
    for (const CPrefManager* const each : preferences)
        if (each->GetStore()) each->GetStore()->SaveAll();  // in case the program crashes below
    // `manager` is null if the start failed before MakeManager created it.
    if (manager) manager->GetFrameWorkMgrPriv()->GetUserUIConfig().Save();
    if (SystemIO::Bookmark::RequireUserPermissionToFileSystem()) SystemIO::Bookmark::StopAccessAllBookmark();
    // Destroyed here and not with the other members, because they live until this body has ended,
    // and the data sources and preferences must still exist when the manager goes.
    manager.reset();
    IDataSourceRegistrar::GetInstance().OnApplicationEnd();
    // Last, because data sources may save their state as preferences when they are destroyed.
    for (CPrefManager* const each : preferences) each->OnExitInstance();
}

}  // namespace

WCmnUI_AppFramework& AppFramework() {
    static WCmnUI_AppFramework framework;
    return framework;
}
IAppFramework& IAppFramework::GetInstance() { return AppFramework(); }

// Gives each store a policy that does nothing, so that the stores can be used before
// OpenPreferences connects them to the registry.
WCmnUI_AppFramework::WCmnUI_AppFramework() {
    for (TmsPref::GenericPrefs* store : {&appPrefs, &boxPrefs, &localMachinePrefs}) {
        store->SetMainPolicy(std::make_unique<TmsPref::NullIoPolicy>());
        store->SetDefaultsPolicy(std::make_unique<TmsPref::NullIoPolicy>());
    }
}
WCmnUI_AppFramework::~WCmnUI_AppFramework() = default;

bool WCmnUI_AppFramework::IsSingleDocumentMode() { return isSingleDocumentMode; }
void WCmnUI_AppFramework::SetSingleDocumentMode(bool single) { isSingleDocumentMode = single; }

void WCmnUI_AppFramework::BindingEngineDispatch(TmsUtils::Delegate<void()> call) {
    bindingEngine.Dispatch(call, Framework::Timer);
}

void WCmnUI_AppFramework::ResetCloseAppFlag() { closeRequested = false; }

void WCmnUI_AppFramework::PushFrameworkManager(ICmnUI_FrameWrkMgr& manager) { managers.push_back(&manager); }

// Does nothing if the manager is not in the list.
void WCmnUI_AppFramework::RemoveFrameworkManager(ICmnUI_FrameWrkMgr& manager) {
    if (const auto found = std::find(managers.begin(), managers.end(), &manager); found != managers.end())
        managers.erase(found);
}

// Returns true at once if no application is running.
bool WCmnUI_AppFramework::RunMessageLoop(bool argument) {
    return !application || application->GetPlatformApplication()->RunMessageLoop(argument);
}

void WCmnUI_AppFramework::ExitApp() {
    if (application) application->GetPlatformApplication()->PostClose();
}

// Returns the exit code of the program. What needs no application object is checked first, so that
// a wrong setup ends with a printed reason before anything is created.
int WCmnUI_AppFramework::RunDataboundApp(const DATABOUNDAPP_INITDATA& data) {
    if (!data.host) return GiveUpStart(L"DATABOUNDAPP_INITDATA::host is missing");
    if (!data.workspaceManager) return GiveUpStart(L"DATABOUNDAPP_INITDATA::workspaceManager is missing");
    // Without the registry part, the user's settings would seem to be lost.
    if (!TmsKernel::HasPart(TmsKernel::kRegistryPart))
        return GiveUpStart(L"the library is incomplete; " + Str(TmsKernel::GetLibraryFolder()) +
                           L" must be installed next to it");
    DllInitLangRes();
    if (IStartupNotice* const notice = data.host->GetStartupNotice())
        notice->ShowText(Framework::Resources::GetString(L"2806c955-734b-4030-ad4e-3bdc70b5e2e2").c_str());
    SetSingleDocumentMode(data.host->IsSingleDocumentMode());

    WApplication running(data);
    int exitCode = 0;
    if (!running.CreatePlatformApplication(exitCode)) {
        // An exit code of 0 means that the program should end here without an error, so nothing is
        // printed.
        if (exitCode) GiveUpStart(L"the application object could not be created");
        return exitCode;
    }
    // Has a name so that it lives until the function returns. A temporary would be destroyed in
    // this line.
    const TmsKernel::SideThread text = Glazier::PrepareText();
    // From here on, RunMessageLoop and ExitApp reach the application.
    application = &running;
    WTimer::GlobalTimerStartTime();
    WCmnUISliderCtrl::Register();
    {
        // The block destroys `run`, which saves the settings, while `running` still exists.
        Run run(data, running);
        // Declared after `run`, so it is destroyed before it. While `run` cleans up, `application`
        // is null already, and ExitApp does nothing.
        const struct Running {  // resets `application` at the end, even after an exception
            WApplication*& application;
            ~Running() { application = nullptr; }
        } current{application};
        run.OpenPreferences(appPrefs, boxPrefs, localMachinePrefs);
        Framework::Resources::AddLegacyComponent(L"Application", GetModuleHandleW(nullptr));
        constexpr Framework::Resources::RegistrarMapEntry icon{L"Framework_MainFrame", 1, nullptr};
        Framework::Resources::AddLegacyResources(L"Application", &icon, 1, Framework::Resources::Icon);
        CFileLocations::CheckForMissingLocations();
        CFileLocations::StartAccessResource();
        // The counterpart, OnApplicationEnd, is called in the destructor of Run.
        IDataSourceRegistrar::GetInstance().OnApplicationStart();
        exitCode = run.Start();
    }
    return exitCode;
}
