// Mouse and keyboard input of trees, and the editing of labels.
#include "platform/comctl/edit.h"
#include "platform/comctl/list-rules.h"
#include "platform/comctl/looks.h"
#include "platform/comctl/row-marks.h"
#include "platform/comctl/tree-window.h"
#include "platform/glazier/tracking.h"
#include "platform/utils/keyboard.h"
#include "platform/utils/typing.h"

#include <algorithm>
#include <utility>

namespace TmsControls {
namespace {

constexpr UINT firstTreeMessage = 0x1100, lastTreeMessage = 0x11FF;

}  // namespace

LRESULT TreeWindow::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message >= firstTreeMessage && message <= lastTreeMessage)
        return HandleItems(message, wParam, lParam);
    const CPoint point(lParam);
    switch (message) {
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_OfRows;
        case WM_SIZE:
            OnLinesChanged();
            if (Node* const node = Find(itemToShow)) EnsureVisible(*node);
            PlaceEdit();
            return 0;
        case WM_VSCROLL:
            OnScroll(LOWORD(wParam));
            return 0;
        case WM_MOUSEWHEEL:
            ScrollTo(scroll - CountWheelSteps(wParam, WheelStep(ListKind::Rows, ItemHeight())));
            return 0;
        case WM_LBUTTONDOWN:
            OnPress(point, false);
            return 0;
        case WM_LBUTTONDBLCLK:
            OnPress(point, true);
            return 0;
        case WM_LBUTTONUP:
            OnRelease(point);
            return 0;
        case WM_RBUTTONDOWN:
            if (!IsFocused()) SetFocus(window);
            return 0;
        case WM_RBUTTONUP:
            Notify(NM_RCLICK);
            return 0;  // otherwise WM_CONTEXTMENU would follow and might open a second menu
        case WM_MOUSEMOVE: {
            const HWND self = window;
            OnPointer(point);
            return IsWindow(self) ? NativeControl::Handle(message, wParam, lParam) : 0;
        }
        case WM_CAPTURECHANGED:
            mayBeClick = false;
            return 0;
        case WM_KEYDOWN:
            OnKeyDown(message, wParam, lParam);
            return 0;
        case WM_CHAR:
            OnChar(static_cast<wchar_t>(wParam));
            return 0;
        case WM_SETFOCUS:
            isNewlyFocused = true;
            return NativeControl::Handle(message, wParam, lParam);
        case WM_KILLFOCUS:
            editWait.Stop();
            return NativeControl::Handle(message, wParam, lParam);
        case WM_DESTROY:
            if (edit) EndEdit(true);
            return Default(message, wParam, lParam);
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

void TreeWindow::OnFontChanged() { OnLinesChanged(); }

void TreeWindow::OnPress(CPoint point, bool isSecond) {
    const HWND self = window;
    if (!IsFocused()) SetFocus(self);
    if (!IsWindow(self)) return;
    TVHITTESTINFO hit{.pt = point};
    Node* const node = HitTest(hit);
    isSecondPress = IsDoubleClick(isSecond, pressed, node) && !(hit.flags & TVHT_ONITEMBUTTON);
    mayBeClick = true, isDragReported = false;
    pressPoint = point;
    wasSelected =
        !std::exchange(isNewlyFocused, false) && node && node == caret && (hit.flags & TVHT_ONITEMLABEL);
    SetCapture(self);
    pressed = node;
    if (hit.flags & TVHT_ONITEMBUTTON) {
        Expand(*node, TVE_TOGGLE);
        return;
    }
    if (node) Select(node, TVC_BYMOUSE);
}

void TreeWindow::NotifyDoubleClick() {
    const HWND self = window;
    const HTREEITEM handle = HandleOf(pressed);
    if (Notify(NM_DBLCLK) || !IsWindow(self)) return;
    if (Node* const node = Find(handle)) Expand(*node, TVE_TOGGLE);
}

void TreeWindow::OnRelease(CPoint point) {
    const HWND self = window;
    TVHITTESTINFO hit{.pt = point};
    const bool isClick = std::exchange(mayBeClick, false) && GetCapture() == self &&
                         (!isDragReported || HitTest(hit) == pressed);
    const bool edits = isClick && wasSelected && pressed == caret && HasStyle(TVS_EDITLABELS);
    if (GetCapture() == self) ReleaseCapture();
    if (!isClick) return;
    if (isSecondPress) return NotifyDoubleClick();
    Notify(NM_CLICK);
    if (edits && IsWindow(self)) editWait.Start();
}

void TreeWindow::OnPointer(CPoint point) {
    if (!pressed || !mayBeClick || isDragReported || HasStyle(TVS_DISABLEDRAGDROP)) return;
    if (!Glazier::IsDrag(pressPoint, point)) return;
    isDragReported = true;
    const HWND self = window;
    const bool isDragStarted = NotifyAboutItem(TVN_BEGINDRAGW, 0, nullptr, pressed, pressPoint);
    if (isDragStarted && IsWindow(self) && mayBeClick) ReleaseCapture();
}

void TreeWindow::OnKeyDown(UINT message, WPARAM key, LPARAM lParam) {
    const auto& all = Lines();
    const bool goesBack = key == VK_UP || key == VK_PRIOR;
    const int count = static_cast<int>(all.size());
    const int at = RowMarks{caret ? caret->line : -1, lineWithoutCaret}.Start(goesBack);
    const int page = std::max(ClientRect().Height() / ItemHeight() - 1, 1);
    const auto move = [&](int line) {
        if (!count) return;
        Node* const node = all[static_cast<size_t>(std::clamp(line, 0, count - 1))];
        const HWND self = window;
        Select(node, TVC_BYKEYBOARD);
        if (IsWindow(self) && caret) EnsureVisible(*caret);
    };
    switch (key) {
        case VK_UP:
            return move(at - 1);
        case VK_DOWN:
            return move(at + 1);
        case VK_PRIOR:
            return move(at - page);
        case VK_NEXT:
            return move(at + page);
        case VK_HOME:
            return move(0);
        case VK_END:
            return move(count - 1);
        case VK_LEFT:
            if (!caret) return;
            if (caret->first && caret->Has(TVIS_EXPANDED))
                Expand(*caret, TVE_COLLAPSE);
            else if (caret->parent != &root)
                move(caret->parent->line);
            return;
        case VK_RIGHT:
            if (!caret || !caret->first) return;
            if (caret->Has(TVIS_EXPANDED))
                move(at + 1);
            else
                Expand(*caret, TVE_EXPAND);
            return;
        case VK_ADD:
        case VK_SUBTRACT: {
            MSG sign;  // the character of the key is dropped: it must not start a search
            PeekMessageW(&sign, window, WM_CHAR, WM_CHAR, PM_REMOVE | PM_NOYIELD);
            if (caret) Expand(*caret, key == VK_ADD ? TVE_EXPAND : TVE_COLLAPSE);
            return;
        }
        case VK_BACK:
            if (caret && caret->parent != &root) move(caret->parent->line);
            return;
        case VK_RETURN:
            Notify(NM_RETURN);
            return;
        default:
            Default(message, key, lParam);
            return;
    }
}

void TreeWindow::OnChar(wchar_t character) {
    if (!typed.Add(character)) return;
    const auto& all = Lines();
    const auto textOf = [&](int line) -> const std::wstring& { return all[static_cast<size_t>(line)]->text; };
    const int found = FindByPrefix(typed.Prefix(), typed.Start(caret ? caret->line : -1),
                                   static_cast<int>(all.size()), textOf);
    if (found < 0) return;
    const HWND self = window;
    Select(all[static_cast<size_t>(found)], TVC_BYKEYBOARD);
    if (IsWindow(self) && caret) EnsureVisible(*caret);
}

// Labels

void TreeWindow::EditPressed() {
    if (editWait.End() && caret && caret == pressed) BeginEdit(*caret);
}

HWND TreeWindow::BeginEdit(Node& node) {
    const HWND self = window;
    const HTREEITEM handle = HandleOf(&node);
    if (edit) EndEdit(false);
    if (!IsWindow(self) || !Find(handle) || !HasStyle(TVS_EDITLABELS)) return nullptr;
    EnsureVisible(node);
    NMTVDISPINFOW request;
    request.hdr = {self, static_cast<UINT_PTR>(GetDlgCtrlID(self)), TVN_BEGINLABELEDITW};
    request.item.mask = TVIF_HANDLE | TVIF_TEXT | TVIF_PARAM;
    request.item.hItem = handle, request.item.lParam = node.data, request.item.pszText = node.text.data();
    const LRESULT refuses =
        SendMessageW(GetParent(self), WM_NOTIFY, request.hdr.idFrom, reinterpret_cast<LPARAM>(&request));
    if (refuses || !IsWindow(self) || !Find(handle)) return nullptr;

    edited = &node;
    edit = CreateWindowExW(0, WC_EDITW, node.text.c_str(), WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL,
                           0, 0, 0, 0, self, nullptr, nullptr, nullptr);
    if (!edit) return nullptr;
    PlaceEdit();
    SetWindowLongPtrW(edit, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    editProcedure = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrW(edit, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(&EditProcedure)));
    SendMessageW(edit, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
    SendMessageW(edit, EM_SETSEL, 0, -1);
    SetFocus(edit);
    return edit;
}

LRESULT TreeWindow::EditProcedure(HWND edit, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const tree = reinterpret_cast<TreeWindow*>(GetWindowLongPtrW(edit, GWLP_USERDATA));
    const WNDPROC procedure = tree->editProcedure;
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS | DLGC_WANTTAB | DLGC_HASSETSEL | Keys_Arrows | Keys_Text | Keys_Return |
               Keys_Escape;
    if ((message == WM_KEYDOWN || message == WM_CHAR) && tree->edited)
        tree->EnsureVisible(*tree->edited);  // the item may be out of sight
    if (message == WM_KEYDOWN && (wParam == VK_RETURN || wParam == VK_ESCAPE || wParam == VK_TAB)) {
        tree->EndEdit(wParam == VK_ESCAPE);
        return 0;
    }
    if (message == WM_KILLFOCUS && tree->edit == edit && !IsFocusLossTemporary(edit)) {
        tree->EndEdit(false);
        return 0;
    }
    if (message == WM_FINISHINPUT) {
        tree->EndEdit(false);
        return 1;
    }
    return CallWindowProcW(procedure, edit, message, wParam, lParam);
}

void TreeWindow::PlaceEdit() {
    CRect rect = edit ? TextRect(*edited) : CRect();
    if (rect.IsRectEmpty()) return;
    rect.right = std::max<int>(ClientRect().right, rect.left + Scaled(60));  // room for longer names
    SetWindowPos(edit, nullptr, rect.left, rect.top, rect.Width(), rect.Height(),
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

void TreeWindow::EndEdit(bool discard) {
    const HWND self = window, ended = std::exchange(edit, nullptr);
    Node* const node = std::exchange(edited, nullptr);
    if (!ended) return;
    const HTREEITEM handle = HandleOf(node);
    std::wstring text(static_cast<size_t>(GetWindowTextLengthW(ended)), L'\0');
    GetWindowTextW(ended, text.data(), static_cast<int>(text.size()) + 1);
    const bool hadFocus = GetFocus() == ended;

    NMTVDISPINFOW result;
    result.hdr = {self, static_cast<UINT_PTR>(GetDlgCtrlID(self)), TVN_ENDLABELEDITW};
    result.item.mask = TVIF_HANDLE | TVIF_PARAM | (discard ? 0 : TVIF_TEXT);
    result.item.hItem = handle, result.item.lParam = node->data;
    result.item.pszText = discard ? nullptr : text.data();
    const LRESULT accepts =
        SendMessageW(GetParent(self), WM_NOTIFY, result.hdr.idFrom, reinterpret_cast<LPARAM>(&result));
    if (IsWindow(self) && Find(handle) && !discard && accepts) {
        node->text = text;
        InvalidateNode(node);
    }
    if (hadFocus && IsWindow(self)) SetFocus(self);
    DestroyWindow(ended);
}

}  // namespace TmsControls
