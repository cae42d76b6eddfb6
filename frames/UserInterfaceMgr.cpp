#include "frames/UserInterfaceMgr.h"

#include <algorithm>

#include "binding/BindingEngine.h"
#include "binding/IDataContext.h"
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
#include "platform/kernel/process.h"
#include "platform/windows.h"

namespace {

using Str = TmsStringT<wchar_t>;


bool IsPanel(IElement* element) {
    auto* const view = dynamic_cast<WView*>(element);
    return view && view->GetCategory() == L"view+docker";
}

}  // namespace

WUserInterfaceMgr::WUserInterfaceMgr(ICmnUI_FrameWrkMgr* frameworkManager)
    : frameworkManager(frameworkManager), uiThreadId(GetCurrentThreadId()) {
    flyoutConductor = std::make_unique<WFlyoutConductor>(*this);
    // What a layout takes when it asks for the panel of the application frame.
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

WUserInterfaceMgr::~WUserInterfaceMgr() { WBindingEngine::OnObjectDestroyed(this); }

IDataContext* WUserInterfaceMgr::GetDataContext() { return frameworkManager->GetDataContext(); }
bool WUserInterfaceMgr::IsSDIMode() const { return WCmnUI_AppFramework::IsSingleDocumentMode(); }

WUserInterfaceMgr::SystemDialogCreator WUserInterfaceMgr::GetPlatformCreator() {
    return Framework::UI::Experimental::GetPlatformElementCreators().systemDialogQuery;
}

// The register of elements. In single-document mode each document's frame may hold its own element of one id;
// the data context tells them apart.

IElement* WUserInterfaceMgr::LookupFrame(const Elements& elements, const Str& id,
                                         IDataContext* context) const {
    const auto [first, last] = elements.equal_range(id);
    if (first == last) return nullptr;
    if (!IsSDIMode()) return first->second;
    if (!context) return std::next(first) == last ? first->second : nullptr;
    const SDIFrameDS* source = FindSDIFrameDS(context);
    const Str owner = EqualsNoCase(id, MainFrameId) ? id : source ? source->GetFrameId() : Str();
    const auto found = std::find_if(
        first, last, [&](const auto& entry) { return EqualsNoCase(entry.second->GetFrameSourceText(), owner); });
    return found == last ? nullptr : found->second;
}

void WUserInterfaceMgr::UnregisterFrameById(Elements& elements, const Str& id, IDataContext* context) {
    if (!IsSDIMode()) {
        elements.erase(id);
    } else if (IElement* element = LookupFrame(elements, id, context)) {
        std::erase_if(elements, [&](const auto& entry) { return entry.second == element; });
    }
}

void WUserInterfaceMgr::RegisterFrame(Elements& elements, IElement* element) {
    const auto [first, last] = elements.equal_range(element->GetId());
    const bool known =
        IsSDIMode() ? std::any_of(first, last, [&](const auto& entry) { return entry.second == element; })
                    : first != last;
    if (!known) elements.emplace(element->GetId(), element);
}

void WUserInterfaceMgr::UnregisterFrame(IElement* element) {
    const auto isElement = [&](const auto& entry) { return entry.second == element; };
    std::erase_if(frames, isElement);
    // Nothing that goes stays in a queue.
    std::erase_if(pendingHide, isElement);
    std::erase_if(pendingDestroy, isElement);
    if (flushing) std::erase_if(*flushing, isElement);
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

bool WUserInterfaceMgr::IsFrameOpen(const Str& id, IDataContext* context) {
    IElement* element = FindFrame(id, context);
    return element && element->IsShown() && !LookupFrame(pendingHide, id, context) &&
           !LookupFrame(pendingDestroy, id, context);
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

void WUserInterfaceMgr::DestroyElement(IElement* element) {
    try {
        const auto alive = TmsUtils::GetWeak(element);
        element->Hide();
        if (!alive) return;
        if (auto* above = dynamic_cast<WContainer*>(element->GetParent())) above->RemoveChild(element);
        delete element;
    } catch (...) {  // one that fails does not keep the others
    }
}

// One that is at work goes with the next idle pass, and so does what lies in it while that is updated.
bool WUserInterfaceMgr::ClosesLater(IElement* element) {
    auto* const frame = dynamic_cast<WFrameWindow*>(element);
    if (frame && frame->EndModalLoop()) return true;
    auto* const around = frame ? frame : dynamic_cast<WFrameWindow*>(element->GetFrame());
    if (!around || !(frame ? around->IsBusy() : around->IsUpdating())) return false;
    RegisterFrame(pendingDestroy, element);
    around->CloseWhenDone();
    return true;
}

void WUserInterfaceMgr::DestroyFrame(const Str& id, IDataContext* context) {
    UnregisterFrameById(pendingHide, id, context);
    UnregisterFrameById(pendingDestroy, id, context);
    IElement* element = FindFrame(id, context);
    // What is not a frame would only be hidden later.
    if (element && !(dynamic_cast<WFrameWindow*>(element) && ClosesLater(element))) DestroyElement(element);
}

void WUserInterfaceMgr::HideOrDestroyFrame(const Str& id, IDataContext* context) {
    UnregisterFrameById(pendingHide, id, context);
    UnregisterFrameById(pendingDestroy, id, context);
    if (IElement* element = FindFrame(id, context)) HideOrDestroy(element);
}

void WUserInterfaceMgr::HideOrDestroy(IElement* element) {
    if (ClosesLater(element)) return;
    try {
        if (element->IsDestroyedOnClose())
            DestroyElement(element);
        else
            element->Hide();
    } catch (...) {  // an element that fails stays as it is
    }
}

void WUserInterfaceMgr::FlushClosedFrames() {
    if (!pendingDestroy.empty() && !flushing) {
        Elements elements;
        elements.swap(pendingDestroy);
        flushing = &elements;  // one that goes with another leaves it
        while (!elements.empty()) {
            IElement* element = elements.begin()->second;
            elements.erase(elements.begin());
            HideOrDestroy(element);
        }
        flushing = nullptr;
    }
    while (!pendingHide.empty()) {
        IElement* element = pendingHide.begin()->second;
        pendingHide.erase(pendingHide.begin());
        try {
            element->Hide();
        } catch (...) {  // the others go on
        }
    }
}

// Its frames, dialogs and menus go first. Those that close later still show items of it.
void WUserInterfaceMgr::OnDataContextGone(IDataContext* context, const std::shared_ptr<IDataContext>& owner) {
    std::vector<TmsUtils::Weak<IElement>> users;
    for (const auto& [id, element] : frames)
        if (dynamic_cast<WFrameWindow*>(element) && element->UsesDataContext(context))
            users.push_back(TmsUtils::GetWeak(element));
    for (const auto& user : users) {
        IElement* element = user.Lock();
        if (!element) continue;
        if (!ClosesLater(element)) {
            DestroyElement(element);
            continue;
        }
        static_cast<WFrameWindow*>(element)->KeepDataContext(owner);
        element->Walk([&](IElement* below) {
            below->LeaveDataContext(context);
            return true;
        });
    }
}

void WUserInterfaceMgr::AddOpenFrame(WFrameWindow* frame) {
    if (std::find(openFrames.begin(), openFrames.end(), frame) == openFrames.end())
        openFrames.push_back(frame);
    UpdateListeners(L"EnableDockWindow");
}

void WUserInterfaceMgr::RemoveOpenFrame(WFrameWindow* frame) {
    std::erase(openFrames, frame);
    UpdateListeners(L"EnableDockWindow");
}

void WUserInterfaceMgr::OnElementShown(IElement* element, const Str& key) {
    if (!FindFrame(element->GetId(), element->ResolveDataContext())) RegisterFrame(frames, element);
    const bool isPanel = IsPanel(element);
    if (SDIFrameDS* source = FindSDIFrameDS(element->ResolveDataContext())) source->UpdateListeners(key);
    if (isPanel) UpdateListeners(L"NumDockers");
}

int WUserInterfaceMgr::GetNumDockers() {
    return static_cast<int>(std::ranges::count_if(
        frames, [](const auto& entry) { return IsPanel(entry.second) && entry.second->IsShown(); }));
}

void WUserInterfaceMgr::OnElementHidden(IElement* element, const Str& key) {
    if (!FindFrame(element->GetId(), element->ResolveDataContext())) return;
    const bool isPanel = IsPanel(element);
    SDIFrameDS* source = FindSDIFrameDS(element->ResolveDataContext());
    if (source && !key.IsEmpty()) source->UpdateListeners(key);
    if (isPanel) UpdateListeners(L"NumDockers");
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
    const auto close = [this](WFrameWindow* frame) {
        HideOrDestroyFrame(frame->IElement::GetId(), frame->GetDataContext());
    };
    WFrameWindow* main = GetMainFrame();
    for (WFrameWindow* frame : std::vector(openFrames))
        if (frame != main && std::find(openFrames.begin(), openFrames.end(), frame) != openFrames.end())
            close(frame);
    if (main) close(main);
}

// Automation

std::vector<Framework::Internal::IFrameWindow*> WUserInterfaceMgr::GetAllFrameWindows() {
    return {openFrames.begin(), openFrames.end()};
}

void WUserInterfaceMgr::OnWorkspaceChanged(bool, bool second) {
    if (second) UpdateListeners(L"*");
}

void WUserInterfaceMgr::InitEventMap() {
    if (BeginEventMap()) Listen<&WUserInterfaceMgr::OnWorkspaceChanged>(L"WorkspaceChanged", this);
}

WUserInterfaceMgr* UIMgrOf(ICmnUI_FrameWrkMgr* manager) { return InterfaceOf<WUserInterfaceMgr>(manager); }
WUserInterfaceMgr* UIMgrOf(IDataContext* context) {
    return context ? dynamic_cast<WUserInterfaceMgr*>(context->GetUIMgr()) : nullptr;
}
