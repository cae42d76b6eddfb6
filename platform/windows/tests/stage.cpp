/*
 * Gives the tests windows with readable names and turns the messages they receive into short lines
 * of text. Make() leaves the name for the window procedure, which ties it to the handle when the
 * first message arrives. For each message the procedure then writes the log if the test asked for
 * it, tries a handler of the test, and falls back to DefWindowProcW. Since the procedure is
 * static, it finds the fixture through a global pointer, so one Stage at a time can be in use.
 */
#include "platform/windows/tests/stage.h"

#include "platform/windows/input.h"
#include "platform/windows/messages.h"

#include <sstream>

namespace {

// The fixture of the running test, or null between tests. It is set by the constructor and cleared
// at the end of the destructor.
Stage* stage = nullptr;

// The words that stand for messages in the log. Expectations compare whole lines, so changing a
// word breaks the tests that use it. WM_MOUSEMOVE is "MOVE TO" to keep it apart from WM_MOVE.
const std::map<UINT, const char*>& MessageNames() {
    static const std::map<UINT, const char*> names = {{WM_NCCREATE, "NCCREATE"},
                                                      {WM_NCCALCSIZE, "NCCALCSIZE"},
                                                      {WM_CREATE, "CREATE"},
                                                      {WM_SIZE, "SIZE"},
                                                      {WM_MOVE, "MOVE"},
                                                      {WM_SHOWWINDOW, "SHOWWINDOW"},
                                                      {WM_DESTROY, "DESTROY"},
                                                      {WM_NCDESTROY, "NCDESTROY"},
                                                      {WM_NCACTIVATE, "NCACTIVATE"},
                                                      {WM_ACTIVATE, "ACTIVATE"},
                                                      {WM_ACTIVATEAPP, "ACTIVATEAPP"},
                                                      {WM_SETFOCUS, "SETFOCUS"},
                                                      {WM_KILLFOCUS, "KILLFOCUS"},
                                                      {WM_CAPTURECHANGED, "CAPTURECHANGED"},
                                                      {WM_WINDOWPOSCHANGING, "POSCHANGING"},
                                                      {WM_WINDOWPOSCHANGED, "POSCHANGED"},
                                                      {WM_PAINT, "PAINT"},
                                                      {WM_NCPAINT, "NCPAINT"},
                                                      {WM_ERASEBKGND, "ERASE"},
                                                      {WM_TIMER, "TIMER"},
                                                      {WM_MOUSEACTIVATE, "MOUSEACTIVATE"},
                                                      {WM_SETCURSOR, "SETCURSOR"},
                                                      {WM_MOUSEMOVE, "MOVE TO"},
                                                      {WM_LBUTTONDOWN, "LDOWN"},
                                                      {WM_LBUTTONUP, "LUP"},
                                                      {WM_LBUTTONDBLCLK, "LDOUBLE"},
                                                      {WM_MOUSELEAVE, "LEAVE"},
                                                      {WM_MOUSEWHEEL, "WHEEL"},
                                                      {WM_KEYDOWN, "KEYDOWN"},
                                                      {WM_KEYUP, "KEYUP"},
                                                      {WM_CHAR, "CHAR"},
                                                      {WM_SYSKEYDOWN, "SYSKEYDOWN"},
                                                      {WM_SYSKEYUP, "SYSKEYUP"},
                                                      {WM_SYSCHAR, "SYSCHAR"},
                                                      {WM_SYSCOMMAND, "SYSCOMMAND"},
                                                      {WM_CONTEXTMENU, "CONTEXTMENU"},
                                                      {WM_HELP, "HELP"},
                                                      {WM_CLOSE, "CLOSE"},
                                                      {WM_COMMAND, "COMMAND"},
                                                      {WM_ENTERSIZEMOVE, "ENTERSIZEMOVE"},
                                                      {WM_MOVING, "MOVING"},
                                                      {WM_SIZING, "SIZING"},
                                                      {WM_EXITSIZEMOVE, "EXITSIZEMOVE"},
                                                      {WM_VSCROLL, "VSCROLL"},
                                                      {WM_ENABLE, "ENABLE"},
                                                      {WM_CANCELMODE, "CANCELMODE"},
                                                      {WM_INITMENUPOPUP, "INITMENUPOPUP"},
                                                      {WM_NCHITTEST, "NCHITTEST"}};
    return names;
}

}  // namespace

Stage::Stage() {
    stage = this;
    // The classes differ in how they treat a second quick click: with CS_DBLCLKS it arrives as
    // WM_LBUTTONDBLCLK, without it as another WM_LBUTTONDOWN.
    const std::pair<const wchar_t*, UINT> classes[] = {{L"Stage", 0}, {L"StageDoubleClicks", CS_DBLCLKS}};
    for (const auto& [name, style] : classes) {
        const WNDCLASSEXW windowClass{.style = style,
                                      .lpfnWndProc = Procedure,
                                      .hCursor = LoadCursorW(nullptr, IDC_ARROW),
                                      .lpszClassName = name};
        RegisterClassExW(&windowClass);
    }
}

Stage::~Stage() {
    // Handlers often refer to local variables of the test, which are gone by now. They must be
    // removed before Reset(), because windows can still receive messages during that call.
    handlers.clear();
    logged.clear();
    display.Reset();
    stage = nullptr;
}

HWND Stage::Make(const std::string& name, const Shape& s) {
    // Must come before CreateWindowExW, which sends messages such as WM_NCCREATE before it returns
    // the handle. An empty name is not recorded, and the log then shows "?".
    nextName = name;
    // The shape holds edges, but the function wants a size: the default 100, 100, 300, 200 gives a
    // window of 200 x 100 pixels.
    return CreateWindowExW(s.exStyle, s.windowClass, L"", s.style, s.rect.left, s.rect.top,
                           s.rect.right - s.rect.left, s.rect.bottom - s.rect.top, s.parent, nullptr, nullptr,
                           nullptr);
}

// Gives "-" for no window and "?" for one that was not named by Make(). Names are not removed when
// a window is destroyed, so its last messages and later references to it remain readable.
std::string Stage::NameOf(HWND window) const {
    const auto found = names.find(window);
    return found == names.end() ? (window ? "?" : "-") : found->second;
}

// Adds a line made of the window, the message and the parameters that matter for it. WM_TIMER with
// id 1 becomes "w TIMER 1", and the unlisted message 0x8001 becomes "w 8001".
void Stage::Write(HWND window, UINT message, WPARAM w, LPARAM l) {
    std::ostringstream text;
    const auto name = MessageNames().find(message);
    text << NameOf(window) << ' ';
    // The stream goes back to decimal after a hexadecimal number, because the parameters are
    // written to it next.
    if (name != MessageNames().end())
        text << name->second;
    else
        text << std::hex << message << std::dec;
    switch (message) {
        // wParam is the other window, the one that loses or gets the focus. For the capture and
        // for activation the other window is in lParam.
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            text << ' ' << NameOf(reinterpret_cast<HWND>(w));
            break;
        case WM_CAPTURECHANGED:
            text << ' ' << NameOf(reinterpret_cast<HWND>(l));
            break;
        case WM_ACTIVATE:
            // The low word tells how the window is activated or that it is deactivated. The high
            // word, which tells whether it is minimized, is left out.
            text << ' ' << LOWORD(w) << ' ' << NameOf(reinterpret_cast<HWND>(l));
            break;
        case WM_NCACTIVATE:
        case WM_ACTIVATEAPP:
        case WM_SHOWWINDOW:
        case WM_TIMER:
        case WM_COMMAND:
        case WM_CHAR:
        case WM_SYSCHAR:
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_SYSKEYDOWN:
        case WM_SYSKEYUP:
        case WM_ENABLE:
            // Writes the whole value in decimal, so the key 'A' is 65. For WM_COMMAND this
            // includes the notification code in the high word: code 1 from control 5 gives 65536 +
            // 5 = 65541.
            text << ' ' << w;
            break;
        case WM_SYSCOMMAND:
            // Hexadecimal, as these commands are usually written: SC_CLOSE appears as f060.
            text << ' ' << std::hex << w;
            break;
        case WM_SIZE:
        case WM_MOVE:
        case WM_MOUSEMOVE:
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
        case WM_CONTEXTMENU:
            // Reads both halves as signed 16-bit numbers, so that a point left of or above the
            // origin stays negative: 0xFFFB becomes -5. For WM_SIZE the two numbers are the width
            // and the height.
            text << ' ' << GET_X_LPARAM(l) << ',' << GET_Y_LPARAM(l);
            break;
        case WM_VSCROLL:
            text << ' ' << LOWORD(w) << ',' << HIWORD(w);
            break;
        case WM_WINDOWPOSCHANGED: {
            // The structure belongs to the sender and is valid during the message, so the flags
            // are turned into text now. Flags without a word in the table are left out.
            const UINT flags = reinterpret_cast<const WINDOWPOS*>(l)->flags;
            const std::pair<UINT, const char*> parts[] = {
                {SWP_NOSIZE, " nosize"},         {SWP_NOMOVE, " nomove"},   {SWP_NOZORDER, " noorder"},
                {SWP_NOACTIVATE, " noactivate"}, {SWP_SHOWWINDOW, " show"}, {SWP_HIDEWINDOW, " hide"}};
            for (const auto& [bit, word] : parts)
                if (flags & bit) text << word;
            break;
        }
        default:
            break;
    }
    log.push_back(text.str());
}

LRESULT Stage::Procedure(HWND window, UINT message, WPARAM w, LPARAM l) {
    // Windows can receive messages while no fixture exists.
    if (!stage) return DefWindowProcW(window, message, w, l);
    // Taking the name out at once keeps later messages, and windows created inside a handler, from
    // getting it as well.
    if (!stage->nextName.empty()) stage->names[window] = std::exchange(stage->nextName, {});
    // Comes before the handler, so that messages caused by the handler are logged after the one
    // that caused them.
    if (stage->logged.contains(message)) stage->Write(window, message, w, l);
    const auto found = stage->handlers.find({window, message});
    // A handler for this very window wins. One that was registered for a null window serves the
    // windows that have none of their own for this message.
    const auto any = found == stage->handlers.end() ? stage->handlers.find({nullptr, message}) : found;
    if (any != stage->handlers.end()) {
        const Handler handler = any->second;  // the handler may replace itself
        // A handler that returns no value has merely watched, and the default handling follows.
        if (const auto answer = handler(window, message, w, l)) return *answer;
    }
    return DefWindowProcW(window, message, w, l);
}
