#pragma once

#include "items/ClassicControl.h"
#include "platform/glazier/things.h"
#include "platform/tmsctl/combo.h"
#include "xplatform/lists/ListComboControl.h"

class WComboBoxContentButton : public Glazier::Button<Glazier::WHotTrackedLikeThing> {
public:
    using Button::Button;
};

// The element "comboBoxEx": a native combo whose own list never opens. That list holds only the current row;
// a list box drops down instead.
class WCmnUI_ComboBoxEx
    : public ClassicControl<WCmnUI_ComboBoxEx, WListComboControl, WCmnUI_UIItem_Wnd, WTamsoComboBox> {
public:
    using Str = TmsStringT<wchar_t>;

    explicit WCmnUI_ComboBoxEx(WCmnUI_GlobalItemProperties& properties);
    ~WCmnUI_ComboBoxEx() override { DeleteEdit(); }
    static BindingMap GetBindingMap() { return {}; }  // all properties are in the base

    int CreateItem(CWnd* parent) override;
    using WCmnUI_UIItem::CreateItem;
    void DestroyItem() override;
    void Ok() override;
    void Cancel() override;
    int WantReturn() const override { return const_cast<WCmnUI_ComboBoxEx*>(this)->IsDropDownOpen(); }
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    bool WantsKey(unsigned) override { return IsDropDownOpen(); }

    BOOL DestroyWindow() override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    WTamsoComboEdit* ConstructComboEdit() override;
    bool DiscardsOnEdit() const { return discardsOnEdit; }

    // IPopupDialogOwner
    Framework::PEHandle PopupGetOwnerWindow() override;
    bool PopupEatMouseClickOnClose() override { return false; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    void UpdateWindowSize(CRect rect, Framework::IWindowMover& mover) override;

    // WListComboControl
    Str GetDropDownSource() const override;
    bool ShowsDropDownArrow() const override { return true; }
    Str GetEditText() const override { return GetWindowText(); }
    void SetEditText(const Str& text) override;
    void SelectEditText(int first) override;
    void RepaintFace() override { Invalidate(); }
    void TakeFocus() override;
    void OnListOpened() override { PostMessage(WM_SETFOCUS); }  // makes the combo look focused
    void ApplyCurrentItem() override;
    void OnEditableChanged() override;
    void ApplyCueText() override;
    void ApplyMaxNumChars() override;
    void CommitAndNotify() override;
    bool EndTyping(bool accepts) override;

private:
    void DeleteEdit();
    void SetContentRect(const CRect& rect);
    LRESULT HandleMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void OnPaint();
    void OnPressed(CPoint point);
    void OnGotFocus();
    void OnFocusLost();
    void OnEditChange();

    MixinList mixins;
    Glazier::CWndMixinHost mixinHost{this};
    WComboBoxContentButton contentButton;  // covers the combo if HasOwnFace() or IsStretchy()
    CRect contentRect;

    bool isWindowEditable = false;
    bool isClosing = false;
    bool isHandlingEditChange = false;
    bool isDeleting = false;      // the last key was Backspace or Delete
    bool discardsOnEdit = false;  // the next change replaces the whole text
};

// The text field of an editable combo. If the current item has "discardOnEdit", the first change replaces the
// whole text.
class WCmnUI_ComboExEdit : public WTamsoComboEdit {
public:
    explicit WCmnUI_ComboExEdit(WCmnUI_ComboBoxEx& combo) : combo(combo) {}

    const AFX_MSGMAP* GetMessageMap() const override;

private:
    void OnChar(UINT character, UINT repeat, UINT flags);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    bool ClearText();  // false: this object was destroyed meanwhile

    WCmnUI_ComboBoxEx& combo;
};
