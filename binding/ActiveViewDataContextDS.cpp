/*
 * Keeps the data context of the active view as a property that others can bind to. A new value is
 * stored first and then announced, so listeners already read the new one. When a context shuts
 * down, the default context takes its place.
 */
#include "binding/ActiveViewDataContextDS.h"

#include "binding/DataBind.h"
#include "platform/utils/exceptions.h"

void ActiveViewDataContextDS::FillDataSourceMap() {
    RegisterReadWriteProperty<&ActiveViewDataContextDS::GetActiveViewDataContext,
                              &ActiveViewDataContextDS::put_ActiveViewDataContext>(L"ActiveViewDataContext");
}

void ActiveViewDataContextDS::put_ActiveViewDataContext(IDataContext* const& context) {
    // Nothing is announced for an unchanged value, so a listener that writes it back starts no
    // second round.
    if (context == current) return;
    current = context;
    AnnounceActiveView();
}

void ActiveViewDataContextDS::OnContextShutdown(IDataContext* context) {
    // Cleared first: if the same context is also the current one, the next line then sets null
    // instead of a context that is going away.
    if (defaultContext == context) defaultContext = nullptr;
    if (current == context) put_ActiveViewDataContext(defaultContext);
}

// Exceptions of listeners are only logged: views have to open and close regardless.
void ActiveViewDataContextDS::AnnounceActiveView() {
    TmsPlatform::CallProgram(L"A listener of the active view",
                             [this] { UpdateListeners(L"ActiveViewDataContext"); });
}

std::unique_ptr<Framework::IDataBind<IDataContext*>> Framework::MakeActiveViewDataContextBind(
    IDataContext* context) {
    auto* const source = FindDataSource<ActiveViewDataContextDS>(context);
    if (!source) return nullptr;
    auto bind = std::make_unique<WDataBind<IDataContext*>>(context->GetContextName(), source,
                                                           L"ActiveViewDataContext", TwoWay, Immediate);
    bind->Connect(nullptr);
    return bind;
}
