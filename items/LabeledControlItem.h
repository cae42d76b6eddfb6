#pragma once

#include "platform/mfc/values.h"
#include "platform/utils/string.h"

enum CMNUI_UIITEM_LABEL_POSITION : int {
    CMNUI_LABEL_LEFT = 1,  // left of the control; above CMNUI_LABEL_LOWER_LEFT if both are used
    CMNUI_LABEL_RIGHT = 2,
    CMNUI_LABEL_LOWER_LEFT = 3,
    CMNUI_LABEL_LOWER_RIGHT = 4,
};

// An item with texts or icons at the sides of its control.
class ILabeledControlItem {
public:
    virtual void SetTextLabel(const wchar_t* text, CMNUI_UIITEM_LABEL_POSITION position) = 0;
    virtual void SetBitmapLabel(const TmsStringT<wchar_t>& icon, CSize size,
                                CMNUI_UIITEM_LABEL_POSITION position) = 0;
    virtual void ChangeBitmapLabelSize(CSize size, CMNUI_UIITEM_LABEL_POSITION position) = 0;

protected:
    ~ILabeledControlItem() = default;
    virtual bool IsLabelEnabled(CMNUI_UIITEM_LABEL_POSITION position) = 0;

public:
    virtual void InvalidateLabelItem() = 0;
    virtual bool HasAnyLabels() = 0;
};
