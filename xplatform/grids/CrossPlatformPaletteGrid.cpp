/*
 * Implements the element "paletteGridEx" on top of WColorGrid: it binds the attributes, creates a
 * scrolling grid or a touchbar palette, and routes input to the grid, the click mixin and the
 * eyedropper button. A press is stored in `pressedSwatch`, and the click, double click and drag
 * that follow work with this copy. Without "multiSelect", SelectPressed changes the selection;
 * with it, OnButtonDown and OnButtonUp of the base class do. Layout first decides on orientation,
 * margins and scroll bar, and then rebuilds the cells. Handlers and bindings may destroy the
 * element, so a weak pointer is checked before members are used again.
 */
#include "xplatform/grids/CrossPlatformPaletteGrid.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/PlatformCreators.h"
#include "include/core/SkCanvas.h"
#include "items/AfterUse.h"
#include "items/KeysIfBound.h"
#include "items/SelectedRows.h"
#include "items/UIItemContainer.h"
#include "items/WindowMover.h"
#include "platform/comctl/list-rules.h"
#include "platform/windows/desktop.h"

using TmsUtils::MakeDelegate;

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WCrossPlatformPaletteGrid>> paletteGridEx_factoryfactory(
    L"paletteGridEx");

constexpr const wchar_t* eyedropperIcon = L"guid://33f29508-c617-4e97-9a24-f182e1abd16e";
// Returns an empty step for all other keys, which the key handler takes as "not an arrow".
CSize GetArrowStep(unsigned key) {
    return key == VK_LEFT    ? CSize(-1, 0)
           : key == VK_RIGHT ? CSize(1, 0)
           : key == VK_UP    ? CSize(0, -1)
           : key == VK_DOWN  ? CSize(0, 1)
                             : CSize();
}

constexpr unsigned maxLines = 1000;  // the limit for "maxRows" and "columnsCount"

}  // namespace

BindingMap WCrossPlatformPaletteGrid::GetBindingMap() {
    using C = WCrossPlatformPaletteGrid;
    // Built on the first call and shared by all grids; it holds pointers to members, not values.
    static const BindingMapDestructor map{
        Prop(L"items", &C::items),
        Prop(L"selectedItems", &C::selectedItems),
        Prop(L"cellSize", &C::cellSize, CSize(16, 16)),
        Prop(L"spacing", &C::spacing),
        Prop(L"maxRows", &C::maxRows, 1),
        Prop(L"columnsCount", &C::columnsCount, 1),
        Prop(L"orientation", &C::orientation, L"default"),
        Prop(L"wrap", &C::wrap, 1),
        Prop(L"multiSelect", &C::multiSelect),
        Prop(L"cueText", &C::cueText),
        Prop(L"showControlBorders", &C::showControlBorders),
        Prop(L"scrollPosition", &C::scrollPosition),
        Event<void(TmsClr::OnSwatchClickData, bool*)>(L"onClick", &C::onClick),
        Event<void()>(L"onDoubleClick", &C::onDoubleClick),
        Event<void()>(L"onDeleteKey", &C::onDeleteKey),
        Event<void(WXmlNode)>(L"onBeginDrag", &C::onBeginDrag),
        PassiveEvent<void(DropDataPtr)>(L"onDragEnter", &C::onDragEnter),
        PassiveEvent<void()>(L"onDragLeave", &C::onDragLeave),
        PassiveEvent<void(DropDataPtr)>(L"onDragOver", &C::onDragOver),
        Event<void(DropDataPtr)>(L"onDrop", &C::onDrop),
        Event<void(WXmlNode, DropDataPtr&)>(L"onEyeDrop", &C::onEyeDrop),
    };
    return map;
}

// The delegate of each attribute determines how much work a change causes, from a new layout to
// scrolling. "multiSelect" has none, because its value is read at each press.
WCrossPlatformPaletteGrid::WCrossPlatformPaletteGrid(WCmnUI_GlobalItemProperties& properties)
    : Base(properties),
      items(MakeDelegate<&WCrossPlatformPaletteGrid::OnItemsChanged>(this)),
      selectedItems(MakeDelegate<&WCrossPlatformPaletteGrid::ScrollSelectionIntoView>(this)),
      cellSize(MakeDelegate<&WCrossPlatformPaletteGrid::InvalidateCellMetrics>(this)),
      spacing(MakeDelegate<&WCrossPlatformPaletteGrid::InvalidateCellMetrics>(this)),
      maxRows(MakeDelegate<&WCrossPlatformPaletteGrid::OnShapeChanged>(this)),
      columnsCount(MakeDelegate<&WCrossPlatformPaletteGrid::OnShapeChanged>(this)),
      orientation(MakeDelegate<&WCrossPlatformPaletteGrid::OnShapeChanged>(this)),
      wrap(MakeDelegate<&WCrossPlatformPaletteGrid::OnShapeChanged>(this)),
      cueText(MakeDelegate<&WCrossPlatformPaletteGrid::OnLookChanged>(this)),
      showControlBorders(MakeDelegate<&WCrossPlatformPaletteGrid::OnShapeChanged>(this)),
      scrollPosition(MakeDelegate<&WCrossPlatformPaletteGrid::ApplyBoundScrollPosition>(this)),
      mixinHost(std::make_unique<CrossplatformWindowLessItemMixinHost>(*this)),
      clickMixin(std::make_unique<Glazier::WMouseClickMixin>(*this)),
      handlerKey(WCmnUI_Guid::NewGuid().GetString()) {
    FillEventHandlers();
    // The button is created last, so it gets events first: a press on the button must not reach the grid.
    eyedropperButton = std::make_unique<Glazier::Button<Glazier::WCrossPlatformThing>>(
        mixinHost.get(), [this] { OpenEyedropperPopup(); }, false, Glazier::Style_GlyphButton,
        eyedropperIcon);
}

WCrossPlatformPaletteGrid::~WCrossPlatformPaletteGrid() {
    EndLifetime();
    // The handlers capture `this`, so they must be detached under the key with which
    // FillEventHandlers attached them.
    mixinHost->DetachEventListeners(handlerKey, IPlatformElement::EventHandlers());
}

void WCrossPlatformPaletteGrid::FillEventHandlers() {
    using Type = IPlatformElement::MouseTypeEvent;
    IPlatformElement::EventHandlers handlers;
    handlers.onKey = [this](const KeyEvent& event, EventResult&) {
        constexpr int released = 2;
        if (event.type == released) return;
        const auto hasCell = [this](const WXmlNode& swatch) {
            return cells.GetIndex(swatch.Attribute(L"@guid").GetString()) >= 0;
        };
        // No key is both Delete and an arrow. So once onDeleteKey has fired, which may destroy the
        // grid, the next line uses no member.
        if (event.key == VK_DELETE && DeselectHiddenCells(selectedItems, hasCell)) onDeleteKey.Fire();
        if (const CSize step = GetArrowStep(event.key); step != CSize()) SelectNeighbor(step);
    };
    handlers.onMouseMove = [this](const MouseEvent& event, EventResult& result) {
        const Alive alive = GetWeakThis();
        OnPointerMove(event);
        if (alive) clickMixin->MouseMixinHandle(event, result, Type::Move);
    };
    handlers.onMouseLeave = [this](const MouseEvent& event, EventResult& result) {
        OnPointerLeave();
        // When the pointer returns, the tooltip's data source must be filled again, because other palettes
        // use the same one.
        tooltipSwatch.reset();
        clickMixin->MouseMixinHandle(event, result, Type::Leave);
    };
    handlers.onButtonDown = [this](const MouseEvent& event, EventResult& result) {
        const Alive alive = GetWeakThis();
        // This press may show that the previous click was not the first half of a double click. The call
        // below then reports the previous click, whose swatch is still in `pressedSwatch`. RecordPress
        // overwrites `pressedSwatch`, so RecordPress must come afterwards.
        clickMixin->MouseMixinHandle(event, result, Type::Down);
        if (!alive) return;
        RecordPress({event.x, event.y});
        // A left press selects immediately if only one swatch can be selected. A press on a swatch
        // without an icon goes to OnButtonDown, which empties the selection. For other buttons
        // OnButtonDown does nothing, and the selection waits for OnMouseClick or OnMouseDragStart.
        const bool selectsAtOnce = event.button == leftButton && !GetMultiSelect() &&
                                   !pressedSwatch.Attribute(L"@icon").GetString().IsEmpty();
        selectsAtOnce ? SelectPressed() : OnButtonDown(event);
    };
    handlers.onButtonUp = [this](const MouseEvent& event, EventResult& result) {
        const Alive alive = GetWeakThis();
        // Runs before the mixin, so that a click handler already sees the selection reduced to one
        // swatch.
        OnButtonUp(event);
        if (alive) clickMixin->MouseMixinHandle(event, result, Type::Up);
        if (alive) ReturnFocusAfterGridUse(*this, onDeleteKey);
    };
    // `press` is a copy made here, so onButtonDown must be assigned before this handler.
    handlers.onDoubleClick = [this, press = handlers.onButtonDown](const MouseEvent& event,
                                                                   EventResult& result) {
        // If the second press hits another swatch, it counts as an ordinary press and not as part
        // of a double click.
        if (!IsSameSwatch(pressedSwatch, PickCell({event.x, event.y}))) return press(event, result);
        const Alive alive = GetWeakThis();
        RecordPress({event.x, event.y});
        // Must follow RecordPress, which sets `selectsPressed` to true.
        selectsPressed = SelectsAgain(event);
        if (selectsPressed && GetMultiSelect()) OnButtonDown(event);
        if (alive) clickMixin->MouseMixinHandle(event, result, Type::DoubleClick);
    };
    handlers.onWheel = [this](const MouseEvent& event, EventResult& result) {
        // The wheel event counts as handled even if the grid cannot scroll any further.
        result.SetHandled();
        const Alive alive = GetWeakThis();
        ScrollByWheel(event.wheelX, event.wheelY);
        // After scrolling, the pointer may be over another swatch.
        if (alive && IsInView({event.x, event.y})) OnPointerMove(event);
    };
    handlers.onDragEnter = [this](const DragEvent& event, EventResult& result) {
        OnDragEnterEvent(event, result);
    };
    handlers.onDragLeave = [this](EventResult& result) { OnDragLeaveEvent(result); };
    handlers.onDragOver = [this](const DragEvent& event, EventResult& result) {
        OnDragOverEvent(event, result);
    };
    handlers.onDrop = [this](const IPlatformElement::DropEvent& event, EventResult& result) {
        OnDropEvent(event, result);
    };
    mixinHost->AttachEventListeners(handlerKey, handlers);
}

// Delete is claimed only while onDeleteKey is bound; the arrow keys are claimed in any case.
bool WCrossPlatformPaletteGrid::WantsKey(unsigned key) {
    return UsesKey(Keys_Arrows | KeysIfBound(onDeleteKey, Keys_Delete), key);
}

// The element

int WCrossPlatformPaletteGrid::CreateItem(_ICmnUI_UIItemContainer& container) {
    SetForceRefresh(true);
    orientation.InitValue();
    PEHandle window;
    container.GetPlatformWindow(window);
    if (container.IsTouchbar()) {
        CreateInTouchbar(window);
    } else if (const auto& create = GetPlatformElementCreators().paletteGrid) {
        IPlatformPaletteGrid::RequestHandlers requests;
        IPlatformPaletteGrid::EventHandlers events;
        // Events reach the grid through the mixin host, which passes them to the eyedropper button
        // as well as to the handlers attached under `handlerKey`.
        events.element = mixinHost->RootEventHandlers();
        InitializeCommonHandlers(events.common, requests.common);
        events.common.onTooltip = [this](const IPlatformElement::TooltipEvent& event) {
            ShowTooltip(event.point, cells.IsInside(hoverCell) ? GetCellRect(hoverCell) : CRect());
        };
        requests.paint = [this](SkCanvas* canvas) { Paint(canvas); };
        element = create(window, requests, events);
    }
    // Without a suitable platform creator there is no element, and 0 reports the failure.
    if (!GetPlatformElement()) return 0;
    OnItemCreated();
    return Base::CreateItem(container);
}

// The palette asks for its data through callbacks. They all use the index of a swatch in `cells`,
// so the touchbar and the grid agree on what is selected.
void WCrossPlatformPaletteGrid::CreateInTouchbar(const PEHandle& window) {
    const auto& create = GetPlatformElementCreators().touchbarPalette;
    if (!create) return;
    TouchbarPalette palette;
    palette.getItemCount = [this] { return cells.GetSwatchCount(); };
    palette.getSelectedItem = [this] {
        return cells.GetIndex(
            GetSelectedItems().GetNode(L"descendant-or-self::itemData").Attribute(L"@guid").GetString());
    };
    palette.paintItem = [this](SkCanvas* canvas, int index, const CRect& rect) {
        const WXmlNode swatch = cells.GetSwatch(index);
        const Str name = swatch.Attribute(L"@image").GetString();
        const ImageList images = GetImageList();
        if (name.IsEmpty() || !images || swatch.Attribute(L"@guid").GetString() == L"CLR_TYPE_INVALID")
            return;
        if (const auto image = images->GetItem(name)) image->Draw(DCXCDC(canvas), rect, IImage::Picture);
    };
    // Sets a bare item without a container. Queries on the selection therefore have to include the
    // node itself.
    palette.onSelect = [this](int index) {
        if (const WXmlNode swatch = cells.GetSwatch(index); swatch.IsValid())
            SetSelectedItems(swatch.Clone(true));
    };
    touchbarElement = create(window, Str(GetGUID().GetString()), palette);
}

void WCrossPlatformPaletteGrid::DestroyItem() {
    // From here on GetPlatformElement returns null, so later requests to repaint or to move the
    // scroll bar do nothing.
    element.reset();
    touchbarElement.reset();
    Base::DestroyItem();
}

// At most one of the two elements exists, depending on the container. The pointer is null before
// CreateItem and after DestroyItem, and it remains owned by that element.
IPlatformElement* WCrossPlatformPaletteGrid::GetPlatformElement() {
    return element ? element->GetElement() : touchbarElement ? touchbarElement->GetElement() : nullptr;
}

void WCrossPlatformPaletteGrid::FixupFonts() {
    if (!touchbarElement) Base::FixupFonts();
}

void WCrossPlatformPaletteGrid::InvalidateGrid(bool erase) {
    if (IPlatformElement* const shown = GetPlatformElement()) shown->Invalidate(CRect(), erase);
}

void WCrossPlatformPaletteGrid::SetSelectedItems(WXmlNode selection) {
    // Assigning the binding can run handlers that destroy the grid. The marks are updated
    // afterwards, because MarkSelected reads the new selection.
    const Alive alive = GetWeakThis();
    selectedItems = selection;
    if (!alive) return;
    MarkSelected();
    InvalidateGrid(true);
}

// Layout

void WCrossPlatformPaletteGrid::OnItemsChanged() {
    ReadItems();
    // The size of the grid and its scroll bar depend on the number of lines.
    if (cells.CountLines(static_cast<int>(std::clamp(columnsCount.GetValue(), 1u, maxLines))) !=
        measuredLines)
        InvalidateParentLayout();
}

void WCrossPlatformPaletteGrid::ApplyOrientation() {
    coordinateSystem = CoordinateSystem::Get(PaletteHelpers::IsVertical(orientation, *this) ? 7 : 0);
}

// Depends on the orientation, so ApplyOrientation must run first. The margins are part of the
// conversion between element and content coordinates, so they also shift the cells.
void WCrossPlatformPaletteGrid::ComputeMargins() {
    margins = CRect();
    if (!GetWrap()) {  // leaves room for the eyedropper button
        if (RunsAcross())
            margins.right = GetPitch().cx;
        else
            margins.bottom = GetPitch().cy;
    } else if (showControlBorders == 1) {
        const Glazier::IMetrics& metrics = GetLayoutMetrics();
        margins = {metrics.ScaleH(1), metrics.ScaleV(1), metrics.ScaleH(1), metrics.ScaleV(1)};
    }
}

// Rows scroll vertically and need the width of a vertical bar; columns need the height of a
// horizontal one.
int WCrossPlatformPaletteGrid::GetScrollBarThickness() const {
    return scrollBarsEnabled ? GetSystemMetrics(RunsAcross() ? SM_CXVSCROLL : SM_CYHSCROLL) : 0;
}

LayoutProperties WCrossPlatformPaletteGrid::CalculateLayoutProperties(CMNUI_DOCK_POSITION) {
    if (touchbarElement || !IsItemVisible()) return {};
    ApplyOrientation();
    ComputeMargins();
    const CSize pitch = GetPitch(), gap = GetCellGap(), marginsSize = GetMarginsSize();
    LayoutProperties properties;
    properties.StretchHorizontally();
    properties.StretchVertically();
    if (!GetWrap()) {
        scrollBarsEnabled = false;
        // At least one cell with its gaps must fit. Only the length along the line has a preferred
        // value beyond that.
        properties.WidthAtLeast(gap.cx + pitch.cx);
        properties.HeightAtLeast(gap.cy + pitch.cy);
        (RunsAcross() ? properties.preferred.cx : properties.preferred.cy) =
            PaletteHelpers::GetPreferredLength(*this, Along(pitch), Along(properties.minimum));
        return properties;
    }
    const int columns = static_cast<int>(std::clamp(columnsCount.GetValue(), 1u, maxLines));
    int rows = static_cast<int>(std::clamp(maxRows.GetValue(), 1u, maxLines));
    measuredLines = cells.CountLines(columns);
    // "maxRows" is unsigned, so -1 arrives as a huge number that turns negative in this
    // conversion. The limit above has already made it 1000 rows.
    const bool isUnlimited = static_cast<int>(maxRows.GetValue()) < 0;
    // Pop-ups and unlimited grids shrink to their content: with "maxRows" 5 and 3 lines, a pop-up
    // shows 3 rows, while other grids keep the space for 5. An empty grid is not shrunk, so it
    // never gets 0 rows.
    if ((isUnlimited || PaletteHelpers::GetFrameKind(*this) == Glazier::FrameType::Popup) &&
        measuredLines > 0)
        rows = std::min(rows, measuredLines);
    // Must be set before the next line, because GetScrollBarThickness depends on it.
    scrollBarsEnabled = measuredLines > rows;
    // Example: 8 columns with a pitch of 20, margins of 2 in total, no scroll bar and a gap of 4
    // give 160 + 2 + 0 + 4 = 166.
    const int along = Along(pitch) * columns + Along(marginsSize) + GetScrollBarThickness() + Along(gap);
    const int across = Across(pitch) * rows + Across(marginsSize) + Across(gap);
    properties.SetFixed(RunsAcross() ? CSize(along, across) : CSize(across, along));
    return properties;
}

void WCrossPlatformPaletteGrid::PerformLayoutInRect(CRect rect, IWindowMover& mover) {
    Base::PerformLayoutInRect(rect, mover);
    const int width = rect.Width(), height = rect.Height();
    const int side = std::min(GetPitch().cx, GetPitch().cy);
    // The button takes the end of the line: with a width of 200 and a pitch of 20 by 24, it
    // extends from 180 to 200 over the full height. With "wrap", its rectangle is empty.
    eyedropperButton->ButtonSetRect(GetWrap()      ? CRect()
                                    : RunsAcross() ? CRect(width - side, 0, width, height)
                                                   : CRect(0, height - side, width, height),
                                    1, 1);
    const CSize formerView = viewportSize;
    RebuildLayout();
    // Scrolls to the selection only if the size of the view has changed, so that another layout
    // pass does not undo the user's scrolling. A grid that follows "scrollPosition" keeps to that
    // value instead.
    if (viewportSize != formerView && !FollowsScrollPosition()) ScrollSelectionIntoView();
}

// Rebuilding the layout may scroll the grid. The new position is not written to the attribute
// "scrollPosition". If the grid follows this attribute, the grid scrolls back to the attribute's value.
void WCrossPlatformPaletteGrid::RebuildLayout() {
    // The former value is restored, not false, so that a nested call does not end the protection
    // of the outer one.
    const bool former = std::exchange(isScrolledByLayout, true);
    WColorGrid::RebuildLayout();
    if (FollowsScrollPosition()) ApplyBoundScrollPosition();
    isScrolledByLayout = former;
}

// Scrolling

// Calculates the view from the layout rectangle, because the element may not have shown or hidden its scroll
// bar yet.
void WCrossPlatformPaletteGrid::GetViewRect(CRect& rect) {
    rect = CRect(CPoint(), GetLayoutRect().Size());
    (RunsAcross() ? rect.right : rect.bottom) -= GetScrollBarThickness();
}

void WCrossPlatformPaletteGrid::ShowScrollBar(bool visible, int mode) {
    // In the touchbar `element` is null, so this and the following scroll bar functions have no
    // bar to update.
    if (element) element->ShowScrollBar(visible, mode);
    InvalidateGrid(false);
}
void WCrossPlatformPaletteGrid::SetScrollBarRange(int extent) {
    if (element) element->SetScrollBarRange(extent);
}
void WCrossPlatformPaletteGrid::SetScrollBarLineStep(int step) {
    if (element) element->SetScrollBarLineStep(step);
}
void WCrossPlatformPaletteGrid::SetScrollBarPageStep(int step) {
    if (element) element->SetScrollBarPageStep(step);
}

void WCrossPlatformPaletteGrid::OnScrollPositionChanged(int position) {
    const Alive alive = GetWeakThis();
    if (FollowsScrollPosition() && scrollPosition.IsWritable() && !isScrolledByLayout)
        if (const double line = GetScrollPosition().y / unit.cy; line != scrollPosition)
            scrollPosition.WriteState(line);
    if (!alive) return;
    if (element) element->SetScrollBarPosition(position);
    InvalidateGrid(false);
}

void WCrossPlatformPaletteGrid::ApplyBoundScrollPosition() {
    // Converts lines back to pixels. A value that is not a number is ignored. The limits are
    // applied before the conversion to int, which a huge value would overflow.
    const double pixels = unit.cy * scrollPosition.GetValue();
    if (!std::isnan(pixels)) ScrollTo({0, static_cast<int>(std::clamp<double>(pixels, 0, contentExtent.cy))});
}

// Painting

void WCrossPlatformPaletteGrid::Paint(SkCanvas* canvas) {
    using Glazier::SchemeColorAt;
    const DCXCDC dc(canvas);
    Glazier::WGlazier painter(GetLayoutMetrics());
    CRect view;
    GetViewRect(view);
    const Theme::ARGB background = ItemGetBackgroundColor();
    if (showControlBorders == 1) {
        const Theme::ARGB field = SchemeColorAt(Glazier::Color_SwatchField);
        painter.DrawRectangleEx(dc, view, margins, SchemeColorAt(Glazier::Color_FieldBorder), field, field,
                                CRect());
        // Excludes the border at the top and bottom from painting. Otherwise swatches that are partly
        // scrolled away would cover it.
        for (const CRect& strip : {CRect(view.left, view.top, view.right, view.top + margins.top),
                                   CRect(view.left, view.bottom - margins.bottom, view.right, view.bottom)})
            canvas->clipRect(SkiaUtility::CRectToSkRect(strip), SkClipOp::kDifference, false);
    } else {
        painter.FillSolidRect(dc, view, background);
    }
    // The clipping set for the border remains in effect for everything painted from here on.
    PaintGrid(dc);
    if (!GetWrap()) {
        // Painted after the swatches, because swatches scrolled under the button would otherwise
        // show around it.
        painter.FillSolidRect(dc, eyedropperButton->GetThingRect(), background);
        eyedropperButton->PaintThing(dc);
    }
    if (RunsAcross() && !cueText->IsEmpty())
        painter.DrawUIText(dc, cueText, view, Glazier::Font_Cue, SchemeColorAt(Glazier::Color_Cue), 48, 3,
                           true);
}

// Clicks

bool WCrossPlatformPaletteGrid::IsInView(CPoint point) {
    CRect view;
    GetViewRect(view);
    // Removing the margins also excludes the border and the strip with the eyedropper button.
    // Points exactly on the remaining edges count as inside.
    view.DeflateRect(margins.left, margins.top, margins.right, margins.bottom);
    return point.x >= view.left && point.x <= view.right && point.y >= view.top && point.y <= view.bottom;
}

WXmlNode WCrossPlatformPaletteGrid::PickCell(CPoint point) {
    const PaletteCell cell = HitTest(ToContent(point));
    if (!element || !IsInView(point)) return {};
    // Works on a clone, because the attributes added below must not end up in the items.
    const WXmlNode swatch = cells.GetNode(cell).Clone(true);
    if (!swatch.IsValid()) return {};
    CRect rect = element->GetElement()->ClientToScreen(GetCellRect(cell));
    // Moves the top down by a quarter of the cell height, 4 pixels for a height of 16. "clickPt"
    // is therefore derived from the cell and is not the position of the pointer.
    rect.top += cellSize->cy / 4;
    swatch.Attribute(L"@cellRect").SetRect(rect);
    swatch.Attribute(L"@clickPt").SetPoint(rect.TopLeft());
    return swatch;
}

// Replaces both parts of the press state together. If the press missed the swatches,
// `pressedSwatch` becomes invalid, and OnMouseClick then reports the click as not handled.
void WCrossPlatformPaletteGrid::RecordPress(CPoint point) {
    pressedSwatch = PickCell(point);
    selectsPressed = true;
}

// Whether the second press of a double click changes the selection.
bool WCrossPlatformPaletteGrid::SelectsAgain(const MouseEvent& event) {
    constexpr auto extending = static_cast<uint32_t>(ControlModifier::Other) | kShiftModifier;
    const WXmlNodeList selected = GetSelectedItems().GetNodes(L"descendant-or-self::itemData");
    const bool isOnlySelected = selected.Count() == 1 && IsSameSwatch(selected[0], pressedSwatch);
    // Here one of the extending modifiers is enough, whereas OnButtonDown requires an exact match.
    return !pressedSwatch.Attribute(L"@icon").GetString().IsEmpty() &&
           TmsControls::SelectsAgain(isOnlySelected, GetMultiSelect() && event.modifiers & extending);
}

// Selects the pressed swatch, at most once for each press. With "multiSelect", does nothing, because
// OnButtonDown and OnButtonUp change the selection.
void WCrossPlatformPaletteGrid::SelectPressed() {
    // The flag is cleared first, so the press is used up even with "multiSelect".
    if (!std::exchange(selectsPressed, false) || GetMultiSelect()) return;
    if (!pressedSwatch.Attribute(L"@icon").GetString().IsEmpty())
        SetSelectedItems(pressedSwatch.Clone(true));
    else if (pressedSwatch.IsValid())
        LogFault(L"the swatch \"" + pressedSwatch.Attribute(L"@guid").GetString() +
                 L"\" cannot be selected, because it has no \"icon\"");
}

bool WCrossPlatformPaletteGrid::OnMouseClick(CPoint, unsigned flags) {
    // Copies the swatch, because the handlers called below may lead to a new press state.
    const WXmlNode swatch = pressedSwatch.Clone(true);
    if (!swatch.IsValid()) return false;
    const Alive alive = GetWeakThis();
    // Selects before onClick fires, so that its handler finds the new selection. For a double
    // click, onClick comes first and onDoubleClick second; only onClick determines the return
    // value.
    SelectPressed();
    const bool handled = alive && PaletteHelpers::FireClick(onClick, {swatch, flags, PopupGetOwnerWindow()});
    if (alive && flags & Glazier::WMouseClickMixin::DoubleClick && onDoubleClick.GetEventBind()->IsBound())
        onDoubleClick.Fire();
    return handled;
}

void WCrossPlatformPaletteGrid::OnMouseDragStart(CPoint point) {
    if (!IsInView(point)) return;
    // Otherwise releasing the button after the drag could deselect the other swatches that were
    // dragged along.
    collapsingCell = {};
    const WXmlNode swatch = pressedSwatch.Clone(true);
    const Alive alive = GetWeakThis();
    SelectPressed();
    if (alive) onBeginDrag.FireAs<void(WXmlNode)>(swatch);
    if (alive) ReturnFocusAfterGridUse(*this, onDeleteKey);
}

void WCrossPlatformPaletteGrid::ShowCellTooltip(CPoint contentPoint) {
    const bool isButton = IsButtonHot();
    const WXmlNode swatch = isButton ? WXmlNode() : cells.GetNode(HitTest(contentPoint));
    // Called on each pointer move, so it stops here while the pointer stays on the same swatch or
    // button.
    if (swatch == tooltipSwatch && isButton == isButtonTooltip) return;
    tooltipSwatch = swatch;
    isButtonTooltip = isButton;
    HideTooltip();
    Str text = PaletteHelpers::DescribeSwatch(swatch, GetImageList(), GetDataContext());
    if (isButton) GetCaptionText(text);
    SetToolTip(text);
}

// The owner of the pop-up

void WCrossPlatformPaletteGrid::PopupGiveOwnerFocus() {
    if (element) element->GetElement()->SetFocus(0);
}

CRect WCrossPlatformPaletteGrid::PopupGetOwnerWindowRect() {
    // The pop-up belongs to the eyedropper button, so its owner rectangle is that of the button
    // and not of the whole grid.
    return element ? element->GetElement()->ClientToScreen(eyedropperButton->GetThingRect()) : CRect();
}

}  // namespace Framework::UI::Experimental
