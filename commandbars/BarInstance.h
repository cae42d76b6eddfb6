#pragma once

#include "items/Guid.h"
#include "platform/kernel/types.h"

class IDataContext;
class WXmlNode;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainer;
namespace Glazier {
class IMetrics;
}

namespace Framework::Internal {

class IBarData;

// A window that shows a command bar. WCmnUI_BarDataMgr lists these windows by the GUID of the bar.
class IBarInstance {
public:
    using Str = TmsStringT<wchar_t>;

    virtual IBarData* GetBarData() = 0;
    virtual void GetGuid(Str& guid) = 0;
    virtual const Str& GetCurrentModeGuid() = 0;
    virtual bool IsInFlyout() = 0;
    virtual int InsertItem(const WXmlNode& node, const Str& mode, const WCmnUI_Guid& item, int position,
                           int value, int hint) = 0;
    virtual void InvalidateLayout() = 0;
    virtual bool IsVisible() = 0;
    virtual void GetClientRect(RECT* rect) const = 0;
    virtual void DropBarData() = 0;
    virtual void RecreateBarData() = 0;  // reads the data from the UI documents again
    // Whether the bar is in the floating frame of a toolbar or panel, or in a dialog with the attribute
    // "modeless" or "dialUp" (and without "popUp"). False for a bar at the left or right edge of such a frame
    // or dialog: this bar is laid out vertically, like a docked one.
    virtual bool IsFloating() = 0;
    virtual void UpdateFrameChrome() = 0;
    virtual void InvalidateItemLayouts() = 0;
    virtual const Glazier::IMetrics& GetMetrics() = 0;
    virtual _ICmnUI_UIItemContainer* GetItemContainer() = 0;  // the container around the bar
    virtual _ICmnUI_UIItemContainer* AsItemContainer() = 0;   // the bar itself
    virtual IDataContext* GetDataContext() const = 0;
    virtual void MoveTo(POINT point) = 0;  // does nothing unless IsFloating() is true
    virtual _ICmnUI_UIItem* GetFocusItem() = 0;

protected:
    ~IBarInstance() = default;
};

}  // namespace Framework::Internal
