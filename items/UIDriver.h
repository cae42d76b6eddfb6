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

// Finds and uses bars and items by their GUIDs, for automation. Functions return 0, false or null if
// something does not exist.
class WUIDriver {
public:
    using Str = TmsStringT<wchar_t>;

    WUIDriver();  // for the framework manager that was created last
    explicit WUIDriver(ICmnUI_FrameWrkMgr* manager);

    int GetNumItemsOnBar(const WCmnUI_Guid& bar);
    bool GetItem(const WCmnUI_Guid& bar, int index, Str& itemGuid, bool& hasFlyout);
    // Searches the bar or dialog `bar`, or all bars if `bar` is empty. If the item is not there, searches the
    // main frame.
    _ICmnUI_UIItem* GetItemInstance(const WCmnUI_Guid& bar, const WCmnUI_Guid& item);
    bool GetItemScreenRect(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, CRect& rect);
    bool GetSubBar(const WCmnUI_Guid& item, Str& bar);
    bool ShowBar(const WCmnUI_Guid& bar, bool);
    void GetCaptionText(const WCmnUI_Guid& item, Str& text);
    bool IsEnabled(const WCmnUI_Guid& item);
    bool IsEnabled(const WCmnUI_Guid& item, IDataContext* context);
    bool Invoke(const WCmnUI_Guid& item);
    bool GetActiveMenuItemScreenRect(int index, CRect& rect);  // of the open menu under the pointer

    // Called by programs that use this library, never by the library itself.
    HWND GetItemInstanceHwnd(const WCmnUI_Guid& bar, const WCmnUI_Guid& item, IDataContext*& context);
    bool GetActiveMenuItemGuid(int index, Str& guid);

private:
    _ICmnUI_FrameWrkMgr* frameworkManager;
};

}  // namespace Internal
}  // namespace Framework
