#pragma once

#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

// Remembers how the last dialog of its data context ended. The dialog's own buttons end it.
class ModalResultDS : public DataSource<ModalResultDS> {
public:
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    Result GetResult() const { return result; }
    TmsStringT<wchar_t> GetResultAsString() const;

private:
    void OnOk() { result = IUserInterfaceMgr::CloseWithOK; }
    void OnCancel() { result = IUserInterfaceMgr::CloseWithCancel; }

    Result result = IUserInterfaceMgr::CloseAtOnce;
};
