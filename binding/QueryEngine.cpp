#include "binding/QueryEngine.h"

#include "binding/ActiveViewDataContextDS.h"
#include "binding/PropertyAccessors.h"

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
    listeners.clear();
    for (auto& [name, followed] : registered) Follow(name, followed, nullptr);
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

void QueryEngine::AddUsedProperty(IDataSource& source, const Str& name) {
    used[{source.GetDataSourceName(), name}] = &source;
}

void QueryEngine::Follow(const Name& name, Followed& followed, IDataSource* source) {
    if (followed.source == source) return;
    const auto destroyed = TmsUtils::MakeDelegate<&Followed::OnSourceDestroyed>(&followed);
    if (IDataSource* const former = std::exchange(followed.source, source)) {
        for (const BindListener& listener : listeners) former->UnRegister(listener, name.second);
        Framework::RemoveDestroyedHandler(*former, destroyed);
    }
    if (!source) return;
    for (const BindListener& listener : listeners) source->Register(listener, name.second);
    Framework::AddDestroyedHandler(*source, destroyed);
}

void QueryEngine::AddListener(const BindListener& listener) {
    for (auto& [name, followed] : registered)
        if (followed.source) followed.source->Register(listener, name.second);
    listeners.push_back(listener);
}

void QueryEngine::RemoveListener(const BindListener& listener) {
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    if (found != listeners.end()) listeners.erase(found);
    for (auto& [name, followed] : registered)
        if (followed.source) followed.source->UnRegister(listener, name.second);
}

void QueryEngine::SynchronizeListeners() {
    for (auto it = registered.begin(); it != registered.end();) {
        if (used.contains(it->first)) {
            ++it;
            continue;
        }
        Follow(it->first, it->second, nullptr);
        it = registered.erase(it);
    }
    for (const auto& [name, source] : used) Follow(name, registered[name], source);
}

void QueryEngine::OnActiveViewChanged() {
    for (auto& [name, followed] : registered) Follow(name, followed, FindDataSource(name.first.c_str()));
}

}  // namespace Bindery
