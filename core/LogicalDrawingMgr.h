#pragma once

#include "platform/glazier/images.h"

// The image list for the icons of items that have no image list of their own.
class WLogicalDrawingMgr {
public:
    unsigned word = 0;
    Framework::ImageList imageList;
};
