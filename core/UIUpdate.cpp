#include "core/UIUpdate.h"

#include <iterator>
#include <utility>

#include "items/BindingOwner.h"
#include "platform/host.h"
#include "platform/tmsctl/application.h"
#include "platform/windows/queue-internal.h"

namespace {

int holds = 0;  // number of UpdateHold objects, all on the main thread
std::vector<HWND> commandContainers;

// A plain array, because static binding owners may still use it when they are destroyed at the end of the
// process. If more than 100 controls have changed, all frames are updated instead, which is then just as
// fast.
IBindingOwner* changedControls[100];
size_t changedControlCount = 0;
bool hasOtherChanges = false;

}  // namespace

void Framework::MarkPending() {
    if (!holds || !TmsComponent::IsOnMainThread()) TmsCtl::UIUpdate::MarkPending();
}
void Framework::MarkPendingOnMainThread() {
    hasOtherChanges = true;
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsWindows::RequestIdlePass();
}

void Framework::RequestControlUpdate(IBindingOwner& owner) {
    if (!owner.updateListPosition) {
        if (changedControlCount == std::size(changedControls)) return MarkPendingOnMainThread();
        changedControls[changedControlCount] = &owner;
        owner.updateListPosition = ++changedControlCount;
    }
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsWindows::RequestIdlePass();
}

std::optional<std::vector<IBindingOwner*>> Framework::TakeControlsToUpdate() {
    std::vector<IBindingOwner*> taken(changedControls,
                                      changedControls + std::exchange(changedControlCount, 0));
    std::erase(taken, nullptr);
    for (IBindingOwner* const owner : taken) owner->updateListPosition = 0;
    if (std::exchange(hasOtherChanges, false)) return {};
    return taken;
}

void Framework::MarkCommandContainer(HWND container) {
    if (commandContainers.empty() || commandContainers.back() != container)
        commandContainers.push_back(container);
}
std::vector<HWND> Framework::TakeCommandContainers() { return std::exchange(commandContainers, {}); }

IBindingOwner::~IBindingOwner() {
    if (updateListPosition) changedControls[updateListPosition - 1] = nullptr;
}
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }

Framework::UpdateHold::UpdateHold() { ++holds; }
Framework::UpdateHold::~UpdateHold() { --holds; }
