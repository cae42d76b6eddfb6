/*
 * Builds the lookup tables of a message map and supplies the helpers that its handler calls need.
 * The constructor merges the entries of a class with those of its base, then sorts them into one
 * table per kind of lookup. The keys in `messages` and `commands` point into `entries`, and the
 * position there also decides priority: earlier means more derived. Range finds the keys for one
 * number, and the search templates of the class try them in that order.
 */
#include "platform/mfc/message-map.h"

#include "platform/mfc/buttons.h"
#include "platform/mfc/window.h"

#include <algorithm>

AFX_MSGMAP::AFX_MSGMAP(const AFX_MSGMAP* base, std::initializer_list<AFX_MSGMAP_ENTRY> own) : entries(own) {
    // The base map already contains its own bases, so one copy brings in the whole chain. This
    // must happen before the loop below takes addresses, since growing `entries` could move its
    // elements.
    if (base) entries.insert(entries.end(), base->entries.begin(), base->entries.end());

    for (const AFX_MSGMAP_ENTRY& entry : entries) {
        switch (entry.kind) {
            case AFX_MSGMAP_ENTRY::Message:
                if (entry.message == WM_CTLCOLOR) {
                    // Range matches exact numbers, so one entry gets seven keys, 0x132 to 0x138.
                    for (UINT message = WM_CTLCOLORMSGBOX; message <= WM_CTLCOLORSTATIC; ++message)
                        messages.push_back({message, &entry});
                } else {
                    messages.push_back({entry.message, &entry});
                }
                break;
            case AFX_MSGMAP_ENTRY::Registered:
                registered.push_back(entry);
                break;
            case AFX_MSGMAP_ENTRY::Reflected:
                reflected.push_back(entry);
                break;
            case AFX_MSGMAP_ENTRY::Command:
                if (entry.firstId == entry.lastId)
                    commands.push_back({entry.firstId, &entry});
                else
                    commandRanges.push_back(entry);
                break;
        }
    }
    // `commands` contains the entries for single ids, and is searched before the ranges. But a range must
    // override a single id that comes later in `entries`, for instance from a base class. Such a range is
    // therefore also added to `commands`, under the same id. The sort below then puts the range first.
    for (size_t i = 0, count = commands.size(); i < count; ++i) {
        // Refers to an element of `entries`, so it stays valid when push_back below reallocates
        // `commands`.
        const AFX_MSGMAP_ENTRY& single = *commands[i].entry;
        for (const AFX_MSGMAP_ENTRY* range = entries.data(); range != &single; ++range)
            if (range->kind == single.kind && range->code == single.code && range->firstId != range->lastId &&
                range->firstId <= single.firstId && single.firstId <= range->lastId)
                commands.push_back({single.firstId, range});
    }
    // The keys were added in the order of `entries`, and a stable sort keeps that order for equal
    // numbers. The ranges appended to `commands` break it, so there the entry's address settles
    // ties.
    std::ranges::stable_sort(messages, {}, &Key::key);
    std::ranges::sort(commands, {}, [](const Key& key) { return std::pair(key.key, key.entry); });
}

// Returns a half-open pair, empty if `key` is absent. For keys 5, 7, 7, 9, asking for 7 gives
// positions 1 and 3, and asking for 8 gives 3 and 3.
std::pair<const AFX_MSGMAP::Key*, const AFX_MSGMAP::Key*> AFX_MSGMAP::Range(const std::vector<Key>& keys,
                                                                            UINT key) {
    const Key* const end = keys.data() + keys.size();
    const Key* const first =
        std::lower_bound(keys.data(), end, key, [](const Key& k, UINT v) { return k.key < v; });
    const Key* last = first;
    while (last != end && last->key == key) ++last;
    return {first, last};
}

namespace AfxCall {

CWnd* Window(WPARAM handle) { return CWnd::FromHandle(reinterpret_cast<HWND>(handle)); }
CWnd* Window(LPARAM handle) { return CWnd::FromHandle(reinterpret_cast<HWND>(handle)); }
CMenu* Menu(WPARAM handle) { return CMenu::FromHandle(reinterpret_cast<HMENU>(handle)); }
CScrollBar* ScrollBar(LPARAM handle) { return AfxTemporary<CScrollBar>(reinterpret_cast<HWND>(handle)); }

// Clears the flag after reading it, so that a ContinueRouting call from one handler does not count
// for the next.
bool EndsUpdate(CCmdUI* ui) {
    const bool ends = !ui->m_bContinueRouting;
    ui->m_bContinueRouting = FALSE;
    return ends;
}

}  // namespace AfxCall
