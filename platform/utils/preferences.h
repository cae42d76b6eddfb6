#pragma once
// The managers that preference objects register with, before and after their store exists.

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
// The functions of the registry behind one face, so that a test can stand in for it.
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

// A setting of the user, as its manager sees it. Getter and setter fit a property of its type.
class IAppPrefObject {
public:
    virtual ~IAppPrefObject() = default;
    virtual void Register(TmsPref::GenericPrefs& store) = 0;
    virtual void Unregister(TmsPref::GenericPrefs& store) = 0;  // writes back
    virtual const TmsStringT<wchar_t>& GetKey() const = 0;
    virtual const runtime_type_base& GetValueType() const = 0;
    virtual const runtime_type_base& GetGetterType() const = 0;
    virtual const runtime_type_base& GetSetterType() const = 0;
    virtual TmsUtils::DelegateMemento GetGetter() = 0;
    virtual TmsUtils::DelegateMemento GetSetter() = 0;

    // For programs; the library itself never calls these.
    virtual TmsUtils::DelegateMemento GetGetterWithDefault() = 0;
};

// Preference objects are static: they register before any store exists and die after it.
class CPrefManager {
public:
    void Add(IAppPrefObject* object);     // only noted until there is a store
    void Remove(IAppPrefObject* object);  // writes back
    void OnInitInstance(TmsPref::GenericPrefs& newStore);
    void OnExitInstance();  // writes back and forgets the store
    void OnStoreGone(TmsPref::GenericPrefs& gone);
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
    // "AppPrefMgr": every application preference as a property named by its full key. A new one when the last
    // has gone.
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
