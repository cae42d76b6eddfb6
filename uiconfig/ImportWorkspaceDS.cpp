/*
 * Lets the user import a workspace file, either into the current workspace or into a new one.
 * BrowseWorkspaceFile stores the chosen path in variables shared by the whole process, and
 * ShowDialog then opens a dialog that works on that path. When the dialog asks for its tree, the
 * file is read into the settings and the tree is built from them. On confirmation the flow
 * reverses: the checked entries are written back to the settings, and these steer the import by
 * the user's WUserUIConfig. Files with the extension ".xslt" are an older kind of export and take
 * a separate path, both when read and when imported.
 */
#include "uiconfig/ImportWorkspaceDS.h"

#include "binding/DataContext.h"
#include "commandbars/BarData.h"
#include "commandbars/BarDataMgr.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/FrameWrkMgr.h"
#include "datasources/DialogDataContext.h"
#include "items/KnownGuids.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/services.h"
#include "platform/host/workspaces.h"
#include "platform/kernel/process.h"
#include "platform/mfc/file-dialog.h"
#include "platform/resources.h"
#include "platform/resources/texts.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/services.h"
#include "platform/utils/workspace-parts.h"
#include "platform/windows/messages.h"
#include "uiconfig/ImportNamespaces.h"
#include "uiconfig/Saving.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/WorkspaceChange.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr wchar_t importDialog[] = L"78c60577-9afa-44b3-94ad-e66e1faa9454";
constexpr wchar_t newerError[] = L"tmsfrmwk_import_newer";
constexpr wchar_t statusBarsText[] = L"18d270d2-7eef-462e-bdde-34295c0bad2f";
// The property "SelectedWorkspace" exchanges this GUID and the next one with the dialog, to tell
// whether the import goes into the current workspace or into a new one.
constexpr wchar_t currentWorkspace[] = L"b3aaf711-7cd4-41a2-8764-c1ee824e3838";
constexpr wchar_t newWorkspace[] = L"0397f6ce-1ecb-4827-a126-96cbd24755ee";

// State of the current import. A process runs only one import at a time.
_ICmnUI_FrameWrkMgr* importManager = nullptr;
// Set by BrowseWorkspaceFile and ShowDialog. It may be null, so the methods that the dialog calls
// test it before use.
IWorkspaceManager* workspaces = nullptr;
Str importPath;

[[maybe_unused]] DataSourceFactory<WImportWorkspaceDS> importFactory(L"frame");

// Needs importManager, so BrowseWorkspaceFile or ShowDialog must have run before.
WUserUIConfig& UserConfig() { return importManager->GetFrameWorkMgrPriv()->GetUserUIConfig(); }

// Gives the text for the current UI language and sets no other language.
TmsUtils::MultiLanguageString InUILanguage(const Str& text) {
    TmsUtils::MultiLanguageString texts;
    texts.SetLangString(
        TmsUtils::MultiLanguageString::GetLanguageFromLANGID(IGLB_UILanguage::GetInst().GetLangID()), text);
    return texts;
}

void ShowImportError() {
    TmsComponent::MessageMgr::ShowMessage(Framework::Resources::GetString(kLoadErrorText));
}

// Lets only one program of the user save an import at a time. If another program hangs while it saves, saves
// anyway after a minute.
void SaveAfterImport() {
    constexpr DWORD patience = 60000;
    const HANDLE mutex = CreateMutexW(nullptr, FALSE, L"WImportWorkspaceDSMutex");
    // The mutex is created without an owner, so this wait is what acquires it. After a timeout
    // another program still owns it, and then it must not be released here.
    const bool isHeld = WaitForSingleObject(mutex, patience) == WAIT_OBJECT_0;
    SaveDocumentOrShowError(*importManager);
    if (isHeld) ReleaseMutex(mutex);
    CloseHandle(mutex);
}

}  // namespace

// The strings are the names by which the dialog reaches these methods. The calls of
// UpdateListeners below repeat some of them, so a renamed property must be changed there too.
void WImportWorkspaceDS::FillDataSourceMap() {
    using DS = WImportWorkspaceDS;
    RegisterMethod<&DS::OnImportWorkspace>(L"OnImportWorkspace");
    RegisterMethod<&DS::OnCancel>(L"OnCancel");
    RegisterXmlNodeProperty<&DS::FillImportTree>(L"FillImportTree");
    RegisterProperty<&DS::GetWorkspaces>(L"GetWorkspaces");
    RegisterIntProperty<&DS::GetIsAllowedImport>(L"IsAllowedImport");
    RegisterIntProperty<&DS::GetIsAllowedChanges>(L"IsAllowedChanges");
    RegisterXmlNodeProperty<&DS::GetCheckedTreeItems, &DS::SetCheckedTreeItems>(L"CheckedTreeItems");
    RegisterStringProperty<&DS::GetWorkspaceName, &DS::SetWorkspaceName>(L"WorkspaceName");
    RegisterStringProperty<&DS::GetWorkspaceDescription, &DS::SetWorkspaceDescription>(
        L"WorkspaceDescription");
    RegisterStringProperty<&DS::GetSelectedWorkspace, &DS::SetSelectedWorkspace>(L"SelectedWorkspace");
    RegisterReadWriteProperty<&DS::GetSelectedBaseWorkspace, &DS::SetSelectedBaseWorkspace>(
        L"SelectedBaseWorkspace");
}

// Returns false if there is no workspace manager or the user cancels. In both cases importPath
// keeps its former value.
bool WImportWorkspaceDS::BrowseWorkspaceFile(_ICmnUI_FrameWrkMgr* manager) {
    importManager = manager;
    workspaces = manager->GetInterface<IWorkspaceManager>();
    if (!workspaces) return false;
    // The initial file name contains the folder, so that the file dialog starts there.
    const Str pattern = SystemIO::Path::Combine(workspaces->GetFilesFolder(), L"*.tmws");
    const Str filter = Framework::Resources::GetString(L"1217a1c0-a515-467e-b16f-3ce904bc6184");
    CFileDialog question(TRUE, L"tmws", pattern, OFN_HIDEREADONLY, filter);
    if (question.DoModal() != IDOK) return false;
    importPath = Str(question.GetPathName());
    workspaces->RememberFilesFolder(SystemIO::Path::GetFolderName(importPath));
    return true;
}

// Does not set importPath: the dialog reads the file that BrowseWorkspaceFile has stored, so that
// call must come first.
void WImportWorkspaceDS::ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager) {
    importManager = manager;
    workspaces = manager->GetWorkspaceManager();
    DataContext own(context, L"ImportWorkspace", nullptr);
    if (IUserInterfaceMgr* const userInterface = own.GetUIMgr())
        userInterface->ShowDialog(importDialog, &own);
}

// The chosen file

WXmlNode WImportWorkspaceDS::FillImportTree() {
    if (!TmsPlatform::Guarded([this] { return workspaces && ReadFile(); })) {
        // Even a failed read can leave the names from the file in the settings, and these choose
        // the message. If both names match this application but VerifyTMWSAppInfo rejects the
        // file, the user is told that the file is newer. A file of another application gets the
        // general load error, unless its format is newer.
        const bool isOurs = importManager && settings.applicationName == importManager->GetAppName() &&
                            settings.frameworkName == importManager->GetFrameWrkName();
        const bool isNewer = (isOurs && !importManager->VerifyTMWSAppInfo(settings)) ||
                             TmsUtils::HasNewerFormat(WorkspaceFile(importPath));
        TmsComponent::MessageMgr::ShowMessage(
            Framework::Resources::GetString(isNewer ? newerError : kLoadErrorText));
        Framework::CloseDialogOf(*this, importDialog, IUserInterfaceMgr::CloseAtOnce);
        return {};
    }
    BuildTree();
    return tree.GetCopy();
}

// Clears the results of an earlier read first. After a failed read, workspaceFile is empty and
// isLegacyExport is false, which Import takes as a sign that there is nothing to import.
bool WImportWorkspaceDS::ReadFile() {
    settings = {};
    workspaceFile.reset();
    isLegacyExport = false;
    return SystemIO::Path::HasExtension(importPath, L".xslt") ? ReadLegacyExport() : ReadWorkspaceFile();
}

bool WImportWorkspaceDS::ReadWorkspaceFile() {
    if (workspaces->ReadExportSettings(importPath, settings) != 0 ||
        !importManager->VerifyTMWSAppInfo(settings))
        return false;
    // Prefers the captions that the running application shows for its bars. A bar that it does not
    // know keeps the caption from the file.
    WCmnUI_BarDataMgr& barManager = *importManager->GetBarDataMgr();
    for (auto* const bars : {&settings.toolbars, &settings.statusBars, &settings.menuBars})
        for (auto& bar : *bars)
            if (Framework::Internal::IBarData* const live = barManager.GetBarData(bar.guid))
                bar.caption = live->GetCaption();
    // Comes last, so that a rejected file never counts as read.
    workspaceFile.emplace(importPath);
    return true;
}

// Reads a style sheet that carries a whole uiConfig element inside its export data. Such a file
// has no export settings of its own, so they are derived from the elements found.
bool WImportWorkspaceDS::ReadLegacyExport() {
    WXmlDoc exported;
    if (!exported.Load(importPath)) {
        TmsComponent::MessageMgr::ShowError(Framework::Resources::GetString(kLoadErrorText));
        return false;
    }
    const WXmlNode info = exported.GetRootNode().GetNode(L"//uiConfig/applicationInfo");
    // Filled before the check below, because FillImportTree compares these names when this method
    // returns false.
    settings.applicationName = info.Attribute(L"@name").GetString();
    settings.frameworkName = info.Attribute(L"@framework").GetString();
    settings.version = info.Attribute(L"@version").GetString();
    if (!info.IsValid() || settings.applicationName != importManager->GetAppName() ||
        settings.frameworkName != importManager->GetFrameWrkName())
        return false;

    // The next search uses the prefix "export", which must be made known to the document first.
    exported.SetSelectionNamespaces(ExportNamespaces());
    const WXmlNode config = exported.GetRootNode().GetNode(L"//export:data/uiConfig");
    if (!config.IsValid()) return false;
    for (const WXmlNode& bar : config.GetNodes(L"commandBars/commandBarData")) ReadLegacyBar(bar);
    settings.shortcutKeys = config.DoesNodeExist(L"shortcutKeyTables");
    settings.layout = true;
    isLegacyExport = true;
    return true;
}

// Sorts one bar into the lists of the settings. The running application supplies caption and type
// if it knows the bar; otherwise they come from the file, but just for bars that the user has
// created.
void WImportWorkspaceDS::ReadLegacyBar(const WXmlNode& bar) {
    const Str guid = bar.Attribute(L"@guid").GetString();
    Str caption, type;
    if (Framework::Internal::IBarData* const live = importManager->GetBarDataMgr()->GetBarData(guid)) {
        if (live->IsFlyout()) {  // a flyout is not listed, but imported with the bars that open it
            settings.flyoutBars.emplace_back(guid, live->GetType());
            return;
        }
        caption = live->GetCaption();
        // The status bar is recognized by its GUID, whatever type the live bar reports.
        type = guid == kStatusBar ? Str(L"statusbar") : live->GetType();
    } else if (bar.Attribute(L"@userCreated").GetBool()) {
        caption = bar.Attribute(L"@userCaption").GetString();
        type = bar.Attribute(L"@type").GetString(L"toolbar");
    }
    // The caption is still empty for a bar that is neither known to the application nor created by
    // the user. Without a caption it could not be shown in the tree, so it is left out.
    if (caption.IsEmpty()) return;
    // A type other than "statusbar" and "menubar" counts as a toolbar.
    auto& bars = type == L"statusbar" ? settings.statusBars
                 : type == L"menubar" ? settings.menuBars
                                      : settings.toolbars;
    // Marked as selected, because BuildTree skips bars that are not.
    bars.push_back({true, guid, caption});
}

// Offers the parts that the file contains, in the order of the calls below. The nodes of the
// single parts are kept as members, since SelectCheckedItems later asks the tree for their check
// marks. A part that the file lacks gets an empty node, which also replaces the node of an earlier
// file.
void WImportWorkspaceDS::BuildTree() {
    const WXmlNode top = tree.Restart();
    const auto addBars = [&](const std::vector<WorkspaceFileExportSettings::Bar>& bars, const wchar_t* text) {
        if (bars.empty()) return;
        const WXmlNode group = tree.AddGroup(top, text);
        for (const auto& bar : bars)
            if (bar.selected) tree.AddItem(group, bar.caption, bar.guid);
    };
    applicationPart = settings.applicationPart ? tree.AddApplicationPart(top) : WXmlNode();
    layout = settings.layout ? tree.AddGroup(top, tree.layoutText) : WXmlNode();
    addBars(settings.menuBars, tree.menuBarsText);
    shortcutKeys = settings.shortcutKeys ? tree.AddGroup(top, tree.shortcutKeysText) : WXmlNode();
    // Gets no child items, in contrast to menu bars and toolbars: status bars are imported all
    // together or not at all.
    statusBars = settings.statusBars.empty() ? WXmlNode() : tree.AddGroup(top, statusBarsText);
    addBars(settings.toolbars, tree.toolbarsText);
}

// The import

void WImportWorkspaceDS::OnImportWorkspace() {
    const UTL_WaitCursorObject wait;
    if (!workspaces) return;
    // Checked before MakeNewWorkspace, so that an unreadable file does not leave a new workspace
    // behind without any import.
    if (!IsStillReadable()) {
        ShowImportError();
        IAppEventBroadcaster::Announce(L"ImportWorkspaceDone", false);
        return OnCancel();
    }
    // Leaves the dialog open and announces nothing, so the user can, for example, enter another
    // name and try again.
    if (intoNew && !MakeNewWorkspace()) return;
    SelectCheckedItems();
    bool isImported = false;
    // After an exception isImported is still false, and the steps below run all the same:
    // listeners learn the result and the dialog closes.
    try {
        isImported = Import();
    } catch (...) {
        TmsPlatform::LogCaught();
        ShowImportError();
    }
    IAppEventBroadcaster::Announce(L"ImportWorkspaceDone", isImported);
    OnCancel();
}

// The file may have been deleted since the dialog has read it.
bool WImportWorkspaceDS::IsStillReadable() const {
    // Loads the content just as a test and discards it. Import loads the file again.
    WXmlDoc content;
    try {
        return workspaceFile ? workspaceFile->LoadUIConfigIntoXML(content) : content.Load(importPath);
    } catch (const Str&) {
        return false;
    }
}

// Also ends a finished import. Resets the user's entries, so that the next import starts with a
// new workspace as target and with an empty name and description.
void WImportWorkspaceDS::OnCancel() {
    name = description = {};
    intoNew = true;
    Framework::CloseDialogOf(*this, importDialog, IUserInterfaceMgr::CloseAtOnce);
}

// Creates the new workspace and switches to it. False: this has failed, and the import must not go on,
// because it would change the current workspace instead.
bool WImportWorkspaceDS::MakeNewWorkspace() {
    // Saves first, because the new workspace may be a copy of the current one.
    if (!SaveOrShowError(*importManager)) return false;
    // Trimmed in the same way as in GetIsAllowedImport, so the name that was checked is the name
    // that is used.
    const Str target = Str(name).Trim();
    if (workspaces->CreateWorkspace(target, base, InUILanguage(target), InUILanguage(description)) != 0) {
        TmsComponent::MessageMgr::ShowWarning(Framework::Resources::GetString(kWorkspaceNotMadeText));
        return false;
    }
    if (workspaces->SwitchTo(target, true, true) == 0) return true;
    workspaces->OnSwitchFailed(target);
    return false;
}

// Overwrites the settings: up to here they tell what the file offers, from here on what the user
// wants. Must therefore run before Import.
void WImportWorkspaceDS::SelectCheckedItems() {
    const auto isChecked = [&](const Str& guid) {
        // GUIDs may be written in upper or lower case, so the comparison ignores case.
        return std::ranges::any_of(tree.GetChecked(),
                                   [&](const auto& item) { return EqualsNoCase(item.first, guid); });
    };
    for (auto* const bars : {&settings.toolbars, &settings.menuBars})
        for (auto& bar : *bars) bar.selected = isChecked(bar.guid);
    const bool withStatusBars = tree.IsChecked(statusBars);  // one check box for all status bars
    for (auto& bar : settings.statusBars) bar.selected = withStatusBars;
    settings.layout = tree.IsChecked(layout);
    settings.applicationPart = tree.IsChecked(applicationPart);
    settings.shortcutKeys = tree.IsChecked(shortcutKeys);
}

// False: the import has not begun, because the file cannot be read or the present layout cannot be saved.
// True: the import was attempted, but may have failed.
bool WImportWorkspaceDS::Import() {
    if (!workspaceFile && !isLegacyExport) return false;
    // Stores the present layout now. If it were stored later, it would overwrite the imported one.
    if (!SaveOrShowError(*importManager)) return false;
    if (!workspaceFile) {
        // Lives until the return, so it spans both the import and the saving after it.
        const WorkspaceChange change(*workspaces);
        if (UserConfig().ImportLegacyWorkspace(settings, importPath))
            SaveAfterImport();
        else
            ShowImportError();
        return true;
    }
    WXmlDoc incoming;
    // Loaded before anything is imported, so that an unreadable configuration changes nothing in
    // the workspace.
    if (!workspaceFile->LoadUIConfigIntoXML(incoming)) return false;
    workspaces->ImportHostData(*workspaceFile);
    WCmnUI_FrameWrkMgr::RegisterIconResources(workspaces);
    const WorkspaceChange change(*workspaces);
    if (settings.applicationPart) workspaces->ImportApplicationPart(workspaceFile->GetPath());
    if (UserConfig().ImportWorkspace(settings, incoming)) SaveAfterImport();
    return true;
}

// The target workspace

void WImportWorkspaceDS::RefillWorkspaceNames() {
    workspaceNames.RemoveAll();
    if (!workspaces) return;
    unsigned long long index = 0;
    for (const WorkspaceFile& file : workspaces->GetWorkspaceFiles())
        workspaceNames.AddItem(workspaces->GetWorkspaceDisplayName(file.name), ++index, file.name);
}

WCmnUI_List WImportWorkspaceDS::GetWorkspaces() {
    RefillWorkspaceNames();
    return workspaceNames;
}

// Does not check whether the name is in use: that is reported after the user has confirmed.
int WImportWorkspaceDS::GetIsAllowedImport() { return !intoNew || IsWorkspaceName(Str(name).Trim()); }

// While the current workspace is the target, its own name is shown. The typed name stays stored
// and reappears when the user switches back to a new workspace.
Str WImportWorkspaceDS::GetWorkspaceName() {
    return intoNew || !workspaces ? name : workspaces->GetWorkspaceDisplayName(workspaces->GetCurrent());
}

void WImportWorkspaceDS::SetWorkspaceName(const Str& newName) {
    name = newName;
    UpdateListeners(L"IsAllowedImport");
}

Str WImportWorkspaceDS::GetWorkspaceDescription() {
    return intoNew || !workspaces ? description : workspaces->GetDescription(workspaces->GetCurrent());
}

Str WImportWorkspaceDS::GetSelectedWorkspace() { return intoNew ? newWorkspace : currentWorkspace; }

void WImportWorkspaceDS::SetSelectedWorkspace(const Str& choice) {
    // Any value other than the GUID of the current workspace means a new one.
    intoNew = choice != currentWorkspace;
    // The dialog must read these properties again when the target changes. If another getter
    // starts to depend on intoNew, its property belongs in this list.
    UpdateListeners(
        L"WorkspaceName,IsAllowedImport,IsAllowedChanges,SelectedWorkspace,WorkspaceDescription,"
        L"SelectedBaseWorkspace");
}

// Preselects the current workspace as the base of a new one. Reading this property also fills the
// member base, so MakeNewWorkspace has a base even if the user never picks one. If the current
// workspace is not in the list, returns an empty item and leaves base as it was.
WCmnUI_ListItem WImportWorkspaceDS::GetSelectedBaseWorkspace() {
    RefillWorkspaceNames();
    const WCmnUI_ListItem* const current =
        workspaces ? workspaceNames.FindByDataString(workspaces->GetCurrent(), false) : nullptr;
    if (!current) return {};
    workspaces->GetBaseValue(current->GetDataString(), base);
    return *current;
}

// Stores the choice in base, which MakeNewWorkspace passes on. Without a workspace manager, does
// nothing.
void WImportWorkspaceDS::SetSelectedBaseWorkspace(const WCmnUI_ListItem& item) {
    if (workspaces) workspaces->GetBaseValue(item.GetDataString(), base);
}
