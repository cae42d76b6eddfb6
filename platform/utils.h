#pragma once
// Small libraries: texts, delegates, lifetimes, files, units, workspaces, preferences.

#include "platform/utils/any.h"
#include "platform/utils/delegate.h"
#include "platform/utils/dictionary.h"
#include "platform/utils/files.h"
#include "platform/utils/hooks.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/preferences.h"
#include "platform/utils/services.h"
#include "platform/utils/string.h"
#include "platform/utils/text.h"
#include "platform/utils/units.h"
#include "platform/utils/workspace.h"
