/*
 * Shows swatches from bound XML data in a scrolling grid, whose lines run horizontally or
 * vertically and may wrap. Lengths are therefore handled as "along" a line and "across" the lines.
 * A changed property or size updates the pitch of the cells, arranges them in LayoutCells and asks
 * the parent for room with RequestHeight; painting then reads that arrangement. If there is room
 * for one line only, buttons at the ends replace the scroll bars. Window messages go through the
 * mixins for scrolling, buttons, dragging and clicks before they reach the window's own handlers.
 */
#include "controls/grids/PaletteGrid.h"

#include <algorithm>
#include <utility>

#include "core/DpiScale.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/WindowMover.h"
#include "platform/comctl/looks.h"
#include "platform/glazier/services.h"
#include "platform/glazier/tracking.h"
#include "platform/windows/desktop.h"

using Framework::DCXCDC;
using Framework::IImage;
using Glazier::SchemeColorAt;
using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WPaletteGrid>> paletteGrid_factoryfactory(L"paletteGrid");

constexpr Framework::Theme::ARGB white(255, 255, 255, 255), black(255, 0, 0, 0);
// Limits the row counts that are multiplied by the pitch, so that a huge property value cannot
// overflow the result.
constexpr int mostRows = 1000;

// Cuts a piece off one end of `rest` and returns it.
CRect CutOff(CRect& rest, int length, bool alongX, bool atStart) {
    CRect piece = rest;
    LONG& cut = atStart ? (alongX ? rest.left : rest.top) : (alongX ? rest.right : rest.bottom);
    // `cut` refers to an edge of `rest`, so this shrinks `rest`; the piece then ends at the same
    // edge. Cutting 20 off the right end of 0..100 leaves 0..80 and returns 80..100. The length is
    // not checked against what is left.
    cut += atStart ? length : -length;
    (atStart ? (alongX ? piece.right : piece.bottom) : (alongX ? piece.left : piece.top)) = cut;
    return piece;
}

}  // namespace

BindingMap WPaletteGrid::GetBindingMap() {
    using C = WPaletteGrid;
    static const BindingMapDestructor map{
        Prop(L"items", &C::items),
        Prop(L"selectedItems", &C::selectedItems),
        Prop(L"cellSize", &C::cellSize, CSize(16, 16)),
        Prop(L"cellPadding", &C::cellPadding),
        Prop(L"menuFlyoutBarRef", &C::menuFlyoutBarRef),
        Prop(L"wrap", &C::wrap, 1),
        Prop(L"orientation", &C::orientation, L"default"),
        Prop(L"cueText", &C::cueText),
        Prop(L"minRows", &C::minRows, 1),
        Prop(L"maxRows", &C::maxRows, -1),
        Event<void(TmsClr::OnSwatchClickData, bool*)>(L"onClick", &C::onClick),
        Event<void(WXmlNode)>(L"onBeginDrag", &C::onBeginDrag),
        PassiveEvent<void(Framework::DropDataPtr)>(L"onDragEnter", &C::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &C::onDragLeave),
        PassiveEvent<void(Framework::DropDataPtr)>(L"onDragOver", &C::onDragOver),
        Event<void(Framework::DropDataPtr)>(L"onDrop", &C::onDrop),
        Event<void(WXmlNode, Framework::DropDataPtr&)>(L"onEyeDrop", &C::onEyeDrop),
    };
    return map;
}

// The handlers do no more than a property needs: padding and cue text only repaint, the row limits
// also measure the height again, and items and cell size lay out the cells.
WPaletteGrid::WPaletteGrid(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      WScrollMixin(static_cast<CWnd&>(*this)),
      WDragSourceMixin(this),
      WMouseClickMixin(this),
      items(MakeDelegate<&WPaletteGrid::OnItemsChanged>(this)),
      selectedItems(MakeDelegate<&WPaletteGrid::OnSelectionChanged>(this)),
      cellSize(MakeDelegate<&WPaletteGrid::OnCellSizeChanged>(this)),
      cellPadding(MakeDelegate<&WPaletteGrid::OnLookChanged>(this)),
      orientation(MakeDelegate<&WPaletteGrid::OnOrientationChanged>(this)),
      cueText(MakeDelegate<&WPaletteGrid::OnLookChanged>(this)),
      minRows(MakeDelegate<&WPaletteGrid::RequestHeight>(this)),
      maxRows(MakeDelegate<&WPaletteGrid::RequestHeight>(this)),
      backButton(
          &mixinHost, [this] { Scroll(-1, true); }, [this] { Scroll(-1, false); }, 0.6),
      forwardButton(
          &mixinHost, [this] { Scroll(1, true); }, [this] { Scroll(1, false); }, 0.6),
      menuButton(
          &mixinHost, [this] { OpenMenu(); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_List, 0.7),
      popupButton(
          &mixinHost, [this] { OpenPopup(); }, false, Glazier::Style_GlyphButton, Glazier::Glyph_List, 0.6) {
    mixins.Add(static_cast<WScrollMixin*>(this));
    for (IMixin* const button :
         std::initializer_list<IMixin*>{&backButton, &forwardButton, &menuButton, &popupButton})
        mixins.Add(button);
    mixins.Add(static_cast<WDragSourceMixin*>(this));
    mixins.Add(static_cast<WMouseClickMixin*>(this));
}

WPaletteGrid::~WPaletteGrid() {
    EndLifetime();
    // DestroyWindow sends messages to WindowProc at once, and that uses the mixins and buttons. A
    // base class destructor would be too late, because the members and the overrides of this class
    // are gone by then.
    if (m_hWnd) DestroyWindow();  // before the members are destroyed
}

int WPaletteGrid::CreateItem(CWnd* parent) {
    SetForceRefresh(true);
    orientation.Update(true);
    static const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
    // Without CS_DBLCLKS, Windows sends no double click messages, and the click mixin would report
    // each click as final. The window begins hidden and with an empty rectangle; its place comes
    // from the layout.
    if (!Create(AfxRegisterWndClass(CS_DBLCLKS, arrow), L"", WS_CHILD | WS_TABSTOP, CRect(), parent,
                GetCommandID()))
        return 0;
    window = this;
    if (!WCmnUI_UIItem_Wnd::CreateItem(parent)) return 0;
    Register(this);
    return 1;
}

LRESULT WPaletteGrid::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // After the first click, another swatch may have moved here. Its press begins a new click.
    if (message == WM_LBUTTONDBLCLK && pressedSwatch.IsValid() &&
        !IsSameSwatch(pressedSwatch, NodeAt(CPoint(lParam))))
        message = WM_LBUTTONDOWN;
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) {
        // Has to be read before the press is dispatched, because handling the press can change
        // whether the menu is open. Without a manager, the menu counts as closed.
        auto* const uiManager = InterfaceOf<IUserInterfaceMgr>(GetFrameWorkMgr());
        isMenuClosing = uiManager && uiManager->IsFrameOpen(menuName, GetDataContext());
    }
    // A handler that runs during the message may destroy this control. After the dispatch, `alive`
    // is therefore tested before anything else of the object is used.
    const Alive alive(this);
    const LRESULT result =
        mixins.WindowProc(message, wParam, lParam, [&] { return CWnd::WindowProc(message, wParam, lParam); });
    if (message == WM_LBUTTONUP && alive && GetFocus() == this) ThrowFocusToDocumentIfRequired();
    return result;
}

BOOL WPaletteGrid::PreTranslateMessage(MSG* message) {
    return mixins.PreTranslateMessage(message) || CWnd::PreTranslateMessage(message);
}

const AFX_MSGMAP* WPaletteGrid::GetMessageMap() const {
    using Self = WPaletteGrid;
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_PAINT, &Self::OnPaint>(),
                                    On<WM_ERASEBKGND, &Self::OnEraseBkgnd>(),
                                    On<WM_SIZE, &Self::OnSize>(),
                                    On<WM_SETFOCUS, &Self::OnFocusChanged>(),
                                    On<WM_KILLFOCUS, &Self::OnFocusChanged>(),
                                    On<WM_LBUTTONDOWN, &Self::OnLButtonDown>(),
                                    On<WM_RBUTTONDOWN, &Self::OnOtherButtonDown>(),
                                    On<WM_MBUTTONDOWN, &Self::OnOtherButtonDown>(),
                                    On<WM_MOUSEMOVE, &Self::OnMouseMove>(),
                                    On<Glazier::WM_POINTERLEFT, &Self::OnPointerLeft>(),
                                    On<eyedropperDrop, &Self::OnEyedropperDrop>(),
                                });
    return &map;
}

// Property changes

void WPaletteGrid::OnItemsChanged() {
    cells.SetItems(items);
    // `hotCell` is a position, not a swatch. With new items, it could denote another swatch or
    // none.
    hotCell = {};
    LayoutCells();
    RequestHeight();
    InvalidateParentLayout();
    OnLookChanged();
}

void WPaletteGrid::OnSelectionChanged() {
    OnLookChanged();
    // Only the first selected item is scrolled into view. The path also matches if the selection
    // itself is an itemData element.
    const WXmlNode first = selectedItems->GetNode(L"descendant-or-self::itemData");
    const auto found = cells.Find(first.Attribute(L"@guid").GetString());
    // A swatch under the pointer is not scrolled, so that the second click of a double click hits it, too.
    if (!found.empty() && found.front() != hotCell) ScrollEnsureVisible(GetImageRect(found.front()));
}

void WPaletteGrid::OnCellSizeChanged() {
    InvalidateParentLayout();
    LayoutCells();
    OnLookChanged();
    ScrollMarkStale();
}

void WPaletteGrid::InvalidateLayoutMetrics() {
    ClassicControl::InvalidateLayoutMetrics();
    // The pitch is scaled with the layout metrics, so new metrics need the same steps as a new
    // cell size.
    OnCellSizeChanged();
}

void WPaletteGrid::OnOrientationChanged() {
    // Painting and layout read this cached direction. The method itself requests no layout, so
    // that CalculateLayoutProperties can call it while a layout is being calculated.
    isHorizontal = !PaletteHelpers::IsVertical(orientation, *this);
    backButton.SetGlyphPurpose(isHorizontal ? Glazier::Glyph_Back : Glazier::Glyph_BackUpright);
    forwardButton.SetGlyphPurpose(isHorizontal ? Glazier::Glyph_Forward : Glazier::Glyph_ForwardUpright);
}

void WPaletteGrid::OnLookChanged() {
    // Properties can change before the window exists. InvalidateRect with a null handle would
    // repaint all windows on the screen.
    if (m_hWnd) Invalidate();
}

void WPaletteGrid::UpdateAvailableForImageList() {
    latePictures.Watch();
    // The background need not be erased, because OnPaint fills the dirty rectangle itself.
    if (m_hWnd) Invalidate(FALSE);
}

// Size

bool WPaletteGrid::IsInToolFrame() {
    switch (PaletteHelpers::GetFrameKind(*this)) {
        case Glazier::FrameType::Docker:
        case Glazier::FrameType::Toolbar:
        case Glazier::FrameType::ToolbarWithoutCaption:
        case Glazier::FrameType::Palette:
            return true;
        default:
            return false;
    }
}

int WPaletteGrid::CountAlong(int extent) {
    // Without wrapping, the longest container sets the length of the lines, whatever room there
    // is.
    if (!IsWrapping()) return cells.GetLongestContainer();
    // One pixel is set aside for the line that closes the grid: with a pitch of 17, an extent of
    // 100 holds 99 / 17 = 5 swatches. The inner limit prevents a division by a pitch of zero. The
    // outer one keeps the result at 1 or more, because MeasureAcross divides by it.
    return std::max((extent - 1) / std::max(Along(cells.GetPitch()), 1), 1);
}

// Returns the height of the grid for the width `extent`. If the lines of swatches are vertical, returns the
// width for the height `extent`. With `singleLine`, the grid has only one line. Otherwise, each container of
// swatches begins a new line and gets room for one more swatch, and minRows and maxRows limit the number of
// lines.
int WPaletteGrid::MeasureAcross(int extent, bool singleLine) {
    if (!cells.HasSize()) return 0;
    int lines = 1;
    if (!singleLine) {
        const int length = CountAlong(extent);
        lines = 0;
        // With 5 swatches to a line, a container of 9 gets 9 / 5 + 1 = 2 lines and one of 10 gets
        // 3, the last of them free for a new swatch. An empty container gets one line.
        for (const WXmlNodeList& swatches : cells.GetContainers())
            lines += static_cast<int>(swatches.Count()) / length + 1;
        lines = std::max(lines, static_cast<int>(std::min<unsigned>(minRows, mostRows)));
        if (maxRows > 0) lines = std::min<int>(lines, maxRows);
    }
    // The extra pixel is for the line after the last swatches: 3 lines with a pitch of 17 need 52
    // pixels.
    return lines * Across(cells.GetPitch()) + 1;
}

void WPaletteGrid::RequestHeight() {
    OnLookChanged();
    // Without wrapping, the number of lines does not depend on the width, so a positive request
    // from an earlier state is dropped to 0.
    int request = std::min(requestedAcross, 0);
    if (IsWrapping()) {
        const int pitch = Across(cells.GetPitch());
        const int least = static_cast<int>(std::min<unsigned>(minRows, mostRows)) * pitch + 1;
        const int most = std::min<int>(maxRows, mostRows) * pitch + 1;
        // Measures with the extent of the latest layout, which is why PerformLayoutInRect calls
        // this method again after each placement.
        const int needed = MeasureAcross(Along(GetLayoutRect().Size()), false);
        request = needed < least ? least : std::min(needed, most);
    }
    // Only a changed request starts a new layout. PerformLayoutInRect calls this method, so an
    // unconditional request would start one layout after another.
    if (std::exchange(requestedAcross, request) != request) InvalidateParentLayout();
}

Framework::LayoutProperties WPaletteGrid::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    if (!IsItemVisible()) return {};
    OnOrientationChanged();  // the default orientation depends on where the container is docked
    UpdateGeometry();
    const int along = Along(cells.GetPitch()), across = Across(cells.GetPitch());
    Framework::LayoutProperties properties;
    properties.StretchHorizontally();
    properties.StretchVertically();
    (isHorizontal ? properties.heightDependsOnWidth : properties.widthDependsOnHeight) = true;
    // Translates lengths along and across the lines into width and height, so that the code below
    // need not distinguish the orientations.
    const auto atLeast = [&](int newAlong, int newAcross) {
        properties.WidthAtLeast(isHorizontal ? newAlong : newAcross);
        properties.HeightAtLeast(isHorizontal ? newAcross : newAlong);
    };
    // Room for one swatch, the closing pixel and a scroll bar. With a pitch of 17 and a scroll bar
    // of 17 pixels, that is 35. A single line has no scroll bar, because OnSize turns it off.
    const int leastAlong = along + 1 + (isSingleLine ? 0 : GetSystemMetrics(SM_CXVSCROLL));
    // In a tool frame, the grid may shrink to one swatch and scrolls the rest, so the request from
    // RequestHeight is not used here. It only counts in the other frames below.
    if (IsInToolFrame()) {
        atLeast(leastAlong, across + 1);
        using PaletteHelpers::preferredCells;
        properties.preferred = isHorizontal ? CSize(preferredCells * along + 1, preferredCells * across + 1)
                                            : CSize(preferredCells * across + 1, preferredCells * along + 1);
        return properties;
    }
    const int leastAcross = static_cast<int>(std::min<unsigned>(minRows, mostRows)) * across + 1;
    // A request of zero or less has no effect, because the room for minRows is always larger.
    atLeast(leastAlong, std::max(leastAcross, requestedAcross));
    (isHorizontal ? properties.preferred.cx : properties.preferred.cy) =
        PaletteHelpers::GetPreferredLength(*this, along, leastAlong);
    return properties;
}

void WPaletteGrid::PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) {
    ClassicControl::PerformLayoutInRect(rect, mover);
    RequestHeight();
    // CalculateLayoutProperties has different rules for tool frames, so they have to be applied
    // again when the control moves into or out of one. The exchange makes this happen once for
    // each change.
    if (const bool isInToolFrame = IsInToolFrame();
        std::exchange(wasInToolFrame, isInToolFrame) != isInToolFrame)
        InvalidateParentLayout();
}

// Cells and buttons

void WPaletteGrid::UpdateGeometry() {
    const CSize& size = cellSize;
    // The pitch has to be set before the scroll settings that use it. They make one scroll step
    // equal to one swatch, and scrolling stops at the edge of a swatch.
    cells.SetGeometry(DpiScale::ScaleSize(GetLayoutMetrics(), size.cx, size.cy), {1, 1});
    ScrollSetSnapping(cells.GetPitch());
    ScrollSetLineSize(cells.GetPitch());
}

void WPaletteGrid::LayoutCells() {
    UpdateGeometry();
    const CSize available = ScrollGetViewSize();
    // Keeps the former arrangement while there is no window, no cell size or too little width,
    // since no useful line length can be calculated then.
    if (!m_hWnd || !cells.HasSize() || available.cx < cellSize->cx) return;
    const CSize pitch = cells.GetPitch();
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    // Tries without a scroll bar first, because none is needed if all lines fit then.
    int length = CountAlong(Along(available) + Along(window.Size()) - Along(client.Size()));
    // Window size minus client size is the room that visible scroll bars take. If the view is 100
    // wide beside a bar of 17, the first try uses 117 and puts (117 - 1) / 17 = 6 swatches on a
    // line. If 14 swatches then need 3 lines, or 52 pixels, and only 50 are there, the bar stays
    // and the lines get 99 / 17 = 5.
    if (cells.CountLines(length) * Across(pitch) + 1 > Across(available))
        length = CountAlong(Along(available));
    cells.Arrange(length, isHorizontal);
    CSize content(cells.GetColumns() * pitch.cx + 1, cells.GetRows() * pitch.cy + 1);
    // Wrapped lines never scroll along their own direction, not even if the view is narrower than
    // the one swatch that a line has at least.
    if (IsWrapping()) (isHorizontal ? content.cx : content.cy) = 0;
    ScrollSetVirtualSize(content);
}

void WPaletteGrid::OnSize(UINT, int, int) {
    UpdateGeometry();
    CRect client;
    GetClientRect(&client);
    // With a pitch of 17, up to 18 pixels count as a single line. This has to be known before the
    // scroll bars are switched and the buttons are placed.
    isSingleLine = Across(client.Size()) <= Across(cells.GetPitch()) + 1;
    ScrollSetUseScrollbars(!isSingleLine);
    GetClientRect(&client);  // scroll bars may have appeared or disappeared
    PlaceButtons(client);
    LayoutCells();
    Invalidate();
    // Comes last, because whether the arrows are enabled depends on the margins from PlaceButtons
    // and the content size from LayoutCells.
    OnScrollChanged();
}

void WPaletteGrid::PlaceButtons(CRect client) {
    // With more than one line, the button rectangles stay empty and the margins become zero.
    CRect menu, back, popup, forward, rest = client;
    if (isSingleLine) {
        const int side = std::min(cells.GetPitch().cx, cells.GetPitch().cy);
        // The order of the cuts is the order of the buttons from each end inward. For a client
        // area of 200 x 18 and a pitch of 17, the menu button gets 0..18, back 18..35, popup
        // 183..200 and forward 166..183. The swatches keep 35..166, so the margins are 35 and 34.
        if (!menuFlyoutBarRef->IsEmpty()) menu = CutOff(rest, Across(client.Size()), isHorizontal, true);
        back = CutOff(rest, side, isHorizontal, true);
        popup = CutOff(rest, side, isHorizontal, false);
        forward = CutOff(rest, side, isHorizontal, false);
    }
    menuButton.ThingSetRect(menu);
    backButton.ThingSetRect(back);
    popupButton.ThingSetRect(popup);
    forwardButton.ThingSetRect(forward);
    ScrollSetMargins({rest.left - client.left, rest.top - client.top, client.right - rest.right,
                      client.bottom - rest.bottom});
}

// Scrolls horizontally if the lines of swatches are horizontal and do not wrap, or are vertical and wrap.
// Otherwise scrolls vertically.
void WPaletteGrid::Scroll(int direction, bool byPage) {
    // A line step moves by one pitch, as set in UpdateGeometry.
    const bool isSideways = isHorizontal != IsWrapping(), isBack = direction < 0;
    if (isSideways && byPage)
        isBack ? ScrollPageLeft() : ScrollPageRight();
    else if (isSideways)
        isBack ? ScrollLineLeft() : ScrollLineRight();
    else if (byPage)
        isBack ? ScrollPageUp() : ScrollPageDown();
    else
        isBack ? ScrollLineUp() : ScrollLineDown();
}

void WPaletteGrid::OnScrollChanged() {
    const bool isSideways = isHorizontal != IsWrapping();
    const CPoint at = ScrollGetPosition();
    backButton.ThingEnable((isSideways ? at.x : at.y) > 0);
    forwardButton.ThingEnable(!(isSideways ? ScrollIsAtRight() : ScrollIsAtBottom()));
    CPoint pointer;
    // If no swatch is hot, there is no highlight that scrolling could leave on the wrong swatch.
    if (!cells.IsInside(hotCell) || !UICUR_GetCursorPos(pointer)) return;
    ScreenToClient(&pointer);
    OnMouseMove(0, pointer);  // the pointer may be over another swatch now
}

CSize WPaletteGrid::GetContentOffset() const {
    const CPoint at = ScrollGetPosition();
    const CRect margins = ScrollGetMargins();
    // With a left margin of 35 and a scroll position of 34, the offset is 1: the swatch at 34 in
    // the content appears at 35, at the start of the view.
    return {margins.left - at.x, margins.top - at.y};
}

CRect WPaletteGrid::GetView() const {
    CRect view;
    GetClientRect(&view);
    const CRect margins = ScrollGetMargins();
    view.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
    return view;
}

CRect WPaletteGrid::GetImageRect(PaletteCell cell) const {
    // The result is in content coordinates, without margins and scroll position. Painting adds the
    // offset from GetContentOffset.
    CRect rect = cells.GetRect(cell);
    const CSize padding = DpiScale::ScaleSize(GetLayoutMetrics(), cellPadding->cx, cellPadding->cy);
    rect.DeflateRect(padding.cx, padding.cy);
    return rect;
}

// Painting

struct WPaletteGrid::PaintState {
    DCXCDC target;
    Glazier::WGlazier painter;
    Framework::ImageList images;
    // Collected once for each painting, so that testing a cell does not search the selection
    // again.
    std::unordered_set<Str> selected;
    CSize offset;  // from content to window coordinates
    // The client area without the margins for the buttons. Like `dirty`, it is in window
    // coordinates.
    CRect view;
    CRect dirty;
};

void WPaletteGrid::OnPaint() {
    CPaintDC dc(this);
    // No double buffering: the windows of a frame are shown together when all of them have been painted.
    PaintState state{DCXCDC(&dc),        Glazier::WGlazier(GetLayoutMetrics()),
                     GetImageList(),     PaletteHelpers::GetSelectedGuids(selectedItems),
                     GetContentOffset(), GetView(),
                     dc.m_ps.rcPaint};
    const Framework::Theme::ARGB ground = SchemeColorAt(Glazier::Color_Base);
    state.painter.FillSolidRect(state.target, dc.m_ps.rcPaint, ground);
    // PaintCells divides by the pitch, so it must not run without a cell size.
    if (cells.GetCount() && cells.HasSize()) PaintCells(state);
    if (isHorizontal && !cueText->IsEmpty()) PaintCueText(dc, GetView());
    // Swatches at the edge of the view can reach into the margins. Filling and painting the
    // buttons after the cells covers those parts.
    for (Glazier::WFontGlyphButton* const button : std::initializer_list<Glazier::WFontGlyphButton*>{
             &backButton, &forwardButton, &menuButton, &popupButton}) {
        state.painter.FillSolidRect(state.target, button->GetThingRect(), ground);
        button->PaintThing(state.target);
    }
    TmsControls::PaintFocusRing(m_hWnd, dc);
}

void WPaletteGrid::PaintCells(PaintState& state) {
    // Includes the cells next to the area, because cells also paint the lines around their swatches.
    CRect area = (state.view & state.dirty) - state.offset;
    area.InflateRect(2, 2);
    const CSize pitch = cells.GetPitch();
    // If content from 40 to 60 is dirty, the area is 38..62 after the inflation. With a pitch of
    // 17, rows (38 - 1) / 17 = 2 to 62 / 17 = 3 are painted. The limits keep the indexes inside
    // the grid.
    const int lastColumn = std::min<int>(area.right / pitch.cx, cells.GetColumns() - 1);
    const int lastRow = std::min<int>(area.bottom / pitch.cy, cells.GetRows() - 1);
    std::vector<PaletteCell> selected;
    for (int row = std::max<int>((area.top - 1) / pitch.cy, 0); row <= lastRow; ++row)
        for (int column = std::max<int>((area.left - 1) / pitch.cx, 0); column <= lastColumn; ++column) {
            const PaletteCell cell{column, row};
            if (((GetImageRect(cell) + state.offset) & state.view).IsRectEmpty()) continue;
            if (cell != hotCell) PaintCell(state, cell);
            // Selected cells are only collected here. Their outlines lie partly on the lines
            // between swatches, and a neighbor that is painted later would cover them.
            if (!state.selected.empty() &&
                state.selected.contains(cells.GetNode(cell).Attribute(L"@guid").GetString()))
                selected.push_back(cell);
        }
    if (cells.IsInside(hotCell)) PaintCell(state, hotCell);  // last, because it overlaps its neighbors
    // A black line inside the edge of the swatches and a white one around them, so that one of the lines is
    // visible on any color.
    for (const PaletteCell cell : selected) PaintSelection(state, cell, 0, black);
    for (const PaletteCell cell : selected) PaintSelection(state, cell, 1, white);

    // The marker is kept in content coordinates, and an empty one means that there is nothing to
    // show.
    if (dropMarker.IsRectEmpty()) return;
    const Framework::Theme::ARGB color = SchemeColorAt(Glazier::Color_DropMarker);
    state.painter.FillSolidRect(state.target, dropMarker + state.offset, color);
}

void WPaletteGrid::PaintCell(PaintState& state, PaletteCell cell) {
    const WXmlNode node = cells.GetNode(cell);
    // Positions after the last swatch of a line can have no node and show only the background.
    if (!node.IsValid()) return;
    const bool isHot = cell == hotCell;
    const CRect inner = GetImageRect(cell) + state.offset;
    // Swatches of 16 x 16 get an outer rectangle of 18 x 18. A hot swatch fills it with its
    // picture and so appears larger; the others have their frame there.
    CRect outer = inner;
    outer.InflateRect(1, 1);
    const auto image = PaletteHelpers::FindImage(*this, state.images, node);
    if (image) {
        IImage::DrawParams params;
        params.bounds = isHot ? outer : inner;
        params.metrics = &GetLayoutMetrics();
        params.effect = !IsWindowEnabled() ? IImage::Picture | IImage::Disabled
                        : isHot            ? IImage::Picture | IImage::Hot
                                           : IImage::Picture;
        // Gives transparent parts of a picture a white ground. A disabled control leaves the
        // grid's own color behind them.
        if (IsWindowEnabled()) state.painter.FillSolidRect(state.target, params.bounds, white);
        image->Draw(state.target, params);
    }
    if (!isHot) state.painter.FrameRectangle(state.target, outer, 1, SchemeColorAt(Glazier::Color_Docker));
}

// Draws the sides of a selected cell that have no selected neighbor, so that a block gets one outline.
// `distance`: 0 for a line inside the edge of the swatch, 1 for one around it.
void WPaletteGrid::PaintSelection(PaintState& state, PaletteCell cell, int distance,
                                  Framework::Theme::ARGB color) {
    const auto isSelected = [&](int right, int down) {
        const WXmlNode node = cells.GetNode({cell.column + right, cell.row + down});
        return state.selected.contains(node.Attribute(L"@guid").GetString());
    };
    // Tells how far a line runs past the corner of the swatch. If the diagonal neighbor is
    // selected, it stops at the swatch and leaves the corner pixel between the two free. For a
    // swatch at 18..34 and distance 1, the top line covers 17..35, but 18..35 if the upper left
    // neighbor is selected.
    const auto reach = [&](int right, int down) { return isSelected(right, down) ? 0 : distance; };
    const auto draw = [&](int left, int top, int right, int bottom) {
        state.painter.FillSolidRect(state.target, {left, top, right, bottom}, color);
    };
    const CRect r = GetImageRect(cell) + state.offset;
    // A line around the swatch has to fit between two swatches, even if they are only one pixel apart.
    const int line = distance ? 1 : GetLayoutMetrics().ScaleH(1);
    const int upLeft = reach(-1, -1), upRight = reach(1, -1), downLeft = reach(-1, 1),
              downRight = reach(1, 1);
    const int left = r.left - distance, top = r.top - distance, right = r.right + distance,
              bottom = r.bottom + distance;
    // A side is skipped if the neighbor there is selected. Along an edge of the block, the lines
    // of adjacent cells still meet, because each runs one pixel past its swatch into the gap.
    if (!isSelected(0, -1)) draw(r.left - upLeft, top, r.right + upRight, top + line);
    if (!isSelected(0, 1)) draw(r.left - downLeft, bottom - line, r.right + downRight, bottom);
    if (!isSelected(-1, 0)) draw(left, r.top - upLeft, left + line, r.bottom + downLeft);
    if (!isSelected(1, 0)) draw(right - line, r.top - upRight, right, r.bottom + downRight);
}

// When the user scrolls, the text moves with the contents.
void WPaletteGrid::PaintCueText(CDC& dc, const CRect& view) {
    constexpr UINT format = DT_CENTER | DT_WORDBREAK | DT_EDITCONTROL;
    const HGDIOBJ former =
        dc.SelectObject(static_cast<HGDIOBJ>(GetLayoutMetrics().FontHandle(Glazier::Font_Cue)));
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(SchemeColorAt(Glazier::Color_Cue).ToColorRef());
    CRect needed = view;
    // Only measures: the width stays the limit for the line breaks, and the height becomes that of
    // the text.
    dc.DrawText(cueText->AsView(), &needed, format | DT_CALCRECT);
    CRect place = view;
    // Centers the text vertically: 40 pixels of text in a view of 100 begin 30 below its top. Text
    // taller than the view sticks out equally at both ends.
    place.top += (view.Height() - needed.Height()) / 2;
    place.bottom = place.top + needed.Height();
    place -= ScrollGetPosition();
    dc.DrawText(cueText->AsView(), &place, format);
    // OnPaint goes on to paint the buttons and the focus ring with the same device context, so it
    // gets its former font back.
    dc.SelectObject(former);
}
