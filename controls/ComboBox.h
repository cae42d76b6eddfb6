#pragma once

#include "binding/List.h"
#include "controls/UIItem_ComboBox.h"
#include "items/ClassicControl.h"

// The element "comboBox": a list of texts to choose from, and a field to type others if it is editable. The
// chosen or typed text becomes the bound current item.
class WCmnUI_ComboBox
    : public ClassicControl<WCmnUI_ComboBox, WCmnUI_LabeledControl, WCmnUI_UIItem_ComboBox> {
public:
    explicit WCmnUI_ComboBox(WCmnUI_GlobalItemProperties& properties);

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    // Closes an open list without a choice. If the combo has the focus, a change that is not written yet is
    // discarded.
    void Cancel() override;
    void UpdateFromBindings(bool force) override;

    WTamsoComboEdit* ConstructComboEdit() override;
    int OnEditCaretMoved() override;
    int OnEditChange() override;
    int OnKillFocus() override;
    int OnSelChange() override;
    int OnSelEndOk() override;

    bool CanType(wchar_t character) const;
    static BindingMap GetBindingMap();

protected:
    void UpdateAvailableForShowAmbiguous() override;

private:
    void FillList();
    int FindRow(const WCmnUI_ListItem& item) const;  // CB_ERR: there is none
    void ShowCurrentItem();
    void OnEditableChanged();
    void ShowSelectionRange();
    void SelectText();  // selects the whole text, so that the next letter replaces it
    void DisableInputMethod();

    void ReadSelection();
    void ReadSelectionRange();
    bool HasFocusInField() const;
    void EndEdit();

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_ListItem> currentItem;
    ITamsoBinding<int> editable;
    ITamsoBinding<int> sort;
    ITamsoBinding<CPoint> selectionRange;  // start and end of the selection in the field
    ITamsoBinding<int> onIMEDisabled;
    ITamsoBinding<TmsStringT<wchar_t>> focusStyle;     // never read: that of WCmnUI_Control is used
    ITamsoBinding<TmsStringT<wchar_t>> characterMask;  // characters that can be typed; empty: all
    IEventBinding onKillFocus, onCommit;
    bool isWindowEditable = false;
    bool isTakenFromList = false;   // a row was chosen in the open list
    bool isChoosingByTab = false;   // Tab chooses a row, and will then move the focus to the next control
    bool isTyping = false;          // the user edits the text: new values of the source are shown later
    TmsStringT<wchar_t> shownText;  // text of the field before the user typed
};

class WCmnUI_ComboEdit : public WCmnUI_UIItem_ComboEdit {
public:
    explicit WCmnUI_ComboEdit(WCmnUI_ComboBox& combo) : combo(combo) {}

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnChar(UINT character, UINT repeatCount, UINT flags);

    WCmnUI_ComboBox& combo;
};
