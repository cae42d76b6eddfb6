// Shows native menus as pop-ups, and handles the mouse and the keys in them.
#include "platform/drawing/text.h"
#include "platform/kernel/text.h"
#include "platform/windows/input.h"
#include "platform/windows/loops.h"
#include "platform/windows/menus.h"
#include "platform/windows/wheel.h"

#include <algorithm>

namespace TmsWindows {
namespace {

constexpr int border = 1;
// In pixels at 96 dpi.
constexpr int padding = 3, rowHeight = 22, separatorHeight = 7, imageColumn = 37, rightColumn = 24,
              scrollArrowHeight = 16;
constexpr UINT scrollDelay = 60;  // for each row, in milliseconds
constexpr const wchar_t* menuClass = L"#32768";

// One open menu. Its window only paints: the loop handles the mouse and the keys for all open menus.
struct Level {
    HMENU menu = nullptr;
    UINT dpi = 96;
    HWND window = nullptr;
    int selected = -1;
    int visibleHeight = 0;  // height for the rows; 0: all fit
    int firstRow = 0;       // first visible row

    int Scaled(int length) const { return length * static_cast<int>(dpi) / 96; }
    const std::vector<MenuEntry>& Entries() const {
        static const std::vector<MenuEntry> none;
        const Menu* m = FindMenu(menu);
        return m ? m->entries : none;
    }
    int Count() const { return static_cast<int>(Entries().size()); }
    const MenuEntry& At(int index) const { return Entries()[static_cast<size_t>(index)]; }
    bool CanSelect(int index) const {
        return index >= 0 && index < Count() && !(At(index).type & MFT_SEPARATOR);
    }
    bool IsEnabled(int index) const { return CanSelect(index) && !(At(index).state & MFS_GRAYED); }

    // A menu that is higher than the screen shows only rows that fit completely.
    int EndOfVisibleRows() const {
        if (!visibleHeight) return Count();
        int end = firstRow;
        for (int left = visibleHeight; end < Count() && HeightOf(end) <= left; ++end) left -= HeightOf(end);
        return end;
    }
    int Top() const { return border + Scaled(padding) + (visibleHeight ? Scaled(scrollArrowHeight) : 0); }
    bool Scroll(int rows) {
        const int former = firstRow;
        for (; rows > 0 && EndOfVisibleRows() < Count(); --rows) ++firstRow;
        if (rows < 0) firstRow = std::max(0, firstRow + rows);
        return firstRow != former;
    }
    void Reveal(int index) {
        if (!visibleHeight || index < 0) return;
        firstRow = std::min(firstRow, index);
        while (EndOfVisibleRows() <= index) ++firstRow;
    }
    // Returns -1 for the upper arrow, 1 for the lower one, 0 for neither.
    int ArrowAt(int y) const {
        return !visibleHeight ? 0 : y < Top() ? -1 : y >= Top() + visibleHeight ? 1 : 0;
    }

    RECT RowRect(int index, int width) const {
        if (index < firstRow || index >= EndOfVisibleRows()) return {};
        int y = Top();
        for (int i = firstRow; i < index; ++i) y += HeightOf(i);
        return {border, y, width - border, y + HeightOf(index)};
    }
    int HeightOf(int index) const {
        return Scaled(At(index).type & MFT_SEPARATOR ? separatorHeight : rowHeight);
    }
    int RowAt(POINT p, int width) const {
        for (int i = 0; i < Count(); ++i) {
            const RECT row = RowRect(i, width);
            if (PtInRect(&row, p)) return i;
        }
        return -1;
    }
};

std::pair<std::wstring, std::wstring> SplitAtTab(const std::wstring& text) {
    const size_t tab = text.find(L'\t');
    if (tab == std::wstring::npos) return {text, {}};
    return {text.substr(0, tab), text.substr(tab + 1)};
}

int TextWidth(HDC dc, const std::wstring& text) {
    RECT r;
    DrawTextW(dc, text.c_str(), -1, &r, DT_SINGLELINE | DT_CALCRECT);
    return r.right - r.left;
}

// Selects the menu's font into the device context until this object is destroyed.
class MenuFont {
public:
    MenuFont(HDC dc, const Level& level) : dc(dc) {
        LOGFONTW record;
        GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof(record), &record);
        record.lfHeight = level.Scaled(record.lfHeight);
        font = CreateFontIndirectW(&record);
        former = SelectObject(dc, font);
    }
    ~MenuFont() {
        SelectObject(dc, former);
        DeleteObject(font);
    }

private:
    HDC dc;
    HFONT font;
    HGDIOBJ former;
};

SIZE Measure(const Level& level) {
    const HDC dc = GetDC(nullptr);
    const MenuFont font(dc, level);
    int caption = 0, accelerator = 0, height = 2 * (border + level.Scaled(padding));
    for (int i = 0; i < level.Count(); ++i) {
        const auto [left, right] = SplitAtTab(level.At(i).text);
        caption = std::max(caption, TextWidth(dc, left));
        if (!right.empty()) accelerator = std::max(accelerator, TextWidth(dc, right) + level.Scaled(24));
        height += level.HeightOf(i);
    }
    ReleaseDC(nullptr, dc);
    return {2 * border + level.Scaled(imageColumn + rightColumn) + caption + accelerator, height};
}

void DrawMark(HDC dc, const Level& level, const RECT& row, const MenuEntry& entry, COLORREF color) {
    const int x = row.left + level.Scaled(imageColumn) / 2, y = (row.top + row.bottom) / 2,
              unit = level.Scaled(1);
    const HBRUSH brush = CreateSolidBrush(color);
    if (entry.type & MFT_RADIOCHECK) {
        const RECT dot{x - 2 * unit, y - 3 * unit, x + 3 * unit, y + 4 * unit},
            wide{x - 3 * unit, y - 2 * unit, x + 4 * unit, y + 3 * unit};
        FillRect(dc, &dot, brush);
        FillRect(dc, &wide, brush);
    } else {
        for (int i = 0; i < 9 * unit; ++i) {  // draws a check mark, column by column
            const int top = y + (i < 3 * unit ? i : 6 * unit - i) - unit, left = x - 4 * unit + i;
            const RECT column{left, top, left + 1, top + 2 * unit};
            FillRect(dc, &column, brush);
        }
    }
    DeleteObject(brush);
}

void DrawArrow(HDC dc, const Level& level, const RECT& row, COLORREF color) {
    const HBRUSH brush = CreateSolidBrush(color);
    const int x = row.right - level.Scaled(14), y = (row.top + row.bottom) / 2, size = level.Scaled(4);
    for (int i = 0; i < size; ++i) {
        const RECT column{x + i, y - size + 1 + i, x + i + 1, y + size - i};
        FillRect(dc, &column, brush);
    }
    DeleteObject(brush);
}

void DrawScrollArrow(HDC dc, const Level& level, bool below, int width) {
    const HBRUSH brush = CreateSolidBrush(GetSysColor(COLOR_MENUTEXT));
    const int size = level.Scaled(4), x = width / 2;
    const int y = below ? level.Top() + level.visibleHeight + level.Scaled(scrollArrowHeight) / 2 + size / 2
                        : level.Top() - level.Scaled(scrollArrowHeight) / 2 - size / 2;
    for (int i = 0; i < size; ++i) {  // draws the arrow row by row, from its tip
        const int line = below ? y - i : y + i;
        const RECT row{x - i, line, x + i + 1, line + 1};
        FillRect(dc, &row, brush);
    }
    DeleteObject(brush);
}

void DrawRow(HDC dc, const Level& level, int index, int width) {
    const MenuEntry& entry = level.At(index);
    RECT row = level.RowRect(index, width);
    if (entry.type & MFT_SEPARATOR) {
        const int y = (row.top + row.bottom) / 2;
        const RECT line{row.left + level.Scaled(imageColumn), y, row.right - level.Scaled(padding), y + 1};
        FillRect(dc, &line, GetSysColorBrush(COLOR_3DLIGHT));
        return;
    }
    const bool hot = index == level.selected;
    if (hot && level.IsEnabled(index)) {
        RECT ground = row;
        InflateRect(&ground, -level.Scaled(padding), 0);
        FillRect(dc, &ground, GetSysColorBrush(COLOR_MENUHILIGHT));
    }
    const COLORREF color = GetSysColor(level.IsEnabled(index) ? COLOR_MENUTEXT : COLOR_GRAYTEXT);
    if (entry.state & MF_CHECKED) DrawMark(dc, level, row, entry, color);
    if (entry.subMenu) DrawArrow(dc, level, row, color);
    SetTextColor(dc, color);
    row.left += level.Scaled(imageColumn);
    row.right -= level.Scaled(rightColumn);
    const auto [caption, accelerator] = SplitAtTab(entry.text);
    const bool isFromRight = TmsDrawing::FindReading(caption) == TmsDrawing::Reading::FromRight;
    DrawTextW(dc, accelerator.c_str(), -1, &row,
              DT_SINGLELINE | DT_VCENTER | (isFromRight ? DT_LEFT : DT_RIGHT));
    DrawTextW(dc, caption.c_str(), -1, &row, DT_SINGLELINE | DT_VCENTER | DT_READINGSIDE);
}

LRESULT MenuProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto* level = reinterpret_cast<const Level*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (message == WM_MOUSEACTIVATE) return MA_NOACTIVATE;
    if (message != WM_PAINT || !level) return DefWindowProcW(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    FillRect(dc, &client, GetSysColorBrush(COLOR_MENU));
    FrameRect(dc, &client, GetSysColorBrush(COLOR_BTNSHADOW));
    SetBkMode(dc, TRANSPARENT);
    {
        const MenuFont font(dc, *level);
        for (int i = level->firstRow; i < level->EndOfVisibleRows(); ++i)
            DrawRow(dc, *level, i, client.right);
        if (level->firstRow > 0) DrawScrollArrow(dc, *level, false, client.right);
        if (level->EndOfVisibleRows() < level->Count()) DrawScrollArrow(dc, *level, true, client.right);
    }
    EndPaint(window, &paint);
    return 0;
}

class Tracking {
public:
    Tracking(HWND owner, UINT flags) : owner(owner), flags(flags) {}
    ~Tracking() { CloseFrom(0); }

    UINT Run(HMENU menu, POINT anchor, const RECT* exclude) {
        const InputMethodPause pause;  // letters choose commands, so no text is composed
        InnerLoop loop;
        Open(menu, anchor, flags, exclude, 0);
        if (levels.empty()) return 0;
        SetCapture(levels.front()->window);
        for (MSG message;
             !done && !levels.empty() && GetCapture() == levels.front()->window && loop.Next(message);) {
            if (OnMouse(message) || OnKey(message) || OnScrollTimer(message)) continue;
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
        if (!levels.empty() && GetCapture() == levels.front()->window) ReleaseCapture();
        return chosen;
    }

private:
    Level& Last() { return *levels.back(); }

    void Open(HMENU menu, POINT anchor, UINT placing, const RECT* exclude, int positionInParent) {
        if (!(flags & TPM_NONOTIFY))
            SendMessageW(owner, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu),
                         MAKELPARAM(static_cast<UINT>(positionInParent), 0));
        auto level = std::make_unique<Level>(
            Level{.menu = menu, .dpi = GetDpiForMonitor(MonitorFromPoint(anchor, MONITOR_DEFAULTTONEAREST))});
        if (level->Count() == 0) return;
        SIZE size = Measure(*level);
        MONITORINFO monitor;
        GetMonitorInfoW(MonitorFromPoint(anchor, MONITOR_DEFAULTTONEAREST), &monitor);
        const int limit = monitor.rcWork.bottom - monitor.rcWork.top;
        if (size.cy > limit) {
            size.cy = limit;
            level->visibleHeight =
                limit - 2 * (border + level->Scaled(padding) + level->Scaled(scrollArrowHeight));
        }
        RECT place;
        CalculatePopupWindowPosition(&anchor, &size, placing, exclude, &place);
        level->window =
            CreateWindowExW(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, menuClass, L"", WS_POPUP,
                            place.left, place.top, size.cx, size.cy, owner, nullptr, nullptr, nullptr);
        if (!level->window) return;
        SetWindowLongPtrW(level->window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(level.get()));
        const auto& entries = level->Entries();
        const auto isMarked = [](const MenuEntry& entry) { return (entry.state & MF_HILITE) != 0; };
        if (const auto marked = std::ranges::find_if(entries, isMarked); marked != entries.end()) {
            level->selected = static_cast<int>(marked - entries.begin());
            level->Reveal(level->selected);
        }
        ShowWindow(level->window, SW_SHOWNOACTIVATE);
        levels.push_back(std::move(level));
    }

    void CloseFrom(size_t index) {
        while (levels.size() > index) {
            const std::unique_ptr<Level> level = std::move(levels.back());
            levels.pop_back();
            SetWindowLongPtrW(level->window, GWLP_USERDATA, 0);
            DestroyWindow(level->window);
        }
    }

    void Select(size_t depth, int index) {
        Level& level = *levels[depth];
        if (level.selected == index) return;
        CloseFrom(depth + 1);
        level.selected = index;
        level.Reveal(index);
        InvalidateRect(level.window, nullptr, FALSE);
    }

    void Scroll(size_t depth, int rows) {
        if (!levels[depth]->Scroll(rows)) return;
        CloseFrom(depth + 1);  // the row that opened the sub-menu has moved
        levels[depth]->selected = -1;
        InvalidateRect(levels[depth]->window, nullptr, FALSE);
    }

    // Scrolls while the pointer rests on an arrow.
    bool OnScrollTimer(const MSG& message) {
        if (message.message != WM_TIMER || message.wParam != scrollTimer) return false;
        POINT p;
        GetCursorPos(&p);
        const size_t depth = Hit(p).first;
        const int arrow = depth < levels.size() ? ArrowAt(depth, p) : 0;
        if (arrow)
            Scroll(depth, arrow);
        else
            KillTimer(message.hwnd, scrollTimer);
        return true;
    }
    int ArrowAt(size_t depth, POINT p) const {
        RECT window;
        GetWindowRect(levels[depth]->window, &window);
        return levels[depth]->ArrowAt(p.y - window.top);
    }

    void OpenSelected(size_t depth) {
        const Level& level = *levels[depth];
        if (levels.size() > depth + 1 || !level.IsEnabled(level.selected) ||
            !level.At(level.selected).subMenu)
            return;
        RECT window;
        GetWindowRect(level.window, &window);
        RECT row = level.RowRect(level.selected, window.right - window.left);
        OffsetRect(&row, window.left, window.top);
        const RECT beside{window.left, row.top, window.right, row.bottom};
        Open(level.At(level.selected).subMenu, {window.right, row.top - border - level.Scaled(padding)},
             TPM_LEFTALIGN, &beside, level.selected);
    }

    void Choose(size_t depth) {
        const Level& level = *levels[depth];
        if (!level.IsEnabled(level.selected)) return;
        if (level.At(level.selected).subMenu) return OpenSelected(depth);
        chosen = level.At(level.selected).id;
        done = true;
    }

    // Returns the index of the menu under the point, and the index of the row there; -1: no row. If no menu
    // is there, the first index is `levels.size()`.
    std::pair<size_t, int> Hit(POINT p) const {
        for (size_t i = levels.size(); i-- > 0;) {
            RECT r;
            GetWindowRect(levels[i]->window, &r);
            if (PtInRect(&r, p)) return {i, levels[i]->RowAt({p.x - r.left, p.y - r.top}, r.right - r.left)};
        }
        return {levels.size(), -1};
    }

    bool OnMouse(const MSG& message) {
        if (message.message < WM_MOUSEFIRST || message.message > WM_MOUSELAST) return false;
        const auto [depth, row] = Hit(message.pt);
        const bool inside = depth < levels.size();
        switch (message.message) {
            case WM_MOUSEMOVE:
                if (inside) {
                    Select(depth, levels[depth]->CanSelect(row) ? row : -1);
                    OpenSelected(depth);
                    if (ArrowAt(depth, message.pt))
                        SetTimer(levels[depth]->window, scrollTimer, scrollDelay, nullptr);
                }
                moved = true;
                break;
            case WM_MOUSEWHEEL:
                if (inside)
                    Scroll(depth, -CountWheelSteps(wheelRemainder, GET_WHEEL_DELTA_WPARAM(message.wParam),
                                                   WheelLinesPerNotch()));
                break;
            case WM_LBUTTONDOWN:
            case WM_RBUTTONDOWN:
                moved = true;
                if (!inside) done = true;
                break;
            case WM_RBUTTONUP:
                if (!(flags & TPM_RIGHTBUTTON)) break;
                [[fallthrough]];
            case WM_LBUTTONUP:  // ignored while `moved` is false: it ends the click that opened the menu
                if (inside && moved) {
                    Select(depth, levels[depth]->CanSelect(row) ? row : -1);
                    Choose(depth);
                }
                break;
        }
        return true;
    }

    void Step(int direction) {
        Level& level = Last();
        const int count = level.Count();
        int index = level.selected < 0 && direction < 0 ? count : level.selected;
        for (int i = 0; i < count; ++i) {
            index = (index + direction + count) % count;
            if (level.IsEnabled(index)) return Select(levels.size() - 1, index);
        }
    }

    bool OnKey(const MSG& message) {
        if (message.message < WM_KEYFIRST || message.message > WM_KEYLAST) return false;
        if (message.message == WM_CHAR || message.message == WM_SYSCHAR) {
            OnCharacter(static_cast<wchar_t>(message.wParam));
            return true;
        }
        if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return true;
        const size_t depth = levels.size() - 1;
        switch (message.wParam) {
            case VK_ESCAPE:
                if (depth > 0)
                    CloseFrom(depth);
                else
                    done = true;
                break;
            case VK_MENU:
            case VK_F10:
                done = true;
                break;
            case VK_DOWN:
                Step(1);
                break;
            case VK_UP:
                Step(-1);
                break;
            case VK_LEFT:
                if (depth > 0) CloseFrom(depth);
                break;
            case VK_RIGHT:
                OpenSelected(depth);
                if (levels.size() > depth + 1) Step(1);
                break;
            case VK_RETURN:
                Choose(depth);
                break;
            default:
                TranslateMessage(&message);
        }
        return true;
    }

    void OnCharacter(wchar_t typed) {
        const Level& level = Last();
        for (const wchar_t c : {typed, ToLatinCharacter(typed)})
            for (int i = 0; c && i < level.Count(); ++i) {
                if (GetMnemonic(level.At(i).text) != TmsKernel::FoldCase(c)) continue;
                Select(levels.size() - 1, i);
                return Choose(levels.size() - 1);
            }
        // If no mnemonic matches, selects the next entry that has no mnemonic and begins with the typed
        // letter.
        for (int step = 1; step <= level.Count(); ++step) {
            const int i = (level.selected + step) % level.Count();
            const std::wstring& text = level.At(i).text;
            if (level.IsEnabled(i) && !text.empty() && !GetMnemonic(text) &&
                TmsKernel::FoldCase(text[0]) == TmsKernel::FoldCase(typed))
                return Select(levels.size() - 1, i);
        }
    }

    static constexpr UINT_PTR scrollTimer = 1;

    const HWND owner;
    const UINT flags;
    int wheelRemainder = 0;  // wheel movement since the last full step
    std::vector<std::unique_ptr<Level>> levels;
    UINT chosen = 0;
    bool done = false;
    bool moved = false;  // a mouse move or press has arrived since the menu opened
};

bool isMenuOpen = false;

}  // namespace
}  // namespace TmsWindows

using namespace TmsWindows;

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND window, const TPMPARAMS* parameters) {
    if (isMenuOpen || !IsMenu(menu) || !IsWindow(window)) return FALSE;
    RegisterClassExW([] {
        static const WNDCLASSEXW windowClass{
            .style = CS_SAVEBITS | CS_DROPSHADOW, .lpfnWndProc = MenuProcedure, .lpszClassName = menuClass};
        return &windowClass;
    }());
    UINT chosen = 0;
    {
        Tracking tracking(window, flags);
        isMenuOpen = true;
        chosen = tracking.Run(menu, {x, y}, parameters ? &parameters->rcExclude : nullptr);
        isMenuOpen = false;
    }
    if (flags & TPM_RETURNCMD) return static_cast<BOOL>(chosen);
    if (chosen && !(flags & TPM_NONOTIFY)) PostMessageW(window, WM_COMMAND, chosen, 0);
    return TRUE;
}

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND window, const RECT*) {
    return TrackPopupMenuEx(menu, flags, x, y, window, nullptr);
}
