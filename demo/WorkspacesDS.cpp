/*
 * Lists the workspaces as XML items for a menu, and switches to the one that is chosen. GetList
 * numbers the items in the order of GetWorkspaceFiles, and SwitchTo uses such a number as an index
 * into a newly read list, so both depend on the same order. Methods that may change the list or
 * the current workspace then tell the listeners of "List".
 */
#include "demo/WorkspacesDS.h"

#include "binding/IDataContext.h"
#include "core/Customize.h"
#include "core/IFrameWrkMgr.h"

static DataSourceFactory<WorkspacesDS> workspacesDSFactory(L"frame");

namespace {

IWorkspaceManager& Workspaces() { return *GetFrameworkManager()->GetInterface<IWorkspaceManager>(); }

}  // namespace

void WorkspacesDS::FillDataSourceMap() {
    RegisterXmlNodeProperty<&WorkspacesDS::GetList>(L"List");
    RegisterUIntProperty<&WorkspacesDS::GetChosen, &WorkspacesDS::SwitchTo>(L"Chosen");
    RegisterMethod<&WorkspacesDS::OnNew>(L"OnNew");
    RegisterMethod<&WorkspacesDS::OnExport>(L"OnExport");
    RegisterMethod<&WorkspacesDS::OnImport>(L"OnImport");
}

WXmlNode WorkspacesDS::GetList() {
    WXmlDoc document;
    document.LoadFromString(L"<placeholderData/>");
    int index = 0;
    for (const WorkspaceFile& file : Workspaces().GetWorkspaceFiles()) {
        const bool isCurrent = file.name == Workspaces().GetCurrent();
        const WXmlNode item = document.GetRootNode().CreateChild(L"itemData");
        item.Attribute(L"@type").SetString(L"checkButton");
        item.Attribute(L"@text").SetString(Workspaces().GetWorkspaceDisplayName(file.name));
        item.Attribute(L"@check").SetBool(isCurrent);
        item.Attribute(L"@radio").SetBool(isCurrent);
        // The first item gets 0, so the numbers match the indexes that SwitchTo expects.
        item.Attribute(L"@placeholderCommandID").SetInt(index++);
    }
    return document.GetRootNode();
}

void WorkspacesDS::SwitchTo(unsigned index) {
    // A copy of its own, because the name is still needed after the switch, if that has failed.
    const std::vector<WorkspaceFile> files = Workspaces().GetWorkspaceFiles();
    // The list may have become shorter since the menu was built. Choosing the current workspace
    // changes nothing.
    if (index >= files.size() || files[index].name == Workspaces().GetCurrent()) return;
    if (Workspaces().SwitchTo(files[index].name, 1, 1) != 0) Workspaces().OnSwitchFailed(files[index].name);
    // Also needed after a failure: GetList then marks whichever workspace is current now.
    UpdateListeners(L"List");
}

void WorkspacesDS::OnNew() {
    Framework::Internal::Customize().NewWorkspace();
    UpdateListeners(L"List");
}
void WorkspacesDS::OnExport() {
    Framework::Internal::Customize().ShowExportWorkspaceDialog(GetDataContext());
}
void WorkspacesDS::OnImport() {
    Framework::Internal::Customize().ShowImportWorkspaceDialog(GetDataContext());
    UpdateListeners(L"List");
}
