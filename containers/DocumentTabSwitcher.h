#pragma once

#include <vector>

#include "platform/utils/string.h"
#include "platform/windows/queue.h"

// Steps through the documents with Ctrl+Tab, from the most recently visited one back. Only the document at
// which the user releases Ctrl, or opens or closes a document, counts as visited, not those on the way.
class DocumentTabSwitcher {
public:
    using Str = TmsStringT<wchar_t>;

    static DocumentTabSwitcher& Instance();

    void NoteActivated(const Str& category, const Str& id);
    void Remove(const Str& id);
    bool HandleKey(const MSG& message);                         // true: the message was used
    const std::vector<Str>& GetOrder() const { return order; }  // view ids, the last visited one at the end

private:
    void Step(bool towardsRecent);
    void EndSteps();

    std::vector<Str> order;
    bool switching = false;
    size_t current = 0;
};
