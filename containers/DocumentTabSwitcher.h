#pragma once

#include <vector>

#include "platform/mfc.h"
#include "platform/utils.h"

// Steps through the documents in the order in which they were visited, with Ctrl+Tab. The order changes only
// when Ctrl is released.
class DocumentTabSwitcher {
public:
    using Str = TmsStringT<wchar_t>;

    static DocumentTabSwitcher& Instance();

    void NoteActivated(const Str& category, const Str& id);
    void Remove(const Str& id);
    bool HandleKey(const MSG& message);  // true: it goes no further
    Str GetMostRecent() const { return order.empty() ? Str() : order.back(); }

private:
    void Step(bool towardsRecent);

    std::vector<Str> order;  // of view ids, the latest last
    bool switching = false;
    size_t current = 0;
};
