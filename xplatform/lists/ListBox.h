#pragma once

#include <unordered_map>

#include "binding/DropData.h"
#include "buttons/PopupDialogOwner.h"
#include "core/StringHash.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/ClassicControl.h"
#include "items/EditorPlace.h"
#include "items/KeysIfBound.h"
#include "items/LatePictures.h"
#include "items/UnwrittenChange.h"
#include "platform/comctl/list-rules.h"
#include "platform/glazier/images.h"
#include "platform/glazier/mixins.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/ListDataControl.h"
#include "xplatform/lists/WindowLessItemMixinHost.h"
#include "xplatform/lists/XmlListItemModel.h"

namespace Framework::UI::Experimental {

// The element "listBoxEx": a list with columns, the list of a drop-down or a grid of pictures, depending on
// "viewMode". The rows come from XML nodes, or one by one from delegates of the data source.
class WListBox : public ClassicControl<WListBox, WListDataControl<WCmnUI_Control>, WItemBase>,
                 public IPopupDialogOwner,
                 public Glazier::IMouseClickOwner {
public:
    using Str = TmsStringT<wchar_t>;
    using Base = ClassicControl<WListBox, WListDataControl<WCmnUI_Control>, WItemBase>;

    explicit WListBox(WCmnUI_GlobalItemProperties& properties);
    ~WListBox() override;
    static BindingMap GetBindingMap();

    IPlatformListBoxControl* GetListElement() const { return element.get(); }
    const std::shared_ptr<WXmlListItemModel>& GetModel() const { return model; }

    // The control as an item of its container
    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    Glazier::IMixinHost* GetMixinHost() override { return mixinHost.get(); }
    void InvalidateLayoutMetrics() override;
    void Ok() override;
    void OnFocusIn() override;
    void OnFocusOut() override;
    bool WantsKey(unsigned key) override {
        return UsesKey(KeysIfBound(onDeleteItem, Keys_Delete) | KeysIfBound(onCopyItem, Keys_Copy) |
                           (editorNodes.Count() ? Keys_F2 : 0),
                       key);
    }

    // The rows
    WXmlNode GetItemNode(Row row) override;
    void OnItemsChanged() override;
    void OnCurrentSelectionChanged() override;
    bool SearchToIndex(const Str& text, Row& row, Row first, Row last) override;

    // IPopupDialogOwner, for the open editor
    PEHandle PopupGetOwnerWindow() override {
        return element ? element->GetElement()->GetHandle() : PEHandle();
    }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }
    void PopupGiveOwnerFocus() override;
    void PopupRegisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        editorMoved.Subscribe(listener.GetObject(), listener);
    }
    void PopupUnregisterLaunchSiteRectListener(const TmsUtils::Delegate<void()>& listener) override {
        editorMoved.Unsubscribe(listener.GetObject());
    }
    CRect PopupGetLaunchSiteRect() override { return GetEditorPlace().rect; }
    void PopupShowLaunchSite() override { FollowEditedRow(); }
    bool PopupUseFixedPosition() override { return GetEditorPlace().hasFixedSize; }
    bool PopupIsEditor() override { return true; }
    bool PopupDoesKillFocusCommit() override;
    bool PopupOnNavigateLoop(bool forward) override;
    void PopupOnOk() override { OnEditorClosed(); }
    void PopupOnCancel() override { OnEditorClosed(); }
    void PopupOnDestroy() override { OnEditorClosed(); }

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void PerformLayoutInRect(CRect rect, IWindowMover& mover) override;
    bool WritePending() override;
    void UpdateAvailableForImageList() override;
    void OnColorSchemeChanged() override;
    FormerRows TakeFormerRows() override;
    Str GetRowKey(int row) override;
    int FindRowByKey(const Str& name) override;
    void OnMouseDragStart(CPoint start) override;

private:
    // Identifies a row, to find it again among new rows.
    struct RowId {
        Str name;
        int number = -1;
    };
    struct Cell {
        RowId row;
        int column = -1;
    };

    void FillEventHandlers();
    IUserInterfaceMgr* GetUIMgr() const;

    // Rows
    int NumberOf(const TmsItemIndex& index) const;
    WXmlNode NodeOf(const TmsItemIndex& index);
    TmsItemIndex IndexOfNumber(long long row) const;
    TmsItemIndex IndexOfGuid(const Str& guid) const;
    RowId IdOf(const TmsItemIndex& index) { return {GetRowKey(NumberOf(index)), NumberOf(index)}; }
    TmsItemIndex Find(const RowId& id) { return IndexOfNumber(FindAgain(id.name, id.number)); }
    bool ApplyGroupStates();
    Str GetCellText(int row, int column);
    Str GetVirtualText(int row, int column);

    // Selection
    void ApplySelection();
    std::vector<TmsItemIndex> GetSelectedRows() const;
    void WriteSelection();
    std::vector<int> GetSelectedNumbers() const;
    void RecordSelectedRowKeys();
    void Activate();
    WXmlNode MakeSelection(const std::vector<TmsItemIndex>& rows);
    bool DeselectHiddenRows() {
        return element && WListDataControl::DeselectHiddenRows(MakeSelection(GetSelectedRows()));
    }
    void OnMultipleSelectChanged() {
        if (element) element->SetMultipleSelect(multipleSelect != 0);
    }
    void SearchByTyping(const Str& text);
    void OnTypingPaused();
    void OnHotTimer();

    // Input
    void OnKey(const IPlatformElement::KeyEvent& event, EventResult& result);
    void OnItemClicked(const TmsItemIndex& index, int column, CPoint point,
                       IPlatformListBoxControl::Click click);
    void OnItemActivated(const TmsItemIndex& index);
    void OnItemTooltip(const TmsItemIndex& index, int column, CPoint screen);
    void OnContextMenu(const IPlatformElement::ContextMenuEvent& event, EventResult& result);
    void OnDragData(ITamsoBinding<DropDataPtr>& property, const IPlatformElement::DragEvent& event,
                    EventResult& result, bool needsRow);
    void FocusSibling(bool forward);
    WListBox* FindSibling(bool forward);

    // Columns and sizes
    void OnHeaderItemsChanged();
    void OnViewModeChanged();
    void OnSizeChanged();
    void OnIconSizeChanged() { ApplyIconSize(GetIconExtent()); }
    void OnCueTextChanged() {
        if (element) element->SetCueText(cueText);
    }
    CSize GetIconExtent() const;
    void ApplyIconSize(CSize size);
    void ApplyItemSpacing();
    void UpdateFitSize();
    void UpdateColumnWidths(bool rowsAreNew);
    void FitColumns(bool rowsAreNew);
    int MeasureColumn(int column);
    bool HasGrowingColumn() const;
    int GetWidthBeforeText();
    void ApplyScheme();

    // Pictures
    TmsUtils::comlike_ptr<IImage> FindImage(const Str& name, int row);
    bool HasRowImage(int row);
    CRect PaintItemImage(SkCanvas* canvas, int row);
    void OnImageUpdated(const Str& name);

    // Check boxes
    void OnCheckedItemsChanged();
    void WriteCheckedItems();

    // Editors
    void OnEditorsChanged();
    void OnIsEditingChanged();
    void EditSelectedRow();
    void OpenEditorOnClick(const TmsItemIndex& index, int column, CPoint point);
    WXmlNode GetEditorNode(int column) const;
    void SelectEditedRow(const TmsItemIndex& index);
    void ShowCell(const TmsItemIndex& row, int column);
    void OpenEditor(const TmsItemIndex& index, int column);
    EditorPlace GetEditorPlace() const;
    void OpenPendingEditor();
    void FollowEditedRow();
    void MoveEditor();
    void CloseEditor();
    void OnEditorClosed();

    ITamsoBinding<WXmlNode> headerItems{TmsUtils::MakeDelegate<&WListBox::OnHeaderItemsChanged>(this)};
    ITamsoBinding<WXmlNode> editors{TmsUtils::MakeDelegate<&WListBox::OnEditorsChanged>(this)};
    ITamsoBinding<WXmlNode> hotTrackItem;
    ITamsoBinding<int> hotTrackInterval;
    ITamsoBinding<int> multipleSelect{TmsUtils::MakeDelegate<&WListBox::OnMultipleSelectChanged>(this)};
    ITamsoBinding<int> headersVisible;
    ITamsoBinding<int> minHeight{TmsUtils::MakeDelegate<&WListBox::OnSizeChanged>(this)};
    ITamsoBinding<int> maxHeight{TmsUtils::MakeDelegate<&WListBox::OnSizeChanged>(this)};
    ITamsoBinding<int> autoHeight{TmsUtils::MakeDelegate<&WListBox::OnSizeChanged>(this)};
    ITamsoBinding<int> iconSize{TmsUtils::MakeDelegate<&WListBox::OnIconSizeChanged>(this)};
    CSize appliedIconSize;
    ITamsoBinding<Str> viewMode{TmsUtils::MakeDelegate<&WListBox::OnViewModeChanged>(this)};
    ITamsoBinding<int> noFocusSelection;
    ITamsoBinding<int> siblingNavigation;
    ITamsoBinding<Str> cueText{TmsUtils::MakeDelegate<&WListBox::OnCueTextChanged>(this)};
    ITamsoBinding<CSize> itemSpacing{TmsUtils::MakeDelegate<&WListBox::ApplyItemSpacing>(this)};
    ITamsoBinding<CSize> customSize;
    ITamsoBinding<int> isEditing{TmsUtils::MakeDelegate<&WListBox::OnIsEditingChanged>(this)};
    ITamsoBinding<int> subItem;
    ITamsoBinding<int> showCheckBoxes;
    ITamsoBinding<WXmlNode> checkedItems{TmsUtils::MakeDelegate<&WListBox::OnCheckedItemsChanged>(this)};
    ITamsoBinding<int> collapsibleGroups;
    ITamsoBinding<int> useExcessWidth;
    ITamsoBinding<int> mouseWheelRotation;
    ITamsoBinding<WXmlNode> groupState;
    ITamsoBinding<int> hideLabels;
    ITamsoBinding<int> hideItemBackground;
    ITamsoBinding<WCmnUI_Guid> contextMenu;
    ITamsoBinding<int> sorted;
    ITamsoBinding<int> fitCaptionMaxWidth;
    ITamsoBinding<CSize> gridSize;
    ITamsoBinding<CSize> itemsTopLeftPadding;
    ITamsoBinding<int> useHotSelectedItem;
    ITamsoBinding<int> useNativeSelection;
    IEventBinding onBeginDrag;
    ITamsoBinding<DropDataPtr> onDragEnter;
    IEventBinding onDragLeave;
    ITamsoBinding<DropDataPtr> onDragOver;
    ITamsoBinding<DropDataPtr> onDrop;
    IEventBinding onItemActivate;
    IEventBinding onItemFlyout;
    IEventBinding onAddItem;
    IEventBinding onDeleteItem;
    IEventBinding onCopyItem;
    IEventBinding onItemClick;

    std::unique_ptr<CrossplatformWindowLessItemMixinHost> mixinHost;
    std::unique_ptr<Glazier::WMouseClickMixin> clickMixin;
    IPlatformElement::EventHandlers ownHandlers;
    Str handlerKey;
    std::shared_ptr<WXmlListItemModel> model;
    std::unique_ptr<IPlatformListBoxControl> element;

    int viewClass = 0;  // 1: rows, 2: a grid; set by the first "viewMode", not changed by later ones
    bool isDropList = false;
    bool isCustomDraw = false;
    int columnCount = 0;       // 0: neither columns nor rows are read yet
    int columnAreaWidth = -1;  // width that the columns were fitted to; -1: they must be fitted
    CSize measuredSize;        // what all rows need, for "autoHeight"
    // Sizes of the whole grid and of a cell for "fitCaptionMaxWidth", in pixels at 96 dpi.
    CSize fitTotal{-1, -1}, fitCell{-1, -1};
    WXmlNodeList headerNodes;
    WXmlNodeList editorNodes;

    UnwrittenChange selectionChange{TmsUtils::MakeDelegate<&WListBox::WriteSelection>(this)};
    UnwrittenChange checkChange{TmsUtils::MakeDelegate<&WListBox::WriteCheckedItems>(this)};
    TmsItemIndex lastHotRow;
    Str typedText;
    Glazier::WTimer hotTimer, typingTimer;

    WatchedImages watchedImages{[this](const Str& name) { OnImageUpdated(name); }};
    static constexpr int severalRows = -1;
    std::unordered_map<Str, int, StringHash> imageRows;  // the row that shows each picture, or severalRows
    bool hasClearedImageRows = false;                    // imageRows was emptied because it was too large
    struct {
        int row = -1;
        WXmlNode node = {};  // only for rows from delegates
        TmsUtils::comlike_ptr<IImage> image = {};
    } paintedRow;  // cached while one row is painted

    Str editorDialog;  // empty: no editor is open
    Cell editedCell, pendingCell;
    TmsControls::EditWait editWait{TmsUtils::MakeDelegate<&WListBox::OpenPendingEditor>(this)};
    TmsUtils::Event<void()> editorMoved;
};

}  // namespace Framework::UI::Experimental
