#pragma once

#include <memory>
#include <set>

#include "binding/IDataBind.h"

class IDataContext;
class WCmnUI_FrameWrkMgr;

// Items whose data source belongs to a view that was not active when they were made. They are made anew once
// it is there.
class WItemRemaker {
public:
    explicit WItemRemaker(WCmnUI_FrameWrkMgr& manager);
    ~WItemRemaker();
    WItemRemaker(const WItemRemaker&) = delete;
    WItemRemaker& operator=(const WItemRemaker&) = delete;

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
