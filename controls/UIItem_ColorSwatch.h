#pragma once

#include "controls/UIItem_StatusText.h"

// A color swatch. This class only paints the caption: the host application has to paint the color.
class WCmnUI_UIItem_ColorSwatch : public WCmnUI_UIItem_StatusText {
public:
    void AcceptVisitor(WCmnUI_AbstractItemVisitor& visitor) override;

    // Called by programs that use this library, never by the library itself.
    bool ShouldShowText() const;
};
