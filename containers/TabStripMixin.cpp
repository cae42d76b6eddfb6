/*
 * Builds, lays out, paints and tracks a strip of tabs that can run along any side of a window.
 * RebuildTabs turns the visible pages into entries and makes new tabs if the entries have changed;
 * SetActiveTab then selects one and runs one of two layouts. The layouts store a rectangle in each
 * tab, and an empty rectangle means a hidden tab; painting, hit testing and dropping read these
 * rectangles back. Clicks go to the owner, which decides what happens. Positions are handled as
 * "along" and "across" through DockSideAccessors, so SetSide has to supply the coordinate system
 * before anything is measured.
 */
#include "containers/TabStripMixin.h"

#include <algorithm>
#include <numeric>

#include "binding/BindingEngine.h"
#include "binding/IDataContext.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "containers/ViewHostDS.h"
#include "core/AppFramework.h"
#include "core/HostDependencies.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/IUIItemContainerData.h"
#include "items/ItemIterator.h"
#include "items/KnownGuids.h"
#include "items/LayoutAxis.h"
#include "platform/drawing/text.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

using Str = TmsStringT<wchar_t>;

namespace {

constexpr const wchar_t* welcomeIcon = L"guid://1a9379f7-f018-3eb7-41e2-51436969b66f";
constexpr const wchar_t* tabListDialog = L"2f5795ff-11c1-4818-ab0f-fbcd69ff9e71";
// SetMetrics uses this entry of the style table while the host is active, provided that the table
// has more than eight entries.
constexpr size_t activeEntry = 8;
constexpr int iconLength = 18, iconGap = 2, closeLength = 18;
constexpr int legibleLength = 60;  // shorter tabs show hardly anything of their captions

// Without an installed test, no view counts as the welcome view.
bool IsWelcomeView(const Str& id) {
    const auto& test = TmsFrmWk::WelcomeScreenDependencyStore().isWelcomeView;
    return test && test(id);
}

// Returns null if there is no such icon. By default, every view names an icon, but few of these icons exist.
TmsUtils::comlike_ptr<Framework::IImage> FindIcon(const TabStripLook& look, const Str& name) {
    // Created on the first call and then shared by all tabs whose look has no image list of its
    // own.
    static const Framework::ImageList suite(new Framework::ImageListBase);
    if (name.IsEmpty()) return {};
    return (look.images ? look.images : suite)->GetItem(name);
}

// Returns the length to which tabs must be limited so that all of them fit.
int ShareEvenly(std::vector<int> wanted, int room) {
    // The shortest come first, so that room which short tabs leave over goes to the longer ones.
    // Example: for 50, 100 and 200 in a room of 240, 50 is below 240 / 3 = 80 and is taken off;
    // 100 is above 190 / 2 = 95, so the limit is 95. The tabs then take 50 + 95 + 95 = 240.
    std::ranges::sort(wanted);
    auto remaining = static_cast<int>(wanted.size());
    for (const int length : wanted) {
        if (length > room / remaining) return room / remaining;
        room -= length;
        --remaining;
    }
    // Everything fits: the limit is the greatest wanted length, which cuts nothing. With no tabs
    // it is 0.
    return wanted.empty() ? 0 : wanted.back();
}

}  // namespace

Glazier::Font TabStripLook::GetFont() const {
    // On a transposed strip the captions run vertically, and the sign of the y axis decides in
    // which direction they are read.
    if (!system->IsTransposed()) return Glazier::Font_Default;
    return system->ySign < 0 ? Glazier::Font_Upwards : Glazier::Font_Downwards;
}

void DoActionClose::DoAction(bool confirmed) {
    // An unconfirmed action does nothing, nor does a strategy that no tab has claimed yet.
    if (!confirmed || !tab) return;
    // The owner travels as void*, so it must go in as exactly an ITabStripOwner*. A pointer to a
    // derived class could have another address and would be cast back wrongly.
    const auto close = [](void* owner, Str id) { static_cast<ITabStripOwner*>(owner)->OnTabClose(id); };
    // The close is posted and not called directly, because this runs inside the tab's own close
    // button: a rebuild of the strip would destroy the button while its handler is still at work.
    // The event takes the id along, not the tab, since the tab may be gone when the event arrives.
    // The destructor of the strip discards events that are still waiting.
    AppFramework().BindingEngine().Dispatch(
        new WBindingEngine::EventData<void(Str)>(TmsUtils::Delegate<void(Str)>(tab->GetOwner(), close),
                                                 tab->GetId()),
        Framework::Timer);
}

// One tab

WTabStripTab::WTabStripTab(Glazier::IMixinHost* host, ITabStripOwner* owner, const TabStripLook& look,
                           const TabStripEntry& entry, std::unique_ptr<ButtonStrategy> newStrategy)
    : WHotTrackedLikeThing(host, entry.id),
      owner(owner),
      look(look),
      entry(entry),
      strategy(std::move(newStrategy)),
      closeButton(
          host, [this] { strategy->DoAction(true); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_Close,
          0.7) {
    // DoActionClose needs this link to find the owner and the id. The strategy must not be null,
    // even for tabs that cannot be closed; RebuildTabs passes a DoNothing for those.
    strategy->tab = this;
}

bool WTabStripTab::IsSpecial() const {
    return entry.id == WTabStripMixin::NewTabId || entry.id == WTabStripMixin::WelcomeTabId;
}

void WTabStripTab::SetSelected(bool select) {
    // Repaints only on a real change, because SetActiveTab calls this for every tab.
    if (std::exchange(selected, select) != select) HotTrackInvalidate(rect);
}

int WTabStripTab::GetInnerMargin() const {
    // Both style margins are added up, and GetPreferredLength then reserves the sum at each end of
    // the caption. Margins of 4 and 4 therefore cost 16 units, not 8.
    return DpiAxisScalers(*look.system, GetMetrics())
        .ToPixelsAlong(look.style->innerMargins[0] + look.style->innerMargins[1]);
}

int WTabStripTab::GetPreferredLength() {
    const DpiAxisScalers scale(*look.system, GetMetrics());
    // The new-tab entry and large tabs are as long as the strip is high, whatever their captions.
    if (entry.id == WTabStripMixin::NewTabId) return scale.ToPixelsAlong(owner->GetTabHeight());
    if (owner->IsLargeTabs()) return scale.ToPixelsAlong(owner->GetTabHeight());
    const CSize text = GetMetrics().TextExtent(entry.caption, look.GetFont());
    // With a vertical font the length of the text can be in cy, so the larger extent counts.
    // Example at scale 1: a text of 30 with an inner margin of 8 gives 30 + 16 + 2 = 48; a minimum
    // of 60 raises it to 60; an icon adds 18 + 2 and a close button 18, which makes 98. The
    // minimum applies before these additions, so it covers the caption part alone.
    int length = std::max(text.cx, text.cy) + 2 * GetInnerMargin() + scale.ToPixelsAlong(2);
    length = std::max(length, scale.ToPixelsAlong(look.minimumTabLength));
    if (FindIcon(look, entry.icon)) length += scale.ToPixelsAlong(iconLength) + scale.ToPixelsAlong(iconGap);
    if (strategy->HasButton()) length += scale.ToPixelsAlong(closeLength);
    return length;
}

void WTabStripTab::ThingGetTipInfo(Glazier::ThingTipInfo& info) {
    const Str& tip = entry.tooltip.IsEmpty() ? entry.caption : entry.tooltip;
    Framework::TextParser::GetTipHeaderText(tip, info.header);
    // A header that equals the whole tip is dropped, or the same words could appear twice.
    if (info.header == tip) info.header = Str();
    Framework::TextParser::GetTipText(tip, info.text);
}

void WTabStripTab::LayoutParts(const CRect& newRect) {
    // All parts start out empty, so that an empty newRect also takes away the icon and the close
    // button of a tab that is being hidden.
    iconRect = CRect();
    textRect = newRect;
    CRect close;
    if (!newRect.IsRectEmpty()) {
        const DpiAxisScalers scale(*look.system, GetMetrics());
        // The accessors refer to textRect itself: the assignment to text.startAlong further down
        // moves the caption area. The thickness is read before that.
        const auto text = DockSideAccessors::ForSide(*look.system, textRect);
        const int thickness = text.Across();
        if (owner->IsLargeTabs()) {
            textRect.DeflateRect(scale.ToPixelsAlong(4), scale.ToPixelsAcross(4));
        } else {
            // A tab that is no longer than it is thick gets no button, which would leave no place
            // to click on the tab itself.
            if (strategy->HasButton() && text.Along() > thickness) {
                close = newRect;
                const auto edges = DockSideAccessors::ForSide(*look.system, close);
                // On mirrored or upward strips, positions fall from start to end, so offsets along
                // the tab need this sign. Example at scale 1: in a tab from 0 to 100 the button
                // takes 81 to 100; in one from 100 to 0 it takes 19 to 0. The deflation then
                // leaves a margin of 4 around it.
                const int sign = edges.endAlong < edges.startAlong ? -1 : 1;
                edges.startAlong = edges.endAlong - sign * scale.ToPixelsAlong(19);
                close.NormalizeRect();
                close.DeflateRect(GetMetrics().ScaleH(4), GetMetrics().ScaleV(4));
            }
            if (FindIcon(look, entry.icon)) {
                iconRect = newRect;
                const auto icon = DockSideAccessors::ForSide(*look.system, iconRect);
                const int sign = icon.endAlong < icon.startAlong ? -1 : 1;
                icon.startAlong += sign * scale.ToPixelsAlong(2);
                // The icon gets a square as long as the tab is thick, and the caption begins where
                // the icon ends. Example at scale 1: with a thickness of 24, the icon takes 2 to
                // 26 and the caption starts at 26.
                icon.endAlong = icon.startAlong + sign * thickness;
                text.startAlong = icon.endAlong;
            }
        }
    }
    closeButton.SetThingRect(close);
}

LRESULT WTabStripTab::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    // The close button comes first, so a message that it handles does not reach the tab
    // underneath.
    if (const LRESULT result = closeButton.MixinWindowProc(message, wParam, lParam, handled); handled)
        return result;
    return WHotTrackedLikeThing::MixinWindowProc(message, wParam, lParam, handled);
}

// The close button is shown on the tab under the pointer, and on the selected tab after a touch, since a
// finger cannot hover.
bool WTabStripTab::ShowsClose() const {
    const bool isTouched = selected && TmsWindows::GetLastPress().pointerType == 1;
    return strategy->HasButton() && !IsSpecial() && !closeButton.GetThingRect().IsRectEmpty() &&
           (ThingIsHot() || isTouched);
}

// Returns the place of the caption. While the close button is hidden, a long caption also covers the place of
// the button. While the button is shown, the caption ends before the button, but does not move.
CRect WTabStripTab::GetCaptionPlace() const {
    // Both are copies. The edges below write into this local text, not into the stored rectangle.
    CRect text = textRect, close = closeButton.GetThingRect();
    const auto edges = DockSideAccessors::ForSide(*look.system, text);
    const bool hasButton = !close.IsRectEmpty() && !IsSpecial();
    const LONG end = hasButton ? DockSideAccessors::ForSide(*look.system, close).startAlong : edges.endAlong;
    // Measured with the horizontal default font, so that cx is the length on every side of the
    // window.
    const int length = GetMetrics().TextExtent(entry.caption, Glazier::Font_Default).cx,
              margin = GetInnerMargin(), sign = edges.endAlong < edges.startAlong ? -1 : 1;
    // Example with an area from 0 to 100, a button that starts at 85 and a margin of 8: a caption
    // of 50 needs 58, so it is centered before the button, from 17 to 67. A caption of 90 needs
    // 98, so it is centered in the whole area, from 5 to 95.
    if (hasButton && length + margin <= std::abs(end - edges.startAlong)) edges.endAlong = end;
    const int remaining = edges.Along() - length;
    edges.startAlong += sign * (remaining >= 0 ? remaining / 2 : margin);
    // Makes the rectangle as short as the text. Otherwise a right-to-left caption would not be centered.
    if (length < edges.Along()) edges.endAlong = edges.startAlong + sign * length;
    // This is where a long caption gives way: in the example with 90, it is cut from 95 to 85
    // while the button is shown. Its start stays at 5.
    if (ShowsClose() && sign * (edges.endAlong - end) > 0) edges.endAlong = end;
    return text;
}

bool WTabStripTab::IsCaptionCut() const {
    // The place is no longer than the text, so it is shorter exactly when something is cut off. A
    // caption that gives way to a visible close button also counts as cut.
    CRect place = GetCaptionPlace();
    return !owner->IsLargeTabs() && GetMetrics().TextExtent(entry.caption, Glazier::Font_Default).cx >
                                        DockSideAccessors::ForSide(*look.system, place).Along();
}

void WTabStripTab::Paint(const Framework::DCXCDC& dc) {
    if (rect.IsRectEmpty()) return;
    const Glazier::TabStateStyle& style = GetStateStyle();
    const DpiAxisScalers scale(*look.system, GetMetrics());
    Glazier::WGlazier painter(GetMetrics());
    const int border = GetMetrics().ScaleH(style.borderGeometry);
    CRect face = rect;
    // Only the selected tab has borders at its ends. Between the other tabs, the strip draws the lines.
    selected ? face.DeflateRect(border, border)
             : face.DeflateRect(look.system->IsTransposed() ? border : 0,
                                look.system->IsTransposed() ? 0 : border);
    // The border is not drawn as lines: the whole tab is filled with the border color, and the
    // smaller face then covers all but the edges.
    painter.FillSolidRect(dc, rect, style.border);
    painter.FillSolidRect(dc, face, style.fill);
    if (!iconRect.IsRectEmpty()) {
        CRect icon = iconRect;
        icon.DeflateRect(scale.ToPixelsAlong(2), scale.ToPixelsAcross(2));
        if (const auto image = FindIcon(look, entry.icon))
            image->Draw(dc, icon, GetMetrics(), Framework::IImage::Fill, Framework::IImage::Icon);
    }

    if (!owner->IsLargeTabs() && !entry.caption.IsEmpty()) {
        CRect text = GetCaptionPlace();
        const int length = DockSideAccessors::ForSide(*look.system, text).Along();
        // A copy, because the entry must keep the full caption for measuring, for the tip and for
        // the comparison in RebuildTabs.
        Str caption = entry.caption;
        // While the close button is shown, the caption gets shorter, but does not move.
        if (ShowsClose())
            caption = TmsDrawing::ShortenText(GetMetrics().FontHandle(Glazier::Font_Default),
                                              caption.AsView(), length);
        // A place of a few pixels would show only fragments of letters, so nothing is drawn there.
        if (length > std::max(scale.ToPixelsAlong(6), 1))
            painter.DrawDockerTabText(dc, text, caption, style.caption, look.side);
    }
    // Comes last, since the fill of the face would cover the button.
    if (ShowsClose()) closeButton.PaintThing(dc);
}

// The strip

WTabStripMixin::WTabStripMixin(Glazier::IMixinHost* host, ITabStripOwner* owner)
    : WHotTrackedLikeThing(host),
      owner(owner),
      newTabButton(
          host, [this] { this->owner->OnNewTab(); }, false, Glazier::Style_StripButton, Glazier::Glyph_Add,
          0.7),
      welcomeButton(
          host, [this] { this->owner->OnWelcomeTab(); }, false, Glazier::Style_StripButton, welcomeIcon),
      tabListButton(
          host, [this] { ShowTabList(); }, false, Glazier::Style_StripButton, Glazier::Glyph_List, 0.7) {
    // look.style points into a table that the strip does not own. The first standard entry serves
    // until SetMetrics asks the owner for its styles.
    look.style = Glazier::Schemes().TabStyles(Glazier::TabStyle_Standard).data();
    children.Add(&newTabButton);
    children.Add(&welcomeButton);
    children.Add(&tabListButton);
    // Stays disabled until a layout has to hide tabs; PlaceButtons then enables it.
    tabListButton.ThingEnable(false);
}

// Discards posted calls of OnTabClose, because the owner is being destroyed.
WTabStripMixin::~WTabStripMixin() { WBindingEngine::OnObjectDestroyed(owner); }

void WTabStripMixin::SetMetrics() {
    std::span<const Glazier::TabStyle> styles = owner->GetTabStyles();
    if (styles.empty()) styles = Glazier::Schemes().TabStyles(Glazier::TabStyle_Standard);
    // Only the address is kept, so the owner's table must stay in place until the next call. An
    // owner without styles gets the standard ones, and a table with eight entries or fewer uses
    // entry 0 for active hosts too.
    look.style = &styles[hostActive && styles.size() > activeEntry ? activeEntry : 0];
    if (stripButtons) newTabButton.SetGlyphStyle(Glazier::Style_StripButton);
    HotTrackInvalidate(rect);
}

void WTabStripMixin::SetHostActive(bool active) {
    if (std::exchange(hostActive, active) != active) SetMetrics();
}

void WTabStripMixin::SetSide(int side, const CoordinateSystem& system) {
    // Stores the address of the system, so that object must live as long as the strip uses it.
    // Nothing is laid out here: the tabs keep their old places until the next layout.
    look.side = side;
    look.system = &system;
}

void WTabStripMixin::SetTooltips(const Str& welcome, const Str& newTab) {
    welcomeButton.SetTooltip(welcome);
    newTabButton.SetTooltip(newTab);
}

bool WTabStripMixin::HasWelcomeTab() const {
    const auto& mayShow = TmsFrmWk::WelcomeScreenDependencyStore().mayShowWelcomeTab;
    // The flag, the hook and the hook's answer must all agree. Without an installed hook there is
    // no welcome tab.
    return welcomeAllowed && mayShow && mayShow(context);
}

const WTabStripTab* WTabStripMixin::GetTab(int index) const {
    // An index out of range gives null, so callers can pass on the -1 from TabIndexAt unchecked.
    return index >= 0 && index < GetCount() ? tabs[static_cast<size_t>(index)].get() : nullptr;
}
const WTabStripTab* WTabStripMixin::FindTab(const Str& id) const {
    const auto found =
        std::ranges::find_if(tabs, [&](const auto& tab) { return EqualsNoCase(tab->GetId(), id); });
    return found == tabs.end() ? nullptr : found->get();
}
const WTabStripTab* WTabStripMixin::GetLastShownTab() const {
    const auto isShown = [](const auto& tab) { return !tab->GetThingRect().IsRectEmpty(); };
    const auto found = std::find_if(tabs.rbegin(), tabs.rend(), isShown);
    return found == tabs.rend() ? nullptr : found->get();
}
int WTabStripMixin::TabIndexAt(CPoint point) const {
    // Gives -1 for a point in a gap or beside the tabs. Hidden tabs are not hit, because an empty
    // rectangle contains no point.
    const auto found =
        std::ranges::find_if(tabs, [&](const auto& tab) { return tab->GetThingRect().PtInRect(point); });
    return found == tabs.end() ? -1 : static_cast<int>(found - tabs.begin());
}
CRect WTabStripMixin::GetPartRect(const Str& id) const {
    const WTabStripTab* tab = FindTab(id);
    // An id without a tab yields the place of the new-tab button.
    return tab ? tab->GetThingRect() : newTabButton.GetThingRect();
}

// Tabs

void WTabStripMixin::AddTab(const TabStripEntry& entry, std::unique_ptr<ButtonStrategy> strategy) {
    // The tabs are held by pointer because children stores their addresses: growth of the vector
    // must not move the tabs themselves.
    tabs.push_back(std::make_unique<WTabStripTab>(GetHost(), owner, look, entry, std::move(strategy)));
    children.Add(tabs.back().get());
}

void WTabStripMixin::RebuildTabs(_ICmnUI_UIItemContainer& pages, bool withIcons) {
    std::vector<TabStripEntry> entries;
    // The order of entries is the order on the strip: welcome first, then the pages, and the
    // new-tab entry last. GetDropIndex relies on that last place.
    if (HasWelcomeTab()) entries.push_back({WelcomeTabId, welcomeIcon, {}, {}});
    if (pages.GetContainerData()) {
        WCmnUI_ItemIterator walk(pages.GetContainerData(), pages.GetCurrentModeGuid());
        walk.Start();
        _ICmnUI_UIItem* item = nullptr;
        while (walk.NextItem(&item, pages.ContainerIsHorizontal())) {
            auto* view = dynamic_cast<WViewContainer*>(item);
            // A page is left out only if its visibility is bound and the value is false. Without a
            // binding it counts as visible.
            if (view && view->VisibleBinding().IsEstablished() && !view->VisibleBinding().GetValue())
                continue;
            TabStripEntry entry{item->GetGUID().GetString(), {}, {}, {}};
            const bool isWelcome = IsWelcomeView(entry.id);
            item->GetCaptionText(entry.caption);
            entry.caption = StripMenuText(entry.caption);
            if (isWelcome)
                entry.tooltip = Framework::Resources::GetString(kWelcomeText);
            else if (view)
                entry.tooltip = view->ToolTipBinding().GetValue();
            // The welcome page shows its icon even on strips that have no icons otherwise.
            if (withIcons || isWelcome) item->GetIcon(entry.icon);
            entries.push_back(entry);
        }
    }
    if (hasNewTab && newTabAsTab) entries.push_back({NewTabId, {}, {}, {}});
    // With equal entries the existing tabs stay, and with them their places, selection and hover
    // state. Without this test, each call would make the strip start afresh.
    if (std::ranges::equal(entries, tabs, {}, {}, [](const auto& tab) { return tab->GetEntry(); })) return;

    // The tabs must leave children before they are destroyed, or children would keep pointers to
    // dead objects. The new tabs are neither selected nor placed here; SetActiveTab does both.
    for (const auto& tab : tabs) children.Remove(tab.get());
    tabs.clear();
    for (const TabStripEntry& entry : entries) {
        std::unique_ptr<ButtonStrategy> strategy;
        if (closableTabs)
            strategy = std::make_unique<DoActionClose>();
        else
            strategy = std::make_unique<DoNothing>();
        AddTab(entry, std::move(strategy));
    }
}

// Layout

int WTabStripMixin::GetButtonLength() const {
    return DpiAxisScalers(*look.system, GetHost()->MixinHostMetrics()).ToPixelsAlong(owner->GetTabHeight());
}
int WTabStripMixin::GetUnitLength() const {
    const DpiAxisScalers scale(*look.system, GetHost()->MixinHostMetrics());
    // The least length of an ordinary tab: never shorter than a button, even if the look asks for
    // less.
    return std::max(GetButtonLength(), scale.ToPixelsAlong(look.minimumTabLength));
}

int WTabStripMixin::GetLength(bool minimum) const {
    const int gap = DpiAxisScalers(*look.system, GetHost()->MixinHostMetrics()).ToPixelsAlong(1);
    int length = 0;
    // Each tab counts with one gap, the last one included. Three tabs with a unit of 40 and a gap
    // of 1 have a minimum of 123.
    for (const auto& tab : tabs) length += gap + (minimum ? GetUnitLength() : tab->GetPreferredLength());
    return length;
}

int WTabStripMixin::GetLeastLength() const {
    const int gap = DpiAxisScalers(*look.system, GetHost()->MixinHostMetrics()).ToPixelsAlong(1);
    // Room for one tab and two buttons, each button with its gap. A unit of 40, buttons of 24 and
    // a gap of 1 give 40 + 2 * 25 = 90.
    return GetUnitLength() + 2 * (GetButtonLength() + gap);
}

void WTabStripMixin::SetActiveTab(const Str& id) {
    activeTab = id;
    // The selection is updated even if the strip has no size yet; only the layout is left out
    // then. A call with the same id is not wasted, because it lays out the tabs again.
    for (const auto& tab : tabs) tab->SetSelected(EqualsNoCase(tab->GetId(), id));
    if (rect.IsRectEmpty()) return;
    if (stripButtons)
        LayoutWithOverflow();
    else
        LayoutShrunk();
    HotTrackInvalidate(rect);
}

// Needs one length for each tab, in the same order; a length of 0 or less hides the tab. Returns
// where the next part can begin. Example from 0 with a gap of 1: the lengths 50, 0 and 60 give 0
// to 50, hidden, and 51 to 111, and the result is 112.
int WTabStripMixin::PlaceTabs(const std::vector<int>& lengths, const CRect& area) {
    const int gap = DpiAxisScalers(*look.system, GetHost()->MixinHostMetrics()).ToPixelsAlong(1);
    CRect place = area;
    int cursor = DockSideAccessors::ForSide(*look.system, place).startAlong;
    for (size_t i = 0; i < tabs.size(); ++i) {
        if (lengths[i] <= 0) {
            tabs[i]->SetThingRect(CRect());
            continue;
        }
        // Starts again from the full area, so that each tab keeps the whole thickness of the
        // strip.
        place = area;
        const auto edges = DockSideAccessors::ForSide(*look.system, place);
        edges.startAlong = cursor;
        edges.endAlong = cursor + look.system->xSign * lengths[i];
        cursor = edges.endAlong + look.system->xSign * gap;
        tabs[i]->SetThingRect(place);
    }
    return cursor;
}

// The list button takes room only if some tabs do not fit.
void WTabStripMixin::LayoutWithOverflow() {
    // The second call cannot fail, because false is returned only when no list button was
    // reserved.
    if (!LayoutWithButtons(0)) LayoutWithButtons(1);
}

bool WTabStripMixin::LayoutWithButtons(int listButtons) {
    const DpiAxisScalers scale(*look.system, GetHost()->MixinHostMetrics());
    const int gap = scale.ToPixelsAlong(1), button = GetButtonLength(), unit = GetUnitLength();
    const auto special =
        static_cast<int>(std::ranges::count_if(tabs, [](const auto& tab) { return tab->IsSpecial(); }));
    const int buttons = listButtons + std::max(hasNewTab ? 1 : 0, special);
    CRect area = rect;
    const auto edges = DockSideAccessors::ForSide(*look.system, area);
    // Example: a strip of 400 with two buttons of 24 and a gap of 1 leaves 400 - 2 * 25 = 350. If
    // the buttons alone need more than the strip has, nothing is left, but the value does not
    // become negative.
    const int available = std::max(0, edges.Along() - buttons * (button + gap));
    edges.endAlong = edges.startAlong + look.system->xSign * available;

    const auto isActive = [&](const auto& tab) {
        return !tab->IsSpecial() && EqualsNoCase(tab->GetId(), activeTab);
    };
    const auto active = std::ranges::find_if(tabs, isActive);
    // An active page counts as one tab that has to be shown, even where not a single unit fits.
    const int count = GetCount() - special, leastCount = active != tabs.end() ? 1 : 0;
    std::vector<int> wanted;
    for (const auto& tab : tabs)
        if (!tab->IsSpecial()) wanted.push_back(std::max(tab->GetPreferredLength(), unit));
    // As long as the captions are legible, all tabs are limited to the same length, whichever is selected.
    int fitting = std::clamp(available / (unit + gap), std::min(leastCount, count), count);
    // Example with 300 available and a gap of 1: three tabs that want 80, 120 and 200 share 297,
    // which leaves 80 as it is and limits the others to 217 / 2 = 108. If ten tabs with a unit of
    // 60 compete, 300 / 61 = 4 fit, and each may take 300 / 4 - 1 = 74.
    int longest = fitting == count ? ShareEvenly(wanted, available - count * gap)
                                   : available / std::max(fitting, 1) - gap;
    int longestActive = longest;
    // If the captions would be too short to read, all tabs except the active one are made as short as
    // possible. The active tab gets the length that it needs, as far as there is room.
    if (fitting && longest < scale.ToPixelsAlong(legibleLength) && longest < std::ranges::max(wanted)) {
        // The condition tests fitting first because std::ranges::max must not get an empty range;
        // a fitting above 0 proves that there is an ordinary tab.
        longest = unit;
        longestActive = std::max(button, available);
        if (active != tabs.end()) {
            // Counts how many short tabs fit beside the active one. Example: with 300 available,
            // an active tab of 150, a unit of 40 and a gap of 1, 149 remain; 149 / 41 = 3, so four
            // tabs are shown and take 151 + 3 * 41 = 274.
            const int remaining = available - std::min((*active)->GetPreferredLength(), longestActive) - gap;
            fitting = 1 + std::clamp(remaining / (unit + gap), 0, std::max(count - 1, 0));
        }
    }

    // The number of inactive pages that get a place. They are taken in strip order, so the later
    // ones are hidden first.
    int others = fitting - leastCount;
    bool hasHiddenTabs = false;
    std::vector<int> lengths;
    for (const auto& tab : tabs) {
        const int preferred = std::max(tab->GetPreferredLength(), unit);
        if (tab->IsSpecial()) {
            lengths.push_back(button);
        } else if (isActive(tab)) {
            lengths.push_back(std::min(preferred, longestActive));
        } else if (others-- > 0) {
            lengths.push_back(std::min(preferred, longest));
        } else {
            lengths.push_back(0);
            hasHiddenTabs = true;
        }
    }
    // Gives up before any tab has been moved, so that the caller can start again with room for the
    // list button.
    if (hasHiddenTabs && !listButtons) return false;
    // PlaceTabs has to run first: its result tells where the new-tab button goes, and the buttons
    // on special tabs copy the rectangles that it sets.
    PlaceButtons(PlaceTabs(lengths, area), hasHiddenTabs);
    return true;
}

void WTabStripMixin::PlaceButtons(int next, bool hasHiddenTabs) {
    const DpiAxisScalers scale(*look.system, GetHost()->MixinHostMetrics());
    const int gap = scale.ToPixelsAlong(1), inset = scale.ToPixelsAcross(1), sign = look.system->xSign;
    const auto square = [&](int start) {
        CRect place = rect;
        const auto edges = DockSideAccessors::ForSide(*look.system, place);
        const int side = edges.Across() - 2 * inset;
        edges.startAlong = start;
        edges.endAlong = start + sign * side;
        // DeflateRect needs ordered edges; a rectangle with reversed edges would grow instead.
        place.NormalizeRect();
        if (look.system->IsTransposed())
            place.DeflateRect(inset, 0);
        else
            place.DeflateRect(0, inset);
        return place;
    };
    // Lays a button over the tab with the same id. If that tab is missing or hidden, the button is
    // hidden as well.
    const auto onTab = [&](const Str& id) {
        const WTabStripTab* tab = FindTab(id);
        CRect place = tab ? tab->GetThingRect() : CRect();
        if (!place.IsRectEmpty())
            place.DeflateRect(GetHost()->MixinHostMetrics().ScaleH(1),
                              GetHost()->MixinHostMetrics().ScaleV(1));
        return place;
    };
    // The variable next already lies one gap behind the last tab. With a gap of 1 and a tab that
    // ends at 200, next is 201 and a separate button starts at 203.
    newTabButton.SetThingRect(!hasNewTab    ? CRect()
                              : newTabAsTab ? onTab(NewTabId)
                                            : square(next + sign * 2 * gap));
    welcomeButton.SetThingRect(onTab(WelcomeTabId));
    CRect all = rect;
    const auto edges = DockSideAccessors::ForSide(*look.system, all);
    tabListButton.ThingEnable(hasHiddenTabs);
    // The list button sits at the far end of the strip. Example: a strip from 0 to 400 with a
    // thickness of 26 and an inset of 1 gives a side of 24, so the button takes 376 to 400.
    tabListButton.SetThingRect(hasHiddenTabs ? square(edges.endAlong - sign * (edges.Across() - 2 * inset))
                                             : CRect());
    // If there is no room for both buttons, hides the new-tab button: the list is of more use.
    const CRect list = tabListButton.GetThingRect(), newTab = newTabButton.GetThingRect();
    if (!newTabAsTab && CRect().IntersectRect(list, newTab)) newTabButton.SetThingRect(CRect());
    // Tabs that would lie under the list button are hidden too. A hidden list button has an empty
    // rectangle, which meets no other, so no tab is lost then.
    for (const auto& tab : tabs)
        if (CRect().IntersectRect(list, tab->GetThingRect())) tab->SetThingRect(CRect());
}

// If the tabs do not fit, shortens the longest ones, so that short captions stay whole as long as possible.
void WTabStripMixin::LayoutShrunk() {
    if (tabs.empty()) return;
    const DpiAxisScalers scale(*look.system, GetHost()->MixinHostMetrics());
    const int unit = GetUnitLength(), count = GetCount();
    CRect all = rect;
    const int available =
        DockSideAccessors::ForSide(*look.system, all).Along() - count * scale.ToPixelsAlong(1);
    // If not even the least lengths fit, tabs that already have places keep them. New tabs have
    // none yet, so they are placed in spite of the lack of room.
    if (available < count * unit && !tabs.front()->GetThingRect().IsRectEmpty()) return;

    std::vector<int> lengths;
    for (const auto& tab : tabs) lengths.push_back(tab->GetPreferredLength());
    // Each pass shortens one of the longest tabs, either to the next shorter length or by just the
    // excess. Example with 300 available and a unit of 40: 200, 120 and 80 make 400. The first
    // pass cuts 200 to 120, which leaves 320; the second cuts the first tab from 120 to 100, and
    // the total is 300.
    for (int total = std::accumulate(lengths.begin(), lengths.end(), 0); total > available;) {
        const auto widest = std::ranges::max_element(lengths);
        int next = unit;
        for (const int length : lengths)
            if (length < *widest) next = std::max(next, length);
        const int shrunk = std::max(next, *widest - (total - available));
        // Once the longest tab is down to the unit, a pass gains nothing. Without this exit the
        // loop would not end.
        if (shrunk < unit || shrunk >= *widest) break;
        total -= *widest - shrunk;
        *widest = shrunk;
    }
    PlaceTabs(lengths, rect);
}

// Returns the index before which the dragged tab would go, or -1 if a drop here has no effect. A
// negative draggedIndex stands for a tab that is not from this strip.
int WTabStripMixin::GetDropIndex(CPoint point, int draggedIndex) {
    if (!rect.PtInRect(point)) return -1;
    constexpr int reach = 20;
    const int sign = look.system->xSign;
    // The sign makes positions rise from the start of the strip to its end, so the comparisons
    // below hold for mirrored strips as well.
    const int at = sign * (look.system->IsTransposed() ? point.y : point.x);
    const bool isOwnTab = draggedIndex >= 0;
    // Nothing can be dropped behind the new-tab entry, which is the last tab if it exists.
    const int end = GetCount() - (FindTab(NewTabId) ? 1 : 0);
    for (int i = 0; i < end; ++i) {
        CRect place = tabs[static_cast<size_t>(i)]->GetThingRect();
        if (place.IsRectEmpty()) continue;
        const auto edges = DockSideAccessors::ForSide(*look.system, place);
        // A drop directly before or directly behind the dragged tab would not change the order.
        const bool isSamePlace = isOwnTab && (i == draggedIndex || i == draggedIndex + 1);
        // Only the zones near the ends of a tab accept a drop. Example for a foreign tab over tabs
        // at 0 to 100 and 101 to 201: position 10 gives 0, position 50 gives -1, position 110
        // gives 1, and position 190 gives 2, the end.
        if (at < sign * edges.startAlong + reach && !isSamePlace) return i;
        if (at < sign * edges.endAlong - reach) return -1;
    }
    return isOwnTab && draggedIndex == end - 1 ? -1 : end;
}

// Painting

void WTabStripMixin::PaintSeparators(const Framework::DCXCDC& dc) {
    const DpiAxisScalers scale(*look.system, GetHost()->MixinHostMetrics());
    const int inset = scale.ToPixelsAcross(separatorInset);
    std::vector<int> lines;
    CRect all = rect;
    lines.push_back(DockSideAccessors::ForSide(*look.system, all).startAlong);
    for (const auto& tab : tabs) {
        CRect place = tab->GetThingRect();
        if (place.IsRectEmpty()) continue;
        if (tab->IsSelected()) {
            if (!lines.empty()) lines.pop_back();
        } else {
            lines.push_back(DockSideAccessors::ForSide(*look.system, place).endAlong);
        }
    }
    Glazier::WGlazier painter(GetHost()->MixinHostMetrics());
    for (const int at : lines) {
        CRect line = rect;
        const auto edges = DockSideAccessors::ForSide(*look.system, line);
        edges.startAlong = at;
        edges.endAlong = at + scale.ToPixelsAlong(1);
        line.NormalizeRect();
        if (look.system->IsTransposed())
            line.DeflateRect(inset, 0);
        else
            line.DeflateRect(0, inset);
        painter.FillSolidRect(dc, line, Glazier::SchemeColorAt(Glazier::Color_StripBorder));
    }
}

void WTabStripMixin::Paint(const Framework::DCXCDC& dc) {
    if (rect.IsRectEmpty()) return;
    for (const auto& tab : tabs) tab->Paint(dc);
    // The lines come after the tabs, because the first line lies where the first tab begins and
    // would be covered by its fill. The buttons follow, since the new-tab button can lie on top of
    // a tab.
    PaintSeparators(dc);
    if (hasNewTab) newTabButton.PaintThing(dc);
    if (!tabListButton.GetThingRect().IsRectEmpty()) tabListButton.PaintThing(dc);
}

// The mouse

LRESULT WTabStripMixin::MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) {
    // A handler of a child may destroy the strip, for instance through a call to the owner. The
    // weak reference reveals this, and no member may be used before it has been tested.
    const auto alive = TmsUtils::GetWeak<WHotTrackedLikeThingBase>(this);
    const LRESULT result = children.Offer(message, wParam, lParam, handled);
    if (handled || !alive) return result;
    // look.style points into the tables of the color scheme or of the owner, so it has to be
    // fetched again when the colors change.
    if (message == Glazier::WM_COLORSCHEMECHANGED) SetMetrics();
    return WHotTrackedLikeThing::MixinWindowProc(message, wParam, lParam, handled);
}

bool WTabStripMixin::OnMouseDown(int button, CPoint point, unsigned) {
    // Remembers the tab under the press, or -1, separately for the left and the middle button.
    // OnMouseUp compares it with the tab under the release.
    if (button == 1) pressedLeft = TabIndexAt(point);
    if (button == 2) pressedMiddle = TabIndexAt(point);
    return false;
}

bool WTabStripMixin::OnMouseUp(int button, CPoint point, unsigned) {
    const int index = TabIndexAt(point);
    // The remembered index is cleared at once, so a release without a new press does nothing.
    const int pressed = button == 1   ? std::exchange(pressedLeft, -1)
                        : button == 2 ? std::exchange(pressedMiddle, -1)
                                      : -1;
    // A click counts only if press and release hit the same tab. If both missed, the two values
    // are -1 and equal, but GetTab then returns null.
    const WTabStripTab* tab = index == pressed ? GetTab(index) : nullptr;
    if (!tab) return false;
    // A copy, because the owner may rebuild the strip during the calls below and so destroy the
    // tab. For the same reason, neither the tab nor the strip is used after them.
    const Str id = tab->GetId();
    if (button == 2) {
        if (closableTabs && !tab->IsSpecial()) owner->OnTabClose(id);
    } else if (id == NewTabId) {
        owner->OnNewTab();
    } else if (id == WelcomeTabId) {
        owner->OnWelcomeTab();
    } else {
        owner->OnTabClicked(id);
    }
    return false;
}

void WTabStripMixin::ShowTabList() {
    IUserInterfaceMgr* manager = context ? context->GetUIMgr() : nullptr;
    auto* host = dynamic_cast<WViewHost*>(owner);
    ViewHostDS* source = ViewHostDS::Find(context);
    if (!manager || !host || !source) return;
    // Set before the test, because the manager looks for an open list by dialog and context
    // together. A second click on the button finds it and closes it.
    listOwner.context = source->GetDataContext();
    if (manager->IsFrameOpen(tabListDialog, listOwner.context))
        return manager->CloseDialog(WCmnUI_Guid(tabListDialog), IUserInterfaceMgr::CloseAtOnce,
                                    listOwner.context);
    std::vector<Str> captions;
    Str active;
    for (const auto& tab : tabs) {
        // The list contains every page, the visible ones too, but not the special tabs.
        if (tab->IsSpecial()) continue;
        captions.push_back(tab->GetEntry().caption);
        if (tab->IsSelected()) active = captions.back();
    }
    // The captions must be in the data source before the dialog opens and shows them.
    source->SetTabList(captions, active, host);
    listOwner.uiManager = manager;
    host->GetPlatformWindow(listOwner.ownerWindow);
    listOwner.launchSiteRect = tabListButton.GetThingRect();
    // The button's rectangle is relative to the host window, while the popup is placed on the
    // screen.
    host->ClientToScreen(&listOwner.launchSiteRect);
    // The manager gets the address of listOwner. This is a member and not a local variable, so it
    // still exists when this method has returned.
    manager->ShowPopupDialog(WCmnUI_Guid(tabListDialog), &listOwner, true, true);
}
