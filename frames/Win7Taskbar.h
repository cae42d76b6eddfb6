#pragma once

#include <map>

#include "frames/DesktopTaskbar.h"
#include "platform/kernel/shell.h"
#include "platform/mfc/window.h"
#include "platform/ole/taskbar.h"
#include "platform/utils/string.h"

void RestoreIfMinimized(CWnd* window);

// The hidden window that represents one tab of the taskbar. The taskbar requests pictures from the window,
// and notifies it when the user clicks or closes the tab.
class ProxyWnd : public CWnd {
public:
    ProxyWnd(const TaskbarCallbacks& callbacks, ITaskbarList3& list) : callbacks(callbacks), list(list) {}
    ~ProxyWnd() override { DestroyWindow(); }
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    int OnCreate(CREATESTRUCTW* create);
    void OnClose();
    void OnSetFocus(CWnd* former);
    LRESULT OnSendThumbnail(WPARAM, LPARAM size);
    LRESULT OnSendLivePreview(WPARAM, LPARAM);

    TaskbarCallbacks callbacks;
    ITaskbarList3& list;
};

class Win7Taskbar : public Framework::IDesktopTaskbar {
public:
    using Str = TmsStringT<wchar_t>;
    using ThumbnailMaker = std::function<HBITMAP(int maxWidth, int maxHeight)>;

    static Win7Taskbar& GetInstance();
    ~Win7Taskbar();

    void RemoveTabEx(WCmnUI_Guid guid) override;
    void SetTabActiveEx(WCmnUI_Guid guid) override;
    void SetTabTextEx(WCmnUI_Guid guid, const Str& text) override;
    void TabThumbnailDirtyEx(WCmnUI_Guid guid) override;
    void Shutdown() override;
    bool FindTabEx(WCmnUI_Guid guid) const override { return tabs.contains(guid.GetString()); }
    void AddTabEx(WCmnUI_Guid guid, const TaskbarCallbacks& callbacks, HWND owner) override;

    void AddTabEx(WCmnUI_Guid guid, CWnd* documentWindow, const ThumbnailMaker& thumbnail);
    void BeginPeek() { isPeeking = true; }
    void EndPeek() { isPeeking = false; }

    // These call functions of the desktop. E_FAIL: the desktop has no such function.
    HRESULT DwmSetWindowAttribute(HWND window, DWORD attribute, const void* value, DWORD size);
    HRESULT DwmSetIconicThumbnail(HWND window, HBITMAP bitmap, DWORD flags);
    HRESULT DwmSetIconicLivePreviewBitmap(HWND window, HBITMAP bitmap, POINT* offset, DWORD flags);
    HRESULT DwmInvalidateIconicBitmaps(HWND window);
    HRESULT SHGetPropertyStoreForWindow(HWND window, const GUID& interfaceId, void** store);
    HRESULT InitPropVariantFromString(const wchar_t* text, PROPVARIANT* value);

    // These functions identify a tab by a pointer or a window instead of a GUID.
    void AddTabEx(void* key, CWnd* window, const ThumbnailMaker& thumbnail) {
        AddTabEx(GetLegacyGuid(key), window, thumbnail);
    }
    void AddTabEx(void* key, const TaskbarCallbacks& callbacks, HWND owner) {
        AddTabEx(GetLegacyGuid(key), callbacks, owner);
    }
    void RemoveTabEx(void* key) { RemoveTabEx(GetLegacyGuid(key)); }
    void SetTabActiveEx(void* key) { SetTabActiveEx(GetLegacyGuid(key)); }
    void SetTabTextEx(void* key, const Str& text) { SetTabTextEx(GetLegacyGuid(key), text); }
    void TabThumbnailDirtyEx(void* key) { TabThumbnailDirtyEx(GetLegacyGuid(key)); }
    void AddTab(CWnd* window, const ThumbnailMaker& thumbnail) {
        AddTabEx(static_cast<void*>(AfxSafeHwnd(window)), window, thumbnail);
    }
    void SetTabActive(CWnd* window) { SetTabActiveEx(static_cast<void*>(AfxSafeHwnd(window))); }
    void SetTabText(CWnd* window, const Str& text) {
        SetTabTextEx(static_cast<void*>(AfxSafeHwnd(window)), text);
    }

    // Called by programs that use this library, never by the library itself.
    void SetWndUserModelId(CWnd* window, const Str& appId);
    HRESULT DwmDoRegisterThumbnail(HWND destination, HWND source, HTHUMBNAIL* thumbnail);
    HRESULT DwmDoUpdateThumbnailProperties(HTHUMBNAIL thumbnail, const DWM_THUMBNAIL_PROPERTIES* properties);
    HRESULT DwmDoUnregisterThumbnail(HTHUMBNAIL thumbnail);
    void RemoveTab(CWnd* window) { RemoveTabEx(static_cast<void*>(AfxSafeHwnd(window))); }
    void TabThumbnailDirty(CWnd* window) { TabThumbnailDirtyEx(static_cast<void*>(AfxSafeHwnd(window))); }

private:
    Win7Taskbar();
    WCmnUI_Guid GetLegacyGuid(void* key);
    ProxyWnd* FindTab(const WCmnUI_Guid& guid) const;

    ITaskbarList3* list = nullptr;  // null after Shutdown, or if the desktop has no such taskbar
    std::map<void*, WCmnUI_Guid> legacyGuids;
    std::map<Str, std::unique_ptr<ProxyWnd>, LessNoCase> tabs;
    bool isPeeking = false;
};
