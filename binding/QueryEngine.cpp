#include "binding/QueryEngine.h"

#include "binding/ActiveViewDataContextDS.h"

namespace Bindery {

using Framework::BindListener;

QueryEngine::QueryEngine(IDataContext* context) : context(context) {
    auto* const global = new ObjectGlobal;
    SetGlobal(global);
    global->Release();
}

QueryEngine::~QueryEngine() {
    if (activeViewBind)
        activeViewBind->RemoveListener(TmsUtils::MakeDelegate<&QueryEngine::OnActiveViewChanged>(this));
}

IDataSource* QueryEngine::FindDataSource(const wchar_t* name) {
    IDataSourceProvider* const provider = context->GetDataSourceProvider();
    if (IDataSource* const found = provider ? provider->FindDataSource(name) : nullptr) return found;
    auto bind = Framework::MakeActiveViewDataContextBind(context);
    IDataContext* viewContext = nullptr;
    if (bind) bind->Read(viewContext);
    if (bind && !activeViewBind) {
        activeViewBind = std::move(bind);
        activeViewBind->AddListener(TmsUtils::MakeDelegate<&QueryEngine::OnActiveViewChanged>(this));
    }
    return viewContext ? viewContext->GetDataSource(name) : nullptr;
}

void QueryEngine::ForName(const Str& name, IDataContext* viewContext, Action action,
                          const BindListener& listener) {
    const int dot = name.Find(L'.');
    const Str sourceName = name.Left(dot), property = name.Mid(dot + 1);
    IDataSourceProvider* const provider = context->GetDataSourceProvider();
    IDataSource* source = provider ? provider->FindDataSource(sourceName) : nullptr;
    if (!source && viewContext)
        if (IDataSourceProvider* const view = viewContext->GetDataSourceProvider())
            source = view->FindDataSource(sourceName);
    if (!source) return;
    if (action == Action::Register)
        source->Register(listener, property);
    else
        source->UnRegister(listener, property);
}

static IDataContext* GetActiveView(IDataContext* context) {
    auto* const source = Framework::FindDataSource<ActiveViewDataContextDS>(context);
    return source ? source->GetActiveViewDataContext() : nullptr;
}

void QueryEngine::AddListener(const BindListener& listener) {
    for (const Str& name : registeredNames) ForName(name, GetActiveView(context), Action::Register, listener);
    listeners.push_back(listener);
}

void QueryEngine::RemoveListener(const BindListener& listener) {
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    if (found != listeners.end()) listeners.erase(found);
    for (const Str& name : registeredNames)
        ForName(name, GetActiveView(context), Action::UnRegister, listener);
}

void QueryEngine::SynchronizeListeners() {
    if (usedNames == registeredNames) return;
    IDataContext* const view = GetActiveView(context);
    for (const Str& name : registeredNames)
        if (!usedNames.contains(name))
            for (const BindListener& listener : listeners) ForName(name, view, Action::UnRegister, listener);
    for (const Str& name : usedNames)
        if (!registeredNames.contains(name))
            for (const BindListener& listener : listeners) ForName(name, view, Action::Register, listener);
    registeredNames = usedNames;
}

void QueryEngine::OnActiveViewChanged() {
    auto* const source = Framework::FindDataSource<ActiveViewDataContextDS>(context);
    if (!source) return;
    for (const Str& name : registeredNames)
        for (const BindListener& listener : listeners) {
            ForName(name, source->GetPreviousDataContext(), Action::UnRegister, listener);
            ForName(name, source->GetActiveViewDataContext(), Action::Register, listener);
        }
}

}  // namespace Bindery
