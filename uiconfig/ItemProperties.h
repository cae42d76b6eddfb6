#pragma once

#include "items/Guid.h"
#include "platform/utils/string.h"

namespace Framework {
class IBaseBind;
}

namespace Framework::Internal {

// The properties of one item, shared by all places in a data context that show the item. For most items,
// texts and icons that are set here are saved in the user's UI configuration.
class IItemProperties {
public:
    using Str = TmsStringT<wchar_t>;

    virtual ~IItemProperties() = default;
    virtual const WCmnUI_Guid& GetGuid() const = 0;
    virtual const Str& GetType() = 0;
    virtual bool HasAttribute(const Str& name) = 0;
    virtual bool HasFlyoutBarRef() = 0;
    virtual const Str& GetFlyoutBarRef() = 0;
    virtual const Str& GetPrefillBarGuid() = 0;
    virtual const Str& GetCaption() = 0;
    virtual void SetUserCaption(const Str& text) = 0;
    virtual const Str& GetToolTipBody() = 0;
    virtual const Str& GetToolTipHeader() = 0;
    virtual const Str& GetPlainToolTip() = 0;          // the body without mnemonic and shortcut
    virtual void SetUserToolTip(const Str& text) = 0;  // `text`: header, line feed, body; or only a body
    virtual Str GetIcon() = 0;
    virtual void SetIcon(const Str& icon) = 0;
    virtual bool HasUserIcon() = 0;
    virtual const Str& GetDynamicCommand() = 0;
    virtual void ResetCache() = 0;
    virtual IBaseBind* GetBind(const Str& name) = 0;  // null: no such bind, or the binds cannot be created

    // For programs that use the library. The library itself never calls these functions.
    virtual Str TakeUserIcon() = 0;  // removes the icon and returns its name
    virtual bool HasUserCaption() = 0;
};

}  // namespace Framework::Internal
