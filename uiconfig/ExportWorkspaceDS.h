#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery/data-source.h"
#include "uiconfig/WorkspaceItemTree.h"

class IDataContext;
class _ICmnUI_FrameWrkMgr;

// The dialog that writes parts of the workspace to a file.
class WExportWorkspaceDS : public AppEventListener, public DataSource<WExportWorkspaceDS> {
public:
    using Str = TmsStringT<wchar_t>;

    static void ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager);

    void FillDataSourceMap();

private:
    void OnExportWorkspace();
    void OnCancel() {}  // the dialog closes by itself
    WXmlNode FillExportTree();
    WXmlNode GetCheckedTreeItems() { return tree.GetCopy(); }
    void SetCheckedTreeItems(const WXmlNode& item) { tree.OnItemReported(item); }
    void Export(const Str& path);

    WorkspaceItemTree tree{L"WExportWorkspaceDS"};
    // The entries of `tree` for these parts of the workspace. Invalid: the dialog does not offer the part.
    WXmlNode applicationPart, toolbars, menuBars, statusBar, shortcutKeys, layout;
};
