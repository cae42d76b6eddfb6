#include "buttons/DynamicMenu.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "buttons/GeneratedItems.h"
#include "items/Exception.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/TempXmlGlobalItemProperties.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<WDynamicMenuFactory> dynamicMenu_factoryfactory(L"dynamicMenu");

}  // namespace

BindingMap WDynamicMenu::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"items", &WDynamicMenu::items),
        Prop(L"invokedCmd", &WDynamicMenu::invokedCmd),
        Prop(L"owningItemGuid", &WDynamicMenu::owningItemGuid),
        Prop(L"identify", &WDynamicMenu::identify),
        Prop(L"check", &WDynamicMenu::check),
    };
    return map;
}

void WDynamicMenu::ShowFlyout() {
    const WXmlNode entries = items;
    if (!entries.IsValid()) return;
    TmsPlatform::Guarded([&] {  // if an entry cannot be created, the menu does not open
        const WCmnUI_Guid bar = WCmnUI_Guid::NewGuid();
        IDataContext* const context = GetDataContext();
        WCmnUI_ToolBarData* const data = CreateTemporaryMenu(GetFrameWorkMgr(), bar, context, L"");
        if (!data) return;
        GlobalItemProps().SetFlyoutBarRef(bar);

        GeneratedEntryDefaults defaults{.context = context, .owner = GetGUID().GetString()};
        unsigned position = 0;
        for (const WXmlNode& entry : entries.GetNodes(L"itemData")) {
            defaults.category = entry.Attribute(L"@dynamicCategory").GetString(defaults.owner);
            const WCmnUI_Guid item = MakeGeneratedItem(entry, defaults);
            if (!item.IsEmpty()) data->GetCurrentModeData()->InsertItem(item, position, false);
            ++position;
        }
        WCmnUI_UIItem_FlyoutButton::ShowFlyout();
    });
}

void WDynamicMenuFactory::GetBinds(const WXmlNode& node, IDataContext* context, WBindCollection& binds) {
    WDynamicMenuFactoryBase::CreateBinds(node, context, binds);
    WCmnUI_Guid ownerGuid;
    static_cast<Framework::IDataBind<WCmnUI_Guid>*>(binds.GetBind(L"owningItemGuid"))->Read(ownerGuid);
    WCmnUI_GlobalItemProperties* owner = nullptr;
    if (ownerGuid.IsEmpty() || !context->GetGIPMgr()->FindItemProperties(ownerGuid, owner, true))
        ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(L"Binding bad for owningItemGuid property.",
                                                              L"WDynamicMenuFactory::GetBinds()");
    for (const wchar_t* name : {L"invokedCmd", L"identify", L"check"})
        CopyBindingFromGIP(*owner, name, binds);

    auto items = std::make_unique<Framework::WOneTimeConstantBind<WXmlNode>>(node.GetNode(L"container"));
    binds.SetAt(L"items", items.get());
    binds.TakeOwnership(std::move(items));
}

void WDynamicMenuFactory::CopyBindingFromGIP(WCmnUI_GlobalItemProperties& owner, const Str& name,
                                             WBindCollection& binds) {
    const Framework::IBaseBind* const own = binds.GetBind(name);
    Framework::IBaseBind* const shared = owner.GetBind(name);
    if (!own || !shared || own->GetValueType().IsNotSameType(shared->GetValueType()))
        ThrowItemException<WCmnUI_ExceptionItemPostConstruct>(
            Str::Format(L"Binding bad for %s property.", name), L"WDynamicMenuFactory::CopyBindingFromGIP()");
    binds.Share(name, owner._Binds());
}

WCmnUI_Guid WDynamicMenuFactory::CreateSubMenuItem(const Str& caption, const Str& tooltip,
                                                   const Str& tooltipGuid, const Str& owner,
                                                   const WXmlNode& entry, IDataContext* context) {
    if (caption.IsEmpty()) throw Str(L"Empty item in placeholder");
    const WCmnUI_Guid item = WCmnUI_Guid::NewGuid();
    auto* const properties =
        new WCmnUI_TempXmlGlobalItemProperties(InternalMgrOf(&GetFrameworkManager()), context, item, entry);
    context->GetGIPMgr()->AddItemProperties(item, properties);
    properties->SetType(L"dynamicMenu");
    properties->SetUserCaption(caption);
    properties->SetUserToolTip(tooltip);
    properties->SetTipGuid(tooltipGuid);
    properties->SetIcon(Str());
    properties->SetComponent(Str());
    properties->SetAttribute(L"owningItemGuid", owner);
    properties->SetFlyoutBarRef(WCmnUI_Guid::NewGuid());  // the bar is only made when the submenu opens
    properties->SetAttribute(L"enable", L"true");
    return item;
}
