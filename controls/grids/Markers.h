#pragma once

#include <optional>
#include <tuple>

#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "platform/comctl/drag-watch.h"
#include "platform/glazier/images.h"
#include "platform/mfc/window.h"
#include "platform/utils/any.h"

// The element "oldMarkers": a round picture, for example of all hues, with markers that the user selects and
// drags. The data source moves the markers: the control only reports where a marker is dragged to, relative
// to the picture's center and in units of "radius".
class Markers : public ClassicControl<Markers, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd> {
public:
    using Str = TmsStringT<wchar_t>;
    using Vector = TmsMath::vector2d;
    using Drag = std::tuple<Vector, bool, bool, bool>;  // position, Ctrl, Shift, Alt

    explicit Markers(WCmnUI_GlobalItemProperties& properties);
    ~Markers() override;
    static BindingMap GetBindingMap();

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void UpdateItem() override;
    void InvalidateLayoutMetrics() override;

    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    virtual void OnLButtonDown(UINT flags, CPoint point);
    virtual void OnLButtonUp(UINT flags, CPoint point);
    virtual void OnLButtonDblClk(UINT flags, CPoint point);
    virtual void OnMouseMove(UINT flags, CPoint point);
    virtual void OnKeyDown(UINT key, UINT repeat, UINT flags);
    virtual void OnKeyUp(UINT key, UINT repeat, UINT flags);
    virtual void OnPaint();

    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    CRect GetPadding() override { return CRect(); }
    void UpdateAvailableForImageList() override {
        latePictures.Watch();
        OnGeometryChanged();
    }

private:
    // What a click without a move does to the selection.
    enum class Click { Nothing, SelectOnly, Deselect };

    void OnGeometryChanged();
    void OnSizeChanged();
    void Repaint() {
        if (HasWindow()) Invalidate();
    }
    TmsUtils::comlike_ptr<Framework::IImage> GetImage(const Str& name) const;
    CSize ScaledSize(Framework::IImage& picture) const;
    WXmlNodeList MarkerNodes() const;
    Vector MarkerPosition(const WXmlNode& marker) const;
    Vector Center() const { return {imageSize.cx / 2.0, imageSize.cy / 2.0}; }
    WXmlNode HitTest(CPoint point) const;
    WXmlNode PrimarySelection() const;  // the marker that was selected last; a drag moves it
    static WXmlNode FindMarker(const WXmlNode& parent, const Str& guid);

    void SelectAllSelectable();
    void PressMarker(const WXmlNode& marker, UINT flags, CPoint point);
    bool Select(const WXmlNode& selection);  // false: the control was destroyed
    void EndGesture(bool isClick);
    void DragUpdate();
    void DragTo(CPoint point);  // in screen coordinates
    void CancelDrag();
    void UpdateDragAfterKey();
    void IgnoreMenuKey();

    float LineWidth() const { return static_cast<float>(GetLayoutMetrics().ScaleH(1)); }
    void DrawMarkers(CDC& dc) const;
    void DrawGuides(Gdiplus::Graphics& graphics) const;
    void DrawArm(Gdiplus::Graphics& graphics, const WXmlNode& marker, const Str& primary) const;
    // `part`: the size of the piece to draw, from the picture's top left corner; 0 x 0: the whole picture.
    void DrawImageCentered(const Framework::DCXCDC& dc, const Str& name, CPoint center, CSize part) const;
    void DrawPart(const Framework::DCXCDC& dc, Framework::IImage& picture, const CRect& place,
                  CSize part) const;

    void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    void OnSysKeyUp(UINT key, UINT repeat, UINT flags);
    void OnSize(UINT type, int width, int height);
    void OnSysCommand(UINT id, LPARAM lParam);
    void OnSetFocus(CWnd* former) {
        CWnd::OnSetFocus(former);
        Repaint();
    }
    void OnKillFocus(CWnd* next);
    void OnCaptureChanged(CWnd* next);

    ITamsoBinding<Str> image;
    ITamsoBinding<CSize> size;
    ITamsoBinding<int> radius, onSelectedMarkerMovedUpdate;
    ITamsoBinding<WXmlNode> markers, selectedMarker;
    ITamsoBinding<TmsUtils::Any> onDragWheelMarker, dblClickMarker, dblClickEmpty;
    IEventBinding onSelectedMarkerDown, onSelectedMarkerUp;

    // The wheel is the round part of the picture. `margin` is its distance from the picture's edge.
    double margin = 0, wheelRadius = 0;
    CSize imageSize;
    LatePictures latePictures{ImageListBinding()};

    // The drag
    TmsControls::DragWatch escape;
    bool isDragging = false, hasMoved = false;
    Click click = Click::Nothing;
    CPoint pressPoint;
    Vector dragOffset;  // from the pointer to the center of the marker
    std::optional<Drag> lastDrag;

    // The pressed marker's distance from the center, and the angle of the line between them. Ctrl locks the
    // distance, Shift the angle.
    double lockedDistance = 0, lockedAngle = 0;
    bool isDistanceLocked = false, isAngleLocked = false, isAltDown = false;
};
