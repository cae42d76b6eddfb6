#include "xplatform/lists/ListComboControl.h"

#include <algorithm>

#include "buttons/DropDownDialog.h"
#include "containers/ICompositeItem.h"
#include "core/IFrameWrkMgr.h"
#include "core/IUIItemFactory.h"
#include "frames/Dialog.h"
#include "frames/Popup.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/AttributeNames.h"
#include "items/OwnActions.h"
#include "items/UIItem.h"
#include "items/UIItemContainer.h"
#include "items/WrittenLater.h"
#include "platform/comctl/edit.h"
#include "platform/glazier/services.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"
#include "platform/xml/attributes.h"
#include "uiconfig/GlobalItemProperties.h"

using Framework::LayoutProperties;
using TmsUtils::MakeDelegate;

static const AttributeNames ofComboHeight(L"comboHeight", {L"default", L"stretchy"}),
    ofComboSubType(L"comboSubType", {L"none", L"image", L"buttonOnly"}),
    ofSearchMode(L"searchMode", {L"default", L"contains", L"none"});

WListComboControl::WListComboControl(WCmnUI_GlobalItemProperties& properties, ILabeledControlItem& labelItem)
    : WithBindings(properties, labelItem),
      dropDown(MakeDelegate<&WListComboControl::WriteDropDown>(this)),
      dropDownContext(MakeDelegate<&WListComboControl::OnDropDownContextChanged>(this)),
      cueText(MakeDelegate<&WListComboControl::ApplyCueText>(this)),
      currentItem(MakeDelegate<&WListComboControl::OnCurrentItemChanged>(this)),
      editable(MakeDelegate<&WListComboControl::OnEditableChanged>(this)),
      maxNumChars(MakeDelegate<&WListComboControl::ApplyMaxNumChars>(this)) {
    dropped.Tracker().Enable(true);
    dropped.Tracker().SetActivityProperty(L"control", L"comboBoxEx");
}

static const OwnActions listCombo_ownActions{L"@onKillFocus"};

BindingMap WListComboControl::GetBindingMap() {
    using Self = WListComboControl;
    static const BindingMapDestructor map{
        Prop(L"dropDown", &Self::dropDown),
        Prop(L"dropDownContext", &Self::dropDownContext),
        Prop(L"cueText", &Self::cueText),
        Prop(L"dropDownTemplate", &Self::dropDownTemplate),
        Prop(L"currentItem", &Self::currentItem),
        Prop(L"autoHide", &Self::autoHide),
        Prop(L"editable", &Self::editable),
        Prop(L"autoComplete", &Self::autoComplete, 1),
        Prop(L"dropped", &Self::dropped),
        Prop(L"comboSubType", &Self::comboSubType, L"none"),
        Prop(L"comboHeight", &Self::comboHeight, L"default"),
        Prop(L"iconSize", &Self::iconSize),
        Prop(L"maxNumChars", &Self::maxNumChars),
        Prop(L"enterToCommit", &Self::enterToCommit),
        Prop(L"searchMode", &Self::searchMode, L"default"),
        PassiveEvent<void()>(L"onDroppedDown", &Self::onDroppedDown),
        PassiveEvent<void()>(L"onKillFocus", &Self::onKillFocus),
        Event<void()>(L"onCommit", &Self::onCommit),
        PassiveEvent<void()>(L"onCancelEdit", &Self::onCancelEdit),
    };
    return map;
}

void WListComboControl::ReadSettings() {
    for (ITamsoBinding<Str>* const text : {&comboHeight, &cueText, &comboSubType, &searchMode})
        text->InitValue();
    editable.InitValue();
    enterToCommit.InitValue();
    dropDownTemplate.InitValue();
    dropDown.Update(true);
}

// Clears the undo history if the next value may belong to another object. Otherwise Undo could restore the
// text of the former object. While the user is typing, the history is kept.
void WListComboControl::UpdateFromBindings(bool force) {
    if (currentItem.MayBelongToOtherObjects() && !isTyping) ClearUndoHistory();
    WithBindings::UpdateFromBindings(force);
}
void WListComboControl::ClearUndoHistory() {
    const HWND field = editable ? GetWindow(PopupGetOwnerWindow().GetWindow(), GW_CHILD) : nullptr;
    if (field) SendMessageW(field, EM_EMPTYUNDOBUFFER, 0, 0);
}

void WListComboControl::UpdateAvailableForShowAmbiguous() {
    ClearUndoHistory();
    AllowWritingSameValue(currentItem, ShowAmbiguousBinding() != 0);
    currentItem.Update(true);
}

// Only an editable combo needs the rows, to look up typed text.
void WListComboControl::OnItemsChanged() {
    if (editable && !UsesVirtualRows()) ReadRows();
}

// The list and its dialog

void WListComboControl::WriteDropDown() {
    const Str givenGuid = dropDown->GetString();
    popup->item = givenGuid.IsEmpty() ? Str(GetUIItem()->GetGUID().GetString()) + L"_listbox" : givenGuid;
    popup->dialog = popup->item + L"_dialog";
    auto* const factory = InterfaceOf<_ICmnUI_UIItemFactory>(GetUIItem()->GetFrameWorkMgr());
    if (!factory) return;
    const bool isItem = factory->IsItemInAppConfig(popup->item);
    if (givenGuid.IsEmpty()) {
        if (!isItem) factory->AddItemData(MakeList(popup->item));
    } else if (isItem) {
        WriteDialogFromTemplate();
    } else {
        popup->dialog = givenGuid;
    }
}

WXmlNode WListComboControl::MakeList(const Str& guid) {
    const WXmlNode own = GlobalItemProps().Node().GetReadOnlyNode();
    return TmsXml::SetAttributes(
        rowDocument.CreateNode(L"itemData"),
        {
            {L"@guid", guid},
            {L"@type", L"listBox"},
            {L"@viewMode", L"droplist"},
            {L"@autoHeight", L"true"},
            {L"@minHeight", L"0"},
            {L"@enable", L"true"},
            {L"@noFocusSelection", L"true"},  // selected row looks focused even if the list is not focused
            {L"@items", own.Attribute(L"@items").GetString()},
            {L"@currentSelection", own.Attribute(L"@currentItem").GetString()},
            {L"@showAmbiguous", own.Attribute(L"@showAmbiguous").GetString()},
            {L"@hotTrackItem", own.Attribute(L"@hotTrackItem").GetString()},
            {L"@onItemActivate", Str::Format(L"*Bind(DataSource=%s;Path=PopupClose)", GetDropDownSource())},
            {L"@iconSize", own.Attribute(L"@iconSize").GetString()},
            {L"@imageList", own.Attribute(L"@imageList").GetString()},
        });
}

void WListComboControl::WriteDialogFromTemplate() {
    if (dropDownTemplate->IsEmpty()) return;
    const WXmlNode dialogs = GlobalItemProps().GetAppDocument().GetRootNode().GetNode(L"/uiConfig/dialogs");
    if (!dialogs.IsValid() || dialogs.DoesNodeExist(WXPath::Format(L"dialog[@guid='%s']", popup->dialog)))
        return;
    const WXmlNode dialog = AddDialogForItem(dialogs, dropDownTemplate, popup->item);
    if (!dialog.IsValid())
        return LogFault(L"\"dropDownTemplate\": there is no dialog \"" + Str(dropDownTemplate->GetString()) +
                        L"\"");
    if (!ShowsDropDownArrow()) dialog.Attribute(L"@popoverShowsArrow").SetString(L"false");
}

bool WListComboControl::DoesDropDownExist() const {
    const WXmlNode root = GlobalItemProps().GetAppDocument().GetRootNode();
    return root.DoesNodeExist(WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", popup->item)) ||
           root.DoesNodeExist(WXPath::Format(L"/uiConfig/dialogs/dialog[@guid='%s']", popup->item));
}

void WListComboControl::OnDropDownContextChanged() {
    if (auto* const context = ValueOf<IDataContext*>(dropDownContext, L"dropDownContext"))
        ownContext = context;
}
IDataContext* WListComboControl::PopupGetDataContext() {
    return ownContext ? ownContext : GetUIItem()->GetDataContext();
}

// Opening and closing

IUserInterfaceMgr* WListComboControl::GetUIMgr() {
    return InterfaceOf<IUserInterfaceMgr>(GetUIItem()->GetFrameWorkMgr());
}
bool WListComboControl::IsDropDownOpen() {
    WUserInterfaceMgr* const uiMgr = UIMgrOf(GetUIItem()->GetFrameWorkMgr());
    if (!uiMgr || !uiMgr->IsFrameOpen(popup->dialog, PopupGetDataContext())) return false;
    // The dialog may have been opened by the same combo in another window, which uses the same GUID.
    WDialog* const dialog = uiMgr->GetDialog(popup->dialog, PopupGetDataContext());
    auto* const shown = dialog ? dynamic_cast<IPopup*>(dialog->GetVisual()) : nullptr;
    return !shown || shown->LockOwner() == this;
}

void WListComboControl::ToggleDropDown() {
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (!uiMgr) return;
    if (IsDropDownOpen()) return CloseDropDown();

    popup->uiManager = uiMgr;
    popup->context = PopupGetDataContext();
    auto* const source = dynamic_cast<IComboDropDownDS*>(
        IDataSourceRegistrar::GetInstance().GetRootProvider()->FindDataSource(GetDropDownSource().c_str()));
    if (source) source->SetDropDown(popup);
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    if (DoesDropDownExist())
        uiMgr->ShowPopupDialog(popup->item, this, !editable, ShowsDropDownArrow());
    else
        LogFault(L"\"dropDown\": there is no item or dialog \"" + popup->item + L"\"");
    if (life.expired()) return;
    if (!editable && !uiMgr->IsInPlaceActive()) OnListOpened();
    dropped.WriteState(1);
    if (!life.expired()) onDroppedDown.Fire();
    if (!life.expired() && editable) SelectEditText(0);
}

void WListComboControl::CloseDropDown() {
    if (!IsDropDownOpen()) return;
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    const std::shared_ptr<const ComboDropDown> closed = popup;
    IUserInterfaceMgr* const uiMgr = GetUIMgr();
    if (WUserInterfaceMgr* const all = UIMgrOf(GetUIItem()->GetFrameWorkMgr()))
        all->ClosePopupByName(closed->dialog);
    uiMgr->HideOrDestroyFrame(closed->dialog, nullptr);
    if (life.expired()) return;
    dropped.WriteState(0);
    if (!life.expired()) TakeFocus();
}

void WListComboControl::EnterDropDown() {
    IsDropDownOpen() ? SendToDropDown(WM_KEYDOWN, VK_DOWN) : ToggleDropDown();
}

// Moves the focus into the list, then sends the key to the list.
void WListComboControl::SendToDropDown(UINT message, WPARAM key) {
    WUserInterfaceMgr* const uiMgr = UIMgrOf(GetUIItem()->GetFrameWorkMgr());
    WDialog* const dialog = uiMgr ? uiMgr->GetDialog(popup->dialog, PopupGetDataContext()) : nullptr;
    if (!dialog) return;
    ICompositeItem* const content = dialog->GetContent().GetCompositeItem();
    if (_ICmnUI_UIItemContainer* const container = content ? content->AsItemContainer() : nullptr)
        container->KillItemFocus();
    if (IVisual* const visual = dialog->GetVisual()) visual->Focus();
    SendMessageW(::GetFocus(), message, key, 1);
}

bool WListComboControl::ForwardKeyToList(unsigned key) {
    const bool moves = key == VK_UP || (key >= VK_PRIOR && key <= VK_HOME);
    const bool types = !IsDown(VK_CONTROL) && !IsDown(VK_MENU) && key != VK_SPACE;
    const wchar_t letter = types ? GetKeyContext().GetChar(static_cast<int>(key), IsDown(VK_SHIFT)) : 0;
    if (editable || !(moves || IsText(letter))) return false;
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    if (!IsDropDownOpen()) ToggleDropDown();
    if (!life.expired()) moves ? SendToDropDown(WM_KEYDOWN, key) : SendToDropDown(WM_CHAR, letter);
    return true;
}

// With "autoHide", hides the list after a choice, but only when the present event has ended: the list may
// still be reporting the choice, and must not be closed meanwhile.
void WListComboControl::HideAfterChoice() {
    IUserInterfaceMgr* const uiMgr = autoHide ? GetUIMgr() : nullptr;
    if (!uiMgr || !IsDropDownOpen()) return;
    hideTask = uiMgr->QueueUITask(std::function<void()>([this, uiMgr] {
        if (IsDropDownOpen()) uiMgr->HideOrDestroyFrame(Str(popup->dialog), nullptr);
    }));
}

// The source has the chosen row already. Text that was typed before must not replace it.
void WListComboControl::PopupOnOk() {
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    isTyping = isInList = isCommitted = false;
    typedItem = {};
    currentItem.Cancel();
    if (!life.expired()) ApplyCurrentItem();
    if (!life.expired()) dropped.WriteState(0);
    if (!life.expired()) RepaintFace();
}

void WListComboControl::PopupOnDestroy() {
    std::exchange(popup->hasChosen, false) ? PopupOnOk() : OnClosedWithoutChoice();
}
void WListComboControl::PopupOnCancel() { OnClosedWithoutChoice(); }

void WListComboControl::OnClosedWithoutChoice() {
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    isInList = false;
    dropped.WriteState(0);
    if (life.expired()) return;
    RepaintFace();
    if (typedItem.IsValid()) currentItem = std::exchange(typedItem, {});
    if (life.expired()) return;
    if (IUserInterfaceMgr* const uiMgr = isTyping ? GetUIMgr() : nullptr)
        commitTask = uiMgr->QueueUITask(std::function<void()>([this, isEscaped = IsDown(VK_ESCAPE)] {
            const IUserInterfaceMgr::Task running = std::exchange(commitTask, nullptr);
            const HWND window = PopupGetOwnerWindow().GetWindow(), focus = ::GetFocus();
            if (focus == window || ::IsChild(window, focus)) return;
            const std::weak_ptr<void> life = GetLifeTimeTracker();
            if (isEscaped) UndoTyping();
            if (!life.expired()) CommitAndNotify();
        }));
}

bool WListComboControl::SetTypingAsideForList() {
    // GetFocus returns null if the user has switched to another program. The typed text must then be
    // committed at once, so the result is false even if the list is open.
    if (!IsDropDownOpen() || !::GetFocus()) return false;
    isInList = true;
    if (!currentItem.IsWritePending()) return true;
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    typedItem = currentItem;
    ignoresItemChange = true;
    currentItem.Cancel();
    if (!life.expired()) ignoresItemChange = false;
    return true;
}

void WListComboControl::OnCurrentItemChanged() {
    if (ignoresItemChange) return;
    // A row that the user chooses in the list replaces the typed text.
    if (std::exchange(isInList, false)) typedItem = {}, isTyping = false;
    ApplyCurrentItem();
}

// The list is at least as wide as the combo. Its height is limited to the space above or below the combo,
// whichever is larger.
LayoutProperties WListComboControl::PopupGetLayoutProperties() {
    LayoutProperties limits = IPopupDialogOwner::PopupGetLayoutProperties();
    const HWND window = PopupGetOwnerWindow().GetWindow();
    const Glazier::IMetrics& metrics = Glazier::Metrics(window);
    CRect combo;
    GetWindowRect(window, &combo);
    CRect inside = combo;
    Glazier::FrameChrome::AdjustWindowRectDown(metrics, Glazier::FrameType::Popup, inside, false);
    limits.WidthAtLeast(inside.Width());

    const CRect work = GetNearestMonitorWorkRect(combo);
    CRect room(0, 0, 0, std::max(combo.top - work.top, work.bottom - combo.bottom));
    Glazier::FrameChrome::AdjustWindowRectDown(metrics, Glazier::FrameType::ResizablePopup, room, false);
    limits.HeightAtMost(room.Height());
    return limits;
}

// Typing

void WListComboControl::BeginTyping() {
    isCommitted = isInList = false;
    typedItem = {};
    if (std::exchange(isTyping, true)) return;
    shownText = ShowAmbiguousBinding() ? Str() : GetItemNodeText(currentItem);
    typedText = {};
}

void WListComboControl::CompleteText(const Str& text, bool isDeletion) {
    if (isDeletion) {
        if (text == typedText || !EqualsNoCase(text, typedText)) return;
        SetEditText(typedText);  // without the completion, as the user has typed it
        return SelectEditText(typedText.GetLength());
    }
    if (!autoComplete || text.IsEmpty()) return;
    if (IsDown(VK_CONTROL) && !IsDown(VK_MENU)) return;  // cut, pasted or undone, not typed
    if (TypingResumption::IsRunning()) return;
    Row row = kNoRow;
    Str completion = text;
    const Str& mode = searchMode;
    const bool isFound = mode == L"default"    ? SearchToIndex(text, row, 0, kNoRow)
                         : mode == L"contains" ? FindRowContaining(text, row, completion)
                                               : false;
    // The field may show the typed letters in the spelling of the row that was found. `letters` has them as
    // the user typed them.
    const int typedLength = typedText.GetLength();
    const bool continuesTyping = typedLength && EqualsNoCase(text.Left(typedLength), typedText);
    const Str letters = continuesTyping ? typedText + text.Mid(typedLength) : text;
    if (isFound) {
        typedText = letters;
        SetEditText(GetItemNodeText(GetItemNode(row)));
        SelectEditText(completion.GetLength());  // the next letter replaces the text after the typed part
    } else if (text.GetLength() == typedLength + 1 && letters != text) {
        SetEditText(letters);  // no row matches, so the text is shown as typed
        SelectEditText(letters.GetLength());
    }
}

// Whether the beginning of `text` comes from the completion, not from the user. Example: the user has typed
// "b", and the field has completed this to the row "abc", with the "c" selected.
// - "abx": true. The user has typed "x", which has replaced the "c". The "a" was not typed.
// - "abcx": false. The user has typed "x" behind the "c", and so has accepted the whole row. The whole text
// then counts as typed.
bool WListComboControl::IsTypedAfterCompletion(const Str& text) const {
    const Str shownStart = completed.before + completed.typed;
    const Str added = text.Mid(shownStart.GetLength());
    const bool keepsRow = !completed.after.IsEmpty() && added.GetLength() > completed.after.GetLength() &&
                          added.Find(completed.after) >= 0;
    return !completed.before.IsEmpty() && text.Left(shownStart.GetLength()) == shownStart && !keepsRow;
}

// Finds a row that contains the typed letters. Example: the user has typed "b", and the field shows the row
// "abc" with the "c" selected. If the user now types "x", `text` is "abx", but only "bx" is searched for. If
// no row contains "bx", the field shows only "bx".
bool WListComboControl::FindRowContaining(const Str& text, Row& row, Str& completion) {
    const bool continuesTyping = IsTypedAfterCompletion(text);
    const Str typed = continuesTyping ? text.Mid(completed.before.GetLength()) : text;
    completed = {};
    if (FindBestMatch(typed, row, completion)) {
        const Str shown = GetItemNodeText(GetItemNode(row));
        const int end = completion.GetLength(), start = end - typed.GetLength();
        completed = {shown.Left(start), shown.Mid(start, typed.GetLength()), shown.Mid(end)};
        return true;
    }
    if (continuesTyping) SetEditText(typed);
    if (continuesTyping) SelectEditText(typed.GetLength());
    return false;
}

void WListComboControl::CommitEditText() {
    if (!editable) return;
    const Str text = GetEditText();
    if (isTyping && text == shownText && IsWrittenLater(currentItem)) {
        isTyping = false;
        // The user has restored the former text. Nothing is written, and the source can replace the text
        // again.
        return currentItem.Cancel();
    }
    const bool isEmptyAtFirst = !currentItem->IsValid() || ShowAmbiguousBinding();
    if (!isEmptyAtFirst && GetItemNodeText(currentItem) == text) return;
    if (isEmptyAtFirst && text.IsEmpty())
        return currentItem.Cancel();  // nothing was typed, or it was erased again

    // Chooses the row with exactly this text. If there is none, the text becomes an item of its own, and the
    // first row that begins with it is its "bestMatch".
    WXmlNode match;
    Row row = kNoRow, from = 0;
    while (!text.IsEmpty() && SearchToIndex(text, row, from, kNoRow) && row >= from) {
        const WXmlNode found = GetItemNode(row);
        if (found.IsValid() && GetItemNodeText(found) == text) return currentItem.SetValue(found);
        if (!match.IsValid()) match = found;
        from = std::exchange(row, kNoRow) + 1;
    }
    const WXmlNode typed = rowDocument.CreateNode(L"itemData");
    typed.Attribute(L"@type").SetString(L"statusText");
    typed.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
    typed.Attribute(L"@text").SetString(text);
    if (match.IsValid()) typed.Attribute(L"@bestMatch").SetString(match.Attribute(L"@guid").GetString());
    currentItem.SetValue(typed);
}

void WListComboControl::CommitCurrentItem() {
    if (!editable) return;
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    const bool wasTyping = std::exchange(isTyping, false);
    commitTask = nullptr;  // the task would commit the same text once more
    currentItem.OnLostFocus();  // writes the current item, if its last change has not been written yet
    // If the current item cannot be written, the typed text exists only in the field, and must stay there.
    if (life.expired() || !wasTyping || !currentItem.IsWritable()) return;
    if (GetEditText() != GetItemNodeText(currentItem)) ApplyCurrentItem();
    ShowIfStillAmbiguous(ShowAmbiguousBinding());
}

bool WListComboControl::UndoTyping() {
    if (!editable) return false;
    const std::weak_ptr<void> life = GetLifeTimeTracker();
    const Str typed = GetEditText();
    isTyping = false;
    currentItem.Cancel();
    if (life.expired()) return true;
    const Str text = ShowAmbiguousBinding() ? Str() : GetItemNodeText(currentItem);
    if (GetEditText() != text) SetEditText(text);
    if (typed == text) return false;
    if (GetUIItem()->IsKeyboardFocusOnItem()) SelectEditText(0);  // the next letter replaces the text
    return true;
}

// Layout and painting

void WListComboControl::FitLayout(LayoutProperties& layout, const CRect& padding, int labelWidth,
                                  const Glazier::IMetrics& metrics) const {
    const auto isFlat = [](CSize size) { return !size.cx || !size.cy; };
    if (isFlat(layout.minimum) && isFlat(layout.preferred)) return;
    if (comboSubType.GetValue() == L"buttonOnly")
        layout.minimum.cx = layout.preferred.cx = layout.maximum.cx =
            padding.left + labelWidth + Glazier::EditControlProps::GetStandardButtonWidth(metrics) +
            padding.right;
    if (IsStretchy()) layout.StretchVertically();
}

void WListComboControl::DrawCurrentIcon(const Framework::DCXCDC& dc, const CRect& rect,
                                        const Glazier::IMetrics& metrics) const {
    if (rect.Width() <= 0 || rect.Height() <= 0) return;
    const Framework::ImageList images = GetImageList();
    const auto image = images ? images->GetItem(currentItem->Attribute(L"@icon").GetString()) : nullptr;
    if (image) image->Draw(dc, rect, metrics, Framework::IImage::Fit, Framework::IImage::Icon);
}
