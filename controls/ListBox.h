#pragma once

#include <mutex>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "binding/DropData.h"
#include "buttons/PopupDialogOwner.h"
#include "controls/ForwardingOleDropTarget.h"
#include "controls/HeaderCtrl.h"
#include "core/StringHash.h"
#include "items/ClassicControl.h"
#include "items/EditorPlace.h"
#include "items/LatePictures.h"
#include "platform/comctl/list-rules.h"
#include "platform/glazier/things.h"
#include "platform/mfc/image-list.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/utils/keyboard.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/NavigableList.h"

class AttributeNames;

// The element "listBox": a native list of rows, which come from a document or, one by one, from delegates of
// the data source. The view mode selects the look: a report with columns, a menu, a grid of pictures and
// others. The native list does the selecting and scrolling, this class the painting.
class WListBox
    : public ClassicControl<WListBox, WListDataControl<WCmnUI_Control>, WCmnUI_UIItem_Wnd, CListCtrl>,
      public IPopupDialogOwner,
      public INavigableRows {
public:
    using Str = TmsStringT<wchar_t>;
    using Row = unsigned long long;

    explicit WListBox(WCmnUI_GlobalItemProperties& properties);
    ~WListBox() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    void Ok() override;
    int OnItemSetFocus() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    int OnItemSetCursor() override;
    void InvalidateLayoutMetrics() override;
    Glazier::IMixinHost* GetMixinHost() override { return &mixinHost; }

    // Data
    void UpdateFromBindings(bool force) override;
    void OnItemsChanged() override;
    void OnCurrentSelectionChanged() override;

    // INavigableRows, called by the WNavigableListEntryBase of a row
    void FocusRow(Row row) override;
    bool IsRowFocusedAndSelected(Row row) override;
    void FireItemFlyout(const WXmlNode& rowNode) override { onItemFlyout.FireAs<void(WXmlNode)>(rowNode); }
    CRect GetRowLaunchSite(Row row) override;
    void AddRowPart(Glazier::IMixin& part) override { mixins.Add(&part); }
    void RemoveRowPart(Glazier::IMixin& part) override { mixins.Remove(&part); }

    // Drags over the window, with points in client coordinates
    DWORD DragEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    DWORD DragOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    void DragLeave();
    bool Drop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point);

    // IPopupDialogOwner, for the editor that is open over a cell
    Framework::PEHandle PopupGetOwnerWindow() override;
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    CRect PopupGetLaunchSiteRect() override { return GetEditorPlace().rect; }
    void PopupShowLaunchSite() override { FollowEditedRow(); }
    void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        editorMoved.Subscribe(listener.GetObject(), listener);
    }
    void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        editorMoved.Unsubscribe(listener.GetObject());
    }
    bool PopupUseFixedPosition() override { return GetEditorPlace().hasFixedSize; }
    bool PopupIsEditor() override { return true; }
    bool PopupDoesKillFocusCommit() override;
    bool PopupEatMouseClickOnClose() override { return oneClick == 0; }
    bool PopupOnNavigateLoop(bool forward) override;
    void PopupOnOk() override { OnEditorClosed(); }
    void PopupOnCancel() override { OnEditorClosed(); }

    bool WantsKey(unsigned key) override;
    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForImageList() override;
    bool WritePending() override;

private:
    using GroupThings =
        Glazier::DynamicMixins<int, Glazier::WHotTrackedLikeThing, std::less<int>, Glazier::IMixinHost*>;
    // The effects of a value of "viewMode".
    struct ViewMode {
        const wchar_t* name;
        DWORD view = LVS_REPORT;
        bool isDropList = false;    // hovering selects, a click activates
        bool isOwnerDrawn = false;  // a row shows a picture, a text or both, but no columns
        bool isLinkList = false;    // the row under the pointer looks like a link
        bool isStatic = false;      // nothing shows which row is selected or under the pointer
        bool hasNoScrollBars = false;
        bool hasCustomCells = false;  // rows are not lines of text, but pictures in a grid
    };
    static const ViewMode viewModes[];
    static const AttributeNames ofViewMode;
    struct Cell {
        int row = -1, column = -1;
    };
    struct Group {
        WXmlNode node;
        std::vector<int> rows;  // row numbers, ascending
    };
    // The place of the first selected row (see FirstSelectedRow) in the window.
    struct SelectionPlace {
        bool isVisible = false;
        int top = 0;
    };
    struct RowLook {
        unsigned state = 0;  // Glazier::PartState
        Framework::IImage::Effect effect = Framework::IImage::Icon;
    };

    // Sends a message to the native list directly, past the message handlers of this class.
    LRESULT AskList(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return const_cast<WListBox*>(this)->DefWindowProc(message, wParam, lParam);
    }
    int RowCount() const { return static_cast<int>(AskList(LVM_GETITEMCOUNT)); }
    bool IsRow(int row) const { return row >= 0 && row < RowCount(); }
    bool RowRect(int row, CRect& rect, int part = LVIR_BOUNDS) const;
    bool CellRect(int row, int column, int part, CRect& rect) const;
    unsigned RowState(int row) const {
        return static_cast<unsigned>(AskList(LVM_GETITEMSTATE, static_cast<WPARAM>(row), 0xFFFF));
    }
    int NextRow(int after, unsigned flags) const {
        return static_cast<int>(AskList(LVM_GETNEXTITEM, static_cast<WPARAM>(after), flags));
    }
    void SetRowState(int row, unsigned state, unsigned mask);
    int RowAt(CPoint point) const;
    bool IsReport() const { return (GetStyle() & LVS_TYPEMASK) == LVS_REPORT; }
    bool HasFocus() const { return ::GetFocus() == m_hWnd; }
    // Whether the focus stays in a text field while the user points at rows, for instance in the field of the
    // combo box that has opened this list.
    bool LeavesFocusInField() const { return (GetExStyle() & WS_EX_NOACTIVATE) != 0; }
    void DetectTextFieldFocus();
    bool HasCompositeRows() const;  // decided in OnItemCreated
    bool IsSeparator(const WXmlNode& node) const;
    bool IsSeparatorRow(int row);
    WXmlNode NodeOf(int row) { return GetItemNode(static_cast<Row>(row)); }

    // Rows
    void RebuildRows();
    void FillRows(std::vector<int>& chosen);
    void FillItemRows();
    void OnViewModeChanged();
    Str GetCellText(int row, int column);

    // Selection
    void WriteCurrentSelection();
    WXmlNode MakeSelection();
    bool DeselectHiddenRows() { return HasWindow() && WListDataControl::DeselectHiddenRows(MakeSelection()); }
    void ApplySelection();
    TmsControls::RowMarks GetMarks() const;
    std::vector<int> GetSelectedRows() const;
    void SelectRows(const std::vector<int>& chosen, int focused);
    void RecordSelectedRowKeys();
    void FlushChanges();
    void Activate();

    // Columns and sizes
    void OnHeaderItemsChanged();
    void UpdateColumnWidths();
    bool FitColumns();  // false: nothing to change
    int MeasureColumn(int column);
    std::vector<int> MeasureGrowingColumns();
    void OnSizeChanged();
    void OnCustomSizeChanged();
    void OnIconSizeChanged();
    void OnItemSpacingChanged() { ApplyItemSpacing(true); }
    void ApplyItemSpacing(bool keepsSelectionVisible);
    void ApplyRowImageList(CSize size);
    void FitCellSize();
    int FirstSelectedRow() const;
    SelectionPlace GetSelectionPlace() const;
    void ShowSelection(const SelectionPlace& former);
    void SaveScrollPosition();
    void RestoreScrollPosition();

    // Groups, check boxes, order
    void MakeGroups();
    void SortRows();
    void SetGroupMetrics();
    void UpdateGroupThings();
    void OnGroupStateChanged() { OnItemsChanged(); }
    void WriteGroupState();
    CRect GetCollapseButton(int group) const;
    int CollapseButtonAt(CPoint point) const;      // returns the group; -1: none
    CRect GetCheckBox(const CRect& bounds) const;  // in the bounds of a row; empty: no check boxes
    int CheckWidth(const CRect& line) const { return IsReport() ? GetCheckBox(line).Width() : 0; }
    void OnCheckedItemsChanged();
    void WriteCheckedItems();
    bool ToggleCheckAt(CPoint point, int row, unsigned hit);

    // Editors
    void OnEditorsChanged();
    void OnIsEditingChanged();
    void OpenEditorOnClick(const NMITEMACTIVATE& click);
    EditorPlace GetEditorPlace() const;
    void ShowCell(Cell cell);
    void FollowEditedRow();
    void MoveEditor();
    void OpenPendingEditor();
    void OnFocusSettled();
    void PostBeginEdit(Cell cell);
    LRESULT OnBeginEdit(WPARAM row, LPARAM column);
    LRESULT OnEndEdit(WPARAM, LPARAM);
    LRESULT OnEditSelectedRow(WPARAM, LPARAM);
    void OnEditorClosed();
    IUserInterfaceMgr* GetUIMgr() const;

    // Painting
    void OnPaint();
    void PaintRows(const Framework::DCXCDC& dc, const CRect& dirty);
    void PaintCompositeRows(const Framework::DCXCDC& dc, const CRect& dirty);
    void PaintGroupHeaders(const Framework::DCXCDC& dc, const CRect& dirty);
    void PaintRow(const Framework::DCXCDC& dc, int row);
    void PaintRowContent(const Framework::DCXCDC& dc, int row, const WXmlNode& node, const CRect& bounds,
                         const RowLook& look);
    void PaintReportRow(const Framework::DCXCDC& dc, int row, const WXmlNode& node, const RowLook& look);
    void PaintPicture(const Framework::DCXCDC& dc, int row, const CRect& rect, const RowLook& look);
    void PaintLabel(const Framework::DCXCDC& dc, const Str& text, const CRect& rect, const RowLook& look,
                    int alignment, bool isPath = false);
    RowLook GetLook(int row, const WXmlNode& node);
    bool HasFocusedLook(int row, const WXmlNode& node);
    std::vector<int> RowsIn(const CRect& area) const;
    void RepaintRow(int row);
    void OnCueTextChanged();

    // Pictures
    TmsUtils::comlike_ptr<Framework::IImage> GetRowImage(int row);
    void OnImageUpdated(const Str& key);  // called from any thread

    // The row under the pointer
    void HighlightRowAt(CPoint point);
    void SetHotRow(int row);
    void SuppressHotLook();
    void RestartHotTimer();
    void OnHotTimer();

    // Input
    Framework::DropDataPtr MakeDropRecord(CPoint point, TmsClip::DataPtr data, DWORD keyState) const;
    void ShowRowToolTip(CPoint point);
    // All lists of the container with "siblingNavigation", including this list. Empty if this list does not
    // have that property.
    std::vector<WListBox*> GetSiblings() const;
    WListBox* NextSibling(bool forward) const;
    bool HasFocusedSibling() const;
    void FocusSibling(WListBox& sibling, int row);
    void TypeInto(WListBox& sibling, const wchar_t* text);
    WNavigableListEntryBase* EntryOf(int row) const;

    // Messages
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }  // OnPaint covers everything
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* former);
    void OnKillFocus(CWnd* next);
    void OnNcCalcSize(BOOL calculates, NCCALCSIZE_PARAMS* sizes);
    void OnWindowPosChanging(WINDOWPOS* place);
    void OnWindowPosChanged(WINDOWPOS* place);
    LRESULT OnHitTest(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message) {
        return OnItemSetCursor() || CListCtrl::OnSetCursor(window, hit, message);
    }
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnChar(UINT character, UINT repeat, UINT flags);
    void OnCopyCommand();
    void OnEditCommand();
    void OnDeleteCommand();
    void OnAddCommand() { onAddItem.Fire(); }

    // Notifications of the native list
    LRESULT OnGetDispInfo(NMLVDISPINFOW* request);
    LRESULT OnCacheHint(NMLVCACHEHINT* hint);
    LRESULT OnFindItem(NMLVFINDITEMW* search);
    LRESULT OnItemChanged(NMLISTVIEW* change);
    LRESULT OnClick(NMITEMACTIVATE* click);
    LRESULT OnDoubleClick(NMITEMACTIVATE* click);
    LRESULT OnColumnClick(NMLISTVIEW* click);
    LRESULT OnGroupChanged(NMLVGROUP* change);
    LRESULT OnHotTrack(NMLISTVIEW* track);
    LRESULT OnEndScroll(NMLVSCROLL* scroll);
    LRESULT OnListKeyDown(NMLVKEYDOWN* press);
    LRESULT OnBeginDrag(NMLISTVIEW* drag);

    ITamsoBinding<WXmlNode> headerItems, editors, hotTrackItem, checkedItems, groupState;
    ITamsoBinding<int> hotTrackInterval, multipleSelect, headersVisible, minHeight, maxHeight, autoHeight,
        iconSize, noFocusSelection, siblingNavigation, isEditing, subItem, showCheckBoxes, collapsibleGroups,
        useExcessWidth, mouseWheelRotation, columnSelection, sortAscending, hideLabels, hideItemBackground,
        sorted, fitCaptionMaxWidth, useHotSelectedItem, oneClick;
    ITamsoBinding<Str> viewMode, cueText;
    ITamsoBinding<CSize> itemSpacing, customSize, gridSize, itemsTopLeftPadding;
    ITamsoBinding<WCmnUI_Guid> contextMenu;
    ITamsoBinding<Framework::DropDataPtr> onDragEnter, onDragOver, onDrop;
    IEventBinding onBeginDrag, onDragLeave, onItemActivate, onItemFlyout, onAddItem, onDeleteItem, onCopyItem,
        onItemClick;

    MixinList mixins;  // parts of composite rows, and collapse buttons
    Glazier::CWndMixinHost mixinHost{this};
    GroupThings groupThings{&mixinHost};
    std::unique_ptr<WHeaderCtrl> header;
    std::unique_ptr<CImageList> rowImages;  // has no pictures, only sets the size of rows and cells
    CForwardingOleDropTarget<WListBox> dropTarget;
    const ViewMode* mode;

    // Rows and columns
    std::vector<Str> columnAttributes{L"@text"};
    WXmlNodeList headerNodes, editorNodes;
    std::vector<Group> groups;
    bool isRebuilding = false;
    bool isUpdating = false,
         needsRebuild = false;  // the rows are rebuilt once, after all properties were read
    class MessageScope;
    enum Message : UINT { BeginEdit = 0x464, EndEdit, EditSelectedRow };
    enum Command : UINT { CopyCommand = 1126, EditCommand, DeleteCommand, AddCommand };
    int messageDepth = 0;
    std::pair<int, int> lastColumnLayout{-1, -1};  // width, number of columns
    struct FittedColumn {
        int width = 0;
        bool isDragged = false;  // the user has set the width, which is kept
    };
    std::vector<FittedColumn> fittedColumns;
    // The display scale for which fittedColumns was calculated, in thousandths: 1000 at 96 dpi.
    int fittedUnit = 1000;
    std::vector<int> contentWidths;  // of columns whose "length" ends with "+"
    int extraWidth = 0;              // added to each cell, so that the cells fill the window's width
    CSize gridPreferred{-1, -1}, fittedCell{-1, -1}, cellMargin;
    SelectionPlace placeBeforeResize;
    // The scroll position and the height of the content, in pixels. Both are saved when layout metrics
    // change, for instance the display scale. Afterwards, the list uses them to scroll to about the same rows
    // again.
    struct {
        int position = 0, extent = 0;
        bool showsSelection = false;
    } savedScroll;
    bool isPainted = false;  // painted at least once
    std::unordered_set<Row> shownEntries;

    // Changes of the user, which are written when the outermost message has been handled. The selection of a
    // drop list is not written then, because merely pointing at a row selects it.
    UnwrittenChange selectionChange{TmsUtils::MakeDelegate<&WListBox::WriteCurrentSelection>(this)};
    UnwrittenChange checkChange{TmsUtils::MakeDelegate<&WListBox::WriteCheckedItems>(this)};
    bool isSelectedByHover = false;  // the selected row was only pointed at, not chosen
    bool needsHotRow = false, needsRowKeys = false;
    bool isSelectionApplied = false;  // the bound selection is applied to the present rows
    // GUID or key of the first selected row. Updated only when the list shows or writes currentSelection.
    Str firstSelected;

    // Pictures
    WatchedImages watchedImages{[this](const Str& key) { OnImageUpdated(key); }};
    std::mutex imageLock;
    // For each picture, the row that shows it. -1: several rows do.
    std::unordered_map<Str, int, StringHash> imageRows;

    // The pointer
    bool isHotLookSuppressed = true, isTrackingLeave = false, areGroupThingsStale = false;
    CPoint lastPoint{-1, -1};
    // Last position of the pointer. A drop list ignores moves to the same position, otherwise it would select
    // the row under the pointer as soon as it opens.
    CPoint lastScreenPoint;
    LVHITTESTINFO lastHit;
    int pressedGroup = -1;  // the group whose collapse button is pressed; -1: none
    int lastWrittenHotRow = -1, lastPaintedHotRow = -1, lastToolTipRow = -1;
    WTimer hotTimer;

    // Editors
    Str editorName;  // empty: no editor is open
    TmsUtils::Event<void()> editorMoved;
    Cell editedCell, pendingCell;
    Str editedKey;            // GUID or key of the edited row
    bool isFocusNew = false;  // another row has just got the focus: a click opens no editor yet
    WTimer focusTimer;
    TmsControls::EditWait editWait;
};
