/*
 * Shows a picture with points on it that the user can select and drag. Markers and selection are
 * read through bindings whenever they are needed, and the mouse handlers receive points in pixels.
 * Area converts between those pixels and fractions of its own width and height, so a place does
 * not depend on the size of the picture. For a drag, the control keeps a snapshot of where all
 * markers lay when it began.
 */
#pragma once

#include <optional>
#include <unordered_map>

#include "platform/comctl/drag-watch.h"
#include "platform/utils/keyboard.h"
#include "xplatform/grids/MarkerImage.h"
#include "xplatform/grids/StaticImageControl.h"

namespace Framework::UI::Experimental {

// The element "markers": points on a picture, and lines between them. The source owns the markers, the
// control selects and drags them.
class WMarkersControl : public ImageBasedControl<WMarkersControl> {
public:
    explicit WMarkersControl(WCmnUI_GlobalItemProperties& properties);
    static BindingMap GetBindingMap();

    CMNUI_ITEM_CATEGORY GetItemCategory() const override;
    bool WantsKey(unsigned key) override { return UsesKey(Keys_Delete, key); }
    // Names the class explicitly, which bypasses an override in any class between it and this one.
    int DoesItemAcceptFocus() const override { return WCmnUI_UIItem::DoesItemAcceptFocus(); }
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    void SetBinds(WBindCollection& binds) override;
    void OnItemCreated() override;

protected:
    void InitializeImageHandlers(IPlatformElement::EventHandlers& events) override;
    CRect GetContentRect() const override;
    void DrawOverlay(SkCanvas* canvas) override;
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

private:
    // Holds pixels or fractions, depending on which conversion of Area returned it; the type does
    // not tell them apart.
    struct Place {
        double x = 0, y = 0;
    };
    // The area for the centers of the markers, in pixels.
    struct Area {
        double left = 0, top = 0, width = 0, height = 0;

        // Written as a negation so that a NaN size counts as empty too.
        bool IsEmpty() const { return !(width > 0 && height > 0); }
        Place ToPixels(double x, double y) const { return {left + width * x, top + height * y}; }
        // Divides by the size, so IsEmpty must be false. With left 10 and width 200, x = 60 gives
        // 0.25, and ToPixels turns that back into 60. Points outside the area give values below 0
        // or above 1, because nothing is clamped here.
        Place ToFractions(CPoint point) const { return {(point.x - left) / width, (point.y - top) / height}; }
    };
    struct Drag {
        CPoint start;
        std::unordered_map<TmsUtils::Guid, Place> places;  // of all markers when the drag began
    };

    Area GetMarkerArea() const;
    CSize GetMarkerSize() const;
    CRect GetMarkerBox(const Marker& marker, const Area& area) const;
    std::optional<TmsUtils::Guid> HitTest(CPoint point) const;
    // Asks the binding at each call, so the results before and after a write may differ.
    MarkerList GetMarkers() const { return ValueOf<MarkerList>(markers, L"markers"); }
    MarkerSelection GetSelection() const {
        return ValueOf<MarkerSelection>(selectedMarkers, L"selectedMarkers");
    }
    bool ReadMarkers();
    void DrawLinks(SkCanvas* canvas, const MarkerList& all, const Area& area) const;

    void OnAspectRatioChanged();
    void OnMultiSelectChanged();
    void OnButtonDown(const MouseEvent& event);
    void OnPointerMove(const MouseEvent& event);
    void OnButtonUp();
    void OnWheel(const MouseEvent& event);
    void EndDrag();
    void CancelDrag();
    void DragTo(CPoint point);
    bool OfferNewMarker(CPoint point, Modifier modifier);  // true: the list has changed

    ITamsoBinding<TmsUtils::Any> markers, selectedMarkers, constraintEnforcer, newMarkerHandler;
    ITamsoBinding<double> aspectRatio;
    ITamsoBinding<int> multiSelect;
    ITamsoBinding<Str> appearance;
    ITamsoBinding<int> contentPadding;
    ITamsoBinding<Str> cursor;
    ITamsoBinding<int> allowRightButtonDrag;
    IEventBinding onCommit, onItemCreated, onDeleteKey, onZoom;
    bool hasFixedRatio = false;
    // Shared, so that a local copy keeps the snapshot alive even if this member is reset
    // meanwhile.
    std::shared_ptr<const Drag> drag;
    TmsControls::DragWatch escape;
    MarkerPainter painter;
};

}  // namespace Framework::UI::Experimental
