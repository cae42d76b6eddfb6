#pragma once

#include "platform/tmsctl/spin.h"

// A spin window on an item: the item itself, or one part of it.
class WCmnUI_UIItem_SpinBase : public WUnitSpinBase {
public:
    void OnSpinUp(UINT flags) override;  // the keyboard goes back to the document
};

// What a spin window answers has gone through the units and back: that alone makes no other number.
double KeepIfSame(double held, double shown);
