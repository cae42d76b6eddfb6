#pragma once
// System functions, except those for windows: texts and numbers, the registry, files, modules, processes, the
// shell. Our own additions are in the namespace TmsKernel.

#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/process.h"
#include "platform/kernel/registry.h"
#include "platform/kernel/shell.h"
#include "platform/kernel/system.h"
#include "platform/kernel/text.h"
#include "platform/kernel/types.h"
