/*
 * Inserts the tools of the active group into the bar, right behind the tray item. A change of the
 * bound value leads to OnActiveChanged, which looks for the flyout group whose bar contains the
 * tool with that identity and rebuilds the generated items if needed. `activeGroup` remembers what
 * is shown, so a change of tool within one group leaves the items in place. When items cannot be
 * replaced at the moment, the work is left to a forced refresh.
 */
#include "buttons/ToolTray.h"

#include "binding/ControlProp.h"
#include "binding/IDataContext.h"
#include "buttons/BarItems.h"
#include "buttons/RadioButton.h"
#include "core/Customize.h"
#include "core/FrameWorkMgrPriv.h"
#include "items/ElementFactory.h"
#include "items/UIItemContainer.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"

using Str = TmsStringT<wchar_t>;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_ToolTray>> toolTray_factoryfactory(L"toolTray");

constexpr const wchar_t* kFillerItem = L"e5292643-dad7-43f7-b711-4640547a1957";
constexpr unsigned kLeastCount = 9;  // if there are fewer items, empty ones are added

}  // namespace

WCmnUI_ToolTray::WCmnUI_ToolTray(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      currentActiveOfGroup(TmsUtils::MakeDelegate<&WCmnUI_ToolTray::OnActiveChanged>(this)),
      collapse(TmsUtils::MakeDelegate<&WCmnUI_ToolTray::OnCollapseChanged>(this)) {}

BindingMap WCmnUI_ToolTray::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"collapse", &WCmnUI_ToolTray::collapse),
        Prop(L"currentActiveOfGroup", &WCmnUI_ToolTray::currentActiveOfGroup),
    };
    return map;
}

int WCmnUI_ToolTray::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    return WCmnUI_UIItem_PlaceHolder::CreateItem(container);
}

void WCmnUI_ToolTray::UpdateItem() {
    UpdateOwnFace();
    // Replacing the items now would remove the one that is being pressed.
    if (IsGeneratedItemPressed()) return;
    if (!Framework::Internal::Customize().IsCustomizing()) return WItemControl::UpdateItem();
    // The generated items are not part of the bar's own content, so they are taken out while the
    // user customizes it.
    if (!generated.empty()) Collapse();
    SetForceRefresh(true);  // the first update after customizing shows the tools again
}

// `group` is the GUID of a bar, or of a button that opens the bar. Null: there is no such bar.
WCmnUI_ToolBarData* WCmnUI_ToolTray::FindBar(const Str& group) {
    ICmnUI_FrameWrkMgr* const manager = GetFrameWorkMgr();
    if (!manager) return nullptr;
    // The `::` is required, since the member of the same name hides the global function.
    if (WCmnUI_ToolBarData* const bar = ::FindBar(manager, group, manager->GetDataContext())) return bar;
    WCmnUI_GlobalItemProperties* button = nullptr;
    GetDataContext()->GetGIPMgr()->FindItemProperties(group, button, true);
    // `button` is still null if the GUID belongs to no known item.
    return button ? ::FindBar(manager, button->GetFlyoutBarRef(), manager->GetDataContext()) : nullptr;
}

// Appends the flyout buttons that are bound to the same property as the tray. The list is not
// cleared first, so it must be empty on entry, as FindActiveGroup ensures.
void WCmnUI_ToolTray::CollectGroups() {
    auto* const manager = GlobalItemProps().GetFrameworkManager();
    const WXmlNode root = manager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode();
    for (const WXmlNode& guid : root.GetNodes(L"/uiConfig/items/itemData[@type='toolFlyout']/@guid")) {
        WCmnUI_GlobalItemProperties* group = nullptr;
        if (GetDataContext()->GetGIPMgr()->FindItemProperties(guid.GetValue(), group, true) &&
            AreInSameGroup(*group, GlobalItemProps()))
            groups.push_back(guid.GetValue());
    }
}

// Returns whether the group differs from the one before. GUIDs that differ only in upper and lower
// case count as equal.
bool WCmnUI_ToolTray::SetActiveGroup(const Str& group) {
    if (EqualsNoCase(activeGroup, group)) return false;
    activeGroup = group;
    return true;
}

// The first group with a matching tool wins, so if a tool is in two bars, the order of `groups`
// decides. Without a match the active group becomes empty, which counts as a change only if there
// was one before.
bool WCmnUI_ToolTray::FindActiveGroup() {
    if (groups.empty()) CollectGroups();
    for (const Str& group : groups) {
        const bool isActive = FindInBar(FindBar(group), [this](_ICmnUI_ItemBundle& bundle) {
            WCmnUI_GlobalItemProperties& tool = bundle.GetPrimaryItemProperties();
            return tool.GetType() == L"groupedRadioButton" &&
                   WGroupedRadioButtonFactory::GetIdentity(tool) == currentActiveOfGroup.GetValue();
        });
        if (isActive) return SetActiveGroup(group);
    }
    return SetActiveGroup(Str());
}

int WCmnUI_ToolTray::GenerateItems() {
    try {
        // Items go directly behind the tray: with the tray at index 4, the separator is inserted
        // at 5 and the first tool at 6. A failed insertion does not advance the position, so it
        // leaves no gap.
        int position = static_cast<int>(GetItemIndex()) + 1;
        const auto add = [&](const WCmnUI_Guid& item) {
            const bool inserted = InsertGenerated(item, position);
            if (inserted) ++position;
            return inserted;
        };
        add(kSeparatorItem);
        if (!activeGroup.IsEmpty()) {
            const auto insert = [&](_ICmnUI_ItemBundle& bundle) {
                // The result of add() is ignored and false is returned, so one tool that cannot be
                // inserted does not end the walk through the bar.
                add(GetItemGuid(bundle));
                return false;
            };
            // `bar` contains the tools of the active group. The tray shows the tools for `mode`, the current
            // mode of the bar that contains the tray. If `bar` does not have this mode, the tray shows all
            // tools of `bar`.
            WCmnUI_ToolBarData* const bar = FindBar(activeGroup);
            const Str& mode = GetItemContainer()->GetCurrentModeGuid();
            FindInBar(bar, insert, bar && bar->GetModeData(mode) ? mode : Str());
        } else {
            // No flyout bar contains the active tool, so the configuration is searched for that
            // tool and it is shown alone.
            auto* const radios = dynamic_cast<WGroupedRadioButtonFactory*>(
                WControlTypeRegistrar::GetInstance().GetFactory(*GetFrameWorkMgr(), L"groupedRadioButton"));
            const Str tool = radios ? radios->FindGroupGuid(currentActiveOfGroup, GlobalItemProps()) : Str();
            if (!tool.IsEmpty()) add(tool);
        }
        // The separator counts too: with three tools there are 4 items, so 5 fillers follow. A
        // failed insertion ends the loop, which would otherwise never finish.
        while (generated.size() < kLeastCount && add(kFillerItem)) {
        }
        return 1;
    } catch (...) {
        TmsPlatform::LogCaught();
        return 0;
    }
}

void WCmnUI_ToolTray::OnActiveChanged() {
    if (!CanReplaceGeneratedItems()) return SetForceRefresh(true);
    if (collapse) return;
    TmsPlatform::Guarded([this] {
        // FindActiveGroup must be called first, as it updates activeGroup. Without an active group
        // the items are rebuilt each time, because the single tool shown depends on the value
        // itself.
        if (FindActiveGroup() || activeGroup.IsEmpty() || generated.empty())
            ReplaceGeneratedItems([this] { GenerateItems(); });
    });
}

void WCmnUI_ToolTray::OnCollapseChanged() {
    if (!CanReplaceGeneratedItems()) return SetForceRefresh(true);
    if (collapse)
        Collapse();
    else
        OnActiveChanged();
}

void WCmnUI_ToolTray::Collapse() {
    // Forgetting the group makes FindActiveGroup report a change when the tray expands again, so
    // the tools are rebuilt.
    activeGroup = Str();
    RemoveGeneratedItems();
    RelayoutRow();
}
