#include "core/UIUpdate.h"

#include "items/BindingOwner.h"
#include "platform/host.h"
#include "platform/tmsctl.h"
#include "platform/windows/queue-internal.h"

namespace {

int holds = 0;  // of the main thread
std::vector<HWND> asked;

std::vector<IBindingOwner*>& News() {
    static std::vector<IBindingOwner*>& news =
        *new std::vector<IBindingOwner*>;  // static objects are owners, too
    return news;
}

}  // namespace

void Framework::MarkPending() {
    if (!holds || !TmsComponent::IsOnMainThread()) TmsCtl::UIUpdate::MarkPending();
}

void Framework::MarkNews(IBindingOwner& owner) {
    if (!owner.placeInNews) {
        News().push_back(&owner);
        owner.placeInNews = News().size();
    }
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsWindows::RequestIdlePass();
}

std::vector<IBindingOwner*> Framework::TakeNews() {
    std::vector<IBindingOwner*> taken = std::exchange(News(), {});
    std::erase(taken, nullptr);
    for (IBindingOwner* const owner : taken) owner->placeInNews = 0;
    return taken;
}

void Framework::MarkAsked(HWND container) {
    if (asked.empty() || asked.back() != container) asked.push_back(container);
}
std::vector<HWND> Framework::TakeAsked() { return std::exchange(asked, {}); }

IBindingOwner::~IBindingOwner() {
    if (placeInNews) News()[placeInNews - 1] = nullptr;
}
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }

Framework::UpdateHold::UpdateHold() { ++holds; }
Framework::UpdateHold::~UpdateHold() { --holds; }
