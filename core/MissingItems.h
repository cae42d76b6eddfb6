#pragma once

#include <memory>
#include <set>

#include "binding/IDataBind.h"

class IDataContext;
class WCmnUI_FrameWrkMgr;

// Items whose data source belongs to a view that was not active when they were made. They are made anew once
// it is there.
class WMissingItems {
public:
    explicit WMissingItems(WCmnUI_FrameWrkMgr& manager);
    ~WMissingItems();
    WMissingItems(const WMissingItems&) = delete;
    WMissingItems& operator=(const WMissingItems&) = delete;

private:
    using Guids = std::set<TmsStringT<wchar_t>>;

    void OnActiveViewChanged() { hasViewChanged = true; }
    void OnIdle();
    void RemakeOnBars(const Guids& items);
    void RemakeInLayouts(const Guids& items);

    WCmnUI_FrameWrkMgr& manager;
    std::unique_ptr<Framework::IDataBind<IDataContext*>> activeView;  // null in a host's own tree without one
    bool hasViewChanged = false;
};
