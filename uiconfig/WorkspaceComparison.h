#pragma once

#include <set>

#include "platform/xml.h"

// Which of the user's changes two workspaces do not share. All else may stay as it is when one takes the
// place of the other.
class WorkspaceComparison {
public:
    using Str = TmsStringT<wchar_t>;

    WorkspaceComparison(const WXmlNode& former, const WXmlNode& current);  // both "uiConfig"

    bool IsItemSame(const Str& guid) const { return areDefaultsSame && !items.contains(guid); }
    bool IsBarSame(const Str& guid) const { return !bars.contains(guid); }
    bool IsStateSame(const Str& container) const { return !states.contains(container); }  // but for the next
    bool IsCollapseSame(const Str& container) const { return !collapsed.contains(container); }
    bool IsFloatingFrameSame(const Str& frame) const { return !frames.contains(frame); }  // but for its place

private:
    using Guids = std::set<Str, LessNoCase>;

    Guids items, bars, states, collapsed, frames;  // that differ
    bool areDefaultsSame;                          // of all items of a kind
};
