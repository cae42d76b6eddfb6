#pragma once

#include "controls/UIItem_StatusText.h"

// A colour swatch. This class only paints the caption; the colour is up to the host application.
class WCmnUI_UIItem_ColorSwatch : public WCmnUI_UIItem_StatusText {
public:
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // Only for programs: the library itself never calls this function.
    bool ShouldShowText() const;
};
