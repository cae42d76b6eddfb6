#pragma once

#include "frames/MFCDialogVisual.h"

class WCustomTooltip;

// The window of a tooltip with content of its own. It takes neither activation nor input.
class WMFCTooltipVisual : public WMFCDialogVisual {
public:
    explicit WMFCTooltipVisual(WCustomTooltip* tooltip);

    using WMFCDialogVisual::Create;
    bool Create() override;
    const AFX_MSGMAP* GetMessageMap() const override;

private:
    BOOL OnEraseBkgnd(CDC* dc);
};
