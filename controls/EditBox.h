#pragma once

#include "controls/UIItem_EditBox.h"
#include "items/ClassicControl.h"

// One or several lines of text to edit. Each change goes to the bound text. The edit ends when the box loses
// the focus, and on Return unless that types a line break.
class WCmnUI_EditBox : public ClassicControl<WCmnUI_EditBox, WCmnUI_LabeledControl, WCmnUI_UIItem_EditBox> {
public:
    explicit WCmnUI_EditBox(WCmnUI_GlobalItemProperties& properties);

    using WCmnUI_UIItem::CreateItem;
    int CreateItem(CWnd* parent) override;
    int OnItemKillFocus() override;
    void Ok() override;
    void UpdateFromBindings(bool force) override;

    BOOL PreTranslateMessage(MSG* message) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    static BindingMap GetBindingMap();

protected:
    using Text = ITamsoBinding<TmsStringT<wchar_t>>;

    bool EndTyping(bool accepts) override;
    int OnChange() override;
    int OnKillFocus() override;
    void UpdateAvailableForVisible() override;
    void UpdateAvailableForShowAmbiguous() override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    void OnKeyDown(UINT key, UINT repeatCount, UINT flags);
    void OnChar(UINT character, UINT repeatCount, UINT flags);
    void OnPaint();
    HBRUSH OnColor(CDC* dc, UINT type);
    LRESULT OnGetDlgCode(WPARAM key, LPARAM message);
    LRESULT OnSetFont(WPARAM font, LPARAM redraw);

private:
    void ShowText();
    void ShowCueText();
    void ShowValidity();
    void LimitLength();
    void OnLineCountChanged();
    void ApplyReadOnly();

    TmsStringT<wchar_t> GetText() const;
    void CaptureKey(unsigned key);
    void TypeReturn();
    bool IsShiftReturn() const;  // whether Shift is held and makes Return type a line break

    bool isReadingBack = false;       // true while the typed text is written and read back
    bool hasNewerSourceText = false;  // the source's text has changed while the user types; shown afterwards

    Text text;
    Text cueText;
    Text contentValid;
    Text includedEditableChars;
    Text excludedEditableChars;
    ITamsoBinding<int> maxNumChars;
    ITamsoBinding<int> numLines;
    ITamsoBinding<int> multiLine;
    ITamsoBinding<int> wantReturn;
    ITamsoBinding<int> wantVirtualKey;
    ITamsoBinding<unsigned> virtualKey;
    ITamsoBinding<int> readOnly;
    ITamsoBinding<int> readOnlySelectableLabel;
    ITamsoBinding<int> password;
    ITamsoBinding<int> shiftEnterIsNewline;
    ITamsoBinding<int> modalFocusOnShow;
    IEventBinding onEnter;
    IEventBinding onEscape;
    IEventBinding onLostFocus;
};
