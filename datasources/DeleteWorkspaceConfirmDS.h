#pragma once

#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

// Asks whether a workspace may be deleted. Whoever asks adds it to a data context first.
class WDeleteWorkspaceConfirmDS : public DataSource<WDeleteWorkspaceConfirmDS> {
public:
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    Result ShowDeleteConfirmationDialog(bool newDefaultWorkAsCurrentVisible);

private:
    TmsStringT<wchar_t> GetQuestion();  // names the current one, which would go
    int GetDefaultWorkAsCurrentVisible() const { return defaultWorkAsCurrentVisible; }
    void OnDelete();
    void OnCancel();

    bool defaultWorkAsCurrentVisible = false;
    Result result = IUserInterfaceMgr::CloseWithCancel;
};
