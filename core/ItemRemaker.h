#pragma once

#include <memory>
#include <set>

#include "binding/IDataBind.h"
#include "platform/kernel/types.h"

class IDataContext;
class WCmnUI_FrameWrkMgr;

// Recreates items whose data source was missing when they were made, or belonged to a view that was not
// active. Waits until the data source can be found and the user is not typing in a container of such an item.
// Containers stay, and are only bound again.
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
    struct Work;
    void FindBars(Work& work);
    void FindInLayouts(Work& work);

    WCmnUI_FrameWrkMgr& manager;
    std::unique_ptr<Framework::IDataBind<IDataContext*>> activeView;  // null: the active view is unknown
    Guids items;                                                      // the items to be recreated
    HWND fieldInUse = nullptr;  // while it has the focus, no items are recreated
    bool hasViewChanged = false;
    unsigned lastRegistrationCount = 0;  // result of CountSourceRegistrations at the last check
};
