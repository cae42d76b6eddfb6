#pragma once
// Windows: their classes, styles, life, place, relations and data.
//
// One thread owns all windows: the one that creates the first. Others may call IsWindow, PostMessageW and
// SendMessageW, which waits until the owner serves its queue. Handles are never reused; calls with the handle
// of a destroyed window fail without effect.

#include "platform/kernel/types.h"

#include <string>

using WNDPROC = LRESULT (*)(HWND, UINT, WPARAM, LPARAM);
using WNDENUMPROC = BOOL (*)(HWND, LPARAM);

// Window styles
inline constexpr DWORD WS_OVERLAPPED = 0;
inline constexpr DWORD WS_POPUP = 0x80000000;
inline constexpr DWORD WS_CHILD = 0x40000000;
inline constexpr DWORD WS_MINIMIZE = 0x20000000;
inline constexpr DWORD WS_VISIBLE = 0x10000000;
inline constexpr DWORD WS_DISABLED = 0x08000000;
inline constexpr DWORD WS_CLIPSIBLINGS = 0x04000000;
inline constexpr DWORD WS_CLIPCHILDREN = 0x02000000;
inline constexpr DWORD WS_MAXIMIZE = 0x01000000;
inline constexpr DWORD WS_BORDER = 0x00800000;
inline constexpr DWORD WS_DLGFRAME = 0x00400000;
inline constexpr DWORD WS_CAPTION = WS_BORDER | WS_DLGFRAME;
inline constexpr DWORD WS_VSCROLL = 0x00200000;
inline constexpr DWORD WS_HSCROLL = 0x00100000;
inline constexpr DWORD WS_SYSMENU = 0x00080000;
inline constexpr DWORD WS_THICKFRAME = 0x00040000;
inline constexpr DWORD WS_GROUP = 0x00020000;
inline constexpr DWORD WS_TABSTOP = 0x00010000;
inline constexpr DWORD WS_MINIMIZEBOX = 0x00020000;
inline constexpr DWORD WS_MAXIMIZEBOX = 0x00010000;
inline constexpr DWORD WS_OVERLAPPEDWINDOW =
    WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;

inline constexpr DWORD WS_EX_DLGMODALFRAME = 0x00000001;
inline constexpr DWORD WS_EX_NOPARENTNOTIFY = 0x00000004;
inline constexpr DWORD WS_EX_TOPMOST = 0x00000008;
inline constexpr DWORD WS_EX_TRANSPARENT = 0x00000020;
inline constexpr DWORD WS_EX_TOOLWINDOW = 0x00000080;
inline constexpr DWORD WS_EX_WINDOWEDGE = 0x00000100;
inline constexpr DWORD WS_EX_CLIENTEDGE = 0x00000200;
inline constexpr DWORD WS_EX_CONTEXTHELP = 0x00000400;
inline constexpr DWORD WS_EX_CONTROLPARENT = 0x00010000;
inline constexpr DWORD WS_EX_STATICEDGE = 0x00020000;
inline constexpr DWORD WS_EX_APPWINDOW = 0x00040000;
inline constexpr DWORD WS_EX_LAYERED = 0x00080000;
inline constexpr DWORD WS_EX_COMPOSITED = 0x02000000;
inline constexpr DWORD WS_EX_NOACTIVATE = 0x08000000;

// Window classes. Names compare without regard to case and may be of any length.
inline constexpr UINT CS_VREDRAW = 0x0001;
inline constexpr UINT CS_HREDRAW = 0x0002;
inline constexpr UINT CS_DBLCLKS = 0x0008;
inline constexpr UINT CS_SAVEBITS = 0x0800;
inline constexpr UINT CS_DROPSHADOW = 0x20000;

struct WNDCLASSEXW {
    UINT cbSize = sizeof(WNDCLASSEXW);
    UINT style = 0;
    WNDPROC lpfnWndProc = nullptr;
    int cbClsExtra = 0;
    int cbWndExtra = 0;
    HINSTANCE hInstance = nullptr;
    HICON hIcon = nullptr;
    HCURSOR hCursor = nullptr;
    HBRUSH hbrBackground = nullptr;  // a brush, or the number of a system color + 1
    const wchar_t* lpszMenuName = nullptr;
    const wchar_t* lpszClassName = nullptr;
    HICON hIconSm = nullptr;
};
static_assert(sizeof(WNDCLASSEXW) == 80);

inline constexpr DWORD ERROR_CLASS_ALREADY_EXISTS = 1410;

ATOM RegisterClassExW(const WNDCLASSEXW* windowClass);  // 0 = failure, see GetLastError
BOOL UnregisterClassW(const wchar_t* name, HINSTANCE instance);
BOOL GetClassInfoExW(HINSTANCE instance, const wchar_t* name, WNDCLASSEXW* windowClass);
int GetClassNameW(HWND window, wchar_t* buffer, int size);
std::wstring GetClassName(HWND window);

inline constexpr int GCL_STYLE = -26;
inline constexpr int GCLP_WNDPROC = -24;
DWORD GetClassLongW(HWND window, int index);
LONG_PTR GetClassLongPtrW(HWND window, int index);

// Errors of the calling thread
DWORD GetLastError();
void SetLastError(DWORD error);

// Creating and destroying windows
inline const HWND HWND_MESSAGE = reinterpret_cast<HWND>(static_cast<intptr_t>(-3));
inline constexpr int CW_USEDEFAULT = static_cast<int>(0x80000000);

struct CREATESTRUCTW {
    void* lpCreateParams = nullptr;
    HINSTANCE hInstance = nullptr;
    HMENU hMenu = nullptr;  // menu of a top-level window, id of a child
    HWND hwndParent = nullptr;
    int cy = 0, cx = 0, y = 0, x = 0;
    LONG style = 0;
    const wchar_t* lpszName = nullptr;
    const wchar_t* lpszClass = nullptr;
    DWORD dwExStyle = 0;
};
using CREATESTRUCT = CREATESTRUCTW;

HWND CreateWindowExW(DWORD exStyle, const wchar_t* className, const wchar_t* text, DWORD style, int x, int y,
                     int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance, void* parameter);
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);  // from any thread
LRESULT DefWindowProcW(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Place and size
inline const HWND HWND_TOP = nullptr;
inline const HWND HWND_BOTTOM = reinterpret_cast<HWND>(static_cast<intptr_t>(1));
inline const HWND HWND_TOPMOST = reinterpret_cast<HWND>(static_cast<intptr_t>(-1));
inline const HWND HWND_NOTOPMOST = reinterpret_cast<HWND>(static_cast<intptr_t>(-2));
inline constexpr UINT SWP_NOSIZE = 0x0001;
inline constexpr UINT SWP_NOMOVE = 0x0002;
inline constexpr UINT SWP_NOZORDER = 0x0004;
inline constexpr UINT SWP_NOREDRAW = 0x0008;
inline constexpr UINT SWP_NOACTIVATE = 0x0010;
inline constexpr UINT SWP_FRAMECHANGED = 0x0020;
inline constexpr UINT SWP_SHOWWINDOW = 0x0040;
inline constexpr UINT SWP_HIDEWINDOW = 0x0080;
inline constexpr UINT SWP_NOCOPYBITS = 0x0100;
inline constexpr UINT SWP_NOOWNERZORDER = 0x0200;
inline constexpr UINT SWP_NOSENDCHANGING = 0x0400;
inline constexpr UINT SWP_DEFERERASE = 0x2000;

struct WINDOWPOS {
    HWND hwnd = nullptr;
    HWND hwndInsertAfter = nullptr;
    int x = 0, y = 0, cx = 0, cy = 0;
    UINT flags = 0;
};
// lParam of WM_NCCALCSIZE. `rgrc` contains the new and the old window rectangle and the old client rectangle.
// The window stores its new client rectangle in rgrc[0].
struct NCCALCSIZE_PARAMS {
    RECT rgrc[3];
    WINDOWPOS* lppos = nullptr;
};
struct STYLESTRUCT {
    DWORD styleOld = 0, styleNew = 0;
};

BOOL SetWindowPos(HWND window, HWND insertAfter, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL repaint);
using HDWP = struct HDWP__*;
HDWP BeginDeferWindowPos(int count);
HDWP DeferWindowPos(HDWP batch, HWND window, HWND insertAfter, int x, int y, int width, int height,
                    UINT flags);
BOOL EndDeferWindowPos(HDWP batch);
BOOL GetWindowRect(HWND window, RECT* rect);  // in screen coordinates
BOOL GetClientRect(HWND window, RECT* rect);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);  // null is the screen
BOOL AdjustWindowRectEx(RECT* rect, DWORD style, BOOL menu, DWORD exStyle);
BOOL AdjustWindowRect(RECT* rect, DWORD style, BOOL menu);

// Showing
inline constexpr int SW_HIDE = 0;
inline constexpr int SW_SHOWNORMAL = 1;
inline constexpr int SW_SHOWMINIMIZED = 2;
inline constexpr int SW_MAXIMIZE = 3;
inline constexpr int SW_SHOWMAXIMIZED = 3;
inline constexpr int SW_SHOWNOACTIVATE = 4;
inline constexpr int SW_SHOW = 5;
inline constexpr int SW_MINIMIZE = 6;
inline constexpr int SW_SHOWMINNOACTIVE = 7;
inline constexpr int SW_SHOWNA = 8;
inline constexpr int SW_RESTORE = 9;
inline constexpr int SW_SHOWDEFAULT = 10;
// lParam of WM_SHOWWINDOW if the owner was minimized or restored. 0: ShowWindow was called.
inline constexpr LPARAM SW_PARENTCLOSING = 1;
inline constexpr LPARAM SW_PARENTOPENING = 3;

struct WINDOWPLACEMENT {
    UINT length = sizeof(WINDOWPLACEMENT);
    UINT flags = 0;  // WPF_RESTORETOMAXIMIZED: restoring the minimized window maximizes it
    UINT showCmd = 0;
    POINT ptMinPosition, ptMaxPosition;
    RECT rcNormalPosition;
};
inline constexpr UINT WPF_RESTORETOMAXIMIZED = 2;

BOOL ShowWindow(HWND window, int command);  // returns whether the window was visible before
BOOL GetWindowPlacement(HWND window, WINDOWPLACEMENT* placement);
BOOL SetWindowPlacement(HWND window, const WINDOWPLACEMENT* placement);
BOOL IsWindowVisible(HWND window);  // FALSE if an ancestor is hidden
BOOL IsIconic(HWND window);
BOOL IsZoomed(HWND window);
BOOL EnableWindow(HWND window, BOOL enable);  // returns whether the window was disabled before
BOOL IsWindowEnabled(HWND window);

// Relations
inline constexpr UINT GA_PARENT = 1;
inline constexpr UINT GA_ROOT = 2;       // follows parents, not owners
inline constexpr UINT GA_ROOTOWNER = 3;  // follows parents and owners
inline constexpr UINT GW_HWNDFIRST = 0;
inline constexpr UINT GW_HWNDLAST = 1;
inline constexpr UINT GW_HWNDNEXT = 2;
inline constexpr UINT GW_HWNDPREV = 3;
inline constexpr UINT GW_OWNER = 4;
inline constexpr UINT GW_CHILD = 5;
HWND GetParent(HWND window);  // of a top-level window: its owner
HWND SetParent(HWND window, HWND parent);
HWND GetAncestor(HWND window, UINT which);
HWND GetWindow(HWND window, UINT which);
HWND GetTopWindow(HWND parent);
HWND GetDesktopWindow();
HWND GetLastActivePopup(HWND window);
BOOL IsChild(HWND parent, HWND window);
HWND GetDlgItem(HWND parent, int id);
int GetDlgCtrlID(HWND window);
// Passes the top-level windows to the function, topmost first, until the function returns FALSE.
BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC function, LPARAM parameter);
BOOL EnumWindows(WNDENUMPROC function, LPARAM parameter);
BOOL EnumChildWindows(HWND parent, WNDENUMPROC function, LPARAM parameter);  // also the children of children
HWND FindWindowW(const wchar_t* className, const wchar_t* text);
DWORD GetWindowThreadProcessId(HWND window, DWORD* process);

// Hit testing
HWND WindowFromPoint(POINT screenPoint);  // sends WM_NCHITTEST to the windows there
inline constexpr UINT CWP_ALL = 0;
inline constexpr UINT CWP_SKIPINVISIBLE = 1;
inline constexpr UINT CWP_SKIPDISABLED = 2;
inline constexpr UINT CWP_SKIPTRANSPARENT = 4;
HWND ChildWindowFromPointEx(HWND parent, POINT clientPoint, UINT flags);

// Data
inline constexpr int GWL_STYLE = -16;
inline constexpr int GWL_EXSTYLE = -20;
inline constexpr int GWLP_WNDPROC = -4;
inline constexpr int GWLP_HINSTANCE = -6;
inline constexpr int GWLP_HWNDPARENT = -8;  // sets the owner of a top-level window
inline constexpr int GWLP_ID = -12;
inline constexpr int GWLP_USERDATA = -21;
LONG_PTR GetWindowLongPtrW(HWND window, int index);
LONG_PTR SetWindowLongPtrW(HWND window, int index, LONG_PTR value);
LONG GetWindowLongW(HWND window, int index);
LONG SetWindowLongW(HWND window, int index, LONG value);
BOOL SetWindowTextW(HWND window, const wchar_t* text);
int GetWindowTextW(HWND window, wchar_t* buffer, int size);
int GetWindowTextLengthW(HWND window);
BOOL SetPropW(HWND window, const wchar_t* name, HANDLE value);
HANDLE GetPropW(HWND window, const wchar_t* name);
HANDLE RemovePropW(HWND window, const wchar_t* name);

// Activation
HWND GetActiveWindow();
HWND SetActiveWindow(HWND window);
HWND GetForegroundWindow();
BOOL SetForegroundWindow(HWND window);
BOOL BringWindowToTop(HWND window);
void DisableProcessWindowsGhosting();  // does nothing: there are no ghost copies of windows that hang

namespace TmsWindows {
// Whether the caption is drawn as active. A handler of WM_NCACTIVATE can keep it so while another window is
// active.
bool IsCaptionActive(HWND window);
}  // namespace TmsWindows
