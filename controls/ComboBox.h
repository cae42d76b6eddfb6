#pragma once

#include "binding/List.h"
#include "controls/UIItem_ComboBox.h"
#include "items/ClassicControl.h"

// The element "comboBox": texts to choose from, and when it is editable a field for others. What is chosen or
// typed becomes the bound current item.
class WCmnUI_ComboBox
    : public ClassicControl<WCmnUI_ComboBox, WCmnUI_LabeledControl, WCmnUI_UIItem_ComboBox> {
public:
    explicit WCmnUI_ComboBox(WCmnUI_GlobalItemProperties& properties);

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    void Cancel() override;  // also what is not written yet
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
    void ShowCurrentItem();
    void OnEditableChanged();
    void ShowSelectionRange();
    void DisableInputMethod();

    void ReadSelection();
    void ReadSelectionRange();
    bool HasFocusInField() const;
    void EndEdit();

    ITamsoBinding<WCmnUI_List> items;
    ITamsoBinding<WCmnUI_ListItem> currentItem;
    ITamsoBinding<int> editable;
    ITamsoBinding<int> sort;
    ITamsoBinding<CPoint> selectionRange;  // first character and end
    ITamsoBinding<int> onIMEDisabled;
    ITamsoBinding<TmsStringT<wchar_t>> focusStyle;     // after a choice
    ITamsoBinding<TmsStringT<wchar_t>> characterMask;  // all that can be typed; empty: anything
    IEventBinding onKillFocus, onCommit;
    bool isWindowEditable = false;
    bool isTakenFromList = false;   // which was open
    bool isLeftByTab = false;       // for the next control, not the document
    bool isTyping = false;          // news waits until the user is done
    TmsStringT<wchar_t> shownText;  // before he began
};

class WCmnUI_ComboEdit : public WCmnUI_UIItem_ComboEdit {
public:
    explicit WCmnUI_ComboEdit(WCmnUI_ComboBox& combo) : combo(combo) {}

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnChar(UINT character, UINT repeatCount, UINT flags);

    WCmnUI_ComboBox& combo;
};
