#pragma once

#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

// Asks whether to delete the current workspace. Add this data source to a data context before calling
// `ShowDeleteConfirmationDialog`.
class WDeleteWorkspaceConfirmDS : public DataSource<WDeleteWorkspaceConfirmDS> {
public:
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    Result ShowDeleteConfirmationDialog(bool newDefaultWorkAsCurrentVisible);

private:
    TmsStringT<wchar_t> GetQuestion();  // names the current workspace, which is to be deleted
    int GetDefaultWorkAsCurrentVisible() const { return defaultWorkAsCurrentVisible; }
    void OnDelete();
    void OnCancel();

    bool defaultWorkAsCurrentVisible = false;
    Result result = IUserInterfaceMgr::CloseWithCancel;
};
