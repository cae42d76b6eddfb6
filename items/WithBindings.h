#pragma once

#include "binding/ControlBinding.h"
#include "items/BindingOwner.h"

// A control that adds bindable members to those of its base: `Self` has a GetBindingMap of its own ones.
template <class Self, class Base>
class WithBindings : public Base {
public:
    using Base::Base;

    static void IterateBindings(IBindingOwner::Visit visit) {
        Base::IterateBindings(visit);
        for (const auto& entry : Self::GetBindingMap()) visit(*entry);
    }
    void UpdateFromBindings(bool force) override {
        Base::UpdateFromBindings(force);
        this->UpdateMap(Self::GetBindingMap(), force);
    }
};
