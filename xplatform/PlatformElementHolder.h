#pragma once

#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/metrics.h"

namespace Framework::UI::Experimental {

// Gives the helper objects of a control access to its element and metrics.
class IPlatformElementHolder {
public:
    virtual IPlatformElement* GetHostPlatformElement() = 0;
    virtual const Glazier::IMetrics& GetHostMetrics() const = 0;

protected:
    ~IPlatformElementHolder() = default;
};

}  // namespace Framework::UI::Experimental
