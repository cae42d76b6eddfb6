#pragma once

#include "platform/bindery.h"
#include "platform/host.h"
#include "platform/xml.h"

// The menu of workspaces, and what their dialogs need of the program.
class WorkspacesDS : public DataSource<WorkspacesDS> {
public:
    void FillDataSourceMap();

private:
    WXmlNode GetList();
    unsigned GetChosen() { return 0; }
    void SwitchTo(unsigned index);
    void OnNew();
    void OnExport();
    void OnImport();
    // The dialogs have no list of parts to choose from: all of them are taken.
    void OnExportShown() { SelectAll(L"WExportWorkspaceDS", L"FillExportTree"); }
    void OnImportShown() { SelectAll(L"WImportWorkspaceDS", L"FillImportTree"); }
    void SelectAll(const wchar_t* source, const wchar_t* parts);
};
