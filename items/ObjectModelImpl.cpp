#include "items/ObjectModelImpl.h"

#include "binding/IDataContext.h"
#include "buttons/IFlyoutConductor.h"
#include "commandbars/BarDataMgr.h"
#include "containers/BasePopupDialogOwner.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/IUserInterfaceMgr.h"
#include "frames/UIMgr.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

namespace Framework::Internal {

namespace {

_ICmnUI_FrameWrkMgr* Manager() { return InternalMgrOf(GetFrameworkManager()); }

}  // namespace

IObjectModel& ObjectModel() {
    static ObjectModelImpl model;
    return model;
}

ICmnUI_FrameWrkMgr* ObjectModelImpl::FrameworkManager() {
    _ICmnUI_FrameWrkMgr* const manager = Manager();
    if (manager) manager->GetFrameWorkMgrPriv();
    return manager;
}

IUIMgr* ObjectModelImpl::UIManager() { return InterfaceOf<IUIMgr>(GetFrameworkManager()); }

IDataContext* ObjectModelImpl::RootDataContext() {
    _ICmnUI_FrameWrkMgr* const manager = Manager();
    return manager ? manager->GetDataContext() : nullptr;
}

IObjectModel::Str ObjectModelImpl::ShowBarAt(Str barGuid, const RECT& rect) {
    _ICmnUI_FrameWrkMgr* const manager = Manager();
    WCmnUI_BarDataMgr* const bars = BarDataMgrOf(manager);
    if (!bars) return {};
    IFlyoutConductor* const conductor = GetFlyoutConductor(manager);
    IPopupDialogOwner* const owner = conductor ? conductor->GetPopupOwner() : nullptr;
    if (auto* const launcher = dynamic_cast<WBasePopupDialogOwner*>(owner)) {
        launcher->launchSiteRect = rect;
        launcher->anchorRect = CRect();
    }
    return bars->PrepareFlyoutBar(barGuid, manager->GetDataContext(), owner, {.isMenu = false, .rect = rect});
}

IItemProperties* ObjectModelImpl::ItemProperties(Str itemGuid, IDataContext* context) {
    if (!context) context = RootDataContext();
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (context) context->GetGIPMgr()->FindItemProperties(itemGuid, properties, true);
    return properties;
}

IObjectModel::Str ObjectModelImpl::HostedItemGuid(Str hostedType, Str qualifier) try {
    IDataContext* const context = RootDataContext();
    Str guid;
    if (!context || context->GetGIPMgr()->FindHostedControlItem(hostedType, qualifier, guid)) return guid;
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(GetFrameworkManager());
    return factory ? Str(factory->CreateHostedItem(hostedType, qualifier).GetString()) : Str();
} catch (...) {
    TmsPlatform::LogCaught();
    return {};
}

bool ObjectModelImpl::DeleteItemDefinition(Str itemGuid) try {
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(GetFrameworkManager());
    return factory && factory->RemoveHostedItem(itemGuid);
} catch (...) {
    TmsPlatform::LogCaught();
    return false;
}

}  // namespace Framework::Internal
