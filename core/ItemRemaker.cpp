/*
 * Runs on idle events and works in two phases: first it collects steps for the affected items on
 * bars and in the layouts of frames, then it carries them out, unless the user is typing in one of
 * the places concerned. The GUIDs come from ItemsWithoutSource::Retry, which is asked again only
 * after the active view has changed or the number of source registrations differs. They stay in
 * the set until a pass can run its steps, so a postponed pass loses none.
 */
#include "core/ItemRemaker.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "binding/ActiveViewDataContextDS.h"
#include "binding/DestructionGuard.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "commandbars/ToolBarData.h"
#include "containers/ICompositeItem.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/FrameWrkMgr.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/Item.h"
#include "frames/UserInterfaceMgr.h"
#include "items/Control.h"
#include "items/UIItemContainer.h"
#include "platform/bindery/source-registrations.h"
#include "platform/utils/typing.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/ItemsWithoutSource.h"

using TmsUtils::MakeDelegate;

WItemRemaker::WItemRemaker(WCmnUI_FrameWrkMgr& manager)
    : manager(manager), activeView(Framework::MakeActiveViewDataContextBind(manager.GetDataContext())) {
    // Without this bind, only a changed number of source registrations causes a retry, and Retry
    // gets a null view.
    if (activeView) activeView->AddListener(MakeDelegate<&WItemRemaker::OnActiveViewChanged>(this));
    IAppEventBroadcaster::GetInstance().AddListener(L"AppIdle", MakeDelegate<&WItemRemaker::OnIdle>(this));
}

WItemRemaker::~WItemRemaker() {
    // Both senders hold a delegate to this object and would otherwise call it after its end.
    IAppEventBroadcaster::GetInstance().RemoveListener(L"AppIdle", MakeDelegate<&WItemRemaker::OnIdle>(this));
    if (activeView) activeView->RemoveListener(MakeDelegate<&WItemRemaker::OnActiveViewChanged>(this));
}

// Collects the steps that recreate items, and records whether the user is typing in one of the containers:
// recreating items meanwhile could commit the unfinished text and lose the focus.
struct WItemRemaker::Work {
    void Add(_ICmnUI_UIItemContainer* place, std::function<void()> step) {
        Framework::PEHandle window;
        if (place) place->GetPlatformWindow(window);
        isUserTyping |= field && IsChild(window.GetWindow(), field);
        if (step) steps.push_back(std::move(step));
    }

    const HWND field = GetTypedField();
    bool isUserTyping = false;
    std::vector<std::function<void()>> steps;
};

void WItemRemaker::OnIdle() {
    const unsigned registrationCount = TmsBindery::CountSourceRegistrations();
    // Evaluated on its own so that the count is stored even if the view has changed too. Inside
    // the condition below, the short circuit would skip it and cause a second retry at the next
    // idle event.
    const bool hasNewSource = std::exchange(lastRegistrationCount, registrationCount) != registrationCount;
    if (std::exchange(hasViewChanged, false) || hasNewSource) {
        IDataContext* view = nullptr;
        if (activeView) activeView->Read(view);
        items.merge(ItemsWithoutSource::Retry(view));
        // The added items may lie in other containers, so the field has to be checked again.
        fieldInUse = nullptr;
    }
    if (items.empty() || (fieldInUse && fieldInUse == GetFocus())) return;
    Work work;
    FindBars(work);
    FindInLayouts(work);
    // Remembers the field so that later idle events return early, without searching all bars and
    // frames, until the focus moves.
    fieldInUse = work.isUserTyping ? work.field : nullptr;
    if (fieldInUse) return;
    // No step reads the set, and an idle event that arrives during a step finds it empty instead
    // of repeating the work. GUIDs found in no open place are dropped as well.
    items.clear();
    for (const auto& step : work.steps) step();
}

void WItemRemaker::FindBars(Work& work) {
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    const auto containsItem = [this](WCmnUI_ToolBarData& bar) {
        const WXmlNodeList placed = bar.GetContainerNode().GetNodes(L".//item");
        return std::any_of(placed.begin(), placed.end(), [this](const WXmlNode& item) {
            return items.contains(item.Attribute(L"@guidRef").GetString());
        });
    };
    bars.DeleteDataOfClosedBars(containsItem);
    for (const TmsStringT<wchar_t>& guid : bars.GetAllBarGuids()) {
        const auto instances = bars.GetBarInstances(guid);
        WCmnUI_ToolBarData* const data = instances.empty() ? nullptr : bars.FindAppBarData(guid);
        if (!data || !containsItem(*data)) continue;
        // Only checks for typing; the empty function adds no step.
        for (auto* const instance : instances) work.Add(instance->AsItemContainer(), {});
        // One step per bar, however many instances it has. The data is looked up again because an
        // earlier step may have removed it. The state must be taken before RemoveBarData, since
        // ReloadBar needs it afterwards.
        work.steps.push_back([&bars, guid] {
            WCmnUI_ToolBarData* const shown = bars.FindAppBarData(guid);
            if (!shown) return;
            const BarReloadState state = bars.RefreshBarInstances(*shown);
            bars.RemoveBarData(shown, false);
            bars.ReloadBar(state);
        });
    }
}

// Binds a container again. It is not recreated, because this would also recreate all that it contains.
static void RenewBinds(ICompositeItem& container) {
    auto* const control = dynamic_cast<WCmnUI_Control*>(&container);
    if (!control) return;
    // Changing the binds can destroy the control, and with it the two references below, so the
    // guard is tested before each later use.
    const Framework::DestructionGuard alive(control);
    ITamsoBinding<int>&visible = control->VisibleBinding(), &enable = control->EnableBinding();
    const int wasVisible = visible, wasEnabled = enable;
    control->SetBinds(control->GlobalItemProps()._Binds());
    // Applies only changed values. Otherwise a panel behind another one would be shown for a moment, and fire
    // "onShow".
    if (alive && visible != wasVisible) visible.Update(true);
    if (alive && enable != wasEnabled) enable.Update(true);
    if (alive) Framework::RequestControlUpdate(*control);  // reads the other properties
}

void WItemRemaker::FindInLayouts(Work& work) {
    WUserInterfaceMgr& uiManager = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    uiManager.ForEachOpenFrame([&](WFrameWindow* frame) {
        frame->Walk([&](IElement* element) {
            auto* const container = dynamic_cast<WContainer*>(element);
            ICompositeItem* const window = container ? container->GetCompositeItem() : nullptr;
            // Goes into the list directly and not through Add, because binding a container again
            // is no reason to wait for the user.
            if (window && items.contains(container->GetId()))
                work.steps.push_back([weak = TmsUtils::GetWeak(element)] {
                    auto* const found = dynamic_cast<WContainer*>(weak.Lock());
                    if (found && found->GetCompositeItem()) RenewBinds(*found->GetCompositeItem());
                });
            if (!window || container->IsCollapsed() || window->AsBarInstance()) return true;
            for (IElement* const child : container->GetChildren())
                if (dynamic_cast<WItem*>(child) && items.contains(child->GetId()))
                    work.Add(window->AsItemContainer(), [item = TmsUtils::GetWeak(child)] {
                        // Hide may destroy the item, so the weak reference is tested again before
                        // Show.
                        if (item) item.Lock()->Hide();
                        if (item) item.Lock()->Show();
                    });
            return true;
        });
    });
}
