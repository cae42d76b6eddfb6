/*
 * Resolves the data source names of an expression and keeps the listeners registered at the
 * properties it has read. `BeginEvaluation` empties `used`, reads fill it through
 * `AddUsedProperty`, and `SynchronizeListeners` then brings `registered` in line with it.
 * `MoveListeners` does the actual switch from one source to another, both there and when the
 * active view changes.
 */
#include "binding/QueryEngine.h"

#include "binding/ActiveViewDataContextDS.h"
#include "binding/CallListeners.h"
#include "binding/MissingDataSources.h"

namespace Bindery {

using Framework::BindListener;

QueryEngine::QueryEngine(IDataContext* context)
    : context(TmsUtils::GetWeak(dynamic_cast<DataContext*>(context))) {
    auto* const global = new ObjectGlobal;
    SetGlobal(global);
    // Drops the reference that came with `new`; from here on the engine's own reference keeps the
    // object.
    global->Release();
}

QueryEngine::~QueryEngine() {
    EndLifetime();
    if (activeViewBind)
        activeViewBind->RemoveListener(TmsUtils::MakeDelegate<&QueryEngine::OnActiveViewChanged>(this));
}

IDataSource* QueryEngine::FindDataSource(const wchar_t* name) {
    DataContext* const own = context.Lock();
    if (!own) return nullptr;
    if (IDataSource* const found = own->GetDataSource(name)) return found;
    auto bind = Framework::MakeActiveViewDataContextBind(own);
    IDataContext* viewContext = nullptr;
    if (bind) bind->Read(viewContext);
    // Only the first bind is kept, so the listener is added once. Later lookups make a bind just
    // to read the current view.
    if (bind && !activeViewBind) {
        activeViewBind = std::move(bind);
        activeViewBind->AddListener(TmsUtils::MakeDelegate<&QueryEngine::OnActiveViewChanged>(this));
    }
    IDataSource* const found = viewContext ? viewContext->GetDataSource(name) : nullptr;
    // Records the missing data source. Once it exists, the item with this expression is read again.
    if (!found && IsFirstEvaluation()) Framework::RecordMissingDataSource(own, name);
    return found;
}

void QueryEngine::AddUsedProperty(IDataSource& source, const Str& name) {
    used[{source.GetDataSourceName(), name}].Set(&source);
}

void QueryEngine::MoveListeners(Sources::value_type& entry, IDataSource* source) {
    auto& [name, registeredSource] = entry;
    if (registeredSource == source) return;
    // A source that has been destroyed is already null here, so nothing is unregistered from it.
    if (registeredSource)
        for (const BindListener& listener : listeners) registeredSource->UnRegister(listener, name.second);
    registeredSource.Set(source);
    if (registeredSource)
        for (const BindListener& listener : listeners) registeredSource->Register(listener, name.second);
}

void QueryEngine::AddListener(const BindListener& listener) {
    for (const auto& [name, registeredSource] : registered)
        if (registeredSource) registeredSource->Register(listener, name.second);
    listeners.push_back(listener);
}

void QueryEngine::RemoveListener(const BindListener& listener) {
    const auto found = std::find(listeners.begin(), listeners.end(), listener);
    if (found != listeners.end()) listeners.erase(found);
    for (const auto& [name, registeredSource] : registered)
        if (registeredSource) registeredSource->UnRegister(listener, name.second);
}

void QueryEngine::SynchronizeListeners() {
    hasEvaluated = true;
    // Entries are only emptied here, because erasing them would invalidate the loop's iterator.
    // `erase_if` below removes them, together with sources that were destroyed after they had been
    // read.
    for (auto& entry : registered)
        if (!used.contains(entry.first)) MoveListeners(entry, nullptr);
    for (const auto& [name, source] : used) MoveListeners(*registered.try_emplace(name).first, source);
    std::erase_if(registered, [](const auto& entry) { return !entry.second; });
}

// If the new view lacks one of the data sources, the expression keeps its value.
void QueryEngine::OnActiveViewChanged() {
    bool hasChanged = false, hasAll = true;
    for (auto& entry : registered) {
        IDataSource* const source = FindDataSource(entry.first.first.c_str());
        hasChanged = hasChanged || entry.second != source;
        hasAll = hasAll && source;
        // A missing source leaves a null entry in the map, so its name is looked up again at the
        // next change of view.
        MoveListeners(entry, source);
    }
    // If a new view lacks source B, nobody is called; the change back finds B again and calls the
    // listeners. The call follows the loop because a listener may evaluate again and so alter
    // `registered`.
    if (hasChanged && hasAll) Framework::CallListeners(*this, listeners);
}

}  // namespace Bindery
