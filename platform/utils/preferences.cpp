/*
 * Connects preference objects with the store that holds their values, with data binding and with
 * the Windows registry. A manager lists its objects and registers them with the current store,
 * whether the object or the store comes first. When the store changes or goes away, the objects
 * are unregistered but stay listed for the next one. For the application's preferences, a data
 * source finds getters and setters by name in the manager's list and passes changes on to
 * listeners.
 */
#include "platform/utils/preferences.h"

#include "platform/bindery/data-source.h"

namespace {

// Forwards to the Win32 functions and returns their status codes unchanged, so callers must check
// each result.
class Registry : public PREFUTILS::IRegistry {
public:
    LSTATUS OpenKey(HKEY key, const wchar_t* subKey, REGSAM access, HKEY* result) override {
        return RegOpenKeyExW(key, subKey, 0, access, result);
    }
    LSTATUS CreateKey(HKEY key, const wchar_t* subKey, REGSAM access, HKEY* result) override {
        // Opens the key if it exists already. The caller cannot tell the two cases apart, because
        // the disposition is not requested.
        return RegCreateKeyExW(key, subKey, 0, nullptr, 0, access, nullptr, result, nullptr);
    }
    LSTATUS CloseKey(HKEY key) override { return RegCloseKey(key); }
    LSTATUS SetValue(HKEY key, const wchar_t* name, DWORD type, const void* data, DWORD size) override {
        return RegSetValueExW(key, name, 0, type, data, size);
    }
    LSTATUS QueryValue(HKEY key, const wchar_t* name, DWORD* type, void* data, DWORD* size) override {
        return RegQueryValueExW(key, name, nullptr, type, data, size);
    }
    LSTATUS EnumKey(HKEY key, DWORD index, wchar_t* name, DWORD* length) override {
        // The length counts characters, not bytes as the size in QueryValue does.
        return RegEnumKeyExW(key, index, name, length, nullptr, nullptr, nullptr, nullptr);
    }
};

IAppPrefObject* FindObject(std::wstring_view key) {
    // The comparison is case-sensitive, and the first object with the key wins. The result is null
    // if there is none.
    for (IAppPrefObject* object : CAppPrefManager::GetInstance().GetObjects())
        if (object->GetKey().AsView() == key) return object;
    return nullptr;
}

class AppPrefMgr;
AppPrefMgr* appPrefDataSource = nullptr;

// Looks up the preferences at each access, so that there is nothing to update when one is added or removed.
class AppPrefMgr : public DataSource<AppPrefMgr> {
public:
    // Lets the next GetDataSource create a new object instead of returning a dangling pointer.
    ~AppPrefMgr() override { appPrefDataSource = nullptr; }
    void FillDataSourceMap() {}
    TmsStringT<wchar_t> GetDataSourceName() override { return L"AppPrefMgr"; }

protected:
    TmsUtils::DelegateMemento GetDynamicDelegate(const TmsStringT<wchar_t>& name,
                                                 const runtime_type_base& type) override {
        // Both prefixes have four characters, and substr(4) would throw for a shorter name.
        if (name.GetLength() < 4) return {};
        IAppPrefObject* object = FindObject(name.AsView().substr(4));
        if (!object) return {};
        // "get_Zoom" finds the object "Zoom". The getter is returned only if its type is the
        // requested one, since the caller will call it with that signature; otherwise the result
        // is empty.
        if (name.BeginsWith(L"get_") && object->GetGetterType().IsSameType(type)) return object->GetGetter();
        if (name.BeginsWith(L"put_") && object->GetSetterType().IsSameType(type)) return object->GetSetter();
        return {};
    }
    const runtime_type_base* GetDynamicType(const TmsStringT<wchar_t>& name) override {
        // The whole name is tried as a key first: "Zoom" gives the type of the value, "get_Zoom"
        // that of the getter. A preference whose own key starts with "get_" therefore takes
        // precedence here.
        if (IAppPrefObject* object = FindObject(name.AsView())) return &object->GetValueType();
        if (name.GetLength() < 4) return nullptr;
        IAppPrefObject* object = FindObject(name.AsView().substr(4));
        if (object && name.BeginsWith(L"get_")) return &object->GetGetterType();
        if (object && name.BeginsWith(L"put_")) return &object->GetSetterType();
        return nullptr;
    }
};

// Returns the only instance of a preference manager. The manager is never destroyed, because the destructors
// of static preference objects still call it when the program ends.
template <class T>
T& Immortal() {
    static T& instance = *new T;
    return instance;
}

}  // namespace

PREFUTILS::IRegistry& PREFUTILS::IRegistry::GetInstance() {
    static Registry& registry = *new Registry;
    return registry;
}

CPrefManager::CPrefManager() = default;
CPrefManager::~CPrefManager() = default;

void CPrefManager::Add(IAppPrefObject* object) {
    objects.push_back(object);
    // An object that is added after OnInitInstance is registered at once; earlier ones wait for
    // the store.
    if (store) object->Register(*store);
}

void CPrefManager::Remove(IAppPrefObject* object) {
    // Unregisters only an object that was in the list, so a second Remove does nothing.
    if (std::erase(objects, object) && store) object->Unregister(*store);
}

void CPrefManager::OnInitInstance(TmsPref::GenericPrefs& newStore) {
    // Unregisters the objects from the previous store before they are registered with the new one.
    if (store) OnExitInstance();
    store = &newStore;
    for (IAppPrefObject* object : objects) object->Register(newStore);
}

void CPrefManager::OnExitInstance() {
    // The store is cleared before the loop, so a nested or repeated call returns at once.
    TmsPref::GenericPrefs* old = std::exchange(store, nullptr);
    if (!old) return;
    for (IAppPrefObject* object : objects) object->Unregister(*old);
}

void CPrefManager::OnStoreDestroying(TmsPref::GenericPrefs& destroyed) {
    // Ignores stores that are not in use. The store must still work at this point, because each
    // object is unregistered from it.
    if (store == &destroyed) OnExitInstance();
}

CAppPrefManager& CAppPrefManager::GetInstance() { return Immortal<CAppPrefManager>(); }
CBoxPrefManager& CBoxPrefManager::GetInstance() { return Immortal<CBoxPrefManager>(); }
CLocalMachinePrefManager& CLocalMachinePrefManager::GetInstance() {
    return Immortal<CLocalMachinePrefManager>();
}

IDataSource* CAppPrefManager::GetDataSource() {
    if (!appPrefDataSource) {
        appPrefDataSource = new AppPrefMgr;
        // Runs only after the constructor has finished and the pointer is set, so steps that ask
        // for the data source get this one.
        appPrefDataSource->PostConstruct();
    }
    return appPrefDataSource;
}

void CAppPrefManager::OnPreferenceChanged(IAppPrefObject& object) {
    // Creates no data source just to report a change. Listeners are told the plain key, without
    // "get_" or "put_".
    if (appPrefDataSource) appPrefDataSource->UpdateListeners(object.GetKey());
}
