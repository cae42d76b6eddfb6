#pragma once

#include <memory>
#include <vector>

#include "binding/IDataContext.h"

class DataContext : public IDataContext, public TmsUtils::LifetimeTracked {
public:
    DataContext(ICmnUI_FrameWrkMgr* frameworkManager, const wchar_t* name, const wchar_t* categories,
                IDataContext* parent);
    DataContext(IDataContext* parent, const wchar_t* name, const wchar_t* categories);
    ~DataContext() override;
    DataContext(const DataContext&) = delete;
    DataContext& operator=(const DataContext&) = delete;

    TmsStringT<wchar_t> GetContextName() override { return name; }
    IDataContext* CreateChildDataContext(const wchar_t* name, const wchar_t* categories) override;
    IDataContext* FindChildDataContext(const wchar_t* category) override;
    IDataContext* FindChildByName(const TmsStringT<wchar_t>& name) override;
    bool HasCategory(const wchar_t* category) override;
    TmsStringT<wchar_t> GetCategories() override;
    IDataSourceProvider* GetDataSourceProvider() override { return provider; }
    ICmnUI_FrameWrkMgr* GetFrameworkManager() override { return frameworkManager; }
    _ICmnUI_GlobalItemPropMgr* GetGIPMgr() override;
    IUserInterfaceMgr* GetUIMgr() override;
    IDataSource* AddDataSource(IDataSource* dataSource) override;
    IDataSource* RemoveDataSource(IDataSource* dataSource) override;
    IDataSource* GetDataSource(const wchar_t* name) override;
    IDataSource* HasDataSource(const wchar_t* name) override;
    IDataSource& GetDataSourceReference(const wchar_t* name) override;
    ITamsoGenericDetail::FindInterfaceProxy GetDataSourceInterface(const wchar_t* name) override;
    void Shutdown() override;
    IDataContext* GetParentContext() override { return parent; }
    void SetParentContext(IDataContext* newParent) override { parent = newParent; }

    // Calls `use` for each child context that still exists when its turn comes.
    template <class F>
    static void ForEachChild(IDataContext* context, const F& use) {
        TmsUtils::ForEachLiving(GetChildren(context), use);
    }

private:
    static std::vector<IDataContext*> GetChildren(IDataContext* context);

    struct Child {
        IDataContext* context;
        bool owned;
    };

    void Destroy() override;
    // Destroys the data sources and the child contexts that this context owns, but not the item properties,
    // which closing frames still use.
    void DestroyContents();
    void AddChild(IDataContext* child) override;
    void RemoveChild(IDataContext* child) override;

    // Set if the parent created this context: the context then owns itself until `Destroy` is called. Frames
    // that are still closing share the ownership.
    std::shared_ptr<DataContext> self;
    ICmnUI_FrameWrkMgr* frameworkManager;
    IDataSourceProvider* provider = nullptr;                     // owned
    std::shared_ptr<_ICmnUI_GlobalItemPropMgr> itemPropertyMgr;  // shared with frames that are still closing
    IDataContext* parent;
    std::vector<Child> children;  // sorted by `context`
    TmsStringT<wchar_t> name;
    std::vector<TmsStringT<wchar_t>> categories;
};
