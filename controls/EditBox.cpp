#include "controls/EditBox.h"

#include "items/AttributeNames.h"
#include "items/WrittenLater.h"
#include "platform/comctl/native-control.h"
#include "platform/glazier/painter.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

using TmsUtils::MakeDelegate;

namespace {

const ElementRegistration<ElementFactory<WCmnUI_EditBox>> editBox_factoryfactory(L"editBox");
const AttributeNames ofContentValid(L"contentValid", {L"valid", L"warning", L"error"});

constexpr Framework::Theme::ARGB errorColor{255, 255, 122, 122}, warningColor{255, 255, 153, 51};
constexpr LPARAM returnKeyOnce = 0x1C0001;  // scan code and repeat count
constexpr int endOfText = 65535;

}  // namespace

WCmnUI_EditBox::WCmnUI_EditBox(WCmnUI_GlobalItemProperties& properties)
    : ClassicControl(properties),
      text(MakeDelegate<&WCmnUI_EditBox::ShowText>(this)),
      cueText(MakeDelegate<&WCmnUI_EditBox::ShowCueText>(this)),
      contentValid(MakeDelegate<&WCmnUI_EditBox::ShowValidity>(this)),
      maxNumChars(MakeDelegate<&WCmnUI_EditBox::LimitLength>(this)),
      numLines(MakeDelegate<&WCmnUI_EditBox::OnLineCountChanged>(this)),
      readOnly(MakeDelegate<&WCmnUI_EditBox::ApplyReadOnly>(this)) {}

BindingMap WCmnUI_EditBox::GetBindingMap() {
    using Self = WCmnUI_EditBox;
    static const BindingMapDestructor map{
        Prop(L"text", &Self::text),
        Prop(L"cueText", &Self::cueText),
        Prop(L"contentValid", &Self::contentValid),
        Prop(L"includedEditableChars", &Self::includedEditableChars),
        Prop(L"excludedEditableChars", &Self::excludedEditableChars),
        Prop(L"maxNumChars", &Self::maxNumChars),
        Prop(L"numLines", &Self::numLines, 1),
        Prop(L"multiLine", &Self::multiLine),
        Prop(L"wantReturn", &Self::wantReturn),
        Prop(L"wantVirtualKey", &Self::wantVirtualKey),
        Prop(L"virtualKey", &Self::virtualKey, 1u),
        Prop(L"readOnly", &Self::readOnly),
        Prop(L"readOnlySelectableLabel", &Self::readOnlySelectableLabel),
        Prop(L"password", &Self::password),
        Prop(L"shiftEnterIsNewline", &Self::shiftEnterIsNewline),
        Prop(L"modalFocusOnShow", &Self::modalFocusOnShow),
        Event<void()>(L"onEnter", &Self::onEnter),
        PassiveEvent<void()>(L"onEscape", &Self::onEscape),
        PassiveEvent<void()>(L"onLostFocus", &Self::onLostFocus),
    };
    return map;
}

const AFX_MSGMAP* WCmnUI_EditBox::GetMessageMap() const {
    static const AFX_MSGMAP map(WTamsoEdit::GetMessageMap(),
                                {
                                    On<WM_KEYDOWN, &WCmnUI_EditBox::OnKeyDown>(),
                                    On<WM_CHAR, &WCmnUI_EditBox::OnChar>(),
                                    On<WM_PAINT, &WCmnUI_EditBox::OnPaint>(),
                                    On<WM_GETDLGCODE, &WCmnUI_EditBox::OnGetDlgCode>(),
                                    On<WM_SETFONT, &WCmnUI_EditBox::OnSetFont>(),
                                    OnReflected<WM_CTLCOLOR, 0, &WCmnUI_EditBox::OnColor>(),
                                });
    return &map;
}

int WCmnUI_EditBox::CreateItem(CWnd* parent) {
    OnItemCreated();
    // These values are needed to create the window, lay it out and show it. The others are read later.
    for (ITamsoBinding<int>* const value : {&multiLine, &numLines, &wantReturn, &readOnly,
                                            &readOnlySelectableLabel, &password, &modalFocusOnShow})
        value->Update(true);

    DWORD style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    if (!multiLine)
        style |= ES_AUTOHSCROLL;
    else
        style |= ES_MULTILINE | (readOnlySelectableLabel ? 0 : ES_AUTOVSCROLL);
    if (wantReturn || onEnter.GetEventBind()->IsBound()) style |= ES_WANTRETURN;
    if (readOnly) style |= ES_READONLY;
    if (password) style |= ES_PASSWORD;
    if (!CreateEx(readOnlySelectableLabel ? WS_EX_TRANSPARENT : 0, L"EDIT", nullptr, style, CRect(), parent,
                  GetCommandID()))
        return 0;

    return WCmnUI_UIItem_EditBox::CreateItem(parent);
}

// Each new font resets the margins of the native edit, so the left one of a multi-line box is widened again.
LRESULT WCmnUI_EditBox::OnSetFont(WPARAM, LPARAM) {
    Default();
    if (!multiLine) return 0;
    const DWORD margins = CEdit::GetMargins();
    SetMargins(LOWORD(margins) + static_cast<UINT>(GetLayoutMetrics().ScaleH(3)), HIWORD(margins));
    return 0;
}

// The text

TmsStringT<wchar_t> WCmnUI_EditBox::GetText() const { return GetWindowText().c_str(); }

void WCmnUI_EditBox::ShowText() {
    if (!HasWindow()) return;
    const TmsStringT<wchar_t> shown = ShowAmbiguousBinding() ? TmsStringT<wchar_t>() : text.GetValue();
    const TmsStringT<wchar_t> former = GetText();
    // If the box already shows this text, it is not set again, because that would clear the undo history.
    const bool isShown = former == shown;
    hasNewerSourceText = !isReadingBack && IsBeingTyped();
    if (hasNewerSourceText || (isReadingBack && isShown)) return;
    int start = 0, end = 0;
    GetSel(start, end);
    const bool isAllSelected = start == 0 && end == GetWindowTextLength();
    if (isReadingBack)
        SendMessage(TmsControls::WM_CORRECTTYPING, 0, reinterpret_cast<LPARAM>(shown.c_str()));
    else if (isShown)
        SetModify(FALSE);
    else
        SetWindowText(shown);
    // If the source has corrected the text before the caret, the caret stays in front of the same letters.
    if (isReadingBack && start == end && end < former.GetLength() && !shown.BeginsWith(former.Left(end)) &&
        shown.EndsWith(former.Mid(end)))
        start = end = shown.GetLength() - (former.GetLength() - end);
    if (GetFocus() == this) SetSel(start, isAllSelected ? -1 : end);
    if (wantVirtualKey) {
        SetFocus();
        SetSel(endOfText, endOfText);
    }
    UpdateWindow();
}

// If the text may belong to another object than before, and the user is not typing, the update has two more
// effects:
// - The undo history is cleared.
// - If the text changes in a focused single-line box that can be edited, all of it is selected, so that the
// next letter replaces it.
void WCmnUI_EditBox::UpdateFromBindings(bool force) {
    const bool mayBeOfOtherObject = HasWindow() && text.MayBelongToOtherObjects() && !IsBeingTyped();
    const TmsStringT<wchar_t> former = mayBeOfOtherObject ? GetText() : TmsStringT<wchar_t>();
    if (mayBeOfOtherObject) EmptyUndoBuffer();
    ClassicControl::UpdateFromBindings(force);
    // In a multi-line box, a changed text is probably only a new version of the former one, so the caret
    // stays where it is.
    const bool keepsCaret = multiLine || wantVirtualKey || GetStyle() & ES_READONLY;
    if (mayBeOfOtherObject && !keepsCaret && GetFocus() == this && GetText() != former) SelectAll();
}
void WCmnUI_EditBox::UpdateAvailableForShowAmbiguous() {
    if (HasWindow()) EmptyUndoBuffer();
    AllowWritingSameValue(text, ShowAmbiguousBinding() != 0);
    const Alive alive(this);
    if (!ShowAmbiguousBinding()) text.Cancel();
    if (alive) text.Update(true);
}

// Reads the text back after writing it, because the source may correct it.
int WCmnUI_EditBox::OnChange() {
    const Alive alive(this);
    if (IsWrittenLater(text) && !IsEdited()) {
        text.Cancel();  // nothing is left to write: the user has undone all changes
        if (alive && hasNewerSourceText) ShowText();
        return 1;
    }
    isReadingBack = true;
    hasNewerSourceText = false;
    if (const TmsStringT<wchar_t> typed = GetText(); !typed.IsEmpty() || !ShowAmbiguousBinding())
        text = typed;
    else
        text.Cancel();  // writes nothing, so that the selected objects keep their different texts
    if (alive) text.Update(false);
    if (alive) isReadingBack = false;
    return 1;
}

// If `accepts` is false, shows the bound text again. The user can undo this to get the typed text back.
bool WCmnUI_EditBox::EndTyping(bool accepts) {
    const Alive alive(this);
    TmsWindows::FinishComposition();  // the program may end the input while the user composes
    if (!alive) return false;
    if (!accepts && (!HasWindow() || !IsEdited())) return true;
    if (accepts) {
        if (HasWindow()) SetModify(FALSE);
        text.OnLostFocus();
    } else {
        text.Cancel();
        if (alive) SelectAll();
        if (alive) ReplaceSel(ShowAmbiguousBinding() ? L"" : text->c_str(), TRUE);
        if (alive) text.Cancel();  // ReplaceSel has called OnChange, but the source has this text already
        if (alive) SelectAll();
        if (alive) SetModify(FALSE);
    }
    if (alive && hasNewerSourceText) ShowText();
    return static_cast<bool>(alive);
}

int WCmnUI_EditBox::OnKillFocus() {
    EndTyping(true);
    return 1;
}

int WCmnUI_EditBox::OnItemKillFocus() {
    const Alive alive(this);
    EndTyping(true);
    if (alive && onLostFocus.GetEventBind()->IsBound()) onLostFocus.Fire();
    return alive ? ClassicControl::OnItemKillFocus() : 1;
}

// Keys

BOOL WCmnUI_EditBox::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN && message->message != WM_SYSKEYDOWN) return FALSE;
    const auto key = static_cast<unsigned>(message->wParam);
    if (wantVirtualKey) {
        CaptureKey(key);
        return TRUE;
    }
    if (key == VK_ESCAPE && onEscape.GetEventBind()->IsBound()) {
        onEscape.Fire();
        return TRUE;
    }
    if (key == VK_RETURN && (IsShiftReturn() || (multiLine && wantReturn))) {
        TypeReturn();
        return TRUE;
    }
    return FALSE;
}

// Sets "virtualKey" to 0 first, so that the same key is reported each time it is pressed.
void WCmnUI_EditBox::CaptureKey(unsigned key) {
    const Alive alive(this);
    virtualKey.WriteAtOnce(0);
    if (alive) virtualKey.WriteAtOnce(key);
}

bool WCmnUI_EditBox::IsShiftReturn() const { return shiftEnterIsNewline && IsDown(VK_SHIFT); }
void WCmnUI_EditBox::TypeReturn() { SendMessage(WM_CHAR, VK_RETURN, returnKeyOnce); }

// Called for all visible items of the container; only the focused one fires onEnter.
void WCmnUI_EditBox::Ok() {
    if (IsShiftReturn()) {
        if (GetFocus() == this) TypeReturn();
        return;
    }
    const bool hadFocus = GetFocus() == this;
    if (!EndTyping(true) || !hadFocus) return;
    // If the typed text was written to the data source only now, by EndTyping, it is up to the program to
    // undo this change. The text field therefore clears its own undo history.
    if (IsWrittenLater(text)) EmptyUndoBuffer();
    onEnter.Fire();
}

void WCmnUI_EditBox::OnKeyDown(UINT key, UINT, UINT) {
    if (key != 'A' || !multiLine || !IsControlDown()) {
        Default();
        return;
    }
    SelectAll();
    SetFocus();
}

void WCmnUI_EditBox::OnChar(UINT character, UINT, UINT) {
    const auto typed = static_cast<wchar_t>(character);
    const auto& included = includedEditableChars.GetValue();
    if (typed == L'\r' && !wantReturn && !IsShiftReturn()) return;
    if (wantVirtualKey || excludedEditableChars->Find(typed) >= 0) return;
    if (!IsText(typed) || included.IsEmpty() || included.Find(typed) >= 0) Default();
}

LRESULT WCmnUI_EditBox::OnGetDlgCode(WPARAM key, LPARAM) {
    constexpr int readingKeys = Keys_Paging | Keys_SelectAll | Keys_Copy;
    const bool isReadOnlyText = GetStyle() & ES_READONLY && !wantVirtualKey;
    const int used = DLGC_HASSETSEL | Keys_Arrows | (isReadOnlyText ? readingKeys : Keys_Text);
    if (key == VK_ESCAPE) return 0;
    const bool isForDialog = key == VK_TAB || (key == VK_RETURN && !(GetStyle() & ES_WANTRETURN));
    return isForDialog ? used : used | DLGC_WANTALLKEYS;
}

// Looks

void WCmnUI_EditBox::ShowCueText() { SetCueBanner(cueText->c_str()); }
void WCmnUI_EditBox::ShowValidity() { Invalidate(); }
void WCmnUI_EditBox::LimitLength() { LimitText(maxNumChars); }
void WCmnUI_EditBox::ApplyReadOnly() {
    // A "readOnlySelectableLabel" does not become editable again when "readOnly" is reset.
    if (HasWindow() && (readOnly || !readOnlySelectableLabel)) SetReadOnly(readOnly);
}

void WCmnUI_EditBox::UpdateAvailableForVisible() {
    WCmnUI_LabeledControl::UpdateAvailableForVisible();
    if (!VisibleBinding() || !modalFocusOnShow || !HasWindow()) return;
    SetFocus();
    SelectAll();
}

// If "contentValid" is "error" or "warning", paints a colored frame over the border of the box.
void WCmnUI_EditBox::OnPaint() {
    Default();
    const bool isError = contentValid.GetValue() == L"error";
    if (!isError && contentValid.GetValue() != L"warning") return;
    CRect frame;
    GetWindowRect(&frame);
    frame.OffsetRect(-frame.left, -frame.top);
    CWindowDC dc(this);
    const Glazier::IMetrics& metrics = GetLayoutMetrics();
    const int line = metrics.ScaleH(1), radius = metrics.ScaleH(3);
    Glazier::WGlazier(metrics).DrawRectangleEx(&dc, frame, CRect(line, line, line, line),
                                               isError ? errorColor : warningColor, {}, {},
                                               CRect(radius, radius, radius, radius));
}

// A selectable label is transparent, so that the parent's background is visible.
HBRUSH WCmnUI_EditBox::OnColor(CDC* dc, UINT) {
    if (!readOnlySelectableLabel) return nullptr;
    dc->SetBkMode(TRANSPARENT);
    return static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
}

// Layout

void WCmnUI_EditBox::OnLineCountChanged() {
    InvalidateCachedLayout();
    if (Framework::ILayoutItem* const parent = GetParentLayoutItem()) parent->InvalidateLayout();
}

Framework::LayoutProperties WCmnUI_EditBox::CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) {
    Framework::LayoutProperties properties = WCmnUI_UIItem_Wnd::CalculateLayoutProperties(dock);
    const auto isEmpty = [](CSize size) { return !size.cx || !size.cy; };
    if (isEmpty(properties.minimum) && isEmpty(properties.preferred)) return properties;

    if (multiLine && numLines > 1) {
        const Glazier::IMetrics& metrics = GetLayoutMetrics();
        properties.HeightAtLeast(metrics.TextHeight(GetItemFont()) * numLines + metrics.ScaleV(8));
    }
    properties.StretchHorizontally();
    if (multiLine) properties.StretchVertically();
    return properties;
}
