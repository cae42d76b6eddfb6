#pragma once

#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/data-source.h"

// Remembers whether the user ended the last dialog with OK or Cancel. The buttons of the dialog have to call
// `OnOk` or `OnCancel`, and to close the dialog themselves.
class ModalResultDS : public DataSource<ModalResultDS> {
public:
    using Result = IUserInterfaceMgr::CloseCode;

    void FillDataSourceMap();

    TmsStringT<wchar_t> GetResultAsString() const;

    // Called by programs that use this library, never by the library itself.
    Result GetResult() const { return result; }

private:
    void OnOk() { result = IUserInterfaceMgr::CloseWithOK; }
    void OnCancel() { result = IUserInterfaceMgr::CloseWithCancel; }

    Result result = IUserInterfaceMgr::CloseAtOnce;
};
