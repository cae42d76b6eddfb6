#pragma once
// The framework manager, and how a program that uses this library starts and runs.

#include "core/AppFrameWrkMgr.h"
#include "core/AppFramework.h"
#include "core/DataboundApp.h"
#include "core/DataboundAppHost.h"
#include "core/DynamicCategory.h"
#include "core/DynamicCommandsMgr.h"
#include "core/FrameWrkMgr.h"
#include "core/HostDependencies.h"
#include "core/IFrameWrkMgr.h"
#include "frames/FrameVisual.h"
