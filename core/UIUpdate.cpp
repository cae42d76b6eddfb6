#include "core/UIUpdate.h"

#include "platform/host.h"
#include "platform/tmsctl.h"
#include "platform/windows/queue-internal.h"

namespace {

int holds = 0;  // of the main thread

}  // namespace

void Framework::MarkPending() {
    if (TmsComponent::IsOnMainThread()) return MarkPendingOnMainThread();
    TmsCtl::UIUpdate::MarkPending();
}
void Framework::MarkPendingOnMainThread() {
    if (!holds && !TmsWindows::IsIdlePassRequested()) TmsCtl::UIUpdate::MarkPending();
}
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }

Framework::UpdateHold::UpdateHold() { ++holds; }
Framework::UpdateHold::~UpdateHold() { --holds; }
