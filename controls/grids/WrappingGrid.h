#pragma once

#include <optional>
#include <vector>

#include "binding/DropData.h"
#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "platform/glazier/mixins.h"

// The element "wrappingGrid": pictures in cells that wrap at the window's width, in sections. It keeps the
// selection in the bound data and reports everything else; what a drag, a drop or the Delete key does is the
// source's business.
class WrappingGrid : public ClassicControl<WrappingGrid, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd>,
                     public TmsClip::DropTarget,
                     public WScrollMixin {
public:
    explicit WrappingGrid(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The item
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void InvalidateLayoutMetrics() override;

    // The window
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    // The drop target
    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    CRect GetPadding() override { return CRect(); }  // its border keeps the distance
    void UpdateAvailableForImageList() override {
        latePictures.Follow();
        Repaint();
    }

private:
    // Where an entry stands in the data: its number within its section. -1: nowhere.
    struct Place {
        int item = -1, section = -1;
        bool IsValid() const { return item >= 0 && section >= 0; }
        bool operator==(const Place&) const = default;
    };
    struct Cell {
        WXmlNode node;  // invalid: an empty position
        TmsStringT<wchar_t> guid, image;
        Place place;
    };
    struct Position {
        int column = -1, row = -1;
    };
    struct DropPlace {
        Position position;
        Framework::DropDataPtr record;
    };

    // Geometry. All but the client size is in the coordinates of the contents.
    int Gap() const { return paintBackground ? 1 : 0; }
    CSize ScaledCellSize() const;
    CSize Pitch() const { return ScaledCellSize() + CSize(Gap(), Gap()); }
    bool HasPitch() const { return Pitch().cx > 0 && Pitch().cy > 0; }
    CRect CellRect(Position position) const;
    Position HitTest(CPoint point) const;
    const Cell* CellAt(Position position) const;  // null beside the cells and on empty ones
    const Cell* CellUnder(CPoint point) const { return CellAt(HitTest(point)); }
    const Cell* FindCell(const TmsStringT<wchar_t>& guid) const;  // the first of that GUID
    Position PositionOf(const Cell& cell) const;

    void LayoutCells(CSize client);
    void AddSection(const WXmlNode& section, int number);
    void AddEmptyCell() { cells.emplace_back(); }
    void FillRow();
    int GetNextColumn() const { return static_cast<int>(cells.size()) % columns; }
    void RelayoutCells();
    void OnSplittingChanged();
    void OnBorderChanged();
    void OnSelectionChanged();
    void Repaint() { Invalidate(TRUE); }

    void OnPaint();
    void PaintCells(CDC& dc);
    void PaintSelection(CDC& dc);
    void PaintAnchorMarks(CDC& dc, const CRect& cell);
    void PaintDropMarker(CDC& dc);
    void PaintSections(CDC& dc);
    void PaintHeader(CDC& dc, CRect section, const TmsStringT<wchar_t>& text,
                     const TmsStringT<wchar_t>& image);
    Position FirstVisible() const;
    Position LastVisible() const;
    void OnNcPaint();
    void OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes);
    void OnSize(UINT type, int width, int height);
    void OnFocusChanged(CWnd*) {
        Default();
        Repaint();
    }

    // Input
    CPoint ToContents(CPoint point) const { return point + ScrollGetPosition(); }
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* newWindow);
    LRESULT OnPointerLeft(WPARAM, LPARAM);
    void ReleasePress();
    void EndPress() { isArmed = isClickPending = false; }
    void ShowTipOf(const Cell* cell);

    WXmlNode GetLastSelected() const;
    std::optional<WXmlNode> SelectionAfterPress(const Cell& cell, bool control, bool shift);
    void SetSelection(const WXmlNode& selection);
    void ClearSelection();

    std::optional<DropPlace> FindDropPlace(CPoint point, const TmsClip::DataPtr& data, DWORD keyState) const;
    void PlaceDropMarker(const DropPlace& place);
    void ClearDropMarker();

    ITamsoBinding<CSize> cellSize;
    ITamsoBinding<WXmlNode> items, selectedItems, selectionAnchor;
    ITamsoBinding<int> paintBackground;
    IEventBinding onBeginDrag;
    ITamsoBinding<Framework::DropDataPtr> onDragEnter;
    IEventBinding onDragLeave;
    ITamsoBinding<Framework::DropDataPtr> onDragOver, onDrop;
    ITamsoBinding<WXmlNode> onLeftClick, onRightClick, onDoubleClick, onMouseOver;
    IEventBinding onMouseLeave;
    ITamsoBinding<CSize> onResize;
    ITamsoBinding<int> splittingEnabled;
    ITamsoBinding<TmsStringT<wchar_t>> topSectionText, bottomSectionText, topSectionImage, bottomSectionImage;
    ITamsoBinding<int> scrollable;
    ITamsoBinding<unsigned int> minRows, initialRows;
    IEventBinding onDeleteItem;

    MixinList mixins;
    int columns = 0, rows = 0;
    std::vector<Cell> cells;  // row by row, all rows full
    CRect topSection, bottomSection, separator;
    bool hasBorder = false;
    LatePictures latePictures{ImageListBinding()};

    bool isArmed = false;         // the press may become a drag
    bool isClickPending = false;  // the press may leave one of several selected
    bool isDragging = false;
    TmsStringT<wchar_t> lastChosen;  // by the user
    CPoint pressPoint;
    CRect dropMarker;
    bool isMarkerUnderCells = false;
};
