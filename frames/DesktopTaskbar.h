#pragma once

#include <functional>
#include <utility>

#include "items/Guid.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

class CWnd;

// The functions that the desktop's taskbar calls for one of its tabs.
struct TaskbarCallbacks {
    std::function<void()> Close;
    std::function<void(CWnd* previousFocus)> Activate;
    std::function<std::pair<HBITMAP, CPoint>()> LivePreview;  // a picture and its offset in the frame
    std::function<HBITMAP(int maxWidth, int maxHeight)> Thumbnail;
};

namespace Framework {

// The tabs of documents in the desktop's taskbar. If the desktop has no such taskbar, the functions do
// nothing.
class IDesktopTaskbar {
public:
    virtual void RemoveTabEx(WCmnUI_Guid guid) = 0;
    virtual void SetTabActiveEx(WCmnUI_Guid guid) = 0;
    virtual void SetTabTextEx(WCmnUI_Guid guid, const TmsStringT<wchar_t>& text) = 0;
    virtual void TabThumbnailDirtyEx(WCmnUI_Guid guid) = 0;
    virtual void Shutdown() = 0;
    virtual bool FindTabEx(WCmnUI_Guid guid) const = 0;
    virtual void AddTabEx(WCmnUI_Guid guid, const TaskbarCallbacks& callbacks, HWND owner) = 0;

protected:
    ~IDesktopTaskbar() = default;
};

IDesktopTaskbar& DesktopTaskbar();

}  // namespace Framework
