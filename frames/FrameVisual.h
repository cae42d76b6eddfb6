#pragma once

#include "frames/TopLevelVisual.h"

class IFrameMessageFilter;

class IFrameVisual : public ITopLevelVisual {
public:
    virtual void SetGeometry(CPoint position, CSize size) = 0;
    virtual void ConstrainSizingRect(unsigned edge, RECT* rect) = 0;
    virtual void AdjustWindowRectUp(CRect& rect) = 0;
    virtual void SetIncreaseOnly(bool increaseOnly) = 0;
    virtual void InflateSavedRect(const CRect& insets) = 0;
    virtual bool IsApplicationActive() = 0;
    virtual void AddMessageFilter(IFrameMessageFilter* filter) = 0;
    virtual void RemoveMessageFilter(IFrameMessageFilter* filter) = 0;

protected:
    ~IFrameVisual() override = default;
};
