#pragma once
// Preference objects register with these managers, even before the store for their values exists.

#include <memory>
#include <vector>

#include "platform/kernel/registry.h"
#include "platform/utils/delegate.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

class IDataSource;
class runtime_type_base;
namespace TmsPref {
class GenericPrefs;
}

namespace PREFUTILS {
class IRegistry {
public:
    static IRegistry& GetInstance();

    virtual LSTATUS OpenKey(HKEY key, const wchar_t* subKey, REGSAM access, HKEY* result) = 0;
    virtual LSTATUS CreateKey(HKEY key, const wchar_t* subKey, REGSAM access, HKEY* result) = 0;
    virtual LSTATUS CloseKey(HKEY key) = 0;
    virtual LSTATUS SetValue(HKEY key, const wchar_t* name, DWORD type, const void* data, DWORD size) = 0;
    virtual LSTATUS QueryValue(HKEY key, const wchar_t* name, DWORD* type, void* data, DWORD* size) = 0;
    virtual LSTATUS EnumKey(HKEY key, DWORD index, wchar_t* name, DWORD* length) = 0;

protected:
    ~IRegistry() = default;
};
}  // namespace PREFUTILS

// A preference, as its manager sees it. Its getter and setter have the same types as those of a data source
// property.
class IAppPrefObject {
public:
    virtual ~IAppPrefObject() = default;
    virtual void Register(TmsPref::GenericPrefs& store) = 0;
    virtual void Unregister(TmsPref::GenericPrefs& store) = 0;  // writes a changed value to the store
    virtual const TmsStringT<wchar_t>& GetKey() const = 0;
    virtual const runtime_type_base& GetValueType() const = 0;
    virtual const runtime_type_base& GetGetterType() const = 0;
    virtual const runtime_type_base& GetSetterType() const = 0;
    virtual TmsUtils::DelegateMemento GetGetter() = 0;
    virtual TmsUtils::DelegateMemento GetSetter() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual TmsUtils::DelegateMemento GetGetterWithDefault() = 0;
};

// Preference objects are usually static: they can be created before the store and destroyed after it.
class CPrefManager {
public:
    // Registers the object with the store, as soon as there is one.
    void Add(IAppPrefObject* object);
    void Remove(IAppPrefObject* object);  // also writes the object's value to the store, if it has changed
    void OnInitInstance(TmsPref::GenericPrefs& newStore);
    void OnExitInstance();  // writes all changed values to the store and detaches from it
    void OnStoreDestroying(TmsPref::GenericPrefs& destroyed);
    TmsPref::GenericPrefs* GetStore() const { return store; }
    const std::vector<IAppPrefObject*>& GetObjects() const { return objects; }
    virtual void OnPreferenceChanged(IAppPrefObject&) {}

protected:
    CPrefManager();
    ~CPrefManager();

private:
    std::vector<IAppPrefObject*> objects;  // in the order of their registration
    TmsPref::GenericPrefs* store = nullptr;
};
class CAppPrefManager : public CPrefManager {
public:
    static CAppPrefManager& GetInstance();
    // The data source "AppPrefMgr", which has a property for each application preference, named by its full
    // key. Created if there is none.
    IDataSource* GetDataSource();
    void OnPreferenceChanged(IAppPrefObject& object) override;
};
class CBoxPrefManager : public CPrefManager {
public:
    static CBoxPrefManager& GetInstance();
};
class CLocalMachinePrefManager : public CPrefManager {
public:
    static CLocalMachinePrefManager& GetInstance();
};
