#pragma once

#include "platform/bindery/provider.h"

class ICmnUI_FrameWrkMgr;
class IUserInterfaceMgr;
class _ICmnUI_GlobalItemPropMgr;

// A node of the tree in which data sources are found by name.
class IDataContext {
public:
    virtual TmsStringT<wchar_t> GetContextName() = 0;
    virtual IDataContext* CreateChildDataContext(const wchar_t* name, const wchar_t* categories) = 0;
    virtual IDataContext* FindChildDataContext(const wchar_t* category) = 0;  // direct children only
    virtual IDataContext* FindChildByName(const TmsStringT<wchar_t>& name) = 0;
    virtual bool HasCategory(const wchar_t* category) = 0;
    virtual TmsStringT<wchar_t> GetCategories() = 0;
    virtual IDataSourceProvider* GetDataSourceProvider() = 0;
    virtual ICmnUI_FrameWrkMgr* GetFrameworkManager() = 0;
    virtual _ICmnUI_GlobalItemPropMgr* GetGIPMgr() = 0;
    virtual IUserInterfaceMgr* GetUIMgr() = 0;
    // Takes ownership, and returns the data source. If this context already has one of the same name, deletes
    // the new one and returns the old one. Null: the context is being destroyed.
    virtual IDataSource* AddDataSource(IDataSource* dataSource) = 0;
    virtual IDataSource* RemoveDataSource(IDataSource* dataSource) = 0;
    // Also searches the ancestors of this context.
    virtual IDataSource* GetDataSource(const wchar_t* name) = 0;
    virtual IDataSource* HasDataSource(const wchar_t* name) = 0;
    // Throws if there is no such data source.
    virtual IDataSource& GetDataSourceReference(const wchar_t* name) = 0;
    virtual ITamsoGenericDetail::FindInterfaceProxy GetDataSourceInterface(const wchar_t* name) = 0;
    virtual void Shutdown() = 0;

    static void Destroy(IDataContext* context) {
        if (context) context->Destroy();
    }

private:
    friend class DataContext;
    virtual void Destroy() = 0;

protected:
    virtual ~IDataContext() = default;

private:
    virtual void AddChild(IDataContext* child) = 0;
    virtual void RemoveChild(IDataContext* child) = 0;

public:
    virtual IDataContext* GetParentContext() = 0;
    virtual void SetParentContext(IDataContext* parent) = 0;
};
