#pragma once
// Native elements behind the cross-platform controls.

#include "platform/elements/IPlatformElement.h"
#include "platform/elements/application.h"
#include "platform/elements/item-model.h"
#include "platform/elements/kinds.h"
#include "platform/elements/touch.h"
#include "platform/xml.h"

namespace TmsClr {

// A click on a swatch of a palette. Only cross-platform palettes set `element`.
struct OnSwatchClickData {
    WXmlNode swatch;     // a copy of the swatch with "@cellRect" and "@clickPt"
    unsigned flags = 0;  // 0x4000: the second click of a double click
    Framework::PEHandle element;
};

}  // namespace TmsClr
