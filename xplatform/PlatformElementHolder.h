#pragma once

#include "platform/elements/IPlatformElement.h"
#include "platform/glazier/metrics.h"

namespace Framework::UI::Experimental {

// Gives helpers of a control its element and the metrics that it is laid out with.
class IPlatformElementHolder {
public:
    virtual IPlatformElement* GetHostPlatformElement() = 0;
    virtual const Glazier::IMetrics& GetHostMetrics() const = 0;

protected:
    ~IPlatformElementHolder() = default;
};

}  // namespace Framework::UI::Experimental
