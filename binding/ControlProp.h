#pragma once

#include <type_traits>
#include <vector>

#include "binding/BindCollection.h"
#include "binding/ControlBinding.h"
#include "binding/CreateBind.h"
#include "binding/EventBind.h"
#include "binding/EventBinding.h"
#include "binding/OneTimeConstantBind.h"
#include "binding/TamsoBinding.h"
#include "items/ControlFactory.h"

// A property of value type T of the control class C.
template <class C, class T>
class ControlPropT : public ControlBinding {
public:
    using Member = ITamsoBinding<T> C::*;

    ControlPropT(const wchar_t* name, Member member, const T& defaultValue = T(),
                 const wchar_t* defaultBindingText = nullptr)
        : ControlBinding(name),
          defaultValue(defaultValue),
          defaultBindingText(defaultBindingText),
          member(member) {}

    Framework::IBaseBind* CreateDefaultBind(IDataContext* context) const override {
        if (defaultBindingText) return ParseBind(defaultBindingText, context);
        return new Framework::WOneTimeConstantBind<T>(defaultValue);
    }
    Framework::IBaseBind* CreateBind(IControlFactory* factory, const WXmlNode& node,
                                     IDataContext* context, WBindCollection& owner) const override {
        return &factory->CreateDataBind<T>(node, context, GetName(), owner);
    }
    Framework::IBaseBind* ParseBind(TmsStringT<wchar_t> text, IDataContext* context) const override {
        return Framework::CreateDataBind<T>(context, text.c_str());
    }
    void Establish(IBindingOwner& control, WBindCollection& binds) const override {
        ITamsoBinding<T>& binding = static_cast<C&>(control).*member;
        binding.EstablishBind(*static_cast<Framework::IDataBind<T>*>(binds.GetBind(GetName())));
        binding.SetOwner(control);
    }
    void Update(IBindingOwner& control, bool force) const override {
        ITamsoBinding<T>& binding = static_cast<C&>(control).*member;
        if (force || binding.IsReadPending()) binding.Update(force);  // mostly there is nothing new
    }
    void OnLostFocus(IBindingOwner& control) const override {
        (static_cast<C&>(control).*member).OnLostFocus();
    }

private:
    T defaultValue;
    const wchar_t* defaultBindingText;
    Member member;
};

// An enumeration's names: the first entry stands in for what is not in the table.
template <class E>
struct EnumName {
    E value;
    const wchar_t* name;
};

// A property that holds the name of a value of the enumeration E.
template <class C, class E>
class ControlPropT_enum : public ControlPropT<C, TmsStringT<wchar_t>> {
public:
    using Base = ControlPropT<C, TmsStringT<wchar_t>>;

    ControlPropT_enum(const wchar_t* name, typename Base::Member member, E defaultValue,
                      std::span<const EnumName<E>> names)
        : Base(name, member, NameOf(defaultValue, names)) {}

private:
    static const wchar_t* NameOf(E value, std::span<const EnumName<E>> names) {
        for (const auto& entry : names)
            if (entry.value == value) return entry.name;
        return names.front().name;
    }
};

// An event of signature F.
template <class C, class F>
class ControlEvent : public ControlBinding {
public:
    using Member = IEventBinding C::*;

    ControlEvent(const wchar_t* name, Member member) : ControlBinding(name), member(member) {}

    Framework::IBaseBind* CreateDefaultBind(IDataContext*) const override { return MakeBind(nullptr); }
    Framework::IBaseBind* CreateBind(IControlFactory* factory, const WXmlNode& node,
                                     IDataContext* context, WBindCollection& owner) const override {
        return &factory->CreateEventBind(node, context, GetName(), Maker(), owner);
    }
    Framework::IBaseBind* ParseBind(TmsStringT<wchar_t> text, IDataContext* context) const override {
        return Framework::CreateEventBind(context, text.c_str(), Maker());
    }
    void Establish(IBindingOwner& control, WBindCollection& binds) const override {
        (static_cast<C&>(control).*member)
            .EstablishBind(*static_cast<Framework::IEventBind*>(binds.GetBind(GetName())));
    }

private:
    static Framework::IEventBind* MakeBind(void*) {
        return new Framework::WEventBind<F>(Framework::Immediate);
    }
    static Framework::IEventBind* MakeDeferredBind(void*) { return new Framework::WEventBind<F>(); }
    static TmsUtils::Delegate<Framework::IEventBind*()> Maker() {
        return TmsUtils::Delegate<Framework::IEventBind*()>(const_cast<char*>(""), &MakeDeferredBind);
    }

    Member member;
};

// Collects the entries of a binding map:
//   static const BindingMapDestructor map{Prop(L"visible", &WFoo::visible, 1), Event<void()>(L"onInvoke",
//   &WFoo::onInvoke)};
class BindingMapDestructor {
public:
    template <class... Entries>
    explicit BindingMapDestructor(Entries... added) {
        entries.reserve(sizeof...(added));
        (entries.push_back(std::unique_ptr<const ControlBinding>(added)), ...);
    }

    operator BindingMap() const { return entries; }
    BindingMap GetMap() const { return entries; }

private:
    std::vector<std::unique_ptr<const ControlBinding>> entries;
};

// Short forms for the entries of a map.
template <class C, class T>
const ControlBinding* Prop(const wchar_t* name, ITamsoBinding<T> C::*member,
                           const std::type_identity_t<T>& value = T(), const wchar_t* bindingText = nullptr) {
    return new ControlPropT<C, T>(name, member, value, bindingText);
}
template <class F, class C>
const ControlBinding* Event(const wchar_t* name, IEventBinding C::*member) {
    return new ControlEvent<C, F>(name, member);
}
