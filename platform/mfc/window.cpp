/*
 * Ties window objects to window handles and sends each connected window's messages to its object.
 * Creation parks the object in a shared slot, and an observer connects it as soon as its window
 * appears and replaces the window procedure. From then on a message becomes the current one, goes
 * to the window's handlers, and falls through to the former procedure if none handles it. Handlers
 * may delete the object or change its window, so the dispatch code watches for that before it
 * touches members again. The remaining methods are mostly thin calls that do nothing, or return
 * zero, without a window.
 */
#include "platform/mfc/window.h"

#include "platform/kernel/process.h"
#include "platform/mfc/application.h"
#include "platform/mfc/buttons.h"
#include "platform/mfc/edit.h"
#include "platform/mfc/handling.h"
#include "platform/mfc/list-ctrl.h"
#include "platform/mfc/temporary.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/string.h"
#include "platform/windows/desktop.h"
#include "platform/windows/system.h"

#include <algorithm>
#include <unordered_map>

const CRuntimeClass CWnd::classCWnd = {"CWnd", sizeof(CWnd), 0xFFFF, nullptr, &CCmdTarget::classCCmdTarget};
// SetWindowPos takes its position in the Z order as a CWnd, so the special handle values need
// objects too.
const CWnd CWnd::wndTop(HWND_TOP), CWnd::wndBottom(HWND_BOTTOM), CWnd::wndTopMost(HWND_TOPMOST),
    CWnd::wndNoTopMost(HWND_NOTOPMOST);

namespace {

// Maps window handles to their CWnd objects, except temporary ones. Never destroyed, because static objects
// may still destroy windows when the program ends.
std::unordered_map<HWND, CWnd*>& Permanent() {
    static std::unordered_map<HWND, CWnd*>& map = *new std::unordered_map<HWND, CWnd*>;
    return map;
}

}  // namespace

// The callers here are inside a catch block, so the exception is still the current one while this
// runs.
void AfxReportException(const MSG& message) {
    TmsPlatform::LogFailed(L"The handler of message " + std::to_wstring(message.message));
}

// Connects CWnd objects with window handles. If a CWnd object has created or subclassed its window,
// `Procedure` replaces the window procedure, and passes the window's messages to the object.
class AfxWindows {
public:
    static LRESULT Procedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam);
    static void OnWindowCreated(HWND handle, const CREATESTRUCTW& create);

    // Overwrites an existing entry for the handle. Attach therefore checks first that no other
    // object has it.
    static void Connect(CWnd& window, HWND handle) {
        window.m_hWnd = handle;
        Permanent()[handle] = &window;
    }
    // Erases the entry only if it belongs to this object, so an object whose handle has since been
    // connected elsewhere can't remove the other's entry. The handle is cleared in either case,
    // which makes a second call harmless.
    static void Disconnect(CWnd& window) {
        const auto it = Permanent().find(window.m_hWnd);
        if (it != Permanent().end() && it->second == &window) Permanent().erase(it);
        window.m_hWnd = nullptr;
    }
    // Needs m_hWnd, so it must run after Connect.
    static void InstallProcedure(CWnd& window) {
        const LONG_PTR own = reinterpret_cast<LONG_PTR>(&Procedure);
        const LONG_PTR former = SetWindowLongPtrW(window.m_hWnd, GWLP_WNDPROC, own);
        // If `Procedure` is already installed, m_pfnSuper stays as it is. Storing `Procedure`
        // there would make DefWindowProc call it again without end.
        if (former != own) window.m_pfnSuper = reinterpret_cast<WNDPROC>(former);
    }
    // Restores the window's former procedure, unless `Procedure` has itself been replaced.
    static void RestoreProcedure(CWnd& window) {
        // Whoever has replaced `Procedure` may still pass messages on to it, and restoring here
        // would cut that code out. Messages that still arrive after Disconnect find no object and
        // go to the class's procedure.
        if (window.m_pfnSuper &&
            GetWindowLongPtrW(window.m_hWnd, GWLP_WNDPROC) == reinterpret_cast<LONG_PTR>(&Procedure))
            SetWindowLongPtrW(window.m_hWnd, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(window.m_pfnSuper));
        window.m_pfnSuper = nullptr;
    }
    // Makes no entry in the map. The flag keeps the destructor from destroying a window that the
    // object merely refers to.
    static void Bind(CWnd& window, HWND handle) {
        window.m_hWnd = handle;
        window.temporary = true;
    }

    // The object whose CreateWindowExW call is running and whose window has not appeared yet. Null
    // at other times.
    static inline CWnd* creating = nullptr;
};

namespace {

// AfxTemporaries takes its binding function as a template argument. This supplies one for each
// window type and leaves the access to CWnd's members to AfxWindows.
template <class T>
void BindWindow(T& window, HWND handle) {
    AfxWindows::Bind(window, handle);
}

// Makes a message the current one until it is handled.
class InDispatch {
public:
    // Keeps a pointer to the message, which must therefore outlive this object. Saving the outer
    // values lets dispatches nest: a handler that sends a message finds its own message current
    // again afterwards.
    explicit InDispatch(const MSG& message)
        : handling(message.hwnd),
          state(*AfxGetThreadState()),
          outer(state.m_pMsgInDispatch),
          outerTranslated(state.m_pMsgPreTranslated) {
        state.m_pMsgInDispatch = &message;
        ++state.m_nDispatchDepth;
        // m_pMsgPreTranslated points to these messages not only during PreTranslateMessage, but also while a
        // window handles them.
        if (message.message == WM_SETFOCUS || message.message == WM_KILLFOCUS ||
            message.message == WM_INITDIALOG)
            state.m_pMsgPreTranslated = &message;
    }
    // Also runs when a handler throws, so the thread state can't keep pointing to a message that
    // has gone.
    ~InDispatch() {
        --state.m_nDispatchDepth;
        state.m_pMsgInDispatch = outer;
        state.m_pMsgPreTranslated = outerTranslated;
    }

private:
    AfxHandling handling;
    // Must be declared before `outer` and `outerTranslated`, because members are initialized in
    // the order of declaration and those two read from it.
    AFX_THREAD_STATE& state;
    const MSG* outer;
    const MSG* outerTranslated;
};

// Calls the procedure of the window's class, not of the window itself. The window's own one may be
// AfxWindows::Procedure, which would lead straight back here.
LRESULT ClassProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WNDPROC procedure = reinterpret_cast<WNDPROC>(GetClassLongPtrW(handle, GCLP_WNDPROC));
    return procedure ? CallWindowProcW(procedure, handle, message, wParam, lParam)
                     : ::DefWindowProcW(handle, message, wParam, lParam);
}

}  // namespace

// Tells whether destroying `around` also destroys `window`: it is the same window, or lies above
// it in the chain of parents and owners. For a button in a dialog owned by a frame, the steps are
// button, dialog, frame. A null handle on either side gives false.
bool AfxIsDestroyedWith(HWND window, HWND around) {
    while (window && window != around) {
        // For a top-level window GA_PARENT yields the desktop. That is no real parent, so the
        // search goes on with the owner.
        const HWND above = GetAncestor(window, GA_PARENT);
        window = above && above != GetDesktopWindow() ? above : ::GetWindow(window, GW_OWNER);
    }
    return window && around;
}

// Tells whether something is still being handled for `window` or for a window that would be
// destroyed with it.
bool AfxHandling::IsRunning(HWND window, bool ignoresCurrentMessage) {
    const AfxHandling* each = innermost;
    // To ignore the current message, skips the entries up to and including the innermost one that
    // is a message. With the chain "non-message, message A, message B", innermost first, the
    // search starts at B. Otherwise it starts at the innermost entry.
    for (bool isPast = !ignoresCurrentMessage; each && !isPast; each = each->outer) isPast = each->isMessage;
    for (; each; each = each->outer)
        if (AfxIsDestroyedWith(each->window, window)) return true;
    return false;
}

LRESULT AfxWindows::Procedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    CWnd* const window = CWnd::FromHandlePermanent(handle);
    // The procedure can stay installed after its object has been disconnected, for instance if
    // RestoreProcedure found another one in its place.
    if (!window) return ClassProcedure(handle, message, wParam, lParam);

    MSG current;
    current.hwnd = handle;
    current.message = message;
    current.wParam = wParam;
    current.lParam = lParam;
    // Must come before the call of WindowProc, because Default reads the message from the thread
    // state.
    const InDispatch dispatch(current);
    // A handler may delete the object. `alive` then turns false, and `window` must not be used any
    // more.
    const CWnd::Alive alive(window);
    LRESULT result = 0;
    // An exception must not leave a window procedure, since the system's own code lies between it
    // and the next C++ caller. After one, the result is 0.
    try {
        result = window->WindowProc(message, wParam, lParam);
    } catch (...) {
        AfxReportException(current);
        if (message == WM_PAINT)
            ::ValidateRect(handle, nullptr);  // otherwise WM_PAINT would be repeated for ever
    }
    // Does the work of CWnd::OnNcDestroy if the handler of a derived class has not called it.
    if (message == WM_NCDESTROY && alive && window->m_hWnd == handle) {
        // The window is about to vanish, so its procedure need not be restored.
        Disconnect(*window);
        window->m_pfnSuper = nullptr;
        // Comes last, because an override may delete the object.
        window->PostNcDestroy();
    }
    return result;
}

// Runs inside CreateWindowExW, so the object already gets the messages that are sent during the
// rest of the creation.
void AfxWindows::OnWindowCreated(HWND handle, const CREATESTRUCTW&) {
    if (!creating) return;
    // Empties the slot at once. Otherwise a child window created by a handler during the creation
    // would be connected to the parent's object.
    CWnd& window = *std::exchange(creating, nullptr);
    Connect(window, handle);
    InstallProcedure(window);
}

void AfxConnectWindows() {
    // The initializer of a static variable runs once, so repeated calls from CreateEx and Attach
    // don't add the observers again.
    static const bool connected = [] {
        TmsWindows::SetWindowCreatedObserver(&AfxWindows::OnWindowCreated);
        // An object that is only attached gets no messages. So it is disconnected here when its window is
        // destroyed.
        TmsWindows::AddWindowDestroyedObserver([](HWND destroyed) {
            if (CWnd* const window = CWnd::FromHandlePermanent(destroyed)) AfxWindows::Disconnect(*window);
        });
        // The focus messages and WM_INITDIALOG are sent, not posted. They are offered to PreTranslateMessage
        // all the same.
        TmsWindows::SetSentMessageObserver([](const MSG& message) {
            // The pre-translation takes a message it may change. Giving it a copy keeps such
            // changes away from the message that is delivered.
            MSG shown = message;
            AFX_THREAD_STATE& state = *AfxGetThreadState();
            // The former pointer is put back below even after an exception, because the catch
            // block swallows it. Otherwise the state would point to the dead local copy.
            const MSG* const outer = std::exchange(state.m_pMsgPreTranslated, &shown);
            try {
                AfxPreTranslateInWindows(&shown);
            } catch (...) {
                AfxReportException(shown);
            }
            state.m_pMsgPreTranslated = outer;
        });
        TmsWindows::SetLoopFunctions({.pumpMessage = [] { return AfxPumpMessage() != FALSE; },
                                      .isIdleMessage =
                                          [](const MSG& message) {
                                              MSG copy = message;
                                              CWinThread* const thread = AfxGetThread();
                                              // Without a thread object nobody can judge the
                                              // message, so it counts as an idle message.
                                              return thread ? thread->IsIdleMessage(&copy) != FALSE : true;
                                          },
                                      .idle =
                                          [](int count) {
                                              CWinThread* const thread = AfxGetThread();
                                              if (thread) return thread->OnIdle(count) != FALSE;
                                              // Without a thread object there is no OnIdle to
                                              // call, but the temporary objects still have to be
                                              // deleted, or they would pile up.
                                              AfxDeleteTemporaries();
                                              return false;
                                          }});
        return true;
    }();
    static_cast<void>(connected);
}

CWnd::CWnd() = default;

// Derived parts are already gone here, so messages sent by the destruction reach the handlers of
// CWnd and not those of the derived class. A temporary object leaves its window alone.
CWnd::~CWnd() {
    if (m_hWnd && !temporary) {
        CWnd::DestroyWindow();
        // Normally OnNcDestroy has cleared the handle by now.
        if (m_hWnd) {
            // The window is already being destroyed: its last messages go to its former procedure.
            AfxWindows::RestoreProcedure(*this);
            AfxWindows::Disconnect(*this);
        }
    }
    // The thread keeps plain pointers to these windows, which would dangle.
    if (CWinThread* const thread = AfxGetThread()) {
        if (thread->m_pMainWnd == this) thread->m_pMainWnd = nullptr;
        if (thread->m_pActiveWnd == this) thread->m_pActiveWnd = nullptr;
    }
    // Tells each Alive object that still watches this window that it has gone. This is what the
    // checks of `alive` after a handler call rely on.
    while (watchers) {
        Alive* watcher = watchers;
        watchers = watcher->next;
        watcher->window = nullptr;
    }
}

const CRuntimeClass* CWnd::GetRuntimeClass() const { return &classCWnd; }

const AFX_MSGMAP* CWnd::GetMessageMap() const {
    // Links to the map of the base class, so messages without an entry here are looked up there.
    static const AFX_MSGMAP map(CCmdTarget::GetMessageMap(), {On<WM_NCDESTROY, &CWnd::OnNcDestroy>()});
    return &map;
}

CWnd* CWnd::FromHandlePermanent(HWND window) {
    const auto it = Permanent().find(window);
    return it == Permanent().end() ? nullptr : it->second;
}

// Prefers the object that is connected with the window. Otherwise returns a temporary one, which
// is deleted in idle time, so callers must not keep the pointer.
CWnd* CWnd::FromHandle(HWND window) {
    if (!window) return nullptr;
    if (CWnd* own = FromHandlePermanent(window)) return own;
    return AfxTemporaries<CWnd, HWND, &BindWindow<CWnd>>::Get(window);
}

template <class T>
T* AfxTemporary(HWND window) {
    if (!window) return nullptr;
    // The connected object may be of another type. The cast then gives null, and the caller gets a
    // temporary T for the same window instead.
    if (T* own = dynamic_cast<T*>(CWnd::FromHandlePermanent(window))) return own;
    return AfxTemporaries<T, HWND, &BindWindow<T>>::Get(window);
}
// The template is defined here and not in a header, so other files can link only against the types
// instantiated below.
template CScrollBar* AfxTemporary<CScrollBar>(HWND);
template CHeaderCtrl* AfxTemporary<CHeaderCtrl>(HWND);
template CEdit* AfxTemporary<CEdit>(HWND);

// Creation and destruction

const wchar_t* AfxRegisterWndClass(UINT style, HCURSOR cursor, HBRUSH background, HICON icon) {
    // The name of the window class is made from the arguments. So a second call with the same arguments finds
    // the class that the first call has registered.
    static std::unordered_map<std::wstring, std::unique_ptr<std::wstring>>& names =
        *new std::unordered_map<std::wstring, std::unique_ptr<std::wstring>>;
    const auto number = [](const void* handle) {
        return std::to_wstring(reinterpret_cast<uintptr_t>(handle));
    };
    // For CS_DBLCLKS, which is 8, the name is "Tms:8". With a cursor of handle value 65539 it
    // becomes "Tms:8:65539:0:0". Zeros are written for missing handles, so a cursor and an icon of
    // equal value can't produce the same name.
    std::wstring name = L"Tms:" + std::to_wstring(style);
    if (cursor || background || icon)
        name += L":" + number(cursor) + L":" + number(background) + L":" + number(icon);

    std::unique_ptr<std::wstring>& known = names[name];
    // The names are never freed, so the pointer returned to the caller stays valid until the
    // program ends.
    if (!known) known = std::make_unique<std::wstring>(name);
    WNDCLASSEXW windowClass;
    if (GetClassInfoExW(AfxGetInstanceHandle(), known->c_str(), &windowClass)) return known->c_str();
    windowClass = {};
    windowClass.style = style;
    windowClass.lpfnWndProc = &::DefWindowProcW;
    windowClass.hInstance = AfxGetInstanceHandle();
    windowClass.hCursor = cursor;
    windowClass.hbrBackground = background;
    windowClass.hIcon = icon;
    windowClass.lpszClassName = known->c_str();
    if (!RegisterClassExW(&windowClass) && GetLastError() != ERROR_CLASS_ALREADY_EXISTS) return nullptr;
    return known->c_str();
}

// CreateEx reads `create` again after this call, so an override can change any of the arguments.
// Returning FALSE cancels the creation.
BOOL CWnd::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass) {
        // This is a shared system cursor, so it is loaded once and needs no release.
        static const HCURSOR arrow = LoadCursorW(nullptr, IDC_ARROW);
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, arrow);
    }
    return TRUE;
}

BOOL CWnd::Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect, CWnd* parent,
                  UINT id, void* context) {
    return CreateEx(0, className, title, style | WS_CHILD, rect, parent, id, context);
}

BOOL CWnd::CreateEx(DWORD exStyle, const wchar_t* className, const wchar_t* title, DWORD style,
                    const RECT& rect, CWnd* parent, UINT id, void* parameter) {
    // Turns edges into a size: {10, 20, 110, 70} becomes position 10, 20 with width 100 and height
    // 50. For a child window the system takes the menu argument as its id.
    return CreateEx(exStyle, className, title, style, rect.left, rect.top, rect.right - rect.left,
                    rect.bottom - rect.top, AfxSafeHwnd(parent),
                    reinterpret_cast<HMENU>(static_cast<uintptr_t>(id)), parameter);
}

BOOL CWnd::CreateEx(DWORD exStyle, const wchar_t* className, const wchar_t* title, DWORD style, int x, int y,
                    int width, int height, HWND parent, HMENU idOrMenu, void* parameter) {
    // An object stands for one window at a time. Creating a second one would lose the first
    // handle.
    if (m_hWnd) return FALSE;
    CREATESTRUCT create;
    create.dwExStyle = exStyle;
    create.lpszClass = className;
    create.lpszName = title;
    create.style = static_cast<LONG>(style);
    create.x = x, create.y = y, create.cx = width, create.cy = height;
    create.hwndParent = parent;
    create.hMenu = idOrMenu;
    create.hInstance = AfxGetInstanceHandle();
    create.lpCreateParams = parameter;
    // The class name can still be null here if an override leaves it out or the default class
    // could not be registered.
    if (!PreCreateWindow(create) || !create.lpszClass) return FALSE;

    AfxConnectWindows();
    const Alive alive(this);
    // Remembers the outer value so that one creation can run inside another.
    CWnd* const outer = std::exchange(AfxWindows::creating, this);
    const HWND made =
        CreateWindowExW(create.dwExStyle, create.lpszClass, create.lpszName, static_cast<DWORD>(create.style),
                        create.x, create.y, create.cx, create.cy, create.hwndParent, create.hMenu,
                        create.hInstance, create.lpCreateParams);
    // If no window has appeared, the slot still holds this object. Without this line the next
    // window created by anyone would be connected to it.
    AfxWindows::creating = outer;
    // A handler may have deleted the object during the creation. Its members must not be read
    // then.
    if (!alive) return FALSE;
    // The creation can fail after the window was connected. This drops a handle whose window no
    // longer exists.
    if (!made && m_hWnd && !::IsWindow(m_hWnd)) AfxWindows::Disconnect(*this);
    // Also FALSE if a handler has detached the object or given it another window in the meantime.
    return made && m_hWnd == made;
}

// The handle is cleared on the way, while WM_NCDESTROY is handled. PostNcDestroy may delete the
// object, so callers should not count on it afterwards.
BOOL CWnd::DestroyWindow() {
    if (!m_hWnd) return FALSE;
    return ::DestroyWindow(m_hWnd);
}

// Refuses a null handle, an object that has a window, and a window that has an object, so the map
// stays one to one. The object now owns the window: unless Detach is called, its destructor
// destroys it.
BOOL CWnd::Attach(HWND window) {
    if (!window || m_hWnd || FromHandlePermanent(window)) return FALSE;
    AfxConnectWindows();
    AfxWindows::Connect(*this, window);
    return TRUE;
}

HWND CWnd::Detach() {
    const HWND window = m_hWnd;
    if (!window) return nullptr;
    // Must come before Disconnect, which clears the handle that is needed here.
    AfxWindows::RestoreProcedure(*this);
    AfxWindows::Disconnect(*this);
    return window;
}

// Unlike Attach alone, this also routes the window's messages through the object. Attach comes
// first because it sets the handle.
BOOL CWnd::SubclassWindow(HWND window) {
    if (!Attach(window)) return FALSE;
    AfxWindows::InstallProcedure(*this);
    return TRUE;
}

void CWnd::OnNcDestroy() {
    const HWND window = m_hWnd;
    const Alive alive(this);
    // Runs while the object is still connected, because it needs both the handle and the former
    // procedure.
    Default();
    // Handling the message may have deleted the object or detached it. Nothing is left to do then.
    if (!alive || m_hWnd != window) return;
    AfxWindows::RestoreProcedure(*this);
    AfxWindows::Disconnect(*this);
    PostNcDestroy();
}

// Messages

LRESULT CWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // Remembered so that a change of window by the handler can be noticed below.
    const HWND window = m_hWnd;
    const Alive alive(this);
    LRESULT result = 0;
    if (OnWndMsg(message, wParam, lParam, &result)) return result;
    // The handler may have deleted the object, or given it another window.
    return alive && m_hWnd == window ? DefWindowProc(message, wParam, lParam) : 0;
}

LRESULT CWnd::DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_hWnd) return 0;
    // A subclassed or created window continues with the procedure it had before. A merely attached
    // one has none stored and uses that of its class.
    if (m_pfnSuper) return CallWindowProcW(m_pfnSuper, m_hWnd, message, wParam, lParam);
    return ClassProcedure(m_hWnd, message, wParam, lParam);
}

LRESULT CWnd::Default() {
    // Passes on the message as it arrived, so changes a handler made to its own arguments have no
    // effect. Outside a message of this window it does nothing and returns 0.
    const MSG* current = GetCurrentMessage();
    if (!current || current->hwnd != m_hWnd) return 0;
    return DefWindowProc(current->message, current->wParam, current->lParam);
}

const MSG* CWnd::GetCurrentMessage() { return AfxGetThreadState()->m_pMsgInDispatch; }

LRESULT CWnd::SendMessage(UINT message, WPARAM wParam, LPARAM lParam) const {
    return m_hWnd ? SendMessageW(m_hWnd, message, wParam, lParam) : 0;
}

BOOL CWnd::PostMessage(UINT message, WPARAM wParam, LPARAM lParam) const {
    return m_hWnd ? PostMessageW(m_hWnd, message, wParam, lParam) : FALSE;
}

BOOL CWnd::PreTranslateMessage(MSG*) { return FALSE; }

namespace {

// Returns the control that has sent this message to `window`, or null. Always null for WM_COMMAND and
// WM_NOTIFY.
HWND ControlOf(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_HSCROLL:
        case WM_VSCROLL:
            // Null for the window's own scroll bars, so those messages are not reflected.
            return reinterpret_cast<HWND>(lParam);
        case WM_DRAWITEM: {
            const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
            // For a menu, hwndItem holds the menu's handle and not a window.
            return item.CtlType == ODT_MENU ? nullptr : item.hwndItem;
        }
        case WM_MEASUREITEM: {
            const auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            // This structure carries no window handle, so the control is looked up by the id in
            // wParam.
            return item.CtlType == ODT_MENU ? nullptr : ::GetDlgItem(window, static_cast<int>(wParam));
        }
        case WM_DELETEITEM:
            return reinterpret_cast<DELETEITEMSTRUCT*>(lParam)->hwndItem;
        case WM_COMPAREITEM:
            return reinterpret_cast<COMPAREITEMSTRUCT*>(lParam)->hwndItem;
        default:
            // The WM_CTLCOLOR messages have consecutive numbers, and all of them carry the control
            // in lParam.
            return message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC
                       ? reinterpret_cast<HWND>(lParam)
                       : nullptr;
    }
}

}  // namespace

// A control gets its own notifications first, and the parent's map is asked only if the control
// declines. After each step that runs handlers, a deleted object ends the search with TRUE, so
// that nothing else is called on it.
BOOL CWnd::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const Alive alive(this);
    if (message == WM_COMMAND) {
        if (OnCommand(wParam, lParam)) return *result = 1, TRUE;
        if (!alive) return TRUE;
    } else if (message == WM_NOTIFY) {
        if (OnNotify(wParam, lParam, result)) return TRUE;
        if (!alive) return TRUE;
    } else if (const HWND control = ControlOf(m_hWnd, message, wParam, lParam);
               control && control != m_hWnd) {
        if (ReflectMessage(control, message, wParam, lParam, result)) return TRUE;
        if (!alive) return TRUE;
    }
    return GetMessageMap()->ForMessage(message, [&](const AFX_MSGMAP_ENTRY& entry) {
        return entry.call(this, {.message = message, .wParam = wParam, .lParam = lParam, .result = result});
    });
}

namespace {

// Finds out whether an update handler disables a command. A disabled command must not run.
class EnabledTest final : public CCmdUI {
public:
    // Just records the answer. There is no menu item or button to change, so the other overrides
    // do nothing.
    void Enable(BOOL on) override {
        m_bEnableChanged = TRUE;
        enabled = on;
    }
    void SetCheck(int) override {}
    void SetRadio(BOOL) override {}
    void SetText(const wchar_t*) override {}

    // Stays TRUE if no update handler answers, so commands without one can run.
    BOOL enabled = TRUE;
};

}  // namespace

BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam) {
    // For a command from a control, lParam is the control and the high word is the notification
    // code. For a menu or an accelerator lParam is null.
    const UINT id = LOWORD(wParam);
    const Alive alive(this);
    if (const HWND control = reinterpret_cast<HWND>(lParam)) {
        LRESULT result = 0;
        if (control != m_hWnd && ReflectMessage(control, WM_COMMAND, wParam, lParam, &result)) return TRUE;
        // A deleted object counts as handled. Id 0 can't be routed and is reported as not handled.
        return alive && id ? OnCmdMsg(id, HIWORD(wParam), nullptr, nullptr) : !alive;
    }
    if (!id) return FALSE;
    EnabledTest test;
    test.m_nID = id;
    // An accelerator can arrive while its menu item is disabled, so the update handler is asked
    // immediately before the command runs.
    OnCmdMsg(id, CN_UPDATE_COMMAND_UI, &test, nullptr);
    // A disabled command counts as handled, so no one else gets it.
    if (!test.enabled || !alive) return TRUE;
    // The high word is 0 for a menu and 1 for an accelerator, so CN_COMMAND is passed in its
    // place.
    return OnCmdMsg(id, CN_COMMAND, nullptr, nullptr);
}

BOOL CWnd::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const NMHDR* header = reinterpret_cast<const NMHDR*>(lParam);
    // A notification that the window sends to itself is not reflected, because it would reach the
    // same object twice.
    return header && header->hwndFrom != m_hWnd &&
           ReflectMessage(header->hwndFrom, WM_NOTIFY, wParam, lParam, result);
}

BOOL CWnd::ReflectMessage(HWND child, UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    // Looks only for connected objects. A temporary one has no handlers of its own worth asking.
    CWnd* const window = FromHandlePermanent(child);
    return window && window->OnChildNotify(message, wParam, lParam, result);
}

// Runs on the control's object with the message its parent received. For EN_CHANGE (0x0300) from
// control 100, wParam is 0x03000064, so the code is 0x0300 and the id 100. Other messages use code
// 0.
BOOL CWnd::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    int code = 0;
    if (message == WM_COMMAND) code = HIWORD(wParam);
    if (message == WM_NOTIFY) code = static_cast<int>(reinterpret_cast<const NMHDR*>(lParam)->code);
    return GetMessageMap()->ForReflected(message, code, [&](const AFX_MSGMAP_ENTRY& entry) {
        return entry.call(this, {.message = message,
                                 .wParam = wParam,
                                 .lParam = lParam,
                                 .id = LOWORD(wParam),
                                 .extra = reinterpret_cast<void*>(lParam),
                                 .result = result});
    });
}

// Returns the nearest owner with a caption, which is a frame or a dialog. If none has a caption, returns the
// outermost owner.
static HWND GetFrameAbove(HWND popup) {
    HWND frame = ::GetWindow(::GetAncestor(popup, GA_ROOT), GW_OWNER);
    // WS_CAPTION consists of two bits, one of which is WS_BORDER. Testing for a nonzero result
    // would also accept a window with just a border.
    while (frame && (GetWindowLongW(frame, GWL_STYLE) & WS_CAPTION) != WS_CAPTION) {
        const HWND owner = ::GetWindow(frame, GW_OWNER);
        if (!owner) break;
        frame = owner;
    }
    return frame;
}

BOOL CWnd::HandleFloatingSysCommand(UINT id, LPARAM lParam, CWnd* floating) {
    // The system uses the lowest four bits for itself, so 0xF063 must be compared as 0xF060, which
    // is SC_CLOSE.
    const UINT command = id & 0xFFF0;
    // Only the commands of Alt, F10 and Alt+F4 are for the frame. Others, such as moving, are for the
    // floating window itself.
    if (command != SC_KEYMENU && (command != SC_CLOSE || lParam != 0)) return FALSE;
    const HWND window = AfxSafeHwnd(floating), frame = GetFrameAbove(window);
    if (!frame) return FALSE;
    ::SetActiveWindow(frame);
    ::SendMessageW(frame, WM_SYSCOMMAND, id, lParam);
    // The command may have closed the frame and the floating window with it.
    if (::IsWindow(window)) ::SetActiveWindow(window);
    return TRUE;
}

// Relations

namespace {

HWND ParentOrOwner(HWND window) {
    // ::GetParent returns the owner for some top-level windows and null for others, so the style
    // decides which relation to ask for.
    const bool child = static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE)) & WS_CHILD;
    return child ? ::GetParent(window) : ::GetWindow(window, GW_OWNER);
}

}  // namespace

CWnd* CWnd::GetParent() const { return m_hWnd ? FromHandle(::GetParent(m_hWnd)) : nullptr; }
CWnd* CWnd::SetParent(CWnd* parent) {
    return m_hWnd ? FromHandle(::SetParent(m_hWnd, AfxSafeHwnd(parent))) : nullptr;
}
// An owner that was set explicitly takes precedence over the parent.
CWnd* CWnd::GetOwner() const { return m_hWndOwner ? FromHandle(m_hWndOwner) : GetParent(); }

CWnd* CWnd::GetTopLevelParent() const {
    if (!m_hWnd) return nullptr;
    // Climbs through owners as well as parents. From a button in a dialog owned by a frame it
    // reaches the frame, while GetParentOwner stops at the dialog.
    HWND top = m_hWnd;
    while (const HWND above = ParentOrOwner(top)) top = above;
    return FromHandle(top);
}

CWnd* CWnd::GetParentOwner() const {
    HWND window = m_hWnd;
    while (window && (static_cast<DWORD>(GetWindowLongW(window, GWL_STYLE)) & WS_CHILD))
        window = ::GetParent(window);
    return FromHandle(window);
}

CWnd* CWnd::GetDlgItem(int id) const { return m_hWnd ? FromHandle(::GetDlgItem(m_hWnd, id)) : nullptr; }
int CWnd::GetDlgCtrlID() const { return m_hWnd ? ::GetDlgCtrlID(m_hWnd) : 0; }
BOOL CWnd::IsChild(const CWnd* window) const { return m_hWnd && ::IsChild(m_hWnd, AfxSafeHwnd(window)); }
CWnd* CWnd::GetWindow(UINT which) const { return m_hWnd ? FromHandle(::GetWindow(m_hWnd, which)) : nullptr; }
CWnd* CWnd::GetTopWindow() const { return m_hWnd ? FromHandle(::GetTopWindow(m_hWnd)) : nullptr; }
CWnd* CWnd::GetLastActivePopup() const { return m_hWnd ? FromHandle(::GetLastActivePopup(m_hWnd)) : nullptr; }
CWnd* CWnd::GetDesktopWindow() { return FromHandle(::GetDesktopWindow()); }
CWnd* CWnd::FindWindow(const wchar_t* className, const wchar_t* title) {
    return FromHandle(FindWindowW(className, title));
}
CWnd* CWnd::WindowFromPoint(POINT point) { return FromHandle(::WindowFromPoint(point)); }
CWnd* CWnd::ChildWindowFromPoint(POINT point, UINT flags) const {
    return m_hWnd ? FromHandle(ChildWindowFromPointEx(m_hWnd, point, flags)) : nullptr;
}

// The modal dialog that runs innermost, whatever frame it belongs to.
static CWnd* FindModalDialog() {
    CWnd* found = nullptr;
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND handle, LPARAM result) -> BOOL {
            // Both flags are set while a modal loop runs. WF_MODALLOOP alone means that the loop
            // has been told to end.
            constexpr UINT runs = WF_MODALLOOP | WF_CONTINUEMODAL;
            CWnd* const window = CWnd::FromHandlePermanent(handle);
            if (!window || (window->m_nFlags & runs) != runs) return TRUE;
            *reinterpret_cast<CWnd**>(result) = window;
            // Stops the enumeration at the first match.
            return FALSE;
        },
        reinterpret_cast<LPARAM>(&found));
    return found;
}

// Chooses an owner for a dialog or message box: the given parent's top-level window, else a
// running modal dialog, else the active popup of the main frame in use. Null if there is no main
// window either.
CWnd* CWnd::GetSafeOwner_(CWnd* parent) {
    if (parent) return parent->GetParentOwner();
    if (CWnd* const dialog = FindModalDialog()) return dialog;
    const HWND main = AfxSafeHwnd(AfxGetMainWnd());
    if (!main) return nullptr;
    // There may be several main frames: takes the one in which the user works.
    const HWND used = ::GetAncestor(TmsWindows::GetFocusState().window, GA_ROOTOWNER);
    HWND window = ::GetLastActivePopup(used ? used : main);
    // A dialog that is about to close would take a new window down with it, so its owner is used
    // instead.
    const auto ended = [](const CWnd* w) {
        return w && (w->m_nFlags & (WF_MODALLOOP | WF_CONTINUEMODAL)) == WF_MODALLOOP;
    };
    while (window && ended(FromHandlePermanent(window))) window = ::GetWindow(window, GW_OWNER);
    return FromHandle(window ? window : main);
}

// State

DWORD CWnd::GetStyle() const { return m_hWnd ? static_cast<DWORD>(GetWindowLongW(m_hWnd, GWL_STYLE)) : 0; }
DWORD CWnd::GetExStyle() const {
    return m_hWnd ? static_cast<DWORD>(GetWindowLongW(m_hWnd, GWL_EXSTYLE)) : 0;
}

namespace {

BOOL ChangeStyle(HWND window, int which, DWORD remove, DWORD add, UINT positionFlags) {
    if (!window) return FALSE;
    const DWORD style = static_cast<DWORD>(GetWindowLongW(window, which));
    // Removes before adding, so a bit given in both ends up set. Style 6 with remove 2 and add 1
    // gives 5.
    const DWORD changed = (style & ~remove) | add;
    // FALSE also means that nothing had to change, not just that there is no window.
    if (style == changed) return FALSE;
    SetWindowLongW(window, which, static_cast<LONG>(changed));
    // The system caches frame data, so a changed border needs SWP_FRAMECHANGED here to take
    // effect. The fixed flags make it ignore the zeros for position and size.
    if (positionFlags)
        ::SetWindowPos(window, nullptr, 0, 0, 0, 0,
                       SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | positionFlags);
    return TRUE;
}

}  // namespace

BOOL CWnd::ModifyStyle(DWORD remove, DWORD add, UINT positionFlags) {
    return ChangeStyle(m_hWnd, GWL_STYLE, remove, add, positionFlags);
}
BOOL CWnd::ModifyStyleEx(DWORD remove, DWORD add, UINT positionFlags) {
    return ChangeStyle(m_hWnd, GWL_EXSTYLE, remove, add, positionFlags);
}
// The result tells whether the window was disabled before, not whether the call succeeded.
BOOL CWnd::EnableWindow(BOOL enable) { return m_hWnd && ::EnableWindow(m_hWnd, enable); }
BOOL CWnd::IsWindowEnabled() const { return m_hWnd && ::IsWindowEnabled(m_hWnd); }
// The result tells whether the window was visible before.
BOOL CWnd::ShowWindow(int command) { return m_hWnd && ::ShowWindow(m_hWnd, command); }
BOOL CWnd::IsWindowVisible() const { return m_hWnd && ::IsWindowVisible(m_hWnd); }
BOOL CWnd::IsIconic() const { return m_hWnd && ::IsIconic(m_hWnd); }
BOOL CWnd::IsZoomed() const { return m_hWnd && ::IsZoomed(m_hWnd); }
// Returns the window that had the focus before, or null.
CWnd* CWnd::SetFocus() { return m_hWnd ? FromHandle(::SetFocus(m_hWnd)) : nullptr; }
CWnd* CWnd::GetFocus() { return FromHandle(::GetFocus()); }
CWnd* CWnd::SetActiveWindow() { return m_hWnd ? FromHandle(::SetActiveWindow(m_hWnd)) : nullptr; }
CWnd* CWnd::GetActiveWindow() { return FromHandle(::GetActiveWindow()); }
BOOL CWnd::SetForegroundWindow() { return m_hWnd && ::SetForegroundWindow(m_hWnd); }
CWnd* CWnd::GetForegroundWindow() { return FromHandle(::GetForegroundWindow()); }
void CWnd::BringWindowToTop() {
    if (m_hWnd) ::BringWindowToTop(m_hWnd);
}
CWnd* CWnd::SetCapture() { return m_hWnd ? FromHandle(::SetCapture(m_hWnd)) : nullptr; }
CWnd* CWnd::GetCapture() { return FromHandle(::GetCapture()); }
void CWnd::SetWindowText(const wchar_t* text) {
    if (m_hWnd) SetWindowTextW(m_hWnd, text);
}
int CWnd::GetWindowText(wchar_t* buffer, int size) const {
    return m_hWnd ? GetWindowTextW(m_hWnd, buffer, size) : 0;
}
int CWnd::GetWindowTextLength() const { return m_hWnd ? GetWindowTextLengthW(m_hWnd) : 0; }
std::wstring CWnd::GetWindowText() const {
    // One more for the terminating null: "abc" needs 4 characters. The text is then cut to the 3
    // that were copied, since the length reported in advance may be larger than the real one.
    // Without a window the result is empty.
    std::wstring text(static_cast<size_t>(GetWindowTextLength()) + 1, L'\0');
    text.resize(static_cast<size_t>(GetWindowText(text.data(), static_cast<int>(text.size()))));
    return text;
}
void CWnd::SetFont(CFont* font, BOOL redraw) {
    // The window uses the font without owning it, so the font must exist as long as the window
    // uses it. Null selects the system font.
    SendMessage(WM_SETFONT, reinterpret_cast<WPARAM>(font ? font->m_hObject : nullptr), redraw);
}
CFont* CWnd::GetFont() const { return CFont::FromHandle(reinterpret_cast<HFONT>(SendMessage(WM_GETFONT))); }
HICON CWnd::SetIcon(HICON icon, BOOL big) {
    return reinterpret_cast<HICON>(
        SendMessage(WM_SETICON, big ? ICON_BIG : ICON_SMALL, reinterpret_cast<LPARAM>(icon)));
}
HICON CWnd::GetIcon(BOOL big) const {
    return reinterpret_cast<HICON>(SendMessage(WM_GETICON, big ? ICON_BIG : ICON_SMALL));
}
CMenu* CWnd::GetMenu() const { return m_hWnd ? CMenu::FromHandle(::GetMenu(m_hWnd)) : nullptr; }
BOOL CWnd::SetMenu(CMenu* menu) { return m_hWnd && ::SetMenu(m_hWnd, menu ? menu->m_hMenu : nullptr); }
CMenu* CWnd::GetSystemMenu(BOOL revert) const {
    return m_hWnd ? CMenu::FromHandle(::GetSystemMenu(m_hWnd, revert)) : nullptr;
}
UINT_PTR CWnd::SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC function) {
    return m_hWnd ? ::SetTimer(m_hWnd, id, milliseconds, function) : 0;
}
BOOL CWnd::KillTimer(UINT_PTR id) { return m_hWnd && ::KillTimer(m_hWnd, id); }

// Place

BOOL CWnd::SetWindowPos(const CWnd* insertAfter, int x, int y, int width, int height, UINT flags) {
    // A null `insertAfter` equals HWND_TOP, so the window moves to the top unless SWP_NOZORDER is
    // given.
    return m_hWnd && ::SetWindowPos(m_hWnd, AfxSafeHwnd(insertAfter), x, y, width, height, flags);
}
void CWnd::MoveWindow(int x, int y, int width, int height, BOOL repaint) {
    if (m_hWnd) ::MoveWindow(m_hWnd, x, y, width, height, repaint);
}
void CWnd::GetWindowRect(RECT* rect) const {
    // Callers get an empty rectangle on failure, not whatever was in the variable.
    if (!m_hWnd || !::GetWindowRect(m_hWnd, rect)) *rect = {};
}
void CWnd::GetClientRect(RECT* rect) const {
    if (!m_hWnd || !::GetClientRect(m_hWnd, rect)) *rect = {};
}
void CWnd::ClientToScreen(POINT* point) const {
    if (m_hWnd) ::ClientToScreen(m_hWnd, point);
}
void CWnd::ScreenToClient(POINT* point) const {
    if (m_hWnd) ::ScreenToClient(m_hWnd, point);
}

namespace {

// Moves the rectangle and keeps its size. From {10, 20} to {0, 0} shifts it by -10 and -20.
void Shift(RECT* rect, POINT from, POINT to) { ::OffsetRect(rect, to.x - from.x, to.y - from.y); }

}  // namespace

void CWnd::ClientToScreen(RECT* rect) const {
    POINT origin;
    ClientToScreen(&origin);
    Shift(rect, {}, origin);
}
void CWnd::ScreenToClient(RECT* rect) const {
    POINT origin;
    ClientToScreen(&origin);
    Shift(rect, origin, {});
}
void CWnd::MapWindowPoints(const CWnd* to, POINT* points, UINT count) const {
    if (m_hWnd) ::MapWindowPoints(m_hWnd, AfxSafeHwnd(to), points, count);
}
void CWnd::MapWindowPoints(const CWnd* to, RECT* rect) const {
    POINT origin;
    MapWindowPoints(to, &origin, 1);
    Shift(rect, {}, origin);
}
BOOL CWnd::GetWindowPlacement(WINDOWPLACEMENT* placement) const {
    return m_hWnd && ::GetWindowPlacement(m_hWnd, placement);
}
BOOL CWnd::SetWindowPlacement(const WINDOWPLACEMENT* placement) {
    return m_hWnd && ::SetWindowPlacement(m_hWnd, placement);
}
void CWnd::CalcWindowRect(RECT* rect, UINT type) {
    const DWORD exStyle = GetExStyle();
    // Turns a client rectangle into the outer one for the current styles. The FALSE leaves out the
    // height of a menu bar. With `adjustBorder` the sunken client edge is not counted.
    AdjustWindowRectEx(rect, GetStyle(), FALSE, type == adjustBorder ? exStyle & ~WS_EX_CLIENTEDGE : exStyle);
}
int CWnd::SetWindowRgn(HRGN region, BOOL redraw) {
    return m_hWnd ? ::SetWindowRgn(m_hWnd, region, redraw) : 0;
}
BOOL CWnd::SetLayeredWindowAttributes(COLORREF key, BYTE alpha, DWORD flags) {
    return m_hWnd && ::SetLayeredWindowAttributes(m_hWnd, key, alpha, flags);
}

// Painting

void CWnd::Invalidate(BOOL erase) { CWnd::InvalidateRect(nullptr, erase); }
// A null rectangle stands for the whole client area.
void CWnd::InvalidateRect(const RECT* rect, BOOL erase) {
    if (m_hWnd) ::InvalidateRect(m_hWnd, rect, erase);
}
void CWnd::InvalidateRgn(CRgn* region, BOOL erase) {
    if (m_hWnd) ::InvalidateRgn(m_hWnd, region ? static_cast<HRGN>(*region) : nullptr, erase);
}
void CWnd::ValidateRect(const RECT* rect) {
    if (m_hWnd) ::ValidateRect(m_hWnd, rect);
}
void CWnd::UpdateWindow() {
    if (m_hWnd) ::UpdateWindow(m_hWnd);
}
BOOL CWnd::RedrawWindow(const RECT* rect, CRgn* region, UINT flags) {
    return m_hWnd && ::RedrawWindow(m_hWnd, rect, region ? static_cast<HRGN>(*region) : nullptr, flags);
}
BOOL CWnd::GetUpdateRect(RECT* rect, BOOL erase) { return m_hWnd && ::GetUpdateRect(m_hWnd, rect, erase); }
int CWnd::GetUpdateRgn(CRgn* region, BOOL erase) {
    // The region is required here, unlike in the methods above that accept null.
    return m_hWnd ? ::GetUpdateRgn(m_hWnd, *region, erase) : 0;
}
void CWnd::SetRedraw(BOOL redraw) { SendMessage(WM_SETREDRAW, static_cast<WPARAM>(redraw)); }
// The caller must give the context back with ReleaseDC on the same window.
CDC* CWnd::GetDC() { return m_hWnd ? CDC::FromHandle(::GetDC(m_hWnd)) : nullptr; }
CDC* CWnd::GetWindowDC() { return m_hWnd ? CDC::FromHandle(::GetWindowDC(m_hWnd)) : nullptr; }
CDC* CWnd::GetDCEx(CRgn* clip, DWORD flags) {
    return m_hWnd ? CDC::FromHandle(::GetDCEx(m_hWnd, clip ? static_cast<HRGN>(*clip) : nullptr, flags))
                  : nullptr;
}
int CWnd::ReleaseDC(CDC* dc) { return m_hWnd && dc ? ::ReleaseDC(m_hWnd, dc->m_hDC) : 0; }
BOOL CWnd::LockWindowUpdate() { return m_hWnd && ::LockWindowUpdate(m_hWnd); }
// Only one window can be locked at a time, so unlocking needs no handle.
void CWnd::UnlockWindowUpdate() { ::LockWindowUpdate(nullptr); }
BOOL CWnd::PrintWindow(CDC* dc, UINT flags) const { return m_hWnd && ::PrintWindow(m_hWnd, *dc, flags); }

// Scrolling

namespace {

// Names a scroll bar as the system functions expect it: a window together with the kind of bar.
struct Bar {
    HWND window;
    int kind;
};
Bar BarOf(const CWnd& window, int bar) {
    // A separate scroll bar control is addressed by its own handle and SB_CTL, the window's
    // built-in bar by the window and its direction. Without a window the handle is null, which the
    // callers check.
    const CScrollBar* own = window.m_hWnd ? window.GetScrollBarCtrl(bar) : nullptr;
    return own ? Bar{own->m_hWnd, SB_CTL} : Bar{window.m_hWnd, bar};
}

}  // namespace

CScrollBar* CWnd::GetScrollBarCtrl(int) const { return nullptr; }
BOOL CWnd::GetScrollInfo(int bar, SCROLLINFO* info, UINT mask) const {
    const Bar b = BarOf(*this, bar);
    // The system rejects the structure if its size is not set, so callers need not fill it in.
    info->cbSize = sizeof *info;
    info->fMask = mask;
    return b.window && ::GetScrollInfo(b.window, b.kind, info);
}
BOOL CWnd::SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw) {
    const Bar b = BarOf(*this, bar);
    if (!b.window) return FALSE;
    // The mask stays as the caller has set it, because it says which fields are to change.
    info->cbSize = sizeof *info;
    ::SetScrollInfo(b.window, b.kind, info, redraw);
    // ::SetScrollInfo returns the scroll position, where 0 is a valid value, so it can't serve as
    // a sign of success.
    return TRUE;
}
int CWnd::GetScrollPos(int bar) const {
    const Bar b = BarOf(*this, bar);
    return b.window ? ::GetScrollPos(b.window, b.kind) : 0;
}
int CWnd::SetScrollPos(int bar, int position, BOOL redraw) {
    const Bar b = BarOf(*this, bar);
    // Returns the former position, not the new one.
    return b.window ? ::SetScrollPos(b.window, b.kind, position, redraw) : 0;
}
void CWnd::GetScrollRange(int bar, int* min, int* max) const {
    const Bar b = BarOf(*this, bar);
    // Both limits get a defined value even if there is no bar.
    if (!b.window || !::GetScrollRange(b.window, b.kind, min, max)) *min = *max = 0;
}
void CWnd::SetScrollRange(int bar, int min, int max, BOOL redraw) {
    const Bar b = BarOf(*this, bar);
    if (b.window) ::SetScrollRange(b.window, b.kind, min, max, redraw);
}
void CWnd::ShowScrollBar(UINT bar, BOOL show) {
    // SB_BOTH can't stand for a single control, so it addresses the window's built-in bars
    // directly.
    const Bar b = bar == SB_BOTH ? Bar{m_hWnd, SB_BOTH} : BarOf(*this, static_cast<int>(bar));
    if (b.window) ::ShowScrollBar(b.window, b.kind, show);
}
int CWnd::ScrollWindowEx(int dx, int dy, const RECT* scroll, const RECT* clip, CRgn* update, RECT* updateRect,
                         UINT flags) {
    return m_hWnd ? ::ScrollWindowEx(m_hWnd, dx, dy, scroll, clip,
                                     update ? static_cast<HRGN>(*update) : nullptr, updateRect, flags)
                  : 0;
}
void CWnd::ScrollWindow(int dx, int dy, const RECT* scroll, const RECT* clip) {
    // With a null `scroll` this also moves the child windows. ScrollWindowEx does so only with
    // SW_SCROLLCHILDREN.
    if (m_hWnd) ::ScrollWindow(m_hWnd, dx, dy, scroll, clip);
}
