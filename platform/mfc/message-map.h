#pragma once
// Message maps: constant tables that say which member function handles what.
//
//     const AFX_MSGMAP* WFoo::GetMessageMap() const {
//         static const AFX_MSGMAP map(CWnd::GetMessageMap(), {
//             On<WM_SIZE, &WFoo::OnSize>(),
//             OnCommandId<57669, &WFoo::OnHelp>(),
//             OnReflected<WM_NOTIFY, NM_CLICK, &WFoo::OnClick>(),
//         });
//         return &map;
//     }
//
// A handler takes the documented arguments of its message, or (WPARAM, LPARAM), or nothing. A handler of a
// mixin also needs the class of the window: On<WM_TIMER, &WMixin::OnTimer, WFoo>().

#include "platform/kernel/types.h"
#include "platform/mfc/dc.h"
#include "platform/mfc/object.h"
#include "platform/mfc/values.h"
#include "platform/ole/values.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

#include <initializer_list>
#include <tuple>
#include <type_traits>

class CCmdTarget;
class CCmdUI;
class CMenu;
class CScrollBar;
class CWnd;

inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1;

// Passed to OnCmdMsg to find out who handles a command, without running the handler.
struct AFX_CMDHANDLERINFO {
    CCmdTarget* pTarget = nullptr;
};

// The message, command or notification that a handler is called for. `result` is never null.
struct AFX_CALL {
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    UINT id = 0;            // of the command or control
    void* extra = nullptr;  // CCmdUI* of an update, NMHDR* of a notification
    LRESULT* result = nullptr;
};

struct AFX_MSGMAP_ENTRY {
    enum Kind : BYTE { Message, Registered, Command, Reflected };
    Kind kind = Message;
    UINT message = 0;
    int code = 0;                  // CN_COMMAND, CN_UPDATE_COMMAND_UI or a notification code
    UINT firstId = 0, lastId = 0;  // range of command or control ids
    const UINT* registered = nullptr;
    // Runs the handler. False: the search for a handler continues.
    bool (*call)(CCmdTarget* target, const AFX_CALL& call) = nullptr;
};

// The handlers of one class and its base classes. Messages and single command ids are sorted, so that they
// are found without searching class by class.
class AFX_MSGMAP {
public:
    AFX_MSGMAP(const AFX_MSGMAP* base, std::initializer_list<AFX_MSGMAP_ENTRY> entries);

    // These functions call `use(entry)` for the matching entries, those of derived classes first, until `use`
    // returns true. False: `use` has never returned true.
    template <class F>
    bool ForMessage(UINT message, F&& use) const {
        const auto [first, last] = Range(messages, message);
        for (auto it = first; it != last; ++it)
            if (use(*it->entry)) return true;
        if (message < 0xC000) return false;
        for (const AFX_MSGMAP_ENTRY& entry : registered)
            if (*entry.registered == message && use(entry)) return true;
        return false;
    }
    template <class F>
    bool ForCommand(UINT id, int code, F&& use) const {
        const auto [first, last] = Range(commands, id);
        for (auto it = first; it != last; ++it)
            if (it->entry->code == code && use(*it->entry)) return true;
        for (const AFX_MSGMAP_ENTRY& entry : commandRanges)
            if (entry.code == code && entry.firstId <= id && id <= entry.lastId && use(entry)) return true;
        return false;
    }
    template <class F>
    bool ForReflected(UINT message, int code, F&& use) const {
        for (const AFX_MSGMAP_ENTRY& entry : reflected)
            if ((entry.message == message || (entry.message == WM_CTLCOLOR && message >= WM_CTLCOLORMSGBOX &&
                                              message <= WM_CTLCOLORSTATIC)) &&
                entry.code == code && use(entry))
                return true;
        return false;
    }

private:
    struct Key {
        UINT key;
        const AFX_MSGMAP_ENTRY* entry;
    };
    static std::pair<const Key*, const Key*> Range(const std::vector<Key>& keys, UINT key);

    std::vector<AFX_MSGMAP_ENTRY> entries;  // own entries first, then those of the base class
    std::vector<Key> messages, commands;    // sorted by number, then derived classes first
    std::vector<AFX_MSGMAP_ENTRY> registered, commandRanges, reflected;
};

// WM_CTLCOLOR in a map stands for all color messages.
constexpr bool AfxIsColorMessage(UINT message) {
    return message == WM_CTLCOLOR || (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC);
}

// Calls handlers with the documented arguments of a message, which are packed into wParam and lParam.
namespace AfxCall {

CWnd* Window(WPARAM handle);
CWnd* Window(LPARAM handle);
CScrollBar* ScrollBar(LPARAM handle);
CMenu* Menu(WPARAM handle);

template <class F>
struct Function;
template <class R, class C, class... A>
struct Function<R (C::*)(A...)> {
    using Class = C;
    using Result = R;
    using Arguments = std::tuple<A...>;
};
template <class R, class C, class... A>
struct Function<R (C::*)(A...) const> : Function<R (C::*)(A...)> {};
template <class R, class C, class... A>
struct Function<R (C::*)(A...) noexcept> : Function<R (C::*)(A...)> {};

template <UINT message>
constexpr bool OneOf(std::initializer_list<UINT> list) {
    for (const UINT m : list)
        if (m == message) return true;
    return false;
}

template <UINT message, auto handler, class T>
auto Unpacked(T& self, UINT actual, WPARAM w, LPARAM l) {
    static_cast<void>(actual);
    constexpr auto point = [](LPARAM packed) { return CPoint(GET_X_LPARAM(packed), GET_Y_LPARAM(packed)); };
    if constexpr (OneOf<message>({WM_CREATE, WM_NCCREATE})) {
        return (self.*handler)(reinterpret_cast<CREATESTRUCT*>(l));
    } else if constexpr (message == WM_SIZE) {
        return (self.*handler)(static_cast<UINT>(w), static_cast<int>(LOWORD(static_cast<uintptr_t>(l))),
                               static_cast<int>(HIWORD(static_cast<uintptr_t>(l))));
    } else if constexpr (message == WM_MOVE) {
        return (self.*handler)(GET_X_LPARAM(l), GET_Y_LPARAM(l));
    } else if constexpr (message == WM_ACTIVATE) {
        return (self.*handler)(static_cast<UINT>(LOWORD(w)), Window(l), static_cast<BOOL>(HIWORD(w)));
    } else if constexpr (OneOf<message>({WM_SETFOCUS, WM_KILLFOCUS})) {
        return (self.*handler)(Window(w));
    } else if constexpr (message == WM_CAPTURECHANGED) {
        return (self.*handler)(Window(l));
    } else if constexpr (OneOf<message>({WM_ENABLE, WM_NCACTIVATE, WM_ENDSESSION})) {
        return (self.*handler)(static_cast<BOOL>(w));
    } else if constexpr (message == WM_SHOWWINDOW) {
        return (self.*handler)(static_cast<BOOL>(w), static_cast<UINT>(l));
    } else if constexpr (message == WM_ACTIVATEAPP) {
        return (self.*handler)(static_cast<BOOL>(w), static_cast<DWORD>(l));
    } else if constexpr (message == WM_ERASEBKGND) {
        return (self.*handler)(AfxBorrowedDC(reinterpret_cast<HDC>(w)));
    } else if constexpr (AfxIsColorMessage(message)) {
        return (self.*handler)(AfxBorrowedDC(reinterpret_cast<HDC>(w)), Window(l),
                               actual - WM_CTLCOLORMSGBOX);
    } else if constexpr (message == WM_DRAWITEM) {
        return (self.*handler)(static_cast<int>(w), reinterpret_cast<DRAWITEMSTRUCT*>(l));
    } else if constexpr (message == WM_MEASUREITEM) {
        return (self.*handler)(static_cast<int>(w), reinterpret_cast<MEASUREITEMSTRUCT*>(l));
    } else if constexpr (message == WM_SETCURSOR) {
        return (self.*handler)(Window(w),
                               static_cast<UINT>(static_cast<SHORT>(LOWORD(static_cast<uintptr_t>(l)))),
                               static_cast<UINT>(HIWORD(static_cast<uintptr_t>(l))));
    } else if constexpr (message == WM_MOUSEACTIVATE) {
        return (self.*handler)(Window(w),
                               static_cast<UINT>(static_cast<SHORT>(LOWORD(static_cast<uintptr_t>(l)))),
                               static_cast<UINT>(HIWORD(static_cast<uintptr_t>(l))));
    } else if constexpr (OneOf<message>({WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED})) {
        return (self.*handler)(reinterpret_cast<WINDOWPOS*>(l));
    } else if constexpr (message == WM_NCCALCSIZE) {
        return (self.*handler)(static_cast<BOOL>(w), reinterpret_cast<NCCALCSIZE_PARAMS*>(l));
    } else if constexpr (message == WM_NCHITTEST) {
        return (self.*handler)(point(l));
    } else if constexpr (message >= WM_NCMOUSEMOVE && message <= 0xA9) {
        return (self.*handler)(static_cast<UINT>(w), point(l));
    } else if constexpr (message == WM_MOUSEWHEEL) {
        return (self.*handler)(static_cast<UINT>(LOWORD(w)), static_cast<short>(HIWORD(w)), point(l));
    } else if constexpr (message >= WM_MOUSEMOVE && message <= 0x209) {
        return (self.*handler)(static_cast<UINT>(w), point(l));
    } else if constexpr (OneOf<message>({WM_KEYDOWN, WM_KEYUP, WM_CHAR, WM_DEADCHAR, WM_SYSKEYDOWN,
                                         WM_SYSKEYUP, WM_SYSCHAR, WM_SYSDEADCHAR})) {
        return (self.*handler)(static_cast<UINT>(w), static_cast<UINT>(LOWORD(static_cast<uintptr_t>(l))),
                               static_cast<UINT>(HIWORD(static_cast<uintptr_t>(l))));
    } else if constexpr (message == WM_CONTEXTMENU) {
        return (self.*handler)(Window(w), point(l));
    } else if constexpr (OneOf<message>({WM_HSCROLL, WM_VSCROLL})) {
        return (self.*handler)(static_cast<UINT>(LOWORD(w)), static_cast<UINT>(HIWORD(w)), ScrollBar(l));
    } else if constexpr (message == WM_TIMER) {
        return (self.*handler)(static_cast<UINT_PTR>(w));
    } else if constexpr (message == WM_SYSCOMMAND) {
        return (self.*handler)(static_cast<UINT>(w), l);
    } else if constexpr (message == WM_INITMENUPOPUP) {
        return (self.*handler)(Menu(w), static_cast<UINT>(LOWORD(static_cast<uintptr_t>(l))),
                               static_cast<BOOL>(HIWORD(static_cast<uintptr_t>(l))));
    } else if constexpr (message == WM_SETTINGCHANGE) {
        return (self.*handler)(static_cast<UINT>(w), reinterpret_cast<const wchar_t*>(l));
    } else if constexpr (OneOf<message>({WM_SIZING, WM_MOVING})) {
        return (self.*handler)(static_cast<UINT>(w), reinterpret_cast<RECT*>(l));
    } else if constexpr (message == WM_HELP) {
        return (self.*handler)(reinterpret_cast<HELPINFO*>(l));
    } else {
        static_assert(sizeof(T) == 0,
                      "This message has no documented arguments: take (WPARAM, LPARAM) or none");
    }
}

// Cuts a notification code of WM_COMMAND to 16 bits, because the message carries no more.
template <UINT message, class T>
constexpr int Code(T code) {
    return message == WM_COMMAND ? static_cast<int>(static_cast<WORD>(code)) : static_cast<int>(code);
}

template <class R>
LRESULT ToResult(R value) {
    if constexpr (std::is_pointer_v<R>)
        return reinterpret_cast<LRESULT>(value);
    else
        return static_cast<LRESULT>(value);
}

// Calls `run` and stores its result, or 0 if it returns void.
template <class F>
void StoreResult(LRESULT* result, F&& run) {
    if constexpr (std::is_void_v<decltype(run())>)
        run(), *result = 0;
    else
        *result = ToResult(run());
}

template <auto handler, class Self>
using TargetOf = std::conditional_t<std::is_void_v<Self>, typename Function<decltype(handler)>::Class, Self>;

template <UINT message, auto handler, class Self>
bool Message(CCmdTarget* target, const AFX_CALL& call) {
    using Arguments = typename Function<decltype(handler)>::Arguments;
    auto& self = *static_cast<TargetOf<handler, Self>*>(target);
    StoreResult(call.result, [&] {
        if constexpr (std::is_same_v<Arguments, std::tuple<>>)
            return (self.*handler)();
        else if constexpr (std::is_same_v<Arguments, std::tuple<WPARAM, LPARAM>>)
            return (self.*handler)(call.wParam, call.lParam);
        else
            return Unpacked<message, handler>(self, call.message, call.wParam, call.lParam);
    });
    return true;
}

// A handler takes no argument, or the id of the command or control. It may return a BOOL: whether it has
// handled the command.
template <auto handler, class Self>
bool Command(CCmdTarget* target, const AFX_CALL& call) {
    using Info = Function<decltype(handler)>;
    auto& self = *static_cast<TargetOf<handler, Self>*>(target);
    const auto run = [&] {
        if constexpr (std::is_same_v<typename Info::Arguments, std::tuple<>>)
            return (self.*handler)();
        else
            return (self.*handler)(call.id);
    };
    if constexpr (std::is_void_v<typename Info::Result>)
        return run(), true;
    else
        return run() != 0;
}

// False: the handler has called ContinueRouting, so that further handlers are asked.
bool EndsUpdate(CCmdUI* ui);

template <auto handler, class Self>
bool Update(CCmdTarget* target, const AFX_CALL& call) {
    auto& self = *static_cast<TargetOf<handler, Self>*>(target);
    (self.*handler)(static_cast<CCmdUI*>(call.extra));
    return EndsUpdate(static_cast<CCmdUI*>(call.extra));
}

// Calls a control's handler for a message that the control has sent to its parent. The handler has one of
// these parameter lists:
// - for any message: none, or (WPARAM, LPARAM)
// - for a notification: (NMHDR*, LRESULT*), or only a pointer to the data of the notification, such as
// NMTREEVIEWW*
// - for a color message: (CDC*, UINT type)
// - for a scroll message: (UINT code, UINT position)
// - for other messages: lParam as a pointer, such as DRAWITEMSTRUCT*
//
// A color handler returns null to leave the message to the parent. `extended`: the handler returns TRUE if
// the parent must not handle the message.
template <UINT message, auto handler, class Self, bool extended>
bool Reflected(CCmdTarget* target, const AFX_CALL& call) {
    using Info = Function<decltype(handler)>;
    auto& self = *static_cast<TargetOf<handler, Self>*>(target);
    const auto run = [&] {
        if constexpr (std::is_same_v<typename Info::Arguments, std::tuple<>>)
            return (self.*handler)();
        else if constexpr (std::is_same_v<typename Info::Arguments, std::tuple<WPARAM, LPARAM>>)
            return (self.*handler)(call.wParam, call.lParam);
        else if constexpr (std::is_same_v<typename Info::Arguments, std::tuple<NMHDR*, LRESULT*>>)
            return (self.*handler)(reinterpret_cast<NMHDR*>(call.lParam), call.result);
        else if constexpr (AfxIsColorMessage(message))
            return (self.*handler)(AfxBorrowedDC(reinterpret_cast<HDC>(call.wParam)),
                                   call.message - WM_CTLCOLORMSGBOX);
        else if constexpr (message == WM_HSCROLL || message == WM_VSCROLL)
            return (self.*handler)(static_cast<UINT>(LOWORD(call.wParam)),
                                   static_cast<UINT>(HIWORD(call.wParam)));
        else
            return (self.*handler)(
                reinterpret_cast<std::tuple_element_t<0, typename Info::Arguments>>(call.lParam));
    };
    if constexpr (extended) {
        return run() != 0;
    } else if constexpr (std::is_void_v<typename Info::Result>) {
        return run(), true;
    } else {
        *call.result = ToResult(run());
        return !AfxIsColorMessage(message) || *call.result != 0;
    }
}

}  // namespace AfxCall

template <UINT message, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY On() {
    return {.message = message, .call = &AfxCall::Message<message, handler, Self>};
}

// Handles a registered message. `number` is read when a message arrives, so it may be set after the map was
// created.
template <const UINT& number, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnRegistered() {
    return {.kind = AFX_MSGMAP_ENTRY::Registered,
            .registered = &number,
            .call = &AfxCall::Message<0, handler, Self>};
}

template <UINT first, UINT last, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnCommandIds() {
    return {.kind = AFX_MSGMAP_ENTRY::Command,
            .firstId = first,
            .lastId = last,
            .call = &AfxCall::Command<handler, Self>};
}
template <UINT id, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnCommandId() {
    return OnCommandIds<id, id, handler, Self>();
}

// Handlers take a CCmdUI*.
template <UINT first, UINT last, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnUpdateIds() {
    return {.kind = AFX_MSGMAP_ENTRY::Command,
            .code = CN_UPDATE_COMMAND_UI,
            .firstId = first,
            .lastId = last,
            .call = &AfxCall::Update<handler, Self>};
}
template <UINT id, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnUpdateId() {
    return OnUpdateIds<id, id, handler, Self>();
}

// Handles WM_COMMAND with the notification `code` from the child control `id`.
template <auto code, UINT id, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnControl() {
    return {.kind = AFX_MSGMAP_ENTRY::Command,
            .code = AfxCall::Code<WM_COMMAND>(code),
            .firstId = id,
            .lastId = id,
            .call = &AfxCall::Command<handler, Self>};
}

// Lets a control handle a message that the control sends to its parent. The parent then does not handle the
// message, unless the message asks for a color (WM_CTLCOLOR) and the handler returns null.
// With OnReflectedEx, the handler decides: it returns FALSE if the parent must handle the message, too.
// `code`: the notification code of WM_COMMAND or WM_NOTIFY; 0 for other messages.
template <UINT message, auto code, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnReflected() {
    return {.kind = AFX_MSGMAP_ENTRY::Reflected,
            .message = message,
            .code = AfxCall::Code<message>(code),
            .call = &AfxCall::Reflected<message, handler, Self, false>};
}
template <UINT message, auto code, auto handler, class Self = void>
constexpr AFX_MSGMAP_ENTRY OnReflectedEx() {
    return {.kind = AFX_MSGMAP_ENTRY::Reflected,
            .message = message,
            .code = AfxCall::Code<message>(code),
            .call = &AfxCall::Reflected<message, handler, Self, true>};
}

// A function that can be called by its name through the automation interface of an object.
struct AFX_DISPMAP_ENTRY {
    const wchar_t* name;
    DISPID id;
    UINT arguments;
    bool (*call)(CCmdTarget* target, const VARIANT* const* arguments);  // false: wrong type of argument
};

// The entry for a function that takes an IDispatch*.
template <auto handler, class Self = void>
constexpr AFX_DISPMAP_ENTRY OnAutomation(const wchar_t* name, DISPID id) {
    return {name, id, 1, [](CCmdTarget* target, const VARIANT* const* arguments) {
                if (arguments[0]->vt != VT_DISPATCH) return false;
                auto& self = *static_cast<AfxCall::TargetOf<handler, Self>*>(target);
                (self.*handler)(arguments[0]->pdispVal);
                return true;
            }};
}

// The base of all objects that can handle commands.
class CCmdTarget : public CObject {
public:
    static const CRuntimeClass classCCmdTarget;
    CCmdTarget() = default;
    ~CCmdTarget() override;

    const CRuntimeClass* GetRuntimeClass() const override;
    // Code 0 runs a command, -1 calls its update handler (`extra` is then the CCmdUI). With `handlerInfo`
    // nothing runs: the result only shows whether there is a handler.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo);
    virtual const AFX_MSGMAP* GetMessageMap() const;

    // After this call GetIDispatch returns an interface to the functions of the dispatch map. Callers may
    // keep the interface longer than this object lives; its functions then return errors.
    void EnableAutomation();
    IDispatch* GetIDispatch(BOOL addReference);

protected:
    virtual std::span<const AFX_DISPMAP_ENTRY> GetDispatchMap() const { return {}; }

private:
    class AutomationInterface;
    AutomationInterface* automation = nullptr;
};

// An update handler gets this object to set the state of its command. This class shows the state on a menu
// entry or a control. Derived classes keep the state, or show it elsewhere.
class CCmdUI {
public:
    virtual void Enable(BOOL on = TRUE);
    virtual void SetCheck(int check = 1);  // 0 off, 1 on, 2 indeterminate
    virtual void SetRadio(BOOL on = TRUE);
    virtual void SetText(const wchar_t* text);

    // FALSE: no update handler ran, or the last one has called ContinueRouting.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNoHandler);

    // An update handler calls this function to let further handlers run, too.
    void ContinueRouting() { m_bContinueRouting = TRUE; }

    UINT m_nID = 0;
    UINT m_nIndex = 0;  // position in the menu
    UINT m_nIndexMax = 1;
    CMenu* m_pMenu = nullptr;
    CMenu* m_pSubMenu = nullptr;  // the menu that the entry opens, or null
    CWnd* m_pOther = nullptr;
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bContinueRouting = FALSE;

    virtual ~CCmdUI() = default;
};
