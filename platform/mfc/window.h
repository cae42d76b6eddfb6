#pragma once
// The classes for windows, frames and dialogs.

#include "platform/mfc/dc.h"
#include "platform/mfc/menu.h"
#include "platform/mfc/message-map.h"
#include "platform/mfc/values.h"
#include "platform/windows/input.h"
#include "platform/windows/queue.h"

#include <string>
#include <string_view>

// Bits of CWnd::m_nFlags.
inline constexpr UINT WF_MODALLOOP = 0x08;      // runs a modal loop
inline constexpr UINT WF_CONTINUEMODAL = 0x10;  // EndDialog clears this bit to end the modal loop
inline constexpr UINT WF_STAYACTIVE = 0x20;     // set on a frame when a pop-up makes the frame look active
inline constexpr UINT WF_KEEPACTIVE = 0x40;     // set while the window sends WM_NCACTIVATE to its frame

// A window and its messages. The object gets all messages of a window that it creates, from the first to the
// last. It may outlive the window and create another one.
//
// Deleting the object destroys the window. Derived classes then miss its last messages: a class that needs
// WM_DESTROY calls DestroyWindow in its own destructor.
//
// If there is no window, functions that need one do nothing, and return 0, null or an empty value.
class CWnd : public CCmdTarget {
public:
    static const CRuntimeClass classCWnd;
    static const CWnd wndTop, wndBottom, wndTopMost, wndNoTopMost;

    CWnd();
    ~CWnd() override;
    const CRuntimeClass* GetRuntimeClass() const override;

    // Returns the object that is attached to the window, or else a temporary one, valid until the next idle
    // time. Returns null if `window` is null.
    static CWnd* FromHandle(HWND window);
    static CWnd* FromHandlePermanent(HWND window);  // null: no object is attached

    HWND GetSafeHwnd() const { return m_hWnd; }  // if the object may be null, use AfxSafeHwnd
    operator HWND() const { return m_hWnd; }

    // Creation and destruction
    virtual BOOL Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect,
                        CWnd* parent, UINT id, void* context = nullptr);
    // Without a class name, the window gets an ordinary class with the arrow cursor. Parent HWND_MESSAGE: the
    // window is never visible and only receives messages.
    BOOL CreateEx(DWORD exStyle, const wchar_t* className, const wchar_t* title, DWORD style,
                  const RECT& rect, CWnd* parent, UINT id, void* parameter = nullptr);
    BOOL CreateEx(DWORD exStyle, const wchar_t* className, const wchar_t* title, DWORD style, int x, int y,
                  int width, int height, HWND parent, HMENU idOrMenu, void* parameter = nullptr);
    virtual BOOL PreCreateWindow(CREATESTRUCT& create);  // may change `create`; false: no window is created
    virtual BOOL DestroyWindow();
    BOOL Attach(HWND window);  // takes ownership of an existing window, but does not get its messages
    HWND Detach();
    BOOL SubclassWindow(HWND window);  // like Attach, but the object also gets the messages of the window
    virtual void PostNcDestroy() {}

    // Messages
    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    static const MSG* GetCurrentMessage();  // the innermost message being handled; null: none
    virtual BOOL PreTranslateMessage(MSG* message);
    BOOL IsDialogMessage(MSG* message);
    // Handles a notification that this window sends to its parent, before the parent handles it. TRUE: the
    // parent does not handle it.
    virtual BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    BOOL ReflectMessage(HWND child, UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    const AFX_MSGMAP* GetMessageMap() const override;
    // Passes the commands of Alt, F10 and Alt+F4 from a floating window on to the frame that owns it. FALSE:
    // the frame did not get the command.
    static BOOL HandleFloatingSysCommand(UINT id, LPARAM lParam, CWnd* floating);
    BOOL HandleFloatingSysCommand(UINT id, LPARAM lParam) {
        return HandleFloatingSysCommand(id, lParam, this);
    }

    // Relations
    CWnd* GetParent() const;  // for a pop-up: its owner
    CWnd* SetParent(CWnd* parent);
    CWnd* GetOwner() const;  // the owner set by SetOwner, or else the parent
    void SetOwner(CWnd* owner) { m_hWndOwner = owner ? owner->m_hWnd : nullptr; }
    CWnd* GetTopLevelParent() const;
    CWnd* GetParentOwner() const;  // this window, or for a child window, the top-level window around it
    virtual BOOL IsFrameWnd() const { return FALSE; }
    CWnd* GetDlgItem(int id) const;
    int GetDlgCtrlID() const;
    BOOL IsChild(const CWnd* window) const;
    CWnd* GetWindow(UINT which) const;
    CWnd* GetNextWindow(UINT which = GW_HWNDNEXT) const { return GetWindow(which); }
    CWnd* GetTopWindow() const;
    CWnd* GetLastActivePopup() const;
    // Returns the owner for a new dialog: the top-level window of `parent`. If `parent` is null, the owner is
    // the innermost modal dialog. If there is none, it is the last active window of the frame in which the
    // user works. Dialogs that have been ended do not count.
    static CWnd* GetSafeOwner_(CWnd* parent);
    static CWnd* GetDesktopWindow();
    static CWnd* FindWindow(const wchar_t* className, const wchar_t* title);
    static CWnd* WindowFromPoint(POINT point);
    CWnd* ChildWindowFromPoint(POINT point, UINT flags = CWP_ALL) const;

    // State
    DWORD GetStyle() const;
    DWORD GetExStyle() const;
    // If the style changes and `positionFlags` is not 0, also calls SetWindowPos with these flags, for
    // instance with SWP_FRAMECHANGED. Returns whether the style has changed.
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT positionFlags = 0);
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT positionFlags = 0);
    BOOL EnableWindow(BOOL enable = TRUE);
    BOOL IsWindowEnabled() const;
    BOOL ShowWindow(int command);
    BOOL IsWindowVisible() const;
    BOOL IsIconic() const;
    BOOL IsZoomed() const;
    CWnd* SetFocus();
    static CWnd* GetFocus();
    CWnd* SetActiveWindow();
    static CWnd* GetActiveWindow();
    BOOL SetForegroundWindow();
    static CWnd* GetForegroundWindow();
    void BringWindowToTop();
    CWnd* SetCapture();  // returns the window that had the capture
    static CWnd* GetCapture();
    void SetWindowText(const wchar_t* text);
    int GetWindowText(wchar_t* buffer, int size) const;
    std::wstring GetWindowText() const;
    int GetWindowTextLength() const;
    void SetFont(CFont* font, BOOL redraw = TRUE);
    CFont* GetFont() const;
    HICON SetIcon(HICON icon, BOOL big);
    HICON GetIcon(BOOL big) const;
    CMenu* GetMenu() const;
    BOOL SetMenu(CMenu* menu);
    CMenu* GetSystemMenu(BOOL revert) const;
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC function = nullptr);
    BOOL KillTimer(UINT_PTR id);

    // Place
    BOOL SetWindowPos(const CWnd* insertAfter, int x, int y, int width, int height, UINT flags);
    void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE);
    void MoveWindow(const RECT* rect, BOOL repaint = TRUE) {
        MoveWindow(rect->left, rect->top, rect->right - rect->left, rect->bottom - rect->top, repaint);
    }
    void GetWindowRect(RECT* rect) const;
    void GetClientRect(RECT* rect) const;
    void ClientToScreen(POINT* point) const;
    void ClientToScreen(RECT* rect) const;
    void ScreenToClient(POINT* point) const;
    void ScreenToClient(RECT* rect) const;
    void MapWindowPoints(const CWnd* to, POINT* points, UINT count) const;
    void MapWindowPoints(const CWnd* to, RECT* rect) const;
    BOOL GetWindowPlacement(WINDOWPLACEMENT* placement) const;
    BOOL SetWindowPlacement(const WINDOWPLACEMENT* placement);
    enum AdjustType { adjustBorder = 0, adjustOutside = 1 };
    // Turns the rectangle of a client area into that of its window: adds the border and the caption, and with
    // adjustOutside also the client edge.
    virtual void CalcWindowRect(RECT* rect, UINT type = adjustBorder);
    int SetWindowRgn(HRGN region, BOOL redraw);
    BOOL SetLayeredWindowAttributes(COLORREF key, BYTE alpha, DWORD flags);

    // Painting
    void Invalidate(BOOL erase = TRUE);
    void InvalidateRect(const RECT* rect, BOOL erase = TRUE);
    void InvalidateRgn(CRgn* region, BOOL erase = TRUE);
    void ValidateRect(const RECT* rect);
    void UpdateWindow();
    BOOL RedrawWindow(const RECT* rect = nullptr, CRgn* region = nullptr,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE);
    BOOL GetUpdateRect(RECT* rect, BOOL erase = FALSE);
    int GetUpdateRgn(CRgn* region, BOOL erase = FALSE);
    void SetRedraw(BOOL redraw = TRUE);
    CDC* GetDC();  // call ReleaseDC before the next idle time
    CDC* GetWindowDC();
    CDC* GetDCEx(CRgn* clip, DWORD flags);
    int ReleaseDC(CDC* dc);
    BOOL LockWindowUpdate();
    static void UnlockWindowUpdate();
    BOOL PrintWindow(CDC* dc, UINT flags) const;

    // Scrolling. If GetScrollBarCtrl returns a bar, it is used in place of the window's own.
    virtual CScrollBar* GetScrollBarCtrl(int bar) const;
    BOOL GetScrollInfo(int bar, SCROLLINFO* info, UINT mask = SIF_ALL) const;
    BOOL SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw = TRUE);
    int GetScrollPos(int bar) const;
    int SetScrollPos(int bar, int position, BOOL redraw = TRUE);
    void GetScrollRange(int bar, int* min, int* max) const;
    void SetScrollRange(int bar, int min, int max, BOOL redraw = TRUE);
    void ShowScrollBar(UINT bar, BOOL show = TRUE);
    int ScrollWindowEx(int dx, int dy, const RECT* scroll, const RECT* clip, CRgn* update, RECT* updateRect,
                       UINT flags);
    void ScrollWindow(int dx, int dy, const RECT* scroll = nullptr, const RECT* clip = nullptr);

    HWND m_hWnd = nullptr;
    UINT m_nFlags = 0;  // WF_ bits

    // Shows whether a window object still exists after a call that may have deleted it. Must be a local
    // variable in the UI thread.
    class Alive {
    public:
        explicit Alive(CWnd* window);
        ~Alive() {
            if (window) window->watchers = next;
        }
        Alive(const Alive&) = delete;
        Alive& operator=(const Alive&) = delete;
        explicit operator bool() const { return window != nullptr; }

    private:
        friend class CWnd;
        CWnd* window;
        Alive* next;
    };

    // For accessibility. `child`: the number of a child window, from 1 on, or 0 for this window.
    virtual HRESULT GetAccessibleChild(VARIANT child, IDispatch** result);
    virtual HRESULT GetAccessibleChildCount(LONG* count);
    virtual HRESULT GetAccessibleName(VARIANT child, BSTR* name);
    virtual HRESULT GetAccessibilityLocation(LONG* left, LONG* top, LONG* width, LONG* height, VARIANT child);
    virtual HRESULT GetAccessibilityHitTest(LONG x, LONG y, VARIANT* child);

protected:
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    // Handles a message by the message map, commands and notifications included. FALSE: not handled.
    virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    // Calls the window procedure that this object has replaced, or else that of the window class.
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam);
    virtual BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
    LRESULT Default();  // passes the current message to DefWindowProc

    // Handlers of derived classes call these functions for the default handling of the current message.
    int OnCreate(CREATESTRUCT*) { return static_cast<int>(Default()); }
    void OnDestroy() { Default(); }
    void OnNcDestroy();
    void OnClose() { Default(); }
    void OnPaint() { Default(); }
    void OnNcPaint() { Default(); }
    BOOL OnEraseBkgnd(CDC*) { return static_cast<BOOL>(Default()); }
    void OnSize(UINT, int, int) { Default(); }
    void OnMove(int, int) { Default(); }
    void OnWindowPosChanging(WINDOWPOS*) { Default(); }
    void OnWindowPosChanged(WINDOWPOS*) { Default(); }
    void OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS*) { Default(); }
    LRESULT OnNcHitTest(CPoint) { return Default(); }
    BOOL OnNcActivate(BOOL) { return static_cast<BOOL>(Default()); }
    void OnActivate(UINT, CWnd*, BOOL) { Default(); }
    void OnActivateApp(BOOL, DWORD) { Default(); }
    int OnMouseActivate(CWnd*, UINT, UINT) { return static_cast<int>(Default()); }
    void OnEnable(BOOL) { Default(); }
    void OnSetFocus(CWnd*) { Default(); }
    void OnKillFocus(CWnd*) { Default(); }
    void OnCaptureChanged(CWnd*) { Default(); }
    void OnCancelMode() { Default(); }
    BOOL OnSetCursor(CWnd*, UINT, UINT) { return static_cast<BOOL>(Default()); }
    void OnTimer(UINT_PTR) { Default(); }
    void OnMouseMove(UINT, CPoint) { Default(); }
    void OnMouseLeave() { Default(); }
    BOOL OnMouseWheel(UINT, short, CPoint) { return static_cast<BOOL>(Default()); }
    void OnLButtonDown(UINT, CPoint) { Default(); }
    void OnLButtonUp(UINT, CPoint) { Default(); }
    void OnLButtonDblClk(UINT, CPoint) { Default(); }
    void OnRButtonDown(UINT, CPoint) { Default(); }
    void OnRButtonUp(UINT, CPoint) { Default(); }
    void OnContextMenu(CWnd*, CPoint) { Default(); }
    void OnKeyDown(UINT, UINT, UINT) { Default(); }
    void OnKeyUp(UINT, UINT, UINT) { Default(); }
    void OnChar(UINT, UINT, UINT) { Default(); }
    void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    void OnSysKeyUp(UINT, UINT, UINT) { Default(); }
    void OnSysCommand(UINT, LPARAM) { Default(); }
    void OnHScroll(UINT, UINT, CScrollBar*) { Default(); }
    void OnVScroll(UINT, UINT, CScrollBar*) { Default(); }
    BOOL OnHelpInfo(HELPINFO*) { return static_cast<BOOL>(Default()); }

    HWND m_hWndOwner = nullptr;    // set with SetOwner
    WNDPROC m_pfnSuper = nullptr;  // window procedure that this object has replaced, or null

private:
    friend class AfxWindows;
    explicit CWnd(HWND constant) : m_hWnd(constant), temporary(true) {}

    Alive* watchers = nullptr;
    bool temporary = false;  // does not own its window
};

// Returns the window's object if that is a T, otherwise a temporary T, valid until the next idle time.
// Returns null if `window` is null.
template <class T>
T* AfxTemporary(HWND window);
void AfxDeleteTemporaries();

// GCC warns that a CWnd keeps the address of a local Alive object. That is safe, because ~Alive removes it.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdangling-pointer"
inline CWnd::Alive::Alive(CWnd* window) : window(window), next(window->watchers) { window->watchers = this; }
#pragma GCC diagnostic pop

inline HWND AfxSafeHwnd(const CWnd* window) { return window ? window->m_hWnd : nullptr; }

// Returns the name of a window class with these properties and the default window procedure. Equal arguments
// return the same class.
const wchar_t* AfxRegisterWndClass(UINT style, HCURSOR cursor = nullptr, HBRUSH background = nullptr,
                                   HICON icon = nullptr);

// The base of frame windows that the program defines itself. The framework's own frames do not derive from
// it.
class CFrameWnd : public CWnd {
public:
    static const CRuntimeClass classCFrameWnd;
    const CRuntimeClass* GetRuntimeClass() const override;

    BOOL IsFrameWnd() const override { return TRUE; }
    // Commands go to the active view, then to the frame, then to the application.
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    CWnd* GetActiveView() const { return CWnd::FromHandlePermanent(m_hWndActiveView); }
    void SetActiveView(CWnd* view) { m_hWndActiveView = AfxSafeHwnd(view); }
    const AFX_MSGMAP* GetMessageMap() const override;

    // Called at the end of the framework's start, and after a component was removed, so that the frame can
    // arrange its content anew. The argument is always TRUE.
    virtual void OnContentChanged(BOOL) {}

protected:
    void OnInitMenuPopup(CMenu* menu, UINT index, BOOL system);

private:
    HWND m_hWndActiveView = nullptr;
};

// Updates the entries of a menu by the update handlers that `target` finds.
void AfxUpdateMenu(CMenu* menu, CCmdTarget* target, BOOL disableIfNoHandler);

// The dialog templates, all without controls.
inline constexpr UINT IDD_AFX_PLAIN = 28094;
inline constexpr UINT IDD_AFX_RESIZABLE = 28095;
inline constexpr UINT IDD_AFX_MAXIMIZABLE = 28096;  // the window can also be resized

// A window that handles the keys of dialogs, such as Tab and Escape. It is modal, modeless, or just a pop-up
// made with CreateEx.
class CDialog : public CWnd {
public:
    static const CRuntimeClass classCDialog;
    CDialog() = default;
    explicit CDialog(UINT templateId, CWnd* parent = nullptr)
        : m_nTemplate(templateId), m_pParentWnd(parent) {}
    ~CDialog() override;
    const CRuntimeClass* GetRuntimeClass() const override;

    using CWnd::Create;
    virtual BOOL Create(UINT templateId, CWnd* parent = nullptr);  // modeless; hidden until ShowWindow
    // Returns the argument of EndDialog; -1: the dialog could not be opened, or has ended without EndDialog.
    virtual int DoModal();
    void EndDialog(int result);  // hides the dialog, and ends its modal loop after the current message
    BOOL IsModal() const { return (m_nFlags & WF_MODALLOOP) != 0; }

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* handlerInfo) override;
    const AFX_MSGMAP* GetMessageMap() const override;

    UINT m_nTemplate = 0;
    CWnd* m_pParentWnd = nullptr;  // owner for DoModal

protected:
    // TRUE: the first tab stop gets the focus, unless a control of the dialog has it already.
    virtual BOOL OnInitDialog() { return TRUE; }
    // Restores the focus inside the dialog when it is activated again. In a modal dialog, WM_KICKIDLE calls
    // the application's OnIdle.
    LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    virtual void OnOK();
    virtual void OnCancel();

private:
    BOOL CreateFromTemplate(UINT templateId, CWnd* parent);
    void RunModalLoop();
    void OnCloseDialog();
    void OnCommandOK() { OnOK(); }
    void OnCommandCancel() { OnCancel(); }
    LRESULT OnInitDialogMessage(WPARAM firstControl, LPARAM);

    HWND lastFocus = nullptr;  // the control that had the focus when another window became active
    int modalResult = 0;
    bool fromTemplate = false;
};

// The base of bars such as COleResizeBar2. Adds nothing to CWnd but a type.
class CControlBar : public CWnd {
public:
    static const CRuntimeClass classCControlBar;
    const CRuntimeClass* GetRuntimeClass() const override;
};

// The frame with handles around an object that can be moved and sized.
class CRectTracker {
public:
    enum StyleFlags {
        solidLine = 1,
        dottedLine = 2,
        hatchedBorder = 4,
        resizeInside = 8,
        resizeOutside = 16,
        hatchInside = 32
    };
    enum TrackerHit {
        hitNothing = -1,
        hitTopLeft = 0,
        hitTopRight = 1,
        hitBottomRight = 2,
        hitBottomLeft = 3,
        hitTop = 4,
        hitRight = 5,
        hitBottom = 6,
        hitLeft = 7,
        hitMiddle = 8
    };

    CRectTracker() = default;
    CRectTracker(const RECT* rect, UINT style) : m_nStyle(style), m_rect(*rect) {}
    virtual ~CRectTracker() = default;

    void Draw(CDC* dc) const;
    void GetTrueRect(RECT* rect) const;  // m_rect with its border and handles
    // Returns the handle at `point`, hitMiddle if a drag from there moves the whole rectangle, or hitNothing.
    int HitTest(CPoint point) const;
    BOOL SetCursor(CWnd* window, UINT hitTest) const;
    // Lets the user move or resize m_rect, from the press at `point` until the button is released. FALSE:
    // m_rect is as before, for instance after Escape or the right button.
    BOOL Track(CWnd* window, CPoint point, BOOL allowInvert = FALSE, CWnd* clipTo = nullptr);
    int GetHandleSize() const { return m_nHandleSize; }

    UINT m_nStyle = 0;
    CRect m_rect;
    CSize m_sizeMin;
    int m_nHandleSize = 5;

private:
    CRect HandleRect(int handle) const;
    unsigned Handles() const;
};
