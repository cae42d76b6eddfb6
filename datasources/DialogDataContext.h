#pragma once

#include "binding/DataContext.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Guid.h"

// A data context for showing a dialog once. Owns the data source to which the dialog binds.
template <class X>
class DialogDataContext : public DataContext {
public:
    DialogDataContext(IDataContext* parent, const wchar_t* name)
        : DataContext(parent, name, nullptr),
          source(dynamic_cast<X*>(AddDataSource(X::CreateDataSourceInstance(GetDataSourceProvider())))) {}

    X* GetSource() const { return source; }  // null: the data source could not be added

private:
    X* source;
};

namespace Framework {

// Shows a dialog in the data context of `source`; a modal dialog has closed when the function returns. If the
// dialog is open already, only brings it to the front, unless it is disabled. Returns the dialog's GUID, or
// an empty text if the dialog was open already or cannot be shown.
TmsStringT<wchar_t> ShowDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog);
// Closes the dialog that was opened in the source's data context. If it is not open there, closes the same
// dialog of another frame, unless several frames show it.
void CloseDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog, IUserInterfaceMgr::CloseCode code);

}  // namespace Framework
