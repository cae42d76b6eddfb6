#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "binding/DropData.h"
#include "buttons/PopupDialogOwner.h"
#include "controls/ForwardingOleDropTarget.h"
#include "items/ClassicControl.h"
#include "items/KeysIfBound.h"
#include "items/LatePictures.h"
#include "platform/glazier/images.h"
#include "platform/glazier/timer.h"
#include "platform/mfc/image-list.h"
#include "platform/mfc/tree-ctrl.h"

class WCmnUI_TreeCtrl;
class CTreeDropTarget : public CForwardingOleDropTarget<WCmnUI_TreeCtrl> {};

// The element "treeControl": a native tree that mirrors the elements of a document. When an element moves
// within the document, its tree item moves, too. An expanded item then stays expanded, and the user can go on
// typing a new name. Elements named "container" only group other elements. The control paints the rows
// itself; a template can add buttons at their right end.
class WCmnUI_TreeCtrl : public ClassicControl<WCmnUI_TreeCtrl, WCmnUI_Control, WCmnUI_UIItem_Wnd, CTreeCtrl>,
                        public IPopupDialogOwner {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WCmnUI_TreeCtrl(WCmnUI_GlobalItemProperties& properties);
    ~WCmnUI_TreeCtrl() override;
    static BindingMap GetBindingMap();

    // The control as an item of its container
    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    void Ok() override;
    void Cancel() override;
    void InvalidateLayoutMetrics() override;

    // Drags over the window, with points in client coordinates
    DWORD DragEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    DWORD DragOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point);
    void DragLeave();
    bool Drop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point);

    Framework::PEHandle PopupGetOwnerWindow() override { return Framework::PEHandle(m_hWnd); }
    IDataContext* PopupGetDataContext() override { return GetDataContext(); }

    bool WantsKey(unsigned key) override {
        return UsesKey(KeysIfBound(onDeleteItem, Keys_Delete) | (editable ? Keys_F2 : 0), key);
    }
    const AFX_MSGMAP* GetMessageMap() const override;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateAvailableForImageList() override;

private:
    // Data of one tree item, whose lParam points to this record.
    struct ItemRecord {
        Str guid;
        Str label;  // as shown; may be shortened to leave room for buttons
        Str icon;   // empty: the item has no icon, or the image list lacks it
        WXmlNode node;
        HTREEITEM item = nullptr;
        bool isBold = false;
        bool isBranch = false;  // has child items
        int lastSync = 0;       // number of the last synchronization that found the element
    };
    // The attributes of an element.
    struct Entry {
        Entry(const WXmlNode& element, const ItemRecord* likely);

        Str guid, text, icon;
        bool isContainer, isBold, hasCheck, isChecked, hasElements;
    };
    struct GuidHash {
        size_t operator()(const Str& guid) const { return std::hash<std::wstring_view>()(guid.AsView()); }
    };
    struct ItemButton {
        WXmlNode node, item;
        CRect rect;
    };
    enum class Press { None, Button, Check };
    enum CheckState { Unchecked, Checked, Mixed };

    // Sends a message to the native tree directly, past the message handlers of this class.
    LRESULT AskTree(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return const_cast<WCmnUI_TreeCtrl*>(this)->DefWindowProc(message, wParam, lParam);
    }
    HTREEITEM Next(HTREEITEM item, UINT which) const {
        return reinterpret_cast<HTREEITEM>(AskTree(TVM_GETNEXTITEM, which, reinterpret_cast<LPARAM>(item)));
    }
    // Returns the item's state, its record and whether it has children. Empty: `item` is null or was deleted.
    TVITEMW Read(HTREEITEM item) const;
    ItemRecord* RecordOf(HTREEITEM item) const { return reinterpret_cast<ItemRecord*>(Read(item).lParam); }
    ItemRecord* Find(const WXmlNode& node);  // by the GUID of `node`
    ItemRecord* Find(const Str& guid);
    WXmlNode NodeOf(HTREEITEM item) const;
    CPoint CursorPoint() const;
    void SetLabel(ItemRecord& record, const Str& label);
    void SetStateImage(HTREEITEM item, int index);
    bool HasTriangles() const { return appearance.GetValue() == L"triangles"; }
    // Whether the state images are the triangles of expanded and collapsed items. With check boxes, they are
    // the check marks.
    bool HasTriangleStateImages() const { return !showCheckBoxes && HasTriangles(); }

    // Elements of the document
    void SyncItems();
    std::vector<HTREEITEM> GetLines() const;
    void RestoreGap(const std::vector<HTREEITEM>& formerLines, HTREEITEM gone, int formerGap);
    void MarkAsFound(ItemRecord& record);
    void DeleteMissingItems();
    void SyncChildren(const WXmlNode& node, HTREEITEM parent, HTREEITEM& previous);
    void SyncItem(const WXmlNode& element, const Entry& entry, ItemRecord* next, HTREEITEM parent,
                  HTREEITEM& previous);
    HTREEITEM NextOf(HTREEITEM parent, HTREEITEM previous) const;  // the first child if `previous` is null
    ItemRecord& InsertItem(const Str& guid, const Str& text, HTREEITEM parent, HTREEITEM previous);
    void ApplyAttributes(ItemRecord& record, const WXmlNode& element, const Entry& entry);
    void ApplyCheck(HTREEITEM item, bool isChecked);
    void DeleteItemTree(HTREEITEM item);
    void EraseRecords(HTREEITEM item);
    void UpdateTriangles();
    void BuildImageLists();
    void OnStateImagesChanged();

    // Selection, activation, renaming
    void OnCurrentSelectionChanged();
    void WriteCurrentSelection() { currentSelection = NodeOf(GetSelectedItem()); }
    void OnIsEditingChanged();
    bool IsEditedElsewhere() const;
    bool ActivateItem(HTREEITEM item);

    // Check marks
    CheckState GetCheckState(HTREEITEM item) const;
    void ToggleCheck(HTREEITEM item);
    void SetCheckBelow(HTREEITEM item, CheckState state, std::vector<HTREEITEM>& changed);
    void UpdateParentCheck(HTREEITEM parent, std::vector<HTREEITEM>& changed);
    void UpdateParentChecks(HTREEITEM parent);  // updates `parent` and all items below; null: the whole tree
    void ReportChecks(const std::vector<HTREEITEM>& changed);
    void OnChangedCheckedItems();
    bool BeginCheckCapture(HTREEITEM item, UINT hit);

    // Buttons at the right end of a row, the first one rightmost
    std::vector<ItemButton> GetItemButtons(HTREEITEM item) const;
    std::optional<ItemButton> ButtonAt(HTREEITEM item, CPoint point) const;
    bool IsButtonVisible(const ItemButton& button, bool isSelected) const;
    static Str ButtonText(const ItemButton& button, const wchar_t* attribute);
    void InvokeButton(const ItemButton& button);
    void ShowMenu(IUserInterfaceMgr& uiMgr, const Str& menu, CPoint point);
    void TrackPointer(CPoint point);
    void ShowToolTip(const Str& text);

    // Painting
    void FitLabel(HTREEITEM item);
    void PaintRow(const NMTVCUSTOMDRAW& draw);
    void PaintButtons(const Framework::DCXCDC& dc, HTREEITEM item);
    TmsUtils::comlike_ptr<Framework::IImage> GetImage(const Str& name) const;

    // Drops
    Framework::DropDataPtr MakeDropRecord(TmsClip::DataPtr data, CPoint point, HTREEITEM& item) const;
    DWORD TrackDrag(ITamsoBinding<Framework::DropDataPtr>& property, TmsClip::DataPtr data, CPoint point);
    void UpdateAutoScroll(CPoint point);
    void OnAutoScroll();

    // Messages
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* next);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnKeyUp(UINT key, UINT repeat, UINT flags);
    void OnKillFocus(CWnd* next);

    // Notifications of the native tree
    LRESULT OnSelChanged(NMTREEVIEWW* change);
    LRESULT OnItemExpanding(NMTREEVIEWW* change);
    LRESULT OnBeginLabelEdit(NMTVDISPINFOW* request);
    LRESULT OnEndLabelEdit(NMTVDISPINFOW* result);
    LRESULT OnDoubleClick(NMHDR*);
    LRESULT OnClick(NMHDR*);
    LRESULT OnItemMenu(NMHDR*);
    void OnContextMenu(CWnd*, CPoint);
    void ShowItemMenu(CPoint point);
    LRESULT OnCustomDraw(NMTVCUSTOMDRAW* draw);
    LRESULT OnBeginDrag(NMTREEVIEWW* drag);

    ITamsoBinding<WXmlNode> templates, items, currentHot, currentSelection, changedCheckedItems;
    ITamsoBinding<Str> itemMenu, renameItem, appearance;
    ITamsoBinding<int> editable, isEditing, showCheckBoxes;
    ITamsoBinding<Framework::DropDataPtr> onDragEnter, onDragOver, onDrop;
    IEventBinding onItemActivate, onDeleteItem, onBeginDrag, onDragLeave;

    CTreeDropTarget dropTarget;
    WTimer autoScrollTimer{TmsUtils::MakeDelegate<&WCmnUI_TreeCtrl::OnAutoScroll>(this)};
    WPARAM autoScrollCode = SB_LINEUP;
    std::unordered_map<Str, ItemRecord, GuidHash> records;  // by GUID; the tree items point to the records
    Framework::ImageList images;                            // the image list at the last synchronization
    // These image lists stay empty. They only make the native tree leave room for the pictures that this
    // control paints itself.
    CImageList normalImages, stateImages;
    LatePictures latePictures{ImageListBinding()};
    bool hasIcons = false, lacksIcons = false;

    UnwrittenChange selectionChange{TmsUtils::MakeDelegate<&WCmnUI_TreeCtrl::WriteCurrentSelection>(this)};
    // While isSyncing, selection changes are not written, and a further synchronization is only noted in
    // needsSync.
    bool isSyncing = false, needsSync = false;
    bool needsParentChecks = false;
    int syncNumber = 0;     // number of the present synchronization
    size_t foundCount = 0;  // elements found by the present synchronization
    bool isLabelEdited = false, endsEditAfterSync = false;
    // The value of changedCheckedItems that was applied last, as XML. The same value is not applied again,
    // unless SyncItems or ToggleCheck has cleared this string.
    Str lastCheckedItems;

    Press press = Press::None;
    ItemButton pressedButton;
    Str openMenu;  // the menu that a row has opened last; may be closed by now
    CRect hotButton;
    Str shownToolTip;
    HTREEITEM checkTarget = nullptr;
    int checkTop = 0;  // top of checkTarget's row when the mouse pressed its check box
    bool isSpaceDown = false;
};
