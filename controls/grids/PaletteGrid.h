#pragma once

#include "containers/DragSourceMixin.h"
#include "controls/grids/MouseClickMixin.h"
#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "items/PaletteCells.h"
#include "platform/clipboard.h"

// The element "paletteGrid": the swatches of a palette in a window that scrolls. If the window has room for
// only one line of swatches, it also shows buttons: some scroll the line, others open a menu or a larger copy
// of the palette.
class WPaletteGrid : public ClassicControl<WPaletteGrid, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd>,
                     public TmsClip::DropTarget,
                     public WScrollMixin,
                     public WDragSourceMixin,
                     public IPopupDialogOwner,
                     public WMouseClickMixin {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WPaletteGrid(WCmnUI_GlobalItemProperties& properties);
    ~WPaletteGrid() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void InvalidateLayoutMetrics() override;
    int GetHeightForSpecificWidth(int width, bool minimum) override { return MeasureAcross(width, minimum); }
    int GetWidthForSpecificHeight(int height, bool minimum) override {
        return MeasureAcross(height, minimum);
    }

    // Drags over the window
    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override;
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override;
    void OnDragLeave(CWnd* window) override;

    // IPopupDialogOwner
    Framework::PEHandle PopupGetOwnerWindow() override { return Framework::PEHandle(m_hWnd); }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    LaunchDirection PopupGetLaunchDirection() override;
    Framework::LayoutProperties PopupGetLayoutProperties() override;

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, Framework::IWindowMover& mover) override;
    CRect GetPadding() override { return CRect(); }
    void UpdateAvailableForImageList() override;
    void OnDestroyingWindow() override { Revoke(); }

    void OnScrollChanged() override;
    bool OnClick(CPoint point, unsigned flags) override;
    bool IsOnPressed(CPoint pressed, CPoint released) override {
        return cells.HitTest(ToContent(pressed)) == cells.HitTest(ToContent(released));
    }
    bool AllowsDrag() override { return onBeginDrag.GetEventBind()->IsBound(); }
    void OnDragStart(CPoint point) override;
    void OnDragMove(CPoint) override {}
    void OnDragDrop(CPoint) override {}
    void OnDragCancel() override {}

private:
    static constexpr UINT eyedropperDrop = 0x8202;  // wParam: a DropDataPtr*, lParam: the client point

    int Along(CSize size) const { return isHorizontal ? size.cx : size.cy; }
    int Across(CSize size) const { return isHorizontal ? size.cy : size.cx; }
    bool IsInToolFrame();
    bool IsWrapping() { return !isSingleLine || (wrap && !IsInToolFrame()); }

    // Property changes
    void OnItemsChanged();
    void OnSelectionChanged();
    void OnCellSizeChanged();
    void OnOrientationChanged();
    void OnLookChanged();
    void RequestHeight();

    // Layout
    void UpdateGeometry();
    void LayoutCells();
    void PlaceButtons(CRect client);
    int CountAlong(int extent);
    int MeasureAcross(int extent, bool singleLine);
    void Scroll(int direction, bool byPage);

    // Window coordinates and content coordinates
    CSize GetContentOffset() const;
    CPoint ToContent(CPoint point) const { return point - GetContentOffset(); }
    CRect GetView() const;
    CRect GetImageRect(PaletteCell cell) const;  // in content coordinates
    WXmlNode NodeAt(CPoint point) const;         // invalid: no swatch there
    bool IsAnyButtonHot() const;

    // Messages
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnFocusChanged(CWnd*) {
        Default();
        Invalidate(FALSE);
    }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnOtherButtonDown(UINT keys, CPoint point) { RecordPress(point); }
    void OnMouseMove(UINT keys, CPoint point);
    LRESULT OnPointerLeft(WPARAM, LPARAM);
    LRESULT OnEyedropperDrop(WPARAM data, LPARAM point);

    // Painting
    struct PaintState;
    void PaintCells(PaintState& state);
    void PaintCell(PaintState& state, PaletteCell cell);
    void PaintSelection(PaintState& state, PaletteCell cell, int distance, Framework::Theme::ARGB color);
    void PaintCueText(CDC& dc, const CRect& view);

    // The pointer, and drags
    void SetHotCell(PaletteCell cell);
    void InvalidateCell(PaletteCell cell);
    void ShowCellTooltip(CPoint point);
    void RecordPress(CPoint point);
    Framework::DropDataPtr MakeDropData(const TmsClip::DataPtr& data, CPoint point, PaletteCell& cell) const;
    void SetDropMarker(const CRect& marker);

    // Pop-ups
    void OpenMenu();
    void OpenPopup();

    ITamsoBinding<WXmlNode> items;
    ITamsoBinding<WXmlNode> selectedItems;
    ITamsoBinding<CSize> cellSize;
    ITamsoBinding<CSize> cellPadding;
    ITamsoBinding<WCmnUI_Guid> menuFlyoutBarRef;
    ITamsoBinding<int> wrap;
    ITamsoBinding<Str> orientation;
    ITamsoBinding<Str> cueText;
    ITamsoBinding<unsigned> minRows;
    ITamsoBinding<int> maxRows;
    IEventBinding onClick;
    IEventBinding onBeginDrag;
    IEventBinding onDragEnter;  // never fired: a drag that enters fires onDragOver
    IEventBinding onDragLeave;
    IEventBinding onDragOver;
    IEventBinding onDrop;
    IEventBinding onEyeDrop;

    PaletteCells cells;
    CRect dropMarker;  // in content coordinates
    PaletteCell hotCell;
    bool isSingleLine = true;
    bool isHorizontal = true;
    bool wasInToolFrame = false;
    bool isPopupMenu = false;               // the last pop-up was the menu, not a larger copy of the palette
    Str menuName;                           // of the menu that was opened last
    bool isMenuClosing = false;             // the last press closed the menu, so its click must not open it
    int requestedAcross = 0;                // requested height, or width if lines are vertical; <= 0: none
    WXmlNode pressedSwatch;                 // reported by all events of one click
    std::optional<WXmlNode> tooltipSwatch;  // swatch of the tooltip; nullopt: pointer outside the window
    bool isButtonTooltip = false;

    Glazier::CWndMixinHost mixinHost{this};
    Glazier::WScrollButton backButton, forwardButton;
    Glazier::WFontGlyphButton menuButton, popupButton;
    MixinList mixins;
    LatePictures latePictures{ImageListBinding()};
};
