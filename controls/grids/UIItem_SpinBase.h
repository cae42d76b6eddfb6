#pragma once

#include "platform/tmsctl/spin.h"

// A spin edit that is an item, or part of one.
class WCmnUI_UIItem_SpinBase : public WUnitSpinBase {
public:
    void OnSpinUp(UINT flags) override;  // may return the focus to the document
};

// Returns `held` if both numbers are the same apart from rounding, else `shown`. Without this, each commit
// could write a slightly different number, because a spin edit converts its value to another unit and back.
double KeepIfSame(double held, double shown);
