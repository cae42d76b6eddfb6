#pragma once

#include <functional>
#include <utility>

#include "items/Guid.h"
#include "platform/mfc/values.h"
#include "platform/utils.h"

class CWnd;

// What the desktop's taskbar asks of one tab.
struct TaskbarCallbacks {
    std::function<void()> close;
    std::function<void(CWnd* previousFocus)> activate;
    std::function<std::pair<CPoint, HBITMAP>()> livePreview;
    std::function<HBITMAP(int maxWidth, int maxHeight)> thumbnail;
};

namespace Framework {

// The application's entries in the desktop's taskbar: one for each open document. Without such a taskbar nothing happens.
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
