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
    void OnContextShutdown(IDataContext* context);
    void AnnounceActiveView();  // notifies the listeners, even if the context has not changed
    // The context that counts as active while no document view is active. May be null.
    IDataContext* GetDefaultDataContext() const { return defaultContext; }
    void SetDefaultDataContext(IDataContext* context) { defaultContext = context; }

private:
    IDataContext* current = nullptr;
    IDataContext* defaultContext = nullptr;
};

namespace Framework {

// Finds the data source of class X through the context. Null: there is none.
template <class X>
X* FindDataSource(IDataContext* context) {
    IDataSource* const found = context ? context->GetDataSource(X::GetRegisteredDataSourceName()) : nullptr;
    auto* const base = dynamic_cast<IDataSourceBase*>(found);
    return base ? dynamic_cast<X*>(base->GetDataSourceBase()) : nullptr;
}

// Null: the context finds no ActiveViewDataContextDS.
std::unique_ptr<IDataBind<IDataContext*>> MakeActiveViewDataContextBind(IDataContext* context);

}  // namespace Framework
