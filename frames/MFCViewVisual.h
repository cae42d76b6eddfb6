/*
 * A container visual with its own way of showing its item.
 */
#pragma once

#include "frames/MFCContainerVisual.h"

class WMFCViewVisual : public WMFCContainerVisual {
public:
    using WMFCContainerVisual::WMFCContainerVisual;
    int ShowItem(Framework::IWindowMover* mover) override;
};
