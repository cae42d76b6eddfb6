#pragma once

#include <mutex>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "binding/DropData.h"
#include "buttons/PopupDialogOwner.h"
#include "controls/ForwardingOleDropTarget.h"
#include "items/ClassicControl.h"
#include "items/LatePictures.h"
#include "platform/comctl/row-marks.h"
#include "platform/drawing/wrapped-text.h"
#include "platform/glazier/images.h"
#include "platform/glazier/timer.h"
#include "platform/mfc/buttons.h"
#include "platform/ole/data.h"
#include "platform/utils/any.h"
#include "platform/windows/desktop.h"

class IUserInterfaceMgr;

// The element "variableItemListBox": a list of items with a picture and a text that wraps, each as high as it
// needs. The control shows and selects items; the source adds, deletes and copies them, and handles drops.
class WVariableItemListBox
    : public ClassicControl<WVariableItemListBox, WCmnUI_Control, WCmnUI_UIItem_Wnd, CWnd>,
      public IPopupDialogOwner {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WVariableItemListBox(WCmnUI_GlobalItemProperties& properties);
    ~WVariableItemListBox() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    void Ok() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int OnItemSetCursor() override;
    unsigned long GetItemTextColor() const override;
    void InvalidateLayoutMetrics() override;

    // In client coordinates. Empty: there is no such item.
    CRect GetItemRect(int index) const;
    // In client coordinates. Empty: the row for adding items is not shown.
    CRect GetAddRowsRect() const;

    // Drags over the window, with points in client coordinates
    DWORD DragEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    void DragLeave();
    DWORD DragOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    bool Drop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point);

    // IPopupDialogOwner, for the editor that is open at the current item
    Framework::PEHandle PopupGetOwnerWindow() override { return Framework::PEHandle(m_hWnd); }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override;
    void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override;
    bool PopupOnNavigateLoop(bool forward) override;
    void PopupOnOk() override { PostMessage(EndEditMessage); }
    void PopupOnCancel() override { PostMessage(EndEditMessage); }
    CRect PopupGetLaunchSiteRect() override;
    void PopupShowLaunchSite() override { EnsureVisible(marks.current); }
    Border PopupGetBorderStyle() override { return NoBorder; }
    bool PopupIsEditor() override { return true; }
    bool PopupDoesKillFocusCommit() override;

    bool WantsKey(unsigned key) override;
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForImageList() override;

private:
    struct Row {
        WXmlNode node;
        Str text, image, guid;                             // image and guid in lower case
        const TmsDrawing::WrappedText* wrapped = nullptr;  // one of `texts`
        int top = 0, bottom = 0;                           // in content coordinates
    };
    // An item that keeps its place in the window when all items are laid out anew.
    struct Anchor {
        int index = -1;
        int top = 0;  // in the window
    };
    struct SelectionChange {
        bool toggles = false;  // false: the given items replace the selection
        bool writes = true;
        bool movesCurrent = true;
    };
    struct Look {
        bool isSelected, isHighlighted, isHot;
    };
    enum Message : UINT { BeginEditMessage = 0x464, EndEditMessage = 0x465, RedrawItemsMessage = 0x466 };
    enum Command : UINT {
        DeleteCommand = 0x467,
        AddCommand = 0x468,
        EditCommand = 0x469,
        CopyCommand = 0x46A,
        PasteCommand = 0x46B,
        SelectAllCommand = 0x46D,
        LargerCommand = 0x46E,
        SmallerCommand = 0x46F,
        EnterCommand = 0x470,
    };

    int Count() const { return static_cast<int>(rows.size()); }
    bool IsItem(int index) const { return index >= 0 && index < Count(); }
    const Row& RowAt(int index) const { return rows[static_cast<size_t>(index)]; }
    int ContentHeight() const { return rows.empty() ? 0 : rows.back().bottom; }
    int ScrollPosition() const { return GetScrollPos(SB_VERT); }
    CSize ClientSize() const;
    int ScaleX(int length) const { return GetLayoutMetrics().ScaleH(length); }
    int ScaleY(int length) const { return GetLayoutMetrics().ScaleV(length); }

    // Items and their places
    void RebuildItems();
    void LayoutItems();
    void Relayout();
    void InvalidateAutoHeight();
    void OnLookChanged();
    void OnFontChanged();
    CSize ItemMargins() const;  // both sides together
    int MeasureItem(int index, CSize margins);
    CSize GetImageArea(Framework::IImage* image) const;  // including the margin
    int FirstBottomFrom(int y) const;                    // the first item whose bottom is at y or below
    int HitTest(CPoint point) const;                     // in client coordinates; -1: no item
    Anchor GetAnchor(int index) const { return {index, GetItemRect(index).top}; }
    Anchor GetVisibleAnchor() const;

    // Scrolling
    void UpdateScrollBar();
    void ScrollTo(int position);
    void EnsureVisible(int index);
    std::pair<int, int> GetPage() const;  // the first visible item, and the item one page below it
    int GetPageHeight() const;
    int GetLineHeight() const;

    // Pictures
    TmsUtils::comlike_ptr<Framework::IImage> GetItemImage(int index);
    void OnImageUpdated(const Str& key);  // called from any thread
    LRESULT RedrawItems(WPARAM first, LPARAM last);

    // Painting
    void OnPaint();
    void PaintItem(CDC& dc, int index);
    void PaintItemImage(CDC& dc, const CRect& area, Framework::IImage& image, const Look& look);
    void PaintCloseButton(CDC& dc, Framework::IImage::Effect effect);
    void PaintCueText(CDC& dc, const CRect& client);
    void OnCueTextChanged() {
        if (HasWindow() && rows.empty()) Invalidate(FALSE);
    }
    void PaintAddRowsRow(CDC& dc, CRect rect);
    Look GetLook(int index) const;
    void RepaintItem(int index);

    // Selection, the current item and the one under the pointer
    void SetSelection(SelectionChange change, const std::vector<int>& indices);
    void SelectItem(SelectionChange change, int index) { SetSelection(change, {index}); }
    void SelectRange(SelectionChange change, int from, int to);
    bool IsSelected(int index) const { return selectionSet.contains(index); }
    void SetCurrentItem(int index);
    bool MakeCurrentPrimary();
    void WriteCurrentSelection();
    WXmlNode MakeSelection() const;
    bool DeselectHiddenRows();  // see the function of the same name in SelectedRows.h
    void ApplyCurrentSelection();
    int FindItemByGuid(const WXmlNode& node);
    int FindItemByGuid(const Str& guid);
    void SetHotItem(int index);
    void UpdateHot(CPoint point);
    CRect GetCloseButtonRect() const;  // of the item under the pointer

    // Keys and the mouse
    void MoveTo(int index);
    void MoveBy(int delta);
    void SelectAll();
    void EndPress();
    void OnAddCommand() { onAddItem.Fire(); }
    void OnDeleteCommand();
    void OnCopyCommand() { onCopyItem.Fire(); }
    void OnPasteCommand() { onPasteItem.Fire(); }
    void OnEditCommand();
    void OnEnterCommand();
    void OnLargerCommand() { mouseWheelRotation.WriteAtOnce(WHEEL_DELTA); }
    void OnSmallerCommand() { mouseWheelRotation.WriteAtOnce(-WHEEL_DELTA); }

    // Editors, and the row for adding items
    LRESULT BeginEdit(WPARAM index, LPARAM);
    LRESULT EndEdit(WPARAM, LPARAM);
    void CloseEditor();
    void OnIsEditingChanged();
    IUserInterfaceMgr* GetUIMgr() const;
    void OnAddRowsChanged();
    void OnAddRowsLabelColorChanged();
    void MeasureAddRowsRow();
    bool IsAddRowsShown() const { return showAddRows && !addRowsLabel->IsEmpty(); }
    bool IsOverAddRowsRow(CPoint point) const { return GetAddRowsRect().PtInRect(point); }
    void RepaintAddRowsRow();

    // Dragging
    Framework::DropDataPtr MakeDropData(CPoint point, TmsClip::DataPtr data, DWORD keyState) const;
    void OnDraggedItemChanged() { SetDraggedIndex(FindItemByGuid(draggedItem)); }
    void SetDraggedIndex(int index, unsigned press = 0);
    void RecognizeDrag(const TmsClip::DataPtr& data);
    void MoveDraggedItem(CPoint point, int target);
    void MoveItem(int from, int to);
    void UpdateAutoScroll(CPoint point);
    void StopDragTimers();
    void OnAutoScrollTimer();
    void OnHoverTimer();

    // Messages
    void OnWindowPosChanged(WINDOWPOS* place);
    void OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes);
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }  // OnPaint covers everything
    void OnEnable(BOOL enable);
    void OnSetFocus(CWnd* former);
    void OnKillFocus(CWnd* next);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* next);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnVScroll(UINT code, UINT place, CScrollBar* bar);

    ITamsoBinding<WXmlNode> editor, items, currentSelection, hotTrackItem;
    ITamsoBinding<int> multipleSelect, minHeight, mouseWheelRotation, autoHeight;
    ITamsoBinding<Str> cueText;
    ITamsoBinding<int> isEditing;
    ITamsoBinding<unsigned int> width;
    ITamsoBinding<int> showItemClose, showAddRows, addRowsAlwaysOnTop;
    ITamsoBinding<Str> addRowsLabel;
    ITamsoBinding<TmsUtils::Any> addRowsLabelColor;
    IEventBinding onItemActivate, onAddItem, onDeleteItem, onCopyItem, onPasteItem, onCutItem, onBeginDrag;
    ITamsoBinding<Framework::DropDataPtr> onDragEnter;
    IEventBinding onDragLeave;
    ITamsoBinding<Framework::DropDataPtr> onDragOver, onDrop;
    ITamsoBinding<WXmlNode> draggedItem;

    // Items
    std::vector<Row> rows;
    std::unordered_map<Str, TmsDrawing::WrappedText> texts;
    std::unordered_map<Str, int> rowsByGuid;  // the first item of each GUID; filled on demand
    Anchor anchor;                            // the next layout keeps this item in its place
    CSize layoutSize{-1, -1};                 // client size at the last layout
    bool isRebuilt = false;
    bool hasAutoHeight = false;  // autoHeight at creation; such a list has no scroll bar

    // The indices of the selected items. If the current item is selected, it is the last one.
    std::vector<int> selection;
    std::unordered_set<int> selectionSet;
    TmsControls::RowMarks marks;  // `pressed` is only set while the button is held and no drag has begun
    int hotIndex = -1;
    bool scrollsWhenSized = false;  // the next change of the size scrolls the current item into view

    // Pictures
    WatchedImages watchedImages{[this](const Str& key) { OnImageUpdated(key); }};
    std::mutex imageLock;
    // For each picture, the item that shows it. -1: several items do.
    std::unordered_map<Str, int> imageRows;

    // Input
    bool editsAtRelease = false;  // set by a double click: the release opens the editor
    CPoint mousePoint{-1, -1}, pressPoint;
    int wheelRemainder = 0;

    // Editor and new items
    Str openEditor;  // empty: no editor is open
    TmsUtils::Event<void()> launchSiteMoved;
    CSize addRowsSize;

    // Dragging
    CForwardingOleDropTarget<WVariableItemListBox> dropTarget;
    bool isDropTargetActive = false;
    int draggedIndex = -1;   // the dragged item's index before the drag; -1: no item of this list is dragged
    unsigned dragPress = 0;  // the number of the press that began to drag the item; 0: draggedItem was set
    COleDataObject ownDrag;  // the drag's data object, known once the pointer has entered the list
    WXmlNode reorderTarget;  // the dragged item has moved to the place of this item
    WTimer autoScrollTimer, hoverTimer;
    CPoint dragPoint;  // last pointer position over the list while one of its own items is dragged
    int autoScrollStep = 0;
};
