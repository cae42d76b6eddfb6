#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <utility>

#include "platform/bindery/ordered-set.h"
#include "platform/bindery/runtime-type.h"
#include "platform/utils/delegate.h"
#include "platform/utils/string.h"

namespace Reflectable::details {

// The name of an accessor and the signature that it must have.
struct DelegateTag {
    const TmsStringT<wchar_t>& name;
    const runtime_type_base& type;
};

}  // namespace Reflectable::details

// Finds properties and methods by name. Names are case-sensitive and may contain any character.
class IReflectable {
public:
    using Str = TmsStringT<wchar_t>;
    using DelegateTag = Reflectable::details::DelegateTag;
    using DelegateMemento = TmsUtils::DelegateMemento;
    using Visit = TmsUtils::function_view<void(const Str& name, const runtime_type_base& type)>;

    virtual ~IReflectable() = default;

    // Without a setter the property is read-only.
    template <class T>
    void AddProperty(const Str& name, const TmsUtils::Delegate<T()>& get,
                     const TmsUtils::Delegate<void(const T&)>& put = {}) {
        _AddDelegate(L"get_" + name, get, TypeOf<T()>());
        if (put) _AddDelegate(L"put_" + name, put, TypeOf<void(const T&)>());
        _AddType(name, put ? TypeOf<T>() : TypeOf<const T>());
    }

    virtual void _AddDelegate(const Str& name, const DelegateMemento& delegate,
                              const runtime_type_base& type) = 0;
    virtual void _AddType(const Str& name, const runtime_type_base& type) = 0;
    // Returns the first candidate that exists, with its position. If there is none, the position is the
    // number of candidates.
    virtual std::pair<size_t, DelegateMemento> _GetDelegate(
        std::initializer_list<DelegateTag> candidates) = 0;
    // Returns the value type of a property or the signature of a method. Null: the name is unknown.
    virtual const runtime_type_base* GetDelegateType(const Str& name) = 0;
    // The type of the first name that exists, or null.
    virtual const runtime_type_base* GetDelegatesType(std::initializer_list<Str> names) = 0;
    // Returns the accessor or method of this name. Empty unless it has exactly this signature.
    virtual DelegateMemento GetDelegateMemento(const Str& name, const runtime_type_base& type) = 0;
    virtual void ForEachName(Visit visit) = 0;  // sorted by name

    // A handler is called once, while the object is being destroyed. It must not use the object, except to
    // remove handlers, because the derived parts are already destroyed.
    virtual void AddOnDestroyedHandler(const TmsUtils::Delegate<void()>& handler) = 0;
    virtual void RemoveOnDestroyedHandler(const TmsUtils::Delegate<void()>& handler) = 0;

protected:
    // Override these functions to support names that are not registered, for instance one for each panel and
    // toolbar. Registered names never reach them.
    virtual DelegateMemento GetDynamicDelegate(const Str&, const runtime_type_base&) { return {}; }
    virtual const runtime_type_base* GetDynamicType(const Str&) { return nullptr; }
};

namespace details {

// The names of a reflectable object, with their accessors and types.
class ReflectionTable {
public:
    struct Record {
        TmsUtils::DelegateMemento delegate;
        const runtime_type_base* type = nullptr;
    };

    void Set(const TmsStringT<wchar_t>& name, const Record& record) { records[name] = record; }
    const Record* Find(const TmsStringT<wchar_t>& name) const {
        const auto found = records.find(name);
        return found == records.end() ? nullptr : &found->second;
    }
    const std::map<TmsStringT<wchar_t>, Record>& GetRecords() const { return records; }

private:
    std::map<TmsStringT<wchar_t>, Record> records;
};

// The handlers that are called when an object is destroyed. While a handler runs, it may remove itself and
// other handlers.
class DestroyedHandlers {
public:
    using Handler = TmsUtils::Delegate<void()>;

    void Add(const Handler& handler);
    void Remove(const Handler& handler);
    void Run();

private:
    std::unique_ptr<OrderedSet<TmsUtils::DelegateMemento>> handlers;  // created for the first handler
};

}  // namespace details

template <class Base>
class IReflectableImpl : public Base {
public:
    using Str = TmsStringT<wchar_t>;
    using DelegateMemento = TmsUtils::DelegateMemento;
    using DelegateTag = Reflectable::details::DelegateTag;

    void _AddDelegate(const Str& name, const DelegateMemento& delegate,
                      const runtime_type_base& type) override {
        table.Set(name, {delegate, &type});
    }
    void _AddType(const Str& name, const runtime_type_base& type) override { table.Set(name, {{}, &type}); }
    std::pair<size_t, DelegateMemento> _GetDelegate(std::initializer_list<DelegateTag> candidates) override {
        size_t position = 0;
        for (const auto& candidate : candidates) {
            if (const auto delegate = GetDelegateMemento(candidate.name, candidate.type))
                return {position, delegate};
            ++position;
        }
        return {position, {}};
    }
    const runtime_type_base* GetDelegateType(const Str& name) override {
        const auto* record = table.Find(name);
        return record ? record->type : this->GetDynamicType(name);
    }
    const runtime_type_base* GetDelegatesType(std::initializer_list<Str> names) override {
        for (const auto& name : names)
            if (const auto* type = GetDelegateType(name)) return type;
        return nullptr;
    }
    DelegateMemento GetDelegateMemento(const Str& name, const runtime_type_base& type) override {
        const auto* record = table.Find(name);
        if (!record) return this->GetDynamicDelegate(name, type);
        return record->type->IsSameType(type) ? record->delegate : DelegateMemento();
    }
    void ForEachName(IReflectable::Visit visit) override {
        for (const auto& [name, record] : table.GetRecords()) visit(name, *record.type);
    }

    void AddOnDestroyedHandler(const TmsUtils::Delegate<void()>& handler) override {
        destroyedHandlers.Add(handler);
    }
    void RemoveOnDestroyedHandler(const TmsUtils::Delegate<void()>& handler) override {
        destroyedHandlers.Remove(handler);
    }

protected:
    ~IReflectableImpl() override = default;
    void RunDestroyedHandlers() { destroyedHandlers.Run(); }

private:
    details::ReflectionTable table;
    details::DestroyedHandlers destroyedHandlers;
};
