#pragma once
// Windows and helpers for a program's own code, such as drag and drop, the clipboard and rulers.

#include "containers/UIStandaloneItemContainer.h"
#include "controls/UIItem_LegacyDialog.h"
#include "core/AddRuntimeClassToApplicationModule.h"
#include "core/ClipboardListener.h"
#include "core/DragDrop.h"
#include "core/InteropLoader.h"
#include "core/PopupPositionDeterminator.h"
#include "core/RulerSystem.h"
#include "frames/ActivationPreventer.h"
#include "platform/host/hand-over.h"
#include "xplatform/SimpleNativeElement.h"
#include "xplatform/grids/CustomControlHost.h"
#include "xplatform/grids/SpinControlValueUtility.h"
#include "xplatform/grids/ThumbScroll.h"
