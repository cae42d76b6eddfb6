/*
 * Gives a container element its window. ShowItem first makes sure that item properties are
 * registered under the container's GUID, then has the factory build the window for that GUID. The
 * properties come from the bar's definition in the configuration or from the layout node. The
 * visual owns the window and deletes it in DestroyItems, while the properties can outlive the
 * visual if the container has a persistent id. Views take the same path and then adjust their
 * header and dock position.
 */
#include "frames/MFCContainerVisual.h"

#include "binding/IDataContext.h"
#include "containers/ICompositeItem.h"
#include "core/DocumentCheck.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/Container.h"
#include "frames/Docker.h"
#include "frames/MFCDockerVisual.h"
#include "frames/MFCViewVisual.h"
#include "frames/Visitor.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/UIItemContainer.h"
#include "platform/kernel/log.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/CommandBarGIP.h"
#include "uiconfig/ContainerGIP.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

WCmnUI_GlobalItemProperties* CreateContainerItemProperties(_ICmnUI_FrameWrkMgr* manager,
                                                           const WCmnUI_Guid& guid, const WXmlNode& node,
                                                           IDataContext* context) {
    const Str name = node.GetName();
    const bool isBar = IsCommandBarName(name);
    std::unique_ptr<WCmnUI_GlobalItemProperties> properties;
    if (isBar) {
        WCmnUI_FrameWorkMgrPriv* priv = manager->GetFrameWorkMgrPriv();
        // Looks for the bar in the application's and the user's configuration together. If neither
        // yields a valid node, `properties` stays null and the bar is built from the layout node
        // below, like any other container.
        auto found = std::make_unique<WXmlCompositeNode>(
            priv->GetAppUIConfig().GetDoc(), priv->GetUserUIConfig().GetDoc(),
            WXPath::Format(L"commandBars/commandBarData[@guid='%s']/%s", guid.GetString(), name));
        if (found->Validate()) {
            found->CreateReadWriteNode(true, false);
            properties = std::make_unique<WCommandBarGIP>(manager, context, guid, name, std::move(found));
            properties->SetType(name);
        }
    }
    if (!properties) {
        // The properties keep a copy of the node without its parents. The log may need the parents to
        // describe the node, so the description is stored in the copy.
        WXmlNode described = node;
        if (TmsKernel::IsLogWanted()) {
            // The clone receives the description, so the attribute does not end up in the layout's
            // own node. Children are cloned only for a bar, which matches the last argument of
            // WContainerGIP below.
            described = node.Clone(isBar);
            described.Attribute(Framework::kDescription).SetString(Framework::DescribeElement(node));
        }
        // WContainerGIP copies the node `described`, but copies its children only for a bar. In other
        // containers, the children are elements with properties of their own.
        properties = std::make_unique<WContainerGIP>(manager, context, guid, described, isBar);
    }
    // Gives up ownership before the registration. The returned pointer is the registered object,
    // so callers must not delete it.
    WCmnUI_GlobalItemProperties* registered = properties.release();
    context->GetGIPMgr()->AddItemProperties(guid, registered);
    return registered;
}

WMFCContainerVisual::~WMFCContainerVisual() {
    // The window goes first, because it was created for the GUID whose properties may be dropped
    // next.
    DestroyItems(true);
    // With a persistent id, the context stays null and the properties stay registered, so a later
    // ShowItem for this GUID can find them instead of creating them again.
    if (IDataContext* const context =
            container->HasPersistentId() ? nullptr : container->ResolveDataContext())
        context->GetGIPMgr()->DropItemProperties(container->GetId());
}

int WMFCContainerVisual::DestroyItems(bool) {
    // Clears the member before destroying the window, so that calls arriving during DestroyItem
    // find no window instead of a half-destroyed one.
    if (ICompositeItemVisualChild* old = std::exchange(window, nullptr)) {
        old->DestroyItem();
        delete old;
    }
    return 1;
}

void WMFCContainerVisual::Update() {
    if (window) window->UpdateItems();
}

Str WMFCContainerVisual::GetFocusId() { return container->GetFocusItemId(); }

Framework::ILayoutItem* WMFCContainerVisual::GetLayoutItem() { return window ? window->AsUIItem() : nullptr; }

Framework::PEHandle WMFCContainerVisual::GetNativeHandle() {
    Framework::PEHandle handle;
    if (ICompositeItem* item = container->GetCompositeItem()) item->GetPlatformWindow(handle);
    return handle;
}

_ICmnUI_UIItem* WMFCContainerVisual::GetItem(int, bool) { return window ? window->AsUIItem() : nullptr; }

int WMFCContainerVisual::ShowItem(Framework::IWindowMover*) {
    if (window) return 1;
    IDataContext* context = container->ResolveDataContext();
    _ICmnUI_FrameWrkMgr* manager = container->GetInternalFrameworkManager();
    auto* factory = InterfaceOf<_ICmnUI_UIItemFactory>(manager);
    if (!factory || !context) return 0;
    const WCmnUI_Guid id(container->GetId());
    WCmnUI_GlobalItemProperties* properties = nullptr;
    // Only the success of the search matters here: the factory gets the GUID and the context, not
    // the pointer. Existing properties are reused and not rebuilt from the node.
    if (!context->GetGIPMgr()->FindItemProperties(id, properties, true))
        if (!CreateContainerItemProperties(manager, id, container->GetNode(), context)) return 0;

    // A bar is created as the kind that the layout names, even if its definition names another kind.
    const Str wanted = container->GetSourceNode().GetName(), resolved = container->GetNode().GetName();
    // Both names must be names of bars. If only one is, or if they are equal, the factory gets no
    // kind from the layout.
    const bool isOtherBar = wanted != resolved && IsCommandBarName(wanted) && IsCommandBarName(resolved);
    // This text is used if the factory returns null without throwing; the handlers below replace
    // it with the text of the exception.
    Str reason = L"an item has the same GUID";
    try {
        window = factory->CreateCompositeItemVisualChild(id, context, isOtherBar ? wanted : Str());
    } catch (const WCmnUI_Exception& exception) {
        reason = exception.GetMessage();
    } catch (...) {
        reason = TmsPlatform::DescribeException();
    }
    if (!window) {  // logs the reason instead of throwing, so that siblings are still shown
        // A rule that forbids the element in layouts is a better explanation than the factory's
        // failure, so it replaces `reason` if there is one.
        const wchar_t* const misplaced = Framework::WhyNotInLayouts(*manager, wanted);
        if (!wanted.IsEmpty())
            Framework::LogLeftOut(container->GetSourceNode(), misplaced ? Str(misplaced) : reason);
        return 0;
    }
    return window->Create(this, this, container, ReturnKeyThrowsFocus());
}

int WMFCViewVisual::ShowItem(Framework::IWindowMover* mover) {
    if (!WMFCContainerVisual::ShowItem(mover)) return 0;
    // The container window may only be used after the base call has succeeded. That call also
    // succeeds at once if the window already exists, and the header style and dock position are
    // then simply set again.
    if (_ICmnUI_UIItemContainerData* data = GetContainerWindow()->GetContainerData())
        data->SetHeaderStyle(WContainer::Header_None);
    element->SetDock(DockPosition_Fill);
    return 1;
}
