#pragma once

#include <optional>

#include "binding/List.h"
#include "core/AppEventListener.h"
#include "platform/bindery/data-source.h"
#include "platform/kernel/files.h"
#include "platform/utils/workspace.h"
#include "uiconfig/WorkspaceItemTree.h"

class IDataContext;
class _ICmnUI_FrameWrkMgr;

// The dialog that imports parts of another workspace into the current one or into a new one.
class WImportWorkspaceDS : public AppEventListener, public DataSource<WImportWorkspaceDS> {
public:
    using Str = TmsStringT<wchar_t>;

    static bool BrowseWorkspaceFile(_ICmnUI_FrameWrkMgr* manager);  // true: the user chose a file
    static void ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager);

    void FillDataSourceMap();

private:
    void OnImportWorkspace();
    void OnCancel();
    WXmlNode FillImportTree();
    WCmnUI_List GetWorkspaces();
    int GetIsAllowedImport();
    int GetIsAllowedChanges() { return intoNew; }
    WXmlNode GetCheckedTreeItems() { return tree.GetCopy(); }
    void SetCheckedTreeItems(const WXmlNode& item) { tree.OnItemReported(item); }
    Str GetWorkspaceName();
    void SetWorkspaceName(const Str& newName);
    Str GetWorkspaceDescription();
    void SetWorkspaceDescription(const Str& newDescription) { description = newDescription; }
    Str GetSelectedWorkspace();
    void SetSelectedWorkspace(const Str& choice);
    WCmnUI_ListItem GetSelectedBaseWorkspace();
    void SetSelectedBaseWorkspace(const WCmnUI_ListItem& item);

    bool ReadFile();
    bool ReadWorkspaceFile();
    bool ReadLegacyExport();
    void ReadLegacyBar(const WXmlNode& bar);
    void BuildTree();
    bool MakeNewWorkspace();
    void SelectCheckedItems();
    bool IsStillReadable() const;
    bool Import();
    void RefillWorkspaceNames();

    Str name, base, description;  // of the new workspace
    bool intoNew = true;
    WorkspaceItemTree tree{L"WImportWorkspaceDS"};
    WXmlNode applicationPart, layout, shortcutKeys, statusBars;  // check boxes in `tree`; invalid: not shown
    WCmnUI_List workspaceNames;
    WorkspaceFileExportSettings settings;
    std::optional<WorkspaceFile> workspaceFile;
    bool isLegacyExport = false;  // true: the file is a style sheet, the format of older versions
};
