// Switching, importing and making workspaces.

#include <algorithm>
#include <functional>

#include "binding/IDataContext.h"
#include "core/AppFramework.h"
#include "core/Customize.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/FrameWrkMgr.h"
#include "datasources/DialogDataContext.h"
#include "datasources/NewWorkspaceDS.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/mfc/application.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AddonUIConfig.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/Saving.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/WorkspaceChange.h"

namespace {

using Str = TmsStringT<wchar_t>;

std::vector<int> VersionNumbers(const Str& version) {
    std::vector<int> numbers;
    for (const Str& part : TmsUtils::String::Split(version, L"."))
        numbers.push_back(TmsUtils::String::IntFromString(part));
    return numbers;
}

bool IsNewer(const Str& version, const Str& than) {
    std::vector<int> a = VersionNumbers(version), b = VersionNumbers(than);
    const size_t length = std::max(a.size(), b.size());
    a.resize(length);
    b.resize(length);
    return a > b;
}

}  // namespace

int WCmnUI_FrameWrkMgr::WorkSpaceChanging(int save, int) {
    // Finishes closing frames now, so that their last state is saved in this workspace and not in the next
    // one.
    if (WUserInterfaceMgr* const uiManager = priv->GetUIMgr()) uiManager->FlushClosedFrames();
    isSavedForChange = save && SaveUserConfig();
    return save && !isSavedForChange;
}

int WCmnUI_FrameWrkMgr::WorkSpaceChanged(int keepsUI, int reload) {
    Framework::Internal::ICustomize& customize = Framework::Internal::Customize();
    if (customize.IsCustomizing() || customize.IsReloadRequested()) isSavedForChange = false;
    int result = 1;
    if (!keepsUI && (reload || customize.IsCustomizing() || customize.IsReloadRequested()))
        result = FlushAndReload();
    else if (IWorkspaceManagerCore* const workspaces = GetWorkspaceManagerCore())
        RegisterIconResources(workspaces);  // only needed without a reload, which registers icons itself
    isSavedForChange = false;
    StartupFinished();
    customize.SetReloadRequested(false);
    customize.SetCustomizing(false);
    if (!result && HasFullWorkspaceManager()) {
        GetWorkspaceManager()->Restore();
        // The switch to the new workspace has failed, but its document may be loaded already. Loads the
        // document of the former workspace again. Otherwise, the next save could overwrite the former
        // workspace with the document of the new one.
        FlushAndReload();
    }
    // Runs two idle passes, and up to ten if each requests another one.
    constexpr int fewest = 2, most = 10;
    CWinApp* const application = AfxGetApp();
    for (int i = 0; application && i < most && (i < fewest || TmsWindows::IsIdlePassRequested()); ++i) {
        TmsWindows::BeginIdlePass();
        application->OnIdle(0);
    }
    return result;
}

bool WCmnUI_FrameWrkMgr::ModifyWorkspace(std::span<const TmsUtils::NamedStream> app,
                                         std::span<const TmsUtils::NamedStream> user, bool) {
    // The add-on style sheets in `app` and `user` are not needed for a reload, because a reload collects the
    // style sheets of all add-ons itself.
    if (IsStartupFinished()) return SaveOrShowError(*this) && FlushAndReload();
    WUserUIConfig& config = priv->GetUserUIConfig();
    const bool isApplied = WAddonUIConfig(this, config.GetDoc(), true)
                               .ApplyAddonFiles({app.begin(), app.end()}, {user.begin(), user.end()});
    config.AddNewItems();
    return isApplied;
}

int WCmnUI_FrameWrkMgr::VerifyTMWSAppInfo(const WorkspaceFileExportSettings& settings) {
    if (GetAppName() != settings.applicationName || GetFrameWrkName() != settings.frameworkName) return 0;
    const Str ours = priv->GetAppUIConfig()
                         .GetDoc()
                         .GetRootNode()
                         .GetNode(L"//uiConfig/applicationInfo")
                         .Attribute(L"@version")
                         .GetString();
    return !IsNewer(settings.version, ours);
}

bool WCmnUI_FrameWrkMgr::ImportWorkSpace(const Str& path) {
    IWorkspaceManager* workspaces = GetWorkspaceManager();
    if (!workspaces || SystemIO::Path::HasExtension(path, L".xslt")) return false;
    try {
        WorkspaceFileExportSettings settings;
        if (workspaces->ReadExportSettings(path, settings) != 0 || !VerifyTMWSAppInfo(settings)) return false;
        WorkspaceFile file(path);
        WXmlDoc incoming;
        if (!file.LoadUIConfigIntoXML(incoming)) return false;
        // Saves the present layout now. If it were saved later, it would replace the imported one.
        if (!SaveOrShowError(*this)) return false;
        workspaces->ImportHostData(file);
        RegisterIconResources(workspaces);
        {
            const WorkspaceChange change(*workspaces);
            if (!priv->GetUserUIConfig().ImportWorkspace(settings, incoming) ||
                !SaveDocumentOrShowError(*this))
                return false;
        }
        // Without a reload, the next save would replace the imported layout by the current one. The reload is
        // a task, because it may delete the item whose event led here.
        if (IsStartupFinished())
            reloadAfterImport = priv->GetUIMgr()->QueueUITask(std::function<void()>([this] {
                reloadAfterImport.reset();
                SaveDocumentOrShowError(*this) && FlushAndReload();
            }));
        return true;
    } catch (...) {
        TmsPlatform::LogCaught();
        return false;
    }
}

void WCmnUI_FrameWrkMgr::RegisterIconResources(IWorkspaceManagerCore* core) {
    for (const auto& [name, path] : core->GetIcons()) {
        if (!Framework::Resources::GetIcon(name).IsEmpty()) continue;
        const Framework::Resources::RegistrarMapEntry entry{name.c_str(), 0, path.c_str()};
        Framework::Resources::AddLegacyResources(L"wkspIcon", &entry, 1, Framework::Resources::Icon);
    }
}

void WCmnUI_FrameWrkMgr::NewWorkSpace(CWnd*) {
    IWorkspaceManager* workspaces = GetWorkspaceManager();
    if (!workspaces) return;
    const DialogDataContext<NewWorkspaceDS> context(GetDataContext(), L"NewWorkspaceDS");
    NewWorkspaceDS* source = context.GetSource();
    // Saves first, because the new workspace may be a copy of the current one.
    if (!source || !SaveOrShowError(*this)) return;
    const auto result = source->ShowDialog(workspaces, true, workspaces->GetDefaultBase());
    if (result != IUserInterfaceMgr::CloseWithOK || !source->GetCheckedAsCurrent()) return;
    const Str name = source->GetName();
    if (workspaces->SwitchTo(name, 1, 1) != 0) workspaces->OnSwitchFailed(name);
}

void WCmnUI_FrameWrkMgr::OnUpdateWorkSpaceList(CCmdUI* ui) {
    IWorkspaceManagerCore* core = GetWorkspaceManagerCore();
    if (!core) return;
    ui->Enable(TRUE);
    if (!ui->m_pMenu) return;
    const HMENU menu = ui->m_pMenu->m_hMenu;
    std::vector<WorkspaceFile> files = core->GetWorkspaceFiles();
    for (UINT id = FirstWorkspaceId; id <= LastWorkspaceId; ++id) DeleteMenu(menu, id, MF_BYCOMMAND);
    UINT id = FirstWorkspaceId;
    for (const WorkspaceFile& file : files) {
        if (id > LastWorkspaceId) break;  // higher ids have other uses
        InsertMenuW(menu, ui->m_nIndex++, MF_BYPOSITION, id++, ToMenuText(file.name).c_str());
    }
    --ui->m_nIndex;
    ui->m_bEnableChanged = TRUE;
    ui->m_nIndexMax = static_cast<UINT>(GetMenuItemCount(menu));
}

void WCmnUI_FrameWrkMgr::OnHandleWorkSpaceSwitchItem(UINT id) {
    IWorkspaceManager* workspaces = GetWorkspaceManager();
    const std::vector<WorkspaceFile> files =
        workspaces ? workspaces->GetWorkspaceFiles() : std::vector<WorkspaceFile>();
    if (files.empty()) return;
    const Str& name = files[std::min<size_t>(id - FirstWorkspaceId, files.size() - 1)].name;
    if (workspaces->SwitchTo(name, 1, 1) != 0) workspaces->OnSwitchFailed(name);
}
