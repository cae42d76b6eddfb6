#include "core/ItemRemaker.h"

#include <algorithm>

#include "binding/ActiveViewDataContextDS.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "containers/ICompositeItem.h"
#include "core/AppEventBroadcaster.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/FrameWrkMgr.h"
#include "frames/Container.h"
#include "frames/FrameWindow.h"
#include "frames/Item.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/bindery/arrivals.h"
#include "uiconfig/ItemsWithoutSource.h"

using TmsUtils::MakeDelegate;

WItemRemaker::WItemRemaker(WCmnUI_FrameWrkMgr& manager)
    : manager(manager), activeView(Framework::MakeActiveViewDataContextBind(manager.GetDataContext())) {
    if (activeView) activeView->AddListener(MakeDelegate<&WItemRemaker::OnActiveViewChanged>(this));
    IAppEventBroadcaster::GetInstance().AddListener(L"AppIdle", MakeDelegate<&WItemRemaker::OnIdle>(this));
}

WItemRemaker::~WItemRemaker() {
    IAppEventBroadcaster::GetInstance().RemoveListener(L"AppIdle", MakeDelegate<&WItemRemaker::OnIdle>(this));
    if (activeView) activeView->RemoveListener(MakeDelegate<&WItemRemaker::OnActiveViewChanged>(this));
}

void WItemRemaker::OnIdle() {
    const unsigned arrivals = TmsBindery::CountArrivals();
    const bool hasSourceCome = std::exchange(knownArrivals, arrivals) != arrivals;
    if (!std::exchange(hasViewChanged, false) && !hasSourceCome) return;
    IDataContext* view = nullptr;
    if (activeView) activeView->Read(view);
    const Guids found = ItemsWithoutSource::Retry(view);
    if (found.empty()) return;
    RemakeOnBars(found);
    RemakeInLayouts(found);
}

void WItemRemaker::RemakeOnBars(const Guids& items) {
    WCmnUI_BarDataMgr& bars = *manager.GetBarDataMgr();
    const auto holdsOne = [&](WCmnUI_ToolBarData& bar) {
        const WXmlNodeList placed = bar.GetContainerNode().GetNodes(L".//item");
        return std::any_of(placed.begin(), placed.end(), [&](const WXmlNode& item) {
            return items.contains(item.Attribute(L"@guidRef").GetString());
        });
    };
    bars.ForgetClosedBars(holdsOne);
    for (const TmsStringT<wchar_t>& guid : bars.GetAllBarGuids()) {
        WCmnUI_ToolBarData* const data =
            bars.GetBarInstances(guid).empty() ? nullptr : bars.FindAppBarData(guid);
        if (!data || !holdsOne(*data)) continue;
        const BarReloadState state = bars.RefreshBarInstances(*data);
        bars.RemoveBarData(data, false);
        bars.ReloadBar(state);
    }
}

void WItemRemaker::RemakeInLayouts(const Guids& items) {
    WUserInterfaceMgr& uiManager = *manager.GetFrameWorkMgrPriv()->GetUIMgr();
    uiManager.ForEachOpenFrame([&](WFrameWindow* frame) {
        frame->Walk([&](IElement* element) {
            auto* const container = dynamic_cast<WContainer*>(element);
            ICompositeItem* const window = container ? container->GetCompositeItem() : nullptr;
            if (!window || container->IsCollapsed() || window->AsBarInstance()) return true;
            TmsUtils::ForEachLiving(container->GetChildren(), [&](IElement* child) {
                if (!dynamic_cast<WItem*>(child) || !items.contains(child->GetId())) return;
                const auto alive = TmsUtils::GetWeak(child);
                child->Hide();
                if (alive) child->Show();
            });
            return true;
        });
    });
}
