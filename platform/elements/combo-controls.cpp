// The elements of combo boxes: a frame, a button, and the current entry or a text field. The list is not part
// of the element: the control that owns the element opens it.
#include "platform/comctl/looks.h"
#include "platform/comctl/native-control.h"
#include "platform/drawing/dc.h"
#include "platform/elements/element-window.h"
#include "platform/mfc/edit.h"
#include "platform/utils/keyboard.h"

#include "include/core/SkCanvas.h"

namespace Framework::UI {
namespace {

using namespace Elements;
using Str = TmsStringT<wchar_t>;

// Draws the closed face of a combo box and turns presses and keys into calls to the control's
// handlers. The setters only store state and invalidate the window; PaintElement later draws the
// frame, then the text or the cue, and last what the control adds through PaintFace. The base
// class decides when to open the list or paint, while the two derived windows answer its virtual
// questions from their handler records. The extended window can also hold a child text field,
// which then takes over the focus, the typing and the display of the text. The interface classes
// forward their calls to these windows.
class ComboWindow : public ElementWindow {
public:
    using ElementWindow::ElementWindow;

    // Only row 0 is kept, because the element shows a single entry. A text for another row is
    // dropped, although the window is still repainted.
    void SetItemText(int row, const Str& text) {
        if (row == 0) itemText = text;
        Invalidate(FALSE);
    }
    // Row 0 shows itemText. With another value, such as the initial -1, PaintElement shows the cue
    // instead, provided that it is not empty.
    void SetCurrentIndex(int row) {
        currentRow = row;
        Invalidate(FALSE);
    }
    void SetCueText(const Str& text) {
        cueText = text;
        Invalidate(FALSE);
    }
    CRect GetContentRect() const { return ClientRect(); }
    CRect GetOwnerRect() const {
        CRect rect;
        GetWindowRect(rect);
        return rect;
    }
    // An empty rectangle stands for the whole window. It must become a null pointer, because
    // Windows would take an empty rectangle literally and repaint nothing.
    void InvalidatePart(const CRect& rect, bool erase) {
        InvalidateRect(rect.IsRectEmpty() ? nullptr : static_cast<const RECT*>(rect), erase);
    }

protected:
    virtual bool HasPicture() const = 0;  // a picture is shown in place of the text
    virtual void PaintFace(SkCanvas& canvas) const = 0;
    // Called for a press or a key without asking IsOpen first, so the control's handler decides
    // what the call means while the list is open.
    virtual void DropDown() = 0;
    virtual bool IsOpen() const = 0;
    virtual bool HasEdit() const { return false; }

    bool TakesFocusOnPress() const override { return true; }
    void PaintElement(SkCanvas& canvas, const CRect&) override {
        const CRect client = ClientRect();
        const HDC dc = TmsDrawing::MakeCanvasDC(&canvas);
        // An open list counts as focus, so the frame keeps its focused look even if the focus is
        // not inside this window while the list is shown.
        const TmsControls::LookState state{
            .hot = isHot, .focused = HasFocusInside() || IsOpen(), .disabled = !IsWindowEnabled()};
        TmsControls::PaintCombo(m_hWnd, dc, client, state);
        // A text field draws its own text and cue, and a picture takes the place of both, so
        // nothing may be drawn beneath them here.
        if (!HasEdit() && !HasPicture()) {
            const CRect place = TextRect();
            if (currentRow == 0)
                TmsControls::PaintText(dc, place, itemText.AsView(), Font(),
                                       TmsControls::FaceTextColor(state));
            else if (!cueText.IsEmpty())
                TmsControls::PaintCue(m_hWnd, dc, place, cueText.AsView());
        }
        // The device context draws into the same canvas. It is given back before PaintFace, so
        // that the control's drawing comes after the frame and the text and lies on top of them.
        TmsDrawing::FreeDC(dc);
        PaintFace(canvas);
    }
    // The area left of the button, less a margin. With a client area of 120 by 24, a button that
    // starts at 100 and unscaled lengths, the result runs from 6 to 98 and from 2 to 22. The
    // painted text and the text field both use it, so they stay in the same place.
    CRect TextRect() const {
        CRect rect = ClientRect();
        rect.right = TmsControls::ComboButtonRect(m_hWnd, rect).left;
        rect.DeflateRect(TmsControls::ScaledLength(m_hWnd, 6), TmsControls::ScaledLength(m_hWnd, 2),
                         TmsControls::ScaledLength(m_hWnd, 2), TmsControls::ScaledLength(m_hWnd, 2));
        return rect;
    }

    // Returns true for ignored presses as well, so a press with another button or on a disabled
    // combo also counts as handled.
    bool OnPressed(const MouseEvent& event, bool) override {
        if (event.button != 1 || !IsWindowEnabled()) return true;
        // The handler behind DropDown may destroy this window, so m_hWnd must not be read
        // afterwards without asking this guard.
        const Alive alive(this);
        DropDown();
        // Releases the mouse capture, so that the same press can choose an entry in the list.
        if (alive && ::GetCapture() == m_hWnd) ReleaseCapture();
        return true;
    }
    bool OnMoved(const MouseEvent&) override {
        // Only the first move after the pointer has entered causes a repaint; later moves find the
        // flag set already.
        if (!std::exchange(isHot, true)) Invalidate(FALSE);
        return true;
    }
    void OnPointerLeft() override {
        isHot = false;
        Invalidate(FALSE);
    }
    int KeysUsed() const override { return Keys_Arrows | Keys_Space | Keys_F4; }
    // The list is toggled when the key goes down (type 1). Other events of the same key are also
    // reported as used, so its release does not go on to someone else.
    bool OnKey(const KeyEvent& event) override {
        const bool toggles = TogglesList(event.key);
        if (event.type == 1 && toggles) DropDown();
        return toggles;
    }

    Str itemText, cueText;
    // An index of -1 means that no entry is chosen.
    int currentRow = -1;
    bool isHot = false;
};

// The cell combo

using CellRecords = Records<IPlatformCellComboControl>;

class CellComboWindow : public ComboWindow {
public:
    // The base class is initialized before the member, so `given` is still intact when the
    // addresses of its parts are taken. It is moved from only afterwards, and the records stay at
    // the same address.
    explicit CellComboWindow(std::shared_ptr<const CellRecords> given)
        : ComboWindow({given, &given->requests.common, &given->events.common, nullptr}),
          records(std::move(given)) {}

protected:
    bool HasPicture() const override { return CallHandler(records->requests.hasBitmap); }
    void PaintFace(SkCanvas& canvas) const override { CallHandler(records->requests.paintFace, &canvas); }
    void DropDown() override { CallHandler(records->events.onDropDown); }
    bool IsOpen() const override { return CallHandler(records->requests.isOpen); }
    bool OnKey(const KeyEvent& event) override {
        // Down and Space open the list here even if TogglesList does not accept them without a
        // modifier. Their release goes through the base class.
        if (event.type == 1 && (event.key == VK_DOWN || event.key == VK_SPACE)) return DropDown(), true;
        return ComboWindow::OnKey(event);
    }

private:
    std::shared_ptr<const CellRecords> records;
};

class CellCombo : public WindowedKind<IPlatformCellComboControl, CellComboWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent, WS_TABSTOP); }
    void InvalidateRect(const CRect& rect, bool erase) override { window.InvalidatePart(rect, erase); }
    CRect GetContentRect() const override { return window.GetContentRect(); }
    CRect GetOwnerWindowRect() const override { return window.GetOwnerRect(); }
    void SetItemText(int row, const Str& text) override { window.SetItemText(row, text); }
    void SetCurrentIndex(int row) override { window.SetCurrentIndex(row); }
};

// The extended combo

using ComboRecords = Records<IPlatformComboBoxExControl>;
using Key = IPlatformComboBoxExControl::Key;

class ComboExWindow : public ComboWindow {
public:
    explicit ComboExWindow(std::shared_ptr<const ComboRecords> given)
        : ComboWindow({given, &given->requests.common, &given->events.common, nullptr}),
          records(std::move(given)) {}

    // Creates or destroys the text field. Asking for the present mode returns at once, so an
    // existing field keeps its text and selection. A new field starts without text until
    // SetEditText fills it.
    void SetEditable(bool editable) {
        if (editable == HasEdit()) return;
        if (!editable) {
            // Has to be read before the field is destroyed, because the focus is lost together
            // with it. The frame then takes the focus, so that the keyboard still works on the
            // combo.
            const bool hadFocus = HasFocusInside();
            edit.DestroyWindow();
            if (hadFocus) CWnd::SetFocus();
        } else {
            edit.Create(WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, TextRect(), this, 1);
            edit.SetFont(CFont::FromHandle(Font()), FALSE);
            // The cue, the font, the enabled state and the limit may have been set before there
            // was a field, so the stored values are applied to the new one.
            edit.SetCueBanner(cueText, TRUE);
            edit.EnableWindow(IsWindowEnabled());
            edit.LimitText(maxChars);
            // If the frame already has the focus, no further WM_SETFOCUS arrives to pass it on, so
            // this is done here.
            if (::GetFocus() == m_hWnd) BeginEdit();
        }
        Invalidate(FALSE);
    }
    // The cue is stored for the painted face and also given to the field, so it survives a later
    // change of SetEditable in either direction.
    void SetCue(const Str& text) {
        SetCueText(text);
        edit.SetCueBanner(text, TRUE);
    }
    void SetMaxChars(int count) { edit.LimitText(maxChars = count); }
    // Without a field, the result is the text of the current entry, or an empty text if no entry
    // is current.
    Str GetEditText() const {
        return HasEdit() ? Str(edit.GetWindowText()) : currentRow == 0 ? itemText : Str();
    }
    // A text that is set while onEditChanged is handled, such as a completion, belongs to the user's typing:
    // one undo takes back both. Any other text is selected if the field has the focus, so that the next
    // letter replaces it.
    void SetEditText(const Str& text) {
        if (isReportingEdit) {
            // SendMessage returns only after the field has processed the message, so the pointer
            // into `text` stays valid long enough.
            edit.SendMessage(TmsControls::WM_CORRECTTYPING, 0, reinterpret_cast<LPARAM>(text.c_str()));
            return;
        }
        // The field answers this with EN_CHANGE, so OnCommand reports the new text to the control
        // just as it reports typing.
        edit.SetWindowText(text);
        if (CWnd::GetFocus() == &edit) edit.SetSel(0, -1);
    }
    void SelectEdit(int first, int last) { edit.SetSel(first, last); }
    void BeginEdit() {
        if (!HasEdit()) return;
        const Alive alive(this);
        if (CWnd::GetFocus() != &edit) edit.SetFocus();
        // Moving the focus runs handlers that may destroy this window, so the field is touched
        // only if it still exists.
        if (alive) edit.SetSel(0, -1);
    }
    void TakeFocus(int reason) override {
        if (!HasEdit())
            ComboWindow::TakeFocus(reason);
        else if (CWnd::GetFocus() != &edit)
            BeginEdit();
    }
    void SetFontSize(float pixels) override {
        // The base class must run first, because Font() then returns the font for the new size.
        ComboWindow::SetFontSize(pixels);
        edit.SetFont(CFont::FromHandle(Font()));
    }

    BOOL PreTranslateMessage(MSG* message) override {
        // Keys pressed together with Alt arrive as WM_SYSKEYDOWN. They are caught here, before the
        // message is dispatched to the text field.
        const bool toggles = message->message == WM_SYSKEYDOWN && TogglesList(message->wParam);
        // The text field does not get the Down key, which opens the list. Otherwise the key would also move
        // the caret and deselect the text.
        const bool isDown = message->message == WM_KEYDOWN && message->wParam == VK_DOWN && HasEdit();
        if (!toggles || !HasEdit() || !HasFocusInside())
            return ComboWindow::PreTranslateMessage(message) || isDown;
        DropDown();
        return TRUE;
    }

protected:
    // The handle of the field is the only record of the mode, so no separate flag can disagree
    // with it.
    bool HasEdit() const override { return edit.m_hWnd != nullptr; }
    bool HasPicture() const override { return CallHandler(records->requests.isImageFace); }
    void PaintFace(SkCanvas& canvas) const override { CallHandler(records->requests.paintFace, &canvas); }
    void DropDown() override { CallHandler(records->events.onDropDown); }
    bool IsOpen() const override { return CallHandler(records->requests.isOpen); }

    bool OnPressed(const MouseEvent& event, bool isDouble) override {
        const CRect button = TmsControls::ComboButtonRect(m_hWnd, ClientRect());
        // The button's left edge belongs to the button: if it lies at 100, a press at 100 opens
        // the list and one at 99 starts editing.
        if (!HasEdit() || event.x >= button.left) return ComboWindow::OnPressed(event, isDouble);
        BeginEdit();  // a press on the frame beside the text starts editing, too
        return true;
    }
    void OnSized(CSize) override {
        if (HasEdit()) edit.MoveWindow(TextRect());
        Invalidate(FALSE);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The frame never keeps the focus while there is a field: BeginEdit passes it on. This may
        // destroy the window, and then the base class must not see the message any more.
        if (message == WM_SETFOCUS && HasEdit()) {
            const Alive alive(this);
            BeginEdit();
            if (!alive) return 0;
        }
        // Disabling a parent window leaves the child's own state unchanged, so the field has to be
        // told in order to look disabled.
        if (message == WM_ENABLE && HasEdit()) edit.EnableWindow(static_cast<BOOL>(wParam));
        return ComboWindow::WindowProc(message, wParam, lParam);
    }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override {
        if (reinterpret_cast<HWND>(lParam) != edit.m_hWnd) return ComboWindow::OnCommand(wParam, lParam);
        // A change that the handler makes itself, such as a completion, also raises EN_CHANGE.
        // Dropping it here prevents onEditChanged from being called from within itself.
        if (HIWORD(wParam) != EN_CHANGE || isReportingEdit) return TRUE;
        const Alive alive(this);
        isReportingEdit = true;
        CallHandler(records->events.onEditChanged, Str(edit.GetWindowText()));
        if (alive) isReportingEdit = false;
        return TRUE;
    }
    // With a field, the arrow keys and Space belong to the text, so only the basic keys and F4 are
    // claimed.
    int KeysUsed() const override { return HasEdit() ? ElementWindow::KeysUsed() : Keys_OfRows | Keys_F4; }
    // Reports keys to the control before the text field gets them, because the control must know about a
    // deletion before the text changes.
    void OnKeyBeforeFocus(UINT key) override {
        const auto sendKey = [&](Key sentKey) {
            const KeyboardButton button = sentKey;
            CallHandler(records->events.onKey, button);
        };
        if (HasEdit() && TogglesList(key)) return DropDown();  // without a text field, OnKey does this
        switch (key) {
            case VK_BACK:
                return sendKey(Key::Backspace);
            case VK_DELETE:
                return sendKey(Key::Delete);
            case VK_TAB:
                return sendKey(Key::Tab);
            case VK_ESCAPE:
                return sendKey(Key::Escape);
            case VK_SPACE:
                // In a text field a space is typed text, so it is reported as a key only if there
                // is no field.
                return HasEdit() ? void() : sendKey(Key::Space);
            case VK_DOWN:
                return sendKey(Key::Down);
            case VK_RETURN:
                if (CallHandler(records->requests.common.wantsReturn)) sendKey(Key::Enter);
                return;
            default:
                return;
        }
    }

private:
    std::shared_ptr<const ComboRecords> records;
    // The object lives as long as the combo, but it has a window only while the combo is editable.
    CEdit edit;
    // True while onEditChanged runs. SetEditText and OnCommand use it to tell the handler's
    // changes from others.
    bool isReportingEdit = false;
    // Kept for fields that are created later. To a Windows edit control, 0 means its own largest
    // limit.
    int maxChars = 0;
};

class ComboEx : public WindowedKind<IPlatformComboBoxExControl, ComboExWindow> {
public:
    using WindowedKind::WindowedKind;
    bool CreateIn(PEHandle parent) { return window.CreateIn(parent, WS_TABSTOP); }
    void InvalidateRect(const CRect& rect, bool erase) override { window.InvalidatePart(rect, erase); }
    void GetContentRect(CRect& rect) const override { rect = window.GetContentRect(); }
    void SetEditable(bool editable) override { window.SetEditable(editable); }
    void SetCueText(const Str& text) override { window.SetCue(text); }
    void SetMaxChars(int count) override { window.SetMaxChars(count); }
    void GetEditText(Str& text) const override { text = window.GetEditText(); }
    void BeginEdit() override { window.BeginEdit(); }
    void SetEditText(const Str& text) override { window.SetEditText(text); }
    void SetEditSelection(int first, int last) override { window.SelectEdit(first, last); }
    void SetItemText(int row, const Str& text) override { window.SetItemText(row, text); }
    void SetCurrentIndex(int row) override { window.SetCurrentIndex(row); }
    void GetOwnerWindowRect(CRect& rect) const override { rect = window.GetOwnerRect(); }
};

}  // namespace

namespace ElementCreation {
Created<IPlatformCellComboControl> CreatePlatformCellComboControl(
    PEHandle parent, IPlatformCellComboControl::RequestHandlers const& requests,
    IPlatformCellComboControl::EventHandlers const& events) {
    return Make<CellCombo>(parent, Copy<IPlatformCellComboControl>(requests, events));
}
Created<IPlatformComboBoxExControl> CreatePlatformComboBoxExControl(
    PEHandle parent, IPlatformComboBoxExControl::RequestHandlers const& requests,
    IPlatformComboBoxExControl::EventHandlers const& events) {
    return Make<ComboEx>(parent, Copy<IPlatformComboBoxExControl>(requests, events));
}
}  // namespace ElementCreation

}  // namespace Framework::UI
