#pragma once

#include "items/Guid.h"
#include "platform/mfc/values.h"
#include "platform/utils/string.h"

class CWnd;
class ICmnUI_FrameWrkMgr;
class IDataContext;
class _ICmnUI_FrameWrkMgr;
class _ICmnUI_UIItem;

namespace Framework {

// The deepest child window under a point of the screen. Without a parent the search starts at the desktop.
CWnd* GetWindowAtPoint(CWnd* parent, const CPoint& screenPoint, bool includeDisabled,
                       bool includeTransparent);

namespace Internal {

// Reaches bars and items by who they are, for automation. Whatever is not there answers false, null or an
// empty text.
class WUIDriver {
public:
    using Str = TmsStringT<wchar_t>;

    WUIDriver();  // over the newest framework manager
    explicit WUIDriver(ICmnUI_FrameWrkMgr* manager);

    int GetNumItemsOnBar(const WCmnUI_Guid& bar);
    bool GetItem(const WCmnUI_Guid& bar, int index, Str& itemGuid, bool& hasFlyout);
    // Without a bar all of them are searched, then dialogs and the main frame.
    _ICmnUI_UIItem* GetItemInstance(const WCmnUI_Guid& bar, const WCmnUI_Guid& item);
    bool GetItemScreenRect(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, CRect& rect);
    bool GetSubBar(const WCmnUI_Guid& item, Str& bar);
    bool ShowBar(const WCmnUI_Guid& bar, bool);
    void GetCaptionText(const WCmnUI_Guid& item, Str& text);
    bool IsEnabled(const WCmnUI_Guid& item);
    bool IsEnabled(const WCmnUI_Guid& item, IDataContext* context);
    bool Invoke(const WCmnUI_Guid& item);
    bool GetActiveMenuItemScreenRect(int index, CRect& rect);  // of the open menu under the pointer

    // For programs; the library itself never calls these.
    HWND GetItemInstanceHwnd(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, IDataContext*& context);
    bool GetActiveMenuItemGuid(int index, Str& guid);

private:
    _ICmnUI_FrameWrkMgr* frameworkManager;
};

}  // namespace Internal
}  // namespace Framework
