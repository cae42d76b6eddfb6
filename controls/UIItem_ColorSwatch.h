#pragma once

#include "controls/UIItem_StatusText.h"

// A colour swatch. The host application paints it.
class WCmnUI_UIItem_ColorSwatch : public WCmnUI_UIItem_StatusText {
public:
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // For programs; the library itself never calls these.
    bool ShouldShowText() const;
};
