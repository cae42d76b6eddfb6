#include "xplatform/PlatformTooltipHelper.h"

#include "binding/IDataContext.h"
#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/CustomTooltipElement.h"
#include "frames/UserInterfaceMgr.h"
#include "platform/tmsctl/tooltips.h"

namespace {

std::unique_ptr<Framework::UI::IPlatformTooltip> MakeTooltip(Framework::PEHandle owner) {
    const auto& create = Framework::UI::Experimental::GetPlatformElementCreators().tooltip;
    return create ? create(owner) : nullptr;
}

}  // namespace

PlatformTooltipHelper::PlatformTooltipHelper(Framework::UI::IPlatformElement* owner)
    : tooltip(MakeTooltip(owner ? owner->GetHandle() : Framework::PEHandle())), owner(owner) {
    WToolTipController& classic = WToolTipController::Instance();
    classic.SetAllowShowingFunc([] {
        const auto shown = MakeTooltip({});
        return !shown || !shown->IsShowing();
    });
    classic.CancelToolTips();
}

void PlatformTooltipHelper::Show(const Str& header, const Str& body, CPoint point, CRect rect) {
    if (!tooltip || !owner) return;
    if (rect.IsRectEmpty()) rect = owner->GetRect();
    tooltip->Show(header, body, point, rect);
}

void PlatformTooltipHelper::ShowRich(const WCmnUI_Guid& guid, IDataContext* context, CPoint point,
                                     CRect rect) {
    ICmnUI_FrameWrkMgr* manager = owner && context ? context->GetFrameworkManager() : nullptr;
    auto* uiManager = UIMgrOf(manager);
    if (!uiManager) return;
    if (rect.IsRectEmpty()) rect = owner->GetRect();
    if (!owner->ClientToScreen(rect).PtInRect(point) || uiManager->FindFrame(guid.GetString(), context))
        return;
    WCustomTooltip* shown = uiManager->CreateCustomTooltipElement(uiManager, guid, context);
    if (!shown) return;
    const Glazier::IMetrics& metrics = Glazier::MetricsPrimaryDisplay();
    shown->scale = metrics.Scale();
    shown->anchor = point + DpiScale::ScaleSize(metrics, offsetX, offsetY);
    shown->ownerRect = rect;
    shown->ShowAsTooltip();
}

void PlatformTooltipHelper::Hide() {
    if (tooltip) tooltip->Hide();
}
