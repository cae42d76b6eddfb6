#pragma once

#include <set>

#include "platform/xml.h"

// Finds the items, bars, containers and floating frames that differ between two workspaces. All others can be
// kept when the user switches from one workspace to the other.
class WorkspaceComparison {
public:
    using Str = TmsStringT<wchar_t>;

    // `former` and `current` are the root elements of the documents of both workspaces.
    WorkspaceComparison(const WXmlNode& former, const WXmlNode& current);

    bool IsItemSame(const Str& guid) const { return areDefaultsSame && !items.contains(guid); }
    bool IsBarSame(const Str& guid) const { return !bars.contains(guid); }
    // IsStateSame ignores whether the container is collapsed. IsCollapseSame compares only that.
    bool IsStateSame(const Str& container) const { return !states.contains(container); }
    bool IsCollapseSame(const Str& container) const { return !collapsed.contains(container); }
    // Ignores the position and size of the frame.
    bool IsFloatingFrameSame(const Str& frame) const { return !frames.contains(frame); }

private:
    using Guids = std::set<Str, LessNoCase>;

    Guids items, bars, states, collapsed, frames;  // GUIDs of what differs
    // Whether <controlResources> and <whatsNew> are the same in both workspaces. These settings affect many
    // items.
    bool areDefaultsSame;
};
