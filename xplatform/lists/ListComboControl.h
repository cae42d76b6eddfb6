#pragma once

#include "buttons/PopupDialogOwner.h"
#include "items/WithBindings.h"
#include "xplatform/lists/ComboDropDown.h"
#include "xplatform/lists/ListDataControl.h"

// Base of the two combos that show the chosen row of a list. The list opens in a pop-up. The program can
// provide the list (see `dropDown`). Otherwise the combo creates a list that uses the same data source as the
// combo: the list writes the chosen row to the source, and the combo reads the row from there.
// In an editable combo, the user can also type. The text may be completed to a matching row. If no row has
// the typed text, a new item with this text becomes the current item.
class WListComboControl : public WithBindings<WListComboControl, WListDataControl<WCmnUI_LabeledControl>>,
                          public IPopupDialogOwner {
public:
    WListComboControl(WCmnUI_GlobalItemProperties& properties, ILabeledControlItem& labelItem);

    static BindingMap GetBindingMap();

    // IPopupDialogOwner
    IDataContext* PopupGetDataContext() override;
    bool PopupIsList() override { return true; }
    void PopupOnOk() override;
    void PopupOnCancel() override;
    void PopupOnDestroy() override;
    Framework::LayoutProperties PopupGetLayoutProperties() override;

protected:
    // Implemented by the derived combo
    virtual Str GetDropDownSource() const = 0;  // name of the IComboDropDownDS that closes the list
    virtual bool ShowsDropDownArrow() const = 0;
    virtual Str GetEditText() const = 0;
    virtual void SetEditText(const Str& text) = 0;
    virtual void SelectEditText(int first) = 0;  // from `first` to the end
    virtual void RepaintFace() = 0;
    virtual void TakeFocus() = 0;
    // Not called if the combo is editable, or while the main frame is embedded in another program's window.
    virtual void OnListOpened() = 0;
    virtual void ApplyCurrentItem() = 0;
    virtual void OnEditableChanged() = 0;
    virtual void ApplyCueText() = 0;
    virtual void ApplyMaxNumChars() = 0;
    // Commits the typed text when the focus has left the combo and its list.
    virtual void CommitAndNotify() = 0;

    void UpdateFromBindings(bool force) override;
    void UpdateAvailableForShowAmbiguous() override;
    void ShowWhetherObjectsDiffer() override {}  // CommitCurrentItem does this
    void OnItemsChanged() override;
    void ReadSettings();  // called while the item is created

    // The list
    IUserInterfaceMgr* GetUIMgr();
    bool IsDropDownOpen();
    void ToggleDropDown();
    void CloseDropDown();
    void EnterDropDown();  // opens the list or, if it is open, moves the focus into it
    // Passes a letter or a navigation key to the list, and opens it if necessary. False: it is another key,
    // or the combo is editable.
    bool ForwardKeyToList(unsigned key);
    void HideAfterChoice();
    // Call it when the focus leaves the text field. True: do not commit the typed text yet, because the user
    // may still choose a row in the open list instead.
    bool SetTypingAsideForList();

    // Typing
    void BeginTyping();  // call it whenever the user has changed the text
    void CompleteText(const Str& text, bool isDeletion);
    void CommitEditText();
    // Ends the typing and writes the current item. Call it before "onCommit" is fired, because the data
    // source needs the item by then.
    void CommitCurrentItem();
    // Discards typed text that is not written yet, for Escape. False: there was none.
    bool UndoTyping();
    void ClearUndoHistory();

    bool HasOwnFace() const { return comboSubType.GetValue() != L"none"; }
    bool HasPicture() const { return comboSubType.GetValue() == L"image"; }
    bool IsStretchy() const { return comboHeight.GetValue() == L"stretchy"; }
    void FitLayout(Framework::LayoutProperties& layout, const CRect& padding, int labelWidth,
                   const Glazier::IMetrics& metrics) const;
    void DrawCurrentIcon(const Framework::DCXCDC& dc, const CRect& rect,
                         const Glazier::IMetrics& metrics) const;

    ITamsoBinding<WCmnUI_Guid> dropDown;  // GUID of an item or a dialog; empty: a list is generated
    ITamsoBinding<TmsUtils::Any> dropDownContext;
    ITamsoBinding<Str> cueText;
    // GUID of a dialog that is the template for the pop-up. Used only if `dropDown` names an item: the pop-up
    // is then a copy of this dialog, with the item in it.
    ITamsoBinding<WCmnUI_Guid> dropDownTemplate;
    ITamsoBinding<WXmlNode> currentItem;
    ITamsoBinding<int> autoHide, editable, autoComplete, dropped;
    ITamsoBinding<Str> comboSubType, comboHeight;
    ITamsoBinding<int> maxNumChars, enterToCommit;
    ITamsoBinding<int> iconSize;  // of the list that is generated if `dropDown` is empty
    ITamsoBinding<Str> searchMode;
    IEventBinding onDroppedDown, onKillFocus, onCommit, onCancelEdit;
    Str typedText;          // what the user had typed at the last completion
    bool isTyping = false;  // true: the data source does not replace the text until it is committed or undone
    // "onCommit" was fired after the last edit, so losing the focus does not fire it again
    bool isCommitted = false;
    IUserInterfaceMgr::Task hideTask;
    // Commits the typed text if the combo does not have the focus after its list has closed.
    IUserInterfaceMgr::Task commitTask;

private:
    void WriteDropDown();
    WXmlNode MakeList(const Str& guid);
    void WriteDialogFromTemplate();
    bool DoesDropDownExist() const;
    void OnDropDownContextChanged();
    void SendToDropDown(UINT message, WPARAM key);
    void OnCurrentItemChanged();
    void OnClosedWithoutChoice();
    bool FindRowContaining(const Str& text, Row& row, Str& completion);
    bool IsTypedAfterCompletion(const Str& text) const;

    std::shared_ptr<ComboDropDown> popup = std::make_shared<ComboDropDown>();
    IDataContext* ownContext = nullptr;  // from "dropDownContext"
    Str shownText;                       // text of the field before the user typed
    WXmlNode typedItem;                  // typed text, written if the user chooses no row in the list
    // True while SetTypingAsideForList resets `currentItem` to the value in the data source. Meanwhile, the
    // text field must keep the typed text.
    bool ignoresItemChange = false;
    bool isInList = false;  // the focus has left the field while the list was open: the user may choose a row
    struct {
        Str before, typed, after;
    } completed;  // the found row's text, split into the typed part and what surrounds it
};
