#pragma once

#include "core/ControlFactoryFactory.h"
#include "core/ControlTypeRegistrar.h"
#include "core/IFrameWrkMgr.h"
#include "items/Control.h"
#include "items/ControlFactory.h"

// The factory of one element type, generated from the control class and its binding map. `Base` invokes and
// updates items, even while they are not shown and have no control object.
template <class ControlClass, class Base = IControlFactory>
class ElementFactory : public Base {
public:
    ElementFactory(const TmsStringT<wchar_t>& elementName, ICmnUI_FrameWrkMgr& manager)
        : Base(elementName, manager) {
        ControlClass::IterateBindings([&](const ControlBinding& entry) {
            this->SystemConstBinds().SetAt(entry.GetName(),
                                           entry.CreateDefaultBind(manager.GetDataContext()));
        });
    }

    _ICmnUI_UIItem& CreateControl(WCmnUI_GlobalItemProperties& properties, bool flag) override {
        return this->_CreateControl(*new ControlClass(properties), properties, flag);
    }

    void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) override {
        this->_CreateBinds(&ControlClass::IterateBindings, node, ControlClass::GetXmlTemplate(context, node),
                           context, binds);
    }

    void IterateBindings(WCmnUI_Control& control, WBindCollection& binds) override {
        ControlClass::IterateBindings([&](const ControlBinding& entry) { entry.Establish(control, binds); });
    }
};

// Registers an element type as long as its library is loaded. The source file of the control defines a static
// object of this class. The object is named like `button_factoryfactory`.
template <class Factory>
class ElementRegistration : public IControlFactoryFactory {
public:
    explicit ElementRegistration(const wchar_t* elementName) : IControlFactoryFactory(elementName, &Create) {
        WControlTypeRegistrar::GetInstance().AddControlFactory(this);
    }
    ~ElementRegistration() { WControlTypeRegistrar::GetInstance().RemoveControlFactory(this); }

private:
    static IControlFactory* Create(const wchar_t* elementName, ICmnUI_FrameWrkMgr& manager) {
        return new Factory(elementName, manager);
    }
};
