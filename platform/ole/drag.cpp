#include "platform/mfc/application.h"
#include "platform/ole/data.h"
#include "platform/ole/foreign.h"
#include "platform/utils/exceptions.h"
#include "platform/windows/desktop.h"
#include "platform/windows/loops.h"

#include <functional>
#include <unordered_map>

namespace {

std::unordered_map<HWND, COleDropTarget*>& Targets() {
    static auto& map = *new std::unordered_map<HWND, COleDropTarget*>;
    return map;
}

COleDropTarget* TargetOf(HWND window) {
    const auto it = Targets().find(window);
    return it == Targets().end() ? nullptr : it->second;
}

// Returns the window at the point if it has a drop target, else its nearest parent that has one, or null.
HWND TargetWindowAt(POINT screen) {
    HWND window = WindowFromPoint(screen);
    while (window && !TargetOf(window)) window = GetAncestor(window, GA_PARENT);
    return window;
}

// Calls a drop target and returns its answer, or DROPEFFECT_NONE if it throws an exception.
template <class F>
DROPEFFECT CallTarget(F&& target) {
    DROPEFFECT answer = DROPEFFECT_NONE;
    TmsPlatform::CallProgram(L"A drop target", [&] { answer = target(); });
    return answer;
}

}  // namespace

// Targets

BOOL COleDropTarget::Register(CWnd* window) {
    const HWND handle = AfxSafeHwnd(window);
    if (!handle || registered || TargetOf(handle)) return FALSE;
    static const bool watching = (TmsWindows::AddWindowDestroyedObserver([](HWND destroyed) {
                                      if (COleDropTarget* target = TargetOf(destroyed)) target->Revoke();
                                  }),
                                  TmsWindows::SetDragObserver(&TmsOle::OnForeignDrag), true);
    static_cast<void>(watching);
    Targets()[handle] = this;
    registered = handle;
    return TRUE;
}

void COleDropTarget::Revoke() {
    if (registered) Targets().erase(std::exchange(registered, nullptr));
}

DROPEFFECT COleDropTarget::OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) { return DROPEFFECT_NONE; }
DROPEFFECT COleDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) { return DROPEFFECT_NONE; }
void COleDropTarget::OnDragLeave(CWnd*) {}
BOOL COleDropTarget::OnDrop(CWnd*, COleDataObject*, DROPEFFECT, CPoint) { return FALSE; }
DROPEFFECT COleDropTarget::OnDropEx(CWnd*, COleDataObject*, DROPEFFECT, DROPEFFECT, CPoint) {
    return static_cast<DROPEFFECT>(-1);
}

namespace TmsOle {

DragSession::DragSession(IDataObject* source, DROPEFFECT allowed) : data(source), allowed(allowed) {}
DragSession::~DragSession() { Leave(); }

DROPEFFECT DragSession::Move(POINT screen, DWORD keyState) {
    const HWND under = TargetWindowAt(screen);
    const bool entered = under != window;
    if (entered) {
        Leave();
        window = under;
    }
    COleDropTarget* const target = TargetOf(window);
    if (!target) return effect = DROPEFFECT_NONE;
    CPoint point(screen);
    ScreenToClient(window, &point);
    CWnd* const object = CWnd::FromHandle(window);
    const DROPEFFECT answer = CallTarget([&] {
        return entered ? target->OnDragEnter(object, &data, keyState, point)
                       : target->OnDragOver(object, &data, keyState, point);
    });
    return effect = answer & allowed;
}

void DragSession::Leave() {
    const HWND left = std::exchange(window, nullptr);
    effect = DROPEFFECT_NONE;
    if (COleDropTarget* const target = TargetOf(left))
        TmsPlatform::CallProgram(L"A drop target", [&] { target->OnDragLeave(CWnd::FromHandle(left)); });
}

DROPEFFECT DragSession::Drop(POINT screen, DWORD keyState) {
    if (TargetWindowAt(screen) != window) Move(screen, keyState);
    COleDropTarget* const target = TargetOf(window);
    if (!target || effect == DROPEFFECT_NONE) {
        Leave();
        return DROPEFFECT_NONE;
    }
    const HWND dropped = std::exchange(window, nullptr);
    const DROPEFFECT asked = std::exchange(effect, DROPEFFECT_NONE);
    CPoint point(screen);
    ScreenToClient(dropped, &point);
    CWnd* const object = CWnd::FromHandle(dropped);
    return CallTarget([&] {
        const DROPEFFECT done = target->OnDropEx(object, &data, asked, allowed, point);
        if (done != static_cast<DROPEFFECT>(-1)) return done & allowed;
        // Checks the target again, because OnDropEx may have removed it.
        const bool isAccepted = TargetOf(dropped) == target && target->OnDrop(object, &data, asked, point);
        return isAccepted ? asked : DROPEFFECT_NONE;
    });
}

}  // namespace TmsOle

// Sources

namespace {

constexpr UINT StartDelay = 200;  // milliseconds; a press that lasts longer is a drag

DWORD MouseKeys() {
    constexpr struct {
        int key;
        DWORD flag;
    } keys[] = {{VK_LBUTTON, MK_LBUTTON}, {VK_RBUTTON, MK_RBUTTON}, {VK_MBUTTON, MK_MBUTTON},
                {VK_SHIFT, MK_SHIFT},     {VK_CONTROL, MK_CONTROL}, {VK_MENU, MK_ALT}};
    DWORD state = 0;
    for (const auto& [key, flag] : keys)
        if (GetKeyState(key) & 0x8000) state |= flag;
    return state;
}

bool IsMouse(UINT message) { return message >= WM_MOUSEMOVE && message <= WM_MOUSEWHEEL; }
bool IsKey(UINT message) { return message >= WM_KEYDOWN && message <= 0x109; }
bool IsEscape(const MSG& message) {  // true also while Alt is held
    return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) && message.wParam == VK_ESCAPE;
}

// Holds the mouse capture for a drag. Returns the user's input to the caller, and dispatches other messages.
class DragInput {
public:
    DragInput() {
        static const wchar_t* const name = [] {
            WNDCLASSEXW windowClass;
            windowClass.lpfnWndProc = &Procedure;
            // Open pop-ups recognize a drag by this class name: mouse messages to a window of this class do
            // not close them.
            windowClass.lpszClassName = L"CLIPBRDWNDCLASS";
            RegisterClassExW(&windowClass);
            return windowClass.lpszClassName;
        }();
        window = CreateWindowExW(0, name, nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        ::SetCapture(window);
        ++AfxGetThreadState()->m_nModalLoops;
    }
    ~DragInput() {
        cancel = nullptr;
        --AfxGetThreadState()->m_nModalLoops;
        TmsWindows::KeepCapture(false);
        if (::GetCapture() == window) ReleaseCapture();
        DestroyWindow(window);
    }
    DragInput(const DragInput&) = delete;
    DragInput& operator=(const DragInput&) = delete;

    // Waits for the next message. Returns false if the program quits or the capture is lost. The caller
    // handles mouse and key messages and the timer of `window`. Any other message is dispatched here, and
    // `message.message` is then set to 0.
    bool Next(MSG& message) {
        if (!loop.Next(message) || !HasCapture()) return false;
        if (IsMouse(message.message) || IsKey(message.message)) return true;
        if (message.message != WM_TIMER || message.hwnd != window) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
            message.message = WM_NULL;
        }
        return HasCapture();
    }

    HWND window = nullptr;
    // Called as soon as the capture is lost. If a dialog takes the capture, the loop of the drag would notice
    // this only when the dialog is closed.
    std::function<void()> cancel;

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    // Stays false once the capture was lost, even if this window has the capture again after a dialog.
    bool HasCapture() const { return !isLost && ::GetCapture() == window; }

    TmsWindows::InnerLoop loop;
    bool isLost = false;
};

// The input of the running drag, or null.
DragInput* input = nullptr;

LRESULT DragInput::Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CAPTURECHANGED && input && input->window == window) {
        input->isLost = true;
        if (const auto cancel = std::exchange(input->cancel, nullptr)) cancel();
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

}  // namespace

BOOL COleDropSource::OnBeginDrag(CWnd*) {
    m_bDragStarted = FALSE;
    if (!input) return FALSE;
    CPoint start;
    GetCursorPos(&start);
    const CRect startRect = m_rectStartDrag.IsRectEmpty() ? CRect(start, CSize(1, 1)) : m_rectStartDrag;
    const UINT_PTR timer = SetTimer(input->window, 1, StartDelay, nullptr);
    for (MSG message; !m_bDragStarted && input->Next(message);) {
        if (IsEscape(message)) break;
        if (!(MouseKeys() & m_dwButtonDrop)) break;
        m_bDragStarted =
            message.message == WM_TIMER || (IsMouse(message.message) && !startRect.PtInRect(message.pt));
    }
    KillTimer(input->window, timer);
    return m_bDragStarted;
}

HRESULT COleDropSource::QueryContinueDrag(BOOL escapePressed, DWORD keyState) {
    if (escapePressed || (keyState & m_dwButtonCancel)) return DRAGDROP_S_CANCEL;
    return keyState & m_dwButtonDrop ? S_OK : DRAGDROP_S_DROP;
}

HRESULT COleDropSource::GiveFeedback(DROPEFFECT) { return DRAGDROP_S_USEDEFAULTCURSORS; }

DROPEFFECT COleDataSource::DoDragDrop(DWORD allowed, const RECT* startDrag, COleDropSource* source) {
    constexpr DWORD allButtons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;
    const DWORD buttons = MouseKeys() & allButtons;
    if (!buttons || input) return DROPEFFECT_NONE;

    COleDropSource plain;
    if (!source) source = &plain;
    source->m_rectStartDrag = startDrag ? CRect(*startDrag) : CRect();
    source->m_dwButtonDrop = buttons & MK_LBUTTON   ? MK_LBUTTON
                             : buttons & MK_RBUTTON ? MK_RBUTTON
                                                    : MK_MBUTTON;
    source->m_dwButtonCancel = allButtons & ~source->m_dwButtonDrop;

    // Keeps a reference to this object until the end of the drag, because all other references may be
    // released earlier.
    AddRef();
    struct Running {
        explicit Running(COleDataSource& data) : data(data) { input = &own; }
        ~Running() {
            input = nullptr;
            data.Release();
        }
        COleDataSource& data;
        DragInput own;
    } running(*this);

    CWnd* const window = CWnd::GetActiveWindow();
    if (!source->OnBeginDrag(window ? window : AfxGetMainWnd())) return DROPEFFECT_NONE;

    TmsOle::DragSession session(this, allowed);
    constexpr DWORD standardEffects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK;
    ExchangeData exchangeData = TmsOle::MakeExchangeData(*this);
    const std::unique_ptr<IOutsideDrag> outside =
        exchangeData.empty() ? nullptr
                             : IDisplay::Get().StartOutsideDrag(std::move(exchangeData),
                                                                static_cast<int>(allowed & standardEffects));
    TmsWindows::KeepCapture(outside != nullptr);
    bool isOutside = false;
    const HCURSOR cursor = GetCursor();
    CPoint point;
    GetCursorPos(&point);
    DWORD keys = MouseKeys();
    const auto updateEffect = [&] {
        const std::optional<int> outsideEffect = outside ? outside->Move(point) : std::nullopt;
        isOutside = outsideEffect.has_value();
        if (isOutside) session.Leave();
        const DROPEFFECT effect =
            isOutside ? static_cast<DROPEFFECT>(*outsideEffect) & allowed : session.Move(point, keys);
        if (source->GiveFeedback(effect) == DRAGDROP_S_USEDEFAULTCURSORS)
            SetCursor(LoadCursorW(nullptr, effect == DROPEFFECT_NONE ? IDC_NO : IDC_ARROW));
    };
    input->cancel = [&] {
        source->QueryContinueDrag(TRUE, keys);
        session.Leave();
    };
    updateEffect();
    DROPEFFECT result = DROPEFFECT_NONE;
    for (MSG message; input->Next(message);) {
        if (!IsMouse(message.message) && !IsKey(message.message)) continue;
        const DWORD now = MouseKeys();
        const HRESULT next = source->QueryContinueDrag(IsEscape(message), now);
        // The drag is over: it must not be cancelled when the drop opens a dialog that takes the capture.
        if (next != S_OK) input->cancel = nullptr;
        if (next == DRAGDROP_S_DROP) {
            // Passes the state of the keys from before the mouse button was released.
            result = isOutside ? static_cast<DROPEFFECT>(outside->Drop()) & allowed
                               : session.Drop(message.pt, keys);
            break;
        }
        if (next != S_OK) break;
        // The wheel scrolls a list under the pointer, so that the user can drop on rows that were hidden.
        const HWND under = WindowFromPoint(message.pt);
        const bool scrolls = message.message == WM_MOUSEWHEEL && !isOutside && TargetOf(under);
        if (scrolls) SendMessageW(under, message.message, message.wParam, message.lParam);
        const bool moved = scrolls || (IsMouse(message.message) && message.pt != point);
        // Skips events that change neither pointer nor keys, except over another program: there such an event
        // can mean that the effect of a drop has changed.
        if (!moved && now == keys && !isOutside) continue;
        point = message.pt;
        keys = now;
        updateEffect();
    }
    session.Leave();
    SetCursor(cursor);
    return result;
}
