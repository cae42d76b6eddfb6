#pragma once

#include <functional>
#include <memory>

#include "core/GenericPrefs.h"
#include "platform/bindery/runtime-type.h"
#include "platform/utils/any.h"
#include "platform/utils/preferences.h"

// One preference, to be defined as a static object. `Get` returns the stored value, or the default. Changes
// are written when the user pauses, at the latest when the program ends, or at once by `Save`.
template <class T, class Manager>
class CPrefObject : public IAppPrefObject {
public:
    using DefaultProvider = std::function<TmsStringT<wchar_t>()>;

    CPrefObject(const wchar_t* category, const wchar_t* name, const T& defaultValue,
                std::shared_ptr<const TmsPref::Validator> validator = {},
                DefaultProvider defaultProvider = {})
        : key(TmsStringT<wchar_t>(category) + L"/" + name),
          validator(std::move(validator)),
          defaultProvider(std::move(defaultProvider)),
          defaultValue(defaultValue) {
        Manager::GetInstance().Add(this);
    }
    ~CPrefObject() override { Manager::GetInstance().Remove(this); }
    CPrefObject(const CPrefObject&) = delete;
    CPrefObject& operator=(const CPrefObject&) = delete;

    T Get() const { return record && !record->unset ? record->value.template Get<T>() : GetDefault(); }
    void Set(const T& value) {
        // While the preference is unset, `record->value` may differ from what `Get` returns.
        if (!record || (!record->unset && record->value == TmsUtils::Any(value))) return;
        store->Assign(*record, value);
        Manager::GetInstance().OnPreferenceChanged(*this);
    }
    // For preferences that several programs change: call `Reload`, change the value, and call `Save` at once.
    bool Reload() { return record && store->Reload(key); }  // false: there is nothing new
    void Save() {
        if (record) store->Save(key);
    }
    operator T() const { return Get(); }
    CPrefObject& operator=(const T& value) {
        Set(value);
        return *this;
    }

    void Register(TmsPref::GenericPrefs& newStore) override { RegisterAs(newStore, false, validator.get()); }
    void Unregister(TmsPref::GenericPrefs& oldStore) override {
        if (!record) return;
        store = nullptr;
        record = nullptr;
        oldStore.Release(key, true);
    }
    const TmsStringT<wchar_t>& GetKey() const override { return key; }
    const runtime_type_base& GetValueType() const override { return TypeOf<T>(); }
    const runtime_type_base& GetGetterType() const override { return TypeOf<T()>(); }
    const runtime_type_base& GetSetterType() const override { return TypeOf<void(const T&)>(); }
    TmsUtils::DelegateMemento GetGetter() override { return TmsUtils::MakeDelegate<&CPrefObject::Get>(this); }
    TmsUtils::DelegateMemento GetSetter() override { return TmsUtils::MakeDelegate<&CPrefObject::Set>(this); }

    // Called by programs that use this library, never by the library itself.
    T GetOr(const T& fallback) const {  // returns `fallback` if no value is stored
        return record && !record->unset ? record->value.template Get<T>() : fallback;
    }
    TmsUtils::DelegateMemento GetGetterWithDefault() override {
        return TmsUtils::MakeDelegate<&CPrefObject::GetOr>(this);
    }

protected:
    void RegisterAs(TmsPref::GenericPrefs& newStore, bool hidden, const TmsPref::Validator* check) {
        store = &newStore;
        record = &newStore.Register(key, defaultValue, hidden, check);
    }

private:
    T GetDefault() const {
        if (!defaultProvider) return defaultValue;
        try {
            return TmsPref::Detail::ConversionPolicy<T>().FromText(defaultProvider()).template Get<T>();
        } catch (const TmsPref::Detail::BadConversion&) {
            return defaultValue;
        }
    }

    TmsStringT<wchar_t> key;
    TmsPref::GenericPrefs* store = nullptr;
    TmsPref::GenericPrefs::Record* record = nullptr;
    std::shared_ptr<const TmsPref::Validator> validator;
    DefaultProvider defaultProvider;
    T defaultValue;
};

template <class T>
class CAppPrefObject : public CPrefObject<T, CAppPrefManager> {
public:
    using CPrefObject<T, CAppPrefManager>::CPrefObject;
    using CPrefObject<T, CAppPrefManager>::operator=;
};
template <class T>
class CBoxPrefObject : public CPrefObject<T, CBoxPrefManager> {
public:
    using CPrefObject<T, CBoxPrefManager>::CPrefObject;
    using CPrefObject<T, CBoxPrefManager>::operator=;
};
// A preference that is not stored until its value differs from the default.
template <class T>
class CSecretAppPrefObject : public CAppPrefObject<T> {
public:
    using CAppPrefObject<T>::CAppPrefObject;
    using CAppPrefObject<T>::operator=;
    void Register(TmsPref::GenericPrefs& store) override { this->RegisterAs(store, true, nullptr); }
};

class IReadOnlyPrefObject {
public:
    virtual ~IReadOnlyPrefObject() = default;
    virtual const TmsStringT<wchar_t>& GetKey() const = 0;
};
template <class T, class Manager>
class CReadOnlyPrefObject : public IReadOnlyPrefObject {
public:
    CReadOnlyPrefObject(const wchar_t* category, const wchar_t* name, const T& defaultValue)
        : object(category, name, defaultValue) {}
    T Get() const { return object.Get(); }
    operator T() const { return object.Get(); }
    const TmsStringT<wchar_t>& GetKey() const override { return object.GetKey(); }

private:
    CPrefObject<T, Manager> object;
};
