#pragma once

#include "uiconfig/ItemProperties.h"

namespace Framework::Internal {

// Access to the items of one data context, for customizing them.
class IItems {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IItems() = default;
    virtual IItemProperties* GetItem(const WCmnUI_Guid& guid) = 0;  // null: no usable item has this GUID
    // Removes the caption and tooltip that the user has set. Also resets the icon, unless the item runs a
    // dynamic command.
    virtual bool ResetItem(const WCmnUI_Guid& guid) = 0;
    virtual void RemoveItem(const WCmnUI_Guid& guid) = 0;

    // For programs that use the library. The library itself never calls these functions.
    virtual Str FindDynamicCommand(const Str& category, const Str& command) = 0;
    virtual Str CreateDynamicCommand(const Str& category, const Str& command) = 0;
    virtual void NotifyBitmapChanged(const WCmnUI_Guid& guid) = 0;
};

}  // namespace Framework::Internal
