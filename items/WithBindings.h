#pragma once

#include "binding/ControlBinding.h"
#include "items/BindingOwner.h"

// Adds the bindable members of `Self`, which its GetBindingMap lists, to those of its base.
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
