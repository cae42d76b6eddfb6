#pragma once

#include "core/FrameWrkMgr.h"

// The framework manager of an application that `RunDataboundApp` runs.
class WAppFrameWrkMgr : public WCmnUI_FrameWrkMgr {
public:
    using WCmnUI_FrameWrkMgr::WCmnUI_FrameWrkMgr;
    void ShowCommandPrompt(int commandId) override { promptedCommand = commandId; }

private:
    int promptedCommand = 0;
};
