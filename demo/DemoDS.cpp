/*
 * Connects the properties of the user interface to the active drawing, its view and the tool
 * settings. Getters for the outline and fill read the first selected shape, or the tool settings
 * if nothing is selected. Their setters store the new value in the tool settings and also apply it
 * to all selected shapes. Without a selection they notify the listeners themselves;
 * OnSelectionChanged announces everything that depends on the selection, and OnZoomChanged does so
 * for the zoom. Several properties are different forms of one value, such as a text and a row of a
 * list, and pass through the same setter.
 */
#include "demo/DemoDS.h"

#include <algorithm>
#include <cmath>

#include "core/Customize.h"
#include "core/IFrameWrkMgr.h"
#include "demo/Choices.h"
#include "demo/Commands.h"
#include "demo/Document.h"
#include "demo/Documents.h"
#include "frames/IUserInterfaceMgr.h"
#include "platform/bindery/provider.h"
#include "platform/glazier/theme.h"
#include "platform/utils/units.h"

static DataSourceFactory<DemoDS> demoDSFactory(L"frame");

namespace {

// Indexed by the value of ToolSettings::Tool, in GetTool as well as in SetTool, so the order must
// match that enumeration.
constexpr const wchar_t* toolNames[] = {L"select", L"rectangle", L"ellipse", L"line", L"pencil"};
// Shapes are measured in units of 1/96 inch, while the properties for place, size and outline
// width are in inches: 1.5 inches are 144 units.
constexpr float perInch = 96;

}  // namespace

void DemoDS::FillDataSourceMap() {
    RegisterMethod<&DemoDS::OnStartUp>(L"OnStartUp");
    RegisterMethod<&DemoDS::OnNewDrawing>(L"OnNewDrawing");
    RegisterMethod<&DemoDS::OnOptionsClosed>(L"OnOptionsClosed");
    // The setters give their answer by changing `effect` in the object that was written, not
    // through the getter. Dragging only asks for the effect, while dropping opens the data.
    RegisterReadWriteProperty<&DemoDS::GetDrop, &DemoDS::OnDragOver>(L"DragOver");
    RegisterReadWriteProperty<&DemoDS::GetDrop, &DemoDS::OnDrop>(L"Drop");
    RegisterProperty<&DemoDS::GetArrangement>(L"Arrangement");
    RegisterStringProperty<&DemoDS::GetTool, &DemoDS::SetTool>(L"Tool");
    // DemoUI.xml does not use the file name, but the scripts in demo/check read it.
    RegisterStringProperty<&DemoDS::GetFile>(L"File");
    RegisterIntProperty<&DemoDS::HasDarkColors, &DemoDS::SetDarkColors>(L"DarkColors");
    RegisterIntProperty<&DemoDS::IsCustomizing, &DemoDS::SetCustomizing>(L"Customizing");
    RegisterIntProperty<&DemoDS::HasSelection>(L"HasSelection");
    RegisterIntProperty<&DemoDS::GetShapeCount>(L"ShapeCount");
    RegisterReadWriteProperty<&DemoDS::GetSide<0>, &DemoDS::SetSide<0>>(L"Left");
    RegisterReadWriteProperty<&DemoDS::GetSide<1>, &DemoDS::SetSide<1>>(L"Top");
    RegisterReadWriteProperty<&DemoDS::GetSide<2>, &DemoDS::SetSide<2>>(L"Width");
    RegisterReadWriteProperty<&DemoDS::GetSide<3>, &DemoDS::SetSide<3>>(L"Height");
    RegisterReadWriteProperty<&DemoDS::GetOutlineWidth, &DemoDS::SetOutlineWidth>(L"OutlineWidth");
    RegisterIntProperty<&DemoDS::GetOpacity, &DemoDS::SetOpacity>(L"Opacity");
    RegisterIntProperty<&DemoDS::Differs<&Shape::width>>(L"OutlineWidthDiffers");
    RegisterIntProperty<&DemoDS::Differs<&Shape::opacity>>(L"OpacityDiffers");
    RegisterIntProperty<&DemoDS::Differs<&Shape::outlineStyle>>(L"OutlineStyleDiffers");
    RegisterStringProperty<&DemoDS::GetOutlineStyle, &DemoDS::SetOutlineStyle>(L"OutlineStyle");
    RegisterStringProperty<&DemoDS::GetOutlineStylePreview, &DemoDS::SetOutlineStylePreview>(
        L"OutlineStylePreview");
    RegisterProperty<&DemoDS::GetOutlineStyles>(L"OutlineStyles");
    RegisterReadWriteProperty<&DemoDS::GetOutlineStyleCell, &DemoDS::SetOutlineStyleCell>(
        L"OutlineStyleCell");
    // Reads the same cell as OutlineStyleCell, but writing to it calls a different method.
    RegisterReadWriteProperty<&DemoDS::GetOutlineStyleCell, &DemoDS::ShowOutlineStyleCell>(
        L"OutlineStyleShown");
    RegisterMethod<&DemoDS::HideOutlineStyleCell>(L"HideOutlineStyle");
    RegisterStringProperty<&DemoDS::GetColor<true>, &DemoDS::SetColor<true>>(L"Fill");
    RegisterStringProperty<&DemoDS::GetColor<false>, &DemoDS::SetColor<false>>(L"Outline");
    RegisterProperty<&DemoDS::GetSwatches<true>>(L"FillSwatches");
    RegisterProperty<&DemoDS::GetSwatches<false>>(L"OutlineSwatches");
    RegisterReadWriteProperty<&DemoDS::GetSwatch<true>, &DemoDS::SetSwatch<true>>(L"FillSwatch");
    RegisterReadWriteProperty<&DemoDS::GetSwatch<false>, &DemoDS::SetSwatch<false>>(L"OutlineSwatch");
    RegisterProperty<&DemoDS::GetImages>(L"Images");
    RegisterIntProperty<&DemoDS::GetAnchor, &DemoDS::SetAnchor>(L"Anchor");
    RegisterStringProperty<&DemoDS::GetZoom, &DemoDS::SetZoom>(L"Zoom");
    RegisterProperty<&DemoDS::GetZoomRows>(L"ZoomRows");
    RegisterReadWriteProperty<&DemoDS::GetZoomRow, &DemoDS::SetZoomRow>(L"ZoomRow");
    RegisterReadWriteProperty<&DemoDS::GetZoomLevel, &DemoDS::SetZoomLevel>(L"ZoomLevel");
}

void DemoDS::OnStartUp() { CreateCommandItems(); }

void DemoDS::OnNewDrawing(WCmnUI_Guid host, CPoint) { Documents::Get().Open(Str(), host.GetString()); }

void DemoDS::OnDragOver(Framework::DropDataPtr drop) { drop->effect = Documents::GetDropEffect(drop->data); }
void DemoDS::OnDrop(Framework::DropDataPtr drop) { drop->effect = Documents::Get().OpenDropped(drop->data); }

// A property that reads the selection or the active drawing has to be listed here under its
// registered name, or controls would keep showing the value of the former selection.
void DemoDS::OnSelectionChanged() {
    UpdateListeners(
        L"HasSelection,ShapeCount,Left,Top,Width,Height,OutlineWidth,OutlineStyle,Opacity,Fill,Outline,File,"
        L"FillSwatch,OutlineSwatch,OutlineStyleCell,OutlineWidthDiffers,OpacityDiffers,OutlineStyleDiffers");
}
// All four are forms of the same zoom, so they are announced together.
void DemoDS::OnZoomChanged() { UpdateListeners(L"Zoom,ZoomRows,ZoomRow,ZoomLevel"); }

// Returns null if no document is active.
Drawing* DemoDS::GetDrawing() {
    Document* document = Documents::Get().GetActive();
    return document ? &document->GetDrawing() : nullptr;
}
// Returns the first selected shape, which stands for the whole selection, or null without a
// drawing or a selection. The pointer leads into the drawing's list, so don't keep it while shapes
// are added or removed.
const Shape* DemoDS::GetShape() {
    const Drawing* drawing = GetDrawing();
    return drawing && !drawing->GetSelection().empty()
               ? &drawing->GetShapes()[drawing->GetSelection().front()]
               : nullptr;
}
// A held slider, arrow button or key sets many values. They are joined into one step that can be undone.
void DemoDS::ChangeSelection(const wchar_t* what, const std::function<void(Shape&)>& change) {
    // The number of the last press is part of the name, so changes during one press share a name
    // and the next press starts a new one. The word in front keeps, say, a change of width apart
    // from a change of opacity.
    const Str name = Str::Format(L"%ls %u", what, TmsWindows::GetLastPress().number);
    // GetKeyState returns a negative value while a key or button is down.
    bool isHeld = GetKeyState(VK_LBUTTON) < 0;
    // Checks Page Up, Page Down, End, Home and the arrow keys.
    for (int key = VK_PRIOR; key <= VK_DOWN; ++key) isHeld |= GetKeyState(key) < 0;
    // The drawing is not checked here, so callers must first make sure that there is a selected
    // shape.
    GetDrawing()->ChangeSelection(name.c_str(), change, isHeld);
}
int DemoDS::HasSelection() const { return GetShape() != nullptr; }
// Tells whether the selected shapes have different values for `part`, by comparing each with the
// first: widths of 1, 1 and 3 differ. Setters need this too, since a value equal to the first
// shape's may still be new for the others.
template <auto part>
int DemoDS::Differs() const {
    const Shape* const first = GetShape();
    if (!first) return false;
    const Drawing& drawing = *GetDrawing();
    return std::ranges::any_of(drawing.GetSelection(), [&](size_t index) {
        return drawing.GetShapes()[index].*part != first->*part;
    });
}
int DemoDS::GetShapeCount() const {
    const Drawing* drawing = GetDrawing();
    return drawing ? static_cast<int>(drawing->GetShapes().size()) : 0;
}

// Returns the name under which the main frame's layout is saved. In single-document mode, the frame has a
// different layout with its own name.
WCmnUI_Guid DemoDS::GetArrangement() {
    return GetDataContext()->GetUIMgr()->IsSDIMode() ? L"frame-without-drawings" : L"frame";
}

TmsStringT<wchar_t> DemoDS::GetTool() const { return toolNames[Documents::Get().GetTools().tool]; }
void DemoDS::SetTool(Str tool) {
    // The position in the array is the value of the tool, so "ellipse" becomes 2. An unknown name
    // changes nothing.
    const auto found = std::find_if(std::begin(toolNames), std::end(toolNames),
                                    [&](const wchar_t* name) { return tool == name; });
    if (found == std::end(toolNames)) return;
    Documents::Get().GetTools().tool = static_cast<ToolSettings::Tool>(found - std::begin(toolNames));
    UpdateListeners(L"Tool");
}

int DemoDS::HasDarkColors() const { return Glazier::Schemes().IsDark(); }
void DemoDS::SetDarkColors(int dark) { Documents::Get().SetDarkColors(dark != 0); }

void DemoDS::SetCustomizing(int on) {
    isCustomizing = on != 0;
    Framework::Internal::Customize().SetCustomizeMode(isCustomizing);
    UpdateListeners(L"Customizing");
}

TmsStringT<wchar_t> DemoDS::GetFile() const {
    const Drawing* drawing = GetDrawing();
    return drawing ? drawing->GetPath() : Str();
}

// The place and size of the selection

void DemoDS::SetAnchor(int newAnchor) {
    anchor = newAnchor;
    UpdateListeners(L"Anchor,Left,Top");
}

template <int side>
double DemoDS::GetSide() const {
    const Drawing* drawing = GetDrawing();
    if (!drawing || drawing->GetSelection().empty()) return 0;
    const SkRect rect = drawing->GetSelectionRect();
    // Half of the column or row number is the fraction of the size to add. With a left edge at 96,
    // a width of 192 and anchor 4, the first value is 96 + 192 * 1 / 2 = 192, which is returned as
    // 2 inches.
    const float sides[] = {rect.left() + rect.width() * static_cast<float>(anchor % 3) / 2,
                           rect.top() + rect.height() * static_cast<float>(anchor / 3) / 2, rect.width(),
                           rect.height()};
    return sides[side] / perInch;
}
// Moves the selection, or resizes it around its anchor: a corner, the middle of a side, or the center.
template <int side>
void DemoDS::SetSide(double length) {
    // The sides are numbered left, top, width, height, so from 2 on they are sizes, and odd
    // numbers belong to the vertical axis.
    constexpr bool isSize = side >= 2;
    constexpr int axis = side % 2;
    Drawing* drawing = GetDrawing();
    const float value = static_cast<float>(length * perInch),
                former = static_cast<float>(GetSide<side>() * perInch);
    // Converting between inches and float units can leave tiny differences. The tolerance keeps a
    // field that writes back its own value from adding a step to undo.
    if (!drawing || drawing->GetSelection().empty() || std::abs(former - value) < 0.001f) return;
    if (isSize && value <= 0) return UpdateListeners(L"Width,Height");  // shows the present value again
    // Taken before the change, because all shapes must be stretched relative to the same original
    // rectangle.
    const SkRect rect = drawing->GetSelectionRect();
    const SkVector size = {rect.width(), rect.height()};
    // A new position shifts everything by the difference, whichever anchor is set. A new size also
    // needs a shift, unless the anchor is at the left or top edge of the axis concerned.
    SkVector newSize = size, by = {0, 0};
    if (isSize) (axis ? newSize.fY : newSize.fX) = value;
    // The position of the anchor along this axis: 0 at the left or top edge of the selection, 0.5 in the
    // middle, 1 at the right or bottom edge.
    const float part = static_cast<float>(axis ? anchor / 3 : anchor % 3) / 2;
    (axis ? by.fY : by.fX) = isSize ? (former - value) * part : value - former;
    ChangeSelection(L"side", [&](Shape& shape) {
        // Stretches from the top left corner first, then shifts the points so that the anchor
        // returns to its place. With anchor 5, a width going from 192 to 96 pulls the right edge
        // 96 to the left, and the shift of (192 - 96) * 1 = 96 brings it back.
        if (isSize) shape.Stretch({rect.left(), rect.top()}, size, newSize);
        for (SkPoint& point : shape.points) point += by;
    });
}

double DemoDS::GetOutlineWidth() const {
    const Shape* shape = GetShape();
    return (shape ? shape->width : Documents::Get().GetTools().width) / perInch;
}
void DemoDS::SetOutlineWidth(double width) {
    // Negative widths become 0.
    const float value = static_cast<float>(std::max(width, 0.0) * perInch);
    // Compares with a tolerance because the present width has been divided and multiplied again.
    // If the first shape already has this width but others don't, the value is still applied.
    if (std::abs(value - GetOutlineWidth() * perInch) < 0.001 && !Differs<&Shape::width>()) return;
    // Done with a selection as well, so the tools take over the width last chosen.
    Documents::Get().GetTools().width = value;
    if (GetShape())
        ChangeSelection(L"width", [&](Shape& shape) { shape.width = value; });
    else
        UpdateListeners(L"OutlineWidth");
}

int DemoDS::GetOpacity() const {
    const Shape* shape = GetShape();
    return shape ? shape->opacity : Documents::Get().GetTools().opacity;
}
void DemoDS::SetOpacity(int percent) {
    // Values outside the range are moved to its nearest end, so 150 becomes 100, which is then
    // compared and stored.
    const int value = std::clamp(percent, 0, 100);
    if (value == GetOpacity() && !Differs<&Shape::opacity>()) return;
    Documents::Get().GetTools().opacity = value;
    if (GetShape())
        ChangeSelection(L"opacity", [&](Shape& shape) { shape.opacity = value; });
    else
        UpdateListeners(L"Opacity");
}

TmsStringT<wchar_t> DemoDS::GetOutlineStyle() const {
    const Shape* shape = GetShape();
    return GetNameOf(shape ? shape->outlineStyle : Documents::Get().GetTools().outlineStyle);
}
void DemoDS::SetOutlineStyle(Str name) {
    // An unknown name gives no style and is ignored.
    const std::optional<OutlineStyle> style = FindOutlineStyle(name);
    if (!style || (name == GetOutlineStyle() && !Differs<&Shape::outlineStyle>())) return;
    Documents::Get().GetTools().outlineStyle = *style;
    // Calls the drawing directly instead of the helper with the press number, because a style is
    // picked in one go and has no series of changes to join. The colors below do the same.
    if (GetShape())
        GetDrawing()->ChangeSelection(L"", [&](Shape& shape) { shape.outlineStyle = *style; });
    else
        UpdateListeners(L"OutlineStyle,OutlineStyleCell");
}
WCmnUI_List DemoDS::GetOutlineStyles() const { return Choices::GetOutlineStyles(); }
WCmnUI_ListItem DemoDS::GetOutlineStyleCell() const {
    // The search uses the name of the present style. Its result is dereferenced directly, so the
    // list must contain an item for each outline style.
    WCmnUI_List styles = Choices::GetOutlineStyles();  // a copy, because FindByDataString is not const
    return *styles.FindByDataString(GetOutlineStyle(), true);
}
void DemoDS::SetOutlineStylePreview(Str name) {
    outlineStylePreview = name;
    // Only passes the style on for a preview; neither the shapes nor the tool settings are changed
    // here.
    Documents::Get().Preview(FindOutlineStyle(name));
}

// Colors

template <bool fill>
TmsStringT<wchar_t> DemoDS::GetColor() const {
    constexpr SkColor Shape::*part = fill ? &Shape::fill : &Shape::outline;
    const ToolSettings& tools = Documents::Get().GetTools();
    SkColor color = fill ? tools.fill : tools.outline;
    if (const Shape* shape = GetShape()) {
        const Drawing& drawing = *GetDrawing();
        color = shape->*part;
        // Selected shapes with different colors have no common value, so the result is an empty
        // text. SetColor therefore needs no call of Differs: neither "none" nor a color code
        // equals the empty text, and the new color is applied to all of them.
        for (const size_t index : drawing.GetSelection())
            if (drawing.GetShapes()[index].*part != color) return {};
    }
    // A color with an alpha of 0 is called "none". Otherwise the alpha is cut off, so 0xFF3B78C2
    // becomes #3B78C2.
    return SkColorGetA(color) ? Str::Format(L"#%06X", color & 0xFFFFFF) : Str(L"none");
}
template <bool fill>
void DemoDS::SetColor(Str text) {
    // Apart from "none", only texts with seven characters are accepted, the length of # and six
    // digits.
    if (text == GetColor<fill>() || (text != L"none" && text.GetLength() != 7)) return;
    // The conversion skips the # and adds full alpha, so #D9534F gives 0xFF'D9534F, the opposite
    // of what GetColor does.
    const SkColor color =
        text == L"none" ? SK_ColorTRANSPARENT
                        : 0xFF000000 | static_cast<SkColor>(std::wcstoul(text.c_str() + 1, nullptr, 16));
    ToolSettings& tools = Documents::Get().GetTools();
    (fill ? tools.fill : tools.outline) = color;
    if (GetShape())
        GetDrawing()->ChangeSelection(L"",
                                      [&](Shape& shape) { (fill ? shape.fill : shape.outline) = color; });
    else
        UpdateListeners(fill ? L"Fill,FillSwatch" : L"Outline,OutlineSwatch");
}

template <bool fill>
WXmlNode DemoDS::GetSwatches() const {
    return Choices::GetSwatches(fill ? L"demo-fill" : L"demo-outline");
}
template <bool fill>
WXmlNode DemoDS::GetSwatch() const {
    return Choices::ToRow(GetColor<fill>());
}
// Goes through SetColor, so a chosen swatch follows the same rules as a typed color.
template <bool fill>
void DemoDS::SetSwatch(WXmlNode chosen) {
    SetColor<fill>(Choices::ToName(chosen));
}

// Zoom

DrawingView* DemoDS::GetView() {
    Document* document = Documents::Get().GetActive();
    return document ? &document->GetView() : nullptr;
}

// Returns 0 if there is no view, which GetZoom turns into an empty text.
int DemoDS::GetZoomPercent() const {
    const DrawingView* view = GetView();
    return view ? static_cast<int>(std::lround(view->GetZoom() * 100)) : 0;
}
TmsStringT<wchar_t> DemoDS::GetZoom() const {
    const int percent = GetZoomPercent();
    return percent ? Str::Format(L"%d%%", percent) : Str();
}
void DemoDS::SetZoom(Str percent) {
    double value = 0;
    const bool isNumber = WUnit().GetValueFromText(TmsUnit_Percent, percent, value) && value > 0;
    // The shown text is rounded, so a zoom of 1.254 reads 125%. Confirming that text unchanged
    // must not set the zoom to 1.25, hence the comparison with GetZoom.
    if (DrawingView* view = GetView(); view && isNumber && percent != GetZoom()) view->ZoomTo(value / 100);
    OnZoomChanged();  // after an invalid input, the field shows the present zoom again
}

WXmlNode DemoDS::GetZoomRows() const { return Choices::GetZooms(GetZoomPercent()); }
WXmlNode DemoDS::GetZoomRow() const { return Choices::ToRow(GetZoom()); }
// Uses the text of the row, so choosing from the list works like typing the percentage.
void DemoDS::SetZoomRow(WXmlNode chosen) { SetZoom(Choices::ToText(chosen)); }

// Maps the zoom to a scale from 0 at the least to 100 at the largest zoom. The scale is
// logarithmic, so equal steps multiply the zoom by equal factors. If the limits were 0.1 and 10, a
// zoom of 1 would be at level 50.
double DemoDS::GetZoomLevel() const {
    const DrawingView* view = GetView();
    constexpr double least = DrawingView::leastZoom;
    return view ? 100 * std::log(view->GetZoom() / least) / std::log(DrawingView::largestZoom / least) : 0;
}
// The inverse of GetZoomLevel, so the two formulas must be changed together. Level 0 gives the
// least zoom and 100 the largest. Without a view, nothing happens.
void DemoDS::SetZoomLevel(double level) {
    constexpr double least = DrawingView::leastZoom;
    if (DrawingView* view = GetView())
        view->ZoomTo(least * std::pow(DrawingView::largestZoom / least, level / 100));
}
