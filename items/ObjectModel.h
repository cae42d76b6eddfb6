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

// What hosts and automation reach of the running user interface. All of it is that of the current framework
// manager; without one the answers are null, empty or false.
class IObjectModel {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IObjectModel() = default;
    virtual ICmnUI_FrameWrkMgr* FrameworkManager() = 0;
    virtual IDataContext* RootDataContext() = 0;
    virtual IItemProperties* ItemProperties(Str itemGuid,
                                            IDataContext* context) = 0;  // no context: the root one
    // The item that shows a hosted control; it is made when there is none.
    virtual Str HostedItemGuid(Str hostedType, Str qualifier) = 0;
    virtual bool DeleteItemDefinition(Str itemGuid) = 0;  // of an item that a user made
    virtual IWindowMover& WindowMover() = 0;

    // For programs; the library itself never calls these.
    virtual IUIMgr* UIManager() = 0;
    virtual Str ShowBarAt(Str barGuid, const RECT& rect) = 0;  // the id of what was shown
};

IObjectModel& ObjectModel();

}  // namespace Framework::Internal
