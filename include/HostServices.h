#pragma once
// Drag and drop, the clipboard, rulers, and other classes that a program can use in its own code.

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
