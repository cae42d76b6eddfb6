#pragma once

#include "frames/MFCDialogVisual.h"

class WCustomTooltip;

// The window of a tooltip that shows a small dialog instead of a text. It takes neither activation nor input.
class WMFCTooltipVisual : public WMFCDialogVisual {
public:
    explicit WMFCTooltipVisual(WCustomTooltip* tooltip);

    using WMFCDialogVisual::Create;
    bool Create() override;
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    BOOL OnEraseBkgnd(CDC* dc);
};
