#pragma once
// Views of documents, their tabs and the taskbar.

#include "containers/ViewHostDS.h"
#include "frames/IUserInterfaceMgr.h"
#include "frames/SheetTabWnd.h"
#include "frames/TabView.h"
#include "frames/Win7Taskbar.h"
#include "xplatform/DocumentView.h"
