#pragma once
// Windows and helpers that a host uses on its own.

#include "containers/UIStandaloneItemContainer.h"
#include "controls/UIItem_LegacyDialog.h"
#include "core/ClipboardListener.h"
#include "core/PopupPositionDeterminator.h"
#include "core/RulerSystem.h"
#include "frames/ActivationPreventer.h"
#include "xplatform/grids/CustomControlHost.h"
#include "xplatform/grids/SpinControlValueUtility.h"
#include "xplatform/grids/ThumbScroll.h"
