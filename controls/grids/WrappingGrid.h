#pragma once

#include <optional>
#include <vector>

#include "binding/DropData.h"
#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "platform/glazier/mixins.h"

// The element "wrappingGrid": cells with pictures, in sections. The rows wrap at the width of the control.
// The control itself only changes the selection; the data source carries out drags, drops and deletions.
class WrappingGrid : public ClassicControl<WrappingGrid, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd>,
                     public TmsClip::DropTarget,
                     public WScrollMixin {
public:
    explicit WrappingGrid(WCmnUI_GlobalItemProperties& properties);

    static BindingMap GetBindingMap();

    // The control as an item of its container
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
    CRect GetPadding() override { return CRect(); }
    void UpdateAvailableForImageList() override {
        latePictures.Watch();
        Repaint();
    }

private:
    // The position of an entry in the data: its section, and its index in that section. Both are -1 if there
    // is no entry.
    struct Place {
        int item = -1, section = -1;
        bool IsValid() const { return item >= 0 && section >= 0; }
        bool operator==(const Place&) const = default;
    };
    struct Cell {
        WXmlNode node;  // invalid: an empty cell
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

    // Geometry, in content coordinates
    int Gap() const { return paintBackground ? 1 : 0; }
    CSize ScaledCellSize() const;
    CSize Pitch() const { return ScaledCellSize() + CSize(Gap(), Gap()); }
    bool HasPitch() const { return Pitch().cx > 0 && Pitch().cy > 0; }
    CRect CellRect(Position position) const;
    Position HitTest(CPoint point) const;
    const Cell* CellAt(Position position) const;  // null: outside the grid, or an empty cell
    const Cell* CellUnder(CPoint point) const { return CellAt(HitTest(point)); }
    const Cell* FindCell(const TmsStringT<wchar_t>& guid) const;  // the first cell of that GUID; null: none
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
    void BeginPress(CPoint point);
    void ReleasePress();
    void EndPress() { canStartDrag = isClickPending = false; }
    void UpdateToolTip(const Cell* cell);

    WXmlNodeList GetSelected() const { return selectedItems->GetNodes(L"descendant-or-self::itemData"); }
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
    std::vector<Cell> cells;  // row by row; empty cells fill up the rows
    CRect topSection, bottomSection, separator;
    bool hasBorder = false;
    LatePictures latePictures{ImageListBinding()};

    bool canStartDrag = false;    // the press may become a drag
    bool isClickPending = false;  // a release without a drag leaves only the pressed cell selected
    bool isDragging = false;
    TmsStringT<wchar_t> lastChosen;   // GUID of the last selected cell; empty if the source selected it
    TmsStringT<wchar_t> pressedGuid;  // of the cell that was pressed last
    CPoint pressPoint;
    CRect dropMarker;
    bool isMarkerUnderCells = false;
};
