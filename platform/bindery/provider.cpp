/*
 * Creates, owns and finds data sources by name, in a tree of providers below one shared root.
 * Factories register with a single registrar, which hands them to existing providers as pending; a
 * new provider gets the factories that match its categories through OnNewProvider and creates
 * their data sources at once. A look-up tries a provider's own data sources, then its pending
 * factories, then the parent. Providers and data sources hold plain pointers to each other, so the
 * destructor on either side clears the pointer on the other. Steps postponed during a call wait in
 * a list that belongs to the calling thread.
 */
#include "platform/bindery/provider.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <unordered_set>
#include <utility>
#include <vector>

#include "platform/bindery/data-source-call.h"
#include "platform/bindery/factories.h"
#include "platform/bindery/missing-source.h"
#include "platform/bindery/source-registrations.h"
#include "platform/kernel/log.h"
#include "platform/kernel/process.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/log.h"
#include "platform/utils/text.h"

using Str = TmsStringT<wchar_t>;

// Grows with each registered factory and each data source added to a provider; nothing lowers it.
static std::atomic<unsigned> registrations = 0;
unsigned TmsBindery::CountSourceRegistrations() { return registrations; }

// Whether one of the factory's contexts is among the categories, in any letter case.
static bool IsFactoryFor(IDataSourceFactory* factory, const Str& categories) {
    const auto contexts = TmsUtils::String::Split(factory->GetContextNames(), L",", true, true);
    for (const Str& category : TmsUtils::String::Split(categories, L",", true, true))
        for (const Str& name : contexts)
            if (EqualsNoCase(name, category)) return true;
    return false;
}

// Keeps the data sources in the order in which they were added.
class DataSourceProvider : public IDataSourceProvider {
public:
    DataSourceProvider(DataSourceProvider* parent, const wchar_t* categories, IDataContext* context)
        : parent(parent), categories(categories), context(context) {
        if (parent) parent->children.push_back(this);
    }
    // The data sources go first, while the parent can still be searched. Child providers live on
    // without a parent, so their look-ups end with themselves. The remaining users point to this
    // provider without being owned by it; with a null pointer, their destructors do not call a
    // deleted provider.
    ~DataSourceProvider() override {
        DestroyDataSources();
        for (DataSourceProvider* child : children) child->parent = nullptr;
        for (DataSourceImpl* user : std::exchange(users, {})) user->provider = nullptr;
        if (parent) std::erase(parent->children, this);
    }

    IDataSourceProvider* MakeChild(const wchar_t* newCategories, IDataContext* newContext) override {
        return new DataSourceProvider(this, newCategories, newContext);
    }

    IDataSource* FindOwnDataSource(const wchar_t* name) override {
        const Str::View wanted = name ? name : L"";
        for (const Entry& entry : entries)
            if (entry.name.AsView() == wanted) return entry.dataSource;
        // Even a plain look-up can therefore run a factory and add entries.
        return CreatePending(wanted);
    }
    IDataSource* FindDataSource(const wchar_t* name) override {
        // The nearest provider wins: a data source of this context, even one still to be created,
        // hides one of the same name in a parent.
        for (DataSourceProvider* provider = this; provider; provider = provider->parent)
            if (IDataSource* found = provider->FindOwnDataSource(name)) return found;
        return nullptr;
    }
    IDataSource& FindDataSourceReference(const wchar_t* name) override {
        if (IDataSource* found = FindDataSource(name)) return *found;
        throw Str::Format(L"Data source '%s' not found", name);
    }

    void AddDataSource(IDataSource* dataSource) override {
        if (!dataSource || Contains(dataSource)) return;
        entries.push_back({dataSource->GetDataSourceName(), dataSource});
        ++registrations;
        // If the data source belonged to another provider, this call also removes its entry there,
        // so that it is not destroyed twice.
        if (dataSource->GetDataSourceProvider() != this) dataSource->SetDataSourceProvider(this);
    }
    // Only forgets the data source: it is not destroyed, and it still points to this provider.
    void RemoveDataSource(IDataSource* dataSource) override {
        std::erase_if(entries, [&](const Entry& entry) { return entry.dataSource == dataSource; });
    }
    void Shutdown() override {}
    IDataContext* GetDataContext() override { return context; }
    const Str& GetCategories() override { return categories; }

    // Creates the data source of each factory, in order. If a data source looks up a later one, the later one
    // is created at that moment.
    void CreateDataSources(std::vector<IDataSourceFactory*> factories) {
        pendingFactories = std::move(factories);
        while (!pendingFactories.empty()) CreateWith(pendingFactories.begin());
    }
    // Lets the factory create its data source when that is looked up for the first time.
    void CreateOnRequest(IDataSourceFactory* factory) {
        RemoveFactory(factory);
        pendingFactories.push_back(factory);
    }
    void RemoveFactory(IDataSourceFactory* factory) { std::erase(pendingFactories, factory); }
    // Calls `use` for this provider and for the providers of all contexts below it.
    template <class F>
    void ForEach(const F& use) {
        use(*this);
        for (DataSourceProvider* child : children) child->ForEach(use);
    }
    void DestroyDataSources() {
        while (!entries.empty()) {
            IDataSource* const latest = entries.back().dataSource;
            // Removed before it is destroyed, so that its destructor, or a look-up made there,
            // does not meet its entry again. Data sources added meanwhile are destroyed by the
            // same loop.
            entries.pop_back();
            IDataSource::Destroy(latest);
        }
    }

    bool Contains(const IDataSource* dataSource) const {
        return std::any_of(entries.begin(), entries.end(),
                           [&](const Entry& e) { return e.dataSource == dataSource; });
    }

    void AddUser(DataSourceImpl* user) { users.insert(user); }
    void RemoveUser(DataSourceImpl* user) {
        users.erase(user);
        // A data source that is destroyed from outside, or moves to another provider, must not
        // leave an entry behind. In DestroyDataSources the entry is already gone, and this does
        // nothing.
        RemoveDataSource(user);
    }

private:
    struct Entry {
        Str name;  // the name that the data source had when it was added
        IDataSource* dataSource;
    };

    IDataSource* CreatePending(Str::View name) {
        const auto wanted =
            std::find_if(pendingFactories.begin(), pendingFactories.end(), [&](IDataSourceFactory* factory) {
                // Register offers a factory to providers of any category, so the category is
                // checked here. The name must match exactly, the category in any letter case.
                return factory->GetDataSourceName().AsView() == name && IsFactoryFor(factory, categories);
            });
        return wanted == pendingFactories.end() ? nullptr : CreateWith(wanted);
    }
    IDataSource* CreateWith(std::vector<IDataSourceFactory*>::iterator position) {
        IDataSourceFactory* const factory = *position;
        // Removes the factory first: otherwise a data source that looks itself up while it is created would
        // be created again, without end.
        pendingFactories.erase(position);
        // Stays null if the factory throws. The factory is no longer pending then, so later
        // look-ups do not try it again.
        IDataSource* made = nullptr;
        try {
            made = factory->Create(this);
        } catch (...) {  // logged; the other data sources are created nevertheless
            TmsPlatform::LogOnce(L"The data source " + factory->GetDataSourceName().ToStdString() +
                                 L" could not be created: " + TmsPlatform::DescribeException());
        }
        // During Create the object may already point to this provider, but look-ups by name find
        // it only from here on.
        if (made) AddDataSource(made);
        return made;
    }

    DataSourceProvider* parent;
    std::vector<DataSourceProvider*> children;
    Str categories;
    IDataContext* context;
    std::vector<Entry> entries;
    std::vector<IDataSourceFactory*> pendingFactories;
    std::unordered_set<DataSourceImpl*> users;  // all data sources that point to this provider
};

void IDataSourceProvider::Destroy(IDataSourceProvider* provider) { delete provider; }

// The steps that wait for the end of a call on this thread.
static thread_local std::vector<std::pair<const DataSourceCall*, TmsUtils::Delegate<void()>>> pendingSteps;

void DataSourceCall::RunPendingSteps() const {
    const auto waits = [&](const auto& entry) { return entry.first == this; };
    for (auto next = std::find_if(pendingSteps.begin(), pendingSteps.end(), waits);
         next != pendingSteps.end(); next = std::find_if(pendingSteps.begin(), pendingSteps.end(), waits)) {
        // Copied and removed before it runs, because a step may postpone further steps, which can
        // move the entries of the vector. For the same reason the search begins anew after each
        // step.
        const auto step = next->second;
        pendingSteps.erase(next);
        step();
    }
}

// Picks the outermost running call on a data source of this provider. If A, B and C are nested in
// this order and only A and C belong to the provider, the loop goes C, B, A and the step waits for
// A. False: there is no such call, and the step is neither kept nor run.
bool DataSourceCall::Postpone(IDataSourceProvider* provider, const TmsUtils::Delegate<void()>& step) {
    DataSourceCall* outermost = nullptr;
    for (DataSourceCall* call = provider ? innermost : nullptr; call; call = call->outer)
        if (static_cast<DataSourceProvider*>(provider)->Contains(call->source)) outermost = call;
    return Postpone(outermost, step);
}

bool DataSourceCall::PostponeForAll(const TmsUtils::Delegate<void()>& step) {
    DataSourceCall* outermost = innermost;
    while (outermost && outermost->outer) outermost = outermost->outer;
    return Postpone(outermost, step);
}

bool DataSourceCall::Postpone(DataSourceCall* call, const TmsUtils::Delegate<void()>& step) {
    if (!call) return false;
    call->hasPendingSteps = true;
    const std::pair<const DataSourceCall*, TmsUtils::Delegate<void()>> entry(call, step);
    // A step that already waits for this call is not added again, so it runs once however often it
    // is postponed.
    if (std::find(pendingSteps.begin(), pendingSteps.end(), entry) == pendingSteps.end())
        pendingSteps.push_back(entry);
    return true;
}

namespace {

class Registrar : public IDataSourceRegistrar {
public:
    // Creates nothing yet: existing providers keep the factory until its data source is looked up,
    // and later providers get it in OnNewProvider.
    void Register(IDataSourceFactory* factory) override {
        factories.push_back(factory);
        root.ForEach([&](DataSourceProvider& provider) { provider.CreateOnRequest(factory); });
        ++registrations;
    }
    void UnRegister(IDataSourceFactory* factory) override {
        std::erase(factories, factory);
        // No provider may keep a pointer to a factory that is about to be destroyed. Data sources
        // that it has already created stay.
        root.ForEach([&](DataSourceProvider& provider) { provider.RemoveFactory(factory); });
    }
    void OnApplicationStart() override {}
    // The factories become pending again, so a look-up after this point creates a fresh data
    // source.
    void OnApplicationEnd() override {
        root.DestroyDataSources();
        for (IDataSourceFactory* factory : factories) root.CreateOnRequest(factory);
    }
    IDataSourceProvider* GetRootProvider() override { return &root; }
    const std::vector<IDataSourceFactory*>& GetFactories() const { return factories; }
    void OnNewProvider(IDataSourceProvider* provider) override {
        std::vector<IDataSourceFactory*> matching;
        for (IDataSourceFactory* factory : factories) {
            if (!IsFactoryFor(factory, provider->GetCategories())) continue;
            // The later factory for a name replaces the earlier one. So a program, which registers its
            // factories later than the library, can replace those of the library.
            std::erase_if(matching, [&](IDataSourceFactory* earlier) {
                return earlier->GetDataSourceName() == factory->GetDataSourceName();
            });
            // With X, Y and then another X, the list ends as Y, X: the replacement is created in
            // its own place, not in that of the first X.
            matching.push_back(factory);
        }
        static_cast<DataSourceProvider*>(provider)->CreateDataSources(std::move(matching));
    }

private:
    std::vector<IDataSourceFactory*> factories;
    // Is offered all factories, but creates data sources only for those that list "root" among
    // their contexts.
    DataSourceProvider root{nullptr, L"root", nullptr};
};

}  // namespace

IDataSourceRegistrar& IDataSourceRegistrar::GetInstance() {
    // Created at the first use and never deleted, so static factories can register and unregister
    // in whatever order static objects are initialised and destroyed.
    static auto& registrar = *new Registrar;
    return registrar;
}

const std::vector<IDataSourceFactory*>& TmsBindery::GetFactories() {
    return static_cast<Registrar&>(IDataSourceRegistrar::GetInstance()).GetFactories();
}

Str TmsBindery::DescribeMissingSource(const Str& name) {
    Str contexts;
    for (IDataSourceFactory* factory : GetFactories())
        if (factory->GetDataSourceName() == name) contexts = factory->GetContextNames();
    if (contexts.IsEmpty()) return L"there is no data source \"" + name + L"\"";
    return L"there is no data source \"" + name + L"\" here; its DataSourceFactory only creates it for \"" +
           contexts + L"\"";
}

void IDataSource::Destroy(IDataSource* dataSource) { delete dataSource; }

// Leaves the provider before the handlers run, so that a handler cannot find this half-destroyed
// object by name.
DataSourceImpl::~DataSourceImpl() {
    if (provider) static_cast<DataSourceProvider*>(provider)->RemoveUser(this);
    RunDestroyedHandlers();
}

void DataSourceImpl::SetDataSourceProvider(IDataSourceProvider* newProvider) {
    // Without this check, setting the same provider again would remove the entry, and the provider
    // would no longer own the data source. AddUser does not add an entry; only AddDataSource does.
    if (provider == newProvider) return;
    if (provider) static_cast<DataSourceProvider*>(provider)->RemoveUser(this);
    provider = newProvider;
    if (provider) static_cast<DataSourceProvider*>(provider)->AddUser(this);
}

IDataContext* DataSourceImpl::GetDataContext() {
    if (provider) return provider->GetDataContext();
    // Uses typeid for the name, because GetDataSourceName may still be pure virtual while a base
    // class is constructed.
    if (TmsKernel::IsLogWanted())
        TmsPlatform::LogOnce((details::BareClassName(typeid(*this)) +
                              L": GetDataContext() returns null in the constructor; call it in a function "
                              L"that you pass to CallOnPostConstruct")
                                 .ToStdString());
    return nullptr;
}

static const std::thread::id mainThread = std::this_thread::get_id();

// Logs names that have neither a listener nor a property, because they are probably misspelt, then notifies
// the listeners. Names with an argument, like "Item:7", need no registration and are not checked. Only calls
// on the main thread are checked: other threads must not read the table of properties.
void DataSourceImpl::UpdateListeners(const Str& names) {
    if (provider && names != L"*" && TmsKernel::IsLogWanted() && std::this_thread::get_id() == mainThread)
        for (const Str& name : TmsUtils::String::Split(names, L",", true, true))
            if (!name.Contains(L":") && !AreListenersAvailable(name) && !GetDelegateType(name))
                TmsPlatform::LogOnce((GetDataSourceName() + L": UpdateListeners(L\"" + name +
                                      L"\") has no effect; there is no property with this name")
                                         .ToStdString());
    IBroadcasterImpl::UpdateListeners(names);
}

// For "app::List<ui::Item>", the colons after "app" set the start to 5; those after "ui" are at
// depth 1 and are ignored. The result is "List<ui::Item>".
Str details::BareClassName(const std::type_info& type) {
    const std::wstring name = TmsPlatform::DescribeType(type);
    // A "::" within template arguments or function parameters does not end a namespace.
    size_t start = 0;
    int depth = 0;
    for (size_t i = 0; i < name.size(); ++i) {
        if (name[i] == '<' || name[i] == '(')
            ++depth;
        else if (name[i] == '>' || name[i] == ')')
            --depth;
        else if (name[i] == ':' && depth == 0)
            start = i + 1;
    }
    return Str(name.substr(start));
}

DataListener::~DataListener() { RemoveDataListeners(); }

bool DataListener::AddDataListener(IDataSourceProvider* provider, const wchar_t* sourceName,
                                   const Str& property, const IBroadcaster::Listener& listener) {
    IDataSource* const source = provider ? provider->FindDataSource(sourceName) : nullptr;
    if (!source) return false;
    // Allocated separately, because the handler below keeps its address, which must not change
    // when the vector grows.
    listeners.push_back(std::make_unique<Registration>(Registration{source, property, listener, this}));
    source->AddOnDestroyedHandler({listeners.back().get(), &Registration::OnSourceDestroyed});
    source->Register(listener, property);
    return true;
}

// Each source here still exists, because a destroyed one has taken its registration out of the
// list. The list is emptied first, so HasDataListeners is already false during the loop.
void DataListener::RemoveDataListeners() {
    for (const auto& registration : std::exchange(listeners, {})) {
        registration->source->UnRegister(registration->listener, registration->property);
        registration->source->RemoveOnDestroyedHandler(
            {registration.get(), &Registration::OnSourceDestroyed});
    }
}

// The source is being destroyed, so its listener is not unregistered. The erased registration is
// the one that self points to; it must not be used afterwards.
void DataListener::Registration::OnSourceDestroyed(void* self) {
    auto& all = static_cast<Registration*>(self)->owner->listeners;
    std::erase_if(all, [&](const auto& registration) { return registration.get() == self; });
}
