#include "core/UIUpdate.h"

#include "platform/host.h"
#include "platform/tmsctl.h"

namespace {

int holds = 0;  // of the main thread

}  // namespace

void Framework::MarkPending() {
    if (!TmsComponent::IsOnMainThread() || !holds) TmsCtl::UIUpdate::MarkPending();
}
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }

Framework::UpdateHold::UpdateHold() { ++holds; }
Framework::UpdateHold::~UpdateHold() { --holds; }
