#pragma once
// The room that buttons and menu rows need. It is measured beside what paints them, with the same lengths.

#include "platform/glazier/metrics.h"

namespace Glazier {

struct FaceContent {
    bool hasText = false, hasPicture = false;
    TmsStringT<wchar_t> caption;      // as it is shown
    TmsStringT<wchar_t> accelerator;  // of a menu row
    Font font = Font_Default;
    int iconSize = 0;    // in pixels; faces are as high without a picture
    int arrowWidth = 0;  // in pixels, beside everything else
    bool textBelowImage = false;
    bool onMenuBar = false;
};
CSize MeasureButton(const IMetrics& metrics, const FaceContent& face);
CSize MeasurePopupMenuItem(const IMetrics& metrics, const FaceContent& row);

}  // namespace Glazier
