#include "buttons/FlyoutButton.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "buttons/ButtonMargins.h"
#include "buttons/RadioButton.h"
#include "items/AttributeNames.h"
#include "items/ElementFactory.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_FlyoutButton>> flyout_factoryfactory(L"flyout");

struct ArrowStyle {
    const wchar_t* name;
    unsigned kind;
};
constexpr ArrowStyle kArrowStyles[] = {
    {L"down", Arrow_Beside},    {L"corner", Arrow_Corner}, {L"cornerNofly", Arrow_CornerWithoutFly},
    {L"right", Arrow_InFlyout}, {L"none", Arrow_None},     {L"rightLarge", Arrow_Only}};
const AttributeNames ofArrowStyle(L"arrowStyle", kArrowStyles, &ArrowStyle::name);
constexpr unsigned kUnsetKind = 0xFFFFFFFF;

}  // namespace

WCmnUI_FlyoutButton::WCmnUI_FlyoutButton(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      currentActiveOfGroup(TmsUtils::MakeDelegate<&WCmnUI_FlyoutButton::OnGroupValueChanged>(this)),
      shownItem(properties.GetGuid()) {}

WCmnUI_FlyoutButton::~WCmnUI_FlyoutButton() { WatchIcon(nullptr); }

BindingMap WCmnUI_FlyoutButton::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"currentActiveOfGroup", &WCmnUI_FlyoutButton::currentActiveOfGroup),
        Prop(L"arrowStyle", &WCmnUI_FlyoutButton::arrowStyle),
        Prop(L"sizeType", &WCmnUI_FlyoutButton::sizeType, L"normal"),
        Prop(L"flyoutBarContext", &WCmnUI_FlyoutButton::flyoutBarContext),
    };
    return map;
}

int WCmnUI_FlyoutButton::CreateItem(_ICmnUI_UIItemContainer& container) {
    const int created = CreateBoundItem(container);
    arrowStyle.Update(true);
    sizeType.Update(true);
    return created;
}

void WCmnUI_FlyoutButton::UpdateItem() {
    WItemControl::UpdateItem();
    CopyIcon();
}

IDataContext* WCmnUI_FlyoutButton::GetFlyoutDataContext() {
    return flyoutBarContext.GetValue() ? flyoutBarContext.GetValue() : GetDataContext();
}

void WCmnUI_FlyoutButton::UpdateAvailableForIcon() {
    if (!IconBinding().GetValue().IsEmpty()) SetIcon(IconBinding());
}

WCmnUI_GlobalItemProperties* WCmnUI_FlyoutButton::FindMember(const Str& identity) {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    if (!manager) return nullptr;
    WCmnUI_GlobalItemProperties* found = nullptr;
    FindInBar(FindBar(manager, GlobalItemProps().GetFlyoutBarRef(), manager->GetDataContext()),
              [&](_ICmnUI_ItemBundle& bundle) {
                  WCmnUI_GlobalItemProperties& member = bundle.GetPrimaryItemProperties();
                  if (member.GetType() != L"groupedRadioButton") return false;
                  if (WGroupedRadioButtonFactory::GetIdentity(member) == identity) found = &member;
                  return found != nullptr;
              });
    return found;
}

void WCmnUI_FlyoutButton::OnGroupValueChanged() {
    TmsPlatform::Guarded([this] {
        const Str& identity = currentActiveOfGroup;
        if (identity.IsEmpty()) {
            shownItem = GetGUID();
            WatchIcon(nullptr);
            return;
        }
        WCmnUI_GlobalItemProperties* const member = FindMember(identity);
        shownItem = member ? member->GetGuid() : GetGUID();
        WatchIcon(member ? &GetDataContext()->GetGIPMgr()->GetItemProperties(shownItem) : nullptr);
        InvalidateItem(false);
    });
}

void WCmnUI_FlyoutButton::WatchIcon(WCmnUI_GlobalItemProperties* member) {
    const auto listener = TmsUtils::MakeDelegate<&WCmnUI_FlyoutButton::OnIconChanged>(this);
    if (watchedIcon) watchedIcon->RemoveListener(listener);
    watchedMember = member;
    watchedIcon = member ? dynamic_cast<Framework::IDataBind<Str>*>(member->GetBind(L"icon")) : nullptr;
    watchedBinds = watchedIcon ? member->_Binds().weak_from_this().lock() : nullptr;
    iconChanged = watchedIcon && watchedIcon->GetBindType() != Framework::OneTime;
    if (iconChanged) watchedIcon->AddListener(listener);
}

// Reads the bound icon of the chosen radio button, which does not read it itself while the bar is closed.
void WCmnUI_FlyoutButton::CopyIcon() {
    if (watchedMember && watchedMember->GetBind(L"icon") != watchedIcon) WatchIcon(watchedMember);
    if (!std::exchange(iconChanged, false)) return;
    Str icon;
    watchedIcon->Read(icon);
    if (icon == watchedMember->GetIcon()) return;
    watchedMember->SetCurrentIcon(icon);
    InvalidateItem(false);
}

int WCmnUI_FlyoutButton::GetIcon(Str& icon) const {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    if (shownItem != GetGUID() &&
        GetDataContext()->GetGIPMgr()->FindItemProperties(shownItem, properties, true)) {
        icon = properties->GetIcon();
        return 1;
    }
    icon = GlobalItemProps().GetIcon();
    return 1;
}

int WCmnUI_FlyoutButton::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WItemControl::GetItemAppearance(appearance);
    for (const ArrowStyle& style : kArrowStyles) {
        if (arrowStyle.GetValue() != style.name) continue;
        appearance.kind = style.kind;
        return result;
    }
    if (appearance.kind == kUnsetKind) appearance.kind = Arrow_Corner;
    return result;
}

Framework::LayoutProperties WCmnUI_FlyoutButton::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_Button::CalculateLayoutProperties(dock);
    if (!HasNoSize(properties)) ApplySizeType(properties, GetLayoutMetrics(), sizeType);
    return properties;
}
