#pragma once

#include "items/GroupButtonBegin.h"

class WGroupButtonEnd : public WGroupMark {
public:
    using WGroupMark::WGroupMark;

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    NativeElement CreateNativeElement(bool inToolbar, bool inTouchbar,
                                      const Framework::PEHandle& parent) override;
};
