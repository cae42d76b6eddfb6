#include "xplatform/lists/ComboBoxEx.h"

#include "core/PlatformCreators.h"
#include "items/UIItemContainer.h"
#include "items/WrittenLater.h"
#include "xplatform/lists/ComboBoxExDS.h"

namespace Framework::UI::Experimental {
namespace {

const ElementRegistration<ElementFactory<WComboBoxEx>> comboBoxExEx_factoryfactory(L"comboBoxExEx");

}  // namespace

BindingMap WComboBoxEx::GetBindingMap() {
    static const BindingMapDestructor map{
        Prop(L"hotTrackItem", &WComboBoxEx::hotTrackItem),
        Prop(L"hotTrackInterval", &WComboBoxEx::hotTrackInterval, 250),
        PassiveEvent<void()>(L"onStopHotTrack", &WComboBoxEx::onStopHotTrack),
    };
    return map;
}

int WComboBoxEx::CreateItem(_ICmnUI_UIItemContainer& container) {
    OnItemCreated();
    ReadSettings();

    IPlatformComboBoxExControl::RequestHandlers requests;
    IPlatformComboBoxExControl::EventHandlers events;
    InitializeCommonHandlers(events.common, requests.common);
    requests.paintFace = [this](SkCanvas* canvas) { PaintFace(canvas); };
    requests.isImageFace = [this] { return HasPicture(); };
    requests.isOpen = [this] { return IsDropDownOpen(); };
    events.onKey = [this](const KeyboardButton& key) { OnKey(key); };
    events.onDropDown = [this] { ToggleDropDown(); };
    events.onEditChanged = [this](const Str& text) { OnEditChanged(text); };

    PEHandle window;
    container.GetPlatformWindow(window);
    const auto& create = GetPlatformElementCreators().comboBoxExControl;
    if (!create) return 0;
    element = create(window, requests, events);
    if (!element || !Base::CreateItem(container)) return 0;
    editable.Update(true);
    return 1;
}

void WComboBoxEx::DestroyItem() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    CloseDropDown();
    if (alive && std::exchange(commitTask, nullptr)) CommitAndNotify();
    if (alive) Base::DestroyItem();
    if (!alive) return;
    closeTask = hideTask = nullptr;
    element.reset();
}

// Showing the current item, which is the only entry of the native combo.

void WComboBoxEx::ApplyCurrentItem() {
    if (!element) return;
    const bool isAmbiguous = ShowAmbiguousBinding();
    const Str text = isAmbiguous ? Str() : GetItemNodeText(currentItem);
    if (!isTyping && GetEditText() != text) {
        element->SetItemText(0, text);
        element->SetCurrentIndex(0);
        element->SetEditText(text);
    }
    if (isAmbiguous) element->SetCurrentIndex(-1);
    RepaintFace();
    if (!isAmbiguous) HideAfterChoice();
}

void WComboBoxEx::OnEditableChanged() {
    if (!element) return;
    element->SetEditable(editable == 1);
    items.Update(true);
    currentItem.Update(true);
    cueText.Update(true);
}
void WComboBoxEx::ApplyCueText() {
    if (element) element->SetCueText(cueText);
}
void WComboBoxEx::ApplyMaxNumChars() {
    if (element && maxNumChars) element->SetMaxChars(maxNumChars);
}

void WComboBoxEx::RepaintFace() {
    if (element) element->InvalidateRect(CRect(), false);
}

void WComboBoxEx::PaintFace(SkCanvas* canvas) const {
    if (!HasPicture()) return;
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int unit = metrics.ScaleH(1);
    CRect rect;
    element->GetContentRect(rect);
    rect.right -= Glazier::EditControlProps::GetStandardButtonWidth(metrics);
    rect.DeflateRect(2 * unit, 2 * unit, 0, 3 * unit);
    rect.DeflateRect(metrics.ScaleH(5), metrics.ScaleV(5));
    DrawCurrentIcon(DCXCDC(canvas), rect, metrics);
}

LayoutProperties WComboBoxEx::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    LayoutProperties properties = Base::CalculateLayoutProperties(dock);
    FitLayout(properties, GetPadding(), leftLabelSize.cx + rightLabelSize.cx, GetLayoutMetrics());
    return properties;
}

// Typing

TmsStringT<wchar_t> WComboBoxEx::GetEditText() const {
    Str text;
    if (element) element->GetEditText(text);
    return text;
}
void WComboBoxEx::SetEditText(const Str& text) { element->SetEditText(text); }
void WComboBoxEx::SelectEditText(int first) {
    if (first)
        element->SetEditSelection(first, -1);
    else
        element->BeginEdit();
}

void WComboBoxEx::OnEditChanged(const Str& text) {
    BeginTyping();
    if (!editable) return;
    CompleteText(text, std::exchange(isNextEditDeletion, false));
    CommitEditText();
}

void WComboBoxEx::CommitAndFire() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    CommitCurrentItem();
    if (!alive) return;
    isCommitted = true;
    onCommit.Fire();
}

void WComboBoxEx::OnKey(KeyboardButton key) {
    using Control = IPlatformComboBoxExControl;
    switch (key) {
        case Control::Backspace:
        case Control::Delete:
            isNextEditDeletion = true;
            return;
        case Control::Enter:
            return enterToCommit ? Ok() : void();
        case Control::Tab:
            return OnTabKey();
        case Control::Escape: {
            const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
            const bool isUndone = UndoTyping();
            if (alive) isEscapeUsed = isUndone;
            if (alive) onCancelEdit.Fire();
            if (alive && !isUndone) dropped.WriteState(0);
            return;
        }
        case Control::Space:
            return editable ? void() : ToggleDropDown();
        case Control::Down:
            return EnterDropDown();
        default:
            return;
    }
}

// Called before Tab moves the focus. With "enterToCommit", losing the focus does not fire "onCommit", so it
// is fired here. The list is closed here, because closing it later would return the focus to the combo.
void WComboBoxEx::OnTabKey() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (editable && enterToCommit) CommitAndFire();
    if (alive) CloseDropDown();
}

// Escape first undoes typing, then closes the list, and only then closes the dialog that contains the combo.
int WComboBoxEx::OnItemKeyDown(unsigned key, unsigned, unsigned) {
    if (key != VK_ESCAPE) return ForwardKeyToList(key);
    if (std::exchange(isEscapeUsed, false)) return 1;
    if (!IsDropDownOpen()) return 0;
    CloseDropDown();
    return 1;
}

// Finishing

void WComboBoxEx::Ok() {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const bool hadFocus = isFocused, isInUse = hadFocus || IsDropDownOpen();
    // The key Return calls Ok for all items, but only the focused combo fires "onCommit".
    if (editable) isFocused ? CommitAndFire() : CommitCurrentItem();
    if (alive && editable && isFocused) SelectEditText(0);
    // If the focused combo writes typed text only on a commit or when it loses the focus, the text has just
    // been written. In this case, clears the undo history of the text field. The text field then leaves
    // Ctrl+Z to the program, so that the program can undo the written change.
    if (alive && hadFocus && IsWrittenLater(currentItem)) ClearUndoHistory();
    // Closes the list after the present event has been handled. The focus may then return to the document.
    if (IUserInterfaceMgr* const uiMgr = alive && isInUse ? GetUIMgr() : nullptr)
        closeTask = uiMgr->QueueUITask(std::function<void()>([this] { Cancel(); }));
}

void WComboBoxEx::Cancel() {
    const IUserInterfaceMgr::Task running = std::exchange(closeTask, nullptr);
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    const bool wasCommitted = isCommitted;
    if (isTyping && !running) UndoTyping();
    if (alive) CloseDropDown();
    if (!alive || !running) return;
    isCommitted = wasCommitted;        // closing the list may focus the combo, which resets isCommitted
    ThrowFocusToDocumentIfRequired();  // reached only after Ok; on Escape, the container returns the focus
}

void WComboBoxEx::CommitAndNotify() { enterToCommit || isCommitted ? CommitCurrentItem() : CommitAndFire(); }
bool WComboBoxEx::EndTyping(bool accepts) {
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (accepts) SetTypingAsideForList();
    return static_cast<bool>(alive);
}

void WComboBoxEx::OnFocusIn() {
    isFocused = true;
    isCommitted = false;
    Base::OnFocusIn();
}

void WComboBoxEx::OnFocusOut() {
    if (!std::exchange(isFocused, false)) return;
    const auto alive = TmsUtils::GetWeak<WCmnUI_UIItem>(this);
    if (editable && element && !SetTypingAsideForList()) CommitAndNotify();
    if (alive) onKillFocus.Fire();
}

// The drop-down

TmsStringT<wchar_t> WComboBoxEx::GetDropDownSource() const {
    return WComboBoxExDS::GetRegisteredDataSourceName();
}
void WComboBoxEx::TakeFocus() {
    if (element) element->GetElement()->SetFocus(0);
}
CRect WComboBoxEx::PopupGetOwnerWindowRect() {
    CRect rect;
    if (element) element->GetOwnerWindowRect(rect);
    return rect;
}

}  // namespace Framework::UI::Experimental
