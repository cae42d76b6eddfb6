#pragma once

#include <optional>

#include "containers/AbstractDockItem.h"
#include "platform/ole/values.h"
#include "platform/utils/string.h"

namespace Framework::Internal {

// The window of one view.
class IViewContainer : public IAbstractDockItemCoupler {
public:
    using Str = TmsStringT<wchar_t>;

    virtual Str GetTemplateGuid() = 0;
    virtual Str GetCaption() = 0;
    virtual Str GetTitleBarCaption() = 0;
    virtual void Minimize() = 0;
    virtual void Close() = 0;
    virtual IViewHost* GetViewHost() = 0;
    virtual IDockItem* AsDockItem() = 0;

    // Called by programs that use this library, never by the library itself.
    virtual IDispatch* GetAutomationObject() = 0;  // the caller releases it
    virtual std::optional<int> GetIndexInHost() = 0;

protected:
    ~IViewContainer() = default;
};

}  // namespace Framework::Internal
