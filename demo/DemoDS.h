#pragma once

#include "binding/DropData.h"
#include "binding/List.h"
#include "demo/Drawing.h"
#include "items/Guid.h"
#include "platform/bindery/data-source.h"
#include "platform/glazier/images.h"
#include "platform/xml.h"

class DrawingView;

// The data source for the tools and the selected shapes. Its lengths are in inches.
class DemoDS : public DataSource<DemoDS> {
public:
    using Str = TmsStringT<wchar_t>;

    void FillDataSourceMap();
    void OnSelectionChanged();
    void OnZoomChanged();  // the zoom of the active drawing may have changed

private:
    void OnStartUp();
    void OnNewDrawing(WCmnUI_Guid host, CPoint button);

    // These functions handle files that the user drops beside the tabs of the drawings. While no drawing is
    // open, files can be dropped anywhere in the area for drawings. Files that are dropped on an open drawing
    // are handled by DrawingView.
    Framework::DropDataPtr GetDrop() const { return {}; }
    void OnDragOver(Framework::DropDataPtr drop);
    void OnDrop(Framework::DropDataPtr drop);

    WCmnUI_Guid GetArrangement();
    Str GetTool() const;
    void SetTool(Str tool);
    Str GetFile() const;
    int HasDarkColors() const;
    void SetDarkColors(int dark);
    int IsCustomizing() const { return isCustomizing; }
    void SetCustomizing(int on);
    void OnOptionsClosed() { SetCustomizing(0); }
    int HasSelection() const;
    int GetShapeCount() const;

    template <auto part>
    int Differs() const;  // Differs<&Shape::opacity>(): whether the selected shapes differ in opacity
    template <int side>
    double GetSide() const;  // template argument 0: X of the anchor, 1: its Y, 2: the width, 3: the height
    template <int side>
    void SetSide(double length);
    // These are values of the first selected shape, or of the next shape to draw if none is selected.
    double GetOutlineWidth() const;
    void SetOutlineWidth(double width);
    int GetOpacity() const;  // in percent
    void SetOpacity(int percent);
    Str GetOutlineStyle() const;
    void SetOutlineStyle(Str name);
    // The outline style that the user has marked in the open list of styles, by the pointer or a key, but not
    // chosen yet. The selected shapes are shown with this style. Empty if none is marked.
    Str GetOutlineStylePreview() const { return outlineStylePreview; }
    void SetOutlineStylePreview(Str name);
    WCmnUI_List GetOutlineStyles() const;
    WCmnUI_ListItem GetOutlineStyleCell() const;
    void SetOutlineStyleCell(WCmnUI_ListItem chosen) { SetOutlineStyle(chosen.GetDataString()); }
    void ShowOutlineStyleCell(WCmnUI_ListItem shown) { SetOutlineStylePreview(shown.GetDataString()); }
    void HideOutlineStyleCell() { SetOutlineStylePreview(Str()); }
    template <bool fill>
    Str GetColor() const;  // empty: the selected shapes differ
    template <bool fill>
    void SetColor(Str color);
    template <bool fill>
    WXmlNode GetSwatches() const;
    template <bool fill>
    WXmlNode GetSwatch() const;
    template <bool fill>
    void SetSwatch(WXmlNode chosen);
    Framework::ImageList GetImages() const { return images; }
    int GetAnchor() const { return anchor; }
    void SetAnchor(int newAnchor);

    int GetZoomPercent() const;  // 0: there is no drawing
    Str GetZoom() const;
    void SetZoom(Str percent);
    WXmlNode GetZoomRows() const;
    WXmlNode GetZoomRow() const;
    void SetZoomRow(WXmlNode chosen);
    double GetZoomLevel() const;  // position of the zoom slider: 0 to 100, on a logarithmic scale
    void SetZoomLevel(double level);

    static Drawing* GetDrawing();  // the active one, or null
    static const Shape* GetShape();
    static void ChangeSelection(const wchar_t* what, const std::function<void(Shape&)>& change);
    static DrawingView* GetView();

    Framework::ImageList images{new Framework::ImageListBase};
    bool isCustomizing = false;  // the user can drag items on toolbars
    // The fields X and Y show the position of this point of the selection: 0 is the upper left corner, 1 the
    // middle of the upper side, and so on row by row to 8, the lower right corner.
    int anchor = 0;
    Str outlineStylePreview;
};
