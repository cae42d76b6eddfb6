#pragma once
// Application events, preferences, warnings and the list of recent files.

#include "core/AppEventBroadcaster.h"
#include "core/AppEventListener.h"
#include "core/GlobalEventBroadcaster.h"
#include "core/PrefObject.h"
#include "core/RecentFilesList.h"
#include "core/WarningManager.h"
