#pragma once

#include <memory>
#include <vector>

#include "binding/BindCollection.h"
#include "binding/ControlBinding.h"
#include "binding/IEventBind.h"
#include "items/BindingOwner.h"
#include "platform/utils/delegate.h"
#include "platform/utils/string.h"

class CCmdUI;
class ICmnUI_FrameWrkMgr;
class IDataContext;
class WCmnUI_Control;
class WCmnUI_GlobalItemProperties;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemFactory;

// Creates the controls of one element type, and the binds for their attributes. Also invokes and updates
// items that may have no control object, for instance when a shortcut is pressed.
class IControlFactory {
public:
    IControlFactory(const TmsStringT<wchar_t>& elementName, ICmnUI_FrameWrkMgr& frameworkManager);
    virtual ~IControlFactory();
    IControlFactory(const IControlFactory&) = delete;
    IControlFactory& operator=(const IControlFactory&) = delete;

    virtual _ICmnUI_UIItem& CreateControl(WCmnUI_GlobalItemProperties& properties, bool flag) = 0;
    virtual void CreateBinds(WXmlNode node, IDataContext* context, WBindCollection& binds) = 0;
    // Connects each property and event of the control to its bind.
    virtual void IterateBindings(WCmnUI_Control& control, WBindCollection& binds) = 0;
    virtual bool InvokeControl(WCmnUI_GlobalItemProperties& properties);
    virtual void UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI);
    virtual bool WouldControlBeEnabled(WCmnUI_GlobalItemProperties& properties);

    // Creates the bind for the attribute `name` of `node`; `owner` owns it. If the attribute is missing or
    // cannot be parsed, returns the default that the application sets for all elements of this type, or else
    // the built-in default. Throws if `node` is an "itemData" element whose attribute names a missing data
    // source.
    template <class T>
    Framework::IDataBind<T>& CreateDataBind(const WXmlNode& node, IDataContext* context,
                                            TmsStringT<wchar_t> name, WBindCollection& owner);
    Framework::IEventBind& CreateEventBind(const WXmlNode& node, IDataContext* context,
                                           TmsStringT<wchar_t> name,
                                           TmsUtils::Delegate<Framework::IEventBind*()> maker,
                                           WBindCollection& owner);

    WBindCollection& DefaultBinds();
    WBindCollection& SystemConstBinds() { return systemConstBinds; }
    Framework::IBaseBind* DefaultBind(const TmsStringT<wchar_t>& name);  // throws for an unknown name

    const TmsStringT<wchar_t>& GetElementName() const { return elementName; }
    ICmnUI_FrameWrkMgr& GetFrameworkManager() const { return *frameworkManager; }
    void SetFrameworkManager(ICmnUI_FrameWrkMgr& newManager) { frameworkManager = &newManager; }

    // The destructor calls the handlers while the factory's default binds still exist. Each handler has to
    // release the bind collections that refer to the default binds.
    void AddDestroyedHandler(const TmsUtils::Delegate<void()>& handler);
    void RemoveDestroyedHandler(const TmsUtils::Delegate<void()>& handler);

    // Called by programs that use this library, never by the library itself.
    _ICmnUI_UIItemFactory* _ItemFactory() const;

protected:
    // Helper for derived factories: binds and initializes a new control. If that fails, deletes the control
    // and throws.
    _ICmnUI_UIItem& _CreateControl(WCmnUI_Control& control, WCmnUI_GlobalItemProperties& properties,
                                   bool flag);
    // Helper for derived factories. `iterate` visits the properties of the control. Where `node` lacks an
    // attribute, that of `defaults` applies. `defaults` may be an invalid node.
    void _CreateBinds(void (*iterate)(IBindingOwner::Visit), WXmlNode node, const WXmlNode& defaults,
                      IDataContext* context, WBindCollection& binds);

private:
    void _ReadDefaultBinds();

    std::vector<TmsUtils::Delegate<void()>> destroyedHandlers;
    ICmnUI_FrameWrkMgr* frameworkManager;
    TmsStringT<wchar_t> elementName;
    std::unique_ptr<WBindCollection> defaultBinds;  // null until first needed
    WBindCollection systemConstBinds{true};
};
