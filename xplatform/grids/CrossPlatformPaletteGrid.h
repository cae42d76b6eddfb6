#pragma once

#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "platform/elements.h"
#include "xplatform/grids/ColorGrid.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"

class SkCanvas;

namespace Framework::UI::Experimental {

// The element "paletteGridEx": swatches to click, to drag away and to drop onto. A grid that does not wrap
// has a button at its end, which opens a larger copy.
class WCrossPlatformPaletteGrid
    : public ClassicControl<WCrossPlatformPaletteGrid, WCmnUI_Control, WColorGrid>,
      public IPopupDialogOwner,
      public Glazier::IMouseClickOwner {
public:
    using Base = ClassicControl<WCrossPlatformPaletteGrid, WCmnUI_Control, WColorGrid>;

    explicit WCrossPlatformPaletteGrid(WCmnUI_GlobalItemProperties& properties);
    ~WCrossPlatformPaletteGrid() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    void Ok() override { selectedItems.OnCommit(); }
    int EnableItem(int enable) override {
        eyedropperButton->ThingEnable(enable != 0);
        return Base::EnableItem(enable);
    }
    IPlatformElement* GetPlatformElement() override;
    Glazier::IMixinHost* GetMixinHost() override { return mixinHost.get(); }
    bool WantsKey(unsigned key) override;
    int GetHeightForSpecificWidth(int width, bool minimum) override { return MeasureAcross(width, minimum); }
    int GetWidthForSpecificHeight(int height, bool minimum) override {
        return MeasureAcross(height, minimum);
    }

    // WColorGrid
    void InvalidateGrid(bool erase) override;
    WXmlNode GetItems() override { return items; }
    WXmlNode GetSelectedItems() override { return selectedItems; }
    void SetSelectedItems(WXmlNode selection) override;
    void RebuildLayout() override;
    CSize GetCellSize() override { return cellSize; }
    bool IsButtonHot() override { return eyedropperButton && eyedropperButton->ThingIsHot(); }
    bool GetWrap() override { return wrap != 0; }
    bool GetMultiSelect() override { return multiSelect != 0; }
    const WCmnUI_Control& AsControl() const override { return *this; }
    CSize GetCellGap() override { return {1, 1}; }
    void ShowCellTooltip(CPoint contentPoint) override;

    // WScrollSupport
    void OnScrollPositionChanged(int position) override;
    void GetViewRect(CRect& rect) override;
    void ShowScrollBar(bool visible, int mode) override;
    int GetScrollBarPosition() override { return element ? element->GetScrollBarPosition() : 0; }
    void SetScrollBarRange(int extent) override;
    void SetScrollBarLineStep(int step) override;
    void SetScrollBarPageStep(int step) override;

    // IPopupDialogOwner
    PEHandle PopupGetOwnerWindow() override {
        return element ? element->GetElement()->GetHandle() : PEHandle();
    }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    void PopupGiveOwnerFocus() override;
    LaunchDirection PopupGetLaunchDirection() override { return PaletteHelpers::GetLaunchDirection(*this); }
    LayoutProperties PopupGetLayoutProperties() override;
    CRect PopupGetOwnerWindowRect() override;

    // Glazier::IMouseClickOwner
    bool OnMouseClick(CPoint point, unsigned flags) override;
    void OnMouseDragStart(CPoint point) override;
    bool TakesMouseDrag() override { return onBeginDrag.GetEventBind()->IsBound(); }
    bool IsOnPressed(CPoint pressed, CPoint released) override {
        return HitTest(ToContent(pressed)) == HitTest(ToContent(released));
    }

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void FixupFonts() override;
    void UpdateAvailableForImageList() override {
        latePictures.Watch();
        InvalidateGrid(false);
    }

private:
    using DragEvent = IPlatformElement::DragEvent;
    using KeyEvent = IPlatformElement::KeyEvent;
    using Alive = TmsUtils::Weak<WCmnUI_UIItem>;

    Alive GetWeakThis() { return TmsUtils::GetWeak<WCmnUI_UIItem>(this); }
    void FillEventHandlers();
    void CreateInTouchbar(const PEHandle& window);
    void Paint(SkCanvas* canvas);

    void OnItemsChanged();
    void OnShapeChanged() { InvalidateParentLayout(); }
    void OnLookChanged() { InvalidateGrid(true); }
    void ApplyBoundScrollPosition();
    bool FollowsScrollPosition() const {
        return scrollPosition.IsEstablished() && scrollPosition.GetBindType() != OneTime &&
               !scrollBarsEnabled;
    }
    void ApplyOrientation();
    void ComputeMargins();
    int GetScrollBarThickness() const;

    bool IsInView(CPoint point);
    WXmlNode PickCell(CPoint point);  // a copy of the swatch's node, with its place on the screen
    void RecordPress(CPoint point);
    bool SelectsAgain(const MouseEvent& event);
    void SelectPressed();

    // Drop events, and the pop-up of the eyedropper button
    DropDataPtr MakeDropData(const DragEvent& event, PaletteCell& cell);
    void OnDragEnterEvent(const DragEvent& event, EventResult& result);
    void OnDragOverEvent(const DragEvent& event, EventResult& result);
    void OnDragLeaveEvent(EventResult& result);
    void OnDropEvent(const DragEvent& event, EventResult& result);
    void OpenEyedropperPopup();
    WXmlNode FindPopupDefinition();
    void WritePopupDocument(const Str& dialogId, const Str& gridId);

    ITamsoBinding<WXmlNode> items;
    ITamsoBinding<WXmlNode> selectedItems;
    ITamsoBinding<CSize> cellSize;
    ITamsoBinding<CSize> spacing;  // no effect: the gap between cells is always 1
    ITamsoBinding<unsigned> maxRows;
    ITamsoBinding<unsigned> columnsCount;
    ITamsoBinding<Str> orientation;
    ITamsoBinding<int> wrap;
    ITamsoBinding<int> multiSelect;
    ITamsoBinding<Str> cueText;
    ITamsoBinding<int> showControlBorders;
    ITamsoBinding<double> scrollPosition;  // the first visible row
    IEventBinding onClick;
    IEventBinding onDoubleClick;
    IEventBinding onDeleteKey;
    IEventBinding onBeginDrag;
    IEventBinding onDragEnter;
    IEventBinding onDragLeave;
    IEventBinding onDragOver;
    IEventBinding onDrop;
    IEventBinding onEyeDrop;  // fired only by the grid in the pop-up

    std::unique_ptr<CrossplatformWindowLessItemMixinHost> mixinHost;
    std::unique_ptr<Glazier::WMouseClickMixin> clickMixin;
    Str handlerKey;
    std::unique_ptr<Glazier::Button<Glazier::WCrossPlatformThing>> eyedropperButton;
    std::unique_ptr<IPlatformPaletteGrid> element;
    std::unique_ptr<IPlatformKind> touchbarElement;

    bool isScrolledByLayout = false;
    int measuredLines = 0;                  // number of lines at the last CalculateLayoutProperties
    WXmlNode pressedSwatch;                 // reported by all events of one click
    bool selectsPressed = false;            // pressedSwatch still has to be selected
    std::optional<WXmlNode> tooltipSwatch;  // of the last tooltip; nullopt: the pointer is not over the grid
    bool isButtonTooltip = false;
    LatePictures latePictures{ImageListBinding()};
};

}  // namespace Framework::UI::Experimental
