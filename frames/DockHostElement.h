#pragma once

#include "frames/Container.h"

// An area that others dock into.
class WDockHostElement : public WContainer {
public:
    using WContainer::WContainer;

    bool Initialize() override;
    WXmlNode Save(const WXmlNode& parentNode) override;
};
