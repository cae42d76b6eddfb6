#include "items/ControlFactory.h"

#include <algorithm>

#include "binding/IDataBind.h"
#include "buttons/IFlyoutConductor.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/UserInterfaceMgr.h"
#include "items/Control.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "platform/mfc/message-map.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/input.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Deletes a control whose creation has failed. If the control already has an item, deletes the item, which
// deletes the control.
void DeleteHalfMade(WCmnUI_Control& control) {
    _ICmnUI_UIItem* item = nullptr;
    try {
        item = control.GetUIItem();
    } catch (...) {  // GetUIItem throws if there is no item yet
    }
    if (item)
        delete item;
    else
        delete &control;
}

}  // namespace

IControlFactory::IControlFactory(const Str& elementName, ICmnUI_FrameWrkMgr& frameworkManager)
    : frameworkManager(&frameworkManager), elementName(elementName) {}

IControlFactory::~IControlFactory() {
    while (!destroyedHandlers.empty()) {  // a handler may remove itself and others
        const auto handler = destroyedHandlers.back();
        destroyedHandlers.pop_back();
        handler();
    }
}

void IControlFactory::AddDestroyedHandler(const TmsUtils::Delegate<void()>& handler) {
    destroyedHandlers.push_back(handler);
}
void IControlFactory::RemoveDestroyedHandler(const TmsUtils::Delegate<void()>& handler) {
    const auto found = std::find(destroyedHandlers.rbegin(), destroyedHandlers.rend(), handler);
    if (found != destroyedHandlers.rend()) destroyedHandlers.erase(std::next(found).base());
}

_ICmnUI_UIItemFactory* IControlFactory::_ItemFactory() const {
    return frameworkManager->GetInterface<_ICmnUI_UIItemFactory>();
}

_ICmnUI_UIItem& IControlFactory::_CreateControl(WCmnUI_Control& control,
                                                WCmnUI_GlobalItemProperties& properties, bool flag) {
    try {
        control.SetBinds(properties._Binds());
        control.CreateControlImpl(flag);
        _ICmnUI_UIItem* const item = control.GetUIItem();
        item->SetGlobalProperties(properties);
        return *item;
    } catch (const WCmnUI_ExceptionItemPostConstruct&) {  // the faulty attribute was usually logged already
        DeleteHalfMade(control);
    } catch (const WCmnUI_Exception& exception) {
        Framework::LogDocumentFault(properties.GetType() + L" " + properties.GetGuid().GetString(),
                                    exception.GetMessage());
        DeleteHalfMade(control);
    } catch (...) {
        DeleteHalfMade(control);
        throw;
    }
    ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(
        Str::Format(L"Item %s creation failed.", properties.GetGuid().GetString()),
        L"IControlFactory::_CreateControl()");
}

// Creates binds only for the properties that have a value in `node`, in `defaults` or in the application's
// defaults for this type of element. Most elements set only a few properties.
void IControlFactory::_CreateBinds(void (*iterate)(IBindingOwner::Visit), WXmlNode node,
                                   const WXmlNode& defaults, IDataContext* context, WBindCollection& binds) {
    const auto holds = [](const std::vector<Str>& names, const Str& name) {
        return std::ranges::find(names, name) != names.end();
    };
    std::vector<Str> given = node.GetAttributeNames();
    if (const std::vector<Str> added = defaults.GetAttributeNames(); !added.empty()) {
        node = node.Clone(false);
        iterate([&](const ControlBinding& entry) {
            const Str& name = entry.GetName();
            if (holds(given, name) || !holds(added, name)) return;
            node.CopyAttributeFrom(defaults, L"@" + name);
            given.push_back(name);
        });
    }
    const WBindCollection& typeDefaults = DefaultBinds();
    binds.SetDefaults(systemConstBinds);
    iterate([&](const ControlBinding& entry) {
        const Str& name = entry.GetName();
        if (holds(given, name) || typeDefaults.HasOwn(name))
            binds.SetAt(name, entry.CreateBind(this, node, context, binds));
    });
}

// Defaults

Framework::IBaseBind* IControlFactory::DefaultBind(const Str& name) {
    if (Framework::IBaseBind* const bind = systemConstBinds.Find(name)) return bind;
    throw Str(L"No such entry.");
}

WBindCollection& IControlFactory::DefaultBinds() {
    if (!defaultBinds) {
        // Set before it is filled, because CreateBinds calls this function again.
        defaultBinds = std::make_unique<WBindCollection>(false);
        _ReadDefaultBinds();
    }
    return *defaultBinds;
}

// Reads the application's defaults for all controls of this type. If that fails, the built-in defaults apply.
void IControlFactory::_ReadDefaultBinds() try {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(frameworkManager);
    if (!priv) return;
    const WXmlNode node = priv->GetAppUIConfig().GetDoc().GetRootNode().GetNode(
        WXPath::Format(L"items/controlResources/%s", elementName));
    if (node.IsValid()) CreateBinds(node, priv->GetDataContext(), *defaultBinds);
} catch (...) {
    TmsPlatform::LogCaught();
}

// Items without a live control

bool IControlFactory::WouldControlBeEnabled(WCmnUI_GlobalItemProperties& properties) {
    return properties.IsOn(L"enable");
}

void IControlFactory::UpdateCommandUI(WCmnUI_GlobalItemProperties& properties, CCmdUI& commandUI) {
    commandUI.Enable(WouldControlBeEnabled(properties));
}

// Opens the item's flyout bar at the pointer. If there is none, shows the control itself there, in a small
// dialog.
bool IControlFactory::InvokeControl(WCmnUI_GlobalItemProperties& properties) {
    if (!WouldControlBeEnabled(properties)) return false;
    auto* const uiMgr = UIMgrOf(frameworkManager);
    CPoint cursor;
    if (!uiMgr || !GetCursorPos(&cursor)) return false;
    if (!properties.GetFlyoutBarRef().IsEmpty()) {
        uiMgr->ShowFlyoutMenu(properties.GetFlyoutBarRef(), cursor, nullptr, CRect());
        return false;
    }
    auto* const conductor = Framework::Internal::GetFlyoutConductor(frameworkManager);
    IPopupDialogOwner* const owner = conductor ? conductor->GetPopupOwner() : nullptr;
    if (auto* const launcher = dynamic_cast<WBasePopupDialogOwner*>(owner)) {
        launcher->launchSiteRect = CRect(cursor, cursor);
        launcher->anchorRect = CRect();
    }
    uiMgr->SynthesizePopupDialog(properties.GetGuid()).Attribute(L"@returnKeyThrowsFocus").SetString(L"true");
    uiMgr->ShowPopupDialog(properties.GetGuid(), owner, true, true);
    return false;
}
