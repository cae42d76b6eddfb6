#pragma once

#include <memory>
#include <set>

#include "binding/IDataBind.h"
#include "platform/kernel/types.h"

class IDataContext;
class WCmnUI_FrameWrkMgr;

// Items that were made while their data source was missing, or belonged to a view that was not active. They
// are made anew once it is there, and nobody types where they stand.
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
    std::unique_ptr<Framework::IDataBind<IDataContext*>> activeView;  // null in a host's own tree without one
    Guids items;                                                      // that have their data source now
    HWND typedIn = nullptr;                                           // the field for whose end they wait
    bool hasViewChanged = false;
    unsigned knownArrivals = 0;  // of data sources
};
