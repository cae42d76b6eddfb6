#include "xplatform/grids/CustomControlHost.h"

#include <algorithm>

#include "core/AppEventBroadcaster.h"
#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/ElementFactory.h"
#include "items/OwnActions.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/utils/keyboard.h"

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WCustomControlHost>> customControlHost_factoryfactory(
    L"customControlHost");

}  // namespace

static const OwnActions customControlHost_ownActions{L"@createDelegate", L"@height", L"@width"};

BindingMap WCustomControlHost::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"createDelegate", &WCustomControlHost::createDelegate),
        Prop(L"destroyDelegate", &WCustomControlHost::destroyDelegate),
        Prop(L"minHeight", &WCustomControlHost::minHeight, 100),
        Prop(L"minWidth", &WCustomControlHost::minWidth, 100),
        Prop(L"height", &WCustomControlHost::height),
        Prop(L"width", &WCustomControlHost::width),
        Prop(L"preventKeys", &WCustomControlHost::preventKeys),
    };
    return map;
}

int WCustomControlHost::CreateItem(_ICmnUI_UIItemContainer& container) {
    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().customControlHost;
    element = create ? create(window) : nullptr;
    if (!element) return 0;
    OnItemCreated();
    destroyDelegate.Update(true);
    minHeight.Update(false);
    minWidth.Update(false);
    if (!WItemBase::CreateItem(container)) return 0;
    createDelegate.Update(true);
    return 1;
}

// Creates the control as soon as "createDelegate" has a value.
void WCustomControlHost::MakeControl() {
    const auto make = ValueOf<CreateDelegate>(createDelegate, L"createDelegate");
    if (!make || !element || child.GetWindow()) return;
    const bool hasReturned = TmsPlatform::CallProgram(L"\"createDelegate\"", [&] {
        PEHandle parent = element->GetElement()->GetHandle();
        child = make(parent);
    });
    if (child.GetWindow())
        InvalidateLayout();
    else if (hasReturned)
        LogFault(L"\"createDelegate\" returned no window; for a view, call CreatePlatformElement first");
}

void WCustomControlHost::DestroyItem() {
    // Calls "destroyDelegate" only while the native control exists. Otherwise the delegate's target may have
    // been destroyed, too.
    const auto destroy = ValueOf<DestroyDelegate>(destroyDelegate, L"destroyDelegate");
    if (destroy && element && ::IsWindow(child.GetWindow()))
        TmsPlatform::CallProgram(L"\"destroyDelegate\"", [&] { destroy(child); });
    child = PEHandle();
    element.reset();
    WItemBase::DestroyItem();
}

LayoutProperties WCustomControlHost::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const CSize least(std::max(DpiScale::ScaleHorizontal(metrics, minWidth), 0),
                      std::max(DpiScale::ScaleVertical(metrics, minHeight), 0));
    LayoutProperties properties;
    properties.preferred = properties.minimum = least;
    properties.maximum = least;
    properties.MaximumWidthAtLeast(LayoutProperties::endless);
    properties.MaximumHeightAtLeast(LayoutProperties::endless);
    properties.StretchHorizontally();
    properties.StretchVertically();
    return properties;
}

void WCustomControlHost::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    if (width.IsEstablished()) width.WriteState(rect.Width());
    if (height.IsEstablished()) height.WriteState(rect.Height());
    WItemBase::PerformLayoutInRect(rect, mover);
}

// The control fills the element.
void WCustomControlHost::UpdateWindowSize(CRect rect, IWindowMover& mover) {
    WItemBase::UpdateWindowSize(rect, mover);
    if (const HWND window = child.GetWindow()) mover.SetWindowPos(window, CRect(CPoint(), rect.Size()));
}

int WCustomControlHost::OnItemKeyDown(unsigned key, unsigned repeatCount, unsigned flags) {
    if (!preventKeys) {
        IAppEventBroadcaster::Announce(
            L"WCustomControlHost_ForwardKeyDown", static_cast<unsigned long long>(key),
            static_cast<long long>((flags & 0xFFFF) << 16 | (repeatCount & 0xFFFF)));
        return 0;
    }
    ICmnUI_FrameWrkMgr* manager = GetItemContainer() ? GetItemContainer()->GetFrameWrkMgr() : nullptr;
    auto* uiManager = InterfaceOf<IUserInterfaceMgr>(manager);
    const HWND frame = uiManager ? uiManager->GetMainFrameHandle().GetWindow() : nullptr;
    return frame && PostMessageW(frame, WM_KEYDOWN, key, 0);
}

}  // namespace Framework::UI::Experimental
