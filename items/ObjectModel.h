#pragma once

#include "platform/kernel/types.h"
#include "platform/utils/string.h"

class ICmnUI_FrameWrkMgr;
class IDataContext;
namespace Framework {
class IWindowMover;
}

namespace Framework::Internal {

class IItemProperties;
class IUIMgr;

// Gives hosts and automation access to the running user interface of the current framework manager. Without a
// manager, functions that need one return null, an empty text or false.
class IObjectModel {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IObjectModel() = default;
    virtual ICmnUI_FrameWrkMgr* FrameworkManager() = 0;
    virtual IDataContext* RootDataContext() = 0;
    virtual IItemProperties* ItemProperties(Str itemGuid,
                                            IDataContext* context) = 0;  // null: the root context
    // Returns the GUID of the item definition for a hosted control. Creates the definition if there is none.
    virtual Str HostedItemGuid(Str hostedType, Str qualifier) = 0;
    virtual bool DeleteItemDefinition(Str itemGuid) = 0;  // only for items of hosted controls
    virtual IWindowMover& WindowMover() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual IUIMgr* UIManager() = 0;
    // Shows a bar as a flyout, and returns the GUID of the flyout's dialog. Empty: the bar did not open.
    virtual Str ShowBarAt(Str barGuid, const RECT& rect) = 0;
};

IObjectModel& ObjectModel();

}  // namespace Framework::Internal
