// Shows all children of a container, or only one at a time, and scrolls to the child that "scrollTo" names.

#include <algorithm>

#include "containers/CompositeItem.h"
#include "items/IItemBundle.h"
#include "items/IModeData.h"
#include "items/IUIItemContainerData.h"
#include "items/WindowMover.h"

using Str = TmsStringT<wchar_t>;

namespace {

// Hiding under a reason of its own lets `GetCandidates` lift it without touching the other causes
// for which an item is hidden.
constexpr const wchar_t* tab = L"tab";  // reason passed to SetForcedHidden when an accordion hides a child

Str GuidText(const _ICmnUI_UIItem& item) { return item.GetGUID().GetString(); }

}  // namespace

// Searches depth first and returns the first collapsible container, which may be `item` itself.
// Hidden branches are skipped, so callers must lift the forced hiding before they search, as
// `SetCollapseMode` and `ShowChild` do.
WCompositeItem* WCompositeItem::FindCollapsible(_ICmnUI_UIItem* item) {
    auto* container = dynamic_cast<WCompositeItem*>(item);
    if (!container || !item->IsItemVisible()) return nullptr;
    if (container->IsCollapsible()) return container;
    for (_ICmnUI_UIItem* child : container->GetItems())
        if (WCompositeItem* found = FindCollapsible(child)) return found;
    return nullptr;
}

// Returns the children that are visible or that only the accordion hides. To find out, it lifts
// the accordion's hiding for a moment, asks for the visibility and restores the former state. A
// child that is hidden for another reason as well is left out.
std::vector<_ICmnUI_UIItem*> WCompositeItem::GetCandidates() {
    std::vector<_ICmnUI_UIItem*> items = GetItems();
    std::erase_if(items, [](_ICmnUI_UIItem* item) {
        const bool wasHidden = item->GetForcedHidden(tab);
        if (wasHidden) item->SetForcedHidden(tab, false, false);
        const bool isVisible = item->IsItemVisible();
        if (wasHidden) item->SetForcedHidden(tab, true, false);
        return !isVisible;
    });
    return items;
}

WCompositeItem::Guids WCompositeItem::GetCandidateGuids() {
    Guids guids;
    for (_ICmnUI_UIItem* item : GetCandidates()) guids.push_back(GuidText(*item));
    return guids;
}

void WCompositeItem::SetCollapseMode() {
    const Str mode = collapseMode.GetValue();
    if (mode == L"ignore") return;
    // `ApplyTarget` at the end turns painting on again. A return added between here and that call
    // would leave the window frozen.
    if (GetSafeHwnd()) SetRedraw(FALSE);
    if (mode == L"none") {
        // Undoes what an accordion did: each child is shown first, because `FindCollapsible`
        // ignores hidden ones, and then its inner container is opened and released from automatic
        // hiding.
        for (_ICmnUI_UIItem* item : GetItems()) {
            item->SetForcedHidden(tab, false, true);
            item->InvalidateLayout();
            WCompositeItem* inner = FindCollapsible(item);
            if (!inner) continue;
            inner->SetCollapsed(false);
            inner->containerData->SetAutoHide(false);
            InvalidateLayout();
        }
    } else if (mode == L"uncollapsed") {
        SetCollapsed(false);
    } else if (mode == L"collapsed") {
        SetCollapsed(true);
    }
    // Only an accordion needs a child even when `scrollTo` names none, so only then is a fallback
    // allowed.
    ApplyTarget(mode == L"autohide");
}

// Records the item that "scrollTo" names, and returns it. If "scrollTo" has just become empty, returns the
// last recorded item.
Str WCompositeItem::RecordTarget() {
    const Str target = scrollTo->GetString();
    // An unchanged target returns here without touching the history, so repeated calls are
    // harmless to its order.
    if (EqualsNoCase(target, lastTarget)) return target;
    lastTarget = target;
    if (!target.IsEmpty()) {
        // Keeps each item in the history once, with the latest last. If the history is A, B and
        // the target is A again, it becomes B, A. With children A, B and C, `otherCandidates` is
        // then B, C.
        std::erase_if(targetHistory, [&](const Str& entry) { return EqualsNoCase(entry, target); });
        targetHistory.push_back(target);
        otherCandidates = GetCandidateGuids();
        std::erase_if(otherCandidates, [&](const Str& entry) { return EqualsNoCase(entry, target); });
    }
    return targetHistory.empty() ? Str() : targetHistory.back();
}

void WCompositeItem::ApplyTarget(bool fallback) {
    const Alive alive(this);
    const Str target = RecordTarget();
    if (!target.IsEmpty() || fallback) {
        if (GetSafeHwnd()) SetRedraw(FALSE);
        if (const Str shownItem = ShowChild(target, fallback); !shownItem.IsEmpty()) {
            Framework::WWindowMover mover;
            // The layout must come before `BringIntoView`, which reads item rectangles that are
            // out of date once children have been shown or hidden.
            LayoutInRect(GetLayoutRect(), mover);
            BringIntoView(shownItem);
            if (!EqualsNoCase(scrollTo->GetString(), shownItem)) {
                // Set before the write, so that `RecordTarget` does not take the container's own
                // choice for a new request.
                lastTarget = shownItem;
                if (scrollTo.IsEstablished()) scrollTo.WriteState(WCmnUI_Guid(shownItem));
            }
        }
    }
    if (!alive || !GetSafeHwnd()) return;
    // Also ends the freeze that `SetCollapseMode` began, so it runs even if no child was shown.
    // Turning painting on does not repaint what changed meanwhile, hence the explicit redraw of
    // the window and its children.
    SetRedraw(TRUE);
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_NOERASE | RDW_ALLCHILDREN);
}

// Makes sure that an accordion shows exactly one child, even after bindings have shown or hidden some.
void WCompositeItem::KeepOneShown() {
    if (collapseMode.GetValue() != L"autohide") return;
    const std::vector<_ICmnUI_UIItem*> candidates = GetCandidates();
    const auto shown = std::ranges::count_if(
        candidates, [](const _ICmnUI_UIItem* item) { return !item->GetForcedHidden(tab); });
    // With several children shown, the last target is tried first, and `ShowChild` hides the rest.
    // If it is gone, or no child is shown, `ApplyTarget` chooses one by the fallback rules.
    if (shown == 1 || candidates.empty()) return;
    if (shown == 0 || ShowChild(lastTarget, false).IsEmpty()) ApplyTarget(true);
}

void WCompositeItem::BringIntoView(const Str& guid) {
    _ICmnUI_ItemBundle* bundle = FindItem(guid);
    const _ICmnUI_UIItem* item = bundle ? bundle->GetItem(ContainerIsHorizontal(), false) : nullptr;
    // A container without a scroll bar is not scrolled, since the user could not scroll it back.
    if (!item || !containerData->IsVertScrollable()) return;
    const CRect rect = item->GetLayoutRect();  // relative to the visible area
    CMNUI_SCROLL_RECORD& scroll = verticalScroll;
    if (scroll.extent <= scroll.page) return;  // the whole content is in view
    const bool toTop = scrollToMode.GetValue() == L"top";
    if (toTop) {
        // Puts the item at the top even if too little content follows. With position 100, top 250,
        // page 400 and extent 600, the position becomes 350 and the extent grows to 750.
        scroll.position += rect.top;
        InvalidateLayout();
        scroll.extent = std::max(scroll.extent, scroll.position + scroll.page);
    } else if (scrollToMode.GetValue() == L"auto" && (rect.top < 0 || rect.bottom > scroll.page)) {
        // Here the extent stays as it is, so the position is limited to the end of the content.
        // With the same numbers, 350 is cut to 200.
        scroll.position = std::max(0, std::min<int>(scroll.position + rect.top, scroll.extent - scroll.page));
        InvalidateLayout();
    }
    SetContentExtent(horizontalScroll.extent, scroll.extent);
    if (toTop) scroll.pinned = scroll.position;
}

// Shows the child with this GUID; an accordion hides all others. If the child is missing or stays hidden,
// shows another one if `fallback` is true. Returns the GUID of the shown child, or an empty text.
Str WCompositeItem::ShowChild(const Str& guid, bool fallback) {
    const bool isAccordion = collapseMode.GetValue() == L"autohide";
    bool isShown = false;
    for (_ICmnUI_UIItem* item : GetCandidates()) {
        const bool matches = EqualsNoCase(GuidText(*item), guid);
        // Outside an accordion this is false for each candidate, so the loop also shows again
        // whatever an earlier accordion hid.
        const bool hide = isAccordion && !matches;
        if (item->GetForcedHidden(tab) != hide) {
            item->SetForcedHidden(tab, hide, true);
            item->InvalidateLayout();
        }
        // For a child that was just hidden this finds nothing, so only visible children have their
        // inner containers changed.
        if (WCompositeItem* inner = FindCollapsible(item)) {
            inner->InvalidateLayout();
            inner->containerData->SetAutoHide(isAccordion);
            if (matches) {
                inner->SetCollapsed(false);
                InvalidateLayout();
            }
        }
        // A match counts only if the child is really visible now, since it may still be hidden for
        // another reason.
        isShown |= matches && item->IsItemVisible();
    }
    if (isShown) return guid;
    return fallback ? ShowFallbackChild() : Str();
}

Str WCompositeItem::ShowFallbackChild() {
    const Guids candidates = GetCandidateGuids();
    const auto indexOf = [&](const Str& guid) {
        return std::ranges::find_if(candidates, [&](const Str& each) { return EqualsNoCase(each, guid); }) -
               candidates.begin();
    };
    const auto isCandidate = [&](const Str& guid) { return indexOf(guid) < std::ssize(candidates); };

    // Tries the latest requested item that still exists, then the preferred item, then a neighbour
    // of a former sibling, then the first candidate. The calls to `ShowChild` pass false, so the
    // two functions cannot call each other endlessly.
    if (const auto latest = std::find_if(targetHistory.rbegin(), targetHistory.rend(), isCandidate);
        latest != targetHistory.rend())
        return ShowChild(*latest, false);
    if (!preferredItem->IsEmpty())
        if (const Str found = ShowChild(preferredItem->GetString(), false); !found.IsEmpty()) return found;
    // Looks for the candidate that follows a former sibling, starting with the last sibling. If C
    // has gone from A, B, C, then B has no successor and A leads to B. A sibling that is gone
    // itself gets an index past the end and is skipped. The loop runs over a copy, so changes to
    // `otherCandidates` do not disturb it.
    for (const Str& other : Guids(otherCandidates.rbegin(), otherCandidates.rend())) {
        const auto index = indexOf(other) + 1;
        if (index >= std::ssize(candidates)) continue;
        if (const Str found = ShowChild(candidates[static_cast<size_t>(index)], false); !found.IsEmpty())
            return found;
    }
    return candidates.empty() ? Str() : ShowChild(candidates.front(), false);
}
