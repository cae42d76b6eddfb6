#pragma once

#include "frames/Visual.h"
#include "platform/glazier/metrics.h"

class ITopLevelVisual : public IVisual {
public:
    virtual const Glazier::IMetrics& GetFrameMetrics() = 0;

protected:
    ~ITopLevelVisual() override = default;
};
