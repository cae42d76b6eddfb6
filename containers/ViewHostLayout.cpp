// Layout and painting of a view host's title, tabs and page. Positions are calculated as if the tabs were at
// the top, and then turned to the side where the tabs are.

#include <algorithm>

#include "containers/DockHost.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "frames/InPlaceFrame.h"
#include "frames/SubFrame.h"
#include "frames/View.h"
#include "frames/ViewHostElement.h"
#include "items/IUIItemContainerData.h"
#include "items/LayoutAxis.h"
#include "items/LayoutItem.h"
#include "items/WindowMover.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"

using Framework::LayoutProperties;
using Str = TmsStringT<wchar_t>;

namespace {

constexpr int platformStrip = 30, smallMargin = 2, largeMargin = 3;
constexpr int extraTitleThickness = 2;  // by how much the title is thicker than the tabs

}  // namespace

CRect WViewHost::GetBorder() {
    if (!ShowsTabStrip()) return {};
    return {titleBar != 0 ? GetMetrics().ScaleH(1) : 0, GetMetrics().ScaleV(1), 0, 0};
}

int WViewHost::GetCollapsedThickness() {
    return ShowsTabStrip() ? DpiAxisScalers(*system, GetMetrics()).ToPixelsAcross(GetTabHeight()) : 0;
}

// The room that border and tabs need around a page.
CSize WViewHost::GetRoomAround() {
    const DpiAxisScalers scale(*system, GetMetrics());
    const CRect border = collapsed ? CRect() : GetBorder();
    CSize around(border.left + border.right, border.top + border.bottom);
    if (IsTransposed()) std::swap(around.cx, around.cy);
    LONG& across = IsTransposed() ? around.cx : around.cy;
    if (ShowsTabStrip()) across += scale.ToPixelsAcross(GetTabHeight());
    if (UsesPlatformTabHost() && !UsesExternalTabHost()) across += scale.ToPixelsAcross(platformStrip);
    return around;
}

int WViewHost::GetHeightForWidth(int width, bool minimum) {
    const CSize around = GetRoomAround();
    LONG height = 0;
    for (_ICmnUI_UIItem* page : GetItems()) {
        const LayoutProperties measured = Framework::MeasureForWidth(*page, width - around.cx);
        height = std::max(height, minimum ? measured.minimum.cy : measured.preferred.cy);
    }
    return height + around.cy;
}

void WViewHost::Measure(LayoutProperties& result) {
    result = {};
    if (IsHidden()) return;
    // The side of the tabs depends on where the documents are, and these may have been added after this host.
    if (FindTabSide() != tabSide) UpdateTabSide();
    // Creates the items of the active page, if need be, so that they are measured. In a tab host, this is
    // done for all pages, so that there is room for each of them from the start.
    for (int i = 0; !collapsed && i < ViewCount(); ++i) {
        _ICmnUI_UIItem* page = GetPage(i);
        auto* view = dynamic_cast<WViewContainer*>(page);
        if (view &&
            (EqualsNoCase(page->GetGUID().GetString(), activeId) || (IsTabHost() && !view->HasShownSize())))
            MarkPageShown(page, true);
    }
    LayoutAxis::Axis along(result, IsTransposed()), across(result, !IsTransposed());
    bool dependsOnWidth = false;
    for (_ICmnUI_UIItem* page : GetItems()) {
        LayoutProperties measured = page->GetLayoutProperties(CMNUI_DOCK_NONE);
        const LayoutAxis::Axis pageAlong(measured, IsTransposed()), pageAcross(measured, !IsTransposed());
        along.AllAtLeast(pageAlong.Minimum());
        along.PreferredAtLeast(pageAlong.Preferred());
        if (collapsed) continue;
        across.AllAtLeast(pageAcross.Minimum());
        across.PreferredAtLeast(pageAcross.Preferred());
        dependsOnWidth |= measured.heightDependsOnWidth;
    }
    result.Inflate(GetRoomAround());
    const DpiAxisScalers scale(*system, GetMetrics());
    // A tab host has no list for tabs that do not fit, so it must be long enough for all its tabs.
    if (ShowsTabStrip() && IsTabHost()) {
        tabStrip.RebuildTabs(*this, true);
        along.AllAtLeast(tabStrip.GetLength(true));
        along.PreferredAtLeast(tabStrip.GetLength(false));
    }
    if (ShowsTabStrip() && IsDockerHost()) along.AllAtLeast(tabStrip.GetLeastLength());
    if (titleBar != 0) along.Add(scale.ToPixelsAlong(GetTabHeight() + extraTitleThickness));
    // Only in a tab host can the height depend on the width. The height of panels and documents is set by the
    // user.
    result.heightDependsOnWidth = IsTabHost() && dependsOnWidth;
    result.widthDependsOnHeight = false;
    result.stretchFlags = Framework::Stretch_Both;
    result.MaximumWidthAtLeast(Framework::LayoutProperties::endless);
    result.MaximumHeightAtLeast(Framework::LayoutProperties::endless);
}

bool WViewHost::IsCollapseEnabled() {
    WDockHost* host = GetDockHost();
    return !host || host->CanCollapse(this, *system);
}

void WViewHost::CalculateChrome(const CRect& client) {
    if (client.IsRectEmpty()) return;
    const DpiAxisScalers scale(*system, GetMetrics());
    titleRect = captionRect = bandRect = stripRect = CRect();
    pageRect = client;
    if (!ShowsTabStrip()) {
        if (UsesPlatformTabHost() && !UsesExternalTabHost())
            DockSideAccessors::ForSide(*system, pageRect).startAcross +=
                system->ySign * scale.ToPixelsAcross(platformStrip);
        if (collapsed) pageRect = CRect();
        collapseButton.SetThingRect(CRect());
        closeButton.SetThingRect(CRect());
        tabStrip.SetThingRect(CRect());
        return;
    }

    const int xSign = system->xSign, ySign = system->ySign;
    bandRect = client;
    const auto band = DockSideAccessors::ForSide(*system, bandRect),
               page = DockSideAccessors::ForSide(*system, pageRect);
    // With tabs at the top, the title is a vertical bar to the left of the tabs and the page.
    if (titleBar != 0) {
        titleRect = client;
        const auto title = DockSideAccessors::ForSide(*system, titleRect);
        title.endAlong = title.startAlong + xSign * scale.ToPixelsAlong(GetTabHeight() + extraTitleThickness);
        band.startAlong = page.startAlong = title.endAlong;
        if (!collapsed) captionRect = titleRect;
    }
    band.endAcross = band.startAcross + ySign * scale.ToPixelsAcross(GetTabHeight());
    page.startAcross = band.endAcross;
    if (collapsed) {
        pageRect = CRect();
    } else {
        const CRect border = GetBorder();
        page.startAlong += xSign * border.left;
        page.startAcross += ySign * border.top;
    }
    stripRect = bandRect;
    PlaceButtons(client);
    tabStrip.SetThingRect(stripRect);
}

void WViewHost::PlaceButtons(const CRect&) {
    CRect collapse, close;
    const DpiAxisScalers scale(*system, GetMetrics());
    const bool usesCollapse = IsDockerHost() && UsesCollapseButton();
    if (titleBar == 0) {
        if (IsDockerHost() && !bandRect.IsRectEmpty()) {
            const auto strip = DockSideAccessors::ForSide(*system, stripRect);
            const int inset = scale.ToPixelsAcross(smallMargin), side = strip.Across() - 2 * inset;
            const auto takeButton = [&] {  // takes room for a button from the far end of the strip
                CRect button = bandRect;
                const auto edges = DockSideAccessors::ForSide(*system, button);
                edges.endAlong = strip.endAlong - system->xSign * inset;
                edges.startAlong = edges.endAlong - system->xSign * side;
                edges.startAcross += system->ySign * inset;
                edges.endAcross -= system->ySign * inset;
                strip.endAlong = edges.startAlong;
                return button;
            };
            close = takeButton();
            if (usesCollapse) collapse = takeButton();
        }
    } else {
        const auto title = DockSideAccessors::ForSide(*system, titleRect);
        const int thickness = title.Along(), length = title.Across();
        const int inset = scale.ToPixelsAlong(largeMargin), side = thickness - 2 * inset;
        const auto place = [&](LONG& from, int sign) {  // puts a button at one end of the remaining title
            CRect button = titleRect;
            const auto edges = DockSideAccessors::ForSide(*system, button);
            edges.startAlong += system->xSign * inset;
            edges.endAlong -= system->xSign * inset;
            const LONG first = from + sign * inset, second = first + sign * side;
            edges.startAcross = sign * system->ySign > 0 ? first : second;
            edges.endAcross = sign * system->ySign > 0 ? second : first;
            from = second;
            return button;
        };
        // The close button is at the right end of a horizontal title. In a vertical title, it is at the end
        // away from the tabs.
        LONG start = title.startAcross, end = title.endAcross;
        const bool endsAtTabs = tabSide == Glazier::TabSide_Right;
        LONG& last = endsAtTabs ? start : end;
        const int back = endsAtTabs ? system->ySign : -system->ySign;
        if (IsDockerHost())
            close = place(last, back);
        else
            last += back * 2 * inset;
        if (usesCollapse && !collapsed && length > 3 * thickness) {
            if (tabSide == Glazier::TabSide_Top || tabSide == Glazier::TabSide_Right)
                collapse = place(last, back);
            else
                collapse = place(start, system->ySign);
        }
        if (!collapsed) {
            (endsAtTabs ? end : start) -= back * inset;
            const auto caption = DockSideAccessors::ForSide(*system, captionRect);
            caption.startAcross = start;
            caption.endAcross = end;
        }
    }
    closeButton.SetThingRect(close);
    collapseButton.SetThingRect(collapse);
    const bool isEnabled = IsCollapseEnabled();
    collapseButton.ThingEnable(isEnabled);
    if (isEnabled) AnchorFrame();
}

// If a floating frame grows or shrinks with this host, the frame's edge beside the tabs does not move.
void WViewHost::AnchorFrame() {
    if (auto* frame = element ? dynamic_cast<WSubFrame*>(element->GetFrame()) : nullptr)
        frame->SetGrowthAnchors(
            tabSide == Glazier::TabSide_Right ? WFrameWindow::Anchor_Right : WFrameWindow::Anchor_Left,
            tabSide == Glazier::TabSide_Bottom ? WFrameWindow::Anchor_Bottom : WFrameWindow::Anchor_Top);
}

bool WViewHost::Arrange(CRect& rect, Framework::IWindowMover* mover) {
    if (IsHidden() || !mover) return true;
    if (IsDockerHost() && UsesCollapseButton()) {
        using namespace Glazier;
        static constexpr int expandedGlyphs[] = {Glyph_Left, Glyph_Up, Glyph_Right,
                                                 Glyph_Down};  // the index is the side of the tabs
        static constexpr int collapsedGlyphs[] = {Glyph_Right, Glyph_Down, Glyph_Left, Glyph_Up};
        collapseButton.SetGlyphPurpose((collapsed ? collapsedGlyphs : expandedGlyphs)[tabSide]);
        collapseButton.SetTooltip(Framework::Resources::GetString(collapsed ? L"tmsfrmwk_panel_expand"
                                                                            : L"tmsfrmwk_panel_collapse"));
    }
    CalculateChrome(rect);
    if (std::exchange(needsFrameSizing, false)) UpdateFrameSizing();

    WViewHostElement* host = GetHostElement();
    if (!stripRect.IsRectEmpty()) {
        tabStrip.RebuildTabs(*this, !IsDocumentHost());
        const bool opens = IsTabHost() && tabStrip.GetActiveTabId().IsEmpty();
        const bool hasLostPage = !IsDocumentHost() && !activeId.IsEmpty() && !tabStrip.FindTab(activeId);
        if (opens || hasLostPage) {
            if (activePage.IsEstablished()) activePage.InitValue();
            const WTabStripTab* tab = FindTabNamed(activePage.GetValue());
            if (!tab) tab = tabStrip.GetTab(0);
            if (tab) {
                activeId = tab->GetId();
                const HWND window = ::GetAncestor(m_hWnd, GA_ROOT);
                if (!opens || ::IsChild(window, ::GetFocus()))
                    previousActiveId = activeId;  // so that the code below does not move the focus
                if (host) host->SetSelectedView(activeId);
            }
        }
        if (host) tabStrip.SetActiveTab(host->GetSelectedView());
    }

    rect = pageRect;
    _ICmnUI_UIItem* shownPage = nullptr;
    for (_ICmnUI_UIItem* page : GetItems()) {
        const bool isActive = !collapsed && EqualsNoCase(page->GetGUID().GetString(), activeId);
        MarkPageShown(page, isActive);
        if (isActive)
            PlacePage(shownPage = page, pageRect, *mover);
        else
            page->ShowItem(false, *mover);
    }
    if (shownPage && !EqualsNoCase(activeId, previousActiveId)) {
        previousActiveId = activeId;
        // During a drag, the focus must not move: this would end the drag.
        if (!GetCapture()) SetFocusItem(shownPage, NavigateBy_NativeFocus);
    }
    return true;
}

// Finds a tab by the id of its view, or by the GUID of the view's definition. Each new view gets a new id, so
// a data source may know only the GUID.
const WTabStripTab* WViewHost::FindTabNamed(const Str& id) {
    for (int i = 0; !id.IsEmpty() && i < ViewCount(); ++i)
        if (auto* view = GetViewContainerAt(i); view && EqualsNoCase(view->GetTemplateGuid(), id))
            return tabStrip.FindTab(GetPage(i)->GetGUID().GetString());
    return tabStrip.FindTab(id);
}

// Returns the name under which a data source can store a page. Outside of tab hosts, this is the id of the
// page. In a tab host, the id changes when the page is created again, so the name is the GUID of the view's
// definition. If several pages have the same definition, only the first one gets this name, and the others
// keep their ids.
Str WViewHost::GetPersistentPageId(const Str& id) {
    auto* const view = IsTabHost() ? FindViewContainer(WCmnUI_Guid(id)) : nullptr;
    const Str name = view ? view->GetTemplateGuid() : Str();
    const WTabStripTab* const tab = FindTabNamed(name);
    return tab && EqualsNoCase(tab->GetId(), id) ? name : id;
}

void WViewHost::MarkPageShown(_ICmnUI_UIItem* page, bool shownPage) {
    auto* container = dynamic_cast<WViewContainer*>(page);
    if (WView* view = container ? container->GetViewElement() : nullptr) view->SetCollapsed(!shownPage);
}

void WViewHost::PlacePage(_ICmnUI_UIItem* page, const CRect& area, Framework::IWindowMover& mover) {
    page->LayoutInRect(area, mover);
    page->ShowItem(true, mover);
}

void WViewHost::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    if (inPlaceActive && IsDocumentHost()) return LayoutInPlace(rect, mover);
    WCompositeItemBase::PerformLayoutInRect(rect, mover);
}

// While the document is edited inside another program's window, that program determines the document's
// rectangle. `rect` only serves to calculate the room for the bars and panels around the document.
void WViewHost::LayoutInPlace(CRect rect, Framework::IWindowMover& mover) {
    auto* frame = element ? dynamic_cast<WInPlaceFrame*>(element->GetFrame()) : nullptr;
    WUserInterfaceMgr* manager = GetUIManager();
    CWnd* above = GetParent();
    if (!frame || !manager || !above || !GetSafeHwnd())
        return WCompositeItemBase::PerformLayoutInRect(rect, mover);
    CRect onScreen = rect, frameRect;
    above->ClientToScreen(&onScreen);
    GetTopLevelParent()->GetWindowRect(&frameRect);
    frame->SetBorderWidths(CRect(onScreen.left - frameRect.left, onScreen.top - frameRect.top,
                                 frameRect.right - onScreen.right, frameRect.bottom - onScreen.bottom));
    mover.SetWindowPos(GetSafeHwnd(), frame->GetPositionRect());
    mover.ShowWindow(GetSafeHwnd(), true);

    ArrangeItems(CRect(CPoint(), FitScrollBars()), mover);
    Invalidate();
}

// Painting

void WViewHost::PaintBackground(const Framework::DCXCDC& dc) {
    if (!ShowsTabStrip() && !UsesPlatformTabHost()) return;
    Glazier::WGlazier painter(GetMetrics());
    CRect client;
    GetClientRect(&client);
    if (UsesPlatformTabHost()) {
        const Glazier::StyleRecord& style = Glazier::Schemes().Style(Glazier::Style_GroupBox);
        client.top =
            pageRect.top - (pageRect.top - client.top + 1) / 2 - GetMetrics().ScaleV(style.edges.top);
        return PaintGroupFrame(painter, dc, client, style, true, false);
    }
    COLORREF color = 0;
    GetBackgroundColor(color);
    painter.FillSolidRect(dc, client, Framework::Theme::ARGB::FromColorRef(color));
    if (tabStrip.IsEmpty()) return;

    const Glazier::TabStyle& style = tabStrip.GetStyle();
    if (!collapsed) {
        const CRect border = GetBorder();
        CRect framed = pageRect;
        const auto edges = DockSideAccessors::ForSide(*system, framed);
        edges.startAlong -= system->xSign * border.left;
        edges.startAcross -= system->ySign * border.top;
        painter.FillSolidRect(dc, framed, GetTabStyles().front().frame);
        if (tabStrip.IsHostActive()) {
            edges.endAcross = edges.startAcross + system->ySign * border.top;
            painter.FillSolidRect(dc, framed, style.frame);  // active hosts have another frame color
        }
        painter.FillSolidRect(
            dc, pageRect, Glazier::SchemeColorAt(IsTabHost() ? Glazier::Color_Page : Glazier::Color_Field));
    }
    const auto captionColor = Glazier::SchemeColorAt(Glazier::Color_TabText);
    if (!titleRect.IsRectEmpty()) {
        painter.FillSolidRect(dc, titleRect, style.title);
        const WTabStripTab* tab = tabStrip.FindTab(tabStrip.GetActiveTabId());
        if (!captionRect.IsRectEmpty())
            painter.DrawDockerCaptionText(dc, captionRect, tab ? tab->GetEntry().caption : Str(),
                                          captionColor, tabSide);
    }
    painter.FillSolidRect(dc, bandRect, style.background);
    if (!collapseButton.GetThingRect().IsRectEmpty()) collapseButton.PaintThing(dc);
    if (!closeButton.GetThingRect().IsRectEmpty()) closeButton.PaintThing(dc);
    tabStrip.Paint(dc);
    PaintInsertionMarker(dc);
}

void WViewHost::PaintInsertionMarker(const Framework::DCXCDC& dc) {
    if (insertionIndex < 0) return;
    const WTabStripTab* tab = tabStrip.GetTab(insertionIndex);
    const WTabStripTab* last = tabStrip.GetLastShownTab();
    if (!tab && !last) return;
    CRect place = (tab ? tab : last)->GetThingRect(), marker = stripRect;
    const auto at = DockSideAccessors::ForSide(*system, place),
               edges = DockSideAccessors::ForSide(*system, marker);
    const LONG middle = tab ? at.startAlong : at.endAlong;
    edges.startAlong = middle - 3;
    edges.endAlong = middle + 3;
    Glazier::WGlazier(GetMetrics()).FillSolidRect(dc, marker, Glazier::SchemeColorAt(Glazier::Color_TabText));
}
