#pragma once

#include <optional>

#include "demo/Drawing.h"
#include "platform/clipboard.h"
#include "platform/display/pen.h"
#include "platform/host.h"
#include "xplatform/DocumentView.h"

// The current tool, and the colors and lines of new shapes.
struct ToolSettings {
    enum Tool { Select, Rectangle, Ellipse, Line, Pencil };

    Tool tool = Select;
    SkColor fill = SkColorSetRGB(0x8F, 0xC7, 0xF0);
    SkColor outline = SkColorSetRGB(0x20, 0x30, 0x3F);
    float width = 2;
    OutlineStyle outlineStyle = OutlineStyle::Solid;
    int opacity = 100;
};

// Shows a drawing, and changes it with the mouse, a pen or keys.
class DrawingView : public ITamsoCmn_View {
public:
    DrawingView(Drawing& drawing, ToolSettings& tools, IDataContext* context);
    ~DrawingView() override;

    Framework::PEHandle Create(Framework::PEHandle parent);
    void Destroy();
    HWND GetWindow() const { return view.GetSafeHwnd().GetWindow(); }
    void Focus() { view.SetFocus(); }
    bool IsDrawing() const { return drag == Drag::Draw; }
    void Finish() {  // ends drawing or dragging
        if (drag != Drag::None) OnRelease();
    }
    // Returns a function that paints the selected shapes as they are now, or all shapes if no selected shape
    // is visible. Leaves out hidden shapes.
    std::function<SkBitmap()> GetPicture() const;

    std::function<DWORD(const TmsClip::DataPtr&)> onDragOver, onDrop;  // return the drop effect

    // ITamsoCmn_View
    IDataContext* GetDataContext() override { return context; }

    Drawing& GetDrawing() { return drawing; }
    double GetZoom() const { return zoom; }
    void ZoomBy(double factor);  // around the center of the view
    void ZoomTo(double newZoom);
    void ZoomToFit();

    // Values of a scroll bar, in pixels.
    struct Scroll {
        double position, page, range;
    };
    Scroll GetScroll(bool isDown) const;
    // While the user holds the scroll bar, its range stays the same.
    void ScrollTo(bool isDown, double position, bool isHeld);
    // Called after zooming and scrolling, and when the range of the scroll bars may have changed.
    std::function<void()> onVisibleAreaChanged;

    static constexpr double leastZoom = 1.0 / 64, largestZoom = 64;
    void OnDrawingChanged(const SkRect& changed);
    void OnSchemeChanged() { RepaintAll(); }
    // Shows the selection with this outline style. nullopt ends the preview.
    void Preview(std::optional<OutlineStyle> style);

private:
    static constexpr float handleSize = 4;
    enum class Drag { None, Draw, Erase, Move, Resize, SelectArea, Pan };
    struct HeldCorner {
        SkPoint opposite;
        SkVector from;  // from the opposite corner to the dragged corner, as they were before the drag
        std::vector<Shape> shapes;  // the selected shapes before the drag
    };
    struct SelectionFrame {
        SkRect rect;  // in drawing coordinates
        bool hasHandles;
        bool operator==(const SelectionFrame&) const = default;
    };

    void ConnectHandlers();
    void Paint(const Framework::DCXCDC& dc);
    void PaintSelection(SkCanvas& canvas) const;
    void OnPress(UINT keys, CPoint point);
    void OnMove(CPoint point) {
        if (point != lastPixel) DragTo(point);
    }
    void DragTo(CPoint point);
    void OnRelease();
    Framework::UI::PenFakeMouse OnPen(const PenState& now);
    bool OnGesture(Framework::Gesture gesture);
    bool IsPenAtWork() const {
        return drag == Drag::Erase || (drag == Drag::Draw && !sketch.pressures.empty());
    }
    void ExtendStroke(SkPoint at);
    void EraseTo(SkPoint at);
    void ResizeTo(SkPoint at);
    void OnKey(UINT key);
    bool OnWheel(const Framework::UI::IPlatformElement::MouseEvent& event);
    void Cancel();
    std::vector<Shape> GetSelected() const;
    void PressWithSelectTool(UINT keys, SkPoint at);
    void ZoomAt(SkPoint onScreen, double newZoom);
    void ScrollBy(float dx, float dy);  // pixels
    void NotifyVisibleAreaChanged();
    float GetDensity() const;  // the display scale: 1 at 96 dpi
    float GetScale() const { return static_cast<float>(zoom) * GetDensity(); }
    // The handles extend at most this far beyond the selection. In pixels.
    float GetHandleMargin() const { return (handleSize + 2) * GetDensity(); }
    SkRect GetVisible() const;
    const std::vector<SkRect>& GetShapeBounds() const;
    SkRect GetScrollArea() const;  // the area that can be scrolled to
    std::optional<SelectionFrame> GetSelectionFrame() const;
    int FindHandle(SkPoint onScreen) const;  // 0 to 3: a corner of the selection; -1: none
    SkPoint ToDrawing(SkPoint point) const;
    SkPoint ToDrawing(CPoint point) const { return ToDrawing(SkiaUtility::CPointToSkPoint(point)); }
    SkPoint ToDrawing(const PenState& onDesktop) const;
    CPoint ToView(CPoint onDesktop) const;
    SkRect ToScreen(const SkRect& rect) const;
    CSize GetSize() const;
    void Repaint(const SkRect& inDrawing);
    void RepaintPixels(const SkRect& pixels);
    void RepaintFrame(const SkRect& inDrawing);
    void RepaintAll() { view.Invalidate(0); }

    Drawing& drawing;
    ToolSettings& tools;
    IDataContext* context;
    Framework::UI::Experimental::WDocumentView view;
    double zoom = 1;            // 1: 100 %
    bool isZoomedToFit = true;  // until the user zooms or scrolls
    SkPoint origin{-20, -20};   // point of the drawing at the view's top left corner
    Drag drag = Drag::None;
    SkPoint start{0, 0}, last{0, 0};  // positions of the pointer during a drag, in drawing coordinates
    CPoint lastPixel;
    HeldCorner corner;              // used while a corner of the selection is dragged
    std::optional<size_t> clicked;  // on release, only this shape is selected, unless the pointer has moved
    PenState pen;
    Shape sketch;  // the shape that is being drawn
    std::optional<OutlineStyle> preview;
    std::optional<SelectionFrame> frame;  // the selection frame after the last change of the drawing
    SkRect area = SkRect::MakeEmpty();
    // `shapeBounds` and `contents` are calculated only when needed.
    mutable std::optional<std::vector<SkRect>> shapeBounds;
    mutable std::optional<SkRect> contents;  // the page and all shapes
    std::optional<SkRect> heldScrollArea;    // the scroll area while the user holds a scroll bar
};
