/*
 * Lets the user pick parts of the current workspace and writes them to a `.tmws` file.
 * `ShowDialog` stores the manager in a variable shared by the whole module and opens the dialog,
 * which reaches the methods here through the names registered in `FillDataSourceMap`.
 * `FillExportTree` builds the tree of offered parts and keeps its nodes in members. `Export` later
 * compares the checked entries with those same nodes, so the tree has to be filled first.
 */
#include "uiconfig/ExportWorkspaceDS.h"

#include "binding/DataContext.h"
#include "commandbars/BarData.h"
#include "commandbars/BarDataMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "datasources/DialogDataContext.h"
#include "items/KnownGuids.h"
#include "platform/bindery/provider.h"
#include "platform/host.h"
#include "platform/mfc/file-dialog.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/messages.h"
#include "uiconfig/Saving.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t dialog[] = L"286ca4ae-4878-4987-93c5-b8ec474ea99a";
constexpr const wchar_t* menuBarGuids[] = {kMenuBar, L"820457fe-c6e7-4649-ae21-05698467984d"};
constexpr int menuBarFeature = 2;

_ICmnUI_FrameWrkMgr* exportManager = nullptr;  // set when the dialog opens

[[maybe_unused]] DataSourceFactory<WExportWorkspaceDS> exportWorkspaceDSFactory(L"frame");

// All five conditions must hold. The last one limits the list to bars of the main frame, compared
// without regard to case.
bool IsOffered(Framework::Internal::IBarData& bar) {
    return !bar.IsFlyout() && bar.IsEnabled() && bar.CanHide() && bar.IsListed() &&
           EqualsNoCase(bar.GetFramePanelsGuid(), kMainFramePanels);
}

}  // namespace

void WExportWorkspaceDS::FillDataSourceMap() {
    RegisterMethod<&WExportWorkspaceDS::OnExportWorkspace>(L"OnExportWorkspace");
    RegisterMethod<&WExportWorkspaceDS::OnCancel>(L"OnCancel");
    RegisterXmlNodeProperty<&WExportWorkspaceDS::FillExportTree>(L"FillExportTree");
    RegisterXmlNodeProperty<&WExportWorkspaceDS::GetCheckedTreeItems,
                            &WExportWorkspaceDS::SetCheckedTreeItems>(L"CheckedTreeItems");
}

void WExportWorkspaceDS::ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager) {
    // Must be set before the dialog opens, because `FillExportTree` and `Export` take the manager
    // from here.
    exportManager = manager;
    DataContext own(context, L"ExportWorkspace", nullptr);
    if (IUserInterfaceMgr* const userInterface = own.GetUIMgr()) userInterface->ShowDialog(dialog, &own);
}

WXmlNode WExportWorkspaceDS::FillExportTree() {
    const WXmlNode top = tree.Restart();
    // Nodes from an earlier filling would belong to the old tree, and these three are assigned
    // again below only if the part is offered.
    menuBars = statusBar = shortcutKeys = {};
    applicationPart = tree.AddApplicationPart(top);
    toolbars = tree.AddGroup(top, tree.toolbarsText);
    layout = tree.AddGroup(top, tree.layoutText);
    // Without a manager the tree still shows the application part and two empty groups.
    if (!exportManager) return tree.GetCopy();

    const int features = exportManager->GetAvailableFeatures();
    WCmnUI_BarDataMgr& bars = *exportManager->GetBarDataMgr();
    // Returns an invalid node for a guid without a bar, so a missing menu bar or status bar simply
    // gets no entry.
    const auto addBar = [&](const WXmlNode& parent, const Str& guid) {
        Framework::Internal::IBarData* const bar = bars.GetBarData(guid);
        return bar ? tree.AddItem(parent, bar->GetCaption(), guid) : WXmlNode();
    };
    for (const Str& guid : bars.GetAllBarGuids())
        if (Framework::Internal::IBarData* const bar = bars.GetBarData(guid); bar && IsOffered(*bar))
            addBar(toolbars, guid);
    if (features & menuBarFeature) {
        menuBars = tree.AddGroup(top, tree.menuBarsText);
        for (const wchar_t* guid : menuBarGuids) addBar(menuBars, guid);
    }
    statusBar = addBar(top, kStatusBar);
    if (features & CMNUI_SHORTCUT_KEY_MGR) shortcutKeys = tree.AddGroup(top, tree.shortcutKeysText);
    return tree.GetCopy();
}

void WExportWorkspaceDS::OnExportWorkspace() {
    TmsPlatform::Guarded([&] {
        auto* const workspaces = InterfaceOf<IWorkspaceManager>(exportManager);
        // The pattern serves as the initial file name, so the file dialog opens in the remembered
        // folder. Without a workspace manager it is just `*.tmws`.
        const Str pattern =
            SystemIO::Path::Combine(workspaces ? workspaces->GetFilesFolder() : Str(), L"*.tmws");
        const Str filter = Framework::Resources::GetString(L"7dae7a32-4a2e-404a-8203-80422ea17b1a");
        CFileDialog question(FALSE, L"tmws", pattern,
                             OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, filter);
        if (question.DoModal() == IDOK) {
            const Str path(question.GetPathName());
            // Remembered before the export, so the user's choice of folder lasts even if writing
            // the file fails.
            if (workspaces) workspaces->RememberFilesFolder(SystemIO::Path::GetFolderName(path));
            Export(path);
        }
    });  // the dialog also closes after an error
    Framework::CloseDialogOf(*this, dialog, IUserInterfaceMgr::CloseAtOnce);
}

void WExportWorkspaceDS::Export(const Str& path) {
    IWorkspaceManager* const workspaces = exportManager ? exportManager->GetWorkspaceManager() : nullptr;
    if (!workspaces) return;
    WorkspaceFileExportSettings settings;
    const WXmlNode info =
        exportManager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc().GetRootNode().GetNode(
            L"//uiConfig/applicationInfo");
    settings.applicationName = info.Attribute(L"@name").GetString();
    settings.frameworkName = info.Attribute(L"@framework").GetString();
    settings.version = info.Attribute(L"@version").GetString();

    // `IsValid` is tested first, so that a part that was not offered matches no entry.
    const auto isGroup = [](const WXmlNode& group, const Str& guid) {
        return group.IsValid() && group.Attribute(L"@guid").GetString() == guid;
    };
    for (const auto& [guid, item] : tree.GetChecked()) {
        const Str parent = item.Attribute(L"@guidParent").GetString();
        const WorkspaceFileExportSettings::Bar bar{true, guid, item.Attribute(L"@text").GetString()};
        if (isGroup(toolbars, parent)) settings.toolbars.push_back(bar);
        if (isGroup(menuBars, parent)) settings.menuBars.push_back(bar);
        // The status bar is a single entry directly under the top node, so its own guid is
        // compared and not that of its parent.
        if (isGroup(statusBar, guid)) settings.statusBars.push_back(bar);
    }
    settings.shortcutKeys = tree.IsChecked(shortcutKeys);
    settings.layout = tree.IsChecked(layout);
    settings.applicationPart = tree.IsChecked(applicationPart);
    if (!SaveOrShowError(*exportManager)) return;  // the export is a copy of the saved workspace
    // Any result other than 0 counts as a failure and is reported together with the path.
    if (workspaces->Export(path, settings) != 0) ShowSaveError(path);
}
