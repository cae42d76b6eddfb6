#pragma once

#include "core/AppEventListener.h"
#include "platform/bindery.h"

class IDataContext;
class _ICmnUI_FrameWrkMgr;

// The dialog that takes over parts of another workspace.
class WImportWorkspaceDS : public AppEventListener, public DataSource<WImportWorkspaceDS> {
public:
    static bool BrowseWorkspaceFile(_ICmnUI_FrameWrkMgr* manager);  // true: the user chose one
    static void ShowDialog(IDataContext* context, _ICmnUI_FrameWrkMgr* manager);
};
