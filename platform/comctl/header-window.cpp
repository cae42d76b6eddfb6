/*
 * Keeps the captions and widths of a list's columns, paints them as a row of cells, and lets the
 * user click a cell or drag its right edge. Other windows change the columns through HDM_
 * messages. Only widths are stored: painting, hit tests and rectangles add them up from the left
 * and subtract the scroll `offset`. A mouse press chooses either an edge (`sized`) or a cell
 * (`pressed`), later moves and the release act on that choice, and losing the mouse capture resets
 * both. The parent learns of width changes and clicks through WM_NOTIFY.
 */
#include "platform/comctl/header-window.h"

#include "platform/comctl/looks.h"
#include "platform/glazier/painter.h"
#include "platform/glazier/services.h"
#include "platform/windows/desktop.h"
#include "platform/windows/queue.h"

#include <algorithm>
#include <utility>

namespace TmsControls {
namespace {

// The constructor runs during static initialization, so the class exists before the program
// creates its first header. Because of CS_DBLCLKS, the second of two quick presses arrives as
// WM_LBUTTONDBLCLK.
const struct HeaderWindowRegistration {
    HeaderWindowRegistration() { NativeControl::Register<Header>(WC_HEADERW, CS_DBLCLKS); }
} headerWindowRegistration;

}  // namespace

// WM_NCCREATE stores the new object in `header` through the creation parameter. The result stays
// null if creation fails before that message. The window starts invisible and with HDS_HIDDEN.
Header* Header::Make(HWND parent) {
    Header* header = nullptr;
    CreateWindowExW(0, WC_HEADERW, nullptr, WS_CHILD | HDS_HIDDEN, 0, 0, 0, 0, parent, nullptr, nullptr,
                    &header);
    return header;
}

// The scroll offset is not included. With the widths 50, 80 and 30, Left(2) is 130 and Left(3) is
// 160; a negative index gives 0.
int Header::Left(int index) const {
    int left = 0;
    for (int i = 0; i < index && i < static_cast<int>(items.size()); ++i)
        left += items[static_cast<size_t>(i)].width;
    return left;
}

void Header::SetOffset(int newOffset) {
    if (std::exchange(offset, newOffset) != newOffset) Invalidate();
}

// Changes only what the mask names, so a caller can set a width without touching the caption. A
// negative width becomes 0, and null text keeps the old caption.
void Header::Read(Item& item, const HDITEMW& record) const {
    if (record.mask & HDI_WIDTH) item.width = std::max(record.cxy, 0);
    if ((record.mask & HDI_TEXT) && record.pszText) item.text = record.pszText;
    if (record.mask & HDI_FORMAT) item.format = record.fmt;
}

LRESULT Header::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_NCCREATE:
            // The parameter is null when a window is created by class name without asking for the
            // object.
            if (void* const result = reinterpret_cast<CREATESTRUCT*>(lParam)->lpCreateParams)
                *static_cast<Header**>(result) = this;
            return TRUE;
        case WM_GETDLGCODE:
            return 0;
        case HDM_GETITEMCOUNT:
            return static_cast<LRESULT>(items.size());
        case HDM_INSERTITEMW: {
            // A place beyond the end appends: with 3 items, 10 becomes 3. The result tells the
            // caller the index actually used.
            const size_t place = std::min<size_t>(wParam, items.size());
            Item item;
            Read(item, *reinterpret_cast<HDITEMW*>(lParam));
            items.insert(items.begin() + static_cast<ptrdiff_t>(place), std::move(item));
            Invalidate();
            return static_cast<LRESULT>(place);
        }
        case HDM_DELETEITEM:
            if (!IsItem(wParam)) return FALSE;
            items.erase(items.begin() + static_cast<ptrdiff_t>(wParam));
            Invalidate();
            return TRUE;
        case HDM_GETITEMW: {
            if (!IsItem(wParam)) return FALSE;
            auto& record = *reinterpret_cast<HDITEMW*>(lParam);
            const Item& item = items[wParam];
            // Width and format are filled in whatever the mask says; only the text depends on it,
            // because it needs the caller's buffer.
            record.cxy = item.width;
            record.fmt = item.format;
            if ((record.mask & HDI_TEXT) && record.pszText && record.cchTextMax > 0) {
                // cchTextMax includes the terminating null, so a buffer of 10 receives at most 9
                // characters. `copy` writes no terminator, hence the separate assignment.
                const size_t length =
                    std::min<size_t>(item.text.size(), static_cast<size_t>(record.cchTextMax) - 1);
                item.text.copy(record.pszText, length);
                record.pszText[length] = 0;
            }
            return TRUE;
        }
        case HDM_SETITEMW: {
            if (!IsItem(wParam)) return FALSE;
            Read(items[wParam], *reinterpret_cast<HDITEMW*>(lParam));
            Invalidate();
            // Sent even if the values are the same as before, unlike in SetWidth.
            Notify(HDN_ITEMCHANGEDW, static_cast<int>(wParam));
            return TRUE;
        }
        case HDM_GETITEMRECT: {
            if (!IsItem(wParam)) return FALSE;
            // The rectangle is in client coordinates, so `left` is negative for a column that is
            // partly scrolled out.
            const int left = Left(static_cast<int>(wParam)) - offset;
            *reinterpret_cast<RECT*>(lParam) = {left, 0, left + items[wParam].width, ClientRect().bottom};
            return TRUE;
        }
        case HDM_LAYOUT: {
            auto& layout = *reinterpret_cast<HDLAYOUT*>(lParam);
            const int height = HasStyle(HDS_HIDDEN) ? 0 : LineHeight(Font()) + Scaled(8);
            // The header only reports where it should be placed; the sender has to move it. The
            // position must be taken from `prc` before its top is moved down to leave the rest for
            // the list. With a top of 0 and a height of 25, the header gets 0 to 25 and the list
            // starts at 25.
            layout.pwpos->x = layout.prc->left, layout.pwpos->y = layout.prc->top;
            layout.pwpos->cx = layout.prc->right - layout.prc->left, layout.pwpos->cy = height;
            layout.prc->top += height;
            return TRUE;
        }
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnPress(CPoint(lParam));
            return 0;
        case WM_MOUSEMOVE:
            OnPointer(CPoint(lParam));
            return NativeControl::Handle(message, wParam, lParam);
        case WM_LBUTTONUP:
            OnRelease(CPoint(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            // This message follows the header's own ReleaseCapture as well as a capture by another
            // window, so every kind of press ends here.
            pressed = sized = -1;
            dragWatch.Stop();
            Invalidate();
            return 0;
        case WM_SETCURSOR: {
            // WM_SETCURSOR carries no position, so the pointer is queried and converted from
            // screen coordinates.
            POINT point;
            GetCursorPos(&point);
            ScreenToClient(window, &point);
            if (EdgeAt(point) < 0) return Default(message, wParam, lParam);
            SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
            return TRUE;
        }
        default:
            return NativeControl::Handle(message, wParam, lParam);
    }
}

// Looks only at x. Each cell includes its left edge but not its right one: with the widths 50 and
// 80 and an offset of 20, x = 29 is in column 0 and x = 30 in column 1.
int Header::ItemAt(CPoint point) const {
    int left = -offset;
    for (size_t i = 0; i < items.size(); left += items[i++].width)
        if (point.x >= left && point.x < left + items[i].width) return static_cast<int>(i);
    return -1;
}

int Header::EdgeAt(CPoint point) const {
    const int reach = Scaled(4);
    int right = -offset;
    int edge = -1;
    for (size_t i = 0; i < items.size(); ++i) {
        right += items[i].width;
        // The last match wins. If a column of width 0 follows one that ends at 50, both edges lie
        // at 50 and the empty column is chosen, so it can be dragged open again.
        if (std::abs(point.x - right) <= reach) edge = static_cast<int>(i);
    }
    return edge;
}

void Header::OnPress(CPoint point) {
    // With the capture, moves and the release arrive even when the pointer leaves the header.
    SetCapture(window);
    sized = EdgeAt(point);
    if (sized >= 0) {
        // Left(sized + 1) is the right edge of the column. If column 0 is 50 wide and is gripped
        // at 47, `grip` is 3; a move to 67 then gives 67 + 3 = 70. Without it, the first move
        // would make the edge jump to the pointer.
        grip = Left(sized + 1) - offset - point.x;
        // The callback takes the drag back. It holds its own copies of column and width, since
        // ReleaseCapture leads to WM_CAPTURECHANGED, which sets `sized` to -1.
        dragWatch.Start([this, column = sized, width = items[static_cast<size_t>(sized)].width] {
            ReleaseCapture();
            SetWidth(column, width);
        });
    }
    pressed = sized >= 0 ? -1 : ItemAt(point);
    Invalidate();
}

void Header::OnPointer(CPoint point) {
    // While an edge is dragged, `hot` keeps its value.
    if (sized >= 0) return SetWidth(sized, point.x + grip + offset - Left(sized));
    const int at = ItemAt(point);
    if (std::exchange(hot, at) != at) Invalidate();
}

void Header::OnRelease(CPoint point) {
    // Must be read before ReleaseCapture, which resets `pressed` through WM_CAPTURECHANGED.
    const int clicked = pressed;
    if (GetCapture() == window) ReleaseCapture();
    // It is a click only if the release is on the pressed cell. ItemAt ignores y, so the client
    // rectangle must be checked as well. After a resize `clicked` is -1.
    if (clicked >= 0 && ItemAt(point) == clicked && ClientRect().PtInRect(point))
        Notify(HDN_ITEMCLICKW, clicked);
}

void Header::SetWidth(int index, int width) {
    if (!IsItem(static_cast<WPARAM>(index))) return;
    // A drag can't make a column narrower than this, whereas HDM_SETITEMW accepts widths down to
    // 0.
    width = std::max(width, Scaled(8));
    if (std::exchange(items[static_cast<size_t>(index)].width, width) == width) return;
    Invalidate();
    Notify(HDN_ITEMCHANGEDW, index);
}

// SendMessageW returns only after the parent has handled the notification, so the structure can
// live on the stack. The parent may call back into the header meanwhile; callers therefore notify
// after they have updated their state.
void Header::Notify(UINT code, int index) const {
    const HWND parent = GetParent(window);
    NMHEADER notification{.hdr = {window, static_cast<UINT_PTR>(GetDlgCtrlID(window)), code}, .iItem = index};
    SendMessageW(parent, WM_NOTIFY, notification.hdr.idFrom, reinterpret_cast<LPARAM>(&notification));
}

void Header::Paint(HDC dc) {
    Glazier::WGlazier glazier(Glazier::Metrics(window));
    const CRect client = ClientRect();
    CRect cell(-offset, 0, -offset, client.bottom);
    for (size_t i = 0; i < items.size(); ++i) {
        cell.right = cell.left + items[i].width;
        const int index = static_cast<int>(i);
        const unsigned state = (pressed == index ? Glazier::State_Pressed : 0u) |
                               (isHot && hot == index ? Glazier::State_Hot : 0u) |
                               (IsEnabled() ? 0u : Glazier::State_Disabled);
        // The first column is left-aligned whatever its format says. The mask strips the flags
        // that don't concern alignment.
        const int format = i > 0 ? items[i].format & 3 : LVCFMT_LEFT;
        glazier.DrawListHeaderCell(dc, cell, items[i].text, state,
                                   format == LVCFMT_RIGHT    ? 8
                                   : format == LVCFMT_CENTER ? 48
                                                             : 4);
        cell.left = cell.right;
    }
    // The cell that fills the rest of the header extends beyond the edge, so that its right border is hidden.
    cell.right = client.right + Scaled(1);
    // Needed only if the columns end before the right edge of the window.
    if (cell.left < client.right) glazier.DrawListHeaderCell(dc, cell, {}, 0);
}

}  // namespace TmsControls
