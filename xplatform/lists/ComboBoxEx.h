#pragma once

#include "items/ClassicControl.h"
#include "platform/elements.h"
#include "xplatform/ItemBase.h"
#include "xplatform/lists/ListComboControl.h"

namespace Framework::UI::Experimental {

// The element "comboBoxExEx": a combo over a list of rows.
class WComboBoxEx : public ClassicControl<WComboBoxEx, WListComboControl, WItemBase> {
public:
    using Base = ClassicControl<WComboBoxEx, WListComboControl, WItemBase>;
    using Str = TmsStringT<wchar_t>;

    explicit WComboBoxEx(WCmnUI_GlobalItemProperties& properties) : ClassicControl(properties) {}
    static BindingMap GetBindingMap();

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using Base::CreateItem;
    void DestroyItem() override;
    IPlatformElement* GetPlatformElement() override { return element ? element->GetElement() : nullptr; }
    void Ok() override;
    void Cancel() override;
    int OnItemKeyDown(unsigned key, unsigned repeat, unsigned flags) override;
    bool WantsKey(unsigned) override { return IsDropDownOpen(); }
    void OnFocusIn() override;
    void OnFocusOut() override;

    // IPopupDialogOwner
    PEHandle PopupGetOwnerWindow() override {
        return element ? element->GetElement()->GetHandle() : PEHandle();
    }
    CRect PopupGetOwnerWindowRect() override;
    void PopupGiveOwnerFocus() override { TakeFocus(); }

protected:
    LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;

    // WListComboControl
    Str GetDropDownSource() const override;
    bool ShowsDropDownArrow() const override { return false; }
    Str GetEditText() const override;
    void SetEditText(const Str& text) override;
    void SelectEditText(int first) override;
    void RepaintFace() override;
    void TakeFocus() override;
    // The combo keeps the focus. The key Down moves it into the list.
    void OnListOpened() override { TakeFocus(); }
    void ApplyCurrentItem() override;
    void OnEditableChanged() override;
    void ApplyCueText() override;
    void ApplyMaxNumChars() override;
    void CommitAndNotify() override;
    bool EndTyping(bool accepts) override;

private:
    void OnKey(KeyboardButton key);
    void OnTabKey();
    void OnEditChanged(const Str& text);
    void CommitAndFire();
    void PaintFace(SkCanvas* canvas) const;

    ITamsoBinding<WXmlNode> hotTrackItem;  // only copied to the list that the combo creates for its drop-down
    ITamsoBinding<int> hotTrackInterval;
    IEventBinding onStopHotTrack;

    bool isNextEditDeletion = false;  // after Backspace or Delete, the text is not completed
    bool isEscapeUsed = false;
    bool isFocused = false;  // lets OnFocusOut run only once, although element and container both call it
    IUserInterfaceMgr::Task closeTask;
    std::unique_ptr<IPlatformComboBoxExControl> element;
};

}  // namespace Framework::UI::Experimental
