#pragma once

#include <algorithm>
#include <climits>
#include <set>
#include <unordered_map>

#include "binding/DropData.h"
#include "buttons/PopupDialogOwner.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/ClassicControl.h"
#include "items/EditorPlace.h"
#include "items/LatePictures.h"
#include "platform/elements/kinds.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/TreeCtrlListener.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"

class SkCanvas;
class WNavigableListEntryBase;

namespace Framework::UI::Experimental {

// The element "contentListBox": rows of one height that are painted from templates. The source provides the
// items by index. A tree shows only some of them, so the number of a shown row may differ from the index of
// its item.
class WContentListBox : public ClassicControl<WContentListBox, WListDataControl<WCmnUI_Control>, WItemBase>,
                        public IPopupDialogOwner,
                        public ITreeCtrlListener {
public:
    using Base = ClassicControl<WContentListBox, WListDataControl<WCmnUI_Control>, WItemBase>;
    using Str = TmsStringT<wchar_t>;
    using Index = unsigned long long;  // index of an item, or noRow

    explicit WContentListBox(WCmnUI_GlobalItemProperties& properties);
    ~WContentListBox() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    int OnItemSetFocus() override;
    int OnItemKillFocus() override;
    bool WantsKey(unsigned key) override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    Glazier::IMixinHost* GetMixinHost() override { return mixinHost.get(); }
    void InvalidateLayoutMetrics() override;

    // Rows
    void OnItemsChanged() override;
    void OnCurrentSelectionChanged() override;
    void ResetNavigableEntries() override;

    // Called by the parts of the rows
    bool AllowsDrag() override { return onBeginDrag.GetEventBind()->IsBound(); }
    void OnBeginDrag(int row) override;
    void FireNavigableItemEvent(Row row, ListData::Event event, ListData::Item item) override;
    void OnShowTooltip(int row, const ListData::Item& part, CPoint point, const CRect& rect) override;

    // IPopupDialogOwner, for an open editor
    PEHandle PopupGetOwnerWindow() override {
        return element ? element->GetElement()->GetHandle() : PEHandle();
    }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    void PopupGiveOwnerFocus() override;
    bool PopupOnNavigateLoop(bool forward) override;
    void PopupOnOk() override { OnEditorClosed(); }
    void PopupOnCancel() override { OnEditorClosed(); }
    void PopupOnDestroy() override { OnEditorClosed(); }
    void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        launchSiteMoved.Subscribe(listener.GetObject(), listener);
    }
    void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        launchSiteMoved.Unsubscribe(listener.GetObject());
    }
    CRect PopupGetLaunchSiteRect() override { return GetEditorPlace().rect; }
    void PopupShowLaunchSite() override { FollowEditedItem(); }
    bool PopupUseFixedPosition() override { return GetEditorPlace().hasFixedSize; }
    bool PopupIsEditor() override { return true; }
    bool PopupDoesKillFocusCommit() override;

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    void UpdateAvailableForImageList() override;
    Str GetRowKey(int row) override;
    int FindRowByKey(const Str& name) override;

private:
    using KeyEvent = IPlatformElement::KeyEvent;
    using MouseEvent = IPlatformElement::MouseEvent;
    using DragEvent = IPlatformElement::DragEvent;
    using Alive = TmsUtils::Weak<WCmnUI_UIItem>;

    // The place at which dragged data would be dropped.
    struct DropTarget {
        enum Position : int { None = 0, OnRow = 1, Below = 2, Above = 3 };
        int row = -1;  // number among the shown rows; -1: none
        int position = None;
        int level = 0;  // in a tree, in steps of indentation
    };

    static constexpr auto vertical = ScrollbarOrientation::Vertical;
    static int ClampToInt(long long value) {
        return static_cast<int>(std::clamp<long long>(value, INT_MIN, INT_MAX));
    }

    Alive GetWeakThis() { return TmsUtils::GetWeak<WCmnUI_UIItem>(this); }
    IUserInterfaceMgr* GetUIMgr() const;
    void FillEventHandlers();
    void Refresh() {
        if (element) element->Refresh();
    }

    // Rows: indices, sizes and scrolling
    Index RowToIndex(int row);
    int IndexToRow(Index index);  // -1: not shown
    Index RowFromY(int y);
    CRect GetRowRect(int row) const { return element ? element->GetRowRect(row) : CRect(); }
    CRect GetVisibleRect() const { return element ? element->GetElement()->GetRect() : CRect(); }
    int GetScaledIconSize() const;  // in pixels; also the height of a row
    int GetIndentation() const;
    void OnIconSizeChanged();
    void OnViewModeChanged() { iconSize.Update(true); }
    void OnSizeRulesChanged();
    int ScrollTo(const CRect& rect);
    void EnsureVisibleStep();

    // Painting
    void Paint(SkCanvas* canvas);
    bool PaintRow(const DCXCDC& dc, int row, Index index, const CRect& rect, bool isLast);
    void PaintDropRow(const DCXCDC& dc, WNavigableListEntryBase& entry, int row, Index index,
                      const CRect& rect, bool isLast);
    void PaintDropMark(const DCXCDC& dc, int row, const CRect& rect);
    void SetFocusRow(int row);
    std::set<Index> ReadSelectedRows();

    // Mouse and keys
    WXmlNode MakeSelection(const Str& key, Index index);
    bool SelectRow(Index index);    // false: the source no longer has the row, or this control was destroyed
    bool ActivateRow(Index index);  // false: the row or this control no longer exists
    void OnButtonDown(const MouseEvent& event);
    void OnMouseMove(const MouseEvent& event);
    void SendLeaveToParts(int pointerType);
    void OnWheel(const MouseEvent& event);
    void OnKeyEvent(const KeyEvent& event);
    int GetRowStep(unsigned key) const;
    void MoveBy(int step);
    void SetHotRow(Index index);
    void StartHotTimer();
    void OnHotTimer();
    bool ShowRowTooltip(const WXmlNode& node, Index index, CPoint screen, const CRect& rect);

    // Pictures
    void OnImageUpdated();  // repaints all rows, because any of them may show the new picture

    // Drags over the list
    DropDataPtr MakeDropData(const DragEvent& event);
    DropTarget ComputeDropTarget(const DropDataPtr& data, int y);
    void OnDragEnterEvent(const DragEvent& event, EventResult& result);
    void OnDragLeaveEvent(EventResult& result);
    void OnDragOverEvent(const DragEvent& event, EventResult& result);
    void OnDropEvent(const DragEvent& event, EventResult& result);
    void StopAutoScroll();

    // Editors
    void OnEditorsChanged();
    void OnIsEditingChanged();
    void OnItemToEditChanged();
    void BeginEdit(int item);
    void EndEdit();
    void OnEditorClosed();
    void FollowEditedItem();
    void MoveEditor();
    EditorPlace GetEditorPlace();
    void OnNavigateLoopTask(bool forward, const Str& key);

    ITamsoBinding<WXmlNode> editors;
    ITamsoBinding<WXmlNode> hotTrackItem;
    ITamsoBinding<int> hotTrackInterval;
    ITamsoBinding<int> multipleSelect;
    ITamsoBinding<int> headersVisible;
    ITamsoBinding<int> minHeight;
    ITamsoBinding<int> autoHeight;
    ITamsoBinding<int> iconSize;
    ITamsoBinding<Str> viewMode;
    ITamsoBinding<int> isEditing;
    ITamsoBinding<int> itemToEdit;
    ITamsoBinding<int> ensureVisible;
    ITamsoBinding<int> scroll;
    ITamsoBinding<int> scrollSpeed;
    ITamsoBinding<int> autoScrollSpeed;
    ITamsoBinding<int> indentationWidth;
    ITamsoBinding<int> horizontalStretch;
    IEventBinding onBeginDrag;
    ITamsoBinding<DropDataPtr> onDragEnter;
    IEventBinding onDragLeave;
    ITamsoBinding<DropDataPtr> onDragOver;
    ITamsoBinding<DropDataPtr> onDrop;
    ITamsoBinding<CSize> dropPosition;
    ITamsoBinding<int> useOverDropPosition;
    ITamsoBinding<int> shouldEditNextItem;
    IEventBinding onKey;
    IEventBinding wantKey;
    IEventBinding onItemActivate;

    // The parts of the rows are registered at mixinHost, which must outlive them.
    std::unique_ptr<CrossplatformWindowLessItemMixinHost> mixinHost;
    std::unique_ptr<IPlatformContentListBoxControl> element;
    Str handlerKey;

    int rowCount = 0;
    int rowHeight = -1;  // in pixels
    int defaultIndentation = -1;
    int contentWidth = 0;                       // needed by the widest painted row; 0: all painted rows fit
    std::unordered_map<int, Index> indexOfRow;  // item of each shown row; filled on demand
    std::set<Index> paintedRows;
    std::set<Index> selectedRows;  // at the last paint
    TmsControls::RowMarks marks;   // `current`: the row from which the arrow keys continue
    bool isPainted = false;

    Index hotRow = noRow;
    Index reportedHotRow = noRow;
    Index lastMouseRow = noRow;
    CPoint lastMousePoint, pressPoint;
    bool isTooltipShown = false;
    WTimer hotTimer;

    WatchedImages watchedImages{[this](const Str&) { OnImageUpdated(); }};

    DropTarget dropTarget;
    WTimer autoScrollTimer;
    bool isAutoScrolling = false;

    WXmlNodeList editorNodes;  // only the first is used
    Str editorDialog;          // empty: no editor is open
    TmsUtils::Event<void()> launchSiteMoved;
    int lastEditedItem = -1;
    Str editedKey;  // finds the edited row again among new rows
    IUserInterfaceMgr::Task navigateTask;

    static constexpr Index noRow = ~Index(0);
};

}  // namespace Framework::UI::Experimental
