#pragma once

#include "frames/Dialog.h"

// The dialog that a CustomTooltip shows.
class WCustomTooltip : public WDialog {
public:
    WCustomTooltip(IParent* parent, const WXmlNode& node, IDataContext* context)
        : WDialog(parent, node, context) {
        chromeKind = Glazier::FrameType::Tooltip;
    }
    bool IsTooltip() override { return true; }

    double scale = 1;  // the display scale; must be set before the tooltip is shown
};
