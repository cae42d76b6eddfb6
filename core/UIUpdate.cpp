#include "core/UIUpdate.h"

#include <iterator>
#include <utility>

#include "items/BindingOwner.h"
#include "platform/host.h"
#include "platform/tmsctl/application.h"
#include "platform/windows/queue-internal.h"

namespace {

int holds = 0;  // number of UpdateHold objects; main thread only
std::vector<HWND> asked;

// A plain array, because static objects are owners, too. With more than 100 owners, a pass through all frames
// is as fast.
IBindingOwner* news[100];
size_t newsCount = 0;
bool hasOtherNews = false;

}  // namespace

void Framework::MarkPending() {
    if (!holds || !TmsComponent::IsOnMainThread()) TmsCtl::UIUpdate::MarkPending();
}
void Framework::MarkPendingOnMainThread() {
    hasOtherNews = true;
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsWindows::RequestIdlePass();
}

void Framework::RequestControlUpdate(IBindingOwner& owner) {
    if (!owner.placeInNews) {
        if (newsCount == std::size(news)) return MarkPendingOnMainThread();
        news[newsCount] = &owner;
        owner.placeInNews = ++newsCount;
    }
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsWindows::RequestIdlePass();
}

std::optional<std::vector<IBindingOwner*>> Framework::TakeNews() {
    std::vector<IBindingOwner*> taken(news, news + std::exchange(newsCount, 0));
    std::erase(taken, nullptr);
    for (IBindingOwner* const owner : taken) owner->placeInNews = 0;
    if (std::exchange(hasOtherNews, false)) return {};
    return taken;
}

void Framework::MarkCommandContainer(HWND container) {
    if (asked.empty() || asked.back() != container) asked.push_back(container);
}
std::vector<HWND> Framework::TakeAsked() { return std::exchange(asked, {}); }

IBindingOwner::~IBindingOwner() {
    if (placeInNews) news[placeInNews - 1] = nullptr;
}
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }

Framework::UpdateHold::UpdateHold() { ++holds; }
Framework::UpdateHold::~UpdateHold() { --holds; }
