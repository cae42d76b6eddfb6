#pragma once

#include <vector>

#include "items/Guid.h"

struct AFX_CMDHANDLERINFO;
class ICmnUI_FrameWrkMgr;

// Gives items a command id from a reserved range, for use in native menus. Runs the item when the command
// with its id arrives.
class WCommandHandlingEmulator {
public:
    static constexpr unsigned FirstId = 22992;
    static constexpr unsigned LastId = 26492;

    explicit WCommandHandlingEmulator(ICmnUI_FrameWrkMgr* frameworkManager)
        : frameworkManager(frameworkManager) {}
    virtual ~WCommandHandlingEmulator() = default;

    unsigned GetCommandId(const WCmnUI_Guid& item);  // 0: no id is left
    int OnCmdMsg(unsigned id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo);

private:
    ICmnUI_FrameWrkMgr* frameworkManager;
    std::vector<WCmnUI_Guid> items;  // the id of items[i] is FirstId + i
};
