#pragma once
// The browser control and the interfaces of its document.

#include "platform/mfc/window.h"
#include "platform/ole/embedding.h"
#include "platform/ole/values.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

struct IHTMLElement : IDispatch {
    virtual HRESULT get_parentElement(IHTMLElement** parent) = 0;
    virtual HRESULT get_outerHTML(BSTR* html) = 0;

protected:
    ~IHTMLElement() = default;
};

struct IHTMLWindow2 : IDispatch {
    virtual HRESULT execScript(BSTR code, BSTR language, VARIANT* result) = 0;

protected:
    ~IHTMLWindow2() = default;
};

struct IHTMLDocument2 : IDispatch {
    virtual HRESULT get_body(IHTMLElement** body) = 0;
    virtual HRESULT put_designMode(BSTR mode) = 0;
    virtual HRESULT get_parentWindow(IHTMLWindow2** window) = 0;

protected:
    ~IHTMLDocument2() = default;
};

// The event object of a click.
struct IHTMLEventObj : IDispatch {
    virtual HRESULT get_srcElement(IHTMLElement** element) = 0;

protected:
    ~IHTMLEventObj() = default;
};

struct IConnectionPoint : IUnknown {
    virtual HRESULT Advise(IUnknown* sink, DWORD* cookie) = 0;  // `cookie` is 0 on failure
    virtual HRESULT Unadvise(DWORD cookie) = 0;

protected:
    ~IConnectionPoint() = default;
};
struct IConnectionPointContainer : IUnknown {
    virtual HRESULT FindConnectionPoint(const GUID& events, IConnectionPoint** point) = 0;

protected:
    ~IConnectionPointContainer() = default;
};

inline constexpr GUID IID_IHTMLElement = {
    0x3050F1FF, 0x98B5, 0x11CF, {0xBB, 0x82, 0x00, 0xAA, 0x00, 0xBD, 0xCE, 0x0B}};
inline constexpr GUID IID_IHTMLDocument2 = {
    0x332C4425, 0x26CB, 0x11D0, {0xB4, 0x83, 0x00, 0xC0, 0x4F, 0xD9, 0x01, 0x19}};
inline constexpr GUID IID_IHTMLWindow2 = {
    0x332C4427, 0x26CB, 0x11D0, {0xB4, 0x83, 0x00, 0xC0, 0x4F, 0xD9, 0x01, 0x19}};
inline constexpr GUID IID_IHTMLEventObj = {
    0x3050F32D, 0x98B5, 0x11CF, {0xBB, 0x82, 0x00, 0xAA, 0x00, 0xBD, 0xCE, 0x0B}};
inline constexpr GUID IID_IConnectionPoint = {
    0xB196B286, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};
inline constexpr GUID IID_IConnectionPointContainer = {
    0xB196B284, 0xBAB4, 0x101A, {0xB6, 0x9C, 0x00, 0xAA, 0x00, 0x34, 0x1D, 0x07}};
inline constexpr GUID IID_IOleInPlaceActiveObject = {0x00000117, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};
inline constexpr GUID DIID_HTMLDocumentEvents2 = {
    0x3050F613, 0x98B5, 0x11CF, {0xBB, 0x82, 0x00, 0xAA, 0x00, 0xBD, 0xCE, 0x0B}};
inline constexpr DISPID DISPID_HTMLELEMENTEVENTS2_ONCLICK = -600;
inline constexpr DISPID DISPID_HTMLELEMENTEVENTS2_ONDBLCLICK = -601;

inline constexpr int OLECMDID_PRINT = 6;
inline constexpr int OLECMDID_OPTICAL_ZOOM = 63;  // VT_I4, percent
inline constexpr int OLECMDEXECOPT_DODEFAULT = 0;
inline constexpr int OLECMDEXECOPT_PROMPTUSER = 1;

struct IWebBrowser2 : IDispatch {
    virtual HRESULT put_Silent(VARIANT_BOOL silent) = 0;  // true: the page shows no dialog boxes
    virtual HRESULT Refresh() = 0;
    virtual HRESULT GoBack() = 0;
    virtual HRESULT GoForward() = 0;
    virtual HRESULT ExecWB(int command, int option, const VARIANT* in, VARIANT* out) = 0;
    virtual HRESULT get_Document(IDispatch** document) = 0;

protected:
    ~IWebBrowser2() = default;
};

inline constexpr DWORD DOCHOSTUIFLAG_DPI_AWARE = 0x40000000;
struct DOCHOSTUIINFO {
    ULONG cbSize = sizeof(DOCHOSTUIINFO);
    DWORD dwFlags = 0;
    DWORD dwDoubleClick = 0;
    wchar_t* pchHostCss = nullptr;  // allocated by CoTaskMemAlloc; the browser frees it
    wchar_t* pchHostNS = nullptr;
};
static_assert(sizeof(DOCHOSTUIINFO) == 32);

inline constexpr LONG CSC_NAVIGATEFORWARD = 1;
inline constexpr LONG CSC_NAVIGATEBACK = 2;

// A window that shows a web page. The page is in an inner window, three levels below this one. Once the inner
// window is destroyed, GetBrowser returns null. The CHtmlView object is not deleted with its window.
class CHtmlView : public CWnd {
public:
    CHtmlView();
    ~CHtmlView() override;

    BOOL Create(const wchar_t* className, const wchar_t* title, DWORD style, const RECT& rect, CWnd* parent,
                UINT id, void* context = nullptr) override;

    // Only the address is used.
    void Navigate2(const wchar_t* address, DWORD flags = 0, const wchar_t* target = nullptr,
                   const wchar_t* headers = nullptr, void* postData = nullptr);
    void Refresh();
    void GoBack();
    void GoForward();
    IDispatch* GetHtmlDocument() const;  // the caller releases it; null: there is no page
    IWebBrowser2* GetBrowser() const;    // the caller does not release it; null: the page has no window

    // For OnBeforeNavigate2: whether the user has requested the navigation. A request by the program counts,
    // too, unless IsForeign returns true. If the result is false, OnBeforeNavigate2 must not open the address
    // in another program.
    bool IsNavigationRequested() const;

    // True: the page's address may come from an untrusted source, such as an imported workspace. Such a page
    // can read no local files except those installed with the program, and cannot use the program's objects.
    virtual bool IsForeign() const { return false; }
    // Called before a navigation. Set `*cancel` to TRUE to prevent it.
    virtual void OnBeforeNavigate2(const wchar_t* url, DWORD flags, const wchar_t* target,
                                   const std::string& postData, const wchar_t* headers,
                                   BOOL* cancel);  // flags: 0x40 for a link or a new window, else 0
    // Called when a new page replaces the former one, or when the address changes within a page.
    virtual void OnNavigateComplete2(const wchar_t* url);
    // Called when the page is loaded, or when loading has failed.
    virtual void OnDocumentComplete(const wchar_t* url);
    virtual void OnCommandStateChange(LONG command, BOOL enable);  // command: a CSC_ constant
    // Override OnShowContextMenu, OnGetHostInfo and OnTranslateAccelerator to change the page's menu, styles
    // and keys, and OnGetExternal to offer an object to its scripts.
    virtual HRESULT OnShowContextMenu(DWORD kind, POINT* point, IUnknown* commands,
                                      IDispatch* object);  // S_OK: the page shows no menu
    virtual HRESULT OnGetExternal(IDispatch** external);   // returns an object for scripts; E_FAIL: none
    virtual HRESULT OnGetHostInfo(DOCHOSTUIINFO* info);
    virtual HRESULT OnTranslateAccelerator(MSG* message, const GUID* group,
                                           DWORD command);  // S_OK: the page does not get the key

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    class Browser;
    std::unique_ptr<Browser> browser;
};

// Settings of the built-in view, which shows pages without a browser engine. It ignores the scripts in pages.
namespace TmsBrowser {

using Loader = std::function<std::optional<std::string>(const std::wstring& address)>;
void SetLoader(Loader loader);  // loads pages from "http:" and "https:"; null: such pages stay empty
// Runs the code that the program passes to execScript. `external`: the object that the browser control offers
// to scripts, or null.
using ScriptHook =
    std::function<void(const std::wstring& code, const std::wstring& language, IDispatch* external)>;
void SetScriptHook(ScriptHook hook);

// True: browser controls that are created from now on use the built-in view, even if there is a browser
// engine.
void UsePlainPages(bool plain);

}  // namespace TmsBrowser
