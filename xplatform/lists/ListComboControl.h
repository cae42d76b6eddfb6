#pragma once

#include "buttons/PopupDialogOwner.h"
#include "items/WithBindings.h"
#include "xplatform/lists/ComboDropDown.h"
#include "xplatform/lists/ListDataControl.h"

// What the two combos over a list of rows have in common: a list drops down in a window of its own, and the
// combo shows the row that is current. List and combo are bound to the same texts of the document, so that a
// choice comes through the source. In an editable combo the user types: rows are found by their text, and a
// text without a row becomes an item of its own.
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
    // The combo's own side
    virtual Str GetDropDownSource() const = 0;  // the name of its IComboDropDownDS
    virtual bool ShowsDropDownArrow() const = 0;
    virtual Str GetEditText() const = 0;
    virtual void SetEditText(const Str& text) = 0;
    virtual void SelectEditText(int first) = 0;  // from there to the end
    virtual void RepaintFace() = 0;
    virtual void TakeFocus() = 0;
    virtual void OnListOpened() = 0;  // below a combo without a field
    virtual void ApplyCurrentItem() = 0;
    virtual void OnEditableChanged() = 0;
    virtual void ApplyCueText() = 0;
    virtual void ApplyMaxNumChars() = 0;
    virtual void CommitAndNotify() = 0;  // when one has left it

    void UpdateFromBindings(bool force) override;
    void UpdateAvailableForShowAmbiguous() override;
    void OnItemsChanged() override;
    void ReadSettings();  // while the item is created

    // The list
    IUserInterfaceMgr* GetUIMgr();
    bool IsDropDownOpen();
    void ToggleDropDown();
    void CloseDropDown();
    void EnterDropDown();  // opens it, or hands it the keyboard
    // Letters, and keys that move in lists, look for a row there. False: it is none of these.
    bool LookInDropDown(unsigned key);
    void HideAfterChoice();
    // The keyboard leaves the field. True: for the own list, where a choice replaces what was typed.
    bool GoesOnInList();

    // Typing
    void BeginTyping();  // or go on
    void CompleteText(const Str& text, bool isDeletion);
    void CommitEditText();
    void CommitCurrentItem();  // also what waits to be written: who hears of the commit finds it done
    bool TakeBackTyping();     // Escape, which does only that when there is any

    bool HasOwnFace() const { return comboSubType.GetValue() != L"none"; }
    bool HasPicture() const { return comboSubType.GetValue() == L"image"; }
    bool IsStretchy() const { return comboHeight.GetValue() == L"stretchy"; }
    void FitLayout(Framework::LayoutProperties& layout, const CRect& padding, int labelWidth,
                   const Glazier::IMetrics& metrics) const;
    void DrawCurrentIcon(const Framework::DCXCDC& dc, const CRect& rect,
                         const Glazier::IMetrics& metrics) const;

    ITamsoBinding<WCmnUI_Guid> dropDown;  // an item or a dialog; empty: a list is written
    ITamsoBinding<TmsUtils::Any> dropDownContext;
    ITamsoBinding<Str> cueText;
    ITamsoBinding<WCmnUI_Guid> dropDownTemplate;  // a dialog to put the item into
    ITamsoBinding<WXmlNode> currentItem;
    ITamsoBinding<int> autoHide, editable, autoComplete, dropped;
    ITamsoBinding<Str> comboSubType, comboHeight;
    ITamsoBinding<int> maxNumChars, enterToCommit;
    ITamsoBinding<int> iconSize;  // of the list that is written
    ITamsoBinding<Str> searchMode;
    IEventBinding onDroppedDown, onKillFocus, onCommit, onCancelEdit;
    Str typedText;             // the letters completed last, as they were typed
    bool isTyping = false;     // news does not replace the text, until it is committed or taken back
    bool isCommitted = false;  // "onCommit" has told of what the field holds
    IUserInterfaceMgr::Task hideTask;
    IUserInterfaceMgr::Task leaveTask;  // the list has closed, and the keyboard may be elsewhere

private:
    void ForgetTyping();
    void WriteDropDown();
    WXmlNode MakeList(const Str& guid);
    void WriteDialogFromTemplate();
    bool DoesDropDownExist() const;
    void OnDropDownContextChanged();
    void SendToDropDown(UINT message, WPARAM key);
    void OnCurrentItemChanged();
    void OnClosedWithoutChoice();
    bool FindRowContaining(const Str& text, Row& row, Str& completion);
    bool IsTypedBehindCompletion(const Str& text) const;

    std::shared_ptr<ComboDropDown> popup = std::make_shared<ComboDropDown>();
    IDataContext* ownContext = nullptr;  // from "dropDownContext"
    Str shownText;                       // before the user began to type
    WXmlNode typedItem;                  // not written yet, while one is in the list
    bool isSettingAside = false;         // that
    bool isInList = false;               // the keyboard went there from the field
    struct {
        Str before, typed, behind;
    } completed;  // the parts of the row that is shown since it contains what was typed
};
