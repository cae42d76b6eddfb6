#pragma once

#include "platform/tmsctl/spin.h"

// A spin window that is an item, or part of one.
class WCmnUI_UIItem_SpinBase : public WUnitSpinBase {
public:
    void OnSpinUp(UINT flags) override;  // may return the focus to the document
};

// Returns `held` if `shown` is the same number apart from rounding, because a spin window converts its value
// to another unit and back. Otherwise each commit could write a slightly different number.
double KeepIfSame(double held, double shown);
