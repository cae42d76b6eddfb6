#pragma once

#include "frames/Dialog.h"

// A tooltip with content of its own.
class WCustomTooltip : public WDialog {
public:
    WCustomTooltip(IParent* parent, const WXmlNode& node, IDataContext* context)
        : WDialog(parent, node, context) {
        chromeKind = Glazier::FrameType::Tooltip;
    }
    bool IsTooltip() override { return true; }

    double scale = 1;  // set before the tooltip is shown
};
