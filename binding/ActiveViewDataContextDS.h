#pragma once

#include <memory>

#include "binding/IDataBind.h"
#include "binding/IDataContext.h"

// The data context of the active document view.
class ActiveViewDataContextDS : public DataSource<ActiveViewDataContextDS> {
public:
    void FillDataSourceMap();

    IDataContext* GetActiveViewDataContext() const { return current; }
    void put_ActiveViewDataContext(IDataContext* const& context);
    void OnContextGone(IDataContext* context);
    void AnnounceAgain();  // though it is the same as before
    // What stands in while no document view is active.
    IDataContext* GetDefaultDataContext() const { return defaultContext; }
    void SetDefaultDataContext(IDataContext* context) { defaultContext = context; }

private:
    IDataContext* current = nullptr;
    IDataContext* defaultContext = nullptr;
};

namespace Framework {

// The data source of this class that the context finds, or null.
template <class X>
X* FindDataSource(IDataContext* context) {
    IDataSource* const found = context ? context->GetDataSource(X::GetRegisteredDataSourceName()) : nullptr;
    auto* const base = dynamic_cast<IDataSourceBase*>(found);
    return base ? dynamic_cast<X*>(base->GetDataSourceBase()) : nullptr;
}

// Null when the context has no such data source.
std::unique_ptr<IDataBind<IDataContext*>> MakeActiveViewDataContextBind(IDataContext* context);

}  // namespace Framework
