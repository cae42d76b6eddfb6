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
#include "items/BindingOwner.h"
#include "items/ControlFactory.h"

// A property of type T, for controls of any class. The control's class is not a template parameter, because
// the compiler would then generate this code again for each class of controls.
template <class T>
class __attribute__((visibility("hidden"))) ControlPropT : public ControlBinding {
public:
    using Member = ITamsoBinding<T> IBindingOwner::*;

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
    Framework::IBaseBind* CreateBind(IControlFactory* factory, const WXmlNode& node, IDataContext* context,
                                     WBindCollection& owner) const override {
        return &factory->CreateDataBind<T>(node, context, GetName(), owner);
    }
    Framework::IBaseBind* ParseBind(TmsStringT<wchar_t> text, IDataContext* context) const override {
        return Framework::CreateDataBind<T>(context, text.c_str());
    }
    void Establish(IBindingOwner& control, WBindCollection& binds) const override {
        ITamsoBinding<T>& binding = control.*member;
        binding.EstablishBind(*static_cast<Framework::IDataBind<T>*>(binds.GetBind(GetName())));
        binding.SetOwner(control);
    }
    void Update(IBindingOwner& control, bool force) const override {
        ITamsoBinding<T>& binding = control.*member;
        // Most properties have not changed, and this check is cheaper than the call.
        if (force || binding.IsReadPending()) binding.Update(force);
    }
    void OnLostFocus(IBindingOwner& control) const override { (control.*member).OnLostFocus(); }
    void CancelPendingWrite(IBindingOwner& control) const override {
        if ((control.*member).IsWritePending()) (control.*member).Cancel();
    }

private:
    T defaultValue;
    const wchar_t* defaultBindingText;
    Member member;
};

// An event of signature F.
template <class F>
class __attribute__((visibility("hidden"))) ControlEvent : public ControlBinding {
public:
    using Member = IEventBinding IBindingOwner::*;

    ControlEvent(const wchar_t* name, Member member, bool writesPending)
        : ControlBinding(name), member(member), writesPending(writesPending) {}

    Framework::IBaseBind* CreateDefaultBind(IDataContext*) const override { return MakeBind(nullptr); }
    Framework::IBaseBind* CreateBind(IControlFactory* factory, const WXmlNode& node, IDataContext* context,
                                     WBindCollection& owner) const override {
        return &factory->CreateEventBind(node, context, GetName(), Maker(), owner);
    }
    Framework::IBaseBind* ParseBind(TmsStringT<wchar_t> text, IDataContext* context) const override {
        return Framework::CreateEventBind(context, text.c_str(), Maker());
    }
    void Establish(IBindingOwner& control, WBindCollection& binds) const override {
        (control.*member).EstablishBind(*static_cast<Framework::IEventBind*>(binds.GetBind(GetName())));
        if (writesPending) (control.*member).SetOwner(control);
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
    bool writesPending;
};

// Collects the entries of a binding map:
//     static const BindingMapDestructor map{Prop(L"visible", &WFoo::visible, 1),
//                                           Event<void()>(L"onInvoke", &WFoo::onInvoke)};
class BindingMapDestructor {
public:
    template <class... Entries>
    explicit BindingMapDestructor(Entries... added) {
        entries.reserve(sizeof...(added));
        (entries.push_back(std::unique_ptr<const ControlBinding>(added)), ...);
    }

    operator BindingMap() const { return entries; }

private:
    std::vector<std::unique_ptr<const ControlBinding>> entries;
};

// `Prop`, `Event` and `PassiveEvent` create the entries of a binding map.
template <class C, class T>
const ControlBinding* Prop(const wchar_t* name, ITamsoBinding<T> C::*member,
                           const std::type_identity_t<T>& value = T(), const wchar_t* bindingText = nullptr) {
    return new ControlPropT<T>(name, static_cast<typename ControlPropT<T>::Member>(member), value,
                               bindingText);
}
template <class F, class C>
const ControlBinding* Event(const wchar_t* name, IEventBinding C::*member) {
    return new ControlEvent<F>(name, static_cast<typename ControlEvent<F>::Member>(member), true);
}
// An event that is fired while the user is still typing, choosing, dragging or only pointing at something, or
// when this is cancelled or the focus leaves. It does not write the pending values of the control.
template <class F, class C>
const ControlBinding* PassiveEvent(const wchar_t* name, IEventBinding C::*member) {
    return new ControlEvent<F>(name, static_cast<typename ControlEvent<F>::Member>(member), false);
}
