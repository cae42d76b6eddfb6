/*
 * Serves a menu in which the user switches, creates, deletes, exports and imports workspaces.
 * GetList numbers the workspaces, and SwitchTo takes such a number, so both rely on the same order
 * of GetWorkspaceFiles. Deletion and import run in two steps: a dialog first, then a task queued
 * with the UI manager and kept in `reload`. An import is reported by the event
 * ImportWorkspaceDone, which sets `imported` while OnImport runs its dialog. Commands that may
 * change the workspaces notify the listeners of List and MayDelete.
 */
#include "datasources/WorkspacesDS.h"

#include <filesystem>

#include "binding/IDataContext.h"
#include "core/Customize.h"
#include "core/IFrameWrkMgr.h"
#include "datasources/DeleteWorkspaceConfirmDS.h"
#include "datasources/DialogDataContext.h"
#include "platform/bindery/provider.h"
#include "platform/host.h"
#include "platform/resources.h"

namespace {

const DataSourceFactory<Framework::WorkspacesDS> workspacesFactory(L"frame");

constexpr wchar_t shippedWorkspace[] = L"Default";  // replaces a deleted workspace

// Returns null if the program has no workspaces to choose from.
IWorkspaceManager* FindWorkspaces() {
    ICmnUI_FrameWrkMgr* const manager = GetFrameworkManager();
    return manager ? manager->GetInterface<IWorkspaceManager>() : nullptr;
}

}  // namespace

namespace Framework {

void WorkspacesDS::FillDataSourceMap() {
    RegisterXmlNodeProperty<&WorkspacesDS::GetList>(L"List");
    RegisterUIntProperty<&WorkspacesDS::GetChosen, &WorkspacesDS::SwitchTo>(L"Chosen");
    RegisterMethod<&WorkspacesDS::OnNew>(L"OnNew");
    RegisterIntProperty<&WorkspacesDS::MayDelete>(L"MayDelete");
    RegisterMethod<&WorkspacesDS::OnDelete>(L"OnDelete");
    RegisterMethod<&WorkspacesDS::OnExport>(L"OnExport");
    RegisterMethod<&WorkspacesDS::OnImport>(L"OnImport");
}

void WorkspacesDS::InitEventMap() {
    if (BeginEventMap()) Listen<&WorkspacesDS::OnImported>(L"ImportWorkspaceDone", this);
}

WXmlNode WorkspacesDS::GetList() {
    WXmlDoc document;
    document.LoadFromString(L"<placeholderData/>");
    IWorkspaceManager* const workspaces = FindWorkspaces();
    if (!workspaces) return document.GetRootNode();
    int index = 0;
    for (const WorkspaceFile& file : workspaces->GetWorkspaceFiles()) {
        const bool isCurrent = file.name == workspaces->GetCurrent();
        const WXmlNode item = document.GetRootNode().CreateChild(L"itemData");
        item.Attribute(L"@type").SetString(L"checkButton");
        item.Attribute(L"@text").SetString(ToMenuText(workspaces->GetWorkspaceDisplayName(file.name)));
        item.Attribute(L"@check").SetBool(isCurrent);
        item.Attribute(L"@radio").SetBool(isCurrent);
        // The position in GetWorkspaceFiles, counted from 0, which SwitchTo uses as its index.
        item.Attribute(L"@placeholderCommandID").SetInt(index++);
    }
    return document.GetRootNode();
}

void WorkspacesDS::SwitchTo(unsigned index) {
    IWorkspaceManager* const workspaces = FindWorkspaces();
    if (!workspaces) return;
    const std::vector<WorkspaceFile> files = workspaces->GetWorkspaceFiles();
    // The files were read anew, so a number from an older menu may be out of range.
    if (index >= files.size() || files[index].name == workspaces->GetCurrent()) return;
    // SwitchTo returns 0 on success. The listeners are notified after a failure too.
    if (workspaces->SwitchTo(files[index].name, 1, 1) != 0) workspaces->OnSwitchFailed(files[index].name);
    UpdateListeners(L"List,MayDelete");
}

void WorkspacesDS::OnNew() {
    Internal::Customize().NewWorkspace();
    UpdateListeners(L"List,MayDelete");
}
// The default workspace itself can't be deleted, and it must have a file, because DeleteCurrent
// switches to it.
int WorkspacesDS::MayDelete() {
    IWorkspaceManager* const workspaces = FindWorkspaces();
    return workspaces && workspaces->GetCurrent() != shippedWorkspace &&
           workspaces->FindWorkspaceFile(shippedWorkspace);
}
// Deletes the workspace in a task, so that the menu that led here can close first.
void WorkspacesDS::OnDelete() {
    DialogDataContext<WDeleteWorkspaceConfirmDS> question(GetDataContext(), L"WDeleteWorkspaceConfirmDS");
    // The checks run in this order, so the user is asked only if the current workspace can be
    // deleted.
    if (!MayDelete() || !question.GetSource() ||
        question.GetSource()->ShowDeleteConfirmationDialog(true) != IUserInterfaceMgr::CloseWithOK)
        return;
    reload = GetDataContext()->GetUIMgr()->QueueUITask(std::function<void()>([this] { DeleteCurrent(); }));
}
void WorkspacesDS::DeleteCurrent() {
    IWorkspaceManager* const workspaces = FindWorkspaces();
    if (!workspaces) return;
    // Must be read before the switch, after which another workspace is current.
    const TmsStringT<wchar_t> folder = workspaces->GetWorkspaceFolder();
    // A failed switch ends the deletion here, before the folder is removed.
    if (workspaces->SwitchTo(shippedWorkspace, 1, 1) != 0)
        return workspaces->OnSwitchFailed(shippedWorkspace);
    // With an error code, remove_all reports a failed deletion without throwing, and the user gets
    // a warning.
    std::error_code error;
    std::filesystem::remove_all(TmsKernel::NativePath(folder.AsView()), error);
    if (error) TmsComponent::MessageMgr::ShowWarning(Resources::GetString(L"tmsfrmwk_delete_failed"));
    UpdateListeners(L"List,MayDelete");
}

void WorkspacesDS::OnExport() { Internal::Customize().ShowExportWorkspaceDialog(GetDataContext()); }

// Shows the import dialog. After an import, the workspace is reloaded in a task, so that the menu that led
// here can close first.
void WorkspacesDS::OnImport() {
    // Cleared so that an earlier import does not count if the user cancels this dialog.
    imported = false;
    Internal::Customize().ShowImportWorkspaceDialog(GetDataContext());
    if (imported)
        reload = GetDataContext()->GetUIMgr()->QueueUITask(
            std::function<void()>([] { GetFrameworkManager()->WorkSpaceChanged(0, 1); }));
    UpdateListeners(L"List,MayDelete");
}

}  // namespace Framework
