#pragma once

#include <memory>
#include <span>

#include "binding/BaseBind.h"
#include "platform/xml.h"

class IBindingOwner;
class IControlFactory;
class IDataContext;
class WBindCollection;

// Describes one bindable property or event of a control class: its name in the document, its default, and the
// member of the control that holds it.
class ControlBinding {
public:
    explicit ControlBinding(const wchar_t* name) : name(name) {}
    virtual ~ControlBinding() = default;

    const TmsStringT<wchar_t>& GetName() const { return name; }

    virtual Framework::IBaseBind* CreateDefaultBind(IDataContext* context) const = 0;
    virtual Framework::IBaseBind* CreateBind(IControlFactory* factory, const WXmlNode& node,
                                             IDataContext* context, WBindCollection& owner) const = 0;
    virtual Framework::IBaseBind* ParseBind(TmsStringT<wchar_t> text, IDataContext* context) const = 0;
    virtual void Establish(IBindingOwner& control, WBindCollection& binds) const = 0;
    virtual void Update(IBindingOwner& /*control*/, bool /*force*/) const {}
    virtual void OnLostFocus(IBindingOwner& /*control*/) const {}
    virtual void CancelPendingWrite(IBindingOwner& /*control*/) const {}
    virtual void ReadBind(IControlFactory* factory, const WXmlNode& node, IDataContext* context,
                          WBindCollection& binds) const;

private:
    TmsStringT<wchar_t> name;
};

// The bindable members that one control class adds to those of its base class, in the order in which they are
// read and updated.
using BindingMap = std::span<const std::unique_ptr<const ControlBinding>>;
