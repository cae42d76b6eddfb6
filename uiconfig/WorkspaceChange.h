#pragma once

#include "platform/host.h"
#include "platform/utils/exceptions.h"

// The host hears of the end of a change however it goes.
class WorkspaceChange {
public:
    explicit WorkspaceChange(IWorkspaceManager& manager) : manager(manager) { manager.BeginChange(0, true); }
    ~WorkspaceChange() {
        TmsPlatform::Guarded([this] { manager.EndChange(0, true); });  // it is over in any case
    }
    WorkspaceChange(const WorkspaceChange&) = delete;
    WorkspaceChange& operator=(const WorkspaceChange&) = delete;

private:
    IWorkspaceManager& manager;
};
