#pragma once

#include "platform/glazier/layout-properties.h"

namespace Framework {

class IWindowMover;

// Measures and arranges the items of a container.
class ILayoutMgr {
public:
    virtual ~ILayoutMgr() = default;
    virtual void Measure(LayoutProperties& properties) = 0;
    virtual int GetHeightForWidth(int width, bool minimum) = 0;  // 0: not supported, or nothing to lay out
    virtual int GetWidthForHeight(int height, bool minimum) = 0;
    virtual void ResetMeasure() = 0;  // discards all measurements
    // Arranges the items in `rect`, and may resize `rect` to fit them. Without a mover, the items stay where
    // they are.
    virtual bool Arrange(CRect& rect, IWindowMover* mover) = 0;
};

}  // namespace Framework
