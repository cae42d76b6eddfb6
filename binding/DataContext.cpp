/*
 * Implements a node in a tree of contexts, each with its own provider of data sources, linked to
 * the provider of its parent. Construction registers the context with its parent, and lookups go
 * to the provider or along the tree. The end has two stages: Shutdown closes the users of the
 * context and detaches it from its parent, then the contents are destroyed. Destruction waits
 * while one of the context's data sources is being called, so Shutdown can run more than once and
 * must tolerate that.
 */
#include "binding/DataContext.h"

#include <algorithm>

#include "binding/ActiveViewDataContextDS.h"
#include "commandbars/BarDataMgr.h"
#include "core/IFrameWrkMgr.h"
#include "core/UIItemCreators.h"
#include "frames/UserInterfaceMgr.h"
#include "items/KnownGuids.h"
#include "platform/bindery/data-source-call.h"
#include "platform/utils/text.h"
#include "uiconfig/GlobalItemPropMgr.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

DataContext::DataContext(ICmnUI_FrameWrkMgr* frameworkManager, const wchar_t* name, const wchar_t* categories,
                         IDataContext* parent)
    : frameworkManager(frameworkManager), parent(parent), name(name) {
    IDataSourceRegistrar& registrar = IDataSourceRegistrar::GetInstance();
    IDataSourceProvider* const parentProvider =
        parent ? parent->GetDataSourceProvider() : registrar.GetRootProvider();
    // Without a parent provider, `provider` stays null; AddDataSource then refuses sources and
    // GetDataSource finds none.
    if (parentProvider) provider = parentProvider->MakeChild(categories, this);
    if (provider) registrar.OnNewProvider(provider);
    // The parent lists the new context as not owned. CreateChildDataContext changes that
    // afterwards.
    if (parent) parent->AddChild(this);
    if (categories && *categories) this->categories = TmsUtils::String::Split(categories, L",", true, true);
}

// `parent` must not be null here, unlike in the constructor above, which accepts a null parent for
// a root context.
DataContext::DataContext(IDataContext* parent, const wchar_t* name, const wchar_t* categories)
    : DataContext(parent->GetFrameworkManager(), name, categories, parent) {}

DataContext::~DataContext() { DestroyContents(); }

// If one of the context's own data sources is being called, the context is destroyed after that call.
void DataContext::Destroy() {
    const TmsUtils::Delegate<void()> destroy(this, [](void* object) {
        auto* const context = static_cast<DataContext*>(object);
        // A context without `self` is simply deleted. Otherwise the contents go first, and
        // resetting `self` deletes the object only when no closing frame still shares it.
        if (!context->self) return delete context;
        context->DestroyContents();
        context->self.reset();
    });
    // If the destruction is postponed, the context still shuts down at once, so its windows close
    // and its parent forgets it now; only the rest waits.
    if (!DataSourceCall::Postpone(provider, destroy)) return destroy();
    Shutdown();
    EndLifetime();
}

void DataContext::DestroyContents() {
    Shutdown();
    EndLifetime();
    // If one of the context's own data sources is being called, all of them are destroyed after that call.
    IDataSourceProvider* const former = std::exchange(provider, nullptr);
    // The delegate holds the provider and not the context, because it may run after the context is
    // gone.
    const TmsUtils::Delegate<void()> destroy(former, [](void* sources) {
        IDataSourceProvider::Destroy(static_cast<IDataSourceProvider*>(sources));
    });
    if (!DataSourceCall::Postpone(former, destroy)) destroy();
    // Emptying `children` first keeps a RemoveChild call made during the loop from changing the
    // list being walked.
    for (const Child& child : std::exchange(children, {})) {
        // A child that is not owned and has meanwhile been given another parent keeps that parent.
        if (child.owned || child.context->GetParentContext() == this)
            child.context->SetParentContext(nullptr);
        if (child.owned) IDataContext::Destroy(child.context);
    }
}

void DataContext::Shutdown() {
    // Closes the windows that use this context, and deletes the data of its bars. The root context has no
    // parent. When it ends, all windows and bars are already closed.
    if (parent) {
        // Gives the closing frames something to hold on to: the whole context if it owns itself,
        // otherwise just the item properties.
        if (WUserInterfaceMgr* const users = UIMgrOf(frameworkManager))
            users->OnDataContextEnding(this, self ? std::shared_ptr<void>(self) : itemPropertyMgr);
        if (WCmnUI_BarDataMgr* const bars = BarDataMgrOf(frameworkManager)) bars->OnDataContextEnding(this);
        // Otherwise this context would stay the active one if no other view becomes active.
        if (auto* const views = Framework::FindDataSource<ActiveViewDataContextDS>(parent))
            views->OnContextShutdown(this);
    }
    // The provider is shut down only after the windows and bars above have been told, since they
    // may still use its data sources.
    if (provider) provider->Shutdown();
    if (itemPropertyMgr) itemPropertyMgr->OnContextShutdown();
    // Walks a copy, because a child that shuts down removes itself from `children`.
    for (const Child& child : std::vector(children))
        if (child.owned) child.context->Shutdown();
    // Clearing `parent` also makes a second Shutdown skip the block for windows and bars.
    if (IDataContext* const former = std::exchange(parent, nullptr)) former->RemoveChild(this);
}

IDataContext* DataContext::CreateChildDataContext(const wchar_t* childName, const wchar_t* childCategories) {
    auto* const child = new DataContext(this, childName, childCategories);
    // The child now holds itself alive until its Destroy is called, so the caller must not delete
    // the returned pointer.
    child->self.reset(child);
    for (Child& entry : children)
        if (entry.context == child) entry.owned = true;
    return child;
}

void DataContext::AddChild(IDataContext* child) {
    const auto position =
        std::lower_bound(children.begin(), children.end(), child,
                         [](const Child& entry, IDataContext* c) { return entry.context < c; });
    // The list is sorted by address for the binary search. Adding a child twice changes nothing
    // and keeps its `owned` flag.
    if (position == children.end() || position->context != child) children.insert(position, {child, false});
}
void DataContext::RemoveChild(IDataContext* child) {
    std::erase_if(children, [&](const Child& entry) { return entry.context == child; });
}

std::vector<IDataContext*> DataContext::GetChildren(IDataContext* context) {
    std::vector<IDataContext*> result;
    // Returns a copy, so ForEachChild can cope with changes to the list. A context of another
    // class yields an empty list.
    if (const auto* const own = dynamic_cast<DataContext*>(context))
        for (const Child& child : own->children) result.push_back(child.context);
    return result;
}

IDataContext* DataContext::FindChildDataContext(const wchar_t* category) {
    // Searches direct children only. If several match, the one with the lowest address is
    // returned, not the one created first.
    for (const Child& child : children)
        if (child.context->HasCategory(category)) return child.context;
    return nullptr;
}
IDataContext* DataContext::FindChildByName(const Str& childName) {
    for (const Child& child : children)
        if (child.context->GetContextName() == childName) return child.context;
    return nullptr;
}

bool DataContext::HasCategory(const wchar_t* category) {
    // Ignores case, and treats a null category as empty text.
    return std::any_of(categories.begin(), categories.end(),
                       [&](const Str& own) { return EqualsNoCase(own, category ? category : L""); });
}
Str DataContext::GetCategories() {
    Str joined;
    // The comma goes in only once there is text before it: "Main" and "Edit" give "Main,Edit".
    for (const Str& category : categories) joined += (joined.IsEmpty() ? L"" : L",") + category;
    return joined;
}

_ICmnUI_GlobalItemPropMgr* DataContext::GetGIPMgr() {
    // Created on first use, then kept for the life of the context.
    if (itemPropertyMgr) return itemPropertyMgr.get();
    auto* const manager = InternalMgrOf(frameworkManager);
    auto made = std::make_unique<WCmnUI_GlobalItemPropMgr>(manager, this);
    made->AddItemProperties(kSeparatorItem, new WCmnUI_GlobalItemProperties(
                                                manager, this, kSeparatorItem,
                                                Framework::UI::Experimental::GetUIItemCreators().spacer));
    // Stored only when the separator has been added, so an exception before this leaves no
    // half-filled manager behind.
    itemPropertyMgr = std::move(made);
    return itemPropertyMgr.get();
}

IUserInterfaceMgr* DataContext::GetUIMgr() { return InterfaceOf<IUserInterfaceMgr>(frameworkManager); }

IDataSource* DataContext::AddDataSource(IDataSource* dataSource) {
    // Takes over the source in every case, and destroys it if it can't be added. Callers must go
    // on with the returned pointer, not the one they passed.
    if (!provider || !dataSource) {
        IDataSource::Destroy(dataSource);
        return nullptr;
    }
    if (IDataSource* const existing = provider->FindOwnDataSource(dataSource->GetDataSourceName())) {
        // Adding the same object again must not destroy it.
        if (existing != dataSource) IDataSource::Destroy(dataSource);
        return existing;
    }
    provider->AddDataSource(dataSource);
    return dataSource;
}

IDataSource* DataContext::RemoveDataSource(IDataSource* dataSource) {
    // The match is by name, so the source removed and returned may be a different object from the
    // one passed.
    IDataSource* const existing =
        provider && dataSource ? provider->FindOwnDataSource(dataSource->GetDataSourceName()) : nullptr;
    if (existing) provider->RemoveDataSource(existing);
    return existing;
}

IDataSource* DataContext::GetDataSource(const wchar_t* sourceName) {
    return provider ? provider->FindDataSource(sourceName) : nullptr;
}
IDataSource* DataContext::HasDataSource(const wchar_t* sourceName) {
    // Asks only for the context's own sources before turning to the parent, so the nearest context
    // wins. A context without a provider still asks its parent.
    if (IDataSource* const own = provider ? provider->FindOwnDataSource(sourceName) : nullptr) return own;
    return parent ? parent->HasDataSource(sourceName) : nullptr;
}
IDataSource& DataContext::GetDataSourceReference(const wchar_t* sourceName) {
    // Throws a string object, which a handler for std::exception does not catch.
    if (!provider) throw Str(L"DataContext doesn't have a valid DataSourceProvider");
    return provider->FindDataSourceReference(sourceName);
}
ITamsoGenericDetail::FindInterfaceProxy DataContext::GetDataSourceInterface(const wchar_t* sourceName) {
    return ITamsoGenericDetail::FindInterfaceProxy(GetDataSource(sourceName));
}
