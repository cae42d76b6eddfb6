/*
 * Walks the bundles of one mode or of all modes in turn. Start picks the first mode, Next hands
 * out the bundles that pass the filter, and NextItem turns them into items. The iterator signs on
 * with the mode it stands in and signs off when it leaves, so that the mode, a friend class, can
 * reach its position while bundles change. Count restarts the walk, whereas GetAt leaves the
 * position alone.
 */
#include "items/ItemIterator.h"

#include "items/IItemBundle.h"
#include "items/IUIItemContainerData.h"
#include "items/ModeData.h"
#include "uiconfig/GlobalItemProperties.h"

// Stores `data` and `filter` as plain pointers, so both must outlive the iterator.
WCmnUI_ItemIterator::WCmnUI_ItemIterator(_ICmnUI_UIItemContainerData* data,
                                         const TmsStringT<wchar_t>& modeGuid, const Filter* filter)
    : data(data), allModes(modeGuid.IsEmpty()), onlyMode(modeGuid), filter(filter) {
    if (data && allModes) data->GetModes(true);
}
WCmnUI_ItemIterator::~WCmnUI_ItemIterator() { EnterMode(nullptr); }

void WCmnUI_ItemIterator::EnterMode(WCmnUI_ModeData* newMode) {
    if (mode) mode->RemoveIterator(this);
    mode = newMode;
    if (!mode) return;
    mode->AddIterator(this);
    next = mode->bundles.begin();
}

// `nextMode` is already past the mode entered, so another call goes on from there. With modes of 0
// and 3 bundles, the first call skips one mode, enters the second and leaves `nextMode` at 2.
bool WCmnUI_ItemIterator::EnterNextMode() {
    const auto& modes = data->GetModes(false);
    while (nextMode < modes.size()) {
        auto* const candidate = static_cast<WCmnUI_ModeData*>(modes[nextMode++]);
        if (candidate->bundles.empty()) continue;
        EnterMode(candidate);
        return true;
    }
    EnterMode(nullptr);
    return false;
}

void WCmnUI_ItemIterator::Start(bool atLast) {
    started = true;
    nextMode = 0;
    if (!data) return;
    if (allModes)
        EnterNextMode();
    else
        EnterMode(static_cast<WCmnUI_ModeData*>(data->GetModeData(onlyMode)));
    if (atLast && mode && !mode->bundles.empty()) next = std::prev(mode->bundles.end());
}

bool WCmnUI_ItemIterator::Passes(_ICmnUI_ItemBundle& bundle) const {
    if (!filter) return true;
    if (!bundle.IsApplicable()) return false;
    bundle.GetItem(1, createItems);
    // IsApplicable may return false now: GetItem may have failed to create the item.
    return bundle.IsApplicable() &&
           (!(filter->flags & Filter::ByGuid) || bundle.GetPrimaryItemProperties().GetGuid() == filter->guid);
}

bool WCmnUI_ItemIterator::Next(_ICmnUI_ItemBundle** bundle, TmsStringT<wchar_t>* modeGuid) {
    // `started` stays true after the last mode, so a finished walk does not begin again.
    if (!started && allModes) Start();
    while (mode) {
        if (next == mode->bundles.end()) {
            if (!allModes || !EnterNextMode()) break;
            continue;
        }
        // Moves on before Passes runs, since that may remove the candidate, and erasing a list
        // element invalidates the iterators to it.
        _ICmnUI_ItemBundle* const candidate = *next++;
        // Copies the GUID first: creating an item may run any code, which may even delete this mode.
        const TmsStringT<wchar_t> guid = modeGuid ? mode->GetGuid() : TmsStringT<wchar_t>();
        if (!Passes(*candidate)) continue;
        if (bundle) *bundle = candidate;
        if (modeGuid) *modeGuid = guid;
        return true;
    }
    if (bundle) *bundle = nullptr;
    return false;
}

bool WCmnUI_ItemIterator::NextItem(_ICmnUI_UIItem** item, int horizontal) {
    _ICmnUI_ItemBundle* bundle = nullptr;
    while (Next(&bundle)) {
        // Tested here too, because Next skips this test if there is no filter.
        _ICmnUI_UIItem* const found =
            bundle->IsApplicable() ? bundle->GetItem(horizontal, createItems) : nullptr;
        if (!found) continue;
        if (item) *item = found;
        return true;
    }
    if (item) *item = nullptr;
    return false;
}

int WCmnUI_ItemIterator::Count() {
    Start();
    if (!allModes && !filter) return mode ? static_cast<int>(mode->bundles.size()) : 0;
    int count = 0;
    if (!filter && data) {
        for (_ICmnUI_ModeData* const each : data->GetModes(false))
            count += static_cast<int>(each->GetCount());
        return count;
    }
    while (Next(nullptr)) ++count;
    Start();
    return count;
}

bool WCmnUI_ItemIterator::GetAt(int index, _ICmnUI_ItemBundle** bundle) {
    if (bundle) *bundle = nullptr;
    if (!started || index < 0) return false;
    WCmnUI_ItemIterator walk(data, onlyMode, filter);
    walk.Start();
    walk.createItems = createItems;
    // Index 0 is the first bundle that passes the filter. Past the last one, Next has set `bundle`
    // to null.
    while (walk.Next(bundle))
        if (index-- == 0) return true;
    return false;
}
