#pragma once

#include "platform/host.h"
#include "platform/utils/exceptions.h"

// Tells the workspace manager that a change begins and ends, even if an exception ends it.
class WorkspaceChange {
public:
    explicit WorkspaceChange(IWorkspaceManager& manager) : manager(manager) { manager.BeginChange(0, true); }
    ~WorkspaceChange() {
        TmsPlatform::Guarded([this] { manager.EndChange(0, true); });  // errors are only logged
    }
    WorkspaceChange(const WorkspaceChange&) = delete;
    WorkspaceChange& operator=(const WorkspaceChange&) = delete;

private:
    IWorkspaceManager& manager;
};
