#include "frames/Win7Taskbar.h"

#include "binding/CreateBind.h"
#include "binding/IDataContext.h"
#include "platform/host.h"
#include "platform/mfc/application.h"
#include "platform/resources.h"

namespace {

using Str = TmsStringT<wchar_t>;

// Returns a function of the desktop; null: there is none of this name.
template <class F>
F* Desktop(const wchar_t* module, const char* name) {
    return reinterpret_cast<F*>(TmsUtils::DynAPIMgr::GetInst().GetFunction(module, name));
}
constexpr const wchar_t* windowManager = L"dwmapi.dll";

template <class... A>
HRESULT Call(const wchar_t* module, const char* name, A... arguments) {
    auto* function = Desktop<HRESULT(A...)>(module, name);
    return function ? function(arguments...) : E_FAIL;
}

CWnd* GetMainWindow() {
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    return app ? app->GetMainWnd() : nullptr;
}

// Whether a modal dialog or the print preview is open.
bool IsApplicationBusy() {
    CWnd* main = GetMainWindow();
    if (main && main->m_hWnd && !main->IsWindowEnabled()) return true;
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    IDataContext* context = app ? app->GetDataContext() : nullptr;
    if (!context || !context->GetDataSource(L"PrintDataSource")) return false;
    const std::unique_ptr<Framework::IDataBind<int>> preview(Framework::CreateDataBind<int>(
        context, L"*Bind(DataSource=PrintDataSource;Path=FramePanelsPrintPreview)"));
    int isShown = 0;
    if (preview) preview->Read(isShown);
    return isShown != 0;
}

HBITMAP Capture(CWnd& window) {
    CRect client;
    window.GetClientRect(&client);
    const HDC screen = GetDC(nullptr), memory = CreateCompatibleDC(screen);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, client.Width(), client.Height());
    const HGDIOBJ former = SelectObject(memory, bitmap);
    PrintWindow(window.m_hWnd, memory, PW_CLIENTONLY);
    SelectObject(memory, former);
    DeleteDC(memory);
    ReleaseDC(nullptr, screen);
    return bitmap;
}

}  // namespace

void RestoreIfMinimized(CWnd* window) {
    if (window && window->IsIconic()) window->SendMessage(WM_SYSCOMMAND, SC_RESTORE);
}

Framework::IDesktopTaskbar& Framework::DesktopTaskbar() { return Win7Taskbar::GetInstance(); }

const AFX_MSGMAP* ProxyWnd::GetMessageMap() const {
    static const AFX_MSGMAP map(CWnd::GetMessageMap(),
                                {
                                    On<WM_CREATE, &ProxyWnd::OnCreate>(),
                                    On<WM_CLOSE, &ProxyWnd::OnClose>(),
                                    On<WM_DWMSENDICONICTHUMBNAIL, &ProxyWnd::OnSendThumbnail>(),
                                    On<WM_DWMSENDICONICLIVEPREVIEWBITMAP, &ProxyWnd::OnSendLivePreview>(),
                                    On<WM_SETFOCUS, &ProxyWnd::OnSetFocus>(),
                                });
    return &map;
}

int ProxyWnd::OnCreate(CREATESTRUCTW*) {
    const BOOL on = TRUE;
    for (const DWORD attribute : {DWMWA_HAS_ICONIC_BITMAP, DWMWA_FORCE_ICONIC_REPRESENTATION})
        Call<HWND, DWORD, const void*, DWORD>(windowManager, "DwmSetWindowAttribute", m_hWnd, attribute, &on,
                                              sizeof(on));
    list.AddTab(m_hWnd);
    list.RegisterTab(m_hWnd, AfxSafeHwnd(GetMainWindow()));
    list.SetTabOrder(m_hWnd, nullptr);
    return 0;
}

// Calls a copy of the callback. The callback may close the document, which deletes this tab and its
// callbacks.
void ProxyWnd::OnClose() {
    if (const auto close = callbacks.Close; close && !IsApplicationBusy()) close();
}
void ProxyWnd::OnSetFocus(CWnd* former) {
    if (const auto activate = callbacks.Activate; activate && !IsApplicationBusy()) activate(former);
}

LRESULT ProxyWnd::OnSendThumbnail(WPARAM, LPARAM size) {
    const auto packed = static_cast<uintptr_t>(size);
    const HBITMAP bitmap =
        callbacks.Thumbnail ? callbacks.Thumbnail(HIWORD(packed), LOWORD(packed)) : nullptr;
    if (!bitmap) return 0;
    Win7Taskbar::GetInstance().DwmSetIconicThumbnail(m_hWnd, bitmap, 0);
    DeleteObject(bitmap);
    return 0;
}

LRESULT ProxyWnd::OnSendLivePreview(WPARAM, LPARAM) {
    if (!callbacks.LivePreview) return 0;
    auto [bitmap, offset] = callbacks.LivePreview();
    if (!bitmap) return 0;
    Win7Taskbar::GetInstance().DwmSetIconicLivePreviewBitmap(m_hWnd, bitmap, &offset, 0);
    DeleteObject(bitmap);
    return 0;
}

Win7Taskbar& Win7Taskbar::GetInstance() {
    static Win7Taskbar taskbar;
    return taskbar;
}

Win7Taskbar::Win7Taskbar() {
    void* made = nullptr;
    if (FAILED(CoCreateInstance(CLSID_TaskbarList, nullptr, CLSCTX_ALL, IID_ITaskbarList3, &made))) return;
    list = static_cast<ITaskbarList3*>(made);
    list->HrInit();
}

Win7Taskbar::~Win7Taskbar() { Shutdown(); }

void Win7Taskbar::Shutdown() {
    tabs.clear();
    if (ITaskbarList3* former = std::exchange(list, nullptr)) former->Release();
}

ProxyWnd* Win7Taskbar::FindTab(const WCmnUI_Guid& guid) const {
    const auto found = tabs.find(guid.GetString());
    return found == tabs.end() ? nullptr : found->second.get();
}

WCmnUI_Guid Win7Taskbar::GetLegacyGuid(void* key) {
    const auto found = legacyGuids.find(key);
    return found != legacyGuids.end() ? found->second : legacyGuids[key] = WCmnUI_Guid::NewGuid();
}

void Win7Taskbar::AddTabEx(WCmnUI_Guid guid, const TaskbarCallbacks& callbacks, HWND) {
    if (!list || FindTab(guid)) return;
    auto proxy = std::make_unique<ProxyWnd>(callbacks, *list);
    if (!proxy->CreateEx(0, AfxRegisterWndClass(0), L"", 0, CRect(), nullptr, 0)) return;
    HINSTANCE module = nullptr;
    int icon = 0;
    if (ITamsoCmn_App* app = TmsComponent::GetAppInterface(); app && app->GetAppIcon(module, icon))
        proxy->SendMessage(WM_SETICON, ICON_BIG,
                           reinterpret_cast<LPARAM>(LoadIconW(module, MAKEINTRESOURCEW(icon))));
    proxy->ShowWindow(SW_HIDE);
    tabs[guid.GetString()] = std::move(proxy);
}

void Win7Taskbar::AddTabEx(WCmnUI_Guid guid, CWnd* documentWindow, const ThumbnailMaker& thumbnail) {
    // The document may already be destroyed when the user clicks the tab.
    const auto document = [handle = AfxSafeHwnd(documentWindow)] {
        return IsWindow(handle) ? CWnd::FromHandle(handle) : nullptr;
    };
    TaskbarCallbacks callbacks;
    callbacks.Close = [document] {
        CWnd* window = document();
        if (!window) return;
        if (CWnd* top = window->GetTopLevelParent()) top->SetActiveWindow();
        window->SendMessage(WM_SETFOCUS, 0, 0);
        window->SendMessage(WM_CLOSE, 0, 0);
    };
    callbacks.Activate = [document](CWnd* former) {
        RestoreIfMinimized(GetMainWindow());
        if (CWnd* window = document())
            window->SendMessage(WM_SETFOCUS, reinterpret_cast<WPARAM>(AfxSafeHwnd(former)), 0);
    };
    callbacks.LivePreview = [this, document]() -> std::pair<HBITMAP, CPoint> {
        CWnd *main = GetMainWindow(), *window = document();
        if (!main || !window) return {};
        BeginPeek();
        RestoreIfMinimized(main);
        const bool wasMinimized = window->IsIconic();
        RestoreIfMinimized(window);
        const HBITMAP bitmap = Capture(*main);
        if (wasMinimized) window->ShowWindow(SW_MINIMIZE);
        EndPeek();
        return {bitmap, CPoint()};
    };
    callbacks.Thumbnail = thumbnail;
    AddTabEx(guid, callbacks, AfxSafeHwnd(documentWindow));
}

void Win7Taskbar::RemoveTabEx(WCmnUI_Guid guid) { tabs.erase(guid.GetString()); }

void Win7Taskbar::SetTabActiveEx(WCmnUI_Guid guid) {
    ProxyWnd* tab = list && !isPeeking ? FindTab(guid) : nullptr;
    if (tab) list->SetTabActive(tab->m_hWnd, AfxSafeHwnd(AfxGetMainWnd()), 0);
}

void Win7Taskbar::SetTabTextEx(WCmnUI_Guid guid, const Str& text) {
    if (ProxyWnd* tab = FindTab(guid)) tab->SetWindowText(text.c_str());
}

void Win7Taskbar::TabThumbnailDirtyEx(WCmnUI_Guid guid) {
    if (ProxyWnd* tab = FindTab(guid)) DwmInvalidateIconicBitmaps(tab->m_hWnd);
}

void Win7Taskbar::SetWndUserModelId(CWnd* window, const Str& appId) {
    PROPVARIANT value;
    if (!list || FAILED(InitPropVariantFromString(appId.c_str(), &value))) return;
    void* found = nullptr;
    if (SUCCEEDED(SHGetPropertyStoreForWindow(AfxSafeHwnd(window), IID_IPropertyStore, &found))) {
        auto* store = static_cast<IPropertyStore*>(found);
        if (SUCCEEDED(store->SetValue(PKEY_AppUserModel_ID, value))) store->Commit();
        store->Release();
    }
    PropVariantClear(&value);
}

HRESULT Win7Taskbar::DwmSetWindowAttribute(HWND window, DWORD attribute, const void* value, DWORD size) {
    return Call(windowManager, "DwmSetWindowAttribute", window, attribute, value, size);
}
HRESULT Win7Taskbar::DwmSetIconicThumbnail(HWND window, HBITMAP bitmap, DWORD flags) {
    return Call(windowManager, "DwmSetIconicThumbnail", window, bitmap, flags);
}
HRESULT Win7Taskbar::DwmSetIconicLivePreviewBitmap(HWND window, HBITMAP bitmap, POINT* offset, DWORD flags) {
    return Call(windowManager, "DwmSetIconicLivePreviewBitmap", window, bitmap, offset, flags);
}
HRESULT Win7Taskbar::DwmDoRegisterThumbnail(HWND destination, HWND source, HTHUMBNAIL* thumbnail) {
    return Call(windowManager, "DwmRegisterThumbnail", destination, source, thumbnail);
}
HRESULT Win7Taskbar::DwmDoUpdateThumbnailProperties(HTHUMBNAIL thumbnail,
                                                    const DWM_THUMBNAIL_PROPERTIES* properties) {
    return Call(windowManager, "DwmUpdateThumbnailProperties", thumbnail, properties);
}
HRESULT Win7Taskbar::DwmDoUnregisterThumbnail(HTHUMBNAIL thumbnail) {
    return Call(windowManager, "DwmUnregisterThumbnail", thumbnail);
}
HRESULT Win7Taskbar::DwmInvalidateIconicBitmaps(HWND window) {
    return Call(windowManager, "DwmInvalidateIconicBitmaps", window);
}
HRESULT Win7Taskbar::SHGetPropertyStoreForWindow(HWND window, const GUID& interfaceId, void** store) {
    return Call<HWND, const GUID&, void**>(L"shell32.dll", "SHGetPropertyStoreForWindow", window, interfaceId,
                                           store);
}
HRESULT Win7Taskbar::InitPropVariantFromString(const wchar_t* text, PROPVARIANT* value) {
    return Call(L"propsys.dll", "InitPropVariantFromString", text, value);
}
