#include "core/UIUpdate.h"

#include "platform/tmsctl.h"

void Framework::MarkPending() { TmsCtl::UIUpdate::MarkPending(); }
void Framework::MarkUpdated() { TmsCtl::UIUpdate::MarkUpdated(); }
