#include "frames/UserInterfaceMgr.h"

#include <algorithm>

#include "binding/DataContext.h"
#include "buttons/FlyoutConductor.h"
#include "containers/ICompositeItem.h"
#include "core/AppFramework.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/Dialog.h"
#include "frames/InPlaceFrame.h"
#include "frames/SDIFrameDS.h"
#include "frames/View.h"
#include "frames/Visual.h"
#include "items/Exception.h"

namespace {

using Str = TmsStringT<wchar_t>;

bool IsPanel(IElement* element) {
    auto* const view = dynamic_cast<WView*>(element);
    return view && view->GetCategory() == L"view+docker";
}

// Returns the names of the "UIMgr" properties that may change when this element is shown or hidden.
Str GetCountsOf(IElement* element) {
    if (IsPanel(element)) return L"NumDockers";
    auto* const view = dynamic_cast<WView*>(element);
    const bool isDocument = view && view->GetCategory().Contains(L"document");
    return isDocument ? L"NumDocViews,EnableTileWindows,CanCloseAllWindows" : L"";
}

}  // namespace

WUserInterfaceMgr::WUserInterfaceMgr(ICmnUI_FrameWrkMgr* frameworkManager)
    : frameworkManager(frameworkManager) {
    flyoutConductor = std::make_unique<WFlyoutConductor>(*this);
    // Creates the node that the property "MainFramePanel" returns.
    privateDoc.LoadFromString(L"<UIMgr/>");
    mainFramePanel = privateDoc.CreateNode(L"uiConfigData");
    const WXmlNode outer = mainFramePanel.CreateChild(L"container");
    outer.Attribute(L"@guid").SetString(L"eb58d01a-c1d1-4fa6-4a9f-e44b422b7331");
    outer.Attribute(L"@dock").SetString(L"fill");
    outer.CreateChild(L"container")
        .Attribute(L"@guid")
        .SetString(IsSDIMode() ? L"3b1ca2d6-40a3-d2a5-4f75-7a1c3109c6cb"
                               : L"5dacb430-82a0-728a-4647-4d0bb9771a28");
}

WUserInterfaceMgr::~WUserInterfaceMgr() = default;

void WUserInterfaceMgr::UpdateListeners(const Str& names) {
    Guarded([&] { DataSourceListener::UpdateListeners(names); });
}

IDataContext* WUserInterfaceMgr::GetDataContext() { return frameworkManager->GetDataContext(); }
bool WUserInterfaceMgr::IsSDIMode() const { return WCmnUI_AppFramework::IsSingleDocumentMode(); }

WUserInterfaceMgr::SystemDialogCreator WUserInterfaceMgr::GetPlatformCreator() {
    return Framework::UI::Experimental::GetPlatformElementCreators().systemDialogQuery;
}

WFrameWindow* WUserInterfaceMgr::GetMainFrame() const {
    return dynamic_cast<WFrameWindow*>(FindFrame(MainFrameId, nullptr));
}
WInPlaceFrame* WUserInterfaceMgr::GetInPlaceFrame() const {
    return dynamic_cast<WInPlaceFrame*>(GetMainFrame());
}

WDialog* WUserInterfaceMgr::GetDialog(const WCmnUI_Guid& guid, IDataContext* context) const {
    return dynamic_cast<WDialog*>(FindFrame(guid.GetString(), context));
}

Framework::PEHandle WUserInterfaceMgr::GetFrameHandle(const Str& id, IDataContext* context) {
    IElement* element = FindFrame(id, context);
    return element && element->GetVisual() ? element->GetVisual()->GetNativeHandle() : Framework::PEHandle();
}
Framework::PEHandle WUserInterfaceMgr::GetMainFrameHandle() { return GetFrameHandle(MainFrameId, nullptr); }

CWnd* WUserInterfaceMgr::GetMainFrameWnd() {
    WFrameWindow* frame = GetMainFrame();
    CWnd* window = nullptr;
    if (frame)
        frame->Walk([&](IElement* element) {
            auto* container = dynamic_cast<WContainer*>(element);
            ICompositeItem* item = container ? container->GetCompositeItem() : nullptr;
            if (!window && item && item->AsDockHost()) window = dynamic_cast<CWnd*>(item);
            return !window;
        });
    return window;
}

void WUserInterfaceMgr::AddOpenFrame(WFrameWindow* frame) {
    elements.AddOpenFrame(frame);
    UpdateListeners(L"EnableDockWindow");
}

void WUserInterfaceMgr::RemoveOpenFrame(WFrameWindow* frame) {
    elements.RemoveOpenFrame(frame);
    UpdateListeners(L"EnableDockWindow");
}

// The data sources of all frames and documents report the same windows as open, so all have to notify their
// listeners.
static void NotifyWindowListeners(IDataContext* context, const Str& key) {
    const auto alive = TmsUtils::GetWeak(context);  // a listener may close the document
    SDIFrameDS* const source = FindSDIFrameDS(context);
    if (source && source->DataSourceImpl::GetDataContext() == context) source->UpdateListeners(key);
    if (alive)
        DataContext::ForEachChild(context, [&](IDataContext* child) { NotifyWindowListeners(child, key); });
}
void WUserInterfaceMgr::NotifyWindowListeners(const Str& key) {
    ::NotifyWindowListeners(GetDataContext(), key);
}

void WUserInterfaceMgr::OnElementShown(IElement* element, const Str& key) {
    if (!FindFrame(element->GetId(), element->ResolveDataContext())) RegisterFrame(element);
    const Str counts = GetCountsOf(element);
    NotifyWindowListeners(key);
    if (!counts.IsEmpty()) UpdateListeners(counts);
}

int WUserInterfaceMgr::GetNumDockers() {
    return static_cast<int>(std::ranges::count_if(elements.GetAll(), [](const auto& entry) {
        return IsPanel(entry.second) && entry.second->IsShown();
    }));
}

void WUserInterfaceMgr::OnElementHidden(IElement* element, const Str& key) {
    if (!FindFrame(element->GetId(), element->ResolveDataContext())) return;
    const Str counts = GetCountsOf(element);
    if (!key.IsEmpty()) NotifyWindowListeners(key);
    if (!counts.IsEmpty()) UpdateListeners(counts);
}

// Start and end

WMainFrame* WUserInterfaceMgr::CreateMainFrame(const WXmlNode& node, IDataContext*, WApplication* application,
                                               bool embedded) {
    std::unique_ptr<WMainFrame> frame(embedded ? new WInPlaceFrame(application, this, node)
                                               : new WMainFrame(application, this, node));
    return frame->Initialize() ? frame.release() : nullptr;
}

void WUserInterfaceMgr::CloseAllFrames() {
    FlushClosedFrames();
    WFrameWindow* main = GetMainFrame();
    elements.ForEachOpenFrame([&](WFrameWindow* frame) {
        if (frame != main) CloseElement(frame);
    });
    if (main) CloseElement(main);
}

// Automation

std::vector<Framework::Internal::IFrameWindow*> WUserInterfaceMgr::GetAllFrameWindows() {
    return {GetOpenFrames().begin(), GetOpenFrames().end()};
}

void WUserInterfaceMgr::OnWorkspaceChanged(bool, bool second) {
    if (!second) return;
    ReadCollapseDockers();
    UpdateListeners(L"*");
}

void WUserInterfaceMgr::InitEventMap() {
    if (BeginEventMap()) Listen<&WUserInterfaceMgr::OnWorkspaceChanged>(L"WorkspaceChanged", this);
}

WUserInterfaceMgr* UIMgrOf(ICmnUI_FrameWrkMgr* manager) { return InterfaceOf<WUserInterfaceMgr>(manager); }
WUserInterfaceMgr* UIMgrOf(IDataContext* context) {
    return context ? dynamic_cast<WUserInterfaceMgr*>(context->GetUIMgr()) : nullptr;
}
