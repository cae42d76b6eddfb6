/*
 * Shows one cell in the face of a combo and drops the whole grid down in a popup, with optional
 * buttons below it. The combo keeps the focus, so its WindowProc receives the keys and OnKeyDown
 * hands them to the grid, while a click in the grid comes back through ReleaseCell. Moving through
 * the grid is only a preview; a choice goes through ChooseCell, which sets the combo's own
 * selection, notifies the program and closes the popup. The grid object lives only while the popup
 * is open. Notifications may destroy the combo, hence the Alive checks after them.
 */
#include "platform/tmsctl/cell-combo.h"

#include "include/core/SkCanvas.h"
#include "platform/comctl/looks.h"
#include "platform/drawing/dc.h"
#include "platform/glazier/canvas.h"
#include "platform/glazier/painter.h"
#include "platform/tmsctl/tooltips.h"
#include "platform/utils/keyboard.h"
#include "platform/windows/desktop.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kFrame = 3;  // around the cell, in pixels at 96 dpi
enum : UINT { IdGrid = 1, IdOther, IdEyedropper };

}  // namespace

// The grid in the drop-down. The combo keeps the focus and passes its keys to the grid.

void WDDGridPicker::GPPaintCell(CDC& dc, int cell, const CRect& rect, Framework::Theme::ARGB color) {
    // Hot takes precedence over selected. A cell that is both is painted with state 1, but its
    // frame still shows it as selected.
    const int state = cell == GetCurrentCell() ? 1 : cell == GetSelectedCell() ? 2 : 0;
    combo->PaintCell(dc, cell, rect, state, color);
    PaintCellFrame(dc, cell, rect, cell == GetSelectedCell());
}
void WDDGridPicker::GPNCellUnderCursor(int cell) { combo->OnCCBNCellHot(cell == GPCELL_NONE ? -1 : cell); }
bool WDDGridPicker::IsCellValid(int cell) { return cell >= 0 && cell < combo->GetCellCount(); }
// A release that ends on no valid cell chooses nothing. ChooseCell must come last, because closing
// the drop-down deletes this grid.
void WDDGridPicker::ReleaseCell(int cell) {
    if (cell == cellOfPress) cell = pressedItem;
    if (IsCellValid(cell)) combo->ChooseCell(cell);
}
// Moves the selection of the grid only; the combo's currentCell stays, so Escape has nothing to
// undo. Returns false for a key that leads to no cell, which lets the combo handle it by default.
// A key that leads back to the same cell still counts as handled.
bool WDDGridPicker::OnComboKey(UINT key) {
    const int cell = CellByKey(GetSelectedCell(), key);
    if (cell == GPCELL_NONE) return false;
    if (cell != GetSelectedCell()) {
        SetHotCell(GPCELL_NONE);  // no cell is hot until the pointer moves again
        isMarked = true;
        SetSelectedCell(cell, 1);
        combo->OnCCBNCellHot(cell);
    }
    return true;
}

// The drop-down

WCCBDropDown::WCCBDropDown(WCellComboBox& combo) : combo(combo) {}
WCCBDropDown::~WCCBDropDown() { Close(); }

bool WCCBDropDown::Open() {
    // The popup may appear right under a resting pointer. GetCellForReturn compares with this
    // position, so that such a pointer does not decide what Return selects.
    GetCursorPos(&pointerBefore);
    formerCell = combo.currentCell;
    const Glazier::IMetrics& metrics = Glazier::Metrics(&combo);
    const CSize cell(metrics.ScaleH(combo.logicalCellSize.cx), metrics.ScaleV(combo.logicalCellSize.cy));
    const int columns = std::max(combo.droppedColumns, 1), rows = std::max(combo.droppedRows, 1);
    const bool scrolls = combo.cellCount > columns * rows;
    // A column takes its cell and one pixel more, and one last pixel closes the grid: 8 columns of
    // 16 pixels need 8 * 17 + 1 = 137. The scroll bar gets extra width, so it takes no room from
    // the cells.
    const CSize gridSize(columns * (cell.cx + 1) + 1 + (scrolls ? GetSystemMetrics(SM_CXVSCROLL) : 0),
                         rows * (cell.cy + 1) + 1);
    const bool hasOther = (combo.styles & CCBS_OTHERBUTTON) != 0,
               hasPicker = (combo.styles & CCBS_EYEDROPPER) != 0;
    const int gap = metrics.ScaleH(4), buttonHeight = metrics.ScaleV(24);
    const int border = metrics.ScaleH(1), bottom = hasOther || hasPicker ? buttonHeight + gap : 0;
    // With a row of buttons, the popup is at least 100 logical pixels wide inside its margins,
    // even if the grid has a single narrow column.
    const CSize size(std::max<int>(gridSize.cx, bottom ? metrics.ScaleH(100) : 0) + 2 * (border + gap),
                     gridSize.cy + bottom + 2 * (border + gap));

    CRect face, place;
    combo.GetWindowRect(face);
    const CPoint corner(face.left, face.bottom);
    // The face is passed as the area to keep free, so near the bottom of the screen the popup
    // moves to another side of the combo instead of covering it.
    CalculatePopupWindowPosition(&corner, &size, TPM_VERTICAL, face, place);
    if (!CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST,
                  AfxRegisterWndClass(CS_SAVEBITS | CS_DROPSHADOW), L"", WS_POPUP | WS_CLIPCHILDREN, place,
                  &combo, 0))
        return false;
    // Takes ownership of the new grid. `combo` has to be set before the window is created, because
    // painting and checking cells go through it.
    grid.reset(combo.InstantiateGridPicker());
    grid->combo = &combo;
    grid->alwaysActive = 1;
    CRect area(CPoint(border + gap, border + gap), gridSize);
    grid->CreateEx(WS_EX_NOACTIVATE, AfxRegisterWndClass(CS_DBLCLKS), L"", WS_CHILD | WS_VISIBLE, area, this,
                   IdGrid);
    grid->SetItemsOverlap(1);
    grid->SetLogicalGridCellSize(combo.logicalCellSize);
    grid->SetCellCount(combo.cellCount);
    grid->InitializeGridPicker(GPS_GRID | (scrolls ? GPS_SCROLLABLE : 0));
    // The combo and the grid have different values for "no cell", so a negative selection is
    // translated here.
    grid->SetSelectedCell(combo.currentCell >= 0 ? combo.currentCell : GPCELL_NONE, 0);

    area = {area.left, area.bottom + gap, static_cast<int>(size.cx) - border - gap,
            area.bottom + gap + buttonHeight};
    // Alone, the eyedropper fills the row. Beside the other button it is a square at the right
    // end, and the other button gets the rest of the width.
    if (hasPicker) {
        CRect button = area;
        button.left = hasOther ? button.right - buttonHeight : button.left;
        eyedropper.Create(L"\u270E", WS_VISIBLE, button, this, IdEyedropper);
        area.right = button.left - gap;
    }
    if (hasOther) other.Create(combo.otherButtonText, WS_VISIBLE, area, this, IdOther);
    // A click on a button must not take the focus from the combo, because that would close the drop-down.
    for (CButton* const button : {&other, &eyedropper})
        if (button->m_hWnd) button->ModifyStyleEx(0, WS_EX_NOACTIVATE);
    metrics.ApplyFonts(other.m_hWnd);
    metrics.ApplyFonts(eyedropper.m_hWnd);
    // Shown only now, when the children are in place, and without activation, so that the combo
    // keeps the focus.
    SetWindowPos(&wndTopMost, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    watch.Start(
        [this](HWND pressed) {
            // A press on the combo itself counts as inside. The combo's own WM_LBUTTONDOWN closes
            // the drop-down; if it were closed before that, the same press would open it again.
            return pressed == m_hWnd || ::IsChild(m_hWnd, pressed) || pressed == combo.m_hWnd;
        },
        [this] { combo.CloseDropDown(); }, combo.m_hWnd,
        [this] { combo.EndDropDown(grid->GetMarkedCell()); });
    return true;
}

// The hot cell wins only if the pointer has moved since the opening. After an arrow key no cell is
// hot, so the cell reached by the keyboard is taken.
int WCCBDropDown::GetCellForReturn() const {
    CPoint pointer;
    const bool isPointed = GetCursorPos(&pointer) && pointer != pointerBefore && grid->GetCurrentCell() >= 0;
    return isPointed ? grid->GetCurrentCell() : grid->GetSelectedCell();
}

// The watch stops first, so that it does not call back into a popup that is being destroyed. The
// grid object is deleted after the windows, since its own window still needs it until then. May be
// called again when already closed.
void WCCBDropDown::Close() {
    watch.Stop();
    if (m_hWnd) DestroyWindow();
    grid.reset();
}

LRESULT WCCBDropDown::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        // Without this, a click could activate the popup, and the combo would lose the focus and
        // close it.
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_ERASEBKGND: {
            CRect rect;
            GetClientRect(rect);
            AfxBorrowedDC borrowed(reinterpret_cast<HDC>(wParam));
            CDC* const dc = borrowed;
            dc->FillSolidRect(rect, TmsControls::SchemeColorRef(Glazier::Color_Field));
            const Glazier::IMetrics& metrics = Glazier::Metrics(this);
            WGlazier(metrics).FrameRectangle(dc, rect, metrics.ScaleH(1),
                                             Glazier::SchemeColorAt(Glazier::Color_FieldBorder));
            return 1;
        }
        case WM_TAMSOTOOLTIP:
            return OnToolTip(wParam, lParam);
        case WM_COMMAND:
            if (HIWORD(wParam) != BN_CLICKED) break;
            // Closes the drop-down first: the command may need the whole screen, like the eyedropper.
            {
                // Closing calls notifications that may destroy the combo, which owns this object.
                // From here on only the local variables may be used until `alive` has been
                // checked.
                WCellComboBox& owner = combo;
                const Alive alive(&owner);
                owner.CloseDropDown();
                if (!alive) return 0;
                LOWORD(wParam) == IdOther ? owner.OnCCBNOtherButton() : owner.OnCCBNEyedropper();
            }
            return 0;
        default:
            break;
    }
    return CWnd::WindowProc(message, wParam, lParam);
}

// Answers in two steps: FindTool stores the cell under the pointer in `id`, and Texts later works
// from that `id`, not from the point. GetCellTooltip is also asked when the point is on no cell,
// so an override must be ready for that.
LRESULT WCCBDropDown::OnToolTip(WPARAM request, LPARAM query) {
    auto& tip = *reinterpret_cast<ToolTipQuery*>(query);
    CPoint point = tip.point;
    grid->ScreenToClient(&point);
    const int cell = grid->GetCellFromPoint(point);
    switch (static_cast<ToolTipRequest>(request)) {
        case ToolTipRequest::MayShow:
            tip.flags |= 1;
            return 1;
        case ToolTipRequest::FindTool:
            tip.id = combo.GetCellTooltip(cell, tip.text) ? cell : -1;
            return 1;
        case ToolTipRequest::Texts:
            combo.GetCellTooltip(tip.id, tip.text);
            // The grid gives the rectangle in its own client coordinates, whereas the point of the
            // query is in screen coordinates.
            tip.rect = grid->GetCellRect(tip.id, 1);
            grid->ClientToScreen(static_cast<RECT*>(tip.rect));
            return 1;
        default:
            return 0;
    }
}

// The combo

WCellComboBox::WCellComboBox() : dropDown(std::make_unique<WCCBDropDown>(*this)) {
    AddPlugIn(std::make_unique<WCCBWndAppearancePlugIn>(*this));
}
// Closes the popup directly, without OnCCBNCloseUp: overrides in derived classes are already gone
// at this point. The window is destroyed while the members that WindowProc uses still exist.
WCellComboBox::~WCellComboBox() {
    dropDown->Close();
    if (m_hWnd) DestroyWindow();
}

BOOL WCellComboBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
    return CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS, LoadCursorW(nullptr, IDC_ARROW)), L"",
                    style | WS_CHILD, rect, parent, id);
}

void WCellComboBox::SetStyle(DWORD newStyles) { styles = newStyles, Invalidate(FALSE); }
void WCellComboBox::SetCornerArrowStyle(int style) { cornerArrowStyle = style, Invalidate(FALSE); }
// Drops a selection that no longer fits: with cell 7 selected, a count of 5 leaves none. An open
// grid gets the new count, but the popup keeps the size that Open gave it.
void WCellComboBox::SetCellCount(int count) {
    cellCount = std::max(count, 0);
    if (currentCell >= cellCount) currentCell = CCBCELL_NONE;
    if (dropDown->GetGridPicker()) dropDown->GetGridPicker()->SetCellCount(cellCount);
    Invalidate(FALSE);
}
// A cell outside the current count becomes CCBCELL_NONE, so the count has to be set first. Calls
// no notification.
void WCellComboBox::SetCurSel(int cell) {
    currentCell = cell >= 0 && cell < cellCount ? cell : CCBCELL_NONE;
    Invalidate(FALSE);
}
void WCellComboBox::SetDroppedWidth(int columns) { droppedColumns = columns; }
void WCellComboBox::SetDroppedHeight(int rows) { droppedRows = rows; }
void WCellComboBox::SetLogicalCellSize(int cx, int cy) { logicalCellSize = {cx, cy}; }
void WCellComboBox::SetOtherButtonText(const TmsStringT<wchar_t>& text) { otherButtonText = text; }

// Geometry

CRect WCellComboBox::FaceRect() const {
    CRect rect;
    GetClientRect(rect);
    const CRect button = TmsControls::ComboButtonRect(m_hWnd, rect);
    const int frame = TmsControls::ScaledLength(m_hWnd, kFrame);
    rect.DeflateRect(frame, frame);
    // The cell ends where the button begins. The outer limit keeps the width from becoming
    // negative in a very narrow combo.
    if (!cornerArrowStyle) rect.right = std::max(std::min(rect.right, button.left), rect.left);
    return rect;
}

// The counterpart of FaceRect, for programs that start from the size of a cell. At 96 dpi with a
// corner arrow, a cell of 16 by 16 pixels needs a control of 16 + 2 * 3 = 22 pixels each way.
// Otherwise the right side gets the width of the button instead of the frame.
CRect WCellComboBox::ControlRectFromCellRect(const CRect& cell) const {
    const Glazier::IMetrics& metrics = Glazier::Metrics(this);
    const int frame = metrics.ScaleH(kFrame);
    CRect rect = cell;
    rect.InflateRect(frame, frame);
    if (!cornerArrowStyle)
        rect.right = cell.right + std::max(Glazier::EditControlProps::GetStandardButtonWidth(metrics), frame);
    return rect;
}

int WCellComboBox::HitTest(CPoint point) {
    return dropDown->GetGridPicker() ? dropDown->GetGridPicker()->GetCellFromPoint(point) : GPCELL_NONE;
}

// Painting

void WCellComboBox::Paint(CDC& dc) {
    CRect client;
    GetClientRect(client);
    const bool isFocused = ::GetFocus() == m_hWnd, isEnabled = IsWindowEnabled();
    const TmsControls::LookState look{
        .hot = isHot, .dropped = IsOpen(), .focused = isFocused, .disabled = !isEnabled};
    if (cornerArrowStyle) {  // the cell fills the face, with a small arrow in its corner
        TmsControls::PaintField(m_hWnd, dc, client, TmsControls::Appearance::Field, look, false);
    } else {
        TmsControls::PaintCombo(m_hWnd, dc, client, look);
    }
    const CRect face = FaceRect();
    if (face.IsRectEmpty()) return;
    // Overrides paint the cell, so they are clipped to the face. The clip is removed before
    // PaintCellBorder, which may therefore draw over the frame as well.
    const int saved = dc.SaveDC();
    dc.IntersectClipRect(face);
    if (!isEnabled)
        PaintDisabledState(dc, face);
    else
        PaintSelection(dc, face);
    dc.RestoreDC(saved);
    PaintCellBorder(dc, face);
    if (!cornerArrowStyle) return;
    const int side = TmsControls::ScaledLength(m_hWnd, 7);
    // The arrow is painted over the cell, so its color must be legible there.
    const CRect corner(face.right - side, face.bottom - side, face.right, face.bottom);
    const Framework::DCXCDC target(&dc);
    WGlazier(Glazier::Metrics(this))
        .DrawGlyph(target, corner, Glazier::Glyph_Right,
                   Glazier::Paint::Legible(*target.getSkCanvas(), corner,
                                           Glazier::SchemeColorAt(Glazier::Color_Text)));
}

void WCellComboBox::PaintCellBorder(CDC&, const CRect&) {}
// State 2 is used only with the focus, so the face looks selected just while the keyboard acts on
// it.
void WCellComboBox::PaintSelection(CDC& dc, const CRect& rect) {
    if (currentCell == CCBCELL_NONE) return PaintAmbiguousState(dc, rect);
    PaintCell(dc, currentCell, rect, ::GetFocus() == m_hWnd ? 2 : 0,
              Glazier::SchemeColorAt(Glazier::Color_Field));
}
void WCellComboBox::PaintDisabledState(CDC& dc, const CRect& rect) {
    if (currentCell == CCBCELL_NONE) return;
    PaintCell(dc, currentCell, rect, 0, Glazier::SchemeColorAt(Glazier::Color_Base));
    // Makes the cell gray and pale.
    SkCanvas* const canvas = Framework::DCXCDC(&dc).getSkCanvas();
    if (!canvas) return;
    SkPaint veil;
    // Gray has no saturation, so this blend mode takes the color out of the cell and keeps its
    // brightness.
    veil.setColor(SK_ColorGRAY);
    veil.setBlendMode(SkBlendMode::kSaturation);
    canvas->drawIRect(SkiaUtility::CRectToSkIRect(rect), veil);
    // 0x99 is 153 of 255, or 60 percent: the base color covers the gray cell and leaves 40 percent
    // of it visible.
    constexpr U8CPU share = 0x99;
    veil.setColor(SkColorSetA(Glazier::SchemeColorAt(Glazier::Color_Base).ToSkColor(), share));
    veil.setBlendMode(SkBlendMode::kSrcOver);
    canvas->drawIRect(SkiaUtility::CRectToSkIRect(rect), veil);
}
void WCellComboBox::PaintAmbiguousState(CDC&, const CRect&) {}
void WCellComboBox::PaintCell(CDC& dc, int, const CRect& rect, int, Framework::Theme::ARGB color) {
    dc.FillSolidRect(rect, color.ToColorRef());
}
void WCellComboBox::PaintFixedCell(CDC& dc, int cell, const CRect& rect) {
    PaintCell(dc, cell, rect, 0, Glazier::SchemeColorAt(Glazier::Color_Field));
}
// Makes the current selection the new starting point: if the drop-down ends on this cell,
// EndDropDown now takes it as unchanged and only closes.
void WCellComboBox::HiliteCurrentSelection() {
    dropDown->formerCell = currentCell;
    if (dropDown->GetGridPicker())
        dropDown->GetGridPicker()->SetSelectedCell(currentCell >= 0 ? currentCell : GPCELL_NONE, 1);
}
void WCellComboBox::DrawCellFocusRect(CDC& dc, const CRect& rect) { dc.DrawFocusRect(rect); }
int WCellComboBox::GetHotCell() {
    return dropDown->GetGridPicker() ? dropDown->GetGridPicker()->GetCurrentCell() : GPCELL_NONE;
}

// Notifications

void WCellComboBox::OnCCBNSelEndOk() {}
void WCellComboBox::OnOk() {}
void WCellComboBox::OnCancel() {}
void WCellComboBox::OnCCBNOtherButton() {}
void WCellComboBox::OnCCBNEyedropper() {}
void WCellComboBox::OnCCBNCloseUp() {}
void WCellComboBox::OnCCBNDropDown() {}
void WCellComboBox::OnCCBNCellHot(int) {}
void WCellComboBox::OnCCBNSetFocus() {}
void WCellComboBox::OnCCBNKillFocus() {}
WDDGridPicker* WCellComboBox::InstantiateGridPicker() { return new WDDGridPicker; }
bool WCellComboBox::GetCellTooltip(int, TmsStringT<wchar_t>&) { return false; }

// The notification comes last, when the popup is complete, so an override can already reach the
// grid.
void WCellComboBox::OpenDropDown() {
    if (IsOpen() || !IsWindowEnabled()) return;
    const Alive alive(this);
    if (!dropDown->Open()) return;
    Invalidate(FALSE);
    OnCCBNDropDown();
}

void WCellComboBox::CloseDropDown() {
    if (!IsOpen()) return;
    const Alive alive(this);
    // Ends a preview while the grid still exists. The override may destroy the combo or close the
    // drop-down itself, so both are checked before going on.
    OnCCBNCellHot(-1);
    if (!alive || !IsOpen()) return;
    dropDown->Close();
    Invalidate(FALSE);
    OnCCBNCloseUp();
}

// Ending on the former cell, or on none, closes without OnCCBNSelEndOk. A click in the grid calls
// ChooseCell directly and so notifies even for the former cell.
void WCellComboBox::EndDropDown(int cell) {
    cell >= 0 && cell != dropDown->GetFormerCell() ? ChooseCell(cell) : CloseDropDown();
}

// The selection is set before the notification, so that an override of OnCCBNSelEndOk reads the
// new cell from GetCurSel. The drop-down is still open then.
void WCellComboBox::ChooseCell(int cell) {
    const Alive alive(this);
    SetCurSel(cell);
    OnCCBNSelEndOk();
    if (alive) CloseDropDown();
}

// Input

bool WCellComboBox::OnKeyDown(UINT key) {
    if (WDDGridPicker* const grid = dropDown->GetGridPicker()) {
        // Return may take the cell under the pointer, whereas Space and the keys that toggle the
        // list take the marked one. Escape closes without choosing.
        if (key == VK_RETURN) return EndDropDown(dropDown->GetCellForReturn()), true;
        if (key == VK_SPACE || TogglesList(key)) return EndDropDown(grid->GetMarkedCell()), true;
        if (key == VK_ESCAPE) return CloseDropDown(), true;
        return grid->OnComboKey(key);
    }
    if (key == VK_RETURN) return OnOk(), true;
    if (key == VK_ESCAPE) return OnCancel(), true;
    if (key == VK_DOWN || key == VK_SPACE || TogglesList(key)) return OpenDropDown(), true;
    return false;
}

LRESULT WCellComboBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Alive alive(this);
    switch (message) {
        // Return and Escape are claimed only while the drop-down is open. When it is closed, they
        // stay with the dialog and its default and cancel buttons.
        case WM_GETDLGCODE:
            return DLGC_WANTARROWS | DLGC_WANTCHARS | Keys_Arrows | Keys_Space | Keys_F4 |
                   (IsOpen() ? Keys_All | Keys_Return | Keys_Escape : 0);
        case WM_ERASEBKGND:
            return 1;
        case WM_PAINT: {
            CPaintDC dc(this);
            Paint(dc);
            return 0;
        }
        case WM_SIZE:
        case WM_ENABLE:
            Invalidate(FALSE);
            break;
        case WM_SETFOCUS:
            Invalidate(FALSE);
            OnCCBNSetFocus();
            break;
        case WM_KILLFOCUS:
            Invalidate(FALSE);
            // This is why nothing in the popup may take the focus: the drop-down would close
            // before the click had any effect.
            CloseDropDown();
            if (alive) OnCCBNKillFocus();
            break;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // Setting the focus runs OnCCBNSetFocus and the handlers of the window that loses it,
            // any of which may destroy the combo.
            if (::GetFocus() != m_hWnd) SetFocus();
            if (alive) IsOpen() ? CloseDropDown() : OpenDropDown();
            return 0;
        case WM_MOUSEMOVE:
            // Windows reports the leaving only once per request, so a new one is made whenever the
            // pointer enters.
            if (!std::exchange(isHot, true)) {
                TRACKMOUSEEVENT request{.dwFlags = TME_LEAVE, .hwndTrack = m_hWnd};
                TrackMouseEvent(&request);
                Invalidate(FALSE);
            }
            break;
        case WM_MOUSELEAVE:
            isHot = false;
            Invalidate(FALSE);
            break;
        // The wheel arrives here because the combo has the focus. While closed, the message takes
        // the default way, so a parent can scroll.
        case WM_MOUSEWHEEL:
            if (WDDGridPicker* const grid = dropDown->GetGridPicker())
                return grid->SendMessage(message, wParam, lParam);
            break;
        case WM_KEYDOWN:
        case WM_SYSKEYDOWN:
            if (OnKeyDown(static_cast<UINT>(wParam))) return 0;
            break;
        case WM_DESTROY:
            dropDown->Close();
            break;
        default:
            break;
    }
    // If a handler above has destroyed the combo, no member may be touched any more, not even for
    // the default handling.
    return alive ? CWnd::WindowProc(message, wParam, lParam) : 0;
}
