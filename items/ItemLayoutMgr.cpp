/*
 * Does the work that the layout managers of containers share: it lists the items of the current
 * mode, measures them into entries without the empty ones, and counts those that stretch. The
 * arranging itself is left to the layout manager that AsLayoutMgr returns. A separator that a
 * layout hides is marked under one key, and MeasureSeparator lifts that mark for a moment, so that
 * a later layout can still measure it.
 */
#include "items/ItemLayoutMgr.h"

#include "core/IFrameWrkMgr.h"
#include "items/IUIItem.h"
#include "items/ItemIterator.h"
#include "items/LayoutMgr.h"
#include "items/UIItemContainer.h"

using Framework::LayoutProperties;

namespace {

constexpr const wchar_t* rejectedSeparator = L"RejectSeparator";
// A maximum from this value on counts as no limit: a stretchable item with a maximum width of 300
// is not counted as stretching.
constexpr int unlimited = 65535;

}  // namespace

bool WCmnUI_ItemLayoutMgr::Entry::StretchesHorizontally() const {
    return properties.stretchFlags & Framework::Stretch_Horizontal && properties.maximum.cx >= unlimited;
}
bool WCmnUI_ItemLayoutMgr::Entry::StretchesVertically() const {
    return properties.stretchFlags & Framework::Stretch_Vertical && properties.maximum.cy >= unlimited;
}

bool WCmnUI_ItemLayoutMgr::LayoutWithFrameStateCleared(CRect rect, Framework::IWindowMover* mover) {
    // The guard has to live until Arrange has returned.
    const UserChangesOff notTheUser(container.GetFrameWrkMgr());
    return AsLayoutMgr().Arrange(rect, mover);
}

void WCmnUI_ItemLayoutMgr::ResetRejectedSeparators() {
    for (_ICmnUI_UIItem* item : GetItems()) {
        if (item->GetItemCategory() != CMNUI_ITEM_SEPARATOR) continue;
        item->ForceVerticalItemOrientation(0);
        SetRejected(*item, false);
    }
    container.SetOrientationOverride(0);
}

// `measureNeeded` is not cleared here, so while it is set, each call measures again.
bool WCmnUI_ItemLayoutMgr::HasVerticalStretchItem() {
    if (measureNeeded) CountStretchingItems(MeasureItems(MeasureDock()));
    return verticalStretchCount > 0;
}

void WCmnUI_ItemLayoutMgr::CountStretchingItems(const std::vector<Entry>& entries) {
    horizontalStretchCount = verticalStretchCount = 0;
    for (const Entry& entry : entries) {
        if (entry.isSeparator) continue;
        horizontalStretchCount += entry.StretchesHorizontally();
        verticalStretchCount += entry.StretchesVertically();
    }
}

bool WCmnUI_ItemLayoutMgr::IsVertical() const {
    switch (container.GetOrientationOverride()) {
        case 2:
            return true;
        case 0:
        case 3:
            return !container.ContainerIsHorizontal();
        default:
            return false;
    }
}
CMNUI_DOCK_POSITION WCmnUI_ItemLayoutMgr::MeasureDock() const {
    return IsVertical() ? CMNUI_DOCK_LEFT : CMNUI_DOCK_TOP;
}

int WCmnUI_ItemLayoutMgr::GetIconSize() const {
    CMNUI_ITEM_APPEARANCE appearance;
    container.GetItemDrawInfo(CMNUI_ITEM_BUTTON, appearance);
    return container.GetMetrics().IconSize(appearance.IconSizeIndex());
}

// Returns a separate list, so callers can change the items while they loop. Bundles without an
// item are left out by NextItem.
std::vector<_ICmnUI_UIItem*> WCmnUI_ItemLayoutMgr::GetItems() const {
    std::vector<_ICmnUI_UIItem*> items;
    WCmnUI_ItemIterator iterator(container.GetContainerData(), container.GetCurrentModeGuid());
    iterator.Start();
    _ICmnUI_UIItem* item = nullptr;
    while (iterator.NextItem(&item, container.ContainerIsHorizontal())) items.push_back(item);
    return items;
}

std::vector<WCmnUI_ItemLayoutMgr::Entry> WCmnUI_ItemLayoutMgr::MeasureItems(CMNUI_DOCK_POSITION dock) const {
    std::vector<Entry> entries;
    unsigned index = 0;
    for (_ICmnUI_UIItem* item : GetItems()) {
        const bool isSeparator = item->GetItemCategory() == CMNUI_ITEM_SEPARATOR;
        // Undoes an orientation forced earlier, which could distort the measurement.
        if (isSeparator) item->ForceVerticalItemOrientation(0);
        const LayoutProperties properties = isSeparator             ? MeasureSeparator(*item, dock)
                                            : item->IsItemVisible() ? item->GetLayoutProperties(dock)
                                                                    : LayoutProperties();
        if (!properties.IsEmpty()) entries.push_back({item, index, isSeparator, properties});
        // Also counts items without an entry, to match GetItems: if the second of three items is
        // hidden, the entries have the indexes 0 and 2.
        ++index;
    }
    return entries;
}

void WCmnUI_ItemLayoutMgr::ShowVisibleItems(Framework::IWindowMover& mover) const {
    for (_ICmnUI_UIItem* item : GetItems()) item->ShowItem(item->IsItemVisible(), mover);
}

LayoutProperties WCmnUI_ItemLayoutMgr::MeasureSeparator(_ICmnUI_UIItem& separator, CMNUI_DOCK_POSITION dock) {
    if (!separator.GetForcedHidden(rejectedSeparator)) return separator.GetLayoutProperties(dock);
    // Shown for the measurement, then hidden again. SetRejected drops the cached layout both
    // times, so neither size outlives its state.
    SetRejected(separator, false);
    const LayoutProperties properties = separator.GetLayoutProperties(dock);
    SetRejected(separator, true);
    return properties;
}

void WCmnUI_ItemLayoutMgr::SetRejected(_ICmnUI_UIItem& separator, bool rejected) {
    // Without a change, the cached layout stays valid and is kept.
    if (separator.GetForcedHidden(rejectedSeparator) == rejected) return;
    separator.SetForcedHidden(rejectedSeparator, rejected, false);
    // Hiding or showing the separator has changed its size.
    separator.InvalidateCachedLayout();
}

// Returns the length of the part to keep: a button followed by two separators gives 1, separators
// alone give 0.
size_t WCmnUI_ItemLayoutMgr::CountWithoutTrailingSeparators(const std::vector<Entry>& entries) {
    size_t count = entries.size();
    while (count > 0 && entries[count - 1].isSeparator) --count;
    return count;
}
