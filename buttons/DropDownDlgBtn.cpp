/*
 * Implements a button that opens and closes a dialog or, if dropDownRef is empty, launches a
 * window made by the program. Changes of dropDownRef and dropDownTemplate go through
 * OnDropDownChanged, which derives dropDownId and dialogId from them; OnDDBDropDown relies on both
 * ids. A press captures the mouse, and the release gives the capture back and sets the button's
 * look by whether the pop-up is open. The bindings are loaded in CreateItem, before the item
 * itself is created.
 */
#include "buttons/DropDownDlgBtn.h"

#include "binding/ControlProp.h"
#include "buttons/ButtonMargins.h"
#include "buttons/DropDownDialog.h"
#include "items/AbstractItemVisitor.h"
#include "items/ElementFactory.h"
#include "items/UIItemContainer.h"

namespace {

const ElementRegistration<ElementFactory<WCmnUI_DropDownDlgBtn>> dropDownDlgBtn_factoryfactory(
    L"dropDownDlgBtn");

// A "comboSize" button without text is this many pixels narrower and less high than a normal one.
constexpr int kComboSizeReduction = 3;

}  // namespace

WCmnUI_DropDownDlgBtn::WCmnUI_DropDownDlgBtn(WCmnUI_GlobalItemProperties& properties)
    : WItemControl(properties),
      dropDownRef(TmsUtils::MakeDelegate<&WCmnUI_DropDownDlgBtn::OnDropDownChanged>(this)),
      dropDownTemplate(TmsUtils::MakeDelegate<&WCmnUI_DropDownDlgBtn::OnDropDownChanged>(this)),
      check(TmsUtils::MakeDelegate<&WCmnUI_DropDownDlgBtn::OnCheckChanged>(this)) {}

BindingMap WCmnUI_DropDownDlgBtn::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"dropDownRef", &WCmnUI_DropDownDlgBtn::dropDownRef),
        Prop(L"dropDownTemplate", &WCmnUI_DropDownDlgBtn::dropDownTemplate),
        Prop(L"arrowStyle", &WCmnUI_DropDownDlgBtn::arrowStyle),
        Prop(L"sizeType", &WCmnUI_DropDownDlgBtn::sizeType, L"normal"),
        Prop(L"check", &WCmnUI_DropDownDlgBtn::check),
    };
    return map;
}

int WCmnUI_DropDownDlgBtn::CreateItem(_ICmnUI_UIItemContainer& container) {
    // Both values are read before the explicit call of OnDropDownChanged, which needs the template
    // as well as the reference.
    dropDownRef.InitValue();
    dropDownTemplate.InitValue();
    OnDropDownChanged();
    arrowStyle.Update(false);
    sizeType.Update(false);
    check.Update(true);
    return CreateBoundItem(container);
}

void WCmnUI_DropDownDlgBtn::OnDropDownChanged() {
    // The former ids stay in place then, but OnDDBDropDown and IsPopupOpen test dropDownRef before
    // anything else.
    if (dropDownRef->IsEmpty()) return;
    dropDownId = dropDownRef->GetString();
    const TmsStringT<wchar_t> newId = PrepareDropDownDialog(GlobalItemProps(), dropDownRef, dropDownTemplate);
    // The pop-up with the former dialog is closed while dialogId still names it. If only the
    // template changes, the id stays the same and the pop-up remains open.
    if (newId != dialogId) CloseOwnPopup(false);
    dialogId = newId;
}

int WCmnUI_DropDownDlgBtn::OnDDBDropDown() {
    if (dropDownRef->IsEmpty()) {
        const CRect site = GetLayoutRect();
        return Launch(GetParentContainerWnd(), &site, 1);
    }
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (!uiMgr) return 1;
    IDataContext* const context = PopupGetDataContext();
    // Two ids are in play: for an item {A}, the open frame is looked up as {A}_dialog, but
    // ShowPopupDialog gets {A}. As the lookup goes by dialog and context, a press also closes a
    // dialog that another button opened.
    if (uiMgr->IsFrameOpen(dialogId, context))
        uiMgr->HideOrDestroyFrame(dialogId, context);
    else
        ShowPopupDialog(dropDownId);
    return 1;
}

bool WCmnUI_DropDownDlgBtn::IsPopupOpen() {
    // A launched window is known only to the launcher, so it has to be asked separately.
    return dropDownRef->IsEmpty() ? GetLaunchedWindow() != nullptr : WItemControl::IsPopupOpen();
}

void WCmnUI_DropDownDlgBtn::OnPopupEnded() {
    // While this item still has the focus, the loss of focus must not be handled.
    const bool hasFocus = GetItemContainer() && GetItemContainer()->GetFocusItem() == this;
    if (!hasFocus) OnItemKillFocus();
    InvalidateItem(true);
}

void WCmnUI_DropDownDlgBtn::OnWindowClosed() {
    // Clears the window pointer first, so that IsPopupOpen already returns false when the item is
    // updated.
    WDropDownWindowLauncher::OnWindowClosed();
    UpdateItem();
    InvalidateItem(true);
}

int WCmnUI_DropDownDlgBtn::OnItemLButtonDown(unsigned flags, CPoint point) {
    if (!IsItemEnabled()) return 0;
    // Captured before the press is handled, since that may open the pop-up. OnItemLButtonUp gives
    // the capture back.
    GetItemContainer()->SetItemCapture(this);
    return WItemControl::OnItemLButtonDown(flags, point);
}

int WCmnUI_DropDownDlgBtn::OnItemLButtonUp(unsigned flags, CPoint point) {
    // The release handling of the base class may destroy this button, so it is checked before
    // members are used again.
    const auto self = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    WSimpleDropDownButtonHelper::OnDDBLButtonUp(flags, point);
    int result = 1;
    if (!IsInPianoMode()) {
        WCmnUI_UIItem_Button::OnItemLButtonUp(flags, point);
        if (!self) return 1;
        WSimpleDropDownButtonHelper::OnDDBLButtonUp(flags, point);
        // Outside piano mode, the result tells whether the mouse was released over the button: 0
        // after it was dragged off. In piano mode the result is 1 wherever the mouse is.
        result = DDBHitTest(point) == OnFace;
    }
    // Another item may hold the capture by now; then neither the capture nor the button state is
    // touched. Otherwise the button stays pressed as long as its pop-up is open.
    if (GetItemContainer()->GetCapturedItem() == this) {
        GetItemContainer()->ReleaseItemCapture();
        SetButtonState(IsPopupOpen() ? Pressed : Normal);
    }
    return result;
}

int WCmnUI_DropDownDlgBtn::OnItemMouseMove(unsigned, CPoint) {
    UpdateItem();
    return 1;
}

// This handler and the next two name a class further up the hierarchy, so an override in between,
// if there is one, does not run.
int WCmnUI_DropDownDlgBtn::OnItemPianoModeMouseEnter(unsigned flags, CPoint point) {
    return WCmnUI_UIItem_Button::OnItemPianoModeMouseEnter(flags, point);
}
int WCmnUI_DropDownDlgBtn::OnItemPianoModeMouseLeave(unsigned flags) {
    return WCmnUI_UIItem_Button::OnItemPianoModeMouseLeave(flags);
}
int WCmnUI_DropDownDlgBtn::OnItemSetFocus() { return WCmnUI_UIItem_NonWnd::OnItemSetFocus(); }

int WCmnUI_DropDownDlgBtn::GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const {
    const int result = WItemControl::GetItemAppearance(appearance);
    const TmsStringT<wchar_t>& style = arrowStyle;
    // Any other value keeps the arrow kind that the base class has set.
    if (style == L"corner")
        appearance.kind = Arrow_Corner;
    else if (style == L"down")
        appearance.kind = Arrow_Beside;
    else if (style == L"none")
        appearance.kind = Arrow_None;
    return result;
}

Framework::LayoutProperties WCmnUI_DropDownDlgBtn::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    auto properties = WCmnUI_UIItem_Button::CalculateLayoutProperties(dock);
    CMNUI_ITEM_APPEARANCE appearance;
    GetItemAppearance(appearance);
    // The size is reduced before the margins are added, so they are not cut: without text, 22 by
    // 22 becomes 19 by 19, and the margins come on top.
    if (sizeType.GetValue() == L"comboSize" && !(appearance.faceFlags & ItemFace_Text))
        properties.SetFixed(CSize(properties.preferred.cx - kComboSizeReduction,
                                  properties.preferred.cy - kComboSizeReduction));
    AddButtonMargins(properties, GetSystemEdgeMargins(), sizeType);
    return properties;
}

void WCmnUI_DropDownDlgBtn::UpdateAvailableForIcon() {
    if (!IconBinding().GetValue().IsEmpty()) SetIcon(IconBinding());
}

void WCmnUI_DropDownDlgBtn::AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) {
    visitor.VisitDropDownDlgBtn(*this);
}
