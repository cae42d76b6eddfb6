#pragma once

#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

// Remembers how the last dialog of its data context ended. The dialog is closed by its own buttons.
class ModalResultDS : public DataSource<ModalResultDS> {
public:
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    TmsStringT<wchar_t> GetResultAsString() const;

    // For programs; the library itself never calls these.
    Result GetResult() const { return result; }

private:
    void OnOk() { result = IUserInterfaceMgr::CloseWithOK; }
    void OnCancel() { result = IUserInterfaceMgr::CloseWithCancel; }

    Result result = IUserInterfaceMgr::CloseAtOnce;
};
