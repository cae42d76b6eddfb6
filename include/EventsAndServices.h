#pragma once
// Application events, warnings and the list of recent files.

#include "core/AppEventBroadcaster.h"
#include "core/AppEventListener.h"
#include "core/GlobalEventBroadcaster.h"
#include "core/RecentFilesList.h"
#include "core/WarningManager.h"
