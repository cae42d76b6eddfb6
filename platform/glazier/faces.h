#pragma once
// Measures buttons and menu rows. faces.cpp also paints them, with the same lengths.

#include "platform/glazier/metrics.h"

namespace Glazier {

struct FaceContent {
    bool hasText = false, hasPicture = false;
    TmsStringT<wchar_t> caption;      // as it is painted, without mnemonic marks
    TmsStringT<wchar_t> accelerator;  // menu rows only
    Font font = Font_Default;
    int iconSize = 0;    // in pixels; also determines the height of the face, even without a picture
    int arrowWidth = 0;  // in pixels, added to the width of the face
    bool textBelowImage = false;
    bool onMenuBar = false;
};
CSize MeasureButton(const IMetrics& metrics, const FaceContent& face);
CSize MeasurePopupMenuItem(const IMetrics& metrics, const FaceContent& row);

}  // namespace Glazier
