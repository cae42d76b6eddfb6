#pragma once
// The widgets on which the controls in xplatform/ are built.

#include "platform/elements/IPlatformElement.h"
#include "platform/elements/application.h"
#include "platform/elements/item-model.h"
#include "platform/elements/kinds.h"
#include "platform/elements/touch.h"
#include "platform/xml.h"

namespace TmsClr {

// A click on a swatch of a palette. A single click may be reported twice: as Click, and as FinalClick when no
// second click has followed. Only cross-platform palettes set `element`.
struct OnSwatchClickData {
    WXmlNode swatch;     // a copy of the swatch with "@cellRect" and "@clickPt"
    unsigned flags = 0;  // a Glazier::Clicks::Kind, and the keys and buttons held
    Framework::PEHandle element;
};

}  // namespace TmsClr
