#include "binding/BindingEngine.h"

#include <map>

#include "binding/BindingEngineImpl.h"
#include "platform/clip-browser.h"
#include "platform/kernel.h"
#include "platform/windows.h"

using namespace Framework;

namespace {

// Posted calls by number. Objects may end after the engine.
struct Posted {
    std::map<WPARAM, std::unique_ptr<WBindingEngine::IEventData>> records;
    WPARAM lastNumber = 0;
};
Posted& PostedCalls() {
    static auto& posted = *new Posted;
    return posted;
}

bool IsTestHarness() {
    static const bool isLoaded = GetModuleHandleW(L"UnitTestMarker.dll") != nullptr;
    return isLoaded;
}

}  // namespace

WBindingEngineImpl::WBindingEngineImpl()
    : ShutdownHook(TmsUtils::MakeDelegate<&WBindingEngineImpl::OnShutdown>(this), 0) {
    HasWindow();
}
WBindingEngineImpl::~WBindingEngineImpl() {
    PostedCalls().records.clear();
    if (GetSafeHwnd()) DestroyWindow();
}

bool WBindingEngineImpl::HasWindow() {
    if (GetSafeHwnd()) return true;
    if (hasEnded || IsTestHarness()) return false;
    return CreateEx(0, AfxRegisterWndClass(0), L"WBindingEngineImpl", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
}

bool WBindingEngineImpl::OnShutdown() {
    hasEnded = true;
    PostedCalls().records.clear();
    DestroyWindow();
    return true;
}

const AFX_MSGMAP* WBindingEngineImpl::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(), {On<WM_USER, &WBindingEngineImpl::OnPostedEvent>()});
    return &map;
}

bool WBindingEngineImpl::Post(std::unique_ptr<WBindingEngine::IEventData> record) {
    Posted& posted = PostedCalls();
    record->OwnArguments();
    const WPARAM number = ++posted.lastNumber;
    posted.records[number] = std::move(record);
    if (PostMessageW(GetSafeHwnd(), WM_USER, number, 0)) return true;
    posted.records.erase(number);
    return false;
}

LRESULT WBindingEngineImpl::OnPostedEvent(WPARAM number, LPARAM) {
    auto node = PostedCalls().records.extract(number);
    if (node) node.mapped()->Invoke();
    return 0;
}

WBindingEngine::WBindingEngine() : impl(std::make_unique<WBindingEngineImpl>()) {}
WBindingEngine::~WBindingEngine() = default;

void WBindingEngine::Dispatch(IEventData* record, UpdateTypeEnum updateType) {
    std::unique_ptr<IEventData> owned(record);
    if (!impl->HasWindow()) return;
    if (updateType == Immediate || updateType == SuperImmediate)
        owned->Invoke();
    else
        impl->Post(std::move(owned));
}
void WBindingEngine::Dispatch(TmsUtils::Delegate<void()> call, UpdateTypeEnum updateType) {
    Dispatch(new EventData<void()>(call), updateType);
}

void WBindingEngine::OnObjectDestroyed(const void* object) {
    std::erase_if(PostedCalls().records, [&](const auto& entry) { return entry.second->Needs(object); });
}

HeldArgument<IHTMLEventObj*>::~HeldArgument() {
    if (owned) owned->Release();
}
void HeldArgument<IHTMLEventObj*>::Own() {
    if (!value || owned) return;
    value->AddRef();
    owned = value;
}
