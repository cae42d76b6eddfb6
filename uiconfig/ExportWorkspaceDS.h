#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery.h"

class IDataContext;
class _ICmnUI_FrameWrkMgr;

// The dialog that writes parts of the workspace to a file.
class WExportWorkspaceDS : public AppEventListener, public DataSource<WExportWorkspaceDS> {
public:
    static void ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager);
};
