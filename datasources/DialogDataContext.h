#pragma once

#include "binding/DataContext.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/Guid.h"

// The data context of one showing of a dialog, with the data source that the dialog binds to. Both end with
// the scope.
template <class X>
class DialogDataContext : public DataContext {
public:
    DialogDataContext(IDataContext* parent, const wchar_t* name)
        : DataContext(parent, name, nullptr),
          source(dynamic_cast<X*>(AddDataSource(X::CreateDataSourceInstance(GetDataSourceProvider())))) {}

    X* GetSource() const { return source; }  // null: the context takes none

private:
    X* source;
};

namespace Framework {

// Shows a dialog in the context of the data source behind it. A modal one has ended afterwards. Empty: not
// shown, or it is open already and comes forward.
TmsStringT<wchar_t> ShowDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog);
// Each frame may show its own dialog of one GUID. One that another context shows is found by the GUID alone.
void CloseDialogOf(DataSourceImpl& source, const WCmnUI_Guid& dialog, IUserInterfaceMgr::CloseCode code);

}  // namespace Framework
