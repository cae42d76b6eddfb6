#pragma once

#include "platform/glazier/images.h"

// The image list that items take their icons from when they have none of their own.
class WLogicalDrawingMgr {
public:
    unsigned word = 0;
    Framework::ImageList imageList;
};
